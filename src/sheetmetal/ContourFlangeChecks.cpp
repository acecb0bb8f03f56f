// What references must name to make a contour flange.

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/PlateConstruction.h"

namespace VOVERAD019 {
namespace {

using References = ContourFlange::References;

// Answers the single questions that CheckContourFlangeLayout puts to one layout. The methods call
// front() and back() and index by column without testing sizes, so the layout must have passed
// Layout::IsTable. Interaction and layout are held by reference and must outlive the checker.
class LayoutChecker {
 public:
  LayoutChecker(Interaction& interaction, const ContourFlange::Layout& layout)
      : interaction_(interaction), version_(BaseOf(interaction).GetInterfaceVersion()), layout_(layout) {}

  // Each base and each row must name a plate of its own. The plates taken pile up in plates_, so
  // this can be asked only once: a second call would find the rows already taken and fail.
  bool HasPlates() {
    for (const Reference* const base : layout_.bases) {
      // The first base may come again for later columns, told by its pointer. Bases {A, B, A}
      // pass, as the third is skipped, while {A, B, B} fail because the plate of B is already in
      // plates_.
      const bool isFirstAgain = base == layout_.bases.front() && !plates_.empty();
      if (!isFirstAgain && !TakePlate(base)) return false;
    }
    return std::ranges::all_of(layout_.columns, [&](const References& column) {
      return std::ranges::all_of(column, [this](const Reference* row) { return TakePlate(row); });
    });
  }

  // Each top must be a thickness face on the plate of the last row of its own column, and no
  // reference may come twice within a column. A column with an empty list of tops passes.
  bool HasTops() const {
    for (std::size_t column = 0; column < layout_.tops.size(); ++column) {
      const int plate = PlateOf(layout_.columns[column].back());
      std::set<const Reference*> seen;
      for (const Reference* const face : layout_.tops[column]) {
        const bool isTop = seen.insert(face).second &&
                           BaseOf(interaction_).Model()->FaceIsThicknessFace(face->GetEntityTag()) &&
                           PlateOf(face) == plate;
        if (!isTop) return false;
      }
    }
    return true;
  }

  // Later columns take over what the host keeps of the first.
  bool HasOwnConstructions() const {
    // With none of the three kinds present no joint can hold one, so the joints need not be asked.
    if (BaseOf(interaction_).GetBendConstructions().empty() && BaseOf(interaction_).GetPlateConstructions().empty() &&
        BaseOf(interaction_).GetCoordinateSystems().empty()) {
      return false;
    }
    std::set<int> bases, plates;
    for (const Reference* const base : layout_.bases) bases.insert(PlateOf(base));
    // Starts at 1 because what the first column holds may stay. With base plate 10, first column
    // 11 and second column 12, the joint 12-10 is examined, 10-11 is not reached, and 12-40 is
    // passed over because 40 is not of the flange.
    for (std::size_t column = 1; column < layout_.columns.size(); ++column) {
      for (const Reference* const row : layout_.columns[column]) plates.insert(PlateOf(row));
    }
    return std::ranges::any_of(plates, [&](int plate) {
      const std::vector<int> joints = KYMUtils::AskPlateJoints(version_, plate);
      return std::ranges::any_of(joints, [&](int joint) {
        int ends[2] = {};
        KYMUtils::AskJointPlates(version_, joint, &ends[0], &ends[1]);
        const bool isOfFlange =
            std::ranges::all_of(ends, [&](int end) { return plates.contains(end) || bases.contains(end); });
        return isOfFlange && HasConstruction(joint);
      });
    });
  }

  // Where there is something between a plate and the next, it is a bend.
  bool IsChained() const {
    // Goes up each column from its base, comparing each plate with the one below it.
    for (std::size_t column = 0; column < layout_.columns.size(); ++column) {
      int previous = PlateOf(BaseOfColumn(column));
      for (const Reference* const row : layout_.columns[column]) {
        const int plate = PlateOf(row);
        int inner = 0, outer = 0;
        std::vector<int> edges;
        KYMUtils::FindBendFacesOfPlates(version_, previous, plate, inner, outer, edges);
        const bool isBent = inner && outer;
        // A missing bend breaks the chain only if other faces connect the two plates. Plates with
        // nothing between them pass.
        if (!isBent && !KYMUtils::FindConnectingFacesOfPlates(version_, previous, plate).empty()) return false;
        previous = plate;
      }
    }
    return true;
  }

