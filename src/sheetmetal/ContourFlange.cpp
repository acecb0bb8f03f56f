/*
 * Keeps a table of face references, column by column and row by row, and turns them into plates by
 * asking the model at the time of the call, so no plate tag is stored. The whole state is one
 * value, which cloning and rollback copy at once. Whether there is a single base plate is derived
 * from the layout, which is why a new layout goes through SetLayout. The list of a column's plates
 * begins with its base plate, so row r stands at place r + 1 and its bend joins places r and r +
 * 1; the connector queries and the cached records rest on that shift.
 */
#include "sheetmetal/ContourFlange.h"

#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/SheetMetalRecords.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/NamedObjects.h"

namespace VOVERAD019 {
namespace {

// A missing reference gives 0, which GetBody and GetColumnBasePlate take for no face.
int EntityOf(const Reference* reference) { return reference ? reference->GetEntityTag() : 0; }

void Append(const std::vector<int>& faces, std::vector<RefDefPair>& pairs) {
  for (const int face : faces) pairs.push_back({face, nullptr});
}

int CompareReferences(const ContourFlange::References& a, const ContourFlange::References& b,
                      TaggedEntity::CompareMode mode) {
  // A vector of Reference pointers does not convert to one of TaggedEntity pointers, so both lists
  // are copied element by element.
  std::vector<TaggedEntity*> mine(a.begin(), a.end()), theirs(b.begin(), b.end());
  return CompareObjectArrays(mine, theirs, mode);
}

}  // namespace

ContourFlange::ContourFlange(Interaction* interaction)
    : SerializableObject(interaction, QOR::ObjectTypeContourFlange) {}

ContourFlange::~ContourFlange() = default;

ContourFlange* ContourFlange::Create(Interaction* interaction, const Layout& layout, QOR::ResultType& result) {
  // The layout is checked before anything is made, so a refusal leaves no object behind.
  result = CheckContourFlangeLayout(*interaction, layout);
  if (result) return nullptr;
  auto* const made = new ContourFlange(interaction);
  made->NotifyCreated();
  // This asks the model through the interaction, and it comes before registration, so that a
  // registered flange has its layout.
  made->SetLayout(layout);
  made->RegisterWithInteraction();
  return made;
}

ContourFlange* ContourFlange::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new ContourFlange(interaction), io) : nullptr;
}

void ContourFlange::SetLayout(const Layout& layout) {
  state_.layout = layout;
  // Reads the layout that was stored just above, so the order matters. Bases on plates 7, 7 and 9
  // give first = 7 and the flag false; three different faces of plate 7 give true. An empty layout
  // counts as having one base plate.
  const int first = GetColumnBasePlate(0);
  state_.hasOneBasePlate = std::ranges::all_of(layout.bases, [&](const Reference* base) {
    return BaseOf(GetInteraction())->Model()->FaceGetPlate(EntityOf(base)) == first;
  });
}

RollableReference ContourFlange::Clone() const { return FillCopy(new ContourFlange(nullptr)); }

void ContourFlange::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  // The reference pointers are copied, not the references, so both flanges name the same objects.
  // A target of another type gets the base part alone.
  if (auto* const copy = dynamic_cast<ContourFlange*>(&target)) copy->state_ = state_;
}

void ContourFlange::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const ContourFlange*>(&source)) state_ = copy->state_;
}

int ContourFlange::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = SerializableObject::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const ContourFlange*>(other);
  if (!that) return 1;
  const Layout &mine = state_.layout, &theirs = that->state_.layout;
  if (const int difference = CompareBools(mine.isOpen, theirs.isOpen)) return difference;
  // Must come before the loop, which indexes both tables with the columns of this one. 4 columns
  // against 3 give 1.
  if (const int difference = GetColumnCount() - that->GetColumnCount()) return difference;
  for (int i = 0; i < GetColumnCount(); ++i) {
    if (const int difference = CompareReferences(mine.columns[i], theirs.columns[i], mode)) return difference;
    if (const int difference = CompareReferences(mine.tops[i], theirs.tops[i], mode)) return difference;
  }
  // The flag for a single base plate is not compared, as it is derived from these.
  return CompareReferences(mine.bases, theirs.bases, mode);
}

void ContourFlange::ForgetObjects(const IsForgotten& isForgotten) {
  ForgetIn(isForgotten, state_.layout.bases);
  for (References& column : state_.layout.columns) ForgetIn(isForgotten, column);
  for (References& top : state_.layout.tops) ForgetIn(isForgotten, top);
}

void ContourFlange::RemoveReference(ReferenceBase* reference) {
  const auto isIt = [reference](const Object* named) { return named == reference; };
  Change([&] {
    // Tops go first, so a face named there alone no longer counts in the test below and the flange
    // lives on without it.
    for (References& top : state_.layout.tops) ForgetIn(isIt, top);
    // A lost row or base would leave columns of unequal length, while GetNumRows measures the
    // first one for all, so the whole table goes. isOpen is read before the assignment and
    // survives it.
    if (std::ranges::any_of(GetNamedObjects(), isIt)) state_.layout = {.isOpen = GetIsOpen()};
  });
}

