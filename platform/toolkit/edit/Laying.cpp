#include "toolkit/edit/Laying.h"

#include <algorithm>
#include <set>

#include "kernel/model/Contents.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/Depths.h"
#include "toolkit/change/Joining.h"
#include "toolkit/change/Untangling.h"
#include "toolkit/edit/Trace.h"
#include "toolkit/kym.h"

namespace toolkit {

using namespace kernel;

namespace {

using Fins = std::vector<Net::Fin>;

constexpr double kLeastEffect = 1e-9;  // of its volume, that a closed tool must have on a body

// Of the tool, as holes in the faces on which it stands.
std::vector<Fins> HolesFor(const Net& tool) {
  std::vector<Fins> holes = OpenLoopsOf(tool);
  for (Fins& hole : holes) {
    std::ranges::reverse(hole);
    for (Net::Fin& fin : hole) fin.forward = !fin.forward;
  }
  return holes;
}

bool MayHold(const Net& net, const Net::Face& face, const Fins& loop) {
  if (!As<Plane>(face.surface)) return false;
  std::vector<Arc> arcs;
  for (const Net::Fin& fin : loop) {
    arcs.push_back(ArcOf(net, fin));
    if (!LiesOn(*arcs.back().curve, arcs.back().within, *face.surface)) return false;
  }
  return SweepOf({face.surface.get(), face.forward, {}}, arcs).IsHole();
}

// Whether every face of the tool that is left is joined to the body.
bool HangsTogether(const Net& net, const std::set<int>& sources) {
  const Around around(net);
  std::vector<int> next;
  std::set<int> tool, reached;
  for (std::size_t i = 0; i < net.faces.size(); ++i) {
    if (!net.faces[i].tag && !net.faces[i].from.empty() && sources.contains(net.faces[i].from.front()))
      tool.insert(static_cast<int>(i));
    if (net.faces[i].tag) next.push_back(static_cast<int>(i));
  }
  while (!next.empty()) {
    const int face = next.back();
    next.pop_back();
    if (!reached.insert(face).second) continue;
    for (const Net::Loop& loop : net.faces[face].loops)
      for (const Net::Fin& fin : loop.fins)
        if (const int other = around.sides[fin.edge].Other(face); other >= 0) next.push_back(other);
  }
  return !tool.empty() && std::ranges::includes(reached, tool);
}

// Whether a tool on a face does what is wanted of it. The loop is a hole in that face.
bool IsAsWished(const Net& net, const Fins& loop, const Net::Face& under, int type) {
  if (type == KYM::PasteType::AsRemembered) return true;
  const auto [edge, isForward] = loop.front();
  const Arc arc = ArcOf(net, {edge, !isForward});
  const Vec3 p = arc.curve->Point(arc.within.Middle());
  const Around::Sides sides = Around(net).sides[edge];
  const Vec3 out = PatchOf(net, static_cast<int>(&under - net.faces.data())).NormalAt(p);
  const Net::Face& face = net.faces[isForward ? sides.right : sides.left];
  return LeadsOut(face, p, arc.Tangent(arc.within.Middle()), out) == (type == KYM::PasteType::Add);
}

}  // namespace

bool LeadsOut(const Net::Face& face, const Vec3& p, const Vec3& along, const Vec3& outwards) {
  const Vec3 normal = (face.forward ? 1 : -1) * face.surface->Normal(face.surface->Nearest(p));
  return Dot(kernel::Cross(normal, along), outwards) > 0;
}

bool LayOnBody(Net& net, int body, int type) {
  const Body& record = TheModel().Get<Body>(body);
  const std::vector<int> faces = TagsOf(TheModel(), kFaces, record);
  const std::vector<Fins> loops = HolesFor(net);
  const bool isClosed = loops.empty();
  if (record.type != BX::BodyType::Solid) return false;
  const std::size_t toolFaces = net.faces.size();
  std::set<int> sources;
  Box moved;
  for (std::size_t i = 0; i < toolFaces; ++i) {
    sources.insert(net.faces[i].from.begin(), net.faces[i].from.end());
    moved.Add(BoxOf(PatchOf(net, static_cast<int>(i))));
  }
  const double toolVolume = isClosed ? VolumeOf(net) : 0;
  ExtendShape(net, faces);
  const double volume = isClosed ? VolumeOf(net) - toolVolume : 0;
  for (const Fins& loop : loops) {
    const auto under = std::find_if(net.faces.begin() + static_cast<std::ptrdiff_t>(toolFaces), net.faces.end(),
                                    [&](const Net::Face& face) { return MayHold(net, face, loop); });
    if (under == net.faces.end() || !IsAsWished(net, loop, *under, type)) return false;
    under->loops.push_back({.fins = loop});
  }
  if (!Untangle(net, moved)) return false;
  // A closed one may take a whole piece of the body away, and leave nothing of itself.
  return isClosed ? std::abs(VolumeOf(net) - volume) > kLeastEffect * std::abs(toolVolume)
                  : HangsTogether(net, sources);
}

}  // namespace toolkit
