#pragma once

#include "constraints/choose.h"
#include "constraints/journal.h"
#include "constraints/nodes.h"

namespace QS3X160000 {

// Why an evaluation failed: the node that contradicts others, or else the one that stayed furthest from holding.
struct Blame {
  const Node* node;
  bool isOverDefined;
  std::vector<const Node*> with;  // the others that take part, in the order of making
};

// Those of one thing, one for each way in which what drives may go. How all that lies makes no difference.
class Velocities {
 public:
  void Add(const Vec& velocity);
  double Squares() const { return xx_ + yy_ + zz_; }
  double Fastest() const;  // the highest speed that those ways, or one between them, ask for

 private:
  double xx_ = 0, yy_ = 0, zz_ = 0, yz_ = 0, zx_ = 0, xy_ = 0;
};

// How fast something goes.
struct Pace {
  Velocities shift, turn;
  double size = 0;  // a square
  double Squares() const { return shift.Squares() + turn.Squares() + size; }
};

struct Speeds {
  bool IsDriven() const { return !motion.empty(); }

  std::vector<double> motion;  // one of those that what drives can ask for; none when nothing drives
  std::vector<Pace> paces;     // of each body
  double missed = 0;           // by how much it falls short of that
  bool areSomeLater = false;   // of the paces
};

// How fast the fastest one of a group shifts, the fastest but for corners, and how fast one turns. A line may turn
// about its end.
struct Fastest {
  double shift = 0, edge = 0, turn = 0;
};

// Where a drag leads, however far.
struct Heading {
  Vec shift, turn;
};

// Geometries that relations join, with those relations. Groups are solved apart from each other.
struct Group {
  std::vector<QS3X_g_node*> geometries;  // all that can move in it, in the order of making; sets too
  std::vector<Node*> relations;          // d-, r-, e- and rule nodes, likewise
  int madeIn = 0;                        // the grouping that gathered it
  bool isDue = false;                    // the next evaluation has to solve it
  bool hasMoved = false;                 // so the application changes its shapes, or puts them back, without a word

  // Whether a drag may turn it, too, about whatever it likes.
  bool IsDraggedAnyhow() const { return std::ranges::any_of(geometries, &QS3X_g_node::isDesired); }

  std::optional<Heading> assessedFor;  // its rules, by a drag without a driving dimension

  // Configure and autodefine: what rules have to agree with, and how fast each body moves; none when nothing drives.
  std::optional<RowBasis> basis;
  std::optional<Linearised> structure;  // of which a configure makes that, when the first rule comes
  std::optional<Speeds> speeds;
  Fastest free;                  // of them without rules
  bool isSpread = false;         // what moves so has been reached
  bool isSpreadFurther = false;  // and what moves later

  bool hasImages = false;  // which are bodies of it, seen elsewhere

  int readAt = 0;  // the reading that gave the component; 0 when its conditions are no longer as they were read

  // The last evaluation.
  Component component;
  Component::State state = Component::State::Pending;
  std::optional<Blame> blame;  // of a failure; worked out when asked for
  // Motions that use every freedom that is left, with the driving dimensions and without; likewise.
  std::vector<double> freeMotion, undrivenMotion;
};

template <class T>
using Nodes = std::vector<std::unique_ptr<T>>;

// For as long as it lives, callbacks cannot start another evaluation.
class Busy {
 public:
  explicit Busy(bool& isBusy) : isBusy_(isBusy), wasBusy_(isBusy) { isBusy_ = true; }
  ~Busy() { isBusy_ = wasBusy_; }
  Busy(const Busy&) = delete;
  Busy& operator=(const Busy&) = delete;

 private:
  bool& isBusy_;
  bool wasBusy_;
};

// A dimension system.
class System {
 public:
  explicit System(void* application) : application_(application) {}
  ~System();  // tells of each node

  struct Tables {
    QS3X_frustum_functions base;
    QS3X_QSN3_frustum_functions qsn;
    QS3X_KVF_frustum_functions kvf;
    QS3X_VRM_frustum_functions vrm;
  } ask;
  Journal journal;

  // Nodes, in the order of making. Erased ones stay until nothing can refer to them.
  Nodes<QS3X_g_node> g;
  Nodes<QS3X_d_node> d;
  Nodes<QS3X_r_node> r;
  Nodes<QS3X_e_node> e;
  Nodes<QS3X_v_node> v;
  Nodes<QS3X_p_node> p;
  Nodes<QS3X_rule_node> rules;

