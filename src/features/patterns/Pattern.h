#pragma once

#include <array>
#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "features/patterns/StructureObject.h"
#include "geometry/Vec.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

struct Xform;

enum class PatternFaceType : int {
  Plain,
  BoundaryBlend,  // a blend or chamfer between the occurrence and what lies around it
};

// Faces that repeat. Every occurrence has the same members in the same order, and a face that it lacks is null there.
// In a pattern of patterns each occurrence holds one child, whose occurrences hold the faces.
class Pattern : public StructureObject {
 public:
  ~Pattern() override;

  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void Destroy() override;
  void UseNamedObjects() override;  // axis or directions: members know the pattern from when they join
  void RemoveReference(ReferenceBase* reference) override;
  void GetAllDirectMembers(std::vector<Object*>& members, bool withPlanes) const override;
  bool IsPersistent() const override { return true; }

  // The occurrences keep their shape.
  bool GetRigidOccurrences() const;
  virtual QOR::FacePatternSpacingBehaviourType GetSpacingBehaviour(const StructureObject* parent) const;
  void SetSpacingBehaviour(QOR::FacePatternSpacingBehaviourType behaviour);
  // The one that was set, whatever holds the pattern and whatever edit runs.
  QOR::FacePatternSpacingBehaviourType GetStoredSpacingBehaviour() const { return spacingBehaviour_; }
  void SetSpacingBehaviourInEdit(QOR::FacePatternSpacingBehaviourType behaviour);  // until the edit ends
  bool IsAllRigid() const;  // with the structure that it belongs to

  // Occurrences. Filtered ones lack the faces that only join them to the rest of the body.
  int GetOccurrenceCount() const { return static_cast<int>(GetStructureMembers().size()); }
  bool HasOccurrence(int occurrence) const { return occurrence >= 0 && occurrence < GetOccurrenceCount(); }
  std::vector<Object*> GetOccurrence(int occurrence, bool filtered) const;  // empty for one that there is not
  bool IsOccurrenceMissing(int occurrence) const;                           // nothing is left of it
  int GetOwnOccurrence(int entity) const;  // the one that holds it, at any depth; -1 for none
  // The one that lacks only what all lack. An entity's own comes first; -1 when there is none.
  int GetMostCompleteOccurrence(int entity = 0) const;
  virtual bool ClearOccurrence(int occurrence);    // false when there is none
  Pattern* GetChildPattern(int occurrence) const;  // null unless it is all there is
  Pattern* GetFirstNonMissingChildPattern(int* occurrence = nullptr) const;
  bool HoldsPattern(const Pattern& other) const;  // it is that one, or that one is below it
  Pattern* GetHoldingPattern() const;             // or null
  Pattern& GetOutermostPattern();                 // that holds it, at any depth
  int CountLevels() const;                        // 1 when it holds no patterns
  // It and all that stand where it does in the other occurrences of what holds it, at any depth.
  std::vector<Pattern*> GetRepetitions();
  bool LetsMembersChangeSpacing() const;  // as a pattern of patterns
  bool IsWireBodyEdgePattern() const;
  bool IsWireBodyLVertexPattern() const;  // its edges of drawings join two by two, in chains without a free end
  bool HasPatternFacesToIgnore() const { return !GetIgnoredMembers().empty(); }
  PatternFaceType GetPatternFaceType(int member) const;
  bool SetPatternFaceType(PatternFaceType type, int member);  // false for a member that there is not

  // Nested occurrences: those that hold the faces, counted through all children at any depth. Where no patterns are
  // nested they are its own.
  int GetNestedOccurrenceCount() const;
  std::vector<Object*> GetNestedOccurrence(int nested, bool filtered) const;

  // The transform that takes one occurrence to another. False, and nothing written, when there is none.
  virtual bool GetTransformBetweenOccurrences(int from, int to, Xform& transform) const = 0;
  bool GetTransformBetweenNestedOccurrences(int from, int to, Xform& transform, bool isStaggered = false) const;
  // How far an occurrence stands off the place that the transforms name.
  virtual Vec GetStagger(int) const { return {}; }

  // -1 when no occurrence holds the entity.
  int FindOccurrenceFromTag(int entity, int* member, bool includeIgnored) const;
  bool GetOccurrenceIndex(int entity, int& occurrence, int* member = nullptr, int* outerOccurrence = nullptr) const;
  // Each replaces the list. The second answers the faces that repeat one, and which member it is.
  bool GetFilteredFacesFromOccurrence(int occurrence, std::vector<Reference*>& faces) const;
  bool GetPatternedFaces(int entity, int& member, std::vector<Reference*>& faces, bool includeMissing) const;
  // Puts in their place the faces at that member of all nested occurrences.
  void ExpandPatternedFacesFromChildren(int member, std::vector<Reference*>& faces, bool includeMissing) const;
  void GetFilteredFaces(std::vector<Reference*>& faces) const;
  std::vector<std::vector<Reference*>> GetOccurrenceFilteredFaces() const;  // empty for those that no find looks at
  void GetFilteredFacesOfOtherOccurrences(std::vector<Reference*>& faces) const;  // appends
  virtual std::vector<int> GetOccurrenceIndices() const;                          // that a find looks at
  // An axis or directions.
  bool IsDefiningReference(const Reference* reference) const;
  virtual void AppendDefiningReferences(std::vector<Reference*>&) const {}
  bool ReferencesEntity(int entity) const;
  bool ReferencesEntityInStructure(int entity) const;  // it, or a pattern that it holds
  // Those of the patterns that it holds.
  void AppendChildDefiningReferences(std::vector<Reference*>& references) const;
  void AppendOccurrenceChildDefiningReferences(int occurrence, std::vector<Reference*>& references) const;
  // The face at the same place of another occurrence; 0 when it is missing there.
  int GetPatternFace(int entity, int occurrence) const;

