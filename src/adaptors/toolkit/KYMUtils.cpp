/*
 * Translates interface versions, tokens and errors between host and toolkit, and tells what kind
 * of item a tag is. The conversions go by fixed tables or comparisons, and most fall back to a
 * default when nothing fits. Questions about items run through AskItemClass and only interpret its
 * token, so the null class and the class of kernel entities mean the same to each of them.
 */
#include "adaptors/toolkit/KYMUtils.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/ToolkitCall.h"
#include "host/Enums.h"
#include "os/System.h"

// What all calls share, and the items of the toolkit.
namespace VOVERAD019 {

namespace {

// The first interface version of each range, and the toolkit version that it was made with.
constexpr struct {
  // Rows descend, and GetKYMVersion takes the first that is not above the version asked for, so a
  // new range must go in at its place. Version 1650 passes 1900, 1800 and 1700 and gets 300004
  // from the row 1603. The right column does not descend throughout: 1305 has 290100, 1400 only
  // 290000.
  int first;
  int toolkitVersion;
} kVersions[] = {
    {1900, 310102}, {1800, 310003}, {1700, 300104}, {1603, 300004}, {1600, 300000}, {1502, 300004}, {1500, 300000},
    {1400, 290000}, {1305, 290100}, {1302, 290000}, {1300, 280100}, {1200, 280000}, {1100, 270000}, {1000, 260000},
    {800, 70000},   {702, 60001},   {700, 60000},   {600, 50000},   {500, 40000},   {401, 30100},   {400, 30000},
    {300, 20000},   {202, 10300},   {201, 10201},   {2, 10200},     {1, 10100},
};

constexpr struct {
  int token;
  EntityClass entityClass;
} kItemClasses[] = {
    {KYM_CLASS_plate, EntityClass::Plate},
    {KYM_CLASS_joint, EntityClass::Joint},
    {KYM_CLASS_feat, EntityClass::Feature},
    {KYM_CLASS_other, EntityClass::ToolkitEntity},
    {KYM_CLASS_attdef, EntityClass::ToolkitAttributeDefinition},
    {KYM_CLASS_cref, EntityClass::ConstructionReference},
    {KYM_CLASS_hole, EntityClass::Hole},
};

}  // namespace

int KYMUtils::GetKYMVersion(QOR::Version version) {
  constexpr int kByTable = -1;
  // The environment is read once, at the first call, and then holds for the whole process. A set
  // value wins over the table for each version, text that is no number gives 0, and -1 means the
  // table again.
  static const int forced = [] {
    const char* text = GetEnv("QOR_DEBUG_KYM_VERSION");
    return text && *text ? std::atoi(text) : kByTable;
  }();
  if (forced != kByTable) return forced;
  const auto* range = std::ranges::find_if(kVersions, [&](const auto& r) { return version >= r.first; });
  // A version below 1 fits no row and gives 0.
  return range == std::end(kVersions) ? 0 : range->toolkitVersion;
}

int KYMUtils::StartDebugReport(const char* fileName) {
  constexpr KYM_DEBUG_report_start_o_s options;
  return KYM_DEBUG_report_start(fileName, &options);
}

int KYMUtils::StopDebugReport() {
  constexpr KYM_DEBUG_report_stop_o_s options;
  return KYM_DEBUG_report_stop(&options);
}

// Tokens.

QOR::AlignmentType KYMUtils::GetAlignmentType(int token) {
  // Any other token counts as opposed; TryGetAlignmentType checks first where a token may be
  // neither.
  return token == KYM::Alignment::Aligned ? QOR::AlignmentTypeAligned : QOR::AlignmentTypeOpposed;
}

int KYMUtils::GetKYMAlignment(QOR::AlignmentType alignment) {
  return alignment == QOR::AlignmentTypeAligned ? KYM::Alignment::Aligned : KYM::Alignment::Opposed;
}

bool KYMUtils::TryGetAlignmentType(int token, QOR::AlignmentType& alignment) {
  if (token != KYM::Alignment::Opposed && token != KYM::Alignment::Aligned) return false;
  alignment = GetAlignmentType(token);
  return true;
}

bool KYMUtils::TryGetKYMAlignment(QOR::AlignmentType alignment, int& token) {
  if (alignment != QOR::AlignmentTypeOpposed && alignment != QOR::AlignmentTypeAligned) return false;
  token = GetKYMAlignment(alignment);
  return true;
}

QOR::OffsetDominanceType KYMUtils::GetOffsetDominanceType(int token) {
  switch (token) {
    case KYM::Dominance::First:
      return QOR::OffsetDominanceTypeFirst;
    case KYM::Dominance::Second:
      return QOR::OffsetDominanceTypeSecond;
    case KYM::Dominance::Symmetric:
      return QOR::OffsetDominanceTypeSymmetric;
    default:
      return QOR::OffsetDominanceTypeNone;
  }
}

// Errors without a row become ResultTypeFailed, among them kAborted, 18550. Each error has one
// row, so their order does not matter. Results are held as int since some have only a number here:
// 18026 gives 78.
QOR::ResultType ConvertKYMErrorToResult(int toolkitError) {
  constexpr struct {
    int error;
    int result;
  } kResults[] = {
      {0, QOR::ResultTypeSuccess},
      {18001, QOR::ResultTypeNoSuchGeometry},
      {18026, 78},
      {18027, 67},
      {18028, 70},
      {18034, 68},
      {18036, 73},
      {18037, 74},
      {18039, 75},
      {18047, QOR::ResultTypeUndersInvalid},
      {18048, QOR::ResultTypeChamferAlreadyLabelled},
      {18061, QOR::ResultTypeNotCoincident},
      {18062, QOR::ResultTypeBlendCapUnfit},
      {18066, 100},
      {18068, 99},
      {18500, QOR::ResultTypeNotHealed},
      {18502, QOR::ResultTypeGeometryUnfit},
      {18505, QOR::ResultTypeSeveralBodies},
      {18507, QOR::ResultTypeEdgeExpected},
      {18508, QOR::ResultTypeGivenTwice},
      {18509, 76},
      {18510, 71},
      {18511, QOR::ResultTypeMethodNotSupported},
      {18515, 95},
      {18519, QOR::ResultTypeCountsDiffer},
      {18520, QOR::ResultTypeOutOfRange},
      {18521, 79},
      {18522, 77},
      {18523, 72},
      {18524, 61},
      {18525, 66},
      {18531, QOR::ResultTypeConflict},
      {18555, 96},
      {18558, 170},
  };
  const auto* row = std::ranges::find_if(kResults, [&](const auto& r) { return r.error == toolkitError; });
  return row == std::end(kResults) ? QOR::ResultTypeFailed : static_cast<QOR::ResultType>(row->result);
}

// Lists.

KernelTags KYMUtils::FlattenLists(const std::vector<KernelTags>& lists) {
  KernelTags all;
  for (const KernelTags& list : lists) Append(all, list);
  return all;
}

// Items.

int KYMUtils::AskItemClass(QOR::Version version, KernelTag tag) {
  // The error of the call is not looked at. The token starts as the null class, so a tag for which
  // the toolkit writes nothing counts as no item.
  int token = KYM_CLASS_null;
  KYM_ITEM_ask_class(tag, OptionsFor(version), &token);
  return token;
}

bool KYMUtils::IsItem(QOR::Version version, KernelTag tag) { return AskItemClass(version, tag) != KYM_CLASS_null; }

bool KYMUtils::IsKYMOwnItem(QOR::Version version, KernelTag tag) {
  const int token = AskItemClass(version, tag);
  return token != KYM_CLASS_null && token != KYM_CLASS_other;
}

bool KYMUtils::IsItemOfClass(QOR::Version version, KernelTag tag, EntityClass entityClass) {
  const int token = AskItemClass(version, tag);
  // Both columns must fit: a kernel entity is a ToolkitEntity here, and a class without a row fits
  // no tag.
  return std::ranges::any_of(kItemClasses,
                             [&](const auto& row) { return row.token == token && row.entityClass == entityClass; });
}

EntityClass KYMUtils::AskItemEntityClass(QOR::Version version, KernelTag tag) {
  const int token = AskItemClass(version, tag);
  // This comes before the table, which would give ToolkitEntity instead of the entity's own class.
  if (token == KYM_CLASS_other) return BXUtils().EntityGetClass(tag);
  const auto* row = std::ranges::find_if(kItemClasses, [&](const auto& r) { return r.token == token; });
  return row == std::end(kItemClasses) ? EntityClass::None : row->entityClass;
}

bool KYMUtils::IsPlate(QOR::Version version, KernelTag tag) { return AskItemClass(version, tag) == KYM_CLASS_plate; }

bool KYMUtils::IsJoint(QOR::Version version, KernelTag tag) { return AskItemClass(version, tag) == KYM_CLASS_joint; }

bool KYMUtils::IsFeature(QOR::Version version, KernelTag tag) { return AskItemClass(version, tag) == KYM_CLASS_feat; }

bool KYMUtils::IsHole(QOR::Version version, KernelTag tag) { return AskItemClass(version, tag) == KYM_CLASS_hole; }

// A deletion goes through Journalled, where the questions above call the toolkit directly.
bool KYMUtils::DeleteEntity(QOR::Version version, KernelTag item, Result* result) {
  return Succeeded(Journalled(KYM_NAMED(KYM_ENTITY_delete), item, OptionsFor(version)), result);
}

}  // namespace VOVERAD019
