#pragma once

#include <map>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "host/Array.h"
#include "host/StaticData.h"

// A host that has copies of bodies edited, which come in their place. One at a time.
class AlternateCopies {
 public:
  explicit AlternateCopies(const std::vector<int>& bodies) {
    for (const int body : bodies) copies_[body] = VOVERAD019::QORBody::FromTag(body).Copy(QOR::kNewestVersion).tag();
    QOR::StaticData::SetGetAlternateBodyCallback([](int body, int& copy) { copy = Of(body); });
    QOR::StaticData::SetGetAlternateEntitiesCallback(FindEntities);
  }
  ~AlternateCopies() {
    QOR::StaticData::Reset();
    copies_.clear();
  }
  AlternateCopies(const AlternateCopies&) = delete;
  AlternateCopies& operator=(const AlternateCopies&) = delete;

  static int Of(int body) {  // 0 for none
    const auto copy = copies_.find(body);
    return copy == copies_.end() ? 0 : copy->second;
  }

 private:
  static void FindEntities(const QOR::Array<int>& entities, int, QOR::Array<QOR::Array<int>>& found) {
    VOVERAD019::BXUtils kernel;
    for (const int entity : entities) {
      const int copy = Of(kernel.EntityGetOwningBody(entity));
      found.Add({});
      if (!copy) continue;
      const int kernelClass = kernel.EntityAskKernelClass(entity), identifier = kernel.EntityGetIdentifier(entity);
      found[found.GetSize() - 1].Add(
          Of(entity) ? copy : VOVERAD019::QORBody::FromTag(copy).FindEntityByIdent(kernelClass, identifier));
    }
  }

  static inline std::map<int, int> copies_;
};
