#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "geometry/Vec.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"
#include "solver/geometry/GeometryData.h"
#include "update/SolvedChanges.h"
#include "update/UpdatePart.h"

namespace VOVERAD019 {

class BXUtils;
class DimSys;
class GeometryBase;
class OperationsManager;
class Pattern;
class Profile;
class Relation;

// Where the corners of drawings go after a solve, and the edges beside it. What lies there becomes a small system of
// the constraint library: it is told what has moved, and says how the rest follows.
class WireCorners : public UpdatePart {
 public:
  WireCorners(UpdateManager& update, RunningEdit& edit, const OperationsManager& operations, SolvedChanges& changes);
  ~WireCorners();

  // Adds the changes of the corners and of the edges that follow them. No result, and no change, where more hangs on an
  // edge than its corners, or another one may come between: only faces can tell.
  std::optional<StepOutcome> Place();

 private:
  // What may give way, more and more.
  enum class Freedom {
    Beside,      // what the solve has not moved
    SmoothArcs,  // also arcs between edges that they run smoothly into, wherever the solve has them
    FreeArcs,    // other arcs bend where the solve has not moved them
    All,         // or has; and joints may get a kink
  };
  // What becomes of an edge in the system. A follower takes no part: it bends as its corners want.
  enum class Role { Told, Free, Still, Follower };
  struct Side {
    GeometryChangeForUpdate change;
    GeometryData before, after;  // not of free curves, which are known by their ends
    bool isFreeForm = false;
    bool isChanged = false;  // by the solve, or with the lines beside it
    bool canGiveWay = false;
    bool keepsRadius = false;
    bool isSmooth = false;      // an arc that runs smoothly between two others
    bool roundsCorner = false;  // likewise, and keeps its radius for them
    bool isRib = false;         // it ends at a smooth joint of others, and follows that
    bool isBeside = false;      // it ends where something has moved
    bool takesOwnWay = false;   // not the one of the solve
    Role role = Role::Still;
    GeometryBase* node = nullptr;
  };
  using Edges = std::vector<int>;
  struct Corner {
    Edges edges;
    std::set<int> joined;   // vertices, by edges without length
    bool isStill = false;   // nothing has moved there
    bool isBeside = false;  // a solved edge ends there, or it is held itself
    GeometryBase* node = nullptr;
  };

  // What lies beside the change.
  bool Collect();
  bool IsDraggedAsOne() const;
  bool AddCorner(int vertex);
  void GetCornerEdges(int vertex, Corner& found);
  bool ReachSmoothArcs();
  void GoAlong(int edge, Side& side);
  Side* GetSide(int edge);  // null for one that cannot be changed by its corners alone
  bool IsDragged(int entity) const;
  bool IsCopiedWithNeighbours(const Pattern& pattern, int edge) const;
  void FindWhatHolds(int edge, Side& side) const;
  bool IsAboutSmoothCorner(const Relation& relation, int edge) const;
  bool IsTiedToOthers(int edge) const;
  bool IsPlacedByRelations(int vertex, const Edges& edges) const;
  void TurnOver(int edge, Side& side) const;

  // The system.
  bool FindPlaces(Freedom freedom);
  int FindEdgeToTurn(int vertex);
  bool Solve(int turning = 0);
  bool Ask();
  void ChooseRoles(int turning);
  bool IsBetweenArcs(int edge) const;
  void AddNode(int edge, Side& side);
  void AddNode(int vertex, Corner& corner);
  void AddTangent(int curve, int vertex, const Corner& corner);
  GeometryBase* MakeNode(int entity, bool isStill);
  std::optional<Vec> AskSolver(int vertex) const;
  std::optional<Vec> FindHeldPlace(int vertex, const Corner& corner) const;  // none for one that may slide
  Vec FindStart(int vertex, const Corner& corner) const;
  std::optional<Vec> FindWayBeside(int arc) const;
  void TakeAnswer();
  bool LooksBack(int edge) const;
  bool HasKink(int edge) const;
  bool IsTurnedRound(int edge) const;

  // What follows its corners. [WireFollowers.cpp]
  bool Follow(int edge);
  bool FollowAsArc(Side& side, const Vec (&from)[2], const Vec (&to)[2]) const;
  std::optional<Dir> GetHeldWay(int curve, int corner, const Vec& from, const Vec& to);
  void KeepSmooth(int conic, const Vec& oldTip, Vec& tip);
  std::pair<Vec, Vec> GetWays(int edge, const Side& side, const Vec& from, const Vec& to) const;
  bool IsLeft(int edge, const Side& side) const;  // by its corners
  std::array<int, 2> GetCorners(int edge) const;  // 0 for one that it has not, or that the kernel cannot tell
  void GetEnds(int edge, Vec (&from)[2], Vec (&to)[2]) const;
  void AddChanges(const std::set<int>& following);

  BXUtils& kernel_;
  const OperationsManager& operations_;
  SolvedChanges& changes_;
  std::set<int> dragged_;
  std::map<int, std::optional<Side>> sides_;
  std::map<int, Corner> corners_;  // by one of their vertices
  std::map<int, Vec> places_;      // of all vertices
  std::set<int> points_;           // edges without length, each a part of its corner
  Freedom freedom_ = Freedom::Beside;
  std::set<int> carried_;   // corners that go along with the edge that has moved
  bool goesAlong_ = false;  // likewise a smooth arc beside another one, at the start
  class Extension;
  std::unique_ptr<Extension> extension_;
  std::unique_ptr<DimSys> system_;
  std::vector<double> told_;              // all in which it differs from others of this drawing
  std::set<std::vector<double>> failed_;  // what those were told that had no answer
  ByObject<Profile, GeometryBase*> planes_;
};

}  // namespace VOVERAD019
