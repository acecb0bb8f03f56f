// Drawings as a draughtsman knows them, each with its sizes and what he does to it. After an edit a drawing is the same
// as one that is drawn anew with the changed sizes; when that is done back, or undone, it is the one from before.

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numbers>
#include <string>
#include <vector>

#include "api/DrawnEdit.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Offset.h"
#include "host/slots/OwnedPoint.h"
#include "support/TestedAlgorithm.h"

using namespace QOR;

namespace drawn {  // drawings bear the same names as parts in other tests
namespace {

using kernel::Transform;
using Places = std::vector<Vec3>;

// A closed or open run of edges. A piece goes from where the one before it ended to its own end:
// straight without a centre, else as an arc about the centre. Arcs run counter-clockwise unless a
// -1 follows. The outline closes when the last piece ends at from.
struct Outline {
  Vec3 from;
  std::vector<Piece> pieces;
};
struct Hole {
  Vec3 centre;
  double radius;
};
// Holds the shape and also what is told about it. Draw uses the outlines and holes alone, while
// the relations, middles and settings come into play when an EditedDrawing is made from it.
struct Sketch {
  std::vector<Outline> outlines;
  std::vector<Hole> holes = {};
  // Relations name their edges by points on them, at the unedited sizes. Sketches that serve as
  // the expected result are just drawn, so it does no harm when these points no longer fit there.
  std::vector<Held> held = {};
  Places halved = {};  // edges whose middle the drawing shows
  bool isSmoothnessFound = false;
  bool keepsRadii = false;

  // Each call makes a new body with all outlines and holes in one wire. The tests rely on that to
  // get fresh copies to compare with.
  int Draw() const {
    NetBuilder builder(BX::BodyType::Wire);
    for (const Outline& outline : outlines) DrawPieces(builder, outline.from, outline.pieces);
    for (const Hole& hole : holes) DrawHole(builder, hole.centre, hole.radius);
    return builder.Commit();
  }
};

// Lying, with round ends about two points.
Outline Oblong(const Vec3& left, const Vec3& right, double radius) {
  // Starts below the left centre and goes counter-clockwise: lower side, right end, upper side,
  // left end. The tests find the joints at these points.
  const Vec3 up{0, radius, 0};
  return {left - up, {{right - up}, {right + up, right}, {left + up}, {left - up, left}}};
}
Outline Rectangle(const Vec3& low, const Vec3& high) {
  return {low, {{{high.x, low.y, 0}}, {high}, {{low.x, high.y, 0}}, {low}}};
}

// A drawing that lies at some place, with its relations on it. The edits are written for the
// drawing at home, and the place is applied here and in the edits, so that the same numbers serve
// for turned and scaled drawings.
struct EditedDrawing : DrawnEdit {
  EditedDrawing(const Sketch& sketch, const Transform& place)
      : DrawnEdit([&] { return sketch.Draw(); }, place), place(place) {
    // The algorithm, the smoothness and the lock on radii are set before the relations are made,
    // so that they hold for whatever is solved afterwards.
    if (!IsSecondAlgorithmTested()) part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
    if (sketch.isSmoothnessFound) LookFor(GeometricFindRelationshipTypeTangentAtEdge);
    part.Call(slot::SetLockCircleRadius, sketch.keepsRadii);
    for (const Held& held : sketch.held) Hold(held);
    for (const int edge : Refer(sketch.halved)) {
      // The points stay on the middles of their edges through later edits, so a drawing that shows
      // middles gives the solver something more to keep up.
      part.Call(slot::CreateCoincidentPoint, edge, CoincidentPointTypeMidPoint, nullptr);
    }
  }

  // Places are told as if the drawing lay at home.
  int Hold(Held held) {
    // The relation is passed by value, so its points can be moved to the place without changing
    // the sketch, which is used again for the next drawing.
    for (Vec3& each : held.places) each = place.Point(each);
    return Relate(held);
  }
  // Edges are found by position, which works as long as they are where the sketch has them. The
  // edits therefore call it before they change anything, and hold on to the references afterwards.
  std::vector<int> Refer(const Places& places) {
    std::vector<int> references;
    for (const Vec3& each : places) references.push_back(part.Call(slot::CreateReference, At(place.Point(each)), 0));
    return references;
  }

  const Transform place;
};

// Finds what it is about, and then does it, or does it back where the share is -1.
using Edit = std::function<std::function<UpdateStatus(double share)>(EditedDrawing&)>;

// Middle drags a point on the middle of an edge instead of the edge. An edge that is dragged
// itself does not go along its own direction, but its middle takes it there too.
enum class By { Itself, Middle };
Edit Drag(const Vec3& way, const Places& places, By by = By::Itself) {
  return [=](EditedDrawing& edited) {
    std::vector<int> references = edited.Refer(places);
    for (int& reference : references) {
      if (by == By::Itself) continue;
      // The edge's reference is replaced by that of the point on its middle. The point is made
      // once, before the mark is set, so that undoing the edit does not take it away.
      const int middle = edited.part.Call(slot::CreateCoincidentPoint, reference, CoincidentPointTypeMidPoint, nullptr);
      reference = edited.part.Call(slot::CoincidentPointGetPointReference, middle);
    }
    // The drawing is captured by reference, so the returned function must not outlive it. It may
    // be called several times, forth and back.
    return [=, &edited](double share) {
      // A way is turned and scaled with the drawing but not shifted, hence Vector and not Point.
      // In metres a way of 5 becomes 0.005.
      const Vec3 end = share * edited.place.Vector(way);
      for (const int reference : references) edited.part.Call(slot::AddSelectedReference, reference);
      UpdateStatus status = UpdateStatusFailed;
      if (StartLinearDrag(edited.part, end)) {
        // Both steps are measured from the start of the drag, so the second one ends at the full
        // way and not at one and a half. The status of the last step is the one that counts.
        for (const double part : {0.5, 1.0}) status = StepLinearDrag(edited.part, part * end);
      }
      edited.Finish();
      return status;
    };
  };
}
// About a place, counter-clockwise.
Edit Turn(double angle, const Vec3& about, const Vec3& edge) {
  // The same steps as a linear drag, with an axis through the place. The edge is looked up
  // beforehand, and a share of -1 turns it back by the same angle.
  return [=](EditedDrawing& edited) {
    return [=, &edited, reference = edited.Refer({edge}).front()](double share) {
      const Vec3 place = edited.place.Point(about);
      // The axis can stay along z, since the places used here turn the drawing about z or scale
      // it. For the same reason the angle needs no change.
      const double centre[] = {place.x, place.y, place.z}, up[] = {0, 0, 1};
      edited.part.Call(slot::AddSelectedReference, reference);
      edited.part.Call(slot::OperationSetDragRotate, centre, up);
      UpdateStatus status = UpdateStatusFailed;
      if (edited.part.Call(slot::OperationConfigure)) {
        edited.part.Call(slot::OperationStart);
        edited.part.Call(slot::OperationStepDragRotate, share * angle);
        status = edited.part.Call(slot::OperationUpdate);
      }
      edited.Finish();
      return status;
    };
  };
}
// The way is that of the first edge, at its middle.
Edit Offset(const Vec3& way, const Places& places) {
  return [=](EditedDrawing& edited) {
    return [=, &edited, references = edited.Refer(places)](double share) {
      Array<int> edges;
      // The operation takes edges and not references, so they are asked for anew at each call: the
      // edges may be others after an undo or an earlier edit.
      for (const int reference : references) edges.Add(edited.part.Call(slot::ReferenceGetEntity, reference));
      VOVERAD019::Vec start, middle, end;
      VOVERAD019::BXUtils().EdgeGetStartMidEndPoints(edges[0], start, middle, end);
      // The direction carries the sign of the share while the distance stays positive. A way of -2
      // along x in metres gives a distance of 0.002 to the left, and to the right when it is done
      // back.
      const Vec3 out = share * kernel::Unit(edited.place.Vector(way));
      const int options = edited.part.Call(slot::CreateOffsetFacesOptions);
      edited.part.Call(slot::OffsetFacesOptionsSetOffsetDirectionData, options,
                       Array<OffsetDirectionData>{{edges[0], {middle.x, middle.y, middle.z}, {out.x, out.y, out.z}}});
      return edited.part.Call(slot::OffsetFaces, edges, Array<double>{kernel::Length(edited.place.Vector(way))},
                              options);
    };
  };
}
// A value tells how far two things are apart, not which of them goes: others tell that.
Edit Drive(const Held& held, double value, const std::vector<Held>& others = {}) {
  // The size is made first, then what holds the other side. Which end moves depends on those
  // others, so an edit that cares about it has to give them.
  return [=](EditedDrawing& edited) {
    const int relation = edited.Hold(held);
    for (const Held& other : others) edited.Hold(other);
    // The value is read while the drawing is still unedited and kept for the way back. That way
    // back goes to this very value, not to one computed from the scale.
    return [=, &edited, before = edited.part.Call(slot::RelationGetValue, relation)](double share) {
      // Lengths grow with the drawing, angles do not. A radius of 8 is driven to 0.008 in metres,
      // an angle of 0.84 stays 0.84.
      const double scale = held.type == RelationTypeAngle ? 1 : edited.place.Scale();
      const UpdateStatus status = edited.Drive(relation, share > 0 ? scale * value : before);
      edited.Finish();
      return status;
    };
  };
}

// By one drag, all to the same value.
Edit DriveTogether(const std::vector<Held>& sizes, double value, const std::vector<Held>& others) {
  return [=](EditedDrawing& edited) {
    std::vector<int> relations;
    for (const Held& size : sizes) relations.push_back(edited.Hold(size));
    for (const Held& other : others) edited.Hold(other);
    // The first value stands for the others too, so the sizes that are driven together have to be
    // equal at the start.
    return [=, &edited, before = edited.part.Call(slot::RelationGetValue, relations.front())](double share) {
      // All relations are named before the operation is configured, and one update solves them
      // together. Driven one after the other, the drawing would pass through states with unequal
      // walls.
      for (const int relation : relations) edited.part.Call(slot::OperationSetDragRelationValue, relation);
      UpdateStatus status = UpdateStatusFailed;
      if (edited.part.Call(slot::OperationConfigure)) {
        edited.part.Call(slot::OperationStart);
        for (const int relation : relations) {
          edited.part.Call(slot::OperationStepDragRelationValue, relation,
                           share > 0 ? edited.place.Scale() * value : before);
        }
        status = edited.part.Call(slot::OperationUpdate);
      }
      edited.Finish();
      return status;
    };
  };
}

// All at once, each as many times as large.
Edit UpdateSizes(const std::vector<std::pair<Held, double>>& sizes) {
  // Gives factors instead of values, so that scaled drawings need no conversion and the way back
  // is a division. An angle of 0.7 times 1.2 is 0.84, and divided by 1.2 it is 0.7 again.
  return [=](EditedDrawing& edited) {
    std::vector<std::pair<int, double>> told;
    for (const auto& [held, times] : sizes) told.emplace_back(edited.Hold(held), times);
    return [=, &edited](double share) {
      for (const auto& [relation, times] : told) {
        const double value = edited.part.Call(slot::RelationGetValue, relation);
        // Setting the values does not move anything yet. The update afterwards solves for the new
        // sizes at once.
        edited.part.Call(slot::RelationSetValue, relation, share > 0 ? value * times : value / times);
      }
      return edited.part.Call(slot::Update);
    };
  };
}

Held Fix(const Vec3& place) { return {RelationTypeFixed, {place}}; }

// An edit and the sketch that has to come out of it. Of that sketch just the drawn shape counts,
// not its relations or settings.
struct DrawingEdit {
  const char* what;
  Edit edit;
  Sketch then;
};

// What the algorithms take along with what is dragged differs.
template <class T>
T EitherOf(const T& first, const T& second) {
  // The value itself is chosen, so both have to be built. The first is for the first algorithm,
  // the second for the second one.
  return IsSecondAlgorithmTested() ? second : first;
}

// All edges are where those of the other one are. Where a full circle begins does not matter.
void ExpectSameDrawing(int expected, int wire, const char* when) {
  using Ends = std::array<VOVERAD019::Vec, 3>;
  const auto listEdges = [](int body) {
    std::vector<Ends> edges;
    for (const int edge : VOVERAD019::QORBody::FromTag(body).GetOwnEdges()) {
      auto& [start, middle, end] = edges.emplace_back();
      VOVERAD019::BXUtils().EdgeGetStartMidEndPoints(edge, start, middle, end);
      // Start and end that coincide mark a full circle. Everything else is kept as three points on
      // the edge.
      if ((end - start).Length() > 1e-6) continue;
      // On a full circle the middle lies opposite the start, so halfway between them is the
      // centre. The circle is then told by its rightmost point and its centre, which do not depend
      // on where it begins.
      const VOVERAD019::Vec centre = (start + middle) * 0.5, right(centre.x + (start - centre).Length(), centre.y, 0);
      start = end = right, middle = centre;
    }
    return edges;
  };
  const auto edges = listEdges(wire), others = listEdges(expected);
  const auto isThere = [&](const Ends& other) {
    return std::ranges::any_of(edges, [&](const Ends& edge) {
      const auto areSame = [&](int i, int j) { return (edge[i] - other[j]).Length() < 1e-5; };
      // Edges may run either way, so the ends are compared in both orders. The middle has to fit
      // as well, since a line and an arc, or the two arcs of a circle, can share their ends.
      return areSame(1, 1) && ((areSame(0, 0) && areSame(2, 2)) || (areSame(0, 2) && areSame(2, 0)));
    });
  };
  // Equal numbers and a partner for each expected edge are asked for. The order of the edges does
  // not matter.
  EXPECT_TRUE(edges.size() == others.size() && std::ranges::all_of(others, isThere)) << when << "\n"
                                                                                     << Dump(wire) << "-- is not --\n"
                                                                                     << Dump(expected);
}

// Runs each edit at three places with a new drawing each time: edited, undone, then edited and
// done back. The edit's function is therefore called three times on one drawing, and has to work
// again after an undo.
void ExpectAsDrawnAnew(const Sketch& sketch, const std::vector<DrawingEdit>& edits) {
  const Transform turned = Transform::Rotation({}, {0, 0, 1}, 0.7).Then(Transform::Translation({310, -120, 0}));
  const Transform small = Transform::Scaling(1e-3, {});
  // At a thousandth of the size the sizes come close to tolerances, which shows where a solver
  // counts in fixed lengths.
  for (const auto& [where, place] : {std::pair("at home", Transform()), {"turned", turned}, {"in metres", small}}) {
    for (const DrawingEdit& each : edits) {
      SCOPED_TRACE(std::string(each.what) + ", " + where);
      EditedDrawing edited(sketch, place);
      const int before = sketch.Draw(), then = each.then.Draw();
      // Both bodies are drawn at home and brought to the place, so they pass through the same
      // transform as the edited wire.
      for (const int wire : {before, then}) MoveBody(wire, place);
      // The edit finds its edges and makes its relations here, before the mark. Rolling back then
      // undoes the change but keeps what the next call needs.
      const auto edit = each.edit(edited);
      const int mark = edited.part.Call(slot::CreateMark);
      EXPECT_EQ(UpdateStatusModelChanged, edit(1)) << edited.part.Result();
      ExpectSameDrawing(then, edited.wire, "edited");
      edited.part.Call(slot::RollToMark, mark);
      ExpectSameDrawing(before, edited.wire, "undone");
      // The relations now carry over from the undone edit, and doing it back has to end at the
      // first drawing without help from the undo.
      for (const double share : {1, -1}) EXPECT_EQ(UpdateStatusModelChanged, edit(share)) << edited.part.Result();
      ExpectSameDrawing(before, edited.wire, "done back");
    }
  }
}

// Its walls are parallel.
struct Gable {
  double left = 0, right = 60, floor = 0, leftEave = 40, rightEave = 40, ridge = 60, ridgeAt = 30, margin = 0;

