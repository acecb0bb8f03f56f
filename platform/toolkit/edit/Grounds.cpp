#include "toolkit/edit/Grounds.h"

#include <algorithm>
#include <cmath>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/Around.h"
#include "toolkit/change/Blends.h"
#include "toolkit/identify.h"

namespace toolkit {

using namespace kernel;

namespace {

// The first faces of a net go.
class GroundFinder {
 public:
  GroundFinder(const Net& net, std::size_t going) : net_(net), around_(net), going_(static_cast<int>(going)) {}

  // Faces that stay round the holes in a plane, also behind broken edges that go with it.
  std::vector<int> StandingIn(int ground) const {
    std::vector<int> standing;
    const Patch patch = PatchOf(net_, ground);
    for (std::size_t i = 0; i < patch.loops.size(); ++i) {
      if (!SweepOf(patch, patch.loops[i]).IsHole()) continue;
      for (const Net::Fin& fin : net_.faces[ground].loops[i].fins) {
        const int beside = around_.sides[fin.edge].Other(ground);
        if (beside >= 0 && !Goes(beside)) standing.push_back(beside);
        if (beside >= 0 && Goes(beside))
          ForEachBeside(beside, [&](int beyond) {
            if (!Goes(beyond)) standing.push_back(beyond);
          });
      }
    }
    return standing;
  }

  // Faces round those that go, which look the same way as a ground, the nearest first; else the one that looks most
  // nearly so.
  std::vector<int> LevelsOver(int ground) const {
    using Rank = std::pair<double, double>;  // how far it is turned, and how high it lies
    std::vector<std::pair<Rank, int>> levels;
    const Vec3 place = PlaceOn(ground), up = OutwardAt(net_.faces[ground], place);
    const auto add = [&](int face) {
      const auto isSame = [&](const auto& known) {
        return FacingOf(net_.faces[known.second], net_.faces[face]) == Facing::Same;
      };
      if (Goes(face) || std::ranges::any_of(levels, isSame)) return;
      const double turn = 1 - Dot(up, OutwardAt(net_.faces[face], place));
      const double height = std::abs(HeightOver(net_.faces[face], place));
      if (turn < 1 - kSmooth) levels.push_back({{turn < kSmooth ? 0 : turn, height}, face});
    };
    for (int face = 0; face < going_; ++face)
      if (face != ground) ForEachBeside(face, add);
    std::ranges::sort(levels);
    std::vector<int> faces;
    for (const auto& [rank, face] : levels)
      if (rank.first == levels.front().first.first) faces.push_back(face);
    return faces;
  }

 private:
  bool Goes(int face) const { return face < going_; }
  Vec3 PlaceOn(int face) const { return ArcOf(net_, net_.faces[face].loops[0].fins[0]).Start(); }
  template <class Visit>
  void ForEachBeside(int face, const Visit& visit) const {
    for (const Net::Fin& fin : FinsRound(net_.faces[face]))
      if (const int beside = around_.sides[fin.edge].Other(face); beside >= 0) visit(beside);
  }

  const Net& net_;
  const Around around_;
  const int going_;
};

// Fillets on some grounds that rest on nothing else that goes.
std::vector<int> FilletsOn(const std::map<int, int>& grounds, std::span<const int> going) {
  const auto goesBeside = [&](const std::vector<int>& under) {
    return std::ranges::any_of(
        under, [&](int face) { return !grounds.contains(face) && std::ranges::count(going, face) > 0; });
  };
  std::vector<int> floors, fillets;
  for (const auto& [ground, level] : grounds) floors.push_back(ground);
  BlendFinder finder(kLinear);
  std::ranges::copy_if(BlendsOn(floors), std::back_inserter(fillets),
                       [&](int fillet) { return std::ranges::none_of(finder.Find(fillet)->unders, goesBeside); });
  return fillets;
}

}  // namespace

Grounds FindGrounds(std::span<const int> faces, int choice) {
  Net net = ReadShape(faces);
  const auto mayHold = [](const Net::Face& face) { return face.loops.size() > 1 && As<Plane>(face.surface); };
  if (std::ranges::none_of(std::span(net.faces).first(faces.size()), mayHold)) return {};
  Grounds grounds;
  std::vector<std::pair<int, int>> standing;  // each on its ground
  const GroundFinder finder(net, faces.size());
  for (int ground = 0; ground < std::ssize(faces); ++ground) {
    const std::vector<int> own = mayHold(net.faces[ground]) ? finder.StandingIn(ground) : std::vector<int>();
    const std::vector<int> levels = own.empty() ? own : finder.LevelsOver(ground);
    if (choice >= std::ssize(levels)) continue;
    grounds.levels[net.faces[ground].tag] = net.faces[levels[choice]].tag;
    for (const int face : own) standing.push_back({ground, face});
  }
  if (standing.empty()) return grounds;
  std::vector<int> beside;  // tags
  for (const auto& [ground, face] : standing) beside.push_back(net.faces[face].tag);
  ExtendShape(net, beside);
  const Around around(net);
  for (const auto& [ground, face] : standing)
    if (IsChamferOn(net, around, ground, face)) grounds.chamfers.push_back(net.faces[face].tag);
  grounds.fillets = FilletsOn(grounds.levels, faces);
  return grounds;
}

}  // namespace toolkit
