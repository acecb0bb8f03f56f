// Two upright plates on neighbouring sides of a level one, whose bends end at a corner. The host makes the bends
// itself.

#include <gtest/gtest.h>

#include "Hosted.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Geometry.h"
#include "host/Operations.h"
#include "host/slots/Bend.h"
#include "host/slots/Callback.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Connector.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Plate.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "support/FoldedSheets.h"

using namespace QOR;
using VOVERAD019::KYMUtils;

namespace {

struct CornerOfHost : Hosted {
  CornerOfHost() {
    // Construct is a static function and gets no object, so it finds this one through present_.
    // Just one CornerOfHost can be in use at a time.
    present_ = this;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    part.Call(slot::SetAllowCallbackBendConstructions, true);
    part.Call(slot::SetComplexProceduralFeatureCallbacks, nullptr, nullptr, nullptr, Construct);

    const int options = part.Call(slot::CreateConnectorOptions);
    part.Call(slot::ConnectorOptionsSetAxisType, options, ConnectorAxisTypeInsidePlusOffset);
    part.Call(slot::ConnectorOptionsSetAxisOffset, options, 3.0);
    const double half = std::sqrt(0.5);
    const int level = At({50, 30, 2});
    const int base = MakePlate(level, {50, 30, 0}, {{0, 30, 1}, {50, 60, 1}});
    const struct {
      Vec3 inner, outer, end, axis, along, outward;
    } sides[] = {{{50, -3, 20}, {50, -5, 20}, {100, -4, 20}, {50, 0, 5}, {50, 0, 0}, {0, -1, 0}},
                 {{103, 30, 20}, {105, 30, 20}, {104, 0, 20}, {100, 30, 5}, {0, 30, 0}, {1, 0, 0}}};
    for (const auto& side : sides) {
      const int upright = MakePlate(At(side.inner), side.outer, {side.end});
      // A point on the bend, halfway through its quarter turn, where outward and down each take
      // half, the cosine of 45 degrees, of the radius. For the first side and radius 3 that is
      // (50, 0 - 2.12, 5 - 2.12) = (50, -2.12, 2.88). Radii 3 and 5 give the inner and outer
      // faces, 2 apart like those of the plates.
      const auto onBend = [&](double radius) { return side.axis + radius * half * (side.outward - Vec3{0, 0, 1}); };
      // Stored before the feature is made, because the size after this push becomes its
      // identifier: 1 and 2, from which Construct gets back to joints_[0] and joints_[1].
      joints_.push_back(part.Call(slot::MakeConnector, 10 + static_cast<int>(joints_.size()), base, upright, options));
      FeatureMultipleBodyParameters parameters{{VOVERAD019::QORBody::FromTag(body)}, kNewestVersion, 0, false, true};
      // Radius 4 lies halfway through the sheet. A step of along from there, either way, lands on
      // the end faces of the bend, at x = 100 and x = 0 for the first side.
      KYMUtils::MakeFeature(
          parameters, {.topols = {At(onBend(3)), At(onBend(5)), At(onBend(4) + side.along), At(onBend(4) - side.along)},
                       .labels = {1, 2, 3, 4},
                       .canonicalTopols = 4,
                       .unders = {level, At(side.inner)},
                       .underLabels = {1, 2},
                       .canonicalUnders = 2,
                       .type = KYM::FeatureType::Complex,
                       .identifier = static_cast<int>(joints_.size())});
    }
  }

  int At(const Vec3& place) const { return FaceAt(body, place); }

  // Initialised before the constructor's body runs, which already looks up faces on it through At.
  const int body = MakeFoldedSheet(100, 60, {{0, 0, 100, 0, 100}, {1, 0, 60, 0, 60}});

 private:
  int MakePlate(int inner, const Vec3& outer, const std::vector<Vec3>& ends) {
    Array<int> borders;
    for (const Vec3& end : ends) borders.Add(At(end));
    // The two faces must lie 2 apart, as z = 2 and z = 0 do for the level plate.
    return part.Call(slot::MakePlate, ++plateCount_, Array<int>{inner}, Array<int>{At(outer)}, 2.0, borders, 0);
  }

  // Where the plates end, and the cylinders of the bend, with a radius that stays.
  static FeatureProcedureCallbackStatus Construct(int, int, int, int identifier, Array<int>& objects,
                                                  Array<Array<IntegerDoublePair>>&) {
    InteractionHandle& part = present_->part;
    const int joint = present_->joints_[identifier - 1];
    int plates[2] = {};
    part.Call(slot::ConnectorGetPlates, joint, plates[0], plates[1]);
    for (const int plate : plates) {
      const int construction = part.Call(slot::CreatePlateConstruction, plate);
      // Called for what it adds to the construction; the returned tag is not needed.
      part.Call(slot::PlateConstructionGetOrCreateHealPlane, construction, joint);
      objects.Add(construction);
    }
    const int bend = part.Call(slot::CreateBendConstruction, joint);
    const int inner = part.Call(slot::BendConstructionCreateInnerGeometry, bend);
    part.Call(slot::BendConstructionCreateOuterGeometry, bend);
    objects.Add(bend);
    // The relation holds the inner cylinder alone, so its tag is the one kept from the two calls
    // above.
    objects.Add(part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{inner}));
    return {};
  }

  static inline CornerOfHost* present_ = nullptr;
  std::vector<int> joints_;
  int plateCount_ = 0;
};

}  // namespace

// The level plate grows with the one that is dragged, and the other one stays as wide as it.
TEST(UprightPlates, KeepTheFullWidthOfWhatTheyStandOn) {
  for (const FindFullWidthFlangesMode mode : {FindFullWidthFlangesNone, FindFullWidthFlangesAll}) {
    CornerOfHost corner;
    InteractionHandle& part = corner.part;
    part.Call(slot::SetFindFullWidthFlangesMode, mode);
    // The end of the second upright plate at y = 0, on the side towards which the first one is
    // dragged. It is not selected, so it can move just when the configure takes it along.
    const int end = corner.At({104, 0, 20});
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, corner.At({50, -5, 20}), 0));
    const double origin[] = {0, 0, 0}, way[] = {0, -1, 0};
    part.Call(slot::OperationSetDragLinear, origin, way, origin);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    SolveInformation information;
    part.Call(slot::OperationGetSolveInformation, end, 0, information);
    // Without the search for full width flanges the end must not be free to move, so the second
    // plate does not follow the level one as that grows.
    EXPECT_EQ(mode == FindFullWidthFlangesAll, information.geometryMobilityStatus == GeometryMobilityStatusCanMove);
  }
}
