#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "adaptors/kernel/KernelTag.h"
#include "geometry/EntityClass.h"
#include "geometry/Interval.h"
#include "geometry/Xform.h"
#include "host/Names.h"

struct BX_DEBUG_BODY_compare_r_s;

namespace VOVERAD019 {

class AttdefCache;
class ConicDef;
class QORBody;
struct AlignedBox;
struct BXReport;
struct AttributeCallbacks;
struct AttributeDefinition;
struct AttributeEvents;
struct BcurveDef;
struct BsurfDef;
struct EllipseDefinition;
struct GeometryDefinition;
struct HoleDetail;
struct KernelVersion;
struct NonAlignedBox;
struct OffsetCurveData;
struct OffsetCurveGroupRecord;
struct SurfaceDiscontinuities;
struct SurfaceIntersections;
struct TopolLocalResult;
struct TrackRecord;

// The system's one door to the modelling kernel: thin questions and changes on the kernel's tags, named by what they
// are asked of. It owns no entity. Curves that the unit labels (AttdefCache) answer as the curves they stand for.
//
// A kernel that fails answers 0, false or an empty list, and outputs keep what they had; a list may also come back
// empty. No list is appended to. Outputs that may be left out are pointers. Geometry made for a body lies in that
// body's partition and part, without one in the current partition.
class BXUtils {
 public:
  BXUtils();
  ~BXUtils();
  BXUtils(const BXUtils&) = delete;
  BXUtils& operator=(const BXUtils&) = delete;

  // Made at the first call.
  AttdefCache& GetAttdefCache();

  // Session and application items. An item holds one pointer; its tag names an object of the unit.
  KernelTag AppitemCreate(void* pointer);
  void AppitemDestroy(const KernelTags& items);
  void AppitemDelete(KernelTag item);
  void* AppitemGetPointer(KernelTag item);
  bool AppitemIs(KernelTag tag);
  KernelTag SessionGetCurrentPartition();
  bool SessionIsRollbackOn();
  bool SessionGetPrecision();  // whether the kernel answers at all
  KernelVersion SessionGetKernelVersion();
  static void MemoryFree(void* kernelArray);
  static unsigned char ToKernelLogical(bool value) { return value ? 1 : 0; }
  static bool FromKernelLogical(unsigned char logical) { return logical == 1; }

  // Reports: the kernel writes the calls between start and stop into a file; the toolkit leaves a report of a change.
  void DebugReportStart(const std::string& fileName, bool includeSession);
  void DebugReportStop();
  bool ReportAsk(KernelTag report, BXReport& answer);
  bool ReportClear(KernelTag report);

  // Partitions and their marks. The lists tell what was created, modified and deleted; one left out is not asked for.
  // With edges asked for, an edge counts as modified when one of its fins is.
  KernelTag PartitionMakePmark(KernelTag partition, KernelTags* created = nullptr, KernelTags* modified = nullptr,
                               KernelTags* deleted = nullptr, bool faces = false, bool edges = false,
                               bool vertices = false);
  // False for a tag that is no mark.
  bool PmarkGoto(KernelTag pmark, KernelTags* created = nullptr, KernelTags* modified = nullptr,
                 KernelTags* deleted = nullptr);
  bool PmarkAskEntities(KernelTag pmark, KernelTags* created, KernelTags* modified, KernelTags* deleted);
  // From one mark to the other, or to the present state when that is 0.
  bool PmarkAskEntitiesOfClasses(KernelTag pmark, const std::vector<int>& kernelClasses, KernelTag otherPmark,
                                 KernelTags* created, KernelTags* modified, KernelTags* deleted);
  bool PmarkIs(KernelTag tag);
  bool PmarkDelete(KernelTag pmark);
  bool PmarksDelete(const KernelTags& pmarks);
  // The mark that the present state comes from; unchanged: nothing happened since.
  KernelTag PartitionGetPmark(KernelTag partition, bool* unchanged = nullptr);
  bool PartitionIsValid(KernelTag partition);
  KernelTag PartitionCreateEmpty();
  bool PartitionDelete(KernelTag partition);
  void PartitionSetCurrent(KernelTag partition);
  KernelTags PartitionGetGeometries(KernelTag partition);
  // Any class of curve finds any curve, and so for surfaces.
  KernelTag PartFindEntityByIdent(KernelTag part, EntityClass entityClass, int identifier);

  // Classes. The geometry class is that of the entity's geometry, or of a geometry itself.
  static EntityClass KernelClassToEntityClass(int kernelClass);
  static int EntityClassToKernelClass(EntityClass entityClass);
  int EntityAskKernelClass(KernelTag entity);
  EntityClass EntityGetClass(KernelTag entity);
  EntityClass EntityGetGeometryClass(KernelTag entity);
  KernelTag EntityGetGeometry(KernelTag entity);
  int EntityGetGeometryKernelClass(KernelTag entity);
  bool EntityIsClass(KernelTag entity, EntityClass entityClass);
  bool EntityIsBody(KernelTag entity);
  bool EntityIsFace(KernelTag entity);
  bool EntityIsEdge(KernelTag entity);
  bool EntityIsVertex(KernelTag entity);
  bool EntityIsFaceEdgeOrVertex(KernelTag entity);
  bool EntityIsBodyType5604(KernelTag entity);  // a wire
  bool FaceIsOnBodyType5602(KernelTag face);    // of a sheet
  bool FaceIsPlanar(KernelTag face);
  bool FaceIsCylindrical(KernelTag face);
  bool EntityIsEllipseOrSplineCurve(KernelTag entity);
  static bool IsEllipseOrSplineCurveClass(EntityClass entityClass);
  static bool IsSupportedGeometryClass(EntityClass entityClass);
  bool EntityIsCurve(KernelTag entity);
  bool EntityIsSurface(KernelTag entity);
  bool EntityIsGeometry(KernelTag entity);
  bool EntityIsTopology(KernelTag entity);
  bool EntityIsLabelledOffsetCurve(KernelTag entity);
  bool BodyHasGeometryCategory(KernelTag body);      // a body of meshes
  bool EntityHasGeometryCategory(KernelTag entity);  // a mesh

