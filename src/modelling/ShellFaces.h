#pragma once

#include "host/Names.h"

namespace VOVERAD019 {

class Interaction;
class QORBody;
class ShellOptions;

// The body keeps a wall of the thickness and is hollow within. Left alone when that fails.
QOR::ResultType ShellBody(Interaction* interaction, const QORBody& body, double thickness, const ShellOptions& options);

// Whether the face and the faces offset from it keep one thickness. A face without offset faces does.
bool IsShellFace(Interaction* interaction, int face);
bool IsShellBody(Interaction* interaction, const QORBody& body);  // every face

}  // namespace VOVERAD019
