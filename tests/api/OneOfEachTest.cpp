// A model with one of everything, written to a file and read back.

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <limits>
#include <set>

#include "AlternateCopies.h"
#include "AnyInput.h"
#include "LinearDrag.h"
#include "OneOfEach.h"
#include "Processes.h"
#include "adaptors/kernel/BXUtils.h"
#include "host/EnumNames.h"
#include "host/Interface.h"
#include "host/slots/Body.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/FoundData.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "interaction/TagManager.h"
#include "kernel/model/Model.h"
#include "support/Files.h"

using namespace QOR;

namespace {

struct SavedModel : testing::Test, OneOfEach {
  // Writes the model, reads it into a second interaction and compares the two. The text in what
  // ends with a space because the differences follow it directly.
  void ExpectSaved(const std::string& what) {
    const InteractionHandle copy = Read(Save());
    std::string differences;
    EXPECT_TRUE(part.Call(slot::DebugCompare, copy.Tag(), InteractionCompareType{0}, &differences))
        << what << differences;
  }

  Array<int> All() {
    Array<int> made;
    part.Call(slot::GetAllTaggedEntities, &made);
    return made;
  }

  // What a configure finds is there until the edit ends.
  void FindWhatFollows() {
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    LookFor(GeometricFindRelationshipTypeSamePlane);
    // The top of the boss on the plate, at z = 20 + 10 = 30.
    part.Call(slot::AddSelectedReference, Refer(FaceAt(plate, {80, 30, 30})));
    const double origin[] = {0, 0, 0}, up[] = {0, 0, 1};
    part.Call(slot::OperationSetDragLinear, origin, up, origin);
    EXPECT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    Array<int> found, members, instances;
    part.Call(slot::GetFoundRelations, &found);
    for (const int one : found) {
      // A relation without members to show is passed over, since members[0] and instances[0] are
      // read below. The operation is left open on purpose: ending it would take away what was
      // found.
      if (part.Call(slot::EquivalenceClassGetMembers, one, &members, &instances) == 0) continue;
      const int data = part.Call(slot::ObjectGetFoundData, one);
      part.Call(slot::FoundDataSetMemberState, data, members[0], instances[0], FoundDataStateRelax);
    }
  }

  // What a drag comes to. The model is then as before.
  static std::pair<UpdateStatus, double> Drag(InteractionHandle& part, int reference) {
    part.Call(slot::AddSelectedReference, reference);
    // The direction has a share along x, y and z, so a plane face that looks along any of the
    // three axes is moved by it.
    const Vec3 way{1, 0.5, 2};
    // When the start fails no step is made and the status is the zero value.
    const auto status = StartLinearDrag(part, way) ? StepLinearDrag(part, way) : UpdateStatus{};
    // Entity and volume are read before the abort, which takes the step back. What is not a solid,
    // such as a wire, counts as volume 0.
    const int entity = part.Call(slot::ReferenceGetEntity, reference);
    const int body = VOVERAD019::BXUtils().EntityGetOwningBody(entity);
    const double volume = VOVERAD019::QORBody::FromTag(body).IsSolidBody() ? Volume(body) : 0;
    part.Call(slot::OperationAbort);
    part.Call(slot::OperationClear);
    part.Call(slot::ClearSelections);
    return {status, volume};
  }

  // The range runs from the opening bracket to one past the closing one, so cutting it out removes
  // the element with everything inside it.
  struct Element {
    std::string path;
    std::size_t start, end;
  };
  // The first of each kind that stands in the same place.
  static std::vector<Element> ElementsOf(const std::string& text) {
    // A stack of open elements gives the paths, and an element is listed when it closes, children
    // before their parents. One that closes itself is pushed and popped in the same round. For
    // <Interaction><A/><A/></Interaction> the result is Interaction/A, once, and then Interaction.
    std::vector<Element> open, elements;
    std::set<std::string> seen;
    // Starts at the root and so skips any header before it. Without a root the second search
    // begins at npos and finds nothing, which gives an empty list.
    for (std::size_t at = text.find("<Interaction"); (at = text.find('<', at)) != std::string::npos;) {
      const std::size_t end = text.find('>', at) + 1;
      if (text[at + 1] != '/') {
        const std::string name = text.substr(at + 1, text.find_first_of(" />\n", at + 1) - at - 1);
        open.push_back({open.empty() ? name : open.back().path + "/" + name, at, 0});
      }
      if (text[at + 1] == '/' || text[end - 2] == '/') {
        if (open.empty()) break;
        open.back().end = end;
        if (seen.insert(open.back().path).second) elements.push_back(open.back());
        open.pop_back();
      }
      at = end;
    }
    return elements;
  }

