#pragma once

#include <type_traits>
#include <vector>

#include "api/ImplementationSupport.h"
#include "host/Interface.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/TagManager.h"
#include "interaction/base/HostArrays.h"

namespace VOVERAD019 {

class OptionsObjectBase;

// 0 without an object.
template <class Pointer>
int TagOf(const Pointer& object) {
  return object ? object->GetTag() : 0;
}

template <class Pointers>
std::vector<int> TagsOf(const Pointers& objects) {
  std::vector<int> tags;
  for (const auto& object : objects) tags.push_back(TagOf(object));
  return tags;
}

// The frame of every call that names an interaction by its handle. It stands for that interaction, null when the host
// named none that lives; the result then says so. What the call changes is tracked until the scope ends.
class EntryScope {
 public:
  EntryScope(const QOR::EntryHandle& handle, QOR::ResultType& result,
             QOR::ResultType withoutInteraction = QOR::ResultTypeFailed);
  explicit EntryScope(const QOR::EntryHandle& handle);  // for entries without a result
  ~EntryScope();
  EntryScope(const EntryScope&) = delete;
  EntryScope& operator=(const EntryScope&) = delete;

  operator Interaction*() const { return interaction_; }
  Interaction* operator->() const { return interaction_; }

  // Every argument that holds tags of kernel entities goes through this, before it is used.
  template <class... Inputs>
  void See(const Inputs&... inputs) const {
    if (!keepsTrackingData_) (ImplementationSupport(interaction_).ProcessInputBrentaTags(inputs), ...);
  }

  // The object with the tag. Null, and the result says why, when there is none or it is of another kind; null also
  // without an interaction.
  template <class T>
  T* Find(int tag, QOR::ResultType unknown = QOR::ResultTypeNotFound,
          QOR::ResultType otherKind = QOR::ResultTypeNotAllowed) const {
    if (!interaction_) return nullptr;
    T* const found = Get<T>(tag);
    if (!found) Refuse(Get<TaggedEntity>(tag) ? otherKind : unknown);
    return found;
  }
  // One for each tag, or false at the first that is not there.
  template <class T>
  bool Find(const QOR::Array<int>& tags, std::vector<T*>& objects) const {
    for (const int tag : tags) {
      objects.push_back(Find<T>(tag));
      if (!objects.back()) return false;
    }
    return true;
  }
  // For creators, which refuse a missing object themselves: null where the tag names no such object.
  template <class T>
  T* Get(int tag) const {
    T* const found = dynamic_cast<T*>(BaseOf(interaction_)->GetTagManager()->FindTaggedEntityFromTag(tag));
    if constexpr (std::is_convertible_v<T*, const OptionsObjectBase*>) given_.push_back(found);
    return found;
  }
  template <class T>
  std::vector<T*> Get(const QOR::Array<int>& tags) const {
    std::vector<T*> objects;
    for (const int tag : tags) objects.push_back(Get<T>(tag));
    return objects;
  }
  // The tag of the object at a place that the host names; 0, with a code, when there is none.
  template <class Pointers>
  int TagAt(const Pointers& objects, int index, QOR::ResultType outside = QOR::ResultTypeFailed) const {
    const bool isInside = index >= 0 && index < static_cast<int>(objects.size());
    if (!isInside) Refuse(outside);
    return isInside ? TagOf(objects[index]) : 0;
  }

  void Refuse(QOR::ResultType code) const {
    if (result_) *result_ = code;
  }
  // Refuses, and is true, while an operation is staged.
  bool IsStaged() const;
  // Refuses, and is true, in a callback of the host: for calls that would take away what another one works with.
  bool IsCalledBack() const;
  // Whether a call at work has such options from the host: they stay as they are until it has answered.
  static bool IsGiven(const OptionsObjectBase& options);

 private:
  void Begin(const QOR::EntryHandle& handle);

  Interaction* const interaction_;
  QOR::ResultType* const result_;
  const bool keepsTrackingData_;
  const std::size_t givenBefore_ = given_.size();
  static inline std::vector<const OptionsObjectBase*> given_;  // to all calls at work, the innermost last
};

// For entries that take the host's interface: null, with a code, when its interaction is gone. Nothing is tracked.
Interaction* FindInteraction(const QOR::Interface& iface, QOR::ResultType& result);

// For entries whose success is written: the frame itself writes failures only.
inline QOR::ResultType& Cleared(QOR::ResultType& result) { return result = QOR::ResultTypeSuccess; }

}  // namespace VOVERAD019
