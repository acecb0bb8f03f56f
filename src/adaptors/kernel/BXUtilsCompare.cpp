/*
 * Decides whether two bodies, or two geometries, are the same within tolerances. DebugBodyCompare
 * lets the kernel list its differences, has BodyDifferencesAreSmall sort real ones from harmless
 * ones, then compares the free curves if asked, and for wire bodies ends with a match by
 * BodyCompareContext. A later stage can turn the answer to unequal but not back. For unequal
 * bodies a report is written if the caller wants diagnostics.
 */
#include <cmath>

#include "adaptors/CallJournal.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/BodyCompareContext.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/KernelResults.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"

namespace VOVERAD019 {

namespace {

// NoneSoFar means that the pairs seen were harmless but the kernel may have more.
enum Judgement { RealDifference, NoDifference, NoneSoFar };

struct KernelComparison : ReleaseStructureTemplate<BX_DEBUG_BODY_compare_r_s> {
  KernelComparison() : ReleaseStructureTemplate(BX_DEBUG_BODY_compare_r_f) {}
};

}  // namespace

bool BXUtils::DebugBodyCompare(QOR::Version version, const QORBody& first, const QORBody& second, bool writeDiagnostics,
                               const std::string* reportFile, double tolerance, bool compareCurves, bool exactCurves,
                               bool exactEdges, Differences* differences) {
  if (differences) differences->clear();
  if (!QORBody::BodyTypesComparable(first, second)) return false;

  // The kernel stops at so many pairs; when all of those are harmless it is asked for more.
  bool isEqual = true;
  Differences found;
  // For example, 10 harmless pairs out of 10 lead to a second round, and 13 out of 20 then settle
  // it. If even 30 pairs are all harmless, the bodies count as equal.
  for (const int maxPairs : {10, 20, 30}) {
    found.clear();
    KernelComparison answer;
    QOR::ResultType result = QOR::ResultTypeSuccess;
    QORBody::CompareBodiesWithConstruction(version, first, second, maxPairs, answer.held, &result);
    const bool hasRun = answer.held.outcome == BX::CompareOutcome::Ran;
    isEqual = result == QOR::ResultTypeSuccess && hasRun;
    if (!hasRun || answer.held.verdict == BX::CompareVerdict::Same) break;
    const int judgement = BodyDifferencesAreSmall(answer.held, maxPairs, tolerance, &found);
    isEqual = isEqual && judgement != RealDifference;
    if (judgement != NoneSoFar) break;
  }
  if (compareCurves) {
    const Differences ofCurves = FindFreeGeometryDifferences(version, first, second, exactCurves);
    if (isEqual) found.clear();
    found.insert(found.end(), ofCurves.begin(), ofCurves.end());
    isEqual = isEqual && ofCurves.empty();
  }

  if (!isEqual) {
    if (differences) *differences = std::move(found);
    if (writeDiagnostics && reportFile) {
      QORBody::TransmitBodiesToFile(version, {first, second}, GetJournalPrefix() + "DebugBodyCompare_bodies.x_t");
      DebugReportStart(*reportFile, false);
      KernelComparison answer;
      // Repeated between start and stop of the report with a limit far above 30 pairs; the answer
      // itself is not used.
      QORBody::CompareKernelBodies(version, first, second, 9999, answer.held);
      if (compareCurves) QORBody::CompareFreeGeometries(version, first, second, exactCurves);
      DebugReportStop();
    }
    return false;
  }
  // For a wire body the kernel's yes is not enough; the match below decides.
  if (!first.IsWireBody()) return true;
  return BodyCompareContext(*this, version, exactEdges, tolerance).Match(first, second, differences);
}

int BXUtils::BodyDifferencesAreSmall(const BX_DEBUG_BODY_compare_r_s& answer, int maxPairs, double tolerance,
                                     Differences* differences) {
  if (differences) differences->clear();
  constexpr double kSmall = 1e-6;
  constexpr int kNeverReal[] = {21949, 21959};
  if (answer.verdict == BX::CompareVerdict::Same) return NoDifference;
  // Different, yet without a pair to examine, cannot be excused.
  if (answer.pairCount == 0) return RealDifference;

  const auto isSmall = [&](const BX_COMPARE_difference_s& difference) {
    if (difference.type == kNeverReal[0] || difference.type == kNeverReal[1]) return true;
    switch (difference.type) {
      case BX::Difference::Surfaces:
        // Between the tolerance and 1e-6 only surfaces that are not analytic pass: with tolerance
        // 1e-8, a difference of 5e-7 is small for a B-surface but real for a plane.
        return difference.value < tolerance ||
               (difference.value <= kSmall && !GeometryIsAnalyticSurface(difference.entity));
      case BX::Difference::Curves:
      case BX::Difference::Points:
        return difference.value < tolerance || difference.value <= kSmall;
      case BX::Difference::Analytic:
        return difference.value <= kSmall;
      case BX::Difference::Precisions:
        // A value of 1e-5 with a value2 of 8e-6 is harmless; a value2 of 2e-5 is not.
        return difference.value2 <= difference.value || difference.value2 <= kSmall;
      default:
        return false;
    }
  };
  bool anyReal = false;
  for (int i = 0; i < answer.pairCount; ++i) {
    const BX_COMPARE_pair_s& pair = answer.pairs[i];
    bool isReal = false;
    for (int j = 0; j < pair.count; ++j) {
      const BX_COMPARE_difference_s& difference = pair.differences[j];
      if (isSmall(difference)) continue;
      // Without a list to fill, the first real difference settles it; with one, all pairs are gone
      // through. So differences is not null wherever isReal is true.
      if (!differences) return RealDifference;
      differences->emplace_back(difference.entity, difference.entity2);
      isReal = true;
    }
    if (isReal) differences->emplace_back(pair.entities[0], pair.entities[1]);
    anyReal |= isReal;
  }
  if (anyReal) return RealDifference;
  // A full list may have been cut off: 10 pairs of 10 leave the matter open, 7 of 10 do not.
  return answer.pairCount == maxPairs ? NoneSoFar : NoDifference;
}

bool BXUtils::GeometriesAreEqual(KernelTag first, KernelTag second, bool exact) {
  GeometryDefinition a;
  GeometryDefinition b;
  const EntityClass entityClass = EntityGetGeometryDefinition(first, &a.geometry);
  if (entityClass != EntityGetGeometryDefinition(second, &b.geometry)) return false;
  if (!exact) return GeometryIsCoincident(a.geometry, b.geometry);
  // Neither entity has geometry here, so nothing can differ.
  if (entityClass == EntityClass::None) return true;
  // B-curves are compared by their whole definition, labelled data included, and not by the fields
  // below.
  if (entityClass == EntityClass::Bcurve) return BcurvesAreEqual(a.geometry, b.geometry);

  EntityGetGeometryDefinition(first, a);
  EntityGetGeometryDefinition(second, b);
  const auto areNear = [](double x, double y) { return std::abs(x - y) < LinearTolerance; };
  return areNear(a.position.x, b.position.x) && areNear(a.position.y, b.position.y) &&
         areNear(a.position.z, b.position.z) && AreDirsEqual(a.axis, b.axis) && areNear(a.radius, b.radius) &&
         std::abs(a.halfAngle - b.halfAngle) < AngularTolerance;
}

}  // namespace VOVERAD019
