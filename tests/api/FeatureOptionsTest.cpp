/*
 * Checks the option objects for finding and editing features: their defaults, what happens when a
 * slot gets options of the wrong kind, and how they survive being written and read. Options are
 * created and filled through slots, and ReadBack then gives a second interaction in which they are
 * looked up by type. One test skips the host and passes settings directly through XML text to see
 * which type a file gives them.
 */
#include "HostedOptions.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "features/FeatureEditOptions.h"
#include "features/FeatureFindOptions.h"
#include "host/slots/Feature.h"
#include "host/slots/FeatureFindOptions.h"

using namespace QOR;

using FeatureOptions = HostedOptions;

TEST_F(FeatureOptions, OfFindsBeginWithTheirDefaults) {
  const int holes = part.Call(slot::CreateFindGeometricHoleFeaturesOptions);
  EXPECT_EQ(1e-8, part.Call(slot::FindGeometricHoleFeaturesOptionsGetTolerance, holes));
  EXPECT_EQ(1e-11, part.Call(slot::FindGeometricHoleFeaturesOptionsGetAngularTolerance, holes));
  // With no array to fill, the call still returns the number of seed faces, here 0.
  EXPECT_EQ(0, part.Call(slot::FindGeometricHoleFeaturesOptionsGetSeedFaces, holes, nullptr));
  EXPECT_TRUE(part.Call(slot::FindGeometricHoleFeaturesOptionsGetCreateProfile, holes));

  const int chamfers = part.Call(slot::CreateFindGeometricChamfersOptions);
  double low = 0, high = 0;
  part.Call(slot::FindGeometricChamfersOptionsGetOffsetRange, chamfers, low, high);
  // Both ends of the range start as -1. The variables begin at 0, so the slot must have written
  // them.
  EXPECT_EQ(std::pair(-1., -1.), std::pair(low, high));
  EXPECT_EQ(ChamferTypeEdgeOffset, part.Call(slot::FindGeometricChamfersOptionsGetOffsetChamferType, chamfers));
  EXPECT_EQ(ResultTypeSuccess, part.Result());

  // Holes are no chamfers: the answers are those without options, and outputs stay.
  EXPECT_EQ(ChamferTypeEdgeOffset, part.Call(slot::FindGeometricChamfersOptionsGetOffsetChamferType, holes));
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  // The answer for options of the wrong kind is 0 and not the default tolerance of 1e-8, so the
  // result has to be checked to tell a refusal from a value.
  EXPECT_EQ(0, part.Call(slot::FindGeometricHoleFeaturesOptionsGetTolerance, chamfers));
  low = 7;
  part.Call(slot::FindGeometricChamfersOptionsGetMinUnderRatio, holes, low);
  EXPECT_EQ(7, low);
}

// Fills four kinds of options so that they all pass through one file. Each kind is created once,
// which OnlyOne needs to find it again.
TEST_F(FeatureOptions, OfFindsComeBackFromAFile) {
  const int holes = part.Call(slot::CreateFindGeometricHoleFeaturesOptions);
  part.Call(slot::FindGeometricHoleFeaturesOptionsSetSeedFaces, holes, Array<int>{top, side});
  part.Call(slot::FindGeometricHoleFeaturesOptionsSetSeedUnders, holes, Array<int>{bottom});
  part.Call(slot::FindGeometricHoleFeaturesOptionsSetTolerance, holes, 1e-5);
  part.Call(slot::FindGeometricHoleFeaturesOptionsSetCreateProfile, holes, false);
  const int chamfers = part.Call(slot::CreateFindGeometricChamfersOptions);
  part.Call(slot::FindGeometricChamfersOptionsSetUnderAngleRange, chamfers, 0.1, 2.);
  part.Call(slot::FindGeometricChamfersOptionsSetMinUnderRatio, chamfers, 0.5);
  part.Call(slot::FindGeometricChamfersOptionsSetOffsetChamferType, chamfers, ChamferTypeEdgeAngle);
  part.Call(slot::FindGeometricChamfersOptionsSetOffsetChamfersPreferOutside, chamfers, false);
  part.Call(slot::FindGeometricCloneFeaturesOptionsSetBoundaryMatchType,
            part.Call(slot::CreateFindGeometricCloneFeaturesOptions), BoundaryMatchTypeExact);
  part.Call(slot::FindGeometricFeaturePatternsOptionsSetFindPatternsOfPatterns,
            part.Call(slot::CreateFindGeometricFeaturePatternsOptions), true);

  InteractionHandle copy = ReadBack();
  Array<int> seeds;
  // The face tags differ in the copy, so the number of seeds is compared and not the faces
  // themselves.
  EXPECT_EQ(2, copy.Call(slot::FindGeometricHoleFeaturesOptionsGetSeedFaces,
                         OnlyOne(copy, ObjectTypeFindGeometricHoleFeaturesOptions), &seeds));
  EXPECT_TRUE(copy.Call(slot::FindGeometricFeaturePatternsOptionsGetFindPatternsOfPatterns,
                        OnlyOne(copy, ObjectTypeFindGeometricFeaturePatternsOptions)));
}

