/*
 * Declares the object through which the host edits one model: its objects, references, bodies,
 * options, staged edits and results. An edit is staged by one of the OperationSet functions,
 * configured, started, moved on by step functions and updates, and then ended or aborted. Outcomes
 * travel as a QOR::ResultType, either returned or written to an argument. Most managers come from
 * InteractionBase; what is added here is mainly the sets of faces, a count and the cached solution
 * change data at the end of the class. Bracketed names in the group headings tell which source
 * file holds the functions of a group.
 */
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "geometry/Rot.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

// Declarations are enough for these types: the class below uses them through pointers and
// references, or inside containers that it passes by reference or only names in a signature. Code
// that builds, copies or destroys such a container needs the full definition and has to include it
// itself.
class BlendChainDataUnit;
class BlendDataUnit;
class ChamferChainArray;
class ChamferDataUnit;
class CircularPattern;
class CoincidentControlDataArray;
class ConicDef;
class CreateOffsetOptions;
class Dir;
class EquivalenceClassReference;
class FaceChanger;
class HoleFeatureDataUnit;
class LaminarEdgeControlDataUnit;
class LaminarEdgeControlDataUnitArray;
class ModelDataCache;
class OffsetDataArray;
class OffsetFacesOptions;
class Operation;
class QOROffsetData;
class QORPart;
class ReblendChainArray;
class RectangularPattern;
class RelationFinderInputData;
class ReplaceOptions;
class Slotdog;
class SnapshotXMLIO;
class SolutionChangeData;
class SolutionChangeDataRollable;
class Solver;
class StructureObject;
class TaperOptions;
class TrackingData;
// Some compilers encode the word class or struct in the linked name of a function, so the keyword
// here has to agree with the one in the definition.
struct BcurveDef;
struct CurveEnd;
struct EntityChangeDataUnit;
struct EntityIdentifyChamfersOptions;
struct FeatureTrackingUnit;
struct ItemsToCheck;
struct KYMIdentifyBlendsOptions;
struct RPFReintegrateData;
struct Vec;
struct Xform;

// The editing context of one model: everything that is kept for it between two calls of the host. The host makes it,
// names it by its tag and ends it through Destroy.
class Interaction : public InteractionBase {
 public:
  // Objects by which the host groups what moves rigidly together.
  using ObjectGroups = std::vector<std::vector<Object*>>;
  using TagGroups = std::vector<std::vector<int>>;
  using RefDefPairSet = std::set<RefDefPair, RefDefPairLessThan>;

  // Explicit, so that a version is not turned into an interaction by an implicit conversion.
  // Construction can finish with a tag of 0, when the partition or the kernel item was not to be
  // had; check GetTag before handing the tag to the host.
  explicit Interaction(QOR::Version version);
  // Does its work while the managers of InteractionBase still exist, since the base is destroyed
  // after this body. Virtual calls made from it end in this class and not in a class derived from
  // it.
  ~Interaction() override;

  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  // This and the state functions below speak of RollableEntity and not of Interaction, so fields
  // of this class can be reached only after a cast. The object on the other side therefore has to
  // be an Interaction.
  RollableReference Clone() const override;
  void AssignFrom(const RollableEntity& copy) override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  // Undoes the start of the constructor in reverse: there rollback is enabled before the tracking
  // manager is made, here the tracking manager goes before rollback is disabled.
  // TaggedEntity::Destroy comes last.
  void Destroy() override;
  // The const_cast means that a const interaction still hands out a changeable one; constness of
  // the pointer protects nothing behind this call.
  Interaction* GetInteraction() const override { return const_cast<Interaction*>(this); }
  void SwapToAlternate() override;

  // Objects, each list in the order of creation. [InteractionRegistry.cpp]
  void AddObject(TaggedEntity* object);
  void RemoveObject(TaggedEntity* object);
  void AddCallbackCreatedObject(Object* object);
  void DestroyCallbackCreatedObjects();
  // Those whose entity is among the deleted ones; all without a list.
  void DestroyStaleSheetMetalObjects(const std::vector<int>* deletedEntities = nullptr);
  FoundRelationshipInformation* CreateFoundRelationshipInformation();
  // Takes no pointer, so the interaction itself has to know which object
  // CreateFoundRelationshipInformation made. A caller that kept the pointer must drop it here.
  void DestroyFoundRelationshipInformation();
  void ClearAndDestroyFoundRelationships(bool destroyCreatedObjects);
  bool ObjectIsInOperation(TaggedEntity* object, bool recurse);
  int CountCircularPatterns() const;
  int CountRectangularPatterns() const;
  int CountUserDefinedPatterns() const;
  // Taken from the list at each call, so there is no separate count to keep in step when bend
  // constructions come or go.
  int GetBendConstructionCount() const { return static_cast<int>(GetBendConstructions().size()); }

  // Undo marks and reports of changes. [InteractionUndo.cpp]
  void EnableRollback();
  // Destroy calls this after dropping the tracking manager. The log holds references on objects
  // and on the interaction, which would otherwise keep them from ending.
  void DisableRollback();
  // A roll within an edit: the host's choices are no part of the model, and stay; staged operations on objects that are
  // gone do not. `keepsSolution`: what the last solve tells outlives it, too.
  [[nodiscard]] bool RollEditToMark(int mark, bool keepsSolution);
  void GetPMarkEntities(int mark, std::vector<int>& deleted, std::vector<int>& modified, std::vector<int>& created);

  // Files and text. [InteractionFiles.cpp]
  static Interaction* CreateFromFile(QOR::Version version, const std::string& path, QOR::ResultType& result);
  // One file may hold several interactions, hence a list instead of a returned pointer. It is
  // static like CreateFromFile, since there is no interaction yet to call it on.
  static void CreateMultipleFromFile(QOR::Version version, const std::string& path,
                                     std::vector<Interaction*>& interactions, QOR::ResultType& result);
  bool SaveToFile(const std::string& path);
  bool GetSnapshotRepresentation(QOR::SnapshotRepresentation& representation);
  // Its part of a snapshot. The version is written always and read only when asked for.
  bool DoIOInteractionOptions(SnapshotXMLIO& io, bool withVersion);
  // Reading and writing share one function, and the io object decides the direction. A field added
  // to it is thus both written and read, and its place in the order counts for both.
  bool DoIOInteractionData(SnapshotXMLIO& io);

