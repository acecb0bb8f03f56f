/*
 * Checks the toolkit's sheet metal calls on a plate bent once: a level part 2 thick, an upright
 * part at a right angle to it and the joint between them. The fixture adds a bend feature to that
 * body, and the tests ask for faces, joints, axes and partner faces by tag. Many calls report
 * through result_, which is read before another call can overwrite it. The last test builds its
 * own bodies with a sharp corner instead.
 */
#include "BentPlate.h"
#include "adaptors/kernel/BXUtils.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "support/KernelTest.h"

using namespace VOVERAD019;

// The bent plate is a base, so its body exists before parameters_ names it, and feature_ has to
// follow parameters_ because it is made from them.
class PlateToolkit : public KernelTest, protected BentPlate {
 protected:
  FeatureMultipleBodyParameters parameters_{{QORBody::FromTag(body_)}, kVersion, 0, false, true};
  const KernelTag feature_ = MakeBendFeature(parameters_);
  QOR::ResultType result_ = QOR::ResultTypeSuccess;
};

TEST_F(PlateToolkit, KnowsItsFaces) {
  ASSERT_NE(0, level_);
  // The end face is added as a border first; the list below then holds the inner layer, the outer
  // layer and the border, in that order.
  KYMUtils::AddPlateBorderFaces(kVersion, level_, {end_}, &result_);
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  KernelTags faces;
  EXPECT_TRUE(KYMUtils::AskPlateFaces(kVersion, level_, faces));
  EXPECT_EQ((KernelTags{levelInner_, levelOuter_, end_}), faces);
  EXPECT_TRUE(KYMUtils::IsFaceOnFirstLayer(kVersion, levelInner_, level_));
  EXPECT_FALSE(KYMUtils::IsFaceOnFirstLayer(kVersion, levelOuter_, level_));
  EXPECT_TRUE(KYMUtils::IsBorderFace(kVersion, end_));
  EXPECT_FALSE(KYMUtils::IsLayerFace(kVersion, end_));
  EXPECT_NEAR(2, KYMUtils::AskPlateThickness(kVersion, level_), 1e-8);
  EXPECT_EQ(EntityClass::Plane, KYMUtils::AskPlateLayerGeometryClass(kVersion, level_));
  EXPECT_EQ(level_, KYMUtils::GetEdgePlate(kVersion, EdgeAt(body_, {50, 0, 2})));
  EXPECT_EQ(upright_, KYMUtils::GetVertexPlate(kVersion, VertexAt(body_, {105, 0, 60})));
  // A face of the bend belongs to neither plate, which is an answer of 0 and no failure.
  EXPECT_EQ(0, KYMUtils::AskFacePlate(kVersion, innerBend_, &result_));
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  Vec position;
  // The inside plane of the upright lies at x = 103, with its normal pointing back over the level
  // plate; the outer layer is at 105.
  const Vec normal = KYMUtils::PlateGetInsidePlane(kVersion, upright_, &position, &result_, true);
  EXPECT_TRUE(AreVectorsEqual({-1, 0, 0}, normal));
  EXPECT_NEAR(103, position.x, 1e-8);

  // Without a plate nothing is asked, and with a dead one the toolkit fails.
  EXPECT_TRUE(KYMUtils::AskPlateJoints(kVersion, 0, &result_).empty());
  EXPECT_EQ(QOR::ResultTypeNotFound, result_);
  EXPECT_EQ(0, KYMUtils::AskPlateThickness(kVersion, end_, &result_));
  EXPECT_EQ(QOR::ResultTypeFailed, result_);
  EXPECT_EQ(0, KYMUtils::AskJointRadius(kVersion, end_, &result_));
  EXPECT_EQ(QOR::ResultTypeSuccess, result_) << "what is no joint has no radius";
  // An identifier of 0 is refused, and the plate keeps the 1 it had.
  KYMUtils::SetPlateIdentifier(kVersion, level_, 0, &result_);
  EXPECT_EQ(QOR::ResultTypeNotFound, result_);
  EXPECT_EQ(1, KYMUtils::AskPlateIdentifier(kVersion, level_));
}

