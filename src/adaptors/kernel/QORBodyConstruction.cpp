#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "host/Result.h"

// A main body and the construction bodies that the toolkit keeps with it.
namespace VOVERAD019 {

namespace {

// Whether the toolkit succeeded. What went wrong goes into the result, where one is wanted.
bool Succeeded(int toolkitError, QOR::ResultType* result) {
  if (toolkitError && result) *result = ConvertKYMErrorToResult(toolkitError);
  return toolkitError == 0;
}

using ListQuestion = int (*)(int, int*, int**);

int Ask(ListQuestion question, KernelTag body, KernelTags* list) {
  if (!list) return AskCount(question, body);
  const KernelTags own = AskList(question, body);
  Append(*list, own);
  return Count(own);
}

int Gather(ListQuestion question, const QORBody& body, QOR::Version version, KernelTags* list, bool ownOnly) {
  int count = Ask(question, body.tag(), list);
  if (ownOnly) return count;
  std::vector<QORBody> constructions;
  body.GetConstructionBodies(version, &constructions);
  for (const QORBody& construction : constructions) count += Ask(question, construction.tag(), list);
  return count;
}

}  // namespace

// The relation between them.

bool QORBody::IsConstructionBody(QOR::Version version, QOR::ResultType* result) const {
  bool isConstruction = false;
  KernelTag mainBody = 0;
  return IsBody() && Succeeded(KYMUtils::BodyIsConstruction(version, tag_, isConstruction, mainBody), result) &&
         isConstruction;
}

int QORBody::GetConstructionBodies(QOR::Version version, std::vector<QORBody>* bodies, bool flag,
                                   QOR::ResultType* result) const {
  if (IsConstructionBody(version, result)) return 0;
  KernelTags constructions;
  if (!Succeeded(KYMUtils::BodyAskConstruction(version, tag_, flag, constructions), result)) return 0;
  if (bodies) std::ranges::transform(constructions, std::back_inserter(*bodies), FromTag);
  return Count(constructions);
}

QORBody QORBody::GetMainBody(QOR::Version version, MainBodyCache* cache, QOR::ResultType* result) const {
  if (!IsBody()) return *this;
  if (cache) {
    const auto known = cache->find(*this);
    if (known != cache->end()) return known->second;
  }
  bool isConstruction = false;
  KernelTag mainBody = 0;
  QORBody answer = *this;
  if (Succeeded(KYMUtils::BodyIsConstruction(version, tag_, isConstruction, mainBody), result) && isConstruction) {
    answer = QORBody(mainBody);
  }
  if (cache) cache->emplace(*this, answer);
  return answer;
}

QORBody QORBody::GetMainBodyOfEntity(QOR::Version version, KernelTag entity, MainBodyCache* cache,
                                     QOR::ResultType* result) {
  const QORBody owner = QORBodyOfEntity(entity);
  return owner.IsNotNull() ? owner.GetMainBody(version, cache, result) : owner;
}

void QORBody::AddConstructionBody(QOR::Version version, const QORBody& construction, QOR::ResultType* result) const {
  Succeeded(KYMUtils::BodyAddConstruction(version, tag_, construction.tag_), result);
}

void QORBody::DetachConstruction(bool keepRelations, QOR::ResultType* result) const {
  Succeeded(KYMUtils::BodyDetachConstr(tag_, keepRelations), result);
}

void QORBody::ContractConstruction(QOR::Version version, QOR::ResultType* result) const {
  Succeeded(KYMUtils::BodyContractConstr(version, tag_), result);
}

int QORBody::GetSessionMainBodies(QOR::Version version, std::vector<QORBody>& bodies) {
  KernelArray<int> parts;
  BX_SESSION_ask_parts(&parts.count, &parts.array);
  int count = 0;
  for (const KernelTag part : parts) {
    if (QORBody(part).IsConstructionBody(version)) continue;
    bodies.push_back(QORBody(part));
    ++count;
  }
  return count;
}

// Both together.

int QORBody::GetFaces(QOR::Version version, KernelTags* faces, bool ownOnly) const {
  return Gather(BX_BODY_ask_faces, *this, version, faces, ownOnly);
}

int QORBody::GetEdges(QOR::Version version, KernelTags* edges, bool ownOnly) const {
  return Gather(BX_BODY_ask_edges, *this, version, edges, ownOnly);
}

int QORBody::GetVertices(QOR::Version version, KernelTags* vertices, bool ownOnly) const {
  return Gather(BX_BODY_ask_vertices, *this, version, vertices, ownOnly);
}

int QORBody::GetRegions(QOR::Version version, KernelTags* regions) const {
  return Gather(BX_BODY_ask_regions, *this, version, regions, false);
}

int QORBody::GetShells(QOR::Version version, KernelTags* shells) const {
  return Gather(BX_BODY_ask_shells, *this, version, shells, false);
}

int QORBody::GetFaceSet(QOR::Version version, KernelTagSet& faces) const {
  if (!IsValid()) return 0;
  KernelTags list;
  const int count = GetFaces(version, &list);
  faces.insert(list.begin(), list.end());
  return count;
}

int QORBody::GetEdgeSet(QOR::Version version, KernelTagSet& edges) const {
  KernelTags list;
  const int count = GetEdges(version, &list);
  edges.insert(list.begin(), list.end());
  return count;
}

int QORBody::GetAllAttribs(QOR::Version version, KernelTag attdef, KernelTags& attribs) const {
  attribs = AskList(BX_PART_ask_all_attribs, tag_, attdef);
  std::vector<QORBody> constructions;
  GetConstructionBodies(version, &constructions);
  for (const QORBody& construction : constructions) {
    Append(attribs, AskList(BX_PART_ask_all_attribs, construction.tag_, attdef));
  }
  return Count(attribs);
}

int QORBody::GetAttribsByDefinition(QOR::Version version, bool ownOnly, KernelTags& attribs) const {
  attribs.clear();
  std::vector<QORBody> bodies = {*this};
  if (!ownOnly) GetConstructionBodies(version, &bodies);
  KernelTagSet done;
  for (const QORBody& body : bodies) {
    for (const KernelTag attdef : AskList(BX_PART_ask_all_attdefs, body.tag_)) {
      if (!done.insert(attdef).second) continue;
      for (const QORBody& carrier : bodies) Append(attribs, AskList(BX_PART_ask_all_attribs, carrier.tag_, attdef));
    }
  }
  return Count(attribs);
}

void QORBody::GetCurves(QOR::Version version, KernelTags& geometries) const {
  BXUtils bx;
  bx.PartGetCurves(tag_, geometries);
  std::vector<QORBody> constructions;
  GetConstructionBodies(version, &constructions);
  for (const QORBody& construction : constructions) {
    KernelTags more;
    bx.PartGetCurves(construction.tag_, more);
    Append(geometries, more);
  }
}

int QORBody::GetTolerantVertices(QOR::Version version, KernelTags* vertices) const {
  BXUtils bx;
  KernelTags tolerant;
  GetVertices(version, &tolerant);
  std::erase_if(tolerant, [&](KernelTag vertex) { return !bx.VertexIsTolerant(vertex); });
  if (vertices) Append(*vertices, tolerant);
  return Count(tolerant);
}

int QORBody::GetCylindricalEntities(QOR::Version version, KernelTags& entities) const {
  BXUtils bx;
  KernelTags found;
  KernelTags free;
  GetFaces(version, &found);
  GetCurves(version, free);
  Append(found, free);
  std::erase_if(found, [&](KernelTag entity) { return bx.EntityGetGeometryClass(entity) != EntityClass::Cylinder; });
  Append(entities, found);
  return Count(found);
}

}  // namespace VOVERAD019
