#include "adaptors/kernel/GeometryText.h"

#include "adaptors/kernel/BXUtils.h"
#include "common/StringHelpers.h"

namespace VOVERAD019 {

namespace {

void Line(std::string& text, const char* label, const std::string& value) { text += label + value + '\n'; }

void DescribeDirection(std::string& text, const char* label, const char* movedLabel, const Dir& direction,
                       const Xform* xform) {
  Line(text, label, BXUtils::DirToDebugText(direction));
  if (xform) Line(text, movedLabel, BXUtils::DirToDebugText(direction, xform));
}

}  // namespace

void DescribePosition(std::string* text, const Vec& position, const Xform* xform) {
  if (!text) return;
  Line(*text, "    pos:    ", BXUtils::PositionToDebugText(position));
  if (xform) Line(*text, "    POS:    ", BXUtils::PositionToDebugText(position, xform));
}

void DescribeFrame(std::string* text, const GeometryDefinition& data, const Xform* xform, bool hasRefDirection) {
  if (!text) return;
  DescribePosition(text, data.position, xform);
  DescribeDirection(*text, "    dir:    ", "    DIR:    ", data.axis, xform);
  if (hasRefDirection) DescribeDirection(*text, "    refDir: ", "    refDIR: ", data.refDirection, xform);
}

void DescribeNumber(std::string* text, const char* label, double value) {
  if (!text) return;
  std::string number;
  Line(*text, label, FormatString(number, "%.16g", value));
}

void MoveFrame(GeometryDefinition& data, const Xform* xform) {
  if (!xform || xform->IsIdentity()) return;
  data.position = *xform * data.position;
  data.axis = xform->rotation * data.axis;
  data.refDirection = xform->rotation * data.refDirection;
}

}  // namespace VOVERAD019
