/*
 * Erases and copies bodies, and moves geometry in and out of them, so that tags and lists still
 * match afterwards. A copy goes by way of plain records: TakeContent turns tags into places
 * counted from 1, and PutContent adds the highest tag so far to each place. Both go by ascending
 * tags, which also lets CopyBody pair an old attribute with its copy. PlaceGeometry updates the
 * geometry itself, while its callers here keep the body's list of free geometry.
 */
#include "kernel/model/Contents.h"

#include <algorithm>
#include <unordered_map>

#include "kernel/model/Call.h"
#include "kernel/model/Describe.h"
#include "kernel/model/Labels.h"
#include "kernel/model/Lists.h"

namespace kernel {

namespace {

// Callbacks are told in a first pass, while the records that TellDeleted reads still exist. No
// list is unlinked, since owners and items go together.
void EraseBody(int body) {
  Model& model = TheModel();
  const std::vector<int> content = ContentOf(model, body);
  for (const int tag : content) {
    if (model.Find<Attribute>(tag)) TellDeleted(tag);
  }
  for (const int tag : content) model.Erase(tag);
}

}  // namespace

void EraseEntity(int tag) {
  Model& model = TheModel();
  if (model.Find<Body>(tag)) return EraseBody(tag);
  if (model.Find<Attribute>(tag)) return EraseAttribute(tag);
  if (const Geometry* geometry = model.Find<Geometry>(tag)) {
    Require(geometry->users.first == 0, BX::Error::InUse);
    if (geometry->body) Remove(model, kFreeGeometry, geometry->body, tag);
  } else if (const Group* group = model.Find<Group>(tag)) {
    // TagsOf gives a copy of the list, which RemoveMember shortens at each step.
    for (const int membership : TagsOf(model, kMembers, *group)) RemoveMember(membership);
    Remove(model, kGroups, model.Get<Group>(tag).body, tag);
  } else {
    Require(model.Find<TransformItem>(tag) || model.Find<AppItem>(tag), BX::Error::WrongEntity);
  }
  LabelsDeleted(tag);
  model.Erase(tag);
}

std::vector<Record> TakeContent(int body) {
  const Model& model = TheModel();
  std::vector<int> content = ContentOf(model, body);
  // Lists that ascend by tag are to come out the same.
  std::ranges::sort(content);
  std::unordered_map<int, int> places;
  for (const int tag : content) places.emplace(tag, static_cast<int>(places.size()) + 1);

  std::vector<Record> records;
  // Tags 12, 15 and 40 become 1, 2 and 3; at() throws if a record names an entity outside the
  // body.
  TagVisitor toPlaces([&](int& tag) { tag = places.at(tag); });
  for (const int tag : content) Describe(toPlaces, records.emplace_back(model.At(tag)));
  return records;
}

int PutContent(int partition, std::vector<Record> records) {
  Model& model = TheModel();
  const int before = model.HighestTag();
  const auto body = std::ranges::find_if(records, [](const Record& r) { return std::holds_alternative<Body>(r); });
  // With 100 as the highest tag, places 1 to 3 become 101 to 103. This needs Put to hand out the
  // next tags in turn, and a Body among the records.
  const int bodyTag = before + 1 + static_cast<int>(body - records.begin());
  TagVisitor toTags([&](int& place) { place += before; });
  for (Record& record : records) {
    Describe(toTags, record);
    HeadOf(record)->body = bodyTag;
    model.Put(partition, std::move(record));
  }
  return bodyTag;
}

int CopyBody(int body, int partition) {
  const Model& model = TheModel();
  const int before = model.HighestTag();
  const int copy = PutContent(partition, TakeContent(body));
  std::vector<int> content = ContentOf(model, body);
  std::ranges::sort(content);
  // Sorted as in TakeContent, so the entity at index i has its copy at before + 1 + i.
  for (std::size_t i = 0; i < content.size(); ++i) {
    const Attribute* const attribute = model.Find<Attribute>(before + 1 + static_cast<int>(i));
    if (attribute) TellCopied(content[i], attribute->owner);
  }
  return copy;
}

int CreateGeometry(int partition, GeometryValue value) {
  Geometry geometry;
  geometry.value = std::move(value);
  return TheModel().Create(partition, 0, std::move(geometry));
}

void PlaceGeometry(int geometry, int body) {
  Model& model = TheModel();
  const int partition = model.Get<Geometry>(geometry).partition;
  if (model.Get<Geometry>(geometry).body != body) {
    // A group lies in one body, so its memberships cannot follow the geometry to another.
    for (const int membership : TagsOf(model, kMemberships, *model.Head(geometry))) RemoveMember(membership);
  }
  model.Place(geometry, partition, body);
  model.EditHead(geometry).ident = body ? model.Edit<Body>(body).nextIdent++ : 0;
  for (const int attribute : TagsOf(model, kAttributes, *model.Head(geometry))) model.Place(attribute, partition, body);
}

void AddFreeGeometry(int geometry, int body) {
  Model& model = TheModel();
  const Geometry& record = model.Get<Geometry>(geometry);
  Require(record.body == 0, BX::Error::InUse);
  Require(record.partition == model.Get<Body>(body).partition, BX::Error::CannotDo);
  PlaceGeometry(geometry, body);
  Append(model, kFreeGeometry, body, geometry);
}

void RemoveFreeGeometry(int geometry) {
  Model& model = TheModel();
  const Geometry& record = model.Get<Geometry>(geometry);
  Require(record.users.first == 0, BX::Error::InUse);
  // Must come first, while the record still names the body whose list is to be changed.
  Remove(model, kFreeGeometry, record.body, geometry);
  PlaceGeometry(geometry, 0);
}

}  // namespace kernel
