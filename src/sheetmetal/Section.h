#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

struct RefDefPair;

// A cut through instances, with the geometry made there.
class Section : public SerializableObject {
 public:
  ~Section() override = default;

  static Section* Create(Interaction* interaction, Reference* plane);

  bool IsASectionInstance(Instance* instance) const;                // places what the cut left
  Instance* GetCutInstance(const Instance* sectionInstance) const;  // null when it is not of this cut
  // Entities that the cut made, and those they were made from.
  bool IsASectionEntity(int entity) const;
  void GetSourceEntities(int sectionEntity, std::vector<int>& entities) const;  // appends
  bool IsASourceEntityForSection(int entity) const;
  void GetSectionEntities(int sourceEntity, std::vector<int>& entities) const;                   // appends
  void GetSectionEntitiesIncludingVertices(int sourceEntity, std::vector<int>& entities) const;  // appends
  Reference* GetSectionPlane() const;
  bool IsInstanceCut(const Instance* instance) const;
  bool DoesReferToSections(const RefDefPair& pair) const;  // names geometry that the cut made

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
