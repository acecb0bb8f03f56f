/*
 * Carries object ids and references between memory and snapshot XML, where isReading_ decides the
 * direction of each shared routine. Ids written as "id27" or "null" go through DoIOIDReference, on
 * which both an object's own id and the reference lists rest. The notes further down are two maps
 * keyed by three numbers, which readers fill, search by the last two numbers and empty again.
 */
#include <charconv>

#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/InteractionBase.h"
#include "interaction/TagManager.h"

namespace VOVERAD019 {

bool SnapshotXMLIO::DoIOIDReference(const char* name, int& id) {
  std::string text = id == 0 ? "null" : "id" + std::to_string(id);
  if (!isReading_) return DoIO(name, text);

  const bool isDone = DoIO(name, text);
  // from_chars leaves its target alone when it can't parse, so the zero has to be set first.
  // "id27" has its first digit at index 2 and gives 27; "null" has none and stays 0.
  id = 0;
  const size_t digits = text.find_first_of("-0123456789");
  if (digits != std::string::npos) std::from_chars(text.data() + digits, text.data() + text.size(), id);
  return isDone;
}

bool SnapshotXMLIO::DoIOID(int& id, bool checksId) {
  if (isReading_ && !DoIOIDReference("id", id)) id = 0;
  if (id == 0) {
    SetError(0, SnapshotXMLErrorCode::BadObjectId);
    return false;
  }
  // The duplicate check comes before the write below, so a repeated id is refused without being
  // written.
  if (checksId && !skipsIdCheck_ && !seenIds_.insert(id).second) {
    SetError(id, SnapshotXMLErrorCode::BadObjectId);
    if (isReading_) id = 0;
    return false;
  }
  return isReading_ || DoIOIDReference("id", id);
}

bool SnapshotXMLIO::DoIOObjectReferences(const char* elementName, const char* attribute, std::vector<int>& ids) {
  if (!isReading_) {
    return DoIOList(elementName, ids, [this, attribute](int& id) { return DoIOIDReference(attribute, id); });
  }
  ids.clear();
  for (;;) {  // what no one has read yet
    const SnapshotXMLElementScope element(*this, elementName);
    if (!element) return true;
    int id = 0;
    if (!DoIOIDReference(attribute, id)) return false;
    ids.push_back(id);
  }
}

int SnapshotXMLIO::IdOf(const TaggedEntity* object) { return object ? object->GetId() : 0; }

TaggedEntity* SnapshotXMLIO::FindObject(Interaction* interaction, int id) const {
  TaggedEntity* const object = BaseOf(interaction)->GetTagManager()->FindTaggedEntityById(id);
  // The present object counts as not found, even though the tag manager knows it.
  return object == presentObject_ ? nullptr : object;
}

// Notes of readers.

namespace {

template <class Map, class Value>
void FindEntries(const Map& map, int second, int third, std::vector<int>& firsts, std::vector<Value>& values) {
  firsts.clear();
  values.clear();
  for (const auto& [key, value] : map) {
    // The search fixes the last two parts of the key; firsts[i] and values[i] come from the same
    // entry.
    if (key[1] != second || key[2] != third) continue;
    firsts.push_back(key[0]);
    values.push_back(value);
  }
}

}  // namespace

void SnapshotXMLIO::AddIdMapEntry(int first, int second, int third, int value) {
  idMap_[{first, second, third}] = value;
}

void SnapshotXMLIO::FindIdMapEntries(int second, int third, std::vector<int>& firsts, std::vector<int>& values) const {
  FindEntries(idMap_, second, third, firsts, values);
}

int SnapshotXMLIO::RemoveIdMapEntry(int first, int second, int third) {
  const auto entry = idMap_.extract({first, second, third});
  // Answers -1 when there was no such entry.
  return entry ? entry.mapped() : -1;
}

void SnapshotXMLIO::AddIdListMapEntry(int first, int second, int third, const std::vector<RefDefPair>& pairs) {
  idListMap_[{first, second, third}] = pairs;
}

void SnapshotXMLIO::FindIdListMapEntries(int second, int third, std::vector<int>& firsts,
                                         std::vector<std::vector<RefDefPair>>& lists) const {
  FindEntries(idListMap_, second, third, firsts, lists);
}

void SnapshotXMLIO::RemoveIdListMapEntry(int first, int second, int third) { idListMap_.erase({first, second, third}); }

}  // namespace VOVERAD019