  QS3X_g_node* AddGeometry(void* application, QS3X_g_node::Role role, QS3X_QSN3_g_type type);
  QS3X_d_node* AddDimension(void* application, const std::vector<QS3X_g_node*>& ends);
  QS3X_d_node* AddDimension(void* application, QS3X_p_node* first, QS3X_p_node* second);
  QS3X_r_node* AddDimension(void* application, QS3X_g_node* g);
  QS3X_g_node* AddSpline(void* application, std::unique_ptr<Spline> spline, std::vector<QS3X_g_node*> controls);
  void Replace(QS3X_g_node* g, std::unique_ptr<Spline> spline, std::vector<QS3X_g_node*> controls);
  // Made by the library itself: it answers for them until the application takes them over.
  QS3X_g_node* AddOwn(const Shape& shape);
  QS3X_d_node* AddOwn(QS3X_QSN3_d_type type, const std::vector<QS3X_g_node*>& ends, const OwnDimension& own);
  void TakeOver(QS3X_g_node* g, void* application);
  void TakeOver(QS3X_d_node* d, void* application);
  QS3X_v_node* AddVariable(void* application, Dimension* dimension);
  QS3X_e_node* AddEquation(void* application, std::optional<double> constant);
  bool AddTerm(QS3X_e_node* e, const QS3X_e_node::Term& term);
  QS3X_p_node* AddParameter(void* application, QS3X_g_node* g, QS3X_d_node* d);
  void Fix(QS3X_g_node* g);
  bool MoveToSet(QS3X_g_node* g, QS3X_g_node* set);

  // What named an erased node stays, as an orphan.
  void Erase(QS3X_g_node* g);
  void Erase(Dimension* dimension);
  void Erase(QS3X_e_node* e);
  void Erase(QS3X_v_node* v);
  void Erase(QS3X_p_node* p);
  void Erase(QS3X_rule_node* rule);

  QS3X_rule_node* AddRule(void* application, std::vector<QS3X_VRM_rule_data> records, double order);
  bool AddBond(QS3X_rule_node* rule, Dimension* bond);

  // Evaluation (evaluate.cpp).
  bool Evaluate(bool full);  // whether anything had to be solved
  struct Drag {
    QS3X_g_node* node;
    Rotation rotation;
    Vec shift;  // after the rotation about the origin
    QS3X_QSN3_drag_transformation transformation;
    bool isSpecific;               // exactly so, or not at all
    std::optional<Vec> held = {};  // what is to come near, when it cannot be so; else the node's own place
  };
  bool Evaluate(const Drag& drag);
  void Give(QS3X_g_node& node, const Given& given);
  bool Follow();
  bool StillHolds() const;
  Busy BeBusy() { return Busy(isBusy_); }
  void Undo() { isEvaluated_ = false; }
  void Reset();
  void ReadAnew() { outdated_ = reading_; }
  Shape ShapeOf(QS3X_g_node* g);                           // as the application has it now
  Measure SolvedMeasureOf(Dimension dimension);            // its ends stand where the last evaluation put them
  std::optional<Body> Motion(const QS3X_g_node* g) const;  // none when the last evaluation did not move it
  // Whom an evaluation has moved at some time, in the order of making.
  const std::vector<QS3X_g_node*>& MovedNodes() const { return moved_; }

  // Rules (rules.cpp).
  QS3X_VRM_autodefine_result Autodefine();

  // Configure (configure.cpp): grows from what is driven, asking for the supports of what moves.
  QS3X_VRM_configure_result Configure();
  void ResetConfigure();
  bool IsReached(QS3X_g_node* node);  // needs no look at what is free
  QS3X_VRM_freedom_excitation_status Excitation(QS3X_g_node* node);
  QS3X_VRM_freedom_excitation_status Excitation(const QS3X_v_node& variable);
  int CountChangesOfFreedom() const { return changesOfFreedom_; }
  const std::vector<QS3X_VRM_configure_failure>& ConfigureFailures() const { return failures_; }

  // Places on curves and surfaces, after the last evaluation (places.cpp).
  Vec HelpPoint(QS3X_g_node* node, const Dimension& dimension);
  Shape HelpParameters(QS3X_g_node* node, const Dimension& dimension);  // its two sizes
  std::vector<Vec> ControlPoints(QS3X_g_node* spline);

  // Statuses and values (status.cpp).
  QS3X_QSN3_g_node_status Status(const QS3X_g_node& node);
  QS3X_QSN3_g_node_status Status(const QS3X_v_node& variable);
  QS3X_QSN3_g_node_status Status(const QS3X_p_node& parameter);
  QS3X_QSN3_d_node_status Status(const Dimension& dimension);
  QS3X_QSN3_d_node_status Status(const QS3X_e_node& equation);
  QS3X_QSN3_d_node_status Status(const QS3X_rule_node& rule);
  bool DoAllHold();
  std::vector<const Blame*> Failures();                         // one for each group that could not be solved
  double NumberOf(QS3X_g_node& number);                         // of a pattern or an equal-distance node
  std::optional<double> Measured(const QS3X_v_node& variable);  // none when there is nothing to measure
  QS3X_QSN3_satisfied_status Satisfied(const Dimension& dimension, double linear, double angular);
  QS3X_QSN3_satisfied_status Satisfied(const QS3X_e_node& equation, double linear);

