#include <algorithm>

#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/ToolkitCall.h"
#include "adaptors/toolkit/ToolkitRecords.h"

// Whole bodies: their construction bodies, the relations that they carry, taking apart and joining.
namespace VOVERAD019 {

namespace {

using ItemQuestion = int (*)(int, int, const KYM_options_s*, int*, int**);

int FindById(ItemQuestion find, QOR::Version version, KernelTag body, int identifier, KernelTags& items) {
  KernelArray<int> found;
  const int error = find(body, identifier, OptionsFor(version), &found.count, &found.array);
  if (!error) items = found.ToVector();
  return error;
}

}  // namespace

// Construction bodies.

int KYMUtils::BodyAddConstruction(QOR::Version version, KernelTag body, KernelTag construction) {
  return Journalled(KYM_NAMED(KYM_BODY_add_construction), body, construction, OptionsFor(version));
}

int KYMUtils::BodyAskConstruction(QOR::Version version, KernelTag body, bool flag, KernelTags& constructions) {
  const KYM_BODY_ask_construction_o_s options{.flag = flag};
  KernelArray<int> found;
  const int error = JournalledWhenVerbose(KYM_NAMED(KYM_BODY_ask_construction), body, OptionsFor(version, options),
                                          &found.count, &found.array);
  if (!error) constructions = found.ToVector();
  return error;
}

int KYMUtils::BodyContractConstr(QOR::Version version, KernelTag body) {
  return Journalled(KYM_NAMED(KYM_BODY_contract_constr), body, OptionsFor(version));
}

int KYMUtils::BodyDetachConstr(KernelTag body, bool keepRelations) {
  const KYM_BODY_detach_constr_o_s options{.relations =
                                               keepRelations ? KYM::Detach::KeepRelations : KYM::Detach::DropRelations};
  return KYM_BODY_detach_constr(body, &options);
}

int KYMUtils::BodyIsConstruction(QOR::Version version, KernelTag body, bool& isConstruction, KernelTag& mainBody) {
  BX_LOGICAL_t answer = 0;
  const int error =
      JournalledWhenVerbose(KYM_NAMED(KYM_BODY_is_construction), body, OptionsFor(version), &answer, &mainBody);
  isConstruction = answer == 1;
  return error;
}

// Relations.

int KYMUtils::BodyExtractRelations(QOR::Version version, KernelTag body, const ExtractRelationsOptions& options) {
  const KYM_BODY_extract_relations_o_s record{
      .store = options.store, .keptCount = Count(options.keptTypes), .kept = options.keptTypes.data()};
  return Journalled(KYM_NAMED(KYM_BODY_extract_relations), body, OptionsFor(version, record));
}

int KYMUtils::BodyRestoreRelations(QOR::Version version, KernelTag body) {
  return Journalled(KYM_NAMED(KYM_BODY_restore_relations), body, OptionsFor(version));
}

int KYMUtils::BodyHasRelations(QOR::Version version, KernelTag body, int& status) {
  return KYM_BODY_has_relations(body, OptionsFor(version), &status);
}

int KYMUtils::BodyIsPasteTool(QOR::Version version, KernelTag body, bool& isPasteTool) {
  BX_LOGICAL_t answer = 0;
  const int error = KYM_BODY_is_paste_tool(body, OptionsFor(version), &answer);
  isPasteTool = answer == 1;
  return error;
}

int KYMUtils::BodyMakeOffset(QOR::Version version, KernelTag body, const std::vector<KYMOffsetData>& relations,
                             double tolerance, double maximumDeviation, int alignment) {
  std::vector<KYMOffsetData> lists = relations;  // the toolkit's record names arrays that could be written to
  std::vector<KYM_offset_relation_s> records;
  for (KYMOffsetData& r : lists) {
    records.push_back({r.first.data(), Count(r.first), r.second.data(), Count(r.second), r.offset, r.dominance});
  }
  const KYM_BODY_make_offset_o_s options{
      .tolerance = tolerance, .maximumDeviation = maximumDeviation, .alignment = alignment};
  return Journalled(KYM_NAMED(KYM_BODY_make_offset), body, Count(records), records.data(),
                    OptionsFor(version, options));
}

int KYMUtils::EntityRemoveRelation(QOR::Version version, KernelTag entity, int relation) {
  return KYM_ENTITY_remove_relation(entity, relation, OptionsFor(version));
}

bool KYMUtils::RemoveShellRelations(QOR::Version version, KernelTag face) {
  constexpr KYM_options_s options{.version = 2};
  return Journalled(KYM_NAMED(KYM_FACE_remove_shell_relns), face, OptionsFor(version, options)) == 0;
}

bool KYMUtils::RepairRelations(QOR::Version version, const KernelTags& entities, std::vector<int>& flags,
                               Result* result) {
  if (entities.empty()) {
    SetResult(result, QOR::ResultTypeNotFound);
    return false;
  }
  std::vector<BX_LOGICAL_t> repaired(entities.size());
  const int error = Journalled(KYM_NAMED(KYM_ENTITY_repair_relations), Count(entities), entities.data(),
                               OptionsFor(version), repaired.data());
  if (!Succeeded(error, result)) return false;
  flags.clear();
  for (const BX_LOGICAL_t wasRepaired : repaired) flags.push_back(wasRepaired ? 1 : 0);
  return std::ranges::find(flags, 1) != flags.end();
}

// What the toolkit keeps on the body, by identifier.

int KYMUtils::BodyFindPlatesById(QOR::Version version, KernelTag body, int identifier, KernelTags& plates) {
  return FindById(KYM_BODY_find_plates_by_id, version, body, identifier, plates);
}

int KYMUtils::BodyFindJointsById(QOR::Version version, KernelTag body, int identifier, KernelTags& joints) {
  return FindById(KYM_BODY_find_joints_by_id, version, body, identifier, joints);
}

// Taking apart and joining.

bool KYMUtils::DisjoinBody(const QORBody& body, KernelTags& bodies) {
  KernelArray<int> pieces;
  const KYM_options_s* defaults = nullptr;
  if (Journalled(KYM_NAMED(KYM_BODY_disjoin), body.tag(), defaults, &pieces.count, &pieces.array)) {
    return false;
  }
  bodies = pieces.ToVector();
  return true;
}

KernelTag KYMUtils::RejoinBody(const KernelTags& bodies) {
  KernelTag body = 0;
  return Journalled(KYM_NAMED(KYM_BODY_rejoin), Count(bodies), bodies.data(), &body) ? 0 : body;
}

}  // namespace VOVERAD019