  // Attributes: definitions, and the fields of an attribute by index or by name.
  KernelTag AttdefCreate(const AttributeDefinition& definition);
  KernelTag AttdefFind(const std::string& name);
  bool AttdefRegisterCallback(KernelTag attdef, const AttributeCallbacks& callbacks, bool flag);
  bool AttdefSetCallbackFlags(KernelTag attdef, const AttributeEvents& events);
  bool AttribCreateEmpty(KernelTag entity, KernelTag attdef, KernelTag& attrib);
  KernelTag AttribGetAttdef(KernelTag attrib);
  KernelTag AttribGetOwner(KernelTag attrib);
  int AttribCopyToEntity(KernelTag attrib, KernelTag entity);  // answers the kernel's error, 0 on success
  bool AttribGetInts(KernelTag attrib, int field, std::vector<int>& values);
  bool AttribGetDoubles(KernelTag attrib, int field, std::vector<double>& values);
  bool AttribGetNthInt(KernelTag attrib, int field, int position, int& value);
  bool AttribGetString(KernelTag attrib, int field, std::string& text);
  bool AttribGetNamedInts(KernelTag attrib, const std::string& field, std::vector<int>& values);
  bool AttribGetNamedDoubles(KernelTag attrib, const std::string& field, std::vector<double>& values);
  std::vector<void*> AttribGetNamedPointers(KernelTag attrib, const std::string& field);
  std::string AttribGetNamedString(KernelTag attrib, const std::string& field);
  bool AttribSetInts(KernelTag attrib, int field, const std::vector<int>& values);
  bool AttribSetDoubles(KernelTag attrib, int field, const std::vector<double>& values);
  bool AttribSetNamedPointers(KernelTag attrib, const std::string& field, const std::vector<void*>& pointers);
  bool AttribSetNamedString(KernelTag attrib, const std::string& field, const std::string& text);

  // Groups keep their members in order; a member may carry a label.
  KernelTag GroupCreateFromEntities(KernelTag part, const KernelTags& entities);
  KernelTag GroupCreateFromEntitiesWithLabels(KernelTag part, const KernelTags& entities,
                                              const std::map<KernelTag, int>& labels);
  bool GroupAddEntities(KernelTag group, const KernelTags& entities);
  bool GroupMergeEntities(KernelTag group, const KernelTags& entities);
  bool GroupRemoveEntities(KernelTag group, const KernelTags& entities);  // true when all were members
  int GroupRemoveAllEntities(KernelTag group);                            // how many there were
  KernelTags GroupGetEntities(KernelTag group);
  int GroupGetEntityLabel(KernelTag group, KernelTag entity);
  KernelTag GroupGetFirstEntity(KernelTag group);

  // Entities: life, owners, attributes and groups carried, copying and deleting.
  bool EntityIsValid(KernelTag entity);
  int EntityGetIdentifier(KernelTag entity);
  KernelTag EntityGetPartition(KernelTag entity);
  KernelTag EntityGetOwningBody(KernelTag entity);  // for free geometry and groups the part that holds them
  KernelTag EntityGetFirstAttrib(KernelTag entity, KernelTag attdef);
  KernelTags EntityGetAttribs(KernelTag entity, KernelTag attdef);
  KernelTag EntityGetOffsetCurveGroupAttrib(KernelTag entity);
  KernelTags EntityGetOwningGroups(KernelTag entity);
  // Groups that carry exactly one attribute of the definition.
  KernelTag EntityGetGroupWithAttdef(KernelTag entity, KernelTag attdef);
  KernelTags EntityGetGroupsWithAttdef(KernelTag entity, KernelTag attdef);
  bool EntitiesDelete(const KernelTags& entities);
  // A body that exists only to hold a labelled curve goes with the curve.
  bool EntityDelete(KernelTag entity);
  // With its labels, and for an offset curve with its tie to the base.
  KernelTag EntityCopy(KernelTag entity);
  bool EntityTransferLabelledData(KernelTag source, KernelTag target, bool remove);
  void EntityClearLabelledData(KernelTag entity);

  // Entities: matching, and the values of their geometry.
  bool EntitiesAreCoincident(KernelTag first, KernelTag second);
  bool EntitiesAreCoincidentForward(KernelTag first, KernelTag second,
                                    bool exact);  // or are the same, exact: only that
  bool EntitiesAllCoincident(const KernelTags& entities);
  // Whether the second one's geometry, moved by the transform, is the first one's. False when that cannot be decided.
  bool GeometriesMatch(KernelTag first, KernelTag second, const Xform& xform, bool& match, bool deleteCopy = true);
  double EntityGetRadius(KernelTag entity);
  bool EntityEvaluateNormalAtPosition(KernelTag entity, const Vec& position, Dir& normal);  // the surface's normal
  // On a curve v is 0. A position off a surface has parameters only when the nearest ones are asked for.
  bool EntityParameteriseVector(KernelTag entity, const Vec& position, double* u, double* v, bool nearest = false);
  bool EntityIsOffsetCurveOf(KernelTag first, KernelTag second, double* offset = nullptr, int* side = nullptr);
  double EntityGetConeHalfAngle(KernelTag entity);
  double EntityGetTorusMinorRadius(KernelTag entity);
  bool EntityIsAnalyticSurface(KernelTag entity);
  bool EntityGetMassProperty(KernelTag face, double& area, double accuracy);
  bool EntityGeometryIsCoincidentWith(KernelTag entity, KernelTag geometry);

  // Topology: its geometry, boxes and distances. Sense is true when the topology runs with its geometry.
  KernelTag TopolGetGeometry(KernelTag topol);
  EntityClass TopolGetGeometryClass(KernelTag topol);
  KernelTag TopolGetOrientedGeometry(KernelTag topol, bool& sense);  // faces and edges
  bool TopolGetGeometrySense(KernelTag topol);
  bool TopolGetBox(KernelTag topol, AlignedBox& box);
  // The box along the axes of a frame, its corners in the frame's coordinates, of topology moved by a transform (or 0).
  bool TopolFindNonAlignedBox(KernelTag topol, KernelTag transf, const Vec& origin, const Dir& zAxis, const Dir& xAxis,
                              AlignedBox& box);
  bool TopolsFindNonAlignedBox(const KernelTags& topols, KernelTag transf, const Vec& origin, const Dir& zAxis,
                               const Dir& xAxis, AlignedBox& box);
  bool TopolRangeVector(KernelTag topol, const Vec& position, double& distance);
  bool TopolIsWithinDistanceOfVector(KernelTag topol, const Vec& position, double limit, Vec* nearest = nullptr,
                                     KernelTag* nearestTopol = nullptr);
  bool TopolsGetMinimumDistance(const KernelTags& first, const KernelTags& second, double& distance,
                                std::pair<KernelTag, KernelTag>* nearest = nullptr,
                                std::pair<Vec, Vec>* positions = nullptr);
  bool TopolCategoriseGeom(KernelTag topol, int& category, int* second = nullptr);
  static void TrackRecordAppend(std::vector<TrackRecord>& records, const std::vector<TrackRecord>& others);
  int TopolDeleteRedundant(const KernelTags& topols, std::vector<TrackRecord>* track = nullptr);  // the kernel's error
  // The former geometry keeps its labels and its ties to offset curves.
  bool TopolDetachGeometry(KernelTag topol);