TEST_F(PlateToolkit, FindsWhatJoinsThePlates) {
  KernelTag joint = 0;
  // The joint is found whichever plate is named first, and the tree from the level plate lists the
  // upright but not the level plate itself.
  EXPECT_TRUE(KYMUtils::FindJointBetweenPlates(kVersion, level_, upright_, &joint, &result_));
  EXPECT_EQ(joint_, joint);
  EXPECT_EQ(joint_, KYMUtils::GetJointConnectingPlates(kVersion, upright_, level_));
  EXPECT_EQ(KernelTags{upright_}, KYMUtils::GetPlatePlateConnectorTree(kVersion, level_));
  EXPECT_FALSE(KYMUtils::IsJointParallel(kVersion, joint_, &result_));
  EXPECT_EQ(QOR::ResultTypeSuccess, result_);
  EXPECT_FALSE(KYMUtils::CalculateDominantPlateSide(kVersion, level_));

  KernelTag inner = 0;
  KernelTag outer = 0;
  // The 7 is there to show that the list gets emptied and is not just left alone.
  KernelTags tags = {7};
  KYMUtils::AskJointBendFaces(kVersion, joint_, inner, outer, tags);
  EXPECT_EQ((std::pair{innerBend_, outerBend_}), (std::pair{inner, outer}));
  EXPECT_TRUE(tags.empty()) << "no layers meet directly";
  std::pair<double, double> extents;
  EXPECT_TRUE(KYMUtils::GetPlateExtentsFromBend(kVersion, level_, upright_, extents));
  // The bend takes 5 off each plate, its inner radius 3 plus the thickness 2: 105 - 5 = 100 is
  // left of the level plate and 60 - 5 = 55 of the upright.
  EXPECT_NEAR(100, extents.first, 1e-8);
  EXPECT_NEAR(55, extents.second, 1e-8);

  EXPECT_EQ(feature_, KYMUtils::DetermineCPFForConnector(joint_, parameters_));
  EXPECT_EQ(joint_, KYMUtils::DetermineConnectorForCPF(feature_, parameters_, &tags));
  EXPECT_EQ((KernelTags{level_, upright_}), tags);
}

// Where the layers meet, the axis type says how far outwards or inwards.
TEST_F(PlateToolkit, BendsAboutAnAxis) {
  // The inner layers, extended, meet at (103, 2) and the outer ones at (105, 0). With an offset
  // the axis moves from there by the radius, to smaller x and larger z: with 3 from the inner
  // corner to (100, 5) and from the outer one to (102, 3), with 4 from the inner one to (99, 6).
  const struct {
    QOR::ConnectorAxisType type;
    double radius, x, z;
  } cases[] = {
      {QOR::ConnectorAxisTypeInside, 3, 103, 2},           {QOR::ConnectorAxisTypeOutside, 3, 105, 0},
      {QOR::ConnectorAxisTypeInsidePlusOffset, 3, 100, 5}, {QOR::ConnectorAxisTypeOutsidePlusOffset, 3, 102, 3},
      {QOR::ConnectorAxisTypeInsidePlusOffset, 4, 99, 6},
  };
  Vec position;
  Dir direction;
  for (const auto& c : cases) {
    KYMUtils::SetJointAxisType(kVersion, joint_, KYMUtils::GetKYMJointAxisType(c.type), &result_);
    KYMUtils::SetJointRadius(kVersion, joint_, c.radius, &result_);
    // The caller passes the default type, so the type just set on the joint decides. Only x and z
    // are compared, because the axis runs along y; the construction point below is also fixed in
    // y, at half the width.
    KYMUtils::GetJointPositionAndDirection(parameters_, joint_, QOR::ConnectorAxisTypeDefault, position, direction,
                                           &result_, true);
    EXPECT_EQ(QOR::ResultTypeSuccess, result_) << c.type;
    EXPECT_NEAR(c.x, position.x, 1e-8) << c.type;
    EXPECT_NEAR(c.z, position.z, 1e-8) << c.type;
    EXPECT_TRUE(AreDirsParallel(GetYAxisDir(), direction));
    const Vec point = KYMUtils::GetJointConstructionPoint(parameters_, joint_, QOR::ConnectorAxisTypeDefault, result_);
    EXPECT_TRUE(ArePositionsCoincident({c.x, kWidth / 2, c.z}, point)) << c.type;
  }

  // The real bend has another radius, and nothing else is allowed.
  KYMUtils::GetJointPositionAndDirection(parameters_, joint_, QOR::ConnectorAxisTypeDefault, position, direction,
                                         &result_, false);
  EXPECT_EQ(QOR::ResultTypeFailed, result_);
  // Neither the joint nor the caller knows.
  KYMUtils::SetJointAxisType(kVersion, joint_, KYM::JointAxis::Default);
  KYMUtils::GetJointPositionAndDirection(parameters_, joint_, QOR::ConnectorAxisTypeDefault, position, direction,
                                         &result_, true);
  EXPECT_EQ(QOR::ResultTypeNotFound, result_);
}

