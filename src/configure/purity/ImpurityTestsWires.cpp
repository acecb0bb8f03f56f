// Edges and vertices of profiles and sketches: the shape of a curve can hold its ends, and an end those that mirror it.

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "configure/algorithm2/ProfileHeights.h"
#include "configure/algorithm2/ProfileTangency.h"
#include "configure/purity/ImpurityTests.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "geometry/TolerancePredicates.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/VirtualVertex.h"
#include "interaction/geometry/VirtualVertexFoundation.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "relations/finder/RelationshipFinder.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {

// For a vertex, the ends tied to it by symmetry are asked for, itself among them, and one impure
// end is enough to hold it. An edge is held when one of its own vertices fails the geometric
// check, and that is looked at only where the terms count the boundary. Anything else is not held
// here.
bool ImpurityTests::IsHeldThroughWire(int entity, const Terms& terms) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  if (interaction.GetBXUtils().EntityIsVertex(entity)) {
    // The terms belong to the caller, so a copy takes the changed flag.
    Terms endTerms = terms;
    endTerms.countFound = true;
    // A vertex that is not at a single open edge gives an empty list, and so comes out as not
    // held.
    return std::ranges::any_of(ProfileVertexGetEquivalentPurityEntities(entity),
                               [&](int end) { return !IsPureQOREntity(end, endTerms); });
  }
  if (!terms.countBoundary || !interaction.GetBXUtils().EntityIsEdge(entity)) return false;
  return std::ranges::any_of(interaction.GetBXUtils().EdgeGetVertices(entity), [&](int vertex) {
    QOR::ResultType ignored{};
    return !interaction.GetRelationshipFinder().CheckGeometricPurity({vertex, nullptr},
                                                                     manager.IsInitialSeedEntity(vertex), ignored);
  });
}

// Gathers the vertex and what symmetric relations pair with it, step by step: a partner that is
// added is later searched for partners of its own. The given vertex comes first, and the list is
// empty if it has no single open edge.
std::vector<int> ImpurityTests::ProfileVertexGetEquivalentPurityEntities(int vertex) {
  ConfigureManager2& manager = purity_.GetManager();
  BXUtils& kernel = manager.GetInteraction()->GetBXUtils();
  std::vector<int> ends;
  if (!kernel.VertexGetSingleOpenEdge(vertex)) return ends;
  std::set<const Relation*> visited;
  ends.push_back(vertex);
  // The list grows while it is walked, so the loop goes by index and reads the size anew; an
  // iterator or a reference into it could dangle after a push.
  for (std::size_t i = 0; i < ends.size(); ++i) {
    const int end = ends[i];
    int edge = 0;
    if (!kernel.VertexGetSingleOpenEdge(end, &edge)) continue;
    manager.Find().FindEquivalenceClassesAndRelations({{end, nullptr}, {edge, nullptr}});
    const EquivalenceClass* const members = manager.Relations().RefDefPairGetUsingIdenticalClass({edge, nullptr});
    const Reference* const head = members ? members->GetHeadReference() : nullptr;
    if (!head) continue;
    for (Relation* const relation : head->CollectRelationsOfType(QOR::RelationTypeSymmetric)) {
      // The third reference, at index 2, is read just below as the plane, so a relation with fewer
      // is passed over. A relation is expanded once, for the end that first reaches it.
      if (!visited.insert(relation).second || relation->GetNumReferences() < 3) continue;
      const RefDefPair plane = relation->GetReference(2)->GetRefDefPair();
      for (const auto& [first, second] : manager.Profiles().ProfileSymmetricRelationGetSymmetricPairs(*relation)) {
        // The end may stand on either side of a pair, and 0 means that the pair does not concern
        // it. For end 12, the pairs (12, 31) and (31, 12) both give 31, while (40, 41) gives 0.
        const int partner = first == end ? second : second == end ? first : 0;
        // One that a relation of its own ties is asked for by that.
        const bool isNew = partner && !std::ranges::count(ends, partner) &&
                           manager.Profiles().ProfileVertexGetSymmetricRelations(end, partner, &plane).empty();
        if (isNew) ends.push_back(partner);
      }
    }
  }
  return ends;
}

