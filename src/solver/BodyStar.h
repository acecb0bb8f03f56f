#pragma once

#include <map>
#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "geometry/GeometrySubtype.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/QORPart.h"
#include "solver/Star.h"

namespace VOVERAD019 {

class GeometryBase;
class RTNode;
class Set;

// Ties the instances of one part together: what moves in one moves in all. The centre stands for the part itself.
// Made for every part of a model, it holds nothing for the library until the edit reaches the part.
class BodyStar : public Star {
 public:
  BodyStar(Solver& solver, const QORPart& part);
  ~BodyStar() override;

  void AddWhenReached(Instance* instance) { waiting_.push_back(instance); }
  void Reach();

  StarElement* GetStarCentre() const override;
  StarElement* GetStarElement(Instance* instance) const;  // null when the instance has none
  RTNode* GetRTNode(Instance* instance) const;
  Set* GetMainSet(Instance* instance) const;
  const QORPart& GetPart() const { return part_; }
  std::vector<Instance*> GetPlaces() const;  // null for the part itself

  // Null when the instance is not one of the part. Instances that move together share a node.
  RTNode* GetOrMakeRTNode(Instance* instance, RTNode* shared);
  // The entity gets a geometry in the part and in every instance, the construction geometry of the subtype too.
  bool AddReference(const RefDefPair& pair, QOR::ReferenceBehaviour behaviour, GeometrySubtype subtype);
  // Its geometry has gone everywhere.
  void Forget(int entity) { behaviours_.erase(entity); }
  void Forget(int entity, GeometrySubtype subtype) { subtypes_.erase({entity, subtype}); }
  GeometryBase* AddTemporaryConstructionForSectionPlane(const RefDefPair& plane, Instance* cutInstance);
  void MakePositioning(Instance* instance);

 private:
  void AddInstance(Instance* instance, RTNode* shared);
  bool CreateSubtypeConstructionGeometries(const RefDefPair& pair, QOR::ReferenceBehaviour behaviour,
                                           GeometrySubtype subtype);

  QORPart part_;
  std::vector<Instance*> waiting_{nullptr};                                              // the centre first
  std::map<Instance*, std::unique_ptr<StarElement>, TaggedEntityPtrLessThan> elements_;  // the centre under null
  std::map<int, QOR::ReferenceBehaviour> behaviours_;                                    // by entity, as first added
  std::set<std::pair<int, GeometrySubtype>> subtypes_;
  bool isPlaced_ = false;  // who reaches a part first says so: then it keeps its shape, and all of it goes along
};

}  // namespace VOVERAD019
