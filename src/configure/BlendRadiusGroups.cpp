// What makes room when a blend gets another radius: it moves itself, or what it rolls on does. Blends that are tied to
// each other decide alike.

#include <algorithm>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "features/blends/BlendAttributeData.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationKinds.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {
namespace {

using Tags = std::vector<int>;

struct BlendGroup {
  std::set<int> blends;  // cylinders all
  bool isChained = false;
};

// Gathers the blends that are tied to a starting one, directly or through others. One finder
// serves a whole list of blends: seen_ outlasts each call of Find, so a blend that an earlier
// group reached starts no second group, while visitedClasses_ begins afresh with each group. The
// manager must have its interaction by now, since the constructor dereferences it.
class BlendGroupFinder {
 public:
  explicit BlendGroupFinder(ConfigureManagerBase& manager)
      : manager_(manager), interaction_(*manager.GetInteraction()) {}

  bool HasSeen(int face) const { return seen_.contains(face); }

  // None when the host stops it.
  std::optional<BlendGroup> Find(int blend) {
    BlendGroup group;
    visitedClasses_ = {};
    Tags faces = {blend};
    // The list grows while the loop walks it, so that ties of ties are followed as well. An index
    // survives the appends, where an iterator would not.
    for (std::size_t i = 0; i < faces.size(); ++i) {
      if (QOR::StaticData::IsStoppedAt(QOR::CodePositionBlendRadiusGroup)) return std::nullopt;
      const int face = faces[i];
      // A face is marked only when its turn comes, so it can be queued twice before that; the
      // second turn ends here.
      if (!seen_.insert(face).second) continue;
      Tags tied;
      interaction_.Model()->EntityGetBlendExcChainWithMutuallyDependent(face, tied);
      // Must be taken before the other ties are appended, as the place in the list is all that
      // tells a chain from them. With face 5, a chain of {5, 6} and a cylinder 7 tied by wall
      // thickness, the length is 2: 6 makes the group chained, 7 joins without doing so. Had the
      // chain been empty, 7 would make it chained, too.
      const std::size_t chainLength = tied.size();
      AddControlled(face, tied);
      AddRelated(face, tied);
      if (!AddFound(face, group.blends, tied)) return std::nullopt;
      for (std::size_t j = 0; j < tied.size(); ++j) {
        if (interaction_.GetBXUtils().EntityGetGeometryClass(tied[j]) != EntityClass::Cylinder) {
          // Marked so that it starts no group of its own when the caller's list names it later.
          seen_.insert(tied[j]);
          continue;
        }
        // A face without a chain of its own belongs to that of the others.
        if (tied[j] != face && (j < chainLength || chainLength == 0)) group.isChained = true;
        group.blends.insert(tied[j]);
        if (!HasSeen(tied[j])) faces.push_back(tied[j]);
      }
    }
    return group;
  }

 private:
  // By the thickness of a wall, or by lying on one surface.
  void AddControlled(int face, Tags& tied) {
    Tags ownSide, otherSide, coincident;
    interaction_.Model()->FaceGetOffsetFaces(face, ownSide, otherSide);
    interaction_.Model()->FaceGetCoiControlFaces(face, coincident);
    for (const Tags* const faces : {&ownSide, &otherSide, &coincident}) {
      std::ranges::copy_if(*faces, std::back_inserter(tied),
                           [&](int other) { return other != face && interaction_.Model()->EntityIsBlend(other); });
    }
  }

  void AddRelated(int face, Tags& tied) {
    for (const int entity : manager_.GetEntitiesTiedAsAlike(face, visitedClasses_)) AddBlend(entity, tied);
    for (const Reference* const reference : Reference::FindInteractionReferences(&interaction_, face)) {
      for (Object* const user : reference->GetUsingObjects()) {
        const auto* const pattern = dynamic_cast<const Pattern*>(user);
        if (!pattern) continue;
        int member = -1;
        std::vector<Reference*> copies;
        pattern->GetPatternedFaces(face, member, copies, false);
        for (const Reference* const copy : copies) {
          if (copy) AddBlend(copy->GetEntityTag(), tied);
        }
      }
    }
  }

  // False when the host stops it.
  bool AddFound(int face, const std::set<int>& known, Tags& tied) {
    const std::optional<Tags> alike = manager_.FindAlikeEntities(face);
    if (!alike) return false;
    for (const int entity : *alike) {
      // What the group holds already has been queued or searched, so only newcomers are added.
      if (!known.contains(entity)) AddBlend(entity, tied);
    }
    return true;
  }

  void AddBlend(int entity, Tags& tied) {
    // Entity 0 stands for none and is dropped first; the model is asked about faces only.
    const bool isBlend = entity && interaction_.GetBXUtils().EntityIsFace(entity) &&
                         interaction_.Model()->EntityIsBlendWithMutuallyDependent(entity);
    if (isBlend) tied.push_back(entity);
  }

