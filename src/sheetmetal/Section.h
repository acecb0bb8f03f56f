#pragma once

#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "interaction/base/Orderings.h"
#include "interaction/base/SerializableObject.h"
#include "sheetmetal/SectionGenerateGeometryOptions.h"

namespace VOVERAD019 {

struct RefDefPair;
struct TrackRecord;
struct Xform;

// A plane that cuts instances. Of each it keeps the edges that the cut has left there, which a further instance places,
// and where they come from.
class Section : public SerializableObject {
 public:
  // A face that was cut, with an edge that the cut has left of it. An edge between two faces stands there twice.
  using Cut = std::pair<int, int>;
  struct Mapping {
    Instance* sectionInstance = nullptr;  // the host may have made edges without one
    std::vector<Cut> cuts;
    int plane = 0;            // by which it was cut
    std::vector<int> points;  // without edges, where it has cut those of a wire
    bool operator==(const Mapping&) const = default;
  };
  // What alone is cut of an instance: some of its faces, or some of its bodies.
  using Part = SectionGenerateGeometrySettings;

  static Section* Create(Interaction* interaction, Reference* plane);  // null without a plane
  static Section* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  ~Section() override;

  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  void ForgetObjects(const IsForgotten& isForgotten) override;
  bool DoIO(SnapshotXMLIO& io) override;
  Reference* GetSectionPlane() const { return state_.plane; }  // null when it has gone

  // Cutting. [SectionGeometry.cpp, Section.cpp]
  enum class Outcome {
    Cut,
    Missed,   // nothing is left
    Refused,  // it cannot be cut, and what the last cut has left stays
    Failed,   // it could be, but the kernel has not done it
  };
  Outcome GenerateSectionGeometry(Instance* cutInstance);
  void AddSectionGeometry(Instance* cutInstance, Instance* sectionInstance, std::vector<Cut> cuts);  // the host's own
  bool IsCutByOtherPlane(const Instance* cutInstance) const;  // the reference names another one by now
  Part GetPartToCut(const Instance* cutInstance) const;       // nothing for all of it
  int GetFaceSetFromInstanceToFacesTagMap(const Instance* cutInstance, std::vector<int>& faces) const;  // its faces
  void SetPartToCut(Instance* cutInstance, const Part& part);
  void RemoveInstance(Instance* instance);  // it is about to go
  void SwapToAlternate() override;

  // By instance.
  const Mapping* GetSectionMapping(const Instance* cutInstance) const;  // null when it is not cut
  bool IsInstanceCut(const Instance* instance) const { return GetSectionMapping(instance); }
  std::vector<Instance*> GetCutInstances() const;
  std::vector<Instance*> GetSectionInstances() const;  // of each of them
  bool IsASectionInstance(Instance* instance) const { return GetCutInstance(instance); }
  Instance* GetSectionInstance(const Instance* cutInstance) const;  // null for none
  Instance* GetCutInstance(const Instance* sectionInstance) const;  // null when it is not of this cut
  Instance* GetCutInstance(int sectionEntity) const;                // the one that it was left of
  // What the cut has left, edges with their vertices.
  struct Remains {
    Instance* cutInstance = nullptr;
    Instance* sectionInstance = nullptr;
    std::vector<int> entities;
  };
  Remains GetSectionEntitiesOfCutInstance(Instance* cutInstance) const;
  Remains GetSectionEntitiesFromSource(const RefDefPair& source) const;  // of the first instance that has any
  std::vector<int> GetSourceEntities(const Instance* cutInstance, int sectionEntity) const;

  // By entity: what the cut has left, and what it was cut from. A vertex stands for its edges. Lists are added to.
  bool IsASectionEntity(int entity) const;
  bool IsASourceEntityForSection(int entity) const { return edgesOfSource_.contains(entity); }
  void GetSourceEntities(int sectionEntity, std::vector<int>& entities) const;
  void GetSectionEntities(int sourceEntity, std::vector<int>& entities) const;
  void GetSectionEntitiesIncludingVertices(int sourceEntity, std::vector<int>& entities) const;
  bool DoesReferToSections(const RefDefPair& pair) const;  // names geometry that the cut made

  // Of an entity that the transform places. [SectionPlane.cpp]
  bool IsTheAxisOnSectionPlane(int entity, const Xform& place) const;
  bool IsTheAxisParallelToSectionPlane(int entity, const Xform& place) const;  // to its normal
  bool IsCentreOnSectionPlane(int entity, const Xform& place) const;
  bool IsTorusSpinePlaneCoincidentToSectionPlane(int entity, const Xform& place) const;

 private:
  friend class SectionTester;

  template <class Value>
  using ByInstance = std::map<Instance*, Value, TaggedEntityPtrLessThan>;
  struct State {
    Reference* plane = nullptr;
    ByInstance<Mapping> mappings;  // by the instance that is cut
    ByInstance<Part> parts;        // those that are not cut as a whole
  };

  explicit Section(Interaction* interaction);

  void SetState(const State& state);
  void IndexEntities();
  void AddWithVertices(int edge, std::vector<int>& entities) const;
  bool DoIOMapping(SnapshotXMLIO& io, Instance* cutInstance);

  // Cutting, of bodies that the instance has or is about to get. Faces may have alternates, which take their place.
  Outcome CutAnew(Instance& cutInstance, const std::vector<QORBody>& bodies, const std::map<int, int>& alternates);
  Part FindPartToCut(const Instance& cutInstance, const std::vector<QORBody>& bodies) const;
  Outcome CheckPart(const Part& part, const std::vector<QORBody>& bodies) const;
  Outcome CutPart(const Part& part, const std::vector<QORBody>& bodies, const Instance& cutInstance,
                  std::vector<QORBody>& made, std::vector<TrackRecord>& track) const;
  static std::vector<int> FindPoints(const QORBody& body);
  static std::vector<int> FindPoints(const Instance* sectionInstance);
  Instance* TakeEdges(Instance& cutInstance, Instance* sectionInstance, const QORBody& edges) const;
  void FollowEdges(const Mapping& before, const Mapping& after, const std::map<int, int>& alternates) const;

  State state_;
  std::map<int, std::set<int>> edgesOfSource_, sourcesOfEdge_;  // of all mappings
};

}  // namespace VOVERAD019
