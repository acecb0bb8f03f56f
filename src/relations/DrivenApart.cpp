/*
 * Works out what relations hold together along a direction, and uses this to tell what parts when
 * an edit drives a distance, whether a changed distance is held already, and whether a bevel is
 * fully told. GetWay turns a relation into a direction, and CollectTold joins the ends of the
 * relations that hold along it into ToldGroups. Such groups go for that one direction and for one
 * choice of relations left out. ToldWays keeps them for reuse, whereas DrivenApart collects them
 * anew for each driven relation, because its search uses up their places. LeavesBevelAlone needs
 * no groups and judges by the geometry at a single edge.
 */
#include "relations/DrivenApart.h"

#include <algorithm>
#include <deque>
#include <iterator>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Lists.h"
#include "features/ModelDataCache.h"
#include "features/patterns/RepeatedFaces.h"
#include "geometry/Dir.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/ChangedRelation.h"
#include "relations/MeasuredEnds.h"
#include "relations/Relation.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/records/RelationTraits.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

// Along which a relation holds a distance: as it says, across a plane, or from one axis, line or point to the other.
std::optional<Dir> GetWay(const Relation& relation) {
  const std::vector<int> ends = GetMeasuredEnds(relation);
  if (ends.size() < 2) return {};
  // Here the third reference, at index 2, states the direction, and the geometry of the ends does
  // not matter.
  if (TraitsOf(relation.GetRelationType()).third == RelationTraits::Third::Direction) {
    return GeometryData(relation.GetReference(2)->GetRefDefPair()).GetDirection();
  }
  const GeometryData a(RefDefPair{ends[0], nullptr}), b(RefDefPair{ends[1], nullptr});
  // A plane at either end settles it, whatever the other end is: the distance runs along its
  // normal.
  for (const GeometryData* const end : {&a, &b}) {
    if (end->GetType() == QOR::GeometricFindGeometryTypePlane) return end->GetDirection();
  }
  // Whatever a circle is measured to, that is the way from its centre.
  const auto isPoint = [](const GeometryData& end) {
    return end.GetType() == QOR::GeometricFindGeometryTypePoint ||
           end.GetType() == QOR::GeometricFindGeometryTypeCircle;
  };
  // A circle counts as a point even if it has an axis, hence isPoint is asked first. Whatever else
  // has an axis, such as a cylinder, is treated as that line.
  const auto isLine = [&isPoint](const GeometryData& end) {
    return !isPoint(end) && (end.GetType() == QOR::GeometricFindGeometryTypeLine || end.HasAxis());
  };
  // Anything that is neither point nor line gives no direction, and so the relation holds none.
  if (!(isPoint(a) || isLine(a)) || !(isPoint(b) || isLine(b))) return {};
  Vec across = b.GetPosition() - a.GetPosition();
  // Lines that are not parallel are measured along their common perpendicular, which the cross
  // product gives.
  if (isLine(a) && isLine(b) && !AreDirsParallel(a.GetDirection(), b.GetDirection())) {
    across = CrossProduct(a.GetDirection(), b.GetDirection());
  } else if (!isPoint(a) || !isPoint(b)) {
    // With a line involved, the part of the offset along it is taken away. For parallel lines
    // along (0,0,1) with an offset of (3,4,7), the dot product is 7 and (3,4,0) remains. Two
    // points skip this and keep the whole offset.
    const Vec& along = (isPoint(a) ? b : a).GetDirection();
    across = across - DotProduct(across, along) * along;
  }
  // Ends that coincide leave a vector without length, from which no direction can be made.
  return IsEqualLinear(across.Length(), 0) ? std::nullopt : std::optional(Dir(across));
}

bool HoldsAlong(const Relation& relation, const Dir& way) {
  if (relation.GetRelationType() == QOR::RelationTypeRigid) return true;
  if (relation.GetRelationType() == QOR::RelationTypeConcentric) {
    // A common axis stops movement across it but not along it: with an axis along z, this holds
    // along x and y, not along z.
    return AreDirsPerpendicular(GeometryData(relation.GetReference(0)->GetRefDefPair()).GetDirection(), way);
  }
  // A relation that leaves no gap ties its ends as firmly as a stated distance does, but likewise
  // just along its own direction.
  const bool isGap =
      MeasuresDistance(relation) || TraitsOf(relation.GetRelationType()).gap == RelationTraits::Gap::None;
  if (!isGap) return false;
  const std::optional<Dir> own = GetWay(relation);
  return own && AreDirsParallel(*own, way);
}

