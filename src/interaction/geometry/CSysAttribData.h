#pragma once

#include <array>
#include <string>

#include "geometry/EntityClass.h"
#include "geometry/Vec.h"

namespace VOVERAD019 {

class CoordinateSystem;
class Interaction;

// What the attribute of a coordinate system on a rigid feature holds, on its way to the kernel and back.
struct CSysAttribData {
  CSysAttribData() = default;
  explicit CSysAttribData(int attribute) : attribute(attribute) {}
  CSysAttribData(int attribute, Interaction* interaction);  // none when it is an attribute of another kind
  explicit CSysAttribData(const CoordinateSystem& system);  // empty for one without an attribute

  void Clear();  // all but the attribute
  bool ReadAttributeData();
  bool WriteAttributeData(int newVersion);
  // Whether the frame is sound and stands on the face that carries the feature.
  bool ValidateData(int under) const;
  static bool IsGeneralSurfaceUnderType(EntityClass surface);

  bool CompareReadWriteData(const CSysAttribData& other, double tolerance, bool compareVersion,
                            bool compareUnsetAxes) const;
  bool CompareReadWriteData(const CSysAttribData& other, bool compareVersion) const;

  int attribute = 0;
  int version = 0;
  Vec origin;
  struct Axis {
    bool isSet = false;
    Vec direction;
  };
  std::array<Axis, 3> axes = {};  // X, Y, Z
  int constrainingType = 0;
  int objectTag = 0;  // 0 once the coordinate system is gone
  std::string text;   // always empty

 private:
  bool ReadWriteAttributeVersion(bool read);
  bool ReadWriteAttributeIntegers(bool read);
  bool ReadWriteAttributeDoubles(bool read);
  bool ReadWriteAttributeString(bool read);
  bool HasSameSettings(const CSysAttribData& other, bool compareVersion) const;
};

}  // namespace VOVERAD019
