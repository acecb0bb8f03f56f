#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMBodyCompareData.h"
#include "adaptors/toolkit/ToolkitCall.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "geometry/Tolerances.h"

// Whether two bodies are one model to the toolkit as well.
namespace VOVERAD019 {

namespace {

using Data = KYMBodyCompareData;

// Collecting.

int IdentifierOf(KernelTag entity) { return BXUtils().EntityGetIdentifier(entity); }

void Collect(QOR::Version version, const KernelTags& plates, const KernelTags& joints, Data& data) {
  for (const KernelTag plate : plates) {
    KernelTags first;
    KernelTags second;
    KYMUtils::AskPlateLayerFacesBySide(version, plate, &first, &second);
    const KernelTags borders = KYMUtils::AskPlateBorderFaces(version, plate);
    data.plates.insert({KYMUtils::AskPlateIdentifier(version, plate), {Count(first), Count(second), Count(borders)}});
  }
  for (const KernelTag joint : joints) {
    data.joints.insert({KYMUtils::AskJointIdentifier(version, joint),
                        {KYMUtils::AskJointRadius(version, joint), KYMUtils::AskJointAxisType(version, joint)}});
  }
}

Data::Feature Describe(QOR::Version version, KernelTag feature, FeatureMultipleBodyParameters& parameters) {
  Data::Feature description{.identifier = KYMUtils::AskFeatureIdentifier(feature),
                            .type = KYMUtils::AskFeatureType(version, feature)};
  KYMUtils::AskFeatureCanonicalCounts(version, feature, parameters, description.canonicalTopols,
                                      description.canonicalUnders);
  KernelTags topols;
  KernelTags unders;
  KernelTags offending;
  std::vector<int> labels;
  std::vector<int> roles;
  std::vector<int> underLabels;
  KYMUtils::AskFeatureTopolsWithRoles(version, feature, parameters, &topols, &labels, &roles);
  for (std::size_t i = 0; i < topols.size(); ++i) description.labelsAndRoles.emplace(labels[i], roles[i]);
  KYMUtils::AskFeatureUnders(feature, parameters, unders, &underLabels);
  description.underLabels.insert(underLabels.begin(), underLabels.end());
  description.isPristine = KYMUtils::IsFeaturePristine(feature, parameters, &offending);
  description.offendingTopols = Count(offending);
  description.isComplete = KYMUtils::IsFeatureComplete(feature, parameters);
  return description;
}

void Collect(const KYMIdentifyBlendsResults& results, Data& data) {
  for (int i = 0; i < results.GetNumberOfBlendGroups(); ++i) {
    for (const KernelTag face : results.GetBlendGroup(i)) {
      const KYM_blend_data_s& blend = *results.GetFaceBlendData(face);
      Data::Blend description{.underSets = blend.underCount, .crossSection = blend.crossSection};
      for (int side = 0; side < blend.underCount; ++side) {
        const BX_ENTITY_array_s& set = blend.unders[side];
        std::transform(set.array, set.array + set.count, std::inserter(description.unders, description.unders.end()),
                       IdentifierOf);
      }
      description.parameters.assign(blend.parameters, blend.parameters + blend.parameterCount);
      data.blends.emplace(IdentifierOf(face), std::move(description));
    }
  }
}

// Comparing. Sizes of lists must be the same, lengths equal within the tolerance.

bool AreEqual(const std::pair<const int, Data::Joint>& a, const std::pair<const int, Data::Joint>& b) {
  return a.first == b.first && IsEqualLinear(a.second.radius, b.second.radius) &&
         a.second.axisType == b.second.axisType;
}

// What two entries must have in common when they carry the same identifier, and when they do not.
bool MatchInShape(const Data::Blend& a, const Data::Blend& b) {
  return a.underSets == b.underSets && a.crossSection == b.crossSection &&
         std::ranges::equal(a.parameters, b.parameters, IsEqualLinear);
}
bool MatchWhole(const Data::Blend& a, const Data::Blend& b) { return MatchInShape(a, b) && a.unders == b.unders; }

bool MatchInShape(const Data::FaceOffset& a, const Data::FaceOffset& b) {
  return a.firstFaces == b.firstFaces && a.secondFaces == b.secondFaces && IsEqualLinear(a.offset, b.offset) &&
         a.dominance == b.dominance && a.alignment == b.alignment;
}
bool MatchWhole(const Data::FaceOffset& a, const Data::FaceOffset& b) { return MatchInShape(a, b); }

bool MatchInShape(const Data::EdgeOffset& a, const Data::EdgeOffset& b) {
  return IsEqualLinear(a.offset, b.offset) && a.flag == b.flag;
}
bool MatchWhole(const Data::EdgeOffset& a, const Data::EdgeOffset& b) {
  return MatchInShape(a, b) && a.references == b.references;
}

// Pairs entries off, first those of one identifier, then the rest in any order: copies of a model may have given their
// faces new identifiers.
template <class Entry>
bool Match(std::multimap<int, Entry> ours, std::multimap<int, Entry> theirs) {
  if (ours.size() != theirs.size()) return false;
  const auto pairOff = [&](const auto& candidates, const auto& fit) {
    for (auto a = ours.begin(); a != ours.end();) {
      const auto [first, last] = candidates(a->first);
      const auto b = std::find_if(first, last, [&](const auto& candidate) { return fit(a->second, candidate.second); });
      if (b == last) {
        ++a;
        continue;
      }
      theirs.erase(b);
      a = ours.erase(a);
    }
  };
  pairOff([&](int identifier) { return theirs.equal_range(identifier); },
          [](const Entry& a, const Entry& b) { return MatchWhole(a, b); });
  pairOff([&](int) { return std::pair(theirs.begin(), theirs.end()); },
          [](const Entry& a, const Entry& b) { return MatchInShape(a, b); });
  return ours.empty();
}

}  // namespace

bool KYMUtils::CollectBodyCompareData(KYMBodyCompareData& data, QOR::Version version, const QORBody& body) {
  Parameters parameters({body}, version, 0, false, true);
  KernelTags joints;
  KernelTags features;
  KYMIdentifyBlendsResults blends;
  Result result = QOR::ResultTypeSuccess;
  const auto isAnswered = [&] { return result == QOR::ResultTypeSuccess; };
  const KernelTags plates = body.FindPlatesById(version, 0, &result);
  if (isAnswered()) joints = body.FindJointsById(version, 0, &result);
  if (!isAnswered() || !body.FindFeatures(0, parameters, features)) return false;
  body.IdentifyBlendsOnFaces(version, blends, &result);
  if (!isAnswered()) return false;
  Collect(version, plates, joints, data);
  for (const KernelTag feature : features) data.features.insert(Describe(version, feature, parameters));
  Collect(blends, data);

  for (const KernelTag face : body.GetFaces(version)) {
    const std::vector<KYMOffsetData> offsets = GetFaceOffsetData(version, face, &result);
    if (!isAnswered()) return false;
    for (const KYMOffsetData& o : offsets) {
      data.faceOffsets.insert(
          {IdentifierOf(face), {o.first.size(), o.second.size(), o.offset, o.dominance, o.alignment}});
    }
  }
  for (const std::vector<EdgeOffset>& ofFace : body.GetFaceEdgeOffsets(version)) {
    for (const EdgeOffset& o : ofFace) {
      data.edgeOffsets.insert({IdentifierOf(o.edge), {o.references.size(), o.offset, o.flag}});
    }
  }
  for (const KernelTags& group : body.GetCoincidentFaceGroups(version)) data.coincidentFaces.insert(group.size());
  return true;
}

bool KYMUtils::CompareBodyData(const KYMBodyCompareData& data, const KYMBodyCompareData& otherData) {
  return data.plates == otherData.plates && std::ranges::equal(data.joints, otherData.joints, AreEqual) &&
         data.features == otherData.features && Match(data.blends, otherData.blends) &&
         Match(data.faceOffsets, otherData.faceOffsets) && Match(data.edgeOffsets, otherData.edgeOffsets) &&
         data.coincidentFaces == otherData.coincidentFaces;
}

bool KYMUtils::CompareBodies(QOR::Version version, const QORBody& body, const QORBody& otherBody, bool writeDiagnostics,
                             const std::string* reportFile, double tolerance, bool compareCurves, bool exactCurves,
                             bool exactEdges, std::vector<std::pair<KernelTag, KernelTag>>* differences) {
  if (!BXUtils().DebugBodyCompare(version, body, otherBody, writeDiagnostics, reportFile, tolerance, compareCurves,
                                  exactCurves, exactEdges, differences)) {
    return false;
  }
  KYMBodyCompareData data;
  KYMBodyCompareData otherData;
  return CollectBodyCompareData(data, version, body) && CollectBodyCompareData(otherData, version, otherBody) &&
         CompareBodyData(data, otherData);
}

}  // namespace VOVERAD019
