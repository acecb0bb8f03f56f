/*
 * Completes a net with the remaining faces of its body, and cuts bodies where their faces meet,
 * giving a result only when that ends in a closed one.
 */
#include "toolkit/change/building/Made.h"

#include <algorithm>
#include <set>

#include "kernel/topology/Net.h"
#include "toolkit/change/building/Untangling.h"
#include "toolkit/change/reading/Joining.h"

namespace toolkit {

using namespace kernel;

Net WithAllOthers(Net faces) {
  Net whole = Packed(std::move(faces));
  const std::vector<int> all = TagsOf(TheModel(), kFaces, TheModel().Get<Body>(whole.body));
  std::set<int> rest(all.begin(), all.end());
  for (const int known : whole.read) rest.erase(known);
  // This must follow the erasing: a face that is there but not whole may be among those read, and
  // its name has to come back into the set.
  for (const Net::Face& face : whole.faces)
    if (face.tag && !face.whole) rest.insert(face.tag);
  ExtendShape(whole, std::vector<int>(rest.begin(), rest.end()));
  return whole;
}

std::optional<Made> CutWhereFacesMeet(Net body, const Box& way, const std::function<bool(int, int)>& mayBeOne) {
  const bool isWhole = Untangle(body, way, mayBeOne) && IsClosed(body);
  return isWhole ? std::optional(Made{std::move(body), true}) : std::nullopt;
}

std::optional<Made> CutHollowsOut(Net body, const Box& way) {
  std::optional<Made> cut = CutWhereFacesMeet(std::move(body), way);
  // A face with neither a name nor a source is new, and a single one turns the result down.
  const auto isOld = [](const Net::Face& face) { return face.tag || !face.from.empty(); };
  return cut && std::ranges::all_of(cut->body.faces, isOld) ? cut : std::nullopt;
}

}  // namespace toolkit
