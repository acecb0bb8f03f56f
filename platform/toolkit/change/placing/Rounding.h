// Puts faces in the place of edges: blends on sharp ones, steps where a face leaves its neighbour.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "toolkit/change/reading/Around.h"
#include "toolkit/change/reading/Motion.h"

namespace toolkit {

class Rounding {
 public:
  explicit Rounding(const Net& sharp) : sharp_(sharp), around_(sharp) {}

  // The face that comes bears the tag; 0 for a new one. That can be a further piece of another face.
  void Add(int edge, double radius, int tag = 0, int pieceOf = 0) { blends_[edge] = {radius, tag, pieceOf}; }
  // Where its surface is known already, as that of a chamfer.
  void Add(int edge, const kernel::SurfacePtr& surface, bool forward, int tag, int pieceOf) {
    blends_[edge] = {.tag = tag, .pieceOf = pieceOf, .surface = surface, .forward = forward};
  }
  // A face that is known already, swept by the edge as it leaves one of its faces with the other one.
  void AddStep(int edge, const kernel::SurfacePtr& surface, bool forward, int mover, const kernel::Vec3& way) {
    blends_[edge] = {.surface = surface, .forward = forward, .mover = mover, .way = way};
  }
  // The patch that comes where rounded edges meet.
  void AddCorner(int vertex, int tag) { corners_[vertex] = tag; }

  // The sharp net with its new faces. False when one does not fit.
  bool Run(Net& round) { return Run(round, sharp_, {}); }
  // The old faces take the surfaces of the other net at the same time, where motions brought them.
  bool Run(Net& round, const Net& moved, Motions motions);

 private:
  struct Blend {
    double radius = 0;
    int tag = 0, pieceOf = 0;
    kernel::SurfacePtr surface = nullptr;  // null: that of a ball
    bool forward = true;
    int mover = -1;
    kernel::Vec3 way = {};
    int onLeft = -1, onRight = -1;       // its edges on the faces beside the old one
    std::vector<Net::Fin> ends[2] = {};  // what closes it at the old edge's start and end
  };
  bool IsBorder(int edge) const;  // of a sheet
  // Faces and edges round a vertex: edges[i] leaves it in faces[i] and arrives in the next one. Beyond the border of a
  // sheet the face is -1: only steps end there, as straight as they lead.
  struct Fan {
    std::vector<int> faces, edges;
    int At(int i) const { return (i + static_cast<int>(edges.size())) % static_cast<int>(edges.size()); }
  };
  Fan FanAt(int vertex) const;
  // An edge from the end of a blend on that lies wholly in the way of that, as the end of a smaller one does.
  std::optional<int> FindUsedUp() const;
  bool IsUsedUp(int edge, int blend, int end) const;
  bool TakesIn(int blend, const kernel::Vec3& p) const;
  // A vertex that gives way to the ends of blends.
  struct Corner {
    int vertex;
    Fan fan;
    std::vector<int> rounds = {};               // places in the fan where edges are rounded
    std::vector<int> atEdge = {}, atFace = {};  // new vertices: where sharp edges end, and between two rounded ones
    int Count() const { return static_cast<int>(fan.edges.size()); }
    // Where a blend ends on the face before its edge, and on the one behind it.
    int Before(int i) const { return atFace[i] >= 0 ? atFace[i] : atEdge[fan.At(i - 1)]; }
    int Behind(int i) const { return atFace[fan.At(i + 1)] >= 0 ? atFace[fan.At(i + 1)] : atEdge[fan.At(i + 1)]; }
  };
  bool OpenVertex(Net& net, int vertex);
  bool PartVertex(Net& net, Corner& corner) const;
  void LeadTo(Net& net, const Corner& corner, int i, int end) const;
  void LeadOverEdges(Net& net, Corner& corner, int round) const;
  void KeepUnderSteps(Net& net, Corner& corner) const;
  void CapBlend(Net& net, const Corner& corner, int round);
  bool JoinBlends(Net& net, const Corner& corner, int first, int second);
  bool PatchBlends(Net& net, const Corner& corner);
  std::vector<Net::Fin>& EndAt(const Corner& corner, int round);
  kernel::Vec3 PointAlong(int edge, int vertex, double distance) const;
  int EdgeBesideStep(const Fan& fan, int step, int edge, int vertex) const;
  void ReplaceFins(Net& net) const;
  bool AddFaces(Net& net);

  kernel::SurfacePtr SurfaceOver(int edge, double way) const;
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