// Not when it has lost an end, or places instances.
bool HoldsInPart(const Relation& relation) {
  return !relation.GetIsDangling() && relation.IsReferenceCombinationValid() &&
         std::ranges::none_of(relation.GetReferences(), [](const ReferenceBase* end) { return end->GetInstance(); });
}

// What the host has told along one way, in groups that go together there.
class ToldGroups {
 public:
  using Groups = std::set<int>;

  ToldGroups(Interaction& interaction, const Dir& way) : interaction_(interaction), way_(way) {}

  void Join(int a, int b) {
    // Both must be known before GetGroup may look them up. Join(x, x) therefore does no more than
    // make x known, along with its companions, and callers use it for that.
    Add(a), Add(b);
    // Looked up only now, because Add may itself have joined groups.
    int few = GetGroup(a), many = GetGroup(b);
    if (few == many) return;
    // The smaller group moves into the larger, so fewer entities need a new number. Joining 5 from
    // group 5 = {5} with 8 from group 8 = {8, 9} renumbers 5 alone and leaves group 8 = {5, 8, 9}.
    // Group numbers kept from before a Join may thus be gone after it.
    if (groups_.at(few).size() > groups_.at(many).size()) std::swap(few, many);
    const auto moved = groups_.extract(few);
    for (const int entity : moved.mapped()) groupOf_[entity] = many;
    groups_.at(many).merge(moved.mapped());
  }
  bool IsAlong(const Dir& way) const { return AreDirsParallel(way_, way); }
  // The entity must have been joined before, otherwise at() throws.
  int GetGroup(int entity) const { return groupOf_.at(entity); }
  // The reference is good until a Join moves this group into another.
  const std::set<int>& GetEntities(int group) const { return groups_.at(group); }

  // The groups of which something lies in one plane or on one axis with something of these. None that is left out.
  Groups FindAlike(const Groups& groups) const;
  // Takes away the places alone. The groups remain and can still be asked for, but FindAlike no
  // longer comes upon them.
  void LeaveOut(const Groups& groups) {
    std::erase_if(places_,
                  [&](const auto& place) { return groups.contains(GetGroup(place.second.GetRefDefPair().entity)); });
  }

 private:
  void Add(int entity);
  std::vector<int> GetCompanions(int entity, const GeometryData& data) const;
  bool IsAcross(const GeometryData& data) const {
    return data.GetType() == QOR::GeometricFindGeometryTypePlane && AreDirsParallel(data.GetDirection(), way_);
  }
  // Whether the geometry has one definite place along the way. With a way along z, a plane z = 5
  // has the place 5, and so has an axis along x at that height; an axis along z has none.
  bool IsPlaced(const GeometryData& data) const {
    return IsAcross(data) || (data.HasAxis() && AreDirsPerpendicular(data.GetDirection(), way_));
  }

  Interaction& interaction_;
  const Dir way_;
  // This and groups_ say the same from both sides and have to change together.
  std::map<int, int> groupOf_;
  std::map<int, std::set<int>> groups_;
  std::multimap<double, GeometryData> places_;  // along the way
};

void ToldGroups::Add(int entity) {
  // The entity is entered before its companions are asked for. This ends the recursion through
  // Join when two entities name each other as companions.
  if (!groupOf_.try_emplace(entity, entity).second) return;
  groups_[entity] = {entity};
  const GeometryData data(RefDefPair{entity, nullptr});
  if (IsPlaced(data)) places_.emplace(DotProduct(data.GetPosition(), way_), data);
  for (const int companion : GetCompanions(entity, data)) Join(entity, companion);
}

