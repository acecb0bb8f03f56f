/*
 * Reads from the kernel what tells one face from another, keeps it, and compares it with that of a
 * second face. Getters fill a value at the first call and know an unread one by its initial value,
 * so the fields are to be read through them. AddComparisonProperties has to come before Compare:
 * it picks by level and surface type what is checked, and Compare looks at nothing else.
 */
#include "features/clones/FaceElement.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

// Starts at 1 because 0 in sense_ means that the kernel was not asked yet.
enum FaceSense : int { WithSurface = 1, AgainstSurface = 2, NotRecorded = 3 };

// Closed along a curve, so that it has an inside.
bool IsRound(EntityClass entityClass) {
  return entityClass == EntityClass::Cylinder || entityClass == EntityClass::Cone ||
         entityClass == EntityClass::Sphere || entityClass == EntityClass::Torus;
}

// The larger radius comes first and two equal ones become one, so the order of a blend's sides
// does not matter: 2 and 5 give {5, 2}, as do 5 and 2, while 3 and 3 give {3}.
std::vector<double> GetBlendRadii(KernelTag surface) {
  const std::vector<double> radii = BXUtils().BlendsfGetData(surface);
  if (radii.size() != 2) return {0};
  if (IsEqualLinear(radii[0], radii[1])) return {radii[0]};
  return {std::max(radii[0], radii[1]), std::min(radii[0], radii[1])};
}

}  // namespace

EntityClass FaceElement::GetGeoType() {
  if (geoType_ == EntityClass::None) geoType_ = BXUtils().TopolGetGeometryClass(tag_);
  return geoType_;
}

const std::vector<double>& FaceElement::GetGeoProps() {
  if (!geoProps_.empty()) return geoProps_;
  // Stays for a surface without such numbers, a plane for one. An empty list would send each call
  // to the kernel again.
  geoProps_ = {0};
  GeometryDefinition surface;
  switch (BXUtils().EntityGetGeometryDefinition(tag_, surface)) {
    case EntityClass::Cylinder:
    case EntityClass::Sphere:
      geoProps_ = {surface.radius};
      break;
    case EntityClass::Cone:
      // The radius of a cone changes along its axis, so the half angle has to tell cones apart.
      geoProps_ = {surface.halfAngle};
      break;
    case EntityClass::Torus:
      geoProps_ = {surface.radius, surface.minorRadius};
      break;
    case EntityClass::BlendSurface:
      geoProps_ = GetBlendRadii(surface.geometry);
      break;
    default:
      break;
  }
  return geoProps_;
}

int FaceElement::GetFaceSense() {
  if (!sense_) {
    sense_ = !IsRound(GetGeoType())                  ? NotRecorded
             : BXUtils().TopolGetGeometrySense(tag_) ? WithSurface
                                                     : AgainstSurface;
  }
  return sense_;
}

void FaceElement::CacheNumEdgeLoops() {
  if (boundaryLoops_ >= 0) return;
  BXUtils kernel;
  loops_ = kernel.FaceGetLoops(tag_);
  interiorLoops_ = int(
      std::ranges::count_if(loops_, [&](KernelTag loop) { return kernel.LoopGetType(loop) == BX::LoopType::Inner; }));
  // What is not inner counts as boundary: three loops with one inner give 2. A face without loops
  // gives 0, which is no longer -1 and so is not asked again.
  boundaryLoops_ = int(loops_.size()) - interiorLoops_;
}

const KernelTags& FaceElement::GetLoopTags() {
  CacheNumEdgeLoops();
  return loops_;
}

int FaceElement::GetNumEdgeLoopsTypeInterior() {
  CacheNumEdgeLoops();
  return interiorLoops_;
}

int FaceElement::GetNumEdgeLoopsTypeBoundary() {
  CacheNumEdgeLoops();
  return boundaryLoops_;
}

void FaceElement::AddComparisonProperties(int level) {
  using enum FaceElementPropertyType;
  if (level == 1) {
    AddProperty(FaceGeometryType);
    const bool isRound = IsRound(GetGeoType());
    if (isRound || GetGeoType() == EntityClass::BlendSurface) AddProperty(FaceGeometricProperties);
    if (isRound) AddProperty(FaceSense);
  }
  // On a sphere only the sum counts at this level: one inner loop and one other compare equal to
  // two others.
  if (level == 1 && GetGeoType() == EntityClass::Sphere) {
    AddProperty(FaceNumLoops);
  } else if (level <= 1) {
    AddProperty(FaceNumBoundaryLoops);
    AddProperty(FaceNumInteriorLoops);
  }
  // Reaches only the chains that exist by now. Those made or split off later do not get these
  // properties from here.
  for (const auto& chain : chains_) chain->AddComparisonProperties(level);
}

bool FaceElement::Compare(FaceElement& other) {
  return std::ranges::all_of(properties_, [&](FaceElementPropertyType each) { return CompareProperty(each, other); });
}

bool FaceElement::CompareProperty(FaceElementPropertyType property, FaceElement& other) {
  switch (property) {
    case FaceElementPropertyType::FaceGeometryType:
      return GetGeoType() == other.GetGeoType();
    case FaceElementPropertyType::FaceNumEdges:
      return GetNumEdges() == other.GetNumEdges();
    case FaceElementPropertyType::FaceGeometricProperties:
      // Lists of different length differ too, so a blend with {5} does not equal one with {5, 2}.
      return std::ranges::equal(GetGeoProps(), other.GetGeoProps(), IsEqualLinear);
    case FaceElementPropertyType::FaceSense:
      return GetFaceSense() == other.GetFaceSense();
    case FaceElementPropertyType::FaceNumInteriorLoops:
      return GetNumEdgeLoopsTypeInterior() == other.GetNumEdgeLoopsTypeInterior();
    case FaceElementPropertyType::FaceNumBoundaryLoops:
      return GetNumEdgeLoopsTypeBoundary() == other.GetNumEdgeLoopsTypeBoundary();
    case FaceElementPropertyType::FaceNumLoops:
      return GetLoopTags().size() == other.GetLoopTags().size();
  }
  return true;
}

}  // namespace VOVERAD019
