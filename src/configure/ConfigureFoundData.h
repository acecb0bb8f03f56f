#pragma once

#include <deque>
#include <map>
#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "features/QOROffsetData.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "host/Enums.h"
#include "interaction/base/Orderings.h"
#include "relations/records/TippingPointData.h"
#include "sheetmetal/PlateFoundData.h"
#include "sheetmetal/SectionClusterData.h"
#include "sheetmetal/Slotdog.h"
#include "solver/dimsys/EquationData.h"

namespace VOVERAD019 {

class Object;
class PatternPosition;
class Reference;
class Solver;
struct MirrorFoundData;

enum class ConfigureFoundDataType : int {
  ProceduralFeature,
  Relation,
  Shell,
  Offset,
  Pattern,
  SectionCluster,
  VirtualVertex,
  Reblend,
  Topological,  // faces that move as one with what lies between them
  TippingPoint,
  RPFUnder,  // what a rigid feature stands on
  Plate,
  RigidThicknessFace,
  Connector,
  Equation,
  CoincidentFeatureUnders,
  FixedEntity,
  SymmetricPlates,
  EquivalenceClass,
  BodyStar,
  CoplaxisPlane,
  CoincidentControl,
  BodyCoordinateSystem,
  ContourFlangePosition,
  ChamferChain,
  ContourFlangeRigidPlates,
  PatternPosition,
  HeightLockedBcurve,
  ContourFlange,
  ScaledEdgeOrVertex,
  Mirror,
  RigidEntityGroup = 32,
  GeneralCornerRowConnectorsPlane,
  Slotdog,
  WrapCut,
  ConstructionLine,
  GeneralCorner,
  ReferenceGeometry,
  Loop,
  EntityGeometry,
  CentrePoint,
  CoincidentPoint,
  Dimension,
};

// A blend that is made again.
struct ReblendData {
  int blendFace = 0;
  std::vector<int> unders;
  double radius = 0;
  bool addRadiusConstraint = false;
};

// One thing that a configure has found, for the solver and for the host. Each kind fills the fields that it has. It
// owns no object. A configure may find hundreds of thousands: what is large and rare stands apart.
class ConfigureFoundData {
 public:
  // Asked once the library has configured. A kind that has no answer is in no solver, and the second answers false.
  bool IsEffectivelyInSolver(Solver& solver) const;
  bool IsConfigured(Solver& solver, bool& isConfigured) const;

  ConfigureFoundDataType type{};
  bool isAddedToSolver = false;
  int foundLevel = 0;
  bool isPure = false;      // the solver need not know it
  int callbackFeature = 0;  // the feature whose callback told of it

  // What it is about.
  Object* object = nullptr;
  int entity = 0;
  Instance* instance = nullptr;  // of the entity
  QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
  std::vector<int> entities;
  std::vector<Object*> constructionObjects;  // two, which a line runs through

  // Relations and equivalence classes.
  bool addRelationAsRigidGroups = false;
  std::vector<std::pair<RefDefPair, RefDefPair>> additionalSymmetricPairs;
  bool isHeadReferenceOnly = false;
  EquationDataForRelation equation;
  std::vector<int> configureRulePositions;  // of the rules that were made for it

  // Faces that keep their distance, blends, chamfers, slots, sections, pivots.
  QOROffsetData offset;
  ReblendData reblend;
  std::vector<ChamferDataUnit> chamferChain;
  bool isAlwaysConfigured = false;  // whatever the solver says
  std::shared_ptr<const VOVERAD019::Slotdog> slotdog;
  SectionClusterData sectionCluster;
  std::shared_ptr<TippingPointData> tippingPoint;

  // Features and patterns.
  std::set<RefDefPair, RefDefPairLessThan> entitiesUsedInFeatureCallback;
  bool defineRPFUnderRigidity = false;
  bool skipRigidFeatureCoordinateSystem = false;
  bool isFixedEntity = false;
  int patternIndex = -1;
  std::vector<Reference*> patternReferences;
  std::shared_ptr<const VOVERAD019::PatternPosition> patternPosition;
  std::shared_ptr<const MirrorFoundData> mirrors;

  // Plates, flanges, corners.
  PlateFoundData plate;
  int column = -1;
  int row = -1;
  std::pair<int, int> joints;                    // of one row of a corner
  std::vector<std::pair<int, int>> cornerFaces;  // each with its level
};

// All that one configure has found, in order, and where to find it by face or object. Records stay where they are.
class ConfigureFoundDataArray {
 public:
  using Records = std::deque<ConfigureFoundData>;

  int AddData(const ConfigureFoundData& data);  // its place
  Records& GetRecords() { return data_; }
  const Records& GetRecords() const { return data_; }

  // The last that was added for it; null for none.
  ConfigureFoundData* ContainsEntity(int entity) { return Find(coincidentFeatureUnders_, entity); }
  ConfigureFoundData* ContainsEntityInCoincidentControl(int entity) { return Find(coincidentControls_, entity); }
  ConfigureFoundData* ContainsFaceInReblendData(int blendFace) { return Find(reblends_, blendFace); }
  ConfigureFoundData* ContainsTagInChamferChainData(int chamferFace) { return Find(chamfers_, chamferFace); }
  ConfigureFoundData* ContainsQORObject(int tag) { return Find(objects_, tag); }
  std::vector<ConfigureFoundData*> ContainsFaceInOffsetData(int face);  // all, in order

 private:
  using Places = std::map<int, int>;

  ConfigureFoundData* Find(const Places& places, int key);

  Records data_;
  std::map<int, std::vector<int>> offsets_;  // by face
  Places coincidentFeatureUnders_, coincidentControls_, reblends_, chamfers_, objects_;
};

// What is left when each of the others has taken an equal one away, in order; as it was when there are none.
std::vector<RefDefPair> SubtractRefDefPairs(std::vector<RefDefPair> pairs, std::vector<RefDefPair> others);

}  // namespace VOVERAD019
