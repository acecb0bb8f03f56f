// Faces are to go, and the others close the gap, which may lie anywhere. It parts again what is to stay apart.
#include <array>

#include "kernel/topology/Net.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

namespace {

Proposal RemovalOf(const Task& task) {
  if (task.removed.empty()) return {};
  return {.taken = {task.removed}, .recipes = task.recipes};
}

// The faces at which some blends end. Larger ones may go on to what lies beyond.
std::vector<int> EndsOf(const Shape& shape, const std::set<int>& blends) {
  std::vector<int> ends;
  for (const int blend : blends)
    for (const Net::Loop& loop : shape.before.faces[blend].loops)
      for (const Net::Fin& fin : loop.fins) {
        const int other = shape.Sides()[fin.edge].Other(blend);
        if (other >= 0 && !IsSmooth(shape.before, shape.Neighbours(), fin.edge))
          ends.push_back(shape.before.faces[other].tag);
      }
  return ends;
}

// Where a chamfer runs on round a fillet, as above the corners of a pocket, it is a cone that leads smoothly from one
// flat piece to the next. Without it these would meet in an edge: so it comes and goes with the fillet, as another one
// between the two. False when there is none.
bool TakeConesRoundFillets(Shape& shape, Proposal& proposal) {
  const std::set<int> fillets = proposal.taken.faces;
  for (const int fillet : fillets) {
    const Net::Face own = shape.before.faces[fillet];  // more is read meanwhile
    const auto group = std::ranges::find_if(proposal.recipes, [&](const std::vector<BlendRecipe>& recipes) {
      return std::ranges::count(recipes, own.tag, &BlendRecipe::tag) > 0;
    });
    if (group == proposal.recipes.end()) continue;
    for (const Net::Fin& fin : FinsRound(own)) {
      const int face = shape.Sides()[fin.edge].Other(fillet);
      if (face < 0 || proposal.taken.faces.contains(face) || !As<Cone>(shape.before.faces[face].surface) ||
          IsSmooth(shape.before, shape.Neighbours(), fin.edge))
        continue;
      shape.Read(shape.before.faces[face].tag);
      const Net::Edge& end = shape.before.edges[fin.edge];
      std::vector<int> beside;  // tags
      for (const Net::Fin& side : FinsRound(shape.before.faces[face])) {
        const Net::Edge& edge = shape.before.edges[side.edge];
        const int other = shape.Sides()[side.edge].Other(face);
        const bool beginsThere = std::ranges::any_of(std::array{edge.start, edge.end}, [&](int vertex) {
          return vertex >= 0 && (vertex == end.start || vertex == end.end);
        });
        if (other >= 0 && !fillets.contains(other) && beginsThere &&
            IsSmooth(shape.before, shape.Neighbours(), side.edge))
          beside.push_back(shape.before.faces[other].tag);
      }
      if (beside.size() != 2 || beside[0] == beside[1]) continue;
      const Net::Face& cone = shape.wished.faces[face];
      group->push_back({.tag = cone.tag,
                        .unders = beside,
                        .place = ArcOf(shape.before, fin).Start(),
                        .surface = cone.surface,
                        .forward = cone.forward});
      proposal.taken.faces.insert(face);
    }
  }
  return proposal.taken.faces.size() > fillets.size();
}

// Blends that cannot just follow go, and come back on the edges that are there then.
bool TakeBlendsOff(Case& change, const std::vector<std::vector<BlendRecipe>>& recipes) {
  const Blends& blends = change.task.blends;
  Shape& shape = change.shape;
  if (blends.HoldDistances() || recipes.empty() || recipes.back().empty()) return false;
  Proposal proposal = RemovalOf(change.task);  // what is removed does not come back with them
  proposal.recipes = recipes;
  const bool isRemoval = !change.task.removed.empty();
  for (int face = 0; face < std::ssize(shape.before.faces); ++face)
    if (blends.Has(face) && (isRemoval || !blends.IsChamfer(face))) proposal.taken.faces.insert(face);
  if (blends.AreResized()) shape.Read(EndsOf(shape, proposal.taken.faces));
  return change.builder.Close(proposal) ||
         (blends.AreResized() && TakeConesRoundFillets(shape, proposal) && change.builder.Close(proposal));
}

}  // namespace

bool CloseRemoved(Case& change) { return change.builder.Close(RemovalOf(change.task)); }

bool CloseWithoutBlends(Case& change) {
  const std::vector<BlendRecipe> recipes = change.task.blends.Recipes();
  const std::vector<std::vector<BlendRecipe>> groups = LargestFirst(recipes);
  return TakeBlendsOff(change, {recipes}) || (groups.size() > 1 && TakeBlendsOff(change, groups));
}

bool RollAnew(Case& change) { return TakeBlendsOff(change, change.task.blends.RecipesLargestFirst()); }

// What only led from one of the removed faces to another goes with them, as the end of a rib whose top is one with that
// of the rib at which it stood. No other face may.
bool CloseBetweenRemoved(Case& change) {
  const Shape& shape = change.shape;
  const std::set<int>& removed = change.task.removed;
  Proposal proposal = RemovalOf(change.task);
  const Around& around = shape.Neighbours();
  const auto isAtRemoved = [&](int vertex) {
    return vertex >= 0 && std::ranges::any_of(around.faces[vertex], [&](int face) { return removed.contains(face); });
  };
  for (int edge = 0; edge < std::ssize(shape.before.edges); ++edge) {
    const auto [left, right] = around.sides[edge];
    const Net::Edge& e = shape.before.edges[edge];
    if (!removed.contains(left) && !removed.contains(right) && isAtRemoved(e.start) && isAtRemoved(e.end))
      proposal.taken.edges.insert(edge);
  }
  for (int face = 0; face < std::ssize(shape.before.faces); ++face) proposal.taken.kept.insert(face);
  return !proposal.taken.edges.empty() && change.builder.Close(proposal);
}

}  // namespace toolkit
