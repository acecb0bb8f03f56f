#pragma once

namespace VOVERAD019 {

// One chamfer: what it rests on, and its sizes.
class ChamferDataUnit {};

}  // namespace VOVERAD019
