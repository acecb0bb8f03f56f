/*
 * Finds which faces or edges are chamfers and what they rest on. IdentifyChamfers checks the
 * input, then tests the entities themselves or, for dependent chamfers, tests their neighbours and
 * filters the faces found by what they rest on. Each face goes through FaceIsChamfer, which tries
 * the corner forms before the analysis with two unders; the vertex test uses that same analysis on
 * the neighbours. ChamferIsValid instead checks a chamfer that is already described against the
 * current model. Areas in faceAreas_ are reused from one face to the next.
 */
#include "features/chamfers/ChamferFinder.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "common/Lists.h"
#include "diagnostics/StageTimer.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
ChamferFinder::ChamferFinder(Interaction& interaction)
    : interaction_(interaction), kernel_(BaseOf(interaction).GetBXUtils()) {}

// Writes result only to refuse with NotAllowed. Empty input, invalid or mixed entities, classes
// other than face and edge, and edges without a profile give an empty list and leave result as the
// caller set it.
ChamferFinder::Chamfers ChamferFinder::IdentifyChamfers(const Tags& entities, QOR::ChamferType sizes,
                                                        QOR::ChamferIdentifyType type, const TagSet& excluded,
                                                        bool includesPlates, QOR::ResultType& result) {
  if (entities.empty()) return {};
  const EntityClass entityClass = kernel_.EntityGetClass(entities.front());
  const auto isAlike = [&](int entity) {
    return kernel_.EntityIsValid(entity) && kernel_.EntityGetClass(entity) == entityClass;
  };
  if ((entityClass != EntityClass::Face && entityClass != EntityClass::Edge) ||
      !std::ranges::all_of(entities, isAlike)) {
    return {};
  }
  bool hasProfile = false;
  const bool isKnownType = type == QOR::ChamferIdentifyTypeOwn || type == QOR::ChamferIdentifyTypeDependent;
  // AreOfOneProfile stands first because it also fills hasProfile, which the test for edges below
  // needs.
  if (!AreOfOneProfile(entities, hasProfile) || !isKnownType) {
    result = QOR::ResultTypeNotAllowed;
    return {};
  }
  if (entityClass == EntityClass::Edge && !hasProfile) return {};
  return type == QOR::ChamferIdentifyTypeOwn ? IdentifyChamfersWithin(entities, sizes, excluded, includesPlates)
                                             : IdentifyChamfersDependent(entities, sizes, excluded, includesPlates);
}

// Faces of several bodies without a profile go together.
bool ChamferFinder::AreOfOneProfile(const Tags& entities, bool& hasProfile) {
  const auto bodyOf = [this](int entity) {
    return QORBody::GetMainBodyOfEntity(BaseOf(interaction_).GetInterfaceVersion(), entity);
  };
  // The first entity sets the body and the profile that the others are held against. One of the
  // same body passes without a profile lookup.
  const QORBody body = bodyOf(entities.front());
  const Profile* const profile = BaseOf(interaction_).GetProfile(body, true);
  hasProfile = profile != nullptr;
  return !profile || std::ranges::all_of(entities, [&](int entity) {
    const QORBody other = bodyOf(entity);
    return other == body || BaseOf(interaction_).GetProfile(other, true) == profile;
  });
}

// The set excluded is a copy, so it can also mark what was tested: entities {7, 7, 9} with 9
// excluded test 7 once and nothing else.
ChamferFinder::Chamfers ChamferFinder::IdentifyChamfersWithin(const Tags& entities, QOR::ChamferType sizes,
                                                              TagSet excluded, bool includesPlates) {
  Chamfers found;
  for (const int entity : entities) {
    if (!excluded.insert(entity).second) continue;
    const auto chamfer =
        kernel_.EntityIsFace(entity) ? FaceIsChamfer(entity, sizes, includesPlates) : EdgeIsChamfer(entity, sizes);
    if (chamfer) found.push_back(*chamfer);
  }
  return found;
}

ChamferFinder::Chamfers ChamferFinder::IdentifyChamfersDependent(const Tags& seeds, QOR::ChamferType sizes,
                                                                 const TagSet& excluded, bool includesPlates) {
  const Tags near = GetWithinSeedsForDependentSeeds(interaction_, seeds);
  Chamfers found = IdentifyChamfersWithin(near, sizes, excluded, includesPlates);
  // Chamfers next to seed edges are returned without a look at their unders; the filter below is
  // for faces.
  if (kernel_.EntityIsEdge(seeds.front())) return found;
  std::erase_if(found, [&](const ChamferDataUnit& chamfer) {
    Tags unders = chamfer.GetFlatUnders();
    // A corner also follows what its three chamfers rest on.
    if (chamfer.chamferType == QOR::ChamferTypeVertex) {
      // The unders of a corner are chamfer faces. If 11 is one of them and rests on 20 and 21,
      // seed 20 keeps the corner too. Nothing is excluded here and plates count, so a chamfer left
      // out of the answer still ties its corner to the seed. The list is complete before the loop
      // starts, so appending to unders does not disturb it.
      for (const ChamferDataUnit& around : IdentifyChamfersWithin(unders, sizes, {}, true)) {
        Append(unders, around.GetFlatUnders());
      }
    }
    return std::ranges::none_of(unders, [&](int under) { return Contains(seeds, under); });
  });
  return found;
}

