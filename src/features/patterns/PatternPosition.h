#pragma once

#include <set>
#include <string>
#include <vector>

#include "host/Names.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class Pattern;
struct Xform;

// Where an entity stands in a pattern: the same place can be found again in every other occurrence. A pattern of
// patterns whose shapes change counts its occurrences through all children.
class PatternPosition {
 public:
  static constexpr int kNone = -1, kXAxis = -3, kYAxis = -4;    // the axis of a circle is its X axis
  static constexpr int kNoAxis = -2;                            // of an entity that is none
  enum class VertexIdentifier : int { Member, First, Second };  // the member itself, or an end of the edge that it is

  PatternPosition() = default;
  // Occurrences that keep their shape have no places of their own members.
  PatternPosition(Pattern* pattern, int occurrence, int index, VertexIdentifier vertex = VertexIdentifier::Member);
  // Nowhere, unless all member edges at the vertex lie in one occurrence.
  PatternPosition(Pattern* pattern, int vertex);
  static PatternPosition MakeAxisPosition(int entity, Pattern* pattern);

  Pattern* pattern = nullptr;
  int occurrence = kNone;  // or an axis
  int index = kNone;  // within the occurrence; kNone for all of it. Where children change their spacing it names one
                      // of a child's occurrences, or its axis
  VertexIdentifier vertex = VertexIdentifier::Member;

  bool IsAxisPosition() const { return IsAxis(occurrence); }
  bool IsIndexAxis() const { return IsAxis(index); }
  bool IsFace() const { return occurrence >= 0 && index >= 0 && vertex == VertexIdentifier::Member; }
  bool IsVertexPosition() const { return occurrence >= 0 && index >= 0 && vertex != VertexIdentifier::Member; }
  bool IsMasterOccurrence() const { return occurrence == 0; }
  bool IsFirstInRow() const;
  bool IsBoundaryPosition() const;  // at an end of a line or circle, in a corner of a grid

  // All entities that it stands for, 0 for a member that is missing. Blends that only join the occurrence to what lies
  // around it count when asked for.
  std::vector<int> GetEntitiesOfPosition(bool withIgnored = true) const;
  bool GetFEV(int& entity) const;  // false unless it is just one
  bool GetAxisEntity(int& entity) const { return GetFEV(entity); }
  bool IsVertex(int& entity) const { return vertex != VertexIdentifier::Member && GetFEV(entity); }

  // The position that leads this one: of the first occurrence, or in a grid that of its row.
  PatternPosition GetMasterPosition() const;
  bool FindMasterPosition(PatternPosition& master) const;  // false when nothing leads it
  std::vector<int> GetRowOccurrencesAfterFirst() const;
  bool GetTransformFromOccurrence(int from, Xform& transform) const;

  // For debugging.
  std::string ToString() const;
  static std::string PatternBehaviourToString(const Pattern& pattern);
  // False for an entity that no occurrence holds.
  static bool GetStringOfOccurrenceAndFaceIndexOfEntityInPattern(Pattern* pattern, int entity, std::string& text);
  // Where an axis of a child lies in an occurrence of the pattern that holds it.
  static PatternPosition MakeChildAxisPosition(int entity, const Pattern& child, int occurrence, Pattern* parent);
  static int GetAxisOccurrenceOfEntity(int entity, const Pattern& pattern);
  static void GetAxisPositions(Pattern* pattern, std::set<PatternPosition, PatternPositionLessThan>& positions);
  static bool GetSingleParentPatternOfChild(const Pattern& child, Pattern*& parent);

 private:
  static bool IsAxis(int place) { return place == kXAxis || place == kYAxis; }
  PatternPosition GetPositionInChild() const;  // nowhere without a child
};

}  // namespace VOVERAD019
