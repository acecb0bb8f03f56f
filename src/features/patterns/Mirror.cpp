/*
 * Holds objects in pairs across a plane: the entries with the same index on the two sides are
 * images of each other, and a null entry is a gap. The sides are the two occurrences of the base
 * class, which copies, restores and forgets them, while the plane is handled here next to each of
 * these steps. Lookups turn a member into its index and then read both sides there. Members may be
 * mirrors themselves, so some questions go down through the nested ones, while others look at
 * direct members only.
 */
#include "features/patterns/Mirror.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/CanonicalPlane.h"
#include "geometry/ValueOrderings.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/base/NamedObjects.h"

namespace VOVERAD019 {
namespace {

// Null for an index outside the side, for a gap and for a member of another kind. The -1 of a
// failed lookup can therefore be passed in as it is.
template <class Kind>
Kind* MemberAt(const Mirror::Side& side, int index) {
  const bool isInside = index >= 0 && index < static_cast<int>(side.size());
  return isInside ? dynamic_cast<Kind*>(side[index]) : nullptr;
}

// The plane is taken with the transform of its instance, so that planes from different instances
// are measured in one space.
double GetDistanceFromOrigin(const Reference& plane) {
  const Instance* const instance = plane.GetInstance();
  GeometryDefinition shape;
  BXUtils().EntityGetGeometryDefinition(plane.GetEntityTag(), shape, XformOf(instance));
  return MakeCanonicalPlane(shape.position, shape.axis).offset;
}

}  // namespace

Mirror::Mirror(Interaction* interaction) : StructureObject(interaction, QOR::ObjectTypeMirror) {
  SetMemberObjectType(MemberObjectType::Mixed);
  // Both sides exist from the start, because other methods use the indices 0 and 1 without asking.
  ChangeOccurrences().resize(2);
}

Mirror::~Mirror() = default;

Mirror* Mirror::Create(Interaction* interaction, Reference* plane, const Side& side1, const Side& side2,
                       QOR::ResultType& result) {
  // On failure nothing has been created or registered yet.
  if (!plane || side1.size() != side2.size()) {
    result = QOR::ResultTypeFailed;
    return nullptr;
  }
  auto* const mirror = new Mirror(interaction);
  mirror->plane_ = plane;
  // Plane and sides are set before the mirror is announced, so that whoever hears of it finds it
  // complete.
  mirror->ChangeOccurrences() = {side1, side2};
  mirror->NotifyCreated();
  mirror->RegisterWithInteraction();
  result = QOR::ResultTypeSuccess;
  return mirror;
}

bool Mirror::AddMirrorObjects(const Side& side1, const Side& side2) {
  if (side1.size() != side2.size()) return true;
  const auto isKnown = [this](const Object* object) { return object && IsMember(object); };
  // One known object turns down the whole addition, since a lookup by object finds only the first
  // index. Gaps may repeat.
  if (std::ranges::any_of(side1, isKnown) || std::ranges::any_of(side2, isKnown)) return false;
  Change([&] {
    Occurrences& sides = ChangeOccurrences();
    sides[0].insert(sides[0].end(), side1.begin(), side1.end());
    sides[1].insert(sides[1].end(), side2.begin(), side2.end());
  });
  return true;
}

RollableReference Mirror::Clone() const { return FillCopy(new Mirror(nullptr)); }

void Mirror::CopyStateTo(RollableEntity& target) const {
  StructureObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<Mirror*>(&target)) copy->plane_ = plane_;
}

void Mirror::RestoreStateFrom(const RollableEntity& source) {
  StructureObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const Mirror*>(&source)) plane_ = copy->plane_;
}

void Mirror::ForgetObjects(const IsForgotten& isForgotten) {
  ForgetIn(isForgotten, plane_);
  StructureObject::ForgetObjects(isForgotten);
}

