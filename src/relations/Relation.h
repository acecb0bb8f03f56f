#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "common/CopyOnWrite.h"
#include "geometry/EntityClass.h"
#include "geometry/GeometrySubtype.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/RelationBindableObject.h"
#include "relations/records/HelpData.h"

namespace VOVERAD019 {

class EquivalenceClass;
class Loop;
class Reference;
class RelationDefData;
class WrapCut;
struct Vec;

// A geometric constraint of one type between references, in order, that every edit keeps. For each reference it may say
// which part of the geometry is meant, with which sense, on which side, and near what; none of these need be there.
// It knows its references and is known to them, and owns none.
class Relation : public RelationBindableObject {
 public:
  using References = std::vector<ReferenceBase*>;
  using RefDefPairs = std::vector<RefDefPair>;
  using Relations = std::set<Relation*, TaggedEntityPtrLessThan>;
  struct ReferenceLessThan : TaggedEntityPtrLessThan {
    using is_transparent = void;
  };
  template <class Value>
  using ByReference = std::map<ReferenceBase*, Value, ReferenceLessThan>;

  // What is bound to one end of the relation, and which other references support that end and how.
  struct EndData {
    std::vector<RelationBindableObject*> bindingObjects;
    std::vector<std::pair<ReferenceBase*, QOR::RelationEndBehaviourType>> supports;
  };

  // Null with a code when the references make no such relation.
  static Relation* Create(Interaction* interaction, QOR::RelationType type, const References& references,
                          QOR::ResultType* result);
  static Relation* Create(Interaction* interaction, QOR::RelationType type, const References& references,
                          QOR::ResultType& result) {
    return Create(interaction, type, references, &result);
  }
  static Relation* CreateUnary(Interaction* interaction, QOR::RelationType type, ReferenceBase* reference);
  static Relation* CreateBinary(Interaction* interaction, QOR::RelationType type, ReferenceBase* first,
                                ReferenceBase* second);
  Relation(Interaction* interaction, QOR::RelationType type, const References& references);
  Relation(Interaction* interaction, QOR::RelationType type, double value);
  ~Relation() override;

  // Equal ones: those that are there already, or a new one. An empty list when the references don't go together.
  struct FoundOrCreated {
    std::vector<Relation*> relations;
    bool isCreated = false;
  };
  using ReferencesAndSubtypes = std::vector<std::pair<ReferenceBase*, QOR::RelationSubtype>>;
  static FoundOrCreated FindOrCreateRelation(Interaction* interaction, const ReferencesAndSubtypes& references,
                                             QOR::RelationType type, double value);
  static FoundOrCreated FindOrCreateRelation(Interaction* interaction, const RelationDefData& definition);
  // The second list gets those that lack help data which the definition has.
  static std::vector<Relation*> FindEquivalentRelations(const RelationDefData& definition,
                                                        std::vector<Relation*>* withoutHelpData);
  std::vector<Relation*> FindDuplicates() const;

  // The life of an object. [RelationLife.cpp, RelationCompare.cpp]
  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  RollableReference Clone() const override;
  void ReassignFrom(const RollableEntity& copy) override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void Destroy() override;
  std::vector<int> GetOwnGeometry() const override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;

  // Files. [RelationIO.cpp]
  bool DoIO(SnapshotXMLIO& io) override;
  bool DoIONonPersistent(Interaction* interaction, SnapshotXMLIO& io);
  static Relation* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  static Relation* CreateNonPersistentFromXML(Interaction* interaction, SnapshotXMLIO& io);

