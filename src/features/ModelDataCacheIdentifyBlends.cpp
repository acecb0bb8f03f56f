/*
 * Works out which of the asked faces or edges are blends, which blends form their chains and which
 * rest on them, with the radii. FaceIdentifyBlends sets aside what a record or plain geometry can
 * answer. The rest may be widened by repeated faces, is thinned to candidates, sent to the
 * toolkit, completed with notch blends and put through IdentifyBlendsResultsProcessor. Records are
 * written from the whole result before it is cut down to what was asked, because the extra blends
 * are worth keeping and some answers are read back from them. Labelled dependents are completed by
 * asking further blend questions, which enter FaceIdentifyBlends again.
 */
#include <algorithm>
#include <set>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "common/Lists.h"
#include "diagnostics/StageTimer.h"
#include "features/BodyInformationCache.h"
#include "features/DataCacheObject.h"
#include "features/FeatureDataObject.h"
#include "features/FeatureFinder.h"
#include "features/ModelDataCache.h"
#include "features/blends/BlendDataObject.h"
#include "features/blends/IdentifiedBlends.h"
#include "features/blends/IdentifyBlendsResultsProcessor.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "sheetmetal/ProfileModelUtils.h"

// The one road to blends: what is known answers, the toolkit is asked for the rest, and its answer is kept.
namespace VOVERAD019 {
namespace {

using Tags = ModelDataCache::Tags;

// The second argument matters for dependents alone: it chooses one answer for all the faces in
// place of one for each of them. A type without a case asks about the faces themselves.
int QuestionFor(QOR::BlendIdentifyType type, bool isAboutAllTogether) {
  switch (type) {
    case QOR::BlendIdentifyTypeExclusiveChain:
      return KYM::Identify::Chain;
    case QOR::BlendIdentifyTypeInclusiveChain:
      return KYM::Identify::ChainAndPatches;
    case QOR::BlendIdentifyTypeThirdChain:
      return KYM::Identify::ChainOfAnyRadius;
    case QOR::BlendIdentifyTypeDependentBlends:
      return isAboutAllTogether ? KYM::Identify::DependentOfAll : KYM::Identify::DependentOfEach;
    default:
      return KYM::Identify::OfFaces;
  }
}

// A blend stands once in an answer, however many of the asked faces lead to it.
void Merge(IdentifiedBlends&& more, std::set<int>& faces, IdentifiedBlends& all) {
  for (const IdentifiedBlends::Blend& blend : more.blends) {
    // The set lives with the caller across several merges. If it holds 7 and the next result
    // brings 7 and 9, only 9 is added.
    if (faces.insert(blend.face).second) all.blends.push_back(blend);
  }
  all.chains.Add(std::move(more.chains));
}

void RemoveBlends(const std::set<int>& faces, IdentifiedBlends& found) {
  // Blends and chains have to shrink together. EntityGetBlendUndersWithMutuallyDependent relies on
  // the number of blends to take the first one out of the chains.
  std::erase_if(found.blends, [&](const IdentifiedBlends::Blend& blend) { return faces.contains(blend.face); });
  found.chains.RemoveBlends(faces);
}

// A chain can name blends beside the asked face.
void RestrictResultsToAskedFaces(const Tags& entities, IdentifiedBlends& found) {
  // Asked about 5 with a chain of 4, 5, 6 found, the others are 4 and 6, and 5 remains.
  std::set<int> others = found.chains.GetAllBlendFaces();
  for (const int entity : entities) others.erase(entity);
  RemoveBlends(others, found);
}

// Whether a ball can roll along such a surface, or a chamfer lie on it.
bool CanBeBlend(EntityClass surface, bool identifyChamfers) {
  // The flag moves the border both ways: planes and cones count with chamfers alone, and spun
  // surfaces count without them alone.
  switch (surface) {
    case EntityClass::Cylinder:
    case EntityClass::Sphere:
    case EntityClass::Torus:
    case EntityClass::Bsurface:
    case EntityClass::BlendSurface:
      return true;
    case EntityClass::SpunSurface:
      return !identifyChamfers;
    case EntityClass::Plane:
    case EntityClass::Cone:
      return identifyChamfers;
    default:
      return false;
  }
}

// A blend runs smoothly into what it rests on. Most faces meet no other like that, and are neither.
bool HasOnlySharpEdges(int face, BXUtils& kernel) {
  constexpr double kSharp = 0.01;  // an angle at which nothing can be taken for smooth
  // For a face without edges this is true as well, since nothing in an empty list is smooth.
  return std::ranges::none_of(kernel.FaceGetEdges(face), [&](int edge) { return kernel.EdgeIsSmooth(edge, kSharp); });
}

}  // namespace

int ModelDataCache::FaceIdentifyBlends(const KYMIdentifyBlendsOptions& options, const Tags& faces,
                                       QOR::BlendIdentifyType type, BlendChainDataUnit* chains, Tags* blends,
                                       std::vector<double>* radii, QOR::ResultType* result) {
  // Suppressed questions are reported as a success without blends, so that callers do not take the
  // silence for an error.
  if (blendQueriesSuppressed_ && result) *result = QOR::ResultTypeSuccess;
  // The outputs for chains, blends and radii are not touched on this way out.
  if (faces.empty() || !CanAnswerBlendQueries(faces)) return 0;
  // From the cache, or at once from the shape of a face that no label can make a blend.
  const auto findKnown = [&](int entity) {
    std::optional<IdentifiedBlends> known = FindCachedBlends(options, entity, type, chains != nullptr);
    // Answering by shape writes records, so it needs options that allow them. The body is asked
    // last, once the information is known to be current and the entity to be a face.
    const bool isToldByShape = !known && CanUseBlendDataCache(options) && !notchBlendLabels_ && IsCurrent() &&
                               IsFace(entity) && !bodies_->EntityIsLabelledBlendBody(entity);
    if (!isToldByShape) return known;
    BXUtils& kernel = interaction_->GetBXUtils();
    // A surface that cannot be a blend can still carry one, so this test is left out for
    // dependents.
    if (type != QOR::BlendIdentifyTypeDependentBlends &&
        !CanBeBlend(kernel.EntityGetGeometryClass(entity), options.identifyChamfers)) {
      counters_.prePopulate += GetBlendDataOfFace(entity).SetAsNonBlend();
      // An empty answer differs from no answer: it says that there are none, and the toolkit is
      // not asked.
      known.emplace();
    } else if (HasOnlySharpEdges(entity, kernel)) {
      BlendDataObject& data = GetBlendDataOfFace(entity);
      // Without a smooth edge the face is neither blend nor under. Both facts are kept, so the
      // next question of either kind is answered by the record.
      counters_.prePopulate += data.SetAsNonBlend() + data.SetDependentBlends({});
      known.emplace();
    }
    return known;
  };
  const bool isDependents = type == QOR::BlendIdentifyTypeDependentBlends;
  const auto answer = [&](IdentifiedBlends found, bool succeeded) {
    // Moving the chains out leaves found.blends whole, which the lines below still read.
    if (chains) *chains = std::move(found.chains);
    if (blends) *blends = found.GetFaces();
    // The radii stand in the same order as the blends, one for each, so the two lists can be read
    // side by side.
    if (radii) {
      radii->clear();
      for (const IdentifiedBlends::Blend& blend : found.blends) radii->push_back(blend.radius);
    }
    if (result) *result = succeeded ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
    return static_cast<int>(found.blends.size());
  };
  // Most faces are one blend or none, and are asked about again and again: the clock costs more than the answer.
  std::optional<IdentifiedBlends> onlyKnown;
  if (faces.size() == 1) {
    onlyKnown = findKnown(faces.front());
    // An empty answer or a single blend is given at once. With two or more the answer is kept in
    // onlyKnown and goes through the timed path.
    if (onlyKnown && onlyKnown->blends.size() < 2) {
      CountCacheUse(1, 0);
      if (isDependents) RemoveBlends({faces.front()}, *onlyKnown);
      return answer(std::move(*onlyKnown), true);
    }
  }

  InfoCollector& collector = interaction_->GetInfoCollector();
  const StageTimer timer(collector, InfoCollectorType::IdentifyBlends);
  const Tags entities = EachOnce(faces);
  IdentifiedBlends found;
  std::set<int> foundFaces;
  Tags pending;
  {
    const StageTimer cachedTimer(collector, InfoCollectorType::IdentifyBlendsCachedData);
    for (const int entity : entities) {
      // A lone face was looked up above, so that answer is moved in here rather than sought again.
      if (auto known = faces.size() == 1 ? std::move(onlyKnown) : findKnown(entity)) {
        Merge(std::move(*known), foundFaces, found);
      } else {
        pending.push_back(entity);
      }
    }
  }
  CountCacheUse(entities.size(), pending.size());

  bool succeeded = true;
  if (!pending.empty()) {
    // The copy may grow by repeated faces. What is pending stays the list that was really asked
    // about, which the restriction below needs.
    Tags asked = pending;
    const bool isExpanded = ExpandFacesToIdentify(options, type, chains != nullptr, asked);
    IdentifiedBlends identified;
    succeeded = IdentifyBlendsNoCachedData(options, asked, type, isExpanded, true, identified);
    if (succeeded) {
      // The records come before the restriction. If 5 was asked about and 6 was found beside it, 6
      // leaves the answer but its radius and unders are kept.
      if (CanUseBlendDataCache(options)) PopulateCacheFromResults(type, asked, isExpanded, identified);
      if (type == QOR::BlendIdentifyTypeBlends) RestrictResultsToAskedFaces(pending, identified);
      // With repeated faces added, the result mixes the dependents of all of them. The record just
      // written holds those of the asked face alone. Expansion needs a single asked entity here
      // and options that allow records, which is why the first pending one is enough and its
      // record can be relied on.
      if (isExpanded && isDependents) identified = *FindCachedBlends(options, pending.front(), type, false);
      Merge(std::move(identified), foundFaces, found);
    }
  }
  if (isDependents) RemoveBlends({entities.begin(), entities.end()}, found);
  return answer(std::move(found), succeeded);
}

// The order of first mention is kept: 5, 3, 5 becomes 5, 3.
Tags ModelDataCache::EachOnce(const Tags& entities) {
  if (entities.size() < 2) return entities;
  std::set<int> seen;
  Tags distinct;
  for (const int entity : entities) {
    if (seen.insert(entity).second) distinct.push_back(entity);
  }
  return distinct;
}

void ModelDataCache::CountCacheUse(std::size_t asked, std::size_t pending) {
  // Of four asked, four pending count as not used, none as fully used and one to three as partly
  // used. Equality is tested first, so nothing pending of nothing asked counts as not used.
  ++(pending == asked ? counters_.notUsed : pending == 0 ? counters_.fullyUsed : counters_.semiUsed);
}

// Nothing when the toolkit has to be asked. Chains are not kept with their records.
std::optional<IdentifiedBlends> ModelDataCache::FindCachedBlends(const KYMIdentifyBlendsOptions& options, int entity,
                                                                 QOR::BlendIdentifyType type, bool wantsChains) {
  // Looking with find leaves the map as it is, so a question about an unknown entity does not make
  // a record.
  const auto entry = entityData_.find(entity);
  BlendDataObject* const data = entry == entityData_.end() ? nullptr : entry->second->GetBlendDataObject();
  if (!data || !CanUseBlendDataCache(options)) return {};

  Tags blends;
  if (type == QOR::BlendIdentifyTypeDependentBlends) {
    if (!data->HasDependentBlendsDataPopulated()) return {};
    data->GetDependentBlends(options, blends);
  } else {
    if (!data->HasBlendDataPopulated()) return {};
    // A face known to be no blend has an empty answer for its chains as well.
    if (!data->IsBlend(options)) return IdentifiedBlends();
    const Tags alone{entity};
    // Whether the face is a blend needs no list but itself. A type that is not named here has no
    // stored chain and goes to the toolkit.
    const Tags* const chain = type == QOR::BlendIdentifyTypeBlends           ? &alone
                              : type == QOR::BlendIdentifyTypeExclusiveChain ? data->GetExcChain()
                              : type == QOR::BlendIdentifyTypeInclusiveChain ? data->GetIncChain()
                                                                             : nullptr;
    if (!chain) return {};
    blends = *chain;
  }
  // An empty answer passes even if chains are wanted, because there would be none to give.
  if (wantsChains && !blends.empty()) return {};

  IdentifiedBlends known;
  for (const int blend : blends) {
    double radius = 0;
    // The radius comes from the record of each blend, which need not be the record of the asked
    // entity.
    GetBlendDataOfFace(blend).IsBlend(options, &radius);
    known.blends.push_back({blend, radius});
  }
  return known;
}

// Faces that are repeated in patterns are soon asked about, too.
bool ModelDataCache::ExpandFacesToIdentify(const KYMIdentifyBlendsOptions& options, QOR::BlendIdentifyType type,
                                           bool wantsChains, Tags& entities) {
  // Dependents are widened for one entity alone, since the answer is afterwards read from the
  // record of that one.
  const bool isOfOne = type == QOR::BlendIdentifyTypeDependentBlends && entities.size() == 1;
  if (!allowAdditionalExpansion_ || wantsChains || !(isOfOne || type == QOR::BlendIdentifyTypeBlends) ||
      !CanUseBlendDataCache(options) || !IsCurrent()) {
    return false;
  }
  std::set<int> all(entities.begin(), entities.end()), related;
  for (const int entity : entities) {
    // A face that was already collected as the repeat of an earlier one is skipped. If 1, 2 and 3
    // repeat each other and 1 and 2 are asked about, the faces are collected once.
    if (related.contains(entity) || !IsFace(entity)) continue;
    const Tags repeated = interaction_->FaceCollectPatternedAndRigidFaces(entity);
    related.insert(repeated.begin(), repeated.end());
  }
  if (related.empty()) return false;
  all.merge(related);
  // The list is replaced in ascending order and still holds the asked entities. When no repeats
  // are found, it is left alone.
  entities.assign(all.begin(), all.end());
  return true;
}

bool ModelDataCache::IdentifyBlendsNoCachedData(const KYMIdentifyBlendsOptions& options, const Tags& entities,
                                                QOR::BlendIdentifyType type, bool isExpanded,
                                                bool checksMutualDependency, IdentifiedBlends& found) {
  InfoCollector& collector = interaction_->GetInfoCollector();
  const StageTimer timer(collector, InfoCollectorType::IdentifyBlendsNoCachedData);
  Tags faces, edges;
  SplitEntitiesToIdentify(entities, type, options.identifyChamfers, isExpanded, faces, edges);
  IdentifiedBlends proposed;
  // On an error the output is not touched, and the caller still answers with what the records
  // gave.
  if (CallIdentifyBlends(options, faces, edges, type, isExpanded, proposed) != 0) return false;

  FeatureFinder::NotchChains notches;
  if (notchBlendLabels_) {
    const StageTimer notchTimer(collector, InfoCollectorType::CallIdentifyNotchBlends);
    const std::set<int> known = proposed.chains.GetAllBlendFaces();
    // The finder gets just the faces that the toolkit has not told about, together with the known
    // blends as context.
    std::erase_if(faces, [&](int face) { return known.contains(face); });
    FeatureFinder& finder = GetOrMakeFeatureFinder();
    notches = type == QOR::BlendIdentifyTypeDependentBlends
                  ? finder.IdentifyDependentNotchBlendsAndTheirChains(faces, known)
                  : finder.IdentifyNotchBlendsAndTheirChains(faces, known);
    // The notch chains have to be added before they are moved into the processor below, which
    // needs them as well.
    for (const BlendChainDataUnit::Chain& chain : notches) proposed.chains.Add(chain);
  }
  found = IdentifyBlendsResultsProcessor(*this, options, std::move(notches), notchBlendLabels_)
              .ProcessResults(proposed.chains, checksMutualDependency);
  // The processor returns a result of its own, so the dependents gathered during the call have to
  // be carried across.
  found.dependents = std::move(proposed.dependents);
  return true;
}

// This goes round FaceIdentifyBlends: no record of the asked faces is consulted, the result is not
// kept and mutual dependency is not checked. If the call fails, the chains come back empty.
BlendChainDataUnit ModelDataCache::IdentifyBlendsWithoutChecks(const Tags& faces, QOR::BlendIdentifyType type) {
  KYMIdentifyBlendsOptions options = GetIdentifyBlendsOptions();
  options.includeMutuallyDependentBlends = true;
  options.includeLargerBlends = type == QOR::BlendIdentifyTypeInclusiveChain;  // its chain holds both
  IdentifiedBlends found;
  IdentifyBlendsNoCachedData(options, faces, type, false, false, found);
  return found.chains;
}

// Only what can be a blend, or an under of one, is worth a question.
void ModelDataCache::SplitEntitiesToIdentify(const Tags& entities, QOR::BlendIdentifyType type, bool identifyChamfers,
                                             bool isExpanded, Tags& faces, Tags& edges) {
  const bool isDependents = type == QOR::BlendIdentifyTypeDependentBlends;
  // Holds the faces that are no candidates as well. For dependents of 1 and 2, of which 1 alone is
  // a candidate, both are handed over so that neither comes back as a blend. If neither is a
  // candidate, no face is passed.
  Tags allFaces;
  for (const int entity : entities) {
    if (IsFace(entity)) {
      allFaces.push_back(entity);
      if (isDependents ? FaceIsUnderCandidate(entity, identifyChamfers)
                       : FaceIsBlendCandidate(entity, identifyChamfers)) {
        faces.push_back(entity);
      }
    } else if (isDependents ? EdgeHasCandidateNeighbour(entity, identifyChamfers)
                            : EdgeHasCandidateGeometry(entity, identifyChamfers)) {
      edges.push_back(entity);
    }
  }
  // The toolkit leaves out blends on faces that it was given.
  if (isDependents && !isExpanded && !faces.empty()) faces = allFaces;
}

int ModelDataCache::CallIdentifyBlends(const KYMIdentifyBlendsOptions& options, const Tags& faces, const Tags& edges,
                                       QOR::BlendIdentifyType type, bool isExpanded, IdentifiedBlends& found) {
  InfoCollector& collector = interaction_->GetInfoCollector();
  const StageTimer timer(collector, InfoCollectorType::CallIdentifyBlends);
  const Stopwatch stopwatch;
  // A single face needs no combined question, even if the list was expanded and then thinned to
  // one.
  const int question = QuestionFor(type, isExpanded && faces.size() > 1);
  const KYM_FACE_identify_blends_o_s record{.convexity = options.convexity,
                                            .recordsWanted = 1,
                                            .chamfers = options.identifyChamfers,
                                            .labelled = options.identifyLabelledBlends,
                                            .unlabelled = options.identifyUnLabelledBlends,
                                            .tolerance = options.tolerance,
                                            .order = options.optimiseChainToken,
                                            .larger = options.includeLargerBlends};
  KYMIdentifyBlendsResults results;
  // This stays zero when no candidate is left, so that case is a success with nothing found.
  int error = 0;
  // Edges are asked about just when there is no face among the candidates.
  if (!faces.empty()) {
    const StageTimer callTimer(collector, InfoCollectorType::IdentifyBlendsKYMCall);
    error = KYMUtils::FaceIdentifyBlends(options.version, faces, question, record, results.held);
  } else if (!edges.empty()) {
    const StageTimer callTimer(collector, InfoCollectorType::IdentifyWirebodyBlends);
    error = KYMUtils::EdgeIdentifyBlends(edges, question, &record, &results.held);
  }
  if (error == 0) {
    found.chains.AddKYMBlendChains(results);
    if (!faces.empty() && type == QOR::BlendIdentifyTypeDependentBlends && options.identifyLabelledBlends) {
      AddAdditionalDependentBlends(faces, found);
    }
  }
  ++counters_.kymCalls;
  counters_.totalKYMTime += stopwatch.TimeElapsedSeconds();
  return error;
}

// Labelled blends that only touch an under follow it as well.
void ModelDataCache::AddAdditionalDependentBlends(const Tags& unders, IdentifiedBlends& found) {
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::AdditionalDependentBlends);
  for (const int under : unders) {
    if (!bodies_->EntityIsLabelledBlendBody(under)) continue;
    Tags blends = FindAdjacentLabelledBlends(under, found.chains.GetAllBlendFaces());
    const Tags around = FindLabelledBlendsAroundBlends(under, blends);
    // The neighbours were sought from the first blends, so the two lists are joined after both
    // searches.
    blends.insert(blends.end(), around.begin(), around.end());
    if (blends.empty()) continue;
    for (const int face : blends) {
      BlendDataUnit blend;
      blend.blendFace = face;
      double radius = 0;
      // Unders and radius come from questions about the face itself. They are of type Blends, not
      // dependents, so they do not lead back into this method.
      EntityGetBlendUnders(face, blend.unders);
      EntityGetBlendRadius(face, radius);
      blend.parameterType = QOR::BlendParameterTypeFaceOffset;
      blend.parameters = {radius};
      blend.convexityType = QOR::BlendConvexityTypeAny;
      found.chains.Add(blend);
    }
    // Kept by under, because an expanded question mixes all chains and could no longer tell which
    // blends belong to this face.
    found.dependents[under] = blends;
  }
}

