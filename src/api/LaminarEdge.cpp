/*
 * Carries laminar edge controls between the host's form and the kernel's. Creation converts the
 * whole list and hands it to ApplyLaminarEdgeControls, while making and deleting go edge by edge
 * through KYMUtils, and reading asks the model. Making and deleting share MarkPartitionOf, which
 * marks the partition of an edge's body before that edge is changed. Their marks are kept only
 * after the last edge has succeeded, so Keep has to stay the final step.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/PartitionMarks.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "features/ModelDataCache.h"
#include "host/Features.h"
#include "interaction/InteractionBase.h"
#include "modelling/BlendEdits.h"

namespace VOVERAD019::Implementation {
namespace {

// False when one lies on no body.
bool MarkPartitionOf(Interaction& interaction, int edge, PartitionMarks& marks) {
  const QORBody body = BaseOf(interaction).EntityGetParentBody(edge);
  // The null test comes first, so GetPartition isn't asked of a null body. False also comes back
  // when Mark itself answers false.
  return body.IsNotNull() && marks.Mark(body.GetPartition());
}

LaminarEdgeControlData ControlToHost(const LaminarEdgeControlDataUnit& unit) {
  LaminarEdgeControlData control;
  control.SetEdge(unit.edge);
  control.SetEntities(VOVERAD019::ToHost(unit.entities));
  control.SetOffsetValue(unit.offset);
  control.SetSense(unit.sense);
  return control;
}

}  // namespace

void CreateLaminarEdgeControls(EntryHandle& handle, const Array<LaminarEdgeControlData>& controls, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(controls);
  if (!entry) return;
  LaminarEdgeControlDataUnitArray units;
  for (const LaminarEdgeControlData& control : controls) {
    // The whole list is checked and converted before anything is applied, so a wrong third edge
    // out of five leaves the first two unapplied as well.
    if (!BaseOf(entry)->GetBXUtils().EntityIsEdgeOfType3701(control.GetEdge())) {
      entry.Refuse(ResultTypeNotFound);
      return;
    }
    units.Add(LaminarEdgeControlDataUnit(control));
  }
  result = ApplyLaminarEdgeControls(entry, units);
}

// All or none.
void MakeLaminarEdgeControls(EntryHandle& handle, const Array<LaminarEdgeControlData>& controls, int,
                             ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(controls);
  if (!entry) return;
  BXUtils& kernel = BaseOf(entry)->GetBXUtils();
  PartitionMarks marks(kernel);
  const auto make = [&](const LaminarEdgeControlData& control) {
    const Array<int>& entities = control.GetEntities();
    // The mark has to come before the change to the edge.
    if (!MarkPartitionOf(*entry, control.GetEdge(), marks)) return ResultTypeFailed;
    // Exactly one entity is required, since entities[0] is read below.
    if (!kernel.EntityIsEdgeOfType3701(control.GetEdge()) || entities.GetSize() != 1) return ResultTypeNotFound;
    // The toolkit keeps no sense.
    const bool hasSense = control.GetSense() == EdgeSenseTypeWithSense;
    // The sense is folded into the sign: an offset of 2.5 goes down as -2.5 with
    // EdgeSenseTypeWithSense and as 2.5 otherwise.
    const double offset = hasSense ? -control.GetOffsetValue() : control.GetOffsetValue();
    const int error =
        KYMUtils::EdgeSetEdgeOffset(BaseOf(entry)->GetInterfaceVersion(), control.GetEdge(), entities[0], offset);
    return error ? ResultTypeFailed : ResultTypeSuccess;
  };
  for (const LaminarEdgeControlData& control : controls) {
    result = make(control);
    // Any nonzero code ends the work here and passes over Keep, which relies on ResultTypeSuccess
    // being zero.
    if (result) return;
  }
  marks.Keep();
}

// All or none.
void DeleteLaminarEdgeControls(EntryHandle& handle, const Array<int>& edges, int, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(edges);
  if (!entry || result) return;
  PartitionMarks marks(BaseOf(entry)->GetBXUtils());
  // all_of is true for an empty list, hence the size test. It stops at the first edge that fails.
  const bool isDone = edges.GetSize() > 0 && std::ranges::all_of(edges, [&](int edge) {
                        return MarkPartitionOf(*entry, edge, marks) &&
                               KYMUtils::EntityRemoveRelation(BaseOf(entry)->GetInterfaceVersion(), edge,
                                                              KYM::Relation::LaminarEdge) == 0;
                      });
  if (isDone) {
    marks.Keep();
  } else {
    entry.Refuse(ResultTypeFailed);
  }
}

int EntityGetLaminarEdgeControls(EntryHandle& handle, int entity, Array<LaminarEdgeControlData>* controls,
                                 ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entity);
  if (!entry) return 0;
  std::vector<LaminarEdgeControlDataUnit> units;
  BaseOf(entry)->Model()->EntityGetLaminarEdgeControls(entity, units);
  // With a null array only the count is answered, and result isn't written here.
  if (controls) {
    controls->RemoveAll();
    for (const LaminarEdgeControlDataUnit& unit : units) controls->Add(ControlToHost(unit));
    if (!units.empty()) result = ResultTypeSuccess;
  }
  return static_cast<int>(units.size());
}

}  // namespace VOVERAD019::Implementation
