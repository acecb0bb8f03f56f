#pragma once

#include <functional>

namespace VOVERAD019 {

class Interaction;

// The marks of one edit, and the only ways back within it. A way back takes along all that was made, staged and told
// since; what the host has chosen stays. Answers are false when the kernel refuses, and then nothing has changed.
class EditMarks {
 public:
  // Where the last step has left the model.
  enum class Model { AtStart, Changed, Unfinished };

  explicit EditMarks(Interaction& interaction) : interaction_(interaction) {}
  EditMarks(const EditMarks&) = delete;
  EditMarks& operator=(const EditMarks&) = delete;

  // The way of an edit. A configure takes the place of an older one.
  [[nodiscard]] bool BeginConfigure();
  [[nodiscard]] bool BeginRemoval();  // features leave the model for the time of the edit
  [[nodiscard]] bool BeginSteps();
  [[nodiscard]] bool BeginStepsAnew();  // from the model as it has been repaired
  [[nodiscard]] bool BeginSnap();
  [[nodiscard]] bool EndRemoval();  // brings the features back
  void EndSnap();
  void EndSteps();  // forgets all but the configure
  // Keeps what the last step has changed. Without a change the model is as before the edit.
  [[nodiscard]] bool End();

  // Ways back. What the last solve tells outlives them; only a new step begins without it.
  [[nodiscard]] bool ReturnToSteps(bool isNewStep = false);
  [[nodiscard]] bool ReturnFromSnap();       // to the update before it, if its mark is still there
  [[nodiscard]] bool ReturnBeforeRemoval();  // or to the steps, when all features are there
  [[nodiscard]] bool ReturnToStart();
  [[nodiscard]] bool ReturnToConfigure();  // and forgets it
  // Shows the model as it was before features left, and comes back.
  [[nodiscard]] bool LookBeforeRemoval(const std::function<void()>& look);

  void SetModel(Model model) { model_ = model; }
  // References that a replacement made the model forget in its configure come back when nothing is replaced.
  void SetHasForgotten() { hasForgotten_ = true; }

  bool HasConfigure() const { return configure_ != 0; }
  bool HasSnap() const;
  bool HasBegunSteps() const { return steps_ != 0; }
  int GetSteps() const { return steps_; }
  bool IsReturning() const { return isReturning_; }

 private:
  friend class Trial;

  [[nodiscard]] bool Begin(int& mark);
  [[nodiscard]] bool ReturnTo(int mark, bool keepsSolution = true);
  void Forget(int& mark);
  void TakeOverCall();  // of the host: from here on it goes back by these marks

  Interaction& interaction_;
  int configure_ = 0;
  int removal_ = 0;  // only when features have left
  int steps_ = 0;    // where every update starts from
  int snap_ = 0;
  Model model_ = Model::AtStart;
  bool hasForgotten_ = false;
  bool isReturning_ = false;
};

// A question that changes the model to find its answer. The model is as before when it ends.
class Trial {
 public:
  explicit Trial(EditMarks& marks);
  ~Trial();
  Trial(const Trial&) = delete;
  Trial& operator=(const Trial&) = delete;

  bool HasBegun() const { return hasBegun_; }  // else nothing may be tried
  [[nodiscard]] bool End();                    // false when the model could not come back

 private:
  EditMarks& marks_;
  int mark_ = 0;
  bool hasBegun_;
};

}  // namespace VOVERAD019
