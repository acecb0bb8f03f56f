/*
 * Ties the geometries of one place in a star to those of the star's centre. An element has a frame
 * of two lines through the star's middle, and unless it is the centre it has a transform node as
 * well. Constraints on that node pair a geometry of the centre with its image here, and each is
 * kept in constraints_ so that it can be found again. The centre has to exist before an element
 * whose frame is tied to it. Main sets made with the first constructor start out fixed and are
 * released once a positioning geometry joins.
 */
#include "solver/StarElement.h"

#include <algorithm>

#include "configure/ConfigureEmulationRecord.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/base/RefDefPair.h"
#include "solver/Solver.h"
#include "solver/Star.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/RTConstraint.h"
#include "solver/nodes/RTNode.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {
namespace {

// The copy lies where the line lies now, but belongs to no set yet. The caller has to add it to
// one.
GLine* CopyOf(const GLine& line, DimSys& dimSys) {
  Vec position;
  Dir direction;
  line.GetLocation(position, true);
  line.GetDirection(direction, true);
  GLine* const copy = GLine::Create(dimSys, position, direction);
  copy->AddToQuaSen();
  return copy;
}

void AddTo(Set& set, const StarElement::Lines& lines) {
  set.AddGeometry(lines.first);
  set.AddGeometry(lines.second);
}

}  // namespace

// Without a transform this makes the centre, which gets a frame but no node. A node that is passed
// in is shared with other elements; otherwise one is made from the transform.
StarElement::StarElement(Star& star, const Xform* transform, RTNode* node, Set* mainSet, Instance* instance,
                         Pattern* pattern, int occurrence)
    : star_(star), instance_(instance), pattern_(pattern), occurrence_(occurrence) {
  DimSys& dimSys = star_.GetSolver().GetDimSys();
  const Xform place = transform ? *transform : Xform();
  // The middle is carried along by the transform. With a middle of (1, 2, 0) and a shift by (10,
  // 0, 0) the frame lies at (11, 2, 0).
  const Vec origin = place * star_.GetMiddle();
  frame_ = {GLine::Create(dimSys, origin, place * Dir(1, 0, 0)), GLine::Create(dimSys, origin, place * Dir(0, 1, 0))};
  for (GLine* const line : {frame_.first, frame_.second}) {
    line->AddUser(this);
    line->AddToQuaSen();
  }

  // An element that is given no set gets one of its own for its frame.
  if (!mainSet) mainSet = Set::Create(dimSys, true, false);
  AddTo(*mainSet, frame_);
  // Holds until MakePositioning releases the set.
  mainSet->Fix(true);
  if (!transform) return;

  node_ = node ? node : RTNode::Create(dimSys, *transform);
  node_->AddUser(this);
  node_->AddToQuaSen();
  // For a pattern whose occurrences are not rigid the transform itself is fixed, and the frame is
  // not tied. Otherwise the two frame constraints link the node to the lines.
  if (pattern_ && !pattern_->GetRigidOccurrences()) {
    node_->Fix(true);
  } else {
    TieFrameToCentre();
  }
}

// For a frame that exists already. Its lines are neither put into a set nor fixed here; only the
// node and the ties are made.
StarElement::StarElement(Star& star, const Xform* transform, const Lines& frame) : star_(star), frame_(frame) {
  if (!transform) return;
  node_ = RTNode::Create(star_.GetSolver().GetDimSys(), *transform);
  node_->AddUser(this);
  node_->AddToQuaSen();
  TieFrameToCentre();
}

StarElement::~StarElement() = default;

// Needs node_ and a centre that the star can already hand out, so it runs last in the
// constructors. Two lines that cross fix the whole orientation as well as the origin.
void StarElement::TieFrameToCentre() {
  const Lines& centre = star_.GetStarCentre()->frame_;
  CreateRTConstraint(centre.first, frame_.first, true);
  CreateRTConstraint(centre.second, frame_.second, true);
}

bool StarElement::AddSupports(GNode*) {
  // An occurrence of a pattern without an instance is supported by the pattern; the rest goes by
  // the instance.
  if (!instance_ && pattern_) return star_.GetSolver().AddSupportsFromPatternOccurrence(pattern_, occurrence_);
  return AddSupportsForRTNode();
}

bool StarElement::AddDirectConditions(GNode*) { return true; }

// Without an instance there is nothing to add, and that is a success.
bool StarElement::AddSupportsForRTNode() { return !instance_ || star_.GetSolver().AddSupportsFromInstance(instance_); }

// Both lines of the frame share one set, so asking the first is enough.
Set* StarElement::GetMainSet() const { return frame_.first->GetSet(); }

void StarElement::AddGeometry(GeometryBase* geometry, QOR::ReferenceBehaviour behaviour, GeometryBase* master) {
  const bool isPositioning = behaviour == QOR::ReferenceBehaviourPositioning;
  if (isPositioning) {
    star_.GetSolver().UnionGeometryWithSet(GetMainSet(), geometry);
    // The centre's set stays fixed, since the other elements are placed relative to it.
    if (star_.GetStarCentre() != this) MakePositioning();
  }
  // Without a master the geometry gets no tie to the centre. A positioning geometry is tied as
  // part of the frame.
  if (master) CreateRTConstraint(master, geometry, isPositioning);
}

void StarElement::MakePositioning() {
  GetMainSet()->Fix(false);
  if (!node_) return;
  // Elements that share the transform move along.
  for (DimSysGNodeUser* const user : std::vector(node_->GetUsers())) {
    auto* const element = dynamic_cast<StarElement*>(user);
    if (element && element != this) element->GetMainSet()->Fix(false);
  }
  if (ConfigureEmulationRecord* const emulator = star_.GetSolver().GetVRMEmulator()) emulator->AddNode(node_);
}

