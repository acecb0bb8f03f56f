#pragma once

#include <cstdint>
#include <functional>
#include <set>
#include <string>
#include <vector>

#include "common/CopyOnWrite.h"
#include "interaction/base/TaggedEntity.h"

namespace VOVERAD019 {

class FoundData;
class ReferenceBase;

// An object with notes of the application on it, which mean nothing to us. It may name others, and those that are named
// know it as a user: they tell it when they go.
class Object : public TaggedEntity {
 public:
  ~Object() override;

  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void ReassignFrom(const RollableEntity& copy) override;  // records of a configure end by themselves
  void Destroy() override;
  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  void RegisterWithInteraction() override;

  // The one place where a class says which of its fields name others: it asks of each object, and forgets those for
  // which the answer is yes. All below follows from it. [NamedObjects.h]
  using IsForgotten = std::function<bool(Object*)>;
  virtual void ForgetObjects(const IsForgotten& isForgotten);
  std::vector<Object*> GetNamedObjects() const;  // each once
  bool NamesLiveObjects() const;                 // alone, and references among them know it
  void Forget(Object* object);                   // it is about to go
  virtual void RemoveReference(ReferenceBase* reference);
  virtual void UseNamedObjects();  // they know it from then on, as from when it is registered

  // Free geometry that was made for it alone, and goes with it.
  virtual std::vector<int> GetOwnGeometry() const { return {}; }

  // For objects that can be named. One that was added twice is a user twice, until it was removed twice.
  virtual void AddUsingObject(Object*) {}
  virtual void RemoveUsingObject(Object*) {}

  // What a configure has recorded of it; null for none.
  FoundData* GetFoundData() const { return foundData_; }
  void SetFoundData(FoundData* data);

  const char* GetApplicationString() const;  // null when empty
  void SetApplicationString(const char* text);
  std::uint64_t GetApplicationData() const { return notes_->data; }
  void SetApplicationData(std::uint64_t data);
  const std::set<int>& GetApplicationProperties() const { return notes_->properties; }
  bool HasApplicationProperty(int property) const { return notes_->properties.contains(property); }
  void SetApplicationProperty(int property);
  void RemoveApplicationProperty(int property);

 protected:
  Object(Interaction* interaction, QOR::ObjectType type);

  // Changes what is named: reports it, and tells those who come and go.
  void Change(const std::function<void()>& edit);

 private:
  struct Notes {
    std::uint64_t data = 0;  // not saved to files
    std::string text;
    std::set<int> properties;  // values of QOR::ApplicationProperty, others as they come
  };

  CopyOnWrite<Notes> notes_;  // most have none
  FoundData* foundData_ = nullptr;
};

}  // namespace VOVERAD019
