#pragma once

#include <utility>
#include <vector>

#include "geometry/Dir.h"
#include "sheetmetal/WireDrawing.h"

namespace VOVERAD019 {

// A drawing in a plane.
class Profile : public WireDrawing {
 public:
  ~Profile() override;

  // The directions are the plane's normal and its x axis. The bodies must lie in the plane.
  static Profile* Create(Interaction* interaction, const std::vector<QORBody>& bodies, const Vec& position,
                         const Dir& normal, const Dir& xDirection, QOR::ResultType* result);
  static Profile* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  static bool CheckWireBodiesInPlane(const std::vector<QORBody>& bodies, const Vec& position, const Dir& normal,
                                     QOR::ResultType& result);

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void Destroy() override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  bool DoIO(SnapshotXMLIO& io) override;

  void GetPlaneDefinition(Vec& position, Dir& normal, Dir& xDirection) const;
  const Dir& GetPlaneXDirection() const { return xDirection_; }
  bool CombineWireBodies();  // into one

  // For an update its wires get a height, so that they have faces, and lose it again. Each edge stands with its face.
  // [ProfileSweep.cpp]
  static bool SweepToSheetBody(Interaction* interaction, const QORBody& body, const Dir& direction, double height,
                               std::vector<std::pair<int, int>>& facesOfEdges);
  static bool RevertToWireBody(Interaction* interaction, const QORBody& body);
  bool IsWireBodyEdge(int edge) const;               // also while its body has a height
  int FindWireBodyEdgeForSweptFace(int face) const;  // 0 for none

 private:
  friend class ProfileTester;

  explicit Profile(Interaction* interaction);

  void TakePlaneOf(const Profile& other);
  bool IsMarkedAsOwn(int edge) const;

  Vec position_;
  Dir normal_{0, 0, 1};
  Dir xDirection_{1, 0, 0};
};

}  // namespace VOVERAD019
