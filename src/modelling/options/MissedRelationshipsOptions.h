#pragma once

#include <vector>

#include "interaction/base/OptionsObject.h"
#include "relations/GeometricFindOptions.h"

namespace VOVERAD019 {

struct MissedRelationshipsSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeOperationGetMissedRelationshipsOptions;
  static constexpr const char* kElement = "MissedRelationshipsOptions";

  MissedRelationshipsSettings() { GeometricFindOptions::InitialiseFindLevels(levels); }
  bool DoIO(SnapshotXMLIO& io);  // the levels
  int Compare(const MissedRelationshipsSettings& other, int mode) const;

  std::vector<int> symmetryPlanes;  // tags of references, which may be gone by now
  std::vector<int> coplaxisPlanes;
  GeometricFindOptions::FindLevels levels;
};

// What a search for relationships that the interaction has missed looks for, and with which planes.
class MissedRelationshipsOptions : public OptionsObject<MissedRelationshipsOptions, MissedRelationshipsSettings> {
 public:
  using References = std::vector<Reference*>;

  explicit MissedRelationshipsOptions(Interaction* interaction) : OptionsObject(interaction) {}

  int Compare(const TaggedEntity* other, CompareMode mode) override;

  References GetSymmetryPlaneRefs() const { return Find(GetSettings().symmetryPlanes); }
  void SetSymmetryPlaneRefs(const References& planes);
  References GetCoPlaxisPlaneRefs() const { return Find(GetSettings().coplaxisPlanes); }
  void SetCoPlaxisPlaneRefs(const References& planes);
  // False for a level that says "not supported" of a pair that is.
  bool SetFindLevel(QOR::GeometricFindRelationshipType relationship, QOR::GeometricFindGeometryType geometry,
                    QOR::GeometricFindLevel level);

  // Adds itself to the options of a find, which then looks no further than one level.
  void ApplyTo(GeometricFindOptions& options, QOR::ResultType& result) const;

 protected:
  bool DoIOSettings(SnapshotXMLIO& io) override;

 private:
  References Find(const std::vector<int>& tags) const;
};

}  // namespace VOVERAD019
