/*
 * Makes, keeps and finds the helper geometries that stand for a part of an entity, such as its
 * centre, axis or plane. The path for making them first gets the entity's own geometry, then looks
 * in constructionGeometries_ under the pair and the subtype, and builds a construction only on a
 * miss. The solver keeps the constructions in madeConstructionGeometries_, while the map holds
 * plain pointers with the main geometry in front. The const finders at the end only read that map,
 * so they give null until something has asked for the geometry to be made.
 */
#include <algorithm>

#include "interaction/base/ReferenceBase.h"
#include "solver/GeometrySubtypeConstruction.h"
#include "solver/Solver.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {
namespace {

// Other geometries stand for themselves.
bool HasSubtype(DimSysGType type, GeometrySubtype subtype) {
  switch (subtype) {
    case GeometrySubtype::Whole:
      return false;
    case GeometrySubtype::Centre:
    case GeometrySubtype::Axis:
      return type == DimSysGTypeCircle || type == DimSysGTypeCylinder || type == DimSysGTypeSphere ||
             type == DimSysGTypeTorus || type == DimSysGTypeCone || type == DimSysGTypeEllipse;
    case GeometrySubtype::Plane:
      return type == DimSysGTypeCircle || type == DimSysGTypeTorus;
  }
  // Reached only by a value that is none of the enumerators.
  return false;
}

}  // namespace

bool Solver::MakeConstructionGeometryBasedonGeometrySubtype(GeometryBase* geometry, GeometrySubtype subtype,
                                                            GeometryBase*& main, std::vector<GeometryBase*>& others) {
  DimSysGType type{};
  // Where there is nothing to construct the answer is true, and main and others stay as they came.
  // A Plane asked of a sphere ends here: main is still null, which
  // GetOrMakeSubtypeConstructionGeometries turns into false.
  if (subtype == GeometrySubtype::Whole || !geometry->GetGType(type) || !HasSubtype(type, subtype)) return true;
  auto construction = GeometrySubtypeConstruction::Create(*this, geometry, subtype);
  if (!construction) return false;
  main = construction->GetMainGeometry();
  others = construction->GetExtraGeometries();
  // The geometries are read before this line, because the pointer is empty once it is moved.
  madeConstructionGeometries_.push_back(std::move(construction));
  return true;
}

bool Solver::GetOrMakeSubtypeConstructionGeometries(GeometrySubtype subtype, const RefDefPair& pair, Geometry*& entity,
                                                    GeometryBase*& main, std::vector<GeometryBase*>& others) {
  main = nullptr;
  others.clear();
  // The entity is handed out even if the construction fails later, so a caller may use it after a
  // result of false.
  entity = GetOrMakeGeometry(pair, true, false);
  if (!entity) return false;
  entity->AddToQuaSen();

  const RefDefGeomSubtypePairLessThan::Key key{pair, static_cast<int>(subtype)};
  if (const auto known = constructionGeometries_.find(key); known != constructionGeometries_.end()) {
    for (GeometryBase* const geometry : known->second) geometry->AddToQuaSen();
    // The front exists because an entry is written only with a main geometry, and main goes in
    // first.
    main = known->second.front();
    others.assign(known->second.begin() + 1, known->second.end());
    return true;
  }
  if (!MakeConstructionGeometryBasedonGeometrySubtype(entity, subtype, main, others) || !main) return false;
  // The entry is made only after success. A failure leaves no trace in the map, and the next call
  // tries again.
  std::vector<GeometryBase*>& made = constructionGeometries_[key];
  made = {main};
  made.insert(made.end(), others.begin(), others.end());
  return true;
}

bool Solver::GetOrMakeConstructionGeometry(GeometrySubtype subtype, const RefDefPair& pair,
                                           std::vector<GeometryBase*>& geometries) {
  Geometry* entity = nullptr;
  GeometryBase* main = nullptr;
  std::vector<GeometryBase*> others;
  const bool isMade = GetOrMakeSubtypeConstructionGeometries(subtype, pair, entity, main, others);
  // Cleared after the call and filled from what came back: main first, then the others. On failure
  // the list is empty or holds what was made so far.
  geometries.clear();
  if (main) geometries.push_back(main);
  geometries.insert(geometries.end(), others.begin(), others.end());
  return isMade;
}

GeometryBase* Solver::FindConstructionGeometry(const RefDefPair& pair, GeometrySubtype subtype) const {
  const auto known = constructionGeometries_.find({pair, static_cast<int>(subtype)});
  return known == constructionGeometries_.end() ? nullptr : known->second.front();
}

GeometryBase* Solver::GetConstructionGeometry(const RefDefPair& pair, GeometrySubtype subtype) const {
  return FindConstructionGeometry(pair, subtype);
}

GeometryBase* Solver::GetConstructionGeometryForReference(ReferenceBase* reference, GeometrySubtype subtype) const {
  // A loop reference gets null without a lookup.
  return reference->IsLoopReference() ? nullptr : FindConstructionGeometry(reference->GetRefDefPair(), subtype);
}

}  // namespace VOVERAD019
