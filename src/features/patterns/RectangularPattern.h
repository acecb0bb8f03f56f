#pragma once

#include "features/patterns/Pattern.h"

namespace VOVERAD019 {

class Dir;

// Occurrences along one or two directions, row by row. Every other column may be shifted along the second one.
class RectangularPattern : public Pattern {
 public:
  ~RectangularPattern() override;

  // The seed is the occurrence at (0, 0).
  static RectangularPattern* Create(Interaction* interaction, const std::vector<Object*>& seed, int xCount, int yCount,
                                    double xSpacing, double ySpacing, Reference* xDirection, Reference* yDirection);

  static RectangularPattern* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  bool DoIO(SnapshotXMLIO& io) override;

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  void RemoveReference(ReferenceBase* reference) override;

  bool SetOccurrence(const std::vector<Object*>& objects, int x, int y);
  int GetOccurrenceNum(int x, int y) const;  // -1 outside
  bool GetXYFromOccurrenceNum(int occurrence, int& x, int& y) const;
  int GetCornerOccurrences(std::vector<int>& occurrences) const;  // appends
  // Columns and rows, as for a circular pattern. An empty list keeps them all.
  using Actions = std::vector<QOR::EditFacePatternActionType>;
  bool UpdateOccurrences(const Actions& xActions, const Actions& yActions);

  int GetXCount() const { return fields_.counts[0]; }
  int GetYCount() const { return fields_.counts[1]; }
  Reference* GetXDirection() const { return fields_.directions[0]; }  // null for none
  Reference* GetYDirection() const { return fields_.directions[1]; }
  bool GetXDir(Dir& direction) const { return GetDirection(0, direction); }  // false without one
  bool GetYDir(Dir& direction) const { return GetDirection(1, direction); }
  double GetXSpacing() const { return fields_.spacings[0]; }
  double GetYSpacing() const { return fields_.spacings[1]; }
  bool SetXSpacing(double spacing) { return SetSpacing(0, spacing); }  // false without a direction
  bool SetYSpacing(double spacing) { return SetSpacing(1, spacing); }
  QOR::StaggerType GetYStaggerType() const { return fields_.staggerType; }
  void SetYStaggerType(QOR::StaggerType type);
  double GetYStaggerDimensionValue() const { return fields_.staggerValue; }
  Vec GetStagger(int occurrence) const override;
  void SetYStaggerDimensionValue(double value);

  QOR::FacePatternSpacingBehaviourType GetSpacingBehaviour(const StructureObject* parent) const override;
  std::vector<int> GetOccurrenceIndices() const override;
  void AppendDefiningReferences(std::vector<Reference*>& references) const override;
  bool GetTransformBetweenOccurrences(int from, int to, Xform& transform) const override;
  bool IsCompleteEnoughForSparseSolving(bool needsFirstOccurrence, bool isSpacingEdited) const override;

 protected:
  std::vector<int> NeighbourOccurrences(const OccurrencesByFaceCount& occurrences, int memberCount) const override;
  bool FindIsReversed(int axis) const override;

 private:
  // Along x, then along y.
  struct Fields {
    int counts[2] = {1, 1};
    double spacings[2] = {};
    Reference* directions[2] = {};
    QOR::StaggerType staggerType = QOR::StaggerTypeNone;
    double staggerValue = 0;
  };

  RectangularPattern(Interaction* interaction, const Fields& fields);
  bool GetDirection(int axis, Dir& direction) const;  // in which the occurrences follow each other
  bool GetGivenDirection(int axis, Dir& direction) const;
  bool SetSpacing(int axis, double spacing);
  void KeepFirst(int axis);  // column or row

  Fields fields_;
};

}  // namespace VOVERAD019
