#include "toolkit/edit/Tool.h"

#include <set>

#include "kernel/bx.h"
#include "kernel/model/Contents.h"
#include "kernel/model/Labels.h"
#include "kernel/model/Lists.h"
#include "kernel/model/Session.h"
#include "toolkit/copies.h"
#include "toolkit/frame.h"

namespace toolkit {

using namespace kernel;

namespace {

constexpr const char* kDefinition = "KYM/TOOL";
enum Field { Ints, Reals };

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

int AttributeOf(int body) {
  const Model& model = TheModel();
  const Definition* definition = TheSession().definitions.Find(kDefinition);
  for (const int attribute : Items(model, kAttributes, *model.Head(body)))
    if (definition && model.Get<Attribute>(attribute).definition == definition->tag) return attribute;
  return 0;
}

template <class T>
std::vector<T> FieldOf(int attribute, std::size_t field) {
  const std::shared_ptr<const Fields> fields = TheModel().Get<Attribute>(attribute).fields;
  if (!fields || field >= fields->size() || !(*fields)[field]) return {};
  const auto* values = std::get_if<std::vector<T>>((*fields)[field].get());
  return values ? *values : std::vector<T>();
}

}  // namespace

void Remember(int body, const ToolMemory& memory) {
  std::vector<int> ints{memory.value};
  std::vector<double> reals;
  for (const ToolMemory::Blend& blend : memory.blends) {
    ints.push_back(blend.toolFace), ints.push_back(blend.targetFace);
    reals.push_back(blend.radius);
  }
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
  for (std::size_t i = 0; i < reals.size() && 2 * i + 2 < ints.size(); ++i)
    memory.blends.push_back({ints[2 * i + 1], ints[2 * i + 2], reals[i]});
  return memory;
}

int CopyFaces(std::span<const int> faces, const ToolMemory& memory, std::vector<Event>& events) {
  const Model& model = TheModel();
  Net net = ReadCopies(faces);

  CopyRule rule;
  for (const char* name : {"KYM/PLATE", "KYM/JOINT", "KYM/FEATURE", "KYM/HOLE", "KYM/CREF", "KYM/RELATION"})
    if (const Definition* definition = TheSession().definitions.Find(name)) rule.definitions.push_back(definition->tag);
  const int newest = model.HighestTag();
  const NetResult result = CommitNet(net, rule);
  Require(bool(result), KYM::Error::BadResult);
  SettleCopies(net.body, result.events, newest, false);
  Remember(net.body, memory);
  events = result.events;
  return net.body;
}

}  // namespace toolkit
