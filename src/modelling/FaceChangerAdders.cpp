// Operations for single faces, and for what hangs on them: faces on the same surface, offsets, blends and chamfers.

#include <algorithm>
#include <map>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/DependentChamferConnection.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/ReferenceBase.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "relations/Relation.h"
#include "update/UpdateManager.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

// What one face of a surface does, all faces on that surface do. Those that have such an operation keep it; without a
// new one a face is left out.
template <class HasOne, class Make>
void AddOnSurfaceOf(FaceChanger& changer, int face, const HasOne& hasOne, const Make& make) {
  // When the face itself already has such an operation, the whole surface is skipped, its other
  // faces included. So the first request for a surface counts, and a later one with other values
  // is dropped.
  if (hasOne(face)) return;
  const CoincidentControlData* const control = changer.GetConfigureConnections().ContainsCoincidentControlFace(face);
  // The conditional yields a vector of its own, so the loop walks a copy that lives until its end,
  // whatever the calls inside do to the connections.
  for (const int member : control ? control->GetCoincidentFaces() : std::vector<int>{face}) {
    // Offsets of the asked face itself are left to the caller; those of the other members are
    // followed here, before the member gets its operation. This calls back into AddOnSurfaceOf
    // through AddDependentOffsetOperation, and ends because each offset is taken once per packet.
    if (member != face) changer.AddOffsetDataOperations(member, nullptr);
    // Has to be asked again for each member, and after its offsets, because that step may have
    // added operations meanwhile.
    if (hasOne(member)) continue;
    if (KYMFaceChangeOperationData* const operation = make(member)) changer.AddOperation(member, operation, false);
  }
}

// The packet is held by reference, so each call sees its state at that moment and not that of the
// creation. AddReblendChainOperations relies on this when it asks the same object before and after
// adding. The packet must outlive the result.
auto HasOperation(const OperationPacket& packet, int token) {
  return [&packet, token](int face) { return packet.processed.IsFaceInProcessed(face, token); };
}

}  // namespace

void FaceChanger::AddOperation(int face, KYMFaceChangeOperationData* operation, bool keepOrigin) {
  working_.AddOperation(face, operation, BaseOf(interaction_)->EntityGetParentBody(face));
  // Must come before the test below, which reads this flag. With keepOrigin the operation keeps
  // the flag it came with.
  if (!keepOrigin) operation->SetIsFromQOROperation(isOwnOperation_);
  if (operation->GetIsFromQOROperation()) {
    // The minimum lets a type that ranks before Own stay as it is. Since this branch comes first,
    // an own patch does not become Patch and an own offset is not marked as dependent.
    operation->type = std::min(operation->type, KYMFaceChangeType::Own);
  } else if (operation->Get<FacePatch>()) {
    operation->type = KYMFaceChangeType::Patch;
  } else if (operation->Get<FaceOffset>()) {
    operation->entityChange.isDependentOffset = true;
  }
}

void FaceChanger::AddBlendChangeOperation(int face, double oldRadius, double newRadius, const BlendDataUnit* blend) {
  // Asked once, for the given face; the answer then goes into the operations of all faces on its
  // surface.
  const bool isSwept = IsSweptFace(face);
  const auto make = [&](int member) -> KYMFaceChangeOperationData* {
    // Entities that are no longer in the topology get no operation; the null makes AddOnSurfaceOf
    // leave them out.
    if (!connections_->IsTopologyEntity(member)) return nullptr;
    KYMFaceChangeOperationData* const operation = KYMFaceChangeOperationData::Create(store_);
    operation->GenerateBlendDataOperation(blend, oldRadius, newRadius, isSwept, false);
    return operation;
  };
  AddOnSurfaceOf(*this, face, HasOperation(working_, KYM::Change::Blend), make);
}

// Chamfers are registered as blends.
void FaceChanger::AddChamferEditOperation(const ChamferDataUnit& chamfer) {
  const auto make = [&](int) {
    KYMFaceChangeOperationData* const operation =
        KYMFaceChangeOperationData::CreateChamferEditOperation(*this, true, &chamfer);
    operation->entityChange.isChamferEdit = solutionChanges_ != nullptr;
    return operation;
  };
  AddOnSurfaceOf(*this, chamfer.chamferEntity, HasOperation(working_, KYM::Change::Blend), make);
}

