// Whether a wrap cut is one, and whether what lies on it holds.

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/AlternateFaces.h"
#include "sheetmetal/WrapCut.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

// What the host reads of a cut that is none.
constexpr QOR::InvalidityType kNoFault{0}, kNoThicknessFace{18}, kNotOnTwoPlates{19}, kNoConnector{20},
    kOtherAxisType{21}, kNoPartners{22}, kFaceWithoutPartner{23}, kPartnerNoFace{24}, kPartnersApart{25};

bool SenseOf(int face) {
  bool sense = true;
  BXUtils().TopolGetOrientedGeometry(face, sense);
  return sense;
}

bool HasInsidePlusOffsetAxis(QOR::Version version, int connector) {
  return KYMUtils::AskJointAxisType(version, connector) == KYM::JointAxis::InsidePlusOffset;
}

}  // namespace

QOR::ResultType WrapCut::CheckReferencesForInvalidities(Interaction& interaction, const References& references) {
  return FindFault(interaction, references).first;
}

// The order matters: CheckCutFaceReferences turns away null references, which FindBendPartners
// then reads without looking. After that FindDiscontinuity compares the partners in the flat. The
// first step that fails decides the answer.
WrapCut::Fault WrapCut::FindFault(Interaction& interaction, const References& references) {
  const Fault fault = CheckCutFaceReferences(interaction, references);
  if (fault.first) return fault;
  std::map<int, std::vector<int>> partners;
  const QOR::ResultType result = FindBendPartners(interaction, references, partners);
  return result ? Fault{result, kNoFault} : FindDiscontinuity(interaction, partners);
}

// Adds to what the count and the lists already hold and does not reset them. False can come with
// nothing added: a bend without a feature gives kHasNoBendFeature together with kNoFault, so only
// the returned value tells of it.
bool WrapCut::IsSatisfied(Interaction* interaction, int* count, std::vector<int>* entities,
                          std::vector<QOR::InvalidityType>* types) const {
  const Fault fault = FindFault(*interaction, cutFaces_);
  if (fault.second) {
    if (count) ++*count;
    if (entities) entities->push_back(GetTag());
    if (types) types->push_back(fault.second);
  }
  return fault.first == QOR::ResultTypeSuccess;
}

// Thickness faces of two plates, and a joint that knows its axis.
WrapCut::Fault WrapCut::CheckCutFaceReferences(Interaction& interaction, const References& references) {
  std::set<int> plates;
  for (const Reference* const reference : references) {
    // A null reference goes through the face test as tag 0 instead of being read.
    const int face = reference ? reference->GetEntityTag() : 0;
    if (!BXUtils().EntityIsFace(face) || !interaction.Model()->FaceIsThicknessFace(face)) {
      return {QOR::ResultTypeNotFound, kNoThicknessFace};
    }
    // Faces of one plate collapse into one entry: faces on plates 5, 5 and 8 give two plates and
    // pass, while an empty list gives none and fails as kNotOnTwoPlates.
    plates.insert(interaction.Model()->FaceGetPlate(face));
  }
  if (plates.size() != 2) return {QOR::ResultTypeNotFound, kNotOnTwoPlates};
  const QOR::Version version = interaction.GetInterfaceVersion();
  int connector = 0;
  if (!KYMUtils::FindJointBetweenPlates(version, *plates.begin(), *plates.rbegin(), &connector)) {
    return {QOR::ResultTypeNotFound, kNoConnector};
  }
  if (!HasInsidePlusOffsetAxis(version, connector)) return {QOR::ResultTypeNotFound, kOtherAxisType};
  return {};
}

QOR::ResultType WrapCut::CheckNeutralFactorSetOnAllConnectors() const {
  std::vector<int> connectors;
  GetConnectors(connectors);
  QOR::ResultType result = QOR::ResultTypeSuccess;
  for (const int connector : connectors) {
    // The first failure stays: once the result is set, later connectors are not asked and cannot
    // overwrite it. Without connectors the answer is success.
    if (!result) GetInteraction()->ConnectorGetNeutralFactor(connector, result);
  }
  return result;
}

QOR::ResultType WrapCut::CheckConnectorAxisTypes() const {
  std::vector<int> connectors;
  GetConnectors(connectors);
  const bool isEach = std::ranges::all_of(connectors, [this](int connector) {
    return HasInsidePlusOffsetAxis(GetInteraction()->GetInterfaceVersion(), connector);
  });
  return isEach ? QOR::ResultTypeSuccess : QOR::ResultTypeNotFound;
}

