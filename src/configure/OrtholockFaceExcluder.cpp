/*
 * Finds what moves along with the seeds by a breadth-first spread over pairs of entity and
 * instance. The first IsExcluded query starts the build: the seeds go through Reach, which records
 * a new pair in excluded_ and queues it, and ReachFrom takes queued pairs one by one and reaches
 * what the model and the interaction's objects bind to them. Seeds, corner records, mirror manager
 * and constructions have to be set before that query, or be followed by a rebuild request, since
 * setting them does not start a new build. What was looked up in the model is kept across
 * rebuilds, while the marks of what has been passed are not.
 */
#include "configure/OrtholockFaceExcluder.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Stopwatch.h"
#include "configure/SheetMetalRecords.h"
#include "diagnostics/InfoCollector.h"
#include "features/ModelDataCache.h"
#include "host/Array.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/RelationshipFinder.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/PlateConstruction.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/Slotdog.h"

namespace VOVERAD019 {

// Adds to the tags gathered so far, and a rebuild request does not empty them. They do not go into
// excluded_: IsBinding compares them with the tags of perpendicular relations.
void OrtholockFaceExcluder::AddExcludedFaces(const QOR::Array<int>& constructions) {
  constructions_.insert(constructions.begin(), constructions.end());
}

// The passed marks have to go together with excluded_. If they stayed, the next build would skip
// objects already gone through and miss what they bind. Seeds, constructions_ and the model
// lookups are kept.
void OrtholockFaceExcluder::RequestRebuildAndClearExcludedList() {
  excluded_.clear();
  passed_.clear();
  passedClasses_ = {};
  passedFaces_.clear();
  isBuilt_ = false;
}

// Builds the list on the first call after construction or a rebuild request, and later calls just
// look the pair up. GetExcludedCount does not build, so it gives 0 until this has been called.
bool OrtholockFaceExcluder::IsExcluded(const RefDefPair& pair) {
  if (!std::exchange(isBuilt_, true)) BuildExcludedList();
  return excluded_.contains(pair);
}

// Ends because a pair is queued once at most. If seed 10 binds 11, and 11 binds 10 and 12, the
// queue holds 10, then 11, then 12; the second reach of 10 is dropped.
void OrtholockFaceExcluder::BuildExcludedList() {
  const Stopwatch stopwatch;
  ReachAll(seeds_);
  while (!reached_.empty()) {
    // The pair is copied, as a reference to the front would dangle after pop_front.
    const RefDefPair pair = reached_.front();
    reached_.pop_front();
    ReachFrom(pair);
  }
  interaction_.GetInfoCollector().IncrementBuildOrthoFaceExcluderTime(stopwatch.TimeElapsedSeconds());
}

void OrtholockFaceExcluder::Reach(const RefDefPair& pair) {
  // The insert is test and record in one. Queueing a pair without this test would let two faces
  // that bind each other keep the build running forever.
  if (excluded_.insert(pair).second) reached_.push_back(pair);
}

void OrtholockFaceExcluder::Reach(const ReferenceBase* reference) {
  if (reference) Reach(reference->GetRefDefPair());
}

// Takes one step from a pair. Bindings of the model, corners, slots and symmetry are followed for
// any pair; those of objects and sections need a reference for it.
void OrtholockFaceExcluder::ReachFrom(const RefDefPair& pair) {
  ReachAll(GetBoundByModel(pair));
  ReachPlatesOfCorners(pair.entity);
  std::vector<Slotdog> slots;
  interaction_.FaceFindSlotdogs(pair.entity, slots);
  for (const Slotdog& slot : slots) {
    std::vector<int> faces;
    slot.GetAllFaces(faces);
    for (const int face : faces) Reach({face, nullptr});
  }
  const GeometricFindOptions& find = *interaction_.GetGeometricFindOptions();
  // Self-symmetric members count only if that behaviour is automatic and the find algorithm is
  // based on equivalence classes.
  if (find.GetSelfSymmetricBehaviour() == QOR::SelfSymmetricBehaviourTypeAutomatic &&
      find.GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmEquivalenceClassBased) {
    ReachAll(interaction_.GetRelationshipFinder().GetSelfSymmetricMembers(pair));
  }

  Reference* const reference = interaction_.FindInReferenceMap(pair, false);
  if (!reference) return;
  for (Object* const user : GetUsers(*reference)) ReachThrough(user, pair, *reference);
  if (const Section* const section = reference->DoesReferToSections()) {
    std::vector<int> sources;
    section->GetSourceEntities(pair.entity, sources);
    for (const int source : sources) {
      // The sources of a section entity are reached both under its cut instance and without an
      // instance, as a pair may be asked about in either form.
      Reach({source, section->GetCutInstance(pair.entity)});
      Reach({source, nullptr});
    }
  }
}

// What the model binds.

const OrtholockFaceExcluder::Pairs& OrtholockFaceExcluder::GetBoundByModel(const RefDefPair& face) {
  // try_emplace leaves an empty entry for a new key, so an entity that is not a face keeps an
  // empty answer and is not examined again. The returned reference stays valid while other entries
  // are added, because map nodes do not move.
  const auto [entry, isNew] = boundByModel_.try_emplace(face);
  if (!isNew || !BXUtils().EntityIsFace(face.entity)) return entry->second;
  Pairs bound = FindBoundByFeatures(face);
  const Pairs ofPlate = FindBoundByPlate(face);
  bound.insert(bound.end(), ofPlate.begin(), ofPlate.end());
  for (const int other :
       KYMUtils::FindOffsetOrCoincidentFaces(interaction_.GetInterfaceVersion(), face.entity, true, true)) {
    bound.push_back({other, face.instance});
  }
  return entry->second = bound;
}

// The faces and unders of rigid features, and their frames.
OrtholockFaceExcluder::Pairs OrtholockFaceExcluder::FindBoundByFeatures(const RefDefPair& face) {
  std::vector<int> features;
  interaction_.EntityGetDependentRigidFeatures(face.entity, features);
  // A rigid feature of zero means that the face belongs to none. A feature that turns up twice
  // costs only time, since Reach drops repeated pairs.
  if (const int own = interaction_.Model()->TopolGetRigidFeature(face.entity)) features.push_back(own);
  Pairs bound;
  for (const int feature : features) {
    FeatureMultipleBodyParameters& parameters = *interaction_.GetFeatureMultipleBodyParameters(feature);
    KernelTags topologies, unders;
    KYMUtils::CollectFeatureTopols(interaction_.GetInterfaceVersion(), feature, parameters, topologies);
    KYMUtils::CollectFeatureUnders(interaction_.GetInterfaceVersion(), feature, parameters, unders);
    for (const int entity : topologies) bound.push_back({entity, face.instance});
    for (const int entity : unders) bound.push_back({entity, face.instance});
    if (CoordinateSystem* const system = interaction_.FindCoordinateSystem(feature)) {
      const Pairs ofSystem = FindBoundByCoordinateSystem(*system);
      bound.insert(bound.end(), ofSystem.begin(), ofSystem.end());
    }
  }
  return bound;
}

// Of a thickness face, those beyond its bends; of a layer, the whole plate.
OrtholockFaceExcluder::Pairs OrtholockFaceExcluder::FindBoundByPlate(const RefDefPair& face) {
  const QOR::Version version = interaction_.GetInterfaceVersion();
  Pairs bound;
  // A thickness face ends in this branch: it brings its bend partners but not the layers of its
  // plate.
  if (interaction_.Model()->FaceIsThicknessFace(face.entity)) {
    std::vector<int> features;
    interaction_.EntityGetDependentComplexFeatures(face.entity, features);
    for (const int feature : features) {
      // The partner pairs of a feature are worked out once and then serve its other thickness
      // faces.
      const auto [partners, isNew] = bendPartners_.try_emplace(feature);
      if (isNew) {
        partners->second = KYMUtils::GetBendPartnerFacePairs(version, feature,
                                                             *interaction_.GetFeatureMultipleBodyParameters(feature));
      }
      for (const auto& [first, second] : partners->second) {
        // Just the first of a pair is compared. The pair (10, 20) leads from 10 to 20, and the way
        // back needs (20, 10) in the list too.
        if (first == face.entity) bound.push_back({second, face.instance});
      }
    }
    return bound;
  }

  const int plate = interaction_.Model()->FaceGetPlate(face.entity);
  if (!plate) return bound;
  KernelTags layers[2];
  std::set<int> neighbours[2];
  KYMUtils::AskPlateLayerFacesBySide(version, plate, &layers[0], &layers[1]);
  for (int side = 0; side < 2; ++side) {
    for (const int layer : layers[side]) {
      bound.push_back({layer, face.instance});
      const KernelTags adjacent = BXUtils().FaceGetAdjacentFaces(layer);
      neighbours[side].insert(adjacent.begin(), adjacent.end());
    }
  }
  // A face that touches layers on both sides lies between them and goes with the plate. Neighbours
  // {4, 5, 6} on one side and {5, 6, 7} on the other give 5 and 6.
  for (const int between : neighbours[1]) {
    if (neighbours[0].contains(between)) bound.push_back({between, face.instance});
  }
  if (const PlateConstruction* const construction = interaction_.FindPlateConstruction(plate)) {
    // Heal planes keep the pair of their own reference, while the layers and the faces between
    // them take the instance of the face asked about.
    for (const Reference* const plane : construction->GetHealPlanes()) bound.push_back(plane->GetRefDefPair());
  }
  return bound;
}

OrtholockFaceExcluder::Pairs OrtholockFaceExcluder::FindBoundByCoordinateSystem(const CoordinateSystem& system) {
  Pairs bound;
  system.AppendReferenceRefDefPairs(bound);
  system.AppendAuxiliaryBodyFaceRefDefs(bound);
  CoordinateSystem::EntityType type{};
  // The references and auxiliary faces are returned in any case. The faces and curves of the body,
  // the origin and the axes are added only when the type can be read and is Body.
  if (!system.GetCSysEntityType(type) || type != CoordinateSystem::EntityType::Body) return bound;
  const QOR::Version version = interaction_.GetInterfaceVersion();
  for (const int face : system.GetBody().GetFaces(version)) {
    // Body faces with a non-variational complex feature are left out.
    if (!interaction_.Model()->TopolHasNonVariationalComplexFeature(face)) bound.push_back({face, nullptr});
  }
  for (const int curve : system.GetBody().GetCurves(version)) bound.push_back({curve, nullptr});
  for (const Reference* const part : {system.GetOrigin(), system.GetXAxis(), system.GetYAxis(), system.GetZAxis()}) {
    if (part) bound.push_back({part->GetEntityTag(), nullptr});
  }
  return bound;
}

// The other plate of each corner's row in which the face's plate stands.
void OrtholockFaceExcluder::ReachPlatesOfCorners(int face) {
  // Needs corner records with at least one plate position, and a layer face.
  if (!corners_ || corners_->generalCornerPlatePositions.empty() || !interaction_.Model()->FaceIsLayerFace(face))
    return;
  const int plate = interaction_.Model()->FaceGetPlate(face);
  const auto positions = corners_->generalCornerPlatePositions.find(plate);
  if (positions == corners_->generalCornerPlatePositions.end()) return;
  for (const CornerPosition& position : positions->second) {
    const auto row = corners_->generalCornerRowPlates.find(OccurrenceLessThan::Key(position.corner, position.level));
    if (row == corners_->generalCornerRowPlates.end()) continue;
    // The row names two plates, and the one that is not the face's own is taken. For the row (3,
    // 8), plate 3 leads to the layer faces of 8, and plate 8 to those of 3.
    const auto& [first, second] = row->second;
    for (const int other :
         KYMUtils::AskPlateLayerFaces(interaction_.GetInterfaceVersion(), first == plate ? second : first)) {
      Reach({other, nullptr});
    }
  }
}

}  // namespace VOVERAD019
