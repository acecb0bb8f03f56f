#pragma once

#include <set>

#include "interaction/base/Orderings.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class FoundData;

// One member of found data whose membership can be relaxed by itself: a reference, an equivalence class, or one seen in
// an instance. The member knows its record, which stays when all is applied again.
class FoundDataMember : public SerializableObject {
 public:
  // Null with a code when the object is no member of a class or relation.
  static FoundDataMember* Create(Interaction* interaction, FoundData* parent, Object* member, QOR::FoundDataState state,
                                 QOR::ResultType& result);
  static FoundDataMember* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  ~FoundDataMember() override;

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void Destroy() override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  bool DoIO(SnapshotXMLIO& io) override;

  Object* GetQORObject() const { return object_; }
  void ClearQORObject();  // what it stands for is being destroyed
  void NotifyObjectDestroyed(FoundData* parent);

  QOR::ResultType SetState(FoundData* parent, QOR::FoundDataState state);
  QOR::FoundDataState GetState(const FoundData* parent) const;
  QOR::FoundDataState GetStateForParent(const Object* parent) const;  // a relation or a class

  // The record of a member; null for none.
  static FoundDataMember* Find(const Object* member);

 private:
  friend class FoundDataManagerTester;

  using Parents = std::set<FoundData*, TaggedEntityPtrLessThan>;

  FoundDataMember(Interaction* interaction, Object* object);
  void LinkObject(FoundDataMember* record);
  bool ReadOlderForms(SnapshotXMLIO& io);
  void RelaxIn(FoundData* parent);

  Object* object_;
  Parents relaxedIn_;
};

}  // namespace VOVERAD019
