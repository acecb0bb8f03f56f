#pragma once

#include <map>
#include <set>
#include <vector>

#include "modelling/ReplacementGenerator.h"
#include "modelling/operations/RelationOperation.h"
#include "modelling/operations/TaperOperation.h"

namespace VOVERAD019 {

// Of all kinds of operations.
class OperationTester {
 public:
  // Relations.
  static void TestSetRelationValue(RelationOperation& operation, Relation* relation, double value) {
    operation.SetRelationValue(relation, value);
  }
  static RelationOperation::Values TestGetRelationsAndValues(const RelationOperation& operation) {
    return operation.GetRelationsAndValues();
  }
  static auto TestGetSigns(const RelationOperation& operation) { return operation.signs_; }
  static EqualDistanceNode* TestGetEqualDistanceNode(const RelationOperation& operation) {
    return operation.sharedDistance_;
  }
  static EqualDistanceValue* TestGetEqualDistanceValue(const RelationOperation& operation) {
    return operation.sharedValue_;
  }
  static void TestAddSolverData(RelationOperation& operation, Solver& solver, bool allSuitMultipleRigidGroups) {
    operation.AddSolverData(solver, allSuitMultipleRigidGroups);
  }
  static void TestResetConfigure(RelationOperation& operation) { operation.ResetConfigure(); }

  // Tapers, and the sheets on which they are tried.
  using Tapers = std::vector<TaperOperation::Taper>;
  static Tapers TestFindFacesToTaper(const TaperOperation& operation, int index) {
    return operation.FindFacesToTaper(index);
  }
  static bool TestMapTaperFaceInputToSheetBody(const ReplacementGenerator& generator, Tapers& tapers,
                                               const std::map<int, int>& sheetEntities) {
    return generator.MapTapersToSheetBody(tapers, sheetEntities);
  }
  static bool TestRemoveInnerLoopsFromSheetBodyForTaper(ReplacementGenerator& generator, const QORBody& sheet,
                                                        const std::set<int>& keptEdges) {
    return generator.RemoveInnerLoopsFromSheetBody(sheet, keptEdges);
  }
  static void TestRemoveOptionsReferenceEdges(Tapers& tapers, const TaperOptions* options) {
    ReplacementGenerator::RemoveOptionsReferenceEdges(tapers, options);
  }
};

}  // namespace VOVERAD019
