/*
 * Walks depth first from a start entity and labels the connections it follows as pure or impure.
 * Step goes through the connections of one entity, Follow through the entities that one connection
 * leads to, and the two call each other until something impure, a settled connection or the depth
 * limit ends the path. connectionPath_ and entityPath_ hold the way walked so far, and the path
 * checks read their answers from them, so a push must be undone before any return. An impure
 * verdict is written to the whole path at once; what is still undetermined after its Follow
 * becomes pure.
 */
#include "configure/purity/PureConnectionSearcher.h"

#include <algorithm>

#include "configure/ConfigureConnectionArray.h"
#include "configure/PatternPositionConfigureConnection.h"
#include "configure/SheetMetalConnections.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/purity/PurityManager.h"

namespace VOVERAD019 {

std::optional<bool> PureConnectionSearcher::Search(int entity) {
  // The start is kept here and not put on entityPath_. A path that comes back to it is therefore
  // not taken for an inner loop in Follow, and the path checks compare its end with start_.
  start_ = entity;
  if (!Step(entity, true)) return std::nullopt;
  // isImpure_ is set by MarkImpureUnless and not cleared here, so the answer covers all that this
  // object has searched.
  return isImpure_;
}

// Below the start, one way to something impure is enough.
bool PureConnectionSearcher::Step(int entity, bool isTop) {
  // A path of full length ends without a verdict; true means only that nothing failed.
  if (connectionPath_.size() == maxSearchDepth_) return true;
  bool isMet = false;
  for (ConfigureConnection* const connection : purity_.GetConnections().GetDependentObjects(entity)) {
    // At the start the loop goes on, because each of its connections needs a purity of its own.
    if (isMet && !isTop) break;
    if (connection->IsRedundant() || std::ranges::count(connectionPath_, connection)) continue;
    connectionPath_.push_back(connection);
    const std::optional<bool> leadsToImpure = Follow(*connection, entity);
    // This tests whether Follow gave an answer, not what the answer was. If something impure was
    // met, the whole path was marked already, so a connection still undetermined here has led to
    // nothing impure.
    if (leadsToImpure && connection->GetPurity() == ConfigureConnectionPurityStatusUndetermined) {
      connection->SetPurity(true);
    }
    connectionPath_.pop_back();
    if (!leadsToImpure) return false;
    isMet = isMet || *leadsToImpure;
  }
  return true;
}

// None when the configure failed.
std::optional<bool> PureConnectionSearcher::Follow(ConfigureConnection& connection, int entity) {
  Interaction& interaction = *purity_.GetManager().GetInteraction();
  // Here the connection is on its path but the entity behind it is not, so entityPath_ is one
  // shorter. With two connections walked it holds one entity, which IsShort rejects, and the path
  // becomes impure.
  if (connection.GetPurity() == ConfigureConnectionPurityStatusImpure) return MarkImpureUnless(ClosesPurely());
  const ConfigureConnectionType type = connection.GetConfigureConnectionType();
  const bool canBeDriven = type == ConfigureConnectionTypeIdenticalEC ||
                           type == ConfigureConnectionTypeOffsetRelation || type == ConfigureConnectionTypeOffset;
  // A pure connection needs no second walk, except for these three types when the operation itself
  // acts through them: then it can still make the path impure.
  if (connection.IsPure() && !(canBeDriven && connection.IsOperationConnection(interaction))) return false;

  for (const int next : connection.ConfigureConnectionGetNextSteps(entity, interaction)) {
    // The path has closed on an entity other than the start. It is judged as it stands, without
    // adding that entity again, and is not followed further.
    if (std::ranges::count(entityPath_, next)) {
      if (MarkImpureUnless(!IsPathImpure())) return true;
      continue;
    }
    entityPath_.push_back(next);
    const std::optional<bool> isImpure = purity_.EntityIsImpure(next);
    bool isMet = false;
    bool isDone = isImpure.has_value();
    if (isDone && *isImpure) {
      isMet = MarkImpureUnless(ClosesPurely());
    } else if (isDone) {
      isMet = MarkImpureUnless(!IsPathImpure());
      // What Step meets deeper does not come back in its result: it shows in isImpure_ and in the
      // purity of the connections on the path, this one included.
      isDone = isMet || Step(next, false);
    }
    entityPath_.pop_back();
    if (!isDone) return std::nullopt;
    if (isMet) return true;
  }
  return false;
}

bool PureConnectionSearcher::MarkImpureUnless(bool isPure) {
  if (isPure) return false;
  isImpure_ = true;
  // The entire way from the start is marked, since each connection on it helps to reach the impure
  // end.
  for (ConfigureConnection* const connection : connectionPath_) connection->SetPurity(false);
  return true;
}

// The start is not counted in entityPath_, so two entities mean two full steps away from it.
bool PureConnectionSearcher::IsShort() const { return connectionPath_.size() < 2 || entityPath_.size() < 2; }

// What lies at the end has no choice: other connections carry it to the same place.
bool PureConnectionSearcher::ClosesPurely() {
  if (IsShort()) return false;
  Interaction& interaction = *purity_.GetManager().GetInteraction();
  // A loop back to the start is pure only if each connection on it fixes its other end fully and
  // none belongs to the operation. One that fails this leaves the decision to the two checks
  // below.
  const bool isLoop = entityPath_.back() == start_ && std::ranges::all_of(connectionPath_, [&](auto* connection) {
                        return connection->IsSupportedForPathEvaluation() && connection->IsFullyDefiningConnection() &&
                               !connection->IsOperationConnection(interaction);
                      });
  return isLoop || IsBlendBetweenOffsets() || ClosesWithinStructure();
}

// A blend or chamfer between faces that keep their distances.
bool PureConnectionSearcher::IsBlendBetweenOffsets() const {
  if (connectionPath_.size() > 3) return false;
  const auto isOfBlend = [](const ConfigureConnection* connection) {
    const ConfigureConnectionType type = connection->GetConfigureConnectionType();
    return type == ConfigureConnectionTypeBlendChain || type == ConfigureConnectionTypeDependentBlend ||
           type == ConfigureConnectionTypeDependentChamfer;
  };
  const auto blends = std::ranges::count_if(connectionPath_, isOfBlend);
  // Exactly one blend or chamfer may be on the path. On a path of two it must come last, so offset
  // then blend passes and blend then offset does not; on a path of three it may stand anywhere.
  if (blends != 1 || (connectionPath_.size() == 2 && isOfBlend(connectionPath_.front()))) return false;
  return std::ranges::all_of(connectionPath_, [&](const ConfigureConnection* connection) {
    return isOfBlend(connection) ? IsBoundByOffsets(*connection) : ClosesAgainstOffset(*connection);
  });
}

bool PureConnectionSearcher::IsBoundByOffsets(const ConfigureConnection& connection) const {
  const ConfigureConnectionArray& connections = purity_.GetConnections();
  // The offsets may be any in the connection array, not just those on the path, but a single face
  // without one is enough to refuse.
  return std::ranges::all_of(connection.ConfigureConnectionGetAllFaces(), [&](int face) {
    return !connections.GetDependentObjectsOfType(face, ConfigureConnectionTypeOffset).empty() ||
           !connections.GetDependentObjectsOfType(face, ConfigureConnectionTypeOffsetRelation).empty();
  });
}

// What follows one occurrence of a pattern from two sides, or a top row that its own row carries.
bool PureConnectionSearcher::ClosesWithinStructure() const {
  const auto* const last = dynamic_cast<const PatternPositionConfigureConnection*>(connectionPath_.back());
  if (last && connectionPath_.size() > 2) {
    const PatternPosition& place = last->GetDependentPosition();
    // The last connection is left out of the range, or it would match itself.
    return std::any_of(connectionPath_.begin(), connectionPath_.end() - 1, [&](const ConfigureConnection* connection) {
      const auto* const earlier = dynamic_cast<const PatternPositionConfigureConnection*>(connection);
      return earlier && earlier->GetDependentPosition().pattern == place.pattern &&
             earlier->GetDependentPosition().occurrence == place.occurrence;
    });
  }
  if (connectionPath_.size() != 2) return false;
  const auto* const ofRow = dynamic_cast<const ContourFlangeMasterDependency*>(connectionPath_[0]);
  const auto* const ofTop = dynamic_cast<const ContourFlangeMasterDependency*>(connectionPath_[1]);
  // The first step must come from the row just below the top one in the same flange: with the top
  // at row 3, the other must be at row 2. A position in column 0 does not qualify.
  return ofRow && ofTop && ofTop->IsTopRowThickness() && ofRow->GetPosition().flange == ofTop->GetPosition().flange &&
         ofRow->GetPosition().column >= 1 && ofRow->GetPosition().row == ofTop->GetPosition().row - 1;
}

bool PureConnectionSearcher::ClosesAgainstOffset(const ConfigureConnection& connection) const {
  if (connection.GetConfigureConnectionType() == ConfigureConnectionTypeOffsetRelation) return true;
  const auto* const offset = dynamic_cast<const OffsetData*>(&connection);
  // The start has to be asked for separately because entityPath_ lacks it. From start 7 with 9 on
  // the path, an offset with 7 on one side and 9 on the other is met on both sides.
  const auto isMet = [this](int face) { return face == start_ || std::ranges::count(entityPath_, face) > 0; };
  return offset && std::ranges::any_of(offset->GetSide1Faces(), isMet) &&
         std::ranges::any_of(offset->GetSide2Faces(), isMet);
}

// Nothing at its end holds it, but the edit drives it from two sides.
bool PureConnectionSearcher::IsPathImpure() {
  if (IsShort()) return false;
  Interaction& interaction = *purity_.GetManager().GetInteraction();
  const auto driven = std::ranges::count_if(connectionPath_, [&](ConfigureConnection* connection) {
    return connection->IsSupportedForPathEvaluation() && connection->IsOperationConnection(interaction);
  });
  // Back at the start, one driven connection is enough, since the start is being moved as well;
  // elsewhere it takes two.
  return driven >= (entityPath_.back() == start_ ? 1 : 2) || IsMirroredAcrossOthers();
}

// Between two mirrors stands a connection that is not itself symmetric.
bool PureConnectionSearcher::IsMirroredAcrossOthers() const {
  const auto isMirror = [](const ConfigureConnection* connection) {
    return connection->GetConfigureConnectionType() == ConfigureConnectionTypeMirrorSymmetryPair;
  };
  if (!isMirror(connectionPath_.back())) return false;
  // The search runs backwards from the last mirror and stops at the one before it. On a path of
  // mirror, A, mirror, B, mirror only B is looked at.
  for (auto each = connectionPath_.rbegin() + 1; each != connectionPath_.rend() && !isMirror(*each); ++each) {
    if (!(*each)->IsSymmetryPreserving()) return true;
  }
  return false;
}

}  // namespace VOVERAD019
