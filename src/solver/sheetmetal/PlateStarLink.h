#pragma once

#include <vector>

#include "geometry/Xform.h"
#include "host/Names.h"
#include "solver/StarElement.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class Bond;
class Connector;
class GeometryBase;
class GPoint;
class LinearEquation;
class Plate;
class Relation;
class Solver;
class SolverWrapCut;

// A frame of a plate beside its bend, on the layer whose length does not change there.
struct PlateFrame {
  Vec position;
  Dir normal;  // away from the axis of the bend
  Dir along;   // the axis
  Dir across;  // in the plate, away from the bend
  GPoint* point = nullptr;
  GLine* axisLine = nullptr;
  GLine* normalLine = nullptr;
  GLine* acrossLine = nullptr;  // only where the bend is measured

  StarElement::Lines GetLines() const { return {axisLine, normalLine}; }
};

// The bend between two plates of a wrap cut. In the flat sheet the plates lie as far apart as the bend is long: its
// neutral radius times its angle.
class PlateStarLink {
 public:
  PlateStarLink(const SolverWrapCut& owner, int parentPlate, int childPlate);
  ~PlateStarLink();

  // Reads the bend. What cannot be read is told by the code.
  void ComputeBendData(QOR::ResultType& result);
  void Build();

  Solver& GetSolver() const;
  int GetConnectorTag() const;
  // The plate that the link leads to, beside the bend and in the flat sheet.
  const PlateFrame& GetPlateFrame() const { return child_; }
  const PlateFrame& GetUnrolledFrame() const { return unrolledChild_; }
  GLine* GetFlattenedBendAxis() const { return flattenedParent_.axisLine; }
  // Lays the plate flat beside its parent, which stays where it is.
  Xform ComputeFlattening() const;
  // From the inside of the bend to where a length of the sheet stays the same.
  double GetNeutralOffset() const { return thickness_ * neutralFactor_; }
  double GetThickness() const { return thickness_; }

  const std::vector<Bond*>& TestGetBondArray() const { return bonds_; }
  const LinearEquation* TestGetLinearEquation() const { return equation_; }

 private:
  // The radius that the operation changes.
  struct RadiusChange {
    Relation* relation = nullptr;
    bool isInner = false;
    bool isNewRelation = false;
  };

  double GetNeutralRadius() const { return GetNeutralOffset() + radius_; }
  double GetUnrolledLength() const { return GetNeutralRadius() * angle_; }
  bool IsInnerSideReference() const;
  Plate* FindPlate(int plate) const;
  void MakeNeutralPoint(PlateFrame& frame, int plate);
  void MakeFrameLines(PlateFrame& frame, bool isMeasured);
  void AlignFrameToBend(const PlateFrame& frame, int plate);
  void MakeFlattenedParentFrame();
  void MakeUnrolledChildFrame();
  void MakeIntersectionPoint();
  void MakeBendEquation();

  const SolverWrapCut& owner_;
  const int parentPlate_;
  const int childPlate_;
  Connector* connector_ = nullptr;
  double neutralFactor_ = 0;
  double thickness_ = 0;
  double radius_ = 0;  // on the inside
  double angle_ = 0;
  RadiusChange radiusChange_;
  bool isInnerSideReference_ = true;
  PlateFrame parent_, flattenedParent_, child_, unrolledChild_;
  std::vector<Bond*> bonds_;  // the angle, and the length
  LinearEquation* equation_ = nullptr;
};

}  // namespace VOVERAD019
