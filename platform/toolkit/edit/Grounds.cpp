/*
 * Works out what happens around plane faces that are to go while something still stands in their
 * holes. GroundFinder reads the net once and keeps each such hole as a Mouth; then it ranks the
 * staying faces that could close over a ground. FindGrounds gives each hole the level on which it
 * will end, and adds the chamfers and fillets at the feet of what stands there. FindBuried uses
 * the same mouths and levels to tell which standing faces would vanish under the new level.
 * Inside, faces are indices into the net, with those that go first; tags are used in the results.
 */
#include "toolkit/edit/Grounds.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/placing/Blends.h"
#include "toolkit/change/reading/Around.h"
#include "toolkit/edit/RemovalParts.h"
#include "toolkit/identify.h"

namespace toolkit {

using namespace kernel;

namespace {

bool MayHold(const Net::Face& face) { return face.loops.size() > 1 && As<Plane>(face.surface); }

// A hole in a plane that goes, and the faces that stay round it, also behind broken edges that go with it.
struct Mouth {
  // An index into the net, as are those in standing, where a face may occur more than once.
  int ground;
  // Points into the net that the finder was given, so it holds only until that net grows.
  const Net::Loop* loop;
  std::vector<int> standing;
  // Set where an edge of the hole borders another face that goes.
  bool isBroken;
};

// The first faces of a net go.
class GroundFinder {
 public:
  GroundFinder(const Net& net, std::size_t going) : net_(net), around_(net), going_(static_cast<int>(going)) {
    for (int ground = 0; ground < going_; ++ground) {
      const Net::Face& face = net_.faces[ground];
      if (!MayHold(face)) continue;
      const Patch patch = PatchOf(net_, ground);
      for (std::size_t i = 0; i < patch.loops.size(); ++i) {
        // The outer boundary is passed over. Loops of patch and face are paired by index.
        if (!SweepOf(patch, patch.loops[i]).IsHole()) continue;
        const std::vector<int> standing = StandingIn(ground, face.loops[i]);
        standing_.insert(standing.begin(), standing.end());
        const bool isBroken = std::ranges::any_of(
            face.loops[i].fins, [&](const Net::Fin& fin) { return Goes(around_.sides[fin.edge].Other(ground)); });
        if (!standing.empty()) mouths_.push_back({ground, &face.loops[i], standing, isBroken});
      }
    }
  }

  const std::vector<Mouth>& Mouths() const { return mouths_; }

  // Of some levels the one whose rim, seen from above, lies nearest to a hole: that goes on where the hole is.
  int LevelOver(const Mouth& mouth, std::span<const int> levels) const {
    const Vec3 place = ArcOf(net_, mouth.loop->fins[0]).Start(), up = OutwardAt(net_.faces[mouth.ground], place);
    const auto aside = [&](int level) {
      double least = kEndless;
      for (const Net::Fin& fin : FinsRound(net_.faces[level])) {
        const int beside = around_.sides[fin.edge].Other(level);
        const Arc arc = ArcOf(net_, fin);
        // Only edges along faces that go count, for only there can the level spread. With rims 3
        // and 8 aside the first wins, whatever their heights; a level without such an edge stays
        // endlessly far.
        if (Goes(beside))
          least = std::min(least, Length(Cross(up, arc.curve->Point(arc.curve->Nearest(place, arc.within)) - place)));
      }
      return least;
    };
    return *std::ranges::min_element(levels, {}, aside);
  }

  // Faces round those that go, but for what stands in them, which look the same way as a ground, the nearest first;
  // else the one that looks most nearly so.
  std::vector<int> LevelsOver(int ground) const {
    using Rank = std::pair<double, double>;  // how far it is turned, and how high it lies
    std::vector<std::pair<Rank, int>> levels;
    const Vec3 place = PlaceOn(ground), up = OutwardAt(net_.faces[ground], place);
    const auto add = [&](int face) {
      const auto isSame = [&](const auto& known) {
        return FacingOf(net_.faces[known.second], net_.faces[face]) == Facing::Same;
      };
      // Levels on one surface that look the same way count once, by the face met first.
      if (Goes(face) || standing_.contains(face) || std::ranges::any_of(levels, isSame)) return;
      // 0 for parallel, 0.5 at 60 degrees, 1 when upright to the ground; from about there on a
      // face is no level.
      const double turn = 1 - Dot(up, OutwardAt(net_.faces[face], place));
      const double height = std::abs(HeightOver(net_.faces[face], place));
      if (turn < 1 - kSmooth) levels.push_back({{turn < kSmooth ? 0 : turn, height}, face});
    };
    for (int face = 0; face < going_; ++face)
      if (face != ground) ForEachBeside(face, add);
    std::ranges::sort(levels);
    std::vector<int> faces;
    // Nearly parallel faces were all set to exactly 0, so they tie here. Of two parallel levels at
    // heights 5 and 2 and one turned by 0.5, the result is that at 2, then that at 5. No level at
    // all gives an empty list.
    for (const auto& [rank, face] : levels)
      if (rank.first == levels.front().first.first) faces.push_back(face);
    return faces;
  }

