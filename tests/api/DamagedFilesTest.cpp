// Files that something, or somebody, has damaged: refused with nothing left behind, or read and then good for all work.

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <random>
#include <regex>

#include "HostedFind.h"
#include "LinearDrag.h"
#include "host/slots/CoordinateSystem.h"
#include "host/slots/Interaction.h"
#include "host/slots/Part.h"
#include "host/slots/Pattern.h"
#include "host/slots/Selection.h"
#include "host/slots/Structure.h"
#include "interaction/TagManager.h"
#include "kernel/model/Model.h"
#include "support/Files.h"

using namespace QOR;

namespace {

// Only a place in a text, not a copy, so it holds for as long as that text is unchanged.
struct Span {
  std::size_t start, length;
};

// Of the texts that match, in order.
std::vector<Span> FindAll(const std::string& text, const char* pattern) {
  const std::regex expression(pattern);
  std::vector<Span> found;
  for (std::sregex_iterator at(text.begin(), text.end(), expression), end; at != end; ++at) {
    found.push_back({std::size_t(at->position()), std::size_t(at->length())});
  }
  return found;
}

// Finds once what can be damaged in a text, and makes each damaged text from the whole one, so
// that damages do not add up from seed to seed.
class Damage {
 public:
  explicit Damage(std::string whole)
      : whole_(std::move(whole)),
        ids_(FindAll(whole_, "\"id[0-9]+\"")),
        elements_(FindAll(whole_, "<[A-Z][A-Za-z0-9]*( [^<>]*)?/>")),
        numbers_(FindAll(whole_, "\"-?[0-9]+\"")) {}

  // One to three damages, always the same for a seed.
  std::string Make(unsigned seed) {
    // Seeding anew makes the result depend on the seed alone and not on the calls before, so a
    // failing seed can be run by itself.
    random_.seed(seed);
    // Sorted by place, as the text is put together from front to back below. A second change at
    // the same place replaces the first.
    std::map<std::size_t, std::pair<std::size_t, std::string>> changes;  // by place
    for (int left = 1 + Below(3); left > 0; --left) {
      const auto change = [&](const Span& at, const std::string& text) { changes[at.start] = {at.length, text}; };
      const Span id = Any(ids_), element = Any(elements_);
      const std::string own = TextOf(element);
      // Three of eight draws exchange one id for another, which leaves a well-formed file whose
      // objects point to the wrong thing.
      switch (Below(8)) {
        case 0:
        case 1:
        case 2:
          change(id, TextOf(Any(ids_)));
          break;
        case 3:
          change(id, Below(2) ? "\"null\"" : "\"id2147483647\"");
          break;
        case 4:
          change(Any(numbers_), Below(2) ? "\"2147483647\"" : "\"-1\"");
          break;
        case 5:
          // Only elements that close themselves are in the list, so leaving one out or doubling it
          // keeps the tags around it balanced.
          change(element, Below(2) ? "" : own + own);
          break;
        case 6:
          change(element, TextOf(Any(elements_)));
          break;
        default: {  // another kind
          const std::string other = TextOf(Any(elements_));
          // Takes the name from the other element and the attributes from its own: <A x="1"/> and
          // <B/> give <B x="1"/>.
          change(element, other.substr(0, other.find_first_of(" /")) + own.substr(own.find_first_of(" /")));
        }
      }
    }
    std::string damaged;
    std::size_t done = 0;
    for (const auto& [start, change] : changes) {
      // An id or number can lie within an element that is changed as well. If the element fills 10
      // to 50, a change at 20 starts in text already replaced and is dropped.
      if (start < done) continue;
      damaged.append(whole_, done, start - done).append(change.second);
      done = start + change.first;
    }
    return damaged.append(whole_, done);
  }

 private:
  // The limit must be above 0. Any therefore needs a list with at least one span in it.
  int Below(int limit) { return static_cast<int>(random_() % limit); }
  Span Any(const std::vector<Span>& spans) { return spans[Below(static_cast<int>(spans.size()))]; }
  std::string TextOf(const Span& span) const { return whole_.substr(span.start, span.length); }

