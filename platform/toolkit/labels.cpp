// Faces labelled as blends and chamfers, with the faces under them.
#include <algorithm>
#include <array>

#include "kernel/convert.h"
#include "toolkit/frame.h"
#include "toolkit/kym.h"
#include "toolkit/relations.h"

namespace toolkit {

using namespace kernel;

namespace {

enum LabelInt { ParameterType = FirstRelationInt, CrossSection, Convexity, SetCount, FirstOrientation };
constexpr int kMostSets = 30;  // a bit each: a face may stand in several sets

template <class Data>
void SetLabel(int face, int token, const Data* data, int crossSection, int convexity) {
  TheModel().Get<Face>(face);
  Require(data != nullptr);
  const auto sets = Given(data->underCount, data->unders);
  Require(sets.size() <= kMostSets);
  std::vector<Side> sides{{face, 0}};
  for (std::size_t set = 0; set < sets.size(); ++set)
    for (const int under : Given(sets[set].count, sets[set].array)) {
      TheModel().Get<Face>(under);
      Require(under != face, KYM::Error::WrongEntity);
      const auto known = std::ranges::find(sides, under, &Side::entity);
      (known == sides.end() ? sides.emplace_back(Side{under, 0}) : *known).label |= 1 << set;
    }
  std::vector<int> ints{data->parameterType, crossSection, convexity, static_cast<int>(sets.size())};
  if (data->orientations) ints.insert(ints.end(), data->orientations, data->orientations + sets.size());
  const auto parameters = Given(data->parameterCount, data->parameters);

  const std::vector<double> reals(parameters.begin(), parameters.end());
  if (token == KYM::Relation::Chamfer)
    for (const Member& old : RelationsOf(face, token)) {
      if (old.label != 0) continue;
      const std::vector<int>& own = IntsOf(old.item);
      const bool isSame =
          std::ranges::equal(std::span(own).subspan(FirstRelationInt), ints) && RealsOf(old.item) == reals &&
          std::ranges::equal(SidesOf(old.item), sides,
                             [](const Member& a, const Side& b) { return a.entity == b.entity && a.label == b.label; });
      Require(!isSame, KYM::Error::LabelIsThere);
    }
  // It is one thing or the other.
  for (const int other : {KYM::Relation::Blend, KYM::Relation::Chamfer})
    for (const Member& old : RelationsOf(face, other))
      if (old.label == 0) LeaveRelation(old);
  MakeRelation(token, ints, reals, sides);
}

void Unset(std::span<const int> faces, int token) {
  for (const int face : faces) {
    TheModel().Get<Face>(face);
    for (const Member& place : RelationsOf(face, token))
      if (place.label == 0) LeaveRelation(place);
  }
}

}  // namespace

std::optional<BlendLabel> LabelOf(int face, int token) {
  for (const Member& place : RelationsOf(face, token)) {
    if (place.label != 0) continue;
    const std::vector<int>& ints = IntsOf(place.item);
    BlendLabel label;
    label.unders.resize(ints[SetCount]);
    for (const Member& side : SidesOf(place.item))
      for (std::size_t set = 0; set < label.unders.size(); ++set)
        if (side.label >> set & 1) label.unders[set].push_back(side.entity);
    label.orientations.assign(ints.begin() + FirstOrientation, ints.end());
    label.parameterType = ints[ParameterType];
    label.parameters = RealsOf(place.item);
    label.crossSection = ints[CrossSection];
    label.convexity = ints[Convexity];
    return label;
  }
  return std::nullopt;
}

void SetChamferSizes(int face, const KYM_FACE_change_blend_o_s& change) {
  std::optional<BlendLabel> label = LabelOf(face, KYM::Relation::Chamfer);
  std::vector<double> sizes(change.parameters, change.parameters + change.parameterCount);
  if (!label || sizes.empty() || (label->parameterType == change.parameterType && label->parameters == sizes)) return;
  // The sizes belong to the sides as they were given.
  if (label->unders.size() == 2 && change.underCount == 2 && change.unders &&
      std::ranges::find(label->unders[1], change.unders[0]) != label->unders[1].end()) {
    std::ranges::reverse(label->unders);
    std::ranges::reverse(label->orientations);
  }
  std::vector<BX_ENTITY_array_s> sets;
  for (std::vector<int>& side : label->unders) sets.push_back({side.data(), static_cast<int>(side.size())});
  const KYM_chamfer_data_s data{.underCount = static_cast<int>(sets.size()),
                                .unders = sets.data(),
                                .orientations = label->orientations.empty() ? nullptr : label->orientations.data(),
                                .parameterType = change.parameterType,
                                .parameterCount = change.parameterCount,
                                .parameters = sizes.data()};
  SetLabel(face, KYM::Relation::Chamfer, &data, KYM::CrossSection::Chamfer, KYM::Convexity::Any);
}

std::vector<int> LabelledOn(int under, int token) {
  std::vector<int> faces;
  for (const Member& place : RelationsOf(under, token)) {
    if (place.label == 0) continue;
    for (const Member& side : SidesOf(place.item))
      if (side.label == 0) faces.push_back(side.entity);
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