  // Comparison with another interaction. [InteractionCompare.cpp]
  using TaggedEntity::Compare;
  // An overload declared here hides the Compare functions of the base class, which is why the
  // using line above brings them back. Without it, comparing through an Interaction would find
  // this one alone.
  bool Compare(Interaction& other, QOR::InteractionCompareType type, QOR::ResultType* result, double tolerance);
  bool AreVirtualGeometriesEqual(const std::vector<Reference*>& a, const std::vector<Reference*>& b,
                                 QOR::InteractionCompareType type);
  bool CompareKYMAttributes(const QORBody& body1, const QORBody& body2, std::string& message, Interaction& other);
  bool GetHostInterfaceFlag() const;  // whether the host wants its arguments checked
  // Static like its setter, so the switch belongs to no single interaction: setting it for one
  // comparison sets it for the others too.
  static bool s_getJournalBX_DEBUG_BODY_compare();
  static void s_setJournalBX_DEBUG_BODY_compare(bool journal);

  // Bodies that the interaction has seen; their parents, parts and partitions. [InteractionBodies.cpp]
  void RemoveSeenBody(const QORBody& body);
  // Returned by value, so a caller may call RemoveSeenBody or otherwise change the seen bodies
  // while walking through the result. The three flags are plain bools in a row, and a swapped pair
  // compiles without a word.
  std::vector<QORBody> GetSeenBodies(bool includeDead, bool includeConstruction, bool includeParts) const;
  // A reference to the cache itself and no copy: what the interaction does later shows through it,
  // and iterators into it may not survive a change.
  const QORBody::MainBodyCache& TestGetBodyToParentBodyCache() const { return bodyToParentBody_; }
  bool IsBodyInstanced(const QORBody& body);
  bool IsBodyReferenced(const QORBody& body);
  bool IsParentBodyWithConstructionBodyEntitiesReferenced(const QORBody& body, std::vector<Reference*>& references);
  bool IsBareBody(const QORBody& body);
  void MakeBodyBare(const QORBody& body);
  void CleanBody(const QORBody& body);
  bool EntityIsInBodyList(int entity, const std::set<QORBody>& bodies);
  bool IsEntityInBodyWithBodyCoordinateSystem(int entity, CoordinateSystem** system = nullptr);
  bool IsEntityInAuxiliaryBodyOfCoordinateSystem(int entity, CoordinateSystem** system = nullptr);
  std::vector<QORBody> GetBodiesWithoutAuxiliaryBodies(const QORPart& part);
  // A set, so a body counts once however often it is placed: two instances of a part with one body
  // give one entry, not two. Use the instances themselves where the number of placements matters.
  std::set<QORBody> GetAllBodies() const;  // that instances place
  // The map of pairs filled here has the type that CompareBodiesAndKYMAttributes takes, with a
  // body of this interaction leading to one of the other. The last three arguments are bools and
  // easily swapped.
  bool MapSeenBodiesForCompare(Interaction& other, std::vector<std::pair<TaggedEntity*, QORBody>>& mine,
                               std::vector<std::pair<TaggedEntity*, QORBody>>& theirs,
                               std::map<QORBody, QORBody>& pairs, bool sort, bool wholeBodies, bool leaveOutParts);
  // The destructor runs this once the tagged objects are gone but before the partition is deleted,
  // because groups can only be deleted while their bodies still exist.
  void DeleteReferenceGroupsOfSeenBodies();
  void DeleteReferenceGroupsOfBody(const QORBody& body);
  // Also part of the destructor, after the reference groups and before the partition goes. Each of
  // these steps runs in a TidyUp of its own.
  void DeleteOwnCornerFeatures();
  static void AddInvalidEntity(int* count, std::vector<int>* entities, std::vector<int>* codes, int entity, int code);

  // References by what they name. [InteractionReferences.cpp]
  // All as they are now, in the order of the pairs: what changes later leaves this alone.
  ReferenceMap GetReferenceMap() const;
  // The key is the entity together with the instance. Face 12 seen through two instances has two
  // keys, and a null instance means the face as it lies in the part itself.
  void AddToReferenceMap(int entity, Instance* instance, Reference* reference);
  // Needs the same entity and instance that were given when the reference was added. If either has
  // changed since, remove with the old pair first and then add with the new one.
  void RemoveFromReferenceMap(int entity, Instance* instance, Reference* reference);
  void InterfaceSetOnReferences();
  VirtualVertex* FindCommonVirtualVertex(const std::vector<Reference*>& references,
                                         const Vec* position = nullptr) const;
  void FindReferencesOutsideParts(std::vector<Reference*>& withoutBody,
                                  std::vector<std::pair<TaggedEntity*, QORBody>>& withBody,
                                  const std::set<int>& leftOutBodies);
  // Mind the order of the lists: those with a body come first here, while
  // FindReferencesOutsideParts starts with those without. Both lists here have the same type, so a
  // mix-up compiles.
  int GetVirtualGeometryReferences(std::vector<Reference*>& withBody, std::vector<Reference*>& withoutBody) const;
  // Entities that have a reference: free geometry on a body, and all that lies on none. Answers how many.
  int GetGeometryReferenceEntities(std::vector<int>& onBody, std::vector<int>& onNone) const;
  std::vector<Reference*> GetCurveReferences(const QORBody& body);
  // Static: the answer depends on the pair alone and not on what the interaction has seen.
  static bool IsFreeGeometryRefDefPair(const RefDefPair& pair);
  // Behind each pair without an instance, the same entity in all instances of its part.
  std::vector<RefDefPair> ExpandRefDefPairsToInstances(const std::vector<RefDefPair>& pairs);
  bool PositioningReferencesExist() const;
  Reference* TrueMemberForRedundantRefDefPair(const RefDefPair& pair);

  // Attribute definitions, found or made on first use; test attributes. [InteractionAttributes.cpp]
  static bool IsTestAttributeCollectorActive();
  static int IncrementTestAttribute(const std::string& name);
  // A whole number given as amount is converted to double. Without an amount the call goes to the
  // other overload, as when the constructor counts interactions.
  static double IncrementTestAttribute(const std::string& name, double amount);
  // This overload has to stay: without it a string literal would go to the bool overload, since a
  // pointer converts to bool, and would be stored as true.
  static void InsertTestAttribute(const std::string& name, const char* value);
  // Only int, bool and text have overloads. A double fits int and bool equally well, so the call
  // is ambiguous and does not compile; convert it on purpose at the place of the call.
  static void InsertTestAttribute(const std::string& name, int value);
  static void InsertTestAttribute(const std::string& name, bool value);
  static void InsertListTestAttribute(const std::string& name, const std::string& value);

