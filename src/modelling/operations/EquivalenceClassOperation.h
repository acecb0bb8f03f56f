#pragma once

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class EquivalenceClass;

// Brings the members of a class together.
class EquivalenceClassOperation : public Operation {
 public:
  EquivalenceClassOperation(Interaction* interaction, EquivalenceClass* equivalenceClass);

  QOR::OperationType GetType() const override;
  void GetSeedData(RefDefPairs& seeds) override;
  void SetNodesForBetweenStatusCheck(Solver& solver) override;
  bool AddTiedFaceChanges(FaceChanger& changer) override;
  EquivalenceClass* GetEquivalenceClass() const { return equivalenceClass_; }
  RefDefPairs GetReferences() const;  // all below the class, with the heads of classes

 private:
  EquivalenceClass* const equivalenceClass_;
};

}  // namespace VOVERAD019
