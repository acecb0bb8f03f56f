/*
 * Keeps bodies in a table with the id and index that name them in a snapshot, and carries the ids
 * of construction bodies through the file on references of the toolkit. Before writing,
 * MakeConstructionCrefs ties each construction body to its main body, and DeleteConstructionCrefs
 * then drops the references with a single entity. After reading, RestoreConstructionCrefs turns
 * the ties back into single references. The table comes from a derived class and must be there
 * before rows are searched or added.
 */
#include "diagnostics/XMLIOBase.h"

#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "host/StaticData.h"

namespace QOR {

using VOVERAD019::KernelTag;
using VOVERAD019::KernelTags;
using VOVERAD019::KYMUtils;
using VOVERAD019::QORBody;

namespace {

constexpr int kCrefType = 1;
constexpr int kNoBodyId = -1;

// The references that carry a body id.
KernelTags BodyIdCrefs(Version version, const QORBody& construction) {
  constexpr int kAnyIdentifier = 0;
  KernelTags crefs = KYMUtils::FindCrefsById(version, construction, kAnyIdentifier);
  std::erase_if(crefs, [version](KernelTag cref) { return KYMUtils::AskCrefType(version, cref) != kCrefType; });
  return crefs;
}

}  // namespace

XMLIOBase::XMLIOBase(const char*) {}
XMLIOBase::~XMLIOBase() = default;

BodyIdTable* XMLIOBase::GetBodyIdTable() { return nullptr; }

void XMLIOBase::GetBodyFromBodyId(QORBody& body, int bodyId, int bodyIndex, bool* isVirtualGeomPart) {
  body.Clear();
  if (bodyId == kNoBodyId) return;  // several may have none
  for (const BodyIdTableEntry& row : *GetBodyIdTable()) {
    if (row.bodyId != bodyId || row.bodyIndex != bodyIndex) continue;
    body = row.body;
    if (isVirtualGeomPart) *isVirtualGeomPart = row.isVirtualGeomPart;
    return;
  }
}

bool XMLIOBase::GetBodyIdFromBody(const QORBody& body, int& bodyId, int& bodyIndex) {
  const BodyIdTable& table = *GetBodyIdTable();
  const auto row = std::ranges::find(table, body, &BodyIdTableEntry::body);
  const bool isKnown = row != table.end();
  bodyId = isKnown ? row->bodyId : 0;
  bodyIndex = isKnown ? row->bodyIndex : 0;
  return isKnown;
}

int XMLIOBase::GetNextBodyId() { return StaticData::UseNextBodyId(); }

bool XMLIOBase::AddBodyId(Version, const QORBody& body, int bodyId, int bodyIndex, bool isVirtualGeomPart) {
  QORBody holder;
  GetBodyFromBodyId(holder, bodyId, bodyIndex);
  // The same body may come again with its ids and gets no second row; another body is refused. An
  // id of -1 finds no holder, so a row is added each time.
  if (holder.IsNotNull()) return holder == body;
  GetBodyIdTable()->push_back({body, isVirtualGeomPart, bodyId, bodyIndex});
  return true;
}

bool XMLIOBase::AddConstructionBodyIds(Version version, const QORBody& body) {
  for (const QORBody& construction : body.GetConstructionBodies(version)) {
    const KernelTags crefs = BodyIdCrefs(version, construction);
    // The first reference with an id counts. Without one the body is entered under -1 and can be
    // found by body, but not by id.
    const int bodyId = crefs.empty() ? kNoBodyId : KYMUtils::AskCrefIdentifier(version, crefs.front());
    GetBodyIdTable()->push_back({construction, false, bodyId, 0});
  }
  return true;
}

void XMLIOBase::MakeConstructionCrefs(Version version, const QORBody& body) {
  for (const QORBody& construction : body.GetConstructionBodies(version)) {
    int bodyId = 0, bodyIndex = 0;
    // A row decides the id even if it says -1; a new id is drawn only for a body without a row.
    if (!GetBodyIdFromBody(construction, bodyId, bodyIndex)) bodyId = GetNextBodyId();
    KYMUtils::MakeCref(version, {body.GetFirstRegion(), construction.GetFirstRegion()}, kCrefType, bodyId);
  }
}

void XMLIOBase::DeleteConstructionCrefs(Version version, const QORBody& body) {
  for (const QORBody& construction : body.GetConstructionBodies(version)) {
    for (const KernelTag cref : BodyIdCrefs(version, construction)) {
      if (KYMUtils::AskCrefEntities(version, cref).size() == 1) KYMUtils::DeleteEntity(version, cref);
    }
  }
}

void XMLIOBase::RestoreConstructionCrefs(Version version, const QORBody& body) {
  for (const QORBody& construction : body.GetConstructionBodies(version)) {
    for (const KernelTag cref : BodyIdCrefs(version, construction)) {
      if (KYMUtils::AskCrefEntities(version, cref).size() != 2) continue;
      const int bodyId = KYMUtils::AskCrefIdentifier(version, cref);
      // A tie without an id has nothing to hand on and is left as it is.
      if (bodyId == kNoBodyId) continue;
      // A tie with id 12 becomes a reference with id 12 on the construction body alone, made
      // before the tie is deleted.
      KYMUtils::MakeCref(version, {construction.GetFirstRegion()}, kCrefType, bodyId);
      KYMUtils::DeleteEntity(version, cref);
    }
  }
}

}  // namespace QOR