// Vertices go to IsWireVertexPure and edges are judged by whether they are made again. What is
// neither is looked up as a point, and is impure only if it has exactly one virtual vertex and
// that one is a defining end; without a reference it is pure.
bool ImpurityTests::IsPureQOREntityProfileOrSketchWireBodyEntityChecks(int entity) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  BXUtils& kernel = interaction.GetBXUtils();
  if (kernel.EntityIsVertex(entity)) return IsWireVertexPure(entity);
  if (!kernel.EntityIsEdge(entity)) {
    const Reference* const point = interaction.FindInReferenceMap(entity, nullptr);
    const std::vector<VirtualVertex*> vertices = point ? point->GetVirtualVertices() : std::vector<VirtualVertex*>();
    return vertices.size() != 1 || !manager.Profiles().Heights().ProfileVirtualVertexIsDefiningEnd(*vertices.front());
  }
  std::vector<int> unders;
  // An edge that is not made again as a blend is pure as long as no offset entities belong to it.
  // Otherwise this call has filled in the edges it rounds, which the test below needs.
  if (!manager.IsReblend(entity, nullptr, &unders)) return kernel.EntityGetOffsetEntities(entity).empty();

  // It is made again as long as what it rounds still meets, and nothing else ends there.
  Vec start, middle, end, corner;
  // The order matters: the count of two guards the indexing of the unders, and the middle point
  // has to be filled in before the intersection is computed from it.
  return unders.size() == 2 && !IsInOval(entity) && kernel.EdgeGetStartMidEndPoints(entity, start, middle, end) &&
         VirtualVertexFoundation::s_computeEdgeEdgeVirtualIntersection(unders[0], unders[1], middle, corner) &&
         std::ranges::all_of(kernel.EdgeGetVertices(entity), [&](int vertex) {
           // Two edges are the blend itself and one neighbour. With a rib that is left out the
           // count stays at 2; if that rib is dragged or has a relation it counts as a third, and
           // the blend is impure.
           return LeaveOutRibs(vertex, interaction.GetProfileModelUtils().ProfileVertexGetAllEdges(vertex)).size() <= 2;
         });
}

// They go where their joint goes, unless they are dragged or something is said of them.
std::vector<int> ImpurityTests::LeaveOutRibs(int vertex, std::vector<int> edges) const {
  ConfigureManager2& manager = purity_.GetManager();
  const auto isRelated = [](const Reference* reference) { return !reference->GetRelations().empty(); };
  // The list came by value, so the caller's own is not changed. An edge goes only if it is a rib
  // at this vertex, is not rigidly selected, and none of its references has a relation.
  std::erase_if(edges, [&](int edge) {
    return IsRib(edge, vertex) && !manager.IsEntityRigidlySelected({edge, nullptr}) &&
           std::ranges::none_of(manager.GetInteraction()->FindAllInReferenceMap(edge), isRelated);
  });
  return edges;
}

// Vertices.

bool ImpurityTests::IsWireVertexPure(int vertex) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  BXUtils& kernel = interaction.GetBXUtils();
  // All tests below work on this list without ribs, so a vertex where two edges and a plain rib
  // meet is judged as one of two edges.
  const std::vector<int> edges = LeaveOutRibs(vertex, kernel.VertexGetOrientedEdges(vertex));
  // A full circle could as well begin elsewhere.
  if (edges.size() == 2 && kernel.EdgeIsFullCircleOrEllipse(edges.front())) return true;
  const bool isOfSketch = interaction.IsSketchEntity(vertex);
  // In a sketch, a vertex is pure only as the end of a single open edge, so one shared by two
  // edges stops here. The full circle above has to be let through first.
  if (isOfSketch && !kernel.VertexGetSingleOpenEdge(vertex)) return false;
  const auto hasLength = [&](int edge) {
    const Reference* const reference = interaction.FindInReferenceMap(edge, nullptr);
    return reference && !reference->GetRelationsOfType(QOR::RelationTypeLength, true).empty();
  };
  const auto isBesideHeldArc = [&](int edge) { return manager.IsRoundCornerHeld(edge); };
  // Facts about the vertex that settle it at once: a third edge that counts, a place on a loop, a
  // length relation on one of its edges, or being a defining end.
  if (edges.size() > 2 || interaction.EntityIsEdgeOfLoop(vertex) || std::ranges::any_of(edges, hasLength) ||
      manager.Profiles().Heights().ProfileVertexIsDefiningEnd(vertex)) {
    return false;
  }
  // From here the edges have to agree: one that is not free at this vertex makes it impure,
  // whatever the other allows.
  if (!std::ranges::all_of(edges, [&](int edge) { return IsFreeAtWireVertex(edge, vertex, edges); })) return false;
  if (CanEdgesComeApart(vertex, edges) || GoesAlongWithArc(vertex, edges) ||
      std::ranges::any_of(edges, isBesideHeldArc)) {
    return false;
  }
  return (isOfSketch || !manager.Profiles().IsVertexOpenEndOnRigidlySelectedLine(vertex)) &&
         !IsProfileVertexHeldByPattern(vertex, edges) && !IsTangentPointOfRelaxedRelation(vertex, edges);
}

