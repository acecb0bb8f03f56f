#pragma once

#include "solver/dimsys/Node.h"

namespace VOVERAD019 {

class GeometryBase;
class LoopNode;

// One edge of a loop, known to its geometry.
class LoopEdgeNode : public Node {
 public:
  static LoopEdgeNode* Create(DimSys& dimSys, GeometryBase* edge, GeometryBase* start, GeometryBase* end, bool sense,
                              DimSysLoopEdgeType type);
  // An edge that closes on itself.
  static LoopEdgeNode* Create(DimSys& dimSys, GeometryBase* edge);
  ~LoopEdgeNode() override;

  DimSysNodeType GetDimSysNodeType() const override { return DimSysNodeTypeLoopEdge; }
  bool AddToQuaSen() override;  // nothing to add: true

  GeometryBase* GetEdgeGeometry() const { return edge_; }
  GeometryBase* GetStartGeometry() const { return start_; }  // may be null
  GeometryBase* GetEndGeometry() const { return end_; }      // may be null
  bool GetSense() const { return sense_; }
  DimSysLoopEdgeType GetEdgeType() const { return type_; }

  DimSysLoopCapType GetCapType() const { return capType_; }
  void SetCapType(DimSysLoopCapType type) { capType_ = type; }
  DimSysLoopEdgeEndConstrainMode GetStartConstrainMode() const { return startMode_; }
  void SetStartConstrainMode(DimSysLoopEdgeEndConstrainMode mode) { startMode_ = mode; }
  DimSysLoopEdgeEndConstrainMode GetEndConstrainMode() const { return endMode_; }
  void SetEndConstrainMode(DimSysLoopEdgeEndConstrainMode mode) { endMode_ = mode; }

  // Null and -1 until the loop is made.
  LoopNode* GetLoop() const { return loop_; }
  int GetIndex() const { return index_; }
  void SetLoop(LoopNode* loop, int index) {
    loop_ = loop;
    index_ = index;
  }

 private:
  LoopEdgeNode(DimSys& dimSys, GeometryBase* edge, GeometryBase* start, GeometryBase* end, bool sense,
               DimSysLoopEdgeType type);

  GeometryBase* edge_;
  GeometryBase* start_;
  GeometryBase* end_;
  const bool sense_;  // it runs with the loop
  const DimSysLoopEdgeType type_;
  DimSysLoopCapType capType_{};
  DimSysLoopEdgeEndConstrainMode startMode_{};
  DimSysLoopEdgeEndConstrainMode endMode_{};
  LoopNode* loop_ = nullptr;
  int index_ = -1;
};

}  // namespace VOVERAD019