// Uses the same Blend registration as AddChamferEditOperation, so a chamfer that is already edited
// keeps its edit. Whichever of the two is added first wins, so edits have to be added before
// dependents.
void FaceChanger::AddDependentChamferOperation(const ChamferDataUnit& chamfer) {
  const auto make = [&](int member) {
    return connections_->IsTopologyEntity(member)
               ? KYMFaceChangeOperationData::CreateDependentChamferOperation(*this, false, &chamfer)
               : nullptr;
  };
  AddOnSurfaceOf(*this, chamfer.chamferEntity, HasOperation(working_, KYM::Change::Blend), make);
}

// A face may be offset from several others; which one counts is settled when the operations are filtered.
void FaceChanger::AddDependentOffsetOperation(int face, int referenceFace, double thickness, int alignment) {
  const auto make = [&](int member) -> KYMFaceChangeOperationData* {
    // Both ends must still exist: the member that moves and the face from which its distance is
    // measured.
    if (!connections_->IsTopologyEntity(member) || !connections_->IsTopologyEntity(referenceFace)) return nullptr;
    KYMFaceChangeOperationData* const operation = KYMFaceChangeOperationData::Create(store_);
    operation->GenerateDependentOffsetDataOperation(thickness, alignment, referenceFace, KYMFaceChangeType::Offset);
    return operation;
  };
  // Nothing counts as already done, so one face can collect several offsets. The recursion through
  // AddOffsetDataOperations still ends, by its record of processed offsets.
  AddOnSurfaceOf(
      *this, face, [](int) { return false; }, make);
}

void FaceChanger::AddOffsetOperation(int face, double distance, int alignment,
                                     const KYM_FACE_change_offset_o_s* options) {
  const auto make = [&](int) {
    KYMFaceChangeOperationData* const operation = KYMFaceChangeOperationData::Create(store_);
    s_GenerateOffsetData(*operation, options, alignment, distance, otherFacesStep_);
    return operation;
  };
  // Looks at the alignment rather than at the kind alone: a face with an aligned offset can still
  // get an opposed one, but a second aligned one is dropped even if its distance differs.
  const auto hasOne = [&](int member) { return working_.processed.IsFaceInProcessedOffsets(member, alignment); };
  AddOnSurfaceOf(*this, face, hasOne, make);
}

void FaceChanger::AddReplaceSurfaceOperation(int face, int surface, bool sense,
                                             const KYM_FACE_change_replace_o_s* options) {
  const auto make = [&](int) {
    KYMFaceChangeOperationData* const operation = KYMFaceChangeOperationData::Create(store_);
    s_GenerateReplaceSurfaceData(*operation, surface, sense, options);
    return operation;
  };
  AddOnSurfaceOf(*this, face, HasOperation(working_, KYM::Change::Replace), make);
}

// All faces on the surface get the same direction, angle and edges, also those that do not touch
// the edges.
void FaceChanger::AddTaperOperation(int face, const Vec& direction, double angle, const std::vector<int>& edges,
                                    const KYM_FACE_change_taper_o_s* options) {
  const auto make = [&](int) {
    KYMFaceChangeOperationData* const operation = KYMFaceChangeOperationData::Create(store_);
    s_GenerateTaperData(*operation, direction, angle, edges, options);
    return operation;
  };
  AddOnSurfaceOf(*this, face, HasOperation(working_, KYM::Change::Taper), make);
}

void FaceChanger::AddTransformOperation(int face, int transform, QOR::StepFaceType stepFaces) {
  const auto make = [&](int) {
    KYMFaceChangeOperationData* const operation = KYMFaceChangeOperationData::Create(store_);
    s_GenerateTransformData(*operation, transform, stepFaces);
    return operation;
  };
  AddOnSurfaceOf(*this, face, HasOperation(working_, KYM::Change::Transform), make);
}

void FaceChanger::AddNullOperation(int face) {
  // Any kind of operation counts here, not one kind as in the other adders. Faces on the same
  // surface are not visited; the face takes part alone, with an operation that holds no change.
  if (working_.processed.IsFaceInProcessed(face)) return;
  AddOperation(face, KYMFaceChangeOperationData::Create(store_), false);
}

