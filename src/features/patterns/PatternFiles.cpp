// Patterns in snapshots.

#include <cstdint>

#include "common/StringHelpers.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "features/patterns/UserDefinedPattern.h"
#include "host/Enums.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {
namespace {

// A whole file lists all that it counts. The count of a damaged one may be beyond all memory.
bool ListsOccurrences(const SnapshotXMLIO& io, std::int64_t count) {
  return count >= 0 && count <= io.GetChildElementCount("Occurrence");
}

}  // namespace

// The flag is read from older files and not written. It is read as text, so that "false" can be
// told from no flag at all; any other text counts as not given, and none of this makes the reading
// fail.
bool Pattern::DoIORigidFlag(SnapshotXMLIO& io, OldBehaviour& old) const {
  if (!io.IsReading()) return true;
  std::string text;
  const bool isGiven = io.DoIO("rigidOccurrences", text);
  old.isRigid = isGiven && StringsEqualNoCase(text.c_str(), "true");
  old.isRigidGiven = old.isRigid || (isGiven && StringsEqualNoCase(text.c_str(), "false"));
  return true;
}

// Works on a copy of the stored pair, so a failure leaves the pattern's own behaviour as it was.
// Whether the type was missing is kept for ConvertOldBehaviour.
bool Pattern::DoIOBehaviour(SnapshotXMLIO& io, OldBehaviour& old) {
  auto [type, level] = GetStoredBehaviour();
  if (!io.DoIOEnum("structureObjectBehaviourType", type, &old.isTypeMissing) || !io.DoIO("changeSpacingLevel", level)) {
    return false;
  }
  if (io.IsReading()) SetStructureObjectBehaviourType(type, level);
  return true;
}

// A rigid flag wins over a missing type or AllRigid, and lets the spacing of the members change. A
// missing type without it, or a flag that says "false", gives ChangeLeafShape, the latter even
// over a type in the file. Otherwise the type that was read stays.
void Pattern::ConvertOldBehaviour(const OldBehaviour& old) {
  const bool isAllRigid = GetStoredBehaviour().first == QOR::StructureObjectBehaviourTypeAllRigid && old.isRigidGiven;
  if (old.isRigid && (old.isTypeMissing || isAllRigid)) {
    SetStructureObjectBehaviourType(QOR::StructureObjectBehaviourTypeChangeSpacing, kSpacingOfMembers);
  } else if (old.isTypeMissing || (old.isRigidGiven && !old.isRigid)) {
    SetStructureObjectBehaviourType(QOR::StructureObjectBehaviourTypeChangeLeafShape, kNoSpacing);
  }
}

// When writing, the pattern knows whether it holds faces or a child. When reading it does not yet,
// so faces are tried first, and a child where no faces came. An occurrence with neither list
// fails.
bool Pattern::DoIOMembers(SnapshotXMLIO& io, int occurrence, std::vector<Object*>& members) {
  Interaction* const interaction = GetInteraction();
  if (!io.IsReading()) {
    const bool isNested = GetMemberObjectType() == MemberObjectType::Structures;
    return io.DoIOTypedObjectReferences(interaction, isNested ? "OccObject" : "OccRef",
                                        isNested ? "memberObject" : "referenceRef", members);
  }
  if (!io.DoIOTypedObjectReferences(interaction, "OccRef", "referenceRef", members)) return false;
  std::vector<int> children;
  if (!members.empty() || !io.DoIOObjectReferences("OccObject", "memberObject", children)) return !members.empty();
  // Anything but one child with an id other than 0 leaves the occurrence empty, which is no error.
  if (children.size() != 1 || !children.front()) return true;
  SetMemberObjectType(MemberObjectType::Structures);
  if (auto* const child = io.Find<StructureObject>(interaction, children.front())) {
    const auto* const pattern = dynamic_cast<Pattern*>(child);
    // Joining a child that already holds this pattern would close a ring, and walks down the
    // children, such as RecordPlaces, would not come to an end.
    if (pattern && pattern->HoldsPattern(*this)) return false;
    members = {child};
  } else {
    // The child is not read yet. The entry keeps this pattern and the occurrence, and the
    // occurrence stays empty until the child's ConnectToParents fills it.
    io.AddIdMapEntry(GetId(), children.front(), 0, occurrence);
  }
  return true;
}

