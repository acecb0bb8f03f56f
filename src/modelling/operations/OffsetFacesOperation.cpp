/*
 * Offsets faces and profile edges by a value, or changes the thickness of shells and plates. The
 * offset relations are read from the model at construction and again in Reset, and the solver's
 * construction is built from them or from the entities. SetNewValue has to come before
 * SetupForSolve, which hands the stored number to that construction, and before AddFaceChanges,
 * which turns it into face operations. That number is a distance for plain offsets, a change of
 * thickness for shells, and the whole new thickness for sheet metal, where the entities are bodies
 * instead of faces.
 */
#include "modelling/operations/OffsetFacesOperation.h"

#include <algorithm>
#include <array>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/KernelTag.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/FeatureProperties.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureOptions.h"
#include "features/ModelDataCache.h"
#include "features/patterns/RepeatedFaces.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/InteractionBase.h"
#include "interaction/geometry/CSysAttribData.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/options/OffsetFacesOptions.h"
#include "sheetmetal/OutwardPlane.h"
#include "sheetmetal/Profile.h"
#include "solver/Solver.h"
#include "update/UpdateManager.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

// One face of the first layer of each plate.
std::vector<int> GetLayerFaces(QOR::Version version, const std::vector<int>& bodies) {
  std::vector<int> faces;
  for (const int body : bodies) {
    for (const int plate : QORBody::FromTag(body).FindPlatesById(version, 0)) {
      std::vector<int> first, second;
      KYMUtils::AskPlateLayerFacesBySide(version, plate, &first, &second);
      // A plate without a face on its first side adds nothing, so there may be fewer faces than
      // plates.
      if (!first.empty()) faces.push_back(first.front());
    }
  }
  return faces;
}

// A feature whose frame is tied to a body can be made again; one that has no frame needs none.
bool CanBeMadeAgain(Interaction* interaction, int feature) {
  CSysAttribData frame;
  frame.attribute = CoordinateSystem::FindCSysAttrib(interaction, feature);
  // The order matters: the constraining type can be looked at once the attribute has been read,
  // and a failed read counts as a frame that is not tied.
  return !frame.attribute ||
         (frame.ReadAttributeData() && frame.constrainingType == QOR::CoordinateSystemConstrainingTypeRigidToNCS);
}

// The operation itself says what becomes of the other side.
void UseOffsetConnection(FaceChanger& changer, int face, int alignment) {
  // The parameter is a copy, so the mapping changes the key for the lookup below and not the
  // caller's face.
  if (changer.GetUpdateManager()) changer.GetUpdateManager()->MapToProfileEdgeIfEntityIsSweptFace(face);
  if (OffsetData* const connection = changer.GetConfigureConnections().GetOffsetConnectionOfFace(face, alignment)) {
    connection->SetUsedInKYMPropagationFlag(true);
  }
}

// Which way an axis goes that stays as far from two layers, when these go outwards by so much. A rolled layer has it on
// a circle about its own axis. None between parallel layers.
std::optional<Vec> FindWayAside(const Vec& axis, const std::array<std::pair<int, double>, 2>& layers) {
  // Each round measures how far each layer still is from its goal and adds a step for both. Flat
  // layers keep their normals, but that of a rolled one turns as the axis moves, so one step would
  // not do for it. The count is fixed, with no test for an early end.
  constexpr int kSteps = 10;
  Vec way;
  for (int i = 0; i < kSteps; ++i) {
    Dir normals[2];
    double left[2];
    for (int side = 0; side < 2; ++side) {
      const auto& [layer, outwards] = layers[side];
      GeometryDefinition roll;
      if (BXUtils().EntityGetGeometryDefinition(layer, roll) == EntityClass::Cylinder) {
        const Vec before = axis - ProjectPointOnLine(axis, roll.position, roll.axis);
        const Vec now = axis + way - ProjectPointOnLine(axis + way, roll.position, roll.axis);
        // The sign tells on which side of the rolled layer the axis lies. With radius 10, an axis
        // 12 away from the roll axis and 1 outwards, nothing is left once it is 13 away. An axis 8
        // away gets sense -1 and is done at 7.
        const double sense = before.Length() > roll.radius ? 1 : -1;
        normals[side] = Dir(sense * now);
        left[side] = outwards - sense * (now.Length() - before.Length());
      } else {
        normals[side] = ReadOutwardPlane(layer).normal;
        // What is left is the part of the way not yet gone along the normal: with 2 outwards and a
        // way of 0.5 along the normal, 1.5 remains.
        left[side] = outwards - DotProduct(way, normals[side]);
      }
    }
    const std::optional<Vec> step = FindStepWithPlanes(normals[0], left[0], normals[1], left[1]);
    if (!step) return std::nullopt;
    way = way + *step;
  }
  return way;
}

}  // namespace

