/*
 * Compares objects, entities, instances and bodies of two interactions, or of one with itself, and
 * reports where they differ. Zero means equal in the functions that return a number, but not all
 * of the others are an order: some are a count or a plain 1. Entities are mostly matched by their
 * identifiers, after the invalid ones are left out. Lists of objects are first put in order, which
 * changes the vectors of the caller, and are then compared pair by pair. Differences are added to
 * the comparison error text or to the unit access data of both interactions.
 */
#include "diagnostics/ObjectComparison.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <string_view>
#include <tuple>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/EntityOrderings.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Comparison.h"
#include "diagnostics/UnitAccessData.h"
#include "geometry/Tolerances.h"
#include "host/EnumNames.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {

namespace {

int SizeDifference(const auto& a, const auto& b) { return static_cast<int>(a.size()) - static_cast<int>(b.size()); }

// The nearest number to it: two ends of the range lie farther apart.
int DifferenceOf(int a, int b) {
  using Limits = std::numeric_limits<int>;
  // Subtracted in 64 bits: 2147483647 and -1 lie 2147483648 apart, which becomes 2147483647. In 32
  // bits the subtraction would overflow. Different numbers never give 0, and the sign stays right.
  return static_cast<int>(std::clamp<std::int64_t>(std::int64_t{a} - b, Limits::min(), Limits::max()));
}

// Without the dead, which no file holds.
std::vector<int> IdentifiersOf(const std::vector<int>& entities) {
  BXUtils bx;
  std::vector<int> identifiers;
  for (const int entity : entities) {
    // The result can be shorter than the input, so its positions don't match those of the tags.
    if (bx.EntityIsValid(entity)) identifiers.push_back(bx.EntityGetIdentifier(entity));
  }
  return identifiers;
}

// Works on the vector of the caller. Null pointers must go before the sort, which calls Compare on
// the elements; equal objects keep their order.
void PutInOrder(std::vector<TaggedEntity*>& objects, TaggedEntity::CompareMode mode) {
  std::erase(objects, nullptr);
  std::ranges::stable_sort(objects, [mode](TaggedEntity* x, TaggedEntity* y) { return x->Compare(y, mode) < 0; });
}

}  // namespace

// The sizes decide first, then the first place that differs: {1, 9} and {1, 4} give 5. Unordered,
// copies are sorted, so {3, 1} and {1, 3} give 0 and the arguments stay as they are.
int CompareIntArray(const std::vector<int>& a, const std::vector<int>& b, bool ordered) {
  if (a.size() != b.size()) return SizeDifference(a, b);
  if (!ordered) {
    std::vector<int> first = a;
    std::vector<int> second = b;
    std::ranges::sort(first);
    std::ranges::sort(second);
    return CompareIntArray(first, second, true);
  }
  const auto [mine, theirs] = std::ranges::mismatch(a, b);
  return mine == a.end() ? 0 : DifferenceOf(*mine, *theirs);
}

// Equality within a tolerance doesn't carry over from a and b, and b and c, to a and c, so this is
// not fit as the order of a sort.
int CompareWithAngularTolerance(double a, double b) { return IsEqualAngular(a, b) ? 0 : a < b ? -1 : 1; }

int CountLiving(const std::vector<int>& entities) {
  return static_cast<int>(std::ranges::count_if(entities, [](int entity) { return BXUtils().EntityIsValid(entity); }));
}

// Two arrays of different length can be equal, when the surplus entities are invalid.
int CompareEntityTagArrays(const std::vector<int>& a, const std::vector<int>& b, bool ordered) {
  return CompareIntArray(IdentifiersOf(a), IdentifiersOf(b), ordered);
}

int CompareEntityTagArrayArrays(const std::vector<std::vector<int>>& a, const std::vector<std::vector<int>>& b) {
  int result = SizeDifference(a, b);
  // Stops at the first difference. The order counts in both the outer and the inner arrays.
  for (std::size_t i = 0; result == 0 && i < a.size(); ++i) result = CompareEntityTagArrays(a[i], b[i], true);
  return result;
}

