#pragma once

#include <optional>
#include <vector>

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class LoopReference;
class Reference;

// A closed or open chain of profile edges, for offsets between whole loops. A cap edge only closes the gap between the
// loop and one that keeps a distance from it. An edge tells for both of its ends how the solver holds them.
class Loop : public SerializableObject {
 public:
  enum class End { Start, End };
  using CapType = QOR::LoopEdgeCapType;
  using ConstrainMode = QOR::LoopEdgeOpenEndConstrainMode;

  ~Loop() override;

  static Loop* Create(Interaction* interaction, const std::vector<Reference*>& edges, QOR::ResultType* result);
  static Loop* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void Destroy() override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  void RemoveReference(ReferenceBase* reference) override;  // offsets go on between the edges that stay
  bool DoIO(SnapshotXMLIO& io) override;
  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  bool CheckWithSolver(std::vector<int>& entities, std::vector<QOR::InvalidityType>& types);  // appends what is not

  std::vector<Reference*> GetReferences() const;    // its edges, in order
  std::vector<Reference*> GetNonCapEdges() const;   // without those that only close it
  int GetIndexOfEdge(const Reference* edge) const;  // -1 for none
  bool HasDanglingEdgeReference() const;

  bool EdgeIsCapEdge(const Reference* edge, CapType* type = nullptr) const;
  void SetEdgeCapType(const Reference* edge, CapType type);
  bool RemoveEdgeCapType(const Reference* edge);  // false when it had none
  // Aligned unless it was set.
  ConstrainMode GetEdgePointConstrainMode(const Reference* edge, End end) const;
  void SetEdgePointConstrainMode(const Reference* edge, End end, ConstrainMode mode);

  // The edges next to a cap edge that are none, the next one first. Empty unless there are two sides.
  std::vector<Reference*> GetNearestNonCapEdges(const Reference* capEdge) const;
  std::vector<Reference*> GetAdjacentCapEdges(const Reference* edge) const;  // the one before it first

  void AddUsingObject(Object* object) override;  // references to the loop alone
  void RemoveUsingObject(Object* object) override;
  const std::vector<LoopReference*>& GetLoopReferences() const { return loopReferences_; }

 private:
  friend class LoopTester;

  struct Edge {
    Edge();

    Reference* reference = nullptr;
    std::optional<CapType> cap;
    ConstrainMode start, end;
  };

  explicit Loop(Interaction* interaction);
  void TakeFieldsOf(const Loop& other);
  bool DoIOEdge(SnapshotXMLIO& io, Edge& edge);

  std::vector<Edge> edges_;
  std::vector<LoopReference*> loopReferences_;
};

}  // namespace VOVERAD019