// Mirrors that were found anew are the same when their planes lie as far from the origin.
int Mirror::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = StructureObject::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const Mirror*>(other);
  if (!that) return 1;
  const Occurrences &mine = GetStructureMembers(), &theirs = that->GetStructureMembers();
  // Only the first sides are compared in length, which is why the loop below checks the index
  // against each side.
  if (mine[0].size() != theirs[0].size()) return mine[0].size() < theirs[0].size() ? -1 : 1;
  for (std::size_t i = 0; i < mine[0].size(); ++i) {
    for (std::size_t side = 0; side < 2; ++side) {
      if (i >= mine[side].size() || i >= theirs[side].size()) continue;
      if (const int difference = CompareObjectPointers(mine[side][i], theirs[side][i], mode)) return difference;
    }
  }
  if (!plane_ || !that->plane_) return CompareObjectPointers(plane_, that->plane_, mode);
  // In this mode different plane ids decide at once, and the geometry is not asked for. Otherwise
  // only the distances count.
  if (mode == CompareTypeAndId && plane_->GetId() != that->plane_->GetId())
    return plane_->GetId() - that->plane_->GetId();
  return CompareLinear(GetDistanceFromOrigin(*plane_), GetDistanceFromOrigin(*that->plane_));
}

bool Mirror::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "Mirror");
  Occurrences& sides = ChangeOccurrences();
  // The order of these calls is the order of the elements in the XML, and the first failure ends
  // the chain. Changing it changes the format.
  if (!element || !StructureObject::DoIO(io) || !io.DoIOReferencePointer(GetInteraction(), "mirrorPlaneRef", plane_) ||
      !io.DoIOTypedObjectReferences(GetInteraction(), "side1References", "referenceRef", sides[0]) ||
      !io.DoIOTypedObjectReferences(GetInteraction(), "side2References", "referenceRef", sides[1])) {
    return false;
  }
  if (!io.IsReading()) return true;
  // What is read could refer to objects of any kind, but the rest of the class counts on
  // references and mirrors. Gaps are allowed.
  const auto isFit = [](const Object* member) { return !member || IsAnyOf<ReferenceBase, Mirror>(member); };
  return std::ranges::all_of(sides[0], isFit) && std::ranges::all_of(sides[1], isFit);
}

Mirror* Mirror::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new Mirror(interaction), io) : nullptr;
}

void Mirror::AppendLeafReferences(std::vector<Reference*>& references, bool withPlanes) const {
  StructureObject::AppendLeafReferences(references, withPlanes);
  if (withPlanes && plane_) references.push_back(plane_);
}

void Mirror::GetAllDirectMembers(std::vector<Object*>& members, bool withPlanes) const {
  // Replaces what the vector held, unlike AppendLeafReferences, which adds to it.
  members = GetSide1Objects();
  members.insert(members.end(), GetSide2Objects().begin(), GetSide2Objects().end());
  if (withPlanes) members.push_back(plane_);
  // Takes out the gaps and also a plane that has been lost.
  std::erase(members, nullptr);
}

// A mirror without an interaction is not persistent; one with an interaction is, unless the
// manager lists it as created.
bool Mirror::IsPersistent() const {
  return GetInteraction() && !BaseOf(GetInteraction())->GetNonPersistentObjectManager().IsCreated(this);
}

// Leads from the space of the plane's own instance to that of the given one, where null stands for
// the space without an instance. If the own instance is moved by 10 along x and the given one by
// 4, the result moves by 6. The mirror must still have its plane.
Xform Mirror::GetPlaneTransform(const Instance* instance) const {
  const Instance* const own = plane_->GetInstance();
  if (own == instance) return {};
  const Xform placed = own ? own->GetXform() : Xform();
  return instance ? Xform(instance->GetXform().Inverse(), placed) : placed;
}

// The index does not tell the side, and the first side is searched first. Null gives -1, or else
// it would match a gap.
int Mirror::GetMirrorSideArrayIndexFromObject(const Object* object) const {
  if (!object) return -1;
  for (const Side& side : GetStructureMembers()) {
    const auto found = std::ranges::find(side, object);
    if (found != side.end()) return static_cast<int>(found - side.begin());
  }
  return -1;
}

Reference* Mirror::GetSide1ReferenceAt(int index) const { return MemberAt<Reference>(GetSide1Objects(), index); }
Reference* Mirror::GetSide2ReferenceAt(int index) const { return MemberAt<Reference>(GetSide2Objects(), index); }
Mirror* Mirror::GetSide1MirrorAt(int index) const { return MemberAt<Mirror>(GetSide1Objects(), index); }
Mirror* Mirror::GetSide2MirrorAt(int index) const { return MemberAt<Mirror>(GetSide2Objects(), index); }

