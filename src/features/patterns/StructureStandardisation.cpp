/*
 * Turns loose members into nested mirrors: where one side of an outer mirror holds all that
 * another mirror is made of, that mirror takes their place, and a reflected image of it takes the
 * place of their partners. Each pass sorts the mirrors, picks the closest holders of each, and
 * lets Reflection make the image before the outer mirror is changed. New and changed mirrors are
 * gathered in the result, and new ones call for another pass. A failure ends the work, but nothing
 * made up to then is taken back.
 */
#include "features/patterns/StructureStandardisation.h"

#include <algorithm>
#include <array>
#include <map>
#include <tuple>

#include "adaptors/kernel/BXUtils.h"
#include "features/patterns/Mirror.h"
#include "geometry/Xform.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {
namespace {

using Mirrors = std::vector<Mirror*>;
using Nesting = std::vector<std::pair<Mirror*, Mirrors>>;  // each mirror with those that hold it on one side

// What holds another one has more members, and comes later.
Mirrors SortMirrors(Mirrors mirrors) {
  // Mirrors that are not persistent take no part, neither as holders nor as nested ones.
  std::erase_if(mirrors, [](const Mirror* mirror) { return !mirror->IsPersistent(); });
  std::ranges::sort(mirrors, {},
                    [](const Mirror* mirror) { return std::tuple(mirror->GetLeafMemberCount(), mirror->GetId()); });
  return mirrors;
}

// Without those that hold another holder, and without those that hold several mirrors next to each other.
Nesting FindImmediateContainers(const Mirrors& mirrors) {
  Nesting nesting;
  for (auto nested = mirrors.begin(); nested != mirrors.end(); ++nested) {
    Mirrors& holders = nesting.emplace_back(*nested, Mirrors()).second;
    // Without leaves it would seem to be held by every mirror, and an empty place would match any
    // other empty place.
    if ((*nested)->GetLeafMemberCount() == 0 || (*nested)->HasMissingMembers()) continue;
    // Only later mirrors can be holders, which also leaves out the mirror itself. One that is
    // already nested is not found again, since its holder then has the mirror as a direct member
    // and no longer its parts.
    std::copy_if(nested + 1, mirrors.end(), std::back_inserter(holders),
                 [nested](const Mirror* other) { return other->HasOccurrenceContaining(**nested); });
  }
  std::map<Mirror*, int> uses;
  for (auto& [nested, holders] : nesting) {
    std::set<Mirror*> further;
    for (const auto& [other, above] : nesting) {
      // If A is in B and both are in C, A starts with B and C, and B with C; so C is dropped for
      // A. Holders come later in the list, so theirs are still untrimmed when read here.
      if (std::ranges::count(holders, other)) further.insert(above.begin(), above.end());
    }
    std::erase_if(holders, [&further](Mirror* holder) { return further.contains(holder); });
    for (Mirror* const holder : holders) ++uses[holder];
  }
  for (auto& [nested, holders] : nesting) {
    // Needs the final counts of all mirrors, hence a loop of its own.
    std::erase_if(holders, [&uses](Mirror* holder) { return uses[holder] > 1; });
  }
  return nesting;
}

// The image of one nested mirror, with those of the mirrors in it.
class Reflection {
 public:
  Reflection(Mirror& outer, int side, StandardisedStructures& done)
      : interaction_(*outer.GetInteraction()), done_(done) {
    const StructureObject::Occurrences& sides = outer.GetStructureMembers();
    // Partners are taken by index, so both sides must have the same number of places.
    for (std::size_t i = 0; i < sides[side].size(); ++i) Pair(sides[side][i], sides[1 - side][i]);
    Dir normal, ignored;
    Vec point;
    const Reference* const plane = outer.GetMirrorPlaneReference();
    // Stays false when there is no plane, no frame or no reflection, and then MakeImage gives
    // null.
    isKnown_ = plane && BXUtils().PlaneGetFrame(GeometryOf(*plane), normal, ignored, point) &&
               Xform::CreateReflection(reflection_, point, normal);
  }

  Mirror* MakeImage(const Mirror& mirror) {
    const Reference* const plane = mirror.GetMirrorPlaneReference();
    if (!isKnown_ || !plane) return nullptr;
    std::array<Mirror::Side, 2> sides;
    for (std::size_t side = 0; side < sides.size(); ++side) {
      for (Object* const member : mirror.GetStructureMembers()[side]) {
        // One member without an image is enough to give up. An image already made for a mirror
        // further in remains, and remains listed as created.
        if (!FindImage(member)) return nullptr;
        sides[side].push_back(images_[member]);
      }
    }
    // Comes after the members, so that no plane is copied when one of them has no image.
    Reference* const image = ReflectPlane(*plane);
    QOR::ResultType result = QOR::ResultTypeSuccess;
    Mirror* const made = image ? Mirror::Create(&interaction_, image, sides[0], sides[1], result) : nullptr;
    if (!made || result) return nullptr;
    done_.created.insert(made);
    return made;
  }

