#pragma once

#include <array>
#include <functional>
#include <vector>

#include "host/Host.h"
#include "kernel/geometry/Transform.h"
#include "support/Kernel.h"

// A part as a workshop makes it: from a blank, to which others are joined or from which they are cut, with edges
// rounded on the way. It is a description, of which any number of bodies can be made.
class Workpiece {
 public:
  using MakeBody = std::function<int(QOR::InteractionHandle&)>;

  explicit Workpiece(MakeBody makeBlank) : makeBlank_(std::move(makeBlank)) {}

  Workpiece& Add(const Workpiece& tool);
  Workpiece& Cut(const Workpiece& tool);
  Workpiece& Drill(const std::vector<Vec3>& feet, double height, double radius);  // upwards
  Workpiece& Round(const std::vector<Vec3>& edges, double radius);                // 0 leaves them sharp
  Workpiece At(const kernel::Transform& place) const;

  // Throws when a tool or a fillet does not fit.
  int Make(QOR::InteractionHandle& part, const kernel::Transform& place = {}) const;

 private:
  using Step = std::function<void(QOR::InteractionHandle& part, int body, const kernel::Transform& place)>;

  Workpiece& Paste(const Workpiece& tool, QOR::PasteType type);

  MakeBody makeBlank_;
  std::vector<Step> steps_;
};

Workpiece Block(const Vec3& low, const Vec3& high);
Workpiece RoundBlock(const Vec3& low, const Vec3& high, double radius);  // of its upright edges
Workpiece Rod(const Vec3& from, const Vec3& to, double radius);
Workpiece Bar(const std::vector<std::array<double, 2>>& outline, double from, double to);  // in x and z, along y
Workpiece Turned(const std::vector<std::array<double, 2>>& outline);                       // as `MakeTurned`
// Upright, with round ends about two points.
Workpiece Oblong(const Vec3& from, const Vec3& to, double radius, double height);

// Places on a circle about z, from the x axis on. They divide it evenly by `share`, or by their number.
std::vector<Vec3> OnCircle(double radius, double height, int count, int share = 0);
// The middles of what surrounds a round block at some height: its four sides, then its four corners.
std::vector<Vec3> Around(const Vec3& low, const Vec3& high, double radius, double height);