// What has the same place along the way: the flat face on which an edge or a blend lies, the other side of a plate with
// the bends there, and the other pieces of a bore.
std::vector<int> ToldGroups::GetCompanions(int entity, const GeometryData& data) const {
  BXUtils& kernel = interaction_.GetBXUtils();
  const ModelQuestion model = interaction_.Model();
  std::vector<int> companions;
  // A flat face across the way has companions only as a side of a plate; a face that is not flat
  // across the way goes on below.
  if (kernel.EntityIsFace(entity) && IsAcross(data)) {
    std::vector<int> ownSide, otherSide;
    if (!model->FaceIsLayerFace(entity) || !model->FaceGetOffsetFaces(entity, ownSide, otherSide)) return {};
    model->EntityGetDependentBlends(entity, companions);
    companions.insert(companions.end(), ownSide.begin(), ownSide.end());
    companions.insert(companions.end(), otherSide.begin(), otherSide.end());
    return companions;
  }
  // An edge or a vertex goes by its leading faces, a blend by the faces under it. Both lists are
  // still filtered at the end.
  if (!kernel.EntityIsFace(entity)) {
    const std::set<int> leading = GetLeadingFaces(interaction_, entity);
    companions = {leading.begin(), leading.end()};
  } else if (!model->EntityGetBlendUnders(entity, companions)) {
    // Neither an edge nor a blend, so this may be a piece of a bore. The pieces are returned
    // unfiltered, since the filter below would drop whatever is not a flat face across the way.
    companions = {entity};
    KYMUtils::AddPieces(interaction_.GetInterfaceVersion(), companions);
    return companions;
  }
  // A face that is not across the way says nothing about a place along it. With a way along z, an
  // edge between a top face and a side wall keeps the top face alone.
  std::erase_if(companions, [this](int face) { return !IsAcross(GeometryData(RefDefPair{face, nullptr})); });
  return companions;
}

ToldGroups::Groups ToldGroups::FindAlike(const Groups& groups) const {
  Groups alike;
  for (const int group : groups) {
    for (const int entity : GetEntities(group)) {
      const GeometryData data(RefDefPair{entity, nullptr});
      if (!IsPlaced(data)) continue;
      const double place = DotProduct(data.GetPosition(), way_);
      // The sorted places narrow the search to those within the tolerance on either side, so that
      // not every pair needs the full comparison.
      const auto end = places_.upper_bound(place + LinearTolerance);
      for (auto other = places_.lower_bound(place - LinearTolerance); other != end; ++other) {
        // The same place is not enough: with a way along z, an axis along x and one along y can
        // both lie at height 5 and yet be different axes.
        const GeometryComparison comparison = CompareGeometryData(data, other->second);
        if (comparison.hasSamePlane || comparison.hasSameAxis)
          alike.insert(GetGroup(other->second.GetRefDefPair().entity));
      }
    }
  }
  return alike;
}

// All but what the edit drives, and what it has found itself.
ToldGroups CollectTold(Interaction& interaction, const OperationsManager::Relations& driven, const Dir& way) {
  ToldGroups told(interaction, way);
  int fixed = 0;  // the first of those that stay together
  for (Relation* const relation : BaseOf(&interaction)->GetRelations()) {
    // A relaxed relation does not count, nor does one that has lost an end or refers to an
    // instance.
    const bool counts = !driven.contains(relation) && !relation->GetMadeByConfigure() && !relation->IsRelaxed() &&
                        HoldsInPart(*relation);
    // Whatever is fixed stays put along every way, so this needs no look at the direction.
    const bool isFixed = relation->GetRelationType() == QOR::RelationTypeFixed;
    if (!counts || !(isFixed || HoldsAlong(*relation, way))) continue;
    const std::vector<int> ends = GetMeasuredEnds(*relation);
    // All that is fixed goes into one group, even without a relation between the parts. If 3 is
    // fixed first and 7 later, 3 is remembered and 7 is joined to it; 0 means that none has been
    // met yet.
    const int first = isFixed && fixed ? fixed : ends.front();
    for (const int end : ends) told.Join(first, end);
    if (isFixed) fixed = first;
  }
  return told;
}

// The same along each way that is asked about. What is left out is asked for each: relations may end meanwhile.
class ToldWays {
 public:
  using FindLeftOut = std::function<OperationsManager::Relations()>;

  ToldWays(Interaction& interaction, FindLeftOut findLeftOut)
      : interaction_(interaction), findLeftOut_(std::move(findLeftOut)) {}

  // The groups are collected at the first question about a direction and then shared by all that
  // are parallel to it. Callers may add entities to them, but must not join what no relation or
  // geometry ties, as later questions would see it.
  ToldGroups& Along(const Dir& way) {
    const auto found = std::ranges::find_if(known_, [&](const ToldGroups& told) { return told.IsAlong(way); });
    return found == known_.end() ? known_.emplace_back(CollectTold(interaction_, findLeftOut_(), way)) : *found;
  }