// Options may be null. No directions are then worked out, and AddOffset refuses a profile edge, as
// it cannot tell to which side to go.
OffsetFacesOperation::OffsetFacesOperation(Interaction* interaction, const std::vector<int>& entities,
                                           OffsetFacesOptions* options, OffsetType type)
    : Operation(interaction), type_(type), options_(options), entities_(entities) {
  // Adaptive lift is allowed just when the interaction has no profiles.
  isAdaptiveLiftAllowed_ = BaseOf(interaction)->GetProfiles().empty();
  ReadOffsetData();
  if (options) CalculateOffsetDirections(options->GetSettings().directions);
}

OffsetFacesOperation::~OffsetFacesOperation() = default;

QOR::OperationType OffsetFacesOperation::GetType() const {
  // Both shell types report the same operation type; the difference between them shows in the
  // value and in the faces that move.
  if (type_ == OffsetType::Values) return QOR::OperationTypeDragOffsetFaces;
  return type_ == OffsetType::SheetMetalThickness ? QOR::OperationTypeChangeSheetMetalThickness
                                                  : QOR::OperationTypeDragShellThickness;
}

// The face's own side comes first. One relation that several faces name is one.
void OffsetFacesOperation::ReadOffsetData() {
  offsets_.Clear();
  dominantPlateSides_.clear();  // which tells how the sides stand
  const bool areBodies = type_ == OffsetType::SheetMetalThickness;
  const ModelQuestion model = BaseOf(interaction_)->Model();
  for (const int face : areBodies ? GetLayerFaces(BaseOf(interaction_)->GetInterfaceVersion(), entities_) : entities_) {
    std::vector<QOROffsetData> relations;
    if (!model->FaceGetOffsetData(face, relations)) continue;
    for (const QOROffsetData& relation : relations) {
      OffsetData offset(relation);
      // A face that an earlier relation of the same alignment already covers is passed over.
      // Without this, two entities on one relation would add it twice, and its faces would be
      // seeded and offset twice.
      if (offsets_.GetOffsetDataOfType(face, offset.GetAlignment())) continue;
      // Comparing addresses tells which of the two lists holds the face, so this has to ask the
      // relation itself and not the copy made from it. After the swap side 1 is the face's own
      // side, on which GetSide1Faces and GetFixedRDPs build.
      if (&relation.GetSideOf(face) == &relation.side2Faces) offset.SwapSides();
      offsets_.AddOffsetData(offset, nullptr);
    }
  }
}

// Bodies without a plate have no thickness to change.
bool OffsetFacesOperation::HasValidRigidGroups() const {
  return type_ != OffsetType::SheetMetalThickness || !offsets_.GetOffsetDataArray().empty();
}

void OffsetFacesOperation::AddSolverData(Solver& solver, bool) {
  const bool isByValue = type_ == OffsetType::Values;
  // A plain offset is built from the entities and their directions, even where faces have
  // relations. The other types are built from the relations, because the entities may be bodies.
  auto construction = isByValue ? std::make_unique<OffsetConstruction>(solver, entities_, directions_)
                                : std::make_unique<OffsetConstruction>(solver, offsets_, type_, dominantPlateSides_);
  // The solver takes over the ownership below. This bare pointer stays for SetupForSolve and must
  // not be used after the solver has let the construction go.
  construction_ = construction.get();
  const std::vector<int> faces = isByValue ? entities_ : GetAllOffsetFaces();
  solver.RegisterOffsetConstruction(std::move(construction), {faces.begin(), faces.end()});
}

