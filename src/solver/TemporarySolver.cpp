/*
 * Answers one question at a time about relations, equivalence classes and loops. For most checks,
 * the add methods fill the inherited solver with geometry and constraints, and AreAllSatisfied
 * then asks whether they hold. An empty optional means that this could not be told, which callers
 * must keep apart from false. IsHeightSatisfiedAt needs no model and calculates from the two
 * planes. IsSatisfiedAt sets isPlaceFree_ before it adds anything, because FindMiddle chooses its
 * point by that flag.
 */
#include "solver/TemporarySolver.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <ranges>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureFoundData.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "sheetmetal/WrapCut.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/EntityMiddle.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/LoopGeometry.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {
namespace {

// Between planes in one part that are as far from each other everywhere, but for rounding.
std::optional<double> FindDistanceOfParallelPlanes(const Relation& relation) {
  // About 8.9e-16. For unit axes the cross product's length is the sine of the angle between them,
  // so opposite normals pass as parallel too.
  constexpr double kRounding = 4 * std::numeric_limits<double>::epsilon();
  const std::vector<ReferenceBase*>& ends = relation.GetReferences();
  if (relation.GetRelationType() != QOR::RelationTypeDistance || ends.size() != 2) return std::nullopt;
  if (ends[0]->GetInstance() != ends[1]->GetInstance()) return std::nullopt;
  GeometryDefinition planes[2];
  for (int i = 0; i < 2; ++i) {
    const EntityClass shape = BXUtils().EntityGetGeometryDefinition(ends[i]->GetEntityTag(), planes[i]);
    if (shape != EntityClass::Plane) return std::nullopt;
  }
  if (CrossProduct(planes[0].axis, planes[1].axis).Length() >= kRounding) return std::nullopt;
  // The absolute value makes the order of the ends and the sense of the normal irrelevant: planes
  // at z = 0 and z = 5 give 5 either way.
  return std::abs(DotProduct(planes[0].axis, planes[1].position - planes[0].position));
}

// Whether the relation says no more of its ends than that they are two, and how far apart.
bool IsPlainDistance(const Relation& relation) {
  // Needs two references, which callers make sure of by finding a distance between planes first.
  const std::vector<ReferenceBase*>& ends = relation.GetReferences();
  return ends[0]->GetEntityTag() != ends[1]->GetEntityTag() && relation.BoundaryReferencesAreConsistent() &&
         relation.IsBetweenEquivalenceClasses().empty() && std::ranges::all_of(ends, [&](const ReferenceBase* end) {
           return relation.GetReferenceHalfSpace(end) == QOR::ReferenceHalfSpaceTypeNotSpecified &&
                  relation.GetRelationSubtype(end) == QOR::RelationSubtypeBoundary;
         });
}

}  // namespace

TemporarySolver::TemporarySolver(Interaction* interaction, int behaviourVersion)
    : Solver(interaction, nullptr, true, behaviourVersion) {}

TemporarySolver::~TemporarySolver() = default;

// Finding the middle of a face takes longer than all the rest.
Vec TemporarySolver::FindMiddle(int entity) const {
  GeometryDefinition definition;
  // The quick way is right just where any point of the plane measures the same; elsewhere the
  // position in the definition may lie far from the face itself.
  if (!isPlaceFree_) return FindMiddleOfEntity(entity);
  BXUtils().EntityGetGeometryDefinition(entity, definition);
  return definition.position;
}

// The return value says whether there is an answer, isSatisfied what it is. A relation that can be
// built but does not hold gives true with isSatisfied false and a success code. Without an answer
// isSatisfied keeps the caller's value.
bool TemporarySolver::IsValidAndSatisfied(Object& object, bool& isSatisfied, QOR::ResultType* result) {
  // Lives to the end of the call, so that both building and checking run under it.
  const FoundDataRelaxedQueryDisabler nothingIsRelaxed(*GetInteraction());
  QOR::ResultType code = QOR::ResultTypeSuccess;
  bool isValid = false;
  if (auto* const relation = dynamic_cast<Relation*>(&object)) {
    isValid = AddForCheck(*relation, code);
  } else if (auto* const equivalenceClass = dynamic_cast<EquivalenceClass*>(&object)) {
    isValid = AddEquivalenceClassWithMembers(*equivalenceClass, code);
  } else {
    code = QOR::ResultTypeNotAllowed;
  }
  const std::optional<bool> answer = isValid ? AreAllSatisfied() : std::nullopt;
  if (answer) {
    isSatisfied = *answer;
  } else if (code == QOR::ResultTypeSuccess) {
    // Some add steps fail without setting a code, such as a geometry that cannot be made. The
    // solver's own result then stands in, while a more exact code from an add step is kept.
    code = GetSolverResult();
  }
  if (result) *result = code;
  return answer.has_value();
}

