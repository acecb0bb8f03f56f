// What each kind of cluster knows better than the others.

#include <algorithm>

#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/BehaviourGraphConnectingObject.h"
#include "configure/behaviour/OrderedRuleCluster.h"
#include "configure/behaviour/PatternOccurrenceCluster.h"
#include "configure/behaviour/TippingRulePrioritiser.h"
#include "features/ModelDataCache.h"
#include "interaction/Interaction.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "solver/Solver.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {
namespace {

using ObjectType = BehaviourGraphObjectType;

// Gives -1, the same as for something not reached, when the graph has no object of that type for
// the tag.
int GetObjectDepth(const BehaviourGraph& graph, int tag, ObjectType type) {
  const BehaviourGraphConnectingObject* const object = graph.FindObject(tag, type);
  return object ? object->GetDepthForARuleOnThisObject() : -1;
}

// The smaller of two depths, where a negative one means not reached and loses to a real one: (-1,
// 3) gives 3, (4, -1) gives 4, (4, 2) gives 2.
int GetLesserDepth(int depth, int other) { return depth < 0 || (other >= 0 && other < depth) ? other : depth; }

OrderedRuleCluster::Pairs GetPairs(const std::vector<int>& faces) {
  OrderedRuleCluster::Pairs pairs;
  for (const int face : faces) pairs.push_back({face, nullptr});
  return pairs;
}

// Opens up the protected constructor of the base, which make_unique could not call. The kinds
// below inherit this constructor, and it stays public there even though their using line stands in
// a private section.
class PlainCluster : public OrderedRuleCluster {
 public:
  PlainCluster(BehaviourGraph& graph, const ConfigureRuleCluster& cluster) : OrderedRuleCluster(graph, cluster) {}
};

// As deep as one structure of the model.
class StructureCluster : public PlainCluster {
 public:
  StructureCluster(BehaviourGraph& graph, const ConfigureRuleCluster& cluster, ObjectType type, int tag)
      : PlainCluster(graph, cluster), type_(type), tag_(tag) {}

 private:
  int ComputeDepth() const override { return GetObjectDepth(graph_, tag_, type_); }

  const ObjectType type_;
  const int tag_;
};

class SlotCluster : public PlainCluster {
  using PlainCluster::PlainCluster;

  // The graph finds slots through a lookup of their own, so StructureCluster with its type and tag
  // does not serve here.
  int ComputeDepth() const override {
    const BehaviourGraphConnectingObject* const slot = graph_.FindSlotdogObject(cluster_.GetSubject().tag);
    return slot ? slot->GetDepthForARuleOnThisObject() : -1;
  }
};

class GeneralCornerRowCluster : public PlainCluster {
  using PlainCluster::PlainCluster;

  // Each entity in the rules is looked up as a connector, and the nearest one that was reached
  // sets the depth.
  int ComputeDepth() const override {
    int depth = -1;
    for (const RefDefPair& connector : GetRefDefPairs()) {
      depth = GetLesserDepth(depth, GetObjectDepth(graph_, connector.entity, ObjectType::Connector));
    }
    return depth;
  }
};

class ConnectorAxisCluster : public PlainCluster {
  using PlainCluster::PlainCluster;

  bool CheckIfClusterShouldBeAttempted() override {
    // Only a definite no holds the cluster back; without an answer it is attempted. The call to
    // front() needs a cluster with at least one rule.
    return graph_.IsPlateAbleToMove(cluster_.GetRules().front().GetBXEntity()).value_or(true);
  }
};

// A feature's under that moves by itself needs nothing that holds it.
class FeatureUnderCluster : public PlainCluster {
  using PlainCluster::PlainCluster;