  // Profiles, 3D sketches and sections. [InteractionProfiles.cpp]
  std::vector<RefDefPair> GatherAllReferenceableProfileEntities();
  QOR::ResultType ComputeChangeableEntities(std::vector<RefDefPair>& pairs);
  void DetermineScalableProfileEntities(const std::vector<RefDefPair>& seeds, RefDefPairSet& found,
                                        RefDefPairSet& visited);
  bool TestMergeCoiVerticesOfProfileBodies(bool uniteFirst);
  // Two answers: whether the vertex can be merged, and in result how the question itself went. The
  // latter is a plain int here and not a QOR::ResultType, so the two kinds of code must not be
  // mixed.
  bool VertexIsMergeable(int vertex, int& result);
  void VertexSetMergeable(int vertex, bool isMergeable, int& result);
  std::vector<int> GetSectionEntities(int entity) const;
  std::vector<int> GetSectionEntitiesIncludingVertices(int entity) const;
  // Goes the other way from GetSectionEntities. Both directions answer with lists, so do not count
  // on one section entity for each source entity, or the reverse.
  std::vector<int> GetSourceEntities(int sectionEntity) const;
  bool IsASectionEntity(int entity) const;
  // The list of sections is optional; leave it out when yes or no is enough.
  bool IsASourceEntityForSection(int entity, std::vector<Section*>* sections = nullptr) const;
  bool IsTheInstanceSectioned(Instance* instance) const;
  bool GetSectionsUsingRefDefPair(const RefDefPair& pair, std::vector<Section*>& sections) const;
  bool FindSectionReferringToRefDefPair(const RefDefPair& pair, Section*& section) const;

  // Features, connectors and plates. [InteractionFeatures.cpp, InteractionCallbacks.cpp]
  bool ContainsKYMFeatures();
  bool DeleteOrphanUnderOnlyFeatures();
  bool DeleteFeature(int feature, bool delabelOnly);
  bool RPFRemoveRecreateCallbacksAreSet() const;
  // Only the entity under the feature must be received. The master feature and the siblings are
  // optional, and null leaves them out.
  bool GetRigidFeatureSingleUnder(int feature, int& under, int* masterFeature = nullptr,
                                  std::vector<int>* siblings = nullptr);
  bool GetHoleFeatureData(int feature, HoleFeatureDataUnit& hole);
  void IdentifyNotchBlends(const std::vector<int>& faces, std::vector<int>& notchBlends,
                           std::vector<BlendDataUnit>& blends);
  // A reference cannot be null, so hasTransform says whether transform means anything. A caller
  // without one still has to pass some Xform and set the flag to false.
  void CallFeaturePostApplyCallback(int feature, int body, const Xform& transform, bool hasTransform);
  bool IsCornerThicknessFace(int face);
  // The factor takes up the return value, and no double is set aside to mark a failure; look at
  // result before using the number.
  double ConnectorGetNeutralFactor(int connector, QOR::ResultType& result);
  void ConnectorSetNeutralFactor(int connector, double factor, QOR::ResultType& result);
  double ConnectorGetOperationNeutralFactor(int connector, QOR::ResultType& result);
  bool ConnectorIsInWrapCut(int connector, std::vector<WrapCut*>& wrapCuts) const;
  bool PlateGetWrapCuts(int plate, std::vector<WrapCut*>& wrapCuts) const;
  // Those that go along with the face's plate: not its borders, nor any when its own thickness is being dragged.
  void RemoveFacesRigidWithPlate(int face, std::vector<int>& faces);
  // Either list may be left out, for instance by a caller that needs only the returned number.
  int CheckBodyPlateInvalidities(const QORBody& body, std::vector<int>* entities = nullptr,
                                 std::vector<QOR::InvalidityType>* types = nullptr);

  // Prepares the change in which a tool body takes the place of a rigid feature's faces. It may give the feature a new
  // shape; then the feature is replaced. [InteractionReintegration.cpp]
  QOR::ResultType SetupReintegrateOperations(int feature, const QORBody& toolBody, const Xform& transform,
                                             const RPFReintegrateData& data, FaceChanger& changer, bool isReplaced,
                                             std::map<int, int>& newFaces);
  // Shares its arguments with SetupReintegrateOperations up to newFaces and adds two tags that it
  // writes for the caller. Change the common arguments in both declarations together.
  QOR::ResultType SetupReintegrateOperationsForPFOnAlternateBody(int feature, const QORBody& toolBody,
                                                                 const Xform& transform, const RPFReintegrateData& data,
                                                                 FaceChanger& changer, bool isReplaced,
                                                                 std::map<int, int>& newFaces, int& alternateFeature,
                                                                 int& alternateMapping);

  // Face regions and the mapping to alternate bodies. [InteractionAlternates.cpp]
  std::set<int> FindConnectedFaces(int face, const std::set<int>& allowed);
  // The positions of equal tags in two lists.
  static int FindCommonEntities(const std::vector<int>& first, const std::vector<int>& second,
                                std::vector<std::pair<int, int>>* positions = nullptr);
  // The two maps run in opposite directions: faceFeature leads from a face to one feature,
  // featureFaces from a feature to a list of faces. The set of unassigned features is not const,
  // so hand in a copy if the original is still needed.
  QOR::ResultType MapFaceRegionsToFeatures(const std::vector<int>& faces, const std::set<int>& singleFaces,
                                           const std::set<int>& allowed, const std::map<int, int>& faceFeature,
                                           std::set<int>& unassignedFeatures,
                                           std::map<int, std::vector<int>>& featureFaces);
  QOR::ResultType FormAlternateMappingData(MappingData& source, MappingData*& made);

