/*
 * Builds planar wire bodies from lines, arcs, circles and free curves, then lets a test relate,
 * drive and drag their edges and corners as a host would. The drawing functions fill a NetBuilder,
 * whose Commit gives the body. DrawnEdit takes such a function, moves the wire into place and
 * makes a profile in the moved plane. After that a test calls Relate and Drive, or Drag, and then
 * Finish before it starts the next operation.
 */
#pragma once

// Wires that a host draws in a plane, and drags.

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numbers>
#include <optional>

#include "HostedEdit.h"
#include "LinearDrag.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "host/Enums.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Options.h"
#include "host/slots/Profile.h"
#include "host/slots/Relation.h"
#include "kernel/bx.h"

// Pieces from place to place; an arc turns counter-clockwise about its centre, seen from the side to which `up` points.
struct Piece {
  // A piece holds just its end, since it starts where the one before it stopped.
  Vec3 to;
  std::optional<Vec3> centre = {};
  // Either 1 or -1, because it serves both as the z of the circle's axis and as a factor on y when
  // angles are taken.
  double up = 1;
};

inline void DrawPieces(NetBuilder& builder, const Vec3& from, const std::vector<Piece>& pieces) {
  Vec3 at = from;
  for (const Piece& piece : pieces) {
    if (piece.centre) {
      const auto angleOf = [&](const Vec3& place) {
        // Multiplying y by `up` gives the angle as the circle's own frame counts it, whose y axis
        // turns over together with its z axis.
        return std::atan2((place.y - piece.centre->y) * piece.up, place.x - piece.centre->x);
      };
      double start = angleOf(at), end = angleOf(piece.to);
      // The interval has to run upwards. From (1, 0) to (0, 1) about the origin it is 0 to 90
      // degrees with `up` 1; with -1 the end comes out as -90 and becomes 270. Equal ends give an
      // empty interval and no full circle, for which there is DrawHole.
      if (end < start) end += 2 * std::numbers::pi;
      const kernel::Frame frame(*piece.centre, {0, 0, piece.up}, {1, 0, 0});
      // The radius is taken from the start alone, so the caller must choose an end that lies
      // equally far from the centre.
      builder.Along(kernel::MakeCircle(frame, Distance(at, *piece.centre)), {start, end});
    } else {
      builder.Straight(at, piece.to);
    }
    at = piece.to;
  }
}

// Nothing closes the wire by itself: the last piece has to lead back to `from` if it is to be
// closed.
inline int DrawWire(const Vec3& from, const std::vector<Piece>& pieces) {
  NetBuilder builder(BX::BodyType::Wire);
  DrawPieces(builder, from, pieces);
  return builder.Commit();
}

// A full circle, which begins at its right.
inline void DrawHole(NetBuilder& builder, const Vec3& centre, double radius) {
  kernel::Net::Edge& circle = builder.net.edges[builder.Ring(centre, radius).edge];
  // Both ends take the index that the vertex pushed next will get, so this must run before the
  // push.
  circle.start = circle.end = static_cast<int>(builder.net.vertices.size());
  builder.net.vertices.push_back({.point = centre + Vec3{radius, 0, 0}});
}

inline void DrawFreeCurve(NetBuilder& builder, const std::array<Vec3, 4>& points) {
  std::vector<kernel::Pole> poles;
  for (const Vec3& point : points) poles.push_back({point.x, point.y, point.z, 1});
  // With these knots and equal weights the curve starts at the first point and ends at the last,
  // while the two between only pull it.
  builder.Along(kernel::MakeBCurve({.degree = 3, .values = {0, 0, 0, 0, 1, 1, 1, 1}}, poles), {0, 1});
}

// 50 by 40; its right side is a free curve.
inline int DrawWithFreeCurve() {
  NetBuilder builder(BX::BodyType::Wire);
  builder.Straight({0, 0, 0}, {50, 0, 0});
  // The outer points match the ends of the straight sides. Halfway along, the curve passes through
  // (63.125, 18.125).
  DrawFreeCurve(builder, {{{50, 0, 0}, {70, 5, 0}, {65, 30, 0}, {50, 40, 0}}});
  builder.Straight({50, 40, 0}, {0, 40, 0});
  builder.Straight({0, 40, 0}, {0, 0, 0});
  return builder.Commit();
}

// The ends of all edges.
inline void ExpectEnds(int wire, const std::vector<Vec3>& places) {
  const std::vector<int> vertices = VOVERAD019::QORBody::FromTag(wire).GetVertices(QOR::Version{});
  // Together with the search below, the equal count rules out extra vertices as long as the places
  // differ from each other.
  EXPECT_EQ(places.size(), vertices.size());
  for (const Vec3& place : places) {
    const bool isThere = std::ranges::any_of(vertices, [&](int vertex) {
      const VOVERAD019::Vec end = VOVERAD019::BXUtils().VertexGetPosition(vertex);
      return Distance(place, {end.x, end.y, end.z}) < 1e-6;
    });
    EXPECT_TRUE(isThere) << place.x << ' ' << place.y << "\n" << Dump(wire);
  }
}

