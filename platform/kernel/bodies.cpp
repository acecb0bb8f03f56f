/*
 * Makes bodies and changes them as a whole: from a point, from the sizes of a cylinder, from
 * copied faces, by sweeping a wire or thickening a sheet, by a new type or partition. The work
 * runs inside a callable given to Change with the function's name, and Require refuses bad input
 * there. The minimum body is assembled record by record in the model, the cylinder is described in
 * a Net and built by CommitNet, and the rest leave the construction to helpers. Outputs are filled
 * at the end, after the steps that can refuse.
 */
#include "kernel/bx.h"
#include "kernel/convert.h"
#include "kernel/model/Call.h"
#include "kernel/model/Contents.h"
#include "kernel/model/Lists.h"
#include "kernel/model/Tracks.h"
#include "kernel/net.h"
#include "kernel/operations/Sheet.h"
#include "kernel/topology/Shells.h"

using namespace kernel;

int BX_POINT_make_minimum_body(int point, int* body) {
  return Change(__func__, [&] {
    Model& model = TheModel();
    const Geometry& geometry = model.Get<Geometry>(point);
    Require(std::holds_alternative<Vec3>(geometry.value), BX::Error::WrongEntity);
    // A point that already belongs to a body cannot be shared, because PlaceGeometry below gives
    // it to the new one.
    Require(geometry.body == 0, BX::Error::InUse);
    const int partition = model.CurrentPartition();
    Require(geometry.partition == partition, BX::Error::CannotDo);
    Body record;
    record.type = BX::BodyType::Minimum;
    const int made = model.Create(partition, 0, record);

    Vertex corner;
    corner.point = point;
    const int vertex = model.Create(partition, made, corner);
    Append(model, kVertices, made, vertex);
    // The body's own counter supplies the identifier: if nextIdent is 5, the vertex gets 5 and the
    // body keeps 6 for the next.
    model.EditHead(vertex).ident = model.Edit<Body>(made).nextIdent++;
    PlaceGeometry(point, made);
    // First and last user are the same, as this vertex is the sole one.
    model.Edit<Geometry>(point).users = {vertex, vertex};
    RenewShells(made);
    Put(body, made);
  });
}

int BX_BODY_create_solid_cyl(double radius, double height, const BX_BASIS_s* basis, int* body) {
  return Change(__func__, [&] {
    const Frame frame = FromBX(basis ? *basis : BX_BASIS_s());
    // The comparisons turn away NaN as well; infinity passes them and needs isfinite.
    Require(radius > kLinear && height > kLinear && std::isfinite(radius) && std::isfinite(height));
    const Frame top = frame.MovedTo(frame.At(0, 0, height));
    Net net;
    net.type = BX::BodyType::Solid;
    // Edge 0 is the bottom circle, edge 1 the top one; the fins below refer to these indices.
    for (const Frame& rim : {frame, top}) net.edges.push_back({.curve = MakeCircle(rim, radius), .t1 = kTurn});
    const auto addFace = [&](SurfacePtr surface, bool forward, std::vector<Net::Fin> rims) {
      Net::Face& face = net.faces.emplace_back();
      face.surface = std::move(surface), face.forward = forward;
      for (const Net::Fin& rim : rims) face.loops.push_back({.fins = {rim}});
    };
    // The side runs edge 0 forward and edge 1 backward, the caps the other way round, so the two
    // fins of an edge oppose each other.
    addFace(MakeCylinder(frame, radius), true, {{0, true}, {1, false}});
    // The plane's normal follows the axis, into the material at the bottom, hence the reversed
    // face.
    addFace(MakePlane(frame), false, {{0, false}});
    addFace(MakePlane(top), true, {{1, true}});
    Require(bool(CommitNet(net)), BX::Error::CannotDo);
    Put(body, net.body);
  });
}

int BX_FACE_make_sheet_body(int count, const int* faces, int* body) {
  return Change(__func__, [&] { Put(body, CopyAsSheet(Given(count, faces)).body); });
}

int BX_FACE_make_sheet_bodies(int count, const int* faces, const BX_FACE_make_sheet_bodies_o_s* options, int* bodyCount,
                              int** bodies, BX_TOPOL_track_r_s* track) {
  return Change(__func__, [&] {
    std::vector<int> made;
    TrackWriter copies;
    for (const std::vector<int>& set : ConnectedSets(Given(count, faces))) {
      const SheetCopy copy = CopyAsSheet(set);
      made.push_back(copy.body);
      for (const auto* pairs : {&copy.faces, &copy.edges})
        for (const auto& [source, target] : *pairs) copies.Add(BX::TrackType::Copied, {source}, {target});
    }
    OutList list(made, bodyCount, bodies);
    // Null options count as tracking wanted, like the default of the record.
    if (!options || options->wantTracking) copies.Give(track);
    list.Give();
  });
}

int BX_BODY_sweep(int body, const BX_VECTOR_s* path, BX_LOGICAL_t, int* count, int** laterals, int** bases) {
  return Change(__func__, [&] {
    Require(path);
    std::vector<int> faces, edges;
    for (const auto& [edge, face] : SweepWire(body, FromBX(*path))) edges.push_back(edge), faces.push_back(face);
    OutList facesOut(faces, count, laterals);
    // Edges and faces were pushed in pairs, so the count given with the laterals serves here too.
    OutList edgesOut(edges, static_cast<int*>(nullptr), bases);
    facesOut.Give(), edgesOut.Give();
  });
}

int BX_BODY_thicken_3(int body, double front, double back, double tolerance, const BX_BODY_thicken_o_s*,
                      BX_TOPOL_track_r_s* track, BX_TOPOL_local_r_s* local) {
  return Change(__func__, [&] {
    Require(tolerance >= 0);
    ThickenSheet(body, front, back);
    Put(track, BX_TOPOL_track_r_s());
    Put(local, BX_TOPOL_local_r_s{BX::LocalStatus::Good, 0});
  });
}

int BX_BODY_set_type(int body, int type, const BX_BODY_set_type_o_s*) {
  return Change(__func__, [&] {
    Model& model = TheModel();
    const Body& record = model.Get<Body>(body);
    const bool isLabel = type == BX::BodyType::Minimum || type == BX::BodyType::Wire || type == BX::BodyType::General;
    Require(isLabel || type == BX::BodyType::Solid || type == BX::BodyType::Sheet);
    // Leaves before the content check, so asking for the present type succeeds without a
    // modification.
    if (record.type == type) return;
    // Without faces any of the labels will do; the others must be true.
    Require((isLabel && !record.faces.first) || TypeOfContent(body) == type, BX::Error::CannotDo);
    model.Modify<Body>(body).type = type;
  });
}

int BX_BODY_change_partition(int body, int partition) {
  return Change(__func__, [&] {
    Model& model = TheModel();
    model.Get<Body>(body);
    model.MoveBody(body, ContentOf(model, body), partition);
  });
}
