#pragma once

#include <array>
#include <map>
#include <set>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

#include "diagnostics/DomElement.h"
#include "diagnostics/XMLIOBase.h"
#include "host/EnumNames.h"
#include "interaction/base/RefDefPair.h"

namespace QOR {
class ReplayPartitionPairArray;
class SnapshotRepresentation;
}  // namespace QOR

namespace VOVERAD019 {

class Dir;
class Interaction;
class TaggedEntity;
struct Vec;
struct Xform;

// What went wrong with one object of a snapshot, by its id, or with the whole document, by id 0.
enum class SnapshotXMLErrorCode : int {
  MissingBody = 1,
  MissingInstance = 3,
  MissingReference = 4,
  UnreadableBody = 6,
  UnreadableFile = 14,
  UnreadableText = 15,
  BadObjectId = 19,  // none, given twice, or naming no object of the wanted class
  MissingRoot = 20,
};

// Writes or reads a snapshot through the same calls, so that an object needs one function for both: each call writes
// the caller's variable into the present element or fills it from there. What is missing reads as the neutral value
// and is no failure. One object does one job and is thrown away.
class SnapshotXMLIO : public QOR::XMLIOBase {
 public:
  explicit SnapshotXMLIO(const std::string& rootName = "QORXML", bool skipsIdCheck = false,
                         bool writesVersionInfo = true);
  ~SnapshotXMLIO() override;
  QOR::BodyIdTable* GetBodyIdTable() override;

  bool IsReading() const { return isReading_; }
  bool SkipsIdCheck() const { return skipsIdCheck_; }

  // Documents. [SnapshotXMLIO.cpp]
  void Clear();  // a new document to write
  void PrepareForLoadOrSave();
  bool Load(const std::string& path, const char* rootTag = nullptr);
  bool LoadNodeFromString(const char* text, const std::string& rootTag);  // below the present element
  bool SaveToFile(const std::string& path, bool append = false);
  void GetCurrentElementText(std::string& text) const;
  void DoVersionInfo();
  void SetError(int objectId, SnapshotXMLErrorCode code) { errors_[objectId] = code; }
  const std::map<int, SnapshotXMLErrorCode>& GetErrors() const { return errors_; }
  // Whether Load insists on the letter case of file names.
  static bool s_getCheckFilenameCaseOnWin32() { return checksFileNameCase_; }
  static void s_setCheckFilenameCaseOnWin32(bool check) { checksFileNameCase_ = check; }

  // The present element. Reading, the elements of each name are found one after the other, whatever the order of the
  // names; an index finds that one.
  bool BeginElement(const std::string& name, int index = -1);
  void EndElement(bool indentsEnd = true, bool addsBlankLine = true);
  int GetChildElementCount(const std::string& name) const;
  bool Rewind(const std::string& name);  // finds the last one again
  bool DeleteElement(const std::string& name, int index = -1);
  bool DeleteChildNodes();  // and attributes and texts
  void AddNewline();
  void AddText(const std::string& text);

  // Values: attributes of the present element, or its text. False only without an element. [SnapshotXMLIOValues.cpp]
  bool DoIO(const char* name, int& value);
  bool DoIO(const char* name, double& value, int precision = kPrecision);
  bool DoIO(const char* name, double& value, double missing, int precision = kPrecision);
  bool DoIO(const char* name, bool& value, bool missing = false);
  bool DoIO(const char* name, std::string& value);  // without a name the text
  bool DoIO(const char* name, const char* value);   // writes only; a reader answers false
  bool DoIO(std::string& value);
  bool DoIO(const char* value);  // writes only
  bool DoIO(double* values, int count, const char* name, bool asElement = false);
  bool DoIO(Vec& value, const char* name, bool asElement = false);
  bool DoIO(Dir& value, const char* name, bool asElement = false);
  bool DoIO(Xform& value, bool asElement = true);
  bool DoIOName(std::string& value) { return DoIO("name", value); }
  bool DoIOName(const char* value) { return DoIO("name", value); }
  // A value without a name is written as an empty text, which reads as the enumeration's default.
  template <class Enum>
  bool DoIOEnum(const char* name, Enum& value, bool* wasEmpty = nullptr);
  template <class Enum>
  bool DoIOEnumOrKeep(const char* name, Enum& value);  // what is missing leaves the value as it is
  bool DoIOEntityClass(const char* name, int& kernelClass, bool* wasEmpty = nullptr);

