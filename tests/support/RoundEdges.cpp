/*
 * Rounds edges of a body in one go: it reads the body's faces into a net, gives the edges found at
 * the places a radius, and commits the result only once the rounding has run.
 */
#include "support/RoundEdges.h"

#include "kernel/bx.h"
#include "toolkit/change/Rounding.h"

bool RoundEdges(int body, const std::vector<Vec3>& places, double radius) {
  int count = 0, *faces = nullptr;
  if (BX_BODY_ask_faces(body, &count, &faces) != 0) return false;
  const kernel::Net net = kernel::ReadNet(std::span(faces, count));
  BX_MEMORY_free(faces);
  toolkit::Rounding rounding(net);
  for (const Vec3& p : places)
    for (std::size_t i = 0; i < net.edges.size(); ++i)
      if (net.edges[i].tag == EdgeAt(body, p)) rounding.Add(static_cast<int>(i), radius);
  kernel::Net round;
  return rounding.Run(round) && kernel::CommitNet(round);
}
