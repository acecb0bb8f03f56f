#pragma once

namespace VOVERAD019 {

// The unit's own numbering of entity kinds. Up to Pline each number stands for one class of the kernel and back
// (BXUtils::KernelClassToEntityClass); the last two exist only as labels on the kernel's B-curves. The numbers go
// into files. Numbers between without a name are carried through and never asked for.
enum class EntityClass : int {
  None = 0,
  Mark = 7,
  Pmark = 8,
  Partition = 9,
  Attrib = 24,
  Attdef = 25,
  Group = 26,
  Transf = 27,
  KiList = 28,
  Topol = 29,  // any topology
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
  Geom = 41,  // any geometry
  Surf = 42,  // any surface
  Plane = 43,
  Cylinder = 44,
  Cone = 45,
  Sphere = 46,
  Torus = 47,
  Bsurf = 48,
  Offset = 49,  // offset surface
  Fsurf = 50,
  Swept = 51,
  Spun = 52,
  Blendsf = 53,
  Curve = 54,  // any curve
  Line = 55,
  Circle = 56,
  Ellipse = 57,  // also a circle that is labelled as one
  Bcurve = 58,
  Icurve = 59,
  Fcurve = 60,
  Spcurve = 61,
  Trcurve = 62,
  Cpcurve = 63,
  Point = 64,
  Mtopol = 68,
  Mfacet = 69,
  Mfin = 70,
  Mvertex = 71,
  Mesh = 72,
  Pline = 73,
  Conic = 80,        // a B-curve labelled as an exact conic
  OffsetCurve = 81,  // a B-curve labelled as the offset of another curve
};

}  // namespace VOVERAD019