  // Bodies and parts.
  bool BodyIdentifyDetails(KernelTag body, const std::vector<int>& detailTypes, double linearTolerance,
                           double angularTolerance, std::vector<KernelTags>& details, std::vector<int>& types);
  // Answers the kernel's error, or 547 when the section was refused.
  int BodyMakeSectionWithSurfs(const std::vector<QORBody>& bodies, const KernelTags& surfaces,
                               std::vector<QORBody>& sections, std::vector<TrackRecord>* track = nullptr);
  bool BodyTransform(KernelTag body, KernelTag transf, double tolerance, std::vector<TrackRecord>* track = nullptr,
                     TopolLocalResult* local = nullptr);
  bool BodyDisjoin(KernelTag body, std::vector<QORBody>& bodies);
  KernelTags PartGetCurves(KernelTag part);  // all free geometry
  bool PartRemoveGeometries(QOR::Version version, const QORBody& body);
  bool GeometryRemoveFromPart(const QORBody& body, KernelTag geometry);
  KernelTags BodyGetFreeWireEndVertices(QOR::Version version, const QORBody& body);
  KernelTags BodyGetOffsetCurveDataAttribs(QOR::Version version, const QORBody& body);
  KernelTags BodyGetOffsetCurveGroupAttribs(QOR::Version version, const QORBody& body);

  // Comparing bodies. A difference is a pair of entities, one of each body, 0 for a missing partner.
  using Differences = std::vector<std::pair<KernelTag, KernelTag>>;
  bool DebugBodyCompare(QOR::Version version, const QORBody& first, const QORBody& second, bool writeDiagnostics,
                        const std::string* reportFile, double tolerance, bool compareCurves, bool exactCurves,
                        bool exactEdges, Differences* differences = nullptr);
  // Judges the kernel's comparison: 0 a real difference, 1 none, 2 none among the pairs that fitted its limit.
  int BodyDifferencesAreSmall(const BX_DEBUG_BODY_compare_r_s& answer, int maxPairs, double tolerance,
                              Differences* differences = nullptr);
  bool GeometriesAreEqual(KernelTag first, KernelTag second, bool exact);

  // Faces: topology.
  KernelTags FaceGetEdges(KernelTag face);
  KernelTags FaceGetVertices(KernelTag face);
  KernelTags FaceGetEdgesAndVertices(KernelTag face);
  KernelTagSet FaceGetEdgeSet(KernelTag face);
  KernelTags FaceGetLoops(KernelTag face);
  KernelTags FaceGetEdgesOfGeometryClass(KernelTag face, EntityClass entityClass);
  KernelTags FaceGetEdgesOfType3701(KernelTag face);  // with one fin
  KernelTags FaceGetOpenEdges(KernelTag face);        // with fewer than two fins
  KernelTagSet FaceGetLoopEdges(KernelTag face);      // without those of holes
  KernelTags FaceGetNonRedundantVertices(KernelTag face);
  bool FaceFindOuterLoop(KernelTag face, KernelTag& loop);
  bool FaceGetShells(KernelTag face, std::pair<KernelTag, KernelTag>& shells);
  bool FaceHasSameShellOnBothSides(KernelTag face);
  bool FaceHasRedundantEdges(KernelTag face);

  // Faces: geometry. A normal is the face's own, which runs against the surface's when the sense is false.
  bool FaceFindInteriorVector(KernelTag face, Vec& position);
  bool FaceFindExtreme(KernelTag face, const Vec& first, const Vec& second, const Vec& third, Vec& position);
  bool FaceContainsVectors(KernelTag face, const Vec& position, KernelTag* topol = nullptr);
  bool FaceGetUVBox(KernelTag face, UVBox& box);
  void FaceGetUVSpans(KernelTag face, double& uSpan, double& vSpan);
  bool FaceGetUVBoxPositions(KernelTag face, std::vector<Vec>& positions);
  bool FaceGetClosestPosition(KernelTag face, const Vec& position, Vec* nearest);
  void FaceGetMidPointAndNormal(KernelTag face, Vec& point, Dir& normal);
  bool FaceEvaluateAtPosition(KernelTag face, const Vec& position, Dir* normal, Dir* uDirection = nullptr,
                              Dir* vDirection = nullptr, double* u = nullptr, double* v = nullptr);
  // Position and normal are those of the face as it is placed.
  Dir FaceGetNormalAtPlacedPosition(KernelTag face, const Vec& position, const Xform& placement);
  bool FaceGetPlaneData(KernelTag face, Dir& normal, Vec* position = nullptr);  // false when not planar
  std::pair<bool, bool> FaceGetPeriodicity(KernelTag face);
  bool FaceIsCoincident(KernelTag first, KernelTag second, double tolerance);

  // Faces: changing and taking apart.
  bool FaceClassifyDetails(const std::vector<KernelTags>& details, const std::vector<int>& types, bool createProfile,
                           std::vector<std::unique_ptr<HoleDetail>>& holes);  // null for what is no hole
  bool FacesDeleteFromSheet(const KernelTags& faces, bool flag, KernelTags* newBodies = nullptr);
  int FaceMakeSectWithSurfs(const KernelTags& faces, const KernelTags& surfaces, std::vector<QORBody>& sections,
                            std::vector<TrackRecord>* track = nullptr);  // answers as BodyMakeSectionWithSurfs
  bool FaceSplitAtParam(KernelTag face, double parameter, int direction, KernelTags* newFaces, KernelTags* newEdges);

  // Faces: neighbours. Adjacent faces share an edge.
  KernelTag EdgeGetOtherFace(KernelTag face, KernelTag edge);
  KernelTag EdgeGetFaceOtherThan(KernelTag face, KernelTag edge);
  KernelTags FaceGetAdjacentFaces(KernelTag face);  // once for each common edge
  KernelTagSet FaceGetAdjacentFaceSet(KernelTag face);
  KernelTags FaceGetAdjacentFacesSorted(KernelTag face);
  KernelTagSet FaceCollectAdjacentFaces(KernelTag face);
  KernelTagSet FaceGetVertexNeighbourFaces(KernelTag face);
  // Also faces that only touch at a vertex; or just these.
  KernelTags FaceGetAdjacentFacesKernel(KernelTag face, bool allFaces);
  KernelTags FaceGetOuterLoopNeighbourFaces(KernelTag face);
  KernelTags FaceGetSmoothlyAdjacentFaces(KernelTag face, bool analyticOnly);
  KernelTags FacesGetCommonEdges(KernelTag first, KernelTag second);
  KernelTag FacesGetCommonEdge(KernelTag first, KernelTag second);
  bool FacesAreAdjacent(KernelTag first, KernelTag second);
  bool FacesMeetSmoothly(KernelTag first, KernelTag second);             // at their first common edge
  KernelTags FacesGetCommonVertices(KernelTag first, KernelTag second);  // ascending; the smaller face first is faster
  KernelTag FacesGetCommonVertex(KernelTag first, KernelTag second);
  bool FacesShareNonRedundantVertex(KernelTag first, KernelTag second);
  KernelTags FacesGetBoundaryFaces(const KernelTags& faces);
  KernelTags FacesGetEnclosedFaces(const KernelTags& faces);
  KernelTags FacesGetOutsideNeighbours(const KernelTags& faces);
  KernelTags FacesGetCommonNeighbours(const KernelTags& faces);
  void FacesGetBoundaryAndInteriorEdges(const KernelTags& faces, KernelTagSet& boundary, KernelTagSet& interior);

