#pragma once

#include <set>
#include <vector>

#include "host/Names.h"
#include "interaction/base/Object.h"
#include "relations/finder/GeometricFinder.h"

namespace VOVERAD019 {

// One member as the host sees it: an entity, or a found relationship by its number, and the tag of the instance.
struct RelationshipMemberDataUnit {
  int index = 0;
  int instance = 0;
  QOR::RelationshipMemberType type{};

  explicit RelationshipMemberDataUnit(const FoundRelationshipMember& member);
  explicit RelationshipMemberDataUnit(const QOR::RelationshipMemberData& data);
  bool operator==(const RelationshipMemberDataUnit&) const = default;
};
// The type does not count.
struct RelationshipMemberDataUnitLessThan {
  bool operator()(const RelationshipMemberDataUnit& a, const RelationshipMemberDataUnit& b) const {
    return std::pair(a.index, a.instance) < std::pair(b.index, b.instance);
  }
};

// What the finder is about to make of one search, for the host to judge and to regroup in its callback. There is one
// for each interaction; between finds it tells of the last callback.
class FoundRelationshipInformation : public Object {
 public:
  using Type = QOR::GeometricFindRelationshipType;
  using Groupings = std::vector<std::vector<RelationshipMemberDataUnit>>;
  using MemberDataSet = std::set<RelationshipMemberDataUnit, RelationshipMemberDataUnitLessThan>;
  using Symmetries = std::vector<GeometricFinder::SymmetricMembersInfo>;

  ~FoundRelationshipInformation() override;
  static FoundRelationshipInformation* Create(Interaction* interaction);

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;

  // The finder tells, calls the host, and reads back what that has left.
  struct Question {
    Type type = QOR::GeometricFindRelationshipTypeMax;
    Groupings groupings;
    Symmetries symmetries;
    std::set<RefDefPair, RefDefPairLessThan> auxiliaryPairs;  // a symmetry plane, or what makes a plane of axes
    bool isSelfSymmetry = false;
    Vec planePosition;  // of axes
    Dir planeNormal;
    int firstIndex = 0;  // the number that the next relationship will have
  };
  void SetQuestion(GeometricFinder& finder, const Question& question);
  // A find is under way that nothing may clear or start anew.
  static bool IsInCallback(const Interaction& interaction);
  void SetInCallback(bool isInCallback) { isInCallback_ = isInCallback; }
  bool IsModified() const { return fields_.isModified; }

  // Null before the first callback, and once the finder has ended.
  GeometricFinder* GetGeometricFinder() const { return finder_; }
  void ForgetGeometricFinder(const GeometricFinder* finder);
  bool GetIsPreConfigureFind() const { return finder_ && finder_->GetIsPreConfigureFind(); }

  // What the host reads and changes.
  Type GetFoundRelationshipType() const { return fields_.question.type; }
  bool GetIsSelfSymmetry() const { return fields_.question.isSelfSymmetry; }
  const auto& GetAuxiliaryInfo() const { return fields_.question.auxiliaryPairs; }
  const Vec& GetCoplaxisPlanePosition() const { return fields_.question.planePosition; }
  const Dir& GetCoplaxisPlaneNormal() const { return fields_.question.planeNormal; }
  const Groupings& GetMemberGroupings() const { return fields_.question.groupings; }
  void SetMemberGroupings(const Groupings& groupings);
  int GetNumberOfMemberData() const { return fields_.memberCount; }
  const Symmetries& GetSymmetryInfoData() const { return fields_.question.symmetries; }
  void SetSymmetryInfoData(const Symmetries& symmetries);
  // The numbers that the relationships of the groupings will have; a grouping of the wrong size gets none.
  const std::vector<int>& GetRelationshipIndices() const { return fields_.indices; }
  // The same members, however grouped.
  QOR::ResultType AreMemberDataIdenticalWith(const MemberDataSet& members) const;

 private:
  struct Fields {
    Question question;
    std::vector<int> indices;
    int memberCount = 0;
    bool isModified = false;
  };

  explicit FoundRelationshipInformation(Interaction* interaction);
  void HandOutIndices();

  Fields fields_;
  GeometricFinder* finder_ = nullptr;
  bool isInCallback_ = false;
};

}  // namespace VOVERAD019
