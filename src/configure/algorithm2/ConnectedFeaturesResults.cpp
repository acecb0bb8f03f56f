// Which features the host must make anew, and which plates get another radius.

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "common/Lists.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFeatures.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/PlateConstruction.h"
#include "solver/Solver.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {

// Works on both sides of a configure. Beforehand, the plates whose radius changes are gathered
// with those tied to them and handed to the solver, unless the host stops the walk, in which case
// the result is set to aborted and the solver gets nothing. Afterwards, CalculateRecreateFeatures
// starts from the features that operations name, adds processed ones whose surroundings can move,
// spreads over corners and flange rows, and takes out bends that their flange can carry. That
// second part reads the sets recorded for processed features and asks the solver what can move, so
// it needs both to be complete.
bool ConnectedFeatures::SetPlatesChangingRadius() {
  std::set<int> plates;
  manager_.GetOperationsManager()->GetPlatesChangingRadius(plates);
  if (!plates.empty() && !AddPlatesChangingRadiusWith(plates)) {
    manager_.SetConfigureResult(QOR::ResultTypeAborted);
    return false;
  }
  manager_.GetSolver()->Sheetmetal().SetPlatesChangingRadius(plates);
  return true;
}

// Those whose layers are tied to one of them: they lie on one surface, or are as round. False when the host stops it.
bool ConnectedFeatures::AddPlatesChangingRadiusWith(std::set<int>& plates) {
  TagSet visited;
  // The set is both the result and the guard against duplicates, while this list is the queue. It
  // grows inside the loop, hence the index instead of iterators. If plate 3 leads to plate 8, 8 is
  // queued; when 8 leads back to 3, the insert fails and the walk ends.
  std::vector<int> reached(plates.begin(), plates.end());
  for (std::size_t i = 0; i < reached.size(); ++i) {
    for (const int face : KYMUtils::AskPlateLayerFaces(manager_.GetVersion(), reached[i])) {
      // Asked for each face, so a long walk can end early. The set may then be partly grown, which
      // does no harm because the caller drops it on false.
      if (QOR::StaticData::IsStoppedAt(QOR::CodePositionPlatesChangingRadius)) return false;
      std::vector<int> alike;
      interaction_.Model()->FaceGetCoiControlFaces(face, alike);
      const std::vector<int> tied = manager_.GetEntitiesTiedAsAlike(face, visited);
      const std::optional<std::vector<int>> found = manager_.FindAlikeEntities(face);
      // No value counts as a stop, just like the check above, whereas an empty list only means
      // that nothing is alike.
      if (!found) return false;
      alike.insert(alike.end(), tied.begin(), tied.end());
      alike.insert(alike.end(), found->begin(), found->end());
      for (const int other : alike) {
        // Alike entities need not be faces, so that is tested before the geometry class. Only
        // cylinders lead on to a plate, and plate 0 means that there is none.
        const bool isRound =
            kernel_.EntityIsFace(other) && kernel_.EntityGetGeometryClass(other) == EntityClass::Cylinder;
        const int plate = isRound ? interaction_.Model()->FaceGetPlate(other) : 0;
        if (plate && plates.insert(plate).second) reached.push_back(plate);
      }
    }
  }
  return true;
}

// Features to be made anew.

