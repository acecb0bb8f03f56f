// The ways to change a body where not everything finds its place as it stands. Each looks at what has happened and
// proposes what may become of the faces in the way, the likeliest first; `Builder` makes bodies of that, and `Judge`
// asks whether they are right. So a new way is one small file, and cannot make another one worse.
#pragma once

#include "toolkit/change/building/Build.h"
#include "toolkit/change/judging/Clashes.h"
#include "toolkit/change/passing/Passing.h"

namespace toolkit {

struct Case {
  Case(const Task& task, const Faults& faults, const Passings& passings, Clashes& clashes, Search& search)
      : task(task), faults(faults), passings(passings), clashes(clashes), search(search), shape(task.shape) {}

  const Task& task;
  const Faults& faults;      // what found no place as it stood
  const Passings& passings;  // which faces others have passed
  Clashes& clashes;
  Search& search;
  Shape shape;  // the way's own: what it reads more ends with it
  Builder builder{task, shape, search};
};

// A way answers true once a body was accepted. docs/architecture.md says what each makes of the faces in the way.
using Way = bool (*)(Case&);

bool EndApart(Case& change);
bool CutHolesAnew(Case& change);
bool Reverse(Case& change);
bool UseUp(Case& change);
bool ReturnWithoutOwnFillets(Case& change);
bool CloseUndersides(Case& change);
bool CloseRounds(Case& change);
bool MoveSteps(Case& change);
bool TakeOut(Case& change);
bool GoOnward(Case& change);
bool CrossAnew(Case& change);
bool ReturnSharp(Case& change);
bool ReturnOnLevels(Case& change);
bool CutClashes(Case& change);
bool EndAtNothing(Case& change);
bool CloseOverEdges(Case& change);
bool EndBeyond(Case& change);
bool RiseOnward(Case& change);
bool StandAnew(Case& change);
bool DrillAnew(Case& change);
bool ReturnWithoutAnyFillets(Case& change);

bool AddSteps(Case& change);
bool AddStepsAt(Case& change, const std::vector<int>& edges);
bool ExtendSurfaces(Case& change);
bool RollAnew(Case& change);

// Where faces are to go.
bool CloseRemoved(Case& change);
bool CloseWithoutBlends(Case& change);
bool CloseBetweenRemoved(Case& change);

}  // namespace toolkit
