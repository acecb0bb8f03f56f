#pragma once

#include <map>
#include <optional>
#include <set>
#include <variant>
#include <vector>

#include "adaptors/toolkit/ToolkitResults.h"
#include "geometry/Dir.h"
#include "modelling/FaceChangeOptions.h"
#include "solver/SolutionChangeData.h"

namespace VOVERAD019 {

class BlendDataUnit;
class ChamferDataUnit;
class ConfigureConnection;
class FaceChanger;
class GeometryData;
class KYMOperationDataManager;
struct FaceChangePropagation;

// Where several operations compete for one face, the lower type comes first.
enum class KYMFaceChangeType : int {
  Patch = 0,
  OwnRelationOffset = 1,  // an offset relation that the user edits
  EquivalenceOffset = 2,  // a face follows the one that stands for its class
  DragScale = 3,
  Own = 4,  // the last type that an operation of the edit itself can have
  CoincidentOffset = 5,
  RelationOffset = 6,
  Offset = 7,
  Radiate = 8,
  ChamferEdit = 9,
  DependentChamfer = 10,
  Blend = 11,
  Transform = 12,
  SweptFaceBlend = 13,
  Taper = 14,
  Replace = 15,
  DependentBlend = 16,
  NoChange = 17,
};

// What can be done with a face, and what the toolkit is told besides. The lists count, not the pointers in the options.
struct FaceOffset {
  double distance = 0;
  KYM_FACE_change_offset_o_s options;
};
struct FaceTaper {
  Vec direction;
  double angle = 0;
  std::vector<int> references;  // edges or faces in which the face stays
  KYM_FACE_change_taper_o_s options;
  std::vector<int> taperEdges, normalEdges, partingEdges;
  void SetOptions(const KYM_FACE_change_taper_o_s& given);  // with copies of its lists
};
struct FaceTransform {
  int transform = 0;
  KYM_FACE_change_transform_o_s options;
  std::vector<int> edges;
};
struct FaceReplacement {
  int surface = 0;
  bool sense = true;
  KYM_FACE_change_replace_o_s options;
};
struct FaceBlend {  // also a chamfer
  KYM_FACE_change_blend_o_s options;
  std::vector<int> unders, orientations;
  std::vector<double> parameters;
  void SetOptions(const KYM_FACE_change_blend_o_s& given);
};
struct FacePatch {
  int sheet = 0;
  KYM_FACE_change_patch_o_s options;
  std::vector<int> sheetFaces, modelFaces;  // pairs
  std::vector<int> further;
  void SetOptions(const KYM_FACE_change_patch_o_s& given);
  void UseAlternates();  // of model faces that have just one
};
struct FaceRadiation {
  double distance = 0;  // away from the axis
  KYM_FACE_change_radiate_o_s options;
};

// What a face change does with one or more faces. Without a change they only take part.
class KYMFaceChangeOperationData {
 public:
  using Change = std::variant<std::monostate, FaceOffset, FaceTaper, FaceTransform, FaceReplacement, FaceBlend,
                              FacePatch, FaceRadiation>;
  KYMFaceChangeType type = KYMFaceChangeType::NoChange;
  Change change;
  SolutionChangeData::EntityChangeData entityChange;  // the same, for the host and the steps that come after
  std::vector<EdgeChange> edgeChanges;
  const ConfigureConnection* connection = nullptr;  // that asked for it

  int GetToken() const;  // KYM::Change
  // The change when it is of this kind, else null.
  template <class Kind>
  Kind* Get() {
    return std::get_if<Kind>(&change);
  }
  template <class Kind>
  const Kind* Get() const {
    return std::get_if<Kind>(&change);
  }
  int GetOffsetReference() const;     // the face from which it is offset, 0 for none
  int GetOffsetAlignment() const;     // KYM::Alignment; aligned for all that are no offsets
  int GetReplacementSurface() const;  // 0 when it replaces none
  KYM_FACE_change_s GetKYMRecord();   // it points into this object

  // Whether the edit itself asks for it. Once it does, that stays.
  void SetIsFromQOROperation(bool isFromOperation) { isFromOperation_ |= isFromOperation; }
  bool GetIsFromQOROperation() const { return isFromOperation_; }

  void AddEdgeChange(int edge, int newCurve, double tolerance, bool isReversed);

  // The operations that are made belong to the manager, or to that of the face changer.
  static KYMFaceChangeOperationData* Create(KYMOperationDataManager& manager);
  static KYMFaceChangeOperationData* DuplicateOperation(KYMOperationDataManager& manager,
                                                        const KYMFaceChangeOperationData* operation);
  // A transform is copied in the kernel, too. The mark of the edit's own operations stays.
  void CopyOperationData(const KYMFaceChangeOperationData& source);

  // A chamfer is made anew with its sizes, or as it is when they are not wanted.
  static KYMFaceChangeOperationData* CreateChamferEditOperation(FaceChanger& changer, bool withSizes,
                                                                const ChamferDataUnit* chamfer);
  static KYMFaceChangeOperationData* CreateDependentChamferOperation(FaceChanger& changer, bool withSizes,
                                                                     const ChamferDataUnit* chamfer);
  // The face of the chamfer that this one is the offset of follows it. Other chamfers add nothing.
  static void CreateDependentOffsetChamferOperation(const ChamferDataUnit& chamfer, FaceChangePropagation& propagation);

  // Each makes this operation one of a kind. Those that can fail leave it as it was then.
  void GenerateBlendDataOperation(const BlendDataUnit* blend, double oldRadius, double newRadius, bool isSweptFace,
                                  bool isDependent);
  void GenerateDependentOffsetDataOperation(double distance, int alignment, int referenceFace, KYMFaceChangeType type);
  bool GenerateDragScaleValueOperation(double factor, const Vec& point);
  bool GenerateMirrorSymmetryReplaceOperation(int partnerSurface, bool sense, const Vec& planePoint, const Dir& normal);
  bool GenerateMirrorSymmetryTransformOperation(int partnerTransform, const Vec& planePoint, const Dir& normal);

 private:
  static KYMFaceChangeOperationData* CreateChamferOperation(FaceChanger& changer, bool withSizes,
                                                            const ChamferDataUnit* chamfer, KYMFaceChangeType type);
  bool SetTransform(int transform, KYMFaceChangeType type);  // false, and no change, without a sound one

  bool isFromOperation_ = false;
};

// The angle about the blend's axis between the lines in which it touches two planes or cylinders.
std::optional<double> ComputeBlendAngle(const GeometryData& blend, const GeometryData& first,
                                        const GeometryData& second);

}  // namespace VOVERAD019
