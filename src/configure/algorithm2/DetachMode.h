#pragma once

#include <map>
#include <optional>
#include <set>

#include "configure/algorithm2/ConfigureStep.h"
#include "host/Enums.h"
#include "host/Names.h"

namespace VOVERAD019 {

class Relation;
class VirtualVertex;

// Pulls wires off what they meet, in place of an expansion: what is detached follows the drag, and the far end of each
// edge stays.
class DetachMode : public ConfigureStep {
 public:
  explicit DetachMode(ConfigureManager2& manager) : ConfigureStep(manager) {}

  bool IsOn() const;  // and something is staged
  bool AddDetachModeData();

  // Lives as long as a configure, and gives the host back the settings that detaching suspends.
  class SettingsScope {
   public:
    explicit SettingsScope(DetachMode& mode) : mode_(mode) {}
    ~SettingsScope() { mode_.RestoreSettings(); }
    SettingsScope(const SettingsScope&) = delete;
    SettingsScope& operator=(const SettingsScope&) = delete;

   private:
    DetachMode& mode_;
  };

 private:
  friend class ConfigureManager2Tester;

  struct Settings {
    QOR::GeometricFindAlgorithm find;
    QOR::OrthoLockingMode orthoLocking;
  };
  void SuspendSettings();
  void RestoreSettings();

  // What the host wants detached. [DetachModeSelection.cpp]
  struct Selection {
    std::vector<int> vertices;  // at which edges come off
    std::set<int> entities;     // selected edges, and what goes with selected points
    std::vector<Relation*> relations;
    std::set<int> freeCurves;
    std::set<int> offsetBases;  // of detached offset curves, and these
    std::vector<int> offsetCurves;
  };
  bool CollectAndValidateDetachModeData(Selection& selection);
  bool CollectSelected(const RefDefPair& pair, Selection& selection, std::vector<int>& vertices);
  bool CollectSelectedPoint(int point, Selection& selection);
  bool CollectSelectedVertex(int vertex, Selection& selection);
  void AddEdgesThatLeave(const Selection& selection);
  void AddOffsetCurveDetachEntities(int entity, Selection& selection);
  bool GetAndValidateDetachDataForEntity(int entity, std::vector<int>& edges, std::vector<Relation*>& relations);
  bool GetAndValidateDetachDataAtVertex(int vertex, const std::set<int>& detached, std::vector<int>& edges);
  std::vector<Relation*> FindRelationsToCentre(int entity, int curve) const;
  std::vector<Relation*> FindRelationsToBoundary(int entity, int circle) const;
  std::vector<int> GetDetachedEdges(int entity) const;
  bool Refuse(QOR::ResultType result);

  // What holds the far end of a detached edge.
  struct FarEnd {
    int vertex = 0;
    VirtualVertex* virtualVertex = nullptr;
    bool isRigid = false;  // it goes along
  };
  bool AddDetachModeVertexData(int vertex);
  bool AddDetachedEdge(int vertex, int edge);
  bool HoldFarEnd(int edge, FarEnd& end);
  bool HoldByVirtualVertex(int edge, FarEnd& end);
  struct Tangency {
    Relation* relation = nullptr;
    int partner = 0;
  };
  bool FindDetachModeTangentAtEdgeRelation(int edge, int vertex, Tangency& tangency);
  void AddDetachModeOwnedGeometryData(int entity);
  void AddCurvedProfileEdgeDetachData(int vertex, int edge, const FarEnd& end);
  void Tie(int entity, int edge, bool isRigid);
  void Fix(int entity);

  std::optional<Settings> suspended_;
};

}  // namespace VOVERAD019
