/*
 * Fills a model in stages, mostly through the slots that a host would call: relations and other
 * intent on the plate and the blocks, then wire drawings, then sheet metal, and options at the
 * end. The order matters, because later stages and the two lists of tags rely on what exists by
 * then. The first three stages put what they make in a table of names and tags, and a tag of 0 is
 * reported under its name as a test failure without stopping the rest.
 */
#include "OneOfEach.h"

#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "host/Operations.h"
#include "host/slots/All.h"

using namespace QOR;

namespace {

// A matrix that moves by x alone: ones on the diagonal, and the shift in the last column of the
// first row.
Double4x4 Shifted(double x) {
  Double4x4 place;
  for (int i = 0; i < 4; ++i) place.m[i][i] = 1;
  place.m[0][3] = x;
  return place;
}

}  // namespace

// The bodies are members with initialisers, so they all exist before this runs. The instance and
// top have to be set before MakeIntent, which uses both.
OneOfEach::OneOfEach() {
  instance = part.Call(slot::CreateInstance, placed, Shifted(300));
  // The corner at (5, 5) is clear of the bores and bosses, which stand along y = 30.
  top = Refer(FaceAt(plate, {5, 5, 20}));
  // MakeDrawings adds its three wires to this list, so the assignment has to come first.
  bodies = {plate, placed, owned, bent.body_, cutBent.body_, corner.body_};
  MakeIntent();
  MakeDrawings();
  MakeSheetMetal();
  Array<int> made;
  part.Call(slot::GetAllTaggedEntities, &made);
  for (const int object : made) {
    // The list of all tags contains the interaction itself. It is left out, since tests destroy
    // these objects one by one.
    if (object != part.Tag()) objects.push_back(object);
  }
  // Options come after the list is gathered and so stay out of it. The test HoldsOnlyNumbers
  // relies on this to tell them from the rest.
  MakeOptions();
}

void OneOfEach::MakeIntent() {
  const int bottom = Refer(FaceAt(plate, {5, 5, 0})), side = Refer(FaceAt(plate, {100, 30, 10}));
  const int front = Refer(FaceAt(plate, {50, 0, 10})), back = Refer(FaceAt(plate, {50, 60, 10}));
  // The bores have their centres at x = 20 and 50 and a radius of 5, so their walls are met at 25
  // and 55. The distance between them is the 30 of the row below.
  const Array<int> bores{Refer(FaceAt(plate, {25, 30, 10})), Refer(FaceAt(plate, {55, 30, 10}))};
  const int owner = part.Call(slot::CreatePart, Array<int>{owned});
  // Refers to the top of the placed block through the instance, 300 away. The lid below is the
  // same face without an instance, so the two references differ in their place.
  const int placedTop = Refer(TopFace(placed), instance);
  const double origin[] = {0, 0, 0}, outwards[] = {0, -1, 0}, corner[] = {0, 0, 0};
  DimensionDefinition width;
  width.dimensionEnds = {{DimensionEndTypeSimple, {Refer(VertexAt(plate, {0, 0, 0}))}},
                         {DimensionEndTypeSimple, {Refer(VertexAt(plate, {100, 0, 0}))}}};
  width.dimensionPlane = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
  // The plane y = 30 lies halfway between front at 0 and back at 60, as the mirror needs.
  const int middle = Refer(VOVERAD019::BXUtils().PlaneCreate({50, 30, 0}, VOVERAD019::GetYAxisDir()));
  const int lid = Refer(TopFace(placed));
  const int identical =
      part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, Array<int>{lid}, nullptr);
  // Parallel lists: the class at an index is seen through the instance at the same index. The
  // first class has to exist before a second can have it as a member.
  const Array<int> twice{identical}, places{instance};
  // Both edges are upright and lie in the plane y = 0, which makes a common plane possible. Its
  // outward direction, -y, points away from the plate.
  const Array<int> axes{Refer(EdgeAt(plate, {0, 0, 10})), Refer(EdgeAt(plate, {100, 0, 10}))};

  // A braced list is evaluated from left to right, so the slots run in the order of the table. The
  // geometry has to fit each entry: the planes x = 0 and y = 0 of the placed block are a quarter
  // turn apart about the edge in which they meet, and the two end faces of the owned block are 100
  // apart, like the shift.
  const std::pair<const char*, int> made[] = {
      {"part", owner},
      {"placed reference", placedTop},
      {"distance", part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{top, bottom})},
      {"radius", part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{bores[0]})},
      {"identical faces", identical},
      {"seen class", part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, twice, &places)},
      {"rule", part.Call(slot::CreateRule, RuleTypeDoNotMove, bottom, nullptr)},
      {"dimension", part.Call(slot::CreateDimension, width)},
      {"plane of axes", part.Call(slot::CreateCoplaxisPlane, axes, origin, outwards)},
      {"mirror", part.Call(slot::CreateMirror, middle, Array<int>{front}, Array<int>{back})},
      {"row",
       part.Call(slot::CreateRectangularPattern, Array<Array<int>>{{bores[0]}, {bores[1]}}, 2, 1, 30.0, 0.0, side, 0)},
      {"circle",
       part.Call(slot::LayoutCircularPatternOpen,
                 Array<Array<int>>{{Refer(FaceAt(placed, {0, 30, 10}))}, {Refer(FaceAt(placed, {50, 0, 10}))}},
                 1.5707963267948966, Refer(EdgeAt(placed, {0, 0, 10})))},
      {"pattern",
       part.Call(slot::LayoutUserDefinedPattern,
                 Array<Array<int>>{{Refer(FaceAt(owned, {0, 30, 10}))}, {Refer(FaceAt(owned, {100, 30, 10}))}},
                 Array<Double4x4>{Shifted(100)})},
      {"frame", part.Call(slot::CreateCoordinateSystem, placed)},
      {"corner", part.Call(slot::CreateVirtualVertex,
                           Array<int>{Refer(EdgeAt(plate, {50, 0, 20})), Refer(EdgeAt(plate, {0, 30, 20}))}, corner)},
      {"section",
       part.Call(slot::CreateSection, Refer(part.Call(slot::CreatePlane, PlaneData{{50, 0, 0}, {1, 0, 0}})))},
      {"handle", part.Call(slot::MakeEntityHandle, Array<int>{TopFace(placed)}, 1001, 1, 0)},
  };
  for (const auto& [what, object] : made) EXPECT_NE(0, object) << what << " " << part.Result();
}

