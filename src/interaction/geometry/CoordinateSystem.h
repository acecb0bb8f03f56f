#pragma once

#include <array>

#include "adaptors/kernel/QORBody.h"
#include "interaction/base/RefDefPair.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class Dir;
struct AttributeDefinition;
struct Vec;

// A frame that a joint, a rigid feature or a body carries: a point and up to three lines through it, which are free
// geometry of its own. It can tie a second body to its own, directly or by a pair of instances. That of a rigid feature
// is kept on the feature too, and is found there again.
class CoordinateSystem : public SerializableObject {
 public:
  enum class EntityType : int { Joint = 1, RigidFeature, Body };

  ~CoordinateSystem() override;

  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void Destroy() override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  void SwapToAlternate() override;
  std::vector<int> GetOwnGeometry() const override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  bool DoIO(SnapshotXMLIO& io) override;

  // The one that the entity has, or a new one. Null for what cannot carry one.
  static CoordinateSystem* Create(Interaction* interaction, int entity);
  static CoordinateSystem* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);

  // What carries it. Siblings of a rigid feature are one entity. [CoordinateSystem.cpp]
  int GetCoordinateSystemEntity() const;
  void SetCoordinateSystemEntity(int entity);
  // The under is the face that a rigid feature stands on. False when the entity cannot carry a frame any longer.
  bool GetCSysEntityType(EntityType& type, int* relatedUnder = nullptr) const;
  bool GetUpdatedCSysEntityType(EntityType& type, int* relatedUnder = nullptr) const;  // looks at the model again
  bool IsStale() const;  // nothing that defines it is left
  void Unset();          // gives up frame and attribute

  // How the frame may move, and what is tied to it.
  QOR::CoordinateSystemConstrainingType GetConstrainingType() const { return constrainingType_; }
  bool SetConstrainingType(QOR::CoordinateSystemConstrainingType type);
  QORBody GetBody() const;
  QORBody GetAuxiliaryBody() const;
  bool SetAuxiliaryBody(int body);  // 0 for none
  void GetAuxiliaryBodyInstance(Instance*& auxiliary, Instance*& own) const;
  bool SetAuxiliaryBodyInstance(Instance* auxiliary, Instance* own);  // both or none
  void RemoveInstance(Instance* instance);

  // The frame. [CoordinateSystemFrame.cpp]
  Reference* GetOrigin() const { return origin_; }
  Reference* GetXAxis() const { return axes_[0]; }
  Reference* GetYAxis() const { return axes_[1]; }
  Reference* GetZAxis() const { return axes_[2]; }
  int GetOriginPoint() const;
  bool GetOriginVec(Vec& position) const;
  bool GetAxisDir(int axis, Dir& direction) const;
  bool GetXAxisDir(Dir& direction) const { return GetAxisDir(0, direction); }
  bool GetYAxisDir(Dir& direction) const { return GetAxisDir(1, direction); }
  bool GetZAxisDir(Dir& direction) const { return GetAxisDir(2, direction); }
  // A frame that is there moves as a whole.
  bool SetOrigin(const Vec& position, bool writeAttribute);
  bool ValidateOriginToSet(const Vec& position) const;
  bool ValidateAndSetOrigin(const Vec& position, bool writeAttribute);
  // Needs an origin. The directions given are perpendicular; an axis left out goes.
  bool SetAxisDirections(const Dir* x, const Dir* y, const Dir* z, bool writeAttribute);
  bool SetDirections(const Dir* x, const Dir* y, const Dir* z) { return SetAxisDirections(x, y, z, true); }

  // What belongs to it, appended.
  void AppendReferenceEntities(std::vector<int>& entities) const;
  void AppendReferenceRefDefPairs(std::vector<RefDefPair>& pairs) const;
  void AppendMainBodyRigidTopolsAndGeoms(std::vector<int>& entities) const;  // what moves with the body that carries it
  void AppendAuxiliaryBodyFaces(std::vector<int>& faces) const;
  void AppendAuxiliaryBodyFaceRefDefs(std::vector<RefDefPair>& faces) const;

  // The attribute on a rigid feature. What does not fit the feature is deleted. [CoordinateSystemAttribute.cpp]
  static constexpr const char* GetAttDefName() { return "ZOL/QOR_CSYS"; }
  static constexpr int GetCurrentAttribVersion() { return 2; }
  static void InitialiseAttDefDescription(AttributeDefinition& definition);
  static int FindCSysAttrib(Interaction* interaction, int entity);
  static void CreateEmptyAttributeOnEntity(Interaction* interaction, int entity, int& attribute);
  int GetAttrib() const { return attribute_; }
  void SetAttrib(int attribute);
  void UnsetAttrib();
  void UpdateAttrib();
  void DeleteAttrib();
  bool IsRigidFeatureCSys(bool reclassify) const;
  void WriteKYMData(int version, bool clearTag, bool validate);

  // For the host's test harness.
  void TestCreateEmptyAttribute() { CreateEmptyAttribute(); }
  void TestSetAttrib(int attribute) { attribute_ = attribute; }
  void TestWriteKYMData(int version) { WriteKYMData(version, false, false); }

 private:
  friend class ObjectTester;

  // What the model says of the entity.
  struct Classification {
    bool isKnown = false;
    int entity = 0;  // the master of a feature's siblings
    int relatedUnder = 0;
    EntityType type = EntityType::Joint;
  };

  explicit CoordinateSystem(Interaction* interaction, int entity = 0);

  static Classification Classify(Interaction* interaction, int entity, std::vector<int>* siblings = nullptr);
  void UpdateCSysEntityType() const;
  bool SetBodyFromEntity();
  bool InitialiseFromEntity();
  bool MakeJointFrame();
  void ReadRigidFeatureFrame();
  std::vector<Reference*> GetFrameReferences() const;  // the origin first
  Reference* MakeFrameReference(int geometry);
  bool ReplaceAxis(Reference*& axis, const Vec& origin, const Dir& direction);
  void CreateEmptyAttribute();
  bool DoIOAuxiliaryBody(SnapshotXMLIO& io);
  void TakeFieldsOf(const CoordinateSystem& other);

  int entity_;
  Reference* origin_ = nullptr;
  std::array<Reference*, 3> axes_ = {};  // only with an origin
  int attribute_ = 0;
  QOR::CoordinateSystemConstrainingType constrainingType_{};
  Instance* auxiliaryInstance_ = nullptr;  // either two instances or an auxiliary body
  Instance* ownInstance_ = nullptr;
  QORBody auxiliaryBody_;
  QORBody body_;
  mutable Classification known_;  // asked for anew after an undo
};

}  // namespace VOVERAD019
