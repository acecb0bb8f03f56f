/*
 * Measures how faces lie over one another, and makes, asks and repairs the relations that rest on
 * it: offsets, coincident faces and the radii of blends. Measure samples one face against the
 * surface of another; OffsetBetween makes a signed distance of its answer, AreCoincident a yes or
 * no. MakeOffset and SetCoincident test the geometry this way before they store a relation, and
 * RepairRelation tests it again later, then corrects the stored number or takes the face out.
 * ShellOf goes from face to face through stored opposed offsets and smooth neighbours to gather
 * the two sides of a shell.
 */
#include "toolkit/shells.h"

#include <algorithm>
#include <set>

#include "kernel/convert.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Walk.h"
#include "toolkit/change/wishes/Wholes.h"
#include "toolkit/construction.h"
#include "toolkit/frame.h"
#include "toolkit/kym.h"
#include "toolkit/plates.h"

namespace toolkit {

using namespace kernel;

namespace {

// The order in which MakeOffset hands these two to MakeRelation, behind the common numbers; they
// must change together.
enum OffsetInt { AlignmentInt = FirstRelationInt, DominanceInt };
// A cosine of 0.9999 belongs to about 0.8 degrees, so faces that lean by less still pass.
constexpr double kLeaning = 1e-4;  // so much less than 1 is the cosine where a face does not lie over another one

// How high a face lies over another one, and whether both look the same way. None when it is no offset of it.
struct Over {
  double height = 0;
  bool isAligned = true;
};
// Takes nine points of the second face and measures each from the surface of the first, so the
// order of the two matters. The points come from the parameter box of the second face and may lie
// beyond its edges.
std::optional<Over> Measure(int first, int second, double tolerance) {
  const Model& model = TheModel();
  const Patch under = OutlineOf(model, first), over = OutlineOf(model, second);
  Require(under.surface && over.surface, KYM::Error::WrongEntity);
  const UvBox box = UvBoxOf(over);
  std::optional<Over> found;
  for (const double u : {0.1, 0.4, 0.8})
    for (const double v : {0.2, 0.5, 0.9}) {
      const Uv at{box.u.low + u * (box.u.high - box.u.low), box.v.low + v * (box.v.high - box.v.low)};
      const Vec3 p = over.surface->Point(at);
      // The height is turned round for a face that runs against its surface, so that the sign
      // follows the face and not the surface.
      const double height = under.forward ? under.surface->Height(p) : -under.surface->Height(p);
      const double facing = Dot(over.Normal(at), under.NormalAt(p));
      if (1 - std::abs(facing) > kLeaning) return std::nullopt;
      if (!found) found = Over{height, facing > 0};
      // The first point sets height and direction, and the other eight are held against it. With a
      // tolerance of 0.01 and a first height of 5, a point at 5.008 passes and one at 5.02 ends
      // the search with none. The height returned is that of the first point, not a mean.
      if (std::abs(height - found->height) > tolerance || (facing > 0) != found->isAligned) return std::nullopt;
    }
  return found;
}

// Faces that look in opposite ways count as well. Since the surface is measured and not the
// outline, two separate faces on one plane are coincident too.
bool AreCoincident(int a, int b) {
  const auto over = Measure(a, b, kFit);
  return over && std::abs(over->height) < kFit;
}

int AlignmentOf(int relation) { return IntsOf(relation, Kind::Relation)[AlignmentInt]; }

std::vector<Member> OffsetsOf(int face, int alignment) {
  // The result is not used; the call is there to make sure that the tag names a face.
  TheModel().Get<Face>(face);
  std::vector<Member> places = RelationsOf(face, KYM::Relation::Offset);
  std::erase_if(places, [&](const Member& place) { return AlignmentOf(place.item) != alignment; });
  return places;
}

// One relation for each surface among the first faces: what lies on one side of a relation moves as one.
void MakeOffset(int body, const KYM_offset_relation_s& wish, const KYM_BODY_make_offset_o_s& options) {
  const auto givenFirst = Given(wish.firstCount, wish.first), givenSecond = Given(wish.secondCount, wish.second);
  Require(!givenFirst.empty() && !givenSecond.empty(), KYM::Error::WrongEntity);
  std::vector<int> first(givenFirst.begin(), givenFirst.end()), second(givenSecond.begin(), givenSecond.end());
  // At least kFit, however small the given tolerances are.
  const double deviation = std::max({options.tolerance, options.maximumDeviation, kFit});
  // Each round takes out the leader and whatever belongs to its surface, so the loop ends. Say A
  // and B share a plane, C lies 10 higher and the offset is 3, all aligned: D at 3 goes with A and
  // B, E at 13 with C, which makes two relations. A face at 7 fits neither and stays in the second
  // list, which fails the call.
  while (!first.empty()) {
    const int leader = first.front();
    std::vector<Side> sides;
    const auto take = [&](std::vector<int>& faces, int label, int alignment, double distance) {
      return std::erase_if(faces, [&](int face) {
        // The leader is not measured against itself; its distance is 0 by definition, so the first
        // take always removes it.
        const auto offset = face == leader ? 0 : OffsetBetween(leader, face, alignment, deviation);
        const bool isMeant = offset && std::abs(*offset - distance) <= deviation;
        if (isMeant) sides.push_back({face, label});
        return isMeant;
      });
    };
    take(first, FirstSide, KYM::Alignment::Aligned, 0);
    // Each surface among the first faces needs at least one second face of its own at the wanted
    // distance.
    Require(take(second, SecondSide, options.alignment, wish.offset) > 0, KYM::Error::CannotRebuild);
    // A face may stand in one offset relation of each alignment, as OffsetPairOf reads just the
    // first it finds. Old ones must be left before the new one is made, or the faces would leave
    // the new one too. They are asked anew for each side, because leaving may erase a relation
    // that several sides share.
    for (const Side& side : sides)
      for (const Member& old : OffsetsOf(side.entity, options.alignment)) LeaveRelation(old);
    const int relation = MakeRelation(KYM::Relation::Offset, {options.alignment, wish.dominance}, {wish.offset}, sides);
    const std::vector<int> family = FamilyOf(body);
    // MakeRelation has made sure that all sides share one head, so it is enough to look for the
    // body of one part in the family.
    Require(std::ranges::find(family, TheModel().Head(relation)->body) != family.end(), KYM::Error::DifferentBodies);
  }
  Require(second.empty(), KYM::Error::CannotRebuild);
  if (wish.dominance == KYM::Dominance::First) LetLead(givenFirst);
}

// The faces that go on smoothly behind the edges of a face.
std::vector<int> SmoothNeighbours(int face) {
  const Model& model = TheModel();
  std::vector<int> neighbours;
  const Patch own = OutlineOf(model, face);
  for (const int loop : Items(model, kLoops, model.Get<Face>(face)))
    for (const int fin : FinsIn(model, model.Get<Loop>(loop))) {
      const Edge& edge = model.Get<Edge>(model.Get<Fin>(fin).edge);
      const CurvePtr& curve = CurveOf(model, edge);
      if (!curve) continue;
      const Vec3 middle = curve->Point((edge.t0 + edge.t1) / 2);
      for (const int beside : FinsOn(model, edge)) {
        const int other = FaceOf(model, model.Get<Fin>(beside));
        if (other != face && AreSmoothAt(middle, own, OutlineOf(model, other))) neighbours.push_back(other);
      }
    }
  return neighbours;
}

// The opposed relation of a face with all that go on smoothly at the same thickness, its own side first.
OffsetPair ShellOf(int face) {
  const auto start = OffsetPairOf(face, KYM::Alignment::Opposed);
  if (!start) return {};
  OffsetPair shell;
  shell.offset = start->offset;
  const auto add = [](std::vector<int>& side, const std::vector<int>& faces) {
    for (const int other : faces)
      if (std::ranges::find(side, other) == side.end()) side.push_back(other);
  };
  add(shell.first, {face});
  // The list grows while it is walked, so it goes by index: a push_back may move the elements and
  // spoil iterators. No face enters twice, so the walk ends.
  for (std::size_t i = 0; i < shell.first.size(); ++i) {
    // Used without a test because each face in this list has an opposed relation: the start was
    // checked, partners share a relation with a face of the list, and neighbours are checked
    // before they are added.
    const auto pair = OffsetPairOf(shell.first[i], KYM::Alignment::Opposed);
    // A face may stand on the second side of its own relation. The two sides are then swapped, so
    // that the shell's first side stays the side of the face that was asked.
    const bool isFirst = std::ranges::find(pair->first, shell.first[i]) != pair->first.end();
    add(shell.first, isFirst ? pair->first : pair->second);
    add(shell.second, isFirst ? pair->second : pair->first);
    for (const int neighbour : SmoothNeighbours(shell.first[i])) {
      const auto next = OffsetPairOf(neighbour, KYM::Alignment::Opposed);
      // At an offset of 2 a smooth neighbour that also has 2 joins and the walk goes on from it;
      // one with 3 ends the shell there.
      if (next && std::abs(next->offset - shell.offset) < kFit) add(shell.first, {neighbour});
    }
  }
  return shell;
}

// The face itself is among them, since all sides of its relation are told; without a relation the
// list is empty.
std::vector<int> CoincidentWith(int face) {
  std::vector<int> faces;
  for (const Member& place : RelationsOf(face, KYM::Relation::Coincident))
    for (const Member& side : SidesOf(place.item)) faces.push_back(side.entity);
  return faces;
}

// Joins the given faces with all partners they already have. If A and B are related and B and C
// are given, the old relation goes and one of B, C and A takes its place. Old partners are taken
// over unmeasured, and the given ones are compared with the first of them, not pair by pair.
void SetCoincident(std::span<const int> faces) {
  std::vector<Side> sides;
  const auto add = [&](int face) {
    if (std::ranges::find(sides, face, &Side::entity) == sides.end()) sides.push_back({face, 0});
  };
  for (const int face : faces) {
    TheModel().Get<Face>(face);
    Require(AreCoincident(faces[0], face), KYM::Error::NotCoincident);
    add(face);
  }
  for (const int face : faces) {
    // Partners must be gathered before the relation that names them is erased.
    for (const int other : CoincidentWith(face)) add(other);
    for (const Member& place : RelationsOf(face, KYM::Relation::Coincident)) EraseRelation(place.item);
  }
  if (sides.size() > 1) MakeRelation(KYM::Relation::Coincident, {}, {}, sides);
}

bool RepairOffset(const Member& place) {
  const int alignment = AlignmentOf(place.item);
  const std::vector<Member> sides = SidesOf(place.item);
  // Where a face stands by its nearest partner, each second face as the offset of a first one.
  const auto offsetOf = [&](const Member& face, const double* wanted) -> std::optional<double> {
    std::optional<double> found;
    for (const Member& partner : sides) {
      if (partner.label == face.label) continue;
      const bool isFirst = face.label == FirstSide;
      // The first side is the one measured from, whichever of the two is being asked about; for
      // aligned faces the other order would turn the sign.
      const auto offset = OffsetBetween(isFirst ? face.entity : partner.entity, isFirst ? partner.entity : face.entity,
                                        alignment, kFit);
      // With a wanted distance, one partner at that distance is enough. Without one, the first
      // partner that gives an offset at all decides.
      if (offset && wanted && std::abs(*offset - *wanted) < kFit) return offset;
      if (offset && !wanted && !found) found = offset;
    }
    return found;
  };
  const double stored = RealsOf(place.item)[0];
  if (offsetOf(place, &stored)) return false;
  // The new distance is stored only if each side has a partner at it. When a lone pair goes from 3
  // to 5, the relation becomes 5. When one of two second faces goes to 5 and the other stays at 3,
  // the one that moved leaves and the rest keep 3.
  const auto measured = offsetOf(place, nullptr);
  if (measured &&
      std::ranges::all_of(sides, [&](const Member& side) { return offsetOf(side, &*measured).has_value(); }))
    SetRelationReals(place.item, {*measured});
  else
    LeaveRelation(place);
  return true;
}

// Of a round blend; 0 where the surface does not tell, none for what cannot be one.
std::optional<double> RadiusOf(int face) {
  const SurfacePtr& surface = SurfaceOf(TheModel(), TheModel().Get<Face>(face));
  if (const auto* cylinder = As<Cylinder>(surface)) return cylinder->radius;
  if (const auto* sphere = As<Sphere>(surface)) return sphere->radius;
  if (const auto* torus = As<Torus>(surface)) return torus->minor;
  if (const auto* blend = As<BlendSurface>(surface)) return std::abs(blend->radii[0]);
  return As<Plane>(surface) || As<Cone>(surface) ? std::nullopt : std::optional(0.0);
}

bool RepairBlend(const Member& place) {
  // Another label marks a face the blend rests on, which has no radius to compare.
  if (place.label != 0) return false;
  const auto radius = RadiusOf(place.entity);
  if (!radius) return LeaveRelation(place), true;
  std::vector<double> parameters = RealsOf(place.item);
  // A radius of 0 tells nothing, so the stored numbers stay. Otherwise all of them get the one
  // measured: {2, 2} on a cylinder of radius 3 becomes {3, 3}.
  if (*radius == 0 || std::ranges::all_of(parameters, [&](double r) { return std::abs(r - *radius) < kFit; }))
    return false;
  SetRelationReals(place.item, std::vector(parameters.size(), *radius));
  return true;
}

// One other face that still coincides is enough to stay; without any, this face alone is taken
// out.
bool RepairCoincident(const Member& place) {
  const auto isBeside = [&](const Member& side) {
    return side.entity != place.entity && AreCoincident(side.entity, place.entity);
  };
  if (HasSide(place.item, isBeside)) return false;
  LeaveRelation(place);
  return true;
}

}  // namespace

std::optional<double> OffsetBetween(int first, int second, int alignment, double tolerance) {
  const auto over = Measure(first, second, tolerance);
  const bool isAligned = alignment == KYM::Alignment::Aligned;
  if (!over || over->isAligned != isAligned) return std::nullopt;
  // Opposed faces get the sign turned: a measured height of -2 is an offset of 2.
  return isAligned ? over->height : -over->height;
}

bool OffsetPair::Has(int face) const {
  return std::ranges::find(first, face) != first.end() || std::ranges::find(second, face) != second.end();
}

std::optional<OffsetPair> OffsetPairOf(int face, int alignment) {
  // Extracted relations are not seen here, so such a face has no pair until they are restored.
  const std::vector<Member> places = OffsetsOf(face, alignment);
  if (places.empty()) return std::nullopt;
  OffsetPair pair;
  for (const Member& side : SidesOf(places[0].item))
    (side.label == FirstSide ? pair.first : pair.second).push_back(side.entity);
  pair.offset = RealsOf(places[0].item)[0];
  pair.dominance = IntsOf(places[0].item)[DominanceInt];
  return pair;
}

// The place must belong to a live relation, since its token is read first. Chamfers are repaired
// from their own face and not from an under; kinds without a case are left as they are and count
// as in line.
bool RepairRelation(const Member& place) {
  switch (TokenOf(place.item)) {
    case KYM::Relation::Offset:
      return RepairOffset(place);
    case KYM::Relation::Blend:
      return RepairBlend(place);
    case KYM::Relation::Chamfer:
      return place.label == 0 && RepairChamfer(place.entity);
    case KYM::Relation::Coincident:
      return RepairCoincident(place);
    default:
      return false;
  }
}

}  // namespace toolkit

