#pragma once

#include <utility>
#include <vector>

#include "modelling/operations/Operation.h"

struct KYM_FACE_change_offset_o_s;

namespace VOVERAD019 {

class ConfigureManagerBase;
class Dir;
class OffsetFacesOptions;

// Offsets faces, or changes the thickness of shells and plates.
class OffsetFacesOperation : public Operation {
 public:
  enum class OffsetType : int { Values, ShellThickness, SymmetricShellThickness, SheetMetalThickness };

  OffsetFacesOperation(Interaction* interaction, const std::vector<int>& entities, OffsetFacesOptions* options,
                       OffsetType type);
  ~OffsetFacesOperation() override;

  QOR::OperationType GetType() const override;
  void GetSeedData(RefDefPairs& seeds) override;
  OffsetFacesOptions* GetOptions() const { return options_; }
  OffsetType GetOffsetType() const { return type_; }
  const std::vector<int>& GetEntities() const { return entities_; }
  double GetFaceOffsetThickness(int face) const;  // 0 unless the face has just one offset
  bool HasOffsetData(int face) const;
  // For the toolkit, with the alignment.
  const KYM_FACE_change_offset_o_s& GetKYMOffsetOptions() const;
  const Dir* GetOffsetDirection(int profileEdge) const;  // null for none
  std::vector<int> GetSide1Faces() const;
  std::vector<int> GetAllOffsetFaces() const;
  std::vector<std::pair<int, int>> GetSide2FaceToSide1FacePairs() const;
  void CalculateDominantPlateSides(ConfigureManagerBase& manager);

 private:
  const OffsetType type_;
  OffsetFacesOptions* const options_;
  const std::vector<int> entities_;
};

}  // namespace VOVERAD019
