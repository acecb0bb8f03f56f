#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/ToolkitCall.h"

// Plates of sheet metal, and the faces that belong to them.
namespace VOVERAD019 {

namespace {

using PlateQuestion = int (*)(int, const KYM_options_s*, int*, int**);

KernelTags AskPlateList(PlateQuestion question, QOR::Version version, KernelTag plate, QOR::ResultType* result) {
  KernelArray<int> found;
  const bool isKnown =
      Try(plate != 0, result, [&] { return question(plate, OptionsFor(version), &found.count, &found.array); });
  return isKnown ? found.ToVector() : KernelTags();
}

KernelTag FirstPlateOfFaces(QOR::Version version, const KernelTags& faces) {
  for (const KernelTag face : faces) {
    if (const KernelTag plate = KYMUtils::AskFacePlate(version, face)) return plate;
  }
  return 0;
}

}  // namespace

// Faces of a plate.

void KYMUtils::AskPlateLayerFacesBySide(QOR::Version version, KernelTag plate, KernelTags* first, KernelTags* second,
                                        Result* result) {
  KernelArray<int> sides[2];
  const bool isKnown = Try(plate != 0, result, [&] {
    return KYM_PLATE_ask_layer_faces(plate, OptionsFor(version), &sides[0].count, &sides[0].array, &sides[1].count,
                                     &sides[1].array);
  });
  if (!isKnown) return;
  if (first) *first = sides[0].ToVector();
  if (second) *second = sides[1].ToVector();
}

KernelTags KYMUtils::AskPlateLayerFaces(QOR::Version version, KernelTag plate, Result* result) {
  KernelTags faces;
  KernelTags second;
  AskPlateLayerFacesBySide(version, plate, &faces, &second, result);
  Append(faces, second);
  return faces;
}

KernelTags KYMUtils::AskPlateBorderFaces(QOR::Version version, KernelTag plate, Result* result) {
  return AskPlateList(KYM_PLATE_ask_border_faces, version, plate, result);
}

bool KYMUtils::AskPlateFaces(QOR::Version version, KernelTag plate, KernelTags& faces) {
  faces.clear();
  Result result = QOR::ResultTypeSuccess;
  KernelTags found = AskPlateLayerFaces(version, plate, &result);
  if (result == QOR::ResultTypeSuccess) Append(found, AskPlateBorderFaces(version, plate, &result));
  if (result != QOR::ResultTypeSuccess) return false;
  faces = std::move(found);
  return true;
}

EntityClass KYMUtils::AskPlateLayerGeometryClass(QOR::Version version, KernelTag plate) {
  const KernelTags layers = AskPlateLayerFaces(version, plate);
  return layers.empty() ? EntityClass::None : BXUtils().EntityGetGeometryDefinition(layers.front());
}

// Values and joints of a plate.

double KYMUtils::AskPlateThickness(QOR::Version version, KernelTag plate, Result* result) {
  return AskValue(KYM_PLATE_ask_thickness, version, plate, result);
}

int KYMUtils::AskPlateIdentifier(QOR::Version version, KernelTag plate, Result* result) {
  return AskValue(KYM_PLATE_ask_identifier, version, plate, result);
}

KernelTags KYMUtils::AskPlateJoints(QOR::Version version, KernelTag plate, Result* result) {
  return AskPlateList(KYM_PLATE_ask_joints, version, plate, result);
}

// The plate of a face, an edge, a vertex.

KernelTag KYMUtils::AskFacePlate(QOR::Version version, KernelTag face, Result* result) {
  return AskValue(KYM_FACE_ask_plate, version, face, result);
}

bool KYMUtils::IsLayerFace(QOR::Version version, KernelTag face, Result* result) {
  return AskValue(KYM_FACE_is_layer_face, version, face, result) == 1;
}

bool KYMUtils::IsBorderFace(QOR::Version version, KernelTag face, Result* result) {
  return AskValue(KYM_FACE_is_border_face, version, face, result) == 1;
}

bool KYMUtils::IsFaceOnFirstLayer(QOR::Version version, KernelTag face, KernelTag plate) {
  KernelTags first;
  AskPlateLayerFacesBySide(version, plate, &first, nullptr);
  return Contains(first, face);
}

KernelTag KYMUtils::GetEdgePlate(QOR::Version version, KernelTag edge) {
  return FirstPlateOfFaces(version, BXUtils().EdgeGetFaces(edge));
}

KernelTag KYMUtils::GetVertexPlate(QOR::Version version, KernelTag vertex) {
  for (const KernelTag edge : BXUtils().VertexGetOrientedEdges(vertex)) {
    if (const KernelTag plate = GetEdgePlate(version, edge)) return plate;
  }
  return 0;
}

KernelTags KYMUtils::FindLayerFacesOfFeature(QOR::Version version, KernelTag feature, Parameters& parameters) {
  KernelTags faces;
  AskFeatureUnders(feature, parameters, faces);
  std::erase_if(faces, [&](KernelTag under) { return !IsLayerFace(version, under); });
  return faces;
}

// Changes.

KernelTag KYMUtils::MakePlate(QOR::Version version, const KernelTags& firstSide, const KernelTags& secondSide,
                              int identifier, Result* result) {
  KernelTag plate = 0;
  const bool isMade = Try(!firstSide.empty() && !secondSide.empty(), result, [&] {
    return Journalled(KYM_NAMED(KYM_FACE_make_plate), Count(firstSide), firstSide.data(), Count(secondSide),
                      secondSide.data(), identifier, OptionsFor(version), &plate);
  });
  return isMade ? plate : 0;
}

void KYMUtils::AddPlateBorderFaces(QOR::Version version, KernelTag plate, const KernelTags& faces, Result* result) {
  Try(plate != 0 && !faces.empty(), result, [&] {
    return Journalled(KYM_NAMED(KYM_PLATE_add_border_faces), plate, Count(faces), faces.data(), OptionsFor(version));
  });
}

void KYMUtils::RemoveFacesFromPlate(QOR::Version version, const KernelTags& faces, Result* result) {
  Try(!faces.empty(), result, [&] {
    return Journalled(KYM_NAMED(KYM_FACE_remove_from_plate), Count(faces), faces.data(), OptionsFor(version));
  });
}

void KYMUtils::SetPlateIdentifier(QOR::Version version, KernelTag plate, int identifier, Result* result) {
  Try(plate != 0 && identifier != 0, result,
      [&] { return Journalled(KYM_NAMED(KYM_PLATE_set_identifier), plate, identifier, OptionsFor(version)); });
}

}  // namespace VOVERAD019