  std::string Save() {
    const std::string file = TestFilePath("OneOfEachTest.xml");
    part.Call(slot::DebugSaveToFile, file.c_str());
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    std::ifstream stream(file, std::ios::binary);
    const std::string text(std::istreambuf_iterator<char>(stream), {});
    std::filesystem::remove(file);
    return text;
  }
  // Without an interaction when the text is refused.
  InteractionHandle Read(const std::string& text) {
    const std::string file = TestFilePath("OneOfEachTest.xml");
    // The stream is a temporary that closes at the end of this statement, so the whole text is on
    // disk when the slot reads it.
    std::ofstream(file, std::ios::binary) << text;
    // A refused text gives tag 0, and callers recognise it by the Tag of the handle.
    const int tag = part.Call(slot::DebugCreateFromFile, kNewestVersion, file.c_str());
    std::filesystem::remove(file);
    return host.Adopt(tag);
  }
};

}  // namespace

// Whatever goes, the rest can still be read.
TEST_F(SavedModel, CanBeReadWithoutAnyPartOfIt) {
  ExpectSaved("whole ");
  // One mark serves all rounds: rolling back to it after each removal makes the next one start
  // from the whole model.
  const int mark = part.Call(slot::CreateMark);
  std::vector<int> parts = objects;
  parts.insert(parts.end(), bodies.begin(), bodies.end());
  InProcesses<int>(parts, [&](const std::vector<int>& share) {
    for (const int one : share) {
      if (std::ranges::count(bodies, one)) {
        // Bodies are made bare instead of being destroyed.
        part.Call(slot::MakeBodyBare, Array<int>{one});
        ExpectSaved("with bare body " + std::to_string(one) + " ");
      } else {
        // The kind is asked for beforehand, as the object is gone when the message is needed.
        const std::string kind = EnumToName(part.Call(slot::GetObjectType, one));
        part.Call(slot::DestroyObject, one);
        ExpectSaved("without " + kind + " ");
      }
      part.Call(slot::RollToMark, mark);
    }
  });
}

// All but those that only live while a call or a callback runs.
TEST_F(SavedModel, HasOneOfEachKind) {
  FindWhatFollows();
  const std::set passing = {
      ObjectTypeUnknown,
      ObjectTypeInteraction,
      ObjectTypeFeature,
      ObjectTypeMappingData,
      ObjectTypeFeatureProcedureData,
      ObjectTypeRPFInformation,
      ObjectTypeMakeBlendsOptionsTag,
      ObjectTypeIdentifyBlendsOptionsTag,
      ObjectTypeDeleteBlendsOptionsTag,
      ObjectTypeFoundRelationshipInformation,
      ObjectTypeSectionAddGeometryOptions,
      ObjectTypeFeatureProcedureRecreateCallbackInformation,
      ObjectTypeFindOffsetClustersOptions,
      ObjectTypeStructureObject,
      ObjectTypeCheckOptionsTag,
  };
  std::set<ObjectType> made;
  for (const int object : All()) made.insert(part.Call(slot::GetObjectType, object));
  // The kinds come from the table of names, so a kind added to it fails here until the model makes
  // one or it is listed as passing.
  for (const auto& row : TableOf<ObjectType>().Rows()) {
    const auto kind = ObjectType(row.value);
    EXPECT_TRUE(made.contains(kind) || passing.contains(kind)) << EnumToName(kind);
  }
  ExpectSaved("while an edit is staged ");
}