 private:
  Interaction& interaction_;
  const FindLeftOut findLeftOut_;
  // A deque, because Along hands out references, and these must survive the next emplace_back.
  std::deque<ToldGroups> known_;
};

// None when it holds no distance in the part.
std::optional<Dir> GetDrivenWay(const Relation& relation) {
  // Stricter than HoldsAlong: a relation without a gap does not count here, as it has no distance
  // to drive.
  return MeasuresDistance(relation) && HoldsInPart(relation) ? GetWay(relation) : std::nullopt;
}

// A relation can come twice if two references of the entity share it, so the result is good for
// searching, not for counting.
std::vector<Relation*> GetRelationsThatHold(Interaction& interaction, int entity) {
  std::vector<Relation*> relations;
  for (const Reference* const own : Reference::FindInteractionReferences(&interaction, entity))
    std::ranges::copy_if(own->GetRelations(), std::back_inserter(relations),
                         [](const Relation* relation) { return !relation->IsRelaxed(); });
  return relations;
}

// Gathered by IsTold for one face. The two pointers are borrowed from the ToldBevels object and
// not owned.
struct Bevel {
  bool isFlat = false;
  std::vector<int> boundary;               // its edges and vertices
  std::vector<int> unders;                 // the faces on which it rests
  OperationsManager::Relations relations;  // that hold its boundary
  ToldWays* told = nullptr;                // also by these
  ToldWays* toldBeside = nullptr;          // by none that holds the boundary of any bevel
};

OperationsManager::Relations FindRelationsOfBevels(Interaction& interaction) {
  BXUtils& kernel = interaction.GetBXUtils();
  // Looks at edges and vertices only: a relation to the face of the bevel itself, such as an
  // angle, is not collected.
  const auto isOfBevel = [&](const ReferenceBase* end) {
    const int entity = end->GetEntityTag();
    return (kernel.EntityIsEdge(entity) || kernel.EntityIsVertex(entity)) &&
           std::ranges::any_of(kernel.EdgeOrVertexGetFaces(entity),
                               [&](int face) { return interaction.Model()->EntityIsChamfer(face); });
  };
  OperationsManager::Relations relations;
  for (Relation* const relation : BaseOf(&interaction)->GetRelations()) {
    if (std::ranges::any_of(relation->GetReferences(), isOfBevel)) relations.insert(relation);
  }
  return relations;
}

// What is told along a way without the bevel stands together with such an entity.
template <class Predicate>
bool IsTiedToAny(Interaction& interaction, const Bevel& bevel, const Dir& way, int entity, const Predicate& isWanted) {
  const auto isTied = [&](ToldGroups& told) {
    // No relation need mention the entity, so it is made known before its group is asked for.
    told.Join(entity, entity);
    return std::ranges::any_of(told.GetEntities(told.GetGroup(entity)), isWanted);
  };
  // What goes for hundreds of bevels is asked once.
  if (!isTied(bevel.told->Along(way))) return false;
  // Leaving out fewer relations can only tie more, and leaving out more can only tie less. So a no
  // from all relations and a yes from those beside the bevels are both final. Groups for this
  // bevel alone are collected just when the two disagree.
  if (isTied(bevel.toldBeside->Along(way))) return true;
  ToldGroups others = CollectTold(interaction, bevel.relations, way);
  return isTied(others);
}

// Whether what is measured from the edge of a bevel stands where the faces do on which that rests. Otherwise it may
// come along with the bevel, as a hole does that is told from there.
bool IsToldFromUnders(Interaction& interaction, const Relation& relation, const Dir& way, const Bevel& bevel) {
  std::vector<int> others = GetMeasuredEnds(relation);
  // What remains is the far end of the distance. If both ends belong to the bevel, nothing
  // remains, and the relation does not place it against its faces.
  std::erase_if(others, [&bevel](int end) { return std::ranges::count(bevel.boundary, end) > 0; });
  const auto isUnder = [&bevel](int entity) { return std::ranges::count(bevel.unders, entity) > 0; };
  return !others.empty() && (isUnder(others.front()) || IsTiedToAny(interaction, bevel, way, others.front(), isUnder));
}

