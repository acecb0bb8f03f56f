#pragma once

#include <map>
#include <set>
#include <vector>

#include "geometry/Dir.h"
#include "host/Result.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class EquivalenceClass;
struct Xform;

// What a configure answers where the bend of a cut is no complex feature. An update tells something else by it.
inline constexpr QOR::ResultType kHasNoBendFeature{87};

// A cut that runs over bends as if the sheet were flat. It knows the thickness faces that it has left; the plates they
// lie on, and the joints between those, follow from them.
class WrapCut : public SerializableObject {
 public:
  using References = std::vector<Reference*>;

  // The references are not looked at: the checks below tell whether they make one.
  static WrapCut* Create(Interaction* interaction, const References& cutFaces, QOR::ResultType& result);
  static WrapCut* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  ~WrapCut() override;

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  void RemoveReference(ReferenceBase* reference) override;
  bool DoIO(SnapshotXMLIO& io) override;

  const References& GetCutFaceRefs() const { return cutFaces_; }
  // Each appends and answers the new size. Plates and connectors come by tag.
  int GetPlates(std::vector<int>& plates) const;
  int GetConnectors(std::vector<int>& connectors) const;
  int GetCutFaces(std::vector<int>& faces) const;
  // How the plates hang on the one with the smallest identifier, nearest first.
  struct PlateLink {
    int parent = 0;
    int child = 0;
    int connector = 0;
  };
  std::vector<PlateLink> GetPlatePlateConnectorTree() const;
  // The only one that all of them lie on; null when there is none.
  static WrapCut* FindWrapCutOfReferences(const std::vector<ReferenceBase*>& references);

  // Where the layers of a plate lie beside a joint. [WrapCutUnfolding.cpp]
  struct InsideLayer;
  static bool PlateGetInsidePlaneWithRespectToConnector(Interaction& interaction, int plate, int connector,
                                                        InsideLayer& layer);
  static Dir PlateGetNormalAwayFromAxis(Interaction& interaction, int plate, int connector);
  static bool GetConnectorPositionAndDirection(Interaction& interaction, int connector, Vec& position, Dir& direction);
  // Along the axis as the layer's edge runs there, and across it.
  static void GetReferenceDirectionsForPlate(QOR::Version version, int plate, const Dir& normal, const Dir& axis,
                                             const Vec& axisPoint, Dir& along, Dir& across);
  static double MeasureBendAngle(const Dir& from, const Dir& to, const Dir& axis);  // in [0, 2 pi)
  static bool GetAxisOffsetAndNeutralOffset(Interaction& interaction, int plate, int connector, double& axisOffset,
                                            double& neutralOffset, QOR::ResultType& result);
  static Dir GetConnectorDirection(Interaction& interaction, int connector);
  // Between the plates of two faces: the angle with its axis, and the offsets of the axis and of the neutral layer.
  static bool FindBendAngle(Interaction& interaction, int face, int other, double& angle, Dir* along = nullptr,
                            Vec* position = nullptr);
  static bool FacesGetAxisOffsetAndNeutralOffset(Interaction& interaction, int face, int other, double& axisOffset,
                                                 double& neutralOffset, QOR::ResultType& result);
  // Between two planes, the first of which is moved. False for others, and where they are not parallel.
  static bool MeasureDistancesBetweenGeometriesUnderTransform(int first, int second, const Xform& transform,
                                                              double& distance);
  // The direction, or the opposite and false when the common normal of the two looks there.
  static bool CommonNormalRelativeToDir(const Dir& a, const Dir& b, const Dir& direction, Dir& normal);
  // What carries the flat of the first face's plate onto that of the other's.
  static bool FacesGetTransformBetweenPlateSpace(Interaction* interaction, int face, int other, Xform& transform,
                                                 QOR::ResultType& result);
  static bool ArePlateInsidePlanesOpposed(Interaction& interaction, int connector);

  // Whether references would make one that holds. Some may be missing. [WrapCutChecks.cpp]
  static QOR::ResultType CheckReferencesForInvalidities(Interaction& interaction, const References& references);
  // Whether it is one, and holds. Counts and lists may be null.
  bool IsSatisfied(Interaction* interaction, int* count, std::vector<int>* entities,
                   std::vector<QOR::InvalidityType>* types) const;
  QOR::ResultType CheckNeutralFactorSetOnAllConnectors() const;
  QOR::ResultType CheckConnectorAxisTypes() const;
  // Of all wrap cuts over the bends given, each with its partners.
  static QOR::ResultType CheckIsContinuousAcrossBend(Interaction& interaction,
                                                     const std::map<int, std::vector<int>>& bendPartners);
  QOR::ResultType GetBendPartnerFaceMappings(std::map<int, std::vector<int>>& partners) const;  // adds
  // Relations and classes on the cut, as if the sheet were flat.
  bool CheckWrapCutRelationsSatisfied() const;

 private:
  explicit WrapCut(Interaction* interaction);

  using Fault = std::pair<QOR::ResultType, QOR::InvalidityType>;
  static Fault FindFault(Interaction& interaction, const References& references);
  static Fault CheckCutFaceReferences(Interaction& interaction, const References& references);
  static std::set<int> FindPlates(Interaction& interaction, const References& cutFaces);
  static std::set<int> FindConnectors(Interaction& interaction, const References& cutFaces);
  static QOR::ResultType FindBendPartners(Interaction& interaction, const References& cutFaces,
                                          std::map<int, std::vector<int>>& partners);  // adds
  static Fault FindDiscontinuity(Interaction& interaction, const std::map<int, std::vector<int>>& bendPartners);
  static bool WrapCutRelationBetweenFacesIsSatisfied(Interaction& interaction, int face, int other,
                                                     QOR::RelationType type, QOR::ResultType* result = nullptr);

  static bool AreMembersIdentical(Interaction& interaction, const EquivalenceClass& equivalenceClass);

  References cutFaces_;
};

// The side of a plate that looks at a joint.
struct WrapCut::InsideLayer {
  Vec position;
  Dir normal;  // away from the axis
  std::vector<int> faces;
  std::vector<int> otherFaces;  // of the side across
};

}  // namespace VOVERAD019
