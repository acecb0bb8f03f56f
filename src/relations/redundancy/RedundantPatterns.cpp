// What repeats is tied by the repetition: patterns, and the rows and columns of contour flanges.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "geometry/GeometryUtils.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "relations/redundancy/RedundantConditionFinder.h"
#include "sheetmetal/ContourFlange.h"

namespace VOVERAD019 {
namespace {

using Pairs = RedundantConditionFinder::Pairs;
using Subsets = RedundantConditionFinder::Subsets;
using Found = RedundantConditionFinder::Found;
using Type = RedundantConditionType;

// RedundantMembers joins pairs only across subsets, so a pair in a subset of its own is tied to
// every other pair of the condition.
void AppendSingly(Subsets& subsets, const Pairs& pairs) {
  for (const RefDefPair& pair : pairs) subsets.push_back({pair});
}

bool ChangesLeafShape(const StructureObject& structure) {
  return structure.GetStructureObjectBehaviour().first == QOR::StructureObjectBehaviourTypeChangeLeafShape;
}

// The first row whose plates do not lie along the flange represents the others, and of a single base plate the first.
Subsets GetRowSubsets(const ContourFlange& flange, BXUtils& kernel) {
  const bool isSingle = flange.IsSingleBasePlateContourFlange();
  Vec position;
  Dir normal;
  if (!isSingle) flange.CalculateContourFlangePlane(position, normal);
  // With a single base plate row 0 is set from the start, so the search below is cut short and
  // never reads the normal, which was not calculated.
  int representative = isSingle ? 0 : RedundantCondition::kNone;
  Subsets rows;
  for (int row = 0; row < flange.GetNumRows(); ++row) {
    // Added even if it stays empty, so that the position in the list is the row number. The
    // reference holds for this turn only, as the next row may move the list.
    Pairs& pairs = rows.emplace_back();
    flange.InsertRowRDPs(row, pairs);
    Dir ofFace;
    // A row without faces, or whose first face is not planar, cannot represent.
    if (representative == RedundantCondition::kNone && !pairs.empty() &&
        kernel.FaceGetPlaneData(pairs.front().entity, ofFace) && !AreDirsParallel(ofFace, normal)) {
      representative = row;
    }
  }
  // The base plate and the last row follow after the loop and so are never chosen. With three rows
  // counted, the base plate is at 3 and the last row at 4; without a base plate of its own the
  // last row is at 3.
  if (!isSingle) flange.InsertBasePlateRDPs(rows.emplace_back());
  flange.InsertRowRDPs(flange.GetNumRows(), rows.emplace_back());
  // Without a representative each row remains one subset, tied only to the other rows.
  if (representative == RedundantCondition::kNone) return rows;

  // Rows {a, b}, {c} and {d, e} with the first one representing give {a, b}, {c}, {d}, {e}: a and
  // b are not tied to each other, but all the others are tied to them and among themselves.
  Subsets subsets{rows[representative]};
  for (int row = 0; row < std::ssize(rows); ++row) {
    if (row != representative) AppendSingly(subsets, rows[row]);
  }
  return subsets;
}

// The patterns that tell of an entity, with those above or below them, each once.
class PatternWalk {
 public:
  // The given patterns are not marked as done by this; the caller does so with SetDone for what it
  // has used.
  explicit PatternWalk(std::vector<Pattern*> patterns) : patterns_(std::move(patterns)) {}

  // What stands for a pattern in its condition.
  struct Step {
    Pattern* pattern = nullptr;
    bool isReplaced = false;  // by the structure that it belongs to, or it is one of structures
    bool changesLeafShape = false;
  };
  // Walks by position, since the parents and children found on the way are appended to the same
  // list. The step is made anew each time, so no flag is left from the one before.
  bool Next(Step& step) {
    if (next_ == patterns_.size()) return false;
    Pattern* const pattern = patterns_[next_++];
    step = {pattern};
    if (!pattern->GetStructureObjectParents().empty()) {
      LookAtParents(*pattern, step);
    } else if (pattern->GetMemberObjectType() == StructureObject::MemberObjectType::Structures) {
      step.isReplaced = true;
      step.changesLeafShape = ChangesLeafShape(*pattern);
      // Children are walked on their own only where the leaf shape changes; otherwise the pattern
      // of structures stands for them.
      if (step.changesLeafShape) AddChildren(*pattern);
    }
    return true;
  }
  // Keeps a pattern that has its condition from being appended later as the parent or child of
  // another.
  void SetDone(Pattern* pattern) { done_.insert(pattern); }