TEST_F(SavedModel, IsEditedAlikeOnceItIsRead) {
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  InteractionHandle copy = Read(Save());
  int changed = 0;
  for (const int object : All()) {
    if (part.Call(slot::GetObjectType, object) != ObjectTypeReference) continue;
    const int id = part.Call(slot::ObjectGetId, object);
    const auto [status, volume] = Drag(part, object);
    // Tags differ between the two interactions, while the id is kept in the file, so the id is
    // what pairs the references.
    const auto [statusOfCopy, volumeOfCopy] = Drag(copy, copy.Call(slot::ObjectFindFromId, id));
    EXPECT_EQ(status, statusOfCopy) << id;
    EXPECT_NEAR(volume, volumeOfCopy, 1e-6) << id;
    changed += status == UpdateStatusModelChanged;
  }
  // Alike could also mean that nothing moved in either model; more than ten drags must change
  // something.
  EXPECT_LT(10, changed);
}

// A host that has copies edited puts them in the place of the bodies.
TEST_F(SavedModel, GoesOverToCopiesOfItsBodies) {
  const InteractionHandle before = Read(Save());
  {
    // The copies stand in for the bodies just while this scope lasts, and the operation ends
    // within it. The originals are deleted afterwards, so the comparison holds if part has gone
    // over to the copies.
    const AlternateCopies copies(bodies);
    part.Call(slot::OperationEnd);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
  }
  EXPECT_TRUE(VOVERAD019::BXUtils().EntitiesDelete(bodies));
  std::string differences;
  EXPECT_TRUE(part.Call(slot::DebugCompare, before.Tag(), InteractionCompareType{0}, &differences)) << differences;
}

TEST_F(SavedModel, IsReadOrRefusedWithoutAnyElement) {
  const std::string whole = Save();
  InProcesses<Element>(ElementsOf(whole), [&](const std::vector<Element>& share) {
    int read = 0;
    for (const auto& [path, start, end] : share) {
      // Counted before the reading, so that a refused text can be shown to leave no partition and
      // no second interaction behind.
      const std::size_t partitions = kernel::TheModel().Partitions().size();
      const InteractionHandle copy = Read(whole.substr(0, start) + whole.substr(end));
      read += copy.Tag() != 0;
      if (copy.Tag()) continue;
      EXPECT_EQ(1, VOVERAD019::TagManager::GetThisUnitInteractionCount()) << path;
      EXPECT_EQ(partitions, kernel::TheModel().Partitions().size()) << path;
    }
    // Refusing everything would pass the checks above, so each share has to contain some text that
    // can be read.
    EXPECT_LT(0, read);
  });
}

// Whichever setting it is for: a file with what is no number could not be read.
TEST_F(SavedModel, HoldsOnlyNumbers) {
  constexpr int kCalls = 300;  // enough to hand each entry its options
  const Array<int> all = All();
  tags.assign(all.begin(), all.end());
  // What remains are mainly the options, since objects was gathered before they were made.
  std::erase_if(tags, [this](int tag) { return std::ranges::count(objects, tag) > 0; });
  onlyKnownEnumerators = true;
  onlyNumber = std::numeric_limits<double>::quiet_NaN();
  Interface& interface = *InterfaceManager::FindInterface(part.Tag());
  for (const AnyEntry& entry : AnyEntries()) {
    const std::size_t set = entry.name.find("Set");
    // Takes names that begin with Set, or that have Options ahead of Set, as in
    // MakeFeatureOptionsSetType with 11 before 18. OperationSetDragLinear is left out. A name with
    // Options but no Set also passes this line, because any position is below npos, so the next
    // one has to rule it out.
    const bool isSetting = set == 0 || entry.name.find("Options") < set;
    if (!isSetting || set == std::string_view::npos) continue;
    for (int i = 0; i < kCalls; ++i) entry.Call(host.Record().words.data(), interface);
  }
  // Lifted again before the model is saved and read.
  onlyNumber.reset();
  EXPECT_NE(0, Read(Save()).Tag());
}