bool ContourFlange::DoIO(SnapshotXMLIO& io) {
  // An empty one says nothing that could be read.
  if (!io.IsReading() && !GetColumnCount()) return true;
  const SnapshotXMLElementScope element(io, "ContourFlange");
  if (!element || !SerializableObject::DoIO(io)) return false;
  const auto doReferences = [&](const char* name, References& references) {
    return io.DoIOTypedObjectReferences(GetInteraction(), name, "referenceRef", references);
  };
  // Reading fills a copy, so input that fails half way leaves the flange as it was.
  Layout layout = state_.layout;
  {
    const SnapshotXMLElementScope bases(io, "BaseFaceRefs");
    if (!bases || !doReferences("BaseFaceRef", layout.bases)) return false;
  }
  if (!io.DoIO("isOpen", layout.isOpen) ||
      !io.DoIOList("Column", layout.columns, [&](References& column) { return doReferences("RowRef", column); }) ||
      !io.DoIOList("ColumnTopRowThicknessFaces", layout.tops,
                   [&](References& top) { return doReferences("TopRowThicknessRef", top); })) {
    return false;
  }
  if (!io.IsReading()) return true;
  if (!layout.IsTable()) return false;  // its faces may have become others since it was made
  // The flag for a single base plate is not in the XML and is found anew from the faces read.
  SetLayout(layout);
  return true;
}

// Rows and columns.

QORBody ContourFlange::GetBody() const {
  // The base face of the first column stands for the body; an empty flange gives a null body.
  const int face = GetBaseFaceForColumn(0);
  return face ? QORBody::QORBodyOfEntity(face) : QORBody();
}

int ContourFlange::GetNumRows() const {
  // The first column speaks for all, which holds as long as the layout is a table.
  return GetColumnCount() ? static_cast<int>(state_.layout.columns.front().size()) : 0;
}

Reference* ContourFlange::GetBaseFaceReferenceForColumn(int column) const {
  const References& bases = state_.layout.bases;
  if (column < 0 || column >= GetColumnCount()) return nullptr;
  // With 4 columns and 1 base, column 3 gets that base; with 4 bases it gets bases[3]. Column 4
  // has been answered with null above.
  return bases.size() == 1 ? bases.front() : bases[column];
}

int ContourFlange::GetBaseFaceForColumn(int column) const { return EntityOf(GetBaseFaceReferenceForColumn(column)); }

bool ContourFlange::IsBaseFaceReference(const Reference* reference) const {
  return std::ranges::count(state_.layout.bases, reference) > 0;
}

int ContourFlange::GetPlate(int column, int row) const {
  // Row and column are not checked here, so callers keep them in range. Row 0 is the first plate
  // on the base, not the base plate.
  return BaseOf(GetInteraction())->Model()->FaceGetPlate(EntityOf(GetColumnReferences(column)[row]));
}

int ContourFlange::GetColumnBasePlate(int column) const {
  const int face = GetBaseFaceForColumn(column);
  return face ? BaseOf(GetInteraction())->Model()->FaceGetPlate(face) : 0;
}

std::vector<int> ContourFlange::GetColumnPlates(int column) const {
  // Base plate 12 with rows on plates 20 and 21 gives {12, 20, 21}.
  std::vector<int> plates = {GetColumnBasePlate(column)};
  for (int row = 0; row < GetNumRows(); ++row) plates.push_back(GetPlate(column, row));
  return plates;
}

int ContourFlange::GetColumnForRowConnector(int connector) const {
  int first = 0, second = 0;
  KYMUtils::AskJointPlates(GetVersion(), connector, &first, &second);
  if (!first || !second) return -1;
  for (int column = 0; column < GetColumnCount(); ++column) {
    const std::vector<int> plates = GetColumnPlates(column);
    // Both plates must be in the same column. A single base plate is in every column's list, so
    // there the other plate decides; a connector between plates of two different columns gives -1.
    if (std::ranges::count(plates, first) && std::ranges::count(plates, second)) return column;
  }
  return -1;
}

std::vector<int> ContourFlange::GetAllConnectorsInSameRowAs(int connector) const {
  const int column = GetColumnForRowConnector(connector);
  if (column < 0) return {};
  int ends[2] = {};
  KYMUtils::AskJointPlates(GetVersion(), connector, &ends[0], &ends[1]);
  const std::vector<int> plates = GetColumnPlates(column);
  // Neither search can fail, since the column was chosen for having both plates. Their places are
  // then looked up in the other columns: a connector between places 1 and 2 leads to the joints
  // between places 1 and 2 everywhere.
  const auto first = std::ranges::find(plates, ends[0]) - plates.begin();
  const auto second = std::ranges::find(plates, ends[1]) - plates.begin();
  std::vector<int> connectors;
  for (int i = 0; i < GetColumnCount(); ++i) {
    const std::vector<int> own = GetColumnPlates(i);
    int joint = 0;
    // A column without such a joint is skipped, so a place in the result is not a column number.
    // The given connector's own column is searched too.
    if (KYMUtils::FindJointBetweenPlates(GetVersion(), own[first], own[second], &joint)) connectors.push_back(joint);
  }
  return connectors;
}

