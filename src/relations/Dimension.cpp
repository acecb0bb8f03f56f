/*
 * Makes, measures, compares, copies and saves a distance between ends that are defined by
 * references. Create is the way in for a new one: it checks the ends, constructs, measures and
 * then registers. Copying, restoring and reading from XML bypass the measurement and take the
 * value over as it was. The whole state of the class sits in fields_, so a copy is one assignment,
 * while Compare and DoIO go through its members one by one and have to be kept in step with it.
 */
#include "relations/Dimension.h"

#include <algorithm>

#include "common/Comparison.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/ValueOrderings.h"
#include "host/Interface.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/NamedObjects.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/ReferenceAnalyser.h"
#include "solver/TemporarySolver.h"
#include "solver/dimsys/BehaviourVersion.h"

namespace VOVERAD019 {
namespace {

int CompareEnds(const DimensionEndDef& a, const DimensionEndDef& b, TaggedEntity::CompareMode mode) {
  if (a.type != b.type) return CompareNumbers(a.type, b.type);
  std::vector<TaggedEntity*> mine(a.definingRefs.begin(), a.definingRefs.end());
  std::vector<TaggedEntity*> theirs(b.definingRefs.begin(), b.definingRefs.end());
  return CompareObjectArrays(mine, theirs, mode);
}

// Whatever their order.
int CompareEnds(std::vector<DimensionEndDef> a, std::vector<DimensionEndDef> b, TaggedEntity::CompareMode mode) {
  // Unequal counts decide at once, by their difference: 2 ends against 3 give -1. Beyond this
  // point both lists are equally long, which the loop over a by index relies on.
  if (a.size() != b.size()) return static_cast<int>(a.size()) - static_cast<int>(b.size());
  for (std::vector<DimensionEndDef>* const ends : {&a, &b}) {
    // Both lists, taken by value, are put in the same descending order, so that equal ends meet at
    // the same index. The sort goes by type and id whatever the mode is; the mode counts only when
    // the pairs are compared afterwards.
    std::ranges::stable_sort(*ends, [](const DimensionEndDef& x, const DimensionEndDef& y) {
      return CompareEnds(x, y, TaggedEntity::CompareTypeAndId) > 0;
    });
  }
  for (std::size_t i = 0; i < a.size(); ++i) {
    if (const int difference = CompareEnds(a[i], b[i], mode)) return difference;
  }
  return 0;
}

}  // namespace

// The value stays 0 here. Create measures it next; a clone or an object read from XML gets it with
// its other fields.
Dimension::Dimension(Interaction* interaction, QOR::DimensionType type, const std::vector<DimensionEndDef>& ends,
                     const Plane& plane)
    : SerializableObject(interaction, QOR::ObjectTypeDimension), fields_{.type = type, .ends = ends, .plane = plane} {
  NotifyCreated();
}

Dimension::~Dimension() = default;

Dimension* Dimension::Create(Interaction* interaction, QOR::DimensionType type,
                             const std::vector<DimensionEndDef>& ends, const Plane& plane, QOR::ResultType& result) {
  // Asked before anything is allocated, so a refusal leaves no half-made dimension behind.
  if (!ReferenceAnalyser::WouldDimensionEndCombinationBeValid(type, ends, result)) return nullptr;
  auto* const dimension = new Dimension(interaction, type, ends, plane);
  dimension->Measure();
  // Comes after Measure, so that the dimension already has its value when it joins the
  // interaction.
  dimension->RegisterWithInteraction();
  return dimension;
}

void Dimension::Measure() {
  const QOR::Version version = BaseOf(GetInteraction())->GetInterfaceVersion();
  // The solver lives for this one measurement. Its behaviour depends on the interface version of
  // the interaction as well as on the current one.
  TemporarySolver solver(GetInteraction(), GetQS3XVersion(version, QOR::InterfaceManager::GetCurrentVersion()));
  bool isMeasured = false;  // else the value is 0
  solver.MeasureDimensionValueAndValidate(*this, fields_.value, isMeasured);
}

RollableReference Dimension::Clone() const { return FillCopy(new Dimension(nullptr, {}, {}, {})); }

void Dimension::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  // The references are copied as pointers, so both dimensions name the same objects. A member kept
  // outside fields_ would need a line of its own here and in RestoreStateFrom.
  if (auto* const copy = dynamic_cast<Dimension*>(&target)) copy->fields_ = fields_;
}

