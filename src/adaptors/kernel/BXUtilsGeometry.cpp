/*
 * Checks, copies, moves, transforms and measures geometry that may or may not be used by topology.
 * The kernel moves only the shapes, so the code here carries labelled data and offset curve ties
 * along by hand through the shared AttdefCache. The order matters: geometry has to be in its new
 * place before its label is written or its ties are joined again. The later part answers which
 * topology uses a geometry, how far apart things are and whether they coincide.
 */
#include <algorithm>

#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/CurveTies.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/KernelResults.h"
#include "adaptors/kernel/QORBody.h"

namespace VOVERAD019 {

namespace {

bool TransformInPlace(const KernelTags& geometries, KernelTag transf) {
  // The kernel fills one result and one kind per geometry, so both arrays are sized beforehand
  // even though their contents aren't used here.
  KernelTags results(geometries.size());
  std::vector<int> kinds(geometries.size());
  return BX_GEOM_transform_2(Count(geometries), geometries.data(), transf, nullptr, results.data(), kinds.data()) ==
         BX::Error::Ok;
}

}  // namespace

// Checking, copying and moving.

bool BXUtils::GeometryCheck(KernelTag geometry) {
  KernelArray<BX_FAULT_s> faults;
  // A geometry passes only if the check itself ran and reported no faults.
  return BX_GEOM_check(geometry, nullptr, &faults.count, &faults.array) == BX::Error::Ok && faults.count == 0;
}

KernelTag BXUtils::GeometryCopy(KernelTag geometry, const QORBody* owner, const KernelTag* ownerTag) {
  BX_GEOM_copy_o_s options;
  // A non-null owner body takes precedence over ownerTag; with neither, the options keep their
  // default owner.
  if (owner && owner->IsNotNull()) {
    options.owner = owner->tag();
  } else if (ownerTag) {
    options.owner = *ownerTag;
  }
  KernelArray<int> copies;
  BXEntityTrackInfo track;
  BX_GEOM_copy(1, &geometry, &options, &copies.count, &copies.array, &track.held);
  if (copies.count != 1) return 0;
  LabelledDataRecord label;
  if (GetAttdefCache().LabelledDataRead(geometry, label)) GetAttdefCache().LabelledDataWrite(copies[0], label);
  return copies[0];
}

// Moves a geometry, together with its whole offset family, from one body to another. A geometry
// without a body is simply added to the target. The move is refused across partitions, or if a
// family member isn't among the curves held directly by the source, and these checks come before
// anything is changed.
bool BXUtils::GeometryMoveToBody(KernelTag geometry, const QORBody& target, QORBody* source, bool deleteEmptiedSource) {
  const QORBody from = source ? *source : QORBody::QORBodyOfEntity(geometry);
  if (from == target) return true;
  if (!from.IsNotNull()) return target.AddGeometry(geometry);
  if (from.GetPartition() != target.GetPartition()) return false;  // the kernel would only take it out

  // Curves that are offset from each other stay together.
  AttdefCache& labels = GetAttdefCache();
  KernelTags moving;
  for (const KernelTag member : OffsetCurveGetFamily(geometry)) moving.push_back(EntityGetGeometry(member));
  if (moving.empty()) moving.push_back(geometry);
  const KernelTags free = PartGetCurves(from.tag());
  if (!std::ranges::all_of(moving, [&](KernelTag member) { return Contains(free, member); })) return false;
  std::vector<OffsetCurveGroupRecord> ties;
  for (const KernelTag member : moving) {
    OffsetCurveGroupRecord tie;
    if (!labels.OffsetCurveGetGroupRecord(member, tie)) continue;
    ties.push_back(tie);
    // Each tie is saved before it is cleared, since clearing removes the record from which it will
    // be joined again.
    labels.OffsetCurveGroupsClear(member);
  }

  bool succeeded = true;
  // The move stands left of the && so that it runs for every member even after one has failed;
  // swapping the operands would skip the rest.
  for (const KernelTag member : moving) succeeded = MoveGeometryAlone(*this, member, from, target) && succeeded;
  // Ties are restored whether or not the moves succeeded, so a failed move doesn't lose the
  // family's grouping.
  for (const OffsetCurveGroupRecord& tie : ties) labels.OffsetCurveGroupJoin(tie.base, tie.offsetCurve);

  // Only a minimum body that no longer holds curves is deleted, and only on request; any other
  // source body stays.
  if (!succeeded || !deleteEmptiedSource || from.GetType() != BX::BodyType::Minimum ||
      !PartGetCurves(from.tag()).empty()) {
    return succeeded;
  }
  if (!EntitiesDelete({from.tag()})) return false;
  // The caller's handle is cleared because the body it names has just been deleted.
  if (source) source->Clear();
  return true;
}

// Transforming.

bool BXUtils::GeometriesTransform(const KernelTags& geometries, KernelTag transf, KernelTags& copies) {
  BX_GEOM_transform_o_s options;
  options.result = BX::TransformResult::Copies;
  KernelTags moved(geometries.size());
  std::vector<int> kinds(geometries.size());
  if (BX_GEOM_transform_2(Count(geometries), geometries.data(), transf, &options, moved.data(), kinds.data()) !=
      BX::Error::Ok) {
    return false;
  }
  copies.clear();
  AttdefCache& labels = GetAttdefCache();
  for (size_t i = 0; i < moved.size(); ++i) {
    copies.push_back(moved[i]);
    LabelledDataRecord label;
    if (!labels.LabelledDataRead(geometries[i], label)) continue;
    const QORBody holder = QORBody::CreateMinimumBodyFromPoint(PointCreate(Vec::Origin()));
    // A labelled copy first gets a minimum body of its own, then the label. The label is read from
    // the original and so describes the untransformed shape, which is why it is transformed last.
    if (!holder.IsNotNull() || !GeometryMoveToBody(moved[i], holder, nullptr, true) ||
        !labels.LabelledDataWrite(moved[i], label) || !LabelledDataTransform(moved[i], transf)) {
      EntitiesDelete({moved.begin() + i + 1, moved.end()});
      return false;
    }
  }
  return true;
}

bool BXUtils::GeometriesTransformInPlace(const KernelTags& geometries, KernelTag transf) {
  if (!TransformInPlace(geometries, transf)) return false;
  for (const KernelTag geometry : geometries) {
    if (EntityIsCurve(geometry)) LabelledDataTransform(geometry, transf);
  }
  return true;
}

bool BXUtils::GeometryTransform(KernelTag geometry, KernelTag transf) {
  return GeometriesTransformInPlace({geometry}, transf);
}

bool BXUtils::EntityTransformCopy(KernelTag geometry, const Xform& xform, KernelTag& copy) {
  const KernelTag transf = TransfCreate(xform);
  KernelTags copies;
  const bool succeeded = GeometriesTransform({geometry}, transf, copies);
  // The transform exists only for this call and is deleted before the result is judged, so a
  // failure doesn't leave it behind.
  EntityDelete(transf);
  if (!succeeded || copies.size() != 1) return false;
  copy = copies.front();
  return true;
}

// Transforms the label on the entity itself, then descends: an edge passes on to its curve, a body
// to its own curves and its edges. If none of the three label definitions exists, there can be
// nothing to update and the model isn't walked.
bool BXUtils::LabelledDataTransform(KernelTag entity, KernelTag transf) {
  AttdefCache& labels = GetAttdefCache();
  if (!labels.FindBcurveDataAttdef() && !labels.FindCircleDataAttdef() && !labels.FindOffsetCurveDataAttdef()) {
    return true;
  }
  if (labels.EntityHasLabelledData(entity) && !labels.TransformLabelledData(entity, transf)) return false;

  switch (EntityGetClass(entity)) {
    case EntityClass::Edge:
      return LabelledDataTransform(EdgeGetCurve(entity), transf);
    case EntityClass::Body: {
      for (const KernelTag geometry : PartGetCurves(entity)) {
        if (EntityIsCurve(geometry) && !LabelledDataTransform(geometry, transf)) return false;
      }
      const KernelTags edges = AskList(BX_BODY_ask_edges, entity);
      KernelTagSet done;  // the pieces of a split edge share one curve
      return !edges.empty() && std::ranges::all_of(edges, [&](KernelTag edge) {
        // Only the first edge on each curve is followed. Without the set, a curve shared by two
        // edges would have its label transformed twice, so a shift by 5 would end up as 10.
        return !done.insert(EdgeGetCurve(edge)).second || LabelledDataTransform(edge, transf);
      });
    }
    default:
      return true;
  }
}

// Use.

KernelTags BXUtils::GeometryGetTopols(KernelTag geometry) {
  if (EntityIsSurface(geometry)) return SurfaceGetFaces(geometry);
  if (EntityIsCurve(geometry)) return CurveGetEdges(geometry);
  // Whatever is neither surface nor curve is treated as a point, which has at most one vertex.
  const KernelTag vertex = PointGetVertex(geometry);
  return vertex ? KernelTags{vertex} : KernelTags();
}

bool BXUtils::GeometryIsSupported(KernelTag geometry, bool requireUnused) {
  return IsSupportedGeometryClass(EntityGetClass(geometry)) && (!requireUnused || GeometryGetTopols(geometry).empty());
}

bool BXUtils::GeometryIsAnalyticSurface(KernelTag geometry) {
  const EntityClass entityClass = EntityGetClass(geometry);
  // This relies on the order of EntityClass: whatever is declared between Plane and Torus counts
  // as analytic, so a new enumerator placed there changes the answer.
  return entityClass >= EntityClass::Plane && entityClass <= EntityClass::Torus;
}

// Distances and coincidence.

bool BXUtils::GeometryGetDistanceToVector(KernelTag geometry, const Vec& position, double& distance,
                                          const double* bound, bool flag, Vec* nearest, UV* parameters) {
  const BX_VECTOR_s from = FromVec(position);
  BX_GEOM_range_vector_o_s options;
  options.carried[0] = bound ? BX_LIMIT_s{1, *bound} : BX_LIMIT_s{};
  if (flag) options.carried5 = 23761;
  int found = BX::RangeResult::NotFound;
  BX_RANGE_1_s range;
  if (BX_GEOM_range_vector(geometry, &from, &options, &found, &range) != BX::Error::Ok ||
      found != BX::RangeResult::Found) {
    return false;
  }
  distance = range.distance;
  if (nearest) *nearest = ToVec(range.end.position);
  if (parameters) {
    *parameters = {range.end.parameters[0], range.end.parameters[1]};
    // The kernel's parameter is converted in place to the one used by the labelled data; only u is
    // passed.
    GetAttdefCache().CurveParamFromKernel(geometry, parameters->u);
  }
  return true;
}

bool BXUtils::TopolGeometryRangeArray(KernelTag geometry, const KernelTags& topols, double& distance, Vec& onGeometry,
                                      Vec& onTopol, KernelTag* nearestTopol) {
  int found = BX::RangeResult::NotFound;
  BX_RANGE_2_s range;
  if (BX_TOPOL_range_geom_array(Count(topols), topols.data(), geometry, nullptr, &found, &range) != BX::Error::Ok ||
      found != BX::RangeResult::Found) {
    return false;
  }
  distance = range.distance;
  // The kernel puts the topology at end 0 and the geometry at end 1, the reverse of this method's
  // output parameters.
  onTopol = ToVec(range.ends[0].position);
  onGeometry = ToVec(range.ends[1].position);
  if (nearestTopol) *nearestTopol = range.ends[0].entity;
  return true;
}

double BXUtils::GeometriesGetDistance(KernelTag first, KernelTag second, bool unbounded) {
  BX_GEOM_range_o_s options;
  if (!unbounded) options.carried3 = 22821;
  // Two surfaces are each limited to their own parameter box unless unbounded is set; other pairs
  // get no box. The loop goes through pointers so that it writes into the options themselves.
  if (!unbounded && EntityIsSurface(first) && EntityIsSurface(second)) {
    for (const auto& [end, surface] : {std::pair{&options.ends[0], first}, std::pair{&options.ends[1], second}}) {
      BX_SURF_ask_uvbox(surface, &end->uvbox);
      end->bounded = 1;
      end->boundClass = BX::RangeBound::Uvbox;
    }
  }
  int found = BX::RangeResult::NotFound;
  BX_RANGE_2_s range;
  BX_GEOM_range(first, second, &options, &found, &range);
  return range.distance;
}

// Collects every local range the kernel finds. Whichever lists are requested run in parallel, so
// index i means the same range in each. The result is true only if at least one was found, and a
// kernel error leaves the lists as they were.
bool BXUtils::GeometriesRangeLocal(KernelTag first, KernelTag second, std::vector<double>* distances,
                                   std::vector<Vec>* onFirst, std::vector<Vec>* onSecond) {
  KernelArray<BX_RANGE_2_s> ranges;
  if (BX_GEOM_range_local(first, second, nullptr, &ranges.count, &ranges.array) != BX::Error::Ok) return false;
  if (distances) distances->clear();
  if (onFirst) onFirst->clear();
  if (onSecond) onSecond->clear();
  for (const BX_RANGE_2_s& range : ranges) {
    if (distances) distances->push_back(range.distance);
    if (onFirst) onFirst->push_back(ToVec(range.ends[0].position));
    if (onSecond) onSecond->push_back(ToVec(range.ends[1].position));
  }
  return ranges.count > 0;
}

bool BXUtils::GeometryIsCoincident(KernelTag first, KernelTag second) {
  BX_LOGICAL_t isCoincident = 0;
  BX_GEOM_is_coincident(first, second, &isCoincident);
  return FromKernelLogical(isCoincident);
}

bool BXUtils::GeometriesAllCoincident(const KernelTags& geometries) {
  // Each geometry is compared with the first, not with its predecessor, so small deviations can't
  // add up along the list. The size test also guards begin() + 1 on an empty list.
  return geometries.size() < 2 || std::all_of(geometries.begin() + 1, geometries.end(), [&](KernelTag geometry) {
           return GeometryIsCoincident(geometry, geometries.front());
         });
}

}  // namespace VOVERAD019