// Of its relations those count that hold it, too, when something about its axis is dragged.
bool ImpurityTests::IsHeldByRelation(int edge, bool isCarried) const {
  const Reference* const reference = purity_.GetManager().GetInteraction()->FindInReferenceMap(edge, nullptr);
  // A relaxed relation does not hold. If a concentric one is all there is, the edge is held when
  // asked with isCarried false, and not held with true, since the relation then only passes the
  // drag on.
  return reference && std::ranges::any_of(reference->GetRelations(), [isCarried](const Relation* relation) {
           return !relation->IsRelaxed() && !(isCarried && relation->GetRelationType() == QOR::RelationTypeConcentric);
         });
}

// A round end that only goes with what is dragged about its axis. Its sides turn for that as when it is dragged itself,
// unless more is said of what they lead to.
bool ImpurityTests::IsCarriedAlone(int arc) const {
  const std::optional<SmoothArc> end = FindRoundEnd(arc);
  // Asked with true, so that the concentric relation through which the arc may be carried does not
  // count against it; any other unrelaxed relation does.
  if (!end || !purity_.GetManager().IsCarried({arc, nullptr}) || IsHeldByRelation(arc, true)) return false;
  // Looks one edge beyond the sides. The arc adjoins its own sides and is left out, or its
  // concentric relation, which counts here, would spoil the result.
  return std::ranges::none_of(end->sides, [&](int side) {
    return std::ranges::any_of(BXUtils().EdgeGetAdjacentEdges(side),
                               [&](int next) { return next != arc && IsHeldByRelation(next, false); });
  });
}

// Where a relation holds one of two edges, only the corner itself keeps them together: arcs need not meet any more, and
// lines that come to run nearly alike would meet far away. Those that stay smooth there are together anyway.
bool ImpurityTests::CanEdgesComeApart(int vertex, const std::vector<int>& edges) const {
  ConfigureManager2& manager = purity_.GetManager();
  BXUtils& kernel = manager.GetInteraction()->GetBXUtils();
  // A carried round end does have a relation, but its sides turn along with it, so it is not taken
  // as held.
  const auto isHeld = [&](int edge) { return IsHeldByRelation(edge, false) && !IsCarriedAlone(edge); };
  Dir first, second;
  // The count comes first because both edges are indexed after it. Where a tangent cannot be had,
  // the edges are taken to stay together.
  if (edges.size() != 2 || std::ranges::none_of(edges, isHeld) ||
      !kernel.EdgeGetTangentAtVertex(edges[0], vertex, first) ||
      !kernel.EdgeGetTangentAtVertex(edges[1], vertex, second)) {
    return false;
  }
  const auto isLine = [&](int edge) { return kernel.EntityGetGeometryClass(edge) == EntityClass::Line; };
  // Any real corner can come apart, be it of lines or arcs. Two lines in one direction do not. A
  // line that runs smoothly into an arc does only if no tangent edge is listed at this vertex:
  // touching smoothly by chance is not enough.
  return !AreDirsParallelWithinTolerance(first, second, SmoothTolerance) ||
         (!std::ranges::all_of(edges, isLine) &&
          !manager.Profiles().Tangency().ProfileEdgeGetTangentEdges(edges[0], false).byVertex.contains(vertex));
}