Tags ModelDataCache::FindAdjacentLabelledBlends(int under, const std::set<int>& known) {
  Tags blends;
  for (const int face : interaction_->GetBXUtils().FaceGetAdjacentFaceSet(under)) {
    if (!known.contains(face) && EntityIsBlendLabelledOnly(face)) blends.push_back(face);
  }
  Tags chain;
  if (!blends.empty() && EntityGetBlendExcChain(under, chain)) {
    // If the under is a blend itself, neighbours in its own chain continue it and do not rest on
    // it. With 4 and 5 in one chain, asking about 4 drops 5.
    std::erase_if(blends, [&](int blend) { return Contains(chain, blend); });
  }
  return blends;
}

Tags ModelDataCache::FindLabelledBlendsAroundBlends(int under, const Tags& blends) {
  BXUtils& kernel = interaction_->GetBXUtils();
  std::set<int> seen(blends.begin(), blends.end());
  // The under is marked as seen, so it cannot be returned as a blend around itself.
  seen.insert(under);
  Tags around;
  // A face is marked when it is first tested, even if it is no blend, which spares a second test.
  const auto isNewBlend = [&](int face) { return seen.insert(face).second && EntityIsBlendLabelledOnly(face); };
  for (const int blend : std::set<int>(blends.begin(), blends.end())) {
    for (const int face : kernel.FaceGetAdjacentFaceSet(blend)) {
      if (!isNewBlend(face)) continue;
      around.push_back(face);
      // Beyond it only a corner belongs to it.
      for (const int next : kernel.FaceGetAdjacentFaceSet(face)) {
        // The sphere is tested first, so other faces at this distance are not marked as seen. They
        // can still be found later as direct neighbours of another blend.
        if (kernel.EntityGetGeometryClass(next) == EntityClass::Sphere && isNewBlend(next)) around.push_back(next);
      }
    }
  }
  return around;
}

