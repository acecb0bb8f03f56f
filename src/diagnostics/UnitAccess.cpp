/*
 * Gives access by interaction tag to what an interaction recorded, to parts of its solver and
 * operations, and to two searches that run on request. Most getters pass a member pointer to
 * CopyRecord, which finds the interaction and copies that record out. The clone search settings go
 * both ways through a similar pair of helpers, and the height queries share one that takes the
 * generating function. An unknown tag is never an error: the functions return quietly, in most
 * cases leaving the caller's output as it was.
 */
#include "diagnostics/UnitAccess.h"

#include "features/blends/BlendDataUnit.h"
#include "features/holes/SlotdogFinder.h"
#include "geometry/BcurveDef.h"
#include "geometry/Dir.h"
#include "host/Array.h"
#include "host/Features.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "modelling/operations/OperationsManager.h"
#include "modelling/operations/RadiateFacesOperation.h"
#include "relations/EquivalenceClass.h"
#include "solver/Solver.h"
#include "solver/SolverDebug.h"
#include "solver/dimsys/DimSys.h"

namespace VOVERAD019 {
namespace {

Interaction* Find(int tag) { return TagManager::FindInteractionFromTag(tag); }

Solver* FindSolver(int tag) {
  // Null has two meanings here: no interaction with this tag, or an interaction that has no
  // solver.
  const Interaction* const interaction = Find(tag);
  return interaction ? interaction->GetSolver() : nullptr;
}

// Lists and sets copy into lists.
template <class Record, class Copy>
int CopyRecord(int tag, Record UnitAccessData::*record, Copy& copy) {
  Interaction* const interaction = Find(tag);
  // With an unknown tag the copy keeps its former contents, and the 0 looks the same as that of an
  // empty record. Callers who must tell them apart have to pass an empty container.
  if (!interaction) return 0;
  const Record& recorded = interaction->GetUnitAccessData().*record;
  // Building from a range lets the record and the copy be different containers, as long as the
  // elements convert. The former contents are replaced, not extended.
  copy = Copy(recorded.begin(), recorded.end());
  return static_cast<int>(copy.size());
}

using CloneSearch = UnitAccessData::CloneSearch;

template <class Value>
void GetOfCloneSearch(int tag, Value CloneSearch::*field, Value& value) {
  // The value stays untouched for an unknown tag, so the caller has to initialise it beforehand.
  if (Interaction* const interaction = Find(tag)) value = interaction->GetUnitAccessData().cloneSearch.*field;
}

template <class Value>
void SetOfCloneSearch(int tag, Value CloneSearch::*field, const Value& value) {
  // For an unknown tag the setting is dropped without notice.
  if (Interaction* const interaction = Find(tag)) interaction->GetUnitAccessData().cloneSearch.*field = value;
}

void CopyHeights(const std::map<int, KeptHeight>& kept, UnitAccess::Ends& ends, UnitAccess::Values& heights) {
  for (const auto& [entity, height] : kept) {
    ends[entity] = height.ends;
    // Each entity gets its ends, but only those with a height appear in heights, so the second map
    // can be smaller. Look heights up by entity rather than walking both maps in step.
    if (height.height) heights[entity] = *height.height;
  }
}

void CopyHeightsOfSolver(int tag, std::map<int, KeptHeight> (*getKept)(const Solver&), UnitAccess::Ends& ends,
                         UnitAccess::Values& heights) {
  // The lists are cleared only once the interaction is known. An unknown tag thus leaves old
  // contents, while an interaction without a solver gives two empty maps.
  if (!Find(tag)) return;
  ends.clear();
  heights.clear();
  if (const Solver* const solver = FindSolver(tag)) CopyHeights(getKept(*solver), ends, heights);
}

}  // namespace

void UnitAccess::GetConfiguredEntities(int interaction, EntitiesInInstances& outsideSolver, EntitiesInInstances& active,
                                       EntitiesInInstances& inactive) {
  Interaction* const found = Find(interaction);
  if (!found) return;
  Interaction::RefDefPairSet sets[3];
  found->GetConfiguredEntities(sets[0], sets[1], sets[2]);
  // The order must match that of the arguments above, because set i is copied into list i.
  EntitiesInInstances* const lists[] = {&outsideSolver, &active, &inactive};
  for (int i = 0; i < 3; ++i) {
    lists[i]->clear();
    for (const RefDefPair& pair : sets[i]) {
      // An entity that belongs to no instance gets the instance tag 0.
      lists[i]->emplace_back(pair.entity, pair.instance ? pair.instance->GetTag() : 0);
    }
  }
}

void UnitAccess::GetBehaviourGraphEntityDepths(int interaction,
                                               std::vector<BehaviourGraphEntityDepthStruct_s>& depths) {
  // The count is dropped here; callers take it from the size of the list.
  CopyRecord(interaction, &UnitAccessData::behaviourGraphEntityDepths, depths);
}

int UnitAccess::GetFoundDataAffectedByAutoRelax(int interaction, Tags& foundData) {
  return CopyRecord(interaction, &UnitAccessData::foundDataAffectedByAutoRelax, foundData);
}

void UnitAccess::EquivalenceClassGetRedundantMembersOfReference(int interaction, int equivalenceClass, int reference,
                                                                Tags& entities) {
  // Clearing comes before the lookup, so unlike the record getters this one gives an empty list
  // for an unknown tag too.
  entities.clear();
  const Interaction* const found = Find(interaction);
  if (!found) return;
  const TagManager& objects = *found->GetTagManager();
  // The cast gives null when the tag belongs to another kind of object, which the check below
  // treats like a missing one.
  const auto* const members = dynamic_cast<EquivalenceClass*>(objects.FindTaggedEntityFromTag(equivalenceClass));
  Reference* const member = objects.FindReferenceFromTag(reference);
  if (!members || !member || !members->IsIdenticalClass()) return;
  // Only the entity of each pair is passed on. If it is redundant in several instances, the list
  // can't tell them apart.
  for (const RefDefPair& pair : members->GetRedundantMembersOfReference(member)) entities.push_back(pair.entity);
}

int UnitAccess::GetFixedPlates(int interaction, Tags& plates) {
  return CopyRecord(interaction, &UnitAccessData::fixedPlates, plates);
}

int UnitAccess::GetHardOrtholockedFaces(int interaction, Tags& faces) {
  return CopyRecord(interaction, &UnitAccessData::hardOrtholockedFaces, faces);
}

int UnitAccess::GetRigidThicknessFaces(int interaction, Tags& faces) {
  return CopyRecord(interaction, &UnitAccessData::rigidThicknessFaces, faces);
}

int UnitAccess::GetNonRigidThicknessFaces(int interaction, Tags& faces) {
  return CopyRecord(interaction, &UnitAccessData::nonRigidThicknessFaces, faces);
}

int UnitAccess::GetRigidIfPossibleThicknessFaces(int interaction, std::map<int, bool>& faces) {
  // The map keeps the flag recorded with each face, and the result counts the faces whether their
  // flag is true or false.
  return CopyRecord(interaction, &UnitAccessData::rigidIfPossibleThicknessFaces, faces);
}

int UnitAccess::GetRigidIfPossibleWrapCutFaces(int interaction, std::map<int, bool>& faces) {
  return CopyRecord(interaction, &UnitAccessData::rigidIfPossibleWrapCutFaces, faces);
}

int UnitAccess::GetPlanarAngleRelationRotationPoints(int interaction, PointsInInstances& points) {
  return CopyRecord(interaction, &UnitAccessData::planarAngleRelationRotationPoints, points);
}

int UnitAccess::GetAdaptiveLiftNeighbourEntities(int interaction, EntitiesInInstances& entities) {
  return CopyRecord(interaction, &UnitAccessData::adaptiveLiftNeighbourEntities, entities);
}

int UnitAccess::GetAdaptiveLiftTippingPoints(int interaction, PointsInInstances& points) {
  return CopyRecord(interaction, &UnitAccessData::adaptiveLiftTippingPoints, points);
}

int UnitAccess::GetAdaptiveLiftBoundaryEntities(int interaction, EntitiesInInstances& entities) {
  return CopyRecord(interaction, &UnitAccessData::adaptiveLiftBoundaryEntities, entities);
}

std::string UnitAccess::GetDimSysName(int interaction) {
  const Solver* const solver = FindSolver(interaction);
  // Empty text means that there is no interaction or no solver.
  return solver ? solver->GetDimSys().DebugGetDimSysName(false) : "";
}

void UnitAccess::GetCylinderHeightLockingInfo(int interaction, Ends& ends, Values& heights) {
  // The data is generated from the solver at the time of the call, not taken from a record, so it
  // reflects the solver's present state.
  CopyHeightsOfSolver(interaction, DebugGenerateHeightLockedCylindersData, ends, heights);
}

void UnitAccess::GetCylinderScalingInfo(int interaction, Ends& ends, Values& heights) {
  CopyHeightsOfSolver(interaction, DebugGenerateScaledCylindersData, ends, heights);
}

void UnitAccess::GetProfileEdgeCurveHeightLockingInfo(int interaction, Ends& ends, Values& heights) {
  CopyHeightsOfSolver(interaction, DebugGenerateHeightLockedProfileEdges, ends, heights);
}

int UnitAccess::GetReblendEntities(int interaction, Tags& blends) {
  return CopyRecord(interaction, &UnitAccessData::reblendEntities, blends);
}

int UnitAccess::GetRechamferEntities(int interaction, Tags& chamfers) {
  return CopyRecord(interaction, &UnitAccessData::rechamferEntities, chamfers);
}

int UnitAccess::GetSweptProfileEdges(int interaction, Tags& edges) {
  return CopyRecord(interaction, &UnitAccessData::sweptProfileEdges, edges);
}

bool UnitAccess::GetProfileBcurveChangeData(int interaction, int edge, BcurveDef& curve) {
  Interaction* const found = Find(interaction);
  if (!found) return false;
  const auto& changes = found->GetUnitAccessData().profileBcurveChanges;
  const auto change = changes.find(edge);
  // An edge without a recorded change gives false and leaves the curve alone, just as an unknown
  // interaction does.
  if (change == changes.end()) return false;
  // The record holds a pointer; what it points to is assigned to the caller's curve, not the
  // pointer itself.
  curve = *change->second;
  return true;
}

int UnitAccess::GetEdgesWithEdgeGeomData(int interaction, std::set<int>& edges) {
  return CopyRecord(interaction, &UnitAccessData::edgesWithEdgeGeometryData, edges);
}

void UnitAccess::GetFaceChangeParameters(int interaction, Tags& faces, Tags& changeOfFace, Tags& tokens) {
  Interaction* const found = Find(interaction);
  if (!found) return;
  const auto& parameters = found->GetUnitAccessData().faceChangeParameters;
  // The record is indexed by position: 0 for the faces, 1 for the changes and 2 for the tokens.
  // Whoever fills it has to keep this order.
  faces = parameters[0];
  changeOfFace = parameters[1];
  tokens = parameters[2];
}

bool UnitAccess::GetRadiateOperationInfo(int interaction, std::vector<Tags>& faceGroups, Vec& position, Dir& direction,
                                         std::vector<double>& radial, std::vector<double>& axial) {
  const Interaction* const found = Find(interaction);
  const OperationsManager* const operations = found ? found->GetOperationsManager() : nullptr;
  const auto* const radiate =
      operations ? dynamic_cast<const RadiateFacesOperation*>(operations->GetFirstOperation()) : nullptr;
  if (!radiate) return false;
  // The outputs are assigned only after all checks have passed, so a false result leaves all five
  // unchanged.
  faceGroups = radiate->GetFaceGroups();
  position = radiate->GetCentre();
  direction = radiate->GetAxisDirection();
  radial = radiate->GetRadialValues();
  axial = radiate->GetAxialValues();
  return true;
}

int UnitAccess::GetBoundaryBlendEntities(int interaction, EntitiesInInstances& blends) {
  return CopyRecord(interaction, &UnitAccessData::boundaryBlendEntities, blends);
}

int UnitAccess::GetDebugBodyCompareUnmatchedEntityPairs(int interaction, EntitiesInInstances& pairs) {
  return CopyRecord(interaction, &UnitAccessData::unmatchedEntityPairs, pairs);
}

bool UnitAccess::GetFindGeometricCloneFeatureIsDebugging(int interaction) {
  // An unknown interaction reports false, since the helper then doesn't write to this variable.
  bool isDebugging = false;
  GetOfCloneSearch(interaction, &CloneSearch::isDebugging, isDebugging);
  return isDebugging;
}

void UnitAccess::SetFindGeometricCloneFeatureIsDebugging(int interaction, bool value) {
  SetOfCloneSearch(interaction, &CloneSearch::isDebugging, value);
}

void UnitAccess::GetFindGeometricCloneFeatureMatchDataArrayPtr(int interaction, CloneMatches*& matches) {
  // Hands out the stored pointer, not a copy of the matches, so changes made through it are seen
  // by everyone who holds it. For an unknown tag the caller's pointer stays as it was.
  GetOfCloneSearch(interaction, &CloneSearch::matches, matches);
}

void UnitAccess::SetFindGeometricCloneFeatureMatchDataArrayPtr(int interaction, CloneMatches* matches) {
  // Only the pointer is stored. The matches must live for as long as anyone may reach them through
  // the interaction, or the pointer has to be reset first.
  SetOfCloneSearch(interaction, &CloneSearch::matches, matches);
}

void UnitAccess::GetFindGeometricCloneFeatureMatchErrorStringPtr(int interaction, std::string*& text) {
  GetOfCloneSearch(interaction, &CloneSearch::matchError, text);
}

void UnitAccess::SetFindGeometricCloneFeatureMatchErrorStringPtr(int interaction, std::string* text) {
  // The same holds for this text: the interaction refers to the caller's string and keeps no copy
  // of its own.
  SetOfCloneSearch(interaction, &CloneSearch::matchError, text);
}

void UnitAccess::GetFindGeometricCloneFeaturesDebugEntities(int interaction, EntitiesInInstances& entities) {
  // Here the list itself is copied, so later changes on either side don't show on the other.
  GetOfCloneSearch(interaction, &CloneSearch::debugEntities, entities);
}

void UnitAccess::SetFindGeometricCloneFeaturesDebugEntities(int interaction, const EntitiesInInstances& entities) {
  SetOfCloneSearch(interaction, &CloneSearch::debugEntities, entities);
}

void UnitAccess::GetFindGeometricCloneFeaturesExactMatchEdges(int interaction, EntitiesInInstances& edges) {
  GetOfCloneSearch(interaction, &CloneSearch::exactMatchEdges, edges);
}

void UnitAccess::SetFindGeometricCloneFeaturesExactMatchEdges(int interaction, const EntitiesInInstances& edges) {
  SetOfCloneSearch(interaction, &CloneSearch::exactMatchEdges, edges);
}

void UnitAccess::IdentifyNotchBlends(int interaction, const Tags& faces, Tags& notchBlends,
                                     QOR::Array<QOR::BlendData>& blends) {
  Interaction* const found = Find(interaction);
  // Without faces the search isn't run, and both outputs keep their former contents instead of
  // being emptied.
  if (!found || faces.empty()) return;
  std::vector<BlendDataUnit> identified;
  found->IdentifyNotchBlends(faces, notchBlends, identified);
  // The array is emptied only after the search, so it ends up with exactly the blends found now.
  blends.RemoveAll();
  for (const BlendDataUnit& unit : identified) {
    // A fresh object for each unit keeps values of one blend from carrying over into the next.
    QOR::BlendData blend;
    unit.PopulateBlendData(blend);
    blends.Add(blend);
  }
}

int UnitAccess::IdentifySlotdogs(int interaction, int face, std::vector<Tags>& slots) {
  Interaction* const found = Find(interaction);
  if (!found) return 0;
  const std::vector<Slotdog> identified = SlotdogFinder(*found).FindSlotdogs(face);
  // The slots are appended to the caller's list, one group of faces each, while the result counts
  // only the new ones: with 2 groups present and 3 found, the list has 5 and the answer is 3.
  for (const Slotdog& slot : identified) slot.GetAllFaces(slots.emplace_back());
  return static_cast<int>(identified.size());
}

}  // namespace VOVERAD019
