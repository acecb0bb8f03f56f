// KYM_FACE_change: the order of its steps.
#include <map>

#include "toolkit/change/Rebuild.h"
#include "toolkit/change/Targets.h"
#include "toolkit/frame.h"
#include "toolkit/kym.h"
#include "toolkit/tracking.h"

namespace toolkit {
namespace {

using namespace kernel;

// What is asked of each face.
using Wishes = std::map<int, const KYM_FACE_change_s*>;

void ChangeBody(std::span<const int> faces, const Wishes& wishes, const std::map<int, Target>& targets,
                Tracker& tracker) {
  Rebuild rebuild(ReadNet(faces));
  for (std::size_t i = 0; i < faces.size(); ++i) {
    const int face = static_cast<int>(i);
    const KYM_FACE_change_s& wish = *wishes.at(faces[i]);
    if (wish.token == KYM::Change::Blend) {
      rebuild.SetBlend(face, Chosen(static_cast<const KYM_FACE_change_blend_o_s*>(wish.options)));
      continue;
    }
    const auto& [surface, forward, motion] = targets.at(faces[i]);
    Require(surface != nullptr, KYM::Error::Clash);
    rebuild.SetSurface(face, surface, forward);
    if (motion) rebuild.SetMotion(face, *motion);
  }
  std::vector<Event> events;
  const int code = rebuild.Run(events);
  Require(code == KYM::Error::Ok, code);
  tracker.Add(events);
}

}  // namespace
}  // namespace toolkit

using namespace toolkit;

int KYM_FACE_change(int count, const int* faces, const int* changeOf, int changeCount, const KYM_FACE_change_s* changes,
                    double tolerance, const KYM_FACE_change_o_s*, KYM_ENTITY_track_r_s* tracking) {
  return ChangeCall(
      "KYM_FACE_change",
      [&] {
        Tracker tracker;
        Require(count == 0 || (count > 0 && faces && changeOf && changes), KYM::Error::WrongEntity);
        std::map<int, std::vector<int>> bodies;
        Wishes wishes;
        for (int i = 0; i < count; ++i) {
          Require(changeOf[i] >= 0 && changeOf[i] < changeCount, KYM::Error::WrongEntity);
          Require(wishes.emplace(faces[i], &changes[changeOf[i]]).second, KYM::Error::GivenTwice);
          bodies[kernel::TheModel().Get<kernel::Face>(faces[i]).body].push_back(faces[i]);
        }
        const auto targets = MakeTargets(std::span(faces, count), std::span(changeOf, count),
                                         std::span(changes, std::max(changeCount, 0)));
        for (const auto& [body, own] : bodies) ChangeBody(own, wishes, targets, tracker);
        tracker.Give(tracking);
      },
      count, tolerance);
}
