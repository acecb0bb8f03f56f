/*
 * Picks from candidate chains those that can stand together. Each chain is turned into pairs of
 * chamfer and under, and chains whose pairs contradict each other are gathered into groups. Within
 * a group the chains are validated, ranked and taken from the best down, as long as they agree
 * with those already taken; the chamfers of the others go to the rejected set. Pairs, groups and
 * records refer to chains by their index in the input, so that input must not change on the way.
 */
#include <algorithm>
#include <functional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "diagnostics/StageTimer.h"
#include "features/chamfers/ChamferChainFinderThresholdOptions.h"
#include "features/chamfers/ChamferChainRanking.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

using Pairs = std::set<std::pair<int, int>>;  // a chamfer and an under of it

// A chamfer 9 between the unders 5 and 6 gives (9, 5) and (9, 6). The order within a pair matters,
// since a contradiction is the same pair reversed.
Pairs MakeChamferUnderPairs(const ChamferChainFinder::Chain& chain) {
  Pairs pairs;
  for (const ChamferDataUnit& chamfer : chain) {
    for (const int under : chamfer.GetFlatUnders()) pairs.emplace(chamfer.chamferEntity, under);
  }
  return pairs;
}

// Whether a chamfer of one is an under in the other, and rests there on that other's chamfer.
bool Contradict(const Pairs& a, const Pairs& b) {
  // If one chain has (9, 5), with 9 as the chamfer, and the other has (5, 9), with 5 as the
  // chamfer, they cannot both hold. One such pair is enough.
  return std::ranges::any_of(a, [&](const auto& pair) { return b.contains({pair.second, pair.first}); });
}

// Groups chains that contradict each other, also by way of others.
class ChainConflicts {
 public:
  // The pairs are kept by reference and must outlive this object.
  ChainConflicts(InfoCollector& collector, const std::vector<Pairs>& pairsOfChains)
      : collector_(collector), pairsOfChains_(pairsOfChains), isGrouped_(pairsOfChains.size()) {
    const StageTimer timer(collector, InfoCollectorType::MakeUnderChamferPairs);
    for (std::size_t i = 0; i < pairsOfChains.size(); ++i) {
      // Stored reversed, so that a chain finds its opponents by looking up its own pairs as they
      // are: (9, 5) of chain 0 is filed under (5, 9), which is just what chain 1 asks for when it
      // has (5, 9).
      for (const auto& [chamfer, under] : pairsOfChains[i]) chainsOfPair_[{under, chamfer}].push_back(i);
    }
  }

  // The chains of each group ascending.
  std::vector<std::vector<std::size_t>> FindGroups() {
    std::vector<std::vector<std::size_t>> groups;
    for (std::size_t seed = 0; seed < pairsOfChains_.size(); ++seed) {
      // A chain without conflicts makes a group of one, so each chain ends up in exactly one
      // group.
      if (!isGrouped_[seed]) groups.push_back(AssembleGroup(seed));
    }
    return groups;
  }

 private:
  std::vector<std::size_t> AssembleGroup(std::size_t seed) {
    const StageTimer timer(collector_, InfoCollectorType::AssembleChainConflictGroup);
    isGrouped_[seed] = true;
    std::vector<std::size_t> group = {seed};
    // The group grows while it is walked, which brings in conflicts of conflicts; hence an index,
    // as iterators would not survive the growth. If 0 contradicts 3 and 3 contradicts 1, seed 0
    // gives 0, 3, 1.
    for (std::size_t next = 0; next < group.size(); ++next) AddConflictsOf(group[next], group);
    std::ranges::sort(group);
    return group;
  }

  void AddConflictsOf(std::size_t chain, std::vector<std::size_t>& group) {
    const StageTimer timer(collector_, InfoCollectorType::SetsHaveCommonPairs);
    for (const auto& pair : pairsOfChains_[chain]) {
      const auto others = chainsOfPair_.find(pair);
      if (others == chainsOfPair_.end()) continue;
      for (const std::size_t other : others->second) {
        if (!isGrouped_[other]) group.push_back(other);
        // Marked at once, because the same chain can turn up again under another pair.
        isGrouped_[other] = true;
      }
    }
  }