  operator Sketch() const {
    // The roof falls 2 for every 3 across. Shifted outwards by a margin m, it rises by m * sqrt(1
    // + 4/9). The wall has gone out by m too, where the roof is 2/3 m lower. A margin of 2 gives
    // 2.404 at the ridge and 1.070 at the eaves. This slope holds for the default sizes.
    const double rise = margin * std::sqrt(1 + 4. / 9), eaves = rise - margin * 2 / 3;
    return {.outlines = {{{left - margin, floor - margin, 0},
                          {{{right + margin, floor - margin, 0}},
                           {{right + margin, rightEave + eaves, 0}},
                           {{ridgeAt, ridge + rise, 0}},
                           {{left - margin, leftEave + eaves, 0}},
                           {{left - margin, floor - margin, 0}}}}},
            .held = {{RelationTypeParallel, {{0, 20, 0}, {60, 20, 0}}}},
            .halved = {{30, 0, 0}}};
  }
};
TEST(EverydayDrawings, Gable) {
  const Places all = {{0, 20, 0}, {30, 0, 0}, {60, 20, 0}, {45, 50, 0}, {15, 50, 0}};
  // The first algorithm keeps the slope of 2/3 on both sides. With the ridge at (26, 63) the left
  // eave gets 63 - 26 * 2/3 = 137/3 and the right one 63 - 34 * 2/3 = 121/3. The second one leaves
  // the eaves where they are. A wall that goes 9 out cuts the extended roof 6 lower, at 34.
  ExpectAsDrawnAnew(Gable{}, {{"a higher ridge", Drag({0, 5, 0}, {{30, 60, 0}}),
                               EitherOf(Gable{.leftEave = 45, .rightEave = 45, .ridge = 65}, Gable{.ridge = 65})},
                              {"the ridge aside", Drag({-4, 3, 0}, {{30, 60, 0}}),
                               EitherOf(Gable{.leftEave = 137 / 3., .rightEave = 121 / 3., .ridge = 63, .ridgeAt = 26},
                                        Gable{.ridge = 63, .ridgeAt = 26})},
                              {"wider", Drag({-9, 0, 0}, {{0, 20, 0}}), Gable{.left = -9, .leftEave = 34}},
                              {"deeper", Drag({0, -7, 0}, {{30, 0, 0}}), Gable{.floor = -7}},
                              {"its floor shifted by the middle", Drag({3, -2, 0}, {{30, 0, 0}}, By::Middle),
                               Gable{.left = 3, .right = 63, .floor = -2, .leftEave = 42, .rightEave = 38}},
                              {"larger all round", Offset({-2, 0, 0}, all), Gable{.margin = 2}}});
  // Both sides of its roof lie in line. The first algorithm shifts one of them instead.
  if (!IsSecondAlgorithmTested()) return;
  // From (0, 80) over (30, 60) to (60, 40) the roof falls evenly, so its two edges must stay two
  // although they have one direction.
  ExpectAsDrawnAnew(Gable{}, {{"a lean-to", Drag({0, 40, 0}, {{0, 40, 0}}), Gable{.leftEave = 80}}});
}

// Three edges meet at two of its corners. Corners that are dragged take no others along, but where the first algorithm
// keeps all directions. A side leaves the frame square.
struct BracedFrame {
  double aside = 0, high = 40, lowerAside = 0, wide = 60;

  operator Sketch() const {
    // The corner called high hides the member of the same name, which is why the height is read
    // through this.
    const Vec3 low{lowerAside, 0, 0}, right{lowerAside + wide, 0, 0}, high{aside + wide, this->high, 0};
    // After the four sides the run goes on along the diagonal. The corners low and high thus have
    // three edges each.
    return {.outlines = {{low, {{right}, {high}, {{aside, this->high, 0}}, {low}, {high}}}}};
  }
};
TEST(EverydayDrawings, BracedFrame) {
  const Places upper = {{0, 40, 0}, {60, 40, 0}};
  const bool isSecond = IsSecondAlgorithmTested();
  // Where directions are kept, the lower corners have to follow the upper ones aside by 5. The
  // side that is dragged slantwise comes in by 4 with both algorithms, but just the second one
  // takes the height up to 43 as well.
  ExpectAsDrawnAnew(
      BracedFrame{},
      {{"its upper corners up", Drag({0, 5, 0}, upper), BracedFrame{.high = 45}},
       {"aside", Drag({5, 0, 0}, upper), BracedFrame{.aside = 5, .lowerAside = isSecond ? 0. : 5.}},
       {"a side slantwise", Drag({-4, 3, 0}, {{60, 20, 0}}), BracedFrame{.high = isSecond ? 43. : 40., .wide = 56}}});
}

// It gets thin towards its tip.
struct DoorWedge {
  double length = 100, height = 12, margin = 0;

  operator Sketch() const {
    // The slope is the line x / length + y / height = 1. Shifted out by the margin, its right side
    // grows by the margin times the length of the vector (1 / length, 1 / height). The corners
    // follow from putting x or y at -margin.
    const double out = 1 + margin * std::hypot(1 / length, 1 / height);  // x / length + y / height, on the slope
    const Vec3 heel{-margin, -margin, 0};
    return {.outlines = {{heel,
                          {{{length * (out + margin / height), -margin, 0}},
                           {{-margin, height * (out + margin / length), 0}},
                           {heel}}}}};
  }
};
TEST(EverydayDrawings, DoorWedge) {
  const Places all = {{50, 0, 0}, {50, 6, 0}, {0, 6, 0}};
  // The height grows with the length: 14.4 / 120 is 12 / 100. The first algorithm keeps the
  // direction of the slope and so lifts the corner at the heel.
  const DoorWedge longer{.length = 120, .height = 14.4};  // as steep as before
  ExpectAsDrawnAnew(DoorWedge{},
                    {{"longer", Drag({20, 0, 0}, {{100, 0, 0}}), EitherOf(longer, DoorWedge{.length = 120})},
                     {"larger all round", Offset({0, -2, 0}, all), DoorWedge{.margin = 2}}});
}

// An end with a jaw, and a ring.
struct Spanner {
  // The head has one radius below the jaw and shaft and another above them. Both halves share the
  // centre at the origin, but they may be resized apart from each other.
  double head = 20, upper = 20, ring = 12, ringAt = 120, hole = 7, low = -6, high = 6, jaw = 4, lip = 8;

  operator Sketch() const {
    // Gives how far to the side a circle reaches at a height y. The joints lie there, so a changed
    // radius or height moves them along the other edge.
    const auto across = [](double radius, double y) { return std::sqrt(radius * radius - y * y); };
    const Vec3 middle{ringAt, 0, 0};
    // Starts where the shaft leaves the lower half of the head, goes round the ring, back along
    // the shaft, over the upper half into the jaw and out again to the lower half.
    return {.outlines = {{{across(head, low), low, 0},
                          {{{ringAt - across(ring, low), low, 0}},
                           {{ringAt - across(ring, high), high, 0}, middle},
                           {{across(upper, high), high, 0}},
                           {{-across(upper, lip), lip, 0}, Vec3{}},
                           {{jaw, lip, 0}},
                           {{jaw, -8, 0}},
                           {{-across(head, 8), -8, 0}},
                           {{across(head, low), low, 0}, Vec3{}}}}},
            .holes = {{middle, hole}}};
  }
};
TEST(EverydayDrawings, Spanner) {
  // The ring and its hole are dragged together to make it longer, as nothing ties the one to the
  // other. Enlarging the upper half to 23 must leave the lower one at 20.
  ExpectAsDrawnAnew(Spanner{},
                    {{"a larger ring", Offset({2, 0, 0}, {{132, 0, 0}}), Spanner{.ring = 14}},
                     {"a wider hole", Drive({RelationTypeRadius, {{113, 0, 0}}}, 8), Spanner{.hole = 8}},
                     {"a larger half of its head", Drive({RelationTypeRadius, {{0, 20, 0}}}, 23), Spanner{.upper = 23}},
                     {"a deeper jaw", Drag({3, 0, 0}, {{4, 0, 0}}), Spanner{.jaw = 7}},
                     {"a wider jaw", Drag({0, 1, 0}, {{0, 8, 0}}), Spanner{.lip = 9}},
                     {"a thicker shaft", Offset({0, 1, 0}, {{60, 6, 0}, {60, -6, 0}}), Spanner{.low = -7, .high = 7}},
                     {"longer", Drag({10, 0, 0}, {{132, 0, 0}, {113, 0, 0}}), Spanner{.ringAt = 130}}});
}

// The slot keeps its length, lies level, and has a distance from the left side.
struct SlottedPlate {
  double left = 0, right = 120, slot = 30, height = 20, radius = 8;

  operator Sketch() const {
    // The 40 between the centres are written into the sketch, because the relation of that length
    // has to keep them in each of the edits.
    const Vec3 from{slot, height, 0}, to{slot + 40, height, 0};
    return {.outlines = {Rectangle({left, 0, 0}, {right, 60, 0}), Oblong(from, to, radius)},
            .held = {{RelationTypeDistance, {{78, 20, 0}, {22, 20, 0}}, true},
                     {RelationTypeParallel, {{50, 12, 0}, {60, 0, 0}}},
                     {RelationTypeDistance, {{22, 20, 0}, {0, 30, 0}}, true}},
            .isSmoothnessFound = true,
            .keepsRadii = true};
  }
};
TEST(EverydayDrawings, SlottedPlate) {
  const Places slot = {{50, 12, 0}, {78, 20, 0}, {50, 28, 0}, {22, 20, 0}};
  // The true at the end has the distance count from the centre of a round edge instead of its
  // nearest point. The point (22, 20) lies on the left end, whose centre is 20 above the bottom,
  // and the edit drives that to 25.
  const Held height{RelationTypeDistance, {{22, 20, 0}, {60, 0, 0}}, true};
  // Pulling at a joint by (3, 2) moves the whole slot, since its radius and length are kept. The
  // left side follows by 3 because of its distance, while the right one stays at 120.
  ExpectAsDrawnAnew(SlottedPlate{},
                    {{"the slot pulled at a joint", Drag({3, 2, 0}, {{70, 12, 0}}),
                      SlottedPlate{.left = 3, .slot = 33, .height = 22}},
                     {"longer", Drag({10, 0, 0}, {{120, 30, 0}}), SlottedPlate{.right = 130}},
                     {"a wider slot", Offset({0, -1, 0}, slot), SlottedPlate{.radius = 9}},
                     {"the slot higher up", Drive(height, 25, {Fix({60, 0, 0})}), SlottedPlate{.height = 25}}});
}

// Its slot lies level with its bottom.
struct CutPlate {
  double floor = 0;

