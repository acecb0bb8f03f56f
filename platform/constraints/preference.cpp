#include "constraints/preference.h"

#include <algorithm>

#include "constraints/nodes.h"

namespace QS3X160000 {
namespace {

using Role = QS3X_g_node::Role;
using G = QS3X_QSN3_g_type;

// The transform through which a relation ties an image to its part; null for other relations.
const QS3X_g_node* TransformOf(const Node& relation) {
  if (relation.kind != QS3X_VRM_all_node_types::D || relation.isOrphan) return nullptr;
  const auto* const last = static_cast<const Dimension&>(relation).ends.back();
  return last->role == Role::RelativeTransform ? last : nullptr;
}

bool IsCurve(QS3X_QSN3_g_type type) {
  return type == G::Line || type == G::Circle || type == G::Ellipse || type == G::SplineCurve ||
         type == G::ParametricCurve;
}

}  // namespace

const QS3X_g_node* PartOf(const QS3X_g_node& node) {
  for (const Node* use : node.uses) {
    const QS3X_g_node* const transform = TransformOf(*use);
    if (!transform) continue;
    const auto& dimension = static_cast<const Dimension&>(*use);
    if (dimension.image != &node) continue;
    const bool isOfSecond = dimension.ends[0] == &node;
    const QS3X_g_node* const shown = dimension.ends[isOfSecond ? 1 : 0];
    if (isOfSecond || transform->IsConstant()) return shown->part ? shown->part : shown;
  }
  return nullptr;
}

Rank RankOf(const QS3X_g_node& node) {
  if (node.standsForOthers) return Rank::StandIn;
  if (node.role == Role::Parameter) return Rank::Place;
  if (node.role == Role::RelativeTransform || node.IsNumber()) return Rank::Face;
  if (node.part || std::ranges::any_of(node.members, &QS3X_g_node::part)) return Rank::Image;
  if (node.role == Role::Set) {
    const auto isOfFrame = [](const QS3X_g_node* member) {
      return member->role == Role::Set ? RankOf(*member) == Rank::Frame
                                       : member->type == G::Point || member->type == G::Line;
    };
    return std::ranges::all_of(node.members, isOfFrame) ? Rank::Frame : Rank::Face;
  }
  if (node.type == G::Point) return Rank::Point;
  return IsCurve(node.type) ? Rank::Edge : Rank::Face;
}

}  // namespace QS3X160000
