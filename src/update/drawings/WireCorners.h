#pragma once

#include <array>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "common/Refusal.h"
#include "geometry/Vec.h"
#include "host/Names.h"
#include "solver/geometry/GeometryData.h"
#include "update/UpdatePart.h"
#include "update/solved/SolvedChanges.h"

namespace VOVERAD019 {

class BXUtils;
class OperationsManager;
class OwnedGeometry;
class Pattern;
class Relation;

// Where the corners of drawings go after a solve, and the edges beside it. What lies there becomes a small system of
// the constraint library: it is told what has moved, and says how the rest follows.
class WireCorners : public UpdatePart {
 public:
  WireCorners(UpdateManager& update, RunningEdit& edit, const OperationsManager& operations, SolvedChanges& changes);

  // Adds the changes of the corners and of the edges that follow them. No result, and no change, where more hangs on an
  // edge than its corners, or another one may come between: only faces can tell.
  std::optional<StepOutcome> Place();

 private:
  // What may give way, more and more.
  enum class Freedom {
    Arcs,    // that run smoothly between two edges
    Lines,   // that the solve has not moved
    Solved,  // such arcs also where it has moved them
    All,     // such lines too, and other arcs
    Rigid,   // these go with their corners where they keep their radius, which does not fit between any two
  };
  // Where corners and smooth arcs set out from.
  enum class Lead {
    Slide,   // where they touch what has moved
    Follow,  // where that has taken them
    Stay,    // there, and corners stay there
  };
  struct Way {
    Freedom freedom;
    Lead lead;
  };
  // Corners slide as long as no line has to turn. Else they go along with what has moved, if they can. The last way is
  // for what would be refused.
  static constexpr Way kWays[] = {{Freedom::Arcs, Lead::Slide},   {Freedom::Arcs, Lead::Follow},
                                  {Freedom::Lines, Lead::Stay},   {Freedom::Lines, Lead::Slide},
                                  {Freedom::Solved, Lead::Slide}, {Freedom::All, Lead::Stay},
                                  {Freedom::All, Lead::Slide},    {Freedom::Rigid, Lead::Slide}};
  // What an edge is to those beside it.
  enum class Kind {
    Line,
    Arc,          // also of an ellipse
    RoundCorner,  // an arc that runs smoothly between two others, and keeps its radius for them
    RoundEnd,     // an arc that runs smoothly between two others, and is as wide as they are apart
    Rib,          // a line or arc that ends at a smooth joint of others, and follows that
    FreeCurve,
  };
  // What becomes of an edge in the system. A follower takes no part: it bends as its corners want.
  enum class Role { Told, Free, Follower };
  struct Side {
    Kind kind = Kind::Line;
    GeometryChangeForUpdate change;
    GeometryData before, solved, after;  // not of free curves, which are known by their ends
    bool isChanged = false;              // by the solve, or with the lines beside it
    bool canGiveWay = false;
    bool keepsRadius = false;
    bool hasToldRadius = false;  // by a relation, not only by an option
    bool isBeside = false;       // it ends where something has moved
    bool goesAlong = false;      // with the line across from it, as the round end between them keeps its radius
    Role role = Role::Told;

    bool IsFreeCurve() const { return kind == Kind::FreeCurve; }
    bool IsSmooth() const { return kind == Kind::RoundCorner || kind == Kind::RoundEnd; }
    bool IsResized() const;  // by a relation, so that it keeps its new radius wherever its corners go
  };
  using Edges = std::vector<int>;
  struct Corner {
    Edges edges;
    std::set<int> joined;   // vertices, by edges without length
    bool isStill = false;   // nothing has moved there
    bool isBeside = false;  // a solved edge ends there, or it is held itself
  };

  // What an answer costs, told in the order in which a designer minds.
  struct Cost {
    int lost = 0;    // edges that have passed or left a corner, or of which nothing is left; joints that were smooth
    int opened = 0;  // joints that were smooth, by who reshapes an edge there
    bool isFar = false;  // a corner strays
    int bent = 0;        // edges that turn or get another radius, though the solve has not moved them
    int askew = 0;       // right angles between lines that go
    int gone = 0;  // bevels and ends of walls of which nothing is left: that is refused, but no reason to tip them
    auto operator<=>(const Cost&) const = default;
  };
  struct Answer {
    std::map<int, std::optional<Side>> sides;
    std::map<int, Vec> places;
    Cost cost = {};
    Refusal fault = {};  // where something is lost
  };

