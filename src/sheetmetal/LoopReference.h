#pragma once

#include <vector>

#include "interaction/base/ReferenceBase.h"

namespace VOVERAD019 {

class Loop;

// Stands for a whole loop where others name an edge. It names no entity of its own.
class LoopReference : public ReferenceBase {
 public:
  ~LoopReference() override;

  // The one reference of the loop, new or existing. Loops are seen in no instance.
  static LoopReference* Create(Interaction* interaction, Loop* loop, Instance* instance, QOR::ResultType* result,
                               bool* alreadyExisted = nullptr);
  static LoopReference* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  bool DoIO(SnapshotXMLIO& io) override;

  int GetEntityTag() const override { return 0; }
  QOR::ReferenceBehaviour GetBehaviour() const override;
  RefDefBehaviourPair GetRefDefBehaviourPair() const override;
  RefDefPair GetRefDefPair() const override { return {}; }
  bool GetIsDangling() const override;  // also when one of the edges is
  Object* GetReferencedObject() const override;
  bool IsFEVGReference() const override { return false; }
  bool IsLoopReference() const override { return true; }
  bool IsEquivalenceClassReference() const override { return false; }

  Loop* GetReferencedLoop() const { return loop_; }
  std::pair<Loop*, Instance*> GetLoopRefDefPair() const { return {loop_, GetInstance()}; }

 private:
  LoopReference(Interaction* interaction, Loop* loop);

  Loop* loop_;
};

}  // namespace VOVERAD019
