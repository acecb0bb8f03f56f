#include "kernel/bx.h"
#include "kernel/model/Call.h"

using namespace kernel;

// No body or geometry of this kernel is a mesh, so nothing has mesh vertices to tell of.

int BX_MESH_do_for_all_mvertices(int, int (*)(int mvertex, void* context), void*) {
  return Ask(__func__, [] { throw Refusal{BX::Error::WrongEntity}; });
}

int BX_MVERTEX_ask_position(int, BX_VECTOR_s*) {
  return Ask(__func__, [] { throw Refusal{BX::Error::WrongEntity}; });
}
