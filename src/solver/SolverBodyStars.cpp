/*
 * Groups instances into body stars by the parent bodies of their parts, and brings entities and
 * references into the solve through those stars. CreateBodyStars has to run first, since the
 * lookups and the adding of references read the map it rebuilds. Ordinary instances are entered
 * before section instances, because a section is tied to the node of the instance it was cut from.
 */
#include <algorithm>

#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/Reference.h"
#include "solver/BodyStar.h"
#include "solver/Solver.h"
#include "solver/geometry/Geometry.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {

void Solver::CreateBodyStars(const std::vector<Instance*>& instances) {
  // The stars of instances without bodies are kept from call to call, so such an instance meets
  // its earlier star again.
  bodyStars_.clear();
  for (Instance* const instance : instances) {
    if (sheetmetal_->IsASectionInstance(instance)) continue;
    const QORPart& part = instance->GetQORPart();
    const std::vector<QORBody>& bodies = part.GetParentBodies();
    if (bodies.empty()) {
      if (!bodilessStars_.contains(instance)) bodilessStars_[instance] = std::make_unique<BodyStar>(*this, part);
      bodilessStars_[instance]->Reach();
      bodilessStars_[instance]->GetOrMakeRTNode(instance, nullptr);
      continue;
    }
    // The first body stands for the part. With bodies A and B, both keys share one star, so a
    // lookup by either finds the same object.
    if (!bodyStars_.contains(bodies.front())) {
      const auto star = std::make_shared<BodyStar>(*this, part);
      for (const QORBody& body : bodies) bodyStars_[body] = star;
    }
    // Reach is not called here, unlike for bodiless instances; GetBodyStar does it when the star
    // is looked up.
    bodyStars_[bodies.front()]->AddWhenReached(instance);
  }
  for (Instance* const instance : instances) {
    if (sheetmetal_->IsASectionInstance(instance)) CreateStarForSectionInstance(instance);
  }
}

// What a cut left moves with the instance that was cut.
void Solver::CreateStarForSectionInstance(Instance* sectionInstance) {
  Instance* const cut = sheetmetal_->GetCutInstance(sectionInstance);
  BodyStar* const cutStar = cut ? GetBodyStar(cut->GetQORPart()) : nullptr;
  if (!cutStar) return;
  // This node is handed on below when the section's own node is made, which is the tie between the
  // two.
  RTNode* const node = cutStar->GetOrMakeRTNode(cut, nullptr);

  const QORPart& part = sectionInstance->GetQORPart();
  if (part.GetParentBodies().empty()) return;
  // The index makes an empty entry for a new body, and the next line fills it; an existing star is
  // reused.
  std::shared_ptr<BodyStar>& star = bodyStars_[part.GetParentBodies().front()];
  if (!star) star = std::make_shared<BodyStar>(*this, part);
  star->Reach();
  star->GetOrMakeRTNode(sectionInstance, node);
}

// More than a lookup: the star is reached before it is handed out. An unknown body gives null.
BodyStar* Solver::GetBodyStar(const QORBody& body) const {
  const auto star = bodyStars_.find(body);
  if (star == bodyStars_.end()) return nullptr;
  star->second->Reach();
  return star->second.get();
}

BodyStar* Solver::GetBodyStar(const QORPart& part) const {
  const std::vector<QORBody>& bodies = part.GetParentBodies();
  return bodies.empty() ? nullptr : GetBodyStar(bodies.front());
}

BodyStar* Solver::GetBodyStar(int entity) const {
  return bodyStars_.empty() ? nullptr : GetBodyStar(QORPart(interaction_, entity));
}

bool Solver::AddEntityToBodyStarMap(int entity) {
  if (!QORBody::QORBodyOfEntity(entity).IsNotNull()) return false;
  // Modelling stands unless the lookup puts another behaviour in its place.
  QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
  Reference::FindBehaviourForEntity(interaction_, entity, behaviour);
  return AddToBodyStarMap({entity, nullptr}, behaviour, GeometrySubtype::Whole);
}

bool Solver::AddToBodyStarMap(const RefDefPair& pair, QOR::ReferenceBehaviour behaviour, GeometrySubtype subtype) {
  Geometry* const geometry = GetOrMakeGeometry(pair, true, false);
  if (!geometry) return false;
  BodyStar* const star = GetBodyStar(pair.entity);
  // Having no star is no failure, but a star that refuses the reference stops the work before the
  // geometry is added to QuaSen.
  if (star && !star->AddReference(pair, behaviour, subtype)) return false;
  geometry->AddToQuaSen();
  // Whole needs nothing beyond the geometry itself; other subtypes succeed only if their
  // construction geometry can be had.
  if (subtype == GeometrySubtype::Whole) return true;
  std::vector<GeometryBase*> constructions;
  return GetOrMakeConstructionGeometry(subtype, pair, constructions);
}

bool Solver::AddToBodyStarMap(ReferenceBase* reference, GeometrySubtype subtype) {
  GeometryBase* const geometry = GetOrMakeGeometry(reference);
  if (!geometry) return false;
  // A reference of this kind takes the route by pair and so reaches the star; others add just
  // their geometry.
  if (reference->IsFEVGReference()) {
    return AddToBodyStarMap(reference->GetRefDefPair(), reference->GetBehaviour(), subtype);
  }
  geometry->AddToQuaSen();
  return true;
}

}  // namespace VOVERAD019
