#pragma once

#include <list>
#include <utility>
#include <vector>

#include "host/Names.h"
#include "solver/SolverConstruction.h"

namespace VOVERAD019 {

class Bond;
class GeometryBase;
class GLine;
class GNode;
class Instance;
class Pattern;
class RTConstraint;
class RTNode;
class Set;
class Star;
struct RefDefPair;
struct Xform;

// The centre or a member of a star. Its frame, two lines along its X and Y axes, lies in its main set. A member also
// has the transform that places it, and one constraint through it for all that it shares with the centre. The lines,
// sets and constraints belong to the dimension system.
class StarElement : public SolverConstruction {
 public:
  using Lines = std::pair<GLine*, GLine*>;  // copies of a frame's X line and Y line

  // Without a transform it is the centre, which a star makes first. The node and the set may be shared or null.
  StarElement(Star& star, const Xform* transform, RTNode* node, Set* mainSet, Instance* instance, Pattern* pattern,
              int occurrence);
  // With lines that the star has made.
  StarElement(Star& star, const Xform* transform, const Lines& frame);
  ~StarElement() override;

  bool AddSupports(GNode* node) override;
  bool AddDirectConditions(GNode* node) override;
  bool AddSupportsForRTNode();

  Set* GetMainSet() const;  // where the frame lies now
  RTNode* GetRTNode() const { return node_; }
  const Lines& GetFrame() const { return frame_; }
  const std::list<Bond*>& GetRTCons() const { return constraints_; }
  RTConstraint* GetRTCon(const RefDefPair& pair) const;  // that ties the entity; null for none
  const std::list<Lines>& GetAdditionalOrientationLines() const { return additionalLines_; }
  Pattern* GetPattern() const { return pattern_; }
  int GetPatternOccurence() const { return occurrence_; }
  Instance* TestGetInstance() const { return instance_; }

  // A geometry that the centre has too is tied to the centre's one, its master.
  void AddGeometry(GeometryBase* geometry, QOR::ReferenceBehaviour behaviour, GeometryBase* master);
  // From now on the member moves as a whole.
  void MakePositioning();

  void CreateRTConstraint(GeometryBase* first, GeometryBase* second, bool isFrame);
  void CreateRTConstraintIfDistinct(GeometryBase* first, GeometryBase* second);
  void CreateRTConstraints(const Lines& first, const Lines& second);

  // Other sets that follow the member get copies of the frame.
  Lines MakeOrientationLines();
  void AddOrientationLines(const Lines& lines) { additionalLines_.push_back(lines); }
  void GetOrMakeOrientationLinesForSets(Set* centreSet, Set* memberSet, Lines* centreLines, Lines* memberLines);
  static Lines DefineRTConstraintsFromCentreChildPatternStarToRigidSetOnParentPatternStar(const Lines& childFrame,
                                                                                          StarElement& parentElement,
                                                                                          Set& rigidSet);
  bool AddTemporaryConstruction(GeometryBase* construction, GeometryBase* geometry);  // never on the centre

 private:
  void TieFrameToCentre();

  Star& star_;
  Instance* instance_ = nullptr;
  Pattern* pattern_ = nullptr;
  int occurrence_ = -1;
  RTNode* node_ = nullptr;
  std::list<Bond*> constraints_;  // in the order of making
  Lines frame_{};
  std::list<Lines> additionalLines_;
};

}  // namespace VOVERAD019
