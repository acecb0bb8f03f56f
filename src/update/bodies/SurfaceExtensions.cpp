/*
 * Turns the toolkit's report of surfaces that were too small into questions to the host, and puts
 * the host's answers into the model. ReadReport has to run first: it fills the map of extensions
 * and the list of reported surfaces that the other steps work from. Replace then filters that
 * list, asks the host once for all that remain, and sends each answer one of two ways: to the
 * staged edit, if the edit itself brought the surface in, or straight onto the faces through a
 * change of faces of its own. That change writes to the same report, which is read again to see
 * whether more is wanted. The set of declined surfaces belongs to the caller and so carries over
 * from one round to the next.
 */
#include "update/bodies/SurfaceExtensions.h"

#include <algorithm>
#include <cmath>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelResults.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/CoincidentControlData.h"
#include "configure/OffsetDataArray.h"
#include "configure/ReblendChainArray.h"
#include "diagnostics/StageTimer.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/ChamferChainArray.h"
#include "geometry/Tolerances.h"
#include "host/Array.h"
#include "host/Enums.h"
#include "host/Operations.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "modelling/FaceChangeOptions.h"
#include "modelling/FaceChanger.h"
#include "modelling/operations/OperationKinds.h"
#include "modelling/operations/OperationsManager.h"
#include "modelling/operations/ReplaceOperation.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {
namespace {

constexpr auto kAnswerInvalid = QOR::ResultType(87);
constexpr auto kFaceDead = QOR::ResultType(129);

}  // namespace

// Reading the report.

void SurfaceExtensions::ReadReport() {
  // Starts from nothing because Replace calls this again after its own change of faces, when the
  // old entries no longer hold.
  extensions_.clear();
  reported_.clear();
  std::set<int> deleted;
  for (const auto& data : interaction_.GetTrackingManager()->GetBrentaMapData()) {
    if (data->GetType() != QOR::TrackingDataTypeMerged) continue;
    // Old tags that did not survive their merge: when 4 and 5 merge into 4, only 5 counts as
    // deleted.
    std::ranges::copy_if(data->GetOldTags(), std::inserter(deleted, deleted.end()), [&data](int tag) {
      return std::ranges::find(data->GetNewTags(), tag) == data->GetNewTags().end();
    });
  }
  for (const ReportRecord& record : report_.records) {
    if (record.value != KYM::Report::ExtendedSurfaces) continue;
    // The two lists belong together by index. Should one be shorter, the entries without a partner
    // are passed over.
    for (std::size_t i = 0; i < std::min(record.firstLists.size(), record.wideLists.size()); ++i) {
      AddExtension(record.firstLists[i], record.wideLists[i], deleted);
    }
  }
}

void SurfaceExtensions::AddExtension(const std::vector<int>& surfaceAndFaces, const std::vector<double>& values,
                                     const std::set<int>& deleted) {
  Extension extension;
  // The first tag is the surface and the rest are its faces. An entry without a tag or with fewer
  // than eight values is ignored.
  if (surfaceAndFaces.empty() || values.size() < extension.values.size()) return;
  int surface = surfaceAndFaces.front();
  extension.faces.assign(surfaceAndFaces.begin() + 1, surfaceAndFaces.end());
  const auto isDeleted = [&deleted](int face) { return deleted.contains(face); };
  // A surface reported without faces is judged by the face that the staged edit replaces by it.
  // One deleted face is enough to drop the entry.
  if (extension.faces.empty() ? isDeleted(FindFaceReplacedBySurface(surface))
                              : std::ranges::any_of(extension.faces, isDeleted)) {
    return;
  }
  std::copy_n(values.begin(), extension.values.size(), extension.values.begin());
  if (QOR::StaticData::GetGetTargetEntitiesCallback()) {
    extension.faces = GetTargetEntities(extension.faces);
    if (extension.faces.empty()) return;
    // The faces are now the target ones, so the surface is read from them again to keep the two
    // matching.
    surface = interaction_.GetBXUtils().EntityGetGeometry(extension.faces.front());
  }
  // If the edit itself puts a surface into one of these faces, the entry is filed under that
  // surface, since Replace recognises the edit's surfaces by their tags.
  if (const int given = FindSurfacePutInto(extension.faces)) surface = given;
  // The first report of a surface wins and later ones are dropped, so reported_ names each surface
  // once. It is kept beside the map because the map sorts by tag and loses the order of the
  // report.
  if (extensions_.emplace(surface, std::move(extension)).second) reported_.push_back(surface);
}

