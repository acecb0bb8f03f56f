/*
 * Converts a chamfer between the host's records, the toolkit's descriptions and its own fields,
 * and edits chamfers singly and in chains. The two converting constructors bring data in, while
 * PopulateChamferData and GetKYMChamferData send it out. Sizes go with the first two sides, so
 * both ordering methods move sides through SwapUnders, which moves the sizes along. Merge joins
 * the sides of two chamfers, and the static methods at the end work on whole chains.
 */
#include "features/chamfers/ChamferDataUnit.h"

#include <algorithm>
#include <numeric>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/StringHelpers.h"
#include "geometry/Tolerances.h"
#include "host/Features.h"
#include "interaction/base/HostArrays.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// Not the reverse of OrientationFromKYM: Other goes out as InFront, though Either comes in as
// Other. A value outside the three known ones goes out as Either.
int ToKYM(QOR::ChamferOrientationType type) {
  if (type == QOR::ChamferOrientationTypeSecond) return KYM::BlendSide::Behind;
  const bool isKnown = type == QOR::ChamferOrientationTypeFirst || type == QOR::ChamferOrientationTypeOther;
  return isKnown ? KYM::BlendSide::InFront : KYM::BlendSide::Either;
}

std::optional<QOR::ChamferOrientationType> OrientationFromKYM(int side) {
  if (side == KYM::BlendSide::InFront) return QOR::ChamferOrientationTypeFirst;
  if (side == KYM::BlendSide::Behind) return QOR::ChamferOrientationTypeSecond;
  if (side == KYM::BlendSide::Either) return QOR::ChamferOrientationTypeOther;
  return std::nullopt;
}

// The set drops duplicates and leaves the result ascending, so {5, 2} and {2, 9} give {2, 5, 9}.
std::vector<int> Union(const std::vector<int>& a, const std::vector<int>& b) {
  std::set<int> all(a.begin(), a.end());
  all.insert(b.begin(), b.end());
  return {all.begin(), all.end()};
}

// Sizes may be named from either side.
bool HaveSameSizes(const std::vector<double>& a, const std::vector<double>& b) {
  if (a.size() < 2 || b.size() < 2) return false;
  return (IsEqualLinear(a[0], b[0]) && IsEqualLinear(a[1], b[1])) || IsEqualLinear(a[0], b[1]) ||
         IsEqualLinear(a[1], b[0]);
}

// Callers take front() of the sides, so every side has to be non-empty, not just the first two.
bool HasTwoSides(const ChamferDataUnit::Unders& unders) {
  return unders.size() >= 2 && std::ranges::none_of(unders, &std::vector<int>::empty);
}

double AreaOf(int face, std::map<int, double>& areas) {
  // try_emplace tells whether the entry is new, so a face is measured once for each map and later
  // calls read the stored area.
  const auto [place, isNew] = areas.try_emplace(face, 0.0);
  if (isNew) BXUtils().EntityGetMassProperty(face, place->second, 1.0);
  return place->second;
}

}  // namespace

// Takes the five fields of the host's record. How the chamfer was found, its label and its offset
// partner keep their defaults, so they do not survive a trip through these records.
ChamferDataUnit::ChamferDataUnit(const QOR::ChamferData& data)
    : chamferEntity(data.GetChamferFace()),
      unders(FromHost(data.GetUnders())),
      orientations(FromHost(data.GetOrientations())),
      chamferType(data.GetChamferType()),
      params(FromHost(data.GetParams())) {}

ChamferDataUnit::ChamferDataUnit(int entity, const ChamferDescription& data)
    : chamferEntity(entity), unders(data.unders), params(data.parameters) {
  // Finds the host's type by converting each candidate and comparing. Vertex has no case of its
  // own in that conversion and becomes None, so a description with None comes back as Vertex.
  // Without a match the default, FaceOffset, stays.
  for (const QOR::ChamferType type :
       {QOR::ChamferTypeFaceOffset, QOR::ChamferTypeEdgeOffset, QOR::ChamferTypeEdgeAngle, QOR::ChamferTypeVertex}) {
    if (ChamferTypeToKYMChamferType(type) == data.parameterType) chamferType = type;
  }
  for (const int side : data.orientations) {
    if (const auto orientation = OrientationFromKYM(side)) orientations.push_back(*orientation);
  }
}

