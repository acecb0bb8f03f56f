#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "adaptors/kernel/KernelTag.h"
#include "geometry/EntityClass.h"
#include "host/Names.h"

struct BX_DEBUG_BODY_compare_r_s;
struct BX_MEMORY_block_s;
class FeatureMultipleBodyParameters;

namespace VOVERAD019 {

class Dir;
class KYMIdentifyBlendsResults;
struct EdgeOffset;
struct ExtractRelationsOptions;
struct KYMOffsetData;
struct TopolLocalResult;
struct TrackRecord;
struct Vec;

// Names one body of the kernel. It owns nothing and remembers nothing: each question goes to the kernel or the toolkit
// when it is asked. A main body and the construction bodies that the toolkit keeps with it are one thing to most of the
// system, so the questions that take the interface version cover both; the GetOwn... ones the body alone.
//
// A list that comes with the word whether it could be had is replaced, or left alone on failure. Toolkit failures go
// into the result, which may be left out.
class QORBody {
 public:
  QORBody() = default;  // the null body

  // The body that owns an entity; null for a dead tag.
  static QORBody QORBodyOfEntity(KernelTag entity);
  static KernelTag BodyTagOfEntity(KernelTag entity);
  // A tag that is known to name a body, taken as it is.
  static QORBody FromTag(KernelTag body) { return QORBody(body); }

  KernelTag tag() const { return tag_; }
  bool operator==(const QORBody&) const = default;
  auto operator<=>(const QORBody&) const = default;
  bool IsNotNull() const { return tag_ != 0; }
  void Clear() { tag_ = 0; }

  // Life and type.
  bool IsValid() const;
  bool IsBody() const;
  int GetType() const;
  bool SetType(int type) const;
  bool IsSolidBody() const;
  bool IsSheetBody() const;
  static bool IsLiveSheetBody(KernelTag tag);
  bool IsSingleRegionSheet(QOR::Version version) const;
  bool HasWireType() const;
  bool IsWireBody() const;  // also a general body without faces
  bool IsGeneralBody() const;
  KernelTag GetPartition() const;
  int GetGeometryCategory() const;
  // Without the faults that edges of no length and wire bodies are allowed. Answers the kernel's numbers of the others.
  bool Check(std::vector<std::pair<int, KernelTag>>* faults = nullptr) const;

  // The body's own.
  KernelTags GetOwnFaces() const;
  KernelTags GetOwnEdges() const;
  KernelTags GetOwnVertices() const;
  KernelTag GetFirstEdge() const;
  KernelTag GetFirstRegion() const;
  KernelTags GetOwnAttribs(KernelTag attdef) const;
  KernelTags GetGroups() const;
  bool AddGeometry(KernelTag geometry) const;
  KernelTag FindFaceByIdent(int identifier) const;
  KernelTag FindEntityByIdentOfClass(EntityClass entityClass, int identifier) const;
  KernelTag FindEntityByIdent(int kernelClass, int identifier) const;  // also by the toolkit's classes

  // Construction bodies and main bodies.
  using MainBodyCache = std::map<QORBody, QORBody>;
  bool IsConstructionBody(QOR::Version version, QOR::ResultType* result = nullptr) const;
  std::vector<QORBody> GetConstructionBodies(QOR::Version version, bool flag = true,
                                             QOR::ResultType* result = nullptr) const;
  QORBody GetMainBody(QOR::Version version, MainBodyCache* cache = nullptr, QOR::ResultType* result = nullptr) const;
  static QORBody GetMainBodyOfEntity(QOR::Version version, KernelTag entity, MainBodyCache* cache = nullptr,
                                     QOR::ResultType* result = nullptr);
  void AddConstructionBody(QOR::Version version, const QORBody& construction, QOR::ResultType* result = nullptr) const;
  // Keeping the relations across, or dropping them.
  void DetachConstruction(bool keepRelations, QOR::ResultType* result = nullptr) const;
  void ContractConstruction(QOR::Version version, QOR::ResultType* result = nullptr) const;
  static std::vector<QORBody> GetSessionMainBodies(QOR::Version version);

  // The body with its construction bodies.
  KernelTags GetFaces(QOR::Version version, bool ownOnly = false) const;
  KernelTags GetEdges(QOR::Version version, bool ownOnly = false) const;
  KernelTags GetVertices(QOR::Version version, bool ownOnly = false) const;
  KernelTags GetTolerantVertices(QOR::Version version) const;  // with a precision of their own
  KernelTags GetRegions(QOR::Version version) const;
  KernelTags GetShells(QOR::Version version) const;
  KernelTagSet GetFaceSet(QOR::Version version) const;
  KernelTagSet GetEdgeSet(QOR::Version version) const;
  KernelTags GetAllAttribs(QOR::Version version, KernelTag attdef) const;
  KernelTags GetAttribsByDefinition(QOR::Version version, bool ownOnly) const;
  KernelTags GetCurves(QOR::Version version) const;  // all free geometry
  KernelTags GetCylindricalEntities(QOR::Version version) const;

