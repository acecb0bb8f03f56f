/*
 * Judges whether a set of references may carry a relation, a rule or a dimension. The constructor
 * turns to Analyse at once, which counts instances, positioning references and entities without a
 * body, and notes which positions belong to a profile or a sketch. The const checks then read
 * these results together with the records, so positions in the sets must keep matching the order
 * of the records. Relation checks run from cheap to costly: number, duplicates, geometry, context,
 * then profile and sketch. Dimension ends are judged by a static method that needs no analysis.
 */
#include "relations/ReferenceAnalyser.h"

#include <algorithm>
#include <initializer_list>
#include <iterator>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "common/Lists.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/QORPart.h"
#include "relations/Dimension.h"
#include "relations/EquivalenceClass.h"
#include "relations/records/RelationTraits.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {
namespace {

// Of which it names an edge; null for none.
const Loop* GetOwningLoop(const ReferenceRecord& record) {
  // A cast from null gives null, so a record without a reference is simply no loop edge.
  const auto* const reference = dynamic_cast<const Reference*>(record.reference);
  return reference ? reference->GetOwningLoop() : nullptr;
}
bool IsLoopEdge(const ReferenceRecord& record) { return GetOwningLoop(record); }

// By rule type; the last two are made by configures alone.
constexpr std::size_t kRuleReferences[] = {1, 1, 1, 1, 1, 1, 1, 1, 1, 2, 2, 3, 2, 2, 2};
// The table is indexed by rule type, and the first type without an entry is the one named here. A
// type added before it without a number of references stops the build.
static_assert(std::size(kRuleReferences) == QOR::RuleTypeKeepPatternSpacing);

// What rules on coincident and rigid geometry hold together, in either order.
bool IsRulePair(EntityClass a, EntityClass b) {
  constexpr std::pair<EntityClass, EntityClass> pairs[] = {{EntityClass::Point, EntityClass::Plane},
                                                           {EntityClass::Plane, EntityClass::Plane},
                                                           {EntityClass::Cylinder, EntityClass::Cylinder},
                                                           {EntityClass::Line, EntityClass::Line},
                                                           {EntityClass::Line, EntityClass::Plane}};
  // Each pair is listed in one order and compared in both, so a plane with a line passes as a line
  // with a plane does. Two points are not in the list and are refused.
  return std::ranges::any_of(pairs,
                             [a, b](const auto& pair) { return pair == std::pair(a, b) || pair == std::pair(b, a); });
}

bool AreRuleGeometriesValid(QOR::RuleType type, const std::vector<EntityClass>& classes) {
  switch (type) {
    case QOR::RuleTypeKeepCoincident:
    case QOR::RuleTypeKeepRigid:
      // Reads two classes, so the number of references must have been checked before, and the
      // table must give at least two for these rules.
      return IsRulePair(classes[0], classes[1]);
    case QOR::RuleTypeKeepDistance:
      return std::ranges::all_of(classes, [](EntityClass entityClass) {
        return IsOneOf(entityClass, {EntityClass::Plane, EntityClass::Line, EntityClass::Point});
      });
    case QOR::RuleTypeKeepParallel:
    case QOR::RuleTypeKeepPlanarAngle:
    case QOR::RuleTypeKeepPerpendicular:
      return std::ranges::all_of(classes, [](EntityClass entityClass) {
        return IsOneOf(entityClass, {EntityClass::Plane, EntityClass::Cylinder, EntityClass::Cone, EntityClass::Torus,
                                     EntityClass::Line, EntityClass::Circle});
      });
    default:
      return true;
  }
}

bool IsRuleSubtypeValid(QOR::RuleType type, QOR::ReferenceSubtype subtype, const std::vector<EntityClass>& classes) {
  switch (subtype) {
    case QOR::ReferenceSubtypeBoundary:
      return true;
    case QOR::ReferenceSubtypeCentre:
      return (type == QOR::RuleTypeDoNotMove || type == QOR::RuleTypeTranslateInDir ||
              type == QOR::RuleTypeMinimiseTranslation) &&
             IsOneOf(classes[0], {EntityClass::Circle, EntityClass::Sphere, EntityClass::Torus});
    case QOR::ReferenceSubtypeAxis:
      // Relies on the order of the rule types: every type up to this one may take an axis. Moving
      // a type across that border changes what is accepted.
      return type <= QOR::RuleTypeMinimiseTranslation &&
             IsOneOf(classes[0], {EntityClass::Cylinder, EntityClass::Cone, EntityClass::Torus, EntityClass::Circle});
  }
  return false;
}

}  // namespace

