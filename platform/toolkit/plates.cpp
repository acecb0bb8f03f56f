/*
 * Keeps plates and joints as items of a body and answers questions about them. A plate has faces
 * as members, each labelled as first side, second side or border; a joint has two plates as
 * members, with an axis type and a radius of its own. A plate is made from opposed sides first,
 * and border faces and joints are added to it afterwards. The public calls pass through AskCall
 * when they read and ChangeCall when they change something, and leave most of the checking to the
 * helpers. Thickness is not stored but measured from the faces when asked.
 */
#include "toolkit/plates.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "kernel/convert.h"
#include "kernel/model/Contents.h"
#include "kernel/model/Labels.h"
#include "toolkit/frame.h"
#include "toolkit/kym.h"
#include "toolkit/shells.h"

namespace toolkit {
namespace {

using namespace kernel;

// MakeItem is given a joint's integers as identifier and then axis type, so that list and this
// place have to agree.
enum JointInt { AxisType = Type };

void RequireKind(int item, Kind kind) { Require(KindOf(item) == kind, KYM::Error::WrongEntity); }

// Zero is allowed, and is what a joint gets when no radius was given. The comparison alone would
// let infinity through.
void RequireRadius(double radius) { Require(std::isfinite(radius) && radius >= 0, KYM::Error::WrongEntity); }

// Making a joint and changing its axis type both check here, so a further type has to be added to
// this list before either takes it.
void RequireAxisType(int type) {
  constexpr std::array kTypes{KYM::JointAxis::Default, KYM::JointAxis::Inside, KYM::JointAxis::Outside,
                              KYM::JointAxis::InsidePlusOffset, KYM::JointAxis::OutsidePlusOffset};
  Require(std::ranges::find(kTypes, type) != kTypes.end(), KYM::Error::WrongEntity);
}

// Empty where the plate has no face in that part, as for the border of a plate just made. An item
// of another kind is refused.
std::vector<int> FacesOf(int plate, int part) {
  RequireKind(plate, Kind::Plate);
  std::vector<int> faces;
  for (const Member& member : MembersOf(plate))
    if (member.label == part) faces.push_back(member.entity);
  return faces;
}

// The plate of a face and its part there; item 0 when it is on none.
Member PlateOf(int face) {
  TheModel().Get<Face>(face);
  const std::vector<Member> places = PlacesOf(face, Kind::Plate);
  // One place is enough to look at: MakePlate and KYM_PLATE_add_border_faces refuse a face that is
  // on a plate already.
  return places.empty() ? Member{} : places.front();
}

// Checks the pairs of both sides before an item is made. With first side {1, 2} and second side
// {3}, both 1 and 2 must be opposed to 3, and 3 to one of them.
int MakePlate(std::span<const int> first, std::span<const int> second, int identifier) {
  Require(!first.empty() && !second.empty(), KYM::Error::WrongEntity);
  const auto stand = [](std::span<const int> side, std::span<const int> other) {
    for (const int face : side) {
      const auto pair = OffsetPairOf(face, KYM::Alignment::Opposed);
      Require(pair && std::ranges::any_of(other, [&](int partner) { return pair->Has(partner); }),
              KYM::Error::WrongEntity);
    }
  };
  // Asked both ways, since one way would miss a face of the second side that has no partner in the
  // first.
  stand(first, second), stand(second, first);
  std::vector<int> all(first.begin(), first.end());
  all.insert(all.end(), second.begin(), second.end());
  const int plate = MakeItem(Kind::Plate, CommonBodyOf(all), {identifier, 0});
  for (std::size_t i = 0; i < all.size(); ++i) {
    // Asked after the faces before it were added, so this finds a face that is given twice, on one
    // side or on both, as well as one from another plate.
    Require(PlateOf(all[i]).item == 0, KYM::Error::GivenTwice);
    // The sides stand one after the other in the list: with two faces in the first, places 0 and 1
    // go there and the rest to the second.
    AddMember(plate, all[i], i < first.size() ? PlatePart::First : PlatePart::Second);
  }
  return plate;
}

// Tries each face of the first side against each of the second and takes the first pair that is
// opposed at an offset within kFit. Where no pair is left, as after a change to the faces, it
// refuses instead of giving 0.
double ThicknessOf(int plate) {
  for (const int first : FacesOf(plate, PlatePart::First))
    for (const int second : FacesOf(plate, PlatePart::Second))
      if (const auto offset = OffsetBetween(first, second, KYM::Alignment::Opposed, kFit)) return *offset;
  Refuse(KYM::Error::CannotRebuild);
}

std::vector<int> PlatesOf(int joint) {
  RequireKind(joint, Kind::Joint);
  std::vector<int> plates;
  for (const Member& member : MembersOf(joint)) plates.push_back(member.entity);
  // Callers read places 0 and 1, so a joint that no longer has both plates is refused here.
  Require(plates.size() == 2, KYM::Error::WrongEntity);
  return plates;
}

std::vector<int> JointsOf(int plate) {
  RequireKind(plate, Kind::Plate);
  std::vector<int> joints;
  // Other items can hold a plate too, so the kind is asked. Spent joints are left out.
  for (const Member& place : PlacesOf(plate))
    if (KindOf(place.item) == Kind::Joint && !IsSpent(place.item)) joints.push_back(place.item);
  return joints;
}

// The place is an index into the item's integers. What stands there depends on the kind, so the
// kind is checked before it is read.
int AskInt(const char* function, int item, Kind kind, int place, int* value) {
  return AskCall(
      function,
      [&] {
        RequireKind(item, kind);
        Put(value, IntsOf(item)[place]);
      },
      item);
}

// Stores the value as given, which suits identifiers. An axis type has to be one of a list and so
// has a call of its own.
int ChangeInt(const char* function, int item, Kind kind, int place, int value) {
  return ChangeCall(
      function,
      [&] {
        RequireKind(item, kind);
        SetInt(item, place, value);
      },
      item, value);
}

int AskPart(const char* function, int face, BX_LOGICAL_t* answer, bool isBorder) {
  return AskCall(
      function,
      [&] {
        const Member place = PlateOf(face);
        // One answer for two questions. A side face gives false == isBorder, so it is a layer face
        // and no border face; a border face gives the reverse. A face on no plate is neither, as
        // its item is 0.
        Put(answer, BX_LOGICAL_t(place.item != 0 && (place.label == PlatePart::Border) == isBorder));
      },
      face);
}

}  // namespace

void LetLead(std::span<const int> faces) {
  const int plate = faces.empty() ? 0 : PlateOf(faces[0]).item;
  // The faces must be the whole second side, in any order. With sides {1, 2} and {3}, the list {3}
  // turns the plate, while {1} or {3, 1} leaves it alone, as does an empty list.
  if (plate == 0 || !std::ranges::is_permutation(faces, FacesOf(plate, PlatePart::Second))) return;
  for (const Member& member : MembersOf(plate)) {
    if (member.label == PlatePart::Border) continue;
    // A face changes its part by leaving the plate and joining it again under the other label.
    // Border faces belong to neither side and stay where they are.
    Leave(plate, member.entity);
    AddMember(plate, member.entity, member.label == PlatePart::First ? PlatePart::Second : PlatePart::First);
  }
}

// Goes from the plate of one face over its joints to the plate of the other. Border faces do not
// count, even where their plates are joined.
bool AreJoined(int face, int other) {
  const Member side = PlateOf(face), second = PlateOf(other);
  if (!side.item || !second.item || side.label == PlatePart::Border || second.label == PlatePart::Border) return false;
  return std::ranges::any_of(JointsOf(side.item),
                             [&](int joint) { return std::ranges::count(PlatesOf(joint), second.item) > 0; });
}

}  // namespace toolkit

