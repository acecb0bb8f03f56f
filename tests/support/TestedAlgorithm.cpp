/*
 * Asks the environment; an unset variable or any value but 2 means no.
 */
#include "support/TestedAlgorithm.h"

#include <cstdlib>
#include <string_view>

bool IsSecondAlgorithmTested() {
  const char* const algorithm = std::getenv("TEST_ALGORITHM");
  return algorithm && std::string_view(algorithm) == "2";
}
