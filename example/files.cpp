// Saves a drilled block with a dimension, and a lid beside it, reads them as another interaction and changes the
// dimension there. Then the body alone goes through a part file.

#include <cstdio>
#include <filesystem>
#include <string>

#include "Bodies.h"
#include "host/Host.h"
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
  const int drilled = MakeBlock(), lid = MakeBlock(100, 5);
  Drill(part, drilled, 50, 30, 5);
  const int wall = part.Call(slot::CreateReference, FaceAt(drilled, {55, 30, 10}), 0);
  const int size = part.Call(slot::CreateRelation, RelationTypeRadius, Array<int>{wall});
  // Identifiers stay. References to the bodies themselves bring along also what no other call has named, as the lid.
  const auto identify = [&part](int object) { return part.Call(slot::ObjectGetId, object); };
  const int idOfSize = identify(size), idOfBlock = identify(part.Call(slot::CreateReference, drilled, 0)),
            idOfLid = identify(part.Call(slot::CreateReference, lid, 0));
  part.Call(slot::DebugSaveToFile, document.c_str());
  std::printf("saved with radius %g: volume %.1f\n", part.Call(slot::RelationGetValue, size), Volume(drilled));

  InteractionHandle read = host.Adopt(part.Call(slot::DebugCreateFromFile, kNewestVersion, document.c_str()));
  const auto find = [&read](int id) { return read.Call(slot::ObjectFindFromId, id); };
  int body = read.Call(slot::ReferenceGetEntity, find(idOfBlock));
  read.Call(slot::RelationSetValue, find(idOfSize), 8.0);
  read.Call(slot::Update);
  std::printf("read, with radius %g:  volume %.1f\n", read.Call(slot::RelationGetValue, find(idOfSize)), Volume(body));
  std::printf("the lid beside it:    volume %.1f\n", Volume(read.Call(slot::ReferenceGetEntity, find(idOfLid))));

  Expect(BX_PART_transmit(1, &body, bodies.c_str(), nullptr));
  int count = 0, *received = nullptr;
  Expect(BX_PART_receive(bodies.c_str(), nullptr, &count, &received));
  std::printf("the body alone:       volume %.1f\n", Volume(received[0]));
  BX_MEMORY_free(received);
  for (const std::string& file : {document, bodies}) std::filesystem::remove(file);
}
