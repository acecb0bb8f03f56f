#pragma once

#include <array>
#include <string>
#include <vector>

#include "adaptors/kernel/KernelTag.h"
#include "geometry/EntityClass.h"
#include "geometry/Interval.h"

namespace VOVERAD019 {

class BXUtils;
class Dir;
class QORBody;
struct BcurveDef;
struct GeometryDefinition;
struct LabelledDataRecord;
struct OffsetCurveData;
struct OffsetCurveGroupRecord;
struct Vec;
struct Xform;

// The labels with which the unit says what a kernel geometry stands for, and the attribute definitions behind them.
//
// The kernel cannot hold every curve as it is meant. A circle without radius, an ellipse with the smaller radius first,
// an exact conic, a B-curve through points and an offset curve are kernel circles, ellipses and B-curves with an
// attribute that keeps what the kernel's form loses. Two more attributes sit on groups of two: an offset curve and its
// base, and an edge of no length with the geometry that stands for its curve.
class AttdefCache {
 public:
  static constexpr int kBaseLabel = 1;  // of the members in an offset-curve group
  static constexpr int kOffsetLabel = 2;
  static constexpr double kZeroRadiusInKernel = 1e-6;  // of the circle that stands for one without radius

  explicit AttdefCache(BXUtils& owner) : bx_(owner) {}

  // Definitions. 0 when the session has none: then no entity carries the label.
  KernelTag FindEllipseDataAttdef() { return Find(EllipseData); }
  KernelTag FindConicDataAttdef() { return Find(ConicData); }
  KernelTag FindOffsetCurveDataAttdef() { return Find(OffsetCurveDataLabel); }
  KernelTag FindBcurveDataAttdef() { return Find(BcurveData); }
  KernelTag FindOffsetCurveGroupAttdef() { return Find(OffsetCurveGroup); }
  KernelTag FindCircleDataAttdef() { return Find(CircleData); }
  KernelTag FindZeroLengthEdgeGroupAttdef() { return Find(ZeroLengthEdgeGroup); }
  KernelTag MakeOffsetCurveDataAttdef() { return Make(OffsetCurveDataLabel); }
  KernelTag MakeOffsetCurveGroupAttdef() { return Make(OffsetCurveGroup); }

  // Labels on an entity; 0 without one.
  KernelTag GetEllipseDataAttrib(KernelTag entity) { return GetAttrib(EllipseData, entity); }
  KernelTag GetConicDataAttrib(KernelTag entity) { return GetAttrib(ConicData, entity); }
  KernelTag GetOffsetCurveDataAttrib(KernelTag entity) { return GetAttrib(OffsetCurveDataLabel, entity); }
  KernelTag GetBcurveDataAttrib(KernelTag entity) { return GetAttrib(BcurveData, entity); }
  KernelTag GetCircleDataAttrib(KernelTag entity) { return GetAttrib(CircleData, entity); }
  bool EntityHasLabelledData(KernelTag entity);

  // Writing labels. Centre and directions of a circle are read from the kernel's.
  bool CircleSetLabelledData(KernelTag circle, double radius);
  bool EllipseSetLabelledData(KernelTag ellipse);
  bool ConicSetLabelledData(KernelTag curve, double rho);
  bool BcurveSetLabelledData(KernelTag curve, const BcurveDef& definition);
  void OffsetCurveSetData(KernelTag curve, double distance, int side, bool approximate);

  // Reading through labels. Only what the curve has is written; a transform moves the answer.
  bool CircleGetLabelledData(KernelTag circle, GeometryDefinition& data, std::string* text = nullptr,
                             const Xform* xform = nullptr);
  bool EllipseGetLabelledData(KernelTag ellipse, GeometryDefinition& data, std::string* text = nullptr,
                              const Xform* xform = nullptr);
  bool ConicGetLabelledData(KernelTag curve, std::vector<Vec>* points, double* rho = nullptr,
                            std::string* text = nullptr);
  bool BcurveGetLabelledData(KernelTag curve, BcurveDef& definition);

  // Whole labels, whatever they hold.
  bool LabelledDataRead(KernelTag curve, LabelledDataRecord& record);
  bool LabelledDataWrite(KernelTag entity, const LabelledDataRecord& record);
  bool LabelledDataRemove(KernelTag entity);  // whether there was one
  bool TransformLabelledData(KernelTag curve, KernelTag transf);