  struct Question;
  using Told = std::vector<double>;

  // One way to give way. It sets out from what lies beside the change, and ends with its answer.
  WireCorners(const WireCorners& start, const Way& way);

  // What lies beside the change.
  bool Collect();
  bool IsDraggedAsOne() const;
  bool AddCorner(int vertex);
  void GetCornerEdges(int vertex, Corner& found);
  bool ReachSmoothArcs();
  bool RunsIntoTurned(int edge) const;
  void GoAlong(int edge, Side& side);
  Kind FindKind(int edge) const;
  Side* GetSide(int edge);  // null for one that cannot be changed by its corners alone
  bool IsDragged(int entity) const;
  bool IsCopiedWithNeighbours(const Pattern& pattern, int edge) const;
  void FindWhatHolds(int edge, Side& side) const;
  bool IsPointRelated(const OwnedGeometry& point) const;
  bool IsPointInUse(const OwnedGeometry& point) const;
  bool IsAboutSmoothCorner(const Relation& relation, int edge) const;
  bool IsTiedToOthers(int edge) const;
  std::vector<Relation*> FindRelations(int entity) const;  // but for those that the edit is done without
  bool IsPlacedByRelations(int vertex, const Edges& edges) const;
  void TurnOver(int edge, Side& side) const;

  // The system. [WireSystem.cpp]
  bool Solve(std::set<Told>& asked);  // false where there is no answer this way, or another one has been told the same
  bool FollowCorners(int edge, Side& side);
  Role ChooseRole(int edge, const Side& side) const;
  void AddNode(Question& question, int edge, const Side& side) const;
  void AddNode(Question& question, int vertex, const Corner& corner) const;
  void AddTangent(Question& question, int curve, int vertex) const;
  std::optional<Vec> AskSolver(int vertex) const;
  std::optional<Vec> FindHeldPlace(int vertex, const Corner& corner) const;  // none for one that may slide
  Vec FindStart(int vertex, const Corner& corner) const;
  Vec KeepSide(const Corner& corner, const Vec& old, const Vec& start) const;
  std::optional<Vec> FindWayBeside(int arc) const;
  void TakeAnswer(const Question& question);
  std::optional<Vec> FindJoint(int vertex, const Corner& corner) const;

  // The judge. [WireJudge.cpp]
  void Judge(Answer& answer) const;
  int CountLostRightAngles(int edge) const;
  bool SwingsAway(int edge) const;
  bool Strays() const;
  bool IsBent(const Side& side) const;
  const char* FindLoss(int edge) const;  // null for one that is still there
  bool HasLeftCorner(int edge) const;
  bool IsGoneArc(int edge) const;
  bool HasFolded(int edge) const;
  bool HasTurnedRound(int edge) const;
  bool IsTakenByDirections(int edge) const;
  bool HasPassedItself(int edge) const;
  bool IsGoneBevel(int edge) const;
  bool HaveEndsMet(int edge) const;
  double GetWayAlong(int edge) const;
  bool HasToStaySmooth(int edge, int vertex) const;
  bool HasKink(int edge, int vertex) const;

  // What follows its corners. [WireFollowers.cpp]
  bool Follow(int edge);
  bool FollowAsArc(Side& side, const Vec (&from)[2], const Vec (&to)[2]) const;
  std::optional<Dir> GetHeldWay(int curve, int corner);
  void KeepSmooth(int conic, const Vec& oldTip, Vec& tip);
  Vec GetWay(int edge, int vertex) const;
  Vec GetWayOut(int edge, int vertex) const;
  Vec GetWayBefore(int edge, int vertex) const;
  bool IsLeft(int edge, const Side& side) const;  // by its corners
  std::array<int, 2> GetCorners(int edge) const;  // 0 for one that it has not, or that the kernel cannot tell
  void GetEnds(int edge, Vec (&from)[2], Vec (&to)[2]) const;
  void AddChanges();

  BXUtils& kernel_;
  const OperationsManager& operations_;
  SolvedChanges& changes_;
  std::set<int> dragged_;
  std::map<int, std::optional<Side>> sides_;
  std::map<int, Corner> corners_;  // by one of their vertices
  std::map<int, Vec> places_;      // of all vertices
  std::set<int> points_;           // edges without length, each a part of its corner
  const Way way_ = kWays[0];
};

}  // namespace VOVERAD019
