/*
 * Labels kernel entities with attributes and shifts parameters for ellipses whose radii are
 * swapped. Readers go through Find, which only looks a definition up, while writers go through
 * Make, which creates it when the session has none; both share the tags kept in attdefs_. The
 * setters then fill the integer and double fields of the attribute that GetOrMakeAttrib returns.
 * The parameter conversions ask IsSwappedEllipse first and leave other curves untouched.
 */
#include "adaptors/kernel/AttdefCache.h"

#include <cmath>
#include <numbers>
#include <span>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

namespace {

struct LabelDefinition {
  const char* name;
  std::span<const int> owners;
};

constexpr int kCurveOwners[] = {BX_CLASS_curve, BX_CLASS_edge, BX_CLASS_point, BX_CLASS_vertex, BX_CLASS_body};
constexpr int kGroupOwners[] = {BX_CLASS_group};
// Groups are included because ZeroLengthEdgeGroupCreate puts this label on the group, not on its
// members.
constexpr int kZeroLengthEdgeOwners[] = {BX_CLASS_curve, BX_CLASS_edge, BX_CLASS_group};

// In the order of AttdefCache::Label. Names and fields are read back from stored models.
constexpr LabelDefinition kLabels[] = {
    {"VARNEXA/QOR_ELLIPSEDATA", kCurveOwners},
    {"VARNEXA/QOR_CONICDATA", kCurveOwners},
    {"VARNEXA/QOR_OFFSETCURVEDATA", kCurveOwners},
    {"VARNEXA/QOR_BCURVEDATA", kCurveOwners},
    {"VARNEXA/QOR_OFFSETCURVEGROUP", kGroupOwners},
    {"VARNEXA/QOR_CIRCLEDATA", kCurveOwners},
    {"VARNEXA/QOR_ZEROLENGTHEDGE_GROUP", kZeroLengthEdgeOwners},
};

constexpr double kTurn = 2 * std::numbers::pi;

// fmod keeps the sign of its argument, so a negative rest is lifted by one turn: -pi/2 becomes
// 3pi/2, and 5pi/2 becomes pi/2.
double WrapAngle(double angle) {
  const double rest = std::fmod(angle, kTurn);
  return rest < 0 ? rest + kTurn : rest;
}

// Only the low end is wrapped; the high end follows from the width. Wrapping both could reverse
// the interval: [pi, 2pi] plus a quarter turn must give [3pi/2, 5pi/2], not [3pi/2, pi/2].
void TurnInterval(Interval& interval, void (*turn)(double&)) {
  const double width = interval.Width();
  turn(interval.low);
  interval.high = interval.low + width;
}

}  // namespace

KernelTag AttdefCache::Find(Label label) {
  KernelTag& attdef = attdefs_[label];
  // A tag of 0 is not remembered as an answer, so the search is repeated on the next call until a
  // definition turns up.
  if (attdef == 0) BX_ATTDEF_find(kLabels[label].name, &attdef);
  return attdef;
}

KernelTag AttdefCache::Make(Label label) {
  if (Find(label) == 0) {
    const auto& [name, owners] = kLabels[label];
    // The order of the fields must match kVersionField to kTextField, which address them by
    // position.
    attdefs_[label] = bx_.AttdefCreate({.name = name,
                                        .attributeClass = BX::AttributeClass::Standard,
                                        .ownerClasses = {owners.begin(), owners.end()},
                                        .fields = {{"version", BX::FieldType::Ints},
                                                   {"integers", BX::FieldType::Ints},
                                                   {"doubles", BX::FieldType::Doubles},
                                                   {"strings", BX::FieldType::String}}});
  }
  return attdefs_[label];
}

KernelTag AttdefCache::GetAttrib(Label label, KernelTag entity) {
  const KernelTag attdef = Find(label);
  return attdef ? bx_.EntityGetFirstAttrib(entity, attdef) : 0;
}

