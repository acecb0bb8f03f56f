/*
 * Translates between lists of segments, as kernel and toolkit give them, and the signature of a
 * hole. BuildSignatureComponents serves both sources: it takes the two end segments apart from the
 * walls, lifts roundings at the ends out into radii of their own and derives lengths from depths.
 * GetHoleFeatureDataFromToolkit gathers segments and faces from a toolkit feature and passes them
 * through it. ToolkitHole goes the opposite way and puts the end segments back around the
 * components.
 */
#include "features/holes/ToolkitHoles.h"

#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

using Component = HoleSignatureComponentUnit;

// The offset works only while both enumerations keep the same order. An open end becomes straight,
// and BuildSignatureComponents relies on that to tell through holes from blind ones.
QOR::HoleSignatureComponentType TypeFromKYM(int kind) {
  if (kind == KYM::HoleSegment::ClosedEnd) return QOR::HoleSignatureComponentTypeEnd;
  if (kind < KYM::HoleSegment::Straight || kind > KYM::HoleSegment::Step2) {
    return QOR::HoleSignatureComponentTypeStraight;  // open ends too
  }
  return QOR::HoleSignatureComponentType(kind - KYM::HoleSegment::Straight);
}

constexpr int kUnknownSegment = 51221;  // the toolkit's word for it

int ToKYM(QOR::HoleSignatureComponentType type) {
  const bool isKnown =
      type >= QOR::HoleSignatureComponentTypeStraight && type <= QOR::HoleSignatureComponentTypeEndFlip;
  return isKnown ? KYM::HoleSegment::Straight + static_cast<int>(type) : kUnknownSegment;
}

// A type that is neither Through nor Third reads as blind.
QOR::HoleFeatureType HoleTypeFromKYM(int type) {
  if (type == KYM::HoleType::Through) return QOR::HoleFeatureTypeThrough;
  return type == KYM::HoleType::Third ? QOR::HoleFeatureTypeOther : QOR::HoleFeatureTypeBlind;
}

int ToKYM(QOR::HoleFeatureType type) {
  if (type == QOR::HoleFeatureTypeThrough) return KYM::HoleType::Through;
  return type == QOR::HoleFeatureTypeOther ? KYM::HoleType::Third : KYM::HoleType::Blind;
}

// The toolkit counts them the other way round.
QOR::HoleFeatureUpdateType UpdateTypeFromKYM(int update) {
  return update == KYM::HoleUpdate::First ? QOR::HoleFeatureUpdateTypeSecond : QOR::HoleFeatureUpdateTypeFirst;
}

int ToKYM(QOR::HoleFeatureUpdateType type) {
  return type == QOR::HoleFeatureUpdateTypeSecond ? KYM::HoleUpdate::First : KYM::HoleUpdate::Second;
}

}  // namespace

// Works on local values and writes to the hole only after the last check, which is what leaves it
// untouched on failure.
bool BuildSignatureComponents(const std::vector<HoleSegment>& segments, HoleFeatureDataUnit& hole) {
  if (segments.size() < 2) return false;
  const HoleSegment& first = segments.front();
  const HoleSegment& last = segments.back();
  const bool isBlind = last.type == QOR::HoleSignatureComponentTypeEnd;
  std::vector<Component> components;
  double originBlend = 0, openEndBlend = 0;

  for (std::size_t i = 1; i + 1 < segments.size(); ++i) {
    const HoleSegment& segment = segments[i];
    Component component{.type = segment.type, .depth = segment.depth};
    component.SetSurfaceAndFaces(segment.entities);
    if (segment.type == QOR::HoleSignatureComponentTypeTapered ||
        segment.type == QOR::HoleSignatureComponentTypeTaperedFlip) {
      component.angle = segment.value;
      // A tapered segment carries an angle, so its radius comes from the end segment that it
      // touches. With four segments, index 1 takes it from the first and index 2, if the last is
      // open, from the last. A single wall takes that of the origin, and one in the middle keeps
      // 0.
      if (i == 1) {
        component.radius = first.value;
      } else if (i + 2 == segments.size() && last.type == QOR::HoleSignatureComponentTypeStraight) {
        component.radius = last.value;
      }
    } else {
      component.radius = segment.value;
    }
    // A rounding at the origin gives its radius to the hole and does not become a component, so
    // its faces are not part of the signature.
    if (i == 1 && component.IsBlend()) {
      originBlend = component.radius;
    } else {
      components.push_back(component);
    }
  }
  // A closed end with value 0 adds no component; the hole is then blind by its type alone.
  if (isBlind && !IsZeroLinear(last.value)) {
    components.push_back({.type = last.type, .depth = last.depth, .radius = last.value});
    components.back().SetSurfaceAndFaces(last.entities);
  }
  if (!isBlind && !components.empty() && components.back().IsBlend()) {
    openEndBlend = components.back().radius;
    components.pop_back();
  }
  // Happens when the walls were nothing but roundings.
  if (components.empty()) return false;

  if (!isBlind) {
    components.back().isEnding = true;
    // Stretches the last component over a rounding that was taken off: a wall down to 9 with a
    // rounding down to 10 now ends at 10.
    components.back().depth = last.depth;
    if (!last.entities.empty()) hole.openEndFace = last.entities.front();
    if (last.entities.size() == 1) hole.openEndUnder = hole.openEndFace;
  }
  components.front().isEnding = true;
  // Depths count from the origin: 4, 10 and 12 give lengths 4, 6 and 2. Starting at 0 also gives
  // the first component the stretch of a rounding at the origin.
  double before = 0;
  for (Component& component : components) {
    component.length = component.depth - before;
    before = component.depth;
  }
  hole.signature.components = components;
  hole.holeType = isBlind ? QOR::HoleFeatureTypeBlind : QOR::HoleFeatureTypeThrough;
  hole.originBlendRadius = originBlend;
  hole.openEndBlendRadius = openEndBlend;
  return true;
}

