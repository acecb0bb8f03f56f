/*
 * Decides whether two bodies match. CompareKernelBodies compares two mesh bodies by counts and
 * vertex positions and sends any other pair to CompareBodiesWithConstruction, which asks the
 * kernel and then finds a partner for each construction body by calling CompareKernelBodies again.
 * Free geometry is compared separately, in order of identifier. The returned bool carries the
 * verdict; the optional result can be success even when that is false.
 */
#include <algorithm>
#include <map>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/BodyCompareContext.h"
#include "adaptors/kernel/KernelResults.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"

namespace VOVERAD019 {

namespace {

// The failure may itself be ResultTypeSuccess, for a mismatch that is not to be reported as an
// error.
bool Answer(bool match, QOR::ResultType failure, QOR::ResultType* result) {
  if (result) *result = match ? QOR::ResultTypeSuccess : failure;
  return match;
}

}  // namespace

// The first body picks the rule, so the order matters: a general body with faces may be compared
// with a solid, but a solid not with a general body.
bool QORBody::BodyTypesComparable(const QORBody& a, const QORBody& b) {
  if (a.IsSheetBody()) return b.IsSheetBody();
  if (a.IsSolidBody()) return b.IsSolidBody() && a.GetGeometryCategory() == b.GetGeometryCategory();
  return !a.IsWireBody() || a.GetType() == b.GetType();
}

bool QORBody::CompareKernelBodies(QOR::Version version, const QORBody& a, const QORBody& b, int maxPairs,
                                  BX_DEBUG_BODY_compare_r_s& answer, QOR::ResultType* result) {
  if (a.GetGeometryCategory() != BX::GeomCategory::Mesh || b.GetGeometryCategory() != BX::GeomCategory::Mesh) {
    return CompareBodiesWithConstruction(version, a, b, maxPairs, answer, result);
  }
  // The kernel is not asked about meshes, so the record is filled by hand and holds no list. It
  // says Same even when the match below fails; only the returned bool tells.
  answer = {BX::CompareOutcome::Ran, BX::CompareVerdict::Same, 0, nullptr};
  // The cheap counts come first. The vertices are tested both ways, since all of one mesh may lie
  // on a mere part of the other.
  const bool match = a.GetFaces(version).size() == b.GetFaces(version).size() &&
                     a.GetEdges(version).size() == b.GetEdges(version).size() && AllMeshVerticesLieOn(version, a, b) &&
                     AllMeshVerticesLieOn(version, b, a);
  return Answer(match, QOR::ResultTypeFailed, result);
}

bool QORBody::CompareBodiesWithConstruction(QOR::Version version, const QORBody& a, const QORBody& b, int maxPairs,
                                            BX_DEBUG_BODY_compare_r_s& answer, QOR::ResultType* result) {
  BX_DEBUG_BODY_compare_o_s options;
  options.maxPairs = maxPairs;
  if (BX_DEBUG_BODY_compare(a.tag_, b.tag_, &options, &answer) != BX::Error::Ok) {
    return Answer(false, QOR::ResultTypeFailed, result);
  }
  if (answer.outcome != BX::CompareOutcome::Ran) return Answer(false, QOR::ResultTypeSuccess, result);

  // Also when the bodies themselves differ: the caller may allow for more.
  const std::vector<QORBody> constructions = a.GetConstructionBodies(version);
  std::vector<QORBody> candidates = b.GetConstructionBodies(version);
  if (constructions.size() != candidates.size()) return Answer(false, QOR::ResultTypeFailed, result);
  for (const QORBody& construction : constructions) {
    const auto partner = std::ranges::find_if(candidates, [&](const QORBody& candidate) {
      // Each trial fills a record of its own, released at once, because the caller's answer must
      // still hold the main bodies' differences for the last step.
      ReleaseStructureTemplate<BX_DEBUG_BODY_compare_r_s> own(BX_DEBUG_BODY_compare_r_f);
      return CompareKernelBodies(version, construction, candidate, maxPairs, own.held);
    });
    if (partner == candidates.end()) return Answer(false, QOR::ResultTypeFailed, result);
    // A partner serves once. Constructions P, P against P, Q fail if P and Q differ: the first P
    // takes the only P, and the second finds just Q.
    candidates.erase(partner);
  }
  // Small differences between the main bodies still count as a match.
  return Answer(BXUtils().BodyDifferencesAreSmall(answer, maxPairs, 0) == 1, QOR::ResultTypeSuccess, result);
}

// Tests one direction only, and stops at the first vertex farther off than LinearTolerance.
// Without faces or mesh vertices there is nothing to refute, so it answers true.
bool QORBody::AllMeshVerticesLieOn(QOR::Version version, const QORBody& a, const QORBody& b) {
  BXUtils bx;
  for (const KernelTag face : a.GetFaces(version)) {
    std::vector<Vec> positions;
    bx.EntityGetMeshVertexPositions(bx.TopolGetGeometry(face), positions);
    for (const Vec& position : positions) {
      if (!bx.TopolIsWithinDistanceOfVector(b.tag_, position, LinearTolerance)) return false;
    }
  }
  return true;
}

bool QORBody::CompareFreeGeometries(QOR::Version version, const QORBody& a, const QORBody& b, bool sameIdentifiers) {
  return FindFreeGeometryDifferences(version, a, b, sameIdentifiers).empty();
}

BodyCompareContext::Differences FindFreeGeometryDifferences(QOR::Version version, const QORBody& a, const QORBody& b,
                                                            bool sameIdentifiers) {
  BXUtils bx;
  // A construction body may have one with the identifier of another.
  const auto byIdentifier = [&](const QORBody& body) {
    std::multimap<int, KernelTag> sorted;
    for (const KernelTag geometry : body.GetCurves(version)) sorted.emplace(bx.EntityGetIdentifier(geometry), geometry);
    return sorted;
  };
  const auto first = byIdentifier(a), second = byIdentifier(b);
  BodyCompareContext::Differences differences;
  // Both maps are sorted, so one pass suffices. With sameIdentifiers, 1, 2, 4 against 1, 4 pairs
  // the 1s, reports 2 alone, then pairs the 4s. Without it the pairs go by position: 1 with 1, 2
  // with 4, and the last 4 is left over.
  for (auto x = first.begin(), y = second.begin(); x != first.end() || y != second.end();) {
    const bool hasBoth = x != first.end() && y != second.end();
    if (hasBoth && (!sameIdentifiers || x->first == y->first)) {
      if (!bx.GeometriesAreEqual(x->second, y->second, sameIdentifiers)) differences.emplace_back(x->second, y->second);
      ++x, ++y;
    } else if (hasBoth ? x->first < y->first : x != first.end()) {
      // A 0 marks the side that has no counterpart.
      differences.emplace_back((x++)->second, 0);
    } else {
      differences.emplace_back(0, (y++)->second);
    }
  }
  return differences;
}

}  // namespace VOVERAD019
