// Construction bodies: auxiliary bodies kept with a main one. Each names the other; where they disagree, as after a
// plain copy of one of them, there is no link.
#pragma once

#include <vector>

namespace toolkit {

int MainOf(int body);  // 0 for one that is no construction body
std::vector<int> ConstructionOf(int body);
// The main body and its construction bodies.
std::vector<int> FamilyOf(int body);
// For a relation that runs between bodies of a family: unique in it, never used again.
int NewNumber(int body);

}  // namespace toolkit
