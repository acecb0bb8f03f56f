#pragma once

#include <map>
#include <set>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"

namespace VOVERAD019 {

class EquivalenceClass;
class Interaction;
class OperationsManager;
class Pattern;
class Reference;
class Relation;

// Which faces the staged operation replaces, and by what.
class ReplacementLookup {
 public:
  using Replacement = std::pair<int, QORBody>;  // a surface or a face, or 0; and the body it comes with, or null

  virtual ~ReplacementLookup() = default;

  explicit ReplacementLookup(OperationsManager& operations) : operations_(operations) {}
  // From what the operations say. The map names the tool bodies of rigid features. False when a replacement fails, and
  // then the lookup is of no use.
  bool BuildReplacementData(Interaction& interaction, const std::map<int, int>& toolBodies);
  // Takes the faces out of relations, classes, patterns and rules that cannot hold for their new surfaces.
  void ProcessFacesForReplacementLimitations(Interaction& interaction);
  bool HasEntitiesBeingReplaced() const { return !replacedEntities_.empty(); }

  bool IsBeingReplaced(int entity) const { return replacedEntities_.contains(entity); }
  // The surface or face that takes its place, or 0. One that the operation makes is made when it is first asked for.
  int GetReplacement(int entity);
  int IsDependentOffsetOfEntityBeingReplaced(int entity) const;  // of this one; 0 when it is not
  bool IsReplacingRPF(int feature) const { return replacedFeatures_.contains(feature); }

  // Whether it can hold for the new surfaces.
  bool IsSupportedRelation(const Relation& relation);
  static bool IsSupportedRelation(const Relation& relation, const std::vector<Replacement>& replacements);  // per end
  bool IsSupportedEquivalenceClass(const EquivalenceClass& equivalenceClass);

  const std::map<int, Replacement>& TestGetMap() const { return replacements_; }

 private:
  bool AddFeature(Interaction& interaction, int feature, const std::map<int, int>& toolBodies);
  bool AddFace(int face, const Replacement& replacement);
  void ReleaseDependents(Interaction& interaction, int face);
  void ReleaseDesignObjects(Interaction& interaction, int face);
  void ReleaseRims(Interaction& interaction, int face);
  void ReleaseSections(Interaction& interaction, int face);

  OperationsManager& operations_;
  std::map<int, Replacement> replacements_;
  std::set<int> pendingFaces_;  // their surfaces are made when they are asked for
  std::set<int> replacedEntities_, replacedFeatures_;
  std::map<int, int> dependentOffsets_;  // each with the face that is replaced
};

}  // namespace VOVERAD019