  // Lists: an element for each entry, which holds it in an attribute.
  bool DoIOIntegerList(const char* name, std::vector<int>& values);
  bool DoIODoubleArray(const char* name, std::vector<double>& values);
  template <class Enum>
  bool DoIOEnumArray(const char* name, std::vector<Enum>& values);
  // Entries of any kind, each read and written by the function.
  template <class Values, class Item>
  bool DoIOList(const char* name, Values& values, const Item& doItem);
  // The same inside an element of their own.
  bool DoIOIntArray(const char* listName, const char* name, const char* attribute, std::vector<int>& values);
  bool DoIORealArray(const char* listName, const char* name, const char* attribute, std::vector<double>& values);

  // Objects, by their ids. [SnapshotXMLIOObjects.cpp]
  // What an id in a file names for the reader. Null for no id, for an object of another kind, and for the one that is
  // being read: nothing holds itself.
  template <class T>
  T* Find(Interaction* interaction, int id) const {
    return dynamic_cast<T*>(FindObject(interaction, id));
  }
  void SetPresentObject(const TaggedEntity* object) { presentObject_ = object; }
  // The object's own. With the check, each may occur only once in the document.
  bool DoIOID(int& id, bool checksId);
  bool DoIOIDReference(const char* name, int& id);
  bool DoIOObjectReferences(const char* elementName, const char* attribute, std::vector<int>& ids);
  // Pointers are found among the interaction's objects, which must have been read before. Null stays in its place.
  template <class Objects>
  bool DoIOTypedObjectReferences(Interaction* interaction, const char* elementName, const char* attribute,
                                 Objects& objects);
  // For lists whose users count on objects: null is left out.
  template <class Objects>
  bool DoIOObjects(Interaction* interaction, const char* elementName, const char* attribute, Objects& objects);
  template <class T>
  bool DoIOReferencePointer(Interaction* interaction, const char* name, T*& object);

  // Notes of readers on what can only be connected later. The key belongs to who makes the entry.
  void AddIdMapEntry(int first, int second, int third, int value);
  void FindIdMapEntries(int second, int third, std::vector<int>& firsts, std::vector<int>& values) const;
  int RemoveIdMapEntry(int first, int second, int third);  // -1 when there is none
  void AddIdListMapEntry(int first, int second, int third, const std::vector<RefDefPair>& pairs);
  void FindIdListMapEntries(int second, int third, std::vector<int>& firsts,
                            std::vector<std::vector<RefDefPair>>& lists) const;
  void RemoveIdListMapEntry(int first, int second, int third);
  bool HasIdMapEntries() const { return !idMap_.empty() || !idListMap_.empty(); }

