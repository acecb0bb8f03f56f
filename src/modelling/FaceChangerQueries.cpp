// What a face changer will do, and which faces it changes together.

#include "adaptors/kernel/QORBody.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"

namespace VOVERAD019 {

// Answers from working_.operations which faces will change, one by one or as the set that may move
// together in a cut and paste, and alters nothing.
std::vector<int> FaceChanger::GetFacesToChange() const {
  std::vector<int> faces;
  for (const FaceOperation& operation : working_.operations) faces.push_back(operation.face);
  return faces;
}

FaceOperation FaceChanger::GetFaceToChange(int index) const {
  // An index outside the list, negative ones included, yields an empty operation.
  return index >= 0 && index < GetNumberOfFacesToChange() ? working_.operations[index] : FaceOperation();
}

std::vector<int> FaceChanger::GetFacesForCutAndPaste() const {
  std::set<QORBody> plateBodies;
  for (QORBody body : working_.bodies) {
    if (!body.FindPlatesById(BaseOf(interaction_)->GetInterfaceVersion(), 0).empty()) plateBodies.insert(body);
  }
  std::set<int> candidates, excluded;
  for (const auto& [face, operation] : working_.operations) {
    // The order decides: a patched face or one in a body with plates is excluded even if it also
    // moves or is a blend.
    if (operation->Get<FacePatch>() || plateBodies.contains(QORBody::QORBodyOfEntity(face))) {
      excluded.insert(face);
    } else if (operation->Get<FaceTransform>() || operation->Get<FaceBlend>()) {
      candidates.insert(face);
    } else if (operation->GetOffsetReference()) {
      excluded.insert(operation->GetOffsetReference());
    }
  }
  // Exclusions are applied at the end because an offset may come before or after its reference. If
  // face 12 moves and face 15 is offset from 12, then 12 is dropped.
  for (const int face : excluded) candidates.erase(face);
  return {candidates.begin(), candidates.end()};
}

}  // namespace VOVERAD019
