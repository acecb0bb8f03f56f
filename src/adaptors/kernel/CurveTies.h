#pragma once

#include <utility>
#include <vector>

#include "adaptors/kernel/KernelTag.h"

namespace VOVERAD019 {

class BXUtils;
class QORBody;
struct OffsetCurveGroupRecord;

// Keeps together what the unit has tied in a body, while a kernel call takes edges out of it or deletes them: edges of
// no length with the curves that stand for theirs, and offset curves with their bases. The kernel drops a tie as soon
// as its ends lie in different bodies. At the end of the block a curve follows its edge, and what lies in one body is
// tied again.
class CurveTies {
 public:
  CurveTies(BXUtils& bx, const QORBody& body);
  ~CurveTies();
  CurveTies(const CurveTies&) = delete;
  CurveTies& operator=(const CurveTies&) = delete;

 private:
  void RestoreStandIn(KernelTag edge, KernelTag curve);
  void RestoreOffsetCurve(const OffsetCurveGroupRecord& record);

  BXUtils& bx_;
  std::vector<std::pair<KernelTag, KernelTag>> standIns_;  // each edge of no length, with its curve
  std::vector<OffsetCurveGroupRecord> offsetCurves_;
};

// A free geometry goes to another body of the partition with its label, but without its ties.
bool MoveGeometryAlone(BXUtils& bx, KernelTag geometry, const QORBody& from, const QORBody& to);

}  // namespace VOVERAD019
