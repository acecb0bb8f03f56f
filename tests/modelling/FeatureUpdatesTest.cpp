// What becomes of features, and of all that hangs on a body, when a host drags faces.

#include <gtest/gtest.h>

#include <functional>
#include <stdexcept>

#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "api/HostedEdit.h"
#include "host/Features.h"
#include "host/Operations.h"
#include "host/slots/Callback.h"
#include "host/slots/Drag.h"
#include "host/slots/Object.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/RPF.h"
#include "host/slots/Stepping.h"
#include "kernel/geometry/Work.h"
#include "kernel/model/Call.h"
#include "kernel/model/Contents.h"
#include "support/Kernel.h"
#include "toolkit/kym.h"

using namespace QOR;

namespace {

const std::vector<Vec3> kBoss = {{50, 30, 30}, {40, 30, 25}, {60, 30, 25}, {50, 20, 25}, {50, 40, 25}};

int MakeBossed() { return MakePlate({.bosses = {{50, 30, 20, 20, 10}}}); }
int MakePocketed() { return MakePlate({.pockets = {{50, 30, 20, 20, 10}}}); }

// A drag by hand.
struct Drag : HostedEdit {
  using HostedEdit::HostedEdit;

  bool Start(const std::vector<Vec3>& places) {
    for (const Vec3& place : places) references.push_back(Select(FaceAt(body, place)));
    const double origin[] = {0, 0, 0}, normal[] = {0, 0, 1};
    part.Call(slot::OperationSetDragPlanar, origin, normal, origin);
    if (!part.Call(slot::OperationConfigure)) return false;
    part.Call(slot::OperationStart);
    return part.Result() == ResultTypeSuccess;
  }
  UpdateStatus StepTo(double x, double y) {
    const double position[] = {x, y, 0};
    part.Call(slot::OperationStepDragPlanar, position);
    return part.Call(slot::OperationUpdate);
  }

  std::vector<int> references;
};

int MakeFeature(int body, int type, const std::vector<Vec3>& places, const std::vector<Vec3>& unders, int lost = 0) {
  std::vector<int> faces, labels, underFaces, underLabels;
  for (const Vec3& place : places) {
    faces.push_back(FaceAt(body, place));
    labels.push_back(static_cast<int>(labels.size()) + 1);
  }
  for (const Vec3& place : unders) {
    underFaces.push_back(FaceAt(body, place));
    underLabels.push_back(static_cast<int>(underLabels.size()) + 1);
  }
  FeatureMultipleBodyParameters parameters{{VOVERAD019::QORBody::FromTag(body)}, kNewestVersion, 0, false, true};
  return VOVERAD019::KYMUtils::MakeFeature(parameters, {.topols = faces,
                                                        .labels = labels,
                                                        .canonicalTopols = static_cast<int>(faces.size()) + lost,
                                                        .unders = underFaces,
                                                        .underLabels = underLabels,
                                                        .canonicalUnders = static_cast<int>(underFaces.size()),
                                                        .type = type,
                                                        .identifier = 7});
}

// A host that keeps a pocket as a feature of its own: it fills it, and cuts it again where it was.
struct PocketHost {
  static constexpr double kPocket = 4000;
  static inline int removed = 0, recreated = 0;

  static FeatureProcedureCallbackStatus Remove(int, int feature, int, int, int, int) {
    std::vector<int> faces;
    VOVERAD019::KYMUtils::AskSingleFeatureTopols(feature, faces);
    KYM_FACE_delete_o_s options;
    ++removed;
    return FeatureProcedureCallbackStatus(
        KYM_FACE_delete(static_cast<int>(faces.size()), faces.data(), &options, nullptr) != 0);
  }
  static FeatureProcedureCallbackStatus Recreate(int, int, int, int, int) {
    ++recreated;
    return {};
  }
  static void Attach(InteractionHandle& part) {
    removed = recreated = 0;
    part.Call(slot::SetComplexProceduralFeatureCallbacks, Remove, Recreate, nullptr, nullptr);
  }
};

// A host that gives a boss its shape: it hands out a copy of the faces that the boss had at first, and can also take
// the boss out and put it back.
struct BossHost {
  static inline InteractionHandle* part = nullptr;
  static inline int shape = 0, removed = 0, recreated = 0;
  static inline bool forceRecreate = false;

