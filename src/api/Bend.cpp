/*
 * Lets the host make a bend construction from a joint and then make or read its inner and outer
 * geometry and read its connector. Each call opens an EntryScope over handle and result, looks up
 * what it needs and answers with a tag, or 0 where there is none. Calls that make something must
 * first pass MayMakeGeometry; those that only read need not.
 */
#include "adaptors/toolkit/KYMUtils.h"
#include "api/Constructions.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/EntryTimers.h"
#include "configure/ConfigureOptions.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "sheetmetal/BendConstruction.h"

namespace VOVERAD019::Implementation {
namespace {

// From inside a callback, geometry can be made only while a configure asks for the construction of features.
bool MayMakeGeometry(const Interaction& interaction) {
  // Up to level 1 the call passes at once. Deeper down three things must hold together: a
  // configure that is constructing, the second algorithm, and the interaction's consent to
  // constructions in callbacks.
  return APISupport::GetApiLevel() <= 1 ||
         (GetConstructingConfigure(interaction) &&
          BaseOf(interaction).GetConfigureOptions()->GetConfigureAlgorithm() == ConfigureAlgorithm2 &&
          BaseOf(interaction).GetAllowCallbackBendConstructions());
}

// Serves both sides of the bend: make picks the method, stage what the timer books the time under.
// Permission is checked before the lookup, so a forbidden call reports NotAllowed even when the
// tag names no bend.
int MakeGeometry(EntryHandle& handle, int bendConstruction, InfoCollectorType stage,
                 Reference* (BendConstruction::*make)(), ResultType& result) {
  const EntryScope entry(handle, result, ResultTypeNotFound);
  if (!entry) return 0;
  if (!MayMakeGeometry(*entry)) {
    entry.Refuse(ResultTypeNotAllowed);
    return 0;
  }
  auto* const bend = entry.Find<BendConstruction>(bendConstruction);
  if (!bend) return 0;
  // Started only after the checks, so refused calls are not timed. It lives until the function
  // returns and so covers the making.
  const ConfigureCallbackTimer timer(*entry, stage);
  const int geometry = TagOf((bend->*make)());
  if (!geometry) entry.Refuse(ResultTypeFailed);
  return geometry;
}

// A tag of 0 goes back without a refusal here, whereas MakeGeometry turns it into a failure.
int GetGeometry(EntryHandle& handle, int bendConstruction, Reference* (BendConstruction::*get)() const,
                ResultType& result) {
  const EntryScope entry(handle, result, ResultTypeNotFound);
  const auto* const bend = entry.Find<BendConstruction>(bendConstruction);
  return bend ? TagOf((bend->*get)()) : 0;
}

}  // namespace

int CreateBendConstruction(EntryHandle& handle, int joint, ResultType& result) {
  const EntryScope entry(handle, result, ResultTypeNotFound);
  entry.See(joint);
  if (!entry) return 0;
  int inner = 0, outer = 0;
  std::vector<int> edges;
  if (!MayMakeGeometry(*entry)) {
    entry.Refuse(ResultTypeNotAllowed);
    return 0;
  }
  KYMUtils::AskJointBendFaces(BaseOf(entry)->GetInterfaceVersion(), joint, inner, outer, edges);
  // The toolkit must name a face on both sides of the joint; a single 0 is enough to refuse it.
  if (!inner || !outer || !CanCreateBendConstruction(*entry, joint)) {
    entry.Refuse(ResultTypeNotFound);
    return 0;
  }
  // A result that was set on the way here stops the creation, although no check above has
  // returned.
  return result ? 0 : TagOf(BendConstruction::Create(entry, joint));
}

int BendConstructionCreateInnerGeometry(EntryHandle& handle, int bendConstruction, ResultType& result) {
  return MakeGeometry(handle, bendConstruction, InfoCollectorType::CreateInnerBendGeometry,
                      &BendConstruction::GetOrCreateInnerGeometry, result);
}

int BendConstructionCreateOuterGeometry(EntryHandle& handle, int bendConstruction, ResultType& result) {
  return MakeGeometry(handle, bendConstruction, InfoCollectorType::CreateOuterBendGeometry,
                      &BendConstruction::GetOrCreateOuterGeometry, result);
}

int BendConstructionGetInnerGeometry(EntryHandle& handle, int bendConstruction, ResultType& result) {
  return GetGeometry(handle, bendConstruction, &BendConstruction::GetInnerGeometry, result);
}

int BendConstructionGetOuterGeometry(EntryHandle& handle, int bendConstruction, ResultType& result) {
  return GetGeometry(handle, bendConstruction, &BendConstruction::GetOuterGeometry, result);
}

int BendConstructionGetConnector(EntryHandle& handle, int bendConstruction, ResultType& result) {
  const EntryScope entry(handle, result, ResultTypeNotFound);
  const auto* const bend = entry.Find<BendConstruction>(bendConstruction);
  return bend ? bend->GetConnector() : 0;
}

}  // namespace VOVERAD019::Implementation
