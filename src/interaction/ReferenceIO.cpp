#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/EntityOrderings.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Comparison.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/CoplaxisPlane.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"

// References in snapshots, and their comparison.

namespace VOVERAD019 {

// A file names the entity by its body, its class and its identifier in the body.
struct Reference::EntityInFile {
  int bodyId = 0;
  int bodyIndex = 0;
  int kernelClass = 0;
  int identifier = 0;
};

bool Reference::WriteEntity(SnapshotXMLIO& io) const {
  BXUtils bx;
  EntityInFile file;
  QORBody body = QORBody::QORBodyOfEntity(entity_);
  if (!body.IsNotNull()) body = QORBody::FromTag(entity_);
  if (body.IsValid() && !io.GetBodyIdFromBody(body, file.bodyId, file.bodyIndex)) return false;
  file.kernelClass = bx.EntityAskKernelClass(entity_);
  file.identifier = bx.EntityGetIdentifier(entity_);
  return (file.bodyId == 0 || io.DoIOIDReference("partRef", file.bodyId)) &&
         (file.bodyIndex == 0 || io.DoIO("bodyIndex", file.bodyIndex)) &&
         io.DoIOEntityClass("class", file.kernelClass) &&
         (file.identifier == 0 || io.DoIO("entityID", file.identifier));
}

// Finds the entity alone. The body stays null for a reference to nothing.
bool Reference::ReadEntity(SnapshotXMLIO& io, QORBody& body, bool& isFreeGeometry) {
  EntityInFile file;
  io.DoIOIDReference("partRef", file.bodyId);
  io.DoIO("bodyIndex", file.bodyIndex);
  io.DoIOEntityClass("class", file.kernelClass);
  io.DoIO("entityID", file.identifier);
  if (BXUtils::KernelClassToEntityClass(file.kernelClass) == EntityClass::None) return true;

  if (!GetInstance() || file.bodyId != 0) {
    io.GetBodyFromBodyId(body, file.bodyId, file.bodyIndex, &isFreeGeometry);
  } else if (const std::vector<QORBody>& bodies = GetInstance()->GetQORPart().GetParentBodies(); !bodies.empty()) {
    body = bodies.front();
  }
  if (!body.IsNotNull() && file.bodyId != 0) {
    io.SetError(GetId(), SnapshotXMLErrorCode::MissingBody);
    return false;
  }
  if (!body.IsBody()) {
    if (body.IsValid()) entity_ = body.tag();
    return true;
  }
  if (file.identifier != 0) {
    entity_ = io.FindEntityByIdent(body, file.kernelClass, file.identifier);
  } else if (BXUtils::KernelClassToEntityClass(file.kernelClass) == EntityClass::Body) {
    entity_ = body.tag();
  }
  return file.identifier == 0 || entity_ != 0;
}

bool Reference::DoIOInstanceAndBehaviour(Interaction* interaction, SnapshotXMLIO& io) {
  Instance* instance = GetInstance();
  if ((io.IsReading() || instance) && !io.DoIOReferencePointer(interaction, "instanceRef", instance)) {
    io.SetError(GetId(), SnapshotXMLErrorCode::MissingInstance);
    return false;
  }
  SetInstance(instance);
  return io.DoIOEnum("behavior", behaviour_);
}

bool Reference::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "Reference");
  if (!element || !SerializableObject::DoIO(io) || !DoIOInstanceAndBehaviour(GetInteraction(), io)) return false;
  if (io.IsReading()) {
    if (GetInstance()) GetInstance()->AddReference(this);
    if (!ReadAndAnchor(io)) return false;
  } else if (!WriteEntity(io)) {
    return false;
  }

  std::vector<int> features = GetUsingFeatures();
  if (!io.IsReading() && features.empty()) return true;
  if (io.DoIOIntArray("UsingFeaturesKYMIdentifiers", "KYMId", nullptr, features) && io.IsReading()) {
    SetUsingFeatures(features);
  }
  return true;
}

bool Reference::ReadAndAnchor(SnapshotXMLIO& io) {
  QORBody body;
  bool isFreeGeometry = false;
  if (!ReadEntity(io, body, isFreeGeometry)) return false;
  if (!body.IsBody()) return true;
  if (isFreeGeometry) {
    BXUtils().GeometryRemoveFromPart(body, entity_);
    return true;
  }
  if (entity_ != 0) WriteBrentaData();
  BaseOf(GetInteraction())->EntitySeen(body.tag());
  return true;
}

bool Reference::DoIODetached(Interaction* interaction, SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "Reference");
  if (!element || !SerializableObject::DoIO(io) || !DoIOInstanceAndBehaviour(interaction, io)) return false;
  QORBody body;
  bool isFreeGeometry = false;
  if (!(io.IsReading() ? ReadEntity(io, body, isFreeGeometry) : WriteEntity(io))) return false;
  if (!DoIOUsingObjects(interaction, io)) return false;
  if (!io.IsReading()) return true;

  const auto* const original = io.Find<Reference>(interaction, GetId());
  if (original && original->entity_ == entity_) attribute_ = original->attribute_;
  return true;
}

