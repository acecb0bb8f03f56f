// Bodies to begin with, made with the kernel as an application does it. Take over what serves you.
#pragma once

#include <cmath>
#include <stdexcept>
#include <string>
#include <vector>

#include "host/Enums.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/CutPaste.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "kernel/bx.h"

inline void Expect(int code) {
  if (code != 0) throw std::runtime_error("the kernel answers " + std::to_string(code));
}

struct Point {
  double x, y, z;
};

// A corner of an outline in x and z. Between its ends an outline turns by arcs alone.
struct Corner {
  double x, z, radius = 0;
};

// A plate 60 deep that shows the outline from the front: a wire along it is swept, and the sheet that this leaves gets
// its thickness to the right of the way. Front and back have a face for each plate and each bend; CoPlanar relations
// keep them together.
inline int MakeBentPlate(const std::vector<Corner>& outline, double thickness) {
  std::vector<int> curves;
  std::vector<BX_INTERVAL_s> intervals;
  Corner at = outline.front();
  for (std::size_t i = 1; i < outline.size(); ++i) {
    const Corner& corner = outline[i];
    const double way = std::hypot(corner.x - at.x, corner.z - at.z);
    const double x = (corner.x - at.x) / way, z = (corner.z - at.z) / way;
    double turn = 0;
    if (i + 1 < outline.size()) {
      const double nextX = outline[i + 1].x - corner.x, nextZ = outline[i + 1].z - corner.z;
      turn = std::atan2(x * nextZ - z * nextX, x * nextX + z * nextZ);
    }
    const double length = way - corner.radius * std::tan(std::abs(turn) / 2);
    const BX_LINE_sf_s line = {{{at.x, 0, at.z}}, {{x, 0, z}}};
    Expect(BX_LINE_create(&line, &curves.emplace_back()));
    intervals.push_back({0, length});
    at = {at.x + length * x, at.z + length * z};
    if (turn == 0 || corner.radius == 0) continue;

    const double side = turn > 0 ? 1 : -1;  // where the arc's middle lies
    BX_CIRCLE_sf_s arc;
    arc.radius = corner.radius;
    arc.basis.location = {{at.x - side * corner.radius * z, 0, at.z + side * corner.radius * x}};
    arc.basis.axis = {{0, -side, 0}};
    arc.basis.refDirection = {{side * z, 0, -side * x}};
    Expect(BX_CIRCLE_create(&arc, &curves.emplace_back()));
    intervals.push_back({0, std::abs(turn)});
    const double sine = std::sin(turn), cosine = std::cos(turn);
    const double endX = x * cosine - z * sine, endZ = x * sine + z * cosine;
    at = {arc.basis.location.coord[0] + side * corner.radius * endZ,
          arc.basis.location.coord[2] - side * corner.radius * endX};
  }

  int plate = 0;
  Expect(BX_CURVE_make_wire_body_2(static_cast<int>(curves.size()), curves.data(), intervals.data(), nullptr, &plate,
                                   nullptr, nullptr, nullptr));
  const BX_VECTOR_s along = {{0, 60, 0}};
  Expect(BX_BODY_sweep(plate, &along, 0, nullptr, nullptr, nullptr));
  Expect(BX_BODY_thicken_3(plate, 0, thickness, 1e-8, nullptr, nullptr, nullptr));
  return plate;
}

// 60 deep, with a corner at the origin.
inline int MakeBlock(double x = 100, double z = 20) { return MakeBentPlate({{0, z}, {x, z}}, z); }

// Upright, from a point on its axis.
inline int MakeRod(const Point& foot, double radius, double height) {
  const BX_BASIS_s basis = {{{foot.x, foot.y, foot.z}}, {{0, 0, 1}}, {{1, 0, 0}}};
  int rod = 0;
  Expect(BX_BODY_create_solid_cyl(radius, height, &basis, &rod));
  return rod;
}

