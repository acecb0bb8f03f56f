// What tests of the toolkit ask of faces, and how they read the answers.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "support/KernelAsk.h"
#include "support/KernelTest.h"
#include "support/Up.h"
#include "toolkit/kym.h"

// A face and what becomes of it.
struct Wish {
  int face;
  KYM_FACE_change_s change;
};

std::vector<Wish> WithBlends(int body, const Wish& wish);  // all round faces follow
int MakeMotion(const kernel::Transform& motion);           // a kernel transform
KYM_FACE_change_s Transformed(const kernel::Transform& motion);
inline KYM_FACE_change_s Moved(double x, double y, double z) {
  return Transformed(kernel::Transform::Translation({x, y, z}));
}
KYM_FACE_change_s Offset(double distance);
KYM_FACE_change_s Blended(double radius = 0);  // 0: as it is

KYM_FACE_change_s Tapered(const Vec3& direction, double angle, int reference);
KYM_FACE_change_s Replaced(int cls, const Vec3& place, double radius,
                           bool isOutward);                     // a cylinder along z, a level plane, a sphere
KYM_FACE_change_s Radiated(const Vec3& axis, double distance);  // along z
KYM_FACE_change_s Patched(int sheet);
int MakeSheetAt(double height);  // level, 100 x 60
// 60 deep: 50 along x and 30 up, with a radius of 4 between.
struct BentSheet {
  int body, fillet;
};
BentSheet MakeBentSheet();

// Faces, edges and vertices of bodies. What a call tells must account for each that came or went, once.
std::set<int> EntitiesOf(const std::set<int>& bodies);
void ExpectTold(const std::set<int>& before, const std::set<int>& after, const KYM_ENTITY_track_r_s& tracking);

// Old tags and what became of them, by track type.
using Fates = std::map<int, std::vector<std::vector<int>>>;
int Change(const std::vector<Wish>& wishes, Fates* fates = nullptr, const KYM_FACE_change_o_s* options = nullptr);