  // Must stay ahead of the lists, as members are set up in the order of their declaration and the
  // lists are searched from this text.
  const std::string whole_;
  const std::vector<Span> ids_, elements_, numbers_;
  std::mt19937 random_;
};

class DamagedFiles : public testing::Test, protected HostedFind {
 protected:
  // Clears away the file even after a failed check. It is no error if there is none.
  ~DamagedFiles() override { std::filesystem::remove(file); }
  int At(const Vec3& place, int instance = 0) {
    return part.Call(slot::CreateReference, FaceAt(plate, place), instance);
  }
  // A plate with a pattern, a mirror, a relation, a placed block and what belongs together.
  void Fill() {
    // The search finds faces in one plane with the selected boss. The edit is configured but not
    // ended, so that what it found is saved with the rest.
    LookFor(GeometricFindRelationshipTypeSamePlane);
    part.Call(slot::AddSelectedReference, At({20, 30, 30}));
    const double origin[] = {0, 0, 0}, up[] = {0, 0, 1};
    part.Call(slot::OperationSetDragLinear, origin, up, origin);
    ASSERT_TRUE(part.Call(slot::OperationConfigure))
        << part.Result() << "what the configure has found stays until the edit ends";
    const int x = At({100, 30, 10}), y = At({50, 60, 10});
    // In the order of the pattern, first along x and then along y. Each point is on the wall of
    // its hole, 35 + 5 = 40 and 65 + 5 = 70, and the spacing is 30 both ways.
    const Array<Array<int>> holes = {{At({40, 15, 10})}, {At({70, 15, 10})}, {At({40, 45, 10})}, {At({70, 45, 10})}};
    ASSERT_NE(0, part.Call(slot::LayoutRectangularPattern, holes, 2, 2, 30.0, 30.0, x, y));
    const int top = At({50, 15, 20}), bottom = At({50, 30, 0});
    part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{top, bottom});
    const int block = MakeBlock();
    const int instance = part.Call(slot::CreateInstance, block, Double4x4());
    part.Call(slot::CreateReference, TopFace(block), instance);
    part.Call(slot::CreateCoordinateSystem, block);
    ASSERT_NE(0, part.Call(slot::CreateMirror, x, Array<int>{top}, Array<int>{bottom}));
    for (const ObjectType type : {ObjectTypeEquivalenceClass, ObjectTypeFoundData}) {
      ASSERT_NE(0, part.Call(slot::GetObjectsOfType, type, nullptr));
    }
  }
  int Read(const std::string& text) {
    // The unnamed stream is closed at the end of the statement, so the whole text is in the file
    // before it is read. Answers 0 if the file is refused.
    std::ofstream(file, std::ios::binary) << text;
    return part.Call(slot::DebugCreateFromFile, kNewestVersion, file.c_str());
  }
  // Whatever it holds, the host can go on with it.
  void Use(int tag) {
    InteractionHandle read = host.Adopt(tag);
    Array<int> objects;
    read.Call(slot::GetAllTaggedEntities, &objects);
    // Neither this answer nor that of the drag below is checked, since a damaged file may differ
    // and its faces may refuse to move. What counts is that the calls come back.
    read.Call(slot::DebugCompare, part.Tag(), InteractionCompareType{0}, nullptr);
    for (const int object : objects) {
      if (read.Call(slot::GetObjectType, object) != ObjectTypeReference) continue;
      read.Call(slot::AddSelectedReference, object);
      if (StartLinearDrag(read, {0, 0, 1})) StepLinearDrag(read, {0, 0, 1});
      read.Call(slot::OperationAbort);
      read.Call(slot::OperationClear);
      read.Call(slot::ClearSelections);
      // One drag is enough, so the first reference found ends the loop.
      break;
    }
    read.Call(slot::DebugSaveToFile, file.c_str());
    EXPECT_EQ(ResultTypeSuccess, read.Result());
    const int again = read.Call(slot::DebugCreateFromFile, kNewestVersion, file.c_str());
    EXPECT_NE(0, again) << "what was written is read";
    host.Adopt(again);
  }

  const std::string file = TestFilePath("DamagedFilesTest.xml");
  // The three bosses all end at z 30, which gives the search in Fill more than one face in the
  // same plane.
  const int plate = MakePlate({.holes = {{35, 15, 5}, {65, 15, 5}, {35, 45, 5}, {65, 45, 5}},
                               .bosses = {{20, 30, 10, 10, 10}, {50, 30, 10, 10, 10}, {80, 30, 10, 10, 10}}});
};

}  // namespace

TEST_F(DamagedFiles, AreRefusedOrGoodForAllWork) {
  Fill();
  part.Call(slot::DebugSaveToFile, file.c_str());
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  std::ifstream stream(file, std::ios::binary);
  // Takes the text into memory now, because Read writes the damaged ones to the same path.
  Damage damage({std::istreambuf_iterator<char>(stream), {}});
  const auto partitions = [] { return kernel::TheModel().Partitions().size(); };
  int read = 0;
  for (unsigned seed = 0; seed < 300; ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    const std::size_t before = partitions();
    if (const int tag = Read(damage.Make(seed))) {
      ++read;
      Use(tag);
    } else {
      // The one left is the host's own. This also shows that nothing remains of the files that
      // earlier seeds read and used.
      EXPECT_EQ(1, VOVERAD019::TagManager::GetThisUnitInteractionCount());
      EXPECT_EQ(before, partitions());
    }
    if (HasFailure()) break;
  }
  // Both outcomes have to be common. If nearly all files were refused, or nearly all read, the
  // loop would test only one half of what it promises.
  EXPECT_LT(20, read);
  EXPECT_LT(20, 300 - read);
}

// Walks down such a nest would never end, or end the stack.
TEST_F(DamagedFiles, HoldNothingWithinItself) {
  part.Call(slot::DebugSaveToFile, file.c_str());
  std::ifstream stream(file, std::ios::binary);
  const std::string whole(std::istreambuf_iterator<char>(stream), {});
  // Writes a chain of classes numbered from 1000, each holding the next. The final one holds the
  // class numbered last, or nothing if that is negative. A depth of 2 and a last of 0 give 1000
  // holding 1001 and 1001 holding 1000.
  const auto nest = [&whole](int depth, int last) {
    std::string text;
    for (int i = 0; i < depth; ++i) {
      const int held = i + 1 < depth ? i + 1 : last;
      text += "<EquivalenceClass id=\"id" + std::to_string(1000 + i) +
              "\" type=\"EquivalenceClassTypeSamePlane\"><MemberArray>";
      if (held >= 0) text += "<Member equivalenceClass=\"id" + std::to_string(1000 + held) + "\"/>";
      text += "</MemberArray></EquivalenceClass>";
    }
    // Works on a copy, as each case starts from the same whole text, and puts the chain at the end
    // of the interaction.
    return std::string(whole).insert(whole.rfind("</Interaction>"), text);
  };
  const struct {
    const char* what;
    int depth, last;
    bool isRead;
  } cases[] = {{"a class in itself", 1, 0, false},
               {"two in each other", 2, 0, false},
               {"three in a row", 3, -1, true},
               {"too many", 1500, -1, false}};
  for (const auto& c : cases) {
    const InteractionHandle read = host.Adopt(Read(nest(c.depth, c.last)));
    EXPECT_EQ(c.isRead, read.Tag() != 0) << c.what;
  }
}
