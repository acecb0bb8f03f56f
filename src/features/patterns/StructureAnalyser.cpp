/*
 * Lays the occurrences of each structure out as rows of equal length, so that what stands at one
 * position of the different rows corresponds. BuildTables goes from the structures with few leaves
 * to those with many, because the rows of an outer structure copy in the finished rows of those
 * nested in it. The queries find a reference in one row and read the same position in the others.
 * They answer from the last BuildTables call, so a later change to the structures is not seen
 * until it runs again.
 */
#include "features/patterns/StructureAnalyser.h"

#include <algorithm>

#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {
namespace {

// Null for a mirror without a plane as well as for anything that is no mirror, null included, so
// that each entry of a row can be passed in unchecked.
Reference* PlaneOf(const Object* object) {
  const auto* const mirror = dynamic_cast<const Mirror*>(object);
  return mirror ? mirror->GetMirrorPlaneReference() : nullptr;
}

}  // namespace

StructureAnalyser::~StructureAnalyser() = default;

bool StructureAnalyser::Table::Contains(const Object* member) const { return std::ranges::count(allObjects, member); }

void StructureAnalyser::BuildTables() {
  tables_.clear();
  tableOfObject_.clear();
  for (StructureObject* const object : structureObjects_) {
    tables_.push_back({.object = object, .leafCount = object->GetLeafMemberCount()});
  }
  // A holder counts the leaves of what it holds, so the count puts nested structures first; the id
  // settles ties.
  std::ranges::sort(tables_, {}, [](const Table& table) { return std::pair(table.leafCount, table.object->GetId()); });
  for (std::size_t i = 0; i < tables_.size(); ++i) {
    BuildTable(tables_[i]);
    // Entered only once the table is built, so that Spread finds finished tables only. The index
    // stays valid because tables_ no longer grows in this loop.
    tableOfObject_[tables_[i].object] = i;
  }
}

const StructureAnalyser::Table* StructureAnalyser::FindTable(const Object* object) const {
  const auto found = tableOfObject_.find(object);
  return found == tableOfObject_.end() ? nullptr : &tables_[found->second];
}

// A member, and below it what it holds.
std::vector<Object*> StructureAnalyser::Spread(Object* member) const {
  std::vector<Object*> objects = {member};
  const Table* const nested = FindTable(member);
  if (!nested) return objects;
  if (Reference* const plane = PlaneOf(member)) objects.push_back(plane);
  // All rows go one after the other: a mirror M with plane P and sides a and b becomes M, P, a, b.
  // Deeper structures are already spread in these rows, so no recursion is needed.
  for (const std::vector<Object*>& row : nested->groups) objects.insert(objects.end(), row.begin(), row.end());
  return objects;
}

// An empty place is as wide as its partners, so that those behind it still correspond.
void StructureAnalyser::BuildTable(Table& table) const {
  const StructureObject::Occurrences& members = table.object->GetStructureMembers();
  table.groups.resize(members.size());
  const std::size_t places = members.empty() ? 0 : members.front().size();
  for (std::size_t place = 0; place < places; ++place) {
    std::size_t end = 0;
    for (std::size_t i = 0; i < members.size(); ++i) {
      const std::vector<Object*> spread = Spread(place < members[i].size() ? members[i][place] : nullptr);
      table.groups[i].insert(table.groups[i].end(), spread.begin(), spread.end());
      end = std::max(end, table.groups[i].size());
    }
    // With M, P, a, b in one row and an empty place in the other, the rows grow by 4 and by 1, and
    // the second gets three more nulls. The next place then starts at the same position in both.
    for (std::vector<Object*>& row : table.groups) row.resize(end);
  }
  for (const std::vector<Object*>& row : table.groups) {
    std::vector<Reference*>& references = table.referenceGroups.emplace_back();
    for (Object* const member : row) {
      // What is no reference is kept as null, so that positions here are the same as in the
      // groups.
      references.push_back(dynamic_cast<Reference*>(member));
      if (member) table.allObjects.push_back(member);
      // A mirror that was not spread has its plane in no row, yet the plane has to count as
      // contained. That of a spread mirror comes in twice, which makes no difference to Contains.
      if (Reference* const plane = PlaneOf(member)) table.allObjects.push_back(plane);
    }
  }
  if (Reference* const plane = PlaneOf(table.object)) table.allObjects.push_back(plane);
}

