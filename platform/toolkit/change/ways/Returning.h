// Blends that go before a change, and come on again on the edges that it has left.
#pragma once

#include <optional>
#include <set>
#include <vector>

#include "toolkit/change/ways/Ways.h"

namespace toolkit {

// Which may be lost when they have no place any more: none but those that go with what they rested on, those that
// follow the change, or any.
enum class Losing { None, Own, Any };

struct Returned {
  Made made;
  Proposal proposal;
  std::vector<BlendRecipe> blends;  // as they have come on again
  bool haveAllStayed = true;        // none was lost, nor is on another level
};
// Fillets that follow the change or that it has passed, and the broken edges of some levels. None where the rest cannot
// change without them, or too much would be lost.
std::optional<Returned> ReturnBlends(Case& change, Losing losing, const std::vector<BlendRecipe>& broken = {});

// All blends that follow the change, and some broken edges: these go along with what comes to stand on another level,
// and are cut by what stands in their way there.
bool ReturnWithBroken(Case& change, std::vector<BlendRecipe> broken);

}  // namespace toolkit
