#pragma once

#include <vector>

#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

namespace VOVERAD019 {

struct CreateOffsetSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeCreateOffsetOptions;
  static constexpr const char* kElement = "CreateOffsetOptions";

  std::vector<int> reblendFaces;
  std::vector<int> rechamferFaces;
  std::vector<int> alignments;  // one for each group of faces, as the toolkit numbers them

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const CreateOffsetSettings& other, int mode) const;
};

// How faces become offsets of others.
class CreateOffsetOptions : public OptionsObject<CreateOffsetOptions, CreateOffsetSettings> {
 public:
  explicit CreateOffsetOptions(Interaction* interaction) : OptionsObject(interaction) {}

  // Their bodies are known to the interaction from now on.
  void SetReblendFaces(const std::vector<int>& faces);
  void SetRechamferFaces(const std::vector<int>& faces);
  void SetAlignments(const std::vector<int>& alignments) { ChangeSettings().alignments = alignments; }
};

}  // namespace VOVERAD019
