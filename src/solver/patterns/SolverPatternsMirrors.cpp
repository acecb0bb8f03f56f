// What mirrors keep symmetric.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "features/patterns/Mirror.h"
#include "interaction/Reference.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "solver/patterns/MirrorFoundData.h"
#include "solver/patterns/SolverMirrorRigidGroup.h"
#include "solver/patterns/SolverMirrorRigidSymmetryPair.h"
#include "solver/patterns/SolverMirrorSymmetryPair.h"
#include "solver/patterns/SolverPatterns.h"

namespace VOVERAD019 {
namespace {

// Null for what has no geometry in the solver.
GeometryBase* AddReference(Solver& solver, Reference* reference) {
  // The reference has to go into the body star map before its geometry is looked up. A null
  // reference, or one that the map refuses, gives null, so callers may pass a reference they have
  // not checked.
  if (!reference || !solver.AddToBodyStarMap(reference, GeometrySubtype::Whole)) return nullptr;
  return solver.FindGeometry(reference, false);
}

// On the entity.
Vec GetReferencePosition(int entity) {
  // A face gives the first corner of its UV box, an edge its middle and a vertex its own place.
  // For anything else, or a face without corners, the position stays as Vec constructs it.
  BXUtils kernel;
  Vec position, start, end;
  std::vector<Vec> corners;
  if (kernel.EntityIsFace(entity)) {
    if (kernel.FaceGetUVBoxPositions(entity, corners) && !corners.empty()) position = corners.front();
  } else if (kernel.EntityIsEdge(entity)) {
    kernel.EdgeGetStartMidEndPoints(entity, start, position, end);
  } else if (kernel.EntityIsVertex(entity)) {
    position = kernel.VertexGetPosition(entity);
  }
  return position;
}

// A record for which Create returns null is skipped, so the vector can be shorter than the records
// and their indices need not match.
template <class Made, class Records>
void AddEach(Solver& solver, const Records& records, std::vector<std::unique_ptr<Made>>& made) {
  for (const auto& record : records) {
    if (auto construction = Made::Create(solver, record)) made.push_back(std::move(construction));
  }
}

}  // namespace

// What is made is appended to the constructions of earlier calls, which stay.
void SolverPatterns::AddMirrorConstructions(const MirrorFoundData& found) {
  AddEach(solver_, found.pairs, mirrorSymmetryPairs_);
  AddEach(solver_, found.rigidPairs, mirrorRigidSymmetryPairs_);
  AddEach(solver_, found.rigidGroups, mirrorRigidGroups_);
}

const SolverMirrorSymmetryPair* SolverPatterns::FindMirrorSymmetryPair(
    const Mirror* mirror, const std::pair<Reference*, Reference*>& references) const {
  // The first match in order of creation wins. The vector owns the pair through a unique_ptr, so
  // the pointer returned stays valid when more pairs are added.
  const auto found =
      std::ranges::find_if(mirrorSymmetryPairs_, [&](const auto& pair) { return pair->Matches(mirror, references); });
  return found == mirrorSymmetryPairs_.end() ? nullptr : found->get();
}

std::unique_ptr<SolverMirrorRigidGroup> SolverMirrorRigidGroup::Create(Solver& solver,
                                                                       const std::vector<Reference*>& references) {
  EntityGroup* const group = solver.MakeRigidEntityGroup(references, nullptr);
  return std::unique_ptr<SolverMirrorRigidGroup>(group ? new SolverMirrorRigidGroup(group) : nullptr);
}

std::unique_ptr<SolverMirrorSymmetryPair> SolverMirrorSymmetryPair::Create(Solver& solver, const MirrorPair& pair) {
  Reference* const planeReference = pair.mirror ? pair.mirror->GetMirrorPlaneReference() : nullptr;
  // The references are checked before the solver is given anything, so an incomplete record leaves
  // no trace in it.
  if (!planeReference || !pair.sides.first || !pair.sides.second) return nullptr;
  GeometryBase* const first = AddReference(solver, pair.sides.first);
  GeometryBase* const second = AddReference(solver, pair.sides.second);
  GeometryBase* const plane = AddReference(solver, planeReference);
  if (!first || !second || !plane) return nullptr;
  TypedBond* const bond = TypedBond::Add(DimSysDTypeSymmetric, {first, second, plane});
  if (!bond) return nullptr;
  // The plane is fixed once the bond exists. Were it free, the symmetry could also be met by
  // moving the plane instead of the sides.
  solver.FixReference(planeReference, nullptr);
  return std::unique_ptr<SolverMirrorSymmetryPair>(new SolverMirrorSymmetryPair(pair, bond));
}

Bond* SolverMirrorSymmetryPair::GetBond() const { return bond_; }

std::unique_ptr<SolverMirrorRigidSymmetryPair> SolverMirrorRigidSymmetryPair::Create(Solver& solver,
                                                                                     const MirrorRigidPair& pair) {
  // The object is handed out only when Initialise gets to its end; a failure at any step destroys
  // it and gives null.
  std::unique_ptr<SolverMirrorRigidSymmetryPair> made(new SolverMirrorRigidSymmetryPair);
  return made->Initialise(solver, pair) ? std::move(made) : nullptr;
}

// The groups are not paired face by face. Two lines that cross at one point stand for each group,
// and the symmetry of both lines with their images settles how the second group lies and turns
// against the first.
bool SolverMirrorRigidSymmetryPair::Initialise(Solver& solver, const MirrorRigidPair& pair) {
  for (std::size_t side = 0; side < groups_.size(); ++side) {
    groups_[side] = solver.MakeRigidEntityGroup(pair.sides[side], nullptr);
  }
  Reference* const planeReference = pair.mirror ? pair.mirror->GetMirrorPlaneReference() : nullptr;
  // A null plane reference gives a null plane as well, so past the next check both the mirror and
  // its plane reference are known to exist.
  GeometryBase* plane = groups_[0] && groups_[1] ? AddReference(solver, planeReference) : nullptr;
  if (!plane) return false;

  BXUtils kernel;
  Dir normal, along;
  Vec onPlane;
  Xform mirrored;
  const Reference* const member = pair.mirror->GetFirstLeafReference();
  Instance* const instance = member ? member->GetInstance() : nullptr;
  // The frame read from the kernel is carried over by this transform. All three parts must be
  // carried before the reflection is built from them.
  const Xform transform = pair.mirror->GetPlaneTransform(instance);
  if (!kernel.PlaneGetFrame(kernel.EntityGetGeometry(planeReference->GetEntityTag()), normal, along, onPlane)) {
    return false;
  }
  normal = transform * normal;
  along = transform * along;
  onPlane = transform * onPlane;
  if (!Xform::CreateReflection(mirrored, onPlane, normal)) return false;
  Set *const set = groups_[0]->GetBodyLevelSet(instance), *const image = groups_[1]->GetBodyLevelSet(instance);
  if (!set || !image) return false;

  DimSys& dimSys = solver.GetDimSys();
  if (instance) {  // the groups move within the part, and so the plane is needed there
    // From here the bonds use this new plane and not the geometry of the reference.
    plane = GPlane::Create(dimSys, onPlane, normal);
    plane->AddToQuaSen();
    plane->Fix(true);
  }
  // The first side must hold at least one reference, whose position both lines pass through.
  const Vec position = GetReferencePosition(pair.sides[0].front()->GetEntityTag());
  // With the plane x = 0 and the position (3, 2, 0), the line along the normal (1, 0, 0) gets an
  // image through (-3, 2, 0) along (-1, 0, 0). A line along (0, 1, 0) keeps its direction, and its
  // image passes through the same mirrored point.
  for (const Dir& direction : {normal, along}) {
    GLine* const line = GLine::Create(dimSys, position, direction);
    GLine* const imageLine = GLine::Create(dimSys, mirrored * position, mirrored * direction);
    line->AddToQuaSen();
    imageLine->AddToQuaSen();
    // Being in the sets makes the lines move with their groups. Otherwise the bond below would tie
    // loose lines and leave the groups free.
    set->AddGeometry(line);
    image->AddGeometry(imageLine);
    if (!TypedBond::Add(DimSysDTypeSymmetric, {line, imageLine, plane})) return false;
  }
  solver.FixReference(planeReference, nullptr);
  return true;
}

}  // namespace VOVERAD019
