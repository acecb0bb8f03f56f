// Whether bodies, and what belongs to them, can be handed to a call. Each entry answers with its result alone.

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/HostGeometry.h"
#include "api/InputChecks.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/EntityHandle.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Part.h"
#include "interaction/base/QORPart.h"
#include "sheetmetal/Profile.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019::Implementation {
namespace {

// Given for a body that exists but is unfit by its type, its ties or its place, where a tag that
// is no body at all gives ResultTypeNotFound.
constexpr auto kBodyNotFree = ResultType(124);

// A result that is there already stays, and nothing more is asked.
template <class Check>
void GoOn(const Interface& iface, ResultType& result, const Check& check) {
  // FindInteraction comes first, so check is run with an interaction at hand. A passing check
  // writes nothing, and a failing one replaces the success in result with ResultTypeNotFound.
  Interaction* const interaction = FindInteraction(iface, result);
  if (interaction && !result && !check(*interaction)) result = ResultTypeNotFound;
}

bool IsFace(int tag) { return BXUtils().EntityIsFace(tag); }

// Tag 0 means that no object was given and passes without a lookup.
bool IsObjectOrNone(const Interaction& interaction, int tag) {
  return tag == 0 || interaction.FindTaggedEntityFromTag(tag);
}

// In no part, profile or sketch of the interaction, and nothing hangs on it.
bool IsFree(Interaction& interaction, const QORBody& body) {
  // A body must be its own parent: one that GetParentBody maps to another body is refused before
  // the part, profile and sketch lookups.
  return interaction.GetParentBody(body) == body && interaction.IsBareBody(body) && !interaction.GetPart(body, true) &&
         !interaction.GetProfile(body, true) && !interaction.GetSketch(body, true);
}

bool IsPoint(const QORBody& body) { return body.GetType() == BX::BodyType::Minimum; }

// Two profiles agree when origin and normal describe the same plane. The x directions are fetched
// because the call demands them, and the second overwrites the first: how a profile is turned
// within its plane does not matter.
bool AreInOnePlane(const Profile& first, const Profile& second) {
  Vec origins[2];
  Dir normals[2], xDirection;
  first.GetPlaneDefinition(origins[0], normals[0], xDirection);
  second.GetPlaneDefinition(origins[1], normals[1], xDirection);
  return ArePlanesCoincident(origins[0], normals[0], origins[1], normals[1]);
}

// Lies with its one vertex in the plane of the profile.
bool IsPointInPlane(const Interaction& interaction, const QORBody& body, const Profile& profile) {
  Vec origin;
  Dir normal, xDirection;
  profile.GetPlaneDefinition(origin, normal, xDirection);
  const std::vector<int> vertices = body.GetVertices(interaction.GetInterfaceVersion());
  // The test for vertices must stand before front(), which needs a non-empty vector.
  return IsPoint(body) && !vertices.empty() &&
         IsPointOnPlane(BXUtils().VertexGetPosition(vertices.front()), origin, normal);
}

// Solved in their plane, arcs must turn about its normal.
bool AreArcsLevel(const Interaction& interaction, const QORBody& body) {
  BXUtils kernel;
  const auto isLevel = [&kernel](int entity) {
    GeometryDefinition shape;
    const EntityClass kind = kernel.EntityGetGeometryDefinition(entity, shape);
    // Circles and ellipses alone have their axis compared with Z. Lines and other kinds pass, so a
    // wire made of straight edges is level.
    return (kind != EntityClass::Circle && kind != EntityClass::Ellipse) || AreDirsEqual(shape.axis, GetZAxisDir());
  };
  // Both the edges and the curves of the body are walked, and one tilted arc among either fails
  // it.
  return std::ranges::all_of(body.GetEdges(interaction.GetInterfaceVersion()), isLevel) &&
         std::ranges::all_of(body.GetCurves(interaction.GetInterfaceVersion()), isLevel);
}

// Checks the plane first, then each body, then the wires against the plane, and returns the first
// failure. Callers turn host pointers into vectors beforehand, so null has to be dealt with before
// this call.
ResultType CheckProfile(Interaction& interaction, const Array<int>& bodies, const Vec& position, const Vec& normal,
                        const Vec& xDirection) {
  const bool isFlat = interaction.GetProfileSolverType() == ProfileSolverType2D;
  // Zero lengths are refused here, before a Dir is made from normal further down.
  if (normal.Length() == 0 || xDirection.Length() == 0 || !AreVecsPerpendicular(normal, xDirection)) {
    return ResultTypePlaneInvalid;
  }
  // With the 2D solver the normal must be the Z axis and the position must lie in the plane
  // through a default Vec with that normal. Other solver types accept any plane that passed the
  // test above.
  if (isFlat && (!AreDirsEqual(Dir(normal), GetZAxisDir()) || !IsPointOnPlane(position, {}, GetZAxisDir()))) {
    return ResultTypePlaneInvalid;
  }
  std::vector<QORBody> wires;
  for (const int tag : bodies) {
    const QORBody body = QORBody::FromTag(tag);
    if (!body.IsBody()) return ResultTypeNotFound;
    // Points are let in beside wires, but either must be free of parts, profiles and sketches.
    if ((!body.IsWireBody() && !IsPoint(body)) || !IsFree(interaction, body)) return kBodyNotFree;
    wires.push_back(body);
  }
  // Reached with no wires when the array of bodies was empty.
  if (wires.empty()) return ResultTypeNotFound;
  ResultType result = ResultTypeSuccess;
  Profile::CheckWireBodiesInPlane(wires, position, Dir(normal), result);
  const auto isLevel = [&interaction](const QORBody& body) { return AreArcsLevel(interaction, body); };
  // Arcs are looked at when the plane check succeeded and the solver is 2D. In the other cases the
  // outcome of the plane check is returned as it is.
  return !result && isFlat && !std::ranges::all_of(wires, isLevel) ? ResultTypeAxesInvalid : result;
}

// Other covers whatever QueryEntitiesAreOfOneKind has to refuse, valid or not.
enum class Kind { Body, Face, ProfileEdge, Other };

Kind KindOf(Interaction& interaction, int tag) {
  BXUtils kernel;
  if (kernel.EntityIsBody(tag)) return Kind::Body;
  if (kernel.EntityIsFace(tag)) return Kind::Face;
  // An edge counts when the interaction knows it as a profile entity. Any other edge falls to
  // Other.
  return kernel.EntityIsEdge(tag) && interaction.IsProfileEntity(tag) ? Kind::ProfileEdge : Kind::Other;
}

}  // namespace

