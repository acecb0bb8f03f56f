/*
 * Tells whether two geometries touch, and finds the places where two curves do. The query answers
 * clear cases of plane and cylinder by arithmetic and gives the others to a tangent bond in the
 * small model, which is added afresh for each question. The search for positions is separate from
 * that model: it steps along both curves from given starts, and the kernel confirms what it
 * reaches.
 */
#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "relations/finder/RelationQuery.h"
#include "relations/records/HelpData.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GeometryBase.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

bool IsLineOrPlane(DimSysGType kind) { return kind == DimSysGTypeLine || kind == DimSysGTypePlane; }

// Most planes lie far off a cylinder, and some touch it beyond doubt. That is seen at a fraction of the cost of an
// exact answer; none is given where that one decides.
RelationQuery::Answer TellAtOnce(const GeometryData& a, const GeometryData& b) {
  if (a.GetEffectiveKind() == DimSysGTypeCylinder && b.GetEffectiveKind() == DimSysGTypePlane) return TellAtOnce(b, a);
  if (a.GetEffectiveKind() != DimSysGTypePlane || b.GetEffectiveKind() != DimSysGTypeCylinder) return {};
  const Vec between = b.GetPosition() - a.GetPosition();
  // How far the distance from the axis to the plane misses the radius. A cylinder of radius 5
  // whose position lies 8 from the plane is off by 3.
  const double off = std::abs(std::abs(DotProduct(between, a.GetDirection())) - b.GetRadius());
  // A direction that is wrong by the angular tolerance shifts the measured distance in proportion
  // to the length between the positions, so the margin grows with that length.
  if (off > 2 * LinearTolerance + 4 * AngularTolerance * between.Length()) return false;
  const double slope = std::abs(DotProduct(a.GetDirection(), b.GetDirection()));
  // A yes needs a tenth of both tolerances. Between this and the limit above there is no value,
  // and the solver is asked.
  return off < LinearTolerance / 10 && slope < AngularTolerance / 10 ? RelationQuery::Answer(true) : std::nullopt;
}

// Walks along two curves to where they touch.
class ContactSearch {
 public:
  ContactSearch(KernelTag first, KernelTag second) : first_(first), second_(second) {}

  std::optional<Vec> FindNear(const Vec& firstStart, const Vec& secondStart) const {
    double s = 0, t = 0;
    BXUtils kernel;
    // The starts need not lie on the curves; the closest positions give the first parameters.
    if (!kernel.CurveGetClosestPosition(first_, firstStart, &s) ||
        !kernel.CurveGetClosestPosition(second_, secondStart, &t))
      return {};
    constexpr int kMostSteps = 50;
    for (int i = 0; i < kMostSteps; ++i) {
      const std::optional<Place> a = Evaluate(first_, s), b = Evaluate(second_, t);
      if (!a || !b) return {};
      const auto [alongFirst, alongSecond] = GetStep(*a, *b);
      // Steps are lengths, and the speed turns them into parameters: a length of 0.02 at speed 4
      // changes the parameter by 0.005.
      s += alongFirst / a->speed;
      t += alongSecond / b->speed;
      // The step has already been applied here. A zero step from GetStep also ends the walk.
      if (std::max(std::abs(alongFirst), std::abs(alongSecond)) < kRest) break;
    }
    // Evaluated again because s has moved since the last time. Coming to rest, or running out of
    // steps, proves no contact, so the kernel has the last word.
    const std::optional<Place> contact = Evaluate(first_, s);
    const std::pair parameters(s, t);
    if (!contact || !kernel.CurvesAreTangentAtPosition({first_, second_}, contact->position, &parameters)) return {};
    return contact->position;
  }

 private:
  static constexpr double kRest = 1e-3 * LinearTolerance;

  struct Place {
    Vec position;
    Vec tangent;  // of unit length
    Vec turn;     // how the tangent changes, over the length of the curve
    double speed;
  };

  static std::optional<Place> Evaluate(KernelTag curve, double parameter) {
    std::vector<Vec> values;
    if (!BXUtils().CurveEvaluate(curve, parameter, 2, values)) return {};
    const double speed = values[1].Length();
    // Without speed there is no tangent to divide out, and the search from this start gives up.
    if (speed == 0) return {};
    const Vec tangent = values[1] / speed;
    // Only the part across the tangent bends the curve. On a circle of radius 2, run through by
    // its angle, both derivatives have length 2, and 2 / 4 gives the curvature 1/2.
    const Vec across = values[2] - tangent * DotProduct(tangent, values[2]);
    return Place{values[0], tangent, across / (speed * speed), speed};
  }

