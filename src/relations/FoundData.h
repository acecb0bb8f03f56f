#pragma once

#include <vector>

#include "features/QOROffsetData.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class ConfigureFoundData;
class FoundDataMember;
enum class ConfigureFoundDataType : int;
enum class FoundCategory;

// One thing that a configure found and that the host may relax: whole, by its value alone, or member by member. An
// object knows its record.
class FoundData : public SerializableObject {
 public:
  // What was found. Each type fills the field that it has.
  struct Content {
    Object* object = nullptr;
    int entity = 0;  // a feature or a blend face
    QOROffsetData offset;
    std::vector<ChamferDataUnit> chamferChain;
    int callbackFeature = 0;  // the complex feature whose callback told of it; 0 for none
  };
  static FoundData* Create(Interaction* interaction, QOR::FoundDataType type, QOR::FoundDataState state,
                           const Content& content, int foundLevel, bool wasFound);
  // Null for what no host may relax.
  static FoundData* CreateFromConfigureFoundData(Interaction* interaction, const ConfigureFoundData& found);
  static FoundData* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  ~FoundData() override;

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void Destroy() override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  bool DoIO(SnapshotXMLIO& io) override;

  QOR::FoundDataType GetFoundDataType() const { return fields_.type; }
  static bool CompareFoundDataTypeToConfigureFoundDataType(QOR::FoundDataType type, ConfigureFoundDataType found);
  Object* GetQORObject() const { return fields_.content.object; }
  void ClearQORObject();  // the object that it records is being destroyed, or has another record
  int GetFoundEntity() const { return fields_.content.entity; }
  const QOROffsetData& GetOffsetData() const { return fields_.content.offset; }
  const std::vector<ChamferDataUnit>& GetChamferChainData() const { return fields_.content.chamferChain; }
  int GetCallbackFeature() const { return fields_.content.callbackFeature; }

  // From the last configure.
  int GetFoundLevel() const { return fields_.foundLevel; }
  void SetFoundLevel(int level);
  bool WasFoundInLastConfigure() const { return wasFound_; }
  void SetFoundInLastConfigure(bool wasFound);
  bool GetIsImpure() const { return fields_.isImpure; }
  void SetIsImpure(bool isImpure);

  // Whether it holds. A class is relaxed when all of its members are, a relation also by the members of its classes.
  QOR::FoundDataState GetState() const;
  QOR::FoundDataState GetStoredState() const { return fields_.state; }
  QOR::ResultType SetState(QOR::FoundDataState state);
  bool IsStateChangeable() const;
  bool CanRelaxValue() const;
  QOR::FoundDataState GetValueState() const { return fields_.valueState; }
  bool GetValueStateSetByApplication() const { return fields_.isValueStateSetByApplication; }
  void SetValueState(QOR::FoundDataState state, bool isSetByApplication);

  // Members whose state is their own. The result says why one has none.
  std::vector<Object*> GetMembers() const;
  QOR::ResultType CheckMember(const Object* member) const;
  QOR::FoundDataState GetMemberState(Object* member) const;
  QOR::ResultType SetMemberState(Object* member, QOR::FoundDataState state);
  const std::vector<FoundDataMember*>& GetFoundDataMembers() const { return fields_.members; }
  void AddMember(FoundDataMember* member);
  void RemoveMember(FoundDataMember* member);
  void SetStateOfDependentVirtualVertices(QOR::FoundDataState state);

  // The order in which an over-defined system is relaxed; -1 for what has no place in it.
  FoundCategory GetCategoryCode() const;
  // References that a relation gives to the construction of features; false for none.
  bool DebugGetReferencesForSharedCPFCheck(std::vector<Reference*>& references) const;

 private:
  struct Fields {
    QOR::FoundDataType type{};
    QOR::FoundDataState state{};
    Content content;
    int foundLevel = 0;
    bool isImpure = true;
    QOR::FoundDataState valueState{};
    bool isValueStateSetByApplication = false;
    std::vector<FoundDataMember*> members;  // in which this is relaxed
  };

  FoundData(Interaction* interaction, const Fields& fields);
  template <class Value>
  void Set(Value& field, const Value& value);
  Object* GetRecordedMember(Object* member) const;

  Fields fields_;
  bool wasFound_ = false;  // undo leaves it
};

}  // namespace VOVERAD019
