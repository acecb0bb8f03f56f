#pragma once

#include <array>
#include <map>
#include <utility>
#include <vector>

#include "geometry/Dir.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class ContourFlange;
class Corner;

// Where something stands in a contour flange. The faces on top stand in the row after the last.
struct FlangePosition {
  ContourFlange* flange = nullptr;
  int column = 0;
  int row = 0;
};

// Where something stands in a corner of many rows, counted from 0.
struct CornerPosition {
  Corner* corner = nullptr;
  int side = 0;
  int level = 0;
};

// Whether thickness faces keep their place in their plate.
enum class ThicknessFacesRigidity {
  Undecided,
  Rigid,
  NotRigid,
  ByRule,  // as long as nothing stronger says otherwise
};

// What a configure has learnt of flanges, corners and wrap cuts; the update moves them by it. Numbers are tags of
// faces, plates and bend features. Flanges and corners fill it.
struct SheetMetalRecords {
  template <class Value>
  using ByObject = std::map<TaggedEntity*, Value, TaggedEntityPtrLessThan>;
  // By an object and a row, column or label of it.
  template <class Value>
  using ByObjectAndIndex = std::map<OccurrenceLessThan::Key, Value, OccurrenceLessThan>;
  using FlangePositions = std::map<int, std::vector<FlangePosition>>;

  FlangePositions flangeThicknessFacePositions;  // of the faces on top
  FlangePositions flangePlatePositions;
  FlangePositions flangeBendPositions;
  ByObjectAndIndex<std::map<int, int>> flangeRowBends;                           // the bend of each column
  std::map<int, std::vector<std::pair<ContourFlange*, int>>> flangeBaseColumns;  // those that stand on a plate
  ByObject<QOR::ContourFlangeEditType> flangeEditTypes;
  ByObjectAndIndex<Dir> columnBaseModelEdgeDirections;

  std::map<int, std::pair<Corner*, int>> faceCornerLabels;
  ByObjectAndIndex<std::vector<int>> cornerLabelFaces;
  std::map<int, std::vector<Corner*>> bendCorners;
  std::map<int, std::vector<CornerPosition>> generalCornerPlatePositions;
  ByObjectAndIndex<std::pair<int, int>> generalCornerRowPlates;          // of both sides
  ByObject<std::array<Dir, 3>> generalCornerInitialAlignmentDirections;  // normal, axes of both sides
  ByObject<int> generalCornerLevels;
  // For each side the top-level thickness face and its bend.
  ByObject<std::array<std::pair<int, int>, 2>> generalCornerTopLevelThicknessFaceDependentBends;
  ByObjectAndIndex<std::pair<int, int>> generalCornerRowRepresentatives;

  std::map<int, std::vector<int>> wrapCutBendPartners;
};

}  // namespace VOVERAD019
