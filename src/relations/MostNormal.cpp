/*
 * Finds for both points of a directed distance the face or axis that moves with each. The supports
 * recorded in the relation's end data decide first; only without them are candidates collected
 * around the point and compared with the direction. An end without a clear answer leaves the whole
 * pair empty, so callers get two faces or nothing.
 */
#include "relations/MostNormal.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/Reference.h"
#include "relations/MostNormalCandidates.h"
#include "relations/Relation.h"

namespace VOVERAD019 {
namespace {

// What moves or holds the end; none unless there is just one.
std::optional<RefDefPair> GetOnlySupport(const Relation::EndData& data) {
  std::optional<RefDefPair> found;
  for (const auto& [support, behaviour] : data.supports) {
    // A potentially fixed support does not count, so one such support beside one other still
    // leaves a single answer.
    if (behaviour == QOR::RelationEndBehaviourTypePotentiallyFixed) continue;
    if (found) return std::nullopt;
    found = support->GetRefDefPair();
  }
  return found;
}

}  // namespace

std::optional<std::array<MostNormal::End, 2>> MostNormal::GetMostNormalFaces(const Relation& relation) {
  const ReferenceBase* const direction = relation.GetReference(2);
  if (relation.GetRelationType() != QOR::RelationTypeDirectedDistance || !direction) return std::nullopt;
  std::array<End, 2> ends;
  for (int i = 0; i < 2; ++i) {
    const ReferenceBase& point = *relation.GetReference(i);
    const std::optional<RefDefPair> face = GetMostNormalFace(relation, point, *direction);
    if (!face) return std::nullopt;
    ends[i] = {point.GetRefDefPair(), *face};
  }
  return ends;
}

std::optional<RefDefPair> MostNormal::GetMostNormalFace(const Relation& relation, const ReferenceBase& end,
                                                        const ReferenceBase& direction) {
  const Relation::EndData* const data = relation.GetEndData(&end);
  // Once supports are recorded there is no way back to the geometry: two that count, or none that
  // do, give an empty result.
  if (data && !data->supports.empty()) return GetOnlySupport(*data);
  const std::optional<Dir> axis = GetDefiningDirection(direction);
  MostNormalCandidates candidates(end);
  return axis && candidates.Collect() ? candidates.GetMostNormal(*axis) : std::nullopt;
}

std::optional<Dir> MostNormal::GetDefiningDirection(const ReferenceBase& direction) {
  const RefDefPair pair = direction.GetRefDefPair();
  GeometryDefinition shape;
  // The entity may be gone while the reference remains, so this comes before its shape is read.
  if (!BXUtils().EntityIsValid(pair.entity)) return std::nullopt;
  BXUtils().EntityGetGeometryDefinition(pair.entity, shape, XformOf(pair.instance));
  return Dir(shape.axis);
}

}  // namespace VOVERAD019