  // Relations, patterns and other objects of an entity. [InteractionLookups.cpp]
  // Once for each reference that names it.
  int GetRelationsForEntity(int entity, std::vector<Relation*>* relations = nullptr) const;
  bool IsFindCoplaxisReference(Reference* reference) const;
  bool IsFindSymmetryPlaneReference(Reference* reference) const;
  static bool IsRelationTypeQueryable(QOR::RelationType type);
  int GetRelationsOfTypeForEntity(int entity, QOR::RelationType type,
                                  std::vector<Relation*>* relations = nullptr) const;
  // The subtype comes as a pointer so that it can be absent, which a plain enum value could not
  // express. IsRefDefPairFixed in contrast demands one.
  bool EntityHasRelationOfType(int entity, QOR::RelationType type, const QOR::RelationSubtype* subtype = nullptr);
  bool IsRefDefPairFixed(const RefDefPair& pair, QOR::RelationSubtype subtype,
                         std::vector<RefDefPair>* fixed = nullptr);
  bool IsEntityUsedAsRelationshipReferenceGeometry(int entity);
  bool AreFacesInPatternOccurrence(Pattern* pattern, int occurrence, const std::vector<int>& faces);
  // The reverse of AreFacesInPatternOccurrence: there the pattern and the occurrence are given,
  // here they are looked up and written for the caller. Use them only after the answer true.
  bool FindPatternOccurrenceOfFaces(const std::vector<int>& faces, Pattern** pattern, int& occurrence);
  bool AreEntitiesInSameRigidOccurrence(const std::vector<int>& entities);
  std::vector<int> FaceCollectPatternedAndRigidFaces(int face);
  static bool IsTopolGeometryClassSupported(int geometryClass);
  // Position, direction and radius can each be left out, so the function also serves as a mere
  // test of the face.
  bool GetPlanarBlendAxis(int face, Vec* position = nullptr, Vec* direction = nullptr, double* radius = nullptr);
  // Both arguments have the same type and are open to change, so swapping them compiles. The first
  // is what may vary, the second what it is held against.
  QOR::ResultType RunRelationFinder(RelationFinderInputData& vary, RelationFinderInputData& environment);
  // What a configure governs, for the host.
  void GetConfiguredEntities(RefDefPairSet& outside, RefDefPairSet& configured, RefDefPairSet& notConfigured);
  // The index counts within one kind of pattern, as CountCircularPatterns does. The same index
  // given to GetRectangularPattern or GetUserDefinedPattern names a different object.
  CircularPattern* GetCircularPattern(int index) const;
  RectangularPattern* GetRectangularPattern(int index) const;
  Pattern* GetUserDefinedPattern(int index) const;
  std::vector<Reference*> GetRectangularPatternsMissingFaces() const;
  std::vector<Pattern*> FindPatternsContainingEntity(int entity);
  bool IsStructureSupportedForSparseSolving(Pattern* pattern);
  bool IsSupportingOffsetChamferConstructions() const;
  std::set<int> GetFacesOfPatternsBeingEdited();

  // Questions about the model that need more than Model() answers. [InteractionModelQueries.cpp,
  // InteractionSlotdogs.cpp, InteractionModelDataCache.cpp]
  void ModelDataCacheSetAllowAdditionalExpansion(bool allow);
  int FaceIdentifyBlendsForAPI(const KYMIdentifyBlendsOptions* options, const std::vector<int>& faces,
                               QOR::BlendIdentifyType type, BlendChainDataUnit* chain, std::vector<int>* blends,
                               QOR::ResultType* result);
  // The blend between the faces is optional and can be left out when only the answer matters.
  bool AreFacesNotchBlendAndConstructionUnder(int a, int b, int* blend = nullptr);
  int FaceFindSlotdogs(int face, std::vector<Slotdog>& slots);
  // Whether the face is the narrower end of a slot. The lists are it and the other end, and the faces of the slot's
  // sides.
  bool IsSmallerSlotdogAxialEnd(int face, TagGroups* planeConnectors = nullptr, std::vector<int>* ends = nullptr);
  bool FaceIsWrapCutFace(int face, std::vector<WrapCut*>& wrapCuts) const;
  bool EntityIsEdgeOfLoop(int entity);
  bool AreFacesRigid(const std::vector<int>& faces);
  bool AreRelationsSatisfied() const;

  // What hangs on changing faces, and what a blend or chamfer rests on. [InteractionDependents.cpp]
  QOR::ResultType FindAllDependentDataRecursivelyFromFaces(QOR::Version version, double tolerance,
                                                           bool includeMutuallyDependentBlends,
                                                           const std::set<int>& faces, ReblendChainArray& reblends,
                                                           OffsetDataArray& offsets, ChamferChainArray& chamfers,
                                                           LaminarEdgeControlDataUnitArray& laminarEdges,
                                                           CoincidentControlDataArray& coincidents);
  // maximumLevel bounds how deep the search goes. The groups come back through the last argument,
  // in the form that AreFacesShellLike uses too.
  bool FindTerminalUndersOfBlendOrChamfer(int entity, int maximumLevel, TagGroups& terminalGroups);
  bool CanPlaneRestOnOthers(int face);  // whether planes of its body can be blends or chamfers
  bool FindChamfersInOffsets(int face, std::vector<int>* ownSide, std::vector<int>* otherSide, QOR::ResultType* result);
  bool AreFacesShellLike(int a, int b, bool useBlendUnders, TagGroups& groups);
  // Keeps the groups disjoint; answers the index of the group that took the items.
  static int AddMergingGroup(TagGroups& groups, const std::vector<int>& items);

  // One staged edit, from configure to end. [InteractionOperation.cpp]
  bool OperationConfigure(QOR::ResultType& result);
  void OperationPropagate(const std::vector<Reference*>& references, QOR::ResultType& result);
  QOR::ResultType OperationResetConfigure();
  bool OperationProcessLateRules(QOR::ResultType* result);
  bool OperationPreviewConfigure(const std::vector<int>& entities, QOR::ResultType& result);
  // Follows a configure that succeeded. From here on the step functions supply new values, and
  // OperationUpdate brings the model to them.
  QOR::ResultType OperationStart();
  // Answers twice: the returned status tells about the update, result about the call. Neither
  // replaces the other, so look at both.
  QOR::UpdateStatus OperationUpdate(QOR::ResultType& result);
  QOR::UpdateStatus OperationSnapUpdate(const std::vector<Object*>& objects,
                                        std::vector<QOR::SnappingConditionStatus>& statuses, QOR::ResultType& result);
  // One of the two ways out of a started edit, the other being OperationAbort.
  QOR::ResultType OperationEnd();
  QOR::ResultType OperationAbort();
  QOR::ResultType OperationClear();
  QOR::ResultType OperationGetSolveInformation(int tag, QOR::SolveStatus& status,
                                               QOR::GeometryMobilityStatus& mobility);
  void GetSolveStatus(TaggedEntity* object, Solver* solver, QOR::SolveStatus& status, QOR::ResultType& result);
  bool CheckEntityForSolveInformation(int tag, Solver* solver, QOR::ResultType* result);
  bool OperationConfigured() const;
  // Not the same question as OperationConfigured: a configure that failed has been attempted
  // although nothing is configured.
  bool ConfigureHasBeenAttempted() const;
  bool OperationStarted() const;
  bool OperationSolveInformationAvailable() const;
  bool IsC2ConfigureOrPropagateInProgress();
  // Put in the negative: true is the refusal, and result then has the reason. Setters that return
  // a QOR::ResultType can pass it on to the host.
  bool OptionsCannotBeChanged(QOR::ResultType& result) const;
  bool ShouldKeepUpdateManager() const;
  bool CanDestroyObject(Object* object);
  std::vector<TaggedEntity*> GetAllFoundObjects() const;
  Operation* GetOperation() const;
  // The interaction keeps ownership of the solver; do not delete it, nor hold the pointer beyond
  // the edit.
  Solver* GetSolver() const;
  // The constructor makes an operations manager but no update manager, so one has to be made
  // before the first update. The destructor drops it ahead of the operations manager.
  bool CreateUpdateManager();
  void EnsureUpdateManager();  // makes it, or clears the one there is