using namespace toolkit;
using kernel::Given;
using kernel::HandOut;
using kernel::OutList;
using kernel::Put;

int KYM_BODY_make_offset(int body, int count, const KYM_offset_relation_s* relations,
                         const KYM_BODY_make_offset_o_s* options) {
  return ChangeCall(
      "KYM_BODY_make_offset",
      [&] {
        const auto chosen = kernel::Chosen(options);
        Require(chosen.alignment == KYM::Alignment::Opposed || chosen.alignment == KYM::Alignment::Aligned);
        kernel::TheModel().Get<kernel::Body>(body);
        // The wishes are carried out in order. One that names a face of an earlier wish takes it
        // out of the relation just made, as both have the same alignment.
        for (const KYM_offset_relation_s& relation : Given(count, relations)) MakeOffset(body, relation, chosen);
      },
      body, count);
}

int KYM_FACE_find_offset_relns(int face, const KYM_FACE_find_offset_relns_o_s* options,
                               KYM_FACE_find_offset_relns_r_s* result) {
  return AskCall(
      "KYM_FACE_find_offset_relns",
      [&] {
        const auto pair = OffsetPairOf(face, kernel::Chosen(options).alignment);
        if (!result) return;
        KYM_FACE_find_offset_relns_r_s filled;
        kernel::Arrays arrays;
        if (pair) {
          KYM_offset_relation_s record;
          record.first = arrays.Copy(pair->first), record.firstCount = static_cast<int>(pair->first.size());
          record.second = arrays.Copy(pair->second), record.secondCount = static_cast<int>(pair->second.size());
          record.offset = pair->offset, record.dominance = pair->dominance;
          // There is one record at most, as OffsetPairOf reads one relation; a face without any
          // gives a count of 0 and is no error.
          filled = {1, arrays.Copy(std::vector{record})};
        }
        arrays.Keep();
        *result = filled;
      },
      face);
}

