#pragma once

#include <array>
#include <set>

#include "interaction/Instance.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "interaction/geometry/OwnedGeometry.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// Of an interaction's objects, also of such as are broken in a chosen way. Those are not registered, and all that is
// overwritten is unreported.
class ObjectTester {
 public:
  // Parts, and where they are placed. Null for a kind that is not known.
  static Part* TestGetPart(const Instance& instance) { return instance.GetQORPart().GetPart(); }
  static void TestSetInstance(Part& part, int index, Instance* instance) { part.instances_[index] = instance; }
  static void TestSetProfile(Part& part, int index, Profile* profile) { part.profiles_[index] = profile; }
  static void TestSetSketch(Part& part, int index, ThreeDSketch* sketch) { part.sketches_[index] = sketch; }
  static void TestSetInvalidPartTag(QORPart& part, Part* other);
  static Instance* TestCreateInvalid(int kind, Interaction* interaction, Part* part, Part* otherPart);
  static Instance* TestCreateInvalid(int kind, Interaction* interaction, const QORBody& body,
                                     const KernelMatrix* transform, Reference* reference);
  static void TestDestroyInvalid(Instance& instance) { instance.Destroy(); }

  // References, and points and frames that the interaction owns.
  static Reference* TestCreate(Interaction* interaction, int entity, Instance* instance);  // whatever the entity
  // Loses the first that is chosen.
  static void TestDangling(OwnedGeometry& geometry, bool owner, bool point, bool proxy);
  // Whether they compare alike once the first has this frame. False unless the other one is that of a body.
  static bool TestComparisonMethodWithBodyCSys(CoordinateSystem& system, const CoordinateSystem* other,
                                               Reference* origin, const std::array<Reference*, 3>& axes);

  // Relations.
  static bool TestHasExplicitHalfSpace(const Relation& relation, Reference* reference) {
    return relation.fields_.details->halfSpaces.contains(reference);
  }
  static bool TestRemoveReferenceHelpData(Relation& relation, Reference* reference);  // false when there is none
  // Without a type (1), or with two references too many, which are null (2).
  static Relation* TestCreateInvalid(int kind, Interaction* interaction, QOR::RelationType type, double value,
                                     const Relation::References& references);
  static void TestDestroyInvalid(Relation& relation, int kind);

  // What the interaction knows.
  static std::set<int> TestGetModelDataCacheBreakers(Interaction& interaction);
  static Reference* TestGetSelectedReference(const SelectionManager& selection, int index);  // null outside the list
  static int TestGetSelectedReferenceCount(const SelectionManager& selection) {
    return static_cast<int>(selection.GetSelectedReferences().size());
  }
};

}  // namespace VOVERAD019
