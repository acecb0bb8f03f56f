#pragma once

#include <set>
#include <vector>

#include "relations/FoundData.h"
#include "relations/FoundDataManager.h"
#include "relations/FoundDataMember.h"

namespace VOVERAD019 {

// Also of its records and their members.
class FoundDataManagerTester {
 public:
  static QOR::FoundDataState TestGetMemberState(const FoundData& data, Object* member) {
    return data.GetMemberState(member);
  }
  // In which the member is relaxed.
  static std::vector<Relation*> TestGetRelaxedRelations(const FoundDataMember& member);
  static std::set<QOR::EquivalenceClassType> TestGetEquivalenceClassTypeSet(const FoundDataMember& member);

  // The first record of an object, a face or a feature; null for none.
  static FoundData* TestFindFoundDataInMap(const FoundDataManager& manager, int key) {
    const std::vector<FoundData*> records = manager.FindRecords(key);
    return records.empty() ? nullptr : records.front();
  }
  // What the model no longer supports: an object as a whole, or some members of a class. False for neither.
  static bool TestIdentifyRelaxableObjectOrMembers(const FoundDataManager& manager, Object* object, bool& relaxWhole,
                                                   std::vector<Object*>& members);
};

}  // namespace VOVERAD019
