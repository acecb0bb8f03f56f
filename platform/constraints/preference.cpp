#include "constraints/preference.h"

#include <algorithm>

#include "constraints/nodes.h"

namespace QS3X160000 {
namespace {

using Role = QS3X_g_node::Role;
using G = QS3X_QSN3_g_type;

bool IsCurve(QS3X_QSN3_g_type type) {
  return type == G::Line || type == G::Circle || type == G::Ellipse || type == G::SplineCurve ||
         type == G::ParametricCurve;
}

// Whether it says where an instance stands: the part's own frame is fixed.
bool PlacesPart(const QS3X_g_node& transform) {
  return !transform.IsConstant() && std::ranges::any_of(transform.uses, [](const Node* use) {
    return TransformOf(*use) && static_cast<const Dimension&>(*use).ends.front()->IsFixed();
  });
}

bool IsInPlacedPart(const QS3X_g_node* node) {
  return std::ranges::any_of(node->uses, [&](const Node* use) {
    const QS3X_g_node* const transform = TransformOf(*use);
    return transform && static_cast<const Dimension&>(*use).image == node && PlacesPart(*transform);
  });
}

// A drawn edge to which a rule ties its ends is one with them, and with the plane of the drawing. What is dragged has
// further planes, along which it goes.
bool IsDrawnEdge(const QS3X_g_node& set) {
  int edges = 0, planes = 0;
  for (const QS3X_g_node* const member : set.members) {
    if (member->standsForOthers) {
      ++planes;
    } else if (member->type != G::Point) {
      if (!IsCurve(member->type)) return false;
      ++edges;
    }
  }
  return edges == 1 && planes == 1;
}

// Whether a face that can move runs through the point.
bool IsOnFace(const QS3X_g_node& point) {
  return std::ranges::any_of(point.uses, [](const Node* use) {
    if (use->kind != QS3X_VRM_all_node_types::D) return false;
    const auto& dimension = static_cast<const Dimension&>(*use);
    return dimension.type == QS3X_QSN3_d_type::Coincident && std::ranges::any_of(dimension.ends, [](const auto* end) {
             return end && end->type != G::Point && !IsCurve(end->type) && !end->IsStill();
           });
  });
}

// Whether others are images of each other in it.
bool IsMirrorLine(const QS3X_g_node& line) {
  return line.type == G::Line && std::ranges::any_of(line.uses, [&](const Node* use) {
           if (use->kind != QS3X_VRM_all_node_types::D || use->isOrphan) return false;
           const auto& dimension = static_cast<const Dimension&>(*use);
           return dimension.type == QS3X_QSN3_d_type::Symmetric && dimension.ends.back() == &line;
         });
}

}  // namespace

Rank RankOf(const QS3X_g_node& node) {
  if (node.standsForOthers) return Rank::StandIn;
  if (node.role == Role::Parameter) return Rank::Place;
  if (node.role == Role::RelativeTransform) return PlacesPart(node) ? Rank::StandIn : Rank::Face;
  if (node.IsNumber()) return Rank::Face;
  if (node.part || std::ranges::any_of(node.members, &QS3X_g_node::part)) return Rank::Image;
  if (node.role == Role::Set) {
    if (std::ranges::any_of(node.members, IsInPlacedPart)) return Rank::Placed;
    if (IsDrawnEdge(node)) return Rank::Edge;
    const auto isOfFrame = [](const QS3X_g_node* member) {
      return member->role == Role::Set ? RankOf(*member) == Rank::Frame
                                       : member->type == G::Point || member->type == G::Line;
    };
    return std::ranges::all_of(node.members, isOfFrame) ? Rank::Frame : Rank::Face;
  }
  if (IsInPlacedPart(&node)) return Rank::Image;
  if (node.type == G::Point) return IsOnFace(node) ? Rank::Point : Rank::Corner;
  if (node.isDatum || IsMirrorLine(node)) return Rank::Datum;
  return IsCurve(node.type) ? Rank::Edge : Rank::Face;
}

}  // namespace QS3X160000
