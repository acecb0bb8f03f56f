/*
 * Finds which entities are chamfers, which chamfers rest on them and what a chamfer rests on. The
 * questions meet in EntityIdentifyChamfers, which takes the path for the entities themselves or
 * the one for their dependents. Both try the records in entityData_ first, then ask the toolkit
 * for labels and the FeatureFinder for shapes, merge the two and write back what they learned if
 * the options allow records. Dependents by shape are found by running the first path over nearby
 * entities and filtering its chains, so both paths share the same records. A stage that fails ends
 * its path before its findings are kept.
 */
#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "diagnostics/StageTimer.h"
#include "features/BodyInformationCache.h"
#include "features/DataCacheObject.h"
#include "features/FeatureFinder.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/ChamferDataObject.h"
#include "features/chamfers/ChamferFinder.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "features/chamfers/IdentifiedChamfers.h"
#include "interaction/Interaction.h"

// Chamfers are known by their labels, which the toolkit keeps, or by their shape, for which the system looks itself.
namespace VOVERAD019 {
namespace {

using Options = EntityIdentifyChamfersOptions;
using Tags = ModelDataCache::Tags;

// The two chain types differ in whether patches are included. A type without a case of its own,
// Own among them, asks about the given faces themselves.
int QuestionFor(QOR::ChamferIdentifyType type) {
  switch (type) {
    case QOR::ChamferIdentifyTypeDependent:
      return KYM::Identify::DependentOfEach;
    case QOR::ChamferIdentifyTypeFirstChain:
      return KYM::Identify::ChainAndPatches;
    case QOR::ChamferIdentifyTypeSecondChain:
      return KYM::Identify::Chain;
    default:
      return KYM::Identify::OfFaces;
  }
}

bool AsksForShape(const Options& options) { return options.findGeometricEdgeChamfers || options.findGeometricChamfers; }
// A default-made IdentifiedChamfers has to pass as a success here, because IdentifyOwnChamfers
// tests one even when it has skipped the toolkit.
bool HasFailed(const IdentifiedChamfers& found) { return found.result != QOR::ResultTypeSuccess; }

// Faces keep their order and the first mention wins: 3, 5 merged with 5, 8 gives 3, 5, 8. The
// result code is not carried over, so callers have to test for failure before they merge.
void Merge(const IdentifiedChamfers& more, IdentifiedChamfers& all) {
  std::set<int> known(all.faces.begin(), all.faces.end());
  for (const int face : more.faces) {
    if (known.insert(face).second) all.faces.push_back(face);
  }
  all.chains = ChamferDataUnit::MergeChamferChainArrays(all.chains, more.chains);
}

// Each chamfer becomes a chain of its own. Chains of two and one chamfers turn into three chains
// of one.
ChamferDataUnit::Chains UnchainChamfers(const ChamferDataUnit::Chains& chains) {
  ChamferDataUnit::Chains single;
  for (const auto& chain : chains) {
    for (const ChamferDataUnit& chamfer : chain) single.push_back({chamfer});
  }
  return single;
}

// Chamfers of corners rest on chamfers, so they come second.
IdentifiedChamfers FilterDependentChamfers(const Tags& seeds, const ChamferDataUnit::Chains& chains) {
  IdentifiedChamfers found;
  std::set<int> unders(seeds.begin(), seeds.end());
  // With seed 1, an edge chamfer 10 on face 1 and a corner chamfer 20 on 10, the first round takes
  // 10 and the second takes 20. In one round, 20 would be missed whenever it came before 10.
  for (const bool ofCorners : {false, true}) {
    for (const auto& chain : chains) {
      for (const ChamferDataUnit& chamfer : chain) {
        if ((chamfer.chamferType == QOR::ChamferTypeVertex) != ofCorners ||
            std::ranges::none_of(chamfer.GetFlatUnders(), [&](int under) { return unders.contains(under); })) {
          continue;
        }
        found.faces.push_back(chamfer.chamferEntity);
        found.chains.push_back({chamfer});
      }
    }
    // The found faces become unders after the whole round, not during it. So a chamfer that is not
    // of a corner has to rest on a seed itself, whatever the order of the chains.
    unders.insert(found.faces.begin(), found.faces.end());
  }
  return found;
}

}  // namespace

// Questions.

// Known by labels alone, they are on bodies that have any.
bool ModelDataCache::CanIdentifyChamfers(std::span<const int> entities, const Options& options) {
  // For labels alone, one entity on a labelled body is enough to let the whole list through. While
  // the information is not current, nothing can be ruled out and the answer is yes.
  return AsksForShape(options) || !IsCurrent() ||
         std::ranges::any_of(entities, [this](int entity) { return bodies_->EntityIsLabelledChamferBody(entity); });
}

// By its shape alone a blend is round.
bool ModelDataCache::CanPlaneBeBlendOrChamfer(int face) {
  // The first test is true whenever the information is not current, so by the time bodies_ is read
  // at the end, it is known to be current. If blend records cannot be used, the plane is not ruled
  // out either.
  return CanIdentifyChamfers({&face, 1}, interaction_->GetDefaultEntityIdentifyChamfersOptions()) ||
         notchBlendLabels_ || !CanUseBlendDataCache(GetIdentifyBlendsOptions()) ||
         bodies_->EntityIsLabelledBlendBody(face);
}

int ModelDataCache::EntityIdentifyChamfers(const Tags& entities, QOR::ChamferIdentifyType type, const Options& options,
                                           Tags* chamfers, ChamferChains* chains, QOR::ResultType* result) {
  // This stays empty when the entities cannot have chamfers, and is still written to the outputs
  // below. Old contents of the caller's lists therefore do not survive a no.
  IdentifiedChamfers found;
  if (CanIdentifyChamfers(entities, options)) {
    const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::IdentifyChamfers);
    // Whether chains are wanted matters to the first path, because a record can confirm a chamfer
    // but does not hold its chain.
    found = type == QOR::ChamferIdentifyTypeDependent ? IdentifyDependentChamfers(entities, options)
                                                      : IdentifyOwnChamfers(entities, type, options, chains != nullptr);
  }
  if (chamfers) *chamfers = found.faces;
  if (chains) *chains = found.chains;
  if (result) *result = found.result;
  return static_cast<int>(found.faces.size());
}

