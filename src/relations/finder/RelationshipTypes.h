/*
 * Gives the relationship types short names for use inside the finder, each with the value of the
 * host's enumeration.
 */
#pragma once

#include "host/Enums.h"

namespace VOVERAD019 {

// The types of which the finder's own sources speak.
inline constexpr auto kIdentical = QOR::GeometricFindRelationshipTypeIdentical;
// With inline, all sources that include the header share one object per name, where constexpr
// alone would give each source its own.
inline constexpr auto kLiesOnEdge = QOR::GeometricFindRelationshipTypeLiesOnEdge;
inline constexpr auto kLiesOnPlane = QOR::GeometricFindRelationshipTypeLiesOnPlane;
inline constexpr auto kOffset = QOR::GeometricFindRelationshipTypeOffset;
inline constexpr auto kPerpendicular = QOR::GeometricFindRelationshipTypePerpendicular;
inline constexpr auto kSameAxis = QOR::GeometricFindRelationshipTypeSameAxis;
inline constexpr auto kSameCentre = QOR::GeometricFindRelationshipTypeSameCentre;
inline constexpr auto kSameDirection = QOR::GeometricFindRelationshipTypeSameDirection;
inline constexpr auto kSamePlane = QOR::GeometricFindRelationshipTypeSamePlane;
inline constexpr auto kSameProjection = QOR::GeometricFindRelationshipTypeSameProjection;
inline constexpr auto kSymmetric = QOR::GeometricFindRelationshipTypeSymmetric;
inline constexpr auto kTangent = QOR::GeometricFindRelationshipTypeTangent;
// Kept apart from kTangent: the seed pre-filter takes partners for it from the finder of tangent
// edges, not from comparing two geometries.
inline constexpr auto kTangentAtEdge = QOR::GeometricFindRelationshipTypeTangentAtEdge;

}  // namespace VOVERAD019
