// Where the construction lines of mirrored groups lie.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "host/Interface.h"
#include "interaction/InteractionBase.h"
#include "relations/finder/MirrorRelations.h"
#include "sheetmetal/Profile.h"
#include "solver/TemporarySolver.h"
#include "solver/dimsys/BehaviourVersion.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {

// The first group gets its two lines from the symmetry planes, and SpreadLines mirrors them from
// group to group. The solver runs only when different ways to a group disagree. There must be at
// least one group, since front() is filled. False means that a group was not reached or the solver
// failed.
bool MirrorRelations::ComputeMirrorConstructionLines(std::vector<Lines>& lines) {
  const std::optional<GeometryData> profile = GetProfilePlane();
  const GeometryData* const profilePlane = profile ? &*profile : nullptr;
  // Drops whatever the caller had in there. An empty entry marks a group that has no lines yet,
  // which SpreadLines counts on.
  lines.assign(groups_.groups.size(), {});
  lines.front() = ComputeSymmetryPlanesLines(profilePlane);
  bool areConsistent = true;
  return SpreadLines(lines, areConsistent) && (areConsistent || SolveMirrorConstructionLines(lines, profilePlane));
}

// The last group of a drawing tells.
std::optional<GeometryData> MirrorRelations::GetProfilePlane() const {
  InteractionBase& interaction = *BaseOf(finder_.GetInteraction());
  BXUtils& kernel = interaction.GetBXUtils();
  std::optional<GeometryData> plane;
  for (const GeometricFinder::Pairs& group : groups_.groups) {
    const auto topology =
        std::ranges::find_if(group, [&](const RefDefPair& pair) { return kernel.EntityIsTopology(pair.entity); });
    Profile* profile = nullptr;
    // Such groups are passed over and leave the plane found in an earlier group standing. Only the
    // first topology of each group is looked at.
    if (topology == group.end() || !interaction.IsProfileEntity(topology->entity, &profile) || !profile) continue;
    Vec position;
    Dir normal, xDirection;
    profile->GetPlaneDefinition(position, normal, xDirection);
    plane = GeometryData::CreatePlane(position, normal);
  }
  return plane;
}

// In the profile's plane, if there is one.
MirrorRelations::Lines MirrorRelations::ComputeSymmetryPlanesLines(const GeometryData* profile) const {
  std::vector<Vec> points;
  std::vector<Dir> normals;
  const auto add = [&](const GeometryData& plane) {
    points.push_back(plane.GetPosition());
    normals.push_back(plane.GetDirection());
  };
  for (const auto& [plane, links] : groups_.links) add(GeometryData(plane));
  // Counted before the profile's plane is added, so the search further down runs over the symmetry
  // planes alone. The order also makes normals[0] belong to a symmetry plane.
  const std::size_t symmetryPlanes = points.size();
  if (profile) add(*profile);

  // The second line is perpendicular to both directions given. With the profile's normal as the
  // other one, it therefore runs parallel to the profile's plane.
  const auto linesAt = [](const Vec& point, const Dir& along, const Dir& other) {
    return Lines{GeometryData::CreateLine(point, along), GeometryData::CreateLine(point, GetNormalDir(along, other))};
  };
  Vec point;
  Dir along;
  switch (IntersectAllPlanes(points, normals, &point, &along)) {
    case EntityClass::Point:
      return linesAt(point, normals[0], profile ? profile->GetDirection() : GetNormalDir(normals[0], normals[1]));
    case EntityClass::Line:
      // The shared line becomes the first construction line. Its position is the point nearest the
      // origin, so it does not depend on which point of the line the intersection gave.
      return linesAt(ProjectPointOnLine(Vec::Origin(), point, along), along,
                     profile ? profile->GetDirection() : GetNormalDir(along, normals[0]));
    default:
      break;
  }
  if (!profile) {
    // The first line runs along the normal and is thus its own image in that plane. For the plane
    // x = 3 it passes through (3, 0, 0) along x.
    return linesAt(ProjectPointOnPlane(Vec::Origin(), points[0], normals[0]), normals[0],
                   GetPerpendicularDir(normals[0]));
  }
  // The planes have no point or line common to all, but one of them may still cut the profile's.
  // With symmetry planes x = 0 and x = 10 and the profile in z = 0, the first cut gives a line
  // along y through the origin.
  for (std::size_t i = 0; i < symmetryPlanes; ++i) {
    if (IntersectPlanes(points[i], normals[i], profile->GetPosition(), profile->GetDirection(), &point, &along)) {
      return linesAt(ProjectPointOnLine(Vec::Origin(), point, along), along, profile->GetDirection());
    }
  }
  // No symmetry plane cuts the profile's, so none prefers a direction in it and an arbitrary one
  // is taken.
  return linesAt(ProjectPointOnPlane(Vec::Origin(), profile->GetPosition(), profile->GetDirection()),
                 GetPerpendicularDir(profile->GetDirection()), profile->GetDirection());
}

