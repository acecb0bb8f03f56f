#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "features/chamfers/TemporaryChamferLabelData.h"
#include "host/Enums.h"

namespace VOVERAD019 {

// One chamfer: what it rests on, and its sizes.
class ChamferDataUnit {
 public:
  using Unders = std::vector<std::vector<int>>;
  using Chains = std::vector<std::vector<ChamferDataUnit>>;
  enum class EntityType { Face, Edge, FoundByToolkit };
  enum class OffsetConfiguration { None, First, Second };  // its place in a pair of chamfers that are offsets

  ChamferDataUnit() = default;
  explicit ChamferDataUnit(const QOR::ChamferData& data);
  ChamferDataUnit(int entity, const ChamferDescription& data);  // as the toolkit tells of it

  int chamferEntity = 0;
  EntityType entityType = EntityType::Face;
  Unders unders;                                          // the faces of each side, or edges
  std::vector<QOR::ChamferOrientationType> orientations;  // of each side, or none
  QOR::ChamferType chamferType = QOR::ChamferTypeFaceOffset;
  std::vector<double> params;  // its sizes, mostly two
  std::optional<TemporaryChamferLabelData> labelData;
  OffsetConfiguration offsetConfiguration = OffsetConfiguration::None;
  int offsetPartnerEntity = 0;
  std::vector<ChamferDataUnit> offsetPartner;  // none or one: only the second of a pair needs it

  // Of the chamfer itself: how it was found, its label and its partner do not count.
  bool operator==(const ChamferDataUnit& other) const;
  std::string ToString() const;

  std::vector<int> GetFlatUnders() const;
  void SetSingleEntityUnders(const std::vector<int>& entities);  // a side for each
  double GetParamsSum() const;
  bool IsEqualDistanceChamfer() const;
  // Takes over the unders of another one that runs on along the same surfaces. False, and no change, when it does not.
  bool Merge(const ChamferDataUnit& other);

  // Sides trade places with their sizes and with a value that the caller keeps for each.
  void SwapUnders(std::size_t i, std::size_t j, std::vector<double>& values);
  void OrderUndersByArea(std::map<int, double>& faceAreas);  // the largest first; areas are kept for later calls
  void OrderEdgeUnders();                                    // the longer of two lines first

  void CreateTemporaryChamferLabelData(Interaction& interaction);
  // For profiles, whose edges were swept to faces. False when not all could be mapped; some may be.
  bool MapToSweptFacesIfEntitiesAreProfileEdges(const UpdateManager& updateManager);

  int GetKYMChamferType() const;
  std::vector<int> GetKYMOrientations() const;
  ChamferDescription GetKYMChamferData() const;
  void PopulateChamferData(QOR::ChamferData& data) const;

  // Chains.
  static std::vector<ChamferDataUnit> ChamferDataArrayToChamferDataUnitArray(const QOR::Array<QOR::ChamferData>& chain);
  static Chains ChamferDataArrayArrayToChamferDataUnitArrayArray(
      const QOR::Array<QOR::Array<QOR::ChamferData>>& chains);
  static void PopulateChamferDataArrayArray(const Chains& chains, QOR::Array<QOR::Array<QOR::ChamferData>>& output);
  static std::vector<int> GetChamferEntitiesOfChains(const Chains& chains);
  // Chains that share a chamfer become one, in which each chamfer stands once; the others follow as they are.
  static Chains MergeChamferChainArrays(const Chains& chains, Chains others);
  // Takes out the first one, and all empty chains. False when it is in none.
  static bool RemoveChamferFromWithinChainArray(int chamferEntity, Chains& chains);
};

int ChamferTypeToKYMChamferType(QOR::ChamferType type);

}  // namespace VOVERAD019
