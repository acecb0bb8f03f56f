// Why a change is refused, and what the caller says to what stood in its way.
#pragma once

#include <optional>
#include <set>
#include <vector>

#include "toolkit/change/passing/Passing.h"
#include "toolkit/change/reading/Objection.h"
#include "toolkit/change/reading/Shape.h"
#include "toolkit/kym_records.h"

namespace toolkit {

class Clashes {
 public:
  // Without a callback all may go on.
  Clashes(const Shape& shape, KYM_clash_cb ask, void* context) : shape_(shape), ask_(ask), context_(context) {}

  // The first objection counts, unless more is known. One without a code leaves that as it was.
  void Object(const Objection& objection);
  void Know(Objection objection);
  // Nothing else counts any more: the host has stopped it, or its options forbid it.
  void Forbid(const Objection& objection) { Know(objection), isForbidden_ = true; }
  // A body did not fit together: where it did not is asked about when faces may be cut.
  void Note(const kernel::NetResult& result, const Net& body);
  const Objection& Why() const { return why_; }
  bool IsForbidden() const { return isForbidden_; }

  // Whether faces may go that others have passed. Once the caller has said stop none may.
  bool MayTakeOut(const std::vector<int>& faces);  // tags
  // Whether faces may be cut where the first fault was. The caller is asked once.
  bool MayCut();
  // The faces in the way and those that came there stand in the report of the change. Where no neighbour led to them
  // the caller is asked too, though nothing can be done.
  void Tell(const Passings& passings);

 private:
  bool Ask(int clashType, std::vector<int> hit, std::vector<int> vanishing);  // tags

  const Shape& shape_;
  const KYM_clash_cb ask_;
  void* const context_;
  Objection why_;
  bool isForbidden_ = false;
  bool mayTakeOut_ = true;
  std::optional<Net::Edge> edge_;             // that ran into something
  std::set<int> beside_;                      // tags of the faces beside it
  int met_ = 0;                               // the face that these ran into, if the edge did not
  std::optional<std::vector<int>> inTheWay_;  // tags of faces, once the caller was asked about them
};

}  // namespace toolkit
