// Places that tell whether a change has done what was asked, whichever way led to it. There is material after it where
// there was before, if no changed face went over that: a pocket that moves aside does not close, nor the end of a drill
// that another one leaves. And there is none where a face has sunk.
#pragma once

#include <vector>

#include "toolkit/change/Blends.h"
#include "toolkit/change/Shape.h"

namespace toolkit {

class Bystanders {
 public:
  // To be made before the change is written. They stand between edges that it takes away: where all edges stay nothing
  // is asked.
  Bystanders(const Shape& shape, const Blends& blends, const Net& after);
  // Whether the written body is so.
  bool AreSafe() const;

 private:
  struct Place {
    kernel::Vec3 point;
    bool isMaterial;
  };
  void AddMoved(const Shape& shape, const Blends& blends, const Net& after);

  int body_;
  std::vector<Place> places_;
};

}  // namespace toolkit
