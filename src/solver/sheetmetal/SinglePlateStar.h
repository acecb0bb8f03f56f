#pragma once

#include <memory>

#include "geometry/Xform.h"
#include "solver/Star.h"
#include "solver/StarElement.h"

namespace VOVERAD019 {

class PlateStarLink;

// One plate of a wrap cut, where it is and as it lies in the flat sheet. The member carries the transform between them.
class SinglePlateStar : public Star {
 public:
  // The parent is the star of the plate before it; none when that is the base plate.
  SinglePlateStar(const PlateStarLink& link, const SinglePlateStar* parent);
  ~SinglePlateStar() override;

  StarElement* GetStarCentre() const override { return centre_.get(); }
  StarElement& GetFlattenedElement() const { return *flattened_; }
  Xform GetFlatteningTransform() const;  // as it stands now

 private:
  std::unique_ptr<StarElement> centre_;
  std::unique_ptr<StarElement> flattened_;
};

}  // namespace VOVERAD019