// The order of the ends matters: first is the geometry of the centre, second its image here.
// GetOrMakeOrientationLinesForSets searches by that order.
void StarElement::CreateRTConstraint(GeometryBase* first, GeometryBase* second, bool isFrame) {
  RTConstraint* const constraint = RTConstraint::Create(star_.GetSolver().GetDimSys(), node_, first, second, isFrame);
  constraint->AddToQuaSen();
  constraints_.push_back(constraint);
}

void StarElement::CreateRTConstraintIfDistinct(GeometryBase* first, GeometryBase* second) {
  if (first != second) CreateRTConstraint(first, second, false);
}

void StarElement::CreateRTConstraints(const Lines& first, const Lines& second) {
  CreateRTConstraint(first.first, second.first, false);
  CreateRTConstraint(first.second, second.second, false);
}

// The new lines lie on the frame but are in no set; the caller adds them to the one whose
// orientation they are to carry.
StarElement::Lines StarElement::MakeOrientationLines() {
  DimSys& dimSys = star_.GetSolver().GetDimSys();
  GLine* const x = CopyOf(*frame_.first, dimSys);
  GLine* const y = CopyOf(*frame_.second, dimSys);
  additionalLines_.emplace_back(x, y);
  return additionalLines_.back();
}

// Gives each of the two sets a pair of lines that shows its orientation, and ties the pairs
// through this element's transform. Pairs that exist are used again, so repeated calls for the
// same sets add no further constraints.
void StarElement::GetOrMakeOrientationLinesForSets(Set* centreSet, Set* memberSet, Lines* centreLines,
                                                   Lines* memberLines) {
  StarElement& centre = *star_.GetStarCentre();
  const Lines* found = centre.GetMainSet() == centreSet ? &centre.frame_ : nullptr;
  if (!found) {
    const auto lines = std::ranges::find_if(centre.additionalLines_,
                                            [&](const Lines& pair) { return pair.first->GetSet() == centreSet; });
    if (lines != centre.additionalLines_.end()) found = &*lines;
  }
  // Taken by value, so what follows does not hang on the pointer into the centre's lines.
  const Lines ofCentre = found ? *found : centre.MakeOrientationLines();
  // Lines that were found are in the set already.
  if (!found) AddTo(*centreSet, ofCentre);
  if (centreLines) *centreLines = ofCentre;
  // Without a second set only the lines of the centre are wanted, and memberLines is left
  // untouched.
  if (!memberSet || memberSet == centreSet) return;

  // Lines just made for the centre cannot be tied to anything yet, so the search is worth it only
  // for lines that were found.
  if (found) {
    const auto isTied = [&](const Lines& lines) {
      return lines.first->GetSet() == memberSet && std::ranges::any_of(constraints_, [&](const Bond* constraint) {
               return constraint->GetGeom(0) == ofCentre.first && constraint->GetGeom(1) == lines.first;
             });
    };
    const Lines* tied = isTied(frame_) ? &frame_ : nullptr;
    for (const Lines& lines : additionalLines_) {
      if (isTied(lines)) tied = &lines;
    }
    if (tied) {
      if (memberLines) *memberLines = *tied;
      return;
    }
  }
  const Lines ofMember = MakeOrientationLines();
  AddTo(*memberSet, ofMember);
  CreateRTConstraints(ofCentre, ofMember);
  if (memberLines) *memberLines = ofMember;
}

// The lines on the parent's rigid set are made from the child's frame at the initial transform of
// the parent element. That element needs a node, so it cannot be one made without a transform.
StarElement::Lines StarElement::DefineRTConstraintsFromCentreChildPatternStarToRigidSetOnParentPatternStar(
    const Lines& childFrame, StarElement& parentElement, Set& rigidSet) {
  const Xform place(parentElement.node_->GetInitialXform());
  const Lines copies = rigidSet.MakeOrientationLinesFromGeoms(childFrame.first, childFrame.second, place);
  parentElement.AddOrientationLines(copies);
  parentElement.CreateRTConstraints(childFrame, copies);
  return copies;
}

bool StarElement::AddTemporaryConstruction(GeometryBase* construction, GeometryBase* geometry) {
  // The centre has no transform through which a construction could be tied.
  if (star_.GetStarCentre() == this) return false;
  RTConstraint* const constraint =
      RTConstraint::Create(star_.GetSolver().GetDimSys(), node_, construction, geometry, false);
  // Set before the constraint goes to QuaSen, so that it is in place when the constraint is added.
  constraint->SetCannotDriveGNode(geometry);
  constraint->AddToQuaSen();
  constraints_.push_back(constraint);
  return true;
}

RTConstraint* StarElement::GetRTCon(const RefDefPair& pair) const {
  for (Bond* const constraint : constraints_) {
    const std::vector<GeometryBase*> ends = constraint->GetGeoms();
    // Either end may match, and the first constraint that fits wins. Ends that are no Geometry
    // carry no pair and are passed over, so a tie between two such ends is not found here.
    const bool isTie = ends.size() == 2 && std::ranges::any_of(ends, [&](const GeometryBase* end) {
                         const auto* const geometry = dynamic_cast<const Geometry*>(end);
                         return geometry && geometry->GetRefDefPair() == pair;
                       });
    if (isTie) return dynamic_cast<RTConstraint*>(constraint);
  }
  return nullptr;
}

}  // namespace VOVERAD019
