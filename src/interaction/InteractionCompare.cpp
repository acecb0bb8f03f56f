/*
 * Compares two interactions, first in their objects and then in their bodies, and answers with one
 * result code. The type number from the host becomes a Comparison, whose flags choose between
 * instances with parts and the full object lists and decide whether bodies follow. Bodies outside
 * parts are gathered on both sides together with the objects that name them, are paired, and are
 * then compared pair by pair with their features and connectors. Differences are reported as text
 * along the way. The unmatched entity pairs kept in the access data of both interactions are those
 * of the last comparison, which clears them at its start.
 */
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
#include "host/Interface.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/InteractionState.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "interaction/TagManager.h"
#include "interaction/geometry/CSysAttribData.h"
#include "interaction/geometry/OwnedGeometry.h"
#include "relations/CoplaxisPlane.h"
#include "relations/GeometricFindOptions.h"
#include "relations/RelationFinder.h"
#include "relations/finder/RelationshipFinder.h"
#include "sheetmetal/ConnectorProperties.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/ThreeDSketch.h"

namespace VOVERAD019 {
namespace {

// Shared by the whole process. Besides asking the body comparison for its journal, it lets Compare
// go on to the bodies after the objects have been found to differ.
bool journalsBodyComparison = false;

// What the host's numbers ask for.
struct Comparison {
  // Types 1, 3 and 7 look at instances and parts instead of the full object lists, and types 2 and
  // 3 stop before the bodies. Type 5, for example, gives withBodies, isSorted and isStrict with
  // mode CompareTypeOnly, while type 7 gives instancesOnly, withBodies and isStrict with
  // CompareTypeAndId. A number outside 0 to 7 sets no flag but pairsByObjects, and so compares
  // objects alone.
  explicit Comparison(int type) {
    instancesOnly = type == 1 || type == 3 || type == 7;
    withBodies = type == 0 || type == 1 || (type >= 4 && type <= 7);
    isSorted = type == 4 || type == 5;
    isStrict = type >= 5 && type <= 7;
    // Gates the count check in Compare, which makes sense only after the full object lists have
    // been compared.
    pairsByObjects = !instancesOnly;
    mode = isSorted ? TaggedEntity::CompareTypeOnly : TaggedEntity::CompareTypeAndId;
  }
  bool instancesOnly, withBodies, isSorted, isStrict, pairsByObjects;
  TaggedEntity::CompareMode mode;
};

// For differences that no single pair of objects stands for, hence the two null pointers.
void Report(const char* text) { ReportObjectDifference(nullptr, nullptr, text); }

// What has lost all that it was about is not written to files either.
bool IsEmpty(const TaggedEntity* object) {
  // The casts are tried in turn and the first that fits decides. An object of none of these types
  // ends at the section test with a null pointer and counts as not empty. A section is empty only
  // when both its plane and its cut instances are gone.
  if (const auto* const flange = dynamic_cast<const ContourFlange*>(object)) return flange->GetColumnCount() == 0;
  if (const auto* const corner = dynamic_cast<const Corner*>(object)) return !corner->TestGetCPF();
  if (const auto* const point = dynamic_cast<const OwnedGeometry*>(object)) return !point->HasCurve();
  if (const auto* const plane = dynamic_cast<const CoplaxisPlane*>(object)) return !plane->GetPlaneReference();
  const auto* const section = dynamic_cast<const Section*>(object);
  return section && !section->GetSectionPlane() && section->GetCutInstances().empty();
}

// Leaves out found relationship information and empty objects, so that such remains on one side do
// not make two interactions differ. The order is the one in which the tag manager lists its
// entities.
std::vector<TaggedEntity*> ObjectsOf(const Interaction& interaction) {
  std::vector<TaggedEntity*> objects;
  for (const auto& [tag, object] : interaction.GetTagManager()->GetTaggedEntities()) {
    if (object->GetType() != QOR::ObjectTypeFoundRelationshipInformation && !IsEmpty(object)) objects.push_back(object);
  }
  return objects;
}

// The checks run from the object arrays to the configure options and stop at the first that fails,
// so the later managers are not looked at once an earlier one differs.
bool CompareObjects(Interaction& mine, Interaction& theirs, TaggedEntity::CompareMode mode) {
  std::vector<TaggedEntity*> objects = ObjectsOf(mine), otherObjects = ObjectsOf(theirs);
  const auto forget = [&] {
    TaggedEntity::CompareClearObjectDifferenceMaps(objects);
    TaggedEntity::CompareClearObjectDifferenceMaps(otherObjects);
  };
  // Cleared before the comparison so that entries of an earlier one cannot sway it, and again
  // afterwards so that none stay behind. The result is held in a variable because the second
  // clearing must also run after a failure.
  forget();
  const bool areEqual =
      CompareObjectArraysAndReport(objects, otherObjects, mode) &&
      mine.GetSelectionManager().Compare(&theirs.GetSelectionManager(), mode) &&
      CompareObjectsAndReport(mine.GetCallbackCreatedObjects(), theirs.GetCallbackCreatedObjects(), mode) &&
      mine.GetRelationFinder().Compare(&theirs.GetRelationFinder(), mode) &&
      mine.GetRelationshipFinder().Compare(&theirs.GetRelationshipFinder(), mode) &&
      mine.GetNonPersistentObjectManager().Compare(theirs.GetNonPersistentObjectManager(), mode) &&
      mine.GetGeometricFindOptions()->Compare(theirs.GetGeometricFindOptions(), mode) &&
      mine.GetConfigureOptions()->Compare(theirs.GetConfigureOptions(), mode);
  forget();
  return areEqual;
}

// Takes its list by value, so the caller's order stays as it is. Objects that compare as equal
// keep their relative order, which makes a later comparison by position repeatable.
template <class T>
std::vector<T*> Sorted(std::vector<T*> objects, TaggedEntity::CompareMode mode) {
  std::ranges::stable_sort(objects, [mode](T* a, T* b) { return a->Compare(b, mode) < 0; });
  return objects;
}

// Both sides are sorted by Compare and then held against each other position by position.
// Instances are judged by their transforms alone, parts by Compare in the given mode. Parts are
// not reached when the instances differ.
bool CompareInstancesAndParts(const Interaction& mine, const Interaction& theirs, TaggedEntity::CompareMode mode) {
  const auto compare = [mode]<class T>(const SharedList<T*>& objects, const SharedList<T*>& otherObjects,
                                       const char* countDiffers, const char* differs, const auto& areEqual) {
    // The counts must agree first. Since mismatch ends with the shorter list, b could otherwise
    // stand at its end when the difference is reported; with equal counts a and b reach their ends
    // together.
    if (objects.size() != otherObjects.size()) {
      Report(countDiffers);
      return false;
    }
    const auto first = Sorted<T>(objects, mode), second = Sorted<T>(otherObjects, mode);
    const auto [a, b] = std::ranges::mismatch(first, second, areEqual);
    if (a != first.end()) ReportObjectDifference(*a, *b, differs);
    return a == first.end();
  };
  return compare(mine.GetInstances(), theirs.GetInstances(), "Instance count differs", "Instance transform differs",
                 [](Instance* a, Instance* b) { return a->GetXform().IsEqualTo(b->GetXform()); }) &&
         compare(mine.GetParts(), theirs.GetParts(), "Part count differs", "Parts differ",
                 [mode](Part* a, Part* b) { return a->Compare(b, mode) == 0; });
}

// Bodies with the objects that name them, so that they can be paired by these.
using NamedBodies = std::vector<std::pair<TaggedEntity*, QORBody>>;

// An instance is taken when it has no part and exactly one parent body, and two instances of one
// body both enter the list. A wire body of a profile or sketch enters only if its tag was not yet
// in taken. Compare passes the same set through both interactions and on to the reference search,
// so the order of those calls decides which object names a wire body.
void FindInstanceAndWireBodiesOutsideParts(const Interaction& interaction, NamedBodies& bodies, std::set<int>& taken) {
  for (Instance* const instance : interaction.GetInstances()) {
    const QORPart& part = instance->GetQORPart();
    if (part.GetPart() || part.GetParentBodies().size() != 1 || !part.GetParentBodies().front().IsBody()) continue;
    bodies.emplace_back(instance, part.GetParentBodies().front());
    taken.insert(part.GetParentBodies().front().tag());
  }
  const auto addWires = [&](const auto& drawings) {
    for (auto* const drawing : drawings) {
      if (drawing->GetPart()) continue;
      for (const QORBody& body : drawing->GetWireBodies()) {
        if (body.IsBody() && taken.insert(body.tag()).second) bodies.emplace_back(drawing, body);
      }
    }
  };
  addWires(interaction.GetProfiles());
  addWires(interaction.GetThreeDSketches());
}

FeatureMultipleBodyParameters ParametersOf(Interaction& interaction, const QORBody& body) {
  return {{body},
          interaction.GetInterfaceVersion(),
          interaction.GetFeaturePropertiesAttDefTag(),
          interaction.GetRPFFeaturesMultibodySupportFlag(),
          false};
}

// What the siblings of a feature that spans several bodies must have in common.
struct SiblingTraits {
  // The flag and the value are read for rigid features only. For other types they keep their
  // defaults on both sides, so equality then rests on dormancy, type and the two counts.
  SiblingTraits(Interaction& interaction, int feature, int topolCount, int underCount)
      : isDormant(KYMUtils::IsFeatureDormant(feature)),
        type(KYMUtils::AskFeatureType(interaction.GetInterfaceVersion(), feature)),
        topols(topolCount),
        unders(underCount) {
    if (type != KYM::FeatureType::Rigid) return;
    const FeatureProperties properties(interaction.GetFeaturePropertiesAttDefTag(), interaction.GetInterfaceVersion(),
                                       feature);
    flag = properties.GetFlag();
    value = properties.GetValue();
  }
  bool operator==(const SiblingTraits&) const = default;

