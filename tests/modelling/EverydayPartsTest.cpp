// Parts as a machinist and a sheet-metal worker know them, each with its sizes and what a designer does to it. After an
// edit a part is the same as one that is made anew with the changed sizes.

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "api/Hosted.h"
#include "api/LinearDrag.h"
#include "api/ModelText.h"
#include "host/slots/Blend.h"
#include "host/slots/Chamfer.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/CutPaste.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Mark.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Pattern.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Shell.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "host/slots/Taper.h"
#include "kernel/bx.h"
#include "support/Finding.h"
#include "support/Turned.h"
#include "support/Workpiece.h"

using namespace QOR;

namespace everyday {  // parts bear the same names as in other tests
namespace {

using kernel::kPi;
using kernel::Transform;
using Places = std::vector<Vec3>;

// A part and its host, who names faces by places on them as if the part stood at home.
struct EditedPart : Hosted {
  // Hosted is built first, so part is ready to take the body that piece.Make puts into it. Inside
  // the initialisers place is the parameter and not the member, so body does not hang on the
  // member's turn. The modes are set once here and hold for the edits that follow; the Rack test
  // switches the clash repair off again for its own edit.
  EditedPart(const Workpiece& piece, const Transform& place) : place(place), body(piece.Make(part, place)) {
    part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZ);
    part.Call(slot::SetRepairDistantClashMode, RepairDistantClashModeOn);
    LookAsTheGuideSays(part);
  }

  // Turns places given at home into faces of the body where it really stands, in the order of the
  // places. It looks at the body as it is now, so an edit has to ask before it changes anything,
  // with places that fit the sizes from before the edit.
  Array<int> FacesAt(const Places& places) const {
    Array<int> faces;
    for (const Vec3& each : places) faces.Add(FaceAt(body, place.Point(each)));
    return faces;
  }
  // What refuses an edit without a code counts as Failed.
  ResultType Told(UpdateStatus status) {
    // Success is the code 0, so a nonzero code is handed on whatever the status says, and a code
    // of 0 counts only along with a changed model. The code is read at the moment of this call,
    // which is why the operations below ask for it before they end and clear themselves.
    return status == UpdateStatusModelChanged || part.Result() ? part.Result() : ResultTypeFailed;
  }

  // Both members are const: edits and the roll back to a mark change what the body looks like but
  // not its number, and the later dumps, volumes and face searches rely on that.
  const Transform place;
  const int body;
};

using Edit = std::function<ResultType(EditedPart&)>;

// Moves faces by the whole vector way, given as if the part stood at home. The lambda copies way
// and faces, since it runs long after the arguments are gone. An empty list of faces is allowed:
// then what the caller has already selected is dragged, as liftRim does further down with an edge.
Edit Drag(const Vec3& way, const Places& faces) {
  return [=](EditedPart& edited) {
    InteractionHandle& part = edited.part;
    for (const int face : edited.FacesAt(faces)) {
      part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, face, 0));
    }
    // A way has a direction but no position, so it takes the turn of the place without its shift:
    // Vector here, where FacesAt uses Point.
    const Vec3 end = edited.place.Vector(way);
    UpdateStatus status = UpdateStatusFailed;
    if (StartLinearDrag(part, end)) {
      // Each step states the way from the start and not an addition to the last one: a drag by 15
      // goes to 7.5 and then to 15. The part so passes through a state halfway, and only the
      // status of the last step is kept.
      for (const double share : {0.5, 1.0}) status = StepLinearDrag(part, share * end);
    }
    // If the drag did not start, status is still Failed, and Told gives the code of the part or
    // Failed. It has to come before the two calls below, so that the answer belongs to the drag
    // and not to the tidying up.
    const ResultType told = edited.Told(status);
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    return told;
  };
}
// About an axis along y, from x to z.
Edit Fold(double angle, const Vec3& place, const Places& faces) {
  // Selects like Drag, but takes its turn in a single step. The angle is in radians, as kPi / 6 in
  // BentPanel shows, and the place may be any point on the axis, because the axis has no ends.
  return [=](EditedPart& edited) {
    InteractionHandle& part = edited.part;
    for (const int face : edited.FacesAt(faces)) {
      part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, face, 0));
    }
    // By the right-hand rule a turn about minus y takes x towards z. So a positive angle lifts
    // what lies on the x side of the axis and a negative one lowers it, as RibOnABase uses it. The
    // origin moves along with the place, the axis only turns with it.
    const Vec3 origin = edited.place.Point(place), axis = edited.place.Vector({0, -1, 0});
    const double at[] = {origin.x, origin.y, origin.z}, along[] = {axis.x, axis.y, axis.z};
    part.Call(slot::OperationSetDragRotate, at, along);
    part.Call(slot::OperationConfigure);
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRotate, angle);
    const ResultType told = edited.Told(part.Call(slot::OperationUpdate));
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    return told;
  };
}
// Out of the material: holes become smaller.
Edit Offset(double by, const Places& faces) {
  return [=](EditedPart& edited) {
    // One value serves for the whole list of faces. With -1 the wall of a hole of radius 3.5 goes
    // back into the material, and the radius becomes 4.5. The distance is measured square to the
    // face, which matters for leaning walls, see Planter.
    return edited.Told(edited.part.Call(slot::OffsetFaces, edited.FacesAt(faces), Array<double>{by}, 0));
  };
}
// What has been staged, with one step.
ResultType DoStaged(EditedPart& edited, const std::function<void(InteractionHandle&)>& step) {
  // The caller must have said beforehand what is to be dragged, with one of the OperationSetDrag
  // calls; configuring and starting build on that. The step may only come once the operation has
  // started, and the code is read before it is ended, as in Drag.
  InteractionHandle& part = edited.part;
  part.Call(slot::OperationConfigure);
  part.Call(slot::OperationStart);
  step(part);
  const ResultType told = edited.Told(part.Call(slot::OperationUpdate));
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);
  return told;
}
// Should give the same part as Offset with the same value and sign, but by way of an operation
// that is started and stepped.
Edit DragOffset(double by, const Places& faces) {
  return [=](EditedPart& edited) {
    edited.part.Call(slot::OperationSetDragOffsetValues, edited.FacesAt(faces), 0);
    return DoStaged(edited, [by](InteractionHandle& part) {
      Array<double> value{by};
      part.Call(slot::OperationStepDragOffsetValues, value);
    });
  };
}
// The thickness is the one that the wall is to have afterwards, not a change: Planter passes 3 for
// a wall of 2.
Edit Thickness(double thickness, const Places& faces) {
  return [=](EditedPart& edited) {
    return edited.Told(edited.part.Call(slot::EditThickness, edited.FacesAt(faces), thickness, false));
  };
}
// The same demand as Thickness, as a staged operation. Here too the step carries the final
// thickness and not a difference.
Edit DragThickness(double thickness, const Places& faces) {
  return [=](EditedPart& edited) {
    edited.part.Call(slot::OperationSetDragShellThickness, edited.FacesAt(faces), false);
    return DoStaged(
        edited, [thickness](InteractionHandle& part) { part.Call(slot::OperationStepDragShellThickness, thickness); });
  };
}
// The radius is the new one. The places must lie on the round faces themselves, not on the sharp
// edge that they replaced, and so the tests work them out with Inset.
Edit Fillet(double radius, const Places& fillets) {
  return [=](EditedPart& edited) {
    return edited.Told(edited.part.Call(slot::EditBlendRadius, edited.FacesAt(fillets), radius));
  };
}
// Finds the chamfers among the given faces, writes the new size into both of their parameters and
// sends the same chains back. Size is the length cut off along each of the two sides: a corner cut
// by 6 becomes one cut by 4 with Chamfer(4).
Edit Chamfer(double size, const Places& chamfers) {
  return [=](EditedPart& edited) {
    InteractionHandle& part = edited.part;
    const int options = part.Call(slot::CreateIdentifyChamfersOptions);
    // The parts here get their bevels by being trimmed with a turned block, see Trim, and not by a
    // chamfer operation. So faces without a label must count as chamfers too, or there would be
    // nothing to find.
    part.Call(slot::IdentifyChamfersOptionsSetIdentifyUnlabelledChamfers, options, true);
    Array<int> faces = edited.FacesAt(chamfers);
    Array<Array<ChamferData>> chains;
    part.Call(slot::IdentifyChamfers, faces, ChamferIdentifyTypeOwn, options, chains);
    for (Array<ChamferData>& chain : chains)
      for (ChamferData& chamfer : chain) chamfer.params = {size, size};
    part.Call(slot::EditChamfers, chains, part.Call(slot::CreateEditChamfersOptions));
    // No status is at hand here, so the code of the part alone tells how it went. Whether anything
    // has changed is left to the comparison that the caller makes.
    return part.Result();
  };
}
// Deletes with the options as they are created. A test that wants other options, as BoredEnd does,
// makes the call itself. As in Chamfer, the code alone is the answer.
Edit Delete(const Places& faces) {
  return [=](EditedPart& edited) {
    edited.part.Call(slot::DeleteFaces, edited.FacesAt(faces), edited.part.Call(slot::CreateDeleteFacesOptions));
    return edited.part.Result();
  };
}

// Makes a row of features, each given by its faces, and puts them at another distance. The first one stays.
Edit Space(double from, double to, const std::vector<Places>& features, const Vec3& sideAcross) {
  // The distance from must be the one that the features have now, since the pattern is declared
  // over what is already there. For the holes of HingeLeaf at 10, 30 and 50, going from 20 to 17
  // leaves the first at 10 and puts the others at 27 and 44.
  return [=](EditedPart& edited) {
    InteractionHandle& part = edited.part;
    const auto refer = [&](const Places& places) {
      Array<int> references;
      for (const int face : edited.FacesAt(places)) references.Add(part.Call(slot::CreateReference, face, 0));
      return references;
    };
    Array<Array<int>> row;
    for (const Places& feature : features) row.Add(refer(feature));
    // The side is one face that lies across the row and so gives its direction. HingeLeaf names
    // its end at y = 60, and the row runs along y.
    const int across = refer({sideAcross})[0];
    // One row with as many columns as there are features. The distance between rows is 0, as there
    // is no second row.
    const int pattern =
        part.Call(slot::CreateRectangularPattern, row, static_cast<int>(row.GetSize()), 1, from, 0.0, across, 0);
    return edited.Told(part.Call(slot::RectangularPatternEditXSpacing, pattern, to));
  };
}

// Faces that come to lie in one plane are to stay apart.
Edit WithoutMerging(const Edit& edit) {
  // Wraps an edit and switches merging on again afterwards, whatever the edit has answered, so
  // that what follows on the same part runs as usual.
  return [=](EditedPart& edited) {
    edited.part.Call(slot::SetMergeFaces, false);
    const ResultType told = edit(edited);
    edited.part.Call(slot::SetMergeFaces, true);
    return told;
  };
}

// Where the host also has edges looked for that lie in a plane.
Edit WithEdges(const Edit& edit) {
  // The level is raised for the wrapped edit alone and set back to 0 after it, so that other edits
  // in the same list are not touched by it.
  return [=](EditedPart& edited) {
    const auto look = [&](int level) {
      edited.part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane,
                       FindGeometryTypeLinearEdge, level);
    };
    look(1);
    const ResultType told = edit(edited);
    look(0);
    return told;
  };
}

// With the second algorithm, and round edges looked for that share an axis with anything.
Edit WithRims(const Edit& edit) {
  // Unlike WithEdges this does not put its settings back, so they stay in force for later edits of
  // the same part. Where a list mixes plain edits with such ones, the plain ones therefore come
  // first.
  return [=](EditedPart& edited) {
    edited.part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    // The other partner may be of any kind, so the option is set for each value below
    // FindGeometryTypeMax.
    for (int kind = 0; kind < FindGeometryTypeMax; ++kind) {
      edited.part.Call(slot::SetRelationGeometryOption, FindRelationTypeConcentric, FindGeometryTypeCircularEdge,
                       FindGeometryType(kind), 1);
    }
    return edit(edited);
  };
}

// One row of a table: the edit, the part as it should be afterwards, and the code that is
// expected. When a failure is expected, then is still made but not compared; the tests simply name
// the part itself there.
struct PartEdit {
  const char* what;
  Edit edit;
  Workpiece then;
  ResultType result = ResultTypeSuccess;  // else the part stays as it was, though a designer would expect the other
};

// Each table is run at both places. The second is turned by 0.7 about a slanting axis and then
// shifted, so that no face of a block is square to an axis of space any more. What works only
// along the axes shows up there.
const struct {
  const char* name;
  Transform place;
} kPlaces[] = {
    {"at home", {}},
    {"aslant", Transform::Rotation({}, kernel::Unit({1, 2, 3}), 0.7).Then(Transform::Translation({310, -120, 45}))}};

// What a part looks like, or why it cannot be made.
std::string LookAnew(const Workpiece& piece, const Transform& place) {
  // Uses a host of its own, so that making the expected part leaves no trace in the one that is
  // edited.
  Hosted hosted;
  try {
    return Dump(piece.Make(hosted.part, place));
  } catch (const std::exception& reason) {
    // The reason becomes the expected text. The comparison then fails and shows it, while the
    // other edits still get their turn.
    return reason.what();
  }
}

// The edits are alternatives and not a sequence: each of them starts from the same piece, since
// the part is rolled back after each. So the places in an edit refer to the sizes of piece, never
// to what an earlier row has made.
void ExpectAsMadeAnew(const Workpiece& piece, const std::vector<PartEdit>& edits) {
  for (const auto& [where, place] : kPlaces) {
    SCOPED_TRACE(where);
    std::vector<std::string> expected;
    for (const PartEdit& each : edits) expected.push_back(LookAnew(each.then, place));

    EditedPart edited(piece, place);
    const std::string before = Dump(edited.body);
    // Set before the first edit and used again after each one. The text from just before it is
    // what the part must look like whenever it has been rolled back.
    const int mark = edited.part.Call(slot::CreateMark);
    for (std::size_t i = 0; i < edits.size(); ++i) {
      SCOPED_TRACE(edits[i].what);
      EXPECT_EQ(edits[i].result, edits[i].edit(edited));
      // A nonzero code means a refusal, and then the part must not have been touched at all.
      // Otherwise it must read the same as the one made anew at this place.
      ExpectSameText(edits[i].result ? before : expected[i], Dump(edited.body), "edited");
      int faults = 0;
      // The same text is not enough: the body itself has to pass the check, and without a single
      // fault counted. This is asked after a refused edit too.
      EXPECT_EQ(0, BX_BODY_check(edited.body, nullptr, &faults, nullptr));
      EXPECT_EQ(0, faults);
      edited.part.Call(slot::RollToMark, mark);
      // Guards the next row as well. If something were left behind here, the next edit would begin
      // from the wrong part, and this message tells where it began.
      ExpectSameText(before, Dump(edited.body), "undone");
    }
  }
}

// How far the middle of a fillet lies from the edge that it has taken away, along each side.
double Inset(double radius) { return radius * (1 - std::sqrt(0.5)); }

// With a hole in each round corner.
struct Plate {
  // The two holes on the right stand at far and not at a distance from the end, so length can
  // change without them. The margin moves the four sides outwards while the holes stay.
  double length = 120, far = 110, thickness = 12, corner = 10, hole = 3.5, margin = 0;
  bool isWhole = true;

