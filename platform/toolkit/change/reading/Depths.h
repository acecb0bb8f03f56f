// Where the material of a solid lies whose faces may run through each other.
#pragma once

#include <array>
#include <map>
#include <utility>
#include <vector>

#include "kernel/net.h"
#include "kernel/topology/BoxGrid.h"
#include "kernel/topology/Patch.h"

namespace toolkit {

// Of what closed faces hold; below 0 for a hollow. What several parts cover counts as often.
double VolumeOf(const kernel::Net& net);
// By how much more that is for a net than for what it was made from. Only faces that have changed are measured.
double VolumeGained(const kernel::Net& before, const kernel::Net& now);

// How deep a place lies in the material: each face that a way out leaves through counts one, each that it enters
// through takes one off. Where parts of a body overlap that is more than one, and below 0 where two hollows do.
class Depths {
 public:
  // The net holds a whole body and outlives this.
  explicit Depths(const kernel::Net& net);

  // A way out is clear when it meets no edge and runs along no face. These are tried in turn; they run along no face of
  // a usual part.
  static const std::array<kernel::Vec3, 4> kWaysOut;

  int At(const kernel::Vec3& p) const;
  // How often a face covers a place on its surface. Loops may have moved over each other: there it is below 0.
  int CoverAt(int face, const kernel::Vec3& p) const;
  bool IsAtRim(int face, const kernel::Vec3& p, double within) const;
  kernel::Vec3 NormalOf(int face, const kernel::Vec3& p) const { return patches_[face].NormalAt(p); }
  const kernel::Patch& PatchOfFace(int face) const { return patches_[face]; }
  const kernel::Box& BoxOfFace(int face) const { return boxes_[face]; }
  const kernel::Box& All() const { return all_; }

 private:
  struct Rim {
    kernel::Vec3 start, end;
    bool isStraight;
    kernel::Box box;
    kernel::Arc arc;
  };
  struct Count {
    int number = 0;
    bool isClear = true;
  };
  Count Along(const kernel::Vec3& p, const kernel::Vec3& way) const;
  Count Cover(int face, const kernel::Vec3& p) const;
  Count CoverAlong(int face, const kernel::Vec3& p, const kernel::Vec3& way) const;
  // Of a plane with very many edges, those that a way across it may come by: it is cut along the way into strips as
  // wide as a usual edge, so that edges stand in few of them.
  struct Strips {
    struct Entry {
      int rim;
      kernel::Interval within;  // across the way
      double end;               // along it
    };
    kernel::Vec3 across;
    kernel::Interval all;
    double width;
    std::vector<std::vector<Entry>> entries;  // the last ones along the way come first

    int IndexOf(double place) const { return static_cast<int>((place - all.low) / width); }
  };
  const Strips& StripsOf(int face, const kernel::Vec3& way) const;

  std::vector<kernel::Patch> patches_;
  std::vector<std::vector<Rim>> rims_;  // by face
  std::vector<kernel::Box> boxes_;
  kernel::BoxGrid places_{1};  // of the same
  kernel::Box all_;
  mutable std::map<int, std::vector<std::pair<kernel::Vec3, Strips>>> strips_;  // by face, for each way once asked for
};

}  // namespace toolkit
