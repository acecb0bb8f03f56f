// Drawings whose edges are changed as faces.

#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureConnectionArray.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "geometry/Bezier.h"
#include "host/Enums.h"
#include "interaction/Reference.h"
#include "modelling/FaceChanger.h"
#include "modelling/Model.h"
#include "relations/EquivalenceClass.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/Solver.h"
#include "support/Interaction.h"
#include "update/UpdateManager.h"
#include "update/drawings/OffsetCurveChangeStores.h"
#include "update/drawings/ProfileCurves.h"
#include "update/drawings/ProfileSweepManager.h"
#include "update/solved/CurveChangeData.h"
#include "update/solved/EntityChangesForUpdate.h"

using namespace VOVERAD019;

namespace {

using Points = std::vector<Vec3>;

class Profiles : public testing::Test {
 protected:
  Profile* Draw(int body) {
    return Profile::Create(interaction_, {QORBody::FromTag(body)}, {}, GetZAxisDir(), GetXAxisDir(), nullptr);
  }

  // Returned as a set, so that comparing two results ignores the order in which the kernel lists
  // the edges.
  static std::set<int> GetEdges(int body) {
    const KernelTags edges = QORBody::FromTag(body).GetOwnEdges();
    return {edges.begin(), edges.end()};
  }

  // What an update does with solved changes: it gives the edges faces, moves these, and makes edges of them again.
  bool Apply(const std::map<int, Vec>& moves) {
    // The manager and its solver are made on the first call and kept, so later calls in the same
    // test meet the state that earlier ones left.
    if (!interaction_->GetUpdateManager()) interaction_->EnsureUpdateManager();
    UpdateManager& update = *interaction_->GetUpdateManager();
    if (!update.GetSolver()) update.InitialiseForFinding();
    std::set<int> edges;
    EntityChangesForUpdate changes;
    for (const auto& [entity, way] : moves) {
      // Edges are collected here to be given faces. A vertex just gets an entry in changes, and an
      // edge with a zero way still gets a face.
      if (kernel_.EntityIsEdge(entity)) edges.insert(entity);
      GeometryChangeForUpdate change;
      change.SetChange(GeometryChangeForUpdate::Moved);
      change.SetTransform(Xform(Rot(), way));
      changes.AddOrUpdateEntityChange(QORBody::QORBodyOfEntity(entity), entity, change);
    }
    ProfileSweepManager& sweeps = update.EnsureProfileSweepManager();
    // A result other than zero means failure, and nothing has been moved yet.
    if (sweeps.PrepareProfilesForUpdate(edges, false, *update.GetSolver())) return false;
    facesOfEdges_ = sweeps.GetProfileMappingData().faceOfEdge;
    // Both calls rewrite changes in place. After the mapping the entries are keyed by swept faces
    // instead of edges, which is why the loop below takes whatever is not a vertex for a face.
    sweeps.DuplicateChangesOfSweptPairs(changes);
    sweeps.MapToSweptEntities(changes);
    FaceChanger::Changes faces, left, none;
    for (const QORBody& body : changes.GetBodies()) {
      for (const auto& [entity, change] : *changes.GetBodyChanges(body)) {
        (kernel_.EntityIsVertex(entity) ? left : faces).emplace(entity, change);
      }
    }
    // Needs at least one edge in moves, since faces would otherwise be empty, and edges of a
    // single body, since the changer is given just this one.
    const QORBody body = interaction_->EntityGetParentBody(faces.begin()->first);
    ConfigureConnectionArray connections;
    FaceChanger changer(interaction_, {body}, false, nullptr, connections, LaminarEdgeControlDataUnitArray(),
                        QOR::StepFaceOff, QOR::StepFaceOff);
    // The vertices that have no faces to carry them are moved first. Each step runs only if the
    // one before succeeded, and ChangeFaces reports success as 0.
    const bool isChanged = Model::ApplyProfileEdgeChanges(interaction_, none, left, {}) &&
                           changer.Setup(faces, nullptr, &update, nullptr) && changer.ChangeFaces() == 0;
    // Reverting stands on the left of the && so that it also runs after a failed change; the other
    // way round the drawing would be left with its faces.
    return sweeps.RevertSweptProfiles() && isChanged;
  }

