/*
 * Checks the conversion between enumerators and their names in both directions. Reading accepts
 * several spellings and falls back to a default for unknown text, while writing yields a single
 * name for each value.
 */
#include "host/EnumNames.h"

#include <gtest/gtest.h>

namespace QOR {
namespace {

TEST(EnumNames, AreReadWithAndWithoutTheTypeInAnyCase) {
  // Values are held as int so that rows of different enum types fit one table. The fallback
  // belongs to the type and need not be its first enumerator. A version name without its
  // underscore is unknown and becomes the newest version.
  const struct {
    const char* name;
    int read, expected;
  } cases[] = {
      {"Current", EnumFromName<AlignmentType>("Current"), AlignmentTypeCurrent},
      {"in capitals", EnumFromName<AlignmentType>("ALIGNMENTTYPECURRENT"), AlignmentTypeCurrent},
      {"a number", EnumFromName<ConfigureAlgorithm>("2"), ConfigureAlgorithm2},
      {"second name", EnumFromName<ObjectType>("CircularFacePattern"), ObjectTypeCircularPattern},
      {"_19_01", EnumFromName<Version>("_19_01"), 1901},
      {"without its underscore", EnumFromName<Version>("19_01"), kNewestVersion},
      {"oldest version", EnumFromName<Version>("Version_01_02"), kOldestVersion},
      {"unknown: the first", EnumFromName<AlignmentType>("Sideways"), AlignmentTypeOpposed},
      {"unknown: another", EnumFromName<RelationType>("Sideways"), RelationTypeFixed},
      {"names without the type need all of it", EnumFromName<FindFullWidthFlangesMode>("None"),
       FindFullWidthFlangesAll},
      {"empty", EnumFromName<OrthoLockingMode>(""), OrthoLockingModePrinciplePlanes},
  };
  for (const auto& c : cases) EXPECT_EQ(c.expected, c.read) << c.name;
}

TEST(EnumNames, AreWrittenUnderTheFirstName) {
  // Both names stand for the same value, so the name that was read may not be the one written
  // back.
  EXPECT_STREQ("ObjectTypeCircularPattern", EnumToName(ObjectTypeCircularFacePattern));
  EXPECT_STREQ("ObjectTypeDimension", EnumToName(ObjectType(79)));
  EXPECT_STREQ("DeleteFacesOptionsHealActionLaminar", EnumToName(DeleteFacesOptionsHealAction(5)));
  EXPECT_STREQ("Version_19_02", EnumToName(kNewestVersion));
  // A number without a name gives an empty string, not a null pointer.
  EXPECT_STREQ("", EnumToName(RelationType(27)));
}

}  // namespace
}  // namespace QOR
