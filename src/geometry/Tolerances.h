#pragma once

#include "geometry/Vec.h"
#include "kernel/tolerances.h"

namespace VOVERAD019 {

// Every geometric decision is made against one of these, which are the kernel's.
inline constexpr double LinearTolerance = kernel::kLinear;    // positions, lengths, radii
inline constexpr double AngularTolerance = kernel::kAngular;  // radians, sines, cosines, chords between unit directions
inline constexpr double SmoothTolerance = kernel::kSmooth;    // the same where faces or edges run into each other
inline constexpr double ParameterTolerance = 1e-11;           // curve parameters, knots
inline constexpr double LinearToleranceSquared = LinearTolerance * LinearTolerance;
inline constexpr double AngularToleranceSquared = AngularTolerance * AngularTolerance;

// Lengths. Less is less by more than the tolerance, positive is at least the tolerance.
inline bool IsZeroLinear(double a) { return a >= -LinearTolerance && LinearTolerance >= a; }
inline bool IsEqualLinear(double a, double b) { return IsZeroLinear(a - b); }
inline bool IsNonNegativeLinear(double a) { return a + LinearTolerance >= 0; }
inline bool IsPositiveLinear(double a) { return a - LinearTolerance >= 0; }
inline bool IsLessLinear(double a, double b) { return b > a + LinearTolerance; }

// Angles, and sines and cosines near zero.
inline bool IsZeroAngular(double a) { return a >= -AngularTolerance && AngularTolerance >= a; }
inline bool IsEqualAngular(double a, double b) { return IsZeroAngular(a - b); }
inline bool IsPositiveAngular(double a) { return a - AngularTolerance >= 0; }
inline bool IsNegativeAngular(double a) { return 0 >= a + AngularTolerance; }

inline bool IsEqualParameter(double a, double b) { return a - b >= -ParameterTolerance && ParameterTolerance >= a - b; }

// Vectors of any length; squares are compared, so that no root is taken.
inline bool IsZeroLengthVec(const Vec& v) { return v.SquaredLength() <= LinearToleranceSquared; }
inline bool ArePositionsCoincident(const Vec& a, const Vec& b) { return IsZeroLengthVec(a - b); }
bool AreVecsParallel(const Vec& a, const Vec& b);
bool AreVecsPerpendicular(const Vec& a, const Vec& b);

// True when a is a whole multiple of the step. The multiple may be asked for; without a match it is the one below a.
bool IsMultipleOfLinear(double a, double step, int* multiple = nullptr);
bool IsMultipleOfAngular(double a, double step, int* multiple = nullptr);

}  // namespace VOVERAD019
