/*
 * Stores a ToolMemory on a body as an attribute with one field of integers and one of reals, and
 * makes such bodies by copying faces. CopyFaces measures how the source turns at the edges where
 * the copy is cut out, commits the copy, and passes the result to Remember. MemoryOf reads the
 * same layout back, so the two must change together.
 */
#include "toolkit/edit/Tool.h"

#include <cmath>
#include <set>

#include "kernel/bx.h"
#include "kernel/model/Labels.h"
#include "kernel/model/Lists.h"
#include "kernel/model/Session.h"
#include "kernel/topology/Walk.h"
#include "toolkit/change/reading/Around.h"
#include "toolkit/copies.h"
#include "toolkit/edit/Ends.h"
#include "toolkit/frame.h"
#include "toolkit/identify.h"

namespace toolkit {

using namespace kernel;

namespace {

constexpr const char* kDefinition = "KYM/TOOL";
enum Field { Ints, Reals };
constexpr int kNoFace = 0;  // where a blend has that of the target: it is a side

// Created on first use and found by name afterwards. The order of the types must match the Field
// enum, which is used as the index of the fields.
int ToolDefinition() {
  if (const Definition* known = TheSession().definitions.Find(kDefinition)) return known->tag;
  int owner = BX_CLASS_body, types[] = {BX::FieldType::Ints, BX::FieldType::Doubles}, definition = 0;
  const char* names[] = {"ints", "reals"};
  BX_ATTDEF_sf_s wish;
  wish.name = kDefinition;
  wish.ownerCount = 1, wish.owners = &owner;
  wish.fieldCount = 2, wish.fieldTypes = types, wish.fieldNames = names;
  const int code = BX_ATTDEF_create_2(&wish, &definition);
  Require(code == BX::Error::Ok, code);
  return definition;
}

// Gives 0 where the body has none. It only looks the definition up, so reading a memory does not
// create one. Head is dereferenced at once, so the body must exist.
int AttributeOf(int body) {
  const Model& model = TheModel();
  const Definition* definition = TheSession().definitions.Find(kDefinition);
  for (const int attribute : Items(model, kAttributes, *model.Head(body)))
    if (definition && model.Get<Attribute>(attribute).definition == definition->tag) return attribute;
  return 0;
}

template <class T>
std::vector<T> FieldOf(int attribute, std::size_t field) {
  // A missing field, or one that holds another type, reads as empty.
  const std::shared_ptr<const Fields> fields = TheModel().Get<Attribute>(attribute).fields;
  if (!fields || field >= fields->size() || !(*fields)[field]) return {};
  const auto* values = std::get_if<std::vector<T>>((*fields)[field].get());
  return values ? *values : std::vector<T>();
}

// By how much the outside turns over an edge, from one face of a body to a plane one.
std::optional<double> TurnTo(int plane, int edge, int face) {
  const Model& model = TheModel();
  const SurfacePtr &own = SurfaceOf(model, model.Get<Face>(face)), &beyond = SurfaceOf(model, model.Get<Face>(plane));
  if (!own || !beyond || !As<Plane>(*beyond) || !CurveOf(model, model.Get<Edge>(edge))) return {};
  const Arc arc = ArcRound(face, edge);
  const Vec3 p = arc.curve->Point(arc.within.Middle()), up = OutwardAt(face, p), to = OutwardAt(plane, p);
  // Measured at the middle of the edge. If both normals agree this is atan2(0, 1), no turn; if the
  // plane looks along the cross product it is atan2(1, 0), a positive quarter turn.
  return std::atan2(Dot(to, Cross(arc.Tangent(arc.within.Middle()), up)), Dot(to, up));
}

// None where the faces are only a part of what stands there.
Turns TurnsBeyond(std::span<const int> faces, const Net& copies) {
  // Edges between two of the faces are skipped, and so are those for which TurnTo has no answer.
  // The turns are kept only if ClosesAsItWas accepts them as a whole. Needs at least one face.
  const std::set<int> own(faces.begin(), faces.end());
  Turns turns;
  for (const int face : faces)
    for (const auto& [beyond, edge] : FacesAcross(face))
      if (!own.contains(beyond))
        if (const auto turn = TurnTo(beyond, edge, face)) turns[edge] = *turn;
  return ClosesAsItWas(copies, turns, TheModel().Get<Face>(faces[0]).body) ? turns : Turns();
}

}  // namespace

// The value comes first, then two integers and one real for each entry. Value 7, a blend of faces
// 12 and 30 with radius 2 and a side at edge 41 with turn 1.5 give {7, 12, 30, 41, 0} and {2,
// 1.5}. A blend needs a target face other than kNoFace, or it reads back as a side.
void Remember(int body, const ToolMemory& memory) {
  std::vector<int> ints{memory.value};
  std::vector<double> reals;
  for (const ToolMemory::Blend& blend : memory.blends) {
    ints.push_back(blend.toolFace), ints.push_back(blend.targetFace);
    reals.push_back(blend.radius);
  }
  for (const ToolMemory::Side& side : memory.sides) {
    ints.push_back(side.edge), ints.push_back(kNoFace);
    reals.push_back(side.turn);
  }
  // An attribute already there is written over, so remembering again does not add a second.
  const int known = AttributeOf(body);
  const int attribute = known ? known : CreateAttribute(body, ToolDefinition());
  SetField(attribute, Ints, ints);
  SetField(attribute, Reals, reals);
}

std::optional<ToolMemory> MemoryOf(int body) {
  Require(TheModel().Find<Body>(body) != nullptr, KYM::Error::WrongEntity);
  const int attribute = AttributeOf(body);
  if (attribute == 0) return std::nullopt;
  const std::vector<int> ints = FieldOf<int>(attribute, Ints);
  const std::vector<double> reals = FieldOf<double>(attribute, Reals);
  ToolMemory memory;
  if (!ints.empty()) memory.value = ints[0];
  // Stops at the shorter field: entry i needs integers up to place 2 * i + 2, so two entries need
  // five.
  for (std::size_t i = 0; i < reals.size() && 2 * i + 2 < ints.size(); ++i)
    if (ints[2 * i + 2] == kNoFace)
      memory.sides.push_back({ints[2 * i + 1], reals[i]});
    else
      memory.blends.push_back({ints[2 * i + 1], ints[2 * i + 2], reals[i]});
  return memory;
}

int CopyFaces(std::span<const int> faces, ToolMemory& memory, std::vector<Event>& events) {
  const Model& model = TheModel();
  Net net = ReadCopies(faces);
  const Turns turns = TurnsBeyond(faces, net);
  // Kept by place, since the new edges have their tags only after the commit, while the turns are
  // keyed by edges of the source.
  std::map<int, double> sides;  // by place in the net
  for (int i = 0; i < std::ssize(net.edges); ++i)
    if (const auto turn = turns.find(net.edges[i].from.front()); turn != turns.end()) sides[i] = turn->second;

  CopyRule rule;
  for (const char* name : {"KYM/PLATE", "KYM/JOINT", "KYM/FEATURE", "KYM/HOLE", "KYM/CREF", "KYM/RELATION"})
    if (const Definition* definition = TheSession().definitions.Find(name)) rule.definitions.push_back(definition->tag);
  // Taken before CommitNet adds entities, so it marks the tags that were there already.
  const int newest = model.HighestTag();
  const NetResult result = CommitNet(net, rule);
  Require(bool(result), KYM::Error::BadResult);
  SettleCopies(net.body, result.events, newest, false);
  // The sides are added to the caller's memory, behind those it brought, and name the new edges by
  // ident instead of tag. This has to come before Remember, which writes the memory as it stands.
  for (const auto& [edge, turn] : sides) memory.sides.push_back({model.Get<Edge>(net.edges[edge].tag).ident, turn});
  Remember(net.body, memory);
  events = result.events;
  return net.body;
}

}  // namespace toolkit
