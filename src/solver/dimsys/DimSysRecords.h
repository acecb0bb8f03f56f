#pragma once

#include <deque>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "geometry/Xform.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class GNode;
class GeometryBase;
class Node;
struct BcurveDef;

// What the dimension system is told and what it answers, in plain records.

// A B-curve, with what the library needs beyond the definition.
struct DimSysBcurveData {
  // Given: taken from a definition, not worked out from the curve's present shape.
  template <class Value>
  struct Condition {
    Value value{};
    bool isGiven = false;
  };

  DimSysBsRigidity rigidity = DimSysBsRigidityRigid;
  bool isPeriodic = false;
  bool isRational = false;
  int degree = 0;
  std::vector<double> knots;  // control points + degree + 1
  std::vector<Vec> controlPoints;
  std::vector<double> weights;                   // none when not rational
  std::vector<GeometryBase*> controlPointNodes;  // none, or the node that drives each point or null
  std::vector<Vec> interpolationPoints;
  std::vector<double> interpolationParameters;
  std::vector<GeometryBase*> interpolationPointNodes;

  // By the index of a point.
  std::map<int, Condition<Dir>> firstDerivativeDirections;
  std::map<int, Condition<double>> firstDerivativeMagnitudes;
  std::map<int, Condition<Vec>> secondDerivatives;

  DimSysBcurveData() = default;
  explicit DimSysBcurveData(const BcurveDef& definition);

  // Fills a definition; false when that is not valid. Conditions that are not given only replace ones that it has,
  // unless all are asked for.
  bool ToBXBcurveData(BcurveDef& definition, bool all) const;
};

struct DimSysBsSurfaceData {
  DimSysBsRigidity rigidity = DimSysBsRigidityFlexible;
  bool isPeriodicU = false;
  bool isPeriodicV = false;
  bool isRational = false;
  int degreeU = 0;
  int degreeV = 0;
  std::vector<double> knotsU;
  std::vector<double> knotsV;
  int countU = 0;
  int countV = 0;
  std::vector<Vec> controlPoints;
  std::vector<double> weights;  // none when not rational
};

struct DimSysConicData {
  enum RhoMode : int { RhoChangeable = 0, RhoFixed = 2 };

  RhoMode rhoMode = RhoFixed;
  double rho = 0;
  std::vector<Vec> points;                // start, shoulder, end
  std::vector<GeometryBase*> pointNodes;  // none, or one for each point
};

// Drags one node by a matrix.
struct DimSysTransformData {
  GNode* node = nullptr;
  KernelMatrix matrix{};
  DimSysDragTransformation transformation = DimSysDragTransformationGeneral;
  DimSysDragOption option = DimSysDragOptionPossible;
  std::optional<Vec> held;  // what goes as near as possible; else the node's own place
};

struct DimSysRuleData {
  GNode* nodes[3] = {};  // those that the rule type needs
  DimSysRuleType type = DimSysRuleTypeDoNotMove;
  Vec axis;                // of a relative angle
  Vec translateDirection;  // of a translation
};

// A node that takes part in an over-defined region.
struct DimSysPieceData {
  Node* nodes[3] = {};
  DimSysPieceType type = DimSysPieceTypeDNode;
  void* key = nullptr;  // asks for the piece's own pieces
};

struct DimSysConfigureFailure {
  DimSysConfigureResult result = DimSysConfigureResultFailed;
  Node* node = nullptr;
};

struct DimSysVersionInfo {
  int numbers[3] = {};
};

// An entity, and whatever the caller keeps with it: for the library's own questions it must be the instance.
struct DimSysEntityPointerPair {
  int entity = 0;
  void* pointer = nullptr;
};

// A relationship to make bonds of.
struct JXMRelationship {
  JXMRelationshipType type = JXMRelationshipTypeCoplanar;
  std::vector<GeometryBase*> geometries;
  void* application = nullptr;
  std::string name;
};

struct JXMFoundRelationship {
  JXMRelationshipType type = JXMRelationshipTypeCoplanar;
  DimSysEntityPointerPair ends[3];  // from, to, and the reference of a symmetry or a common plane
  int tag = -1;                     // the find's own
};
using JXMFoundRelationships = std::deque<JXMFoundRelationship>;  // of hundreds of thousands none moves as more come

struct JXMFindRelationsOptions {
  std::vector<DimSysEntityPointerPair> symmetryPlanes;
  std::vector<DimSysEntityPointerPair> coplaxisReferences;
  bool similarMatchAxes = false;
  bool symmetryExact = false;
  bool within = false;  // between the entities that it starts from, not from them to others
  bool apart = false;   // no relation of two entities that are seen in one instance
};

}  // namespace VOVERAD019
