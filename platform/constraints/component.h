#pragma once

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "constraints/linear.h"
#include "constraints/residual.h"

namespace QS3X160000 {

struct Node;
struct QS3X_g_node;
struct QS3X_rule_node;

// One end of a condition: its shape at the start, and the body that carries it.
struct End {
  static constexpr int kStill = -1;

  QS3X_g_node* node = nullptr;
  Shape start;
  int body = kStill;
  bool follows = false;          // the condition must not move it
  const Shape* place = nullptr;  // from where the body is seen, if not from its own place
};

// What can be measured between some ends.
struct Measure {
  static constexpr int kMostEnds = 8;

  Relation relation;
  std::vector<End> ends;
};

RowsOf<double> AtStart(const Measure& measure);
bool HoldsAtStart(const Measure& measure);
bool IsSeenAlike(const Measure& measure);  // between a body and itself, seen elsewhere
double ValueAtStart(Measure measure);      // what it measures, whatever value it imposes

// What has to hold: a dimension, a linear equation, or a shape that stays as it is.
struct Condition : Measure {
  struct Term {
    double coefficient;
    Measure measure;
  };

  Node* node = nullptr;            // who asks for it: a d-, r-, e- or rule node, or a fixed geometry
  QS3X_rule_node* rule = nullptr;  // which can let it go
  std::vector<Term> terms;  // of a linear equation, in place of the relation; its constant is the relation's value
  bool isDriving = false;   // the application changes its value
  bool isHeld = true;       // else it was let go
  bool isChanged = false;   // the solve has chosen another branch than the start shapes
  bool isBroken = false;    // at the start; linear equations are not asked
  // An equation that holds at the start keeps its small error: noise does not move the model.
  std::array<double, RowsOf<double>::kMost> kept{};
};

// Linear equations for the next step of the bodies.
struct Linearised {
  struct Info {
    int condition;
    double error;  // as a length
    bool isValue;  // imposes the value of a dimension
    bool holds;    // within the tolerance
  };
  Rows rows;
  std::vector<Info> infos;
};

// Geometries joined by conditions: they are solved together, apart from all others.
class Component {
 public:
  enum class State { Pending, Solved, Failed, Aborted };
  // What moves: shifts; turns, and only the equations between directions count; shifts and turns about the last of each
  // body's axes; or all.
  enum class Freedom { Shifts, Turns, InLevel, All };
  using GoOn = std::function<bool()>;

  // Starts over with these bodies. What the conditions are off by at the start, within the tolerance, they keep.
  void Begin(std::vector<Body> bodies, std::vector<Condition> conditions);
  void Keep(Condition& condition) const;
  void FindRadius();
  // Moves the bodies, as little as possible, until all conditions hold. When they cannot, nothing moves.
  State Solve(const GoOn& goOn);
  // The same with an answer that geometry can take: numbers throughout, and no size that falls to nothing.
  State SolveSoundly(const GoOn& goOn);
  // The same from the start when most conditions hold there: what does not hang together with the others stays. Failed
  // also when that is no simple matter, and all has to be solved.
  State SolveReached(const GoOn& goOn);
  // With further conditions, which do not stay.
  State SolveWith(const std::vector<Condition>& further, const std::function<State()>& solve);
  // That edges of a drawing touch where they run smoothly into each other, though no relation says so.
  std::vector<Condition> FindSmoothJoints() const;

  // Goes on from an answer until a body stands as near as it can to where it is wanted.
  State Approach(int body, const Body& wanted, const GoOn& goOn);

  std::vector<Body>& Bodies() { return bodies_; }
  const std::vector<Body>& Bodies() const { return bodies_; }
  std::vector<Condition>& Conditions() { return conditions_; }
  const std::vector<Condition>& Conditions() const { return conditions_; }

  // After a success: whether something left the model for little, as no other answer was found.
  bool HasGoneAway() const { return hasGoneAway_; }
  // After a failure: the condition that stayed furthest from holding.
  const Condition& Worst() const { return conditions_[worst_]; }

  Shape Now(const End& end) const {
    if (end.body == End::kStill) return end.start;
    const Body& body = bodies_[end.body];
    return Moved(end.start, end.place ? Seen(body, *end.place) : body);
  }
  RowsOf<double> Evaluated(const Measure& measure) const;
  // All conditions that are held, or others between the same bodies.
  Linearised Linearise(Freedom freedom) const { return Linearise(freedom, conditions_); }
  Linearised Linearise(Freedom freedom, std::span<const Condition> conditions) const;
  Rows Slopes(const Measure& measure) const;  // how it changes with the unknowns
  void Advance(const std::vector<Body>& from, const std::vector<double>& step, double part);
  double Radius() const { return radius_; }
  // After a success: how far the one goes that goes farthest, and how far something was from its place at the start.
  double LongestWay() const;
  double OffAtStart() const { return off_; }
  bool GoesFar() const { return LongestWay() > kFarther * off_; }
  // After a success: the bodies of which little is left, by a radius that nothing wants so small.
  std::vector<size_t> ListWithered() const;
  // A step of it counts that many times.
  double CostOf(const Body& body) const { return body.speed * (areAlike_ ? 1 : WeightOf(body.rank)); }
  std::vector<double> Costs() const;  // likewise, of each unknown
  int Columns() const { return static_cast<int>(bodies_.size()) * Body::kUnknowns; }

