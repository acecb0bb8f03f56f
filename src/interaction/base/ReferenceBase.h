#pragma once

#include <list>
#include <vector>

#include "common/CopyOnWrite.h"
#include "interaction/base/RefDefBehaviourPair.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class BendConstruction;
class ControlPoint;
class CoordinateSystem;
class CoplaxisPlane;
class EquivalenceClass;
class FoundDataMember;
class InterpolationPoint;
class Mirror;
class Pattern;
class PlateConstruction;
class QORBody;
class Rule;
class Section;
class VirtualVertex;

// What persistent objects point at. It keeps the list of the objects that use it, so that they can be asked for and
// told when it goes. It owns none of them.
class ReferenceBase : public SerializableObject {
 public:
  ~ReferenceBase() override;

  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  // Only links with objects that have gone back too.
  void ReassignFrom(const RollableEntity& copy) override;
  // For a copy from before a find: takes on what is different between two later states, and nothing that was found.
  void ChangeAlike(const ReferenceBase& before, const ReferenceBase& now);
  void Destroy() override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;

  virtual int GetEntityTag() const = 0;
  virtual QOR::ReferenceBehaviour GetBehaviour() const = 0;
  virtual RefDefBehaviourPair GetRefDefBehaviourPair() const = 0;
  virtual RefDefPair GetRefDefPair() const = 0;
  virtual bool GetIsDangling() const = 0;           // what it names no longer exists
  virtual Object* GetReferencedObject() const = 0;  // for references to objects
  virtual bool IsFEVGReference() const = 0;         // names a face, edge, vertex or geometry
  virtual bool IsLoopReference() const = 0;
  virtual bool IsEquivalenceClassReference() const = 0;

  Instance* GetInstance() const { return instance_; }
  FoundDataMember* GetFoundDataMember() const { return foundDataMember_; }
  void SetFoundDataMember(FoundDataMember* member);

  // The users, in the order of adding; one that was added twice is there twice.
  void AddUsingObject(Object* object) override;
  void RemoveUsingObject(Object* object) override;
  const std::list<Object*>& GetUsingObjects() const { return users_; }
  // Without the relations, of which a reference may have thousands.
  const std::vector<Object*>& GetUsersBesideRelations() const { return usersBesideRelations_; }
  int GetObjectCount() const;
  std::vector<Object*> GetObjects() const;

  // The users of one class.
  int GetRelationCount() const;
  std::vector<Relation*> GetRelations() const;
  std::vector<Relation*> GetRelationsOfType(QOR::RelationType type, bool excludeRelaxed) const;
  std::vector<Relation*> CollectRelationsOfType(QOR::RelationType type) const;
  int GetRuleCount() const;
  std::vector<Rule*> GetRules() const;
  int GetPatternCount() const;
  std::vector<Pattern*> GetUnfilteredFacePatterns() const;
  std::vector<Pattern*> GetFilteredFacePatterns() const;  // without those that ignore this face
  std::vector<EquivalenceClass*> GetEquivalenceClasses() const;
  EquivalenceClass* GetEquivalenceClass(int index) const;
  std::vector<VirtualVertex*> GetVirtualVertices() const;
  std::vector<ControlPoint*> GetControlPoints(std::vector<Reference*>* pointReferences = nullptr) const;
  std::vector<InterpolationPoint*> GetInterpolationPoints(std::vector<Reference*>* pointReferences = nullptr) const;
  std::vector<BendConstruction*> GetBendConstructions() const;
  std::vector<CoordinateSystem*> GetCoordinateSystems() const;
  int GetCoplaxisPlaneCount() const;
  std::vector<CoplaxisPlane*> GetCoplaxisPlanes() const;
  std::vector<Mirror*> GetPersistentMirrors() const;
  std::vector<Mirror*> GetNonPersistentMirrors() const;
  std::vector<PlateConstruction*> GetPlateConstructions() const;
  std::vector<Section*> GetSections() const;

  // What the reference is for.
  bool IsEquivalenceClassHeadReference(EquivalenceClass** equivalenceClass = nullptr) const;
  bool IsCoplaxisPlaneReference(CoplaxisPlane** plane = nullptr) const;
  bool IsVirtualVertexPointReference(std::vector<VirtualVertex*>& vertices) const;
  bool IsPlanarAnglePlaneReference() const;
  bool IsSymmetryPlaneReference() const;
  bool IsGeometricMirrorLineReference(Relation** relation = nullptr, int* index = nullptr) const;
  bool IsGeometrySupported() const;
  bool IsEntityInBody(const QORBody& body) const;

  // Features that use the entity, by the toolkit's identifiers.
  const std::vector<int>& GetUsingFeatures() const { return *usingFeatures_; }
  void SetUsingFeatures(const std::vector<int>& identifiers);

 protected:
  ReferenceBase(Interaction* interaction, QOR::ObjectType type, Instance* instance);

  void CheckInstanceValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types);
  void CheckUsingObjectValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types);
  bool DoIOUsingObjects(Interaction* interaction, SnapshotXMLIO& io);
  void SetInstance(Instance* instance) { instance_ = instance; }  // for readers of files: not undone

 private:
  void TakeFieldsOf(const ReferenceBase& other);
  bool IsThirdInRelationOfType(QOR::RelationType type) const;

  Instance* instance_;  // null: seen in the part itself
  std::list<Object*> users_;
  std::vector<Object*> usersBesideRelations_;  // in the same order
  CopyOnWrite<std::vector<int>> usingFeatures_;
  FoundDataMember* foundDataMember_ = nullptr;
};

}  // namespace VOVERAD019
