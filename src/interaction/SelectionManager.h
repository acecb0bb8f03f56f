#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "host/Names.h"
#include "interaction/base/RefDefPair.h"
#include "interaction/base/RollableEntity.h"
#include "interaction/base/SharedList.h"

namespace VOVERAD019 {

class Interaction;
class Reference;
class SnapshotXMLIO;

// What the host has selected, in order. Operations work with the filtered selection: without boundary blends when the
// options ask for it, and with proxies in place of owned geometry.
class SelectionManager {
 public:
  void Initialise(Interaction* interaction);

  // The selection. Refused with 158 after a preview configure that failed, and 14 for what does not fit together.
  bool AddSelectedReference(Reference* reference, QOR::ResultType* result = nullptr);
  void RemoveSelectedReference(Reference* reference, QOR::ResultType* result = nullptr);
  void ForgetReference(Reference* reference);  // it is being destroyed
  void ClearSelections(QOR::ResultType* result = nullptr);
  bool CanChangeSelection(Reference* reference, QOR::ResultType* result = nullptr) const;
  SharedList<Reference*> GetSelectedReferences() const { return selected_; }
  bool IsSelectionEmpty() const { return selected_.empty(); }
  bool IsReferenceSelected(Reference* reference) const;
  bool IsEntitySelected(int entity) const;

  // The filtered selection, computed when it is first needed.
  SharedList<Reference*> GetFilteredSelectedReferences();
  SharedList<RefDefPair> GetAdditionalRDPsToBeIncludedInSelection() const { return additionalPairs_; }
  bool IsEntityInFilteredSelection(int entity);
  void ClearFilteredSelectedReferences();

  bool SnapshotIO(SnapshotXMLIO& io);
  bool Compare(const SelectionManager* other, int mode) const;  // and reports what differs

  void TestAddFilteredSelectedReference(Reference* reference) { filtered_.push_back(reference); }
  void TestFilterSelectedReferences() { FilterSelectedReferences(); }
  bool TestIsFilterSelectedReferencesEmpty() const { return filtered_.empty(); }

 private:
  bool BelongsToPreview(const Reference& reference) const;

  using Faces = std::set<int>;

  // What the filter has asked the model so far.
  struct FilterCache {
    std::map<int, bool> considered;
    std::map<int, bool> isBlend;
    std::map<int, std::vector<std::vector<int>>> underSides;
    std::map<int, std::vector<int>> unders;
    std::map<int, std::vector<int>> dependents;
  };

  // The filter. [SelectionFilter.cpp]
  void FilterSelectedReferences();
  void FilterSelectedBoundaryBlends();
  void SplitSelectedBlends(const Faces& faces, Faces& blends, Faces& kept);
  void SplitDependentBlends(const Faces& blends, Faces& dependent, Faces& kept);
  void KeepDependentBlends(const Faces& blends, const Faces& selected, Faces& kept);
  bool IsDependentBlendKept(int blend, const Faces& selected);
  void KeepResolvedBlends(Faces& blends, Faces& kept);
  void CollectUnderFacesOfIgnoredBlends(const std::vector<int>& droppedPositions);
  bool IsBlendFace(int face);
  const std::vector<std::vector<int>>& GetBlendUnderSides(int face);
  const std::vector<int>& GetBlendUnders(int face);
  const std::vector<int>& GetDependentBlends(int face);

  Interaction* interaction_ = nullptr;
  SharedList<Reference*> filtered_;               // empty: not computed
  SharedList<Reference*> selected_;               // without duplicates
  SharedOrder<Reference*, CreatedBefore> known_;  // the same, to find one among thousands
  SharedList<RefDefPair> additionalPairs_;
  std::shared_ptr<FilterCache> cache_;  // null outside a run of the filter
};

}  // namespace VOVERAD019
