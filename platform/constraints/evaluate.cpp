#include <algorithm>

#include "constraints/system.h"

namespace QS3X160000 {
namespace {

// For as long as it lives, callbacks cannot start another evaluation.
class Busy {
 public:
  explicit Busy(bool& isBusy) : isBusy_(isBusy) { isBusy_ = true; }
  ~Busy() { isBusy_ = false; }

 private:
  bool& isBusy_;
};

}  // namespace

void System::MakeDue(Group& group) {
  if (!group.isDue) due_.push_back(&group);
  group.isDue = true;
}

// Dimensions and equations change their values without a word.
void System::AskValues() {
  for (Watch& watch : watches_) {
    double const value = ask.qsn.value_of_d ? ask.qsn.value_of_d(watch.application) : 0;
    bool const isRigid = ask.qsn.rigid_d && ask.qsn.rigid_d(watch.application) != 0;
    if (value == watch.value && isRigid == watch.isRigid) continue;
    watch.dimension->value = watch.value = value;
    watch.dimension->isRigid = watch.isRigid = isRigid;
    MakeDue(*watch.group);
  }
  for (auto const& [equation, group] : equations_) {
    if (auto told = AskNumbers(*equation); told != equation->told) {
      equation->told = std::move(told);
      MakeDue(*group);
    }
  }
}

bool System::StillHolds() const {
  if (!isEvaluated_ || !touched_.empty()) return false;
  return std::ranges::all_of(watches_,
                             [this](Watch const& watch) {
                               return AskValue(*watch.dimension) == watch.value &&
                                      AskRigid(*watch.dimension) == watch.isRigid;
                             }) &&
         std::ranges::all_of(equations_,
                             [this](auto const& watch) { return AskNumbers(*watch.first) == watch.first->told; });
}

void System::Evaluate(bool full) {
  if (isBusy_) return;
  Regroup();
  Busy const busy(isBusy_);
  AskValues();
  ++reading_;
  if (full) {
    for (auto const& group : groups_) MakeDue(*group);
  }
  std::ranges::sort(due_, {}, [](Group const* group) { return group->geometries.front()->id; });

  isEvaluated_ = false;
  for (Group* group : due_) {
    Solve(*group);
    if (group->state == Component::State::Aborted) return;
  }
  isEvaluated_ = true;
  lastKnown_ = lastId_;
  std::erase_if(due_, [](Group* group) { return !(group->isDue = group->hasMoved); });
}

bool System::GoOn(QS3X_QSN3_abort_code code) const {
  return !ask.qsn.abort_check || ask.qsn.abort_check(application_, code) != QS3X_QSN3_abort_response::Stop;
}

void System::Solve(Group& group) {
  Read(group);
  group.state = group.component.Solve([this] { return GoOn(QS3X_QSN3_abort_code::StartingNumericalSolving); });
  group.blame.reset();
  group.freeMotion.clear();
  for (auto* node : group.geometries) {
    node->hasMoved |= group.component.Bodies()[node->body].Moves();
    group.hasMoved |= node->hasMoved;
  }
}

void System::Reset() { isEvaluated_ = isBusy_ = false; }

Body const* System::Motion(QS3X_g_node const* node) const {
  Group const* group = node->group;
  if (!isEvaluated_ || !group || group->state != Component::State::Solved) return nullptr;
  Body const& body = group->component.Bodies()[node->body];
  return body.Moves() ? &body : nullptr;
}

}  // namespace QS3X160000
