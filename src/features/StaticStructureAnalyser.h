#pragma once

namespace VOVERAD019 {

class Object;
class StructureObject;

// Finds its way among structures that are members of others.
class StaticStructureAnalyser {
 public:
  // The structure at the top of those that hold the object, the oldest where there are several.
  static StructureObject* GetTopLevelParentOfStructureWithLowestID(Object* object);
};

}  // namespace VOVERAD019
