// Faces that change take others along, as the connections of a configure say.

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureConnectionIdenticalEC.h"
#include "configure/ConfigureConnectionOffsetRelation.h"
#include "configure/CurvePointConnections.h"
#include "configure/DependentChamferConnection.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "features/chamfers/KYMChamferStructs.h"
#include "geometry/BcurveDef.h"
#include "geometry/Bezier.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "interaction/geometry/ControlPoint.h"
#include "kernel/bx.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "solver/EntityCollections.h"
#include "support/Interaction.h"
#include "support/KernelTest.h"
#include "toolkit/kym.h"
#include "update/UpdateManager.h"
#include "update/solved/GeometryChangeForUpdate.h"

using namespace VOVERAD019;

namespace {

class Propagation : public KernelTest {
 protected:
  // Moves one face, or with a growth other than 0 changes its radius by that much: 3 turns a
  // fillet of radius 5 into one of 8. The connections decide what else changes, and may be altered
  // on the way.
  bool Move(int body, int face, const Vec& translation, ConfigureConnectionArray& connections, double growth = 0) {
    GeometryChangeForUpdate change;
    change.SetChange(growth == 0 ? GeometryChangeForUpdate::Moved : GeometryChangeForUpdate::RadiusChanged);
    change.SetTransform(Xform(Rot(), translation));
    change.SetRadius(growth);
    return Change(body, {{face, change}}, connections);
  }

  bool Change(int body, FaceChanger::Changes changes, ConfigureConnectionArray& connections) {
    interaction_->EnsureUpdateManager();
    const LaminarEdgeControlDataUnitArray controls;
    FaceChanger changer(interaction_, {QORBody::FromTag(body)}, false, nullptr, connections, controls, QOR::StepFaceOff,
                        QOR::StepFaceOff);
    // ChangeFaces runs only after a Setup that worked, and 0 is its answer for success.
    return changer.Setup(changes, nullptr, interaction_->GetUpdateManager(), nullptr) && changer.ChangeFaces() == 0;
  }

  const LiveInteraction interaction_{session};
};

// A labelled chamfer can be found.
int MakeLabelledChamferBlock() {
  // MakeChamferBlock alone leaves a chamfer that a test has to tie to its neighbours by hand. Here
  // the chamfer data is also set on the face, for a configure to read.
  const int body = MakeChamferBlock(5);
  ChamferDataUnit chamfer;
  // The middle of the chamfer: it runs from x = 95 to 100 and from z = 20 down to 15.
  chamfer.chamferEntity = FaceAt(body, {97.5, 30, 17.5});
  chamfer.SetSingleEntityUnders({TopFace(body), FaceAt(body, {100, 30, 5})});
  chamfer.chamferType = QOR::ChamferTypeEdgeOffset;
  chamfer.params = {5, 5};
  chamfer.orientations = {QOR::ChamferOrientationTypeSecond, QOR::ChamferOrientationTypeSecond};
  KYMChamferStruct record(chamfer.GetKYMChamferData());
  QOR::ResultType result{};
  KYMUtils::SetChamfer(QOR::kNewestVersion, chamfer.chamferEntity, record.GetRecord(), &result);
  EXPECT_EQ(QOR::ResultTypeSuccess, result);
  return body;
}

int MakeRoundCorner() {
  const int body = MakeBlock();
  // The edges are named by their middles. All three end in the corner at (100, 0, 20), so their
  // fillets meet there.
  EXPECT_TRUE(RoundEdges(body, {{100, 30, 20}, {50, 0, 20}, {100, 0, 10}}, 5));
  return body;
}

// Leaves walls of 2 inside the old outline. A block of 100 by 60 by 20 gets a closed cavity of 96
// by 56 by 16, and a fillet of radius 5 outside has one of 3 inside.
int Hollow(int body) {
  const KYM_BODY_hollow_o_s options;
  EXPECT_EQ(0, KYM_BODY_hollow(body, 0, 2, 1e-6, &options, nullptr));
  return body;
}

int MakeRoundShell() { return Hollow(MakeRoundCorner()); }

int MakeMitredShell() {  // two fillets that meet in an edge
  const int body = MakeBlock();
  EXPECT_TRUE(RoundEdges(body, {{100, 30, 20}, {50, 0, 20}}, 5));
  return Hollow(body);
}

// The groove parts the top into two faces at one height. Setting them coincident on the body lets
// a configure find that they belong together, without a tie made by the test.
int MakeCoincidentTops() {
  const int body = MakeGroovedBlock();
  QOR::ResultType result{};
  KYMUtils::SetCoincident(QOR::kNewestVersion, {FaceAt(body, {20, 30, 20}), FaceAt(body, {80, 30, 20})}, &result);
  EXPECT_EQ(QOR::ResultTypeSuccess, result);
  return body;
}

// The unit square at the edge less a quarter of the unit circle, about 0.215. It grows with the
// square of the radius, so a radius of 5 takes off 25 times this for each unit of length.
constexpr double kFillet = 1 - std::numbers::pi / 4;  // what a fillet of radius 1 takes off an edge, by its length

}  // namespace

