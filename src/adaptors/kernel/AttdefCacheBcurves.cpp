/*
 * Stores the definition of a B-curve in the integer and double fields of its label and restores
 * it, and reads labelled conics back. The writer flattens each section into two parallel lists,
 * and the reader consumes them with two cursors, so both sides must go through the sections in the
 * same order. For a conic only rho comes from the label; its points are taken from the kernel
 * curve.
 */
#include <iterator>

#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/BcurveForm.h"
#include "common/StringHelpers.h"
#include "geometry/BcurveDef.h"

// Labelled B-curves: exact conics, and curves through points with conditions on their derivatives.
namespace VOVERAD019 {

namespace {

// A label's two lists, written one section after the other.
class SectionWriter {
 public:
  // Holds the size of each section and the indices of conditions, while the coordinates and plain
  // values go to the doubles. The list {0, 1} followed by a map from 1 to v gives the integers 2,
  // 1, 1 and the doubles 0, 1, v.x, v.y, v.z.
  std::vector<int> integers;
  std::vector<double> doubles;

  void Add(double value) { doubles.push_back(value); }
  void Add(const Vec& v) { doubles.insert(doubles.end(), {v.x, v.y, v.z}); }

  template <class Value>
  void AddAll(const std::vector<Value>& values) {
    integers.push_back(static_cast<int>(values.size()));
    for (const Value& value : values) Add(value);
  }

  template <class Value>
  void AddAll(const std::map<int, Value>& conditions) {
    integers.push_back(static_cast<int>(conditions.size()));
    for (const auto& [index, value] : conditions) {
      integers.push_back(index);
      Add(value);
    }
  }
};

// Reads them back. What is missing at the end of the lists counts as empty.
class SectionReader {
 public:
  // Keeps iterators into both lists, so the caller's vectors must outlive the reader and stay
  // unchanged.
  SectionReader(const std::vector<int>& integers, const std::vector<double>& doubles)
      : integer_(integers.begin()),
        lastInteger_(integers.end()),
        double_(doubles.begin()),
        lastDouble_(doubles.end()) {}

  void Read(std::vector<double>& values) {
    values.clear();
    // The count comes from the label, so the doubles that are left are checked before each step; a
    // list cut short yields fewer values instead of a read past its end.
    for (int left = NextInteger(); left > 0 && Has(1); --left) values.push_back(*double_++);
  }

  void Read(std::vector<Vec>& values) {
    values.clear();
    for (int left = NextInteger(); left > 0 && Has(3); --left) values.push_back(NextVec());
  }

  template <class Value>
  void Read(std::map<int, Value>& conditions) {
    constexpr int kDoubles = std::is_same_v<Value, double> ? 1 : 3;
    // A condition needs its index and all of its doubles. If either has run out, the section ends
    // there.
    for (int left = NextInteger(); left > 0 && integer_ != lastInteger_ && Has(kDoubles); --left) {
      const int index = NextInteger();
      if constexpr (kDoubles == 1) {
        conditions[index] = *double_++;
      } else {
        conditions[index] = Value(NextVec());
      }
    }
  }

 private:
  // Gives 0 at the end of the list, which makes a section that was not written an empty one.
  int NextInteger() { return integer_ == lastInteger_ ? 0 : *integer_++; }
  bool Has(int doubles) const { return lastDouble_ - double_ >= doubles; }
  // Needs three doubles ahead; the callers ask Has first.
  Vec NextVec() {
    const Vec v = {double_[0], double_[1], double_[2]};
    double_ += 3;
    return v;
  }

  std::vector<int>::const_iterator integer_, lastInteger_;
  std::vector<double>::const_iterator double_, lastDouble_;
};

}  // namespace

bool AttdefCache::BcurveSetLabelledData(KernelTag curve, const BcurveDef& definition) {
  SectionWriter sections;
  // This order is the stored format. BcurveGetLabelledData must read the sections in the same
  // sequence, for nothing in the lists names them.
  sections.AddAll(definition.interpolationParameters);
  sections.AddAll(definition.interpolationPoints);
  sections.AddAll(definition.firstDerivativeDirections);
  sections.AddAll(definition.firstDerivativeMagnitudes);
  sections.AddAll(definition.secondDerivatives);
  const KernelTag attrib = GetOrMakeAttrib(BcurveData, curve);
  return bx_.AttribSetInts(attrib, kIntegersField, sections.integers) &&
         bx_.AttribSetDoubles(attrib, kDoublesField, sections.doubles);
}

bool AttdefCache::BcurveGetLabelledData(KernelTag curve, BcurveDef& definition) {
  const KernelTag attrib = GetBcurveDataAttrib(curve);
  std::vector<int> integers;
  std::vector<double> doubles;
  if (attrib == 0 || !bx_.AttribGetInts(attrib, kIntegersField, integers) ||
      !bx_.AttribGetDoubles(attrib, kDoublesField, doubles)) {
    return false;
  }
  SectionReader sections(integers, doubles);
  sections.Read(definition.interpolationParameters);
  sections.Read(definition.interpolationPoints);
  sections.Read(definition.firstDerivativeDirections);
  sections.Read(definition.firstDerivativeMagnitudes);
  sections.Read(definition.secondDerivatives);
  return true;
}

bool AttdefCache::ConicGetLabelledData(KernelTag curve, std::vector<Vec>* points, double* rho, std::string* text) {
  const KernelTag attrib = GetConicDataAttrib(curve);
  std::vector<double> label;
  BcurveForm form;
  // Three vertices of four doubles are required, since the loop below fills exactly three points
  // and divides by a fourth coordinate.
  if (attrib == 0 || !bx_.AttribGetDoubles(attrib, kDoublesField, label) || label.empty() ||
      BX_BCURVE_ask(curve, &form) != BX::Error::Ok || form.vertexCount != 3 || form.vertexDim != 4) {
    return false;
  }
  Vec found[3];
  for (int i = 0; i < 3; ++i) {
    const double* vertex = form.vertices + 4 * i;
    // The vertices are homogeneous, so the weight is divided out: (2, 4, 0, 2) stands for the
    // point (1, 2, 0).
    found[i] = Vec{vertex[0], vertex[1], vertex[2]} / vertex[3];
  }
  if (points) points->assign(std::begin(found), std::end(found));
  if (rho) *rho = label.front();
  if (text) {
    std::string line;
    *text += "    Labelled conic data: true\n";
    const char* const labels[] = {"Start point", "Control point", "End point"};
    for (int i = 0; i < 3; ++i) {
      *text += FormatString(line, "    %s:    (%.16g, %.16g, %.16g\n", labels[i], found[i].x, found[i].y, found[i].z);
    }
    *text += FormatString(line, "    Rho:    %.16g\n", label.front());
  }
  return true;
}

}  // namespace VOVERAD019
