/*
 * Extends a list of face operations so that both sides of a bend change together. Run collects the
 * faces whose radius changes, finds the pieces of each one's bend, and lets Keep tie the faces of
 * each piece to the changed face by a dependent offset. MoveEnds then shifts the flat faces that
 * end the bend or its plates. All steps read and write the same operation list, so each sees what
 * the earlier ones have set, and the order in which faces are handled matters.
 */
#include "modelling/BendFaces.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "sheetmetal/CornerEnds.h"
#include "sheetmetal/OutwardPlane.h"

namespace VOVERAD019 {
namespace {

// Holds references to the caller's objects and is meant for a single Run, so the remembered
// answers about bodies last no longer than one call.
class BendKeeper {
 public:
  BendKeeper(Interaction& interaction, std::vector<FaceOperation>& operations, KYMOperationDataManager& store)
      : interaction_(interaction), kernel_(interaction.GetBXUtils()), operations_(operations), store_(store) {}

  void Run() {
    // Collected before anything is changed, because SetOperation can insert into the list, which
    // would upset a loop over it. The question about the radius comes before the one about joints,
    // so bodies are asked only for faces that matter.
    std::vector<int> changed;
    for (const auto& [face, operation] : operations_) {
      if (GetsOtherRadius(face, *operation) && HasBends(QORBody::QORBodyOfEntity(face))) changed.push_back(face);
    }
    if (changed.empty()) return;
    const ModelQuestion model(interaction_);  // one for all that is asked here
    // The radius is asked about again just before each Keep, since an earlier one may have
    // replaced the operation of this very face. Each face comes from the list, so its operation is
    // found.
    for (const bool isOwn : {true, false})    // what goes with a face that the host has named comes first
      for (const int face : changed)
        for (const Piece& piece : FindPieces(face))
          if (piece.Has(face) == isOwn && GetsOtherRadius(face, *FindOperation(face))) Keep(face, piece);
  }

 private:
  // A cut-out divides a bend into several.
  struct Piece {
    int inner, outer;
    bool Has(int face) const { return face == inner || face == outer; }
  };

  // None for a face that is not round.
  std::optional<double> FindRadius(int entity) const {
    GeometryDefinition shape;
    if (kernel_.EntityGetGeometryDefinition(entity, shape) != EntityClass::Cylinder) return std::nullopt;
    return shape.radius;
  }

  // None when the radius is not told, or stays.
  std::optional<double> FindNewRadius(int face, const KYMFaceChangeOperationData& operation) const {
    // Only a replacement surface or a blend names a radius; a plain offset gives none here and is
    // handled by GetsOtherRadius. On a face of radius 3, a blend of 5 gives 5, while a blend of 3
    // or of zero gives none.
    std::optional<double> radius;
    if (const auto* const replacement = operation.Get<FaceReplacement>()) radius = FindRadius(replacement->surface);
    if (const auto* const blend = operation.Get<FaceBlend>()) radius = blend->options.radius;
    if (!radius || IsZeroLinear(*radius)) return std::nullopt;
    const std::optional<double> present = FindRadius(face);
    return present && !IsEqualLinear(*radius, *present) ? radius : std::nullopt;
  }

  bool GetsOtherRadius(int face, const KYMFaceChangeOperationData& operation) const {
    const auto* const offset = operation.Get<FaceOffset>();
    if (!offset) return FindNewRadius(face, operation).has_value();
    // An offset changes the radius of a round face by its distance. One that refers to another
    // face does not count, since it follows that face instead of leading.
    return !operation.GetOffsetReference() && !IsZeroLinear(offset->distance) && FindRadius(face);
  }

  bool HasBends(const QORBody& body) {
    // The joints of a body are looked up once, however many of its faces change; try_emplace tells
    // whether the entry is new.
    const auto [known, isNew] = haveBends_.try_emplace(body);
    if (isNew) known->second = !body.FindJointsById(interaction_.GetInterfaceVersion(), 0).empty();
    return known->second;
  }

