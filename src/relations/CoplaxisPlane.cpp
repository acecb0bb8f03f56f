/*
 * Makes a plane in the kernel, wraps it in a reference, and keeps the references it was made for;
 * members are attached to the plane reference by coincident relations. Create checks the
 * references before it builds anything. The two finders reach planes at a given place by different
 * paths, through the objects that use a reference or through its relations, and Merge moves
 * relations from one plane to another. The plane reference can become null, so code must test it
 * before reading the plane; its removal also takes the kernel's plane away.
 */
#include "relations/CoplaxisPlane.h"

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/CanonicalPlane.h"
#include "geometry/GeometryUtils.h"
#include "geometry/ValueOrderings.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/NamedObjects.h"
#include "relations/ReferenceAnalyser.h"
#include "relations/Relation.h"

namespace VOVERAD019 {
namespace {

GeometryDefinition ReadPlane(const Reference& reference) {
  const Instance* const instance = reference.GetInstance();
  GeometryDefinition plane;
  // The transform of the reference's instance goes along with the tag, so that the position and
  // axis account for where the instance stands.
  BXUtils().EntityGetGeometryDefinition(reference.GetEntityTag(), plane, XformOf(instance));
  return plane;
}

bool LiesAt(const CoplaxisPlane& plane, const Vec& position, const Dir& direction) {
  // A plane that has lost its reference lies nowhere, so the finders pass over it.
  if (!plane.GetPlaneReference()) return false;
  const GeometryDefinition own = ReadPlane(*plane.GetPlaneReference());
  return ArePlanesCoincident(position, direction, own.position, own.axis);
}

double GetDistanceFromOrigin(const Reference& reference) {
  const GeometryDefinition plane = ReadPlane(reference);
  return MakeCanonicalPlane(plane.position, plane.axis).offset;
}

// Of the first two.
ReferenceBase* GetOtherReference(const Relation& relation, const ReferenceBase* reference) {
  // Any reference that is not the first yields the first, so the caller has to pass one of the
  // two.
  return relation.GetReference(relation.GetReference(0) == reference ? 1 : 0);
}

}  // namespace

CoplaxisPlane::CoplaxisPlane(Interaction* interaction)
    : SerializableObject(interaction, QOR::ObjectTypeCoplaxisPlane) {}

CoplaxisPlane::~CoplaxisPlane() = default;

bool CoplaxisPlane::IsReferenceCombinationValid(Interaction* interaction, const References& references,
                                                QOR::ResultType& result) {
  std::set<const Reference*, TaggedEntityPtrLessThan> seen;
  result = QOR::ResultTypeSuccess;
  for (const Reference* const reference : references) {
    // Null, repeated and dangling references share one code. For the same reference given twice,
    // the second insert fails and ends the check.
    if (!reference || !seen.insert(reference).second || reference->GetIsDangling()) {
      result = QOR::ResultTypeReferenceRepeated;
      return false;
    }
  }
  if (references.empty()) {
    result = QOR::ResultTypeNotFound;
    return false;
  }
  // By now the list is not empty and holds no null. References without any bodies are accepted as
  // well as those within a single part.
  const ReferenceAnalyser analyser(interaction, references);
  if (!analyser.IsSinglePart() && !analyser.HasNoBodies()) result = QOR::ResultTypeReferencesNotInOnePart;
  return result == QOR::ResultTypeSuccess;
}

CoplaxisPlane* CoplaxisPlane::Create(Interaction* interaction, const References& references, const Vec& position,
                                     const Dir& direction, QOR::ResultType& result) {
  if (!IsReferenceCombinationValid(interaction, references, result)) return nullptr;
  // The check above rules out an empty list and null entries, so the first reference can be used
  // directly.
  const Reference& first = *references.front();
  // The parent body is looked up only for a reference without an instance; otherwise an empty body
  // is handed over.
  const QORBody body = first.GetInstance() ? QORBody() : BaseOf(interaction)->EntityGetParentBody(first.GetEntityTag());
  const int entity = BXUtils().GeometryCreate(EntityClass::Plane, BXUtils().EntityGetPartition(first.GetEntityTag()),
                                              &body, &position, &direction);
  if (!entity) {
    result = QOR::ResultTypeFailed;
    return nullptr;
  }
  Reference* const planeReference = Reference::Create(interaction, entity, nullptr, &result);
  if (!planeReference) {
    // Nothing owns the kernel's plane yet, so it would be left behind if it were not deleted here.
    BXUtils().EntityDelete(entity);
    return nullptr;
  }
  auto* const plane = new CoplaxisPlane(interaction);
  plane->NotifyCreated();
  plane->planeReference_ = planeReference;
  plane->directionReferences_ = references;
  // Registration waits until the plane reference and the directions are in place, so the
  // interaction gets a complete object.
  plane->RegisterWithInteraction();
  return plane;
}

std::vector<CoplaxisPlane*> CoplaxisPlane::FindExistingCoplaxisPlanes(const References& references, const Vec& position,
                                                                      const Dir& direction) {
  std::vector<CoplaxisPlane*> found;
  for (const Reference* const reference : references) {
    if (!reference) continue;
    for (Object* const user : reference->GetUsingObjects()) {
      auto* const plane = dynamic_cast<CoplaxisPlane*>(user);
      // One plane may use several of the references, so it is added once only. The cheap tests
      // come before LiesAt, which reads the plane from the kernel.
      if (plane && std::ranges::count(found, plane) == 0 && LiesAt(*plane, position, direction)) found.push_back(plane);
    }
  }
  return found;
}

// Goes from each reference over its coincident relations to the reference at the other end, and
// keeps the planes that this one stands for if they lie at the given place.
std::vector<CoplaxisPlane*> CoplaxisPlane::FindPlanesOfMembers(const References& references, const Vec& position,
                                                               const Dir& direction) {
  std::set<const ReferenceBase*, TaggedEntityPtrLessThan> seen;
  std::vector<CoplaxisPlane*> found;
  for (const Reference* const reference : references) {
    if (!reference) continue;
    for (const Relation* const relation : reference->GetRelations()) {
      if (relation->GetRelationType() != QOR::RelationTypeCoincident) continue;
      const ReferenceBase* const other = GetOtherReference(*relation, reference);
      CoplaxisPlane* plane = nullptr;
      // The other reference is marked as seen before it is tested, so one shared by several
      // members is looked at only once. The plane is used only after IsCoplaxisPlaneReference has
      // returned true.
      if (!other || !seen.insert(other).second || !other->IsCoplaxisPlaneReference(&plane)) continue;
      if (LiesAt(*plane, position, direction)) found.push_back(plane);
    }
  }
  return found;
}

std::vector<ReferenceBase*> CoplaxisPlane::GetMemberReferences() const {
  std::vector<ReferenceBase*> members;
  if (!planeReference_) return members;
  for (const Relation* const relation : planeReference_->GetRelations()) {
    if (relation->GetRelationType() != QOR::RelationTypeCoincident) continue;
    // Nothing is filtered here: an entity with two coincident relations to the plane appears
    // twice.
    members.push_back(GetOtherReference(*relation, planeReference_));
  }
  return members;
}

void CoplaxisPlane::AddDirectionReference(Reference* reference) {
  // Null is ignored but duplicates are not, so a caller that cannot rule them out has to look
  // first, as Merge does.
  if (reference) Change([&] { directionReferences_.push_back(reference); });
}

void CoplaxisPlane::Merge(CoplaxisPlane& other) {
  if (&other == this) return;
  if (planeReference_ && other.planeReference_) {
    // Held by value, since each swap alters which relations belong to the other plane's reference
    // while the loop runs.
    const auto relations = other.planeReference_->GetRelations();
    for (Relation* const relation : relations) relation->SwapReference(other.planeReference_, planeReference_);
  }
  // The other plane keeps its own direction list and its plane reference; what becomes of it
  // afterwards is up to the caller.
  for (Reference* const reference : other.directionReferences_) {
    if (!std::ranges::count(directionReferences_, reference)) AddDirectionReference(reference);
  }
}

bool CoplaxisPlane::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  SerializableObject::CheckValidity(invalid, types);
  if (planeReference_) planeReference_->CheckValidity(invalid, types);
  for (Reference* const reference : directionReferences_) reference->CheckValidity(invalid, types);
  // The answer covers the whole list, so entries that the caller had put there before also make it
  // false.
  return invalid.empty();
}