bool ChamferDataUnit::operator==(const ChamferDataUnit& other) const {
  // Sizes compare exactly here, without the linear tolerance that Merge uses, and the order of
  // sides and of the faces in them counts.
  return chamferEntity == other.chamferEntity && chamferType == other.chamferType &&
         orientations == other.orientations && params == other.params && unders == other.unders;
}

std::string ChamferDataUnit::ToString() const {
  BXUtils kernel;
  std::string text, part;
  const auto number = [&](int entity) { return static_cast<unsigned>(kernel.EntityGetIdentifier(entity)); };
  text = FormatString(part, "Chamfer E(%u)[%u]", static_cast<unsigned>(chamferEntity), number(chamferEntity));
  if (params.size() == 2) text += FormatString(part, " Params{%0.3f,%0.3f}", params[0], params[1]);
  if (!HasTwoSides(unders) || unders.size() > 3) return text;
  text += " Unders [";
  for (const std::vector<int>& side : unders) {
    const char* const format = &side == &unders.front() ? "(%u)%u" : ", (%u)%u";
    text += FormatString(part, format, static_cast<unsigned>(side.front()), number(side.front()));
  }
  return text + "]";
}

std::vector<int> ChamferDataUnit::GetFlatUnders() const { return KYMUtils::FlattenLists(unders); }

void ChamferDataUnit::SetSingleEntityUnders(const std::vector<int>& entities) {
  unders.clear();
  for (const int entity : entities) unders.push_back({entity});
}

double ChamferDataUnit::GetParamsSum() const { return std::accumulate(params.begin(), params.end(), 0.0); }

bool ChamferDataUnit::IsEqualDistanceChamfer() const {
  // Two sizes of zero do not count. Testing the first for zero is enough, because the second has
  // to equal it.
  return unders.size() == 2 && params.size() == 2 && !IsZeroLinear(params[0]) && IsEqualLinear(params[0], params[1]);
}

bool ChamferDataUnit::Merge(const ChamferDataUnit& other) {
  if (entityType != other.entityType || chamferType != other.chamferType || orientations != other.orientations ||
      !HasTwoSides(unders) || !HasTwoSides(other.unders) || !HaveSameSizes(params, other.params)) {
    return false;
  }
  BXUtils kernel;
  for (std::size_t i = 0; i < unders.size(); ++i) {
    for (std::size_t j = 0; j < other.unders.size(); ++j) {
      if (!kernel.EntitiesAreCoincident(other.unders[j].front(), unders[i].front())) continue;
      // The first pair of sides whose front entities coincide fixes how the sides correspond. If
      // side 0 here matches side 1 there, side 0 takes in their side 1, and side 1 takes in their
      // side 0. The sizes of this chamfer stay as they are.
      const std::size_t across = i == 0 ? 1 : 0, acrossOther = j == 0 ? 1 : 0;
      unders[i] = Union(unders[i], other.unders[j]);
      unders[across] = Union(unders[across], other.unders[acrossOther]);
      return true;
    }
  }
  return false;
}

void ChamferDataUnit::SwapUnders(std::size_t i, std::size_t j, std::vector<double>& values) {
  if (i == j || std::max(i, j) >= unders.size() || values.size() != unders.size()) return;
  std::swap(unders[i], unders[j]);
  std::swap(values[i], values[j]);
  // Only a swap of the first two sides moves sizes. Swapping sides 0 and 2 of a corner leaves
  // params alone.
  if (std::max(i, j) < 2 && params.size() > 1) std::swap(params[i], params[j]);
}

