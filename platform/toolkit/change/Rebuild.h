// Brings the boundaries of a net in line with new surfaces of its faces, and writes it.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "kernel/topology/Net.h"
#include "toolkit/change/Around.h"
#include "toolkit/change/Blends.h"
#include "toolkit/change/Gaps.h"
#include "toolkit/change/Placement.h"

namespace toolkit {

class Seams;

struct RebuildOptions {
  bool mergesFaces = true;  // across edges that became needless
  int growingFaces = KYM::GrowingFaces::Automatic;
  KYM_clash_cb clash = nullptr;
  void* context = nullptr;
  bool repairsDistantClashes = false;
};

class Rebuild {
 public:
  explicit Rebuild(Net net, const RebuildOptions& options = {})
      : options_(options), before_(std::move(net)), net_(before_), motions_(before_.faces.size()) {}

  Rebuild(const Rebuild&) = delete;
  Rebuild& operator=(const Rebuild&) = delete;

  void SetSurface(int face, const SurfacePtr& surface, bool forward);
  // Took the old surface to the new one: edges between faces that move alike just move.
  void SetMotion(int face, const Transform& motion) { motions_[face] = motion; }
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

 private:
  // Faces that one which moved has passed.
  struct Passing {
    std::set<int> next, all;  // next to it, and with those behind them
    std::set<int> mutual;     // those that have passed it too
  };
  struct Passings {
    std::map<int, Passing> by;  // the face that moved
    std::set<int> left;         // faces that moved out through a neighbour that stayed
    std::set<int> All() const;
    std::set<int> Overrun() const;  // passed, without having passed any itself
  };
  // What one try to close the body makes of its faces. A refused one is dropped, and the next starts from its own.
  struct Attempt {
    Gaps::Taken taken = {};       // the others close the gap
    std::set<int> overrun = {};   // others went over them on their way
    std::set<int> turned = {};    // their outside becomes their inside
    std::set<int> opened = {};    // of holes that close again
    std::set<int> spent = {};     // they moved until nothing was left of them
    bool isReturning = false;     // what moved leaves a place that others had covered, or cut open
    mutable bool mayCut = false;  // where opened ones touch others, once
  };

  bool Change();
  bool FindWay(const Placement& faults, const Passings& passings);
  void TurnMirrored();
  bool IsOneSurface(int a, int b) const;
  bool MergeFaces(Net& net) const;
  bool EndAtNothing(const Placement& faults, const Passings& passings);
  int CodeOf(const Placement& faults) const;
  kernel::NetResult Write(Net& packed);
  bool AlignPlanes(const Net& placed, Net& net, Motions& motions) const;
  bool MayTurn(int face) const;
  bool CutClashes();
  bool OpenHolesAgain(Net& closed) const;
  bool Commit(Net net, const Attempt& attempt);
  bool Try(Net net, const Attempt& attempt);
  bool FillHole(const std::set<int>& faces, int face) const;
  bool StandsIn(int by, const std::set<int>& passed, int face) const;
  bool IsSmoothBeside(const std::set<int>& faces, int face) const;
  bool AreHalves(int face, int other) const;
  std::vector<std::set<int>> TurningOf(int by, const std::set<int>& passed) const;
  bool IsBetween(const std::set<int>& faces, int edge) const;
  bool Reverse(const Placement& faults, const Passings& passings);
  bool Reverse(const Placement& faults, const Passings& passings, const std::map<int, std::set<int>>& turning);
  void AddEnclosed(const Passings& passings, std::set<int>& taken) const;
  void ReadAround(const Placement& faults);
  void AddPlaceless(const Placement& faults, Attempt& attempt) const;
  std::set<int> FindCovered(const std::set<int>& passed) const;
  std::set<int> FindShrunk(const Placement& faults) const;
  bool EndsUnderOverhang(int face) const;
  bool TakeOut(const Placement& faults, const Passings& passings, const std::set<int>& turned);
  bool LieBehind(const Net& closed, const std::set<int>& spent) const;
  std::set<int> OppositesOf(int by, const Passing& passing) const;
  std::map<int, int> PairEdges(int face, int other) const;
  bool TurnOver(const Passings& passings, const Attempt& attempt);
  std::optional<Net::Edge> RingFor(int edge, const Around& around) const;
  bool AddRounds(Net& closed, const std::set<int>& opened) const;
  bool CutTouching(const Net& closed, const Attempt& attempt);
  bool CloseRounds(const Placement& faults);
  bool CloseUndersides(const Placement& faults);
  bool ReturnSharp();
  bool AddEnds(std::set<int> open, std::set<int>& edges) const;
  bool MayCut();
  void TellClash(const Passings& passings);
  bool MayGoOn(int clashType, const std::set<int>& hit, const std::set<int>& vanishing);
  bool Close(Attempt attempt);
  bool PartAgain(Net& closed, const Net& open, const std::set<int>& taken) const;
  bool CloseSeams(const Attempt& attempt, bool withEnds);
  bool CloseGaps(const Net& net, const Attempt& attempt, const Seams* seams);
  bool CloseWith(const Gaps& gaps, const Gaps::Choice& choice, const Net& net, const Attempt& attempt,
                 const Seams* seams);
  bool CloseEach(const Gaps& gaps, const Net& net, const Attempt& attempt, const Seams* seams);
  bool IsLid(int face) const;
  bool TurnBared(const Net& closed, Attempt attempt);
  long long CostOfAMove() const;
  long long& MostWork();
  bool HasSearchedEnough();
  bool TakeBlendsOff(const std::vector<std::vector<BlendRecipe>>& recipes);
  bool AddSteps();
  double GrowthOf(int face) const;
  double LongestWay() const;
  bool ExtendSurfaces();
  void TellExtensions(const std::map<int, SurfacePtr>& ended, Net& placed) const;

