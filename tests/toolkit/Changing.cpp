#include "Changing.h"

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
  static std::map<double, KYM_FACE_change_blend_o_s> options;
  options[radius].radius = radius;
  KYM_FACE_change_s change;
  change.token = KYM::Change::Blend;
  change.options = &options[radius];
  return change;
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
  const int code =
      KYM_FACE_change(count, faces.data(), changeOf.data(), count, changes.data(), 1e-6, options, &tracking);
  for (int i = 0; fates && i < tracking.count; ++i) {
    const KYM_ENTITY_track_record_r_s& record = tracking.records[i];
    std::vector<int> fate(record.oldEntities, record.oldEntities + record.oldCount);
    fate.insert(fate.end(), record.newEntities, record.newEntities + record.newCount);
    (*fates)[record.type].push_back(fate);
  }
  KYM_ENTITY_track_r_f(&tracking);
  return code;
}