// What the staged edit replaces one of the faces by, as last extended. The face itself has a copy. 0 for none.
int SurfaceExtensions::FindSurfacePutInto(const std::vector<int>& faces) const {
  const OperationsManager& operations = *interaction_.GetOperationsManager();
  std::vector<int> features, replaced;
  std::vector<std::pair<int, QORBody>> replacements;
  operations.GetReplacementData(features, replaced, replacements);
  for (std::size_t i = 0; i < std::min(replaced.size(), replacements.size()); ++i) {
    const int given = replacements[i].first;
    // A replacement need not be a surface, and one that is not cannot be extended.
    if (std::ranges::find(faces, replaced[i]) == faces.end() || !interaction_.GetBXUtils().EntityIsSurface(given)) {
      continue;
    }
    for (const ReplaceOperation* const replace : operations.GetOperationsOf<ReplaceOperation>()) {
      // The map leads from the extended surface to the old one, so it is searched by value. If the
      // edit gives surface 20 and that was extended to 31, the map holds 31 to 20 and the result
      // is 31.
      for (const auto& [extended, original] : replace->GetExtendedSurfaceToOldSurfaceMap()) {
        if (original == given) return extended;
      }
    }
    return given;
  }
  return 0;
}

// In the staged edit, also by a surface that has been extended before. 0 for none.
int SurfaceExtensions::FindFaceReplacedBySurface(int surface) const {
  const OperationsManager& operations = *interaction_.GetOperationsManager();
  // The search the other way round. The edit's data may still name the surface from before the
  // extension, so both tags are compared: surface 31, extended from 20, finds the face whose
  // replacement is listed as 20.
  int original = surface;
  for (const ReplaceOperation* const replace : operations.GetOperationsOf<ReplaceOperation>()) {
    const std::map<int, int> extended = replace->GetExtendedSurfaceToOldSurfaceMap();
    const auto known = extended.find(surface);
    if (known != extended.end()) original = known->second;
  }
  std::vector<int> features, faces;
  std::vector<std::pair<int, QORBody>> replacements;
  operations.GetReplacementData(features, faces, replacements);
  for (std::size_t i = 0; i < std::min(faces.size(), replacements.size()); ++i) {
    const int replacement = replacements[i].first;
    if (replacement == surface || replacement == original) return faces[i];
  }
  return 0;
}

bool SurfaceExtensions::HasPending() const {
  // Looks at declined surfaces alone. One that CanReplace will turn down still counts until
  // ChoosePending has run.
  return std::ranges::any_of(reported_, [this](int surface) { return !declined_.contains(surface); });
}

// Choosing what the host is asked for.

std::vector<int> SurfaceExtensions::ChoosePending(const std::set<int>& inputSurfaces) {
  const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::FilterExtendedSurfaces);
  std::set<int> extendedSides;
  std::vector<int> pending;
  for (const int surface : reported_) {
    // What may not be replaced is recorded as declined at once, so that HasPending no longer
    // counts it. The order of the report matters here, because extendedSides grows from one
    // surface to the next.
    if (!CanReplace(surface, inputSurfaces, extendedSides)) declined_.insert(surface);
    if (!declined_.contains(surface)) pending.push_back(surface);
  }
  return pending;
}

// Not when its faces follow others: blends, offsets, construction bodies.
bool SurfaceExtensions::CanReplace(int surface, const std::set<int>& inputSurfaces,
                                   std::set<int>& extendedSides) const {
  const std::vector<int> faces = interaction_.GetBXUtils().SurfaceGetFaces(surface);
  // A surface without faces is of use only as an input of the staged edit, which has yet to put it
  // into a face.
  if (faces.empty()) return inputSurfaces.contains(surface);
  std::vector<int> blends;
  bool canReplace = !interaction_.Model()->EntityIsBlendWithMutuallyDependent(faces, blends) || blends.empty();
  for (const int face : faces) {
    std::vector<int> ownSide, otherSide;
    if (!interaction_.Model()->FaceGetOffsetFaces(face, ownSide, otherSide)) continue;
    // Of two offset sides the first to come is replaced and the other is left to follow it. If
    // face 1 was accepted and face 2 lies opposite, 1 is in extendedSides when the surface of 2 is
    // tested, and that one is refused.
    if (std::ranges::any_of(otherSide, [&extendedSides](int other) { return extendedSides.contains(other); })) {
      canReplace = false;
    } else {
      extendedSides.insert(ownSide.begin(), ownSide.end());
    }
  }
  return canReplace && !QORBody::QORBodyOfEntity(faces.front()).IsConstructionBody(interaction_.GetInterfaceVersion());
}

