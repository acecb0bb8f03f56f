/*
 * Answers questions about the pattern signature of a feature without making the caller check its
 * kind first. Each question about a feature's signature takes two steps: Get casts the signature
 * to the wanted kind, or gives null, and Ask then runs a small lambda on it or returns an empty
 * answer. Nothing is stored or changed, so calls may come in any order.
 */
#pragma once

#include <type_traits>
#include <vector>

#include "features/patterns/recognition/PatternSignatureUnit.h"

namespace VOVERAD019 {

// Of the signature that a pattern has as a feature. There may be no feature; what a signature of another kind does not
// have is 0, or empty.
class TestPatternFeatureDataUnit {
 private:
  // The pointer form of dynamic_cast gives null for a signature of another kind, where the
  // reference form would throw. A null feature is caught first, as there is no signature to ask it
  // for.
  template <class Signature>
  static const Signature* Get(const PatternFeatureDataUnit* feature) {
    return feature ? dynamic_cast<const Signature*>(&feature->GetPatternSignature()) : nullptr;
  }
  // The result type is taken from the question, so the fallback is a value-initialised one: 0 for
  // int and double, an empty vector for lists. The questions must return by value, since a
  // reference type could not be made from nothing. For a null feature, Get gives null, the lambda
  // is not run, and a count comes out as 0.
  template <class Signature, class Question>
  static std::invoke_result_t<Question, const Signature&> Ask(const Signature* signature, Question question) {
    return signature ? question(*signature) : std::invoke_result_t<Question, const Signature&>();
  }

 public:
  using Circle = CircularPatternSignatureUnit;
  using Row = LinearPatternSignatureUnit;
  using Grid = RectangularPatternSignatureUnit;

  // Tests the feature alone: GetPatternSignature returns something to take the address of, so a
  // feature is enough to have a signature.
  static bool TestSigIsNotNull(const PatternFeatureDataUnit* feature) { return feature != nullptr; }
  // The pointer turns into the bool: true when the cast succeeded.
  static bool TestSigIsCircle(const PatternFeatureDataUnit* feature) { return TestGetCirSig(feature); }
  static bool TestSigIsLinear(const PatternFeatureDataUnit* feature) { return TestGetLinSig(feature); }
  static bool TestSigIsRect(const PatternFeatureDataUnit* feature) { return TestGetRectSig(feature); }
  // The pointer leads to the feature's signature and not to a copy, so do not keep it beyond the
  // feature.
  static const Circle* TestGetCirSig(const PatternFeatureDataUnit* feature) { return Get<Circle>(feature); }
  static const Row* TestGetLinSig(const PatternFeatureDataUnit* feature) { return Get<Row>(feature); }
  static const Grid* TestGetRectSig(const PatternFeatureDataUnit* feature) { return Get<Grid>(feature); }

  // Without a circle the answer is a default Vec, which looks like any other position. Ask
  // TestSigIsCircle first where the difference matters.
  static Vec TestSignatureGetClosedCircularFirstGridPosition(const PatternFeatureDataUnit* feature) {
    return Ask(TestGetCirSig(feature),
               [](const Circle& circle) { return circle.GetClosedCircularFirstGridPosition(); });
  }
  static std::vector<Vec> TestSignatureGetOpenCircularFirstAndLastGridPositions(const PatternFeatureDataUnit* feature) {
    return Ask(TestGetCirSig(feature),
               [](const Circle& circle) { return circle.GetOpenCircularFirstAndLastGridPositions(); });
  }
  // A row keeps its count and spacing in the x fields of its grid, so xCount 5 answers 5 here. A 0
  // can mean that the signature is no row.
  static int TestSignatureGetLinearCount(const PatternFeatureDataUnit* feature) {
    return Ask(TestGetLinSig(feature), [](const Row& row) { return row.grid.xCount; });
  }
  static double TestSignatureGetLinearSpacing(const PatternFeatureDataUnit* feature) {
    return Ask(TestGetLinSig(feature), [](const Row& row) { return row.grid.xSpacing; });
  }
  static std::vector<Vec> TestSignatureGetLinearGridPositions(const PatternFeatureDataUnit* feature) {
    return Ask(TestGetLinSig(feature), [](const Row& row) { return row.GetLinearGridPositions(); });
  }
  static int TestSignatureGetRectXCount(const PatternFeatureDataUnit* feature) {
    return Ask(TestGetRectSig(feature), [](const Grid& grid) { return grid.grid.xCount; });
  }
  // Reads the second direction of the grid: with xCount 3 and yCount 4, the x question answers 3
  // and this one 4.
  static int TestSignatureGetRectYCount(const PatternFeatureDataUnit* feature) {
    return Ask(TestGetRectSig(feature), [](const Grid& grid) { return grid.grid.yCount; });
  }
  static double TestSignatureGetRectXSpacing(const PatternFeatureDataUnit* feature) {
    return Ask(TestGetRectSig(feature), [](const Grid& grid) { return grid.grid.xSpacing; });
  }
  static double TestSignatureGetRectYSpacing(const PatternFeatureDataUnit* feature) {
    return Ask(TestGetRectSig(feature), [](const Grid& grid) { return grid.grid.ySpacing; });
  }
  static std::vector<Vec> TestSignatureGetRectCornerGridPositions(const PatternFeatureDataUnit* feature) {
    return Ask(TestGetRectSig(feature), [](const Grid& grid) { return grid.GetRectCornerGridPositions(); });
  }

  // Works on signatures directly and takes references, so unlike the questions above it has no
  // answer for a missing one.
  static bool TestMatchCloneExemplarOrientations(const PatternSignatureUnit& signature,
                                                 const PatternSignatureUnit& other, const Xform& transform) {
    return signature.MatchCloneExemplarOrientations(other, transform);
  }
};

}  // namespace VOVERAD019
