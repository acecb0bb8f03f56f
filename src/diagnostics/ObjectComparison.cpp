#include "diagnostics/ObjectComparison.h"

#include <algorithm>
#include <tuple>

#include "adaptors/kernel/QORBody.h"
#include "interaction/Instance.h"

namespace VOVERAD019 {

int CompareIntArray(const std::vector<int>& a, const std::vector<int>& b, bool ordered) {
  if (a.size() != b.size()) return static_cast<int>(a.size()) - static_cast<int>(b.size());
  if (!ordered) {
    std::vector<int> first = a;
    std::vector<int> second = b;
    std::ranges::sort(first);
    std::ranges::sort(second);
    return CompareIntArray(first, second, true);
  }
  const auto [mine, theirs] = std::ranges::mismatch(a, b);
  return mine == a.end() ? 0 : *mine - *theirs;
}

int CompareObjectPointers(TaggedEntity* a, TaggedEntity* b, TaggedEntity::CompareMode mode) {
  if (!a || !b) return (a != nullptr) - (b != nullptr);
  return a->Compare(b, mode);
}

int CompareObjectArrays(std::vector<TaggedEntity*>& a, std::vector<TaggedEntity*>& b, TaggedEntity::CompareMode mode) {
  for (std::vector<TaggedEntity*>* const list : {&a, &b}) {
    std::erase(*list, nullptr);
    std::ranges::stable_sort(*list, [mode](TaggedEntity* x, TaggedEntity* y) { return x->Compare(y, mode) < 0; });
  }
  if (a.size() != b.size()) return static_cast<int>(a.size()) - static_cast<int>(b.size());
  for (std::size_t i = 0; i < a.size(); ++i) {
    if (const int result = a[i]->Compare(b[i], mode)) return result;
  }
  return 0;
}

int CompareInstances(const Instance* a, const Instance* b) {
  if (!a || !b) return (a != nullptr) - (b != nullptr);
  return a->GetInteraction() == b->GetInteraction() ? a->GetId() - b->GetId() : 0;
}

bool QORBodyLessThanByTopology::operator()(const QORBody& a, const QORBody& b) const {
  const auto key = [](const QORBody& body) {
    return std::tuple(body.GetType(), body.GetOwnFaces(), body.GetOwnEdges(), body.GetOwnVertices(), body.tag());
  };
  return key(a) < key(b);
}

}  // namespace VOVERAD019
