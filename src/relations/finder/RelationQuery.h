#pragma once

#include <map>
#include <memory>
#include <optional>
#include <tuple>
#include <vector>

#include "geometry/Vec.h"
#include "interaction/base/RefDefPair.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class GeometryBase;
class GeometryData;
class Interaction;
class TemporarySolver;
class TypedBond;
struct HelpData;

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
  // Two vertices, by the edges that meet there.
  bool DoSymmetricVertexTests(const GeometryData& first, const GeometryData& second, const GeometryData& plane);

  // Touching anywhere. [RelationQueryTangency.cpp]
  // Help data, one for each geometry, tell near which contact.
  Answer DoTangentIsSatisfiedQuery(const GeometryData& first, const GeometryData& second,
                                   const std::vector<HelpData>* help = nullptr);
  Answer DoTangentIsSatisfiedQuery(const RefDefPair& first, const RefDefPair& second);
  // Where the curves of two entities of one part touch, each place once, searched from pairs of starting positions.
  static std::vector<Vec> FindTangentPositions(int first, int second, const std::vector<Vec>& firstStarts,
                                               const std::vector<Vec>& secondStarts);

  // Running smoothly into each other, at a common edge of two faces or a common vertex of two edges. The list gets the
  // vertices at which they do. [RelationQueryTangentAtEdge.cpp]
  Answer DoTangentAtEdgeIsSatisfiedQuery(const RefDefPair& first, const RefDefPair& second,
                                         const std::vector<int>& commonEntities,
                                         std::vector<int>* tangentVertices = nullptr);

 private:
  friend class RelationQueryTester;

  // The small model: geometries and bonds stay, and only change their values from question to question. Each place
  // takes one geometry of each kind. [RelationQuery.cpp]
  enum class Place { First, Second, SymmetryPlane };
  GeometryBase* PutInPlace(const GeometryData& data, Place place);
  GeometryBase* MakeGeometry(const GeometryData& data, GeometryBase* base);
  void TakeOut(GeometryBase& geometry);
  TypedBond& GetOrMakeBond(DimSysDType type, const std::vector<GeometryBase*>& geometries);
  Answer IsSatisfied(TypedBond& bond);

  Answer AreSymmetric(const GeometryData& first, const GeometryData& second, const GeometryData& plane);
  Answer AreBcurvesSymmetric(const GeometryData& first, const GeometryData& second, const GeometryData& plane);
  Answer DoSolverSymmetricTest(const GeometryData& first, const GeometryData& second, const GeometryData& plane);

  Answer DoSolverTangentTest(const GeometryData& first, const GeometryData& second, const std::vector<HelpData>* help,
                             DimSysDimensionTo component);

  // What the shapes of two neighbours say, before their edge or vertex is looked at.
  enum class TAEGeomResult { Tangent, NotTangent, Undecided };
  struct Contact {
    TAEGeomResult result = TAEGeomResult::Undecided;
    double size = 0;        // the radius at which the tolerance of angles is measured
    bool isOfCone = false;  // the radius is that of the cone at the edge
  };
  // No value for shapes that are not handled.
  std::optional<Contact> DoTangentAtEdgeGeometricTests(const GeometryData& first, const GeometryData& second,
                                                       int vertex);
  std::optional<Contact> TestCurves(const GeometryData& a, const GeometryData& b, int vertex);
  std::optional<Contact> TestPlane(const GeometryData& plane, const GeometryData& b);
  std::optional<Contact> TestCylinder(const GeometryData& cylinder, const GeometryData& b);
  std::optional<Contact> TestSphere(const GeometryData& sphere, const GeometryData& b);
  std::optional<Contact> TestTorus(const GeometryData& torus, const GeometryData& b);
  std::optional<Contact> AskTangency(const GeometryData& a, const GeometryData& b, double size);
  std::optional<Contact> AskTangencyOfCone(const GeometryData& a, const GeometryData& b);
  static double ComputeSmoothConeEdgeTolerance(const GeometryData& first, const GeometryData& second, int edge);
  static bool HasSmoothLinearOrCircularEdge(const GeometryData& first, const GeometryData& second,
                                            const Contact& contact, const std::vector<int>& edges);

  Interaction* interaction_;
  std::unique_ptr<TemporarySolver> solver_;
  std::map<std::pair<Place, DimSysGType>, GeometryBase*> geometries_;
  std::map<std::tuple<DimSysDType, unsigned, unsigned>, TypedBond*> bonds_;  // by the ids of the geometries they hold
};

}  // namespace VOVERAD019
