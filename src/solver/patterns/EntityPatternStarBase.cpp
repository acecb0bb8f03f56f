/*
 * Builds and reads the parts that the stars of a pattern share. Occurrences become elements
 * through PlaceOccurrence, MakeNode turns a direction or an axis into a solver node, and Link ties
 * the frames of two elements by a signed number of steps of that node. Nothing here sets centre_,
 * nodes_ or masters_: derived stars fill them, and until then the lookups give null. Spacings are
 * made on first demand from the nodes, so a node has to be in place before its spacing is asked
 * for. The constraints and spacings collected on the way are what ComputeSolveStatus judges.
 */
#include "solver/patterns/EntityPatternStarBase.h"

#include <algorithm>

#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/AddedNode.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/EntityMiddle.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/PatternConstraint.h"
#include "solver/nodes/PatternNode.h"
#include "solver/nodes/PatternSpacing.h"
#include "solver/nodes/RTNode.h"
#include "solver/nodes/Set.h"
#include "solver/patterns/SolverPatterns.h"

namespace VOVERAD019 {
namespace {

// The origin of the star. A pattern without any leaf reference gets a default Vec instead.
Vec GetMiddleOf(const Pattern& pattern) {
  const Reference* const first = pattern.GetFirstLeafReference();
  return first ? FindMiddleOfEntity(first->GetEntityTag()) : Vec();
}

}  // namespace

// The base is initialised before pattern_, so the middle is taken from the parameter and not from
// the member.
EntityPatternStarBase::EntityPatternStarBase(Solver& solver, Pattern& pattern)
    : Star(solver, GetMiddleOf(pattern)), pattern_(pattern) {}

EntityPatternStarBase::~EntityPatternStarBase() = default;

StarElement* EntityPatternStarBase::GetStarElement(int occurrence) const {
  const auto found = elements_.find(occurrence);
  return found == elements_.end() ? nullptr : found->second.get();
}

// Frames that a derived star has put into frames_ take precedence over those of its own elements.
// Otherwise each key is a list with just the occurrence number, such as {3}.
EntityPatternStarBase::Frames EntityPatternStarBase::GetFrames() const {
  if (!frames_.empty()) return frames_;
  Frames frames;
  for (const auto& [occurrence, element] : elements_) frames[{occurrence}] = element->GetFrame();
  return frames;
}

Geometry* EntityPatternStarBase::GetMasterGeometry(int member) const {
  const auto found = masters_.find(member);
  return found == masters_.end() ? nullptr : found->second;
}

std::set<int> EntityPatternStarBase::GetMasterIndices() const {
  std::set<int> members;
  for (const auto& [member, geometry] : masters_) members.insert(member);
  return members;
}

// Elements.

Set* EntityPatternStarBase::MakeOccurrenceRigidSet(int occurrence) {
  std::vector<Reference*> members;
  pattern_.GetFilteredFacesFromOccurrence(occurrence, members);
  Pattern* const child = pattern_.GetChildPattern(occurrence);
  std::vector<Reference*> axes;
  if (child) child->AppendDefiningReferences(axes);
  // A reference that other patterns use too must not become part of this occurrence, or they would
  // be bound to its movement. One such reference keeps all of them out of the group, and the set
  // gets parallel copies instead. Without a child the list is empty, so areShared also implies
  // that there is a child to dereference below.
  const bool areShared = std::ranges::any_of(axes, [](const Reference* axis) { return axis->GetPatternCount() > 1; });
  if (!areShared) members.insert(members.end(), axes.begin(), axes.end());
  const EntityGroup* const group = solver_.MakeRigidEntityGroup(members, nullptr);
  Set* const set = group ? group->GetSetOutsideInstances() : nullptr;
  if (set && areShared) solver_.Patterns().AddPatternDirectionCopies(*child, *set);
  return set;
}

// Does not enter the element into any map; the caller owns it. Only a rigid occurrence that is not
// mere construction gets a set with members, but the main set is released for construction
// elements as well.
std::unique_ptr<StarElement> EntityPatternStarBase::MakeElement(int occurrence, const Xform* place,
                                                                bool isConstruction) {
  const bool isRigid = pattern_.GetRigidOccurrences();
  Set* const set = isRigid && !isConstruction ? MakeOccurrenceRigidSet(occurrence) : nullptr;
  auto element = std::make_unique<StarElement>(*this, place, nullptr, set, nullptr, &pattern_, occurrence);
  if (isRigid) element->GetMainSet()->Fix(false);
  return element;
}

// Placing an occurrence again replaces its element, and references to the former one dangle. The
// new element is complete before the map is touched.
StarElement& EntityPatternStarBase::PlaceOccurrence(int occurrence, const Xform* place, bool isConstruction) {
  return *(elements_[occurrence] = MakeElement(occurrence, place, isConstruction));
}

// Spacings.

GeometryBase* EntityPatternStarBase::AddReference(Reference& reference) {
  return Added(solver_.GetOrMakeGeometry(&reference));
}

// A direction that does not suit the kind of pattern, such as kAxis on a grid or kX on a circle,
// leaves the reference null and so gives no node.
PatternNode* EntityPatternStarBase::MakeNode(Direction direction, double spacing) {
  Reference* reference = nullptr;
  if (const auto* const grid = dynamic_cast<RectangularPattern*>(&pattern_)) {
    reference = direction == kX ? grid->GetXDirection() : direction == kY ? grid->GetYDirection() : nullptr;
  } else if (const auto* const circle = dynamic_cast<CircularPattern*>(&pattern_)) {
    reference = direction == kAxis ? circle->GetAxisReference() : nullptr;
  }
  GeometryBase* const geometry = reference ? AddReference(*reference) : nullptr;
  if (!geometry) return nullptr;
  const DimSysPatternType type = direction == kAxis ? DimSysPatternTypeCircular : DimSysPatternTypeLinear;
  // Index 1 is the y direction; x and the axis share index 0.
  const bool isReversed = pattern_.IsReversed(direction == kY ? 1 : 0);
  return Added(PatternNode::Create(solver_.GetDimSys(), type, geometry, spacing, isReversed));
}

// What gives a direction may move along with an edit, but must not turn. What gives an axis may change its size; of a
// plane that is its normal.
void EntityPatternStarBase::FixDefiningGeometry(const Pattern& pattern) {
  std::vector<Reference*> defining;
  pattern.AppendDefiningReferences(defining);
  const bool areDirections = pattern.GetType() == QOR::ObjectTypeRectangularPattern;
  for (Reference* const reference : defining) {
    // The insertion comes first, so a reference that several patterns share is handled once, and
    // one without geometry is not tried again.
    GeometryBase* const geometry = fixedDefining_.insert(reference).second ? AddReference(*reference) : nullptr;
    if (!geometry) continue;
    // The copy is what stands still, and the bond holds the original to it in orientation or axis
    // only. Where no copy can be made, the original itself is fixed, which also stops it from
    // moving along.
    GeometryBase* const copy = solver_.ConstructGeometryCopy(geometry, nullptr);
    DimSysGType type{};
    const bool isDirection = areDirections || (geometry->GetGType(type) && type == DimSysGTypePlane);
    if (copy) TypedBond::Add(isDirection ? DimSysDTypeParallel : DimSysDTypeConcentric, {geometry, copy});
    (copy ? copy : geometry)->Fix(true);
  }
}

bool EntityPatternStarBase::FixSpacing() {
  const Interaction* const interaction = solver_.GetInteraction();
  // Rigid occurrences are excluded even when their spacing is fixed, so for them this returns
  // false and fixes nothing.
  const bool isFixed = !pattern_.GetRigidOccurrences() &&
                       pattern_.GetSpacingBehaviour(nullptr) == QOR::FacePatternSpacingBehaviourTypeFixed &&
                       !BaseOf(interaction)->GetOperationsManager()->IsFacePatternSpacingBeingEdited(&pattern_);
  if (isFixed) FixDefiningGeometry(pattern_);
  return isFixed;
}

// Both lines of the frame, so that nothing turns either.
void EntityPatternStarBase::Link(const StarElement& from, const StarElement& to, PatternNode* node, int steps) {
  const auto& [fromX, fromY] = from.GetFrame();
  const auto& [toX, toY] = to.GetFrame();
  DimSys& dimSys = solver_.GetDimSys();
  if (node->IsReversed()) steps = -steps;
  constraints_.push_back(Added(PatternConstraint::Create(dimSys, node, steps, {fromX, toX})));
  constraints_.push_back(Added(PatternConstraint::Create(dimSys, node, steps, {fromY, toY})));
}

// Made once and then kept. The number of steps goes into the spacing here, so stepsPerSpacing_ has
// to be final before the first call. With 2 steps and an initial node spacing of 10, the spacing
// starts at 20.
PatternSpacing* EntityPatternStarBase::GetOrMakeSpacing(Direction direction) {
  PatternNode* const node = nodes_[direction];
  if (node && !spacings_[direction]) {
    const int steps = stepsPerSpacing_[direction];
    spacings_[direction] =
        Added(PatternSpacing::Create(solver_.GetDimSys(), node, steps * node->GetInitialSpacing(), steps));
  }
  return spacings_[direction];
}

// Reads the node and needs no PatternSpacing. Without a node the output is 0, not left as it was.
bool EntityPatternStarBase::GetSpacing(Direction direction, double& spacing) const {
  spacing = nodes_[direction] ? stepsPerSpacing_[direction] * nodes_[direction]->GetValue() : 0;
  return nodes_[direction] != nullptr;
}

// Edits.

int EntityPatternStarBase::FindPlaceInActions(const PatternActionList& actions, int occurrence) {
  for (std::size_t i = 0; i < actions.size(); ++i) {
    if (actions[i] != QOR::EditFacePatternActionTypeAdd && occurrence-- == 0) return static_cast<int>(i);
  }
  return 0;
}

int EntityPatternStarBase::AdjustSteps(int steps, const PatternActionList& actions, int first, int last) {
  // The sign is settled before the loop, so additions lengthen the way and removals shorten it on
  // either side: -3 with one addition between becomes -4. Zero counts as positive. Both ends of
  // the range are included.
  const int away = steps < 0 ? -1 : 1;
  for (int i = first; i <= last && i < std::ssize(actions); ++i) {
    if (actions[i] == QOR::EditFacePatternActionTypeAdd) steps += away;
    if (actions[i] == QOR::EditFacePatternActionTypeRemove) steps -= away;
  }
  return steps;
}

// Negative because it counts against the turn. With 6 occurrences, centre 2 and last 5 it is 5 - 2
// - 6 = -3: the three steps from 5 over 0 and 1 to 2.
int EntityPatternStarBase::CalculatePatternMultipliersForClosingCircularPattern(int last) const {
  return last - centre_ - pattern_.GetOccurrenceCount();
}

EntityPatternStarBase::Steps EntityPatternStarBase::CalculatePatternMultipliersForOccurrence(
    int occurrence, const PatternActions& actions) const {
  int places[2] = {occurrence, 0};
  if (const auto* const grid = dynamic_cast<RectangularPattern*>(&pattern_)) {
    grid->GetXYFromOccurrenceNum(occurrence, places[0], places[1]);
  }
  Steps steps;
  for (int axis = 0; axis < 2; ++axis) {
    const PatternActionList& list = actions[axis];
    int count = places[axis];
    if (!list.empty()) {
      const int place = FindPlaceInActions(list, places[axis]);
      // Only what lies strictly between occurrence 0 and this one counts. In {Keep, Add, Keep},
      // occurrence 1 is at index 2, the range is 1 to 1, and the count grows from 1 to 2. For
      // occurrence 0 the range is empty and the count stays 0.
      count = AdjustSteps(count, list, FindPlaceInActions(list, 0) + 1, place - 1);
      steps.isRemoved = list[place] != QOR::EditFacePatternActionTypeKeep;
    }
    (axis == 0 ? steps.x : steps.y) = count;
  }
  if (pattern_.GetType() == QOR::ObjectTypeCircularPattern) steps.x = -steps.x;
  return steps;
}

// Gathers what the star has added to the solver. Spacings that nobody has asked for are not made
// for this, and main sets take part only where occurrences are rigid. The status is extracted only
// if the first call has chosen the bonds and nodes for it.
bool EntityPatternStarBase::ComputeSolveStatus(QOR::SolveStatus& status) const {
  std::vector<Bond*> bonds(constraints_.begin(), constraints_.end());
  std::vector<GNode*> nodes;
  for (const auto* const elements : {&elements_, &staggered_}) {
    for (const auto& [occurrence, element] : *elements) {
      bonds.insert(bonds.end(), element->GetRTCons().begin(), element->GetRTCons().end());
      if (pattern_.GetRigidOccurrences()) nodes.push_back(element->GetMainSet());
      if (element->GetRTNode()) nodes.push_back(element->GetRTNode());
    }
  }
  for (PatternSpacing* const spacing : spacings_) {
    if (spacing) bonds.push_back(spacing);
  }
  if (staggerSpacing_) bonds.push_back(staggerSpacing_);
  status = {};
  std::vector<Bond*> chosenBonds;
  std::vector<GNode*> chosenNodes;
  return solver_.ExtractNodesForSolveStatus(bonds, nodes, chosenBonds, chosenNodes, status, false) &&
         solver_.ExtractSolveStatusFromInputStatus(chosenBonds, chosenNodes, status, false);
}

}  // namespace VOVERAD019
