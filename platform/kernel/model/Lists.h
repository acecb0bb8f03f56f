// The lists that run through the records.
#pragma once

#include <iterator>
#include <vector>

#include "kernel/model/Model.h"

namespace kernel {

// A list at its owner, and the neighbours at its items.
template <class Owner, class Item>
struct Chain {
  using OwnerType = Owner;
  using ItemType = Item;
  // Holds the first and last tags of the list, both 0 when it is empty.
  List Owner::*list;
  // Names which of the item's links belong to this chain, as one item can hang in several: a face
  // has inBody and onGeometry.
  Links Item::*links;
};

inline constexpr Chain<Body, Region> kRegions{&Body::regions, &Region::inBody};
inline constexpr Chain<Region, Shell> kShells{&Region::shells, &Shell::inRegion};
inline constexpr Chain<Body, Face> kFaces{&Body::faces, &Face::inBody};
inline constexpr Chain<Face, Loop> kLoops{&Face::loops, &Loop::inFace};
inline constexpr Chain<Body, Edge> kEdges{&Body::edges, &Edge::inBody};
inline constexpr Chain<Body, Vertex> kVertices{&Body::vertices, &Vertex::inBody};
inline constexpr Chain<Body, Geometry> kFreeGeometry{&Body::geometry, &Geometry::inBody};
// This chain and the next share Geometry::users, so the caller must choose by what the geometry
// carries: the tags there are read as faces by one and as edges by the other.
inline constexpr Chain<Geometry, Face> kFacesOnSurface{&Geometry::users, &Face::onGeometry};
inline constexpr Chain<Geometry, Edge> kEdgesOnCurve{&Geometry::users, &Edge::onGeometry};
inline constexpr Chain<Body, Group> kGroups{&Body::groups, &Group::inBody};
inline constexpr Chain<Group, Membership> kMembers{&Group::members, &Membership::inGroup};
// A membership hangs in this chain and in kMembers at once; both have to be changed together.
inline constexpr Chain<Entity, Membership> kMemberships{&Entity::memberships, &Membership::atEntity};
inline constexpr Chain<Entity, Attribute> kAttributes{&Entity::attributes, &Attribute::atOwner};

// The items of a list in their order. The list must not change while it is walked; TagsOf gives a copy.
template <class Owner, class Item>
class Items {
 public:
  // Carries nothing, as a walk ends at tag 0; an empty list starts there.
  struct End {};
  class Iterator {
   public:
    Iterator(const Model& model, Links Item::*links, int tag) : model_(&model), links_(links), tag_(tag) {}
    int operator*() const { return tag_; }
    Iterator& operator++() {
      // Reads the link from the current item, which Remove would have cleared. This is why loops
      // that remove go over TagsOf.
      tag_ = (model_->Get<Item>(tag_).*links_).next;
      return *this;
    }
    bool operator!=(End) const { return tag_ != 0; }

   private:
    const Model* model_;
    Links Item::*links_;
    int tag_;
  };

  Items(const Model& model, const Chain<Owner, Item>& chain, const Owner& owner)
      : model_(model), links_(chain.links), first_((owner.*chain.list).first) {}
  Iterator begin() const { return {model_, links_, first_}; }
  End end() const { return {}; }

 private:
  const Model& model_;
  Links Item::*links_;
  int first_;
};

template <class Owner, class Item>
std::vector<int> TagsOf(const Model& model, const Chain<Owner, Item>& chain, const Owner& owner) {
  std::vector<int> tags;
  for (const int tag : Items(model, chain, owner)) tags.push_back(tag);
  return tags;
}

// Behind another item; 0: at the front.
template <class Owner, class Item>
void InsertBehind(Model& model, const Chain<Owner, Item>& chain, int owner, int item, int behind) {
  // The item must not hang in this chain yet, since its links are overwritten. Putting 7 behind 4
  // in the list 4, 9 gives 7 the links {4, 9}, then makes 7 the next of 4 and the previous of 9.
  List& list = model.Edit<Owner>(owner).*chain.list;
  const int next = behind ? (model.Get<Item>(behind).*chain.links).next : list.first;
  model.Edit<Item>(item).*chain.links = {behind, next};
  (behind ? (model.Edit<Item>(behind).*chain.links).next : list.first) = item;
  (next ? (model.Edit<Item>(next).*chain.links).previous : list.last) = item;
}

template <class Owner, class Item>
void Append(Model& model, const Chain<Owner, Item>& chain, int owner, int item) {
  // In an empty list the last tag is 0, which puts the item at the front and makes it both first
  // and last.
  InsertBehind(model, chain, owner, item, (model.Edit<Owner>(owner).*chain.list).last);
}

template <class Owner, class Item>
void Remove(Model& model, const Chain<Owner, Item>& chain, int owner, int item) {
  // Needs no walk, as the item knows its neighbours. It must hang in this owner's list, or the
  // wrong ends are changed.
  Links& links = model.Edit<Item>(item).*chain.links;
  List& list = model.Edit<Owner>(owner).*chain.list;
  (links.previous ? (model.Edit<Item>(links.previous).*chain.links).next : list.first) = links.next;
  (links.next ? (model.Edit<Item>(links.next).*chain.links).previous : list.last) = links.previous;
  // Cleared last, because the two steps above read the neighbours through this reference.
  links = {};
}

// Everything that lies in the body: the body itself first, topology, geometry, groups, memberships, attributes.
std::vector<int> ContentOf(const Model& model, int body);

}  // namespace kernel
