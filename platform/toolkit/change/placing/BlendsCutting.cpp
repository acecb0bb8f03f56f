// Chamfers and the corners between them.
#include <algorithm>
#include <array>

#include "kernel/geometry/Intersect.h"
#include "toolkit/change/placing/Blends.h"
#include "toolkit/frame.h"
#include "toolkit/relations.h"

namespace toolkit {

using namespace kernel;

namespace {

// By how far the faces beneath have to be offset to meet over both edges of a chamfer: how far from the corner these
// edges lie. It also leads back, with what the angle lacks to a straight one. On a cone each tells of the other edge.
std::array<double, 2> CrossOffsets(double first, double second, const SurfacePtr& chamfer, double angle) {
  if (!As<Plane>(chamfer)) return {second, first};
  const double sine = std::sin(angle), cosine = std::cos(angle);
  return {(second + first * cosine) / sine, (first + second * cosine) / sine};
}

}  // namespace

std::optional<std::array<double, 2>> SizesOfChamfer(int parameterType, const double heights[2], double angle,
                                                    const SurfacePtr& chamfer) {
  const double first = std::abs(heights[0]) / std::sin(angle), second = std::abs(heights[1]) / std::sin(angle);
  switch (parameterType) {
    case KYM::BlendParameters::EdgeOffsets:
      return {{first, second}};
    case KYM::BlendParameters::EdgeOffsetAndAngle:
      return {{first, std::atan2(second * std::sin(angle), first - second * std::cos(angle))}};
    case KYM::BlendParameters::FaceOffsets:
      return CrossOffsets(first, second, chamfer, kPi - angle);
    default:
      return std::nullopt;
  }
}

// How a chamfer is measured, and its sizes: those of the record, or those that it has by its label. None without
// either: then its edges keep their distances from the faces across.
std::optional<Blends::Cut> Blends::CutOf(int face, const double heights[2], double angle) const {
  const KYM_FACE_change_blend_o_s& wish = wishes_.at(face);
  if (wish.parameterCount > 0)
    return Cut{wish.parameterType, wish.parameters[0], wish.parameters[wish.parameterCount - 1]};
  const std::optional<BlendLabel> label = LabelOf(before_.faces[face].tag, KYM::Relation::Chamfer);
  const auto sizes =
      label ? SizesOfChamfer(label->parameterType, heights, angle, before_.faces[face].surface) : std::nullopt;
  return sizes ? std::optional(Cut{label->parameterType, (*sizes)[0], (*sizes)[1]}) : std::nullopt;
}

void Blends::CutEdge(int face, const std::vector<Under>& unders) {
  Require(unders.size() == 2, KYM::Error::BlendDoesNotFit);
  const int under[2] = {unders[0].face, unders[1].face};
  const Vec3 contact[2] = {unders[0].contact, unders[1].contact};
  const auto motion = MotionWith(motions_, before_, under);
  Vec3 places[2];
  for (int i = 0; i < 2; ++i) places[i] = motion ? motion->Point(contact[i]) : contact[i];
  const auto angleBetween = [&under](const Net& net, const Vec3 at[2]) {
    const Vec3 first = OutwardAt(net.faces[under[0]], at[0]), second = OutwardAt(net.faces[under[1]], at[1]);
    return std::acos(std::clamp(-Dot(first, second), -1.0, 1.0));
  };

  // How far the edge on one face lies off the other one.
  double heights[2];
  for (int i = 0; i < 2; ++i) heights[i] = before_.faces[under[1 - i]].surface->Height(contact[i]);
  if (const std::optional<Cut> cut = CutOf(face, heights, angleBetween(before_, contact))) {
    const double angle = angleBetween(net_, places);
    std::array<double, 2> wanted{cut->first, cut->second};
    if (cut->type == KYM::BlendParameters::EdgeOffsetAndAngle)
      wanted[1] = cut->first * std::sin(cut->second) / std::sin(kPi - angle - cut->second);
    if (cut->type == KYM::BlendParameters::FaceOffsets)
      wanted = CrossOffsets(cut->first, cut->second, before_.faces[face].surface, angle);
    for (double& way : wanted) way *= std::sin(angle);
    Require(wanted[0] > kLinear && wanted[1] > kLinear, KYM::Error::BlendDoesNotFit);
    for (int i = 0; i < 2; ++i) heights[i] = std::copysign(wanted[i], heights[i]);
  }

  MeetingPiece rails[2];
  for (int i = 0; i < 2; ++i) {
    const int across = under[1 - i];
    const SurfacePtr over = MakeOffset(net_.faces[across].surface, std::abs(heights[i]) * SideOf(across, heights[i]));
    Require(over != nullptr, KYM::Error::BlendDoesNotFit);
    double least = kEndless;
    for (const MeetingPiece& piece : IntersectSurfaces(net_.faces[under[i]].surface, over).pieces) {
      if (!piece.curve) continue;
      const Vec3 near = piece.curve->Point(piece.curve->Nearest(places[i]));
      if (Distance(near, places[i]) < least) least = Distance(near, places[i]), rails[i] = piece;
    }
    Require(rails[i].curve != nullptr, KYM::Error::BlendDoesNotFit);
    places[i] = rails[i].curve->Point(rails[i].curve->Nearest(places[i]));
  }
  places[1] = rails[1].curve->Point(rails[1].curve->Nearest(places[0]));

  const Vec3 across = places[1] - places[0];
  const auto* line = As<Line>(rails[0].curve);
  const auto* circle = As<Circle>(rails[0].curve);
  SurfacePtr surface;
  if (line && As<Line>(rails[1].curve))
    surface = MakePlane({places[0], Cross(line->direction, across)});
  else if (circle && As<Circle>(rails[1].curve))
    surface = MakeSpun(MakeLine(places[0], Unit(across)), circle->frame.origin, circle->frame.z);
  else
    surface = MakeRuled(*rails[0].curve, rails[0].interval, *rails[1].curve, rails[1].interval);
  Require(surface != nullptr, KYM::Error::BlendDoesNotFit);
  // It looks out as the faces beneath do between them: round a corner the old place may lie across from the new one.
  const Vec3 out = OutwardAt(net_.faces[under[0]], places[0]) + OutwardAt(net_.faces[under[1]], places[1]);
  net_.faces[face].forward = Dot(out, surface->Normal(surface->Nearest(places[0]))) > 0;
  Give(face, surface, {under[0], under[1]});
}

// Between three chamfers, through the points where two of them meet on a face beneath.
void Blends::CutCorner(int face, const std::vector<Under>& unders) {
  std::vector<int> chamfers;
  for (const Under& under : unders) chamfers.push_back(under.face);
  const auto motion = MotionWith(motions_, before_, chamfers);
  std::vector<Vec3> corners;
  for (const Net::Loop& loop : before_.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const Net::Edge& edge = before_.edges[fin.edge];
      const int vertex = fin.forward ? edge.start : edge.end;
      Require(vertex >= 0, KYM::Error::BlendDoesNotFit);
      std::vector<int> meeting = around_.faces[vertex];
      std::erase(meeting, face);
      Require(meeting.size() == 3, KYM::Error::BlendDoesNotFit);
      const Vec3 before = before_.vertices[vertex].point, near = motion ? motion->Point(before) : before;
      const auto corner = TriplePoint(*net_.faces[meeting[0]].surface, *net_.faces[meeting[1]].surface,
                                      *net_.faces[meeting[2]].surface, near);
      Require(corner.has_value(), KYM::Error::BlendDoesNotFit);
      corners.push_back(*corner);
    }
  Require(corners.size() == 3, KYM::Error::BlendDoesNotFit);
  const Vec3 out = Cross(corners[1] - corners[0], corners[2] - corners[0]);
  Require(Length(out) > 0, KYM::Error::BlendDoesNotFit);
  net_.faces[face].forward = true;
  Give(face, MakePlane({corners[0], out}), chamfers);
}

void Blends::Lay(int face, const Clearance& clearance) {
  if (wishes_.contains(clearance.from)) RollOver(clearance.from);
  const Net::Face& chamfer = net_.faces[clearance.from];
  net_.faces[face].forward = chamfer.forward != clearance.isOpposed;
  const double way = chamfer.forward ? clearance.distance : -clearance.distance;
  Give(face, MakeOffset(chamfer.surface, way), {clearance.from});
}

}  // namespace toolkit
