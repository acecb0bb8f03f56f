/*
 * Writes the find options to XML snapshots, reads them back, and compares two sets of them. The
 * same routines serve both directions, asking io which way it goes. DoIO runs through the plain
 * options and reference lists, then the relation-based levels, the table of find levels and the
 * excluded groups. When reading, each table of levels goes back to its initial state before its
 * entries are applied, so what a snapshot does not mention does not keep an old level.
 */
#include <algorithm>
#include <string_view>

#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/GeometricFindOptions.h"

// Find options in snapshots, and their comparison.

namespace VOVERAD019 {

namespace {

// Entities of another interaction. Whether they lie on the right bodies shows when these are paired.
bool AreCopies(const GeometricFindOptions::TagGroups& a, const GeometricFindOptions::TagGroups& b) {
  // The comparison answers 0 for equal.
  return CompareEntityTagArrayArrays(a, b) == 0;
}

}  // namespace

// Only the fields named in the tie and in the final expression count, so an option added to Values
// takes no part until it is entered here.
bool GeometricFindOptions::Compare(const GeometricFindOptions* other, int mode) const {
  if (!other) return false;
  const auto compared = [](const Values& v) {
    return std::tie(v.similarMatchAxes, v.symmetryMatchExact, v.relationTypes, v.useAllVirtualGeometries,
                    v.selfSymmetric, v.mirrors, v.perpendicular, v.findChamfers, v.chamferUnderRatio, v.findBlends,
                    v.patternOccurrences, v.algorithm, v.slotdogs, v.orthogonal);
  };
  const Values &mine = values_, &theirs = other->values_;
  // Looking at one side's algorithm is enough, since the tie compares the algorithms as well.
  // Levels that the chosen algorithm does not use may differ.
  const bool isRelationBased = mine.algorithm == QOR::GeometricFindAlgorithmRelationBased;
  const bool comparesLevels =
      mine.algorithm == QOR::GeometricFindAlgorithmEquivalenceClassBased && mode == TaggedEntity::CompareTypeAndId;
  // Within one interaction the tags must be identical. Between two, the same entity may have
  // another tag, so the groups are compared as copies instead.
  const bool areSameExcluded = mine.excluded == theirs.excluded ||
                               (interaction_ != other->interaction_ && AreCopies(mine.excluded, theirs.excluded));
  // The reference lists come last, so they are compared and reported on only when everything
  // before them agrees. The offset ratio is compared by IsEqualLinear, the chamfer ratio in the
  // tie exactly.
  return compared(mine) == compared(theirs) && areSameExcluded &&
         IsEqualLinear(mine.offsetSizeRatio, theirs.offsetSizeRatio) &&
         (!isRelationBased || mine.relationLevels == theirs.relationLevels) &&
         (!comparesLevels || mine.levels == theirs.levels) &&
         CompareObjectsAndReport(mine.coplaxisReferences, theirs.coplaxisReferences, mode) &&
         CompareObjectsAndReport(mine.symmetryPlanes, theirs.symmetryPlanes, mode) &&
         CompareObjectsAndReport(mine.localVirtualGeometries, theirs.localVirtualGeometries, mode) &&
         CompareObjectsAndReport(mine.globalVirtualGeometries, theirs.globalVirtualGeometries, mode);
}

bool GeometricFindOptions::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "GeometricFindOptions");
  // A snapshot without the element is no error when reading and leaves the options as they are;
  // failing to open it when writing is one.
  if (!element) return io.IsReading();
  DoIOOptionValues(io);
  DoIOFindLevels(io, values_.levels);
  io.DoIOEnum("findGeometricSlotdogsMode", values_.slotdogs);

  const SnapshotXMLElementScope excluded(io, "EntitiesToExcludeArrayArray");
  // Starts as a copy of the stored groups, so when writing the setter below gets what is already
  // there.
  TagGroups groups = values_.excluded;
  if (excluded && io.DoIOEntityTagArrayArray("EntitiesToExcludeArray", "EntitiesToExclude", groups, true)) {
    SetTagsOfEntitiesToExcludeFromFind(groups);
  }
  return true;
}

