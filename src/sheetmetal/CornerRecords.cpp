// What a configure needs to know of corners. Levels count from 0 here; what the corner stands on is level -1.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/SheetMetalRecords.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/OutwardPlane.h"
#include "update/solved/EntityChangesForUpdate.h"

namespace VOVERAD019 {
namespace {

template <class Value>
using Sides = Corner::Sides<Value>;

// Fills in the levels on which the two sides are not rows of one flange: those the flange moves.
class LevelRecorder {
 public:
  LevelRecorder(Interaction& interaction, Corner& corner, SheetMetalRecords& records)
      : interaction_(interaction),
        version_(BaseOf(interaction).GetInterfaceVersion()),
        corner_(corner),
        traits_(corner.GetTraits()),
        records_(records) {}

  // Walks up from the base plates, level by level, and needs this corner's entries in
  // `cornerLabelFaces` beforehand. False makes the corner invalid; true also covers a corner that
  // has nothing to record.
  bool Record() {
    if (!FacesOf(0, 0) || !FacesOf(0, 1)) return true;  // it has lost a side, and holds nothing any more
    below_ = corner_.GetBasePlates();
    // Sides that stand on one and the same plate are accepted only when the corner itself gives
    // the gap.
    if (below_[0] == below_[1] && traits_.gap != CornerTraits::Gap::Given) return false;
    int level = 0;
    // Where a side is gone, the corner ends.
    for (; FacesOf(level, 0) && FacesOf(level, 1); ++level) {
      if (!RecordLevel(level)) return false;
    }
    // Without a normal no general level was recorded. `flanges_` is fixed at level 0, so either
    // all levels belong to one flange or none does.
    if (normals_.empty()) return true;
    records_.generalCornerLevels[&corner_] = level;
    // The normal comes first and the two axes after it; `GeneralCornerUpdateHelper::AlignAxes`
    // reads them by these positions.
    records_.generalCornerInitialAlignmentDirections[&corner_] = {normals_.front(), axes_[0], axes_[1]};
    auto& tops = records_.generalCornerTopLevelThicknessFaceDependentBends[&corner_];
    // By now `below_` holds the plates of the last level, and `topBends_` the bends under them.
    for (int side = 0; side < 2; ++side) tops[side] = {FindTopFace(below_[side]), topBends_[side]};
    return true;
  }

 private:
  const std::vector<int>* FacesOf(int level, int side) const {
    // Labels start at 1, and the second side has the negative ones: level 0 is 1 and -1, level 2
    // is 3 and -3.
    const auto found = records_.cornerLabelFaces.find({&corner_, (side ? -1 : 1) * (level + 1)});
    return found == records_.cornerLabelFaces.end() ? nullptr : &found->second;
  }

  bool RecordLevel(int level) {
    Sides<int> plates{};
    for (int side = 0; side < 2; ++side)
      plates[side] = BaseOf(interaction_).Model()->FaceGetPlate(FacesOf(level, side)->front());
    if (!TakeFlanges(level, plates)) return false;
    const bool isOfOneFlange = flanges_[0] && flanges_[0] == flanges_[1];
    if (!isOfOneFlange && !RecordGeneralLevel(level, plates)) return false;
    // Moves up only after the level has been recorded, because the bends are looked for between
    // `below_` and the present plates.
    below_ = plates;
    return true;
  }

