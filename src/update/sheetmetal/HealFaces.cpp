/*
 * Sorts the faces that each removed bend has left by the plate or corner they close. For each
 * bend, FindHealFaces makes two passes over the same ordered set of faces: one by the bend's
 * positions in contour flanges, the other by its corners. Both look up the plate next to a face
 * first, and turn to heal planes only where the bend has left more than two faces. The results
 * gather in one finder, which hands them over at the end.
 */
#include "update/sheetmetal/HealFaces.h"

#include <algorithm>
#include <optional>
#include <set>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Xform.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/PlateConstruction.h"

namespace VOVERAD019 {
namespace {

// Rows of the flange's own plates start at 0, so this value cannot be mistaken for one of them.
constexpr int kBaseRow = -1;  // of the plate that a flange stands on

class HealFaceFinder {
 public:
  HealFaceFinder(Interaction& interaction, const SheetMetalRecords& records)
      : interaction_(interaction), kernel_(BaseOf(interaction).GetBXUtils()), records_(records) {}

  void AddToFlanges(int bend, const std::set<int>& faces);
  void AddToCorners(int bend, const std::set<int>& faces);
  // Moves the result out, so this has to be the last call on a finder.
  HealFaces Take() { return std::move(found_); }

 private:
  struct PlateAndRow {
    int plate = 0;
    int row = 0;
  };
  int FindNeighbourPlate(int face, const QORBody& body) const;
  int FindPlateOnBody(int plate, const QORBody& body) const;
  std::optional<PlateAndRow> FindPlateAndRow(int face, ContourFlange& flange, int column) const;
  bool IsOnHealPlaneOfColumn(int face, const ContourFlange& flange, const PlateAndRow& place, int column) const;
  bool IsOnHealPlaneOfPlate(int face, int plate, const Xform& move) const;
  bool IsOnPlane(int face, const Reference* plane, const Xform& move) const;
  const Reference* GetHealPlaneOfBasePlate(const ContourFlange& flange, int basePlate) const;