ReferenceRecord::ReferenceRecord(const ReferenceBase& reference)
    : instance(reference.GetInstance()), reference(&reference) {
  // A loop or a class is named by its object and gets no entity, so checks that read the entity
  // have to allow for the object first.
  if (reference.IsLoopReference() || reference.IsEquivalenceClassReference()) {
    referencedObject = reference.GetReferencedObject();
  } else {
    entity = reference.GetEntityTag();
    behaviour = reference.GetBehaviour();
  }
}

ReferenceAnalyser::ReferenceAnalyser(Interaction* interaction, std::vector<ReferenceRecord> records)
    : interaction_(interaction), records_(std::move(records)) {
  // Runs once, after the records are in place; changing them later would leave the counts and
  // positions stale.
  Analyse();
}

std::vector<ReferenceRecord> ReferenceAnalyser::MakeReferenceRecords(
    const std::vector<const ReferenceBase*>& references, const ReferenceBase* another) {
  std::vector<ReferenceRecord> records;
  records.reserve(references.size() + (another ? 1 : 0));
  for (const ReferenceBase* const reference : references) {
    // A missing reference still takes up a record, so that those behind it keep their positions.
    // The check for an exempt third reference counts on that.
    records.push_back(reference ? ReferenceRecord(*reference) : ReferenceRecord());
  }
  if (another) records.emplace_back(*another);
  return records;
}

void ReferenceAnalyser::Analyse() {
  std::vector<std::pair<QORBody, int>> places;  // of the records, by position
  places.reserve(records_.size());
  std::set<Instance*, TaggedEntityPtrLessThan> instances;
  for (int position = 0; position < static_cast<int>(records_.size()); ++position) {
    const ReferenceRecord& record = records_[position];
    if (record.instance) {
      // A set, so two faces of the same instance count as one instance. Only references without an
      // instance are looked up by body.
      instances.insert(record.instance);
    } else if (!record.referencedObject) {
      const QORBody body = BaseOf(interaction_)->EntityGetParentBody(record.entity);
      if (body.IsNotNull()) {
        places.emplace_back(body, position);
      } else {
        ++bodylessCount_;
      }
    }
    if (const auto* const loop = dynamic_cast<const Loop*>(record.referencedObject)) {
      // A loop adds one place for each of its edges, all with the position of the loop itself, as
      // it has no entity of its own to ask for a body.
      for (const Reference* const edge : loop->GetReferences()) {
        places.emplace_back(BaseOf(interaction_)->EntityGetParentBody(edge->GetEntityTag()), position);
      }
    }
    if (record.behaviour == QOR::ReferenceBehaviourPositioning) ++positioningCount_;
    if (record.reference && record.reference->IsCoplaxisPlaneReference()) ofCoplaxisPlanes_.insert(position);
  }
  // Brings the places of one body together, so that the loop below makes only one part for each
  // body.
  std::ranges::sort(places);
  instanceCount_ = static_cast<int>(instances.size());
  hasBodies_ = !places.empty();
  // Anything outside a plain set of bodies ends the analysis here: the references do not count as
  // one part, and no profile or sketch positions are noted.
  if (!hasBodies_ || positioningCount_ > 0 || instanceCount_ > 0 || bodylessCount_ > 0) return;

  std::optional<QORPart> first;
  for (auto place = places.begin(); place != places.end();) {
    const QORBody body = place->first;
    QORPart part(interaction_, body, true);
    for (; place != places.end() && place->first == body; ++place) {
      // The same position may come more than once through the edges of a loop; the set keeps it
      // once.
      if (part.GetProfile()) inProfile_.insert(place->second);
      if (part.GetSketch()) inSketch_.insert(place->second);
    }
    // Bodies may differ as long as their parts compare equal; the first that does not ends the
    // search before a single part is declared.
    if (first && !(part == *first)) return;
    if (!first) first = std::move(part);
  }
  isSinglePart_ = true;
}

