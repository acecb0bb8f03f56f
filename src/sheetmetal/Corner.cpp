/*
 * Keeps a corner's settings and its tie to the complex feature that holds its thickness faces in
 * the model. The settings, the feature's tag and the two base references sit in one State, which
 * CopyStateTo and RestoreStateFrom move as a whole. The faces are not stored here: GetFacesByLabel
 * reads them from the feature, and GetThicknessFaces and InsertPlates build on that. TestGetCPF
 * turns a dead tag into 0 before the feature is asked for faces. An attribute on the feature holds
 * the tags of the corner and its interaction, and leads from a feature back to its corner.
 */
#include "sheetmetal/Corner.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "features/ModelDataCache.h"
#include "geometry/ValueOrderings.h"
#include "host/StaticData.h"
#include "interaction/FilterCornerCPFs.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/base/NamedObjects.h"

namespace VOVERAD019 {
namespace {

// Of the attribute that ties the feature to the corner, and to the interaction that made it.
enum CornerField : int { CornerVersionField, TagsField };
constexpr int kAttributeVersion = 2;  // older ones name no interaction

}  // namespace

Corner::Corner(Interaction* interaction) : SerializableObject(interaction, QOR::ObjectTypeCorner) {
  // The gap starts at ten times the modelling tolerance, so a tolerance of 0.001 gives 0.01. Clone
  // passes no interaction, and then the gap stays 0 until a state is copied in.
  if (interaction) state_.gapSize = 10 * BaseOf(interaction)->GetModellingTolerance();
}

// Leaves the feature in the model. A copy of the state carries the same feature tag, so deleting a
// copy must not take the feature away; Destroy does that.
Corner::~Corner() = default;

Corner* Corner::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new Corner(interaction), io) : nullptr;
}

bool Corner::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  SerializableObject::CheckValidity(invalid, types);
  if (!BXUtils().EntityIsValid(state_.feature)) {
    invalid.push_back(this);
    types.push_back(QOR::InvalidityTypeDeadEntity);
  }
  for (Reference* const base : state_.bases) {
    if (base) base->CheckValidity(invalid, types);
  }
  // Speaks for the whole list, so entries that the caller had in it before count as well.
  return invalid.empty();
}

RollableReference Corner::Clone() const { return FillCopy(new Corner(nullptr)); }

void Corner::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<Corner*>(&target)) copy->state_ = state_;
}

void Corner::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const Corner*>(&source)) state_ = copy->state_;
}

void Corner::Destroy() {
  // The feature goes first, because finding it needs the state and version of this object.
  DeleteFeature();
  SerializableObject::Destroy();
}

// Does nothing when the feature is already gone. The tag stays in the state, so a caller that
// lives on has to clear it, as RemoveReference does.
void Corner::DeleteFeature() const {
  if (const int feature = TestGetCPF()) KYMUtils::DeleteFeatureOnly(feature);
}

int Corner::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = SerializableObject::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const Corner*>(other);
  if (!that) return 1;
  if (const int difference = state_.type - that->state_.type) return difference;
  if (const int difference = CompareLinear(state_.gapSize, that->state_.gapSize)) return difference;
  if (const int difference = CompareLinear(state_.overlapRatio, that->state_.overlapRatio)) return difference;
  Sides<Levels> mine, theirs;
  // A corner with a live feature differs from one without. Two without pass this test with empty
  // lists and go on to their bases.
  if (GetThicknessFaces(mine[0], mine[1]) != that->GetThicknessFaces(theirs[0], theirs[1])) return 1;
  for (int side = 0; side < 2; ++side) {
    if (const int difference = CompareEntityTagArrayArrays(mine[side], theirs[side])) return difference;
  }
  for (int side = 0; side < 2; ++side) {
    const int difference = CompareObjectPointers(state_.bases[side], that->state_.bases[side], mode);
    if (difference) return difference;
  }
  return 0;
}