// An offset counts from where the edit begins. The thickness of plates is given once, when the edit is staged.
void OffsetFacesOperation::ResetConfigure() {
  if (type_ != OffsetType::SheetMetalThickness) value_ = 0;
  // The blend queries fill this on demand, so the next one asks the model afresh.
  nonBlendFaces_.reset();
  // From here on SetupForSolve does nothing until AddSolverData has made another construction.
  construction_ = nullptr;
  Operation::ResetConfigure();
}

// The last run may have changed the thickness, or used up a face.
bool OffsetFacesOperation::Reset() {
  const auto isLive = [this](int entity) { return BaseOf(interaction_)->GetBXUtils().EntityIsValid(entity); };
  Operation::Reset();
  // One lost entity is enough to fail. The relations then stay as they were read before, since
  // they cannot be read for an entity that is gone. The flag is set after the base has run, so
  // that this result is the one that stands.
  isReset_ = !std::ranges::all_of(entities_, isLive);
  if (!isReset_) ReadOffsetData();
  return !isReset_;
}

void OffsetFacesOperation::SetupForSolve(Solver&) {
  if (construction_) construction_->SetValue(value_);
}

// A wall of which the toolkit did not tell would stay behind the others.
QOR::ResultType OffsetFacesOperation::SetNewValue(double value) {
  const bool isShell = type_ == OffsetType::ShellThickness || type_ == OffsetType::SymmetricShellThickness;
  const auto& offsets = offsets_.GetOffsetDataArray();
  const auto isKnown = [this](int face) { return HasOffsetData(face); };
  if (isShell && (offsets.empty() || !std::ranges::all_of(entities_, isKnown))) return QOR::ResultTypeFailed;
  // Shells are given their whole thickness, but the change is what gets stored, measured on the
  // first relation. With a thickness of 3 and a new value of 5 this is 2, and a symmetric shell
  // halves it to 1 for each side.
  value_ = isShell ? value - offsets.front().GetThickness() : value;
  if (type_ == OffsetType::SymmetricShellThickness) value_ /= 2;
  return QOR::ResultTypeSuccess;
}

QOR::ResultType OffsetFacesOperation::GetNewValue(double& value) const {
  // This is the stored number and not what SetNewValue was given: a shell of thickness 3 set to 5
  // gives back 2, or 1 when symmetric. AddFaceChanges relies on that.
  value = value_;
  return QOR::ResultTypeSuccess;
}

void OffsetFacesOperation::GetSeedData(RefDefPairs& seeds) {
  for (const int entity : entities_) {
    // An entity that has a relation comes in with the loop below, along with the faces on the
    // other side. Entities of the other types are not seeded by themselves, as they may be bodies.
    if (type_ == OffsetType::Values && !HasOffsetData(entity)) seeds.push_back({entity, nullptr});
  }
  for (const OffsetData& offset : offsets_.GetOffsetDataArray()) {
    for (const int face : offset.GetAllFaces()) seeds.push_back({face, nullptr});
  }
  GetAdaptiveLiftSeedData(seeds);
}

bool OffsetFacesOperation::GetBodies(std::set<QORBody>& bodies) {
  // For sheet metal the entities are the bodies already, so the base is not asked.
  if (type_ != OffsetType::SheetMetalThickness) return Operation::GetBodies(bodies);
  for (const int body : entities_) bodies.insert(QORBody::FromTag(body));
  return true;
}

bool OffsetFacesOperation::MovesLayer(int face) const {
  return type_ == OffsetType::SheetMetalThickness &&
         std::ranges::any_of(offsets_.GetOffsetDataArray(), [face](const OffsetData& offset) {
           // When the dominant side is fixed, side 1 stays and side 2 takes up the whole change.
           // Without a fixed side no layer is reported as moving.
           return offset.FixDominantSide() && std::ranges::count(offset.GetSide2Faces(), face) > 0;
         });
}