struct Held {
  QOR::RelationType type;
  std::vector<Vec3> places;   // corners, or places on edges
  bool isFromCentre = false;  // of each that is round
};

// Between edges and corners, too.
inline void LookForAll(QOR::InteractionHandle& part, QOR::GeometricFindRelationshipType type) {
  part.Call(QOR::slot::SetGeometricFindAlgorithm, QOR::GeometricFindAlgorithmEquivalenceClassBased);
  QOR::GeometricFindData data;
  // The current data is read first, so the levels of the other types go back unchanged.
  part.Call(QOR::slot::GetGeometricFindData, data);
  for (QOR::GeometricFindLevel& level : data.levels[type]) {
    if (level != QOR::GeometricFindLevelNotSupported) level = QOR::GeometricFindLevelAll;
  }
  part.Call(QOR::slot::SetGeometricFindData, data);
}

struct DrawnEdit : HostedEdit {
  // The HostedEdit base is complete before `draw` runs, and `wire` is set before the constructor's
  // body uses it.
  explicit DrawnEdit(const std::function<int()>& draw, const kernel::Transform& place = {},
                     QOR::ProfileSolverType solver = QOR::ProfileSolverType3D)
      : wire(draw()) {
    MoveBody(wire, place);
    part.Call(QOR::slot::SetConfigureAlgorithm, QOR::ConfigureAlgorithm2);
    if (solver == QOR::ProfileSolverType2D) {
      part.Call(QOR::slot::SetProfileSolverType, solver);
      part.Call(QOR::slot::SetGeometricFindAlgorithm, QOR::GeometricFindAlgorithmEquivalenceClassBased);
    }
    // As exact as hosts have them.
    const Vec3 from = place.Point({}), up = place.Point({0, 0, 1}) - from, along = place.Point({1, 0, 0}) - from;
    // Subtracting the moved origin leaves pure directions: after a shift by (10, 0, 0), (10, 0, 1)
    // less (10, 0, 0) is (0, 0, 1) again.
    const double origin[] = {from.x, from.y, from.z}, z[] = {up.x, up.y, up.z}, x[] = {along.x, along.y, along.z};
    EXPECT_NE(0, part.Call(QOR::slot::CreateProfile, QOR::Array<int>{wire}, origin, z, x)) << part.Result();
  }

  void LookFor(QOR::GeometricFindRelationshipType type) { LookForAll(part, type); }

  // Edges that run smoothly into each other are found, and arcs keep their radius.
  void KeepRoundCorners() {
    LookFor(QOR::GeometricFindRelationshipTypeTangentAtEdge);
    part.Call(QOR::slot::SetLockCircleRadius, true);
  }

  // The corner there, or the edge.
  int At(const Vec3& place) const {
    // Corners are tried first, because a corner also lies on the edges that meet there.
    for (const int vertex : VOVERAD019::QORBody::FromTag(wire).GetVertices(QOR::Version{})) {
      const VOVERAD019::Vec end = VOVERAD019::BXUtils().VertexGetPosition(vertex);
      if (Distance(place, {end.x, end.y, end.z}) < 1e-6) return vertex;
    }
    return EdgeAt(wire, place);
  }

  int Relate(const Held& held) {
    QOR::Array<int> references;
    for (const Vec3& place : held.places) references.Add(part.Call(QOR::slot::CreateReference, At(place), 0));
    const int relation = part.Call(QOR::slot::CreateRelation, held.type, references);
    // References were added in the order of the places, so one index serves both. Straight edges
    // and corners in the same relation are passed over.
    for (int i = 0; i < references.GetSize() && held.isFromCentre; ++i) {
      const bool isRound =
          VOVERAD019::BXUtils().EntityGetGeometryClass(At(held.places[i])) == VOVERAD019::EntityClass::Circle;
      if (isRound) part.Call(QOR::slot::RelationSetSubtype, relation, references[i], QOR::RelationSubtypeCentre, true);
    }
    EXPECT_EQ(QOR::ResultTypeSuccess, part.Result());
    return relation;
  }

  // Gives NotSolved if the configuration fails, and then nothing has been started. The relation
  // must be named as the driven one before the operation is configured.
  QOR::UpdateStatus Drive(int relation, double value) {
    part.Call(QOR::slot::OperationSetDragRelationValue, relation);
    if (!part.Call(QOR::slot::OperationConfigure)) return QOR::UpdateStatusNotSolved;
    part.Call(QOR::slot::OperationStart);
    part.Call(QOR::slot::OperationStepDragRelationValue, relation, value);
    return part.Call(QOR::slot::OperationUpdate);
  }

  void Finish() {
    part.Call(QOR::slot::OperationEnd);
    part.Call(QOR::slot::OperationClear);
    part.Call(QOR::slot::ClearSelections);
  }

  // The step serves as the direction when the drag starts and as the distance when it moves.
  QOR::UpdateStatus Drag(int entity, const Vec3& step) {
    Select(entity);
    if (!StartLinearDrag(part, step)) return QOR::UpdateStatusNotSolved;
    return StepLinearDrag(part, step);
  }

  const int wire;
};