// Faces can, and edges of drawings.
bool ModelDataCache::CanBeChamfer(int entity, QOR::ResultType* result) const {
  if (IsFace(entity)) return true;
  // The result is written here just for an invalid entity. A valid edge that belongs to no drawing
  // gets a no with the result left as it was.
  if (result && !interaction_->GetBXUtils().EntityIsValid(entity)) *result = QOR::ResultTypeFailed;
  return interaction_->EntityIsProfileOrSketchEdge(entity);
}

bool ModelDataCache::EntityIsChamfer(int entity, QOR::ResultType* result) {
  return CanBeChamfer(entity, result) &&
         EntityIsChamfer(entity, interaction_->GetDefaultEntityIdentifyChamfersOptions(), result);
}

// Here an entity that is not a face is a failure, while EntityIsChamfer also takes edges of
// drawings.
bool ModelDataCache::FaceIsChamfer(int face, QOR::ResultType* result) {
  if (IsFace(face)) return EntityIsChamfer(face, result);
  if (result) *result = QOR::ResultTypeFailed;
  return false;
}

bool ModelDataCache::FaceIsChamferUnder(int face, QOR::ResultType* result) {
  if (IsFace(face)) return EntityIsChamferUnder(face, interaction_->GetDefaultEntityIdentifyChamfersOptions(), result);
  if (result) *result = QOR::ResultTypeFailed;
  return false;
}

bool ModelDataCache::EntityGetDependentChamfers(int entity, Tags* chamfers, QOR::ResultType* result) {
  return EntityGetDependentChamfers(entity, interaction_->GetDefaultEntityIdentifyChamfersOptions(), chamfers, result);
}

int ModelDataCache::EntityGetChamferUnders(int entity, Tags* unders, QOR::ResultType* result) {
  return AskChamferUnders(entity, unders, result);
}

int ModelDataCache::EntityGetChamferUnders(int entity, TagGroups* undersBySide, QOR::ResultType* result) {
  return AskChamferUnders(entity, undersBySide, result);
}

// One body serves both forms of the answer: the type of unders selects the overload that fills a
// flat list or the one that groups by side.
template <class Unders>
int ModelDataCache::AskChamferUnders(int entity, Unders* unders, QOR::ResultType* result) {
  if (interaction_->GetBXUtils().EntityIsValid(entity)) {
    return EntityGetChamferUnders(entity, unders, interaction_->GetDefaultEntityIdentifyChamfersOptions(), result);
  }
  // An invalid entity is told apart by its result from a valid one without unders, since both give
  // a count of zero.
  if (result) *result = QOR::ResultTypeNotFound;
  if (unders) unders->clear();
  return 0;
}