// The two faces may come in either order: planes 2 apart pass, and so do the inner and outer
// cylinders of the bend. Faces at a right angle do not, nor does a face paired with itself.
TEST_F(PlateToolkit, HasTwoSidesLikeAShell) {
  double thickness = 0;
  EXPECT_TRUE(KYMUtils::AreFacesShellLike(innerBend_, outerBend_, thickness));
  EXPECT_NEAR(2, thickness, 1e-8);
  EXPECT_TRUE(KYMUtils::AreFacesShellLike(levelOuter_, levelInner_, thickness));
  EXPECT_NEAR(2, thickness, 1e-8);
  EXPECT_FALSE(KYMUtils::AreFacesShellLike(levelInner_, uprightInner_, thickness));
  EXPECT_FALSE(KYMUtils::AreFacesShellLike(innerBend_, innerBend_, thickness));
}

// With its side faces the bend is a feature that leads from border to border.
TEST_F(PlateToolkit, LeadsFromBorderToBorderAcrossTheBend) {
  EXPECT_EQ(KernelTags(), KYMUtils::GetBendFeatureFaces(kVersion, feature_, parameters_)) << "only the bend itself";
  const KernelTag side = FaceAt(body_, {50, 0, 1});
  const KernelTag whole = KYMUtils::MakeFeature(parameters_, {.topols = {innerBend_, side, outerBend_},
                                                              .labels = {1, 2, 3},
                                                              .canonicalTopols = 3,
                                                              .type = KYM::FeatureType::Complex,
                                                              .identifier = 5});
  const KernelTag top = FaceAt(body_, {104, 20, 60});
  // The partners expected below are the borders of the two plates, so both are added before the
  // mappings are asked for.
  KYMUtils::AddPlateBorderFaces(kVersion, level_, {end_});
  KYMUtils::AddPlateBorderFaces(kVersion, upright_, {top});
  Vec position;
  EXPECT_EQ(KernelTags{side}, KYMUtils::GetBendFeatureFaces(kVersion, whole, parameters_, &position));
  EXPECT_NEAR(100, position.x, 1e-8);
  // The two partners come sorted by tag with the side face behind them, while the pairs further
  // down hold both directions.
  const KernelTags expected = {std::min(end_, top), std::max(end_, top), side};
  EXPECT_EQ((std::vector<KernelTags>{expected}), KYMUtils::GetBendPartnerFaceMappings(kVersion, whole, parameters_));
  EXPECT_EQ((std::set<std::pair<KernelTag, KernelTag>>{{end_, top}, {top, end_}}),
            KYMUtils::GetBendPartnerFacePairs(kVersion, whole, parameters_));
}

// The inner and the outer layers of a sharp corner meet in an edge each. Which of them was made first does not matter.
TEST_F(PlateToolkit, BendsAboutTheRightEdgeOfASharpCorner) {
  std::vector<ProfileCorner> corners = {{0, 0}, {105, 0}, {105, 60}, {103, 60}, {103, 2}, {0, 2}};
  // Each pass starts the same outline one corner further on, so the faces are made in another
  // order while the shape stays the same.
  for (std::size_t start = 0; start < corners.size(); ++start, std::ranges::rotate(corners, corners.begin() + 1)) {
    const int body = MakeRoundedProfile(corners, kWidth);
    const auto plateOf = [&](const Vec3& inner, const Vec3& outer, int identifier) {
      const KernelTags layers = {FaceAt(body, inner), FaceAt(body, outer)};
      QORBody::FromTag(body).MakeOffsetRelations(kVersion, {{.first = {layers[0]}, .second = {layers[1]}, .offset = 2}},
                                                 1e-6, 1e-6);
      return KYMUtils::MakePlate(kVersion, {layers[0]}, {layers[1]}, identifier);
    };
    const KernelTag level = plateOf({50, 20, 2}, {50, 20, 0}, 1), upright = plateOf({103, 20, 30}, {105, 20, 30}, 2);
    for (const auto& [type, x, z] :
         {std::tuple(QOR::ConnectorAxisTypeInside, 103, 2), std::tuple(QOR::ConnectorAxisTypeOutside, 105, 0)}) {
      Vec position;
      Dir direction;
      KYMUtils::GetJointAxisFromPlanarLayers(kVersion, level, upright, type, 0, position, direction, &result_);
      EXPECT_EQ(QOR::ResultTypeSuccess, result_);
      EXPECT_NEAR(x, position.x, 1e-8) << start;
      EXPECT_NEAR(z, position.z, 1e-8) << start;
    }
  }
}
