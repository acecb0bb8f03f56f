#pragma once

#include <map>
#include <set>

#include "update/drawings/ProfileMappingData.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {

// Where the maker of an offset curve finds what a solve has done to the curve's base, which may stand under another
// entity. A store lives for one call and owns no changes.
class QSNChangeStoreForOffsetCurves {
 public:
  virtual ~QSNChangeStoreForOffsetCurves() = default;
  virtual const GeometryChangeForUpdate* GetChange(int entity) const = 0;  // null for none

 protected:
  using Changes = std::map<int, GeometryChangeForUpdate>;
  static const GeometryChangeForUpdate* Find(const Changes& changes, int entity) {
    const auto found = changes.find(entity);
    return found == changes.end() ? nullptr : &found->second;
  }
};

// While profiles have faces, the change of an edge stands under its face.
class QSNChangeStoreForSweptOffsetCurves : public QSNChangeStoreForOffsetCurves {
 public:
  QSNChangeStoreForSweptOffsetCurves(const Changes& changes, const ProfileMappingData& mapping)
      : changes_(changes), mapping_(mapping) {}

  const GeometryChangeForUpdate* GetChange(int entity) const override {
    const auto face = mapping_.faceOfEdge.find(entity);
    return face == mapping_.faceOfEdge.end() || !face->second ? nullptr : Find(changes_, face->second);
  }

 private:
  const Changes& changes_;
  const ProfileMappingData& mapping_;
};

// Geometry that has changed already has nothing more to tell.
class QSNChangeStoreForVirtualOffsetCurves : public QSNChangeStoreForOffsetCurves {
 public:
  explicit QSNChangeStoreForVirtualOffsetCurves(const Changes& changes) : changes_(changes) {}

  void AddProcessedEntity(int entity) { processed_.insert(entity); }
  const GeometryChangeForUpdate* GetChange(int entity) const override {
    return processed_.contains(entity) ? nullptr : Find(changes_, entity);
  }

 private:
  const Changes& changes_;
  std::set<int> processed_;
};

}  // namespace VOVERAD019