 private:
  // A parent that changes the leaf shape does not replace the pattern, but gets a step of its own
  // later. Any other takes its place at once, and of several such parents the last one remains.
  // Parents that are no patterns are passed over.
  void LookAtParents(const Pattern& pattern, Step& step) {
    for (StructureObject* const structure : pattern.GetStructureObjectParents()) {
      auto* const parent = dynamic_cast<Pattern*>(structure);
      if (!parent) continue;
      if (ChangesLeafShape(*parent)) {
        step.changesLeafShape = true;
        Append(parent);
      } else {
        step.pattern = parent;
        step.isReplaced = true;
      }
    }
  }

  void AddChildren(const Pattern& pattern) {
    for (int i = 0; i < pattern.GetOccurrenceCount(); ++i) {
      if (Pattern* const child = pattern.GetChildPattern(i)) Append(child);
    }
  }

  void Append(Pattern* pattern) {
    // Marked when it is appended, not when it is taken, so two children of one parent append it
    // once.
    if (done_.insert(pattern).second) patterns_.push_back(pattern);
  }

  std::vector<Pattern*> patterns_;
  std::size_t next_ = 0;
  std::set<Pattern*, TaggedEntityPtrLessThan> done_;
};

}  // namespace

void RedundantConditionFinder::FindRedundantConditionsOfPatterns(const RefDefPair& pair, Found& found) {
  const bool isFace = interaction_.GetBXUtils().EntityIsFace(pair.entity);
  if (!isFace && !interaction_.IsProfileOrSketchEntity(pair.entity)) return;
  std::vector<Pattern*> patterns = interaction_.FindPatternsContainingEntity(pair.entity);
  // A face that no pattern contains may lie on a construction body, which repeats without being
  // listed in the pattern.
  if (patterns.empty() && isFace) patterns = GetPatternsOfAuxiliaryBody(pair.entity);

  PatternWalk walk(patterns);
  for (PatternWalk::Step step; walk.Next(step);) {
    const PatternSubsets made =
        CreatePatternRefDefPairSubsets(pair, *step.pattern, step.isReplaced, step.changesLeafShape);
    if (made.subsets.empty()) return;
    // Once a structure stands for the pattern, no occurrence is preferred over the others.
    found.Add(Type::Pattern, made.subsets, step.isReplaced ? RedundantCondition::kNone : made.preferred);
    walk.SetDone(step.pattern);
  }
}

// The construction body of a rigid feature repeats with the feature.
std::vector<Pattern*> RedundantConditionFinder::GetPatternsOfAuxiliaryBody(int face) {
  // Filled at the first question for all coordinate systems together, and looked up by body
  // afterwards.
  if (patternsOfAuxiliaryBody_.empty()) {
    for (const CoordinateSystem* const system : interaction_.GetCoordinateSystems()) {
      if (!system->GetAuxiliaryBody().IsNotNull()) continue;
      CoordinateSystem::EntityType type{};
      const int feature = system->GetCoordinateSystemEntity();
      // The type is read before it is compared, and the feature is asked for its own type only if
      // the system belongs to a rigid feature.
      const bool isOfRigidFeature =
          system->GetCSysEntityType(type) && type == CoordinateSystem::EntityType::RigidFeature &&
          KYMUtils::AskFeatureType(interaction_.GetInterfaceVersion(), feature) == KYM::FeatureType::Rigid;
      // Bodies of other features are entered too, with no patterns.
      patternsOfAuxiliaryBody_[system->GetAuxiliaryBody()] =
          isOfRigidFeature ? GetPatternsOfRigidFeature(feature) : std::vector<Pattern*>();
    }
  }
  const auto known = patternsOfAuxiliaryBody_.find(interaction_.EntityGetParentBody(face));
  return known == patternsOfAuxiliaryBody_.end() ? std::vector<Pattern*>() : known->second;
}

std::vector<Pattern*> RedundantConditionFinder::GetPatternsOfRigidFeature(int feature) {
  std::vector<int> topologies;
  KYMUtils::CollectFeatureTopols(interaction_.GetInterfaceVersion(), feature,
                                 *interaction_.GetFeatureMultipleBodyParameters(feature), topologies);
  std::vector<Pattern*> patterns;
  for (const int topology : topologies) {
    for (Pattern* const pattern : interaction_.FindPatternsContainingEntity(topology)) {
      // Several faces of a feature can lie in the same pattern, which is kept once, in the order
      // of finding.
      if (!std::ranges::count(patterns, pattern)) patterns.push_back(pattern);
    }
  }
  return patterns;
}

// The most complete occurrence represents the others, and so does the pair's own: what is dragged finds its neighbours
// there. Where the occurrences keep their shape each face stands alone, since all faces of one are tied too.
RedundantConditionFinder::PatternSubsets RedundantConditionFinder::CreatePatternRefDefPairSubsets(
    const RefDefPair& pair, const Pattern& pattern, bool isReplaced, bool changesLeafShape) {
  // The occurrence that represents is sought only where the faces of an occurrence are kept
  // together.
  const bool areAllSingle = pattern.GetRigidOccurrences() || (isReplaced && !changesLeafShape);
  const int complete = areAllSingle ? RedundantCondition::kNone : pattern.GetMostCompleteOccurrence(pair.entity);
  // The pair's own occurrence goes first, or the most complete one if the pair is in none.
  const int own = pattern.GetOwnOccurrence(pair.entity), first = own < 0 ? complete : own;
  PatternSubsets made;
  for (const int occurrence : pattern.GetOccurrenceIndices()) {
    if (pattern.IsOccurrenceMissing(occurrence)) continue;
    const Pairs pairs = SeenIn(GetEntitiesOfOccurrence(pattern, occurrence), pair.instance);
    if (pairs.empty()) continue;
    // With occurrences 0 to 3, the most complete 1 and the own 2, the subsets are 2 as a whole,
    // the faces of 0 singly, 1 as a whole, and the faces of 3 singly. If no occurrence is the most
    // complete, each stays whole and none is preferred.
    if (areAllSingle || (complete >= 0 && occurrence != complete && occurrence != own)) {
      AppendSingly(made.subsets, pairs);
    } else if (complete < 0 || occurrence != first) {
      made.subsets.push_back(pairs);
    } else {
      // Put in front whatever its number is, so that the preferred subset is at 0.
      made.subsets.insert(made.subsets.begin(), pairs);
      made.preferred = 0;
    }
  }
  return made;
}

std::vector<int> RedundantConditionFinder::GetEntitiesOfOccurrence(const Pattern& pattern, int occurrence) {
  std::vector<Reference*> faces;
  pattern.GetFilteredFacesFromOccurrence(occurrence, faces);
  std::vector<int> entities;
  std::set<int> features;
  for (const Reference* const face : faces) {
    entities.push_back(face->GetEntityTag());
    const int feature = interaction_.Model()->TopolGetRigidFeature(face->GetEntityTag());
    // Several faces of an occurrence can belong to one rigid feature, whose coordinate system is
    // to be added once. A feature of 0 means none.
    if (!feature || !features.insert(feature).second) continue;
    if (const CoordinateSystem* const system = interaction_.FindCoordinateSystem(feature)) {
      // What hangs on the coordinate system repeats with the feature. This also brings in the body
      // faces for which GetPatternsOfAuxiliaryBody finds the patterns; without it they would be
      // missing from the subsets.
      system->AppendReferenceEntities(entities);
      system->AppendAuxiliaryBodyFaces(entities);
    }
  }
  return entities;
}

// All flanges at once, whoever asks first.
void RedundantConditionFinder::FindRedundantConditionsOfContourFlanges(Found& found) {
  const ConfigureManagerBase* const manager = GetConfigureManager();
  // Without a manager the flag stays unset, so a later call can still do the work.
  if (areFlangesDone_ || !manager) return;
  areFlangesDone_ = true;
  for (ContourFlange* const flange : interaction_.GetContourFlanges()) {
    switch (manager->GetContourFlangeEditType(flange)) {
      case QOR::ContourFlangeEditTypeNone:
        // Rows run up to and including GetNumRows. Each gets a condition of its own, so one row is
        // not tied to another.
        for (int row = 0; row <= flange->GetNumRows(); ++row) {
          Pairs pairs;
          flange->InsertRowRDPs(row, pairs);
          found.Add(Type::ContourFlange, pairs);
        }
        break;
      case QOR::ContourFlangeEditTypeColumn:
        // One condition over the whole flange, which ties the rows to each other through the
        // representative.
        found.Add(Type::ContourFlange, GetRowSubsets(*flange, interaction_.GetBXUtils()));
        break;
      case QOR::ContourFlangeEditTypeAllColumns: {
        Pairs pairs;
        for (int column = 0; column < flange->GetColumnCount(); ++column) {
          // All columns share one condition. A single base plate is asked for with column 0 only,
          // so three columns give true, false, false; otherwise it is asked for with each.
          flange->InsertColumnRDPs(column, pairs, true, column == 0 || !flange->IsSingleBasePlateContourFlange());
        }
        found.Add(Type::ContourFlange, pairs);
        break;
      }
      // Other edits, such as equal radii, tie nothing here.
      default:
        break;
    }
  }
}

}  // namespace VOVERAD019
