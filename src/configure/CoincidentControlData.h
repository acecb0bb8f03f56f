#pragma once

#include <vector>

namespace VOVERAD019 {

class ConfigureConnectionArray;
class Interaction;

// Faces that stay on one surface.
class CoincidentControlData {
 public:
  CoincidentControlData();
  explicit CoincidentControlData(const std::vector<int>& faces);

  const std::vector<int>& GetCoincidentFaces() const;
  bool AreFacesValidForConfigure(Interaction* interaction);
};

class CoincidentControlDataArray {
 public:
  CoincidentControlDataArray();

  void AddCoincidentControlData(const CoincidentControlData& data, ConfigureConnectionArray* connections);
  bool ContainsFace(int face, CoincidentControlData& data) const;
  const std::vector<CoincidentControlData*>& GetAllCoincidentControlData() const;
};

}  // namespace VOVERAD019
