#pragma once

#include "features/patterns/Pattern.h"

namespace VOVERAD019 {

class Dir;
struct Vec;

// Occurrences around an axis.
class CircularPattern : public Pattern {
 public:
  ~CircularPattern() override;

  // The seed is occurrence 0. A closed pattern spreads its occurrences over the full turn.
  static CircularPattern* CreateClosed(Interaction* interaction, const std::vector<Object*>& seed, int occurrenceCount,
                                       Reference* axis);
  static CircularPattern* CreateOpen(Interaction* interaction, const std::vector<Object*>& seed, int occurrenceCount,
                                     double spacing, Reference* axis);

  static CircularPattern* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  bool DoIO(SnapshotXMLIO& io) override;

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  void RemoveReference(ReferenceBase* reference) override;

  bool SetOccurrence(const std::vector<Object*>& objects, int occurrence);
  // One action for each occurrence that there is, and one for each that comes. False, and no change, for any other
  // number. A pattern without occurrences ends.
  bool UpdateOccurrences(const std::vector<QOR::EditFacePatternActionType>& actions);

  Reference* GetAxisReference() const { return fields_.axis; }
  // About which the occurrences follow each other. False without one.
  bool GetAxis(Vec& position, Dir& direction) const;
  double GetSpacing() const { return fields_.spacing; }  // radians
  bool SetSpacing(double spacing);                       // false without an axis
  // The places of a closed circle share the whole turn.
  double GetSpacingAfter(const std::vector<QOR::EditFacePatternActionType>& actions) const;
  bool IsClosed() const { return fields_.isClosed; }

  void AppendDefiningReferences(std::vector<Reference*>& references) const override;
  bool GetTransformBetweenOccurrences(int from, int to, Xform& transform) const override;
  bool IsCompleteEnoughForSparseSolving(bool needsFirstOccurrence, bool isSpacingEdited) const override;

 protected:
  std::vector<int> NeighbourOccurrences(const OccurrencesByFaceCount& occurrences, int memberCount) const override;
  bool FindIsReversed(int) const override;
  bool AllowsNonRigidOccurrences() const override { return !GetRigidOccurrences(); }

 private:
  struct Fields {
    double spacing = 0;
    bool isClosed = false;
    Reference* axis = nullptr;
  };

  CircularPattern(Interaction* interaction, int occurrences, const Fields& fields);
  static CircularPattern* Create(Interaction* interaction, const std::vector<Object*>& seed, int occurrences,
                                 const Fields& fields);
  bool GetGivenAxis(Vec& position, Dir& direction) const;

  Fields fields_;
};

}  // namespace VOVERAD019