void OffsetFacesOperation::GetFixedRDPs(RefDefPairs& pairs) {
  for (const OffsetData& offset : offsets_.GetOffsetDataArray()) {
    // A plate with a fixed dominant side holds side 1, but a plain shell holds side 2, as its own
    // side is the one that moves. A symmetric shell and a plain offset hold neither.
    const bool staysPlate = type_ == OffsetType::SheetMetalThickness && offset.FixDominantSide();
    if (type_ != OffsetType::ShellThickness && !staysPlate) continue;
    for (const int face : staysPlate ? offset.GetSide1Faces() : offset.GetSide2Faces()) {
      pairs.push_back({face, nullptr});
    }
  }
}

// Flat layers move as they are.
void OffsetFacesOperation::GetRDPsWithOperationRigidity(RefDefPairSet& pairs) {
  if (type_ != OffsetType::SheetMetalThickness) return;
  for (const int face : GetAllOffsetFaces()) {
    // A rolled layer gets another radius when it is offset, so it cannot be moved as a rigid whole
    // and is left out.
    if (BaseOf(interaction_)->GetBXUtils().EntityGetGeometryClass(face) == EntityClass::Plane)
      pairs.insert({face, nullptr});
  }
}

void OffsetFacesOperation::GetBlendData(std::set<int>&, std::set<int>& nonBlends) {
  // Worked out once and shared with GetNonBlendFaces until ResetConfigure drops it. The set of
  // blends is left as it came.
  if (!nonBlendFaces_) nonBlendFaces_ = FindNonBlendFaces();
  nonBlends.insert(nonBlendFaces_->begin(), nonBlendFaces_->end());
}

void OffsetFacesOperation::GetNonBlendFaces(std::vector<int>& faces) {
  if (!nonBlendFaces_) nonBlendFaces_ = FindNonBlendFaces();
  faces.insert(faces.end(), nonBlendFaces_->begin(), nonBlendFaces_->end());
}

// A blend stays one unless all that it rests on is offset too. What repeats it in a pattern does as it does.
std::set<int> OffsetFacesOperation::FindNonBlendFaces() const {
  const std::vector<int> changed = GetAllOffsetFaces();
  std::set<int> faces(changed.begin(), changed.end());
  // For thickness edits the faces of the relations are the whole answer; what follows looks at
  // single entities that were named.
  if (type_ != OffsetType::Values) return faces;

  ModelDataCache cache(interaction_);
  std::vector<int> named = entities_;  // the other half of a round face goes along
  // The added pieces count when asking whether a blend's supports are offset, but the loop below
  // still goes over the named entities alone.
  KYMUtils::AddPieces(BaseOf(interaction_)->GetInterfaceVersion(), named);
  const std::set<int> entities(named.begin(), named.end());
  const auto isOffset = [&entities](int under) { return entities.contains(under); };
  std::set<int> known;  // that repeat others
  for (const int entity : entities_) {
    std::vector<int> unders;
    // A blend on faces 1 and 2 is skipped when just face 1 is offset with it, and is taken as an
    // ordinary face when both are. An entity that is no blend always gets past this.
    if (cache.EntityGetBlendUnders(entity, unders) && !std::ranges::all_of(unders, isOffset)) continue;
    faces.insert(entity);
    if (!BaseOf(interaction_)->GetBXUtils().EntityIsFace(entity)) continue;
    // Supports were found, so this is a blend. One already known as a repeat of another needs no
    // second search.
    if (!unders.empty() && !known.contains(entity)) {
      const std::vector<int> repeated = GetRepeatedFaces(*interaction_, entity);
      known.insert(repeated.begin(), repeated.end());
    }
    const std::vector<int> related =
        KYMUtils::FindOffsetOrCoincidentFaces(BaseOf(interaction_)->GetInterfaceVersion(), entity, true, true);
    faces.insert(related.begin(), related.end());
  }
  faces.insert(known.begin(), known.end());
  return faces;
}

