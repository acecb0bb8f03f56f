// The search through the constraint library, level by level.

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <map>
#include <set>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "configure/ConfigureOptions.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/BlendSearch.h"
#include "relations/GeometricFindOptions.h"
#include "relations/ReferenceAnalyser.h"
#include "relations/RelatedReferenceCollector.h"
#include "relations/RelationFinder.h"
#include "relations/RelationFinderInfo.h"
#include "relations/finder/RelationshipFinder.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

using Level = RelationFinderInputData::Level;

// Calls it with each cell of the options that stands for a relation, and with its level.
template <class Visit>
void ForEachCell(const GeometricFindOptions& options, Visit visit) {
  // The two directions between unlike kinds of geometry are separate cells, and each is visited
  // with its own level. A negative level marks a cell that stands for no relation.
  for (int relation = 0; relation < QOR::FindRelationTypeMax; ++relation) {
    for (int from = 0; from < QOR::FindGeometryTypeMax; ++from) {
      for (int to = 0; to < QOR::FindGeometryTypeMax; ++to) {
        const auto type = QOR::FindRelationType(relation);
        const auto fromType = QOR::FindGeometryType(from), toType = QOR::FindGeometryType(to);
        const int level = options.GetRelationGeometryOption(type, fromType, toType);
        if (level >= 0) visit(type, fromType, toType, level);
      }
    }
  }
}

// Alike for planes that coincide, whichever way they look, but for a few at the borders.
std::array<long long, 4> RoundPlane(const GeometryDefinition& plane) {
  // A plane at z = 0.05 with normal (0, 0, 1) gives 0, 0, 10000, 500, and so it does with the
  // normal turned round. The plane at z = -0.05 gives the same, since signs are dropped. Equal
  // keys therefore only mean that two planes may coincide, and the caller has to compare them
  // exactly.
  const Vec normal = plane.axis;
  const auto rounded = [](double value) { return std::llround(std::abs(value) * 1e4); };
  return {rounded(normal.x), rounded(normal.y), rounded(normal.z), rounded(DotProduct(normal, plane.position))};
}

}  // namespace

// One pointer for each pair, in the order in which the input was filled.
std::vector<DimSysEntityPointerPair> PointersOf(const RelationFinderInputData& input) {
  std::vector<DimSysEntityPointerPair> pointers;
  for (const RefDefPair& pair : input.GetEntities()) pointers.push_back({pair.entity, pair.instance});
  return pointers;
}

// What is looked for.

bool RelationFinder::IsAnythingWanted(int level) const {
  // A level below 0 is taken as 0.
  return BaseOf(interaction_)->GetGeometricFindOptions()->GetHighestRelationLevel() >= std::max(level, 0);
}

bool RelationFinder::AreEdgesWanted(int level) const {
  bool areWanted = false;
  ForEachCell(*interaction_->GetGeometricFindOptions(), [&](auto, auto from, auto to, int cell) {
    const auto isEdge = [](auto type) {
      return type == QOR::FindGeometryTypeLinearEdge || type == QOR::FindGeometryTypeCircularEdge;
    };
    // One end on an edge is enough. A cell of level 2 counts for levels 1 and 2, but not for 3.
    areWanted |= cell >= level && (isEdge(from) || isEdge(to));
  });
  return areWanted;
}

