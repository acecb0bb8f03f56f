#pragma once

#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Enums.h"
#include "support/FoldedSheets.h"
#include "support/Kernel.h"

// A base with two flanges that meet at a corner, as plates with joints. The ends that look at each other there are
// border faces; the bends are no features. For tests to derive from, after what keeps the session.
class CornerSheet {
 protected:
  static constexpr QOR::Version kVersion = QOR::kNewestVersion;

  struct Plate {
    int inner = 0, outer = 0, plate = 0;
  };

  CornerSheet() {
    using VOVERAD019::KYMUtils;
    VOVERAD019::QORBody::FromTag(body_).MakeOffsetRelations(
        kVersion,
        {{.first = {base_.inner}, .second = {base_.outer}, .offset = 2},
         {.first = {a_.inner}, .second = {a_.outer}, .offset = 2},
         {.first = {b_.inner}, .second = {b_.outer}, .offset = 2}},
        1e-6, 1e-6);
    int identifier = 0;
    for (Plate* const plate : {&base_, &a_, &b_}) {
      plate->plate = KYMUtils::MakePlate(kVersion, {plate->inner}, {plate->outer}, ++identifier);
    }
    KYMUtils::AddPlateBorderFaces(kVersion, a_.plate, {endOfA_, topOfA_});
    KYMUtils::AddPlateBorderFaces(kVersion, b_.plate, {endOfB_, topOfB_});
    const double radius = 3;
    for (const auto& [joint, plate] : {std::pair(&jointOfA_, &a_), std::pair(&jointOfB_, &b_)}) {
      *joint = KYMUtils::MakeJoint(kVersion, base_.plate, plate->plate, ++identifier, &radius,
                                   KYM::JointAxis::InsidePlusOffset);
    }
  }

  const int body_ = MakeCornerSheet();
  Plate base_ = {FaceAt(body_, {50, 30, 2}), FaceAt(body_, {50, 30, 0})};
  Plate a_ = {FaceAt(body_, {103, 30, 30}), FaceAt(body_, {105, 30, 30})};
  Plate b_ = {FaceAt(body_, {50, 63, 30}), FaceAt(body_, {50, 65, 30})};
  const int endOfA_ = FaceAt(body_, {104, 45, 30}), topOfA_ = FaceAt(body_, {104, 30, 40});
  const int endOfB_ = FaceAt(body_, {85, 64, 30}), topOfB_ = FaceAt(body_, {50, 64, 40});
  int jointOfA_ = 0, jointOfB_ = 0;
};