  bool CheckIfClusterShouldBeAttempted() override {
    const int under = cluster_.GetSubject().tag;
    // Without a tag there is nothing to ask, and the cluster is attempted. Otherwise only a
    // definite yes from the group stops it.
    return !under || !graph_.IsEntityGroupAbleToMove({under, nullptr}).value_or(false);
  }
};

// Faces that a rigid feature keeps. The feature of a face that stays counts all the same.
class FeatureRigidityCluster : public PlainCluster {
 public:
  // Reads faces.front(), so the subject must have a face; Create picks this kind only then. What
  // the model says about the face is looked up once here and kept for later attempts.
  FeatureRigidityCluster(BehaviourGraph& graph, const ConfigureRuleCluster& cluster) : PlainCluster(graph, cluster) {
    Interaction& interaction = graph.GetInteraction();
    const int face = cluster.GetSubject().faces.front();
    // Only takes the out value of the sheet metal call below. The member plate_ keeps the plate
    // that the model gave.
    int plate = 0;
    plate_ = interaction.Model()->FaceGetPlate(face);
    isHeldAnyway_ = interaction.Model()->TopolGetRigidFeature(face) ||
                    graph.GetManager().GetSolver()->Sheetmetal().IsPlateLayerFaceOnDominantLayer(face, &plate);
  }

 private:
  int ComputeDepth() const override {
    const int depth = GetObjectDepth(graph_, cluster_.GetSubject().tag, ObjectType::RPF);
    // Faces can bring the cluster nearer only when the feature itself was reached: a feature at 3
    // with faces at 5 and 2 gives 2, but one at -1 stays at -1 whatever its faces have. At 0
    // nothing can be nearer, so the faces are not asked.
    return depth > 0 ? GetLesserDepth(depth, GetLeastDepth(GetPairs(cluster_.GetSubject().faces))) : depth;
  }

  bool CheckIfClusterShouldBeAttempted() override {
    if (isHeldAnyway_) return true;
    const RefDefPair face{cluster_.GetSubject().faces.front(), nullptr};
    // A face on a plate is judged by the plate, another one by itself. Here a missing answer
    // counts as no, unlike in ConnectorAxisCluster.
    return (plate_ ? graph_.IsPlateAbleToMove(plate_) : graph_.IsAbleToMove(face)).value_or(false);
  }

  int plate_ = 0;
  bool isHeldAnyway_ = false;
};

// Thickness faces follow their plates only where all of these can move.
class ThicknessFaceCluster : public PlainCluster {
  using PlainCluster::PlainCluster;

  // The nearest plate counts first, then the faces under the same condition as in
  // FeatureRigidityCluster: plates at 4 and 2 with a face at 1 give 1, while plates that were not
  // reached give -1.
  int ComputeDepth() const override {
    int depth = -1;
    for (const int plate : cluster_.GetSubject().plates) {
      depth = GetLesserDepth(depth, GetObjectDepth(graph_, plate, ObjectType::Plate));
    }
    return depth > 0 ? GetLesserDepth(depth, GetLeastDepth(GetPairs(cluster_.GetSubject().faces))) : depth;
  }

  bool CheckIfClusterShouldBeAttempted() override {
    bool areAllAble = true;
    for (const int plate : cluster_.GetSubject().plates) {
      const std::optional<bool> isAble = graph_.IsPlateAbleToMove(plate);
      // One plate without an answer is enough to try the cluster, even beside a plate that cannot
      // move. So no and unanswered give true, but yes and no give false. An empty set of plates
      // gives true as well.
      if (!isAble) return true;
      areAllAble = areAllAble && *isAble;
    }
    return areAllAble;
  }
};

// Some of its rules only tell whether the symmetry still holds.
class SelfSymmetryCluster : public PlainCluster {
  using PlainCluster::PlainCluster;

  // Only the rules that check the symmetry set the depth. Without any, the list is empty and the
  // depth is -1.
  int ComputeDepth() const override {
    Pairs checked;
    for (const ConfigureRule& rule : cluster_.GetRules()) {
      const Pairs pairs = rule.isSelfSymmetryRule ? rule.GetPairs() : Pairs();
      checked.insert(checked.end(), pairs.begin(), pairs.end());
    }
    return GetLeastDepth(checked);
  }

