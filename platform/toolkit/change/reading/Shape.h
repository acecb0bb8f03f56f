// The faces that a change reaches: as they were and as they are to be, with what has been read round them.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <unordered_map>
#include <vector>

#include "kernel/model/TagNumbers.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/reading/Around.h"
#include "toolkit/change/reading/Motion.h"

namespace toolkit {

class Shape {
 public:
  explicit Shape(Net net) : before(std::move(net)), wished(before), motions(before.faces.size()), inBefore_(before) {}

  // What has been read stands in the same places in both nets.
  Net before, wished;  // the second with new surfaces, but the old edges: all else is worked out on copies
  Motions motions;     // from the old surfaces to the new ones

  // One that comes to lie where it was stays, so that nothing counts as changed.
  void SetSurface(int face, const kernel::SurfacePtr& surface, bool forward);
  bool IsChanged(std::size_t face) const { return before.faces[face].surface != wished.faces[face].surface; }

  // The place of a face, though not all of it may have been read; -1 where nothing was.
  int Find(int tag) const;
  // Reads a face with all its neighbours, and answers its place. -1: it was taken out of the net.
  int Read(int tag);
  void Read(std::span<const int> tags);
  bool IsSolid() const;
  bool ReadSolid();  // all of it; false when it is none
  // Of what stands round some edges, part may not have been read.
  void ReadAround(std::span<const int> edges);

  // Of what was read: good until more is.
  const Around& Neighbours() const;
  const kernel::NetList<Around::Sides>& Sides() const { return LookAround().sides; }  // by edge
  kernel::TagSet KnownTags() const { return LookAround().read; }
  // Across the edges of a face, those in a box. Of these a closer look may count fewer.
  std::vector<int> FacesBeside(int face, const kernel::Box* within,
                               const std::function<bool(const Net::Edge&)>& counts = {}) const;
  // The others that some faces have for neighbours.
  std::set<int> FacesRound(const std::set<int>& faces) const;
  // All that has gone along with a face, but for what that stands on or is sunk into. None when that has not just slid
  // along itself: then what stands there has got another size.
  std::set<int> FacesMovedWith(int face) const;
  // Of some faces, each of those that hang together.
  std::vector<std::set<int>> PartsOf(const std::set<int>& faces) const;
  bool IsBetween(const std::set<int>& faces, int edge) const;
  std::vector<int> Tags(const std::set<int>& faces) const;
  // Round all that changed faces have come to and gone from, where they stand in their places in a net.
  kernel::Box WayTo(const Net& placed) const;
  // Faces that a body does not have any more.
  std::set<int> GoneFrom(const Net& body) const;
  // What the loops are that a face has in common with others.
  struct CommonLoops {
    bool areAny = false, haveHole = false, haveOuter = false;
  };
  CommonLoops CommonLoopsOf(const std::set<int>& faces, int face) const;
  // Whether all of them are holes in it, or go round it.
  bool FillHole(const std::set<int>& faces, int face) const {
    const CommonLoops common = CommonLoopsOf(faces, face);
    return common.areAny && !common.haveOuter;
  }

  // Whether two faces lie on one surface now, and look the same way.
  bool IsOneSurface(int face, int other) const;
  // Whether they are parts of one that goes all round, or the same.
  bool AreHalves(int face, int other) const;

 private:
  // Grows with what is read: that may be thousands of faces, one after the other.
  struct Surroundings {
    std::size_t readCount = 0;
    std::vector<std::size_t> loopCounts;  // by face
    kernel::NetList<Around::Sides> sides;
    std::vector<std::array<int, 2>> loops;           // by edge, in which the faces to its left and right have it
    bool isBranched = false;                         // an edge has more faces than those
    std::vector<std::optional<kernel::Box>> bounds;  // by edge, once asked for
    std::shared_ptr<kernel::TagNumbers> read = std::make_shared<kernel::TagNumbers>();
    std::optional<Around> around;  // once asked for
  };
  Surroundings& LookAround() const;
  // Those of a face to which others may come.
  std::set<int> LoopsBeside(const std::set<int>& faces, int face) const;
  int PlaceOf(int tag) const;  // of a face that was read with all its neighbours; else -1

  mutable Surroundings surroundings_;
  kernel::NetPlaces inBefore_;
  std::unordered_map<int, int> places_;  // by tag, of faces that were read with all their neighbours
};

}  // namespace toolkit