  operator Sketch() const {
    // The cut lies on the line x + y = 5. When the bottom rises, their common corner slides along
    // this line: at 3 it is (2, 3), and at 8 it is (-3, 8), beyond the upper end of the cut at (0,
    // 5).
    const Vec3 cut{5 - floor, floor, 0};
    return {.outlines = {{cut, {{{120, floor, 0}}, {{120, 60, 0}}, {{0, 60, 0}}, {{0, 5, 0}}, {cut}}},
                         Oblong({40, 30, 0}, {70, 30, 0}, 8)},
            .held = {{RelationTypeParallel, {{55, 22, 0}, {60, 0, 0}}}}};
  }
};
TEST(EverydayDrawings, CutPlate) {
  // The cut stays where it is, also when the bottom has gone past it. The outline crosses itself then.
  ExpectAsDrawnAnew(CutPlate{}, {{"less high", Drag({0, 3, 0}, {{60, 0, 0}}), CutPlate{.floor = 3}},
                                 {"its corner pulled up", Drag({0, 3, 0}, {{120, 0, 0}}), CutPlate{.floor = 3}},
                                 {"past the cut", Drag({0, 8, 0}, {{120, 0, 0}}), CutPlate{.floor = 8}}});
}

// A line parts it, from one round corner to the next one. These change as without it.
struct PartedPlate {
  double left = 0, right = 60, height = 40, radius = 8;  // of its lower left corner

  operator Sketch() const {
    // The parting line runs from the lower end of one round corner to the upper end of another, so
    // three edges meet at each of these joints. When the lower corner gets rounder, the line's
    // foot goes along to the new joint.
    const Vec3 low{left + radius, 0, 0}, high{left + 8, height, 0};
    return {.outlines = {{low,
                          {{{right - 8, 0, 0}},
                           {{right, 8, 0}, {{right - 8, 8, 0}}},
                           {{right, height - 8, 0}},
                           {{right - 8, height, 0}, {{right - 8, height - 8, 0}}},
                           {high},
                           {{left, height - 8, 0}, {{left + 8, height - 8, 0}}},
                           {{left, radius, 0}},
                           {low, {{left + radius, radius, 0}}}}},
                         {low, {{high}}}}};
  }
};
TEST(EverydayDrawings, PartedPlate) {
  // The middle of the lower left arc, seen from the corner in which the sides would meet: 8 less
  // its share of the radius at 45 degrees, about 2.34 both ways.
  const double off = 8 - 8 * std::sqrt(0.5);
  ExpectAsDrawnAnew(PartedPlate{},
                    {{"a rounder corner", Drive({RelationTypeRadius, {{off, off, 0}}}, 10), PartedPlate{.radius = 10}},
                     {"a joint dragged", Drag({3, 0, 0}, {{8, 0, 0}}), PartedPlate{.left = 3}},
                     {"the other joint dragged", Drag({3, 0, 0}, {{0, 8, 0}}), PartedPlate{.left = 3}},
                     {"higher", Drag({0, 5, 0}, {{30, 40, 0}}), PartedPlate{.height = 45}},
                     {"wider", Offset({-5, 0, 0}, {{0, 20, 0}}), PartedPlate{.left = -5}}});
}

struct Slot {
  double low = -8, high = 8, right = 40;
  bool isSmoothnessFound = false;

  operator Sketch() const {
    // The radius follows from the two sides, so both ends shrink when one side comes nearer. With
    // low at 4 and high at 8 the radius is 2.
    const double middle = (low + high) / 2;
    return {.outlines = {Oblong({0, middle, 0}, {right, middle, 0}, high - middle)},
            .isSmoothnessFound = isSmoothnessFound};
  }
};
TEST(EverydayDrawings, Slot) {
  const Edit pull = Drag({3, 12, 0}, {{40, -8, 0}});
  // The joint is pulled by (3, 12), and the slot goes up as a whole: -8 and 8 become 4 and 20, and
  // the right end moves from 40 to 43.
  const Slot higher{.low = 4, .high = 20, .right = 43};
  ExpectAsDrawnAnew(
      Slot{}, {{"narrower", Drag({3, 12, 0}, {{20, -8, 0}}), Slot{.low = 4}}, {"pulled at a joint", pull, higher}});
  // The second algorithm makes it narrower where it has found the joints.
  ExpectAsDrawnAnew(Slot{.isSmoothnessFound = true},
                    {{"pulled at a joint", pull, EitherOf(higher, Slot{.low = 4, .right = 43})}});
}

// A line runs across where its right end begins.
struct RibbedSlot {
  double height = 0, radius = 6.687, right = 44.16;  // rounding makes the right end more than a half circle

  operator Sketch() const {
    const Vec3 to{right, height, 0}, up{0, radius, 0};
    // The rib ends at both joints of the right end, so that three edges meet there. It has to stay
    // on the joints while the slot moves.
    return {.outlines = {Oblong({0, height, 0}, to, radius), {to - up, {{to + up}}}},
            .isSmoothnessFound = true,
            .keepsRadii = true};
  }
};
TEST(EverydayDrawings, RibbedSlot) {
  // The radii are kept, so the slot cannot get narrower. Both sides, the ends and the rib go up by
  // 2.
  ExpectAsDrawnAnew(RibbedSlot{},
                    {{"one side further in", Offset({0, 2, 0}, {{22, -6.687, 0}}), RibbedSlot{.height = 2}}});
}

// Nothing tells its ends to go on smoothly from its sides.
struct LooseSlot {
  // The height of the round ends' centres is a value of its own. For the expected drawings it has
  // to be given as half of low and high, else the ends would not meet the sides smoothly.
  double left = 22, low = 40, high = 54, middle = 47;  // of its round ends

  operator Sketch() const {
    // The centres stay 34 apart in each of the expected drawings, as the first relation demands.
    const double right = left + 34;
    const Vec3 from{left, low, 0}, first{left, middle, 0}, second{right, middle, 0};
    return {.outlines = {Rectangle({}, {120, 80, 0}),
                         {from, {{{right, low, 0}}, {{right, high, 0}, second}, {{left, high, 0}}, {from, first}}}},
            .held = {{RelationTypeDistance, {{15, 47, 0}, {63, 47, 0}}, true},
                     {RelationTypeEqualRadius, {{15, 47, 0}, {63, 47, 0}}},
                     {RelationTypeParallel, {{39, 40, 0}, {60, 0, 0}}}}};
  }
};
TEST(EverydayDrawings, LooseSlot) {
  ExpectAsDrawnAnew(
      LooseSlot{},
      {{"hardly a slit", Drag({0, 12, 0}, {{39, 40, 0}}), LooseSlot{.low = 52, .middle = 53}},
       {"a joint pulled up", Drag({0, 5, 0}, {{56, 54, 0}}), LooseSlot{.low = 45, .high = 59, .middle = 52}},
       {"a joint pulled aside", Drag({-4, 3, 0}, {{56, 40, 0}}),
        LooseSlot{.left = 18, .low = 43, .high = 57, .middle = 50}}});
  // A side that would pass the other one takes all along.
  for (const double way : {15, 17, 22}) {
    // The sides are 14 apart. A way of 15 or more would turn the slot inside out, so it is
    // expected to move as a whole by the full way.
    EditedDrawing edited(LooseSlot{}, {});
    EXPECT_EQ(UpdateStatusModelChanged, Drag({0, way, 0}, {{39, 40, 0}})(edited)(1)) << way;
    const LooseSlot whole{.low = 40 + way, .high = 54 + way, .middle = 47 + way};
    ExpectSameDrawing(Sketch(whole).Draw(), edited.wire, "moved");
  }
  // As long as its centres are held apart no side gets longer: it would not run on into the ends any more.
  EditedDrawing edited(LooseSlot{}, {});
  // The side is 34 long, as far as the centres are apart. A length of 36 cannot be had with that
  // distance, and the solver has to report that nothing changed instead of bending the ends.
  EXPECT_EQ(UpdateStatusSolvedWithoutChange, Drive({RelationTypeLength, {{39, 40, 0}}}, 36)(edited)(1));
  ExpectSameDrawing(Sketch(LooseSlot{}).Draw(), edited.wire, "refused");
}

// The halves of its lower side are parallel.
struct NotchedPlate {
  double height = 0;  // of the middle of the notch

  operator Sketch() const {
    // The notch has a radius of 10. With its centre h above the lower side, it cuts that side
    // sqrt(100 - h * h) to the left and right: 10 at first, and about 9.89 for a height of 1.5.
    const double half = std::sqrt(100 - height * height);
    return {.outlines = {{{},
                          {{{35 - half, 0, 0}},
                           {{35 + half, 0, 0}, {{35, height, 0}}, -1},
                           {{70, 0, 0}},
                           {{70, 40, 0}},
                           {{0, 40, 0}},
                           {{}}}}},
            .held = {{RelationTypeParallel, {{12, 0, 0}, {57, 0, 0}}}}};
  }
};
TEST(EverydayDrawings, NotchedPlate) {
  ExpectAsDrawnAnew(NotchedPlate{}, {{"a deeper notch", Drag({0, 1.5, 0}, {{35, 10, 0}}), NotchedPlate{1.5}}});
}

// Its sides are as far apart all along, also in the bend.
struct AngleBracket {
  double thickness = 10, bend = 12;

  operator Sketch() const {
    // Both arcs of the bend share this centre. The outer radius is the bend and the inner one the
    // bend less the thickness, 12 and 2 at first.
    const Vec3 middle{bend, bend, 0};
    return {.outlines = {{{bend, 0, 0},
                          {{{60, 0, 0}},
                           {{60, thickness, 0}},
                           {{bend, thickness, 0}},
                           {{thickness, bend, 0}, middle, -1},
                           {{thickness, 60, 0}},
                           {{0, 60, 0}},
                           {{0, bend, 0}},
                           {{bend, 0, 0}, middle}}}},
            .held = {{RelationTypeConcentric,
                      {{12 - 2 * std::sqrt(0.5), 12 - 2 * std::sqrt(0.5), 0},
                       {12 - 12 * std::sqrt(0.5), 12 - 12 * std::sqrt(0.5), 0}}},
                     {RelationTypeParallel, {{36, 10, 0}, {36, 0, 0}}},
                     {RelationTypeParallel, {{10, 36, 0}, {0, 36, 0}}},
                     Fix({36, 0, 0}),
                     Fix({0, 36, 0})},
            .isSmoothnessFound = true,
            .keepsRadii = true};
  }
};
TEST(EverydayDrawings, AngleBracket) {
  // The middle of the inner arc, which lies at 45 degrees from the centre (12, 12) at a radius of
  // 2.
  const Vec3 inBend{12 - 2 * std::sqrt(0.5), 12 - 2 * std::sqrt(0.5), 0};
  // Thinner sheet makes the inner radius 3 and leaves the outer one at 12. Driving the inner
  // radius to 5 leaves the thickness at 10, so the outer radius and with it the centre get to 15.
  ExpectAsDrawnAnew(AngleBracket{},
                    {{"of thinner sheet", Drive({RelationTypeLength, {{60, 5, 0}}}, 9), AngleBracket{9}},
                     {"a rounder bend", Drive({RelationTypeRadius, {inBend}}, 5), AngleBracket{.bend = 15}}});
  // Thicker than its outer radius, it would have no bend: its end does not lean instead.
  EditedDrawing edited(AngleBracket{}, {});
  // At 13 the inner radius would be 12 - 13, which is below zero. The solver has to give up, and
  // the drawing has to stay.
  EXPECT_EQ(UpdateStatusNotSolved, Drive({RelationTypeLength, {{60, 5, 0}}}, 13)(edited)(1));
  ExpectSameDrawing(Sketch(AngleBracket{}).Draw(), edited.wire, "refused");
}

// Its corners are as round as each other, about the holes for its bolts.
struct Cover {
  double pitch = 80;

  operator Sketch() const {
    // Points at 45 degrees on the round corners: in is their distance from the left and lower
    // sides, out the same seen from the right. The relations on the corners are told by these
    // points.
    const double right = 10 + pitch, in = 10 - 10 * std::sqrt(0.5), out = right + 10 - in;
    return {.outlines = {{{10, 0, 0},
                          {{{right, 0, 0}},
                           {{right + 10, 10, 0}, Vec3{right, 10, 0}},
                           {{right + 10, 50, 0}},
                           {{right, 60, 0}, Vec3{right, 50, 0}},
                           {{10, 60, 0}},
                           {{0, 50, 0}, Vec3{10, 50, 0}},
                           {{0, 10, 0}},
                           {{10, 0, 0}, Vec3{10, 10, 0}}}}},
            .holes = {{{10, 10, 0}, 4}, {{right, 10, 0}, 4}},
            .held = {{RelationTypeConcentric, {{in, in, 0}, {6, 10, 0}}},
                     {RelationTypeConcentric, {{out, in, 0}, {right - 4, 10, 0}}},
                     {RelationTypeEqualRadius, {{in, in, 0}, {out, in, 0}}},
                     {RelationTypeEqualRadius, {{in, in, 0}, {out, 60 - in, 0}}},
                     {RelationTypeEqualRadius, {{in, in, 0}, {in, 60 - in, 0}}},
                     {RelationTypeParallel, {{right + 10, 30, 0}, {0, 30, 0}}},
                     Fix({50, 0, 0}),
                     Fix({0, 30, 0})},
            .isSmoothnessFound = true,
            .keepsRadii = true};
  }
};
TEST(EverydayDrawings, Cover) {
  // Leftmost points of the two bores, 10 - 4 and 90 - 4. The distance counts from centre to centre
  // and is 80.
  const Held pitch{RelationTypeDistance, {{6, 10, 0}, {86, 10, 0}}, true};
  // The right corners are concentric with or as round as the others, so the right side has to go
  // out by 8 together with the right bolt hole.
  ExpectAsDrawnAnew(Cover{}, {{"bolts farther apart", Drive(pitch, 88), Cover{88}}});
}

// A link from one height to another one: how steep it is tells how long. All is measured to its bores.
struct Strut {
  double angle = 0.7, radius = 5;

