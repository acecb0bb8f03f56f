/*
 * Supplies what connections have in common: a readable name for their kind, defaults for the steps
 * that a kind does not take part in, a remembered answer about the staged operation, and a count
 * by purity. The defaults add no operations, lead to no further entities and answer no, so a
 * derived kind overrides just what applies to it. IsOperationConnection asks the overridable
 * ComputeIsOperationConnection once and keeps the result in the object.
 */
#include "configure/ConfigureConnection.h"

namespace VOVERAD019 {

std::string ConfigureConnection::GetDebugString() const {
  switch (type_) {
    case ConfigureConnectionTypeNone:
      return "ConfigureConnectionTypeNone";
    case ConfigureConnectionTypeOffset:
      return "ConfigureConnectionTypeOffset";
    case ConfigureConnectionTypeCoincidentControl:
      return "ConfigureConnectionTypeCoincidentControl";
    case ConfigureConnectionTypeBlendChain:
      return "ConfigureConnectionTypeBlendChain";
    case ConfigureConnectionTypeDependentBlend:
      return "ConfigureConnectionTypeDependentBlend";
    case ConfigureConnectionTypeDependentChamfer:
      return "ConfigureConnectionTypeDependentChamfer";
    case ConfigureConnectionTypeOffsetRelation:
      return "ConfigureConnectionTypeOffsetRelation";
    case ConfigureConnectionTypeContourFlangeMasterDependency:
      return "ConfigureConnectionTypeContourFlangeMasterDependency";
    case ConfigureConnectionTypeIdenticalEC:
      return "ConfigureConnectionTypeIdenticalEC";
    case ConfigureConnectionTypeMirrorSymmetryPair:
      return "ConfigureConnectionTypeMirrorSymmetryPair";
    case ConfigureConnectionTypeFacePatternMasterDependency:
      return "ConfigureConnectionTypeFacePatternMasterDependency";
    case ConfigureConnectionTypeCornerThicknessFace:
      return "ConfigureConnectionTypeCornerThicknessFace";
    // Scaled edges, control points and interpolation points end up here, as would a kind added to
    // the enumeration without a case above.
    default:
      return {};
  }
}

// What a kind does not do.

void ConfigureConnection::ConfigureConnectionKYMPropagationWithoutDependentOperations(int,
                                                                                      const KYMFaceChangeOperationData&,
                                                                                      FaceChangePropagation&) const {}

void ConfigureConnection::ConfigureConnectionKYMPropagationWithoutChainOperations(int,
                                                                                  const KYMFaceChangeOperationData&,
                                                                                  FaceChangePropagation&) const {}

std::vector<int> ConfigureConnection::ConfigureConnectionGetNextSteps(int, Interaction&) const { return {}; }

bool ConfigureConnection::ConfigureConnectionIsConfigured(Solver&) const { return false; }

// By default a connection is not relaxed, so a configure may follow it.
bool ConfigureConnection::ConfigureConnectionIsRelaxed(Interaction&) const { return false; }

bool ConfigureConnection::ComputeIsOperationConnection(Interaction&) const { return false; }

bool ConfigureConnection::IsOperationConnection(Interaction& interaction) {
  // The first call settles the answer, and the interaction of later calls is not looked at. Ask
  // only when the staged operation is known, for nothing here resets it; the defaulted copy takes
  // the answer along.
  if (isOperationConnection_ == Answer::NotAsked) {
    isOperationConnection_ = ComputeIsOperationConnection(interaction) ? Answer::Yes : Answer::No;
  }
  return isOperationConnection_ == Answer::Yes;
}

// The pointers must not be null. Purity starts as undetermined, so a connection on which SetPurity
// was never called counts there: one set to true, one set to false and one untouched give 1 pure,
// 1 impure and 1 undetermined.
ConfigureConnection::StatusCounts ConfigureConnection::CountConfigureConnectionStatuses(
    const std::vector<ConfigureConnection*>& connections) {
  StatusCounts counts;
  for (const ConfigureConnection* const connection : connections) {
    switch (connection->GetPurity()) {
      case ConfigureConnectionPurityStatusPure:
        ++counts.pure;
        break;
      case ConfigureConnectionPurityStatusImpure:
        ++counts.impure;
        break;
      case ConfigureConnectionPurityStatusUndetermined:
        ++counts.undetermined;
        break;
    }
  }
  return counts;
}

}  // namespace VOVERAD019