  // Kernel bodies, and entities by their identifier in a body that was written before. [SnapshotXMLIOBodies.cpp]
  void BeginBodyIdContext();
  bool ToSnapshotEntityDataArray(QOR::SnapshotRepresentation& representation);
  // An id of 0 leaves the body without a row in the table. A free geometry is written in place of a body; the flag, or
  // the element itself, tells that it comes back as one.
  bool DoIOBody(QOR::Version version, QORBody& body, int& id, bool isVirtualGeomPart,
                const QOR::ReplayPartitionPairArray* partitions = nullptr);
  // Whether the reader will find the entity: it lives, in a body that stands in the document.
  bool CanNameEntity(int entity);
  // Free geometry that has been named meanwhile, and not been written. The list is empty then.
  std::vector<int> TakeNamedGeometries() { return std::exchange(namedGeometries_, {}); }
  // Without an element name, the attributes of the present element. Forced, also a null tag is written, and an entity
  // whose body nobody knows.
  bool DoIOEntityTag(int& entity, const char* elementName, bool force = false);
  // For several entities in one element: each has its attributes under names that start with its own.
  bool DoIONamedEntityTag(int& entity, const std::string& name, bool force = false);
  // A list with an element for each entity, whose identifier bears the name of the element. Those that cannot be named
  // are left out.
  bool DoIOEntityElements(const char* name, std::vector<int>& entities);
  bool DoIOEntityOfElement(const char* name, int& entity, bool force = false);  // the same for one, without the element
  bool DoIOEntityTagArray(const char* elementName, std::vector<int>& entities, bool force = false);
  bool DoIOEntityTagArrayArray(const char* listName, const char* elementName, std::vector<std::vector<int>>& lists,
                               bool force = false);
  // What a class and an identifier name in a body, while objects are read; 0 for nothing.
  int FindEntityByIdent(const QORBody& body, int kernelClass, int identifier);
  bool DoIORefDefPair(Interaction* interaction, const char* elementName, RefDefPair& pair);
  bool DoIORefDefPairArray(Interaction* interaction, const char* listName, const char* elementName,
                           std::vector<RefDefPair>& pairs);
  bool DoIORefDefPairArrayArray(Interaction* interaction, const char* outerName, const char* listName,
                                const char* elementName, std::vector<std::vector<RefDefPair>>& lists);
  // What debugging leaves on bodies.
  static bool RemoveDebugAttributes(QOR::Version version, const QORBody& body);
  static bool RemoveDebugAttributesOfDefinition(QOR::Version version, const QORBody& body, const std::string& name);

 private:
  static constexpr int kPrecision = 16;
  using Key = std::array<int, 3>;

  DomElement FindElement(const std::string& name, int index);
  void AddIndentation(DomElement element, const DomElement& below) const;
  void AddEndLayout(DomElement element, bool indentsEnd, bool addsBlankLine) const;
  bool ReadText(const char* name, std::string& text) const;
  bool WriteText(const char* name, const std::string& text);
  bool DoIOEnumValue(const char* name, int& value, const QOR::EnumTable& names, bool* wasEmpty);
  bool CheckIsFinite(double value);  // also tells of one that is not
  bool DoIONumbers(double* values, int count, const char* name);
  static int IdOf(const TaggedEntity* object);
  TaggedEntity* FindObject(Interaction* interaction, int id) const;
  struct EntityAttributes {
    std::string id = "id", kernelClass = "class", bodyId = "bodyId", bodyIndex = "bodyIndex";
  };
  bool NameEntityOwner(int entity, int& bodyId, int& bodyIndex);
  bool DoIOEntityAttributes(int& entity, bool force, const EntityAttributes& names);
  int FindEntity(const QORBody& body, int kernelClass, int identifier);
  bool WriteBody(QOR::Version version, const QORBody& body, int& id, bool isVirtualGeomPart);
  bool ReadBody(QOR::Version version, QORBody& body, int& id, bool isVirtualGeomPart,
                const QOR::ReplayPartitionPairArray* partitions);
  bool WriteRefDefPair(const RefDefPair& pair);
  bool ReadRefDefPair(Interaction* interaction, RefDefPair& pair);

  static bool checksFileNameCase_;

  std::map<Key, int> idMap_;
  std::map<Key, std::vector<RefDefPair>> idListMap_;
  DomElement root_;
  DomElement current_;
  std::vector<std::map<std::string, int>> levels_;  // where the next search for each name starts, for each open element
  bool isReading_ = false;
  const bool skipsIdCheck_;
  const std::string rootName_;
  std::vector<QOR::BodyIdTable> bodyIdContexts_;
  std::map<std::pair<int, EntityClass>, std::unordered_map<int, int>> entitiesOfBodies_;  // by identifier
  std::set<int> seenIds_;
  const TaggedEntity* presentObject_ = nullptr;  // the one that is being read
  std::vector<int> namedGeometries_;
  std::map<int, SnapshotXMLErrorCode> errors_;
};

// Enters an element and leaves it at the end of the block. False when there is none.
class SnapshotXMLElementScope {
 public:
  SnapshotXMLElementScope(SnapshotXMLIO& io, const std::string& name) : io_(io.BeginElement(name) ? &io : nullptr) {}
  ~SnapshotXMLElementScope() {
    if (io_) io_->EndElement();
  }
  SnapshotXMLElementScope(const SnapshotXMLElementScope&) = delete;
  SnapshotXMLElementScope& operator=(const SnapshotXMLElementScope&) = delete;
  explicit operator bool() const { return io_; }

