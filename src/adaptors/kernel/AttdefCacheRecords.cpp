#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/Tolerances.h"

// Whole labels: read from one entity, written onto another, moved along with the geometry.
namespace VOVERAD019 {

namespace {

// What follows the counts in a B-curve's label, each as one run of numbers.
struct BcurveNumbers {
  size_t firstPosition = 0;
  size_t positionCount = 0;   // three doubles each
  size_t directionCount = 0;  // three doubles each
  size_t lengthCount = 0;
  size_t scaledVectorCount = 0;  // three doubles each

  size_t Total() const {
    return firstPosition + 3 * (positionCount + directionCount + scaledVectorCount) + lengthCount;
  }
};

BcurveNumbers ReadCounts(const std::vector<int>& integers) {
  size_t next = 0;
  const auto read = [&]() -> size_t { return next < integers.size() ? std::max(0, integers[next++]) : 0; };
  // The keys of the points that have the condition stand behind its count.
  const auto readWithKeys = [&] {
    const size_t count = read();
    next += count;
    return count;
  };
  BcurveNumbers numbers;
  numbers.firstPosition = read();
  numbers.positionCount = read();
  numbers.directionCount = readWithKeys();
  numbers.lengthCount = readWithKeys();
  numbers.scaledVectorCount = readWithKeys();
  return numbers;
}

Vec ReadVec(const double* values) { return {values[0], values[1], values[2]}; }

void WriteVec(const Vec& v, double* values) {
  values[0] = v.x;
  values[1] = v.y;
  values[2] = v.z;
}

}  // namespace

bool AttdefCache::LabelledDataRead(KernelTag curve, LabelledDataRecord& record) {
  bool succeeded = false;
  for (const Label label : {EllipseData, ConicData, BcurveData, OffsetCurveDataLabel, CircleData}) {
    const KernelTag attrib = GetAttrib(label, curve);
    if (attrib == 0) continue;
    record = {.attdef = attdefs_[label]};
    succeeded = bx_.AttribGetInts(attrib, kVersionField, record.version) &&
                bx_.AttribGetInts(attrib, kIntegersField, record.integers) &&
                bx_.AttribGetDoubles(attrib, kDoublesField, record.doubles) &&
                bx_.AttribGetString(attrib, kTextField, record.text);
  }
  return succeeded;
}

bool AttdefCache::LabelledDataWrite(KernelTag entity, const LabelledDataRecord& record) {
  KernelTag attrib = bx_.EntityGetFirstAttrib(entity, record.attdef);
  if (attrib == 0 && !bx_.AttribCreateEmpty(entity, record.attdef, attrib)) return false;
  return bx_.AttribSetInts(attrib, kVersionField, record.version) &&
         bx_.AttribSetInts(attrib, kIntegersField, record.integers) &&
         bx_.AttribSetDoubles(attrib, kDoublesField, record.doubles) &&
         BX_ATTRIB_set_string(attrib, kTextField, record.text.c_str()) == BX::Error::Ok;
}

bool AttdefCache::LabelledDataRemove(KernelTag entity) {
  bool found = false;
  for (const Label label : {EllipseData, ConicData, BcurveData, OffsetCurveDataLabel, CircleData}) {
    const KernelTag attrib = GetAttrib(label, entity);
    if (attrib == 0) continue;
    bx_.EntityDelete(attrib);
    found = true;
  }
  return found;
}

bool AttdefCache::TransformLabelledData(KernelTag curve, KernelTag transf) {
  TransformOffsetCurveData(curve, transf);
  const KernelTag attrib = GetBcurveDataAttrib(curve);
  if (attrib == 0) {
    const KernelTag circleAttrib = GetCircleDataAttrib(curve);
    if (circleAttrib == 0) return true;
    // A circle without radius that was scaled has one now. What only moves stays a point, however large the kernel's
    // circle is: that of a centre point has the radius of its arc.
    double scale = 0;
    bx_.TransfClassify(transf, scale);
    return IsEqualLinear(scale, 1) || bx_.EntityDelete(circleAttrib);
  }

  std::vector<int> integers;
  std::vector<double> doubles;
  if (!bx_.AttribGetInts(attrib, kIntegersField, integers) || !bx_.AttribGetDoubles(attrib, kDoublesField, doubles)) {
    return false;
  }
  const BcurveNumbers numbers = ReadCounts(integers);
  if (numbers.Total() > doubles.size()) return false;

  KernelMatrix matrix = Xform::Identity().ToKernelTransform();
  bx_.TransfGetMatrix(transf, matrix);
  const Xform motion(matrix);
  double scale = 0;
  bx_.TransfClassify(transf, scale);

  double* value = doubles.data() + numbers.firstPosition;
  for (size_t i = 0; i < numbers.positionCount; ++i, value += 3) {
    Vec position = ReadVec(value);
    bx_.VectorTransform(transf, position);
    WriteVec(position, value);
  }
  for (size_t i = 0; i < numbers.directionCount; ++i, value += 3) {
    WriteVec(motion.rotation * Dir(ReadVec(value)), value);
  }
  for (size_t i = 0; i < numbers.lengthCount; ++i, ++value) *value *= scale;
  for (size_t i = 0; i < numbers.scaledVectorCount; ++i, value += 3) {
    const Vec v = ReadVec(value);
    WriteVec(motion.rotation * Dir(v) * (v.Length() * scale), value);
  }
  return bx_.AttribSetDoubles(attrib, kDoublesField, doubles);
}

void AttdefCache::TransformOffsetCurveData(KernelTag curve, KernelTag transf) {
  OffsetCurveData data;
  KernelMatrix m;
  double scale = 0;
  if (!OffsetCurveGetAttribData(curve, data) || !bx_.TransfGetMatrix(transf, m) || !bx_.TransfClassify(transf, scale)) {
    return;
  }
  // Sides are told in the xy plane. Seen from above, a transform that turns it over swaps them.
  const bool swapsSides = m[0] * m[5] - m[1] * m[4] < 0;
  if (scale == 1 && !swapsSides) return;
  OffsetCurveSetData(curve, data.distance * scale, data.side != swapsSides, data.approximate);
}

}  // namespace VOVERAD019
