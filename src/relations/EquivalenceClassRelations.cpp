/*
 * Decides whether a relation of a given type may stand between ends of which some are equivalence
 * classes. The helpers test the class types of the ends against a short list, and the switch joins
 * those tests with the number of ends that each relation type needs. An end without a type is no
 * class, and the helpers let it pass, so that the rules restrict classes alone.
 */
#include <algorithm>

#include "host/Enums.h"
#include "relations/EquivalenceClass.h"

// Which relations can hold between classes.

namespace VOVERAD019 {
namespace {

using Ends = std::vector<EquivalenceClass::RelationEnd>;
using Types = std::initializer_list<QOR::EquivalenceClassType>;

// An end that is no class is in none of the lists, whatever they hold.
bool IsOneOf(const EquivalenceClass::RelationEnd& end, Types types) {
  return end.type && std::ranges::find(types, *end.type) != types.end();
}

bool HasNone(const Ends& ends, Types types) {
  return std::ranges::none_of(ends, [types](const auto& end) { return IsOneOf(end, types); });
}

// Ends that are no class may be anything.
bool HasOnly(const Ends& ends, Types types) {
  return std::ranges::all_of(ends, [types](const auto& end) { return !end.type || IsOneOf(end, types); });
}

}  // namespace

// The order of the ends matters where a case looks at a position, as directed distance and
// symmetric do.
bool EquivalenceClass::IsRelationTypeValidBetweenClasses(QOR::RelationType type, const std::vector<RelationEnd>& ends) {
  // Without a class there is nothing to judge here, not even the number of ends.
  const auto classCount = std::ranges::count_if(ends, [](const RelationEnd& end) { return end.type.has_value(); });
  if (classCount == 0) return true;

  constexpr QOR::EquivalenceClassType identical = QOR::EquivalenceClassTypeIdentical;
  constexpr QOR::EquivalenceClassType sameCentre = QOR::EquivalenceClassTypeSameCentre;
  constexpr QOR::EquivalenceClassType sameDirection = QOR::EquivalenceClassTypeSameDirection;
  constexpr QOR::EquivalenceClassType sameShape = QOR::EquivalenceClassTypeSameShape;
  switch (type) {
    case QOR::RelationTypeDistance:
      return ends.size() == 2 && HasNone(ends, {sameDirection, sameShape});
    case QOR::RelationTypeDirectedDistance:
      // The third end must be no class, while the first two follow the rule for a plain distance.
      return ends.size() == 3 && !ends[2].type && HasNone(ends, {sameDirection, sameShape});
    case QOR::RelationTypeAngle:
    case QOR::RelationTypePlanarAngle:
    case QOR::RelationTypeSimilar:
    case QOR::RelationTypeConcentric:
    case QOR::RelationTypeCoPlanar:
    case QOR::RelationTypeCoPlaxis:
      return false;
    case QOR::RelationTypeHalfAngle:
    case QOR::RelationTypeRadius:
    case QOR::RelationTypeMinorRadius:
      return ends.size() == 1 && HasOnly(ends, {identical});
    case QOR::RelationTypeEqualRadius:
    case QOR::RelationTypeTangent:
      return ends.size() == 2 && HasOnly(ends, {identical});
    case QOR::RelationTypeParallel:
      // Exactly one end may be a class: two classes give false.
      return classCount == 1;
    case QOR::RelationTypePerpendicular:
      return ends.size() == 2 && HasNone(ends, {sameCentre, sameShape});
    case QOR::RelationTypeCoincident: {
      if (ends.size() != 2 || !HasNone(ends, {sameDirection, sameShape})) return false;
      // Two identical classes of equal geometry are refused, while an identical class against a
      // sameCentre one passes.
      const bool isOneKind = ends[0].type == ends[1].type && ends[0].geometry == ends[1].geometry;
      return !isOneKind;
    }
    case QOR::RelationTypeSymmetric:
      // The third end is left out of the test, so a class of any type may stand there.
      return ends.size() == 3 && HasOnly({ends[0], ends[1]}, {identical});
    case QOR::RelationTypeMidPoint:
      return ends.size() == 3 && HasOnly(ends, {identical, sameCentre});
    case QOR::RelationTypeOffset:
      return ends.size() == 2 && HasOnly(ends, {identical, QOR::EquivalenceClassTypeSamePlane});
    case QOR::RelationTypeNormal:
      return ends.size() <= 2 && HasOnly(ends, {identical});
    case QOR::RelationTypeFixed:
    case QOR::RelationTypeRigid:
    case QOR::RelationTypeScalable:
    case QOR::RelationTypeLength:
    case QOR::RelationTypeEqualLength:
    case QOR::RelationTypeEqualDirection:
    case QOR::RelationTypeEqualCurvature:
      break;
  }
  // Types that break out of the switch, or have no case, set no limit.
  return true;
}

}  // namespace VOVERAD019
