/*
 * Makes random sketches that surely have a solution, and measures how far a relation is from
 * holding. Drawing first builds shapes whose relations are exact, adds dimensions read from those
 * shapes, records that state as drawn, and only then moves the parts that are free. Links name
 * parts by index, and the order of their ends is an agreement between Drawing and Error: the first
 * and last ends are the two main shapes, and a middle one is the second point or the mirror image.
 * Directions must have unit length throughout, as the distance formulas do not divide by it.
 */
#include "constraints/RandomSystem.h"

#include <algorithm>
#include <numbers>
#include <random>

#include "constraints/Points.h"

namespace fake {
namespace {

using std::numbers::pi;

bool IsBall(GType type) { return type == GType::Point || type == GType::Sphere; }
bool IsRod(GType type) { return type == GType::Line || type == GType::Cylinder; }

// Of a ball or a rod; points and lines have none.
double Thickness(const Geometry& g) { return g.type == GType::Sphere || g.type == GType::Cylinder ? g.a : 0; }

// Signed, positive on the side the direction points to.
double Height(const Point& p, const Geometry& g) { return Dot(p - g.point, g.direction); }
double FromAxis(const Point& p, const Geometry& g) { return Length(Cross(p - g.point, g.direction)); }

// From a point to a surface or curve; negative inside of what has an inside.
double Beyond(const Point& p, const Geometry& g) {
  const double height = Height(p, g), radius = FromAxis(p, g);
  switch (g.type) {
    case GType::Point:
      return Length(p - g.point);
    case GType::Sphere:
      return Length(p - g.point) - g.a;
    case GType::Plane:
      return std::abs(height);
    case GType::Line:
      return radius;
    case GType::Cylinder:
      return radius - g.a;
    // The gap in the circle's plane and the height above it are the two legs of a right triangle;
    // a torus is the same with its tube radius taken off.
    case GType::Circle:
      return std::hypot(radius - g.a, height);
    case GType::Torus:
      return std::hypot(radius - g.a, height) - g.b;
    case GType::Cone:
      // Here b is the radius at the cone's point and a its half angle. The cosine turns the gap
      // measured across the axis into one square to the surface: with b = 2, a slope of 0.75 and
      // height 4, the cone's radius is 5, so a point at radius 10 is 5 off sideways but 4 from the
      // surface.
      return (radius - g.b - height * std::tan(g.a)) * std::cos(g.a);
    default:
      return NAN;
  }
}

// Between the middles of balls and rods, and to planes.
double Apart(const Geometry& a, const Geometry& b) {
  if (IsBall(a.type) && IsBall(b.type)) return Length(a.point - b.point);
  // A plane is looked for in b alone, so callers have to pass it second.
  if (b.type == GType::Plane) return std::abs(Height(a.point, b));
  if (IsBall(a.type)) return FromAxis(a.point, b);
  if (IsBall(b.type)) return FromAxis(b.point, a);
  const Point cross = Cross(a.direction, b.direction);
  // For parallel axes the cross product vanishes and the division below would fail; the distance
  // of any point from the other axis does instead.
  if (Length(cross) < 1e-9) return FromAxis(a.point, b);
  // The offset between the axes, measured along their common normal. The x axis and a line along y
  // through (0, 0, 5) are 5 apart.
  return std::abs(Dot(a.point - b.point, cross)) / Length(cross);
}

// Runs from 0 to pi and stays exact near both ends, where an arc cosine would lose digits.
double AngleBetween(const Point& a, const Point& b) { return std::atan2(Length(Cross(a, b)), Dot(a, b)); }
// The sine of the angle, so opposite directions count as parallel too.
double OffParallel(const Point& a, const Point& b) { return Length(Cross(a, b)); }

// Everything random comes from one generator, so a seed gives the same sketch again. Adding,
// removing or reordering a draw changes what every seed stands for.
class Drawing {
 public:
  Drawing(unsigned seed, double size) : random_(seed), size_(size) {}

