#include "api/OptionEntries.h"

#include "interaction/Interaction.h"
#include "relations/GeometricFindOptions.h"

namespace VOVERAD019 {

QOR::ResultType Unstaged(const Interaction& interaction) {
  return interaction.IsOperationSet() ? QOR::ResultTypeOperationStaged : QOR::ResultTypeSuccess;
}

QOR::ResultType NotStarted(const Interaction& interaction) {
  return interaction.OperationStarted() ? QOR::ResultTypeAlreadyStarted : QOR::ResultTypeSuccess;
}

QOR::ResultType NotConfigured(const Interaction& interaction) {
  QOR::ResultType code = QOR::ResultTypeSuccess;
  interaction.OptionsCannotBeChanged(code);
  return code;
}

QOR::ResultType NotConfiguredWithClasses(const Interaction& interaction) {
  const bool findsClasses = FindsClasses(interaction) == QOR::ResultTypeSuccess;
  return findsClasses ? NotConfigured(interaction) : QOR::ResultTypeSuccess;
}

QOR::ResultType FindsClasses(const Interaction& interaction) {
  const auto algorithm = interaction.GetGeometricFindOptions()->GetGeometricFindAlgorithm();
  return algorithm == QOR::GeometricFindAlgorithmEquivalenceClassBased ? QOR::ResultTypeSuccess
                                                                       : QOR::ResultTypeNotAllowed;
}

QOR::ResultType SolvesProfilesIn2D(const Interaction& interaction) {
  return interaction.GetProfileSolverType() == QOR::ProfileSolverType2D ? QOR::ResultTypeSuccess
                                                                        : QOR::ResultTypeNotAllowed;
}

QOR::ResultType SolvesProfilesIn3D(const Interaction& interaction) {
  return interaction.GetProfileSolverType() == QOR::ProfileSolverType3D ? QOR::ResultTypeSuccess
                                                                        : QOR::ResultTypeNotAllowed;
}

}  // namespace VOVERAD019