void ChamferDataUnit::OrderUndersByArea(std::map<int, double>& faceAreas) {
  std::vector<double> areas;
  for (const std::vector<int>& side : unders) {
    double& area = areas.emplace_back(0);
    for (const int face : side) area += AreaOf(face, faceAreas);
  }
  // A selection sort, largest first: areas {2, 9, 5} become {9, 2, 5} and then {9, 5, 2}, with the
  // sides moved along. Areas that are equal within tolerance are not swapped, so tiny numeric
  // differences do not change the order.
  for (std::size_t i = 0; i + 1 < areas.size(); ++i) {
    const std::size_t largest = std::max_element(areas.begin() + i, areas.end()) - areas.begin();
    if (!IsEqualLinear(areas[i], areas[largest])) SwapUnders(i, largest, areas);
  }
}

void ChamferDataUnit::OrderEdgeUnders() {
  // Works on two sides of one straight edge each. In other cases, or when a length cannot be had,
  // the order stays as it is.
  if (unders.size() != 2 || unders[0].size() != 1 || unders[1].size() != 1) return;
  BXUtils kernel;
  double lengths[2];
  for (int i = 0; i < 2; ++i) {
    const int edge = unders[i].front();
    if (kernel.EntityGetClass(edge) != EntityClass::Edge ||
        kernel.EntityGetGeometryDefinition(edge) != EntityClass::Line ||
        !kernel.LinearEdgeGetLength(edge, lengths[i])) {
      return;
    }
  }
  // Lengths 3 and 7 are swapped. For equal lengths the edge with the higher identifier goes first,
  // so the result does not depend on the order at entry.
  const bool isSecondFirst = IsEqualLinear(lengths[0], lengths[1]) ? kernel.EntityGetIdentifier(unders[0].front()) <
                                                                         kernel.EntityGetIdentifier(unders[1].front())
                                                                   : lengths[1] > lengths[0];
  // SwapUnders does nothing unless it gets one value for each side; these two only meet that
  // condition.
  std::vector<double> none(2);
  if (isSecondFirst) SwapUnders(0, 1, none);
}

void ChamferDataUnit::CreateTemporaryChamferLabelData(Interaction& interaction) {
  labelData = TemporaryChamferLabelData::CreateFromChamferDataUnit(interaction, *this);
}

bool ChamferDataUnit::MapToSweptFacesIfEntitiesAreProfileEdges(const UpdateManager& updateManager) {
  bool areAllMapped = updateManager.MapToSweptFaceIfEntityIsProfileEdge(chamferEntity);
  for (std::vector<int>& side : unders) {
    // The &= does not short-circuit, so each under is still tried after another one could not be
    // mapped.
    for (int& under : side) areAllMapped &= updateManager.MapToSweptFaceIfEntityIsProfileEdge(under);
  }
  if (offsetPartnerEntity && updateManager.MapToSweptFaceIfEntityIsProfileEdge(offsetPartnerEntity)) {
    areAllMapped = true;  // the unders may then be faces of the partner
  }
  for (ChamferDataUnit& partner : offsetPartner) partner.MapToSweptFacesIfEntitiesAreProfileEdges(updateManager);
  // The label follows only when the chamfer counts as mapped. What the partner's own mapping
  // returned plays no part in this.
  if (areAllMapped && labelData) labelData->MapToSweptFacesIfEntitiesAreProfileEdges(updateManager);
  return areAllMapped;
}

// The toolkit's words.

int ChamferTypeToKYMChamferType(QOR::ChamferType type) {
  switch (type) {
    case QOR::ChamferTypeFaceOffset:
      return KYM::BlendParameters::FaceOffsets;
    case QOR::ChamferTypeEdgeOffset:
      return KYM::BlendParameters::EdgeOffsets;
    case QOR::ChamferTypeEdgeAngle:
      return KYM::BlendParameters::EdgeOffsetAndAngle;
    default:
      return KYM::BlendParameters::None;
  }
}

int ChamferDataUnit::GetKYMChamferType() const { return ChamferTypeToKYMChamferType(chamferType); }

std::vector<int> ChamferDataUnit::GetKYMOrientations() const {
  std::vector<int> sides;
  for (const QOR::ChamferOrientationType orientation : orientations) sides.push_back(ToKYM(orientation));
  return sides;
}

ChamferDescription ChamferDataUnit::GetKYMChamferData() const {
  return {unders, GetKYMOrientations(), GetKYMChamferType(), params};
}

