#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "host/Names.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class ConfigureFoundData;
class Connector;
class ContourFlange;
class ContourFlangeStar;
class Corner;
class DimSys;
class GeometryBase;
class Instance;
class Interaction;
class Object;
class Plate;
class Reference;
class Relation;
class SectionClusterData;
class Solver;
class SolverWrapCut;
class WrapCut;

// Sheet metal in the solver: plates, the joints between them, and what is built of both. Each is made once and kept
// under the entity or object that it stands for. Find... and Get... answer null for one that is not in the model.
class SolverSheetmetal {
 public:
  explicit SolverSheetmetal(Solver& solver);
  ~SolverSheetmetal();

  // Plates and joints.
  void AddPlate(const ConfigureFoundData& data);
  void AddRigidThicknessFace(int face);
  void AddConnector(int joint, const Object* frame);
  void AddSymmetricPlates(const std::vector<int>& plates, const Relation& symmetry);
  Plate* FindPlate(int plate) const;
  Connector* FindConnector(int joint) const;
  std::set<int> GetJoints() const;
  GeometryBase* AddFace(int face);                 // to the solver; null for a face that it cannot hold
  GeometryBase* AddBendGeometry(Reference& made);  // that the host has made for a bend

  // What the staged operation changes of them.
  bool IsMeant(int face) const;  // whether it is about a relation of the face
  void AddDominantPlateSides(const std::map<int, int>& sides) {
    dominantPlateSides_.insert(sides.begin(), sides.end());
  }
  void SetPlatesChangingRadius(const std::set<int>& plates) { platesChangingRadius_ = plates; }
  void SetBendRadiusChanges(const std::set<BendRadiusChangeData, BendRadiusChangeDataLessThan>& changes);
  // Which layer stays while the thickness changes: 1 or 2, 0 for neither. None when the thickness stays.
  std::optional<int> GetDominantPlateSide(int plate) const;
  bool IsPlateLayerFaceOnDominantLayer(int face, int* plate) const;
  const std::set<int>& GetPlatesChangingRadius() const { return platesChangingRadius_; }
  bool BendRadiusIsPartOfOperation(int bend, Relation*& relation, bool& isInner, bool& isNewRelation) const;

  // Contour flanges. [SolverSheetmetalFlanges.cpp]
  void AddContourFlangePosition(ContourFlange* flange, int column, int row);
  // Without a column nothing holds the plates in place.
  void AddContourFlangeRigidPlates(ContourFlange* flange, const std::vector<int>& plates, int column);
  void AddContourFlangeLinkedEntities(ContourFlange* flange, int master, int other, int column);
  void SetContourFlangeColumnsToFix(ContourFlange* flange, const std::set<int>& columns);
  ContourFlangeStar* GetContourFlangeStar(ContourFlange* flange) const;
  using EntityPairs = std::set<std::pair<int, int>>;  // master, other
  const ByObject<ContourFlange, EntityPairs>& GetContourFlangeMasterToNonMasterLinkedEntitiesMap() const {
    return contourFlangeLinkedEntities_;
  }

  // Corners, and what bends of one row have in common. [SolverSheetmetalCorners.cpp]
  using CornerFaces = std::vector<std::pair<int, int>>;  // each with its level
  void AddCorner(Corner* corner, const CornerFaces& faces);
  void AddGeneralCornerRowConnectors(int row, const std::pair<int, int>& joints);
  void AddConstructionLine(int edge, const std::vector<Object*>& planes);
  const std::set<Corner*, TaggedEntityPtrLessThan>& GetConstrainedCorners() const { return processedCorners_; }
  GeometryBase* FindPlaneForGeneralCornerRowConnectors(const std::pair<int, int>& connectors) const;
  GeometryBase* FindConstructionLineForBendEndCapIntersectionEdge(int edge) const;

  // Wrap cuts. [SolverWrapCut.cpp]
  void AddWrapCut(WrapCut* wrapCut, const std::vector<int>& connectors, QOR::ResultType& result);
  SolverWrapCut* FindSolverWrapCut(const WrapCut* wrapCut) const;
  std::vector<SolverWrapCut*> GetSolverWrapCuts() const;
  // The bend that the cut starts on moves with the drag. False when there is nothing to move.
  bool MoveWrapCutConnectorToDragSet(const WrapCut& wrapCut) const;

  // Sections. [SolverSheetmetalSections.cpp]
  void AddSectionCluster(const SectionClusterData& cluster, QOR::ResultType& result);
  // What moves as one with a free-form edge of a cut; none for others.
  std::vector<RefDefPair> GetPairsHeldWithSection(const SectionClusterData& cluster) const;
  // Whether an edge of a cut comes from a blend: from a given source, from any, or from one that depends on a face.
  // Tells what moves as one with it.
  using Behaviours = ByPair<QOR::ReferenceBehaviour>;
  bool IsSectionEdgeOfFreeFormBlend(const SectionClusterData& edge, Behaviours* behaviours = nullptr) const;
  bool IsSectionEdgeOfBlendSource(const SectionClusterData& edge, int source, Behaviours* behaviours = nullptr,
                                  QOR::ResultType* result = nullptr) const;
  bool IsSectionEdgeOfBlendSources(const SectionClusterData& edge, const std::vector<int>& sources,
                                   Behaviours* behaviours = nullptr) const;
  bool IsSectionEdgeOfBlend(const SectionClusterData& edge, Behaviours* behaviours = nullptr) const;
  bool IsSectionEdgeOfDependentBlend(const SectionClusterData& edge, int face, Behaviours* behaviours = nullptr) const;
  Instance* GetCutInstance(Instance* sectionInstance) const;
  bool IsASectionInstance(Instance* instance) const;
  Reference* GetSectionPlaneForInstance(Instance* instance) const;

 private:
  friend class SolverTester;

  ContourFlangeStar& GetOrMakeContourFlangeStar(ContourFlange* flange);
  double GetCornerThickness(const Corner& corner, bool withOperation) const;

  Solver& solver_;
  Interaction* const interaction_;
  DimSys& dimSys_;

  std::map<int, std::unique_ptr<Plate>> plates_;
  std::map<int, std::unique_ptr<Connector>> connectors_;
  ByObject<const WrapCut, std::unique_ptr<SolverWrapCut>> wrapCuts_;
  // Others may still name them.
  std::vector<std::unique_ptr<Plate>> replacedPlates_;
  std::vector<std::unique_ptr<SolverWrapCut>> replacedWrapCuts_;

  std::map<int, int> dominantPlateSides_;
  std::set<int> platesChangingRadius_;
  std::set<BendRadiusChangeData, BendRadiusChangeDataLessThan> bendRadiusChanges_;

  ByObject<ContourFlange, std::unique_ptr<ContourFlangeStar>> contourFlangeStars_;
  ByObject<ContourFlange, std::set<int>> contourFlangeColumnsToFix_;
  ByObject<ContourFlange, EntityPairs> contourFlangeLinkedEntities_;

  std::set<Corner*, TaggedEntityPtrLessThan> processedCorners_;
  std::map<std::pair<int, int>, GeometryBase*> generalCornerRowPlanes_;  // by two connectors
  std::map<int, GeometryBase*> bendEndCapConstructionLines_;             // by edge
};

}  // namespace VOVERAD019
