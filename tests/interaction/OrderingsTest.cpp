/*
 * Checks that the comparison functions used for sorted containers give a strict order, and that
 * QORPart's equality agrees with its own. ExpectAscending takes keys that are already in the
 * expected order and compares each with each, so the lists have to be built in ascending order and
 * without equal keys.
 */
#include "interaction/base/Orderings.h"

#include <gtest/gtest.h>

#include "interaction/Instance.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "interaction/base/QORPart.h"
#include "sheetmetal/SectionClusterData.h"
#include "support/Interaction.h"

namespace VOVERAD019 {
namespace {

// Each key stands before all that follow it, and none after itself.
template <class Order, class Key>
void ExpectAscending(const Order& order, const std::vector<Key>& keys) {
  // Both directions and i == j are covered. With three keys that makes nine comparisons, of which
  // exactly three have to be true.
  for (std::size_t i = 0; i < keys.size(); ++i)
    for (std::size_t j = 0; j < keys.size(); ++j) EXPECT_EQ(i < j, order(keys[i], keys[j])) << i << " and " << j;
}

TEST(Orderings, GoByTagAndNoneComesFirst) {
  const LiveInteraction interaction;
  // Declared after the interaction, so both instances are destroyed before it.
  Instance earlier(interaction, QORBody(), nullptr), later(interaction, QORBody(), nullptr);
  Instance *first = &earlier, *second = &later;
  // All the lists below rely on this order of tags.
  ASSERT_LT(first->GetTag(), second->GetTag());

  ExpectAscending(TaggedEntityPtrLessThan(), std::vector<const TaggedEntity*>{nullptr, first, second});
  // The number decides first, then the object, with null before any instance: {3, nullptr} stands
  // before {3, first}, but {4, nullptr} after {3, second}.
  const std::vector<RefDefPair> pairs{{0, nullptr}, {3, nullptr}, {3, first}, {3, second}, {4, nullptr}, {4, first}};
  ExpectAscending(RefDefPairLessThan(), pairs);

  std::vector<RefDefPairPairLessThan::Key> pairsOfPairs;
  std::vector<RefDefGeomSubtypePairLessThan::Key> withSubtype;
  std::vector<SymmetryPlaneDefPairLessThan::Key> planes;
  // Since pairs is ascending, the nested loops produce ascending keys by themselves. The six pairs
  // give 36 pairs of pairs, 12 keys with a subtype and 18 with an instance.
  for (const RefDefPair& pair : pairs) {
    for (const RefDefPair& other : pairs) pairsOfPairs.emplace_back(pair, other);
    for (const int subtype : {0, 2}) withSubtype.emplace_back(pair, subtype);
    for (Instance* instance : {static_cast<Instance*>(nullptr), first, second}) planes.emplace_back(pair, instance);
  }
  ExpectAscending(RefDefPairPairLessThan(), pairsOfPairs);
  ExpectAscending(RefDefGeomSubtypePairLessThan(), withSubtype);
  ExpectAscending(SymmetryPlaneDefPairLessThan(), planes);

  ExpectAscending(SectionClusterDataLessThan(),
                  std::vector<SectionClusterData>{{}, {nullptr, first, 7}, {nullptr, second, 7}});
}

TEST(Orderings, ArePartsEqualWhenNeitherComesFirst) {
  const LiveInteraction interaction;
  const QORBody bodies[] = {QORBody::FromTag(MakeBlock()), QORBody::FromTag(MakeBlock()),
                            QORBody::FromTag(MakeBlock())};
  Part* const part = Part::Create(interaction, {bodies[0]});
  // Taken while the part still has bodies[0], which the next line replaces with bodies[1].
  const QORPart before(part);
  part->TestSetBody(0, bodies[1]);
  const QORPart parts[] = {QORPart(), before, QORPart(part), QORPart(interaction, bodies[0], true),
                           QORPart(interaction, bodies[2], true)};
  EXPECT_TRUE(parts[1] == parts[2]) << "a part stays itself with other bodies";
  // A sorted container treats two keys as equal when neither comes first, so == must say the same
  // for all 25 combinations, including the empty QORPart and one made from the part's former body.
  for (const QORPart& a : parts)
    for (const QORPart& b : parts) EXPECT_EQ(a == b, !(a < b) && !(b < a));
}

}  // namespace
}  // namespace VOVERAD019
