#pragma once

#include <map>
#include <set>
#include <vector>

#include "adaptors/toolkit/ToolkitResults.h"

namespace VOVERAD019 {

class Reference;
struct FaceChangeRequest;

// Takes lumps that move as a whole out of a change of faces, and puts them back behind it.
class CutAndPaster {
 public:
  // False when a lump cannot be cut; it is not active any more.
  bool CutFaces(std::set<int>& cutFaces);
  // What is left for the toolkit to change.
  void RemoveCutFacesFromFaceChange(const std::set<int>& cutFaces, FaceChangeRequest& request) const;
  bool PasteFaces();
  void ResetAfterFailure();
  void ApplyAlternateEntities();  // the lumps become those of the bodies that the host changes in place of ours

  int GetNumberOfActiveLumps() const;
  void DeactivateAllLumps();
  void RecordFaceChangeResult(int status);  // 0 changed, 1 failed

  // What the toolkit and the kernel told of cuts and pastes.
  std::vector<const KYM_ENTITY_track_r_s*> GetCutTrackRecords() const;
  std::vector<const KYM_ENTITY_track_r_s*> GetPasteTrackRecords() const;
  const std::vector<TrackRecord>& GetRedundantTopologyTrackRecords() const;
  const std::map<Reference*, int>& GetReferenceEntitiesAfterPaste() const;
  std::set<int> GetPastedReferenceFaces() const;
  bool ClearKYMData(bool keepBodies);
};

}  // namespace VOVERAD019
