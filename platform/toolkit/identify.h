// Recognising blends by their shape, and the chains that they form.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <span>
#include <vector>

#include "kernel/geometry/Curve.h"
#include "toolkit/relations.h"

namespace toolkit {

// A face that a ball left as it rolled along two faces, or that lies where such faces meet.
struct BlendShape {
  double radius = 0;
  bool isConcave = false;                // a filled corner, not a rounded edge
  bool isPatch = false;                  // where several blends meet
  std::vector<std::vector<int>> unders;  // the faces on each side
  std::vector<int> caps;                 // the edges that the ball rolled across
};

// An edge that runs the length of a blend, where it rests on a face or used to.
struct Rail {
  int edge = 0, face = 0, loop = 0;  // what stands beside it; 0 for an open edge
  kernel::CurvePtr curve;
  kernel::Interval within;
  kernel::Vec3 point;  // its middle
};
std::vector<Rail> RailsOf(int blend);
bool AreOnOneSide(int blend, const Rail& a, const Rail& b);
kernel::Vec3 OutwardAt(int face, const kernel::Vec3& p);

// Finds blends and keeps what it found: good until the model changes. Costs the edges of the faces asked for, of the
// loops in which their neighbours touch them, and of what lies on the same round surface.
class BlendFinder {
 public:
  // Radii that differ by less are equal. What a smaller blend rests on is a face like any other there, not a blend on
  // it, unless the larger ones are wanted, too.
  explicit BlendFinder(double tolerance, bool withLarger = false) : tolerance_(tolerance), withLarger_(withLarger) {}

  const BlendShape* Find(int face);  // null: no blend
  // From one end to the other, of a closed chain from the face itself.
  std::vector<int> ChainOf(int face, bool anyRadius);
  // The blends that rest on a face, in the order of its edges.
  std::vector<int> RestingOn(int face);
  // The patches on which a chain ends, with the other chains that end there; the chains that rest on it, and those on
  // which it rests.
  std::vector<int> HangingOn(const std::vector<int>& chain);
  std::vector<int> HangingOn(int face);
  // Larger blends across which one ends, as a small corner does over what runs round the floor.
  std::vector<int> EndsOver(int face);

 private:
  // As if no smaller blend lay beneath.
  const BlendShape* ShapeOf(int face);
  std::shared_ptr<const BlendShape> Recognise(int face);
  // The face that a rail touches, with those of the same surface next to it, and the loops in which these meet others.
  struct Under {
    std::vector<int> faces, loops;
  };
  const Under& UnderAt(const Rail& rail);
  bool EndsSlot(const std::vector<int>& strips, const Rail& a, const Rail& b);
  bool RoundsCorner(const std::vector<int>& strips, const Rail& a, const Rail& b,
                    const std::vector<std::vector<int>>& unders);
  std::vector<int> Follow(int face, int cap, bool anyRadius);
  bool IsSameRadius(double a, double b) const { return std::abs(a - b) <= tolerance_; }

  double tolerance_;
  bool withLarger_;
  std::map<int, std::shared_ptr<const BlendShape>> shapes_;
  std::map<int, Under> unders_;  // by the loop that a rail touches
};

// The faces that come to meet in an edge when some blends are taken away: all on which one rests, unless any of them
// goes, too. None where more goes than blends, as a whole boss of which one side was not named.
std::set<int> SidesThatMeetWithout(std::span<const int> faces);
// The pieces of bevels that run past some faces, as past a cut or round corner, without those among the faces: there
// they meet the next ones.
std::vector<int> BevelsPast(std::span<const int> faces);

}  // namespace toolkit
