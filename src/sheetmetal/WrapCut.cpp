/*
 * Keeps references to the faces of a wrap cut and derives plates, connectors and the tree of
 * linked plates from them at each call. Nothing derived is stored, so there is nothing to refresh
 * when the faces change. FindPlates feeds both FindConnectors and, through GetPlates, the tree.
 * The getters that fill a caller's list append to it and return its full size.
 */
#include "sheetmetal/WrapCut.h"

#include <algorithm>
#include <deque>
#include <iterator>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/NamedObjects.h"

namespace VOVERAD019 {
namespace {

// The size returned includes what the list held before: two entries and three new ones give 5.
template <class Items>
int Append(std::vector<int>& list, const Items& items) {
  list.insert(list.end(), items.begin(), items.end());
  return static_cast<int>(list.size());
}

}  // namespace

WrapCut::WrapCut(Interaction* interaction) : SerializableObject(interaction, QOR::ObjectTypeWrapCut) {}

WrapCut::~WrapCut() = default;

// The faces are taken as given and the result is always Success, so any check of them has to come
// before this call.
WrapCut* WrapCut::Create(Interaction* interaction, const References& cutFaces, QOR::ResultType& result) {
  result = QOR::ResultTypeSuccess;
  auto* const made = new WrapCut(interaction);
  made->NotifyCreated();
  made->cutFaces_ = cutFaces;
  made->RegisterWithInteraction();
  return made;
}

WrapCut* WrapCut::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new WrapCut(interaction), io) : nullptr;
}

RollableReference WrapCut::Clone() const { return FillCopy(new WrapCut(nullptr)); }

void WrapCut::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<WrapCut*>(&target)) copy->cutFaces_ = cutFaces_;
}

void WrapCut::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const WrapCut*>(&source)) cutFaces_ = copy->cutFaces_;
}

// By the faces that they name, in any order.
int WrapCut::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = SerializableObject::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const WrapCut*>(other);
  if (!that) return 1;
  // Identifiers are compared instead of tags, and the set puts them in ascending order, which
  // makes the order of the references irrelevant.
  const auto identifiersOf = [](const WrapCut& cut) {
    std::set<int> identifiers;
    for (const Reference* const face : cut.cutFaces_) {
      identifiers.insert(BXUtils().EntityGetIdentifier(face->GetEntityTag()));
    }
    return identifiers;
  };
  // The counts are compared first, since a set drops repeated identifiers and would hide a
  // difference in number.
  const int difference = static_cast<int>(cutFaces_.size()) - static_cast<int>(that->cutFaces_.size());
  if (difference) return difference;
  const std::set<int> mine = identifiersOf(*this), theirs = identifiersOf(*that);
  // Sets compare element by element: {3, 7} against {3, 9} gives -1, the reverse gives 1, and
  // equal sets give 0.
  return mine < theirs ? -1 : mine > theirs;
}

void WrapCut::ForgetObjects(const IsForgotten& isForgotten) { ForgetIn(isForgotten, cutFaces_); }

// Without one face it may still be a wrap cut. When it is none, it lets go of the others too.
void WrapCut::RemoveReference(ReferenceBase* reference) {
  if (!std::ranges::count(cutFaces_, reference)) return;
  SerializableObject::RemoveReference(reference);
  Interaction* const interaction = GetInteraction();
  // The check runs on the faces that are left after the base class has handled the removal.
  // Without an interaction there is nothing to check them against, and they are dropped at once.
  if (!interaction || CheckCutFaceReferences(*interaction, cutFaces_).first) Change([this] { cutFaces_.clear(); });
}

bool WrapCut::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "WrapCut");
  return element && SerializableObject::DoIO(io) &&
         io.DoIOObjects(GetInteraction(), "CutFaceReference", "referenceRef", cutFaces_);
}

int WrapCut::GetCutFaces(std::vector<int>& faces) const {
  std::ranges::transform(cutFaces_, std::back_inserter(faces), &Reference::GetEntityTag);
  return static_cast<int>(faces.size());
}

// Several faces on one plate yield a single entry, so there can be fewer plates than faces.
std::set<int> WrapCut::FindPlates(Interaction& interaction, const References& cutFaces) {
  std::set<int> plates;
  for (const Reference* const face : cutFaces)
    plates.insert(BaseOf(interaction).Model()->FaceGetPlate(face->GetEntityTag()));
  // A face for which FaceGetPlate gives 0 contributes no plate.
  plates.erase(0);
  return plates;
}

