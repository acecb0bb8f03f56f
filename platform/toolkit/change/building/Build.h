// Makes a body of what is proposed: faces, edges and corners are taken out, and the others close the gap.
#pragma once

#include <functional>
#include <set>

#include "toolkit/change/building/Made.h"
#include "toolkit/change/building/Proposal.h"
#include "toolkit/change/building/Task.h"
#include "toolkit/change/reading/Meetings.h"

namespace toolkit {

class Seams;

// What all ways of one change have in common.
struct Search {
  // Whether a body that fits together is the right one; then the search is over.
  std::function<bool(const Shape& shape, const Proposal& proposal, const Made& made)> accept;
  Meetings meetings = {};
  int tries = 0;
  // Ends what would take forever: the longest searches known to find something need two hundred tries. No cache, nor
  // how fast the kernel answers, counts.
  bool MayGoOn() const {
    constexpr int kMostTries = 500;
    return tries < kMostTries;
  }
};

class Builder {
 public:
  // More of the shape may be read.
  Builder(const Task& task, Shape& shape, Search& search) : task_(task), shape_(shape), search_(search) {}

  // Closes the gaps that the proposal leaves, way by way. True once a body was accepted.
  bool Close(Proposal proposal);
  // Edges and corners find their places between the faces of a net that is closed already. It is sharp where edges take
  // the place of all that was taken out.
  bool Place(Net closed, const Proposal& proposal, bool isSharp = false);
  // All has found its place, but faces may have run into each other: they are cut where they meet.
  bool Cut(const Net& placed);
  // The body is as it is to be, but for what the proposal adds.
  bool Finish(Made made, const Proposal& proposal);
  // The net as it is to be, with what stands in faces that go and stays, where it is to stand then.
  Net Open() const;

 private:
  bool CloseSeams(const Proposal& proposal, bool withEnds);
  bool CloseGaps(const Net& net, const Proposal& proposal, const Seams* seams);
  bool CloseWith(const Gaps& gaps, const Gaps::Choice& choice, const Net& net, const Proposal& proposal,
                 const Seams* seams);
  bool MayClose(const Gaps& gaps, int gap, const Net& net, const Proposal& proposal) const;
  bool CloseEach(const Gaps& gaps, const Net& net, const Proposal& proposal, const Seams* seams);
  bool PartAgain(Net& closed, const Net& open, const std::set<int>& taken) const;
  bool TurnBared(const Net& closed, Proposal proposal);
  bool CutTouching(const Net& closed, const Proposal& proposal);

  const Task& task_;
  Shape& shape_;
  Search& search_;
  bool mayCut_ = false;  // where opened ones touch others, once
};

}  // namespace toolkit
