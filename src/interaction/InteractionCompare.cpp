#include <algorithm>
#include <array>

#include "adaptors/CallJournal.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/FeatureProperties.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/ConfigureOptions.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/UnitAccessData.h"
#include "geometry/owned/CSysAttribData.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "interaction/TagManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/RelationFinder.h"
#include "relations/RelationshipFinder.h"
#include "sheetmetal/ConnectorProperties.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/ThreeDSketch.h"

namespace VOVERAD019 {
namespace {

constexpr int kWireBodyType = 5602;
constexpr const char* kKernelComparison = "BX_DEBUG_BODY_compare";

bool journalsKernelComparison = false;

// What the types of comparison mean. Types beyond the table compare objects only.
struct Scope {
  bool allObjects;  // else instances and parts
  bool bodies;
  bool sorts;  // pairs objects by what they are, not by their ids
  bool isStrict;
};
constexpr std::array<Scope, 8> kScopes = {{{true, true, false, false},
                                           {false, true, false, false},
                                           {true, false, false, false},
                                           {false, false, false, false},
                                           {true, true, true, false},
                                           {true, true, true, true},
                                           {true, true, false, true},
                                           {false, true, false, true}}};

Scope ScopeOf(QOR::InteractionCompareType type) {
  return type >= 0 && type < static_cast<int>(kScopes.size()) ? kScopes[type] : kScopes[2];
}

template <class T>
std::vector<T*> Sorted(std::vector<T*> objects, TaggedEntity::CompareMode mode) {
  std::ranges::stable_sort(objects, [mode](T* a, T* b) { return a->Compare(b, mode) < 0; });
  return objects;
}

std::vector<TaggedEntity*> ComparedObjects(const Interaction& interaction) {
  std::vector<TaggedEntity*> objects;
  for (const auto& [tag, object] : interaction.GetTagManager()->GetTaggedEntities()) {
    if (object->GetType() != QOR::ObjectTypeFoundRelationshipInformation) objects.push_back(object);
  }
  TaggedEntity::CompareClearObjectDifferenceMaps(objects);
  return objects;
}

bool CompareAllObjects(Interaction& mine, Interaction& theirs, TaggedEntity::CompareMode mode) {
  std::vector<TaggedEntity*> objects = ComparedObjects(mine);
  std::vector<TaggedEntity*> others = ComparedObjects(theirs);
  const bool areEqual =
      CompareObjectArraysAndReport(objects, others, mode) &&
      mine.GetSelectionManager().Compare(&theirs.GetSelectionManager(), true) &&
      CompareObjectsAndReport(mine.GetCallbackCreatedObjects(), theirs.GetCallbackCreatedObjects(), mode) &&
      mine.GetRelationFinder().Compare(&theirs.GetRelationFinder(), mode) &&
      mine.GetRelationshipFinder().Compare(&theirs.GetRelationshipFinder(), mode) &&
      mine.GetNonPersistentObjectManager().Compare(theirs.GetNonPersistentObjectManager(), mode) &&
      mine.GetGeometricFindOptions()->Compare(theirs.GetGeometricFindOptions(), mode) &&
      mine.GetConfigureOptions()->Compare(theirs.GetConfigureOptions(), mode);
  ComparedObjects(mine);
  ComparedObjects(theirs);
  return areEqual;
}

// Reports the first pair that differs.
template <class T, class AreEqual>
bool ComparePairs(const std::vector<T*>& objects, const std::vector<T*>& others, TaggedEntity::CompareMode mode,
                  const char* countText, const char* pairText, AreEqual areEqual) {
  if (objects.size() != others.size()) {
    ReportObjectDifference(nullptr, nullptr, countText);
    return false;
  }
  const std::vector<T*> mine = Sorted(objects, mode);
  const std::vector<T*> theirs = Sorted(others, mode);
  const auto [a, b] = std::ranges::mismatch(mine, theirs, areEqual);
  if (a == mine.end()) return true;
  ReportObjectDifference(*a, *b, pairText);
  return false;
}

bool CompareInstancesAndParts(const Interaction& mine, const Interaction& theirs, TaggedEntity::CompareMode mode) {
  return ComparePairs(mine.GetInstances(), theirs.GetInstances(), mode, "Instance count differs",
                      "Instance transform differs",
                      [](const Instance* a, const Instance* b) { return a->GetXform().IsEqualTo(b->GetXform()); }) &&
         ComparePairs(mine.GetParts(), theirs.GetParts(), mode, "Part count differs", "Parts differ",
                      [mode](Part* a, Part* b) { return a->Compare(b, mode) == 0; });
}

using KnownBodies = std::vector<std::pair<TaggedEntity*, QORBody>>;

template <class Drawing>
void FindWireBodiesOutsideParts(const std::vector<Drawing*>& drawings, KnownBodies& known, std::set<int>& tags) {
  for (Drawing* const drawing : drawings) {
    if (drawing->GetPart()) continue;
    for (const QORBody& body : drawing->GetWireBodies()) {
      if (tags.insert(body.tag()).second) known.emplace_back(drawing, body);
    }
  }
}

void FindInstanceAndWireBodiesOutsideParts(const Interaction& interaction, KnownBodies& known, std::set<int>& tags) {
  for (Instance* const instance : interaction.GetInstances()) {
    const QORPart& part = instance->GetQORPart();
    if (part.GetPart() || part.GetParentBodies().size() != 1) continue;
    known.emplace_back(instance, part.GetParentBodies().front());
    tags.insert(part.GetParentBodies().front().tag());
  }
  FindWireBodiesOutsideParts(interaction.GetProfiles(), known, tags);
  FindWireBodiesOutsideParts(interaction.GetThreeDSketches(), known, tags);
}

// What a feature and its siblings on other bodies have in common.
struct SharedFeatureData {
  SharedFeatureData(Interaction& interaction, int feature)
      : isDormant(KYMUtils::IsFeatureDormant(feature)),
        type(KYMUtils::AskFeatureType(interaction.GetInterfaceVersion(), feature)) {
    if (type != KYM::FeatureType::Rigid) return;
    const FeatureProperties properties(interaction.GetFeaturePropertiesAttDefTag(), interaction.GetInterfaceVersion(),
                                       feature);
    flag = properties.GetFlag();
    value = properties.GetValue();
  }
  bool operator==(const SharedFeatureData&) const = default;

