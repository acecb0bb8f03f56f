#pragma once

#include <set>
#include <vector>

#include "common/TagSet.h"
#include "host/Names.h"
#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class EquivalenceClass;
class Object;
class Reference;

// Where a walk goes from a class.
class ECWalkerNextStep {
 public:
  virtual ~ECWalkerNextStep() = default;
  virtual std::vector<EquivalenceClass*> NextECs(const EquivalenceClass& from) const = 0;
};

// What a walk takes along from each class.
class ECWalkerDataCollector {
 public:
  virtual ~ECWalkerDataCollector() = default;
  virtual void GatherData(EquivalenceClass& visited) = 0;
};

// Walks over equivalence classes, depth first. It visits none twice, in later walks neither.
class ECWalker {
 public:
  using Classes = TagSet;

  // Walkers that share what they have visited are one to that.
  ECWalker(const ECWalkerNextStep& nextStep, ECWalkerDataCollector& collector, Classes* visited = nullptr)
      : nextStep_(nextStep), collector_(collector), visited_(visited ? *visited : ownVisited_) {}
  ECWalker(const ECWalker&) = delete;
  ECWalker& operator=(const ECWalker&) = delete;
  void Walk(EquivalenceClass* from);

 private:
  const ECWalkerNextStep& nextStep_;
  ECWalkerDataCollector& collector_;
  Classes ownVisited_;
  Classes& visited_;
};

// Next steps. What a class sees in an instance lies in another part: no walk goes there, but the way up comes from it.

class ECWalkerDownwards : public ECWalkerNextStep {
 public:
  std::vector<EquivalenceClass*> NextECs(const EquivalenceClass& from) const override;
};

class ECWalkerUpwards : public ECWalkerNextStep {
 public:
  std::vector<EquivalenceClass*> NextECs(const EquivalenceClass& from) const override;
};

// Up, then down, to classes of the types to keep.
class ECWalkerFilteredNeighbours : public ECWalkerNextStep {
 public:
  void KeepECType(QOR::EquivalenceClassType type) { kept_.insert(type); }
  std::vector<EquivalenceClass*> NextECs(const EquivalenceClass& from) const override;

 private:
  std::set<QOR::EquivalenceClassType> kept_;
};

// Collectors.

class ECWalkerECCollector : public ECWalkerDataCollector {
 public:
  void GatherData(EquivalenceClass& visited) override { classes_.push_back(&visited); }
  const std::vector<EquivalenceClass*>& GetUsingECs() const { return classes_; }

 private:
  std::vector<EquivalenceClass*> classes_;
};

class ECWalkerMemberCollector : public ECWalkerDataCollector {
 public:
  void GatherData(EquivalenceClass& visited) override;
  const std::vector<Object*>& GetMembers() const { return members_; }

 private:
  std::vector<Object*> members_;
};

// Members, and the heads behind them. Those seen in an instance have no reference of their own, only a pair.
class ECWalkerReferencesCollector : public ECWalkerDataCollector {
 public:
  explicit ECWalkerReferencesCollector(bool includeHeads = true, bool includeMembers = true)
      : includeHeads_(includeHeads), includeMembers_(includeMembers) {}
  void GatherData(EquivalenceClass& visited) override;
  const std::vector<Reference*>& GetReferences() const { return references_; }
  const std::vector<RefDefPair>& GetRDPs() const { return pairs_; }

 private:
  void Add(Reference& reference);

  const bool includeHeads_, includeMembers_;
  std::vector<Reference*> references_;
  std::vector<RefDefPair> pairs_;
};

}  // namespace VOVERAD019