// The host's records.

void ChamferDataUnit::PopulateChamferData(QOR::ChamferData& data) const {
  QOR::TagGroups sides;
  ToHost(unders, &sides);
  data.SetChamferFace(chamferEntity);
  data.SetUnders(sides);
  data.SetParams(ToHost(params));
  data.SetOrientations(ToHost(orientations));
  data.SetChamferType(chamferType);
}

std::vector<ChamferDataUnit> ChamferDataUnit::ChamferDataArrayToChamferDataUnitArray(
    const QOR::Array<QOR::ChamferData>& chain) {
  return {chain.begin(), chain.end()};
}

ChamferDataUnit::Chains ChamferDataUnit::ChamferDataArrayArrayToChamferDataUnitArrayArray(
    const QOR::Array<QOR::Array<QOR::ChamferData>>& chains) {
  Chains converted;
  for (const QOR::Array<QOR::ChamferData>& chain : chains)
    converted.push_back(ChamferDataArrayToChamferDataUnitArray(chain));
  return converted;
}

void ChamferDataUnit::PopulateChamferDataArrayArray(const Chains& chains,
                                                    QOR::Array<QOR::Array<QOR::ChamferData>>& output) {
  // Earlier contents are dropped. Empty chains are written too, so positions in output match those
  // in chains.
  output.RemoveAll();
  for (const std::vector<ChamferDataUnit>& chain : chains) {
    QOR::Array<QOR::ChamferData> chamfers;
    for (const ChamferDataUnit& chamfer : chain) {
      QOR::ChamferData data;
      chamfer.PopulateChamferData(data);
      chamfers.Add(data);
    }
    output.Add(chamfers);
  }
}

// Chains.

std::vector<int> ChamferDataUnit::GetChamferEntitiesOfChains(const Chains& chains) {
  std::vector<int> entities;
  for (const std::vector<ChamferDataUnit>& chain : chains) {
    for (const ChamferDataUnit& chamfer : chain) entities.push_back(chamfer.chamferEntity);
  }
  return entities;
}

// The parameter others is a copy, because a chain that is taken over gets cleared in it. That
// marks it as used, and the non-empty ones left are appended at the end.
ChamferDataUnit::Chains ChamferDataUnit::MergeChamferChainArrays(const Chains& chains, Chains others) {
  Chains merged;
  for (const std::vector<ChamferDataUnit>& chain : chains) {
    std::vector<ChamferDataUnit>& whole = merged.emplace_back();
    // The chain's own chamfers are all known from the start, so none of them is added early from
    // another chain. Chain {1, 2, 3} with {2, 5, 3} gives {1, 2, 5, 3}: new ones follow the
    // chamfer that both share.
    std::set<int> known;
    for (const ChamferDataUnit& chamfer : chain) known.insert(chamfer.chamferEntity);
    for (const ChamferDataUnit& chamfer : chain) {
      whole.push_back(chamfer);
      for (std::vector<ChamferDataUnit>& other : others) {
        if (std::ranges::find(other, chamfer.chamferEntity, &ChamferDataUnit::chamferEntity) == other.end()) continue;
        for (const ChamferDataUnit& added : other) {
          if (known.insert(added.chamferEntity).second) whole.push_back(added);
        }
        other.clear();
      }
    }
  }
  std::ranges::copy_if(others, std::back_inserter(merged), [](const auto& other) { return !other.empty(); });
  return merged;
}

bool ChamferDataUnit::RemoveChamferFromWithinChainArray(int chamferEntity, Chains& chains) {
  const auto removeFrom = [&](std::vector<ChamferDataUnit>& chain) {
    const auto found = std::ranges::find(chain, chamferEntity, &ChamferDataUnit::chamferEntity);
    if (found == chain.end()) return false;
    chain.erase(found);
    return true;
  };
  // any_of stops at the first chain that held the chamfer, so another occurrence further on stays.
  const bool isRemoved = std::ranges::any_of(chains, removeFrom);
  std::erase_if(chains, [](const auto& chain) { return chain.empty(); });
  return isRemoved;
}

}  // namespace VOVERAD019
