#pragma once

// Switches of the interaction for how bodies are changed. What follows a drag is the matter of FindOptions.h and
// ConfigureOptions.h. Options stay until they are changed, are saved with the interaction and roll back with it. Set
// them before an edit is staged: many are refused from then on. A number that their type has no name for is kept until
// the interaction is saved, and means none of them.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Drags.

// On at first: the selection goes exactly where a step puts it, or the update is refused. Off, it goes as near as it
// can, but not where drawings are solved in 2D.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetExactDragging{15};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetExactDragging{16};

// Whether a wall comes between a selected face that moves and its neighbours, where they would else bend or turn with
// it. Off at first: then the next one counts for it, too. A drag by a transform goes by the next one alone.
inline constexpr MainSlot<void(EntryHandle&, StepFaceType type, ResultType&)> SetStepFaceTypeDragging{17};
inline constexpr MainSlot<StepFaceType(EntryHandle&, ResultType&)> GetStepFaceTypeDragging{18};

// The same for all other faces that move. Off at first.
inline constexpr MainSlot<void(EntryHandle&, StepFaceType type, ResultType&)> SetStepFaceType{528};
inline constexpr MainSlot<StepFaceType(EntryHandle&, ResultType&)> GetStepFaceType{529};

// Faces next to the moving ones may turn to follow them. Without effect where step faces are on.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetAdaptiveLiftMode{96};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetAdaptiveLiftMode{97};

// How faces meet again after they have moved.

// When a face is dragged past the one beside it, as the lower half of a step above the upper one: the moving one grows
// over the other (at first, and with Moving), the fixed one over it, or with No the wall between them turns over.
inline constexpr MainSlot<void(EntryHandle&, GrowFaceType type, ResultType&)> SetGrowFaceType{387};
inline constexpr MainSlot<GrowFaceType(EntryHandle&, ResultType&)> GetGrowFaceType{388};

// On at first: neighbours that have come to lie on one surface become one face.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetMergeFaces{583};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetMergeFaces{584};

// A length, 1e-6 at first. NotFound for a negative one.
inline constexpr MainSlot<void(EntryHandle&, double tolerance, ResultType&)> SetModellingTolerance{7};
inline constexpr MainSlot<double(EntryHandle&, ResultType&)> GetModellingTolerance{92};

// On, a face may run into faces elsewhere on the body, which are then trimmed. Off, that refuses the update.
inline constexpr MainSlot<void(EntryHandle&, RepairDistantClashMode mode, ResultType&)> SetRepairDistantClashMode{502};
inline constexpr MainSlot<RepairDistantClashMode(EntryHandle&, ResultType&)> GetRepairDistantClashMode{503};

// Only with the class-based find algorithm.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetAllowSelfIntersectingProfileBodies{801};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetAllowSelfIntersectingProfileBodies{802};

// Blends.

// Blends that only hold up each other are remade together.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetIncludeMutuallyDependentBlends{98};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetIncludeMutuallyDependentBlends{99};

// Whether a drag of a blend's radius minds what `BlendAttributeSetRadiusChangeBehaviourType` says of the blend.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetUseBlendRadiusChangeBehaviourControl{678};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetUseBlendRadiusChangeBehaviourControl{679};

inline constexpr MainSlot<void(EntryHandle&, BlendRadiusChangeBehaviourAutomaticType type, ResultType&)>
    SetBlendRadiusChangeBehaviourAutomaticType{680};
inline constexpr MainSlot<BlendRadiusChangeBehaviourAutomaticType(EntryHandle&, ResultType&)>
    GetBlendRadiusChangeBehaviourAutomaticType{681};
inline constexpr MainSlot<void(EntryHandle&, double ratio, ResultType&)>
    SetBlendRadiusChangeBehaviourAutomaticRadiusRatio{682};
inline constexpr MainSlot<double(EntryHandle&, ResultType&)> GetBlendRadiusChangeBehaviourAutomaticRadiusRatio{683};

// Updates.

// FaceChange at first. Automatic cuts bosses and pockets out and pastes them where they go, so that they may hang over
// a rim; AutomaticRecovery does so only when faces cannot be changed in place, and a refused update may leave the model
// as far as it got until the edit ends. MethodNotSupported for Multiple.
inline constexpr MainSlot<void(EntryHandle&, UpdateMethod method, ResultType&)> SetUpdateMethod{870};
inline constexpr MainSlot<UpdateMethod(EntryHandle&, ResultType&)> GetUpdateMethod{871};

