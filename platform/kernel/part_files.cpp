#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "kernel/bx.h"
#include "kernel/convert.h"
#include "kernel/model/Call.h"
#include "kernel/operations/PartFile.h"
#include "os/ReplaceFile.h"

using namespace kernel;

namespace {

std::string Write(int count, const int* parts, const BX_PART_transmit_o_s* options) {
  const int format = Chosen(options).format;
  Require(format == BX::PartFormat::Text || format == BX::PartFormat::Binary);
  return WriteParts(Given(count, parts), format == BX::PartFormat::Text);
}

void Read(const std::string& bytes, int* count, int** parts) {
  HandOut(ReadParts(bytes, TheModel().CurrentPartition()), count, parts);
}

}  // namespace

int BX_PART_transmit(int count, const int* parts, const char* path, const BX_PART_transmit_o_s* options) {
  return Ask(__func__, [&] {
    Require(path && *path);
    const auto outcome = VOVERAD019::ReplaceFile(path, Write(count, parts, options));
    Require(outcome == VOVERAD019::FileOutcome::Written, BX::Error::BadFile);
  });
}

int BX_PART_receive(const char* path, const BX_PART_receive_o_s*, int* count, int** parts) {
  return Change(__func__, [&] {
    Require(path && *path);
    std::error_code error;  // a pipe may wait forever, and a device may never end
    Require(std::filesystem::is_regular_file(path, error), BX::Error::BadFile);
    std::ifstream file(path, std::ios::binary);
    std::ostringstream bytes;
    Require(bool(file) && bool(bytes << file.rdbuf()), BX::Error::BadFile);
    Read(bytes.str(), count, parts);
  });
}

int BX_PART_transmit_b(int count, const int* parts, const BX_PART_transmit_o_s* options, BX_MEMORY_block_s* first) {
  return Ask(__func__, [&] {
    Require(first);
    const std::string bytes = Write(count, parts, options);
    *first = {nullptr, bytes.size(), CopyOut(bytes)};
  });
}

int BX_PART_receive_b(BX_MEMORY_block_s first, const BX_PART_receive_o_s*, int* count, int** parts) {
  return Change(__func__, [&] {
    std::string bytes;
    for (const BX_MEMORY_block_s* block = &first; block; block = block->next) {
      Require(block->bytes || block->count == 0);
      bytes.append(block->bytes, block->count);
    }
    Read(bytes, count, parts);
  });
}
