#pragma once

#include <vector>

#include "features/blends/BlendDataUnit.h"

namespace VOVERAD019 {

class Interaction;

// Labels notches as blends for the toolkit. That takes a face in the place of each under that is missing. The labels
// and the bodies of these faces end with this object.
class TemporaryNotchBlendLabelManager {
 public:
  explicit TemporaryNotchBlendLabelManager(Interaction& interaction) : interaction_(interaction) {}
  ~TemporaryNotchBlendLabelManager() { Clear(); }
  TemporaryNotchBlendLabelManager(const TemporaryNotchBlendLabelManager&) = delete;
  TemporaryNotchBlendLabelManager& operator=(const TemporaryNotchBlendLabelManager&) = delete;

  // The notches of one chain; they get their unders. False, and neither body nor label stays, when that fails.
  bool LabelNotchBlends(std::vector<BlendDataUnit>& chain);
  bool Contains(int body) const;
  void Clear();
  void ClearWithoutDeleting();  // when the model was rolled back, and all of it is gone

 private:
  int BuildBlendUnders(std::vector<BlendDataUnit>& chain);  // answers the body of all new faces; 0: none could be made
  bool SetLabels(const std::vector<BlendDataUnit>& chain);
  void UnsetLabels(std::size_t first);
  void Delete(int body);

  Interaction& interaction_;
  std::vector<int> bodies_;
  std::vector<int> labelled_;  // faces
};

}  // namespace VOVERAD019
