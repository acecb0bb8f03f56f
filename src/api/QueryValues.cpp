// Whether plain values and the data of curves are sound. Each entry answers with its result alone.

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostGeometry.h"
#include "geometry/BcurveDef.h"
#include "geometry/Tolerances.h"
#include "host/Operations.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019::Implementation {
namespace {

// Marks a value as not given. It is compared through the caller's tolerant equality, so values
// close to -1 count as unset too.
constexpr double kUnset = -1;

// Overwrites the result whenever the interaction is found, with success as well as with the
// refusal. Checks that follow one another must therefore stop at the first refusal themselves.
void Answer(const Interface& iface, ResultType& result, bool isValid, ResultType refusal = ResultTypeNotFound) {
  if (FindInteraction(iface, result)) result = isValid ? ResultTypeSuccess : refusal;
}

// A result that is there already stays, unless the check fails.
void Refuse(const Interface& iface, ResultType& result, bool isValid) {
  if (FindInteraction(iface, result) && !isValid) result = ResultTypeNotFound;
}

bool AreAxes(const Coordinates& axis, const Coordinates& xAxis) {
  const Vec first = VOVERAD019::FromHost(axis), second = VOVERAD019::FromHost(xAxis);
  // The lengths are tested first so that a zero vector is never turned into a Dir, as it has no
  // direction.
  return first.Length() > 0 && second.Length() > 0 && AreDirsPerpendicular(Dir(first), Dir(second));
}

// Both ends are excluded with a margin: 0.5 passes, 0 and 1 do not. NaN fails too, as it fails
// every comparison.
bool IsRho(double value) { return value > AngularTolerance && value < 1 - AngularTolerance; }

// Zero passes as well, within the tolerance that isEqual brings. So 2, 0 and -1 are accepted and
// -0.5 is refused.
template <class IsEqual>
bool IsUnsetOrPositive(double value, const IsEqual& isEqual) {
  return value > 0 || isEqual(value, 0) || isEqual(value, kUnset);
}

// The order of the ends matters only when both are set. (5, -1) and (3, 3) pass, (5, 3) does not;
// a maximum below the minimum by less than the tolerance counts as equal.
template <class IsEqual>
bool IsRange(double minimum, double maximum, const IsEqual& isEqual) {
  return IsUnsetOrPositive(minimum, isEqual) && IsUnsetOrPositive(maximum, isEqual) &&
         (isEqual(minimum, kUnset) || isEqual(maximum, kUnset) || isEqual(minimum, maximum) || maximum > minimum);
}

bool IsEdgeChange(const EdgeChangeData& change) {
  BXUtils kernel;
  const auto& edges = change.GetEdges();
  const int method = change.GetMethod(), use = change.GetUseType(), entity = change.GetEntity();
  // Only the swept method depends on the direction, so a zero direction is refused for that method
  // alone.
  const bool hasWay = method != EdgeChangeMethodTypeSwept || !VOVERAD019::FromHost(change.GetDirection()).IsZero();
  // The size is tested because all_of is true for an empty list. The method and use are checked as
  // ranges, which relies on the order of the enumerators between the named first and last ones.
  // Entity 0 means that none is given.
  return edges.GetSize() > 0 && std::ranges::all_of(edges, [&](int edge) { return kernel.EntityIsEdge(edge); }) &&
         method >= EdgeChangeMethodTypeEntity && method <= EdgeChangeMethodTypeProjected && hasWay &&
         (entity == 0 || (kernel.EntityIsValid(entity) && kernel.EntityIsGeometry(entity))) &&
         use >= ReplaceEdgesUseTypeAttempt && use <= ReplaceEdgesUseTypeExisting;
}

// Index 0 or 1 picks one of the two ends of the curve; the tag must be a valid entity before it is
// asked whether it is a curve.
bool IsCurveEnd(const TagIndexPair& end) {
  BXUtils kernel;
  return kernel.EntityIsValid(end.GetTag()) && kernel.EntityIsCurve(end.GetTag()) &&
         (end.GetIndex() == 0 || end.GetIndex() == 1);
}

// The curve that a reference names, when its points can be moved one by one.
struct PointCurve {
  // Starts as a refusal, so a curve that FindPointCurve does not expressly accept stays unfit.
  ResultType result = ResultTypeGeometryUnfit;
  EntityClass kind{};
  // Filled for B-curves only. For a conic it keeps its defaults, so look at the kind before using
  // it.
  BcurveDef definition;
};

// Tells three cases apart: a tag that leads to no reference is not found, a reference that heads
// an equivalence class or has another kind of geometry is unfit, and a conic or a readable B-curve
// succeeds.
PointCurve FindPointCurve(const Interaction& interaction, int tag) {
  PointCurve curve;
  const auto* const reference = dynamic_cast<const Reference*>(BaseOf(interaction).FindTaggedEntityFromTag(tag));
  if (!reference) {
    curve.result = ResultTypeNotFound;
  } else if (!reference->IsEquivalenceClassHeadReference()) {
    BXUtils kernel;
    curve.kind = kernel.EntityGetGeometryClass(reference->GetEntityTag());
    // The data are read only once the kind is known to be a B-curve. If reading fails, the curve
    // stays unfit.
    const bool isBcurve = curve.kind == EntityClass::Bcurve &&
                          kernel.BcurveGetData(kernel.EntityGetGeometry(reference->GetEntityTag()), curve.definition);
    if (isBcurve || curve.kind == EntityClass::Conic) curve.result = ResultTypeSuccess;
  }
  return curve;
}

bool IsClosedOnly(const BcurveDef& definition) { return definition.isClosed && !definition.isPeriodic; }

// The start, control and end points, as in ConicData.
constexpr int kConicPoints = 3;

// Indices count from zero: with a count of 3, 0 to 2 pass, while -1 and 3 are out of range. The
// sign is tested before the cast, which would make a negative index huge.
ResultType CheckIndex(int index, std::size_t count) {
  return index >= 0 && std::size_t(index) < count ? ResultTypeSuccess : ResultTypeOutOfRange;
}

}  // namespace

