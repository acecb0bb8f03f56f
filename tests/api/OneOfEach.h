#pragma once

#include <string>
#include <vector>

#include "HostedFind.h"
#include "adaptors/BentPlate.h"
#include "adaptors/CornerSheet.h"

// A model with one of nearly everything that a host can make: bodies with features, sheet metal, drawings, placed
// bodies, intent of every kind and options.
struct OneOfEach : HostedFind {
  struct Bent : BentPlate {
    using BentPlate::body_, BentPlate::DivideFront, BentPlate::end_, BentPlate::joint_, BentPlate::level_,
        BentPlate::levelInner_, BentPlate::MakeBendFeature, BentPlate::upright_, BentPlate::uprightInner_;
  };
  struct Corner : CornerSheet {
    using CornerSheet::a_, CornerSheet::b_, CornerSheet::base_, CornerSheet::body_, CornerSheet::endOfA_,
        CornerSheet::endOfB_, CornerSheet::topOfA_, CornerSheet::topOfB_;
  };

  OneOfEach();
  int Refer(int entity, int instance = 0) { return part.Call(QOR::slot::CreateReference, entity, instance); }

  const int plate =
      MakePlate({.holes = {{20, 30, 5}, {50, 30, 5}}, .bosses = {{80, 30, 10, 20, 10}, {35, 30, 8, 20, 10}}});
  const int placed = MakeBlock(), owned = MakeBlock();
  const Bent bent, cutBent;
  const Corner corner;
  int top = 0, instance = 0;  // the plate's highest face but for the boss, as a reference; of the placed block
  std::vector<int> bodies;
  std::vector<int> objects;  // all but options, with the references that they use

 private:
  void MakeIntent();
  void MakeDrawings();
  void MakeSheetMetal();
  void MakeOptions();
};