  operator Workpiece() const {
    // Moving the outline out by 2 enlarges the round corners by the same amount about the same
    // axes. That is why the row with Offset(2, rim) expects a corner of 12 along with a margin of
    // 2.
    Workpiece plate = RoundBlock({-margin, -margin, 0}, {length + margin, 80 + margin, thickness}, corner);
    plate.Drill({{10, 10, 0}, {far, 10, 0}, {far, 70, 0}}, thickness, hole);
    return isWhole ? plate.Drill({{10, 70, 0}}, thickness, hole) : plate;
  }
};
TEST(EverydayParts, Plate) {
  // Around names the four flat sides first and the round corners after them, so begin() + 4 picks
  // the corners alone. Other tests rely on the same order.
  const Places rim = Around({0, 0, 0}, {120, 80, 0}, 10, 6);
  const Places holes = {{13.5, 10, 6}, {13.5, 70, 6}, {113.5, 10, 6}, {113.5, 70, 6}};
  // Dragging the end alone must leave the holes where they are. Only when their walls are named
  // too do they go along, and then far grows by the same 15.
  ExpectAsMadeAnew(Plate{}, {{"thicker", Drag({0, 0, 3}, {{60, 40, 12}}), Plate{.thickness = 15}},
                             {"longer", Drag({15, 0, 0}, {{120, 40, 6}}), Plate{.length = 135}},
                             {"longer, with two holes", Drag({15, 0, 0}, {{120, 40, 6}, holes[2], holes[3]}),
                              Plate{.length = 135, .far = 125}},
                             {"rounder", Fillet(14, {rim.begin() + 4, rim.end()}), Plate{.corner = 14}},
                             {"larger all round", Offset(2, rim), Plate{.corner = 12, .margin = 2}},
                             {"wider holes", Offset(-1, holes), Plate{.hole = 4.5}},
                             {"a hole less", Delete({holes[1]}), Plate{.isWhole = false}}});
  // The end goes from 120 to 102. That is past the whole notch, which begins at 106, and into the
  // two holes about x = 100, which with a radius of 3.5 reach to 103.5. They are then open at the
  // end.
  const Workpiece notched = Workpiece(Plate{.far = 100, .corner = 4}).Cut(Block({106, 74, 0}, {112, 80, 12}));
  ExpectAsMadeAnew(notched, {{"shorter, past its notch and through two holes", Drag({-18, 0, 0}, {{120, 40, 6}}),
                              Plate{.length = 102, .far = 100, .corner = 4}}});
  // At 10 the front has swallowed the strip of 5 before the left recess, which so becomes open.
  // The cut starts at whichever lies farther back, 5 or the front itself, so that it never begins
  // in front of the block.
  const auto recessed = [](double front) {
    return Block({0, front, 0}, {60, 40, 10}).Cut(Block({0, std::max(5.0, front), 0}, {20, 25, 10}));
  };
  ExpectAsMadeAnew(recessed(0).Cut(Block({20, 0, 5}, {40, 10, 10})),
                   {{"as narrow as one recess is deep, into another", Drag({0, 10, 0}, {{50, 0, 5}}), recessed(10)}});
  // The offset would bring the radius to 65, while the corners of the block are only sqrt(50 * 50
  // + 30 * 30) = 58.3 away from the axis. Nothing would be left, so a refusal is expected and the
  // washer must stay as it was.
  const Workpiece washer = Block({0, 0, 0}, {100, 60, 20}).Drill({{50, 30, 0}}, 20, 5);
  ExpectAsMadeAnew(washer, {{"a hole wider than all of it", Offset(-60, {{55, 30, 10}}), washer, ResultTypeFailed}});
}

// Its window leaves a rim as wide as the corners are round: their axes lie in its walls by chance.
struct Frame {
  // The outer corners are rounded by 10, so the first axis stands at (10, 10), just where the
  // walls of the window meet. The walls have to move without taking those outer corners along.
  double length = 120, thickness = 12, right = 110, rim = 10, corner = 6;
  bool isOpen = true;

  operator Workpiece() const {
    Workpiece frame = RoundBlock({0, 0, 0}, {length, 80, thickness}, 10);
    return isOpen ? frame.Cut(RoundBlock({rim, rim, 0}, {right, 80 - rim, thickness}, corner)) : frame;
  }
};
TEST(EverydayParts, Frame) {
  // The middle height 6 lies inside the thickness of 12, and corners skips the four flat walls.
  const Places window = Around({10, 10, 0}, {110, 70, 0}, 6, 6), corners(window.begin() + 4, window.end());
  // With the wider rim the walls come 2 into the window. Its corners are hollow, so their radius
  // shrinks from 6 to 4, where the outer corners of Plate grew under an outward offset.
  ExpectAsMadeAnew(Frame{}, {{"thinner", Drag({0, 0, -4}, {{60, 5, 12}}), Frame{.thickness = 8}},
                             {"a shorter window", Drag({-15, 0, 0}, {{110, 40, 6}}), Frame{.right = 95}},
                             {"a rounder window", Fillet(9, corners), Frame{.corner = 9}},
                             {"a sharp window", Delete(corners), Frame{.corner = 0}},
                             {"a wider rim", Offset(2, window), Frame{.right = 108, .rim = 12, .corner = 4}},
                             {"closed", Delete(window), Frame{.isOpen = false}}});
}

// Its pocket begins where two holes and the end of a slot have their axes: by chance, though it has cut one of them.
struct Jig {
  // Three positions that happen to be equal. An edit changes one of them, and the other two must
  // stay at 50, as must the hole at (50, 28), which the pocket has cut and which has no size of
  // its own here.
  double pocket = 50, hole = 50, slot = 50;

  operator Workpiece() const {
    return Block({0, 0, 0}, {100, 80, 20})
        .Cut(Block({pocket, 10, 10}, {85, 35, 20}))
        .Cut(Oblong({slot, 65, -1}, {80, 65, -1}, 5, 22))
        .Drill({{hole, 45, 0}, {50, 28, 0}}, 20, 4);
  }
};
TEST(EverydayParts, Jig) {
  ExpectAsMadeAnew(Jig{}, {{"a shorter pocket", Drag({5, 0, 0}, {{50, 20, 15}}), Jig{.pocket = 55}},
                           {"the hole aside", Drag({5, 0, 0}, {{50, 49, 10}}), Jig{.hole = 55}},
                           {"a shorter slot", Drag({5, 0, 0}, {{45, 65, 10}}), Jig{.slot = 55}}});
}

// What the sides of its pocket have cut stands whole once they leave it: bosses as high as the rim, and drilled
// corners.
struct Enclosure {
  // The ends of the pocket along x. The bosses at x = 86 have a radius of 5 and reach to 91, so an
  // end at 90 cuts into them. The holes at x = 10 sit right on the other end.
  double from = 10, to = 90;

  operator Workpiece() const {
    // The order counts: the bosses are added after the pocket, or it would take them away, and
    // they are drilled last of all. They begin at 4, one below the floor, so that they join it
    // with their whole foot.
    Workpiece box = Block({0, 0, 0}, {140, 60, 30}).Cut(Block({from, 10, 5}, {to, 50, 31}));
    for (const double y : {14, 46}) box.Add(Rod({86, y, 4}, {86, y, 30}, 5)).Drill({{86, y, 12}}, 20, 2);
    return box.Drill({{10, 10, 3}, {10, 50, 3}}, 30, 3);
  }
};
TEST(EverydayParts, Enclosure) {
  // When the end goes to 110, the bosses keep touching the long sides but stand free of it, and
  // their hidden part has to appear. When the other end goes to 20, the holes at x = 10 become
  // whole round holes in the solid.
  ExpectAsMadeAnew(Enclosure{}, {{"a longer pocket", Drag({20, 0, 0}, {{90, 30, 15}}), Enclosure{.to = 110}},
                                 {"a shorter one", Drag({10, 0, 0}, {{10, 30, 15}}), Enclosure{.from = 20}}});
}

// A wall of two heights goes over the holes before it, and they get deeper. So do holes that go under the wall.
struct Terrace {
  // Both are places along y. The holes have a radius of 3, so at 25 they reach to 28 and are clear
  // of a wall at 30.
  double wall = 30, holes = 25;

  operator Workpiece() const {
    // Before the wall the ground is at 10. Behind it the height is 20, and 30 between x = 70 and
    // 90, so the two holes come out at different heights once they are under it. The first goes
    // right through, the second starts at 4.
    return Block({0, 0, 0}, {100, 60, 20})
        .Add(Block({70, wall, 15}, {90, 60, 30}))
        .Cut(Block({-1, -1, 10}, {101, wall, 31}))
        .Drill({{20, holes, -1}, {80, holes, 4}}, 40, 3);
  }
};
TEST(EverydayParts, Terrace) {
  // A wall at 26 runs through the holes, which span 22 to 28, and one at 20 has left them behind.
  // Moving the holes instead, to 29 and 40, gives the same two situations from the other side.
  ExpectAsMadeAnew(Terrace{}, {{"the wall on them", Drag({0, -4, 0}, {{20, 30, 15}}), Terrace{26}},
                               {"the wall past them", Drag({0, -10, 0}, {{20, 30, 15}}), Terrace{20}},
                               {"they half under it", Drag({0, 4, 0}, {{23, 25, 5}, {83, 25, 7}}), Terrace{30, 29}},
                               {"they under it", Drag({0, 15, 0}, {{23, 25, 5}, {83, 25, 7}}), Terrace{30, 40}}});
}

// The side of a bar goes over windows and pockets of any outline, and comes back: they stay open.
struct Grille {
  double bar = 26;

  operator Workpiece() const {
    // The openings are cut after the bar has been added and reach up to 31, above its top at 30.
    // So a bar that lies over them in the expected part is pierced as well, and does not cover
    // them.
    return Block({0, 0, 0}, {120, 100, 20})
        .Add(Block({10, 5, 20}, {bar, 95, 30}))
        .Cut(Block({50, 10, -1}, {60, 20, 31}))
        .Cut(Block({50, 25, 12}, {60, 35, 31}))
        .Cut(RoundBlock({50, 40, -1}, {60, 50, 31}, 2))
        .Cut(Block({50, 55, -1}, {60, 65, 31}).At(Transform::Rotation({55, 60, 0}, {0, 0, 1}, 0.3)))
        .Drill({{55, 75, -1}}, 40, 5)
        .Cut(Block({54, 75, -1}, {56, 82, 31}));
  }
};
TEST(EverydayParts, Grille) {
  // The openings span x from 50 to 60, apart from the turned one, which is a little wider. A bar
  // that ends at 57 lies over part of them, one that ends at 76 has them behind its side.
  ExpectAsMadeAnew(Grille{}, {{"the bar half over them", Drag({31, 0, 0}, {{26, 7, 25}}), Grille{57}},
                              {"the bar past them", Drag({50, 0, 0}, {{26, 7, 25}}), Grille{76}}});
  ExpectAsMadeAnew(Grille{76}, {{"the bar back", Drag({-50, 0, 0}, {{76, 7, 25}}), Grille{}}});
  // At x = 57 five openings interrupt the side of the bar, so it consists of six pieces. Each has
  // to be named for the side to go back as a whole.
  const Places side{{57, 7, 25}, {57, 22, 25}, {57, 37, 25}, {57, 52, 25}, {57, 68, 25}, {57, 90, 25}};
  ExpectAsMadeAnew(Grille{57}, {{"the bar back from their middle", Drag({-31, 0, 0}, side), Grille{}}});
}

// Half a bore has its axis from the split line.
TEST(EverydayParts, BearingCap) {
  // The axis of the bore is given by split as well, so the bore is expected to go down with the
  // line and to remain half a circle.
  const auto cap = [](double split) {
    return Block({0, 0, split}, {80, 30, 30}).Cut(Rod({40, -1, split}, {40, 31, split}, 15));
  };
  ExpectAsMadeAnew(cap(0), {{"a lower split line", Drag({0, 0, -2}, {{10, 15, 0}, {70, 15, 0}}), cap(-2)}});
  // Two of them part the split line in three.
  const auto caps = [&](double split) {
    // The second cap is a copy 80 further on, so the faces beside x = 80 join. At the split line
    // that leaves three faces: 0 to 25, 55 to 105 and 135 to 160.
    return Workpiece(cap(split)).Add(cap(split).At(Transform::Translation({80, 0, 0})));
  };
  // Only the first of the three faces is named. The other two, and both bores, are expected to
  // follow it.
  ExpectAsMadeAnew(caps(0), {{"a lower split line, by one end", WithRims(Drag({0, 0, -2}, {{10, 15, 0}})), caps(-2)}});
}

// The lower side of its leaf runs smoothly into the knuckle.
TEST(EverydayParts, Hinge) {
  // The knuckle has its axis 6 above low and a radius of 6, so its lowest line lies exactly in the
  // underside of the leaf. The top of the leaf is fixed at 4: lowering low to -1 makes it 5 thick
  // and takes the knuckle and its bore down by 1.
  const auto hinge = [](double low) {
    return Block({0, 0, low}, {50, 40, 4})
        .Add(Rod({0, 0, low + 6}, {0, 40, low + 6}, 6))
        .Cut(Rod({0, -1, low + 6}, {0, 41, low + 6}, 3));
  };
  ExpectAsMadeAnew(hinge(0), {{"a thicker leaf", WithRims(Drag({0, 0, -1}, {{25, 20, 0}})), hinge(-1)}});
}

// With a pocket, or a boss when the depth is less than 0.
struct Tray {
  // The depth is counted down from the top at 20, so the pocket has its floor at 12. A foot of 0
  // or an edge of 0 stands for a sharp edge. A pocket that goes right through has no floor, hence
  // the foot of 0 in those rows.
  double depth = 8, right = 80, corner = 6, foot = 2, edge = 0;

  operator Workpiece() const {
    const Vec3 low{20, 15, 20 - depth}, high{right, 45, 20};
    Workpiece tray = RoundBlock({0, 0, 0}, {100, 60, 20}, 10).Round(Around({0, 0, 0}, {100, 60, 0}, 10, 0), edge);
    // With a depth of -5 low.z is 25 and so above high.z, and the two change places for the boss.
    // It gets no foot: the fillet of the pocket is not expected to survive the turn from pocket to
    // boss.
    if (depth < 0) return tray.Add(RoundBlock({low.x, low.y, high.z}, {high.x, high.y, low.z}, corner));
    return tray.Cut(RoundBlock(low, high, corner)).Round(Around(low, high, corner, low.z), foot);
  }
};
TEST(EverydayParts, Tray) {
  const Places walls = Around({20, 15, 0}, {80, 45, 0}, 6, 17);
  const double in = Inset(2);
  // The middle line of the foot: each wall comes in by 0.586, the floor goes up by as much, and
  // the radius round the corners shrinks from 6 to 5.414 about the same axes.
  const Places foot = Around({20 + in, 15 + in, 0}, {80 - in, 45 - in, 0}, 6 - in, 12 + in);
  // The floor begins at 12, so a drag by 13 brings it to 25, above the top. A drag by -12 ends
  // exactly in the underside and one by -15 beyond it; both must open the pocket in the same way.
  ExpectAsMadeAnew(Tray{}, {{"deeper", Drag({0, 0, -6}, {{50, 30, 12}}), Tray{.depth = 14}},
                            {"a boss in place of the pocket", Drag({0, 0, 13}, {{50, 30, 12}}), Tray{.depth = -5}},
                            {"open below", Drag({0, 0, -15}, {{50, 30, 12}}), Tray{.depth = 20, .foot = 0}},
                            {"just open below", Drag({0, 0, -12}, {{50, 30, 12}}), Tray{.depth = 20, .foot = 0}},
                            {"longer", Drag({8, 0, 0}, {{80, 30, 17}}), Tray{.right = 88}},
                            {"rounder corners", Fillet(9, {walls.begin() + 4, walls.end()}), Tray{.corner = 9}},
                            {"a rounder foot", Fillet(3, foot), Tray{.foot = 3}},
                            {"a sharp foot", Delete(foot), Tray{.foot = 0}}});
  // Here the floor is 3 thick while the fillets round the lower edge have a radius of 4, so they
  // reach higher than the floor that is dragged out through the underside.
  ExpectAsMadeAnew(Tray{.depth = 17, .edge = 4},
                   {{"open below", Drag({0, 0, -6}, {{50, 30, 3}}), Tray{.depth = 20, .foot = 0, .edge = 4}}});
  // Two feet of radius 3 need a width of 6. The drag leaves 12 - 6.3 = 5.7, so it has to be
  // refused.
  const Workpiece narrow = Block({0, 0, 0}, {100, 60, 20})
                               .Cut(Block({20, 15, 12}, {32, 45, 20}))
                               .Round({{20, 30, 12}, {32, 30, 12}, {26, 15, 12}, {26, 45, 12}}, 3);
  ExpectAsMadeAnew(narrow, {{"too narrow for its foot", Drag({-6.3, 0, 0}, {{32, 30, 17}}), narrow, ResultTypeFailed}});
}

// Rooms in rows, with a hole in each floor. Their walls may be lower than the rim.
struct SortingBox {
  // The rooms repeat every 30: 26 for the room and 4 for the wall. So three rows end at 90, and
  // the box, with a rim of 4, measures 94.
  int rows = 3;
  double wall = 20, foot = 0;
  bool isParted = true;

  operator Workpiece() const {
    const double end = 30.0 * rows;
    Workpiece box = Block({0, 0, 0}, {end + 4, end + 4, 20});
    const auto makeRoom = [&](const Vec3& low, const Vec3& high) {
      box.Cut(RoundBlock(low, high, 4)).Round(Around(low, high, 4, low.z), foot);
    };
    // Lowers everything within the rim before the rooms are made. At a wall of 20 there is nothing
    // to take off, and the cut would have no height.
    if (wall < 20) box.Cut(RoundBlock({4, 4, wall}, {end, end, 20}, 4));
    if (!isParted) makeRoom({4, 4, 6}, {end, end, wall});
    // Starts at 4 and stays below end, which with three rows gives 4, 34 and 64. The holes are
    // drilled in either case, since one big room keeps the hole of each former one.
    for (double x = 4; x < end; x += 30) {
      for (double y = 4; y < end; y += 30) {
        if (isParted) makeRoom({x, y, 6}, {x + 26, y + 26, wall});
        box.Drill({{x + 12, y + 12, 0}}, 6, 3);
      }
    }
    return box;
  }
};
TEST(EverydayParts, SortingBox) {
  Places walls;
  // Names the flat sides of the inner walls, at 30, 34, 60 and 64, in either direction. The outer
  // sides at 4 and 90 are left out, and so are the round corners of the rooms, which must go along
  // unnamed.
  for (const double along : {17, 47, 77}) {
    for (const double side : {30, 34, 60, 64}) walls.insert(walls.end(), {{along, side, 12}, {side, along, 12}});
  }
  ExpectAsMadeAnew(SortingBox{}, {{"one room", Delete(walls), SortingBox{.isParted = false}}});
  // These ribs end at 16, below the rim, and so have a top of their own, which is named as well.
  // Their feet and round corners are not named and still have to go.
  const Places ribs = {{17, 30, 12}, {17, 34, 12}, {47, 30, 12}, {47, 34, 12}, {32, 32, 16},
                       {30, 17, 12}, {34, 17, 12}, {30, 47, 12}, {34, 47, 12}};
  ExpectAsMadeAnew(SortingBox{.rows = 2, .wall = 16, .foot = 1.5},
                   {{"no ribs", Delete(ribs), SortingBox{.rows = 2, .wall = 16, .foot = 1.5, .isParted = false}}});
}