  bool IsPassed(int face, int by, const Net& placed);
  bool PassesRound(const Net& placed);
  Passings FindPassed(const Net& placed);
  bool OutgrowsItsEnd(const Net& closed) const;
  std::vector<int> FacesBeside(int face, const kernel::Box* within) const;
  std::set<int> FacesRound(const std::set<int>& faces) const;
  std::vector<std::set<int>> PartsOf(const std::set<int>& faces) const;
  std::set<int> OpposedTo(int by, const std::set<int>& faces) const;
  bool AreBetweenSame(int face, int other) const;
  int Read(int tag);

  // Of the body as far as it has been read.
  struct Surroundings {
    std::size_t readCount;
    std::vector<Around::Sides> sides;                // by edge
    std::vector<std::optional<kernel::Box>> bounds;  // the same, once asked for
    kernel::TagSet read;
  };
  Surroundings& LookAround() const;

  const RebuildOptions options_;
  Net before_, net_;  // as read, and with new surfaces; all else is worked out on copies
  Motions motions_;
  Blends blends_{before_, net_, motions_};
  Guide guide_;
  std::set<int> removed_, apart_;
  bool mayGrow_ = true;  // whether neighbours may, into the gaps that removed faces leave
  std::vector<std::vector<BlendRecipe>> recipes_;
  std::map<int, std::pair<Steps, std::set<int>>> steps_;  // with the tags of edges that get none
  Meetings meetings_;                                     // for all closings
  long long start_ = 0;                                   // by the kernel's count of work
  std::optional<long long> mostWork_;                     // when to give up the search
  bool mayTakeOut_ = true;                                // whether faces that were passed may go
  struct Fault {
    int code = 0;
    std::optional<Net::Edge> edge;  // that ran into something
    std::set<int> beside;           // tags of the faces beside it
    int met = 0;                    // the face that these ran into, if the edge did not
  } first_;
  std::optional<std::set<int>> inTheWay_;  // faces, once the caller was asked about them
  std::vector<kernel::Event> events_;
  Net* outcome_ = nullptr;  // takes what would change the body
  mutable std::optional<Surroundings> surroundings_;
  std::map<int, int> places_;  // by tag, of the faces that were read with all their neighbours
};

}  // namespace toolkit
