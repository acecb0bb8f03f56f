#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/PartitionMarks.h"
#include "interaction/InteractionBase.h"
#include "modelling/Model.h"

namespace VOVERAD019 {
namespace {

constexpr int kKernelFailed = 900;

}  // namespace

int Model::GeomTransform(Interaction* interaction, const std::vector<int>& geometries, int transf, bool rollBack) {
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  PartitionMarks marks(kernel);
  const bool isDone =
      std::ranges::all_of(geometries, [&](int geometry) { return marks.Mark(kernel.EntityGetPartition(geometry)); }) &&
      std::ranges::all_of(geometries, [&](int geometry) { return kernel.GeometryTransform(geometry, transf); });
  if (isDone || !rollBack) marks.Keep();
  return isDone ? 0 : kKernelFailed;
}

}  // namespace VOVERAD019
