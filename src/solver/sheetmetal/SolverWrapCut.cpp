/*
 * Rolls the plates of a wrap cut out from the base plate and copies what must keep its shape into
 * one behaviour set. SolverSheetmetal makes and keeps the cuts, and CreateSolverWrapCut hands one
 * out only after Build has succeeded. Build first computes the data of all bends, then makes a
 * link and a star for each child plate, and last flattens the cut faces. The order matters: stars
 * are looked up by parent, flattened faces need the stars, and the thickness face copies are taken
 * from the flattened faces.
 */
#include "solver/sheetmetal/SolverWrapCut.h"

#include "adaptors/kernel/BXUtils.h"
#include "common/Lists.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/Operation.h"
#include "relations/EquivalenceClass.h"
#include "sheetmetal/WrapCut.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/AddedNode.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/Plate.h"
#include "solver/sheetmetal/PlateStarLink.h"
#include "solver/sheetmetal/SinglePlateStar.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {

void SolverSheetmetal::AddWrapCut(WrapCut* wrapCut, const std::vector<int>& connectors, QOR::ResultType& result) {
  std::unique_ptr<SolverWrapCut>& known = wrapCuts_[wrapCut];
  // The old cut is kept and not destroyed, so pointers to it that were handed out earlier stay
  // valid while the list holds it.
  if (known) replacedWrapCuts_.push_back(std::move(known));
  // When creation fails the entry stays in the map with null, which is why GetSolverWrapCuts tests
  // each one.
  known = SolverWrapCut::CreateSolverWrapCut(*wrapCut, connectors, solver_, result);
}

std::vector<SolverWrapCut*> SolverSheetmetal::GetSolverWrapCuts() const {
  std::vector<SolverWrapCut*> cuts;
  for (const auto& [cut, solved] : wrapCuts_) {
    if (solved) cuts.push_back(solved.get());
  }
  return cuts;
}

SolverWrapCut* SolverSheetmetal::FindSolverWrapCut(const WrapCut* wrapCut) const {
  return FindOrNull(wrapCuts_, wrapCut);
}

// Just the first connector's axis is moved, and nothing changes unless there is both an axis and a
// rigid group to drag.
bool SolverSheetmetal::MoveWrapCutConnectorToDragSet(const WrapCut& wrapCut) const {
  std::vector<int> joints;
  wrapCut.GetConnectors(joints);
  const Connector* const connector = joints.empty() ? nullptr : FindConnector(joints.front());
  GeometryBase* const axis = connector ? connector->GetDefinedGeometry() : nullptr;
  const Operation* const operation = interaction_->GetOperation();
  const EntityGroup* const dragged = operation ? operation->GetRigidGroup() : nullptr;
  if (!axis || !dragged) return false;
  dragged->GetDragSet()->AddGeometry(axis);
  return true;
}

// The connector list is copied, but cut and solver are held by reference and must outlive this
// object.
SolverWrapCut::SolverWrapCut(const WrapCut& cut, const std::vector<int>& operationConnectors, Solver& solver)
    : solver_(solver), cut_(cut), operationConnectors_(operationConnectors.begin(), operationConnectors.end()) {}

// Defined here because the header only declares PlateStarLink and SinglePlateStar, and unique_ptr
// needs the whole types to delete them.
SolverWrapCut::~SolverWrapCut() = default;

std::unique_ptr<SolverWrapCut> SolverWrapCut::CreateSolverWrapCut(const WrapCut& cut,
                                                                  const std::vector<int>& operationConnectors,
                                                                  Solver& solver, QOR::ResultType& result) {
  // Overwrites any earlier code, so a caller that collects results must save its own first.
  result = QOR::ResultTypeSuccess;
  // The constructor is private, which puts it out of reach of make_unique.
  std::unique_ptr<SolverWrapCut> made(new SolverWrapCut(cut, operationConnectors, solver));
  made->Build(result);
  if (result) made.reset();
  return made;
}

// Bend by bend, away from the base plate. All bends are read before anything in the library names them.
void SolverWrapCut::Build(QOR::ResultType& result) {
  const std::vector<WrapCut::PlateLink> tree = cut_.GetPlatePlateConnectorTree();
  for (const auto& [parent, child, connector] : tree) {
    links_[child] = std::make_unique<PlateStarLink>(*this, parent, child);
    links_[child]->ComputeBendData(result);
    if (result) return;
  }
  std::vector<int> faces;
  cut_.GetCutFaces(faces);
  // Must exist before the axis plane and the bend axes are added, as AddToBehaviourSet uses it
  // without a test.
  behaviourSet_ = Set::Create(solver_.GetDimSys(), true, false);
  if (!tree.empty()) {
    // For a tree of 1 to 2 and 2 to 3, the base plate is 1, and links and stars are kept under 2
    // and 3. Without bends, the plate of the first cut face is the base.
    basePlate_ = tree.front().parent;
    AddBehaviourAxisPlane(tree.front().connector);
  } else if (!faces.empty()) {
    basePlate_ = GetPlateOfEntity(faces.front());
  }
  for (const auto& [parent, child, connector] : tree) {
    PlateStarLink& link = *links_[child];
    link.Build();
    // The parent's star is null for the base plate. For any other parent it must have been made
    // already, so the tree has to list a plate as child before it lists it as parent.
    stars_[child] = std::make_unique<SinglePlateStar>(link, GetSinglePlateStar(parent));
    AddBendAxisCopy(link);
  }
  for (const int face : faces) {
    // The geometry is looked up and not made, so it may be null. That leaves a null entry, which a
    // later call can fill.
    GetOrMakeGeometryForBXEntityInFlattenedSpace(face, solver_.FindGeometry(RefDefPair{face, nullptr}, false));
  }
  AddThicknessCutFaceCopies(faces);
}

