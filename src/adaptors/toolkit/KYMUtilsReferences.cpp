/*
 * Puts the toolkit's construction references, attribute definitions, relations and reports behind
 * KYMUtils methods. Calls that take options get them from OptionsFor, stamped with the toolkit
 * version that fits the caller's interface version. List answers arrive in a KernelArray and leave
 * as plain tag vectors through TakeList. Succeeded writes failures but never a success, so a
 * caller that wants to tell "none" from "failed" must set its result to success beforehand.
 * Reports are read and cleared by the tag that IdentifyReport fetches anew for each call.
 */
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/ToolkitCall.h"
#include "common/Refusal.h"

// Construction references, definitions of attributes, relations by kind, reports.
namespace VOVERAD019 {

namespace {

// A failed call gives an empty list whatever the array holds, so an empty answer alone does not
// tell failure from nothing found; the result does.
KernelTags TakeList(int error, const KernelArray<int>& found, QOR::ResultType* result) {
  return Succeeded(error, result) ? found.ToVector() : KernelTags();
}

// Returns 0 on failure, which may also be a genuine answer. The question is passed as a function
// pointer so that identifier and type share one path.
int AskInteger(int (*question)(int, const KYM_options_s*, int*), QOR::Version version, KernelTag cref,
               QOR::ResultType* result) {
  int value = 0;
  return Succeeded(question(cref, OptionsFor(version), &value), result) ? value : 0;
}

// False covers three cases: the tag is no longer an item, the question failed, or no relation came
// back. The options point into kinds without copying it, so the list must outlive the call.
bool HasRelations(QOR::Version version, KernelTag entity, const std::vector<int>& kinds) {
  if (!KYMUtils::IsItem(version, entity)) return false;
  const KYM_ENTITY_ask_relations_o_s options{.typeCount = Count(kinds), .types = kinds.data()};
  ReleaseStructureTemplate<KYM_ENTITY_ask_relations_r_s> relations(KYM_ENTITY_ask_relations_r_f);
  return KYM_ENTITY_ask_relations(1, &entity, OptionsFor(version, options), &relations.held) == 0 &&
         relations.held.count > 0;
}

// The kernel's report in which the toolkit tells of its last change.
KernelTag IdentifyReport() {
  // Starts at -1 so that a tag the call does not write is never read uninitialised.
  KernelTag report = -1;
  KYM_REPORT_identify(&report);
  return report;
}

// Where the toolkit says no more.
const char* MeaningOf(int error) {
  // The default branch catches every code not listed, so the text is never null.
  switch (error) {
    case KYMUtils::kAborted:
      return "the host has stopped it";
    case KYM::Error::CannotHeal:
      return "the gap that faces leave cannot be closed";
    case KYM::Error::CannotExtend:
      return "a bounded surface does not reach far enough";
    case KYM::Error::Clash:
      return "faces run into each other, or nothing would be left";
    case KYM::Error::BadResult:
      return "the changed body would not be sound";
    case KYM::Error::BlendDoesNotFit:
      return "a blend does not fit";
    case KYM::Error::WrongEntity:
      return "something that was given is of another kind, or of another body";
    case KYM::Error::GivenTwice:
      return "something was given twice";
    default:
      return "the geometry cannot follow";
  }
}

}  // namespace

// The reason and the entities come from the session, not from the error code. The code only picks
// a text of our own when the toolkit's reason is null or empty.
Refusal KYMUtils::GetRefusal(int error) {
  KYM_refusal_r_s told;
  KYM_SESSION_ask_refusal(&told);
  const bool isTold = told.reason && *told.reason;
  return {"face change", isTold ? told.reason : MeaningOf(error), {told.entities, told.entities + told.count}};
}

// Construction references.

KernelTag KYMUtils::MakeCref(QOR::Version version, const KernelTags& entities, int type, int identifier,
                             Result* result) {
  // With no entities no call is made, the journal gets no entry and the result stays as the caller
  // left it.
  if (entities.empty()) return 0;
  KernelTag cref = 0;
  // KYM_NAMED expands to two arguments, the name for the journal and the function itself. The
  // temporary OptionsFor lives until the end of the whole statement, so the address it turns into
  // inside Journalled stays valid during the call.
  Succeeded(Journalled(KYM_NAMED(KYM_ENTITY_make_cref), Count(entities), entities.data(), type, identifier,
                       OptionsFor(version), &cref),
            result);
  return cref;
}

KernelTags KYMUtils::FindCrefsById(QOR::Version version, const QORBody& body, int identifier, Result* result) {
  KernelArray<int> found;
  const int error = KYM_BODY_find_crefs_by_id(body.tag(), identifier, OptionsFor(version), &found.count, &found.array);
  return TakeList(error, found, result);
}

KernelTags KYMUtils::AskCrefEntities(QOR::Version version, KernelTag cref, Result* result) {
  KernelArray<int> found;
  const int error = KYM_CREF_ask_entities(cref, OptionsFor(version), &found.count, &found.array);
  return TakeList(error, found, result);
}

int KYMUtils::AskCrefIdentifier(QOR::Version version, KernelTag cref, Result* result) {
  return AskInteger(KYM_CREF_ask_identifier, version, cref, result);
}

int KYMUtils::AskCrefType(QOR::Version version, KernelTag cref, Result* result) {
  return AskInteger(KYM_CREF_ask_type, version, cref, result);
}

KernelTags KYMUtils::AskEntityCrefs(QOR::Version version, KernelTag entity, Result* result) {
  KernelArray<int> found;
  const int error = KYM_ENTITY_ask_crefs(entity, OptionsFor(version), &found.count, &found.array);
  return TakeList(error, found, result);
}

// Attributes.

void KYMUtils::FindAttDef(QOR::Version version, const std::string& name, KernelTag& attdef) {
  // The error code is dropped. Unless the toolkit writes attdef it keeps the caller's value, so
  // set it before asking.
  KYM_ATTDEF_find(name.c_str(), OptionsFor(version), &attdef);
}

void KYMUtils::CreateAttDef(QOR::Version version, const AttributeDefinition& definition, KernelTag& attdef) {
  std::vector<int> types;
  std::vector<const char*> names;
  // Types and names run in parallel: entry i of both belongs to field i. The names are pointers
  // into the definition's own strings, which must stay unchanged until the call returns.
  for (const AttributeDefinition::Field& field : definition.fields) {
    types.push_back(field.type);
    names.push_back(field.name.c_str());
  }
  // The record borrows all its arrays. One fieldCount serves both field lists, so they must keep
  // the same length.
  const KYM_ATTDEF_sf_s record{.name = definition.name.c_str(),
                               .attributeClass = definition.attributeClass,
                               .ownerCount = Count(definition.ownerClasses),
                               .owners = definition.ownerClasses.data(),
                               .fieldCount = Count(types),
                               .fieldTypes = types.data(),
                               .fieldNames = names.data()};
  KYM_ATTDEF_create(&record, OptionsFor(version), &attdef);
}

// Hands back the toolkit's raw error code, 0 for success, instead of writing a result.
int KYMUtils::CreateEmptyAttrib(QOR::Version version, KernelTag entity, KernelTag attdef, KernelTag& attrib) {
  return KYM_ATTRIB_create_empty(entity, attdef, OptionsFor(version), &attrib);
}

// Passes null for the list because the count alone is wanted. The count starts at 0, so a call
// that writes nothing reads as "has none".
bool KYMUtils::EntityHasAttrib(KernelTag entity, KernelTag attdef) {
  int count = 0;
  BX_ENTITY_ask_attribs(entity, attdef, &count, nullptr);
  return count > 0;
}

// Relations by kind, on a body or any of its faces and edges.

bool KYMUtils::BodyHasBlendRelations(QOR::Version version, KernelTag body) {
  return HasRelations(version, body, {KYM::Relation::Blend});
}

bool KYMUtils::BodyHasChamferRelations(QOR::Version version, KernelTag body) {
  return HasRelations(version, body, {KYM::Relation::Chamfer});
}

bool KYMUtils::BodyHasCoincidentRelations(QOR::Version version, KernelTag body) {
  return HasRelations(version, body, {KYM::Relation::Coincident});
}

bool KYMUtils::BodyHasLaminarEdgeRelations(QOR::Version version, KernelTag body) {
  return HasRelations(version, body, {KYM::Relation::LaminarEdge});
}

bool KYMUtils::BodyHasOffsetRelations(QOR::Version version, KernelTag body) {
  // Both kinds go into one question, and a single relation in the answer is enough.
  return HasRelations(version, body, {KYM::Relation::ShellOffset, KYM::Relation::Offset});
}

bool KYMUtils::BodyHasSheetMetalRelations(QOR::Version version, KernelTag body) {
  return HasRelations(version, body, {KYM::Relation::SheetMetal});
}

bool KYMUtils::BodyHasFeatureRelations(QOR::Version version, KernelTag body) {
  return HasRelations(version, body, {KYM::Relation::Feature});
}

// Reports.

bool KYMUtils::ClearReport() { return BXUtils().ReportClear(IdentifyReport()); }

bool KYMUtils::AskReport(BXReport& report) { return BXUtils().ReportAsk(IdentifyReport(), report); }

// The caller's report is touched only after the kernel has answered; on false it keeps its former
// content.
bool KYMUtils::GetReportRecords(KernelReport& report) {
  BXReport answer;
  if (!AskReport(answer)) return false;
  CopyKernelReport(report, answer);
  return true;
}

}  // namespace VOVERAD019
