#pragma once

#include "host/Array.h"
#include "host/Names.h"

namespace VOVERAD019 {

class Interaction;

// Notes the kernel entities that the host hands in as seen: from then on their bodies are known to the interaction and
// roll with it. Tags that name nothing are passed over.
class ImplementationSupport {
 public:
  explicit ImplementationSupport(Interaction* interaction) : interaction_(interaction) {}

  void ProcessInputBrentaTags(int tag) const;
  void ProcessInputBrentaTags(const QOR::BlendData& data) const;
  void ProcessInputBrentaTags(const QOR::BlendCapData& data) const;
  void ProcessInputBrentaTags(const QOR::ChamferData& data) const;
  void ProcessInputBrentaTags(const QOR::FeatureData& data) const;
  void ProcessInputBrentaTags(const QOR::HoleFeatureData& data) const;
  void ProcessInputBrentaTags(const QOR::LaminarEdgeControlData& data) const;
  void ProcessInputBrentaTags(const QOR::OffsetDirectionData& data) const;
  void ProcessInputBrentaTags(const QOR::RadiateGroup& data) const;
  void ProcessInputBrentaTags(const QOR::TagIndexPair& pair) const;
  template <class T>
  void ProcessInputBrentaTags(const QOR::Array<T>& items) const {
    for (const T& item : items) ProcessInputBrentaTags(item);
  }

 private:
  Interaction* interaction_;  // may be null
};

}  // namespace VOVERAD019