void Dimension::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const Dimension*>(&source)) fields_ = copy->fields_;
}

int Dimension::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = SerializableObject::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const Dimension*>(other);
  if (!that) return 1;
  const Fields& mine = fields_;
  const Fields& theirs = that->fields_;
  if (mode == CompareTypeAndId) {
    if (const int difference = CompareApplicationStrings(*this, *that)) return difference;
  }
  if (mine.type != theirs.type) return CompareNumbers(mine.type, theirs.type);
  if (const int difference = CompareLinear(mine.value, theirs.value)) return difference;
  if (const int difference = CompareVecs(mine.plane.position, theirs.plane.position)) return difference;
  if (const int difference = CompareDirs(mine.plane.horizontal, theirs.plane.horizontal, false)) return difference;
  if (const int difference = CompareDirs(mine.plane.vertical, theirs.plane.vertical, false)) return difference;

  // The ends lead on to other objects, so within one interaction their difference is looked up
  // first and stored after it is found. Dimensions of two interactions are compared afresh. What
  // the checks above decide is never stored.
  const bool isNeighbour = GetInteraction() == that->GetInteraction();
  int difference = 0;
  if (isNeighbour && CompareGetObjectDifference(that, difference)) return difference;
  difference = CompareEnds(mine.ends, theirs.ends, mode);
  if (isNeighbour) CompareSetObjectDifference(that, difference);
  return difference;
}

void Dimension::ForgetObjects(const IsForgotten& isForgotten) {
  // An end may lose references but stays in the list itself; one that has none left makes the
  // dimension dangle.
  for (DimensionEndDef& end : fields_.ends) ForgetIn(isForgotten, end.definingRefs);
}

// One lost reference is enough, even if the end has others. A dimension without ends does not
// dangle.
bool Dimension::GetIsDangling() const {
  return std::ranges::any_of(fields_.ends, [](const DimensionEndDef& end) {
    return end.definingRefs.empty() || std::ranges::any_of(end.definingRefs, &ReferenceBase::GetIsDangling);
  });
}

bool Dimension::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "Dimension");
  // Reading and writing share this chain, so the fields pass in the same order both ways. It stops
  // at the first that fails.
  return element && SerializableObject::DoIO(io) && io.DoIOEnum("dimensionType", fields_.type) &&
         io.DoIO("dimensionValue", fields_.value) && io.DoIO(fields_.plane.position, "planePosition", true) &&
         io.DoIO(fields_.plane.horizontal, "horizontalDirection", true) &&
         io.DoIO(fields_.plane.vertical, "verticalDirection", true) && DoIOEnds(io);
}

bool Dimension::DoIOEnds(SnapshotXMLIO& io) {
  // The loop below goes over existing ends, so reading has to make them first: three End elements
  // give three empty ends to fill.
  if (io.IsReading()) fields_.ends.resize(io.GetChildElementCount("End"));
  for (DimensionEndDef& end : fields_.ends) {
    const SnapshotXMLElementScope element(io, "End");
    if (!element || !io.DoIOEnum("dimensionEndType", end.type)) return false;
    // The error is set with the id of this dimension, so that it tells whose reference could not
    // be resolved.
    if (!io.DoIOObjects(GetInteraction(), "definingRef", "referenceRef", end.definingRefs)) {
      io.SetError(GetId(), SnapshotXMLErrorCode::MissingReference);
      return false;
    }
  }
  return true;
}

Dimension* Dimension::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  // When writing there is nothing to create, and the result is null.
  return io.IsReading() ? ReadNewObject(new Dimension(interaction, {}, {}, {}), io) : nullptr;
}

}  // namespace VOVERAD019
