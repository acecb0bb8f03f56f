// A body whose faces run through each other: they are sorted by the surfaces on which they lie, and asked what they
// bound. Nothing here changes.
#pragma once

#include <compare>
#include <functional>
#include <vector>

#include "kernel/net.h"
#include "toolkit/change/building/tangle/Toes.h"
#include "toolkit/change/reading/Depths.h"

namespace toolkit {

class Tangle {
 public:
  // Faces on one surface.
  struct Sheet {
    kernel::SurfacePtr surface;
    std::vector<int> faces;
    kernel::Box box;
  };
  // The faces of a sheet that look along its normal, or those that look against it.
  struct Side {
    int sheet = -1;  // of a face that takes no part
    bool isFront = false;
    auto operator<=>(const Side&) const = default;
  };

  // The net holds a whole body and outlives this. All that faces have come to and gone from lies in the box. Of two
  // faces, by their tags, that may not become one each keeps its place.
  Tangle(const kernel::Net& net, const kernel::Box& way, const std::function<bool(int, int)>& mayBeOne);

  double Near() const { return near_; }            // little beside what moved
  const kernel::Box& Way() const { return way_; }  // nothing changes beyond
  const std::vector<Sheet>& Sheets() const { return sheets_; }
  const std::vector<Toe>& Toes() const { return toes_; }
  Side SideOfFace(int face) const { return sides_[face]; }
  const kernel::Box& ReachOf(int face) const { return reaches_[face]; }
  std::vector<int> FacesReaching(const kernel::Box& place) const { return reachesAt_.Meeting(place); }
  const kernel::Patch& PatchOfFace(int face) const { return depths_.PatchOfFace(face); }

  std::vector<int> SheetsOf(const kernel::Curve& curve, const kernel::Interval& within) const;
  bool IsNearToe(const kernel::Vec3& p) const;
  // Whether a face holds a place on its sheet, or may once a toe ends there.
  bool MayReach(int face, const kernel::Vec3& p) const;
  int CoverAt(int face, const kernel::Vec3& p) const;
  // How often faces that look the same way cover a place on their sheet.
  int CoverOf(Side side, const kernel::Vec3& p) const;
  // The face that holds a place on its sheet, -1 for none. Of two on each other that must part the larger one has
  // others.
  int HolderOf(Side side, const kernel::Vec3& p) const;
  // Whether a sheet goes on from one place to another one, but from one face to one with which that may not be one.
  bool PartsFaces(Side side, const kernel::Vec3& p, const kernel::Vec3& q) const;
  // 1 or -1 where a face lies on a sheet, looking along its normal or against it.
  int FaceAt(const kernel::Vec3& p, const kernel::Vec3& normal) const;

 private:
  void SortIntoSheets();
  void FindReaches();
  bool MustPart(int face, int other) const;
  bool HangsOver(const kernel::Vec3& p) const;
  bool IsMaterial(const kernel::Vec3& p) const;

  const kernel::Net& net_;
  const std::function<bool(int, int)>& mayBeOne_;
  std::vector<int> tags_;  // of the faces
  const Depths depths_;
  const double near_;
  kernel::Box way_;
  std::vector<Toe> toes_;
  std::vector<Sheet> sheets_;
  std::vector<Side> sides_;           // by face
  std::vector<kernel::Box> reaches_;  // by face
  kernel::BoxGrid reachesAt_{1};      // of those that take part
};

}  // namespace toolkit
