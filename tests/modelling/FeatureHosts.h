/*
 * Builds features on a body from points on its faces, and supplies callbacks through which a host
 * takes part when such a feature is edited. A test makes the feature, attaches a host to the part
 * and can then read from the counters how often the host was asked to remove or recreate. Removing
 * deletes the faces of the feature, while recreating just counts the call. The state of the hosts
 * is static, because the callbacks are static functions without an object, so it is shared by all
 * tests in a program.
 */
#pragma once

// Hosts that keep some faces of a body as features of their own.

#include <gtest/gtest.h>

#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Features.h"
#include "host/Host.h"
#include "host/slots/Callback.h"
#include "host/slots/Object.h"
#include "host/slots/RPF.h"
#include "support/Kernel.h"
#include "toolkit/kym.h"

// A point on the top at z = 30, then one on each of the four sides at half height. The order
// matters, as labels are given by position.
inline const std::vector<Vec3> kBoss = {{50, 30, 30}, {40, 30, 25}, {60, 30, 25}, {50, 20, 25}, {50, 40, 25}};

// Labels count from 1 in each of the two lists. A nonzero lost makes the canonical number of faces
// larger than the number found: five places with lost = 1 give a feature that has five of its six
// faces.
inline int MakeFeature(int body, int type, const std::vector<Vec3>& places, const std::vector<Vec3>& unders,
                       int lost = 0, int identifier = 7) {
  std::vector<int> faces, labels, underFaces, underLabels;
  for (const Vec3& place : places) {
    faces.push_back(FaceAt(body, place));
    labels.push_back(static_cast<int>(labels.size()) + 1);
  }
  for (const Vec3& place : unders) {
    underFaces.push_back(FaceAt(body, place));
    underLabels.push_back(static_cast<int>(underLabels.size()) + 1);
  }
  FeatureMultipleBodyParameters parameters{{VOVERAD019::QORBody::FromTag(body)}, QOR::kNewestVersion, 0, false, true};
  return VOVERAD019::KYMUtils::MakeFeature(parameters, {.topols = faces,
                                                        .labels = labels,
                                                        .canonicalTopols = static_cast<int>(faces.size()) + lost,
                                                        .unders = underFaces,
                                                        .underLabels = underLabels,
                                                        .canonicalUnders = static_cast<int>(underFaces.size()),
                                                        .type = type,
                                                        .identifier = identifier});
}

// A host that keeps a pocket as a feature of its own: it fills it, and cuts it again where it was.
struct PocketHost {
  static constexpr double kPocket = 4000;
  static inline int removed = 0, recreated = 0;

  static QOR::FeatureProcedureCallbackStatus Remove(int, int feature, int, int, int, int) {
    std::vector<int> faces;
    VOVERAD019::KYMUtils::AskSingleFeatureTopols(feature, faces);
    KYM_FACE_delete_o_s options;
    // Counted before the deletion, so a call that fails is counted too.
    ++removed;
    return QOR::FeatureProcedureCallbackStatus(
        KYM_FACE_delete(static_cast<int>(faces.size()), faces.data(), &options, nullptr) != 0);
  }
  static QOR::FeatureProcedureCallbackStatus Recreate(int, int, int, int, int) {
    ++recreated;
    return {};
  }
  static void Attach(QOR::InteractionHandle& part) {
    // The counters outlive a test, so attaching starts them again from zero.
    removed = recreated = 0;
    part.Call(QOR::slot::SetComplexProceduralFeatureCallbacks, Remove, Recreate, nullptr, nullptr);
  }
};

// A host that gives a boss its shape: it hands out a copy of the faces that the boss had at first, and can also take
// the boss out and put it back.
struct BossHost {
  // Not owned: the handle given to Attach must live as long as the callbacks can be called.
  static inline QOR::InteractionHandle* part = nullptr;
  // The shape is filled by MakeFeature and left alone by Attach. Both must have run before a tool
  // body is asked for, in either order.
  static inline int shape = 0, removed = 0, recreated = 0;
  static inline bool forceRecreate = false;

  // What the host is lent is not its own.
  static void TryToDestroy(int information) {
    // The refusal is only an expectation, so the callback goes on and uses the information
    // afterwards, which must still work.
    part->Call(QOR::slot::DestroyObject, information);
    EXPECT_NE(QOR::ResultTypeSuccess, part->Result());
  }
  static QOR::FeatureProcedureCallbackStatus GiveToolBody(int, int, int, int, int partition, int information) {
    TryToDestroy(information);
    // A fresh copy goes out on each call and is moved to the partition asked for, so the kept
    // shape stays where it is and can serve again.
    const VOVERAD019::QORBody copy = VOVERAD019::QORBody::FromTag(shape).Copy(QOR::kNewestVersion);
    copy.ChangePartition(QOR::kNewestVersion, partition);
    part->Call(QOR::slot::RPFInformationSetToolBody, information, copy.tag());
    part->Call(QOR::slot::RPFInformationSetForceRemoveRecreate, information, forceRecreate);
    return {};
  }
  static QOR::FeatureProcedureCallbackStatus Remove(int,
                                                    const QOR::Array<QOR::Array<QOR::FeatureDefinitionData>>& groups,
                                                    int) {
    for (const auto& group : groups) {
      for (const QOR::FeatureDefinitionData& feature : group) {
        std::vector<int> faces;
        VOVERAD019::KYMUtils::AskSingleFeatureTopols(feature.GetFeature(), faces);
        KYM_FACE_delete_o_s options;
        if (KYM_FACE_delete(static_cast<int>(faces.size()), faces.data(), &options, nullptr)) {
          // The first failure ends the whole removal; features deleted before it stay deleted and
          // counted. Unlike in PocketHost, a failed deletion is not counted.
          return QOR::FeatureProcedureCallbackStatus(1);
        }
        ++removed;
      }
    }
    return {};
  }
  static QOR::FeatureProcedureCallbackStatus Recreate(int, const QOR::Array<QOR::Array<QOR::FeatureDefinitionData>>&,
                                                      int information) {
    TryToDestroy(information);
    ++recreated;
    return {};
  }

  // A sixth face has been lost, so that the feature needs the host.
  static int MakeFeature(int body) {
    // The leading colons are needed, since this method hides the free function of the same name.
    const int feature = ::MakeFeature(body, KYM::FeatureType::Rigid, kBoss, {{5, 5, 20}}, 1);
    std::vector<int> faces;
    for (const Vec3& place : kBoss) faces.push_back(FaceAt(body, place));
    KYM_FACE_copy_o_s options;
    // Copied now, while the boss is unedited, so that later changes to the body do not reach the
    // shape handed out.
    KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), &options, &shape, nullptr);
    return feature;
  }
  static void Attach(QOR::InteractionHandle& handle, bool force) {
    // Set before the callbacks are registered, as they read these members.
    part = &handle;
    removed = recreated = 0;
    forceRecreate = force;
    handle.Call(QOR::slot::SetReplaceToolBodyCallback, GiveToolBody);
    handle.Call(QOR::slot::SetRigidProceduralFeatureRemoveRecreateCallbacks, Remove, Recreate);
  }
};