  operator Sketch() const {
    const Vec3 along{std::cos(angle), std::sin(angle), 0}, aside = radius * Vec3{-along.y, along.x, 0}, low{20, 15, 0};
    // The upper eye stays 30 above the lower one, so the length follows from the angle as 30 /
    // sin(angle). It is about 46.6 at 0.7 and 38.3 at 0.9.
    const Vec3 high = low + 30 / along.y * along, bore{-2, 0, 0};
    return {.outlines = {{{}, {{{90, 0, 0}}}},
                         {{}, {{{0, 60, 0}}}},
                         {low - aside, {{high - aside}, {high + aside, high}, {low + aside}, {low - aside, low}}}},
            .holes = {{low, 2}, {high, 2}},
            .held = {Fix({45, 0, 0}),
                     Fix({0, 30, 0}),
                     {RelationTypeConcentric, {low - radius * along, low + bore}},
                     {RelationTypeConcentric, {high + radius * along, high + bore}},
                     {RelationTypeEqualRadius, {low - radius * along, high + radius * along}},
                     {RelationTypeDistance, {low + bore, {0, 30, 0}}, true},
                     {RelationTypeDistance, {low + bore, {45, 0, 0}}, true},
                     {RelationTypeDistance, {high + bore, {45, 0, 0}}, true}},
            .isSmoothnessFound = true,
            .keepsRadii = true};
  }
};
TEST(EverydayDrawings, Strut) {
  const Vec3 along{std::cos(0.7), std::sin(0.7), 0}, low{20, 15, 0}, end = low - 5 * along;
  // A point on the lower flank, halfway up. The flank lies 5 to the right of the line between the
  // eyes.
  const Vec3 side = low + 15 / along.y * along + 5 * Vec3{along.y, -along.x, 0};
  const std::pair<Held, double> steeper{{RelationTypeAngle, {side, {45, 0, 0}}}, 1.2},
      stouter{{RelationTypeRadius, {end}}, 1.1};
  // The upper eye has to slide level while the link turns, and its bore along with it. In the last
  // edit angle and radius change in one update: 0.7 * 1.2 = 0.84 and 5 * 1.1 = 5.5.
  ExpectAsDrawnAnew(Strut{}, {{"steeper", Turn(0.2, low, side), Strut{0.9}},
                              {"by its angle", Drive(steeper.first, 0.84), Strut{0.84}},
                              {"steeper and stouter", UpdateSizes({steeper, stouter}), Strut{0.84, 5.5}}});
}

// A link whose eyes lie at two heights.
struct Rocker {
  double angle = 0.7;

  operator Sketch() const {
    const Vec3 along{std::cos(angle), std::sin(angle), 0}, aside = 5 * Vec3{-along.y, along.x, 0};
    // The eyes lie 20 above and 20 below the origin at whatever angle, which keeps their distances
    // from the ground at 60 and 20. As the link turns, its length has to adapt.
    const Vec3 high = 20 / along.y * along, low = -1 * high, ground{0, -40, 0};
    return {.outlines = {{{-50, -40, 0}, {{{50, -40, 0}}}},
                         {low - aside, {{high - aside}, {high + aside, high}, {low + aside}, {low - aside, low}}}},
            .held = {Fix(ground),
                     {RelationTypeDistance, {low - 5 * along, ground}, true},
                     {RelationTypeDistance, {high + 5 * along, ground}, true}},
            .isSmoothnessFound = true,
            .keepsRadii = true};
  }
};
TEST(EverydayDrawings, Rocker) {
  const Vec3 side = 5 * Vec3{std::sin(0.7), -std::cos(0.7), 0};
  ExpectAsDrawnAnew(Rocker{}, {{"about its middle", Turn(0.2, {}, side), Rocker{0.9}}});
}

// A link that hangs on a pin, with a hole beside it that is measured from its eyes.
struct Pendulum {
  double angle = 0.7;

  operator Sketch() const {
    const Vec3 along{std::cos(angle), std::sin(angle), 0}, aside{-along.y, along.x, 0}, end = 40 * along;
    // The hole lies 10 along the link and 20 to its left. Its two distances to the eyes stay the
    // same at each angle, so it has to swing along with the link.
    const Vec3 hole = 10 * along + 20 * aside, bore{-3, 0, 0};
    return {.outlines = {{-5 * aside, {{end - 5 * aside}, {end + 5 * aside, end}, {5 * aside}, {-5 * aside, {{}}}}}},
            .holes = {{{}, 3}, {hole, 3}},
            .held = {Fix(bore),
                     {RelationTypeConcentric, {bore, -5 * along}},
                     {RelationTypeDistance, {hole + bore, -5 * along}, true},
                     {RelationTypeDistance, {hole + bore, 45 * along}, true}},
            .isSmoothnessFound = true,
            .keepsRadii = true};
  }
};
TEST(EverydayDrawings, Pendulum) {
  // The middle of the flank on the right of the link: 20 along it and 5 aside.
  const Vec3 side = 20 * Vec3{std::cos(0.7), std::sin(0.7), 0} + 5 * Vec3{std::sin(0.7), -std::cos(0.7), 0};
  for (const double height : {0, 30}) {  // the axis is the same
    ExpectAsDrawnAnew(Pendulum{}, {{"swung", Turn(0.2, {0, 0, height}, side), Pendulum{0.9}}});
  }
}

// A slot or link about the middle between its ends.
struct LeaningLink {
  double left = 6, right = 6, angle = 0;
  bool isSmoothnessFound = false, keepsRadii = false;
  std::vector<Held> held = {};

  operator Sketch() const {
    const Vec3 along{std::cos(angle), std::sin(angle), 0}, aside{-along.y, along.x, 0};
    // The sides touch two circles whose centres are 40 apart. The difference of the radii over
    // that distance is the sine of how much they taper: 3 / 40 for 9 and 6, and 0 for equal ends.
    const double sine = (left - right) / 40, cosine = std::sqrt(1 - sine * sine);
    // The vectors up and down point from a centre to where the upper and lower side touch its
    // circle. They are images of each other in the line between the centres.
    const Vec3 ends[] = {-20 * along, 20 * along}, up = sine * along + cosine * aside, down = up - 2 * cosine * aside;
    return {.outlines = {{ends[0] + left * down,
                          {{ends[1] + right * down},
                           {ends[1] + right * up, ends[1]},
                           {ends[0] + left * up},
                           {ends[0] + left * down, ends[0]}}}},
            .held = held,
            .isSmoothnessFound = isSmoothnessFound,
            .keepsRadii = keepsRadii};
  }
};
TEST(EverydayDrawings, LeaningLink) {
  const Held radius{RelationTypeRadius, {{26, 0, 0}}};
  // Four ways of telling the same kind of link: nothing at all, smooth joints with kept radii, one
  // radius as a size, and ends of unlike radius. All of them have to turn without changing shape.
  const LeaningLink links[] = {{}, {.isSmoothnessFound = true, .keepsRadii = true}, {.held = {radius}}, {.left = 9}};
  for (const LeaningLink& link : links) {
    std::vector<DrawingEdit> edits;
    for (const double angle : {0.3, 2.6, -std::numbers::pi}) {
      LeaningLink then = link;
      then.angle = angle;
      // The lower side passes the middle at the mean of both radii, measured square to it.
      // Straight down that is the mean divided by the cosine of the taper: 6 for equal ends, about
      // 7.52 for 9 and 6.
      const double taper = std::asin((link.left - link.right) / 40), middle = (link.left + link.right) / 2;
      edits.push_back({"turned by a side", Turn(angle, {}, {0, -middle / std::cos(taper), 0}), then});
    }
    ExpectAsDrawnAnew(link, edits);
  }
}
// It tapers where the other side is held.
TEST(EverydayDrawings, HeldSideOfALink) {
  // The upper side is fixed, so the link cannot turn as a whole when its lower side does. The edge
  // at (0, 6) still has to be there afterwards.
  const LeaningLink slot{.held = {Fix({0, 6, 0})}};
  EditedDrawing edited(slot, {});
  EXPECT_EQ(UpdateStatusModelChanged, Turn(0.1, {}, {0, -6, 0})(edited)(1));
  EXPECT_NE(0, edited.At({0, 6, 0}));
}

// Its round top gets no wider, so that both walls go along with either.
struct Arch {
  double left = 0;

  operator Sketch() const {
    const Vec3 start{left, 0, 0}, across{60, 0, 0}, up{0, 40, 0};
    // The top is a half circle over both walls, with a radius of 30 that is kept. The walls must
    // stay 60 apart, so pulling one takes the other and the top along.
    return {.outlines = {{start,
                          {{start + across}, {start + across + up}, {start + up, start + across / 2 + up}, {start}}}},
            .keepsRadii = true};
  }
};
TEST(EverydayDrawings, Arch) {
  // A wall that is dragged itself goes aside by 5 and ignores the 3 along its own direction.
  const Vec3 way{5, 3, 0}, wall{60, 20, 0};
  ExpectAsDrawnAnew(Arch{}, {{"a wall", Drag(way, {wall}), Arch{5}},
                             {"a wall, by its middle", Drag({5, 0, 0}, {wall}, By::Middle), Arch{5}}});
}

// Its ends are as round as each other, and nobody tells how round: that stays.
TEST(EverydayDrawings, AlikeEndsOfASlot) {
  const Vec3 left{-26, 0, 0}, right{26, 0, 0};
  // The ends are tied to each other by equal radii and a distance, but no relation gives a radius
  // as a number. Just the lock on radii keeps them from growing when a side is pulled.
  EditedDrawing edited(
      LeaningLink{.isSmoothnessFound = true,
                  .keepsRadii = true,
                  .held = {{RelationTypeDistance, {left, right}, true}, {RelationTypeEqualRadius, {left, right}}}},
      {});
  const int end = edited.At(right);
  // The upper side is pulled outwards by 5. The slot may move, but the end found before the drag
  // has to come out with its radius of 6.
  EXPECT_EQ(UpdateStatusModelChanged, Drag({0, 5, 0}, {{20, 6, 0}})(edited)(1));
  EXPECT_NEAR(6, VOVERAD019::BXUtils().EntityGetRadius(end), 1e-6);
}

// It keeps its shape when the angle to a line that stays is driven.
TEST(EverydayDrawings, AngleOfALink) {
  Sketch drawing = LeaningLink{.left = 9};
  drawing.outlines.push_back({{-30, -30, 0}, {{{30, -30, 0}}}});
  // The relations of the link are replaced: the added line is fixed, and the angle to it is the
  // one thing that is driven.
  drawing.held = {Fix({0, -30, 0})};
  EditedDrawing edited(drawing, {});
  const auto listLengths = [&edited] {
    std::vector<double> lengths;
    for (const int edge : VOVERAD019::QORBody::FromTag(edited.wire).GetOwnEdges()) {
      VOVERAD019::BXUtils().EdgeGetLength(edge, lengths.emplace_back());
    }
    return lengths;
  };
  const std::vector<double> before = listLengths();
  // The second point lies on the lower side straight below the middle of the link, found in the
  // same way as in the test of leaning links: 7.5 over the cosine of the taper.
  const Held angle{RelationTypeAngle, {{0, -30, 0}, {0, -7.5 / std::cos(std::asin(3. / 40)), 0}}};
  EXPECT_EQ(UpdateStatusModelChanged, Drive(angle, 0.6)(edited)(1));
  const std::vector<double> now = listLengths();
  ASSERT_EQ(before.size(), now.size());
  // Lengths are compared edge by edge in the order of the body. When they all stay, the link has
  // just turned.
  for (std::size_t i = 0; i < now.size(); ++i) EXPECT_NEAR(before[i], now[i], 1e-6);
}

// Its bottom stays.
struct RoundedPlate {
  double radius = 5, right = 60;