// Always: updates answer ModelChanged, but leave the bodies as they are, and `SolutionGetEntityTransform` tells how
// entities would move. Switch it off before the last update. FailureOnly tells it of refused updates.
inline constexpr MainSlot<void(EntryHandle&, PreviewMode mode, ResultType&)> SetPreviewMode{110};
inline constexpr MainSlot<PreviewMode(EntryHandle&, ResultType&)> GetPreviewMode{111};

// On, `SolutionGetEntityTransform` tells of every update that is made; off, only of previews.
inline constexpr MainSlot<void(EntryHandle&, SolutionDataMode mode, ResultType&)> SetSolutionDataMode{138};
inline constexpr MainSlot<SolutionDataMode(EntryHandle&, ResultType&)> GetSolutionDataMode{139};

// For `OperationGetSmallChangeReport`.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetSmallChangeReportingFlag{865};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetSmallChangeReportingFlag{866};

inline constexpr MainSlot<void(EntryHandle&, UpdateSteppingMode mode, ResultType&)> SetUpdateSteppingMode{952};
inline constexpr MainSlot<UpdateSteppingMode(EntryHandle&, ResultType&)> GetUpdateSteppingMode{953};

// Configures.

// On at first: a configure fails when the relations that it found cannot hold together.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetConfigureSolveChecking{596};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetConfigureSolveChecking{597};

// Solve information also tells of relations between two entities that cannot move. Unless this is on, the first
// algorithm may tell a drag of what cannot move as done. On, `Update` is NotSolved as long as the host has such a
// relation, also one that holds, as Perpendicular between two fixed lines.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetBetweenStatusChecking{395};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetBetweenStatusChecking{396};

// Which findings `FoundData.h` tells: those that can be relaxed, or all.
inline constexpr MainSlot<void(EntryHandle&, CreateFoundDataType type, ResultType&)> SetCreateFoundDataOption{472};
inline constexpr MainSlot<CreateFoundDataType(EntryHandle&, ResultType&)> GetCreateFoundDataOption{473};

// Profiles.

// 3D at first. Choose it before the interaction has any object: NotAllowed later. 2D goes with configure algorithm 2
// and the class-based find algorithm, or none: with others each configure of a profile answers NotAllowed. Its parts
// cannot be placed.
inline constexpr MainSlot<void(EntryHandle&, ProfileSolverType type, ResultType&)> SetProfileSolverType{926};
inline constexpr MainSlot<ProfileSolverType(EntryHandle&, ResultType&)> GetProfileSolverType{927};

// On, a drag of edges leaves the edges joined to them where they are, and all that relations tie them to: these may
// hold no longer. It goes with configure algorithm 2 (with 1 the update is refused) and with profiles that may cross
// themselves. For a corner the data say which edges come off: NothingToDetach without.
inline constexpr MainSlot<void(EntryHandle&, OperationDetachMode mode, ResultType&)> SetOperationDetachMode{957};
inline constexpr MainSlot<OperationDetachMode(EntryHandle&, ResultType&)> GetOperationDetachMode{958};
inline constexpr MainSlot<void(EntryHandle&, const OperationDetachData& data, ResultType&)> SetOperationDetachData{959};
inline constexpr MainSlot<void(EntryHandle&, OperationDetachData& data, ResultType&)> GetOperationDetachData{960};

// Features and sheet metal.

// What an update does when it runs into a complex feature that the configure did not know of: remove and remake it, or
// fail.
inline constexpr MainSlot<void(EntryHandle&, DiscoveredCPFUpdateBehaviourType type, ResultType&)>
    SetDiscoveredCPFUpdateBehaviour{530};
inline constexpr MainSlot<DiscoveredCPFUpdateBehaviourType(EntryHandle&, ResultType&)> GetDiscoveredCPFUpdateBehaviour{
    531};

// Rigid features may span the bodies of a part. On at first.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetRPFFeaturesMultibodySupportFlag{911};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetRPFFeaturesMultibodySupportFlag{912};

inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetAllowCallbackBendConstructions{748};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetAllowCallbackBendConstructions{749};
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> SetPositionContourFlangeBends{915};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> GetPositionContourFlangeBends{916};

// A word of the host's own, for its callback on found relationships. Not saved.
inline constexpr MainSlot<void(EntryHandle&, long long value, ResultType&)> SetFoundRelationshipCallbackData{657};
inline constexpr MainSlot<long long(EntryHandle&, ResultType&)> GetFoundRelationshipCallbackData{658};

}  // namespace QOR::slot
