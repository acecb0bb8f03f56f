#pragma once

#include <set>

#include "adaptors/kernel/QORBody.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

struct SheetMetalRecords;

// Where flanges meet.
class Corner : public SerializableObject {
 public:
  ~Corner() override = default;

  QOR::CornerType GetCornerType() const;
  double GetGapSize() const;
  double GetOverlapRatio() const;  // of the thickness
  QORBody GetBody() const;

  // Counts and lists may be null.
  bool IsSatisfied(QOR::ResultType& result, int* count = nullptr, std::vector<int>* entities = nullptr,
                   std::vector<QOR::InvalidityType>* types = nullptr);
  // Level by level. False when the toolkit no longer knows the corner.
  bool GetThicknessFaces(std::vector<std::vector<int>>& first, std::vector<std::vector<int>>& second) const;
  std::vector<int> GetVariationalThicknessFaces() const;
  void InsertPlates(std::set<int>& plates) const;                                 // of the thickness faces
  void GetBasePlateLayerReferences(Reference*& first, Reference*& second) const;  // a layer face on each side
  // Adds what a configure needs to know of it. The flanges must be there already.
  QOR::ResultType BuildCachedData(SheetMetalRecords& records) const;

  int TestGetCPF() const;  // the complex feature that the corner is in the model

  // Of the interaction that made the corner.
  static int GetInteractionTagFromAttribute(int attribute);

 protected:
  using SerializableObject::SerializableObject;
};

// Of two planes: whether the normals are less than a right angle apart. Half of the angle may be asked for.
bool FaceNormalsWithinRightAngle(int face, int otherFace, double* halfAngle = nullptr);

}  // namespace VOVERAD019
