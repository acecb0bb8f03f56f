/*
 * Turns the symmetries that a geometric find has tied to a seed into nested mirrors, or lengthens
 * those of an earlier find. The planes are sorted first, and their order then rules everything: it
 * gives the bits of a region number in ImageGroups and the depth of nesting in ChainMirrors, so
 * the two must work from the same list. ImageGroups gathers entities that are images of each
 * other, ChainMirrors reads these groups region by region and builds from the innermost plane
 * outwards. The chain is marked at the end, so that another seed of the same chain finds nothing
 * more to do.
 */
#include "features/patterns/MirrorFinder.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/StageTimer.h"
#include "features/patterns/Mirror.h"
#include "features/patterns/SymmetryChain.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/RelationshipFinder.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

using Pairs = std::vector<RefDefPair>;

// Each normal is compared with those before it, so at most three planes pass and a region number
// stays below 8.
bool IsSupported(Interaction& interaction) {
  const InteractionBase& base = BaseOf(interaction);
  const GeometricFindOptions& options = *base.GetGeometricFindOptions();
  const std::vector<Reference*>& planes = options.GetSymmetryPlanes();
  if (options.GetFindGeometricMirrorsMode() != QOR::FindGeometricMirrorsModeObjectBased || planes.empty() ||
      !base.GetProfiles().empty() || !base.GetThreeDSketches().empty()) {
    return false;
  }
  std::vector<Dir> normals;
  for (const Reference* const plane : planes) {
    if (plane->GetInstance() && !QORBody::BodyTagOfEntity(plane->GetEntityTag())) return false;
    const Dir normal = GeometryData(plane->GetRefDefPair()).GetDirection();
    const auto isSquare = [&normal](const Dir& other) { return AreDirsPerpendicular(normal, other); };
    if (!std::ranges::all_of(normals, isSquare)) return false;
    normals.push_back(normal);
  }
  return true;
}

// Those across the z axis first, then those across the y axis: the mirrors of later finds nest in the same way.
void SortByAxis(Pairs& planes) {
  // This sort settles the order of planes that tie in the stable sort below. There false comes
  // before true, hence the negations: a normal along z gives (false, true), along y (true, false)
  // and along x (true, true).
  std::ranges::sort(planes, RefDefPairLessThan());
  std::ranges::stable_sort(planes, {}, [](const RefDefPair& plane) {
    const Dir normal = GeometryData(plane).GetDirection();
    return std::pair(!AreDirsParallel(normal, GetZAxisDir()), !AreDirsParallel(normal, GetYAxisDir()));
  });
}

// Entities that are images of each other stand in one group, each at the place of its region. The planes cut space into
// regions: a bit for each plane, the last one the lowest, is set in front of it.
class ImageGroups {
 public:
  ImageGroups(GeometricFinder& finder, bool isFrontAmid, const Pairs& planes)
      : finder_(finder), isFrontAmid_(isFrontAmid), planes_(planes) {}

  // Within one symmetry an entity is used once, so a later pair that names it again is passed
  // over. This also drops an entity paired with itself, because its second insertion fails.
  void Add(const FoundRelationship& symmetry) {
    BXUtils kernel;
    std::set<RefDefPair, RefDefPairLessThan> seen;
    for (const auto& [a, b] : symmetry.GetPairsThatSatisfyRelationship()) {
      if (!seen.insert(a).second || !seen.insert(b).second) continue;
      if (kernel.EntityIsFaceEdgeOrVertex(a.entity) && kernel.EntityIsFaceEdgeOrVertex(b.entity)) Add(a, b);
    }
  }

  // Comes last: dropping the emptied groups shifts the numbers that groupOfPair_ holds, and the
  // list itself is moved out, so no Add may follow.
  std::vector<Pairs> TakeGroups() {
    std::erase_if(groups_, [](const Pairs& group) { return group.empty(); });
    return std::move(groups_);
  }

 private:
  // Wraps round to the largest std::size_t, which no index into the groups reaches.
  static constexpr std::size_t kNone = -1;

  // A pair goes in whole or not at all: if either entity has no region, the other is not stored
  // for its sake. Two known groups are joined, one known group takes in both, and otherwise a new
  // group is opened.
  void Add(const RefDefPair& a, const RefDefPair& b) {
    const std::optional<int> regionOfA = GetRegion(a), regionOfB = GetRegion(b);
    if (!regionOfA || !regionOfB) return;
    std::size_t group = GetGroup(a);
    const std::size_t other = GetGroup(b);
    if (group != kNone && other != kNone) return Merge(group, other);
    if (group == kNone) group = other;
    if (group == kNone) {
      group = groups_.size();
      // One place for each region, so 4 for two planes. A place counts as empty while its entity
      // is zero.
      groups_.emplace_back(std::size_t{1} << planes_.size());
    }
    Put(a, *regionOfA, group);
    Put(b, *regionOfB, group);
  }

