// What makes a corner, and whether one still holds.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/HealPlane.h"
#include "sheetmetal/OutwardPlane.h"

namespace VOVERAD019 {
namespace {

using Levels = Corner::Levels;
template <class Value>
using Sides = Corner::Sides<Value>;

// IsSatisfied reports these: side faces not parallel to the line where the plates meet, a wrong
// distance without overlap, a wrong distance with overlap, and faces of one side that do not share
// a plane.
constexpr QOR::InvalidityType kSlanted{26}, kWrongGap{27}, kWrongOverlap{28}, kUneven{29};

// Meant for planar faces only. The result of the query is not passed on, so callers test the face
// first, as SideChecker does.
GeometryDefinition PlaneOf(int face) {
  GeometryDefinition plane;
  BXUtils().EntityGetGeometryDefinition(face, plane);
  return plane;
}

bool IsCoplanar(const GeometryDefinition& a, const GeometryDefinition& b) {
  return ArePlanesCoincident(a.position, a.axis, b.position, b.axis);
}

// The faces of one side: on each level those of one plate, in one plane.
class SideChecker {
 public:
  SideChecker(Interaction& interaction, bool isFlared) : interaction_(interaction), isFlared_(isFlared) {}

  // Collects the faces while it checks them, so GetFaces is complete only after a success. Empty
  // levels are allowed.
  QOR::ResultType Check(const Levels& levels) {
    std::optional<GeometryDefinition> ofSide;
    for (const std::vector<int>& level : levels) {
      for (const int face : level) {
        // The insertion doubles as the test for duplicates: a face named twice, even on different
        // levels, is refused. The planar test has to come before PlaneOf is called below.
        if (!faces_.insert(face).second || !interaction_.Model()->FaceIsThicknessFace(face) ||
            !BXUtils().FaceIsPlanar(face) || interaction_.IsCornerThicknessFace(face)) {
          return QOR::ResultTypeNotFound;
        }
        const bool isBesideFirst =
            interaction_.Model()->FaceGetPlate(face) == interaction_.Model()->FaceGetPlate(level.front()) &&
            IsCoplanar(PlaneOf(face), PlaneOf(level.front()));
        if (!isBesideFirst) return QOR::ResultTypeNotFound;
        // The levels of a flared side must all share the plane of its first face. Other sides may
        // step from level to level, as long as each level is flat in itself.
        if (isFlared_ && ofSide && !IsCoplanar(PlaneOf(face), *ofSide)) return QOR::ResultTypeHealPlaneFailed;
        if (!ofSide) ofSide = PlaneOf(face);
      }
    }
    return QOR::ResultTypeSuccess;
  }
  const std::set<int>& GetFaces() const { return faces_; }

