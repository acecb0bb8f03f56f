/*
 * Extracts, restores and makes the relations that the toolkit keeps on a body, and looks up its
 * plates, joints, features, blends and coincident faces. Changes of relations run inside
 * ChangeOrRollBack, which marks the partition and keeps the new state only on success. AskStatus
 * decides beforehand whether extracting or restoring has anything to do. Lookups by identifier
 * share FindById, which differs only in the toolkit function it is given.
 */
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/PartitionMarks.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/ToolkitCall.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "geometry/Tolerances.h"

// What the toolkit keeps on a body.
namespace VOVERAD019 {

namespace {

// ExtractRelations and RestoreRelations return these as plain numbers. Stored also comes back when
// an extraction fails, so the caller has to read the result as well.
enum RelationAnswer : int { Stored = 1, Dropped = 2, StoredBefore = 3 };

// A change of a body that fails leaves it as it was.
template <class Change>
int ChangeOrRollBack(const QORBody& body, const Change& change) {
  // The change must return 0 for success and anything else for failure. Without Keep the marks
  // take the whole partition back when they go out of scope, not just this body. If the partition
  // cannot be marked, the change is not run at all.
  BXUtils bx;
  PartitionMarks marks(bx);
  if (!marks.Mark(body.GetPartition())) return BX::Error::CannotDo;
  const int error = change();
  if (error == 0) marks.Keep();
  return error;
}

int AskStatus(QOR::Version version, const QORBody& body) {
  // The toolkit's error is dropped here; HasNone is what stands if the question leaves the status
  // untouched.
  int status = KYM::RelationStatus::HasNone;
  KYMUtils::BodyHasRelations(version, body.tag(), status);
  return status;
}

// Items of the body by their identifier.
KernelTags FindById(int (*find)(QOR::Version, KernelTag, int, KernelTags&), QOR::Version version, const QORBody& body,
                    int identifier, QOR::ResultType* result) {
  if (!body.IsNotNull()) {
    SetResult(result, QOR::ResultTypeNotFound);
    return {};
  }
  KernelTags found;
  const int error = find(version, body.tag(), identifier, found);
  // Unlike a lookup that reports errors alone, this one sets the result on success too, so an
  // empty list with success means that nothing carries the identifier.
  SetResult(result, error ? ConvertKYMErrorToResult(error) : QOR::ResultTypeSuccess);
  return found;
}

}  // namespace

// Relations.

int QORBody::ExtractRelations(QOR::Version version, const ExtractRelationsOptions* options,
                              QOR::ResultType* result) const {
  // Null options mean the default ones.
  const ExtractRelationsOptions used = options ? *options : ExtractRelationsOptions();
  SetResult(result, QOR::ResultTypeSuccess);
  const int status = AskStatus(version, *this);
  if (status == KYM::RelationStatus::HasNone) return used.store ? Stored : Dropped;
  // Relations extracted earlier are not extracted again if they are to be stored. If they are not,
  // the call goes on: with status Extracted and store false it passes both checks, runs the
  // extraction and answers Dropped.
  if (status == KYM::RelationStatus::Extracted && used.store) return StoredBefore;
  if (status != KYM::RelationStatus::Has && status != KYM::RelationStatus::Extracted) return Stored;
  if (ChangeOrRollBack(*this, [&] { return KYMUtils::BodyExtractRelations(version, tag_, used); })) {
    SetResult(result, QOR::ResultTypeFailed);
    return Stored;
  }
  return used.store ? Stored : Dropped;
}

int QORBody::RestoreRelations(QOR::Version version, QOR::ResultType* result) const {
  SetResult(result, QOR::ResultTypeSuccess);
  const int status = AskStatus(version, *this);
  if (status == KYM::RelationStatus::Extracted &&
      ChangeOrRollBack(*this, [&] { return KYMUtils::BodyRestoreRelations(version, tag_); })) {
    SetResult(result, QOR::ResultTypeFailed);
  }
  // The answer rests on the status from before the change. A body whose relations were extracted
  // gives Stored whether or not restoring them worked, and only the result shows the failure.
  return status == KYM::RelationStatus::Has || status == KYM::RelationStatus::HasNone ? Dropped : Stored;
}

// All or none.
bool QORBody::MakeOffsetRelations(QOR::Version version, const std::vector<KYMOffsetData>& relations, double tolerance,
                                  double maximumDeviation, QOR::ResultType* result) const {
  // This value stands if the partition cannot be marked, because the lambda that would replace it
  // does not run then.
  QOR::ResultType last = QOR::ResultTypeFailed;
  const int error = ChangeOrRollBack(*this, [&] {
    for (const int alignment : {KYM::Alignment::Opposed, KYM::Alignment::Aligned}) {
      // The 1 merely triggers the rollback, which also undoes the offsets of the kind made before;
      // the actual error is already in last.
      if (!MakeOffsetsOfKind(version, relations, tolerance, maximumDeviation, alignment, last)) return 1;
    }
    return 0;
  });
  SetResult(result, last);
  return error == 0;
}

bool QORBody::MakeOffsetsOfKind(QOR::Version version, const std::vector<KYMOffsetData>& relations, double tolerance,
                                double maximumDeviation, int alignment, QOR::ResultType& result) const {
  // A relation without one dominant side is made with the first side dominant, and then anew as it is wanted.
  std::vector<KYMOffsetData> made;
  std::vector<KYMOffsetData> madeAnew;
  for (const KYMOffsetData& relation : relations) {
    // Relations of the other alignment wait for their own call, and those with both sides empty
    // are passed over.
    if (relation.alignment != alignment || (relation.first.empty() && relation.second.empty())) continue;
    made.push_back(relation);
    if (relation.dominance != KYM::Dominance::None && relation.dominance != KYM::Dominance::Symmetric) continue;
    // The unchanged copy is taken before the dominance in made is overwritten. From relations with
    // the dominances First, None and Symmetric, made gets three with First, and madeAnew gets two
    // with None and Symmetric.
    madeAnew.push_back(relation);
    made.back().dominance = KYM::Dominance::First;
  }
  int error = 0;
  for (const auto* batch : {&made, &madeAnew}) {
    // The second batch builds on the first and is skipped if that failed. With no relation of this
    // alignment both batches are empty, the error stays 0 and the method succeeds.
    if (error || batch->empty()) continue;
    error = KYMUtils::BodyMakeOffset(version, tag_, *batch, tolerance, maximumDeviation, alignment);
  }
  result = ConvertKYMErrorToResult(error);
  return error == 0;
}

// Plates, joints, features, blends.

KernelTags QORBody::FindPlatesById(QOR::Version version, int identifier, QOR::ResultType* result) const {
  return FindById(KYMUtils::BodyFindPlatesById, version, *this, identifier, result);
}

KernelTags QORBody::FindJointsById(QOR::Version version, int identifier, QOR::ResultType* result) const {
  return FindById(KYMUtils::BodyFindJointsById, version, *this, identifier, result);
}

bool QORBody::FindFeatures(int identifier, FeatureMultipleBodyParameters& parameters, KernelTags& features) const {
  return KYMUtils::FindFeaturesInPart(tag_, identifier, features, parameters);
}

bool QORBody::FindFeaturesOfType(QOR::Version version, int identifier, int featureType,
                                 FeatureMultipleBodyParameters& parameters, KernelTags& features) const {
  return KYMUtils::FindPartFeaturesFiltered(version, tag_, identifier, featureType, parameters, features);
}

bool QORBody::IsPasteTool(QOR::Version version) const {
  bool isPasteTool = false;
  // A failed question counts as no.
  return KYMUtils::BodyIsPasteTool(version, tag_, isPasteTool) == 0 && isPasteTool;
}

int QORBody::IdentifyBlendsOnFaces(QOR::Version version, KYMIdentifyBlendsResults& results,
                                   QOR::ResultType* result) const {
  if (!IsNotNull()) {
    SetResult(result, QOR::ResultTypeNotFound);
    return 0;
  }
  // These include the faces of the construction bodies, as GetFaces is called without ownOnly.
  const KernelTags faces = GetFaces(version);
  SetResult(result, QOR::ResultTypeSuccess);
  const KYMIdentifyBlendsOptions options{.version = version, .tolerance = LinearTolerance};
  return KYMUtils::IdentifyBlends(options, faces, KYM::Identify::OfFaces, &results, nullptr, result);
}

std::vector<KernelTags> QORBody::GetCoincidentFaceGroups(QOR::Version version) const {
  std::vector<KernelTags> groups;
  KernelTagSet left = GetFaceSet(version);
  while (!left.empty()) {
    const KernelTag face = *left.begin();
    // The face is taken out before the question, so the loop ends even if the answer does not
    // contain the face itself.
    left.erase(face);
    KernelTags coincident = KYMUtils::AskCoincidentFaces(version, face);
    if (coincident.empty()) continue;
    // Faces already in a group are not asked about again. If of four faces 1 and 3 coincide,
    // meeting one of them removes the other too, which gives one group instead of two equal ones.
    for (const KernelTag other : coincident) left.erase(other);
    groups.push_back(std::move(coincident));
  }
  return groups;
}

std::vector<std::vector<EdgeOffset>> QORBody::GetFaceEdgeOffsets(QOR::Version version) const {
  std::vector<std::vector<EdgeOffset>> offsets;
  for (const KernelTag face : GetOwnFaces()) {
    std::vector<EdgeOffset> ofFace;
    // Faces without offsets leave no entry, so a position in the answer does not correspond to a
    // position among the faces. Construction bodies are not searched.
    if (KYMUtils::AskEdgeOffsets(version, face, ofFace) && !ofFace.empty()) offsets.push_back(std::move(ofFace));
  }
  return offsets;
}

}  // namespace VOVERAD019