// Numbers. Angles and distances may be unset.

void QueryAngleRangeIsValid(Interface& iface, double minimum, double maximum, ResultType& result) {
  // Half a turn is the upper limit and is itself allowed. An unset -1 lies below it and passes, so
  // (-1, 2) is valid while (0, 4) is not.
  const auto isAngle = [](double value) { return value < std::numbers::pi || IsEqualAngular(value, std::numbers::pi); };
  Answer(iface, result, isAngle(minimum) && isAngle(maximum) && IsRange(minimum, maximum, IsEqualAngular));
}

void QueryDistanceRangeIsValid(Interface& iface, double minimum, double maximum, ResultType& result) {
  Answer(iface, result, IsRange(minimum, maximum, IsEqualLinear));
}

void QueryAngleIsUnsetOrPositive(Interface& iface, double value, ResultType& result) {
  Answer(iface, result, IsUnsetOrPositive(value, IsEqualAngular));
}

void QueryAngleIsUnsetOrPositiveAgain(Interface& iface, double value, ResultType& result) {
  QueryAngleIsUnsetOrPositive(iface, value, result);
}

void QueryFactorIsInUnitRange(Interface& iface, double value, ResultType& result) {
  // The unit range is widened by the tolerance at both ends, so a factor that rounding has pushed
  // slightly past 0 or 1 still passes.
  Refuse(iface, result, value >= -LinearTolerance && value <= 1 + LinearTolerance);
}

void QueryRhoValuesAreValid(Interface& iface, const Array<double>& values, ResultType& result) {
  Answer(iface, result, values.GetSize() > 0 && std::ranges::all_of(values, IsRho), ResultTypeOutOfRange);
}

// Data of curves.

void QueryCircleDataIsValid(Interface& iface, const CircleData& circle, ResultType& result) {
  Answer(iface, result, circle.GetRadius() > -LinearTolerance, ResultTypeOutOfRange);
  // Runs only while the result is still success. Without that guard, good axes would turn an out
  // of range radius back into success, because Answer overwrites.
  if (!result) Answer(iface, result, AreAxes(circle.GetAxis(), circle.GetXAxis()), ResultTypeAxesInvalid);
  // An infinite radius passes the first comparison and is left to this check, whereas NaN has
  // already failed there as out of range.
  if (!result) Answer(iface, result, IsFinite(circle.centre) && IsFinite(circle.radius), ResultTypeFailed);
}

void QueryEllipseDataIsValid(Interface& iface, const EllipseData& ellipse, ResultType& result) {
  Answer(iface, result, HasRadii(ellipse), ResultTypeOutOfRange);
  if (!result) Answer(iface, result, AreAxes(ellipse.GetAxis(), ellipse.GetXAxis()), ResultTypeAxesInvalid);
  if (!result) Answer(iface, result, IsFinite(ellipse.centre) && IsFinite(ellipse.majorRadius), ResultTypeFailed);
}

