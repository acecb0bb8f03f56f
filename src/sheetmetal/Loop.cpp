/*
 * Keeps an ordered list of profile edges, each with an optional cap type and a mode for either
 * end, and a list of the loop references that use it. Edges are looked up by their reference
 * pointer through GetIndexOfEdge. The methods that set caps, modes or users call NotifyModified
 * while the old state is still in place, and change nothing when the edge is not in the loop.
 * Removing an edge also reaches the offset relations found through the loop references, whose edge
 * mappings are cut before the edge itself goes.
 */
#include "sheetmetal/Loop.h"

#include <algorithm>

#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Enums.h"
#include "host/Interface.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "sheetmetal/LoopReference.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/TemporarySolver.h"
#include "solver/dimsys/BehaviourVersion.h"

namespace VOVERAD019 {
namespace {

// CheckValidity reports the first once for each wrong edge and the second only when no edge is
// wrong; the third comes from CheckWithSolver alone.
constexpr auto kNoProfileEdge = QOR::InvalidityType(35);
constexpr auto kNotChained = QOR::InvalidityType(36);
constexpr auto kNotSolvable = QOR::InvalidityType(37);

}  // namespace

Loop::Edge::Edge() : start(QOR::LoopEdgeOpenEndConstrainModeAligned), end(QOR::LoopEdgeOpenEndConstrainModeAligned) {}

Loop::Loop(Interaction* interaction) : SerializableObject(interaction, QOR::ObjectTypeLoop) {}

Loop::~Loop() = default;

Loop* Loop::Create(Interaction* interaction, const std::vector<Reference*>& edges, QOR::ResultType* result) {
  auto* const loop = new Loop(interaction);
  // The edges are in place before the loop is announced and registered. Null references are stored
  // too, and CheckValidity counts them.
  loop->edges_.resize(edges.size());
  for (std::size_t i = 0; i < edges.size(); ++i) loop->edges_[i].reference = edges[i];
  loop->NotifyCreated();
  loop->RegisterWithInteraction();
  if (result) *result = QOR::ResultTypeSuccess;
  return loop;
}

RollableReference Loop::Clone() const { return FillCopy(new Loop(nullptr)); }

void Loop::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<Loop*>(&target)) copy->TakeFieldsOf(*this);
}

void Loop::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const Loop*>(&source)) TakeFieldsOf(*copy);
}

// Serves copying and restoring alike, so a new field has to be added here or both lose it. Only
// pointers are copied; both loops then share the same references.
void Loop::TakeFieldsOf(const Loop& other) {
  edges_ = other.edges_;
  loopReferences_ = other.loopReferences_;
}

void Loop::Destroy() {
  NotifyModified();
  // The list is emptied first: a reference that calls RemoveUsingObject while it is destroyed then
  // finds nothing, and the vector being walked stays unchanged.
  for (LoopReference* const reference : std::exchange(loopReferences_, {})) reference->Destroy();
  SerializableObject::Destroy();
}

// In any order; what caps them counts, how their ends are held does not.
int Loop::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = TaggedEntity::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const Loop*>(other);
  if (!that) return 1;
  const std::vector<Reference*> edges = GetReferences(), otherEdges = that->GetReferences();
  std::vector<TaggedEntity*> mine(edges.begin(), edges.end()), theirs(otherEdges.begin(), otherEdges.end());
  if (const int difference = CompareObjectArrays(mine, theirs, mode)) return difference;
  const auto isCapped = [](const Edge& edge) { return edge.cap.has_value(); };
  const auto count = std::ranges::count_if(edges_, isCapped),
             otherCount = std::ranges::count_if(that->edges_, isCapped);
  // Fewer caps sort first: one against two gives -1.
  if (count != otherCount) return count < otherCount ? -1 : 1;
  return std::ranges::equal(edges_, that->edges_, {}, &Edge::cap, &Edge::cap) ? 0 : 1;
}

void Loop::ForgetObjects(const IsForgotten& isForgotten) {
  // An edge goes together with its cap and end modes; one with no reference stays.
  std::erase_if(edges_, [&](const Edge& edge) { return edge.reference && isForgotten(edge.reference); });
}