  // Making bodies. The null body when it fails.
  static QORBody CreateMinimumBodyFromPoint(KernelTag point);
  static QORBody CreateMinimumBodyHolding(const KernelTags& geometries);
  static QORBody CreateMinimumBodyForGeometry(KernelTag geometry);
  static QORBody CreateSolidCylinder(const Vec& location, const Dir& axis, const Dir& refDirection, double radius,
                                     double height);
  static bool MakeSheetBodiesFromFaces(const KernelTags& faces, std::vector<QORBody>& bodies,
                                       std::vector<TrackRecord>* track = nullptr);
  static QORBody MakeSheetBodyFromFaces(KernelTag face);

  // Changing bodies. One that is or has a construction body is neither copied nor moved to another partition.
  QORBody Copy(QOR::Version version) const;
  void Delete(QOR::Version version, QOR::ResultType* result = nullptr);
  bool ChangePartition(QOR::Version version, KernelTag partition) const;
  static bool CombineBodiesIntoFirstRegion(const QORBody& body, const QORBody& other);
  bool ImprintPlane(KernelTag plane) const;
  // One pair for each new face: the edge it grew from, then the face.
  bool Sweep(const Vec& direction, double distance, std::vector<std::pair<KernelTag, KernelTag>>& lateralFaces) const;
  bool Thicken(double front, double back, double tolerance, std::vector<TrackRecord>* track = nullptr,
               TopolLocalResult* local = nullptr) const;
  bool Transform(KernelTag transf, double tolerance, std::vector<TrackRecord>* track = nullptr,
                 TopolLocalResult* local = nullptr) const;

  // Part files. The format follows the file's extension, text where that says nothing.
  static void GetTransmitFormatFromExtension(const std::string& fileName, int& format);
  static bool TransmitBodiesToFile(QOR::Version version, const std::vector<QORBody>& bodies, const std::string& path);
  void TransmitToFile(QOR::Version version, const std::string& path) const;
  static bool TransmitBodiesToBuffer(const std::vector<QORBody>& bodies, std::string& bytes);
  bool TransmitToBuffer(std::string& bytes) const;
  // Waits ten seconds between attempts.
  static KernelTags ReceiveFromFile(const std::string& path, int attempts, const int* format = nullptr);
  static KernelTags ReceiveFromBuffer(const std::string& bytes);

  // What the toolkit keeps on the body. Relations: 1 done or nothing to do with the flag set, 2 without it, 3 extracted
  // already.
  int ExtractRelations(QOR::Version version, const ExtractRelationsOptions* options = nullptr,
                       QOR::ResultType* result = nullptr) const;
  int RestoreRelations(QOR::Version version, QOR::ResultType* result = nullptr) const;
  bool MakeOffsetRelations(QOR::Version version, const std::vector<KYMOffsetData>& relations, double tolerance,
                           double maximumDeviation, QOR::ResultType* result = nullptr) const;
  KernelTags FindPlatesById(QOR::Version version, int identifier, QOR::ResultType* result = nullptr) const;
  KernelTags FindJointsById(QOR::Version version, int identifier, QOR::ResultType* result = nullptr) const;
  bool FindFeatures(int identifier, FeatureMultipleBodyParameters& parameters, KernelTags& features) const;
  bool FindFeaturesOfType(QOR::Version version, int identifier, int featureType,
                          FeatureMultipleBodyParameters& parameters, KernelTags& features) const;
  bool IsPasteTool(QOR::Version version) const;
  int IdentifyBlendsOnFaces(QOR::Version version, KYMIdentifyBlendsResults& results,
                            QOR::ResultType* result = nullptr) const;
  std::vector<KernelTags> GetCoincidentFaceGroups(QOR::Version version) const;
  std::vector<std::vector<EdgeOffset>> GetFaceEdgeOffsets(QOR::Version version) const;

  // Comparing bodies for diagnostics.
  static bool BodyTypesComparable(const QORBody& a, const QORBody& b);
  // The kernel's answer goes into the record, which the caller releases.
  static bool CompareKernelBodies(QOR::Version version, const QORBody& a, const QORBody& b, int maxPairs,
                                  BX_DEBUG_BODY_compare_r_s& answer, QOR::ResultType* result = nullptr);
  static bool CompareBodiesWithConstruction(QOR::Version version, const QORBody& a, const QORBody& b, int maxPairs,
                                            BX_DEBUG_BODY_compare_r_s& answer, QOR::ResultType* result = nullptr);
  static bool AllMeshVerticesLieOn(QOR::Version version, const QORBody& a, const QORBody& b);
  static bool CompareFreeGeometries(QOR::Version version, const QORBody& a, const QORBody& b, bool sameIdentifiers);

 private:
  explicit QORBody(KernelTag tag) : tag_(tag) {}

  bool MakeOffsetsOfKind(QOR::Version version, const std::vector<KYMOffsetData>& relations, double tolerance,
                         double maximumDeviation, int alignment, QOR::ResultType& result) const;

  KernelTag tag_ = 0;
};

// Which relations leave a body, and whether they are kept on it for restoring.
struct ExtractRelationsOptions {
  bool store = true;
  std::vector<int> keptTypes;  // these stay
};

}  // namespace VOVERAD019
