/*
 * Builds the requests that tests hand to KYM_FACE_change, makes small sheets to try them on, and
 * runs the call. The request helpers set a token and the fields that go with it. Where a request
 * holds a pointer, it leads to a static inside the helper, so the request can be copied into a
 * Wish and used after the helper returns. Change notes the entities of the bodies concerned, makes
 * the call and, if that succeeds, has ExpectTold compare what came and went with the tracking.
 */
#include "Changing.h"

std::vector<Wish> WithBlends(int body, const Wish& wish) {
  std::vector<Wish> wishes{wish};
  int count = 0, *faces = nullptr;
  EXPECT_EQ(0, BX_BODY_ask_faces(body, &count, &faces));
  for (int i = 0; i < count; ++i) {
    int surface = 0, cls = 0;
    EXPECT_EQ(0, BX_FACE_ask_surf(faces[i], &surface));
    EXPECT_EQ(0, BX_ENTITY_ask_class(surface, &cls));
    // The wished face is not left out here, so it should be plane: a round one would be named
    // twice.
    if (cls != BX_CLASS_plane) wishes.push_back({faces[i], Blended()});
  }
  BX_MEMORY_free(faces);
  return wishes;
}

int MakeMotion(const kernel::Transform& motion) {
  BX_TRANSF_sf_s definition;
  for (int i = 0; i < 4; ++i)
    for (int k = 0; k < 4; ++k) definition.matrix[i][k] = motion.m[i][k];
  int transform = 0;
  EXPECT_EQ(0, BX_TRANSF_create(&definition, &transform));
  return transform;
}

KYM_FACE_change_s Transformed(const kernel::Transform& motion) {
  KYM_FACE_change_s change;
  change.token = KYM::Change::Transform;
  change.transform = MakeMotion(motion);
  return change;
}

KYM_FACE_change_s Offset(double distance) {
  KYM_FACE_change_s change;
  change.token = KYM::Change::Offset;
  change.distance = distance;
  return change;
}

KYM_FACE_change_s Blended(double radius) {
  // Entries of a map stay where they are when others are added, so earlier requests keep their
  // pointers. Requests of equal radius share one entry.
  static std::map<double, KYM_FACE_change_blend_o_s> options;
  options[radius].radius = radius;
  KYM_FACE_change_s change;
  change.token = KYM::Change::Blend;
  change.options = &options[radius];
  return change;
}

KYM_FACE_change_s Tapered(const Vec3& direction, double angle, int reference) {
  // Each int has its own allocation, as the vector may move its elements when it grows while
  // earlier requests still point to their reference.
  static std::vector<std::unique_ptr<int>> references;
  references.push_back(std::make_unique<int>(reference));
  KYM_FACE_change_s change;
  change.token = KYM::Change::Taper;
  change.taper = {{{direction.x, direction.y, direction.z}}, angle, 1, references.back().get()};
  return change;
}

// Any class but cylinder and plane gives a sphere, and a plane ignores the radius. Only the
// location of the basis is set, so the directions are those it starts with.
KYM_FACE_change_s Replaced(int cls, const Vec3& place, double radius, bool isOutward) {
  KYM_FACE_change_s change;
  change.token = KYM::Change::Replace;
  int surface = 0;
  BX_BASIS_s basis;
  basis.location = {{place.x, place.y, place.z}};
  if (cls == BX_CLASS_cyl) {
    const BX_CYL_sf_s cylinder{basis, radius};
    EXPECT_EQ(0, BX_CYL_create(&cylinder, &surface));
  } else if (cls == BX_CLASS_plane) {
    const BX_PLANE_sf_s plane{basis};
    EXPECT_EQ(0, BX_PLANE_create(&plane, &surface));
  } else {
    const BX_SPHERE_sf_s sphere{basis, radius};
    EXPECT_EQ(0, BX_SPHERE_create(&sphere, &surface));
  }
  change.replacement = {surface, isOutward};
  return change;
}

KYM_FACE_change_s Radiated(const Vec3& axis, double distance) {
  // One object serves all calls: a second call also moves the point of requests made before, so
  // those used together must share an axis.
  static KYM_FACE_change_radiate_o_s options;
  options.point = {{axis.x, axis.y, axis.z}};
  KYM_FACE_change_s change;
  change.token = KYM::Change::Radiate;
  change.distance = distance;
  change.options = &options;
  return change;
}

KYM_FACE_change_s Patched(int sheet) {
  KYM_FACE_change_s change;
  change.token = KYM::Change::Patch;
  change.sheet = sheet;
  return change;
}

int MakeSheetAt(double height) {
  NetBuilder builder(BX::BodyType::Sheet);
  builder.Polygon(std::vector<Vec3>{{0, 0, height}, {100, 0, height}, {100, 60, height}, {0, 60, height}});
  return builder.Commit();
}

