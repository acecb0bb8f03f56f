#pragma once

#include <array>
#include <functional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/Dir.h"
#include "host/Features.h"
#include "host/Host.h"
#include "host/slots/Callback.h"
#include "support/Kernel.h"
#include "toolkit/kym.h"

// A host that takes its bend out for an edit. After each step it rounds the edges again in which the layers of the two
// plates meet, with radii 3 and 5, and finishes the bend, which makes the feature anew.
struct BendMaker {
  static inline int body = 0;
  static inline std::array<int, 2> inner{}, outer{};
  static inline std::function<void()> finish;

  static void Attach(QOR::InteractionHandle& part) {
    finish();
    part.Call(QOR::slot::SetComplexProceduralFeatureCallbacks, TakeOut, MakeAnew, nullptr, nullptr);
  }
  // The one between both plates on each side.
  static std::vector<int> FindCylinders() {
    VOVERAD019::BXUtils kernel;
    std::vector<int> cylinders;
    for (const auto& [first, second] : {inner, outer}) {
      const std::set<int> beside = kernel.FaceGetAdjacentFaceSet(second);
      for (const int face : kernel.FaceGetAdjacentFaceSet(first)) {
        if (beside.contains(face) && kernel.FaceIsCylindrical(face)) cylinders.push_back(face);
      }
    }
    return cylinders;
  }

 private:
  static QOR::FeatureProcedureCallbackStatus TakeOut(int, int feature, int, int, int, int) {
    std::vector<int> faces;
    VOVERAD019::KYMUtils::AskSingleFeatureTopols(feature, faces);
    KYM_FACE_delete_o_s options;
    return QOR::FeatureProcedureCallbackStatus(
        KYM_FACE_delete(static_cast<int>(faces.size()), faces.data(), &options, nullptr) != 0);
  }
  static QOR::FeatureProcedureCallbackStatus MakeAnew(int, int, int, int, int) {
    const bool isRound = Round(inner, 3) && Round(outer, 5);
    if (isRound) finish();
    return QOR::FeatureProcedureCallbackStatus(!isRound);
  }
  static bool Round(const std::array<int, 2>& layers, double radius) {
    VOVERAD019::BXUtils kernel;
    std::vector<Vec3> middles;
    for (const int edge : kernel.FacesGetCommonEdges(layers[0], layers[1])) {
      VOVERAD019::Dir along;
      VOVERAD019::Vec middle;
      kernel.EdgeEvaluateAtMidParameter(edge, along, &middle);
      middles.push_back({middle.x, middle.y, middle.z});
    }
    return RoundEdges(body, middles, radius);
  }
};