// Whether a relation tells how far a bevel reaches on a face on which it rests: this decides where their edge lies
// across it, and the bevel where it lies along it. The rim of a hole may be told a place, which is that of the hole.
bool TellsReach(Interaction& interaction, const Relation& relation, const Bevel& bevel, int under) {
  const GeometryData surface(RefDefPair{under, nullptr});
  const bool isPlane = surface.GetType() == QOR::GeometricFindGeometryTypePlane;
  // On a plane, a bevel that is not flat ends in a round edge, whose radius is its reach.
  if (isPlane && !bevel.isFlat) return relation.GetRelationType() == QOR::RelationTypeRadius;
  const std::optional<Dir> way = GetDrivenWay(relation);
  // The distance must run within the face. On a plane with its normal along z, one along x tells
  // the reach, and one along z does not; on a cylinder about z it is the one along z.
  return way &&
         (isPlane ? AreDirsPerpendicular(*way, surface.GetDirection())
                  : surface.HasAxis() && AreDirsParallel(*way, surface.GetDirection())) &&
         IsToldFromUnders(interaction, relation, *way, bevel);
}

// The angle between a cone and something else is that of its axis.
bool TellsSlope(const Relation& relation, const Bevel& bevel) {
  const QOR::RelationType type = relation.GetRelationType();
  return bevel.isFlat ? type == QOR::RelationTypeAngle || type == QOR::RelationTypePlanarAngle
                      : type == QOR::RelationTypeHalfAngle;
}

}  // namespace

DrivenApart::DrivenApart(Interaction& interaction) {
  // All driven relations are left out below, otherwise the driven distance would itself tie its
  // two ends together.
  const OperationsManager::Relations driven = BaseOf(&interaction)->GetOperationsManager()->GetRelationsAdded();
  for (const Relation* const relation : driven) {
    const std::optional<Dir> way = GetDrivenWay(*relation);
    if (!way) continue;
    const std::vector<int> ends = GetMeasuredEnds(*relation);
    // Collected anew for each relation, since LeaveOut removes places while the groups are being
    // shared out.
    ToldGroups told = CollectTold(interaction, driven, *way);
    for (const int end : ends) told.Join(end, end);
    if (told.GetGroup(ends[0]) == told.GetGroup(ends[1])) continue;  // the host has said too much
    // Leaves answers no for what is in here, so the ends and the faces that lead them follow the
    // edit.
    ends_.insert(ends.begin(), ends.end());
    const auto placeOf = [&way](int end) {
      return DotProduct(GeometryData(RefDefPair{end, nullptr}).GetPosition(), *way);
    };
    // Where both are at one place, what leads the one looks tied to the other.
    if (!IsEqualLinear(placeOf(ends[0]), placeOf(ends[1]))) {
      for (const int end : ends) ends_.merge(GetLeadingFaces(interaction, end));
    }

    // Who is as near to both ends goes with neither.
    Parting& parting = partings_.emplace_back();
    // The search spreads from both ends in rounds, each round reaching the groups that look alike
    // to those of the one before. A group goes with the end that reaches it first.
    ToldGroups::Groups first = {told.GetGroup(ends[0])}, second = {told.GetGroup(ends[1])};
    while (!first.empty() || !second.empty()) {
      ToldGroups::Groups both;
      // Reached by both in the same round means neither. If the next round finds {3, 4} from the
      // first end and {4} from the second, 3 goes with the first and 4 with neither, and the
      // search does not go on from 4.
      std::ranges::set_intersection(first, second, std::inserter(both, both.end()));
      for (const int group : both) first.erase(group), second.erase(group);
      const auto settle = [&told](const ToldGroups::Groups& groups, std::set<int>& entities) {
        for (const int group : groups) entities.insert(told.GetEntities(group).begin(), told.GetEntities(group).end());
        told.LeaveOut(groups);
      };
      settle(first, parting.first), settle(second, parting.second), settle(both, parting.neither);
      // Everything settled has been left out before this, so no group is found twice and the loop
      // comes to an end.
      first = told.FindAlike(first), second = told.FindAlike(second);
    }
  }
}

