/*
 * Looks up recorded faces and their levels, and checks a face's dependent features against a given
 * set.
 */
#include "configure/NonRigidThicknessFaceRecord.h"

#include <algorithm>

#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

// A face recorded at level 0 gives the same answer as an absent one; Contains tells them apart.
int NonRigidThicknessFaceRecord::GetValue(int face) const {
  const auto found = levels_.find(face);
  return found == levels_.end() ? 0 : found->second;
}

// A copy in ascending order, so a caller can remove faces while going through it.
std::vector<int> NonRigidThicknessFaceRecord::GetFaces() const {
  std::vector<int> faces;
  for (const auto& [face, level] : levels_) faces.push_back(face);
  return faces;
}

bool NonRigidThicknessFaceRecord::AreDependentComplexFeaturesIn(int face, const std::set<int>& features) const {
  std::vector<int> own;
  BaseOf(interaction_).EntityGetDependentComplexFeatures(face, own);
  if (BaseOf(interaction_).Model()->TopolIsRemainVariational(face))
    own.push_back(BaseOf(interaction_).Model()->TopolGetComplexFeature(face));
  // A face with no such features passes, even against an empty set.
  return std::ranges::all_of(own, [&features](int feature) { return features.contains(feature); });
}

}  // namespace VOVERAD019
