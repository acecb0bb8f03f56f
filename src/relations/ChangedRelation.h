#pragma once

namespace VOVERAD019 {

class OperationsManager;
class Relation;

// Whether the staged edit drives a relation, or an update has to make it true.
bool IsChanged(const OperationsManager& operations, Relation* relation);

}  // namespace VOVERAD019