TEST_F(Propagation, TakesAlongWhatIsTiedToAFace) {
  // The axis of the fillet runs at x = 95, z = 15, and the point lies on it at 45 degrees, near
  // (98.54, 18.54).
  const Vec3 onTop{20, 30, 20}, onSide{100, 30, 5}, onBottom{50, 30, 0},
      onFillet{95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)};
  const struct {
    const char* what;
    std::function<int()> make;
    // Puts in by hand the connection that a configure would otherwise have to find, so that each
    // case tries one kind alone.
    std::function<void(int body, ConfigureConnectionArray& connections)> tie;
    Vec3 face;
    Vec translation;
    double growth;
    // Of the whole body after the change, worked out from the block and not measured before.
    double volume;
    Vec3 place;  // on the body, after the change
  } cases[] = {
      {"a fillet stays at the edge",
       [] { return MakeFilletBlock(5); },
       [&](int body, ConfigureConnectionArray& connections) {
         // The same chain is hung on both faces beside the fillet. When the side moves by 10 the
         // block gets 110 long, and the fillet has to keep its radius of 5 at the new edge.
         const ReblendChain fillet({FaceAt(body, onFillet)}, {false}, 0);
         connections.AddReblendDependentChain(FaceAt(body, onSide), fillet);
         connections.AddReblendDependentChain(FaceAt(body, {20, 30, 20}), fillet);
       },
       onSide,
       {10, 0, 0},
       0,
       110 * 60 * 20 - 60 * 25 * kFillet,
       onFillet + Vec3{10, 0, 0}},
      {"a fillet gets another radius",
       [] { return MakeFilletBlock(5); },
       [&](int body, ConfigureConnectionArray& connections) {
         // Here the fillet itself is changed, so its chain depends on no other face. The radius
         // goes from 5 to 8, the axis back to x = 92, z = 12, and 60 * 64 * kFillet, about 824, is
         // missing from the block.
         connections.AddReblendChain(ReblendChain({FaceAt(body, onFillet)}, {false}, 5));
       },
       onFillet,
       {},
       3,
       120000 - 60 * 64 * kFillet,
       {92 + 8 * std::sqrt(0.5), 30, 12 + 8 * std::sqrt(0.5)}},
      {"a chamfer stays at the edge",
       [] { return MakeChamferBlock(5); },
       [&](int body, ConfigureConnectionArray& connections) {
         // Half of 5 by 5, or 12.5, is cut off for each unit of length, before and after. The
         // moved block has 132000 - 750 = 131250.
         ChamferDataUnit chamfer;
         chamfer.chamferEntity = FaceAt(body, {97.5, 30, 17.5});
         chamfer.SetSingleEntityUnders({TopFace(body), FaceAt(body, onSide)});
         chamfer.params = {5, 5};
         connections.AddDependentChamferConnection(std::make_unique<DependentChamferConnection>(chamfer));
       },
       onSide,
       {10, 0, 0},
       0,
       110 * 60 * 20 - 60 * 12.5,
       {107.5, 30, 17.5}},
      {"the other side keeps its distance",
       [] { return MakeBlock(); },
       [&](int body, ConfigureConnectionArray& connections) {
         // The bottom goes up by 3, and the top must follow to 23 to stay 20 away. The volume is
         // then the same as before.
         QOROffsetData relation;
         relation.side1Faces = {TopFace(body)};
         relation.side2Faces = {FaceAt(body, onBottom)};
         relation.thickness = 20;
         connections.AddOffsetData(OffsetData(relation));
       },
       onBottom,
       {0, 0, 3},
       0,
       120000,
       {50, 30, 23}},
      {"a relation keeps its distance",
       [] { return MakeBlock(); },
       [&](int body, ConfigureConnectionArray& connections) {
         // The reverse of the case above, with a relation between references in place of an offset
         // between tags: the top is moved and the bottom follows to z = 3.
         QOR::ResultType result{};
         Relation* const relation = Relation::Create(interaction_, QOR::RelationTypeOffset,
                                                     {Reference::Create(interaction_, TopFace(body), nullptr),
                                                      Reference::Create(interaction_, FaceAt(body, onBottom), nullptr)},
                                                     result);
         connections.AddConfigureConnectionOffsetRelation(
             std::make_unique<ConfigureConnectionOffsetRelation>(relation));
       },
       onTop,
       {0, 0, 3},
       0,
       120000,
       {50, 30, 3}},
      {"coincident faces move as one",
       MakeGroovedBlock,
       [&](int body, ConfigureConnectionArray& connections) {
         // Only the first top is moved. With both at 22 the groove, 20 wide with its floor at 15,
         // is 7 deep.
         connections.AddCoincidentControlData(CoincidentControlData({FaceAt(body, onTop), FaceAt(body, {80, 30, 20})}));
       },
       onTop,
       {0, 0, 2},
       0,
       100 * 60 * 22 - 20 * 60 * 7,
       {80, 30, 22}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const int body = c.make();
    ConfigureConnectionArray connections;
    c.tie(body, connections);
    ASSERT_TRUE(Move(body, FaceAt(body, c.face), c.translation, connections, c.growth));
    // The tolerance goes with the size: 0.12 for a volume of 120000.
    EXPECT_NEAR(c.volume, Volume(body), 1e-6 * c.volume);
    // The volume isn't enough: where both sides should move, it would also be right if neither
    // had. A face at the new place shows that the tied one came along.
    EXPECT_TRUE(FaceAt(body, c.place));
  }
}

