/*
 * Asks bodies about their faces, loops, fins, edges and vertices through the BX calls and holds
 * the answers against one another, so that a link must read the same from both ends. A second
 * group of calls gets tags of the wrong kind, which must be refused. The last two tests go past
 * the calls: they write to the model inside a Change, by spoiling one record or by committing a
 * moved net, and then count what BX_BODY_check reports.
 */
#include <functional>

#include "kernel/model/Call.h"
#include "kernel/operations/Pieces.h"
#include "kernel/operations/TransformBody.h"
#include "support/KernelTest.h"

using namespace kernel;

namespace {

class Topology : public KernelTest {
 protected:
  // Copies the answer and frees the array, which belongs to the caller. The start values of 0 and
  // null make an empty list of an ask that writes nothing.
  std::vector<int> List(int (*ask)(int, int*, int**), int entity) {
    int count = 0, *items = nullptr;
    EXPECT_EQ(0, ask(entity, &count, &items));
    const std::vector<int> list(items, items + count);
    BX_MEMORY_free(items);
    return list;
  }
  int One(int (*ask)(int, int*), int entity) {
    int answer = 0;
    EXPECT_EQ(0, ask(entity, &answer));
    return answer;
  }
  static bool Has(const std::vector<int>& list, int item) {
    return std::find(list.begin(), list.end(), item) != list.end();
  }
};

// Whatever way one goes through a body, the answers fit together.
TEST_F(Topology, HangsTogether) {
  for (const int body :
       {MakePlate({.holes = {{30, 30, 5}}, .pockets = {{70, 30, 20, 20, 5}}}), MakeFilletBlock(4), MakeSheet(5, 5)}) {
    const std::vector<int> faces = List(BX_BODY_ask_faces, body);
    EXPECT_EQ(faces[0], One(BX_BODY_ask_first_face, body));
    for (const int face : faces) {
      EXPECT_EQ(body, One(BX_FACE_ask_body, face));
      // Gathered loop by loop and later compared with the face's own answers as lists, so order
      // and repeats have to agree too.
      std::vector<int> edges, vertices;
      for (const int loop : List(BX_FACE_ask_loops, face)) {
        const std::vector<int> fins = List(BX_LOOP_ask_fins, loop), loopEdges = List(BX_LOOP_ask_edges, loop);
        const std::vector<int> corners = List(BX_LOOP_ask_vertices, loop);
        // The lists of a loop run in step: entry i is a fin, its edge and the vertex it starts
        // from. The last fin is followed by the first, so a single fin is its own next and
        // previous.
        for (std::size_t i = 0; i < fins.size(); ++i) {
          EXPECT_EQ(loop, One(BX_FIN_ask_loop, fins[i]));
          EXPECT_EQ(face, One(BX_FIN_ask_face, fins[i]));
          EXPECT_EQ(loopEdges[i], One(BX_FIN_ask_edge, fins[i]));
          EXPECT_EQ(fins[(i + 1) % fins.size()], One(BX_FIN_ask_next_in_loop, fins[i]));
          EXPECT_EQ(fins[i], One(BX_FIN_ask_previous_in_loop, One(BX_FIN_ask_next_in_loop, fins[i])));
          // A loop made of a ring edge has no vertices, and nothing is left to compare.
          if (corners.empty()) continue;
          int ends[2];
          BX_LOGICAL_t isPositive = 0;
          BX_VECTOR_s places[2];
          EXPECT_EQ(0, BX_EDGE_ask_vertices(loopEdges[i], ends));
          EXPECT_EQ(0, BX_FIN_is_positive(fins[i], &isPositive));
          // A positive fin runs with its edge and starts at ends[0]; any other runs against it and
          // starts at ends[1].
          EXPECT_EQ(corners[i], ends[!isPositive]);
          EXPECT_EQ(0, BX_FIN_ask_geometry(fins[i], 0, nullptr, nullptr, places, nullptr, nullptr));
          EXPECT_EQ(corners[i], VertexAt(body, {places[0].coord[0], places[0].coord[1], places[0].coord[2]}));
        }
        edges.insert(edges.end(), loopEdges.begin(), loopEdges.end());
        vertices.insert(vertices.end(), corners.begin(), corners.end());
      }
      EXPECT_EQ(edges, List(BX_FACE_ask_edges, face));
      EXPECT_EQ(vertices, List(BX_FACE_ask_vertices, face));
      int count = 0, *adjacent = nullptr;
      EXPECT_EQ(0, BX_FACE_ask_faces_adjacent(1, &face, nullptr, &count, &adjacent));
      for (int i = 0; i < count; ++i) {
        int common = 0, *shared = nullptr, back = 0;
        EXPECT_EQ(0, BX_FACE_find_edges_common(face, adjacent[i], &common, &shared));
        // The count must be the same with the faces exchanged; the list itself may be left out.
        EXPECT_EQ(0, BX_FACE_find_edges_common(adjacent[i], face, &back, nullptr));
        EXPECT_EQ(common, back);
        for (int k = 0; k < common; ++k) EXPECT_TRUE(Has(edges, shared[k]));
        BX_MEMORY_free(shared);
      }
      BX_MEMORY_free(adjacent);
    }
    for (const int edge : List(BX_BODY_ask_edges, body)) {
      const std::vector<int> beside = List(BX_EDGE_ask_faces, edge);
      BX_EDGE_type_s type;
      EXPECT_EQ(0, BX_EDGE_ask_type(edge, &type));
      EXPECT_EQ(beside.size() == 2 ? BX::EdgeSides::Normal : BX::EdgeSides::Laminar, type.sides);
      for (const int face : beside) EXPECT_TRUE(Has(List(BX_FACE_ask_edges, face), edge));
    }
    for (const int vertex : List(BX_BODY_ask_vertices, body)) {
      int count = 0, *edges = nullptr;
      BX_LOGICAL_t* starts = nullptr;
      EXPECT_EQ(0, BX_VERTEX_ask_oriented_edges(vertex, &count, &edges, &starts));
      for (int i = 0; i < count; ++i) {
        int ends[2];
        EXPECT_EQ(0, BX_EDGE_ask_vertices(edges[i], ends));
        EXPECT_EQ(vertex, ends[!starts[i]]);
      }
      // Round a vertex of a solid there are as many edges as faces. At a corner of the sheet,
      // which is the body with one face, two edges enclose one face, hence 2 = 1 + 1.
      EXPECT_EQ(std::size_t(count), List(BX_VERTEX_ask_faces, vertex).size() + (faces.size() == 1));
      BX_MEMORY_free(edges);
      BX_MEMORY_free(starts);
    }
  }
}

TEST_F(Topology, RefusesWhatIsOfAnotherKind) {
  const int body = MakeBlock(), face = TopFace(body), edge = List(BX_BODY_ask_edges, body)[0];
  const int loop = List(BX_FACE_ask_loops, face)[0], fin = List(BX_LOOP_ask_fins, loop)[0];
  int dead = MakeSheet(1, 1);
  ASSERT_EQ(0, BX_ENTITY_delete(1, &dead));
  // Each ask passes null for its answers. With the right entity it must still return 0, so a
  // refusal can come from the tag alone.
  const struct {
    int right;
    std::function<int(int)> ask;
  } cases[] = {
      {body, [](int t) { return BX_BODY_ask_type(t, nullptr); }},
      {body, [](int t) { return BX_BODY_ask_shells(t, nullptr, nullptr); }},
      {body, [](int t) { return BX_BODY_check(t, nullptr, nullptr, nullptr); }},
      {face, [](int t) { return BX_FACE_ask_surf(t, nullptr); }},
      {face, [](int t) { return BX_FACE_ask_edges(t, nullptr, nullptr); }},
      {face, [](int t) { return BX_FACE_ask_faces_adjacent(1, &t, nullptr, nullptr, nullptr); }},
      {face, [](int t) { return BX_FACE_find_interior_vec(t, nullptr, nullptr); }},
      {face, [](int t) { return BX_FACE_find_uvbox(t, nullptr); }},
      {loop, [](int t) { return BX_LOOP_ask_type(t, nullptr); }},
      {fin, [](int t) { return BX_FIN_ask_edge(t, nullptr); }},
      {edge, [](int t) { return BX_EDGE_ask_vertices(t, nullptr); }},
      {edge, [](int t) { return BX_EDGE_ask_geometry(t, 1, nullptr, nullptr, nullptr, nullptr, nullptr); }},
      {edge, [](int t) { return BX_EDGE_is_planar(t, 0, nullptr, nullptr); }},
      {edge, [](int t) { return BX_EDGE_check(t, nullptr, nullptr, nullptr); }},
      {List(BX_BODY_ask_vertices, body)[0], [](int t) { return BX_VERTEX_ask_faces(t, nullptr, nullptr); }},
  };
  for (std::size_t i = 0; i < std::size(cases); ++i) {
    EXPECT_EQ(0, cases[i].ask(cases[i].right)) << i;
    // Besides no tag, a negative, a deleted and a huge one, a live tag of another kind is tried:
    // the edge where a face is right, the face elsewhere.
    for (const int wrong : {0, -5, dead, cases[i].right == face ? edge : face, 1 << 30})
      EXPECT_EQ(BX::Error::WrongEntity, cases[i].ask(wrong)) << i;
  }
}

// Each by one spoiled record.
TEST_F(Topology, FaultsAreToldOnce) {
  // The bodies stay spoiled on purpose, so the fixture's switch for checking them is off.
  checksBodies = false;
  const auto spoil = [](auto&& write) { return Change("Spoil", write); };
  Model& model = TheModel();
  const struct {
    const char* what;
    int state;
    std::function<void(int body, int edge)> write;
  } cases[] = {
      {"curve taken off", BX::Fault::NoCurve, [&](int, int edge) { model.Edit<kernel::Edge>(edge).curve = 0; }},
      {"interval turned", BX::Fault::WrongOrder,
       [&](int, int edge) { std::swap(model.Edit<kernel::Edge>(edge).t0, model.Edit<kernel::Edge>(edge).t1); }},
      {"vertex moved", BX::Fault::VertexOffCurve,
       [&](int, int edge) {
         const int vertex = model.Get<kernel::Edge>(edge).ends[0].vertex;
         // The point moves while the curves stay. Three edges of the block end at this vertex, yet
         // one fault is expected.
         std::get<Vec3>(model.Edit<Geometry>(model.Get<Vertex>(vertex).point).value) += Vec3{0.1, 0.2, 0.3};
       }},
      {"face turned", BX::Fault::InsideOut,
       [&](int body, int) { model.Edit<kernel::Face>(TopFace(body)).forward ^= true; }},
      {"face moved off its edges", BX::Fault::EdgeOffSurface,
       [&](int body, int) {
         Geometry& geometry = model.Edit<Geometry>(model.Get<kernel::Face>(TopFace(body)).surface);
         // The top plane rises by 1 and its four edges stay behind; again this must be told as one
         // fault.
         geometry.value = MakeOffset(std::get<SurfacePtr>(geometry.value), 1);
       }},
  };
  for (const auto& c : cases) {
    const int body = MakeBlock(), edge = List(BX_BODY_ask_edges, body)[0];
    ASSERT_EQ(0, spoil([&] { c.write(body, edge); }));
    int count = 0;
    BX_FAULT_s* faults = nullptr;
    EXPECT_EQ(0, BX_BODY_check(body, nullptr, &count, &faults));
    ASSERT_EQ(1, count) << c.what;
    EXPECT_EQ(c.state, faults[0].state) << c.what;
    BX_MEMORY_free(faults);
  }
}

// Where one piece has come into another no edge needs to run through a face.
TEST_F(Topology, PiecesLieBesideEachOther) {
  checksBodies = false;
  const struct {
    const char* what;
    Vec3 size, by;
    int faults;
  } cases[] = {{"in one place", {100, 60, 20}, {}, 1},
               {"within", {10, 10, 10}, {40, 20, 5}, 1},
               {"touching", {100, 60, 20}, {100, 0, 0}, 0}};
  for (const auto& c : cases) {
    const int body = MakeBlock(), other = MakeBlock(c.size.x, c.size.y, c.size.z);
    const std::vector<int> faces = List(BX_BODY_ask_faces, other);
    // The second block is combined 200 higher up, clear of the first, and then brought to its
    // place by a net. For the one within, z goes from 0 to 200 and by 5 - 200 = -195 to 5. The
    // faces keep their tags on the way, so the list read before still serves.
    const Transform away = Transform::Translation({0, 0, 200}), back = Transform::Translation(c.by - Vec3{0, 0, 200});
    ASSERT_EQ(0, Change("Combine", [&] { TransformBody(other, away), CombineBodies(body, other); }));
    Net net = ReadNet(faces);
    // Points, curves and surfaces must take the same move, or vertices would no longer lie on
    // their edges, nor edges on their faces.
    for (Net::Vertex& vertex : net.vertices) vertex.point = back.Point(vertex.point);
    for (Net::Edge& edge : net.edges) edge.curve = edge.curve->Transformed(back);
    for (Net::Face& face : net.faces) face.surface = face.surface->Transformed(back);
    // The commit succeeds for overlapping blocks as well; the clash is told by the check of the
    // body.
    ASSERT_EQ(0, Change("Commit", [&] { EXPECT_TRUE(CommitNet(net)) << c.what; }));
    int faults = 0;
    EXPECT_EQ(0, BX_BODY_check(body, nullptr, &faults, nullptr));
    EXPECT_EQ(c.faults, faults) << c.what;
  }
}

}  // namespace