 private:
  std::vector<int> StandingIn(int ground, const Net::Loop& hole) const {
    std::vector<int> standing;
    for (const Net::Fin& fin : hole.fins) {
      const int beside = around_.sides[fin.edge].Other(ground);
      if (beside >= 0 && !Goes(beside)) standing.push_back(beside);
      // Behind a broken edge the standing face is one step farther on, so the neighbours of the
      // face that goes are taken instead.
      if (Goes(beside))
        ForEachBeside(beside, [&](int beyond) {
          if (!Goes(beyond)) standing.push_back(beyond);
        });
    }
    return standing;
  }
  bool Goes(int face) const { return face >= 0 && face < going_; }
  Vec3 PlaceOn(int face) const { return ArcOf(net_, net_.faces[face].loops[0].fins[0]).Start(); }
  template <class Visit>
  void ForEachBeside(int face, const Visit& visit) const {
    for (const Net::Fin& fin : FinsRound(net_.faces[face]))
      if (const int beside = around_.sides[fin.edge].Other(face); beside >= 0) visit(beside);
  }

  const Net& net_;
  const Around around_;
  const int going_;
  std::vector<Mouth> mouths_;
  std::set<int> standing_;
};

// Fillets on some grounds that rest on nothing else that goes.
std::vector<int> FilletsOn(const std::set<int>& grounds, std::span<const int> going) {
  // A fillet with another face under it that also goes, but is no ground, is left out.
  const auto goesBeside = [&](const std::vector<int>& under) {
    return std::ranges::any_of(
        under, [&](int face) { return !grounds.contains(face) && std::ranges::count(going, face) > 0; });
  };
  const std::vector<int> floors(grounds.begin(), grounds.end());
  std::vector<int> fillets;
  BlendFinder finder(kLinear);
  std::ranges::copy_if(BlendsOn(floors), std::back_inserter(fillets),
                       [&](int fillet) { return std::ranges::none_of(finder.Find(fillet)->unders, goesBeside); });
  return fillets;
}

// What stands on a ground and ends below the level that closes over it. What reaches down below the ground stays.
std::vector<int> BuriedUnder(const Net& net, int level, int ground) {
  const Vec3 place = ArcOf(net, net.faces[ground].loops[0].fins[0]).Start();
  const Frame view(place, OutwardAt(net.faces[ground], place));
  // How far the level lies above the ground, negative if below; then no face can pass the test.
  const double height = -HeightOver(net.faces[level], place);
  std::vector<int> buried;
  for (const std::vector<int>& feature : FeaturesIn(std::array{net.faces[ground].tag}))
    std::ranges::copy_if(feature, std::back_inserter(buried), [&](int face) {
      const Box box = BoxOfFace(TheModel(), face, {view, {}});
      // Each face is judged by itself. Under a level at 10, one that ends at 8 is buried and one
      // that reaches 10 is not.
      return box.low.z > -kLinear && box.high.z < height - kLinear;
    });
  return buried;
}

}  // namespace

Grounds FindGrounds(std::span<const int> faces, bool endsHoles) {
  Net net = ReadShape(faces);
  if (std::ranges::none_of(std::span(net.faces).first(faces.size()), MayHold)) return {};
  const GroundFinder finder(net, faces.size());
  Grounds grounds;
  std::set<int> floors;
  std::vector<std::pair<int, int>> standing;  // each on its ground
  for (const Mouth& mouth : finder.Mouths()) {
    const std::vector<int> levels = finder.LevelsOver(mouth.ground);
    // Without a level a hole counts only if the caller wants holes ended and its rim is unbroken;
    // it then ends on its own ground and adds no floor, chamfer or fillet.
    if (levels.empty() && (!endsHoles || mouth.isBroken)) continue;
    const int ground = net.faces[mouth.ground].tag;
    const int level = levels.empty() ? ground : net.faces[finder.LevelOver(mouth, levels)].tag;
    grounds.holes.push_back({ground, mouth.loop->tag, level});
    if (level == ground) continue;
    floors.insert(ground);
    for (const int face : mouth.standing) standing.push_back({mouth.ground, face});
  }
  if (standing.empty()) return grounds;
  std::vector<int> beside;  // tags
  for (const auto& [ground, face] : standing) beside.push_back(net.faces[face].tag);
  // The net grows here, so the finder and its mouths must not be used any more, and neighbours are
  // read anew. The indices in standing must still hold.
  ExtendShape(net, beside);
  const Around around(net);
  for (const auto& [ground, face] : standing)
    if (IsChamferOn(net, around, ground, face)) grounds.chamfers.push_back(net.faces[face].tag);
  grounds.fillets = FilletsOn(floors, faces);
  return grounds;
}

std::vector<int> FindBuried(std::span<const int> faces) {
  const Net net = ReadShape(faces);
  const GroundFinder finder(net, faces.size());
  std::set<int> grounds, buried;
  for (const Mouth& mouth : finder.Mouths()) grounds.insert(mouth.ground);
  for (const int ground : grounds)
    if (const std::vector<int> levels = finder.LevelsOver(ground); !levels.empty())
      for (const int face : BuriedUnder(net, levels.front(), ground)) buried.insert(face);
  // What was given goes anyway and is not reported again.
  for (const int face : faces) buried.erase(face);
  return {buried.begin(), buried.end()};
}

}  // namespace toolkit
