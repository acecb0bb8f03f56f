#pragma once

#include <map>
#include <vector>

#include "common/CopyOnWrite.h"
#include "interaction/base/RollableEntity.h"

namespace VOVERAD019 {

class Instance;
class Interaction;
class MappingData;
class Reference;
class Relation;
class TagManager;

// An object that the host can name. It has a tag, which is a kernel application item holding its address, and
// an id, which is unique in its interaction, is never given again and survives saving.
// Ends only through Destroy. A copy made for undo has neither tag nor interaction and reports nothing.
class TaggedEntity : public RollableEntity {
 public:
  enum CompareMode : int {
    CompareTypeAndId,
    CompareTypeOnly,  // other values compare the type alone too; classes read them further
  };

  ~TaggedEntity() override;

  const TaggedEntity* AsTaggedEntity() const final { return this; }

  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;

  // Takes the object out of its interaction. Undo can bring it back, under the same tag, as long as the log holds
  // it. Classes first destroy or unlink what they own, then call this one.
  virtual void Destroy();
  // Option objects drop what an update has removed from the model.
  virtual void AfterSolverOperation();
  virtual Interaction* GetInteraction() const;
  // Negative, 0 when equal, or positive; 1 against null.
  virtual int Compare(const TaggedEntity* other, CompareMode mode);
  // Names the alternate bodies' entities from now on.
  virtual void SwapToAlternate();

  // Identity.
  int GetTag() const { return tag_; }
  void SetTag(int tag);  // only the first tag counts
  void DeleteTag();
  QOR::ObjectType GetType() const { return type_; }
  int GetId() const { return id_; }
  void SetId(int id);  // undone only when reported before
  QOR::Version GetVersion() const;

  // Reports to the interaction. Modified is reported before the first field changes.
  void NotifyCreated();
  void NotifyModified();
  virtual void RegisterWithInteraction();

  // Look-ups among the objects of the same interaction; null without one.
  TaggedEntity* FindTaggedEntityFromTag(int tag) const;
  Reference* FindReferenceFromTag(int tag) const;
  Relation* FindRelationFromTag(int tag) const;
  MappingData* FindMappingDataFromTag(int tag) const;

  // The memo of comparisons: one result for each pair, kept by either of the two.
  bool CompareGetObjectDifference(const TaggedEntity* other, int& result) const;
  void CompareSetObjectDifference(const TaggedEntity* other, int result);
  static void CompareClearObjectDifferenceMaps(const std::vector<TaggedEntity*>& objects);

 protected:
  TaggedEntity(Interaction* interaction, QOR::ObjectType type);

  void SetType(QOR::ObjectType type) { type_ = type; }

 private:
  const TagManager* Neighbours() const;

  int tag_ = 0;
  Interaction* interaction_;
  QOR::ObjectType type_;
  int id_ = 0;
  CopyOnWrite<std::map<int, int>> differences_;  // by the other object's tag
};

}  // namespace VOVERAD019