// With a counterbored hole, which may part the wall of its step in two.
struct Shelf {
  // The step stands at x = 40. The counterbore has a radius of 7, so about 42 it spans 35 to 49
  // and cuts the wall of the step, while about 54 it begins at 47 and is clear of it.
  double hole = 42;

  operator Workpiece() const {
    return Block({0, 0, 0}, {90, 50, 30})
        .Cut(Block({40, 0, 20}, {90, 50, 30}))
        .Drill({{hole, 25, 0}}, 30, 3)
        .Drill({{hole, 25, 14}}, 16, 7);
  }
};
TEST(EverydayParts, Shelf) {
  // The first place is on the narrow hole, the second on the counterbore, which are moved
  // together. The wall of the step is not named, and its two parts must close to one again.
  const Edit drag = Drag({12, 0, 0}, {{45, 25, 7}, {49, 25, 17}});
  ExpectAsMadeAnew(Shelf{}, {{"its hole out of the step", drag, Shelf{.hole = 54}},
                             {"also where edges are looked for", WithEdges(drag), Shelf{.hole = 54}}});
}

// With a groove for a ring, which leaves a disc level with it.
struct Lid {
  bool hasGroove = true;

  operator Workpiece() const {
    Workpiece lid = Block({-40, -30, 0}, {40, 30, 12});
    return hasGroove ? lid.Cut(Rod({0, 0, 8}, {0, 0, 12}, 20).Cut(Rod({0, 0, 8}, {0, 0, 12}, 16))) : lid;
  }
};
TEST(EverydayParts, Lid) {
  // The disc within the groove has its top at 12 like the rest of the lid. Whether it is named or
  // not, the result must be the same: a plain top in one piece.
  const Places groove = {{20, 0, 10}, {16, 0, 10}, {18, 0, 8}}, disc = {{0, 0, 12}};
  const Places all = {groove[0], groove[1], groove[2], disc[0]};
  ExpectAsMadeAnew(Lid{}, {{"no groove", Delete(groove), Lid{.hasGroove = false}},
                           {"neither groove nor disc", Delete(all), Lid{.hasGroove = false}}});
}

TEST(EverydayParts, Rail) {
  const Workpiece plain = Block({-40, -30, 0}, {40, 30, 12});
  Workpiece rail = plain;
  rail.Cut(Block({-20, -30, 8}, {-12, 30, 12})).Cut(Block({12, -30, 8}, {20, 30, 12}));
  // The strip between the grooves is level with the outer top, but it is a face of its own and is
  // named for deletion. The plain block still has to come back at the same height.
  Places between = {{0, 0, 12}};
  for (const double x : {-20, -12, 12, 20}) between.push_back({x, 0, 10});
  for (const double x : {-16, 16}) between.push_back({x, 0, 8});
  ExpectAsMadeAnew(rail, {{"neither its grooves nor what lies between", Delete(between), plain}});
}

// Ribs between hub and rim, and a hole in each room beside them.
struct Cover {
  // The outer radius of 60 and the inner one of 52 are fixed; hub is a radius and rib, rim and
  // floor are heights. The parameter width is the full width of a rib, so an offset of 1 on both
  // cheeks makes it 6.
  double floor = 8, rim = 24, hub = 16, rib = 20, width = 4, hole = 5;
  bool hasBothRibs = true;

  operator Workpiece() const {
    Workpiece cover = Turned({{60, 0}, {60, rim}, {52, rim}, {52, floor}, {hub, floor}, {hub, 28}});
    // The rib begins at 13 inside the hub, ends at 55 inside the rim and starts one below the
    // floor. So it overlaps all three and joins them without gaps, also where the walls are
    // curved.
    cover.Drill({{0, 34, 0}, {0, -34, 0}}, floor, hole).Add(Block({13, -width / 2, floor - 1}, {55, width / 2, rib}));
    return hasBothRibs ? cover.Add(Block({-55, -width / 2, floor - 1}, {-13, width / 2, rib})) : cover;
  }
};
TEST(EverydayParts, Cover) {
  // In the first row only the top of one rib is named, yet rib is the height of both: faces that
  // are level with the dragged one are expected to follow it. The third row takes one rib away and
  // leaves its partner.
  ExpectAsMadeAnew(
      Cover{}, {{"ribs level with the rim", Drag({0, 0, 4}, {{30, 0, 20}}), Cover{.rib = 24}},
                {"the rim level with the ribs", Drag({0, 0, -4}, {{0, 56, 24}}), Cover{.rim = 20}},
                {"a rib less", Delete({{-30, 0, 20}, {-30, 2, 15}, {-30, -2, 15}}), Cover{.hasBothRibs = false}},
                {"wider ribs", Offset(1, {{-30, 2, 15}, {-30, -2, 15}, {30, 2, 15}, {30, -2, 15}}), Cover{.width = 6}},
                {"a thicker floor", Drag({0, 0, 3}, {{0, 45, 8}}), Cover{.floor = 11}},
                {"a thicker hub", Offset(2, {{0, 16, 15}}), Cover{.hub = 18}},
                {"wider holes", Offset(-1, {{5, 34, 4}, {5, -34, 4}}), Cover{.hole = 6}}});
}

// Round, with a rib across and a hole on both sides of it. Above the rim the rib ends where the rim's wall would go on,
// and has no fillets there.
struct Strainer {
  // The wall has an outer radius of 40 and an inner one of 36, with a floor of 5. The rib is built
  // in two parts, since below the rim it runs into the wall and above the rim there is no wall to
  // run into.
  double rim = 24, rib = 18, width = 4, fillet = 0;
  bool isParted = true;

  operator Workpiece() const {
    Workpiece strainer = Turned({{40, 0}, {40, rim}}).Drill({{0, 0, 5}}, rim - 5, 36);
    strainer.Drill({{0, 18, 0}, {0, -18, 0}}, 5, 6);
    if (!isParted) return strainer;
    // The value corner is the x at which a cheek meets the inner wall. For half a width of 2 it is
    // sqrt(1296 - 4) = 35.94, and there lie the edges that get the fillets. They end at the top of
    // the rib or of the rim, whichever is lower.
    const double side = width / 2, end = std::min(rib, rim), corner = std::sqrt(36 * 36 - side * side);
    strainer.Add(Block({-38, -side, 4}, {38, side, end}));
    for (const double x : {-corner, corner}) strainer.Round({{x, side, 10}, {x, -side, 10}}, fillet);
    if (rib <= rim) return strainer;
    // A ring between the radii 36 and 40, as high as the rib stands out. Taken from a bar that
    // reaches to 38, it leaves ends that carry on the curve of the inner wall.
    const Workpiece beyond = Rod({0, 0, rim}, {0, 0, rib}, 40).Cut(Rod({0, 0, rim}, {0, 0, rib}, 36));
    return strainer.Add(Block({-38, -side, rim}, {38, side, rib}).Cut(beyond));
  }
};
TEST(EverydayParts, Strainer) {
  ExpectAsMadeAnew(Strainer{},
                   {{"its rib level with the rim", Drag({0, 0, 6}, {{0, 0, 18}}), Strainer{.rib = 24}},
                    {"its rim level with the rib", Drag({0, 0, -6}, {{0, 38, 24}}), Strainer{.rim = 18}},
                    {"its rib higher than the rim", Drag({0, 0, 10}, {{0, 0, 18}}), Strainer{.rib = 28}},
                    {"its rim lower than the rib", Drag({0, 0, -10}, {{0, 38, 24}}), Strainer{.rim = 14}},
                    {"a wider rib", Offset(1, {{0, 2, 10}, {0, -2, 10}}), Strainer{.width = 6}},
                    {"no rib", Delete({{0, 0, 18}, {0, 2, 10}, {0, -2, 10}}), Strainer{.isParted = false}}});
  // With both at 24 the top of the rib is one face with the top of the rim. It cannot be named
  // without meaning the rim too, so the two cheeks have to be enough.
  ExpectAsMadeAnew(Strainer{.rib = 24}, {{"no rib where it is level with the rim", Delete({{0, 2, 10}, {0, -2, 10}}),
                                          Strainer{.isParted = false}}});
  const Strainer low{.fillet = 2}, high{.rib = 28, .fillet = 2};
  // The rows go there and back: what the first edit makes is the start of the second, so the
  // fillets must stop at the rim on the way up and end at the top of the rib again on the way
  // down.
  ExpectAsMadeAnew(low, {{"its rib with fillets higher than the rim", Drag({0, 0, 10}, {{0, 0, 18}}), high}});
  ExpectAsMadeAnew(high, {{"its rib with fillets low again", Drag({0, 0, -10}, {{0, 0, 28}}), low}});
}

// With holes through the ground of a recess, which may go from end to end.
struct Drainer {
  // Three shapes: a closed recess from 10 to 70, a groove that is open at both ends, and no recess
  // at all. If isFlat is set, isOpen has no effect.
  bool isOpen = false, isFlat = false;

  operator Workpiece() const {
    Workpiece drainer = Block({0, 0, 0}, {80, 60, 20});
    if (!isFlat) drainer.Cut(Block({isOpen ? 0.0 : 10.0, 15, 14}, {isOpen ? 80.0 : 70.0, 45, 20}));
    return drainer.Drill({{25, 30, 0}, {55, 30, 0}}, 20, 3);
  }
};
TEST(EverydayParts, Drainer) {
  const Places groove = {{40, 30, 14}, {40, 15, 17}, {40, 45, 17}};
  // A closed pocket has two end walls more than the groove, and they have to be named too. The
  // holes in its ground are not named: they must grow by 6 up to the new top.
  const Places pocket = {groove[0], groove[1], groove[2], {10, 30, 17}, {70, 30, 17}};
  ExpectAsMadeAnew(Drainer{}, {{"no pocket", Delete(pocket), Drainer{.isFlat = true}}});
  ExpectAsMadeAnew(Drainer{.isOpen = true}, {{"no groove", Delete(groove), Drainer{.isFlat = true}}});
}

// Moulded: its walls lean outwards, and so do its round corners.
struct Planter {
  // In radians, about 2.3 degrees. It is static so that the test can use the same angle for its
  // places: 15 above the bottom a wall stands 15 * tan(0.04) = 0.6 farther out than at its foot.
  static constexpr double kLean = 0.04;
  double length = 100, height = 30;
  double rim = 0;           // the radius of the fillet round the top
  bool isInHalves = false;  // each corner, as other systems write it
  double wall = 0;          // hollow and open above
  double end = 0;           // the thickness of one end, when it has its own
  double foot = 0;          // the radius of the fillet round the bottom

  operator Workpiece() const {
    // Copies the whole Planter with *this, because the Workpiece is made later, when the temporary
    // that it was converted from no longer exists.
    Workpiece planter([*this](InteractionHandle& part) {
      const Vec3 low{0, 0, 0}, high{length, 60, height};
      const int block = RoundBlock(low, high, 8).Make(part);
      Array<int> walls;
      Array<Array<int>> feet;
      for (const Vec3& wall : Around(low, high, 8, 15)) walls.Add(FaceAt(block, wall));
      // The lower edges are what each wall turns about, one for each wall and in the same order as
      // the walls. So the outline at the bottom keeps its sizes and only the top gets larger.
      for (const Vec3& foot : Around(low, high, 8, 0)) feet.Add(Array<int>{EdgeAt(block, foot)});
      const double up[] = {0, 0, 1};
      part.Call(slot::Taper, walls, up, -kLean, feet, part.Call(slot::CreateTaperOptions));
      // The round bottom is made before the shell, so that the hollow follows it. If rounding
      // fails, 0 is returned in place of a body.
      if (foot && !RoundEdges(block, Around(low, high, 8, 0), foot)) return 0;
      const int shelling = part.Call(slot::CreateShellOptions);
      // The top is pierced, which leaves the hollow open above. Without a wall these options are
      // prepared but never used.
      part.Call(slot::ShellOptionsSetPierceFaces, shelling, Array<int>{FaceAt(block, {50, 30, height})});
      if (end) {
        // The end is looked for at a height of 15, hence the shift by 15 * tan(kLean). This one
        // face gets a thickness of its own, the others take wall.
        const Array<int> own{FaceAt(block, {length + 15 * std::tan(kLean), 30, 15})};
        part.Call(slot::ShellOptionsSetOffsetInFaces, shelling, own, Array<double>{end});
      }
      if (wall) part.Call(slot::Shell, wall, block, shelling);
      return isInHalves ? InHalves(block) : block;
    });
    // How far the top stands out beyond the bottom: 30 * tan(0.04) = 1.2. The round corners lean
    // as well, so their radius at the top is 8 + 1.2.
    const double out = height * std::tan(kLean);
    return planter.Round(Around({-out, -out, 0}, {length + out, 60 + out, height}, 8 + out, height), rim);
  }
};
TEST(EverydayParts, Planter) {
  const Places end = {{100 + 15 * std::tan(Planter::kLean), 30, 15}};
  // An offset is measured square to the leaning wall. To get 10 more in length it has to be 10 *
  // cos(0.04) = 9.992, after which it equals the drag by 10 along x.
  ExpectAsMadeAnew(Planter{}, {{"longer", Drag({10, 0, 0}, end), Planter{.length = 110}},
                               {"its end offset", Offset(10 * std::cos(Planter::kLean), end), Planter{.length = 110}},
                               {"longer, rims looked for", WithRims(Drag({10, 0, 0}, end)), Planter{.length = 110}},
                               {"higher", WithRims(Drag({0, 0, 10}, {{50, 30, 30}})), Planter{.height = 40}}});
  ExpectAsMadeAnew(Planter{.isInHalves = true},
                   {{"its end offset, corners in halves", Offset(10 * std::cos(Planter::kLean), end),
                     Planter{.length = 110, .isInHalves = true}}});
  // The inner side of the same end. The wall is 2 thick across itself, and measured along x that
  // is 2 / cos(kLean).
  const Places inside = {{100 + 15 * std::tan(Planter::kLean) - 2 / std::cos(Planter::kLean), 30, 15}};
  // Once with a sharp bottom and once with a fillet of 4, which is larger than the wall is thick,
  // so that the hollow has a round foot too.
  for (const double foot : {0, 4}) {
    ExpectAsMadeAnew(
        Planter{.wall = 2, .foot = foot},
        {{"its end offset, hollow", Offset(10 * std::cos(Planter::kLean), end),
          Planter{.length = 110, .wall = 2, .foot = foot}},
         {"one end thicker", Thickness(3, inside), Planter{.wall = 2, .end = 3, .foot = foot}},
         {"one end dragged thicker", DragThickness(3, inside), Planter{.wall = 2, .end = 3, .foot = foot}}});
  }
}

// The same with a slanting top, round which runs a fillet.
TEST(EverydayParts, Console) {
  // Gives the volume of a planter that is made with one length, has its top tipped and is then
  // made longer by more. The axis of the tip lies at x = 50 in either case, so 110 and 100 + 10
  // must give the same top and the same volume.
  const auto volumeOf = [](double length, double more) {
    EditedPart console(Planter{.length = length, .rim = 2}, {});
    EXPECT_EQ(ResultTypeSuccess, Fold(0.05, {50, 30, 30}, {{50, 30, 30}})(console));
    const Places end = {{length + 15 * std::tan(Planter::kLean), 30, 15}};
    // With 0 there is nothing to move, and an edit that changes nothing would be told as Failed.
    if (more) {
      EXPECT_EQ(ResultTypeSuccess, Offset(more * std::cos(Planter::kLean), end)(console));
    }
    return Volume(console.body);
  };
  EXPECT_NEAR(volumeOf(110, 0), volumeOf(100, 10), 1e-3);
}

// Its top is round and may just touch the flats.
struct HexagonHead {
  // The flats are 9 from the axis. A top of 9 so touches each flat in one point, while at 9.3 the
  // flats cut pieces off its circle.
  double height = 8, top = 9;

