#include "kernel/bx.h"
#include "kernel/convert.h"
#include "kernel/model/Call.h"
#include "kernel/model/Contents.h"
#include "kernel/model/Tracks.h"

using namespace kernel;

int BX_GEOM_copy(int count, const int* geoms, const BX_GEOM_copy_o_s* options, int* copyCount, int** copies,
                 BX_ENTITY_track_r_s* track) {
  return Change(__func__, [&] {
    Model& model = TheModel();
    const int owner = Chosen(options).owner;
    const int partition = owner ? model.Get<Body>(owner).partition : model.CurrentPartition();
    std::vector<int> made;
    TrackWriter records;
    for (const int geom : Given(count, geoms)) {
      made.push_back(CreateGeometry(partition, model.Get<Geometry>(geom).value));
      if (owner) AddFreeGeometry(made.back(), owner);
      records.Add(BX::TrackType::Copied, {geom}, {made.back()});
    }
    OutList list(made, copyCount, copies);
    records.Give(track);
    list.Give();
  });
}

int BX_TOPOL_track_r_f(BX_TOPOL_track_r_s* track) {
  Release(track);
  return BX::Error::Ok;
}

int BX_TOPOL_local_r_f(BX_TOPOL_local_r_s* local) {
  Put(local, {});
  return BX::Error::Ok;
}
