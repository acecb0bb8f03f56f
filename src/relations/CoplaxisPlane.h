#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class Dir;
struct Vec;

// A plane that holds the axes of several entities. It owns a plane in the kernel, and a reference to it; the entities
// are its members by relations to that reference.
class CoplaxisPlane : public SerializableObject {
 public:
  using References = std::vector<Reference*>;

  ~CoplaxisPlane() override;

  // Null with a code when the references make no such plane.
  static CoplaxisPlane* Create(Interaction* interaction, const References& references, const Vec& position,
                               const Dir& direction, QOR::ResultType& result);
  static bool IsReferenceCombinationValid(Interaction* interaction, const References& references,
                                          QOR::ResultType& result);
  static std::vector<CoplaxisPlane*> FindExistingCoplaxisPlanes(const References& references, const Vec& position,
                                                                const Dir& direction);  // that use any of them
  static std::vector<CoplaxisPlane*> FindPlanesOfMembers(const References& references, const Vec& position,
                                                         const Dir& direction);

  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  std::vector<int> GetOwnGeometry() const override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  void RemoveReference(ReferenceBase* reference) override;

  Reference* GetPlaneReference() const { return planeReference_; }                   // null when the plane has gone
  const References& GetDirectionReferences() const { return directionReferences_; }  // those that it was made for
  void AddDirectionReference(Reference* reference);
  std::vector<ReferenceBase*> GetMemberReferences() const;
  void Merge(CoplaxisPlane& other);  // its members and directions are this one's then

  bool DoIO(SnapshotXMLIO& io) override;
  bool DoIONonPersistent(Interaction* interaction, SnapshotXMLIO& io);
  static CoplaxisPlane* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  static CoplaxisPlane* CreateNonPersistentFromXML(Interaction* interaction, SnapshotXMLIO& io);

 private:
  explicit CoplaxisPlane(Interaction* interaction);

  bool DoIOFields(Interaction* interaction, SnapshotXMLIO& io);

  References directionReferences_;
  Reference* planeReference_ = nullptr;
};

}  // namespace VOVERAD019