// Turns the cells of the host into switches for one search. A cell is on when its level reaches
// the least level asked for and its relation belongs to the kind of search.
RelationFinder::SearchOptions RelationFinder::SetupFindOptions(Search search, int level) const {
  const auto isPartOfSearch = [search](QOR::FindRelationType type, QOR::FindGeometryType from,
                                       QOR::FindGeometryType to) {
    switch (search) {
      case Search::WithoutTangentAtEdge:
        return type != QOR::FindRelationTypeTangentAtEdge;
      case Search::Tangent:
        return type == QOR::FindRelationTypeTangent || type == QOR::FindRelationTypeTangentAtEdge ||
               type == QOR::FindRelationTypeSymmetric;
      // Symmetry between whatever geometry, but coplanarity only from plane to plane.
      case Search::SeedExpansion:
        return type == QOR::FindRelationTypeSymmetric ||
               (type == QOR::FindRelationTypeCoPlanar && from == QOR::FindGeometryTypePlane && from == to);
      case Search::TangentAtEdge:
        return type == QOR::FindRelationTypeTangentAtEdge;
      case Search::BlendCheck:
        // Rests on the order of the enumeration: a type put in before CoPlaxis joins this search.
        return type <= QOR::FindRelationTypeCoPlaxis || type == QOR::FindRelationTypeSymmetric;
      // A search without a case of its own takes every type. OfTied and OfCarriers differ from All
      // only by the least level below.
      default:
        return true;
    }
  };
  const GeometricFindOptions& options = *interaction_->GetGeometricFindOptions();
  // True only in a configure, and only when its algorithm is not the first.
  const bool isWithoutPivots = interaction_->GetRelationshipFinder().GetConfigureManager() &&
                               interaction_->GetConfigureOptions()->GetConfigureAlgorithm() != QOR::ConfigureAlgorithm1;
  SearchOptions wanted;
  ForEachCell(options, [&](auto type, auto from, auto to, int cell) {
    // Without pivots tangents at edges alone hold what follows tangentially.
    if (type == QOR::FindRelationTypeTangentAtEdge && isWithoutPivots) {
      // The higher of the two levels counts: with tangent at edge at 1 and tangent at 3, the cell
      // is taken as 3. A cell whose own level is negative is never visited, so it is not raised.
      cell = std::max(cell, options.GetRelationGeometryOption(QOR::FindRelationTypeTangent, from, to));
    }
    const bool isOfTied = search == Search::OfTied || search == Search::OfCarriers;
    const bool isTold = type == QOR::FindRelationTypeTangentAtEdge ||
                        (type == QOR::FindRelationTypeConcentric && search == Search::OfCarriers);
    // At level 1 a search for what is tied asks for 2, but for 1 where the host has told of the
    // relation. So a concentric cell of 1 is on for OfCarriers and off for OfTied. At level 3
    // cells of the other types need 3, and those told of still 1.
    const int least = !isOfTied ? level : isTold ? 1 : std::max(level, 2);
    const bool isWanted = cell >= least && isPartOfSearch(type, from, to);
    // Cells that are off are listed too, because SearchLibrary has to switch them off after an
    // earlier search.
    wanted.options.push_back({type, from, to, isWanted});
    // The flags let the callers skip a search with nothing to find, and tell
    // SetInputEnvironmentTypes which references of the options matter.
    wanted.isAnythingWanted |= isWanted;
    wanted.isSymmetryWanted |= isWanted && type == QOR::FindRelationTypeSymmetric;
    wanted.isCoplaxisWanted |= isWanted && type == QOR::FindRelationTypeCoPlaxis;
  });
  return wanted;
}

// One search.

bool RelationFinder::SearchLibrary(const SearchOptions& options, const SearchInput& input,
                                   const RelationFinderInfo& info, JXMFoundRelationships& found) const {
  // The same DimSys serves one search after another, so its switches are set anew before each.
  DimSys& dimSys = interaction_->GetSolver()->GetDimSys();
  for (const auto& [type, from, to, isWanted] : options.options) {
    dimSys.SetFindRelationsOption(type, from, to, isWanted);
  }
  // A copy, since within and apart belong to this search alone while the other options hold for
  // the whole run.
  JXMFindRelationsOptions libraryOptions = info.GetFindRelationsOptions();
  libraryOptions.within = input.isWithin, libraryOptions.apart = input.isApart;
  return dimSys.FindRelationships(input.from, PointersOf(input.environment), PointersOf(input.visited), libraryOptions,
                                  info.GetLevel(), found);
}

bool RelationFinder::FindRigidBodyRelations(const SearchOptions& options, RelationFinderInfo& info,
                                            FoundRelationDataArray& found) {
  // A copy, because SetInputEnvironmentTypes thins it out and later levels need the whole
  // environment. The varied input is thinned out in place.
  RelationFinderInputData environment = info.GetEnvironmentInput();
  const RelationFinderInputData& vary = info.GetVaryInput();
  SetInputEnvironmentTypes(options, info.GetVaryInput(), environment);
  const auto isBody = [this](const RefDefPair& pair) {
    return interaction_->GetBXUtils().EntityGetClass(pair.entity) == EntityClass::Body;
  };
  // A host that accepts relations itself is told of all.
  const bool isHostAsked = interaction_->GetGeometricFindOptions()->GetFindAcceptRelationCallback();
  // Only in a configure are bodies replaced by their leading faces, and only if the host does not
  // judge relations itself.
  if (info.GetConfigureManager() && !isHostAsked && std::ranges::any_of(vary.GetEntities(), isBody)) {
    // The bodies are not among what is searched from here, so they are marked as visited. That is
    // done on a copy: JudgeLevel enters them in the run itself, without those that are fixed.
    RelationFinderInputData visited = info.GetVisitedInput();
    for (const RefDefPair& pair : vary.GetEntities()) visited.AddEntity(pair);
    return RunRigidBodyFind(options, {FindLeadingFaces(info), environment, visited, false, !info.FindsWithin()}, info,
                            found);
  }
  const SearchInput input{PointersOf(vary), environment, info.GetVisitedInput(), false, !info.FindsWithin()};
  // Nothing to search from is no failure: the library is not called, and nothing is found.
  return input.from.empty() || RunRigidBodyFind(options, input, info, found);
}