  InfoCollector& collector_;
  const std::vector<Pairs>& pairsOfChains_;
  std::map<std::pair<int, int>, std::vector<std::size_t>> chainsOfPair_;  // by under and chamfer
  std::vector<bool> isGrouped_;
};

// Chamfers without a value are passed over. The answer is 0 when none has one, the same as for a
// true measure of 0.
template <class Measure>
double SmallestOf(const ChamferChainFinder::Chain& chain, Measure measure) {
  std::optional<double> smallest;
  for (const ChamferDataUnit& chamfer : chain) {
    const std::optional<double> value = measure(chamfer);
    if (value && (!smallest || *value < *smallest)) smallest = value;
  }
  return smallest.value_or(0);
}

// Also takes measures that are bool, which become 0 or 1. An empty chain gives -1.
template <class Measure>
int LargestOf(const ChamferChainFinder::Chain& chain, Measure measure) {
  int largest = -1;
  for (const ChamferDataUnit& chamfer : chain) largest = std::max(largest, static_cast<int>(measure(chamfer)));
  return largest;
}

}  // namespace

ChamferChainFinder::Chains ChamferChainFinder::FindBestChamferChainsInInput(const Options& options,
                                                                            const Chains& chains, bool validatesChains,
                                                                            TagSet& rejected) {
  InfoCollector& collector = BaseOf(interaction_).GetInfoCollector();
  std::vector<Pairs> pairs;
  std::vector<std::vector<std::size_t>> groups;
  {
    const StageTimer timer(collector, InfoCollectorType::FindConflictingChainIndices);
    {
      const StageTimer pairing(collector, InfoCollectorType::MakeChamferUnderPairs);
      // Keeps the order of the input, so pairs[i] belongs to chains[i].
      std::ranges::transform(chains, std::back_inserter(pairs), MakeChamferUnderPairs);
    }
    groups = ChainConflicts(collector, pairs).FindGroups();
  }
  const StageTimer timer(collector, InfoCollectorType::FindPreferredChains);
  const Thresholds thresholds(interaction_, options);
  Chains best;
  // The result is ordered by group and, within a group, by preference, not as in the input.
  for (const auto& group : groups) {
    for (const std::size_t index : SelectPreferredChains(thresholds, chains, pairs, group, validatesChains, rejected)) {
      best.push_back(chains[index]);
    }
  }
  return best;
}

// The best chain of a group, then each that agrees with those chosen before. Two that are equally good and contradict
// each other are both given up.
std::vector<std::size_t> ChamferChainFinder::SelectPreferredChains(const Thresholds& thresholds, const Chains& chains,
                                                                   const std::vector<std::set<TagPair>>& pairs,
                                                                   const std::vector<std::size_t>& group,
                                                                   bool validatesChains, TagSet& rejected) {
  struct Record {
    std::size_t index;
    bool isRejected;
    Ranking ranking;
  };
  std::vector<Record> records;
  for (const std::size_t index : group) {
    const bool isRejected = validatesChains && !ApplyChainValidation(chains[index], thresholds);
    // A group of one has nothing to be compared with, which saves the measuring.
    records.push_back({index, isRejected, group.size() > 1 ? RankChain(chains[index]) : Ranking{}});
  }
  // Stable, so chains that rank equally stay in ascending order of their index.
  std::ranges::stable_sort(records,
                           [](const Record& a, const Record& b) { return a.ranking.IsPreferredTo(b.ranking); });
  // Walks runs of equal rank. As the records are sorted, comparing neighbours is enough: ranks A,
  // B, B, C give the runs 0 to 1, 1 to 3 and 3 to 4, each without its end.
  for (std::size_t first = 0; first < records.size();) {
    std::size_t end = first + 1;
    while (end < records.size() && !records[end - 1].ranking.IsPreferredTo(records[end].ranking)) ++end;
    for (std::size_t i = first; i < end; ++i) {
      for (std::size_t j = i + 1; j < end; ++j) {
        // Marks set before are not considered here. If the first contradicts the second and the
        // second the third, all three are given up, even though the first and third agree.
        if (Contradict(pairs[records[i].index], pairs[records[j].index])) {
          records[i].isRejected = records[j].isRejected = true;
        }
      }
    }
    first = end;
  }
  std::vector<std::size_t> chosen;
  Pairs taken;
  for (const Record& record : records) {
    const Pairs& own = pairs[record.index];
    // A rejected chain adds nothing to the taken pairs, so it does not stand in the way of a
    // lesser chain that contradicts it.
    if (!record.isRejected && !Contradict(own, taken)) {
      chosen.push_back(record.index);
      taken.insert(own.begin(), own.end());
    } else {
      for (const ChamferDataUnit& chamfer : chains[record.index]) rejected.insert(chamfer.chamferEntity);
    }
  }
  return chosen;
}

