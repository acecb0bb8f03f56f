// What the search has settled about connections, by what they stand for.

#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/SheetMetalRecords.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "configure/purity/PureExpansion.h"
#include "configure/purity/PurityManager.h"
#include "features/patterns/MirrorManager.h"
#include "features/patterns/PatternPosition.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"

namespace VOVERAD019 {
namespace {

// A null connection counts as unsettled too, so the flange and pattern queries below treat "no
// connection yet" and "undetermined" alike: they expand something, then look again.
bool IsSettled(const ConfigureConnection* connection) {
  return connection && connection->GetPurity() != ConfigureConnectionPurityStatusUndetermined;
}

}  // namespace

// Gives three answers: no value when no connection stands for the class, otherwise whether that
// connection is impure. Callers must not read a missing value as pure.
std::optional<bool> PurityManager::IsIdenticalECImpure(const EquivalenceClass& members) const {
  const ConfigureConnection* const connection =
      connections_->GetConfigureConnectionRepresentingIdenticalEquivalentClass(&members);
  return connection ? std::optional(!connection->IsPure()) : std::nullopt;
}

// A missing connection counts as not impure here, whereas for symmetry pairs and flange positions
// it counts as impure.
bool PurityManager::IsScaledEdgeConnectionImpure(int edge) const {
  const ConfigureConnection* const connection = connections_->GetConfigureConnectionRepresentingScaledEdge(edge);
  return connection && !connection->IsPure();
}

// It is settled by following the entity through which the relation was reached.
bool PurityManager::IsOffsetRelationConnectionImpure(const Relation& relation, const int* seed) {
  const ConfigureConnection* const connection =
      connections_->GetConfigureConnectionRepresentingOffsetRelation(&relation);
  if (!connection) return false;
  // The expansion runs only for an undetermined connection with a seed, and its failure ends the
  // query with false. The pointer fetched above is read again afterwards, so this relies on the
  // expansion updating that same connection.
  if (!IsSettled(connection) && seed && !ExpandPure(*seed)) return false;
  return !connection->IsPure();
}

// Only a connection that exists, is not redundant and is pure clears the pair.
bool PurityManager::IsSymmetryPairConnectionImpure(const Mirror::SymmetryPair& pair) const {
  const ConfigureConnection* const connection = connections_->GetConfigureConnectionRepresentingSymmetryPair(pair);
  return !connection || connection->IsRedundant() || !connection->IsPure();
}

// One impure pair is enough; a symmetry without pairs is not impure.
bool PurityManager::IsMirrorImpure(const RigidSymmetry& symmetry) const {
  return std::ranges::any_of(manager_.GetMirrorManager()->GetSymmetryPairsOfRigidSymmetry(symmetry),
                             [this](const Mirror::SymmetryPair& pair) { return IsSymmetryPairConnectionImpure(pair); });
}

bool PurityManager::IsContourFlangePositionImpure(const FlangePosition& position) {
  const auto& [flange, column, row] = position;
  // The row may be one past the last plate row. With three rows, row 3 means the top thickness
  // faces, while row 1 goes to the plate GetPlate(0, 1).
  const bool isOnTop = row == flange->GetNumRows();
  const std::vector<int> tops = isOnTop ? flange->GetTopRowThicknessFaceTagsForColumn(0) : std::vector<int>();
  // Column 0 supplies the masters for the top. When it has no top faces there is nothing to
  // follow, so the faces of the position's own column are asked directly.
  if (isOnTop && tops.empty()) {
    return std::ranges::any_of(flange->GetTopRowThicknessFaceTagsForColumn(column),
                               [this](int face) { return QueryEntityImpurity(face); });
  }
  const ConfigureConnection* connection = connections_->GetContourFlangeMasterDependency(position);
  if (!IsSettled(connection)) {
    const std::vector<int> masters =
        isOnTop ? tops : KYMUtils::AskPlateLayerFaces(manager_.GetVersion(), flange->GetPlate(0, row));
    if (!masters.empty()) ExpandPure(masters.front());
    // Looked up again because the pointer from before may have been null.
    connection = connections_->GetContourFlangeMasterDependency(position);
  }
  return !connection || !connection->IsPure();
}

// What the face does not settle, a face on the first side does.
bool PurityManager::IsCornerLabelImpure(Corner& corner, int label, int face) {
  // Counts afresh at each call, since every expansion below may change the statuses.
  const auto count = [&] {
    return ConfigureConnection::CountConfigureConnectionStatuses(
        connections_->GetCornerThicknessFaceConnectionsForLabel({&corner, label}));
  };
  ConfigureConnection::StatusCounts counts = count();
  // Two pure and none undetermined is known; two pure and one undetermined is not, and neither is
  // a label without connections.
  const bool isKnown = counts.impure + counts.pure > 0 && !counts.undetermined;
  if (!isKnown) {
    ExpandPure(face);
    counts = count();
  }
  if (counts.undetermined) {
    const auto& faces = manager_.GetCornerLabelFaces();
    // The faces are filed under the positive label, so labels 2 and -2 both find the entry for 2.
    const auto ofSide = faces.find({&corner, std::abs(label)});
    if (ofSide != faces.end() && !ofSide->second.empty()) ExpandPure(ofSide->second.front());
    counts = count();
  }
  // What is still undetermined after both attempts counts as impure, but a label with no
  // connections at all does not.
  return counts.impure > 0 || counts.undetermined > 0;
}

bool PurityManager::IsDependentFacePatternPositionImpure(const PatternPosition& position) {
  const bool isLeading = position.occurrence == manager_.Structures().GetPatternStarCentreOccurrence(*position.pattern);
  // These positions are answered without looking at any connection, so nothing is expanded for
  // them.
  if (isLeading || PureExpansion::IsStructureBehaviourPosition(position)) return true;
  const ConfigureConnection* connection = connections_->GetPatternPositionDependency(position);
  if (!IsSettled(connection)) {
    // Starts as a copy, so the position's own entities are expanded if the search leaves it
    // unchanged.
    PatternPosition master = position;
    position.FindMasterPosition(master);
    const std::vector<int> entities = master.GetEntitiesOfPosition();
    if (!entities.empty()) ExpandPure(entities.front());
    connection = connections_->GetPatternPositionDependency(position);
  }
  return connection && !connection->IsPure();
}

}  // namespace VOVERAD019
