/*
 * Carries out the plate calls of the interface: making and deleting plates, reading and changing
 * their faces and identifiers, and managing plate constructions with their heal planes. A call
 * opens an EntryScope on the handle and the result, shows it the incoming tags with See, and goes
 * on only if the scope still tests true. Questions about a plate then go to KYMUtils with the
 * interface version, and AskPlate and ListOfPlate wrap that path for the simple getters. Changes
 * go through KYMUtils, the parent body or a PlateConstruction, and a refusal is reported through
 * the result.
 */
#include <algorithm>
#include <set>

#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "api/Constructions.h"
#include "api/Entries.h"
#include "api/EntryTimers.h"
#include "api/OptionsObjects.h"
#include "features/ModelDataCache.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/DirectEdits.h"
#include "sheetmetal/PlateConstruction.h"
#include "sheetmetal/PlateOptions.h"

namespace VOVERAD019::Implementation {
namespace {

// Value is deduced from the function passed as question, so one template serves integers, doubles
// and vectors. If the scope refuses, the answer is a value-initialised one: 0, 0.0 or an empty
// vector. A caller therefore has to read the result to tell a refusal from a real zero.
template <class Value>
Value AskPlate(EntryHandle& handle, int plate, ResultType& result, Value (*question)(Version, int, ResultType*)) {
  const EntryScope entry(handle, result);
  entry.See(plate);
  return entry ? question(entry->GetInterfaceVersion(), plate, &result) : Value();
}

// The count comes from the vector found here, not from the host array. After a refusal the vector
// is empty, so an empty list is handed over and 0 is returned.
int ListOfPlate(EntryHandle& handle, int plate, Array<int>* tags, ResultType& result,
                std::vector<int> (*question)(Version, int, ResultType*)) {
  const std::vector<int> found = AskPlate(handle, plate, result, question);
  ToHost(found, tags);
  return static_cast<int>(found.size());
}

}  // namespace

int CreatePlateOptions(EntryHandle& handle, ResultType& result) { return CreateOptions<PlateOptions>(handle, result); }

int MakePlate(EntryHandle& handle, int identifier, const Array<int>& firstSideFaces, const Array<int>& secondSideFaces,
              double thickness, const Array<int>& borderFaces, int, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(firstSideFaces, secondSideFaces, borderFaces);
  if (!entry) return 0;
  // Stays 0, meaning no plate, unless DoMakePlate fills it in.
  int plate = 0;
  result = DoMakePlate(entry, identifier, FromHost(firstSideFaces), FromHost(secondSideFaces), thickness,
                       FromHost(borderFaces), plate);
  return plate;
}

// Without its layers there is no plate. Its border faces become plain ones, and its connectors end.
void PlateDelete(EntryHandle& handle, int plate, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(plate);
  if (!entry) return;
  const Version version = entry->GetInterfaceVersion();
  const std::vector<int> layers = KYMUtils::AskPlateLayerFaces(version, plate, &result);
  if (result) return;
  // The question succeeded but named no faces, so a code has to be set here, or the caller would
  // take the call for a success.
  if (layers.empty()) return entry.Refuse(ResultTypeFailed);
  // The joints must be collected while the plate still has its layers, because afterwards there is
  // no plate left to ask. A plate with three joints gives a list of four tags, its own being last.
  std::vector<int> ended = KYMUtils::AskPlateJoints(version, plate);
  ended.push_back(plate);
  KYMUtils::RemoveFacesFromPlate(version, layers, &result);
  entry->DestroyStaleSheetMetalObjects(&ended);
}

// An identifier need not be unique within a body, so the answer is a list and its length.
int BodyGetPlatesById(EntryHandle& handle, int body, int identifier, Array<int>* plates, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (!entry) return 0;
  const std::vector<int> found =
      QORBody::FromTag(body).FindPlatesById(entry->GetInterfaceVersion(), identifier, &result);
  ToHost(found, plates);
  return static_cast<int>(found.size());
}

int PlateGetIdentifier(EntryHandle& handle, int plate, ResultType& result) {
  return AskPlate(handle, plate, result, KYMUtils::AskPlateIdentifier);
}

void PlateSetIdentifier(EntryHandle& handle, int plate, int identifier, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(plate);
  if (entry) KYMUtils::SetPlateIdentifier(entry->GetInterfaceVersion(), plate, identifier, &result);
}

double PlateGetThickness(EntryHandle& handle, int plate, ResultType& result) {
  return AskPlate(handle, plate, result, KYMUtils::AskPlateThickness);
}

int PlateGetJoints(EntryHandle& handle, int plate, Array<int>* tags, ResultType& result) {
  return ListOfPlate(handle, plate, tags, result, KYMUtils::AskPlateJoints);
}

// The return value counts both sides together: two faces on the first and three on the second give
// 5.
int PlateGetLayerFaces(EntryHandle& handle, int plate, Array<int>* firstSide, Array<int>* secondSide,
                       ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(plate);
  std::vector<int> first, second;
  if (entry) KYMUtils::AskPlateLayerFacesBySide(entry->GetInterfaceVersion(), plate, &first, &second, &result);
  ToHost(first, firstSide);
  ToHost(second, secondSide);
  return static_cast<int>(first.size() + second.size());
}

// The output stays as it is when the plate cannot be asked.
int PlateGetFirstSideFaces(EntryHandle& handle, int plate, Array<int>* tags, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(plate);
  if (!entry) return 0;
  std::vector<int> first;
  // The null pointer stands for the second side, which is not wanted here.
  KYMUtils::AskPlateLayerFacesBySide(entry->GetInterfaceVersion(), plate, &first, nullptr, &result);
  if (!result) ToHost(first, tags);
  return static_cast<int>(first.size());
}

// The side that leads is the first one: the other keeps its distance from it.
void PlateSetFirstSideFaces(EntryHandle& handle, int plate, const Array<int>& faces, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(plate, faces);
  if (!entry) return;
  const Version version = entry->GetInterfaceVersion();
  std::vector<int> first, second;
  KYMUtils::AskPlateLayerFacesBySide(version, plate, &first, &second, &result);
  if (result) return;
  // Comparing as sets makes order and repetition irrelevant: 7, 5, 5 chooses the same side as 5,
  // 7.
  const std::set chosen(faces.begin(), faces.end());
  // These faces already lead, so the call succeeds without touching the model.
  if (chosen == std::set(first.begin(), first.end())) return;
  // The choice must be exactly one whole side. With sides {1, 2} and {3, 4}, the faces 4, 3 go on
  // to the swap, while 3 alone or 1, 3 are refused.
  if (chosen != std::set(second.begin(), second.end())) return entry.Refuse(ResultTypeNotFound);

  const double thickness = KYMUtils::AskPlateThickness(version, plate, &result);
  if (result) return;
  const double tolerance = entry->GetModellingTolerance();
  // The roles are exchanged: the old second side goes in as the first, with dominance on it, and
  // the current thickness is the offset, so the plate is meant to stay as thick as before.
  const KYMOffsetData offset = {
      .first = second, .second = first, .offset = thickness, .dominance = KYM::Dominance::First};
  if (!entry->EntityGetParentBody(second.front()).MakeOffsetRelations(version, {offset}, tolerance, tolerance)) {
    entry.Refuse(ResultTypeFailed);
  }
}

int PlateGetBorderFaces(EntryHandle& handle, int plate, Array<int>* tags, ResultType& result) {
  return ListOfPlate(handle, plate, tags, result, KYMUtils::AskPlateBorderFaces);
}

// A face that belongs to a feature whose shape is fixed cannot follow a plate.
void PlateAddBorderFaces(EntryHandle& handle, int plate, const Array<int>& faces, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(plate, faces);
  if (!entry || result) return;
  // One such face refuses the whole call, and this happens before any face is added, so the plate
  // does not end up with part of the list.
  if (std::ranges::any_of(faces,
                          [&](int face) { return entry->Model()->TopolHasNonVariationalComplexFeature(face); })) {
    return entry.Refuse(ResultTypeTopologyExcluded);
  }
  KYMUtils::AddPlateBorderFaces(entry->GetInterfaceVersion(), plate, FromHost(faces), &result);
}

// A lookup that leaves the model as it is; CreatePlateConstruction is the call that makes a
// construction.
int PlateGetPlateConstruction(EntryHandle& handle, int plate, ResultType& result) {
  const EntryScope entry(handle, result, ResultTypeNotFound);
  entry.See(plate);
  return entry ? TagOf(entry->FindPlateConstruction(plate)) : 0;
}

int CreatePlateConstruction(EntryHandle& handle, int plate, ResultType& result) {
  const EntryScope entry(handle, result, ResultTypeNotFound);
  entry.See(plate);
  if (!entry || result) return 0;
  // Started after the checks, so a refused call is not timed. It lives until the function returns
  // and so covers the creation.
  const ConfigureCallbackTimer timer(*entry, InfoCollectorType::CreatePlateConstruction);
  const int construction = TagOf(PlateConstruction::Create(entry, plate));
  // A zero tag is how a failed creation shows itself here, and it is turned into a result code.
  if (!construction) entry.Refuse(ResultTypeFailed);
  return construction;
}

int PlateConstructionGetPlate(EntryHandle& handle, int plateConstruction, ResultType& result) {
  const EntryScope entry(handle, result, ResultTypeNotFound);
  const auto* const construction = entry.Find<PlateConstruction>(plateConstruction);
  return construction ? construction->GetPlate() : 0;
}

// Only looks for the plane, so unlike the get-or-create call below it does not test whether the
// connector could carry a bend construction.
int PlateConstructionGetHealPlane(EntryHandle& handle, int plateConstruction, int connector, ResultType& result) {
  const EntryScope entry(handle, result, ResultTypeNotFound);
  entry.See(connector);
  const auto* const construction = entry.Find<PlateConstruction>(plateConstruction);
  return construction ? TagOf(construction->GetHealPlane(connector)) : 0;
}

int PlateConstructionGetOrCreateHealPlane(EntryHandle& handle, int plateConstruction, int connector,
                                          ResultType& result) {
  const EntryScope entry(handle, result, ResultTypeNotFound);
  entry.See(connector);
  auto* const construction = entry.Find<PlateConstruction>(plateConstruction);
  if (!construction) return 0;
  // Refuse does not leave the function. The test of the result on the next line does, and it also
  // stops for a code that was set earlier.
  if (!CanCreateBendConstruction(*entry, connector)) entry.Refuse(ResultTypeNotFound);
  if (result) return 0;
  const ConfigureCallbackTimer timer(*entry, InfoCollectorType::CreateHealPlane);
  return TagOf(construction->GetOrCreateHealPlane(connector, result));
}

}  // namespace VOVERAD019::Implementation