  operator Sketch() const {
    // The arc touches the bottom and the right side, so its centre is one radius away from both.
    // Pulling the upper joint by 3 makes the radius 8, with the lower joint moving left to 52.
    const Vec3 centre{right - radius, radius, 0};
    return {
        .outlines = {{{},
                      {{{right - radius, 0, 0}}, {{right, radius, 0}, centre}, {{right, 40, 0}}, {{0, 40, 0}}, {{}}}}},
        .held = {Fix({25, 0, 0})}};
  }
};
TEST(EverydayDrawings, RoundedPlate) {
  ExpectAsDrawnAnew(RoundedPlate{},
                    {{"a joint pulled up", Drag({0, 3, 0}, {{60, 5, 0}}), RoundedPlate{.radius = 8}},
                     {"and in", Drag({-4, 3, 0}, {{60, 5, 0}}), RoundedPlate{.radius = 8, .right = 56}}});
}

// One corner is cut off, or its walls are thin. No side takes the bevel or a wall away by coming just as far.
TEST(EverydayDrawings, BevelledPlate) {
  // The bevel goes up by 10 between the bottom and the right side. If the bottom came up by just
  // that, the bevel would have no length left.
  const Outline bevelled{{}, {{{80, 0, 0}}, {{90, 10, 0}}, {{90, 50, 0}}, {{0, 50, 0}}, {{}}}};
  // A wall 5 thick. Dragging its outer side in by 5 would lay it on the inner one.
  const Outline channel{
      {}, {{{60, 0, 0}}, {{60, 40, 0}}, {{55, 40, 0}}, {{55, 5, 0}}, {{5, 5, 0}}, {{5, 40, 0}}, {{0, 40, 0}}, {{}}}};
  const struct {
    const char* what;
    Outline outline;
    Vec3 side, way;
  } cases[] = {{"bevel", bevelled, {40, 0, 0}, {0, 10, 0}}, {"wall", channel, {60, 20, 0}, {-5, 0, 0}}};
  for (const auto& c : cases) {
    const Sketch sketch{.outlines = {c.outline}};
    EditedDrawing edited(sketch, {});
    // The way ends exactly where an edge or a wall would vanish. Such a drag has to leave
    // everything as it is, not a smaller drawing.
    EXPECT_EQ(UpdateStatusSolvedWithoutChange, Drag(c.way, {c.side})(edited)(1)) << c.what;
    ExpectSameDrawing(sketch.Draw(), edited.wire, c.what);
  }
}

// Three lobes with hollows between them, which get farther away the larger they are.
struct Knob {
  double hollows = 16;

  operator Sketch() const {
    // The angle counts in sixths of a turn: the lobes stand at even numbers and the hollows at odd
    // ones.
    const auto at = [](double far, int sixth) {
      return far * Vec3{std::cos(sixth * std::numbers::pi / 3), std::sin(sixth * std::numbers::pi / 3), 0};
    };
    // Lobe and hollow centres are 8 + hollows apart, with 60 degrees between them as seen from the
    // middle. The cosine rule with 25 for the lobe gives this root. For a radius of 16 the hollows
    // lie about 22.86 out.
    const double far = 12.5 + std::sqrt(std::pow(8 + hollows, 2) - 468.75);
    // Arcs that touch do so on the line between their centres, here 8 from the lobe's centre.
    const auto joint = [&](int lobe, int hollow) {
      return at(25, lobe) + 8 * kernel::Unit(at(far, hollow) - at(25, lobe));
    };
    Sketch sketch{.outlines = {{joint(0, -1), {}}}};
    for (const int lobe : {0, 2, 4}) {
      sketch.outlines[0].pieces.push_back({joint(lobe, lobe + 1), at(25, lobe)});
      // The hollow is run through clockwise, against the lobes, so that it bends inwards.
      sketch.outlines[0].pieces.push_back({joint(lobe + 2, lobe + 1), at(far, lobe + 1), -1});
      sketch.held.push_back(Fix(at(33, lobe)));
      // The hollows at 3 and 5 are tied to the one at 1. The edit drives that one alone, and the
      // others have to follow.
      if (lobe) sketch.held.push_back({RelationTypeEqualRadius, {at(far - hollows, 1), at(far - hollows, lobe + 1)}});
    }
    return sketch;
  }
};
TEST(EverydayDrawings, Knob) {
  // The point of the first hollow that lies nearest to the middle: the distance of its centre less
  // its radius of 16, about 6.86 at 60 degrees.
  const double place = std::sqrt(std::pow(24, 2) - 468.75) - 3.5;
  const Held hollow{RelationTypeRadius, {{place / 2, place * std::sqrt(0.75), 0}}};
  ExpectAsDrawnAnew(Knob{}, {{"larger hollows", UpdateSizes({{hollow, 18. / 16}}), Knob{18}}});
}

// Its corners are as round as each other, and its walls as thick there.
struct Frame {
  double wall = 5, angle = 0;

  operator Sketch() const {
    const Transform turn = Transform::Rotation({12, 0, 0}, {0, 0, 1}, angle);
    // Gives the outline that lies inside the outer one by the given amount. The corner centres
    // stay at 12 from the outer sides, so the radius there is 12 less that amount, and both
    // outlines stay concentric.
    const auto ring = [&](double in) {
      const double right = 100 - in, top = 60 - in;
      Outline outline{{12, in, 0},
                      {{{88, in, 0}},
                       {{right, 12, 0}, Vec3{88, 12, 0}},
                       {{right, 48, 0}},
                       {{88, top, 0}, Vec3{88, 48, 0}},
                       {{12, top, 0}},
                       {{in, 48, 0}, Vec3{12, 48, 0}},
                       {{in, 12, 0}},
                       {{12, in, 0}, Vec3{12, 12, 0}}}};
      outline.from = turn.Point(outline.from);
      for (Piece& piece : outline.pieces) {
        piece.to = turn.Point(piece.to);
        if (piece.centre) piece.centre = turn.Point(*piece.centre);
      }
      return outline;
    };
    std::vector<Held> held = {{RelationTypePerpendicular, {{50, 0, 0}, {0, 30, 0}}},
                              {RelationTypeDistance, {{50, 0, 0}, {50, 60, 0}}},
                              {RelationTypeDistance, {{0, 30, 0}, {100, 30, 0}}}};
    // Points at 45 degrees on the round corners, for the radii 12 and 7. They fit the default wall
    // of 5, which is what the relations are made for.
    const double out = 12 * std::sqrt(0.5), in = 7 * std::sqrt(0.5);
    for (const Vec3& way : Places{{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}}) {
      const Vec3 centre{50 + 38 * way.x, 30 + 18 * way.y, 0};
      held.push_back({RelationTypeConcentric, {centre + out * way, centre + in * way}});
      // The sum is below -1 just for the lower left corner. Its radius is told as a size, and the
      // other three are set equal to it, so that no corner is told twice.
      held.push_back(way.x + way.y < -1 ? Held{RelationTypeRadius, {centre + out * way}}
                                        : Held{RelationTypeEqualRadius, {{12 - out, 12 - out, 0}, centre + out * way}});
    }
    for (const Vec3& side : Places{{95, 30, 0}, {5, 30, 0}}) held.push_back({RelationTypeParallel, {side, {0, 30, 0}}});
    held.push_back({RelationTypeParallel, {{50, 55, 0}, {50, 60, 0}}});
    return {.outlines = {ring(0), ring(wall)}, .held = held, .isSmoothnessFound = true, .keepsRadii = true};
  }
};
TEST(EverydayDrawings, Frame) {
  const Held wall{RelationTypeDistance, {{50, 5, 0}, {50, 0, 0}}};
  const std::vector<Held> walls = {wall,
                                   {RelationTypeDistance, {{95, 30, 0}, {100, 30, 0}}},
                                   {RelationTypeDistance, {{50, 55, 0}, {50, 60, 0}}},
                                   {RelationTypeDistance, {{5, 30, 0}, {0, 30, 0}}}};
  const std::vector<Held> fixed = {Fix({50, 0, 0}), Fix({0, 30, 0})};
  // With two sides fixed, a single wall of 6 still changes all four, as the concentric corners
  // carry the inner outline along. Driving the four together has to end at the same frame.
  ExpectAsDrawnAnew(Frame{}, {{"turned about a joint", Turn(0.3, {12, 0, 0}, {50, 0, 0}), Frame{.angle = 0.3}},
                              {"a thicker wall", Drive(wall, 6, fixed), Frame{6}},
                              {"all walls thicker", DriveTogether(walls, 6, fixed), Frame{6}}});
  // The two sides are held from the beginning here and not by the edit, since a drag brings no
  // relations of its own.
  Sketch held = Frame{};
  held.held.insert(held.held.end(), fixed.begin(), fixed.end());
  ExpectAsDrawnAnew(held, {{"a wall dragged in", Drag({0, 1, 0}, {{50, 5, 0}}), Frame{6}}});
}

// A strip bent once. Nothing tells how thick it is, so that it stays so.
struct BentStrip {
  double low = 0;

  operator Sketch() const {
    const double half = std::sqrt(0.5);
    const Vec3 centre{50, low + 10, 0}, toBend{half, -half, 0};
    // The bend has a radius of 10 outside and 6 inside, which fits the 4 of the strip. The one
    // relation ties these two arcs to the same centre.
    const Vec3 outer = centre + 10 * toBend, inner = centre + 6 * toBend;
    return {.outlines = {{{0, low, 0},
                          {{{50, low, 0}},
                           {{60, low + 10, 0}, centre},
                           {{60, 50, 0}},
                           {{56, 50, 0}},
                           {{56, low + 10, 0}},
                           {{50, low + 4, 0}, centre, -1},
                           {{0, low + 4, 0}},
                           {{0, low, 0}}}}},
            .held = {{RelationTypeConcentric, {outer, inner}}}};
  }
};
TEST(EverydayDrawings, BentStrip) {
  // Only the lower side is dragged. The upper side of that leg, 4 above it, and the centre of the
  // bend have to go down by 2 as well, or the strip would change its thickness.
  ExpectAsDrawnAnew(BentStrip{}, {{"a longer leg", Drag({0, -2, 0}, {{25, 0, 0}}), BentStrip{-2}}});
}

// Of three lengths.
struct Truss {
  double angle = 0;

  operator Sketch() const {
    // The turn goes about a point that is no corner, so the triangle shifts as well as turns.
    const Transform turn = Transform::Rotation({10, 5, 0}, {0, 0, 1}, angle);
    return {.outlines = {{turn.Point({}), {{turn.Point({60, 0, 0})}, {turn.Point({0, 40, 0})}, {turn.Point({})}}}},
            .held = {{RelationTypeLength, {{30, 0, 0}}},
                     {RelationTypeLength, {{30, 20, 0}}},
                     {RelationTypeLength, {{0, 20, 0}}}}};
  }
};
TEST(EverydayDrawings, Truss) {
  std::vector<DrawingEdit> edits;
  // With three lengths told the triangle is rigid. The angles reach up to half a turn, where a
  // solver that starts from the old directions could end with a mirrored or folded one.
  for (const double angle : {0.35, -2.0, std::numbers::pi}) {
    edits.push_back({"turned", Turn(angle, {10, 5, 0}, {30, 20, 0}), Truss{angle}});
  }
  ExpectAsDrawnAnew(Truss{}, edits);
}

// All its sizes are told, each from the side before it or as lengths, and where its corner lies.
struct Step {
  bool areLengthsTold = false;
  double angle = 0;

  operator Sketch() const {
    const Transform turn = Transform::Rotation({}, {0, 0, 1}, angle);
    std::vector<Piece> pieces;
    for (const Vec3& corner : Places{{60, 0, 0}, {60, 30, 0}, {30, 30, 0}, {30, 20, 0}, {0, 20, 0}, {}}) {
      pieces.push_back({turn.Point(corner)});
    }
    // A point in the middle of each side, in the order of the pieces. Sides two apart are
    // parallel, which the relations below build on.
    const Places sides = {{30, 0, 0}, {60, 15, 0}, {45, 30, 0}, {30, 25, 0}, {15, 20, 0}, {0, 10, 0}};
    std::vector<Held> held = {Fix({}), {RelationTypePerpendicular, {sides[0], sides[1]}}};
    for (std::size_t i = 2; i < sides.size(); ++i) {
      // A side is placed from the one two before it, either by a distance or by being parallel. In
      // the second way the lengths of the first four sides are told, and the last two follow since
      // the outline closes.
      held.push_back({areLengthsTold ? RelationTypeParallel : RelationTypeDistance, {sides[i], sides[i - 2]}});
      if (areLengthsTold) held.push_back({RelationTypeLength, {sides[i - 2]}});
    }
    return {.outlines = {{{}, pieces}}, .held = held};
  }
};
TEST(EverydayDrawings, Step) {
  for (const bool areLengthsTold : {false, true}) {
    std::vector<DrawingEdit> edits;
    // The corner is fixed but no direction is, so the step can turn about it. A dragged side in
    // the middle has to carry the whole chain along, up to half a turn.
    for (const double angle : {0.35, -1.2, 3.0, std::numbers::pi}) {
      edits.push_back({"turned", Turn(angle, {}, {45, 30, 0}), Step{areLengthsTold, angle}});
    }
    ExpectAsDrawnAnew(Step{areLengthsTold}, edits);
  }
}

// Its sides are images of each other in a line, and its ends keep their radius.
struct GuidedSlot {
  double height = 0;