// Asking the host.

QOR::ResultType SurfaceExtensions::AskHost(const std::vector<int>& surfaces, std::vector<int>& answers) const {
  QOR::Array<QOR::SurfaceChangeData> changes;
  for (const int surface : surfaces) {
    // at() finds every surface, as the pending ones come from reported_, which grows only together
    // with extensions_.
    const std::array<double, 8>& values = extensions_.at(surface).values;
    const auto compare = [&values](int i) {
      // Compares a range value that there was with the wanted one four places on. Values 0 and 4
      // both at 0 give Same, while 1 at place 1 and 1.5 at place 5 give Changed for a tolerance
      // below 0.5.
      const bool isSame = std::abs(values[i] - values[i + 4]) <= AngularTolerance;
      return isSame ? QOR::ParameterChangeTypeSame : QOR::ParameterChangeTypeChanged;
    };
    changes.Add({surface, values[0], values[1], values[2], values[3], values[4], values[5], values[6], values[7],
                 compare(0), compare(1), compare(2), compare(3)});
  }
  QOR::Array<int> replacements;
  const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::SurfaceExtensionCallback);
  if (interaction_.GetSurfaceExtensionCallback()(interaction_.GetTag(), changes, 0, replacements)) {
    return QOR::ResultTypeExtensionCallbackFailed;
  }
  answers.assign(replacements.begin(), replacements.end());
  return IsAnswerValid(surfaces, answers) ? QOR::ResultTypeSuccess : kAnswerInvalid;
}

// None at all, or one for each surface, which may be 0 and else lies beside it.
bool SurfaceExtensions::IsAnswerValid(const std::vector<int>& surfaces, const std::vector<int>& answers) const {
  if (answers.empty()) return true;
  BXUtils& kernel = interaction_.GetBXUtils();
  // Lists of different length are unequal too, so an answer that is too short fails here. For
  // surfaces {11, 12} the answer {0, 30} passes if 30 is a valid surface in the partition of 12,
  // while {30} alone does not.
  return std::ranges::equal(surfaces, answers, [&kernel](int surface, int answer) {
    return !answer || (kernel.EntityIsValid(answer) && kernel.EntityIsSurface(answer) &&
                       kernel.EntityGetPartition(answer) == kernel.EntityGetPartition(surface));
  });
}

// Replacing. A surface that the edit itself puts into faces is given to the edit, which begins anew with it.

QOR::ResultType SurfaceExtensions::Replace(OperationsManager& operations) {
  if (reported_.empty()) return QOR::ResultTypeSuccess;
  const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::ReplaceExtendedSurfaces);
  std::set<int> allInputSurfaces, inputSurfaces;
  operations.GetReplaceSurfaceParameters(allInputSurfaces, inputSurfaces);
  const std::vector<int> pending = ChoosePending(inputSurfaces);
  if (pending.empty()) return QOR::ResultTypeSuccess;
  std::vector<int> answers;
  if (const QOR::ResultType result = AskHost(pending, answers)) return result;
  // An empty answer is filled up with zeros, which declines every pending surface. Any other
  // answer already has this length.
  answers.resize(pending.size());

  Replacements replacements;
  for (std::size_t i = 0; i < pending.size(); ++i) {
    const int surface = pending[i];
    if (!answers[i] || answers[i] == surface) {  // the host has no larger one
      declined_.insert(surface);
    } else if (!allInputSurfaces.contains(surface)) {
      if (const QOR::ResultType result = AddFaces(surface, answers[i], replacements)) return result;
    } else if (!inputSurfaces.contains(surface)) {
      return QOR::ResultTypeNotAllowed;
    } else {
      operations.SetExtendedReplacementSurfaceData(surface, answers[i]);
    }
  }
  // Nothing is left to do on the model: every answer was declined or handed to the edit.
  if (replacements.faces.empty()) return QOR::ResultTypeSuccess;

  bool isTopologyChanged = false;
  const QOR::ResultType result = ReplaceFaces(replacements, isTopologyChanged);
  // Asked before result, because changed topology must reach the caller even if the change of
  // faces also failed.
  if (isTopologyChanged) return QOR::ResultTypeTopologyChanged;
  // An abort passes through as it is, and the finer reasons from ReplaceFaces are folded into one.
  if (result) return result == QOR::ResultTypeAborted ? result : QOR::ResultTypeFacesNotReplaced;
  // The lists still describe the state before the change. Without a fresh reading the surfaces
  // just replaced would count as pending again.
  ReadReport();
  return ChoosePending(inputSurfaces).empty() ? QOR::ResultTypeSuccess : QOR::ResultTypeReplacementPending;
}

