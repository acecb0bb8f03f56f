/*
 * Carries out the calls for profiles, 3D sketches and wire bodies: creating drawings from wires,
 * reading them back, deleting profile edges, and splitting or knitting wires at vertices. Host
 * arrays and points are converted on the way in, the work is done by the Interaction, the drawing
 * classes or the direct edits, and tags are converted on the way out. Options are separate
 * objects: a create call returns their tag, setters fill them, and DeleteProfileEdges or
 * CreateWireBodies reads them by that tag. Profiles and 3D sketches share the rule that a wire
 * already held by either one cannot enter a new drawing.
 */
#include "sheetmetal/Profile.h"

#include "api/Entries.h"
#include "api/HostGeometry.h"
#include "api/OptionsObjects.h"
#include "interaction/Interaction.h"
#include "modelling/DirectEdits.h"
#include "modelling/Model.h"
#include "modelling/options/CreateWireBodiesOptions.h"
#include "modelling/options/PlainOptions.h"
#include "sheetmetal/ThreeDSketch.h"

namespace VOVERAD019::Implementation {
namespace {

// Shared by the two delete-option getters, so both report the same failure code.
const OptionsFields<DeleteProfileEdgesOptions> kDeleteFields = {ResultTypeFailed};

// Keeps the order of the pairs, with the tag becoming the curve and the index its end. EndsToHost
// is the exact reverse.
std::vector<CurveEnd> EndsFromHost(const Array<TagIndexPair>& pairs) {
  std::vector<CurveEnd> ends;
  for (const TagIndexPair& pair : pairs) ends.push_back({pair.tag, pair.index});
  return ends;
}

void EndsToHost(const std::vector<CurveEnd>& ends, Array<TagIndexPair>& pairs) {
  // Emptied first, so entries from an earlier call do not mix with the new ones.
  pairs.RemoveAll();
  for (const CurveEnd& end : ends) pairs.Add({end.curve, end.end});
}

std::vector<QORBody> BodiesFromHost(const Array<int>& tags) {
  std::vector<QORBody> bodies;
  for (const int tag : tags) bodies.push_back(QORBody::FromTag(tag));
  return bodies;
}

// Works for any Drawing type that the scope can find and that offers GetWireBodies. If there is no
// such drawing, the caller's array is left as it was.
template <class Drawing>
int GetBodies(EntryHandle& handle, int drawing, Array<int>& tags, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Drawing>(drawing, ResultTypeFailed);
  if (!found) return 0;
  tags.RemoveAll();
  for (const QORBody& body : found->GetWireBodies()) {
    // Null bodies are skipped, so the count can be lower than the drawing's own list: three bodies
    // with one null among them give 2.
    if (body.IsNotNull()) tags.Add(body.tag());
  }
  return tags.GetSize();
}

// A wire is edited in one drawing.
bool AreInNoDrawing(Interaction& interaction, const std::vector<QORBody>& bodies) {
  // Both kinds of drawing are searched, and one hit is enough to fail. An empty list passes, since
  // none_of is true for it.
  return std::ranges::none_of(bodies, [&interaction](const QORBody& body) {
    return interaction.GetProfile(body, true) || interaction.GetSketch(body, true);
  });
}

void Hand(const Vec& value, double* output) {
  // A null output means that the caller does not want this value; otherwise there must be room for
  // three doubles.
  if (output) output[0] = value.x, output[1] = value.y, output[2] = value.z;
}

}  // namespace

int CreateProfile(EntryHandle& handle, const Array<int>& bodies, const double* position, const double* normal,
                  const double* xDirection, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(bodies);
  if (!entry) return 0;
  // The two directions are checked before they are converted, so a pair that defines no plane does
  // not reach Profile::Create.
  if (!SpanAPlane(normal, xDirection)) {
    entry.Refuse(ResultTypePlaneInvalid);
    return 0;
  }
  const std::vector<QORBody> wires = BodiesFromHost(bodies);
  if (!AreInNoDrawing(*entry, wires)) {
    // Here the code means that a wire already belongs to a drawing. CreateThreeDSketch uses the
    // same code for the same reason, although it has no plane.
    entry.Refuse(ResultTypeBodyNotInPlane);
    return 0;
  }
  return TagOf(VOVERAD019::Profile::Create(entry, wires, FromHost(QOR::Position(position)),
                                           DirFromHost(QOR::Direction(normal)), DirFromHost(QOR::Direction(xDirection)),
                                           &result));
}

int ProfileGetBodies(EntryHandle& handle, int profile, Array<int>& tags, ResultType& result) {
  return GetBodies<VOVERAD019::Profile>(handle, profile, tags, result);
}

// If the profile is not found, none of the three outputs is written. Each of them may be null on
// its own, for example to get just the normal.
void ProfileGetPlaneDefinition(EntryHandle& handle, int profile, double* position, double* normal, double* xDirection,
                               ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<VOVERAD019::Profile>(profile, ResultTypeFailed);
  if (!found) return;
  Vec place;
  Dir up, x;
  found->GetPlaneDefinition(place, up, x);
  Hand(place, position);
  Hand(up, normal);
  Hand(x, xDirection);
}

int CreateThreeDSketch(EntryHandle& handle, const Array<int>& bodies, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(bodies);
  if (!entry) return 0;
  const std::vector<QORBody> wires = BodiesFromHost(bodies);
  if (AreInNoDrawing(*entry, wires)) return TagOf(ThreeDSketch::Create(entry, wires, &result));
  entry.Refuse(ResultTypeBodyNotInPlane);
  return 0;
}

int ThreeDSketchGetBodies(EntryHandle& handle, int sketch, Array<int>& tags, ResultType& result) {
  return GetBodies<ThreeDSketch>(handle, sketch, tags, result);
}

int CreateDeleteProfileEdgesOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<DeleteProfileEdgesOptions>(handle, Cleared(result));
}

