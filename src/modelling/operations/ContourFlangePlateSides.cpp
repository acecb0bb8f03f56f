// Plates of contour flanges keep the same layer along a row, and across flanges that share plates.

#include <deque>
#include <set>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OffsetFacesOperation.h"
#include "sheetmetal/ContourFlange.h"

namespace VOVERAD019 {
namespace {

// Has to stay negative, since real rows count from 0 and both kinds share decided_.
constexpr int kBaseRow = -1;  // the plates that the columns stand on
using Row = std::pair<ContourFlange*, int>;

// Keeps its decisions across calls of DecideFrom. The first row to reach a plate settles its side,
// which is not changed afterwards; later rows fit themselves to it through CalculateSide.
class SidesOfPlates {
 public:
  explicit SidesOfPlates(ConfigureManagerBase& manager) : manager_(manager) {}

  // From row to row over the plates that they share.
  void DecideFrom(const Row& start) {
    // The pop is the loop's step, so a continue in the body moves on to the next row as well.
    for (std::deque<Row> rows{start}; !rows.empty(); rows.pop_front()) {
      const Row row = rows.front();
      // Each row is handled once, which ends the walk even where flanges share plates in a ring.
      if (!decided_.insert({row.first->GetId(), row.second}).second) continue;
      // Settled before the columns enter their plates, so that the whole row follows one answer:
      // whether the layer that its faces lie on stays.
      const bool isFirst = CalculateSide(row);
      for (int column = 0; column < row.first->GetColumnCount(); ++column) {
        const auto [plate, face] = GetPlateAndFace(row, column);
        // Turns the row's answer into one for the plate. If the row's layer stays and the face is
        // not on the first layer, the plate gets false. A plate that has a side already keeps it,
        // and its neighbours were queued when it got it.
        if (!sides_.emplace(plate, IsOnFirstLayer(plate, face) == isFirst).second) continue;
        const auto standing = manager_.GetBasePlateForColumnsMap().find(plate);
        if (standing != manager_.GetBasePlateForColumnsMap().end()) {
          for (const auto& [flange, ignored] : standing->second) {
            // Flanges with a single base plate are left out, as they are where the walk starts.
            if (!flange->IsSingleBasePlateContourFlange()) rows.emplace_back(flange, kBaseRow);
          }
        }
        if (const std::vector<FlangePosition>* const positions = FindPositions(plate)) {
          for (const FlangePosition& position : *positions) {
            // Other rows of the same flange are not queued from here, so they are free to get
            // another side.
            if (position.flange != row.first) rows.emplace_back(position.flange, position.row);
          }
        }
      }
    }
  }
  const std::map<int, bool>& Get() const { return sides_; }

 private:
  std::pair<int, int> GetPlateAndFace(const Row& row, int column) const {
    // The base row has a getter of its own, because -1 is no index into the column's references.
    const Reference* const reference = row.second == kBaseRow ? row.first->GetBaseFaceReferenceForColumn(column)
                                                              : row.first->GetColumnReferences(column)[row.second];
    const int face = reference ? reference->GetEntityTag() : 0;
    return {BaseOf(manager_.GetInteraction())->Model()->FaceGetPlate(face), face};
  }
  bool IsOnFirstLayer(int plate, int face) const {
    return KYMUtils::IsFaceOnFirstLayer(manager_.GetVersion(), face, plate);
  }
  const std::vector<FlangePosition>* FindPositions(int plate) const {
    return manager_.GetContourFlangePlatePositionsOfPlate(plate);
  }

  // What a plate of the row has already, or else what the flange says; the last column decides.
  bool CalculateSide(const Row& row) const {
    std::optional<bool> known, wanted;
    for (int column = 0; column < row.first->GetColumnCount(); ++column) {
      const auto [plate, face] = GetPlateAndFace(row, column);
      const auto side = sides_.find(plate);
      // Reverses the step in DecideFrom: a stored false and a face that is not on the first layer
      // give true again.
      if (side != sides_.end()) known = side->second == IsOnFirstLayer(plate, face);
      const std::vector<FlangePosition>* const positions = FindPositions(plate);
      if (!positions || positions->empty()) continue;
      // The first position speaks for the plate, whichever flange it belongs to, so all rows that
      // meet there ask the same one.
      const FlangePosition& first = positions->front();
      // Works as an exclusive or: without a swap a face on the first layer gives true, with a swap
      // it gives false.
      wanted =
          first.flange->ShouldSwapDominanceForEditThickness(first.column, first.row) != IsOnFirstLayer(plate, face);
    }
    // A side that is already settled outweighs the flange's wish. With neither, the layer of the
    // row's own faces stays.
    return known.value_or(wanted.value_or(true));
  }

  ConfigureManagerBase& manager_;
  std::set<std::pair<int, int>> decided_;  // by the flange's id
  std::map<int, bool> sides_;              // whether the first layer of the plate stays
};

}  // namespace

// Base rows go first, so their choice spreads to the plates they reach before other rows can
// decide. The second pass picks up the rows that the walk has not reached; for the rest DecideFrom
// returns without a change.
std::map<int, bool> OffsetFacesOperation::CalculateContourFlangePlateSides(ConfigureManagerBase& manager) const {
  SidesOfPlates sides(manager);
  const std::vector<ContourFlange*>& flanges = BaseOf(interaction_)->GetContourFlanges();
  for (ContourFlange* const flange : flanges) {
    if (!flange->IsSingleBasePlateContourFlange()) sides.DecideFrom({flange, kBaseRow});
  }
  for (ContourFlange* const flange : flanges) {
    for (int row = 0; row < flange->GetNumRows(); ++row) sides.DecideFrom({flange, row});
  }
  return sides.Get();
}

}  // namespace VOVERAD019