// All faces on the surface go with those that were reported.
QOR::ResultType SurfaceExtensions::AddFaces(int surface, int replacement, Replacements& replacements) const {
  BXUtils& kernel = interaction_.GetBXUtils();
  std::vector<int> faces = extensions_.at(surface).faces;
  const std::vector<int> onSurface = kernel.SurfaceGetFaces(surface);
  const std::vector<int> reported = faces;
  const auto isReported = [&reported](int face) { return std::ranges::find(reported, face) != reported.end(); };
  // The other faces join in only if a reported face really lies on this surface. With 3 reported
  // and 3 and 8 on the surface, both go; with 5 reported, which lies elsewhere, 5 goes alone.
  if (std::ranges::any_of(onSurface, isReported)) {
    std::ranges::copy_if(onSurface, std::back_inserter(faces), [&](int face) { return !isReported(face); });
  }
  for (const int face : faces) {
    // A single dead face gives up the whole replacement. The lists are then partly filled, and the
    // caller drops them.
    if (!kernel.EntityIsValid(face)) return kFaceDead;
    replacements.faces.push_back(face);
    replacements.surfaces.push_back(replacement);
    // The three lists run in parallel, one entry per face. The face's present sense is noted so
    // that it can be passed on with the new surface.
    replacements.senses.push_back(kernel.TopolGetGeometrySense(face));
  }
  return QOR::ResultTypeSuccess;
}

QOR::ResultType SurfaceExtensions::ReplaceFaces(const Replacements& replacements, bool& isTopologyChanged) {
  ReblendChainArray reblends;
  OffsetDataArray offsets;
  ChamferChainArray chamfers;
  LaminarEdgeControlDataUnitArray laminarEdges;
  CoincidentControlDataArray coincidents;
  // Gathers what depends on the faces, so that blends, offsets, chamfers and coincidences are
  // known to the change and can follow it.
  const QOR::ResultType result = interaction_.FindAllDependentDataRecursivelyFromFaces(
      interaction_.GetInterfaceVersion(), interaction_.GetModellingTolerance(),
      interaction_.GetIncludeMutuallyDependentBlends(), {replacements.faces.begin(), replacements.faces.end()},
      reblends, offsets, chamfers, laminarEdges, coincidents);
  if (result) return result;
  for (const CoincidentControlData& control : coincidents.GetAllCoincidentControlData()) {
    if (!control.AreFacesValidForConfigure(&interaction_)) return QOR::ResultTypeUndersInvalid;
  }
  // Has to come before the changer is built and the edge options are set, since both must work
  // from the same blends.
  reblends = WithoutFreeFormBlends(reblends);

  InfoCollector& collector = interaction_.GetInfoCollector();
  // Built inside a function that is called on the spot, so that the timer ends with the
  // constructor and the changer lives on.
  FaceChanger changer = [&] {
    const StageTimer timer(collector, InfoCollectorType::ExtendedSurfacesFaceChangerConstructor);
    return FaceChanger(&interaction_, reblends, offsets, chamfers, laminarEdges, coincidents, QOR::StepFaceOff,
                       QOR::StepFaceOff);
  }();
  {
    const StageTimer timer(collector, InfoCollectorType::ExtendedSurfacesFaceChangerSetup);
    const std::vector<bool> keepsSides(replacements.faces.size(), true);
    if (!changer.SetupForReplaceSurfacesWithSides(replacements.faces, replacements.surfaces, replacements.senses,
                                                  keepsSides)) {
      return QOR::ResultTypeFailed;
    }
  }
  // The changer keeps a pointer to the caller's flag, which therefore has to outlive it.
  changer.SetTopologyChangedFlag(&isTopologyChanged);
  FaceChangeOptions options;
  SetEdgeOptions(replacements.faces, reblends, chamfers, options);
  const StageTimer timer(collector, InfoCollectorType::ExtendedSurfacesFaceChange);
  return changer.ChangeFaces({.options = &options, .mappings = {}, .report = &report_})
             ? QOR::ResultTypeFaceChangeFailed
             : QOR::ResultTypeSuccess;
}