int CompareKYMItems(QOR::Version version, int a, int b) {
  const bool isItem = KYMUtils::IsItem(version, a);
  // An item comes after what is not one. Two that are both no items count as equal here, and the
  // questions below are asked of items only.
  if (const int result = isItem - KYMUtils::IsItem(version, b); result || !isItem) return result;
  if (const int result = CompareNumbers(KYMUtils::AskItemClass(version, a), KYMUtils::AskItemClass(version, b)))
    return result;
  BXUtils bx;
  if (const int result = CompareNumbers(bx.EntityAskKernelClass(a), bx.EntityAskKernelClass(b))) return result;
  return CompareNumbers(bx.EntityGetIdentifier(a), bx.EntityGetIdentifier(b));
}

int CompareObjectPointers(TaggedEntity* a, TaggedEntity* b, TaggedEntity::CompareMode mode) {
  // Null comes before any object, and two nulls are equal.
  if (!a || !b) return (a != nullptr) - (b != nullptr);
  return a->Compare(b, mode);
}

int CompareApplicationStrings(const Object& a, const Object& b) {
  const auto text = [](const Object& object) {
    const char* const found = object.GetApplicationString();
    return std::string_view(found ? found : "");
  };
  const int order = text(a).compare(text(b));
  // compare can return any number of the right sign; this makes it -1, 0 or 1.
  return order < 0 ? -1 : order > 0;
}

int CompareObjectArrays(std::vector<TaggedEntity*>& a, std::vector<TaggedEntity*>& b, TaggedEntity::CompareMode mode) {
  PutInOrder(a, mode);
  PutInOrder(b, mode);
  // Null pointers are gone by now, so they don't count toward the size.
  if (a.size() != b.size()) return SizeDifference(a, b);
  for (std::size_t i = 0; i < a.size(); ++i) {
    if (const int result = a[i]->Compare(b[i], mode)) return result;
  }
  return 0;
}

int CompareInstances(const Instance* a, const Instance* b) {
  if (!a || !b) return (a != nullptr) - (b != nullptr);
  // Ids are compared within one interaction only; instances of two different ones give 0, whatever
  // their ids.
  return a->GetInteraction() == b->GetInteraction() ? CompareNumbers(a->GetId(), b->GetId()) : 0;
}

// Goes through both lists as in a merge and reports every difference, not just the first. With
// types 1, 2 on one side and 2, 3 on the other, 1 is missing, the 2s are compared and 3 is extra.
// This needs Compare to put the types in ascending order.
bool CompareObjectArraysAndReport(std::vector<TaggedEntity*>& a, std::vector<TaggedEntity*>& b,
                                  TaggedEntity::CompareMode mode, const DifferenceTexts& texts) {
  PutInOrder(a, mode);
  PutInOrder(b, mode);
  bool isEqual = true;
  const auto report = [&isEqual](const TaggedEntity* first, const TaggedEntity* second, const char* text) {
    ReportObjectDifference(first, second, text);
    isEqual = false;
  };
  for (auto mine = a.begin(), theirs = b.begin(); mine != a.end() || theirs != b.end();) {
    // A list that has ended ranks behind any type, so the rest of the other is reported one by
    // one.
    const int order = mine == a.end() ? 1
                      : theirs == b.end()
                          ? -1
                          : static_cast<int>((*mine)->GetType()) - static_cast<int>((*theirs)->GetType());
    if (order < 0) {
      report(*mine++, nullptr, texts.missing);
    } else if (order > 0) {
      report(nullptr, *theirs++, texts.extra);
    } else {
      if ((*mine)->Compare(*theirs, mode) != 0) report(*mine, *theirs, texts.differs);
      ++mine;
      ++theirs;
    }
  }
  return isEqual;
}

void ReportObjectDifference(const TaggedEntity* first, const TaggedEntity* second, const char* text) {
  const auto nameOf = [](const TaggedEntity* object) -> std::string {
    if (!object) return "[Null Object]";
    return "Object [" + std::to_string(object->GetId()) + ", " + QOR::EnumToName(object->GetType()) + "]";
  };
  std::string line;
  // Two null objects leave only the text. The space before the quoted text is added just when the
  // second object is null.
  if (first || second) line = nameOf(first) + " != " + nameOf(second) + (second ? "" : " ");
  if (text) line += "'" + std::string(text) + "'";
  QOR::StaticData::AddToComparisonError((line + "\n").c_str());
}