// Two faces are partners when one face of the bend leads from one to the other. A face on the bend without a partner
// gets an empty list.
QOR::ResultType WrapCut::GetBendPartnerFaceMappings(std::map<int, std::vector<int>>& partners) const {
  return FindBendPartners(*GetInteraction(), cutFaces_, partners);
}

// Takes the pairs that each bend feature reports, keeps those in which both are cut faces, and
// enters each under both of its faces. The map is not cleared, so several cuts can fill the same
// one.
QOR::ResultType WrapCut::FindBendPartners(Interaction& interaction, const References& references,
                                          std::map<int, std::vector<int>>& partners) {
  QOR::ResultType result = QOR::ResultTypeSuccess;
  std::set<int> cutFaces;
  for (const Reference* const reference : references) cutFaces.insert(reference->GetEntityTag());
  for (const int connector : FindConnectors(interaction, references)) {
    const int feature = interaction.Model()->DetermineCPFForConnector(connector);
    // Nothing resets the result, so one bend without a feature marks the whole answer, yet the
    // partners of the other bends are still added.
    if (!feature) {
      result = kHasNoBendFeature;
      continue;
    }
    std::map<std::pair<int, int>, std::size_t> between;  // the longest way from one to the other
    for (const std::vector<int>& faces : KYMUtils::GetBendPartnerFaceMappings(
             interaction.GetInterfaceVersion(), feature, *interaction.GetFeatureMultipleBodyParameters(connector))) {
      // The smaller tag comes first in the key, so both directions share one entry. The first two
      // faces of a list are the ends and the rest count as the way: {12, 40, 77} gives 1, and {40,
      // 12, 77, 78} raises that entry to 2. A list needs at least two faces, or the unsigned
      // subtraction would wrap.
      std::size_t& longest = between[std::minmax(faces[0], faces[1])];
      longest = std::max(longest, faces.size() - 2);
    }
    const auto add = [&partners](int face, int partner, bool isPartner) {
      // The lookup creates the entry even when isPartner is false. That empty list is what
      // FindDiscontinuity reports as kFaceWithoutPartner.
      std::vector<int>& known = partners[face];
      if (isPartner && !std::ranges::count(known, partner)) known.push_back(partner);
    };
    for (const auto& [pair, count] : between) {
      const auto& [face, other] = pair;
      if (!cutFaces.contains(face) || !cutFaces.contains(other)) continue;
      // As the count is the longest way, a pair with ways of one face and of two faces has 2 here
      // and is not taken for partners.
      const bool arePartners =
          count == 1 && interaction.Model()->FaceGetPlate(face) != interaction.Model()->FaceGetPlate(other);
      add(face, other, arePartners);
      add(other, face, arePartners);
    }
  }
  return result;
}

QOR::ResultType WrapCut::CheckIsContinuousAcrossBend(Interaction& interaction,
                                                     const std::map<int, std::vector<int>>& bendPartners) {
  return FindDiscontinuity(interaction, bendPartners).first;
}

WrapCut::Fault WrapCut::FindDiscontinuity(Interaction& interaction,
                                          const std::map<int, std::vector<int>>& bendPartners) {
  if (bendPartners.empty()) return {QOR::ResultTypeNotContinuous, kNoPartners};
  // The lists are all looked at before geometry is compared, so a face without a partner is
  // reported ahead of partners that lie apart.
  for (const auto& [face, partners] : bendPartners) {
    if (partners.empty()) return {QOR::ResultTypeNotContinuous, kFaceWithoutPartner};
  }
  std::set<std::pair<int, int>> matched;
  for (const auto& [known, partners] : bendPartners) {
    const int face = GetAlternateOrSame(known);
    for (const int knownPartner : partners) {
      const int partner = GetAlternateOrSame(knownPartner);
      // FindBendPartners enters a pair twice, as 12 with 40 and as 40 with 12. The sorted pair
      // lets the second be skipped.
      if (!matched.insert(std::minmax(face, partner)).second) continue;
      if (!BXUtils().EntityIsFace(face) || !BXUtils().EntityIsFace(partner))
        return {QOR::ResultTypeNotContinuous, kPartnerNoFace};
      QOR::ResultType result = QOR::ResultTypeSuccess;
      if (WrapCutRelationBetweenFacesIsSatisfied(interaction, face, partner, QOR::RelationTypeCoincident, &result)) {
        continue;
      }
      // A failure code from the unfolding goes out unchanged. If the result is still success, the
      // faces were compared and differ, or the axis of the bend was not found, which sets no code.
      return result ? Fault{result, kNoFault} : Fault{QOR::ResultTypeNotContinuous, kPartnersApart};
    }
  }
  return {};
}

