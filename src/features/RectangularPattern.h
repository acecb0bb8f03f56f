#pragma once

#include "features/Pattern.h"

namespace VOVERAD019 {

class Dir;

// Occurrences along one or two directions.
class RectangularPattern : public Pattern {
 public:
  ~RectangularPattern() override = default;

  // The seed is the occurrence at (0, 0).
  static RectangularPattern* Create(Interaction* interaction, const std::vector<Object*>& seed, int xCount, int yCount,
                                    double xSpacing, double ySpacing, Reference* xDirection, Reference* yDirection);
  bool SetOccurrence(const std::vector<Object*>& objects, int x, int y);
  int GetOccurrenceNum(int x, int y) const;
  int GetCornerOccurrences(std::vector<int>& occurrences) const;  // appends

  bool GetXDir(Dir& direction) const;  // false without one
  bool GetYDir(Dir& direction) const;
  double GetXSpacing() const;
  double GetYSpacing() const;

 protected:
  using Pattern::Pattern;
};

}  // namespace VOVERAD019
