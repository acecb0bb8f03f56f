#pragma once

#include <list>
#include <map>
#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class CoordinateSystem;
class EntityGroup;
class Interaction;
class Reference;
struct FaceChangeRequest;

// Faces that hang together and keep their shape while the rest of their body changes.
struct CutAndPasteLump {
  std::vector<int> faces;
  int transform = 0;          // of the kernel: where it goes
  bool standsOut = false;     // on what is around it; such lumps are cut first and pasted last
  std::set<int> edges;        // that bound it
  std::set<int> facesAround;  // of these edges, on both sides

  bool isActive = true;             // once it fails it is changed like all other faces
  std::vector<int> alternateFaces;  // that the host edits in place of the faces
  QORBody source;                   // null unless it is cut, as the next two
  QORBody cut;
  std::map<int, int> cutEntities;  // those of the cut body, by what they were
  std::vector<int> pastedFaces;
  std::vector<std::pair<QOR::AppliedUpdateMethod, QOR::AppliedUpdateMethodResult>> history;
};

// Takes lumps that move as a whole out of a change of faces, and puts them back behind it.
class CutAndPaster {
 public:
  using EntityGroups = std::map<RefDefPair, std::list<EntityGroup*>, RefDefPairLessThan>;

  explicit CutAndPaster(Interaction& interaction) : interaction_(interaction) {}
  ~CutAndPaster();
  CutAndPaster(const CutAndPaster&) = delete;
  CutAndPaster& operator=(const CutAndPaster&) = delete;

  // Rigid features lose what ties them to the body when they are cut. It is noted before, and some faces are left out
  // of the candidates; after the change the features get it back.
  void PrepareRigidFeatureData(const QORBody& body, std::vector<int>& candidates);
  void RestoreRigidFeatureData(const QORBody& body) const;
  int FormCutAndPasteLumps(const std::vector<int>& candidates, const EntityGroups& groups);  // answers how many
  std::set<int> GetFacesToCut() const;
  const std::vector<CutAndPasteLump>& GetLumps() const { return lumps_; }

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

  // What the toolkit told of cuts and pastes, and what became of entities that references name: 0 for one that is gone.
  std::vector<const KYM_ENTITY_track_r_s*> GetCutTrackRecords() const { return GetRecords(cutTracks_); }
  std::vector<const KYM_ENTITY_track_r_s*> GetPasteTrackRecords() const { return GetRecords(pasteTracks_); }
  const ByObject<Reference, int>& GetReferenceEntitiesAfterPaste() const { return referenceEntities_; }
  std::set<int> GetPastedReferenceFaces() const;
  const std::map<int, int>& GetEntityReplacementMap() const { return pastedEntities_; }  // by the entity before the cut
  void ClearKYMData(bool keepBodies);

 private:
  // What ties a rigid feature to its body, by the toolkit's identifier.
  struct FeatureTies {
    std::vector<int> unders;
    std::vector<int> labels;
    CoordinateSystem* system = nullptr;
  };
  using Tracks = std::vector<std::unique_ptr<KYMEntityTrackInfo>>;
  using EntityMap = std::map<int, int>;

  static std::vector<const KYM_ENTITY_track_r_s*> GetRecords(const Tracks& tracks);
  template <class Step>
  bool ForActiveLumps(bool standingOutFirst, Step step);
  bool CutLump(CutAndPasteLump& lump, std::set<int>& cutFaces);
  bool HasSingleNewBoundaryFace(const CutAndPasteLump& lump) const;
  bool PasteLump(CutAndPasteLump& lump);
  EntityMap FindPastedEntities(const CutAndPasteLump& lump, const KYM_ENTITY_track_r_s& paste) const;
  void FollowReferences();

  Interaction& interaction_;
  std::map<int, FeatureTies> featureTies_;
  std::vector<CutAndPasteLump> lumps_;
  std::map<int, int> blendNeighbourCounts_;
  bool hasAlternates_ = false;

  Tracks cutTracks_, pasteTracks_;
  EntityMap pastedEntities_;
  ByObject<Reference, int> referenceEntities_;
};

}  // namespace VOVERAD019