  // What the host is lent is not its own.
  static void TryToDestroy(int information) {
    part->Call(slot::DestroyObject, information);
    EXPECT_EQ(ResultTypeNotFound, part->Result());
  }
  static FeatureProcedureCallbackStatus GiveToolBody(int, int, int, int, int partition, int information) {
    TryToDestroy(information);
    const VOVERAD019::QORBody copy = VOVERAD019::QORBody::FromTag(shape).Copy(kNewestVersion);
    copy.ChangePartition(kNewestVersion, partition);
    part->Call(slot::RPFInformationSetToolBody, information, copy.tag());
    part->Call(slot::RPFInformationSetForceRemoveRecreate, information, forceRecreate);
    return {};
  }
  static FeatureProcedureCallbackStatus Remove(int, const Array<Array<FeatureDefinitionData>>& groups, int) {
    for (const auto& group : groups) {
      for (const FeatureDefinitionData& feature : group) {
        std::vector<int> faces;
        VOVERAD019::KYMUtils::AskSingleFeatureTopols(feature.GetFeature(), faces);
        KYM_FACE_delete_o_s options;
        if (KYM_FACE_delete(static_cast<int>(faces.size()), faces.data(), &options, nullptr)) {
          return FeatureProcedureCallbackStatus(1);
        }
        ++removed;
      }
    }
    return {};
  }
  static FeatureProcedureCallbackStatus Recreate(int, const Array<Array<FeatureDefinitionData>>&, int information) {
    TryToDestroy(information);
    ++recreated;
    return {};
  }

  // A sixth face has been lost, so that the feature needs the host.
  static int MakeFeature(int body) {
    const int feature = ::MakeFeature(body, KYM::FeatureType::Rigid, kBoss, {{5, 5, 20}}, 1);
    std::vector<int> faces;
    for (const Vec3& place : kBoss) faces.push_back(FaceAt(body, place));
    KYM_FACE_copy_o_s options;
    KYM_FACE_copy(static_cast<int>(faces.size()), faces.data(), &options, &shape, nullptr);
    return feature;
  }
  static void Attach(InteractionHandle& handle, bool force) {
    part = &handle;
    removed = recreated = 0;
    forceRecreate = force;
    handle.Call(slot::SetReplaceToolBodyCallback, GiveToolBody);
    handle.Call(slot::SetRigidProceduralFeatureRemoveRecreateCallbacks, Remove, Recreate);
  }
};

// A host that has larger surfaces for a top that is bent along x.
struct SurfaceHost {
  static inline int asked = 0, answer = 0;

  static int MakeBent(const std::vector<std::array<double, 2>>& outline) {
    std::vector<kernel::Pole> poles;
    for (const auto& [x, z] : outline) {
      for (const double y : {-10, 70}) poles.push_back({x, y, z});
    }
    int surface = 0;
    EXPECT_EQ(0, kernel::Change("test", [&] {
                const auto bent = kernel::MakeBSurface({2, {0, 0, 0, 1, 1, 1}}, {1, {0, 0, 1, 1}}, poles);
                surface = kernel::CreateGeometry(kernel::TheModel().CurrentPartition(), bent);
              }));
    return surface;
  }
  static void Bend(int top) {
    const int zero = 0;
    KYM_FACE_change_s change;
    change.token = KYM::Change::Replace;
    change.replacement = {MakeBent({{-1, 20}, {50, 30}, {101, 20}}), 1};
    EXPECT_EQ(0, KYM_FACE_change(1, &top, &zero, 1, &change, 1e-6, nullptr, nullptr));
  }
  static SurfaceExtensionCallbackStatus Extend(int, Array<SurfaceChangeData>& surfaces, int, Array<int>& replacements) {
    ++asked;
    for (int i = 0; i < surfaces.GetSize(); ++i) replacements.Add(answer);
    return {};
  }
};

}  // namespace

