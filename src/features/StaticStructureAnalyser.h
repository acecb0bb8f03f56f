#pragma once

#include <vector>

namespace VOVERAD019 {

class Interaction;
class Object;
class StructureObject;

// Which mirrors belong to a structure.
enum class StructureAnalysisType : int { PersistentMirrors, CreatedMirrors, AllMirrors };

// The structure that holds an object, as it is when this is made: all that hangs together through mirrors.
class StaticStructureAnalyser {
 public:
  StaticStructureAnalyser(Object& object, StructureAnalysisType type, Interaction& interaction);
  ~StaticStructureAnalyser();

  const std::vector<Object*>& GetAllMembersOfStructure() const;
  // Those that hold the object and are held by none.
  void GetTopLevelParentsOfObject(Object& object, std::vector<StructureObject*>& parents) const;
  StructureObject* GetTopLevelParentOfStructureWithLowestID() const;  // null when there is none
};

}  // namespace VOVERAD019
