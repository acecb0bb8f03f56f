#pragma once

#include <map>
#include <vector>

#include "host/Enums.h"
#include "host/Names.h"

namespace VOVERAD019 {

struct EdgeOffset;

// A laminar edge that follows faces at a distance.
class LaminarEdgeControlDataUnit {
 public:
  LaminarEdgeControlDataUnit() = default;
  explicit LaminarEdgeControlDataUnit(const QOR::LaminarEdgeControlData& data);
  explicit LaminarEdgeControlDataUnit(const EdgeOffset& offset);

  int edge = 0;
  std::vector<int> adjacentFaces;  // of the edge
  std::vector<int> entities;       // the faces that it follows
  double offset = 0;
  QOR::EdgeSenseType sense = QOR::EdgeSenseTypeUnset;

  bool operator==(const LaminarEdgeControlDataUnit& other) const = default;
  bool IsAdjacentFace(int face) const;
};

// Distinct controls, found by the faces that they follow.
class LaminarEdgeControlDataUnitArray {
 public:
  void Add(const LaminarEdgeControlDataUnit& unit);
  const std::vector<LaminarEdgeControlDataUnit>& GetUnits() const { return units_; }
  // Places among the units; a unit that names the face twice stands there twice.
  std::vector<int> GetLaminarEdgeControlDataUnitIndexByFace(int face) const;
  std::vector<int> GetAllFacesInLaminarEdgeControls() const;  // ascending

 private:
  std::vector<LaminarEdgeControlDataUnit> units_;
  std::map<int, std::vector<int>> indicesByFace_;
};

}  // namespace VOVERAD019