 private:
  Interaction& interaction_;
  const bool isFlared_;
  std::set<int> faces_;
};

// Passes over empty levels; 0 when the side has no face at all.
int FirstFaceOf(const Levels& levels) {
  const auto level = std::ranges::find_if(levels, [](const std::vector<int>& faces) { return !faces.empty(); });
  return level == levels.end() ? 0 : level->front();
}

// A flared side ends where its base plate does.
bool EndsWithBasePlate(QOR::Version version, int face, int basePlate, int bend) {
  PlateConstruction::HealPlane end;
  // A plane that cannot be computed counts as a mismatch, and CheckCorner reports both in the same
  // way.
  if (!PlateConstruction::ComputeHealPlaneForPlanarPlate(KYMUtils::AskPlateLayerFaces(version, basePlate), bend, end)) {
    return false;
  }
  const GeometryDefinition plane = PlaneOf(face);
  return ArePlanesCoincident(plane.position, plane.axis, end.position, end.normal);
}

// Only reads the model, so a refusal leaves nothing to undo. Cheap tests of the faces come first;
// the plates and the joining bend are looked up once those hold.
QOR::ResultType CheckCorner(Interaction& interaction, const Sides<Levels>& faces, const Sides<Reference*>& bases,
                            QOR::CornerType type) {
  const CornerTraits::Gap gap = TraitsOf(type).gap;
  const bool isFlared = gap == CornerTraits::Gap::None;
  Sides<SideChecker> sides = {SideChecker(interaction, isFlared), SideChecker(interaction, isFlared)};
  // Levels are paired by index, so a level that only one side has needs an empty list on the
  // other.
  if (faces[0].size() != faces[1].size()) return QOR::ResultTypeNotFound;
  for (int side = 0; side < 2; ++side) {
    if (const QOR::ResultType result = sides[side].Check(faces[side])) return result;
  }
  std::set<int> all = sides[0].GetFaces();
  all.insert(sides[1].GetFaces().begin(), sides[1].GetFaces().end());
  const bool isOnOneBody = std::ranges::all_of(
      all, [&](int face) { return QORBody::QORBodyOfEntity(face) == QORBody::QORBodyOfEntity(*all.begin()); });
  // The union is as large as both sets together only when no face is on both sides: two and two
  // faces with one in common give 3, not 4. With no faces at all the body test above never runs
  // its lambda, so the empty set is not dereferenced.
  if (all.empty() || all.size() != sides[0].GetFaces().size() + sides[1].GetFaces().size() || !isOnOneBody) {
    return QOR::ResultTypeNotFound;
  }

  Sides<int> plates{};
  for (int side = 0; side < 2; ++side) {
    const int face = bases[side] ? bases[side]->GetEntityTag() : 0;
    // A reference to something other than a face gives plate 0, which refuses the corner.
    plates[side] = BXUtils().EntityIsFace(face) ? interaction.Model()->FaceGetPlate(face) : 0;
    if (!plates[side]) return QOR::ResultTypeNotFound;
  }
  const QOR::Version version = interaction.GetInterfaceVersion();
  int inner = 0, outer = 0;
  // Types without a given gap need a feature that joins the two base plates. Flared ones use its
  // outer face below, so it has been found whenever that loop runs.
  if (gap != CornerTraits::Gap::Given &&
      !KYMUtils::GetComplexFeatureJoiningPlates(
          version, plates[0], plates[1], *interaction.GetFeatureMultipleBodyParameters(plates[0]), &inner, &outer)) {
    return QOR::ResultTypeNotFound;
  }
  // What else names the faces only a corner between two bends of one plate can take along.
  const bool isPlain = gap == CornerTraits::Gap::Given && plates[0] == plates[1] && faces[0].size() == 1;
  if (!isPlain &&
      std::ranges::any_of(all, [&](int face) { return FaceCarriesInteractionReferences(interaction, face); })) {
    return QOR::ResultTypeNotFound;
  }
  for (int side = 0; isFlared && side < 2; ++side) {
    // One face stands for the whole side, because SideChecker has already put all faces of a
    // flared side in one plane. A side without faces has nothing to compare.
    const int face = FirstFaceOf(faces[side]);
    if (face && !EndsWithBasePlate(version, face, plates[side], outer)) return QOR::ResultTypeHealPlaneFailed;
  }
  return QOR::ResultTypeSuccess;
}

}  // namespace

// The edges and vertices count too, since an object may hold on to the face through them.
// References that no object uses are ignored.
bool FaceCarriesInteractionReferences(Interaction& interaction, int face) {
  BXUtils kernel;
  std::vector<int> entities = {face};
  const std::vector<int> edges = kernel.FaceGetEdges(face), vertices = kernel.FaceGetVertices(face);
  entities.insert(entities.end(), edges.begin(), edges.end());
  entities.insert(entities.end(), vertices.begin(), vertices.end());
  const auto isUsed = [](const Reference* reference) { return !reference->GetUsingObjects().empty(); };
  return std::ranges::any_of(entities, [&](int entity) {
    return std::ranges::any_of(Reference::FindInteractionReferences(&interaction, entity), isUsed);
  });
}

Corner* Corner::Create(Interaction* interaction, const Sides<Levels>& faces, const Sides<Reference*>& bases,
                       QOR::CornerType type, QOR::ResultType& result) {
  result = CheckCorner(*interaction, faces, bases, type);
  if (result) return nullptr;
  // Set ahead, so that each early return below reports a failure. Success is only written at the
  // end.
  result = QOR::ResultTypeNotFound;

  // The complement of an identifier that is zero or more is negative: 41 gives -42.
  // SwapToAlternate relies on that sign to find the feature again.
  FeatureDefinition definition = {.type = KYM::FeatureType::Complex, .identifier = ~interaction->GetLastEntityId()};
  for (std::size_t level = 0; level < faces[0].size(); ++level) {
    for (int side = 0; side < 2; ++side) {
      // Levels count from 1 because 0 has no sign to tell the sides apart. Index 0 gives 1 and -1,
      // index 1 gives 2 and -2.
      const int label = (side ? -1 : 1) * static_cast<int>(level + 1);
      for (const int face : faces[side][level]) {
        definition.topols.push_back(face);
        definition.labels.push_back(label);
      }
      // Once for each label that has faces, however many they are.
      if (!faces[side][level].empty()) definition.variationalLabels.push_back(label);
    }
  }
  // Counted before the list may be cleared below. Two levels with nothing on the second side of
  // level 2 leave the labels 1, -1 and 2, so 3.
  definition.canonicalTopols = static_cast<int>(definition.variationalLabels.size());
  // Both references can be used without a test here, since CheckCorner refuses a missing one.
  const bool remainsVariational =
      faces[0].size() == 1 && interaction->Model()->FaceGetPlate(bases[0]->GetEntityTag()) ==
                                  interaction->Model()->FaceGetPlate(bases[1]->GetEntityTag());
  if (!remainsVariational) definition.variationalLabels.clear();
  definition.variationalRoles.assign(definition.variationalLabels.size(), KYM::Role::RemainsVariational);

  const int feature =
      KYMUtils::MakeFeature(*interaction->GetFeatureMultipleBodyParameters(definition.topols.front()), definition);
  int attribute = 0;
  if (!feature) return nullptr;
  KYMUtils::CreateEmptyAttrib(interaction->GetInterfaceVersion(), feature, interaction->GetCornerAttDefTag(),
                              attribute);
  if (!attribute) {
    // Without the attribute nothing would lead from the feature to a corner, so the feature is
    // taken out again.
    KYMUtils::DeleteFeatureOnly(feature);
    return nullptr;
  }
  // Gap and overlap keep their starting values; callers set them afterwards.
  auto* const made = new Corner(interaction);
  made->NotifyCreated();
  made->state_.type = type;
  made->state_.feature = feature;
  made->state_.bases = bases;
  made->RegisterWithInteraction();
  // Stores the corner's own tag, so it stays after the registration.
  made->WriteAttribute(attribute);
  result = QOR::ResultTypeSuccess;
  return made;
}

// Whether it holds.

namespace {

// The flange that a plate belongs to; false for one of several.
bool FindOnlyFlange(Interaction& interaction, int plate, const ContourFlange*& flange) {
  flange = nullptr;
  for (const int face : KYMUtils::AskPlateLayerFaces(interaction.GetInterfaceVersion(), plate)) {
    for (const Reference* const reference : Reference::FindInteractionReferences(&interaction, face)) {
      for (const Object* const user : reference->GetUsingObjects()) {
        const auto* const found = dynamic_cast<const ContourFlange*>(user);
        if (!found || found->IsBaseFaceReference(reference)) continue;
        if (flange && flange != found) return false;
        flange = found;
      }
    }
  }
  return true;
}

// Of the faces of each side; 0 when they lie on several.
Sides<int> FindSidePlates(Interaction& interaction, const Sides<std::vector<int>>& faces) {
  Sides<int> plates{};
  for (int side = 0; side < 2; ++side) {
    std::set<int> found;
    for (const int face : faces[side]) found.insert(interaction.Model()->FaceGetPlate(face));
    if (found.size() == 1) plates[side] = *found.begin();
  }
  return plates;
}

}  // namespace

// The result tells whether the corner could be judged, the return value whether it holds.
// NotAllowed means that it could not be asked, and Success with false that it was measured and
// found wrong, with the fault in the lists.
bool Corner::IsSatisfied(QOR::ResultType& result, int* count, std::vector<int>* entities,
                         std::vector<QOR::InvalidityType>* types) {
  Interaction& interaction = *GetInteraction();
  const std::map<int, std::vector<int>> labels = GetFacesByLabel();
  const CornerTraits& traits = GetTraits();
  const bool isPlain = traits.gap == CornerTraits::Gap::Given && labels.size() == 2 && labels.contains(1) &&
                       labels.contains(-1) && BasePlatesAreSame();
  result = QOR::ResultTypeNotAllowed;
  if (!isPlain) return false;
  const Sides<std::vector<int>> faces = {labels.at(1), labels.at(-1)};
  const Sides<int> plates = FindSidePlates(interaction, faces);
  Sides<const ContourFlange*> flanges{};
  for (int side = 0; side < 2; ++side) {
    if (!plates[side] || !FindOnlyFlange(interaction, plates[side], flanges[side])) return false;
  }
  // Two sides of one flange are not judged. Two plates without a flange are.
  if (flanges[0] && flanges[0] == flanges[1]) return false;
  const auto bends = FindMatchingBendFaces(GetBasePlates(), plates);
  // The faces beside the inner bends are the layers from which the distances below are measured.
  const auto beside = bends ? FindLayerFacesAdjacentToBends(plates, bends->inner) : std::nullopt;
  if (!beside) return false;

  // Always returns false, so that it can end an expression after "or" as well as a return.
  const auto refuse = [&](QOR::InvalidityType fault) {
    Interaction::AddInvalidEntity(count, entities, nullptr, GetTag(), 0);
    if (types) types->push_back(fault);
    return false;
  };
  Sides<OutwardPlane> ends, layers;
  for (int side = 0; side < 2; ++side) {
    ends[side] = ReadOutwardPlane(faces[side].front());
    layers[side] = ReadOutwardPlane(beside->above[side]);
    // Comparing with the first face is enough, and lets that face stand for its side from here on.
    const bool isEven = std::ranges::all_of(
        faces[side], [&](int face) { return IsCoplanar(PlaneOf(face), PlaneOf(faces[side].front())); });
    if (isEven) continue;
    result = QOR::ResultTypeCornerInvalid;
    return refuse(kUneven);
  }
  // From here on the corner can be judged, so the faults below leave the result at Success.
  result = QOR::ResultTypeSuccess;

  Vec line;
  Dir along;
  const bool meet =
      IntersectPlanes(layers[0].position, layers[0].normal, layers[1].position, layers[1].normal, &line, &along);
  // When the line runs parallel to both side planes, its distance to each is the same all along,
  // and one point of it is enough to measure from. Layers that do not intersect are refused here
  // too.
  if (!meet || !AreDirsPerpendicular(along, ends[0].normal) || !AreDirsPerpendicular(along, ends[1].normal)) {
    return refuse(kSlanted);
  }
  const auto isAt = [&](int side, const Vec& point, double distance) {
    return IsEqualLinear(distance, DistancePointToPlane(point, ends[side].position, ends[side].normal));
  };
  if (!traits.overlaps) {
    // Without overlap both sides keep the same distance from the line.
    return (isAt(0, line, state_.gapSize) && isAt(1, line, state_.gapSize)) || refuse(kWrongGap);
  }
  // One side reaches over the line. At a blunt corner the gap begins where it ends.
  const double thickness = KYMUtils::AskPlateThickness(GetVersion(), plates[0]);
  // The ratio is a share of the thickness: a plate 2 thick with a ratio of 0.5 has its first side
  // 1 away from the line.
  if (!isAt(0, line, thickness * state_.overlapRatio)) return refuse(kWrongOverlap);
  Vec from = line;
  const bool isBlunt = FaceNormalsWithinRightAngle(beside->above[0], beside->above[1]);
  // Moves the starting point to where the first side's plane cuts its own layer. At other corners
  // the gap is measured from the line itself.
  if (isBlunt && !IntersectPlanes(layers[0].position, layers[0].normal, ends[0].position, ends[0].normal, &from)) {
    return refuse(kWrongOverlap);
  }
  // Only the second side is measured against the gap, since the first has been checked against the
  // overlap.
  return isAt(1, from, state_.gapSize) || refuse(kWrongOverlap);
}

}  // namespace VOVERAD019