// With a round wall the toolkit takes along what ends it, such as its chamfer. What the host has fixed stays, and so
// does what is rigid with something that does not go there, too.
void FaceChanger::HoldFixedEnds() {
  const SharedList<Relation*> relations = BaseOf(interaction_)->GetRelations();
  // The transforms must be in the packet by now, as they are what the ends are compared with; on
  // an empty packet nothing is held.
  if (working_.operations.empty() || relations.empty()) return;
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const auto isEnd = [&](int entity) {
    return kernel.EntityIsFace(entity) && !kernel.FaceIsPlanar(entity) && !kernel.FaceIsCylindrical(entity);
  };
  // Taken before any null operation is added below, so the answers do not depend on the order of
  // the relations.
  std::map<int, int> moves;  // the transforms of faces
  for (const auto& [face, operation] : working_.operations)
    if (const auto* const move = operation->Get<FaceTransform>()) moves[face] = move->transform;
  // The transform an entity will follow, or 0 for none. Its own comes first; an end without one
  // takes that of an adjacent cylinder that moves. If a cylinder has transform 7, a cone next to
  // it answers 7, while a plane next to it without a transform answers 0.
  const auto moveOf = [&](int entity) {
    const auto own = moves.find(entity);
    if (own != moves.end() || !isEnd(entity)) return own == moves.end() ? 0 : own->second;
    for (const int wall : kernel.FaceGetAdjacentFaceSet(entity))
      if (moves.contains(wall) && kernel.FaceIsCylindrical(wall)) return moves.at(wall);
    return 0;
  };
  const auto goWith = [&](int end, const std::vector<ReferenceBase*>& group) {
    const int move = moveOf(end);
    // An end that does not move goes with nobody. Otherwise each member must have the same
    // transform, compared by tag, or look the same after it, like a plane that slides within
    // itself.
    return move && std::ranges::all_of(group, [&](const ReferenceBase* reference) {
             const int entity = reference->GetEntityTag();
             return moveOf(entity) == move || kernel.EntityIsInvariantUnderTransf(move, entity);
           });
  };
  for (const Relation* const relation : relations) {
    const QOR::RelationType type = relation->GetRelationType();
    if (type != QOR::RelationTypeFixed && type != QOR::RelationTypeRigid) continue;
    for (const ReferenceBase* const reference : relation->GetReferences()) {
      const int face = reference->GetEntityTag();
      // A fixed end is held in any case, a rigid one unless its whole group goes along with it.
      if (!isEnd(face) || (type == QOR::RelationTypeRigid && goWith(face, relation->GetReferences()))) continue;
      if (relation->GetRelationSubtype(reference) == QOR::RelationSubtypeBoundary && IsInBodies(face))
        AddNullOperation(face);
    }
  }
}

// Once for each offset of a change: the other side is laid at its distance from this one.
void FaceChanger::AddOffsetDataOperations(int face, GeometryChangeForUpdate* change) {
  // Either alignment is enough to stop: the face has then been reached as an offset already, and
  // the change is not handed on to its side either.
  if (working_.processed.IsFaceInProcessedOffsets(face, KYM::Alignment::Aligned) ||
      working_.processed.IsFaceInProcessedOffsets(face, KYM::Alignment::Opposed)) {
    return;
  }
  const auto isAlive = [this](int entity) { return connections_->IsTopologyEntity(entity); };
  bool isCarriedOn = false;
  for (const OffsetData* const offset : connections_->GetOffsetData(face)) {
    const int alignment = offset->GetAlignment();
    // Each offset is taken once, from whichever side is reached first. This also ends the
    // recursion, since two sides would otherwise lay each other out forever.
    if (!working_.processedOffsets.emplace(offset->GetSide1Faces(), offset->GetSide2Faces(), alignment).second) {
      continue;
    }
    const std::vector<int>& side = offset->GetRelation().GetSideOf(face);
    if (change) {
      for (const int member : side) {
        if (isAlive(member)) AddGeometryChangeOperation(member, *change);
      }
    }
    // The first face of the side that still exists serves as reference; it need not be the given
    // face.
    const auto reference = std::ranges::find_if(side, isAlive);
    if (reference == side.end()) continue;

    isCarriedOn = true;
    // With thickness 2 and aligned sides, side 2 lies at 2 from side 1, but side 1 lies at -2 from
    // side 2. Opposed sides take 2 both ways. The test compares addresses, so GetSideOf must
    // return the very vector that GetSide2Faces returns, not a copy.
    const bool isTurnedRound = alignment == KYM::Alignment::Aligned && &side == &offset->GetSide2Faces();
    const double thickness = isTurnedRound ? -offset->GetThickness() : offset->GetThickness();
    for (const int member : offset->GetRelation().GetSideAcross(face)) {
      if (isAlive(member)) AddDependentOffsetOperation(member, *reference, thickness, alignment);
    }
  }
  if (!isCarriedOn) return;
  // Goes on along a stack of offsets. The others get no change of their own, as they follow from
  // their distances.
  for (const int other : connections_->GetOffsetsFaces(face)) {
    if (other != face) AddOffsetDataOperations(other, nullptr);
  }
}