bool GetHoleFeatureDataFromToolkit(Interaction* interaction, int feature, HoleFeatureDataUnit& hole) {
  const QOR::Version version = BaseOf(interaction)->GetInterfaceVersion();
  if (!KYMUtils::IsHole(version, feature)) return false;
  KYMHoleRecord record;
  KYMUtils::AskHole(feature, record);
  std::vector<HoleSegment> segments;
  for (const KYMHoleRecord::Segment& segment : record.segments) {
    segments.push_back({TypeFromKYM(segment.kind), segment.depth, segment.value, {}});
  }
  std::vector<int> faces, roles;  // a role is the number of a segment
  KYMUtils::AskFeatureTopolsWithRoles(version, feature, *BaseOf(interaction)->GetFeatureMultipleBodyParameters(feature),
                                      &faces, nullptr, &roles);
  for (std::size_t i = 0; i < faces.size(); ++i) {
    // A negative role turns into a huge number here, so the test below drops its face along with
    // roles past the end.
    const auto segment = static_cast<std::size_t>(roles[i]);
    if (segment < segments.size()) segments[segment].entities.push_back(faces[i]);
  }

  HoleFeatureDataUnit read;
  read.identifier = record.identifier;
  read.unders = {record.under};
  read.origin = record.origin;
  read.zAxis = record.axis;
  read.xAxis = record.refDirection;
  if (!BuildSignatureComponents(segments, read)) return false;
  // Has to follow BuildSignatureComponents, which sets only blind or through, while the toolkit
  // knows a third type.
  read.holeType = HoleTypeFromKYM(record.type);
  read.updateType = UpdateTypeFromKYM(record.update);
  // The last segment exists, because fewer than two would have been refused above.
  if (read.holeType != QOR::HoleFeatureTypeBlind) read.CalculateOpenEndOrigin(record.segments.back().depth);
  hole = read;
  return true;
}

ToolkitHole::ToolkitHole(const HoleFeatureDataUnit& hole)
    : record{.origin = hole.origin,
             .axis = hole.zAxis,
             .refDirection = hole.xAxis,
             .under = hole.GetUnder(),
             .type = ToKYM(hole.holeType),
             .update = ToKYM(hole.updateType),
             .identifier = hole.identifier} {
  const std::vector<Component>& components = hole.signature.components;
  // The opening carries the radius of the first component, from which BuildSignatureComponents
  // recovers the mouth of a tapered one.
  record.segments.push_back({KYM::HoleSegment::OpenEnd, 0, components.front().radius});
  for (const Component& component : components) {
    for (const int face : component.faces) {
      faces.push_back(face);
      // The size before the push below is the index that the component's segment will get. The
      // opening has index 0, so faces of the first component get 1.
      segmentOfFace.push_back(static_cast<int>(record.segments.size()));
    }
    record.segments.push_back({ToKYM(component.type), component.depth, component.GetData()});
  }
  const Component& last = components.back();
  if (last.type == QOR::HoleSignatureComponentTypeEnd) {
    // Replaces the kind in the segment just added, since the component itself is the closed end
    // and no further one follows.
    record.segments.back().kind = KYM::HoleSegment::ClosedEnd;
  } else if (hole.holeType == QOR::HoleFeatureTypeBlind) {
    // The counterpart of a closed end without a component: value 0 at the depth of the last wall,
    // which BuildSignatureComponents leaves out again.
    record.segments.push_back({KYM::HoleSegment::ClosedEnd, last.depth, 0});
  } else {
    record.segments.push_back({KYM::HoleSegment::OpenEnd, last.depth, last.radius});
  }
}

}  // namespace VOVERAD019
