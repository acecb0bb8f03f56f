#include "relations/DrivenApart.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <optional>
#include <vector>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/Dir.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/records/RelationTraits.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

// Along which a relation holds a distance: across a plane, or from one axis or line to the other.
std::optional<Dir> GetWay(const Relation& relation) {
  if (relation.GetNumReferences() < 2) return {};
  const GeometryData a(relation.GetReference(0)->GetRefDefPair()), b(relation.GetReference(1)->GetRefDefPair());
  for (const GeometryData* const end : {&a, &b}) {
    if (end->GetType() == QOR::GeometricFindGeometryTypePlane) return end->GetDirection();
  }
  const auto isLine = [](const GeometryData& end) {
    return end.GetType() == QOR::GeometricFindGeometryTypeLine || end.HasAxis();
  };
  if (!isLine(a) || !isLine(b)) return {};
  const Vec& along = a.GetDirection();
  const Vec between = b.GetPosition() - a.GetPosition();
  const Vec across = AreDirsParallel(a.GetDirection(), b.GetDirection()) ? between - DotProduct(between, along) * along
                                                                         : CrossProduct(along, b.GetDirection());
  return IsEqualLinear(across.Length(), 0) ? std::nullopt : std::optional(Dir(across));
}

bool HoldsAlong(const Relation& relation, const Dir& way) {
  if (relation.GetRelationType() == QOR::RelationTypeRigid) return true;
  if (relation.GetRelationType() == QOR::RelationTypeConcentric) {
    return AreDirsPerpendicular(GeometryData(relation.GetReference(0)->GetRefDefPair()).GetDirection(), way);
  }
  if (TraitsOf(relation.GetRelationType()).gap == RelationTraits::Gap::Any) return false;
  const std::optional<Dir> own = GetWay(relation);
  return own && AreDirsParallel(*own, way);
}

// Not when it has lost an end, or places instances.
bool HoldsInPart(const Relation& relation) {
  return !relation.GetIsDangling() && relation.IsReferenceCombinationValid() &&
         std::ranges::none_of(relation.GetReferences(), [](const ReferenceBase* end) { return end->GetInstance(); });
}

// What the host has told along one way, in groups that go together there.
class ToldGroups {
 public:
  using Groups = std::set<int>;

  ToldGroups(Interaction& interaction, const Dir& way) : interaction_(interaction), way_(way) {}

  void Join(int a, int b) {
    Add(a), Add(b);
    int few = GetGroup(a), many = GetGroup(b);
    if (few == many) return;
    if (groups_.at(few).size() > groups_.at(many).size()) std::swap(few, many);
    const auto moved = groups_.extract(few);
    for (const int entity : moved.mapped()) groupOf_[entity] = many;
    groups_.at(many).merge(moved.mapped());
  }
  int GetGroup(int entity) const { return groupOf_.at(entity); }
  const std::set<int>& GetEntities(int group) const { return groups_.at(group); }

  // The groups of which something lies in one plane or on one axis with something of these. None that is left out.
  Groups FindAlike(const Groups& groups) const;
  void LeaveOut(const Groups& groups) {
    std::erase_if(places_,
                  [&](const auto& place) { return groups.contains(GetGroup(place.second.GetRefDefPair().entity)); });
  }

 private:
  void Add(int entity);
  std::vector<int> GetCompanions(int entity, const GeometryData& data) const;
  bool IsAcross(const GeometryData& data) const {
    return data.GetType() == QOR::GeometricFindGeometryTypePlane && AreDirsParallel(data.GetDirection(), way_);
  }
  bool IsPlaced(const GeometryData& data) const {
    return IsAcross(data) || (data.HasAxis() && AreDirsPerpendicular(data.GetDirection(), way_));
  }

  Interaction& interaction_;
  const Dir way_;
  std::map<int, int> groupOf_;
  std::map<int, std::set<int>> groups_;
  std::multimap<double, GeometryData> places_;  // along the way
};

void ToldGroups::Add(int entity) {
  if (!groupOf_.try_emplace(entity, entity).second) return;
  groups_[entity] = {entity};
  const GeometryData data(RefDefPair{entity, nullptr});
  if (IsPlaced(data)) places_.emplace(DotProduct(data.GetPosition(), way_), data);
  for (const int companion : GetCompanions(entity, data)) Join(entity, companion);
}

