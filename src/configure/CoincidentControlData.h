#pragma once

#include <deque>
#include <map>
#include <vector>

#include "configure/ConfigureConnection.h"
#include "configure/ConnectionRules.h"

namespace VOVERAD019 {

// Faces that stay on one surface: what is done to one is done to all. A copy has the faces alone.
class CoincidentControlData : public OldConfigureConnection {
 public:
  explicit CoincidentControlData(const std::vector<int>& faces)
      : OldConfigureConnection(ConfigureConnectionTypeCoincidentControl), faces_(faces) {}
  CoincidentControlData(const CoincidentControlData& other) : CoincidentControlData(other.faces_) {}
  CoincidentControlData& operator=(const CoincidentControlData&) = delete;

  const std::vector<int>& GetCoincidentFaces() const { return faces_; }
  // Blends and chamfers stand only among their like, which rest on the same two sides.
  bool AreFacesValidForConfigure(Interaction* interaction) const;
  // A rule on one of the faces that says the same.
  bool FindExistingRule(ConfigureManagerBase* manager, const ConfigureRule& rule, ConfigureRule& found) {
    return rules_.FindExistingRule(*manager, faces_, rule, found);
  }

  std::vector<int> ConfigureConnectionGetAllFaces() const override;
  void ConfigureConnectionKYMPropagationWithoutDependentOperations(int face,
                                                                   const KYMFaceChangeOperationData& operation,
                                                                   FaceChangePropagation& propagation) const override;
  void ConfigureConnectionKYMPropagationWithoutChainOperations(int face, const KYMFaceChangeOperationData& operation,
                                                               FaceChangePropagation& propagation) const override;

 private:
  friend class CoincidentControlDataTester;

  std::vector<int> faces_;
  ConnectionRules rules_;
};

// A face that stands in several groups belongs to the last one.
class CoincidentControlDataArray {
 public:
  using Groups = std::deque<CoincidentControlData>;  // which stay where they are

  CoincidentControlDataArray() = default;
  CoincidentControlDataArray(const CoincidentControlDataArray&) = default;
  CoincidentControlDataArray(CoincidentControlDataArray&&) = default;
  CoincidentControlDataArray& operator=(CoincidentControlDataArray other);

  // The array of connections, if any, is told of the copy that stays here.
  void AddCoincidentControlData(const CoincidentControlData& data, ConfigureConnectionArray* connections);
  void Clear() { *this = {}; }

  bool ContainsFace(int face) const { return groupOfFace_.contains(face); }
  CoincidentControlData* CoincidentControlDataOfFace(int face);  // null for none
  const CoincidentControlData* CoincidentControlDataOfFace(int face) const;
  Groups& GetAllCoincidentControlData() { return groups_; }
  const Groups& GetAllCoincidentControlData() const { return groups_; }

 private:
  Groups groups_;
  std::map<int, std::size_t> groupOfFace_;
};

// The other pieces of some round faces: a host that names one means all, unless it names them, too.
CoincidentControlDataArray FindUnnamedPieces(QOR::Version version, const std::vector<int>& faces,
                                             const std::vector<int>& named);

}  // namespace VOVERAD019