// What a configure drags as a body keeps its shape: of its faces in one plane, one leads to all that the others lead
// to. But a chamfer, or a face of a feature, may be left out itself.
std::vector<DimSysEntityPointerPair> RelationFinder::FindLeadingFaces(RelationFinderInfo& info) const {
  BXUtils& kernel = interaction_->GetBXUtils();
  std::vector<DimSysEntityPointerPair> leading;
  for (const RefDefPair& pair : info.GetVaryInput().GetEntities()) {
    if (kernel.EntityGetClass(pair.entity) != EntityClass::Body) {
      // What is no body leads by itself, without a look at its plane.
      leading.push_back({pair.entity, pair.instance});
      continue;
    }
    // Made anew for each body: a face never stands in for one of another body, which may move
    // differently.
    std::map<std::array<long long, 4>, std::vector<int>> surfaces;  // of those that lead, by where they lie
    for (const int face : QORBody::QORBodyOfEntity(pair.entity).GetFaces(interaction_->GetInterfaceVersion(), true)) {
      GeometryDefinition plane;
      if (kernel.EntityGetGeometryDefinition(face, plane) == EntityClass::Plane) {
        std::vector<int>& near = surfaces[RoundPlane(plane)];
        // The rounded key only narrows the choice, and the kernel decides whether two planes are
        // one.
        const auto isSame = [&](int surface) { return kernel.GeometryIsCoincident(surface, plane.geometry); };
        if (std::ranges::any_of(near, isSame)) continue;
        if (!info.FaceIsChamfer(face) && !interaction_->Model()->TopolHasRigidFeature(face)) {
          near.push_back(plane.geometry);
        }
      }
      leading.push_back({face, pair.instance});
    }
  }
  return leading;
}

bool RelationFinder::FindRigidBodyTangentRelations(const SearchOptions& options, RelationFinderInfo& info,
                                                   FoundRelationDataArray& found) {
  // Those that the level has reached, or the varied ones if it has reached none. It is a copy, so
  // the input of the next level is not thinned out.
  RelationFinderInputData vary = info.GetNextVaryInput().IsEmpty() ? info.GetVaryInput() : info.GetNextVaryInput();
  // With an empty partner nothing else decides, so an entity that stands at both levels is kept in
  // its instances.
  RelationFinderInputData none(interaction_);
  SetInputEnvironmentTypes(options, vary, none);
  // Within: the relations looked for are those among the entities searched from.
  const SearchInput input{PointersOf(vary), info.GetEnvironmentInput(), info.GetVisitedInput(), true,
                          !info.FindsWithin()};
  return input.from.empty() || RunRigidBodyFind(options, input, info, found);
}

// False when the library fails, and then nothing is added to what was found.
bool RelationFinder::RunRigidBodyFind(const SearchOptions& options, const SearchInput& input,
                                      const RelationFinderInfo& info, FoundRelationDataArray& found) const {
  JXMFoundRelationships relationships;
  if (!SearchLibrary(options, input, info, relationships)) return false;
  for (const JXMFoundRelationship& relationship : relationships) {
    AddValid(relationship, info.GetLevel(), found);
  }
  return true;
}

void RelationFinder::AddValid(const JXMFoundRelationship& relationship, int level,
                              FoundRelationDataArray& found) const {
  const FoundRelationData relation(interaction_, relationship, level);
  // What the library finds by geometry alone may still be no relation that these references can
  // have, so it is tested before it is kept.
  if (IsValidReferenceCombination(relation)) found.Add(relation);
}

