#pragma once

#include <map>
#include <optional>
#include <vector>

#include "configure/ConfigureRule.h"
#include "configure/algorithm2/ConfigureStep.h"
#include "geometry/Dir.h"
#include "geometry/Vec.h"
#include "interaction/base/Orderings.h"
#include "relations/records/PivotVertexData.h"

namespace VOVERAD019 {

class ReferenceBase;
class Relation;

// Rules for angles that the staged operations change: the ends turn about the line in which they meet.
class AngleRules : public ConfigureStep {
 public:
  explicit AngleRules(ConfigureManager2& manager) : ConfigureStep(manager) {}

  void DefineRulesForChangedAngles();
  void RecordRotationPoints();  // for the host's test harness, once the library has configured

 private:
  friend class ConfigureManager2Tester;

  struct Axis {
    Vec position;
    Dir direction;
    bool isCommon = true;  // both ends lie on it
  };
  using Pivots = std::vector<PivotVertexData>;

  // The rules. [AngleRules.cpp]
  bool DefinePlanarAngleRelationRules(Relation& relation);  // false when no connector could be held
  void HoldLineOfPlate(Relation& relation);
  void DefineAngleRelationRules(Relation& relation);
  void DefineAngleEndCoincidenceRules(Relation& relation);
  void CreateAngleIntersectionAxisRules(Relation& relation, const Axis& axis);
  void CreateAngleEndRotationPointRules(Relation& relation, const ReferenceBase& end, const Pivots& pivots);
  void KeepRotationRigid(const Relation& relation, Pairs pairs, const ConfigureRule& rotation);

  // Where the ends meet, and whether the model turns about that anyway. [AngleRulesAxis.cpp]
  std::optional<Axis> GetIntersectionAxisForAngleRelation(Relation& relation);
  bool IsIntersectionSignificantForGlobalAxis(const Relation& relation, const Axis& axis);
  bool IsGlobalAxis(const Axis& axis, bool isOfProfile) const;
  bool IsAxisOfRoundGeometry(const Relation& relation, const Axis& axis, bool isOfProfile);
  std::optional<double> GetFaceSpanAboutAxis(int entity, const Axis& axis);
  std::set<int> GetIdenticalToEnds(const Relation& relation);

  // Whether both reach the line in which they would, be it only in a corner that is rounded. Others turn about their
  // middle: a place near a line far off would be another one once the line has moved.
  bool DoEndsReach(const Relation& relation, const Axis& axis);

  // Where else an end can turn: the places nearest to the axis. None when there is no such place.
  // [AngleRulesPoints.cpp]
  using PivotsOfEnds = std::vector<std::pair<const ReferenceBase*, Pivots>>;
  std::optional<PivotsOfEnds> FindRotationPointsForAngleRelationEnds(Relation& relation, const Axis& axis);
  // What moves with an end; empty when nothing of it does, none when it cannot turn by itself.
  std::optional<std::vector<int>> GetMovingEdgesAtRelationEnd(const Relation& relation, const ReferenceBase& end);
  std::optional<std::vector<int>> GetMovingFacesAtRelationEnd(const Relation& relation, const ReferenceBase& end);
  Pivots FindRotationPointsForAngleRelationEnd(const std::vector<int>& entities, const ReferenceBase& end,
                                               const Axis& axis);
  void FilterRotationPointsByFaces(Pivots& pivots, const Dir& direction) const;
  std::optional<Pivots> MoveRotationPointsOntoRollingGeometry(const Pivots& pivots, const Dir& direction) const;

  // The bends nearest to the axis on both sides: one that joins the two plates, or one of each.
  // [AngleRulesConnectors.cpp]
  struct BendAtAxis {
    int connector = 0;
    double distance = -1;
  };
  std::pair<BendAtAxis, BendAtAxis> DetermineConnectorsToFixForPlanarAngleRelation(const Relation& relation) const;
  std::pair<int, int> GetSupportsOfEnd(const Relation& relation, int end) const;
  int FindInnerBendFace(int connector) const;  // 0 unless there are two
  bool IsTurnedAbout(int connector, int bendFace) const;
  BendAtAxis FindNearestBend(int plate, const Axis& axis) const;

  // Where an end turns, and the rule that holds it there.
  struct RotationPoint {
    Vec position;
    Instance* instance = nullptr;
    int rulePosition = -1;
  };
  std::vector<RotationPoint> rotationPoints_;
};

}  // namespace VOVERAD019