bool DrivenApart::Leaves(int entity, const std::set<int>& others) const {
  if (ends_.contains(entity)) return false;
  const auto isAny = [&](const std::set<int>& entities) {
    // Goes through the smaller set and looks up in the larger one.
    const auto& [few, many] =
        std::minmax(entities, others, [](const auto& a, const auto& b) { return a.size() < b.size(); });
    return std::ranges::any_of(few, [&many = many](int each) { return many.contains(each); });
  };
  return std::ranges::any_of(partings_, [&](const Parting& parting) {
    const auto& [first, second, neither] = parting;
    const bool staysBehind = neither.contains(entity);
    // With first {1, 2}, second {5} and neither {9}, and 2 and 9 not being ends: 2 leaves {5} but
    // not {1}, and 9 leaves {1} as well as {5}. What no parting mentions leaves nothing.
    return ((staysBehind || second.contains(entity)) && isAny(first)) ||
           ((staysBehind || first.contains(entity)) && isAny(second));
  });
}

bool IsChangedDistanceHeld(Interaction& interaction) {
  const OperationsManager& operations = *BaseOf(&interaction)->GetOperationsManager();
  OperationsManager::Relations changed = operations.GetRelationsMeant();
  std::erase_if(changed, [&](Relation* relation) { return !IsChanged(operations, relation); });
  // All changed relations are left out at once, so two changed distances between the same ends do
  // not count as holding each other.
  ToldWays ways(interaction, [&changed] { return changed; });
  return std::ranges::any_of(changed, [&](const Relation* relation) {
    const std::optional<Dir> way = GetDrivenWay(*relation);
    if (!way) return false;
    ToldGroups& told = ways.Along(*way);
    const std::vector<int> ends = GetMeasuredEnds(*relation);
    for (const int end : ends) told.Join(end, end);
    // Still in one group without the changed relations, so something else holds the distance.
    return told.GetGroup(ends[0]) == told.GetGroup(ends[1]);
  });
}

bool LeavesBevelAlone(const Relation& relation, int edge, int bevel, const std::function<bool(int)>& isReached) {
  BXUtils kernel;
  if (!kernel.EntityIsFace(bevel) || !kernel.EntityIsEdge(edge)) return false;
  const int under = kernel.EdgeGetOtherFace(bevel, edge);
  const GeometryData shape(RefDefPair{bevel, nullptr}), surface(RefDefPair{under, nullptr});
  const bool isOnPlane = surface.GetType() == QOR::GeometricFindGeometryTypePlane;
  const std::optional<Dir> way = GetDrivenWay(relation);
  // A flat bevel is left alone just by a distance along the normal of the plane beside the edge.
  // This places the plane and the edge with it, but not how far the bevel reaches on it.
  if (shape.GetType() == QOR::GeometricFindGeometryTypePlane) {
    return way && isOnPlane && AreDirsParallel(*way, surface.GetDirection());
  }
  const bool isAlong = way && AreDirsParallel(*way, shape.GetDirection());
  // The size of the round edge, by its radius or by a distance to its boundary that does not run
  // along the axis.
  const bool tellsWidth =
      IsOneOf(relation.GetRelationType(), {QOR::RelationTypeRadius, QOR::RelationTypeEqualRadius}) ||
      (MeasuresDistance(relation) && !isAlong && relation.GetRelationSubtype(edge) == QOR::RelationSubtypeBoundary);
  // On a plane the width tells the reach, on other surfaces a distance along the axis does. Any
  // other relation merely takes the edge along.
  if (!(isOnPlane ? tellsWidth : isAlong)) return true;
  Interaction& interaction = *relation.GetInteraction();
  if (BaseOf(&interaction)->GetOperationsManager()->IsRelationBeingChanged(&relation)) return false;
  std::vector<int> unders;
  interaction.Model()->EntityGetChamferUnders(bevel, &unders);
  // The relation stays between this edge and the faces on which the bevel rests, so it gives the
  // size of the bevel itself, whichever faces have been reached.
  const bool isOwnSize =
      relation.GetNumReferences() > 1 && std::ranges::all_of(relation.GetReferences(), [&](const ReferenceBase* end) {
        return end->GetEntityTag() == edge || Contains(unders, end->GetEntityTag());
      });
  // With the bevel resting on 10 and 11 and the edge on 10, having reached 11 makes the answer no,
  // while having reached 10 alone does not matter.
  return isOwnSize || std::ranges::none_of(unders, [&](int other) { return other != under && isReached(other); });
}

struct ToldBevels::Known {
  ToldWays all, besideBevels;
};