// What was found is kept.

void ModelDataCache::PopulateCacheFromResults(QOR::BlendIdentifyType type, const Tags& entities, bool isExpanded,
                                              const IdentifiedBlends& found) {
  if (type == QOR::BlendIdentifyTypeDependentBlends) {
    if (isExpanded) {
      // This sets the list of each entity and therefore comes first. The labelled blends in the
      // next line are added to those lists.
      PopulateDependentBlendsFromChains(entities, found.chains);
      for (const auto& [under, blends] : found.dependents) GetBlendDataOfFace(under).AddDependentBlends(blends);
    } else {
      // The result for several entities does not say which blend belongs to which, so the list is
      // kept for a lone one. The blends themselves are recorded in both cases.
      if (entities.size() == 1) {
        counters_.postPopulate += GetBlendDataOfFace(entities.front()).SetDependentBlends(found.GetFaces());
      }
      PopulateBlendDataFromChains(found.chains);
    }
    return;
  }
  PopulateBlendDataFromChains(found.chains);
  for (const BlendChainDataUnit::Chain& chain : found.chains.GetAllBlendChains()) {
    Tags faces;
    for (const BlendDataUnit& blend : chain) faces.push_back(blend.blendFace);
    for (const int face : faces) {
      BlendDataObject& data = GetBlendDataOfFace(face);
      // A chain that is already recorded stays. Each blend gets the full list, itself included.
      if (type == QOR::BlendIdentifyTypeExclusiveChain && !data.GetExcChain()) data.SetExcChain(faces);
      // What hangs on a chain hangs on others, too: that is an answer for the face alone that was asked about.
      if (type == QOR::BlendIdentifyTypeInclusiveChain && entities == Tags{face}) data.SetIncChain(faces);
    }
  }
  for (const int entity : entities) {
    // An asked entity missing from the result is kept as no blend, which spares the next question.
    if (!found.Contains(entity)) counters_.postPopulate += GetBlendDataOfFace(entity).SetAsNonBlend();
  }
}

