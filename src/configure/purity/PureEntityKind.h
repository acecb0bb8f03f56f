#pragma once

namespace VOVERAD019 {

class Interaction;

// What decides on the connections that an entity can have.
struct PureEntityKind {
  PureEntityKind(Interaction& interaction, int entity);

  bool HasConnections(Interaction& interaction, int entity) const {
    return isFace || isProfileEdge || isSketchEdge || isWireVertex || isClassHead || hasControlPoints ||
           hasInterpolationPoints || IsPatternMember(interaction, entity);
  }
  static bool IsPatternMember(Interaction& interaction, int entity);

  bool isFace = false;
  bool isProfileEdge = false;
  bool isSketchEdge = false;
  bool isWireVertex = false;  // of a profile or sketch
  bool isClassHead = false;
  bool hasControlPoints = false;
  bool hasInterpolationPoints = false;
};

}  // namespace VOVERAD019