// Sorts what is found by the entity it starts from. Visited entities and the others are searched
// apart, and on demand the others also among themselves. If one of the searches fails there is no
// result at all, rather than a part of it.
auto RelationFinder::SearchForEach(const SearchOptions& options, const RelationFinderInputData& vary,
                                   const RelationFinderInputData& environment, const RelationFinderInputData& visited,
                                   const RelationFinderInfo& info, bool isAmongThem) -> std::optional<RelationshipsOf> {
  RelationshipsOf each;
  std::vector<DimSysEntityPointerPair> before, others;
  for (const RefDefPair& pair : vary.GetEntities()) {
    // Makes an entry even for an entity without relations, so that its list is found empty rather
    // than missing.
    each[pair.entity];
    (visited.Contains(pair) ? before : others).push_back({pair.entity, pair.instance});
  }
  const auto isAround = [&](const DimSysEntityPointerPair& end) {  // edges are not
    return BXUtils().EntityIsFace(end.entity) || environment.Contains(PairOf(end));
  };
  const auto search = [&](const std::vector<DimSysEntityPointerPair>& from, bool isWithin) {
    // A search among them needs two entities, one towards the environment needs one. With fewer it
    // counts as done.
    if (from.size() < (isWithin ? 2 : 1)) return true;
    JXMFoundRelationships found;
    const bool isDone = SearchLibrary(options, {from, environment, visited, isWithin}, info, found);
    for (JXMFoundRelationship& relationship : found) {
      auto& [near, far, other] = relationship.ends;
      // An entity can be related to itself in another instance, which says nothing about a
      // partner.
      if (near.entity == far.entity) continue;
      // A relation among them is found from one side but belongs to both. Between 5 and 9 it is
      // listed under 5 as 5 to 9, then turned round and listed under 9 as 9 to 5. Each listing
      // requires that the far end of it is around.
      if (!isWithin || isAround(far)) each[near.entity].push_back(relationship);
      if (!isWithin || !isAround(near)) continue;
      std::swap(near, far);
      each[near.entity].push_back(relationship);
    }
    return isDone;
  };
  if (!search(before, false) || !search(others, false) || (isAmongThem && !search(others, true))) return {};
  const auto farEntity = [](const JXMFoundRelationship& relationship) { return relationship.ends[1].entity; };
  // Ordered by the far entity, so that the lists can be compared or merged. Relations with the
  // same far entity keep the order of the searches, visited ones first.
  for (auto& [entity, relationships] : each) std::ranges::stable_sort(relationships, {}, farEntity);
  return each;
}

// Entities in instances and entities of bodies are not compared with each other. Where both are there, the other input
// decides, and then the planes and references that the options name.
void RelationFinder::SetInputEnvironmentTypes(const SearchOptions& options, RelationFinderInputData& a,
                                              RelationFinderInputData& b) const {
  if (!a.HasInstances() && !b.HasInstances()) return;  // nothing stands at both levels
  // Asked only where both inputs are mixed, so the references are not gathered for nothing.
  const auto typeOfOptions = [&] {
    const GeometricFindOptions& ofHost = *interaction_->GetGeometricFindOptions();
    RelationFinderInputData named(interaction_);
    const auto add = [&named](const std::vector<Reference*>& references) {
      for (const Reference* const reference : references) named.AddEntity(reference->GetRefDefPair());
    };
    if (options.isSymmetryWanted) add(ofHost.GetSymmetryPlanes());
    if (options.isCoplaxisWanted) add(ofHost.GetCoplaxisReferences());
    return named.GetEnvironmentType();
  };
  const Level typeOfA = a.GetEnvironmentType(), typeOfB = b.GetEnvironmentType();
  const auto isDecided = [](Level level) { return level == Level::Body || level == Level::Topological; };
  // If one is Mixed and the other Body, Body is kept, whichever of them is which. If one is Body
  // and the other Topological, or one is empty, this default stands.
  Level level = Level::Topological;
  if (typeOfA == Level::Mixed && typeOfB == Level::Mixed) {
    // The named references may be mixed themselves. Then neither input is thinned out below.
    level = typeOfOptions();
    if (level == Level::None) level = Level::Topological;
  } else if (typeOfA == Level::Mixed && isDecided(typeOfB)) {
    level = typeOfB;
  } else if (isDecided(typeOfA) && (typeOfB == Level::Mixed || typeOfB == typeOfA)) {
    level = typeOfA;
  }
  // Both get the same level. An entity that stands at one level only survives in either case, so
  // an input that is all Body is unchanged by Topological.
  a.KeepOneLevelPerEntity(level);
  b.KeepOneLevelPerEntity(level);
}