  ConfigureManagerBase& manager_;
  Interaction& interaction_;
  std::set<int> seen_;
  TagSet visitedClasses_;  // for the present group
};

// What the user wants of them; none when they do not agree.
QOR::BlendRadiusChangeBehaviourType GetWantedBehaviour(Interaction& interaction, const BlendGroup& group) {
  // The tests below count on None being zero. A blend without a wish does not object: None, Blend,
  // None gives Blend, whereas Blend and Unders give None, which leaves the choice to the guess, if
  // that is on.
  auto wanted = QOR::BlendRadiusChangeBehaviourTypeNone;
  for (const int blend : group.blends) {
    const auto own = BlendAttributeData(&interaction, blend).GetRadiusChangeBehaviourType();
    if (wanted && own && own != wanted) return QOR::BlendRadiusChangeBehaviourTypeNone;
    if (own) wanted = own;
  }
  return wanted;
}

// A blend moves itself when it is much larger than those that depend on it, or when something else lies on its axis.
QOR::BlendRadiusChangeBehaviourType GuessBehaviour(ConfigureManagerBase& manager, const BlendGroup& group) {
  // The order decides: a chained group moves its unders even if it shares its axis with something
  // outside.
  if (group.isChained) return QOR::BlendRadiusChangeBehaviourTypeUnders;
  if (manager.BehaviourGroupSharesAxisWithOutside(group.blends)) return QOR::BlendRadiusChangeBehaviourTypeBlend;
  Interaction& interaction = *manager.GetInteraction();
  const double ratio = interaction.GetBlendRadiusChangeBehaviourAutomaticRadiusRatio();
  for (const int blend : group.blends) {
    Tags dependents;
    interaction.Model()->EntityGetMutuallyDependentBlendsNoChecks(blend, dependents);
    GeometryDefinition own, other;
    if (!dependents.empty()) interaction.GetBXUtils().EntityGetGeometryDefinition(blend, own);
    for (const int dependent : dependents) {
      const bool isRound =
          interaction.GetBXUtils().EntityGetGeometryDefinition(dependent, other) == EntityClass::Cylinder;
      // One small dependent settles it for the whole group. With a ratio of 3 and an own radius of
      // 10, a dependent of radius 3 gives 9 < 10 and the blend moves itself; one of radius 4 gives
      // 12 and does not count. Equality does not count either.
      if (isRound && other.radius * ratio < own.radius) return QOR::BlendRadiusChangeBehaviourTypeBlend;
    }
  }
  return QOR::BlendRadiusChangeBehaviourTypeUnders;
}

// Those of the faces that follow each other in a chain.
std::set<int> FindChained(Interaction& interaction, const std::set<int>& faces) {
  // Known faces are those whose chain has been fetched, so each chain is asked for once, not once
  // per member.
  std::set<int> known, chained;
  for (const int face : faces) {
    if (known.contains(face)) continue;
    Tags chain;
    interaction.Model()->EntityGetBlendIncChainWithMutuallyDependent(face, chain);
    known.insert(chain.begin(), chain.end());
    // A chain of one is just the face itself. Members that were not among the given faces get in
    // as well, which does not matter to a caller that only looks up its own blends.
    if (chain.size() > 1) chained.insert(chain.begin(), chain.end());
  }
  return chained;
}

}  // namespace

// Works in two rounds: first it finds the groups, then it decides for each and records the
// behaviours and the faces that need rules. The chains are looked up in between because they need
// the blends of all groups. False means that the host stopped the search; no behaviour has been
// recorded then, though entries for faces that are no blends may have been.
bool ConfigureManagerBase::BuildBlendRadiusGroups(const std::vector<int>& blends) {
  BlendGroupFinder finder(*this);
  std::vector<BlendGroup> groups;
  std::set<int> faces = reblendFaces_;
  for (const int blend : blends) {
    if (finder.HasSeen(blend)) continue;
    if (!interaction_->Model()->EntityIsBlend(blend)) {
      blendRadiusChangeRuleData_[blend].axisEntity = blend;
      continue;
    }
    const std::optional<BlendGroup> group = finder.Find(blend);
    if (!group) return false;
    groups.push_back(*group);
    faces.insert(group->blends.begin(), group->blends.end());
  }

  const std::set<int> chained = FindChained(*interaction_, faces);
  const bool canGuess =
      interaction_->GetBlendRadiusChangeBehaviourAutomaticType() != QOR::BlendRadiusChangeBehaviourAutomaticTypeOff;
  for (const BlendGroup& group : groups) {
    // A wish of the user comes before the guess. With no agreed wish and guessing off, the
    // behaviour stays None: it is recorded, but no rule data follow from it.
    auto behaviour = GetWantedBehaviour(*interaction_, group);
    if (!behaviour && canGuess) behaviour = GuessBehaviour(*this, group);
    const bool moveUnders = behaviour == QOR::BlendRadiusChangeBehaviourTypeUnders;
    for (const int blend : group.blends) {
      // This looks at the chains of the model, not at the group's own isChained, which only steers
      // the guess. It stays false for a blend that moves itself.
      const bool isChained = moveUnders && chained.contains(blend);
      blendRadiusChangeBehaviours_[blend] = {behaviour, isChained};
      if (behaviour == QOR::BlendRadiusChangeBehaviourTypeBlend) blendRadiusChangeRuleData_[blend].axisEntity = blend;
      Tags unders;
      if (moveUnders) interaction_->Model()->EntityGetBlendUndersWithMutuallyDependent(blend, unders);
      // An under that several blends share collects them all: if 5 and 6 both rest on 9, the entry
      // of 9 lists both, and one chained blend is enough to make its rule hard. The flag does not
      // depend on the geometry test, so an entry may carry it without listing a blend.
      for (const int under : unders) {
        if (Geometry::FindConstrainableGeomClassFromEntity(under, nullptr, nullptr)) {
          blendRadiusChangeRuleData_[under].blends.push_back(blend);
        }
        if (isChained) blendRadiusChangeRuleData_[under].isHardRule = true;
      }
    }
  }
  // The operations come last, when the behaviours and rule data of all groups are already in the
  // manager that they receive.
  for (BlendRadiusOperation* const operation : operationsManager_->GetOperationsOf<BlendRadiusOperation>()) {
    operation->CollectFreeUnders(*this);
  }
  return true;
}

}  // namespace VOVERAD019