// The host may decline, and is then not asked again.
TEST(ExtendedSurfaces, AreTakenFromTheHost) {
  std::vector<double> volumes;
  for (const bool isAnswered : {true, false}) {
    SCOPED_TRACE(isAnswered);
    Drag drag;
    SurfaceHost::Bend(drag.top);
    SurfaceHost::asked = 0;
    SurfaceHost::answer = isAnswered ? SurfaceHost::MakeBent({{-52, 5}, {50, 45}, {152, 5}}) : 0;
    drag.part.Call(slot::SetSurfaceExtensionCallback, SurfaceHost::Extend);
    ASSERT_TRUE(drag.Start({{100, 30, 10}})) << drag.part.Result();
    for (const double way : {0.5, 3.0, 5.0, 2.0}) {
      EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(way, 0)) << way << ": " << drag.part.Result();
    }
    EXPECT_EQ(1, SurfaceHost::asked);
    volumes.push_back(Volume(drag.body));
    drag.part.Call(slot::OperationEnd);
    EXPECT_EQ(ResultTypeSuccess, drag.part.Result());
  }
  EXPECT_NEAR(volumes[0], volumes[1], 0.1);
}

TEST(RigidFeatures, AreGivenTheirShapeByTheHost) {
  const struct {
    const char* what;
    Vec3 selected;
    bool force;
    double volume;
  } cases[] = {
      {"another side", {100, 30, 10}, false, 130000},
      {"the boss itself", {60, 30, 25}, false, 124000},
      {"made anew", {60, 30, 25}, true, 120000},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Drag drag(MakeBossed);
    ASSERT_NE(0, BossHost::MakeFeature(drag.body));
    const std::string before = Dump(drag.body);
    BossHost::Attach(drag.part, c.force);
    ASSERT_TRUE(drag.Start({c.selected})) << drag.part.Result();
    for (const double way : {3, 5}) EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(way, 0)) << drag.part.Result();
    EXPECT_NEAR(c.volume, Volume(drag.body), 1e-5);
    EXPECT_EQ(c.force ? 2 : 0, BossHost::removed);
    EXPECT_EQ(c.force ? 2 : 0, BossHost::recreated);
    if (c.force) {
      const std::string moved = Dump(drag.body);
      drag.part.Call(slot::SetRigidProceduralFeatureRemoveRecreateCallbacks, BossHost::Remove, nullptr);
      EXPECT_EQ(UpdateStatusFailed, drag.StepTo(7, 0));
      EXPECT_EQ(ResultTypeRigidCallbacksMissing, drag.part.Result());
      EXPECT_EQ(moved, Dump(drag.body)) << "the last step stands";
    }
    drag.part.Call(slot::OperationAbort);
    EXPECT_EQ(before, Dump(drag.body));
  }
}

// The host has changed the shape, and the feature in the model takes it.
TEST(RigidFeatures, AreEditedByTheHost) {
  for (const bool force : {false, true}) {
    SCOPED_TRACE(force);
    Drag drag(MakeBossed);
    const int feature = BossHost::MakeFeature(drag.body);
    BossHost::Attach(drag.part, force);
    const int top = FaceAt(BossHost::shape, kBoss[0]), zero = 0;
    const KYM_FACE_change_s up = {.token = KYM::Change::Offset, .distance = 3};
    ASSERT_EQ(0, KYM_FACE_change(1, &top, &zero, 1, &up, 1e-6, nullptr, nullptr));
    drag.part.Call(slot::OperationSetEditFeatures, Array<int>{feature}, 0);
    ASSERT_EQ(ResultTypeSuccess, drag.part.Result());
    ASSERT_TRUE(drag.part.Call(slot::OperationConfigure)) << drag.part.Result();
    drag.part.Call(slot::OperationStart);
    EXPECT_EQ(UpdateStatusModelChanged, drag.part.Call(slot::OperationUpdate)) << drag.part.Result();
    EXPECT_NEAR(force ? 120000 : 125200, Volume(drag.body), 1e-5);
    drag.part.Call(slot::OperationEnd);
    EXPECT_EQ(ResultTypeSuccess, drag.part.Result());
  }
}

// What a change of faces runs into leaves the model first when the host can make it anew.
TEST(ComplexFeatures, GiveWayToTheEdit) {
  Drag drag([] { return MakePlate({.pockets = {{70, 30, 20, 20, 10}}, .bosses = {{30, 30, 20, 20, 10}}}); });
  const int feature = MakeFeature(drag.body, KYM::FeatureType::Complex,
                                  {{70, 30, 10}, {60, 30, 15}, {80, 30, 15}, {70, 20, 15}, {70, 40, 15}}, {{5, 5, 20}});
  ASSERT_NE(0, feature);
  const std::string before = Dump(drag.body);
  PocketHost::Attach(drag.part);
  ASSERT_TRUE(drag.Start({{30, 30, 30}, {20, 30, 25}, {40, 30, 25}, {30, 20, 25}, {30, 40, 25}}));
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(30, 0)) << drag.part.Result();
  EXPECT_EQ(1, PocketHost::removed);
  EXPECT_EQ(1, PocketHost::recreated);
  EXPECT_NEAR(124000, Volume(drag.body), 1e-5);
  EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(5, 0));
  drag.part.Call(slot::OperationAbort);
  EXPECT_EQ(before, Dump(drag.body));
}