  // A side stays in the flange that it begins in.
  bool TakeFlanges(int level, const Sides<int>& plates) {
    Sides<std::set<ContourFlange*, TaggedEntityPtrLessThan>> found;
    for (int side = 0; side < 2; ++side) {
      const auto positions = records_.flangePlatePositions.find(plates[side]);
      if (positions == records_.flangePlatePositions.end()) continue;
      for (const FlangePosition& position : positions->second) found[side].insert(position.flange);
    }
    std::vector<ContourFlange*> common;
    std::ranges::copy_if(found[0], std::back_inserter(common),
                         [&](ContourFlange* flange) { return found[1].contains(flange); });
    Sides<ContourFlange*> flanges{};
    // With one common flange both sides count as its rows. Several common flanges fall to the
    // other branch, where a side with more than one is refused.
    if (common.size() == 1) {
      flanges = {common.front(), common.front()};
      const bool isUnfit = traits_.overlaps || (traits_.gap == CornerTraits::Gap::Measured &&
                                                common.front()->IsSingleBasePlateContourFlange());
      if (level == 0 && isUnfit) return false;
      for (int side = 0; side < 2; ++side) {
        const auto isNamed = [this](int face) { return FaceCarriesInteractionReferences(interaction_, face); };
        // Within one flange, a face that carries interaction references rules the corner out.
        if (std::ranges::any_of(*FacesOf(level, side), isNamed)) return false;
      }
    } else {
      for (int side = 0; side < 2; ++side) {
        if (found[side].size() > 1) return false;
        if (!found[side].empty()) flanges[side] = *found[side].begin();
      }
    }
    if (level == 0) flanges_ = flanges;
    // With a flange on both sides, the pair must be the one from level 0. At level 0 this holds at
    // once, as the pair has just been stored.
    if (!found[0].empty() && !found[1].empty()) return flanges == flanges_;
    const auto isKept = [&](int side) { return !flanges_[side] || flanges[side] == flanges_[side]; };
    // Both sides may be without a flange. If just one has a flange, no side may have left the one
    // it began in: after {F, none}, the pair {none, G} fails because side 0 has lost F.
    return (found[0].empty() && found[1].empty()) || (isKept(0) && isKept(1));
  }

  bool RecordGeneralLevel(int level, const Sides<int>& plates) {
    const auto bends = corner_.FindMatchingBendFaces(below_, plates);
    if (!bends || traits_.gap == CornerTraits::Gap::None) return false;
    // Both functions append this level's normal on success, and the first one also sets `axes_`;
    // the lines below depend on both.
    const auto faces = level == 0 ? FindFirstLayers(plates, *bends) : FindNextLayers(level, plates, *bends);
    if (!faces || normals_.empty()) return false;
    Sides<Dir> axes;
    // Turned to run like the first level's axes, since the cross product that tells near from far
    // changes sign with the axis.
    for (int side = 0; side < 2; ++side) axes[side] = AxisOf(bends->inner[side], axes_[side]);
    // An empty change set makes this read the plates as they stand in the body.
    const auto layers =
        corner_.DetermineNearFarSideFacesForGeneralCornerLevel(plates, normals_.back(), axes, EntityChangesForUpdate());
    if (!corner_.SideLayerFacesAgreeWithNearFaces(plates, *faces, layers)) return false;

    records_.generalCornerRowRepresentatives[{&corner_, level}] = {(*faces)[0], (*faces)[1]};
    records_.generalCornerRowPlates[{&corner_, level}] = {plates[0], plates[1]};
    for (int side = 0; side < 2; ++side) {
      // Overwritten on each level, so the bends under the topmost one remain in the end.
      topBends_[side] = BaseOf(interaction_).Model()->TopolGetFeature(bends->inner[side]);
      auto& positions = records_.generalCornerPlatePositions[plates[side]];
      // A plate is entered once for each corner, with the side and level at which it was met
      // first. If both sides have the same plate, side 0 is kept.
      if (std::ranges::find(positions, &corner_, &CornerPosition::corner) == positions.end()) {
        positions.push_back({&corner_, side, level});
      }
    }
    return true;
  }

  static GeometryDefinition ShapeOf(int face) {
    GeometryDefinition shape;
    BXUtils().EntityGetGeometryDefinition(face, shape);
    return shape;
  }
  static Dir AxisOf(int bend, const Dir& along) {
    const Dir axis = ShapeOf(bend).axis;
    return DotProduct(axis, along) < 0 ? -axis : axis;
  }
  bool IsOnFirstLayer(int face, int plate) const { return KYMUtils::IsFaceOnFirstLayer(version_, face, plate); }
  // The first neighbour on the plate; 0 for none.
  int FindNeighbourOn(int plate, int bend) const {
    const std::set<int> neighbours = BXUtils().FaceGetAdjacentFaceSet(bend);
    const auto found = std::ranges::find_if(
        neighbours, [&](int face) { return BaseOf(interaction_).Model()->FaceGetPlate(face) == plate; });
    return found == neighbours.end() ? 0 : *found;
  }

