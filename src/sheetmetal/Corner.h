#pragma once

#include <array>
#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "geometry/Dir.h"
#include "host/Enums.h"
#include "interaction/base/SerializableObject.h"
#include "sheetmetal/CornerTraits.h"

namespace VOVERAD019 {

class ContourFlange;
class EntityChangesForUpdate;
struct OutwardPlane;
struct SheetMetalRecords;

// Where two plates, or two stacks of plates, end beside each other. Level by level, the thickness faces on both sides
// keep their distance from the line in which the plates would meet. The toolkit keeps the faces, as a complex feature
// with the level for a label, negative on the second side.
class Corner : public SerializableObject {
 public:
  using Levels = std::vector<std::vector<int>>;  // thickness faces
  template <class Value>
  using Sides = std::array<Value, 2>;

  // Null, with the reason, for what is no corner. The references name a layer face of the plate that each side stands
  // on. [CornerChecks.cpp, Corner.cpp]
  static Corner* Create(Interaction* interaction, const Sides<Levels>& faces, const Sides<Reference*>& bases,
                        QOR::CornerType type, QOR::ResultType& result);
  static Corner* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  ~Corner() override;

  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void Destroy() override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  void SwapToAlternate() override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  void RemoveReference(ReferenceBase* reference) override;  // without a base it has no faces any more
  bool DoIO(SnapshotXMLIO& io) override;

  QOR::CornerType GetCornerType() const { return state_.type; }
  const CornerTraits& GetTraits() const { return TraitsOf(state_.type); }
  void SetCornerType(QOR::CornerType type);
  double GetGapSize() const { return state_.gapSize; }
  void SetGapSize(double size);
  double GetOverlapRatio() const { return state_.overlapRatio; }  // of the thickness
  void SetOverlapRatio(double ratio);
  void GetBasePlateLayerReferences(Reference*& first, Reference*& second) const;
  Sides<int> GetBasePlates() const;
  bool BasePlatesAreSame() const;

  QORBody GetBody() const;
  // Level by level, appended. False when the toolkit no longer knows the corner.
  bool GetThicknessFaces(Levels& first, Levels& second) const;
  std::vector<int> GetVariationalThicknessFaces() const;
  void InsertPlates(std::set<int>& plates) const;  // of the thickness faces
  int TestGetCPF() const;                          // the complex feature that the corner is in the model; 0 for none
  // Of the interaction that made the corner.
  static int GetInteractionTagFromAttribute(int attribute);
  static Corner* GetCornerFromCPF(Interaction* interaction, int feature);  // that the feature is in the model; or null

  // Whether its faces are where they should be. Only a corner of one level between two bends of one plate can be asked.
  // Counts and lists may be null. [CornerChecks.cpp]
  bool IsSatisfied(QOR::ResultType& result, int* count = nullptr, std::vector<int>* entities = nullptr,
                   std::vector<QOR::InvalidityType>* types = nullptr);

  // The layers of the two plates on one level. [CornerLayers.cpp]
  struct LevelLayers {
    Sides<std::pair<int, int>> faces;  // near, far
    Sides<bool> isParallel{};          // the plate lies across the level's normal
  };
  // The normal is that of both bends below the level; the directions are those of their axes.
  LevelLayers DetermineNearFarSideFacesForGeneralCornerLevel(const Sides<int>& plates, const Dir& normal,
                                                             const Sides<Dir>& axes,
                                                             const EntityChangesForUpdate& changes) const;
  // Whether faces are the near ones on both sides, or the far ones.
  bool SideLayerFacesAgreeWithNearFaces(const Sides<int>& plates, const Sides<int>& faces,
                                        const LevelLayers& layers) const;
  // Between the plates that the sides stand on, towards the second side; none when that is one plate.
  std::optional<OutwardPlane> ComputeBasePlateSymmetryPlane(const EntityChangesForUpdate& changes) const;
  struct BendFaces {
    Sides<int> inner{}, outer{};
  };
  // The bends between each two plates, when they are of one size and their axes meet.
  std::optional<BendFaces> FindMatchingBendFaces(const Sides<int>& below, const Sides<int>& above) const;
  struct FacesBesideBends {
    Sides<int> above{}, below{};
  };
  std::optional<FacesBesideBends> FindLayerFacesAdjacentToBends(const Sides<int>& plates,
                                                                const Sides<int>& bends) const;

  // By level, from 1; those of the second side below zero.
  std::map<int, std::vector<int>> GetFacesByLabel() const;
  // Adds what a configure needs to know of it. The flanges must be there already. [CornerRecords.cpp]
  QOR::ResultType BuildCachedData(SheetMetalRecords& records);

 private:
  friend class CornerTester;

  struct State {
    QOR::CornerType type = QOR::CornerTypeFixedGapSize;
    int feature = 0;
    double gapSize = 0;
    double overlapRatio = 0;
    Sides<Reference*> bases{};
  };

  explicit Corner(Interaction* interaction);

  template <class Value>
  void Set(Value State::*field, const Value& value);
  int GetAttribute() const;  // 0 unless there is just one
  void WriteAttribute(int attribute) const;
  void DeleteFeature() const;

  State state_;
};

// Of two planes: whether the normals are less than a right angle apart. Half of the angle may be asked for.
bool FaceNormalsWithinRightAngle(int face, int otherFace, double* halfAngle = nullptr);
// An angle between a plate and the plane that parts a corner.
bool IsAngleBelowQuarterPi(double angle);
// Whether an object of the interaction refers to the face, or to an edge or vertex of it.
bool FaceCarriesInteractionReferences(Interaction& interaction, int face);

}  // namespace VOVERAD019