void QueryConicDataIsValid(Interface& iface, const ConicData& conic, ResultType& result) {
  Answer(iface, result, IsRho(conic.GetRho()), ResultTypeOutOfRange);
  // Rho needs no finite test, since IsRho has already held it between 0 and 1.
  if (!result) Answer(iface, result, IsFinite(std::array{conic.start, conic.control, conic.end}), ResultTypeFailed);
}

void QueryConicEdgesAreValid(Interface& iface, const Array<int>& edges, ResultType& result) {
  const auto isConic = [](int edge) {
    return BXUtils().EntityIsEdge(edge) && BXUtils().EntityGetGeometryClass(edge) == EntityClass::Conic;
  };
  Refuse(iface, result, edges.GetSize() > 0 && std::ranges::all_of(edges, isConic));
  // A set drops repeated tags, so edges {4, 4} leave one element for two entries. An earlier
  // refusal is kept, as this runs only while the result is success.
  if (!result && std::set(edges.begin(), edges.end()).size() < std::size_t(edges.GetSize())) {
    result = ResultTypeGivenTwice;
  }
}

void QueryControlPointIndexIsValid(Interface& iface, int reference, int index, int flag, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  // A result that already holds a refusal is left as it is, so callers must set it before the
  // call.
  if (!interaction || result) return;
  const PointCurve curve = FindPointCurve(*interaction, reference);
  const BcurveDef& definition = curve.definition;
  result = curve.result;
  if (result) return;
  // The kind is tested first because a conic has no definition to ask. A B-curve with
  // interpolation points, or one closed without being periodic, is unfit whatever the index.
  if (curve.kind != EntityClass::Conic && (definition.HasInterpolationPoints() || IsClosedOnly(definition))) {
    result = ResultTypeGeometryUnfit;
  } else {
    result = CheckIndex(index, curve.kind == EntityClass::Conic ? kConicPoints : definition.controlPoints.size());
    // Comes after the index check and overrides it, so a flag other than 0 is refused even with a
    // good index.
    if (flag != 0) result = ResultTypeOutOfRange;
  }
}

void QueryInterpolationPointIndexIsValid(Interface& iface, int reference, int index, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction || result) return;
  const PointCurve curve = FindPointCurve(*interaction, reference);
  const BcurveDef& definition = curve.definition;
  result = curve.result;
  if (result) return;
  if (curve.kind == EntityClass::Conic) {
    result = CheckIndex(index, kConicPoints);
  } else if (!definition.HasInterpolationPoints()) {
    result = ResultTypeGeometryUnfit;
  } else {
    result = CheckIndex(index, definition.interpolationPoints.size());
    // Unlike for control points, the index is judged first here: on a closed curve that is not
    // periodic, a bad index gives out of range and a good one gives unfit.
    if (!result && IsClosedOnly(definition)) result = ResultTypeGeometryUnfit;
  }
}

// Edges and curves.

void QueryEdgeChangeDataAreValid(Interface& iface, const Array<EdgeChangeData>& changes, ResultType& result) {
  Answer(iface, result, changes.GetSize() > 0 && std::ranges::all_of(changes, IsEdgeChange));
}

void QueryCurveEndPairsAreValid(Interface& iface, const Array<TagIndexPair>& first, const Array<TagIndexPair>& second,
                                ResultType& result) {
  // With a refusal already in the result, only the sizes are compared and the ends are not looked
  // at; differing sizes still replace it with not found. Two empty lists pass.
  Refuse(iface, result,
         first.GetSize() == second.GetSize() &&
             (result || (std::ranges::all_of(first, IsCurveEnd) && std::ranges::all_of(second, IsCurveEnd))));
}

void QueryGeometryIsFree(Interface& iface, int geometry, int topology, int, ResultType& result) {
  BXUtils kernel;
  const bool isTogether = kernel.EntityGetPartition(geometry) == kernel.EntityGetPartition(topology);
  Answer(iface, result, isTogether, ResultTypePartitionsDiffer);
  // The second Answer would overwrite the partition refusal with its own verdict.
  if (result) return;
  const QORBody body = QORBody::QORBodyOfEntity(geometry);
  // Geometry that belongs to no body is free. Within a body it counts as used if that body is the
  // given topology or if any topology is attached to the geometry.
  const bool isUsed = body.IsNotNull() && (body.tag() == topology || !kernel.GeometryGetTopols(geometry).empty());
  Answer(iface, result, !isUsed, ResultTypeNoSuchGeometry);
}

}  // namespace VOVERAD019::Implementation
