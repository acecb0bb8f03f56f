/*
 * Takes blends off a body, lets the change happen without them, and puts them on again where their
 * edges are then. The blends are noted as recipes before anything goes, and from then on faces are
 * matched by tag, as the new body numbers them otherwise. Each group of recipes is judged against
 * the body that the groups before it have left. Nothing is finished here: the caller gets the body
 * with its proposal, or nothing as soon as one step fails.
 */
#include "toolkit/change/ways/Returning.h"

#include <algorithm>

#include "kernel/topology/Net.h"
#include "toolkit/change/ways/Fates.h"
#include "toolkit/change/ways/Foreseen.h"
#include "toolkit/identify.h"

namespace toolkit {

using namespace kernel;

namespace {

// Those that follow the change, and those that it has passed.
std::set<int> FindFillets(const Case& change) {
  const std::set<int> passed = change.passings.All();
  std::set<int> fillets;
  BlendFinder finder(kLinear);
  // A passed face counts only if the finder knows it as a blend; one that follows the change needs
  // no such test.
  for (int face = 0; face < std::ssize(change.shape.before.faces); ++face)
    if (change.task.blends.Has(face) || (passed.contains(face) && finder.Find(change.shape.before.faces[face].tag)))
      fillets.insert(face);
  return fillets;
}

// The body as the change leaves it without some blends.
std::optional<Made> ChangeWithout(const Case& change, const std::set<int>& blends) {
  // What else the change has come to is none of their business.
  std::vector<int> moved(blends.begin(), blends.end());
  for (std::size_t i = 0; i < change.shape.before.faces.size(); ++i)
    if (change.shape.IsChanged(i)) moved.push_back(change.shape.before.faces[i].tag);
  // Starts from a copy of the given net, extended round the blends and the changed faces. The
  // blends must go first, for the change is then foreseen on the sharp body.
  Net own = change.task.given;
  ExtendShape(own, moved);
  const std::optional<Net> sharp = ForeseeWithout(blends, std::move(own), change.task.options);
  return sharp ? ForeseeChange(change, *sharp) : std::nullopt;
}

// Of the faces that were read into a net, those that it does not have any more.
std::vector<int> FindGone(const Net& net) {
  TagNumbers left;
  for (const Net::Face& face : net.faces) left.Add(face.tag);
  std::vector<int> gone;
  std::ranges::copy_if(net.read, std::back_inserter(gone),
                       [&](int tag) { return !left.contains(tag) && TheModel().Find<Face>(tag); });
  return gone;
}

}  // namespace

std::optional<Returned> ReturnBlends(Case& change, Losing losing, const std::vector<BlendRecipe>& broken) {
  Shape& shape = change.shape;
  const Blends& blends = change.task.blends;
  if (blends.AreResized() || blends.HoldDistances() || !shape.IsSolid()) return std::nullopt;
  const std::set<int> fillets = FindFillets(change);
  Fates::Gone gone{broken, {}};
  for (const BlendRecipe& recipe : broken) gone.broken.insert(recipe.tag);
  std::set<int> tags = gone.broken;
  // A fillet that is also among the broken edges is not added twice: with 7 broken and fillets 7
  // and 9, the recipes are those of 7 and 9.
  for (BlendRecipe& recipe : RecipesOf(shape.before, std::vector(fillets.begin(), fillets.end())))
    if (tags.insert(recipe.tag).second) gone.all.push_back(std::move(recipe));
  std::optional<Made> changed = gone.all.empty() ? std::nullopt : ChangeWithout(change, tags);
  if (!changed) return std::nullopt;

  Returned returned{std::move(*changed), {.taken = {fillets}}};
  Net& body = returned.made.body;
  const auto mayBeLost = [&](const BlendRecipe& recipe) {
    const bool isOwn = blends.Has(shape.Read(recipe.tag));
    const auto isGone = [&](int under) { return std::ranges::count(body.faces, under, &Net::Face::tag) == 0; };
    // With Own, a passed fillet may not be lost even if what it rested on is gone; that excuse
    // counts only with None, and there not for blends that follow the change.
    return losing == Losing::Any ||
           (losing == Losing::Own ? isOwn : !isOwn && std::ranges::any_of(recipe.unders, isGone));
  };
  // The smaller ones run round the larger ones.
  for (const std::vector<BlendRecipe>& group : LargestFirst(gone.all)) {
    // Made anew for each group, since PutOn has changed the body meanwhile.
    const Fates fates(shape, gone, body);
    std::vector<BlendRecipe> coming, lost;
    for (const BlendRecipe& old : group)
      for (const auto& [recipe, fate] : fates.Of(old)) {
        (fate == Fate::Lost ? lost : coming).push_back(recipe);
        returned.haveAllStayed = returned.haveAllStayed && fate == Fate::Stays;
      }
    for (const BlendRecipe& recipe : lost) {
      const auto takesIn = [&](const BlendRecipe& other) { return fates.TakesIn(other, recipe); };
      // A lost one does no harm where another of its group that comes back takes it in.
      if (!mayBeLost(recipe) && std::ranges::none_of(coming, takesIn)) return std::nullopt;
    }
    // Also true when none is coming, so that PutOn is not called with nothing to do.
    if (std::ranges::all_of(coming, [](const BlendRecipe& recipe) { return recipe.unders.empty(); })) continue;
    if (!PutOn(body, coming)) return std::nullopt;
    returned.blends.insert(returned.blends.end(), coming.begin(), coming.end());
  }
  shape.Read(FindGone(body));  // their names are asked for
  return returned;
}

}  // namespace toolkit
