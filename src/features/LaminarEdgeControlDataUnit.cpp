/*
 * Turns laminar edge controls from two sources, the host's data and the toolkit's edge offsets,
 * into one form and collects them without duplicates. The array keeps the units in order of
 * arrival and, beside them, an index from each followed face to places in that list.
 */
#include "features/LaminarEdgeControlDataUnit.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Features.h"

namespace VOVERAD019 {

LaminarEdgeControlDataUnit::LaminarEdgeControlDataUnit(const QOR::LaminarEdgeControlData& data)
    : edge(data.GetEdge()),
      adjacentFaces(BXUtils().EdgeGetFaces(edge)),
      entities(data.GetEntities().begin(), data.GetEntities().end()),
      offset(data.GetOffsetValue()),
      sense(data.GetSense()) {}

LaminarEdgeControlDataUnit::LaminarEdgeControlDataUnit(const EdgeOffset& data)
    : edge(data.edge),
      adjacentFaces(BXUtils().EdgeGetFaces(edge)),
      entities(data.references),
      offset(data.offset),
      sense(data.flag ? QOR::EdgeSenseTypeWithSense : QOR::EdgeSenseTypeWithoutSense) {}

bool LaminarEdgeControlDataUnit::IsAdjacentFace(int face) const {
  return std::ranges::find(adjacentFaces, face) != adjacentFaces.end();
}

void LaminarEdgeControlDataUnitArray::Add(const LaminarEdgeControlDataUnit& unit) {
  // Equality covers every field, the offset exactly, so controls that differ only in offset are
  // both kept.
  if (std::ranges::find(units_, unit) != units_.end()) return;
  // The size before push_back is the place the unit is about to take.
  for (const int entity : unit.entities) indicesByFace_[entity].push_back(int(units_.size()));
  units_.push_back(unit);
}

std::vector<int> LaminarEdgeControlDataUnitArray::GetLaminarEdgeControlDataUnitIndexByFace(int face) const {
  const auto found = indicesByFace_.find(face);
  return found == indicesByFace_.end() ? std::vector<int>() : found->second;
}

std::vector<int> LaminarEdgeControlDataUnitArray::GetAllFacesInLaminarEdgeControls() const {
  std::vector<int> faces;
  for (const auto& [face, indices] : indicesByFace_) faces.push_back(face);
  return faces;
}

}  // namespace VOVERAD019
