#pragma once

#include <optional>
#include <vector>

#include "geometry/AlignedBox.h"
#include "geometry/Dir.h"
#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class GeometryData;

// Tells whether faces and edges are mirror images in a plane, once it is known that their surfaces and curves are.
// Without a value when the kernel cannot tell.
class MirrorImages {
 public:
  using Answer = std::optional<bool>;

  explicit MirrorImages(const GeometryData& plane);

  Answer AreFaces(const GeometryData& first, const GeometryData& second) const;
  Answer AreEdges(const GeometryData& first, const GeometryData& second) const;

  // In a frame on the plane, with the normal as z.
  std::optional<AlignedBox> GetBoxAlongPlane(const RefDefPair& face) const;
  // Boxes may differ by a tenth of the smaller one's diagonal.
  static bool BoxesCoincide(const AlignedBox& a, const AlignedBox& b);

 private:
  friend class RelationQueryTester;

  // A vertex where its instance puts it. Two meet within the precision of either.
  struct Corner {
    Vec position;
    double precision;

    bool Meets(const Corner& other) const;
  };
  static std::vector<Corner> GetCorners(const std::vector<int>& vertices, const Instance* instance);
  Corner Mirror(const Corner& corner) const;

  Answer AreAligned(const GeometryData& first, const GeometryData& second) const;
  Answer HaveMirroredBoxes(const RefDefPair& first, const RefDefPair& second) const;
  Answer HaveMirroredOuterLoops(const RefDefPair& first, const RefDefPair& second) const;

  Vec point_;
  Dir normal_;
};

}  // namespace VOVERAD019