  // One checking rule that was refused as over-defining means that the symmetry no longer holds,
  // and then no rule of the cluster is tried. The refusal counts only while the geometries of that
  // rule are excited.
  bool CheckIfClusterShouldBeAttempted() override {
    ConfigureManager2& manager = graph_.GetManager();
    return std::ranges::none_of(cluster_.GetRules(), [&](const ConfigureRule& rule) {
      return rule.isSelfSymmetryRule && manager.AreRuleNodeGeometriesExcited(rule) &&
             manager.GetRuleImposedStatus(rule) == DimSysRuleStatusNotImposedOverDefining;
    });
  }
};

// Two ways to hold one end: the second counts only once the first could not hold.
class RelationEndCluster : public PlainCluster {
  using PlainCluster::PlainCluster;

  // Offers one rule at a time. The first is offered until it is refused as over-defining with its
  // geometries excited; from then on the second takes its place. Any rules after the second are
  // not offered.
  std::vector<ConfigureRule> GetRulesInAttemptOrder() override {
    const std::vector<ConfigureRule>& rules = cluster_.GetRules();
    if (rules.size() < 2) return rules;
    ConfigureManager2& manager = graph_.GetManager();
    const bool isRefused = manager.AreRuleNodeGeometriesExcited(rules[0]) &&
                           manager.GetRuleImposedStatus(rules[0]) == DimSysRuleStatusNotImposedOverDefining;
    return {rules[isRefused ? 1 : 0]};
  }
  // A status on the first rule does not settle the cluster, because a refusal brings up the
  // second. If it were marked as decided, GetNextRuleToAttempt would return before asking for that
  // one.
  bool CanBeDecided() const override { return false; }
  // Keeps emptyAt_ from being set, so the cluster is asked again even when the graph has counted
  // no change.
  bool WaitsForOthers() const override { return true; }
};

// An open end goes with its edge where the edge is the nearer one, and moves.
class ProfileEndCluster : public PlainCluster {
  using PlainCluster::PlainCluster;

  // Relies on the rules naming the vertex first and the edge second; at() throws when there are
  // fewer than two pairs.
  bool CheckIfClusterShouldBeAttempted() override {
    const Pairs vertexAndEdge = GetRefDefPairs();
    const BehaviourNode* const vertex = graph_.FindBehaviourNode(vertexAndEdge.at(0));
    const BehaviourNode* const edge = graph_.FindBehaviourNode(vertexAndEdge.at(1));
    // An equal depth is near enough: an edge at 2 passes with a vertex at 2, an edge at 3 does
    // not. The group of the edge must also be known to move, since a missing answer counts as no.
    return vertex && edge && edge->GetMinDepthFromSeed() <= vertex->GetMinDepthFromSeed() &&
           graph_.IsEntityGroupAbleToMove(edge->GetRefDefPair()).value_or(false);
  }
};

// Of tipping rules that are equally good, one holds all of them, or none does.
class TippingCluster : public PlainCluster {
  using PlainCluster::PlainCluster;

  // Compares the position of the first rule instead of all rules and the subject, so two tipping
  // clusters that start with the same rule are the same one, whatever else they hold.
  bool EquivalentTo(const OrderedRuleCluster& other) const override {
    return other.GetCluster().GetBehaviourClass() == ConfigureRuleCluster::Tipping &&
           GetRuleCreationOrder() == other.GetRuleCreationOrder();
  }