std::vector<int> ConnectedFeatures::CalculateRecreateFeatures() {
  std::vector<int> seeds;
  manager_.GetOperationsManager()->GetSeedCPFs(seeds);
  std::set<int> features(seeds.begin(), seeds.end());
  // Seeds alone are reason enough to go on, since corners and rows can be reached from them even
  // when no complex feature was processed.
  if (features.empty() && processedComplexFeatures_.empty()) return {};

  Reached reached;
  manager_.CollectUnfixedConfiguredRefDefPairs(reached.ableToMove);
  manager_.CollectConfiguredEntities(reached.configured);
  // Seeds are in the set already and stay whether they can move or not; only the processed
  // features have to pass the test.
  std::ranges::copy_if(processedComplexFeatures_, std::inserter(features, features.end()),
                       [&](int feature) { return IsCPFAbleToMove(feature, reached); });
  // Comes after the copy because it spreads from what is in the set, and before the erase so that
  // bends added here are tested too. Rows are thereby also reached through bends that are taken
  // out afterwards.
  AddFeaturesOfCornersAndRows(features);
  const bool canFollow = !interaction_.GetContourFlanges().empty() && interaction_.GetPositionContourFlangeBends() &&
                         interaction_.GetAllowCallbackBendConstructions();
  // Seeds can be taken out here as well. A feature without a position in a flange stays, because
  // CanBendFollowFlange answers false for it.
  if (canFollow) std::erase_if(features, [this](int feature) { return CanBendFollowFlange(feature); });
  return {features.begin(), features.end()};
}

// Something that it rests on, or is made by, moves.
bool ConnectedFeatures::IsCPFAbleToMove(int feature, const Reached& reached) const {
  const auto moves = [&](const RefDefPair& pair) { return reached.ableToMove.contains(pair); };
  const auto entityMoves = [&](int entity) { return moves({entity, nullptr}); };
  const auto referenceMoves = [&](const Reference* reference) {
    // A null reference counts as not moving, so the tests below can pass on optional geometry
    // unchecked.
    return reference && moves(reference->GetRefDefPair());
  };
  FeatureMultipleBodyParameters& parameters = *interaction_.GetFeatureMultipleBodyParameters(feature);
  std::vector<int> unders;
  KYMUtils::AskFeatureUnders(feature, parameters, unders);
  // An under counts in three ways: it is among the unfixed pairs itself, its plate can move it as
  // a thickness face, or it was a seed from the start but is not among the configured entities, so
  // that the first test could not tell.
  const bool isUnderMoving = std::ranges::any_of(unders, [&](int under) {
    return entityMoves(under) || CanThicknessFaceMove(under) ||
           (manager_.IsInitialSeedEntity(under) && !reached.configured.contains(under));
  });
  if (isUnderMoving) return true;
  const auto construction = constructionEntities_.find(feature);
  // A feature without an entry has no recorded construction entities and goes on to the remaining
  // tests.
  if (construction != constructionEntities_.end() && std::ranges::any_of(construction->second, moves)) return true;
  if (std::ranges::any_of(
          KYMUtils::AskFeatureTopolsOfRole(manager_.GetVersion(), feature, KYM::Role::RemainsVariational, parameters),
          entityMoves)) {
    return true;
  }

  const auto bend = manager_.TestGetCPFToBendConstructionMap().find(feature);
  if (bend != manager_.TestGetCPFToBendConstructionMap().end() &&
      (referenceMoves(bend->second->GetInnerGeometry()) || referenceMoves(bend->second->GetOuterGeometry()))) {
    return true;
  }
  const int joint = interaction_.Model()->DetermineConnectorForCPF(feature);
  const auto plates = manager_.TestGetCPFToPlateConstructionsMap().find(feature);
  // Without a connector the answer is false, whatever plates are recorded, because a heal plane is
  // looked up by its connector.
  return joint && plates != manager_.TestGetCPFToPlateConstructionsMap().end() &&
         std::ranges::any_of(plates->second, [&](const PlateConstruction* plate) {
           return referenceMoves(plate->GetHealPlane(joint));
         });
}

// As a part of its plate.
bool ConnectedFeatures::CanThicknessFaceMove(int face) const {
  bool isInGroup = false, canMove = false;
  // The solver is asked about thickness faces only, and canMove counts only when that call
  // succeeds.
  return interaction_.Model()->FaceIsThicknessFace(face) &&
         manager_.GetSolver()->IsEntityGroupAbleToMove({face, nullptr}, isInGroup, canMove, nullptr) && canMove;
}

