/*
 * Writing collects the tagged objects of the interaction, sorts them by type and id and lets each
 * put itself into the document, with what a relation is bound to moved ahead of it and mirrors
 * kept to the end. Reading goes through a table of element names instead and makes the objects of
 * one name after those of another. At one point in the table it stops to check that no entries are
 * left in the id map and that the objects hold each other in no ring and no overlong chain. Both
 * directions give up at the first object that fails.
 */
#include <algorithm>
#include <map>
#include <set>
#include <unordered_map>

#include "diagnostics/SnapshotXMLIO.h"
#include "diagnostics/XMLData.h"
#include "features/FeatureEditOptions.h"
#include "features/FeatureFindOptions.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/Mirror.h"
#include "features/patterns/RectangularPattern.h"
#include "features/patterns/UserDefinedPattern.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/geometry/CentrePoint.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "interaction/geometry/InterpolationPoint.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/options/CreateOffsetOptions.h"
#include "modelling/options/CreateWireBodiesOptions.h"
#include "modelling/options/CutOptions.h"
#include "modelling/options/DeleteFacesOptions.h"
#include "modelling/options/EditChamfersOptions.h"
#include "modelling/options/ExtractBodyPersistentDataOptions.h"
#include "modelling/options/IdentifyBlendsOptions.h"
#include "modelling/options/IdentifyChamfersOptions.h"
#include "modelling/options/MakeOffsetOptions.h"
#include "modelling/options/MissedRelationshipsOptions.h"
#include "modelling/options/OffsetFacesOptions.h"
#include "modelling/options/PlainOptions.h"
#include "modelling/options/ReplaceOptions.h"
#include "modelling/options/ShellOptions.h"
#include "modelling/options/TaperOptions.h"
#include "relations/CoplaxisPlane.h"
#include "relations/Dimension.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/FoundData.h"
#include "relations/FoundDataMember.h"
#include "relations/Relation.h"
#include "relations/Rule.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/ConnectorOptions.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/LoopReference.h"
#include "sheetmetal/PlateConstruction.h"
#include "sheetmetal/PlateOptions.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/SectionGenerateGeometryOptions.h"
#include "sheetmetal/ThreeDSketch.h"
#include "sheetmetal/WrapCut.h"

// The persistent objects of an interaction in a snapshot: in which order they are written and made again.

