// The kernel's test kit: sessions, bodies to test on, and what they look like.
#pragma once

#include <array>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "kernel/geometry/Vector.h"
#include "kernel/net.h"

namespace kernel {
struct Transform;
}
using kernel::Vec3;

// A fresh kernel session for its life.
struct KernelSession {
  explicit KernelSession(bool rollback = true);
  ~KernelSession();
  KernelSession(const KernelSession&) = delete;
  KernelSession& operator=(const KernelSession&) = delete;
};

// Bodies. One corner of the straight ones lies at the origin.

int MakeBlock(double x = 100, double y = 60, double z = 20);
int MakeCylinder(double radius, double height);
int MakeFilletBlock(double radius);  // 100 x 60 x 20, the edge of top and right (x = 100) is round
int MakeChamferBlock(double width);  // the same edge cut off
struct PlateShape {
  struct Hole {
    double x, y, radius;
    double chamfer = 0;  // of its mouth in the top
  };
  struct RoundBoss {
    double x, y, radius, height;
    double chamfer = 0;  // of its top
  };
  struct Step {
    double x, y, width, depth, height;  // centre, sizes along x and y
  };
  double x = 100, y = 60, z = 20;
  std::vector<Hole> holes;  // through
  std::vector<RoundBoss> roundBosses;
  std::vector<Step> pockets, bosses;  // from the top down, from the top up
};
int MakePlate(const PlateShape& shape);
// A block whose front shows an outline in x and z, counter-clockwise from the front.
int MakeProfile(const std::vector<std::array<double, 2>>& outline, double depth = 60);
int MakeGroovedBlock();              // 100 x 60 x 20, a groove 20 wide and 5 deep across the middle of its top
int MakePerforatedPlate(int holes);  // 1000 x 1000 x 10, radius 2, in a grid
int MakeSheet(double x, double y);
int MakeWire(std::span<const Vec3> points, bool closed);

// Puts blends on the edges at some points; false when they do not fit.
bool RoundEdges(int body, const std::vector<Vec3>& places, double radius);
int MakeRoundBlock(double radius);  // 100 x 60 x 20, with all edges round
// A plate 60 deep and 20 high with ribs across it, 10 x 40 x 15, the first one about x = 30. Their corners and feet are
// round.
struct RibbedPlate {
  int body = 0;
  std::vector<int> fillets;
};
RibbedPlate MakeRibbedPlate(int ribs);

void MoveBody(int body, const kernel::Transform& by);

// The entity that holds a point; the test fails when none does.
int FaceAt(int body, const Vec3& point);
int EdgeAt(int body, const Vec3& point);
int VertexAt(int body, const Vec3& point);
int TopFace(int body);  // the plane facing up that lies highest

// A text that is equal for equal models, whatever their tags and the order of making.
enum class DumpWith { Shape, Labels };
std::string Dump(int body, DumpWith what = DumpWith::Shape);
double Volume(int body);
bool LinksAgree(int body);  // whether the records of the body name each other as they should

// The nth call of a kernel function from now on, or of any one when the name is null, does nothing and answers the
// code.
struct FailingCall {
  FailingCall(const char* function, int nth, int code);
  ~FailingCall();
  FailingCall(const FailingCall&) = delete;
  FailingCall& operator=(const FailingCall&) = delete;
};
int CallsSoFar();
int LiveArrays();  // kernel arrays not yet freed

// Builds a body face by face. Places and edges that were named before are used again.
class NetBuilder {
 public:
  using Fins = std::vector<kernel::Net::Fin>;

  explicit NetBuilder(int type) { net.type = type; }
  kernel::Net::Fin Straight(const Vec3& from, const Vec3& to);
  kernel::Net::Fin Along(kernel::CurvePtr curve, kernel::Interval within, bool forward = true);
  kernel::Net::Fin Ring(const Vec3& centre, double radius, bool forward = true);  // level, about z
  // The outer loop first. A face looks along the surface's normal unless it is turned.
  kernel::Net::Face& Face(kernel::SurfacePtr surface, bool forward, std::vector<Fins> loops);
  kernel::Net::Face& Polygon(std::span<const Vec3> corners);  // counter-clockwise seen from outside
  int Commit();                                               // answers the body; throws when the net is refused

  kernel::Net net;

 private:
  using Place = std::array<long long, 3>;
  static Place PlaceOf(const Vec3& p);
  int VertexAt(const Vec3& p);

  std::map<Place, int> vertexAt_, edgeAt_;  // edges by their middles
};