// Tags.

void QueryTagIsKnown(Interface& iface, int tag, ResultType& result) {
  Answer(iface, result, [tag](const Interaction& interaction) {
    // A tag is known if it is the interaction's own, or belongs to a tagged entity, a mark or
    // tracking data. The first match ends the search.
    return tag == interaction.GetTag() || interaction.FindTaggedEntityFromTag(tag) || interaction.GetMarkByTag(tag) ||
           interaction.GetTrackingManager()->FindTrackingDataFromTag(tag);
  });
}

void QueryFlagsAreBoolean(Interface& iface, const Array<int>& tags, int length, ResultType& result) {
  Answer(iface, result, [&](const Interaction&) {
    // The size must equal length exactly: {0, 1, 1} passes with length 3 and fails with 2, while
    // {0, 2} fails on its second value.
    return tags.GetSize() == length && std::ranges::all_of(tags, [](int flag) { return flag == 0 || flag == 1; });
  });
}

void QueryTagIsFace(Interface& iface, int tag, int flag, ResultType& result) {
  GoOn(iface, result, [&](const Interaction&) { return flag == 0 && IsFace(tag); });
}

void QueryTagsAreFaces(Interface& iface, const Array<int>& tags, int flag, ResultType& result) {
  // An empty array passes when flag is 0. A nonzero flag fails the query before a tag is looked
  // at.
  GoOn(iface, result, [&](const Interaction&) { return flag == 0 && std::ranges::all_of(tags, IsFace); });
}

