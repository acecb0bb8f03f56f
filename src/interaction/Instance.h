#pragma once

#include <list>
#include <vector>

#include "geometry/Xform.h"
#include "interaction/base/QORPart.h"
#include "interaction/base/SerializableObject.h"
#include "interaction/base/SharedList.h"

namespace VOVERAD019 {

class CoordinateSystem;
class EquivalenceClassReference;
class Part;

// One placement of a part. It takes the references seen in it along when it is destroyed.
class Instance : public SerializableObject {
 public:
  Instance(Interaction* interaction, Part* part, const KernelMatrix* transform);
  // A null body makes an instance to be read from a file, which is not reported yet.
  Instance(Interaction* interaction, const QORBody& body, const KernelMatrix* transform);
  ~Instance() override;

  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void Destroy() override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  void RemoveReference(ReferenceBase* reference) override;
  bool DoIO(SnapshotXMLIO& io) override;

  static Instance* Create(Interaction* interaction, Part* part, const KernelMatrix* transform);
  static Instance* Create(Interaction* interaction, const QORBody& body, const KernelMatrix* transform);
  static Instance* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);

  const QORPart& GetQORPart() const { return part_; }
  void ReplaceBody(const QORBody& body);
  const Xform& GetXform() const { return transform_; }
  void SetXform(const Xform& transform);

  const SharedList<Reference*>& GetReferences() const { return references_; }
  int GetReferenceCount() const { return static_cast<int>(references_.size()); }
  using RollableEntity::AddReference;
  void AddReference(Reference* reference);
  const std::vector<EquivalenceClassReference*>& GetEquivalenceClassReferences() const { return classReferences_; }
  int GetEquivalenceClassReferenceCount() const { return static_cast<int>(classReferences_.size()); }
  void AddEquivalenceClassReference(EquivalenceClassReference* reference);
  const std::list<CoordinateSystem*>& GetCoordinateSystems() const { return coordinateSystems_; }
  void AddUsingObject(Object* object) override;  // coordinate systems alone
  void RemoveUsingObject(Object* object) override;

  // For the host's test harness.
  QORBody TestGetFirstBody() const;

 private:
  friend class ObjectTester;

  void TakeFieldsOf(const Instance& other);
  void SetPart(const QORPart& part);
  template <class List, class T>
  bool Remove(List& list, const T* object);
  bool WritePart(SnapshotXMLIO& io) const;
  bool ReadPart(SnapshotXMLIO& io);

  QORPart part_;
  Xform transform_;
  SharedList<Reference*> references_;  // a host may name each face
  std::vector<EquivalenceClassReference*> classReferences_;
  std::list<CoordinateSystem*> coordinateSystems_;
};

// Null for no instance: what is seen in the part itself lies where it lies.
inline const Xform* XformOf(const Instance* instance) { return instance ? &instance->GetXform() : nullptr; }

}  // namespace VOVERAD019
