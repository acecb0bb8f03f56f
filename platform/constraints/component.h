#pragma once

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <span>
#include <vector>

#include "constraints/linear.h"
#include "constraints/residual.h"
#include "constraints/shape.h"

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

  // Of further conditions, which follow so many others.
  void Append(const Linearised& further, int conditionsBefore);
};

// Geometries joined by conditions: they are solved together, apart from all others.
class Component {
 public:
  enum class State { Pending, Solved, Failed, Aborted };
  // What moves: shifts; turns, and only the equations between directions count; shifts and turns about the last of each
  // body's axes; or all.
  enum class Freedom { Shifts, Turns, InLevel, All };

  // Starts over with these bodies. What the conditions are off by at the start, within the tolerance, they keep.
  void Begin(std::vector<Body> bodies, std::vector<Condition> conditions);
  void Keep(Condition& condition) const;
  void FindRadius();

  std::vector<Body> bodies;
  std::vector<Condition> conditions;
  std::vector<Condition> pivots;              // points in common that things keep when they turn, if they can
  double radius = 1;                          // turns count as lengths on a circle of this radius
  static constexpr double kLeastSize = 1e-3;  // in metres parts are small; what is smaller tells no radius
  int worst = 0;                              // after a failure: the condition that stayed furthest from holding

  Shape Now(const End& end) const {
    if (end.body == End::kStill) return end.start;
    const Body& body = bodies[end.body];
    return Moved(end.start, end.place ? Seen(body, *end.place) : body);
  }
  RowsOf<double> Evaluated(const Measure& measure) const;

  struct Errors {
    bool hold = true;
    double square = 0;  // of their norm, as lengths
    double worst = 0;   // the largest, likewise
    int count = 0;
    void Add(double error, bool isAngle, double radius);
  };
  Errors Evaluate(Freedom freedom = Freedom::All) const;
  double FindOff() const;  // how far something is from its place
  double Sum(const Condition& equation) const;

  // All conditions that are held, or others between the same bodies.
  Linearised Linearise(Freedom freedom) const { return Linearise(freedom, conditions); }
  Linearised Linearise(Freedom freedom, std::span<const Condition> conditions) const;
  Rows Slopes(const Measure& measure) const;  // how it changes with the unknowns
  void Advance(const std::vector<Body>& from, const std::vector<double>& step, double part);

  std::vector<double> Weights() const;  // of each unknown: that of its body
  int Columns() const { return static_cast<int>(bodies.size()) * Body::kUnknowns; }

  bool IsOfImages(const Measure& measure) const;  // they may stand far off, and turned
  // Where an instance stands in which it holds; null in the part itself.
  static const Shape* PlaceOf(const Measure& measure);

 private:
  template <int N>
  RowsOf<double> Enter(const Measure& measure, Freedom freedom, const double* coefficient, Rows& rows) const;
  RowsOf<double> Enter(const Measure& measure, Freedom freedom, const double* coefficient, Rows& rows) const;
  double FindSize(Rank first) const;
};

}  // namespace QS3X160000