  operator Workpiece() const {
    constexpr double kHalf = 9, kLean = std::numbers::sqrt3;  // 30 degrees
    // The corners lie farther out than the flats, at 18 / sqrt(3) = 10.39 from the axis.
    const Places corners = OnCircle(kHalf * 2 / std::numbers::sqrt3, 0, 6);
    std::vector<std::array<double, 2>> outline;
    for (const Vec3& corner : corners) outline.push_back({corner.x, corner.y});
    // A cone that falls by 1 for each 1.73 outwards and begins in the circle of the top. It goes
    // on for 1 above the head, and what lies outside it is taken away from a rod that is wider
    // than the hexagon.
    const Workpiece bevel = Turned({{top + 6 * kLean, height - 6}, {top, height}, {top, height + 1}});
    // Bar draws its outline in x and z and goes along y. The turn by minus a quarter about x makes
    // z out of minus y, so from -height to 0 becomes a head from height down to 0.
    return Bar(outline, -height, 0)
        .At(Transform::Rotation({}, {1, 0, 0}, -kernel::kPi / 2))
        .Cut(Rod({0, 0, height - 6}, {0, 0, height + 1}, 2 * kHalf).Cut(bevel))
        .Add(Rod({0, 0, -20}, {}, 5));
  }
};
TEST(EverydayParts, HexagonHead) {
  for (const double top : {9.0, 9.3}) {
    SCOPED_TRACE(top);
    EditedPart edited(HexagonHead{.top = top}, {});
    // Made in the same part as the edited one, as only the two volumes are compared and not their
    // texts.
    const int anew = Workpiece(HexagonHead{.height = 10, .top = top}).Make(edited.part);
    EXPECT_EQ(ResultTypeSuccess, WithRims(Drag({0, 0, 2}, {{0, 0, 8}}))(edited));
    EXPECT_NEAR(Volume(anew), Volume(edited.body), 1e-6);
  }
}

// A bevel goes along with the end that is dragged, however slim, and a wall stays.
TEST(EverydayParts, BevelsAndDrafts) {
  // The lead-in is tied to the height: it takes the last 4 and goes from radius 5 to 4.3. At 35 it
  // must begin at 31 with the same slope, not be stretched.
  const auto pin = [](double height) { return Turned({{12, 0}, {12, 5}, {5, 5}, {5, height - 4}, {4.3, height}}); };
  ExpectAsMadeAnew(pin(30), {{"its lead-in goes along", WithRims(Drag({0, 0, 5}, {{0, 0, 30}})), pin(35)}});
  // The wall leans in by 1 for each 20 of height, and foot is its radius at the shoulder. At a
  // height of 25 a foot of 6 gives a top of radius 5.
  const auto boss = [](double height, double foot) {
    return Turned({{12, 0}, {12, 5}, {foot, 5}, {foot - (height - 5) / 20, height}}).Drill({{0, 0, 0}}, height, 2);
  };
  // Selects the edge round the top and then drags with no faces named, so that the edge is what
  // moves.
  const Edit liftRim = [](EditedPart& edited) {
    const int rim = EdgeAt(edited.body, edited.place.Point({5, 0, 25}));
    edited.part.Call(slot::AddSelectedReference, edited.part.Call(slot::CreateReference, rim, 0));
    return Drag({0, 0, 5}, {})(edited);
  };
  // Dragging the top face keeps the wall, so the top shrinks from 5 to 4.75. Dragging the rim
  // keeps its radius of 5 up at 30, and with the same lean the foot must grow to 5 + 25 / 20 =
  // 6.25.
  ExpectAsMadeAnew(boss(25, 6), {{"its wall stays", WithRims(Drag({0, 0, 5}, {{3, 0, 25}})), boss(30, 6)},
                                 {"its wall goes along with its rim", WithRims(liftRim), boss(30, 6.25)}});
}

// With leaning sides, and a rib that has fillets where it meets them, as far up as they go.
struct Mould {
  double rib = 18;

  operator Workpiece() const {
    // Half the distance between the leaning sides at a height: 36 at the floor of 5 and 37.9 at
    // the rim of 24. One formula serves the hollow, the places of the fillets and the rib above
    // the rim, so that they fit together.
    const auto insideAt = [](double height) { return 36 + (height - 5) / 10; };
    const auto inside = [&](double top) {
      return Bar({{-36, 5}, {36, 5}, {insideAt(top), top}, {-insideAt(top), top}}, -36, 36);
    };
    // The edges between rib and side lean, so they are looked for at half their height. A rib of
    // 18 gives a middle of 11.5 and a corner of 36.65.
    const double end = std::min(rib, 24.0), middle = (5 + end) / 2, corner = insideAt(middle);
    Workpiece mould = Block({-45, -45, 0}, {45, 45, 24}).Cut(inside(24)).Add(Block({-40, -3, 4}, {40, 3, end}));
    mould.Round({{corner, 3, middle}, {corner, -3, middle}, {-corner, 3, middle}, {-corner, -3, middle}}, 2);
    if (rib <= 24) return mould;
    // What is left of the inner cut is the waste outside the leaning sides; cutting that from the
    // bar leaves just the part within them. The rib above the rim so ends where the sides would go
    // on, and without fillets, since the rounding is already done.
    return mould.Add(Block({-40, -3, 24}, {40, 3, rib}).Cut(Block({-40, -3, 24}, {40, 3, rib}).Cut(inside(rib))));
  }
};
TEST(EverydayParts, Mould) {
  ExpectAsMadeAnew(Mould{}, {{"its rib higher than its sides", Drag({0, 0, 10}, {{0, 0, 18}}), Mould{.rib = 28}}});
  ExpectAsMadeAnew(Mould{.rib = 28}, {{"its rib low again", Drag({0, 0, -10}, {{0, 0, 28}}), Mould{}}});
}

// With two ribs of one height that cross.
struct Crate {
  // Both ribs are 2 wide and go from the floor at 3 up to 8, so their tops form one face in the
  // shape of a cross.
  bool hasBothRibs = true;

  operator Workpiece() const {
    Workpiece crate = Block({0, 0, 0}, {100, 70, 25}).Cut(Block({3, 3, 3}, {97, 67, 25}));
    crate.Add(Block({3, 34, 3}, {97, 36, 8}));
    return hasBothRibs ? crate.Add(Block({49, 3, 3}, {51, 67, 8})) : crate;
  }
};
TEST(EverydayParts, Crate) {
  // The other rib parts each cheek in two, hence four places. The common top is not named: it
  // belongs to the rib that stays, which must close where the two crossed.
  ExpectAsMadeAnew(Crate{}, {{"a rib less", Delete({{49, 20, 5}, {51, 20, 5}, {49, 50, 5}, {51, 50, 5}}),
                              Crate{.hasBothRibs = false}}});
}

// Ribs between hub and rim, with a place left for one more.
struct Wheel {
  // The ribs stand at multiples of a fifth of a turn, counted from 1. With four of them the place
  // at angle 0 stays empty, so the spacing is not even all round.
  int ribs = 4;

  operator Workpiece() const {
    Workpiece wheel = Turned({{60, 0}, {60, 24}, {52, 24}, {52, 8}, {14, 8}, {14, 28}});
    for (int i = 1; i <= ribs; ++i)
      wheel.Add(Block({11, -1.5, 7}, {55, 1.5, 22}).At(Transform::Rotation({}, {0, 0, 1}, i * kernel::kTurn / 5)));
    return wheel;
  }
};
TEST(EverydayParts, Wheel) {
  // The angle of the fourth rib, which is the one that Wheel{3} does not make. The places are
  // given along and across this rib and are turned with it.
  const double turn = 4 * kernel::kTurn / 5;
  const auto at = [&](double along, double across, double height) {
    return Transform::Rotation({}, {0, 0, 1}, turn).Point({along, across, height});
  };
  ExpectAsMadeAnew(Wheel{}, {{"a rib less", Delete({at(30, 0, 22), at(30, 1.5, 15), at(30, -1.5, 15)}), Wheel{3}}});
}

// Fins that stand on fillets.
struct HeatSink {
  // The height is measured from the underside and not from the base, so a thicker base leaves the
  // tops of the fins where they are.
  double base = 6, height = 36, length = 60, width = 3, foot = 2;
  int fins = 5;

  operator Workpiece() const {
    Workpiece sink = Block({0, 0, 0}, {100, length, base});
    for (int i = 0; i < fins; ++i) {
      // The fins stand about 10, 30, 50 and so on; the first goes from 8.5 to 11.5. The fillets
      // are made with each fin in turn, where its two cheeks meet the base.
      const double left = 10 + 20 * i - width / 2, right = left + width;
      sink.Add(Block({left, 0, base}, {right, length, height})).Round({{left, 30, base}, {right, 30, base}}, foot);
    }
    return sink;
  }
};
TEST(EverydayParts, HeatSink) {
  // Gives two places for each fin, left and right, in the order of the fins. So 8 and 9 are the
  // indices of the last fin, at 90.
  const auto onBothSides = [](double aside, double height) {
    Places places;
    for (const double fin : {10, 30, 50, 70, 90}) {
      for (const double x : {fin - aside, fin + aside}) places.push_back({x, 30, height});
    }
    return places;
  };
  const Places cheeks = onBothSides(1.5, 20), feet = onBothSides(1.5 + Inset(2), 6 + Inset(2));
  // One top or one strip of the base is named and the rest must follow, being level with it. The
  // base that is dragged by 34 ends at 40, above the fins at 36, which must vanish along with
  // their fillets.
  ExpectAsMadeAnew(
      HeatSink{},
      {{"taller fins", Drag({0, 0, 5}, {{10, 30, 36}}), HeatSink{.height = 41}},
       {"a thicker base", Drag({0, 0, 2}, {{20, 30, 6}}), HeatSink{.base = 8}},
       {"a base past its fins", Drag({0, 0, 34}, {{20, 30, 6}}), HeatSink{.base = 40, .fins = 0}},
       {"longer", Drag({0, 20, 0}, {{50, 60, 3}}), HeatSink{.length = 80}},
       {"thicker fins", Offset(0.5, cheeks), HeatSink{.width = 4}},
       {"rounder feet", Fillet(3, feet), HeatSink{.foot = 3}},
       {"a fin less", Delete({{90, 30, 36}, cheeks[8], cheeks[9], feet[8], feet[9]}), HeatSink{.fins = 4}}});
}

// A fork with a pin hole, on a shank.
struct Clevis {
  // Here gap is half the width of the fork, while ground and axis are heights and end is the lower
  // end of the shank. The ears end in a round of 14 about axis, so their highest point is at 59.
  double pin = 5, axis = 45, gap = 8, ground = 10, fillet = 3, shank = 9, end = -30;

  operator Workpiece() const {
    return Block({-16, -14, -2}, {16, 14, axis})
        .Add(Rod({-16, 0, axis}, {16, 0, axis}, 14))
        .Cut(Block({-gap, -20, ground}, {gap, 20, axis + 20}))
        .Cut(Rod({-16, 0, axis}, {16, 0, axis}, pin))
        .Round({{-gap, 0, ground}, {gap, 0, ground}}, fillet)
        .Add(Rod({0, 0, end}, {0, 0, -2}, shank))
        .Round({{shank, 0, -2}}, 2);
  }
};
TEST(EverydayParts, Clevis) {
  const Places pins = {{10, 0, 40}, {-10, 0, 40}};
  // For longer ears the pin holes and the round ends are dragged together, as both have their
  // centre at axis. The flat sides have to stretch after them.
  ExpectAsMadeAnew(Clevis{},
                   {{"a wider pin hole", Offset(-1, pins), Clevis{.pin = 6}},
                    {"longer ears", Drag({0, 0, 6}, {pins[0], pins[1], {10, 0, 59}, {-10, 0, 59}}), Clevis{.axis = 51}},
                    {"a wider fork", Offset(-1, {{8, 0, 35}, {-8, 0, 35}}), Clevis{.gap = 9}},
                    {"a deeper fork", Drag({0, 0, -4}, {{0, 0, 10}}), Clevis{.ground = 6}},
                    {"a rounder fork", Fillet(5, {{8 - Inset(3), 0, 10 + Inset(3)}, {-8 + Inset(3), 0, 10 + Inset(3)}}),
                     Clevis{.fillet = 5}},
                    {"a thicker shank", Offset(1, {{9, 0, -20}}), Clevis{.shank = 10}},
                    {"a longer shank", Drag({0, 0, -10}, {{0, 0, -30}}), Clevis{.end = -40}}});
}

// An open box with a flange round its rim, ribs below that, and a bearing in its front.
struct Housing {
  // The sides are fixed outside; wall counts inwards from them, flange counts down from the rim at
  // 60, and boss counts outwards from the front.
  double wall = 4, floor = 5, flange = 6, bearing = 9, boss = 8, aside = 0;
  bool hasBothRibs = true;

  operator Workpiece() const {
    // The underside of the flange. The ribs end there and the screw holes start there, so a
    // thicker flange has to shorten the ribs and deepen the holes.
    const double under = 60 - flange;
    Workpiece box = RoundBlock({-70, -45, 0}, {70, 45, 60}, 10);
    box.Add(RoundBlock({-79, -54, under}, {79, 54, 60}, 19)).Add(Block({38, -51, 0}, {42, -44, under}));
    if (hasBothRibs) box.Add(Block({-42, -51, 0}, {-38, -44, under}));
    return box.Add(Rod({aside, -45 - boss, 30}, {aside, -44, 30}, 16))
        .Cut(RoundBlock({-70 + wall, -45 + wall, floor}, {70 - wall, 45 - wall, 60}, 10 - wall))
        .Cut(Rod({aside, -45 - boss, 30}, {aside, 0, 30}, bearing))
        .Drill({{-50, -49.5, under}, {50, -49.5, under}, {-50, 49.5, under}, {50, 49.5, under}}, flange, 2.5);
  }
};
TEST(EverydayParts, Housing) {
  // An inward offset of the hollow by 1 takes its corners from 6 to 5, which is what 10 - wall
  // gives. To move the bearing, both the bore and the boss round it are named.
  ExpectAsMadeAnew(
      Housing{},
      {{"thicker walls", Offset(1, Around({-66, -41, 0}, {66, 41, 0}, 6, 50)), Housing{.wall = 5}},
       {"a thicker floor", Drag({0, 0, 2}, {{0, 0, 5}}), Housing{.floor = 7}},
       {"a thicker flange", Drag({0, 0, -2}, {{75, 0, 54}}), Housing{.flange = 8}},
       {"a wider bearing", Offset(-2, {{0, -45, 21}}), Housing{.bearing = 11}},
       {"a longer boss", Drag({0, -4, 0}, {{0, -53, 18}}), Housing{.boss = 12}},
       {"the bearing aside", Drag({9, 0, 0}, {{0, -45, 21}, {0, -48, 14}}), Housing{.aside = 9}},
       {"a rib less", Delete({{-40, -51, 30}, {-42, -48, 30}, {-38, -48, 30}}), Housing{.hasBothRibs = false}}});
}

// A ring with a slit between two ears, and a screw through them.
struct Clamp {
  // Here slit is half its width, so an offset of 0.5 on both sides takes it from 2 to 1.5.
  double ring = 25, bore = 15, width = 18, slit = 2, ear = 42, screw = 2.6;

  operator Workpiece() const {
    // Where the sides of the ears, at y = 10 and -10, meet the ring: sqrt(625 - 100) = 22.9. With
    // a thicker ring the edges lie farther out, and the fillets have to go with them.
    const double foot = std::sqrt(ring * ring - 100);
    return Rod({0, 0, 0}, {0, 0, width}, ring)
        .Add(Block({0, -10, 0}, {ear, 10, width}))
        .Cut(Rod({0, 0, 0}, {0, 0, width}, bore))
        .Cut(Block({0, -slit, 0}, {ear, slit, width}))
        .Cut(Rod({34, -10, 9}, {34, 10, 9}, screw))
        .Round({{foot, -10, 9}, {foot, 10, 9}}, 3);
  }
};
TEST(EverydayParts, Clamp) {
  ExpectAsMadeAnew(Clamp{}, {{"a wider bore", Offset(-2, {{-15, 0, 9}}), Clamp{.bore = 17}},
                             {"a thicker ring", Offset(2, {{-25, 0, 9}}), Clamp{.ring = 27}},
                             {"wider", Drag({0, 0, 4}, {{-20, 0, 18}}), Clamp{.width = 22}},
                             {"a narrower slit", Offset(0.5, {{30, 2, 2}, {30, -2, 2}}), Clamp{.slit = 1.5}},
                             {"longer ears", Drag({6, 0, 0}, {{42, 6, 9}, {42, -6, 9}}), Clamp{.ear = 48}},
                             {"a wider screw", Offset(-0.4, {{34, 6, 11.6}, {34, -6, 11.6}}), Clamp{.screw = 3}}});
}

