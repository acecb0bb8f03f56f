#pragma once

#include <bitset>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "constraints/shape.h"

namespace QS3X160000 {

class System;

// Finds relationships that hold between entities of the model as it stands.
class Finder {
 public:
  using Option = QS3X_JXM_option_relation_type;
  using Kind = QS3X_JXM_option_geom_type;

  // Whether this relation is looked for between these kinds.
  bool Enable(Option relation, Kind a, Kind b, bool isEnabled);
  bool IsEnabled(Option relation, Kind a, Kind b) const { return enabled_[CellOf(relation, a, b)]; }

  struct Search {
    double linear, angular;
    const QS3X_JXM_fr_option_s& options;
    std::vector<QS3X_JXM_pointer_s> from, to, done;  // `done` were looked at before
  };
  void Find(const Search& search, System& system, const QS3X_JXM_frustum_functions& ask) const;

 private:
  struct Surroundings;
  struct State {
    std::vector<std::pair<int, std::uint64_t>> faces;  // each with a number that is another one when its surface is
    struct Place {
      std::size_t first;  // face that is seen in the instance
      void* instance;
      double transform[4][4];
      bool operator==(const Place&) const = default;
    };
    std::vector<Place> places;
    bool operator==(const State&) const = default;
  };
  struct Known {
    double linear, angular;
    State state;
    std::shared_ptr<const Surroundings> surroundings;
  };
  std::shared_ptr<const Surroundings> ReadSurroundings(const Search& search, System& system,
                                                       const QS3X_JXM_frustum_functions& ask) const;

  static constexpr int kRelations = static_cast<int>(Option::None);
  static constexpr int kKinds = static_cast<int>(Kind::None);
  static size_t CellOf(Option relation, Kind a, Kind b) {
    return (static_cast<size_t>(relation) * kKinds + static_cast<size_t>(a)) * kKinds + static_cast<size_t>(b);
  }

  std::bitset<static_cast<size_t>(kRelations* kKinds* kKinds)> enabled_;
  mutable std::vector<Known> known_;  // the newest last
};

}  // namespace QS3X160000
