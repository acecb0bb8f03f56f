#pragma once

#include <cstdint>
#include <memory>

#include "interaction/base/Entity.h"

namespace VOVERAD019 {

class RollableEntity;

struct ReleaseReference {
  void operator()(RollableEntity* object) const;
};

// One counted reference on an object, which keeps it alive.
template <class T>
using Counted = std::unique_ptr<T, ReleaseReference>;
using RollableReference = Counted<RollableEntity>;

// An object whose state the undo log can take and put back. It lives as long as somebody holds a reference on
// it; a new object has one, which stands for its place in its interaction and is given up by its owner.
class RollableEntity : public Entity {
 public:
  ~RollableEntity() override;

  int AddReference() { return ++references_; }
  void Release();

  // The undo copy: an object of the same class with this state, known to nobody.
  virtual RollableReference Clone() const = 0;
  // Undo and redo put a state back with this.
  virtual void AssignFrom(const RollableEntity& copy);
  // Puts back the state from before a find.
  virtual void ReassignFrom(const RollableEntity& copy);
  // Both copy the base's fields first, then the own ones; nothing when the other is of another class.
  virtual void CopyStateTo(RollableEntity& target) const = 0;
  virtual void RestoreStateFrom(const RollableEntity& source) = 0;

  // Itself, when the host can name it; null for others.
  virtual const TaggedEntity* AsTaggedEntity() const { return nullptr; }

  // Rises from object to object, so that an order by it is the same in every run.
  std::uint64_t GetCreationNumber() const { return creationNumber_; }

  // The stretch of undo that knows of the latest change already; 0 for none.
  std::uint32_t GetRecordedIn() const { return recordedIn_; }
  void SetRecordedIn(std::uint32_t state) { recordedIn_ = state; }

 protected:
  RollableEntity();

  // For Clone: takes over a new object without interaction and gives it this state.
  RollableReference FillCopy(RollableEntity* detached) const;

 private:
  int references_ = 1;
  std::uint32_t recordedIn_ = 0;
  const std::uint64_t creationNumber_;
};

struct CreatedBefore {
  bool operator()(const RollableEntity* a, const RollableEntity* b) const {
    return a->GetCreationNumber() < b->GetCreationNumber();
  }
};

}  // namespace VOVERAD019
