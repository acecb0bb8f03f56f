#pragma once

#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

namespace VOVERAD019 {

struct SectionGenerateGeometrySettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeSectionGenerateGeometryOptions;
  static constexpr const char* kElement = "SectionGenerateGeometryOptions";

  std::vector<int> faces;
  std::vector<QORBody> partBodies;

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const SectionGenerateGeometrySettings& other, int mode) const;
};

// What a section cuts of an instance: some of its faces, some of its bodies, or all. There are two types of them, for
// sections that the unit makes and for those that the host has made itself.
class SectionGenerateGeometryOptions
    : public OptionsObject<SectionGenerateGeometryOptions, SectionGenerateGeometrySettings> {
 public:
  explicit SectionGenerateGeometryOptions(Interaction* interaction) : OptionsObject(interaction) {}

  static SectionGenerateGeometryOptions* Create(Interaction* interaction, bool isForAdding);

  void SwapToAlternate() override;

  void SetFaces(const std::vector<int>& faces) { ChangeSettings().faces = faces; }
  void SetPartBodies(const std::vector<QORBody>& bodies);  // kept in order, each once

 protected:
  bool DoIOSettings(SnapshotXMLIO& io) override;
};

}  // namespace VOVERAD019