  Sketch Draw(double disturbance) {
    const int count = 3 + Below(10);
    // A point comes first, so AddMiddle can count on finding at least one.
    Add({GType::Point, Place()});
    while (static_cast<int>(sketch_.parts.size()) < count) AddRelated();
    for (int i = Below(2 * count + 1); i > 0; --i) AddMeasured();
    for (auto& part : sketch_.parts) {
      // The first part is always fixed, and each other part with a chance of one in six.
      part.isFixed = &part == &sketch_.parts.front() || Below(6) == 0;
      // Keeps the solution. This must come before the disturbance, which changes shape and leaves
      // drawn alone.
      part.drawn = part.shape;
    }
    std::vector<bool> isInSet(sketch_.parts.size());
    if (Below(2) == 0) TieSet(isInSet);
    for (const auto& set : sketch_.sets) DisturbSet(set, disturbance);
    for (size_t i = 0; i < sketch_.parts.size(); ++i) {
      Part& part = sketch_.parts[i];
      // Members of a set have already moved together; moving one alone would break the set apart.
      if (!part.isFixed && !isInSet[i]) Disturb(part.shape, disturbance);
    }
    // Moves the sketch out of the member, so a Drawing can be drawn once only.
    return std::move(sketch_);
  }

 private:
  // Scales the raw output by 2^32 rather than use a standard distribution, whose results differ
  // between libraries.
  double In(double low, double high) { return low + (high - low) * (random_() / 4294967296.0); }
  // From 0 to count - 1; the count must be above zero.
  int Below(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }
  Point Direction() {
    while (true) {
      const Point p{In(-1, 1), In(-1, 1), In(-1, 1)};
      // Keeping what falls inside the ball makes all directions equally likely, as the corners of
      // the cube would be favoured. Very short vectors are dropped too.
      if (Length(p) > 0.1 && Length(p) < 1) return Unit(p);
    }
  }
  Point Place() { return Point{In(-1, 1), In(-1, 1), In(-1, 1)} * size_; }
  Point Across(const Point& direction) { return Unit(Cross(direction, Direction())); }
  double Radius() { return In(0.1, 0.5) * size_; }

  int Add(const Geometry& shape) {
    sketch_.parts.push_back({shape});
    return static_cast<int>(sketch_.parts.size()) - 1;
  }
  // The reference ends with the next Add, which may move the parts, so callers that add afterwards
  // take a copy.
  const Geometry& Shape(int part) const { return sketch_.parts[part].shape; }
  void Join(DType type, std::vector<int> ends, double value = 0) { sketch_.links.push_back({type, ends, value}); }

  Geometry Any() {
    const GType types[] = {GType::Point,    GType::Line,   GType::Circle, GType::Plane,
                           GType::Cylinder, GType::Sphere, GType::Torus,  GType::Cone};
    const GType type = types[Below(8)];
    Geometry g{.type = type, .point = Place()};
    if (!IsBall(type)) g.direction = Direction();
    if (type == GType::Cone) {
      g.a = In(0.3, 1.2), g.b = Radius();
    } else if (!(type == GType::Point || type == GType::Line || type == GType::Plane)) {
      g.a = Radius();
      // The tube stays thinner than the ring, so the torus keeps its hole.
      if (type == GType::Torus) g.b = g.a * In(0.2, 0.6);
    }
    return g;
  }

  Point PlaceOn(const Geometry& g) {
    const Point across = IsBall(g.type) ? Direction() : Across(g.direction);
    const double height = In(-0.5, 0.5) * size_, turn = In(0, 2 * pi);
    switch (g.type) {
      case GType::Plane:
        return g.point + across * Radius();
      case GType::Line:
        return g.point + g.direction * height;
      case GType::Cylinder:
        return g.point + g.direction * height + across * g.a;
      case GType::Cone: {
        // Goes only to the side where the cone widens, so the radius cannot reach zero at the tip.
        const double up = std::abs(height);
        return g.point + g.direction * up + across * (g.b + up * std::tan(g.a));
      }
      case GType::Torus:
        return g.point + across * (g.a + g.b * std::cos(turn)) + g.direction * (g.b * std::sin(turn));
      default:
        return g.point + across * g.a;
    }
  }

