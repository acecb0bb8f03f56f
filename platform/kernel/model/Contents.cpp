#include "kernel/model/Contents.h"

#include <algorithm>
#include <cassert>
#include <cstdlib>
#include <unordered_map>

#include "kernel/model/Call.h"
#include "kernel/model/Labels.h"
#include "kernel/model/Lists.h"

namespace kernel {

namespace {

void EraseBody(int body) {
  Model& model = TheModel();
  const std::vector<int> content = ContentOf(model, body);
  for (const int tag : content) {
    if (model.Find<Attribute>(tag)) TellDeleted(tag);
  }
  for (const int tag : content) model.Erase(tag);
}

// Gives every tag by which a record names others to a function that may change it.
template <class Visit>
class TagVisitor {
 public:
  explicit TagVisitor(Visit& visit) : visit_(visit) {}

  void operator()(std::monostate&) const {}
  void operator()(Body& b) const {
    Entities(b);
    All(b.regions, b.faces, b.edges, b.vertices, b.geometry, b.groups);
  }
  void operator()(Region& r) const { Entities(r), All(r.shells, r.inBody); }
  void operator()(Shell& s) const { Entities(s), All(s.region, s.inRegion); }
  void operator()(Face& f) const {
    Entities(f);
    All(f.surface, f.loops, f.shells[0], f.shells[1], f.inBody, f.onGeometry);
  }
  void operator()(Loop& l) const { Entities(l), All(l.face, l.firstFin, l.vertex, l.inFace); }
  void operator()(Fin& f) const { Entities(f), All(f.loop, f.edge, f.inLoop, f.nextOnEdge); }
  void operator()(Edge& e) const {
    Entities(e);
    All(e.curve, e.firstFin, e.shell, e.inBody, e.onGeometry);
    for (Edge::End& end : e.ends) All(end.vertex), Ends(end.previous, end.next);
  }
  void operator()(Vertex& v) const {
    Entities(v);
    All(v.point, v.shell, v.inBody);
    Ends(v.firstEnd, v.lastEnd);
  }
  void operator()(Geometry& g) const { Entities(g), All(g.users, g.inBody); }
  void operator()(TransformItem& t) const { Entities(t); }
  void operator()(AppItem& i) const { Entities(i); }
  void operator()(Group& g) const { Entities(g), All(g.members, g.inBody); }
  void operator()(Membership& m) const { Entities(m), All(m.group, m.entity, m.inGroup, m.atEntity); }
  void operator()(Attribute& a) const { Entities(a), All(a.owner, a.atOwner); }

 private:
  void Entities(Entity& head) const { All(head.body, head.attributes, head.memberships); }
  template <class... Fields>
  void All(Fields&... fields) const {
    (One(fields), ...);
  }
  void One(int& tag) const {
    if (tag) visit_(tag);
  }
  void One(List& list) const { One(list.first), One(list.last); }
  void One(Links& links) const { One(links.previous), One(links.next); }
  // Negative for an edge's far end.
  void Ends(EdgeEnd& a, EdgeEnd& b) const {
    for (EdgeEnd* end : {&a, &b}) {
      int edge = std::abs(*end);
      One(edge);
      *end = *end < 0 ? -edge : edge;
    }
  }

  Visit& visit_;
};

}  // namespace

void EraseEntity(int tag) {
  Model& model = TheModel();
  if (model.Find<Body>(tag)) return EraseBody(tag);
  if (model.Find<Attribute>(tag)) return EraseAttribute(tag);
  if (const Geometry* geometry = model.Find<Geometry>(tag)) {
    Require(geometry->users.first == 0, BX::Error::InUse);
    if (geometry->body) Remove(model, kFreeGeometry, geometry->body, tag);
  } else if (const Group* group = model.Find<Group>(tag)) {
    for (const int membership : TagsOf(model, kMembers, *group)) RemoveMember(membership);
    Remove(model, kGroups, model.Get<Group>(tag).body, tag);
  } else {
    Require(model.Find<TransformItem>(tag) || model.Find<AppItem>(tag), BX::Error::WrongEntity);
  }
  LabelsDeleted(tag);
  model.Erase(tag);
}

int CopyBody(int body, int partition) {
  Model& model = TheModel();
  std::vector<int> content = ContentOf(model, body);
  // Lists that ascend by tag are to come out the same.
  std::ranges::sort(content);
  std::unordered_map<int, int> copies;
  const int first = model.HighestTag() + 1;
  for (const int tag : content) copies.emplace(tag, first + static_cast<int>(copies.size()));

  const auto renumber = [&](int& tag) { tag = copies.at(tag); };
  for (const int tag : content) {
    Record record = model.At(tag);
    std::visit(TagVisitor(renumber), record);
    [[maybe_unused]] const int copy = model.Put(partition, std::move(record));
    assert(copy == copies.at(tag));
  }
  for (const int tag : content) {
    if (const Attribute* attribute = model.Find<Attribute>(tag)) TellCopied(tag, copies.at(attribute->owner));
  }
  return copies.at(body);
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
  Remove(model, kFreeGeometry, record.body, geometry);
  PlaceGeometry(geometry, 0);
}

}  // namespace kernel
