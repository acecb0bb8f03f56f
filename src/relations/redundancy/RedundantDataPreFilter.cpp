// What is settled before a seed is completed: all that is rigid with it.

#include <algorithm>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/finder/SeedPreFilter.h"
#include "relations/redundancy/RedundantCondition.h"
#include "relations/redundancy/RedundantDataManager.h"
#include "sheetmetal/ContourFlange.h"

namespace VOVERAD019 {
namespace {

using Type = RedundantConditionType;
using Pairs = RedundantDataManager::Pairs;

// The base plate may be added once for each column here; callers gather into a vector that ends in
// a set, so repeats do no harm.
void InsertAllColumns(const ContourFlange& flange, Pairs& pairs, bool withBasePlate) {
  for (int column = 0; column < flange.GetColumnCount(); ++column) {
    flange.InsertColumnRDPs(column, pairs, true, withBasePlate);
  }
}

}  // namespace

// Looks up without making a record, so a pair that nobody has searched stays unknown and counts as
// not pre-filtered.
bool RedundantDataManager::IsRefDefPairPreFiltered(const RefDefPair& pair) const {
  const auto known = records_.find(pair);
  return known != records_.end() && known->second.isPreFiltered;
}

// What is seen in an instance is left to the full search.
void RedundantDataManager::PreFilterSeed(const RefDefPair& seed) {
  // Leaves before anything is marked, so a seed that comes before the interaction and finder are
  // set can still be settled later.
  if (seed.instance || !interaction_ || !geometricFinder_) return;
  // The mark is set before the search and stays even when nothing rigid is found, so a seed is
  // searched here once.
  if (std::exchange(records_[seed].isPreFiltered, true)) return;
  const RigidSurroundings rigid = PreFilterCollectRefDefPairsFromRedundantConditions(seed);
  // One pair alone has nothing to be settled with, so only the seed keeps its mark.
  if (rigid.redundant.size() < 2) return;
  // Marks the whole group, so that any of its pairs returns at once when it comes as a seed
  // itself. Of ten rigid faces the first one settles all ten.
  for (const RefDefPair& pair : rigid.redundant) records_[pair].isPreFiltered = true;
  SeedPreFilter(*geometricFinder_).PreFilterSeeds(rigid.redundant, rigid.external);
}

// Patterns and flanges are read directly from the model and the edit, the rest from conditions.
// The search must come before the loop, as it fills the seed's list that the loop reads.
RedundantDataManager::RigidSurroundings RedundantDataManager::PreFilterCollectRefDefPairsFromRedundantConditions(
    const RefDefPair& seed) {
  RigidSurroundings rigid;
  PreFilterCollectPatternRefDefPairs(seed, rigid.redundant);
  PreFilterCollectContourFlangeRefDefPairs(seed, rigid.redundant);
  constexpr Type kSearched[] = {Type::RigidFeature, Type::RigidSelection, Type::CoordinateSystemBody};
  SearchRedundantConditions(seed, SelectPossibleTypes(kSearched));
  for (const RedundantCondition* const condition : GetAllRedundantConditionsForRefDefPair(seed)) {
    // The list also holds conditions of types searched earlier. MirrorRigidGroups is not searched
    // here, but counts if it is already known.
    const bool isRigid =
        std::ranges::count(kSearched, condition->GetType()) || condition->GetType() == Type::MirrorRigidGroups;
    if (!isRigid) continue;
    const Pairs pairs = condition->GetAllRefDefPairs();
    rigid.redundant.insert(pairs.begin(), pairs.end());
    rigid.external.insert(condition->GetExternalRefDefPairs().begin(), condition->GetExternalRefDefPairs().end());
  }
  return rigid;
}

// Rigid patterns, also those that stand beside the seed's own in one whose occurrences keep their shape.
void RedundantDataManager::PreFilterCollectPatternRefDefPairs(const RefDefPair& seed, PairSet& pairs) {
  // A work list: siblings are appended while it is walked, hence the index, as growth would
  // invalidate iterators. The visited set takes each pattern once and so ends the walk.
  std::vector<Pattern*> patterns = interaction_->FindPatternsContainingEntity(seed.entity);
  std::set<const Pattern*, TaggedEntityPtrLessThan> visited(patterns.begin(), patterns.end());
  for (std::size_t i = 0; i < patterns.size(); ++i) {
    for (const StructureObject* const parent : patterns[i]->GetStructureObjectParents()) {
      // Where the leaf shape changes, what stands beside the pattern need not move rigidly with
      // it.
      if (!parent || parent->GetStructureObjectBehaviour().first == QOR::StructureObjectBehaviourTypeChangeLeafShape) {
        continue;
      }
      for (const std::vector<Object*>& occurrence : parent->GetStructureMembers()) {
        auto* const sibling = occurrence.size() == 1 ? dynamic_cast<Pattern*>(occurrence.front()) : nullptr;
        if (sibling && visited.insert(sibling).second) patterns.push_back(sibling);
      }
    }
  }
  for (const Pattern* const pattern : patterns) {
    // Tested only now, since a pattern without rigid occurrences can still lead to siblings that
    // have them.
    if (!pattern->GetRigidOccurrences()) continue;
    std::vector<Reference*> faces;
    pattern->GetFilteredFaces(faces);
    for (const Reference* const face : faces) pairs.insert(face->GetRefDefPair());
  }
}

// The columns that move with its plate, as the flange is being edited.
void RedundantDataManager::PreFilterCollectContourFlangeRefDefPairs(const RefDefPair& seed, PairSet& pairs) {
  // Uses the finder and the interaction unchecked; PreFilterSeed has made sure of both.
  const ConfigureManagerBase* const manager = geometricFinder_->GetRelationshipFinder()->GetConfigureManager();
  if (!manager || interaction_->GetContourFlanges().empty()) return;
  // Only a face is asked for its plate, and 0 stands for none.
  const int plate =
      interaction_->GetBXUtils().EntityIsFace(seed.entity) ? interaction_->Model()->FaceGetPlate(seed.entity) : 0;
  if (!plate) return;

  const bool isLayer = interaction_->Model()->FaceIsLayerFace(seed.entity);
  const std::vector<FlangePosition>* const ofFace = interaction_->Model()->FaceIsThicknessFace(seed.entity)
                                                        ? manager->GetContourFlangeStructure(seed.entity)
                                                        : nullptr;
  // A layer face takes every position of its plate, a thickness face only those in flanges that it
  // belongs to itself. If the plate is in flanges A and B and the thickness face only in A, the
  // positions in B are passed over. Any other face takes none.
  const auto counts = [&](const FlangePosition& position) {
    return isLayer || (ofFace && std::ranges::any_of(*ofFace, [&](const FlangePosition& own) {
                         return own.flange == position.flange;
                       }));
  };
  Pairs found;
  const std::vector<FlangePosition>* const positions = manager->GetContourFlangePlatePositionsOfPlate(plate);
  for (const FlangePosition& position : positions ? *positions : std::vector<FlangePosition>()) {
    if (!counts(position)) continue;
    const ContourFlange& flange = *position.flange;
    const QOR::ContourFlangeEditType edit = manager->GetContourFlangeEditType(position.flange);
    // A column edit moves just the column at this position, with the base plate unless the flange
    // has a single one. Equal radii give nothing. The other types take all columns, and the base
    // plate only for AllColumns.
    if (edit == QOR::ContourFlangeEditTypeColumn) {
      flange.InsertColumnRDPs(position.column, found, true, !flange.IsSingleBasePlateContourFlange());
    } else if (edit != QOR::ContourFlangeEditTypeEqualRadii) {
      InsertAllColumns(flange, found, edit == QOR::ContourFlangeEditTypeAllColumns);
    }
  }
  // The plate may also be the base of columns, which its own positions need not tell. Columns
  // found both ways become one in the set below.
  const auto based = manager->GetBasePlateForColumnsMap().find(plate);
  if (isLayer && based != manager->GetBasePlateForColumnsMap().end()) {
    for (const auto& [flange, column] : based->second) {
      const QOR::ContourFlangeEditType edit = manager->GetContourFlangeEditType(flange);
      if (edit == QOR::ContourFlangeEditTypeColumn && !flange->IsSingleBasePlateContourFlange()) {
        flange->InsertColumnRDPs(column, found, true, true);
      }
      if (edit == QOR::ContourFlangeEditTypeAllColumns) InsertAllColumns(*flange, found, true);
    }
  }
  pairs.insert(found.begin(), found.end());
}

}  // namespace VOVERAD019
