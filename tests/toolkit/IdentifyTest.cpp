/*
 * Asks which faces are blends, how they hang together and what they rest on. The helpers build
 * bodies with known round faces, among them links, rings and tongues whose round ends merge
 * smoothly into their neighbours without being blends. Ask runs one question and returns plain
 * lists of faces, and the tests compare these with faces found by a point on each. Further tests
 * let sheets stand in for neighbours that are not named, and check that answers follow the model
 * through a rollback and heed labels.
 */
#include <algorithm>

#include "Changing.h"
#include "adaptors/RoundedProfile.h"

using namespace kernel;

namespace {

class Identify : public KernelTest {};

constexpr double kRadius = 5;
// With a radius of 5 this is about 1.46, so the middle of the round edge between top and side is
// at x = 98.54 and z = 18.54. FaceAt needs such a point on the face itself.
const double kInto = kRadius * (1 - std::sqrt(0.5));  // how far a round edge lies below the sharp one, along each face

using Chains = std::vector<std::vector<int>>;

// Runs one question and copies the chains out, because the arrays belong to the result and go with
// it when it is freed. The order within a chain is kept, as some tests rely on its first face.
Chains Ask(const std::vector<int>& faces, int question, KYM_FACE_identify_blends_o_s options = {}) {
  KYM_FACE_identify_blends_r_s result;
  EXPECT_EQ(0, KYM_FACE_identify_blends(static_cast<int>(faces.size()), faces.data(), question, &options, &result));
  Chains chains;
  for (int i = 0; i < result.count; ++i)
    chains.emplace_back(result.chains[i].array, result.chains[i].array + result.chains[i].count);
  EXPECT_EQ(0, KYM_FACE_identify_blends_r_f(&result));
  return chains;
}

std::vector<int> Sorted(std::vector<int> faces) {
  std::ranges::sort(faces);
  return faces;
}

// A block with three round edges that meet at one corner.
struct RoundCorner {
  // Member initialisers run before the constructor's body, so the block exists when its edges are
  // rounded there.
  int body = MakeBlock();
  int alongY, alongX, upright, patch, top, front, side;

