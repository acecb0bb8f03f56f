#pragma once

#include <vector>

#include "interaction/base/RefDefPair.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// Describes a relation before it is made, to find one that says the same.
class RelationDefData {
 public:
  using RefDefPairLists = std::vector<std::vector<RefDefPair>>;
  using PairsAndSubtypes = std::vector<std::pair<RefDefPair, QOR::RelationSubtype>>;

  RelationDefData(QOR::RelationType type, double value);
  explicit RelationDefData(const Relation& relation);

  // References without a subtype have their boundary constrained, those without a sense a true one.
  void SetReferencesAndSubtypes(const Relation::ReferencesAndSubtypes& references);
  // False at the first pair without a reference; those before it are set.
  bool SetReferencesAndSubtypes(const Interaction& interaction, const PairsAndSubtypes& pairs);
  Relation::ReferencesAndSubtypes GetReferencesAndSubtypes() const;

  bool IsEquivalentRelation(const Relation& relation) const;
  // Adds what is said of boundaries and symmetric vertices, unless the relation knows it already.
  void ApplyBoundaryAndImplicitData(Relation& relation) const;

  QOR::RelationType type;
  double value;
  bool isValueConstrained = true;
  QOR::AlignmentType alignment;
  Relation::References references;
  Relation::ByReference<QOR::RelationSubtype> subtypes;
  Relation::ByReference<bool> senses;
  Relation::ByReference<HelpData> helpData;
  Relation::ByReference<QOR::ReferenceHalfSpaceType> halfSpaces;
  // A list for each reference, all of one length: what stands at one place in them belongs together.
  RefDefPairLists boundaryPairs;
  RefDefPairLists implicitPairs;
  const Relation* relation = nullptr;  // that it describes, which is never found

  // What must agree besides type, references and subtypes.
  bool comparesAlignment = false;
  bool comparesValue = true;
  bool comparesHelpData = true;
  bool comparesHalfSpaces = true;
  bool isKnownNew = false;  // no relation holds between the references yet: none is looked for
};

}  // namespace VOVERAD019
