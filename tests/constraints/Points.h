/*
 * Small vector arithmetic on Point for the random systems, all of it by value and without state.
 */
#pragma once

#include "constraints/FakeApp.h"

// Vectors of the fake application.
namespace fake {

inline Point operator+(const Point& a, const Point& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline Point operator-(const Point& a, const Point& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
inline Point operator*(const Point& a, double s) { return {a.x * s, a.y * s, a.z * s}; }
inline double Dot(const Point& a, const Point& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline Point Cross(const Point& a, const Point& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline double Length(const Point& a) { return std::sqrt(Dot(a, a)); }
// The length must not be zero: a zero vector would give NAN in all three coordinates.
inline Point Unit(const Point& a) { return a * (1 / Length(a)); }

}  // namespace fake
