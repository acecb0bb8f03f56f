/*
 * Carries B-spline curves and surfaces between the program's own data and the library's records.
 * When curves are added or updated, the record Spline keeps copies of the lists and points into
 * them, so these need to live just as long as the call. Surfaces do the same with local copies.
 * Reading a curve back takes two enquiries, since the first tells how long the lists of the second
 * must be. Curves and surfaces with a knot list go to the library, while conics, offsets, loops
 * and evaluation at a parameter get fixed answers here.
 */
#include "solver/dimsys/DimSys3DLibrary.h"
#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {
namespace {

using Utils = DimSys3DUtils;

// What is asked for: first how much there is, then the lists. The bits without a name are the library's; it expects
// them.
constexpr int kSizes = QS3X_QSN3_bs_mask_rigidity | QS3X_QSN3_bs_mask_periodicity | QS3X_QSN3_bs_mask_rationality |
                       QS3X_QSN3_bs_mask_degree | QS3X_QSN3_bs_mask_count | 0x18;
// Asked for in the second enquiry, when the arrays have their lengths. Weights are not among them
// because a curve that is not rational has none; GetSplineData adds their bit itself.
constexpr int kLists = QS3X_QSN3_bs_mask_knots | QS3X_QSN3_bs_mask_nodes | QS3X_QSN3_bs_mask_points;
// What Spline fills in for any curve. Over kSizes, 0x173F has the bits 0x1220: 0x20 is written out
// here, and the other 0x1200 are knots and points. The bits of nodes and weights depend on the
// data and are added later.
constexpr int kGiven = kSizes | QS3X_QSN3_bs_mask_knots | QS3X_QSN3_bs_mask_points | 0x20;
static_assert(kSizes == 0x51F && kGiven == 0x173F);

// Flattens in the order x, y, z, point after point, so point i starts at index 3 * i. Two points
// give six numbers.
std::vector<double> Coordinates(const std::vector<Vec>& points) {
  std::vector<double> coordinates;
  coordinates.reserve(3 * points.size());
  for (const Vec& p : points) coordinates.insert(coordinates.end(), {p.x, p.y, p.z});
  return coordinates;
}

// The reverse of Coordinates.
std::vector<Vec> Points(const std::vector<double>& coordinates) {
  std::vector<Vec> points;
  points.reserve(coordinates.size() / 3);
  // The bound i + 2 keeps the last read inside the list: of seven numbers the first six make two
  // points and the seventh is dropped. An empty list gives no points.
  for (std::size_t i = 0; i + 2 < coordinates.size(); i += 3)
    points.push_back({coordinates[i], coordinates[i + 1], coordinates[i + 2]});
  return points;
}

// The library's record, with the lists that it points to.
struct Spline : QS3X_QSN3_bs_data {
  // The lists are copied first, and the pointers of the base are set afterwards, when the vectors
  // have their final storage. Changing the length of one of these vectors later could leave its
  // pointer dangling.
  explicit Spline(const DimSysBcurveData& data)
      : knotList(data.knots), pointList(Coordinates(data.controlPoints)), weightList(data.weights) {
    mask = kGiven;
    periodicity = Utils::Same<QS3X_QSN3_bs_periodicity>(data.isPeriodic);
    rationality = Utils::Same<QS3X_QSN3_bs_rationality>(data.isRational);
    degree = data.degree;
    knots = knotList.data();
    count = static_cast<int>(data.controlPoints.size());
    points = pointList.data();
    // The bit and the pointer are set together, so a curve without driving nodes does not announce
    // a list. The resize makes the list exactly as long as the control points: with four points
    // and three nodes the fourth entry becomes null, and surplus nodes are cut off.
    if (!data.controlPointNodes.empty()) {
      mask |= QS3X_QSN3_bs_mask_nodes;
      for (const GeometryBase* node : data.controlPointNodes) nodeList.push_back(Utils::HandleOf<void>(node));
      nodeList.resize(count);
      nodes = nodeList.data();
    }
    if (!weightList.empty()) {
      mask |= QS3X_QSN3_bs_mask_weights;
      weights = weightList.data();
    }
  }
  // A copy would take over the pointers of the base, which lead into the lists of the source and
  // not into its own.
  Spline(const Spline&) = delete;
  Spline& operator=(const Spline&) = delete;

  std::vector<double> knotList;
  std::vector<double> pointList;
  std::vector<double> weightList;
  std::vector<void*> nodeList;
};

}  // namespace

// A curve given by interpolation parameters is refused before the library is asked. The temporary
// Spline lives until the call has returned, which is as long as its pointers are good for. If the
// request throws, status still says refused.
void* DimSys3D::AddSpline(GNode* node, const DimSysBcurveData& data, DimSysBsStatus& status) {
  status = DimSysBsStatusRefused;
  if (!data.interpolationParameters.empty()) return nullptr;
  QS3X_QSN3_bs_status answer = QS3X_QSN3_bs_status::NotSupported;
  void* handle = library_->Vrm()->add_spline_g(Utils::ToApplication(node), Spline(data), &answer);
  status = Utils::Same<DimSysBsStatus>(answer);
  return handle;
}

