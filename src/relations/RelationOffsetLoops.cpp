#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/ProfileModelUtils.h"

// Offsets between loops, edge by edge.

namespace VOVERAD019 {
namespace {

// Null for a reference that neither names a loop nor an edge of one.
Loop* GetLoop(const ReferenceBase* reference) {
  if (reference->IsLoopReference()) return dynamic_cast<Loop*>(reference->GetReferencedObject());
  const auto* const edge = dynamic_cast<const Reference*>(reference);
  return edge ? edge->GetOwningLoop() : nullptr;
}

// A circle that turns the other way round than the drawing's plane: inside, it has its right side.
bool IsTurnedCircle(InteractionBase& interaction, int edge) {
  Profile* drawing = nullptr;
  GeometryDefinition circle;
  if (BXUtils().EntityGetGeometryDefinition(edge, circle) != EntityClass::Circle ||
      !interaction.IsProfileEntity(edge, &drawing)) {
    return false;
  }
  Vec position;
  Dir normal, xDirection;
  drawing->GetPlaneDefinition(position, normal, xDirection);
  return DotProduct(circle.axis, normal) < 0;
}

}  // namespace

bool Relation::IsLoopOffsetRelation(std::vector<Loop*>* loops) const {
  if (fields_.type != QOR::RelationTypeOffset) return false;
  std::vector<Loop*> found;
  for (const ReferenceBase* const reference : fields_.references) {
    Loop* const loop = GetLoop(reference);
    if (!loop) return false;
    if (std::ranges::find(found, loop) == found.end()) found.push_back(loop);
  }
  if (loops) *loops = found;
  return true;
}

// A row for each place in the loops, with the edge of every loop. Loops that are not as long have none.
std::vector<std::vector<Reference*>> Relation::CollectOffsetLoopEdgeMapping(std::vector<bool>& senses) const {
  const auto senseOf = [this](const ReferenceBase* reference) {
    return GetReferenceHalfSpace(reference) != QOR::ReferenceHalfSpaceTypeNegative;
  };
  const bool isByLoops = GetReference(0) && GetReference(0)->IsLoopReference();
  std::vector<std::vector<Reference*>> rows = fields_.details->offsetLoopEdges;
  for (std::size_t i = 0; fields_.details->offsetLoopEdges.empty() && i < fields_.references.size(); ++i) {
    const Loop* const loop = fields_.references[i]->IsLoopReference() ? GetLoop(fields_.references[i]) : nullptr;
    const std::vector<Reference*> edges = loop ? loop->GetNonCapEdges() : std::vector<Reference*>();
    if (i == 0) rows.resize(edges.size());
    if (edges.empty() || edges.size() != rows.size()) {
      rows.clear();
      break;
    }
    for (std::size_t place = 0; place < edges.size(); ++place) rows[place].push_back(edges[place]);
  }
  senses.clear();
  for (const std::vector<Reference*>& row : rows) senses.push_back(senseOf(isByLoops ? GetReference(0) : row.front()));
  return rows;
}

void Relation::FindSideOfLoops() {
  if (fields_.references.empty() || !IsLoopOffsetRelation()) return;
  NotifyModified();
  Measure();
  const auto holds = [this] {
    bool isSatisfied = false;
    return fields_.value >= 0 && IsSatisfied(isSatisfied) && isSatisfied;
  };
  if (holds()) return;
  const ByReference<QOR::ReferenceHalfSpaceType> told = fields_.details->halfSpaces;
  const auto turnOver = [this](ReferenceBase* reference) {
    const bool isTurned = GetReferenceHalfSpace(reference) == QOR::ReferenceHalfSpaceTypeNegative;
    SetReferenceHalfSpace(
        reference, isTurned ? QOR::ReferenceHalfSpaceTypeNotSpecified : QOR::ReferenceHalfSpaceTypeNegative, false);
  };
  if (GetReference(0)->IsLoopReference()) {
    turnOver(GetReference(0));
  } else {
    for (const std::vector<Reference*>& row : fields_.details->offsetLoopEdges) turnOver(row.front());
  }
  Measure();
  if (holds()) return;
  fields_.details.Edit().halfSpaces = told;
  Measure();
}

// The first loop with each of the others. The senses tell on which side of either edge the other one lies.
std::vector<Relation::EdgePair> Relation::GetAllOffsetLoopEdgePairs(std::vector<EdgeSenses>* senses) const {
  if (senses) senses->clear();
  std::vector<Loop*> loops;
  if (!IsLoopOffsetRelation(&loops)) return {};
  std::vector<bool> rowSenses;
  const std::vector<std::vector<Reference*>> rows = CollectOffsetLoopEdgeMapping(rowSenses);

  std::set<int> forward;  // edges that run with their loop; of circles, those that go around what lies to its left
  for (const Loop* const loop : loops) {
    if (!senses) break;
    for (const LoopTopology::Edge& edge :
         BaseOf(GetInteraction())->GetProfileModelUtils().ComputeLoopTopology(*loop).edges) {
      if (edge.sense != IsTurnedCircle(*BaseOf(GetInteraction()), edge.edge)) forward.insert(edge.edge);
    }
  }
  const auto isForward = [&forward](const Reference* edge) { return forward.contains(edge->GetEntityTag()); };

  std::vector<EdgePair> pairs;
  for (std::size_t i = 0; i < rows.size(); ++i) {
    const std::vector<Reference*>& row = rows[i];
    for (std::size_t other = 1; other < std::min<std::size_t>(row.size(), 3); ++other) {
      pairs.emplace_back(row[0], row[other]);
      // A third loop lies on the other side of the first one.
      const bool isOtherSide = (other == 2) == rowSenses[i];
      if (senses) senses->emplace_back(isForward(row[0]) != isOtherSide, isForward(row[other]) == isOtherSide);
    }
  }
  return pairs;
}

// Two lines tell the distance best, then two arcs; edges without a length tell nothing.
Relation::EdgePair Relation::GetBestOffsetLoopEdgePairForDistanceBond(EdgeSenses* senses) const {
  BXUtils bx;
  std::vector<EdgeSenses> allSenses;
  const std::vector<EdgePair> pairs = GetAllOffsetLoopEdgePairs(&allSenses);
  const auto rankOf = [&bx](const EdgePair& pair) {
    if (bx.EdgeGetZeroLengthPoint(pair.first->GetEntityTag()) ||
        bx.EdgeGetZeroLengthPoint(pair.second->GetEntityTag())) {
      return 0;
    }
    const EntityClass geometry = bx.EntityGetGeometryClass(pair.first->GetEntityTag());
    return geometry == EntityClass::Line ? 3 : geometry == EntityClass::Circle ? 2 : 1;
  };
  const auto best = std::ranges::max_element(pairs, {}, rankOf);
  if (best == pairs.end() || rankOf(*best) == 0) return {};
  if (senses) *senses = allSenses[best - pairs.begin()];
  return *best;
}

}  // namespace VOVERAD019
