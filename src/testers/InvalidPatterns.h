#pragma once

#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "features/patterns/UserDefinedPattern.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

// Each makes patterns that name a reference which does not know them: the validity check must tell. Kind 0 is the only
// member, the others are an axis or directions; null for any other kind.

class CircularPatternTester {
 public:
  static CircularPattern* CreateInvalid(Interaction* interaction, int kind, Reference* reference) {
    if (kind != 0 && kind != 1) return nullptr;
    auto* const pattern = kind == 0 ? CircularPattern::CreateClosed(interaction, {reference}, 1, nullptr)
                                    : CircularPattern::CreateClosed(interaction, {nullptr}, 1, reference);
    reference->RemoveUsingObject(pattern);
    return pattern;
  }
  static void DestroyInvalid(CircularPattern* pattern) { pattern->Destroy(); }
};

class RectangularPatternTester {
 public:
  static RectangularPattern* CreateInvalid(Interaction* interaction, int kind, Reference* reference) {
    if (kind < 0 || kind > 2) return nullptr;
    const auto at = [&](int place) { return kind == place ? reference : nullptr; };
    auto* const pattern = RectangularPattern::Create(interaction, {at(0)}, 1, 1, 0, 0, at(1), at(2));
    reference->RemoveUsingObject(pattern);
    return pattern;
  }
  static void DestroyInvalid(RectangularPattern* pattern) { pattern->Destroy(); }
};

class UserDefinedPatternTester {
 public:
  static UserDefinedPattern* CreateInvalid(Interaction* interaction, Reference* reference) {
    auto* const pattern = UserDefinedPattern::Create(interaction, {reference});
    reference->RemoveUsingObject(pattern);
    return pattern;
  }
  static void DestroyInvalid(UserDefinedPattern* pattern) { pattern->Destroy(); }
};

}  // namespace VOVERAD019
