/*
 * Gathers track records and their tags in flat pools, then copies the pools out and points each
 * record at its own stretch of them.
 */
#include "kernel/model/Tracks.h"

#include "kernel/model/Model.h"

namespace kernel {

void TrackWriter::Add(int type, const std::vector<int>& inputs, const std::vector<int>& outputs, int inputClass) {
  BX_TOPOL_track_record_r_s record;
  record.type = type;
  record.inputCount = static_cast<int>(inputs.size());
  record.outputCount = static_cast<int>(outputs.size());
  records_.push_back(record);
  inputs_.insert(inputs_.end(), inputs.begin(), inputs.end());
  outputs_.insert(outputs_.end(), outputs.begin(), outputs.end());
  // One class for each input, so that one count moves through both pools.
  for (const int input : inputs) classes_.push_back(inputClass ? inputClass : ClassOf(TheModel().At(input)));
}

TrackWriter::Pools TrackWriter::Copy() const {
  Arrays arrays;
  const Pools pools = {static_cast<int>(records_.size()), arrays.Copy(records_), arrays.Copy(inputs_),
                       arrays.Copy(classes_), arrays.Copy(outputs_)};
  int *input = pools.inputs, *cls = pools.classes, *output = pools.outputs;
  // With input counts 2 and 3, the second record's inputs and classes start at offset 2. Empty
  // records get no pointer but leave the offsets right.
  for (int i = 0; i < pools.count; ++i) {
    BX_TOPOL_track_record_r_s& record = pools.records[i];
    if (record.inputCount) record.inputs = input, record.inputClasses = cls;
    if (record.outputCount) record.outputs = output;
    input += record.inputCount, cls += record.inputCount, output += record.outputCount;
  }
  arrays.Keep();
  return pools;
}

}  // namespace kernel