void DeleteProfileEdgesOptionsSetHealAction(EntryHandle& handle, int options, int value, ResultType& result) {
  ChangeOptions<DeleteProfileEdgesOptions>(
      handle, Cleared(result), options, ResultTypeFailed,
      [=](DeleteProfileEdgesOptions& found) { found.SetHealAction(DeleteProfileEdgesOptionsHealAction(value)); });
}

int DeleteProfileEdgesOptionsGetHealAction(EntryHandle& handle, int options, ResultType& result) {
  // The field is picked by a pointer to member, so this getter and the one for dependent blends
  // share one lookup and differ in the field and the default value they pass.
  return kDeleteFields.Get(handle, options, &DeleteProfileEdgesSettings::healAction,
                           DeleteProfileEdgesOptionsHealActionAuto, Cleared(result));
}

void DeleteProfileEdgesOptionsSetIncludeDependentBlends(EntryHandle& handle, int options, bool value,
                                                        ResultType& result) {
  ChangeOptions<DeleteProfileEdgesOptions>(
      handle, Cleared(result), options, ResultTypeFailed,
      [=](DeleteProfileEdgesOptions& found) { found.SetIncludeDependentBlends(value); });
}

bool DeleteProfileEdgesOptionsGetIncludeDependentBlends(EntryHandle& handle, int options, ResultType& result) {
  return kDeleteFields.Get(handle, options, &DeleteProfileEdgesSettings::includeDependentBlends, false,
                           Cleared(result));
}

void DeleteProfileEdges(EntryHandle& handle, const Array<int>& profileEdges, int options, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(profileEdges);
  auto* const found = entry.Find<DeleteProfileEdgesOptions>(options, ResultTypeFailed, ResultTypeFailed);
  // Without options nothing is deleted, and the result is not overwritten, so what Find reported
  // stays visible.
  if (found) result = DoDeleteProfileEdges(entry, FromHost(profileEdges), found);
}

void CreateWireBodies(EntryHandle& handle, const Array<int>& edges, const Array<DoubleDoublePair>& intervals,
                      int options, Array<int>& bodies, Array<int>& newEdges, ResultType& result) {
  // Both outputs are emptied before anything can fail, so a refused or failed call leaves no old
  // tags that look like new bodies.
  bodies.RemoveAll();
  newEdges.RemoveAll();
  const EntryScope entry(handle, Cleared(result));
  entry.See(edges);
  if (!entry) return;
  std::vector<std::pair<double, double>> ranges;
  for (const DoubleDoublePair& interval : intervals) ranges.emplace_back(interval.value1, interval.value2);
  std::map<CurveEnd, std::vector<CurveEnd>> connections;
  // Options are optional here, unlike in DeleteProfileEdges. Without them the map stays empty and
  // no connections are requested.
  if (const auto* const found = entry.Get<CreateWireBodiesOptions>(options)) connections = found->GetConnectedEndMap();

  constexpr bool asSingleBody = true;
  std::vector<int> made, madeEdges;
  if (!entry->CreateWireBodies(FromHost(edges), ranges, connections, asSingleBody, made, madeEdges, result)) return;
  // Reached only on success. The new bodies are made known to the interaction before their tags go
  // to the caller.
  entry->AddSeenBodies(BodiesFromHost(ToHost(made)), false);
  ToHost(made, &bodies);
  ToHost(madeEdges, &newEdges);
}

int CreateCreateWireBodiesOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<CreateWireBodiesOptions>(handle, Cleared(result));
}

// Both lists are replaced, not extended. Together they are the source of the connected-end map
// that CreateWireBodies asks the options for. The arrays are captured by reference, so the lambda
// must run before this call returns.
void CreateWireBodiesOptionsSetConnectedEnds(EntryHandle& handle, int options, const Array<TagIndexPair>& first,
                                             const Array<TagIndexPair>& second, ResultType& result) {
  ChangeOptions<CreateWireBodiesOptions>(handle, Cleared(result), options, ResultTypeFailed,
                                         [&](CreateWireBodiesOptions& found) {
                                           auto& ends = found.ChangeSettings().connectedEnds;
                                           ends[0] = EndsFromHost(first);
                                           ends[1] = EndsFromHost(second);
                                         });
}

void CreateWireBodiesOptionsGetConnectedEnds(EntryHandle& handle, int options, Array<TagIndexPair>& first,
                                             Array<TagIndexPair>& second, ResultType& result) {
  ChangeOptions<CreateWireBodiesOptions>(handle, Cleared(result), options, ResultTypeFailed,
                                         [&](const CreateWireBodiesOptions& found) {
                                           EndsToHost(found.GetSettings().connectedEnds[0], first);
                                           EndsToHost(found.GetSettings().connectedEnds[1], second);
                                         });
}

bool VertexIsMergeable(EntryHandle& handle, int vertex, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(vertex);
  if (!entry) return false;
  // The interaction reports into a plain int, so the code is collected here and converted to a
  // ResultType afterwards.
  int code = ResultTypeSuccess;
  const bool isMergeable = entry->VertexIsMergeable(vertex, code);
  result = ResultType(code);
  return isMergeable;
}

void VertexSetMergeable(EntryHandle& handle, int vertex, bool mergeable, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(vertex);
  // A staged entry ends the call here, before the vertex is changed. The split and knit calls
  // below do the same.
  if (!entry || entry.IsStaged()) return;
  int code = ResultTypeSuccess;
  entry->VertexSetMergeable(vertex, mergeable, code);
  result = ResultType(code);
}

// The vertex itself comes first in the output, then the new ones.
void VertexSplitWireBody(EntryHandle& handle, int vertex, const Array<Array<int>>& edgeGroups, int,
                         Array<int>& vertices, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(vertex, edgeGroups);
  if (!entry || entry.IsStaged()) return;
  std::vector<int> newVertices;
  result = DoSplitVertex(entry, vertex, FromHost(edgeGroups), newVertices);
  // A failed split empties the output, so the caller does not take old tags for new vertices.
  if (result) return vertices.RemoveAll();
  // If splitting vertex 7 makes 12 and 13, then 7, 12, 13 are added in that order.
  vertices.Add(vertex);
  AppendToHost(newVertices, &vertices);
}

// All become one with the first.
void VertexKnitWireBodies(EntryHandle& handle, const Array<int>& vertices, int, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(vertices);
  if (!entry || entry.IsStaged()) return;
  // Joining needs two vertices at least, and this check also protects the access to the first
  // element below.
  if (vertices.GetSize() < 2) return entry.Refuse(ResultTypeNotFound);
  std::vector<std::pair<int, int>> pairs;
  // Each pair starts with the first vertex: 4, 9, 11 becomes (4, 9) and (4, 11). The body that
  // owns the first vertex is the one passed to the knit.
  for (int i = 1; i < vertices.GetSize(); ++i) pairs.emplace_back(vertices[0], vertices[i]);
  if (!Model::KnitBodies(entry, entry->EntityGetParentBody(vertices[0]), pairs)) entry.Refuse(ResultTypeFailed);
}

}  // namespace VOVERAD019::Implementation