 private:
  SnapshotXMLIO* const io_;
};

template <class Enum>
bool SnapshotXMLIO::DoIOEnum(const char* name, Enum& value, bool* wasEmpty) {
  int number = int(value);
  const bool isDone = DoIOEnumValue(name, number, QOR::TableOf<Enum>(), wasEmpty);
  value = Enum(number);
  return isDone;
}

template <class Enum>
bool SnapshotXMLIO::DoIOEnumOrKeep(const char* name, Enum& value) {
  Enum read = value;
  bool isMissing = false;
  const bool isDone = DoIOEnum(name, read, &isMissing);
  if (!isMissing) value = read;
  return isDone;
}

template <class Values, class Item>
bool SnapshotXMLIO::DoIOList(const char* name, Values& values, const Item& doItem) {
  if (isReading_) values.assign(GetChildElementCount(name), {});
  for (auto& value : values) {
    const SnapshotXMLElementScope element(*this, name);
    if (!element || !doItem(value)) return false;
  }
  return true;
}

template <class Enum>
bool SnapshotXMLIO::DoIOEnumArray(const char* name, std::vector<Enum>& values) {
  return DoIOList(name, values, [this](Enum& value) { return DoIOEnum("type", value); });
}

template <class Objects>
bool SnapshotXMLIO::DoIOTypedObjectReferences(Interaction* interaction, const char* elementName, const char* attribute,
                                              Objects& objects) {
  std::vector<int> ids;
  if (!isReading_) {
    for (const TaggedEntity* object : objects) ids.push_back(IdOf(object));
  }
  if (!DoIOObjectReferences(elementName, attribute, ids)) return false;
  if (!isReading_) return true;

  objects.clear();
  for (const int id : ids) {
    auto* const object = Find<std::remove_pointer_t<typename Objects::value_type>>(interaction, id);
    if (id != 0 && !object) {
      SetError(id, SnapshotXMLErrorCode::BadObjectId);
      return false;
    }
    objects.push_back(object);
  }
  return true;
}

template <class Objects>
bool SnapshotXMLIO::DoIOObjects(Interaction* interaction, const char* elementName, const char* attribute,
                                Objects& objects) {
  const bool isDone = DoIOTypedObjectReferences(interaction, elementName, attribute, objects);
  if (isReading_) std::erase(objects, nullptr);
  return isDone;
}

// Takes over an object that was made to be read, and enters it into its interaction. Null for one that can't be read:
// it may be linked to others already, and ends with the interaction. What it names must tell it until then.
template <class T>
T* ReadNewObject(T* object, SnapshotXMLIO& io) {
  object->NotifyCreated();  // before it tells of values that it gets
  io.SetPresentObject(object);
  const bool isRead = object->DoIO(io);
  io.SetPresentObject(nullptr);
  if (!isRead) {
    object->UseNamedObjects();
    return nullptr;
  }
  object->RegisterWithInteraction();
  return object;
}

template <class T>
bool SnapshotXMLIO::DoIOReferencePointer(Interaction* interaction, const char* name, T*& object) {
  int id = IdOf(object);
  if (!DoIOIDReference(name, id)) return false;
  if (isReading_) object = Find<T>(interaction, id);
  return id == 0 || object;
}

// For links that may lead to several kinds. None is of no kind.
template <class... Kinds>
bool IsAnyOf(const TaggedEntity* object) {
  return (dynamic_cast<const Kinds*>(object) || ...);
}

}  // namespace VOVERAD019