  RoundCorner() {
    EXPECT_TRUE(RoundEdges(body, {{100, 30, 20}, {50, 0, 20}, {100, 0, 10}}, kRadius));
    // The corner is a sphere of radius 5 about (95, 5, 15). Its middle lies along the diagonal, 5
    // / sqrt(3) from the centre in each direction, which leaves about 2.11 to the sharp corner.
    const double corner = kRadius * (1 - std::sqrt(1.0 / 3));
    alongY = FaceAt(body, {100 - kInto, 30, 20 - kInto});
    alongX = FaceAt(body, {50, kInto, 20 - kInto});
    upright = FaceAt(body, {100 - kInto, kInto, 10});
    patch = FaceAt(body, {100 - corner, corner, 20 - corner});
    top = TopFace(body);
    front = FaceAt(body, {50, 0, 10});
    side = FaceAt(body, {100, 30, 10});
  }
};

// Its sides taper between round ends 30 apart.
int MakeTaperedLink(double wide, double narrow) {
  // The side touches both circles, so its normal (x, z) has to satisfy 30 * x + narrow = wide. For
  // 12 and 4 that gives x = 0.267 and z = 0.964, and the side leaves the wide end at (3.2, 11.57).
  // The difference of the radii must be less than 30, or there is no such line.
  const double x = (wide - narrow) / 30, z = std::sqrt(1 - x * x);
  return MakeRoundedProfile({{wide * x, -wide * z},
                             {30 + narrow * x, -narrow * z, 1, 30, 0},
                             {30 + narrow * x, narrow * z},
                             {wide * x, wide * z, 1, 0, 0}},
                            10);
}

// A ring with such a section, the wide end about a circle with a radius of 20.
int MakeTaperedRing(double wide, double narrow) {
  // The same tangent as in the link, but the section is turned about an axis, so the sides become
  // cones. They lean by asin(x) from the flat, which makes the half angle 90 degrees less that.
  const double x = (wide - narrow) / 30, z = std::sqrt(1 - x * x), lean = std::asin(x);
  const std::array<double, 2> in{20 + wide * x, wide * z}, out{50 + narrow * x, narrow * z};  // from the axis, and up
  NetBuilder ring(BX::BodyType::Solid);
  // Adds a band between two circles about the axis, given by radius and height. The second circle
  // runs the other way round, as both bound the same face.
  const auto add = [&](const SurfacePtr& surface, double from, double low, double to, double high) {
    ring.Face(surface, true, {{ring.Ring({0, 0, low}, from)}, {ring.Ring({0, 0, high}, to, false)}});
  };
  // The four bands go once around the section: underside, outer end, upper side, inner end. Each
  // begins at the circle where the one before it ended, and the last ends where the first began,
  // so the solid closes.
  add(MakeCone(Frame({0, 0, -in[1]}, {0, 0, 1}), in[0], kPi / 2 - lean), in[0], -in[1], out[0], -out[1]);
  add(MakeTorus(Frame(), 50, narrow), out[0], -out[1], out[0], out[1]);
  add(MakeCone(Frame({0, 0, out[1]}, {0, 0, -1}), out[0], kPi / 2 - lean), out[0], out[1], in[0], in[1]);
  add(MakeTorus(Frame(), 20, wide), in[0], in[1], in[0], -in[1]);
  return ring.Commit();
}

// A link with a plate in place of the wide end.
int MakeTaperedTongue(double wide, double narrow) {
  const double x = (wide - narrow) / 30, z = std::sqrt(1 - x * x);
  return MakeRoundedProfile({{-40, -20},
                             {wide * x, -20},
                             {wide * x, -wide * z},
                             {30 + narrow * x, -narrow * z, 1, 30, 0},
                             {30 + narrow * x, narrow * z},
                             {wide * x, wide * z},
                             {wide * x, 20},
                             {-40, 20}},
                            10);
}

// Two opposite corners are round about its middle, and the others less.
int MakeLeaf(double side, double others) {
  // A radius of half the side makes the two large arcs reach the middle of each side, where they
  // meet. With a side of 10 nothing flat is left between them, and the other two corners stay
  // sharp if others is 0.
  const int body = MakeBlock(side, side, 10);
  EXPECT_TRUE(RoundEdges(body, {{0, 0, 5}, {side, side, 5}}, side / 2));
  EXPECT_TRUE(others == 0 || RoundEdges(body, {{side, 0, 5}, {0, side, 5}}, others));
  return body;
}

TEST_F(Identify, TellsBlendsFromOtherRoundFaces) {
  const int pin = MakePlate({.holes = {{20, 20, 6}}, .roundBosses = {{50, 30, 12, 15}}});
  ASSERT_TRUE(RoundEdges(pin, {{62, 30, 20}}, kRadius));
  const double foot = 12 + kInto;
  const RoundCorner corner;
  // The narrow ends are the hard cases. For radii 12 and 4 the small arc turns about 149 degrees
  // and is tangent to both sides, just like a round edge between them, and still must not be told
  // as one.
  const struct {
    const char* what;
    int face;
    int convexity;  // 0: no blend
    std::size_t sides;
  } cases[] = {
      {"round edge", corner.alongY, KYM::Convexity::Convex, 2},
      {"round corner", corner.patch, KYM::Convexity::Convex, 3},
      {"flat face", corner.top, 0, 0},
      {"foot of a pin", FaceAt(pin, {50 + foot, 30, 20 + kInto}), KYM::Convexity::Concave, 2},
      {"wall of the pin", FaceAt(pin, {62, 30, 30}), 0, 0},
      {"wall of a hole", FaceAt(pin, {26, 20, 10}), 0, 0},
      {"smaller end of a link", FaceAt(MakeTaperedLink(8, 7), {37, 5, 0}), 0, 0},
      {"much smaller end", FaceAt(MakeTaperedLink(12, 4), {34, 5, 0}), 0, 0},
      {"outer end of a ring", FaceAt(MakeTaperedRing(8, 4), {54, 0, 0}), 0, 0},
      {"end of a tongue", FaceAt(MakeTaperedTongue(7, 5), {35, 5, 0}), 0, 0},
      {"corner of a leaf", FaceAt(MakeLeaf(2 * kRadius, 0), {kInto, kInto, 5}), KYM::Convexity::Convex, 2},
      {"end of a leaf", FaceAt(MakeLeaf(20, kRadius), {20 - kInto, kInto, 5}), KYM::Convexity::Convex, 2},
  };
  for (const auto& c : cases) {
    KYM_FACE_identify_blends_o_s options;
    // Without this the result need not carry the records that are read below.
    options.recordsWanted = 1;
    KYM_FACE_identify_blends_r_s result;
    ASSERT_EQ(0, KYM_FACE_identify_blends(1, &c.face, KYM::Identify::OfFaces, &options, &result)) << c.what;
    EXPECT_EQ(c.convexity ? 1 : 0, result.count) << c.what;
    if (result.count == 1) {
      const KYM_blend_data_s& record = result.records[0].records[0];
      EXPECT_EQ(c.convexity, record.convexity) << c.what;
      EXPECT_EQ(c.sides, static_cast<std::size_t>(record.underCount)) << c.what;
      // All the blends in the table have a radius of 5, also the end of the larger leaf, whose
      // other corners are round by 10.
      EXPECT_NEAR(kRadius, record.parameters[0], 1e-9) << c.what;
      const bool isFilled = c.convexity == KYM::Convexity::Concave;
      const int side = isFilled ? KYM::BlendSide::InFront : KYM::BlendSide::Behind;
      // A blend between two sides tells where its centre lies: behind them if convex, in front if
      // it is a fillet. The corner between three round edges has no such answer, and the array may
      // then be null.
      EXPECT_EQ(c.sides == 2 ? side : 0, record.orientations ? record.orientations[0] : 0) << c.what;
    }
    EXPECT_EQ(0, KYM_FACE_identify_blends_r_f(&result));
  }
}

TEST_F(Identify, FollowsChainsAndWhatHangsOnThem) {
  const RoundCorner c;
  // The corner patch ends the chain, so the edge stands alone. Asked with patches, the chain goes
  // on over the corner to the two other edges.
  EXPECT_EQ((Chains{{c.alongY}}), Ask({c.alongY}, KYM::Identify::Chain));
  const Chains all = Ask({c.alongY}, KYM::Identify::ChainAndPatches);
  ASSERT_EQ(1u, all.size());
  EXPECT_EQ(Sorted({c.alongY, c.patch, c.alongX, c.upright}), Sorted(all[0]));

  // Only the four edges of the top are round here and the upright ones stay sharp, so the round
  // edges run directly into one another and form a ring without patches.
  const int cap = MakeBlock();
  ASSERT_TRUE(RoundEdges(cap, {{100, 30, 20}, {50, 0, 20}, {0, 30, 20}, {50, 60, 20}}, kRadius));
  const int right = FaceAt(cap, {100 - kInto, 30, 20 - kInto}), front = FaceAt(cap, {50, kInto, 20 - kInto});
  const Chains round = Ask({right, front}, KYM::Identify::Chain);
  ASSERT_EQ(1u, round.size()) << "both stand in one chain";
  EXPECT_EQ(4u, round[0].size());
  EXPECT_EQ(right, round[0][0]) << "a closed chain begins where it was asked";
}

// Two levels joined by two fillets of 5 that run into each other: each rests on the other one.
TEST_F(Identify, ChainsHoldWhatRestsOnThem) {
  const Vec3 along{0, 60, 0}, up{0, 0, 1};
  // The centres are sqrt(96 + 4) = 10 apart, twice the radius, so the two cylinders touch along
  // one line halfway between them. The lower fillet is tangent to the level at 17 - 5 = 12 and the
  // upper one to the level at 15 + 5 = 20.
  const Vec3 upper{50, 0, 15}, lower = upper + Vec3{std::sqrt(96), 0, 2}, meeting = (upper + lower) / 2;
  const Vec3 corners[] = {{0, 0, 0}, {100, 0, 0}, {100, 0, 12}, lower - 5 * up, meeting, upper + 5 * up, {0, 0, 20}};
  NetBuilder builder(BX::BodyType::Solid);
  // Gives the edge from corner i to the next. For 3 and 4 it is an arc that starts at a and turns
  // towards b, since the axis is the cross product of the two; both are 5 long, so their product
  // over 25 is the cosine of the angle.
  const auto side = [&](int i, const Vec3& by) {
    const Vec3 from = corners[i] + by, to = corners[(i + 1) % 7] + by;
    if (i != 3 && i != 4) return builder.Straight(from, to);
    const Vec3 centre = (i == 3 ? lower : upper) + by, a = from - centre, b = to - centre;
    return builder.Along(MakeCircle(Frame(centre, Cross(a, b), a), 5), {0, std::acos(Dot(a, b) / 25)});
  };
  const auto turned = [](const Net::Fin& fin) { return Net::Fin{fin.edge, !fin.forward}; };
  NetBuilder::Fins front, back;
  for (int i = 0; i < 7; ++i) {
    const Vec3 &a = corners[i], &b = corners[(i + 1) % 7];
    front.push_back(side(i, {}));
    // The far end is seen from the other side, so its outline needs both the reverse order and the
    // reverse direction of each edge. Without either the loop would not run around its face
    // properly.
    back.insert(back.begin(), turned(side(i, along)));
    const SurfacePtr surface = i == 3 || i == 4 ? MakeCylinder(Frame(i == 3 ? lower : upper, along), 5)
                                                : MakePlane(Frame(a, Cross(along, b - a)));
    // The lower fillet is hollow: the material lies outside its cylinder, so the face is turned
    // against its surface. The upper one is filled and keeps the sense of its surface.
    builder.Face(
        surface, i != 3,
        {{turned(front.back()), builder.Straight(a, a + along), side(i, along), builder.Straight(b + along, b)}});
  }
  builder.Face(MakePlane(Frame({}, -along)), true, {front});
  builder.Face(MakePlane(Frame(along, along)), true, {back});
  const int body = builder.Commit();
  // The points lie halfway along the 60. The shift by 3 turns the direction away from the line
  // where the fillets meet and into the inner part of each arc, so that FaceAt cannot hit the
  // edge.
  const int fillets[] = {FaceAt(body, lower + 30 * Unit(along) + 5 * Unit(meeting - lower - 3 * up)),
                         FaceAt(body, upper + 30 * Unit(along) + 5 * Unit(meeting - upper + 3 * up))};
  // Neither fillet continues the other, so each is a chain of its own. As one rests on the other,
  // asking with patches gives both, led by the one that was asked for.
  for (const int fillet : fillets) {
    EXPECT_EQ((Chains{{fillet}}), Ask({fillet}, KYM::Identify::Chain));
    const Chains all = Ask({fillet}, KYM::Identify::ChainAndPatches);
    ASSERT_EQ(1u, all.size());
    EXPECT_EQ(fillet, all[0][0]);
    EXPECT_EQ(Sorted({fillets[0], fillets[1]}), Sorted(all[0]));
  }
}

TEST_F(Identify, FindsWhatRestsOnFaces) {
  const RoundCorner c;
  const auto resting = [](const std::vector<int>& faces) {
    std::vector<int> found;
    for (const std::vector<int>& chain : Ask(faces, KYM::Identify::DependentOfEach))
      found.insert(found.end(), chain.begin(), chain.end());
    return Sorted(found);
  };
  // The upright edge lies between front and side and does not touch the top, so it is missing
  // here.
  EXPECT_EQ(Sorted({c.alongX, c.alongY}), resting({c.top}));
  // The patch comes in because it rests on alongX, one of the three round edges around it.
  EXPECT_EQ(Sorted({c.alongY, c.patch}), resting({c.top, c.alongX})) << "a face that was given is no answer";
}

// A sheet comes in the place of an under that is not named, and knows the face that it covers.
TEST_F(Identify, PutsSheetsInThePlaceOfMissingUnders) {
  const int pin = MakePlate({.roundBosses = {{50, 30, 12, 15}}});
  ASSERT_TRUE(RoundEdges(pin, {{62, 30, 20}}, kRadius));
  const RoundCorner corner;
  const struct {
    const char* what;
    int blend, under, missing, surface;
  } cases[] = {
      {"plane", corner.alongY, corner.top, corner.side, BX_CLASS_plane},
      {"round a pin", FaceAt(pin, {62 + kInto, 30, 20 + kInto}), FaceAt(pin, {5, 5, 20}), FaceAt(pin, {62, 30, 30}),
       BX_CLASS_cyl},
  };
  for (const auto& c : cases) {
    // A face of 0 marks the side that is to be found. Both are locals because the arrays want
    // pointers to int that is not const, and they have to live until the call is done.
    int under = c.under, none = 0;
    BX_ENTITY_array_s sides[] = {{&under, 1}, {&none, 1}};
    KYM_blend_data_s data;
    data.underCount = 2;
    data.unders = sides;
    int count = 0, *made = nullptr;
    KYM_ENTITY_track_r_s tracking;
    ASSERT_EQ(0, KYM_FACE_make_blend_unders(1, &c.blend, &data, nullptr, &count, &made, &tracking)) << c.what;
    ASSERT_EQ(1, count) << c.what;
    int surface = 0, cls = 0, body = 0, main = 0;
    BX_LOGICAL_t isConstruction = 0;
    EXPECT_EQ(0, BX_FACE_ask_surf(made[0], &surface));
    EXPECT_EQ(0, BX_ENTITY_ask_class(surface, &cls));
    EXPECT_EQ(c.surface, cls) << c.what;
    EXPECT_EQ(0, BX_FACE_ask_body(made[0], &body));
    EXPECT_EQ(0, KYM_BODY_is_construction(body, nullptr, &isConstruction, &main));
    EXPECT_TRUE(isConstruction) << c.what;
    int coveredCount = 0, *covered = nullptr;
    EXPECT_EQ(0, KYM_FACE_ask_coincident(made[0], nullptr, &coveredCount, &covered));
    // The sheet lies on the face that was left out, and the answer holds the sheet itself as well.
    EXPECT_EQ(Sorted({made[0], c.missing}), Sorted({covered, covered + coveredCount})) << c.what;
    EXPECT_EQ(1, tracking.count) << c.what;
    BX_MEMORY_free(covered);
    BX_MEMORY_free(made);
    EXPECT_EQ(0, KYM_ENTITY_track_r_f(&tracking));
  }
}

// The fillet round a disc lower than the fillet ends on a slope: a cone goes on from there.
TEST_F(Identify, PutsAConeBesideASlope) {
  const Vec3 foot{50, 30, 20}, end{50, 30, 24}, up{0, 0, 1};
  NetBuilder builder(BX::BodyType::Solid);
  builder.Polygon(std::vector<Vec3>{{0, 60, 0}, {100, 60, 0}, {100, 0, 0}, {0, 0, 0}});
  const std::vector<Vec3> rim{{0, 0, 20}, {100, 0, 20}, {100, 60, 20}, {0, 60, 20}};
  // The sides go around the rim, each from a to b, and the last closes on the first corner.
  for (int i = 0; i < 4; ++i) {
    const Vec3 &a = rim[i], &b = rim[(i + 1) % 4];
    builder.Polygon(std::array{a - 20 * up, b - 20 * up, b, a});
  }
  // The top gets an inner loop where the fillet stands, running against the ring that bounds the
  // fillet itself.
  builder.Polygon(rim).loops.push_back({.fins = {builder.Ring(foot, 20, false)}});
  // The tube's centre is 20 from the axis at a height of 30. At a height of 24 that is 6 below it,
  // so the tube is 8 nearer to the axis and the radius there is 12, short of an upright tangent.
  builder.Face(MakeTorus(Frame(foot + 10 * up, up), 20, 10), false,
               {{builder.Ring(foot, 20)}, {builder.Ring(end, 12, false)}});
  builder.Face(MakePlane(Frame(end, up)), true, {{builder.Ring(end, 12)}});
  const int body = builder.Commit(), fillet = FaceAt(body, {64, 30, 22});
  int plane = FaceAt(body, {5, 5, 20}), none = 0, count = 0, *made = nullptr, surface = 0;
  BX_ENTITY_array_s sides[] = {{&plane, 1}, {&none, 1}};
  KYM_blend_data_s data;
  data.underCount = 2;
  data.unders = sides;
  ASSERT_EQ(0, KYM_FACE_make_blend_unders(1, &fillet, &data, nullptr, &count, &made, nullptr));
  ASSERT_EQ(1, count);
  BX_CONE_sf_s cone;
  EXPECT_EQ(0, BX_FACE_ask_surf(made[0], &surface));
  ASSERT_EQ(0, BX_CONE_ask(surface, &cone));
  EXPECT_NEAR(12, cone.radius, 1e-9);
  // The cone opens downwards, so its axis points down. At the end of the fillet it goes up 8 while
  // it closes in by 6, which is the half angle expected below.
  EXPECT_NEAR(-1, cone.basis.axis.coord[2], 1e-9);
  EXPECT_NEAR(std::atan2(6, 8), cone.halfAngle, 1e-9);
  BX_MEMORY_free(made);
}

TEST_F(Identify, TellsOfTheModelAsItIs) {
  const int block = MakeFilletBlock(kRadius), fillet = FaceAt(block, {100 - kInto, 30, 20 - kInto});
  // Asks afresh each time and gives 0 if the fillet is not told as a blend, so that a lost blend
  // fails the comparison rather than reading a missing record.
  const auto radius = [&] {
    KYM_FACE_identify_blends_o_s options;
    options.recordsWanted = 1;
    KYM_FACE_identify_blends_r_s result;
    EXPECT_EQ(0, KYM_FACE_identify_blends(1, &fillet, KYM::Identify::OfFaces, &options, &result));
    const double told = result.count == 1 ? result.records[0].records[0].parameters[0] : 0;
    KYM_FACE_identify_blends_r_f(&result);
    return told;
  };
  EXPECT_NEAR(kRadius, radius(), 1e-9);
  int partition = 0, mark = 0;
  ASSERT_EQ(0, BX_ENTITY_ask_partition(block, &partition));
  // The mark has to be set before the change, as it is what the model goes back to. After the
  // return the answer must be 5 again, so a radius remembered from the changed model would show.
  ASSERT_EQ(0, BX_PARTITION_make_pmark(partition, &mark));
  ASSERT_EQ(0, Change({{fillet, Blended(8)}}));
  EXPECT_NEAR(8, radius(), 1e-9);
  ASSERT_EQ(0, BX_PMARK_goto_2(mark, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr));
  EXPECT_NEAR(kRadius, radius(), 1e-9);
}

TEST_F(Identify, BelievesLabels) {
  const int block = MakeBlock(), top = TopFace(block);
  // The top of a plain block is labelled as a blend between two of its sides. By its shape it is
  // none, so whatever is found below comes from the label alone.
  int faces[] = {FaceAt(block, {100, 30, 10}), FaceAt(block, {50, 0, 10})};
  BX_ENTITY_array_s unders[] = {{&faces[0], 1}, {&faces[1], 1}};
  double radii[] = {2, 2};
  KYM_blend_data_s label;
  label.underCount = 2;
  label.unders = unders;
  label.parameterType = KYM::BlendParameters::FaceOffsets;
  label.parameterCount = 2;
  label.parameters = radii;
  ASSERT_EQ(0, KYM_FACE_set_blend(top, &label, nullptr));

  KYM_FACE_identify_blends_o_s onlyLabelled;
  onlyLabelled.labelled = 1;
  onlyLabelled.unlabelled = 0;
  // The side is given too but carries no label, so it must not appear.
  EXPECT_EQ((Chains{{top}}), Ask({top, faces[0]}, KYM::Identify::OfFaces, onlyLabelled));
  EXPECT_EQ((Chains{}), Ask({top}, KYM::Identify::OfFaces)) << "asked for unlabelled ones";
  // The label names this side as one that the top rests on, and that is enough to find the top
  // from it.
  EXPECT_EQ((Chains{{top}}), Ask({faces[0]}, KYM::Identify::DependentOfEach, onlyLabelled));
  const int twice[] = {top, top};
  EXPECT_EQ(KYM::Error::GivenTwice, KYM_FACE_identify_blends(2, twice, KYM::Identify::OfFaces, &onlyLabelled, nullptr));
}

}  // namespace
