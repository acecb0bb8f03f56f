// Faces that go along with others though nobody asks for it.
#pragma once

#include <deque>

#include "toolkit/change/wishes/Targets.h"

namespace toolkit {

// The chamfer of a boss and the tip of a drilled hole go round one axis with the wall. When the wall is moved aside
// they have no place beside it any more: they go along, where nothing else holds them. So does a fillet that runs from
// a face to an open edge. The round corner between drafted walls is a cone, along which no radius rolls: it shifts with
// the walls.
struct ShiftWish {
  KYM_FACE_change_radiate_o_s way;
  KYM_FACE_change_s wish;
};
// Answers what the wishes refer to from now on.
[[nodiscard]] std::deque<ShiftWish> AddCompanions(Wishes& wishes);

}  // namespace toolkit
