// Bodies with all they hold, and geometry that comes into them or leaves.
#pragma once

#include "kernel/model/Model.h"

namespace kernel {

// With everything that lies in it or sits on it. Refuses topology below the body, and geometry that carries some.
void EraseEntity(int tag);

// Copies of all that lies in a body, in the order of making; other entities are named by their places here, from 1.
std::vector<Record> TakeContent(int body);
// Makes a body of them.
int PutContent(int partition, std::vector<Record> records);

// The same lists in the same order, the same identifiers, groups, labels and attributes.
int CopyBody(int body, int partition);

int CreateGeometry(int partition, GeometryValue value);  // an orphan

// An orphan becomes free geometry of the body, and back. Attributes go along, groups are left.
void AddFreeGeometry(int geometry, int body);
void RemoveFreeGeometry(int geometry);
// Tells a geometry and its attributes where they lie; the lists are the caller's. Body 0: an orphan.
void PlaceGeometry(int geometry, int body);

}  // namespace kernel