  // Fins and loops.
  KernelTag FinGetEdge(KernelTag fin);
  KernelTag FinGetFace(KernelTag fin);
  KernelTag FinGetLoop(KernelTag fin);
  KernelTag FinGetNextInLoop(KernelTag fin);
  KernelTag FinGetPreviousInLoop(KernelTag fin);
  bool FinIsPositive(KernelTag fin);
  bool FaceEdgeFinIsPositive(KernelTag face, KernelTag edge);
  bool FaceEdgeGetCurveSense(KernelTag face, KernelTag edge);  // whether the face's loop runs with the edge's curve
  int LoopGetType(KernelTag loop);
  KernelTags LoopGetEdges(KernelTag loop);
  KernelTags LoopGetFins(KernelTag loop);
  KernelTags LoopGetVertices(KernelTag loop);
  bool LoopDeleteFromSheetBody(const KernelTags& loops);
  // The extra ones, by edge, are worked into their place.
  bool LoopGetPolyline(KernelTag loop, double angularStep, std::vector<Vec>& positions,
                       const std::map<KernelTag, std::vector<Vec>>* extra = nullptr);
  void PolylineInsertPositions(KernelTag curve, std::vector<Vec>& positions, std::vector<double>& parameters,
                               const std::vector<Vec>& extra);

  // Edges: topology. A closed edge has its vertex twice, a ring has none.
  KernelTags EdgeGetVertices(KernelTag edge);
  int EdgeCountVertices(KernelTag edge);
  std::vector<Vec> EdgeGetVertexPoints(KernelTag edge);     // two, also for a ring
  std::vector<Vec> EdgeGetVertexPositions(KernelTag edge);  // one for each vertex
  KernelTags EdgeGetFaces(KernelTag edge);
  KernelTags EdgeGetFins(KernelTag edge);
  KernelTags EdgeGetVertexFaces(KernelTag edge);
  KernelTags EdgeOrVertexGetFaces(KernelTag entity);
  KernelTag EdgeGetCurve(KernelTag edge);
  bool EdgeGetZeroLengthPoint(KernelTag edge, KernelTag* geometry = nullptr);
  bool EdgeMarkZeroLength(KernelTag edge, KernelTag geometry, const QORBody* body = nullptr);
  bool EdgeHasVertex(KernelTag vertex, KernelTag edge);
  KernelTag EdgeFindMatchingVertex(KernelTag vertex, KernelTag edge, int* index = nullptr);
  bool EdgeHasFreeEnd(KernelTag edge);
  KernelTags EdgeCountFreeEnds(KernelTag edge);  // the vertices that are free wire ends
  KernelTags EdgeGetEndOrBranchVertices(KernelTag edge);
  KernelTags EdgeGetShellWireframeEdges(KernelTag edge);
  bool EdgesShareSingleShell(KernelTag first, KernelTag second);

  // Edges: neighbours. A sense is 1 when the neighbour runs on in the edge's direction, -1 when against it.
  using EdgeWithSense = std::pair<KernelTag, int>;
  KernelTags EdgeGetAdjacentEdges(KernelTag edge, std::vector<int>* senses = nullptr);
  std::vector<EdgeWithSense> EdgeGetAdjacentEdgesWithSenses(KernelTag edge);
  std::vector<EdgeWithSense> EdgeGetConnectedEdgesWithSenses(KernelTag edge);  // the edge itself first
  KernelTags VertexGetOtherEdges(KernelTag edge, KernelTag vertex);
  // Connected pieces of the given edges, each in their order; ends: the vertices where a piece does not close.
  std::vector<KernelTags> EdgesGroupIntoChains(const KernelTags& edges, std::vector<KernelTags>* ends = nullptr);
  KernelTag EdgesShareVertex(KernelTag first, KernelTag second);
  KernelTags EdgesGetCommonVertices(KernelTag first, KernelTag second);
  KernelTag EdgesGetCommonVertex(KernelTag first, KernelTag second);
  KernelTagSet EdgesGetVertexSet(const KernelTags& edges);
  KernelTags EdgesGetVerticesOnEachOther(KernelTag first, KernelTag second);

  // Edges: kinds. The numbers are the kernel's: 3650 two vertices, 3651 one, 3652 none; 3701 one fin.
  bool EdgeTypeIs3650(KernelTag edge);
  bool EdgeTypeIs3651(KernelTag edge);
  bool EdgeTypeIs3652(KernelTag edge);
  bool EntityIsEdgeOfType3701(KernelTag entity);
  bool EntityIsCircular(KernelTag topol);
  bool EntityIsLinear(KernelTag topol);
  bool EdgeIsCircularArc(KernelTag edge, KernelTags* vertices = nullptr);
  bool EdgeIsFullCircleOrEllipse(KernelTag edge);
  bool EdgeIsSmooth(KernelTag edge, double angularTolerance);
  bool EdgeIsTolerant(KernelTag edge);
  int EdgeGetConvexity(KernelTag edge);
  bool EdgeCheck(KernelTag edge, std::vector<int>* faults = nullptr);
  bool EdgeIsPlanar(KernelTag edge, Vec* position = nullptr, Dir* normal = nullptr);

  // Edges: evaluation. Tangents run along the edge, parameters and intervals along its curve.
  bool EdgeGetInterval(KernelTag edge, Interval& interval, KernelTag* curve = nullptr);
  bool EdgeGetLength(KernelTag edge, double& length);
  bool LinearEdgeGetLength(KernelTag edge, double& length);
  bool EdgeGetStartMidEndPoints(KernelTag edge, Vec& start, Vec& middle, Vec& end);  // in the curve's direction
  bool EdgeGetMidPosition(KernelTag edge, Vec& position);
  bool EdgeGetTangentAtParameter(KernelTag edge, double parameter, Dir& tangent, Vec* position = nullptr);
  bool EdgeGetTangentAtPosition(KernelTag edge, const Vec& position, Dir& tangent);
  bool EdgeEvaluateAtMidParameter(KernelTag edge, Dir& tangent, Vec* position = nullptr);
  bool EdgeGetEndTangents(KernelTag edge, Dir& start, Dir& end, Vec* startPosition = nullptr,
                          Vec* endPosition = nullptr);
  bool EdgeGetTangentAtVertex(KernelTag edge, KernelTag vertex, Dir& tangent, Vec* position = nullptr);
  // A straight piece has no normal and leaves it alone.
  bool EdgeEvaluateCurvatureAtPosition(KernelTag entity, const Vec& position, Dir& tangent, Dir& normal);
  bool EdgeGetCurvatureAtPosition(KernelTag entity, const Vec& position, Dir& tangent);
  bool EdgeGetDirectionOnFace(KernelTag edge, KernelTag face, Dir& direction);  // from end to end as the loop runs
  // Without anyTopol the ends do not count.
  bool EdgeContainsPosition(KernelTag edge, const Vec& position, KernelTag* topol, bool anyTopol);
  double EdgeGetMaxDistanceToPlane(KernelTag edge, const Vec& position, const Dir& normal);    // -1 on failure
  double EdgeArcHeightOverChord(KernelTag edge, KernelTag firstPoint, KernelTag secondPoint);  // -1 on failure

