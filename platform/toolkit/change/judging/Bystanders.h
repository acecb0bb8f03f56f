// Places that tell whether a change has done what was asked, whichever way led to it. There is material after it where
// there was before, if no changed face went over that: a pocket that moves aside does not close, nor the end of a drill
// that another one leaves. And there is none where a face has sunk. What only rises fills what lies before its
// material.
#pragma once

#include <set>
#include <vector>

#include "toolkit/change/building/Task.h"
#include "toolkit/change/passing/PlacesAtEdges.h"

namespace toolkit {

class Bystanders {
 public:
  // To be made before the change is written. They stand between edges that it takes away: where all edges stay nothing
  // is asked. Faces that yielded to others did not come to where they were to go.
  Bystanders(const Task& task, const Shape& shape, const Net& after, const std::set<int>& yielded);
  // Whether the written body is so.
  bool AreSafe() const;

 private:
  void AddFeet(const Shape& shape);
  void AddArrived(const Task& task, const Shape& shape, const Net& after, const std::set<int>& yielded);
  void AddMoved(const Shape& shape, const Blends& blends, const Net& after);
  void AddRisen(const Shape& shape, const Net& after);

  int body_;
  std::vector<KnownPlace> places_;
};

}  // namespace toolkit
