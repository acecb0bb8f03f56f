// Whether profiles, loops and curves can be edited with some input. Each entry answers with its result alone.

#include <algorithm>
#include <map>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "api/Entries.h"
#include "api/HostCurves.h"
#include "api/HostGeometry.h"
#include "api/InputChecks.h"
#include "geometry/BcurveDef.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Operations.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/base/QORPart.h"
#include "modelling/EntityChangeDataUnit.h"
#include "modelling/options/OffsetFacesOptions.h"
#include "relations/Relation.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/TemporarySolver.h"
#include "solver/dimsys/BehaviourVersion.h"

namespace VOVERAD019::Implementation {
namespace {

using VOVERAD019::Loop;

// The edge of the loop that a reference names; null for any other.
const Reference* FindEdge(const Interaction& interaction, const Loop* loop, int tag) {
  // A loop that was not found may be passed in as null, and then no edge is found either.
  const auto* const reference = Find<Reference>(interaction, tag);
  return loop && reference && reference->GetOwningLoop() == loop ? reference : nullptr;
}

// Offsets.

bool HasOffsetDirection(BXUtils& kernel, const OffsetFacesOptions& options, int edge) {
  // A direction given for one edge also serves the edges that share a single shell with it, so a
  // connected set does not need an entry for each edge.
  return std::ranges::any_of(options.GetSettings().directions, [&](const OffsetDirectionDataUnit& data) {
    return data.entity == edge || kernel.EdgesShareSingleShell(edge, data.entity);
  });
}

// Where several edges meet, no more than two of them can keep their distance.
bool CanKeepTogether(BXUtils& kernel, const std::set<int>& edges) {
  // Vertices are gathered from edges of general bodies alone, and other edges are not limited. At
  // a vertex with four edges, two chosen ones pass and three are refused.
  std::set<int> vertices;
  for (const int edge : edges) {
    const std::vector<int> ends = kernel.EdgeGetVertices(edge);
    if (QORBody::QORBodyOfEntity(edge).IsGeneralBody()) vertices.insert(ends.begin(), ends.end());
  }
  return std::ranges::all_of(vertices, [&](int vertex) {
    const std::vector<int> around = kernel.VertexGetOrientedEdges(vertex);
    return std::ranges::count_if(around, [&edges](int edge) { return edges.contains(edge); }) <= 2;
  });
}

// Curves.

ResultType CheckSpline(Interaction& interaction, const SplineCurveData& data) {
  // The counts are checked before anything is converted, and the order of the tests decides which
  // code is reported. A curve of degree 3 needs at least 4 points, and with 6 points it needs 6 +
  // 3 + 1 = 10 knots.
  const int degree = data.GetDegree(), points = data.GetControlPointData().GetSize();
  const Array<double>&knots = data.GetKnotVector(), &weights = data.GetWeights();
  if (degree < 1) return ResultTypeDegreeInvalid;
  if (points < degree + 1) return ResultTypeCurveNotMade;
  if (knots.GetSize() != points + degree + 1) return ResultTypeKnotsInvalid;
  // An empty list means that the curve has no weights. The negated comparison refuses a weight
  // that is not a number as well as one that is too small.
  const bool isWeighted = weights.GetSize() > 0;
  if (isWeighted && (weights.GetSize() != points ||
                     std::ranges::any_of(weights, [](double weight) { return !(weight >= AngularTolerance); }))) {
    return ResultTypeWeightsInvalid;
  }
  // Knots may repeat but not decrease: 0, 0, 0, 0, 1, 1, 1, 1 passes for degree 3 with 4 points.
  if (!std::ranges::is_sorted(knots)) return ResultTypeKnotsInvalid;

  BcurveDef definition;
  ResultType result = ResultTypeSuccess;
  ConvertSplineCurveData(data, definition, result);
  const bool hasConditions =
      definition.HasInterpolationPoints() || definition.HasConditionsWithoutInterpolationPoints();
  // A failed conversion is reported as it is. A curve without conditions is finished here and
  // passes with the 3D solver too, as the limits below concern conditions alone.
  if (result || !hasConditions) return result;
  if (interaction.GetProfileSolverType() == ProfileSolverType3D) return ResultTypeNotAllowed;
  // The conditions are tested in a solver made for this call, with the version that follows from
  // the interface version of the interaction.
  TemporarySolver solver(&interaction,
                         GetQS3XVersion(interaction.GetInterfaceVersion(), InterfaceManager::GetCurrentVersion()));
  solver.ValidateBcurveData(definition, result);
  return result;
}

// Without a transform nothing moves. Otherwise there may be no shift along z and the rotation must
// leave the z axis as it is: a shift by (5, 2, 0) with a turn about z passes, a shift by (0, 0, 1)
// does not.
bool StaysInPlane(const EntityChangeDataUnit& change) {
  return !change.transform || (IsZeroLinear(change.transform->translation.z) &&
                               AreDirsEqual(change.transform->rotation * GetZAxisDir(), GetZAxisDir()));
}

// Each kind of geometry takes a motion, and what makes out its own shape.
bool IsChangeFit(const EntityChangeDataUnit& change) {
  const EntityClass kind = BXUtils().EntityGetGeometryClass(change.entity);
  const bool isRound = kind == EntityClass::Circle || kind == EntityClass::Ellipse;
  const bool isKnown = isRound || kind == EntityClass::Line || kind == EntityClass::Point ||
                       kind == EntityClass::Bcurve || kind == EntityClass::Conic;
  // Each row pairs whether a part is given with whether this kind of geometry takes it. A further
  // part of the change needs a row here, or it would go unnoticed.
  const struct {
    bool isThere, isAllowed;
  } parts[] = {{change.transform.has_value(), true},
               {change.newRadius.has_value(), isRound},
               {change.newMinorRadius.has_value(), kind == EntityClass::Ellipse},
               {change.newSplineCurve.has_value(), kind == EntityClass::Bcurve},
               {change.newConic.has_value(), kind == EntityClass::Conic}};
  // At least one part must be given and none that is not allowed. A circle with a transform and a
  // new radius passes, while a line with a new radius or a change with nothing in it is refused.
  return isKnown && std::ranges::any_of(parts, [](const auto& part) { return part.isThere; }) &&
         std::ranges::none_of(parts, [](const auto& part) { return part.isThere && !part.isAllowed; });
}

bool CanChange(Interaction& interaction, int entity) {
  BXUtils kernel;
  // Membership in a profile comes first, for topology and geometry alike. Topology then has to be
  // an edge or a vertex, and geometry one of the kinds listed below.
  if (!interaction.IsProfileEntity(entity)) return false;
  if (!kernel.EntityIsGeometry(entity)) return kernel.EntityIsEdge(entity) || kernel.EntityIsVertex(entity);
  constexpr EntityClass kKinds[] = {EntityClass::Line,   EntityClass::Circle, EntityClass::Ellipse,
                                    EntityClass::Bcurve, EntityClass::Point,  EntityClass::Conic};
  return std::ranges::find(kKinds, kernel.EntityGetClass(entity)) != std::end(kKinds);
}

// Relations.

bool IsOfProfiles(RelationType type) {
  // These are the types that are refused. A type that is not in the list passes, so a new one that
  // is not for profiles has to be added here.
  constexpr int kOfBodies[] = {3, 4, 6, 16, 17, 18};
  return std::ranges::find(kOfBodies, int(type)) == std::end(kOfBodies);
}

// The first end has been updated, the others have not.
bool RestsOn(Interaction& interaction, const Relation& relation, const std::set<int>& updated,
             const std::set<int>& others) {
  const int count = relation.GetNumReferences();
  // A relation has one to three references, and the first must be among the updated entities.
  if (count < 1 || count > 3 || !updated.contains(relation.GetReference(0)->GetEntityTag())) return false;
  for (int i = 1; i < count; ++i) {
    // A missing reference or one without an entity counts as 0 and passes. Any other end must be
    // an entity of a profile and must not be in others.
    const int entity = relation.GetReference(i) ? relation.GetReference(i)->GetEntityTag() : 0;
    if (entity != 0 && (others.contains(entity) || !interaction.IsProfileEntity(entity))) return false;
  }
  return true;
}

}  // namespace

void QueryOffsetFacesInputIsValid(Interface& iface, const Array<int>& entities, int options, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  BXUtils& kernel = interaction->GetBXUtils();
  const auto isFace = [&kernel](int entity) { return kernel.EntityIsFace(entity); };
  // The first entity decides whether this is about faces or edges, so a mixed list is refused. The
  // size is tested first because an empty list has no first entity.
  const bool areFaces = entities.GetSize() > 0 && isFace(entities[0]);
  // Set in advance, so that each plain return below is a refusal.
  result = ResultTypeNotFound;
  if (entities.GetSize() == 0 || !std::ranges::all_of(entities, [&](int entity) {
        return areFaces ? isFace(entity) : interaction->IsProfileEntity(entity);
      })) {
    return;
  }
  // A tag that finds nothing at all gives ResultTypeFailed, whereas one that finds something other
  // than these options ends below with ResultTypeNotFound.
  if (!interaction->FindTaggedEntityFromTag(options)) {
    result = ResultTypeFailed;
    return;
  }
  const auto* const chosen = Find<OffsetFacesOptions>(*interaction, options);
  // Directions belong to edges, so options that hold some are refused for faces.
  if (!chosen || (areFaces && !chosen->GetSettings().directions.empty())) return;
  if (!areFaces &&
      !std::ranges::all_of(entities, [&](int edge) { return HasOffsetDirection(kernel, *chosen, edge); })) {
    // Missing directions are reported before the meeting of edges is looked at. Edges that cannot
    // keep together leave ResultTypeNotFound in place.
    result = ResultTypeNoDirection;
  } else if (areFaces || CanKeepTogether(kernel, {entities.begin(), entities.end()})) {
    result = ResultTypeSuccess;
  }
}

void QueryPointLiesOnProfilePlanes(Interface& iface, const Array<int>& edges, const double* position, int flag,
                                   ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeNotFound;
  if (flag != 0 || edges.GetSize() == 0 || !position) return;
  // A set, so that the plane of a profile is tested once however many of its edges are given.
  std::set<Profile*> profiles;
  for (const int edge : edges) {
    Profile* profile = nullptr;
    // IsProfileEntity also fills in the profile, which must be there before it is collected.
    if (!interaction->EntityIsProfileEdge(edge) || !interaction->IsProfileEntity(edge, &profile) || !profile) return;
    profiles.insert(profile);
  }
  const auto isInFirstPart = [&](int edge) { return QORPart(interaction, edge) == QORPart(interaction, edges[0]); };
  // Edges of one profile need no comparison of parts. With several profiles, each edge must be in
  // the part of the first edge.
  if (profiles.size() > 1 && !std::ranges::all_of(edges, isInFirstPart)) return;
  const bool isOnAll = std::ranges::all_of(profiles, [position](const Profile* profile) {
    Vec origin;
    Dir normal, xDirection;
    profile->GetPlaneDefinition(origin, normal, xDirection);
    return IsPointOnPlane(VOVERAD019::FromHost(position), origin, normal);
  });
  if (isOnAll) result = ResultTypeSuccess;
}

void QuerySplineCurveDataIsValid(Interface& iface, const SplineCurveData& data, ResultType& result) {
  if (Interaction* const interaction = FindInteraction(iface, result)) result = CheckSpline(*interaction, data);
}

// A distance of 0 is accepted. The approximate curve is optional, and when there is one its own
// result from CheckSpline becomes the answer.
void QueryOffsetCurveDataIsValid(Interface& iface, const QOR::OffsetCurveData& data, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeSuccess;
  if (data.GetDistance() < 0) {
    result = ResultTypeOutOfRange;
  } else if (!interaction->GetBXUtils().EntityIsEllipseOrSplineCurve(data.GetBaseCurve())) {
    result = ResultTypeBaseCurveUnfit;
  } else if (const SplineCurveData* const approximate = data.GetApproximateCurve()) {
    result = CheckSpline(*interaction, *approximate);
  }
}

void QueryProfileEntityChangesAreValid(Interface& iface, const Array<int>& entities, const Array<EntityChange>& changes,
                                       ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  std::vector<EntityChangeDataUnit> units;
  // This runs before the sizes are compared, so it stops at the shorter list. Lists of different
  // length are then reported as ResultTypeConflict.
  for (int i = 0; i < std::min(entities.GetSize(), changes.GetSize()); ++i) {
    units.push_back(VOVERAD019::FromHost(entities[i], changes[i]));
  }
  if (changes.GetSize() == 0 || entities.GetSize() != changes.GetSize()) {
    result = ResultTypeConflict;
  } else if (interaction->GetProfileSolverType() == ProfileSolverType3D) {
    result = ResultTypeNotAllowed;
  } else if (std::set(entities.begin(), entities.end()).size() < units.size()) {
    result = ResultTypeGivenTwice;
  } else if (!std::ranges::all_of(entities, [&](int entity) { return CanChange(*interaction, entity); })) {
    result = ResultTypeEdgeExpected;
  } else if (!std::ranges::all_of(units, StaysInPlane)) {
    result = ResultTypeTransformLeavesPlane;
  } else {
    result = std::ranges::all_of(units, IsChangeFit) ? ResultTypeSuccess : ResultTypeChangeUnfit;
  }
}

// New relations of what the last update has made, each in a list of its own.
void QueryProfileRelationsAreValid(Interface& iface, const Array<Array<int>>& relations, int flag, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeNotFound;
  if (flag != 0 || relations.GetSize() == 0) return;
  std::set<int> updated, others;
  // A true return is a failure here, and the two sets are then not used.
  if (interaction->OperationGetUpdatedEntities(updated, others)) {
    result = ResultTypeNotUpdated;
    return;
  }
  const bool areValid = std::ranges::all_of(relations, [&](const Array<int>& list) {
    // A list with no entry or with several gives null, which refuses the whole input.
    const Relation* const relation = list.GetSize() == 1 ? interaction->FindRelationFromTag(list[0]) : nullptr;
    return relation && IsOfProfiles(relation->GetRelationType()) && RestsOn(*interaction, *relation, updated, others);
  });
  if (areValid) result = ResultTypeSuccess;
}

// Loops.

void QueryReferenceIsInLoop(Interface& iface, int loop, int reference, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const bool isIn = FindEdge(*interaction, Find<Loop>(*interaction, loop), reference);
  result = isIn ? ResultTypeSuccess : ResultTypeNotFound;
}

// A cap lies between two edges that are none.
void QueryLoopCapEdgeIsValid(Interface& iface, int loop, int reference, LoopEdgeCapType capType, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const found = Find<Loop>(*interaction, loop);
  const Reference* const edge = FindEdge(*interaction, found, reference);
  // A loop that was not found leads here as well, since FindEdge then gives null. Past the next
  // line both found and edge are there, and each plain return means ResultTypeConflict.
  result = edge ? ResultTypeConflict : ResultTypeFailed;
  if (!edge) return;
  const EntityClass kind = interaction->GetBXUtils().EntityGetGeometryClass(edge->GetEntityTag());
  // Other cap types set no condition on the geometry.
  if ((capType == LoopEdgeCapTypeArc && kind != EntityClass::Circle) ||
      (capType == LoopEdgeCapTypeLine && kind != EntityClass::Line)) {
    return;
  }
  const std::vector<Reference*> edges = found->GetReferences();
  const int count = static_cast<int>(edges.size()), index = found->GetIndexOfEdge(edge);
  // The first and the last edge have a neighbour only across the ends of the list, which holds for
  // a closed loop alone. Edges in between need no topology.
  if (index == 0 || index == count - 1) {
    const LoopTopology topology = interaction->GetProfileModelUtils().ComputeLoopTopology(*found);
    if (topology.result || !topology.isClosed) return;
  }
  const bool isBetween =
      !found->EdgeIsCapEdge(edges[(index + count - 1) % count]) && !found->EdgeIsCapEdge(edges[(index + 1) % count]);
  if (isBetween) result = ResultTypeSuccess;
}

// Vertices.

// Closed edges meet the vertex with both ends, and are named twice.
void QueryVertexEdgeGroupsAreValid(Interface& iface, int vertex, const Array<Array<int>>& edgeGroups, int flag,
                                   ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeNotFound;
  BXUtils& kernel = interaction->GetBXUtils();
  if (flag != 0 || !kernel.EntityIsVertex(vertex) || !interaction->EntityGetParentBody(vertex).IsWireBody()) return;
  std::map<int, int> uses;
  // Says how often each edge at the vertex has to be named in all groups together. It is assigned
  // and not added up, so an edge that is listed again keeps its number.
  for (const int edge : kernel.VertexGetOrientedEdges(vertex)) uses[edge] = kernel.EdgeTypeIs3651(edge) ? 2 : 1;
  for (const Array<int>& group : edgeGroups) {
    if (group.GetSize() == 0) return;
    for (const int edge : group) {
      // The lookup comes before the subscript, which would otherwise add the foreign edge to the
      // map. Naming an edge too often takes its number below zero and is refused.
      if (!uses.contains(edge) || --uses[edge] < 0) return;
    }
  }
  // Nothing may be left over. With an open edge a and a closed edge b, the groups {a, b} and {b}
  // pass, while {a, b} alone leaves one use of b.
  if (std::ranges::all_of(uses, [](const auto& use) { return use.second == 0; })) result = ResultTypeSuccess;
}

void QueryVerticesCanBeMerged(Interface& iface, const Array<int>& vertices, int flag, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeNotFound;
  if (flag != 0 || vertices.GetSize() < 2) return;
  // The body of the first vertex is the measure for all. It must be a wire body, and each vertex
  // must lie on it and be mergeable.
  const QORBody body = interaction->EntityGetParentBody(vertices[0]);
  const bool canMerge = body.IsWireBody() && std::ranges::all_of(vertices, [&](int vertex) {
                          int code = 0;
                          return interaction->GetBXUtils().EntityIsVertex(vertex) &&
                                 interaction->EntityGetParentBody(vertex) == body &&
                                 interaction->VertexIsMergeable(vertex, code);
                        });
  if (canMerge) result = ResultTypeSuccess;
}

}  // namespace VOVERAD019::Implementation