void ModelDataCache::PopulateBlendDataFromChains(const BlendChainDataUnit& chains) {
  for (const BlendChainDataUnit::Chain& chain : chains.GetAllBlendChains()) {
    for (const BlendDataUnit& blend : chain) {
      // Radius and unders are written together, and EntityGetBlendUnders reads the latter without
      // asking again.
      counters_.postPopulate +=
          GetBlendDataOfFace(blend.blendFace).SetBlendAndRadius(blend.GetBlendRadius(), blend.unders);
    }
  }
}

// Blends on a blend follow its unders, too, as far as one step leads on.
void ModelDataCache::PopulateDependentBlendsFromChains(const Tags& entities, const BlendChainDataUnit& chains) {
  PopulateBlendDataFromChains(chains);
  std::map<int, Tags> dependents;
  for (const BlendChainDataUnit::Chain& chain : chains.GetAllBlendChains()) {
    for (const BlendDataUnit& blend : chain) {
      // Turns the relation round, from blend to unders into under to blends. Blend 10 on 1 and 2,
      // and 11 on 10, give 10 for 1, 10 for 2 and 11 for 10.
      for (const int under : blend.GetFlattenedUnders()) dependents[under].push_back(blend.blendFace);
    }
  }
  // In that example the first round adds 11 to the lists of 1 and 2. The next looks for blends on
  // 11, finds none and ends. Each further round needs a blend that was newly added to a finite
  // list, so the loop comes to an end.
  for (std::map<int, Tags> frontier = dependents; !frontier.empty();) {
    std::map<int, Tags> next;
    for (const auto& [under, blends] : frontier) {
      for (const int blend : blends) {
        const auto onBlend = dependents.find(blend);
        if (onBlend == dependents.end()) continue;
        Tags& known = dependents[under];
        Tags added;
        for (const int further : Tags(onBlend->second)) {
          // Two blends can rest on each other. Without the first test, 10 would be listed as a
          // dependent of itself by way of 11.
          if (further != under && !Contains(known, further)) added.push_back(further);
        }
        if (added.empty()) continue;
        known.insert(known.end(), added.begin(), added.end());
        next[blend] = added;
      }
    }
    frontier = std::move(next);
  }
  for (const int entity : entities) {
    const auto found = dependents.find(entity);
    // An entity without dependents gets an empty list. That records a no, and the lookup that
    // follows an expanded question finds a filled record.
    GetBlendDataOfFace(entity).SetDependentBlends(found == dependents.end() ? Tags() : found->second);
  }
}

