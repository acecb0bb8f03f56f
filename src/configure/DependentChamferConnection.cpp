#include "configure/DependentChamferConnection.h"

#include "configure/ConfigureConnectionArray.h"

namespace VOVERAD019 {

std::vector<int> DependentChamferConnection::ConfigureConnectionGetAllFaces() const { return {chamfer_.chamferEntity}; }

void DependentChamferConnection::CopyToArray(ConfigureConnectionArray& target) const {
  target.AddDependentChamferConnection(std::make_unique<DependentChamferConnection>(chamfer_));
}

}  // namespace VOVERAD019