  // The edges on which the columns stand lie in one plane.
  bool HasLevelEdges() const {
    // Takes the edge of the first column as the measure and tests the others against a plane
    // through it.
    Vec start;
    Dir along;
    if (!FindEdge(0, start, along)) return false;
    // Compares plates and not the number of bases, since one base may be listed once for each
    // column.
    const bool hasOneBase = std::ranges::all_of(
        layout_.bases, [&](const Reference* base) { return PlateOf(base) == PlateOf(layout_.bases.front()); });
    const Dir base = PlaneOf(layout_.bases.front()).axis;
    // With one base the edges lie in its plane by construction, so that only a failing FindEdge
    // can refuse a column. With several, the plane holds the first edge and the normal of the
    // first base: a base normal along z and an edge along x give a plane normal along y.
    const Dir normal = hasOneBase ? base : GetNormalDir(base, along);
    for (std::size_t column = 1; column < layout_.columns.size(); ++column) {
      Vec point;
      Dir direction;
      if (!FindEdge(column, point, direction) || !IsLineInPlane(point, direction, start, normal)) return false;
    }
    return true;
  }

 private:
  int PlateOf(const Reference* reference) const {
    return BaseOf(interaction_).Model()->FaceGetPlate(reference->GetEntityTag());
  }
  // One base serves all columns, otherwise IsTable has made sure that there is one for each.
  const Reference* BaseOfColumn(std::size_t column) const {
    return layout_.bases.size() == 1 ? layout_.bases.front() : layout_.bases[column];
  }
  static GeometryDefinition PlaneOf(const Reference* reference) {
    GeometryDefinition plane;
    BXUtils().EntityGetGeometryDefinition(reference->GetEntityTag(), plane);
    return plane;
  }

  // Flat, of the first one's body, and not taken yet.
  bool TakePlate(const Reference* reference) {
    if (reference->GetInstance()) return false;
    const int face = reference->GetEntityTag();
    if (!BaseOf(interaction_).Model()->FaceIsLayerFace(face) || !BXUtils().FaceIsPlanar(face)) return false;
    const QORBody body = QORBody::QORBodyOfEntity(face);
    // The first plate sets the body that the later ones must share.
    if (plates_.empty()) body_ = body;
    const int plate = PlateOf(reference);
    // The insertion stands last, so a plate is entered only when the other conditions hold. A
    // plate of 0 counts as none.
    return body == body_ && plate && plates_.insert(plate).second;
  }

  bool HasConstruction(int joint) const {
    return BaseOf(interaction_).FindBendConstruction(joint) || BaseOf(interaction_).FindCoordinateSystem(joint) ||
           std::ranges::any_of(BaseOf(interaction_).GetPlateConstructions(),
                               [=](const PlateConstruction* plate) { return plate->GetHealPlane(joint) != nullptr; });
  }

  // The edge is where the plane of the base crosses that of the first row, whether or not the
  // plates reach that far.
  bool FindEdge(std::size_t column, Vec& point, Dir& direction) const {
    const GeometryDefinition base = PlaneOf(BaseOfColumn(column)), first = PlaneOf(layout_.columns[column].front());
    return IntersectPlanes(base.position, base.axis, first.position, first.axis, &point, &direction);
  }

  Interaction& interaction_;
  const QOR::Version version_;
  const ContourFlange::Layout& layout_;
  std::set<int> plates_;
  QORBody body_;
};

}  // namespace

// The shape on which the checks rely: two columns or more, all of the same length and not empty,
// no null references, and one base or one for each column. Three columns with two bases fail.
// There must be a list of tops for each column, though it may be empty.
bool ContourFlange::Layout::IsTable() const {
  if (columns.size() < 2 || tops.size() != columns.size()) return false;
  if (bases.size() != 1 && bases.size() != columns.size()) return false;
  const auto isWhole = [](const References& references) { return !std::ranges::count(references, nullptr); };
  const std::size_t rows = columns.front().size();
  return rows > 0 && isWhole(bases) && std::ranges::all_of(tops, isWhole) &&
         std::ranges::all_of(columns,
                             [&](const References& column) { return column.size() == rows && isWhole(column); });
}

QOR::ResultType CheckContourFlangeLayout(Interaction& interaction, const ContourFlange::Layout& layout) {
  if (!layout.IsTable()) return QOR::ResultTypeNotFound;
  LayoutChecker checker(interaction, layout);
  // HasPlates comes first, since the other checks read plates from the references that it has
  // verified.
  if (!checker.HasPlates() || checker.HasOwnConstructions() || !checker.HasTops()) return QOR::ResultTypeNotFound;
  // The chain is judged before the edges, so a layout that fails in both reports the broken chain.
  if (!checker.IsChained()) return QOR::ResultTypePlateChainBroken;
  return checker.HasLevelEdges() ? QOR::ResultTypeSuccess : QOR::ResultTypeBaseEdgesInvalid;
}

}  // namespace VOVERAD019