  // Staging an edit, one function for each kind. [InteractionStaging.cpp]
  QOR::ResultType OperationSetChangeConnectorNeutralFactor(const std::vector<int>& connectors,
                                                           const std::vector<double>& factors);
  QOR::ResultType OperationSetChangeSheetMetalThicknessValues(const std::vector<int>& entities,
                                                              const std::vector<double>& thicknesses);
  QOR::ResultType OperationSetCreateOffset(const TagGroups& faces, const TagGroups& otherFaces,
                                           const std::vector<double>& offsets, CreateOffsetOptions* options);
  QOR::ResultType OperationSetDragBlendRadius(const std::vector<int>& blends);
  QOR::ResultType OperationSetDragByTransform();
  QOR::ResultType OperationSetDragCircularFacePatternSpacing(CircularPattern* pattern);
  QOR::ResultType OperationSetDragConicRho(const std::vector<int>& faces);
  QOR::ResultType OperationSetDragEqualRelationsValue(const std::vector<Relation*>& relations);
  // Staging fixes the line and the starting point; OperationStepDragLinear then brings only the
  // new point. All three arguments are a Vec, so the compiler does not notice a wrong order.
  QOR::ResultType OperationSetDragLinear(const Vec& point, const Vec& direction, const Vec& start);
  QOR::ResultType OperationSetDragOffsetValues(const std::vector<int>& faces, OffsetFacesOptions* options);
  // Works like the linear drag, with the normal of a plane in place of the direction of a line.
  QOR::ResultType OperationSetDragPlanar(const Vec& point, const Vec& normal, const Vec& start);
  QOR::ResultType OperationSetDragRadiateValues(const TagGroups& faces, const Vec& centre, const Dir& direction);
  // X and Y spacing are staged and stepped by separate functions. Step with the one that belongs
  // to the direction that was staged.
  QOR::ResultType OperationSetDragRectangularFacePatternXSpacing(RectangularPattern* pattern);
  QOR::ResultType OperationSetDragRectangularFacePatternYSpacing(RectangularPattern* pattern);
  QOR::ResultType OperationSetDragRelationValue(Relation* relation);
  // The axis is given once, here; the steps then carry nothing but an angle.
  QOR::ResultType OperationSetDragRotate(const Vec& axisPoint, const Vec& axisDirection);
  QOR::ResultType OperationSetDragScaleValue(const std::vector<int>& entities, const Vec& centre);
  QOR::ResultType OperationSetDragShellThickness(const std::vector<int>& faces, bool onBothSides);
  QOR::ResultType OperationSetEditChamfers(const std::vector<std::vector<ChamferDataUnit>>& chains);
  // The spacing is a pointer so that it can be absent, which 0.0 could not say.
  QOR::ResultType OperationSetEditCircularFacePattern(CircularPattern* pattern,
                                                      const std::vector<QOR::EditFacePatternActionType>& actions,
                                                      const double* spacing);
  QOR::ResultType OperationSetEditCorners(const std::vector<Corner*>& corners);
  QOR::ResultType OperationSetEditFeatures(const std::vector<int>& features);
  // Each direction has its own actions and its own spacing pointer, so one can be given without
  // the other. Both pairs have equal types; keep X before Y.
  QOR::ResultType OperationSetEditRectangularFacePattern(RectangularPattern& pattern,
                                                         const std::vector<QOR::EditFacePatternActionType>& xActions,
                                                         const std::vector<QOR::EditFacePatternActionType>& yActions,
                                                         const double* xSpacing, const double* ySpacing);
  QOR::ResultType OperationSetEntityChanges(const std::vector<EntityChangeDataUnit>& changes);
  QOR::ResultType OperationSetNewEquivalenceClass(EquivalenceClass* equivalenceClass);
  QOR::ResultType OperationSetNewRelation(Relation* relation);
  QOR::ResultType OperationSetReplace(const std::vector<int>& faces, const std::vector<int>& tools,
                                      const std::vector<int>& features, ReplaceOptions* options);
  QOR::ResultType OperationSetTaper(const std::vector<int>& faces, const TagGroups& groups,
                                    const std::vector<double>& angles, const Vec& direction, TaperOptions* options);

