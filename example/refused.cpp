// Asks for edits that cannot be, and tells the user why: a hole is dragged over the rim of its plate, a hole that is
// fixed is dragged, and a drag is stopped on the way.

#include <cstdio>
#include <string>

#include "Bodies.h"
#include "host/ApiDebugInformation.h"
#include "host/Array.h"
#include "host/EnumNames.h"
#include "host/Host.h"
#include "host/StaticData.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Debug.h"
#include "host/slots/Operation.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"

using namespace QOR;

namespace {

// In words, as the text has them: <Refusal by="..." reason="..." entities="..."/>
std::string GetReason(InteractionHandle& part) {
  ApiDebugInformation information;
  part.Call(slot::DebugFillApiDebugInformation, information);
  const std::string& text = information.GetDiagnosticsXML();
  const std::string name = "reason=\"";
  const std::size_t refusal = text.find("<Refusal ");
  if (refusal == std::string::npos) return "nothing is refused";
  const std::size_t start = text.find(name, refusal) + name.size();
  return text.substr(start, text.find('"', start) - start);
}

void Drag(InteractionHandle& part, const char* what, double y) {
  const double start[] = {0, 0, 0}, along[] = {0, 1, 0}, end[] = {0, y, 0};
  part.Call(slot::OperationSetDragLinear, start, along, start);
  part.Call(slot::OperationConfigure);
  if (part.Result() == ResultTypeSuccess) {
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragLinear, end);
    const UpdateStatus status = part.Call(slot::OperationUpdate);
    std::printf("%s: %s, %s\n", what, EnumToName(status), GetReason(part).c_str());
    part.Call(slot::OperationAbort);
  } else {
    const ResultType result = part.Result();  // before the next call
    std::printf("%s: %s in the configure, %s\n", what, EnumToName(result), GetReason(part).c_str());
  }
  part.Call(slot::OperationClear);
}

}  // namespace

int main() {
  Host host;
  InteractionHandle part = host.CreateInteraction();
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const int plate = MakeBlock();
  Drill(part, plate, 50, 30, 5);
  const int hole = part.Call(slot::CreateReference, FaceAt(plate, {55, 30, 10}), 0);
  part.Call(slot::AddSelectedReference, hole);
  Drag(part, "20 further", 20);
  Drag(part, "30 further, over the rim", 30);

  StaticData::RequestAbort();  // as another thread does when the user presses a key
  Drag(part, "stopped", 20);
  StaticData::ClearAbort();

  part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{hole});
  Drag(part, "fixed", 20);
}
