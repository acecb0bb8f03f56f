// What becomes of blends that have gone before a change, on the body that this has left without them.
#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "toolkit/change/placing/Blends.h"
#include "toolkit/change/reading/Shape.h"

namespace toolkit {

enum class Fate { Stays, There, Lost };  // `There`: on another level, with what had stood on its own
struct Returning {
  BlendRecipe recipe;  // as it comes on again
  Fate fate;
};

// Whether a fillet between two faces goes all round the end of something that moved: it does so wherever that ends.
bool IsRoundEnd(const Shape& shape, int end, int wall);

class Fates {
 public:
  // All that had gone. Of these the broken edges may go to another level though nothing beneath them has changed.
  struct Gone {
    std::vector<BlendRecipe> all;
    std::set<int> broken;  // tags
  };
  // More of the shape may be read.
  Fates(Shape& shape, const Gone& gone, const Net& left);

  // Two where it stays, and is on another level besides, as the mouth of a hole between them.
  std::vector<Returning> Of(BlendRecipe recipe) const;
  // Whether one that is lost had broken the edge of what stood on two levels, and stands on one alone now, where
  // another blend goes round it.
  bool TakesIn(const BlendRecipe& other, const BlendRecipe& lost) const;

 private:
  struct Under {
    std::vector<const Net::Face*> faces;
    std::size_t edgeCount = 0;
  };
  void Add(int tag, const Net::Face& face);
  bool IsLeft(int tag) const;
  bool HasTurned(int tag) const;
  bool HasPlaceFor(const BlendRecipe& recipe) const;
  int OnlyNeighbourOf(int tag) const;
  void FindUnders(BlendRecipe& recipe) const;
  std::optional<BlendRecipe> OnOtherLevel(BlendRecipe recipe) const;
  bool IsEdgeOf(const BlendRecipe& recipe, const kernel::Vec3& p) const;
  bool DidMeet(int standing, int other) const;

  Shape& shape_;
  const Gone& gone_;
  const Net& net_;
  const Around around_;
  std::unordered_map<int, Under> unders_;  // by the tags under which blends rest on them
};

}  // namespace toolkit