void QueryEntityHandleIsValid(Interface& iface, int tag, ResultType& result) {
  Answer(iface, result, [tag](const Interaction& interaction) {
    const Version version = interaction.GetInterfaceVersion();
    ResultType asked = ResultTypeSuccess;
    // Item and class are tested first, so the identifier and the type are read from a construction
    // reference and nothing else.
    return KYMUtils::IsItem(version, tag) &&
           KYMUtils::IsItemOfClass(version, tag, EntityClass::ConstructionReference) &&
           EntityHandle::IsValidCustomerIdentifier(EntityHandle::DoEntityHandleGetIdentifier(version, tag, &asked)) &&
           EntityHandle::IsValidCustomerType(EntityHandle::DoEntityHandleGetType(version, tag, &asked));
  });
}

// The first tells of which kind all must be.
void QueryEntitiesAreOfOneKind(Interface& iface, const Array<int>& tags, int, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  // Emptiness and repeats are settled before kinds, so the same face given twice reports
  // ResultTypeRepeated and the loop returns at once.
  result = tags.GetSize() == 0 ? ResultTypeNotFound : AreDifferent(tags) ? ResultTypeSuccess : ResultTypeRepeated;
  for (const int tag : tags) {
    if (result) return;
    const Kind kind = KindOf(*interaction, tag);
    if (kind == Kind::Other) {
      // A tag of no accepted kind is told apart by validity: an existing entity has unfit
      // geometry, while an unknown one is not found.
      result = interaction->GetBXUtils().EntityIsValid(tag) ? ResultTypeGeometryUnfit : ResultTypeNotFound;
    } else if (kind != KindOf(*interaction, tags[0])) {
      // The first tag always matches itself. With a face first and a body second, the second pass
      // ends here.
      result = ResultTypeNotFound;
    }
  }
}

// Owners: a body, a part, or an instance of one.
void QueryEntityBelongsToOwner(Interface& iface, int entity, int owner, ResultType& result) {
  GoOn(iface, result, [&](Interaction& interaction) {
    if (interaction.GetBXUtils().EntityIsBody(owner)) {
      // For a body as owner, the entity's main body is looked up under the caller's version and
      // must be that very body.
      return QORBody::GetMainBodyOfEntity(iface.GetVersion(), entity) == QORBody::FromTag(owner);
    }
    // For other owners the entity is wrapped as a part and compared. An instance is tried before a
    // part, and an owner that is neither fails because own is null.
    const QORPart part(&interaction, entity);
    if (const auto* const instance = Find<Instance>(interaction, owner)) return part == instance->GetQORPart();
    auto* const own = Find<Part>(interaction, owner);
    return own && part == QORPart(own);
  });
}

// Bodies.

void QueryBodyIsUnseen(Interface& iface, int body, int flag, ResultType& result) {
  Answer(iface, result, [&](const Interaction&) { return flag == 0 && !InterfaceManager::IsSeenBody(body); });
}

void QueryBodyAndIdentifierAreValid(Interface& iface, int body, int identifier, int flag, ResultType& result) {
  Answer(iface, result, [&](const Interaction&) {
    // Identifier 0 passes as none given. Any other value must be a valid customer identifier.
    return flag == 0 && (identifier == 0 || EntityHandle::IsValidCustomerIdentifier(identifier)) &&
           BXUtils().EntityIsBody(body);
  });
}

void QueryBodyIsNotConstruction(Interface& iface, int body, int object, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  // Object 0 is refused here, unlike the optional objects that go through IsObjectOrNone. A pass
  // writes nothing and leaves result as FindInteraction left it.
  if (interaction && (QORBody::FromTag(body).IsConstructionBody(interaction->GetInterfaceVersion()) || object == 0 ||
                      !interaction->FindTaggedEntityFromTag(object))) {
    result = ResultTypeNotFound;
  }
}