  // Steps of the staged edit and what it answers. [InteractionSteps.cpp, InteractionOperation.cpp]
  QOR::ResultType OperationStepDragLinear(const Vec& point);
  QOR::ResultType OperationStepDragPlanar(const Vec& point);
  QOR::ResultType OperationStepDragRotate(double angle);
  QOR::ResultType OperationStepDragByTransform(const KernelMatrix& transform);
  QOR::ResultType OperationStepDragScaleValue(double scale);
  QOR::ResultType OperationStepDragConicRho(const std::vector<double>& rhos);
  QOR::ResultType OperationStepDragRadiateValues(const std::vector<double>& first, const std::vector<double>& second);
  QOR::ResultType OperationStepDragBlendRadius(double radius);
  QOR::ResultType OperationStepDragOffsetValues(const std::vector<double>& offsets);
  QOR::ResultType OperationStepDragShellThickness(double thickness);
  QOR::ResultType OperationStepDragCircularFacePatternSpacing(CircularPattern& pattern, double spacing);
  QOR::ResultType OperationStepDragRectangularFacePatternXSpacing(RectangularPattern& pattern, double spacing);
  QOR::ResultType OperationStepDragRectangularFacePatternYSpacing(RectangularPattern& pattern, double spacing);
  // The relation is named again at each step, together with its new value, although staging has
  // named it already.
  QOR::ResultType OperationStepDragRelationValue(Relation* relation, double value);
  // From here on most questions return the outcome and write the value to the argument.
  // OperationGetDragValue and OperationGetFaceDragValue do it the other way round: they return the
  // value and write the outcome.
  QOR::ResultType OperationGetShellOffsetTypeFlag(bool& isOffsetOnBothSides);
  QOR::ResultType OperationGetDragPlanarDirections(Vec& direction1, Vec& direction2);
  QOR::ResultType OperationGetDirection(Vec& direction);
  QOR::ResultType OperationGetDragCurrentPoint(Vec& point);
  QOR::ResultType OperationGetInitialDragPoint(Vec& point);
  QOR::ResultType OperationGetPosition(Vec& position);
  QOR::ResultType OperationGetDragTransform(KernelMatrix& transform);
  QOR::ResultType OperationGetDragScaleValue(double& scale);
  QOR::ResultType OperationGetDragBlendRadius(double& radius);
  double OperationGetDragValue(Object* object, QOR::ResultType& result);  // of the first operation without an object
  double OperationGetFaceDragValue(int face, QOR::ResultType& result);
  QOR::ResultType OperationGetSeedData(std::vector<RefDefPair>& seeds);
  QOR::ResultType OperationGetEntityChanges(std::vector<EntityChangeDataUnit>& changes);
  void OperationGetMissedRelationships(QOR::Array<QOR::MissedRelationshipData>& relationships, int options,
                                       QOR::ResultType& result);
  QOR::ResultType OperationGetChangingEntities(std::vector<int>& entities);
  QOR::ResultType OperationGetObjects(std::vector<TaggedEntity*>& objects);
  int OperationGetOptions(int index, QOR::ResultType* result);
  QOR::ResultType OperationGetOriginalFoundRelationships(QOR::Array<QOR::GeometricRelationshipData>& relationships);
  QOR::ResultType OperationGetUpdatedEntities(std::set<int>& first, std::set<int>& second);

  // What the staged edit concerns. [InteractionOperationQueries.cpp]
  QOR::OperationType GetOperationType() const;
  bool GetOperationNeutralFactorConnectors(std::vector<int>& connectors) const;
  bool IsFaceInOffsetOperation(int face) const;
  bool IsEquivalenceClassUsedInOperation(EquivalenceClass* equivalenceClass) const;
  bool IsFaceBeingReplaced(int face) const;
  bool IsTemporaryNotchBlendLabelled(int face) const;
  // The manager is an argument, so the question can be put to one other than the interaction's own
  // operationsManager_. GetPatternsOfSpacingOperation takes it for the same use.
  std::vector<Pattern*> GetPatternsOfEditFacePatternOperation(OperationsManager* operations) const;
  std::vector<Pattern*> GetPatternsOfSpacingOperation(OperationsManager* operations) const;

  // Edits without the staged protocol. [InteractionDirectDrags.cpp]
  QOR::ResultType DragByTransformStart();
  QOR::ResultType DragByTransformAboutReferenceStart(Reference* reference);
  // Unlike OperationStepDragByTransform, which returns only the outcome of the step, this also
  // answers with the status of an update.
  QOR::UpdateStatus DragByTransformStep(const KernelMatrix& transform, QOR::ResultType& result);
  QOR::ResultType DragByTransformEnd();
  QOR::ResultType DragLinearStart(const Vec& point, const Vec& direction, const Vec& start);
  QOR::UpdateStatus DragLinear(const Vec& point, QOR::ResultType& result);
  QOR::ResultType DragLinearEnd();
  QOR::ResultType DragPlanarStart(const Vec& point, const Vec& normal, const Vec& start);
  QOR::ResultType DragPlanarEnd();
  QOR::ResultType DragRelationValueStart(Relation* relation);
  QOR::UpdateStatus DragRelationValue(double value, QOR::ResultType& result);
  QOR::ResultType DragRelationValueEnd();
  // A single call with neither a start nor an end to pair it with. No QOR::ResultType is given
  // either, so the returned status is all a caller learns.
  QOR::UpdateStatus EditCircularPatternSpacing(CircularPattern* pattern, double spacing);
  QOR::UpdateStatus EditRectangularPatternXSpacing(RectangularPattern* pattern, double spacing);
  QOR::UpdateStatus EditRectangularPatternYSpacing(RectangularPattern* pattern, double spacing);
  // The manager may be left out, so null has to remain a valid argument.
  QOR::UpdateStatus Update(OperationsManager* operations = nullptr);

  // The common geometry of classes, and virtual vertices, after an edit in which they took no part.
  void BringGeometryToItsMembers();

  // Free geometry, wire bodies and features made for the host; a tag of 0 is a refusal.
  // [InteractionConstructionGeometry.cpp]
  int CreateCircle(const Vec& centre, const Dir& axis, double radius, const Dir& xAxis, QOR::ResultType& result);
  int CreateConic(const ConicDef& conic, QOR::ResultType& result);
  // Here both directions come before the radii, whereas CreateCircle has its radius between them.
  // The two radii are plain doubles: the major one goes first.
  int CreateEllipse(const Vec& centre, const Dir& axis, const Dir& xAxis, double majorRadius, double minorRadius,
                    QOR::ResultType& result);
  int CreateLine(const Vec& position, const Dir& direction, QOR::ResultType& result);
  int CreatePlane(const Vec& position, const Dir& normal, QOR::ResultType& result);
  int CreatePoint(const Vec& position, QOR::ResultType& result);
  int CreateSplineCurve(const BcurveDef& curve, QOR::ResultType& result);
  // The base curve is given by its tag. The distance alone does not settle where the new curve
  // lies; side tells on which side of the base it goes.
  int CreateOffsetCurve(int baseCurve, double distance, QOR::OffsetCurveSide side, const BcurveDef* approximation,
                        QOR::ResultType& result);
  // Has no result argument: a tag of 0 is the only sign of a refusal and carries no reason.
  int CreateHoleFeature(const HoleFeatureDataUnit& hole);
  // A std::map keeps its keys sorted, so whoever fills connectedEnds needs the full CurveEnd and
  // an ordering for it; this header needs only the name.
  bool CreateWireBodies(const std::vector<int>& curves, const std::vector<std::pair<double, double>>& intervals,
                        const std::map<CurveEnd, std::vector<CurveEnd>>& connectedEnds, bool asSingleBody,
                        std::vector<int>& bodies, std::vector<int>& edges, QOR::ResultType& result);
  SharedList<int> GetCreatedGeometries() const;
  bool IsCreatedGeometry(int geometry) const;
  // For geometry that gets a new tag: what the interaction lists as created has to follow, or
  // IsCreatedGeometry would go on answering for the old one.
  void ReplaceCreatedGeometry(int oldGeometry, int newGeometry);