void Loop::RemoveReference(ReferenceBase* reference) {
  std::vector<Relation*> offsets;
  const auto isGone = [reference](const std::vector<Reference*>& row) {
    return std::ranges::count(row, reference) > 0;
  };
  for (const LoopReference* const whole : loopReferences_) {
    for (Relation* const offset : whole->GetRelationsOfType(QOR::RelationTypeOffset, false)) {
      std::vector<bool> senses;
      std::vector<std::vector<Reference*>> rows = offset->CollectOffsetLoopEdgeMapping(senses);
      // A row is dropped whole when it names the reference: of {a, b} and {c, d}, removing a
      // leaves {c, d}. Relations without such a row are left alone.
      if (std::erase_if(rows, isGone) == 0) continue;
      offset->SetOffsetLoopEdgeMapping(rows);
      offsets.push_back(offset);
    }
  }
  // This comes after the mappings are cut and before the sides are sought, so that the checks
  // below see only what remains.
  SerializableObject::RemoveReference(reference);
  // What is left may run the other way round.
  for (Relation* const offset : offsets) {
    if (!offset->GetIsDangling() && offset->IsReferenceCombinationValid()) offset->FindSideOfLoops();
  }
}

bool Loop::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "Loop");
  return element && SerializableObject::DoIO(io) &&
         io.DoIOList("EdgeReference", edges_, [&](Edge& edge) { return DoIOEdge(io, edge); });
}

// Writes only what was set.
bool Loop::DoIOEdge(SnapshotXMLIO& io, Edge& edge) {
  if (!io.DoIOReferencePointer(GetInteraction(), "referenceRef", edge.reference)) return false;
  if (io.IsReading() && !edge.reference) return false;
  // The arc is only a starting value for reading. When capType is missing the cap stays unset, so
  // an edge written without one comes back without one.
  if (io.IsReading() || edge.cap) {
    CapType type = edge.cap.value_or(QOR::LoopEdgeCapTypeArc);
    bool isMissing = false;
    io.DoIOEnum("capType", type, &isMissing);
    if (!isMissing) edge.cap = type;
  }
  // Aligned is left out when writing and is what the Edge constructor sets, so these two must stay
  // the same.
  for (const auto& [name, mode] : {std::pair("startConstrainMode", &edge.start), {"endConstrainMode", &edge.end}}) {
    if (io.IsReading() || *mode != QOR::LoopEdgeOpenEndConstrainModeAligned) io.DoIOEnumOrKeep(name, *mode);
  }
  return true;
}

Loop* Loop::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new Loop(interaction), io) : nullptr;
}

bool Loop::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  SerializableObject::CheckValidity(invalid, types);
  Interaction* const interaction = GetInteraction();
  const auto add = [&](QOR::InvalidityType type) {
    invalid.push_back(this);
    types.push_back(type);
  };
  const auto isWrong = [interaction](const Edge& edge) {
    return !edge.reference || !BaseOf(interaction)->CheckIsValidObject(edge.reference) ||
           !BaseOf(interaction)->EntityIsProfileEdge(edge.reference->GetEntityTag());
  };
  const auto wrong = std::ranges::count_if(edges_, isWrong);
  for (int i = 0; i < wrong; ++i) add(kNoProfileEdge);
  // The chain is checked only once no edge is wrong. Three edges with two wrong ones give two
  // kNoProfileEdge entries and no kNotChained.
  if (wrong == 0 && BaseOf(interaction)->GetProfileModelUtils().ComputeLoopTopology(*this).result) add(kNotChained);
  // Entries that the caller already had in the list also make this false, which is why
  // CheckWithSolver passes empty lists of its own.
  return invalid.empty();
}

bool Loop::CheckWithSolver(std::vector<int>& entities, std::vector<QOR::InvalidityType>& types) {
  std::vector<TaggedEntity*> invalid;
  std::vector<QOR::InvalidityType> faults;
  if (CheckValidity(invalid, faults)) {
    const QOR::Version version = BaseOf(GetInteraction())->GetInterfaceVersion();
    TemporarySolver solver(GetInteraction(), GetQS3XVersion(version, QOR::InterfaceManager::GetCurrentVersion()));
    // Tried only for a loop that has passed CheckValidity; a null node counts as a failure.
    if (solver.GetOrMakeLoopNode(this)) return true;
    invalid.push_back(this);
    faults.push_back(kNotSolvable);
  }
  for (const TaggedEntity* const object : invalid) entities.push_back(object->GetTag());
  types.insert(types.end(), faults.begin(), faults.end());
  return false;
}

