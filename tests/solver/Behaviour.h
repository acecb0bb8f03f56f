#pragma once

// The behaviour version of the constraint library that tests ask for.
constexpr int kBehaviour = 530002;
