// Faces copied or cut out into a body of their own.
#include <map>
#include <numeric>
#include <set>

#include "toolkit/change/FaceChange.h"
#include "toolkit/edit/Removal.h"
#include "toolkit/edit/Tool.h"
#include "toolkit/frame.h"
#include "toolkit/identify.h"
#include "toolkit/kym.h"

namespace toolkit {
namespace {

using namespace kernel;

// The blends between faces that go and faces that stay.
std::vector<ToolMemory::Blend> BlendsBetween(const std::vector<int>& faces, const std::vector<int>& blends) {
  // ReadShape puts the given blends first, in their order, so blend i is face i of the net and
  // RecipesOf is asked for the faces from 0 on.
  const Model& model = TheModel();
  const Net net = ReadShape(blends);
  std::vector<int> own(blends.size());
  for (std::size_t i = 0; i < own.size(); ++i) own[i] = static_cast<int>(i);
  std::vector<ToolMemory::Blend> between;
  for (const BlendRecipe& recipe : RecipesOf(net, own)) {
    // toolFace holds a plain tag for now, while targetFace gets an ident at once. CutOut turns the
    // tag into the ident of the copy when that exists.
    ToolMemory::Blend blend{0, 0, recipe.radius};
    for (const int under : recipe.unders) {
      const bool goes = std::find(faces.begin(), faces.end(), under) != faces.end();
      (goes ? blend.toolFace : blend.targetFace) = goes ? under : model.Get<Face>(under).ident;
    }
    // Where the faces under a blend all go or all stay, one of the two is still 0 and the blend is
    // left out.
    if (blend.toolFace && blend.targetFace) between.push_back(blend);
  }
  return between;
}

// A copy would be open where a fillet rests on nothing but its faces, and where a patch lies between such fillets.
void AddBlendsWithin(std::vector<int>& faces) {
  const std::vector<int> blends = BlendsOn(faces);
  if (blends.empty()) return;
  const Net net = ReadShape(blends);
  const Around around(net);
  std::vector<int> own(blends.size());
  std::iota(own.begin(), own.end(), 0);
  std::vector<BlendRecipe> recipes = RecipesOf(net, own);
  for (BlendRecipe& recipe : recipes) {
    // A recipe that names no faces under it is a patch, and its neighbours stand in for them. An
    // open edge gives 0, the tag of no face, so a patch that has one does not come in.
    if (!recipe.unders.empty()) continue;
    const int patch = static_cast<int>(std::ranges::find(blends, recipe.tag) - blends.begin());
    for (const Net::Fin& fin : FinsRound(net.faces[patch])) {
      const int other = around.sides[fin.edge].Other(patch);
      recipe.unders.push_back(other < 0 ? 0 : net.faces[other].tag);
    }
  }
  const auto isWithin = [&](const BlendRecipe& recipe) {
    const bool comes =
        std::ranges::all_of(recipe.unders, [&](int under) { return std::ranges::count(faces, under) > 0; });
    if (comes) faces.push_back(recipe.tag);
    return comes;
  };
  // Taking in one blend can complete another, so the rounds go on until one adds nothing. A patch
  // between the fillets 7 and 8 comes in only when both are in the list.
  while (std::erase_if(recipes, isWithin) > 0) {
  }
}

// A feature takes along the fillets within it. Those that lead on smoothly to what stays belong to both.
void TakeInner(std::vector<int>& blends, std::vector<int>& faces) {
  const Net net = ReadShape(blends);
  const Around around(net);
  const std::vector<int> all = blends;
  // Indexes below the number of blends are blends themselves. An open edge gives -1, which falls
  // below it as well, so neither counts as a face that stays.
  const auto stays = [&](int face) {
    return face >= static_cast<int>(all.size()) && std::ranges::count(faces, net.faces[face].tag) == 0;
  };
  std::vector<int> inner;
  for (int i = 0; i < static_cast<int>(all.size()); ++i) {
    const bool isBetween = std::ranges::any_of(FinsRound(net.faces[i]), [&](const Net::Fin& fin) {
      return stays(around.sides[fin.edge].Other(i)) && IsSmooth(net, around, fin.edge);
    });
    if (!isBetween) inner.push_back(all[i]);
  }
  // Both lists of the caller change: the blends shared with what stays remain, and the inner ones
  // become faces like those given, to be copied and removed with them.
  std::erase_if(blends, [&](int blend) { return std::ranges::count(inner, blend) > 0; });
  faces.insert(faces.end(), inner.begin(), inner.end());
}

// What left the body was replaced by its copy, and the rest of the copies are new.
std::vector<Event> Told(std::vector<Event> copied, const std::vector<Event>& removed) {
  // If face 5 was copied to 9 and then deleted, one event tells that 9 replaces 5, and the
  // deletion is left out. If 6 was copied to 10 but lives on, the event loses its origin, so 10
  // counts as new.
  std::set<int> gone;
  for (const Event& event : removed)
    if (event.kind == EventKind::Deleted) gone.insert(event.before[0]);
  std::set<int> replaced;
  for (Event& event : copied) {
    if (event.before.empty()) continue;
    if (gone.contains(event.before[0]))
      event.kind = EventKind::Replaced, replaced.insert(event.before[0]);
    else
      event.before.clear();
  }
  for (const Event& event : removed)
    if (event.kind != EventKind::Deleted || !replaced.contains(event.before[0])) copied.push_back(event);
  return copied;
}

// Answers the body that the faces make up.
int CutOut(std::vector<int> own, const KYM_FACE_cut_o_s& options, Tracker& tracker) {
  std::vector<int> blends = options.dependentBlends ? BlendsOn(own) : std::vector<int>();
  if (options.heal == KYM::Heal::LeaveLaminar)  // they fill the gap that is left
    own.insert(own.end(), blends.begin(), blends.end()), blends.clear();
  // This comes before BlendsBetween, which tells the two sides of a blend by what is in the list
  // of faces that go.
  if (!blends.empty()) TakeInner(blends, own);
  ToolMemory memory{.value = options.value};
  if (!blends.empty()) memory.blends = BlendsBetween(own, blends);

  std::vector<Event> copied;
  // The copy is made first, as RemoveFaces takes these same faces out of the body.
  const int tool = CopyFaces(own, memory, copied);
  // The memory names the copies.
  std::map<int, int> copies;
  for (const Event& event : copied)
    if (!event.before.empty()) copies[event.before[0]] = event.after[0];
  // Each toolFace came from the list that was copied, so the map has an entry for it.
  for (ToolMemory::Blend& blend : memory.blends) blend.toolFace = TheModel().Get<Face>(copies.at(blend.toolFace)).ident;
  Remember(tool, memory);

  Tracker removed;
  RemovalRules rules{options.heal, options.dependentBlends != 0, {}};
  rules.mayCap = false;
  RemoveFaces(own, rules, removed);
  tracker.Add(Told(copied, removed.Events()));
  return tool;
}

}  // namespace
}  // namespace toolkit