int KYM_FACE_find_offset_relns_r_f(KYM_FACE_find_offset_relns_r_s* result) {
  if (!result) return KYM::Error::Ok;
  // The face arrays are reached through the records, so they go before the list that holds these.
  for (int i = 0; i < result->count; ++i) {
    kernel::Free(result->relations[i].first);
    kernel::Free(result->relations[i].second);
  }
  kernel::Free(result->relations);
  *result = {};
  return KYM::Error::Ok;
}

int KYM_FACE_find_shell_sides(int face, int* count1, int** side1, int* count2, int** side2, double* thickness) {
  return AskCall(
      "KYM_FACE_find_shell_sides",
      [&] {
        // A face without an opposed offset gives two empty lists, not an error.
        const OffsetPair shell = ShellOf(face);
        OutList first(shell.first, count1, side1), second(shell.second, count2, side2);
        first.Give(), second.Give();
        Put(thickness, shell.offset);
      },
      face);
}

int KYM_FACE_find_shell_partners(int face, int* status, int* count, int** faces, double* distance) {
  return AskCall(
      "KYM_FACE_find_shell_partners",
      [&] {
        // The partners are those of the whole shell, gathered across smooth neighbours, and not
        // just the faces opposite the one given.
        const OffsetPair shell = ShellOf(face);
        HandOut(shell.second, count, faces);
        Put(status, int(shell.second.empty() ? KYM::ShellPartner::None : KYM::ShellPartner::Found));
        Put(distance, shell.offset);
      },
      face);
}