  // Options of the host. A changed value is undoable unless said otherwise. [InteractionOptions.cpp]
  QOR::ResultType SetExactDragging(bool isExact);
  // Setters that return a QOR::ResultType can refuse, and the caller has to look. Those that
  // return void, such as SetStepFaceType, have no means of telling the host that nothing changed.
  QOR::ResultType SetStepFaceTypeDragging(QOR::StepFaceType type);
  void SetStepFaceType(QOR::StepFaceType type);
  QOR::ResultType SetGrowFaceType(QOR::GrowFaceType type);
  void SetPreviewMode(QOR::PreviewMode mode);
  void SetSolutionDataMode(QOR::SolutionDataMode mode);
  void SetRepairDistantClashMode(QOR::RepairDistantClashMode mode);
  QOR::ResultType SetModellingTolerance(double tolerance);
  void SetMergeFaces(bool merge);
  void SetAllowSelfIntersectingProfileBodies(bool allow);
  void SetAutoRelaxOverdefined(bool relax);
  QOR::ResultType SetAdaptiveLiftMode(bool isOn);
  QOR::ResultType SetIncludeMutuallyDependentBlends(bool include);
  void SetBetweenStatusChecking(bool check);
  void SetCreateFoundDataOption(QOR::CreateFoundDataType type);
  void SetConfigureSolveChecking(bool check);
  void SetUseBlendRadiusChangeBehaviourControl(bool use);
  void SetAllowCallbackBendConstructions(bool allow);
  void SetBlendRadiusChangeBehaviourAutomaticType(QOR::BlendRadiusChangeBehaviourAutomaticType type);
  void SetBlendRadiusChangeBehaviourAutomaticRadiusRatio(double ratio);
  void SetDiscoveredCPFUpdateBehaviour(QOR::DiscoveredCPFUpdateBehaviourType type);
  QOR::ResultType SetConnectorAxisType(QOR::ConnectorAxisType type);
  void SetSolverOverDefinedRegionsUsingAPI(bool use);  // not undone
  void SetRPFFeaturesMultibodySupportFlag(bool support);
  void SetPositionContourFlangeBends(bool position);
  void SetUpdateMethod(QOR::UpdateMethod method);
  void SetProfileSolverType(QOR::ProfileSolverType type);
  void SetUpdateSteppingMode(QOR::UpdateSteppingMode mode);
  void SetOperationDetachMode(QOR::OperationDetachMode mode);
  void SetOperationDetachData(const OperationDetachDataUnit& data);
  void SetSmallChangeReportingFlag(bool report);
  void SetGenerateTippingRulesOnDirectedDistanceEnds(bool generate);  // not undone
  // A plain number to the interaction. If the host keeps a pointer in it, what it points to stays
  // the host's to own and to free.
  void SetClientData(std::uint64_t data);                             // not undone
  QOR::ResultType GetGeometricFindData(QOR::GeometricFindData& data) const;
  // Takes the whole set at once. To alter a single field, read the data with GetGeometricFindData,
  // change the field and hand everything back.
  QOR::ResultType SetGeometricFindData(const QOR::GeometricFindData& data);

  // Callbacks of the host. [InteractionCallbacks.cpp]
  void SetFeatureProcedureCallback(QOR::FeatureProcedureCallback callback);
  void SetFeatureTransformCallback(QOR::FeatureTransformCallback callback);
  void SetFeatureRemakeCallback(QOR::FeatureRemakeCallback callback);
  void SetReplaceToolBodyCallback(QOR::ReplaceToolBodyCallback callback);
  // The four are set by one call, so replacing one of them means passing the other three again.
  void SetComplexProceduralFeatureCallbacks(QOR::ComplexFeatureRemoveCallback remove,
                                            QOR::ComplexFeatureRecreateCallback recreate,
                                            QOR::ComplexFeaturePriorityCallback priority,
                                            QOR::ComplexFeatureConstructionCallback construction);
  void SetFeaturePostApplyCallback(QOR::FeaturePostApplyCallback callback);
  // Remove and recreate belong together, and RPFRemoveRecreateCallbacksAreSet asks about the pair.
  void SetRigidProceduralFeatureRemoveRecreateCallbacks(QOR::RigidFeatureRemoveCallback remove,
                                                        QOR::RigidFeatureRecreateCallback recreate);
  // userData is untyped and remains the host's: the interaction cannot delete it properly through
  // a void pointer. It has to stay valid as long as the callback can be called.
  void SetClashCallback(QOR::ClashCallback callback, void* userData, const char* name);
  void SetSurfaceExtensionCallback(QOR::SurfaceExtensionCallback callback);
  bool SurfaceExtensionCallbackIsSet() const;

