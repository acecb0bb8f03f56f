// A profile's wires between a drawing and a sheet that stands on it. Each edge of the sheet is marked: it was there
// before, or the sweep has made it.

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/Profile.h"

namespace VOVERAD019 {
namespace {

// Swept and Own are stored on the edge. None is not written; it is the answer for an edge that has
// no attribute.
enum Marker : int { None = -1, Swept = 0, Own = 1 };

Marker GetMarker(Interaction* interaction, int edge) {
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  const int attribute = kernel.EntityGetFirstAttrib(edge, BaseOf(interaction)->GetProfileEntityAttDefTag());
  int marker = None;
  if (attribute) kernel.AttribGetNthInt(attribute, 0, 0, marker);
  return Marker(marker);
}

bool SetMarker(Interaction* interaction, int edge, Marker marker) {
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  const int definition = BaseOf(interaction)->GetProfileEntityAttDefTag();
  // An attribute from an earlier sweep is used again and its value overwritten, so the edge does
  // not collect a second one.
  int attribute = kernel.EntityGetFirstAttrib(edge, definition);
  return (attribute || kernel.AttribCreateEmpty(edge, definition, attribute)) &&
         kernel.AttribSetInts(attribute, 0, {marker});
}

// What hangs on the edges is copied to what grows from them.
std::set<int> GetHangingEntities(const QORBody& body, QOR::Version version) {
  std::set<int> entities;
  for (const std::vector<int>& list :
       {body.GetGroups(), body.GetAttribsByDefinition(version, false), body.GetCurves(version)}) {
    entities.insert(list.begin(), list.end());
  }
  return entities;
}

}  // namespace

bool Profile::SweepToSheetBody(Interaction* interaction, const QORBody& body, const Dir& direction, double height,
                               std::vector<std::pair<int, int>>& facesOfEdges) {
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  const QOR::Version version = BaseOf(interaction)->GetInterfaceVersion();
  const std::vector<int> listed = body.GetOwnEdges();
  // Both sets must be taken before the sweep, since afterwards old and new can no longer be told
  // apart.
  const std::set<int> own(listed.begin(), listed.end()), before = GetHangingEntities(body, version);
  if (!body.Sweep(direction, height, facesOfEdges)) return false;
  for (const int entity : GetHangingEntities(body, version)) {
    // Deleting one of these may take others of the list along, so each is tested just before its
    // turn.
    if (!before.contains(entity) && kernel.EntityIsValid(entity)) kernel.EntityDelete(entity);
  }
  return std::ranges::all_of(body.GetOwnEdges(),
                             [&](int edge) { return SetMarker(interaction, edge, own.contains(edge) ? Own : Swept); });
}

bool Profile::RevertToWireBody(Interaction* interaction, const QORBody& body) {
  const Profile* const profile = body.IsSheetBody() ? BaseOf(interaction)->GetProfile(body, false) : nullptr;
  if (!profile) return false;
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  const std::vector<int> faces = body.GetOwnFaces();
  if (faces.empty()) return true;
  if (!kernel.FacesDeleteFromSheet(faces, false)) return false;

  // The faces have to be gone by now, as the edges are deleted as wireframe. The markers decide
  // which ones go, so the attributes are removed only after that.
  std::vector<int> swept = body.GetOwnEdges();
  std::erase_if(swept, [profile](int edge) { return profile->IsMarkedAsOwn(edge); });
  // EdgesDeleteWireframe tells of failure by a value other than 0, unlike the calls around it,
  // which answer true for success.
  if (kernel.EdgesDeleteWireframe(swept) || !body.SetType(BX::BodyType::Wire)) return false;
  kernel.EntitiesDelete(body.GetOwnAttribs(BaseOf(interaction)->GetProfileEntityAttDefTag()));

  // What the edges have kept for their curves goes back to these.
  for (const int edge : body.GetOwnEdges()) {
    const int curve = kernel.EdgeGetCurve(edge);
    int base = 0;
    // The base is recorded as an edge, but the groups are made of curves, so its curve is looked
    // up before the two are joined.
    if (kernel.OffsetCurveGetBaseEntity(edge, base) && base) {
      kernel.OffsetCurveGroupJoin(kernel.EdgeGetCurve(base), curve);
      kernel.EntityClearOffsetCurveData(edge);
    }
    kernel.EntityTransferLabelledData(edge, curve, true);
  }
  return true;
}

int Profile::FindWireBodyEdgeForSweptFace(int face) const {
  BXUtils& kernel = BaseOf(GetInteraction())->GetBXUtils();
  const std::vector<int> edges = kernel.FaceGetEdges(face);
  // A swept face is bounded by the edge that it grew from and by edges that the sweep made; the
  // marker picks out the former.
  const auto found =
      std::ranges::find_if(edges, [&](int edge) { return kernel.EntityIsEdgeOfType3701(edge) && IsMarkedAsOwn(edge); });
  return found == edges.end() ? 0 : *found;
}

bool Profile::IsWireBodyEdge(int edge) const {
  // In a plain wire an edge has no fins and needs no marker. With a height, a side edge between
  // two faces has two fins and drops out, while the edge at the bottom and the one at the top have
  // one each, and only the marker tells them apart.
  const std::size_t fins = BXUtils().EdgeGetFins(edge).size();
  return fins == 0 || (fins == 1 && IsMarkedAsOwn(edge));
}

// What has no mark came with a change.
bool Profile::IsMarkedAsOwn(int edge) const {
  const Marker marker = GetMarker(GetInteraction(), edge);
  if (marker != None) return marker == Own;
  // The fallback goes by place: an edge that lies in the profile's plane counts as its own. The
  // plane entity is made just for this test.
  const TemporaryKernelEntity plane(EntityClass::Plane, &position_, &normal_);
  return BXUtils().EntityGeometryIsCoincidentWith(edge, plane.tag());
}

}  // namespace VOVERAD019
