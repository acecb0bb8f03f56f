/*
 * Carries one dimension between geometry nodes into the solver library and brings its state back.
 * A bond begins as a plain object with nodes, type and value; AddToQuaSen then puts in the nodes,
 * completes the help data, adds the dimension and last fixes its parameters. Settings for single
 * nodes and the help data share one Details record that is made on first need, so code that reads
 * it must cope with its absence. Around a solve, BackupNodeData, UpdateFromQuaSen and
 * RollToInitial save, refresh and restore the help data.
 */
#include "solver/dimsys/TypedBond.h"

#include <algorithm>
#include <cstdio>

#include "adaptors/kernel/BXUtils.h"
#include "common/Lists.h"
#include "host/Enums.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysUtils.h"
#include "solver/dimsys/PNode.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/LoopGeometry.h"
#include "solver/nodes/VNode.h"

namespace VOVERAD019 {

// The order is kept, so the index of a geometry is also the index of its node and of its End.
std::vector<GNode*> TypedBond::NodesOf(const std::vector<GeometryBase*>& geometries) {
  return {geometries.begin(), geometries.end()};
}

TypedBond* TypedBond::Create(DimSys& dimSys, DimSysDType type, const std::vector<GeometryBase*>& geometries,
                             double value, const Vec* helpPosition, void* quaSenNode) {
  auto* bond = new TypedBond(dimSys, type, NodesOf(geometries), value, quaSenNode);
  // With fewer than two geometries there is no partner against which the need for help data could
  // be judged.
  if (!helpPosition || geometries.size() < 2) return bond;
  for (std::size_t i = 0; i < geometries.size(); ++i) {
    // Index 0 is judged against index 1 and each later one against index 0; of three geometries,
    // the third has the first as its partner.
    const GeometryBase* partner = geometries[i == 0 ? 1 : 0];
    const auto* entity = dynamic_cast<Geometry*>(geometries[i]);
    if (!entity || !DoesGeometryRequireHelpDataForBond(entity, type, partner)) continue;
    constexpr bool kNearest = true;
    const Xform* const placing = entity->GetXform();
    // The parameters are looked up on the entity where the model holds it, so a placed geometry
    // needs the position taken back through its placement first.
    const Vec position = placing ? placing->Inverse() * *helpPosition : *helpPosition;
    double u = 0, v = 0;
    BXUtils().EntityParameteriseVector(entity->GetEntityTag(), position, &u, &v, kNearest);
    // Not fixed: the parameters are only a starting value, and AddToQuaSen makes no fixed PNode
    // for them.
    bond->SetHelpParams(geometries[i], u, v, false);
  }
  return bond;
}

TypedBond* TypedBond::Create(DimSys& dimSys, DimSysDType type, GeometryBase* first, GeometryBase* second, double value,
                             const Vec* helpPosition) {
  return Create(dimSys, type, std::vector{first, second}, value, helpPosition);
}

TypedBond* TypedBond::Create(DimSys& dimSys, DimSysDType type, GNode* node) {
  return new TypedBond(dimSys, type, {node});
}

TypedBond* TypedBond::Add(DimSysDType type, const std::vector<GeometryBase*>& geometries, double value) {
  // This test has to come first, because the next line dereferences the front geometry to reach
  // its DimSys.
  if (geometries.empty() || Contains(geometries, nullptr)) return nullptr;
  TypedBond* const bond = Create(geometries.front()->GetDimSys(), type, geometries, value);
  return bond->AddToQuaSen() ? bond : nullptr;
}

// The two lock rules are handled before the casts, so they also take a node that is no
// GeometryBase. All other rules need a geometry as first node, and those that keep a relation need
// a second one as well.
TypedBond* TypedBond::Create(DimSys& dimSys, const DimSysRuleData& rule) {
  if (rule.type == DimSysRuleTypeDoNotMove) return Create(dimSys, DimSysDTypeLockWhole, rule.nodes[0]);
  if (rule.type == DimSysRuleTypeDoNotRotate) return Create(dimSys, DimSysDTypeLockDirection, rule.nodes[0]);
  auto* first = dynamic_cast<GeometryBase*>(rule.nodes[0]);
  auto* second = dynamic_cast<GeometryBase*>(rule.nodes[1]);
  if (!first) return nullptr;

  // Takes the value from the present state, so that the new bond holds what is already there and
  // moves nothing by itself. A failed measurement gives no bond.
  const auto measured = [&](DimSysDType type, GeometryBase* other) -> TypedBond* {
    double value = 0;
    return MeasureBondValue(dimSys, type, {first, other}, value) ? Create(dimSys, type, first, other, value) : nullptr;
  };
  // The line is the immovable reference of a rule. It goes into the library before it is fixed,
  // and before a bond is measured or made against it.
  const auto fixedLine = [&](const Vec& position, const Vec& direction) {
    GLine* line = GLine::Create(dimSys, position, Dir(direction));
    line->AddToQuaSen();
    line->Fix(true);
    return line;
  };
  double size = 0;
  switch (rule.type) {
    case DimSysRuleTypeRelativeAngle:
      // Only the direction matters for an angle, so the line may pass through the origin.
      return measured(DimSysDTypeAngle, fixedLine(Vec::Origin(), rule.axis));
    case DimSysRuleTypeTranslate: {
      // Only a point can be held on a line in this way.
      DimSysGType type;
      Vec position;
      // All refusals come before fixedLine is called; otherwise a refused rule would leave a fixed
      // line in the library.
      if (!first->GetGType(type) || type != DimSysGTypePoint || !first->GetLocation(position, true)) return nullptr;
      // The line runs through the point's present global position, so the point already lies on it
      // when the bond is made.
      return Create(dimSys, DimSysDTypeCoincident, fixedLine(position, rule.translateDirection), first);
    }
    case DimSysRuleTypeKeepRadius: {
      DimSysGType type;
      // An ellipse has two radii, and this rule means the major one; the minor one has its own
      // rule below.
      const bool isEllipse = first->GetGType(type) && type == DimSysGTypeEllipse;
      first->GetRadius(size);
      return Create(dimSys, isEllipse ? DimSysDTypeMajorRadius : DimSysDTypeRadius, std::vector{first}, size);
    }
    case DimSysRuleTypeKeepMinorRadius:
      first->GetMinorRadius(size);
      return Create(dimSys, DimSysDTypeMinorRadius, std::vector{first}, size);
    case DimSysRuleTypeKeepParallel:
      return second ? Create(dimSys, DimSysDTypeParallel, first, second) : nullptr;
    case DimSysRuleTypeKeepCoincident:
      return second ? Create(dimSys, DimSysDTypeCoincident, first, second) : nullptr;
    case DimSysRuleTypeKeepDistance:
      return second ? measured(DimSysDTypeDistance, second) : nullptr;
    case DimSysRuleTypeKeepAngle:
      return second ? measured(DimSysDTypeAngle, second) : nullptr;
    default:
      return nullptr;
  }
}

TypedBond::TypedBond(DimSys& dimSys, DimSysDType type, std::vector<GNode*> nodes, double value, void* quaSenNode)
    : Bond(dimSys, std::move(nodes), quaSenNode), type_(type), value_(value) {}

TypedBond::~TypedBond() = default;

// Puts a temporary bond into the library, hangs a variable on it and reads what the library finds
// for that variable. The number in value counts only when the answer is true.
bool TypedBond::MeasureBondValue(DimSys& dimSys, DimSysDType type, const std::vector<GeometryBase*>& geometries,
                                 double& value) {
  TypedBond* bond = Create(dimSys, type, geometries);
  if (!bond->AddToQuaSen()) return false;
  VNode* variable = VNode::Create(dimSys, bond);
  const bool isMeasured = variable->AddToQuaSen() && variable->GetValue(value);
  // The variable refers to the bond, so it leaves first.
  variable->RemoveFromQuaSen();
  bond->RemoveFromQuaSen();
  return isMeasured;
}

// The type alone decides, not the number of nodes: the types listed here speak of a single
// geometry.
DimSysNodeType TypedBond::GetDimSysNodeType() const {
  switch (type_) {
    case DimSysDTypeRadius:
    case DimSysDTypeMajorRadius:
    case DimSysDTypeMinorRadius:
    case DimSysDTypeHalfAngle:
    case DimSysDTypeLockWhole:
    case DimSysDTypeLockCentre:
    case DimSysDTypeLockDirection:
      return DimSysNodeTypeRNode;
    default:
      return DimSysNodeTypeDNode;
  }
}

bool TypedBond::AddToQuaSen() {
  // A repeated call does no work and only reports whether the library holds the bond. A bond that
  // wraps a library node ends here too, with true.
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  // The library has no loops, and so no offsets of them.
  if (type_ == DimSysDTypeOffset && !GetGNodes().empty() && dynamic_cast<LoopGeometry*>(GetGNodes()[0])) return false;

  // Single answers are not looked at here, since AddToLibrary checks that the nodes it uses exist.
  for (GNode* node : GetGNodes()) node->AddToQuaSen();
  CompleteHelpData();
  if (!AddToLibrary()) return false;
  // The details are tested on each pass because most bonds have none; CompleteHelpData may just
  // have made them. Each End has the index of its node, so i serves for both.
  for (int i = 0; details_ && i < std::ssize(details_->ends); ++i) {
    HelpData data;
    const bool isFixed = GetHelpData(GetGeom(i), data) && data.type == QOR::ReferenceHelpDataTypeFixedParameter;
    // Or it was fixed before the bond left the library.
    if (isFixed || details_->ends[i].fixedParameter) FixHelpParam(i);
  }
  return true;
}

// The parameters hang on the bond and so leave before it. Their pointers stay in the ends, which
// is how AddToQuaSen knows to fix them again when the bond returns.
void TypedBond::RemoveFromQuaSen() {
  for (std::size_t i = 0; details_ && i < details_->ends.size(); ++i)
    if (PNode* const parameter = details_->ends[i].fixedParameter) parameter->RemoveFromQuaSen();
  Bond::RemoveFromQuaSen();
}

bool TypedBond::AddToLibrary() {
  const std::vector<GNode*>& nodes = GetGNodes();
  std::size_t count = nodes.size();
  if (count == 3) {
    // A third geometry only says how a distance or angle is measured.
    if (type_ == DimSysDTypeDistance || type_ == DimSysDTypeAngle)
      count = 2;
    else if (type_ != DimSysDTypeMidpoint && type_ != DimSysDTypeSymmetric && type_ != DimSysDTypeArcLength)
      return false;
  }
  if (count < 1 || count > 3) return false;
  // Only the nodes that are passed on count. A distance with three nodes has count 2 here, so its
  // third node is neither checked nor given to the library.
  if (!std::all_of(nodes.begin(), nodes.begin() + count, [](const GNode* n) { return n->DoesQuaSenNodeExist(); }))
    return false;
  DimSys& dimSys = GetDimSys();
  return SetQuaSenNode(count == 1 ? dimSys.AddUnaryDimension(this, nodes[0])
                                  : dimSys.AddDimension(this, nodes[0], nodes[1], count == 3 ? nodes[2] : nullptr));
}

// A backup that exists is kept, so after several solves the roll back still leads to the state
// before the first of them.
void TypedBond::BackupNodeData() {
  if (details_ && details_->helpDataBackup.empty()) details_->helpDataBackup = details_->helpData;
}

void TypedBond::UpdateFromQuaSen() {
  if (!DoesQuaSenNodeExist() || !details_) return;
  // Fixed parameters match neither branch and keep their values, as the solve may not move them.
  for (auto& [geometry, data] : details_->helpData) {
    if (data.type == QOR::ReferenceHelpDataTypePosition) {
      data.SetHelpPoint(GetDimSys().GetHelpPoint(this, geometry));
    } else if (data.type == QOR::ReferenceHelpDataTypeParameter) {
      // If the geometry cannot name its type, this start value leads to the branch with one
      // parameter.
      DimSysGType type = DimSysGTypePoint;
      geometry->GetGType(type);
      // Only these two surface types are read with a pair of values; everything else, a sweep
      // surface included, has one.
      if (type == DimSysGTypeParametricSurface || type == DimSysGTypeSplineSurface) {
        const UV parameters = GetDimSys().GetHelpParameters(this, geometry);
        data.values = {parameters.u, parameters.v};
      } else {
        data.values = {GetDimSys().GetHelpParameter(this, geometry)};
      }
    }
  }
}

void TypedBond::RollToInitial() {
  if (details_ && !details_->helpDataBackup.empty()) {
    // The exchange also empties the backup, so that the next BackupNodeData takes a new one. The
    // whole map is put back, and entries added since the backup are gone.
    details_->helpData = std::exchange(details_->helpDataBackup, {});
  }
}

std::string TypedBond::ToString() const {
  std::string text = DimSysUtils::DimSysTypeToString(type_, true);
  if (cannotDrive_) text += " (ASYM)";
  if (DimSysUtils::DimSysDTypeIsValueType(type_)) {
    char number[32];
    // Six significant digits at most: 12.5 gives " 12.5" and 1234567 gives " 1.23457e+06", which
    // fits the buffer easily.
    std::snprintf(number, sizeof number, " %g", value_);
    text += number;
  }
  if (GetOwningRuleNode()) text += "(Rule)";
  constexpr std::size_t kWidth = 30;
  // Short texts are filled up to 30 characters so that columns line up; longer ones are not cut.
  if (text.size() < kWidth) text.resize(kWidth, ' ');
  return text;
}

bool TypedBond::GetDType(DimSysDType& type) const {
  type = type_;
  return true;
}

bool TypedBond::SetValue(double value) {
  value_ = value;
  return true;
}

bool TypedBond::GetValue(double& value) const {
  value = value_;
  return true;
}

bool TypedBond::SetRigid(bool rigid) {
  isRigid_ = rigid;
  return true;
}

bool TypedBond::GetRigid(bool& rigid) const {
  rigid = isRigid_;
  return true;
}

// A node that is not of this bond is refused and the old mark stays. Null removes the mark, and
// the answer is false then too, so false alone does not mean that nothing changed.
bool TypedBond::SetCannotDriveGNode(GNode* node) {
  if (node && std::ranges::count(GetGNodes(), node) == 0) return false;
  cannotDrive_ = node;
  TellOfChange();
  return node != nullptr;
}

// Beside value and rigidity, for which the library asks by itself.
void TypedBond::TellOfChange() const {
  // Outside the library there is nothing to read again; the settings are then in place when the
  // bond is added.
  if (DoesQuaSenNodeExist()) GetDimSys().ReadAnew();
}

TypedBond::Details& TypedBond::GetOrMakeDetails() {
  // All ends are made at once, one for each node, so an index that is valid for the nodes is valid
  // here.
  if (!details_) details_ = std::make_unique<Details>(std::vector<End>(GetGNodes().size()));
  return *details_;
}

// Meant for setters: a valid index makes the details if need be, while an invalid one gives null
// and makes nothing.
TypedBond::End* TypedBond::FindEnd(int index) {
  return index >= 0 && index < std::ssize(GetGNodes()) ? &GetOrMakeDetails().ends[index] : nullptr;
}

// Meant for getters: it makes nothing, and null stands for "nobody set anything". If a geometry
// occurs twice in the bond, its first place is found.
const TypedBond::End* TypedBond::FindEnd(const GeometryBase* geometry) const {
  if (!details_) return nullptr;
  const auto found = std::ranges::find(GetGNodes(), geometry);
  return found == GetGNodes().end() ? nullptr : &details_->ends[found - GetGNodes().begin()];
}

bool TypedBond::SetHalfSpaceForGeom(int index, DimSysHalfSpace halfSpace) {
  End* end = FindEnd(index);
  if (end) end->halfSpace = halfSpace;
  TellOfChange();
  return end != nullptr;
}

DimSysHalfSpace TypedBond::GetHalfSpaceForGeom(const GeometryBase* geometry) const {
  const End* end = FindEnd(geometry);
  return end ? end->halfSpace : DimSysHalfSpaceNotGiven;
}

bool TypedBond::SetDimToComponentForGeom(int index, DimSysDimensionTo component) {
  End* end = FindEnd(index);
  if (end) end->component = component;
  TellOfChange();
  return end != nullptr;
}

DimSysDimensionTo TypedBond::GetDimToComponentForGeom(const GeometryBase* geometry) const {
  const End* end = FindEnd(geometry);
  return end ? end->component : DimSysDimensionToGeometry;
}

bool TypedBond::SetEqualRadiusMinorRadiusForGeom(int index) {
  // For other types FindEnd is not even called, so a refused call makes no details.
  End* end = type_ == DimSysDTypeEqualRadius ? FindEnd(index) : nullptr;
  if (end) end->usesMinorRadius = true;
  TellOfChange();
  return end != nullptr;
}

bool TypedBond::GetEqualRadiusMinorRadiusForGeom(const GeometryBase* geometry) const {
  const End* end = FindEnd(geometry);
  return end && end->usesMinorRadius;
}

}  // namespace VOVERAD019