bool ReferenceAnalyser::HasDuplicateReferences(const std::vector<ReferenceRecord>& records) {
  for (auto record = records.begin(); record != records.end(); ++record) {
    // Each record is compared with those behind it, so in A, B, A the first already finds the
    // third. An empty or single list has no duplicates.
    if (std::find(record + 1, records.end(), *record) != records.end()) return true;
  }
  return false;
}

// One for each record; none for objects, and for entities that the constraint library does not take.
std::vector<EntityClass> ReferenceAnalyser::FindConstrainableClasses() const {
  std::vector<EntityClass> classes;
  classes.reserve(records_.size());
  for (const ReferenceRecord& record : records_) {
    EntityClass found{};
    Geometry::FindConstrainableGeomClassFromEntity(record.entity, &found, nullptr);
    // Added for every record, found or not, so that the class at an index belongs to the record at
    // the same index.
    classes.push_back(found);
  }
  return classes;
}

bool ReferenceAnalyser::WouldReferenceCombinationBeValid(QOR::RelationType type, bool checksContext,
                                                         QOR::ResultType* result) const {
  QOR::ResultType code = QOR::ResultTypeSuccess;
  // The first failure decides the code: class types are only judged once the relation itself is
  // valid, so a conflict hides a bad combination of classes.
  if (!IsRelationValid(type, checksContext)) {
    code = QOR::ResultTypeConflict;
  } else if (!AreEquivalenceClassTypesValid(type)) {
    code = QOR::ResultTypeClassCombinationInvalid;
  }
  if (result) *result = code;
  return code == QOR::ResultTypeSuccess;
}

bool ReferenceAnalyser::IsRelationValid(QOR::RelationType type, bool checksContext) const {
  const RelationTraits& traits = TraitsOf(type);
  const std::size_t count = records_.size();
  // With two references in the traits, three pass only if the type takes more, and one never does.
  const bool hasCount = count == traits.references || (traits.takesMoreReferences && count > traits.references);
  if (!hasCount || HasDuplicateReferences(records_) || !AreRelationGeometriesValid(type)) return false;

  if (checksContext && !isSinglePart_) {
    // Counts what can move on its own. Two faces of one instance give 1, so a distance between
    // them is refused, while faces of two instances give 2.
    const int freeCount = bodylessCount_ + instanceCount_;
    // These need no second partner: a fixed relation holds against nothing else, and a radius
    // belongs to one entity. The radius loses this as soon as an instance is involved.
    const bool canStandAlone =
        type == QOR::RelationTypeFixed || (type == QOR::RelationTypeRadius && instanceCount_ == 0);
    if (!HasNoBodies() || (freeCount < 2 && !canStandAlone)) return false;
  }
  // A third reference that is no end, such as a direction, may lie outside the profile or sketch
  // of the others.
  const bool isThirdExempt = traits.third != RelationTraits::Third::End;
  const bool arePlanesExempt = type == QOR::RelationTypePerpendicular || type == QOR::RelationTypeCoincident;
  return AreProfileAndSketchReferencesConsistent(isThirdExempt, arePlanesExempt);
}