TEST_F(FeatureOptions, OfEditsComeBackFromAFile) {
  const int make = part.Call(slot::CreateMakeFeatureOptions);
  // Labels 4 and 5 belong to the two faces in that order, and the 3 is the number of canonical
  // unders.
  part.Call(slot::MakeFeatureOptionsSetUnders, make, Array<int>{top, side}, Array<int>{4, 5}, 3);
  // Three labels go in, but only 8 is marked as remaining variational. The settings read back hold
  // just {8} with its role, since labels that are not variational are dropped.
  part.Call(slot::MakeFeatureOptionsSetVariationalLabels, make, Array<int>{7, 8, 9},
            Array<FeatureLabelVariationalType>{FeatureLabelVariationalTypeNotVariational,
                                               FeatureLabelVariationalTypeRemainVariational,
                                               FeatureLabelVariationalTypeNotVariational});
  part.Call(slot::MakeFeatureOptionsSetType, make, FeatureTypeComplex);
  const int unders = part.Call(slot::CreateFeatureSetUndersOptions);
  part.Call(slot::FeatureSetUndersOptionsSetDeleteUnders, unders, Array<int>{bottom, side});
  part.Call(slot::FeatureSetUndersOptionsSetDeleteLabels, unders, Array<int>{2});
  // Adding and deleting unders are kept separately in the same options. The check below asks for
  // the added ones and must get one face with label 6, not the label 2 meant for deletion.
  part.Call(slot::FeatureSetUndersOptionsSetNewUnders, unders, Array<int>{top}, Array<int>{6});
  const int removed = part.Call(slot::CreateFeatureRemoveTopolsOptions);
  const int edge = EdgeAt(block, {50, 0, 0});
  part.Call(slot::FeatureRemoveTopolsOptionsSetBoundaryEdges, removed, Array<int>{edge});
  // The boundary edge above and this one are the same edge, held by two kinds of options that are
  // written together.
  part.Call(slot::FeatureRestoreTopolsOptionsSetNonBoundaryEdges, part.Call(slot::CreateFeatureRestoreTopolsOptions),
            Array<int>{edge});

  InteractionHandle copy = ReadBack();
  const auto& settings =
      Find<VOVERAD019::MakeFeatureOptions>(copy.Tag(), OnlyOne(copy, ObjectTypeMakeFeatureOptions)).GetSettings();
  EXPECT_EQ(std::vector{8}, settings.variationalLabels);
  EXPECT_EQ(std::vector<int>{KYM::Role::RemainsVariational}, settings.variationalRoles);
  Array<int> faces, labels;
  copy.Call(slot::FeatureSetUndersOptionsGetNewUnders, OnlyOne(copy, ObjectTypeFeatureSetUndersOptions), faces, labels);
  EXPECT_EQ(1, faces.GetSize());
  EXPECT_EQ(Array<int>{6}, labels);
}

// Without a type, the unders tell what files call it.
TEST_F(FeatureOptions, OfPlainFeaturesAreReadAsOthers) {
  // No canonical unders are read back as a rigid feature, while 3 of them are read back as a
  // complex one.
  const struct { int canonicalUnders, type; } cases[] = {{0, KYM::FeatureType::Rigid}, {3, KYM::FeatureType::Complex}};
  for (const auto& c : cases) {
    // Only the number of canonical unders is set, so the type is still the one the settings start
    // with when they are written.
    VOVERAD019::MakeFeatureSettings settings;
    settings.canonicalUnders = c.canonicalUnders;
    VOVERAD019::SnapshotXMLIO writer("R", false, false);
    ASSERT_TRUE(settings.DoIO(writer));
    std::string text;
    writer.GetCurrentElementText(text);
    VOVERAD019::SnapshotXMLIO reader("R", false, false);
    // The name R has to match the one given to the writer, as the reader looks for that element
    // before stepping into it.
    ASSERT_TRUE(reader.LoadNodeFromString(text.c_str(), "R") && reader.BeginElement("R"));
    // New settings for reading, so the type found at the end comes from the text and not from the
    // ones written.
    VOVERAD019::MakeFeatureSettings read;
    EXPECT_TRUE(read.DoIO(reader));
    EXPECT_EQ(c.type, read.type);
  }
}

TEST_F(FeatureOptions, RefuseUndersWithoutLabels) {
  const int make = part.Call(slot::CreateMakeFeatureOptions);
  const int unders = part.Call(slot::CreateFeatureSetUndersOptions);
  // Each case goes to two setters that must judge alike. A label for each entity is not enough,
  // since a block is refused where a face is accepted, and two faces with one label are refused as
  // well.
  const struct {
    const char* what;
    Array<int> entities, labels;
    ResultType result;
  } cases[] = {
      {"a face", {top}, {1}, ResultTypeSuccess},
      {"a body", {block}, {1}, ResultTypeNotFound},
      {"a face too many", {top, side}, {1}, ResultTypeNotFound},
  };
  for (const auto& c : cases) {
    part.Call(slot::MakeFeatureOptionsSetUnders, make, c.entities, c.labels, 1);
    EXPECT_EQ(c.result, part.Result()) << c.what;
    part.Call(slot::FeatureSetUndersOptionsSetNewUnders, unders, c.entities, c.labels);
    EXPECT_EQ(c.result, part.Result()) << c.what;
  }
  // Face and label are valid here, so the refusal comes from the kind of options. Its result
  // differs from the one for bad entities, and callers can tell the two apart.
  part.Call(slot::MakeFeatureOptionsSetUnders, unders, Array<int>{top}, Array<int>{1}, 1);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result()) << "options of another kind";
}
