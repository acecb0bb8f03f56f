#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// A closed or open chain of profile edges.
class Loop : public SerializableObject {
 public:
  ~Loop() override = default;

  static Loop* Create(Interaction* interaction, const std::vector<Reference*>& edges, QOR::ResultType* result);
  const std::vector<Reference*>& GetReferences() const;  // its edges, in order
  std::vector<Reference*> GetNonCapEdges() const;        // without those that only close it

  // It closes the gap between the loop and one that keeps a distance from it.
  bool EdgeIsCapEdgeInOffsetRelation(int edge) const;

  bool CheckWithSolver(std::vector<int>& entities, std::vector<QOR::InvalidityType>& types);  // appends what is not

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