bool ReferenceAnalyser::AreRelationGeometriesValid(QOR::RelationType type) const {
  const auto namesSomething = [](const ReferenceRecord& record) { return record.entity || record.referencedObject; };
  if (!std::ranges::all_of(records_, namesSomething)) return false;
  // Rigid asks nothing of the shapes, so any entity or object will do once each record names
  // something.
  if (type == QOR::RelationTypeRigid) return true;

  const std::vector<EntityClass> classes = FindConstrainableClasses();
  BXUtils bx;
  for (std::size_t i = 0; i < records_.size(); ++i) {
    const ReferenceRecord& record = records_[i];
    // Offsets have their own test of classes below; objects and edges of loops are judged by what
    // they stand for, not by a class.
    const bool needsClass = type != QOR::RelationTypeOffset && !record.referencedObject && !IsLoopEdge(record);
    if (needsClass && classes[i] == EntityClass::None) return false;
    if (!bx.EntityIsEdge(record.entity)) continue;
    // An edge also depends on its source entities, so one of them that is not constrainable
    // refuses the relation. An edge without sources passes.
    const bool areConstrainable = std::ranges::all_of(interaction_->GetSourceEntities(record.entity), [](int source) {
      return Geometry::FindConstrainableGeomClassFromEntity(source, nullptr, nullptr);
    });
    if (!areConstrainable) return false;
  }
  return type != QOR::RelationTypeOffset || IsOffsetValid(classes);
}

// Between two entities, or between rows of edges, of which some may have gone: all as objects, or all by their edges.
// Surfaces without a class are judged by their shape when the offset is measured.
bool ReferenceAnalyser::IsOffsetValid(const std::vector<EntityClass>& classes) const {
  const auto objectCount = std::ranges::count_if(records_, &ReferenceRecord::referencedObject);
  const auto loopEdgeCount = std::ranges::count_if(records_, IsLoopEdge);
  const auto count = static_cast<std::ptrdiff_t>(records_.size());
  std::set<const Loop*> loops;
  for (const ReferenceRecord& record : records_) {
    const auto* const loop = dynamic_cast<const Loop*>(record.referencedObject);
    // A set, so a loop named by many of its edges is looked at once. Records without a loop add a
    // null, which the next test lets through.
    loops.insert(loop ? loop : GetOwningLoop(record));
  }
  const auto isRow = [this](const Loop* loop) {
    return !loop || !interaction_->GetProfileModelUtils().ComputeLoopTopology(*loop).edges.empty();
  };
  // A row whose edges have all gone has nothing left to offset from.
  if (!std::ranges::all_of(loops, isRow)) return false;
  // Kinds do not mix: two loops beside one plain entity give 2 objects out of 3 and are refused.
  // Rows named by their edges may have any number of them, rows named as objects at most three.
  if (loopEdgeCount > 0) return loopEdgeCount == count;
  if (objectCount > 0) return objectCount == count && count <= 3;
  if (count != 2) return false;

  const EntityClass a = classes[0], b = classes[1];
  const auto isOffsetOf = [](EntityClass offset, EntityClass base) {
    return offset == EntityClass::OffsetCurve && BXUtils::IsEllipseOrSplineCurveClass(base);
  };
  // Equal classes pass, and so does a surface without a class. Otherwise only an offset curve fits
  // an ellipse or spline, whichever comes first.
  return a == b || a == EntityClass::None || b == EntityClass::None || isOffsetOf(a, b) || isOffsetOf(b, a);
}

bool ReferenceAnalyser::AreEquivalenceClassTypesValid(QOR::RelationType type) const {
  std::vector<EquivalenceClass::RelationEnd> ends;  // none without a class
  for (std::size_t i = 0; i < records_.size(); ++i) {
    const ReferenceRecord& record = records_[i];
    EquivalenceClass* found = nullptr;
    if (!record.reference || !record.reference->IsEquivalenceClassHeadReference(&found)) continue;
    // Sized on the first class found, and without effect after that. Positions without a class
    // keep their default, so that each end still matches its record.
    ends.resize(records_.size());
    ends[i] = {found->GetClassType(), BXUtils().EntityGetGeometryClass(record.entity)};
  }
  // Without any class there is nothing to object to, and the kinds of classes are left out of the
  // answer.
  return ends.empty() || EquivalenceClass::IsRelationTypeValidBetweenClasses(type, ends);
}

