#pragma once

#include <list>
#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"
#include "sheetmetal/CornerEnds.h"

namespace VOVERAD019 {

class ContourFlange;
class Corner;
class UpdateManager;
struct Xform;

// After a solve, moves the thickness faces of a flange: those where its columns meet keep their corners, the others go
// with their plates.
class ContourFlangeCornerUpdateHelper {
 public:
  using Corners = std::set<Corner*, TaggedEntityPtrLessThan>;
  // By row of the first column: whether the planes that end its plate at the bends before and after it have moved.
  using HealPlaneMoves = std::map<int, std::pair<bool, bool>>;

  // Of the edited corners and their plates. Lists must outlive the helper.
  ContourFlangeCornerUpdateHelper(UpdateManager& update, ContourFlange& flange, const Corners& corners,
                                  const std::set<int>& plates, const HealPlaneMoves& moves);

  // Faces that have been seen keep their change.
  void DetermineThicknessFaceTransforms(std::set<int>& seen, EntityChangesForUpdate& changes);
  // Column and row of the bends that must follow.
  const std::list<std::pair<int, int>>& GetBendPositions() const { return bendPositions_; }
  const std::map<Corner*, double>& GetGapSizes() const { return gapSizes_; }

 private:
  friend class ContourFlangeCornerUpdateHelperTester;

  using Changes = EntityChangesForUpdate;

  int GetColumnBefore(int column) const;  // -1 for none
  std::optional<Xform> GetMove(int column, int row, const Changes& changes) const;
  bool IsBendToFollow(int row, bool isMoved, bool wasMoved) const;
  bool MayHaveMovedCorners(int column, int row, const Changes& changes) const;
  // Answers the thickness faces of a plate that no corner holds.
  std::vector<int> PlaceCorners(int column, int row, std::set<int>& seen, Changes& changes);
  void PlaceCorner(Corner& corner, int column, int row, const CornerFaces& faces, std::set<int>& seen,
                   Changes& changes);
  void PlaceFlaredCorner(const Corner& corner, const CornerFaces& faces, std::set<int>& seen, Changes& changes) const;
  void MoveWithPlate(const std::vector<int>& faces, const Xform& move, std::set<int>& seen, Changes& changes) const;
  std::optional<OutwardPlane> FindSymmetryPlane(int column, int next, const Changes& changes) const;

  UpdateManager& update_;
  ContourFlange& flange_;
  const QORBody body_;
  const Corners& editedCorners_;
  const std::set<int>& editedPlates_;
  const HealPlaneMoves& healPlaneMoves_;
  QOR::ContourFlangeEditType editType_{};
  std::list<std::pair<int, int>> bendPositions_;
  std::set<int> placed_;  // faces of corners, which are met from both sides
  std::map<Corner*, double> gapSizes_;
};

}  // namespace VOVERAD019
