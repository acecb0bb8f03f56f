/*
 * Checks that the links between the records of one body agree from both sides: lists with owners,
 * fins with loops and edges, edge ends with vertices, geometry with its users. The walks start at
 * the owners and mark in tag sets what they meet; later passes over the content find records that
 * claim a link but were not met. Marking also stops a list that runs in a circle, as a second
 * visit fails. A mismatch is thrown as a Refusal, by Expect or by Model::Get on a record of the
 * wrong sort, and LinksAgree turns it into false.
 */
#include "kernel/model/CheckLinks.h"

#include <cmath>
#include <unordered_set>
#include <utility>

#include "kernel/model/Lists.h"

namespace kernel {

namespace {

// Tags between two bounds.
class TagSet {
 public:
  // The content must not be empty and must have its lowest tag first and its highest last. Tags
  // from 10 to 14 give five places.
  explicit TagSet(std::span<const int> content)
      : first_(content.front()), has_(static_cast<std::size_t>(content.back() - first_) + 1) {}
  // False when it is there already, or lies outside.
  bool Insert(int tag) {
    // A tag below first_ becomes a huge unsigned number, so the one comparison with the size
    // rejects both sides.
    const std::size_t at = static_cast<std::size_t>(tag - first_);
    return at < has_.size() && !std::exchange(has_[at], true);
  }
  // Has no test of bounds, unlike Insert, so ask only for tags from the content.
  bool Has(int tag) const { return has_[static_cast<std::size_t>(tag - first_)]; }

 private:
  int first_;
  std::vector<char> has_;
};

// Any record that is not what another one takes it for ends the check with a refusal.
class LinkCheck {
 public:
  LinkCheck(int body, std::span<const int> content) : bodyTag_(body), content_(content) {}

  void Run() {
    for (const int tag : content_) CheckIdent(tag);

    OwnedLists(kRegions, [this](const Region&) { return bodyTag_; });
    OwnedLists(kShells, [](const Shell& s) { return s.region; });
    OwnedLists(kFaces, [this](const Face&) { return bodyTag_; });
    OwnedLists(kEdges, [this](const Edge&) { return bodyTag_; });
    OwnedLists(kVertices, [this](const Vertex&) { return bodyTag_; });
    OwnedLists(kGroups, [this](const Group&) { return bodyTag_; });
    // Geometry with a user belongs to no free list; owner 0 makes the check insist on that.
    OwnedLists(kFreeGeometry, [this](const Geometry& g) { return g.users.first ? 0 : bodyTag_; });
    OwnedLists(kLoops, [](const Loop& l) { return l.face; });
    OwnedLists(kMembers, [](const Membership& m) { return m.group; });
    OwnedLists(kMemberships, [](const Membership& m) { return m.entity; });
    OwnedLists(kAttributes, [](const Attribute& a) { return a.owner; });
    OwnedLists(kFacesOnSurface, [](const Face& f) { return f.surface; });
    OwnedLists(kEdgesOnCurve, [](const Edge& e) { return e.curve; });
    Each<Vertex>([&](int, const Vertex& vertex) { Expect(PointsAt(vertex)); });
    Each<Loop>([&](int tag, const Loop& loop) { CheckFinsIn(tag, loop); });
    Each<Edge>([&](int tag, const Edge& edge) { CheckEdge(tag, edge); });
    Each<Vertex>([&](int tag, const Vertex& vertex) { CheckEndsAt(tag, vertex); });
    // Relies on the loop and edge walks above having filled both sets: each fin must stand in a
    // loop and on an edge.
    Each<Fin>([&](int tag, const Fin&) { Expect(finsInLoops_.Has(tag) && finsOnEdges_.Has(tag)); });
    Each<Edge>([&](int tag, const Edge& edge) {
      // The vertex walks have marked the listed ends. An end with a vertex must be among them, one
      // without must not.
      for (const int side : {0, 1}) Expect(ends_[side].Has(tag) == (edge.ends[side].vertex != 0));
    });
    Each<Face>([&](int, const Face& face) {
      for (const int shell : face.shells) model_.Get<Shell>(shell);
    });
    Each<Geometry>([&](int tag, const Geometry& geometry) { CheckUsers(tag, geometry); });
  }

 private:
  static void Expect(bool holds) {
    if (!holds) throw Refusal{BX::Error::BadArgument};
  }

  template <class T, class Visit>
  void Each(const Visit& visit) {
    for (const int tag : content_) {
      if (const T* record = model_.Find<T>(tag)) visit(tag, *record);
    }
  }

  // Above 0 and unique among its sort, but for what has none.
  void CheckIdent(int tag) {
    const Record& record = model_.At(tag);
    const int ident = model_.Head(tag)->ident;
    if (tag == bodyTag_ || model_.Find<Attribute>(tag) || model_.Find<Membership>(tag)) return Expect(ident == 0);
    const Geometry* const geometry = std::get_if<Geometry>(&record);
    // Surfaces, curves and points are numbered apart, so the kind of geometry goes into the sort:
    // record index 3 with kind 1 gives 4 * 3 + 1 = 13. This keeps sorts distinct while geometry
    // has at most four kinds.
    const std::uint64_t sort = 4 * record.index() + (geometry ? geometry->value.index() : 0);
    // Testing ident > 0 first matters for the key too: a negative number would spill over the sort
    // in the upper half.
    Expect(ident > 0 && ident < model_.Get<Body>(bodyTag_).nextIdent && idents_.insert(sort << 32 | ident).second);
  }

