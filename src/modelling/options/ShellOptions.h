#pragma once

#include <vector>

#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

struct KYM_BODY_hollow_o_s;

namespace VOVERAD019 {

struct ShellSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeShellOptions;
  static constexpr const char* kElement = "ShellOptions";

  // Faces with an offset of their own for each.
  struct FaceOffsets {
    std::vector<int> faces;
    std::vector<double> offsets;
  };

  QOR::ShellType type = QOR::ShellTypeInwards;
  QOR::ShellLocalFaceType localFaceType = QOR::ShellLocalFaceTypeNone;
  std::vector<int> pierceFaces;  // they are opened
  std::vector<int> localFaces;
  FaceOffsets inwards, outwards;

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const ShellSettings& other, int mode) const;  // lists by their lengths alone

  // What the toolkit wants to know. It reads the lists where they are.
  KYM_BODY_hollow_o_s GetKYMOptions() const;
};

// How a body is hollowed out. Bodies of the faces are known to the interaction from now on.
class ShellOptions : public OptionsObject<ShellOptions, ShellSettings> {
 public:
  explicit ShellOptions(Interaction* interaction) : OptionsObject(interaction) {}

  void SetPierceFaces(const std::vector<int>& faces);
  void SetLocalFaces(const std::vector<int>& faces, QOR::ShellLocalFaceType type);
  // False, and no change, unless there is one offset for each face.
  bool SetOffsetInFaces(const std::vector<int>& faces, const std::vector<double>& offsets);
  bool SetOffsetOutFaces(const std::vector<int>& faces, const std::vector<double>& offsets);

 private:
  bool SetFaceOffsets(ShellSettings::FaceOffsets ShellSettings::*list, const std::vector<int>& faces,
                      const std::vector<double>& offsets);
};

}  // namespace VOVERAD019