std::optional<bool> TemporarySolver::AreAllSatisfied() {
  // The check comes after the lists are processed; if that fails, there is no answer rather than a
  // false one.
  if (!ProcessListsForAddBonds()) return std::nullopt;
  return CheckAllConstraintsSatisfied();
}

std::optional<bool> TemporarySolver::IsHeightSatisfiedAt(const Relation& relation, double value) {
  const std::optional<double> distance = FindDistanceOfParallelPlanes(relation);
  // The distance is tested first because IsPlainDistance indexes both ends. The distance has no
  // sign, so a negative value is left undecided.
  if (!distance || value < 0 || !IsPlainDistance(relation)) return std::nullopt;
  return IsEqualLinear(*distance, value);
}

std::optional<bool> TemporarySolver::IsSatisfiedAt(Relation& relation, double value) {
  QOR::ResultType ignored = QOR::ResultTypeSuccess;
  // Set anew for each relation, so that a flag from an earlier question does not linger.
  isPlaceFree_ = FindDistanceOfParallelPlanes(relation).has_value();
  return AddAlone(relation, value, ignored) ? AreAllSatisfied() : std::nullopt;
}

std::optional<bool> TemporarySolver::AreMembersAlike(EquivalenceClass& equivalenceClass,
                                                     const std::vector<Object*>& members) {
  WrapCut* wrapCut = nullptr;
  // The code is used as a truth value: any code other than zero ends the question without an
  // answer.
  if (equivalenceClass.IsWrapCutClass(&wrapCut) && AddWrapCutWithPlates(*wrapCut)) return std::nullopt;
  const auto made = SolverEquivalenceClass::CreateOfMembers(*this, equivalenceClass, members);
  return made ? AreAllSatisfied() : std::nullopt;
}

// With the classes of its references, which say what else must lie where they do.
bool TemporarySolver::AddForCheck(Relation& relation, QOR::ResultType& result) {
  if (!AddAlone(relation, relation.GetValue(), result)) return false;
  // Such a relation was built from pairs of loop edges, so the classes of its references are not
  // added.
  if (relation.IsLoopOffsetRelation()) return true;
  for (const ReferenceBase* const reference : relation.GetReferences()) {
    if (!reference) continue;
    for (EquivalenceClass* const equivalenceClass : reference->GetEquivalenceClasses()) {
      if (!AddEquivalenceClassWithMembers(*equivalenceClass, result)) return false;
    }
  }
  return true;
}

// Loop offsets leave the result untouched, so a failure there reaches the caller with the code it
// passed in. The comparisons with the relation's value are exact on purpose: AddForCheck passes
// that very value and so gets the plain build.
bool TemporarySolver::AddAlone(Relation& relation, double value, QOR::ResultType& result) {
  if (relation.IsLoopOffsetRelation()) return AddLoopOffsetForCheck(relation, value);
  WrapCut* wrapCut = nullptr;
  if (relation.IsWrapCutRelation(&wrapCut)) {
    // The wrap cut must be in the solver before the relation that refers to it.
    result = AddWrapCutWithPlates(*wrapCut);
    if (result != QOR::ResultTypeSuccess) return false;
  }
  // Only what is driven is built with a value that can change.
  if (value != relation.GetValue()) SetOperationDrivenRelation(&relation, std::nullopt);
  if (!AddRelation(&relation, false, nullptr, &result)) return false;
  return value == relation.GetValue() || SetRelationValue(&relation, value);
}