bool ModelDataCache::EntityIsChamfer(int entity, const Options& options, QOR::ResultType* result) {
  // The return below skips EntityIdentifyChamfers, which would otherwise set the result, so a
  // success has to be written beforehand.
  if (result) *result = QOR::ResultTypeSuccess;
  if (!CanIdentifyChamfers({&entity, 1}, options)) return false;
  return EntityIdentifyChamfers({entity}, QOR::ChamferIdentifyTypeOwn, options, nullptr, nullptr, result) == 1;
}

bool ModelDataCache::EntityIsChamfer(const Tags& entities, const Options& options, Tags& chamfers,
                                     QOR::ResultType* result) {
  return EntityIdentifyChamfers(entities, QOR::ChamferIdentifyTypeOwn, options, &chamfers, nullptr, result) > 0;
}

bool ModelDataCache::EntityIsChamferUnder(int entity, const Options& options, QOR::ResultType* result) {
  // To be an under means that at least one chamfer depends on the entity. The list is of no
  // interest here, so none is passed.
  return EntityGetDependentChamfers(entity, options, nullptr, result);
}

bool ModelDataCache::EntityGetDependentChamfers(int entity, const Options& options, Tags* chamfers,
                                                QOR::ResultType* result) {
  return EntityIdentifyChamfers({entity}, QOR::ChamferIdentifyTypeDependent, options, chamfers, nullptr, result) > 0;
}

// The count is that of the sides, while the overload with a flat list counts the entities on them.
// Unders of 10, 11 on one side and 12 on the other give 2 here and 3 there. If the entity is not
// identified as one chamfer, undersBySide is left untouched.
int ModelDataCache::EntityGetChamferUnders(int entity, TagGroups* undersBySide, const Options& options,
                                           QOR::ResultType* result) {
  ChamferChains chains;
  if (EntityIdentifyChamfers({entity}, QOR::ChamferIdentifyTypeOwn, options, nullptr, &chains, result) != 1) return 0;
  const TagGroups& unders = chains.front().front().unders;
  if (undersBySide) *undersBySide = unders;
  return static_cast<int>(unders.size());
}

int ModelDataCache::EntityGetChamferUnders(int entity, Tags* unders, const Options& options, QOR::ResultType* result) {
  TagGroups undersBySide;
  if (EntityGetChamferUnders(entity, &undersBySide, options, result) == 0) return 0;
  const Tags all = KYMUtils::FlattenLists(undersBySide);
  if (unders) *unders = all;
  return static_cast<int>(all.size());
}

// Which of the entities are chamfers, or the chains of those that are.
IdentifiedChamfers ModelDataCache::IdentifyOwnChamfers(const Tags& entities, QOR::ChamferIdentifyType type,
                                                       const Options& options, bool wantsChains) {
  InfoCollector& collector = interaction_->GetInfoCollector();
  // Records tell whether an entity is a chamfer but nothing of its chain, so the chain types leave
  // every entity pending.
  const bool canUseCache = type == QOR::ChamferIdentifyTypeOwn && CanUseChamferDataCache(options);
  const Tags asked = EachOnce(entities);
  IdentifiedChamfers found;
  Tags pending;
  {
    const StageTimer timer(collector, InfoCollectorType::IdentifyChamfersCachedData);
    for (const int entity : asked) {
      // An answer without faces is an answer, too: the entity is known to be no chamfer. Just a
      // missing answer makes it pending.
      const auto known = canUseCache ? FindCachedChamfers(entity, options, wantsChains) : std::nullopt;
      if (known) {
        Append(found.faces, known->faces);
        found.chains.insert(found.chains.end(), known->chains.begin(), known->chains.end());
      } else {
        pending.push_back(entity);
      }
    }
  }
  CountCacheUse(asked.size(), pending.size());
  if (pending.empty()) return found;

  const StageTimer timer(collector, InfoCollectorType::IdentifyChamfersNoCachedData);
  IdentifiedChamfers identified;
  if (options.identifyLabelledChamfers) identified = CallIdentifyChamfers(pending, type, options);
  // A failure also gives up what the records had already answered, so the caller gets no partial
  // list.
  if (HasFailed(identified)) return identified;
  FeatureFinder::GeometricChamfers byShape;
  if (type == QOR::ChamferIdentifyTypeOwn && AsksForShape(options)) {
    Tags candidates = FilterChamferCandidates(pending);
    const std::set<int> known(identified.faces.begin(), identified.faces.end());
    // What a label has already told needs no search. If 4, 5 and 6 are candidates and 5 is
    // labelled, the finder gets 4 and 6.
    std::erase_if(candidates, [&](int entity) { return known.contains(entity); });
    ++counters_.findGeometricChamfers;
    IdentifiedChamfers more;
    byShape = GetOrMakeFeatureFinder().FindGeometricChamfersWithin(options, candidates, more.result);
    if (HasFailed(more)) return {.result = more.result};
    // Only the chamfers within the candidates join the answer. Those the finder met outside them
    // are held in byShape for the records further down.
    more.chains = options.chainChamfers ? byShape.within : UnchainChamfers(byShape.within);
    more.faces = ChamferDataUnit::GetChamferEntitiesOfChains(more.chains);
    Merge(more, identified);
  }
  if (canUseCache) {
    // Chamfers outside the candidates were not asked about, but keeping them saves a later search.
    for (const ChamferChains* const chains : {&identified.chains, &byShape.outside}) {
      for (const auto& chain : *chains)
        std::ranges::for_each(chain, [this](const auto& c) { PopulateChamferDataFromChamfer(c); });
    }
    // What was asked or rejected and not identified is kept as no chamfer. With 4, 5, 6 pending, 9
    // rejected and 5 identified, this marks 4, 6 and 9. Without removing the identified faces, 5
    // would lose the mark it has just been given.
    std::set<int> others = byShape.rejected;
    others.insert(pending.begin(), pending.end());
    for (const int face : identified.faces) others.erase(face);
    for (const int entity : others) {
      if (ChamferDataObject* const data = GetChamferDataObject(entity)) {
        counters_.postPopulate += data->SetIsChamfer(false);
      }
    }
  }
  Merge(identified, found);
  return found;
}