// The copy has no interaction, and by that RemoveReference knows to leave the kernel alone.
RollableReference CoplaxisPlane::Clone() const { return FillCopy(new CoplaxisPlane(nullptr)); }

void CoplaxisPlane::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<CoplaxisPlane*>(&target)) {
    // Only pointers are copied, so the copy and the original share the same references.
    copy->directionReferences_ = directionReferences_;
    copy->planeReference_ = planeReference_;
  }
}

void CoplaxisPlane::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const CoplaxisPlane*>(&source)) {
    directionReferences_ = copy->directionReferences_;
    planeReference_ = copy->planeReference_;
  }
}

// Planes that were found anew are the same when they lie as far from the origin.
int CoplaxisPlane::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = SerializableObject::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const CoplaxisPlane*>(other);
  if (!that) return 1;
  std::vector<TaggedEntity*> mine(directionReferences_.begin(), directionReferences_.end());
  std::vector<TaggedEntity*> theirs(that->directionReferences_.begin(), that->directionReferences_.end());
  if (const int difference = CompareObjectArrays(mine, theirs, mode)) return difference;
  // Identity decides when only type and id are asked for, or when either plane has gone. Otherwise
  // the distances do: two different references to planes 10 from the origin compare as equal,
  // while 10 and 25 differ.
  if (mode == CompareTypeAndId || !planeReference_ || !that->planeReference_) {
    return CompareObjectPointers(planeReference_, that->planeReference_, mode);
  }
  return CompareLinear(GetDistanceFromOrigin(*planeReference_), GetDistanceFromOrigin(*that->planeReference_));
}