  // The relation as a whole.
  QOR::RelationType GetRelationType() const { return fields_.type; }
  static bool IsValueType(QOR::RelationType type);
  static bool IsLengthType(QOR::RelationType type);  // it holds edges by their ends
  double GetValue() const { return fields_.value; }  // lengths, or radians
  void SetValue(double value);
  bool GetIsValueConstrained() const { return fields_.isValueConstrained; }
  void SetIsValueConstrained(bool isConstrained);
  QOR::AlignmentType GetAlignment() const { return fields_.alignment; }
  void SetAlignment(QOR::AlignmentType alignment);
  bool GetMadeByConfigure() const { return isMadeByConfigure_; }
  void SetMadeByConfigure(bool isMade);
  int GetConfigureEntity() const { return configureEntity_; }  // the complex feature whose callback made it, or 0
  void SetConfigureEntity(int entity) { configureEntity_ = entity; }
  bool IsRelaxed() const;
  std::string GetInfoString() const;

  // References.
  const References& GetReferences() const { return fields_.references; }
  int GetNumReferences() const { return static_cast<int>(fields_.references.size()); }
  ReferenceBase* GetReference(int index) const;  // null beyond the ends
  void GetDefiningReferenceArray(References& references) const override;
  bool SwapReference(ReferenceBase* old, ReferenceBase* replacement);
  bool GetIsDangling() const;

  // What is said of one reference.
  QOR::RelationSubtype GetRelationSubtype(const ReferenceBase* reference) const;
  QOR::RelationSubtype GetRelationSubtype(int entity) const;  // of its reference outside instances
  bool SetRelationSubtype(ReferenceBase* reference, QOR::RelationSubtype subtype, bool remeasure);
  bool GetReferenceSense(const ReferenceBase* reference) const;
  void SetReferenceSense(ReferenceBase* reference, bool sense, bool remeasure);
  QOR::ReferenceHalfSpaceType GetReferenceHalfSpace(const ReferenceBase* reference) const;
  void SetReferenceHalfSpace(ReferenceBase* reference, QOR::ReferenceHalfSpaceType halfSpace, bool remeasure);
  const HelpData* GetReferenceHelpData(const ReferenceBase* reference) const;  // null without
  void SetReferenceHelpData(ReferenceBase* reference, const HelpData& help);
  const ByReference<HelpData>& GetReferenceToHelpDataMap() const { return fields_.details->helpData; }
  std::vector<Reference*> GetReferenceBoundaryReferences(const ReferenceBase* reference) const;
  void SetReferenceBoundaryReferences(ReferenceBase* reference, const std::vector<Reference*>& boundary);
  void AddReferenceBoundaryReferences(ReferenceBase* reference, const std::vector<Reference*>& boundary);
  void RemoveAllBoundaryReferences();
  bool BoundaryReferencesAreConsistent() const;
  RefDefPairs GetImplicitSymmetricVertics(const ReferenceBase* reference) const;
  void SetImplicitSymmetricVertices(ReferenceBase* reference, const RefDefPairs& vertices);

  // What supports its ends. [RelationEnds.cpp]
  const EndData* GetEndData(const ReferenceBase* reference) const;  // null without
  void SetEndData(ReferenceBase* reference, const EndData& data);
  bool HasEndData() const { return !fields_.details->endData.empty(); }
  bool HasEndData(const ReferenceBase* reference) const { return GetEndData(reference); }
  bool HasEndDataObject(const ReferenceBase* support) const;  // of any end
  std::vector<Object*> GetEndDataObjects(const ReferenceBase* reference) const;
  std::set<RelationBindableObject*, TaggedEntityPtrLessThan> GetAllBindingObjects() const;  // of all ends
  bool GetSupportingBehaviour(const ReferenceBase* reference, QOR::RelationEndBehaviourType& behaviour) const;
  std::vector<ReferenceBase*> GetMovingSupportingReferences(const ReferenceBase* end) const;
  std::vector<ReferenceBase*> IsReferenceAMovingSupport(const ReferenceBase* support) const;  // of these ends
  bool CountSupportingEndData(const ReferenceBase* reference, int& withFixed, int& withoutFixed) const;  // adds

