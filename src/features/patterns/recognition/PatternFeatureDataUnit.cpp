/*
 * Makes a feature out of each recognised pattern, so that patterns can be compared and arranged
 * like other features. PatternDataUnitToFeatureDataUnit picks a builder by the kind and shape of
 * the pattern. The builder creates the signature and sets origin and axes; faces are added
 * afterwards. ConfirmOrientation compares two such features through their signatures.
 */
#include "adaptors/kernel/BXUtils.h"
#include "features/clones/CloneFeatureDataUnit.h"
#include "features/patterns/recognition/PatternSignatureUnit.h"
#include "geometry/Xform.h"

namespace VOVERAD019 {
namespace {

std::unique_ptr<PatternFeatureDataUnit> CreateCircularPatternFeature(const CircularPatternDataUnit& pattern,
                                                                     const FeatureDataUnit& exemplar) {
  auto signature = std::make_unique<CircularPatternSignatureUnit>(pattern, exemplar);
  // Copied before the signature moves into the feature, as the local pointer is empty after that.
  const Dir startDirection = signature->startDirection;
  auto feature = std::make_unique<PatternFeatureDataUnit>(std::move(signature));
  feature->origin = pattern.centre;
  feature->zAxis = pattern.axis;
  feature->xAxis = startDirection;
  return feature;
}

std::unique_ptr<PatternFeatureDataUnit> CreateLinearPatternFeature(const RectangularPatternDataUnit& pattern,
                                                                   const FeatureDataUnit& exemplar) {
  auto feature =
      std::make_unique<PatternFeatureDataUnit>(std::make_unique<LinearPatternSignatureUnit>(pattern, exemplar));
  feature->origin = pattern.grid.GetMiddle();
  feature->xAxis = pattern.grid.xDirection;
  feature->zAxis = pattern.grid.yDirection;
  BXUtils kernel;
  // A row has no normal of its own. The y direction of the grid serves as one unless the first
  // feature sits on a face, whose normal at the middle of the row is then asked for.
  if (!exemplar.unders.empty() && kernel.EntityIsFace(exemplar.unders.front())) {
    kernel.FaceEvaluateAtPosition(exemplar.unders.front(), feature->origin, &feature->zAxis);
  }
  return feature;
}

std::unique_ptr<PatternFeatureDataUnit> CreateRectangularPatternFeature(const RectangularPatternDataUnit& pattern,
                                                                        const FeatureDataUnit& exemplar) {
  auto feature =
      std::make_unique<PatternFeatureDataUnit>(std::make_unique<RectangularPatternSignatureUnit>(pattern, exemplar));
  feature->origin = pattern.grid.GetMiddle();
  feature->xAxis = pattern.grid.xDirection;
  // Two directions fix the normal of a grid, so no face below is needed as it is for a row.
  feature->zAxis = GetNormalDir(pattern.grid.xDirection, pattern.grid.yDirection);
  return feature;
}

// Goes through the filled places in order; a face that two features share is listed twice.
std::vector<int> GetAllPatternFaces(const PatternDataUnit& pattern, const FeatureDataUnits& features) {
  std::vector<int> faces;
  for (const int index : pattern.indices) {
    if (index >= 0) faces.insert(faces.end(), features[index]->faces.begin(), features[index]->faces.end());
  }
  return faces;
}

}  // namespace

PatternFeatureDataUnit::PatternFeatureDataUnit(std::unique_ptr<PatternSignatureUnit> signature)
    : FeatureDataUnit(QOR::FindGeometricFeatureTypePattern), signature_(std::move(signature)) {
  // The parameter has been moved from by now, so the type is read through the member.
  patternType = signature_->type;
}

PatternFeatureDataUnit::~PatternFeatureDataUnit() = default;

// Anything that is not a pattern itself is refused, and the last argument has no influence.
bool PatternFeatureDataUnit::ConfirmOrientation(const Xform& transform, const FeatureDataUnit& other, double) const {
  const auto* const pattern = dynamic_cast<const PatternFeatureDataUnit*>(&other);
  return pattern && signature_->MatchTransformedPatternGrid(*pattern->signature_, transform);
}

// Gives one feature for each pattern, in the same order, so a position in the result is also that
// of its pattern. Entries of a pattern of patterns can therefore be used to look up the patterns
// themselves.
FeatureDataUnits PatternFeatureDataUnit::PatternDataUnitToFeatureDataUnit(const PatternDataUnits& patterns,
                                                                          const FeatureDataUnits& features) {
  FeatureDataUnits made;
  for (const auto& pattern : patterns) {
    const FeatureDataUnit& exemplar = *features[pattern->GetFirstNonMissingIndex()];
    std::unique_ptr<PatternFeatureDataUnit> feature;
    if (const auto* const circle = dynamic_cast<const CircularPatternDataUnit*>(pattern.get())) {
      feature = CreateCircularPatternFeature(*circle, exemplar);
    } else {
      // The cast relies on every pattern that is not circular being rectangular; a third kind
      // would need its own branch before this one.
      const auto& grid = static_cast<const RectangularPatternDataUnit&>(*pattern);
      const bool isLinear = grid.shape == QOR::PatternShapeLinear;
      feature = isLinear ? CreateLinearPatternFeature(grid, exemplar) : CreateRectangularPatternFeature(grid, exemplar);
    }
    feature->faces = GetAllPatternFaces(*pattern, features);
    const PatternDataUnit::UnderFace under = pattern->GetCommonUnderFace(features);
    // For clones the common face comes from their neighbourFaces. It is passed on only if every
    // occurrence sits on that one face and no other.
    if (under.isCommon && dynamic_cast<const CloneFeatureDataUnit*>(&exemplar)) feature->unders = {under.face};
    made.push_back(std::move(feature));
  }
  return made;
}

}  // namespace VOVERAD019