// A line that runs smoothly into an arc shifts with that where it is dragged. Between two arcs it turns instead, as the
// side of a link does, unless the host has a rule for one of the sides, or the other arc only rounds a corner.
bool ImpurityTests::GoesAlongWithArc(int vertex, const std::vector<int>& edges) const {
  ConfigureManager2& manager = purity_.GetManager();
  BXUtils& kernel = manager.GetInteraction()->GetBXUtils();
  const auto isSmoothAt = [&](int line, int corner) {
    return kernel.EntityGetGeometryClass(FindSmoothNeighbour(line, corner)) == EntityClass::Circle;
  };
  const auto endsInCorner = [](int line, int corner) {
    return FindRoundCorner(FindSmoothNeighbour(line, corner)).has_value();
  };
  const auto hasRule = [&](int line) { return manager.HasRuleOfHost(line); };
  // The line turns if its far end also runs smoothly into an arc that is not just a rounded
  // corner. If the near arc is a round end, a host rule on one of its sides rules that out.
  const auto turns = [&](int line, int arc) {
    const std::optional<SmoothArc> end = FindRoundEnd(arc);
    return (!end || std::ranges::none_of(end->sides, hasRule)) &&
           std::ranges::any_of(kernel.EdgeGetVertices(line), [&](int corner) {
             return corner != vertex && isSmoothAt(line, corner) && !endsInCorner(line, corner);
           });
  };
  const auto isDragged = [&](int arc) {
    return manager.IsEntityRigidlySelected({arc, nullptr}) || manager.IsCarried({arc, nullptr});
  };
  // Either edge may be the line, so both are tried. If an arc is dragged and the line's far end is
  // free, the line shifts along and the vertex is not pure; with another arc at the far end it
  // turns, and nothing is found here. A line that is dragged itself does not count.
  return edges.size() == 2 && std::ranges::any_of(edges, [&](int line) {
           const int arc = edges[0] == line ? edges[1] : edges[0];
           return kernel.EntityGetGeometryClass(line) == EntityClass::Line && isSmoothAt(line, vertex) &&
                  isDragged(arc) && !manager.IsEntityRigidlySelected({line, nullptr}) && !turns(line, arc);
         });
}

// A free curve holds its own ends, and what lies along it unless that is made again.
bool ImpurityTests::IsFreeAtWireVertex(int edge, int vertex, const std::vector<int>& edges) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  BXUtils& kernel = interaction.GetBXUtils();
  const EntityClass curve = kernel.EntityGetGeometryClass(edge);
  if (curve == EntityClass::OffsetCurve) return false;
  // A seed of an offset is free at once, without the test of points below. At the end of its curve
  // a vertex is free only if it is computed sparsely in a pattern; elsewhere on it, with two
  // edges, only if the other edge is a blend. What passes still has to pass the test of points.
  if (EquivalenceClass::IsBcurveEntityClass(curve)) {
    if (manager.GetOperationsManager()->IsOffsetFacesSeed(edge)) return true;
    if (kernel.VertexIsAtCurveEnd(vertex, edge)) {
      if (interaction.GetPatterns().empty() || !manager.Structures().IsVertexSparselyComputed(vertex)) return false;
    } else if (edges.size() == 2) {
      const int other = edges.front() == edge ? edges.back() : edges.front();
      if (!interaction.Model()->EntityIsBlend(other)) return false;
    }
  }
  // What is dragged takes a point on it along, unless something else is said of that.
  const bool isDragged = manager.IsEntityRigidlySelected({edge, nullptr});
  // On an edge that is not dragged any coincident point holds. On a dragged one, only a point
  // whose geometry reference has relations does.
  const auto holds = [isDragged](const CoincidentPoint* point) {
    return !isDragged || !point->GetGeometryReference()->GetRelations().empty();
  };
  return std::ranges::none_of(Reference::FindInteractionReferences(&interaction, edge),
                              [&](const Reference* reference) {
                                return std::ranges::any_of(OwnedPointsOf<CoincidentPoint>(*reference), holds);
                              });
}

bool ImpurityTests::IsProfileVertexHeldByPattern(int vertex, const std::vector<int>& edges) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  // A vertex that leads a sparse vertex pattern is held whatever its edges say; without patterns
  // the question is not asked.
  if (!interaction.GetPatterns().empty() && manager.Structures().IsMasterOfSparseVertexPattern(vertex)) return true;
  return std::ranges::any_of(edges, [&](int edge) {
    return std::ranges::any_of(Reference::FindInteractionReferences(&interaction, edge), [&](Reference* reference) {
      // References that have an instance are passed over. Of the rest, a scalable relation holds
      // the vertex, and so does a pattern with rigid occurrences for which IsPatternPure refuses
      // the edge.
      if (reference->GetInstance()) return false;
      return !reference->CollectRelationsOfType(QOR::RelationTypeScalable).empty() ||
             std::ranges::any_of(reference->GetUnfilteredFacePatterns(), [&](Pattern* pattern) {
               return pattern->GetRigidOccurrences() && !IsPatternPure(*pattern, edge);
             });
    });
  });
}

