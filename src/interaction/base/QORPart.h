#pragma once

#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"

namespace VOVERAD019 {

class Interaction;
class Part;
class Profile;
class ThreeDSketch;

// Names the part that an entity belongs to: a persistent part, a profile or sketch of none, or else a body by itself.
// It is made for one question: it goes stale when the objects do.
class QORPart {
 public:
  QORPart() = default;  // the null part
  explicit QORPart(Part* part);
  QORPart(Interaction* interaction, const QORBody& body, bool isParentBody);
  QORPart(Interaction* interaction, int entity);

  bool IsNull() const { return !part_ && !profile_ && !sketch_ && bodies_.empty(); }
  bool IsNotNull() const { return !IsNull(); }
  Interaction* GetInteraction() const { return interaction_; }
  Part* GetPart() const { return part_; }
  Profile* GetProfile() const { return profile_; }
  ThreeDSketch* GetSketch() const { return sketch_; }
  const std::vector<QORBody>& GetParentBodies() const&;
  std::vector<QORBody> GetParentBodies() && {
    return std::as_const(*this).GetParentBodies();
  }                                        // a loop outlives the part
  std::vector<int> GetPartitions() const;  // each once, in the order of the bodies

  bool operator==(const QORPart& other) const;
  bool operator<(const QORPart& other) const;

  // Features of the toolkit.
  std::vector<int> GetFeatures() const;
  static QORPart EntityGetQORPart(Interaction* interaction, int entity) { return QORPart(interaction, entity); }
  static QORPart FeatureGetQORPart(Interaction* interaction, int feature) { return QORPart(interaction, feature); }
  // The bodies that carry the feature or one of its siblings.
  static bool FeatureGetBodies(Interaction* interaction, int feature, std::vector<int>& bodies);
  static bool FeatureGetBodiesInSameQORPart(Interaction* interaction, int feature, std::vector<QORBody>& bodies);

 private:
  friend class ObjectTester;

  void InitialiseFromBody(const QORBody& body, bool isParentBody);
  void CollectBodies();

  Interaction* interaction_ = nullptr;
  Part* part_ = nullptr;
  Profile* profile_ = nullptr;
  ThreeDSketch* sketch_ = nullptr;
  std::vector<QORBody> bodies_;
};

}  // namespace VOVERAD019