using namespace toolkit;
using kernel::Given;
using kernel::HandOut;
using kernel::OutList;
using kernel::Put;

int KYM_FACE_make_plate(int count1, const int* side1, int count2, const int* side2, int identifier,
                        const KYM_options_s*, int* plate) {
  return ChangeCall(
      "KYM_FACE_make_plate", [&] { Put(plate, MakePlate(Given(count1, side1), Given(count2, side2), identifier)); },
      count1, count2, identifier);
}

int KYM_FACE_remove_from_plate(int count, const int* faces, const KYM_options_s*) {
  return ChangeCall(
      "KYM_FACE_remove_from_plate",
      [&] {
        for (const int face : Given(count, faces)) {
          // Asked anew for each face, as an earlier turn may have erased the plate. A face on no
          // plate is passed over without an error.
          const int plate = PlateOf(face).item;
          if (plate == 0) continue;
          Leave(plate, face);
          // Asked after each face that leaves, so that a spent plate does not stay behind in the
          // body.
          if (IsSpent(plate)) EraseItem(plate);
        }
      },
      count);
}

int KYM_FACE_ask_plate(int face, const KYM_options_s*, int* plate) {
  return AskCall(
      "KYM_FACE_ask_plate", [&] { Put(plate, PlateOf(face).item); }, face);
}