// The feature of the one body that takes the place of its own, if it can be told there. Only features that corners made
// have negative identifiers.
void Corner::SwapToAlternate() {
  const int identifier = state_.feature ? KYMUtils::AskFeatureIdentifier(state_.feature) : 0;
  // Zero stands for having no feature, so this also ends the search for a corner without one.
  if (identifier >= 0) return;
  const int body = GetBody().tag();
  std::vector<int> bodies, features;
  QOR::StaticData::GetAlternateEntities(body, BXUtils().EntityAskKernelClass(body), bodies);
  // Anything but a single body, and below a single feature, is ambiguous, and the corner then
  // keeps the feature it has.
  if (bodies.size() != 1) return;
  const QORBody alternate = QORBody::FromTag(bodies.front());
  alternate.FindFeatures(identifier, *BaseOf(GetInteraction())->GetFeatureMultipleBodyParameters(alternate), features);
  if (features.size() != 1) return;
  NotifyModified();
  state_.feature = features.front();
}

void Corner::ForgetObjects(const IsForgotten& isForgotten) { ForgetIn(isForgotten, state_.bases[0], state_.bases[1]); }

void Corner::RemoveReference(ReferenceBase* reference) {
  if (!std::ranges::count(state_.bases, reference)) return;
  // The feature has to go before its tag is cleared, since DeleteFeature finds it through that
  // tag. Losing one base clears both.
  DeleteFeature();
  Change([this] {
    state_.feature = 0;
    state_.bases = {};
  });
}

bool Corner::DoIO(SnapshotXMLIO& io) {
  // One without a feature says nothing that could be read.
  if (!io.IsReading() && !TestGetCPF()) return true;
  const SnapshotXMLElementScope element(io, "Corner");
  if (!element || !SerializableObject::DoIO(io)) return false;
  auto& [first, second] = state_.bases;
  const bool isDone = io.DoIOEnum("cornerType", state_.type) && io.DoIOEntityTag(state_.feature, "CPF") &&
                      io.DoIO("gapSize", state_.gapSize) && io.DoIO("overlapRatio", state_.overlapRatio) &&
                      io.DoIOReferencePointer(GetInteraction(), "Side1BasePlateLayerFaceReference", first) &&
                      io.DoIOReferencePointer(GetInteraction(), "Side2BasePlateLayerFaceReference", second);
  if (!io.IsReading()) return isDone;
  // It names the corner that it came from.
  const int attribute = GetAttribute();
  // The tags in the attribute were written for the corner that was saved. They are replaced by
  // those of this corner and its interaction, or GetCornerFromCPF would look up the old ones. A
  // feature without exactly one such attribute makes the reading fail.
  if (attribute) WriteAttribute(attribute);
  return isDone && attribute;
}

template <class Value>
void Corner::Set(Value State::*field, const Value& value) {
  // The notice comes before the value changes, as in SwapToAlternate; keep that order in new
  // setters.
  NotifyModified();
  state_.*field = value;
}

void Corner::SetCornerType(QOR::CornerType type) { Set(&State::type, type); }
void Corner::SetGapSize(double size) { Set(&State::gapSize, size); }
void Corner::SetOverlapRatio(double ratio) { Set(&State::overlapRatio, ratio); }

void Corner::GetBasePlateLayerReferences(Reference*& first, Reference*& second) const {
  first = state_.bases[0];
  second = state_.bases[1];
}

Corner::Sides<int> Corner::GetBasePlates() const {
  const auto plateOf = [this](const Reference* base) {
    // A side without a reference counts as plate 0.
    return base ? BaseOf(GetInteraction())->Model()->FaceGetPlate(base->GetEntityTag()) : 0;
  };
  return {plateOf(state_.bases[0]), plateOf(state_.bases[1])};
}

bool Corner::BasePlatesAreSame() const {
  const auto [first, second] = GetBasePlates();
  return first == second;
}

// The feature.

int Corner::TestGetCPF() const {
  // The stored tag can outlive its entity, so it is checked on each call instead of being trusted.
  return state_.feature && KYMUtils::IsItem(GetVersion(), state_.feature) ? state_.feature : 0;
}

QORBody Corner::GetBody() const {
  const int feature = TestGetCPF();
  return feature ? BaseOf(GetInteraction())->EntityGetParentBody(feature) : QORBody();
}

int Corner::GetAttribute() const {
  const std::vector<int> attributes =
      BXUtils().EntityGetAttribs(state_.feature, BaseOf(GetInteraction())->GetCornerAttDefTag());
  return attributes.size() == 1 ? attributes.front() : 0;
}

