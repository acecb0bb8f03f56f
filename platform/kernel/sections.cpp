/*
 * Cuts bodies or single faces with surfaces and hands out the section as one body, together with
 * tracking records. Both entry points run inside Change, turn the tags of the surfaces into
 * surfaces, leave the cutting to MakeSection and share HandOutSection for the answer. The arrays
 * in a result stay with the caller until the matching release function frees them through
 * ReleaseSection.
 */
#include "kernel/bx.h"
#include "kernel/geometries.h"
#include "kernel/model/Lists.h"
#include "kernel/operations/Section.h"

using namespace kernel;

namespace {

std::vector<SurfacePtr> SurfacesAt(std::span<const int> tags) {
  std::vector<SurfacePtr> surfaces;
  for (const int tag : tags) surfaces.push_back(SurfaceAt(tag));
  return surfaces;
}

// Both kinds of results are alike. The tools stand behind all other inputs, so that those pair up with the outputs.
template <class Result>
void HandOutSection(const SectionBody& section, std::span<const int> tools, BX_TOPOL_track_r_s* track, Result* result) {
  // A section has at most one body and one status, so each of these two lists holds none or one,
  // and so do the counts below.
  std::vector<int> bodies, statuses, sources, products;
  if (section.body) bodies.push_back(section.body);
  if (section.isRefused) statuses.push_back(BX::SectionStatus::Refused);
  for (const auto& [source, product] : section.map) sources.push_back(source), products.push_back(product);
  TrackWriter records;
  // Without any product there is no record at all, even when tools were given.
  if (!sources.empty()) {
    // Sources 11 and 12 with tool 40 become 11, 12, 40 against two products: the first two pair up
    // by place and 40 has no partner.
    sources.insert(sources.end(), tools.begin(), tools.end());
    records.Add(BX::TrackType::Copied, sources, products);
  }
  Arrays arrays;
  Result answer;
  answer.bodyCount = static_cast<int>(bodies.size());
  answer.statusCount = static_cast<int>(statuses.size());
  // Arrays are copied only where a result can carry them to the caller, who has to free them.
  if (result) answer.bodies = arrays.Copy(bodies), answer.statuses = arrays.Copy(statuses);
  records.Give(track);
  arrays.Keep();
  Put(result, answer);
}

template <class Result>
int ReleaseSection(Result* result) {
  if (!result) return BX::Error::Ok;
  Free(result->bodies);
  Free(result->statuses);
  *result = {};
  return BX::Error::Ok;
}

}  // namespace

// The faces and wires of all bodies go into a single call of MakeSection, so several bodies still
// give one section body.
int BX_BODY_make_section_with_surfs(int bodyCount, const int* bodies, int surfCount, const int* surfs,
                                    const BX_BODY_make_section_o_s* options, BX_TOPOL_track_r_s* track,
                                    BX_BODY_make_section_r_s* result) {
  return Change(__func__, [&] {
    Model& model = TheModel();
    const BX_BODY_make_section_o_s o = Chosen(options);
    const auto tools = Given(surfCount, surfs);
    std::vector<int> faces, wires;
    for (const int body : Given(bodyCount, bodies)) {
      const Body& record = model.Get<Body>(body);
      for (const int face : Items(model, kFaces, record)) faces.push_back(face);
      // An edge without a fin bounds no face and is cut on its own; the others are left to their
      // faces.
      for (const int edge : Items(model, kEdges, record))
        if (!model.Get<Edge>(edge).firstFin) wires.push_back(edge);
    }
    const SectionBody section = MakeSection(faces, wires, SurfacesAt(tools));
    // A label on what may be several pieces; a body of vertices keeps its own.
    if (section.body && model.Get<Body>(section.body).edges.first) model.Edit<Body>(section.body).type = o.bodyType;
    HandOutSection(section, tools, o.wantTracking ? track : nullptr, result);
  });
}

int BX_BODY_make_section_r_f(BX_BODY_make_section_r_s* result) { return ReleaseSection(result); }

int BX_FACE_make_sect_with_sfs(int faceCount, const int* faces, int surfCount, const int* surfs,
                               const BX_FACE_make_sect_with_sfs_o_s* options, BX_TOPOL_track_r_s* track,
                               BX_FACE_make_sect_with_sfs_r_s* result) {
  return Change(__func__, [&] {
    Model& model = TheModel();
    const auto tools = Given(surfCount, surfs);
    // Looks up each tag as a face before any cutting starts; the records themselves are not
    // needed.
    for (const int face : Given(faceCount, faces)) model.Get<Face>(face);
    const SectionBody section = MakeSection(Given(faceCount, faces), {}, SurfacesAt(tools));
    // The options have no say in the type here, unlike for whole bodies.
    if (section.body) model.Edit<Body>(section.body).type = BX::BodyType::Wire;
    HandOutSection(section, tools, Chosen(options).wantTracking ? track : nullptr, result);
  });
}

int BX_FACE_make_sect_with_sfs_r_f(BX_FACE_make_sect_with_sfs_r_s* result) { return ReleaseSection(result); }
