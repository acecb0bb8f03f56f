// The life of a configure, and what an algorithm may leave as it is.

#include "configure/ConfigureManagerBase.h"

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureRule.h"
#include "configure/EntitiesWithImpliedRadius.h"
#include "configure/OrtholockFaceExcluder.h"
#include "diagnostics/InfoCollector.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/DrivenApart.h"
#include "relations/GeometricFindOptions.h"
#include "solver/Solver.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

// The two helpers are made while this object is still under construction and solver_ is null, so
// their constructors must not rely on the solver.
ConfigureManagerBase::ConfigureManagerBase(Interaction* interaction, UpdateManager* updateManager,
                                           OperationsManager* operationsManager)
    : interaction_(interaction),
      updateManager_(updateManager),
      operationsManager_(operationsManager),
      foundData_(std::make_unique<ConfigureFoundDataArray>()),
      entitiesWithImpliedRadius_(std::make_unique<EntitiesWithImpliedRadius>(*this)),
      ortholockFaceExcluder_(std::make_unique<OrtholockFaceExcluder>(*interaction)) {
  // The destructor deletes this cache again, so the interaction must outlive the manager.
  interaction_->MakeModelDataCache(true);
  // Last: nothing fails any more.
  if (updateManager_) {
    // A constructor that throws runs no destructor. Had the solver or the update manager been
    // given this pointer earlier, nobody would take it back after a failure. The solver may be
    // null even where there is an update manager.
    solver_ = updateManager_->GetSolver();
    if (solver_) solver_->SetConfigureManager(this);
    updateManager_->SetConfigureManager(this);
  }
}

// First the pointers to this object are withdrawn, then the cache is read for the test attributes,
// and only then is it deleted.
ConfigureManagerBase::~ConfigureManagerBase() {
  if (updateManager_) updateManager_->SetConfigureManager(nullptr);
  // SolverDestroyed clears solver_ when the solver goes first; without that call this line would
  // reach a dead object.
  if (solver_) solver_->SetConfigureManager(nullptr);

  // The attributes are written only while the test collector is active and not in its 2D mode.
  // They must be read off before DeleteModelDataCache below.
  if (ModelDataCache* const cache = interaction_->GetModelDataCache();
      cache && Interaction::IsTestAttributeCollectorActive() && !QOR::StaticData::GetCollectTestAttributeData2DMode()) {
    if (cache->AnySheetMetalBodyCached()) Interaction::InsertTestAttribute("ConfiguredSheetMetalBody", true);
    if (cache->AnyBlendDataCached()) Interaction::InsertTestAttribute("ConfiguredBlends", true);
    if (cache->AnyChamferDataCached()) Interaction::InsertTestAttribute("ConfiguredChamfers", true);
  }
  interaction_->DeleteModelDataCache();
  interaction_->GetInfoCollector().SetGenericTimer(InfoCollectorType::FindRPFSiblingFeatures,
                                                   KYMUtils::GetFindRPFSiblingFeaturesTime());
}

QOR::Version ConfigureManagerBase::GetVersion() const { return interaction_->GetInterfaceVersion(); }

QOR::GeometricFindAlgorithm ConfigureManagerBase::GetGeometricFindAlgorithm() const {
  // An interaction without options counts as one with no algorithm chosen.
  const GeometricFindOptions* const options = interaction_->GetGeometricFindOptions();
  return options ? options->GetGeometricFindAlgorithm() : QOR::GeometricFindAlgorithmNone;
}

int ConfigureManagerBase::GetFoundDataCount() const { return static_cast<int>(foundData_->GetRecords().size()); }

// False stands both for a missing solver and for one that could not process its lists; the caller
// cannot tell them apart.
bool ConfigureManagerBase::AddAndGetBonds() { return solver_ && solver_->ProcessListsForAddBonds(); }

// Algorithms answer what they can.

MirrorManager* ConfigureManagerBase::GetMirrorManager() { return nullptr; }

void ConfigureManagerBase::GetSeedData(Pairs& pairs) {
  // Clearing comes first, so that without an operations manager the caller gets an empty list and
  // not its old content.
  pairs.clear();
  if (operationsManager_) operationsManager_->GetSeedData(pairs);
}

// True means that every relation counts, so the set is left as it came and must not be read.
bool ConfigureManagerBase::CollectAddedRelationIds(std::set<int>&) { return true; }
bool ConfigureManagerBase::IsRefDefPairFixed(const RefDefPair&) { return false; }
bool ConfigureManagerBase::IsRefDefPairAxisFixed(const RefDefPair&) { return false; }
// With nothing fixed by default, the list still has to be emptied, as it may hold pairs from an
// earlier call.
void ConfigureManagerBase::GetFixedRefDefPairs(Pairs& pairs) { pairs.clear(); }
void ConfigureManagerBase::GetFixedAxisRefDefPairs(Pairs& pairs) { pairs.clear(); }
bool ConfigureManagerBase::CanDefineRPFUnderRigidityForFacePair(const std::pair<int, int>&) { return false; }
bool ConfigureManagerBase::ShouldAddProfileArcHeightConstruction(int) { return false; }
// None of the outputs is written here, so a caller may read them only after a true answer.
bool ConfigureManagerBase::GetEntityRecordFlag(int, int*, int*, std::vector<int>*) { return false; }
void ConfigureManagerBase::GetVirtualVerticesUsedForCylinderHeightLocking(std::vector<VirtualVertex*>&) {}
bool ConfigureManagerBase::IsBlendUnderConfigurationValid(int, const std::vector<std::vector<int>>*) { return false; }
bool ConfigureManagerBase::IsRedundantConditionTypeIgnored(RedundantConditionType) { return false; }
// The reference leads into this manager's own records: it ends with the manager, and shows
// partners that are added later.
const std::map<int, std::vector<int>>& ConfigureManagerBase::GetWrapCutBendPartnerData() {
  return sheetMetal_.wrapCutBendPartners;
}

}  // namespace VOVERAD019