  // Edges: deleting, replacing, new curves. An int answers the kernel's error, or 525 for an outcome that was refused.
  bool EdgesDelete(const KernelTags& edges);
  int EdgesDeleteWireframe(const KernelTags& edges);
  int EdgesDeleteVersioned(QOR::Version version, const KernelTags& edges, std::vector<TrackRecord>* track = nullptr);
  int EdgeChainsReplaceByLines(const KernelTags& edges, std::vector<TrackRecord>* track = nullptr);
  bool EdgeAttachCurveKeepingLabels(KernelTag edge, KernelTag curve, const bool* sense = nullptr);
  bool EdgeAttachCurve(KernelTag edge, bool sense);  // the curve that a zero-length edge stands for
  bool EdgeReplaceCurve(KernelTag edge, KernelTag circle, int sense);

  // Vertices. A free wire end has one edge, which has another end.
  Vec VertexGetPosition(KernelTag vertex);
  bool VertexGetPoint(KernelTag vertex, Vec& position);
  bool VertexGetPrecision(KernelTag vertex, double& precision);
  bool VertexIsTolerant(KernelTag vertex);
  bool VertexIsAtCurveEnd(KernelTag vertex, KernelTag edge);
  // Senses are 1 for an edge that starts at the vertex, else -1. A closed edge comes twice.
  KernelTags VertexGetOrientedEdges(KernelTag vertex, std::vector<int>* senses = nullptr);
  KernelTags VertexCollectEdges(KernelTag vertex, std::vector<int>* senses = nullptr);  // each edge once
  int VertexGetEdgeSense(KernelTag vertex, KernelTag edge);
  KernelTags VertexGetFaces(KernelTag vertex);
  KernelTags VertexGetBcurveEdges(KernelTag vertex);
  // True when there is a zero-length edge.
  bool VertexGetEdgesSplitZeroLength(KernelTag vertex, KernelTags* zeroLength = nullptr, KernelTags* others = nullptr);
  bool VertexFindEdgeOfType(KernelTag vertex, KernelTag* edge = nullptr);  // closed, type 3651
  KernelTags VertexGetEdgesOfType(KernelTag vertex);                       // one fin, type 3701
  KernelTags VertexGetTypedEdgesOnFace(KernelTag vertex, KernelTag face);  // those of them that bound it
  bool VertexGetSingleOpenEdge(KernelTag vertex, KernelTag* edge = nullptr);
  bool FacesMeetSmoothlyAtVertex(KernelTag vertex, KernelTag firstFace, KernelTag secondFace);
  bool EdgesAreTangentAtVertex(KernelTag vertex, KernelTag first, KernelTag second, double tolerance, bool opposed);
  bool VertexAttachPoints(KernelTag vertex, KernelTag point);
  bool VertexDeleteAcorn(KernelTag vertex);  // one without edges

  // Reading geometry. Only what the geometry has is written; a transform moves the answer; a text gets a description.
  // Without a definition any geometry answers its class, with one only those that can fill it.
  EntityClass EntityGetGeometryDefinition(KernelTag entity, KernelTag* geometry = nullptr);
  EntityClass EntityGetGeometryDefinition(KernelTag entity, GeometryDefinition& definition,
                                          const Xform* xform = nullptr, std::string* text = nullptr);
  bool LineGetData(KernelTag line, GeometryDefinition& data, std::string* text = nullptr, const Xform* xform = nullptr);
  bool PlaneGetData(KernelTag plane, GeometryDefinition& data, std::string* text = nullptr,
                    const Xform* xform = nullptr);
  bool CylinderGetData(KernelTag cylinder, GeometryDefinition& data, std::string* text = nullptr,
                       const Xform* xform = nullptr);
  bool ConeGetData(KernelTag cone, GeometryDefinition& data, std::string* text = nullptr, const Xform* xform = nullptr);
  bool SphereGetData(KernelTag sphere, GeometryDefinition& data, std::string* text = nullptr,
                     const Xform* xform = nullptr);
  bool TorusGetData(KernelTag torus, GeometryDefinition& data, std::string* text = nullptr,
                    const Xform* xform = nullptr);
  bool CircleGetLabelledData(KernelTag circle, GeometryDefinition& data, std::string* text = nullptr,
                             const Xform* xform = nullptr);
  bool CircleGetData(KernelTag circle, GeometryDefinition& data);
  bool EllipseGetData(KernelTag ellipse, GeometryDefinition& data);
  void EllipseGetDefinition(KernelTag ellipse, EllipseDefinition& definition);
  bool ConicGetData(KernelTag entity, std::vector<Vec>& points, double& rho);
  bool ConicAppendData(KernelTag entity, ConicDef& conic);
  bool PointGetData(KernelTag point, Vec* position, std::string* text = nullptr, const Xform* xform = nullptr);
  KernelTag PointGetVertex(KernelTag point);
  bool PlaneGetFrame(KernelTag plane, Dir& normal, Dir& refDirection, Vec& location);
  bool FaceGetPlaneFrame(KernelTag face, Dir* normal, Dir* refDirection, Vec* location);
  Dir FaceGetPlaneNormal(KernelTag face);  // the face's own normal
  Vec FaceGetPlanePosition(KernelTag face);
  Dir PlaneGetNormal(KernelTag plane);
  Vec PlaneGetPosition(KernelTag plane);
  bool ConeGetRadiusAtPosition(KernelTag entity, const Vec& positionOnAxis, double& radius);
  bool EntityGetMeshVertexPositions(KernelTag entity, std::vector<Vec>& positions);
  static std::string PositionToDebugText(const Vec& position, const Xform* xform = nullptr);
  static std::string DirToDebugText(const Dir& direction, const Xform* xform = nullptr);
  static std::string RotatedDirectionToText(Dir& direction, const Xform* xform);  // turns the direction as well

