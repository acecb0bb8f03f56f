/*
 * Answers questions about the mirrors around a seed by putting each to two analysers and joining
 * what they say. The static one is built on demand for a structure of persistent mirrors and
 * shared by its references; the dynamic one is made with the manager and serves every seed.
 * AskStatic and AskDynamic are the way to them, and a seed without a static structure simply adds
 * an empty answer. Implied groups and rigid structures are worked out at the first question and
 * kept whole, so later answers rest on the state of that moment, and methods cut copies of them
 * down to the seed.
 */
#include "features/patterns/MirrorManager.h"

#include <algorithm>

#include "common/Lists.h"
#include "diagnostics/StageTimer.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {
namespace {

// The second list must not be the first one, since inserting a vector's own range into itself is
// not allowed.
template <class List>
void Append(List& list, const List& more) {
  list.insert(list.end(), more.begin(), more.end());
}

// The group that each reference is in; -1 for none.
class GroupNumbers {
 public:
  explicit GroupNumbers(const std::vector<StructureAnalyser::ReferenceGroup>& groups) {
    for (std::size_t i = 0; i < groups.size(); ++i) {
      // emplace leaves a known entry alone, so a reference that stands in several groups keeps the
      // lowest number.
      for (const Reference* const member : groups[i]) numbers_.emplace(member, static_cast<int>(i));
    }
  }
  int operator[](const Reference* reference) const {
    const auto known = numbers_.find(reference);
    return known == numbers_.end() ? -1 : known->second;
  }

 private:
  std::map<const Reference*, int> numbers_;
};

}  // namespace

MirrorManager::MirrorManager(Interaction& interaction) : interaction_(interaction), dynamicAnalyser_(interaction) {}

MirrorManager::~MirrorManager() = default;

MirrorManager::StaticStructure::StaticStructure(Reference& reference, Interaction& interaction)
    : analyser(reference, StructureAnalysisType::PersistentMirrors, interaction) {}

const Reference* MirrorManager::FindReference(const RefDefPair& pair) const {
  return BaseOf(interaction_).FindInReferenceMap(pair, false);
}

MirrorManager::StaticStructure* MirrorManager::GetStaticStructure(const RefDefPair& seed) {
  Reference* const reference = BaseOf(interaction_).FindInReferenceMap(seed, false);
  if (!reference) return nullptr;
  // The entry starts out null and stays so for a reference without persistent mirrors, which makes
  // the next question for it a mere lookup.
  const auto [known, isNew] = structureOfReference_.try_emplace(reference);
  if (!isNew || reference->GetPersistentMirrors().empty()) return known->second;
  // The list owns the structures, the map only points to them. Holding them by unique_ptr keeps
  // those pointers good when the list grows.
  staticStructures_.push_back(std::make_unique<StaticStructure>(*reference, interaction_));
  StaticStructure* const made = staticStructures_.back().get();
  // Every reference of the structure is entered, so a later seed among them gets this analyser
  // instead of a second one.
  for (const Reference* const member : made->analyser.GetAllReferencesOfStructure()) {
    structureOfReference_[member] = made;
  }
  return made;
}

// Without a structure the answer is a default value of the type that ask returns: an empty list,
// or false for a bool. So ask has to return by value, as a reference could not be made from
// nothing.
template <class Ask>
auto MirrorManager::AskStatic(const RefDefPair& seed, const Ask& ask) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::StaticStructureAnalysis);
  StaticStructure* const structure = GetStaticStructure(seed);
  return structure ? ask(*structure) : decltype(ask(*structure))();
}

// Passes a reference through as it is, which lets callers read the kept results of the dynamic
// side without copying them.
template <class Ask>
decltype(auto) MirrorManager::AskDynamic(const Ask& ask) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::DynamicStructureAnalysis);
  return ask(dynamicAnalyser_);
}

// Single references.

std::vector<MirrorManager::Symmetry> MirrorManager::FindMirrorSymmetries(const RefDefPair& seed) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::MirrorManager);
  const auto find = [&seed](auto& analyser) { return analyser.FindMirrorSymmetries(seed); };
  std::vector<Symmetry> found = AskStatic(seed, [&](StaticStructure& structure) { return find(structure.analyser); });
  Append(found, AskDynamic(find));
  return found;
}

