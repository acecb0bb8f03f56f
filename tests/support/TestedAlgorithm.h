#pragma once

// The tests of drags run twice, once with each configure algorithm: the environment variable TEST_ALGORITHM is 2 for
// the second one.
bool IsSecondAlgorithmTested();
