// Asks what belongs to a face of a small plate: three bosses stand on it, and two of its three holes are equally wide.

#include <cstdio>

#include "Bodies.h"
#include "host/Enums.h"
#include "host/Host.h"
#include "host/Operations.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/FindOptions.h"
#include "host/slots/RelationshipFind.h"

using namespace QOR;

int main() {
  Host host;
  InteractionHandle part = host.CreateInteraction();
  const int plate = MakeBlock();
  // The middle hole has radius 4 and the outer two have 3, so the search for equal width has one
  // hole to leave out.
  for (const double x : {10, 50, 90}) Drill(part, plate, x, 10, x == 50 ? 4 : 3);
  // The boxes reach from z = 20, the top of the plate, to z = 30, so their tops share a plane.
  for (const double x : {20, 50, 80}) Paste(part, plate, MakeBox({x, 40, 25}, 10, 10, 10), PasteTypeAdd);
  part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmEquivalenceClassBased);

  // Each question names a relation to search for and the type of class that answers it. The points
  // pick a boss's top at z = 30 and the wall of the hole at x = 10, whose radius is 3.
  const struct {
    const char* question;
    GeometricFindRelationshipType type;
    GeometricFindGeometryType geometry;
    EquivalenceClassType classType;
    int face;
  } finds[] = {
      {"in the plane of a boss's top", GeometricFindRelationshipTypeSamePlane, GeometricFindGeometryTypePlane,
       EquivalenceClassTypeSamePlane, FaceAt(plate, {20, 40, 30})},
      {"as wide as a hole", GeometricFindRelationshipTypeSameShape, GeometricFindGeometryTypeCylinder,
       EquivalenceClassTypeSameShape, FaceAt(plate, {13, 10, 10})},
  };
  for (const auto& find : finds) {
    // The settings are read, changed in one place and written back. The level set for the first
    // question therefore still holds during the second.
    GeometricFindData levels;
    part.Call(slot::GetGeometricFindData, levels);
    levels.SetFindLevel(find.type, find.geometry, GeometricFindLevelAll);
    part.Call(slot::SetGeometricFindData, levels);
    part.Call(slot::FindGeometricRelations, Array<Array<int>>{{plate, find.face}}, Array<Array<int>>());
    Array<int> found;
    part.Call(slot::GetFoundRelations, &found);
    for (const int tag : found) {
      // A search can also return classes of another type, which are no answer to this question.
      if (part.Call(slot::EquivalenceClassGetType, tag) != find.classType) continue;
      // The null pointers leave out the members themselves; the count comes as the return value.
      std::printf("%s: %d faces\n", find.question, part.Call(slot::EquivalenceClassGetMembers, tag, nullptr, nullptr));
    }
  }
}
