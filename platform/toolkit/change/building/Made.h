// A body that a change comes to, before anybody has judged it.
#pragma once

#include <functional>
#include <optional>

#include "toolkit/change/reading/Around.h"

namespace toolkit {

struct Made {
  Net body = {};
  bool isCut = false;       // where its faces meet, so that each went wherever its surface did: who cuts says so
  bool hasClashed = false;  // these had run into each other, and did not only touch
};

// Some faces of a body as they are to be, with all others: who cuts looks at the whole.
Net WithAllOthers(Net faces);
// As Untangle. None when that does not work out.
std::optional<Made> CutWhereFacesMeet(Net body, const kernel::Box& way,
                                      const std::function<bool(int, int)>& mayBeOne = {});
// The same where hollows that are cut out have lids of their own. One that is left closes a hole that runs into a wall.
std::optional<Made> CutHollowsOut(Net body, const kernel::Box& way);

}  // namespace toolkit