  // Help points and mid points. [RelationHelp.cpp]
  bool EvaluateReferenceHelpPoint(const ReferenceBase* reference, Vec& position) const;
  bool HasSingleHelpPoint(Vec& position) const;
  bool HasRequiredCurveHelpData(QOR::ResultType* result) const;
  bool IsHelpPointAtCurveEnd() const;
  static std::vector<Relation*> GetMidPointRelationsOfEdge(Interaction* interaction, int edge);
  static std::vector<int> GetEdgesWithMidPoint(Interaction* interaction, int point);  // in whose middle it is held
  static bool EntityIsEndOfEdge(Interaction* interaction, int entity, int edge);

  // Whether it makes sense and holds. [RelationSatisfaction.cpp]
  bool IsValidAndSatisfied(std::vector<int>* entities, std::vector<QOR::InvalidityType>* types);  // both appended to
  // Of what it names, other parts count where the surfaces cannot hold or have no distance: centres or axes, unless the
  // host chooses itself afterwards. False for what no model can fulfil, whichever parts count.
  bool FindPartsThatHold();
  // Whether it asks for flat faces of one part to lie side by side that stand rather across each other. Their part
  // would be another one.
  bool AlignsWhatStandsAcross() const;
  // Whether it asks edges of one drawing to turn towards each other, though one is round: its axis stands on the plane.
  bool TurnsEdgesOutOfDrawing() const;
  bool IsSatisfied(bool& isSatisfied);                  // false when that cannot be told
  bool IsSatisfiedAt(double value, bool& isSatisfied);  // by itself, whatever holds of the classes that it names
  bool MeasureRelationValueAndValidate(double& value, bool& isValid);
  // What the value reads once the model has been brought to it. Below zero a distance leads to the other side, and
  // counts from zero again there. Only between round faces that overlap it stays below zero.
  double GetReachedValue(double wanted);
  double MeasureLength() const;
  // The entities between which it holds, side by side. False when that cannot be told.
  bool GetPairsThatSatisfyRelation(int& count, RefDefPairs& first, RefDefPairs& second, bool plainTangency) const;
  bool IsReferenceCombinationValid() const;
  static bool IsReferenceCombinationValid(Interaction* interaction, const References& references,
                                          QOR::RelationType type, QOR::ResultType* result);
  bool ContainsNonAnalyticReferences() const;
  bool ContainsProfileEntities() const;
  // What a subtype means of an entity: a point or a line. None for its boundary.
  static EntityClass GetEffectiveGeomType(int entity, QOR::RelationSubtype subtype);
  bool IsWrapCutRelation(WrapCut** cut = nullptr) const;

  // What kind of relation it is. [RelationKinds.cpp]
  bool IsLiesOnEdgeRelation() const;
  bool IsLiesOnEdgeRelation(RefDefPairs& first, RefDefPairs& second) const;
  bool IsTangentAtEdgeRelation(RefDefPairs* first, RefDefPairs* second, bool stopAtFirst,
                               std::map<RefDefPair, RefDefPair, RefDefPairLessThan>* mapping) const;
  bool IsTangentAtEdgeBetweenABlendAndItsUnder() const;
  bool IsRigidRelationForGeometricMirror(std::vector<Relation*>* symmetric = nullptr) const;
  static Relation* FindRigidRelationForGeometricMirror(Interaction* interaction, const RefDefPairs& pairs);
  static Relations FindCommonRelations(Interaction* interaction, const RefDefPairs& pairs,
                                       std::optional<QOR::RelationType> type);
  bool IsSymmetricRelationBetweenRigidRelations(std::vector<Relation*>* rigid = nullptr) const;
  std::vector<EquivalenceClass*> IsBetweenEquivalenceClasses() const;  // these; empty when it is not
  bool HasEmptyEquivalenceClass() const;

