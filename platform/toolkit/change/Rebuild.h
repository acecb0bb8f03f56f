// Brings the boundaries of a net in line with new surfaces of its faces, and writes it.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "kernel/topology/Net.h"
#include "toolkit/change/Around.h"
#include "toolkit/change/Blends.h"
#include "toolkit/change/Clashes.h"
#include "toolkit/change/Gaps.h"
#include "toolkit/change/Passing.h"
#include "toolkit/change/Placement.h"
#include "toolkit/change/Shape.h"

namespace toolkit {

class Seams;

struct RebuildOptions {
  bool mergesFaces = true;  // across edges that became needless
  int growingFaces = KYM::GrowingFaces::Automatic;
  KYM_clash_cb clash = nullptr;
  void* context = nullptr;
  bool repairsDistantClashes = false;
  bool mayPass = true;  // else everything must find its place as it stands
};

class Rebuild {
 public:
  explicit Rebuild(Net net, const RebuildOptions& options = {})
      : options_(options), given_(net), shape_(std::move(net)) {}

  Rebuild(const Rebuild&) = delete;
  Rebuild& operator=(const Rebuild&) = delete;

  void SetSurface(int face, const SurfacePtr& surface, bool forward) { shape_.SetSurface(face, surface, forward); }
  // Took the old surface to the new one: edges between faces that move alike just move.
  void SetMotion(int face, const Transform& motion) { shape_.motions[face] = motion; }
  // Where the face leaves a neighbour, a new face comes between them; else the neighbour follows.
  enum class Steps { None, OnSmoothEdges, OnAllEdges };
  void SetSteps(int face, Steps steps, std::set<int> exceptEdges = {}) {
    if (steps != Steps::None) steps_[face] = {steps, std::move(exceptEdges)};
  }
  // The face is a blend and follows those beneath.
  void SetBlend(int face, const KYM_FACE_change_blend_o_s& wish) { blends_.Add(face, wish); }
  void SetBeside(int face, const Clearance& clearance) { blends_.AddBeside(face, clearance); }
  void SetGuide(const Guide& guide) { guide_ = guide; }
  // The face does not become one with another that it meets in one plane.
  void KeepApart(int face) { apart_.insert(face); }
  // The neighbours close the gap.
  void Remove(int face) { removed_.insert(face); }
  // Its surface has shrunk to nothing. What it went round is gone with it, and no neighbour grows there.
  void Vanish(int face);

  // Blends that come on when the gaps are closed, one group after the other.
  void PutOnAfterwards(const std::vector<BlendRecipe>& recipes) { recipes_.push_back(recipes); }

  // A code of KYM::Error. The body is changed when it succeeds, and what became of its entities told.
  int Run(std::vector<kernel::Event>& events);
  // The body as that would leave it; none where it would fail. Nothing changes.
  std::optional<Net> Foresee();

 private:
  // What can speak against a body that fits together, in the order in which it is asked. A way waives what it has seen
  // to itself, or what cannot be asked there.
  enum Veto : unsigned {
    Names = 1,     // a face has become one with another from which something tells it apart
    Faces = 2,     // a face or edge went where it could not have come to by the change
    Material = 4,  // there is more, or less, where no changed face has passed
    Remains = 8,   // the same beside edges that are gone, seen on the new body
  };
  // Of a body that was cut where its faces meet: its edges are its own, and a cut leaves only faces with material
  // behind them.
  static constexpr unsigned kCut = Faces | Material;

  // What one try to close the body makes of its faces. A refused one is dropped, and the next starts from its own.
  struct Attempt {
    Gaps::Taken taken = {};                              // the others close the gap
    std::set<int> overrun = {};                          // others went over them on their way
    std::set<int> turned = {};                           // their outside becomes their inside
    std::set<int> opened = {};                           // of holes that close again
    std::set<int> spent = {};                            // they moved until nothing was left of them
    bool isSharp = false;                                // edges take the place of all that is taken out
    std::vector<std::vector<BlendRecipe>> recipes = {};  // of blends that go on at the end, group by group
    unsigned waived = 0;                                 // of Veto
    mutable bool mayCut = false;                         // where opened ones touch others, once

