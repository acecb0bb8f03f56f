#pragma once

namespace VOVERAD019 {

// What kind of thing a tag names. The values up to 73 stand one to one for the kernel's class tokens, also those
// without a name here. Those from Plate on, and Hole, are items of the toolkit; conics and offset curves are curves
// that the kernel holds as B-curves and we know better.
enum class EntityClass : int {
  None = 0,
  Mark = 7,
  Pmark = 8,
  Partition = 9,
  Attribute = 24,
  AttributeDefinition = 25,
  Group = 26,
  Transform = 27,
  Topology = 29,  // what all topological entities are
  Part = 30,
  Assembly = 31,
  Body = 32,
  Instance = 33,
  Region = 34,
  Shell = 35,
  Face = 36,
  Loop = 37,
  Edge = 38,
  Fin = 39,
  Vertex = 40,
  Geometry = 41,  // what all geometric entities are
  Surface = 42,   // what all surfaces are
  Plane = 43,
  Cylinder = 44,
  Cone = 45,
  Sphere = 46,
  Torus = 47,
  Bsurface = 48,
  OffsetSurface = 49,
  ForeignSurface = 50,
  SweptSurface = 51,
  SpunSurface = 52,
  BlendSurface = 53,
  Curve = 54,  // what all curves are
  Line = 55,
  Circle = 56,
  Ellipse = 57,
  Bcurve = 58,
  IntersectionCurve = 59,
  ForeignCurve = 60,
  SurfaceCurve = 61,
  TrimmedCurve = 62,
  ConstantParameterCurve = 63,
  Point = 64,
  Mesh = 72,
  Polyline = 73,
  Plate = 74,
  Joint = 75,
  Feature = 76,
  ToolkitEntity = 77,  // any entity of the kernel, as the toolkit sees it
  ToolkitAttributeDefinition = 78,
  ConstructionReference = 79,
  Conic = 80,        // a B-curve with exact conic data
  OffsetCurve = 81,  // a B-curve with offset data
  Hole = 82,
};

}  // namespace VOVERAD019