std::vector<MirrorManager::Symmetry> MirrorManager::FindMirrorSymmetriesForBehaviourGraph(const RefDefPair& seed) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::MirrorManager);
  std::vector<Symmetry> found = AskStatic(seed, [&](StaticStructure& structure) {
    // The reference is there: AskStatic runs this only after GetStaticStructure has found one for
    // the same pair.
    return structure.analyser.GetAllMirrorSymmetriesFromSeed(*FindReference(seed));
  });
  Append(found, AskDynamic([&](auto& analyser) { return analyser.FindMirrorSymmetriesFromSeed(seed); }));
  return found;
}

std::vector<MirrorManager::Symmetry> MirrorManager::GetSymmetryPairsOfRigidSymmetry(const RigidSymmetry& symmetry) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::MirrorManager);
  const auto& [first, second] = symmetry.second;
  // Equal sizes and a filled first group also make sure that second.front() below exists.
  if (first.empty() || first.size() != second.size()) return {};
  const auto split = [&symmetry](const auto& analyser) { return analyser.SplitRigidGroupSymmetry(symmetry); };
  // The mirror itself decides who splits the symmetry, so only one analyser is asked here. For a
  // persistent one, any reference of the pair leads to the structure, and the first of the second
  // group is taken.
  if (!symmetry.first->IsPersistent()) return AskDynamic(split);
  return AskStatic(second.front()->GetRefDefPair(),
                   [&](const StaticStructure& structure) { return split(structure.analyser); });
}

// Looks the entity up without an instance. Images from persistent mirrors come first, and a tag
// that both analysers report is listed twice.
std::vector<int> MirrorManager::GetStructurePartnerTags(int entity) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::MirrorManager);
  const RefDefPair pair{entity, nullptr};
  const auto getImages = [&pair](auto& analyser) { return analyser.GetMirrorImages(pair); };
  std::vector<Reference*> images =
      AskStatic(pair, [&](StaticStructure& structure) { return getImages(structure.analyser); });
  Append(images, AskDynamic(getImages));
  std::vector<int> tags;
  for (const Reference* const image : images) tags.push_back(image->GetEntityTag());
  return tags;
}

// False can mean opposite sides, but also that an entity has no reference or that neither analyser
// could tell.
bool MirrorManager::AreOnSameSide(const Reference& plane, int entity1, int entity2) {
  const RefDefPair first{entity1, nullptr};
  const Reference *const a = FindReference(first), *const b = FindReference({entity2, nullptr});
  if (!a || !b) return false;
  bool isSameSide = false;
  const auto check = [&](const auto& analyser) {
    // Reset for each analyser, so that nothing the first one left in the flag passes for the
    // answer of the second.
    isSameSide = false;
    return analyser.CheckSidesOfMirrorPlane(plane, a, b, isSameSide);
  };
  // The return value tells whether the check could be made, not its outcome. Without a static
  // structure it is false too, and the dynamic analyser gets its turn.
  if (!AskStatic(first, [&](const StaticStructure& structure) { return check(structure.analyser); })) AskDynamic(check);
  return isSameSide;
}

// Rigid groups.

const std::vector<MirrorManager::ReferenceGroup>& MirrorManager::GetImpliedRigidGroups(StructureAnalyser& analyser,
                                                                                       Settled& settled) {
  // An empty result is kept as well, so the analysis runs once for each record even if it finds no
  // group.
  if (!settled.impliedGroups) {
    settled.impliedGroups = analyser.FindImpliedRigidObjectGroups();
    for (const ReferenceGroup& group : *settled.impliedGroups) {
      // Marks the members of all groups found, not just those near the seed, which later spares
      // RDPIsInRigidGroupImpliedByStructures a search.
      for (const Reference* const member : group) isInRigidGroup_[member->GetRefDefPair()] = true;
    }
  }
  return *settled.impliedGroups;
}

std::vector<MirrorManager::ReferenceGroup> MirrorManager::GetImpliedRigidGroups(const RefDefPair& seed) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::MirrorManager);
  std::vector<ReferenceGroup> groups =
      AskStatic(seed, [&](StaticStructure& structure) { return GetImpliedRigidGroups(structure.analyser, structure); });
  const std::vector<ReferenceGroup>& found =
      AskDynamic([&](auto& analyser) -> decltype(auto) { return GetImpliedRigidGroups(analyser, dynamicSettled_); });
  // Has to be settled before the append, after which the list holds the groups of both. Merging is
  // needed only where groups of the two analysers meet.
  const bool areFromBoth = !groups.empty() && !found.empty();
  Append(groups, found);
  if (areFromBoth) {
    const StageTimer merging(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::MergeRigidGroups);
    StructureAnalyser::MergeRigidGroups(groups);
  }
  // Records "no" only if no group has marked the seed, since try_emplace does not overwrite a
  // "yes".
  isInRigidGroup_.try_emplace(seed, false);
  return groups;
}

