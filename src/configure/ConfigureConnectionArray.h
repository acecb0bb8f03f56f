#pragma once

#include <set>

namespace VOVERAD019 {

class EquivalenceClass;
class Relation;

// A tie that a configure has found between entities.
class ConfigureConnection {
 public:
  enum class Purity : int { Pure };

  Purity GetPurity() const;
  bool IsConnectedToAConfiguredEntity() const;
};

class ConfigureConnectionArray {
 public:
  // The tie that stands in for the object; null when there is none.
  const ConfigureConnection* GetConfigureConnectionRepresentingOffsetRelation(const Relation* relation) const;
  const ConfigureConnection* GetConfigureConnectionRepresentingIdenticalEquivalentClass(
      const EquivalenceClass* equivalenceClass) const;

  // Without those that any impure tie holds.
  std::set<int> GetAllPureEntities() const;
};

}  // namespace VOVERAD019