  // interaction_ is built on session_, so the session must be declared before it and is destroyed
  // after it.
  KernelSession session_;
  LiveInteraction interaction_{session_};
  BXUtils kernel_;
  std::map<int, int> facesOfEdges_;  // in the last change
};

}  // namespace

TEST_F(Profiles, GetFacesForAWhile) {
  const Points square = {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}};
  // The first two edges lie in one straight line, so their faces lie in one plane.
  const Points bent = {{0, 0, 0}, {5, 0, 0}, {10, 0, 0}, {10, 10, 0}};
  const auto branched = [] {
    NetBuilder star(BX::BodyType::Wire);
    for (const Vec3& tip : {Vec3{10, 0, 0}, Vec3{0, 10, 0}, Vec3{-10, 0, 0}, Vec3{0, -10, 0}}) star.Straight({}, tip);
    return star.Commit();
  };
  const auto disc = [] {
    NetBuilder ring(BX::BodyType::Wire);
    ring.Ring({20, 20, 0}, 5);
    return ring.Commit();
  };
  const struct {
    const char* what;
    int body;
  } cases[] = {
      {"closed", MakeWire(square, true)}, {"open", MakeWire(bent, false)}, {"branched", branched()}, {"round", disc()}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    ASSERT_TRUE(Draw(c.body));
    const std::string before = Dump(c.body);
    const std::set<int> edges = GetEdges(c.body);
    // Grows by one edge a turn and is not emptied, so the square is tried with one, two, three and
    // four of its edges swept while the rest stay plain.
    std::map<int, Vec> moves;
    for (const int edge : edges) {
      moves[edge] = {};
      EXPECT_TRUE(Apply(moves)) << moves.size();
      EXPECT_EQ(before, Dump(c.body)) << moves.size();
      // An equal shape is not enough: the edges must come back under their old tags, by which
      // moves still names them on the next turn.
      EXPECT_EQ(edges, GetEdges(c.body)) << moves.size();
      EXPECT_TRUE(LinksAgree(c.body)) << moves.size();
    }
  }
}

TEST_F(Profiles, MoveTheirEdges) {
  const Points square = {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}};
  const Vec stays, right{3, 0, 0};
  const struct {
    const char* what;
    // An edge listed with the way stays still gets a face, while one left out does not. That is
    // the difference between the second case and the third, where the ends of the side are moved
    // as vertices instead.
    std::vector<std::pair<Vec3, Vec>> edges, vertices;  // by their places, with their ways
    Points after;
    bool mayCross = false;
  } cases[] = {
      {"as a whole",
       {{{5, 0, 0}, right}, {{10, 5, 0}, right}, {{5, 10, 0}, right}, {{0, 5, 0}, right}},
       {},
       {{3, 0, 0}, {13, 0, 0}, {13, 10, 0}, {3, 10, 0}}},
      {"a side beside others that have faces",
       {{{5, 0, 0}, stays}, {{10, 5, 0}, right}, {{5, 10, 0}, stays}},
       {},
       {{0, 0, 0}, {13, 0, 0}, {13, 10, 0}, {0, 10, 0}}},
      {"a side beside others that have none",
       {{{10, 5, 0}, right}},
       {{{10, 0, 0}, right}, {{10, 10, 0}, right}},
       {{0, 0, 0}, {13, 0, 0}, {13, 10, 0}, {0, 10, 0}}},
      {"a side alone, whose drawing may cross itself",
       {{{10, 5, 0}, right}},
       {},
       {{0, 0, 0}, {13, 0, 0}, {13, 10, 0}, {0, 10, 0}},
       true},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    // Set in each case because the interaction is shared and would carry the value of the previous
    // case over.
    interaction_->SetAllowSelfIntersectingProfileBodies(c.mayCross);
    const int body = MakeWire(square, true);
    ASSERT_TRUE(Draw(body));
    // Made before the change, to see below that it follows the side to its new place.
    const Reference* const side = Reference::Create(interaction_, EdgeAt(body, {10, 5, 0}), nullptr, nullptr);
    std::map<int, Vec> moves;
    // Places are turned into tags before anything moves, as they describe the undeformed square.
    for (const auto& [place, way] : c.edges) moves[EdgeAt(body, place)] = way;
    for (const auto& [place, way] : c.vertices) moves[VertexAt(body, place)] = way;
    EXPECT_TRUE(Apply(moves));
    EXPECT_EQ(Dump(MakeWire(c.after, true)), Dump(body));
    // In each case the side goes 3 to the right, so its middle goes from x = 10 to x = 13.
    EXPECT_EQ(EdgeAt(body, {13, 5, 0}), side->GetEntityTag());
  }
}

