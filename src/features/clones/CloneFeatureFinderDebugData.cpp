/*
 * Hands the outcome of a search to the harness's own text and list, where it gave them: old pairs
 * go, faces precede edges, and a success empties the text.
 */
#include "features/clones/CloneFeatureFinderDebugData.h"

namespace VOVERAD019 {

void CloneFeatureFinderDebugData::Tell(const std::vector<CloneMatch>& found, const std::string& mismatch) const {
  if (matchError) *matchError = found.empty() ? mismatch : std::string();
  if (!matches) return;
  matches->clear();
  for (const CloneMatch& match : found) {
    matches->insert(matches->end(), match.faces.begin(), match.faces.end());
    matches->insert(matches->end(), match.edges.begin(), match.edges.end());
  }
}

}  // namespace VOVERAD019
