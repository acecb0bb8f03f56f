/*
 * Walks the host's input structures down to single tags and reports the valid ones to the
 * interaction. The overloads for structures pick the fields that hold tags, arrays go item by item
 * through the template in the header, and each path ends in the overload for an int. A tag field
 * that is added to a structure has to be passed on here too, or its entity goes unseen.
 */
#include "api/ImplementationSupport.h"

#include "adaptors/kernel/BXUtils.h"
#include "host/Features.h"
#include "host/Operations.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

void ImplementationSupport::ProcessInputBrentaTags(int tag) const {
  // Without an interaction nothing happens. The kernel is asked first, so EntitySeen gets no tag
  // that it does not know.
  if (interaction_ && BaseOf(interaction_)->GetBXUtils().EntityIsValid(tag)) BaseOf(interaction_)->EntitySeen(tag);
}

void ImplementationSupport::ProcessInputBrentaTags(const QOR::BlendData& data) const {
  ProcessInputBrentaTags(data.blendFace);
  ProcessInputBrentaTags(data.blendUnders);
}

void ImplementationSupport::ProcessInputBrentaTags(const QOR::BlendCapData& data) const {
  ProcessInputBrentaTags(data.blendTag);
  ProcessInputBrentaTags(data.cappingEntityTag);
}

void ImplementationSupport::ProcessInputBrentaTags(const QOR::ChamferData& data) const {
  ProcessInputBrentaTags(data.chamferFace);
  ProcessInputBrentaTags(data.unders);
}

void ImplementationSupport::ProcessInputBrentaTags(const QOR::FeatureData& data) const {
  ProcessInputBrentaTags(data.faces);
  ProcessInputBrentaTags(data.unders);
}

void ImplementationSupport::ProcessInputBrentaTags(const QOR::HoleFeatureData& data) const {
  ProcessInputBrentaTags(data.unders);
  // The components carry faces of their own, so the walk goes one level deeper here.
  for (const QOR::HoleSignatureComponent& component : data.holeSignature.holeSignatureComponentArray) {
    ProcessInputBrentaTags(component.faces);
  }
}

void ImplementationSupport::ProcessInputBrentaTags(const QOR::LaminarEdgeControlData& data) const {
  ProcessInputBrentaTags(data.edge);
  ProcessInputBrentaTags(data.entities);
}

void ImplementationSupport::ProcessInputBrentaTags(const QOR::OffsetDirectionData& data) const {
  ProcessInputBrentaTags(data.entityTag);
}

void ImplementationSupport::ProcessInputBrentaTags(const QOR::RadiateGroup& data) const {
  ProcessInputBrentaTags(data.entities);
}

void ImplementationSupport::ProcessInputBrentaTags(const QOR::TagIndexPair& pair) const {
  // The index names no entity and is left out.
  ProcessInputBrentaTags(pair.tag);
}

}  // namespace VOVERAD019
