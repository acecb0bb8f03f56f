// Whether references or patterns can be the occurrences of a pattern. Each entry answers with its result alone.

#include <algorithm>
#include <numbers>
#include <optional>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "api/Entries.h"
#include "api/InputChecks.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "geometry/Rot.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/QORPart.h"

namespace VOVERAD019::Implementation {
namespace {

// What all occurrences have in common, as far as they are known.
struct Common {
  QORBody body;              // or one of the same part; null at first
  std::vector<int> classes;  // of the member at each place, 0 while it is missing everywhere
};
// Sets both how TakeMember numbers geometry and which entities it admits. Kernel uses the numbers
// of EntityAskKernelClass and Own the values of EntityClass, so lists of classes from the two
// forms must not be mixed.
enum class ClassForm { Kernel, Own };

// Equal bodies pass at once. Different ones must both have a part, and the same one, so two bodies
// without a part do not count as being together.
bool AreInOnePart(Interaction& interaction, const QORBody& a, const QORBody& b) {
  if (a == b) return true;
  const QORPart first(&interaction, a, false), second(&interaction, b, false);
  return first.GetPart() && first.GetPart() == second.GetPart();
}

// Entities of profiles repeat within their profile or sketch.
bool BelongTogether(Interaction& interaction, const QORBody& a, const QORBody& b) {
  // A wire body does not go with one that is none. Two wire bodies must agree in both profile and
  // sketch, while other bodies need only share a part.
  if (a == b) return true;
  if (a.IsWireBody() != b.IsWireBody()) return false;
  if (!a.IsWireBody()) return AreInOnePart(interaction, a, b);
  const QORPart first(&interaction, a, false), second(&interaction, b, false);
  return first.GetProfile() == second.GetProfile() && first.GetSketch() == second.GetSketch();
}

// Whether the solver of profiles repeats that curve. Kernel classes have no conics, and points are left to the newer
// form.
bool CanSolve(const Interaction& interaction, EntityClass geometry, ClassForm form) {
  // Lines and circles pass with every solver and in both forms. The 3D solver takes nothing more.
  // Otherwise ellipses pass in both forms too, and the other three kinds in the Own form alone.
  if (geometry == EntityClass::Line || geometry == EntityClass::Circle) return true;
  if (BaseOf(&interaction)->GetProfileSolverType() == ProfileSolverType3D) return false;
  constexpr EntityClass kOthers[] = {EntityClass::Bcurve, EntityClass::Point, EntityClass::Conic};
  return geometry == EntityClass::Ellipse || (form == ClassForm::Own && std::ranges::count(kOthers, geometry));
}

// Faces may repeat in both forms. Beyond them, Kernel admits edges of wire bodies, while Own
// admits whatever is not a vertex, provided its body belongs to a profile or sketch.
bool CanRepeat(Interaction& interaction, int entity, const QORBody& body, ClassForm form) {
  const EntityClass kind = BaseOf(interaction).GetBXUtils().EntityGetClass(entity);
  if (kind == EntityClass::Face) return true;
  if (form == ClassForm::Kernel) return kind == EntityClass::Edge && body.IsWireBody();
  return kind != EntityClass::Vertex && BaseOf(interaction).IsProfileOrSketchBody(body);
}

// False for a member that is not like those at its place of other occurrences.
bool TakeMember(Interaction& interaction, int tag, std::size_t place, ClassForm form, std::set<int>& entities,
                Common& common) {
  const auto* const reference = Find<Reference>(interaction, tag);
  if (!reference || reference->GetInstance()) return false;
  const int entity = reference->GetEntityTag();
  const QORBody body = QORBody::QORBodyOfEntity(entity);
  // The entity goes into the set last, after the tests of its body, and a failed insert means that
  // this occurrence names it twice. While common.body is null there is nothing yet to agree with.
  if (!body.IsNotNull() || !CanRepeat(interaction, entity, body, form) ||
      (common.body.IsNotNull() && !BelongTogether(interaction, common.body, body)) || !entities.insert(entity).second) {
    return false;
  }
  // This call gives the kind and also fills geometry, which the Kernel form needs for its number,
  // so it has to come first.
  BXUtils& kernel = BaseOf(interaction).GetBXUtils();
  int geometry = 0;
  const EntityClass kind = kernel.EntityGetGeometryDefinition(entity, &geometry);
  const int known = form == ClassForm::Kernel ? kernel.EntityAskKernelClass(geometry) : static_cast<int>(kind);
  // The list grows on demand, new places being 0. The first member at a place sets its class and
  // later ones must equal it. With {5, 0} and then {7, 9}, place 0 is set by 5 and tested by 7,
  // while place 1 is set by 9.
  if (common.classes.size() <= place) common.classes.resize(place + 1);
  if (common.classes[place] == 0) common.classes[place] = known;
  // CanSolve concerns wire bodies alone. The class is already recorded by then, so a refused
  // member can leave its mark in common.
  if (common.classes[place] != known || (body.IsWireBody() && !CanSolve(interaction, kind, form))) return false;
  common.body = body;
  return true;
}

// A zero is a missing member and needs allowZero. allowAllZero lets through a list that names no
// entity, an empty one included, but does not excuse zeros when allowZero is false. The set of
// entities starts afresh here, whereas common carries on from one occurrence to the next.
bool TakeOccurrence(Interaction& interaction, const Array<int>& references, ClassForm form, bool allowAllZero,
                    bool allowZero, Common& common) {
  std::set<int> entities;
  for (int i = 0; i < references.GetSize(); ++i) {
    if (references[i] ? !TakeMember(interaction, references[i], i, form, entities, common) : !allowZero) return false;
  }
  return allowAllZero || !entities.empty();
}

// With what came of it also when it was refused.
void CheckOccurrence(Interface& iface, const Array<int>& references, ClassForm form, int& patternBody,
                     Array<int>& classes, bool allowAllZero, bool allowZero, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  // Both values are read as the state left by earlier occurrences and written back as the new one,
  // so a caller can test occurrence after occurrence by handing them on.
  Common common{QORBody::FromTag(patternBody), FromHost(classes)};
  const bool isValid = TakeOccurrence(*interaction, references, form, allowAllZero, allowZero, common);
  result = isValid ? ResultTypeSuccess : ResultTypeNotFound;
  patternBody = common.body.tag();
  ToHost(common.classes, &classes);
}

// Lines give directions, and the circles of a profile centres. Elsewhere in the part any entity will do for the former.
bool IsAxisFit(Interaction& interaction, int count, int tag, const QORBody& body, bool isCentre) {
  // A single occurrence needs no axis, and then none may be given: count 1 fits tag 0 but not tag
  // 8, and count 3 the other way round.
  if (count <= 1) return tag == 0;
  const auto* const reference = Find<Reference>(interaction, tag);
  if (!reference) return false;
  const int entity = reference->GetEntityTag();
  // An entity reached through an instance does not count as being on the body, and must then be in
  // the same part as the body.
  const bool isOnBody = !reference->GetInstance() && BaseOf(interaction).EntityGetParentBody(entity) == body;
  if (!isOnBody && !(QORPart(&interaction, entity) == QORPart(&interaction, body, false))) return false;
  const EntityClass kind = BaseOf(interaction).GetBXUtils().EntityGetClass(entity);
  // A centre must be a circle even when it is not on the body itself.
  return isCentre ? kind == EntityClass::Circle : !isOnBody || kind == EntityClass::Line;
}

// Patterns of patterns.

QORBody BodyOf(Interaction& interaction, const Pattern& pattern) {
  // The first leaf reference that has an entity decides for the whole pattern, and leaves with tag
  // 0 are passed over. If none is left the result is a null body.
  std::vector<Reference*> references;
  pattern.GetAllLeafReferences(references, false);
  const auto first = std::ranges::find_if(references, [](const Reference* face) { return face->GetEntityTag() != 0; });
  return first == references.end() ? QORBody() : BaseOf(interaction).EntityGetParentBody((*first)->GetEntityTag());
}

// The axis, or the directions along which there is more than one occurrence.
std::vector<Dir> GetDirections(const Pattern& pattern) {
  // The x direction comes before the y direction, and AreChildrenAlike compares the lists in that
  // order. A grid of 3 by 1 gives one direction, and one of 1 by 1 gives none.
  std::vector<Dir> directions;
  Vec position;
  Dir direction;
  if (const auto* const circle = dynamic_cast<const CircularPattern*>(&pattern)) {
    if (circle->GetAxis(position, direction)) directions.push_back(direction);
  } else if (const auto* const grid = dynamic_cast<const RectangularPattern*>(&pattern)) {
    if (grid->GetXCount() > 1 && grid->GetXDir(direction)) directions.push_back(direction);
    if (grid->GetYCount() > 1 && grid->GetYDir(direction)) directions.push_back(direction);
  }
  return directions;
}

// A circular pattern and a grid fit neither branch and are refused. Counts must be equal exactly,
// while spacings go through the angular or the linear comparison.
bool AreSpacedAlike(const Pattern& a, const Pattern& b) {
  const auto *const circle = dynamic_cast<const CircularPattern*>(&a), *const otherCircle =
                                                                           dynamic_cast<const CircularPattern*>(&b);
  const auto *const grid = dynamic_cast<const RectangularPattern*>(&a), *const otherGrid =
                                                                            dynamic_cast<const RectangularPattern*>(&b);
  if (circle && otherCircle) {
    return circle->GetOccurrenceCount() == otherCircle->GetOccurrenceCount() &&
           IsEqualAngular(circle->GetSpacing(), otherCircle->GetSpacing()) &&
           circle->IsClosed() == otherCircle->IsClosed();
  }
  return grid && otherGrid && grid->GetXCount() == otherGrid->GetXCount() &&
         grid->GetYCount() == otherGrid->GetYCount() && IsEqualLinear(grid->GetXSpacing(), otherGrid->GetXSpacing()) &&
         IsEqualLinear(grid->GetYSpacing(), otherGrid->GetYSpacing());
}

// How the whole pattern turns from one child to the next.
struct Turn {
  int axisReference = 0;  // 0 for none
  // In radians, from one place to the next, whether or not there is a child at that place.
  double angle = 0;
};

// Grids turn only about lines, and in a profile about the centres of circles.
bool CanTurn(const Pattern& child, EntityClass axis, const QORBody& body) {
  // Circular children may turn about any axis. For grids the body decides, and one that is neither
  // wire nor solid sets no condition.
  if (child.GetType() == ObjectTypeCircularPattern) return true;
  return body.IsWireBody() ? axis == EntityClass::Circle : !body.IsSolidBody() || axis == EntityClass::Line;
}

// The first child tells how the others are. Their directions turn with the pattern.
bool AreChildrenAlike(Interaction& interaction, const Array<Array<int>>& occurrences, const Turn& turn, QORBody& body) {
  const auto* const reference = Find<Reference>(interaction, turn.axisReference);
  // Tag 0 means that nothing turns, but a tag that finds no reference is refused, so that it is
  // not taken for no axis.
  if (turn.axisReference && !reference) return false;
  GeometryDefinition axis;
  const EntityClass axisKind =
      reference ? BaseOf(interaction).GetBXUtils().EntityGetGeometryDefinition(reference->GetEntityTag(), axis)
                : EntityClass::None;
  std::set<int> tags;
  const Pattern* first = nullptr;
  int firstPlace = 0;
  for (int i = 0; i < occurrences.GetSize(); ++i) {
    // An occurrence holds exactly one tag, which may be 0. Missing children are skipped before the
    // test for duplicates, so there can be several of them.
    if (occurrences[i].GetSize() != 1) return false;
    const int tag = occurrences[i][0];
    if (tag == 0) continue;
    const auto* const child = Find<Pattern>(interaction, tag);
    if (!tags.insert(tag).second || !child ||
        child->GetMemberObjectType() == StructureObject::MemberObjectType::Structures) {
      return false;
    }
    if (!first) {
      first = child;
      firstPlace = i;
    }
    const QORBody own = BodyOf(interaction, *child);
    // The first child that has a body sets it, and the caller then tests its axis against that
    // body.
    if (!body.IsNotNull()) body = own;
    if (reference && child != first && !CanTurn(*child, axisKind, body)) return false;
    // The turn follows places and not the number of children found. With children at places 1 and
    // 3 and an angle of pi/2, the second is expected to be turned by (3 - 1) * pi/2 = pi.
    const Rot turned = reference ? Rot(axis.axis, (i - firstPlace) * turn.angle) : Rot();
    const std::vector<Dir> expected = GetDirections(*first), directions = GetDirections(*child);
    // The first child is compared with itself here, without a turn, which still refuses it when it
    // has no direction. Lists of different length are unequal too.
    const bool isAlike = AreSpacedAlike(*first, *child) && AreInOnePart(interaction, body, own) && !expected.empty() &&
                         std::ranges::equal(expected, directions, [&turned](const Dir& before, const Dir& after) {
                           return AreDirsEqual(turned * before, after);
                         });
    if (!isAlike) return false;
  }
  return first != nullptr;
}

// What all that is there is: references, or patterns of one kind. None when they differ and when nothing is there.
std::optional<ObjectType> FindKind(const Interaction& interaction, const Array<Array<int>>& occurrences) {
  std::set<ObjectType> kinds;
  for (const Array<int>& occurrence : occurrences) {
    for (const int tag : occurrence) {
      const auto* const object = Find<Object>(interaction, tag);
      // A tag that finds no object still adds an entry, so that it is not passed over like a
      // missing member.
      if (tag) kinds.insert(object ? object->GetType() : ObjectType{});
    }
  }
  constexpr ObjectType kKinds[] = {ObjectTypeReference, ObjectTypeRectangularPattern, ObjectTypeCircularPattern};
  // The size is tested first because an empty set has no first element to read.
  if (kinds.size() != 1 || !std::ranges::count(kKinds, *kinds.begin())) return std::nullopt;
  return *kinds.begin();
}

bool AreOccurrences(Interaction& interaction, const Array<Array<int>>& occurrences, const Turn& turn, QORBody& body) {
  const std::optional<ObjectType> kind = FindKind(interaction, occurrences);
  if (!kind) return false;
  if (*kind != ObjectTypeReference) return AreChildrenAlike(interaction, occurrences, turn, body);
  // One Common serves all occurrences, so each is held against what the earlier ones have settled.
  // Missing members may pass, as FindKind has already made sure that there is at least one
  // reference.
  Common common;
  const bool areValid = std::ranges::all_of(occurrences, [&](const Array<int>& occurrence) {
    return TakeOccurrence(interaction, occurrence, ClassForm::Own, true, true, common);
  });
  body = common.body;
  return areValid;
}

}  // namespace

// For faces, and for edges of wire bodies. The classes handed on from call to call are kernel
// numbers.
void QueryOccurrenceReferencesAreValid(Interface& iface, const Array<int>& references, int& patternBody,
                                       Array<int>& classes, bool allowAllZero, bool allowZero, ResultType& result) {
  CheckOccurrence(iface, references, ClassForm::Kernel, patternBody, classes, allowAllZero, allowZero, result);
}

// Beyond faces it takes entities of profiles and sketches other than vertices, and the classes are
// EntityClass values.
void QueryProfileOccurrenceReferencesAreValid(Interface& iface, const Array<int>& references, int& patternBody,
                                              Array<int>& classes, bool allowAllZero, bool allowZero,
                                              ResultType& result) {
  CheckOccurrence(iface, references, ClassForm::Own, patternBody, classes, allowAllZero, allowZero, result);
}

// Asks for a direction and not for a centre, so an entity on the body itself has to be a line.
void QueryPatternAxisReferenceIsValid(Interface& iface, int count, int reference, int body, ResultType& result) {
  Answer(iface, result, [&](Interaction& interaction) {
    return IsAxisFit(interaction, count, reference, QORBody::FromTag(body), false);
  });
}

void QueryPatternOccurrencesAreValid(Interface& iface, const Array<Array<int>>& occurrences, int count,
                                     bool equalSpacing, double angle, int axisReference, ResultType& result) {
  // A result that is already set on entry is kept and nothing is tested.
  if (result) return;
  Answer(iface, result, [&](Interaction& interaction) {
    // Equal spacing shares out the full circle: 6 occurrences are pi/3 apart. For a count of 0 or
    // 1 the angle is 0, which also avoids dividing by zero.
    const double equalAngle = count > 1 ? 2 * std::numbers::pi / count : 0;
    QORBody body;
    // AreOccurrences has to run first because it fills the body. For a wire body the axis is then
    // the centre of a circle. IsBody is asked before IsWireBody since the body can still be null.
    return AreOccurrences(interaction, occurrences, {axisReference, equalSpacing ? equalAngle : angle}, body) &&
           IsAxisFit(interaction, count, axisReference, body, body.IsBody() && body.IsWireBody());
  });
}

void QueryRectangularPatternInputIsValid(Interface& iface, const Array<Array<int>>& occurrences, int xCount, int yCount,
                                         double, double, int xDirectionReference, int yDirectionReference,
                                         ResultType& result) {
  if (result) return;
  Answer(iface, result, [&](Interaction& interaction) {
    QORBody body;
    // The empty Turn means that children must keep the directions of the first one. Each direction
    // goes with its own count, so a pattern of 3 by 1 needs a reference for x and 0 for y.
    return AreOccurrences(interaction, occurrences, {}, body) &&
           IsAxisFit(interaction, xCount, xDirectionReference, body, false) &&
           IsAxisFit(interaction, yCount, yDirectionReference, body, false);
  });
}

}  // namespace VOVERAD019::Implementation
