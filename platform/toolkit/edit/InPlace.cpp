/*
 * Matches each face of a tool with a face of the body that covers the same place. Candidates near
 * the tool face are compared by surface and facing first, then by their edges. A single tool face
 * without a match ends the search with no result.
 */
#include "toolkit/edit/InPlace.h"

#include <algorithm>
#include <array>
#include <set>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/reading/Around.h"
#include "toolkit/change/wishes/Targets.h"
#include "toolkit/limits.h"

namespace toolkit {

using namespace kernel;

namespace {

bool RunsAlong(const Arc& arc, const Arc& other) {
  return std::ranges::all_of(std::array{0.0, 0.3, 0.5, 0.7, 1.0}, [&](double share) {
    const Vec3 p = arc.curve->Point(arc.within.At(share));
    return Distance(p, other.curve->Point(other.curve->Nearest(p, other.within))) < kNear;
  });
}

// Whether a face of the tool lies on one of the body, within the same edges.
bool IsSame(const Net& tool, const Net::Face& own, int face) {
  if (FacingOf(own, AsItIs(face)) != Facing::Same) return false;
  std::set<int> left;  // edges
  for (const FaceAcross& across : FacesAcross(face)) left.insert(across.edge);
  for (const Net::Fin& fin : FinsRound(own)) {
    const auto same =
        std::ranges::find_if(left, [&](int edge) { return RunsAlong(ArcOf(tool, fin), ArcOf(TheModel(), edge)); });
    if (same == left.end()) return false;
    // Each edge of the body can answer for one fin only. Any left at the end means that the body's
    // face has a further edge, such as a hole.
    left.erase(same);
  }
  return left.empty();
}

}  // namespace

std::optional<std::map<int, int>> FindInPlace(const Net& tool, int body) {
  std::map<int, int> found;
  for (int i = 0; i < std::ssize(tool.faces); ++i) {
    const std::vector<int> near = FacesNear(body, BoxOf(PatchOf(tool, i)));
    const auto same = std::ranges::find_if(near, [&](int face) { return IsSame(tool, tool.faces[i], face); });
    if (same == near.end()) return {};
    // Needs a tool face that names its source, as from must not be empty.
    found[tool.faces[i].from.front()] = *same;
  }
  return found;
}

}  // namespace toolkit