void QueryBodyOrPartHasNoProfiles(Interface& iface, int tag, ResultType& result) {
  Answer(iface, result, [tag](Interaction& interaction) {
    if (interaction.GetBXUtils().EntityIsBody(tag)) {
      // Profiles and sketches are looked up on the parent body, so a body that belongs to another
      // is judged by that one.
      const QORBody body = interaction.GetParentBody(QORBody::FromTag(tag));
      return !interaction.GetProfile(body, true) && !interaction.GetSketch(body, true);
    }
    const auto* const part = Find<Part>(interaction, tag);
    return part && part->GetProfiles().empty() && part->GetSketches().empty();
  });
}

void QueryFacesAndBodyAreValid(Interface& iface, const Array<int>& faces, const Array<int>& bodies, int options,
                               ResultType& result) {
  Answer(iface, result, [&](const Interaction& interaction) {
    // Options may be 0 or the tag of a known object. The faces must be present and different from
    // one another, and exactly one body is taken.
    return IsObjectOrNone(interaction, options) && faces.GetSize() > 0 && std::ranges::all_of(faces, IsFace) &&
           AreDifferent(faces) && bodies.GetSize() == 1 && BXUtils().EntityIsBody(bodies[0]);
  });
}

void QueryBodyPlacementsAreValid(Interface& iface, const Array<int>& bodies, const Array<Double4x4>& transforms,
                                 const Array<TagIndexPair>& faceAndBodyIndex, const Array<int>& bodyIndices,
                                 int options, ResultType& result) {
  Answer(iface, result, [&](const Interaction& interaction) {
    const int count = bodies.GetSize();
    const auto isPlace = [count](int index) { return index >= 0 && index < count; };
    // Filled by isNewPair while all_of walks the list, so a pair is compared with those before it.
    // One face may go with several bodies: (40, 0) and (40, 1) both pass, but a second (40, 0)
    // fails.
    std::set<std::pair<int, int>> pairs;
    const auto isNewPair = [&](const TagIndexPair& pair) {
      return IsFace(pair.GetTag()) && isPlace(pair.GetIndex()) && pairs.emplace(pair.GetTag(), pair.GetIndex()).second;
    };
    // Each body needs its own transform. Indices count from zero into bodies, so with two bodies 0
    // and 1 are valid and 2 is not. bodyIndices has no size test, unlike the pairs, which must not
    // be empty.
    return IsObjectOrNone(interaction, options) && count > 0 && transforms.GetSize() == count &&
           std::ranges::all_of(bodies, [](int body) { return BXUtils().EntityIsBody(body); }) &&
           faceAndBodyIndex.GetSize() > 0 && std::ranges::all_of(faceAndBodyIndex, isNewPair) &&
           std::ranges::all_of(bodyIndices, isPlace) && AreDifferent(bodyIndices);
  });
}

// Wires, profiles and sketches.

void QueryBodiesAreBareWires(Interface& iface, const Array<int>& bodies, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = bodies.GetSize() == 0 ? ResultTypeNotFound : ResultTypeSuccess;
  // Stops at the first unfit body, so the result describes that one and later tags are not looked
  // at.
  for (const int tag : bodies) {
    const QORBody body = QORBody::FromTag(tag);
    if (!body.IsBody()) {
      result = ResultTypeNotFound;
    } else if (!body.HasWireType() || !IsFree(*interaction, body)) {
      result = kBodyNotFree;
    }
    if (result) return;
  }
}

void QueryWireBodiesAreBare(Interface& iface, const Array<int>& bodies, ResultType& result) {
  QueryBodiesAreBareWires(iface, bodies, result);
}