bool MirrorManager::RDPIsInRigidGroupImpliedByStructures(const RefDefPair& seed) {
  // Called for what it records: afterwards the seed has an entry, so the lookup below does not add
  // one.
  if (!isInRigidGroup_.contains(seed)) GetImpliedRigidGroups(seed);
  return isInRigidGroup_[seed];
}

std::vector<RefDefPair> MirrorManager::AddMirrorRigidity(const RefDefPair& seed) {
  std::vector<RefDefPair> rigid;
  const Reference* const reference = FindReference(seed);
  for (const ReferenceGroup& group : GetImpliedRigidGroups(seed)) {
    // The dynamic groups are those of the whole analysis, so the ones without the seed have to be
    // passed over here.
    if (!Contains(group, reference)) continue;
    for (const Reference* const member : group) {
      if (member != reference) rigid.push_back(member->GetRefDefPair());
    }
  }
  return rigid;
}

MirrorManager::RigidStructure MirrorManager::FindRigidGroupsAndSymmetriesForSolver(const RefDefPair& seed) {
  return FindRigidStructure(seed, Purpose::Solver);
}

MirrorManager::RigidStructure MirrorManager::FindRigidMirrorsAndRigidGroupSymmetriesForBehaviourGraph(
    const RefDefPair& seed) {
  return FindRigidStructure(seed, Purpose::BehaviourGraph);
}

// Both analysers settle their full structure once for each purpose, because solver and behaviour
// graph look for symmetries in different ways. Only the joined copy is filtered, so the same
// record can serve the next seed.
MirrorManager::RigidStructure MirrorManager::FindRigidStructure(const RefDefPair& seed, Purpose purpose) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::MirrorManager);
  RigidStructure found = AskStatic(seed, [&](StaticStructure& structure) {
    const auto [settled, isNew] = structure.structures.try_emplace(purpose);
    if (isNew) settled->second = FindLastingRigidStructure(structure, purpose);
    // Returned as a copy; filtering the record itself would lose what other seeds of the structure
    // need.
    return settled->second;
  });
  const RigidStructure& made = AskDynamic([&](DynamicStructureAnalyser& analyser) -> const RigidStructure& {
    const auto [settled, isNew] = dynamicSettled_.structures.try_emplace(purpose);
    if (isNew) {
      settled->second = FindRigidSymmetries(analyser, dynamicSettled_, purpose);
      // Done while the record is new, so that the planes go in once however many seeds follow.
      analyser.AddSymmetryPlanesToRigidGroups(settled->second.groups);
    }
    return settled->second;
  });
  // Mirrors are not appended, since only FindLastingRigidStructure fills that list.
  Append(found.symmetries, made.symmetries);
  Append(found.groups, made.groups);

  const StageTimer filtering(BaseOf(interaction_).GetInfoCollector(), purpose == Purpose::Solver
                                                                          ? InfoCollectorType::RigidGroupsOfSeed
                                                                          : InfoCollectorType::RigidMirrorsOfSeed);
  FilterBySeed(found, FindReference(seed));
  return found;
}

MirrorManager::RigidStructure MirrorManager::FindLastingRigidStructure(StaticStructure& structure, Purpose purpose) {
  RigidStructure found = FindRigidSymmetries(structure.analyser, structure, purpose);
  // The behaviour graph gets the mirrors contained in the groups instead of the groups. Those that
  // went into a symmetry have already left the list and add no mirrors.
  if (purpose == Purpose::BehaviourGraph) {
    for (const ReferenceGroup& group : found.groups) {
      Append(found.mirrors, structure.analyser.GetContainedMirrors(group));
    }
    found.groups.clear();
  }
  return found;
}

