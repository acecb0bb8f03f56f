/*
 * Keeps one element for each reached instance of a part, and a centre under null for the part
 * itself, so that an entity referenced in one place gets geometry in all of them. Instances wait
 * in a queue until Reach builds their elements, or GetOrMakeRTNode builds one directly.
 * AddReference refuses a pair whose instance has no element, so one of these has to come first.
 * The geometry of an entity without instance is the master, and the elements of the instances take
 * their copies together with it.
 */
#include "solver/BodyStar.h"

#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "solver/Solver.h"
#include "solver/StarElement.h"
#include "solver/geometry/EntityMiddle.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/RTNode.h"
#include "solver/nodes/Set.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {
namespace {

// The first parent body alone decides: the middle of its edges, failing that of its first face.
// Without bodies or faces it is a default vector.
Vec GetMiddleOf(const QORPart& part, QOR::Version version) {
  if (part.GetParentBodies().empty()) return {};
  const QORBody& body = part.GetParentBodies().front();
  if (const std::optional<Vec> middle = FindMiddleOfEdges(body.GetEdges(version))) return *middle;
  const std::vector<int> faces = body.GetFaces(version);
  return faces.empty() ? Vec() : FindMiddleOfEntity(faces.front());
}

}  // namespace

BodyStar::BodyStar(Solver& solver, const QORPart& part) : Star(solver), part_(part) {}

BodyStar::~BodyStar() = default;

void BodyStar::Reach() {
  if (waiting_.empty()) return;
  SetMiddle(GetMiddleOf(part_, BaseOf(solver_.GetInteraction())->GetInterfaceVersion()));
  // The queue is emptied before the loop, so a second call does nothing until more instances wait.
  // An instance that got its element through GetOrMakeRTNode in the meantime is skipped, as adding
  // it again would replace that element.
  for (Instance* const instance : std::exchange(waiting_, {})) {
    if (!GetStarElement(instance)) AddInstance(instance, nullptr);
  }
}

StarElement* BodyStar::GetStarCentre() const { return GetStarElement(nullptr); }

StarElement* BodyStar::GetStarElement(Instance* instance) const {
  const auto element = elements_.find(instance);
  return element == elements_.end() ? nullptr : element->second.get();
}

std::vector<Instance*> BodyStar::GetPlaces() const {
  std::vector<Instance*> places;
  for (const auto& [instance, element] : elements_) places.push_back(instance);
  return places;
}

RTNode* BodyStar::GetRTNode(Instance* instance) const {
  const StarElement* const element = GetStarElement(instance);
  return element ? element->GetRTNode() : nullptr;
}

Set* BodyStar::GetMainSet(Instance* instance) const {
  const StarElement* const element = GetStarElement(instance);
  return element ? element->GetMainSet() : nullptr;
}

// The shared node counts only while the instance has none. The second lookup gives null when
// AddInstance has turned the instance away.
RTNode* BodyStar::GetOrMakeRTNode(Instance* instance, RTNode* shared) {
  if (instance && !GetRTNode(instance)) AddInstance(instance, shared);
  return GetRTNode(instance);
}

void BodyStar::AddInstance(Instance* instance, RTNode* shared) {
  // Null passes, as it stands for the centre. An instance of another part is left out without a
  // message.
  if (instance && !(instance->GetQORPart() == part_)) return;
  elements_[instance] = std::make_unique<StarElement>(*this, XformOf(instance), shared, nullptr, instance, nullptr, -1);
  // A section instance needs the plane that cuts it, so its construction is made along with the
  // element.
  if (!instance || !solver_.Sheetmetal().IsASectionInstance(instance)) return;
  if (const Reference* const plane = solver_.Sheetmetal().GetSectionPlaneForInstance(instance)) {
    AddTemporaryConstructionForSectionPlane(plane->GetRefDefPair(), solver_.Sheetmetal().GetCutInstance(instance));
  }
}