// Features that the host makes are made anew on plates of another thickness.
bool OffsetFacesOperation::GetReplacementData(std::vector<int>& rigidFeatures, std::vector<int>&,
                                              std::vector<std::pair<int, QORBody>>&) {
  if (type_ != OffsetType::SheetMetalThickness) return true;
  const QOR::Version version = BaseOf(interaction_)->GetInterfaceVersion();
  const int attdef = BaseOf(interaction_)->GetFeaturePropertiesAttDefTag();
  // A set, because several features may have the same master, which is to be named once.
  std::set<int> masters;
  bool areSound = true;
  for (const int body : entities_) {
    FeatureMultipleBodyParameters& parameters =
        *BaseOf(interaction_)->GetFeatureMultipleBodyParameters(QORBody::FromTag(body));
    std::vector<int> features;
    QORBody::FromTag(body).FindFeaturesOfType(version, 0, KYM::FeatureType::Rigid, parameters, features);
    for (const int feature : features) {
      // After the first feature that cannot be made again the rest are passed over. The masters
      // found until then are still handed out, together with the result false.
      if (!areSound || !FeatureProperties(attdef, version, feature).GetFlag()) continue;
      areSound = CanBeMadeAgain(interaction_, feature);
      if (areSound) masters.insert(parameters.GetMasterFeature(feature));
    }
  }
  Append(rigidFeatures, {masters.begin(), masters.end()});
  return areSound;
}

double OffsetFacesOperation::GetFaceOffsetThickness(int face) const {
  const std::vector<const OffsetData*> offsets = offsets_.GetOffsetDataConst(face);
  // With several relations no single thickness could be named, so that gives 0, just as having
  // none does.
  return offsets.size() == 1 ? offsets.front()->GetThickness() : 0;
}

const KYM_FACE_change_offset_o_s& OffsetFacesOperation::GetKYMOffsetOptions() const {
  // Static, because AddOffset passes its address on. The offsets and the lookup of connections
  // take their alignment from here, which keeps them in step.
  static const KYM_FACE_change_offset_o_s kOptions;
  return kOptions;
}

const Dir* OffsetFacesOperation::GetOffsetDirection(int profileEdge) const {
  const auto found = directions_.find(profileEdge);
  // The pointer leads into the map and is void once the directions are calculated again. Null
  // means that the edge has none.
  return found == directions_.end() ? nullptr : &found->second.direction;
}

// Lines are shifted, and circles get another radius.
std::optional<GeometryChangeForUpdate> OffsetFacesOperation::GetProfileChange(int entity) const {
  const auto wanted = directions_.find(entity);
  GeometryDefinition shape;
  const EntityClass kind = BaseOf(interaction_)->GetBXUtils().EntityGetGeometryDefinition(entity, shape);
  if (wanted == directions_.end() || (kind != EntityClass::Line && kind != EntityClass::Circle)) return std::nullopt;
  const auto& [place, direction] = wanted->second;
  GeometryChangeForUpdate change;
  if (kind == EntityClass::Line) {
    change.SetChange(GeometryChangeForUpdate::Moved);
    change.SetTransform(Xform(Rot(), value_ * Vec(direction)));
  } else {
    change.SetChange(GeometryChangeForUpdate::RadiusChanged);
    // The sign tells whether the circle grows. With its centre at the origin, a place at (5, 0)
    // and a value of 2, the direction (1, 0) gives 2 and (-1, 0) gives -2.
    change.SetRadius(DotProduct(place - shape.position, direction) > 0 ? value_ : -value_);
  }
  return change;
}

std::vector<int> OffsetFacesOperation::GetSide1Faces() const {
  std::vector<int> faces;
  for (const OffsetData& offset : offsets_.GetOffsetDataArray()) Append(faces, offset.GetSide1Faces());
  return faces;
}

