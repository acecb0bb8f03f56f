#pragma once

#include <optional>
#include <set>
#include <vector>

namespace VOVERAD019 {

class ConfigureConnection;
class ConfigureConnectionMirrorSymmetryPair;
class PurityManager;

// Walks the connections of an entity and settles which are pure: those over which nothing impure is reached, unless
// other connections leave it no choice.
class PureConnectionSearcher {
 public:
  explicit PureConnectionSearcher(PurityManager& purity) : purity_(purity) {}

  std::optional<bool> Search(int entity);      // whether it has met something impure; none when the configure failed
  void SetConnectionRedundancies(int entity);  // mirrors that other connections imply

 private:
  friend class ConfigureManager2Tester;

  bool Step(int entity, bool isTop);
  std::optional<bool> Follow(ConfigureConnection& connection, int entity);
  bool MarkImpureUnless(bool isPure);  // answers whether it did

  // What the path from the start to here means. One step alone says nothing.
  bool IsShort() const;
  bool ClosesPurely();
  bool IsBlendBetweenOffsets() const;
  bool IsBoundByOffsets(const ConfigureConnection& connection) const;
  bool ClosesAgainstOffset(const ConfigureConnection& connection) const;
  bool ClosesWithinStructure() const;  // of one pattern, or one flange
  bool IsPathImpure();
  bool IsMirroredAcrossOthers() const;

  // Mirrors that others imply. [PureConnectionRedundancies.cpp]
  using MirrorConnection = ConfigureConnectionMirrorSymmetryPair;
  bool IsSettingRedundanciesNecessary() const;
  bool ArePairsConnected(const MirrorConnection& first, const MirrorConnection& second) const;
  bool AreDirectlyConnected(int entity, int other) const;
  bool RedundanciesStep(int entity, std::set<const ConfigureConnection*>& visited);
  void SetRedundancies(const MirrorConnection& mirrored);

  PurityManager& purity_;
  std::vector<ConfigureConnection*> connectionPath_;
  std::vector<int> entityPath_;
  int start_ = 0;
  std::size_t maxSearchDepth_ = 20;
  bool isImpure_ = false;
};

}  // namespace VOVERAD019