  std::vector<ConfigureRule> GetRulesInAttemptOrder() override {
    ConfigureManager2& manager = graph_.GetManager();
    const std::optional<int> chosen = manager.GetTippingRulePriority().ChooseRuleToAttempt(GetRuleCreationOrder());
    // The choice is a position in the manager's whole rule array, not an index into this cluster.
    // When nothing is chosen, the empty list means that no rule is offered this time.
    return chosen ? std::vector{manager.GetRules().GetRules().at(*chosen)} : std::vector<ConfigureRule>();
  }
  // The prioritiser is asked afresh at each attempt and may then choose another rule, so an empty
  // list or a rule that has its status must not close the cluster.
  bool CanBeDecided() const override { return false; }
};

template <class Kind>
std::unique_ptr<OrderedRuleCluster> Make(BehaviourGraph& graph, const ConfigureRuleCluster& cluster) {
  return std::make_unique<Kind>(graph, cluster);
}

}  // namespace

// Picks the kind by behaviour class. Classes whose depth is that of a single structure share
// StructureCluster and differ only in object type and tag; those without a case of their own take
// their depth from the nodes of their rules and try the rules in the given order.
std::unique_ptr<OrderedRuleCluster> OrderedRuleCluster::Create(BehaviourGraph& graph,
                                                               const ConfigureRuleCluster& cluster) {
  const ConfigureRuleCluster::Subject& subject = cluster.GetSubject();
  const auto ofStructure = [&](ObjectType type, int tag) {
    return std::make_unique<StructureCluster>(graph, cluster, type, tag);
  };
  switch (cluster.GetBehaviourClass()) {
    case ConfigureRuleCluster::SelfSymmetry:
      return Make<SelfSymmetryCluster>(graph, cluster);
    case ConfigureRuleCluster::RelationEndData:
      return Make<RelationEndCluster>(graph, cluster);
    case ConfigureRuleCluster::GeneralCornerRowConnectorsPlane:
      return Make<GeneralCornerRowCluster>(graph, cluster);
    case ConfigureRuleCluster::AsymmetricActivationOfPlate:
    case ConfigureRuleCluster::DoNotMovePlate:
      return ofStructure(ObjectType::Plate, subject.tag);
    case ConfigureRuleCluster::DoNotMoveRPFUnder:
      return Make<FeatureUnderCluster>(graph, cluster);
    case ConfigureRuleCluster::ConnectorAxisRigid:
      return Make<ConnectorAxisCluster>(graph, cluster);
    // One class covers two situations. With faces in the subject, it is about faces that a feature
    // keeps; without them, about a coordinate system, whose own tag replaces that of the subject,
    // or 0 when none is found.
    case ConfigureRuleCluster::RPFCsys: {
      if (!subject.faces.empty()) return Make<FeatureRigidityCluster>(graph, cluster);
      const CoordinateSystem* const system = graph.GetInteraction().FindCoordinateSystem(subject.tag);
      return ofStructure(ObjectType::RPFCsys, system ? system->GetTag() : 0);
    }
    case ConfigureRuleCluster::BlendRadiusBehaviour:
      return ofStructure(ObjectType::Blend, subject.tag);
    case ConfigureRuleCluster::KeepSlotdogParallel:
      return Make<SlotCluster>(graph, cluster);
    case ConfigureRuleCluster::PatternOccurrence:
      return Make<PatternOccurrenceCluster>(graph, cluster);
    case ConfigureRuleCluster::PatternSpacing:
      return ofStructure(ObjectType::Pattern, subject.tag);
    case ConfigureRuleCluster::WrapCutConnectorRigidity:
      // The connector comes from the first rule, not from the subject, so the cluster must not be
      // empty.
      return ofStructure(ObjectType::Connector, cluster.GetRules().front().connector);
    case ConfigureRuleCluster::Tipping:
      return Make<TippingCluster>(graph, cluster);
    case ConfigureRuleCluster::ThicknessFaceRigidity:
      return Make<ThicknessFaceCluster>(graph, cluster);
    case ConfigureRuleCluster::ProfileOpenEndRigidity:
      return Make<ProfileEndCluster>(graph, cluster);
    default:
      return Make<PlainCluster>(graph, cluster);
  }
}

}  // namespace VOVERAD019
