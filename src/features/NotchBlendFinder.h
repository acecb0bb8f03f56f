#pragma once

namespace VOVERAD019 {

class BlendDataUnit;
class Interaction;

// Finds blends that the toolkit does not take for any: they rest on faces of one plane.
class NotchBlendFinder {
 public:
  explicit NotchBlendFinder(Interaction& interaction);

  bool FaceIsNotchBlend(int face, BlendDataUnit* blend = nullptr);
};

}  // namespace VOVERAD019
