#pragma once

#include <array>
#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "geometry/Vec.h"
#include "host/Names.h"
#include "solver/geometry/GeometryData.h"
#include "update/SolvedChanges.h"
#include "update/UpdatePart.h"

namespace VOVERAD019 {

class BXUtils;
class OperationsManager;
class Pattern;
class Relation;

// Where the corners of drawings go after a solve: where the solver has them, or where their edges meet then. An edge
// that nothing holds stays on its curve as long as that reaches the corner, and else goes from corner to corner.
class WireCorners : public UpdatePart {
 public:
  WireCorners(UpdateManager& update, RunningEdit& edit, const OperationsManager& operations, SolvedChanges& changes);

  // Adds the changes of the corners and of the edges that follow them. No result, and no change, where more hangs on an
  // edge than its corners, or one has no place: only faces can tell.
  std::optional<StepOutcome> Place();

 private:
  struct Side {
    GeometryChangeForUpdate change;
    GeometryData before, after;  // not of free curves, which are known by their ends
    bool isFreeForm = false;
    bool isChanged = false;  // by the solve
    bool canGiveWay = false;
    bool keepsRadius = false;
    bool goesAlong = false;     // with the lines beside it
    bool roundsCorner = false;  // it runs smoothly between its neighbours, wherever these go
    bool isTurnedOver = false;  // an arc whose middle has crossed the line between its ends

    bool Follows() const { return canGiveWay && !isChanged; }
  };
  struct LineBeside {
    const Side* line;
    int edge, corner;
    Vec joint;  // where the corner was
  };
  using Edges = std::vector<int>;

  bool PlaceCorners(std::set<int>& following);
  bool ChangeRoundCorners(const std::set<int>& following);
  std::set<int> CollectCorners() const;
  Edges GetCornerEdges(int corner, std::set<int>& joined);
  const Side* GetSide(int edge);  // null for one that cannot be changed by its corners alone
  bool IsDragged(int entity) const;
  bool IsCopiedWithNeighbours(const Pattern& pattern, int edge) const;
  void FindWhatHolds(int edge, Side& side) const;
  bool IsAboutSmoothCorner(const Relation& relation, int edge) const;
  void TurnOver(int edge, Side& side) const;
  bool IsTiedToOthers(int edge, bool& roundsCorner) const;
  bool RoundCorner(int edge, Side& side);
  void TurnBetweenArcs(int edge, Side& side);
  std::vector<LineBeside> GetLinesBeside(int edge);
  void Shift(Side& side, const Vec& way, double radius = 0) const;
  void GoAlong(int edge, Side& side);
  void FitIn(int edge, Side& side);
  void TouchAgain(int edge, Side& side);
  std::optional<Vec> FindCentre(const Side& arc, const Side* const (&neighbours)[2],
                                const std::array<int, 2>& corners) const;
  int FindBeyondArc(int edge, int arc) const;
  bool IsSolved(int edge) const;
  int FindArcBeside(int edge);  // one that rounds a corner; 0 for none
  bool TurnTowardsRoundCorners(int edge);

  std::optional<Vec> PlaceCorner(int corner, const Edges& edges);
  std::optional<Vec> AskSolver(int corner) const;
  double GetLength(const Edges& edges) const;
  bool IsReached(int corner, const Edges& edges, const Vec& place);
  bool IsPlacedByRelations(int corner, const Edges& edges) const;
  bool RunsAway(int corner, const Edges& edges, const Vec& place);
  bool Reaches(int edge, int leading, const Vec& corner, const Vec& taken, const Vec& place);
  bool KeepsItsWay(int edge, const Vec& corner, const Vec& place);
  bool HavePassedEachOther(int edge);
  bool IsTurnedByItsEnd(int edge);
  bool LeavesSpike(int edge);
  bool JoinsArcs(int edge);
  bool RunsRound(int edge);  // an arc whose ends have passed each other

  bool Follow(int edge);  // its corners
  bool FollowAsArc(Side& side, const Vec (&from)[2], const Vec (&to)[2]) const;
  std::optional<Dir> GetHeldWay(int curve, int corner, const Vec& from, const Vec& to);
  void KeepSmooth(int conic, const Vec& oldTip, Vec& tip);
  std::pair<Vec, Vec> GetWays(int edge, const Side& side, const Vec& from, const Vec& to) const;
  bool HasNoLength(int edge) const;
  std::array<int, 2> GetCorners(int edge) const;  // 0 for one that it has not, or that the kernel cannot tell
  void GetEnds(int edge, Vec (&from)[2], Vec (&to)[2]) const;
  void AddChanges(const std::set<int>& following);

  BXUtils& kernel_;
  const OperationsManager& operations_;
  SolvedChanges& changes_;
  std::map<int, std::optional<Side>> sides_;
  std::map<int, Vec> places_;
  std::set<int> points_;                           // edges without length, each a part of its corner
  std::set<int> plainArcs_;                        // which round no corner any more
  std::map<int, GeometryChangeForUpdate> turned_;  // lines that end at round corners
};

}  // namespace VOVERAD019