// Each update starts where the first one did.
TEST_F(Profiles, KeepTheirFacesForTheNextStep) {
  const int body = MakeWire(Points{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}}, true);
  ASSERT_TRUE(Draw(body));
  // Marks the partition with the square still unchanged; each step ends by going back here.
  const int start = kernel_.PartitionMakePmark(QORBody::FromTag(body).GetPartition());
  const int side = EdgeAt(body, {10, 5, 0});
  std::map<int, int> firstFaces;
  // A large step, one that hardly moves the side, and one the other way, which puts the side at x
  // = 13, 10.000001 and 5.
  for (const double by : {3.0, 1e-6, -5.0}) {
    ASSERT_TRUE(Apply({{side, {by, 0, 0}}})) << by;
    EXPECT_EQ(Dump(MakeWire(Points{{0, 0, 0}, {10 + by, 0, 0}, {10 + by, 10, 0}, {0, 10, 0}}, true)), Dump(body));
    // The first step sets the measure: later steps must find the same face tags for the same
    // edges, even though the kernel has been rolled back in between.
    if (firstFaces.empty()) firstFaces = facesOfEdges_;
    EXPECT_EQ(firstFaces, facesOfEdges_);
    // Without this the steps would add up, and the last would end at x = 8.000001 instead of 5.
    ASSERT_TRUE(kernel_.PmarkGoto(start));
  }
}

TEST_F(Profiles, TakeNoFacesFromOtherSheets) {
  const QORBody sheet = QORBody::FromTag(MakeWire(Points{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}}, false));
  std::vector<std::pair<int, int>> faces;
  // The wire is swept directly, without a Profile or a sweep manager, so this sheet does not come
  // from a drawing. Reverting must refuse it and leave it unchanged.
  ASSERT_TRUE(Profile::SweepToSheetBody(interaction_, sheet, GetZAxisDir(), 1, faces));
  const std::string before = Dump(sheet.tag());
  EXPECT_FALSE(Profile::RevertToWireBody(interaction_, sheet));
  EXPECT_EQ(before, Dump(sheet.tag()));
}

TEST_F(Profiles, HaveOnePointWhereTheirEdgesMeet) {
  const int bodies[] = {MakeWire(Points{{0, 0, 0}, {10, 0, 0}}, false),
                        MakeWire(Points{{10, 0, 0}, {10, 10, 0}}, false),
                        MakeWire(Points{{20, 0, 0}, {10, 0, 0}}, false)};
  std::vector<QORBody> wires;
  std::vector<Object*> corners;
  for (const int body : bodies) {
    wires.push_back(QORBody::FromTag(body));
    corners.push_back(Reference::Create(interaction_, VertexAt(body, {10, 0, 0}), nullptr));
  }
  const Profile* const profile = Profile::Create(interaction_, wires, {}, GetZAxisDir(), GetXAxisDir(), nullptr);
  ASSERT_TRUE(profile);
  ProfileModelUtils& utils = interaction_->GetProfileModelUtils();
  const int corner = VertexAt(bodies[0], {10, 0, 0});
  // The three wires have ends at the same point, but lying there does not count: until the corners
  // are declared identical, the vertex is coincident with itself alone.
  EXPECT_EQ(std::vector<int>{corner}, utils.ProfileVertexGetCoincidentVertices(corner));
  EXPECT_FALSE(utils.ProfileVertexIsAtYJunction(corner));
  QOR::ResultType result{};
  ASSERT_TRUE(EquivalenceClass::Create(interaction_, QOR::EquivalenceClassTypeIdentical, corners, result));
  EXPECT_EQ(3u, utils.ProfileVertexGetCoincidentVertices(corner).size());
  EXPECT_TRUE(utils.ProfileVertexIsAtYJunction(corner));

  EXPECT_TRUE(interaction_->TestMergeCoiVerticesOfProfileBodies(true));
  ASSERT_EQ(1u, profile->GetWireBodies().size());
  // Three edges have six ends; the three at (10, 0, 0) become one vertex, which leaves 6 - 2 = 4.
  EXPECT_EQ(4u, profile->GetWireBodies().front().GetVertices(interaction_->GetInterfaceVersion()).size());
}