// With profiles, which must lie in one plane, bodies can only be points of that.
void QueryBodiesProfilesAndSketchesAreFree(Interface& iface, const Array<int>& tags, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  // Set ahead so that the early returns below report ResultTypeNotFound.
  result = ResultTypeNotFound;
  std::vector<QORBody> bodies;
  std::vector<const Profile*> profiles;
  for (const int tag : tags) {
    const auto* const drawing = Find<WireDrawing>(*interaction, tag);
    if (interaction->GetBXUtils().EntityIsBody(tag)) {
      bodies.push_back(QORBody::FromTag(tag));
      if (!IsFree(*interaction, bodies.back())) return;
    } else if (!drawing || drawing->GetPart()) {
      // Drawings that are not profiles get past the next cast without being kept, so they take no
      // part in the plane tests.
      return;
    } else if (const auto* const profile = dynamic_cast<const Profile*>(drawing)) {
      profiles.push_back(profile);
    }
  }
  // profiles[0] is read only when there is one: all_of makes no call for an empty list, and the
  // test of profiles.empty() further down shields the second lambda.
  if (tags.GetSize() == 0 ||
      !std::ranges::all_of(profiles, [&](const Profile* other) { return AreInOnePlane(*profiles[0], *other); })) {
    return;
  }
  const auto isPoint = [&](const QORBody& body) { return IsPointInPlane(*interaction, body, *profiles[0]); };
  // The profiles share a plane by now, so the first stands for them all. A free wire body alone
  // passes, but together with a profile it gives kBodyNotFree.
  result = profiles.empty() || std::ranges::all_of(bodies, isPoint) ? ResultTypeSuccess : kBodyNotFree;
}

void QueryProfileDataIsValid(Interface& iface, const Array<int>& bodies, const double* position, const double* normal,
                             const double* xDirection, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  // All three pointers are tested before they are read. A single null gives
  // ResultTypePlaneInvalid.
  const ResultType found = position && normal && xDirection
                               ? CheckProfile(*interaction, bodies, VOVERAD019::FromHost(position),
                                              VOVERAD019::FromHost(normal), VOVERAD019::FromHost(xDirection))
                               : ResultTypePlaneInvalid;
  // Only a failure is written. On a pass result stays as FindInteraction left it.
  if (found) result = found;
}

// Some must be left.
void QueryProfileEdgesCanBeDeleted(Interface& iface, const Array<int>& edges, int, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  BXUtils& kernel = interaction->GetBXUtils();
  result = edges.GetSize() == 0 ? ResultTypeFailed : ResultTypeSuccess;
  std::set<int> seen;
  for (const int edge : edges) {
    // The order of these tests decides the code: validity, then edge, then repeat, then body. It
    // also means that edges[0] has been found to be an edge before its body is compared with that
    // of a later one.
    if (!kernel.EntityIsValid(edge)) {
      result = ResultTypeNotFound;
    } else if (!kernel.EntityIsEdge(edge)) {
      result = ResultTypeEdgeExpected;
    } else if (!seen.insert(edge).second) {
      result = ResultTypeGivenTwice;
    } else if (!(QORBody::QORBodyOfEntity(edge) == QORBody::QORBodyOfEntity(edges[0]))) {
      result = ResultTypeSeveralBodies;
    }
    if (result) return;
  }
  if (result) return;
  const QORBody body = QORBody::QORBodyOfEntity(edges[0]);
  // Repeats have already returned, so seen holds one entry per given edge. On a body of four
  // edges, three may go, while four give ResultTypeEveryEdgeDeleted.
  if (seen.size() >= body.GetEdges(interaction->GetInterfaceVersion()).size()) {
    result = ResultTypeEveryEdgeDeleted;
  } else if (!body.IsWireBody() || !interaction->GetProfile(body, true)) {
    result = kBodyNotFree;
  }
}

void QueryDimensionDefinitionIsValid(Interface& iface, const DimensionDefinition& definition, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto& plane = definition.GetDimensionPlane();
  result = ResultTypeSuccess;
  // Existing profiles or 3D sketches rule out a dimension whatever its plane, so they are tested
  // first. Parallel directions are refused because they span no plane.
  if (!interaction->GetProfiles().empty() || !interaction->GetThreeDSketches().empty()) {
    result = ResultTypeNotAllowed;
  } else if (AreDirsParallel(DirFromHost(plane.GetHorizontalDirection()), DirFromHost(plane.GetVerticalDirection()))) {
    result = ResultTypePlaneInvalid;
  }
}

}  // namespace VOVERAD019::Implementation
