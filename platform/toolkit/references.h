// Construction references: lasting handles on entities. One that names entities of a main body and of its construction
// bodies has a part in each of them, all with one number.
#pragma once

namespace toolkit {

bool RunsBetweenBodies(int reference);
void EraseReference(int reference);  // all parts
// The part in a body that leaves its family stands for itself.
void SeparateReference(int reference);

}  // namespace toolkit
