// Symmetries of a reference under every mirror above it. The way up to the outermost mirrors is remembered as the
// places that were passed, and the way down follows them on both sides of each mirror.

#include <algorithm>

#include "features/patterns/StructureAnalyser.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {
namespace {

Object* MemberAt(const Mirror::Side& side, int index) {
  return index >= 0 && index < static_cast<int>(side.size()) ? side[index] : nullptr;
}

// The references below an object at a path that ends with the place in the object itself: two for each level, side by
// side, so that those of two images correspond.
void CollectReferencesAtPath(const Object* object, std::vector<int> path, std::vector<Reference*>& references) {
  const auto* const mirror = dynamic_cast<const Mirror*>(object);
  if (!mirror || path.empty()) {
    // With nothing to follow, nulls fill the slots that a full descent would have filled: one for
    // an empty path, four when two places are left. Without them the later entries of the two
    // images would no longer stand at equal positions.
    references.resize(references.size() + (std::size_t{1} << path.size()));
    return;
  }
  const int place = path.back();
  path.pop_back();
  for (const Mirror::Side* const side : {&mirror->GetSide1Objects(), &mirror->GetSide2Objects()}) {
    Object* const member = MemberAt(*side, place);
    if (auto* const reference = dynamic_cast<Reference*>(member)) {
      references.push_back(reference);
    } else {
      CollectReferencesAtPath(member, path, references);
    }
  }
}

// The last place belongs to this mirror and the rest lead down on both sides. For {3, 0, 1} the
// mirrors at place 1 are searched with {3, 0}, which gives four slots a side, and the first slot
// filled on both sides is the pair. The path must not be empty.
std::pair<Reference*, Reference*> GetPairAtPath(const Mirror& mirror, std::vector<int> path) {
  const int place = path.back();
  path.pop_back();
  if (path.empty()) return {mirror.GetSide1ReferenceAt(place), mirror.GetSide2ReferenceAt(place)};
  std::vector<Reference*> first, second;
  CollectReferencesAtPath(mirror.GetSide1MirrorAt(place), path, first);
  CollectReferencesAtPath(mirror.GetSide2MirrorAt(place), path, second);
  // A reference met before the path ends adds one entry in place of a whole block, so positions
  // cannot be compared when the counts differ.
  if (first.size() != second.size()) return {};
  for (std::size_t i = 0; i < first.size(); ++i) {
    if (first[i] && second[i]) return {first[i], second[i]};
  }
  return {};
}

}  // namespace

void StructureAnalyser::CollectSymmetriesOfMirror(const Mirror& mirror, const Reference& reference) {
  if (&reference != mirror.GetMirrorPlaneReference()) return CollectSymmetriesOfObject(mirror, reference);
  // The plane is not looked up by a place of its own; the members stand in for it, inner mirrors
  // through their own planes. Side 1 is enough, because a place is followed on both sides later.
  for (const Object* const member : mirror.GetSide1Objects()) {
    const auto* const inner = dynamic_cast<const Mirror*>(member);
    if (inner && inner->GetMirrorPlaneReference()) {
      CollectSymmetriesOfMirror(*inner, *inner->GetMirrorPlaneReference());
    } else if (member && !inner) {
      CollectSymmetriesOfObject(mirror, *member);
    }
  }
}

void StructureAnalyser::CollectSymmetriesOfObject(const Mirror& mirror, const Object& object) {
  const int place = mirror.GetMirrorSideArrayIndexFromObject(&object);
  if (place < 0) return;
  std::vector<std::pair<const Mirror*, IndexPath>> tops;
  CollectTopLevelPaths(mirror, {place}, tops);
  for (const auto& [top, path] : tops) AddSymmetriesAlongPath(top, path);
}

// Each way up is taken once.
void StructureAnalyser::CollectTopLevelPaths(const Mirror& mirror, const IndexPath& path,
                                             std::vector<std::pair<const Mirror*, IndexPath>>& tops) {
  const std::vector<Mirror*> parents = GetAnalysedParentMirrors(mirror);
  if (parents.empty()) tops.emplace_back(&mirror, path);
  for (const Mirror* const parent : parents) {
    const int place = parent->GetMirrorSideArrayIndexFromObject(&mirror);
    // Places are added at the end, so the last one belongs to the outermost mirror: a reference at
    // place 3 of a mirror at place 0 of its parent gives {3, 0}.
    IndexPath longer = path;
    longer.push_back(place);
    if (place < 0 || !visitedPaths_.insert({parent->GetId(), longer}).second) continue;
    CollectTopLevelPaths(*parent, longer, tops);
  }
}

void StructureAnalyser::AddSymmetriesAlongPath(const Mirror* mirror, IndexPath path) {
  if (!mirror) return;
  // The outer pair comes first, then the last place is dropped and both sides are followed. {3, 0}
  // gives a pair in this mirror, then {3} one in each of the two mirrors at place 0.
  const auto [first, second] = GetPairAtPath(*mirror, path);
  Symmetry symmetry;
  if (Mirror::MakeSymmetryPair(mirror, first, second, symmetry) && !std::ranges::count(symmetries_, symmetry)) {
    symmetries_.push_back(symmetry);
  }
  const int place = path.back();
  path.pop_back();
  if (path.empty()) return;
  AddSymmetriesAlongPath(mirror->GetSide1MirrorAt(place), path);
  AddSymmetriesAlongPath(mirror->GetSide2MirrorAt(place), path);
}

bool StructureAnalyser::SymmetryInvolves(const Symmetry& symmetry, const Reference* reference, bool includePlane) {
  return (includePlane && symmetry.first->GetMirrorPlaneReference() == reference) ||
         symmetry.second.first == reference || symmetry.second.second == reference;
}

}  // namespace VOVERAD019