  // Adds what repeats by itself when the edit has moved it once: faces, rigid features, their occurrences.
  // [PatternRedundancy.cpp]
  void InsertRedundantData(bool isSparse, std::set<int>& faces, std::map<int, Pattern*>& features,
                           std::map<Pattern*, std::set<std::pair<int, int>>, TaggedEntityPtrLessThan>& positions);

  // Whether the occurrences stand the other way than the given axis or direction says: the first two tell. What turns
  // or leads along it goes by them. [PatternSense.cpp]
  bool IsReversed(int direction = 0) const;
  // Whether the members of each occurrence stand where the transforms put them, but for the shift of every other
  // column.
  bool IsInPlace() const;

  // Whether enough of it is there to solve for a few occurrences alone. An edit of the pattern itself needs less.
  virtual bool IsCompleteEnoughForSparseSolving(bool needsFirstOccurrence, bool isSpacingEdited) const = 0;

 protected:
  Pattern(Interaction* interaction, QOR::ObjectType type, int occurrences);

  // The members know the pattern from then on, those that were there before no longer do.
  void SetMembers(int occurrence, const std::vector<Object*>& members);
  void ReleaseMembers(const std::vector<Object*>& members);
  // Before any change.
  void BeginChange();
  bool IsSparselySolvable() const;                  // as far as what it consists of goes
  bool IsOccurrenceComplete(int occurrence) const;  // no member is missing
  bool IsOccurrenceEmpty(int occurrence) const;     // every member is

  // By the number of faces that the model still has, those with as many, in order. Two or three that do not follow from
  // each other tell what all have in common.
  using OccurrencesByFaceCount = std::map<int, std::vector<int>>;
  virtual std::vector<int> NeighbourOccurrences(const OccurrencesByFaceCount&, int) const { return {}; }
  // What all kinds write. An older file has one flag in place of the behaviour.
  struct OldBehaviour {
    bool isRigidGiven = false;
    bool isRigid = false;
    bool isTypeMissing = false;
  };
  bool DoIORigidFlag(SnapshotXMLIO& io, OldBehaviour& old) const;
  bool DoIOBehaviour(SnapshotXMLIO& io, OldBehaviour& old);
  void ConvertOldBehaviour(const OldBehaviour& old);
  // Reads into the list; a child that comes later finds its place itself.
  bool DoIOMembers(SnapshotXMLIO& io, int occurrence, std::vector<Object*>& members);
  bool ConnectToParents(SnapshotXMLIO& io);
  int CountIgnoredMembers() const { return static_cast<int>(GetIgnoredMembers().size()); }
  virtual bool AllowsNonRigidOccurrences() const { return true; }

  // Two occurrences of which one follows the other along a direction.
  struct Neighbours {
    int place;  // of the second, in the list
    int steps;
    Vec first;  // the middle of a face, and that of its copy
    Vec second;
  };
  // The first two among those that have a face in common; none when there are no two. What repeats them leaves a point
  // where it is, or turns nothing.
  std::optional<Neighbours> FindNeighbours(const std::vector<int>& occurrences, const Vec& still) const;
  virtual bool FindIsReversed(int) const { return false; }

 private:
  friend class PatternTester;

  using Place = std::pair<int, int>;  // occurrence and member

  void ForgetPlaces();
  const std::set<int>& GetIgnoredMembers() const;
  bool IdentifyIgnoredMember(const std::vector<Object*>& members, int member) const;
  const Place* FindPlace(int entity) const;
  void RecordPlaces(const Pattern& holder, int firstOccurrence) const;
  std::vector<Reference*> GetFacesAtMember(int member, bool includeMissing) const;
  bool GetPatternedFacesFromParent(int entity, int& member, std::vector<Reference*>& faces, bool includeMissing) const;
  void InsertRedundantFaces(bool isSparse, std::set<int>& faces) const;
  OccurrencesByFaceCount GroupOccurrencesByLiveFaceCount() const;
  std::vector<int> FindCommonRPFUnders(const std::vector<int>& occurrences, int memberCount) const;

  struct IgnoredMembers {
    EntityIdentifyChamfersOptions options;
    std::set<int> members;
  };
  mutable std::optional<IgnoredMembers> ignored_;  // that hold boundary blends, once asked for
  QOR::FacePatternSpacingBehaviourType spacingBehaviour_{};
  // Where each member stands, worked out on first use. A child's members are counted through all children.
  mutable std::map<const ReferenceBase*, Place> places_;
  mutable std::optional<int> nestedCount_;  // of a pattern of patterns, kept as long as the places
  // For each direction, once asked for: another spacing does not change it, even one below zero.
  mutable std::array<std::optional<bool>, 2> isReversed_;
};

}  // namespace VOVERAD019
