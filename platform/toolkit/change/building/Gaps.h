// What faces, edges and vertices leave behind when they are taken out of a net, and the ways to close it.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <vector>

#include "toolkit/change/reading/Around.h"

namespace toolkit {

// A gap is bounded by rims. Along a rim the faces that are left follow each other, with a spoke between two
// neighbours: an edge that lost its end. Closing a rim is cutting it, as a polygon with faces for corners and spokes
// for sides, into triangles: each is a vertex of three faces, each inner side a new edge between two.
class Gaps {
 public:
  struct Taken {
    std::set<int> faces, edges, vertices;
    std::set<int> kept;  // faces that must not go for want of a boundary
  };
  Gaps(const Net& net, const Taken& taken);

  using Choice = std::vector<int>;  // a way for each gap; the likeliest come first
  std::size_t Count() const { return gaps_.size(); }
  std::vector<int> OneOfEachKind() const;                                   // by how many edges end and went there
  const std::set<int>& EdgesAt(int gap) const { return gaps_[gap].edges; }  // that went
  // How many choices are worth a try, and whether there are more.
  int Ways() const;
  bool HaveMoreWays() const;
  Choice ChoiceOf(int way) const;
  // Goes on to the next way of a gap. False when that was the last one.
  bool Advance(int gap, Choice& choice) const { return ++choice[gap] < static_cast<int>(gaps_[gap].ways.size()); }
  // What closes a gap: vertices, some of which may only part an edge, and new edges that go round without any.
  struct Closing {
    std::vector<int> vertices, rings;
  };
  // By gap; none when this choice leads nowhere.
  std::optional<std::vector<Closing>> Close(const Choice& choice, Net& net) const;

 private:
  using Triangle = std::array<int, 3>;  // corners, ascending
  // What a face lost, in the order of its loop.
  struct Stretch {
    int face = -1;
    std::vector<Net::Fin> lost;
  };
  // A face between two spokes: the fin that arrives at the gap and the one that leaves it.
  struct Corner : Stretch {
    Net::Fin in, out;
  };
  struct Rim {
    std::vector<Corner> corners;
    Stretch loop;  // without corners: the whole of it is lost, and no spoke arrives
  };
  // Two rims that meet: all round runs a new edge between them, parted where spokes end. Each end names the spoke of
  // the first rim, behind the corner of that number, and that of the second, which runs the other way; -1 for none.
  struct Seam {
    int first, second;
    std::vector<std::pair<int, int>> ends;
  };
  // A rim without corners, as that of a drilling, that comes to lie amid a face of another one.
  struct Inlet {
    int rim, other, corner;
  };
  struct Gap {
    std::vector<Rim> rims;
    std::set<int> edges;  // that went there
    // What becomes of each rim that does not meet another: triangles, none where a loop was lost.
    struct Way {
      std::vector<std::vector<Triangle>> cuts;
      std::optional<Seam> seam;
      std::optional<Inlet> inlet = {};
    };
    std::vector<Way> ways;
  };

  void FindDead();
  void FindGaps();
  void JoinFacingGaps();
  void PartHoles();
  bool AreOne(int face, int other) const;  // on one surface: the gap between them closes without an edge
  bool GoOnInEachOther(const Rim& first, const Rim& second, bool altogether = false) const;
  void FindWays(Gap& gap) const;
  bool ClosesOver(const Rim& rim) const;
  std::vector<Seam> SeamsOf(const Gap& gap, int first, int second) const;
  std::vector<std::vector<Triangle>> CutsOf(const std::vector<Corner>& rim) const;
  static std::vector<std::vector<Triangle>> AllCutsOf(std::span<const int> corners);
  bool MayMeet(int face, int other) const;
  std::vector<std::pair<int, int>> PairsAlike(const std::vector<Corner>& rim) const;
  static std::vector<std::vector<Triangle>> CutsBetween(std::span<const std::pair<int, int>> pairs,
                                                        std::span<const int> corners);
  double LengthOf(int edge) const;
  class Closer;

  const Net& net_;
  const Taken taken_;
  std::set<int> deadEdges_, deadVertices_;
  std::vector<Gap> gaps_;
  mutable std::map<int, double> lengths_;  // by edge: each way asks for the same ones
};

}  // namespace toolkit
