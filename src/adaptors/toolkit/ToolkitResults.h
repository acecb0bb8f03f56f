#pragma once

#include <map>
#include <vector>

#include "adaptors/kernel/KernelResults.h"
#include "toolkit/kym.h"

namespace VOVERAD019 {

struct ChamferDescription;

// What became of entities in a change that the toolkit made.
struct KYMEntityTrackInfo : ReleaseStructureTemplate<KYM_ENTITY_track_r_s> {
  KYMEntityTrackInfo() : ReleaseStructureTemplate(KYM_ENTITY_track_r_f) {}
};

// The toolkit's answer to a question about blends, and the groups that were made of it: those blends that count, with
// the record of each face. The records belong to the answer.
class KYMIdentifyBlendsResults : public ReleaseStructureTemplate<KYM_FACE_identify_blends_r_s> {
 public:
  using Records = std::vector<const KYM_blend_data_s*>;

  KYMIdentifyBlendsResults() : ReleaseStructureTemplate(KYM_FACE_identify_blends_r_f) {}

  // One record for each face. A face that has one already keeps it.
  void AddBlendGroup(const KernelTags& faces, const Records& records);
  int GetNumberOfBlendGroups() const { return static_cast<int>(groups_.size()); }
  const KernelTags& GetBlendGroup(int index) const { return groups_[index]; }
  const KYM_blend_data_s* GetFaceBlendData(KernelTag face) const;  // null for no face of a group

  // Of the answer itself; null behind its last blend, and where records were not wanted.
  const BX_ENTITY_array_s* GetBlendFaces(int index) const;
  const KYM_blend_data_array_s* GetBlendDetails(int index) const;

 private:
  std::vector<KernelTags> groups_;
  std::map<KernelTag, const KYM_blend_data_s*> records_;
};

// Chamfers come in the records of blends.
ChamferDescription DescribeChamfer(const KYM_blend_data_s& data);

}  // namespace VOVERAD019