// Tops of one class stay in one plane, whether one of them moves or gets a new surface.
TEST_F(Propagation, KeepsAClassTogether) {
  GeometryChangeForUpdate moved;
  moved.SetChange(GeometryChangeForUpdate::Moved);
  moved.SetTransform(Xform(Rot(), {0, 0, 3}));
  // Leads to the same height as the move, 20 + 3 = 23, but by giving a new plane instead of a
  // transform. One expected volume therefore serves both.
  GeometryChangeForUpdate replaced;
  replaced.SetChange(GeometryChangeForUpdate::Moved);
  replaced.SetReplacement({.position = {0, 0, 23}, .normal = GetZAxisDir()});
  for (const GeometryChangeForUpdate& change : {moved, replaced}) {
    // Either top may be the one that is changed, so the result can't depend on which member of the
    // class comes first.
    for (const double x : {20, 80}) {
      const int body = MakeGroovedBlock();
      QOR::ResultType result{};
      std::vector<Object*> tops;
      for (const double place : {20, 80}) {
        tops.push_back(Reference::Create(interaction_, FaceAt(body, {place, 30, 20}), nullptr));
      }
      EquivalenceClass* const plane =
          EquivalenceClass::Create(interaction_, QOR::EquivalenceClassTypeIdentical, tops, result);
      ASSERT_TRUE(plane);
      auto connection = std::make_unique<ConfigureConnectionIdenticalEC>(plane);
      // Set before the connection is handed over, since the pointer is empty after the move.
      connection->SetPurity(true);
      ConfigureConnectionArray connections;
      connections.AddConfigureConnectionIdenticalEquivalenceClass(std::move(connection));
      EXPECT_TRUE(Change(body, {{FaceAt(body, {x, 30, 20}), change}}, connections));
      // Both tops at 23 leave a groove 8 deep over an area of 1200: 138000 - 9600 = 128400. A top
      // left behind at 20 would give less.
      EXPECT_NEAR(6000 * 23 - 1200 * 8, Volume(body), 1e-6) << x << (change.GetReplacement() ? " replaced" : " moved");
    }
  }
}

