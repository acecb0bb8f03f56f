/*
 * Sorts out the groups that came along when faces were copied into a body. Each copy is first
 * paired with its source, then erased, kept or joined to a feature the body has, by comparing what
 * the two stand on. Joints are made anew at the end from the plates that are left.
 */
#include "toolkit/copies.h"

#include <algorithm>
#include <map>
#include <set>

#include "kernel/model/Contents.h"
#include "kernel/model/Labels.h"
#include "toolkit/features.h"
#include "toolkit/references.h"
#include "toolkit/relations.h"

namespace toolkit {

using namespace kernel;

namespace {

// The groups of what was copied, each with its copy: the kernel makes these in the order of their sources.
std::map<int, int> CopiedGroups(int body, std::span<const Event> events, int newest, bool wereAllCopied) {
  // Pairing goes by order alone: sources 12 and 15 with new groups 41 and 43 give 12 to 41 and 15
  // to 43. A source that the kernel did not copy would shift all pairs after it, so groups of no
  // kind are left out unless all were copied.
  const Model& model = TheModel();
  std::set<int> sources;
  for (const Event& event : events) {
    if (event.kind != EventKind::Created || event.before.empty()) continue;
    for (const int membership : Items(model, kMemberships, *model.Head(event.before[0]))) {
      const int group = model.Get<Membership>(membership).group;
      if (wereAllCopied || KindOf(group) != Kind::None) sources.insert(group);
    }
  }
  std::map<int, int> copies;
  auto source = sources.begin();
  for (const int group : Items(model, kGroups, model.Get<Body>(body)))
    if (group > newest && source != sources.end()) copies[*source++] = group;
  return copies;
}

// A feature may leave its unders behind.
std::size_t CountStands(int item) {
  const std::vector<Member> members = MembersOf(item);
  if (!IsFeature(item)) return members.size();
  const std::vector<int>& ints = IntsOf(item);
  return std::ranges::count_if(members, [&](const Member& member) { return RowOf(ints, member.label).isTopol; });
}

// Two plates may lead to the same joint, and the set has it made once. A joint is made only if
// each of its plates has a copy that is still live.
void CopyJoints(int body, const std::map<int, int>& copies) {
  std::set<int> joints;
  for (const auto& [source, copy] : copies)
    if (KindOf(source) == Kind::Plate)
      for (const Member& place : PlacesOf(source)) joints.insert(place.item);
  for (const int joint : joints) {
    const std::vector<Member> plates = MembersOf(joint);
    const auto isHere = [&](const Member& plate) {
      const auto copy = copies.find(plate.entity);
      return copy != copies.end() && TheModel().IsLive(copy->second);
    };
    if (KindOf(joint) != Kind::Joint || !std::ranges::all_of(plates, isHere)) continue;
    const int copy = MakeItem(Kind::Joint, body, IntsOf(joint), RealsOf(joint));
    for (const Member& plate : plates) AddMember(copy, copies.at(plate.entity), plate.label);
  }
}

}  // namespace

void SettleCopies(int body, std::span<const Event> events, int newest, bool wereAllCopied, bool keepsLessenedFeatures) {
  const std::map<int, int> copies = CopiedGroups(body, events, newest, wereAllCopied);
  for (const auto& [source, copy] : copies) {
    const Kind kind = KindOf(copy);
    if (kind == Kind::None) continue;
    // What runs between bodies is erased even when its copy is complete.
    const bool isAcross = (kind == Kind::Relation && IntsOf(source)[Number] != 0) ||
                          (kind == Kind::Reference && RunsBetweenBodies(source));
    const bool mayLose = keepsLessenedFeatures && kind == Kind::Feature;
    // If 3 of 4 members came along, only a feature that may lose some stays; with none left, it
    // goes too.
    if (isAcross || CountStands(copy) == 0 || (CountStands(copy) != CountStands(source) && !mayLose)) {
      EraseEntity(copy);
      continue;
    }
    if (kind != Kind::Feature || IntsOf(copy)[Identifier] == 0) continue;
    // The copy is itself among the items found, so it has to be passed over.
    for (const int own : ItemsIn(body, Kind::Feature, IntsOf(copy)[Identifier]))
      if (own != copy && IntsOf(own)[Type] == IntsOf(copy)[Type]) {
        JoinFeature(own, copy);
        break;
      }
  }
  // Comes last, as the loop above may have erased copies of plates.
  CopyJoints(body, copies);
}

}  // namespace toolkit
