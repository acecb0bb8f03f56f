/*
 * Converts B-curves between the kernel's form and BcurveDef. The kernel keeps points multiplied by
 * their weights and distinct knots with multiplicities; here points are plain and knots are
 * written out in full.
 */
#include <algorithm>

#include "adaptors/kernel/KernelAsk.h"
#include "geometry/BcurveDef.h"

// The kernel's form of a B-curve, read and written.

namespace VOVERAD019 {

bool BcurveDef::SetFromStandardForm(const BX_BCURVE_sf_s& sf, const double* range) {
  degree = sf.degree;
  isRational = sf.rational == 1;
  isPeriodic = sf.periodic == 1;
  isClosed = sf.closed == 1;
  form = sf.form;
  knotType = sf.knotType;
  selfIntersection = sf.selfIntersection;

  controlPoints.clear();
  weights.clear();
  // A rational vertex carries its weight last, so dimension 3 leaves two coordinates and z stays
  // 0.
  const int coordinates = std::min(isRational ? sf.vertexDim - 1 : sf.vertexDim, 3);
  for (int i = 0; i < sf.vertexCount; ++i) {
    const double* vertex = sf.vertices + i * sf.vertexDim;
    double p[3] = {};
    std::copy_n(vertex, coordinates, p);
    const double weight = isRational ? vertex[sf.vertexDim - 1] : 1;
    // A vertex (2, 4, 0, 2) becomes the point (1, 2, 0) with weight 2.
    controlPoints.push_back(Vec{p[0], p[1], p[2]} / weight);
    if (isRational) weights.push_back(weight);
  }

  knots.clear();
  for (int i = 0; i < sf.knotCount; ++i) knots.insert(knots.end(), sf.multiplicities[i], sf.knots[i]);

  const std::size_t inside = isPeriodic ? 0 : degree;  // knots before the range begins
  if (range) {
    start = range[0];
    end = range[1];
  } else if (knots.size() > 2 * inside) {
    // For degree 3 and knots 0, 0, 0, 0, 1, 1, 1, 1 this takes knots[3] = 0 and knots[4] = 1.
    start = knots[inside];
    end = knots[knots.size() - 1 - inside];
  }
  return IsValid();
}

// The three arrays are kernel memory that passes to the caller; a BcurveForm frees them at its
// end.
void BcurveDef::GetStandardForm(BX_BCURVE_sf_s& sf) const {
  sf.degree = degree;
  sf.vertexCount = int(controlPoints.size());
  sf.vertexDim = isRational ? 4 : 3;
  sf.rational = isRational;
  sf.periodic = isPeriodic;
  sf.closed = isClosed;
  sf.form = form;
  sf.knotType = knotType;
  sf.selfIntersection = selfIntersection;

  sf.vertices = AllocateInKernel<double>(controlPoints.size() * sf.vertexDim);
  double* out = sf.vertices;
  for (std::size_t i = 0; i < controlPoints.size(); ++i) {
    const double weight = isRational ? weights[i] : 1;
    const Vec p = weight * controlPoints[i];
    for (const double value : {p.x, p.y, p.z}) *out++ = value;
    if (isRational) *out++ = weight;
  }

  // Only exactly equal knots are counted together, and the map puts them in ascending order.
  std::map<double, int> multiplicities;
  for (const double knot : knots) ++multiplicities[knot];
  sf.knotCount = int(multiplicities.size());
  sf.knots = AllocateInKernel<double>(multiplicities.size());
  sf.multiplicities = AllocateInKernel<int>(multiplicities.size());
  int i = 0;
  for (const auto& [knot, multiplicity] : multiplicities) {
    sf.knots[i] = knot;
    sf.multiplicities[i++] = multiplicity;
  }
}

}  // namespace VOVERAD019