// Round about its bore and about its bolts, with straight sides between. Each round wall is there in one piece or
// several, none of which turns by a half.
struct EaredFlange {
  // The sizes middle and end are radii, and far is the distance of the bolts from the centre. The
  // first ear can stand at another distance, right, which takes the value of far unless it is
  // given.
  int ears = 2;
  double middle = 30, end = 10, far = 36, right = far;

  operator Workpiece() const {
    Workpiece flange = Rod({0, 0, 0}, {0, 10, 0}, middle);
    std::vector<Vec3> bolts;
    for (int ear = 0; ear < ears; ++ear) {
      const double bolt = ear == 0 ? right : far, angle = kernel::kTurn * ear / ears;
      // The straight sides touch both circles. With radii of 30 and 10 at a distance of 36 the
      // sine is 20 / 36 = 0.556, and this direction gives the touching points on either circle.
      // The difference of the radii must not exceed the distance, or there is no such line.
      const double sine = (middle - end) / bolt, cosine = std::sqrt(1 - sine * sine);
      const auto at = [&](double along, double across) -> std::array<double, 2> {
        return {along * std::cos(angle) - across * std::sin(angle), along * std::sin(angle) + across * std::cos(angle)};
      };
      flange.Add(Bar({at(middle * sine, -middle * cosine), at(bolt + end * sine, -end * cosine),
                      at(bolt + end * sine, end * cosine), at(middle * sine, middle * cosine)},
                     0, 10));
      const auto [x, z] = at(bolt, 0);
      bolts.push_back({x, 0, z});
      flange.Add(Rod(bolts.back(), bolts.back() + Vec3{0, 10, 0}, end));
    }
    // The holes are cut when the disc and the ears are all there, so that nothing that is added
    // later fills one of them.
    for (const Vec3& bolt : bolts) flange.Cut(Rod(bolt, bolt + Vec3{0, 10, 0}, 4));
    return flange.Cut(Rod({0, 0, 0}, {0, 10, 0}, 15));
  }
};
TEST(EverydayParts, EaredFlange) {
  const Places bolt = {{40, 5, 0}}, withEnd = {{40, 5, 0}, {46, 5, 0}};
  // Naming the hole alone or the hole with the round end must come to the same: the end shares its
  // axis, and the straight sides must turn to touch both circles again.
  ExpectAsMadeAnew(EaredFlange{}, {{"a bolt farther out", Drag({5, 0, 0}, bolt), EaredFlange{.right = 41}},
                                   {"with its end", WithRims(Drag({5, 0, 0}, withEnd)), EaredFlange{.right = 41}}});
  // Three ears leave three pieces of the middle wall, so there is one place on each, halfway
  // between two ears and at the radius of 32.
  const Places middle = {{16, 5, 16 * std::sqrt(3)}, {-32, 5, 0}, {16, 5, -16 * std::sqrt(3)}};
  const EaredFlange three{3, 32, 9, 35};
  ExpectAsMadeAnew(three, {{"a larger middle", DragOffset(1, middle), EaredFlange{3, 33, 9, 35}}});
  // Its ears turn by less than a quarter, as the round corners of a plate.
  const EaredFlange flat{3, 45, 9, 46};
  // The sine is 36 / 46 here, so the round end turns by only about 77 degrees. It must
  // nevertheless follow its bolt to 48, as a whole ear and not as the rounding of a corner.
  ExpectAsMadeAnew(flat, {{"a bolt farther out", Drag({2, 0, 0}, {{50, 5, 0}}), EaredFlange{3, 45, 9, 46, 48}}});
  const EaredFlange one{1, 38, 7, 37};
  ExpectAsMadeAnew(one,
                   {{"a bolt farther out", WithRims(Drag({2, 0, 0}, {{41, 5, 0}})), EaredFlange{1, 38, 7, 37, 39}}});
  const EaredFlange two{2, 40, 8, 36};
  const Places ear = {{40, 5, 0}, {44, 5, 0}};
  ExpectAsMadeAnew(two, {{"an ear farther out", WithRims(Drag({2, 0, 0}, ear)), EaredFlange{2, 40, 8, 36, 38}}});
  const EaredFlange four{4, 40, 15, 29};
  const Places ends = {{44, 5, 0}, {0, 5, 44}, {-44, 5, 0}, {0, 5, -44}};
  ExpectAsMadeAnew(four, {{"stouter ears", DragOffset(1, ends), EaredFlange{4, 40, 16, 29}}});
}

// A round back on a foot with two sunk bolts, and a bore with a seat.
struct BearingBlock {
  // A seat of 0 means that there is none. Here depth counts from the front at y = -18 and head
  // from the top of the foot at 16.
  double right = 70, bore = 15, seat = 22, depth = 14, head = 4, fillet = 4;

  operator Workpiece() const {
    Workpiece block = Block({-70, -20, 0}, {right, 20, 16});
    block.Add(Block({-32, -18, 16}, {32, 18, 50})).Add(Rod({0, -18, 50}, {0, 18, 50}, 32));
    if (seat > 0) block.Cut(Rod({0, -18, 50}, {0, -18 + depth, 50}, seat));
    return block.Cut(Rod({0, -18, 50}, {0, 18, 50}, bore))
        .Drill({{-54, 0, 0}, {54, 0, 0}}, 16, 5.5)
        .Drill({{-54, 0, 16 - head}, {54, 0, 16 - head}}, head, 9)
        .Round({{-32, 0, 16}, {32, 0, 16}}, fillet);
  }
};
TEST(EverydayParts, BearingBlock) {
  const double in = Inset(4);
  // The seat is named by its ground at y = -4 for a deeper one, and by ground and wall to delete
  // it. In the bolt row the places lie 7 from the axis, between the hole of 5.5 and the head of 9.
  ExpectAsMadeAnew(
      BearingBlock{},
      {{"a wider bore", Offset(-2, {{0, 10, 35}}), BearingBlock{.bore = 17}},
       {"a deeper seat", Drag({0, 4, 0}, {{0, -4, 32}}), BearingBlock{.depth = 18}},
       {"no seat", Delete({{0, -4, 32}, {0, -10, 28}}), BearingBlock{.seat = 0}},
       {"a longer foot", Drag({8, 0, 0}, {{70, 0, 8}}), BearingBlock{.right = 78}},
       {"deeper bolts", Drag({0, 0, -3}, {{47, 0, 12}, {-47, 0, 12}}), BearingBlock{.head = 7}},
       {"a rounder foot", Fillet(7, {{32 + in, 0, 16 + in}, {-32 - in, 0, 16 + in}}), BearingBlock{.fillet = 7}}});
}

// Stepped, with a keyway and a hole across.
struct Shaft {
  // Here key is the distance of the floor of the keyway from the axis, so a smaller value is a
  // deeper keyway. The width is half of the real one.
  double radius = 15, shoulder = 40, end = 140, key = 11, width = 2.5, pin = 2, fillet = 1.5;

  operator Workpiece() const {
    // The slot is drawn along minus x and upwards from key. A quarter turn about y takes minus x
    // to z and z to x, so it lies along the shaft from 55 to 79 and opens outwards.
    return Turned({{10, 0}, {10, shoulder}, {radius, shoulder}, {radius, 95}, {9, 95}, {9, end}})
        .Cut(Oblong({-55, 0, key}, {-79, 0, key}, width, 10).At(Transform::Rotation({}, {0, 1, 0}, kPi / 2)))
        .Cut(Rod({0, -15, 15}, {0, 15, 15}, pin))
        .Round({{-10, 0, shoulder}, {-9, 0, 95}}, fillet);
  }
};
TEST(EverydayParts, Shaft) {
  const double in = Inset(1.5);
  // Two straight sides and two round ends. The ends lie 2.5 beyond the axes at 55 and 79, hence
  // 52.5 and 81.5; the x of 12 is between the floor at 11 and the surface at 15.
  const Places key = {{12, 2.5, 67}, {12, -2.5, 67}, {12, 0, 52.5}, {12, 0, 81.5}};
  ExpectAsMadeAnew(Shaft{}, {{"a thicker middle", Offset(1, {{-15, 0, 70}}), Shaft{.radius = 16}},
                             {"its shoulder further on", Drag({0, 0, 5}, {{-13, 0, 40}}), Shaft{.shoulder = 45}},
                             {"a longer end", Drag({0, 0, 20}, {{0, 0, 140}}), Shaft{.end = 160}},
                             {"a deeper keyway", Drag({-2, 0, 0}, {{11, 0, 67}}), Shaft{.key = 9}},
                             {"a wider keyway", Offset(-0.5, key), Shaft{.width = 3}},
                             {"a wider pin hole", Offset(-1, {{0, 5, 17}}), Shaft{.pin = 3}},
                             {"rounder shoulders", Fillet(2.5, {{-10 - in, 0, 40 - in}, {-9 - in, 0, 95 + in}}),
                              Shaft{.fillet = 2.5}}});
}

// A groove for the belt, holes in the web, a keyway in the bore.
struct Pulley {
  // The rim and the web are given by half their width and lie evenly about z = 0, but the hub goes
  // from -10 to its own height.
  double groove = 40, rim = 10, web = 4, hub = 25, bore = 8, key = 10.6, hole = 4;

  operator Workpiece() const {
    // Keeps the slope of the flanks: the groove loses 0.3 on either side for each 1 of depth. At a
    // radius of 40 half the floor is 4, at 38 it is 3.4.
    const double side = 7 - (50 - groove) * 0.3;
    Workpiece pulley = Turned({{50, -rim}, {50, -7}, {groove, -side}, {groove, side}, {50, 7}, {50, rim}});
    pulley.Drill({{0, 0, web}, {0, 0, -rim}}, rim - web, 34).Add(Rod({0, 0, -10}, {0, 0, hub}, 15));
    pulley.Drill({{0, 0, -10}}, hub + 10, bore).Drill(OnCircle(25, -web, 6), 2 * web, hole);
    return key > 0 ? pulley.Cut(Block({0, -2.5, -10}, {key, 2.5, hub})) : pulley;
  }
};
TEST(EverydayParts, Pulley) {
  // The hub has its lower end at -10, level with the rim by its sizes alone. When the rim is
  // offset to 12 on both sides, the hub must stay at -10.
  ExpectAsMadeAnew(Pulley{}, {{"a deeper groove", Offset(-2, {{-40, 0, 0}}), Pulley{.groove = 38}},
                              {"a wider rim", Offset(2, {{0, 42, 10}, {0, 42, -10}}), Pulley{.rim = 12}},
                              {"a thinner web", Offset(-1, {{0, 32, 4}, {0, 32, -4}}), Pulley{.web = 3}},
                              {"a wider bore", Offset(-0.5, {{-8, 0, 0}}), Pulley{.bore = 8.5}},
                              {"wider holes", Offset(-1, OnCircle(29, 0, 6)), Pulley{.hole = 5}},
                              {"a higher key", Drag({0.8, 0, 0}, {{10.6, 0, 0}}), Pulley{.key = 11.4}},
                              {"a longer hub", Drag({0, 0, 5}, {{0, 12, 25}}), Pulley{.hub = 30}},
                              {"no keyway", Delete({{10.6, 0, 0}, {9, 2.5, 0}, {9, -2.5, 0}}), Pulley{.key = 0}}});
}

// A branch on a run, bores that meet, and a flange at each end.
struct Valve {
  // The flange at the top of the branch is 8 thick and hangs on top; those at the ends of the run
  // are as thick as flange says.
  double run = 20, bore = 12, branchBore = 9, branch = 16, top = 55, flange = 10;

  operator Workpiece() const {
    // The bores are cut when the solid parts are joined, so they are open where they meet and no
    // branch reaches into the run.
    return Rod({-60, 0, 0}, {60, 0, 0}, run)
        .Add(Rod({0, 0, 0}, {0, 0, top - 8}, branch))
        .Add(Rod({0, 0, top - 8}, {0, 0, top}, 28))
        .Add(Rod({-60, 0, 0}, {-60 + flange, 0, 0}, 36))
        .Add(Rod({60 - flange, 0, 0}, {60, 0, 0}, 36))
        .Cut(Rod({-60, 0, 0}, {60, 0, 0}, bore))
        .Cut(Rod({0, 0, 0}, {0, 0, top}, branchBore));
  }
};
TEST(EverydayParts, Valve) {
  // At 12 both bores have the same radius, and the curves in which they meet run into each other.
  // For the taller branch the top, the underside and the edge of its flange are named, so that the
  // flange keeps its thickness.
  ExpectAsMadeAnew(Valve{},
                   {{"a wider bore", Offset(-2, {{-40, 0, 12}}), Valve{.bore = 14}},
                    {"bores of one width", Offset(-3, {{0, 9, 40}}), Valve{.branchBore = 12}},
                    {"a thicker run", Offset(2, {{-40, 0, 20}}), Valve{.run = 22}},
                    {"a thicker branch", Offset(2, {{0, 16, 40}}), Valve{.branch = 18}},
                    {"a taller branch", Drag({0, 0, 8}, {{0, 20, 55}, {0, 20, 47}, {0, 28, 50}}), Valve{.top = 63}},
                    {"thicker flanges", Offset(2, {{-50, 0, -30}, {50, 0, -30}}), Valve{.flange = 12}}});
}

// A bore with a seat, and one or two ports from above.
struct Manifold {
  // The port stands about x = 30 with a radius of 5, so it opens into the bore between 25 and 35.
  // A seat that ends at 28 lies in the middle of this mouth, and a bore that ends at 20 does not
  // reach it.
  double seat = 10, port = 5, end = 85;
  bool hasTwoPorts = false;

  operator Workpiece() const {
    Workpiece manifold = Block({0, 0, 0}, {100, 60, 50});
    manifold.Cut(Rod({0, 30, 25}, {end, 30, 25}, 8)).Cut(Rod({0, 30, 25}, {seat, 30, 25}, 11));
    manifold.Cut(Rod({30, 30, 25}, {30, 30, 50}, port));
    return hasTwoPorts ? manifold.Cut(Rod({65, 30, 25}, {65, 30, 50}, 5)) : manifold;
  }
};
TEST(EverydayParts, Manifold) {
  ExpectAsMadeAnew(Manifold{},
                   {{"its seat down to the port", Drag({18, 0, 0}, {{10, 30, 15.5}}), Manifold{.seat = 28}},
                    {"its bore back past the port", Drag({-65, 0, 0}, {{85, 30, 25}}), Manifold{.end = 20}}});
  ExpectAsMadeAnew(Manifold{.seat = 28}, {{"its seat back", Drag({-18, 0, 0}, {{28, 39.5, 25}}), Manifold{}}});
  // An offset of 3 brings the port from 5 to 8, the radius of the bore, while the second port
  // keeps its 5.
  ExpectAsMadeAnew(Manifold{.hasTwoPorts = true}, {{"a port as wide as the bore", Offset(-3, {{25, 30, 45}}),
                                                    Manifold{.port = 8, .hasTwoPorts = true}}});
}

// An upright on a foot with slots, held by two gussets.
struct MotorMount {
  // Here foot and height are the outer lengths of the angle, and gusset and slot are half widths.
  double foot = 90, height = 95, pilot = 19, gusset = 3, slot = 3;
  bool hasBothGussets = true;

  operator Workpiece() const {
    Workpiece mount = Bar({{0, 0}, {foot, 0}, {foot, 8}, {10, 8}, {10, height}, {0, height}}, -45, 45);
    mount.Cut(Rod({0, 0, 55}, {10, 0, 55}, pilot));
    for (const double y : {-23.5, 23.5}) mount.Cut(Rod({0, y, 78.5}, {10, y, 78.5}, 2.6));
    for (const double y : {-20, 20}) mount.Cut(Oblong({70, y, 0}, {80, y, 0}, slot, 8));
    for (const double y : {-36, 36}) {
      if (y > 0 || hasBothGussets) mount.Add(Bar({{10, 8}, {60, 8}, {10, 70}}, y - gusset, y + gusset));
    }
    return mount;
  }
};
TEST(EverydayParts, MotorMount) {
  // The cheeks are listed from the lowest y on, so the first two belong to the gusset at -36,
  // which is the one that is deleted. Its slanting side is named at its middle, (35, 39).
  Places cheeks, slots;
  for (const double y : {-39, -33, 33, 39}) cheeks.push_back({20, y, 20});
  for (const double y : {-20, 20}) slots.insert(slots.end(), {{75, y + 3, 4}, {75, y - 3, 4}, {67, y, 4}, {83, y, 4}});
  ExpectAsMadeAnew(MotorMount{}, {{"a longer foot", Drag({15, 0, 0}, {{90, 0, 4}}), MotorMount{.foot = 105}},
                                  {"taller", Drag({0, 0, 10}, {{5, 0, 95}}), MotorMount{.height = 105}},
                                  {"a wider pilot", Offset(-2, {{5, 0, 36}}), MotorMount{.pilot = 21}},
                                  {"thicker gussets", Offset(1, cheeks), MotorMount{.gusset = 4}},
                                  {"wider slots", Offset(-1, slots), MotorMount{.slot = 4}},
                                  {"a gusset less", Delete({{35, -36, 39}, cheeks[0], cheeks[1]}),
                                   MotorMount{.hasBothGussets = false}}});
}