// Whatever a plain drag meets is found by its configure, and keeps its shape and size.
TEST_F(Propagation, TakesAlongWhatAConfigureHasFound) {
  const Vec3 x{1, 0, 0}, z{0, 0, 1};
  // What a fillet takes off a section through the body: radius 5 on the outside, and 3 on the
  // inside, behind a wall of 2.
  const double outer = 25 * kFillet, inner = 9 * kFillet;
  const struct {
    const char* what;
    int (*make)();
    Vec3 face, direction;
    // The section across the drag. A chamfer or fillet at the moved edge keeps its size and
    // cancels out, while a fillet that runs along the drag gets longer and is taken off. In a
    // shell the cavity grows too, so its section of 56 by 16, less its own fillet, goes off as
    // well, whichever side of the wall is dragged.
    double area;  // by which the body grows with each step
  } cases[] = {
      {"a side with a chamfer", MakeLabelledChamferBlock, {100, 30, 5}, x, 1200},
      {"a top with a chamfer", MakeLabelledChamferBlock, {20, 30, 20}, z, 6000},
      {"a side with fillets that meet", MakeRoundCorner, {100, 30, 5}, x, 1200 - outer},
      {"a top with fillets that meet", MakeRoundCorner, {20, 30, 20}, z, 6000 - outer},
      {"the outside of a shell", MakeRoundShell, {100, 30, 5}, x, 1200 - outer - (56 * 16 - inner)},
      {"the inside of a shell", MakeRoundShell, {98, 30, 5}, x, 1200 - outer - (56 * 16 - inner)},
      {"a shell with a mitred corner", MakeMitredShell, {100, 30, 5}, x, 1200 - outer - (56 * 16 - inner)},
      {"one of two coincident tops", MakeCoincidentTops, {20, 30, 20}, z, 4800},
  };
  for (const auto& c : cases) {
    const int body = c.make(), face = FaceAt(body, c.face);
    const Vec place{c.face.x, c.face.y, c.face.z}, direction{c.direction.x, c.direction.y, c.direction.z};
    // The configure works from the selected face and the drag, so both have to be set before it.
    interaction_->GetSelectionManager().AddSelectedReference(Reference::Create(interaction_, face, nullptr));
    ASSERT_EQ(QOR::ResultTypeSuccess, interaction_->OperationSetDragLinear(place, direction, place));
    QOR::ResultType result{};
    ASSERT_TRUE(interaction_->OperationConfigure(result)) << c.what;
    // Kept as a copy, apart from the update manager, for all the steps below.
    const ConfigureConnectionArray found = interaction_->GetUpdateManager()->GetConfigureConnections();
    // The steps add up on one body, so the face is at 10 before it goes back by 9. Each is
    // measured against the volume just before it: a side of 1200 loses 10800 with the -9.
    for (const double step : {1e-6, 10.0, -9.0, 30.0}) {
      const double before = Volume(body);
      // A new copy for each step, because the move may alter the connections it is given, and each
      // step should start from what the configure found.
      ConfigureConnectionArray connections = found;
      ASSERT_TRUE(Move(body, face, direction * step, connections)) << c.what << " by " << step;
      EXPECT_NEAR(c.area * step, Volume(body) - before, 1e-6 * c.area) << c.what << " by " << step;
    }
    // The interaction is shared by all cases. Without this the next one would start with the face
    // and drag of the last.
    interaction_->OperationClear();
    interaction_->GetSelectionManager().ClearSelections();
  }
}

