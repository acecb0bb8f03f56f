#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, double value, ResultType&)> SetModellingTolerance{7};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetExactDragging{15};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetExactDragging{16};
inline constexpr MainSlot<void(EntryHandle&, StepFaceType value, ResultType&)> SetStepFaceTypeDragging{17};
inline constexpr MainSlot<StepFaceType(EntryHandle&, ResultType&)> GetStepFaceTypeDragging{18};
inline constexpr MainSlot<double(EntryHandle&, ResultType&)> GetModellingTolerance{92};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetAdaptiveLiftMode{96};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetAdaptiveLiftMode{97};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetIncludeMutuallyDependentBlends{98};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetIncludeMutuallyDependentBlends{99};
inline constexpr MainSlot<void(EntryHandle&, PreviewMode value, ResultType&)> SetPreviewMode{110};
inline constexpr MainSlot<PreviewMode(EntryHandle&, ResultType&)> GetPreviewMode{111};
inline constexpr MainSlot<void(EntryHandle&, SolutionDataMode value, ResultType&)> SetSolutionDataMode{138};
inline constexpr MainSlot<SolutionDataMode(EntryHandle&, ResultType&)> GetSolutionDataMode{139};
inline constexpr MainSlot<void(EntryHandle&, GrowFaceType value, ResultType&)> SetGrowFaceType{387};
inline constexpr MainSlot<GrowFaceType(EntryHandle&, ResultType&)> GetGrowFaceType{388};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetBetweenStatusChecking{395};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetBetweenStatusChecking{396};
inline constexpr MainSlot<void(EntryHandle&, CreateFoundDataType value, ResultType&)> SetCreateFoundDataOption{472};
inline constexpr MainSlot<CreateFoundDataType(EntryHandle&, ResultType&)> GetCreateFoundDataOption{473};
inline constexpr MainSlot<void(EntryHandle&, RepairDistantClashMode value, ResultType&)> SetRepairDistantClashMode{502};
inline constexpr MainSlot<RepairDistantClashMode(EntryHandle&, ResultType&)> GetRepairDistantClashMode{503};
inline constexpr MainSlot<void(EntryHandle&, StepFaceType value, ResultType&)> SetStepFaceType{528};
inline constexpr MainSlot<StepFaceType(EntryHandle&, ResultType&)> GetStepFaceType{529};
inline constexpr MainSlot<void(EntryHandle&, DiscoveredCPFUpdateBehaviourType value, ResultType&)>
    SetDiscoveredCPFUpdateBehaviour{530};
inline constexpr MainSlot<DiscoveredCPFUpdateBehaviourType(EntryHandle&, ResultType&)> GetDiscoveredCPFUpdateBehaviour{
    531};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetMergeFaces{583};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetMergeFaces{584};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetConfigureSolveChecking{596};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetConfigureSolveChecking{597};
inline constexpr MainSlot<void(EntryHandle&, long long value, ResultType&)> SetFoundRelationshipCallbackData{657};
inline constexpr MainSlot<long long(EntryHandle&, ResultType&)> GetFoundRelationshipCallbackData{658};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetUseBlendRadiusChangeBehaviourControl{678};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetUseBlendRadiusChangeBehaviourControl{679};
inline constexpr MainSlot<void(EntryHandle&, BlendRadiusChangeBehaviourAutomaticType value, ResultType&)>
    SetBlendRadiusChangeBehaviourAutomaticType{680};
inline constexpr MainSlot<BlendRadiusChangeBehaviourAutomaticType(EntryHandle&, ResultType&)>
    GetBlendRadiusChangeBehaviourAutomaticType{681};
inline constexpr MainSlot<void(EntryHandle&, double value, ResultType&)>
    SetBlendRadiusChangeBehaviourAutomaticRadiusRatio{682};
inline constexpr MainSlot<double(EntryHandle&, ResultType&)> GetBlendRadiusChangeBehaviourAutomaticRadiusRatio{683};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetAllowCallbackBendConstructions{748};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetAllowCallbackBendConstructions{749};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetAllowSelfIntersectingProfileBodies{801};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetAllowSelfIntersectingProfileBodies{802};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetSmallChangeReportingFlag{865};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetSmallChangeReportingFlag{866};
inline constexpr MainSlot<void(EntryHandle&, UpdateMethod value, ResultType&)> SetUpdateMethod{870};
inline constexpr MainSlot<UpdateMethod(EntryHandle&, ResultType&)> GetUpdateMethod{871};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetRPFFeaturesMultibodySupportFlag{911};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetRPFFeaturesMultibodySupportFlag{912};
inline constexpr MainSlot<void(EntryHandle&, bool value, ResultType&)> SetPositionContourFlangeBends{915};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetPositionContourFlangeBends{916};
inline constexpr MainSlot<void(EntryHandle&, ProfileSolverType value, ResultType&)> SetProfileSolverType{926};
inline constexpr MainSlot<ProfileSolverType(EntryHandle&, ResultType&)> GetProfileSolverType{927};
inline constexpr MainSlot<void(EntryHandle&, UpdateSteppingMode value, ResultType&)> SetUpdateSteppingMode{952};
inline constexpr MainSlot<UpdateSteppingMode(EntryHandle&, ResultType&)> GetUpdateSteppingMode{953};
inline constexpr MainSlot<void(EntryHandle&, OperationDetachMode value, ResultType&)> SetOperationDetachMode{957};
inline constexpr MainSlot<OperationDetachMode(EntryHandle&, ResultType&)> GetOperationDetachMode{958};
inline constexpr MainSlot<void(EntryHandle&, const OperationDetachData& data, ResultType&)> SetOperationDetachData{959};
inline constexpr MainSlot<void(EntryHandle&, OperationDetachData& data, ResultType&)> GetOperationDetachData{960};

}  // namespace QOR::slot