std::vector<Reference*> StructureAnalyser::GetMirrorImages(const RefDefPair& pair) {
  const Reference* const reference = BaseOf(interaction_).FindInReferenceMap(pair, false);
  std::vector<Reference*> images;
  for (const Table& table : tables_) {
    if (!reference || !table.Contains(reference)) continue;
    // Nested tables each add their own: with a and b mirrored inside an outer mirror, a gets b
    // from the inner table and its counterpart on the other side from the outer one.
    const std::vector<Reference*> found = GetImagesOfReference(table, reference);
    images.insert(images.end(), found.begin(), found.end());
  }
  return images;
}

std::vector<Reference*> StructureAnalyser::GetImagesOfReference(const Table& table, const Reference* reference) {
  std::vector<Reference*> images;
  for (const std::vector<Reference*>& row : table.referenceGroups) {
    const auto found = std::ranges::find(row, reference);
    if (found == row.end()) continue;
    const auto position = static_cast<std::size_t>(found - row.begin());
    for (const std::vector<Reference*>& other : table.referenceGroups) {
      if (&other != &row && position < other.size() && other[position]) images.push_back(other[position]);
    }
    break;
  }
  return images;
}

Reference* StructureAnalyser::GetSymmetryOfReference(const Table& table, Reference* reference, Symmetry& symmetry) {
  const auto* const mirror = dynamic_cast<const Mirror*>(table.object);
  const std::vector<Reference*> images = GetImagesOfReference(table, reference);
  // Two sides give at most one image; there is none when the partner's place is empty or the
  // reference is the mirror's own plane and stands in no row.
  if (!mirror || images.size() != 1) return nullptr;
  return Mirror::MakeSymmetryPair(mirror, images.front(), reference, symmetry) ? images.front() : nullptr;
}

std::vector<StructureAnalyser::Symmetry> StructureAnalyser::GetAllMirrorSymmetriesFromSeed(
    const Reference& seed) const {
  std::vector<Symmetry> symmetries;
  for (const Table& table : tables_) {
    if (!table.Contains(&seed) || !dynamic_cast<const Mirror*>(table.object)) continue;
    // For the plane the first side is enough, since the second would give the same pairs the other
    // way round.
    const bool isPlane = PlaneOf(table.object) == &seed;
    for (Reference* const reference :
         isPlane ? table.referenceGroups.front() : std::vector{const_cast<Reference*>(&seed)}) {
      Symmetry symmetry;
      if (reference && GetSymmetryOfReference(table, reference, symmetry)) symmetries.push_back(symmetry);
    }
  }
  return symmetries;
}

bool StructureAnalyser::CheckSidesOfMirrorPlane(const Reference& plane, const Object* a, const Object* b,
                                                bool& isSameSide) const {
  std::vector<const Object*> sides[2];
  bool isPlane = false;
  for (const Object* const user : plane.GetUsingObjects()) {
    if (PlaneOf(user) != &plane) continue;
    isPlane = true;
    const Table* const table = FindTable(user);
    for (std::size_t i = 0; table && i < 2; ++i) {
      sides[i].insert(sides[i].end(), table->referenceGroups[i].begin(), table->referenceGroups[i].end());
    }
  }
  if (!isPlane) return false;
  const auto isOn = [&](const Object* object, int side) { return std::ranges::count(sides[side], object) != 0; };
  isSameSide = (isOn(a, 0) && isOn(b, 0)) || (isOn(a, 1) && isOn(b, 1));
  // An object on no side, or on different sides of two mirrors that share the plane, cannot be
  // told. The flag is written even then, so it means something only when the answer is true.
  return isOn(a, 0) != isOn(a, 1) && isOn(b, 0) != isOn(b, 1);
}

}  // namespace VOVERAD019