  // Offsets: the toolkit's token of alignment and signed value. [RelationOffsets.cpp, RelationOffsetLoops.cpp,
  // Relation.cpp]
  struct KYMOffset {
    int alignment = 0;
    double value = 0;
  };
  struct OffsetSides {
    bool isFirstInFront = false;
    bool isSecondInFront = false;
    bool isBruteForce = false;  // found by sampling
  };
  bool ComputeKYMAlignmentAndValue(KYMOffset& offset) const;
  static bool ComputeKYMAlignmentAndValueForGivenEntities(Interaction* interaction, std::pair<int, bool> first,
                                                          std::pair<int, bool> second, KYMOffset& offset,
                                                          OffsetSides& sides);
  bool GetOrCalculateKYMAlignmentAndOffsetValues(KYMOffset& offset, double& signedValue, int first, int second) const;
  static bool IsOffsetFaceOf(int face, int other, double& offset);
  static bool ConvertOffsetToOtherPairOfCoiFaces(Interaction* interaction,
                                                 const std::pair<std::pair<int, bool>, std::pair<int, bool>>& stated,
                                                 const std::pair<std::pair<int, bool>, std::pair<int, bool>>& wanted,
                                                 QOR::AlignmentType& alignment, double& value);  // in and out
  bool ValidateNonAnalyticOffsetRelation() const;
  using EdgePair = std::pair<Reference*, Reference*>;
  using EdgeSenses = std::pair<bool, bool>;
  bool IsLoopOffsetRelation(std::vector<Loop*>* loops = nullptr) const;
  std::vector<std::vector<Reference*>> CollectOffsetLoopEdgeMapping(std::vector<bool>& senses) const;
  std::vector<EdgePair> GetAllOffsetLoopEdgePairs(std::vector<EdgeSenses>* senses = nullptr) const;
  EdgePair GetBestOffsetLoopEdgePairForDistanceBond(EdgeSenses* senses = nullptr) const;  // nulls: there is none
  const std::vector<std::vector<Reference*>>& GetOffsetLoopEdgeMapping() const {
    return fields_.details->offsetLoopEdges;
  }
  void SetOffsetLoopEdgeMapping(const std::vector<std::vector<Reference*>>& edges);
  // The host may name either of two loops first: the other one lies where it is drawn, and the value counts from there.
  void FindSideOfLoops();

 private:
  friend class ObjectTester;

  // What is said of its references. Without an entry, one has its boundary constrained, a true sense and no half space.
  struct Details {
    ByReference<QOR::RelationSubtype> subtypes;
    ByReference<bool> senses;
    ByReference<QOR::ReferenceHalfSpaceType> halfSpaces;
    ByReference<HelpData> helpData;
    ByReference<EndData> endData;
    ByReference<std::vector<Reference*>> boundaryReferences;
    ByReference<RefDefPairs> implicitSymmetricVertices;
    std::vector<std::vector<Reference*>> offsetLoopEdges;  // two edges of two loops, and perhaps a third

    bool IsEmpty() const {
      return subtypes.empty() && senses.empty() && halfSpaces.empty() && helpData.empty() && endData.empty() &&
             boundaryReferences.empty() && implicitSymmetricVertices.empty() && offsetLoopEdges.empty();
    }
  };
  // What undo and the copies of a find carry.
  struct Fields {
    QOR::RelationType type;
    double value = 0;
    bool isValueConstrained = true;
    QOR::AlignmentType alignment;
    References references;
    CopyOnWrite<Details> details;  // most have none
  };
  // A relation in a file, whole or as the copy of a find.
  class Stored;

  // Two entities that touch, and the references that they stand for.
  struct TangentPair {
    std::pair<RefDefPair, ReferenceBase*> first;
    std::pair<RefDefPair, ReferenceBase*> second;
  };
  std::vector<TangentPair> FindTangentPairs(bool stopAtFirst) const;

  bool HasReference(const ReferenceBase* reference) const;
  void Measure();
  int CompareContents(const Relation& other, CompareMode mode) const;
  int CompareReference(ReferenceBase* mine, const Relation& other, ReferenceBase* theirs, CompareMode mode) const;

  Fields fields_;
  int configureEntity_ = 0;
  bool isMadeByConfigure_ = false;
};

}  // namespace VOVERAD019