// What lies on the cut.

bool WrapCut::CheckWrapCutRelationsSatisfied() const {
  Interaction& interaction = *GetInteraction();
  // A relation between two cut faces is a user of both; the set keeps it from being checked twice.
  std::set<Object*, TaggedEntityPtrLessThan> users;
  for (const Reference* const face : cutFaces_) {
    users.insert(face->GetUsingObjects().begin(), face->GetUsingObjects().end());
  }
  const auto areRelated = [&](int face, int other, QOR::RelationType type) {
    return interaction.Model()->FaceIsThicknessFace(face) && interaction.Model()->FaceIsThicknessFace(other) &&
           WrapCutRelationBetweenFacesIsSatisfied(interaction, face, other, type);
  };
  return std::ranges::all_of(users, [&](Object* user) {
    if (const auto* const relation = dynamic_cast<Relation*>(user)) {
      const auto& references = relation->GetReferences();
      // These pass because they give no pair to compare. Three or more references, in contrast,
      // fail in the next statement.
      if (!relation->IsWrapCutRelation() || relation->GetIsDangling() || references.size() < 2) return true;
      return references.size() == 2 &&
             areRelated(GetAlternateOrSame(references[0]->GetEntityTag()),
                        GetAlternateOrSame(references[1]->GetEntityTag()), relation->GetRelationType());
    }
    const auto* const equivalenceClass = dynamic_cast<EquivalenceClass*>(user);
    return !equivalenceClass || !equivalenceClass->IsWrapCutClass() ||
           AreMembersIdentical(interaction, *equivalenceClass);
  });
}

// Members that no joint connects have nothing to agree on.
bool WrapCut::AreMembersIdentical(Interaction& interaction, const EquivalenceClass& equivalenceClass) {
  if (equivalenceClass.GetClassType() != QOR::EquivalenceClassTypeIdentical) return false;
  std::vector<int> faces;
  for (const RefDefPair& member : equivalenceClass.GetAllReferences()) {
    const int face = GetAlternateOrSame(member.entity);
    // Members that are no thickness faces drop out here. With fewer than two left there is no
    // pair, and the class holds.
    if (interaction.Model()->FaceIsThicknessFace(face)) faces.push_back(face);
  }
  const auto areJoined = [&interaction](int face, int other) {
    const int plate = interaction.Model()->FaceGetPlate(face), otherPlate = interaction.Model()->FaceGetPlate(other);
    return plate == otherPlate ||
           KYMUtils::FindJointBetweenPlates(interaction.GetInterfaceVersion(), plate, otherPlate);
  };
  for (std::size_t i = 0; i < faces.size(); ++i) {
    for (std::size_t j = i + 1; j < faces.size(); ++j) {
      if (areJoined(faces[i], faces[j]) &&
          !WrapCutRelationBetweenFacesIsSatisfied(interaction, faces[i], faces[j], QOR::RelationTypeCoincident)) {
        return false;
      }
    }
  }
  return true;
}

// Carries the first face into the flat of the other's plate and compares them there; the second
// face stays where it is. False also covers a transform that could not be found, for which the
// result, where given, may hold the reason.
bool WrapCut::WrapCutRelationBetweenFacesIsSatisfied(Interaction& interaction, int face, int other,
                                                     QOR::RelationType type, QOR::ResultType* result) {
  Xform transform;
  QOR::ResultType ignored = QOR::ResultTypeSuccess;
  if (!FacesGetTransformBetweenPlateSpace(&interaction, face, other, transform, result ? *result : ignored)) {
    return false;
  }
  const GeometryData first = GeometryData({face, nullptr}).Transform(transform);
  const GeometryData second({other, nullptr});
  switch (type) {
    case QOR::RelationTypeCoincident:
      // Identical geometry does not tell which way a face looks, so two faces on one plane with
      // opposite senses are not coincident.
      return GeometryData::AreGeometriesIdentical(first, second) && SenseOf(face) == SenseOf(other);
    case QOR::RelationTypeConcentric:
      return AreLinesCoincident(first.GetPosition(), first.GetDirection(), second.GetPosition(), second.GetDirection());
    case QOR::RelationTypeParallel:
      return AreDirsParallel(first.GetDirection(), second.GetDirection());
    case QOR::RelationTypePerpendicular:
      return AreDirsPerpendicular(first.GetDirection(), second.GetDirection());
    // A wrap cut relation of another type therefore makes CheckWrapCutRelationsSatisfied answer
    // false.
    default:
      return false;
  }
}

}  // namespace VOVERAD019
