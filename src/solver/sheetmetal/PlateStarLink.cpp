/*
 * Links two plates that meet in a bend to their places in the flat sheet, so that the rolled out
 * length follows the bend while the solver moves them. ComputeBendData reads the measures of the
 * bend and must succeed before Build, which uses the connector and plates without checks. Build
 * sets a frame on the neutral surface at each plate, repeats the parent frame in the flat sheet,
 * puts the child frame beyond the unrolled bend, and couples bend angle and flat distance in one
 * equation. ComputeFlattening gives the matching transform for the child side.
 */
#include "solver/sheetmetal/PlateStarLink.h"

#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "sheetmetal/WrapCut.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/AddedNode.h"
#include "solver/dimsys/DirectedDistanceBond.h"
#include "solver/dimsys/EquationCoefficient.h"
#include "solver/dimsys/EquationData.h"
#include "solver/dimsys/PlanarAngleBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPoint.h"
#include "solver/nodes/Set.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/Plate.h"
#include "solver/sheetmetal/SinglePlateStar.h"
#include "solver/sheetmetal/SolverSheetmetal.h"
#include "solver/sheetmetal/SolverWrapCut.h"

namespace VOVERAD019 {
namespace {

// The neutral radius of a bend whose radius a relation changes step by step.
class EquationCoefficientStepDragWrapCutBendRadiusRelationValue : public DimSysEquationCoefficient {
 public:
  EquationCoefficientStepDragWrapCutBendRadiusRelationValue(const PlateStarLink& link, const Relation& relation,
                                                            bool isInner)
      : link_(link), relation_(relation), isInner_(isInner) {}

  // Negative, because the equation subtracts radius times angle from the length. With a neutral
  // offset of 0.8, a thickness of 2 and an outer radius of 5 it returns -(0.8 + 5 - 2) = -3.8; an
  // inner radius of 3 gives the same. The solver's value of the relation goes before the stored
  // one.
  double GetValue() const override {
    const SolverRelation* const solved = link_.GetSolver().GetSolverRelation(&relation_);
    const double radius = solved ? solved->GetValue() : relation_.GetValue();
    return -(link_.GetNeutralOffset() + radius - (isInner_ ? 0 : link_.GetThickness()));
  }
  bool IsConstant() const override { return false; }

