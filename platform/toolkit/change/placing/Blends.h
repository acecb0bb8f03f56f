// Blends and chamfers that follow the faces they rest on.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <span>
#include <vector>

#include "toolkit/change/reading/Around.h"
#include "toolkit/change/reading/Motion.h"
#include "toolkit/kym_records.h"

namespace toolkit {

using kernel::SurfacePtr;
using kernel::Transform;
using kernel::Vec3;

class Survivors;

// A ball that has rolled here, or lies here.
struct Ball {
  double radius = 0;  // 0: none
  Vec3 centre;
  Vec3 along;           // the way it rolled; zero for a sphere
  bool isEven = false;  // that way is straight or a circle, and so are the edges that it left on its sides
  // Whether an edge of the blend goes its way there, rather than across.
  bool RollsAlong(const Vec3& tangent) const { return std::abs(Dot(tangent, along)) > 0.7; }
  // Whether it has rested on what the blend runs into smoothly there. Where another blend ends it, that may lie aslant.
  bool RestsAlong(const Vec3& tangent) const {
    return Length(along) == 0 || std::abs(Dot(tangent, along)) > (isEven ? 0.99 : 0.7);
  }
};
Ball BallAt(const kernel::Surface& surface, const Vec3& p);

// The blends that rest on some faces of a body, without those among them.
std::vector<int> BlendsOn(std::span<const int> faces);

// A blend without its face: enough to put it back on.
struct BlendRecipe {
  int tag = 0;  // of the face
  double radius = 0;
  std::vector<int> unders;  // tags; none for the patch at a corner
  bool isFilled = false;    // it lies in front of them
  Vec3 place = {};          // on it, where it was
  SurfacePtr surface = {};  // where it is known, as of a chamfer; none: that which a ball leaves
  bool forward = true;

  // Whether two faces of a net are those beneath it, pieces of them, or have taken them in.
  bool LiesBetween(const Net& net, int left, int right) const;
};
// Of faces of a net that are blends; others are left out. Those that the model has are what the finder sees there.
std::vector<BlendRecipe> RecipesOf(const Net& net, std::span<const int> faces);
std::vector<BlendRecipe> ChamferRecipesOf(const Net& net, std::span<const int> faces);
// The sizes of a chamfer, measured as KYM::BlendParameters says, by how far its edge on each face beneath lies off the
// other one and the angle between these.
std::optional<std::array<double, 2>> SizesOfChamfer(int parameterType, const double heights[2], double angle,
                                                    const SurfacePtr& chamfer);
// Whether a face breaks the edge between a level one and what stands upright beside or on that: it turns away from the
// first, and the second farther the same way.
bool IsChamferOn(const Net& net, const Around& around, int level, int face);
// Those of one size in one group.
std::vector<std::vector<BlendRecipe>> LargestFirst(std::vector<BlendRecipe> recipes);
// False when one does not fit. Blends that are put on together meet as equals. Between the same two faces there may be
// several, as on both sides of a rib: each comes where it was, also those that come later.
bool PutOn(Net& net, std::span<const BlendRecipe> recipes, std::span<const std::vector<BlendRecipe>> later = {});

// Where a face lies beside another: as far along its normal, and looking the same way or back.
struct Clearance {
  int from;
  double distance;
  bool isOpposed;
};

// Gives blend faces of a net new surfaces once the faces beneath have theirs. `before` is the net as it was read.
class Blends {
 public:
  Blends(const Net& before, Net& net, Motions& motions)
      : before_(before), net_(net), motions_(motions), around_(before) {}

