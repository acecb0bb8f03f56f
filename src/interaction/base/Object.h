#pragma once

#include <cstdint>
#include <set>
#include <string>

#include "interaction/base/TaggedEntity.h"

namespace VOVERAD019 {

class ReferenceBase;

// An object with notes of the application on it, which mean nothing to us.
class Object : public TaggedEntity {
 public:
  ~Object() override;

  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  // The reference is about to go: the object must not use it any longer.
  virtual void RemoveReference(ReferenceBase* reference);

  const char* GetApplicationString() const;  // null when empty
  void SetApplicationString(const char* text);
  std::uint64_t GetApplicationData() const { return notes_.data; }
  void SetApplicationData(std::uint64_t data);
  const std::set<int>& GetApplicationProperties() const { return notes_.properties; }
  bool HasApplicationProperty(int property) const { return notes_.properties.contains(property); }
  void SetApplicationProperty(int property);
  void RemoveApplicationProperty(int property);

 protected:
  Object(Interaction* interaction, QOR::ObjectType type);

  // For CheckValidity: a used object is missing or a live reference of the same interaction.
  bool CheckValidityOfUsedObject(TaggedEntity* used, std::vector<TaggedEntity*>& invalid,
                                 std::vector<QOR::InvalidityType>& types);

 private:
  struct Notes {
    std::uint64_t data = 0;  // not saved to files
    std::string text;
    std::set<int> properties;  // values of QOR::ApplicationProperty, others as they come
  };

  Notes notes_;
};

}  // namespace VOVERAD019
