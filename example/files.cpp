// Saves a drilled block with a dimension, reads it as another interaction and changes the dimension there. Then the
// body alone goes through a part file.

#include <cstdio>
#include <filesystem>
#include <string>

#include "Bodies.h"
#include "host/Host.h"
#include "host/slots/Body.h"
#include "host/slots/Interaction.h"
#include "host/slots/Object.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"

using namespace QOR;

int main() {
  const std::filesystem::path folder = std::filesystem::temp_directory_path();
  const std::string document = (folder / "block.xml").string(), bodies = (folder / "block.x_t").string();

  Host host;
  InteractionHandle part = host.CreateInteraction();
  const int drilled = MakeBlock();
  Drill(part, drilled, 50, 30, 5);
  const int wall = part.Call(slot::CreateReference, FaceAt(drilled, {55, 30, 10}), 0);
  const int size = part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{wall});
  const int idOfSize = part.Call(slot::ObjectGetId, size);  // which stays
  part.Call(slot::DebugSaveToFile, document.c_str());
  std::printf("saved with radius %g: volume %.1f\n", part.Call(slot::RelationGetValue, size), Volume(drilled));

  InteractionHandle read = host.Adopt(part.Call(slot::DebugCreateFromFile, kNewestVersion, document.c_str()));
  const int sizeRead = read.Call(slot::ObjectFindFromId, idOfSize);
  const int wallRead = read.Call(slot::ReferenceGetEntity, read.Call(slot::RelationGetReference, sizeRead, 0));
  int body = read.Call(slot::GetBodyOfEntity, wallRead);
  read.Call(slot::RelationSetValue, sizeRead, 8.0);
  read.Call(slot::Update);
  std::printf("read, with radius %g:  volume %.1f\n", read.Call(slot::RelationGetValue, sizeRead), Volume(body));

  Expect(BX_PART_transmit(1, &body, bodies.c_str(), nullptr));
  int count = 0, *received = nullptr;
  Expect(BX_PART_receive(bodies.c_str(), nullptr, &count, &received));
  std::printf("the body alone:       volume %.1f\n", Volume(received[0]));
  BX_MEMORY_free(received);
  for (const std::string& file : {document, bodies}) std::filesystem::remove(file);
}