  // Of the bend that a face is on. None for one that is on no bend between two plates.
  std::vector<Piece> FindPieces(int face) const {
    // Goes from the face to the layers beside it, to their plates, to the joints of those plates,
    // and to the bend pieces of each joint. The first joint with the face in one of its pieces
    // ends the search, and all pieces of that joint are returned, not just the one with the face.
    const QOR::Version version = interaction_.GetInterfaceVersion();
    // A set, so that two layers of one plate do not cause its joints to be asked twice.
    std::set<int> plates;
    for (const int layer : FindLayersBeside(face)) plates.insert(interaction_.Model()->FaceGetPlate(layer));
    std::vector<std::vector<int>> joints;  // of each plate
    for (const int plate : plates) joints.push_back(KYMUtils::AskPlateJoints(version, plate));
    // A flange has few, a base can have a hundred, and each takes long to ask.
    std::ranges::sort(joints, {}, &std::vector<int>::size);
    for (const int joint : joints | std::views::join) {
      std::vector<Piece> pieces;
      for (const auto& [inner, outer] : KYMUtils::AskJointBendPieces(version, joint)) pieces.push_back({inner, outer});
      if (std::ranges::any_of(pieces, [face](const Piece& piece) { return piece.Has(face); })) return pieces;
    }
    return {};
  }

  std::vector<int> FindLayersBeside(int bend) const {
    std::vector<int> layers;
    std::ranges::copy_if(kernel_.FaceGetAdjacentFaceSet(bend), std::back_inserter(layers),
                         [this](int face) { return interaction_.Model()->FaceIsLayerFace(face); });
    return layers;
  }

  // Null without one.
  const KYMFaceChangeOperationData* FindOperation(int face) const {
    const auto found = std::ranges::find(operations_, face, &FaceOperation::face);
    return found == operations_.end() ? nullptr : found->operation;
  }
  bool IsStill(int face) const {
    const KYMFaceChangeOperationData* const operation = FindOperation(face);
    return !operation || operation->GetToken() == KYM::Change::None;
  }
  // True for a face without a change of its own, or for a blend that names no other radius than
  // the present one. IsStill comes first and thereby rules out a missing operation for the rest.
  bool FollowsNeighbours(int bend) const {
    return IsStill(bend) || (FindOperation(bend)->Get<FaceBlend>() && !GetsOtherRadius(bend, *FindOperation(bend)));
  }
  // Both sides of a bend are told other radii: one cannot have its own unless it keeps its distance by that.
  bool IsToldWith(int face, int other, const Piece& piece) const {
    // Applies only within the piece that has the face itself. On other pieces of the bend, a side
    // with a radius of its own keeps it.
    return piece.Has(face) && !IsStill(other) && FindNewRadius(other, *FindOperation(other));
  }

  KYMFaceChangeOperationData& SetOperation(int face) {
    auto place = std::ranges::find(operations_, face, &FaceOperation::face);
    // Inserting can move the entries of the list, so positions in it must not be kept across this
    // call. The returned reference is to the operation data, which the entry only points to. An
    // operation that the face had before is replaced.
    if (place == operations_.end()) place = operations_.insert(place, {face, nullptr});
    place->operation = KYMFaceChangeOperationData::Create(store_);
    return *place->operation;
  }

  // What the host has not named goes with the face.
  void Keep(int face, const Piece& piece) {
    const double radius = *FindRadius(face);
    const std::optional<double> newRadius = FindNewRadius(face, *FindOperation(face));
    bool isAny = false;
    // In its own piece the face is skipped and only the opposite side is set; in another piece
    // both sides may be.
    for (const int other : {piece.inner, piece.outer}) {
      if (other == face || !(FollowsNeighbours(other) || IsToldWith(face, other, piece))) continue;
      // The difference of the radii is the distance to keep. For a changed face of radius 3, the
      // opposite side of radius 5 gets 2 and faces the other way, while a face of radius 3 on
      // another piece gets 0 and is aligned.
      const double distance = std::abs(*FindRadius(other) - radius);
      const int alignment = IsZeroLinear(distance) ? KYM::Alignment::Aligned : KYM::Alignment::Opposed;
      SetOperation(other).GenerateDependentOffsetDataOperation(distance, alignment, face, KYMFaceChangeType::Offset);
      isAny = true;
    }
    // With a plain offset no new radius is known, so the ends stay. From radius 3 to 4 the growth
    // is 1.
    if (isAny && newRadius) MoveEnds(piece.inner, piece.outer, *newRadius - radius);
  }

