// Changes that are only foreseen, on the way to the one that is made.
#pragma once

#include <optional>
#include <set>

#include "toolkit/change/Rebuild.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

// A body as it would be without some faces; none where it would not close.
std::optional<Net> ForeseeWithout(const std::set<int>& tags, Net body, const RebuildOptions& options);
// The same for faces of a body that is only foreseen itself, by their places.
std::optional<Made> ForeseeWithout(const std::vector<int>& faces, const Made& made, const RebuildOptions& options);
// The same change of the body without some of its fillets. Chamfers follow there as they would here.
std::optional<Made> ForeseeChange(const Case& change, const Net& sharp);
// Whether a face of a net lies at the same distance over another one everywhere, and looks the same way.
bool AreLevels(const Net::Face& from, const Net& net, int other);

}  // namespace toolkit