  // Parameters of an ellipse with swapped radii lie a quarter turn from the kernel's. Other curves keep theirs.
  bool CurveParamToKernel(KernelTag curve, double& parameter);
  bool CurveParamFromKernel(KernelTag curve, double& parameter);
  void CurveParamsFromKernel(KernelTag curve, std::vector<double>& parameters);
  void CurveIntervalToKernel(KernelTag curve, Interval& interval);
  void CurveIntervalFromKernel(KernelTag curve, Interval& interval);
  static void AngleAddQuarterTurn(double& angle);
  static void AngleSubtractQuarterTurn(double& angle);

  // The body that exists only to hold this labelled curve, or none.
  QORBody CurveGetCarrierBody(KernelTag curve);

  // Edges of no length.
  bool ZeroLengthEdgeGroupCreate(KernelTag body, KernelTag edge, KernelTag geometry);
  bool ZeroLengthEdgeGroupGetEdge(KernelTag geometry, KernelTag* edge = nullptr);
  bool ZeroLengthEdgeGroupGetGeometry(KernelTag edge, KernelTag* geometry = nullptr);

  // Offset curves and their groups.
  bool OffsetCurveGetAttribData(KernelTag curve, OffsetCurveData& data);  // all but the base
  bool OffsetCurveGetData(KernelTag curve, OffsetCurveData& data);
  bool OffsetCurveGetGroupRecord(KernelTag curve, OffsetCurveGroupRecord& record);
  std::vector<OffsetCurveGroupRecord> OffsetCurveGroupsGetRecords(KernelTag curve);  // as base or as offset curve
  KernelTags OffsetCurveGetOffsetCurves(KernelTag base);
  bool OffsetCurveGroupJoin(KernelTag base, KernelTag offsetCurve);
  void OffsetCurveGroupsClear(KernelTag offsetCurve);
  void ReplaceFirstMember(OffsetCurveGroupRecord& record, KernelTag entity);
  void ReplaceSecondMember(OffsetCurveGroupRecord& record, KernelTag entity);
  bool AddEntityToOffsetCurveGroups(KernelTag entity, const std::vector<OffsetCurveGroupRecord>& records);

  // Offset curves are evaluated through their ultimate base, whose parameters they share.
  void OffsetCurveEvaluateFromBase(KernelTag base, double distance, int side, double parameter, Vec& position,
                                   Dir* normal = nullptr);
  bool OffsetCurveEvaluate(KernelTag curve, double parameter, Vec* position, Vec* tangent = nullptr,
                           double* curvature = nullptr);
  bool OffsetCurveCheckAtParameter(KernelTag curve, KernelTag base, double parameter, int side, double distance);
  bool OffsetCurveParameteriseVector(KernelTag curve, const Vec& position, double* parameter = nullptr,
                                     int* kernelError = nullptr);
  bool OffsetCurveRangeLocalVector(KernelTag curve, const Vec& position, double* parameter = nullptr);
  bool OffsetEdgeContainsPosition(KernelTag edge, const Vec& position, KernelTag* topol = nullptr);

 private:
  enum Label {
    EllipseData,
    ConicData,
    OffsetCurveDataLabel,
    BcurveData,
    OffsetCurveGroup,
    CircleData,
    ZeroLengthEdgeGroup,
    kLabelCount
  };
  // The fields of every label's attribute.
  static constexpr int kVersionField = 0;
  static constexpr int kIntegersField = 1;
  static constexpr int kDoublesField = 2;
  static constexpr int kTextField = 3;

  struct OffsetFrame {
    KernelTag base = 0;  // the ultimate one's geometry
    double distance = 0;
    int side = 0;
  };

  KernelTag Find(Label label);
  KernelTag Make(Label label);
  KernelTag GetAttrib(Label label, KernelTag entity);
  KernelTag GetOrMakeAttrib(Label label, KernelTag entity);
  bool IsSwappedEllipse(KernelTag curve);
  void TransformOffsetCurveData(KernelTag curve, KernelTag transf);
  bool ZeroLengthEdgeGroupGetMember(KernelTag entity, size_t position, KernelTag* member);
  void ReplaceMember(KernelTag group, KernelTag& member, KernelTag entity, int label);
  bool GetOffsetFrame(KernelTag curve, OffsetFrame& frame);
  Vec PointOnOffset(const OffsetFrame& frame, double parameter);
  bool FindOffsetParameter(KernelTag curve, const Vec& position, double& parameter);

  BXUtils& bx_;
  // 0 until the session has the definition, which a model that is loaded later, or another writer, may bring.
  std::array<KernelTag, kLabelCount> attdefs_ = {};
};

}  // namespace VOVERAD019
