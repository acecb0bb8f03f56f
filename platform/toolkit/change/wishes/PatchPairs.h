// Faces that give way to a sheet of as many: each takes the surface of its like, unless it was told another one.
#pragma once

#include <deque>
#include <map>

#include "toolkit/change/wishes/Targets.h"

namespace toolkit {

class PatchPairs {
 public:
  explicit PatchPairs(Wishes& wishes);  // names the pairs in the wishes, which refer to this from then on
  // Where the sheet is a moved copy of its faces, they go as one.
  void SetMotions(std::map<int, Target>& targets) const;

 private:
  void PairUp(const std::map<int, int>& partners, int sheet, Wishes& wishes);  // 0 for faces without

  struct Pairing {
    std::vector<int> sheetFaces, modelFaces;
    KYM_FACE_change_patch_o_s options;
    KYM_FACE_change_s change;
    std::optional<kernel::Transform> motion;
  };
  std::deque<Pairing> pairings_;
};

}  // namespace toolkit
