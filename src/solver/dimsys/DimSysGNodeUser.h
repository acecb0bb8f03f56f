#pragma once

namespace VOVERAD019 {

class GNode;

// Something that uses geometry nodes without being one. While the library configures, it is asked for whatever else
// the geometry depends on. False stops the configure.
class DimSysGNodeUser {
 public:
  virtual ~DimSysGNodeUser() = default;

  virtual bool AddSupports(GNode* node) = 0;
  virtual bool AddDirectConditions(GNode* node) = 0;
};

}  // namespace VOVERAD019