// What moves with those: features on both sides of a corner, and the bends of one row of a flange.
void ConnectedFeatures::AddFeaturesOfCornersAndRows(std::set<int>& features) const {
  if (interaction_.GetCorners().empty() && interaction_.GetContourFlanges().empty()) return;
  const SheetMetalRecords& records = manager_.GetSheetMetalRecords();
  // Bends that hang on a top face of a corner come first, so that the list copied below already
  // holds them and their rows are followed too. Face 0 stands for no face.
  for (const auto& [corner, tops] : records.generalCornerTopLevelThicknessFaceDependentBends) {
    for (const auto& [face, bend] : tops) {
      bool canMove = false;
      if (face && manager_.GetSolver()->IsAbleToMove(RefDefPair{face, nullptr}, canMove) && canMove) {
        features.insert(bend);
      }
    }
  }
  std::set<int> seenFaces;
  std::set<OccurrenceLessThan::Key, OccurrenceLessThan> seenRows;
  std::vector<int> reached(features.begin(), features.end());
  // Only bends answered by AddFeaturesOfRows lengthen the list; features found at corners join the
  // result without being followed. The walk ends because a row passes the seen set once.
  for (std::size_t i = 0; i < reached.size(); ++i) {
    std::vector<int> unders;
    KYMUtils::AskFeatureUnders(reached[i], *interaction_.GetFeatureMultipleBodyParameters(reached[i]), unders);
    for (const int under : unders) AddFeaturesOfCorner(under, seenFaces, features);
    const std::vector<int> next = AddFeaturesOfRows(reached[i], seenRows, features);
    reached.insert(reached.end(), next.begin(), next.end());
  }
}

void ConnectedFeatures::AddFeaturesOfCorner(int under, std::set<int>& seen, std::set<int>& features) const {
  const SheetMetalRecords& records = manager_.GetSheetMetalRecords();
  const auto label = records.faceCornerLabels.find(under);
  // The face is marked even when it has no label, so it is looked up once however many features
  // rest on it.
  if (!seen.insert(under).second || label == records.faceCornerLabels.end()) return;
  const auto& [corner, level] = label->second;
  std::vector<int> faces;
  const std::vector<FlangePosition>* const positions =
      manager_.GetContourFlangePlatePositionsOfPlate(interaction_.Model()->FaceGetPlate(under));
  if (!positions) {
    // The sign of a level tells the two sides of the corner apart: from a face at level 2, the
    // faces at 2 and -2 are taken, and other levels are left alone.
    for (const int side : {level, -level}) {
      const auto found = records.cornerLabelFaces.find({corner, side});
      if (found != records.cornerLabelFaces.end())
        faces.insert(faces.end(), found->second.begin(), found->second.end());
    }
  } else if (std::ranges::any_of(*positions, [this](const FlangePosition& position) {
               return manager_.GetContourFlangeEditType(position.flange) == QOR::ContourFlangeEditTypeColumn;
             })) {
    // On a flange plate, one position in a flange edited by columns is enough to take the faces of
    // both sides at every level. Without such a position the list stays empty and nothing is
    // added.
    Corner::Levels sides[2];
    corner->GetThicknessFaces(sides[0], sides[1]);
    for (const Corner::Levels& side : sides) {
      for (const std::vector<int>& ofLevel : side) faces.insert(faces.end(), ofLevel.begin(), ofLevel.end());
    }
  }
  for (const int face : faces) {
    std::vector<int> dependent;
    interaction_.EntityGetDependentComplexFeatures(face, dependent);
    features.insert(dependent.begin(), dependent.end());
    // Marks the faces gathered with this one, so that a feature resting on one of them does not
    // gather them again.
    seen.insert(face);
  }
}