  bool isDormant;
  int type;
  bool flag = false;
  int value = 0;
};

bool CheckMultipleBodyFeature(int feature, Interaction& interaction) {
  std::vector<QORBody> bodies;
  if (!QORPart::FeatureGetBodiesInSameQORPart(&interaction, feature, bodies) || bodies.size() < 2) return true;
  FeatureMultipleBodyParameters& parameters = *interaction.GetFeatureMultipleBodyParameters(bodies.front());
  std::vector<int> siblings;
  if (!parameters.FindRPFSiblingFeatures(feature, siblings)) return false;
  if (siblings.size() < 2) return true;

  const QOR::Version version = parameters.GetVersion();
  int topols = -1, unders = -1;
  QOR::ResultType result = QOR::ResultTypeSuccess;
  KYMUtils::AskFeatureCanonicalCounts(version, feature, parameters, topols, unders, &result);
  const SharedFeatureData shared(interaction, feature);
  if (result) return false;
  if (shared.type == KYM::FeatureType::Rigid &&
      FeatureProperties(interaction.GetFeaturePropertiesAttDefTag(), version, feature).IsMultiBody() !=
          parameters.IsFeaturePropertiesValueSet(feature)) {
    return false;
  }
  return std::ranges::all_of(siblings, [&](int sibling) {
    if (sibling == feature) return true;
    int siblingTopols = -1, siblingUnders = -1;
    KYMUtils::AskFeatureCanonicalCount(version, sibling, siblingTopols, siblingUnders, &result);
    return !result && siblingTopols == topols && siblingUnders == unders &&
           SharedFeatureData(interaction, sibling) == shared;
  });
}

// Attributes of a kind that features and their partners must have both or neither.
struct AttributeTexts {
  const char* several;
  const char* missing;
  const char* different;
};

template <class AreEqual>
const char* CompareOnlyAttributes(BXUtils& kernel, int feature, int partner, int definition,
                                  const AttributeTexts& texts, AreEqual areEqual) {
  std::vector<int> mine, theirs;
  kernel.EntityGetAttribs(feature, definition, mine);
  kernel.EntityGetAttribs(partner, definition, theirs);
  if (mine.size() > 1 || theirs.size() > 1) return texts.several;
  if (mine.size() != theirs.size()) return texts.missing;
  return mine.empty() || areEqual(mine.front(), theirs.front()) ? nullptr : texts.different;
}

}  // namespace

bool Interaction::s_getJournalBX_DEBUG_BODY_compare() { return journalsKernelComparison; }
void Interaction::s_setJournalBX_DEBUG_BODY_compare(bool journal) { journalsKernelComparison = journal; }

bool Interaction::Compare(Interaction& other, QOR::InteractionCompareType type, QOR::ResultType* result,
                          double tolerance) {
  QOR::StaticData::ResetComparisonError();
  unitAccessData_->unmatchedEntityPairs.clear();
  other.unitAccessData_->unmatchedEntityPairs.clear();

  const Scope scope = ScopeOf(type);
  const auto mode = CompareMode(scope.sorts);
  const bool areObjectsEqual =
      scope.allObjects ? CompareAllObjects(*this, other, mode) : CompareInstancesAndParts(*this, other, mode);
  QOR::ResultType code = QOR::ResultTypeSuccess;
  if (scope.bodies && (areObjectsEqual || journalsKernelComparison)) {
    code = CompareBodies(other, type, areObjectsEqual, tolerance);
  }
  if (!areObjectsEqual) code = QOR::ResultTypeObjectsDiffer;
  if (result) *result = code;
  return code == QOR::ResultTypeSuccess;
}

QOR::ResultType Interaction::CompareBodies(Interaction& other, QOR::InteractionCompareType type, bool areObjectsEqual,
                                           double tolerance) {
  const Scope scope = ScopeOf(type);
  KnownBodies mine, theirs;
  std::vector<Reference*> virtualGeometries, otherVirtualGeometries;
  std::set<int> tags;
  FindInstanceAndWireBodiesOutsideParts(*this, mine, tags);
  FindInstanceAndWireBodiesOutsideParts(other, theirs, tags);
  FindReferencesOutsideParts(virtualGeometries, mine, tags);
  other.FindReferencesOutsideParts(otherVirtualGeometries, theirs, tags);
  if (areObjectsEqual && scope.allObjects && mine.size() != theirs.size()) {
    ReportObjectDifference(nullptr, nullptr, "Could not map bodies for comparison");
    return QOR::ResultTypeFailed;
  }

  std::map<QORBody, QORBody> pairs;
  if (!MapSeenBodiesForCompare(other, mine, theirs, pairs, scope.sorts, !scope.allObjects, areObjectsEqual)) {
    return QOR::ResultTypeBodiesDiffer;
  }
  if (!CompareBodiesAndKYMAttributes(other, pairs, tolerance, scope.isStrict, !scope.sorts)) {
    ReportObjectDifference(nullptr, nullptr, "CompareBodiesAndKYMAttributes failed");
    return QOR::ResultTypeBodiesDiffer;
  }
  if (!AreVirtualGeometriesEqual(virtualGeometries, otherVirtualGeometries, type)) {
    ReportObjectDifference(nullptr, nullptr, "Virtual geometry different");
    return QOR::ResultTypeBodiesDiffer;
  }
  return QOR::ResultTypeSuccess;
}

// Goes through all pairs, so that all differences are on record.
bool Interaction::CompareBodiesAndKYMAttributes(Interaction& other, const std::map<QORBody, QORBody>& pairs,
                                                double tolerance, bool isStrict, bool isUnsorted) {
  bool areEqual = true;
  std::vector<std::pair<int, int>> unmatched;
  const std::string reportFile = GetJournalFileName(kKernelComparison);
  for (const auto& [body, partner] : pairs) {
    std::string message;
    if (!KYMUtils::CompareBodies(GetInterfaceVersion(), body, partner, journalsKernelComparison, &reportFile, tolerance,
                                 isStrict, isUnsorted, !GetProfiles().empty(), &unmatched)) {
      ReportObjectDifference(nullptr, nullptr, "Body compare failed");
      areEqual = false;
    } else if (!CompareKYMAttributes(body, partner, message, other)) {
      ReportObjectDifference(nullptr, nullptr, ("Body compare failed - " + message).c_str());
      areEqual = false;
    } else if (body.GetType() != kWireBodyType) {
      std::vector<int> features;
      KYMUtils::FindFeaturesInPart(partner.tag(), 0, features, *GetFeatureMultipleBodyParameters(body));
      areEqual =
          std::ranges::all_of(features, [&other](int feature) { return CheckMultipleBodyFeature(feature, other); }) &&
          areEqual;
    }
  }
  for (const auto& [mine, theirs] : unmatched) {
    if (mine) unitAccessData_->unmatchedEntityPairs.emplace_back(mine, theirs);
    if (theirs) other.unitAccessData_->unmatchedEntityPairs.emplace_back(theirs, mine);
  }
  return areEqual;
}

bool Interaction::CompareKYMAttributes(const QORBody& body1, const QORBody& body2, std::string& message,
                                       Interaction& other) {
  const QOR::Version version = GetInterfaceVersion();
  const auto refuse = [&message](const char* text) {
    message = text;
    return false;
  };

  // Rigid features by identifier and size.
  std::vector<int> features, partners;
  FeatureMultipleBodyParameters parameters({body1}, version, GetFeaturePropertiesAttDefTag(), false, false);
  FeatureMultipleBodyParameters otherParameters({body2}, version, GetFeaturePropertiesAttDefTag(), false, false);
  body1.FindFeaturesOfType(version, 0, KYM::FeatureType::Rigid, parameters, features);
  body2.FindFeaturesOfType(version, 0, KYM::FeatureType::Rigid, otherParameters, partners);
  if (features.size() != partners.size()) return refuse("RPF counts differ");

  const auto keyOf = [version](int feature, FeatureMultipleBodyParameters& ofBody) {
    int topols = 0, unders = 0;
    KYMUtils::AskFeatureCanonicalCounts(version, feature, ofBody, topols, unders);
    return std::pair(KYMUtils::AskFeatureIdentifier(feature), topols);
  };
  std::map<std::pair<int, int>, int> partnerOf;
  for (const int partner : partners) partnerOf.emplace(keyOf(partner, otherParameters), partner);
  for (const int feature : features) {
    const auto partner = partnerOf.find(keyOf(feature, parameters));
    if (partner == partnerOf.end()) return refuse("RPF node ids do not match");

    const char* difference = CompareOnlyAttributes(
        *kernel_, feature, partner->second, GetCoordinateSystemAttDefTag(),
        {"RPF has more than one coordinate system attribute", "Missing RPF coordinate system attribute",
         "RPF coordinate systems differ"},
        [](int attribute, int otherAttribute) {
          CSysAttribData mine(attribute), theirs(otherAttribute);
          return mine.ReadAttributeData() && theirs.ReadAttributeData() && mine.CompareReadWriteData(theirs, true);
        });
    if (difference) return refuse(difference);
    difference =
        CompareOnlyAttributes(*kernel_, feature, partner->second, GetFeaturePropertiesAttDefTag(),
                              {"RPF has more than one feature properties attribute",
                               "Missing RPF feature properties attribute", "RPF feature properties differ"},
                              [&](int attribute, int otherAttribute) {
                                const auto read = [&](int from) {
                                  return FeatureProperties::FromAttrib(version, GetFeaturePropertiesAttDefTag(), from);
                                };
                                return read(attribute).IsEqual(read(otherAttribute), true);
                              });
    if (difference) return refuse(difference);
  }

  const auto jointsOf = [&](const QORBody& body) {
    std::vector<int> joints;
    body.FindJointsById(version, 0, &joints);
    std::map<int, int> byIdentifier;
    for (const int joint : joints) byIdentifier.emplace(kernel_->EntityGetIdentifier(joint), joint);
    return byIdentifier;
  };
  const std::map<int, int> joints = jointsOf(body1);
  const std::map<int, int> otherJoints = jointsOf(body2);
  if (joints.size() != otherJoints.size()) return refuse("Connector counts differ");
  for (auto mine = joints.begin(), theirs = otherJoints.begin(); mine != joints.end(); ++mine, ++theirs) {
    if (mine->first != theirs->first &&
        KYMUtils::AskJointIdentifier(version, mine->second) != KYMUtils::AskJointIdentifier(version, theirs->second)) {
      return refuse("Connector ID and Identifiers differ");
    }
    if (!ConnectorProperties(this, mine->second)
             .CompareReadWriteData(ConnectorProperties(&other, theirs->second), true)) {
      return refuse("Connector property differs");
    }
  }
  return true;
}

}  // namespace VOVERAD019