  // Each item stands once in the list of its owner and in no other; owner 0: in none.
  template <class Owner, class Item, class OwnerOf>
  void OwnedLists(const Chain<Owner, Item>& chain, const OwnerOf& ownerOf) {
    TagSet met(content_);
    const auto walk = [&](int tag, const Owner& owner) {
      int before = 0;
      for (int item = (owner.*chain.list).first; item;) {
        const Item& record = model_.Get<Item>(item);
        const Links& links = record.*chain.links;
        Expect(met.Insert(item) && links.previous == before && ownerOf(record) == tag);
        before = item;
        item = links.next;
      }
      Expect((owner.*chain.list).last == before);
    };
    if constexpr (std::is_same_v<Owner, Entity>) {
      // These lists hang on the head that each record has, whatever its sort, so the whole content
      // is walked.
      for (const int tag : content_) walk(tag, *model_.Head(tag));
    } else if constexpr (std::is_same_v<Owner, Geometry>) {
      Each<Geometry>([&](int tag, const Geometry& geometry) {
        // One list of users serves faces, edges and vertices alike. Only lists that begin with an
        // Item are walked, as Get<Item> would refuse a sound list of another sort.
        const int user = geometry.users.first;
        if (user && model_.Find<Item>(user)) walk(tag, geometry);
      });
    } else {
      Each<Owner>(walk);
    }
    // Catches what the walks cannot see: an item that names an owner whose list lacks it.
    Each<Item>([&](int tag, const Item& item) { Expect(met.Has(tag) == (ownerOf(item) != 0)); });
  }

  bool PointsAt(const Vertex& vertex) const {
    const Geometry& point = model_.Get<Geometry>(vertex.point);
    // A point serves exactly one vertex. The address is compared because the vertex's own tag is
    // not passed in.
    return std::holds_alternative<Vec3>(point.value) && point.users.first == point.users.last &&
           model_.Find<Vertex>(point.users.first) == &vertex && std::isfinite(vertex.precision) &&
           vertex.precision >= 0;
  }

  // Users are of the kind that the value serves.
  void CheckUsers(int tag, const Geometry& geometry) {
    // The first user is enough: OwnedLists has walked the rest for surfaces and curves, and
    // PointsAt allows a point only one.
    const int user = geometry.users.first;
    if (user == 0) return;
    const bool fits = std::holds_alternative<SurfacePtr>(geometry.value) ? model_.Get<Face>(user).surface == tag
                      : std::holds_alternative<CurvePtr>(geometry.value) ? model_.Get<Edge>(user).curve == tag
                                                                         : model_.Get<Vertex>(user).point == tag;
    Expect(fits);
  }

  void CheckFinsIn(int tag, const Loop& loop) {
    // A loop without fins stands for a lone vertex, which must then exist; a loop with fins names
    // no vertex.
    if (loop.firstFin == 0) {
      model_.Get<Vertex>(loop.vertex);
      return;
    }
    Expect(loop.vertex == 0);
    int fin = loop.firstFin;
    do {
      const Fin& record = model_.Get<Fin>(fin);
      // Insert also ends a ring that never comes back to firstFin.
      Expect(finsInLoops_.Insert(fin) && record.loop == tag);
      const int next = record.inLoop.next;
      Expect(model_.Get<Fin>(next).inLoop.previous == fin);
      fin = next;
    } while (fin != loop.firstFin);
  }

  void CheckEdge(int tag, const Edge& edge) {
    bool forward = true;
    for (int fin = edge.firstFin; fin;) {
      const Fin& record = model_.Get<Fin>(fin);
      // Forward fins come before reversed ones: forward, forward, reversed passes, while a forward
      // fin after a reversed one fails.
      Expect(finsOnEdges_.Insert(fin) && record.edge == tag && (forward || !record.forward));
      forward = record.forward;
      fin = record.nextOnEdge;
    }
    // An edge has vertices at both ends or at neither.
    Expect((edge.ends[0].vertex == 0) == (edge.ends[1].vertex == 0));
    Expect(std::isfinite(edge.t0) && std::isfinite(edge.t1) && std::isfinite(edge.precision) && edge.precision >= 0);
    if (edge.shell) model_.Get<Shell>(edge.shell);
  }

  void CheckEndsAt(int tag, const Vertex& vertex) {
    EdgeEnd before = 0;
    for (EdgeEnd end = vertex.firstEnd; end;) {
      // The sign of an EdgeEnd tells the side: 12 is the start of edge 12, -12 its end. An edge
      // closed at one vertex is therefore listed there twice, which is why each side has a set of
      // its own.
      const Edge::End& record = model_.Get<Edge>(std::abs(end)).ends[end < 0];
      Expect(ends_[end < 0].Insert(std::abs(end)) && record.vertex == tag && record.previous == before);
      before = end;
      end = record.next;
    }
    Expect(vertex.lastEnd == before);
    if (vertex.shell) model_.Get<Shell>(vertex.shell);
  }

  const Model& model_ = TheModel();
  int bodyTag_;
  std::span<const int> content_;
  std::unordered_set<std::uint64_t> idents_;
  // Must stay below content_, since members are initialised in the order of their declaration.
  TagSet finsInLoops_{content_}, finsOnEdges_{content_};
  TagSet ends_[2] = {finsInLoops_, finsInLoops_};  // edges whose start or end a vertex lists
};

}  // namespace

// Only a Refusal means false; running out of memory passes through to the caller.
bool LinksAgree(int body, std::span<const int> content) {
  try {
    LinkCheck(body, content).Run();
    return true;
  } catch (const Refusal&) {
    return false;
  }
}

}  // namespace kernel