  // Making geometry. Without a reference direction one is chosen. Shapes that the kernel holds in another form (a
  // circle without radius, an ellipse with the smaller radius first, a conic) are labelled and always lie in a body.
  KernelTag PointCreate(const Vec& position, const QORBody* body = nullptr);
  KernelTag LineCreate(const Vec& position, const Dir& direction, const QORBody* body = nullptr);
  KernelTag PlaneCreate(const Vec& position, const Dir& normal, const Dir* refDirection = nullptr,
                        const QORBody* body = nullptr);
  KernelTag CylinderCreate(const Vec& position, const Dir& axis, double radius, const Dir* refDirection = nullptr,
                           const QORBody* body = nullptr);
  KernelTag SphereCreate(const Vec& centre, double radius, const Dir* axis = nullptr, const Dir* refDirection = nullptr,
                         const QORBody* body = nullptr);
  KernelTag CircleCreate(const Vec& centre, const Dir& axis, double radius, const Dir* refDirection = nullptr,
                         const QORBody* body = nullptr);
  KernelTag EllipseCreate(const Vec& centre, const Dir& axis, const Dir& refDirection, double firstRadius,
                          double secondRadius, const QORBody* body = nullptr);
  KernelTag EllipseCreateFromDefinition(const EllipseDefinition& definition, const QORBody* body = nullptr);
  KernelTag ConicCreate(const ConicDef& conic, const QORBody* body = nullptr);
  // The sense is toggled when the cone's axis had to be reversed; for a face it is first read from it.
  KernelTag ConeCreateFromCone(KernelTag source, double halfAngle, KernelTag transf, bool& sense,
                               const QORBody* body = nullptr);
  KernelTag TorusCreateFromTorus(KernelTag source, double majorRadius, double minorRadius, KernelTag transf,
                                 bool& sense, const QORBody* body = nullptr);
  // 0 when an input that the class needs is missing.
  KernelTag GeometryCreate(EntityClass entityClass, KernelTag partition, const QORBody* body, const Vec* position,
                           const Dir* axis = nullptr, const double* radius = nullptr, const double* halfAngle = nullptr,
                           const double* secondRadius = nullptr, const Dir* refDirection = nullptr);
  bool CircleCreateCentrePoint(KernelTag circle, const QORBody* target = nullptr);

  // Geometry: checking, copying, moving. Labels and ties to offset curves go along.
  bool GeometryCheck(KernelTag geometry);
  KernelTag GeometryCopy(KernelTag geometry, const QORBody* owner = nullptr, const KernelTag* ownerTag = nullptr);
  // Without a source: from the body that holds it. A source that was emptied and deleted becomes the null body.
  bool GeometryMoveToBody(KernelTag geometry, const QORBody& target, QORBody* source = nullptr,
                          bool deleteEmptiedSource = false);
  bool GeometriesTransform(const KernelTags& geometries, KernelTag transf, KernelTags& copies);
  bool GeometriesTransformInPlace(const KernelTags& geometries, KernelTag transf);
  bool GeometryTransform(KernelTag geometry, KernelTag transf);
  bool EntityTransformCopy(KernelTag geometry, const Xform& xform, KernelTag& copy);
  bool LabelledDataTransform(KernelTag entity, KernelTag transf);
  KernelTags GeometryGetTopols(KernelTag geometry);  // the faces, edges or vertex that lie on it
  bool GeometryIsSupported(KernelTag geometry, bool requireUnused);
  bool GeometryIsAnalyticSurface(KernelTag geometry);

  // Geometry: distances and coincidence. Ranges are written only when the kernel found one.
  bool GeometryGetDistanceToVector(KernelTag geometry, const Vec& position, double& distance,
                                   const double* bound = nullptr, bool flag = false, Vec* nearest = nullptr,
                                   UV* parameters = nullptr);
  bool TopolGeometryRangeArray(KernelTag geometry, const KernelTags& topols, double& distance, Vec& onGeometry,
                               Vec& onTopol, KernelTag* nearestTopol = nullptr);
  // Surfaces end at their parameter boxes unless they are unbounded. 0 on failure.
  double GeometriesGetDistance(KernelTag first, KernelTag second, bool unbounded);
  // Every local minimum, nearest first.
  bool GeometriesRangeLocal(KernelTag first, KernelTag second, std::vector<double>* distances,
                            std::vector<Vec>* onFirst = nullptr, std::vector<Vec>* onSecond = nullptr);
  bool GeometryIsCoincident(KernelTag first, KernelTag second);
  bool GeometriesAllCoincident(const KernelTags& geometries);

  // Curves: evaluation and parameters. An offset curve has a tangent, not a derivative, and none beyond it.
  bool CurveIsZeroRadiusCircle(KernelTag curve);
  bool CurveGetZeroRadiusCircleData(KernelTag curve, Vec* centre = nullptr, Dir* axis = nullptr,
                                    Dir* refDirection = nullptr);
  bool CurveEvaluate(KernelTag curve, double parameter, int derivatives, std::vector<Vec>& values);
  bool CurveEvaluateCurvature(KernelTag curve, double parameter, Vec* position, Vec* derivative = nullptr,
                              double* curvature = nullptr);
  bool CurveEvaluateHanded(KernelTag curve, double parameter, int derivatives, bool fromAbove,
                           std::vector<Vec>& values);
  bool CurveEvaluateTangent(KernelTag curve, double parameter, Dir& tangent, Vec* position = nullptr);
  bool CurveGetInterval(KernelTag curve, Interval& interval);
  bool CurveGetParam(KernelTag curve, Interval& interval, bool* periodic = nullptr);
  bool CurveParameteriseVector(KernelTag curve, const Vec& position, double* parameter = nullptr,
                               int* kernelError = nullptr);
  bool CurveRangeLocalVector(KernelTag curve, const Vec& position, double& distance);
  bool CurveGetClosestPosition(KernelTag curve, const Vec& position, double* parameter = nullptr);
  bool CurveIsPeriodic(KernelTag curve);
  bool CurveHasEnds(KernelTag curve, Interval* interval = nullptr);
  bool CurveIsZeroLength(KernelTag curve, double low, double high);
  bool CurveIsZeroLengthOverInterval(const Interval& interval, KernelTag curve);
  bool PositionIsAtCurveEnd(const Vec& position, KernelTag edge);  // B-curves and conics only
  bool ParameterIsAtBcurveEnd(double parameter, KernelTag curve);  // the same