  // What updates leave for the host. [InteractionResults.cpp]
  bool TrackingGetTrackChanges() const;
  void TrackingSetTrackChanges(bool track);
  bool TrackingGetMergeCallbackData() const;
  void TrackingSetMergeCallbackData(bool merge);
  bool TrackingGetReportUpdateData() const;
  void TrackingSetReportUpdateData(bool report);
  // The entries are held by unique_ptr in a list that stays here, so the caller gets neither
  // ownership nor a copy. A pointer to an entry must not be kept once the list may have changed.
  const std::vector<std::unique_ptr<TrackingData>>& TrackingGetBrentaLabelData() const;
  const std::vector<std::unique_ptr<TrackingData>>& TrackingGetBrentaMapData() const;
  const std::vector<std::unique_ptr<TrackingData>>& TrackingGetQORData() const;
  const std::vector<std::unique_ptr<TrackingData>>& TrackingGetQORUpdateData() const;
  // The vector is the caller's own, but the units it points to are not; do not delete them.
  std::vector<const FeatureTrackingUnit*> GetFeatureTracking() const;
  // A reference to the member: faces added later through SetFaceChangedFaces appear in it. Copy
  // the set if it has to stay as it is.
  const std::set<int>& GetFaceChangedFaces() const { return faceChangedFaces_; }
  void SetFaceChangedFaces(const std::set<int>& faces);  // adds them
  const std::set<int>& GetCutAndPasteFaces(int* count = nullptr) const;
  void SetCutAndPasteFaces(const std::set<int>& faces);  // adds them
  // Adds to the count and leaves the set alone, so the two can differ. Adding faces {4, 5} and
  // then {5, 6} gives a set of three, while increasing by 2 each time gives a count of 4.
  void IncreaseCutAndPasteCount(int number) { cutAndPasteCount_ += number; }
  const std::set<int>& GetFacesThatMoved() const { return facesThatMoved_; }
  void SetFacesThatMoved(const std::set<int>& faces);
  void ClearUpdateMethodFaces();
  // Gives access to what the interaction keeps, so a later SetCachedSolutionChangeData can alter
  // what the caller sees. GetCopyOfCachedSolutionChangeData is for those who need it unchanged.
  const SolutionChangeData& GetCachedSolutionChangeData() const;
  bool GetCopyOfCachedSolutionChangeData(SolutionChangeData& data) const;
  void SetCachedSolutionChangeData(const SolutionChangeData& data);
  void SetRigidObjectGroups(StructureObject* structure, const ObjectGroups& groups);
  // Asks for the groups stored under one structure, whereas GetRigidObjectGroups accepts an object
  // of any kind.
  ObjectGroups GetRigidObjectGroupsOfObject(StructureObject* structure) const;
  ObjectGroups GetRigidObjectGroups(Object* object);
  void RemoveRigidObjectGroupsOfObject(TaggedEntity* object);

  // Validity. [InteractionValidity.cpp]
  int CheckForBXBodyAndPlateAndBendInvalidities(const QORBody& body, std::vector<int>* entities = nullptr,
                                                std::vector<QOR::InvalidityType>* types = nullptr);
  // First half of a check in two steps: it sorts the tags by kind of item into one map for
  // entities and one for objects. CheckItems takes these same two maps, so the host can look at
  // the work before it is done.
  std::uint64_t FindItemsToCheck(const std::vector<int>& tags, const std::vector<QOR::CheckItemType>& wanted,
                                 std::map<QOR::CheckItemType, std::vector<int>>& entityItems,
                                 std::map<QOR::CheckItemType, std::vector<Object*>>& objectItems,
                                 QOR::ResultType& result);
  // Second half: takes the maps as FindItemsToCheck left them and does not change them. What it
  // finds comes back in the two lists.
  std::uint64_t CheckItems(const std::map<QOR::CheckItemType, std::vector<int>>& entityItems,
                           const std::map<QOR::CheckItemType, std::vector<Object*>>& objectItems,
                           std::vector<int>& tags, std::vector<QOR::InvalidityType>& types);
  bool IsSelectionEmpty() const;
  void TestAddSelectedReference(Reference* reference);

 private:
  // The pairs come from MapSeenBodiesForCompare, with bodies of this interaction as keys and those
  // of the other as values.
  bool CompareBodiesAndKYMAttributes(Interaction& other, const std::map<QORBody, QORBody>& pairs, double tolerance,
                                     bool isStrict, bool compareIdentifiers);
  bool DoIORigidObjectGroups(SnapshotXMLIO& io);
  bool DoIOCreatedGeometries(SnapshotXMLIO& io);
  // The destructor calls this inside a TidyUp, which may be cut short for want of memory. Objects
  // that are then still tagged are released one by one in the loop that follows it.
  void DestroyOwnObjects();

  // The field is named by a pointer to member, so one template serves options of different types.
  // Value is deduced from both arguments and must agree: an int literal for a double field does
  // not compile. As the body is not in this header, a source file that uses the template needs its
  // definition at hand.
  template <class Value>
  void SetOption(Value InteractionOptions::*option, const Value& value);
  // The variant for options that a staged edit depends on: it can refuse, and the setter passes
  // the result on to the host.
  template <class Value>
  QOR::ResultType SetOptionUnlessStaged(Value InteractionOptions::*option, const Value& value);

  void DestroyRepeatedReferences();
  void DeleteReplacedBodies();
  // Takes any callable, so the functions for lines, planes, points and the like can share the
  // handling of result and give only the making itself.
  template <class Make>
  int CreateGeometry(QOR::ResultType& result, Make make);
  void ClearFinders();
  void RecordSiblingFeatureTime();
  template <class Create, class Argument>
  QOR::ResultType StageWithOthers(bool isFit, Create create, const Argument& argument);
  // Kind appears in no argument and cannot be deduced, so each call has to name it in angle
  // brackets.
  template <class Kind>
  QOR::ResultType CheckStepOperation() const;
  // Kind has to be written out, the other types are deduced. The values are taken by plain
  // reference, so a literal or other temporary cannot be passed; give it a name first.
  template <class Kind, class StepFunction, class... Values>
  QOR::ResultType Step(StepFunction step, Values&... values);
  // Here the plain references let the question write its answers straight into the caller's
  // variables. The function is const, but what the references lead to can change.
  template <class Question, class... Values>
  QOR::ResultType AskOperation(Question question, Values&... values) const;
  QOR::ResultType PrepareDirectDrag();
  // The caller says which kind of drag it ends, since the public end functions have no arguments
  // of their own to tell them apart.
  QOR::ResultType EndDirectDrag(QOR::OperationType type);
  // Takes the manager from the caller, so the three public functions for pattern spacing can each
  // prepare an edit and share the rest.
  QOR::UpdateStatus EditPatternSpacing(OperationsManager& operations);
  int CountUnmatchedReferenceAttributes();
  QOR::ResultType SortItemsToCheck(const std::vector<int>& tags, ItemsToCheck& items);
  void FindItemsRelatedToFaces(ItemsToCheck& items);

  // The destructor resets this by hand, before the tag and the partition go. Left to the automatic
  // destruction of members it would go only after the body, when the partition is already deleted.
  Counted<SolutionChangeDataRollable> cachedSolutionChangeData_;

  // These sets hold face tags, each once and in rising order, not in the order in which the faces
  // were reported.
  std::set<int> faceChangedFaces_;
  std::set<int> cutAndPasteFaces_;
  std::set<int> facesThatMoved_;
  // Kept apart from the size of cutAndPasteFaces_, because a face reported twice is stored there
  // only once.
  int cutAndPasteCount_ = 0;

  // Set from the answer of the collector in the constructor, and only when the interaction got a
  // tag. It makes the destructor release the collector exactly when it was obtained.
  bool isCollectingTestAttributes_ = false;
};

}  // namespace VOVERAD019
