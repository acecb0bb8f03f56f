#pragma once

#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "configure/OffsetDataArray.h"
#include "modelling/operations/Operation.h"
#include "solver/OffsetConstruction.h"

struct KYM_FACE_change_offset_o_s;

namespace VOVERAD019 {

class ConfigureManagerBase;
class Dir;
class OffsetFacesOptions;
struct OffsetDirectionDataUnit;

// Offsets faces and edges of profiles, or changes the thickness of shells and plates.
class OffsetFacesOperation : public Operation {
 public:
  using OffsetType = OffsetConstruction::OffsetType;

  // Plates are named by their bodies.
  OffsetFacesOperation(Interaction* interaction, const std::vector<int>& entities, OffsetFacesOptions* options,
                       OffsetType type);
  ~OffsetFacesOperation() override;

  QOR::OperationType GetType() const override;
  bool HasValidRigidGroups() const override;
  void AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups) override;
  void ResetConfigure() override;
  bool Reset() override;
  void SetupForSolve(Solver& solver) override;
  // An offset, or the thickness that is wanted. What it answers of a shell is the way that each side goes.
  QOR::ResultType SetNewValue(double value) override;
  QOR::ResultType GetNewValue(double& value) const override;

  void GetSeedData(RefDefPairs& seeds) override;
  bool GetBodies(std::set<QORBody>& bodies) override;
  void GetFixedRDPs(RefDefPairs& pairs) override;
  void GetRDPsWithOperationRigidity(RefDefPairSet& pairs) override;
  void GetBlendData(std::set<int>& blends, std::set<int>& nonBlends) override;
  void GetNonBlendFaces(std::vector<int>& faces) override;
  bool GetReplacementData(std::vector<int>& rigidFeatures, std::vector<int>& faces,
                          std::vector<std::pair<int, QORBody>>& surfaces) override;
  bool AddFaceChanges(FaceChanger& changer) override;

  OffsetFacesOptions* GetOptions() const { return options_; }
  OffsetType GetOffsetType() const { return type_; }
  const std::vector<int>& GetEntities() const { return entities_; }
  const OffsetDataArray& GetOffsetData() const { return offsets_; }
  double GetFaceOffsetThickness(int face) const;  // 0 unless the face has just one offset
  bool HasOffsetData(int face) const { return offsets_.ContainsFace(face); }
  bool MovesLayer(int face) const;  // of a plate whose other layer stays
  // For the toolkit, with the alignment.
  const KYM_FACE_change_offset_o_s& GetKYMOffsetOptions() const;
  const Dir* GetOffsetDirection(int profileEdge) const;  // null for none
  // None where only a face can tell.
  std::optional<GeometryChangeForUpdate> GetProfileChange(int entity) const override;
  std::vector<int> GetSide1Faces() const;
  std::vector<int> GetAllOffsetFaces() const { return offsets_.GetAllOffsetFaces(); }
  std::vector<std::pair<int, int>> GetSide2FaceToSide1FacePairs() const;
  // Each edge moves to the side that the first place on its chain points to. False when an edge has no tangent there.
  bool CalculateOffsetDirections(const std::vector<OffsetDirectionDataUnit>& wanted);
  // Each plate keeps one layer in place.
  void CalculateDominantPlateSides(ConfigureManagerBase& manager);
  const OffsetConstruction::PlateSides& TestGetDominantPlateSideMap() const { return dominantPlateSides_; }

 private:
  bool AddOffset(FaceChanger& changer, int entity, double distance) const;
  bool AddOffsetsOfRepeatedChamfers(FaceChanger& changer, double distance) const;
  void AddPlateOffsets(FaceChanger& changer, double distance) const;
  void AddBendOffsets(FaceChanger& changer, double thickness) const;
  bool MoveBendWithLayers(FaceChanger& changer, int bend, const std::set<int>& beside, const std::set<int>& moved,
                          double thickness) const;
  void ReadOffsetData();
  bool CalculateOffsetDirections(const OffsetDirectionDataUnit& wanted, const std::vector<int>& edges);
  std::set<int> FindNonBlendFaces() const;
  // Plates of contour flanges, with whether the first layer of each stays.
  std::map<int, bool> CalculateContourFlangePlateSides(ConfigureManagerBase& manager) const;

  const OffsetType type_;
  OffsetFacesOptions* const options_;
  const std::vector<int> entities_;
  OffsetDataArray offsets_;  // of the entities, as they are when the edit is staged or begins anew
  OffsetConstruction::Directions directions_;
  OffsetConstruction::PlateSides dominantPlateSides_;
  double value_ = 0;
  OffsetConstruction* construction_ = nullptr;  // the solver's
  std::optional<std::set<int>> nonBlendFaces_;  // once asked for
};

}  // namespace VOVERAD019