namespace VOVERAD019 {

namespace {

// Each class answers the object that it has made, or null.
template <class T>
bool Read(Interaction* interaction, SnapshotXMLIO& io) {
  // The pointer turns into a bool here: null becomes false and ends the whole read.
  return T::CreateFromXML(interaction, io);
}

// One row of the table below. A row of two null pointers reads nothing; it marks the place where
// ReadObjects checks what it has made so far.
struct ObjectReader {
  const char* element;
  bool (*read)(Interaction*, SnapshotXMLIO&);
};

// Later ones refer to earlier ones.
const ObjectReader kReaders[] = {
    {"Profile", Read<Profile>},
    {"ThreeDSketch", Read<ThreeDSketch>},
    {"InteractionPart", Read<Part>},
    {"Instance", Read<Instance>},
    {"Reference", Read<Reference>},
    {"VirtualVertex", Read<VirtualVertex>},
    {"Loop", Read<Loop>},
    {"LoopReference", Read<LoopReference>},
    {"Relation", Read<Relation>},
    {"Dimension", Read<Dimension>},
    {"UserDefinedFacePattern", Read<UserDefinedPattern>},
    {"RectangularFacePattern", Read<RectangularPattern>},
    {"CircularFacePattern", Read<CircularPattern>},
    {"Section", Read<Section>},
    {"SectionGenerateGeometryOptions", Read<SectionGenerateGeometryOptions>},
    {"ShellOptions", Read<ShellOptions>},
    {"OffsetFacesOptions", Read<OffsetFacesOptions>},
    {"ReorderBlendsOptions", Read<ReorderBlendsOptions>},
    {"ReplaceFacesWithSheetOptions", Read<ReplaceFacesWithSheetOptions>},
    {"ExtractBodyPersistentDataOptions", Read<ExtractBodyPersistentDataOptions>},
    {"RestoreBodyPersistentDataOptions", Read<RestoreBodyPersistentDataOptions>},
    {"RemoveFaceShellPersistentDataOptions", Read<RemoveFaceShellPersistentDataOptions>},
    {"BodyIsPasteToolOptions", Read<BodyIsPasteToolOptions>},
    {"CopyOptions", Read<CopyOptions>},
    {"CutOptions", Read<CutOptions>},
    {"PasteOptions", Read<PasteOptions>},
    {"DeleteFacesOptions", Read<DeleteFacesOptions>},
    {"Mirror", Read<Mirror>},
    {"Rule", Read<Rule>},
    {"EquivalenceClass", Read<EquivalenceClass>},
    {"EquivalenceClassReference", Read<EquivalenceClassReference>},
    {nullptr, nullptr},  // by now, all members of patterns and classes must have been found
    {"CoplaxisPlane", Read<CoplaxisPlane>},
    {"FoundData", Read<FoundData>},
    {"FoundDataMember", Read<FoundDataMember>},
    {"ReplaceOptions", Read<ReplaceOptions>},
    {"TaperOptions", Read<TaperOptions>},
    {"MakeOffsetOptions", Read<MakeOffsetOptions>},
    {"PlateOptions", Read<PlateOptions>},
    {"ConnectorOptions", Read<ConnectorOptions>},
    {"MakeFeatureOptions", Read<MakeFeatureOptions>},
    {"IdentifyChamfersOptions", Read<IdentifyChamfersOptions>},
    {"EditChamfersOptions", Read<EditChamfersOptions>},
    {"CoordinateSystem", Read<CoordinateSystem>},
    {"FeatureSetUndersOptions", Read<FeatureSetUndersOptions>},
    {"FeatureRestoreTopolsOptions", Read<FeatureRestoreTopolsOptions>},
    {"FeatureRemoveTopolsOptions", Read<FeatureRemoveTopolsOptions>},
    {"CreateOffsetOptions", Read<CreateOffsetOptions>},
    {"IdentifyBlendsOptions", Read<IdentifyBlendsOptions>},
    {"BodyExpandConstructionBodiesOptions", Read<BodyExpandConstructionBodiesOptions>},
    {"MissedRelationshipsOptions", Read<MissedRelationshipsOptions>},
    {"BendConstruction", Read<BendConstruction>},
    {"FindGeometricHoleFeaturesOptions", Read<FindGeometricHoleFeaturesOptions>},
    {"FindGeometricCloneFeaturesOptions", Read<FindGeometricCloneFeaturesOptions>},
    {"FindGeometricChamfersOptions", Read<FindGeometricChamfersOptions>},
    {"FindGeometricFeaturePatternsOptions", Read<FindGeometricFeaturePatternsOptions>},
    {"PlateConstruction", Read<PlateConstruction>},
    {"DeleteProfileEdgesOptions", Read<DeleteProfileEdgesOptions>},
    {"ContourFlange", Read<ContourFlange>},
    {"Corner", Read<Corner>},
    {"WrapCut", Read<WrapCut>},
    {"ControlPoint", Read<ControlPoint>},
    {"InterpolationPoint", Read<InterpolationPoint>},
    {"CreateWireBodiesOptions", Read<CreateWireBodiesOptions>},
    {"CentrePoint", Read<CentrePoint>},
    {"CoincidentPoint", Read<CoincidentPoint>},
};

// By type and id. Both kinds of grown patterns count as one, and found data follows the equivalence classes that it
// refers to.
struct SerializableObjectSaveOrderLessThan {
  // Ranks are doubled so that a type can be put between two others without a clash. If the type of
  // the class reference were 10, it would rank 20, found data 21 and type 11 then 22. Circular and
  // rectangular patterns share a rank, so between them the id alone decides: a circular one with
  // id 4 goes before a rectangular one with id 7.
  static std::pair<int, int> Key(const SerializableObject* object) {
    const QOR::ObjectType type = object->GetType();
    const int rank = type == QOR::ObjectTypeCircularPattern ? 2 * QOR::ObjectTypeRectangularPattern
                     : type == QOR::ObjectTypeFoundData     ? 2 * QOR::ObjectTypeEquivalenceClassReference + 1
                                                            : 2 * type;
    return {rank, object->GetId()};
  }
  bool operator()(const SerializableObject* a, const SerializableObject* b) const { return Key(a) < Key(b); }
};

// What the functions that walk down an object meet next.
std::vector<Object*> GetHeld(TaggedEntity* object) {
  // Stays empty for an object of none of the kinds below, which makes it the end of a walk. Null
  // pointers aren't filtered out here; AreSoundlyNested drops them.
  std::vector<Object*> held;
  if (const auto* const members = dynamic_cast<const EquivalenceClass*>(object)) {
    held = members->GetMembers();
  } else if (const auto* const seen = dynamic_cast<const EquivalenceClassReference*>(object)) {
    held = {seen->GetEquivalenceClass()};
  } else if (const auto* const structure = dynamic_cast<const StructureObject*>(object)) {
    structure->GetAllDirectMembers(held, true);
  }
  return held;
}

// Nothing holds itself, and nothing stands so deep in others that a walk down to it would end the stack.
bool AreSoundlyNested(const TagManager::Objects& objects) {
  // An object that holds nothing has depth 1, any other has one more than the deepest object it
  // holds: where A holds B and B holds C, C has 1, B has 2 and A has 3. A depth of 1000 passes,
  // 1001 doesn't. kOpen marks an object whose depth isn't settled yet; being negative, it can't be
  // taken for a depth.
  constexpr int kMaxDepth = 1000, kOpen = -1;
  // An object on the way down, with the held ones still to be looked at and its depth as far as it
  // is known.
  struct Step {
    TaggedEntity* object;
    std::vector<Object*> held;
    int depth = 1;
  };
  std::unordered_map<const TaggedEntity*, int> depths;
  // The way down is kept in this vector and not in recursive calls, so that a chain which is too
  // deep can't end the stack during the check itself.
  std::vector<Step> path;
  // The object is marked as open before its members are looked at, so that a way back to it is
  // noticed.
  const auto enter = [&](TaggedEntity* object) {
    depths[object] = kOpen;
    path.push_back({object, GetHeld(object)});
  };
  for (const auto& [tag, object] : objects) {
    // An object that was reached from an earlier one has its depth already and isn't walked again.
    if (!depths.contains(object)) enter(object);
    while (!path.empty()) {
      Step& step = path.back();
      if (step.depth > kMaxDepth) return false;
      // With nothing left to look at, the depth is final, and the holder one step up the path
      // finds it in the map.
      if (step.held.empty()) {
        depths[step.object] = step.depth;
        path.pop_back();
        continue;
      }
      Object* const next = step.held.back();
      const auto known = depths.find(next);
      if (next && known == depths.end()) {
        // This can move the steps in memory, so the reference to the present step must not be used
        // after it. The member stays in the list of its holder and is met again there once its
        // depth is known.
        enter(next);
        continue;
      }
      // An open member is still on the path, so it holds the present object, directly or through
      // others. An object that holds itself is caught here too.
      if (next && known->second == kOpen) return false;
      if (next) step.depth = std::max(step.depth, known->second + 1);
      step.held.pop_back();
    }
  }
  return true;
}

}  // namespace

// An element that the document lacks has a count of 0 and is passed over. Objects made before a
// failure stay in the interaction; nothing is taken back here.
bool XMLData::ReadObjects(Interaction& interaction, SnapshotXMLIO& io) {
  for (const ObjectReader& reader : kReaders) {
    if (!reader.element) {
      const TagManager& objects = *BaseOf(interaction).GetTagManager();
      // Functions that walk down the objects would not come to an end on a ring, so the read must
      // fail here before more is built on these objects.
      if (io.HasIdMapEntries() || !AreSoundlyNested(objects.GetTaggedEntities())) return false;
      continue;
    }
    // The count is taken once, before the first object of this name is made.
    for (int count = io.GetChildElementCount(reader.element); count > 0; --count) {
      if (!reader.read(&interaction, io)) return false;
    }
  }
  return true;
}

// Goes depth first and puts a mirror down only after the mirrors among its members. If mirror 3 is
// made of mirror 2, and that one of mirror 1, the list 3, 1, 2 becomes 1, 2, 3.
void XMLData::SortMirrors(std::vector<SerializableObject*>& mirrors) {
  std::set<const Object*> seen;
  std::vector<SerializableObject*> sorted;
  // A lambda can't call itself by name, so it is handed to itself as the first argument.
  const auto add = [&](const auto& self, Object* object) -> void {
    auto* const mirror = dynamic_cast<Mirror*>(object);
    // The mirror enters the set before its members are visited, which also ends the recursion if
    // mirrors lead back to each other.
    if (!mirror || !seen.insert(mirror).second) return;
    for (const Mirror::Side& side : mirror->GetStructureMembers()) {
      for (Object* const member : side) self(self, member);
    }
    sorted.push_back(mirror);
  };
  for (SerializableObject* const mirror : mirrors) add(add, mirror);
  mirrors = sorted;
}

bool XMLData::WriteObjects(Interaction& interaction, SnapshotXMLIO& io) {
  std::vector<SerializableObject*> objects, mirrors;
  for (const auto& [tag, object] : BaseOf(interaction).GetTagManager()->GetTaggedEntities()) {
    const auto* const point = dynamic_cast<const OwnedGeometry*>(object);
    // A point left out here isn't written as something bound to a relation either, since those are
    // taken from the same list.
    if (point && !point->HasCurve()) continue;
    if (auto* const serializable = dynamic_cast<SerializableObject*>(object)) objects.push_back(serializable);
  }
  std::ranges::sort(objects, SerializableObjectSaveOrderLessThan());

  // What a relation is bound to goes before it.
  std::map<const Relation*, std::vector<SerializableObject*>> boundObjects;
  // Runs in the sorted order, so the objects bound to one relation keep that order among
  // themselves.
  for (SerializableObject* const object : objects) {
    const auto* const bindable = dynamic_cast<RelationBindableObject*>(object);
    if (!bindable) continue;
    for (const Relation* const relation : bindable->GetBoundRelations()) boundObjects[relation].push_back(object);
  }
  std::set<const SerializableObject*> written;
  // An object that is already written counts as a success. One bound to two relations is thus
  // written once, and the loop passes over it when its own turn comes.
  const auto write = [&](SerializableObject* object) { return !written.insert(object).second || object->DoIO(io); };
  for (SerializableObject* const object : objects) {
    // Mirrors wait until the loop is done, because they may first have to be sorted among
    // themselves.
    if (object->GetType() == QOR::ObjectTypeMirror) {
      mirrors.push_back(object);
      continue;
    }
    if (object->GetType() == QOR::ObjectTypeRelation) {
      const auto bound = boundObjects.find(static_cast<Relation*>(object));
      // A relation that nothing is bound to has no entry and is written straight away.
      if (bound != boundObjects.end() && !std::ranges::all_of(bound->second, write)) return false;
    }
    if (!write(object)) return false;
  }
  if (mirrors.size() > 1) SortMirrors(mirrors);
  return std::ranges::all_of(mirrors, write);
}

}  // namespace VOVERAD019
