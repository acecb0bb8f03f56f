#pragma once

#include "features/patterns/MirrorFinder.h"
#include "features/patterns/StructureAnalyser.h"

namespace VOVERAD019 {

// The structure of all mirrors that the finds of one configure have made. Asked about an entity that it does not know,
// it first looks for mirrors there, and grows.
class DynamicStructureAnalyser : public StructureAnalyser {
 public:
  explicit DynamicStructureAnalyser(Interaction& interaction);
  ~DynamicStructureAnalyser() override;

  std::vector<Symmetry> FindMirrorSymmetries(const RefDefPair& pair) override;
  std::vector<Symmetry> FindMirrorSymmetriesFromSeed(const RefDefPair& pair);
  std::vector<Reference*> GetMirrorImages(const RefDefPair& pair) override;
  std::vector<ReferenceGroup> FindImpliedRigidObjectGroups() override;
  // Those of the mirrors between whose sides a group reaches.
  void AddSymmetryPlanesToRigidGroups(std::vector<ReferenceGroup>& groups) const;

  // What a find needs not look between, for each symmetry plane of an entity: new data, and data in place of older.
  struct RCData {
    std::vector<RCDataForStructureObject> made;
    std::vector<RCDataForStructureObject> changed;
  };
  RCData GetRCData(const RefDefPair& pair);

 private:
  void AnalyseSeed(const RefDefPair& pair);
  bool FindMirrors(const std::vector<RefDefPair>& seeds);
  void RebuildDynamicStructure();

  std::vector<const Table*> GetTablesOfPlane(const Reference* plane) const;
  static std::vector<ReferenceGroup> GetPlaneSideGroups(const std::vector<const Table*>& tables);
  int GetPlaneGroupIndex(Reference* reference, const std::vector<const Table*>& tables,
                         const std::vector<ReferenceGroup>& groups) const;
  int GetKnownGroupIndex(const RCDataForStructureObject& known, const std::vector<ReferenceGroup>& groups) const;

  std::vector<Mirror*> GetAnalysedParentMirrors(const StructureObject& object) const override;
  std::vector<Mirror*> GetMirrorsUsingReference(const Reference& reference) const override;
  void CompleteRigidGroup(RigidGroup& group) const override;
  std::vector<RigidGroup> GetMatchingGroups(const RigidGroup& group) const override;
  bool IsSameMirror(const Mirror& a, const Mirror& b) const override;

  const MirrorFinder mirrorFinder_;
  using PlaneLessThan = TaggedEntityPtrLessThan;
  std::set<Reference*, PlaneLessThan> newPlanes_;  // of mirrors that a find has told of since their data was made
  std::map<Reference*, RCDataForStructureObject, PlaneLessThan> dataOfPlane_;
};

}  // namespace VOVERAD019