  bool isDormant;
  int type, topols, unders;
  bool flag = false;
  int value = 0;
};

// Entities that are not to be found are known by their identifiers, which begin anew on each body.
bool AreExcludedOnPairs(Interaction& mine, Interaction& theirs, const std::map<QORBody, QORBody>& pairs) {
  // Groups are compared in order and must match in number and in size. The entities are not
  // compared themselves, only the bodies they lie on: with body A paired to body B, an entity on A
  // needs its counterpart on B. An entity whose body has no pair passes, since there is nothing to
  // hold it against.
  GeometricFindOptions::TagGroups groups, otherGroups;
  mine.GetGeometricFindOptions()->GetTagsOfEntitiesToExcludeFromFind(groups);
  theirs.GetGeometricFindOptions()->GetTagsOfEntitiesToExcludeFromFind(otherGroups);
  const auto isOnPair = [&](int entity, int otherEntity) {
    const auto pair = pairs.find(mine.EntityGetParentBody(entity));
    return pair == pairs.end() || pair->second == theirs.EntityGetParentBody(otherEntity);
  };
  return std::ranges::equal(groups, otherGroups, [&](const std::vector<int>& group, const std::vector<int>& other) {
    return std::ranges::equal(group, other, isOnPair);
  });
}

// True also for a feature with nothing to check, that is one found on fewer than two bodies or
// with fewer than two siblings. False when the body has no parameters, the sibling search fails or
// the counts cannot be had. Otherwise the traits of the feature are the yardstick, and the first
// sibling that does not equal them ends the search.
bool CheckMultipleBodyFeature(int feature, Interaction& interaction) {
  std::vector<QORBody> bodies;
  if (!QORPart::FeatureGetBodiesInSameQORPart(&interaction, feature, bodies)) return true;
  if (bodies.size() < 2) return true;
  FeatureMultipleBodyParameters* const parameters = interaction.GetFeatureMultipleBodyParameters(bodies.front());
  KernelTags siblings;
  if (!parameters || !parameters->FindRPFSiblingFeatures(feature, siblings)) return false;
  if (siblings.size() < 2) return true;

  const QOR::Version version = parameters->GetVersion();
  QOR::ResultType result = QOR::ResultTypeSuccess;
  int topols = -1, unders = -1;
  KYMUtils::AskFeatureCanonicalCounts(version, feature, *parameters, topols, unders, &result);
  const SiblingTraits traits(interaction, feature, topols, unders);
  if (result != QOR::ResultTypeSuccess) return false;
  // For a rigid feature the multi-body property and the value known to the parameters must go
  // together; one without the other is a mismatch.
  if (traits.type == KYM::FeatureType::Rigid) {
    const FeatureProperties properties(interaction.GetFeaturePropertiesAttDefTag(), version, feature);
    if (properties.IsMultiBody() != parameters->IsFeaturePropertiesValueSet(feature)) return false;
  }
  return std::ranges::all_of(siblings, [&](int sibling) {
    // The feature may be listed among its own siblings and needs no comparison with itself.
    if (sibling == feature) return true;
    int siblingTopols = -1, siblingUnders = -1;
    KYMUtils::AskFeatureCanonicalCount(version, sibling, siblingTopols, siblingUnders, &result);
    return result == QOR::ResultTypeSuccess &&
           SiblingTraits(interaction, sibling, siblingTopols, siblingUnders) == traits;
  });
}

}  // namespace

bool Interaction::s_getJournalBX_DEBUG_BODY_compare() { return journalsBodyComparison; }
void Interaction::s_setJournalBX_DEBUG_BODY_compare(bool journal) { journalsBodyComparison = journal; }

// The return value is true exactly when the code is success, and result may be null if the code is
// not wanted. A difference in objects outranks one in bodies: the code is then ObjectsDiffer,
// whatever the bodies show.
bool Interaction::Compare(Interaction& other, QOR::InteractionCompareType type, QOR::ResultType* result,
                          double tolerance) {
  const Comparison comparison(type);
  QOR::StaticData::ResetComparisonError();
  // CompareBodiesAndKYMAttributes only appends to these lists, so pairs of an earlier comparison
  // would otherwise mix with the new ones.
  for (Interaction* const each : {this, &other}) each->unitAccessData_->unmatchedEntityPairs.clear();
  const auto answer = [result](QOR::ResultType code) {
    if (result) *result = code;
    return code == QOR::ResultTypeSuccess;
  };

  const bool areObjectsEqual = comparison.instancesOnly ? CompareInstancesAndParts(*this, other, comparison.mode)
                                                        : CompareObjects(*this, other, comparison.mode);
  const QOR::ResultType objectsDiffer = areObjectsEqual ? QOR::ResultTypeSuccess : QOR::ResultTypeObjectsDiffer;
  // Types 2 and 3 end here with the answer on the objects. Where the objects differ, the bodies
  // are still compared if the journal is on, for the sake of its output, although the answer is
  // already settled.
  if (!comparison.withBodies || (!areObjectsEqual && !journalsBodyComparison)) return answer(objectsDiffer);

  NamedBodies mine, theirs;
  std::vector<Reference*> freeGeometry, otherFreeGeometry;
  std::set<int> taken;
  FindInstanceAndWireBodiesOutsideParts(*this, mine, taken);
  FindInstanceAndWireBodiesOutsideParts(other, theirs, taken);
  NamedBodies named, otherNamed;
  // The reference search comes last, with the tags that instances and wires have taken. Its named
  // bodies go behind the others on both sides, so that the two lists are built up in the same
  // order.
  FindReferencesOutsideParts(freeGeometry, named, taken);
  other.FindReferencesOutsideParts(otherFreeGeometry, otherNamed, taken);
  mine.insert(mine.end(), named.begin(), named.end());
  theirs.insert(theirs.end(), otherNamed.begin(), otherNamed.end());
  // Equal objects should name equally many bodies. If they do not, the result is Failed rather
  // than BodiesDiffer, as nothing has been compared yet. After a comparison of instances, or with
  // objects known to differ, the mapping has to cope with unequal lists.
  if (areObjectsEqual && comparison.pairsByObjects && mine.size() != theirs.size()) {
    Report("Could not map bodies for comparison");
    return answer(QOR::ResultTypeFailed);
  }

  std::map<QORBody, QORBody> pairs;
  bool areBodiesEqual = MapSeenBodiesForCompare(other, mine, theirs, pairs, comparison.isSorted,
                                                comparison.instancesOnly, areObjectsEqual);
  // Each check runs only while those before it have passed, and a failed mapping skips them all,
  // since the pairs are what they work on. The sorted types 4 and 5 leave identifiers out of the
  // body comparison.
  if (areBodiesEqual &&
      !CompareBodiesAndKYMAttributes(other, pairs, tolerance, comparison.isStrict, !comparison.isSorted)) {
    Report("CompareBodiesAndKYMAttributes failed");
    areBodiesEqual = false;
  } else if (areBodiesEqual && !comparison.instancesOnly && !AreExcludedOnPairs(*this, other, pairs)) {
    Report("Entities excluded from find lie on different bodies");
    areBodiesEqual = false;
  } else if (areBodiesEqual && !AreVirtualGeometriesEqual(freeGeometry, otherFreeGeometry, type)) {
    Report("Virtual geometry different");
    areBodiesEqual = false;
  }
  if (!areObjectsEqual) return answer(objectsDiffer);
  return answer(areBodiesEqual ? QOR::ResultTypeSuccess : QOR::ResultTypeBodiesDiffer);
}

// Every pair is compared, also after a failure.
bool Interaction::CompareBodiesAndKYMAttributes(Interaction& other, const std::map<QORBody, QORBody>& pairs,
                                                double tolerance, bool isStrict, bool compareIdentifiers) {
  const std::string journal = GetJournalFileName("BX_DEBUG_BODY_compare");
  // Gathers over the whole loop and is passed on to both interactions only if some pair fails.
  BXUtils::Differences differences;
  bool areEqual = true;
  for (const auto& [body, partner] : pairs) {
    std::string difference;
    if (!KYMUtils::CompareBodies(GetInterfaceVersion(), body, partner, journalsBodyComparison, &journal, tolerance,
                                 isStrict, compareIdentifiers, !GetProfiles().empty(), &differences)) {
      Report("Body compare failed");
      areEqual = false;
    } else if (!CompareKYMAttributes(body, partner, difference, other)) {
      Report(("Body compare failed - " + difference).c_str());
      areEqual = false;
    } else if (!partner.IsSheetBody()) {
      // Siblings are checked on the partner's features alone, within the other interaction, and
      // only where the pair has agreed so far and the partner is no sheet.
      KernelTags features;
      KYMUtils::FindFeaturesInPart(partner.tag(), 0, features, *other.GetFeatureMultipleBodyParameters(partner));
      // The check stands before areEqual in the conjunction so that it also runs after an earlier
      // pair has failed. With the operands swapped it would then be skipped.
      areEqual = std::ranges::all_of(features, [&](int feature) { return CheckMultipleBodyFeature(feature, other); }) &&
                 areEqual;
    }
  }
  if (areEqual) return true;
  // Each difference is noted from both sides, with the own entity first. The pair (12, 0) gives an
  // entry (12, 0) here and none in the other interaction, which has no entity to name.
  for (const auto& [first, second] : differences) {
    if (first) unitAccessData_->unmatchedEntityPairs.emplace_back(first, second);
    if (second) other.unitAccessData_->unmatchedEntityPairs.emplace_back(second, first);
  }
  return false;
}

// Returns at the first difference and leaves its text in message, which stays untouched on
// success. Rigid features come first with their two kinds of attribute, then the connectors.
bool Interaction::CompareKYMAttributes(const QORBody& body1, const QORBody& body2, std::string& message,
                                       Interaction& other) {
  const auto fail = [&message](const char* text) {
    message = text;
    return false;
  };
  const QOR::Version version = GetInterfaceVersion();
  FeatureMultipleBodyParameters parameters = ParametersOf(*this, body1), otherParameters = ParametersOf(*this, body2);
  KernelTags features, otherFeatures;
  body1.FindFeaturesOfType(version, 0, KYM::FeatureType::Rigid, parameters, features);
  body2.FindFeaturesOfType(version, 0, KYM::FeatureType::Rigid, otherParameters, otherFeatures);
  if (features.size() != otherFeatures.size()) return fail("RPF counts differ");

  // The key joins identifier and topol count, so that features sharing an identifier can still be
  // told apart by size. The count of unders comes with the same call but is not part of the key.
  const auto keyOf = [version](int feature, FeatureMultipleBodyParameters& ofBody) {
    int topols = 0, unders = 0;
    KYMUtils::AskFeatureCanonicalCounts(version, feature, ofBody, topols, unders);
    return std::pair(KYMUtils::AskFeatureIdentifier(feature), topols);
  };
  // A multimap keeps equal keys in the order of insertion. With features 31 and 32 both under the
  // key (5, 2), the first feature with that key takes 31, which is then erased, and the next one
  // takes 32.
  std::multimap<std::pair<int, int>, int> partners;  // identifiers repeat: those pair in order
  for (const int feature : otherFeatures) partners.emplace(keyOf(feature, otherParameters), feature);

  // One attribute of each kind at most, alike on both.
  const auto compareAttribute = [&](int feature, int partner, int attdef, const std::array<const char*, 3>& texts,
                                    const auto& areEqual) {
    // The texts stand for too many, missing and differing attributes, in that order. Two features
    // that both lack the attribute agree.
    const KernelTags mine = kernel_->EntityGetAttribs(feature, attdef);
    const KernelTags theirs = kernel_->EntityGetAttribs(partner, attdef);
    if (mine.size() > 1 || theirs.size() > 1) return fail(texts[0]);
    if (mine.size() != theirs.size()) return fail(texts[1]);
    return mine.empty() || areEqual(mine.front(), theirs.front()) || fail(texts[2]);
  };
  const int coordinateSystem = GetCoordinateSystemAttDefTag(), properties = GetFeaturePropertiesAttDefTag();
  for (const int feature : features) {
    const auto [partner, end] = partners.equal_range(keyOf(feature, parameters));
    if (partner == end) return fail("RPF node ids do not match");
    const bool areEqual =
        compareAttribute(feature, partner->second, coordinateSystem,
                         {"RPF has more than one coordinate system attribute",
                          "Missing RPF coordinate system attribute", "RPF coordinate systems differ"},
                         [](int a, int b) {
                           // Both attributes must be readable; a failed read counts as a
                           // difference.
                           CSysAttribData mine(a), theirs(b);
                           return mine.ReadAttributeData() && theirs.ReadAttributeData() &&
                                  mine.CompareReadWriteData(theirs, true);
                         }) &&
        compareAttribute(feature, partner->second, properties,
                         {"RPF has more than one feature properties attribute",
                          "Missing RPF feature properties attribute", "RPF feature properties differ"},
                         [&](int a, int b) {
                           return FeatureProperties::FromAttrib(version, properties, a)
                               .IsEqual(FeatureProperties::FromAttrib(version, properties, b), true);
                         });
    if (!areEqual) return false;
    // Keeps a partner from serving twice. As the totals are equal, a feature left over on the
    // other body shows up as a key that is not found for one of this body.
    partners.erase(partner);
  }

  // The map orders joints by entity identifier, so that those of both bodies can be walked in
  // step.
  const auto jointsOf = [&](const QORBody& body) {
    const KernelTags joints = body.FindJointsById(version, 0);
    std::map<int, int> byIdentifier;
    for (const int joint : joints) byIdentifier.emplace(kernel_->EntityGetIdentifier(joint), joint);
    return byIdentifier;
  };
  const std::map<int, int> joints = jointsOf(body1), otherJoints = jointsOf(body2);
  if (joints.size() != otherJoints.size()) return fail("Connector counts differ");
  // The equal sizes, checked just before, keep theirs from running past its end. Joints at the
  // same position match if either identifier agrees: entity identifiers 4 and 6 still pass when
  // both joints carry the joint identifier 2. The properties must agree in either case.
  for (auto mine = joints.begin(), theirs = otherJoints.begin(); mine != joints.end(); ++mine, ++theirs) {
    if (mine->first != theirs->first &&
        KYMUtils::AskJointIdentifier(version, mine->second) != KYMUtils::AskJointIdentifier(version, theirs->second)) {
      return fail("Connector ID and Identifiers differ");
    }
    const ConnectorProperties properties(this, mine->second), otherProperties(&other, theirs->second);
    if (!properties.CompareReadWriteData(otherProperties, true)) {
      return fail("Connector property differs");
    }
  }
  return true;
}

// Sorting makes the order in which the references were found irrelevant, and unequal counts fail
// as well. The last argument to the kernel is true for type 0 alone.
bool Interaction::AreVirtualGeometriesEqual(const std::vector<Reference*>& a, const std::vector<Reference*>& b,
                                            QOR::InteractionCompareType type) {
  const Comparison comparison(type);
  const std::vector<Reference*> mine = Sorted(a, comparison.mode), theirs = Sorted(b, comparison.mode);
  return std::ranges::equal(mine, theirs, [&](const Reference* x, const Reference* y) {
    return kernel_->GeometriesAreEqual(x->GetEntityTag(), y->GetEntityTag(), type == 0);
  });
}

// True as well when no host interface is found for the tag.
bool Interaction::GetHostInterfaceFlag() const {
  const QOR::Interface* const host = QOR::InterfaceManager::FindInterface(GetTag());
  return !host || host->ChecksArguments();
}

}  // namespace VOVERAD019
