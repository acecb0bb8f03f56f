#pragma once

namespace VOVERAD019 {

class Interaction;
class QORBody;

// Whether the face and the faces offset from it keep one thickness. A face without offset faces does.
bool IsShellFace(Interaction* interaction, int face);
bool IsShellBody(Interaction* interaction, const QORBody& body);  // every face

}  // namespace VOVERAD019