// Candidates.

bool ModelDataCache::FaceIsBlendCandidate(int face, bool identifyChamfers) {
  if (!CanBeBlend(interaction_->GetBXUtils().EntityGetGeometryClass(face), identifyChamfers)) return false;
  return !FaceIsLayerFace(face) && !TopolHasNonVariationalComplexFeature(face) &&
         EntityGetRPFFaceState(face) != RPFFaceState::Interior;
}

bool ModelDataCache::FaceIsUnderCandidate(int face, bool identifyChamfers) {
  if (TopolHasNonVariationalComplexFeature(face)) return false;
  // Outside the layer faces any surface can carry a blend, so no geometry is tested for them.
  if (!FaceIsLayerFace(face)) return true;
  // Beside a layer stand the borders of its plate. Blends rest on it where something else does.
  return std::ranges::any_of(interaction_->GetBXUtils().FaceGetAdjacentFaceSet(face), [&](int next) {
    // Thickness faces are left out first, so a border of the plate does not make the layer face a
    // candidate by its shape.
    return !FaceIsThicknessFace(next) && FaceIsBlendCandidate(next, identifyChamfers);
  });
}

bool ModelDataCache::EdgeHasCandidateGeometry(int edge, bool allowLine) {
  const EntityClass entityClass = interaction_->GetBXUtils().EntityGetGeometryClass(edge);
  // Callers pass the chamfer flag as allowLine: an arc can be a blend of a drawing, and a line can
  // be a chamfer.
  return (entityClass == EntityClass::Circle || (allowLine && entityClass == EntityClass::Line)) &&
         !interaction_->GetProfileModelUtils().EntityIsCapEdgeInLoopOffsetRelation(edge);
}

bool ModelDataCache::EdgeHasCandidateNeighbour(int edge, bool allowLine) {
  // The shape of the edge itself does not matter, as a line can well carry an arc. An edge without
  // neighbours is never a candidate.
  return std::ranges::any_of(interaction_->GetBXUtils().EdgeGetAdjacentEdges(edge),
                             [&](int next) { return EdgeHasCandidateGeometry(next, allowLine); });
}

}  // namespace VOVERAD019