void OneOfEach::MakeDrawings() {
  const double position[] = {0, 0, 0}, normal[] = {0, 0, 1}, x[] = {1, 0, 0};
  NetBuilder rings(BX::BodyType::Wire);
  rings.Ring({50, 30, 0}, 10);
  const int ring = rings.Commit();
  // The last argument closes the wire, which gives the fourth side, from (0, 40) back to the
  // start. The path below stays open and rises out of the plane.
  const int frame = MakeWire(std::vector<Vec3>{{0, 0, 0}, {60, 0, 0}, {60, 40, 0}, {0, 40, 0}}, true);
  const int path = MakeWire(std::vector<Vec3>{{0, 0, 5}, {10, 0, 6}, {10, 10, 20}}, false);
  bodies.insert(bodies.end(), {ring, frame, path});
  const int profile = part.Call(slot::CreateProfile, Array<int>{ring, frame}, position, normal, x);
  Array<int> edges;
  // One point in the middle of each side of the frame, going around in order, so that neighbouring
  // edges of the loop share a corner.
  for (const Vec3& place : {Vec3{30, 0, 0}, {60, 20, 0}, {30, 40, 0}, {0, 20, 0}})
    edges.Add(Refer(EdgeAt(frame, place)));
  const int loop = part.Call(slot::CreateLoop, edges), circle = Refer(EdgeAt(ring, {60, 30, 0}));
  SplineCurveData curve;
  curve.degree = 2;
  // Three poles of degree 2 need 3 + 2 + 1 = 6 knots. Three equal ones at either end make the
  // curve start and end on its outer poles.
  curve.knotVector = {0, 0, 0, 1, 1, 1};
  for (const Position& pole : {Position{0, 0, 30}, {40, 20, 30}, {90, 0, 30}}) curve.controlPointData.Add({pole});
  // These points lie on the curve that the poles define. In the middle, x is 40 / 2 + 90 / 4 =
  // 42.5 and y is 20 / 2 = 10.
  for (const Position& point : {Position{0, 0, 30}, {42.5, 10, 30}, {90, 0, 30}}) {
    curve.interpolationPointData.Add({point});
  }
  const int spline = Refer(part.Call(slot::CreateSplineCurve, curve));
  // Index 1 is the middle one of three, for the pole and for the interpolation point alike. The
  // loop appears twice, as an object and as something that a reference can stand for.
  const std::pair<const char*, int> made[] = {
      {"profile", profile},
      {"sketch", part.Call(slot::CreateThreeDSketch, Array<int>{path})},
      {"loop", loop},
      {"loop reference", Refer(loop)},
      {"pole", part.Call(slot::CreateControlPoint, spline, 1, 0)},
      {"point on a spline", part.Call(slot::CreateInterpolationPoint, spline, 1)},
      {"centre", part.Call(slot::CreateCentrePoint, circle)},
      {"point", part.Call(slot::CreateCoincidentPoint, edges[0], CoincidentPointTypeMidPoint, nullptr)},
  };
  for (const auto& [what, object] : made) EXPECT_NE(0, object) << what << " " << part.Result();
}

