#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

struct RefDefPair;
struct Xform;

// A cut through instances, with the geometry made there.
class Section : public SerializableObject {
 public:
  ~Section() override = default;

  static Section* Create(Interaction* interaction, Reference* plane);

  bool IsASectionInstance(Instance* instance) const;                // places what the cut left
  Instance* GetCutInstance(const Instance* sectionInstance) const;  // null when it is not of this cut
  std::vector<Instance*> GetCutInstances() const;
  Instance* GetCutInstance(int sectionEntity) const;                // the one that it was left of
  Instance* GetSectionInstance(const Instance* cutInstance) const;  // that places what was left of it, or null
  bool GenerateSectionGeometry(Instance* cutInstance);              // anew
  // What the cut has left of one instance, edges with their vertices.
  struct Remains {
    Instance* cutInstance = nullptr;
    Instance* sectionInstance = nullptr;
    std::vector<int> entities;
  };
  Remains GetSectionEntitiesOfCutInstance(Instance* cutInstance) const;
  Remains GetSectionEntitiesFromSource(const RefDefPair& source) const;  // of the first instance that has any
  std::vector<int> GetSourceEntities(const Instance* cutInstance, int sectionEntity) const;

  // Entities that the cut made, and those they were made from.
  bool IsASectionEntity(int entity) const;
  void GetSourceEntities(int sectionEntity, std::vector<int>& entities) const;  // appends
  bool IsASourceEntityForSection(int entity) const;
  void GetSectionEntities(int sourceEntity, std::vector<int>& entities) const;                   // appends
  void GetSectionEntitiesIncludingVertices(int sourceEntity, std::vector<int>& entities) const;  // appends
  Reference* GetSectionPlane() const;
  // Of an entity that the transform places. [SectionPlane.cpp]
  bool IsTheAxisOnSectionPlane(int entity, const Xform& place) const;
  bool IsTheAxisParallelToSectionPlane(int entity, const Xform& place) const;  // to its normal
  bool IsCentreOnSectionPlane(int entity, const Xform& place) const;
  bool IsTorusSpinePlaneCoincidentToSectionPlane(int entity, const Xform& place) const;
  bool IsInstanceCut(const Instance* instance) const;
  bool DoesReferToSections(const RefDefPair& pair) const;  // names geometry that the cut made

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