// Blends that only their labels make blends, on free-form faces, cannot be made again: they stay as they are.
ReblendChainArray SurfaceExtensions::WithoutFreeFormBlends(ReblendChainArray& chains) const {
  std::vector<int> blends = chains.GetAllBlendFaces();
  const std::vector<int> dependent = chains.GetAllDependentBlendFaces();
  blends.insert(blends.end(), dependent.begin(), dependent.end());
  std::set<int> excluded;
  for (const int blend : blends) {
    std::vector<int> unders;
    // The order counts: the second call fills unders, which the third test reads. A blend
    // qualifies if at least one of the faces it rests on is not analytic.
    const bool isFreeForm = interaction_.Model()->EntityIsBlendLabelledOnly(blend) &&
                            interaction_.Model()->EntityGetBlendUnders(blend, unders) &&
                            std::ranges::any_of(unders, [this](int under) {
                              return !interaction_.GetBXUtils().EntityIsAnalyticSurface(under);
                            });
    if (isFreeForm) excluded.insert(blend);
  }
  if (excluded.empty()) return chains;

  const auto isExcluded = [&excluded](const ReblendFace& face) { return excluded.contains(face.GetEntity()); };
  ReblendChainArray remaining;
  for (const ReblendChain& chain : chains.GetReblendChainVector()) {
    // A chain of its own is dropped whole as soon as one of its faces is excluded.
    if (std::ranges::none_of(chain.GetFaces(), isExcluded)) remaining.AddChain(chain, nullptr);
  }
  for (const ReblendChain& chain : chains.GetDependentReblendChainVector()) {
    // A dependent chain loses just the excluded faces: {4, 5, 6} without 5 goes on as {4, 6}, with
    // the same radius and sharpness. If nothing is left, the chain is dropped.
    ReblendChain rest(chain.GetRadius());
    for (const ReblendFace& face : chain.GetFaces()) {
      if (!isExcluded(face)) rest.AddFace(face.GetEntity(), face.IsSharp());
    }
    if (rest.GetFaces().empty()) continue;
    // A chain can hang on several masters and is entered anew under each of them.
    for (const int master : chains.GetDependentChainMasterFaces(&chain)) remaining.AddDependentChain(master, rest);
  }
  return remaining;
}

// Edges keep their curves, but for those that blends and chamfers move.
void SurfaceExtensions::SetEdgeOptions(const std::vector<int>& faces, const ReblendChainArray& reblends,
                                       const ChamferChainArray& chamfers, FaceChangeOptions& options) const {
  BXUtils& kernel = interaction_.GetBXUtils();
  const std::set<int> replaced(faces.begin(), faces.end());
  const std::vector<int> listed = reblends.GetAllDependentBlendFaces();
  const std::set<int> dependent(listed.begin(), listed.end());
  // A set, because two replaced faces can share an edge, which must get its options once.
  std::set<int> edges;
  for (const int face : faces) {
    const std::vector<int> ofFace = kernel.FaceGetEdges(face);
    edges.insert(ofFace.begin(), ofFace.end());
  }
  const auto isRemade = [&](int face) {
    // A replaced face does not count as remade, even if it is a dependent blend or a chamfer.
    return !replaced.contains(face) && (dependent.contains(face) || chamfers.ContainsChamferEntity(face));
  };
  for (const int edge : edges) {
    const std::vector<int> around = kernel.EdgeGetFaces(edge);
    // Edges without exactly two faces, such as laminar ones, get no options. An edge between a
    // replaced face 3 and a face 9 gets them unless 9 is a dependent blend or a chamfer face.
    if (around.size() == 2 && std::ranges::none_of(around, isRemade)) {
      options.AddEdgeData(edge, 0, false, 0, 0, 1e-6);
    }
  }
}

}  // namespace VOVERAD019
