#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "geometry/EntityClass.h"
#include "interaction/base/Orderings.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class Bond;
class GeometryBase;
class GeometryData;
class Interaction;
class TemporarySolver;
class TypedBond;
struct BcurveDef;
struct HelpData;
struct Vec;

// Tells whether geometries are symmetric or tangent: the constraint library judges the geometry, in a small model of
// its own that is kept from one question to the next, and the kernel the topology. An answer without a value means that
// the question cannot be decided for such entities.
class RelationQuery {
 public:
  using Answer = std::optional<bool>;

  explicit RelationQuery(Interaction* interaction);
  ~RelationQuery();
  RelationQuery(const RelationQuery&) = delete;
  RelationQuery& operator=(const RelationQuery&) = delete;

  // Mirror images about a plane. [RelationQuerySymmetry.cpp]
  // On demand the geometry alone decides. The flag tells whether the geometry is symmetric, whatever the topology.
  Answer DoSymmetricIsSatisfiedQuery(const GeometryData& first, const GeometryData& second, const GeometryData& plane,
                                     bool geometricOnly = false, bool* geometricPassed = nullptr);
  Answer DoSymmetricIsSatisfiedQuery(const RefDefPair& first, const RefDefPair& second, const RefDefPair& plane,
                                     bool* geometricPassed = nullptr);
  Answer DoSymmetricTopologyTests(const GeometryData& first, const GeometryData& second, const GeometryData& plane);
  bool DoSymmetricVertexTests(const GeometryData& first, const GeometryData& second, const GeometryData& plane);

  // Touching anywhere. [RelationQueryTangency.cpp]
  // The help data, one for each geometry, tell near which contact.
  Answer DoTangentIsSatisfiedQuery(const GeometryData& first, const GeometryData& second,
                                   const std::vector<HelpData>* help = nullptr);
  Answer DoTangentIsSatisfiedQuery(const RefDefPair& first, const RefDefPair& second);
  // Where two curves touch, each once, searched from pairs of starting positions.
  std::vector<Vec> FindTangentPositions(const GeometryData& first, const GeometryData& second,
                                        const std::vector<Vec>& starts1, const std::vector<Vec>& starts2);

  // Running smoothly into each other at a common edge of two faces, or a common vertex of two edges. The list gets the
  // vertices at which they do. [RelationQueryTangencyAtEdge.cpp]
  Answer DoTangentAtEdgeIsSatisfiedQuery(const RefDefPair& first, const RefDefPair& second,
                                         const std::vector<int>& commonEntities,
                                         std::vector<int>* tangentVertices = nullptr);
  // Finds what they have in common. The second answer is that of the geometry alone.
  Answer DoTangentAtEdgeIsSatisfiedQuery(const GeometryData& first, const GeometryData& second,
                                         Answer* isGeometryTangent = nullptr,
                                         std::vector<int>* tangentVertices = nullptr);

 private:
  Interaction* interaction_;
  std::unique_ptr<TemporarySolver> solver_;
};

}  // namespace VOVERAD019