 private:
  struct Errors {
    bool hold = true;
    double square = 0;  // of their norm, as lengths
    double worst = 0;   // the largest, likewise
    int count = 0;
    void Add(double error, bool isAngle, double radius);
  };
  struct Answer {
    Motion motion;
    bool areAlike;
    std::vector<Body> from, bodies;
    double way;  // the longest
  };
  struct Answers {
    std::optional<Answer> best, chancy, lossy;
    bool haveFailed = false;
  };
  double Sum(const Condition& equation) const;
  struct Off {  // how far something is from its place
    double square = 0;
    std::map<int, double> driven;  // squares, by the body
    void Add(const Condition& condition, const RowsOf<double>& rows, double radius);
  };
  Errors Evaluate(Freedom freedom = Freedom::All, Off* off = nullptr) const;
  template <int N>
  void Enter(const Measure& measure, Freedom freedom, const double* coefficient, Rows& rows) const;
  void Enter(const Measure& measure, Freedom freedom, const double* coefficient, Rows& rows) const;
  State Iterate(Freedom freedom, const GoOn& goOn);
  State SolveSmoothly(std::vector<Condition> joints, const std::function<State()>& solve);
  State SolveSizes(const GoOn& goOn);
  State Move(const GoOn& goOn);
  State PutThroughPoints(const std::vector<Body>& start, const GoOn& goOn);
  State Move(Motion motion, const GoOn& goOn);
  State TryMotions(const std::vector<Body>& start, const GoOn& goOn, Answers& answers);
  State MoveSimply(const std::vector<Body>& start, const GoOn& goOn);
  bool IsStuck() const;
  State SlideCorners(const GoOn& goOn);
  State ShiftResized(bool isRoundFree, const GoOn& goOn);
  bool AreAllAlike() const;
  double FindSize(Rank first) const;
  double TurnOf(const Body& body) const;
  double WayOf(const Body& body) const;
  double LongestWayOfOthers(const std::vector<Body>& start) const;
  bool LeavesModel(const Body& body) const;
  bool GoesAway(const Body& body) const;
  bool IsBetweenSides(size_t round) const;
  bool EndsOnSides(size_t round) const;
  bool IsMeantSmall(size_t round) const;
  bool HasLostPiece() const;
  bool HasChangedSides() const;
  bool HasJumped() const;
  bool LosesSomething() const;
  std::vector<double> FindKinks() const;
  State HoldWhoNeedNotMove(const std::vector<Body>& start, const std::function<State()>& move);
  bool IsDrawing() const;
  std::vector<size_t> FindNeedless(const std::vector<size_t>& held, std::vector<size_t> moved,
                                   const std::function<double(size_t)>& wayOf, bool onlyTurns) const;
  State KeepDirections(std::vector<Body> start, const std::function<State()>& move);
  std::vector<const Shape*> FindLines() const;
  void MeasureFromMiddle(const std::vector<const Shape*>& lines);
  std::vector<double> FindDetour(Freedom freedom);
  State LeaveDetours(Freedom freedom, const GoOn& goOn);
  State GoStraight(Freedom freedom, const GoOn& goOn);
  std::set<size_t> FindWholeCircles() const;
  std::map<size_t, Vec> FindHomes(const std::vector<Body>& start) const;
  State GoHome(const std::vector<Body>& start, const GoOn& goOn);
  State TurnThenShift(const GoOn& goOn);
  std::vector<Vec> FindLevels() const;
  State MoveInLevel(const GoOn& goOn);
  State SolveLines(const std::vector<Body>& start, const GoOn& goOn);
  bool AlignLines();
  bool StartSizes();
  void StartRings();
  bool TouchOnOneSide();
  bool IsOfImages(const Measure& measure) const;  // they may stand far off, and turned
  static const Shape* PlaceOf(const Measure& measure);
  std::vector<double> Outwards() const;
  bool LeaveDeadCentre(Freedom freedom);
  std::optional<std::vector<int>> FindReached(const std::vector<int>& broken, bool onlyShifts) const;
  State SolveParts(const GoOn& goOn);
  State SolvePart(const std::vector<int>& reached, bool onlyShifts, const GoOn& goOn);

  std::vector<Body> bodies_;
  std::vector<Condition> conditions_;
  int worst_ = 0;
  const Component* whole_ = nullptr;  // of which this is the part that can move
  bool onlyShifts_ = false;           // the part does not hold what is not about places
  bool areAlike_ = false;             // nobody gives way before others
  bool hasGoneAway_ = false;          // what has left the model
  bool hasLeftDeadCentre_ = false;    // no small step would do, and rounding has chosen a side
  double off_ = 0;                    // how far something is from its place at the start
  double radius_ = 1;                 // turns count as lengths on a circle of this radius
};

}  // namespace QS3X160000
