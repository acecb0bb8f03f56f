#include "toolkit/change/placing/Rounding.h"

#include <array>
#include <set>
#include <utility>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/judging/Sheets.h"
#include "toolkit/change/placing/Placement.h"

namespace toolkit {

using namespace kernel;

namespace {

int AddEdge(Net& net, const Net::Edge& edge) {
  net.edges.push_back(edge);
  return static_cast<int>(net.edges.size()) - 1;
}

// Both ends become one.
void Collapse(Net& net, int index) {
  int kept = net.edges[index].start, gone = net.edges[index].end;
  if (gone >= 0 && net.vertices[gone].fixed) std::swap(kept, gone);
  for (Net::Edge& edge : net.edges)
    for (int* const end : {&edge.start, &edge.end})
      if (*end == gone) *end = kept;
  for (Net::Face& face : net.faces)
    for (Net::Loop& loop : face.loops) std::erase_if(loop.fins, [&](const Net::Fin& fin) { return fin.edge == index; });
}

}  // namespace

bool Rounding::Run(Net& round, const Net& moved, Motions motions) {
  if (const std::optional<int> edge = FindUsedUp()) {  // the blend ends over what lies beyond
    Net shorter = sharp_;
    Collapse(shorter, *edge);
    Rounding rest(shorter);
    rest.blends_ = blends_, rest.corners_ = corners_;
    return rest.Run(round, moved, std::move(motions));
  }
  round = sharp_;
  std::set<int> vertices;
  for (auto& [edge, blend] : blends_) {
    Net::Edge rail = sharp_.edges[edge];
    rail.tag = 0, rail.from.clear();
    blend.onLeft = AddEdge(round, rail), blend.onRight = AddEdge(round, rail);
    for (const int vertex : {rail.start, rail.end})
      if (vertex >= 0) vertices.insert(vertex);
  }
  for (const int vertex : vertices)
    if (!OpenVertex(round, vertex)) return false;
  ReplaceFins(round);
  if (!AddFaces(round)) return false;
  for (std::size_t i = 0; i < sharp_.faces.size(); ++i) {
    round.faces[i].surface = moved.faces[i].surface;
    round.faces[i].forward = moved.faces[i].forward;
  }
  motions.resize(round.faces.size());
  const Guide guide;
  // A blend may just reach a corner. Then nothing is left of the edge between them.
  for (Net open = round;; round = open) {
    Placement placement(sharp_, round, motions, guide);
    if (placement.Run()) return true;
    const bool isFit = placement.lostEdges.empty() && placement.turnedEdges.empty() && placement.missedVertices.empty();
    if (!isFit) return false;
    for (const int edge : placement.shrunkEdges) Collapse(open, edge);
  }
}

bool Rounding::IsBorder(int edge) const {
  const auto [left, right] = around_.sides[edge];
  return (left < 0 || right < 0) && !sharp_.edges[edge].fixed;
}

Rounding::Fan Rounding::FanAt(int vertex) const {
  std::map<std::pair<int, bool>, std::pair<int, Net::Fin>> next;  // by the fin that arrives: its face, the next fin
  for (const int face : around_.faces[vertex])
    for (const Net::Loop& loop : sharp_.faces[face].loops)
      for (std::size_t i = 0; i < loop.fins.size(); ++i)
        if (EndOf(sharp_, loop.fins[i]) == vertex)
          next[{loop.fins[i].edge, loop.fins[i].forward}] = {face, loop.fins[(i + 1) % loop.fins.size()]};
  Fan fan;
  if (next.empty()) return fan;
  const auto border = std::ranges::find_if(next, [&](const auto& step) { return IsBorder(step.first.first); });
  const int first = border == next.end() ? -1 : border->first.first;
  for (auto at = first < 0 ? next.begin() : border; at != next.end();) {
    const auto [face, leaving] = at->second;
    next.erase(at);
    fan.faces.push_back(face), fan.edges.push_back(leaving.edge);
    at = next.find({leaving.edge, !leaving.forward});
  }
  if (first >= 0) fan.faces.push_back(-1), fan.edges.push_back(first);
  if (!next.empty()) fan.edges.clear();  // the body only touches itself here
  return fan;
}

// Whether all between the ball and the old edge is cut off or filled, so that nothing is left of a place there.
bool Rounding::TakesIn(int blend, const Vec3& p) const {
  const auto [left, right] = around_.sides[blend];
  const double radius = blends_.at(blend).radius, way = SideOf(blend) * radius, none = kLinear / radius;
  const double toLeft = HeightOver(sharp_.faces[left], p) / way, toRight = HeightOver(sharp_.faces[right], p) / way;
  const auto isBetween = [&](double depth) { return depth > -none && depth < 1 - none; };
  if (!isBetween(toLeft) || !isBetween(toRight)) return false;
  const SurfacePtr surface = SurfaceOver(blend, way);
  return surface && surface->Height(p) > kLinear;
}

// The blend ends over what lies beyond, but cuts into no bend of a sheet.
bool Rounding::IsUsedUp(int edge, int blend, int end) const {
  const Vec3& p = sharp_.vertices[end].point;
  const Around::Sides &own = around_.sides[edge], &sides = around_.sides[blend];
  if (own.left < 0 || own.right < 0 || sides.left < 0 || sides.right < 0 || !TakesIn(blend, p)) return false;
  if (std::ranges::any_of(around_.faces[end], [&](int face) { return IsBend(sharp_, face); })) return false;
  const auto onwards = [&](int index, bool arrives) {
    const Net::Edge& e = sharp_.edges[index];
    return ((e.end == end) == arrives ? 1 : -1) * (e.forward ? 1 : -1) * e.curve->Tangent(e.curve->Nearest(p));
  };
  return std::ranges::any_of(around_.edges[end], [&](int next) {
    return next != edge && Dot(onwards(edge, true), onwards(next, false)) > kSmooth;
  });
}

std::optional<int> Rounding::FindUsedUp() const {
  const auto isRounded = [&](int edge) { return blends_.contains(edge); };
  for (const auto& [index, blend] : blends_)
    for (const int vertex : {sharp_.edges[index].start, sharp_.edges[index].end}) {
      if (blend.surface || vertex < 0 || std::ranges::count_if(around_.edges[vertex], isRounded) != 1) continue;
      for (const int edge : around_.edges[vertex]) {
        const int end = sharp_.edges[edge].start == vertex ? sharp_.edges[edge].end : sharp_.edges[edge].start;
        const bool mayGo = edge != index && end != vertex && std::ranges::none_of(around_.edges[end], isRounded);
        if (mayGo && IsUsedUp(edge, index, end)) return edge;
      }
    }
  return std::nullopt;
}

bool Rounding::OpenVertex(Net& net, int vertex) {
  Corner corner{vertex, FanAt(vertex)};
  if (corner.Count() < 2 || !PartVertex(net, corner)) return false;
  const std::vector<int>& rounds = corner.rounds;
  const auto isStep = [&](int i) { return blends_.at(corner.fan.edges[i]).mover >= 0; };
  if (std::ranges::count(corner.fan.faces, -1) && !std::ranges::all_of(rounds, isStep)) return false;
  if (rounds.size() == 1) LeadOverEdges(net, corner, rounds[0]);
  if (rounds.size() == 2) KeepUnderSteps(net, corner);
  for (const int i : rounds) {
    Blend& blend = blends_.at(corner.fan.edges[i]);
    const Net::Edge& old = sharp_.edges[corner.fan.edges[i]];
    if (old.start == old.end) return false;
    const bool isEnd = old.end == vertex;
    // The face in which the edge leaves its end has it on its right.
    const int left = isEnd ? corner.Behind(i) : corner.Before(i), right = isEnd ? corner.Before(i) : corner.Behind(i);
    (isEnd ? net.edges[blend.onLeft].end : net.edges[blend.onLeft].start) = left;
    (isEnd ? net.edges[blend.onRight].end : net.edges[blend.onRight].start) = right;
  }
  if (rounds.size() == 1) return CapBlend(net, corner, rounds[0]), true;
  if (rounds.size() == 2) return JoinBlends(net, corner, rounds[0], rounds[1]);
  if (rounds.size() > 2) return PatchBlends(net, corner);
  return true;
}

std::vector<Net::Fin>& Rounding::EndAt(const Corner& corner, int round) {
  const int edge = corner.fan.edges[round];
  return blends_.at(edge).ends[sharp_.edges[edge].end == corner.vertex];
}

// Every edge that stays sharp gets an end of its own, and so does every face between two rounded ones.
bool Rounding::PartVertex(Net& net, Corner& corner) const {
  const auto isRound = [&](int i) { return blends_.contains(corner.fan.edges[corner.fan.At(i)]); };
  const Vec3 point = sharp_.vertices[corner.vertex].point;
  bool isTaken = false;
  const auto addVertex = [&] {
    if (!std::exchange(isTaken, true)) return corner.vertex;
    net.vertices.push_back({.point = point});
    return static_cast<int>(net.vertices.size()) - 1;
  };
  corner.atEdge.assign(corner.Count(), -1), corner.atFace.assign(corner.Count(), -1);
  for (int i = 0; i < corner.Count(); ++i) {
    if (isRound(i)) {
      corner.rounds.push_back(i);
      if (isRound(i - 1)) corner.atFace[i] = addVertex();
      continue;
    }
    const Net::Edge& edge = net.edges[corner.fan.edges[i]];
    if (edge.start == corner.vertex && edge.end == corner.vertex) return false;
    corner.atEdge[i] = addVertex();
    LeadTo(net, corner, i, corner.atEdge[i]);
  }
  return true;
}

void Rounding::LeadTo(Net& net, const Corner& corner, int i, int end) const {
  const int edge = corner.fan.edges[i];
  (sharp_.edges[edge].start == corner.vertex ? net.edges[edge].start : net.edges[edge].end) = end;
}

// A single blend ends over the edges across from it. A step takes those that it runs along to the edge beside it. Any
// other blend goes on along them: there lies that of the branches which the faces beyond share with it.
void Rounding::LeadOverEdges(Net& net, Corner& corner, int round) const {
  const Blend& blend = blends_.at(corner.fan.edges[round]);
  for (int k = round + 2; k < round + corner.Count() - 1; ++k) {
    const int across = corner.fan.At(k), beside = EdgeBesideStep(corner.fan, round, across, corner.vertex);
    if (beside >= 0) {
      corner.atEdge[across] = corner.atEdge[beside];
      LeadTo(net, corner, across, corner.atEdge[beside]);
    }
    if (blend.mover < 0)
      net.vertices[corner.atEdge[across]].point = PointAlong(corner.fan.edges[across], corner.vertex, blend.radius);
  }
}

// Two steps that one face leaves behind it stand on a corner of the others, whose edges still end in one place.
void Rounding::KeepUnderSteps(Net& net, Corner& corner) const {
  const int mover = blends_.at(corner.fan.edges[corner.rounds[0]]).mover;
  if (mover < 0 || mover != blends_.at(corner.fan.edges[corner.rounds[1]]).mover) return;
  const auto isSharp = [](int vertex) { return vertex >= 0; };
  const auto first = std::ranges::find_if(corner.atEdge, isSharp);
  if (std::ranges::none_of(corner.atFace, isSharp)) return;  // edges end at the mover too
  for (int i = 0; i < corner.Count(); ++i)
    if (isSharp(corner.atEdge[i])) LeadTo(net, corner, i, corner.atEdge[i] = *first);
}

// All faces between the ends of a single blend bound it.
void Rounding::CapBlend(Net& net, const Corner& corner, int round) {
  const Fan& fan = corner.fan;
  for (int k = round + corner.Count() - 1; k > round + 1; --k) {
    const int start = corner.atEdge[fan.At(k - 1)], end = corner.atEdge[fan.At(k)];
    if (start == end) continue;
    const int face = fan.faces[fan.At(k)], cap = AddEdge(net, {.start = start, .end = end});
    if (face < 0)  // nothing else tells how the border goes on
      net.edges[cap].curve = MakeLine(net.vertices[start].point, Unit(blends_.at(fan.edges[round]).way));
    caps_[{face, fan.edges[fan.At(k - 1)]}] = {cap, true};
    EndAt(corner, round).push_back({cap, false});
  }
}

// Two go on into each other. False when something else lies between them.
bool Rounding::JoinBlends(Net& net, const Corner& corner, int first, int second) {
  const int start = corner.Before(first), end = corner.Behind(first);
  if (corner.Before(second) != end || corner.Behind(second) != start) return false;
  const int seam = AddEdge(net, {.start = start, .end = end});
  EndAt(corner, first).push_back({seam, true});
  EndAt(corner, second).push_back({seam, false});
  return true;
}

// More have a patch between them, if no edge there stays sharp.
bool Rounding::PatchBlends(Net& net, const Corner& corner) {
  if (static_cast<int>(corner.rounds.size()) != corner.Count()) return false;
  Patch patch{corner.vertex, corner.fan, {}};
  for (const int i : corner.rounds) {
    const int seam = AddEdge(net, {.start = corner.Before(i), .end = corner.Behind(i)});
    EndAt(corner, i).push_back({seam, true});
    patch.fins.insert(patch.fins.begin(), {seam, false});
  }
  patches_.push_back(patch);
  return true;
}

// A place on an edge at a distance from its end, within its nearer half.
Vec3 Rounding::PointAlong(int index, int vertex, double distance) const {
  const Net::Edge& edge = sharp_.edges[index];
  const Interval within{edge.t0, edge.t1};
  const double share = std::min(0.5, distance / edge.curve->ArcLength(within));
  return edge.curve->Point(within.At((edge.start == vertex) == edge.forward ? share : 1 - share));
}

// An edge that a step runs along ends where the step begins, when the face moves out, else where the face goes: there
// it meets the edge beside the one face or the other. -1 for an edge that lies across.
int Rounding::EdgeBesideStep(const Fan& fan, int step, int edge, int vertex) const {
  const Blend& blend = blends_.at(fan.edges[step]);
  const Net::Edge& own = sharp_.edges[fan.edges[edge]];
  if (blend.mover < 0 || !LiesOn(*own.curve, {own.t0, own.t1}, *blend.surface)) return -1;
  const Vec3 from = sharp_.vertices[vertex].point, middle = own.curve->Point((own.t0 + own.t1) / 2);
  const bool movesOut = Dot(blend.way, middle - from) < 0;
  const bool isMoverBehind = fan.faces[fan.At(step + 1)] == blend.mover;
  return fan.At(isMoverBehind == movesOut ? step - 1 : step + 1);
}

void Rounding::ReplaceFins(Net& net) const {
  for (std::size_t i = 0; i < net.faces.size(); ++i)
    for (Net::Loop& loop : net.faces[i].loops) {
      std::vector<Net::Fin> fins;
      for (const Net::Fin& fin : loop.fins) {
        const auto blend = blends_.find(fin.edge);
        if (blend == blends_.end())
          fins.push_back(fin);
        else
          fins.push_back({fin.forward ? blend->second.onLeft : blend->second.onRight, fin.forward});
        const auto cap = caps_.find({static_cast<int>(i), fin.edge});
        if (cap != caps_.end() && EndOf(net, fin) == net.edges[cap->second.edge].start) fins.push_back(cap->second);
      }
      loop.fins = std::move(fins);
    }
}

double Rounding::SideOf(int index) const { return IsConvex(sharp_, around_, index) ? -1 : 1; }

// That of a ball at a signed distance along the outward normals.
SurfacePtr Rounding::SurfaceOver(int index, double way) const {
  const Net::Edge& edge = sharp_.edges[index];
  const auto [left, right] = around_.sides[index];
  const Box box = edge.curve->Bounds({edge.t0, edge.t1});
  const Vec3 middle = edge.curve->Point((edge.t0 + edge.t1) / 2);
  Vec3 near = middle;
  for (const int face : {left, right}) {
    const Surface& surface = *sharp_.faces[face].surface;
    near += Signed(face, way) * surface.Normal(surface.Nearest(middle));
  }
  return MakeBlend(sharp_.faces[left].surface, sharp_.faces[right].surface, Signed(left, way), Signed(right, way), near,
                   box.Grown(box.Diagonal() + 4 * std::abs(way)));
}

bool Rounding::AddFaces(Net& net) {
  std::map<int, double> sides;  // of the patches
  for (const auto& [index, blend] : blends_) {
    const Net::Edge& edge = sharp_.edges[index];
    const auto [left, right] = around_.sides[index];
    if (left < 0 || right < 0) return false;
    Net::Face face{.tag = blend.tag, .surface = blend.surface, .forward = blend.forward};
    if (blend.pieceOf) face.from = {blend.pieceOf};
    if (!face.surface) {
      const double side = SideOf(index);
      face.surface = SurfaceOver(index, side * blend.radius);
      face.forward = side < 0;
    }
    if (!face.surface) return false;
    std::vector<Net::Fin> fins{{blend.onRight, true}};
    if (edge.start < 0) {
      face.loops = {{.fins = fins}, {.fins = {{blend.onLeft, false}}}};
    } else {
      fins.insert(fins.end(), blend.ends[1].begin(), blend.ends[1].end());
      fins.push_back({blend.onLeft, false});
      fins.insert(fins.end(), blend.ends[0].begin(), blend.ends[0].end());
      face.loops = {{.fins = fins}};
    }
    net.faces.push_back(face);
  }
  for (const Patch& patch : patches_) {
    if (patch.fan.faces.size() != 3) return false;
    const int first = patch.fan.edges[0];
    const double side = SideOf(first), way = side * blends_.at(first).radius;
    SurfacePtr over[3];
    for (int i = 0; i < 3; ++i) {
      const int face = patch.fan.faces[i];
      over[i] = MakeOffset(sharp_.faces[face].surface, Signed(face, way));
      if (!over[i]) return false;
    }
    const auto centre = TriplePoint(*over[0], *over[1], *over[2], sharp_.vertices[patch.vertex].point);
    const SurfacePtr ball = centre ? MakeSphere({*centre, {0, 0, 1}}, std::abs(way)) : nullptr;
    if (!ball) return false;
    const auto tag = corners_.find(patch.vertex);
    net.faces.push_back({.tag = tag == corners_.end() ? 0 : tag->second,
                         .surface = ball,
                         .forward = side < 0,
                         .loops = {{.fins = patch.fins}}});
  }
  return true;
}

}  // namespace toolkit