// A point that controls a curve goes where the owner of the curve moves, or where its new surface has the point.
TEST_F(Propagation, BringsPointsOfCurvesAlong) {
  BXUtils kernel;
  const QORBody block = QORBody::FromTag(MakeBlock());
  BcurveDef curve = MakeBezier({{0, 0, 30}, {40, 20, 30}, {90, 0, 30}});
  curve.form = BX::BcurveForm::Unset;
  curve.knotType = BX::KnotType::Unset;
  curve.selfIntersection = BX::SelfIntersection::Unset;
  Reference* const owner = Reference::Create(interaction_, kernel.BcurveCreate(curve, &block), nullptr);
  // The middle one of the three points of the curve, at index 1.
  ControlPoint* const point = ControlPoint::Create(interaction_, owner, 1, 0, nullptr);
  ASSERT_TRUE(point);
  // The same curve with its middle point 5 further along y. Swept along z it gives a surface that
  // has such a point too, so the expected motion is (0, 5, 0).
  curve.controlPoints[1] = {40, 25, 30};
  const int bent = kernel.SweptSurfaceCreate(kernel.BcurveCreate(curve, &block), GetZAxisDir());
  // A plane has no point of a curve to offer, so there is nowhere for the point to go.
  const int level = kernel.PlaneCreate({0, 0, 5}, GetZAxisDir());

  const struct {
    const char* what;
    KYMFaceChangeOperationData::Change change;
    // Empty where no change of the point is expected at all, which is not the same as a motion of
    // zero.
    std::optional<Vec> motion;
  } cases[] = {
      {"moved", FaceTransform{.transform = kernel.TransfCreate(Xform(Rot(), {1, 2, 3}))}, Vec{1, 2, 3}},
      {"bent", FaceReplacement{.surface = bent}, Vec{0, 5, 0}},
      {"replaced by a plane", FaceReplacement{.surface = level}, {}},
      {"offset", FaceOffset{.distance = 2}, {}},
  };
  for (const auto& c : cases) {
    ConfigureConnectionArray connections;
    connections.AddConfigureConnection(std::make_unique<ConfigureConnectionControlPoint>(point));
    const LaminarEdgeControlDataUnitArray controls;
    // Has no bodies, and is only handed to the propagation, which is called directly here. No face
    // is really changed.
    FaceChanger changer(interaction_, {}, false, nullptr, connections, controls, QOR::StepFaceOff, QOR::StepFaceOff);
    KYMFaceChangeOperationData operation;
    // The same for all four cases. They differ only in the change that the operation holds.
    operation.type = KYMFaceChangeType::Transform;
    operation.change = c.change;
    FaceGroups equivalent, dependent;
    const auto following = connections.PropagateFaceChangeOperations(
        changer, {{owner->GetEntityTag(), &operation}}, ConfigureConnectionArray::Pass::WithoutChainOperations,
        equivalent, dependent);
    // A point isn't a face, so no further face operation comes of it. Its motion is kept by the
    // connections and read from there.
    EXPECT_TRUE(following.empty()) << c.what;
    const auto& changes = connections.GetPointGeometryChanges();
    // Stops the test if the entry is missing, as at() below would throw.
    ASSERT_EQ(c.motion.has_value(), changes.contains(point->GetVirtualPointTag())) << c.what;
    if (c.motion) {
      const Vec motion = Xform(changes.at(point->GetVirtualPointTag()).GetTransform()).translation;
      EXPECT_TRUE(ArePositionsCoincident(*c.motion, motion)) << c.what;
    }
  }
}

// After a configure: which connections reach what it has moved, and which blends keep their place on what moves as one.
TEST_F(Propagation, KnowsWhatItReaches) {
  const int body = MakeRoundCorner(), top = TopFace(body), side = FaceAt(body, {100, 30, 5});
  const int fillet = FaceAt(body, {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)});
  const int bottom = FaceAt(body, {50, 30, 0}), left = FaceAt(body, {0, 30, 10}), front = FaceAt(body, {50, 0, 5});
  ConfigureConnectionArray connections;
  // An offset between two single faces. The body is only asked for tags here, and nothing on it
  // moves.
  const auto tie = [&](int first, int second) {
    QOROffsetData relation;
    relation.side1Faces = {first};
    relation.side2Faces = {second};
    connections.AddOffsetData(OffsetData(relation));
  };
  tie(top, bottom);
  // Top isn't tied to left directly. It reaches it by way of bottom, so the search has to go on
  // from each face it finds.
  connections.AddCoincidentControlData(CoincidentControlData({bottom, left}));
  connections.AddReblendDependentChain(side, ReblendChain({fillet}, {false}, 0));
  EXPECT_EQ((std::set<int>{top, bottom, left}), connections.GetAllConnectedEntities({top}, interaction_));
  // The fillet hangs on the side alone, so the search doesn't go over it to the top.
  EXPECT_EQ((std::set<int>{side, fillet}), connections.GetAllConnectedEntities({side}, interaction_));
  // A face without connections still reaches itself.
  EXPECT_EQ((std::set<int>{front}), connections.GetAllConnectedEntities({front}, interaction_));

  ConfigureConnection* const blend = connections.GetDependentObjects(side).front();
  EntityCollections collections;
  // The two faces beside the fillet move as one, but the fillet is not among them: its unders are
  // together, and it isn't rigid yet.
  collections.AddCollection({{top, nullptr}, {side, nullptr}});
  connections.SetRigidityFromEntityCollections(collections, interaction_);
  EXPECT_TRUE(dynamic_cast<ReblendConnection*>(blend)->AreUndersInOneCollection());
  EXPECT_FALSE(blend->IsRigid());
  // Now the fillet shares a collection with the side. The connection learns of it only through the
  // next call, so the rigidity has to be set again.
  collections.AddCollection({{fillet, nullptr}, {side, nullptr}});
  connections.SetRigidityFromEntityCollections(collections, interaction_);
  EXPECT_TRUE(blend->IsRigid());
}