// The feature has left the model, and the step fails: far beside the plate, or as the host cannot make it anew.
TEST(ComplexFeatures, OutliveAnEditThatFails) {
  const auto fail = [](int, int, int, int, int) -> FeatureProcedureCallbackStatus { throw std::runtime_error("host"); };
  for (const bool throws : {false, true}) {
    SCOPED_TRACE(throws);
    Drag drag([] { return MakePlate({.pockets = {{70, 30, 20, 20, 10}}, .bosses = {{30, 30, 20, 20, 10}}}); });
    MakeFeature(drag.body, KYM::FeatureType::Complex,
                {{70, 30, 10}, {60, 30, 15}, {80, 30, 15}, {70, 20, 15}, {70, 40, 15}}, {{5, 5, 20}});
    const std::string before = Dump(drag.body);
    PocketHost::Attach(drag.part);
    if (throws) drag.part.Call(slot::SetComplexProceduralFeatureCallbacks, PocketHost::Remove, fail, nullptr, nullptr);
    ASSERT_TRUE(drag.Start({{30, 30, 30}, {20, 30, 25}, {40, 30, 25}, {30, 20, 25}, {30, 40, 25}}));
    EXPECT_EQ(throws ? UpdateStatusFailed : UpdateStatusSolvedWithoutChange, drag.StepTo(throws ? 30 : 300, 0));
    EXPECT_EQ(throws ? ResultTypeFailed : ResultTypeSuccess, drag.part.Result());
    EXPECT_EQ(1, PocketHost::removed);
    drag.part.Call(slot::OperationEnd);
    EXPECT_EQ(before, Dump(drag.body));
  }
}

// The host may have what moves as a whole cut out and pasted back.
TEST(UpdateMethods, GiveTheSameModel) {
  const struct {
    const char* what;
    int (*make)();
    std::vector<Vec3> selected;
  } cases[] = {
      {"boss", MakeBossed, kBoss},
      {"pocket", MakePocketed, {{50, 30, 10}, {40, 30, 15}, {60, 30, 15}, {50, 20, 15}, {50, 40, 15}}},
      {"round boss",
       [] {
         return MakePlate({.roundBosses = {{50, 30, 8, 10}}});
       },
       {{50, 30, 30}, {58, 30, 25}}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    std::string expected;
    for (const UpdateMethod method : {UpdateMethodFaceChange, UpdateMethodAutomatic, UpdateMethodAutomaticRecovery}) {
      SCOPED_TRACE(int(method));
      Drag drag(c.make);
      const std::string before = Dump(drag.body);
      drag.part.Call(slot::SetUpdateMethod, method);
      ASSERT_TRUE(drag.Start(c.selected)) << drag.part.Result();
      EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(20, 3));
      EXPECT_EQ(UpdateStatusModelChanged, drag.StepTo(7, 3));
      if (expected.empty()) expected = Dump(drag.body);
      EXPECT_EQ(expected, Dump(drag.body));
      const Vec3 place = c.selected[0] + Vec3{7, 3, 0};
      EXPECT_EQ(FaceAt(drag.body, place), drag.part.Call(slot::ReferenceGetEntity, drag.references[0]));

      UpdateInformation information;
      drag.part.Call(slot::OperationGetUpdateInformation, information);
      const auto& lumps = information.GetLumpUpdateInformationArray();
      if (method == UpdateMethodAutomatic) {
        ASSERT_EQ(1, lumps.GetSize());
        EXPECT_EQ((Array{AppliedUpdateMethodCut, AppliedUpdateMethodPaste}), lumps[0].GetAppliedUpdateMethodArray());
      } else {
        EXPECT_EQ(0, lumps.GetSize());
      }
      drag.part.Call(slot::OperationAbort);
      EXPECT_EQ(before, Dump(drag.body));
    }
  }
}
