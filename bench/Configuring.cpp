/*
 * Holds the steps that several subjects share: choosing what the host looks for, getting a body of
 * some size, selecting a face, and measuring how long a drag takes to configure. A caller sets the
 * find options and the selection first and calls TimeConfiguringDrag last, as this only adds the
 * direction of the drag and then repeats the configuring.
 */
#include "Configuring.h"

#include <cstdlib>
#include <map>
#include <utility>

#include "Bench.h"
#include "host/Operations.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Operation.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "kernel/bx.h"

namespace bench {

// Changes only the given types for the given surface and writes all the others back as they were
// read, so that several calls add up.
void LookFor(QOR::InteractionHandle& part, QOR::GeometricFindGeometryType surface,
             std::initializer_list<QOR::GeometricFindRelationshipType> types) {
  part.Call(QOR::slot::SetGeometricFindAlgorithm, QOR::GeometricFindAlgorithmEquivalenceClassBased);
  QOR::GeometricFindData levels;
  part.Call(QOR::slot::GetGeometricFindData, levels);
  for (const auto type : types) levels.SetFindLevel(type, surface, QOR::GeometricFindLevelAll);
  part.Call(QOR::slot::SetGeometricFindData, levels);
}

void LookForAllRelationships(QOR::InteractionHandle& part) {
  part.Call(QOR::slot::SetGeometricFindAlgorithm, QOR::GeometricFindAlgorithmEquivalenceClassBased);
  QOR::GeometricFindData data;
  part.Call(QOR::slot::GetGeometricFindData, data);
  // Stops before the offsets, which relies on their enumerator coming after the types that are
  // wanted.
  for (int type = 0; type < QOR::GeometricFindRelationshipTypeOffset; ++type) {
    for (QOR::GeometricFindLevel& level : data.levels[type]) {
      if (level != QOR::GeometricFindLevelNotSupported) level = QOR::GeometricFindLevelAll;
    }
  }
  part.Call(QOR::slot::SetGeometricFindData, data);
}

void LookForAllRelationsWithEdges(QOR::InteractionHandle& part) {
  using namespace QOR;
  part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmRelationBased);
  for (int type = 0; type < FindRelationTypeMax; ++type) {
    for (int from = 0; from < FindGeometryTypeMax; ++from) {
      for (int to = 0; to < FindGeometryTypeMax; ++to) {
        const auto relation = FindRelationType(type);
        const auto first = FindGeometryType(from), second = FindGeometryType(to);
        // A negative answer marks a combination without such an option, which is left alone. Both
        // orders of two geometries are tried.
        if (part.Call(slot::GetRelationGeometryOption, relation, first, second) < 0) continue;
        part.Call(slot::SetRelationGeometryOption, relation, first, second, 1);
      }
    }
  }
}

int MakeOnce(int (*make)(int size), int size) {
  // Lives as long as the program. A new entry has null bytes, which tells that this function has
  // not yet been called for this size.
  static std::map<std::pair<int (*)(int), int>, BX_MEMORY_block_s> files;
  BX_MEMORY_block_s& file = files[{make, size}];
  if (!file.bytes) {
    const int made = make(size);
    BX_PART_transmit_b(1, &made, nullptr, &file);
    BX_ENTITY_delete(1, &made);
  }
  int count = 0, *parts = nullptr;
  // The first caller, too, gets a received copy, as the made body has been deleted. Each call
  // gives a new body, so edits do not reach the next caller.
  if (BX_PART_receive_b(file, nullptr, &count, &parts) != 0) std::abort();
  const int body = parts[0];
  BX_MEMORY_free(parts);
  return body;
}

void SelectFace(QOR::InteractionHandle& part, int face) {
  part.Call(QOR::slot::AddSelectedReference, part.Call(QOR::slot::CreateReference, face, 0));
}

double TimeConfiguringDrag(QOR::InteractionHandle& part, const double (&way)[3], int runs) {
  const double place[] = {0, 0, 0};
  part.Call(QOR::slot::OperationSetDragLinear, place, way, place);
  return Seconds(
      [&part] {
        // Without this a run would start from what the one before had configured.
        part.Call(QOR::slot::OperationResetConfigure);
        if (!part.Call(QOR::slot::OperationConfigure)) std::abort();
      },
      runs);
}

}  // namespace bench