// A knob beside a hole with a rounded mouth.
struct Knob {
  // Only x moves. At 13 the knob, with a radius of 6, is clear of the hole. At 5 its axis is 7.07
  // from that of the hole, so it covers part of the rounded mouth, whose radius is 6.
  double place = 13;

  operator Workpiece() const {
    Workpiece plate = Block({-50, -30, 0}, {50, 30, 12});
    // The knob starts at 12 and not below, so it closes the hole from above without filling it.
    return plate.Drill({{0, 4, 0}}, 12, 5).Round({{5, 4, 12}}, 1).Add(Rod({place, -1, 12}, {place, -1, 18}, 6));
  }
};
TEST(EverydayParts, Knob) {
  ExpectAsMadeAnew(Knob{}, {{"over the hole", Drag({-8, 0, 0}, {{19, -1, 15}}), Knob{.place = 5}}});
}

// With a neck that widens towards a flange.
struct PipeEnd {
  // The underside is low, so a thicker flange has a negative one while everything above keeps its
  // height. The bolt holes always have six places, of which bolts tells how many are used.
  double low = 0, end = 60, bore = 16, rim = 50, bolt = 4.5;
  int bolts = 6;

  operator Workpiece() const {
    return Turned({{rim, low}, {rim, 12}, {28, 12}, {22, 35}, {22, end}})
        .Drill({{0, 0, low}}, end - low, bore)
        .Drill(OnCircle(38, low, bolts, 6), 12 - low, bolt);
  }
};
TEST(EverydayParts, PipeEnd) {
  const Places bolts = OnCircle(42.5, 6, 6);
  ExpectAsMadeAnew(PipeEnd{}, {{"a wider bore", Offset(-2, {{16, 0, 30}}), PipeEnd{.bore = 18}},
                               {"a longer pipe", Drag({0, 0, 25}, {{19, 0, 60}}), PipeEnd{.end = 85}},
                               {"a thicker flange", Drag({0, 0, -5}, {{0, 45, 0}}), PipeEnd{.low = -5}},
                               {"a larger flange", Offset(5, {{0, 50, 6}}), PipeEnd{.rim = 55}},
                               {"wider bolt holes", Offset(-1, bolts), PipeEnd{.bolt = 5.5}},
                               {"a bolt less", Delete({bolts[5]}), PipeEnd{.bolts = 5}}});
}

// With round edges that end aslant at the fillet between it and its hub.
struct Arm {
  double high = 14;

  operator Workpiece() const {
    // The point of the hub at a given y and height, on the side of the arm. It gives the places
    // where the sides of the arm run into the hub: at y = 11 that is x = 14.25.
    const auto onHub = [](double y, double z) { return Vec3{std::sqrt(18 * 18 - y * y), y, z}; };
    Places root{{18, 0, high}};
    for (const double side : {-1, 1}) {
      root.push_back(onHub(side * 11, 5));
      // The edges along the arm are already round when the hub is added, so two short curved edges
      // join the hub as well. They are found through the middle of those fillets.
      root.push_back(onHub(side * (11 - Inset(1)), high - Inset(1)));
    }
    Workpiece arm = Block({0, -11, 0}, {60, 11, high}).Round({{30, -11, high}, {30, 11, high}}, 1);
    return arm.Add(Rod({}, {0, 0, 24}, 18)).Round(root, 1.5);
  }
};
TEST(EverydayParts, Arm) {
  const Places top{{40, 0, 14}};
  ExpectAsMadeAnew(Arm{},
                   {{"thicker", Offset(2, top), Arm{.high = 16}}, {"thinner", Offset(-0.5, top), Arm{.high = 13.5}}});
}

// A round recess beside a pocket that is deeper.
struct Recess {
  // The recess has its centre at (-1, 5). With a radius of 7 it ends at x = -8, just beside the
  // pocket at -9; with 13.5 it covers the near corner of it. Its floor at 8 stays above the foot
  // of the pocket, which ends at 7.5.
  double radius = 7;

  operator Workpiece() const {
    const Vec3 low{-23, -9, 6}, high{-9, 3, 12};
    Workpiece plate = Block({-50, -30, 0}, {50, 30, 12});
    return plate.Cut(RoundBlock(low, high, 3)).Round(Around(low, high, 3, 6), 1.5).Drill({{-1, 5, 8}}, 4, radius);
  }
};
TEST(EverydayParts, Recess) {
  ExpectAsMadeAnew(Recess{}, {{"over the pocket's corner", Offset(-6.5, {{6, 5, 10}}), Recess{.radius = 13.5}}});
}

// A bar with a button that stands out over its end, and a stop.
struct Latch {
  // The button reaches to x = -5 and so hangs over the end at 0. At 10 the end is level with the
  // side of the stop, and the two must become one face.
  double end = 0;

  operator Workpiece() const {
    Workpiece latch = Block({end, 0, 0}, {60, 40, 10}).Add(Rod({5, 30, 10}, {5, 30, 15}, 10));
    return latch.Add(Block({10, 0, 10}, {30, 20, 25}));
  }
};
TEST(EverydayParts, Latch) {
  ExpectAsMadeAnew(Latch{}, {{"back to the stop", Offset(-10, {{0, 10, 5}}), Latch{.end = 10}}});
}

// A pointed rib and a rest over one wall of a pocket, both out over the rim.
struct Keeper {
  double wall = 20;

  operator Workpiece() const {
    // Half the base shrinks with its height, so the slanting sides keep their slope of 2 to 1.
    // From 20 to 25 it goes from 15 to 12.5 while the point stays at 50.
    const double half = (50 - wall) / 2;  // of the rib
    Workpiece keeper = Block({0, 0, 0}, {60, 10, 40}).Cut(Block({0, 5, 10}, {10, 10, wall}));
    keeper.Add(Bar({{10 - half, wall}, {10 + half, wall}, {10, 50}}, 10, 20));
    return keeper.Add(Block({15, 10, wall}, {25, 15, 50}));
  }
};
TEST(EverydayParts, Keeper) {
  // The upper wall of the pocket and the undersides of the rib and the rest are all at 20. One
  // place names them, and they must go up to 25 together.
  ExpectAsMadeAnew(Keeper{}, {{"a longer pocket", Offset(-5, {{12, 14, 20}}), Keeper{.wall = 25}}});
}

// A long rest beside a square one.
struct TwoRests {
  double x = 26, y = 23;

  operator Workpiece() const {
    const Transform aslant = Transform::Rotation({46, 46, 0}, {0, 0, 1}, 1.07);
    Workpiece rests = Block({0, 0, 0}, {100, 70, 20}).Add(Block({39, 43, 20}, {53, 49, 33}).At(aslant));
    return rests.Add(Oblong({x - 3, y + 6, 20}, {x + 3, y - 6, 20}, 7.6, 13));
  }
};
TEST(EverydayParts, TwoRests) {
  // The rest runs in the direction (-1, 2), so across it is (2, 1). The places are its two flat
  // sides, its two round ends and its top, which is as high as the other rest at 33.
  const Vec3 across = 7.6 * kernel::Unit({2, 1, 0}), along = 7.6 * kernel::Unit({-1, 2, 0}), middle{26, 23, 26},
             end{-3, 6, 0};
  const Places rest = {middle + across, middle - across, middle + end + along, middle - end - along, {26, 23, 33}};
  ExpectAsMadeAnew(TwoRests{}, {{"into the other one", Drag({14, 16.5, 0}, rest), TwoRests{40, 39.5}}});
}

// With a long pocket.
struct PenRest {
  // The centre of the pocket, which has round ends of radius 5.7 about points 4 to either side. At
  // -4.5 the right one of them is at -0.5, so only a piece of that end is left in the block, up to
  // 5.2.
  double x = 18, y = 53;

  operator Workpiece() const {
    return Block({0, 0, 0}, {100, 70, 20}).Cut(Oblong({x - 4, y, 12}, {x + 4, y, 12}, 5.7, 8));
  }
};
TEST(EverydayParts, PenRest) {
  const Places pocket = {{18, 47.3, 15}, {18, 58.7, 15}, {8.3, 53, 15}, {27.7, 53, 15}, {18, 53, 12}};
  ExpectAsMadeAnew(PenRest{}, {{"out to the side", Drag({-22.5, -8, 0}, pocket), PenRest{-4.5, 45}}});
}

// With two square holes.
struct Keyplate {
  // The hole is 5 by 10. At (55, 30) its far corner is the corner of the plate at (60, 40), so it
  // becomes a notch there.
  double x = 30, y = 4;

  operator Workpiece() const {
    Workpiece keyplate = Block({0, 0, 0}, {60, 40, 20}).Cut(Block({40, 15, 0}, {50, 25, 20}));
    return keyplate.Cut(Block({x, y, 0}, {x + 5, y + 10, 20}));
  }
};
TEST(EverydayParts, Keyplate) {
  const Places hole = {{30, 9, 10}, {35, 9, 10}, {32, 4, 10}, {32, 14, 10}};
  // Halfway the hole stands at (42.5, 17) and lies across the other one. That state must leave no
  // trace in the result.
  ExpectAsMadeAnew(Keyplate{}, {{"past the other hole to the corner", Drag({25, 26, 0}, hole), Keyplate{55, 30}}});
}

// Two pockets of one depth, with round feet, for tools that may lie across each other.
struct ToolRest {
  // The first pocket goes from left to right, the second always from 44 to 60. The code below
  // works out which edges round the floor exist for the given overlap.
  double left = 10, right = 34;

  operator Workpiece() const {
    const double low = 44, high = 60;  // of the second one
    Places feet = {{52, 15, 6}, {52, 45, 6}};
    // A side of the second pocket is in one piece unless the first one crosses it. Then an opening
    // from y = 20 to 40 parts it, and the piece at 43 needs its own place.
    for (const double x : {low, high}) {
      feet.push_back({x, 17, 6});
      if (left < x && x < right) feet.push_back({x, 43, 6});
    }
    // The ends of the first pocket count only where they lie outside the second one; inside it
    // there is no wall.
    for (const double x : {left, right}) {
      if (x < low || x > high) feet.push_back({x, 30, 6});
    }
    // The long sides of the first pocket show to the left of 44, to the right of 60, or both. For
    // 40 to 64 the places are at 42 and 62.
    for (const double y : {20, 40}) {
      if (left < low) feet.push_back({left + 2, y, 6});
      if (right > high) feet.push_back({right - 2, y, 6});
    }
    Workpiece rest = Block({0, 0, 0}, {110, 60, 12}).Cut(Block({left, 20, 6}, {right, 40, 12}));
    return rest.Cut(Block({low, 15, 6}, {high, 45, 12})).Round(feet, 1.5);
  }
};
TEST(EverydayParts, ToolRest) {
  const Places side = {{34, 30, 10}}, pocket = {{10, 30, 10}, {34, 30, 10}, {22, 20, 10}, {22, 40, 10}, {22, 30, 6}};
  const Edit widen = Drag({36, 0, 0}, side);
  ExpectAsMadeAnew(ToolRest{},
                   {{"a pocket right across the other", Drag({30, 0, 0}, pocket), ToolRest{.left = 40, .right = 64}},
                    {"past it, but for its edge", Drag({48, 0, 0}, pocket), ToolRest{.left = 58, .right = 82}},
                    {"its side right across", widen, ToolRest{.right = 70}}});

  // Where faces are not to merge an edge is left between the two floors.
  const double volume = [] {
    Hosted hosted;
    return Volume(Workpiece(ToolRest{.right = 70}).Make(hosted.part));
  }();
  EditedPart apart(ToolRest{}, {});
  // The numbers of both floors are noted before the edit. Without merging they must still be there
  // afterwards, each at its old place, although the floors lie in one plane and touch.
  const int floor = FaceAt(apart.body, {22, 30, 6}), across = FaceAt(apart.body, {52, 30, 6});
  EXPECT_EQ(ResultTypeSuccess, WithoutMerging(widen)(apart));
  EXPECT_NEAR(volume, Volume(apart.body), 1e-5);
  EXPECT_EQ(floor, FaceAt(apart.body, {22, 30, 6}));
  EXPECT_EQ(across, FaceAt(apart.body, {52, 30, 6}));
}

// A groove beside a rib that ends before the rim.
struct Rack {
  double side = 23;

  operator Workpiece() const {
    // The groove is cut last and as high as the rib, so a side at 30.5 also takes the first 1.5
    // off the rib, which begins at 29.
    return Block({0, 0, 0}, {100, 30, 12}).Add(Block({29, 0, 12}, {34, 29, 15})).Cut(Block({18, 0, 9}, {side, 30, 15}));
  }
};
TEST(EverydayParts, Rack) {
  const Edit widen = Drag({7.5, 0, 0}, {{23, 15, 10.5}});
  // The repair is switched off inside the edit, as EditedPart switches it on for each part. It is
  // not switched on again, which does no harm as this is the only edit of its table.
  const Edit alone = [widen](EditedPart& edited) {
    edited.part.Call(slot::SetRepairDistantClashMode, RepairDistantClashModeOff);
    return widen(edited);
  };
  ExpectAsMadeAnew(Rack{}, {{"on under the rib", alone, Rack{.side = 30.5}}});
}

// Presses a packing: an oblong flange with a sleeve.
struct Gland {
  double flange = 10, sleeve = 18, length = 40, bore = 12, bolt = 4.5, fillet = 2;

  operator Workpiece() const {
    return Oblong({-32, 0, 0}, {32, 0, 0}, 14, flange)
        .Add(Rod({0, 0, 0}, {0, 0, flange}, 24))
        .Add(Rod({0, 0, flange}, {0, 0, length}, sleeve))
        .Drill({{0, 0, 0}}, length, bore)
        .Drill({{-32, 0, 0}, {32, 0, 0}}, flange, bolt)
        .Round({{sleeve, 0, flange}}, fillet);
  }
};
TEST(EverydayParts, Gland) {
  // The sleeve has its end at length, measured from the underside, so a thicker flange makes the
  // visible sleeve shorter, and the fillet at its foot goes up by 3.
  ExpectAsMadeAnew(Gland{}, {{"a thicker flange", Drag({0, 0, 3}, {{0, 22, 10}}), Gland{.flange = 13}},
                             {"a thicker sleeve", Offset(1, {{0, 18, 30}}), Gland{.sleeve = 19}},
                             {"a longer sleeve", Drag({0, 0, 10}, {{0, 15, 40}}), Gland{.length = 50}},
                             {"a wider bore", Offset(-1, {{0, 12, 20}}), Gland{.bore = 13}},
                             {"wider bolt holes", Offset(-1, {{32, 4.5, 5}, {-32, 4.5, 5}}), Gland{.bolt = 5.5}},
                             {"a rounder foot", Fillet(3, {{0, 18 + Inset(2), 10 + Inset(2)}}), Gland{.fillet = 3}}});
}

// Steps on top, a groove across below, and two sunk screws.
struct ChuckJaw {
  double length = 80, step = 30, first = 20, second = 32, groove = 4, screw = 4.5, head = 10;

  operator Workpiece() const {
    Workpiece jaw = Block({0, 0, 0}, {length, 24, first});
    // Where two steps are equally high the upper one is left out, as it would add nothing: first
    // may reach 32 and second 44. In the edited part such faces have to become one.
    if (second > first) jaw.Add(Block({step, 0, 0}, {length, 24, second}));
    if (second < 44) jaw.Add(Block({55, 0, 0}, {length, 24, 44}));
    return jaw.Cut(Block({36, 0, 0}, {44, 24, groove}))
        .Drill({{15, 12, 0}}, first, screw)
        .Drill({{67, 12, 0}}, 44, screw)
        .Drill({{15, 12, head}}, first - head, 7.5)
        .Drill({{67, 12, head}}, 44 - head, 7.5);
  }
};
TEST(EverydayParts, ChuckJaw) {
  // When the first step goes up, the wall beside it vanishes and its screw gets a deeper head,
  // since head is the height of the seat and that stays at 10.
  ExpectAsMadeAnew(ChuckJaw{},
                   {{"longer", Drag({10, 0, 0}, {{80, 12, 30}}), ChuckJaw{.length = 90}},
                    {"the second step further on", Drag({5, 0, 0}, {{30, 12, 26}}), ChuckJaw{.step = 35}},
                    {"the first step level with the second", Drag({0, 0, 12}, {{5, 12, 20}}), ChuckJaw{.first = 32}},
                    {"the second step level with the top", Drag({0, 0, 12}, {{42, 12, 32}}), ChuckJaw{.second = 44}},
                    {"a deeper groove", Drag({0, 0, 3}, {{40, 12, 4}}), ChuckJaw{.groove = 7}},
                    {"wider screws", Offset(-1, {{15, 16.5, 5}, {67, 16.5, 5}}), ChuckJaw{.screw = 5.5}},
                    {"deeper heads", Drag({0, 0, -3}, {{15, 18, 10}, {67, 18, 10}}), ChuckJaw{.head = 7}}});
}

