/*
 * Turns a kernel circle or ellipse into a GeometryDefinition, letting the attribute attached to
 * the curve override or reorder what the kernel stores. Both readers combine kernel data and
 * label, fill the definition, append a description if text is given, and move the frame last. When
 * they return false, neither data nor text has been touched.
 */
#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/GeometryText.h"
#include "adaptors/kernel/KernelAsk.h"
#include "common/StringHelpers.h"

// Curves read as what their labels make of them.
namespace VOVERAD019 {

bool AttdefCache::CircleGetLabelledData(KernelTag circle, GeometryDefinition& data, std::string* text,
                                        const Xform* xform) {
  BX_CIRCLE_sf_s definition;
  // Many ask of each edge. To be refused takes the kernel longer than all else of it.
  if (bx_.EntityAskKernelClass(circle) != BX_CLASS_circle || BX_CIRCLE_ask(circle, &definition) != BX::Error::Ok) {
    return false;
  }
  std::vector<double> label;
  if (const KernelTag attrib = GetCircleDataAttrib(circle)) bx_.AttribGetDoubles(attrib, kDoublesField, label);

  data.position = ToVec(definition.basis.location);
  data.axis = ToDir(definition.basis.axis);
  data.refDirection = ToDir(definition.basis.refDirection);
  // The label's first double wins over the kernel's radius: a label of 0 on a kernel circle of
  // radius 0.5 gives 0, and the text shows 0 (BX radius 0.5).
  data.radius = label.empty() ? definition.radius : label.front();
  if (text) {
    *text += label.empty() ? "    Labeled circle data: false\n" : "    Labeled circle data: true\n";
    DescribeFrame(text, data, xform, true);
    std::string radius;
    FormatString(radius, "%.16g", data.radius);
    *text += "    radius:    " + radius;
    if (!label.empty()) *text += FormatString(radius, " (BX radius %.16g)", definition.radius);
    *text += '\n';
  }
  MoveFrame(data, xform);
  return true;
}

bool AttdefCache::EllipseGetLabelledData(KernelTag ellipse, GeometryDefinition& data, std::string* text,
                                         const Xform* xform) {
  int flag = 0;
  if (const KernelTag attrib = GetEllipseDataAttrib(ellipse)) bx_.AttribGetNthInt(attrib, kIntegersField, 0, flag);

  const int kernelClass = bx_.EntityAskKernelClass(ellipse);
  BX_ELLIPSE_sf_s definition;
  // A circle passes as an ellipse with two equal radii only if its label holds 1; any other circle
  // is refused.
  if (kernelClass == BX_CLASS_circle && flag == 1) {
    BX_CIRCLE_sf_s circle;
    BX_CIRCLE_ask(ellipse, &circle);
    definition = {circle.basis, circle.radius, circle.radius};
  } else if (kernelClass == BX_CLASS_ellipse) {
    BX_ELLIPSE_ask(ellipse, &definition);
  } else {
    return false;
  }

  data.position = ToVec(definition.basis.location);
  data.axis = ToDir(definition.basis.axis);
  data.refDirection = ToDir(definition.basis.refDirection);
  data.radius = definition.radius1;
  data.minorRadius = definition.radius2;
  if (kernelClass == BX_CLASS_ellipse && flag != 0) {
    // The kernel wants the larger radius first, a quarter turn on.
    data.refDirection = Dir(CrossProduct(data.refDirection, data.axis));
    // Kernel radii 5 and 2 become radius 2 and minorRadius 5, so radius may be the smaller one.
    // Without the turn above, each would lie along the other's direction.
    std::swap(data.radius, data.minorRadius);
  }
  if (text) {
    if (flag != 0) *text += "    Labeled ellipse data: true\n";
    // The frame is still unmoved here and xform is passed beside it, so MoveFrame has to come
    // after the text.
    DescribeFrame(text, data, xform, true);
    DescribeNumber(text, "    rad1:    ", data.radius);
    DescribeNumber(text, "    rad2:    ", data.minorRadius);
  }
  MoveFrame(data, xform);
  return true;
}

}  // namespace VOVERAD019
