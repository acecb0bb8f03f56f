#include "kernel/topology/FlatArea.h"

namespace kernel {
namespace {

// Adds the share of the product of two vectors, taken both ways.
void AddProduct(Moments& m, const Vec3& a, const Vec3& b, double share) {
  m.xx += share * 2 * a.x * b.x, m.yy += share * 2 * a.y * b.y, m.zz += share * 2 * a.z * b.z;
  m.xy += share * (a.x * b.y + a.y * b.x);
  m.yz += share * (a.y * b.z + a.z * b.y);
  m.zx += share * (a.z * b.x + a.x * b.z);
}

// What was measured about one place, about another one that sees it there.
Moments SeenFrom(Moments m, const Vec3& place) {
  AddProduct(m, place, m.first, 1);
  AddProduct(m, place, place, m.amount / 2);
  m.first += m.amount * place;
  return m;
}

// About its first corner, above 0 when it turns left about the normal.
Moments Triangle(const Vec3& a, const Vec3& b, const Vec3& normal) {
  Moments m;
  m.amount = Dot(Cross(a, b), normal) / 2;
  m.first = m.amount / 3 * (a + b);
  for (const Vec3& side : {a, b, a + b}) AddProduct(m, side, side, m.amount / 24);
  return m;
}

// About the centre, which sees the middle of the arc in a direction.
Moments Sector(double radius, double angle, const Vec3& middle, const Vec3& normal) {
  const double square = radius * radius;
  Moments m;
  m.amount = square * angle / 2;
  m.first = 2.0 / 3 * square * radius * std::sin(angle / 2) * middle;
  const Vec3 across = Cross(normal, middle);
  AddProduct(m, middle, middle, square * square / 16 * (angle + std::sin(angle)));
  AddProduct(m, across, across, square * square / 16 * (angle - std::sin(angle)));
  return m;
}

}  // namespace

// The triangles from one place to every arc, and what the round ones have beyond their chords.
std::optional<Moments> FlatAreaOf(const Surface& surface, bool forward, std::span<const std::vector<Arc>> loops,
                                  const Vec3& origin) {
  const auto* plane = As<Plane>(surface);
  if (!plane) return std::nullopt;
  const Vec3 normal = forward ? plane->frame.z : -plane->frame.z;
  std::optional<Vec3> place;
  Moments area;
  for (const std::vector<Arc>& loop : loops)
    for (const Arc& arc : loop) {
      const auto* circle = As<Circle>(arc.curve);
      if (!circle && !As<Line>(arc.curve)) return std::nullopt;
      const Vec3 start = arc.Start(), end = arc.End();
      if (!place) place = start;
      area += Triangle(start - *place, end - *place, normal);
      if (!circle) continue;
      const Vec3& centre = circle->frame.origin;
      const double sense = (Dot(circle->frame.z, normal) > 0) == arc.forward ? 1 : -1;
      Moments beyond = Triangle(end - centre, start - centre, normal);
      beyond += Sector(circle->radius, sense * arc.within.Length(), circle->frame.Around(arc.within.Middle()), normal);
      area += SeenFrom(beyond, centre - *place);
    }
  if (!place) return std::nullopt;
  return SeenFrom(area, *place - origin);
}

}  // namespace kernel
