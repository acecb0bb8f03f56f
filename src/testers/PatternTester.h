#pragma once

#include <set>
#include <vector>

#include "features/patterns/Pattern.h"
#include "features/patterns/PatternPosition.h"

namespace VOVERAD019 {

// Also of places in patterns.
class PatternTester {
 public:
  using Members = std::vector<Object*>;

  // Occurrences. Filtered ones lack the faces that only join them to the rest of the body.
  static Members TestGetOccurrence(const Pattern& pattern, int occurrence, bool filtered) {
    return pattern.GetOccurrence(occurrence, filtered);
  }
  static std::vector<Members> TestGetFilteredOccurrences(const Pattern& pattern) {
    std::vector<Members> occurrences;
    for (int i = 0; i < pattern.GetOccurrenceCount(); ++i) occurrences.push_back(pattern.GetOccurrence(i, true));
    return occurrences;
  }
  static bool TestIsOccurrenceMissing(const Pattern& pattern, int occurrence) {
    return pattern.IsOccurrenceMissing(occurrence);
  }
  static bool TestDetermineWireBodyLVertexPattern(const Pattern& pattern) { return pattern.IsWireBodyLVertexPattern(); }
  static bool TestIdentifyPatternFaceTypes(const Pattern& pattern, const Members& occurrence, int member) {
    return pattern.IdentifyIgnoredMember(occurrence, member);
  }
  static bool TestGetPatternedFacesFromParent(const Pattern& pattern, int entity, int& member,
                                              std::vector<Reference*>& faces, bool includeMissing) {
    return pattern.GetPatternedFacesFromParent(entity, member, faces, includeMissing);
  }

  // What follows by itself when one occurrence has moved.
  static void TestInsertRedundantRuleFaces(const Pattern& pattern, bool isSparse, std::set<int>& faces) {
    pattern.InsertRedundantFaces(isSparse, faces);
  }
  static std::vector<int> TestFindCommonRPFUnders(const Pattern& pattern, const std::vector<int>& occurrences,
                                                  int memberCount) {
    return pattern.FindCommonRPFUnders(occurrences, memberCount);
  }

  // Places. Each answers false when there is none.
  static PatternPosition TestMakeVertexPatternPosition(Pattern* pattern, int occurrence, int index,
                                                       PatternPosition::VertexIdentifier vertex) {
    return PatternPosition(pattern, occurrence, index, vertex);
  }
  static bool TestGetFaceIndexOfEntityInPattern(const Pattern* pattern, int entity, int& index) {
    index = PatternPosition::kNone;
    return pattern && pattern->FindOccurrenceFromTag(entity, &index, true) != -1;
  }
  static bool TestGetOccurrenceIndexOfEntityInPattern(const Pattern& pattern, int entity, int& occurrence) {
    occurrence = pattern.FindOccurrenceFromTag(entity, nullptr, true);
    return occurrence != -1;
  }
  static bool TestGetPatternOfEntity(Interaction* interaction, int entity, Pattern*& pattern);
};

}  // namespace VOVERAD019