  // Curves: intersections, samples, what lies on them.
  // Without an interval the whole curve counts.
  bool CurvesIntersect(KernelTag first, KernelTag second, const Interval* firstInterval, const Interval* secondInterval,
                       std::vector<Vec>* points, std::vector<double>* firstParameters = nullptr,
                       std::vector<double>* secondParameters = nullptr);
  std::vector<double> CurveGetDiscontinuities(KernelTag curve);
  // Only those at which a wire edge must be split.
  std::vector<double> CurveGetDiscontinuityParameters(KernelTag curve, const Interval* interval = nullptr);
  bool CurveFindNonAlignedBox(KernelTag curve, const Interval* interval, NonAlignedBox& box);
  // Replaces the points, which may run beyond the curve's own interval. A limit of 0 does not limit.
  int CurveOutputVectors(KernelTag curve, double chordTolerance, double angularTolerance, double spacing,
                         const Interval* interval, std::vector<Vec>& points, std::vector<double>* parameters = nullptr);
  KernelTags CurveGetEdges(KernelTag curve);
  // Imprints a stretch of a curve on a face. The method is a token of the kernel.
  bool CurveProject(KernelTag curve, const Interval& interval, KernelTag face, int method, KernelTags* edges = nullptr);

  // Curves: tangency, and arcs on cylindrical faces. Each pair belongs to the pair of curves.
  bool CurvesAreTangentAtPosition(const std::pair<KernelTag, KernelTag>& curves, const Vec& position,
                                  const std::pair<double, double>* parameters = nullptr,
                                  double* curvatureRadius = nullptr);
  bool CurvesGetContactTangents(const std::pair<KernelTag, KernelTag>& curves,
                                const std::pair<Interval, Interval>* intervals,
                                const std::pair<double, double>& parameters, std::pair<Dir, Dir>& tangents,
                                double& curvatureRadius);
  bool CylindricalFaceGetMidPosition(KernelTag face, const Vec& first, const Vec& second, Vec& middle);
  bool CylindricalFaceGetAngleBetweenPositions(KernelTag face, const Vec& first, const Vec& second, double& angle);
  // The angle that spans the linear tolerance at this distance.
  static double AngularToleranceForDistance(double distance);
  double EdgesCircleCentreDistance(KernelTag first, KernelTag second);  // 0 when either is not round
  double EdgesGetCircleCentreDistance(KernelTag a, KernelTag b) { return EdgesCircleCentreDistance(a, b); }
  static Dir DirectionOfCrossProduct(const Vec& a, const Vec& b);  // of b x a

  // B-curves and B-surfaces.
  bool BcurveGetData(KernelTag curve, BcurveDef& definition);
  KernelTag BcurveCreate(const BcurveDef& definition, const QORBody* body = nullptr, int* kernelError = nullptr);
  // Plain B-curves only: labelled ones give false. Replaces the listing.
  bool BcurveGetFullData(KernelTag entity, BcurveDef* definition, KernelTag* curve = nullptr,
                         std::string* text = nullptr);
  bool BcurveIsPeriodic(KernelTag entity);
  bool BcurvesAreEqual(KernelTag first, KernelTag second);
  bool BcurveLabelledDataIsSet(KernelTag curve);
  bool BcurveControlPointsOnPlane(KernelTag entity, KernelTag planarEntity);
  bool BcurveAddKnot(KernelTag curve, double parameter, int count);
  // Without a start or an end: the curve's own.
  KernelTag BcurveCreateOnInterval(KernelTag curve, const double* start, const double* end);
  bool BsurfAsk(KernelTag surface, BsurfDef& definition);
  bool BsurfGetData(KernelTag surface, int& form);
  std::vector<double> BlendsfGetData(KernelTag surface);  // its radii

  // Surfaces.
  bool SurfaceEvaluateAtUV(KernelTag surface, const UV& uv, Vec& position, Dir* normal = nullptr);
  // Order 0: the position; order 2: P, Pu, Puu, Pv, Puv, Pvv.
  bool SurfaceEvaluate(KernelTag surface, const UV& uv, int order, std::vector<Vec>& values);
  bool SurfaceEvaluateHanded(KernelTag surface, const UV& uv, int order, bool uFromAbove, bool vFromAbove,
                             std::vector<Vec>& values);
  bool SurfaceGetParams(KernelTag surface, Interval& u, Interval& v, bool& uPeriodic, bool& vPeriodic);
  bool SurfaceParameteriseVector(KernelTag surface, const Vec& position, double* u = nullptr, double* v = nullptr);
  bool SurfaceGetUVBox(KernelTag surface, UVBox& box);
  bool SurfaceGetSamplePoints(KernelTag surface, std::vector<Vec>& positions);  // the corners of its parameter box
  // Offset and blend surfaces have none.
  SurfaceDiscontinuities SurfaceGetDiscontinuities(KernelTag surface);
  KernelTags SurfaceGetFaces(KernelTag surface);
  // The new curves are the caller's to delete.
  bool SurfacesIntersect(KernelTag first, KernelTag second, SurfaceIntersections& intersections);
  bool SurfaceIntersectCurve(KernelTag curve, KernelTag surface, const Interval& interval, std::vector<Vec>& points,
                             std::vector<UV>& parameters);
  bool SurfaceFindNonAlignedBox(KernelTag surface, const UVBox* bounds, NonAlignedBox& box);
  bool SpunSurfaceGetAxis(KernelTag surface, Vec& location, Dir& axis);
  KernelTag SweptSurfaceCreate(KernelTag profile, const Dir& direction);
  bool SweptSurfaceGetData(KernelTag surface, Dir& direction, KernelTag& profile);
  bool OffsetSurfaceGetData(KernelTag surface, KernelTag& underlying, double* offset = nullptr);
  KernelTag OffsetSurfaceCreate(KernelTag faceOrSurface, double distance);

  // Offset curves: the base is the edge on it when there is just one. Side 0 lies towards Z x tangent, 1 opposite.
  bool EntityGetOffsetCurveData(KernelTag entity, OffsetCurveData& data);
  void OffsetCurveSetData(KernelTag curve, double distance, int side, bool approximate);
  bool EntityGetOffsetCurveGroupEntities(KernelTag curve, OffsetCurveGroupRecord& record);
  KernelTags EntityGetOffsetEntities(KernelTag entity);  // made from this one
  bool OffsetCurveGetBaseEntity(KernelTag entity, KernelTag& base);
  bool OffsetCurveGetUltimateBase(KernelTag entity, KernelTag& base, double* offset = nullptr, int* side = nullptr);
  KernelTags OffsetCurveGetFamily(KernelTag entity);  // the ultimate base first
  bool OffsetCurveCheckAtParameter(KernelTag curve, double parameter);
  bool OffsetCurveGroupJoin(KernelTag base, KernelTag offsetCurve);
  void EntityClearOffsetCurveData(KernelTag entity);
  void OffsetCurveGroupReplaceFirst(OffsetCurveGroupRecord& record, KernelTag entity);
  void OffsetCurveGroupReplaceSecond(OffsetCurveGroupRecord& record, KernelTag entity);
  void OffsetCurveGroupsReplaceEntity(KernelTag oldEntity, KernelTag newEntity);

