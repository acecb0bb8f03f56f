#pragma once

#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class CopyOptions;
class CreateOffsetOptions;
class CutOptions;
class DeleteFacesOptions;
class DeleteProfileEdgesOptions;
class HoleFeatureDataUnit;
class Instance;
class Interaction;
class MakeOffsetOptions;
class OffsetFacesOptions;
class PasteOptions;
class ReplaceOptions;
class TaperOptions;
struct Vec;

// Edits that the host asks for without staging an operation. Each leaves the model as it was when it fails.

// The faces become a body of their own, which is placed. The value is the host's and stays with the new body.
QOR::ResultType DoCutFaces(Interaction* interaction, const std::vector<int>& faces, int value, CutOptions* options,
                           Instance*& instance);
QOR::ResultType DoCopyFaces(Interaction* interaction, const std::vector<int>& faces, int value, CopyOptions* options,
                            Instance*& instance);
// The transform, 0 for none, takes the tool to the target.
QOR::ResultType DoPasteBody(Interaction* interaction, int toolBody, int targetBody, int transf, PasteOptions* options);

// Each group of faces is laid at a distance from the first face of its base group. The check is for staged edits, too.
QOR::ResultType CheckCreateOffsetFaces(Interaction* interaction, const std::vector<std::vector<int>>& faces,
                                       const std::vector<std::vector<int>>& baseFaces,
                                       const std::vector<double>& distances, const CreateOffsetOptions* options);
QOR::ResultType DoCreateOffsetFaces(Interaction* interaction, const std::vector<std::vector<int>>& faces,
                                    const std::vector<std::vector<int>>& baseFaces,
                                    const std::vector<double>& distances, CreateOffsetOptions* options);
// The body remembers that the faces of each first group keep their distance from those of the second. Without options
// the defaults count.
QOR::ResultType DoMakeOffset(Interaction* interaction, int body, const std::vector<std::vector<int>>& firstFaces,
                             const std::vector<std::vector<int>>& secondFaces, const std::vector<double>& offsets,
                             const MakeOffsetOptions* options);
// Of two sides that lie the given distance apart, which they keep from then on. The plate stays when only its border
// can't be added.
QOR::ResultType DoMakePlate(Interaction* interaction, int identifier, const std::vector<int>& firstSide,
                            const std::vector<int>& secondSide, double thickness, const std::vector<int>& border,
                            int& plate);
// One value for each face, and all the same. The options may be missing.
QOR::UpdateStatus DoOffsetFaces(Interaction* interaction, const std::vector<int>& faces,
                                const std::vector<double>& offsets, OffsetFacesOptions* options,
                                QOR::ResultType& result);

// Each face gets the surface at its place, and looks along the surface's normal when the sense is set. The options may
// be missing.
QOR::ResultType DoReplaceFaces(Interaction* interaction, const std::vector<int>& faces,
                               const std::vector<int>& surfaces, const std::vector<bool>& senses,
                               const ReplaceOptions* options);
// Copies of the sheet take the place of the faces. It must not belong to the model, and stays.
QOR::ResultType DoReplaceFacesWithSheet(Interaction* interaction, const std::vector<int>& faces, int sheetBody);
// Each face turns about its references, edges or faces. The options may have an angle for each face.
QOR::ResultType TaperFaces(Interaction* interaction, const std::vector<int>& faces, const Vec& direction, double angle,
                           const std::vector<std::vector<int>>& references, const TaperOptions& options);

// Both run as an operation of their own, and answer no status when they are refused before that.
QOR::UpdateStatus ChangeBlendRadius(Interaction* interaction, const std::vector<int>& blends, double radius,
                                    QOR::ResultType& result);
QOR::UpdateStatus ChangeOffsetFacesThickness(Interaction* interaction, const std::vector<int>& faces, double thickness,
                                             bool isSymmetric, QOR::ResultType& result);

QOR::ResultType DoDeleteFaces(Interaction* interaction, const std::vector<int>& faces,
                              const DeleteFacesOptions& options);

QOR::ResultType DoDeleteProfileEdges(Interaction* interaction, const std::vector<int>& edges,
                                     DeleteProfileEdgesOptions* options);
// The first group of a wire's edges stays at the vertex. Each of the others gets a vertex of its own, at the same place
// in the same body.
QOR::ResultType DoSplitVertex(Interaction* interaction, int vertex, const std::vector<std::vector<int>>& edgeGroups,
                              std::vector<int>& newVertices);

// A rigid feature gets its shape anew from the tool body that the host's callback makes.
QOR::ResultType ReplaceRPFToolBody(Interaction* interaction, int feature);

// Declares faces of a body a hole, or sinks the hole into the part of its under when it names no faces. Answers the
// feature, 0 when there is none.
int CreateToolkitHoleFeature(Interaction* interaction, const HoleFeatureDataUnit& hole);

// With its faces, or leaving them as plain ones. False when it cannot be done.
bool DeleteOrDelabelFeature(Interaction* interaction, int feature, bool deleteFaces);

}  // namespace VOVERAD019
