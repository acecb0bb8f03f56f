// What stood in the way of a change, and what the caller says to it.
#pragma once

#include <optional>
#include <set>
#include <vector>

#include "toolkit/change/Passing.h"
#include "toolkit/change/Shape.h"
#include "toolkit/kym_records.h"

namespace toolkit {

class Clashes {
 public:
  // Without a callback all may go on.
  Clashes(Shape& shape, KYM_clash_cb ask, void* context) : shape_(shape), ask_(ask), context_(context) {}

  // Why the change was refused, a code of KYM::Error. The first fault of a net counts, unless more is known.
  int Code() const { return code_; }
  void SetCode(int code) { code_ = code; }
  void Note(const kernel::NetResult& result, const Net& net);

  // Whether faces may go that others have passed. Once the caller has said stop none may.
  bool MayTakeOut(const std::set<int>& faces);
  // Whether faces may be cut where the first fault was. The caller is asked once.
  bool MayCut();
  // The faces in the way and those that came there stand in the report of the change. Where no neighbour led to them
  // the caller is asked too, though nothing can be done.
  void Tell(const Passings& passings);

 private:
  std::vector<int> TagsOf(const std::set<int>& faces) const;
  bool Ask(int clashType, std::vector<int> hit, std::vector<int> vanishing);  // tags

  Shape& shape_;
  const KYM_clash_cb ask_;
  void* const context_;
  int code_ = KYM::Error::Ok;
  bool mayTakeOut_ = true;
  std::optional<Net::Edge> edge_;             // that ran into something
  std::set<int> beside_;                      // tags of the faces beside it
  int met_ = 0;                               // the face that these ran into, if the edge did not
  std::optional<std::vector<int>> inTheWay_;  // tags of faces, once the caller was asked about them
};

}  // namespace toolkit
