/*
 * Checks whether a group of relations between plane directions can be met by turning the planes at
 * all. Each case lists relations between three free bodies and the ground, from which a bare
 * component is built: it gets only forms, bodies and starting normals, and no places or distances.
 */
#include "constraints/directions.h"

#include <gtest/gtest.h>

#include "constraints/component.h"

namespace {

using namespace QS3X160000;

constexpr int kGround = End::kStill;

struct Tied {
  Form form;
  std::vector<std::pair<int, Vec>> ends;  // planes: the body, and where it looks at the start
};

// Of three planes that can turn.
bool Contradict(const std::vector<Tied>& ties) {
  Component component;
  component.bodies.resize(3);
  for (const Tied& tie : ties) {
    Condition& condition = component.conditions.emplace_back();
    condition.relation.form = tie.form;
    for (const auto& [body, normal] : tie.ends) {
      End& end = condition.ends.emplace_back();
      end.body = body;
      end.start.type = QS3X_QSN3_g_type::Plane;
      end.start.z = normal;
    }
  }
  return DoDirectionsContradict(component);
}

TEST(ConstraintDirections, ContradictOnlyWhereNoTurnServes) {
  const Vec x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
  // The starting normals of these ties already agree in part; what counts is whether some turn
  // could meet all ties of a case together.
  const Tied isLevel{Form::Distance, {{0, z}, {kGround, z}}}, isUpright{Form::Perpendicular, {{1, x}, {0, z}}};
  const Tied alike{Form::Parallel, {{0, z}, {1, x}}};
  // In a mirror facing y the image of a level floor is level, which an upright wall cannot be. In
  // the mirror facing x + z the image of z is -x, which is upright. In the last case plane 1 is
  // across z and y and so faces x, while plane 2 would have to face both x and y.
  const struct {
    const char* what;
    std::vector<Tied> ties;
    bool contradict;
  } cases[] = {
      {"a wall that is to lie level", {isUpright, alike, isLevel}, true},
      {"one that can turn", {isLevel, alike}, false},
      {"both, when the ground says nothing", {{Form::Parallel, {{0, z}, {2, z}}}, isUpright}, false},
      {"an image of the floor in a wall",
       {isUpright, isLevel, {Form::Symmetric, {{0, z}, {1, x}, {kGround, y}}}},
       true},
      {"the same in a mirror that leans",
       {isUpright, isLevel, {Form::Symmetric, {{0, z}, {1, x}, {kGround, Unit(x + z)}}}},
       false},
      {"what is across two others and is to lie in one of them",
       {isLevel,
        isUpright,
        {Form::Perpendicular, {{1, x}, {kGround, y}}},
        {Form::Parallel, {{1, x}, {2, y}}},
        {Form::Parallel, {{2, y}, {kGround, y}}}},
       true},
  };
  for (const auto& c : cases) EXPECT_EQ(c.contradict, Contradict(c.ties)) << c.what;
}

}  // namespace
