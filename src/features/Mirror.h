#pragma once

#include "features/StructureObject.h"

namespace VOVERAD019 {

// Objects that mirror each other in a plane.
class Mirror : public StructureObject {
 public:
  ~Mirror() override;

  // The objects of the two sides stand in pairs.
  static Mirror* Create(Interaction* interaction, Reference* plane, const std::vector<Object*>& side1,
                        const std::vector<Object*>& side2, QOR::ResultType& result);

  bool IsPersistent() const override;
  Reference* GetMirrorPlaneReference() const;
  // The pair that an object is in: -1 for none. A place may be empty on either side.
  int GetMirrorSideArrayIndexFromObject(const Object* object) const;
  Reference* GetSide1ReferenceAt(int index) const;
  Reference* GetSide2ReferenceAt(int index) const;

 protected:
  using StructureObject::StructureObject;
};

}  // namespace VOVERAD019
