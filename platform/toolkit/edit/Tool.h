// Faces copied into a sheet of their own, to be pasted: the tool, and what it remembers of the place it came from.
#pragma once

#include <map>
#include <span>
#include <vector>

#include "toolkit/change/placing/Blends.h"
#include "toolkit/tracking.h"

namespace toolkit {

struct ToolMemory {
  int value = 0;  // the caller's number
  // Blends between the faces that were cut out and those that stayed, by the identifiers of both in their bodies.
  struct Blend {
    int toolFace = 0, targetFace = 0;
    double radius = 0;
  };
  std::vector<Blend> blends;
  // How the body went on in a plane beyond an open edge, by its identifier: by how much that turned there, from the
  // outside of the tool's face. Above 0 as at the edges of a block, below 0 as at its foot.
  struct Side {
    int edge = 0;
    double turn = 0;
  };
  std::vector<Side> sides;
};
void Remember(int body, const ToolMemory& memory);
// None for a body that is no tool.
std::optional<ToolMemory> MemoryOf(int body);

// The faces of one body as a sheet in the same partition, with their attributes, and with the items and relations that
// lie wholly in them. The originals stay. The sides are added to the memory.
int CopyFaces(std::span<const int> faces, ToolMemory& memory, std::vector<kernel::Event>& events);

// Copies the faces of a sheet into a body, which loses what lies before them; turned, what lies behind. Answers how the
// rims of the sheet ran over the body. `places` names entities of the sheet with those of the body that they bring
// back.
enum class Rims { WithinFaces, OverEdges, AlongEdges };
Rims PasteFaces(int body, int sheet, bool isTurned, Tracker& tracker, const std::map<int, int>& places = {});
// The same where its rims may also run past the ends of the body.
void PasteAcross(int body, int sheet, bool isTurned, Tracker& tracker);
// The same with a closed sheet that looks inwards: the solid loses what lies in it, wherever its faces meet.
void CutOut(int body, int sheet, Tracker& tracker);

// The faces of one body give way to a sheet of several.
void PatchFaces(std::span<const int> faces, int sheet, double tolerance, Tracker& tracker);

}  // namespace toolkit