  // Above the bends. Both sides must stand on the same layer of what they stand on; that tells which way the corner
  // looks.
  std::optional<Sides<int>> FindFirstLayers(const Sides<int>& plates, const Corner::BendFaces& bends) {
    const auto beside = corner_.FindLayerFacesAdjacentToBends(plates, bends.inner);
    if (!beside) return std::nullopt;
    const Sides<int>& under = beside->below;
    Dir normal = ReadOutwardPlane(under[0]).normal;
    if (below_[0] == below_[1]) {
      // On one base plate the layer's own outward normal serves as the corner's, which holds only
      // if both sides stand on the same layer.
      if (IsOnFirstLayer(under[0], below_[0]) != IsOnFirstLayer(under[1], below_[1])) return std::nullopt;
    } else {
      const auto found = FindNormalBetween(under, bends);
      if (!found) return std::nullopt;
      normal = *found;
      // Level -1 keeps the faces on which the corner stands; it is written only for two different
      // base plates.
      records_.generalCornerRowRepresentatives[{&corner_, -1}] = {under[0], under[1]};
    }
    BXUtils kernel;
    for (int side = 0; side < 2; ++side) {
      const int edge = kernel.FacesGetCommonEdge(bends.inner[side], under[side]);
      Dir along;
      if (!edge || !kernel.EdgeGetDirectionOnFace(edge, under[side], along)) return std::nullopt;
      // The sign comes from the way in which the common edge runs on the layer below. Later levels
      // are turned to match it.
      axes_[side] = AxisOf(bends.inner[side], along);
    }
    // Appended last, after the checks, because `Record` takes a filled list to mean that a general
    // level exists.
    normals_.push_back(normal);
    return beside->above;
  }

  // Of two base plates, which a bend joins.
  std::optional<Dir> FindNormalBetween(const Sides<int>& under, const Corner::BendFaces& bends) const {
    int inner = 0, outer = 0;
    std::vector<int> edges;
    KYMUtils::FindBendFacesOfPlates(version_, below_[0], below_[1], inner, outer, edges);
    if (!inner || !outer) return std::nullopt;
    Sides<bool> isInside{};
    for (int side = 0; side < 2; ++side) {
      const int face = FindNeighbourOn(below_[side], inner);
      if (!face) return std::nullopt;
      // True when this side of the corner stands on the layer that meets the inner face of the
      // bend between the base plates. Both sides must give the same answer, or the corner would
      // stand on different layers.
      isInside[side] = IsOnFirstLayer(face, below_[side]) == IsOnFirstLayer(under[side], below_[side]);
    }
    const GeometryDefinition a = ShapeOf(bends.inner[0]), b = ShapeOf(bends.inner[1]);
    Vec meeting, other, inside;
    if (isInside[0] != isInside[1] ||
        !GetClosestPointsOfLines(a.position, a.axis, b.position, b.axis, &meeting, &other)) {
      return std::nullopt;
    }
    BXUtils().FaceFindInteriorVector(under[0], inside);
    const Dir normal = GetNormalDir(a.axis, b.axis);
    // The cross product may point either way. It is turned to look from the inside of the first
    // base face towards the place where the axes meet: for a difference of (3, 0, 4) and a normal
    // of (0, 0, -1) the product is -4, so (0, 0, 1) is returned.
    return DotProduct(meeting - inside, normal) < 0 ? -normal : normal;
  }