// Returns the number of places that differ, or 1 when the sizes do, so it says nothing about which
// list comes first.
int CompareRefDefPairArrays(const std::vector<RefDefPair>& a, const std::vector<RefDefPair>& b) {
  if (a.size() != b.size()) return 1;
  const auto areEqual = [](const RefDefPair& x, const RefDefPair& y) {
    // Without instances the entities themselves are compared. With both, the ids and the
    // identifiers have to match; a pair with just one instance differs.
    if (!x.instance && !y.instance) return RefEntityLessThan(0, false).CompareEntities(x.entity, y.entity) == 0;
    BXUtils bx;
    return x.instance && y.instance && x.instance->GetId() == y.instance->GetId() &&
           bx.EntityGetIdentifier(x.entity) == bx.EntityGetIdentifier(y.entity);
  };
  int count = 0;
  for (std::size_t i = 0; i < a.size(); ++i) count += !areEqual(a[i], b[i]);
  return count;
}

int CompareObjectRefDefPairMaps(const ObjectRefDefPairMap& a, const ObjectRefDefPairMap& b,
                                TaggedEntity::CompareMode mode) {
  if (a.size() != b.size()) return 1;
  const auto keysOf = [](const ObjectRefDefPairMap& map) {
    std::vector<TaggedEntity*> keys;
    for (const auto& [key, pairs] : map) keys.push_back(key);
    return keys;
  };
  std::vector<TaggedEntity*> mine = keysOf(a), theirs = keysOf(b);
  if (!CompareObjectArraysAndReport(mine, theirs, mode)) return 1;
  // The sizes are equal, so y needs no test for its end. Entries are paired by their place in the
  // maps, not by the sorted keys above.
  for (auto x = a.begin(), y = b.begin(); x != a.end(); ++x, ++y) {
    if (const int result = CompareRefDefPairArrays(x->second, y->second)) return result;
  }
  return 0;
}

int CompareBodyArrays(Interaction* interaction, const std::vector<QORBody>& bodies, Interaction* otherInteraction,
                      const std::vector<QORBody>& otherBodies, bool sort, TaggedEntity::CompareMode mode) {
  std::vector<QORBody> mine = bodies, theirs = otherBodies;
  for (std::vector<QORBody>* const list : {&mine, &theirs}) {  // a file holds no dead ones
    std::erase_if(*list, [](const QORBody& body) { return !body.IsBody(); });
  }
  if (mine.size() != theirs.size()) return SizeDifference(mine, theirs);
  if (sort) {
    std::ranges::sort(mine, QORBodyLessThanByTopology());
    std::ranges::sort(theirs, QORBodyLessThanByTopology());
  }
  const bool drawsWires = !interaction->GetProfiles().empty() || !interaction->GetThreeDSketches().empty();
  const bool isStrict = mode == TaggedEntity::CompareTypeAndId;
  const bool isSameInteraction = interaction == otherInteraction;
  BXUtils::Differences differences;
  int result = 0;
  // Within one interaction the first difference settles the result. Between two, the loop goes on,
  // so that differences is filled from all bodies.
  for (std::size_t i = 0; i < mine.size() && !(result && isSameInteraction); ++i) {
    std::string text;
    // The attributes are compared only when the bodies match.
    const bool areEqual = KYMUtils::CompareBodies(interaction->GetVersion(), mine[i], theirs[i], false, nullptr, 0,
                                                  isStrict, isStrict, drawsWires, &differences) &&
                          interaction->CompareKYMAttributes(mine[i], theirs[i], text, *otherInteraction);
    if (!areEqual) result = 1;
  }
  if (isSameInteraction) return result;
  // Each side gets the pair with its own entity first.
  for (const auto& [first, second] : differences) {
    interaction->GetUnitAccessData().unmatchedEntityPairs.emplace_back(first, second);
    otherInteraction->GetUnitAccessData().unmatchedEntityPairs.emplace_back(second, first);
  }
  return result;
}

// Compares the type, then the numbers of faces, edges and vertices. The tag comes last and only
// settles ties, so that two bodies with the same numbers still have a fixed order.
bool QORBodyLessThanByTopology::operator()(const QORBody& a, const QORBody& b) const {
  const auto key = [](const QORBody& body) {
    return std::tuple(body.GetType(), body.GetOwnFaces().size(), body.GetOwnEdges().size(),
                      body.GetOwnVertices().size(), body.tag());
  };
  return key(a) < key(b);
}

}  // namespace VOVERAD019
