#pragma once

#include <map>
#include <set>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "host/Names.h"
#include "modelling/operations/TaperOperation.h"

namespace VOVERAD019 {

// Makes sheets of faces and changes them there, to learn what becomes of the faces before the model changes. The null
// body answers a failure, and then no sheet is left behind.
class ReplacementGenerator {
 public:
  explicit ReplacementGenerator(Interaction* interaction) : interaction_(interaction) {}

  QORBody CreateOffsetSheetBody(int face, double distance, QOR::StepFaceType stepFaces, int& sheetFace);
  // One sheet of all faces. The map names what faces and edges have become.
  QORBody CreateSheetBodyAndMapping(const std::vector<int>& faces, std::map<int, int>& sheetEntities);
  // The list has the face on the sheet for each taper, or 0. The options may be missing.
  QORBody CreateTaperFacesSheetBody(const std::vector<TaperOperation::Taper>& tapers, const TaperOptions* options,
                                    std::vector<int>& sheetFaces);
  // Fills its holes, but for those with a kept edge and those that other faces fill.
  bool RemoveInnerLoopsFromSheetBody(const QORBody& sheet, const std::set<int>& keptEdges);

 private:
  friend class OperationTester;

  using Tapers = std::vector<TaperOperation::Taper>;

  std::vector<int> GetRemovableInnerLoops(const std::vector<int>& faces, const std::set<int>& keptEdges) const;
  void RemoveRelationsFromSheetBody(const QORBody& sheet) const;
  static void RemoveOptionsReferenceEdges(Tapers& tapers, const TaperOptions* options);
  bool MapTapersToSheetBody(Tapers& tapers, const std::map<int, int>& sheetEntities) const;
  bool TaperSheet(const QORBody& sheet, const Tapers& tapers, const TaperOptions* options,
                  std::vector<int>& sheetFaces) const;

  Interaction* const interaction_;
};

}  // namespace VOVERAD019