  // A new shape, and a relation that holds between it and an earlier one.
  void AddRelated() {
    // Adds exactly one part whichever case is drawn, which the loop in Draw relies on to reach its
    // count. A case that does not suit the two shapes breaks out, and the new shape is added
    // without a relation.
    const int first = Below(static_cast<int>(sketch_.parts.size()));
    const Geometry other = Shape(first);
    Geometry g = Any();
    const bool haveDirections = !IsBall(g.type) && !IsBall(other.type);
    switch (Below(8)) {
      case 0:
        if (other.type == GType::Point) break;
        g = {GType::Point, PlaceOn(other)};
        return Join(DType::Coincident, {Add(g), first});
      case 1:
        if (!haveDirections) break;
        g.direction = Below(2) ? other.direction : Across(other.direction);
        // The angle is either 0 or about 1.57, so a limit of 1 tells which of the two was drawn.
        return Join(AngleBetween(g.direction, other.direction) < 1 ? DType::Parallel : DType::Perpendicular,
                    {first, Add(g)});
      case 2:
        if (g.type == GType::Plane || other.type == GType::Plane) break;
        g.point = IsBall(other.type) ? other.point : other.point + other.direction * (In(-0.5, 0.5) * size_);
        if (haveDirections) g.direction = other.direction;
        // Slides the shape along its own axis, which still passes through the middle of the ball.
        if (IsBall(other.type) && !IsBall(g.type)) g.point = g.point + g.direction * (In(-0.5, 0.5) * size_);
        return Join(DType::Concentric, {Add(g), first});
      case 3:
        return AddTangent(first, g);
      case 4:
        if (g.type != GType::Plane || other.type != GType::Plane) break;
        g.direction = other.direction;
        return Join(DType::Distance, {first, Add(g)}, std::abs(Height(g.point, other)));
      case 5:
        return AddMirrored();
      case 6:
        return AddMiddle();
      default:
        break;
    }
    Add(g);
  }

  int Find(GType type, int otherThan = -1) {
    // Starts at a random part and wraps round, so it is not always the earliest match that is
    // taken; -1 means there is none.
    const int count = static_cast<int>(sketch_.parts.size()), from = Below(count);
    for (int i = 0; i < count; ++i) {
      const int part = (from + i) % count;
      if (Shape(part).type == type && part != otherThan) return part;
    }
    return -1;
  }

  // The mirror image of an earlier shape in an earlier plane.
  void AddMirrored() {
    const int mirror = Find(GType::Plane), first = Below(static_cast<int>(sketch_.parts.size()));
    if (mirror < 0 || first == mirror) return static_cast<void>(Add(Any()));
    const Geometry plane = Shape(mirror);
    Geometry image = Shape(first);
    // Twice the height takes a point to the other side: at height 3 it moves by -6 and ends at -3.
    // The direction is turned over in the same way, and the sizes come along with the copy.
    image.point = image.point - plane.direction * (2 * Height(image.point, plane));
    image.direction = image.direction - plane.direction * (2 * Dot(image.direction, plane.direction));
    Join(DType::Symmetric, {first, Add(image), mirror});
  }

  void AddMiddle() {
    const int first = Find(GType::Point), second = Find(GType::Point, first);
    if (second < 0) return static_cast<void>(Add({GType::Point, Place()}));
    Join(DType::Midpoint, {first, second, Add({GType::Point, (Shape(first).point + Shape(second).point) * 0.5})});
  }