std::vector<std::pair<int, int>> OffsetFacesOperation::GetSide2FaceToSide1FacePairs() const {
  std::vector<std::pair<int, int>> pairs;
  for (const OffsetData& offset : offsets_.GetOffsetDataArray()) {
    // Without a face on side 1 there is nothing to count from. Otherwise its first face serves the
    // whole of side 2: sides {1, 2} and {3, 4} give (3, 1) and (4, 1).
    if (offset.GetSide1Faces().empty()) continue;
    for (const int face : offset.GetSide2Faces()) pairs.emplace_back(face, offset.GetSide1Faces().front());
  }
  return pairs;
}

bool OffsetFacesOperation::CalculateOffsetDirections(const std::vector<OffsetDirectionDataUnit>& wanted) {
  // Old entries must go first, since an edge that has a direction is not given another one below.
  directions_.clear();
  std::vector<int> edges;
  std::ranges::copy_if(entities_, std::back_inserter(edges),
                       [this](int entity) { return BaseOf(interaction_)->GetBXUtils().EntityIsEdge(entity); });
  return std::ranges::all_of(wanted, [&](const auto& place) { return CalculateOffsetDirections(place, edges); });
}

bool OffsetFacesOperation::CalculateOffsetDirections(const OffsetDirectionDataUnit& wanted,
                                                     const std::vector<int>& edges) {
  Profile* profile = nullptr;
  // An entity outside the profiles needs no direction, which is no failure.
  if (!BaseOf(interaction_)->IsProfileEntity(wanted.entity, &profile)) return true;
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  Vec position;
  Dir normal, xDirection, tangent;
  profile->GetPlaneDefinition(position, normal, xDirection);
  if (!kernel.EdgeGetCurvatureAtPosition(wanted.entity, wanted.position, tangent)) return false;
  // Tells whether the user points to the side that the edge's own tangent and the profile's normal
  // give.
  const bool isAlong = DotProduct(GetNormalDir(tangent, normal), wanted.direction) > 0;

  for (const auto& [edge, sense] : kernel.EdgeGetConnectedEdgesWithSenses(wanted.entity)) {
    // An edge keeps the direction from the first place that reaches it, and edges that are not
    // being offset get none.
    if (directions_.contains(edge) || std::ranges::find(edges, edge) == edges.end()) continue;
    Vec middle;
    if (!kernel.EdgeGetMidPosition(edge, middle) || !kernel.EdgeGetCurvatureAtPosition(edge, middle, tangent)) {
      return false;
    }
    const Dir side = GetNormalDir(tangent, normal);
    // A connected edge that runs the other way has its own side turned over, so the sense is
    // weighed in to keep the chain on one side. If the user points along the side, sense 1 gives
    // side and sense -1 gives -side; if against it, the two change places.
    directions_[edge] = {middle, isAlong == (sense > 0) ? side : -side};
  }
  return true;
}

bool OffsetFacesOperation::AddFaceChanges(FaceChanger& changer) {
  double distance = 0;
  GetNewValue(distance);
  if (type_ == OffsetType::Values) {
    // The first entity that fails ends the edit, and the repeated chamfers are then not tried. The
    // thickness types below do not fail here.
    return std::ranges::all_of(entities_, [&](int entity) { return AddOffset(changer, entity, distance); }) &&
           AddOffsetsOfRepeatedChamfers(changer, distance);
  }
  if (type_ == OffsetType::SheetMetalThickness) {
    AddPlateOffsets(changer, distance);
    return true;
  }
  // A plain shell moves its own side by the whole change. A symmetric one moves both sides, each
  // by the half that SetNewValue has stored.
  for (const int face : type_ == OffsetType::ShellThickness ? GetSide1Faces() : GetAllOffsetFaces()) {
    AddOffset(changer, face, distance);
    UseOffsetConnection(changer, face, GetKYMOffsetOptions().alignment);
  }
  return true;
}

