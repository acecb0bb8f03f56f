/*
 * Keeps the operations planned for faces as an ordered list and, beside it, an account that can be
 * searched by face and kind. AddOperation feeds both, so code that edits the list directly must
 * bring `processed` in line, or CheckAreConsistent answers false.
 */
#include "modelling/OperationPacket.h"

#include <algorithm>

#include "adaptors/toolkit/ToolkitRecords.h"
#include "modelling/KYMFaceChangeOperationData.h"

namespace VOVERAD019 {

void ProcessedFacesContainer::AddFaceOperation(int face, int token, int alignment) {
  faces_.insert(face);
  // With alignment 1, an offset of face 5 is stored as {5, Offset, 1} but a patch as {5, Patch,
  // 0}; IsFaceInProcessed relies on that 0.
  kinds_.insert({face, token, token == KYM::Change::Offset ? alignment : 0});
}

bool ProcessedFacesContainer::IsFaceInProcessed(int face, int token) const { return kinds_.contains({face, token, 0}); }

bool ProcessedFacesContainer::IsFaceInProcessedOffsets(int face, int alignment) const {
  return kinds_.contains({face, KYM::Change::Offset, alignment});
}

void OperationPacket::AddOperation(int face, KYMFaceChangeOperationData* operation, const QORBody& body) {
  operations.push_back({face, operation});
  bodies.insert(body);
  processed.AddFaceOperation(face, operation->GetToken(), operation->GetOffsetAlignment());
}

bool OperationPacket::ContainsFace(int face) const {
  return std::ranges::find(operations, face, &FaceOperation::face) != operations.end();
}

bool OperationPacket::IsPatchOperationFace(int face) const {
  const auto found = std::ranges::find(operations, face, &FaceOperation::face);
  return found != operations.end() && found->operation->GetToken() == KYM::Change::Patch;
}

// Sets are compared, so a repeated operation of the same kind on a face makes no difference.
bool OperationPacket::CheckAreConsistent() const {
  ProcessedFacesContainer expected;
  for (const auto& [face, operation] : operations) {
    expected.AddFaceOperation(face, operation->GetToken(), operation->GetOffsetAlignment());
  }
  return expected == processed;
}

}  // namespace VOVERAD019