// A joint counts when both of its plates belong to the cut. With plates 10 and 11, joint 5 between
// them is met once from each plate and kept once, while joint 6 from 11 to 12 is left out.
std::set<int> WrapCut::FindConnectors(Interaction& interaction, const References& cutFaces) {
  const QOR::Version version = BaseOf(interaction).GetInterfaceVersion();
  const std::set<int> plates = FindPlates(interaction, cutFaces);
  std::set<int> connectors;
  for (const int plate : plates) {
    for (const int joint : KYMUtils::AskPlateJoints(version, plate)) {
      // The ends start at 0, which FindPlates never returns, so an end that is not filled in
      // cannot match a plate.
      int ends[2] = {};
      KYMUtils::AskJointPlates(version, joint, &ends[0], &ends[1]);
      if (plates.contains(ends[0]) && plates.contains(ends[1])) connectors.insert(joint);
    }
  }
  return connectors;
}

// With no cut faces the interaction is not dereferenced, which matters for a cut made without one,
// as Clone does.
int WrapCut::GetPlates(std::vector<int>& plates) const {
  return Append(plates, cutFaces_.empty() ? std::set<int>() : FindPlates(*GetInteraction(), cutFaces_));
}

int WrapCut::GetConnectors(std::vector<int>& connectors) const {
  return Append(connectors, cutFaces_.empty() ? std::set<int>() : FindConnectors(*GetInteraction(), cutFaces_));
}

// Walks breadth first from a base plate and records a link whenever a plate is reached for the
// first time. If plates 1, 2 and 3 are all joined to each other and 1 is the base, the links are 1
// to 2 and 1 to 3; the joint between 2 and 3 does not appear. Plates that cannot be reached from
// the base are missing from the tree.
std::vector<WrapCut::PlateLink> WrapCut::GetPlatePlateConnectorTree() const {
  std::vector<PlateLink> tree;
  std::vector<int> plates;
  if (!GetPlates(plates)) return tree;
  const QOR::Version version = BaseOf(GetInteraction())->GetInterfaceVersion();
  const auto identifierOf = [version](int plate) { return KYMUtils::AskPlateIdentifier(version, plate); };
  // The base is the plate with the lowest identifier. The plates ascend by tag and are searched
  // from the back, so among equal identifiers the highest tag wins.
  const int base = *std::ranges::min_element(plates.rbegin(), plates.rend(), {}, identifierOf);
  std::set<int> left(plates.begin(), plates.end());
  // The base counts as reached from the start; otherwise a neighbour could link back to it.
  left.erase(base);
  for (std::deque<int> reached{base}; !reached.empty(); reached.pop_front()) {
    const int plate = reached.front();
    for (const int neighbour : KYMUtils::GetPlatePlateConnectorTree(version, plate)) {
      // Nothing is erased for a plate outside the cut or one already reached, so each plate gets
      // at most one parent and the walk ends even when joints form a ring.
      if (!left.erase(neighbour)) continue;
      int joint = 0;
      KYMUtils::FindJointBetweenPlates(version, plate, neighbour, &joint);
      tree.push_back({plate, neighbour, joint});
      reached.push_back(neighbour);
    }
  }
  return tree;
}

// Narrows the wrap cuts that use the references down to those in common. Users {A, B} and {B, C}
// leave B, which is returned; {A, B} twice leaves two, and the answer is null because the choice
// is not unique. An empty list also gives null.
WrapCut* WrapCut::FindWrapCutOfReferences(const std::vector<ReferenceBase*>& references) {
  std::set<WrapCut*, TaggedEntityPtrLessThan> common;
  for (const ReferenceBase* const reference : references) {
    std::set<WrapCut*, TaggedEntityPtrLessThan> cuts;
    for (Object* const user : reference->GetUsingObjects()) {
      if (auto* const cut = dynamic_cast<WrapCut*>(user)) cuts.insert(cut);
    }
    // For the front reference there is no common set yet, so its cuts are taken unfiltered.
    if (reference != references.front()) {
      std::erase_if(cuts, [&common](WrapCut* cut) { return !common.contains(cut); });
    }
    common = std::move(cuts);
    if (common.empty()) return nullptr;
  }
  return common.size() == 1 ? *common.begin() : nullptr;
}

}  // namespace VOVERAD019