using namespace toolkit;

int KYM_FACE_copy(int count, const int* faces, const KYM_FACE_copy_o_s* options, int* body,
                  KYM_ENTITY_track_r_s* tracking) {
  return ChangeCall(
      "KYM_FACE_copy",
      [&] {
        const auto bodies = ByBody(count, faces);
        kernel::Require(bodies.size() == 1, KYM::Error::DifferentBodies);
        std::vector<kernel::Event> events;
        ToolMemory memory{.value = kernel::Chosen(options).value};
        std::vector<int> all(faces, faces + count);
        // Fillets may join the list here, so the copy can hold more faces than were asked for.
        AddBlendsWithin(all);
        const int copy = CopyFaces(all, memory, events);
        Tracker tracker;
        tracker.Add(events);
        tracker.Give(tracking);
        kernel::Put(body, copy);
      },
      count);
}

int KYM_FACE_cut(int count, const int* faces, const KYM_FACE_cut_o_s* options, int* body,
                 KYM_ENTITY_track_r_s* tracking) {
  return ChangeCall(
      "KYM_FACE_cut",
      [&] {
        const KYM_FACE_cut_o_s chosen = kernel::Chosen(options);
        const auto bodies = ByBody(count, faces);
        kernel::Require(bodies.size() == 1, KYM::Error::DifferentBodies);
        const std::vector<int>& own = bodies.begin()->second;
        std::vector<int> all = own;
        if (chosen.dependentBlends && chosen.heal == KYM::Heal::CloseOrCap)
          std::ranges::copy(BevelsPast(own), std::back_inserter(all));
        Tracker tracker;
        int tool = 0;
        // Without the bevels where these cannot go.
        const auto cut = [&](Tracker& told) { tool = CutOut(all, chosen, told); };
        // TryChange answers true where the cut with the bevels did not work out. Then, or where
        // there were no bevels to add, only the given faces are cut, and a failure of that is not
        // caught here.
        if (all.size() == own.size() || TryChange(tracker, cut)) tool = CutOut(own, chosen, tracker);
        tracker.Give(tracking);
        kernel::Put(body, tool);
      },
      count);
}

int KYM_BODY_is_paste_tool(int body, const KYM_options_s*, BX_LOGICAL_t* isTool) {
  // The memory that CutOut stores with Remember is what marks a body as a tool; its shape is not
  // looked at.
  return AskCall(
      "KYM_BODY_is_paste_tool", [&] { kernel::Put<BX_LOGICAL_t>(isTool, MemoryOf(body).has_value()); }, body);
}
