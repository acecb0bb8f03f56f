#pragma once

namespace VOVERAD019 {

class Interaction;

// Whether the host itself holds an entity of a drawing or part in its place: by a fixed relation, or by a rule of its
// own.
bool IsHeldByHost(Interaction& interaction, int entity);

}  // namespace VOVERAD019
