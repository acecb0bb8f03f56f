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

bool IsOfPart(const Relation& relation) {
  return std::ranges::none_of(relation.GetReferences(), [](const ReferenceBase* end) { return end->GetInstance(); });
}

// What the host has told along one way, in groups that go together there.
class ToldGroups {
 public:
  ToldGroups(Interaction& interaction, const Dir& way) : interaction_(interaction), way_(way) {}

  void Join(int a, int b) {
    Add(a), Add(b);
    int few = groupOf_.at(a), many = groupOf_.at(b);
    if (few == many) return;
    if (groups_.at(few).size() > groups_.at(many).size()) std::swap(few, many);
    const auto moved = groups_.extract(few);
    for (const int entity : moved.mapped()) groupOf_[entity] = many;
    groups_.at(many).merge(moved.mapped());
  }
  // Answers the group of the entity.
  int Add(int entity) {
    const auto [known, isNew] = groupOf_.try_emplace(entity, entity);
    if (!isNew) return known->second;
    groups_[entity] = {entity};
    const GeometryData data(RefDefPair{entity, nullptr});
    if (IsPlaced(data)) places_.emplace(DotProduct(data.GetPosition(), way_), data);
    for (const int companion : GetCompanions(entity)) Join(entity, companion);
    return groupOf_[entity];
  }
  const std::set<int>& GetEntities(int group) const { return groups_.at(group); }

  // All groups of which something lies in one plane or on one axis with something of these.
  std::set<int> FindAlike(const std::set<int>& groups) const {
    std::set<int> alike;
    for (const int group : groups) {
      for (const int entity : groups_.at(group)) {
        const GeometryData data(RefDefPair{entity, nullptr});
        if (!IsPlaced(data)) continue;
        const double place = DotProduct(data.GetPosition(), way_);
        const auto end = places_.upper_bound(place + LinearTolerance);
        for (auto near = places_.lower_bound(place - LinearTolerance); near != end; ++near) {
          const GeometryComparison comparison = CompareGeometryData(data, near->second);
          if (comparison.hasSamePlane || comparison.hasSameAxis)
            alike.insert(groupOf_.at(near->second.GetRefDefPair().entity));
        }
      }
    }
    return alike;
  }

 private:
  bool IsAcross(const GeometryData& data) const {
    return data.GetType() == QOR::GeometricFindGeometryTypePlane && AreDirsParallel(data.GetDirection(), way_);
  }
  bool IsPlaced(const GeometryData& data) const {
    return IsAcross(data) || (data.HasAxis() && AreDirsPerpendicular(data.GetDirection(), way_));
  }
  // What has the same place along the way: the flat face on which an edge or a round face lies, the other side of its
  // plate with the bends there, and the other pieces of a bore.
  std::vector<int> GetCompanions(int entity) {
    BXUtils& kernel = interaction_.GetBXUtils();
    const ModelQuestion model = interaction_.Model();
    std::vector<int> companions;
    const auto take = [&companions](const std::vector<int>& more) {
      companions.insert(companions.end(), more.begin(), more.end());
    };
    if (kernel.EntityIsFace(entity) && IsAcross(GeometryData(RefDefPair{entity, nullptr}))) {
      std::vector<int> ownSide, otherSide, bends;
      if (!model->FaceIsLayerFace(entity) || !model->FaceGetOffsetFaces(entity, ownSide, otherSide)) return {};
      model->EntityGetDependentBlends(entity, bends);
      take(ownSide), take(otherSide), take(bends);
      return companions;
    }
    std::vector<int> pieces;
    if (!kernel.EntityIsFace(entity)) {
      companions = kernel.EdgeOrVertexGetFaces(entity);
    } else if (model->EntityGetBlendUnders(entity, companions); companions.empty()) {
      pieces = {entity};
      KYMUtils::AddPieces(interaction_.GetInterfaceVersion(), pieces);
    }
    std::erase_if(companions, [this](int face) { return !IsAcross(GeometryData(RefDefPair{face, nullptr})); });
    take(pieces);
    return companions;
  }

  Interaction& interaction_;
  const Dir way_;
  std::map<int, int> groupOf_;
  std::map<int, std::set<int>> groups_;
  std::multimap<double, GeometryData> places_;
};

}  // namespace

DrivenApart::DrivenApart(Interaction& interaction) {
  const OperationsManager::Relations driven = BaseOf(&interaction)->GetOperationsManager()->GetRelationsAdded();
  for (const Relation* const relation : driven) {
    const std::optional<Dir> way =
        TraitsOf(relation->GetRelationType()).gap == RelationTraits::Gap::Value && IsOfPart(*relation)
            ? GetWay(*relation)
            : std::nullopt;
    if (!way) continue;
    ToldGroups told(interaction, *way);
    int fixed = 0;  // they stay together
    for (Relation* const each : BaseOf(&interaction)->GetRelations()) {
      if (driven.contains(each) || each->GetMadeByConfigure() || each->IsRelaxed() || !IsOfPart(*each)) continue;
      const bool isFixed = each->GetRelationType() == QOR::RelationTypeFixed;
      if (!isFixed && !HoldsAlong(*each, *way)) continue;
      const int first = isFixed && fixed ? fixed : each->GetReference(0)->GetEntityTag();
      for (const ReferenceBase* const end : each->GetReferences()) told.Join(first, end->GetEntityTag());
      if (isFixed) fixed = first;
    }
    const int ends[] = {relation->GetReference(0)->GetEntityTag(), relation->GetReference(1)->GetEntityTag()};
    std::set<int> next[] = {{told.Add(ends[0])}, {told.Add(ends[1])}};
    if (next[0] == next[1]) continue;  // the host has said too much

    Parting parting;
    std::set<int> known;
    while (!next[0].empty() || !next[1].empty()) {
      std::set<int> both;
      std::ranges::set_intersection(next[0], next[1], std::inserter(both, both.end()));
      const auto take = [&](const std::set<int>& groups, std::set<int>& entities) {
        for (const int group : groups) entities.insert(told.GetEntities(group).begin(), told.GetEntities(group).end());
        known.insert(groups.begin(), groups.end());
      };
      take(both, parting.neither);
      for (std::set<int>& groups : next) std::erase_if(groups, [&](int group) { return both.contains(group); });
      take(next[0], parting.first), take(next[1], parting.second);
      for (std::set<int>& groups : next) {
        groups = told.FindAlike(groups);
        std::erase_if(groups, [&](int group) { return known.contains(group); });
      }
    }
    partings_.push_back(std::move(parting));
    ends_.insert(std::begin(ends), std::end(ends));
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
