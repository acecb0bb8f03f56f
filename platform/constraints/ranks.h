#pragma once

namespace QS3X160000 {

struct QS3X_g_node;

// Who gives way, first to last: of all motions that satisfy a model, users expect the one that leaves alone what comes
// last here. It only ever chooses among answers.
enum class Rank {
  Image,    // what an instance shows of a part: the part itself counts
  Point,    // it goes where the faces and edges meet
  Place,    // where something touches a curve or surface
  Edge,     // a curve or axis
  Frame,    // points and lines that move as one, as the axis of a bend
  Face,     // also whatever moves with one
  Dragged,  // what the user holds
};

// How dear it is to move something of a rank.
constexpr double WeightOf(Rank rank) {
  constexpr double kWeights[] = {1e-4, 1e-3, 1e-2, 0.1, 0.1, 1, 1000};
  return kWeights[static_cast<int>(rank)];
}

Rank RankOf(const QS3X_g_node& node);

// What this node shows elsewhere; null when it is no image. A part is seen in its instances, as long as they stand
// still, and what stands beside an instance may be seen in the part.
const QS3X_g_node* PartOf(const QS3X_g_node& node);

}  // namespace QS3X160000