// Neither choice collects anything yet; that happens once per direction, at the first question.
// Relations added later are not seen in a direction that has been asked about, so the object must
// not outlive the state of the relations.
ToldBevels::ToldBevels(Interaction& interaction)
    : interaction_(interaction),
      known_(std::make_unique<Known>(
          ToldWays(interaction, [] { return OperationsManager::Relations(); }),
          ToldWays(interaction, [&interaction] { return FindRelationsOfBevels(interaction); }))) {}
// Defaulted here, where Known is complete, because the unique_ptr in the header cannot delete an
// incomplete type.
ToldBevels::~ToldBevels() = default;

bool ToldBevels::IsTold(int face) const {
  Interaction& interaction = interaction_;
  BXUtils kernel;
  if (!kernel.EntityIsFace(face)) return false;
  Bevel bevel{
      .boundary = kernel.FaceGetEdgesAndVertices(face), .told = &known_->all, .toldBeside = &known_->besideBevels};
  // Vertices are included, since a relation to a corner holds the boundary, too. These are the
  // relations that the later questions have to do without.
  for (const int entity : bevel.boundary) {
    const std::vector<Relation*> own = GetRelationsThatHold(interaction, entity);
    bevel.relations.insert(own.begin(), own.end());
  }
  if (bevel.relations.empty()) return false;
  bevel.isFlat = GeometryData(RefDefPair{face, nullptr}).GetType() == QOR::GeometricFindGeometryTypePlane;
  interaction.Model()->EntityGetChamferUnders(face, &bevel.unders);

  std::set<int> told;
  for (const int edge : bevel.boundary) {
    // A vertex gives 0, which is not found among the faces below, so only edges can tell a reach.
    const int under = kernel.EntityIsEdge(edge) ? kernel.EdgeGetOtherFace(face, edge) : 0;
    const auto tellsReach = [&](const Relation* relation) { return TellsReach(interaction, *relation, bevel, under); };
    if (std::ranges::count(bevel.unders, under) &&
        std::ranges::any_of(GetRelationsThatHold(interaction, edge), tellsReach))
      told.insert(under);
  }
  const auto tellsSlope = [&bevel](const Relation* relation) { return TellsSlope(*relation, bevel); };
  if (std::ranges::any_of(GetRelationsThatHold(interaction, face), tellsSlope)) told.insert(face);
  // The shape takes two facts: the reach on two faces, or the reach on one and the slope, for
  // which the bevel's own face stands in the set. Two edges on the same face count once.
  if (told.size() < 2) return false;

  const auto isFixed = [&interaction](int entity) {
    return std::ranges::any_of(GetRelationsThatHold(interaction, entity), [](const Relation* relation) {
      return relation->GetRelationType() == QOR::RelationTypeFixed;
    });
  };
  const auto isHeldElsewhere = [&](int under) {
    // Beside a flat bevel, a face that is tied to nothing fixed would rather tip.
    const GeometryData surface(RefDefPair{under, nullptr});
    // A plane beside a flat bevel has to be tied along its normal to something fixed, without the
    // help of the bevel's own relations.
    if (bevel.isFlat && surface.GetType() == QOR::GeometricFindGeometryTypePlane) {
      return IsTiedToAny(interaction, bevel, surface.GetDirection(), under, isFixed);
    }
    std::vector<int> parts = kernel.FaceGetEdgesAndVertices(under);
    // The edges shared with the bevel do not count for the face, as they would be told by what
    // tells the bevel.
    std::erase_if(parts, [&bevel](int part) { return std::ranges::count(bevel.boundary, part) > 0; });
    parts.push_back(under);
    // For other faces it is enough that the face, or an edge or vertex away from the bevel, has a
    // relation that does not also hold the bevel's boundary.
    return std::ranges::any_of(parts, [&](int part) {
      return std::ranges::any_of(GetRelationsThatHold(interaction, part),
                                 [&bevel](Relation* relation) { return !bevel.relations.contains(relation); });
    });
  };
  // Each face under the bevel must be held, not just those on which a reach is told. The questions
  // about patterns and mirrors come last and are skipped if that fails.
  return std::ranges::all_of(bevel.unders, isHeldElsewhere) && GetRepeatedFaces(interaction, face).empty() &&
         GetMirroredFaces(interaction, face).empty();
}

}  // namespace VOVERAD019
