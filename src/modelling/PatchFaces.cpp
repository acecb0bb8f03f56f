/*
 * Patches faces of the model with copies of a sheet body or of a source body's shells. SheetCopies
 * makes the copies, works out for the faces what replaces them, and hands all of it to a
 * FaceChanger, which from then on has the copies as its temporary bodies. PatchFaces runs the
 * change at once, while SetupPatchFacesForReintegration leaves the run to its caller. Copies are
 * matched with their originals by identifier, since their tags differ. ComposeFaceMaps stands
 * apart and joins maps of faces.
 */
#include "modelling/PatchFaces.h"

#include <algorithm>

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "configure/CoincidentControlData.h"
#include "configure/OffsetDataArray.h"
#include "configure/ReblendChainArray.h"
#include "diagnostics/InfoCollector.h"
#include "diagnostics/StageTimer.h"
#include "features/chamfers/ChamferChainArray.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "modelling/MappingData.h"

namespace VOVERAD019 {
namespace {

using FaceMap = std::map<int, int>;  // faces of the model, each with the one that replaces it

// A face change uses up what it patches with: each body of the model gets a copy of its own. The copies go unless they
// are handed on.
class SheetCopies {
 public:
  // Keeps a reference to the data, which must therefore outlive this object.
  explicit SheetCopies(const PatchFacesData& data)
      : data_(data), version_(BaseOf(data.interaction)->GetInterfaceVersion()) {}
  // Deletes what is still in copies_: everything after a failed Make, nothing after HandTo.
  ~SheetCopies() {
    AnswerScope::TidyUp([this] {
      for (const int copy : copies_) QORBody::FromTag(copy).Delete(version_);
    });
  }
  SheetCopies(const SheetCopies&) = delete;
  SheetCopies& operator=(const SheetCopies&) = delete;

  // The map, which may be null, is led on to the copies.
  QOR::ResultType Make(FaceMap* sheetFaces);
  void HandTo(FaceChanger& changer);

 private:
  QOR::ResultType CopySheetBodyPerBody(FaceMap* sheetFaces);
  QOR::ResultType CopySourceBodyPerBody(const FaceMap* sheetFaces);
  QORBody CopyBody(const QORBody& source);
  FaceMap LeadToCopy(FaceMap& sheetFaces, int modelBody, const QORBody& copy);
  void LeadMappingToCopy(int identifier, int face);
  bool FindImages(const QORBody& source, const QORBody& copy, FaceMap& images) const;

