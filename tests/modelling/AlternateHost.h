#pragma once

#include <map>

#include "host/Array.h"
#include "host/StaticData.h"
#include "support/KernelAsk.h"

// A host that keeps second copies of some bodies and has those changed, for its life.
struct AlternateHost {
  // The copy was made as the body was. Both may have more that belongs together, as joints.
  AlternateHost(int body, int copy, const std::map<int, int>& others = {}) {
    alternates = others;
    alternates[body] = copy;
    const std::vector<int> faces = FacesIn(body), copies = FacesIn(copy);
    for (std::size_t i = 0; i < faces.size(); ++i) alternates[faces[i]] = copies.at(i);
    QOR::StaticData::SetGetAlternateBodyCallback([](int asked, int& alternate) { alternate = Find(asked); });
    QOR::StaticData::SetGetAlternateEntitiesCallback(
        [](const QOR::Array<int>& entities, int, QOR::Array<QOR::Array<int>>& found) {
          for (const int entity : entities) found.Add(Find(entity) ? QOR::Array{Find(entity)} : QOR::Array<int>());
        });
  }
  ~AlternateHost() { QOR::StaticData::Reset(); }
  AlternateHost(const AlternateHost&) = delete;
  AlternateHost& operator=(const AlternateHost&) = delete;

 private:
  static int Find(int entity) {
    const auto found = alternates.find(entity);
    return found == alternates.end() ? 0 : found->second;
  }
  static inline std::map<int, int> alternates;
};
