// New curves and points for what bounds changed faces, while everything keeps its neighbours.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <vector>

#include "toolkit/change/reading/Around.h"
#include "toolkit/change/reading/Meetings.h"
#include "toolkit/change/reading/Motion.h"

namespace toolkit {

using kernel::CurvePtr;
using kernel::SurfacePtr;
using kernel::Transform;
using kernel::Vec3;

// What a caller knows of single edges and vertices, by their tags.
struct Guide {
  struct EdgeWish {
    CurvePtr curve;       // null: keeps the one it has
    SurfacePtr boundary;  // instead of a curve: where its face meets this one
    bool isMust = false;  // else it may find its own way
  };
  std::map<int, EdgeWish> edges;
  std::map<int, Vec3> vertices;                // their new places
  std::map<int, Vec3> edgeHelps, vertexHelps;  // places near which they are sought
};

// No edge leads to the tip of a cone: it goes where the surface ends.
void PlaceTip(Net& net, int face);

// What stands in the way of a sound body.
struct Faults {
  std::vector<int> lostEdges;       // the surfaces beside them do not meet there
  std::set<int> openedRims;         // of these: they do, but not all round any more
  std::vector<int> turnedEdges;     // their ends changed places
  std::vector<int> shrunkEdges;     // without length
  std::vector<int> missedVertices;  // not on all surfaces there
  std::vector<int> EdgesAmiss() const {
    std::vector<int> edges = lostEdges;
    edges.insert(edges.end(), turnedEdges.begin(), turnedEdges.end());
    edges.insert(edges.end(), shrunkEdges.begin(), shrunkEdges.end());
    return edges;
  }
  bool IsSound() const {
    return lostEdges.empty() && turnedEdges.empty() && shrunkEdges.empty() && missedVertices.empty();
  }
};

class Placement : public Faults {
 public:
  // The net has its new surfaces already; `before` is the same net with the old ones. Edges and vertices may have been
  // added: they are sought near the curves and points that they came with. Motions go by face, where one took the old
  // surface to the new one.
  Placement(const Net& before, Net& net, const Motions& motions, const Guide& guide, Meetings* known = nullptr);

  // False when something did not find its place.
  bool Run();
  // As one of many tries: stops when it cannot succeed any more.
  bool Try();

 private:
  bool IsChanged(int face) const;
  std::optional<Transform> MotionOfSides(int edge) const;
  // How what some faces have in common went along with them.
  struct Course {
    std::optional<Transform> motion;
    const kernel::Surface* onto = nullptr;  // then onto it
    Vec3 Follow(const Vec3& p) const;
  };
  Course CourseOf(int face) const;
  Course CourseOf(std::span<const int> faces) const;
  Course CourseOf(const Around::Sides& sides) const { return CourseOf(std::array{sides.left, sides.right}); }
  int LeaderOf(std::span<const int> faces) const;
  int LeaderOf(const Around::Sides& sides) const { return LeaderOf(std::array{sides.left, sides.right}); }

