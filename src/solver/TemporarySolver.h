#pragma once

#include <map>
#include <optional>

#include "solver/Solver.h"

namespace VOVERAD019 {

class WrapCut;
struct HelpData;

// A constraint model for one question outside an edit, made on the stack. Nothing of it reaches the model.
class TemporarySolver : public Solver {
 public:
  TemporarySolver(Interaction* interaction, int behaviourVersion);
  ~TemporarySolver() override;

  bool IsTemporarySolver() const override { return true; }
  Vec FindMiddle(int entity) const;  // where it lies on its surface or curve

  // Whether a curve can be made; only then, the result says whether it meets its own conditions. [BcurveConditions.cpp]
  bool ValidateBcurveData(const BcurveDef& definition, QOR::ResultType& result);

  // Whether a relation or an equivalence class can be built; only then, whether it holds. The result may be left out.
  bool IsValidAndSatisfied(Object& object, bool& isSatisfied, QOR::ResultType* result);
  // The same for what an update has moved, which asks for no more than that; nothing when it cannot be told. The
  // relation by itself, at a value that it is to get; members of a class with each other.
  std::optional<bool> IsSatisfiedAt(Relation& relation, double value);
  // The same without a model, of a height between parallel planes. Thousands are asked about at once.
  static std::optional<bool> IsHeightSatisfiedAt(const Relation& relation, double value);
  std::optional<bool> AreMembersAlike(EquivalenceClass& equivalenceClass, const std::vector<Object*>& members);
  bool LoopEvaluateAtParam(Loop* loop, double parameter, int derivatives, std::vector<Vec>& values);
  bool LoopGetParamForPosition(Loop* loop, const Vec& position, double& parameter);

 private:
  std::optional<bool> AreAllSatisfied();
  bool AddForCheck(Relation& relation, QOR::ResultType& result);
  bool AddAlone(Relation& relation, double value, QOR::ResultType& result);
  bool AddLoopOffsetForCheck(const Relation& relation, double value);
  bool AddEquivalenceClassWithMembers(EquivalenceClass& equivalenceClass, QOR::ResultType& result);
  QOR::ResultType AddWrapCutWithPlates(WrapCut& wrapCut);

  bool isPlaceFree_ = false;  // what is measured comes out the same anywhere on its ends
};

}  // namespace VOVERAD019
