#pragma once

#include <array>
#include <map>
#include <unordered_map>
#include <utility>

#include "adaptors/kernel/QORBody.h"
#include "features/BooleanDataType.h"

namespace VOVERAD019 {

class Interaction;

// Which relations of the toolkit a body has at all. No face of a body without any needs to be asked for its own.
class BodyInformationCache {
 public:
  explicit BodyInformationCache(Interaction* interaction) : interaction_(interaction) {}

  bool EntityIsOffsetBody(int entity) { return EntityIsBodyWith(entity, Offset); }
  bool EntityIsCoiControlBody(int entity) { return EntityIsBodyWith(entity, CoiControl); }
  bool EntityIsLaminarEdgeControlBody(int entity) { return EntityIsBodyWith(entity, LaminarEdgeControl); }
  bool EntityIsSheetMetalBody(int entity) { return EntityIsBodyWith(entity, SheetMetal); }
  bool EntityIsFeatureBody(int entity) { return EntityIsBodyWith(entity, Feature); }
  bool EntityIsLabelledBlendBody(int entity) { return EntityIsBodyWith(entity, LabelledBlend); }
  bool EntityIsLabelledChamferBody(int entity) { return EntityIsBodyWith(entity, LabelledChamfer); }
  void SetEntityBodyIsLabelledBlendBody(int entity, bool isLabelled);
  int CountSheetMetalBodies();  // among those asked about
  void Clear();

 private:
  friend class ModelDataCacheTester;

  enum Kind { Offset, CoiControl, LaminarEdgeControl, SheetMetal, Feature, LabelledBlend, LabelledChamfer, Kinds };
  using BodyInformation = std::array<BooleanDataType, Kinds>;

  using Bodies = std::map<QORBody, BodyInformation>;

  Bodies::value_type& FindBody(int entity);
  bool EntityIsBodyWith(int entity, Kind kind);
  bool BodyHas(Bodies::value_type& body, Kind kind);

  Interaction* interaction_;
  Bodies bodies_;
  std::unordered_map<int, Bodies::value_type*> bodyOfEntity_;  // of each that was asked about
  std::pair<int, Bodies::value_type*> last_;                   // many questions about one follow each other
};

}  // namespace VOVERAD019
