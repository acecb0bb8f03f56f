// Faces labelled as blends and chamfers, with the faces under them.
#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <set>

#include "kernel/convert.h"
#include "kernel/topology/Walk.h"
#include "toolkit/change/placing/Blends.h"
#include "toolkit/frame.h"
#include "toolkit/identify.h"
#include "toolkit/kym.h"
#include "toolkit/relations.h"
#include "toolkit/shells.h"

namespace toolkit {

using namespace kernel;

namespace {

// Places in the list of integers that SetLabel writes and LabelOf reads, so the order here and the
// order in SetLabel have to agree. From FirstOrientation on there is one orientation for each set,
// or nothing where none were given.
enum LabelInt { ParameterType = FirstRelationInt, CrossSection, Convexity, SetCount, FirstOrientation };
// The sets of a side are bits in an int: set 0 is 1 << 0, set 29 is 1 << 29, which keeps the mask
// positive.
constexpr int kMostSets = 30;  // a bit each: a face may stand in several sets

// Compares a stored label with new data. The faces of one set may stand in another order, but the
// sets themselves, the orientations and the parameters must agree place by place, and the
// parameters exactly, without a tolerance.
template <class Data>
bool Tells(const BlendLabel& label, const Data& data, int crossSection, int convexity) {
  const auto isSame = [](const std::vector<int>& side, const BX_ENTITY_array_s& given) {
    return std::ranges::is_permutation(side, Given(given.count, given.array));
  };
  // Orientations come without a count of their own: there is one for each set, and a null pointer
  // stands for none.
  const auto orientations = Given(data.orientations ? data.underCount : 0, data.orientations);
  return label.parameterType == data.parameterType && label.crossSection == crossSection &&
         label.convexity == convexity && std::ranges::equal(label.orientations, orientations) &&
         std::ranges::equal(label.parameters, Given(data.parameterCount, data.parameters)) &&
         std::ranges::equal(label.unders, Given(data.underCount, data.unders), isSame);
}

// Stores the label as a relation in which the labelled face has label 0 and each face under it has
// a mask of the sets it is in. The checks come first, then the old label goes, then the new one is
// made.
template <class Data>
void SetLabel(int face, int token, const Data* data, int crossSection, int convexity) {
  TheModel().Get<Face>(face);
  Require(data != nullptr);
  const auto sets = Given(data->underCount, data->unders);
  Require(sets.size() <= kMostSets);
  // The labelled face has label 0, and by that the readers below know it from the faces under it,
  // whose masks have at least one bit.
  std::vector<Side> sides{{face, 0}};
  for (std::size_t set = 0; set < sets.size(); ++set)
    for (const int under : Given(sets[set].count, sets[set].array)) {
      TheModel().Get<Face>(under);
      // Without this the face would be found as the first side and its 0 turned into a mask, so
      // that no side would be the labelled one.
      Require(under != face, KYM::Error::WrongEntity);
      // A face in several sets keeps one side and gathers bits: in sets 0 and 2 it gets 1 | 4 = 5.
      const auto known = std::ranges::find(sides, under, &Side::entity);
      (known == sides.end() ? sides.emplace_back(Side{under, 0}) : *known).label |= 1 << set;
    }
  std::vector<int> ints{data->parameterType, crossSection, convexity, static_cast<int>(sets.size())};
  if (data->orientations) ints.insert(ints.end(), data->orientations, data->orientations + sets.size());
  const auto parameters = Given(data->parameterCount, data->parameters);

  const std::vector<double> reals(parameters.begin(), parameters.end());
  // A chamfer that says just what is there already is refused, while an equal blend simply
  // replaces the old one. A label that LabelOf no longer tells, as one that lost a side, may be
  // set again.
  if (token == KYM::Relation::Chamfer) {
    const std::optional<BlendLabel> known = LabelOf(face, token);
    Require(!known || !Tells(*known, *data, crossSection, convexity), KYM::Error::LabelIsThere);
  }
  // It is one thing or the other.
  for (const int other : {KYM::Relation::Blend, KYM::Relation::Chamfer})
    for (const Member& old : RelationsOf(face, other))
      if (old.label == 0) LeaveRelation(old);
  // Made after the old labels are left: the loop above would take the new one off too, as its face
  // also has label 0.
  MakeRelation(token, ints, reals, sides);
}

// Takes the label off where the face is the labelled one. Where it lies under another face its
// mask is not 0, so that relation stays.
void Unset(std::span<const int> faces, int token) {
  for (const int face : faces) {
    TheModel().Get<Face>(face);
    for (const Member& place : RelationsOf(face, token))
      if (place.label == 0) LeaveRelation(place);
  }
}

// Goes from the loops of the face over their fins to the edges, and from there to the faces of all
// fins on each edge. The set keeps a neighbour once, however many edges it shares.
std::set<int> FacesBeside(int face) {
  const Model& model = TheModel();
  std::set<int> beside;
  for (const int loop : Items(model, kLoops, model.Get<Face>(face)))
    for (const int fin : FinsIn(model, model.Get<Loop>(loop)))
      for (const int other : FinsOn(model, model.Get<Edge>(model.Get<Fin>(fin).edge)))
        beside.insert(FaceOf(model, model.Get<Fin>(other)));
  // The face's own fins lie on the same edges, so the walk finds the face itself as well.
  beside.erase(face);
  return beside;
}

// A piece of a face that has been divided rests on what it touches. False where that is nothing on a side.
bool KeepBeside(int piece, std::vector<std::vector<int>>& unders) {
  const std::set<int> beside = FacesBeside(piece);
  // With sides {5, 6} and {7}, a piece that touches 5 and 7 keeps {5} and {7}. One that touches 5
  // and 6 loses its whole second side, and the answer is false.
  for (std::vector<int>& side : unders) std::erase_if(side, [&beside](int under) { return !beside.contains(under); });
  return std::ranges::none_of(unders, &std::vector<int>::empty);
}

// Where a chamfer meets a side of its label, and with which face.
struct Contact {
  int face;
  // In the order start, middle, end: MeasureChamfer takes the middle from place 1.
  Vec3 places[3];  // the ends of the edge and its middle
};
// Takes the first edge that the chamfer shares with a face of the side and looks no further. None
// where no such edge has a curve, since the places are points on it.
std::optional<Contact> ContactWith(int chamfer, const std::vector<int>& side) {
  const Model& model = TheModel();
  for (const int loop : Items(model, kLoops, model.Get<Face>(chamfer)))
    for (const int fin : FinsIn(model, model.Get<Loop>(loop))) {
      const Edge& edge = model.Get<Edge>(model.Get<Fin>(fin).edge);
      const CurvePtr& curve = CurveOf(model, edge);
      for (const int other : FinsOn(model, edge)) {
        const int face = FaceOf(model, model.Get<Fin>(other));
        if (curve && std::ranges::count(side, face))
          return Contact{face, {curve->Point(edge.t0), curve->Point((edge.t0 + edge.t1) / 2), curve->Point(edge.t1)}};
      }
    }
  return std::nullopt;
}

// None for what is no chamfer of one width between two sides.
std::optional<std::array<double, 2>> MeasureChamfer(int face, const BlendLabel& label) {
  if (label.unders.size() != 2) return std::nullopt;
  const std::optional<Contact> contacts[] = {ContactWith(face, label.unders[0]), ContactWith(face, label.unders[1])};
  if (!contacts[0] || !contacts[1]) return std::nullopt;
  double heights[2];
  for (int i = 0; i < 2; ++i) {
    // The edge on one side is measured from the surface of the other. Where a square corner is cut
    // 2 back along the top and 3 down the side, the edge on top lies 2 from the side face and the
    // edge on the side 3 from the top.
    const SurfacePtr& across = SurfaceOf(TheModel(), TheModel().Get<Face>(contacts[1 - i]->face));
    heights[i] = across->Height(contacts[i]->places[1]);
    for (const Vec3& place : contacts[i]->places)
      if (std::abs(across->Height(place) - heights[i]) > kFit) return std::nullopt;
  }
  // The angle is that between the faces, not between their outward directions: square faces give
  // acos(0), 90 degrees, and faces that run on flat give acos(-1), 180. The clamp keeps rounding
  // from taking the value past 1, where acos has no answer.
  const Vec3 first = OutwardAt(contacts[0]->face, contacts[0]->places[1]);
  const Vec3 second = OutwardAt(contacts[1]->face, contacts[1]->places[1]);
  const double angle = std::acos(std::clamp(-Dot(first, second), -1.0, 1.0));
  // The sine is near 0 both at 0 and at 180 degrees: sides so nearly parallel have no corner to
  // measure sizes from.
  if (std::sin(angle) < kSmooth) return std::nullopt;
  return SizesOfChamfer(label.parameterType, heights, angle, SurfaceOf(TheModel(), TheModel().Get<Face>(face)));
}

// Writes a label back through SetLabel. The sets point into the vectors of the label, so it must
// stay as it is until the call is done. As SetLabel refuses a chamfer that is there already, the
// callers come here with changed sizes or a changed type.
void LabelChamfer(int face, BlendLabel& label) {
  std::vector<BX_ENTITY_array_s> sets;
  for (std::vector<int>& side : label.unders) sets.push_back({side.data(), static_cast<int>(side.size())});
  const KYM_chamfer_data_s data{.underCount = static_cast<int>(sets.size()),
                                .unders = sets.data(),
                                .orientations = label.orientations.empty() ? nullptr : label.orientations.data(),
                                .parameterType = label.parameterType,
                                .parameterCount = static_cast<int>(label.parameters.size()),
                                .parameters = label.parameters.data()};
  SetLabel(face, KYM::Relation::Chamfer, &data, KYM::CrossSection::Chamfer, KYM::Convexity::Any);
}

}  // namespace

// Turns the masks back into sets: a side with 5 goes into sets 0 and 2. None where the face has no
// such label, or where the label lost what it rests on.
std::optional<BlendLabel> LabelOf(int face, int token) {
  for (const Member& place : RelationsOf(face, token)) {
    if (place.label != 0) continue;
    const std::vector<int>& ints = IntsOf(place.item);
    BlendLabel label;
    label.unders.resize(ints[SetCount]);
    int pieces = 0;
    for (const Member& side : SidesOf(place.item)) {
      // More than one side with label 0 means that the labelled face was divided and its pieces
      // share the relation.
      if (side.label == 0) ++pieces;
      for (std::size_t set = 0; set < label.unders.size(); ++set)
        if (side.label >> set & 1) label.unders[set].push_back(side.entity);
    }
    // Each piece is told with the faces it touches, though the relation keeps them all. An
    // undivided face keeps its faces without being asked whether it touches them.
    if (pieces > 1 && !KeepBeside(face, label.unders)) return std::nullopt;
    // Without a side, as the countersink in a plate that got too thin for the hole below it, it is a plain face.
    const bool isOpen = std::ranges::any_of(label.unders, &std::vector<int>::empty);
    // An undivided blend is still told with an empty side; a chamfer is not, as its sizes are
    // measured between its sides.
    if (token == KYM::Relation::Chamfer && isOpen) return std::nullopt;
    label.orientations.assign(ints.begin() + FirstOrientation, ints.end());
    label.parameterType = ints[ParameterType];
    label.parameters = RealsOf(place.item);
    label.crossSection = ints[CrossSection];
    label.convexity = ints[Convexity];
    return label;
  }
  return std::nullopt;
}

// Gives a labelled chamfer new sizes. Nothing happens without a label, without sizes, or where
// type and sizes are already the same.
void SetChamferSizes(int face, const KYM_FACE_change_blend_o_s& change) {
  std::optional<BlendLabel> label = LabelOf(face, KYM::Relation::Chamfer);
  std::vector<double> sizes(change.parameters, change.parameters + change.parameterCount);
  if (!label || sizes.empty() || (label->parameterType == change.parameterType && label->parameters == sizes)) return;
  // The sizes belong to the sides as they were given.
  if (label->unders.size() == 2 && change.underCount == 2 && change.unders &&
      std::ranges::find(label->unders[1], change.unders[0]) != label->unders[1].end()) {
    // If the label has sides A and B and the change names B first, the sides become B and A, so
    // that sizes 2 and 3 mean 2 for B. Orientations go by set and have to turn with them.
    std::ranges::reverse(label->unders);
    std::ranges::reverse(label->orientations);
  }
  label->parameterType = change.parameterType;
  label->parameters = sizes;
  LabelChamfer(face, *label);
}

// One size may be told for both sides.
bool RepairChamfer(int face) {
  std::optional<BlendLabel> label = LabelOf(face, KYM::Relation::Chamfer);
  // The label is measured on the model as it now stands and rewritten where a size is off by kFit
  // or more. True means that it was rewritten.
  const auto sizes = label ? MeasureChamfer(face, *label) : std::nullopt;
  if (!sizes || label->parameters.empty()) return false;
  const auto isNear = [](double a, double b) { return std::abs(a - b) < kFit; };
  const auto [first, second] = *sizes;
  // With one stored size, front and back are the same number, so both measured sizes are held
  // against it. The check for empty above has to come first.
  if (isNear(first, label->parameters.front()) && isNear(second, label->parameters.back())) return false;
  const bool isOne = label->parameters.size() == 1 && isNear(first, second);
  // A single size stays single while both sides agree: 2 becomes 3 where 3 and 3 are measured, but
  // 3 and 4 where those are.
  label->parameters = isOne ? std::vector{first} : std::vector{first, second};
  LabelChamfer(face, *label);
  return true;
}

// The way back from LabelOf: finds the faces whose labels rest on the given one.
std::vector<int> LabelledOn(int under, int token) {
  // Also true for a piece that has no label left. LabelOf has already dropped the faces that the
  // piece does not touch.
  const auto restsElsewhere = [&](int face) {
    const std::optional<BlendLabel> label = LabelOf(face, token);
    return !label || std::ranges::none_of(label->unders, [under](const std::vector<int>& side) {
      return std::ranges::count(side, under) > 0;
    });
  };
  std::vector<int> faces;
  // Filled at the first divided label, and then used for the others, as undivided ones need no
  // walk.
  std::optional<std::set<int>> beside;
  for (const Member& place : RelationsOf(under, token)) {
    // With label 0 the face is itself the labelled one here, not one that lies under it.
    if (place.label == 0) continue;
    std::vector<int> pieces;
    for (const Member& side : SidesOf(place.item))
      if (side.label == 0) pieces.push_back(side.entity);
    if (pieces.size() > 1) {
      if (!beside) beside = FacesBeside(under);
      std::erase_if(pieces, [&](int piece) { return !beside->contains(piece) || restsElsewhere(piece); });
    }
    faces.insert(faces.end(), pieces.begin(), pieces.end());
  }
  return faces;
}

}  // namespace toolkit