BentSheet MakeBentSheet() {
  using kernel::Frame;
  const Vec3 along{0, 60, 0}, axis{46, 0, 4}, flat{46, 0, 0}, wall{50, 0, 4}, top{50, 0, 30};
  NetBuilder builder(BX::BodyType::Sheet);
  builder.Polygon(std::vector<Vec3>{{}, flat, flat + along, along});
  builder.Polygon(std::vector<Vec3>{wall, top, top + along, wall + along});
  // At angle 0 the circle is at the end of the flat part, (46, 0, 0), and at a right angle at the
  // foot of the wall, (50, 0, 4). The far arc runs backwards to close the loop.
  const auto arc = [&](const Vec3& centre, bool forward) {
    return builder.Along(kernel::MakeCircle(Frame(centre, {0, -1, 0}, {0, 0, -1}), 4), {0, kernel::kPi / 2}, forward);
  };
  builder.Face(kernel::MakeCylinder(Frame(axis, {0, 1, 0}), 4), false,
               {{arc(axis, true), builder.Straight(wall, wall + along), arc(axis + along, false),
                 builder.Straight(flat + along, flat)}});
  const int body = builder.Commit();
  // The middle of the bend: root 8 is 4 times the sine of 45 degrees, so the point lies 4 from the
  // axis.
  return {body, FaceAt(body, {46 + std::sqrt(8), 30, 4 - std::sqrt(8)})};
}

std::set<int> EntitiesOf(const std::set<int>& bodies) {
  std::set<int> entities;
  for (const int body : bodies)
    for (const auto ask : {BX_BODY_ask_faces, BX_BODY_ask_edges, BX_BODY_ask_vertices}) {
      // Starting from 0 and null, an ask that leaves both untouched adds nothing.
      int count = 0, *tags = nullptr;
      ask(body, &count, &tags);
      entities.insert(tags, tags + count);
      BX_MEMORY_free(tags);
    }
  return entities;
}

// Survivors may go unmentioned. With 1, 2, 3 before and 1, 4 after, one record of old 2, 3 and new
// 4 passes; without the 3 it "went unsaid".
void ExpectTold(const std::set<int>& before, const std::set<int>& after, const KYM_ENTITY_track_r_s& tracking) {
  // Kept across all records, so a tag repeated in another record fails too.
  std::set<int> old, now;
  for (int i = 0; i < tracking.count; ++i) {
    const KYM_ENTITY_track_record_r_s& record = tracking.records[i];
    for (int k = 0; k < record.oldCount; ++k)
      EXPECT_TRUE(old.insert(record.oldEntities[k]).second) << record.oldEntities[k] << " is told twice";
    for (int k = 0; k < record.newCount; ++k) {
      EXPECT_TRUE(now.insert(record.newEntities[k]).second) << record.newEntities[k] << " comes twice";
      EXPECT_TRUE(after.contains(record.newEntities[k])) << record.newEntities[k] << " is not there";
    }
  }
  for (const int tag : before) EXPECT_TRUE(after.contains(tag) || old.contains(tag)) << tag << " went unsaid";
  for (const int tag : after) EXPECT_TRUE(before.contains(tag) || now.contains(tag)) << tag << " came unsaid";
}

int Change(const std::vector<Wish>& wishes, Fates* fates, const KYM_FACE_change_o_s* options) {
  std::vector<int> faces, changeOf;
  std::vector<KYM_FACE_change_s> changes;
  for (const Wish& wish : wishes) {
    faces.push_back(wish.face);
    changeOf.push_back(static_cast<int>(changes.size()));
    changes.push_back(wish.change);
  }
  KYM_ENTITY_track_r_s tracking;
  const int count = static_cast<int>(faces.size());
  std::set<int> bodies;
  // Asked before the change, which may do away with the faces.
  for (const int face : faces) {
    int body = 0;
    if (BX_FACE_ask_body(face, &body) == 0) bodies.insert(body);
  }
  const std::set<int> before = EntitiesOf(bodies);
  const int code =
      KYM_FACE_change(count, faces.data(), changeOf.data(), count, changes.data(), 1e-6, options, &tracking);
  if (code == 0) ExpectTold(before, EntitiesOf(bodies), tracking);
  for (int i = 0; fates && i < tracking.count; ++i) {
    const KYM_ENTITY_track_record_r_s& record = tracking.records[i];
    // Old tags come first, then new ones, with no mark between: 7 and 8 that became 9 read 7, 8,
    // 9. Fates are added to what the caller's map already holds.
    std::vector<int> fate(record.oldEntities, record.oldEntities + record.oldCount);
    fate.insert(fate.end(), record.newEntities, record.newEntities + record.newCount);
    (*fates)[record.type].push_back(fate);
  }
  // Only now, as the loop above copies tags out of the records.
  KYM_ENTITY_track_r_f(&tracking);
  return code;
}