  const PatchFacesData& data_;
  const QOR::Version version_;
  std::vector<int> copies_;
  std::vector<int> sheets_;        // for each face
  std::vector<FaceMap> partners_;  // for each face, or none at all
};

// Exactly one source must be given: a sheet body or a list of shells. Both at once, or neither,
// answer not found, as does an empty list of faces.
QOR::ResultType SheetCopies::Make(FaceMap* sheetFaces) {
  const bool hasSheet = data_.sheetBody != 0;
  if (data_.faces.empty() || hasSheet != data_.sourceShells.empty()) return QOR::ResultTypeNotFound;
  return hasSheet ? CopySheetBodyPerBody(sheetFaces) : CopySourceBodyPerBody(sheetFaces);
}

void SheetCopies::HandTo(FaceChanger& changer) {
  changer.SetupForPatches(data_.faces, sheets_, data_.stageDependentFinishes, data_.groupFaces, partners_);
  changer.AddTemporaryBodies(copies_);
  // The changer has the copies now; without this the destructor would delete them before or while
  // they are used.
  copies_.clear();
}

QORBody SheetCopies::CopyBody(const QORBody& source) {
  const QORBody copy = source.Copy(version_);
  if (!copy.IsNotNull()) return copy;
  // Entered before anything else can go wrong, so the destructor knows of the copy.
  copies_.push_back(copy.tag());
  // The copy is brought into the partition of its source when it was made in another one.
  if (copy.GetPartition() != source.GetPartition()) copy.ChangePartition(version_, source.GetPartition());
  return copy;
}

// Faces 10 and 11 on one body and 12 on another give two copies A and B, and sheets_ becomes A, A,
// B. The entries run parallel to data_.faces, so the order must be kept.
QOR::ResultType SheetCopies::CopySheetBodyPerBody(FaceMap* sheetFaces) {
  const QORBody sheet = QORBody::FromTag(data_.sheetBody);
  std::map<int, std::pair<int, FaceMap>> copyOfBody;
  for (const int face : data_.faces) {
    const int body = QORBody::BodyTagOfEntity(face);
    if (!copyOfBody.contains(body)) {
      const QORBody copy = CopyBody(sheet);
      if (!copy.IsNotNull()) return QOR::ResultTypeFailed;
      copyOfBody[body] = {copy.tag(), sheetFaces ? LeadToCopy(*sheetFaces, body, copy) : FaceMap()};
    }
    const auto& [copy, partners] = copyOfBody[body];
    sheets_.push_back(copy);
    if (sheetFaces) partners_.push_back(partners);
  }
  return QOR::ResultTypeSuccess;
}

// Copies keep the identifiers.
FaceMap SheetCopies::LeadToCopy(FaceMap& sheetFaces, int modelBody, const QORBody& copy) {
  FaceMap partners;
  for (auto& [face, partner] : sheetFaces) {
    // This copy serves one body of the model; pairs whose face lies on another body wait for the
    // copy made for that one.
    if (QORBody::BodyTagOfEntity(face) != modelBody) continue;
    // The identifier has to be read before the partner is overwritten, as it is the link from the
    // sheet's face to the same face of the copy.
    const int identifier = BaseOf(data_.interaction)->GetBXUtils().EntityGetIdentifier(partner);
    partner = copy.FindFaceByIdent(identifier);
    partners[face] = partner;
    LeadMappingToCopy(identifier, partner);
  }
  return partners;
}

void SheetCopies::LeadMappingToCopy(int identifier, int face) {
  MappingData* const mapping = BaseOf(data_.interaction)->FindMappingDataFromTag(data_.mappingData);
  if (!mapping) return;
  // The host's entries are compared by identifier, not by tag, and keep their key; the tag alone
  // is turned to the face of the copy.
  for (int i = 0; i < mapping->GetCount(); ++i) {
    int key = 0, tag = 0;
    mapping->GetEntry(i, key, tag);
    if (BaseOf(data_.interaction)->GetBXUtils().EntityGetIdentifier(tag) == identifier) mapping->SetTag(i, face);
  }
}

// Shells and faces of a source with what they are in its copy. False when the copy has one that the source has not.
bool SheetCopies::FindImages(const QORBody& source, const QORBody& copy, FaceMap& images) const {
  BXUtils& kernel = BaseOf(data_.interaction)->GetBXUtils();
  const auto pair = [&](const std::vector<int>& originals, const std::vector<int>& copied) {
    std::map<int, int> byIdentifier;
    for (const int entity : originals) byIdentifier.emplace(kernel.EntityGetIdentifier(entity), entity);
    return std::ranges::all_of(copied, [&](int entity) {
      const auto original = byIdentifier.find(kernel.EntityGetIdentifier(entity));
      if (original == byIdentifier.end()) return false;
      images[original->second] = entity;
      return true;
    });
  };
  return pair(source.GetShells(version_), copy.GetShells(version_)) &&
         pair(source.GetFaces(version_), copy.GetFaces(version_));
}

QOR::ResultType SheetCopies::CopySourceBodyPerBody(const FaceMap* sheetFaces) {
  // The first shell decides which body is copied, so the other shells must belong to the same one.
  const QORBody source = QORBody::QORBodyOfEntity(data_.sourceShells.front());
  std::set<int> bodies;
  FaceMap images;
  for (const int face : data_.faces) {
    if (!bodies.insert(QORBody::BodyTagOfEntity(face)).second) continue;
    const QORBody copy = CopyBody(source);
    if (!copy.IsNotNull() || !FindImages(source, copy, images)) return QOR::ResultTypeFailed;
  }
  // An entity without an image becomes 0 and does not end the work.
  const auto imageOf = [&images](int entity) { return images.contains(entity) ? images.at(entity) : 0; };
  // Makes one entry for each shell, so the shells have to be listed in step with the faces.
  std::ranges::transform(data_.sourceShells, std::back_inserter(sheets_), imageOf);
  if (!sheetFaces) return QOR::ResultTypeSuccess;
  // The caller's map is only read here, unlike in CopySheetBodyPerBody; the partners in the copy
  // go into a map of their own.
  FaceMap partners;
  for (const auto& [face, partner] : *sheetFaces) partners[face] = imageOf(partner);
  // Each face gets the whole map, since SetupForPatches takes one map per face.
  partners_.assign(data_.faces.size(), partners);
  return QOR::ResultTypeSuccess;
}

}  // namespace

QOR::ResultType PatchFaces(const PatchFacesData& data) {
  SheetCopies copies(data);
  // On this way out the destructor of `copies` removes whatever Make had finished.
  if (const QOR::ResultType result = copies.Make(nullptr)) return result;
  OffsetDataArray offsets;
  offsets.FindAndAddOffsetData(data.interaction, data.faces);
  FaceChanger changer(data.interaction, {}, offsets, {}, {}, {}, QOR::StepFaceOff, QOR::StepFaceOff);
  // Must come before ChangeFaces, which otherwise would have no patches to work with.
  copies.HandTo(changer);
  return changer.ChangeFaces() ? QOR::ResultTypeFaceChangeFailed : QOR::ResultTypeSuccess;
}

QOR::ResultType SetupPatchFacesForReintegration(const PatchFacesData& data, FaceChanger& changer,
                                                std::map<int, int>* sheetFaces) {
  const StageTimer timer(BaseOf(data.interaction)->GetInfoCollector(),
                         InfoCollectorType::SetupPatchFacesForReintegration);
  SheetCopies copies(data);
  const QOR::ResultType result = copies.Make(sheetFaces);
  // Handed on after success only, so a failed preparation leaves the changer as it was.
  if (!result) copies.HandTo(changer);
  return result;
}

// With 1 to 5 in the first map, 5 to 6 in the middle and 6 to 9 in the second, face 1 is entered
// with 9. If the middle map is empty and may be left out, the second is asked for 5 directly. A
// face whose chain breaks is passed over, and entries already in `composed` stay unless
// overwritten.
void ComposeFaceMaps(const std::vector<int>& faces, const std::map<int, int>& first, const std::map<int, int>& second,
                     const std::map<int, int>& middle, std::map<int, int>& composed, bool useWithoutMiddleMap) {
  if (middle.empty() && !useWithoutMiddleMap) return;
  for (const int face : faces) {
    auto found = first.find(face);
    if (found == first.end()) continue;
    if (!middle.empty() && (found = middle.find(found->second)) == middle.end()) continue;
    if ((found = second.find(found->second)) != second.end()) composed[face] = found->second;
  }
}

}  // namespace VOVERAD019