// Sides count from 0 here, though the names of the other getters count from 1. Any other side
// gives null.
Reference* Mirror::GetSideXReferenceAt(unsigned side, int index) const {
  return side == 0 ? GetSide1ReferenceAt(index) : side == 1 ? GetSide2ReferenceAt(index) : nullptr;
}
Mirror* Mirror::GetSideXMirrorAt(unsigned side, int index) const {
  return side == 0 ? GetSide1MirrorAt(index) : side == 1 ? GetSide2MirrorAt(index) : nullptr;
}

// A mirror of plain references has depth 1, and one that holds such a mirror has depth 2. The
// leaves of the first side come before those of the second.
int Mirror::GetLeafReferencesAndDepth(std::vector<Reference*>& leaves) const {
  leaves.clear();
  int depth = 1;
  for (const Side* const side : {&GetSide1Objects(), &GetSide2Objects()}) {
    for (Object* const object : *side) {
      const auto* const nested = dynamic_cast<const Mirror*>(object);
      if (!nested) {
        // A gap is added as null, so callers must expect null leaves.
        leaves.push_back(dynamic_cast<Reference*>(object));
        continue;
      }
      std::vector<Reference*> below;
      depth = std::max(depth, 1 + nested->GetLeafReferencesAndDepth(below));
      leaves.insert(leaves.end(), below.begin(), below.end());
    }
  }
  return depth;
}

int Mirror::GetPairCount() const {
  const std::size_t count = GetSide1Objects().size();
  // Rows with a gap count as pairs too. Sides of different lengths give 0.
  return count == GetSide2Objects().size() ? static_cast<int>(count) : 0;
}

// Looks at direct members only, not into nested mirrors.
bool Mirror::ContainsReferenceToEntity(int entity) const {
  return std::ranges::any_of(GetStructureMembers(), [entity](const Side& side) {
    return std::ranges::any_of(side, [entity](const Object* member) {
      const auto* const reference = dynamic_cast<const Reference*>(member);
      return reference && reference->GetEntityTag() == entity;
    });
  });
}

bool Mirror::GetSymmetryPairForMember(const Reference* member, SymmetryPair& pair, Reference** partner) const {
  const int index = GetMirrorSideArrayIndexFromObject(member);
  Reference *const first = GetSide1ReferenceAt(index), *const second = GetSide2ReferenceAt(index);
  // An unknown member has index -1, which makes both references null and ends here, as does a gap.
  // Neither output has been touched by then.
  if (!MakeSymmetryPair(this, first, second, pair)) return false;
  if (partner) *partner = first == member ? second : first;
  return true;
}

// One that has lost its plane mirrors nothing.
bool Mirror::MakeSymmetryPair(const Mirror* mirror, Reference* a, Reference* b, SymmetryPair& pair) {
  if (!a || !b || !mirror->GetMirrorPlaneReference()) return false;
  // The lower id goes first, so the same two references give the same pair whichever side was
  // asked: ids 7 and 3 become 3 and 7.
  if (b->GetId() < a->GetId()) std::swap(a, b);
  pair = {mirror, {a, b}};
  return true;
}

std::vector<Mirror*> Mirror::GetParentMirrors() const {
  std::vector<Mirror*> mirrors;
  for (StructureObject* const parent : GetStructureObjectParents()) {
    if (auto* const mirror = dynamic_cast<Mirror*>(parent)) mirrors.push_back(mirror);
  }
  return mirrors;
}

std::vector<Mirror*> Mirror::GetPersistentParentMirrors() const {
  std::vector<Mirror*> mirrors = GetParentMirrors();
  std::erase_if(mirrors, [](const Mirror* mirror) { return !mirror->IsPersistent(); });
  return mirrors;
}

// Together with the persistent ones these are all parent mirrors. A parent without an interaction
// lands here.
std::vector<Mirror*> Mirror::GetNonPersistentParentMirrors() const {
  std::vector<Mirror*> mirrors = GetParentMirrors();
  std::erase_if(mirrors, [](const Mirror* mirror) { return mirror->IsPersistent(); });
  return mirrors;
}

}  // namespace VOVERAD019
