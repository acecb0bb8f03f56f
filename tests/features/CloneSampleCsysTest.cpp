/*
 * Checks how the faces of a sample get a coordinate system and how copies are placed by it.
 * SampleFrame runs the choice, which writes the system into a manager; the manager then names the
 * entities it rests on, builds the same system from their images on a candidate and gives the
 * transforms, which lead from the candidate back to the sample. The later tests look at what goes
 * with this: walking the loops of faces, and the environment that lists pairs of face and edge in
 * placed bodies.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "features/clones/CloneFeatureFinderUtils.h"
#include "features/clones/CloneFeatureFindingEnvironment.h"
#include "features/clones/CloneSampleCsysChoice.h"
#include "geometry/Tolerances.h"
#include "kernel/bx.h"
#include "kernel/geometries.h"
#include "support/Interaction.h"
#include "support/KernelTest.h"
#include "support/Turned.h"

using namespace VOVERAD019;

namespace {

using Method = CloneCSysConstructionMethod;

// A round pin whose top is cut at a slant, so that its rim is an ellipse.
int MakeSlantedPin() {
  using namespace kernel;
  NetBuilder builder(BX::BodyType::Solid);
  // The normal of the plane has 0.8 along the axis of the pin, which stretches the radius 5 to 5 /
  // 0.8 = 6.25 one way and leaves it as it is the other way.
  const Frame slant({0, 0, 20}, {-0.6, 0, 0.8}, {0.8, 0, 0.6});
  const auto rim = [&](bool forward) {
    return NetBuilder::Fins{builder.Along(MakeEllipse(slant, 6.25, 5), {0, 2 * std::numbers::pi}, forward)};
  };
  builder.Face(MakePlane(Frame({0, 0, 0}, {0, 0, -1})), true, {{builder.Ring({0, 0, 0}, 5, false)}});
  builder.Face(MakePlane(slant), true, {rim(true)});
  builder.Face(MakeCylinder(Frame({0, 0, 0}, {0, 0, 1}), 5), true, {{builder.Ring({0, 0, 0}, 5)}, rim(false)});
  return builder.Commit();
}

int MakeDome() {
  using namespace kernel;
  NetBuilder builder(BX::BodyType::Solid);
  builder.Face(MakePlane(Frame({0, 0, 0}, {0, 0, -1})), true, {{builder.Ring({0, 0, 0}, 5, false)}});
  builder.Face(MakeSphere(Frame({0, 0, 0}, {0, 0, 1}), 5), true, {{builder.Ring({0, 0, 0}, 5)}});
  return builder.Commit();
}

int MakeRoundedBoss() {
  const int body = MakePlate({.roundBosses = {{30, 30, 10, 8}}});
  // The plate is 20 thick and the boss 8 high, so the rim is at height 28, and 10 from the axis at
  // (30, 30).
  EXPECT_TRUE(RoundEdges(body, {{40, 30, 28}}, 2));
  return body;
}

// The frame of a sample, and what it was chosen from.
struct SampleFrame {
  // Topology, properties and choice live only as long as the constructor runs; the system they
  // lead to stays in the manager, which is handed to the choice to be filled.
  SampleFrame(const BodyInstanceManager& bodies, const std::vector<PlacedEntity>& faces, QOR::BoundaryMatchType type)
      : manager(bodies) {
    const TopologyAnalyser topology(faces);
    const CloneSampleProperties properties(bodies, faces, topology, type);
    CloneSampleCsysChoice choice(bodies, faces, topology, properties, manager);
    isFound = choice.CalculateAndSetCoordSystem();
    root = choice.GetRoot();
  }

  CloneSampleFeatureCsysManager manager;
  CloneFeatureCandidate root;
  bool isFound = false;
};

const Xform kMove(Rot(Dir(1, 2, 3), 0.7), {40, -70, 9});

struct CloneSampleCsys : KernelTest {};

}  // namespace

// Samples of one region, and of two that stand side by side. Each has a copy that is moved as a whole.
TEST_F(CloneSampleCsys, PlacesACopyByWhatTheSampleHas) {
  const auto automatic = QOR::BoundaryMatchTypeAuto, exact = QOR::BoundaryMatchTypeExact;
  const int counterbored = MakeCounterbored(), spike = MakeTurned({{10, 0}, {5, 5}, {5, 20}});
  const int holes = MakePlate({.holes = {{30, 30, 5}, {60, 30, 4}}, .pockets = {{85, 30, 10, 20, 5}}});
  // The floor comes first and the four walls after it, so that the table can take all of them, the
  // walls alone or the floor alone.
  const std::vector<Vec3> pocket = {{85, 30, 15}, {80, 30, 17}, {90, 30, 17}, {85, 20, 17}, {85, 40, 17}};
  // With automatic matching the hole is placed by its cylinder, with exact matching by a rim,
  // because there the border counts too. The points are reckoned from the bodies: the fillet of
  // the boss curves by 2 about a circle of radius 8 at height 26, so halfway round it lies at 30 +
  // 8 + root 2 and 26 + root 2.
  const struct {
    const char* what;
    int body;
    std::vector<Vec3> places;
    int regions;
    QOR::BoundaryMatchType type;
    Method method;
    bool isRound = false;  // about its first direction
  } cases[] = {
      {"hole", holes, {{35, 30, 10}}, 1, automatic, Method::SingleCylinderFaceOnly, true},
      {"cone", spike, {{7.5, 0, 2.5}}, 1, automatic, Method::SingleConeFaceOnly, true},
      {"dome", MakeDome(), {{0, 0, 5}}, 1, automatic, Method::SingleSphereFaceOnly, true},
      {"fillet of a boss",
       MakeRoundedBoss(),
       {{38 + std::numbers::sqrt2, 30, 26 + std::numbers::sqrt2}},
       1,
       automatic,
       Method::SingleTorusFaceOnly,
       true},
      {"counterbore", counterbored, {{58, 30, 17}, {56, 30, 14}}, 1, automatic, Method::CircularEdgeOnly, true},
      {"hole with its rims", holes, {{35, 30, 10}}, 1, exact, Method::CircularEdgeOnly, true},
      {"end of a round edge",
       MakeFilletBlock(5),
       {{50, 0, 10}, {95 + 2.5 * std::numbers::sqrt2, 30, 15 + 2.5 * std::numbers::sqrt2}},
       1,
       automatic,
       Method::CircularEdgeOnly},
      {"pocket", holes, pocket, 1, automatic, Method::EdgeAndVertex},
      {"walls of a pocket", holes, {pocket.begin() + 1, pocket.end()}, 1, automatic, Method::EdgeAndVertex},
      {"floor with its rim", holes, {pocket[0]}, 1, exact, Method::EdgeAndVertex},
      {"slanted pin", MakeSlantedPin(), {{5, 0, 10}, {0, 0, 20}}, 1, automatic, Method::EllipseEdgeOnly},
      {"two holes with their top", holes, {{35, 30, 10}, {64, 30, 10}, {10, 10, 20}}, 1, automatic, Method::TwoCircles},
      {"two cones", spike, {{7.5, 0, 2.5}}, 2, automatic, Method::MultiRegionOrientableSurface},
      {"two counterbores",
       counterbored,
       {{58, 30, 17}, {56, 30, 14}},
       2,
       automatic,
       Method::MultiRegionOrientableCurve},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    std::vector<Xform> placements;
    std::vector<PlacedEntity> faces;
    for (int i = 0; i < c.regions; ++i) {
      placements.emplace_back(Rot(Dir(0, 1, 1), 0.3), Vec{200.0 * i, 7, 5});
      for (const Vec3& place : c.places) faces.emplace_back(FaceAt(c.body, place), i);
    }
    // The copies follow the originals, so with two regions placement 0 has its copy at 2 and
    // placement 1 at 3. That is why adding the number of regions leads from an entity to its
    // image.
    for (int i = 0; i < c.regions; ++i) placements.push_back(Xform(kMove, placements[i]));
    const BodyInstanceManager bodies(std::vector(placements.size(), c.body), placements);
    const SampleFrame sample(bodies, faces, c.type);
    ASSERT_TRUE(sample.isFound);
    EXPECT_EQ(c.method, sample.manager.GetCSysConstructionMethod());

    std::vector<PlacedEntity> images = sample.manager.GetSampleReferenceEntities();
    EXPECT_EQ(sample.root.face, images[0]);
    for (auto& [entity, placement] : images) placement += c.regions;
    const auto copy = sample.manager.GenerateCandidateCoordinateSystem(images);
    ASSERT_TRUE(copy);
    const CloneCoordinateSystem own = *sample.manager.GetSampleCoordinateSystem();
    const std::vector<Xform> transforms = sample.manager.GetCandidateTransformUsingCandidateCsys(*copy);
    // An ellipse looks the same after half a turn, so the candidate can lie on the sample in two
    // ways.
    ASSERT_EQ(c.method == Method::EllipseEdgeOnly ? 2U : 1U, transforms.size());
    // The copy was moved by kMove and the transform brings it back, so both in a row must leave
    // the system where it was. A round sample may still have turned about its first direction, so
    // its second is not compared.
    const Xform stay(transforms[0], kMove);
    EXPECT_TRUE(ArePositionsCoincident(own.origin, stay * own.origin));
    EXPECT_TRUE(ArePositionsCoincident(own.first, stay * own.first));
    EXPECT_TRUE(c.isRound || ArePositionsCoincident(own.second, stay * own.second));
  }
}

// A cube lies on itself in 24 ways; its edges run with their faces or against them.
TEST_F(CloneSampleCsys, TurnsACubeOntoItself) {
  const int cube = MakeBlock(20, 20, 20);
  const BodyInstanceManager bodies(cube);
  const SampleFrame sample(bodies, {{FaceAt(cube, {10, 10, 20}), 0}, {FaceAt(cube, {10, 20, 10}), 0}},
                           QOR::BoundaryMatchTypeExact);
  const LiveInteraction interaction(session);
  CloneFeatureFindingEnvironment environment(*interaction.get());
  environment.ConfigureEnvironmentUsingBodyTagArray(bodies);
  std::vector<Xform> known;
  // Six faces with four edges each give 24 starts, and each has to give a turn that none before it
  // gave.
  for (const CloneFeatureCandidate& start : environment.GetAllFaceEdgeTuples()) {
    const std::vector<Xform> transforms = sample.manager.GetCandidateTransformUsingCandidate(start);
    ASSERT_EQ(1U, transforms.size());
    const Xform& turn = transforms[0];
    EXPECT_TRUE(ArePositionsCoincident({10, 10, 10}, turn * Vec{10, 10, 10}));
    const Vec corner = turn * Vec{20, 20, 20} - Vec{10, 10, 10};
    for (const double each : {corner.x, corner.y, corner.z}) EXPECT_NEAR(10, std::abs(each), 1e-9);
    // A mirrored cube would pass the checks on centre and corner, but here it would give -1.
    EXPECT_NEAR(1, DotProduct(CrossProduct(turn * GetXAxisDir(), turn * GetYAxisDir()), turn * GetZAxisDir()), 1e-9);
    EXPECT_TRUE(std::ranges::none_of(known, [&](const Xform& each) { return each.IsEqualTo(turn); }));
    known.push_back(turn);
  }
  EXPECT_EQ(24U, known.size());
}

// However far a cone goes on, its like is found where both are equally wide.
TEST_F(CloneSampleCsys, PlacesConesByTheirWidth) {
  const int body = MakeTurned({{10, 0}, {5, 5}, {5, 20}, {8, 20}, {2, 26}, {2, 30}});
  const BodyInstanceManager bodies(body);
  // Low narrows from 10 to 5 over a height of 5, so its tip would be at 10; high goes from 8 to 2
  // between 20 and 26, so its tip would be at 28. Both slope by 45 degrees, and places of equal
  // width are 18 apart.
  const PlacedEntity low(FaceAt(body, {7.5, 0, 2.5}), 0), high(FaceAt(body, {5, 0, 23}), 0);
  const SampleFrame sample(bodies, {low}, QOR::BoundaryMatchTypeAuto);
  const std::vector<Xform> transforms = sample.manager.GetCandidateTransformUsingCandidate({high, {}});
  ASSERT_EQ(1U, transforms.size());
  EXPECT_TRUE(ArePositionsCoincident({0, 0, 10}, transforms[0] * Vec{0, 0, 28})) << "the tips";
}

TEST_F(CloneSampleCsys, FollowsTheLoopsOfFaces) {
  using Utils = CloneFeatureFinderUtils;
  const int block = MakeBlock();
  BXUtils kernel;
  std::vector<int> faces;
  for (const Vec3& place : {Vec3{50, 30, 20}, {50, 30, 0}, {0, 30, 10}}) faces.push_back(FaceAt(block, place));
  for (const int face : faces) {
    for (const int edge : kernel.FaceGetEdges(face)) {
      const Vec start = Utils::EdgeGetStartingVertexPosition(face, edge);
      const KernelTags vertices = kernel.EdgeGetVertices(edge);
      const bool isFirst = ArePositionsCoincident(start, kernel.VertexGetPosition(vertices[0]));
      // A bool serves as index: if the loop starts at vertex 0, isFirst picks vertex 1 as the end,
      // and !isFirst below picks the start.
      const Vec end = kernel.VertexGetPosition(vertices[isFirst]);
      Dir along;
      ASSERT_TRUE(Utils::EdgeGetOrientedDirection(face, edge, vertices[!isFirst], along));
      EXPECT_TRUE(AreDirsEqual(Dir(end - start), along));
      const Vec inwards = CrossProduct(kernel.FaceGetPlaneNormal(face), along);
      EXPECT_GT(DotProduct(Vec{50, 30, 10} - start, inwards), 0) << "the face lies to the left";
      const int beyond = kernel.EdgeGetFaceOtherThan(face, edge);
      EXPECT_TRUE(Utils::LieOnSameSide(face, edge, face, edge, Xform()));
      EXPECT_FALSE(Utils::LieOnSameSide(face, edge, beyond, edge, Xform()));
    }
  }
  std::set<PlacedEntity> internal, boundary;
  Utils::IdentifyInternalAndBoundaryEdges(2, faces, internal, boundary);
  // Left shares one edge with top and one with bottom. Among the 3 * 4 edges of the faces these
  // two are counted twice, which leaves 12 - 4 = 8 on the border.
  EXPECT_EQ(2U, internal.size());
  EXPECT_EQ(8U, boundary.size());
  std::vector<int> edges = {1, 2, 3, 4, 5};
  // With false the edge itself is dropped: the array begins behind 3 and runs round.
  Utils::CycleEdgeArrayToBeginWithEdge(3, edges, false);
  EXPECT_EQ((std::vector{4, 5, 1, 2}), edges);
  Xform transform;
  // No turn does this, as the directions do not enclose the same angle before and after.
  EXPECT_FALSE(Utils::CalculateTransform(transform, {}, {}, GetXAxisDir(), GetXAxisDir(), GetYAxisDir(), Dir(1, 1, 0)));
}

TEST_F(CloneSampleCsys, LooksWhereItIsTold) {
  const LiveInteraction interaction(session);
  const int plate = MakePerforatedPlate(50), block = MakeBlock();
  const BodyInstanceManager bodies({block, plate, plate}, {Xform(), Xform(), kMove});
  CloneFeatureFindingEnvironment environment(*interaction.get());
  QOR::ResultType result = QOR::ResultTypeSuccess;
  EXPECT_TRUE(environment.GetCandidates(FaceAt(block, {50, 30, 20}), result).empty());
  EXPECT_EQ(QOR::ResultTypeFailed, result);

  environment.ConfigureEnvironmentUsingBodyTagArray(bodies, {1});
  // Only the plate that is not moved is searched. Its top and bottom have 4 outer edges and 50
  // rims each, its sides 4 edges each; the walls of the holes are not flat like the face asked
  // for.
  EXPECT_EQ(2U * 54 + 4 * 4, environment.GetCandidates(FaceAt(block, {50, 30, 20}), result).size());
  environment.ConfigureEnvironmentUsingBodyTagArray(bodies);
  for (const double size : {0.0, 1.0, 150.0, 3000.0}) {
    const Vec low = kMove * Vec{300, 300, 0};
    const AlignedBox box{low, low + Vec{size, size, size}};
    std::vector<CloneFeatureCandidate> expected;
    for (const CloneFeatureCandidate& tuple : environment.GetAllFaceEdgeTuples()) {
      AlignedBox own;
      // The search by box has to agree with this plain walk, in its order too, and even for a box
      // that is a single point.
      if (environment.GetEntityGlobalBox(tuple.edge, own) && DoBoxesOverlap(own, box)) expected.push_back(tuple);
    }
    EXPECT_EQ(expected, environment.GetFaceEdgeTuplesInBox(box)) << size;
  }
}