// Answers the bend at the other end of the row, when it also belongs to another flange.
std::vector<int> ConnectedFeatures::AddFeaturesOfRows(int bend,
                                                      std::set<OccurrenceLessThan::Key, OccurrenceLessThan>& seen,
                                                      std::set<int>& features) const {
  std::vector<int> next;
  const std::vector<FlangePosition>* const positions = manager_.GetContourFlangeBendPositions(bend);
  if (!positions) return next;
  const int connector = interaction_.Model()->DetermineConnectorForCPF(bend);
  for (const auto& [flange, column, row] : *positions) {
    const int last = flange->GetColumnCount() - 1;
    // With four columns, last is 3. A bend at column 0 is at an end in any case, while one at
    // column 3 is so only if the flange is open and the bend has exactly two positions.
    const bool isAtEnd = column == 0 || (positions->size() == 2 && column == last && flange->GetIsOpen());
    if (!isAtEnd || manager_.GetContourFlangeEditType(flange) != QOR::ContourFlangeEditTypeNone) continue;
    // The bend joins the plate of its own row to the one before it: row 2 follows the plate of row
    // 1, and row 0 follows the base plate of the column. Either end moving is enough.
    const int below = row == 0 ? flange->GetColumnBasePlate(column) : flange->GetPlate(column, row - 1);
    if (!IsPlateEndAbleToMove(below, connector) && !IsPlateEndAbleToMove(flange->GetPlate(column, row), connector)) {
      continue;
    }
    const auto bends = manager_.GetContourFlangeRowBends().find({flange, row});
    // The row is marked last, after the other conditions hold, so a row that fails from one end
    // can still be taken from the other.
    if (bends == manager_.GetContourFlangeRowBends().end() || !seen.insert({flange, row}).second) continue;
    for (const auto& [ofColumn, each] : bends->second) {
      // A column can hold 0 in place of a bend.
      if (each) features.insert(each);
    }
    // From column 0 this looks at the last column, and from the last back at column 0. A bend
    // there with a second position carries the walk over into the next flange.
    const auto other = bends->second.find(column == 0 ? last : 0);
    if (other == bends->second.end()) continue;
    const std::vector<FlangePosition>* const others = manager_.GetContourFlangeBendPositions(other->second);
    if (others && others->size() > 1) next.push_back(other->second);
  }
  return next;
}

bool ConnectedFeatures::IsPlateEndAbleToMove(int plate, int connector) const {
  const PlateConstruction* const construction = interaction_.FindPlateConstruction(plate);
  // Without a construction or a heal plane at this connector the solver is not asked, and the
  // answer stays false.
  const Reference* const end = construction ? construction->GetHealPlane(connector) : nullptr;
  bool canMove = false;
  if (end) manager_.GetSolver()->IsAbleToMove(end->GetRefDefPair(), canMove);
  return canMove;
}

// Bends that the flange can carry along.

// One amid a flange whose rows are edited, between two corners that keep their gap, and of a plain shape.
bool ConnectedFeatures::CanBendFollowFlange(int bend) const {
  const std::vector<FlangePosition>* const positions = manager_.GetContourFlangeBendPositions(bend);
  // Every position has to pass, so one flange with another edit type rules the bend out. With four
  // columns, an open flange passes only columns 1 and 2; a closed one has no ends and passes all
  // four.
  const bool isAmidRows = positions && std::ranges::all_of(*positions, [this](const FlangePosition& position) {
                            const auto& [flange, column, row] = position;
                            const bool isAtEnd = column == 0 || column == flange->GetColumnCount() - 1;
                            return manager_.GetContourFlangeEditType(flange) == QOR::ContourFlangeEditTypeNone &&
                                   (!flange->GetIsOpen() || !isAtEnd);
                          });
  // The shape is examined last, as it walks the faces and edges of the bend.
  return isAmidRows && IsBetweenTwoKeptCorners(bend) && HasPlainBendShape(bend);
}

