#pragma once

#include <map>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "common/CopyOnWrite.h"
#include "host/Callbacks.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/base/SharedList.h"
#include "modelling/operations/OperationDetachDataUnit.h"

namespace VOVERAD019 {

// An object in an instance, each by its tag and none first.
struct ObjectInInstanceLessThan {
  template <class Key>
  bool operator()(const Key& a, const Key& b) const {
    const TaggedEntityPtrLessThan isLess;
    return isLess(a.first, b.first) || (!isLess(b.first, a.first) && isLess(a.second, b.second));
  }
};

// The host's switches, with their defaults.
struct InteractionOptions {
  bool exactDragging = true;
  QOR::StepFaceType stepFaceTypeDragging{};
  QOR::StepFaceType stepFaceType{};
  QOR::GrowFaceType growFaceType = QOR::GrowFaceTypeAuto;
  QOR::PreviewMode previewMode = QOR::PreviewModeOff;
  QOR::SolutionDataMode solutionDataMode = QOR::SolutionDataModeOff;
  QOR::RepairDistantClashMode repairDistantClashMode = QOR::RepairDistantClashModeOff;
  double modellingTolerance = 1e-6;
  bool mergeFaces = true;
  bool allowSelfIntersectingProfileBodies = true;
  bool autoRelaxOverdefined = false;
  bool adaptiveLiftMode = false;
  bool includeMutuallyDependentBlends = false;
  bool betweenStatusChecking = false;
  QOR::CreateFoundDataType createFoundDataOption = QOR::CreateFoundDataTypeRelaxable;
  bool configureSolveChecking = true;
  bool useBlendRadiusChangeBehaviourControl = false;
  bool allowCallbackBendConstructions = false;
  QOR::BlendRadiusChangeBehaviourAutomaticType blendRadiusChangeAutomaticType =
      QOR::BlendRadiusChangeBehaviourAutomaticTypeOff;
  double blendRadiusChangeAutomaticRadiusRatio = 8.0;
  QOR::DiscoveredCPFUpdateBehaviourType discoveredCPFUpdateBehaviour = QOR::DiscoveredCPFUpdateBehaviourTypeRemove;
  QOR::ConnectorAxisType connectorAxisType = QOR::ConnectorAxisTypeInside;
  bool rpfFeaturesMultibodySupport = true;
  bool positionContourFlangeBends = false;
  QOR::UpdateMethod updateMethod = QOR::UpdateMethodFaceChange;
  QOR::ProfileSolverType profileSolverType = QOR::ProfileSolverType3D;
  QOR::UpdateSteppingMode updateSteppingMode = QOR::UpdateSteppingModeFromStart;
  QOR::OperationDetachMode operationDetachMode = QOR::OperationDetachModeOff;
  bool smallChangeReporting = false;
  bool generateTippingRulesOnDirectedDistanceEnds = false;

  bool operator==(const InteractionOptions&) const = default;
};

// Functions of the host, null for none.
struct InteractionCallbacks {
  QOR::FeatureProcedureCallback featureProcedure = nullptr;
  QOR::FeatureTransformCallback featureTransform = nullptr;
  QOR::ReplaceToolBodyCallback replaceToolBody = nullptr;
  QOR::ComplexFeatureRemoveCallback complexFeatureRemove = nullptr;
  QOR::ComplexFeatureRecreateCallback complexFeatureRecreate = nullptr;
  QOR::ComplexFeaturePriorityCallback complexFeaturePriority = nullptr;
  QOR::ComplexFeatureConstructionCallback complexFeatureConstruction = nullptr;
  QOR::FeaturePostApplyCallback featurePostApply = nullptr;
  QOR::RigidFeatureRemoveCallback rigidFeatureRemove = nullptr;
  QOR::RigidFeatureRecreateCallback rigidFeatureRecreate = nullptr;
  QOR::ClashCallback clash = nullptr;
  void* clashUserData = nullptr;
  const char* clashName = nullptr;
  QOR::SurfaceExtensionCallback surfaceExtension = nullptr;
  // Saved to files, which the functions are not.
  bool areRigidFeatureCallbacksRegistered = false;
  bool isSurfaceExtensionRegistered = false;

  bool operator==(const InteractionCallbacks&) const = default;
};

// The objects of an interaction, each list in the order of creation.
struct ObjectLists {
  template <class Object>
  using List = SharedList<Object*>;

  List<Instance> instances;
  List<Relation> relations;
  List<Pattern> patterns;
  List<Section> sections;
  List<VirtualVertex> virtualVertices;
  List<Rule> rules;
  List<Rule> lateRules;
  List<FoundData> foundData;
  List<FoundDataMember> foundDataMembers;
  List<CoordinateSystem> coordinateSystems;
  List<EquivalenceClass> equivalenceClasses;
  List<CoplaxisPlane> coplaxisPlanes;
  List<Part> parts;
  List<BendConstruction> bendConstructions;
  List<PlateConstruction> plateConstructions;
  List<Profile> profiles;
  List<ThreeDSketch> threeDSketches;
  List<ContourFlange> contourFlanges;
  List<Corner> corners;
  List<WrapCut> wrapCuts;
  List<Mirror> mirrors;
  List<ControlPoint> controlPoints;
  List<InterpolationPoint> interpolationPoints;
  List<CentrePoint> centrePoints;
  List<CoincidentPoint> coincidentPoints;
  List<Dimension> dimensions;
  List<Loop> loops;

  List<Object> callbackCreated;  // made for the host during an update, gone before the next configure
  List<Object> optionsObjects;   // told after every solve
};

// What undo brings back of an interaction. A copy shares with others what has not changed between them. The objects
// roll by themselves.
struct InteractionState {
  CopyOnWrite<ObjectLists> objects;
  FoundRelationshipInformation* foundRelationshipInformation = nullptr;

  // By what they name, and where it is seen.
  template <class Object, class ObjectReference>
  using InInstances =
      SharedOrder<std::pair<std::pair<Object*, Instance*>, ObjectReference*>, ObjectInInstanceLessThan, KeyOfEntry>;
  ReferenceMap references;
  InInstances<EquivalenceClass, EquivalenceClassReference> equivalenceClassReferences;
  InInstances<Loop, LoopReference> loopReferences;

  SharedOrder<QORBody> seenBodies;  // parent bodies
  SharedOrder<int> createdGeometries;
  CopyOnWrite<std::map<TaggedEntity*, Interaction::ObjectGroups, TaggedEntityPtrLessThan>> rigidObjectGroups;

  QOR::Version version{};
  CopyOnWrite<InteractionOptions> options;
  CopyOnWrite<InteractionCallbacks> callbacks;
  CopyOnWrite<OperationDetachDataUnit> operationDetachData;
};

// Reports the change first, so that the undo log has its copy.
template <class Value>
auto& InteractionBase::Change(Value& value) {
  ObjectModified(this);
  if constexpr (requires { value.Edit(); }) {
    return value.Edit();
  } else {
    return value;
  }
}

}  // namespace VOVERAD019
