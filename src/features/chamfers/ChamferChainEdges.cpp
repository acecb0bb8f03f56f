// Chamfers that are edges of profiles. Each makes a chain of its own.
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/chamfers/ChamferChainRanking.h"
#include "features/chamfers/ChamferFinder.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/Profile.h"

namespace VOVERAD019 {
namespace {

using Tags = std::vector<int>;

constexpr double kReach = 1e-4;  // far more than the places of partners can differ

Dir DirectionOf(BXUtils& kernel, int edge) {
  GeometryDefinition line;
  kernel.EntityGetGeometryDefinition(edge, line);
  return line.axis;
}

double LengthOf(BXUtils& kernel, int edge) {
  double length = 0;
  kernel.LinearEdgeGetLength(edge, length);
  return length;
}

// How many directions of the profile's plane the unders follow.
int CountAlignedUnders(BXUtils& kernel, const Profile& profile, const Tags& unders) {
  Vec position;
  Dir normal, x;
  profile.GetPlaneDefinition(position, normal, x);
  // With x along one under and the other at right angles to it in the plane, the count is 2. The
  // same corner turned by 30 degrees about the normal gives 0.
  const std::array principal = {x, Dir(CrossProduct(x, normal)), normal};
  int count = 0;
  for (const int under : unders) {
    const Dir direction = DirectionOf(kernel, under);
    count += static_cast<int>(
        std::ranges::count_if(principal, [&](const Dir& other) { return AreDirsParallel(direction, other); }));
  }
  return count;
}

// A chamfered corner: the lines of the chamfer and of its unders, each with the direction that leaves the corner's
// inside. When a profile is offset, all three move by the same distance.
struct CutCorner {
  struct Line {
    Vec point;
    Dir outwards;
  };
  const Profile* profile = nullptr;
  std::array<Line, 3> lines;

  // The chamfer must have at least two unders, as the first two are read unchecked. The profile
  // stays null unless the chamfer's entity is found to belong to one.
  CutCorner(Interaction& interaction, const ChamferDataUnit& chamfer) {
    Profile* owner = nullptr;
    BaseOf(interaction).IsProfileEntity(chamfer.chamferEntity, &owner);
    profile = owner;
    BXUtils& kernel = BaseOf(interaction).GetBXUtils();
    const Tags unders = chamfer.GetFlatUnders();
    const std::array edges = {chamfer.chamferEntity, unders[0], unders[1]};
    std::array<Vec, 3> middles;
    for (int i = 0; i < 3; ++i) kernel.EdgeGetMidPosition(edges[i], middles[i]);
    for (int i = 0; i < 3; ++i) {
      // The chamfer is seen from the middle of its first under, each under from the middle of the
      // chamfer. The perpendicular from there to the line points out of the corner. For a corner
      // at the origin cut from (-1, 0) to (0, -1), with the first under's middle at (-3, 0), the
      // foot is (-2, 1) and the direction that of (1, 1).
      const Vec& inside = middles[i == 0 ? 1 : 0];
      lines[i] = {middles[i], Dir(ProjectPointOnLine(inside, middles[i], DirectionOf(kernel, edges[i])) - inside)};
    }
  }

  // No offset changes it: each term grows by the distance. So partners are found among thousands.
  double GetPlace() const {
    // In the same corner both unders have 0 and the chamfer -0.71, which makes 1.41. Offset by 1
    // they have 1, 1 and 0.29, and the result is 1.41 again.
    const auto placeOf = [this](int line) { return DotProduct(lines[line].point, lines[line].outwards); };
    return placeOf(1) + placeOf(2) - 2 * placeOf(0);
  }

  bool IsOffsetOf(const CutCorner& other) const {
    if (profile != other.profile || !AreDirsEqual(lines[0].outwards, other.lines[0].outwards)) return false;
    const auto distanceOf = [&](int own, int others) {
      // Signed: positive where the own line lies further out than the other.
      return DotProduct(lines[own].point - other.lines[others].point, lines[own].outwards);
    };
    const double distance = distanceOf(0, 0);
    const auto isOffset = [&](int own, int others) {
      return AreDirsEqual(lines[own].outwards, other.lines[others].outwards) &&
             IsEqualLinear(distance, distanceOf(own, others));
    };
    // A distance of zero is refused, which also keeps a corner from being its own partner. The
    // unders may come in either order, so both pairings are tried.
    return !IsZeroLinear(distance) && ((isOffset(1, 1) && isOffset(2, 2)) || (isOffset(1, 2) && isOffset(2, 1)));
  }
};

}  // namespace

// Chamfered corners of profiles, to be found from those that are offsets of them.
class ChamferChainFinder::CutCorners {
 public:
  void Add(int chamfer, const CutCorner& corner) { corners_.emplace(corner.GetPlace(), std::pair(chamfer, corner)); }
  Tags FindOffsets(const CutCorner& corner) const {
    Tags chamfers;
    // The place only narrows the search, since unrelated corners can share it; IsOffsetOf decides.
    const auto end = corners_.upper_bound(corner.GetPlace() + kReach);
    for (auto other = corners_.lower_bound(corner.GetPlace() - kReach); other != end; ++other) {
      if (corner.IsOffsetOf(other->second.second)) chamfers.push_back(other->second.first);
    }
    return chamfers;
  }