void Corner::WriteAttribute(int attribute) const {
  BXUtils kernel;
  kernel.AttribSetInts(attribute, CornerVersionField, {kAttributeVersion});
  // The order matters to the readers: GetCornerFromCPF takes the first tag as the corner,
  // GetInteractionTagFromAttribute the second as the interaction.
  kernel.AttribSetInts(attribute, TagsField, {GetTag(), BaseOf(GetInteraction())->GetTag()});
}

int Corner::GetInteractionTagFromAttribute(int attribute) {
  BXUtils kernel;
  std::vector<int> version, tags;
  kernel.AttribGetInts(attribute, CornerVersionField, version);
  kernel.AttribGetInts(attribute, TagsField, tags);
  // Gives 0 for an attribute of version 1, for a missing version and for fewer than two tags.
  return version.size() == 1 && version.front() >= kAttributeVersion && tags.size() > 1 ? tags[1] : 0;
}

std::map<int, std::vector<int>> Corner::GetFacesByLabel() const {
  std::map<int, std::vector<int>> found;
  const int feature = TestGetCPF();
  if (!feature) return found;
  std::vector<int> faces, labels;
  KYMUtils::AskFeatureTopolsWithRoles(GetVersion(), feature,
                                      *BaseOf(GetInteraction())->GetFeatureMultipleBodyParameters(feature), &faces,
                                      &labels, nullptr);
  // Faces and labels run in parallel, one label for each face, so several faces can share a level.
  for (std::size_t i = 0; i < faces.size(); ++i) found[labels[i]].push_back(faces[i]);
  return found;
}

// From the highest level down, then those that only the first side has, upwards.
bool Corner::GetThicknessFaces(Levels& first, Levels& second) const {
  if (!TestGetCPF()) return false;
  std::map<int, std::vector<int>> left = GetFacesByLabel();
  while (!left.empty()) {
    // Copied out of the map, because the entry is erased on the next line. The map is sorted, so
    // negative labels come first: with -2, -1, 1, 2 and 3 the levels come out as 2, 1, 3, and
    // level 3 has an empty list on the second side.
    const auto [label, faces] = *left.begin();
    left.erase(left.begin());
    const auto opposite = left.find(-label);
    const std::vector<int> across = opposite == left.end() ? std::vector<int>() : opposite->second;
    if (opposite != left.end()) left.erase(opposite);
    first.push_back(label < 0 ? across : faces);
    second.push_back(label < 0 ? faces : across);
  }
  return true;
}

std::vector<int> Corner::GetVariationalThicknessFaces() const {
  // Has to live until the return, so that it covers both the reading of the faces and the
  // questions to the model.
  const FilterCornerCPFs showThem(*GetInteraction(), false);
  Sides<Levels> sides;
  GetThicknessFaces(sides[0], sides[1]);
  std::vector<int> variational;
  for (const Levels& levels : sides) {
    for (const std::vector<int>& level : levels) {
      std::ranges::copy_if(level, std::back_inserter(variational), [this](int face) {
        return BaseOf(GetInteraction())->Model()->TopolIsRemainVariational(face);
      });
    }
  }
  return variational;
}

void Corner::InsertPlates(std::set<int>& plates) const {
  for (const auto& [label, faces] : GetFacesByLabel()) {
    for (const int face : faces) plates.insert(BaseOf(GetInteraction())->Model()->FaceGetPlate(face));
  }
}

Corner* Corner::GetCornerFromCPF(Interaction* interaction, int feature) {
  InteractionBase& base = *BaseOf(interaction);
  const int attribute = base.GetBXUtils().EntityGetFirstAttrib(feature, base.GetCornerAttDefTag());
  std::vector<int> tags;
  // The version is not asked for, since only the corner's own tag is needed here, and that comes
  // first.
  if (!attribute || !base.GetBXUtils().AttribGetInts(attribute, TagsField, tags) || tags.empty()) return nullptr;
  return dynamic_cast<Corner*>(base.GetTagManager()->FindTaggedEntityFromTag(tags.front()));
}

}  // namespace VOVERAD019