  Interaction& interaction_;
  BXUtils& kernel_;
  const SheetMetalRecords& records_;
  HealFaces found_;
};

// A bend between two plates leaves a face on each. Where it leaves more, its own are those on the plates' heal planes.
void HealFaceFinder::AddToFlanges(int bend, const std::set<int>& faces) {
  const auto positions = records_.flangeBendPositions.find(bend);
  if (positions == records_.flangeBendPositions.end()) return;
  // A bend can have several positions, and a face is entered once for each of them that gives it a
  // plate.
  for (const FlangePosition& position : positions->second) {
    const auto edited = records_.flangeEditTypes.find(position.flange);
    // A flange without a record counts as type 0, which leaves the choice to the number of faces
    // and the plane test.
    const int editType = edited == records_.flangeEditTypes.end() ? 0 : edited->second;
    for (const int face : faces) {
      const std::optional<PlateAndRow> place = FindPlateAndRow(face, *position.flange, position.column);
      if (!place) continue;
      // Up to two faces are taken as they are. Of three or more, each has to lie on a heal plane,
      // unless the edit type is 1 or 2, which takes every face with a plate.
      const bool isOwn = editType == 1 || editType == 2 || faces.size() <= 2 ||
                         IsOnHealPlaneOfColumn(face, *position.flange, *place, position.column);
      if (isOwn) found_.ofFlangePlates[place->plate].emplace_back(face, position);
    }
  }
}

// One face for each of the two plates.
void HealFaceFinder::AddToCorners(int bend, const std::set<int>& faces) {
  const auto corners = records_.bendCorners.find(bend);
  if (corners == records_.bendCorners.end() || corners->second.empty()) return;
  // Set only once a face has been accepted, so a face that fails the plane test leaves its plate
  // open for the next one. If faces 12, 15 and 19 lie next to plates 3, 3 and 4, all on heal
  // planes, 12 and 19 are taken and 15 is skipped.
  int firstPlate = 0;
  for (const int face : faces) {
    const int plate = FindNeighbourPlate(face, corners->second.front()->GetBody());
    if (!plate || plate == firstPlate) continue;
    if (faces.size() > 2 && !IsOnHealPlaneOfPlate(face, plate, Xform::Identity())) continue;
    // The plate comes first in these pairs, whereas the lists for flange plates have the face
    // first.
    for (Corner* const corner : corners->second) found_.ofCorners[corner].emplace_back(plate, face);
    if (firstPlate) return;
    firstPlate = plate;
  }
}

// 0 for none.
int HealFaceFinder::FindNeighbourPlate(int face, const QORBody& body) const {
  // The first neighbour whose plate is found on the body decides. Neighbours without a plate, or
  // with one that belongs elsewhere, are passed over.
  for (const int neighbour : kernel_.FaceGetAdjacentFaces(face)) {
    const int plate = BaseOf(interaction_).Model()->FaceGetPlate(neighbour);
    const int found = plate ? FindPlateOnBody(plate, body) : 0;
    if (found) return found;
  }
  return 0;
}

// The plate itself, unless the host edits another body in place of the given one.
int HealFaceFinder::FindPlateOnBody(int plate, const QORBody& body) const {
  const QORBody alternate = GetAlternateBody(body);
  if (!alternate.IsNotNull()) return plate;
  // With an alternate body, only a plate on that body counts. It is traced to the given body by
  // its identifier, and several matches give 0 just as none does, since the plate could not be
  // told.
  if (alternate != BaseOf(interaction_).EntityGetParentBody(plate)) return 0;
  const QOR::Version version = BaseOf(interaction_).GetInterfaceVersion();
  const std::vector<int> plates = body.FindPlatesById(version, KYMUtils::AskPlateIdentifier(version, plate));
  return plates.size() == 1 ? plates.front() : 0;
}

// A plate that the records do not list for this flange can only be the base plate of the column,
// so it is compared with the plate under the column's base face. No value means that the face
// belongs to neither.
std::optional<HealFaceFinder::PlateAndRow> HealFaceFinder::FindPlateAndRow(int face, ContourFlange& flange,
                                                                           int column) const {
  const int plate = FindNeighbourPlate(face, QORBody::QORBodyOfEntity(flange.GetPlate(0, 0)));
  if (!plate) return std::nullopt;
  const auto positions = records_.flangePlatePositions.find(plate);
  if (positions != records_.flangePlatePositions.end()) {
    // A plate may be recorded for several flanges, so the entry of this one is searched for. Only
    // its row is used, as the column comes from the bend.
    const auto position = std::ranges::find(positions->second, &flange, &FlangePosition::flange);
    if (position != positions->second.end()) return PlateAndRow{plate, position->row};
  }
  const Reference* const base = flange.GetBaseFaceReferenceForColumn(column);
  if (!base || BaseOf(interaction_).Model()->FaceGetPlate(base->GetEntityTag()) != plate) return std::nullopt;
  return PlateAndRow{plate, kBaseRow};
}

// Column 0 has plates with constructions; the others repeat it.
bool HealFaceFinder::IsOnHealPlaneOfColumn(int face, const ContourFlange& flange, const PlateAndRow& place,
                                           int column) const {
  if (place.row != kBaseRow && column == 0) return IsOnHealPlaneOfPlate(face, place.plate, Xform::Identity());
  Xform move;
  // The move carries heal planes of column 0 to this column. Without it there is nothing to
  // compare with, and the face does not count as the bend's own.
  if (!flange.CalculateColumnXform(column, move)) return false;
  if (place.row != kBaseRow) return IsOnHealPlaneOfPlate(face, flange.GetPlate(0, place.row), move);
  int basePlate = place.plate;
  // If the columns stand on separate base plates, the plate next to the face is that of its own
  // column, while the heal plane to be moved belongs to the base plate of column 0.
  if (!flange.IsSingleBasePlateContourFlange()) {
    const Reference* const base = flange.GetBaseFaceReferenceForColumn(0);
    basePlate = base ? BaseOf(interaction_).Model()->FaceGetPlate(base->GetEntityTag()) : 0;
  }
  return IsOnPlane(face, GetHealPlaneOfBasePlate(flange, basePlate), move);
}

// At the joint to the flange's first plate.
const Reference* HealFaceFinder::GetHealPlaneOfBasePlate(const ContourFlange& flange, int basePlate) const {
  const PlateConstruction* const construction = BaseOf(interaction_).FindPlateConstruction(basePlate);
  if (!construction) return nullptr;
  const QOR::Version version = BaseOf(interaction_).GetInterfaceVersion();
  for (const int joint : KYMUtils::AskPlateJoints(version, flange.GetPlate(0, 0))) {
    int first = 0, second = 0;
    KYMUtils::AskJointPlates(version, joint, &first, &second);
    // The base plate may be on either side of the joint, so both are compared.
    if (first == basePlate || second == basePlate) return construction->GetHealPlane(joint);
  }
  return nullptr;
}

// The joint is not known here, so a match with any of the plate's heal planes is enough. A plate
// without a construction has no match.
bool HealFaceFinder::IsOnHealPlaneOfPlate(int face, int plate, const Xform& move) const {
  const PlateConstruction* const construction = BaseOf(interaction_).FindPlateConstruction(plate);
  return construction && std::ranges::any_of(construction->GetHealPlanes(),
                                             [&](const Reference* plane) { return IsOnPlane(face, plane, move); });
}

// The move applies to the plane alone, because the face already lies in its own column. A null
// plane gives false, so callers can pass on a heal plane that was not found.
bool HealFaceFinder::IsOnPlane(int face, const Reference* plane, const Xform& move) const {
  GeometryDefinition ofFace, ofPlane;
  return plane && kernel_.EntityGetGeometryDefinition(face, ofFace) == EntityClass::Plane &&
         kernel_.EntityGetGeometryDefinition(plane->GetEntityTag(), ofPlane, &move) == EntityClass::Plane &&
         ArePlanesCoincident(ofFace.position, ofFace.axis, ofPlane.position, ofPlane.axis);
}

}  // namespace

HealFaces FindHealFaces(Interaction& interaction, const std::map<int, std::vector<int>>& facesOfBends,
                        const SheetMetalRecords& records) {
  if (BaseOf(interaction).GetContourFlanges().empty() && BaseOf(interaction).GetCorners().empty()) return {};
  HealFaceFinder finder(interaction, records);
  for (const auto& [bend, faces] : facesOfBends) {
    // The set drops repeated faces, which matters because the finder counts them: 7, 7 and 9 are
    // two faces and need no plane test. Its order also settles which face a corner takes first.
    const std::set<int> ordered(faces.begin(), faces.end());
    finder.AddToFlanges(bend, ordered);
    finder.AddToCorners(bend, ordered);
  }
  return finder.Take();
}

}  // namespace VOVERAD019
