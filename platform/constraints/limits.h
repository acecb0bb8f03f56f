#pragma once

// Where the search for the best answer draws its lines. Each stands here once, with its unit, what it follows from and
// what breaks when it is changed. How exact places and directions are stands in kernel/tolerances.h; steps, damping and
// rounding of one computation stand where that is made.
namespace QS3X160000 {

// What an answer costs. What was off is how far something was from its place when the solve began.

// Times as far as needs be: who goes farther strays. Ends of levers and long arcs go two or three times as far by
// nature. With 2 the line beside a dragged side of a gable tips, so that none strays; with 4.5 a whole plate goes along
// with one of its walls, so that no rule gives way.
constexpr double kStrays = 3;
// Times as far again: from one power to the next. It only tells apart answers that all stray, and 2 or 5 do as well.
constexpr double kStraysFurther = 3;
// Of a radius: when no more is left it has withered, and rules give way rather. With a half no size gives way any more
// where a rule asks for it; with a fifth a dragged arc shrinks where it could move.
constexpr double kLittleLeft = 1.0 / 3;
// Of a size: when no more is left it has fallen to nothing. A solve that wants it to be 0 stops close to that. With a
// fifth a slot that only gets narrow counts as lost.
constexpr double kNothingLeft = 1e-2;
// Of what was off: the step in which ways are counted, so that rounding prefers no answer. Any small one serves.
constexpr double kWayStep = 0.05;
// Of what was off: what it costs, beside its way, that one more edge of a drawing moves or turns. Whatever else moves
// costs all of that; edges hang together, so that one more says little. With 0 those of a cam keep a trace of a motion
// that they need not make.
constexpr double kMovedEdge = 0.05;
constexpr double kTurnedEdge = 0.2;

// What is settled afterwards.

// Of what was off: a face that goes no farther is asked whether it need move. Weights leave about a tenth of a way to
// what is ten times as heavy (`WeightOf`). With 0.4 it hangs on where a model stands who is asked.
constexpr double kNeedless = 0.15;
// Of a detour: how much of it the next step takes out, as the last one tells. Beyond these the steps lead nowhere.
constexpr double kLeastDetour = 0.05;
constexpr double kMostDetour = 20;

// While a configure looks for who moves.

// Of the speed that is driven: the step in which is counted what cannot be had. Were it not counted, a plate that is to
// stay would hold back the flange that is dragged.
constexpr double kMissedStep = 0.05;
// Of the fastest: an edge that is slower stays. Else edges would go along for a corner that a rule holds.
constexpr double kEdgeMoves = 0.05;
// Times as dear as it is: whoever could change his size shifts rather, else what lies behind him would not be reached.
constexpr double kSizeWeight = 10;

}  // namespace QS3X160000
