#pragma once

#include <map>
#include <optional>
#include <vector>

#include "toolkit/change/placing/Blends.h"
#include "toolkit/change/placing/Survivors.h"
#include "toolkit/limits.h"

namespace toolkit {

// A face that has sunk and runs on past a sharp end that it still has: it cuts what lies beside it, as one bend would
// the next. One that has risen would fill the corner between them. Where it runs on into its own bend, that has gone
// along, and nothing is cut.
std::optional<int> FindCuttingBeyondItsEnd(const Shape& shape, const Blends& blends, const Survivors& now);

// A plane at which a face ends though its surface goes on: a fillet goes over into it, a bevel breaks its edge. With
// the way on from there. None where the face itself had reached farther.
struct EndAtPlane {
  int plane;
  kernel::Vec3 place, onward;
  bool IsPassedBy(const kernel::Vec3& p) const { return kernel::Dot(p - place, onward) > kNear; }
  bool IsBefore(const kernel::Vec3& p) const { return kernel::Dot(p - place, onward) < -kNear; }
};
// Whether a face can be a bevel, and not a fillet.
inline bool IsBevel(const Net::Face& face) {
  return kernel::As<kernel::Plane>(face.surface) || kernel::As<kernel::Cone>(face.surface);
}
// Each face is asked once.
class EndsAtPlanes {
 public:
  explicit EndsAtPlanes(const Shape& shape) : shape_(shape) {}
  const std::vector<EndAtPlane>& Of(int face);

 private:
  const Shape& shape_;
  std::map<int, std::vector<EndAtPlane>> known_;
};

// Whether what stands on a bevel along an edge leaves it over such an end, for the plane. What comes to cover the bevel
// does not, nor does a floor that rises past the plane.
bool GoesOver(const Net& net, const Around::Sides& sides, int edge, int bevel, const EndAtPlane& end);

// A round corner that runs on past such an end, though the plane is still there: it cuts what lies behind that.
std::optional<int> FindCornerPastItsEnd(const Shape& shape, const Blends& blends, const Survivors& now);
// A bevel that does so below a wall that had stood on it.
std::optional<int> FindBevelPastItsEnd(const Shape& shape, const Blends& blends, const Survivors& now);

}  // namespace toolkit
