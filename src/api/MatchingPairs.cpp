#include "api/MatchingPairs.h"

#include <algorithm>

#include "features/patterns/Mirror.h"
#include "host/Array.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {
namespace {

constexpr int kDeepestMirror = 10;  // levels of mirrors of mirrors that nothing is told of

// Missing members keep their places. Answers how many levels deep the mirrors stand.
int CollectSideReferences(const Mirror& mirror, std::vector<Reference*>& references, int level = 1) {
  int deepest = level;
  for (const std::vector<Object*>& side : mirror.GetStructureMembers()) {
    for (Object* const member : side) {
      const auto* const inner = dynamic_cast<const Mirror*>(member);
      if (!inner) {
        references.push_back(dynamic_cast<Reference*>(member));
      } else if (level < kDeepestMirror) {
        deepest = std::max(deepest, CollectSideReferences(*inner, references, level + 1));
      }
    }
  }
  return deepest;
}

}  // namespace

bool GetPairedMirrorReferences(const Mirror& first, const Mirror& second, std::vector<Reference*>& pair) {
  pair.clear();
  std::vector<Reference*> mine, theirs;
  const int depth = CollectSideReferences(first, mine);
  CollectSideReferences(second, theirs);
  if (depth >= kDeepestMirror || mine.size() != theirs.size()) return false;
  for (std::size_t i = 0; i < mine.size(); ++i) {
    if (!mine[i] || !theirs[i]) continue;
    pair = {mine[i], theirs[i]};
    return true;
  }
  return false;
}

}  // namespace VOVERAD019
