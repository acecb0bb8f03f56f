#pragma once

#include <map>
#include <set>
#include <utility>
#include <vector>

namespace VOVERAD019 {

// What the toolkit keeps on a body, told without tags, so that two copies of a model are told alike. Faces and edges
// are named by the kernel's identifiers.
struct KYMBodyCompareData {
  struct Plate {
    int firstLayers = 0;
    int secondLayers = 0;
    int borders = 0;
    bool operator==(const Plate&) const = default;
  };
  struct Joint {
    double radius = 0;
    int axisType = 0;
  };
  struct Feature {
    int identifier = 0;
    int type = 0;
    int canonicalTopols = 0;
    int canonicalUnders = 0;
    std::set<std::pair<int, int>> labelsAndRoles;
    std::set<int> underLabels;
    bool isPristine = false;
    int offendingTopols = 0;
    bool isComplete = false;
    auto operator<=>(const Feature&) const = default;
  };
  struct Blend {
    int underSets = 0;
    std::set<int> unders;
    std::vector<double> parameters;
    int crossSection = 0;
  };
  struct FaceOffset {
    std::size_t firstFaces = 0;
    std::size_t secondFaces = 0;
    double offset = 0;
    int dominance = 0;
    int alignment = 0;
  };
  struct EdgeOffset {
    std::size_t references = 0;
    double offset = 0;
    bool flag = false;
  };

  std::multimap<int, Plate> plates;  // by their own identifiers
  std::multimap<int, Joint> joints;
  std::multiset<Feature> features;
  std::multimap<int, Blend> blends;  // by face
  std::multimap<int, FaceOffset> faceOffsets;
  std::multimap<int, EdgeOffset> edgeOffsets;  // by edge
  std::multiset<std::size_t> coincidentFaces;  // how many are in each group
};

}  // namespace VOVERAD019