int KYM_FACE_is_layer_face(int face, const KYM_options_s*, BX_LOGICAL_t* isLayer) {
  return AskPart("KYM_FACE_is_layer_face", face, isLayer, false);
}

int KYM_FACE_is_border_face(int face, const KYM_options_s*, BX_LOGICAL_t* isBorder) {
  return AskPart("KYM_FACE_is_border_face", face, isBorder, true);
}

int KYM_PLATE_add_border_faces(int plate, int count, const int* faces, const KYM_options_s*) {
  return ChangeCall(
      "KYM_PLATE_add_border_faces",
      [&] {
        RequireKind(plate, Kind::Plate);
        for (const int face : Given(count, faces)) {
          // Refuses a face that is on a plate in whatever part, this plate included, and so also
          // one that stands twice in the list.
          Require(PlateOf(face).item == 0, KYM::Error::GivenTwice);
          // A plate belongs to one body, and its border faces must come from the same one.
          Require(BodyOf(face) == kernel::TheModel().Head(plate)->body, KYM::Error::DifferentBodies);
          kernel::AddMember(plate, face, PlatePart::Border);
        }
      },
      plate, count);
}

int KYM_PLATE_ask_layer_faces(int plate, const KYM_options_s*, int* count1, int** side1, int* count2, int** side2) {
  return AskCall(
      "KYM_PLATE_ask_layer_faces",
      [&] {
        // Both lists are sought before either is given, so a refusal in the second comes before
        // the first was handed out.
        OutList first(FacesOf(plate, PlatePart::First), count1, side1);
        OutList second(FacesOf(plate, PlatePart::Second), count2, side2);
        first.Give(), second.Give();
      },
      plate);
}

int KYM_PLATE_ask_border_faces(int plate, const KYM_options_s*, int* count, int** faces) {
  return AskCall(
      "KYM_PLATE_ask_border_faces", [&] { HandOut(FacesOf(plate, PlatePart::Border), count, faces); }, plate);
}

int KYM_PLATE_ask_joints(int plate, const KYM_options_s*, int* count, int** joints) {
  return AskCall(
      "KYM_PLATE_ask_joints", [&] { HandOut(JointsOf(plate), count, joints); }, plate);
}

int KYM_PLATE_ask_thickness(int plate, const KYM_options_s*, double* thickness) {
  return AskCall(
      "KYM_PLATE_ask_thickness", [&] { Put(thickness, ThicknessOf(plate)); }, plate);
}

int KYM_PLATE_ask_identifier(int plate, const KYM_options_s*, int* identifier) {
  return AskInt("KYM_PLATE_ask_identifier", plate, Kind::Plate, Identifier, identifier);
}

int KYM_PLATE_set_identifier(int plate, int identifier, const KYM_options_s*) {
  return ChangeInt("KYM_PLATE_set_identifier", plate, Kind::Plate, Identifier, identifier);
}

int KYM_BODY_find_plates_by_id(int body, int identifier, const KYM_options_s*, int* count, int** plates) {
  return AskCall(
      "KYM_BODY_find_plates_by_id", [&] { HandOut(ItemsIn(body, Kind::Plate, identifier), count, plates); }, body,
      identifier);
}

int KYM_BODY_find_joints_by_id(int body, int identifier, const KYM_options_s*, int* count, int** joints) {
  return AskCall(
      "KYM_BODY_find_joints_by_id", [&] { HandOut(ItemsIn(body, Kind::Joint, identifier), count, joints); }, body,
      identifier);
}