 private:
  template <class T, class... Args>
  T* Make(Nodes<T>& list, Args&&... args) {
    list.push_back(std::make_unique<T>(std::forward<Args>(args)...));
    list.back()->id = ++lastId_;
    return list.back().get();
  }
  void Forget(Node& node);
  static void Release(QS3X_p_node& parameter);  // from what it names

  // Grouping (group.cpp). Whoever changes between what a relation works joins it anew; whoever changes how else nodes
  // hang together touches what is concerned.
  static std::vector<QS3X_g_node*> FindJoined(const Node& relation);
  static void Link(Node& relation);
  static void Unlink(Node& relation);
  void Join(Node& relation);
  void Part(Node& relation);
  void Touch(QS3X_g_node* g);
  void Touch(const Node& relation);
  void Regroup();
  void RegroupTouched();
  void PlaceTransforms();
  void Gather(Group& group, QS3X_g_node* root);
  void MakeDue(Group& group);
  void Dissolve(Group& group, std::vector<QS3X_g_node*>& roots);
  static void Merge(Group& group, Group& other);
  void WatchAll();
  void Sweep();

  // What the application says (read.cpp).
  double AskValue(const Dimension& dimension) const;
  bool AskRigid(const Dimension& dimension) const;
  std::vector<double> AskNumbers(const QS3X_e_node& equation) const;
  QS3X_g_node* ReferenceOf(const Dimension& dimension) const;
  void AskReference(Node& relation);
  EndOptions AskOptions(const Dimension& dimension, int end) const;
  const Shape& StartShape(QS3X_g_node* g);

  // Measures and conditions of dimensions, equations and rules (conditions.cpp).
  End EndAt(QS3X_g_node* node, bool follows = false);
  Measure MeasureOf(const Dimension& dimension);
  Measure MeasureBetween(const Dimension& dimension);
  enum class Standing { Free, InOneSet, BetweenFixed, Passive, Orphan };  // all but the first impose nothing
  Standing StandingOf(const Dimension& dimension) const;
  void Read(Group& group, bool withRules);
  void FindImages(Group& group);
  void FindShown(QS3X_g_node& root);
  void Renew(Group& group);  // the same with rules, which keeps what has not changed since
  Body BodyOf(QS3X_g_node& node);
  std::optional<Vec> PivotOf(const QS3X_g_node& set);
  std::optional<Vec> FindPivot(const QS3X_g_node& node);
  std::vector<Condition> FindPivots(const Group& group);
  bool IsSteady(const QS3X_g_node& node, const Group& group) const;
  void ReadFixedMember(QS3X_g_node& node, std::vector<Condition>& conditions);
  void ReadRelation(Node& relation, bool withRules, std::vector<Condition>& conditions);
  void ReadDimension(Dimension& dimension, std::vector<Condition>& conditions);
  void ReadEquation(QS3X_e_node& equation, std::vector<Condition>& conditions);
  void ReadRule(QS3X_rule_node& rule, std::vector<Condition>& conditions);
  Condition Kept(const QS3X_VRM_rule_data& record);
  Condition Unchanged(QS3X_g_node& node, Form form, Node& by);  // its shape stays, in some way, as it is

  // Where dimensions touch curves and surfaces (places.cpp).
  void AddParameters(Dimension& dimension);
  Shape StartParameters(const QS3X_g_node& parameter);
  void SetPlace(const QS3X_g_node& parameter, Body& body);
  void AddPlaces(const Dimension& dimension, Measure& measure);
  std::vector<Measure> FindPlaces(const Dimension& dimension, const Measure& measure);
  static std::vector<QS3X_g_node*> PlacesUnder(const QS3X_g_node& point);
  static int Slide(const QS3X_g_node& place, const Vec& near, std::vector<Body>& bodies);

  // Evaluation (evaluate.cpp).
  void AskValues();
  bool EvaluateDue(const Drag* drag);
  void Solve(Group& group, const Drag* drag);
  Component::State SolveFromStart(Group& group);
  static bool IsSound(const Drag& drag);
  static int Place(const Drag& drag, std::vector<Body>& bodies);
  Component::State SolveDrag(Group& group, const Drag& drag);
  Component::State Lead(Group& group, const std::vector<Body>& start, int dragged);
  Component::State SolveGiven(Group& group);
  bool GoOn(QS3X_QSN3_abort_code code = QS3X_QSN3_abort_code::StartingNumericalSolving) const;