// The library has no loops. Each pair of their edges must have the distance. Where lines cross, it would say 0.
bool TemporarySolver::AddLoopOffsetForCheck(const Relation& relation, double value) {
  const auto isLine = [](const GeometryBase* geometry) {
    DimSysGType type{};
    return geometry->GetGType(type) && type == DimSysGTypeLine;
  };
  std::vector<Relation::EdgeSenses> senses;
  // Edges and senses run in parallel: the sense at an index belongs to the pair at the same index.
  const std::vector<Relation::EdgePair> edges = relation.GetAllOffsetLoopEdgePairs(&senses);
  for (std::size_t i = 0; i < edges.size(); ++i) {
    const Bond* const distance = AddDistanceBetweenLoopEdges(edges[i], senses[i], value);
    if (!distance) return false;
    const std::vector<GeometryBase*> ends = distance->GetGeoms();
    // Pairs with an arc or another curve get the distance alone.
    if (std::ranges::all_of(ends, isLine)) TypedBond::Add(DimSysDTypeParallel, ends);
  }
  // Without any pairs nothing would be checked, and an empty model must not pass for a satisfied
  // offset.
  return !edges.empty();
}

// Members come before the class that holds them.
bool TemporarySolver::AddEquivalenceClassWithMembers(EquivalenceClass& equivalenceClass, QOR::ResultType& result) {
  // Cleared here because addClass goes on only while it is a success, also for classes that are no
  // wrap cut.
  result = QOR::ResultTypeSuccess;
  const auto addClass = [&](EquivalenceClass& added) {
    WrapCut* wrapCut = nullptr;
    if (added.IsWrapCutClass(&wrapCut)) result = AddWrapCutWithPlates(*wrapCut);
    return result == QOR::ResultTypeSuccess && AddEquivalenceClass(&added, false);
  };
  // Goes from the last member to the first, then adds the class itself: members A, B, C are added
  // as C, B, A. Members that are neither references nor classes are passed over.
  for (Object* const member : equivalenceClass.GetAllMembers() | std::views::reverse) {
    if (auto* const reference = dynamic_cast<Reference*>(member)) {
      if (!GetOrMakeGeometry(reference)) return false;
    } else if (auto* const nested = dynamic_cast<EquivalenceClass*>(member)) {
      if (!addClass(*nested)) return false;
    }
  }
  return addClass(equivalenceClass);
}

QOR::ResultType TemporarySolver::AddWrapCutWithPlates(WrapCut& wrapCut) {
  // Several relations or classes may lead to the same wrap cut, which is added once.
  if (Sheetmetal().FindSolverWrapCut(&wrapCut)) return QOR::ResultTypeSuccess;
  // Checked before anything is added, so a failure here leaves the solver unchanged.
  QOR::ResultType result = wrapCut.CheckNeutralFactorSetOnAllConnectors();
  if (result != QOR::ResultTypeSuccess) return result;
  std::vector<int> plates, connectors;
  wrapCut.GetPlates(plates);
  wrapCut.GetConnectors(connectors);
  ConfigureFoundDataArray found;
  for (const int plate : plates) {
    found.AddData({.type = ConfigureFoundDataType::Plate, .entity = plate, .plate = {.wasFoundViaLayerFace = true}});
  }
  for (const int connector : connectors) {
    found.AddData({.type = ConfigureFoundDataType::Connector, .entity = connector});
  }
  // Plates and connectors go in before the wrap cut that joins them; if they fail, it is not
  // added.
  AddFoundData(found, false, &result);
  if (result != QOR::ResultTypeSuccess) return result;
  Sheetmetal().AddWrapCut(&wrapCut, {}, result);
  return result;
}

bool TemporarySolver::LoopEvaluateAtParam(Loop* loop, double parameter, int derivatives, std::vector<Vec>& values) {
  LoopGeometry* const geometry = GetOrMakeLoopGeometry(loop);
  // The loop must be in the library before it can be evaluated. If it cannot be made or put there,
  // the answer is false and the values are not touched.
  return geometry && geometry->AddToQuaSen() &&
         GetDimSys().EvaluateLoopAtParameter(geometry, parameter, derivatives, values);
}

bool TemporarySolver::LoopGetParamForPosition(Loop* loop, const Vec& position, double& parameter) {
  LoopGeometry* const geometry = GetOrMakeLoopGeometry(loop);
  return geometry && geometry->AddToQuaSen() && GetDimSys().GetLoopParameterForPosition(geometry, position, parameter);
}

}  // namespace VOVERAD019
