#pragma once

#include <array>
#include <map>
#include <memory>
#include <set>
#include <vector>

#include "host/Names.h"
#include "solver/Star.h"
#include "solver/StarElement.h"
#include "solver/patterns/PatternActions.h"

namespace VOVERAD019 {

class Geometry;
class Pattern;
class PatternConstraint;
class PatternNode;
class PatternSpacing;
class Reference;

// One pattern in the solver: an element for each occurrence, placed by a transform from the centre. Where the spacing
// can change, the elements' frames are tied to each other by whole steps of it.
class EntityPatternStarBase : public Star {
 public:
  ~EntityPatternStarBase() override;

  virtual bool ComputeSolveStatus(QOR::SolveStatus& status) const;  // false when that cannot be told

  StarElement* GetStarCentre() const override { return GetStarElement(centre_); }
  StarElement* GetStarElement(int occurrence) const;  // or null
  int GetCentreOccurrenceNum() const { return centre_; }
  int CountStarElements() const { return static_cast<int>(elements_.size()); }
  // Of what moves as a whole, by its occurrence; where members change their spacing, by the occurrences that lead
  // there.
  using Frames = std::map<std::vector<int>, StarElement::Lines>;
  Frames GetFrames() const;
  // The geometry that those at the same member of other occurrences are tied to; null for none.
  Geometry* GetMasterGeometry(int member) const;
  std::set<int> GetMasterIndices() const;

  // Null for a pattern that does not repeat that way.
  PatternSpacing* GetOrMakeAxisSpacingDim() { return GetOrMakeSpacing(kAxis); }
  PatternSpacing* GetOrMakeXSpacingDim() { return GetOrMakeSpacing(kX); }
  PatternSpacing* GetOrMakeYSpacingDim() { return GetOrMakeSpacing(kY); }
  // What those measure.
  PatternNode* GetAxisNode() const { return nodes_[kAxis]; }
  PatternNode* GetXNode() const { return nodes_[kX]; }
  PatternNode* GetYNode() const { return nodes_[kY]; }
  // As solved. False without the node.
  bool GetAxisSpacing(double& spacing) const { return GetSpacing(kAxis, spacing); }
  bool GetXSpacing(double& spacing) const { return GetSpacing(kX, spacing); }
  bool GetYSpacing(double& spacing) const { return GetSpacing(kY, spacing); }

  // How many steps the occurrence is away from the first one after the edit, against the turn for a circular pattern.
  struct Steps {
    int x = 0;
    int y = 0;
    bool isRemoved = false;
  };
  Steps CalculatePatternMultipliersForOccurrence(int occurrence, const PatternActions& actions) const;

 protected:
  enum Direction { kX, kY, kAxis };

  EntityPatternStarBase(Solver& solver, Pattern& pattern);

  // Without a transform it is the centre. Occurrences that are there for their place alone hold nothing.
  StarElement& PlaceOccurrence(int occurrence, const Xform* place, bool isConstruction = false);
  std::unique_ptr<StarElement> MakeElement(int occurrence, const Xform* place, bool isConstruction);
  Set* MakeOccurrenceRigidSet(int occurrence);
  // Null without a reference that gives the direction. Its maker keeps it.
  PatternNode* MakeNode(Direction direction, double spacing);
  GeometryBase* AddReference(Reference& reference);
  void FixDefiningGeometry(const Pattern& pattern);  // its own, or that of a pattern that it holds
  // True, with the directions fixed, when no edit changes the spacing: the elements stand still then.
  bool FixSpacing();
  void Link(const StarElement& from, const StarElement& to, PatternNode* node, int steps);
  // Steps between two occurrences when the edit adds and removes others between them, by their places in the list.
  static int AdjustSteps(int steps, const PatternActionList& actions, int first, int last);
  // From the last occurrence of a closed circle on to the centre. While their number changes, the edit gives the
  // spacing that closes the circle, and the last one is not tied to the centre.
  int CalculatePatternMultipliersForClosingCircularPattern(int last) const;
  static int FindPlaceInActions(const PatternActionList& actions, int occurrence);

  Pattern& pattern_;
  std::map<int, std::unique_ptr<StarElement>> elements_;
  std::map<int, std::unique_ptr<StarElement>> staggered_;  // the places of every other column
  PatternSpacing* staggerSpacing_ = nullptr;               // where that column stands off by a distance of its own
  int centre_ = -1;
  Frames frames_;                     // below the members, where they change their spacing
  std::map<int, Geometry*> masters_;  // by member
  std::array<PatternNode*, 3> nodes_ = {};
  std::array<int, 3> stepsPerSpacing_ = {1, 1, 1};  // of each node

 private:
  PatternSpacing* GetOrMakeSpacing(Direction direction);
  bool GetSpacing(Direction direction, double& spacing) const;

  std::set<const Reference*> fixedDefining_;  // several patterns may share one
  std::array<PatternSpacing*, 3> spacings_ = {};
  std::vector<PatternConstraint*> constraints_;
};

}  // namespace VOVERAD019
