#pragma once

#include <vector>

#include "adaptors/kernel/KernelTag.h"
#include "geometry/Dir.h"
#include "host/Enums.h"
#include "toolkit/kym_tokens.h"

// The small records that KYMUtils takes and hands out. None holds anything of the toolkit's.
namespace VOVERAD019 {

// Two sets of faces of one body at a distance.
struct KYMOffsetData {
  KernelTags first;
  KernelTags second;
  double offset = 0;
  int dominance = KYM::Dominance::None;
  int alignment = KYM::Alignment::Opposed;
};

// A laminar edge that keeps its distance from other edges or faces.
struct EdgeOffset {
  KernelTag edge = 0;
  KernelTags references;
  double offset = 0;
  bool flag = false;
};

// A hole: the axis runs from its opening into the material.
struct KYMHoleRecord {
  struct Segment {
    int kind = KYM::HoleSegment::Straight;
    double depth = 0;
    double value = 0;  // a radius or an angle
  };
  Vec origin;
  Dir axis;
  Dir refDirection{1, 0, 0};
  KernelTag under = 0;  // the face in which it opens
  std::vector<Segment> segments;
  int type = KYM::HoleType::Through;
  int update = KYM::HoleUpdate::First;
  bool isOnSeveralBodies = false;
  int identifier = 0;
};

// How a chamfer lies on its unders.
struct ChamferDescription {
  std::vector<KernelTags> unders;  // one list for each side
  std::vector<int> orientations;   // KYM::BlendSide, one for each side; may be empty
  int parameterType = KYM::BlendParameters::None;
  std::vector<double> parameters;
};

// A feature to be made. Topologies and unders carry labels, which stay with them when they are split or made anew.
struct FeatureDefinition {
  KernelTags topols;
  std::vector<int> labels;  // one for each topology
  int canonicalTopols = 0;  // how many labels the whole feature has
  KernelTags unders;
  std::vector<int> underLabels;
  int canonicalUnders = 0;
  std::vector<int> variationalLabels;  // topologies of other labels do not stay variational
  std::vector<int> variationalRoles;   // KYM::Role, one for each of these labels
  int type = KYM::FeatureType::Plain;
  int identifier = 0;
};

// What an edit does to the unders of a feature.
struct FeatureUndersEdit {
  std::vector<int> deletedLabels;
  KernelTags deletedUnders;
  KernelTags newUnders;
  std::vector<int> newLabels;  // one for each new under
};

// Which faces count as blends.
struct KYMIdentifyBlendsOptions {
  QOR::Version version{};
  double tolerance = 0;
  bool includeMutuallyDependentBlends = false;
  bool includeLargerBlends = false;  // of two that rest on each other
  bool identifyLabelledBlends = true;
  bool identifyUnLabelledBlends = true;
  bool identifyChamfers = false;
  int convexity = KYM::Convexity::Any;

  // A mutually dependent blend of a rigid feature counts all the same when its feature carries an attribute of this
  // definition whose field holds a 1 at the index.
  bool exemptRigidFeatureBlends = false;
  KernelTag exemptionAttdef = 0;
  const char* exemptionFieldName = nullptr;
  int exemptionIndex = 0;

  // For the model data cache.
  bool useRadiusRatioForMutualDependency = false;
  int optimiseChainToken = KYM::ChainOrder::AlongChain;
  int blendRecognitionMethod = 1;
  int cacheCompatibility = 1;  // the cache of blends answers only while it is 1
};

}  // namespace VOVERAD019
