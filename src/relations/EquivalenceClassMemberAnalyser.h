#pragma once

#include <map>
#include <set>
#include <vector>

#include "geometry/EntityClass.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/QORPart.h"

namespace VOVERAD019 {

class EquivalenceClass;
class Instance;
class Object;
class Reference;

// Judges what may be a member of a class, and answers who is a member of what: classes hold references and classes,
// relations their references.
class EquivalenceClassMemberAnalyser {
 public:
  explicit EquivalenceClassMemberAnalyser(QOR::EquivalenceClassType type) : type_(type) {}  // of a class to be made
  // Of a class that there is. The first member tells what others must be like: to know no more is fast, but leaves
  // members that are in it already to the caller.
  explicit EquivalenceClassMemberAnalyser(const EquivalenceClass& equivalenceClass, bool knowsFirstMemberOnly = false);

  // For members that are in such a class already.
  void SetIgnoreSameTypeParent(bool ignore) { ignoresSameTypeParent_ = ignore; }
  // A class may be seen in an instance. Refused, the result says why and the analyser is as it was; but it knows one
  // that is in such a class already, which a host may let in.
  bool AddMember(Object* member, Instance* instance, QOR::ResultType& result);

  // Also through classes between the two, unless only direct members count.
  static bool IsExistingMembership(const Object* parent, const Object* member, bool isDirectOnly);
  static std::vector<EquivalenceClass*> GetParents(const Object* member);
  static std::vector<EquivalenceClass*> GetAllParents(const Object* member);                        // and theirs
  static EquivalenceClass* FindParentOfType(const Object* member, QOR::EquivalenceClassType type);  // the nearest
  static std::vector<Object*> GetTopLevelParents(Object* member);  // itself when it is in no class
  // As the host names one: an object, or a class and the instance in which it is seen. Null for what cannot be one.
  static Object* FindMemberFromTags(const Interaction& interaction, int member, int instance);

 private:
  using Members = std::set<Object*, TaggedEntityPtrLessThan>;

  QOR::ResultType Judge(Object* member, Instance* instance);
  QOR::ResultType JudgeReference(Reference* reference);
  QOR::ResultType JudgeClass(EquivalenceClass* member, Instance* instance);
  QOR::ResultType JudgePlacedClass(EquivalenceClass* member, Instance* instance);
  bool IsPartFit(const QORPart& part);
  bool IsFirst() const { return !hasHead_ && members_.empty(); }

  QOR::EquivalenceClassType type_;
  std::map<Instance*, Members> members_;  // by where they are seen; null for direct ones
  bool hasHead_ = false;
  bool ignoresSameTypeParent_ = false;
  QORPart part_;
  EntityClass geometry_{};
};

}  // namespace VOVERAD019