  // An empty group is left behind, so that the others keep their numbers.
  void Merge(std::size_t group, std::size_t other) {
    // Without this return the exchange would strip the group of its places, and Put would then
    // write into an empty list.
    if (group == other) return;
    const Pairs moved = std::exchange(groups_[other], {});
    // The index is the region, so entities keep their place in the joined group. Where both groups
    // have filled the same place, the one moved here takes it.
    for (std::size_t region = 0; region < moved.size(); ++region) {
      if (moved[region].entity) Put(moved[region], static_cast<int>(region), group);
    }
  }

  void Put(const RefDefPair& pair, int region, std::size_t group) {
    groups_[group][region] = pair;
    groupOfPair_[pair] = group;
  }

  std::size_t GetGroup(const RefDefPair& pair) const {
    const auto found = groupOfPair_.find(pair);
    return found == groupOfPair_.end() ? kNone : found->second;
  }

  // None for what lies amid a plane, unless that counts as in front.
  std::optional<int> GetRegion(const RefDefPair& pair) {
    // The new entry holds no value yet, so the early return below leaves "none" on record and the
    // senses are not worked out again for that pair.
    const auto [known, isNew] = regionOfPair_.try_emplace(pair);
    if (!isNew) return known->second;
    int region = 0;
    for (const int sense : finder_.ComputeSensesAboutSymmetryPlanes(pair, planes_)) {
      if (sense == 0 && !isFrontAmid_) return std::nullopt;
      // Senses of 1, -1 and 1 about three planes give 1, then 2, then 5. A sense of 0 gets here
      // only if it counts as in front.
      region = 2 * region + (sense >= 0);
    }
    return known->second = region;
  }

  GeometricFinder& finder_;
  const bool isFrontAmid_;
  // The caller's list, not a copy: it must outlive this object and keep its order, or regions
  // already stored would no longer fit.
  const Pairs& planes_;
  std::vector<Pairs> groups_;
  std::map<RefDefPair, std::size_t, RefDefPairLessThan> groupOfPair_;
  std::map<RefDefPair, std::optional<int>, RefDefPairLessThan> regionOfPair_;
};

// The mirrors of one chain of symmetries.
class ChainMirrors {
 public:
  ChainMirrors(Interaction& interaction, const Pairs& planes, std::vector<Pairs> groups)
      : interaction_(interaction), groups_(std::move(groups)) {
    for (const RefDefPair& plane : planes) {
      planes_.push_back(Reference::Create(&interaction, plane.entity, plane.instance));
    }
  }

  void Make() {
    // A single plane without a reference stops it all, since each depth of the nesting needs its
    // own.
    if (groups_.empty() || std::ranges::count(planes_, nullptr)) return;
    Mirror* const existing = FindExistingMirror();
    MakeOrExtend(existing, 0, 0);
    if (!existing) return;
    objects.push_back(existing);
    // MakeOrExtend has listed the outermost mirror already if it grew. It is reported even if
    // nothing was added, but not twice.
    if (!std::ranges::count(found.existing, existing)) found.existing.push_back(existing);
  }

  MirrorFinder::Found found;
  std::vector<Object*> objects;  // new ones, and the outermost

 private:
  using Sides = std::array<Mirror::Side, 2>;  // behind the plane and in front of it

  // The mirror in the plane at a depth, within a region of the planes above. The new one, if it is new.
  struct Made {
    Mirror* created = nullptr;
    bool isChanged = false;
  };
  // Works depth first, so nested mirrors exist before the one that is to hold them, and they come
  // earlier in the list of created ones.
  Made MakeOrExtend(Mirror* existing, std::size_t depth, int region) {
    Made made;
    Sides sides;
    bool areNestedChanged = false;
    for (int side = 0; side < 2; ++side) {
      // Adds one bit just as GetRegion does. With two planes, side 1 at depth 0 gives part 1, and
      // side 0 below it gives part 2: in front of the first plane, behind the second.
      const int part = 2 * region + side;
      if (depth + 1 == planes_.size()) {
        sides[side] = GetReferences(part);
        continue;
      }
      Mirror* const nested = existing ? FindNestedMirror(existing->GetStructureMembers()[side], depth + 1) : nullptr;
      const Made below = MakeOrExtend(nested, depth + 1, part);
      areNestedChanged = areNestedChanged || below.isChanged;
      if (below.created) sides[side].push_back(below.created);
    }
    const bool hasMembers = !sides[0].empty() && !sides[1].empty();
    if (!hasMembers && !areNestedChanged) return made;
    if (existing) {
      // Answers false if the objects are there already, so a repeated find does not report the
      // mirror as changed.
      made.isChanged = existing->AddMirrorObjects(sides[0], sides[1]);
      if (made.isChanged) found.existing.push_back(existing);
      return made;
    }
    QOR::ResultType result = QOR::ResultTypeSuccess;
    made.created = Mirror::Create(&interaction_, planes_[depth], sides[0], sides[1], result);
    made.isChanged = made.created;
    if (made.created) {
      found.created.push_back(made.created);
      objects.push_back(made.created);
    }
    return made;
  }