  // Rules (rules.cpp).
  std::vector<QS3X_rule_node*> RulesOf(const Group& group) const;  // by their order
  // Assesses rules against what holds already. A dragged body moves as it is given.
  // By the conditions as they stand, linearised.
  void BeginAssessment(Group& group, const Linearised& structure, const Body* dragged = nullptr, int draggedBody = 0);
  static bool HasTipped(const Component& answer);
  // Joins the rule to the conditions when it contradicts nothing, and answers what it has joined.
  Linearised Assess(Group& group, QS3X_rule_node& rule);
  void AssessRules(Group& group, std::span<QS3X_rule_node* const> rules);
  void AssessPeers(Group& group, std::span<QS3X_rule_node* const> peers);
  void Prove(Group& group);
  Component::State SolveWithRules(Group& group, std::vector<Body> start, const Terms& terms, bool isProof);
  struct Yielding {
    std::vector<QS3X_rule_node*> rules;
    bool isAllowed = false;  // else they only tell what would be without them
  };
  Yielding FindYielding(const Group& group, const Answer& withAll, bool isProof) const;
  static Component::State HoldMost(Component& problem, std::span<QS3X_rule_node* const> rules,
                                   const std::function<Component::State()>& serves);
  Component::State TakeAlong(const Group& group,
                             const std::function<Component::State(const std::vector<Condition>&)>& serves);

  // Configure.
  QS3X_VRM_configure_result Grow();
  void TellExcitation(QS3X_g_node& node);  // as it is now
  void RegroupAndAsk();
  std::vector<QS3X_g_node*> Spread();  // who moves, and was not reached before
  void FindSpeeds(Group& group);
  void FindSpeedsAnew(Group& group, const Linearised& structure);
  static Speeds SolveSpeeds(const Group& group, const Linearised& structure, bool isAtStart, bool canTurn = true);
  bool AddLaterSpeeds(Group& group);
  std::vector<QS3X_g_node*> Reach(std::vector<QS3X_g_node*> roots);
  bool AssessNextRule(QS3X_VRM_configure_result& result);
  void AssessAlone(QS3X_rule_node& rule);
  void NeedBasis(Group& group);
  bool AssessTogether(Group& group, std::span<QS3X_rule_node* const> rules);
  static bool AgreesWith(const Group& group, std::span<const Condition> conditions);
  QS3X_VRM_configure_result Conclude();
  QS3X_VRM_configure_result Fail(QS3X_VRM_configure_result result, const Node& node);

  static bool CanCollapse(const Dimension& dimension);
  static Blame FindBlame(const Group& group);
  const Blame& BlameOf(Group& group) const;
  QS3X_QSN3_d_node_status JoiningStatus(const Node& relation);
  QS3X_QSN3_d_node_status GroupStatus(Group& group, const Node& relation) const;
  bool IsKnown(const Node& node) const { return (isEvaluated_ || isConfigured_) && node.id <= lastKnown_; }
  static std::vector<double> FindFreeMotion(const Component& component, const Linearised& structure, bool isDriven);
  const std::vector<double>& FreeMotion(Group& group, bool isDriven = true);
  bool IsFree(Group& group, const Measure& measure, bool isDriven = true);  // whether that motion changes it
  bool IsFree(const QS3X_g_node& node, bool isDriven = true);

  void* application_;
  int lastId_ = 0;
  std::vector<std::unique_ptr<Group>> groups_;
  std::vector<QS3X_g_node*> transforms_;
  std::vector<QS3X_g_node*> touched_;  // their groups have to be made anew
  std::vector<QS3X_g_node*> moved_;    // in the order of making
  int grouping_ = 0;
  bool isGrouped_ = true;  // false when the last grouping ran out of memory: all groups have to be made anew
  bool hasErased_ = false;

  // What each evaluation has to ask for, close together.
  struct Watch {
    void* application;
    double value;
    Dimension* dimension;
    Group* group;
    bool isRigid;
  };
  std::vector<Watch> watches_;
  std::vector<std::pair<QS3X_e_node*, Group*>> equations_;
  std::vector<const Dimension*> collapsible_;  // angles in a plane: one leg may come to stand upright on it
  std::vector<Group*> due_;
  int reading_ = 0;    // counts the times at which the application's geometry is read
  int outdated_ = 0;   // the last one that says nothing of the present any more
  int changedAt_ = 0;  // the last one that found another shape
  bool isEvaluated_ = false;
  bool isConfigured_ = false;
  bool isConfiguring_ = false;
  int askedRules_ = 0;
  int changesOfFreedom_ = 0;
  int lastKnown_ = 0;    // the last node that the evaluation knows
  bool isBusy_ = false;  // evaluating or configuring: callbacks may not start another
  std::vector<QS3X_VRM_configure_failure> failures_;
};

}  // namespace QS3X160000