// A single chamfer, in however many pieces, must be labelled or have an under that is large enough.
bool ChamferChainFinder::ApplyChainValidation(const Chain& chain, const Thresholds& thresholds) {
  // Passes without a test when no ratio is set, for edges, and for chains of several chamfers. The
  // chain must not be empty.
  if (!thresholds.minimumUnderRatio || chain.front().entityType == ChamferDataUnit::EntityType::Edge ||
      !ArePiecesOfOneChamfer(chain)) {
    return true;
  }
  // One good piece carries the whole chain. The label is asked for first, so the unders are
  // measured only where there is none.
  return std::ranges::any_of(chain, [&](const ChamferDataUnit& chamfer) {
    return KYMUtils::IdentifyChamfers(BaseOf(interaction_).GetInterfaceVersion(), chamfer.chamferEntity) ||
           ValidateChamferMinimumUnderLengths(chamfer, *thresholds.minimumUnderRatio);
  });
}

ChamferChainFinder::Ranking ChamferChainFinder::RankChain(const Chain& chain) {
  // Reads the first chamfer, so the chain must not be empty; its type stands for all of them.
  if (chain.front().entityType == ChamferDataUnit::EntityType::Edge) return RankEdgeChain(chain);
  // Adapts a measure that needs exactly two unders. With any other number the chamfer has no
  // value, and SmallestOf leaves it out.
  const auto ofUnders = [](auto measure) {
    return [measure](const ChamferDataUnit& chamfer) -> std::optional<double> {
      const Tags unders = chamfer.GetFlatUnders();
      if (unders.size() != 2) return {};
      return measure(chamfer.chamferEntity, TagPair(unders[0], unders[1]));
    };
  };
  // Width over length: 2 wide and 10 long gives 0.2. If either cannot be measured there is no
  // value.
  const auto slenderness = [this](int face, TagPair unders) -> std::optional<double> {
    const auto length = MeasureChamferLength(face, unders), width = MeasureChamferWidth(face, unders);
    return length && width ? std::optional(*width / *length) : std::nullopt;
  };
  // A failed or non-positive area counts as no value; as a 0 it would become the smallest of the
  // chain.
  const auto area = [this](const ChamferDataUnit& chamfer) -> std::optional<double> {
    double value = 0;
    const bool hasArea = kernel_.EntityGetMassProperty(chamfer.chamferEntity, value, 1) && value > 0;
    return hasArea ? std::optional(value) : std::nullopt;
  };
  // The places of these values must match those in RankEdgeChain, as both fill the same Ranking.
  return {
      {static_cast<int>(std::ranges::count_if(chain, [this](const auto& chamfer) { return IsBeingEdited(chamfer); })),
       static_cast<int>(chain.size()),
       LargestOf(chain, [this](const auto& chamfer) { return CountPrincipallyAlignedUnders(chamfer.GetFlatUnders()); }),
       LargestOf(chain,
                 [this](const auto& chamfer) { return MeasureOfEqualCantednessChamferFaces(chamfer.chamferEntity); }),
       LargestOf(chain, [this](const auto& chamfer) { return MeasureUndersAt90Degrees(chamfer.GetFlatUnders()); }),
       LargestOf(chain,
                 [this](const auto& chamfer) {
                   // One cone among the chamfers makes this 1 for the whole chain.
                   return kernel_.EntityGetGeometryClass(chamfer.chamferEntity) == EntityClass::Cone;
                 })},
      {SmallestOf(chain, ofUnders(slenderness)),
       SmallestOf(chain, ofUnders([this](int face, TagPair unders) {
                    return MeasureRatioOfChamferFaceWidthToCombinedFaceWidthForUnders(face, unders);
                  })),
       SmallestOf(chain, ofUnders([this](int face, TagPair unders) { return MeasureChamferWidth(face, unders); })),
       SmallestOf(chain, area)}};
}

}  // namespace VOVERAD019
