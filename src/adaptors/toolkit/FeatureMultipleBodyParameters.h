#pragma once

#include <map>
#include <set>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/FeatureProperties.h"
#include "host/Enums.h"

// Knows the bodies of one part, and finds the siblings of a feature on them: the toolkit keeps a rigid feature that
// spans several bodies as one feature on each, all with one identifier. Every question about a feature is asked of all
// its siblings, and lists of features name one of them, the master.
//
// Features with faces on one body are several, whatever their identifiers, unless they are marked as spanning bodies.
//
// What it has found out it keeps, also when the model changes; a change of the mode drops it.
class FeatureMultipleBodyParameters {
 public:
  using Tag = VOVERAD019::KernelTag;
  using Tags = VOVERAD019::KernelTags;

  // With searchAll, one search finds the siblings of all rigid features of the part.
  FeatureMultipleBodyParameters(std::vector<VOVERAD019::QORBody> bodies, QOR::Version version, Tag propertiesAttdef,
                                bool mode, bool searchAll);
  // For questions about one body: that of the entity.
  static FeatureMultipleBodyParameters OfBodyWith(QOR::Version version, Tag entity);
  // The same part, with nothing found out yet.
  FeatureMultipleBodyParameters Anew() const;

  // The feature among them, in the order of the bodies. One without an identifier is alone. False when the toolkit
  // fails.
  bool FindRPFSiblingFeatures(Tag feature, Tags& siblings);
  // The only sibling there that holds topologies, or that holds nothing but unders.
  bool FindSiblingFeatureOnBody(Tag body, Tag feature, Tag& sibling, bool withTopols);
  Tag GetMasterFeature(Tag feature);  // 0 when the siblings cannot be found
  // One master for each group of siblings. False, and the list unchanged, when one has no master.
  bool ReduceToMasterFeatures(Tags& features);
  std::set<Tag> GetFeatureBodies(Tag feature);
  // Whether the feature says of itself that it has siblings on other bodies.
  bool GetFeaturePropertiesValue(Tag feature);
  bool IsFeaturePropertiesValueSet(Tag feature) { return GetFeaturePropertiesValue(feature); }

  // Siblings are looked for only while the mode is on.
  void SetMode(bool mode);
  bool GetMode() const { return mode_; }
  bool GetSearchAllFeatures() const { return searchAll_; }
  Tag GetFeaturePropertiesAttDef() const { return propertiesAttdef_; }
  QOR::Version GetVersion() const { return version_; }
  const std::vector<VOVERAD019::QORBody>& GetBodies() const { return bodies_; }

 private:
  struct Known {
    std::map<int, Tags> siblings;  // by identifier, in the order found
    std::set<Tag> apart;           // those that have only their identifier in common with others
    std::map<Tag, Tag> body;       // and the rest by feature
    std::map<Tag, int> type;
    std::map<Tag, Tag> master;
    std::map<Tag, int> identifier;
    std::map<Tag, VOVERAD019::FeatureProperties> properties;
  };

  bool MayHaveSiblings(Tag feature);
  bool SearchByIdentifier(int identifier);
  void SetApartOnOneBody(Tags& siblings);
  const VOVERAD019::FeatureProperties& GetProperties(Tag feature);

  std::vector<VOVERAD019::QORBody> bodies_;
  QOR::Version version_;
  Tag propertiesAttdef_;  // of FeatureProperties; may be 0
  bool mode_;
  bool searchAll_;
  Known known_;
};
