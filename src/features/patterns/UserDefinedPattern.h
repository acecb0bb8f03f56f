#pragma once

#include "features/patterns/Pattern.h"
#include "geometry/Xform.h"

namespace VOVERAD019 {

// Occurrences placed one by one.
class UserDefinedPattern : public Pattern {
 public:
  ~UserDefinedPattern() override;

  static UserDefinedPattern* Create(Interaction* interaction, const std::vector<Object*>& seed);

  static UserDefinedPattern* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  bool DoIO(SnapshotXMLIO& io) override;

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;

  // The transform takes the seed there. False for another number of members, and for one that leaves the plane of
  // profiles which are solved in it.
  bool AddOccurrence(const std::vector<Object*>& members, const Xform& transform);
  bool ClearOccurrence(int occurrence) override;
  const Xform* GetOccurrenceXform(int occurrence) const;  // null outside
  void SetOccurrenceXform(int occurrence, const Xform& transform);
  bool GetTransformBetweenOccurrences(int from, int to, Xform& transform) const override;
  bool IsCompleteEnoughForSparseSolving(bool, bool) const override { return false; }

 protected:
  bool AllowsNonRigidOccurrences() const override { return false; }

 private:
  explicit UserDefinedPattern(Interaction* interaction);

  std::vector<Xform> transforms_;  // one for each occurrence
};

}  // namespace VOVERAD019