  void Add(int face, const KYM_FACE_change_blend_o_s& wish) { wishes_[face] = wish; }
  // One that keeps its distance from a chamfer.
  void AddBeside(int face, const Clearance& clearance) {
    wishes_[face] = {.form = KYM::CrossSection::Chamfer};
    clearances_.emplace(face, clearance);
  }
  bool IsEmpty() const { return wishes_.empty(); }
  bool Has(int face) const { return wishes_.contains(face); }
  auto Faces() const { return std::views::keys(wishes_); }
  const KYM_FACE_change_blend_o_s& WishOf(int face) const { return wishes_.at(face); }
  void AddAll(const Blends& others) { wishes_ = others.wishes_, clearances_ = others.clearances_; }
  // What keeps its distance from a chamfer is made anew with it alone.
  bool HoldDistances() const { return !clearances_.empty(); }
  bool AreResized() const {
    return std::any_of(wishes_.begin(), wishes_.end(), [](const auto& wish) { return wish.second.radius > 0; });
  }
  std::vector<BlendRecipe> Recipes() const;
  std::vector<BlendRecipe> ChamferRecipes() const;  // once they have rolled
  // Whether they can go and come back: each has a recipe, and none ends at a round face that would go on without it.
  bool StandAlone() const;
  // Where three meet at a corner, unequal ones cannot just roll, nor one that becomes the equal of what it rests on.
  bool NeedNewCorners() const;
  // Whether a bend has come to the other side of its sheet: what was its inner side is the outer one then.
  bool TurnBendOver() const {
    return std::ranges::any_of(wishes_,
                               [this](const auto& wish) { return RadiusAcrossTurnedBend(wish.first, true) > 0; });
  }
  // For them: group by group, the largest first, so that smaller ones run round them. Empty when any meet otherwise.
  std::vector<std::vector<BlendRecipe>> RecipesLargestFirst() const;
  // Refuses when one does not fit.
  void Roll(bool areChamfersAlone = false);
  bool IsChamfer(int face) const { return Has(face) && WishOf(face).form == KYM::CrossSection::Chamfer; }
  // Then that one, and those that waited for it.
  std::vector<int> Misfits() const {
    std::vector<int> misfits;
    for (const auto& [face, state] : state_)
      if (state == 1) misfits.push_back(face);
    return misfits;
  }
  // A fillet that has lost one of the faces beneath it beyond a rim goes with the other, as those do that it meets.
  void TakeAlong();
  // Whether a place lies in what a blend fills, or cuts off, between itself and the faces on which it rests: as it was,
  // and as it has come out.
  struct Beneath {
    bool was = false, is = false, isFilled = false;
  };
  Beneath BeneathOf(int face, const Vec3& p, const Survivors& now) const;
  // Round all places that do, or did.
  kernel::Box BoxBeneath(int face, const Survivors& now) const;
  // One that does not lie any more on that side of a face beneath it on which it lay. Where nothing is left of that, a
  // chamfer could run on and cut something else. Some faces have turned their outside in, and what was made anew
  // lies as it was made.
  std::optional<int> FindOffItsSide(const Survivors& now, const std::set<int>& turned) const;

 private:
  // A face beneath, with a point of the common edge.
  struct Under {
    int face;
    Vec3 contact;
  };
  const std::vector<Under>& UndersOf(int face) const;
  bool RestsOn(int face, int other) const;
  std::vector<Under> FindUnders(int face) const;
  struct RunOut {
    BlendRecipe blend, others;  // one of the two
    int under = 0;              // on which these stand beside each other
  };
  std::vector<RunOut> RunOuts(const std::vector<BlendRecipe>& recipes) const;
  // By corner: the recipes of the blends that meet there, the largest first.
  std::map<int, std::vector<BlendRecipe>> Meetings(const std::vector<BlendRecipe>& recipes) const;
  // Of the faces beside a chamfer, each with the length of the common edge, the longest first.
  std::vector<Under> NamedUnders(const std::vector<std::pair<double, Under>>& found, std::span<const int> names) const;
  Vec3 NormalOf(int face, const Vec3& p) const;  // outwards, before
  bool IsStrip(int face) const;

  // Of two blends that rest on each other, the one beneath which nothing else moves can stay, and the other rolls on
  // it.
  bool HoldsItsEqual(int face) const;
  bool RollsFirst(int face, int other) const;
  void RollOver(int face);
  void GoAlong(int face, int under);  // with the only one that is left beneath it
  bool ChangesSides(int face, bool maybeFromBack) const;
  double RadiusAcrossTurnedBend(int face, bool maybeFromBack) const;  // of its other side; 0 for what is none
  void RollEdge(int face, const std::vector<Under>& unders, double radius);
  void RollCorner(int face, double radius);
  struct Cut {
    int type = 0;  // KYM::BlendParameters
    double first = 0, second = 0;
  };
  std::optional<Cut> CutOf(int face, const double heights[2], double angle) const;
  void CutEdge(int face, const std::vector<Under>& unders);
  void CutCorner(int face, const std::vector<Under>& unders);
  void Lay(int face, const Clearance& clearance);
  void Give(int face, const SurfacePtr& surface, const std::vector<int>& unders);
  double SideOf(int under, double height) const;

  const Net& before_;
  Net& net_;
  Motions& motions_;
  const Around around_;
  std::map<int, KYM_FACE_change_blend_o_s> wishes_;
  std::map<int, Clearance> clearances_;
  std::map<int, int> state_;                          // 1: under way, 2: done
  mutable std::map<int, std::vector<Under>> unders_;  // of those that were asked for
};

}  // namespace toolkit