// A countersink joins its hole to what lies around it. So no pattern takes it along that is solved, and no mirror when
// its hole is offset, too. Only staged edits heed mirrors.
bool OffsetFacesOperation::AddOffsetsOfRepeatedChamfers(FaceChanger& changer, double distance) const {
  ModelDataCache cache(interaction_);
  const bool areMirrorsHeeded =
      interaction_->IsOperationSet() &&
      BaseOf(interaction_)->GetConfigureOptions()->GetConfigureAlgorithm() == QOR::ConfigureAlgorithm2;
  // Starting with the entities keeps a chamfer that was named itself from being offset a second
  // time. If 4 and 8 are named and 4 repeats as 8 and 12, just 12 is added.
  std::set<int> offset(entities_.begin(), entities_.end()), known;  // the latter repeat one before
  for (const int entity : entities_) {
    if (!cache.EntityIsChamfer(entity)) continue;
    std::vector<int> others;
    if (!known.contains(entity)) others = GetRepeatedFaces(*interaction_, entity);
    known.insert(others.begin(), others.end());
    if (areMirrorsHeeded) Append(others, GetMirroredFaces(*interaction_, entity));
    for (const int face : others)
      if (offset.insert(face).second && !AddOffset(changer, face, distance)) return false;
  }
  return true;
}

void OffsetFacesOperation::AddPlateOffsets(FaceChanger& changer, double distance) const {
  for (const auto& [face, reference] : GetSide2FaceToSide1FacePairs()) {
    KYMFaceChangeOperationData* const change = changer.AddOwnOperation(face);
    if (!change) continue;
    // The distance is the whole new thickness, counted from the face on side 1, which therefore
    // gets no operation of its own.
    change->GenerateDependentOffsetDataOperation(distance, GetKYMOffsetOptions().alignment, reference,
                                                 KYMFaceChangeType::Offset);
  }
  AddBendOffsets(changer, distance);
}

// One round face of a bend keeps its radius, and the other one its distance from that: the face whose radius the host
// has said, else the one beside layers that stay, else the inner one. Where layers beside it move, it goes with them.
void OffsetFacesOperation::AddBendOffsets(FaceChanger& changer, double thickness) const {
  const QOR::Version version = BaseOf(interaction_)->GetInterfaceVersion();
  std::set<int> moved, joints;
  // Joints are gathered in a set, since two plates may meet at one and its bend must be handled
  // once.
  for (const auto& [face, reference] : GetSide2FaceToSide1FacePairs()) {
    const std::vector<int> own = KYMUtils::AskPlateJoints(version, BaseOf(interaction_)->Model()->FaceGetPlate(face));
    joints.insert(own.begin(), own.end());
    moved.insert(face);
  }
  // What one side of a bend touches, taken over all its strips, so that each strip follows the
  // same choice.
  struct Side {
    std::set<int> beside;
    bool isMoved = false, isRadiusSaid = false;
  };
  for (const int joint : joints) {
    // A bend may lie in strips, of which only the outermost touch a layer.
    const auto pieces = KYMUtils::AskJointBendPieces(version, joint);
    Side inside, outside;
    const auto addTo = [&](Side& side, int face) {
      side.beside.merge(BaseOf(interaction_)->GetBXUtils().FaceGetAdjacentFaceSet(face));
      // This looks at everything gathered so far and may be assigned anew. The radius is asked of
      // one face at a time, so there an earlier yes must be kept.
      side.isMoved = std::ranges::any_of(side.beside, [&](int layer) { return moved.contains(layer); });
      side.isRadiusSaid |= interaction_->EntityHasRelationOfType(face, QOR::RelationTypeRadius) ||
                           interaction_->EntityHasRelationOfType(face, QOR::RelationTypeEqualRadius);
    };
    for (const auto& [inner, outer] : pieces) addTo(inside, inner), addTo(outside, outer);
    // If the radius is said on both sides or on neither, the outer face is kept just when moved
    // layers touch the inner side alone. When they touch both sides, the inner face is kept and
    // has to go with them.
    const bool isInnerKept =
        inside.isRadiusSaid != outside.isRadiusSaid ? inside.isRadiusSaid : outside.isMoved || !inside.isMoved;
    const Side& kept = isInnerKept ? inside : outside;
    for (const auto& [inner, outer] : pieces) {
      const int keptFace = isInnerKept ? inner : outer, other = isInnerKept ? outer : inner;
      // Between parallel layers it cannot go with one of them.
      const bool isKept = !kept.isMoved || MoveBendWithLayers(changer, keptFace, kept.beside, moved, thickness);
      // If the kept face could not follow its layers, the two change roles: it gets the offset,
      // counted from the other face, which then stays.
      if (KYMFaceChangeOperationData* const change = changer.AddOwnOperation(isKept ? other : keptFace)) {
        change->GenerateDependentOffsetDataOperation(thickness, GetKYMOffsetOptions().alignment,
                                                     isKept ? keptFace : other, KYMFaceChangeType::Offset);
      }
    }
  }
}

