#pragma once

#include <string>

#include "adaptors/kernel/KernelRecords.h"

// The readable description of a geometry, a line for each value. A line in capitals repeats the one above it, moved by
// the transform. A null text is left alone.
namespace VOVERAD019 {

void DescribePosition(std::string* text, const Vec& position, const Xform* xform);
void DescribeFrame(std::string* text, const GeometryDefinition& data, const Xform* xform, bool hasRefDirection);
void DescribeNumber(std::string* text, const char* label, double value);

// Radii and angles stay.
void MoveFrame(GeometryDefinition& data, const Xform* xform);

}  // namespace VOVERAD019