std::vector<int> ContourFlange::GetTopRowThicknessFaceTagsForColumn(int column) const {
  std::vector<int> faces;
  if (column < 0 || column >= GetColumnCount()) return faces;
  for (const Reference* const face : state_.layout.tops[column]) faces.push_back(EntityOf(face));
  return faces;
}

std::vector<int> ContourFlange::AskLayerFaces(int plate) const {
  return KYMUtils::AskPlateLayerFaces(GetVersion(), plate);
}

void ContourFlange::InsertRowRDPs(int row, std::vector<RefDefPair>& pairs) const {
  for (int column = 0; column < GetColumnCount() && row >= 0 && row <= GetNumRows(); ++column) {
    // With 3 rows, rows 0 to 2 give layer faces, row 3 gives the faces on top, and row 4 gives
    // nothing.
    Append(row == GetNumRows() ? GetTopRowThicknessFaceTagsForColumn(column) : AskLayerFaces(GetPlate(column, row)),
           pairs);
  }
}

void ContourFlange::InsertColumnRDPs(int column, std::vector<RefDefPair>& pairs, bool withTop,
                                     bool withBasePlate) const {
  if (column < 0 || column >= GetColumnCount()) return;
  for (int row = 0; row < GetNumRows(); ++row) Append(AskLayerFaces(GetPlate(column, row)), pairs);
  if (withTop) {
    // These pairs come from the references themselves, while those of layer faces have no
    // definition.
    for (const Reference* const face : state_.layout.tops[column]) pairs.push_back(face->GetRefDefPair());
  }
  if (withBasePlate) Append(AskLayerFaces(GetColumnBasePlate(column)), pairs);
}

void ContourFlange::InsertBasePlateRDPs(std::vector<RefDefPair>& pairs) const {
  // A shared base plate would otherwise be added once per column. The minimum keeps an empty
  // flange from asking for column 0.
  const int count = IsSingleBasePlateContourFlange() ? std::min(1, GetColumnCount()) : GetColumnCount();
  for (int column = 0; column < count; ++column) Append(AskLayerFaces(GetColumnBasePlate(column)), pairs);
}

void ContourFlange::BuildCachedData(SheetMetalRecords& records) {
  const int rows = GetNumRows();
  for (int column = 0; column < GetColumnCount(); ++column) {
    for (const int face : GetTopRowThicknessFaceTagsForColumn(column)) {
      // Faces on top are filed one row past the last, the same numbering as in InsertRowRDPs.
      records.flangeThicknessFacePositions[face].push_back({this, column, rows});
    }
    const std::vector<int> plates = GetColumnPlates(column);
    for (int row = 0; row < rows; ++row) {
      records.flangePlatePositions[plates[row + 1]].push_back({this, column, row});
      // Joins the plate of this row to the one below it, which for row 0 is the base plate. Plates
      // without a bend give 0 and leave a gap in the records of that row.
      const int bend = KYMUtils::GetComplexFeatureJoiningPlates(
          GetVersion(), plates[row], plates[row + 1],
          *BaseOf(GetInteraction())->GetFeatureMultipleBodyParameters(plates[row]));
      if (!bend) continue;
      records.flangeBendPositions[bend].push_back({this, column, row});
      records.flangeRowBends[{this, row}][column] = bend;
    }
    // Columns on one base plate gather under the same key.
    records.flangeBaseColumns[plates.front()].emplace_back(this, column);
    if (const auto direction = FindColumnDirection(column)) {
      records.columnBaseModelEdgeDirections[{this, column}] = *direction;
    }
  }
}

int ContourFlange::GetColumnForPlate(int plate) const {
  for (int column = 0; column < GetColumnCount(); ++column) {
    for (int row = 0; row < GetNumRows(); ++row) {
      if (GetPlate(column, row) == plate) return column;
    }
  }
  return -1;
}

int ContourFlange::GetRowForPlate(int plate, std::vector<int>& platesOfRow) const {
  const int column = GetColumnForPlate(plate);
  if (column < 0) return -1;
  // The loop needs no bound, as the plate is known to be in this column. For an unknown plate the
  // list stays untouched.
  int row = 0;
  while (GetPlate(column, row) != plate) ++row;
  for (int other = 0; other < GetColumnCount(); ++other) platesOfRow.push_back(GetPlate(other, row));
  return row;
}

}  // namespace VOVERAD019