int KYM_FACE_remove_shell_relns(int face, const KYM_options_s*) {
  return ChangeCall(
      "KYM_FACE_remove_shell_relns",
      [&] {
        kernel::TheModel().Get<kernel::Face>(face);
        // Takes the face out of aligned offsets as well as opposed ones. Having none is no error
        // here.
        for (const Member& place : RelationsOf(face, KYM::Relation::Offset)) LeaveRelation(place);
      },
      face);
}

int KYM_FACE_ask_coincident(int face, const KYM_options_s*, int* count, int** faces) {
  return AskCall(
      "KYM_FACE_ask_coincident", [&] { HandOut(CoincidentWith(face), count, faces); }, face);
}

int KYM_FACE_ask_pieces(int face, const KYM_options_s*, int* count, int** faces) {
  return AskCall(
      "KYM_FACE_ask_pieces", [&] { HandOut(PiecesOfRound(face), count, faces); }, face);
}

int KYM_FACE_set_coincident(int count, const int* faces, const KYM_options_s*) {
  return ChangeCall(
      "KYM_FACE_set_coincident", [&] { SetCoincident(Given(count, faces)); }, count);
}

int KYM_FACE_remove_coi_relns(int count, const int* faces, const KYM_options_s*) {
  return ChangeCall(
      "KYM_FACE_remove_coi_relns",
      [&] {
        // Relations are asked anew for each face: if both faces of a pair are given, the first one
        // leaving erases the relation and the second finds none. Faces that are not given stay
        // related while two of them are left.
        for (const int face : Given(count, faces))
          for (const Member& place : RelationsOf(face, KYM::Relation::Coincident)) LeaveRelation(place);
      },
      count);
}
