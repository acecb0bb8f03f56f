// Construction bodies: auxiliary bodies kept with a main one. Each names the other; where they disagree, as after a
// plain copy of one of them, there is no link.
#pragma once

#include <vector>

namespace toolkit {

int MainOf(int body);  // 0 for one that is no construction body
int HeadOf(int body);  // the main body of its family, which may be itself
std::vector<int> ConstructionOf(int body);
void ForgetConstruction(int main, int construction);  // which may be deleted already
// The main body and its construction bodies.
std::vector<int> FamilyOf(int body);
// For what runs between bodies of a family: unique in it, never used again.
int NewNumber(int body);
// What an item keeps at a place of its numbers; 0 where it keeps fewer, as in older files.
int NumberIn(int item, int place);
// An item that runs between bodies of a family has a part in each, all with one such number; another is its own part.
std::vector<int> PartsOf(int item, int numberPlace);

}  // namespace toolkit
