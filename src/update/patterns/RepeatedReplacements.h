#pragma once

namespace VOVERAD019 {

class Interaction;
class OperationsManager;

// Stages for all occurrences of patterns, and for what mirrors keep symmetric, what the host has staged for one: faces
// that get other surfaces. Those of which the host says something else are left alone, and so are those that cannot
// follow.
void RepeatReplacements(Interaction& interaction, OperationsManager& operations);

}  // namespace VOVERAD019