  // The layers that go on from those of the level below.
  std::optional<Sides<int>> FindNextLayers(int level, const Sides<int>& plates, const Corner::BendFaces& bends) {
    const auto known = records_.generalCornerRowRepresentatives.find({&corner_, level - 1});
    if (known == records_.generalCornerRowRepresentatives.end()) return std::nullopt;
    const Sides<int> before = {known->second.first, known->second.second};
    Sides<int> faces{};
    for (int side = 0; side < 2; ++side) {
      for (const int bend : {bends.inner[side], bends.outer[side]}) {
        const int below = FindNeighbourOn(below_[side], bend);
        const bool goesOn = below && IsOnFirstLayer(below, below_[side]) == IsOnFirstLayer(before[side], below_[side]);
        // Follows the layer through the bend: the bend face that touches the known layer below
        // also touches the one that continues it above. The inner face is tried first, and a face
        // once found is kept.
        if (!faces[side] && goesOn) faces[side] = FindNeighbourOn(plates[side], bend);
      }
      if (!faces[side]) return std::nullopt;
    }
    const Dir normal = GetNormalDir(AxisOf(bends.inner[0], axes_[0]), AxisOf(bends.inner[1], axes_[1]));
    // Compared with the first normal so that the whole corner looks one way.
    normals_.push_back(DotProduct(normal, normals_.front()) < 0 ? -normal : normal);
    return faces;
  }

  // Where the corner ends: a border face that runs on from one of its faces, and from no other.
  int FindTopFace(int plate) const {
    for (const int border : KYMUtils::AskPlateBorderFaces(version_, plate)) {
      if (!BXUtils().FaceIsPlanar(border) || records_.faceCornerLabels.contains(border)) continue;
      const std::set<int> met = FindOwnFacesAround(border);
      // The face must touch the one corner face it leads to. If the walk meets two, the border
      // does not tell where the corner ends.
      if (met.size() == 1 && BXUtils().FaceGetAdjacentFaceSet(border).contains(*met.begin())) return border;
    }
    return 0;
  }

  // Those that can be reached over thickness faces which belong to no corner; two are enough.
  std::set<int> FindOwnFacesAround(int start) const {
    std::set<int> met, seen = {start};
    // Stops at two, as the caller only asks whether there is exactly one.
    for (std::vector<int> front = {start}; !front.empty() && met.size() < 2;) {
      const int face = front.back();
      front.pop_back();
      for (const int neighbour : BXUtils().FaceGetAdjacentFaceSet(face)) {
        if (!BaseOf(interaction_).Model()->FaceIsThicknessFace(neighbour) || !seen.insert(neighbour).second) continue;
        const auto label = records_.faceCornerLabels.find(neighbour);
        // Unlabelled thickness faces carry the walk on. A face of this corner is noted and not
        // crossed, and a face of another corner just blocks the way.
        if (label == records_.faceCornerLabels.end()) {
          front.push_back(neighbour);
        } else if (label->second.first == &corner_) {
          met.insert(neighbour);
        }
      }
    }
    return met;
  }

  Interaction& interaction_;
  const QOR::Version version_;
  Corner& corner_;
  const CornerTraits& traits_;
  SheetMetalRecords& records_;
  Sides<int> below_{};  // the plates under the present level
  Sides<ContourFlange*> flanges_{};
  std::vector<Dir> normals_;  // of each level
  Sides<Dir> axes_;           // of the bends under the first level
  Sides<int> topBends_{};
};

}  // namespace

// Stores the labels in both directions first, because the recorder looks faces up by label and
// labels by face. The flange positions that it reads must be in the records already.
QOR::ResultType Corner::BuildCachedData(SheetMetalRecords& records) {
  if (!state_.feature) return QOR::ResultTypeSuccess;  // it has lost its faces
  Interaction& interaction = *GetInteraction();
  for (const auto& [label, faces] : GetFacesByLabel()) {
    for (const int face : faces) records.faceCornerLabels[face] = {this, label};
    records.cornerLabelFaces[{this, label}] = faces;
  }
  // A corner that does not give its own gap is also listed under the bend that joins its base
  // plates, if there is one.
  if (GetTraits().gap != CornerTraits::Gap::Given) {
    const auto [first, second] = GetBasePlates();
    const int bend = KYMUtils::GetComplexFeatureJoiningPlates(
        GetVersion(), first, second, *BaseOf(interaction).GetFeatureMultipleBodyParameters(first));
    if (bend) records.bendCorners[bend].push_back(this);
  }
  return LevelRecorder(interaction, *this, records).Record() ? QOR::ResultTypeSuccess : QOR::ResultTypeCornerInvalid;
}

}  // namespace VOVERAD019