// Groups that are images of each other go into a symmetry, all others stay.
MirrorManager::RigidStructure MirrorManager::FindRigidSymmetries(StructureAnalyser& analyser, Settled& settled,
                                                                 Purpose purpose) {
  RigidStructure found;
  found.groups = GetImpliedRigidGroups(analyser, settled);
  if (found.groups.size() < 2) return found;
  // A copy, because the loop erases from found.groups while it walks the groups and uses their
  // numbers.
  const std::vector<ReferenceGroup> groups = found.groups;
  const GroupNumbers numbers(groups);
  std::set<std::pair<const Mirror*, std::pair<int, int>>> done;  // one pair of references speaks for its groups
  for (const ReferenceGroup& group : groups) {
    for (const Reference* const member : group) {
      for (const Symmetry& symmetry : FindSymmetriesOfMember(analyser, *member, purpose)) {
        const auto [a, b] = symmetry.second;
        // Makes groups 3 and 1 the same key as 1 and 3. The type is spelled out because
        // std::minmax answers references to two temporaries, which have to be copied before the
        // statement ends.
        const std::pair<int, int> tied = std::minmax(numbers[a], numbers[b]);
        // Equal numbers cover both references in one group and both in none, where each gives -1.
        if (tied.first == tied.second || !done.insert({symmetry.first, tied}).second) continue;
        const std::optional<RigidSymmetry> rigid = analyser.GetRigidGroupSymmetry(symmetry, groups);
        // Compares the two groups but not the mirror, so groups already tied by one mirror are not
        // listed again for another.
        if (!rigid || std::ranges::count(found.symmetries, rigid->second, &RigidSymmetry::second)) continue;
        found.symmetries.push_back(*rigid);
        // A group may take part in several symmetries; once it is gone, erasing it again does
        // nothing.
        std::erase(found.groups, rigid->second.first);
        std::erase(found.groups, rigid->second.second);
      }
    }
  }
  return found;
}

std::vector<MirrorManager::Symmetry> MirrorManager::FindSymmetriesOfMember(StructureAnalyser& analyser,
                                                                           const Reference& member, Purpose purpose) {
  if (purpose == Purpose::Solver) return analyser.FindMirrorSymmetries(member.GetRefDefPair());
  // For the behaviour graph a mirror plane starts no symmetries, while the solver's question above
  // is put for planes too.
  if (StructureAnalyser::IsMirrorPlaneReference(&member)) return {};
  return analyser.GetAllMirrorSymmetriesFromSeed(member);
}

// A symmetry stays if either of its groups holds the seed, since both groups are needed to
// describe it.
void MirrorManager::FilterBySeed(RigidStructure& found, const Reference* seed) {
  std::erase_if(found.symmetries, [seed](const RigidSymmetry& symmetry) {
    return !Contains(symmetry.second.first, seed) && !Contains(symmetry.second.second, seed);
  });
  std::erase_if(found.mirrors, [seed](const Mirror* mirror) {
    ReferenceGroup leaves;
    mirror->GetAllLeafReferences(leaves, true);
    return !Contains(leaves, seed);
  });
  std::erase_if(found.groups, [seed](const ReferenceGroup& group) { return !Contains(group, seed); });
}

// What a find needs not look between.

std::vector<RCDataForStructureObject> MirrorManager::GetNewRCDataToPreventFindingBetweenImpliedRigidGroups(
    const RefDefPair& pair) {
  std::vector<RCDataForStructureObject> data;
  // A group is told once: its members are all noted below, so asking for another of them answers
  // an empty list.
  if (toldPairs_.contains(pair)) return data;
  const Reference* const reference = FindReference(pair);
  const std::vector<ReferenceGroup> groups = GetImpliedRigidGroups(pair);
  const auto own =
      std::ranges::find_if(groups, [reference](const ReferenceGroup& group) { return Contains(group, reference); });
  if (own == groups.end()) return data;
  const std::vector<RefDefPair> members = Reference::GetRefDefPairs(*own);
  // A group of one has nothing to keep apart and yields no data, yet its member is still noted as
  // told.
  if (members.size() > 1) data.push_back({{members}, 0});
  toldPairs_.insert(members.begin(), members.end());
  return data;
}

MirrorManager::StructureData MirrorManager::GetRCDataFromStructures(const RefDefPair& pair, Structures& reported) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::MirrorManager);
  StructureData data = AskDynamic([&](auto& analyser) { return analyser.GetRCData(pair); });
  const std::vector<RCDataForStructureObject> lasting = AskStatic(pair, [&](const StaticStructure& structure) {
    return structure.analyser.GetRCDataForStructure(*FindReference(pair), reported);
  });
  // Data from persistent mirrors goes in front of the dynamic data, and each part keeps its own
  // order.
  data.made.insert(data.made.begin(), lasting.begin(), lasting.end());
  return data;
}

}  // namespace VOVERAD019