GeometryBase* SolverWrapCut::AddToBehaviourSet(GeometryBase& geometry) {
  GeometryBase* const copy = solver_.ConstructGeometryCopy(&geometry, nullptr);
  if (copy) behaviourSet_->AddGeometry(copy);
  return copy;
}

// The set moves with the base plate.
void SolverWrapCut::AddBehaviourAxisPlane(int connector) {
  const Plate* const plate = solver_.Sheetmetal().FindPlate(basePlate_);
  GeometryBase* const plane = plate ? plate->GetAxisPlane(connector) : nullptr;
  if (!plane) return;
  axisPlaneCopy_ = AddToBehaviourSet(*plane);
  TypedBond::Add(DimSysDTypeCoincident, {plane, axisPlaneCopy_});
}

void SolverWrapCut::AddBendAxisCopy(const PlateStarLink& link) {
  GLine* const axis = link.GetFlattenedBendAxis();
  bendAxes_.try_emplace(link.GetConnectorTag(), axis, AddToBehaviourSet(*axis));
}

void SolverWrapCut::AddThicknessCutFaceCopies(const std::vector<int>& faces) {
  Interaction& interaction = *solver_.GetInteraction();
  for (const int face : faces) {
    const EntityClass surface = BXUtils().EntityGetGeometryClass(face);
    const bool isSupported = surface == EntityClass::Plane || surface == EntityClass::Cylinder;
    GeometryBase* const flat = flattened_[face];
    // Needs a flattened thickness face that is a plane or a cylinder. The last test keeps a face
    // that is listed twice from getting a second copy.
    if (!flat || !isSupported || !interaction.Model()->FaceIsThicknessFace(face) || thicknessFaceCopies_.contains(face))
      continue;
    thicknessFaceCopies_[face] = AddToBehaviourSet(*flat);
  }
}

GeometryBase* SolverWrapCut::GetOrMakeGeometryForBXEntityInFlattenedSpace(int entity, GeometryBase* geometry) {
  // A reference to the map's own slot, so the assignment below stores the result for the next
  // call.
  GeometryBase*& flattened = flattened_[entity];
  if (!flattened) flattened = MakeFlattenedGeometry(entity, geometry);  // it may have come into the model since
  return flattened;
}

GeometryBase* SolverWrapCut::MakeFlattenedGeometry(int entity, GeometryBase* geometry) {
  const int plate = GetPlateOfEntity(entity);
  // The base plate does not move when the sheet is rolled out, so its geometry serves as the flat
  // one, without a copy.
  if (IsBasePlate(plate)) return geometry;
  const SinglePlateStar* const star = GetSinglePlateStar(plate);
  if (!star || !geometry) return nullptr;
  const Xform place = star->GetFlatteningTransform();
  Geometry* const copy =
      Geometry::Create(solver_.GetDimSys(), {entity, nullptr}, &place, solver_.UseFaceNormalForPlanarFace(entity));
  if (!Added(copy)) return nullptr;
  // The original is passed along with the copy, so that the flattened element knows both.
  star->GetFlattenedElement().AddGeometry(copy, QOR::ReferenceBehaviourModelling, geometry);
  return copy;
}

// Of a class, where its first member lies. 0 for none.
int SolverWrapCut::GetPlateOfEntity(int entity) const {
  Interaction& interaction = *solver_.GetInteraction();
  // A thickness face names its plate directly. Anything else must head an equivalence class: if
  // its first member is a thickness face of plate 3, the answer is 3.
  if (interaction.Model()->FaceIsThicknessFace(entity)) return interaction.Model()->FaceGetPlate(entity);
  const Reference* const reference = interaction.FindInReferenceMap(entity, nullptr);
  EquivalenceClass* equivalenceClass = nullptr;
  if (!reference || !reference->IsEquivalenceClassHeadReference(&equivalenceClass)) return 0;
  const std::vector<RefDefPair> members = equivalenceClass->GetAllReferences();
  return members.empty() ? 0 : GetPlateOfEntity(members.front().entity);
}

bool SolverWrapCut::GetThicknessFaceAndCopyGeometries(int face, GeometryBase*& geometry, GeometryBase*& copy) const {
  const auto found = thicknessFaceCopies_.find(face);
  GeometryBase* const source = solver_.FindGeometry(RefDefPair{face, nullptr}, false);
  // Both outputs are written only after this test, so they keep their values when the answer is
  // false.
  if (found == thicknessFaceCopies_.end() || !found->second || !source) return false;
  copy = found->second;
  geometry = source;
  return true;
}

bool SolverWrapCut::GetBehaviourSetAxisAndCopyForConnector(int connector, GeometryBase*& copy,
                                                           GeometryBase*& axis) const {
  const auto found = bendAxes_.find(connector);
  if (found == bendAxes_.end()) return false;
  // The map holds the axis first and its copy second, while the parameters come the other way
  // round.
  std::tie(axis, copy) = found->second;
  return true;
}

PlateStarLink* SolverWrapCut::GetPlateStarLink(int plate) const {
  const auto found = links_.find(plate);
  return found == links_.end() ? nullptr : found->second.get();
}

SinglePlateStar* SolverWrapCut::GetSinglePlateStar(int plate) const {
  const auto found = stars_.find(plate);
  return found == stars_.end() ? nullptr : found->second.get();
}

}  // namespace VOVERAD019
