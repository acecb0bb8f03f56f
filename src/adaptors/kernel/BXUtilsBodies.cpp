/*
 * Wraps kernel calls on bodies, faces and parts: finding details and classifying them as holes,
 * making sections, splitting and deleting faces, moving bodies, and managing the geometry that
 * lies in a part. Caller data becomes tag arrays and option structures, the kernel fills a result
 * holder, and what is needed is copied out before the holder goes out of scope. The lists that
 * BodyIdentifyDetails fills have the form that FaceClassifyDetails takes. The section calls return
 * an error code instead of a bool.
 */
#include <algorithm>

#include "adaptors/CallJournal.h"
#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/KernelResults.h"
#include "adaptors/kernel/QORBody.h"

namespace VOVERAD019 {

namespace {

// Both kinds of sections answer the same way. The statuses speak first: a refused section has no bodies that count.
template <class Result>
int TakeSections(int error, const Result& result, std::vector<QORBody>& sections) {
  // A refusal by error code and one by the first status both become kSectionRefused. The caller's
  // sections are cleared only on success and otherwise stay as they were.
  if (error == BX::Error::CannotDo) return kSectionRefused;
  if (error != BX::Error::Ok) return error;
  if (result.statusCount > 0 && result.statuses[0] == BX::SectionStatus::Refused) return kSectionRefused;
  sections.clear();
  for (int i = 0; i < result.bodyCount; ++i) sections.push_back(QORBody::FromTag(result.bodies[i]));
  return BX::Error::Ok;
}

// Copies the segments too, so that the detail stays valid after the kernel's result has been
// released.
HoleDetail ToHoleDetail(const BX_HOLE_s& hole) {
  HoleDetail detail{ToVec(hole.origin), ToDir(hole.axis), ToDir(hole.refDirection), hole.depth, hole.profile, {}};
  for (int i = 0; i < hole.segmentCount; ++i) {
    const BX_HOLE_segment_s& segment = hole.segments[i];
    detail.segments.push_back({segment.type, segment.depth, segment.value, segment.group});
  }
  return detail;
}

}  // namespace

// Holes and other details.

bool BXUtils::BodyIdentifyDetails(KernelTag body, const std::vector<int>& detailTypes, double linearTolerance,
                                  double angularTolerance, std::vector<KernelTags>& details, std::vector<int>& types) {
  BX_BODY_identify_details_o_s options;
  options.linearTolerance = linearTolerance;
  options.angularTolerance = angularTolerance;
  ReleaseStructureTemplate<BX_BODY_identify_details_r_s> found(BX_identify_details_r_f);
  int error = BX::Error::Ok;
  {
    // The braces end the journal entry as soon as the kernel call returns, before the results are
    // read.
    const JournalledCall journal("BX_BODY_identify_details_" + std::to_string(body));
    error = BX_BODY_identify_details(body, Count(detailTypes), detailTypes.data(), &options, &found.held);
  }
  if (error != BX::Error::Ok) return false;
  // From here the outputs are replaced; after a failure they keep their old contents. details[i]
  // and types[i] describe the same detail and must stay in step.
  details.clear();
  types.clear();
  for (int i = 0; i < found.held.count; ++i) {
    const BX_DETAIL_s& detail = found.held.details[i];
    details.emplace_back(detail.topols, detail.topols + detail.count);
    types.push_back(detail.type);
  }
  return true;
}

bool BXUtils::FaceClassifyDetails(const std::vector<KernelTags>& details, const std::vector<int>& types,
                                  bool createProfile, std::vector<std::unique_ptr<HoleDetail>>& holes) {
  std::vector<BX_FACE_array_s> faceSets;
  // Each set only points into the caller's vectors, so details must stay unchanged until the
  // kernel call is over. types is passed without a count of its own and needs an entry for each
  // set.
  for (const KernelTags& faces : details) faceSets.push_back({const_cast<int*>(faces.data()), Count(faces)});
  BX_FACE_classify_hole_o_s holeOptions;
  holeOptions.makeProfile = ToKernelLogical(createProfile);
  BX_FACE_classify_details_o_s options;
  options.hole = &holeOptions;
  ReleaseStructureTemplate<BX_FACE_classify_details_r_s> found(BX_FACE_classify_details_r_f);
  int error = BX::Error::Ok;
  {
    const JournalledCall journal("BX_FACE_classify_details");
    error = BX_FACE_classify_details(Count(faceSets), faceSets.data(), types.data(), &options, &found.held);
  }
  if (error != BX::Error::Ok) return false;
  holes.clear();
  for (int i = 0; i < found.held.count; ++i) {
    const BX_HOLE_s* hole = found.held.holes[i];
    // A detail for which the kernel returns no hole gives a null entry, which keeps the later
    // holes at their own index.
    holes.push_back(hole ? std::make_unique<HoleDetail>(ToHoleDetail(*hole)) : nullptr);
  }
  return true;
}

// Sections.

int BXUtils::BodyMakeSectionWithSurfs(const std::vector<QORBody>& bodies, const KernelTags& surfaces,
                                      std::vector<QORBody>& sections, std::vector<TrackRecord>* track) {
  KernelTags tags;
  for (const QORBody& body : bodies) tags.push_back(body.tag());
  BX_BODY_make_section_o_s options;
  options.wantTracking = ToKernelLogical(track);
  BXTopolTrackResults changes;
  ReleaseStructureTemplate<BX_BODY_make_section_r_s> result(BX_BODY_make_section_r_f);
  int error = BX::Error::Ok;
  {
    const JournalledCall journal("BX_BODY_make_section_with_surfs");
    error = BX_BODY_make_section_with_surfs(Count(tags), tags.data(), Count(surfaces), surfaces.data(), &options,
                                            &changes.held, &result.held);
  }
  if (track) *track = changes.GetRecords();
  // result must still be alive here, as TakeSections reads the kernel's body and status arrays
  // from it. A wanted track has been written by then, whatever the error.
  return TakeSections(error, result.held, sections);
}

int BXUtils::FaceMakeSectWithSurfs(const KernelTags& faces, const KernelTags& surfaces, std::vector<QORBody>& sections,
                                   std::vector<TrackRecord>* track) {
  BX_FACE_make_sect_with_sfs_o_s options;
  options.wantTracking = ToKernelLogical(track);
  BXTopolTrackResults changes;
  ReleaseStructureTemplate<BX_FACE_make_sect_with_sfs_r_s> result(BX_FACE_make_sect_with_sfs_r_f);
  int error = BX::Error::Ok;
  {
    const JournalledCall journal("BX_FACE_make_sect_with_sfs");
    error = BX_FACE_make_sect_with_sfs(Count(faces), faces.data(), Count(surfaces), surfaces.data(), &options,
                                       &changes.held, &result.held);
  }
  if (track) *track = changes.GetRecords();
  return TakeSections(error, result.held, sections);
}

// Sheets.

bool BXUtils::FacesDeleteFromSheet(const KernelTags& faces, bool flag, KernelTags* newBodies) {
  BX_FACE_delete_from_sheet_o_s options;
  options.carried = ToKernelLogical(flag);
  KernelArray<int> bodies;
  if (BX_FACE_delete_from_sheet(Count(faces), faces.data(), &options, &bodies.count, &bodies.array) != BX::Error::Ok) {
    return false;
  }
  if (newBodies) *newBodies = bodies.ToVector();
  return true;
}

bool BXUtils::FaceSplitAtParam(KernelTag face, double parameter, int direction, KernelTags* newFaces,
                               KernelTags* newEdges) {
  KernelArray<int> edges;
  KernelArray<int> faces;
  const int error = BX_FACE_split_at_param(face, parameter, direction, nullptr, &edges.count, &edges.array,
                                           &faces.count, &faces.array);
  // An empty list leaves the caller's vector as it was, so old contents may remain. Both lists are
  // handed out before the error is looked at.
  if (newFaces && faces.count > 0) *newFaces = faces.ToVector();
  if (newEdges && edges.count > 0) *newEdges = edges.ToVector();
  return error == BX::Error::Ok;
}

// Bodies and their free geometry.

bool BXUtils::BodyTransform(KernelTag body, KernelTag transf, double tolerance, std::vector<TrackRecord>* track,
                            TopolLocalResult* local) {
  BXTopolTrackResults changes;
  BXTopolLocalResults result;
  const int error = BX_BODY_transform_2(body, transf, tolerance, nullptr, &changes.held, &result.held);
  if (track) *track = changes.GetRecords();
  result.CopyTo(local);
  if (error != BX::Error::Ok) return false;
  // The labelled data is moved separately, and only after the kernel has moved the body; otherwise
  // labels and geometry would no longer agree.
  LabelledDataTransform(body, transf);
  return true;
}

KernelTags BXUtils::PartGetCurves(KernelTag part) {
  KernelTags geometries = AskList(BX_PART_ask_geoms, part);
  // What stands for the curve of an edge belongs to that edge.
  std::erase_if(geometries, [this](KernelTag geometry) {
    // Only curves are looked up in the cache. Geometries of other kinds, such as points and
    // surfaces, stay in the list.
    return EntityIsCurve(geometry) && GetAttdefCache().ZeroLengthEdgeGroupGetEdge(geometry);
  });
  return geometries;
}

bool BXUtils::PartRemoveGeometries(QOR::Version version, const QORBody& body) {
  const KernelTags geometries = body.GetCurves(version);
  // Nothing to remove counts as success and needs no kernel call.
  if (geometries.empty()) return true;
  int removed = 0;
  // The kernel's count must match as well: if it removes 2 of 3, the answer is false though those
  // 2 are gone.
  return BX_PART_remove_geoms(body.tag(), Count(geometries), geometries.data(), &removed) == BX::Error::Ok &&
         removed == Count(geometries);
}

bool BXUtils::GeometryRemoveFromPart(const QORBody& body, KernelTag geometry) {
  // Asked first, while the geometry still lies in the body. A body that served as the curve's
  // carrier is deleted once the curve is out, but stays if the removal failed.
  const bool isCarrier = GetAttdefCache().CurveGetCarrierBody(geometry) == body;
  int removed = 0;
  if (BX_PART_remove_geoms(body.tag(), 1, &geometry, &removed) != BX::Error::Ok || removed != 1) return false;
  if (isCarrier) EntitiesDelete({body.tag()});
  return true;
}

}  // namespace VOVERAD019
