/*
 * Tells main bodies from the construction bodies that the toolkit keeps with them, and gathers
 * faces, edges, curves and attributes over both. The gathering rests on GetConstructionBodies,
 * which gives an empty list for a construction body, so such a body answers with its own items
 * alone. A body's own items come first, then those of its construction bodies. Toolkit errors are
 * turned into results by Succeeded; a caller who passes no result sees just the fallback, such as
 * false, an empty list or the body itself.
 */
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
  // The result is written on failure alone, so a caller who wants to read success from it has to
  // set it beforehand.
  if (toolkitError && result) *result = ConvertKYMErrorToResult(toolkitError);
  return toolkitError == 0;
}

using ListQuestion = int (*)(int, int*, int**);

// The lists are joined as they come, without a search for duplicates. With ownOnly the toolkit is
// not asked for construction bodies at all.
KernelTags Gather(ListQuestion question, const QORBody& body, QOR::Version version, bool ownOnly = false) {
  KernelTags all = AskList(question, body.tag());
  if (ownOnly) return all;
  for (const QORBody& construction : body.GetConstructionBodies(version)) {
    Append(all, AskList(question, construction.tag()));
  }
  return all;
}

}  // namespace

// The relation between them.

bool QORBody::IsConstructionBody(QOR::Version version, QOR::ResultType* result) const {
  bool isConstruction = false;
  KernelTag mainBody = 0;
  // The order matters: the toolkit is asked only about a tag that is a body, and isConstruction is
  // read only after the question succeeded. A failed question therefore gives false, just as a
  // main body does, and only the result tells the two apart.
  return IsBody() && Succeeded(KYMUtils::BodyIsConstruction(version, tag_, isConstruction, mainBody), result) &&
         isConstruction;
}

std::vector<QORBody> QORBody::GetConstructionBodies(QOR::Version version, bool flag, QOR::ResultType* result) const {
  KernelTags constructions;
  // A construction body has none of its own to list, so the second question is skipped for it. An
  // empty list can thus mean a construction body, a failed question or a main body without any.
  if (IsConstructionBody(version, result) ||
      !Succeeded(KYMUtils::BodyAskConstruction(version, tag_, flag, constructions), result)) {
    return {};
  }
  std::vector<QORBody> bodies;
  std::ranges::transform(constructions, std::back_inserter(bodies), FromTag);
  return bodies;
}

QORBody QORBody::GetMainBody(QOR::Version version, MainBodyCache* cache, QOR::ResultType* result) const {
  if (cache) {
    // A cached answer is returned before the toolkit or even IsBody is asked, so the cache must
    // not outlive a change of the relation between the bodies in it.
    const auto known = cache->find(*this);
    if (known != cache->end()) return known->second;
  }
  if (!IsBody()) return *this;
  bool isConstruction = false;
  KernelTag mainBody = 0;
  QORBody answer = *this;
  // A failure returns the body itself but leaves the cache alone, so that the next call asks again
  // instead of repeating a mere fallback.
  if (!Succeeded(KYMUtils::BodyIsConstruction(version, tag_, isConstruction, mainBody), result)) return answer;
  if (isConstruction) answer = QORBody(mainBody);
  // A main body is stored too, as its own answer, which spares the question the next time.
  if (cache) cache->emplace(*this, answer);
  return answer;
}

QORBody QORBody::GetMainBodyOfEntity(QOR::Version version, KernelTag entity, MainBodyCache* cache,
                                     QOR::ResultType* result) {
  const QORBody owner = QORBodyOfEntity(entity);
  // An entity without a body gives the null body back, with neither the cache nor the result
  // touched.
  return owner.IsNotNull() ? owner.GetMainBody(version, cache, result) : owner;
}

// This body is the main one and the argument becomes its construction body. Whether it worked
// shows only in the result, since the answer of Succeeded is dropped here and in the two methods
// below.
void QORBody::AddConstructionBody(QOR::Version version, const QORBody& construction, QOR::ResultType* result) const {
  Succeeded(KYMUtils::BodyAddConstruction(version, tag_, construction.tag_), result);
}

void QORBody::DetachConstruction(bool keepRelations, QOR::ResultType* result) const {
  Succeeded(KYMUtils::BodyDetachConstr(tag_, keepRelations), result);
}