  bool IsLone(int edge) const;
  bool IsTouched(int vertex) const;
  // A curve in which the faces beside an edge meet; none where they don't. Where there are several, with all of them,
  // and whether another one is as near.
  struct Branch {
    CurvePtr curve;
    std::vector<CurvePtr> all = {};
    bool isUndecided = false;
  };
  Branch BranchBeyond(int edge) const;
  void PlaceCurve(int edge);
  void RunStraight(int edge);
  bool IsTooShort(int edge) const;
  bool TakeWish(int edge);
  void TakeBranch(int edge, const Branch& branch);
  void TakeCurve(int edge, const CurvePtr& curve);
  bool LiesOnBoth(int edge, const kernel::Curve& curve, const kernel::Interval& within) const;
  bool StillTouch(int edge, const kernel::Curve& curve, const kernel::Interval& within) const;
  bool IsNew(int edge) const { return edge >= static_cast<int>(before_.edges.size()); }
  Vec3 OntoStill(int edge, const Vec3& p) const;
  std::vector<Vec3> PlacesOf(int edge) const;
  bool WasSmooth(int edge) const { return !IsNew(edge) && IsSmooth(before_, aroundBefore_, edge); }
  SurfacePtr EndPlaneOf(int edge) const;
  Branch MeetingNear(int edge, const std::vector<Vec3>& places, const SurfacePtr& end = nullptr) const;
  Branch MeetingOf(int edge, const std::vector<Vec3>& places, const SurfacePtr& a, const SurfacePtr& b,
                   bool wasSmooth) const;
  std::optional<Vec3> StillCornerBeside(int edge, const CurvePtr& curve) const;
  struct Room {
    Vec3 middle;
    double reach;
    kernel::Box box;
    bool Holds(const kernel::MeetingPiece& piece) const {
      return piece.curve && Distance(middle, piece.curve->Point(piece.curve->Nearest(middle))) <= reach;
    }
  };
  Room RoomOf(int edge, const std::vector<Vec3>& places) const;
  // What may become the curve of an edge, and how far it lies from some places of that.
  struct Way {
    const kernel::MeetingPiece* piece;
    bool parts;  // the faces touched, and would cross there: farther than all where they still touch
    double distance = 0;
    bool IsAsNearAs(const Way& other) const {
      return parts == other.parts ? distance <= other.distance + kernel::kLinear : !parts;
    }
  };
  const kernel::MeetingPiece* LikeliestOf(int edge, const std::vector<Way>& ways, const Vec3& place) const;
  int LeaderOfBranches(int edge) const;
  bool MustStop() const { return isTry_ && (!lostEdges.empty() || !missedVertices.empty()); }
  struct Sense {
    bool runsAlong = true;
    bool isChance = false;  // the curve runs across the edge's old way: the ends tell
  };
  Sense SenseOf(int edge, const kernel::Curve& curve) const;
  // What tells it, where it does, and at which places.
  struct Passage;
  std::vector<Passage> PassagesOf(int edge, const kernel::Curve& curve) const;
  std::optional<bool> RunsAlongRing(int edge, const kernel::Curve& curve) const;
  std::optional<bool> RunsWithPlanes(int edge, const std::vector<Passage>& passages) const;
  std::optional<bool> RunsWithFold(int edge, const std::vector<Passage>& passages) const;
  double CosineOfWays(int edge, const std::vector<Passage>& passages) const;
  bool HasComeRound(int edge, const Passage& passage) const;
  Vec3 TurnedWith(int face, const Vec3& direction) const;
  double NearestOn(const kernel::Curve& curve, const Vec3& p, int face) const;
  void PlaceVertex(int vertex);
  bool FindsPlace(int vertex);
  bool IsWithinPlane(int edge) const;
  bool AreHalves(int face, int other) const;                           // of one round surface
  std::vector<int> LetOpenEdgesYield(int corner, bool isHeldByFaces);  // those that had not yet
  void ComeTo(int corner, int edge);
  std::optional<Vec3> PointOf(int vertex) const;
  std::optional<Vec3> KnownPointOf(int vertex) const;
  Vec3 ExpectedPointOf(int vertex) const;
  Vec3 LedPointOf(int vertex) const;
  std::optional<Vec3> ToldPointOf(int vertex) const;
  std::vector<int> CurvesEndingIn(int vertex) const;  // by their edges
  struct Crossing;
  std::vector<Crossing> CrossingsOf(int vertex, const std::vector<int>& edges, const Vec3& near) const;
  std::optional<Vec3> SteepestOf(int vertex, const std::vector<Crossing>& crossings, const Vec3& near) const;
  bool IsMeant(int vertex, const Vec3& p, const Vec3& than, const Vec3& near) const;
  bool WasOnEdge(int vertex, const Vec3& p) const;
  bool WasInLeader(int vertex, const Vec3& p) const;
  bool IsLikelier(int vertex, const Vec3& p, const Vec3& than) const;
  Vec3 OldPlaceOf(int face, const Vec3& p) const;
  double AwayFrom(int face, const Vec3& p) const;
  bool IsOnFaces(int vertex, const Vec3& p) const;
  bool IsOnAll(int vertex, const Vec3& p) const;
  bool BranchesFollow(int vertex);
  bool IsTurnedRound(int edge) const;
  std::optional<Vec3> MiddleCarried(int edge) const;
  bool IsAcrossFrom(int edge, double t) const;
  bool RunsAcrossFillet(int edge) const;
  bool RunsTheOtherWay(int edge) const;
  void PlaceEnds(int edge);

  const Net& before_;
  Net& net_;
  const Around around_, aroundBefore_;
  const Motions completed_;  // where those that were given do not say all
  const Motions& motions_;
  const Guide& guide_;
  Meetings own_, &meetings_;
  bool isTry_ = false;
  const std::vector<Net::Edge> edgesBefore_;  // with those that were added
  std::vector<Vec3> pointsBefore_;
  double reach_ = 0;             // how far the faces went
  std::vector<char> runsAlong_;  // by edge: whether it should run with its curve
  std::vector<char> hasMoved_;   // by vertex
  std::vector<char> hasNewCurve_;
  std::vector<int> seams_;                                  // new edges within a plane; they run from corner to corner
  mutable std::map<int, std::optional<Vec3>> innerPlaces_;  // of faces as they were, once asked for
  mutable std::map<int, SurfacePtr> taken_;                 // surfaces as they were, moved with their faces
  std::map<int, std::vector<CurvePtr>> branches_;           // by edge, where its faces meet in several
  std::set<int> undecided_;                                 // edges of which several branches were equally near
  std::set<int> undirected_;                                // edges whose sense was chance
  std::map<int, int> yielding_;  // open edges that hold no vertex, each with the corner to which it will come
};

}  // namespace toolkit
