#pragma once

#include <algorithm>
#include <array>
#include <map>
#include <set>
#include <vector>

#include "geometry/EntityClass.h"
#include "host/Callbacks.h"
#include "host/Enums.h"
#include "interaction/base/RollableOptions.h"

namespace VOVERAD019 {

class Instance;
class Reference;
class SnapshotXMLIO;

// What the host wants found, between which kinds of geometry, and how far. Setters report to the undo log; some of them
// only when the value changes.
class GeometricFindOptions : public RollableOptions {
 public:
  using TagGroups = std::vector<std::vector<int>>;
  using FindLevels = std::array<std::array<QOR::GeometricFindLevel, QOR::GeometricFindGeometryTypeMax>,
                                QOR::GeometricFindRelationshipTypeMax>;

  explicit GeometricFindOptions(Interaction* interaction);  // none for a temporary finder and for undo copies
  ~GeometricFindOptions() override;

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  // After an undo: all as in the copy, but for the references, which are those of the model.
  void KeepChoices(const RollableEntity& copy);
  void CopyTo(GeometricFindOptions& other) const;  // all but the interaction, and unreported
  // False with any references, which may have gone and come again since.
  bool HasChoicesOf(const GeometricFindOptions& other) const;

  // How far to look for a relationship, by the kind of geometry it starts from. Some pairs mean nothing: they are not
  // supported and stay so.
  QOR::GeometricFindAlgorithm GetGeometricFindAlgorithm() const { return values_.algorithm; }
  void SetGeometricFindAlgorithm(QOR::GeometricFindAlgorithm algorithm) { Always(values_.algorithm, algorithm); }
  QOR::GeometricFindLevel GetFindLevel(QOR::GeometricFindRelationshipType relationship,
                                       QOR::GeometricFindGeometryType geometry) const {
    return values_.levels[relationship][geometry];
  }
  // False for a level that says "not supported" of a pair that is.
  bool SetFindLevel(QOR::GeometricFindRelationshipType relationship, QOR::GeometricFindGeometryType geometry,
                    QOR::GeometricFindLevel level);
  bool IsRelationshipTypeDesired(QOR::GeometricFindRelationshipType relationship) const;
  static void InitialiseFindLevels(FindLevels& levels);

  QOR::FindGeometricMirrorsMode GetFindGeometricMirrorsMode() const { return values_.mirrors; }
  void SetFindGeometricMirrorsMode(QOR::FindGeometricMirrorsMode mode) { IfNew(values_.mirrors, mode); }
  QOR::FindPerpendicularMode GetFindPerpendicularMode() const { return values_.perpendicular; }
  void SetFindPerpendicularMode(QOR::FindPerpendicularMode mode) { IfNew(values_.perpendicular, mode); }
  QOR::FindOrthogonalMode GetFindOrthogonalMode() const { return values_.orthogonal; }
  void SetFindOrthogonalMode(QOR::FindOrthogonalMode mode) { IfNew(values_.orthogonal, mode); }
  QOR::FindGeometricSlotdogsType GetFindGeometricSlotdogsMode() const { return values_.slotdogs; }
  void SetFindGeometricSlotdogsMode(QOR::FindGeometricSlotdogsType mode) { IfNew(values_.slotdogs, mode); }
  QOR::FindRectangularPatternOccurrencesType GetFindRectangularPatternOccurrencesType() const {
    return values_.patternOccurrences;
  }
  void SetFindRectangularPatternOccurrencesType(QOR::FindRectangularPatternOccurrencesType type) {
    IfNew(values_.patternOccurrences, type);
  }
  QOR::SelfSymmetricBehaviourType GetSelfSymmetricBehaviour() const { return values_.selfSymmetric; }
  void SetSelfSymmetricBehaviour(QOR::SelfSymmetricBehaviourType type) { IfNew(values_.selfSymmetric, type); }
  QOR::ShellLikeMode GetShellLikeMode() const { return values_.shellLike; }
  void SetShellLikeMode(QOR::ShellLikeMode mode) { Always(values_.shellLike, mode); }

