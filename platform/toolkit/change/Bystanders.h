// Places that no changed face went over. There is material after a change where there was before: a pocket that moves
// aside does not close, nor the end of a drill that another one leaves.
#pragma once

#include <vector>

#include "toolkit/change/Shape.h"

namespace toolkit {

class Bystanders {
 public:
  // To be made before the change is written. They stand between edges that it takes away: where all edges stay nothing
  // is asked.
  Bystanders(const Shape& shape, const Net& after);
  // Whether the written body leaves them as they were.
  bool AreSafe() const;

 private:
  struct Place {
    kernel::Vec3 point;
    bool isMaterial;
  };
  int body_;
  std::vector<Place> places_;
};

}  // namespace toolkit