bool RelationFinder::IsValidReferenceCombination(const FoundRelationData& relation) const {
  std::vector<ReferenceRecord> records;
  records.reserve(relation.GetEnds().size());
  for (const RefDefPair& end : relation.GetEnds()) {
    // Modelling is the behaviour that is passed on unless the call sets another.
    QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
    Reference::FindBehaviourForEntity(interaction_, end.entity, behaviour);
    records.emplace_back(end.entity, end.instance, behaviour);
  }
  // A relation without ends is not valid, and the analyser is not asked.
  return !records.empty() && ReferenceAnalyser(interaction_, std::move(records))
                                 .WouldReferenceCombinationBeValid(relation.GetType(), true, nullptr);
}

// Levels.

QOR::ResultType RelationFinder::FindGeometricRelations(const RelationFinderInputData& vary,
                                                       const RelationFinderInputData& environment) {
  // Cleared before the first return, so that a find that has nothing to do leaves no results of an
  // earlier one.
  ClearFoundRelations();
  ClearFoundVirtualVertices();
  // The first level is 1, so options that reach no further than 0 need no search.
  if (!IsAnythingWanted(1)) return QOR::ResultTypeSuccess;
  interaction_->CreateUpdateManager();
  // A result other than 0 is a failure and is handed on, here as below.
  if (const QOR::ResultType result = interaction_->GetUpdateManager()->InitialiseForFinding()) return result;

  // Without a manager, so what is fixed and what is a chamfer comes from the run itself and the
  // model.
  RelationFinderInfo info(interaction_, nullptr);
  info.GetVaryInput() = vary;
  info.GetEnvironmentInput() = environment;
  info.GetVaryInput().GenerateInitialJXMVaryArray();
  // Nothing to start from is a success without relations, while an environment without an origin
  // below is a failure.
  if (info.GetVaryInput().IsEmpty()) return QOR::ResultTypeSuccess;
  if (const QOR::ResultType result = info.GetEnvironmentInput().GenerateInitialJXMEnvironmentArray(nullptr)) {
    return result;
  }
  // Each level starts from what the one before has reached. Visited entities are kept out of the
  // next input, so the loop ends once nothing new turns up.
  while (!info.GetVaryInput().IsEmpty()) {
    info.IncrementLevel();
    info.GetBlendSearch().StartAnew();
    // Has to be empty before the level runs. If the options do not reach to this level,
    // FindRelationsAtLevel returns at once, the input stays empty and the loop ends.
    info.GetNextVaryInput().ClearData();
    if (const QOR::ResultType result = FindRelationsAtLevel(Search::All, info)) return result;
    info.GetVaryInput() = info.GetNextVaryInput();
  }
  const bool creates = interaction_->GetGeometricFindOptions()->GetCreateRelations();
  // Made only after the last level, so a find that fails or is stopped creates none.
  return creates ? info.CreateRelations(nullptr) : QOR::ResultTypeSuccess;
}

QOR::ResultType RelationFinder::FindRelationsAtLevel(Search search, RelationFinderInfo& info) {
  const SearchOptions options = SetupFindOptions(search, info.GetLevel());
  // A level that the options do not reach is a success and leaves the run unchanged.
  if (!options.isAnythingWanted) return QOR::ResultTypeSuccess;
  FoundRelationDataArray found(interaction_);
  return FindRigidBodyRelations(options, info, found) ? JudgeLevel(found, info) : QOR::ResultTypeFailed;
}

QOR::ResultType RelationFinder::JudgeLevel(FoundRelationDataArray& found, RelationFinderInfo& info) {
  // Comes before the judging, which adds to the next level only what is not visited. Otherwise the
  // entities just varied would be varied again. Fixed entities are not entered.
  info.GetVisitedInput().MergeEntities(info.GetVaryInput(), info.GetFixedRefDefPairs());
  QOR::ResultType result = ProcessFoundRelations(info, found, true);
  if (!result) result = FindTangentAtEdgeRelations(info, found);
  // The steps run only as long as the earlier ones succeed. In a configure this last one is left
  // out.
  if (!result && !info.GetConfigureManager()) result = FindTangentRelationsOfReached(info, found);
  // Also after a failure or a stop, so that what was found up to then stays in the run.
  info.GetFoundRelations().Append(found);
  return result;
}

