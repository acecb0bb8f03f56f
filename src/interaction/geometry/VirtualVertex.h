#pragma once

#include <set>

#include "interaction/base/RelationBindableObject.h"

namespace VOVERAD019 {

struct Vec;

// A point of the model that is no vertex: where edges or faces would meet. It owns the kernel point that stands there.
class VirtualVertex : public RelationBindableObject {
 public:
  explicit VirtualVertex(Interaction* interaction, const std::vector<Reference*>& references = {},
                         Reference* point = nullptr);
  ~VirtualVertex() override;

  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  std::vector<int> GetOwnGeometry() const override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  void RemoveReference(ReferenceBase* reference) override;
  bool DoIO(SnapshotXMLIO& io) override;
  void GetDefiningReferenceArray(std::vector<ReferenceBase*>& references) const override;

  // Finds the place near the position. Null when there is none, or a vertex stands there already; the result is written
  // only when the references do not fit together.
  static VirtualVertex* Create(Interaction* interaction, const std::vector<Reference*>& references, const Vec& position,
                               QOR::ResultType& result);
  // At a kernel point that was made for it.
  static VirtualVertex* CreateForEntity(Interaction* interaction, const std::vector<Reference*>& references, int point);
  static VirtualVertex* TestCreateFromVirtualPoint(Interaction* interaction, const std::vector<Reference*>& references,
                                                   int point) {
    return CreateForEntity(interaction, references, point);
  }
  static VirtualVertex* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  // Whether the entity is the point of a virtual vertex, and all virtual vertices that use it.
  static bool FindVirtualVertexPointReferences(Interaction* interaction, int entity,
                                               std::vector<VirtualVertex*>* vertices = nullptr);

  const std::vector<Reference*>& GetDefiningReferenceArray() const { return definingReferences_; }
  int GetDefiningRefsCount() const { return static_cast<int>(definingReferences_.size()); }
  Reference* GetDefiningReference(int index) const;   // null beyond the list
  void FillEntitySet(std::set<int>& entities) const;  // what the references name; replaces the set

  // Null, 0 and the origin once the point is gone.
  Reference* GetPointReference() const { return point_; }
  int GetVirtualPointEntityTag() const;
  Vec GetVirtualPointPosition() const;
  void FollowReferences();  // which an edit has changed without the point

 private:
  static bool ValidateDefiningReferences(Interaction* interaction, const std::vector<Reference*>& references,
                                         QOR::ResultType& result);
  void TakeFieldsOf(const VirtualVertex& other);

  std::vector<Reference*> definingReferences_;
  Reference* point_;
};

}  // namespace VOVERAD019
