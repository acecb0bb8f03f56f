// What of a body hangs together, and its way into another body.
#pragma once

#include <span>
#include <vector>

namespace kernel {

struct Piece {
  std::vector<int> faces, edges, vertices;
};
// In the order of their first edges; the faces round one lump of material are one piece.
std::vector<Piece> PiecesOf(int body);

// A piece becomes a body of its own in the same partition. Tags, identifiers and attributes stay; a group follows when
// all its members go, else it loses them.
int TakeOut(int body, const Piece& piece);
std::vector<int> TakeOut(int body, std::span<const Piece> pieces);  // each by itself

// What fell apart since: of each piece that there was before the first part stays, the others become bodies.
std::vector<int> TakeOutParts(int body, const std::vector<Piece>& before);

// All that lies in the other body moves over, and that body is gone. Identifiers that are taken change.
void CombineBodies(int body, int other);

}  // namespace kernel