 private:
  static int GeometryOf(const Reference& plane) {
    int geometry = 0;
    BXUtils().EntityGetGeometryDefinition(plane.GetEntityTag(), &geometry);
    return geometry;
  }

  // With what stands in both.
  void Pair(Object* object, Object* partner) {
    if (!object) return;
    // The partner may be null, which is still a known image: the place on the other side is empty.
    images_[object] = partner;
    const auto *const mirror = dynamic_cast<const Mirror*>(object), *const other = dynamic_cast<const Mirror*>(partner);
    // Mirrors of different size correspond as wholes, but what is in them cannot be paired by
    // index.
    if (!mirror || !other || mirror->GetPairCount() != other->GetPairCount()) return;
    for (int i = 0; i < mirror->GetPairCount(); ++i) {
      Pair(mirror->GetSide1Objects()[i], other->GetSide1Objects()[i]);
      Pair(mirror->GetSide2Objects()[i], other->GetSide2Objects()[i]);
    }
  }

  // A mirror without one gets one.
  bool FindImage(Object* member) {
    if (images_.contains(member)) return true;
    const auto* const mirror = dynamic_cast<const Mirror*>(member);
    // Happens when a smaller mirror was put into this one earlier in the pass, while the outer one
    // still holds its parts loose. MakeImage then calls itself for it.
    Mirror* const image = mirror ? MakeImage(*mirror) : nullptr;
    if (image) images_[member] = image;
    return image != nullptr;
  }

  Reference* ReflectPlane(const Reference& plane) {
    int copy = 0;
    if (!BXUtils().EntityTransformCopy(GeometryOf(plane), reflection_, copy) || !copy) return nullptr;
    const QORBody body = BaseOf(interaction_).EntityGetParentBody(plane.GetEntityTag());
    // The copy goes into the body of the original plane, where there is one.
    if (body.IsNotNull()) body.AddGeometry(copy);
    return Reference::Create(&interaction_, copy, plane.GetInstance());
  }

  Interaction& interaction_;
  StandardisedStructures& done_;
  Xform reflection_;
  bool isKnown_ = false;
  std::map<Object*, Object*> images_ = {{nullptr, nullptr}};  // what is missing has none, and may have lost its own
};

// Where the object stands on a side, or all that is in it. False when something does not.
bool FindPlaces(const Mirror::Side& side, Object* object, std::set<std::size_t>& places) {
  if (!object) return true;
  const auto found = std::ranges::find(side, object);
  // A mirror that stands on the side as a whole takes one place, and its members are not looked
  // for.
  if (found != side.end()) {
    places.insert(found - side.begin());
    return true;
  }
  const auto* const mirror = dynamic_cast<const Mirror*>(object);
  // Descends into mirrors nested meanwhile, down to the parts that still stand loose on this side.
  // Places found before a failure stay in the set.
  return mirror && std::ranges::all_of(mirror->GetStructureMembers(), [&](const std::vector<Object*>& members) {
           return std::ranges::all_of(members, [&](Object* member) { return FindPlaces(side, member, places); });
         });
}

bool StandardiseNestedMirror(Mirror& outer, Mirror& nested, StandardisedStructures& done) {
  for (const int side : {0, 1}) {
    // New for each side, so that places from a failed search on the first do not mix with the
    // second.
    std::set<std::size_t> places;
    if (!FindPlaces(outer.GetStructureMembers()[side], &nested, places)) continue;
    Mirror* const image = Reflection(outer, side, done).MakeImage(nested);
    std::vector<StructureObject*> members = {&nested, image};
    // The new members go by the sides of the outer mirror: if the nested one is on side 1, its
    // image belongs on side 0 and has to come first.
    if (side == 1) std::ranges::reverse(members);
    // The image is tested first, because the replacement links each new member and cannot take
    // null.
    if (!image || !outer.ReplaceMembersWithStructureObjects(places, members)) return false;
    done.changed.insert(&outer);
    return true;
  }
  return false;
}

}  // namespace

// What was nested may itself hold others then.
bool StandardiseStructure(Interaction& interaction, StandardisedStructures& done) {
  constexpr int kMostPasses = 10;
  std::size_t known = 0;
  // The first pass always runs. If it makes two mirrors, a second follows; if that makes none, the
  // count is no longer above the known one and the loop ends. What the caller's set held before
  // does not count as new.
  for (int pass = 0; pass == 0 || (pass < kMostPasses && done.created.size() > known); ++pass) {
    known = done.created.size();
    // Worked out anew in each pass, so that images made in the last one can be nested or hold
    // others. Within a pass the list is a copy, and mirrors created meanwhile do not disturb it.
    for (const auto& [nested, holders] : FindImmediateContainers(SortMirrors(BaseOf(interaction).GetMirrors()))) {
      for (Mirror* const outer : holders) {
        if (!StandardiseNestedMirror(*outer, *nested, done)) return false;
      }
    }
  }
  return true;
}

}  // namespace VOVERAD019
