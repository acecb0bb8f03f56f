#pragma once

#include <map>
#include <set>
#include <utility>
#include <vector>

#include "features/StructureObject.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

enum class PatternFaceType : int {
  Plain,
  BoundaryBlend,  // a blend or chamfer between the occurrence and what lies around it
};

// Faces that repeat.
class Pattern : public StructureObject {
 public:
  ~Pattern() override = default;

  // The occurrences keep their shape.
  bool GetRigidOccurrences() const;
  QOR::FacePatternSpacingBehaviourType GetSpacingBehaviour(const StructureObject* parent) const;
  void SetSpacingBehaviour(QOR::FacePatternSpacingBehaviourType behaviour);

  bool IsWireBodyEdgePattern() const;
  bool HasPatternFacesToIgnore() const;
  PatternFaceType GetPatternFaceType(int member) const;

  // -1 when no occurrence holds the entity.
  int FindOccurrenceFromTag(int entity, int* member, bool includeIgnored) const;
  bool GetOccurrenceIndex(int entity, int& occurrence, int* member = nullptr, int* outerOccurrence = nullptr) const;
  // Each replaces the list. The second answers the faces that repeat one, and which member it is.
  bool GetFilteredFacesFromOccurrence(int occurrence, std::vector<Reference*>& faces) const;
  bool GetPatternedFaces(int entity, int& member, std::vector<Reference*>& faces, bool includeMissing) const;
  // Adds the faces that repeat those of a pattern which is a member of this one.
  void ExpandPatternedFacesFromChildren(int member, std::vector<Reference*>& faces, bool includeMissing) const;
  void GetFilteredFaces(std::vector<Reference*>& faces) const;
  void GetFilteredFacesOfOtherOccurrences(std::vector<Reference*>& faces) const;  // appends
  bool IsDefiningReference(const Reference* reference) const;                     // an axis or a direction
  void AppendDefiningReferences(std::vector<Reference*>& references) const;
  // The face at the same place of another occurrence; 0 when it is missing there.
  int GetPatternFace(int entity, int occurrence) const;

  // Adds what repeats by itself when the edit has moved it once: faces, rigid features, their occurrences.
  void InsertRedundantData(bool isSparse, std::set<int>& faces, std::map<int, Pattern*>& features,
                           std::map<Pattern*, std::set<std::pair<int, int>>, TaggedEntityPtrLessThan>& positions);

  // Whether enough of it is there to solve for a few occurrences alone. An edit of the pattern itself needs less.
  virtual bool IsCompleteEnoughForSparseSolving(bool needsFirstOccurrence, bool isSpacingEdited) const = 0;

 protected:
  using StructureObject::StructureObject;
};

}  // namespace VOVERAD019
