/*
 * Reads from the found data where a member is relaxed, and asks the manager what is unsupported.
 * The first two methods pick from the relaxedIn_ records those of one kind of object, relations or
 * equivalence classes, and skip the rest. The third tells the same two kinds apart, since a
 * relation goes as a whole but a class can lose single members.
 */
#include "testers/FoundDataManagerTester.h"

#include "interaction/base/ObjectCast.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

std::vector<Relation*> FoundDataManagerTester::TestGetRelaxedRelations(const FoundDataMember& member) {
  std::vector<Relation*> relations;
  for (const FoundData* const data : member.relaxedIn_) {
    if (auto* const relation = ObjectCast<Relation>(data->GetQORObject())) relations.push_back(relation);
  }
  return relations;
}

std::set<QOR::EquivalenceClassType> FoundDataManagerTester::TestGetEquivalenceClassTypeSet(
    const FoundDataMember& member) {
  // Being a set, it names a type once, however many classes of that type there are.
  std::set<QOR::EquivalenceClassType> types;
  for (const FoundData* const data : member.relaxedIn_) {
    const auto* const shared = ObjectCast<EquivalenceClass>(data->GetQORObject());
    if (shared) types.insert(shared->GetClassType());
  }
  return types;
}

bool FoundDataManagerTester::TestIdentifyRelaxableObjectOrMembers(const FoundDataManager& manager, Object* object,
                                                                  bool& relaxWhole, std::vector<Object*>& members) {
  relaxWhole = false;
  members.clear();
  if (const auto* const relation = ObjectCast<Relation>(object)) {
    relaxWhole = manager.IsUnsupported(*relation);
  } else if (const auto* const shared = ObjectCast<EquivalenceClass>(object)) {
    members = manager.FindUnsupportedMembers(*shared);
    // With 2 of 3 members unsupported, relaxWhole stays false and members holds the two; with all
    // 3 it turns true and members still lists them. The check for empty keeps a class without
    // members from counting as a whole.
    relaxWhole = !members.empty() && members.size() == shared->GetMembers().size();
  }
  return relaxWhole || !members.empty();
}

}  // namespace VOVERAD019