// From group to group, until all have lines. False when some are out of reach. Several ways to one group may disagree.
bool MirrorRelations::SpreadLines(std::vector<Lines>& lines, bool& areConsistent) {
  const auto countOpen = [&lines] { return std::ranges::count_if(lines, &Lines::empty); };
  for (auto open = countOpen(); open != 0;) {
    for (const auto& [planePair, links] : groups_.links) {
      const GeometryData plane(planePair);
      for (const auto& [first, second] : links) {
        Lines &from = lines[first], &to = lines[second];
        // A group has no lines or two, so equal sizes mean that both are open or both are filled.
        // Two open ones compare as equal and leave areConsistent alone; they wait for a later
        // round.
        if (from.size() == to.size()) {
          areConsistent = areConsistent && AreImages(from, to, plane);
          continue;
        }
        // A mirror works both ways, so the link is followed from whichever end has lines. The
        // sizes differ here, so the two are separate vectors and adding to one does not disturb
        // the loop over the other.
        const Lines& known = from.empty() ? to : from;
        Lines& images = from.empty() ? from : to;
        for (const GeometryData& line : known) images.push_back(line.Mirror(plane));
      }
    }
    const auto left = countOpen();
    // A round without a newly filled group would repeat itself for ever.
    if (left == open) return false;
    open = left;
  }
  return true;
}

bool MirrorRelations::AreImages(const Lines& first, const Lines& second, const GeometryData& plane) {
  // The order counts: the first line must be the image of the first, the second of the second, as
  // SpreadLines makes them.
  return std::ranges::equal(first, second, [&](const GeometryData& line, const GeometryData& image) {
    return finder_.CheckSymmetric(line, image, plane);
  });
}

// Moves the lines to where all are images of each other, with those of the first group still across each other.
bool MirrorRelations::SolveMirrorConstructionLines(std::vector<Lines>& lines, const GeometryData* profile) {
  Interaction* const interaction = finder_.GetInteraction();
  TemporarySolver solver(interaction, GetQS3XVersion(BaseOf(interaction)->GetInterfaceVersion(),
                                                     QOR::InterfaceManager::GetCurrentVersion()));
  DimSys& dimSys = solver.GetDimSys();
  const auto bind = [&dimSys](DimSysDType type, const std::vector<GeometryBase*>& geometries) {
    if (TypedBond* const bond = TypedBond::Create(dimSys, type, geometries)) bond->AddToQuaSen();
  };
  GPlane* profilePlane = nullptr;
  if (profile) {
    profilePlane = GPlane::Create(dimSys, profile->GetPosition(), profile->GetDirection());
    profilePlane->AddToQuaSen();
    // Fixed, so that the lines have to move into this plane and not the plane to them.
    profilePlane->Fix(true);
  }
  // Laid out like lines: nodes[group][i] stands for lines[group][i]. The loop that writes the
  // result back relies on it.
  std::vector<std::vector<GLine*>> nodes;
  for (const Lines& ofGroup : lines) {
    std::vector<GLine*>& made = nodes.emplace_back();
    for (const GeometryData& line : ofGroup) {
      made.push_back(GLine::Create(dimSys, line.GetPosition(), line.GetDirection()));
      made.back()->AddToQuaSen();
      if (profilePlane) bind(DimSysDTypeCoincident, {made.back(), profilePlane});
    }
  }
  // Only the first group needs this bond, since the symmetric bonds carry the right angle on to
  // the groups linked with it.
  bind(DimSysDTypePerpendicular, {nodes[0][0], nodes[0][1]});
  for (const auto& [planePair, links] : groups_.links) {
    Geometry* const plane = solver.GetOrMakeGeometry(planePair, false, false);
    if (!plane) return false;
    plane->Fix(true);
    for (const auto& [first, second] : links) {
      // A group linked to itself gets no bond, as both members would be the same node.
      for (std::size_t i = 0; i < 2 && first != second; ++i) {
        bind(DimSysDTypeSymmetric, {nodes[first][i], nodes[second][i], plane});
      }
    }
  }
  // Nothing has been written to lines so far, so after a failure they still hold what SpreadLines
  // gave.
  if (solver.SolveSystem(nullptr, false) != SolvedStatus::Solved) return false;
  for (std::size_t group = 0; group < lines.size(); ++group) {
    for (std::size_t i = 0; i < lines[group].size(); ++i) {
      const Transition moved = nodes[group][i]->GetTotalTransitions();
      // The node started at this line, so the total transition takes the line to its solved place.
      // Without a transition the line keeps its exact values.
      if (moved.kind) lines[group][i] = lines[group][i].Transform(Xform(moved.matrix));
    }
  }
  return true;
}

}  // namespace VOVERAD019
