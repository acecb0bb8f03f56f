// Puts blends on sharp edges of a net.
#pragma once

#include <map>
#include <vector>

#include "toolkit/change/Around.h"

namespace toolkit {

class Rounding {
 public:
  explicit Rounding(const Net& sharp) : sharp_(sharp), around_(sharp) {}

  // The face that comes bears the tag; 0 for a new one.
  void Add(int edge, double radius, int tag = 0) { blends_[edge] = {radius, tag}; }
  // The patch that comes where rounded edges meet.
  void AddCorner(int vertex, int tag) { corners_[vertex] = tag; }

  // The sharp net with its blends. False when one does not fit.
  bool Run(Net& round);

 private:
  struct Blend {
    double radius;
    int tag;
    int onLeft = -1, onRight = -1;       // its edges on the faces beside the old one
    std::vector<Net::Fin> ends[2] = {};  // what closes it at the old edge's start and end
  };
  // Faces and edges round a vertex: edges[i] leaves it in faces[i] and arrives in the next one.
  struct Fan {
    std::vector<int> faces, edges;
    int At(int i) const { return (i + static_cast<int>(edges.size())) % static_cast<int>(edges.size()); }
  };
  Fan FanAt(int vertex) const;
  bool OpenVertex(Net& net, int vertex);
  void ReplaceFins(Net& net) const;
  bool AddFaces(Net& net);

  // Above 0 where the edge is filled, below where it is cut: the way of the ball's centre along the outward normals.
  double SideOf(int edge) const;
  double Signed(int face, double distance) const { return sharp_.faces[face].forward ? distance : -distance; }

  const Net sharp_;
  const Around around_;
  std::map<int, Blend> blends_;
  std::map<int, int> corners_;
  std::map<std::pair<int, int>, Net::Fin> caps_;  // by face and the edge that arrives: what comes in behind it
  struct Patch {
    int vertex;
    Fan fan;
    std::vector<Net::Fin> fins;
  };
  std::vector<Patch> patches_;
};

}  // namespace toolkit
