#pragma once

#include <vector>

#include "host/Names.h"
#include "modelling/operations/OffsetFacesOperation.h"

namespace VOVERAD019 {

class BlendDataUnit;

// Whether faces may be staged for an edit of their own kind. Success, or the code of the first that may not.
QOR::ResultType ValidateOffsetFaces(Interaction& interaction, const std::vector<int>& faces);
QOR::ResultType CheckBlendRadiusFaces(Interaction& interaction, const std::vector<int>& faces);

// Which of the faces can get another radius, with their chains if wanted. Blends that rest on each other do, also where
// only the smaller one counts as a blend elsewhere.
std::vector<BlendDataUnit> FindResizableBlends(Interaction& interaction, const std::vector<int>& faces,
                                               bool withChains = false);

// Live faces, each once: what an edit that gives every face a shape of its own asks for.
QOR::ResultType CheckFacesOnce(Interaction& interaction, const std::vector<int>& faces);

bool AreAlive(Interaction& interaction, const std::vector<int>& entities);
// Edges are those of drawings.
bool AreFacesOrEdges(Interaction& interaction, const std::vector<int>& entities);
// Of a body, or free geometry.
bool HaveShapes(Interaction& interaction, const std::vector<int>& entities);

// The faces that get a thickness. Fillets beside a wall that stays follow those that change, however thick they leave
// the wall, and so do the ones that go on from them. Without any wall the fillets themselves are meant.
std::vector<int> GetWallsAmong(Interaction& interaction, const std::vector<int>& faces);

// How a shell with these faces changes its thickness. Refused when they do not belong to shells of one kind. The change
// that leads to a thickness is told when it is asked for.
OffsetFacesOperation::OffsetType CalculateShellThicknessOffsetType(Interaction& interaction,
                                                                   const std::vector<int>& faces, bool isSymmetric,
                                                                   double thickness, double* change,
                                                                   QOR::ResultType& result);

}  // namespace VOVERAD019
