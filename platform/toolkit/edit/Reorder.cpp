// Blends taken off and put back in another order.
#include "toolkit/change/Rebuild.h"
#include "toolkit/edit/Removal.h"
#include "toolkit/frame.h"
#include "toolkit/kym.h"

using namespace toolkit;

// Takes both lists off in one rebuild and puts the second back before the first. All faces must
// lie on one body. Empty lists change nothing, yet the tracking is still given.
int KYM_FACE_reorder_blends(int count1, const int* blends1, int count2, const int* blends2,
                            const KYM_FACE_reorder_blends_o_s*, KYM_ENTITY_track_r_s* tracking) {
  return ChangeCall(
      "KYM_FACE_reorder_blends",
      [&] {
        Tracker tracker;
        std::vector<int> faces;
        for (const auto& [body, own] : ByBody(count1, blends1)) faces.insert(faces.end(), own.begin(), own.end());
        for (const auto& [body, own] : ByBody(count2, blends2)) faces.insert(faces.end(), own.begin(), own.end());
        const auto bodies = ByBody(static_cast<int>(faces.size()), faces.data());
        kernel::Require(bodies.size() <= 1, KYM::Error::DifferentBodies);
        if (!bodies.empty()) {
          // Read before anything is removed, so both groups get recipes for the blends as they
          // stood.
          const Net net = ReadShape(faces);
          Rebuild rebuild(net);
          const int first = static_cast<int>(faces.size()) - std::max(count2, 0);
          std::vector<int> groups[2];
          for (int i = 0; i < static_cast<int>(faces.size()); ++i) {
            // The test gives 1 for the first list. With two faces from it and three from the
            // second, places 0 and 1 go to groups[1], the rest to groups[0].
            groups[i < first].push_back(i);
            rebuild.Remove(i);
          }
          for (const std::vector<int>& group : groups) {
            const std::vector<BlendRecipe> recipes = RecipesOf(net, group);
            // A face without a recipe could not be put back.
            kernel::Require(recipes.size() == group.size(), KYM::Error::BlendDoesNotFit);
            if (!recipes.empty()) rebuild.PutOnAfterwards(recipes);
          }
          std::vector<kernel::Event> events;
          kernel::Require(!rebuild.Run(events), KYM::Error::BlendDoesNotFit);
          tracker.Add(events);
        }
        tracker.Give(tracking);
      },
      count1, count2);
}
