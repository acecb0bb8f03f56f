/*
 * Looks up the references to each face, then those to its edges and vertices, and has the
 * interaction destroy them. An edge shared by two listed faces is simply looked up again.
 */
#include "api/FaceReferences.h"

#include "adaptors/kernel/BXUtils.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

void DestroyReferencesOfFaces(Interaction* interaction, const std::vector<int>& faces) {
  const auto destroy = [interaction](int entity) {
    std::vector<Reference*> references = Reference::FindInteractionReferences(interaction, entity);
    BaseOf(interaction)->DestroyObjects(references);
  };
  for (const int face : faces) {
    destroy(face);
    for (const int entity : BaseOf(interaction)->GetBXUtils().FaceGetEdgesAndVertices(face)) destroy(entity);
  }
}

}  // namespace VOVERAD019
