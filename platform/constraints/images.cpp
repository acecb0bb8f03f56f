#include <algorithm>

#include "constraints/figures.h"
#include "constraints/system.h"

// What instances show of a part. While an instance stands still, its images are no bodies of their own: they are those
// of the part, seen elsewhere. So placing a part changes nothing about how it moves.
namespace QS3X160000 {

using Role = QS3X_g_node::Role;

const QS3X_g_node* TransformOf(const Node& relation) {
  if (relation.kind != QS3X_VRM_all_node_types::D || relation.isOrphan) return nullptr;
  const auto* const last = static_cast<const Dimension&>(relation).ends.back();
  return last->role == Role::RelativeTransform ? last : nullptr;
}

namespace {

// The relation that makes it an image; null when it is none. A part is seen in its instances, as long as they stand
// still, and what stands beside an instance may be seen in the part.
const Dimension* TieOf(const QS3X_g_node& node) {
  for (const Node* use : node.uses) {
    const QS3X_g_node* const transform = TransformOf(*use);
    if (!transform) continue;
    const auto& dimension = static_cast<const Dimension&>(*use);
    if (dimension.image != &node) continue;
    if (dimension.ends[0] == &node || transform->IsConstant()) return &dimension;
  }
  return nullptr;
}

bool IsProper(const Shape& frame) { return Dot(Cross(frame.x, frame.y), frame.z) > 0; }

}  // namespace

// Whose body it is, when it cannot leave its part. A set is held by two lines that cross.
void System::FindShown(QS3X_g_node& root) {
  const auto isHeldBy = [&](const Dimension* tie) {
    if (!tie || tie->image != tie->ends[1]) return false;
    auto* const part = tie->ends[0]->Root();
    if (tie->ends[0]->IsConstant() || part == &root || (root.role == Role::Set && part->role != Role::Set))
      return false;
    return IsProper(StartShape(tie->ends.back())) && HoldsAtStart(MeasureOf(*tie));
  };
  const auto show = [&](const Dimension& tie) {
    root.shown = tie.ends[0]->Root();
    root.place = std::make_unique<const Shape>(StartShape(tie.ends.back()));
  };
  if (root.role != Role::Set) {
    const Dimension* const tie = root.part ? TieOf(root) : nullptr;
    if (isHeldBy(tie)) show(*tie);
    return;
  }
  std::vector<const Dimension*> lines;
  for (const auto* member : root.members) {
    const Dimension* const tie = member->part && IsLineLike(member->type) ? TieOf(*member) : nullptr;
    if (!isHeldBy(tie)) continue;
    const auto crosses = [&](const Dimension* other) {
      return other->ends[0]->Root() == tie->ends[0]->Root() && other->ends.back() == tie->ends.back() &&
             Length(Cross(StartShape(other->ends[1]).z, StartShape(tie->ends[1]).z)) > kAlike;
    };
    if (std::ranges::any_of(lines, crosses)) return show(*tie);
    lines.push_back(tie);
  }
}

void System::FindImages(Group& group) {
  for (auto* node : group.geometries) {
    const Dimension* const tie = TieOf(*node);
    const QS3X_g_node* const part = tie ? tie->ends[tie->ends[0] == node ? 1 : 0] : nullptr;
    node->part = part && part->part ? part->part : part;
    node->shown = nullptr;
    node->place = nullptr;
  }
  group.hasImages = false;
  for (auto* node : group.geometries) {
    if (!node->set) FindShown(*node);
    group.hasImages = group.hasImages || node->shown;
  }
  // An image may itself be shown elsewhere. In a circle none shows anything.
  for (auto* node : group.geometries) {
    for (size_t i = 0; node->shown && node->shown->shown; ++i) {
      const QS3X_g_node& next = *node->shown;
      const bool isCircle = next.shown == node || i == group.geometries.size();
      node->place = isCircle ? nullptr : std::make_unique<const Shape>(Carried(*next.place, *node->place));
      node->shown = isCircle ? nullptr : next.shown;
    }
  }
}

}  // namespace QS3X160000
