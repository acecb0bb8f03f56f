#pragma once

#include <algorithm>
#include <array>
#include <cmath>

namespace QS3X160000 {

// A number with its derivatives by N unknowns. Formulas written over a type T work for plain numbers and for these.
template <int N>
struct Dual {
  double v;
  std::array<double, N> d;

  Dual() = default;  // of any value, as a plain number is
  Dual(double value) : v(value), d{} {}

  // The value and derivatives of a function of this number.
  Dual Through(double value, double slope) const {
    Dual result;
    result.v = value;
    for (int i = 0; i < N; ++i) result.d[i] = slope * d[i];
    return result;
  }

  Dual operator-() const { return Through(-v, -1); }
  Dual& operator+=(const Dual& other) { return *this = *this + other; }

  friend Dual operator+(const Dual& a, const Dual& b) { return Combine(a, b, a.v + b.v, 1, 1); }
  friend Dual operator-(const Dual& a, const Dual& b) { return Combine(a, b, a.v - b.v, 1, -1); }
  friend Dual operator*(const Dual& a, const Dual& b) { return Combine(a, b, a.v * b.v, b.v, a.v); }
  friend Dual operator/(const Dual& a, const Dual& b) { return Combine(a, b, a.v / b.v, 1 / b.v, -a.v / (b.v * b.v)); }
  friend Dual operator+(const Dual& a, double b) { return a.Through(a.v + b, 1); }
  friend Dual operator-(const Dual& a, double b) { return a.Through(a.v - b, 1); }
  friend Dual operator*(const Dual& a, double b) { return a.Through(a.v * b, b); }
  friend Dual operator*(double a, const Dual& b) { return b.Through(a * b.v, a); }

  friend Dual sqrt(const Dual& a) {
    const double root = std::sqrt(a.v);
    return a.Through(root, root > 0 ? 0.5 / root : 0);
  }
  friend Dual sin(const Dual& a) { return a.Through(std::sin(a.v), std::cos(a.v)); }
  friend Dual cos(const Dual& a) { return a.Through(std::cos(a.v), -std::sin(a.v)); }
  friend Dual atan2(const Dual& s, const Dual& c) {
    const double square = s.v * s.v + c.v * c.v;
    return Combine(s, c, std::atan2(s.v, c.v), c.v / square, -s.v / square);
  }

  static Dual Combine(const Dual& a, const Dual& b, double value, double slopeA, double slopeB) {
    Dual result;
    result.v = value;
    for (int i = 0; i < N; ++i) result.d[i] = slopeA * a.d[i] + slopeB * b.d[i];
    return result;
  }
};

inline double Value(double number) { return number; }
template <int N>
double Value(const Dual<N>& number) {
  return number.v;
}

template <class T>
struct Vec3 {
  T x{}, y{}, z{};

  bool operator==(const Vec3&) const = default;
  Vec3 operator-() const { return {-x, -y, -z}; }
  friend Vec3 operator+(const Vec3& a, const Vec3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
  friend Vec3 operator-(const Vec3& a, const Vec3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
  friend Vec3 operator*(const Vec3& a, T const& s) { return {a.x * s, a.y * s, a.z * s}; }
};

template <class T>
T Dot(const Vec3<T>& a, const Vec3<T>& b) {
  return a.x * b.x + a.y * b.y + a.z * b.z;
}
template <class T>
Vec3<T> Cross(const Vec3<T>& a, const Vec3<T>& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
template <class T>
T Length(const Vec3<T>& a) {
  using std::sqrt;
  return sqrt(Dot(a, a));
}
template <class T>
Vec3<double> Values(const Vec3<T>& a) {
  return {Value(a.x), Value(a.y), Value(a.z)};
}

using Vec = Vec3<double>;

// The unit vector, or the other one when there is no length.
inline Vec Unit(const Vec& a, const Vec& otherwise = {0, 0, 1}) {
  const double length = Length(a);
  return length > 0 ? a * (1 / length) : otherwise;
}

// A rotation, by the images of the three axes.
struct Rotation {
  Vec x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};

  Vec operator*(const Vec& a) const { return x * a.x + y * a.y + z * a.z; }
  Rotation operator*(const Rotation& other) const { return {*this * other.x, *this * other.y, *this * other.z}; }
  bool operator==(const Rotation&) const = default;
};

// The axis of the turn from one to the other, twice as long as the sine of its angle.
inline Vec TurnBetween(const Rotation& from, const Rotation& to) {
  return Cross(from.x, to.x) + Cross(from.y, to.y) + Cross(from.z, to.z);
}

// How far the turn from one to the other takes what lies 1 from its axis: up to 2.
inline double ChordBetween(const Rotation& from, const Rotation& to) {
  const Vec x = to.x - from.x, y = to.y - from.y, z = to.z - from.z;
  return std::sqrt((Dot(x, x) + Dot(y, y) + Dot(z, z)) / 2);
}

// z along the direction.
inline Rotation FrameOf(const Vec& direction) {
  const Vec z = Unit(direction);
  const double x = std::abs(z.x), y = std::abs(z.y), height = std::abs(z.z);
  const Vec aside = x <= y && x <= height ? Vec{1, 0, 0} : y <= height ? Vec{0, 1, 0} : Vec{0, 0, 1};
  const Vec first = Unit(aside - z * Dot(aside, z));
  return {first, Cross(z, first), z};
}

// The turn about the direction of `turn` by its length.
inline Rotation Turn(const Vec& turn) {
  const double angle = Length(turn);
  if (angle == 0) return {};
  const Vec axis = turn * (1 / angle);
  const double s = std::sin(angle), half = std::sin(angle / 2), c = 2 * half * half;
  auto image = [&](const Vec& a) { return a + Cross(axis, a) * s + Cross(axis, Cross(axis, a)) * c; };
  return {image({1, 0, 0}), image({0, 1, 0}), image({0, 0, 1})};
}

// What `Turn` makes this rotation of, by half a turn at most.
inline Vec TurnTo(const Rotation& rotation) {
  const auto& [x, y, z] = rotation;
  const Vec off = TurnBetween({}, rotation);
  const double cosine = (x.x + y.y + z.z - 1) / 2, angle = std::atan2(Length(off) / 2, cosine);
  // Half a turn is the same both ways, and only the symmetric part of the matrix tells its axis.
  const Vec columns[] = {{x.x - cosine, (x.y + y.x) / 2, (x.z + z.x) / 2},
                         {(x.y + y.x) / 2, y.y - cosine, (y.z + z.y) / 2},
                         {(x.z + z.x) / 2, (y.z + z.y) / 2, z.z - cosine}};
  const Vec& longest = *std::ranges::max_element(columns, {}, [](const Vec& column) { return Length(column); });
  return Unit(longest, {}) * (Dot(longest, off) < 0 ? -angle : angle);
}

}  // namespace QS3X160000
