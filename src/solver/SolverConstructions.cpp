// Plates, bends, features, offsets and what else has a construction of its own.

#include "host/Result.h"
#include "solver/OffsetConstruction.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

// Most faces have none.
void Solver::AddOffsetConstruction(int face, QOR::ResultType* result) {
  OffsetConstruction* const construction = FindOffsetConstruction(face);
  if (construction && construction->GetAddedFaces().contains(face)) return;
  QOR::ResultType answer = QOR::ResultTypeSuccess;
  if (construction) construction->AddOffsetConstructionForFace(face, answer);
  if (result) *result = answer;
}

}  // namespace VOVERAD019