int KYM_PLATE_make_joint(int plate1, int plate2, int identifier, const KYM_PLATE_make_joint_o_s* options, int* joint) {
  return ChangeCall(
      "KYM_PLATE_make_joint",
      [&] {
        RequireKind(plate1, Kind::Plate), RequireKind(plate2, Kind::Plate);
        Require(plate1 != plate2, KYM::Error::GivenTwice);
        // The body of the first plate is the one the joint is made in, so the second must lie
        // there too.
        const int body = kernel::TheModel().Head(plate1)->body;
        Require(kernel::TheModel().Head(plate2)->body == body, KYM::Error::DifferentBodies);
        const auto chosen = kernel::Chosen(options);
        // With one type allowed, the type need not be stored: a joint's radius is the inner one.
        Require(chosen.radiusType == KYM::JointRadius::Inner, KYM::Error::WrongEntity);
        RequireAxisType(chosen.axisType);
        // Without hasRadius the field is not read and 0 is stored, so that a joint has a number
        // for KYM_JOINT_ask_radius to find.
        const double radius = chosen.hasRadius ? chosen.radius : 0;
        RequireRadius(radius);
        const int made = MakeItem(Kind::Joint, body, {identifier, chosen.axisType}, {radius});
        // Added in the order given, since PlatesOf goes by the order of the members and does not
        // look at their labels.
        kernel::AddMember(made, plate1, PlatePart::First);
        kernel::AddMember(made, plate2, PlatePart::Second);
        Put(joint, made);
      },
      plate1, plate2, identifier);
}

int KYM_JOINT_ask_plates(int joint, const KYM_options_s*, int* plate1, int* plate2) {
  return AskCall(
      "KYM_JOINT_ask_plates",
      [&] {
        // Both plates are found before either is put, so a joint that lost one writes neither
        // answer.
        const std::vector<int> plates = PlatesOf(joint);
        Put(plate1, plates[0]);
        Put(plate2, plates[1]);
      },
      joint);
}

int KYM_JOINT_ask_identifier(int joint, const KYM_options_s*, int* identifier) {
  return AskInt("KYM_JOINT_ask_identifier", joint, Kind::Joint, Identifier, identifier);
}

int KYM_JOINT_set_identifier(int joint, int identifier, const KYM_options_s*) {
  return ChangeInt("KYM_JOINT_set_identifier", joint, Kind::Joint, Identifier, identifier);
}

int KYM_JOINT_ask_radius(int joint, const KYM_options_s*, double* radius) {
  return AskCall(
      "KYM_JOINT_ask_radius",
      [&] {
        RequireKind(joint, Kind::Joint);
        Put(radius, RealsOf(joint)[0]);
      },
      joint);
}

int KYM_JOINT_set_radius(int joint, double radius, const KYM_options_s*) {
  return ChangeCall(
      "KYM_JOINT_set_radius",
      [&] {
        RequireKind(joint, Kind::Joint);
        RequireRadius(radius);
        // The radius is a joint's one real number, so the whole list is replaced by it.
        SetReals(joint, Kind::Joint, {radius});
      },
      joint, radius);
}

int KYM_JOINT_ask_axis_type(int joint, const KYM_options_s*, int* axisType) {
  return AskInt("KYM_JOINT_ask_axis_type", joint, Kind::Joint, AxisType, axisType);
}

int KYM_JOINT_set_axis_type(int joint, int axisType, const KYM_options_s*) {
  return ChangeCall(
      "KYM_JOINT_set_axis_type",
      [&] {
        RequireKind(joint, Kind::Joint);
        // Checked before it is stored, which ChangeInt would not do.
        RequireAxisType(axisType);
        SetInt(joint, AxisType, axisType);
      },
      joint, axisType);
}

int KYM_JOINT_delete(int joint, const KYM_options_s*) {
  return ChangeCall(
      "KYM_JOINT_delete",
      [&] {
        // Keeps a plate or a reference from being erased through this call.
        RequireKind(joint, Kind::Joint);
        EraseItem(joint);
      },
      joint);
}
