#pragma once

#include "features/clones/CloneSampleFeature.h"

namespace VOVERAD019 {

// Copies that touch the same face: each index with the face through which it came in, -1 for the sample.
using CloneCandidateGroup = std::map<int, PlacedEntity>;

// Describes the copies of a group alike: with the same sense and at the same height, as seen from the face that they
// share.
class CloneGroupNormalisation {
 public:
  // The matches are those of the copies, by index. The first member of the group is the one that the others follow.
  CloneGroupNormalisation(const CloneSampleFeature& sample, const CloneCandidateGroup& group,
                          const std::vector<CloneMatch>& matches);

  // Each copy is turned over and moved along its direction where that makes it like the first one.
  std::vector<CloneFeatureDataUnit> CreateGroupRecords(int search) const;

 private:
  enum class Mode { None, Axial, Radial, Tangential };
  struct Member {
    Vec origin;
    Dir direction;
  };

  bool DecideCandidateReversal(const CloneMatch& match, const PlacedEntity& face) const;
  void AdjustCloneTransform(Xform& transform, const PlacedEntity& face) const;
  Member Place(const Xform& transform) const;
  void ComputeGroupReference(const Member& member, const PlacedEntity& entity);
  void FollowRoundFace(const Member& member, const GeometryDefinition& face);
  bool GetFaceReferencePoint(const Vec& origin, const GeometryDefinition& face, double radius, Vec& point) const;

  const CloneSampleFeature& sample_;
  const CloneCandidateGroup& group_;
  const std::vector<CloneMatch>& matches_;
  Mode mode_ = Mode::None;
  EntityClass referenceClass_ = EntityClass::None;
  double referenceOffset_ = 0;
  double referenceRadius_ = 0;
  bool referenceSense_ = true;  // of the first member's direction
};

}  // namespace VOVERAD019