// Where a third argument is given, it equals the initial value in Values, such as 3 for the
// chamfer ratio. Change both together.
bool GeometricFindOptions::DoIOOptionValues(SnapshotXMLIO& io) {
  Values& v = values_;
  io.DoIO("createRelations", v.createRelations);
  io.DoIOEnum("geometricFindAlgorithm", v.algorithm);
  io.DoIO("similarMatchAxes", v.similarMatchAxes);
  io.DoIO("symmetryMatchExact", v.symmetryMatchExact);
  io.DoIO("findRPFTopols", v.findRigidFeatures, true);
  io.DoIO("preferSymmetry", v.preferSymmetry);
  io.DoIO("useAllVirtualGeomReferences", v.useAllVirtualGeometries, true);
  io.DoIOEnum("shellLikeMode", v.shellLike);
  io.DoIO("findConnectedCoplaxis", v.findConnectedCoplaxis, true);
  io.DoIOEnum("selfSymmetricBehaviour", v.selfSymmetric);
  io.DoIOEnum("findGeometricMirrorsMode", v.mirrors);
  io.DoIOEnum("findPerpendicularMode", v.perpendicular);
  io.DoIO("findGeometricChamfers", v.findChamfers);
  io.DoIO("findGeometricChamfersMinUnderRatio", v.chamferUnderRatio, 3.0);
  io.DoIO("minimalOffsetSizeRatio", v.offsetSizeRatio, 5.0);
  io.DoIOEnum("findRectangularPatternOccurrencesType", v.patternOccurrences);
  io.DoIOEnum("findOrthogonalMode", v.orthogonal);
  const auto doReferences = [&](const char* name, std::vector<Reference*>& references) {
    return io.DoIOObjects(interaction_, name, "referenceRef", references);
  };
  if (!doReferences("CoplaxisRef", v.coplaxisReferences) || !doReferences("SymmetryRef", v.symmetryPlanes) ||
      !doReferences("LocalVirtualGomRef", v.localVirtualGeometries) ||
      !doReferences("GlobalVirtualGomRef", v.globalVirtualGeometries)) {
    return false;
  }
  // Has to come before the options are read, as the snapshot lists only levels of 1 and more.
  if (io.IsReading()) InitialiseRelationGeometryOptions();
  return DoIOFindRelationsOptions(io) && io.DoIO("findGeometricBlends", v.findBlends, true);
}

// The four variables are shared with doOption: reading fills them for the setter, writing sets
// them from the table first.
bool GeometricFindOptions::DoIOFindRelationsOptions(SnapshotXMLIO& io) {
  auto relation = QOR::FindRelationTypeCoPlanar;
  auto from = QOR::FindGeometryTypePlane, to = from;
  int level = 0;
  const auto doOption = [&] {
    return io.DoIOEnum("relationType", relation) && io.DoIOEnum("fromGeomType", from) &&
           io.DoIOEnum("toGeomType", to) && io.DoIO("level", level);
  };
  if (io.IsReading()) {
    while (io.BeginElement("FindRelationsOption")) {
      // The setter answers -1 for a closed pair, so level 1 for a relation that does not exist
      // fails the comparison and ends the reading.
      const bool isDone = doOption() && SetRelationGeometryOption(relation, from, to, level) == level;
      // Closed before the result is looked at, so a failure leaves no element open.
      io.EndElement();
      if (!isDone) return false;
    }
    return true;
  }
  if (values_.algorithm == QOR::GeometricFindAlgorithmEquivalenceClassBased) return true;
  for (int i = 0; i < static_cast<int>(values_.relationLevels.size()); ++i) {
    // Takes the index of RelationIndex apart again: with 10 kinds, 234 gives relation 2, from 3,
    // to 4.
    relation = QOR::FindRelationType(i / (kKinds * kKinds));
    from = QOR::FindGeometryType(i / kKinds % kKinds);
    to = QOR::FindGeometryType(i % kKinds);
    level = GetRelationGeometryOption(relation, from, to);
    // Skips closed pairs (-1) and unused ones (0); the reset on reading restores both.
    if (level < 1) continue;
    const SnapshotXMLElementScope element(io, "FindRelationsOption");
    if (!element || !doOption()) return false;
  }
  return true;
}

