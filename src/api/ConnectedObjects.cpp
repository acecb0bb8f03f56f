/*
 * Walks breadth first from the entity at one end of a relation to see whether the named objects
 * and entities hang together with it. Run takes the waves in turn, Visit looks at who uses each
 * entity, and Follow and CrossBend put further entities into next_. A foreign constraint or an
 * entity that leads nowhere ends the walk at once; otherwise the counts reached are compared with
 * the counts named. A walker serves one check, since its sets are not emptied for a second.
 */
#include "api/ConnectedObjects.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/RelationBindableObject.h"
#include "relations/Relation.h"
#include "sheetmetal/BendConstruction.h"

namespace VOVERAD019 {
namespace {

// From the end, wave by wave, to whatever constrains the same entities.
class ConnectionWalk {
 public:
  // Relation, objects and entities are kept by reference and must outlive Run. The relation must
  // have an interaction, as its pointer is followed unchecked.
  ConnectionWalk(const RelationBindableObject& relation, const ReferenceBase& end, const BindableObjects& objects,
                 const std::set<int>& entities)
      : interaction_(*relation.GetInteraction()),
        relation_(relation),
        start_(end.GetEntityTag()),
        objects_(objects),
        entities_(entities) {}

  QOR::ResultType Run() {
    std::set<int> wave = {start_};
    while (!wave.empty()) {
      // Visit adds to next_ while wave is being iterated, so the two must stay separate sets.
      next_.clear();
      for (const int entity : wave) {
        if (const QOR::ResultType failure = Visit(entity)) return failure;
      }
      wave = next_;
    }
    // Sizes are enough, because only named entities and objects enter the reached sets. Entities
    // go first: if one of each is missing, the answer is NotReached.
    if (reachedEntities_.size() < entities_.size()) return QOR::ResultTypeNotReached;
    return reachedObjects_.size() < objects_.size() ? QOR::ResultTypeDeadEnd : QOR::ResultTypeSuccess;
  }

 private:
  QOR::ResultType Visit(int entity) {
    // A second arrival does nothing, which is what ends the walk on cycles.
    if (!visited_.insert(entity).second) return QOR::ResultTypeSuccess;
    goesOn_ = entities_.contains(entity) && reachedEntities_.insert(entity).second;
    for (const Reference* const reference : Reference::FindInteractionReferences(&interaction_, entity)) {
      for (Object* const user : reference->GetObjects()) {
        if (const auto* const bindable = dynamic_cast<const RelationBindableObject*>(user)) {
          const Step step = Follow(*bindable, entity);
          if (step == Step::Foreign) return QOR::ResultTypeForeignConstraint;
          // This leaves only the remaining users of this reference; the entity's other references
          // are still looked at.
          if (step == Step::Fixed) break;
        } else if (const auto* const bend = dynamic_cast<const BendConstruction*>(user)) {
          CrossBend(*bend, *reference);
        }
      }
    }
    const std::vector<int> faces = BXUtils().EdgeOrVertexGetFaces(entity);
    next_.insert(faces.begin(), faces.end());
    if (goesOn_ || !faces.empty()) return QOR::ResultTypeSuccess;
    return reachedObjects_.size() < objects_.size() ? QOR::ResultTypeDeadEnd : QOR::ResultTypeNotReached;
  }

  enum class Step { On, Fixed, Foreign };

  // A named object leads to its other references. Any other may only fix the entity, unless that is named itself.
  Step Follow(const RelationBindableObject& object, int entity) {
    if (&object == &relation_) return Step::On;
    if (objects_.contains(&object)) {
      // A second arrival does not set goesOn_. If an object on entities 5 and 9 was reached from
      // 5, then 9 must be named, have faces or lead on through another user, or the walk fails
      // there.
      if (!reachedObjects_.insert(&object).second) return Step::On;
      goesOn_ = true;
      std::vector<ReferenceBase*> references;
      object.GetDefiningReferenceArray(references);
      for (const ReferenceBase* const reference : references) next_.insert(reference->GetEntityTag());
      return Step::On;
    }
    // The end itself and the named entities may carry other constraints; only unnamed entities in
    // between may not.
    if (entity == start_ || entities_.contains(entity)) return Step::On;
    const auto* const other = dynamic_cast<const Relation*>(&object);
    if (!other || other->GetRelationType() != QOR::RelationTypeFixed) return Step::Foreign;
    goesOn_ = true;
    return Step::Fixed;
  }

  // To the layers of the plates that the bend joins.
  void CrossBend(const BendConstruction& bend, const Reference& reference) {
    const QOR::Version version = BaseOf(interaction_).GetInterfaceVersion();
    int inner = 0, outer = 0, face = 0, plates[2] = {};
    KernelTags contactEdges;
    KYMUtils::AskJointBendFaces(version, bend.GetConnector(), inner, outer, contactEdges);
    if (&reference == bend.GetInnerGeometry() && inner) {
      face = inner;
    } else if (&reference == bend.GetOuterGeometry()) {
      face = outer;
    }
    if (!face) return;
    KYMUtils::AskJointPlates(version, bend.GetConnector(), &plates[0], &plates[1]);
    const std::vector<int> beside = BXUtils().FaceGetAdjacentFaces(face);
    for (const int plate : plates) {
      for (const int layer : KYMUtils::AskPlateLayerFaces(version, plate)) {
        // Of all layers of a plate, only those adjacent to the bend face continue the walk.
        if (!std::ranges::count(beside, layer)) continue;
        next_.insert(layer);
        goesOn_ = true;
      }
    }
  }

  Interaction& interaction_;
  const RelationBindableObject& relation_;
  const int start_;
  const BindableObjects& objects_;
  const std::set<int>& entities_;
  std::set<int> next_, visited_, reachedEntities_;
  BindableObjects reachedObjects_;
  bool goesOn_ = false;  // the present entity has led to something
};

}  // namespace

QOR::ResultType DoCheckConnectedObjects(const RelationBindableObject& relation, const ReferenceBase& end,
                                        const BindableObjects& objects, const std::set<int>& entities) {
  return ConnectionWalk(relation, end, objects, entities).Run();
}

}  // namespace VOVERAD019