  // Lengths along both curves that bring positions and tangents together, as far as two lengths can. Angles count at
  // the radius of the sharper curve.
  static std::pair<double, double> GetStep(const Place& a, const Place& b) {
    // One step of least squares over the gap and the angle. The radius turns the angle into a
    // length so that the two can be added; two straight curves use 1. For straight curves along x
    // and y with a gap of (3, 4, 0) the system gives -3 and 4, which closes the gap at once.
    const double curvature = std::max(a.turn.Length(), b.turn.Length());
    const double radius = curvature > 0 ? 1 / curvature : 1;
    const Vec gap = a.position - b.position;
    const Vec angle = radius * CrossProduct(a.tangent, b.tangent);
    const Vec alongFirst = radius * CrossProduct(a.turn, b.tangent);
    const Vec alongSecond = radius * CrossProduct(a.tangent, b.turn);
    const double aa = 1 + alongFirst.SquaredLength();
    const double bb = 1 + alongSecond.SquaredLength();
    const double ab = DotProduct(alongFirst, alongSecond) - DotProduct(a.tangent, b.tangent);
    const double restOfA = -DotProduct(a.tangent, gap) - DotProduct(alongFirst, angle);
    const double restOfB = DotProduct(b.tangent, gap) - DotProduct(alongSecond, angle);
    // For two parallel lines this is 1 * 1 - 1 * 1 = 0: moving both together changes nothing, so
    // no single step is best.
    const double determinant = aa * bb - ab * ab;
    if (determinant < AngularTolerance) return {0, 0};  // they run side by side
    return {(restOfA * bb - restOfB * ab) / determinant, (restOfB * aa - restOfA * ab) / determinant};
  }

  const KernelTag first_;
  const KernelTag second_;
};

}  // namespace

RelationQuery::Answer RelationQuery::DoTangentIsSatisfiedQuery(const GeometryData& first, const GeometryData& second,
                                                               const std::vector<HelpData>* help) {
  const DimSysGType a = first.GetEffectiveKind();
  const DimSysGType b = second.GetEffectiveKind();
  // Points have no tangency, and lines and planes have no curvature to touch with, so such pairs
  // get no value instead of false.
  if (a == DimSysGTypePoint || b == DimSysGTypePoint || (IsLineOrPlane(a) && IsLineOrPlane(b))) return {};
  // Help may name a place where they do not touch.
  if (const Answer answer = TellAtOnce(first, second); answer && (!help || !*answer)) return answer;
  return DoSolverTangentTest(first, second, help, DimSysDimensionToGeometry);
}

RelationQuery::Answer RelationQuery::DoTangentIsSatisfiedQuery(const RefDefPair& first, const RefDefPair& second) {
  return DoTangentIsSatisfiedQuery(GeometryData(first), GeometryData(second));
}

// The library chooses the side on which they touch when it gets the bond.
RelationQuery::Answer RelationQuery::DoSolverTangentTest(const GeometryData& first, const GeometryData& second,
                                                         const std::vector<HelpData>* help,
                                                         DimSysDimensionTo component) {
  GeometryBase* const geometries[] = {PutInPlace(first, Place::First), PutInPlace(second, Place::Second)};
  if (!geometries[0] || !geometries[1]) return {};
  TypedBond& bond = GetOrMakeBond(DimSysDTypeTangent, {geometries[0], geometries[1]});
  // Left in the model, the bond would keep the side chosen for the last question. Taking it out
  // lets IsSatisfied add it anew, after help and components are set.
  bond.RemoveFromQuaSen();
  HelpDataMap helpData;
  // Help, when given, needs an entry for each of the two geometries, as at() throws otherwise. The
  // component is set each time because one bond serves questions about the surfaces and about the
  // centre circles of two tori.
  for (int i = 0; i < 2; ++i) {
    if (help && help->at(i).type != QOR::ReferenceHelpDataTypeNone) helpData[geometries[i]] = help->at(i);
    bond.SetDimToComponentForGeom(i, component);
  }
  // Passed on even when empty, since the bond is kept and may have had help in an earlier
  // question.
  bond.SetHelpData(helpData, true);
  return IsSatisfied(bond);
}

std::vector<Vec> RelationQuery::FindTangentPositions(int first, int second, const std::vector<Vec>& firstStarts,
                                                     const std::vector<Vec>& secondStarts) {
  BXUtils kernel;
  const ContactSearch search(kernel.EntityGetGeometry(first), kernel.EntityGetGeometry(second));
  std::vector<Vec> found;
  // Starts are paired by index and the surplus of the longer list is ignored: three and two starts
  // make two searches.
  for (std::size_t i = 0; i < std::min(firstStarts.size(), secondStarts.size()); ++i) {
    const std::optional<Vec> contact = search.FindNear(firstStarts[i], secondStarts[i]);
    // This dereferences the contact, so it may run only after the check for one in the next
    // statement.
    const auto isSame = [&](const Vec& other) { return ArePositionsCoincident(*contact, other); };
    if (contact && std::ranges::none_of(found, isSame)) found.push_back(*contact);
  }
  return found;
}

}  // namespace VOVERAD019
