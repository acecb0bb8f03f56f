/*
 * Writes bodies to a file or into memory and reads them back through the kernel. A file's format
 * follows from its extension, while a buffer is written as binary. Before a file is written,
 * construction bodies are contracted into their main bodies under partition marks, which take the
 * change back afterwards; a buffer takes the bodies as they stand. Reading a file can be tried
 * several times with a wait in between, reading a buffer happens once.
 */
#include <iostream>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelResults.h"
#include "adaptors/kernel/PartitionMarks.h"
#include "adaptors/kernel/QORBody.h"
#include "common/StringHelpers.h"
#include "os/System.h"

namespace VOVERAD019 {

namespace {

constexpr int kSecondsBetweenAttempts = 10;

struct Extension {
  const char* text;
  int format;
};

// The first that the file's extension begins with counts.
constexpr Extension kExtensions[] = {
    {".x_b", BX::PartFormat::Binary},     {".xmm_b", BX::PartFormat::Binary}, {".xmt_bin", BX::PartFormat::Binary},
    {".xmm_bin", BX::PartFormat::Binary}, {".xmt_txt", BX::PartFormat::Text}, {".xmm_txt", BX::PartFormat::Text},
    {".x_t", BX::PartFormat::Text},       {".xmm_t", BX::PartFormat::Text},
};

KernelTags TagsOf(const std::vector<QORBody>& bodies) {
  KernelTags tags;
  for (const QORBody& body : bodies) tags.push_back(body.tag());
  return tags;
}

}  // namespace

void QORBody::GetTransmitFormatFromExtension(const std::string& fileName, int& format) {
  // Only the text from the last dot on counts, so "part.v2.X_T" is judged by ".X_T" and gives the
  // text format. Without a dot or a known extension the format keeps the value the caller put in.
  const size_t dot = fileName.rfind('.');
  if (dot == std::string::npos) return;
  const std::string extension = fileName.substr(dot);
  for (const Extension& known : kExtensions) {
    if (!StringsEqualNoCaseN(extension.c_str(), known.text, std::char_traits<char>::length(known.text))) continue;
    format = known.format;
    return;
  }
}

bool QORBody::TransmitBodiesToFile(QOR::Version version, const std::vector<QORBody>& bodies, const std::string& path) {
  // A body goes into the file together with its construction bodies, and is itself again afterwards.
  BXUtils bx;
  // Keep is not called on these marks, so the contraction lasts only until they go out of scope,
  // which is after the transmission below.
  PartitionMarks marks(bx);
  for (const QORBody& body : bodies) {
    // The mark has to come before the contraction, or there would be no state to go back to.
    if (!marks.Mark(body.GetPartition())) return false;
    body.ContractConstruction(version);
  }
  BX_PART_transmit_o_s options;
  GetTransmitFormatFromExtension(path, options.format);
  // The temporary list of tags lives until the end of this statement, so its data stays valid
  // throughout the call.
  return BX_PART_transmit(Count(bodies), TagsOf(bodies).data(), path.c_str(), &options) == BX::Error::Ok;
}

void QORBody::TransmitToFile(QOR::Version version, const std::string& path) const {
  TransmitBodiesToFile(version, {*this}, path);
}

bool QORBody::TransmitBodiesToBuffer(const std::vector<QORBody>& bodies, std::string& bytes) {
  bytes.clear();
  BX_PART_transmit_o_s options;
  options.format = BX::PartFormat::Binary;
  ReleaseStructureTemplate<BX_MEMORY_block_s> first(BX_MEMORY_block_f);
  if (BX_PART_transmit_b(Count(bodies), TagsOf(bodies).data(), &options, &first.held) != BX::Error::Ok) return false;
  // The kernel hands the data over as a chain of blocks whose first link is held here by value.
  // Their order is the order of the bytes.
  for (const BX_MEMORY_block_s* block = &first.held; block; block = block->next) {
    bytes.append(block->bytes, block->count);
  }
  return true;
}

bool QORBody::TransmitToBuffer(std::string& bytes) const { return TransmitBodiesToBuffer({*this}, bytes); }

KernelTags QORBody::ReceiveFromFile(const std::string& path, int attempts, const int* format) {
  BX_PART_receive_o_s options;
  if (format) {
    options.format = *format;
  } else {
    GetTransmitFormatFromExtension(path, options.format);
  }
  // With 3 attempts there are at most two waits of 10 seconds, as none follows the last. With 0
  // attempts the file is not read at all.
  for (int attempt = 1; attempt <= attempts; ++attempt) {
    KernelArray<int> received;
    const int error = BX_PART_receive(path.c_str(), &options, &received.count, &received.array);
    // The number of parts decides, not the error. A success without parts leads straight to the
    // next attempt, without message or wait.
    if (received.count > 0) return received.ToVector();
    if (error == BX::Error::Ok || attempt == attempts) continue;
    std::cerr << "\n**** File not found: " << path << ": Tried " << attempt << " times \n";
    SleepSeconds(kSecondsBetweenAttempts);
  }
  return {};
}

KernelTags QORBody::ReceiveFromBuffer(const std::string& bytes) {
  // A single block that borrows the string's memory: the null ends the chain, and the cast is
  // there because the block's pointer is not const.
  const BX_MEMORY_block_s block = {nullptr, bytes.size(), const_cast<char*>(bytes.data())};
  KernelArray<int> received;
  BX_PART_receive_b(block, nullptr, &received.count, &received.array);
  return received.ToVector();
}

}  // namespace VOVERAD019