KernelTag AttdefCache::GetOrMakeAttrib(Label label, KernelTag entity) {
  const KernelTag attdef = Make(label);
  KernelTag attrib = bx_.EntityGetFirstAttrib(entity, attdef);
  // The version goes only into an attribute created here; one that is already present keeps its
  // own.
  if (attrib == 0 && bx_.AttribCreateEmpty(entity, attdef, attrib) && label != OffsetCurveGroup) {
    bx_.AttribSetInts(attrib, kVersionField, {1});
  }
  return attrib;
}

bool AttdefCache::EntityHasLabelledData(KernelTag entity) {
  return GetConicDataAttrib(entity) || GetEllipseDataAttrib(entity) || GetBcurveDataAttrib(entity) ||
         GetOffsetCurveDataAttrib(entity) || GetCircleDataAttrib(entity);
}

bool AttdefCache::IsSwappedEllipse(KernelTag curve) {
  // Both conditions count: the label alone does not make a curve an ellipse, and an ellipse
  // without the label has the kernel's parameters.
  return GetEllipseDataAttrib(curve) && bx_.EntityAskKernelClass(curve) == BX_CLASS_ellipse;
}

bool AttdefCache::CircleSetLabelledData(KernelTag circle, double radius) {
  bx_.AttribSetDoubles(GetOrMakeAttrib(CircleData, circle), kDoublesField, {radius});
  return true;
}

bool AttdefCache::EllipseSetLabelledData(KernelTag ellipse) {
  bx_.AttribSetInts(GetOrMakeAttrib(EllipseData, ellipse), kIntegersField, {1});
  return true;
}

bool AttdefCache::ConicSetLabelledData(KernelTag curve, double rho) {
  bx_.AttribSetDoubles(GetOrMakeAttrib(ConicData, curve), kDoublesField, {rho});
  return true;
}

void AttdefCache::OffsetCurveSetData(KernelTag curve, double distance, int side, bool approximate) {
  const KernelTag attrib = GetOrMakeAttrib(OffsetCurveDataLabel, curve);
  // The side is reduced to 0 or 1. OffsetCurveGetAttribData reads the two integers back by these
  // positions.
  bx_.AttribSetInts(attrib, kIntegersField, {side != 0, approximate});
  bx_.AttribSetDoubles(attrib, kDoublesField, {distance});
}

bool AttdefCache::CurveParamToKernel(KernelTag curve, double& parameter) {
  // False means that the parameter needed no change, not that something failed.
  if (!IsSwappedEllipse(curve)) return false;
  AngleSubtractQuarterTurn(parameter);
  return true;
}

bool AttdefCache::CurveParamFromKernel(KernelTag curve, double& parameter) {
  if (!IsSwappedEllipse(curve)) return false;
  AngleAddQuarterTurn(parameter);
  return true;
}

void AttdefCache::CurveParamsFromKernel(KernelTag curve, std::vector<double>& parameters) {
  if (!IsSwappedEllipse(curve)) return;
  for (double& parameter : parameters) AngleAddQuarterTurn(parameter);
}

// A whole turn begins where it is asked to, for an edge has its vertex there.
void AttdefCache::CurveIntervalToKernel(KernelTag curve, Interval& interval) {
  if (IsSwappedEllipse(curve)) TurnInterval(interval, AngleSubtractQuarterTurn);
}

void AttdefCache::CurveIntervalFromKernel(KernelTag curve, Interval& interval) {
  if (!IsSwappedEllipse(curve)) return;
  if (IsEqualAngular(interval.Width(), kTurn)) {
    // A whole turn starts at 0 again, whatever low end the kernel gave.
    interval = {0, kTurn};
  } else {
    TurnInterval(interval, AngleAddQuarterTurn);
  }
}

void AttdefCache::AngleAddQuarterTurn(double& angle) { angle = WrapAngle(angle + kTurn / 4); }

void AttdefCache::AngleSubtractQuarterTurn(double& angle) { angle = WrapAngle(angle - kTurn / 4); }

}  // namespace VOVERAD019
