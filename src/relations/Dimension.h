#pragma once

#include <vector>

#include "geometry/Dir.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// One end of a dimension, by what defines it.
struct DimensionEndDef {
  QOR::DimensionEndType type{};
  std::vector<ReferenceBase*> definingRefs;

  bool operator==(const DimensionEndDef&) const = default;
};

// A horizontal or vertical distance between two ends, as in a drawing. It is measured once, when it is made.
class Dimension : public SerializableObject {
 public:
  // Where horizontal and vertical are.
  struct Plane {
    Vec position;
    Dir horizontal, vertical;
  };

  Dimension(Interaction* interaction, QOR::DimensionType type, const std::vector<DimensionEndDef>& ends,
            const Plane& plane);
  ~Dimension() override;

  // Null, and the result says why, when the ends are none of such a dimension.
  static Dimension* Create(Interaction* interaction, QOR::DimensionType type, const std::vector<DimensionEndDef>& ends,
                           const Plane& plane, QOR::ResultType& result);
  static Dimension* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  bool DoIO(SnapshotXMLIO& io) override;

  QOR::DimensionType GetDimensionType() const { return fields_.type; }
  double GetValue() const { return fields_.value; }
  const std::vector<DimensionEndDef>& GetDimensionEnds() const { return fields_.ends; }
  const Vec& GetPlanePos() const { return fields_.plane.position; }
  const Dir& GetHorizontalDir() const { return fields_.plane.horizontal; }
  const Dir& GetVerticalDir() const { return fields_.plane.vertical; }
  bool GetIsDangling() const;  // what defines one of its ends is gone

 private:
  struct Fields {
    QOR::DimensionType type;
    double value = 0;
    std::vector<DimensionEndDef> ends;
    Plane plane;
  };

  void Measure();
  bool DoIOEnds(SnapshotXMLIO& io);

  Fields fields_;
};

}  // namespace VOVERAD019