namespace {

// Empty for a value without a name, which any host can set.
template <class Enum>
std::string ShortName(Enum value) {
  // Cuts as many characters as the type's name has, so GeometricFindLevelNone of type
  // GeometricFindLevel becomes None. The minimum is needed because substr throws when it starts
  // past the end, as it would for an empty name.
  const std::string_view name = QOR::EnumToName(value), type = QOR::NamesOf<Enum>::type;
  return std::string(name.substr(std::min(type.size(), name.size())));
}

constexpr std::size_t kLongestRelationship = 14, kLongestLevel = 4;

// The kinds whose "lies on edge" level is supported in kSupportedLevels; the two must agree.
bool IsPointLike(QOR::GeometricFindGeometryType geometry) {
  return geometry == QOR::GeometricFindGeometryTypeCircle || geometry == QOR::GeometricFindGeometryTypePoint ||
         geometry == QOR::GeometricFindGeometryTypeEllipse;
}

}  // namespace

// One line for each relationship; blanks put the levels below one another.
bool GeometricFindOptions::DoIOFindLevels(SnapshotXMLIO& io, FindLevels& levels) {
  const SnapshotXMLElementScope element(io, "GeometricFindData");
  // Precedes the test for the element, so a snapshot without the table ends up with the initial
  // levels and not with old ones.
  if (io.IsReading()) InitialiseFindLevels(levels);
  if (!element) return io.IsReading();

  for (int row = 0; row < QOR::GeometricFindRelationshipTypeMax; ++row) {
    const auto relationship = QOR::GeometricFindRelationshipType(row);
    std::string name = ShortName(relationship);
    // Padding is for writing only. The reader asks for the bare name, as blanks after a tag's name
    // are not part of it in XML.
    if (!io.IsReading()) name.resize(std::max(name.size(), kLongestRelationship), ' ');
    const SnapshotXMLElementScope line(io, name);
    if (!line) continue;

    std::size_t blanks = 0;
    for (int column = 0; column < QOR::GeometricFindGeometryTypeMax; ++column) {
      const auto geometry = QOR::GeometricFindGeometryType(column);
      QOR::GeometricFindLevel& level = levels[row][column];
      std::string text = ShortName(level);
      if (!io.IsReading()) {
        io.DoIO((std::string(blanks, ' ') + ShortName(geometry)).c_str(), text);
        // The blanks go in front of the next name: after a text of three characters one blank,
        // after four none. The minimum keeps the unsigned difference from wrapping for longer
        // texts.
        blanks = kLongestLevel - std::min(kLongestLevel, text.size());
        continue;
      }
      io.DoIO(ShortName(geometry).c_str(), text);
      if (text.empty()) continue;
      const auto read = QOR::EnumFromName<QOR::GeometricFindLevel>(text.c_str());
      const bool isEdgeOfOther = relationship == QOR::GeometricFindRelationshipTypeLiesOnEdge && !IsPointLike(geometry);
      if (read == QOR::GeometricFindLevelNotSupported) continue;  // a pair that is supported stays so
      // In the row for "lies on edge", kinds other than circle, point and ellipse stay
      // unsupported, whatever level the snapshot gives them.
      level = isEdgeOfOther ? QOR::GeometricFindLevelNotSupported : read;
    }
  }
  return true;
}

}  // namespace VOVERAD019
