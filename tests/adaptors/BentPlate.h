#pragma once

#include <gtest/gtest.h>

#include "RoundedProfile.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Enums.h"

// Two plates of thickness 2, joined by a bend of radius 3: a level one along x and one that stands up. Seen from the
// front, the axis of the bend is at x = 100, z = 5. The plates are 40 wide along y. For tests to derive from, after
// what keeps the session.
class BentPlate {
 protected:
  static constexpr QOR::Version kVersion = QOR::kNewestVersion;
  static constexpr double kWidth = 40;

  BentPlate() {
    VOVERAD019::QORBody::FromTag(body_).MakeOffsetRelations(
        kVersion,
        {{.first = {levelInner_}, .second = {levelOuter_}, .offset = 2},
         {.first = {uprightInner_}, .second = {uprightOuter_}, .offset = 2}},
        1e-6, 1e-6);
    using VOVERAD019::KYMUtils;
    level_ = KYMUtils::MakePlate(kVersion, {levelInner_}, {levelOuter_}, 1);
    upright_ = KYMUtils::MakePlate(kVersion, {uprightInner_}, {uprightOuter_}, 2);
    const double radius = 3;
    joint_ = KYMUtils::MakeJoint(kVersion, level_, upright_, 3, &radius, KYM::JointAxis::InsidePlusOffset);
  }

  // The bend as a complex feature.
  int MakeBendFeature(FeatureMultipleBodyParameters& parameters) const {
    return VOVERAD019::KYMUtils::MakeFeature(parameters, {.topols = {innerBend_, outerBend_},
                                                          .labels = {1, 2},
                                                          .canonicalTopols = 2,
                                                          .unders = {levelInner_, uprightInner_},
                                                          .underLabels = {1, 2},
                                                          .canonicalUnders = 2,
                                                          .type = KYM::FeatureType::Complex,
                                                          .identifier = 4});
  }

  // The front falls into the rims of the plates and that of the bend. Those of the plates come back.
  std::pair<int, int> DivideFront() const {
    using namespace VOVERAD019;
    const QORBody body = QORBody::FromTag(body_);
    EXPECT_TRUE(body.ImprintPlane(BXUtils().PlaneCreate({100, 0, 0}, GetXAxisDir())));
    EXPECT_TRUE(body.ImprintPlane(BXUtils().PlaneCreate({0, 0, 5}, GetZAxisDir())));
    FeatureMultipleBodyParameters parameters({body}, kVersion, 0, false, true);
    const double middle = 4 * std::numbers::sqrt2 / 2;
    KYMUtils::MakeFeature(parameters, {.topols = {innerBend_, FaceAt(body_, {100 + middle, 0, 5 - middle}), outerBend_},
                                       .labels = {1, 2, 3},
                                       .canonicalTopols = 3,
                                       .type = KYM::FeatureType::Complex,
                                       .identifier = 5});
    return {FaceAt(body_, {50, 0, 1}), FaceAt(body_, {104, 0, 30})};
  }

  const int body_ = MakeRoundedProfile(
      {{0, 0}, {100, 0, 1, 100, 5}, {105, 5}, {105, 60}, {103, 60}, {103, 5, -1, 100, 5}, {100, 2}, {0, 2}}, kWidth);
  const int levelInner_ = FaceAt(body_, {50, 20, 2});
  const int levelOuter_ = FaceAt(body_, {50, 20, 0});
  const int uprightInner_ = FaceAt(body_, {103, 20, 30});
  const int uprightOuter_ = FaceAt(body_, {105, 20, 30});
  const int innerBend_ = FaceAt(body_, {100 + 3 * std::numbers::sqrt2 / 2, 20, 5 - 3 * std::numbers::sqrt2 / 2});
  const int outerBend_ = FaceAt(body_, {100 + 5 * std::numbers::sqrt2 / 2, 20, 5 - 5 * std::numbers::sqrt2 / 2});
  const int end_ = FaceAt(body_, {0, 20, 1});
  int level_ = 0;
  int upright_ = 0;
  int joint_ = 0;
};
