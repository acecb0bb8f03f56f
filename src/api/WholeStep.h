#pragma once

#include "host/Result.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

// Does a step that may fail halfway, and answers its code. A failed one leaves the interaction as it was.
template <class Step>
QOR::ResultType DoWhole(InteractionBase& interaction, const Step& step) {
  const int mark = interaction.CreateMark();
  const QOR::ResultType result = step();
  if (result) interaction.RollToMark(mark);
  interaction.DeleteMark(mark);
  return result;
}

}  // namespace VOVERAD019
