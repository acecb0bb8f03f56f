#pragma once

#include <array>
#include <optional>
#include <set>
#include <vector>

#include "geometry/Xform.h"
#include "host/Names.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/CornerEnds.h"

namespace VOVERAD019 {

class UpdateManager;

// After a solve, moves the thickness faces of a corner, level by level.
class GeneralCornerUpdateHelper {
 public:
  GeneralCornerUpdateHelper(Corner& corner, UpdateManager& update, bool isEdited, int levelCount,
                            const EntityChangesForUpdate& changes);

  // Faces that have been seen keep their change. False when the corner cannot stay one.
  bool UpdateThicknessFacePositions(EntityChangesForUpdate& changes, std::set<int>& seen, double gap,
                                    QOR::ResultType& result);

 private:
  struct Axis {
    Vec position;
    Dir direction;
  };
  using Axes = Corner::Sides<Axis>;
  struct Level {
    Corner::Sides<int> plates{};
    CornerFaces faces;
    Axes before, axes;         // of the bends below the plates, before the solve and after it
    Corner::Sides<Rot> turns;  // what it has done to them
  };
  using Layers = Corner::Sides<OutwardPlane>;

  void CollectLevels(int count);
  Axis FindBendAxis(int plate, int below, Xform& move) const;
  void AlignAxes();
  // With the axes of that time.
  std::optional<OutwardPlane> FindPlaneBetween(std::size_t level, Axes Level::*axes, const Layers& near,
                                               const EntityChangesForUpdate& changes) const;
  bool HasChange(const EntityChangesForUpdate& changes, std::initializer_list<int> faces) const;
  bool IsOverlapping(const Corner::LevelLayers& layers) const;
  std::optional<Corner::Sides<OutwardPlane>> FindEnds(const Level& level, const Corner::LevelLayers& layers,
                                                      const Layers& near, const OutwardPlane& between, double gap,
                                                      double thickness) const;
  QOR::ResultType PlaceFaces(std::size_t number, const Corner::LevelLayers& layers, const Layers& near,
                             const OutwardPlane& between, double gap, std::set<int>& seen,
                             EntityChangesForUpdate& changes) const;

  Corner& corner_;
  UpdateManager& update_;
  const QORBody body_;
  const bool isEdited_;
  const bool isInSolver_;
  std::optional<double> halfAngle_;  // between the plates of the first level, before the update
  std::vector<Level> levels_;
  Dir normal_;                                    // of the corner, after the solve
  std::optional<OutwardPlane> first_, previous_;  // planes between the sides, from the base plates up
  Corner::Sides<int> tops_{};                     // thickness faces above the last level; 0 for none
};

}  // namespace VOVERAD019
