/*
 * Cuts a body where its faces meet and gives it back only if it is closed afterwards; for hollows,
 * also only if no face lacks both a tag and an origin.
 */
#include "toolkit/change/Made.h"

#include <algorithm>

#include "toolkit/change/Joining.h"
#include "toolkit/change/Untangling.h"

namespace toolkit {

std::optional<Made> CutWhereFacesMeet(Net body, const kernel::Box& way, const std::function<bool(int, int)>& mayBeOne) {
  // Untangle changes body in place, so IsClosed has to come second to judge the result.
  const bool isWhole = Untangle(body, way, mayBeOne) && IsClosed(body);
  return isWhole ? std::optional(Made{std::move(body), true}) : std::nullopt;
}

std::optional<Made> CutHollowsOut(Net body, const kernel::Box& way) {
  std::optional<Made> cut = CutWhereFacesMeet(std::move(body), way);
  const auto isOld = [](const Net::Face& face) { return face.tag || !face.from.empty(); };
  return cut && std::ranges::all_of(cut->body.faces, isOld) ? cut : std::nullopt;
}

}  // namespace toolkit
