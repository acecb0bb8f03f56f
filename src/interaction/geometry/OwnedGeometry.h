#pragma once

#include <array>
#include <vector>

#include "geometry/EntityClass.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

struct Vec;

// A point that the interaction makes for itself, so that it can be constrained and dragged like a vertex. It belongs to
// an entity of the model, its owner, and is a point in the kernel that ends with it.
class OwnedGeometry : public SerializableObject {
 public:
  ~OwnedGeometry() override;

  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  std::vector<int> GetOwnGeometry() const override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  void RemoveReference(ReferenceBase* reference) override;

  // Null once such a reference is gone.
  Reference* GetOwnerEntityReference() const { return owner_; }
  Reference* GetGeometryReference() const { return point_; }
  int GetGeometryTag() const;
  bool GetIsDangling() const;  // something that it needs is missing
  bool HasCurve() const;       // without it, the point says nothing that could be read

  // A second point at the same place, made on demand.
  Reference* GetProxyReference() const { return proxy_; }
  Reference* GetOrMakeProxyReference();

  // A kernel point beside the owner, seen in the owner's instance. Null with a code when there can be none.
  static Reference* MakePointReference(Interaction* interaction, Reference* owner, const Vec& position,
                                       QOR::ResultType& result);

  // For tests: breaks the type, unreported.
  void TestInvalidObject() { SetType({}); }

 protected:
  // What tells points of one class and owner apart: a type, or indices. The rest is 0.
  using Key = std::array<int, 2>;

  OwnedGeometry(Interaction* interaction, QOR::ObjectType type, Reference* owner, Reference* point, const Key& key);

  static OwnedGeometry* FindExisting(const Reference* owner, QOR::ObjectType type, const Key& key);
  // The point of the class whose own point the entity is, seen in no instance.
  static OwnedGeometry* FindByPointEntity(Interaction* interaction, int entity, QOR::ObjectType type);

  // Where an edit has changed the curve alone. It stays the same point, which the solver and the host know. False when
  // it has not moved.
  bool PlaceAt(const Vec& position);

  // Reading and writing what all have in common, inside the element of the class.
  bool DoIOReferences(SnapshotXMLIO& io);
  // Null, and no point left, when the element does not tell enough.
  template <class Point>
  static Point* Read(Point* point, SnapshotXMLIO& io) {
    if (point->DoIO(io)) {
      point->RegisterWithInteraction();
      return point;
    }
    point->Destroy();
    return nullptr;
  }

  Key key_;

 private:
  friend class ObjectTester;

  void TakeFieldsOf(const OwnedGeometry& other);

  const QOR::ObjectType ownType_;
  Reference* owner_;
  Reference* point_;
  Reference* proxy_ = nullptr;
};

// The points that belong to what a reference names, or have their place there. Once their curve has gone they say
// nothing, and are left out until an undo brings it back.
std::vector<OwnedGeometry*> OwnedPointsOf(const ReferenceBase& reference);

template <class Point>
std::vector<Point*> OwnedPointsOf(const ReferenceBase& reference) {
  std::vector<Point*> points;
  for (OwnedGeometry* const owned : OwnedPointsOf(reference)) {
    if (auto* const point = dynamic_cast<Point*>(owned)) points.push_back(point);
  }
  return points;
}

}  // namespace VOVERAD019
