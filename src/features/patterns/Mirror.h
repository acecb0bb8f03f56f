#pragma once

#include "features/patterns/StructureObject.h"
#include "geometry/Xform.h"

namespace VOVERAD019 {

class Instance;
class SnapshotXMLIO;

// Objects that mirror each other in a plane: references, or mirrors in other planes, which nest. They stand in pairs,
// side by side. One that is missing leaves its place empty, so that the others keep their partners.
class Mirror : public StructureObject {
 public:
  using Side = std::vector<Object*>;
  // One mirrored pair, the reference with the lower id first.
  using SymmetryPair = std::pair<const Mirror*, std::pair<Reference*, Reference*>>;

  ~Mirror() override;

  // The objects of the two sides stand in pairs.
  static Mirror* Create(Interaction* interaction, Reference* plane, const Side& side1, const Side& side2,
                        QOR::ResultType& result);
  static Mirror* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  bool DoIO(SnapshotXMLIO& io) override;

  // False, and nothing is added, when one is there already. Lists that do not pair up are left alone.
  bool AddMirrorObjects(const Side& side1, const Side& side2);

  void AppendLeafReferences(std::vector<Reference*>& references, bool withPlanes) const override;
  void GetAllDirectMembers(std::vector<Object*>& members, bool withPlanes) const override;
  bool IsPersistent() const override;

  Reference* GetMirrorPlaneReference() const { return plane_; }  // null once it is gone
  // From the coordinates of the plane's entity to those of the part that an instance shows, or to the model's.
  Xform GetPlaneTransform(const Instance* instance) const;
  const Side& GetSide1Objects() const { return GetStructureMembers()[0]; }
  const Side& GetSide2Objects() const { return GetStructureMembers()[1]; }
  // The pair that an object is in: -1 for none.
  int GetMirrorSideArrayIndexFromObject(const Object* object) const;
  // Null for an empty place, and for a member of the other kind.
  Reference* GetSide1ReferenceAt(int index) const;
  Reference* GetSide2ReferenceAt(int index) const;
  Mirror* GetSide1MirrorAt(int index) const;
  Mirror* GetSide2MirrorAt(int index) const;
  Reference* GetSideXReferenceAt(unsigned side, int index) const;  // side 0 or 1
  Mirror* GetSideXMirrorAt(unsigned side, int index) const;
  // All below it, side by side, with an empty place for each that is missing. Answers how deep mirrors nest, from 1 on.
  int GetLeafReferencesAndDepth(std::vector<Reference*>& leaves) const;
  int GetPairCount() const;  // 0 when the sides do not pair up
  bool ContainsReferenceToEntity(int entity) const;
  // False for one that is no member, and where a reference is missing.
  bool GetSymmetryPairForMember(const Reference* member, SymmetryPair& pair, Reference** partner = nullptr) const;
  static bool MakeSymmetryPair(const Mirror* mirror, Reference* a, Reference* b, SymmetryPair& pair);
  std::vector<Mirror*> GetParentMirrors() const;
  std::vector<Mirror*> GetPersistentParentMirrors() const;
  std::vector<Mirror*> GetNonPersistentParentMirrors() const;

 protected:
  explicit Mirror(Interaction* interaction);

 private:
  Reference* plane_ = nullptr;
};

}  // namespace VOVERAD019
