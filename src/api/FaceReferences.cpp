#include "api/FaceReferences.h"

#include "adaptors/kernel/BXUtils.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

void DestroyReferencesOfFaces(Interaction* interaction, const std::vector<int>& faces) {
  const auto destroy = [interaction](int entity) {
    std::vector<Reference*> references = Reference::FindInteractionReferences(interaction, entity);
    interaction->DestroyObjects(references);
  };
  for (const int face : faces) {
    destroy(face);
    for (const int entity : interaction->GetBXUtils().FaceGetEdgesAndVertices(face)) destroy(entity);
  }
}

}  // namespace VOVERAD019