// Two bent plates share the work: bent gets the bend feature and the constructions, cutBent the
// divided front, the border faces and the wrap cut.
void OneOfEach::MakeSheetMetal() {
  FeatureMultipleBodyParameters parameters({VOVERAD019::QORBody::FromTag(bent.body_)}, kNewestVersion, 0, false, true);
  bent.MakeBendFeature(parameters);
  // Dividing the front yields a rim on either plate. It has to come first, because the rims become
  // border faces here and the two sides of the wrap cut below.
  const auto [levelRim, uprightRim] = cutBent.DivideFront();
  part.Call(slot::PlateAddBorderFaces, cutBent.level_, Array<int>{levelRim, cutBent.end_});
  part.Call(slot::PlateAddBorderFaces, cutBent.upright_, Array<int>{uprightRim});
  part.Call(slot::ConnectorSetNeutralFactor, cutBent.joint_, 0.4);
  const int onBase = Refer(corner.base_.inner);
  const Array<Array<int>> first{{corner.endOfA_}}, second{{corner.endOfB_}};
  const Array<Array<int>> rows{{Refer(corner.a_.inner)}, {Refer(corner.b_.inner)}};
  const Array<Array<int>> tops{{Refer(corner.topOfA_)}, {Refer(corner.topOfB_)}};
  // Both constructions are made ahead of the table, since the plane and the cylinder in it are
  // made from them.
  const int plateConstruction = part.Call(slot::CreatePlateConstruction, bent.level_);
  const int bendConstruction = part.Call(slot::CreateBendConstruction, bent.joint_);
  const std::pair<const char*, int> made[] = {
      {"plate construction", plateConstruction},
      {"plane", part.Call(slot::PlateConstructionGetOrCreateHealPlane, plateConstruction, bent.joint_)},
      {"bend construction", bendConstruction},
      {"cylinder", part.Call(slot::BendConstructionCreateInnerGeometry, bendConstruction)},
      {"wrap cut", part.Call(slot::CreateWrapCut, Array<int>{Refer(levelRim), Refer(uprightRim)})},
      {"corner", part.Call(slot::CreateCorner, first, second, onBase, onBase, CornerTypeFixedGapSize)},
      {"flange", part.Call(slot::CreateContourFlange, rows, tops, Array<int>{onBase}, true)},
  };
  for (const auto& [what, object] : made) EXPECT_NE(0, object) << what << " " << part.Result();
}

void OneOfEach::MakeOptions() {
  // A braced list in a range-for needs a single type for all its elements, so a slot with another
  // signature cannot simply be added here. The tags are not kept; tests find them among all tagged
  // entities.
  for (const auto& create : {slot::CreateBodyExpandConstructionBodiesOptions,
                             slot::CreateBodyIsPasteToolOptions,
                             slot::CreateConnectorOptions,
                             slot::CreateCopyOptions,
                             slot::CreateCreateOffsetOptions,
                             slot::CreateCreateWireBodiesOptions,
                             slot::CreateCutOptions,
                             slot::CreateDeleteFacesOptions,
                             slot::CreateDeleteProfileEdgesOptions,
                             slot::CreateEditChamfersOptions,
                             slot::CreateExtractBodyPersistentDataOptions,
                             slot::CreateFeatureRemoveTopolsOptions,
                             slot::CreateFeatureRestoreTopolsOptions,
                             slot::CreateFeatureSetUndersOptions,
                             slot::CreateFindGeometricChamfersOptions,
                             slot::CreateFindGeometricCloneFeaturesOptions,
                             slot::CreateFindGeometricFeaturePatternsOptions,
                             slot::CreateFindGeometricHoleFeaturesOptions,
                             slot::CreateIdentifyBlendsOptions,
                             slot::CreateIdentifyChamfersOptions,
                             slot::CreateMakeOffsetOptions,
                             slot::CreateOffsetFacesOptions,
                             slot::CreateOperationGetMissedRelationshipsOptions,
                             slot::CreatePasteOptions,
                             slot::CreatePlateOptions,
                             slot::CreateRemoveFaceShellPersistentDataOptions,
                             slot::CreateReorderBlendsOptions,
                             slot::CreateReplaceFacesWithSheetOptions,
                             slot::CreateReplaceOptions,
                             slot::CreateRestoreBodyPersistentDataOptions,
                             slot::CreateSectionGenerateGeometryOptions,
                             slot::CreateShellOptions,
                             slot::CreateTaperOptions}) {
    // The slots have no names at hand here, so a failure is told by the index.
    EXPECT_NE(0, part.Call(create)) << create.index;
  }
  const int rigid = part.Call(slot::CreateMakeFeatureOptions);  // a file says the same for plain ones
  part.Call(slot::MakeFeatureOptionsSetType, rigid, FeatureTypeRigid);
}