  // Transforms and matrices.
  KernelTag TransfCreate(const Xform& xform);
  KernelTag TransfCreateFromMatrix(const KernelMatrix& matrix);
  KernelTag TransfCreateTranslation(const Vec& translation);
  KernelTag TransfCreateReflection(const Vec& planePoint, const Dir& planeNormal);
  KernelTag TransfCreateEqualScaleAbout(double factor, const Vec& centre);
  KernelTag TransfCreateEqualScale(KernelTag entity, double radiusChange);
  bool TransfGetMatrix(KernelTag transf, KernelMatrix& matrix);
  bool TransfClassify(KernelTag transf, double& scale);  // 0 on failure
  bool TransfHasScale(KernelTag transf);
  static bool MatrixHasScale(const KernelMatrix& matrix);
  void VectorTransform(KernelTag transf, Vec& position);
  KernelTag TransfCompose(KernelTag first, KernelTag second);
  void TransfMirrorInPlane(KernelTag transf, const Vec& planePoint, const Dir& planeNormal, KernelTag& mirrored);
  bool MatrixMirrorInPlane(const KernelMatrix& matrix, const Vec& planePoint, const Dir& planeNormal,
                           KernelMatrix& mirrored);
  // The translation that a scaling causes at the entity's plane.
  bool TransfScaleToTranslationForEntity(KernelTag transf, KernelTag entity, KernelTag& translation);
  bool GeometryIsInvariantUnderTransf(KernelTag transf, KernelTag geometry);
  bool EntityIsInvariantUnderTransf(KernelTag transf, KernelTag entity);
  bool EntityIsInvariantUnderXform(const KernelMatrix& matrix, KernelTag entity);
  static bool MatrixIsIdentity(const KernelMatrix& matrix);
  static void MatrixSetIdentity(KernelMatrix& matrix);

  // Wire bodies from curves: one edge for each curve, in their order.
  KernelTag CurvesMakeWireBody(const KernelTags& curves, const std::vector<Interval>& intervals, bool generalTopology,
                               KernelTags* edges = nullptr);
  KernelTag CurvesMakeWireBodyKeepingLabels(const KernelTags& curves, const std::vector<Interval>& intervals,
                                            bool generalTopology, KernelTags& edges);
  using CurveEnd = std::pair<KernelTag, int>;  // 0 the low end, 1 the high end
  using CurveEndConnections = std::map<CurveEnd, std::vector<CurveEnd>>;
  KernelTag CurvesMakeKnittedWireBody(QOR::Version version, const KernelTags& curves,
                                      const std::vector<Interval>& intervals, bool generalTopology,
                                      const CurveEndConnections* connections = nullptr, KernelTags* edges = nullptr);
  // An edge for a piece of a curve that has no length.
  KernelTag EdgeCreateZeroLength(KernelTag curve, const Interval& interval, const QORBody* body = nullptr);
  Interval CurveWidenZeroLengthInterval(const Interval& interval, KernelTag curve);

  // Wire bodies: taking apart and joining. What the kernel copied of the unit's attributes on the way is removed.
  bool VertexRemoveEdge(QOR::Version version, KernelTag vertex, KernelTag edge, KernelTag referenceAttdef,
                        KernelTag nonMergeableAttdef, KernelTag& newVertex);
  // The pieces stay in one body; knitted they share one new vertex.
  bool WireBodyRemoveEdges(QOR::Version version, KernelTag vertex, const KernelTags& edges, KernelTag referenceAttdef,
                           KernelTag nonMergeableAttdef, const QORBody* body, bool knit,
                           KernelTags* newVertices = nullptr);
  using EntityPairs = std::vector<std::pair<KernelTag, KernelTag>>;
  bool BodyKnit(const QORBody& body, const EntityPairs& pairs);
  // The pairs name what exists on both sides: the old entity, then the new one.
  bool EdgesRemoveToBodies(QOR::Version version, const KernelTags& edges, bool flag, std::vector<QORBody>& bodies,
                           std::vector<QORBody>& otherBodies, EntityPairs& pairs, KernelTag referenceAttdef);

 private:
  // (low, low), (low, high), (high, low), (high, high). Stops at the first that fails.
  bool SurfaceEvaluateCorners(KernelTag surface, const UVBox& box, std::vector<Vec>& positions);

  bool CurveEvaluatePosition(KernelTag curve, double parameter, Vec& position);
  // The kernel's circle for one without radius has a small one.
  void ReplaceByZeroRadiusCentre(KernelTag curve, Vec& position);
  // False for a curve that is no B-curve or conic, or that closes.
  bool BcurveGetEnds(KernelTag curve, Interval& interval);

  KernelTag OnlyEdgeOrCurve(KernelTag curve);
  int ChainReplaceByLine(const KernelTags& chain, KernelTag start, KernelTag end, std::vector<TrackRecord>* track);
  bool VertexMoveTo(KernelTag vertex, const Vec& position);
  // Joins an end of an edge to the ends it is wanted with, and parts it from all others.
  bool ConnectEdgeEnd(QOR::Version version, const QORBody& body, const std::map<KernelTag, KernelTag>& edgeOfCurve,
                      KernelTag edge, int end, const std::vector<CurveEnd>& wanted);

  std::unique_ptr<AttdefCache> attdefCache_;  // null until an attribute definition of the unit is needed
};

// Makes a partition current for a scope. 0 stands for the one that is current.
class CurrentPartitionSwitch {
 public:
  explicit CurrentPartitionSwitch(KernelTag partition);
  ~CurrentPartitionSwitch();
  CurrentPartitionSwitch(const CurrentPartitionSwitch&) = delete;
  CurrentPartitionSwitch& operator=(const CurrentPartitionSwitch&) = delete;
  bool IsThere() const { return isThere_; }  // false when the kernel cannot switch

 private:
  KernelTag previous_;
  bool isThere_;
};

// Allows or forbids wire bodies with branches and separate pieces for a scope.
class GeneralTopologySwitch {
 public:
  explicit GeneralTopologySwitch(bool wanted);
  ~GeneralTopologySwitch();
  GeneralTopologySwitch(const GeneralTopologySwitch&) = delete;
  GeneralTopologySwitch& operator=(const GeneralTopologySwitch&) = delete;

 private:
  unsigned char previous_;
};

// Geometry for one test: made here, gone at the end of the scope.
class TemporaryKernelEntity {
 public:
  explicit TemporaryKernelEntity(EntityClass entityClass, const Vec* position, const Dir* axis = nullptr,
                                 const double* radius = nullptr, const double* halfAngle = nullptr,
                                 const double* secondRadius = nullptr);
  ~TemporaryKernelEntity();
  TemporaryKernelEntity(const TemporaryKernelEntity&) = delete;
  TemporaryKernelEntity& operator=(const TemporaryKernelEntity&) = delete;

  KernelTag tag() const { return tag_; }

 private:
  KernelTag tag_;
};

}  // namespace VOVERAD019
