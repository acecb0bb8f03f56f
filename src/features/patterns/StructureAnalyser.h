#pragma once

#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "features/patterns/Mirror.h"
#include "features/patterns/RCDataForStructureObject.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

// Mirrors that hang together through their members, seen as one whole. Mirrors nest: then what is symmetric under the
// outer one stands at the same place of its sides, however deep. Which mirrors count, the derived classes say.
class StructureAnalyser {
 public:
  using Symmetry = Mirror::SymmetryPair;
  // Objects that move as one body. A structure stands for all that it holds.
  using RigidGroup = std::set<Object*, TaggedEntityPtrLessThan>;
  using ReferenceGroup = std::vector<Reference*>;  // the same without structures, in that order
  // Two groups that a mirror maps onto each other, the lesser one first.
  using RigidSymmetry = std::pair<const Mirror*, std::pair<ReferenceGroup, ReferenceGroup>>;

  virtual ~StructureAnalyser();
  StructureAnalyser(const StructureAnalyser&) = delete;
  StructureAnalyser& operator=(const StructureAnalyser&) = delete;

  const std::vector<Reference*>& GetAllReferencesOfStructure() const { return allReferences_; }
  // Those of a reference, or of all pairs of the mirrors whose plane it is.
  std::vector<Symmetry> GetAllMirrorSymmetriesFromSeed(const Reference& seed) const;
  // The same, also under mirrors that hold its own.
  virtual std::vector<Symmetry> FindMirrorSymmetries(const RefDefPair& pair) = 0;
  virtual std::vector<Reference*> GetMirrorImages(const RefDefPair& pair);
  // Whether two members of mirrors with this plane are on one side of it. False when that cannot be told.
  bool CheckSidesOfMirrorPlane(const Reference& plane, const Object* a, const Object* b, bool& isSameSide) const;

  // What moves as one when these do: the groups with their mirror images, and those that overlap as one. Structures
  // take the place of their members when asked. Shorter groups come first. [ImpliedRigidGroups.cpp]
  std::vector<RigidGroup> GetImpliedRigidObjectGroups(const std::vector<std::vector<Object*>>& groups,
                                                      bool shrink) const;
  static void MergeRigidGroups(std::vector<RigidGroup>& groups);
  static void MergeRigidGroups(std::vector<ReferenceGroup>& groups);
  void ShrinkRigidGroupMembersToContainingStructureObjects(RigidGroup& group) const;

  // What the staged operations move as one, and what the structure makes of that. [RigidSymmetries.cpp]
  virtual std::vector<ReferenceGroup> FindImpliedRigidObjectGroups() = 0;
  // The groups that the two references are in, as far as they are images; none when one of them is in no group.
  std::optional<RigidSymmetry> GetRigidGroupSymmetry(const Symmetry& symmetry,
                                                     const std::vector<ReferenceGroup>& groups) const;
  // Reference by reference. Empty when some have no image.
  std::vector<Symmetry> SplitRigidGroupSymmetry(const RigidSymmetry& symmetry) const;
  static bool IsMirrorPlaneReference(const Object* object);

 protected:
  explicit StructureAnalyser(Interaction& interaction) : interaction_(interaction) {}

  // Those that count.
  virtual std::vector<Mirror*> GetAnalysedParentMirrors(const StructureObject& object) const = 0;
  virtual std::vector<Mirror*> GetMirrorsUsingReference(const Reference& reference) const = 0;
  // Adds what the structure forces into the group, and answers the images of a group.
  virtual void CompleteRigidGroup(RigidGroup& group) const = 0;
  virtual std::vector<RigidGroup> GetMatchingGroups(const RigidGroup& group) const = 0;
  // Whether two mirrors act as one, because a find has made both.
  virtual bool IsSameMirror(const Mirror& a, const Mirror& b) const { return &a == &b; }

  // The sides of one structure, spread out: what is at the same position of each corresponds. A nested structure is
  // followed by what it holds, and every mirror by its plane.
  struct Table {
    StructureObject* object = nullptr;
    std::vector<std::vector<Object*>> groups;
    std::vector<std::vector<Reference*>> referenceGroups;  // null for what is none
    std::vector<Object*> allObjects;                       // without empty places, with the plane of the object itself
    int leafCount = 0;

    bool Contains(const Object* member) const;
  };
  // Of what is in allMembers_. Nested structures come before those that hold them.
  void BuildTables();
  const std::vector<Table>& GetTables() const { return tables_; }
  const Table* FindTable(const Object* object) const;  // null for what has none
  static std::vector<Reference*> GetImagesOfReference(const Table& table, const Reference* reference);
  // Null when there is no image.
  static Reference* GetSymmetryOfReference(const Table& table, Reference* reference, Symmetry& symmetry);

  // One side of a structure has images on the others; a group that straddles the sides has none.
  static std::vector<RigidGroup> GetGroupImages(const Table& table, const RigidGroup& group);
  static bool GroupStraddlesSides(const Table& table, const RigidGroup& group);
  void AddMembersOfMirrors(RigidGroup& group) const;
  RigidGroup GetOperationRigidGroup() const;
  static ReferenceGroup KeepReferences(const RigidGroup& group);
  // What nothing is to be found between: each group, or one of them with all others piece by piece.
  static constexpr int kNoGroup = -1;
  static RCDataForStructureObject MakeRCData(const std::vector<ReferenceGroup>& groups, int whole,
                                             const Reference* plane);

  // Adds to the known symmetries all that involve a member of the mirror, or its plane. [NestedSymmetries.cpp]
  void CollectSymmetriesOfMirror(const Mirror& mirror, const Reference& reference);
  static bool SymmetryInvolves(const Symmetry& symmetry, const Reference* reference, bool includePlane);

  Interaction& interaction_;
  std::vector<Object*> allMembers_;  // references, mirrors and their planes
  std::vector<StructureObject*> structureObjects_;
  std::vector<Reference*> allReferences_;
  std::vector<StructureObject*> topLevelParents_;  // that nothing holds
  std::vector<Symmetry> symmetries_;               // found through nested mirrors so far

 private:
  friend class StaticStructureAnalyserTester;

  using IndexPath = std::vector<int>;  // the place in a mirror, in the mirror that holds that one, and so on

  std::vector<const Table*> GetTablesOfMirror(const Mirror& mirror) const;
  void BuildTable(Table& table) const;
  std::vector<RigidGroup> FindMatchingRigidGroups(const RigidGroup& group) const;
  std::vector<Object*> Spread(Object* member) const;
  void CollectSymmetriesOfObject(const Mirror& mirror, const Object& object);
  void CollectTopLevelPaths(const Mirror& mirror, const IndexPath& path,
                            std::vector<std::pair<const Mirror*, IndexPath>>& tops);
  void AddSymmetriesAlongPath(const Mirror* mirror, IndexPath path);

  std::vector<Table> tables_;
  std::map<const Object*, std::size_t> tableOfObject_;
  std::set<std::pair<int, IndexPath>> visitedPaths_;  // by the mirror's id
};

}  // namespace VOVERAD019