void QORBody::ContractConstruction(QOR::Version version, QOR::ResultType* result) const {
  Succeeded(KYMUtils::BodyContractConstr(version, tag_), result);
}

std::vector<QORBody> QORBody::GetSessionMainBodies(QOR::Version version) {
  KernelArray<int> parts;
  BX_SESSION_ask_parts(&parts.count, &parts.array);
  std::vector<QORBody> bodies;
  for (const KernelTag part : parts) {
    // A part is left out only when the toolkit confirms that it is a construction body; one for
    // which the question fails stays in the list.
    if (!QORBody(part).IsConstructionBody(version)) bodies.push_back(QORBody(part));
  }
  return bodies;
}

// Both together.

KernelTags QORBody::GetFaces(QOR::Version version, bool ownOnly) const {
  return Gather(BX_BODY_ask_faces, *this, version, ownOnly);
}

KernelTags QORBody::GetEdges(QOR::Version version, bool ownOnly) const {
  return Gather(BX_BODY_ask_edges, *this, version, ownOnly);
}

KernelTags QORBody::GetVertices(QOR::Version version, bool ownOnly) const {
  return Gather(BX_BODY_ask_vertices, *this, version, ownOnly);
}

KernelTags QORBody::GetRegions(QOR::Version version) const { return Gather(BX_BODY_ask_regions, *this, version); }

KernelTags QORBody::GetShells(QOR::Version version) const { return Gather(BX_BODY_ask_shells, *this, version); }

KernelTagSet QORBody::GetFaceSet(QOR::Version version) const {
  if (!IsValid()) return {};
  const KernelTags faces = GetFaces(version);
  return {faces.begin(), faces.end()};
}

KernelTagSet QORBody::GetEdgeSet(QOR::Version version) const {
  const KernelTags edges = GetEdges(version);
  return {edges.begin(), edges.end()};
}

// Takes the attributes of the one definition attdef, from this body first and then from its
// construction bodies.
KernelTags QORBody::GetAllAttribs(QOR::Version version, KernelTag attdef) const {
  KernelTags attribs = GetOwnAttribs(attdef);
  for (const QORBody& construction : GetConstructionBodies(version)) {
    Append(attribs, construction.GetOwnAttribs(attdef));
  }
  return attribs;
}

KernelTags QORBody::GetAttribsByDefinition(QOR::Version version, bool ownOnly) const {
  std::vector<QORBody> bodies;
  if (!ownOnly) bodies = GetConstructionBodies(version);
  // This body goes to the front so that its definitions are met first and lead the list.
  bodies.insert(bodies.begin(), *this);
  KernelTags attribs;
  KernelTagSet done;
  for (const QORBody& body : bodies) {
    for (const KernelTag attdef : AskList(BX_PART_ask_all_attdefs, body.tag_)) {
      // A definition found on several bodies is collected once, from all of them together. If this
      // body has the definitions 1 and 2 and its construction body 2 and 3, the list holds those
      // of 1, then those of 2 from both bodies, then those of 3; without this check those of 2
      // would come twice.
      if (!done.insert(attdef).second) continue;
      for (const QORBody& carrier : bodies) Append(attribs, carrier.GetOwnAttribs(attdef));
    }
  }
  return attribs;
}

KernelTags QORBody::GetCurves(QOR::Version version) const {
  BXUtils bx;
  KernelTags geometries = bx.PartGetCurves(tag_);
  for (const QORBody& construction : GetConstructionBodies(version)) {
    Append(geometries, bx.PartGetCurves(construction.tag_));
  }
  return geometries;
}

KernelTags QORBody::GetCylindricalEntities(QOR::Version version) const {
  BXUtils bx;
  KernelTags found = GetFaces(version);
  Append(found, GetCurves(version));
  // Faces and curves stand in one list here and are judged alike by the class of their geometry,
  // so the caller gets both kinds mixed, faces first.
  std::erase_if(found, [&](KernelTag entity) { return bx.EntityGetGeometryClass(entity) != EntityClass::Cylinder; });
  return found;
}

KernelTags QORBody::GetTolerantVertices(QOR::Version version) const {
  KernelTags vertices = GetVertices(version);
  std::erase_if(vertices, [](KernelTag vertex) { return !BXUtils().VertexIsTolerant(vertex); });
  return vertices;
}

}  // namespace VOVERAD019