// The set returns an entity near two seeds once. Seeds are not taken out of it, and one that is
// neither face nor edge adds nothing.
ChamferFinder::Tags ChamferFinder::GetWithinSeedsForDependentSeeds(Interaction& interaction, const Tags& seeds) {
  BXUtils& kernel = BaseOf(interaction).GetBXUtils();
  KernelTagSet near;
  for (const int seed : seeds) {
    if (kernel.EntityIsFace(seed)) {
      near.merge(kernel.FaceGetVertexNeighbourFaces(seed));
      near.merge(kernel.FaceCollectAdjacentFaces(seed));
    } else if (kernel.EntityIsEdge(seed)) {
      const Tags edges = kernel.EdgeGetAdjacentEdges(seed);
      near.insert(edges.begin(), edges.end());
    }
  }
  return {near.begin(), near.end()};
}

std::optional<ChamferDataUnit> ChamferFinder::FaceIsChamfer(int face, QOR::ChamferType sizes, bool includesPlates) {
  InfoCollector& collector = BaseOf(interaction_).GetInfoCollector();
  const StageTimer timer(collector, InfoCollectorType::FaceIsChamfer);
  if (!kernel_.EntityIsFace(face) || !ChamferValidateFaceData(face)) return {};
  if (!includesPlates &&
      (BaseOf(interaction_).Model()->FaceIsLayerFace(face) || BaseOf(interaction_).Model()->FaceIsThicknessFace(face)))
    return {};

  // The recognisers run in this order and the first answer stands, so a face recognised as a
  // corner is not read as an ordinary chamfer afterwards.
  std::optional<ChamferDataUnit> chamfer = RecogniseVertexChamferFace(face, sizes);
  if (!chamfer) chamfer = IsCornerConeChamfer(face, sizes);
  if (!chamfer) {
    // The analysis hands out a pointer. Copying the unit keeps the ordering by area below from
    // changing what it points to.
    if (const ChamferDataUnit* const found = TwoUnderChamferFaceAnalysis(face, sizes)) chamfer = *found;
  }
  const auto isHeldByFeature = [this](int under) {
    return KYMUtils::TopolHasNonVariationalComplexFeature(BaseOf(interaction_).GetInterfaceVersion(), under);
  };
  if (!chamfer || std::ranges::any_of(chamfer->GetFlatUnders(), isHeldByFeature)) return {};
  const StageTimer areaTimer(collector, InfoCollectorType::FindUnderSurfaceArea);
  chamfer->OrderUndersByArea(faceAreas_);
  return chamfer;
}

// Faces of features are what their features make of them.
bool ChamferFinder::ChamferValidateFaceData(int face) {
  const QOR::Version version = BaseOf(interaction_).GetInterfaceVersion();
  Tags features;
  // A query that fails makes the face invalid. The list is tested last because the query fills it.
  return !KYMUtils::TopolHasNonVariationalComplexFeature(version, face) &&
         KYMUtils::AskTopolFeaturesOfType(version, face, KYM::FeatureType::Rigid,
                                          *BaseOf(interaction_).GetFeatureMultipleBodyParameters(face), features) &&
         features.empty();
}

// For a chamfer with two sides this also narrows the unders to the faces that still fit. The
// caller's unit changes, and it does so before the last test, so even an answer of false can leave
// shorter sides.
bool ChamferFinder::ChamferIsValid(ChamferDataUnit& chamfer) {
  const int face = chamfer.chamferEntity;
  if (!kernel_.EntityIsValid(face)) return false;
  if (chamfer.chamferType == QOR::ChamferTypeVertex) {
    const Tags unders = chamfer.GetFlatUnders();
    const auto now = RecogniseVertexChamferFace(face, QOR::ChamferTypeEdgeOffset);
    return now && unders.size() >= 3 &&
           std::all_of(unders.begin(), unders.begin() + 3,
                       [found = now->GetFlatUnders()](int under) { return Contains(found, under); });
  }
  if ((chamfer.chamferType != QOR::ChamferTypeFaceOffset && chamfer.chamferType != QOR::ChamferTypeEdgeOffset) ||
      chamfer.unders.size() < 2 || chamfer.params.size() != 2) {
    return false;
  }
  TagSet first, second;
  // Each pair across the two sides is tried alone. With sides {3, 4} and {8}, if 4 no longer
  // shares an edge with the face, {3} and {8} remain.
  for (const int a : chamfer.unders[0]) {
    for (const int b : chamfer.unders[1]) {
      ChamferDataUnit trial;
      trial.chamferEntity = face;
      trial.chamferType = chamfer.chamferType;
      trial.SetSingleEntityUnders({a, b});
      // The order counts: trial starts without sizes, and ChamferGetOffsets has to succeed before
      // they are read.
      if (!GetCommonEdge(face, a) || !GetCommonEdge(face, b) || !ChamferGetOffsets(trial) ||
          !IsEqualLinear(trial.params[0], chamfer.params[0]) || !IsEqualLinear(trial.params[1], chamfer.params[1])) {
        continue;
      }
      first.insert(a);
      second.insert(b);
    }
  }
  if (first.empty()) return false;
  chamfer.unders[0].assign(first.begin(), first.end());
  chamfer.unders[1].assign(second.begin(), second.end());
  return kernel_.EntitiesAllCoincident(chamfer.unders[0]) && kernel_.EntitiesAllCoincident(chamfer.unders[1]);
}