// Parents that were read first wait for this child. A damaged file may let a pattern hold itself.
bool Pattern::ConnectToParents(SnapshotXMLIO& io) {
  std::vector<int> parents, occurrences;
  io.FindIdMapEntries(GetId(), 0, parents, occurrences);
  for (std::size_t i = 0; i < parents.size(); ++i) {
    auto* const parent = io.Find<Pattern>(GetInteraction(), parents[i]);
    // The entry goes before the tests, so it does not outlive a reading that fails on them.
    io.RemoveIdMapEntry(parents[i], GetId(), 0);
    if (!parent || !parent->HasOccurrence(occurrences[i]) || HoldsPattern(*parent)) return false;
    parent->SetMembers(occurrences[i], {this});
  }
  return true;
}

// Circular ones.

CircularPattern* CircularPattern::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new CircularPattern(interaction, 0, {}), io) : nullptr;
}

bool CircularPattern::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "CircularFacePattern");
  int count = GetOccurrenceCount();
  OldBehaviour old;
  if (!element || !SerializableObject::DoIO(io) || !io.DoIO("occurrenceCount", count) ||
      !io.DoIO("spacing", fields_.spacing) || !io.DoIO("isClosed", fields_.isClosed) ||
      !io.DoIOReferencePointer(GetInteraction(), "axisRef", fields_.axis) || !DoIORigidFlag(io, old) ||
      !DoIOBehaviour(io, old)) {
    return false;
  }
  if (io.IsReading()) {
    // The count comes from the file, so it is tested before it sets the size of the list. The
    // occurrences are then put in by number.
    if (!ListsOccurrences(io, count)) return false;
    ChangeOccurrences().resize(count);
  }
  int number = 0;
  std::vector<std::vector<Object*>> occurrences = GetStructureMembers();
  const bool isDone = io.DoIOList("Occurrence", occurrences, [&](std::vector<Object*>& members) {
    const int occurrence = number++;
    int index = occurrence;  // for other readers
    // The index that a file gives is read but places nothing: the order of the elements does.
    if (!io.DoIO("index", index) || !DoIOMembers(io, occurrence, members)) return false;
    return !io.IsReading() || SetOccurrence(members, occurrence);
  });
  if (!isDone) return false;
  if (!io.IsReading()) return true;
  // This has to wait for the list, since DoIOMembers changes the member type when it meets a
  // child. A pattern that holds patterns or already belongs to a structure keeps the behaviour
  // that was read.
  if (GetStructureObjectParents().empty() && GetMemberObjectType() == MemberObjectType::References) {
    ConvertOldBehaviour(old);
  }
  return ConnectToParents(io);
}

// Rectangular ones.

RectangularPattern* RectangularPattern::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new RectangularPattern(interaction, {}), io) : nullptr;
}

