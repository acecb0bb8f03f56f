#pragma once

#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

struct KYM_FACE_change_taper_o_s;

namespace VOVERAD019 {

struct TaperSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeTaperOptions;
  static constexpr const char* kElement = "TaperOptions";

  std::vector<int> taperEdges, normalEdges;
  QOR::TaperMethodType method = QOR::TaperMethodTypeCurve;
  QOR::TaperLaminarEdgeType laminarEdgeType = QOR::TaperLaminarEdgeTypeNormal;
  std::vector<int> reblendFaces, rechamferFaces;
  bool maintainShell = true;
  std::vector<double> angles;  // one for each face to taper; empty when they share one
  QOR::TaperStepFaceType boundaryStepFaceType = QOR::TaperStepFaceTypeSmoothOnly;
  QOR::TaperStepFaceType internalStepFaceType = QOR::TaperStepFaceTypeSmoothOnly;
  QORBody partingBody;  // may be null
  std::vector<int> partingEdges;

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const TaperSettings& other, int mode) const;  // lists by their lengths alone
};

// How faces are tapered.
class TaperOptions : public OptionsObjectOfModel<TaperOptions, TaperSettings> {
 public:
  explicit TaperOptions(Interaction* interaction) : OptionsObjectOfModel(interaction) {}

  void AfterSolverOperation() override;  // edges go with their parting body

  // Bodies of the entities are known to the interaction from now on.
  void SetTaperEdges(const std::vector<int>& edges) { SetEntities(&TaperSettings::taperEdges, edges); }
  void SetNormalEdges(const std::vector<int>& edges) { SetEntities(&TaperSettings::normalEdges, edges); }
  void SetReblendFaces(const std::vector<int>& faces) { SetEntities(&TaperSettings::reblendFaces, faces); }
  void SetRechamferFaces(const std::vector<int>& faces) { SetEntities(&TaperSettings::rechamferFaces, faces); }
  // Only new values are reported.
  void SetBoundaryStepFaceType(QOR::TaperStepFaceType type);
  void SetInternalStepFaceType(QOR::TaperStepFaceType type);
  void SetPartingData(const QORBody& body, const std::vector<int>& edges);

  // What becomes of some of them is said apart.
  bool NamesEdges() const;
  // For the toolkit, which reads the lists where they are.
  void SetUpKYMTaperOptions(KYM_FACE_change_taper_o_s& options) const;

 protected:
  bool DoIOSettings(SnapshotXMLIO& io) override;

 private:
  void SetEntities(std::vector<int> TaperSettings::*list, const std::vector<int>& entities);
};

}  // namespace VOVERAD019
