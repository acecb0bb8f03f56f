// What repeats: mirrors, patterns, columns of flanges and the sides of corners.

#include <algorithm>
#include <iterator>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureConnectionMirrorSymmetryPair.h"
#include "configure/PatternPositionConfigureConnection.h"
#include "configure/SheetMetalConnections.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "configure/purity/PureExpansion.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "features/patterns/MirrorManager.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"

namespace VOVERAD019 {

// Mirrors.

bool PureExpansion::UpdateMirrorData(int entity, Entities& next) {
  ConfigureManager2& manager = purity_.GetManager();
  bool hasNew = false;
  for (const Mirror::SymmetryPair& pair : manager.GetMirrorManager()->FindMirrorSymmetries({entity, nullptr})) {
    // The pair is recorded before its purity is tested, so an impure pair is remembered too and is
    // tested only once. Swapping the two conditions would test known pairs again and leave impure
    // ones out of the record.
    if (!mirroredPairs_.insert(pair).second || !purity_.IsMirrorSymmetryPairPure(pair)) continue;
    purity_.GetConnections().AddConfigureConnectionMirrorSymmetryPair(
        std::make_unique<ConfigureConnectionMirrorSymmetryPair>(pair));
    for (const Reference* const reference : {pair.second.first, pair.second.second}) {
      // The entity itself is being expanded already, so only the other side of the pair goes into
      // the next wave.
      if (reference->GetEntityTag() != entity) next.push_back(reference->GetEntityTag());
    }
    // Set only for a pair that is both new and pure. The caller gets false alike for an entity
    // without pairs and for one whose pairs are all known or impure.
    hasNew = true;
  }
  return hasNew;
}

// Patterns.

void PureExpansion::UpdatePatternData(int entity, Entities& next) {
  ConfigureManager2& manager = purity_.GetManager();
  if (BaseOf(manager.GetInteraction())->GetPatterns().empty()) return;
  // Vertices of profiles and sketches have a lookup of their own; both branches lead to the same
  // handling of each position.
  if (BaseOf(manager.GetInteraction())->EntityIsProfileOrSketchVertex(entity)) {
    for (const PatternPosition& position : manager.Structures().GetVertexPatternPositions(entity)) {
      FollowPatternPosition(position, next);
    }
  } else {
    for (const PatternPosition& position : manager.Structures().GetPatternPositionsOfEntity(entity).positions) {
      FollowPatternPosition(position, next);
    }
  }
}

// Whichever position is met, the work starts from its master and covers all that depends on that
// master. If M has the dependents A and B and the entity lies on B, M is recorded and its entities
// queued, then A and B each get a connection. An entity on A that comes later returns at the first
// line.
void PureExpansion::FollowPatternPosition(const PatternPosition& position, Entities& next) {
  if (patternPositions_.contains(position) || IsStructureBehaviourPosition(position)) return;
  const PatternPosition first = position.GetMasterPosition();
  patternPositions_.insert(first);
  std::ranges::copy(first.GetEntitiesOfPosition(), std::back_inserter(next));
  for (const PatternPosition& dependent : ConnectedStructures::GetDependentPatternPositions(first)) {
    // The master is asked of the dependent itself and not assumed to be the position that the loop
    // started from.
    PatternPosition master = dependent;
    dependent.FindMasterPosition(master);
    if (patternPositions_.contains(dependent)) continue;
    auto connection = PatternPositionConfigureConnection::Create(master, dependent);
    if (!connection) continue;
    // Recorded only once a connection exists. A dependent for which none could be created stays
    // open, and an entity on it that is met later runs through its master again, skipping the
    // dependents that are already connected.
    patternPositions_.insert(dependent);
    purity_.GetConnections().AddPatternPositionDependency(std::move(connection));
    std::ranges::copy(dependent.GetEntitiesOfPosition(), std::back_inserter(next));
  }
}

// True keeps a position out of FollowPatternPosition, and only axis positions can get that answer.
// A pattern of patterns qualifies when it changes the leaf shape, or the spacing at the level of
// its members; a change of spacing at another level does not count. Other patterns are judged by
// their rigid occurrences if they have no parent, otherwise by their parent.
bool PureExpansion::IsStructureBehaviourPosition(const PatternPosition& position) {
  if (!position.IsAxisPosition()) return false;
  const Pattern& pattern = *position.pattern;
  const bool holdsPatterns = pattern.GetMemberObjectType() == StructureObject::MemberObjectType::Structures;
  const auto [behaviour, level] = pattern.GetStructureObjectBehaviour();
  if (holdsPatterns) {
    return behaviour == QOR::StructureObjectBehaviourTypeChangeLeafShape ||
           (behaviour == QOR::StructureObjectBehaviourTypeChangeSpacing && level == kSpacingOfMembers);
  }
  if (pattern.GetStructureObjectParents().empty()) return !pattern.GetRigidOccurrences();
  Pattern* parent = nullptr;
  // The parent may be read only after the call has answered true, so the order of these two
  // operands matters.
  return PatternPosition::GetSingleParentPatternOfChild(pattern, parent) &&
         parent->GetStructureObjectBehaviour().first == QOR::StructureObjectBehaviourTypeChangeLeafShape;
}

// Flanges: all columns follow the first one, row by row.

void PureExpansion::UpdateContourFlangeData(int face, Entities& next) {
  ConfigureManager2& manager = purity_.GetManager();
  if (BaseOf(manager.GetInteraction())->GetContourFlanges().empty()) return;
  const int plate = BaseOf(manager.GetInteraction())->Model()->FaceGetPlate(face);
  // The visit is marked before the plate is looked at, so a face without a plate is marked as well
  // and is not examined again.
  if (!IsFirstVisit(Stage::ContourFlange, face) || !plate) return;
  const std::vector<FlangePosition>* const positions = manager.GetContourFlangePlatePositionsOfPlate(plate);
  if (!positions) return;
  for (const FlangePosition& position : *positions) {
    // Flanges that have an edit type of their own are passed over; only those without one have
    // their columns tied together.
    if (manager.GetContourFlangeEditType(position.flange) == QOR::ContourFlangeEditTypeNone) {
      FollowFlangePosition(face, position, next);
    }
  }
}

// Column 0 leads, and every further column gets one dependency on it for this row: with three
// columns, the followers are 1 and 2. The face may lie in any column, since masters and dependents
// are both queued.
void PureExpansion::FollowFlangePosition(int face, const FlangePosition& position, Entities& next) {
  ConfigureManager2& manager = purity_.GetManager();
  const QOR::Version version = manager.GetVersion();
  const auto& [flange, column, row] = position;
  const std::vector<FlangePosition>* const tops = manager.GetContourFlangeStructure(face);
  // Being in the last row is not enough: the face must also be listed among the tops of this same
  // flange, as the plate there has other faces too.
  const bool isOnTop =
      row == flange->GetNumRows() - 1 && tops && std::ranges::count(*tops, flange, &FlangePosition::flange) > 0;
  std::vector<int> masters;
  if (isOnTop) {
    masters = flange->GetTopRowThicknessFaceTagsForColumn(0);
  } else if (BaseOf(manager.GetInteraction())->Model()->FaceIsLayerFace(face)) {
    masters = KYMUtils::AskPlateLayerFaces(version, flange->GetPlate(0, row));
  }
  // A face that is neither on top nor a layer face has no masters, and its row is left as it is.
  if (masters.empty()) return;

  // The top counts as one more row, so that it does not collide with the plates below it. With
  // four rows, the layers of the last one are filed under row 3 and the top faces under row 4.
  const int ownRow = isOnTop ? row + 1 : row;
  ConfigureConnectionArray& connections = purity_.GetConnections();
  for (int other = 1; other < flange->GetColumnCount(); ++other) {
    const FlangePosition follower = {flange, other, ownRow};
    // Another face of the same row may have come here first; this keeps a follower from getting a
    // second dependency.
    if (connections.GetContourFlangeMasterDependency(follower)) continue;
    std::vector<int> dependents;
    if (isOnTop) {
      dependents = flange->GetTopRowThicknessFaceTagsForColumn(other);
    } else {
      KYMUtils::AskPlateFaces(version, flange->GetPlate(other, row), dependents);
      // Faces with a corner label are taken out, so this dependency makes no statement about them.
      std::erase_if(dependents, [&](int dependent) { return manager.GetFaceCornerLabels().contains(dependent); });
    }
    connections.AddContourFlangeMasterDependency(
        std::make_unique<ContourFlangeMasterDependency>(manager.GetInteraction(), masters, dependents, follower));
    // The masters are queued again for each new follower, so the next wave can hold an entity more
    // than once.
    std::ranges::remove_copy(masters, std::back_inserter(next), face);
    std::ranges::remove_copy(dependents, std::back_inserter(next), face);
  }

  // The row is done, but for plates that other flanges share.
  std::vector<RefDefPair> ofRow;
  flange->InsertRowRDPs(ownRow, ofRow);
  for (const RefDefPair& pair : ofRow) {
    const int plate = BaseOf(manager.GetInteraction())->Model()->FaceGetPlate(pair.entity);
    const std::vector<FlangePosition>* const shared = manager.GetContourFlangePlatePositionsOfPlate(plate);
    // Called for its mark alone. A plate with two positions keeps its faces open, so that reaching
    // one of them still leads on to the other flange.
    if (shared && shared->size() == 1) IsFirstVisit(Stage::ContourFlange, pair.entity);
  }
}

// Corners: the thickness faces on both sides follow the layers beside them.

void PureExpansion::UpdateCornerData(int face, Entities& next) {
  if (purity_.GetManager().GetSheetMetalRecords().generalCornerLevels.empty()) return;
  for (Corner* const corner : FindCorners(face)) {
    // The corner is recorded first, so it is followed once even if FollowCorner finds nothing to
    // connect.
    if (corners_.insert(corner).second) FollowCorner(face, *corner, next);
  }
}

// Those of one level: on further ones the solver is needed.
std::vector<Corner*> PureExpansion::FindCorners(int face) const {
  const ConfigureManager2& manager = purity_.GetManager();
  const SheetMetalRecords& records = manager.GetSheetMetalRecords();
  // A corner without an entry counts as 0 levels. Layer faces accept 0 or 1 below, whereas
  // thickness faces need exactly 1.
  const auto countLevels = [&](Corner* corner) {
    const auto levels = records.generalCornerLevels.find(corner);
    return levels == records.generalCornerLevels.end() ? 0 : levels->second;
  };
  std::vector<Corner*> corners;
  if (BaseOf(manager.GetInteraction())->Model()->FaceIsLayerFace(face)) {
    const auto positions =
        records.generalCornerPlatePositions.find(BaseOf(manager.GetInteraction())->Model()->FaceGetPlate(face));
    if (positions == records.generalCornerPlatePositions.end()) return {};
    for (const CornerPosition& position : positions->second) {
      // Only row 0 is looked up, and the face must be one of its two representatives; other layer
      // faces of the same plate do not lead to the corner.
      const auto beside = records.generalCornerRowRepresentatives.find({position.corner, 0});
      const bool isBeside = beside != records.generalCornerRowRepresentatives.end() &&
                            (beside->second.first == face || beside->second.second == face);
      if (isBeside && countLevels(position.corner) <= 1) corners.push_back(position.corner);
    }
  } else if (BaseOf(manager.GetInteraction())->Model()->FaceIsThicknessFace(face)) {
    const auto label = records.faceCornerLabels.find(face);
    if (label != records.faceCornerLabels.end() && countLevels(label->second.first) == 1) {
      corners.push_back(label->second.first);
    }
  }
  return corners;
}

void PureExpansion::FollowCorner(int face, Corner& corner, Entities& next) {
  const SheetMetalRecords& records = purity_.GetManager().GetSheetMetalRecords();
  const auto beside = records.generalCornerRowRepresentatives.find({&corner, 0});
  if (beside == records.generalCornerRowRepresentatives.end() || corner.GetVariationalThicknessFaces().empty()) return;
  const std::vector<int> layers = {beside->second.first, beside->second.second};
  const auto getFaces = [&](int label) {
    const auto faces = records.cornerLabelFaces.find({&corner, label});
    return faces == records.cornerLabelFaces.end() ? std::vector<int>() : faces->second;
  };
  // Where the plates overlap at a sharp angle, the second side follows the first one.
  const bool isSingleSided = corner.GetTraits().overlaps && FaceNormalsWithinRightAngle(layers[0], layers[1]);
  ConfigureConnectionArray& connections = purity_.GetConnections();
  const auto connect = [&](int label, const std::vector<int>& first, const std::vector<int>& third) {
    auto connection =
        std::make_unique<CornerThicknessFaceConnection>(std::pair(&corner, label), first, getFaces(label), third);
    // The faces must be read before the connection is moved into the array, since the pointer is
    // null afterwards.
    std::ranges::remove_copy(connection->ConfigureConnectionGetAllFaces(), std::back_inserter(next), face);
    connections.AddCornerThicknessFaceConnection(std::move(connection));
  };
  for (const int label : {1, -1}) {
    const bool isKnown = !connections.GetCornerThicknessFaceConnectionsForLabel({&corner, label}).empty();
    // Each side is checked for itself, so a side that was connected earlier does not hold back the
    // other one.
    if (isKnown || getFaces(label).empty() || (isSingleSided && label == -1)) continue;
    connect(label, layers, {});
    // In the single-sided case side 1 gets two connections: one to the layers, and one that names
    // the faces of side -1 as its third group and no layers. Side -1 is then skipped by the loop.
    // Otherwise each side gets just the one to the layers.
    if (isSingleSided && !getFaces(-1).empty()) connect(label, {}, getFaces(-1));
  }
}

}  // namespace VOVERAD019
