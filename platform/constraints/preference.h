#pragma once

// Of all motions that satisfy a model users expect one: what they pull goes where they pull, what is tied follows, and
// all else stays. The order in which that one is looked for stands here:
//
// 1. What is told comes first: a drag, given motions, and sizes that values determine, also through equal ones.
// 2. Edges of a drawing that run smoothly into each other go on doing so, though no relation says it.
// 3. Who gives way: the ranks, first to last.
// 4. How: the tries. Where their answers cost the same, the first one counts. Of each it is the shortest motion,
//    weighed by rank. What keeps its size in a try does not hold the sides of a round end to each other, when one of
//    them is edited. Two things that turn about a point in common, as plates about their bend, keep that if they can.
// 5. What it costs: whatever there is a choice of, the way to begin, joints that stay smooth, rules that hold, who
//    stays, only proposes an answer. Cost (answer.h) tells which one is the best, and one that costs nothing but what
//    was asked ends the search. An answer in which nothing is left of what runs between two others is none, nor is one
//    for which faces have tipped since a length could not begin to change.
// 6. What an answer leaves open is settled in steps. Each keeps what those before it have settled, and leaves the
//    answer alone where it finds none that costs as little:
//    - The motion of a drawing loses its detours: they would hide who went least.
//    - Who need not move stays, first what only gets another size, then who went least: weights leave everyone a share.
//      So do sides along which a round corner can slide. From then on only the others move.
//    - Lines of a drawing that need not turn only shift. For that all is solved anew from the start, so it comes before
//      the steps that mend the answer itself.
//    - The motion of a drawing loses its detours once more.
//    - What is round goes where it belongs while all other faces and drawn edges stand. Any solve after that would draw
//      it along again.
// 7. Things count once. What only stands for others adds nothing to a motion, nor to the size of the model: an image,
//    the plane that faces have in common, the centre of a circle, the corner that an arc rounds, the transform that
//    says where a part stands. An arc that is bent goes as far as the points on it, wherever that takes its centre.
//
// It only ever chooses among answers: when each costs something, all is tried again with all ranks alike.
namespace QS3X160000 {

struct QS3X_g_node;

enum class Rank {
  StandIn,  // what others have in common, or a part of one
  Image,    // what an instance that can move shows of a part: the part itself counts
  Point,    // where faces meet: it goes where they do
  Corner,   // of a drawing: likewise, if not quite as lightly
  Place,    // where something touches a curve or surface
  Edge,     // a curve or axis
  Frame,    // points and lines that move as one, as the axis of a bend
  Placed,   // a part as a whole: it moves before another one changes its shape
  Face,     // also whatever moves with one
  Datum,    // a plane that no face shows, or a drawn line that mirrors others: these lie about it
  Dragged,  // what the user holds
};

// How dear it is to move something of a rank.
constexpr double WeightOf(Rank rank) {
  constexpr double kWeights[] = {1e-4, 1e-4, 1e-3, 5e-3, 1e-2, 0.1, 0.1, 0.1, 1, 30, 1000};
  return kWeights[static_cast<int>(rank)];
}

constexpr bool IsPoint(Rank rank) { return rank == Rank::Point || rank == Rank::Corner; }
constexpr bool StandsForOthers(Rank rank) { return rank <= Rank::Image; }

Rank RankOf(const QS3X_g_node& node);

enum class Motion {
  SlideCorners,  // along their edges, which stay
  ShiftResized,  // what got another size finds its place among all others
  ShiftRound,    // so does all that is round, as the pieces of a fillet
  Shift,
  ShiftAsOne,     // a long row of things that lengths hold together
  TurnThenShift,  // in a drawing as one body, what turns alike
  InLevel,        // shift and turn at once, but all about one axis, as linkages do
  Any,
};

struct Try {
  Motion motion;
  bool keepsSizes;
};
// This order is the preference: often several tries lead to answers that cost the same, and the first of those counts.
constexpr Try kTries[] = {{Motion::SlideCorners, false}, {Motion::ShiftResized, true},  {Motion::ShiftResized, false},
                          {Motion::ShiftRound, false},   {Motion::Shift, true},         {Motion::ShiftAsOne, true},
                          {Motion::Shift, false},        {Motion::TurnThenShift, true}, {Motion::TurnThenShift, false},
                          {Motion::InLevel, true},       {Motion::InLevel, false},      {Motion::Any, true},
                          {Motion::Any, false}};

}  // namespace QS3X160000
