// The fields of all records that lie in a body: tags of other entities in it apart from values. Whoever copies,
// writes or reads records gives `a`, which takes both by reference. What follows from the place, such as the body, is
// left out.
#pragma once

#include "kernel/model/Records.h"

namespace kernel {

template <class A>
void Describe(A& a, Body& b) {
  a.Tags(b.regions, b.faces, b.edges, b.vertices, b.geometry, b.groups);
  a.Values(b.type, b.nextIdent);
}
template <class A>
void Describe(A& a, Region& r) {
  a.Tags(r.shells, r.inBody);
  a.Values(r.solid);
}
template <class A>
void Describe(A& a, Shell& s) {
  a.Tags(s.region, s.inRegion);
}
template <class A>
void Describe(A& a, Face& f) {
  a.Tags(f.surface, f.loops, f.shells[0], f.shells[1], f.inBody, f.onGeometry);
  a.Values(f.forward);
}
template <class A>
void Describe(A& a, Loop& l) {
  a.Tags(l.face, l.firstFin, l.vertex, l.inFace);
}
template <class A>
void Describe(A& a, Fin& f) {
  a.Tags(f.loop, f.edge, f.inLoop, f.nextOnEdge);
  a.Values(f.forward);
}
template <class A>
void Describe(A& a, Edge& e) {
  a.Tags(e.curve, e.firstFin, e.shell, e.inBody, e.onGeometry);
  for (Edge::End& end : e.ends) a.Tags(end.vertex), a.Ends(end.previous, end.next);
  a.Values(e.forward, e.t0, e.t1, e.precision);
}
template <class A>
void Describe(A& a, Vertex& v) {
  a.Tags(v.point, v.shell, v.inBody);
  a.Ends(v.firstEnd, v.lastEnd);
  a.Values(v.precision);
}
template <class A>
void Describe(A& a, Geometry& g) {
  a.Tags(g.users, g.inBody);
  a.Values(g.value);
}
template <class A>
void Describe(A& a, Group& g) {
  a.Tags(g.members, g.inBody);
  a.Values(g.type);
}
template <class A>
void Describe(A& a, Membership& m) {
  a.Tags(m.group, m.entity, m.inGroup, m.atEntity);
  a.Values(m.label);
}
template <class A>
void Describe(A& a, Attribute& t) {
  a.Tags(t.owner, t.atOwner);
  a.Values(t.definition, t.fields);
}
template <class A>
void Describe(A& a, Record& record) {
  std::visit(
      [&]<class T>(T& own) {
        if constexpr (requires { Describe(a, own); }) {
          a.Tags(own.attributes, own.memberships);
          a.Values(own.ident);
          Describe(a, own);
        }
      },
      record);
}

// Gives each tag in a record to a function that may change it.
template <class Visit>
class TagVisitor {
 public:
  explicit TagVisitor(Visit visit) : visit_(std::move(visit)) {}

  template <class... T>
  void Tags(T&... tags) {
    (One(tags), ...);
  }
  template <class... T>
  void Ends(T&... ends) {
    (End(ends), ...);
  }
  template <class... T>
  void Values(T&...) {}

 private:
  void One(int& tag) {
    if (tag) visit_(tag);
  }
  void One(List& list) { Tags(list.first, list.last); }
  void One(Links& links) { Tags(links.previous, links.next); }
  // The far end of an edge goes by its negative tag.
  void End(EdgeEnd& end) {
    const bool isFar = end < 0;
    int edge = isFar ? -end : end;
    One(edge);
    end = isFar ? -edge : edge;
  }

  Visit visit_;
};

}  // namespace kernel
