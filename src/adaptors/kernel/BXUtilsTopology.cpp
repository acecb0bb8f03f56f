/*
 * Finds the geometry behind faces, edges, fins and vertices, measures boxes and distances, and
 * removes redundant topology or detaches geometry. Edges of zero length run through much of it as
 * a special case: they are recognised by EdgeGetZeroLengthPoint or by their attribute group, and a
 * vertex stands in for them where the kernel has no curve to measure. TopolDetachGeometry must
 * read the labels and offset curve groups of an edge's curve before the kernel call, and puts them
 * back afterwards.
 */
#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/KernelResults.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/AlignedBox.h"

namespace VOVERAD019 {

namespace {

bool FindRange(KernelTag topol, const Vec& position, BX_RANGE_1_s& range) {
  const BX_VECTOR_s from = FromVec(position);
  int found = BX::RangeResult::NotFound;
  // A call can succeed and still find nothing, so both answers are checked before the range is
  // used.
  return BX_TOPOL_range_vector(topol, &from, nullptr, &found, &range) == BX::Error::Ok &&
         found == BX::RangeResult::Found;
}

}  // namespace

KernelTag BXUtils::TopolGetGeometry(KernelTag topol) {
  switch (EntityAskKernelClass(topol)) {
    case BX_CLASS_vertex:
      return AskInt(BX_VERTEX_ask_point, topol);
    case BX_CLASS_edge:
      return EdgeGetCurve(topol);
    case BX_CLASS_face:
      return AskInt(BX_FACE_ask_surf, topol);
    case BX_CLASS_fin: {
      // Only the curve is wanted; it stays 0 if the kernel sets none.
      KernelTag curve = 0;
      BX_FIN_ask_geometry(topol, 0, &curve, nullptr, nullptr, nullptr, nullptr);
      return curve;
    }
    default:
      return 0;
  }
}

EntityClass BXUtils::TopolGetGeometryClass(KernelTag topol) { return EntityGetClass(TopolGetGeometry(topol)); }

KernelTag BXUtils::TopolGetOrientedGeometry(KernelTag topol, bool& sense) {
  sense = true;
  KernelTag geometry = 0;
  // Starts as true, so a class without a case below, such as a vertex, answers geometry 0 with a
  // sense of true.
  BX_LOGICAL_t runsWith = 1;
  switch (EntityAskKernelClass(topol)) {
    case BX_CLASS_face:
      BX_FACE_ask_oriented_surf(topol, &geometry, &runsWith);
      break;
    case BX_CLASS_edge:
      BX_EDGE_ask_oriented_curve(topol, &geometry, &runsWith);
      // An edge without a curve may still be one of zero length, and then its point is given as
      // the geometry.
      if (geometry == 0) EdgeGetZeroLengthPoint(topol, &geometry);
      break;
  }
  sense = FromKernelLogical(runsWith);
  return geometry;
}

bool BXUtils::TopolGetGeometrySense(KernelTag topol) {
  bool sense = true;
  TopolGetOrientedGeometry(topol, sense);
  return sense;
}

bool BXUtils::TopolGetBox(KernelTag topol, AlignedBox& box) {
  BX_BOX_s found;
  if (BX_TOPOL_find_box(topol, &found) == BX::Error::Ok) {
    box = {ToVec(found.low), ToVec(found.high)};
    return true;
  }
  // The kernel found no box. For an edge of zero length the answer is a box of no size at its
  // first vertex, low equal to high; for other topology the failure stands.
  if (!EdgeGetZeroLengthPoint(topol)) return false;
  const KernelTags vertices = EdgeGetVertices(topol);
  if (vertices.empty()) return false;
  box.low = box.high = VertexGetPosition(vertices.front());
  return true;
}

bool BXUtils::TopolFindNonAlignedBox(KernelTag topol, KernelTag transf, const Vec& origin, const Dir& zAxis,
                                     const Dir& xAxis, AlignedBox& box) {
  return TopolsFindNonAlignedBox({topol}, transf, origin, zAxis, xAxis, box);
}

bool BXUtils::TopolsFindNonAlignedBox(const KernelTags& topols, KernelTag transf, const Vec& origin, const Dir& zAxis,
                                      const Dir& xAxis, AlignedBox& box) {
  BX_TOPOL_find_nabox_o_s options;
  options.frame = ToBasis(origin, zAxis, xAxis);
  // The kernel reads one transform for each topol, so the same tag is repeated. With transf 0 a
  // null pointer is passed instead of a list of zeros.
  const KernelTags transfs(topols.size(), transf);
  BX_NABOX_s found;
  if (BX_TOPOL_find_nabox(Count(topols), topols.data(), transf ? transfs.data() : nullptr, &options, &found) !=
      BX::Error::Ok) {
    return false;
  }
  box = {ToVec(found.low), ToVec(found.high)};
  return true;
}

bool BXUtils::TopolRangeVector(KernelTag topol, const Vec& position, double& distance) {
  BX_RANGE_1_s range;
  if (!FindRange(topol, position, range)) return false;
  distance = range.distance;
  return true;
}

bool BXUtils::TopolIsWithinDistanceOfVector(KernelTag topol, const Vec& position, double limit, Vec* nearest,
                                            KernelTag* nearestTopol) {
  BX_RANGE_1_s range;
  if (!FindRange(topol, position, range)) return false;
  // The nearest point and entity are given even when they lie too far away, so they may be set
  // although the answer is false. The limit itself is outside: at a limit of 0.5, a distance of
  // 0.5 is not within it.
  if (nearest) *nearest = ToVec(range.end.position);
  if (nearestTopol) *nearestTopol = range.end.entity;
  return range.distance < limit;
}

bool BXUtils::TopolsGetMinimumDistance(const KernelTags& first, const KernelTags& second, double& distance,
                                       std::pair<KernelTag, KernelTag>* nearest, std::pair<Vec, Vec>* positions) {
  // Reset at once, so a failed call leaves distance 0. Test the returned bool before reading that
  // as contact; positions is not reset.
  distance = 0;
  if (nearest) *nearest = {0, 0};

  // An edge of no length has nothing to measure but its vertex.
  const auto measurable = [this](KernelTags topols) {
    // Without the attribute definition there are no zero-length groups to look for, and the list
    // goes on unchanged.
    if (!GetAttdefCache().FindZeroLengthEdgeGroupAttdef()) return topols;
    for (KernelTag& topol : topols) {
      if (!EntityIsEdge(topol) || !EdgeGetZeroLengthPoint(topol)) continue;
      const KernelTags vertices = EdgeGetVertices(topol);
      // Replaced in place, so the list keeps its length and order. The nearest pair can therefore
      // name this vertex where the caller passed the edge.
      if (!vertices.empty()) topol = vertices.front();
    }
    return topols;
  };
  const KernelTags a = measurable(first);
  const KernelTags b = measurable(second);

  int found = BX::RangeResult::NotFound;
  BX_RANGE_2_s range;
  if (BX_TOPOL_range_array(Count(a), a.data(), Count(b), b.data(), nullptr, &found, &range) != BX::Error::Ok) {
    return false;
  }
  distance = range.distance;
  if (nearest) *nearest = {range.ends[0].entity, range.ends[1].entity};
  if (positions) *positions = {ToVec(range.ends[0].position), ToVec(range.ends[1].position)};
  return true;
}

bool BXUtils::TopolCategoriseGeom(KernelTag topol, int& category, int* second) {
  return BX_TOPOL_categorise_geom(topol, nullptr, &category, second) == BX::Error::Ok;
}

void BXUtils::TrackRecordAppend(std::vector<TrackRecord>& records, const std::vector<TrackRecord>& others) {
  records.insert(records.end(), others.begin(), others.end());
}

int BXUtils::TopolDeleteRedundant(const KernelTags& topols, std::vector<TrackRecord>* track) {
  BXTopolTrackResults changes;
  const int error = BX_TOPOL_delete_redundant_2(Count(topols), topols.data(), nullptr, &changes.held);
  // Filled whether or not the call succeeded, and copied out of changes, which lives only as long
  // as this method. The return value is the kernel's own error code, not a bool.
  if (track) *track = changes.GetRecords();
  return error;
}

bool BXUtils::TopolDetachGeometry(KernelTag topol) {
  AttdefCache& labels = GetAttdefCache();
  KernelTag curve = 0;
  LabelledDataRecord label;
  bool hasLabel = false;
  std::vector<OffsetCurveGroupRecord> groups;
  if (EntityIsEdge(topol)) {
    // Asked for now, because after the detach the edge no longer leads to its curve.
    curve = TopolGetGeometry(topol);
    hasLabel = labels.LabelledDataRead(curve, label);
    const KernelTag zeroLengthAttdef = labels.FindZeroLengthEdgeGroupAttdef();
    const KernelTag zeroLengthGroup = zeroLengthAttdef ? EntityGetGroupWithAttdef(topol, zeroLengthAttdef) : 0;
    // An edge in a zero-length group loses that group and takes no part in the offset curve
    // groups; for other edges the groups' records are saved for later.
    if (zeroLengthGroup) {
      EntityDelete(zeroLengthGroup);
    } else {
      groups = labels.OffsetCurveGroupsGetRecords(curve);
    }
  }

  if (BX_TOPOL_detach_geom(topol) != BX::Error::Ok) return false;
  // With neither a label nor groups to restore, the curve need not be moved to the body.
  if (!hasLabel && groups.empty()) return true;

  // Free geometry of the body again, it takes up its labels and its ties to offset curves.
  if (!GeometryMoveToBody(curve, QORBody::QORBodyOfEntity(topol))) return false;
  if (hasLabel && !labels.LabelledDataWrite(curve, label)) return false;
  return groups.empty() || labels.AddEntityToOffsetCurveGroups(curve, groups);
}

}  // namespace VOVERAD019