// The edges run smoothly into each other, but nothing keeps them so any more.
bool ImpurityTests::IsTangentPointOfRelaxedRelation(int vertex, const std::vector<int>& edges) {
  if (edges.size() != 2) return false;
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  const Vec position = interaction.GetBXUtils().VertexGetPosition(vertex);
  // Tangent relations may sit on the edge's own reference or on the head of its class, so both are
  // gathered. Should the two be the same, relations appear twice, which changes neither the search
  // nor the test below.
  const auto getRelations = [&](int edge) {
    const Reference* const reference = interaction.FindInReferenceMap(edge, nullptr);
    if (!reference) return std::vector<Relation*>();
    std::vector<Relation*> relations = reference->CollectRelationsOfType(QOR::RelationTypeTangent);
    const EquivalenceClass* const members = reference->GetEquivalenceClass(0);
    if (const Reference* const head = members ? members->GetHeadReference() : nullptr) {
      std::ranges::copy(head->CollectRelationsOfType(QOR::RelationTypeTangent), std::back_inserter(relations));
    }
    return relations;
  };
  const std::vector<Relation*> ofSecond = getRelations(edges[1]);
  std::vector<Relation*> common = getRelations(edges[0]);
  // What stays is on both edges and belongs to this point. Two edges can touch in more than one
  // place, so a relation whose help point lies elsewhere is dropped; one without a single help
  // point is kept.
  std::erase_if(common, [&](const Relation* relation) {
    Vec help;
    return !std::ranges::count(ofSecond, relation) ||
           (relation->HasSingleHelpPoint(help) && !ArePositionsCoincident(help, position));
  });
  // The check for empty is needed, as all_of is true for an empty list and edges without a tangent
  // relation would count as relaxed. A single relation still in force is enough to give false.
  return !common.empty() && std::ranges::all_of(common, [&](const Relation* relation) {
    return relation->IsRelaxed() || manager.Relations().AutoRelaxIncludesRelation(relation);
  });
}

// A free curve keeps its height when nothing but its ends, and what is tangent there, decides its shape.
bool ImpurityTests::ShouldHeightLockProfileBcurve(int edge) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  const std::vector<int> ends = manager.Profiles().Heights().ComputeDefiningEndsForProfileEdge(edge);
  // What may act on the curve without preventing the lock: the virtual vertices at its defining
  // ends or, at an end that has none, the relations tangent there. The purity check below is told
  // to overlook them.
  Objects excluded;
  for (const int end : ends) {
    std::vector<VirtualVertex*> vertices;
    if (VirtualVertex::FindVirtualVertexPointReferences(&interaction, end, &vertices)) {
      excluded.insert(vertices.begin(), vertices.end());
    } else {
      const auto tangent = manager.Profiles().Tangency().ProfileEdgeGetTangentRelationsAtVertex(edge, end);
      excluded.insert(tangent.begin(), tangent.end());
    }
  }
  // The edge has to be pure, and with it the head of its class and those of its vertices that are
  // not defining ends. The class itself is excluded, so that mere membership does not count.
  std::vector<int> parts = {edge};
  if (const EquivalenceClass* const members = manager.Relations().RefDefPairGetUsingIdenticalClass({edge, nullptr})) {
    excluded.insert(members);
    if (const Reference* const head = members->GetHeadReference()) parts.push_back(head->GetEntityTag());
  }
  std::ranges::copy_if(interaction.GetBXUtils().EdgeGetVertices(edge), std::back_inserter(parts),
                       [&](int vertex) { return !std::ranges::count(ends, vertex); });
  if (!std::ranges::all_of(parts, [&](int part) { return IsPureQOREntityObjectCheck(part, excluded, {}); })) {
    return false;
  }
  // Last come the control points, on all references of the edge: one impure point is enough to
  // refuse the lock.
  return std::ranges::none_of(interaction.FindAllInReferenceMap(edge), [this](const Reference* reference) {
    return std::ranges::any_of(reference->GetControlPoints(), [this](const ControlPoint* point) {
      return purity_.QueryEntityImpurity(point->GetVirtualPointTag());
    });
  });
}

}  // namespace VOVERAD019