 private:
  // Held by reference while the solver owns this object, so link and relation must live as long as
  // the coefficient is in use.
  const PlateStarLink& link_;
  const Relation& relation_;
  const bool isInner_;
};

}  // namespace

PlateStarLink::PlateStarLink(const SolverWrapCut& owner, int parentPlate, int childPlate)
    : owner_(owner), parentPlate_(parentPlate), childPlate_(childPlate) {}

PlateStarLink::~PlateStarLink() = default;

Solver& PlateStarLink::GetSolver() const { return owner_.GetSolver(); }
int PlateStarLink::GetConnectorTag() const { return connector_->GetConnectorTag(); }
Plate* PlateStarLink::FindPlate(int plate) const { return GetSolver().Sheetmetal().FindPlate(plate); }

// What the operation is about to change counts as changed.
void PlateStarLink::ComputeBendData(QOR::ResultType& result) {
  Solver& solver = GetSolver();
  Interaction& interaction = *solver.GetInteraction();
  const QOR::Version version = interaction.GetInterfaceVersion();
  // Each query runs only while result is still success, so the first failure is the one the caller
  // gets.
  int joint = 0;
  KYMUtils::FindJointBetweenPlates(version, parentPlate_, childPlate_, &joint, &result);
  if (!result) radius_ = KYMUtils::AskJointRadius(version, joint, &result);
  if (!result) {
    neutralFactor_ = owner_.IsNeutralFactorOfOperation(joint)
                         ? interaction.ConnectorGetOperationNeutralFactor(joint, result)
                         : interaction.ConnectorGetNeutralFactor(joint, result);
  }
  if (!result) thickness_ = KYMUtils::AskPlateThickness(version, parentPlate_, &result);
  connector_ = solver.Sheetmetal().FindConnector(joint);
  // Build relies on the connector, its point and both plates, so a missing one is a failure here.
  if (!result && (!connector_ || !connector_->GetPoint() || !FindPlate(parentPlate_) || !FindPlate(childPlate_))) {
    result = QOR::ResultTypeFailed;
  }
  if (result) return;

  const int body = interaction.EntityGetParentBody(parentPlate_).tag();
  // The thickness is passed on for the operation to update, and this comes before the radius
  // because an outer radius is reduced by it: 5 with a thickness of 2 gives an inner radius of 3.
  interaction.GetOperationsManager()->IsEntityBeingChangedInThickness(body, thickness_);
  RadiusChange& change = radiusChange_;
  if (solver.Sheetmetal().BendRadiusIsPartOfOperation(joint, change.relation, change.isInner, change.isNewRelation)) {
    radius_ = change.relation->GetValue() - (change.isInner ? 0 : thickness_);
  }
  isInnerSideReference_ = IsInnerSideReference();
}

// Unless the inside of both plates is what moves while the thickness changes.
bool PlateStarLink::IsInnerSideReference() const {
  Interaction& interaction = *GetSolver().GetInteraction();
  const auto isInsideMoving = [&](int plate) {
    const std::optional<int> dominantSide = GetSolver().Sheetmetal().GetDominantPlateSide(plate);
    // Without a dominant side the inside does not count as moving, so the inner side stays the
    // reference.
    if (!dominantSide) return false;
    WrapCut::InsideLayer layer;
    WrapCut::PlateGetInsidePlaneWithRespectToConnector(interaction, plate, GetConnectorTag(), layer);
    std::vector<int> first, second;
    KYMUtils::AskPlateLayerFacesBySide(interaction.GetInterfaceVersion(), plate, &first, &second);
    // The inside moves when it lies opposite the dominant side: for dominant side 2 it is compared
    // with the faces of the first side, otherwise with those of the second.
    return layer.faces == (*dominantSide == 2 ? first : second);
  };
  return !isInsideMoving(parentPlate_) || !isInsideMoving(childPlate_);
}

void PlateStarLink::Build() {
  // Comes first because it fills in normal and position of both frames, which the directions and
  // the angle below are worked out from.
  for (const auto& [frame, plate] : {std::pair(&parent_, parentPlate_), std::pair(&child_, childPlate_)}) {
    MakeNeutralPoint(*frame, plate);
  }
  Interaction& interaction = *GetSolver().GetInteraction();
  Vec axisPoint;
  Dir axis;
  connector_->GetPoint()->GetLocation(axisPoint, true);
  connector_->GetAxis()->GetDirection(axis, true);
  WrapCut::GetReferenceDirectionsForPlate(interaction.GetInterfaceVersion(), parentPlate_, parent_.normal, axis,
                                          axisPoint, parent_.along, parent_.across);
  // Both frames share the direction along the bend, so the angle between the normals is a turn
  // about one common axis. For along (0,1,0) and normal (0,0,1), across is (1,0,0).
  child_.along = parent_.along;
  child_.across = Dir(CrossProduct(child_.along, child_.normal));
  angle_ = WrapCut::MeasureBendAngle(parent_.normal, child_.normal, parent_.along);
  for (const auto& [frame, plate] : {std::pair(&parent_, parentPlate_), std::pair(&child_, childPlate_)}) {
    MakeFrameLines(*frame, false);
    AlignFrameToBend(*frame, plate);
  }
  // The next steps build on each other: the unrolled child starts from the flattened parent, and
  // the equation needs the points of both.
  MakeFlattenedParentFrame();
  MakeUnrolledChildFrame();
  MakeIntersectionPoint();
  MakeBendEquation();
}

// It keeps its distance from the side of the bend that stays.
void PlateStarLink::MakeNeutralPoint(PlateFrame& frame, int plate) {
  frame.normal = WrapCut::PlateGetNormalAwayFromAxis(*GetSolver().GetInteraction(), plate, GetConnectorTag());
  connector_->GetPoint()->GetLocation(frame.position, true);
  // From the axis outwards: with the axis point at the origin, normal (0,0,1) and a neutral radius
  // of 3.8, the point is (0,0,3.8).
  frame.position += frame.normal * GetNeutralRadius();
  frame.point = Added(GPoint::Create(GetSolver().GetDimSys(), frame.position));
  // Both bonds describe the same place. With radii 3 and 5 and an offset of 0.8, the point is 0.8
  // outside the inner cylinder or 1.2 inside the outer one, so 3.8 from the axis.
  if (isInnerSideReference_) {
    TypedBond::Add(DimSysDTypeDistance, {connector_->GetInnerCylinderGeometry(), frame.point}, GetNeutralOffset());
  } else {
    TypedBond::Add(DimSysDTypeDistance, {connector_->GetOuterCylinderGeometry(), frame.point},
                   thickness_ - GetNeutralOffset());
  }
}

void PlateStarLink::MakeFrameLines(PlateFrame& frame, bool isMeasured) {
  DimSys& dimSys = GetSolver().GetDimSys();
  // Point and lines share one set and move as one body, so a bond on any of them carries the whole
  // frame. The point must exist already.
  Set* const set = Set::Create(dimSys, true, false);
  set->AddGeometry(frame.point);
  const auto makeLine = [&](const Dir& direction) {
    GLine* const line = Added(GLine::Create(dimSys, frame.position, direction));
    set->AddGeometry(line);
    return line;
  };
  frame.axisLine = makeLine(frame.along);
  frame.normalLine = makeLine(frame.normal);
  // Needed for the flattened parent alone, where the unrolled length is measured along it; null in
  // the other frames.
  frame.acrossLine = isMeasured ? makeLine(frame.across) : nullptr;
}

void PlateStarLink::AlignFrameToBend(const PlateFrame& frame, int plate) {
  TypedBond::Add(DimSysDTypeParallel, {connector_->GetAxis(), frame.axisLine});
  TypedBond::Add(DimSysDTypeParallel, {FindPlate(plate)->GetOrCreateLayerGNode(), frame.normalLine});
}

// The base plate lies in the flat sheet as it is.
void PlateStarLink::MakeFlattenedParentFrame() {
  const SinglePlateStar* const star =
      owner_.IsBasePlate(parentPlate_) ? nullptr : owner_.GetSinglePlateStar(parentPlate_);
  // Without a star the transform is the identity, and the flat lines are bonded straight onto the
  // parent's own lines.
  const Xform place = star ? star->GetFlatteningTransform() : Xform();
  PlateFrame& frame = flattenedParent_;
  frame.position = place * parent_.position;
  frame.normal = place * parent_.normal;
  frame.along = place * parent_.along;
  frame.across = place * parent_.across;
  frame.point = Added(GPoint::Create(GetSolver().GetDimSys(), frame.position));
  MakeFrameLines(frame, true);
  // Two crossing lines settle the position and direction of the frame; the across line follows
  // through the set.
  const std::pair<GLine*, GLine*> pairs[] = {{parent_.normalLine, frame.normalLine},
                                             {parent_.axisLine, frame.axisLine}};
  for (const auto& [own, flat] : pairs) {
    if (star) {
      star->GetFlattenedElement().AddGeometry(flat, QOR::ReferenceBehaviourModelling, own);
    } else {
      TypedBond::Add(DimSysDTypeCoincident, {own, flat});
    }
  }
}

// Beyond the rolled out bend.
void PlateStarLink::MakeUnrolledChildFrame() {
  const PlateFrame& flat = flattenedParent_;
  PlateFrame& frame = unrolledChild_;
  frame.position = flat.position + flat.across * GetUnrolledLength();
  frame.normal = flat.normal;
  frame.along = flat.along;
  frame.across = flat.across;
  frame.point = Added(GPoint::Create(GetSolver().GetDimSys(), frame.position));
  // The point may slide along the across line. How far is left to the distance bond in
  // MakeBendEquation, while the parallel bonds below keep the frame from turning.
  TypedBond::Add(DimSysDTypeCoincident, {frame.point, flat.acrossLine});
  MakeFrameLines(frame, false);
  TypedBond::Add(DimSysDTypeParallel, {frame.axisLine, flat.axisLine});
  TypedBond::Add(DimSysDTypeParallel, {frame.normalLine, flat.normalLine});
}

// Both normals meet on the axis of the bend.
void PlateStarLink::MakeIntersectionPoint() {
  Vec position, axisPosition;
  Dir axis;
  connector_->GetAxis()->GetLocation(axisPosition, true);
  connector_->GetAxis()->GetDirection(axis, true);
  // Parallel normals, as in a fold of 180 degrees, have no single closest point. The parent normal
  // is then met with the bend axis instead.
  const bool isFoldedBack = AreDirsParallel(parent_.normal, child_.normal);
  GetClosestPointsOfLines(parent_.position, parent_.normal, isFoldedBack ? axisPosition : child_.position,
                          isFoldedBack ? axis : child_.normal, &position, nullptr);
  GPoint* const point = Added(GPoint::Create(GetSolver().GetDimSys(), position));
  TypedBond::Add(DimSysDTypeCoincident, {parent_.normalLine, point});
  TypedBond::Add(DimSysDTypeCoincident, {child_.normalLine, point});
  TypedBond::Add(DimSysDTypeCoincident, {connector_->GetAxis(), point});
}

// The length of the bend is its neutral radius times its angle, whichever of them changes.
void PlateStarLink::MakeBendEquation() {
  Solver& solver = GetSolver();
  DimSys& dimSys = solver.GetDimSys();
  Vec position;
  Dir axis;
  connector_->GetPoint()->GetLocation(position, true);
  connector_->GetAxis()->GetDirection(axis, true);
  // Turned to agree with the direction along the bend, so that the angle has the same sense
  // whichever way the connector's axis points.
  GLine* const hinge = Added(GLine::Create(dimSys, position, AreDirsSameSense(axis, parent_.along) ? axis : -axis));
  TypedBond::Add(DimSysDTypeCoincident, {connector_->GetAxis(), hinge});

  const std::vector<GeometryBase*> normals = {parent_.normalLine, child_.normalLine, hinge};
  const std::vector<GeometryBase*> places = {flattenedParent_.point, unrolledChild_.point, flattenedParent_.acrossLine};
  bonds_ = {PlanarAngleBond::Create(dimSys, DimSysDTypeAngle, normals, PlanarAngleBond::CalculateAngle(normals), false),
            DirectedDistanceBond::Create(dimSys, DimSysDTypeDistance, places, GetUnrolledLength())};
  for (Bond* const bond : bonds_) {
    // Angle and distance must be free to change; the equation alone ties them to each other.
    bond->SetRigid(false);
    bond->AddToQuaSen();
  }
  DimSysEquationCoefficient* radius = nullptr;
  if (radiusChange_.relation && !radiusChange_.isNewRelation) {
    auto follower = std::make_unique<EquationCoefficientStepDragWrapCutBendRadiusRelationValue>(
        *this, *radiusChange_.relation, radiusChange_.isInner);
    // The plain pointer is taken before the move, which leaves the unique pointer empty. A
    // relation that is new in this operation gets the constant radius instead.
    radius = follower.get();
    solver.AddEquationCoefficient(std::move(follower));
  } else {
    radius = solver.MakeSimpleEquationCoefficient(-GetNeutralRadius());
  }
  // Reads as -radius * angle + distance = 0. A neutral radius of 3.8 and a right angle of about
  // 1.571 give a distance of about 5.97.
  equation_ = solver.AddEquation(
      EquationDataForBond{{{bonds_[0], radius}, {bonds_[1], solver.MakeSimpleEquationCoefficient(1)}}, 0, true});
}

Xform PlateStarLink::ComputeFlattening() const {
  Vec axisPoint;
  connector_->GetPoint()->GetLocation(axisPoint, true);
  // Turns the child back about the bend axis until its normal matches the parent's, then shifts it
  // by the unrolled length. The neutral point of the child lands at the parent's plus across times
  // that length. The parent's own flattening is not included.
  const Rot turn(parent_.along, -angle_);
  return {turn, axisPoint - turn * axisPoint + parent_.across * GetUnrolledLength()};
}

}  // namespace VOVERAD019
