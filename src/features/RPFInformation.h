#pragma once

#include <map>
#include <set>

#include "adaptors/kernel/QORBody.h"
#include "interaction/base/Object.h"

namespace VOVERAD019 {

// What the host answers when it is asked for the tool body of a rigid feature. It lives while the host is asked: the
// host fills it through its tag. Each setter answers a code and changes nothing when that is one of a refusal.
class RPFInformation : public Object {
 public:
  // A feature that is replaced may get another number of faces; one that only moves keeps them.
  static RPFInformation* Create(Interaction* interaction, bool mayChangeFaceCount);
  ~RPFInformation() override = default;
  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;

  void SetTargetFeature(int feature);
  int GetTargetLabelCount() const { return static_cast<int>(state_.targetLabels.size()); }

  // A sheet body that holds the same feature, and nothing else.
  QOR::ResultType SetToolBody(const QORBody& tool);
  const QORBody& GetToolBody() const { return state_.toolBody; }

  // Which label of the tool stands for a label of the feature, and which shell of the tool takes its place. The first
  // word on a label holds.
  QOR::ResultType SetTargetToToolLabelRelationship(int targetLabel, int toolLabel, QOR::RPFLabelRelationshipType type);
  const std::map<int, int>& GetTargetToToolLabels() const { return state_.targetToToolLabel; }
  // 0, with NotFound, for a label without one.
  int GetTargetToToolLabelRelationship(int targetLabel, QOR::RPFLabelRelationshipType& type,
                                       QOR::ResultType& result) const;
  void ClearRelationshipData();
  QOR::ResultType SetTargetLabelToolShell(int label, int shell);
  const std::map<int, int>& GetTargetLabelToolShells() const { return state_.targetLabelToolShell; }
  int GetTargetLabelToolShell(int label, QOR::ResultType& result) const;  // 0, with NotFound, for a label without one
  void ClearShellData();
  void Clear();  // forgets the feature, the tool and all that was said of them

  // The feature goes before the change of faces and is made anew after it, even if it could stay.
  void SetForceRemoveRecreate(bool force) { state_.forceRemoveRecreate = force; }
  bool GetForceRemoveRecreate() const { return state_.forceRemoveRecreate; }

 private:
  struct State {
    int targetFeature = 0;
    bool mayChangeFaceCount = false;
    QORBody toolBody;
    std::map<int, int> targetToToolLabel;
    std::map<int, int> targetLabelToolShell;
    std::set<int> targetLabels;
    std::set<int> toolLabels;
    bool forceRemoveRecreate = false;
  };

  RPFInformation(Interaction* interaction, bool mayChangeFaceCount);

  std::set<int> GetLabels(int feature) const;
  QOR::ResultType CheckToolBody(const QORBody& tool, int& toolFeature) const;

  State state_;
};

}  // namespace VOVERAD019