  bool GetFindGeometricChamfers() const { return values_.findChamfers; }
  void SetFindGeometricChamfers(bool find) { IfNew(values_.findChamfers, find); }
  double GetFindGeometricChamfersMinUnderRatio() const { return values_.chamferUnderRatio; }
  void SetFindGeometricChamfersMinUnderRatio(double ratio) { Always(values_.chamferUnderRatio, ratio); }
  bool GetFindGeometricBlends() const { return values_.findBlends; }
  void SetFindGeometricBlends(bool find) { IfNew(values_.findBlends, find); }
  double GetMinimumOffsetSizeRatio() const { return values_.offsetSizeRatio; }
  void SetMinimumOffsetSizeRatio(double ratio) { Always(values_.offsetSizeRatio, ratio); }

  bool GetSimilarMatchAxes() const { return values_.similarMatchAxes; }
  void SetSimilarMatchAxes(bool match) { Always(values_.similarMatchAxes, match); }
  bool GetSymmetryMatchExact() const { return values_.symmetryMatchExact; }
  void SetSymmetryMatchExact(bool isExact) { Always(values_.symmetryMatchExact, isExact); }
  bool GetPreferSymmetry() const { return values_.preferSymmetry; }
  void SetPreferSymmetry(bool prefer) { Always(values_.preferSymmetry, prefer); }
  bool GetCreateRelations() const { return values_.createRelations; }
  void SetCreateRelations(bool create) { Always(values_.createRelations, create); }
  bool GetFindConnectedCoplaxis() const { return values_.findConnectedCoplaxis; }
  void SetFindConnectedCoplaxis(bool find) { Always(values_.findConnectedCoplaxis, find); }

  // References that the find takes into account. They are not owned; one that is destroyed leaves all lists.
  const std::vector<Reference*>& GetSymmetryPlanes() const { return values_.symmetryPlanes; }
  void SetSymmetryPlanes(const std::vector<Reference*>& planes) { Always(values_.symmetryPlanes, planes); }
  void AddSymmetryPlanes(const std::vector<Reference*>& planes);  // new ones only, unreported
  bool IsSymmetryPlane(Reference* reference) const;
  const std::vector<Reference*>& GetCoplaxisReferences() const { return values_.coplaxisReferences; }
  void SetCoplaxisReferences(const std::vector<Reference*>& references) {
    Always(values_.coplaxisReferences, references);
  }
  void AddCoplaxisReferences(const std::vector<Reference*>& references);  // new ones only, unreported
  bool IsCoplaxisReference(Reference* reference) const;
  void RemoveReference(Reference* reference);

  // Geometry that no topology uses counts when all of it does, or when it is listed: with that of a body or without.
  bool GetUseAllVirtualGeoms() const { return values_.useAllVirtualGeometries; }
  void SetUseAllVirtualGeoms(bool useAll) { Always(values_.useAllVirtualGeometries, useAll); }
  const std::vector<Reference*>& GetLocalVirtualGeoms() const { return values_.localVirtualGeometries; }
  void SetLocalVirtualGeoms(const std::vector<Reference*>& references) {
    Always(values_.localVirtualGeometries, references);
  }
  const std::vector<Reference*>& GetGlobalVirtualGeoms() const { return values_.globalVirtualGeometries; }
  void SetGlobalVirtualGeoms(const std::vector<Reference*>& references) {
    Always(values_.globalVirtualGeometries, references);
  }
  bool ShouldFindUseVirtualGeometry(int entity, Instance* instance) const;

  // Entities that the find leaves out: of each group all but the first.
  void SetTagsOfEntitiesToExcludeFromFind(const TagGroups& groups) { IfNew(values_.excluded, groups); }
  void GetTagsOfEntitiesToExcludeFromFind(TagGroups& groups) const { groups = values_.excluded; }
  void GetExcludedEntityTags(std::set<int>& tags) const;
  // Topology of rigid features; a feature can say otherwise for itself.
  bool GetFindRPFTopols() const { return values_.findRigidFeatures; }
  void SetFindRPFTopols(bool find) { Always(values_.findRigidFeatures, find); }
  bool ShouldFindIncludeRPFTopol(int topology) const;

  QOR::AcceptRelationCallback GetFindAcceptRelationCallback() const { return values_.acceptRelation; }
  void SetFindAcceptRelationCallback(QOR::AcceptRelationCallback callback) { IfNew(values_.acceptRelation, callback); }
  QOR::FoundRelationshipCallback GetFoundRelationshipCallback() const { return values_.foundRelationship; }
  void SetFoundRelationshipCallback(QOR::FoundRelationshipCallback callback) {
    IfNew(values_.foundRelationship, callback);
  }

