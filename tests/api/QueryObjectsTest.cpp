/*
 * Builds one plate with a sample of many kinds of thing and asks a table of queries about all of
 * them. Each row lists the tags its question accepts; two nested loops then put every question to
 * every tag, and a tag outside the list must give the row's refusal code. So a query that accepts
 * too much fails here just as one that accepts too little. Members of the fixture build on earlier
 * ones, so their order of declaration is also the order in which the model comes into being.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>

#include "Hosted.h"
#include "host/Operations.h"
#include "host/slots/Dimension.h"
#include "host/slots/EntityHandle.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/Mark.h"
#include "host/slots/Part.h"
#include "host/slots/Pattern.h"
#include "host/slots/QueryBodies.h"
#include "host/slots/QueryObjects.h"
#include "host/slots/QueryReferences.h"
#include "host/slots/QueryRelations.h"
#include "host/slots/QueryRelationships.h"
#include "host/slots/Relation.h"
#include "kernel/bx.h"

using namespace QOR;

namespace {

// One thing of each kind that a host has tags of.
class ThingsByTag : public testing::Test, protected Hosted {
 protected:
  int ReferTo(int entity) { return part.Call(slot::CreateReference, entity, 0); }
  // The plane stands across the plate at x = 50 with its normal along x. It is handed to the body
  // as loose geometry, so it has a tag of its own without being the surface of a face.
  int MakePlane() {
    const BX_PLANE_sf_s middle = {{{50, 0, 0}, {1, 0, 0}, {0, 1, 0}}};
    int plane = 0;
    BX_PLANE_create(&middle, &plane);
    BX_PART_add_geoms(body, 1, &plane);
    return plane;
  }

  // Members are initialized in the order they are declared, so body must stay first. The point at
  // x = 25 lies on the wall of the first hole, whose centre is at x = 20 and whose radius is 5.
  const int body = MakePlate({.holes = {{20, 30, 5}, {50, 30, 5}}}), face = FaceAt(body, {25, 30, 10});
  const int edge = EdgeAt(body, {50, 0, 0}), vertex = VertexAt(body, {0, 0, 0}), geometry = MakePlane();
  // The references have tags that differ from those of the entities they name. plane refers to the
  // loose geometry and side to a flat face, which lets the table tell a free plane from a face
  // that is merely flat.
  const int reference = ReferTo(face), plane = ReferTo(geometry), side = ReferTo(FaceAt(body, {100, 30, 10}));
  // Two relations are needed because one question below accepts the rigid one and refuses the
  // other.
  const int relation = part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{reference});
  const int rigid = part.Call(slot::CreateRelation, RelationTypeRigid, Array<int>{reference, side});
  const int sharedClass =
      part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, Array<int>{reference}, nullptr);
  // The second bore is found at x = 55, the centre at 50 plus the radius of 5. The centres are 30
  // apart, which agrees with the step of 30.0 given here.
  const int pattern =
      part.Call(slot::LayoutRectangularPattern, Array<Array<int>>{{reference}, {ReferTo(FaceAt(body, {55, 30, 10}))}},
                2, 1, 30.0, 0.0, side, 0);
  const int handle = part.Call(slot::MakeEntityHandle, Array<int>{face}, 1001, 1, 0);
  const int instance = part.Call(slot::CreateInstance, MakeBlock(), Double4x4());
  const int mark = part.Call(slot::CreateMark), own = part.Tag(), dead = 12345678, none = 0;
};

}  // namespace

TEST_F(ThingsByTag, AreWhatAnEntryTakes) {
  const std::vector<std::pair<const char*, int>> things = {
      {"body", body},         {"face", face},          {"edge", edge},         {"vertex", vertex},
      {"geometry", geometry}, {"bore", reference},     {"plane", plane},       {"side", side},
      {"relation", relation}, {"rigid", rigid},        {"class", sharedClass}, {"pattern", pattern},
      {"handle", handle},     {"instance", instance},  {"mark", mark},         {"interaction", own},
      {"nothing", none},      {"something gone", dead}};
  for (const auto& [name, tag] : things) ASSERT_TRUE(tag != 0 || tag == none) << name;

  // The handle, the mark and the interaction's own tag are left out on purpose: they have tags but
  // must not pass as objects.
  const Array<int> objects = {reference, plane, side, relation, rigid, sharedClass, pattern, instance};
  const auto with = [](Array<int> tags, const Array<int>& more) {
    for (const int tag : more) tags.Add(tag);
    return tags;
  };
  // The answer is not what Call returns but the code that part holds afterwards, so it is read
  // before anything else is called.
  const auto ask = [this](const auto& slot, const auto&... arguments) {
    part.Call(slot, arguments...);
    return part.Result();
  };
  using List = Array<int>;
  // A row needs to name its refusal code only when that differs from ResultTypeNotFound, as it
  // does for "a constraint".
  const struct {
    const char* question;
    std::function<ResultType(int)> ask;
    Array<int> yes;
    ResultType no = ResultTypeNotFound;
  } cases[] = {
      {"an object", [&](int tag) { return ask(slot::QueryTagIsObject, tag); }, objects},
      {"one with a tag of ours", [&](int tag) { return ask(slot::QueryTagIsInteractionOrObject, tag); },
       with(objects, {own})},
      {"known", [&](int tag) { return ask(slot::QueryTagIsKnown, tag); }, with(objects, {own, mark})},
      {"a mark", [&](int tag) { return ask(slot::QueryMarkExists, tag); }, {mark}},
      {"a record of changes", [&](int tag) { return ask(slot::QueryTrackingDataExists, tag); }, {}},
      {"a handle", [&](int tag) { return ask(slot::QueryEntityHandleIsValid, tag); }, {handle}},
      {"a pattern", [&](int tag) { return ask(slot::QueryObjectIsPatternOrMirror, tag); }, {pattern}},
      {"a constraint",
       [&](int tag) { return ask(slot::QueryObjectIsRelationOrEquivalenceClass, tag, 0, 0); },
       {relation, rigid, sharedClass},
       ResultTypeNotAllowed},
      {"a constraint or dimension",
       [&](int tag) { return ask(slot::QueryObjectIsRelationEquivalenceClassOrDimension, tag); },
       {relation, rigid, sharedClass}},
      {"a body without profiles", [&](int tag) { return ask(slot::QueryBodyOrPartHasNoProfiles, tag); }, {body}},
      {"an edge or face", [&](int tag) { return ask(slot::QueryEntityIsEdgeOrFace, tag); }, {edge, face}},
      {"edges or faces",
       [&](int tag) {
         // The known edge comes first, so the tag under test alone decides the answer. For the
         // edge itself the list becomes {edge, edge}, which must pass too.
         return ask(slot::QueryEntitiesAreEdgesOrFaces, List{edge, tag});
       },
       {edge, face}},
      {"a face", [&](int tag) { return ask(slot::QueryTagIsFace, tag, 0); }, {face}},
      {"faces",
       [&](int tag) {
         return ask(slot::QueryTagsAreFaces, List{face, tag}, 0);
       },
       {face}},
      {"geometry, or left out",
       [&](int tag) { return ask(slot::QueryTagsAreGeometries, List{tag}); },
       {geometry, none}},
      {"what a rigid set holds",
       [&](int tag) { return ask(slot::QueryEntityIsTopologyGeometryOrRigidRelation, tag); },
       {face, edge, vertex, geometry, rigid}},
      {"a free plane", [&](int tag) { return ask(slot::QueryReferenceIsPlane, tag); }, {plane}},
      {"free planes",
       [&](int tag) {
         // Only plane is accepted as its own partner; side is refused, although the face it names
         // is flat.
         return ask(slot::QueryReferencesArePlanes, List{plane, tag});
       },
       {plane}},
      {"planes or lines", [&](int tag) { return ask(slot::QueryReferencesArePlanesOrLines, List{tag}); }, {plane}},
      {"free geometry", [&](int tag) { return ask(slot::QueryReferencesHaveSupportedGeometry, List{tag}); }, {plane}},
      {"a reference",
       [&](int tag) { return ask(slot::QueryReferenceKindIsAllowed, tag, 0); },
       {reference, plane, side}},
      {"references",
       [&](int tag) { return ask(slot::QueryObjectsAreReferencesOrLoopReferences, 0, List{tag}); },
       {reference, plane, side}},
      {"seen in no instance",
       [&](int tag) { return ask(slot::QueryReferenceInstanceMatches, tag, 1); },
       {reference, plane, side}},
      {"seen in an instance", [&](int tag) { return ask(slot::QueryReferenceInstanceMatches, tag, 0); }, {}},
  };
  for (const auto& c : cases) {
    for (const auto& [name, tag] : things) {
      // Things are matched by tag and not by name, so tag 0 counts as accepted where none is
      // listed, as it is for "geometry, or left out".
      const bool isOne = std::ranges::find(c.yes, tag) != c.yes.end();
      EXPECT_EQ(isOne ? ResultTypeSuccess : c.no, c.ask(tag)) << name << " as " << c.question;
    }
  }
}
