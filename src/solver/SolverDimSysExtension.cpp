#include "solver/SolverDimSysExtension.h"

namespace VOVERAD019 {

SolverDimSysExtension::~SolverDimSysExtension() = default;

}  // namespace VOVERAD019
