// Whether an edit could be staged with some input. Each entry answers with its result alone.

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "api/Entries.h"
#include "api/FeatureChecks.h"
#include "api/HostGeometry.h"
#include "api/InputChecks.h"
#include "common/Lists.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Features.h"
#include "host/Operations.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "interaction/base/QORPart.h"
#include "modelling/options/CreateOffsetOptions.h"
#include "modelling/options/ReplaceOptions.h"
#include "modelling/options/TaperOptions.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/SectionGenerateGeometryOptions.h"

namespace VOVERAD019::Implementation {
namespace {

std::vector<int> Flatten(const Array<Array<int>>& lists) {
  std::vector<int> all;
  for (const Array<int>& list : lists) all.insert(all.end(), list.begin(), list.end());
  return all;
}

bool IsPlainFace(Interaction& interaction, int face) {
  return interaction.GetBXUtils().EntityIsFace(face) && !interaction.Model()->TopolHasFeature(face);
}

// Replacing.

// A free surface, or a bare sheet.
bool IsReplacement(Interaction& interaction, int replacement, int flag) {
  BXUtils& kernel = interaction.GetBXUtils();
  if (!kernel.EntityIsSurface(replacement)) {
    const QORBody sheet = QORBody::QORBodyOfEntity(replacement);
    const bool isOnSheet = QORBody::IsLiveSheetBody(replacement) ||
                           (kernel.EntityIsFace(replacement) && QORBody::IsLiveSheetBody(sheet.tag()));
    return isOnSheet && interaction.IsBareBody(sheet);
  }
  const std::vector<int> faces = kernel.SurfaceGetFaces(replacement);
  return (flag == 0 || flag == 1) && Reference::FindInteractionReferences(&interaction, replacement).empty() &&
         (faces.empty() || interaction.IsBareBody(QORBody::QORBodyOfEntity(faces.front())));
}

// Tapering.

// What a face turns about: its edges, faces that are tapered as well, surfaces.
bool AreTaperReferences(BXUtils& kernel, int face, const Array<int>& references, const std::set<int>& tapered) {
  return references.GetSize() > 0 && AreDifferent(references) && std::ranges::all_of(references, [&](int reference) {
           if (kernel.EntityIsFace(reference)) {
             return tapered.contains(reference) &&
                    QORBody::BodyTagOfEntity(reference) == QORBody::BodyTagOfEntity(face);
           }
           if (!kernel.EntityIsEdge(reference)) return kernel.EntityIsSurface(reference);
           return Contains(kernel.EdgeGetFaces(reference), face);
         });
}

// Offsets.

template <class IsFit>
bool AreFacesOfOneBody(const Array<int>& faces, IsFit isFit) {
  return faces.GetSize() > 0 && AreDifferent(faces) && std::ranges::all_of(faces, [&](int face) {
           return isFit(face) && QORBody::BodyTagOfEntity(face) == QORBody::BodyTagOfEntity(faces[0]);
         });
}

// Across the edge, and in the plane of its profile.
bool IsOffsetDirectionFit(Interaction& interaction, const OffsetDirectionData& data) {
  BXUtils& kernel = interaction.GetBXUtils();
  const int edge = data.GetEntityTag();
  if (!kernel.EntityIsEdge(edge)) return false;
  const QORBody body = interaction.EntityGetParentBody(edge);
  const Profile* const profile = body.IsWireBody() ? interaction.GetProfile(body, true) : nullptr;
  Dir tangent, normal, xDirection;
  Vec position;
  if (!profile || !kernel.EdgeGetCurvatureAtPosition(edge, VOVERAD019::FromHost(data.GetPosition()), tangent)) {
    return false;
  }
  const Vec direction = VOVERAD019::FromHost(data.GetDirection());
  profile->GetPlaneDefinition(position, normal, xDirection);
  return direction.Length() > 0 && !AreDirsParallel(Dir(direction), normal) &&
         !AreDirsParallel(Dir(direction), tangent);
}

// Parting curves at a vertex or at a point within a round one.
ResultType CheckDetachedPair(BXUtils& kernel, const Array<int>& pair) {
  if (pair.GetSize() != 2) return ResultTypeConflict;
  const int end = pair[0], edge = pair[1];
  if (!kernel.EntityIsValid(end) || !kernel.EntityIsValid(edge)) return ResultTypeNotFound;
  const bool isPoint = kernel.EntityIsClass(end, EntityClass::Point);
  if ((!isPoint && !kernel.EntityIsVertex(end)) || !kernel.EntityIsEdge(edge)) return ResultTypeGeometryUnfit;
  if (isPoint) {
    const EntityClass curve = kernel.EntityGetGeometryClass(edge);
    const bool isRound = curve == EntityClass::Circle || curve == EntityClass::Ellipse;
    return isRound ? ResultTypeSuccess : ResultTypeConflict;
  }
  const std::vector<int> vertices = kernel.EdgeGetVertices(edge);
  if (vertices.size() != 2 || vertices[0] == vertices[1]) return ResultTypeGeometryUnfit;
  return vertices[0] == end || vertices[1] == end ? ResultTypeSuccess : ResultTypeConflict;
}

ResultType CheckLaminarEdgeControl(Interaction& interaction, const LaminarEdgeControlData& control) {
  BXUtils& kernel = interaction.GetBXUtils();
  const Version version = interaction.GetInterfaceVersion();
  const int edge = control.GetEdge();
  std::vector<int> topologies = kernel.EdgeGetVertices(edge);
  topologies.push_back(edge);
  const auto isReferenced = [&](int entity) { return !interaction.FindAllInReferenceMap(entity).empty(); };
  if (!kernel.EntityIsEdge(edge) || std::ranges::any_of(topologies, isReferenced) ||
      interaction.Model()->EntityHasLaminarEdgeControl(edge) || control.GetEntities().GetSize() != 1 ||
      !kernel.EntityIsFace(control.GetEntities()[0])) {
    return ResultTypeNotFound;
  }
  const int face = control.GetEntities()[0];
  if (QORBody::GetMainBodyOfEntity(version, face) != QORBody::GetMainBodyOfEntity(version, edge)) {
    return ResultTypeSeveralBodies;
  }
  return interaction.Model()->TopolHasNonVariationalComplexFeature(face) ? ResultTypeNotFound : ResultTypeSuccess;
}

// Sections.

// Each source lies on what the options name, or on the instance's part without any.
bool AreSectionSources(Interaction& interaction, const std::vector<QORBody>& partBodies, const Array<int>& sources,
                       const SectionGenerateGeometryOptions* options) {
  std::vector<int> faces;
  std::vector<QORBody> bodies;
  if (options) {
    faces = options->GetSettings().faces;
    bodies = options->GetSettings().partBodies;
  }
  const auto isInPart = [&](int entity) { return Contains(partBodies, interaction.EntityGetParentBody(entity)); };
  if (!std::ranges::all_of(faces, isInPart) ||
      !std::ranges::all_of(bodies, [&](const QORBody& body) { return Contains(partBodies, body); })) {
    return false;
  }
  if (faces.empty() && bodies.empty()) bodies = partBodies;
  return std::ranges::all_of(sources, [&](int source) {
    return Contains(faces, source) || Contains(bodies, interaction.EntityGetParentBody(source));
  });
}

}  // namespace

// Faces that are replaced or tapered.

void QueryReplaceModeInputIsValid(Interface& iface, const Array<int>& first, const Array<int>& second,
                                  const Array<int>& third, int options, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  if (first.GetSize() != second.GetSize() || first.GetSize() != third.GetSize()) {
    result = ResultTypeNotFound;
    return;
  }
  result = CheckPartitionUsage(iface.GetTag(), FromHost(first));
  if (!result) result = CheckPartitionUsage(iface.GetTag(), FromHost(second));
  const auto* const chosen = Find<ReplaceOptions>(*interaction, options);
  const std::size_t modes = chosen ? chosen->GetSettings().replaceModes.size() : 0;
  if (!result && modes > 0 && modes != std::size_t(second.GetSize())) result = ResultTypeNotFound;
}

void QueryReplaceInputIsValid(Interface& iface, const Array<int>& faces, const Array<int>& replacements,
                              const Array<int>& flags, int options, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeNotFound;
  const int count = faces.GetSize();
  if (count == 0 || replacements.GetSize() != count || flags.GetSize() != count || !AreDifferent(faces)) return;
  BXUtils& kernel = interaction->GetBXUtils();
  for (int i = 0; i < count; ++i) {
    if (!IsPlainFace(*interaction, faces[i]) || !IsReplacement(*interaction, replacements[i], flags[i])) return;
    if (kernel.EntityGetPartition(replacements[i]) != kernel.EntityGetPartition(faces[i])) {
      result = ResultTypeSurfaceInOtherPartition;
      return;
    }
  }
  result = CheckPartitionUsage(iface.GetTag(), FromHost(faces));
  if (!result && !Find<ReplaceOptions>(*interaction, options)) result = ResultTypeNotFound;
}

void QueryTaperGroupsInputIsValid(Interface& iface, const Array<int>& faces, int, int, const Array<Array<int>>& groups,
                                  int options, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const std::vector<int> entities = Flatten(groups);
  const auto isValid = [interaction](int entity) { return interaction->GetBXUtils().EntityIsValid(entity); };
  const auto* const chosen = Find<TaperOptions>(*interaction, options);
  const std::size_t angles = chosen ? chosen->GetSettings().angles.size() : 0;
  result = ResultTypeNotFound;
  if (faces.GetSize() != groups.GetSize() || !chosen || !std::ranges::all_of(entities, isValid) ||
      (angles > 0 && angles != std::size_t(faces.GetSize()))) {
    return;
  }
  result = CheckPartitionUsage(iface.GetTag(), FromHost(faces));
  if (!result) result = CheckPartitionUsage(iface.GetTag(), entities);
}

void QueryTaperInputIsValid(Interface& iface, const Array<int>& faces, const Array<Array<int>>& referenceEntities,
                            const Array<double>& angles, int, int options, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeNotFound;
  const int count = faces.GetSize();
  if (count == 0 || referenceEntities.GetSize() != count || angles.GetSize() != count || !AreDifferent(faces)) return;
  const std::set<int> tapered(faces.begin(), faces.end());
  for (int i = 0; i < count; ++i) {
    if (!IsPlainFace(*interaction, faces[i]) ||
        !AreTaperReferences(interaction->GetBXUtils(), faces[i], referenceEntities[i], tapered)) {
      return;
    }
  }
  result = CheckPartitionUsage(iface.GetTag(), FromHost(faces));
  if (!result) result = CheckPartitionUsage(iface.GetTag(), Flatten(referenceEntities));
  if (result) return;
  const auto* const chosen = Find<TaperOptions>(*interaction, options);
  if (!chosen) {
    result = ResultTypeNotFound;
  } else if (chosen->GetSettings().partingBody.IsNotNull()) {
    const auto isOnBody = [&](int edge) {
      return interaction->EntityGetParentBody(edge) == QORBody::QORBodyOfEntity(faces[0]);
    };
    if (!std::ranges::all_of(chosen->GetSettings().partingEdges, isOnBody)) result = ResultTypeConflict;
  }
}

// Offsets.

void QueryOffsetDominancesAreValid(Interface& iface, const Array<OffsetDominanceType>& dominances, ResultType& result) {
  if (!FindInteraction(iface, result)) return;
  const bool isSided = std::ranges::any_of(dominances, [](OffsetDominanceType dominance) {
    return dominance == OffsetDominanceTypeFirst || dominance == OffsetDominanceTypeSecond;
  });
  result = isSided ? ResultTypeNotFound : ResultTypeSuccess;
}

void QueryCreateOffsetInputIsValid(Interface& iface, const Array<Array<int>>& masterFaces,
                                   const Array<Array<int>>& offsetFaces, const Array<double>& offsets, int options,
                                   ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeNotFound;
  const int count = masterFaces.GetSize();
  const auto* const chosen = Find<CreateOffsetOptions>(*interaction, options);
  if (!chosen || count == 0 || offsetFaces.GetSize() != count || offsets.GetSize() != count) return;
  const std::size_t alignments = chosen->GetSettings().alignments.size();
  if (alignments > 0 && alignments != std::size_t(count)) return;
  const auto isMaster = [interaction](int face) { return IsPlainFace(*interaction, face); };
  const auto isOffset = [interaction](int face) {
    return interaction->GetBXUtils().EntityIsFace(face) &&
           !interaction->Model()->TopolHasNonVariationalComplexFeature(face);
  };
  for (int i = 0; i < count; ++i) {
    if (!AreFacesOfOneBody(masterFaces[i], isMaster) || !AreFacesOfOneBody(offsetFaces[i], isOffset)) return;
  }
  for (const Array<int>& faces : masterFaces) {
    result = InterfaceManager::CheckEntityForInteractionUsage(iface.GetTag(), QORBody::BodyTagOfEntity(faces[0]));
    if (result) return;
  }
}

// One direction for each wire.
void QueryOffsetDirectionDataAreValid(Interface& iface, const Array<OffsetDirectionData>& directions,
                                      ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeNotFound;
  std::vector<int> edges;
  for (const OffsetDirectionData& direction : directions) {
    const int edge = direction.GetEntityTag();
    const auto isOnSameWire = [&](int other) {
      return other == edge || interaction->GetBXUtils().EdgesShareSingleShell(edge, other);
    };
    if (!IsOffsetDirectionFit(*interaction, direction) || std::ranges::any_of(edges, isOnSameWire)) return;
    edges.push_back(edge);
  }
  result = ResultTypeSuccess;
}

void QueryLaminarEdgeControlDataAreValid(Interface& iface, const Array<LaminarEdgeControlData>& controls,
                                         ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = controls.GetSize() == 0 ? ResultTypeNotFound : ResultTypeSuccess;
  for (int i = 0; i < controls.GetSize() && !result; ++i) result = CheckLaminarEdgeControl(*interaction, controls[i]);
}

// Sections and corners.

void QuerySectionOptionsFacesAreInInstance(Interface& iface, int instance, int options, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const placed = Find<Instance>(*interaction, instance);
  const auto* const chosen = Find<SectionGenerateGeometryOptions>(*interaction, options);
  if (!placed || !chosen) {
    result = ResultTypeNotFound;
    return;
  }
  const bool isInside = std::ranges::all_of(
      chosen->GetSettings().faces, [&](int face) { return QORPart(interaction, face) == placed->GetQORPart(); });
  result = isInside ? ResultTypeSuccess : ResultTypeOutsideInstance;
}

void QuerySectionAddGeometryInputIsValid(Interface& iface, int section, int sourceInstance, int targetInstance,
                                         const Array<int>& sources, const Array<int>& sectionEntities, int options,
                                         ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeNotFound;
  const auto* const source = Find<Instance>(*interaction, sourceInstance);
  const auto* const target = Find<Instance>(*interaction, targetInstance);
  const auto* const chosen = Find<SectionGenerateGeometryOptions>(*interaction, options);
  const bool hasOptions = !options || (chosen && chosen->GetType() == ObjectTypeSectionAddGeometryOptions);
  if (!Find<Section>(*interaction, section) || !source || !target || !hasOptions || sources.GetSize() == 0 ||
      sources.GetSize() != sectionEntities.GetSize()) {
    return;
  }
  const auto isTopology = [interaction](int entity) {
    return interaction->GetBXUtils().EntityIsFaceEdgeOrVertex(entity);
  };
  const std::vector<QORBody> targetBodies = target->GetQORPart().GetParentBodies();
  const auto isOnTarget = [&](int entity) { return Contains(targetBodies, interaction->EntityGetParentBody(entity)); };
  const bool isValid = std::ranges::all_of(sources, isTopology) && std::ranges::all_of(sectionEntities, isTopology) &&
                       std::ranges::all_of(sectionEntities, isOnTarget) &&
                       AreSectionSources(*interaction, source->GetQORPart().GetParentBodies(), sources, chosen);
  if (isValid) result = ResultTypeSuccess;
}

void QueryCornersAreNotFlared(Interface& iface, const Array<int>& corners, int flag, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const bool isValid = !flag && corners.GetSize() > 0 && std::ranges::all_of(corners, [interaction](int tag) {
    const auto* const corner = Find<VOVERAD019::Corner>(*interaction, tag);
    return corner && corner->GetCornerType() != CornerTypeFlared;
  });
  result = isValid ? ResultTypeSuccess : ResultTypeNotFound;
}

// Staging and reports.

// One curve that can be previewed: given, or selected.
void QueryPreviewConfigureInputIsValid(Interface& iface, const OperationPreviewConfigureInputData& input,
                                       ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const Array<int>& seeds = input.GetPreviewSeeds();
  const SharedList<Reference*> selected = interaction->GetSelectionManager().GetSelectedReferences();
  result = ResultTypeNotAllowed;
  if (seeds.GetSize() > 1 || (seeds.GetSize() == 0 && selected.size() != 1)) return;
  const Reference* const seed = seeds.GetSize() == 1 ? Find<Reference>(*interaction, seeds[0]) : selected.front();
  BXUtils& kernel = interaction->GetBXUtils();
  result = ResultTypeNotAnEdge;
  if (!seed || !kernel.EntityIsEdge(seed->GetEntityTag())) return;
  const EntityClass curve = kernel.EntityGetGeometryClass(seed->GetEntityTag());
  const bool isSupported = curve == EntityClass::Line || curve == EntityClass::Circle || curve == EntityClass::Ellipse;
  result = isSupported ? ResultTypeSuccess : ResultTypeNotACurve;
}

void QueryDetachDataIsValid(Interface& iface, const OperationDetachData& data, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  for (const Array<int>& pair : data.GetSelectionEdgeData()) {
    if (result) return;
    result = CheckDetachedPair(interaction->GetBXUtils(), pair);
  }
}

void QuerySmallChangeDataIsValid(Interface& iface, const SmallChangeData& data, ResultType& result) {
  if (!FindInteraction(iface, result)) return;
  const auto isUnset = [](double value) { return IsEqualLinear(value, -1); };
  const auto isLength = [&](double value) { return isUnset(value) || IsPositiveLinear(value); };
  const auto isAngle = [&](double value) { return isUnset(value) || IsPositiveAngular(value); };
  const bool isValid = isLength(data.GetDistance()) && isLength(data.GetRadius1()) && isLength(data.GetRadius2()) &&
                       isAngle(data.GetAngle1()) && isAngle(data.GetAngle2()) && isAngle(data.GetHalfAngle());
  if (!isValid) result = ResultTypeNotFound;
}

// Hosts of older versions may name an entity in several groups.
void QueryRadiateGroupsAreDisjoint(Interface& iface, const Array<RadiateGroup>& groups, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeSuccess;
  if (interaction->GetInterfaceVersion() < Version(1901)) return;
  std::set<int> entities;
  for (const RadiateGroup& group : groups) {
    for (const int entity : group.GetEntities()) {
      if (!entities.insert(entity).second) result = ResultTypeNotFound;
    }
  }
}

}  // namespace VOVERAD019::Implementation