// Nothing when it has to be identified. Records are not kept, but those known by their shape are soon made again.
std::optional<IdentifiedChamfers> ModelDataCache::FindCachedChamfers(int entity, const Options& options,
                                                                     bool wantsChains) {
  const auto entry = entityData_.find(entity);
  const ChamferDataObject* const data = entry == entityData_.end() ? nullptr : entry->second->GetChamferDataObject();
  // There are three states: not yet known, known to be a chamfer and known not to be one. The
  // first gives no answer, the last an empty one.
  if (!data || !data->GetIsChamfer()) return {};
  IdentifiedChamfers known;
  if (!*data->GetIsChamfer()) return known;
  known.faces = {entity};
  if (!wantsChains) return known;
  // With labels alone the finder is no help in making the chain again, so the entity goes back to
  // be identified.
  if (!AsksForShape(options)) return {};
  ++counters_.identifyKnownChamfer;
  known.chains = GetOrMakeFeatureFinder().IdentifyChamfers(known.faces, QOR::ChamferIdentifyTypeOwn, {}, known.result);
  // Anything but one chain of one chamfer does not describe this entity alone, and it is then
  // identified in full instead.
  const bool isOne = !HasFailed(known) && known.chains.size() == 1 && known.chains.front().size() == 1;
  return isOne ? std::optional(known) : std::nullopt;
}

// The chamfers that rest on the entities.
IdentifiedChamfers ModelDataCache::IdentifyDependentChamfers(const Tags& entities, const Options& options) {
  const bool canUseCache = CanUseChamferDataCache(options);
  Tags pending;
  const Tags asked = EachOnce(entities);
  for (const int entity : asked) {
    ChamferDataObject* const data = canUseCache ? GetChamferDataObject(entity) : nullptr;
    // Only a known no spares the question. A known yes does not say which chamfers they are, and
    // an unset value compares as different from false, so both stay pending.
    if (!data || data->GetHasDependentChamfers() != false) pending.push_back(entity);
  }
  CountCacheUse(asked.size(), pending.size());
  IdentifiedChamfers found;
  if (pending.empty()) return found;

  if (options.identifyLabelledChamfers) {
    found = CallIdentifyChamfers(pending, QOR::ChamferIdentifyTypeDependent, options);
    if (HasFailed(found)) return found;
  }
  if (AsksForShape(options)) {
    const IdentifiedChamfers byShape = IdentifyDependentChamfersGeometric(pending, options);
    // If the search by shape fails, the labelled chamfers found before it are given up as well.
    if (HasFailed(byShape)) return byShape;
    Merge(byShape, found);
  }
  // Of several entities it is not known which ones have none.
  ChamferDataObject* const only = canUseCache && pending.size() == 1 ? GetChamferDataObject(pending.front()) : nullptr;
  if (only) counters_.postPopulate += only->SetHasDependentChamfers(!found.faces.empty());
  if (canUseCache) {
    for (const auto& chain : found.chains) {
      for (const ChamferDataUnit& chamfer : chain) PopulateChamferDataFromChamfer(chamfer);
    }
  }
  // None rests on itself.
  for (const int entity : asked) {
    // This comes after the records are written, so what was learned of an asked entity as a
    // chamfer is kept although it leaves the answer.
    if (std::erase(found.faces, entity)) ChamferDataUnit::RemoveChamferFromWithinChainArray(entity, found.chains);
  }
  return found;
}

