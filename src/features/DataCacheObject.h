#pragma once

#include <memory>
#include <vector>

#include "features/BooleanDataType.h"
#include "features/LaminarEdgeControlDataUnit.h"

namespace VOVERAD019 {

class BlendDataObject;
class ChamferDataObject;
class DataCacheObject;
class FeatureDataObject;
class Interaction;
class ModelDataCache;
class OffsetDataObject;

// Each of the following keeps one kind of answer about the entity of its owner, from the first question on.

// The faces that the toolkit keeps on one surface with a face, which is among them. They share one list.
class CoiControlDataObject {
 public:
  using Faces = std::shared_ptr<const std::vector<int>>;

  explicit CoiControlDataObject(DataCacheObject&) {}
  const Faces& GetCoiControlFaces() const { return faces_; }  // null before they were asked for
  void SetCoiControlFaces(const Faces& faces) { faces_ = faces; }

 private:
  Faces faces_;
};

// The edges of a sheet that follow others.
class LaminarEdgeControlDataObject {
 public:
  explicit LaminarEdgeControlDataObject(DataCacheObject& owner) : owner_(owner) {}
  const std::vector<LaminarEdgeControlDataUnit>& GetLaminarEdgeControls();

 private:
  void Populate();

  DataCacheObject& owner_;
  bool isKnown_ = false;
  std::vector<LaminarEdgeControlDataUnit> controls_;
};

// The plate of a face, and its place there.
class SheetMetalDataObject {
 public:
  explicit SheetMetalDataObject(DataCacheObject& owner) : owner_(owner) {}
  bool IsLayerFace();
  bool IsThicknessFace();
  int GetPlate();  // 0 for none

 private:
  friend class ModelDataCacheTester;

  DataCacheObject& owner_;
  BooleanDataType isLayerFace_;
  BooleanDataType isThicknessFace_;
  std::optional<int> plate_;
};

// What the cache knows about one entity.
class DataCacheObject {
 public:
  DataCacheObject(ModelDataCache& cache, int entity);
  ~DataCacheObject();
  DataCacheObject(const DataCacheObject&) = delete;
  DataCacheObject& operator=(const DataCacheObject&) = delete;

  int GetEntityTag() const { return entity_; }
  ModelDataCache& GetModelDataCache() const { return cache_; }
  Interaction* GetInteraction() const;
  QOR::Version GetInterfaceVersion() const;

  // Null until they were asked for.
  BlendDataObject* GetBlendDataObject() const { return blend_.get(); }
  ChamferDataObject* GetChamferDataObject() const { return chamfer_.get(); }

  // Faces and edges have these, others null.
  BlendDataObject* GetOrMakeBlendDataObject();
  BlendDataObject& GetOrMakeBlendDataOfFace();  // when it is known to be one, or an edge
  ChamferDataObject* GetOrMakeChamferDataObject();
  // All have these.
  SheetMetalDataObject& GetOrMakeSheetMetalDataObject();
  FeatureDataObject& GetOrMakeFeatureDataObject();
  CoiControlDataObject& GetOrMakeCoiControlDataObject();
  LaminarEdgeControlDataObject& GetOrMakeLaminarEdgeControlDataObject();
  OffsetDataObject& GetOrMakeOffsetDataObject();

 private:
  template <class Answers>
  Answers& GetOrMake(std::unique_ptr<Answers>& answers);
  bool IsFaceOrEdge() const;

  ModelDataCache& cache_;
  const int entity_;
  std::unique_ptr<BlendDataObject> blend_;
  std::unique_ptr<ChamferDataObject> chamfer_;
  std::unique_ptr<SheetMetalDataObject> sheetMetal_;
  std::unique_ptr<FeatureDataObject> feature_[2];  // with the features of corners, and while these are hidden
  std::unique_ptr<CoiControlDataObject> coiControl_;
  std::unique_ptr<LaminarEdgeControlDataObject> laminarEdgeControl_;
  std::unique_ptr<OffsetDataObject> offset_;
};

}  // namespace VOVERAD019
