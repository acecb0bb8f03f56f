#pragma once

#include <memory>
#include <vector>

#include "constraints/number.h"
#include "constraints/qs3x.h"

namespace QS3X160000 {

// A curve or a surface that is known by its points at parameters. A curve has the first parameter only.
class FreeForm {
 public:
  struct Range {
    double low = 0, high = 1;
    bool isPeriodic = false;
    double Inside(double t) const;  // the nearest parameter that the curve has
  };
  struct Point {
    Vec position, u, v, uu, uv, vv;  // with its first and second derivatives
  };

  virtual ~FreeForm() = default;
  virtual Point At(double u, double v) const = 0;
  // The same in the frame of the form, which moves with it.
  Point InFrame(double u, double v) const;
  const Vec& Origin() const { return origin_; }
  const Rotation& Frame() const { return frame_; }

  bool IsSurface() const { return isSurface_; }
  const Range& RangeU() const { return rangeU_; }
  // Moves the parameters to the point that is nearest to a place; from there on, or from anywhere.
  void FindNearest(const Vec& place, double& u, double& v) const;

 protected:
  bool isSurface_ = false;
  Range rangeU_, rangeV_;
  Vec origin_;
  Rotation frame_;
};

// A B-spline curve or surface, as the application handed it over.
class Spline : public FreeForm {
 public:
  struct Direction {
    int degree = 0;
    std::vector<double> knots;  // count + degree + 1
    int count = 1;

    struct Basis {
      int first;                 // control point
      std::vector<double> d[3];  // the functions that are not 0 at a parameter, with two derivatives
    };
    Basis At(double t) const;
    FreeForm::Range Range() const { return {knots[degree], knots[count]}; }
    bool IsValid() const;
  };

  // Null when the data are not a spline.
  static std::unique_ptr<Spline> Make(const QS3X_QSN3_bs_data& data);
  static std::unique_ptr<Spline> Make(const QS3X_QSN3_bs_surface_data& data);

  Point At(double u, double v) const override;
  // How far the control points pull the curve at a parameter, from the given one on, and its first two derivatives.
  struct Pull {
    int first;
    std::vector<double> weight, slope, bend;
  };
  Pull PullAt(double t) const;
  // The frame of the plane in which a curve lies; false when it lies in none.
  bool FindPlane(Rotation& frame) const;

  Direction u, v;
  std::vector<Vec> points;      // v runs fastest
  std::vector<double> weights;  // empty: all alike
  bool isPeriodic = false;
  QS3X_QSN3_bs_rigidity rigidity = QS3X_QSN3_bs_rigidity::Rigid;

 private:
  bool Finish();  // false when the data make no spline
};

// A surface that the application evaluates.
class AskedSurface : public FreeForm {
 public:
  AskedSurface(const QS3X_QSN3_frustum_functions& ask, QS3X_QSN3_g_type type, void* g);
  Point At(double u, double v) const override;

 private:
  const QS3X_QSN3_frustum_functions& ask_;
  QS3X_QSN3_g_type type_;
  void* g_;
};

}  // namespace QS3X160000
