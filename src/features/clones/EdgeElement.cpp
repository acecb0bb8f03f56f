/*
 * Fetches what is known of an edge from the kernel, compares it with another edge and finds the
 * faces across it. AddComparisonProperties picks what Compare will check, and must run after the
 * graph has marked the border, because the marks decide the choice. Where more than two faces
 * meet, they are sorted by angle so that copies can be walked in the same order.
 */
#include "features/clones/EdgeElement.h"

#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/clones/FaceEdgeGraph.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"

namespace VOVERAD019 {
namespace {

// Where surfaces meet at a small angle, the ends of an edge are less exact than these.
constexpr double kSameLength = 1e-6;

}  // namespace

// None stands for not yet asked. The tolerance is fetched along with the class, which is why
// GetEdgeIsTolerant calls this first.
EntityClass EdgeElement::GetGeoType() {
  if (geoType_ == EntityClass::None) {
    BXUtils kernel;
    geoType_ = kernel.TopolGetGeometryClass(tag_);
    isTolerant_ = kernel.EdgeIsTolerant(tag_);
  }
  return geoType_;
}

bool EdgeElement::GetEdgeIsTolerant() {
  GetGeoType();
  return isTolerant_;
}

const std::vector<double>& EdgeElement::GetGeoProps() {
  if (!geoProps_.empty()) return geoProps_;
  // The zero marks the question as asked and stays for all other curves or when the data can't be
  // read, so two lines compare as equal.
  geoProps_ = {0};
  BXUtils kernel;
  GeometryDefinition curve;
  if (GetGeoType() == EntityClass::Circle) {
    if (kernel.CircleGetData(kernel.EntityGetGeometry(tag_), curve)) geoProps_ = {curve.radius};
  } else if (GetGeoType() == EntityClass::Ellipse) {
    if (kernel.EllipseGetData(kernel.EntityGetGeometry(tag_), curve)) geoProps_ = {curve.radius, curve.minorRadius};
  }
  return geoProps_;
}

const KernelTags& EdgeElement::GetVertices() {
  if (!hasVertices_) {
    vertices_ = BXUtils().EdgeGetVertices(tag_);
    hasVertices_ = true;
  }
  return vertices_;
}

// GetIsRing also loads the vertices that are read after it. A half circle of radius 5 has the
// length 10, not that of its arc.
double EdgeElement::GetLength() {
  if (length_ < 0) {
    BXUtils kernel;
    length_ =
        GetIsRing() ? 0 : (kernel.VertexGetPosition(vertices_[1]) - kernel.VertexGetPosition(vertices_[0])).Length();
  }
  return length_;
}

int EdgeElement::GetConvexityType() {
  if (!convexity_) convexity_ = BXUtils().EdgeGetConvexity(tag_);
  return convexity_;
}

// Two faces need no sorting, since only one is left across the edge.
const KernelTags& EdgeElement::GetConnectedFaceTags() {
  if (!hasFaces_) {
    faces_ = BXUtils().EdgeGetFaces(tag_);
    hasFaces_ = true;
    if (faces_.size() > 2) SortFacesRoundEdge();
  }
  return faces_;
}

bool EdgeElement::IsSelfConnecting() {
  // The count of fins tells a seam from the free rim of a sheet, which has one face too but one
  // fin.
  return GetConnectedFaceTags().size() == 1 && BXUtils().EdgeGetFins(tag_).size() > 1;
}

// Counter-clockwise against the edge's direction.
void EdgeElement::SortFacesRoundEdge() {
  // If the edge can't be evaluated, the kernel's order stays.
  BXUtils kernel;
  Dir along;
  Vec middle;
  if (!kernel.EdgeEvaluateAtMidParameter(tag_, along, &middle)) return;
  // Any perpendicular will do as the start, because GetNextFaces turns the list round to its own
  // face.
  const Dir across = GetArbitraryPerpendicularDir(along);
  const Vec up = CrossProduct(along, across);
  const auto getAngle = [&](KernelTag face) {
    Dir normal;
    kernel.FaceEvaluateAtPosition(face, middle, &normal);
    // The normal crossed with the direction of the face's loop points into the face, away from the
    // edge. That is the direction whose angle is sorted.
    const Vec inwards = CrossProduct(normal, kernel.FaceEdgeFinIsPositive(face, tag_) ? along : -along);
    return std::atan2(DotProduct(inwards, up), DotProduct(inwards, across));
  };
  std::ranges::sort(faces_, {}, getAngle);
}

// Works on a copy of the list. With faces A, B, C and B given, it is turned to B, C, A and leaves
// C, A; where B's fin runs against the edge, A, C. A seam, or a face that is not at the edge,
// gives none.
std::vector<FaceElement*> EdgeElement::GetNextFaces(KernelTag face) {
  KernelTags others = GetConnectedFaceTags();
  const auto own = std::ranges::find(others, face);
  if (own == others.end()) return {};
  std::ranges::rotate(others, own);
  others.erase(others.begin());
  if (others.size() > 1 && !BXUtils().FaceEdgeFinIsPositive(face, tag_)) std::ranges::reverse(others);
  std::vector<FaceElement*> elements;
  for (const KernelTag other : others) elements.push_back(graph_.GetOrCreateFaceElement(other));
  return elements;
}

void EdgeElement::AddComparisonProperties(int level) {
  if (level != 1) return;
  AddProperty(EdgeElementPropertyType::EdgeGeometryType);
  if (GetGeoType() == EntityClass::Circle || GetGeoType() == EntityClass::Ellipse) {
    AddProperty(EdgeElementPropertyType::EdgeGeometricProperties);
  }
  // Convexity depends on both faces, and the one beyond the border is not part of the feature. A
  // smooth edge is left out as well.
  if (!isBoundary_ && !BXUtils().EdgeIsSmooth(tag_, AngularTolerance)) {
    AddProperty(EdgeElementPropertyType::EdgeConvexity);
  }
  if (!isAdjacentToBoundary_ || graph_.GetBoundaryMatchType() == QOR::BoundaryMatchTypeExact) {
    AddProperty(EdgeElementPropertyType::EdgeLength);
  }
}

bool EdgeElement::Compare(EdgeElement& other) {
  return std::ranges::all_of(properties_, [&](EdgeElementPropertyType each) { return CompareProperty(each, other); });
}

bool EdgeElement::CompareProperty(EdgeElementPropertyType property, EdgeElement& other) {
  switch (property) {
    case EdgeElementPropertyType::EdgeGeometryType:
      return CompareGeometryType(other);
    case EdgeElementPropertyType::EdgeVertices:
      return GetIsRing() == other.GetIsRing();
    case EdgeElementPropertyType::EdgeLength:
      return std::abs(GetLength() - other.GetLength()) <= kSameLength;
    case EdgeElementPropertyType::EdgeConvexity:
      return CompareConvexity(other);
    case EdgeElementPropertyType::EdgeGeometricProperties:
      // Different classes pass, since CompareGeometryType has already judged them and their radii
      // can't be set against each other.
      return GetGeoType() != other.GetGeoType() || CompareGeometricProperties(other);
  }
  return true;
}

// The returned answer is milder than isSameType: a tolerant circle and a tolerant line give true,
// but isSameType becomes false.
bool EdgeElement::CompareGeometryType(EdgeElement& other, bool* isSameType) {
  const bool isSame = GetGeoType() == other.GetGeoType();
  if (isSameType) *isSameType = isSame;
  return isSame || (!EdgeTypeIsConsideredAnalytic(GetGeoType(), GetEdgeIsTolerant()) &&
                    !EdgeTypeIsConsideredAnalytic(other.GetGeoType(), other.GetEdgeIsTolerant()));
}

bool EdgeElement::CompareGeometricProperties(EdgeElement& other) {
  // Lists of different length are unequal, so one radius never matches two.
  return std::ranges::equal(GetGeoProps(), other.GetGeoProps(), IsEqualLinear);
}

bool EdgeElement::EdgeTypeIsConsideredAnalytic(EntityClass entityClass, bool isTolerant) {
  return !isTolerant && (entityClass == EntityClass::Line || entityClass == EntityClass::Circle ||
                         entityClass == EntityClass::Ellipse);
}

}  // namespace VOVERAD019
