#pragma once

#include <optional>
#include <vector>

#include "host/Result.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/RelationshipFinder.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

class Object;
class Relation;

// Makes relations of rigid groups that are mirror images of each other. Each group becomes a rigid relation that holds
// two construction lines besides its entities, and the lines of two groups are held symmetric about their plane.
class MirrorRelations {
 public:
  using Groups = GeometricFinder::SymmetricGroups;

  MirrorRelations(GeometricFinder& finder, const Groups& groups) : finder_(finder), groups_(groups) {}

  using Made = RelationshipFinder::MirrorObjects;
  // What is new is recorded as created by the find.
  Made CreateMirrorRelations();

 private:
  using Lines = std::vector<GeometryData>;  // of one group: two, across each other

  std::vector<Relation*> FindRigidRelations(bool& isAllFound) const;
  std::vector<Object*> FindSymmetricRelations(const std::vector<Relation*>& rigid) const;
  Relation* CreateMirrorRigidRelation(const GeometricFinder::Pairs& group, const Lines& lines);
  void CreateSymmetricRelations(const std::vector<Relation*>& rigid, Made& made, std::vector<Object*>& created);

  // Those of one group lie where the planes meet; the others are their images. False when none are consistent.
  bool ComputeMirrorConstructionLines(std::vector<Lines>& lines);
  Lines ComputeSymmetryPlanesLines(const GeometryData* profile) const;
  bool SpreadLines(std::vector<Lines>& lines, bool& areConsistent);
  bool AreImages(const Lines& first, const Lines& second, const GeometryData& plane);
  bool SolveMirrorConstructionLines(std::vector<Lines>& lines, const GeometryData* profile);
  std::optional<GeometryData> GetProfilePlane() const;

  GeometricFinder& finder_;
  const Groups& groups_;
};

}  // namespace VOVERAD019