void* DimSys3D::AddSplineSurface(GNode* node, const DimSysBsSurfaceData& data, DimSysBsStatus& status) {
  std::vector<double> knotsU = data.knotsU, knotsV = data.knotsV, weights = data.weights;
  std::vector<double> points = Coordinates(data.controlPoints);
  QS3X_QSN3_bs_surface_data surface;
  constexpr int kGivenOfSurface = 0x7FF;
  // As with curves, the bit for weights and the pointer to them go together: without weights the
  // bit stays off and the pointer is null.
  surface.mask = kGivenOfSurface | (weights.empty() ? 0 : QS3X_QSN3_bs_surface_mask_weights);
  surface.rigidity = Utils::Same<QS3X_QSN3_bs_rigidity>(data.rigidity);
  surface.periodicityU = Utils::Same<QS3X_QSN3_bs_periodicity>(data.isPeriodicU);
  surface.periodicityV = Utils::Same<QS3X_QSN3_bs_periodicity>(data.isPeriodicV);
  surface.rationality = Utils::Same<QS3X_QSN3_bs_rationality>(data.isRational);
  surface.degreeU = data.degreeU;
  surface.degreeV = data.degreeV;
  surface.knotsU = knotsU.data();
  surface.knotsV = knotsV.data();
  surface.countU = data.countU;
  surface.countV = data.countV;
  surface.points = points.data();
  surface.weights = weights.empty() ? nullptr : weights.data();

  QS3X_QSN3_bs_status answer = QS3X_QSN3_bs_status::NotSupported;
  void* handle = library_->Vrm()->add_spline_surface_g(Utils::ToApplication(node), surface, &answer);
  status = Utils::Same<DimSysBsStatus>(answer);
  return handle;
}

DimSysBsStatus DimSys3D::UpdateSpline(GNode* node, const DimSysBcurveData& data) {
  if (!data.interpolationParameters.empty()) return DimSysBsStatusRefused;
  return Utils::Same<DimSysBsStatus>(library_->Vrm()->update_spline(Utils::HandleOf<QS3X_g_node>(node), Spline(data)));
}

// Both enquiries must succeed before data is touched, so on failure the caller keeps what was in
// it.
DimSysBsStatus DimSys3D::GetSplineData(const GNode* node, DimSysBcurveData& data) const {
  QS3X_g_node* handle = Utils::HandleOf<QS3X_g_node>(node);
  QS3X_QSN3_bs_data spline;
  spline.mask = kSizes;
  QS3X_QSN3_bs_status status = library_->Vrm()->enquire_spline(handle, spline);
  if (status != QS3X_QSN3_bs_status::Success) return Utils::Same<DimSysBsStatus>(status);

  const bool isRational = spline.rationality == QS3X_QSN3_bs_rationality::Rational;
  // The lengths follow from the first enquiry: a curve of degree 3 with 4 control points has 4 + 3
  // + 1 = 8 knots and 12 coordinates. The library writes straight into these vectors, so they must
  // have their full length before it is asked again.
  std::vector<double> knots(spline.count + spline.degree + 1), points(3 * spline.count);
  std::vector<double> weights(isRational ? spline.count : 0);
  std::vector<void*> nodes(spline.count);
  spline.mask |= kLists | (isRational ? QS3X_QSN3_bs_mask_weights : 0);
  spline.knots = knots.data();
  spline.points = points.data();
  spline.weights = weights.data();
  spline.nodes = nodes.data();
  status = library_->Vrm()->enquire_spline(handle, spline);
  if (status != QS3X_QSN3_bs_status::Success) return Utils::Same<DimSysBsStatus>(status);

  data.rigidity = Utils::Same<DimSysBsRigidity>(spline.rigidity);
  data.isPeriodic = spline.periodicity == QS3X_QSN3_bs_periodicity::Periodic;
  data.isRational = isRational;
  data.degree = spline.degree;
  data.knots = knots;
  data.controlPoints = Points(points);
  data.weights = weights;
  data.controlPointNodes.clear();
  // A control point without a node gets a null entry instead of being skipped, so that index i of
  // the nodes still belongs to control point i.
  for (void* point : nodes) {
    Node* driving =
        point ? Utils::ToNode(library_->Vrm()->application_pointer(static_cast<QS3X_g_node*>(point))) : nullptr;
    data.controlPointNodes.push_back(static_cast<GeometryBase*>(driving));
  }
  return DimSysBsStatusSuccess;
}

// Sets the status as well as returning null, so a caller can tell that conics are not supported
// from a curve that was refused.
void* DimSys3D::AddConic(GNode*, const DimSysConicData&, DimSysBsStatus& status) {
  status = DimSysBsStatusNotSupported;
  return nullptr;
}

DimSysBsStatus DimSys3D::EvaluateSplineAtParameter(const GNode*, double, int, std::vector<Vec>&) const {
  return DimSysBsStatusNotSupported;
}

DimSysBsStatus DimSys3D::GetConicData(const GNode*, DimSysConicData&) const { return DimSysBsStatusNotSupported; }

DimSysBsStatus DimSys3D::UpdateConic(GNode*, const DimSysConicData&) { return DimSysBsStatusNotSupported; }

// The side is left as the caller set it.
double DimSys3D::EnquireOffset(const GNode*, DimSysOffsetCurveSide&) const { return 0; }

bool DimSys3D::EvaluateLoopAtParameter(const LoopGeometry*, double, int, std::vector<Vec>&) const { return false; }

// The parameter is not written, so it means nothing after this answer.
bool DimSys3D::GetLoopParameterForPosition(const LoopGeometry*, const Vec&, double&) const { return false; }

}  // namespace VOVERAD019