// Those among the entities that the level has reached: the next level starts from them, and would not see them.
QOR::ResultType RelationFinder::FindTangentRelationsOfReached(RelationFinderInfo& info, FoundRelationDataArray& found) {
  // A relation among them needs at least two.
  if (info.GetNextVaryInput().GetEntities().size() < 2) return QOR::ResultTypeSuccess;
  const SearchOptions options = SetupFindOptions(Search::Tangent, info.GetLevel());
  if (!options.isAnythingWanted) return QOR::ResultTypeSuccess;
  // Marks where the new relations begin, since those before it have been judged already.
  const int count = found.GetSize();
  if (!FindRigidBodyTangentRelations(options, info, found)) return QOR::ResultTypeFailed;
  return found.GetSize() > count ? ProcessTangentFoundRelations(info, found, count) : QOR::ResultTypeSuccess;
}

QOR::ResultType RelationFinder::ProcessFoundRelations(RelationFinderInfo& info, FoundRelationDataArray& found,
                                                      bool collect) {
  // Duplicates go first: the index and the pointers taken below refer to the relations that
  // remain.
  found.RemoveDuplicates();
  if (interaction_->GetGeometricFindOptions()->GetPreferSymmetry()) found.BuildSymmetricRelationIndex();
  // Blends hang on tangencies and equal sizes, which are judged by what else has been found.
  std::vector<FoundRelationData*> order;
  for (FoundRelationData& relation : found) order.push_back(&relation);
  // The relations that may bring a blend along move to the end, and otherwise the order stays. The
  // range returned is that second group.
  const auto ofBlends = std::ranges::stable_partition(
      order, [](const FoundRelationData* relation) { return !relation->MayBringBlendAlong(); });
  BlendSearch& blends = info.GetBlendSearch();
  // All of them are announced before the first relation is judged, so that the judging can take
  // each into account.
  for (const FoundRelationData* const relation : ofBlends) AnnounceBlend(*relation, blends);

  // In all its instances, so that what is found in each of them needs to be added once.
  std::set<std::pair<RelationFinderInputData*, int>> added;
  const auto add = [&](RelationFinderInputData& target, int entity) {
    // The target is part of the key: an entity added to the visited input can still be added to
    // the next one, and the other way round.
    if (!added.emplace(&target, entity).second) return;
    // Only instances that the environment knows are used, and pairs that are visited are left out.
    // When the target is the visited input itself, it is filled while it serves as the exclusion.
    target.AddInstancedEntity(entity, info.GetEnvironmentInput(), info.GetVisitedInput());
  };

  RelatedReferenceCollector collector;
  QOR::ResultType result = QOR::ResultTypeSuccess;
  for (FoundRelationData* const relation : order) {
    // Asked before each relation, so that the host can stop a long level midway.
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionFoundRelationFilter)) {
      result = QOR::ResultTypeAborted;
      break;
    }
    const Verdict verdict =
        FilterFoundRelation(*relation, info, FilterMode::Level, {&found, collect ? &collector : nullptr, &blends});
    if (verdict == Verdict::Unwanted) continue;
    // Unwanted adds nothing. Wanted takes the entity to the next level, and any other verdict
    // marks it as visited, so that the find does not go on from there.
    add(verdict == Verdict::Wanted ? info.GetNextVaryInput() : info.GetVisitedInput(), relation->GetToEntity());
    // A third entity, where the relation has one, leads on as well, but only from a wanted
    // relation.
    if (verdict == Verdict::Wanted && relation->GetOtherEntity()) {
      add(info.GetNextVaryInput(), relation->GetOtherEntity());
    }
  }
  // Reached after a stop too, as the loop is left by break: what was collected is applied and the
  // index is cleared.
  collector.ApplyTo(info);
  found.ClearSymmetricRelationIndex();
  return result;
}

QOR::ResultType RelationFinder::ProcessTangentFoundRelations(RelationFinderInfo& info, FoundRelationDataArray& found,
                                                             int fromIndex) {
  found.RemoveDuplicates();
  if (interaction_->GetGeometricFindOptions()->GetPreferSymmetry()) found.BuildSymmetricRelationIndex();
  RelatedReferenceCollector collector;
  QOR::ResultType result = QOR::ResultTypeSuccess;
  // Starts at the new relations, and a stop ends the loop through the result.
  for (int i = fromIndex; i < found.GetSize() && !result; ++i) {
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionFoundRelationSecondFilter)) {
      result = QOR::ResultTypeAborted;
    } else {
      // The verdict is not used: the entities at both ends are in the next input already, so none
      // is added here. No blends are handed over, unlike in ProcessFoundRelations.
      FilterFoundRelation(found.Get(i), info, FilterMode::Within, {&found, &collector});
    }
  }
  collector.ApplyTo(info);
  found.ClearSymmetricRelationIndex();
  return result;
}

}  // namespace VOVERAD019