TEST(ProfileCurves, FindWhatHasHappenedToTheirBases) {
  constexpr int kEdge = 1, kFace = 2, kUnswept = 3, kGone = 4;
  const std::map<int, GeometryChangeForUpdate> changes = {{kEdge, {}}, {kFace, {}}, {kUnswept, {}}};
  ProfileMappingData mapping;
  mapping.faceOfEdge = {{kEdge, kFace}, {kGone, 0}};
  // This store looks an edge up through the face it was swept to. An edge without a mapping finds
  // nothing even if it has a change of its own, and neither does one mapped to 0. Addresses are
  // compared, so the stores must point into changes and not copy it.
  const QSNChangeStoreForSweptOffsetCurves swept(changes, mapping);
  EXPECT_EQ(&changes.at(kFace), swept.GetChange(kEdge));
  EXPECT_EQ(nullptr, swept.GetChange(kUnswept));
  EXPECT_EQ(nullptr, swept.GetChange(kGone));
  QSNChangeStoreForVirtualOffsetCurves pending(changes);
  EXPECT_EQ(&changes.at(kEdge), pending.GetChange(kEdge));
  // Once processed, an edge yields no change any more, though the map still holds it.
  pending.AddProcessedEntity(kEdge);
  EXPECT_EQ(nullptr, pending.GetChange(kEdge));
}

// Inner points keep their height over the chord and their share of its length. Stretching the
// chord from 4 to 8 takes (1, 2) to (2, 2); turning it onto y takes (1, 2) to (-2, 1).
TEST(ProfileCurves, KeepTheirHeightBetweenMovedEnds) {
  const std::vector<Vec> arch = {{0, 0, 0}, {1, 2, 0}, {3, 2, 0}, {4, 0, 0}};
  const std::vector<Vec> peak = {{0, 0, 0}, {2, 3, 0}, {4, 0, 0}};
  const Dir up(0, 1, 0), slant(1, 1, 0);
  const struct {
    const char* what;
    std::vector<Vec> points;
    // The index of the end point, its new position and, if given, the direction of its tangent.
    // With a tangent the neighbouring point turns onto it at its old distance: (1, 2) is sqrt(5)
    // from the start and becomes (0, sqrt(5)). A single inner point must lie on both tangents,
    // here y = x and x = 6, so at (6, 6); parallel ones give no curve.
    MovedEnd start, end;
    std::vector<Vec> expected;  // none: there is no such curve
  } cases[] = {
      {"stretched", arch, {0, {}, {}}, {3, {8, 0, 0}, {}}, {{}, {2, 2, 0}, {6, 2, 0}, {8, 0, 0}}},
      {"turned", arch, {0, {}, {}}, {3, {0, 4, 0}, {}}, {{}, {-2, 1, 0}, {-2, 3, 0}, {0, 4, 0}}},
      {"steep at its end", arch, {0, {}, up}, {3, {4, 0, 0}, {}}, {{}, {0, std::sqrt(5), 0}, {3, 2, 0}, {4, 0, 0}}},
      {"where the tangents meet", peak, {0, {}, slant}, {2, {6, 0, 0}, up}, {{}, {6, 6, 0}, {6, 0, 0}}},
      {"parallel tangents", peak, {0, {}, up}, {2, {6, 0, 0}, up}, {}},
      {"without length", arch, {0, {}, {}}, {3, {}, {}}, {}},
  };
  for (const auto& c : cases) {
    const auto points = ReshapeControlPolygonForMovedEnds(c.points, GetZAxisDir(), c.start, c.end);
    ASSERT_EQ(!c.expected.empty(), points.has_value()) << c.what;
    for (std::size_t i = 0; i < c.expected.size(); ++i) {
      EXPECT_NEAR(0, ((*points)[i] - c.expected[i]).Length(), 1e-12) << c.what << i;
    }
  }
}

