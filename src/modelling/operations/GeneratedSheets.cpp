#include "modelling/operations/GeneratedSheets.h"

#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

int GeneratedSheets::GetSurface(int face) const {
  const auto found = generatedFaces_.find(face);
  const bool isThere = found != generatedFaces_.end() && found->second;
  return isThere ? BaseOf(interaction_)->GetBXUtils().EntityGetGeometry(found->second) : 0;
}

// Several faces may lie on one. What the kernel cannot delete for want of memory is kept for another try.
void GeneratedSheets::Delete() {
  const AnswerScope answers;
  for (const auto& [face, generated] : generatedFaces_) {
    QORBody sheet = generated ? QORBody::QORBodyOfEntity(generated) : QORBody();
    if (sheet.IsNotNull()) sheet.Delete(BaseOf(interaction_)->GetInterfaceVersion());
  }
  if (answers.AreAllAnswered()) generatedFaces_.clear();
}

}  // namespace VOVERAD019
