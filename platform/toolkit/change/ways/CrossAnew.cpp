// Where one of several drillings that run through each other has changed, or goes, all are drilled anew, each as if it
// had been alone.
#include "toolkit/change/placing/Crossings.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

namespace {

bool HasWallChanged(const Shape& shape) {
  for (int face = 0; face < std::ssize(shape.before.faces); ++face)
    if (shape.IsChanged(face) && As<Cylinder>(shape.before.faces[face].surface)) return true;
  return false;
}

// What a drilling runs through stands beside its wall, and need not reach the bottom that has changed.
void ReadWallsOfBottoms(Shape& shape) {
  std::set<int> walls;
  for (int face = 0; face < std::ssize(shape.before.faces); ++face)
    if (shape.IsChanged(face) && As<Plane>(shape.before.faces[face].surface) &&
        shape.before.faces[face].loops.size() == 1)
      for (const int wall : shape.FacesBeside(face, nullptr))
        if (As<Cylinder>(shape.before.faces[wall].surface) && !shape.before.faces[wall].forward) walls.insert(wall);
  if (!walls.empty()) shape.Read(shape.Tags(walls));
}

}  // namespace

bool CrossAnew(Case& change) {
  Shape& shape = change.shape;
  ReadWallsOfBottoms(shape);
  if (!Crossings(shape, change.task.removed).AreAny() || !shape.ReadSolid()) return false;
  Net whole = change.builder.Open();
  Crossings crossings(shape, change.task.removed);
  if (!crossings.Open(whole) || !Placement(shape.before, whole, shape.motions, change.task.guide).Run()) return false;
  crossings.Join(whole);
  kernel::Box way = shape.WayTo(whole);
  way.Add(crossings.Way());
  // Where one goes, or is only to end elsewhere, another that had ended in it keeps the lid that it got.
  whole = Packed(std::move(whole));
  std::optional<Made> cut =
      HasWallChanged(shape) ? CutHollowsOut(std::move(whole), way) : CutWhereFacesMeet(std::move(whole), way);
  if (!cut) return false;
  crossings.NameAgain(cut->body);
  return change.builder.Finish(std::move(*cut), {});
}

}  // namespace toolkit