  // Side by side with those of the other regions; null for an image that is missing.
  Mirror::Side GetReferences(int region) {
    Mirror::Side side;
    for (const Pairs& group : groups_) {
      const auto& [entity, instance] = group[region];
      side.push_back(entity ? Reference::Create(&interaction_, entity, instance) : nullptr);
    }
    return side;
  }

  Mirror* FindNestedMirror(const Mirror::Side& side, std::size_t depth) const {
    for (Object* const member : side) {
      auto* const mirror = dynamic_cast<Mirror*>(member);
      // Planes are compared by pointer, which relies on Reference::Create giving the same object
      // again for the same entity and instance.
      if (mirror && mirror->GetMirrorPlaneReference() == planes_[depth]) return mirror;
    }
    return nullptr;
  }

  // One that an earlier find has made in the same planes.
  Mirror* FindExistingMirror() const {
    const std::vector<Mirror*> mirrors = planes_.front()->GetNonPersistentMirrors();
    const auto found = std::ranges::find_if(mirrors, [this](Mirror* mirror) {
      // Must be outermost and match in all planes and their order: a mirror in the first plane
      // alone is not lengthened for a chain with two.
      return mirror->GetNonPersistentParentMirrors().empty() && GetPlanes(mirror) == planes_;
    });
    return found == mirrors.end() ? nullptr : *found;
  }

  // From the outside in. None when the mirrors of one depth have different planes.
  static std::vector<Reference*> GetPlanes(const Mirror* outermost) {
    std::vector<Reference*> planes;
    // Goes down level by level. A level with mixed planes answers an empty list, which cannot
    // equal the planes of a chain that has some.
    for (std::vector<const Mirror*> level = {outermost}; !level.empty();) {
      planes.push_back(level.front()->GetMirrorPlaneReference());
      std::vector<const Mirror*> next;
      for (const Mirror* const mirror : level) {
        if (mirror->GetMirrorPlaneReference() != planes.back()) return {};
        for (int i = 0; i < mirror->GetPairCount(); ++i) {
          const Mirror *const first = mirror->GetSide1MirrorAt(i), *const second = mirror->GetSide2MirrorAt(i);
          if (first && second) next.insert(next.end(), {first, second});
        }
      }
      level = std::move(next);
    }
    return planes;
  }

  Interaction& interaction_;
  const std::vector<Pairs> groups_;
  std::vector<Reference*> planes_;
};

}  // namespace

MirrorFinder::MirrorFinder(Interaction& interaction)
    : interaction_(interaction), isSupported_(IsSupported(interaction)) {}

MirrorFinder::Found MirrorFinder::FindObjectBasedGeometricMirrors(const RefDefPair& seed) const {
  if (!isSupported_) return {};
  InteractionBase& base = BaseOf(interaction_);
  const StageTimer timer(base.GetInfoCollector(), InfoCollectorType::MirrorFinding);
  GeometricFinder& finder = *base.GetRelationshipFinder().GetGeometricFinder();
  SymmetryChain* const chain = finder.FindSymmetryChain(seed);
  // Null means that no symmetry ties the seed to anything; a visited chain was dealt with through
  // an earlier seed.
  if (!chain || chain->IsFrameworkVisited()) return {};

  Pairs planes = chain->GetSymmetryPlanes();
  SortByAxis(planes);
  const bool isFrontAmid = base.GetGeometricFindOptions()->GetSelfSymmetricBehaviour() ==
                           QOR::SelfSymmetricBehaviourTypeMergeIntoPositiveSide;
  ImageGroups images(finder, isFrontAmid, planes);
  for (const FoundRelationship* const symmetry : chain->GetMemberSymmetricRelationships()) images.Add(*symmetry);
  ChainMirrors mirrors(interaction_, planes, images.TakeGroups());
  mirrors.Make();
  // Set even if no mirror came of it, so that the work is not repeated for the next seed.
  chain->SetFrameworkVisited(true);
  chain->SetFrameworkObjects(mirrors.objects);

  NonPersistentObjectManager& objects = base.GetNonPersistentObjectManager();
  for (StructureObject* const created : mirrors.found.created) objects.AddCreatedObject(created);
  for (Object* const object : mirrors.objects) objects.SetFoundLevel(object, 0);
  // The result is a member of a local object, so without the move it would be copied.
  return std::move(mirrors.found);
}

}  // namespace VOVERAD019
