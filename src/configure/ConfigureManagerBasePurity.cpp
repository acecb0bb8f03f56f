// What holds an entity, so that the face change cannot see to it alone.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/TangentFaces.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "common/Lists.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "geometry/EntityClass.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationKinds.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "sheetmetal/PlateConstruction.h"

namespace VOVERAD019 {
namespace {

// Faces turn, rather than move.
bool IsAboutDirections(const OperationsManager* operations) {
  if (!operations) return false;
  switch (operations->GetFirstOperationType()) {
    case QOR::OperationTypeDragRotate:
    case QOR::OperationTypeDragByTransform:
    case QOR::OperationTypeTaper:
    case QOR::OperationTypeEquivalenceClass:
      return true;
    default:
      return std::ranges::any_of(operations->GetOperationsOf<RelationOperation>(),
                                 [](const auto* operation) { return operation->IsAboutDirections(); });
  }
}

// Whether a distance counts only across the axis of a round face.
bool IsAcross(int face, const Relation& distance) {
  if (distance.GetNumReferences() < 3) return false;
  const auto read = [](int entity, GeometryDefinition& definition) {
    return BXUtils().EntityGetGeometryDefinition(entity, definition) != EntityClass::None;
  };
  GeometryDefinition round, direction;
  return read(face, round) && read(distance.GetReference(2)->GetEntityTag(), direction) &&
         AreDirsPerpendicular(round.axis, direction.axis);
}

// An eye does so, and a round corner of a plate where a hole about it is to go along with a side that is dragged. When
// holes are dragged, too, each takes its own corner along.
bool BelongsToBore(ConfigureManagerBase& manager, int face, const OperationsManager* operations) {
  BXUtils kernel;
  const auto isDragged = [&](int side) {
    return kernel.FaceIsPlanar(side) && manager.IsRefDefPairSelected({side, nullptr});
  };
  const auto goesWithSide = [&] {
    return !manager.MovesAxis() || (!manager.IsCarried({face, nullptr}) &&
                                    std::ranges::any_of(kernel.FaceGetSmoothlyAdjacentFaces(face, true), isDragged));
  };
  const bool isSideDragged =
      operations && !operations->IsUpdateOfAll() && manager.GetResizedBlends().empty() && goesWithSide();
  return isSideDragged ? kernel.FaceIsCylindrical(face) && EnclosesBore(kernel, face) : IsEye(kernel, face);
}

// Whether another bevel mirrors it, and what that one rests on is the same or mirrors what this one rests on.
bool IsMirroredWithUnders(Interaction& interaction, int bevel, const Relation& symmetry) {
  const auto findPartner = [](int face, const Relation& relation) {
    const int first = relation.GetReference(0)->GetEntityTag(), second = relation.GetReference(1)->GetEntityTag();
    return face == first ? second : face == second ? first : 0;
  };
  std::vector<int> own, others;
  interaction.Model()->EntityGetChamferUnders(bevel, &own);
  interaction.Model()->EntityGetChamferUnders(findPartner(bevel, symmetry), &others);
  return !others.empty() && std::ranges::all_of(own, [&](int under) {
    if (Contains(others, under)) return true;
    const std::vector<Reference*> references = Reference::FindInteractionReferences(&interaction, under);
    return std::ranges::any_of(references, [&](const Reference* reference) {
      const std::vector<Relation*> relations = reference->CollectRelationsOfType(QOR::RelationTypeSymmetric);
      return std::ranges::any_of(
          relations, [&](const Relation* relation) { return Contains(others, findPartner(under, *relation)); });
    });
  });
}

// Whether it says something of one face alone, which another system has written in pieces.
bool IsBetweenPieces(QOR::Version version, int face, const Relation& relation) {
  std::vector<int> pieces = {face};
  KYMUtils::AddPieces(version, pieces);
  return std::ranges::all_of(relation.GetReferences(),
                             [&](const ReferenceBase* end) { return Contains(pieces, end->GetEntityTag()); });
}

// Whether two flat bevels are pieces of one, as beside a slot: what one rests on, the other does too, or on the like of
// it, of which both are moved or neither.
bool ArePiecesOfBevel(ConfigureManagerBase& manager, int bevel, int other) {
  const ModelQuestion model = manager.GetInteraction()->Model();
  std::vector<int> own, others;
  model->EntityGetChamferUnders(bevel, &own);
  model->EntityGetChamferUnders(other, &others);
  const auto isAlike = [&](int under, int beyond) {
    return under == beyond || (manager.IsInitialSeedEntity(under) == manager.IsInitialSeedEntity(beyond) &&
                               BXUtils().EntitiesAreCoincident(under, beyond));
  };
  return !own.empty() && BXUtils().EntitiesAreCoincident(bevel, other) && std::ranges::all_of(own, [&](int under) {
    return std::ranges::any_of(others, [&](int beyond) { return isAlike(under, beyond); });
  });
}

// A fillet is made again with the radius that it has, a countersink about the axis of its hole, and a bevel with its
// edges in the direction that it has unless faces turn: who says that holds none of them back. Nor does who says that
// bevels mirror each other, where what they rest on does and neither is moved by itself, or that the halves of a bevel
// run into each other.
bool IsKeptWhenMadeAgain(ConfigureManagerBase& manager, int entity, const Relation& relation,
                         const OperationsManager* operations) {
  const auto isBevel = [&](EntityClass shape) {
    return BXUtils().EntityGetGeometryClass(entity) == shape &&
           manager.GetInteraction()->Model()->EntityIsChamfer(entity);
  };
  const auto isEdgeOfBevel = [&] {
    return BXUtils().EntityIsEdge(entity) && std::ranges::any_of(BXUtils().EdgeOrVertexGetFaces(entity), [&](int face) {
             return manager.GetInteraction()->Model()->EntityIsChamfer(face);
           });
  };
  const auto isMoved = [&](int end) {
    const int face = relation.GetReference(end)->GetEntityTag();
    return manager.IsInitialSeedEntity(face) && !manager.IsEditedAsChamfer(face);
  };
  switch (relation.GetRelationType()) {
    case QOR::RelationTypeRadius:
    case QOR::RelationTypeEqualRadius:
      // Of a torus the radius of the ring is meant: with another one the fillet cannot keep its own. Nor can a ball at
      // a corner get another one by itself.
      if (!BXUtils().FaceIsCylindrical(entity) && manager.GetResizedBlends().contains(entity)) return false;
      return BXUtils().EntityIsFace(entity) && manager.IsReblend(entity) && !BelongsToBore(manager, entity, operations);
    case QOR::RelationTypeAngle:
    case QOR::RelationTypePlanarAngle:
    case QOR::RelationTypeParallel:
    case QOR::RelationTypePerpendicular:
      return isBevel(EntityClass::Cone) ||
             ((isBevel(EntityClass::Plane) || isEdgeOfBevel()) && !IsAboutDirections(operations));
    case QOR::RelationTypeDistance:
    case QOR::RelationTypeConcentric:
      return isBevel(EntityClass::Cone);
    case QOR::RelationTypeDirectedDistance:
      return isBevel(EntityClass::Cone) && IsAcross(entity, relation);
    case QOR::RelationTypeCoPlanar:
    case QOR::RelationTypeCoincident:
    case QOR::RelationTypeTangent:
      if (isBevel(EntityClass::Plane)) {
        return std::ranges::all_of(relation.GetReferences(), [&](const ReferenceBase* end) {
          return ArePiecesOfBevel(manager, entity, end->GetEntityTag());
        });
      }
      return isBevel(EntityClass::Cone) && (relation.GetRelationSubtype(entity) == QOR::RelationSubtypeAxis ||
                                            IsBetweenPieces(manager.GetVersion(), entity, relation));
    case QOR::RelationTypeHalfAngle:
    case QOR::RelationTypeSimilar:
      return isBevel(EntityClass::Cone) && !IsAboutDirections(operations);
    case QOR::RelationTypeSymmetric:
      return (isBevel(EntityClass::Cone) || isBevel(EntityClass::Plane)) && !isMoved(0) && !isMoved(1) &&
             IsMirroredWithUnders(*manager.GetInteraction(), entity, relation);
    default:
      return false;
  }
}

// The same of classes: one of a bevel alone, or of its pieces, says nothing, and others above it may say what holds
// again.
bool IsKeptWhenMadeAgain(ConfigureManagerBase& manager, const Reference& member, const EquivalenceClass& members,
                         const OperationsManager* operations) {
  const int face = member.GetEntityTag();
  const EntityClass shape = BXUtils().EntityGetGeometryClass(face);
  const bool isRound = shape == EntityClass::Cone;
  const auto holdsAgain = [&](const EquivalenceClass* above) {
    switch (above->GetClassType()) {
      case QOR::EquivalenceClassTypeSameAxis:
      case QOR::EquivalenceClassTypeSameDirection:
        return isRound;
      case QOR::EquivalenceClassTypeSameShape:
        return isRound && !IsAboutDirections(operations);
      default:
        return above == &members;
    }
  };
  const auto isPiece = [&] {
    const int piece = manager.FindBevelOfMembers(members);
    return piece && (piece == face || ArePiecesOfBevel(manager, face, piece));
  };
  return (isRound ? members.GetMemberCount() == 1 : shape == EntityClass::Plane) &&
         members.GetHeadReferenceRelations().empty() && std::ranges::all_of(members.GetAllUsingClasses(), holdsAgain) &&
         manager.GetInteraction()->Model()->EntityIsChamfer(face) && isPiece();
}

// Whether the edit gives it another value, or a fillet of which it speaks another radius.
bool IsChanged(const Relation& relation, const OperationsManager* operations) {
  return operations && (operations->IsRelationBeingChanged(&relation) ||
                        std::ranges::any_of(relation.GetReferences(), [operations](const ReferenceBase* end) {
                          return operations->IsEntityBeingEditedAsBlend(end->GetEntityTag());
                        }));
}

}  // namespace

// A complex feature holds what it rests on, unless the face in question is only laid onto that.
bool ConfigureManagerBase::IsUnderOfHoldingFeature(int face) {
  std::vector<int> features;
  interaction_->EntityGetDependentFeatures(face, features);
  return std::ranges::any_of(features, [&](int feature) {
    const int type = KYMUtils::AskFeatureType(GetVersion(), feature);
    if (type != KYM::FeatureType::Complex) return type == KYM::FeatureType::Rigid;
    std::vector<int> unders;
    KYMUtils::FindCoincidentUnders(feature, face, *interaction_->GetFeatureMultipleBodyParameters(feature), unders);
    return std::ranges::any_of(
        unders, [&](int under) { return !interaction_->Model()->TopolHasNonVariationalComplexFeature(under); });
  });
}

// By healed cuts, or by bends that have their own construction.
bool ConfigureManagerBase::IsPlateConstructed(int plate) {
  const PlateConstruction* const construction = interaction_->FindPlateConstruction(plate);
  if (construction && !construction->GetHealPlanes().empty()) return true;
  return std::ranges::any_of(KYMUtils::AskPlateJoints(GetVersion(), plate),
                             [&](int joint) { return interaction_->FindBendConstruction(joint); });
}

bool ConfigureManagerBase::IsHeldByRelation(int entity, Reference& reference, Relation& relation, bool countFound,
                                            bool allowEndData) {
  if (IsRelationRelaxed(&relation)) return false;
  if (IsRelationCreated(&relation) && (!countFound || !IsRelationFound(&relation))) return false;
  if (IsKeptWhenMadeAgain(*this, entity, relation, operationsManager_) && !IsChanged(relation, operationsManager_)) {
    return false;
  }
  if (!allowEndData || !relation.HasEndData()) return true;
  if (relation.HasEndDataObject(&reference)) {
    return DetermineSupportingReferenceBehaviour(&reference) == QOR::RelationEndBehaviourTypeMoving;
  }
  const Relation::EndData* const end = relation.GetEndData(&reference);
  return !end || end->supports.empty() || !AreSupportsAllFaces(entity, end->supports);
}

// An end that all faces around it support goes where they go. Those that move must be layers of plates.
bool ConfigureManagerBase::AreSupportsAllFaces(int entity, const Supports& supports) {
  const std::vector<int> faces = interaction_->GetBXUtils().EdgeOrVertexGetFaces(entity);
  return faces.size() == supports.size() && std::ranges::all_of(supports, [&](const auto& support) {
           const int face = support.first->GetEntityTag();
           return std::ranges::find(faces, face) != faces.end() &&
                  (support.second != QOR::RelationEndBehaviourTypeMoving ||
                   interaction_->Model()->FaceIsLayerFace(face));
         });
}

bool ConfigureManagerBase::IsHeldByClass(Reference& reference, EquivalenceClass& members, bool countFound) {
  const FoundDataManager& found = interaction_->GetFoundDataManager();
  const bool isLetGo = members.GetHeadReference() == &reference
                           ? IsEquivalenceClassRelaxed(&members) && found.IsEquivalenceClassMemberRelaxed(&members)
                           : found.IsEquivalenceClassMemberRelaxed(&reference);
  if (isLetGo || (IsEquivalenceClassCreated(&members) && !(countFound && IsEquivalenceClassFound(&members)))) {
    return false;
  }
  return !IsKeptWhenMadeAgain(*this, reference, members, operationsManager_);
}

int ConfigureManagerBase::FindBevelOfMembers(const EquivalenceClass& members) {
  const auto [known, isNew] = bevelsOfClasses_.try_emplace({members.GetTag(), members.GetMemberCount()});
  if (!isNew) return known->second;
  const std::vector<Reference*> pieces = members.GetAllMemberReferences();
  const int first = pieces.empty() ? 0 : pieces.front()->GetEntityTag();
  const bool areOne = std::ranges::all_of(pieces, [&](const Reference* piece) {
    return piece == pieces.front() || ArePiecesOfBevel(*this, first, piece->GetEntityTag());
  });
  return known->second = areOne ? first : 0;
}

}  // namespace VOVERAD019
