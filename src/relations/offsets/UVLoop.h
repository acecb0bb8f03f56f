#pragma once

#include <numbers>
#include <utility>
#include <vector>

#include "geometry/AlignedBox.h"
#include "geometry/Interval.h"

namespace VOVERAD019 {

inline constexpr double kHalfTurn = std::numbers::pi, kTurn = 2 * kHalfTurn;

// A boundary of a face in the parameters of a surface; the last point leads back to the first. A parameter that comes
// round is an angle in [0, 2 pi], and the line where its two ends meet is the seam.
class UVLoop {
 public:
  // The step after this point crosses the seam of u: forward from 2 pi to 0, else the other way.
  struct SeamPosition {
    int index = 0;
    bool isForward = false;
  };

  UVLoop() = default;
  explicit UVLoop(std::vector<UV> points) : points(std::move(points)) {}

  std::vector<UV> points;

  int GetSize() const { return static_cast<int>(points.size()); }
  bool IsEmpty() const { return points.size() < 3; }
  void Prepend(const UV& point) { points.insert(points.begin(), point); }
  void SwapUVs();
  void Shift(int count);                  // the point at this index becomes the first
  AlignedBox ComputeBoundingBox() const;  // u and v as x and y; zero for an empty loop

  bool IsUSeamPosition(int index) const;
  std::vector<SeamPosition> GetUSeamPositions() const;
  // Both sides of each crossing get their point on the seam. Answers where the loop jumps from one to the other.
  std::vector<SeamPosition> InsertSeamValuesInU();
  // Whether it goes once round the surface; the flag is only written then.
  bool IsWindingInU(bool* isForward = nullptr) const;
  bool IsWindingInV(bool* isForward = nullptr) const;

  // A pole is one point of the surface, but a line across all of u. The point becomes the part of it between its
  // neighbours.
  void InsertUVBoxEdgeAtDegeneratePoint(int index, bool increasing);
  // Halfway from a to b in the given sense, over the seam if need be.
  static double FindMidParam(double a, double b, bool increasing);

  // Pieces that lie within one period. Those without an extent are left out.
  static std::vector<UVLoop> SplitUVLoopAtUSeam(const UVLoop& loop);
  static std::vector<UVLoop> SplitUVLoopAtVSeam(const UVLoop& loop);
  static std::vector<UVLoop> SplitUVLoopAtUSeamAndVSeam(const UVLoop& loop);

 private:
  int Wrap(int index) const { return (index + GetSize()) % GetSize(); }
  const UV& Next(int index) const { return points[Wrap(index + 1)]; }
  const UV& Previous(int index) const { return points[Wrap(index - 1)]; }
  bool RunsOnAlongSeam(int index) const;
};

}  // namespace VOVERAD019
