/*
 * These functions carry out the body calls of the interface on integer tags: deleting, splitting
 * and joining bodies, tying construction bodies to a main body, extracting and restoring
 * persistent data, and finding features. A typical call opens an EntryScope on the handle and
 * result, shows it the incoming tags through See, stops if the scope tests false, and then works
 * through the interaction that the scope points to. Tags are wrapped as QORBody for the toolkit
 * calls, and found lists go back to the host's arrays at the end. Options are created first, then
 * changed, and then named by number in the call that uses them.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/OptionsObjects.h"
#include "features/FeatureCycles.h"
#include "interaction/EntityHandle.h"
#include "interaction/FilterCornerCPFs.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/base/QORPart.h"
#include "modelling/options/ExtractBodyPersistentDataOptions.h"
#include "modelling/options/PlainOptions.h"

namespace VOVERAD019::Implementation {
namespace {

// Gives one tag per body in the same order, so the list is as long as the one passed in.
std::vector<int> TagsOfBodies(const std::vector<QORBody>& bodies) {
  std::vector<int> tags;
  for (const QORBody& body : bodies) tags.push_back(body.tag());
  return tags;
}

// The groups that anchor references on the bodies.
void DeleteReferenceGroups(Interaction* interaction, const std::vector<QORBody>& bodies) {
  // The groups of all the bodies are gathered first and deleted in one call, so no lookup runs on
  // a model from which some groups are already gone.
  std::vector<int> groups;
  for (const QORBody& body : bodies) {
    const std::vector<int> found = Reference::FindInteractionReferencesGroupsForParentBodyOnly(interaction, body);
    groups.insert(groups.end(), found.begin(), found.end());
  }
  interaction->GetBXUtils().EntitiesDelete(groups);
}

}  // namespace

// A tag of 0 stands for no body. It is the answer both when the entry fails and when the entity
// has no body, and the second case is also refused with ResultTypeNotFound.
int GetBodyOfEntity(EntryHandle& handle, int entity, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entity);
  if (!entry) return 0;
  const int body = QORBody::BodyTagOfEntity(entity);
  if (!body) entry.Refuse(ResultTypeNotFound);
  return body;
}

// A failed entry answers true here, whereas BodyIsConstructionBody and BodyIsParentBody answer
// false. A caller therefore cannot take true alone as proof that the entry was opened.
bool IsSeenBody(EntryHandle& handle, int body, ResultType& result) {
  const EntryScope entry(handle, result);
  return !entry || entry->IsSeenBody(QORBody::FromTag(body));
}

// Only one that the interaction does not use.
void DeleteBody(EntryHandle& handle, int body, int, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return;
  QORBody found = QORBody::FromTag(body);
  // The body test comes first, so IsBareBody is asked only about a tag that really is a body. Both
  // failures give the same code.
  if (!found.IsBody() || !entry->IsBareBody(found)) {
    entry.Refuse(ResultTypeNotFound);
    return;
  }
  // The toolkit's code is kept in a local, because callers get ResultTypeFailed for whatever kind
  // of failure it reports. A failed deletion also leaves before the sheet metal cleanup.
  ResultType code = ResultTypeSuccess;
  found.Delete(entry->GetInterfaceVersion(), &code);
  if (code) return entry.Refuse(ResultTypeFailed);
  // A started edit has frames and bends whose entities are only out for the time being.
  if (!entry->OperationStarted()) entry->DestroyStaleSheetMetalObjects();
}

// Tags are handled in order and the first one that is not a body ends the call. With a body, a
// non-body and another body, the first has been made bare and the third is not touched.
void MakeBodyBare(EntryHandle& handle, const Array<int>& bodies, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(bodies);
  if (!entry) return;
  for (const int tag : bodies) {
    const QORBody body = QORBody::FromTag(tag);
    if (!body.IsBody()) return entry.Refuse(ResultTypeNotFound);
    entry->MakeBodyBare(body);
  }
}

// From now on it belongs to the main body: nothing may be tied to it as a body of its own.
void MakeConstructionBody(EntryHandle& handle, int mainBody, int constructionBody, int, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(mainBody, constructionBody);
  // The result is tested as well as the entry, since the code below writes to it and then reads it
  // to decide whether the link was made.
  if (!entry || result) return;
  const Version version = entry->GetInterfaceVersion();
  const QORBody main = QORBody::FromTag(mainBody), construction = QORBody::FromTag(constructionBody);
  std::vector<int> handles;
  // The two must be different bodies of one partition, and neither may already be a construction
  // body. The new one may not have construction bodies itself, which keeps the relation one level
  // deep. It also may not be a profile, a sketch or an instanced body, and neither of the two may
  // have a part. The IsBody tests stand before the partition and construction queries, so that
  // those run only on real bodies.
  const bool isFit = main != construction && main.IsBody() && construction.IsBody() &&
                     main.GetPartition() == construction.GetPartition() && !construction.IsConstructionBody(version) &&
                     !main.IsConstructionBody(version) && construction.GetConstructionBodies(version).empty() &&
                     !entry->IsProfileOrSketchBody(construction) && !entry->IsBodyInstanced(construction) &&
                     !entry->GetPart(construction, false) && !entry->GetPart(main, false);
  // Entity handles are looked up only for a pair that passed the tests above. A single handle on
  // the construction body is enough to refuse it.
  if (isFit) {
    VOVERAD019::EntityHandle::DoBodyGetEntityHandles(version, construction, 0, &handles, nullptr);
  }
  if (!isFit || !handles.empty()) return entry.Refuse(ResultTypeNotFound);
  main.AddConstructionBody(version, construction, &result);
  // The cache follows the model, so it is refreshed only after the toolkit has made the link.
  if (!result) entry->UpdateBodyToParentBodyCache();
}

void CleanBody(EntryHandle& handle, int body, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (entry) entry->CleanBody(QORBody::FromTag(body));
}

// Answers false both for a body that is not bare and for a split that fails, without a refusal of
// its own. The pieces are handed over last, so the host's array is not written in those cases. The
// void pointer is not read.
bool DisjoinBody(EntryHandle& handle, int body, void*, Array<int>& pieces, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry || !entry->IsBareBody(QORBody::FromTag(body))) return false;
  std::vector<int> bodies;
  if (!KYMUtils::DisjoinBody(QORBody::FromTag(body), bodies)) return false;
  AppendToHost(bodies, &pieces);
  return true;
}

// Only bodies that the interaction does not use, and that lie in one partition.
int RejoinBodies(EntryHandle& handle, const Array<int>& bodies, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(bodies);
  if (!entry) return 0;
  const std::vector<int> tags = FromHost(bodies);
  // Compares each body's partition with that of the first one, so for tags 5 and 9 the 5 is
  // checked against itself and the 9 against the 5. It reads the front of the list and may only
  // run when the list is not empty.
  const auto fits = [&](int body) {
    return entry->IsBareBody(QORBody::FromTag(body)) &&
           QORBody::FromTag(body).GetPartition() == QORBody::FromTag(tags.front()).GetPartition();
  };
  // The test for an empty list must come first, because all_of would answer true for it. An empty
  // list, an unfit body and a failed join all end as 0, so the one test below refuses all three.
  const int rejoined = !tags.empty() && std::ranges::all_of(tags, fits) ? KYMUtils::RejoinBody(tags) : 0;
  if (!rejoined) entry.Refuse(ResultTypeNotFound);
  return rejoined;
}

// Construction bodies belong to a main body and are made by the toolkit.

int BodyAskConstructionBodies(EntryHandle& handle, int body, int, Array<int>* constructionBodies, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return 0;
  const QORBody found = QORBody::FromTag(body);
  // A construction body is answered with 0 and success rather than refused, and the host's array
  // stays as it was. This agrees with MakeConstructionBody, which accepts no body that has
  // construction bodies of its own.
  if (found.IsConstructionBody(entry->GetInterfaceVersion())) {
    result = ResultTypeSuccess;
    return 0;
  }
  const std::vector<QORBody> bodies = found.GetConstructionBodies(entry->GetInterfaceVersion());
  AppendToHost(TagsOfBodies(bodies), constructionBodies);
  // The count is that of the bodies found by this call, whatever the host's array held before.
  return static_cast<int>(bodies.size());
}

bool BodyIsConstructionBody(EntryHandle& handle, int body, int, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  // A tag of 0 answers false before the toolkit is asked. Otherwise the toolkit's code goes
  // straight into the result.
  return entry && body && QORBody::FromTag(body).IsConstructionBody(entry->GetInterfaceVersion(), &result);
}

bool BodyIsParentBody(EntryHandle& handle, int body, int, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry || !body) return false;
  const QORBody found = QORBody::FromTag(body);
  const Version version = entry->GetInterfaceVersion();
  // A parent is a body that is not a construction body and has at least one. The result is tested
  // last, after both queries have had the chance to write it, so a yes is given only together with
  // success.
  return !found.IsConstructionBody(version, &result) && !found.GetConstructionBodies(version, true, &result).empty() &&
         result == ResultTypeSuccess;
}

int BodyGetParentBody(EntryHandle& handle, int body, int, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return 0;
  const QORBody found = QORBody::FromTag(body);
  // An answer of 0 can mean that the body is no construction body or that the query failed, and
  // the result tells the two apart.
  if (!found.IsConstructionBody(entry->GetInterfaceVersion(), &result) || result) return 0;
  const QORBody parent = entry->GetParentBody(found, &result);
  return result ? 0 : parent.tag();
}

void BodyContractConstruction(EntryHandle& handle, int body, int, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  // A staged entry leaves here with the model unchanged and without a refusal.
  if (!entry || entry.IsStaged()) return;
  const QORBody found = QORBody::FromTag(body);
  const Version version = entry->GetInterfaceVersion();
  // A construction body cannot be contracted itself, only its main body can. A failed query is
  // refused with the same code.
  if (found.IsConstructionBody(version, &result) || result) {
    entry.Refuse(ResultTypeNotFound);
    return;
  }
  const std::vector<QORBody> constructions = found.GetConstructionBodies(version, true, &result);
  // Without construction bodies there is nothing to contract, so references and cache are left
  // alone.
  if (constructions.empty() || result) return;

  // The reference objects and then the reference groups are removed before the contraction, while
  // the construction bodies they are tied to can still be looked up by tag.
  std::vector<Reference*> references;
  entry->IsParentBodyWithConstructionBodyEntitiesReferenced(found, references);
  entry->DestroyObjects(references);
  DeleteReferenceGroups(entry, constructions);
  found.ContractConstruction(version, &result);
  // The cache is refreshed whatever code the contraction gave, unlike in MakeConstructionBody.
  entry->UpdateBodyToParentBodyCache();
}

int CreateBodyExpandConstructionBodiesOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<BodyExpandConstructionBodiesOptions>(handle, result);
}

int CreateExtractBodyPersistentDataOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<ExtractBodyPersistentDataOptions>(handle, result);
}

// Whether this agrees with the retained data types is judged in ExtractBodyPersistentData.
void ExtractBodyPersistentDataOptionsSetStoreRelations(EntryHandle& handle, int options, bool value,
                                                       ResultType& result) {
  ChangeOptions<ExtractBodyPersistentDataOptions>(
      handle, result, options, ResultTypeNotFound,
      [=](ExtractBodyPersistentDataOptions& found) { found.SetStoreRelations(value); });
}

void ExtractBodyPersistentDataOptionsSetRetainDataType(EntryHandle& handle, int options, BodyPersistentDataType type,
                                                       bool value, ResultType& result) {
  ChangeOptions<ExtractBodyPersistentDataOptions>(
      handle, result, options, ResultTypeNotFound,
      [=](ExtractBodyPersistentDataOptions& found) { found.SetRetainDataType(type, value); });
}

bool ExtractBodyPersistentDataOptionsGetRetainDataType(EntryHandle& handle, int options, BodyPersistentDataType type,
                                                       ResultType& result) {
  return ReadOptions<ExtractBodyPersistentDataOptions>(
      handle, result, options, ResultTypeNotFound, false,
      [=](const ExtractBodyPersistentDataOptions& found) { return found.GetRetainDataType(type); });
}

// Answers 1 or 2, or 3 for relations that are stored already.
int ExtractBodyPersistentData(EntryHandle& handle, int body, int options, ResultType& result) {
  // Refusals share the value 1 with one of the regular answers, so a caller needs the result to
  // tell them apart.
  constexpr int kRefused = 1;
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return kRefused;
  const QORBody found = QORBody::FromTag(body);
  const Version version = entry->GetInterfaceVersion();
  // The code carries the first failure through the checks below. Each one runs only while it is
  // still success, and the refusal is made once at the end.
  ResultType code = found.IsBody() ? ResultTypeSuccess : ResultTypeNotFound;
  std::vector<QORBody> constructions;
  if (!code) constructions = found.GetConstructionBodies(version, true, &code);
  // Construction bodies are an obstacle only while an operation is set; a body without any passes
  // this check.
  if (!code && !constructions.empty() && entry->IsOperationSet()) code = ResultTypeOperationStaged;
  // One reference that rests on the construction bodies alone is enough to refuse the extraction.
  if (!code && !Reference::FindInteractionReferencesForConstructionBodiesOnly(entry, found).empty()) {
    code = ResultTypeNotFound;
  }
  if (code) {
    entry.Refuse(code);
    return kRefused;
  }
  // The options are looked up after the body has been checked, so a bad body is reported ahead of
  // bad options.
  const auto* const wanted =
      entry.Find<ExtractBodyPersistentDataOptions>(options, ResultTypeNotFound, ResultTypeNotFound);
  if (!wanted) return kRefused;
  const ExtractBodyPersistentDataSettings& settings = wanted->GetSettings();
  // The number of retained types is measured against the value of the last named type. If that
  // value were n, then n + 1 retained types or more would count as all.
  const bool keepsAll = settings.retained.size() > BodyPersistentDataTypePaste;
  // Storing relations allows no retained type at all, so even one is refused. Without storing,
  // some types may be retained but not all, and an empty list passes.
  if (settings.storeRelations ? !settings.retained.empty() : keepsAll) {
    entry.Refuse(ResultTypeNotFound);
    return kRefused;
  }
  // The groups go only after the last check, so a refused call does not lose them.
  if (settings.storeRelations) DeleteReferenceGroups(entry, constructions);
  const ExtractRelationsOptions relations = settings.GetKYMOptions();
  const int answer = found.ExtractRelations(version, &relations, &code);
  if (code) entry.Refuse(code);
  // The toolkit's answer is returned even when its code was refused, so the result has to be read
  // first.
  return answer;
}

// The options must exist for the call to go on, but no setting is read from them. Refusals give 1,
// as in ExtractBodyPersistentData.
int RestoreBodyPersistentData(EntryHandle& handle, int body, int options, ResultType& result) {
  constexpr int kRefused = 1;
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry.Find<RestoreBodyPersistentDataOptions>(options, ResultTypeNotFound, ResultTypeNotFound)) return kRefused;
  ResultType code = ResultTypeSuccess;
  const int answer = QORBody::FromTag(body).RestoreRelations(entry->GetInterfaceVersion(), &code);
  if (code) entry.Refuse(code);
  return answer;
}

int CreateRestoreBodyPersistentDataOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<RestoreBodyPersistentDataOptions>(handle, result);
}

void BodyExpandConstructionBodiesOptionsSetKeepDisconnected(EntryHandle& handle, int options, bool value,
                                                            ResultType& result) {
  ChangeOptions<BodyExpandConstructionBodiesOptions>(
      handle, result, options, ResultTypeFailed,
      [value](BodyExpandConstructionBodiesOptions& found) { found.SetKeepDisconnected(value); });
}

// These options report ResultTypeFailed where those for extraction report ResultTypeNotFound.
bool BodyExpandConstructionBodiesOptionsGetKeepDisconnected(EntryHandle& handle, int options, ResultType& result) {
  return ReadOptions<BodyExpandConstructionBodiesOptions>(
      handle, result, options, ResultTypeFailed, false,
      [](const BodyExpandConstructionBodiesOptions& found) { return found.GetKeepDisconnected(); });
}

void BodyExpandConstructionBodies(EntryHandle& handle, int body, int options, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return;
  const auto* const found =
      entry.Find<BodyExpandConstructionBodiesOptions>(options, ResultTypeFailed, ResultTypeFailed);
  if (!found || result) return;
  QORBody::FromTag(body).GetConstructionBodies(entry->GetInterfaceVersion(), found->GetKeepDisconnected());
}

// Features, also those of bodies that share them.

void BodyFindFeaturesById(EntryHandle& handle, int body, int identifier, Array<int>& features, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return;
  // The host's array is input as well as output: the search starts from the features it already
  // holds.
  std::vector<int> found = FromHost(features);
  // Nothing calls this object by name; it works by being alive. It has to be made before the
  // search and stays in force until the function returns.
  const FilterCornerCPFs withoutCorners(*entry, true);
  if (!KYMUtils::FindFeaturesInPart(body, identifier, found, *entry->GetFeatureMultipleBodyParameters(body)) ||
      found.empty()) {
    entry.Refuse(ResultTypeFailed);
  }
  // The list is handed back after a refusal too, so the result decides whether it counts.
  ToHost(found, &features);
}

// Those that depend on each other in a cycle, each with the topologies through which it depends on the one before it.
bool BodyFindFeatures(EntryHandle& handle, int body, Array<int>& features, Array<Array<int>>& groups,
                      ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return false;
  std::vector<int> cycle;
  std::vector<std::vector<int>> topols;
  const bool isFound =
      FindFeatureDependencyCycleOfBody(entry->GetInterfaceVersion(), QORBody::FromTag(body),
                                       *entry->GetFeatureMultipleBodyParameters(body), cycle, topols, &result);
  // Both lists are handed over whatever the search answered. An entry in the groups belongs to the
  // feature at the same place in the cycle.
  ToHost(cycle, &features);
  ToHost(topols, &groups);
  return isFound;
}

// An attribute that marks anything but a vertex is reported and passed over.
int BodyGetNonMergeableVertices(EntryHandle& handle, int body, Array<int>* vertices, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return 0;
  std::vector<int> marked;
  const std::vector<int> marks =
      QORBody::FromTag(body).GetAllAttribs(entry->GetInterfaceVersion(), entry->GetNonMergeableVertexAttDefTag());
  BXUtils& kernel = entry->GetBXUtils();
  for (const int mark : marks) {
    const int owner = kernel.AttribGetOwner(mark);
    if (kernel.EntityIsClass(owner, EntityClass::Vertex)) {
      marked.push_back(owner);
    } else {
      // The refusal does not end the loop, so the vertices behind the remaining marks are still
      // collected.
      entry.Refuse(ResultTypeFailed);
    }
  }
  AppendToHost(marked, vertices);
  // This counts the marks, not the vertices: with three marks of which one is on an edge, the
  // answer is 3 and two vertices are handed over.
  return static_cast<int>(marks.size());
}

int FeatureGetBodies(EntryHandle& handle, int feature, long long, Array<int>* bodies, ResultType& result) {
  // The array is emptied before the entry is opened, so a failed entry leaves no bodies of an
  // earlier call in it. The array may be null here.
  if (bodies) bodies->RemoveAll();
  const EntryScope entry(handle, result);
  entry.See(feature);
  std::vector<int> found;
  if (entry && !QORPart::FeatureGetBodies(entry, feature, found)) entry.Refuse(ResultTypeFailed);
  ToHost(found, bodies);
  return static_cast<int>(found.size());
}

}  // namespace VOVERAD019::Implementation