  void AddTangent(int first, Geometry g) {
    const Geometry other = Shape(first);
    if (g.type != GType::Sphere && g.type != GType::Cylinder)
      g = {.type = GType::Sphere, .point = g.point, .a = Radius()};
    if (other.type == GType::Plane) {
      if (g.type == GType::Cylinder) g.direction = Across(other.direction);
      // Moves the shape along the normal until its height equals its radius, which makes it touch
      // from the side the normal points to.
      g.point = g.point + other.direction * (g.a - Height(g.point, other));
    } else if (g.type == GType::Sphere &&
               (other.type == GType::Cylinder || other.type == GType::Torus || other.type == GType::Sphere)) {
      const double beyond = Beyond(g.point, other);
      if (beyond < 0.05 * size_) return static_cast<void>(Add(g));
      // The sphere stays where it is and its radius grows or shrinks to the gap. A centre inside
      // the other shape, or almost on it, has no usable gap and gets no relation.
      g.a = beyond;
    } else {
      return static_cast<void>(Add(g));
    }
    Join(DType::Tangent, {Add(g), first});
  }

  // A dimension between shapes that stand already.
  void AddMeasured() {
    const int count = static_cast<int>(sketch_.parts.size());
    // The step is at least 1 and at most count - 1, so b is never a. With 3 parts, a = 2 and a
    // draw of 1, b is 4 % 3 = 1.
    const int a = Below(count), b = (a + 1 + Below(count - 1)) % count;
    const Geometry &first = Shape(a), &second = Shape(b);
    const bool isRound = first.type == GType::Circle || first.type == GType::Cylinder || first.type == GType::Sphere;
    const bool canMeasure =
        (IsBall(first.type) && (IsBall(second.type) || IsRod(second.type) || second.type == GType::Plane)) ||
        (IsRod(first.type) && IsRod(second.type));
    if (isRound && Below(2)) return Join(DType::Radius, {a}, first.a);
    if (canMeasure) {
      // From surface to surface. Parts that overlap or nearly touch get no distance, as the gap
      // would be negative or small.
      const double gap = Apart(first, second) - Thickness(first) - Thickness(second);
      if (gap > 0.2 * size_) Join(DType::Distance, {a, b}, gap);
    } else if (!IsBall(first.type) && !IsBall(second.type)) {
      const double angle = AngleBetween(first.direction, second.direction);
      if (angle > 0.3 && angle < pi - 0.3) Join(DType::Angle, {a, b}, angle);
    }
  }

  // Some parts that can move become one.
  void TieSet(std::vector<bool>& isInSet) {
    std::vector<int> members;
    const int wanted = 2 + Below(2);
    for (int i = 0; i < static_cast<int>(sketch_.parts.size()); ++i) {
      // Fixed parts are left out because the whole set has to move. Each other part is taken with
      // a chance of one half until two or three are found; with fewer than two there is no set.
      if (sketch_.parts[i].isFixed || static_cast<int>(members.size()) == wanted || Below(2)) continue;
      members.push_back(i);
    }
    if (members.size() < 2) return;
    for (const int member : members) isInSet[member] = true;
    sketch_.sets.push_back(members);
  }

  void DisturbSet(const std::vector<int>& set, double disturbance) {
    // The middle is a copy, since the loop below moves the very member it was read from.
    const Point middle = Shape(set.front()).point, shift = Place() * disturbance, axis = Direction();
    const double angle = In(-disturbance, disturbance);
    auto turned = [&](const Point& a) {
      const Point along = axis * Dot(a, axis);
      // The part along the axis stays and the rest turns about it. All members get the same turn
      // and shift, so relations among them still hold.
      return along + (a - along) * std::cos(angle) + Cross(axis, a) * std::sin(angle);
    };
    for (const int member : set) {
      Geometry& g = sketch_.parts[member].shape;
      g.point = middle + turned(g.point - middle) + shift;
      g.direction = turned(g.direction);
    }
  }

  void Disturb(Geometry& g, double disturbance) {
    g.point = g.point + Place() * disturbance;
    // Scaled back to unit length, which the height and axis formulas need.
    if (!IsBall(g.type)) g.direction = Unit(g.direction + Direction() * disturbance);
    // Relative to the size itself: with a disturbance of 0.1, a radius of 10 ends between 9 and
    // 11.
    g.a *= 1 + In(-disturbance, disturbance);
    if (g.type == GType::Torus) g.b *= 1 + In(-disturbance, disturbance);
  }

