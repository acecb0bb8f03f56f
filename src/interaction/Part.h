#pragma once

#include <map>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class Profile;
class ThreeDSketch;

// Kernel bodies that move and are edited together, with the profiles and sketches drawn for them.
class Part : public SerializableObject {
 public:
  Part(Interaction* interaction, const std::vector<QORBody>& bodies, const std::vector<Profile*>& profiles,
       const std::vector<ThreeDSketch*>& sketches);
  ~Part() override;

  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void Destroy() override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  bool DoIO(SnapshotXMLIO& io) override;

  // Null when there is nothing to hold. Bodies are replaced by their parent bodies.
  static Part* Create(Interaction* interaction, const std::vector<QORBody>& bodies,
                      const std::vector<Profile*>& profiles = {}, const std::vector<ThreeDSketch*>& sketches = {});
  static Part* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);

  const std::vector<QORBody>& GetParentBodies() const { return bodies_; }
  const std::vector<Instance*>& GetInstances() const { return instances_; }
  const std::vector<Profile*>& GetProfiles() const { return profiles_; }
  const std::vector<ThreeDSketch*>& GetSketches() const { return sketches_; }
  void AddInstance(Instance* instance);
  void RemoveInstance(Instance* instance);
  using TaggedEntity::SwapToAlternate;
  void SwapToAlternate(const std::map<QORBody, QORBody>& alternates);

  // For the host's test harness: overwrite one element, unreported.
  void TestSetBody(int index, const QORBody& body);

 private:
  friend class ObjectTester;

  void TakeFieldsOf(const Part& other);
  bool WriteBodies(SnapshotXMLIO& io) const;
  bool ReadBodies(SnapshotXMLIO& io);
  template <class T>
  bool DoIOOwned(SnapshotXMLIO& io, const char* name, std::vector<T*>& objects);

  std::vector<QORBody> bodies_;
  std::vector<Instance*> instances_;  // none of these is owned
  std::vector<Profile*> profiles_;
  std::vector<ThreeDSketch*> sketches_;
};

}  // namespace VOVERAD019