 private:
  std::multimap<double, std::pair<int, CutCorner>> corners_;
};

ChamferChainFinder::Tags ChamferChainFinder::FindGeometricOffsets(const ChamferDataUnit& chamfer) {
  if (chamfer.entityType != ChamferDataUnit::EntityType::Edge) return {};
  const CutCorner corner(interaction_, chamfer);
  if (!corner.profile) return {};
  // The corners of a profile are collected on the first query and serve later ones for the same
  // profile. Otherwise each chamfer would go through all edges again.
  std::shared_ptr<const CutCorners>& known = cornersOfProfiles_[corner.profile];
  if (!known) {
    const auto corners = std::make_shared<CutCorners>();
    for (const QORBody& body : corner.profile->GetWireBodies()) {
      for (const int edge : body.GetEdges(BaseOf(interaction_).GetInterfaceVersion())) {
        const auto other = chamferFinder_.EdgeIsChamfer(edge, QOR::ChamferTypeEdgeOffset);
        if (other) corners->Add(edge, CutCorner(interaction_, *other));
      }
    }
    known = corners;
  }
  return known->FindOffsets(corner);
}

// Where a profile runs along itself at a distance, a chamfer has one partner there. The longer one takes it along.
void ChamferChainFinder::ConfigureOffsetEdgeChamferPairs(Chain& candidates) {
  // Points into the candidates, so that vector must not grow or be reordered in here.
  std::map<int, ChamferDataUnit*> chamferOfEdge;
  CutCorners corners;
  for (ChamferDataUnit& chamfer : candidates) {
    // CutCorner reads two unders, so others are left out before it is made.
    if (chamfer.entityType != ChamferDataUnit::EntityType::Edge || chamfer.unders.size() != 2) continue;
    chamferOfEdge.emplace(chamfer.chamferEntity, &chamfer);
    corners.Add(chamfer.chamferEntity, CutCorner(interaction_, chamfer));
  }
  for (const auto& [edge, chamfer] : chamferOfEdge) {
    const Tags partners = corners.FindOffsets(CutCorner(interaction_, *chamfer));
    // With several partners it is not clear which one belongs, so none is set. A pair comes up
    // from both sides: with lengths 8 and 10 it is passed over at the 10 and set up at the 8.
    if (partners.size() != 1 || LengthOf(kernel_, edge) > LengthOf(kernel_, partners[0])) continue;
    ChamferDataUnit& shorter = *chamfer;
    ChamferDataUnit& longer = *chamferOfEdge.at(partners[0]);
    shorter.offsetConfiguration = ChamferDataUnit::OffsetConfiguration::First;
    shorter.offsetPartnerEntity = longer.chamferEntity;
    longer.offsetConfiguration = ChamferDataUnit::OffsetConfiguration::Second;
    longer.offsetPartnerEntity = shorter.chamferEntity;
    // Comes last, so that the shorter one is taken along with its configuration and partner
    // already set.
    longer.offsetPartner = {shorter};
  }
}

ChamferChainFinder::Ranking ChamferChainFinder::RankEdgeChain(const Chain& chain) {
  const ChamferDataUnit& chamfer = chain.front();
  const Tags unders = chamfer.GetFlatUnders();
  Profile* profile = nullptr;
  BaseOf(interaction_).IsProfileEntity(chamfer.chamferEntity, &profile);
  // Without a profile there is no plane to compare with, and both values keep these defaults.
  int alignedUnders = 0;
  bool isEvenlyCanted = false;
  if (profile) {
    const double angle =
        AbsoluteMinRadAngleBetweenDirs(profile->GetPlaneXDirection(), DirectionOf(kernel_, chamfer.chamferEntity));
    // True for a chamfer at 45 degrees to the profile's x direction.
    isEvenlyCanted = IsEqualLinear(angle, std::numbers::pi / 4);
    alignedUnders = CountAlignedUnders(kernel_, *profile, unders);
  }
  const double length = LengthOf(kernel_, chamfer.chamferEntity);
  const double underLengths = LengthOf(kernel_, unders[0]) + LengthOf(kernel_, unders[1]);
  // Filled in the order of RankChain, with 0 where an edge has no counterpart, as for cones and
  // area. The chamfer's length stands where a face has its width. A chamfer of 2 between unders of
  // 6 and 4 has the ratio 0.2; unders without length give 0 instead of a division by zero.
  return {{IsBeingEdited(chamfer), static_cast<int>(chain.size()), alignedUnders, isEvenlyCanted,
           AreDirsPerpendicular(DirectionOf(kernel_, unders[0]), DirectionOf(kernel_, unders[1])), 0},
          {0, IsZeroLinear(underLengths) ? 0 : length / underLengths, length, 0}};
}

}  // namespace VOVERAD019
