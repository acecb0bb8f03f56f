/*
 * Creates, reads and joins transforms and applies them to positions, geometry and bodies.
 * Functions that create or alter records run inside Change, those that only answer inside Ask, and
 * Require turns down bad input before anything is created. A transform is stored as a shared
 * constant value, so joining two makes a third and leaves both as they were.
 */
#include <algorithm>
#include <cmath>

#include "kernel/bx.h"
#include "kernel/convert.h"
#include "kernel/model/Call.h"
#include "kernel/model/Contents.h"
#include "kernel/operations/TransformBody.h"

using namespace kernel;

namespace {

const Transform& GetTransform(int transf) { return *TheModel().Get<TransformItem>(transf).value; }

int CreateTransform(const Transform& transform) {
  TransformItem item;
  item.value = std::make_shared<const Transform>(transform);
  return TheModel().Create(TheModel().CurrentPartition(), 0, item);
}

}  // namespace

int BX_TRANSF_create(const BX_TRANSF_sf_s* definition, int* transf) {
  return Change(__func__, [&] {
    Require(definition);
    Transform transform;
    // Relies on both matrices being 16 numbers in a row in the same order. The check comes after
    // the copy because it is asked of the Transform.
    std::copy_n(&definition->matrix[0][0], 16, &transform.m[0][0]);
    Require(transform.IsSimilarity());
    Put(transf, CreateTransform(transform));
  });
}

int BX_TRANSF_ask(int transf, BX_TRANSF_sf_s* definition) {
  return Ask(__func__, [&] {
    const Transform& transform = GetTransform(transf);
    // A null definition is allowed; the transform is still looked up.
    if (definition) std::copy_n(&transform.m[0][0], 16, &definition->matrix[0][0]);
  });
}

int BX_TRANSF_create_translation(const BX_VECTOR_s* translation, int* transf) {
  return Change(__func__, [&] {
    Require(translation && IsFinite(FromBX(*translation)));
    Put(transf, CreateTransform(Transform::Translation(FromBX(*translation))));
  });
}

int BX_TRANSF_create_reflection(const BX_VECTOR_s* point, const BX_VECTOR_s* normal, int* transf) {
  return Change(__func__, [&] {
    // The pointers are tested first, as the later conditions read through them. A normal of any
    // length above 0 will do, since (0, 0, 2) is cut to (0, 0, 1); a zero one has no direction.
    Require(point && normal && IsFinite(FromBX(*point)) && IsFinite(FromBX(*normal)) && Length(FromBX(*normal)) > 0);
    Put(transf, CreateTransform(Transform::Reflection(FromBX(*point), Unit(FromBX(*normal)))));
  });
}

int BX_TRANSF_create_equal_scale(double factor, const BX_VECTOR_s* centre, int* transf) {
  return Change(__func__, [&] {
    // A factor of 0 would draw everything into the centre and could not be undone.
    Require(centre && IsFinite(FromBX(*centre)) && std::isfinite(factor) && factor > 0);
    Put(transf, CreateTransform(Transform::Scaling(factor, FromBX(*centre))));
  });
}

int BX_TRANSF_transform(int first, int then, int* transf) {
  // The order matters: a shift by (1, 0, 0) and then doubling about the origin takes the origin to
  // (2, 0, 0), the other way round to (1, 0, 0).
  return Change(__func__, [&] { Put(transf, CreateTransform(GetTransform(first).Then(GetTransform(then)))); });
}

int BX_TRANSF_classify(int transf, const BX_TRANSF_classify_o_s*, BX_TRANSF_class_s* answer) {
  return Ask(__func__, [&] {
    const Transform& transform = GetTransform(transf);
    const double scale = transform.Scale();
    // A scale that differs from 1 only by rounding is answered as exactly 1.
    const bool isRigid = std::abs(scale - 1) <= kAngular;
    Put(answer, {isRigid ? 1 : scale, BX_LOGICAL_t(transform.Reflects())});
  });
}

int BX_VECTOR_transform(const BX_VECTOR_s* position, int transf, BX_VECTOR_s* result) {
  return Ask(__func__, [&] {
    Require(position);
    Put(result, ToBX(GetTransform(transf).Point(FromBX(*position))));
  });
}

int BX_GEOM_transform_2(int count, const int* geoms, int transf, const BX_GEOM_transform_o_s* options, int* results,
                        int* kinds) {
  return Change(__func__, [&] {
    Model& model = TheModel();
    // Held by value, so it does not depend on records while the loop creates and modifies others.
    const Transform transform = GetTransform(transf);
    const bool makesCopies = Chosen(options).result == BX::TransformResult::Copies;
    const std::span<const int> given = Given(count, geoms);
    std::vector<int> made;
    for (std::size_t i = 0; i < given.size(); ++i) {
      const Geometry& geometry = model.Get<Geometry>(given[i]);
      if (makesCopies) {
        made.push_back(CreateGeometry(model.CurrentPartition(), Moved(geometry.value, transform)));
        continue;
      }
      // Geometry with users cannot be moved in place, as they would find it changed under them.
      Require(geometry.users.first == 0, BX::Error::InUse);
      made.push_back(given[i]);
      // Geometry named twice is moved once but answered twice: 7, 9, 7 moves 7 and 9 and returns
      // 7, 9, 7.
      const bool isRepeated = std::find(given.begin(), given.begin() + i, given[i]) != given.begin() + i;
      if (!isRepeated) model.Modify<Geometry>(given[i]).value = Moved(geometry.value, transform);
    }
    if (results) std::ranges::copy(made, results);
    if (kinds) std::fill_n(kinds, made.size(), 0);
  });
}

int BX_BODY_transform_2(int body, int transf, double, const BX_BODY_transform_o_s*, BX_TOPOL_track_r_s* track,
                        BX_TOPOL_local_r_s* local) {
  return Change(__func__, [&] {
    TransformBody(body, GetTransform(transf));
    // Both answers are written only once TransformBody has returned.
    Put(track, {});
    Put(local, {BX::LocalStatus::Good, 0});
  });
}