// What belongs to a profile or to a sketch has all else in one too.
bool ReferenceAnalyser::AreProfileAndSketchReferencesConsistent(bool isThirdExempt, bool arePlanesExempt) const {
  const auto isComplete = [&](const std::set<int>& positions) {
    // No member at all is as good as all of them; only a mixture is refused. With positions 0 and
    // 1 in a sketch and three records, the answer is false unless the third is exempt.
    if (positions.empty()) return true;
    for (int position = 0; position < static_cast<int>(records_.size()); ++position) {
      const bool isExempt =
          (isThirdExempt && position == 2) || (arePlanesExempt && ofCoplaxisPlanes_.contains(position));
      if (!isExempt && !positions.contains(position)) return false;
    }
    return true;
  };
  return isComplete(inProfile_) && isComplete(inSketch_);
}

bool ReferenceAnalyser::WouldRuleReferenceCombinationBeValid(QOR::RuleType type, QOR::ReferenceSubtype subtype) const {
  // Guards the table lookup below, which has no entry from this type on.
  if (type < 0 || type >= QOR::RuleTypeKeepPatternSpacing) return false;
  const std::size_t count = kRuleReferences[type];
  if (records_.size() != count || HasDuplicateReferences(records_)) return false;

  const std::vector<EntityClass> classes = FindConstrainableClasses();
  // Unlike relations, rules have no exception for objects or loop edges: each record needs a
  // class. The subtype and geometry tests below index the classes and rely on the count checked
  // above.
  if (std::ranges::find(classes, EntityClass::None) != classes.end()) return false;
  if (!IsRuleSubtypeValid(type, subtype, classes) || !AreRuleGeometriesValid(type, classes)) return false;
  if (isSinglePart_) return AreProfileAndSketchReferencesConsistent(type == QOR::RuleTypeKeepPlanarAngle, false);
  // Outside a single part a rule needs two things that can move on their own, unless it takes only
  // one reference.
  return HasNoBodies() && (bodylessCount_ + instanceCount_ >= 2 || count == 1);
}

bool ReferenceAnalyser::WouldDimensionEndCombinationBeValid(QOR::DimensionType type,
                                                            const std::vector<DimensionEndDef>& ends,
                                                            QOR::ResultType& result) {
  const auto isValid = [](const DimensionEndDef& end) {
    const bool isSimple = end.type == QOR::DimensionEndTypeSimple;
    const std::vector<ReferenceRecord> records =
        MakeReferenceRecords({end.definingRefs.begin(), end.definingRefs.end()}, nullptr);
    // A simple end is one point, so a second reference makes it invalid before any geometry is
    // read. Other ends may have several references of any constrainable class.
    if (isSimple && records.size() != 1) return false;
    return !HasDuplicateReferences(records) && std::ranges::all_of(records, [isSimple](const ReferenceRecord& record) {
      EntityClass geometry{};
      return Geometry::FindConstrainableGeomClassFromEntity(record.entity, &geometry, nullptr) &&
             (!isSimple || geometry == EntityClass::Point);
    });
  };
  const bool isDistance = type == QOR::DimensionTypeHorizontalDistance || type == QOR::DimensionTypeVerticalDistance;
  // Horizontal and vertical distances run between exactly two ends; for other types the number of
  // ends is not checked here.
  const bool hasEnds = !isDistance || ends.size() == 2;
  const bool areValid = hasEnds && std::ranges::all_of(ends, isValid);
  result = areValid ? QOR::ResultTypeSuccess : QOR::ResultTypeConflict;
  return areValid;
}

}  // namespace VOVERAD019
