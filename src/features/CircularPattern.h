#pragma once

#include "features/Pattern.h"

namespace VOVERAD019 {

class Dir;
struct Vec;

// Occurrences around an axis.
class CircularPattern : public Pattern {
 public:
  ~CircularPattern() override = default;

  // The seed is occurrence 0. A closed pattern spreads its occurrences over the full turn.
  static CircularPattern* CreateClosed(Interaction* interaction, const std::vector<Object*>& seed, int occurrenceCount,
                                       Reference* axis);
  static CircularPattern* CreateOpen(Interaction* interaction, const std::vector<Object*>& seed, int occurrenceCount,
                                     double spacing, Reference* axis);
  bool SetOccurrence(const std::vector<Object*>& objects, int occurrence);

  bool GetAxis(Vec& position, Dir& direction) const;  // false without one
  Reference* GetAxisReference() const;                // null without one
  double GetSpacing() const;                          // radians
  bool IsClosed() const;
  int GetOccurrenceCount() const;

 protected:
  using Pattern::Pattern;
};

}  // namespace VOVERAD019