std::vector<Reference*> Loop::GetReferences() const {
  std::vector<Reference*> references;
  for (const Edge& edge : edges_) references.push_back(edge.reference);
  return references;
}

std::vector<Reference*> Loop::GetNonCapEdges() const {
  std::vector<Reference*> references;
  for (const Edge& edge : edges_) {
    if (!edge.cap) references.push_back(edge.reference);
  }
  return references;
}

int Loop::GetIndexOfEdge(const Reference* edge) const {
  const auto found = std::ranges::find(edges_, edge, &Edge::reference);
  return found == edges_.end() ? -1 : static_cast<int>(found - edges_.begin());
}

bool Loop::HasDanglingEdgeReference() const {
  // Missing references do not count as dangling; CheckValidity reports them.
  return std::ranges::any_of(edges_,
                             [](const Edge& edge) { return edge.reference && edge.reference->GetIsDangling(); });
}

bool Loop::EdgeIsCapEdge(const Reference* edge, CapType* type) const {
  const int index = GetIndexOfEdge(edge);
  if (index < 0 || !edges_[index].cap) return false;
  if (type) *type = *edges_[index].cap;
  return true;
}

void Loop::SetEdgeCapType(const Reference* edge, CapType type) {
  const int index = GetIndexOfEdge(edge);
  if (index < 0) return;
  NotifyModified();
  edges_[index].cap = type;
}

bool Loop::RemoveEdgeCapType(const Reference* edge) {
  if (!EdgeIsCapEdge(edge)) return false;
  NotifyModified();
  // The index needs no check, as EdgeIsCapEdge has just found it.
  edges_[GetIndexOfEdge(edge)].cap.reset();
  return true;
}

Loop::ConstrainMode Loop::GetEdgePointConstrainMode(const Reference* edge, End end) const {
  const int index = GetIndexOfEdge(edge);
  // An edge outside the loop gets the same answer as one whose mode was not set.
  if (index < 0) return QOR::LoopEdgeOpenEndConstrainModeAligned;
  return end == End::Start ? edges_[index].start : edges_[index].end;
}

void Loop::SetEdgePointConstrainMode(const Reference* edge, End end, ConstrainMode mode) {
  const int index = GetIndexOfEdge(edge);
  if (index < 0) return;
  NotifyModified();
  (end == End::Start ? edges_[index].start : edges_[index].end) = mode;
}

std::vector<Reference*> Loop::GetNearestNonCapEdges(const Reference* capEdge) const {
  if (!EdgeIsCapEdge(capEdge)) return {};
  const int count = static_cast<int>(edges_.size()), index = GetIndexOfEdge(capEdge);
  std::vector<Reference*> nearest;
  // The list is treated as a ring, and a step of count - 1 goes one back without negative indices.
  // Take a, b, c, d with b and c as caps: from b the search passes c and finds d, then goes back
  // to a, which gives d, a. Coming round to the start means that the other edges are all caps.
  for (const int step : {1, count - 1}) {
    int i = (index + step) % count;
    while (i != index && edges_[i].cap) i = (i + step) % count;
    if (i == index) return {};
    nearest.push_back(edges_[i].reference);
  }
  return nearest;
}

std::vector<Reference*> Loop::GetAdjacentCapEdges(const Reference* edge) const {
  const int count = static_cast<int>(edges_.size()), index = GetIndexOfEdge(edge);
  // Cap edges and edges outside the loop have no answer. The return also keeps an empty list away
  // from the modulo below.
  if (index < 0 || edges_[index].cap) return {};
  std::vector<Reference*> caps;
  for (const int beside : {(index + count - 1) % count, (index + 1) % count}) {
    if (edges_[beside].cap) caps.push_back(edges_[beside].reference);
  }
  return caps;
}

void Loop::AddUsingObject(Object* object) {
  auto* const reference = dynamic_cast<LoopReference*>(object);
  // Other kinds of users are not kept; Destroy and RemoveReference work through the listed loop
  // references.
  if (!reference) return;
  NotifyModified();
  loopReferences_.push_back(reference);
}

void Loop::RemoveUsingObject(Object* object) {
  const auto found = std::ranges::find(loopReferences_, object);
  // An object that is not listed leaves the loop unmarked, which also covers calls made after
  // Destroy has emptied the list.
  if (found == loopReferences_.end()) return;
  NotifyModified();
  loopReferences_.erase(found);
}

}  // namespace VOVERAD019