  // The axis stays as far from the layers as the bend is round.
  void MoveEnds(int face, int other, double growth) {
    GeometryDefinition bend;
    kernel_.EntityGetGeometryDefinition(face, bend);
    const std::vector<int> layers = FindLayersBeside(face);
    const auto isFlatAndStill = [this](int layer) { return kernel_.FaceIsPlanar(layer) && IsStill(layer); };
    // The shift is derived from two flat layers that stay in place. With another count, a curved
    // layer or one that moves itself, the ends are left as they are.
    if (layers.size() != 2 || !std::ranges::all_of(layers, isFlatAndStill)) return;
    const OutwardPlane first = ReadOutwardPlane(layers[0]), second = ReadOutwardPlane(layers[1]);
    // The sign depends on which side of the first layer the axis lies. With a growth of 1, an axis
    // on the outward side moves out by 1 and one on the inner side by -1; the same value is used
    // for the second layer.
    const double out = DotProduct(bend.position - first.position, first.normal) > 0 ? growth : -growth;
    const std::optional<Vec> step = FindStepWithPlanes(first.normal, out, second.normal, out);

    std::vector<int> ends;
    // Faces that touch both sides of the bend are the ones that end it. The intersection relies on
    // both face sets being in ascending order.
    std::ranges::set_intersection(kernel_.FaceGetAdjacentFaceSet(face), kernel_.FaceGetAdjacentFaceSet(other),
                                  std::back_inserter(ends));
    for (const int layer : layers) {
      const std::vector<int> overhangs =
          FindFacesBesideCorners(interaction_, interaction_.Model()->FaceGetPlate(layer));
      ends.insert(ends.end(), overhangs.begin(), overhangs.end());
    }
    for (const int end : ends) {
      // Without a common step for both planes nothing moves, and an end that has an operation of
      // its own keeps it.
      if (!step || !kernel_.FaceIsPlanar(end) || !IsStill(end)) continue;
      const OutwardPlane plane = ReadOutwardPlane(end);
      const bool isAcross = AreDirsParallel(plane.normal, bend.axis);
      const bool isAtAxis = IsLineInPlane(bend.position, bend.axis, plane.position, plane.normal);
      const auto motionOf = [&step](const Dir&) { return Xform(Rot(), *step); };
      // An end across the bend takes its step from FindStepAlongBend, where the same shift applies
      // whatever direction is asked for. Other ends take the step of the axis directly.
      const Vec way = isAcross ? FindStepAlongBend(interaction_, end, motionOf) : *step;
      // Only the part along the normal counts, since sliding a plane within itself changes
      // nothing. A step of (1, 1, 0) moves a plane with normal (1, 0, 0) by 1.
      const double distance = DotProduct(way, plane.normal);
      // Ends that are neither across the bend nor contain its axis are left alone, as are those
      // the step would not move.
      if (IsZeroLinear(distance) || !(isAcross || isAtAxis)) continue;
      FaceChanger::s_GenerateOffsetData(SetOperation(end), nullptr, KYM::Alignment::Opposed, distance,
                                        QOR::StepFaceOff);
    }
  }

  Interaction& interaction_;
  BXUtils& kernel_;
  std::vector<FaceOperation>& operations_;
  KYMOperationDataManager& store_;
  std::map<QORBody, bool> haveBends_;  // as far as asked
};

}  // namespace

void KeepBendsWhole(Interaction& interaction, std::vector<FaceOperation>& operations, KYMOperationDataManager& store) {
  BendKeeper(interaction, operations, store).Run();
}

}  // namespace VOVERAD019