using namespace toolkit;
using kernel::Given;

int KYM_FACE_set_blend(int face, const KYM_blend_data_s* blend, const KYM_options_s*) {
  return ChangeCall(
      "KYM_FACE_set_blend",
      [&] {
        // The members are read before SetLabel can refuse a null, so a null pointer gets zeros
        // here.
        SetLabel(face, KYM::Relation::Blend, blend, blend ? blend->crossSection : 0, blend ? blend->convexity : 0);
      },
      face);
}

int KYM_FACE_set_chamfer(int face, const KYM_chamfer_data_s* chamfer, const KYM_options_s*) {
  return ChangeCall(
      "KYM_FACE_set_chamfer",
      [&] { SetLabel(face, KYM::Relation::Chamfer, chamfer, KYM::CrossSection::Chamfer, KYM::Convexity::Any); }, face);
}

int KYM_FACE_unset_blends(int count, const int* faces, const KYM_options_s*) {
  return ChangeCall(
      "KYM_FACE_unset_blends", [&] { Unset(Given(count, faces), KYM::Relation::Blend); }, count);
}

int KYM_FACE_unset_chamfers(int count, const int* faces, const KYM_options_s*) {
  return ChangeCall(
      "KYM_FACE_unset_chamfers", [&] { Unset(Given(count, faces), KYM::Relation::Chamfer); }, count);
}
