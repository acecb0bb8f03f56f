#pragma once

#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class Part;

// Wire bodies that are edited as one drawing. The kernel's bodies are not its own.
class WireDrawing : public SerializableObject {
 public:
  ~WireDrawing() override;

  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void Destroy() override;  // with the references into its bodies
  void SwapToAlternate() override;

  const std::vector<QORBody>& GetWireBodies() const { return wireBodies_; }
  Part* GetPart() const { return part_; }
  void AddUsingObject(Object* object) override;  // the part alone
  void RemoveUsingObject(Object* object) override;

 protected:
  using SerializableObject::SerializableObject;

  // For the operations of the same name.
  int CompareBodies(const WireDrawing& other, CompareMode mode) const;
  bool DoIOBodies(SnapshotXMLIO& io);

  std::vector<QORBody> wireBodies_;

 private:
  Part* part_ = nullptr;
};

}  // namespace VOVERAD019