// With a slot that is wider below its neck, and a sunk bolt in its floor.
struct SlottedTable {
  // Here neck and width are full widths, so an offset of 3 on both sides of the neck takes it from
  // 8 to 14. The lip is the height of the material over the wider part.
  double end = 100, neck = 8, width = 14, lip = 6, depth = 16;

  operator Workpiece() const {
    const double floor = 40 - depth;
    Workpiece table = Block({-30, 0, 0}, {30, end, 40}).Cut(Block({-neck / 2, 0, floor}, {neck / 2, end, 40}));
    // If both are equally wide there is no lip, and the slot is plain. Two rows arrive there, one
    // by widening the neck and one by narrowing the slot.
    if (width > neck) table.Cut(Block({-width / 2, 0, floor}, {width / 2, end, 40 - lip}));
    // The hole begins at 15 and ends in the floor, so a deeper slot must shorten it from below the
    // floor and not push it down.
    return table.Drill({{0, 50, 15}}, floor - 15, 5.5);
  }
};

TEST(EverydayParts, SlottedTable) {
  const Places walls = {{7, 20, 30}, {-7, 20, 30}};
  ExpectAsMadeAnew(SlottedTable{},
                   {{"longer", Drag({0, 20, 0}, {{20, 100, 10}}), SlottedTable{.end = 120}},
                    {"a deeper slot", Drag({0, 0, -3}, {{0, 20, 24}}), SlottedTable{.depth = 19}},
                    {"thicker lips", Drag({0, 0, -2}, {{5.5, 20, 34}, {-5.5, 20, 34}}), SlottedTable{.lip = 8}},
                    {"a wider slot", Offset(-2, walls), SlottedTable{.width = 18}},
                    {"a neck as wide as the slot", Offset(-3, {{4, 20, 37}, {-4, 20, 37}}), SlottedTable{.neck = 14}},
                    {"a slot as narrow as its neck", Offset(3, walls), SlottedTable{.width = 8}}});
}

// A step with a broken edge runs across a hole, whose mouth is round on either level.
struct Ledge {
  double step = 31;

  operator Workpiece() const {
    const double wall = step;
    Workpiece ledge = Bar({{0, 0}, {100, 0}, {100, 30}, {wall + 1, 30}, {wall, 29}, {wall, 20}, {0, 20}}, 0, 60);
    ledge.Drill({{30, 30, 0}}, 30, 5);
    // The hole spans x from 25 to 35. Its mouth is on the lower level while the step is beyond 25
    // and on the upper one while it is before 35. At 31 both are there in part, at 45 only the
    // lower one and at 15 only the upper one.
    if (wall > 25) ledge.Round({{25, 30, 20}}, 1);
    if (wall < 35) ledge.Round({{35, 30, 30}}, 1);
    return ledge;
  }
};
TEST(EverydayParts, Ledge) {
  // The hole parts the wall in two, so both pieces are named. The narrow bevel above them is not,
  // and has to go along.
  const Places walls = {{31, 5, 25}, {31, 55, 25}};
  ExpectAsMadeAnew(Ledge{}, {{"a step off the hole", Drag({14, 0, 0}, walls), Ledge{45}},
                             {"a step beyond the hole", Drag({-16, 0, 0}, walls), Ledge{15}}});
}

// Takes off what lies beyond a plane.
void Trim(Workpiece& piece, const Vec3& place, const Vec3& across) {
  // A block of 180 by 180 by 30 is turned until its underside lies in the plane and its body on
  // the outer side. The turn is about the cross product with z, so across must not point along z:
  // then there would be no axis.
  const Vec3 out = kernel::Unit(across);
  const Transform turn = Transform::Rotation({}, kernel::Unit(Cross({0, 0, 1}, out)), std::acos(out.z));
  piece.Cut(Block({-90, -90, 0}, {90, 90, 30}).At(turn.Then(Transform::Translation(place))));
}

// One corner is cut off or round, and its edges are broken.
struct Jaw {
  // The corner is the one at x = length and y = 0. It is cut by cut or rounded by round; bevel and
  // fillet treat the upper edges, below the lower ones.
  double length = 60, cut = 0, round = 0, bevel = 0, fillet = 0, below = 0;

  operator Workpiece() const {
    Workpiece jaw = Block({0, 0, 0}, {length, 40, 20});
    std::vector<std::pair<Vec3, Vec3>> edges = {
        {{0, 20, 20}, {-1, 0, 0}}, {{length, 30, 20}, {1, 0, 0}}, {{20, 0, 20}, {0, -1, 0}}, {{20, 40, 20}, {0, 1, 0}}};
    if (cut) {
      // The middle of the cut, and a direction of length 1. The length matters, since z is added
      // to it below: only then does the bevel lean by 45 degrees here as on the other sides.
      edges.push_back({{length - cut / 2, cut / 2, 20}, kernel::Unit({1, -1, 0})});
      Trim(jaw, edges.back().first, edges.back().second);
    }
    // The square corner is taken out here and a rod put in its place further down. The rod carries
    // the bevel as a cone, which the flat cuts of Trim could not give.
    if (round) jaw.Cut(Block({length - round, 0, 0}, {length, round, 20}));
    Places places;
    for (const auto& [place, out] : edges) {
      // The plane goes through the side bevel below the top and leans by half a right angle, so it
      // takes off as much from the side as from the top.
      if (bevel) Trim(jaw, place - Vec3{0, 0, bevel}, out + Vec3{0, 0, 1});
      if (below) Trim(jaw, place - Vec3{0, 0, 20 - below}, out - Vec3{0, 0, 1});
      places.push_back(place);
    }
    const Workpiece rod = Turned({{round, 0}, {round, 20 - bevel}, {round - bevel, 20}});
    if (round) jaw.Add(rod.At(Transform::Translation({length - round, round, 0})));
    return jaw.Round(places, fillet);
  }
};
// On a foot whose lower edges are round.
Workpiece JawOnFoot(double round, double fillet) {
  Workpiece foot = Block({0, 0, -10}, {60, 40, 0});
  Places edges{{60, 30, -10}, {20, 0, -10}};
  // With equal radii the upright edge and the lower ones are rounded in one go. Otherwise the
  // upright one comes first, and the lower edge that then runs round the corner is found at the
  // middle of its arc.
  if (round == fillet) {
    edges.push_back({60, 0, -5});  // all at once
  } else {
    foot.Round({{60, 0, -5}}, round);
    edges.push_back({60 - Inset(round), Inset(round), -10});
  }
  return Workpiece(Jaw{.round = round, .bevel = 1}).Add(foot.Round(edges, fillet));
}
TEST(EverydayParts, Jaw) {
  const Places end = {{60, 30, 10}}, corner = {{57, 3, 10}};
  // Shorter means that the cut corner and its bevel travel with the end. A smaller corner keeps
  // the length and the bevels, though the one at the corner gets shorter.
  ExpectAsMadeAnew(Jaw{.cut = 6, .bevel = 2},
                   {{"shorter", Drag({-5, 0, 0}, end), Jaw{.length = 55, .cut = 6, .bevel = 2}},
                    {"a smaller corner", Chamfer(4, corner), Jaw{.cut = 4, .bevel = 2}}});
  ExpectAsMadeAnew(Jaw{.cut = 6, .fillet = 1},
                   {{"shorter", Drag({-3, 0, 0}, end), Jaw{.length = 57, .cut = 6, .fillet = 1}},
                    {"a smaller corner", Chamfer(4, corner), Jaw{.cut = 4, .fillet = 1}}});
  ExpectAsMadeAnew(Jaw{.cut = 2, .bevel = 2},  // all as wide
                   {{"shorter", Drag({-5, 0, 0}, end), Jaw{.length = 55, .cut = 2, .bevel = 2}},
                    {"a sharp corner", Delete({{59, 1, 10}}), Jaw{.bevel = 2}}});
  // The middle of the bevel at the corner lies 0.5 inwards across the edge. Along x and along y
  // that is 0.5 * sqrt(0.5) = sqrt(0.125) each.
  const double off = std::sqrt(0.125);
  const Places above = {{57, 3, 10},     {57 - off, 3 + off, 19.5}, {59.5, 30, 19.5},
                        {20, 0.5, 19.5}, {20, 39.5, 19.5},          {0.5, 20, 19.5}};
  // Names the cut corner and the bevels above. The bevel below the cut corner is not named, but
  // must go with it, as the expected part has a sharp corner there.
  ExpectAsMadeAnew(Jaw{.cut = 6, .bevel = 1, .below = 1}, {{"sharp but for below", Delete(above), Jaw{.below = 1}}});
  const double inset = Inset(4);
  const Places round = {{60 - inset, inset, 10}};
  ExpectAsMadeAnew(Jaw{.round = 4, .bevel = 1}, {{"less round", Fillet(1.5, round), Jaw{.round = 1.5, .bevel = 1}},
                                                 {"a sharp corner", Delete(round), Jaw{.bevel = 1}}});
  // The gusset ends at 19, exactly where the bevel begins, so both meet in one edge. Deleting the
  // gusset must leave the bevel whole.
  const Workpiece gusset = Bar({{-15, 0}, {0, 0}, {0, 19}}, 15, 25);  // up to the bevel
  ExpectAsMadeAnew(Workpiece(Jaw{.bevel = 1}).Add(gusset),
                   {{"no gusset", Delete({{-7.5, 20, 9.5}, {-2, 15, 3}, {-2, 25, 3}}), Jaw{.bevel = 1}}});
  // The top of the lug is also at 19, so it touches the lower edge of the bevel. All five of its
  // free sides are named.
  const Places lug = {{-5, 20, 19}, {-5, 20, 8}, {-5, 15, 13}, {-5, 25, 13}, {-9, 20, 13}};
  ExpectAsMadeAnew(Workpiece(Jaw{.bevel = 1}).Add(Block({-9, 15, 8}, {0, 25, 19})),
                   {{"no lug", Delete(lug), Jaw{.bevel = 1}}});
  ExpectAsMadeAnew(JawOnFoot(4, 2), {{"as round as its foot", Fillet(2, {{60 - inset, inset, 5}}), JawOnFoot(2, 2)}});
}

// The end of a block, with cut corners beside it. It cannot go together with the bevel above it, as a hole begins
// there: then it goes alone.
TEST(EverydayParts, BoredEnd) {
  Workpiece block = Block({0, 0, 0}, {60, 40, 20}).Cut(Rod({40, 20, 10}, {60, 20, 10}, 2));
  // Cuts 4 off either corner beside the end. The planes are x - y = 56 and x + y = 96, which meet
  // at x = 76, y = 20: there is room for the end to go.
  for (const Vec3& out : {Vec3{1, -1, 0}, {1, 1, 0}}) Trim(block, {58, 20 + 18 * out.y, 20}, out);
  Trim(block, {60, 20, 19}, {1, 0, 1});
  // The direction (1, side) is sqrt(2) long, so the same height is given to z to make these bevels
  // lean by 45 degrees like the one over the end.
  for (const double side : {-1, 1}) Trim(block, {58, 20 + 18 * side, 19}, {1, side, std::sqrt(2)});
  std::string expected;
  // The first round leaves the bevels out by option and keeps the result. The second asks for them
  // to go along and must arrive at the same text, as they cannot.
  for (const bool takesAlong : {false, true}) {
    EditedPart edited(block, Transform());
    const int options = edited.part.Call(slot::CreateDeleteFacesOptions);
    edited.part.Call(slot::DeleteFacesOptionsSetIncludeDependentBlends, options, takesAlong);
    edited.part.Call(slot::DeleteFaces, edited.FacesAt({{60, 15, 5}}), options);
    EXPECT_EQ(ResultTypeSuccess, edited.part.Result());
    if (takesAlong) ExpectSameText(expected, Dump(edited.body), "with what would go along");
    expected = Dump(edited.body);
  }
  EditedPart edited(block, Transform());
  // Cutting the face out is a different call, but what it leaves behind must be the same as after
  // deleting it.
  edited.part.Call(slot::Cut, edited.FacesAt({{60, 15, 5}}), 0, edited.part.Call(slot::CreateCutOptions));
  EXPECT_EQ(ResultTypeSuccess, edited.part.Result());
  ExpectSameText(expected, Dump(edited.body), "cut out");
}

// A pocket, of which the mouth is bevelled and the corners are round.
struct Cavity {
  double round = 0, bevel = 0;

  operator Workpiece() const {
    // Where the bevel begins. Without a bevel the function below gives a plain sharp pocket, and
    // round is then not used.
    const double level = 20 - bevel;
    Workpiece plate = Block({0, 0, 0}, {100, 60, 20});
    if (!bevel) return plate.Cut(Block({20, 15, 10}, {80, 45, 20}));
    // A bar that is as wide as the pocket at level and wider by the bevel on either side at the
    // top. It covers only the straight part between two corners.
    const auto mouth = [&](double low, double high, double from, double to) {
      return Bar({{low, level}, {high, level}, {high + bevel, 20}, {low - bevel, 20}}, from, to);
    };
    plate.Cut(RoundBlock({20, 15, 10}, {80, 45, 20}, round)).Cut(mouth(20, 80, 15 + round, 45 - round));
    // The same for the other direction, turned by a quarter about z. This makes x out of minus y,
    // so the bar from round - 80 to -20 - round lies between 20 + round and 80 - round.
    plate.Cut(mouth(15, 45, round - 80, -20 - round).At(Transform::Rotation({}, {0, 0, 1}, kPi / 2)));
    const Workpiece corner = Turned({{round, level}, {round + bevel, 20}});
    for (const double x : {20 + round, 80 - round})
      for (const double y : {15 + round, 45 - round}) plate.Cut(corner.At(Transform::Translation({x, y, 0})));
    return plate;
  }
};
TEST(EverydayParts, Cavity) {
  const Vec3 low{20, 15, 0}, high{80, 45, 0}, more{0.5, 0.5, 0};
  // The middle of a bevel of 1 lies 0.5 outside the walls and 0.5 below the top, and its corner
  // radius is 4.5.
  const Places broken = Around(low, high, 4, 15), mouth = Around(low - more, high + more, 4.5, 19.5);
  // Takes the four round corners of the pocket and the eight faces of its mouth. The flat walls
  // come first in broken and are skipped: they stay.
  Places all(broken.begin() + 4, broken.end());
  all.insert(all.end(), mouth.begin(), mouth.end());
  ExpectAsMadeAnew(Cavity{4, 1}, {{"no broken edges", Delete(all), Cavity{}}});
}

// All of its edges are bevelled, and meet in mitres.
struct Weight {
  // The upright edge with the wider cut is the one at x = length and y = 40. The other edges are
  // cut by 2.
  double length = 60, corner = 2;  // one upright edge may be cut wider than the others
  bool isPatched = false;          // where three bevels meet

  operator Workpiece() const {
    Workpiece weight = Block({0, 0, 0}, {length, 40, 20});
    for (const double x : {-1, 0, 1})
      for (const double y : {-1, 0, 1})
        for (const double z : {-1, 0, 1}) {
          // Counts the directions that are not 0: two mean an edge, three a corner. The rest, the
          // sides and the middle, fall through to the next round.
          const double across = std::abs(x) + std::abs(y) + std::abs(z);
          // At the far corner the three bevels of 2 would meet at (59, 39, 19), where x + y + z is
          // 117. This plane goes through (58, 38, 20) with a sum of 116, so it takes off just the
          // tip and leaves a small flat.
          if (across == 3 && isPatched) Trim(weight, {x < 0 ? 2 : length - 2, 20 + y * 18, 10 + z * 10}, {x, y, z});
          if (across != 2) continue;
          // Half of the cut, as the plane goes through its middle. The sum x + y is 2 for one edge
          // only, so a corner of 3 is cut there at (58.5, 38.5).
          const double off = x + y == 2 ? corner / 2 : 1;
          Trim(weight, {length / 2 + x * (length / 2 - off), 20 + y * (20 - off), 10 + z * (10 - off)}, {x, y, z});
        }
    return weight;
  }
};
TEST(EverydayParts, Weight) {
  const Edit shorten = Drag({-5, 0, 0}, {{60, 20, 10}});
  ExpectAsMadeAnew(Weight{}, {{"shorter", shorten, Weight{.length = 55}}});
  ExpectAsMadeAnew(Weight{.corner = 3}, {{"shorter", shorten, Weight{.length = 55, .corner = 3}},
                                         {"alike all round", Chamfer(2, {{58.5, 38.5, 10}}), Weight{}}});
  // A wider upright bevel must take the small flats at its two ends along, or leave them as the
  // part made anew has them.
  ExpectAsMadeAnew(Weight{.isPatched = true},
                   {{"a wider corner", Chamfer(3, {{59, 39, 10}}), Weight{.corner = 3, .isPatched = true}}});
}

