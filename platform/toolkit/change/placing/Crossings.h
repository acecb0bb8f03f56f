// Round walls that run through each other, as crossing bores do. When one of them changes they may come to meet in
// other edges.
#pragma once

#include <vector>

#include "toolkit/change/reading/Shape.h"

namespace toolkit {

// Takes such walls apart: each gets the ends that it would have alone, a drilled one also the whole bottom of which
// others have cut off a part.
class Crossings {
 public:
  // Some faces may be removed: what these had opened closes.
  Crossings(const Shape& shape, const std::set<int>& removed);

  // Whether one that has changed, or got another end, runs through others.
  bool AreAny() const { return areAny_; }
  // Takes the edges between them out of a net. False where something else ends there, too.
  bool Open(Net& net);
  // Once all has found its place: the parts of a wall on both sides of what runs through it meet in a ring. One that
  // ends in the other gets an end there, level with the axis of that, which no part of the body may show in the end.
  void Join(Net& net) const;
  // Round all the edges that were taken out.
  const kernel::Box& Way() const { return way_; }
  // What has come back of all that was taken out keeps its name: pieces of a wall that others have parted, and edges,
  // which run as they did.
  void NameAgain(Net& body) const;

 private:
  enum class Kind : char { Stays, Crosses, OfRim };  // of an edge: part of a rim that is whole again without the others
  // Where a wall ends.
  struct End {
    int face;
    bool isLow;      // the wall lies above, as its first face counts
    bool runsAlong;  // its own axis runs as that of the first one
    kernel::Vec3 middle;
    Net::Fin rim = {-1, true};     // all round
    std::vector<int> others = {};  // walls that run through it there: without them it would go on
    bool GoesOn() const { return !others.empty(); }
  };

  void NamePieces(Net& body) const;
  void NameEdges(Net& body) const;
  void FindBottoms();
  bool IsCutOff(int face) const;
  void AddToRemoved();
  int WallOf(int face) const;
  bool DoCross(int face, int other) const;
  bool IsCrossing(int edge) const;
  bool IsOpen(const Net::Loop& loop) const;
  bool AreOneWall(int face, int other) const;
  void FindEdges();
  bool FindOthersThere();
  bool CloseRims(Net& net);
  bool FillRemoved(Net& net) const;
  std::vector<End> EndsOf(const std::vector<int>& wall) const;
  bool CloseWall(const std::vector<int>& wall, Net& net);
  static void AddEnd(const End& end, int ring, bool runsAlong, Net& net);
  static void JoinRound(const End& below, const End& above, Net& net);
  void CloseLevel(const End& end, Net& net) const;

  const Shape& shape_;
  std::set<int> removed_;      // with what is left of a drilling without them: its bottom, and what others had cut off
  std::vector<int> bottomOf_;  // by face: the wall whose bottom it is, -1 for none
  std::vector<Kind> kinds_;    // by edge
  bool areAny_ = false;
  std::vector<int> rims_;                    // edges
  std::vector<std::pair<End, End>> joints_;  // one above the other
  std::vector<End> levels_;
  std::vector<int> gone_;  // faces that are parts of others now
  kernel::Box way_;
};

}  // namespace toolkit