  // The relation-based find: the level at which it looks for a relation between two kinds of geometry, 0 for never.
  // Both answer -1 where there is no such relation.
  int GetRelationGeometryOption(QOR::FindRelationType relation, QOR::FindGeometryType from,
                                QOR::FindGeometryType to) const;
  int SetRelationGeometryOption(QOR::FindRelationType relation, QOR::FindGeometryType from, QOR::FindGeometryType to,
                                int level);
  // In whichever order, and for any kind of such geometry.
  bool IsRelationWanted(QOR::FindRelationType relation, EntityClass one, EntityClass other, int level) const;
  int GetHighestRelationLevel() const { return std::ranges::max(values_.relationLevels); }
  void ResetAllRelationGeometryOptions();
  bool IsGeometryTypeWanted(EntityClass geometry) const;
  // Its switches. False for a type that has none.
  bool GetFindQORRelationType(QOR::RelationType type, bool& find) const;
  bool SetFindQORRelationType(QOR::RelationType type, bool find);
  bool ShouldFindQORRelationType(QOR::RelationType type) const;
  bool GetFindQORGeometryType(EntityClass geometry, bool& find) const;
  bool SetFindQORGeometryType(EntityClass geometry, bool find);
  bool ShouldFindQORGeometryType(EntityClass geometry) const;

  bool Compare(const GeometricFindOptions* other, int mode) const;
  bool DoIO(SnapshotXMLIO& io);
  static bool DoIOFindLevels(SnapshotXMLIO& io, FindLevels& levels);

 private:
  static constexpr int kRelations = QOR::FindRelationTypeMax, kKinds = QOR::FindGeometryTypeMax;
  using RelationLevels = std::array<int, kRelations * kKinds * kKinds>;

  struct Values {
    QOR::GeometricFindAlgorithm algorithm = QOR::GeometricFindAlgorithmRelationBased;
    FindLevels levels;
    QOR::FindGeometricMirrorsMode mirrors = QOR::FindGeometricMirrorsModeOff;
    QOR::FindPerpendicularMode perpendicular = QOR::FindPerpendicularModeAll;
    QOR::FindOrthogonalMode orthogonal = QOR::FindOrthogonalModeAll;
    QOR::FindGeometricSlotdogsType slotdogs = QOR::FindGeometricSlotdogsTypeOff;
    QOR::FindRectangularPatternOccurrencesType patternOccurrences = QOR::FindRectangularPatternOccurrencesTypeAll;
    QOR::SelfSymmetricBehaviourType selfSymmetric = QOR::SelfSymmetricBehaviourTypeAutomatic;
    QOR::ShellLikeMode shellLike = QOR::ShellLikeModeOff;
    bool findChamfers = false;
    double chamferUnderRatio = 3;
    bool findBlends = true;
    double offsetSizeRatio = 5;
    bool similarMatchAxes = false;
    bool symmetryMatchExact = false;
    bool preferSymmetry = false;
    bool createRelations = true;
    bool findConnectedCoplaxis = true;
    std::vector<Reference*> symmetryPlanes;
    std::vector<Reference*> coplaxisReferences;
    bool useAllVirtualGeometries = true;
    std::vector<Reference*> localVirtualGeometries;
    std::vector<Reference*> globalVirtualGeometries;
    TagGroups excluded;
    bool findRigidFeatures = true;
    QOR::AcceptRelationCallback acceptRelation = nullptr;
    QOR::FoundRelationshipCallback foundRelationship = nullptr;
    RelationLevels relationLevels;
    std::map<QOR::RelationType, bool> relationTypes;
    std::map<EntityClass, bool> geometryTypes;
    bool operator==(const Values&) const = default;
  };
  static constexpr std::array kReferenceLists = {&Values::symmetryPlanes, &Values::coplaxisReferences,
                                                 &Values::localVirtualGeometries, &Values::globalVirtualGeometries};

  bool DoIOOptionValues(SnapshotXMLIO& io);
  bool DoIOFindRelationsOptions(SnapshotXMLIO& io);
  void InitialiseRelationGeometryOptions();
  // Null outside the table.
  const int* FindRelationLevel(QOR::FindRelationType relation, QOR::FindGeometryType from,
                               QOR::FindGeometryType to) const;
  bool IsFreeGeometry(int entity) const;

  Values values_;
};

}  // namespace VOVERAD019
