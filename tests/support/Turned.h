// Bodies with round parts for tests that change faces.
#pragma once

#include <array>
#include <vector>

#include "support/Kernel.h"

// A solid turned about z. Its outline goes from the axis below to the axis above: radius and height of each corner.
int MakeTurned(const std::vector<std::array<double, 2>>& outline);
// Its faces: below, above, then along the outline.
void AddTurned(NetBuilder& builder, const std::vector<std::array<double, 2>>& outline);
// Coaxial cylinders, each 40 long, upwards.
int MakeShaft(const std::vector<double>& radii);
// Parts each round face of a body in two, as other systems write them: those that close each turned further than the
// one before. Answers the body.
int InHalves(int body, double turn = 0);
// Gives each round face that closes an edge on which it meets itself, as most other systems do. Answers the body.
int WithSeams(int body);
// The volume of a part of it, between two radii.
double Frustum(double low, double high, double height);
// The plate of 100 x 60 x 20 with a slot of round ends in its top, or such a rib on it: from x = 40 to 60 between the
// centres of its ends, 10 wide, at y = 30.
int MakeSlotted(double height, double end = 5);
// Its faces: bottom, four sides, top, the end of the slot, and round it from the front on.
void AddSlotted(NetBuilder& builder, double height, double end = 5);
double SlotArea(double length, double radius);
// The plate with a bore in its middle, of radius 5 through and of 8 above z = 14.
int MakeCounterbored();
// The same with a bore of radius 5 that widens to 7 from z = 18 on.
int MakeCountersunk();
