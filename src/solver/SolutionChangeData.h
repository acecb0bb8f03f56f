#pragma once

#include <map>
#include <optional>
#include <vector>

#include "geometry/Rot.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class Object;

// What an update did to the model, for the host and for the steps that come after: transforms, changed sizes, blends
// made anew. A size is kept as its old value and the change.
class SolutionChangeData {
 public:
  struct EntityChangeData {
    bool isTransformed = false;
    bool isMajorRadiusChanged = false;
    bool isMinorRadiusChanged = false;
    bool isHalfAngleChanged = false;
    bool isReblended = false;
    bool isChamferEdit = false;
    bool isDependentOffset = false;
    KernelMatrix transform = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    double majorRadiusChange = 0;
    double minorRadiusChange = 0;
    double halfAngleChange = 0;
    double reblendRadiusChange = 0;  // 0 when the blend keeps its radius
    double reblendOldRadius = 0;

    void SetTransform(const KernelMatrix& matrix);
    void SetMajorRadius(double change);
    void SetMinorRadius(double change);
    void SetHalfAngle(double change);
    void SetReblend(double oldRadius, double change);
    void Merge(const EntityChangeData& later);
  };
  using ObjectChanges = std::map<Object*, EntityChangeData, TaggedEntityPtrLessThan>;

  // Whether a change joins what is known of the entity, or replaces it.
  void SetAccumulate(bool accumulate) { accumulate_ = accumulate; }

  // To be called before the model changes: the old sizes are read now.
  void AddEntityChange(int entity, const EntityChangeData& change);
  void AddEntityTransform(int entity, const KernelMatrix& transform);
  void AddEntityMajorRadiusChange(int entity, double change);
  void AddEntityMinorRadiusChange(int entity, double change);
  void AddEntityHalfAngleChange(int entity, double change);
  void AddObjectTransform(Object* object, const KernelMatrix& transform);
  void RemoveObject(Object* object);
  // After a change that gave entities new tags. A tag that has a record keeps it.
  void ReplaceEntityTags(const std::map<int, int>& newTags);

  bool IsEmpty() const { return entities_.empty() && objects_.empty(); }
  void GetChangedEntities(std::vector<int>& entities) const;
  void GetChangedObjects(std::vector<Object*>& objects) const;

  // Each writes the value after the change; the output may be left out.
  bool IsEntityTransformed(int entity, KernelMatrix* transform = nullptr) const;
  bool IsObjectTransformed(Object* object, KernelMatrix* transform = nullptr) const;
  bool IsEntityMajorRadiusChanged(int entity, double* radius = nullptr) const;
  bool IsEntityMinorRadiusChanged(int entity, double* radius = nullptr) const;
  bool IsEntityHalfAngleChanged(int entity, double* angle = nullptr) const;
  bool IsEntityReblended(int entity, double* radius = nullptr) const;  // 0 for a blend that keeps its radius

  const std::map<int, EntityChangeData>& TestGetEntityChangeMap() const { return entities_; }
  const ObjectChanges& TestGetObjectChangeMap() const { return objects_; }

 private:
  // From before the first change of each.
  struct OldSizes {
    std::optional<double> majorRadius;
    std::optional<double> minorRadius;
    std::optional<double> halfAngle;
    std::optional<double> reblendRadius;
  };

  EntityChangeData GetStart(int entity) const;
  // Null unless the entity's record has the flag.
  const EntityChangeData* Find(int entity, bool EntityChangeData::*flag) const;
  double OldSize(int entity, std::optional<double> OldSizes::*size) const;

  std::map<int, EntityChangeData> entities_;
  ObjectChanges objects_;
  std::map<int, OldSizes> oldSizes_;
  bool accumulate_ = false;
};

}  // namespace VOVERAD019
