#pragma once

#include <set>
#include <utility>
#include <vector>

#include "geometry/Xform.h"
#include "solver/dimsys/GNode.h"

namespace VOVERAD019 {

class GLine;
class GeometryBase;

// Geometries that move as one, or also scale as one. A geometry is in one set at most.
class Set : public GNode {
 public:
  using Members = std::set<GeometryBase*, NodePtrLessThan>;

  static Set* Create(DimSys& dimSys, bool addNow, bool isScalable);
  ~Set() override;

  bool AddToQuaSen() override;  // with the members that are in the library
  std::string ToString() const override;
  bool GetGType(DimSysGType& type) const override;

  bool IsRigid() const { return !isScalable_; }
  bool IsScalable() const { return isScalable_; }
  Members& GetGeometry() { return members_; }
  const Members& GetGeometry() const { return members_; }

  // Takes the geometry out of the set that it was in.
  void AddGeometry(GeometryBase* geometry);
  void RemoveGeometry(GeometryBase* geometry);

  // Whether supports have been asked for that would be others with the geometry gone or come; tells which members'.
  bool AddingOrRemovingGeometryBreaksAddSupports(GeometryBase* geometry,
                                                 std::vector<GeometryBase*>* processed = nullptr) const;

  // The set's orientation by two linear entities; false when they have none or run alike.
  bool MakeOrientation(int first, int second, std::pair<GeometryBase*, GeometryBase*>& lines);
  // Copies of two lines, which give the set an orientation.
  std::pair<GLine*, GLine*> MakeOrientationLinesFromGeoms(GLine* first, GLine* second, const Xform& x);

 private:
  Set(DimSys& dimSys, bool isScalable);

  const bool isScalable_;
  Members members_;
};

}  // namespace VOVERAD019