  operator Sketch() const {
    // The third point of the symmetry lies on the line, clear of the slot. The line runs through
    // both centres and has to move up with them.
    return {.outlines = {Oblong({0, height, 0}, {40, height, 0}, 6), {{-30, height, 0}, {{{70, height, 0}}}}},
            .held = {{RelationTypeSymmetric, {{20, -6, 0}, {20, 6, 0}, {60, 0, 0}}}},
            .isSmoothnessFound = true,
            .keepsRadii = true};
  }
};
TEST(EverydayDrawings, GuidedSlot) {
  // One side is dragged, and the radius of 6 is kept. Its image and the line between them
  // therefore have to go up by the same 3.
  ExpectAsDrawnAnew(GuidedSlot{}, {{"elsewhere", Drag({0, 3, 0}, {{20, -6, 0}}), GuidedSlot{3}}});

  // With one radius told neither side shrinks when one of them turns.
  Sketch loose = GuidedSlot{};
  loose.keepsRadii = false;
  loose.held.push_back({RelationTypeRadius, {{46, 0, 0}}});
  // A small turn to either side, about the left end of the lower side. The upper side mirrors it,
  // so the slot tapers, and both sides have to remain about 40 long.
  for (const double angle : {-0.09, 0.09}) {
    EditedDrawing edited(loose, {});
    const std::vector<int> sides = edited.Refer({{20, -6, 0}, {20, 6, 0}});
    ASSERT_EQ(UpdateStatusModelChanged, Turn(angle, {0, -6, 0}, {20, -6, 0})(edited)(1)) << angle;
    for (const int side : sides) {
      VOVERAD019::Vec start, middle, end;
      const int edge = edited.part.Call(slot::ReferenceGetEntity, side);
      VOVERAD019::BXUtils().EdgeGetStartMidEndPoints(edge, start, middle, end);
      EXPECT_NEAR(40, (end - start).Length(), 1) << Dump(edited.wire);
    }
  }
}

// Its walls are images of each other in a line.
struct Duct {
  double half = 20;

  operator Sketch() const {
    // The line down the middle sticks out at both ends, so that it can be found at (0, 30) without
    // touching a wall.
    return {.outlines = {Rectangle({-half, 0, 0}, {half, 40, 0}), {{0, -10, 0}, {{{0, 70, 0}}}}},
            .held = {{RelationTypeSymmetric, {{-20, 20, 0}, {20, 20, 0}, {0, 30, 0}}}}};
  }
};
TEST(EverydayDrawings, Duct) {
  // The line stays and one wall goes 3 out. Its image does the same on the other side, so the half
  // width is 23 on both.
  std::vector<DrawingEdit> edits = {{"wider", Drag({3, 0, 0}, {{20, 20, 0}}), Duct{23}}};
  // The second algorithm has the wall lean.
  if (!IsSecondAlgorithmTested()) edits.push_back({"by a corner", Drag({3, 0, 0}, {{20, 40, 0}}), Duct{23}});
  ExpectAsDrawnAnew(Duct{}, edits);

  EditedDrawing edited(Duct{}, {});
  const std::vector<int> walls = edited.Refer({{-20, 20, 0}, {20, 20, 0}});
  // The line of symmetry itself is turned about a point on it. The walls have to keep being images
  // of each other and so lean with it.
  ASSERT_EQ(UpdateStatusModelChanged, Turn(0.25, {0, 30, 0}, {0, 30, 0})(edited)(1)) << edited.part.Result();
  for (const int wall : walls) {
    VOVERAD019::Vec start, middle, end;
    const int edge = edited.part.Call(slot::ReferenceGetEntity, wall);
    VOVERAD019::BXUtils().EdgeGetStartMidEndPoints(edge, start, middle, end);
    // An upright edge that has turned by 0.25 goes sideways by -tan(0.25) for each unit up. The
    // quotient does not depend on which end comes first.
    EXPECT_NEAR(-std::tan(0.25), (end.x - start.x) / (end.y - start.y), 1e-6) << Dump(edited.wire);
  }
}

// Its walls are images of each other in a line down its middle, and its flanks may be.
struct Funnel {
  bool areFlanksImages = false;
  double middle = 0, wall = 8;

  operator Sketch() const {
    const auto at = [&](double x, double y) { return Vec3{middle + x, y, 0}; };
    // The flank rises 35 while it goes out 22. A wall that moves out meets it higher up: at 10 the
    // neck is at 25 + 2 * 35 / 22, about 28.18.
    const double neck = 25 + (wall - 8) * 35 / 22;
    const Vec3 axis{0, 30, 0};
    const Held walls{RelationTypeSymmetric, {{-8, 12, 0}, {8, 12, 0}, axis}},
        flanks{RelationTypeSymmetric, {{-19, 42.5, 0}, {19, 42.5, 0}, axis}};
    return {.outlines =
                {{at(-30, 60),
                  {{at(-wall, neck)}, {at(-wall, 0)}, {at(wall, 0)}, {at(wall, neck)}, {at(30, 60)}, {at(-30, 60)}}},
                 {at(0, -10), {{at(0, 70)}}}},
            .held = areFlanksImages ? std::vector{walls, flanks} : std::vector{walls}};
  }
};
TEST(EverydayDrawings, Funnel) {
  // With walls and flanks both tied to the line, dragging the line takes the whole funnel along.
  // Without the flanks, a wall that is dragged slides its joint along a flank that stays.
  ExpectAsDrawnAnew(Funnel{true}, {{"elsewhere", Drag({3, 0, 0}, {{0, 30, 0}}), Funnel{.middle = 3}}});
  ExpectAsDrawnAnew(Funnel{}, {{"wider", Drag({2, 0, 0}, {{8, 12, 0}}), Funnel{.wall = 10}}});
}

struct ArchedWindow {
  double left = 0, right = 60, sill = 0, spring = 70;
  bool isSmoothnessFound = false, keepsRadii = false;

  operator Sketch() const {
    // The arch is a half circle over the full width, so its radius is half the width and changes
    // with either wall.
    const Vec3 middle{(left + right) / 2, spring, 0};
    return {.outlines = {{{left, sill, 0},
                          {{{right, sill, 0}}, {{right, spring, 0}}, {{left, spring, 0}, middle}, {{left, sill, 0}}}}},
            .isSmoothnessFound = isSmoothnessFound,
            .keepsRadii = keepsRadii};
  }
};
TEST(EverydayDrawings, ArchedWindow) {
  const Places all = {{30, 0, 0}, {60, 35, 0}, {30, 100, 0}, {0, 35, 0}};
  for (const bool isSmoothnessFound : {false, true}) {
    // At a right wall of 54 the radius drops to 27. To make a wall 72 long the first algorithm
    // moves both its ends by 1, the second one just the upper end. A radius of 32 moves both walls
    // out by 2.
    ExpectAsDrawnAnew(
        ArchedWindow{.isSmoothnessFound = isSmoothnessFound},
        {{"narrower", Drag({-6, 4, 0}, {{60, 35, 0}}), ArchedWindow{.right = 54}},  // along itself a side does not go
         {"a slit", Drag({-50, 0, 0}, {{60, 35, 0}}), ArchedWindow{.right = 10}},
         {"taller", Drag({0, 10, 0}, {{30, 100, 0}}), ArchedWindow{.spring = 80}},
         {"a lower sill", Drag({0, -8, 0}, {{30, 0, 0}}), ArchedWindow{.sill = -8}},
         {"a higher wall", Drive({RelationTypeLength, {{60, 35, 0}}}, 72),
          EitherOf(ArchedWindow{.sill = -1, .spring = 71}, ArchedWindow{.spring = 72})},
         {"a wider arch", Drive({RelationTypeRadius, {{30, 100, 0}}}, 32), ArchedWindow{.left = -2, .right = 62}},
         {"larger all round", Offset({0, -2, 0}, all), ArchedWindow{.left = -2, .right = 62, .sill = -2}}});
  }
  // With its radii kept the arch behaves otherwise: the first algorithm now lowers the sill by the
  // full 2 and leaves the arch in place.
  ExpectAsDrawnAnew(ArchedWindow{.isSmoothnessFound = true, .keepsRadii = true},
                    {{"a higher wall", Drive({RelationTypeLength, {{60, 35, 0}}}, 72),
                      EitherOf(ArchedWindow{.sill = -2}, ArchedWindow{.spring = 72})}});
}

struct KeyedShaft {
  double radius = 15, left = -4, right = 4, floor = 10;

  operator Sketch() const {
    // The point on the upper half of the shaft at a given x. The key's walls end there, so they
    // get longer or shorter with the radius.
    const auto rim = [this](double x) { return Vec3{x, std::sqrt(radius * radius - x * x), 0}; };
    // The arc goes from the left edge of the key counter-clockwise round the bottom to its right
    // edge, which is the long way round.
    return {.outlines = {{rim(left), {{rim(right), Vec3{}}, {{right, floor, 0}}, {{left, floor, 0}}, {rim(left)}}}}};
  }
};
TEST(EverydayDrawings, KeyedShaft) {
  const Places all = {{0, -15, 0}, {4, 12, 0}, {0, 10, 0}, {-4, 12, 0}};
  // When all is offset outwards, the material grows into the key: its walls come in from 4 to 2 on
  // each side and its floor rises from 10 to 12, while the shaft gets to 17.
  ExpectAsDrawnAnew(
      KeyedShaft{},
      {{"thicker", Offset({0, -2, 0}, {{0, -15, 0}}), KeyedShaft{.radius = 17}},
       {"as thick as is told", Drive({RelationTypeRadius, {{0, -15, 0}}}, 16), KeyedShaft{.radius = 16}},
       {"larger all round", Offset({0, -2, 0}, all), KeyedShaft{.radius = 17, .left = -2, .right = 2, .floor = 12}},
       {"a deeper key", Drag({0, -2, 0}, {{0, 10, 0}}), KeyedShaft{.floor = 8}},
       {"a wider key", Offset({1, 0, 0}, {{4, 12, 0}, {-4, 12, 0}}), KeyedShaft{.left = -5, .right = 5}}});
}

// Goes round a pipe, with fillets towards its feet.
struct PipeClip {
  double end = 45, foot = 4, bore = 16, band = 20, fillet = 5;

  operator Sketch() const {
    // A fillet touches the foot from above and the band from outside. Its centre is thus foot +
    // fillet high and band + fillet away from the middle: 9 and 25 give about 23.32 to the side.
    const double x = std::sqrt((band + fillet) * (band + fillet) - (foot + fillet) * (foot + fillet));
    const Vec3 right{x, foot + fillet, 0}, left{-x, foot + fillet, 0};
    // The band and a fillet touch on the line between their centres, at the band's radius.
    const auto joint = [this](const Vec3& middle) { return band / (band + fillet) * middle; };
    return {.outlines = {{{bore, 0, 0},
                          {{{end, 0, 0}},
                           {{end, foot, 0}},
                           {{x, foot, 0}},
                           {joint(right), right, -1},
                           {joint(left), Vec3{}},
                           {{-x, foot, 0}, left, -1},
                           {{-45, foot, 0}},
                           {{-45, 0, 0}},
                           {{-bore, 0, 0}},
                           {{bore, 0, 0}, Vec3{}, -1}}}},
            .isSmoothnessFound = true,
            .keepsRadii = true};
  }
};
TEST(EverydayDrawings, PipeClip) {
  // A thicker band or thicker feet move the centres of the fillets and all the joints on them,
  // while the fillets keep their radius of 5. The bore touches neither and changes alone.
  ExpectAsDrawnAnew(PipeClip{}, {{"a longer foot", Drag({5, 0, 0}, {{45, 2, 0}}), PipeClip{.end = 50}},
                                 {"a wider bore", Offset({0, 1, 0}, {{0, 16, 0}}), PipeClip{.bore = 17}},
                                 {"a thicker band", Offset({0, 1, 0}, {{0, 20, 0}}), PipeClip{.band = 21}},
                                 {"thicker feet", Offset({0, 1, 0}, {{40, 4, 0}, {-40, 4, 0}}), PipeClip{.foot = 5}}});
}

struct DiscWithFlat {
  double radius = 50, flat = -40, bore = 10, lean = 0;

  operator Sketch() const {
    // Where the flat meets the rim on the left: (-30, -40) at first. The leaning flat is turned
    // about this point, so it serves as the start whatever the lean.
    const Vec3 left{-std::sqrt(radius * radius - flat * flat), flat, 0}, along{std::cos(lean), std::sin(lean), 0};
    // The other crossing with the rim. Taking the part along the flat away twice mirrors the left
    // point in the line through the middle that is square to the flat. Without a lean it gives
    // (30, -40).
    const Vec3 right = left - 2 * kernel::Dot(left, along) * along;
    return {.outlines = {{right, {{left, Vec3{}}, {right}}}}, .holes = {{{}, bore}}};
  }
};
TEST(EverydayDrawings, DiscWithFlat) {
  const Held distance{RelationTypeDistance, {{0, -40, 0}, {-10, 0, 0}}, true};
  // The bore and the rim are fixed for the driven distance, so that the flat alone moves, to 36
  // from the middle. In the other edits the bore stays as it is unless it is the thing that is
  // offset.
  ExpectAsDrawnAnew(
      DiscWithFlat{},
      {{"larger", Offset({0, 2, 0}, {{0, 50, 0}}), DiscWithFlat{.radius = 52}},
       {"larger all round", Offset({0, 2, 0}, {{0, 50, 0}, {0, -40, 0}}), DiscWithFlat{.radius = 52, .flat = -42}},
       {"a smaller flat", Drag({0, -3, 0}, {{0, -40, 0}}), DiscWithFlat{.flat = -43}},
       {"a leaning flat", Turn(-0.45, {-30, -40, 0}, {0, -40, 0}), DiscWithFlat{.lean = -0.45}},
       {"the flat nearer to the bore", Drive(distance, 36, {Fix({-10, 0, 0}), Fix({0, 50, 0})}),
        DiscWithFlat{.flat = -36}},
       {"a wider bore", Offset({-1, 0, 0}, {{-10, 0, 0}}), DiscWithFlat{.bore = 11}}});
}

// Straight flanks between a round base and a round nose.
struct Cam {
  double base = 30, nose = 10, lift = 50, bore = 8;
  Vec3 middle = {};  // of its base

