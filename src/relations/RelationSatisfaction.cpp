/*
 * Judges relations against the model: whether they hold, what they measure, and which parts of
 * their references they can be about. Most questions go to a TemporarySolver, while offsets with
 * freeform surfaces are measured and checked by the relation's own offset methods. In IsSatisfied,
 * IsSatisfiedAt and MeasureRelationValueAndValidate the return value says whether there is an
 * answer, and the reference parameter carries the answer itself. FindPartsThatHold tries
 * boundaries, centres and axes in turn and leaves its choice in the subtypes of the relation. The
 * remaining methods tell which kinds of entities a relation is about and which pairs of members
 * fulfil it.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "common/Lists.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Interface.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/GeometricFindOptions.h"
#include "relations/MeasuredEnds.h"
#include "relations/ReferenceAnalyser.h"
#include "relations/Relation.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/records/RelationTraits.h"
#include "sheetmetal/WrapCut.h"
#include "solver/TemporarySolver.h"
#include "solver/dimsys/BehaviourVersion.h"

// Whether a relation makes sense, whether the model fulfils it, and what its value is there.

namespace VOVERAD019 {
namespace {

// What the check of a relation reports.
constexpr auto kNotEvaluated = QOR::InvalidityType(30);
constexpr auto kNotSatisfied = QOR::InvalidityType(31);

int GetBehaviourVersion(const Interaction& interaction) {
  return GetQS3XVersion(BaseOf(interaction).GetInterfaceVersion(), QOR::InterfaceManager::GetCurrentVersion());
}

bool CanLieOnWrapCut(QOR::RelationType type) {
  return type == QOR::RelationTypeParallel || type == QOR::RelationTypePerpendicular ||
         type == QOR::RelationTypeCoincident || type == QOR::RelationTypeConcentric;
}

// Circles and tori have both a centre and an axis, spheres only a centre, cylinders and cones only
// an axis. For the boundary the answer is false, so FindPartsThatHold leaves the stated subtypes
// alone in that round.
bool HasPart(int entity, QOR::RelationSubtype part) {
  const EntityClass shape = BXUtils().EntityGetGeometryClass(entity);
  const bool isRound = shape == EntityClass::Circle || shape == EntityClass::Torus;
  if (part == QOR::RelationSubtypeCentre) return isRound || shape == EntityClass::Sphere;
  return part == QOR::RelationSubtypeAxis && (isRound || shape == EntityClass::Cylinder || shape == EntityClass::Cone);
}

bool IsRound(const ReferenceBase* reference) {
  return IsOneOf(
      BXUtils().EntityGetGeometryClass(reference->GetEntityTag()),
      {EntityClass::Circle, EntityClass::Cylinder, EntityClass::Cone, EntityClass::Sphere, EntityClass::Torus});
}

// A plane face with its normal, or a line or axis, which another body may turn.
struct Straight {
  bool isPlane;
  // The normal of a plane, or the direction of a line or cylinder.
  Dir axis;
  int body;
};
std::optional<Straight> ReadStraight(int entity) {
  BXUtils kernel;
  if (!kernel.EntityIsFaceEdgeOrVertex(entity)) return {};
  GeometryDefinition definition;
  const EntityClass shape = kernel.EntityGetGeometryDefinition(entity, definition);
  const bool isPlane = shape == EntityClass::Plane;
  // Cones, other round shapes and freeform geometry have no entry and so take no part in the
  // comparison.
  if (!isPlane && shape != EntityClass::Line && shape != EntityClass::Cylinder) return {};
  return Straight{isPlane, definition.axis, QORBody::BodyTagOfEntity(entity)};
}
bool AreAcross(const Straight& a, const Straight& b) {
  // The bound is 45 degrees, where the cosine is about 0.707. Normals 60 degrees apart give 0.5 -
  // 0.707, which is negative, so the planes stand across; at 30 degrees the result is positive and
  // they do not.
  const double along = std::abs(DotProduct(a.axis, b.axis)) - std::numbers::sqrt2 / 2;
  if (a.isPlane && b.isPlane) return IsNegativeAngular(along);
  // A line stands across a plane when it runs along the normal, so the test is the reverse of that
  // for two planes. Lines of another body are left out because they can still turn, and two lines
  // do not count at all.
  return (a.isPlane || b.isPlane) && a.body == b.body && IsPositiveAngular(along);
}

bool IsInOnePart(const std::vector<ReferenceBase*>& references) {
  // References without an instance count as one part together, since their null pointers are
  // equal.
  return std::ranges::all_of(references, [&](const ReferenceBase* reference) {
    return reference->GetInstance() == references.front()->GetInstance();
  });
}

// Parts that move as a whole keep their radii.
bool ResizesWhatIsPlaced(const Relation& relation) {
  using enum QOR::RelationType;
  const std::vector<ReferenceBase*>& ends = relation.GetReferences();
  const auto isPlaced = [](const ReferenceBase* end) {
    return end->GetInstance() && end->GetBehaviour() == QOR::ReferenceBehaviourPositioning && IsRound(end);
  };
  const auto radiusOf = [](const ReferenceBase* end) { return BXUtils().EntityGetRadius(end->GetEntityTag()); };
  // Positioning cannot make a radius of 5 into one of 6, so such a relation between placed round
  // ends could not come true. The radii are read last, once the type and the shapes are known to
  // fit.
  return IsOneOf(relation.GetRelationType(), {RelationTypeEqualRadius, RelationTypeSimilar, RelationTypeCoincident}) &&
         std::ranges::all_of(ends, isPlaced) && !IsEqualLinear(radiusOf(ends.front()), radiusOf(ends.back()));
}

// The host says afterwards where on a curve a relation is to hold.
bool AwaitsPlaceOnCurve(QOR::ResultType code) {
  return code == QOR::ResultTypeCurveHelpDataMissing || code == QOR::ResultTypeCircleHelpDataMissing ||
         code == QOR::ResultTypeCurvatureHelpDataMissing;
}

// The value tells how far the ends are from each other, not on which side.
bool IsUnsigned(const Relation& relation) {
  const QOR::RelationType type = relation.GetRelationType();
  // Offsets between loops are left out even with the current alignment, so their negative values
  // keep their meaning.
  return type == QOR::RelationTypeDistance || type == QOR::RelationTypeDirectedDistance ||
         (type == QOR::RelationTypeOffset && relation.GetAlignment() == QOR::AlignmentTypeCurrent &&
          !relation.IsLoopOffsetRelation());
}

}  // namespace

bool Relation::IsValidAndSatisfied(std::vector<int>* entities, std::vector<QOR::InvalidityType>* types) {
  std::vector<TaggedEntity*> invalid;
  std::vector<QOR::InvalidityType> found;
  // Only a valid relation is put to the solver; for an invalid one the findings of the validity
  // check are passed on instead.
  if (CheckValidity(invalid, found)) {
    bool isSatisfied = false;
    const bool isKnown = IsSatisfied(isSatisfied);
    if (isKnown && isSatisfied) return true;
    invalid.push_back(this);
    // A relation that could not be judged is reported differently from one that was judged and
    // failed.
    found.push_back(isKnown ? kNotSatisfied : kNotEvaluated);
  }
  // Both lists are optional and are added to, not cleared, so a caller can gather the findings of
  // several relations in them.
  if (entities) {
    for (const TaggedEntity* const entity : invalid) entities->push_back(entity->GetTag());
  }
  if (types) types->insert(types->end(), found.begin(), found.end());
  return false;
}

bool Relation::IsSatisfied(bool& isSatisfied) {
  isSatisfied = false;
  if (fields_.references.empty()) return false;  // all that it was about is gone
  // For freeform surfaces the offset check replaces the solver. It counts as an answer in either
  // case, so the return value is true even when the offset does not hold.
  if (fields_.type == QOR::RelationTypeOffset && ContainsNonAnalyticReferences()) {
    isSatisfied = ValidateNonAnalyticOffsetRelation();
    return true;
  }
  TemporarySolver solver(GetInteraction(), GetBehaviourVersion(*GetInteraction()));
  return solver.IsValidAndSatisfied(*this, isSatisfied, nullptr);
}

bool Relation::FindPartsThatHold() {
  const bool isOneSurface = fields_.type == QOR::RelationTypeCoPlanar || fields_.type == QOR::RelationTypeCoincident ||
                            fields_.type == QOR::RelationTypeOffset;
  // These cases are turned down before anything is tried, so the subtypes are still as they were
  // when false comes back.
  if (TurnsEdgesOutOfDrawing() || ResizesWhatIsPlaced(*this) || (isOneSurface && AlignsWhatStandsAcross()))
    return false;
  if (fields_.type == QOR::RelationTypeOffset) {
    // Which edges of loops belong together is said afterwards. What is round is offset from others about its axis.
    bool isSatisfied = false;
    return IsLoopOffsetRelation() || std::ranges::none_of(fields_.references, IsRound) ||
           (IsSatisfied(isSatisfied) && isSatisfied);
  }
  // Where the boundaries have no distance, points have one.
  const auto subtypes = fields_.details->subtypes;
  // The parts of the first round that the solver could judge but whose value is not met. They are
  // the fallback if no later round meets the value.
  std::optional<ByReference<QOR::RelationSubtype>> built;
  for (const QOR::RelationSubtype part :
       {QOR::RelationSubtypeBoundary, QOR::RelationSubtypeCentre, QOR::RelationSubtypeAxis}) {
    // The axis is a last resort: it is tried only if neither the boundary nor the centre could be
    // judged.
    if (part == QOR::RelationSubtypeAxis && (built || ContainsProfileEntities())) break;  // it stands on a drawing
    // Each round starts from the stated subtypes, or the centres set in one round would still be
    // there in the next.
    fields_.details.Edit().subtypes = subtypes;
    for (ReferenceBase* const reference : fields_.references) {
      if (HasPart(reference->GetEntityTag(), part)) fields_.details.Edit().subtypes[reference] = part;
    }
    // The value belongs to the parts it was measured between, so it has to be taken again before
    // the solver compares it.
    if (fields_.details->subtypes != subtypes) Measure();
    TemporarySolver solver(GetInteraction(), GetBehaviourVersion(*GetInteraction()));
    bool isSatisfied = false;
    QOR::ResultType code = QOR::ResultTypeSuccess;
    // A missing place on a curve is not a refusal, so the parts of this round stay in the running.
    if (!solver.IsValidAndSatisfied(*this, isSatisfied, &code) && !AwaitsPlaceOnCurve(code)) continue;
    // A relation without a value may still move the model into place, so it is enough that the
    // solver accepts it. One with a value goes on looking for parts at which the value is met.
    if (isSatisfied || !HasValue(*this)) return true;
    if (!built) built = fields_.details->subtypes;
  }
  // Without a usable round the stated subtypes come back, so a failure leaves no trial parts
  // behind. The value is measured again only if the parts really change.
  const auto& kept = built ? *built : subtypes;
  if (fields_.details->subtypes != kept) {
    fields_.details.Edit().subtypes = kept;
    Measure();
  }
  return built.has_value();
}

bool Relation::AlignsWhatStandsAcross() const {
  using enum QOR::RelationType;
  const bool isAligning =
      IsOneOf(fields_.type, {RelationTypeDistance, RelationTypeDirectedDistance, RelationTypeParallel,
                             RelationTypeCoincident, RelationTypeCoPlanar, RelationTypeOffset});
  // Parts can be turned against each other, so only what lies within one part is bound to stay
  // across.
  if (!isAligning || !IsInOnePart(fields_.references)) return false;
  std::vector<Straight> ends;
  for (const ReferenceBase* const reference : fields_.references) {
    if (const auto end = ReadStraight(reference->GetEntityTag())) ends.push_back(*end);
  }
  // A direction stands on the planes between which it leads.
  if (fields_.type == RelationTypeDirectedDistance && ends.size() == 3) ends[2].isPlane = true;
  for (std::size_t i = 0; i < ends.size(); ++i) {
    for (std::size_t j = 0; j < i; ++j) {
      if (AreAcross(ends[i], ends[j])) return true;
    }
  }
  return false;
}

bool Relation::TurnsEdgesOutOfDrawing() const {
  using enum QOR::RelationType;
  const bool isPlanarAngle = fields_.type == RelationTypePlanarAngle;  // between the first two
  const bool isOfDirections =
      isPlanarAngle || IsOneOf(fields_.type, {RelationTypeParallel, RelationTypePerpendicular, RelationTypeConcentric});
  // A planar angle has a third reference, but only its first two are the edges that are compared.
  if (!isOfDirections || fields_.references.size() != (isPlanarAngle ? 3 : 2)) return false;
  InteractionBase& interaction = *BaseOf(GetInteraction());
  GeometryDefinition edges[2];
  Profile* drawings[2] = {};
  bool isAnyRound = false;
  for (int i = 0; i < 2; ++i) {
    const int edge = fields_.references[i]->GetEntityTag();
    if (!BXUtils().EntityIsEdge(edge) || !interaction.IsProfileEntity(edge, &drawings[i])) return false;
    const EntityClass shape = BXUtils().EntityGetGeometryDefinition(edge, edges[i]);
    const bool isRound = shape == EntityClass::Circle || shape == EntityClass::Ellipse;
    if (!isRound && shape != EntityClass::Line) return false;
    isAnyRound |= isRound;
  }
  // The axis of a circle is the normal of its drawing, while that of a line lies in the drawing. A
  // circle and a line are thus not parallel: Parallel would turn one out of the plane and gives
  // true, Perpendicular already holds and gives false. For two circles it is the other way round.
  const bool areParallel = AreDirsParallel(edges[0].axis, edges[1].axis);
  return isAnyRound && drawings[0] == drawings[1] &&
         (isPlanarAngle || areParallel == (fields_.type == RelationTypePerpendicular));
}

bool Relation::IsSatisfiedAt(double value, bool& isSatisfied) {
  isSatisfied = false;
  if (fields_.type == QOR::RelationTypeOffset && ContainsNonAnalyticReferences()) {
    // At the stored value the full check applies, which compares the whole surface. At another
    // value only the measured distance is compared.
    if (IsEqualLinear(value, fields_.value)) return IsSatisfied(isSatisfied);
    double now = 0;
    // The variable first takes the validity of the measurement and then the answer, so an invalid
    // measurement counts as not satisfied.
    isSatisfied = MeasureRelationValueAndValidate(now, isSatisfied) && isSatisfied && IsEqualLinear(now, value);
    return true;
  }
  std::optional<bool> answer = TemporarySolver::IsHeightSatisfiedAt(*this, value);
  // An empty answer means that the height check does not settle the matter, and only then is a
  // solver set up. If that gives none either, the relation counts as not satisfied and the return
  // value is false.
  if (!answer)
    answer = TemporarySolver(GetInteraction(), GetBehaviourVersion(*GetInteraction())).IsSatisfiedAt(*this, value);
  isSatisfied = answer.value_or(false);
  return answer.has_value();
}

bool Relation::MeasureRelationValueAndValidate(double& value, bool& isValid) {
  value = 0;
  isValid = false;
  if (!HasValue(*this) || fields_.references.empty()) return false;

  if (fields_.type == QOR::RelationTypeLength) {
    value = MeasureLength();
    // MeasureLength gives 0 when an edge has no usable length, so 0 is a completed measurement
    // with an invalid result.
    isValid = value > 0;
    return true;
  }
  if (fields_.type == QOR::RelationTypeOffset && ContainsNonAnalyticReferences()) {
    KYMOffset offset;
    isValid = ComputeKYMAlignmentAndValue(offset);
    // With the current alignment the side is left open, so a measured -4 is reported as 4. With a
    // stated alignment the sign belongs to the value.
    if (isValid) value = fields_.alignment == QOR::AlignmentTypeCurrent ? std::abs(offset.value) : offset.value;
    return true;
  }
  TemporarySolver solver(GetInteraction(), GetBehaviourVersion(*GetInteraction()));
  return solver.MeasureRelationValueAndValidate(this, value, isValid);
}

double Relation::GetReachedValue(double wanted) {
  // Values from zero up, and values whose sign has a meaning, are reached as they are, and the
  // model is not measured for them.
  if (wanted >= 0 || !IsUnsigned(*this)) return wanted;
  double measured = 0;
  bool isMeasured = false;
  const bool isBelowZero = MeasureRelationValueAndValidate(measured, isMeasured) && measured < 0;
  // A wanted -5 is reached as 5, unless the relation measures below zero now; then the sign is in
  // use and -5 stays.
  return isBelowZero ? wanted : -wanted;
}

// 0 unless all are straight or round edges that have one.
double Relation::MeasureLength() const {
  if (fields_.type != QOR::RelationTypeLength) return 0;
  BXUtils bx;
  double sum = 0;
  for (const ReferenceBase* const reference : fields_.references) {
    const EntityClass geometry = bx.EntityGetGeometryClass(reference->GetEntityTag());
    double length = 0;
    const bool hasLength = (geometry == EntityClass::Line || geometry == EntityClass::Circle) &&
                           bx.EdgeGetLength(reference->GetEntityTag(), length) && IsPositiveLinear(length);
    // One unfit edge makes the whole length 0, so a sum over only some of the edges is not handed
    // out. Lengths of 10 and 5 give 15; with a spline among them the result is 0.
    if (!hasLength) return 0;
    sum += length;
  }
  return sum;
}

bool Relation::GetPairsThatSatisfyRelation(int& count, RefDefPairs& first, RefDefPairs& second,
                                           bool plainTangency) const {
  count = 0;
  first.clear();
  second.clear();
  const bool isSymmetric = fields_.type == QOR::RelationTypeSymmetric;
  const bool isTangent = fields_.type == QOR::RelationTypeTangent;
  const bool isOffset = fields_.type == QOR::RelationTypeOffset;
  const bool isPerpendicular = fields_.type == QOR::RelationTypePerpendicular;
  const bool isCoincident = fields_.type == QOR::RelationTypeCoincident;
  if (!TraitsOf(fields_.type).CanHoldForSomeMembers()) return false;
  if (GetNumReferences() < 2 || GetReference(0)->IsLoopReference() || GetReference(1)->IsLoopReference()) return false;
  GeometricFinder* const finder = BaseOf(GetInteraction())->GetRelationshipFinder().GetGeometricFinder();
  if (!finder || (isSymmetric && GetNumReferences() != 3)) return false;
  if ((isTangent || isOffset) && GetNumReferences() != 2) return false;

  RefDefPairs candidates[2];
  const std::vector<EquivalenceClass*> classes = IsBetweenEquivalenceClasses();
  std::vector<Relation*> rigid;
  if (!classes.empty()) {
    if (classes.size() != 2) return false;
    for (int side = 0; side < 2; ++side) {
      // The list with the redundant members goes first; all references of the class are used only
      // when it is empty.
      candidates[side] = classes[side]->GetMembersIncludingRedundantForIdenticalECOnly();
      if (candidates[side].empty()) candidates[side] = classes[side]->GetAllReferences();
    }
  } else if (IsSymmetricRelationBetweenRigidRelations(&rigid)) {
    for (int side = 0; side < 2; ++side) {
      // The first two of each are the lines of its mirror.
      const References& members = rigid[side]->fields_.references;
      for (std::size_t i = 2; i < members.size(); ++i) candidates[side].push_back(members[i]->GetRefDefPair());
    }
  } else {
    for (int side = 0; side < 2; ++side) candidates[side] = {GetReference(side)->GetRefDefPair()};
  }

  // Each call replaces both result lists. The candidates are taken by reference, so they have to
  // be filled before the first search.
  const auto find = [&](QOR::GeometricFindRelationshipType type, const GeometricFinder::Conditions& conditions) {
    const auto found = finder->FindRDPsThatSatisfyRelation(type, candidates[0], candidates[1], conditions);
    first = found.first;
    second = found.second;
  };
  const bool hasProfiles = !BaseOf(GetInteraction())->GetProfiles().empty();
  const bool hasProfilesOrSketches = hasProfiles || !BaseOf(GetInteraction())->GetThreeDSketches().empty();
  if (isSymmetric) {
    find(QOR::GeometricFindRelationshipTypeSymmetric, {.symmetryPlane = GetReference(2)->GetRefDefPair()});
  } else if (isOffset) {
    find(QOR::GeometricFindRelationshipTypeOffset, {.value = fields_.value});
  } else if (isCoincident) {
    // This writes into the result lists directly, and what it returns is not used; the count below
    // comes from the lists.
    if (hasProfilesOrSketches) IsLiesOnEdgeRelation(first, second);
  } else if (isPerpendicular) {
    const bool findsTouching = BaseOf(GetInteraction())->GetGeometricFindOptions()->GetFindPerpendicularMode() ==
                               QOR::FindPerpendicularModeTouching;
    // In another mode, or without profiles and sketches, nothing is searched and the lists stay
    // empty.
    if (hasProfilesOrSketches && findsTouching) {
      find(QOR::GeometricFindRelationshipTypePerpendicular, {.value = fields_.value});
    }
  } else {
    const auto type =
        plainTangency ? QOR::GeometricFindRelationshipTypeTangent : QOR::GeometricFindRelationshipTypeTangentAtEdge;
    Vec help;
    if (!classes.empty() && !fields_.details->helpData.empty() && hasProfiles) {
      // Between classes the help point picks the place of the tangency. If there is no single one,
      // no search is made and the result stays empty.
      if (HasSingleHelpPoint(help)) find(type, {.position = &help});
    } else if (!plainTangency || hasProfiles) {
      find(type, {});
    }
  }
  count = static_cast<int>(first.size());
  // The two lists belong together entry by entry. Both being empty also gives true, so a caller
  // has to look at the count to learn whether a pair was found.
  return first.size() == second.size();
}

bool Relation::IsReferenceCombinationValid() const {
  return IsReferenceCombinationValid(GetInteraction(), fields_.references, fields_.type, nullptr);
}

bool Relation::IsReferenceCombinationValid(Interaction* interaction, const References& references,
                                           QOR::RelationType type, QOR::ResultType* result) {
  return ReferenceAnalyser(interaction, references).WouldReferenceCombinationBeValid(type, true, result);
}

bool Relation::ContainsNonAnalyticReferences() const {
  BXUtils bx;
  for (const ReferenceBase* const reference : fields_.references) {
    if (!reference->IsFEVGReference()) return false;
    const int entity = reference->GetEntityTag();
    const bool isSurface = bx.EntityIsFace(entity) || bx.EntityIsSurface(entity);
    // One such surface is enough, but a reference of another kind that comes before it ends the
    // search with false. Edges do not count, whatever their curve.
    if (isSurface && !bx.EntityIsAnalyticSurface(entity)) return true;
  }
  return false;
}

bool Relation::ContainsProfileEntities() const {
  if (BaseOf(GetInteraction())->GetProfiles().empty()) return false;
  const bool hasPlane = TraitsOf(fields_.type).third == RelationTraits::Third::Plane;
  // Where the type takes a plane as its third reference, the last one is left out: of three
  // references only the first two decide whether the relation is about a drawing.
  const auto last = fields_.references.end() - (hasPlane && !fields_.references.empty());
  const auto isInProfile = [this](int entity) { return BaseOf(GetInteraction())->IsProfileEntity(entity); };
  const bool isDirect = std::any_of(fields_.references.begin(), last, [&](const ReferenceBase* reference) {
    return reference->IsLoopReference() || (reference->IsFEVGReference() && isInProfile(reference->GetEntityTag()));
  });
  if (isDirect) return true;

  if (const std::vector<EquivalenceClass*> classes = IsBetweenEquivalenceClasses(); !classes.empty()) {
    // Once there are classes they alone decide, and any number of them other than two gives false.
    return classes.size() == 2 && std::ranges::any_of(classes, [&](const EquivalenceClass* members) {
             return std::ranges::any_of(members->GetAllReferences(), isInProfile, &RefDefPair::entity);
           });
  }
  std::vector<Relation*> rigid;
  // For a symmetry between rigid relations, the same question goes to each of them, and one that
  // touches a profile is enough.
  return IsSymmetricRelationBetweenRigidRelations(&rigid) &&
         std::ranges::any_of(rigid, &Relation::ContainsProfileEntities);
}

bool Relation::IsWrapCutRelation(WrapCut** cut) const {
  // The type and the list of wrap cuts are looked at first, which spares the search through the
  // references in all other cases.
  if (!CanLieOnWrapCut(fields_.type) || BaseOf(GetInteraction())->GetWrapCuts().empty()) return false;
  WrapCut* const found = WrapCut::FindWrapCutOfReferences(fields_.references);
  // The cut is written only when one is found, so the caller's pointer otherwise keeps its old
  // value. A null argument just asks whether there is one.
  if (found && cut) *cut = found;
  return found;
}

EntityClass Relation::GetEffectiveGeomType(int entity, QOR::RelationSubtype subtype) {
  constexpr EntityClass kNoPart{4};  // what the host reads for an entity without such a part
  const EntityClass own = BXUtils().EntityGetGeometryClass(entity);
  // This is wider than HasPart: cones and ellipses count as having a centre here, and spheres and
  // ellipses an axis. A cylinder has an axis only, so it is added in the axis case alone.
  const bool isRound = IsOneOf(
      own, {EntityClass::Cone, EntityClass::Sphere, EntityClass::Torus, EntityClass::Circle, EntityClass::Ellipse});
  if (subtype == QOR::RelationSubtypeBoundary) return EntityClass::None;
  if (subtype == QOR::RelationSubtypeCentre && isRound) return EntityClass::Point;
  if (subtype == QOR::RelationSubtypeAxis && (isRound || own == EntityClass::Cylinder)) return EntityClass::Line;
  return kNoPart;
}

}  // namespace VOVERAD019