  std::mt19937 random_;
  double size_;
  Sketch sketch_;
};

}  // namespace

Sketch DrawSystem(unsigned seed, double size, double disturbance) { return Drawing(seed, size).Draw(disturbance); }

namespace {

double ErrorOfImage(const Geometry& a, const Geometry& b, const Geometry& mirror) {
  const Point place = a.point - mirror.direction * (2 * Height(a.point, mirror));
  const Point direction = a.direction - mirror.direction * (2 * Dot(a.direction, mirror.direction));
  const double off = IsBall(a.type) ? 0 : OffParallel(direction, b.direction);
  // A plane may slide in itself and a rod along its axis without being another shape, so only the
  // offset that matters to each is counted.
  const double apart = a.type == GType::Plane ? std::abs(Height(place, b))
                       : IsRod(a.type)        ? FromAxis(place, b)
                                              : Length(place - b.point);
  return apart + off + std::abs(a.a - b.a);
}

}  // namespace

double Error(const Link& link, const std::vector<Geometry>& shapes) {
  const Geometry& a = shapes[link.ends.front()];
  const Geometry& b = shapes[link.ends.back()];
  switch (link.type) {
    case DType::Coincident:
      return std::abs(Beyond(a.point, b));
    case DType::Parallel:
      return OffParallel(a.direction, b.direction);
    case DType::Perpendicular:
      return std::abs(Dot(a.direction, b.direction));
    case DType::Angle:
      return std::abs(AngleBetween(a.direction, b.direction) - link.value);
    case DType::Radius:
      return std::abs(a.a - link.value);
    case DType::Symmetric:
      return ErrorOfImage(a, shapes[link.ends[1]], b);
    case DType::Midpoint: {
      // Or aside, as that of an arc.
      const Point& other = shapes[link.ends[1]].point;
      return std::min(Length((a.point + other) * 0.5 - b.point),
                      std::abs(Length(a.point - b.point) - Length(other - b.point)));
    }
    case DType::Concentric:
      if (IsBall(a.type) && IsBall(b.type)) return Length(a.point - b.point);
      if (IsBall(a.type)) return FromAxis(a.point, b);
      return FromAxis(b.point, a) + (IsBall(b.type) ? 0 : OffParallel(a.direction, b.direction));
    case DType::Distance: {
      // Planes that are not parallel have no single distance. NAN fails any comparison with a
      // limit, so callers should ask whether the error is below it.
      if (a.type == GType::Plane && OffParallel(a.direction, b.direction) > 1e-9) return NAN;
      // A ball in a ball or in a pipe is measured from inside.
      const double apart = Apart(a, b), outer = std::max(Thickness(a), Thickness(b));
      const double inner = std::min(Thickness(a), Thickness(b));
      // For radii 5 and 2 and a value of 1, the middles may be 8 apart, one outside the other, or
      // 2 apart, one inside.
      return std::min(std::abs(apart - outer - inner - link.value), std::abs(outer - inner - apart - link.value));
    }
    case DType::Tangent: {
      if (b.type == GType::Plane)
        return std::abs(Apart(a, b) - a.a) + (a.type == GType::Cylinder ? std::abs(Dot(a.direction, b.direction)) : 0);
      // Outside of each other, or either in the other.
      const double beyond = Beyond(a.point, b);
      double around = HUGE_VAL;
      // Holds when a surrounds b. With radii 5 and 2 and middles 3 apart, beyond is 1, and 1 + 4 -
      // 5 is 0. For a torus the reach is to the far side of its ring. Other shapes keep the huge
      // start value, which never wins the minimum.
      if (b.type == GType::Sphere) around = std::abs(beyond + 2 * b.a - a.a);
      if (b.type == GType::Torus)
        around = std::abs(std::hypot(FromAxis(a.point, b) + b.a, Height(a.point, b)) + b.b - a.a);
      return std::min({std::abs(beyond - a.a), std::abs(beyond + a.a), around});
    }
    default:
      return NAN;
  }
}

}  // namespace fake