// The blends of a chain get one radius. Without a change of it each keeps its own.
bool FaceChanger::AddReblendChainOperations(int face, const GeometryChangeForUpdate& change) {
  const auto isBlendChanged = HasOperation(working_, KYM::Change::Blend);
  if (isBlendChanged(face)) return true;
  const ReblendChain* const chain = connections_->CanReblendBlendFace(face);
  if (!chain) return false;

  const bool isTorus = BaseOf(interaction_)->GetBXUtils().EntityGetGeometryClass(face) == EntityClass::Torus;
  const double amount = isTorus ? change.GetRadiusMinor() : change.GetRadius();
  // The change holds a difference, not a radius: a chain of radius 3 with an amount of 0.5 gets
  // 3.5. An amount within tolerance gives 0, which stands for no new radius.
  const double newRadius = IsZeroLinear(amount) ? 0 : chain->GetRadius() + amount;
  for (const int blend : chain->GetBlendFaces()) {
    AddOffsetDataOperations(blend, nullptr);
    AddBlendChangeOperation(blend, chain->GetRadius(), newRadius, nullptr);
  }
  // Asked anew, because the face gets no operation if it is no longer in the topology.
  return isBlendChanged(face);
}

// Chamfers and blends that lean on the faces, on those chamfers and blends, and so on.
void FaceChanger::AddDependentBlendAndChamferOperations(const std::vector<int>& faces) {
  std::vector<int> reached = faces;
  std::set<int> seen(faces.begin(), faces.end());
  const auto reach = [&](int face) {
    if (seen.insert(face).second) reached.push_back(face);
  };
  // The list grows while it is walked, hence the index and the copy of the face, which a
  // reallocation would not spare as iterator or reference. Faces enter once, so circular
  // dependencies end.
  for (std::size_t i = 0; i < reached.size(); ++i) {
    const int face = reached[i];
    for (const ConfigureConnection* const connection :
         connections_->GetDependentObjectsOfType(face, ConfigureConnectionTypeDependentChamfer)) {
      // The cast rests on the type asked for in the loop above; the two must be changed together.
      const ChamferDataUnit& chamfer = static_cast<const DependentChamferConnection*>(connection)->GetChamferData();
      AddOffsetDataOperations(chamfer.chamferEntity, nullptr);
      AddDependentChamferOperation(chamfer);
      reach(chamfer.chamferEntity);
    }
    for (const ReblendChain* const chain : connections_->ContainsTagAsBlendUnder(face)) {
      for (const int blend : chain->GetBlendFaces()) {
        AddOffsetDataOperations(blend, nullptr);
        // Any operation keeps the blend from being added here, while for chamfers just a blend
        // operation does. It is followed up either way, so what leans on it is still found.
        if (!working_.processed.IsFaceInProcessed(blend)) {
          AddBlendChangeOperation(blend, chain->GetRadius(), 0, nullptr);
        }
        reach(blend);
      }
    }
  }
}

// Edges that the solve moves without their faces; one of the faces must take part.
void FaceChanger::AddEdgeChanges() {
  if (!changes_) return;
  for (auto& [edge, change] : *changes_) {
    // The map holds changes of all entities, not just of edges, so this test has to come before
    // the edge calls.
    if (!IsEdgeChangeToApply(edge, change)) continue;
    options_.AddEdgeChange(edge, change, BaseOf(interaction_)->GetModellingTolerance());
    const std::vector<int> faces = BaseOf(interaction_)->GetBXUtils().EdgeGetFaces(edge);
    // One face is enough to bring the edge into the change; an edge without faces has its change
    // in the options alone.
    if (!faces.empty()) AddNullOperation(faces.front());
  }
}

void FaceChanger::AddBendlessConnectorEdgeChanges() {
  if (!updateManager_ || !changes_) return;
  const double tolerance = BaseOf(interaction_)->GetModellingTolerance();
  // A copy, because AddNullOperation writes to the working packet while the loop runs.
  const std::set<QORBody> bodies = working_.bodies;
  for (const QORBody& body : bodies) {
    for (const int joint : body.FindJointsById(BaseOf(interaction_)->GetInterfaceVersion(), 0)) {
      for (const auto& [face, edges] :
           updateManager_->MakeThicknessFaceEdgeReplacementsForBendlessConnector(joint, *changes_)) {
        // The face itself does not change, but it must be in the packet for its edges to take
        // their new curves.
        AddNullOperation(face);
        for (const auto& [edge, curve] : edges) {
          const bool isReversed = !BaseOf(interaction_)->GetBXUtils().TopolGetGeometrySense(edge);
          options_.AddEdgeData(edge, curve, isReversed, 0, 0, tolerance);
        }
      }
    }
  }
}

}  // namespace VOVERAD019