TEST_F(Profiles, CutCurvesToTheirEdges) {
  BcurveDef arch = MakeBezier({{0, 0, 0}, {1, 2, 0}, {3, 2, 0}, {4, 0, 0}});
  const int curve = kernel_.BcurveCreate(arch);
  KernelTags edges;
  // The edge starts at parameter 0.25, at (0.90625, 1.125), and not where the curve does. A result
  // built from the whole control polygon would start at the origin and fail below.
  ASSERT_NE(0, kernel_.CurvesMakeWireBody({curve}, {{0.25, 1}}, true, &edges));
  BcurveChangeData change;
  const KernelTags ends = kernel_.EdgeGetVertices(edges[0]);
  const Vec start = kernel_.VertexGetPosition(ends[0]);
  // Ways and not positions, keyed by vertex: the start stays and the end goes from (4, 0, 0) to
  // (8, 0, 0).
  change.endTranslations = {{ends[0], {}}, {ends[1], {4, 0, 0}}};
  const std::optional<BcurveDef> moved = GenerateProfileBcurveDef(kernel_, edges[0], GetZAxisDir(), change);
  ASSERT_TRUE(moved);
  EXPECT_NEAR(0, (moved->controlPoints.front() - start).Length(), 1e-9);
  EXPECT_NEAR(0, (moved->controlPoints.back() - Vec(8, 0, 0)).Length(), 1e-9);
  EXPECT_NE(0, kernel_.BcurveCreate(*moved));
}

TEST_F(Profiles, CutClosedCurvesAlsoOverTheirJoint) {
  BcurveDef round;
  round.degree = 2;
  round.isClosed = round.isPeriodic = true;
  round.controlPoints = {{10, 0, 0},    {10, 10, 0}, {0, 10, 0},   {-10, 10, 0}, {-10, 0, 0},
                         {-10, -10, 0}, {0, -10, 0}, {10, -10, 0}, {10, 0, 0}};
  // The parameter runs from 0 to 4 and the joint lies at (10, 0, 0), where 4 meets 0.
  round.knots = {0, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 4};
  // The first piece stays clear of the joint. The others run over it: 4.5 means 0.5 of the next
  // round, and the middle of the last piece is the joint itself.
  for (const Interval& piece : {Interval{0.5, 1.5}, {3.5, 4.5}, {3, 5}}) {
    KernelTags edges;
    ASSERT_NE(0, kernel_.CurvesMakeWireBody({kernel_.BcurveCreate(round)}, {piece}, true, &edges));
    BcurveChangeData change;
    // Neither end moves, so the new curve must cover the same piece.
    for (const int end : kernel_.EdgeGetVertices(edges[0])) change.endTranslations[end] = {};
    const std::optional<BcurveDef> same = GenerateProfileBcurveDef(kernel_, edges[0], GetZAxisDir(), change);
    ASSERT_TRUE(same) << piece.low;
    Vec middle;
    // Starts at a value that fails the check below if the kernel does not set it.
    double distance = -1;
    ASSERT_TRUE(kernel_.EdgeGetMidPosition(edges[0], middle));
    // The middle is tested because the ends alone would not tell this piece from the rest of the
    // round, which has the same two ends.
    EXPECT_TRUE(kernel_.GeometryGetDistanceToVector(kernel_.BcurveCreate(*same), middle, distance));
    EXPECT_NEAR(0, distance, 1e-9) << piece.low;
  }
}