Reference* Reference::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  if (!io.IsReading()) return nullptr;
  auto* const reference = new Reference(interaction, 0, nullptr, QOR::ReferenceBehaviourModelling);
  if (!reference->DoIO(io)) return nullptr;  // it ends with the interaction
  reference->RegisterWithInteraction();
  return reference;
}

Reference* Reference::CreateDetachedFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  if (!io.IsReading()) return nullptr;
  auto* const reference = new Reference(nullptr, 0, nullptr, QOR::ReferenceBehaviourModelling);
  if (reference->DoIODetached(interaction, io)) return reference;
  reference->Release();
  return nullptr;
}

// Comparison.

namespace {

// Objects that a reference is the head, plane or point of. Nothing when neither reference has one.
std::optional<int> CompareRoles(TaggedEntity* a, TaggedEntity* b) {
  if (!a && !b) return std::nullopt;
  return CompareObjectPointers(a, b, TaggedEntity::CompareTypeOnly);
}

TaggedEntity* VirtualVertexOf(const Reference& reference) {
  std::vector<VirtualVertex*> vertices;
  return reference.IsVirtualVertexPointReference(vertices) ? vertices.front() : nullptr;
}

TaggedEntity* CoplaxisPlaneOf(const Reference& reference) {
  CoplaxisPlane* plane = nullptr;
  return reference.IsCoplaxisPlaneReference(&plane) ? plane : nullptr;
}

TaggedEntity* EquivalenceClassOf(const Reference& reference) {
  EquivalenceClass* equivalenceClass = nullptr;
  return reference.IsEquivalenceClassHeadReference(&equivalenceClass) ? equivalenceClass : nullptr;
}

std::optional<int> CompareWhatTheyAreFor(const Reference& a, const Reference& b) {
  for (const auto roleOf : {VirtualVertexOf, CoplaxisPlaneOf, EquivalenceClassOf}) {
    if (const auto result = CompareRoles(roleOf(a), roleOf(b))) return result;
  }
  Relation *mine = nullptr, *theirs = nullptr;
  int myIndex = 0, theirIndex = 0;
  a.IsGeometricMirrorLineReference(&mine, &myIndex);
  b.IsGeometricMirrorLineReference(&theirs, &theirIndex);
  const auto result = CompareRoles(mine, theirs);
  return result == 0 ? myIndex - theirIndex : result;
}

// The toolkit's identifiers of the features on the entity.
std::vector<int> FeatureIdentifiers(const Reference& reference, QOR::Version version) {
  const int entity = reference.GetEntityTag();
  FeatureMultipleBodyParameters* const parameters =
      BaseOf(reference.GetInteraction())->GetFeatureMultipleBodyParameters(entity);
  KernelTags features;
  if (parameters) KYMUtils::AskTopolFeatures(version, entity, *parameters, features);
  for (int& feature : features) feature = KYMUtils::AskFeatureIdentifier(feature);
  return features;
}

}  // namespace

int Reference::Compare(const TaggedEntity* other, CompareMode mode) {
  if (this == other) return 0;
  int result = SerializableObject::Compare(other, mode);
  const auto* const that = dynamic_cast<const Reference*>(other);
  if (!that || result != 0) return result != 0 ? result : 1;

  result = CompareNumbers(behaviour_, that->behaviour_);
  if (result == 0) result = GetUsingFeatures() != that->GetUsingFeatures();
  if (result == 0) result = CompareObjectPointers(GetInstance(), that->GetInstance(), mode);
  if (result != 0) return result;
  BXUtils bx;
  const EntityClass mine = bx.EntityGetClass(entity_), theirs = bx.EntityGetClass(that->entity_);
  if (mine != theirs) return mine < theirs ? -1 : 1;

  Interaction* const interaction = GetInteraction();
  Interaction* const otherInteraction = that->GetInteraction();
  const bool isSameInteraction = interaction && interaction == otherInteraction;
  if (isSameInteraction && CompareGetObjectDifference(that, result)) return result;
  if (mode == CompareTypeOnly) {
    const Reference *a = this, *b = that;
    if (GetInstance()) {  // the references in the part itself carry the roles
      const bool haveEntities = interaction && otherInteraction && entity_ && that->entity_;
      a = haveEntities ? BaseOf(interaction)->FindInReferenceMap(entity_, nullptr) : nullptr;
      b = haveEntities ? BaseOf(otherInteraction)->FindInReferenceMap(that->entity_, nullptr) : nullptr;
    }
    if (!a != !b) return a ? 1 : -1;
    if (a) {
      if (const auto decided = CompareWhatTheyAreFor(*a, *b)) return *decided;
    }
  }

  result = RefEntityLessThan(mode, isSameInteraction).CompareEntities(entity_, that->entity_);
  if (isSameInteraction) {
    CompareSetObjectDifference(that, result);
  } else if (result != 0 && interaction && otherInteraction) {
    const std::vector<int> features = FeatureIdentifiers(*this, GetVersion());
    if (!features.empty() && features == FeatureIdentifiers(*that, GetVersion())) return 0;
  }
  return result;
}

}  // namespace VOVERAD019