std::vector<int> CoplaxisPlane::GetOwnGeometry() const {
  return planeReference_ ? std::vector{planeReference_->GetEntityTag()} : std::vector<int>();
}

void CoplaxisPlane::ForgetObjects(const IsForgotten& isForgotten) {
  ForgetIn(isForgotten, planeReference_, directionReferences_);
}

void CoplaxisPlane::RemoveReference(ReferenceBase* reference) {
  // Asked before the base call, after which planeReference_ may no longer point to this reference.
  const bool isPlane = reference == planeReference_;
  SerializableObject::RemoveReference(reference);
  // A copy from before a find has no interaction and only forgets the link.
  Interaction* const interaction = GetInteraction();
  if (!isPlane || !interaction) return;
  // The reference is being destroyed. The others, and the plane in the kernel, go with it.
  const int entity = reference->GetEntityTag();
  std::vector<Reference*> others = Reference::FindInteractionReferences(interaction, entity);
  // The reference being removed may be among those found, and must not be destroyed a second time.
  std::erase(others, reference);
  BaseOf(interaction)->DestroyObjects(others);
  // Destroying the other references may already have taken the plane with it, so its tag is
  // checked again before the deletion.
  if (BaseOf(interaction)->GetBXUtils().EntityIsValid(entity)) BaseOf(interaction)->GetBXUtils().EntityDelete(entity);
}

bool CoplaxisPlane::DoIOFields(Interaction* interaction, SnapshotXMLIO& io) {
  // The test of planeReference_ after its own step makes a read fail when no plane came of it,
  // before the directions are tried.
  return SerializableObject::DoIO(io) && io.DoIOReferencePointer(interaction, "planeRef", planeReference_) &&
         planeReference_ && io.DoIOObjects(interaction, "CoplaxisDirectionRef", "referenceRef", directionReferences_);
}

// One whose plane has gone is left out.
bool CoplaxisPlane::DoIO(SnapshotXMLIO& io) {
  if (!io.IsReading() && !planeReference_) return true;
  const SnapshotXMLElementScope element(io, "CoplaxisPlane");
  return element && DoIOFields(GetInteraction(), io);
}

// The interaction is a parameter because the copy read here has none of its own. Unlike DoIO, this
// refuses to read a plane without direction references.
bool CoplaxisPlane::DoIONonPersistent(Interaction* interaction, SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "CoplaxisPlane");
  return element && DoIOFields(interaction, io) && !(io.IsReading() && directionReferences_.empty());
}

CoplaxisPlane* CoplaxisPlane::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new CoplaxisPlane(interaction), io) : nullptr;
}

CoplaxisPlane* CoplaxisPlane::CreateNonPersistentFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  if (!io.IsReading()) return nullptr;
  // The given interaction only serves to read the references; the copy itself is not tied to it. A
  // copy that could not be read is released here, and a good one passes to the caller.
  auto* const copy = new CoplaxisPlane(nullptr);
  if (copy->DoIONonPersistent(interaction, io)) return copy;
  copy->Release();
  return nullptr;
}

}  // namespace VOVERAD019
