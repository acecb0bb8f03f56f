/*
 * Builds the library's model and reads its contents back. The functions that add something pass
 * the node as an application pointer and return the library's handle, or null if there is none.
 * Later calls turn the node into its handle again, with a type that matches its kind. The lists go
 * the other way, from the library's application pointers to nodes. Bonds need the most care, since
 * they exist as d nodes or r nodes and may belong to a rule, whichever of the two is added first.
 */
#include "solver/dimsys/DimSys3DLibrary.h"
#include "solver/dimsys/EqualDistanceNode.h"
#include "solver/dimsys/PNode.h"
#include "solver/geometry/GeometryBase.h"
#include "solver/nodes/LinearEquation.h"
#include "solver/nodes/PatternConstraint.h"
#include "solver/nodes/PatternNode.h"
#include "solver/nodes/PatternSpacing.h"
#include "solver/nodes/RTConstraint.h"
#include "solver/nodes/RTNode.h"
#include "solver/nodes/RuleNode.h"
#include "solver/nodes/VNode.h"

namespace VOVERAD019 {
namespace {

using Utils = DimSys3DUtils;

// These short functions give the handle the type that selects the library's overload. They do not
// look at the node's kind, so the caller must know it.
QS3X_g_node* G(const Node* node) { return Utils::HandleOf<QS3X_g_node>(node); }
QS3X_d_node* D(const Node* node) { return Utils::HandleOf<QS3X_d_node>(node); }
QS3X_r_node* R(const Node* node) { return Utils::HandleOf<QS3X_r_node>(node); }
QS3X_e_node* E(const Node* node) { return Utils::HandleOf<QS3X_e_node>(node); }
QS3X_v_node* V(const Node* node) { return Utils::HandleOf<QS3X_v_node>(node); }
QS3X_p_node* P(const Node* node) { return Utils::HandleOf<QS3X_p_node>(node); }
QS3X_rule_node* Rule(const Node* node) { return Utils::HandleOf<QS3X_rule_node>(node); }

// Calls with the node's handle, by the list that keeps it. The library has no loops.
template <class Call>
void WithHandle(const Node* node, const Call& call) {
  // The handle reaches the call with its own type, so the call must compile for all seven kinds. A
  // node of any other kind is passed over in silence.
  switch (node->GetDimSysNodeType()) {
    case DimSysNodeTypeGNode:
      return call(G(node));
    case DimSysNodeTypeDNode:
      return call(D(node));
    case DimSysNodeTypeRNode:
      return call(R(node));
    case DimSysNodeTypeENode:
      return call(E(node));
    case DimSysNodeTypeVNode:
      return call(V(node));
    case DimSysNodeTypePNode:
      return call(P(node));
    case DimSysNodeTypeRule:
      return call(Rule(node));
    default:
      return;
  }
}

// A bond that comes back belongs to its rule again.
template <class Handle>
Handle* InItsRule(const RequestTo<QS3X_VRM_dimension_system_manager>& vrm, const Bond* bond, Handle* handle) {
  // Covers the case that the rule is in the library before the bond. If the bond comes first, the
  // rule has no handle yet, nothing happens here, and AddCompositeRule makes the link when the
  // rule is added. A null handle is returned as it is.
  const RuleNode* rule = bond->GetOwningRuleNode();
  if (handle && rule && rule->DoesQuaSenNodeExist()) vrm->add_bond_to_rule(Rule(rule), handle);
  return handle;
}

// The nodes that a query of many names.
template <class Kind, class Handle, class Query>
std::vector<Kind*> Nodes(const Query& query) {
  // The first query gives the count, the second fills two arrays side by side. The handles are
  // needed just for the library; the nodes come from the application pointers. The static_cast
  // checks nothing, so Kind must be the class that the query's nodes really have.
  std::vector<Handle*> handles(query(0, nullptr, nullptr));
  std::vector<void*> applications(handles.size());
  if (!handles.empty()) query(static_cast<int>(handles.size()), handles.data(), applications.data());
  std::vector<Kind*> nodes;
  nodes.reserve(applications.size());
  for (void* application : applications) nodes.push_back(static_cast<Kind*>(Utils::ToNode(application)));
  return nodes;
}

}  // namespace

// The type is stored in the member before add_g runs, so it is there for whatever is called back
// meanwhile. Null is returned without a request if the type cannot be read or is a scalable set.
void* DimSys3D::AddGeometry(GNode* node) {
  const bool isRead = node->GetGType(typeOfNewGeometry_);
  return isRead && typeOfNewGeometry_ != DimSysGTypeScalableSet ? library_->Vrm()->add_g(Utils::ToApplication(node))
                                                                : nullptr;
}

void* DimSys3D::AddRelativeTransform(RTNode* node) {
  return library_->Vrm()->add_relative_transform(Utils::ToApplication(node));
}

void* DimSys3D::AddPattern(PatternNode* node, GNode* directionOrAxis, DimSysPatternType type) {
  return library_->Vrm()->add_pattern(Utils::ToApplication(node), G(directionOrAxis),
                                      Utils::Same<QS3X_KVF_pattern_type>(type));
}

void* DimSys3D::AddEqualDistanceNode(EqualDistanceNode* node, bool& wantsLines) {
  // Set on each call, so the caller never reads an old value; this library asks for no lines.
  wantsLines = false;
  return library_->Vrm()->add_equal_distance_node(Utils::ToApplication(node));
}

void* DimSys3D::AddOffsetCurve(GNode*, GeometryBase*) { return nullptr; }

void* DimSys3D::AddLoopNode(LoopNode*) { return nullptr; }

void* DimSys3D::AddLoopGeometry(LoopGeometry*) { return nullptr; }

bool DimSys3D::MoveToSet(GNode* node, GNode* set) { return library_->Vrm()->move_to_set(G(node), G(set)) == 1; }

// A type counts if it has a counterpart in the library, and libraryType is needed just to ask
// that. Equal distances and the three classes tested below count even without one. A bond that
// cannot tell its type is not supported.
bool DimSys3D::IsBondSupported(const Bond* bond) const {
  DimSysDType type;
  QS3X_QSN3_d_type libraryType;
  if (!bond->GetDType(type)) return false;
  return Utils::DimSysTypeToQS3XType(type, libraryType) || type == DimSysDTypeEqualDistance ||
         dynamic_cast<const RTConstraint*>(bond) || dynamic_cast<const PatternConstraint*>(bond) ||
         dynamic_cast<const PatternSpacing*>(bond);
}

void* DimSys3D::AddDimension(Bond* bond, GNode* first, GNode* second, GNode* third, GNode* fourth) {
  if (!IsBondSupported(bond)) return nullptr;
  void* application = Utils::ToApplication(bond);
  // One request is held for the whole function, so that adding the bond and putting it back into
  // its rule run under the same one.
  const auto vrm = library_->Vrm();
  // The last node present decides the overload: with a fourth all four are passed, so a third must
  // then be given too. With neither, the bond goes in with two.
  return InItsRule(vrm, bond,
                   fourth  ? vrm->add_d(application, G(first), G(second), G(third), G(fourth))
                   : third ? vrm->add_d(application, G(first), G(second), G(third))
                           : vrm->add_d(application, G(first), G(second)));
}

void* DimSys3D::AddDimension(Bond* bond, PNode* first, PNode* second) {
  return IsBondSupported(bond) ? library_->Vrm()->add_d(Utils::ToApplication(bond), P(first), P(second)) : nullptr;
}

void* DimSys3D::AddUnaryDimension(Bond* bond, GNode* node) {
  const auto vrm = library_->Vrm();
  return InItsRule(vrm, bond, vrm->add_r(Utils::ToApplication(bond), G(node)));
}

void* DimSys3D::AddParameterNode(PNode* node, GeometryBase* geometry, Bond* bond) {
  return library_->Vrm()->parameter_node(Utils::ToApplication(node), G(geometry), D(bond));
}

// The bond is optional. If there is one, its kind decides between the overloads for d nodes and r
// nodes, since the variable hangs on that handle.
void* DimSys3D::AddVariable(VNode* node, Bond* bond) {
  void* application = Utils::ToApplication(node);
  if (!bond) return library_->Vrm()->add_v(application);
  return bond->GetDimSysNodeType() == DimSysNodeTypeDNode ? library_->Vrm()->add_v(application, D(bond))
                                                          : library_->Vrm()->add_v(application, R(bond));
}

// Null means that no constant was given, which is not the same as a constant of 0: a pointer to
// 0.0 still takes the overload with a value.
void* DimSys3D::AddEquation(LinearEquation* node, const double* constant) {
  void* application = Utils::ToApplication(node);
  return constant ? library_->Vrm()->add_e(application, *constant) : library_->Vrm()->add_e(application);
}

bool DimSys3D::AddVariableToEquation(double coefficient, LinearEquation* equation, VNode* variable) {
  return library_->Vrm()->add_v_to_e(coefficient, E(equation), V(variable)) == 1;
}

// Passes the coefficient's address where the function above passes a number. The cast to void*
// selects that overload.
bool DimSys3D::AddVariableToEquation(DimSysEquationCoefficient* coefficient, LinearEquation* equation,
                                     VNode* variable) {
  return library_->Vrm()->add_v_to_e(static_cast<void*>(coefficient), E(equation), V(variable)) == 1;
}

void* DimSys3D::AddRule(RuleNode* node, const DimSysRuleData& rule, double order) {
  return AddCompositeRule(node, {rule}, order);
}

// A single record goes in as a plain rule, any other number as a composite one. AddRule comes this
// way too, with a list of one, so that its bonds are linked in the same manner.
void* DimSys3D::AddCompositeRule(RuleNode* node, const std::vector<DimSysRuleData>& rules, double order) {
  std::vector<QS3X_VRM_rule_data> data;
  for (const DimSysRuleData& rule : rules) data.push_back(Utils::DimSysTypeToQS3XType(rule));
  void* application = Utils::ToApplication(node);
  QS3X_rule_node* handle = data.size() == 1 ? library_->Vrm()->add_rule(application, data[0], order)
                                            : library_->Vrm()->add_composite_rule(
                                                  application, static_cast<int>(data.size()), data.data(), order);
  if (!handle) return nullptr;
  // A rule around bonds is about these, whatever its records say.
  for (const Bond* bond : node->GetBondArray()) {
    // A bond that is not in the library has no handle to link. InItsRule links it when it is added
    // through a function that calls it. The new handle is used directly, as it has not been
    // returned to the caller yet.
    if (!bond->DoesQuaSenNodeExist()) continue;
    if (bond->GetDimSysNodeType() == DimSysNodeTypeDNode)
      library_->Vrm()->add_bond_to_rule(handle, D(bond));
    else
      library_->Vrm()->add_bond_to_rule(handle, R(bond));
  }
  return handle;
}

void DimSys3D::UpdateRuleOrder(RuleNode* node, double order) { library_->Vrm()->update_rule_order(Rule(node), order); }

void DimSys3D::Fix(GNode* node) { library_->Vrm()->fix(G(node)); }

void DimSys3D::Fix(PNode* node) { library_->Vrm()->fix(P(node)); }

// Reaches the seven kinds that WithHandle knows. For other nodes, such as loops, nothing is asked
// of the library.
void DimSys3D::Erase(Node* node) {
  WithHandle(node, [&](auto* handle) { library_->Vrm()->erase(handle); });
}

void DimSys3D::SetLabel(Node* node, const char* label) {
  WithHandle(node, [&](auto* handle) { library_->Vrm()->set_label(handle, label); });
}

// The lambda is generic because Nodes calls it first with two nulls and then with the two arrays,
// which are different types. The other lists work in the same way.
std::vector<GNode*> DimSys3D::ListGNodes() const {
  return Nodes<GNode, QS3X_g_node>([&](auto... a) { return library_->Vrm()->list_g_nodes(a...); });
}

std::vector<GNode*> DimSys3D::ListPassiveGNodes() const {
  return Nodes<GNode, QS3X_g_node>([&](auto... a) { return library_->Vrm()->list_passive_g_nodes(a...); });
}

std::vector<GNode*> DimSys3D::ListMovedGNodes() const {
  return Nodes<GNode, QS3X_g_node>([&](auto... a) { return library_->Vrm()->list_moved_g_nodes(a...); });
}

// Holds just the bonds that are d nodes. Those that are r nodes come from ListRNodes, so a caller
// who wants all bonds needs both lists. The same split applies to the two queries by geometry
// below.
std::vector<Bond*> DimSys3D::ListDNodes() const {
  return Nodes<Bond, QS3X_d_node>([&](auto... a) { return library_->Vrm()->list_d_nodes(a...); });
}

std::vector<Bond*> DimSys3D::ListRNodes() const {
  return Nodes<Bond, QS3X_r_node>([&](auto... a) { return library_->Vrm()->list_r_nodes(a...); });
}

std::vector<LinearEquation*> DimSys3D::ListENodes() const {
  return Nodes<LinearEquation, QS3X_e_node>([&](auto... a) { return library_->Vrm()->list_e_nodes(a...); });
}

std::vector<VNode*> DimSys3D::ListVNodes() const {
  return Nodes<VNode, QS3X_v_node>([&](auto... a) { return library_->Vrm()->list_v_nodes(a...); });
}

std::vector<PNode*> DimSys3D::ListPNodes() const {
  return Nodes<PNode, QS3X_p_node>([&](auto... a) { return library_->Vrm()->list_p_nodes(a...); });
}

std::vector<RuleNode*> DimSys3D::ListRuleNodes() const {
  return Nodes<RuleNode, QS3X_rule_node>([&](auto... a) { return library_->Vrm()->list_rule_nodes(a...); });
}

std::vector<Bond*> DimSys3D::GetDNodesOfG(const GNode* node) const {
  return Nodes<Bond, QS3X_d_node>([&](auto... a) { return library_->Vrm()->get_d_of_g(G(node), a...); });
}

std::vector<Bond*> DimSys3D::GetRNodesOfG(const GNode* node) const {
  return Nodes<Bond, QS3X_r_node>([&](auto... a) { return library_->Vrm()->get_r_of_g(G(node), a...); });
}

std::vector<GNode*> DimSys3D::GetGNodesOfG(const GNode* set) const {
  return Nodes<GNode, QS3X_g_node>([&](auto... a) { return library_->Vrm()->get_g_of_g(G(set), a...); });
}

std::vector<GNode*> DimSys3D::GetGNodesOfD(const Bond* bond) const {
  return Nodes<GNode, QS3X_g_node>([&](auto... a) { return library_->Vrm()->get_g_of_d(D(bond), a...); });
}

// The application pointer is used just when the library answers 1; otherwise the result is null,
// as for a node that is in no set.
GNode* DimSys3D::GetSetOfG(const GNode* node) const {
  QS3X_g_node* handle = nullptr;
  void* application = nullptr;
  return library_->Vrm()->get_s_of_g(G(node), &handle, &application) == 1
             ? static_cast<GNode*>(Utils::ToNode(application))
             : nullptr;
}

// An r node has a single geometry, so one pointer is enough here, where GetGNodesOfD returns a
// list. The bond must be an r node, because its handle is cast without a check.
GNode* DimSys3D::GetGNodeOfR(const Bond* bond) const {
  QS3X_g_node* handle = nullptr;
  void* application = nullptr;
  return library_->Vrm()->get_g_of_r(R(bond), &handle, &application) == 1
             ? static_cast<GNode*>(Utils::ToNode(application))
             : nullptr;
}

}  // namespace VOVERAD019
