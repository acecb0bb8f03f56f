/*
 * Keeps what a configure has found as a list of records and answers, for one record, whether the
 * solver knows it and has configured it. AddData appends a record and notes its position in
 * look-up maps chosen by its type; the Contains methods go through these maps back to the record.
 * The status questions build on each other: IsConfigured first asks IsEffectivelyInSolver, and
 * only then puts the question to the solver in the form that suits the type.
 */
#include "configure/ConfigureFoundData.h"

#include <algorithm>

#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/CoplaxisPlane.h"
#include "relations/Dimension.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"

namespace VOVERAD019 {
namespace {

using Type = ConfigureFoundDataType;

// Null when the record has no object or one of another class.
template <class T>
const T* ObjectAs(const ConfigureFoundData& data) {
  return dynamic_cast<const T*>(data.object);
}

// By a node of its own or by that of a group.
bool IsInSolver(Solver& solver, const std::vector<int>& faces) {
  return std::ranges::any_of(faces, [&solver](int face) {
    return solver.FindGeometry({face}, true) || solver.GetEntityGroups().contains({face});
  });
}

// A plane counts through the relations of its reference: one of them with bonds in the solver is
// enough. No plane or no reference gives false.
bool HasBonds(const Solver& solver, const CoplaxisPlane* plane) {
  const Reference* const reference = plane ? plane->GetPlaneReference() : nullptr;
  return reference && std::ranges::any_of(reference->GetRelations(), [&solver](const Relation* relation) {
           const SolverRelation* const found = solver.GetSolverRelation(relation);
           return found && !found->GetBonds().empty();
         });
}

}  // namespace

bool ConfigureFoundData::IsEffectivelyInSolver(Solver& solver) const {
  switch (type) {
    case Type::ProceduralFeature:
    case Type::Relation:
    case Type::VirtualVertex:
    case Type::Reblend:
    case Type::RPFUnder:
    case Type::EquivalenceClass:
    case Type::ScaledEdgeOrVertex:
    case Type::Dimension:
      // These types rely on the flag in the record; the types below are looked up in the solver
      // itself.
      return isAddedToSolver;
    case Type::Shell:
    case Type::Offset:
      // One known face on either side is enough.
      return IsInSolver(solver, offset.side1Faces) || IsInSolver(solver, offset.side2Faces);
    case Type::CoplaxisPlane:
      return HasBonds(solver, ObjectAs<VOVERAD019::CoplaxisPlane>(*this));
    case Type::ChamferChain:
      return std::ranges::any_of(chamferChain, [&solver](const ChamferDataUnit& chamfer) {
        return IsInSolver(solver, chamfer.GetFlatUnders());
      });
    default:
      return false;
  }
}

// The return value tells whether there is an answer, and isConfigured holds that answer. A record
// that is not in the solver returns true with isConfigured false.
bool ConfigureFoundData::IsConfigured(Solver& solver, bool& isConfigured) const {
  isConfigured = false;
  if (!IsEffectivelyInSolver(solver)) return true;
  switch (type) {
    case Type::ProceduralFeature:
      return solver.IsFeatureConfigured(entity, isConfigured, entitiesUsedInFeatureCallback);
    case Type::Relation:
      return solver.IsConfigured(ObjectAs<VOVERAD019::Relation>(*this), isConfigured);
    case Type::Shell:
    case Type::Offset:
      return solver.IsConfigured(offset, isConfigured);
    case Type::VirtualVertex:
      return solver.IsConfigured(ObjectAs<VOVERAD019::VirtualVertex>(*this), isConfigured);
    case Type::Reblend:
      return solver.IsConfigured(RefDefPair{reblend.blendFace}, isConfigured);
    case Type::EquivalenceClass:
      return solver.IsConfigured(ObjectAs<VOVERAD019::EquivalenceClass>(*this), isConfigured);
    case Type::ChamferChain:
      return solver.IsConfigured(chamferChain, isConfigured);
    case Type::Dimension:
      return solver.IsConfigured(ObjectAs<VOVERAD019::Dimension>(*this), isConfigured);
    // RPFUnder, ScaledEdgeOrVertex and CoplaxisPlane come here when they are in the solver: there
    // is no question to put for them. The other types without a case have already left above.
    default:
      return false;
  }
}

// The place is the size before the append, so the third record gets place 2. If it is a pure
// offset with sides {5} and {9}, both offsets_[5] and offsets_[9] gain a 2.
int ConfigureFoundDataArray::AddData(const ConfigureFoundData& data) {
  const int place = static_cast<int>(data_.size());
  data_.push_back(data);
  switch (data.type) {
    case Type::Shell:
    case Type::Offset:
      // An offset that is not pure is still stored, but ContainsFaceInOffsetData will not find it.
      if (!data.isPure) break;
      for (const int face : data.offset.side1Faces) offsets_[face].push_back(place);
      for (const int face : data.offset.side2Faces) offsets_[face].push_back(place);
      break;
    case Type::CoincidentControl:
      for (const int face : data.entities) coincidentControls_[face] = place;
      break;
    case Type::CoincidentFeatureUnders:
      for (const int under : data.entities) coincidentFeatureUnders_[under] = place;
      break;
    case Type::Reblend:
      reblends_[data.reblend.blendFace] = place;
      break;
    case Type::ChamferChain:
      for (const ChamferDataUnit& chamfer : data.chamferChain) chamfers_[chamfer.chamferEntity] = place;
      break;
    case Type::Relation:
    case Type::VirtualVertex:
    case Type::EquivalenceClass:
    case Type::CoplaxisPlane:
      // Four types share this map by the tag of the object, so a later record of the same object
      // replaces the earlier place. Records for a head reference only stay out and do not displace
      // the full one.
      if (!data.isHeadReferenceOnly && data.object) objects_[data.object->GetTag()] = place;
      break;
    default:
      break;
  }
  return place;
}

// The pointer outlasts further calls of AddData, because appending to a deque moves no element.
// The maps hold positions, so erasing or reordering through GetRecords would make them lead to
// wrong records.
ConfigureFoundData* ConfigureFoundDataArray::Find(const Places& places, int key) {
  const auto found = places.find(key);
  return found == places.end() ? nullptr : &data_[found->second];
}

std::vector<ConfigureFoundData*> ConfigureFoundDataArray::ContainsFaceInOffsetData(int face) {
  std::vector<ConfigureFoundData*> found;
  if (const auto places = offsets_.find(face); places != offsets_.end()) {
    for (const int place : places->second) found.push_back(&data_[place]);
  }
  return found;
}

// Equal pairs are counted: {A, A, B} less {A} leaves {A, B}. The result is sorted, except when
// either list is empty and the pairs come back in the order given.
std::vector<RefDefPair> SubtractRefDefPairs(std::vector<RefDefPair> pairs, std::vector<RefDefPair> others) {
  if (pairs.empty() || others.empty()) return pairs;
  // The set difference needs both lists sorted by the same ordering that it is given itself.
  std::ranges::sort(pairs, RefDefPairLessThan());
  std::ranges::sort(others, RefDefPairLessThan());
  std::vector<RefDefPair> left;
  std::ranges::set_difference(pairs, others, std::back_inserter(left), RefDefPairLessThan());
  return left;
}

}  // namespace VOVERAD019
