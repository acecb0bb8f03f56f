/*
 * Prepares the faces of a feature to be patched with those of a tool body. The feature's faces are
 * collected with their labels, the tool is moved into place and searched for matching features,
 * and faces of the two sides are paired by mapping data or by label. A tool that is a sheet of
 * several shells is set up shell by shell, other tools in one go. The pairs reach newFaces only
 * after every patch has been set up. The variant for an alternate body first swaps in the host's
 * counterpart feature and mapping, then takes the same path.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "diagnostics/StageTimer.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "modelling/MappingData.h"
#include "modelling/PatchFaces.h"

namespace VOVERAD019 {
namespace {

// An identity counts as moved without the kernel being asked. Otherwise a transform entity is made
// for this one call.
bool Move(BXUtils& kernel, const QORBody& body, const Xform& transform) {
  if (transform.IsIdentity()) return true;
  const int transf = kernel.TransfCreate(transform);
  if (!transf) return false;
  const bool isMoved = body.Transform(transf, LinearTolerance);
  // The transform is deleted whether or not the body could be moved, else it would stay behind in
  // the kernel.
  kernel.EntityDelete(transf);
  return isMoved;
}

// The faces of features, also of their siblings, with their labels.
bool GetLabelledFaces(Interaction& interaction, int feature, std::map<int, int>& labels) {
  std::vector<int> topologies, itsLabels;
  FeatureMultipleBodyParameters& siblings = *interaction.GetFeatureMultipleBodyParameters(feature);
  if (!KYMUtils::AskFeatureTopols(feature, siblings, topologies, itsLabels)) return false;
  // The two lists run in parallel. Topology that is not a face is dropped, and a face listed twice
  // keeps its later label.
  for (std::size_t i = 0; i < topologies.size(); ++i) {
    if (interaction.GetBXUtils().EntityIsFace(topologies[i])) labels[topologies[i]] = itsLabels[i];
  }
  return true;
}

// For the faces of a feature those of the tool that take their places, as far as the host has said so. Equal labels
// belong together only where the feature gets a new shape.
std::map<int, int> PairFaces(Interaction& interaction, const std::map<int, int>& labels,
                             const std::vector<int>& toolFeatures, const RPFReintegrateData& data, bool isReplaced) {
  std::map<int, int> pairs;
  // Mapping data that is found decides alone: labels are not consulted even when it yields no
  // pair.
  if (const MappingData* const mapping = interaction.FindMappingDataFromTag(data.mappingData)) {
    for (int i = 0; i < mapping->GetCount(); ++i) {
      int face = 0, toolFace = 0;
      mapping->GetEntry(i, face, toolFace);
      if (labels.contains(face) && interaction.GetBXUtils().EntityIsFace(toolFace)) pairs[face] = toolFace;
    }
    return pairs;
  }
  if (data.targetToToolLabel.empty() && !isReplaced) return pairs;

  std::map<int, int> toolFaces;
  for (const int feature : toolFeatures) {
    std::map<int, int> toolLabels;
    GetLabelledFaces(interaction, feature, toolLabels);
    // emplace keeps the first face for a label, so the earlier tool feature wins, and within one
    // feature the face with the lowest tag.
    for (const auto& [face, label] : toolLabels) toolFaces.emplace(label, face);
  }
  for (const auto& [face, label] : labels) {
    const auto related = data.targetToToolLabel.find(label);
    const bool isRelated = related != data.targetToToolLabel.end();
    // A table that is not empty rules out the match by equal labels. If it only says 3 to 7, a
    // face labelled 3 takes the tool face labelled 7, and a face labelled 4 stays unpaired. With
    // an empty table the latter looks for a tool face labelled 4.
    if (!isRelated && !data.targetToToolLabel.empty()) continue;
    const auto toolFace = toolFaces.find(isRelated ? related->second : label);
    if (toolFace != toolFaces.end()) pairs[face] = toolFace->second;
  }
  return pairs;
}

// Which faces of a feature each shell of the tool replaces: as their labels say, else as their pairs do. Faces that
// hang together go to one shell, unless each has its own.
bool FindPatchFacesForReintegration(Interaction& interaction, const std::map<int, int>& labels,
                                    const std::map<int, int>& pairs, const std::vector<int>& shells,
                                    const RPFReintegrateData& data, std::map<int, std::vector<int>>& facesOfShells) {
  std::vector<int> faces;
  std::map<int, int> shellOfFace;
  for (const auto& [face, label] : labels) {
    faces.push_back(face);
    const auto told = data.targetLabelToolShell.find(label);
    const auto pair = pairs.find(face);
    // What the label says goes before the pair. A face with neither stays out of shellOfFace and
    // is left to the mapping of regions below.
    if (told != data.targetLabelToolShell.end()) {
      shellOfFace[face] = told->second;
    } else if (pair != pairs.end()) {
      std::pair<int, int> sides;
      if (interaction.GetBXUtils().FaceGetShells(pair->second, sides)) shellOfFace[face] = sides.first;
    }
  }
  const std::set<int> allowed(faces.begin(), faces.end());
  std::set<int> unassigned(shells.begin(), shells.end());
  const bool isEachTold = shellOfFace.size() == faces.size();
  // A result other than zero is a failure, hence the inverted return.
  if (interaction.MapFaceRegionsToFeatures(faces, isEachTold ? allowed : std::set<int>(), allowed, shellOfFace,
                                           unassigned, facesOfShells)) {
    return false;
  }
  std::size_t assigned = 0;
  for (const auto& [shell, itsFaces] : facesOfShells) assigned += itsFaces.size();
  // The division must cover the faces: if two shells got 3 and 1 of 5 faces, the sum of 4 fails,
  // since one face would have no patch.
  return assigned == faces.size();
}

}  // namespace

// A null tool body, or a feature without faces, is a success with nothing set up and newFaces
// untouched.
QOR::ResultType Interaction::SetupReintegrateOperations(int feature, const QORBody& toolBody, const Xform& transform,
                                                        const RPFReintegrateData& data, FaceChanger& changer,
                                                        bool isReplaced, std::map<int, int>& newFaces) {
  if (!toolBody.IsNotNull()) return QOR::ResultTypeSuccess;
  std::map<int, int> labels;
  if (!GetLabelledFaces(*this, feature, labels)) return QOR::ResultTypeFailed;
  // The labels are read before the move, so a feature without faces leaves the tool where it was.
  if (labels.empty()) return QOR::ResultTypeSuccess;
  if (!Move(*kernel_, toolBody, transform)) return QOR::ResultTypeFailed;

  std::vector<int> toolFeatures;
  {
    const StageTimer timer(*infoCollector_, InfoCollectorType::ToolBodyFindFeatures);
    toolBody.FindFeatures(KYMUtils::AskFeatureIdentifier(feature), *GetFeatureMultipleBodyParameters(toolBody),
                          toolFeatures);
  }
  const bool isSheet = toolBody.IsSingleRegionSheet(GetInterfaceVersion());
  const std::vector<int> shells = toolBody.GetShells(GetInterfaceVersion());
  const bool isDivided = isSheet && shells.size() > 1;
  // A divided tool counts as a new shape, so equal labels may pair its faces even when isReplaced
  // is false.
  std::map<int, int> pairs = PairFaces(*this, labels, toolFeatures, data, isReplaced || isDivided);

  PatchFacesData patch = {
      .interaction = this, .stageDependentFinishes = true, .groupFaces = true, .mappingData = data.mappingData};
  // The lambda holds patch by reference, so each call sees the faces and shells written just
  // before it.
  const auto setUp = [&] { return SetupPatchFacesForReintegration(patch, changer, pairs.empty() ? nullptr : &pairs); };
  if (isDivided) {
    std::map<int, std::vector<int>> facesOfShells;
    if (!FindPatchFacesForReintegration(*this, labels, pairs, shells, data, facesOfShells)) {
      return QOR::ResultTypeRigidFeatureNotRestored;
    }
    for (const auto& [shell, faces] : facesOfShells) {
      patch.faces = faces;
      // Each face has its shell at the same index: two faces for shell 40 give {40, 40}. assign
      // also drops the entries of the shell before.
      patch.sourceShells.assign(faces.size(), shell);
      if (setUp()) return QOR::ResultTypeRigidFeatureNotRestored;
    }
  } else {
    for (const auto& [face, label] : labels) patch.faces.push_back(face);
    patch.sheetBody = toolBody.tag();
    // Any failure with a sheet is reported as a feature not restored, while other tools pass on
    // the result itself.
    if (const QOR::ResultType result = setUp()) return isSheet ? QOR::ResultTypeRigidFeatureNotRestored : result;
  }
  for (const auto& [face, newFace] : pairs) newFaces[face] = newFace;
  return QOR::ResultTypeSuccess;
}

// Without a callback this is a success that leaves both alternate outputs as they were. With one,
// finding no alternate feature is a failure.
QOR::ResultType Interaction::SetupReintegrateOperationsForPFOnAlternateBody(
    int feature, const QORBody& toolBody, const Xform& transform, const RPFReintegrateData& data, FaceChanger& changer,
    bool isReplaced, std::map<int, int>& newFaces, int& alternateFeature, int& alternateMapping) {
  const auto askAlternate = QOR::StaticData::GetGetAlternateBodyCallback();
  if (!askAlternate) return QOR::ResultTypeSuccess;
  int alternate = 0;
  {
    const StageTimer timer(*infoCollector_, InfoCollectorType::GetAlternateBodyCallback);
    askAlternate(QORBody::QORBodyOfEntity(feature).tag(), alternate);
  }
  // If the callback leaves alternate at 0, this list stays empty and the call fails below.
  std::vector<int> features;
  // To the kernel, and so to the host, a feature is a group.
  if (alternate) QOR::StaticData::GetAlternateEntities(feature, BX_CLASS_group, features);
  if (features.empty()) return QOR::ResultTypeFailed;
  alternateFeature = features.front();

  RPFReintegrateData ofAlternate = data;
  // The tag is cleared so that the alternate feature is not matched by a mapping made for the
  // original one. If no mapping is found it stays 0, and pairing goes by labels.
  ofAlternate.mappingData = 0;
  if (MappingData* const mapping = FindMappingDataFromTag(data.mappingData)) {
    MappingData* made = nullptr;
    if (const QOR::ResultType result = FormAlternateMappingData(*mapping, made)) return result;
    ofAlternate.mappingData = made->GetTag();
  }
  // Set before the operations are, so the caller learns the tag of the new mapping even if the
  // setup then fails.
  alternateMapping = ofAlternate.mappingData;
  return SetupReintegrateOperations(alternateFeature, toolBody, transform, ofAlternate, changer, isReplaced, newFaces);
}

}  // namespace VOVERAD019
