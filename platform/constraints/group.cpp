/*
 * Divides the geometry of a system into groups that relations tie together, and keeps that
 * division up to date as things change. Linking records a relation at each node it involves, and a
 * change of relations touches those nodes, which queues them. Regroup then takes apart the groups
 * of the queued nodes and gathers new ones from their roots, following relations outwards until
 * nothing more joins. A number that rises with each run marks which groups and relations it has
 * already dealt with. The lists drawn from the groups are rebuilt afterwards, and erased nodes go
 * last.
 */
#include <algorithm>
#include <utility>

#include "constraints/system.h"

namespace QS3X160000 {
namespace {

template <class T>
void EraseForgotten(Nodes<T>& list) {
  std::erase_if(list, [](const auto& node) { return node->isErased; });
}

}  // namespace

// May name a node more than once, and Link removes the repeats. Null ends and references are
// skipped, and a node brings its direction and controls along.
std::vector<QS3X_g_node*> System::FindJoined(const Node& relation) {
  std::vector<QS3X_g_node*> joined;
  auto add = [&](QS3X_g_node* node) {
    if (!node) return;
    joined.push_back(node);
    if (node->direction) joined.push_back(node->direction);
    for (auto* control : node->controls) {
      if (control) joined.push_back(control);
    }
  };
  auto addDimension = [&](const Dimension& dimension) {
    for (auto* end : dimension.ends) add(end);
    add(dimension.reference);
    for (auto* parameter : dimension.parameters) add(parameter);
  };
  switch (relation.kind) {
    case QS3X_VRM_all_node_types::D:
    case QS3X_VRM_all_node_types::R:
      addDimension(static_cast<const Dimension&>(relation));
      break;
    case QS3X_VRM_all_node_types::E:
      for (const auto& term : static_cast<const QS3X_e_node&>(relation).terms) {
        add(term.variable->number);
        // An equation is joined to whatever its dimensions measure, so that it ends up in one
        // group with that geometry.
        if (term.variable->dimension) addDimension(*term.variable->dimension);
      }
      break;
    case QS3X_VRM_all_node_types::Rule:
      for (auto* bond : static_cast<const QS3X_rule_node&>(relation).bonds) addDimension(*bond);
      for (const auto& record : static_cast<const QS3X_rule_node&>(relation).records) {
        for (auto* end : record.g) add(end);
      }
      break;
    default:
      break;
  }
  return joined;
}

void System::Touch(QS3X_g_node* node) {
  // Counts every call, even for a node that is already queued; the flag below keeps the node in
  // the list just once.
  ++changesOfFreedom_;
  if (!node->isTouched) touched_.push_back(node);
  node->isTouched = true;
}

void System::Touch(const Node& relation) {
  for (auto* node : relation.joined) Touch(node);
}

void System::Link(Node& relation) {
  relation.joined = FindJoined(relation);
  // Sorting puts repeats side by side for unique. A dimension with the same node at both ends must
  // enter its uses once, because Unlink takes out one entry only.
  std::ranges::sort(relation.joined, {}, &Node::id);
  const auto repeated = std::ranges::unique(relation.joined);
  relation.joined.erase(repeated.begin(), repeated.end());
  for (auto* node : relation.joined) {
    // Inserted by id, which keeps the uses sorted; the binary search in Unlink relies on that.
    node->uses.insert(std::ranges::upper_bound(node->uses, relation.id, {}, &Node::id), &relation);
  }
}

void System::Unlink(Node& relation) {
  for (auto* node : relation.joined) {
    const auto use = std::ranges::lower_bound(node->uses, relation.id, {}, &Node::id);
    // The search gives the first use whose id is not lower, which need not be this relation.
    if (use != node->uses.end() && *use == &relation) node->uses.erase(use);
  }
  relation.joined.clear();
}

void System::Join(Node& relation) {
  // The nodes joined so far are touched before the new ones are found, so both the group that
  // loses the relation and the one that gains it are made anew.
  Part(relation);
  Link(relation);
  Touch(relation);
}

void System::Part(Node& relation) {
  // Comes first, since Unlink empties the list that Touch reads.
  Touch(relation);
  Unlink(relation);
}

// Takes a group apart. Its roots have to find another one.
void System::Dissolve(Group& group, std::vector<QS3X_g_node*>& roots) {
  for (auto* node : group.geometries) {
    if (node->group != &group) continue;
    node->group = nullptr;
    // A root may be handed back once for each of its members. The callers skip it as soon as it
    // has a group.
    if (!node->isErased) roots.push_back(node->Root());
  }
  group.geometries.clear();
}

// Takes over all that another group has gathered.
void System::Merge(Group& group, Group& other) {
  // The other group is left without geometry, by which RegroupTouched knows that it can go.
  for (auto* node : other.geometries) node->group = &group;
  group.geometries.insert(group.geometries.end(), other.geometries.begin(), other.geometries.end());
  group.relations.insert(group.relations.end(), other.relations.begin(), other.relations.end());
  group.hasMoved |= other.hasMoved;
  other.geometries.clear();
  other.relations.clear();
}

// Takes in what moves with the root, and all that relations join to it.
void System::Gather(Group& group, QS3X_g_node* first) {
  // Tells groups of this run from older ones. In run 7, a group marked 7 is merged when it is met,
  // while one marked 6 is taken apart and its roots gathered again.
  group.madeIn = grouping_;
  std::vector<QS3X_g_node*> roots = {first};
  auto join = [&](QS3X_g_node* joined) {
    auto* root = joined->Root();
    // Noted before constants are turned away, so a constant that has moved still marks the group.
    group.hasMoved |= joined->hasMoved;
    if (joined->IsConstant() || root->group == &group) return;
    if (root->group && root->group->madeIn == grouping_) {
      // Gathered before this relation told of its reference.
      Merge(group, *root->group);
      return;
    }
    if (root->group) Dissolve(*root->group, roots);
    roots.push_back(root);
  };
  // The lambda gets itself as an argument, because it has no name to call within its own body.
  auto take = [&](auto&& self, QS3X_g_node* node) -> void {
    node->group = &group;
    group.geometries.push_back(node);
    group.hasMoved |= node->hasMoved;
    for (auto* member : node->members) self(self, member);
    if (node->IsStill()) return;  // a fixed member: a constant for its relations
    // A spline follows the points that hold it.
    for (Node* named : node->namedBy) {
      // Followed in both directions: a point brings in the spline it controls, and further down a
      // spline brings in its controls.
      auto* const spline = named->kind == QS3X_VRM_all_node_types::G ? static_cast<QS3X_g_node*>(named) : nullptr;
      if (spline && !spline->controls.empty()) join(spline);
    }
    for (auto* control : node->controls) {
      if (control) join(control);
    }
    auto const uses = node->uses;  // a dimension that names another reference changes the list
    for (Node* relation : uses) {
      if (relation->visit == grouping_ || relation->isOrphan) continue;
      // Each relation is taken once in a run, however many of its nodes are visited.
      relation->visit = grouping_;
      group.relations.push_back(relation);
      // Asked before the joined nodes are read, since the reference is one of them.
      AskReference(*relation);
      for (auto* joined : relation->joined) join(joined);
    }
  };
  // Roots wait on a stack of their own, so a long chain of relations does not deepen the
  // recursion; only members within members do.
  while (!roots.empty()) {
    auto* root = roots.back();
    roots.pop_back();
    if (!root->group && !root->IsConstant()) take(take, root);
  }
  // Ordered by id, so that the lists do not depend on the way the group was gathered.
  std::ranges::sort(group.geometries, {}, &Node::id);
  std::ranges::sort(group.relations, {}, &Node::id);
}

// Nothing can move an instance that is tied between fixed things: it is a constant, and joins nothing.
void System::PlaceTransforms() {
  std::erase_if(transforms_, [](const auto* transform) { return transform->isErased; });
  for (auto* transform : transforms_) {
    const bool isPlaced = std::ranges::any_of(transform->uses, [](const Node* use) {
      if (use->kind != QS3X_VRM_all_node_types::D || use->isOrphan) return false;
      const auto& ends = static_cast<const Dimension*>(use)->ends;
      return ends[0]->IsFixed() && ends[1]->IsFixed();
    });
    // Stores the new state and compares the old one. Only a change touches the transform;
    // otherwise each run would regroup it for nothing.
    if (std::exchange(transform->isPlaced, isPlaced) != isPlaced) Touch(transform);
  }
}

void System::Regroup() {
  if (!isGrouped_) {
    // Entries of the other lists hold plain pointers to groups, so they are cleared along with
    // them. The loop below does the same for the nodes.
    due_.clear(), watches_.clear(), equations_.clear(), groups_.clear();
    for (const auto& node : g) {
      node->group = nullptr;
      Touch(node.get());
    }
    isGrouped_ = true;
  }
  if (touched_.empty()) return;
  try {
    RegroupTouched();
  } catch (...) {
    // A run that breaks off may leave nodes without a group and no longer queued. Forgetting the
    // division makes the next call start from all nodes.
    isGrouped_ = false;
    throw;
  }
}

void System::RegroupTouched() {
  // Goes first because it may touch transforms, which adds to the list that is walked below.
  PlaceTransforms();
  ++grouping_;
  std::vector<QS3X_g_node*> roots;
  for (auto* node : touched_) {
    node->isTouched = false;
    // Done for erased nodes too, so that their neighbours find a new group.
    if (node->group) Dissolve(*node->group, roots);
    if (node->isErased) continue;
    auto* const root = node->Root();  // perhaps a set that it has just joined
    if (root->group) Dissolve(*root->group, roots);
    roots.push_back(root);
  }
  touched_.clear();
  // The order of the roots decides the order in which new groups are made.
  if (!std::ranges::is_sorted(roots, {}, &Node::id)) std::ranges::sort(roots, {}, &Node::id);
  for (auto* root : roots) {
    if (root->group || root->IsConstant()) continue;
    groups_.push_back(std::make_unique<Group>());
    Gather(*groups_.back(), root);
  }
  // Must precede the next line, which destroys the groups that these pointers name.
  std::erase_if(due_, [](const Group* group) { return group->geometries.empty(); });
  std::erase_if(groups_, [](const auto& group) { return group->geometries.empty(); });
  for (const auto& group : groups_) {
    if (group->state == Component::State::Pending) MakeDue(*group);
  }
  WatchAll();
  // Comes last, because the steps above still read whether a node is erased.
  Sweep();
}

void System::WatchAll() {
  // Built anew from all groups, including those this run left alone. Rules enter none of the three
  // lists.
  watches_.clear();
  equations_.clear();
  collapsible_.clear();
  for (const auto& group : groups_) {
    for (Node* relation : group->relations) {
      if (relation->kind == QS3X_VRM_all_node_types::E) {
        equations_.push_back({static_cast<QS3X_e_node*>(relation), group.get()});
      } else if (relation->kind != QS3X_VRM_all_node_types::Rule) {
        auto* dimension = static_cast<Dimension*>(relation);
        if (dimension->application && CanCollapse(*dimension)) collapsible_.push_back(dimension);
        if (!dimension->own) {
          watches_.push_back({dimension->application, dimension->value, dimension, group.get(), dimension->isRigid});
        }
      }
    }
  }
}

void System::Sweep() {
  // While the system is busy nothing is destroyed. The flag stays set, so a later call catches up.
  if (!hasErased_ || isBusy_) return;
  // Plain pointers go before the nodes themselves, whose flag could not be read afterwards.
  std::erase_if(moved_, [](const auto* node) { return node->isErased; });
  EraseForgotten(g), EraseForgotten(d), EraseForgotten(r), EraseForgotten(e);
  EraseForgotten(v), EraseForgotten(p), EraseForgotten(rules);
  hasErased_ = false;
}

}  // namespace QS3X160000