GeometryBase* BodyStar::AddTemporaryConstructionForSectionPlane(const RefDefPair& plane, Instance* cutInstance) {
  Geometry* const geometry = solver_.GetOrMakeGeometry(plane, true, false);
  if (!geometry || !geometry->AddToQuaSen()) return nullptr;
  GeometryBase* const construction = solver_.CreateSectionPlaneConstructionGeometry(plane, cutInstance);
  if (!construction || !construction->AddToQuaSen()) return nullptr;

  const BodyStar* const cut = cutInstance ? solver_.GetBodyStar(cutInstance->GetQORPart()) : nullptr;
  StarElement* const element = cut ? cut->GetStarElement(cutInstance) : nullptr;
  // Without a cut instance, or when that has no star or element, the construction comes back
  // untied. Null here means that the element refused to take it.
  return !element || element->AddTemporaryConstruction(construction, geometry) ? construction : nullptr;
}

bool BodyStar::AddReference(const RefDefPair& pair, QOR::ReferenceBehaviour behaviour, GeometrySubtype subtype) {
  if (!pair.entity || !(QORPart(part_.GetInteraction(), pair.entity) == part_)) return false;
  if (pair.instance && !(pair.instance->GetQORPart() == part_)) return false;
  if (!GetStarElement(pair.instance)) return false;
  // The first reference decides. If it is positioning, a later modelling one is turned into
  // positioning too; if it is modelling, behaviours_ is no longer empty and a later positioning
  // one changes nothing here.
  isPlaced_ = isPlaced_ || (behaviours_.empty() && behaviour == QOR::ReferenceBehaviourPositioning);
  if (isPlaced_) behaviour = QOR::ReferenceBehaviourPositioning;

  // An entity keeps the behaviour it was first added with, and a repeated reference makes no more
  // geometry until Forget takes the entity out.
  if (behaviours_.emplace(pair.entity, behaviour).second) {
    Geometry* const master = solver_.GetOrMakeGeometry({pair.entity, nullptr}, true, false);
    if (master) master->AddToQuaSen();
    // A free-form entity gets its master but no copies in the elements.
    if (master && !Geometry::EntityIsFreeForm(master->GetGeomTag())) {
      for (const auto& [instance, element] : elements_) {
        Geometry* const copy = solver_.GetOrMakeGeometry({pair.entity, instance}, true, false);
        if (!copy) continue;
        copy->AddToQuaSen();
        // Under null the copy is the master itself, so the centre is given no master to follow.
        element->AddGeometry(copy, behaviour, instance ? master : nullptr);
      }
    }
  }
  // Subtypes are remembered apart from behaviours, so a new subtype of a known entity still gets
  // its construction geometry.
  if (subtypes_.emplace(pair.entity, subtype).second) CreateSubtypeConstructionGeometries(pair, behaviour, subtype);
  return true;
}

bool BodyStar::CreateSubtypeConstructionGeometries(const RefDefPair& pair, QOR::ReferenceBehaviour behaviour,
                                                   GeometrySubtype subtype) {
  std::vector<GeometryBase*> own;
  std::vector<GeometryBase*> masters;
  if (!solver_.GetOrMakeConstructionGeometry(subtype, pair, own) ||
      !solver_.GetOrMakeConstructionGeometry(subtype, {pair.entity, nullptr}, masters)) {
    return false;
  }
  for (const auto& [instance, element] : elements_) {
    std::vector<GeometryBase*> copies;
    if (!solver_.GetOrMakeConstructionGeometry(subtype, {pair.entity, instance}, copies)) return false;
    for (size_t i = 0; i < copies.size(); ++i) {
      // Copies and masters are matched by position, so a subtype has to give its geometries in the
      // same order for all instances. With fewer masters than copies, at() throws.
      element->AddGeometry(copies[i], behaviour, instance ? masters.at(i) : nullptr);
    }
  }
  return true;
}

void BodyStar::MakePositioning(Instance* instance) {
  // The flag holds for the whole part, also when the instance is null or has no element yet.
  // References added later then become positioning.
  isPlaced_ = true;
  if (StarElement* const element = instance ? GetStarElement(instance) : nullptr) element->MakePositioning();
}

}  // namespace VOVERAD019
