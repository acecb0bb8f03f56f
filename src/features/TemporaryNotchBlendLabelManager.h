#pragma once

#include <vector>

#include "features/BlendDataUnit.h"

namespace VOVERAD019 {

class Interaction;

// Labels notches as blends for the toolkit. That takes a face in the place of each under that is missing; the bodies of
// these faces end with this object.
class TemporaryNotchBlendLabelManager {
 public:
  explicit TemporaryNotchBlendLabelManager(Interaction& interaction) : interaction_(interaction) {}
  ~TemporaryNotchBlendLabelManager() { Clear(); }
  TemporaryNotchBlendLabelManager(const TemporaryNotchBlendLabelManager&) = delete;
  TemporaryNotchBlendLabelManager& operator=(const TemporaryNotchBlendLabelManager&) = delete;

  // The notches of one chain; they get their unders. False, and no new body stays, when that or a label fails.
  bool LabelNotchBlends(std::vector<BlendDataUnit>& chain);
  bool Contains(int body) const;
  void Clear();
  void ClearWithoutDeleting() { bodies_.clear(); }  // when the model was rolled back, and the bodies with it

 private:
  int BuildBlendUnders(std::vector<BlendDataUnit>& chain);  // answers the body of all new faces; 0: none could be made
  bool SetLabels(const std::vector<BlendDataUnit>& chain);
  void Delete(int body);

  Interaction& interaction_;
  std::vector<int> bodies_;
};

}  // namespace VOVERAD019
