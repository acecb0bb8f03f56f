#include "configure/CoincidentControlData.h"

#include "configure/ConfigureConnectionArray.h"

namespace VOVERAD019 {

std::vector<int> CoincidentControlData::ConfigureConnectionGetAllFaces() const { return faces_; }

CoincidentControlDataArray& CoincidentControlDataArray::operator=(CoincidentControlDataArray other) {
  groups_.swap(other.groups_);
  groupOfFace_.swap(other.groupOfFace_);
  return *this;
}

void CoincidentControlDataArray::AddCoincidentControlData(const CoincidentControlData& data,
                                                          ConfigureConnectionArray* connections) {
  CoincidentControlData& added = groups_.emplace_back(data);
  for (const int face : added.GetCoincidentFaces()) groupOfFace_[face] = groups_.size() - 1;
  if (connections) connections->IndexConfigureConnection(&added);
}

CoincidentControlData* CoincidentControlDataArray::CoincidentControlDataOfFace(int face) {
  const auto group = groupOfFace_.find(face);
  return group == groupOfFace_.end() ? nullptr : &groups_[group->second];
}

const CoincidentControlData* CoincidentControlDataArray::CoincidentControlDataOfFace(int face) const {
  return const_cast<CoincidentControlDataArray*>(this)->CoincidentControlDataOfFace(face);
}

}  // namespace VOVERAD019
