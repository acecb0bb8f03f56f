#pragma once

#include <algorithm>
#include <map>
#include <optional>

#include "features/BodyInformationCache.h"
#include "features/DataCacheObject.h"
#include "features/FeatureDataObject.h"
#include "features/ModelDataCache.h"
#include "features/blends/BlendDataObject.h"
#include "features/chamfers/ChamferDataObject.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "features/chamfers/IdentifiedChamfers.h"
#include "testers/FeatureDataObjectTester.h"

namespace VOVERAD019 {

// Also of the answers that the cache keeps of each entity.
class ModelDataCacheTester {
 public:
  using Cache = ModelDataCache;
  using Tags = Cache::Tags;

  static DataCacheObject& TestGetOrMakeDataCacheObject(Cache& cache, int entity) {
    return cache.GetOrMakeDataCacheObject(entity);
  }

  // Bodies.
  static auto& TestGetBodyInformation(Cache& cache, const QORBody& body) {
    return cache.GetBodyInformation().FindBody(body.tag()).second;
  }
  // Offset, coincident, sheet edges, plates, features, blends, chamfers, coordinate system: as far as they are known.
  static bool TestCheckInformation(Cache& cache, const QORBody& body,
                                   const BodyInformationCache::BodyInformation& expected) {
    return TestGetBodyInformation(cache, body) == expected;
  }
  static bool TestCheckFeatureBodiesContent(Cache& cache, const std::map<int, bool>& expected) {
    return std::ranges::all_of(expected, [&cache](const auto& body) {
      return cache.GetBodyInformation().EntityIsFeatureBody(body.first) == body.second;
    });
  }
  static bool TestCheckSheetMetalData(Cache& cache, int bodies, int entries) {
    return cache.GetBodyInformation().CountSheetMetalBodies() == bodies && cache.GetCacheSize() == entries;
  }
  static bool TestCheckSheetMetalDataForBody(Cache& cache, int body, bool expected) {
    return cache.GetBodyInformation().EntityIsSheetMetalBody(body) == expected;
  }

  // Entities. Those that nobody asked about have no answers.
  static bool TestCheckSheetMetalDataForEntity(const Cache& cache, int entity, bool isLayer, bool isThickness,
                                               int plate) {
    DataCacheObject* const known = Find(cache, entity);
    if (!known) return false;
    const SheetMetalDataObject& answers = known->GetOrMakeSheetMetalDataObject();
    return answers.isLayerFace_ == isLayer && answers.isThicknessFace_ == isThickness &&
           answers.plate_.value_or(-1) == plate;
  }
  static bool TestCheckFeatureDataContents(const Cache& cache, int entity,
                                           const FeatureDataObjectTester::Flags& expected) {
    DataCacheObject* const known = Find(cache, entity);
    return known && FeatureDataObjectTester::FlagsEqual(known->GetOrMakeFeatureDataObject(), expected);
  }
  static BooleanDataType TestFaceGetIsBlendValue(const Cache& cache, int face) {
    const DataCacheObject* const known = Find(cache, face);
    const BlendDataObject* const blend = known ? known->GetBlendDataObject() : nullptr;
    return blend ? TestGetIsBlendValue(*blend) : BooleanDataType();
  }
  static RPFFaceState TestFaceGetRPFFaceTypeValue(const Cache& cache, int face) {
    DataCacheObject* const known = Find(cache, face);
    return known ? known->GetOrMakeFeatureDataObject().GetRPFFaceState() : RPFFaceState::Outside;
  }

  // What is known of blends and chamfers.
  static BooleanDataType TestGetIsBlendValue(const BlendDataObject& blend) { return blend.isBlend_; }
  static double TestGetBlendRadiusValue(const BlendDataObject& blend) { return blend.GetRadius(); }
  static BooleanDataType TestGetHasDependentBlendsValue(const BlendDataObject& blend) {
    return blend.dependentBlends_ ? BooleanDataType(!blend.dependentBlends_->empty()) : std::nullopt;
  }
  static DataCacheObject& TestGetDataCacheObject(const BlendDataObject& blend) { return blend.owner_; }
  static BooleanDataType TestGetIsChamferValue(const ChamferDataObject& chamfer) { return chamfer.GetIsChamfer(); }
  static BooleanDataType TestGetHasDependentChamfersValue(const ChamferDataObject& chamfer) {
    return chamfer.GetHasDependentChamfers();
  }
  static DataCacheObject& TestGetDataCacheObject(const ChamferDataObject& chamfer) { return chamfer.owner_; }

  // How chamfers are identified.
  static IdentifiedChamfers TestCallIdentifyChamfers(Cache& cache, const Tags& entities, QOR::ChamferIdentifyType type,
                                                     const EntityIdentifyChamfersOptions& options) {
    return cache.CallIdentifyChamfers(entities, type, options);
  }
  static bool TestChamferOptionsAreCompatibleWithCacheData(const EntityIdentifyChamfersOptions& a,
                                                           const EntityIdentifyChamfersOptions& b) {
    return Cache::ChamferOptionsAreCompatibleWithCacheData(a, b);
  }
  static bool TestModelDataCacheIsSetupForCachingGeometricEdgeChamferData(const Cache& cache) {
    return cache.acceptableChamferOptions_->findGeometricEdgeChamfers;
  }
  static bool TestModelDataCacheIsSetupForCachingGeometricFaceChamferData(const Cache& cache) {
    return cache.acceptableChamferOptions_->findGeometricChamfers;
  }
  static bool TestModelDataCacheIsSetupForCachingKYMChamferData(const Cache& cache) {
    return cache.acceptableChamferOptions_->identifyLabelledChamfers;
  }
  static bool TestModelDataCacheIsSetupForChamferChaining(const Cache& cache) {
    return cache.acceptableChamferOptions_->chainChamfers;
  }

 private:
  static DataCacheObject* Find(const Cache& cache, int entity) {
    const auto known = cache.entityData_.find(entity);
    return known == cache.entityData_.end() ? nullptr : known->second.get();
  }
};

}  // namespace VOVERAD019