// So that it touches the layers on both of its sides as it does now. False where it cannot.
bool OffsetFacesOperation::MoveBendWithLayers(FaceChanger& changer, int bend, const std::set<int>& beside,
                                              const std::set<int>& moved, double thickness) const {
  const auto model = BaseOf(interaction_)->Model();
  std::map<int, std::pair<int, double>> layers;  // by plate, with how far each goes outwards
  for (const int face : beside) {
    if (!model->FaceIsLayerFace(face)) continue;
    const int plate = model->FaceGetPlate(face);
    const double before = KYMUtils::AskPlateThickness(BaseOf(interaction_)->GetInterfaceVersion(), plate);
    // The first face of a plate stands for it. Going from 2 to 3 moves its layer outwards by 1,
    // going from 3 to 2 by -1, and a layer that stays has 0.
    layers.emplace(plate, std::pair(face, moved.contains(face) ? thickness - before : 0));
  }
  // The way aside is found from exactly two layers, so a bend beside one plate or three is left to
  // the caller.
  if (layers.size() != 2) return false;
  GeometryDefinition cylinder;
  BaseOf(interaction_)->GetBXUtils().EntityGetGeometryDefinition(bend, cylinder);
  const std::optional<Vec> aside = FindWayAside(cylinder.position, {layers.begin()->second, layers.rbegin()->second});
  // No operation is asked for until a way is known, so that on failure the caller can still give
  // the face another one.
  KYMFaceChangeOperationData* const change = aside ? changer.AddOwnOperation(bend) : nullptr;
  if (!change) return false;
  // A shift without a turn, so the bend keeps its radius.
  const int transform = changer.GetUpdateManager()->GetOrCreateBXTransform(Xform(Rot(), *aside).ToKernelTransform());
  FaceChanger::s_GenerateTransformData(*change, transform, changer.GetOtherFacesStep());
  return true;
}

// An edge of a profile is offset by its swept face, towards the side that the user has pointed to.
bool OffsetFacesOperation::AddOffset(FaceChanger& changer, int entity, double distance) const {
  int face = entity;
  const bool isFace = changer.GetSweptEntity(entity, face);
  if (BaseOf(interaction_)->EntityIsProfileEdge(entity)) {
    const Dir* const direction = GetOffsetDirection(entity);
    BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
    if (!direction) return false;
    // Without a swept face of its own the edge has nothing to offset here, and that counts as
    // success.
    if (!isFace || face == entity) return true;  // it was changed in its wire
    Vec middle;
    if (!kernel.EdgeGetMidPosition(entity, middle)) return false;
    const Dir normal = kernel.FaceGetNormalAtPlacedPosition(face, middle, Xform());
    // A positive distance goes along the face's normal. If that is (0, 0, 1) and the user points
    // to (0, 0, -1), a distance of 2 becomes -2.
    if (DotProduct(normal, *direction) <= 0) distance = -distance;
  }
  const KYM_FACE_change_offset_o_s& options = GetKYMOffsetOptions();
  KYMFaceChangeOperationData* const change = changer.AddOwnOperation(face);
  // A face for which no operation is given is passed over and does not make the edit fail.
  if (change) {
    FaceChanger::s_GenerateOffsetData(*change, &options, options.alignment, distance, changer.GetOtherFacesStep());
  }
  return true;
}

}  // namespace VOVERAD019