  operator Sketch() const {
    // The flanks touch both circles. Their slope follows from the difference of the radii over the
    // lift: 20 / 50 = 0.4 at first.
    const double sine = (base - nose) / lift, cosine = std::sqrt(1 - sine * sine);
    // From either centre these point to where the flanks touch. The same direction serves for base
    // and nose, as a common tangent is square to both radii.
    const Vec3 right{cosine, sine, 0}, left{-cosine, sine, 0}, top = middle + Vec3{0, lift, 0};
    const Vec3 from = middle + base * right;
    return {
        .outlines = {{from, {{top + nose * right}, {top + nose * left, top}, {middle + base * left}, {from, middle}}}},
        .holes = {{{}, bore}},
        .isSmoothnessFound = true,
        .keepsRadii = true};
  }
};
TEST(EverydayDrawings, Cam) {
  const double cosine = std::sqrt(0.84);
  // One point on each edge: those on the flanks lie halfway between the joints, at 20 times the
  // cosine to the side and 25 + 20 * 0.4 = 33 up.
  const Places all = {{0, -30, 0}, {20 * cosine, 33, 0}, {0, 60, 0}, {-20 * cosine, 33, 0}};
  const Held lift{RelationTypeDistance, {{0, -30, 0}, {0, 60, 0}}, true};
  // For a rounder nose the lift has to be held too, else the nose could move instead of the flanks
  // leaning. The distance counts from centre to centre, so 55 is the lift itself.
  ExpectAsDrawnAnew(Cam{}, {{"larger all round", Offset({0, -2, 0}, all), Cam{.base = 32, .nose = 12}},
                            {"a higher lift", Drive(lift, 55, {Fix({0, -30, 0})}), Cam{.lift = 55}},
                            {"a rounder nose", Drive({RelationTypeRadius, {{0, 60, 0}}}, 12, {Fix({0, -30, 0}), lift}),
                             Cam{.nose = 12}},
                            {"a wider bore", Drive({RelationTypeRadius, {{-8, 0, 0}}}, 9), Cam{.bore = 9}}});
  if (IsSecondAlgorithmTested()) return;  // that one turns it a bit
  // One of its ends stays.
  const double sine = 6 / 70., along = std::sqrt(1 - sine * sine);
  const Cam slim{.base = 16, .nose = 10, .lift = 70};
  // A flank is sqrt(lift * lift - 36) long, as the radii differ by 6. The value for a lift of 72
  // is driven, and the lift has to follow from it.
  ExpectAsDrawnAnew(
      slim, {{"a longer flank", Drive({RelationTypeLength, {{13 * along, 35 + 13 * sine, 0}}}, std::sqrt(72 * 72 - 36)),
              Cam{.base = 16, .nose = 10, .lift = 72}}});
}

// Nothing tells its ends to keep their radii.
struct Link {
  double base = 16, nose = 10, lift = 70;
  Vec3 middle = {};
  bool isSmoothnessFound = false;

  operator Sketch() const {
    // The shape is that of a cam, but the radii are free. The bore stays at the origin, whatever
    // the middle of the base is.
    Sketch link = Cam{.base = base, .nose = nose, .lift = lift, .middle = middle};
    link.isSmoothnessFound = isSmoothnessFound;
    link.keepsRadii = false;
    return link;
  }
};
TEST(EverydayDrawings, Link) {
  // The sides keep their directions, so the difference of the radii stays at 6: 12 at the end asks
  // for 18 at the eye, and the other way round. Pulling the end out shifts the whole outline in
  // the first algorithm, and lengthens it in the second one.
  ExpectAsDrawnAnew(Link{},
                    {{"a rounder end, and its sides only shift", Drive({RelationTypeRadius, {{0, 80, 0}}}, 12),
                      Link{.base = 18, .nose = 12}},
                     {"a larger eye", Drive({RelationTypeRadius, {{0, -16, 0}}}, 18), Link{.base = 18, .nose = 12}},
                     {"a wall round its eye", Offset({0, -1, 0}, {{0, -16, 0}}), Link{.base = 17, .nose = 11}},
                     {"its end further out", Drag({0, 10, 0}, {{0, 80, 0}}),
                      EitherOf(Link{.middle = {0, 10, 0}}, Link{.lift = 80})}});
  ExpectAsDrawnAnew(Link{.nose = 4}, {{"a larger eye beside a small one",
                                       Drive({RelationTypeRadius, {{0, -16, 0}}}, 18), Link{.base = 18, .nose = 6}}});
  // The sides stay where they are, so the slope (20 - 6) / 45 is kept. An end of 4 fits between
  // them where 16 / lift is the same, which gives 360 / 7.
  const Link slimmer{.base = 20, .nose = 4, .lift = 360 / 7.};  // between the same sides
  ExpectAsDrawnAnew(Link{.base = 20, .nose = 6, .lift = 45},
                    {{"a slimmer end", Drive({RelationTypeRadius, {{0, 51, 0}}}, 4), slimmer}});
  const double sine = 6 / 70., cosine = std::sqrt(1 - sine * sine);
  // Joints pulled at either end move the outline without changing its shape. The bore is not tied
  // to it and stays.
  ExpectAsDrawnAnew(Link{}, {{"the joint of its eye pulled along", Drag({0, 5, 0}, {{16 * cosine, 16 * sine, 0}}),
                              Link{.middle = {0, 5, 0}}},
                             {"the joint of its end pulled aside", Drag({-4, 3, 0}, {{10 * cosine, 70 + 10 * sine, 0}}),
                              Link{.middle = {-4, 3, 0}}}});
}
// Their ends close the way between them.
TEST(EverydayDrawings, SidesOfALink) {
  const double sine = 6 / 70., cosine = std::sqrt(1 - sine * sine);
  for (const bool isSmoothnessFound : {false, true}) {
    const auto between = [=](double wider, double aside) {
      return Link{.base = 16 + wider, .nose = 10 + wider, .middle = {aside, 0, 0}};
    };
    // A way of 2 aside moves the flank out by 2 * cosine, square to itself. The other flank stays,
    // so half of that goes to each radius and the middle moves aside by 1.
    ExpectAsDrawnAnew(Link{.isSmoothnessFound = isSmoothnessFound},
                      {{"one further out", Drag({2, 0, 0}, {{13 * cosine, 35 + 13 * sine, 0}}), between(cosine, 1)},
                       {"a rounder end", Drive({RelationTypeRadius, {{0, 80, 0}}}, 12), between(2, 0)}});
    // They taper so much that the end finds room between them.
    const Link cam{.base = 20, .nose = 8, .lift = 25, .isSmoothnessFound = isSmoothnessFound};
    // The slope is 12 / 25 = 0.48. The flanks stay and the nose of 9 moves nearer to the base, to
    // 11 / 0.48, about 22.9, instead of pushing the flanks out.
    ExpectAsDrawnAnew(cam, {{"a rounder end of a cam", Drive({RelationTypeRadius, {{0, 33, 0}}}, 9),
                             Link{.base = 20, .nose = 9, .lift = 11 / 0.48}}});
  }
}

// Of arcs that run on into each other.
struct Oval {
  double right = 20;

  operator Sketch() const {
    // The centres of the flanks are 25 away from those of both ends. With the ends 40 apart that
    // makes 15 up and down, and 22 for the right one gives sqrt(625 - 441), about 13.6.
    const double middle = (right - 20) / 2, half = (right + 20) / 2, height = std::sqrt(25 * 25 - half * half);
    const Vec3 ends[] = {{right, 0, 0}, {-20, 0, 0}}, above{middle, height, 0}, below{middle, -height, 0};
    // The joint lies beyond the end's centre, on the line from the flank's centre: 0.4 * 25 = 10
    // further, which is the radius of the ends. The flanks have 35.
    const auto joint = [](const Vec3& end, const Vec3& flank) { return end + 0.4 * (end - flank); };
    return {.outlines = {{joint(ends[0], above),
                          {{joint(ends[0], below), ends[0]},
                           {joint(ends[1], below), below},
                           {joint(ends[1], above), ends[1]},
                           {joint(ends[0], above), above}}}}};
  }
};
TEST(EverydayDrawings, Oval) {
  if (!IsSecondAlgorithmTested()) return;  // the first one takes the other end along
  // Pulling one end keeps the radii and the other end, so the flanks' centres have to come nearer
  // to the middle, or go away from it when the oval gets shorter.
  ExpectAsDrawnAnew(Oval{}, {{"longer", Drag({2, 0, 0}, {{30, 0, 0}}), Oval{.right = 22}},
                             {"shorter", Drag({-3, 0, 0}, {{30, 0, 0}}), Oval{.right = 17}}});
}

// Fillets lead from the halves of its body to its ears.
struct EaredRing {
  Vec3 upper = {};  // the middle of that half

  // Where a fillet goes on from an ear.
  static Vec3 Fillet(const Vec3& ear, const Vec3& body, double side) {
    const Vec3 way = body - ear;
    // A fillet of 6 touches an ear of 8 and a body of 25, so its centre is 14 from the one and 31
    // from the other. This is how far along the line between them the two circles cross: 460 / 70,
    // about 6.57, when they are 35 apart.
    const double apart = kernel::Length(way), along = (14 * 14 - 31 * 31 + apart * apart) / (2 * apart);
    // The two circles cross on both sides of that line, and side picks one: 1 is to the left as
    // seen from the ear.
    return ear + along / apart * way + side * std::sqrt(14 * 14 - along * along) / apart * Vec3{-way.y, way.x, 0};
  }
  operator Sketch() const {
    const Vec3 right{35, 0, 0}, left{-35, 0, 0}, lower;
    // In the order in which the outline passes them after the right ear. The upper two depend on
    // the upper half, the lower two on the half that stays.
    const Vec3 fillets[] = {Fillet(right, upper, -1), Fillet(left, upper, 1), Fillet(left, lower, -1),
                            Fillet(right, lower, 1)};
    const auto joint = [](const Vec3& middle, double radius, const Vec3& fillet) {
      return middle + radius / (radius + 6) * (fillet - middle);
    };
    // Ears and halves run counter-clockwise and the fillets between them clockwise. Moving the
    // upper half shifts its two fillets and the joints on both sides of them.
    return {.outlines = {{joint(right, 8, fillets[3]),
                          {{joint(right, 8, fillets[0]), right},
                           {joint(upper, 25, fillets[0]), fillets[0], -1},
                           {joint(upper, 25, fillets[1]), upper},
                           {joint(left, 8, fillets[1]), fillets[1], -1},
                           {joint(left, 8, fillets[2]), left},
                           {joint(lower, 25, fillets[2]), fillets[2], -1},
                           {joint(lower, 25, fillets[3]), lower},
                           {joint(right, 8, fillets[3]), fillets[3], -1}}}}};
  }
};
TEST(EverydayDrawings, EaredRing) {
  // Farther than its fillets are round.
  ExpectAsDrawnAnew(EaredRing{}, {{"a half aside", Drag({-7, 5, 0}, {{0, 25, 0}}), EaredRing{.upper = {-7, 5, 0}}}});
  // So far that the ends of an arc would pass each other, and the rest of its circle be left.
  Sketch kept = EaredRing{};
  kept.isSmoothnessFound = kept.keepsRadii = true;
  EditedDrawing edited(kept, {});
  // The joint between the right ear and the first fillet. It is pulled so far that the solver has
  // to refuse, and the drawing must be unchanged.
  const Vec3 joint = kept.outlines[0].pieces[0].to;
  EXPECT_EQ(UpdateStatusSolvedWithoutChange, edited.Drag(edited.At(joint), {-12, 9, 0}));
  ExpectSameDrawing(kept.Draw(), edited.wire, "refused");
}

// A bolt hole about the middle of each round corner.
struct Gasket {
  double left = 0, right = 120, margin = 0, bore = 25;