// Level, about a middle.
inline int MakeBox(const Point& middle, double x, double y, double z) {
  int line = 0, box = 0;
  const BX_LINE_sf_s along = {{{middle.x - x / 2, middle.y - y / 2, middle.z + z / 2}}, {{1, 0, 0}}};
  const BX_INTERVAL_s interval = {0, x};
  const BX_VECTOR_s back = {{0, y, 0}};
  Expect(BX_LINE_create(&along, &line));
  Expect(BX_CURVE_make_wire_body_2(1, &line, &interval, nullptr, &box, nullptr, nullptr, nullptr));
  Expect(BX_BODY_sweep(box, &back, 0, nullptr, nullptr, nullptr));
  Expect(BX_BODY_thicken_3(box, 0, z, 1e-8, nullptr, nullptr, nullptr));
  return box;
}

// A polygon of straight edges.
inline int MakeOutline(const std::vector<Point>& corners) {
  std::vector<int> lines;
  std::vector<BX_INTERVAL_s> intervals;
  for (std::size_t i = 0; i < corners.size(); ++i) {
    const Point &from = corners[i], &to = corners[(i + 1) % corners.size()];
    const double x = to.x - from.x, y = to.y - from.y, z = to.z - from.z, length = std::hypot(x, y, z);
    const BX_LINE_sf_s line = {{{from.x, from.y, from.z}}, {{x / length, y / length, z / length}}};
    Expect(BX_LINE_create(&line, &lines.emplace_back()));
    intervals.push_back({0, length});
  }
  int wire = 0;
  Expect(BX_CURVE_make_wire_body_2(static_cast<int>(lines.size()), lines.data(), intervals.data(), nullptr, &wire,
                                   nullptr, nullptr, nullptr));
  return wire;
}

// Joins a tool to a body or cuts it out. The tool is used up.
inline void Paste(QOR::InteractionHandle& part, int body, int tool, QOR::PasteType type) {
  const int target = part.Call(QOR::slot::CreateInstance, body, QOR::Double4x4());
  const int pasted = part.Call(QOR::slot::CreateInstance, tool, QOR::Double4x4());
  const int options = part.Call(QOR::slot::CreatePasteOptions);
  part.Call(QOR::slot::PasteOptionsSetPasteType, options, type);
  part.Call(QOR::slot::PasteBody, pasted, target, options);
  if (part.Result()) throw std::runtime_error("a tool does not fit");
  for (const int object : {pasted, target, options}) part.Call(QOR::slot::DestroyObject, object);
  Expect(BX_ENTITY_delete(1, &tool));
}

// A hole through a block that is 20 high.
inline void Drill(QOR::InteractionHandle& part, int block, double x, double y, double radius) {
  Paste(part, block, MakeRod({x, y, -1}, radius, 22), QOR::PasteTypeSubtract);
}

inline int FaceAt(int body, const Point& point) {
  const BX_VECTOR_s position = {{point.x, point.y, point.z}};
  BX_FACE_contains_vectors_o_s options;
  options.positions = &position;
  int count = 0, found = 0;
  int* faces = nullptr;
  Expect(BX_BODY_ask_faces(body, &count, &faces));
  for (int i = 0; i < count && found == 0; ++i) {
    int holder = 0;  // the face, or an edge or vertex of it
    Expect(BX_FACE_contains_vectors(faces[i], &options, &holder));
    if (holder != 0) found = faces[i];
  }
  BX_MEMORY_free(faces);
  return found;
}

// An edge of a solid or a drawing.
inline int EdgeAt(int body, const Point& point, int* vertex = nullptr) {
  const BX_VECTOR_s position = {{point.x, point.y, point.z}};
  int count = 0, found = 0;
  int* edges = nullptr;
  Expect(BX_BODY_ask_edges(body, &count, &edges));
  for (int i = 0; i < count && found == 0; ++i) {
    int holder = 0;  // the edge, or a vertex of it
    Expect(BX_EDGE_contains_vector(edges[i], &position, &holder));
    if (holder != 0) found = edges[i];
    if (vertex && holder != edges[i]) *vertex = holder;
  }
  BX_MEMORY_free(edges);
  return found;
}

inline int VertexAt(int body, const Point& point) {
  int vertex = 0;
  EdgeAt(body, point, &vertex);
  return vertex;
}

inline double Volume(int body) {
  double volume = 0;
  Expect(BX_TOPOL_eval_mass_props(1, &body, 1, nullptr, &volume, nullptr, nullptr, nullptr, nullptr));
  return volume;
}