// What has the same place along the way: the flat face on which an edge or a blend lies, the other side of a plate with
// the bends there, and the other pieces of a bore.
std::vector<int> ToldGroups::GetCompanions(int entity, const GeometryData& data) const {
  BXUtils& kernel = interaction_.GetBXUtils();
  const ModelQuestion model = interaction_.Model();
  std::vector<int> companions;
  if (kernel.EntityIsFace(entity) && IsAcross(data)) {
    std::vector<int> ownSide, otherSide;
    if (!model->FaceIsLayerFace(entity) || !model->FaceGetOffsetFaces(entity, ownSide, otherSide)) return {};
    model->EntityGetDependentBlends(entity, companions);
    companions.insert(companions.end(), ownSide.begin(), ownSide.end());
    companions.insert(companions.end(), otherSide.begin(), otherSide.end());
    return companions;
  }
  if (!kernel.EntityIsFace(entity)) {
    companions = kernel.EdgeOrVertexGetFaces(entity);
  } else if (!model->EntityGetBlendUnders(entity, companions)) {
    companions = {entity};
    KYMUtils::AddPieces(interaction_.GetInterfaceVersion(), companions);
    return companions;
  }
  std::erase_if(companions, [this](int face) { return !IsAcross(GeometryData(RefDefPair{face, nullptr})); });
  return companions;
}

ToldGroups::Groups ToldGroups::FindAlike(const Groups& groups) const {
  Groups alike;
  for (const int group : groups) {
    for (const int entity : GetEntities(group)) {
      const GeometryData data(RefDefPair{entity, nullptr});
      if (!IsPlaced(data)) continue;
      const double place = DotProduct(data.GetPosition(), way_);
      const auto end = places_.upper_bound(place + LinearTolerance);
      for (auto other = places_.lower_bound(place - LinearTolerance); other != end; ++other) {
        const GeometryComparison comparison = CompareGeometryData(data, other->second);
        if (comparison.hasSamePlane || comparison.hasSameAxis)
          alike.insert(GetGroup(other->second.GetRefDefPair().entity));
      }
    }
  }
  return alike;
}

// All but what the edit drives, and what it has found itself.
ToldGroups CollectTold(Interaction& interaction, const OperationsManager::Relations& driven, const Dir& way) {
  ToldGroups told(interaction, way);
  int fixed = 0;  // the first of those that stay together
  for (Relation* const relation : BaseOf(&interaction)->GetRelations()) {
    const bool counts = !driven.contains(relation) && !relation->GetMadeByConfigure() && !relation->IsRelaxed() &&
                        HoldsInPart(*relation);
    const bool isFixed = relation->GetRelationType() == QOR::RelationTypeFixed;
    if (!counts || !(isFixed || HoldsAlong(*relation, way))) continue;
    const int first = isFixed && fixed ? fixed : relation->GetReference(0)->GetEntityTag();
    for (const ReferenceBase* const end : relation->GetReferences()) told.Join(first, end->GetEntityTag());
    if (isFixed) fixed = first;
  }
  return told;
}

}  // namespace

DrivenApart::DrivenApart(Interaction& interaction) {
  const OperationsManager::Relations driven = BaseOf(&interaction)->GetOperationsManager()->GetRelationsAdded();
  for (const Relation* const relation : driven) {
    const std::optional<Dir> way =
        TraitsOf(relation->GetRelationType()).gap == RelationTraits::Gap::Value && HoldsInPart(*relation)
            ? GetWay(*relation)
            : std::nullopt;
    if (!way) continue;
    const int ends[] = {relation->GetReference(0)->GetEntityTag(), relation->GetReference(1)->GetEntityTag()};
    ToldGroups told = CollectTold(interaction, driven, *way);
    for (const int end : ends) told.Join(end, end);
    if (told.GetGroup(ends[0]) == told.GetGroup(ends[1])) continue;  // the host has said too much
    ends_.insert(std::begin(ends), std::end(ends));

    // Who is as near to both ends goes with neither.
    Parting& parting = partings_.emplace_back();
    ToldGroups::Groups first = {told.GetGroup(ends[0])}, second = {told.GetGroup(ends[1])};
    while (!first.empty() || !second.empty()) {
      ToldGroups::Groups both;
      std::ranges::set_intersection(first, second, std::inserter(both, both.end()));
      for (const int group : both) first.erase(group), second.erase(group);
      const auto settle = [&told](const ToldGroups::Groups& groups, std::set<int>& entities) {
        for (const int group : groups) entities.insert(told.GetEntities(group).begin(), told.GetEntities(group).end());
        told.LeaveOut(groups);
      };
      settle(first, parting.first), settle(second, parting.second), settle(both, parting.neither);
      first = told.FindAlike(first), second = told.FindAlike(second);
    }
  }
}

bool DrivenApart::Leaves(int entity, const std::set<int>& others) const {
  if (ends_.contains(entity)) return false;
  const auto isAny = [&](const std::set<int>& entities) {
    const auto& [few, many] =
        std::minmax(entities, others, [](const auto& a, const auto& b) { return a.size() < b.size(); });
    return std::ranges::any_of(few, [&many = many](int each) { return many.contains(each); });
  };
  return std::ranges::any_of(partings_, [&](const Parting& parting) {
    const auto& [first, second, neither] = parting;
    const bool staysBehind = neither.contains(entity);
    return ((staysBehind || second.contains(entity)) && isAny(first)) ||
           ((staysBehind || first.contains(entity)) && isAny(second));
  });
}

}  // namespace VOVERAD019