  operator Sketch() const {
    // The margin shifts the sides but not the corner centres, so the corners get as much rounder
    // as the sides go out.
    const double low = -margin, high = 80 + margin, from = left - margin, to = right + margin;
    const Vec3 corners[] = {{right - 15, 15, 0}, {right - 15, 65, 0}, {left + 15, 65, 0}, {left + 15, 15, 0}};
    Sketch gasket{.outlines = {{{left + 15, low, 0},
                                {{{right - 15, low, 0}},
                                 {{to, 15, 0}, corners[0]},
                                 {{to, 65, 0}},
                                 {{right - 15, high, 0}, corners[1]},
                                 {{left + 15, high, 0}},
                                 {{from, 65, 0}, corners[2]},
                                 {{from, 15, 0}},
                                 {{left + 15, low, 0}, corners[3]}}}},
                  .holes = {{{60, 40, 0}, bore}},
                  .isSmoothnessFound = true,
                  .keepsRadii = true};
    const double aside = 15 * std::sqrt(0.5);
    for (const Vec3& corner : corners) {
      gasket.holes.push_back({corner, 5});
      // The middle of each round corner, found from the side of the gasket's centre on which it
      // lies.
      const Vec3 out{corner.x > 60 ? aside : -aside, corner.y > 40 ? aside : -aside, 0};
      // Ties the corner to its bolt hole. When a side moves, the holes of its two corners have to
      // go along, while the large bore in the middle stays.
      gasket.held.push_back({RelationTypeConcentric, {corner + out, corner - Vec3{5, 0, 0}}});
    }
    return gasket;
  }
};
TEST(EverydayDrawings, Gasket) {
  const double aside = 15 * std::sqrt(0.5);
  const Places all = {{60, 0, 0},  {105 + aside, 15 - aside, 0}, {120, 40, 0}, {105 + aside, 65 + aside, 0},
                      {60, 80, 0}, {15 - aside, 65 + aside, 0},  {0, 40, 0},   {15 - aside, 15 - aside, 0}};
  ExpectAsDrawnAnew(Gasket{}, {{"longer", Drag({10, 0, 0}, {{120, 40, 0}}), Gasket{.right = 130}},
                               {"larger all round", Offset({0, -2, 0}, all), Gasket{.margin = 2}},
                               {"a wider bore", Drive({RelationTypeRadius, {{35, 40, 0}}}, 28), Gasket{.bore = 28}},
                               {"longer to the left", Drag({-10, 0, 0}, {{0, 40, 0}}), Gasket{.left = -10}}});
}

// As thick walls all round, and a thinner one between.
struct Rooms {
  double right = 80, depth = 40, from = 44, to = 46, margin = 0;

  operator Sketch() const {
    return {.outlines = {Rectangle({-margin, -margin, 0}, {right + margin, depth + margin, 0}),
                         Rectangle({3, 3, 0}, {from, depth - 3, 0}), Rectangle({to, 3, 0}, {right - 3, depth - 3, 0})}};
  }
};
TEST(EverydayDrawings, Rooms) {
  const Places house = {{80, 20, 0}, {40, 40, 0}, {0, 20, 0}, {40, 0, 0}};
  const Held between{RelationTypeDistance, {{44, 20, 0}, {46, 20, 0}}};
  // The outlines are not tied to each other, so both faces of a wall are dragged where it is to
  // keep its thickness. Offsetting the outer outline alone makes the walls thicker.
  ExpectAsDrawnAnew(
      Rooms{},
      {{"a longer house", Drag({12, 0, 0}, {{80, 20, 0}, {77, 20, 0}}), Rooms{.right = 92}},
       {"a deeper house", Drag({0, 5, 0}, {{40, 40, 0}, {20, 37, 0}, {60, 37, 0}}), Rooms{.depth = 45}},
       {"the wall between further on", Drag({5, 0, 0}, {{44, 20, 0}, {46, 20, 0}}), Rooms{.from = 49, .to = 51}},
       {"the wall between thicker", Drive(between, 4, {Fix({46, 20, 0})}), Rooms{.from = 42}},
       {"thicker walls", Offset({1, 0, 0}, house), Rooms{.margin = 1}}});
}

// Straight sides touch its round end.
struct Lug {
  double half = 40, height = 50, end = 15, hole = 7;

  Vec3 Joint() const {
    // The side runs from a foot to the point where it touches the round end. Of the right-angled
    // triangle between foot, centre and joint, along is the cosine at the centre and across the
    // sine.
    const double away = std::hypot(half, height), along = end / away, across = std::sqrt(1 - along * along);
    // From the centre the joint lies one radius away: along of it points towards the foot, and
    // across of it square to that, outwards.
    return {end / away * (along * half + across * height), height - end / away * (along * height - across * half), 0};
  }
  operator Sketch() const {
    const Vec3 middle{0, height, 0}, right = Joint(), left{-right.x, right.y, 0};
    return {.outlines = {{{-half, 0, 0}, {{{half, 0, 0}}, {right}, {left, middle}, {{-half, 0, 0}}}}},
            .holes = {{middle, hole}},
            .held = {{RelationTypeConcentric, {{0, 65, 0}, {-7, 50, 0}}}},
            .isSmoothnessFound = true,
            .keepsRadii = true};
  }
};
TEST(EverydayDrawings, Lug) {
  const Vec3 joint = Lug{}.Joint();
  // A side that moves up by 6 without turning meets the bottom further out, by 6 times how much it
  // goes aside for each unit up.
  const double wider = 40 + 6 * (40 - joint.x) / joint.y;  // its sides keep their directions
  // Both corners at the foot are fixed for the rounder end, so that its sides have to turn about
  // them instead of shifting.
  const std::vector<Held> foot = {Fix({-40, 0, 0}), Fix({40, 0, 0})};
  ExpectAsDrawnAnew(Lug{},
                    {{"a wider hole", Offset({-1, 0, 0}, {{-7, 50, 0}}), Lug{.hole = 8}},
                     {"taller", Drag({0, 6, 0}, {{0, 65, 0}}), Lug{.half = wider, .height = 56}},
                     {"a rounder end", Drive({RelationTypeRadius, {{0, 65, 0}}}, 18, foot), Lug{.end = 18}},
                     {"as wide a hole as is told", Drive({RelationTypeRadius, {{-7, 50, 0}}}, 9), Lug{.hole = 9}}});
}

// Each of its lugs is about a bolt hole, and its sides run from one to the next.
struct LuggedPlate {
  Vec3 left, right{90, 0, 0}, top{40, 75, 0};
  double radius = 12;

  operator Sketch() const {
    const Vec3 centres[] = {left, right, top};
    const auto out = [&](int side) {
      // The lugs follow each other counter-clockwise, so the right-hand side of the way from one
      // to the next is the outside. The remainders let callers go past the last lug, as in out(i +
      // 2) for the side before lug i.
      const Vec3 way = kernel::Unit(centres[(side + 1) % 3] - centres[side % 3]);
      return radius * Vec3{way.y, -way.x, 0};
    };
    // Starts where the last side reaches the first lug, with its pieces added below.
    Sketch sketch{.outlines = {{centres[0] + out(2), {}}}, .isSmoothnessFound = true, .keepsRadii = true};
    for (int i = 0; i < 3; ++i) {
      const Vec3& centre = centres[i];
      sketch.outlines[0].pieces.push_back({centre + out(i), centre});
      sketch.outlines[0].pieces.push_back({centres[(i + 1) % 3] + out(i)});
      sketch.holes.push_back({centre, 4});
      // The middle of the lug's arc lies between the directions in which its two sides face. The
      // relations find the lug there.
      const Vec3 onLug = centre + radius * kernel::Unit(out(i + 2) + out(i));
      sketch.held.push_back({RelationTypeConcentric, {onLug, centre - Vec3{4, 0, 0}}});
      if (i) sketch.held.push_back({RelationTypeEqualRadius, {sketch.held[0].places[0], onLug}});
    }
    return sketch;
  }
};
TEST(EverydayDrawings, LuggedPlate) {
  const Sketch alike = LuggedPlate{};
  // The second relation is the concentric one of the right lug: first the point on the lug, then
  // the one on its bolt hole.
  const Vec3 lug = alike.held[1].places[0], hole = alike.held[1].places[1];
  const LuggedPlate wider{.right = {100, 0, 0}};
  const Held apart{RelationTypeDistance, {{-4, 0, 0}, hole}, true};
  Sketch fixed = alike, loose = alike;
  fixed.held.push_back(Fix({-4, 0, 0}));
  ExpectAsDrawnAnew(fixed,
                    {{"wider", UpdateSizes({{apart, 100 / 90.}}), wider},
                     {"stouter", UpdateSizes({{{RelationTypeRadius, {lug}}, 14 / 12.}}), LuggedPlate{.radius = 14}}});
  const Vec3 below{45, -12, 0}, beside = (Vec3{90, 0, 0} + Vec3{40, 75, 0}) / 2 + 12 * kernel::Unit(Vec3{75, 50, 0});
  fixed.held.push_back({RelationTypeAngle, {below, beside}});
  // Besides the first lug the angle at the right one is told, and the sides keep their directions.
  // The triangle therefore grows as a whole by 10 / 9, and its top goes from (40, 75) to (400 / 9,
  // 750 / 9).
  ExpectAsDrawnAnew(fixed, {{"wider, with an angle that stays", UpdateSizes({{apart, 100 / 90.}}),
                             LuggedPlate{.right = {100, 0, 0}, .top = {400 / 9., 750 / 9., 0}}}});
  // Legs that are square to each other keep their directions.
  Sketch gusset = LuggedPlate{.right = {80, 0, 0}, .top = {0, 60, 0}};
  gusset.held.push_back(Fix({-4, 60, 0}));
  // The top is fixed and the left leg doubled, so the left lug goes down to -60. The long side
  // keeps its direction, which puts the right lug at twice its way from the top: (160, -60).
  ExpectAsDrawnAnew(gusset, {{"higher", UpdateSizes({{{RelationTypeDistance, {{-4, 0, 0}, {-4, 60, 0}}, true}, 2}}),
                              LuggedPlate{.left = {0, -60, 0}, .right = {160, -60, 0}, .top = {0, 60, 0}}}});
  if (!IsSecondAlgorithmTested()) return;
  std::erase_if(loose.held, [](const Held& held) { return held.type == RelationTypeEqualRadius; });
  // Without equal radii the lugs have no tie but to their holes. Pulling one aside by 10 takes its
  // hole along and leaves the other two.
  ExpectAsDrawnAnew(loose, {{"a lug aside", Drag({10, 0, 0}, {lug}), wider}});
}

// Its lugs go out with the circle on which they lie.
TEST(EverydayDrawings, LuggedPlateOnABoltCircle) {
  const auto draw = [](double radius) {
    const auto at = [=](double angle) { return radius * Vec3{std::cos(angle), std::sin(angle), 0}; };
    Sketch sketch = LuggedPlate{.left = at(3.6), .right = at(5.8), .top = at(1.5)};
    // The circle is drawn as one more hole, about the origin.
    sketch.holes.push_back({{}, radius});
    return sketch;
  };
  const Sketch plate = draw(50);
  const Vec3 onCircle{-50, 0, 0};
  const Edit resize = [=](EditedDrawing& edited) {
    for (const Held& held : plate.held) {
      if (held.type != RelationTypeConcentric) continue;
      // The first entry is the lug's arc, the second the circle. The centre of the lug is then put
      // on the circle by a coincidence of its centre point.
      const Array<int> ends{edited.Refer({held.places[0]}).front(), edited.Refer({onCircle}).front()};
      const int centre = edited.part.Call(slot::CreateCentrePoint, ends[0]);
      edited.part.Call(slot::CreateRelation, RelationTypeCoincident,
                       Array<int>{edited.part.Call(slot::CentrePointGetPointReference, centre), ends[1]});
    }
    // The ties are made here, when the edit looks for what it is about and before the mark is set.
    // Just the change of the radius is run, undone and done back.
    return UpdateSizes({{{RelationTypeRadius, {onCircle}}, 1.2}})(edited);
  };
  ExpectAsDrawnAnew(plate, {{"a larger circle", resize, draw(60)}});
}

// Both its outlines are round about the same points.
struct ChainLink {
  double left = -20, right = 20, outer = 12, inner = 7;

  operator Sketch() const {
    const Vec3 from{left, 0, 0}, to{right, 0, 0};
    // Concentric ends are the one tie between the two outlines. Pulling the outer end by 10 thus
    // takes the inner one along, while a change of thickness leaves the inner outline as it is.
    return {.outlines = {Oblong(from, to, outer), Oblong(from, to, inner)},
            .held = {{RelationTypeConcentric, {{32, 0, 0}, {27, 0, 0}}},
                     {RelationTypeConcentric, {{-32, 0, 0}, {-27, 0, 0}}}}};
  }
};
TEST(EverydayDrawings, ChainLink) {
  const Places outer = {{0, -12, 0}, {32, 0, 0}, {0, 12, 0}, {-32, 0, 0}};
  const Places inner = {{0, -7, 0}, {27, 0, 0}, {0, 7, 0}, {-27, 0, 0}};
  ExpectAsDrawnAnew(ChainLink{},
                    {{"longer", Drag({10, 0, 0}, {{32, 0, 0}}), ChainLink{.right = 30}},
                     {"thicker", Offset({0, -1, 0}, outer), ChainLink{.outer = 13}},
                     {"a wider opening", Offset({0, -1, 0}, inner), ChainLink{.inner = 8}},
                     {"as thick as is told", Drive({RelationTypeRadius, {{32, 0, 0}}}, 13), ChainLink{.outer = 13}}});
}

}  // namespace
}  // namespace drawn
