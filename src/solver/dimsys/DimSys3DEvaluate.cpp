/*
 * Runs the solver and reads its results. Evaluation either drags one node by a given matrix or
 * solves the model again, and afterwards the queries for status, values, transitions and regions
 * tell what came of it. Each query turns a node into the library's handle, asks through a request
 * and translates the answer into the program's own enumerations. Two counters are kept on the way,
 * one for evaluations and one for readings. Since a handle's type selects the library's overload,
 * queries that accept several kinds of node look at the node's kind first.
 */
#include <algorithm>

#include "constraints/limits.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys3DLibrary.h"
#include "solver/dimsys/EqualDistanceNode.h"
#include "solver/dimsys/PNode.h"
#include "solver/nodes/LinearEquation.h"
#include "solver/nodes/PatternNode.h"
#include "solver/nodes/RuleNode.h"
#include "solver/nodes/VNode.h"

namespace VOVERAD019 {
namespace {

using Utils = DimSys3DUtils;

template <class To, class From>
To Same(From value) {
  return Utils::Same<To>(value);
}

}  // namespace

DimSysAutodefineResult DimSys3D::Autodefine() { return Same<DimSysAutodefineResult>(library_->Vrm()->autodefine()); }

DimSysConfigureResult DimSys3D::Configure() {
  // The flag is up for the whole request, callbacks included. AtEnd takes it down also when the
  // request throws; a plain assignment after the call would be skipped then and leave the flag up.
  isConfigureActive_ = true;
  const AtEnd end{[this] { isConfigureActive_ = false; }};
  return Same<DimSysConfigureResult>(library_->Vrm()->configure_model());
}

void DimSys3D::ResetConfigure() { library_->Vrm()->reset_configure(); }

std::vector<DimSysConfigureFailure> DimSys3D::GetConfigureFailures() const {
  std::vector<DimSysConfigureFailure> failures;
  // ReadAll calls this function twice, with zero and null for the count and then with the array,
  // so it must accept both.
  for (const auto& failure : ReadAll<QS3X_VRM_configure_failure>(
           [&](auto... a) { return library_->Vrm()->enquire_configure_failures(a...); }))
    failures.push_back({Same<DimSysConfigureResult>(failure.result), Utils::ToNode(failure.application)});
  return failures;
}

// With drag data one node is moved; without it the model is solved again, and full has a meaning
// just there. A drag that does not end in Moved returns false and does not count as an evaluation.
// The other way returns true, whatever type of solve the library reports.
bool DimSys3D::Evaluate(const DimSysTransformData* drag, bool full) {
  if (drag) {
    double matrix[4][4];
    // The matrix is copied in storage order into rows of four, so element 7 lands in matrix[1][3].
    // The source must not hold more than 16 numbers.
    std::ranges::copy(drag->matrix, &matrix[0][0]);
    QS3X_g_node* node = Utils::HandleOf<QS3X_g_node>(drag->node);
    // The origin merely fills the array when no point is held. The call below then passes null, so
    // the library can tell "no point" from a point that lies at the origin.
    const Vec place = drag->held.value_or(Vec::Origin());
    const double held[] = {place.x, place.y, place.z};
    QS3X_QSN3_drag_result result = QS3X_QSN3_drag_result::Moved;
    library_->Vrm()->dynamic_evaluate(1, &node, matrix, &result, Utils::DimSysTypeToQS3XType(drag->transformation),
                                      QS3X_QSN3_drag_mode::Standard, Same<QS3X_QSN3_drag_option>(drag->option),
                                      drag->held ? held : nullptr);
    if (result != QS3X_QSN3_drag_result::Moved) return false;
  } else {
    QS3X_QSN3_solve_type type = QS3X_QSN3_solve_type::NeedsSolve;
    library_->Vrm()->re_evaluate(full, QS3X_QSN3_evaluate_mode::Standard, &type);
  }
  ++evaluations_;
  return true;
}

// Hands the library a change that is already known for a node: the matrix and what the radii
// change by. A node that stays is passed as Specific, otherwise as Possible.
void DimSys3D::Give(const GNode* node, const Transition& change, bool stays) {
  double matrix[4][4];
  std::ranges::copy(change.matrix, &matrix[0][0]);
  library_->Vrm()->give(Utils::HandleOf<QS3X_g_node>(node), matrix, change.radiusChange, change.minorRadiusChange,
                        stays ? QS3X_QSN3_drag_option::Specific : QS3X_QSN3_drag_option::Possible);
}

// Taken from the library, so that both sides measure by the same number.
const double DimSys::kStrays = QS3X160000::kStrays;

// Counts before it asks, so the number rises even if the answer is false, unlike a failed drag in
// Evaluate.
bool DimSys3D::Follow() {
  ++evaluations_;
  return library_->Vrm()->follow() == 1;
}

void DimSys3D::UndoEvaluation() { library_->Vrm()->undo_evaluation(QS3X_QSN3_undo_mode::Evaluation); }

void DimSys3D::Reset() { library_->Vrm()->reset(); }

void DimSys3D::ReadAnew() {
  // Raised before the request, so that callbacks made during it already see the new number.
  ++reading_;
  library_->Vrm()->read_anew();
}

// Asks with no nodes to drag, hence the zero and the null. True means that the library finds the
// present solution still holds; any other type gives false.
bool DimSys3D::CheckNextReEvaluateType() const {
  return library_->Vrm()->next_re_evaluate_type(0, nullptr, QS3X_QSN3_evaluate_mode::Standard) ==
         QS3X_QSN3_solve_type::StillHolds;
}

bool DimSys3D::DoAllHold() const { return library_->Vrm()->all_hold() == 1; }

DimSysGNodeStatus DimSys3D::GetStatus(const GNode* node) const {
  return Same<DimSysGNodeStatus>(library_->Vrm()->status(Utils::HandleOf<QS3X_g_node>(node)));
}

DimSysGNodeStatus DimSys3D::GetStatus(const PNode* node) const {
  return Same<DimSysGNodeStatus>(library_->Vrm()->status(Utils::HandleOf<QS3X_p_node>(node)));
}

DimSysGNodeStatus DimSys3D::GetVariableStatus(const VNode* node) const {
  return Same<DimSysGNodeStatus>(library_->Vrm()->status(Utils::HandleOf<QS3X_v_node>(node)));
}

// A bond is kept by the library either as a d node or as an r node, and the handle must be cast to
// the right one. What is not a DNode is taken for an RNode here, so the bond must be one of the
// two.
DimSysDNodeStatus DimSys3D::GetDimensionStatus(const Bond* bond) const {
  return Same<DimSysDNodeStatus>(bond->GetDimSysNodeType() == DimSysNodeTypeDNode
                                     ? library_->Vrm()->status(Utils::HandleOf<QS3X_d_node>(bond))
                                     : library_->Vrm()->status(Utils::HandleOf<QS3X_r_node>(bond)));
}

DimSysDNodeStatus DimSys3D::GetEquationStatus(const LinearEquation* node) const {
  return Same<DimSysDNodeStatus>(library_->Vrm()->status(Utils::HandleOf<QS3X_e_node>(node)));
}

DimSysRuleStatus DimSys3D::GetRuleStatus(const RuleNode* node) const {
  return Same<DimSysRuleStatus>(library_->Vrm()->get_rule_status(Utils::HandleOf<QS3X_rule_node>(node)));
}

DimSysDNodeStatus DimSys3D::GetRuleDStatus(const RuleNode* node) const {
  return Same<DimSysDNodeStatus>(library_->Vrm()->get_rule_qsn_status(Utils::HandleOf<QS3X_rule_node>(node)));
}

// The library answers this directly for g nodes alone. A node of another kind goes through
// GetExcitationStatus, whose default is not reached, so a kind that it does not know gives false.
bool DimSys3D::IsReached(const GNode* node) const {
  return node->GetDimSysNodeType() == DimSysNodeTypeGNode
             ? library_->Vrm()->is_reached(Utils::HandleOf<QS3X_g_node>(node))
             : GetExcitationStatus(node) != DimSysFreedomExcitationStatusNotReached;
}

// The lambda is generic because the three handles have different types, and each picks its own
// overload of the library's function. Other kinds are answered without asking.
DimSysFreedomExcitationStatus DimSys3D::GetExcitationStatus(const Node* node) const {
  const auto status = [&](auto* handle) {
    return Same<DimSysFreedomExcitationStatus>(library_->Vrm()->freedom_excitation_status(handle));
  };
  switch (node->GetDimSysNodeType()) {
    case DimSysNodeTypeGNode:
      return status(Utils::HandleOf<QS3X_g_node>(node));
    case DimSysNodeTypeVNode:
      return status(Utils::HandleOf<QS3X_v_node>(node));
    case DimSysNodeTypePNode:
      return status(Utils::HandleOf<QS3X_p_node>(node));
    default:
      return DimSysFreedomExcitationStatusNotReached;
  }
}

int DimSys3D::CountChangesOfFreedom() const { return library_->Vrm()->count_changes_of_freedom(); }

// Just bonds and equations can be satisfied. Geometry, variables and the rest get WrongNode here,
// without a request. Tolerance and size go to the library as they are.
DimSysSatisfiedStatus DimSys3D::IsSatisfied(const Node* node, double tolerance, double size) const {
  const auto status = [&](auto* handle) {
    return Same<DimSysSatisfiedStatus>(library_->Vrm()->satisfied(handle, tolerance, size));
  };
  switch (node->GetDimSysNodeType()) {
    case DimSysNodeTypeDNode:
      return status(Utils::HandleOf<QS3X_d_node>(node));
    case DimSysNodeTypeRNode:
      return status(Utils::HandleOf<QS3X_r_node>(node));
    case DimSysNodeTypeENode:
      return status(Utils::HandleOf<QS3X_e_node>(node));
    default:
      return DimSysSatisfiedStatusWrongNode;
  }
}

DimSysOverdefinedRegionsReturn DimSys3D::GetOverdefinedRegions(int& count) const {
  return Same<DimSysOverdefinedRegionsReturn>(library_->Vrm()->overdefined_regions(&count));
}

// The type comes back through regionType during the same calls that count and fill the pieces, so
// it is read after ReadAll. General remains if the library writes nothing. A caller that does not
// need the type passes null.
std::vector<DimSysPieceData> DimSys3D::GetOverdefinedRegion(int index, DimSysOverdefinedRegionType* type) const {
  QS3X_QSN3_overdefined_region_type regionType = QS3X_QSN3_overdefined_region_type::General;
  std::vector<DimSysPieceData> pieces;
  for (const auto& piece : ReadAll<QS3X_QSN3_piece_data>(
           [&](auto... a) { return library_->Vrm()->get_overdefined_region(index, &regionType, a...); }))
    pieces.push_back(Utils::DimSysTypeFromQS3XType(piece));
  if (type) *type = Same<DimSysOverdefinedRegionType>(regionType);
  return pieces;
}

std::vector<DimSysPieceData> DimSys3D::GetPieces(void* key) const {
  std::vector<DimSysPieceData> pieces;
  for (const auto& piece :
       ReadAll<QS3X_QSN3_piece_data>([&](auto... a) { return library_->Vrm()->get_pieces(key, a...); }))
    pieces.push_back(Utils::DimSysTypeFromQS3XType(piece));
  return pieces;
}

// The local matrix has no values until the library writes them, so it is copied just when the kind
// is not zero. With kind zero, the matrix in the result stays as Transition sets it up.
Transition DimSys3D::GetTransition(const GNode* node) const {
  Transition change;
  double matrix[4][4];
  change.kind = library_->Vrm()->transform(Utils::HandleOf<QS3X_g_node>(node), matrix, &change.radiusChange,
                                           &change.minorRadiusChange);
  if (change.kind) std::copy_n(&matrix[0][0], change.matrix.size(), change.matrix.begin());
  return change;
}

double DimSys3D::GetValue(const VNode* node) const {
  return library_->Vrm()->value(Utils::HandleOf<QS3X_v_node>(node));
}

// A pattern node has a g node's handle, so it is cast to that and not to a kind of its own. The
// same goes for the equal distance node below.
double DimSys3D::GetPatternValue(const PatternNode* node) const {
  return library_->Vrm()->enquire_pattern_value(Utils::HandleOf<QS3X_g_node>(node));
}

double DimSys3D::GetEqualDistanceValue(const EqualDistanceNode* node) const {
  return library_->Vrm()->enquire_equal_distance_value(Utils::HandleOf<QS3X_g_node>(node));
}

// The bond is read as a d node, so an RNode must not be passed. The library takes the geometry
// first and the bond second, the reverse of the order here. The point starts at zero, which is
// what comes back if the library writes nothing.
Vec DimSys3D::GetHelpPoint(const Bond* bond, const GNode* node) const {
  double point[3] = {};
  library_->Vrm()->help_point(Utils::HandleOf<QS3X_g_node>(node), Utils::HandleOf<QS3X_d_node>(bond), point);
  return {point[0], point[1], point[2]};
}

double DimSys3D::GetHelpParameter(const Bond* bond, const GNode* node) const {
  return library_->Vrm()->help_parameter(Utils::HandleOf<QS3X_g_node>(node), Utils::HandleOf<QS3X_d_node>(bond));
}

UV DimSys3D::GetHelpParameters(const Bond* bond, const GNode* node) const {
  UV parameters;
  library_->Vrm()->help_parameters(Utils::HandleOf<QS3X_g_node>(node), Utils::HandleOf<QS3X_d_node>(bond),
                                   &parameters.u, &parameters.v);
  return parameters;
}

// The version is overwritten even when the result is false, so look at the result before using it.
bool DimSys3D::GetVersion(DimSysVersionInfo& version) const {
  QS3X_QSN3_version_info info;
  const bool isKnown = library_->Vrm()->get_version(info) == 1;
  version = Utils::DimSysTypeFromQS3XType(info);
  return isKnown;
}

bool DimSys3D::GetBehaviourVersion(DimSysVersionInfo& version) const {
  QS3X_QSN3_version_info info;
  const bool isKnown = library_->Vrm()->get_behaviour_version(info) == 1;
  version = Utils::DimSysTypeFromQS3XType(info);
  return isKnown;
}

std::vector<DimSysVersionInfo> DimSys3D::GetAllBehaviourVersions() const {
  std::vector<DimSysVersionInfo> versions;
  for (const auto& version :
       ReadAll<QS3X_QSN3_version_info>([&](auto... a) { return library_->Vrm()->get_all_behaviour_versions(a...); }))
    versions.push_back(Utils::DimSysTypeFromQS3XType(version));
  return versions;
}

}  // namespace VOVERAD019
