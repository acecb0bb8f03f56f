/*
 * Checks which mirrors the finder makes from one seed bore and a given set of symmetry planes. The
 * fixture builds a plate and references to two pocket walls. Each test hands planes to Prepare,
 * which loads them into the interaction's find options, and only then builds a finder on that
 * interaction. New mirrors come back in found.created, nested ones ahead of the one that holds
 * them.
 */
#include "features/patterns/MirrorFinder.h"

#include <gtest/gtest.h>

#include "features/patterns/Mirror.h"
#include "features/patterns/MirrorManager.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/RelationshipFinder.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// Four equal bores, and walls amid them that can be declared as symmetry planes.
class FoundMirrors : public testing::Test {
 protected:
  using Sides = std::vector<std::vector<int>>;

  // The point must lie on the bore's wall, not on its axis: for the bore of radius 5 at x = 20 it
  // is x = 15.
  RefDefPair Bore(double x, double y) const { return {FaceAt(plate, {x - 5, y, 10}), nullptr}; }

  // Works on the interaction's own options, so a second call replaces the planes of the first.
  void Prepare(const std::vector<Reference*>& planes) {
    GeometricFindOptions& options = *interaction->GetGeometricFindOptions();
    options.SetSymmetryPlanes(planes);
    options.SetFindGeometricMirrorsMode(QOR::FindGeometricMirrorsModeObjectBased);
    options.SetFindLevel(QOR::GeometricFindRelationshipTypeSymmetric, QOR::GeometricFindGeometryTypeCylinder,
                         QOR::GeometricFindLevelAll);
    interaction->GetRelationshipFinder().Initialise(options);
  }
  // The faces of each side, whatever their order.
  static Sides SidesOf(const Mirror& mirror) {
    Sides sides;
    for (const Mirror::Side& side : mirror.GetStructureMembers()) {
      std::vector<int>& faces = sides.emplace_back();
      for (const Object* const member : side) {
        if (const auto* const reference = dynamic_cast<const Reference*>(member)) {
          faces.push_back(reference->GetEntityTag());
        }
      }
      std::ranges::sort(faces);
    }
    return sides;
  }

  const LiveInteraction interaction;
  // The pocket's walls lie at x = 55 - 10/2 = 50 and y = 35 - 10/2 = 30, halfway between the bores
  // at x = 20 and 80 and at y = 10 and 50.
  const int plate =
      MakePlate({.holes = {{20, 10, 5}, {20, 50, 5}, {80, 10, 5}, {80, 50, 5}}, .pockets = {{55, 35, 10, 10, 5}}});
  Reference* const across = Reference::Create(interaction, FaceAt(plate, {50, 35, 18}), nullptr);
  Reference* const along = Reference::Create(interaction, FaceAt(plate, {55, 30, 18}), nullptr);
  const RefDefPair a = Bore(20, 10), b = Bore(80, 10), c = Bore(20, 50), d = Bore(80, 50);
};

}  // namespace

TEST_F(FoundMirrors, PairWhatLiesOnBothSidesOfOnePlane) {
  Prepare({across});
  const MirrorFinder finder(*interaction);
  const MirrorFinder::Found found = finder.FindObjectBasedGeometricMirrors(a);
  ASSERT_EQ(1u, found.created.size());
  const auto& mirror = static_cast<const Mirror&>(*found.created.front());
  EXPECT_FALSE(mirror.IsPersistent());
  EXPECT_EQ(across, mirror.GetMirrorPlaneReference());
  // At least one, since c and d are images in the same plane and may be a second pair.
  ASSERT_LE(1, mirror.GetPairCount());
  const int place = mirror.GetMirrorSideArrayIndexFromObject(interaction->FindInReferenceMap(a, false));
  const Reference *const first = mirror.GetSide1ReferenceAt(place), *const second = mirror.GetSide2ReferenceAt(place);
  ASSERT_TRUE(first && second);
  // Compared as sets, so it does not matter which side the seed a is put on.
  EXPECT_EQ((std::set{a.entity, b.entity}), (std::set{first->GetEntityTag(), second->GetEntityTag()}));
  // The same finder gives nothing for a seed it has already dealt with, so a caller has to keep
  // the first result.
  EXPECT_TRUE(finder.FindObjectBasedGeometricMirrors(a).IsEmpty()) << "done already";
}

TEST_F(FoundMirrors, NestWithTwoPlanes) {
  Prepare({across, along});
  const MirrorFinder::Found found = MirrorFinder(*interaction).FindObjectBasedGeometricMirrors(a);
  // Two mirrors on across hold the pairs a, b and c, d. The third, on along, holds those two.
  ASSERT_EQ(3u, found.created.size()) << "one mirror in each side of the outer one";
  const auto& outer = static_cast<const Mirror&>(*found.created.back());
  EXPECT_EQ(along, outer.GetMirrorPlaneReference()) << "y before x";
  ASSERT_TRUE(outer.GetSide1MirrorAt(0) && outer.GetSide2MirrorAt(0));
  EXPECT_EQ(across, outer.GetSide1MirrorAt(0)->GetMirrorPlaneReference());
  std::vector<Reference*> leaves;
  outer.GetAllLeafReferences(leaves, false);
  EXPECT_EQ(4u, leaves.size());
}

TEST_F(FoundMirrors, NeedPlanesAtRightAngles) {
  // The face at x = 100 is parallel to the wall at x = 50.
  Prepare({across, Reference::Create(interaction, FaceAt(plate, {100, 30, 10}), nullptr)});
  EXPECT_FALSE(MirrorFinder(*interaction).ObjectBasedMirrorFindingIsSupported());
  Prepare({});
  EXPECT_FALSE(MirrorFinder(*interaction).ObjectBasedMirrorFindingIsSupported());
}
