#pragma once

#include <set>
#include <tuple>
#include <vector>

#include "adaptors/kernel/QORBody.h"

namespace VOVERAD019 {

class KYMFaceChangeOperationData;

// What happens to one face. The operation belongs to the face changer; several faces may share one.
struct FaceOperation {
  int face = 0;
  KYMFaceChangeOperationData* operation = nullptr;
};

// Which faces have an operation already, and of which kind.
class ProcessedFacesContainer {
 public:
  // The alignment is that of an offset (KYM::Alignment); for all others it does not count.
  void AddFaceOperation(int face, int token, int alignment);
  void Clear() { *this = {}; }

  bool ProcessedIsEmpty() const { return faces_.empty(); }
  bool IsFaceInProcessed(int face) const { return faces_.contains(face); }
  bool IsFaceInProcessed(int face, int token) const;  // a kind other than offsets: KYM::Change
  bool IsFaceInProcessedOffsets(int face, int alignment) const;
  const std::set<int>& GetProcessedFaces() const { return faces_; }

  bool operator==(const ProcessedFacesContainer& other) const = default;

 private:
  std::set<int> faces_;
  std::set<std::tuple<int, int, int>> kinds_;  // face, token, alignment
};

// Faces with what happens to them, in the order in which the toolkit shall see them.
struct OperationPacket {
  std::vector<FaceOperation> operations;  // a face may stand in it several times, until they are filtered
  std::set<QORBody> bodies;               // of the faces
  std::set<int> laminarEdgeControls;      // places among those of the face changer
  // Sides and alignment of offsets that were gone through, so that each is once.
  std::set<std::tuple<std::vector<int>, std::vector<int>, int>> processedOffsets;
  ProcessedFacesContainer processed;

  void AddOperation(int face, KYMFaceChangeOperationData* operation, const QORBody& body);
  bool ContainsFace(int face) const;
  bool IsPatchOperationFace(int face) const;  // asks the first operation of the face
  bool CheckAreConsistent() const;            // whether the processed faces are those of the operations
};

}  // namespace VOVERAD019