// Recognises a face around which exactly three chamfers of one equal distance meet. The resulting
// unit has those three faces as its sides, one each, and no params.
std::optional<ChamferDataUnit> ChamferFinder::RecogniseVertexChamferFace(int face, QOR::ChamferType sizes) {
  InfoCollector& collector = BaseOf(interaction_).GetInfoCollector();
  const StageTimer timer(collector, InfoCollectorType::RecogniseVertexChamferFace);
  std::map<int, ChamferDataUnit> around;
  for (const int next : kernel_.FaceGetOuterLoopNeighbourFaces(face)) {
    const StageTimer analysing(collector, InfoCollectorType::NeighbourChamferAnalysis);
    const ChamferDataUnit* const chamfer = TwoUnderChamferFaceAnalysis(next, sizes);
    // A neighbour that rests on this face makes it a side of that chamfer, not a corner between
    // chamfers.
    if (chamfer && chamfer->IsEqualDistanceChamfer() && !Contains(chamfer->GetFlatUnders(), face)) {
      around.emplace(next, *chamfer);
    }
  }
  if (around.size() < 3) return {};
  const Tags group = GroupEqualNeighbourChamfers(around);
  if (group.size() != 3 || !SurroundFace(face, group)) return {};
  // An ordinary chamfer among others of its size.
  const ChamferDataUnit* const own = TwoUnderChamferFaceAnalysis(face, sizes);
  if (own && own->IsEqualDistanceChamfer() && IsEqualLinear(own->params[0], around.at(group[0]).params[0])) return {};
  ChamferDataUnit chamfer;
  chamfer.chamferEntity = face;
  chamfer.chamferType = QOR::ChamferTypeVertex;
  chamfer.SetSingleEntityUnders(group);
  return chamfer;
}

// The first three or more of one size.
ChamferFinder::Tags ChamferFinder::GroupEqualNeighbourChamfers(const std::map<int, ChamferDataUnit>& around) {
  // The map runs by ascending face, so sizes 2, 3, 2, 2 for faces 10 to 13 give {10, 12, 13}. A
  // group may hold more than three, and the caller then turns it down.
  TagSet grouped;
  for (auto first = around.begin(); first != around.end(); ++first) {
    if (grouped.contains(first->first)) continue;
    Tags group = {first->first};
    for (auto next = std::next(first); next != around.end(); ++next) {
      if (!IsEqualLinear(first->second.params[0], next->second.params[0])) continue;
      // Two that rest on each other meet at no corner.
      if (Contains(first->second.GetFlatUnders(), next->first) &&
          Contains(next->second.GetFlatUnders(), first->first)) {
        break;
      }
      group.push_back(next->first);
    }
    if (group.size() > 2) return group;
    // Members of a group that is too small are not tried again as the start of another.
    grouped.insert(group.begin(), group.end());
  }
  return {};
}

// Whether each meets another one at one corner of the face.
bool ChamferFinder::SurroundFace(int face, const Tags& chamfers) {
  InfoCollector& collector = BaseOf(interaction_).GetInfoCollector();
  const StageTimer timer(collector, InfoCollectorType::SharedVertexChecking);
  std::map<int, KernelTagSet> corners;  // by chamfer
  for (const int chamfer : chamfers) {
    const StageTimer collecting(collector, InfoCollectorType::UnderToCommonVerticesMap);
    corners[chamfer] = kernel_.EdgesGetVertexSet(kernel_.FacesGetCommonEdges(face, chamfer));
  }
  // On a triangular face whose edges end at corners {1, 2}, {2, 3} and {3, 1}, each two chamfers
  // share exactly one. Sharing two corners does not count as meeting, and a chamfer without a
  // common edge has no corners, so the whole test fails.
  const auto meet = [&](int chamfer, int other) {
    const StageTimer intersecting(collector, InfoCollectorType::CommonVerticesIntersection);
    const KernelTagSet& others = corners[other];
    return std::ranges::count_if(corners[chamfer], [&](int vertex) { return others.contains(vertex); }) == 1;
  };
  return std::ranges::all_of(chamfers, [&](int chamfer) {
    return std::ranges::any_of(chamfers, [&](int other) { return other != chamfer && meet(chamfer, other); });
  });
}

}  // namespace VOVERAD019