bool RectangularPattern::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "RectangularFacePattern");
  Interaction* const interaction = GetInteraction();
  OldBehaviour old;
  QOR::FacePatternSpacingBehaviourType spacing = GetStoredSpacingBehaviour();
  bool isSpacingMissing = false;
  if (!element || !SerializableObject::DoIO(io) || !io.DoIO("xCount", fields_.counts[0]) ||
      !io.DoIO("yCount", fields_.counts[1]) || !io.DoIO("xSpacing", fields_.spacings[0]) ||
      !io.DoIO("ySpacing", fields_.spacings[1]) ||
      !io.DoIOReferencePointer(interaction, "xDirRef", fields_.directions[0]) ||
      !io.DoIOReferencePointer(interaction, "yDirRef", fields_.directions[1]) || !DoIORigidFlag(io, old) ||
      !io.DoIOEnum("spacingBehaviour", spacing, &isSpacingMissing) || !DoIOBehaviour(io, old) ||
      !io.DoIOEnum("yStaggerType", fields_.staggerType) || !io.DoIO("yStaggerDimensionValue", fields_.staggerValue)) {
    return false;
  }
  if (io.IsReading()) {
    // An older file may have the rigid flag and no spacing behaviour. The flag then decides, so it
    // has to be read before this.
    if (isSpacingMissing && old.isRigid) spacing = QOR::FacePatternSpacingBehaviourTypeFixedIfPossible;
    SetSpacingBehaviour(spacing);
    // Multiplied in 64 bits, as 100000 by 100000 is more than an int holds. Both counts are tested
    // as well, because -2 by -3 would pass as 6.
    const std::int64_t count = std::int64_t(GetXCount()) * GetYCount();
    if (GetXCount() < 1 || GetYCount() < 1 || !ListsOccurrences(io, count)) return false;
    ChangeOccurrences().resize(count);
  }
  int number = 0;
  std::vector<std::vector<Object*>> occurrences = GetStructureMembers();
  const bool isDone = io.DoIOList("Occurrence", occurrences, [&](std::vector<Object*>& members) {
    // Counts row by row with x running first: with 3 columns, number 4 is x 1 and y 1. When
    // reading, the indices in the file replace these and decide the place, unlike in a circular
    // pattern.
    int x = number % GetXCount(), y = number / GetXCount();
    ++number;
    if (!io.DoIO("xIndex", x) || !io.DoIO("yIndex", y) || !DoIOMembers(io, GetOccurrenceNum(x, y), members)) {
      return false;
    }
    return !io.IsReading() || SetOccurrence(members, x, y);
  });
  if (!isDone) return false;
  if (!io.IsReading()) return true;
  if (GetStructureObjectParents().empty() && GetMemberObjectType() == MemberObjectType::References) {
    const bool changesSpacing = GetStoredSpacingBehaviour() != QOR::FacePatternSpacingBehaviourTypeFixed;
    // With a rigid flag and a type in the file, the spacing behaviour decides in place of that
    // type: Fixed gives AllRigid, the others let the spacing of the members change. That is why it
    // was set further up.
    if (!old.isRigid || old.isTypeMissing) {
      ConvertOldBehaviour(old);
    } else if (changesSpacing) {
      SetStructureObjectBehaviourType(QOR::StructureObjectBehaviourTypeChangeSpacing, kSpacingOfMembers);
    } else {
      SetStructureObjectBehaviourType(QOR::StructureObjectBehaviourTypeAllRigid, kNoSpacing);
    }
  }
  return ConnectToParents(io);
}

// Those placed one by one.

UserDefinedPattern* UserDefinedPattern::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new UserDefinedPattern(interaction), io) : nullptr;
}

bool UserDefinedPattern::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "UserDefinedFacePattern");
  // The count is written, but reading does not go by it: the elements are appended one by one
  // through AddOccurrence.
  int count = GetOccurrenceCount();
  OldBehaviour old;
  // The name is spelled so in all files.
  if (!element || !SerializableObject::DoIO(io) || !io.DoIO("occcurrenceCount", count) || !DoIOBehaviour(io, old) ||
      !DoIORigidFlag(io, old)) {
    return false;
  }
  if (io.IsReading()) ConvertOldBehaviour(old);
  int number = 0;
  std::vector<std::vector<Object*>> occurrences = GetStructureMembers();
  return io.DoIOList("Occurrence", occurrences, [&](std::vector<Object*>& members) {
    Xform transform;
    // The transforms run in step with the occurrences, one for each. When reading, the transform
    // follows the faces, and both are added together.
    if (!io.IsReading()) transform = transforms_[number++];
    return io.DoIOTypedObjectReferences(GetInteraction(), "OccRef", "referenceRef", members) && io.DoIO(transform) &&
           (!io.IsReading() || AddOccurrence(members, transform));
  });
}

}  // namespace VOVERAD019
