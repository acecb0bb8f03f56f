#pragma once

#include <vector>

#include "adaptors/kernel/KernelTag.h"
#include "host/Names.h"

class FeatureMultipleBodyParameters;

namespace VOVERAD019 {

class KYMIdentifyBlendsResults;
struct ExtractRelationsOptions;
struct OffsetRelation;

// A laminar edge that keeps its distance from other edges or faces.
struct EdgeOffset {
  KernelTag edge = 0;
  KernelTags references;
  double offset = 0;
  bool flag = false;
};

// The system's one door to the feature and plate toolkit. An int answers the toolkit's error, 0 on success.
class KYMUtils {
 public:
  // The toolkit writes its calls in between into a file.
  static int StartDebugReport(const char* fileName);
  static int StopDebugReport();

  // Construction bodies.
  static int BodyAddConstruction(QOR::Version version, KernelTag body, KernelTag construction);
  static int BodyAskConstruction(QOR::Version version, KernelTag body, bool flag, KernelTags& constructions);
  static int BodyContractConstr(QOR::Version version, KernelTag body);
  static int BodyDetachConstr(KernelTag body, bool keepRelations);
  static int BodyIsConstruction(QOR::Version version, KernelTag body, bool& isConstruction, KernelTag& mainBody);
  static int DeleteEntity(QOR::Version version, KernelTag entity);

  // Relations that a body holds. The status is the toolkit's.
  static int BodyHasRelations(QOR::Version version, KernelTag body, int& status);
  static int BodyExtractRelations(QOR::Version version, KernelTag body, const ExtractRelationsOptions& options);
  static int BodyRestoreRelations(QOR::Version version, KernelTag body);
  static int BodyMakeOffset(QOR::Version version, KernelTag body, const std::vector<OffsetRelation>& relations,
                            double tolerance, double maximumDeviation, int alignment);
  static bool AskEdgeOffsets(QOR::Version version, KernelTag entity, std::vector<EdgeOffset>& offsets);

  // What the toolkit knows of a body.
  static int BodyIsPasteTool(QOR::Version version, KernelTag body, bool& isPasteTool);
  static int BodyFindPlatesById(QOR::Version version, KernelTag body, int identifier, KernelTags& plates);
  static int BodyFindJointsById(QOR::Version version, KernelTag body, int identifier, KernelTags& joints);
  static bool FindFeaturesInPart(KernelTag body, int identifier, KernelTags& features,
                                 FeatureMultipleBodyParameters& parameters);
  static bool FindPartFeaturesFiltered(QOR::Version version, KernelTag body, int identifier, int featureType,
                                       FeatureMultipleBodyParameters& parameters, KernelTags& features);
  static int AskCoincidentFaces(QOR::Version version, KernelTag face, KernelTags* faces = nullptr,
                                QOR::ResultType* result = nullptr);
  // All blends that it recognises on the faces, labelled or not.
  static int IdentifyBlends(QOR::Version version, const KernelTags& faces, KYMIdentifyBlendsResults& results,
                            QOR::ResultType* result = nullptr);
};

QOR::ResultType ConvertKYMErrorToResult(int toolkitError);

}  // namespace VOVERAD019