bool ConnectedFeatures::IsBetweenTwoKeptCorners(int bend) const {
  std::set<Corner*, TaggedEntityPtrLessThan> edited, corners;
  manager_.GetOperationsManager()->GetEditedCorners(edited);
  std::vector<int> unders;
  KYMUtils::AskFeatureUnders(bend, *interaction_.GetFeatureMultipleBodyParameters(bend), unders);
  for (const int under : unders) {
    // Other faces under the bend are passed over, but a flat thickness face without a corner label
    // fails the bend at once.
    if (!kernel_.FaceIsPlanar(under) || !interaction_.Model()->FaceIsThicknessFace(under)) continue;
    const auto label = manager_.GetFaceCornerLabels().find(under);
    if (label == manager_.GetFaceCornerLabels().end()) return false;
    Corner* const corner = label->second.first;
    const bool isFlared = corner->GetTraits().gap == CornerTraits::Gap::None;
    if (isFlared || edited.contains(corner)) return false;
    corners.insert(corner);
  }
  // Corners are counted, not faces: two unders at the same corner give one entry, which is too
  // few.
  return corners.size() == 2;
}

// Two cylinders, and free-form ends of one or two faces each; straight edges lead into the plates, four on each.
bool ConnectedFeatures::HasPlainBendShape(int bend) const {
  std::vector<int> faces, labels;
  KYMUtils::AskFeatureTopols(bend, *interaction_.GetFeatureMultipleBodyParameters(bend), faces, labels);
  std::map<int, int> endLabels;  // the halves of an end that an edit has divided share one
  int cylinders = 0;
  std::size_t ends = 0;
  for (std::size_t i = 0; i < faces.size(); ++i) {
    // Faces and labels run in parallel. A face that is no cylinder must be a labelled free-form
    // one, and a third face with the same label fails the bend.
    const EntityClass surface = kernel_.EntityGetGeometryClass(faces[i]);
    if (surface == EntityClass::Cylinder) {
      ++cylinders;
    } else if (surface != EntityClass::Bsurface || !labels[i] || ++endLabels[labels[i]] > 2) {
      return false;
    } else {
      ++ends;
    }
  }
  // Two whole ends give 2 faces with 2 labels. Two divided ends give 4 faces, with 2 labels when
  // the halves share one or 4 when they do not. Two faces under a single label fail.
  if (cylinders != 2 || (ends != 2 && ends != 4) || (endLabels.size() != 2 && endLabels.size() != ends)) return false;

  std::set<int> boundary, interior;
  kernel_.FacesGetBoundaryAndInteriorEdges(faces, boundary, interior);
  std::map<int, int> edgesByPlate;
  for (const int edge : boundary) {
    if (kernel_.EntityGetGeometryClass(edge) != EntityClass::Line) return false;
    ++edgesByPlate[KYMUtils::GetEdgePlate(manager_.GetVersion(), edge)];
  }
  // Plate 0 collects edges that lead into no plate, so its presence fails the test. What passes
  // has eight boundary edges, four on each of two plates.
  const auto hasFour = [](const auto& entry) { return entry.first && entry.second == 4; };
  if (edgesByPlate.size() != 2 || !std::ranges::all_of(edgesByPlate, hasFour)) return false;

  std::size_t ellipses = 0, betweenEnds = 0;
  for (const int edge : interior) {
    if (kernel_.EntityGetGeometryClass(edge) == EntityClass::Ellipse) {
      ++ellipses;
      continue;
    }
    // An inner edge that is not an ellipse may only divide an end, so it needs a free-form face on
    // both sides.
    const std::vector<int> beside = kernel_.EdgeGetFaces(edge);
    const bool isBetweenEnds = beside.size() == 2 && std::ranges::all_of(beside, [this](int face) {
                                 return kernel_.EntityGetGeometryClass(face) == EntityClass::Bsurface;
                               });
    if (!isBetweenEnds) return false;
    ++betweenEnds;
  }
  // Four ellipses go with two whole ends, and no edge between halves. With four end faces it takes
  // eight ellipses and two dividing edges, one for each divided end.
  return ellipses == 2 * ends && betweenEnds == ends - 2;
}

}  // namespace VOVERAD019