// A plate with cut corners, of which both ends are bevelled.
struct Slab {
  double height;
  // Each entry serves twice, as a point of the side and as the direction outwards. The first four
  // are 30 and 20 from the axis, the other four cut the corners.
  Places sides = {{30, 0, 0},  {0, 20, 0},   {-30, 0, 0},   {0, -20, 0},
                  {22, 22, 0}, {-22, 22, 0}, {-22, -22, 0}, {22, -22, 0}};

  Slab Without(int side) const {
    Slab rest = *this;
    // Works on a copy. The index follows the order of the list above: 4 is the corner at (22, 22)
    // and 0 the end at x = 30.
    rest.sides.erase(rest.sides.begin() + side);
    return rest;
  }
  operator Workpiece() const {
    Workpiece slab = Block({-50, -50, 0}, {50, 50, height});
    for (const Vec3& side : sides) {
      Trim(slab, side, side);
      // The side is made a unit vector so that both bevels lean by 45 degrees. They begin 2 from
      // the lower and the upper face.
      Trim(slab, side + Vec3{0, 0, 2}, kernel::Unit(side) - Vec3{0, 0, 1});
      Trim(slab, side + Vec3{0, 0, height - 2}, kernel::Unit(side) + Vec3{0, 0, 1});
    }
    return slab;
  }
};
TEST(EverydayParts, Slab) {
  // At 5 the upright part of each side is only 1 high, between the bevels at 2 and 3.
  for (const double height : {20, 5}) {
    const Slab slab{height};
    // Only the upright face is named, but Without drops its bevels too, so they must go along.
    // Without the end at 30 the corners beside it meet at x = 44.
    ExpectAsMadeAnew(slab, {{"a sharp corner", Delete({{27, 17, height / 2}}), slab.Without(4)},
                            {"a pointed end", Delete({{30, 0, height / 2}}), slab.Without(0)}});
  }
}

// Bevelled above, and below at one end, which stays when it gets sharp above.
TEST(EverydayParts, BarBetweenBevels) {
  const auto make = [](bool isEndBevelled) {
    Workpiece bar = Block({0, 0, 0}, {60, 40, 20});
    // The bevels along both sides stay in the expected part. With the one between them gone, they
    // must run on to the sharp end.
    for (const double side : {-1, 1}) Trim(bar, {30, 20 + 20 * side, 19}, {0, side, 1});
    if (isEndBevelled) Trim(bar, {0, 20, 19}, {-1, 0, 1});
    Trim(bar, {0, 20, 1}, {-1, 0, -1});
    return bar;
  };
  ExpectAsMadeAnew(make(true), {{"sharp above", Delete({{0.5, 20, 19.5}}), make(false)}});
}

// All bevels go, and what is flush with them takes no side's place.
TEST(EverydayParts, BaseWithFlushParts) {
  // The four upper bevels at their middles. Here the corners are neither cut nor round, so there
  // is no fifth.
  const Places bevels = {{30, 0.5, 19.5}, {59.5, 20, 19.5}, {30, 39.5, 19.5}, {0.5, 20, 19.5}};
  // Each part ends in an edge of the bevel at x = 0 without crossing it: gusset and lug reach up
  // to 19, where it begins, and the pad starts at x = 1, where it ends.
  const struct {
    const char* name;
    Workpiece part;
  } flush[] = {{"a gusset", Bar({{-15, 0}, {0, 0}, {0, 19}}, 5, 10)},
               {"a lug", Block({-9, 5, 8}, {0, 10, 19})},
               {"a pad", Block({1, 5, 20}, {11, 10, 26})}};
  for (const auto& [name, part] : flush) {
    SCOPED_TRACE(name);
    // The part is added to the base with and without bevels in the same place, so it keeps its
    // size when the bevels go.
    const auto make = [&part](double bevel) {
      return Workpiece(Jaw{.bevel = bevel}).Add(part).Drill({{40, 20, 0}}, 20, 4);
    };
    ExpectAsMadeAnew(make(1), {{"sharp", Delete(bevels), make(0)}});
  }
}

// Bevelled, with leaning walls. It goes whole, though neither its top nor one of its walls is named.
TEST(EverydayParts, LeaningBoss) {
  Workpiece boss = Block({0, 0, 0}, {40, 40, 8});
  Places named;
  for (const Vec3& out : {Vec3{-1, 0, 0}, Vec3{1, 0, 0}, Vec3{0, -1, 0}, Vec3{0, 1, 0}}) {
    // Both are points in the planes of one side. The wall leans by 1 for each 4 of height, and the
    // bevel meets it at a height of about 7.3.
    const Vec3 wall = Vec3{20, 20, 4} + 18 * out, bevel = Vec3{20, 20, 7.5} + 17 * out;
    Trim(boss, wall, 4 * out + Vec3{0, 0, 1});
    Trim(boss, bevel, out + Vec3{0, 0, 1});
    named.insert(named.end(), {bevel, wall});
  }
  // Bevel and wall are added in turn, so this drops the last wall, the one towards y. Seven faces
  // are named, and the top was never among them.
  named.pop_back();
  const Workpiece plate = Block({-20, -20, -10}, {60, 60, 0});
  ExpectAsMadeAnew(Workpiece(plate).Add(boss), {{"no boss", Delete(named), plate}});
}

// Round all about. When its top tips, the small arcs round the far corners come to lie elsewhere.
TEST(EverydayParts, RibOnABase) {
  const auto make = [](double angle) {
    Workpiece rib = RoundBlock({0, 0, -1}, {52, 12, 28}, 1);
    // At 0 there is nothing to take off, and Trim could not work with a direction along z.
    if (angle != 0) Trim(rib, {0, 6, 28}, {std::tan(angle), 0, 1});
    Places rim = Around({0, 0, 0}, {52, 12, 0}, 1, 28);
    // The rim falls with x, so the places on its edges are lowered by the same slope. At an angle
    // of 0.14 the far end is 52 * tan(0.14) = 7.3 lower.
    for (Vec3& each : rim) each.z -= each.x * std::tan(angle);
    Workpiece part = Block({-5, -5, -8}, {78, 17, 0});
    return part.Add(rib).Round(rim, 0.8).Round(Around({0, 0, 0}, {52, 12, 0}, 1, 0), 0.8);
  };
  std::vector<PartEdit> edits;
  for (const double angle : {0.05, 0.1, 0.14}) {
    // The axis is the upper edge at x = 0, and the angle is negative so that the top falls towards
    // x, as make has it.
    edits.push_back({"its top tips", Fold(-angle, {0, 0, 28}, {{26, 6, 28}}), make(angle)});
  }
  ExpectAsMadeAnew(make(0), edits);
}

// A step across a round or a cut corner is filled up again, also where it is deeper than the corner.
TEST(EverydayParts, CornerWithAStep) {
  const Workpiece round = RoundBlock({0, 0, 0}, {60, 40, 30}, 3),
                  cut = Bar({{0, 0}, {57, 0}, {60, 3}, {60, 40}, {0, 40}}, -30, 0)
                            .At(Transform::Rotation({}, {1, 0, 0}, -kPi / 2));
  // The corner measures 3. At 2 the step ends within it, at 3.5 it goes past it, so that the faces
  // beside the step differ.
  for (const auto& [plain, deep] : {std::pair{round, 2.0}, {round, 3.5}, {cut, 2.0}, {cut, 3.5}}) {
    SCOPED_TRACE(deep);
    const Workpiece stepped = Workpiece(plain).Cut(Block({50, -1, 20}, {61, deep, 31}));
    const Places floor = {{53, deep, 25}};
    // Fixes the long side, tells it and the floor of the step to be coplanar, and updates. As the
    // side is fixed, the floor must be the one that moves.
    const Edit relate = [&](EditedPart& edited) {
      const auto at = [&](const Vec3& place) {
        return edited.part.Call(slot::CreateReference, edited.FacesAt({place})[0], 0);
      };
      const int side = at({20, 0, 10});
      edited.part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{side});
      edited.part.Call(slot::CreateRelation, RelationTypeCoPlanar, Array<int>{side, at(floor[0])});
      return edited.Told(edited.part.Call(slot::Update));
    };
    // The floor lies at y = deep and the side at 0, so a drag by -deep and an outward offset by
    // deep do the same.
    ExpectAsMadeAnew(stepped, {{"dragged", Drag({0, -deep, 0}, floor), plain},
                               {"offset", Offset(deep, floor), plain},
                               {"told to be coplanar", relate, plain}});
  }
}

// A countersunk hole in a shaft passes another one, into a pocket.
TEST(EverydayParts, ShaftWithCrossHoles) {
  const auto make = [](double height) {
    // The tool is turned about z and lies along the shaft. The quarter turn lays it across, and
    // the shift puts it at its height.
    const auto across = [](const Workpiece& tool, const Vec3& axis, double height) {
      return tool.At(Transform::Rotation({}, axis, kPi / 2).Then(Transform::Translation({0, 0, height})));
    };
    Workpiece shaft = Rod({}, {0, 0, 100}, 20);
    // A blind hole of radius 3 that begins 6 from the axis and opens from 18 on into a cone. The
    // other hole below has no cone and points another way.
    shaft.Cut(across(Turned({{3, 6}, {3, 18}, {8, 23}}), {0, 1, 0}, height));
    shaft.Cut(across(Turned({{3, 6}, {3, 30}}), {1, 0, 0}, 50));
    return shaft.Cut(Block({15, -3, 66}, {25, 3, 76}));
  };
  EditedPart edited(make(40), Transform());
  // Names the wall, the cone and the ground of the hole. On its way from 40 to 65 it passes the
  // other hole at 50 and comes into the pocket, which begins at 66.
  EXPECT_EQ(ResultTypeSuccess, Drag({0, 0, 25}, {{10, 3, 40}, {19, 4, 40}, {6, 0, 40}})(edited));
  EXPECT_NEAR(Volume(make(65).Make(edited.part)), Volume(edited.body), 1e-3);
}

// The hole opens both sides of the shoulder then.
TEST(EverydayParts, ShoulderMovedToACrossHole) {
  const auto make = [](double shoulder) {
    // The hole spans z from 23 to 27 and goes right through, so a shoulder that ends between these
    // heights is parted in two. At 24.7 it is short of the widest point, at 25.5 beyond it.
    return Turned({{15, 0}, {15, shoulder}, {14, shoulder}, {14, 50}}).Cut(Rod({-20, 0, 25}, {20, 0, 25}, 2));
  };
  ExpectAsMadeAnew(make(20), {{"nearly to its middle", Offset(4.7, {{0, 14.5, 20}}), make(24.7)},
                              {"past its middle", Offset(5.5, {{0, 14.5, 20}}), make(25.5)}});
}

// With two knuckles and countersunk holes.
struct HingeLeaf {
  // The gap lies evenly about y = 30 and parts the barrel in two knuckles.
  double length = 40, pin = 2, gap = 20, spacing = 20, end = 60;

  operator Workpiece() const {
    Workpiece leaf = Block({0, 0, 0}, {length, end, 3});
    leaf.Add(Rod({0, 0, 4}, {0, end, 4}, 4));
    // A leaf that ends at 20 has only its first knuckle, and no gap to cut.
    if (end > 30) leaf.Cut(Block({-5, 30 - gap / 2, -1}, {5, 30 + gap / 2, 9}));
    leaf.Cut(Rod({0, 0, 4}, {0, end, 4}, pin));
    const Workpiece sunk = Turned({{2.5, 0}, {2.5, 1}, {4.5, 3}});
    // The holes go on as long as they begin before the end, so a leaf of 20 has one of them. That
    // is why the row that cuts it off needs no number of holes.
    for (double y = 10; y < end; y += spacing) leaf.Cut(sunk.At(Transform::Translation({25, y, 0})));
    return leaf;
  }
};
TEST(EverydayParts, HingeLeaf) {
  std::vector<Places> holes;
  // Each hole is given by its narrow wall and its cone. At a height of 2 the cone has a radius of
  // 3.5, hence x = 28.5.
  for (const double y : {10, 30, 50}) holes.push_back({{27.5, y, 0.5}, {28.5, y, 2}});
  ExpectAsMadeAnew(HingeLeaf{},
                   {{"longer", Drag({15, 0, 0}, {{40, 30, 1}}), HingeLeaf{.length = 55}},
                    {"a wider pin", Offset(-0.5, {{0, 5, 6}, {0, 55, 6}}), HingeLeaf{.pin = 2.5}},
                    {"a wider gap", Offset(-2, {{-3, 20, 4}, {-3, 40, 4}}), HingeLeaf{.gap = 24}},
                    {"cut off level with its first knuckle", Offset(-40, {{32, 60, 1}}), HingeLeaf{.end = 20}},
                    {"its holes nearer to each other", Space(20, 17, holes, {25, 60, 1}), HingeLeaf{.spacing = 17}}});
}

// A panel on a bend about (0, y, 4). At 60 degrees its outer side begins level with the top of the base, by chance.
struct BentPanel {
  double angle;

  operator Workpiece() const {
    const Vec3 foot = Foot(0), top = Foot(2), end = On(0, 40), inner = On(2, 40);
    // The outline is drawn with sharp corners and the bend is made by rounding them: 2 inside and
    // 4 outside. Both have their axis at height 4, which keeps the sheet 2 thick round the bend.
    return Bar({{-60, 0}, {foot.x, 0}, {end.x, end.z}, {inner.x, inner.z}, {top.x, 2}, {-60, 2}}, 0, 40)
        .Round({top}, 2)
        .Round({foot}, 4);
  }
  // Where the sides would meet without the bend.
  Vec3 Foot(double depth) const { return {(4 - depth) * std::tan(angle / 2), 20, depth}; }
  Vec3 On(double depth, double length) const {
    // The length is counted from the end of the bend, so the stretch from the sharp corner to
    // there is added. At 60 degrees that is 4 * tan(30 degrees) = 2.3 outside and half as much
    // inside, which puts both ends square to the panel.
    const double way = length + (4 - depth) * std::tan(angle / 2);
    return Foot(depth) + way * Vec3{std::cos(angle), 0, std::sin(angle)};
  }
  Places Panel() const { return {On(0, 20), On(2, 20), On(1, 40)}; }
};
TEST(EverydayParts, BentPanel) {
  const BentPanel upright{kPi / 2}, leaning{kPi / 3}, low{kPi / 4};
  // The fold adds to the angle that is there: 60 + 30 degrees here and 45 + 45 in the next one.
  // The bend is not named and must grow with it.
  ExpectAsMadeAnew(leaning, {{"upright", Fold(kPi / 6, {0, 0, 4}, leaning.Panel()), upright}});
  ExpectAsMadeAnew(low, {{"upright", Fold(kPi / 4, {0, 0, 4}, low.Panel()), upright}});
}

// Bent of a sheet, with holes in its flanges and a slot in its base.
struct Channel {
  // The sheet is 2 thick. Here bend is the inner radius, and the outer one is larger by the
  // thickness, about the same axis.
  double right = 80, height = 40, length = 100, bend = 3, hole = 4, slot = 5;

  operator Workpiece() const {
    const double in = right - 2;
    return Bar({{0, 0}, {right, 0}, {right, height}, {in, height}, {in, 2}, {2, 2}, {2, height}, {0, height}}, 0,
               length)
        .Round({{2, 50, 2}, {in, 50, 2}}, bend)
        .Round({{0, 50, 0}, {right, 50, 0}}, bend + 2)
        .Cut(Rod({0, 20, 25}, {right, 20, 25}, hole))
        .Cut(Rod({0, 80, 25}, {right, 80, 25}, hole))
        .Cut(Oblong({40, 35, 0}, {40, 65, 0}, slot, 2));
  }
};
TEST(EverydayParts, Channel) {
  const Places holes = {{1, 20, 29}, {79, 20, 29}, {1, 80, 29}, {79, 80, 29}};
  // To make it wider, both sides of the right flange are dragged, which keeps the sheet at 2. The
  // holes through it must follow, while the slot in the base stays.
  ExpectAsMadeAnew(Channel{}, {{"higher", Drag({0, 0, 10}, {{1, 50, 40}, {79, 50, 40}}), Channel{.height = 50}},
                               {"longer", Drag({0, 20, 0}, {{40, 100, 1}}), Channel{.length = 120}},
                               {"wider", Drag({10, 0, 0}, {{80, 50, 30}, {78, 50, 30}}), Channel{.right = 90}},
                               {"wider holes", Offset(-1, holes), Channel{.hole = 5}},
                               {"a wider slot", Offset(-1, {{35, 50, 1}, {45, 50, 1}, {40, 30, 1}, {40, 70, 1}}),
                                Channel{.slot = 6}}});
}

}  // namespace
}  // namespace everyday