    // Edges and vertices between faces that stay go alone when they did not find their place.
    void TakePlaceless(const Shape& shape, const Placement& faults);
  };

  // The way of a change, and what it tries when that does not fit at once.
  bool Change();
  bool AddSteps();
  bool AddStepsAt(const std::vector<int>& edges);
  bool ExtendSurfaces();
  bool ExtendSurfaces(bool withBlends);
  bool FindWay(const Placement& faults, const Passings& passings);
  bool CloseUndersides(const Placement& faults);
  bool CloseBeneath(const std::set<int>& undersides);
  bool CloseRounds(const Placement& faults);
  bool Reverse(const Placement& faults, const Passings& passings);
  bool Reverse(const Placement& faults, const Passings& passings, const std::map<int, std::set<int>>& turning);
  bool TakeOut(const Placement& faults, const Passings& passings, const std::set<int>& turned);
  bool TurnOver(const Passings& passings, const Attempt& attempt);
  bool TryWay(const std::function<bool()>& way);
  bool GoOnward();
  bool CrossAnew();
  bool CutHolesAnew(const std::set<int>& passed);
  bool CutClashes();
  std::set<int> TurnedIn(const Net& cut);
  bool CloseOverEdges(const Placement& faults);
  bool EndAtNothing(const Placement& faults, const Passings& passings);
  std::optional<Net> ChangeSharp(Net sharp);
  // Which fillets may be lost when they have no place any more: none, those that follow the change, or any. What others
  // lose has to be cut. With `Own` some must be.
  enum class Losing { None, Own, Any };
  bool ReturnSharp(const std::set<int>& passed, Losing losing);
  bool TakeBlendsOff(const std::vector<std::vector<BlendRecipe>>& recipes);
  Attempt Removal() const;
  bool CloseBetween();
  bool KeepsNames(const Net& body) const;
  bool KeepsFaces(const Net& closed, const Attempt& attempt) const;
  std::optional<Net> Without(const std::set<int>& tags, Net body) const;

  // What is taken out leaves gaps: way by way they are closed, placed and written.
  bool Close(Attempt attempt);
  bool CloseSeams(const Attempt& attempt, bool withEnds);
  bool CloseGaps(const Net& net, const Attempt& attempt, const Seams* seams);
  bool CloseWith(const Gaps& gaps, const Gaps::Choice& choice, const Net& net, const Attempt& attempt,
                 const Seams* seams);
  bool MayClose(const Gaps& gaps, int gap, const Net& net, const Attempt& attempt) const;
  bool CloseEach(const Gaps& gaps, const Net& net, const Attempt& attempt, const Seams* seams);
  bool PartAgain(Net& closed, const Net& open, const std::set<int>& taken) const;
  bool TurnBared(const Net& closed, Attempt attempt);
  bool Try(Net net, const Attempt& attempt);
  bool TryWithRounds(Net net, const Attempt& attempt);
  bool CutTouching(const Net& closed, const Attempt& attempt);
  bool Accept(Net net, const Attempt& attempt);
  bool MayTryAgain() const;

  const RebuildOptions options_;
  const Net given_;  // the shape before anybody has read more; it need not be that of the model
  Shape shape_;
  Clashes clashes_{shape_, options_.clash, options_.context};
  Blends blends_{shape_.before, shape_.wished, shape_.motions};
  Guide guide_;
  std::set<int> removed_, apart_;
  bool mayGrow_ = true;  // whether neighbours may, into the gaps that removed faces leave
  std::vector<std::vector<BlendRecipe>> recipes_;
  std::map<int, std::pair<Steps, std::set<int>>> steps_;  // with the tags of edges that get none
  Meetings meetings_;                                     // for all closings
  int tries_ = 0;                                         // to close gaps
  std::vector<kernel::Event> events_;
  bool isTrial_ = false;
  Net outcome_;  // of a trial
};

}  // namespace toolkit