IdentifiedChamfers ModelDataCache::IdentifyDependentChamfersGeometric(const Tags& seeds, const Options& options) {
  const Tags near = ChamferFinder::GetWithinSeedsForDependentSeeds(*interaction_, seeds);
  // Chains are requested because the filter reads the unders from them. A bare list of faces would
  // not show what rests on what.
  const IdentifiedChamfers found = IdentifyOwnChamfers(near, QOR::ChamferIdentifyTypeOwn, options, true);
  return HasFailed(found) ? found : FilterDependentChamfers(seeds, found.chains);
}

IdentifiedChamfers ModelDataCache::CallIdentifyChamfers(const Tags& entities, QOR::ChamferIdentifyType type,
                                                        const Options& options) {
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::IdentifyChamfersKYMCall);
  IdentifiedChamfers found;
  Tags faces;
  // The toolkit is asked about faces here, so edges drop out. If no face is left, the answer is an
  // empty success without a call.
  std::ranges::copy_if(entities, std::back_inserter(faces), [this](int entity) { return IsFace(entity); });
  if (faces.empty()) return found;

  const Stopwatch stopwatch;
  // Both kinds of blends are switched off, so that the request is for chamfers alone.
  const KYM_FACE_identify_blends_o_s record{
      .recordsWanted = 1, .chamfers = 1, .labelled = 0, .unlabelled = 0, .tolerance = options.tolerance};
  KYMIdentifyBlendsResults results;
  const int error =
      KYMUtils::FaceIdentifyBlends(interaction_->GetInterfaceVersion(), faces, QuestionFor(type), record, results.held);
  // Counted before the error is looked at, so failed calls show in the totals, too.
  ++counters_.kymCalls;
  counters_.totalKYMTime += stopwatch.TimeElapsedSeconds();
  if (error) return {.result = QOR::ResultTypeFailed};
  for (int i = 0; i < results.held.count; ++i) {
    const BX_ENTITY_array_s* const chain = results.GetBlendFaces(i);
    const KYM_blend_data_array_s* const details = results.GetBlendDetails(i);
    if (!chain || !details) continue;
    auto& chamfers = found.chains.emplace_back();
    // Faces and details come as two arrays that are matched by index, so the shorter one sets the
    // end.
    for (int j = 0; j < std::min(chain->count, details->count); ++j) {
      ChamferDataUnit& chamfer = chamfers.emplace_back(chain->array[j], DescribeChamfer(details->records[j]));
      // The mark also keeps these from being taken for edges when the records are written.
      chamfer.entityType = ChamferDataUnit::EntityType::FoundByToolkit;
      found.faces.push_back(chain->array[j]);
    }
  }
  if (!options.chainChamfers) found.chains = UnchainChamfers(found.chains);
  return found;
}

// Entities that are worth the search for their shape.
Tags ModelDataCache::FilterChamferCandidates(const Tags& entities) {
  Tags candidates;
  std::ranges::copy_if(entities, std::back_inserter(candidates), [this](int entity) {
    // Passing true lets in what a chamfer can be and a blend cannot: planes and cones among the
    // faces, and lines among the edges.
    return IsFace(entity) ? FaceIsBlendCandidate(entity, true) : EdgeHasCandidateGeometry(entity, true);
  });
  return candidates;
}

// A chamfer tells of its unders as well. One of a pair of offset chamfers stands for both, and so for neither.
void ModelDataCache::PopulateChamferDataFromChamfer(const ChamferDataUnit& chamfer) {
  // This return stands before any write, so neither the chamfer nor its unders get a record from
  // it.
  if (chamfer.offsetConfiguration != ChamferDataUnit::OffsetConfiguration::None) return;
  const bool isEdge = chamfer.entityType == ChamferDataUnit::EntityType::Edge;
  if (ChamferDataObject* const data = GetChamferDataObject(chamfer.chamferEntity)) {
    data->SetIsChamfer(true);
    if (isEdge) data->SetHasDependentChamfers(false);
  }
  for (const int under : chamfer.GetFlatUnders()) {
    ChamferDataObject* const data = GetChamferDataObject(under);
    if (!data) continue;
    data->SetHasDependentChamfers(true);
    // In a drawing an under is marked as no chamfer and a chamfer as having no dependents. For
    // faces neither is concluded, since a chamfer of a corner rests on other chamfers.
    if (isEdge) data->SetIsChamfer(false);
  }
}

}  // namespace VOVERAD019
