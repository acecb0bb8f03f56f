#pragma once

#include <vector>

#include "adaptors/kernel/QORBody.h"

namespace QOR {

// How a snapshot names one body, since kernel tags don't survive a file. One part may hold several bodies, told apart
// by their index.
struct BodyIdTableEntry {
  VOVERAD019::QORBody body;  // for a part of free geometry, that geometry
  bool isVirtualGeomPart = false;
  int bodyId = 0;
  int bodyIndex = 0;
};
using BodyIdTable = std::vector<BodyIdTableEntry>;

// Pairs bodies with the ids that stand for them in a snapshot. In every search the first row wins.
class XMLIOBase {
 public:
  explicit XMLIOBase(const char* name);
  virtual ~XMLIOBase();
  // The table in use; null when there is none.
  virtual BodyIdTable* GetBodyIdTable();

  void GetBodyFromBodyId(VOVERAD019::QORBody& body, int bodyId, int bodyIndex, bool* isVirtualGeomPart = nullptr);
  // False, and zeros, when the body has no row.
  bool GetBodyIdFromBody(const VOVERAD019::QORBody& body, int& bodyId, int& bodyIndex);
  int GetNextBodyId();  // one that this process has not used yet
  // False when the ids belong to another body.
  bool AddBodyId(Version version, const VOVERAD019::QORBody& body, int bodyId, int bodyIndex, bool isVirtualGeomPart);

  // Construction bodies travel inside their main body. A construction reference of the toolkit carries the id of each
  // through the file. Nothing happens to a body that is a construction body itself.
  bool AddConstructionBodyIds(Version version, const VOVERAD019::QORBody& body);
  // Before writing: ties each to the main body; then drops the references that tie nothing.
  void MakeConstructionCrefs(Version version, const VOVERAD019::QORBody& body);
  void DeleteConstructionCrefs(Version version, const VOVERAD019::QORBody& body);
  // After reading: unties them.
  void RestoreConstructionCrefs(Version version, const VOVERAD019::QORBody& body);
};

}  // namespace QOR
