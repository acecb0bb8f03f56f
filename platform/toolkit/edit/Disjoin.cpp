// Bodies taken apart into their pieces, and put together again.
#include "kernel/model/Labels.h"
#include "kernel/operations/Pieces.h"
#include "kernel/topology/Check.h"
#include "kernel/topology/Nearby.h"
#include "toolkit/change/wishes/ItemFates.h"
#include "toolkit/frame.h"
#include "toolkit/items.h"
#include "toolkit/kym.h"

namespace toolkit {
namespace {

using namespace kernel;

// An item that spoke of several pieces is one on each of their bodies. Answers the new one, or 0.
int FollowFaces(const std::vector<Member>& members, int body) {
  const Model& model = TheModel();
  int copy = 0;
  for (const Member& member : members) {
    // Members that have died with their item, or whose entity is on another body, say nothing
    // about this one.
    if (!model.IsLive(member.item) || model.Head(member.entity)->body != body) continue;
    if (model.Head(member.item)->body == body) return 0;  // it went along whole
    // The group is made at the first member found, so a body that none of them reached gets no
    // empty one.
    if (copy == 0) {
      copy = CreateGroup(body, model.Get<Group>(member.item).type, {});
      LabelsCopied(member.item, copy);
    }
    AddMember(copy, member.entity, member.label);
  }
  return copy;
}

std::vector<int> Disjoin(int body) {
  const Model& model = TheModel();
  const std::vector<int> faces = TagsOf(model, kFaces, model.Get<Body>(body));
  std::set<int> items = ItemsOf(faces);
  // The members are read while the body is whole, as TakeOut then moves the faces they name to
  // other bodies.
  std::vector<std::vector<Member>> places;
  for (const int item : items) places.push_back(MembersOf(item));

  std::vector<int> bodies{body};
  const std::vector<Piece> pieces = PiecesOf(body);
  // Piece 0 stays in the body that was given: three pieces make two new bodies, and the answer
  // lists three.
  for (std::size_t i = 1; i < pieces.size(); ++i) {
    bodies.push_back(kernel::TakeOut(body, pieces[i]));
    for (const std::vector<Member>& members : places) items.insert(FollowFaces(members, bodies.back()));
  }
  // FollowFaces answers 0 where it made nothing, and that is no item for DropSpent to look at.
  items.erase(0);
  DropSpent(items);
  return bodies;
}

// The first takes the others in.
void Rejoin(std::span<const int> bodies) {
  const Model& model = TheModel();
  const int type = model.Get<Body>(bodies[0]).type;
  const auto boxOf = [&](int body) {
    Box box;
    for (const int face : Items(model, kFaces, model.Get<Body>(body))) box.Add(BoxOfFace(model, face));
    return box;
  };
  std::vector<Box> boxes{boxOf(bodies[0])};
  // Each new box is compared with all before it, so every pair is covered. It must be taken before
  // CombineBodies, after which the faces belong to the first body.
  bool mayMeet = false;
  for (const int body : bodies.subspan(1)) {
    Require(body != bodies[0], KYM::Error::GivenTwice);
    Require(model.Get<Body>(body).type == type, KYM::Error::CannotRebuild);
    boxes.push_back(boxOf(body));
    for (std::size_t i = 0; i + 1 < boxes.size(); ++i) mayMeet = mayMeet || boxes[i].Grown(kLinear).Meets(boxes.back());
    CombineBodies(bodies[0], body);
  }
  // Solids whose boxes stay apart cannot run into each other, so the check of the whole body is
  // spared them.
  Require(!mayMeet || type != BX::BodyType::Solid || CheckBody(bodies[0], 1).empty(), KYM::Error::CannotRebuild);
}

}  // namespace
}  // namespace toolkit

using namespace toolkit;

int KYM_BODY_disjoin(int body, const KYM_options_s*, int* count, int** bodies) {
  return ChangeCall(
      "KYM_BODY_disjoin", [&] { kernel::HandOut(Disjoin(body), count, bodies); }, body);
}

int KYM_BODY_rejoin(int count, const int* bodies, int* body) {
  return ChangeCall(
      "KYM_BODY_rejoin",
      [&] {
        // Rejoin reads the first body without asking, so an empty list has to stop here.
        kernel::Require(count > 0 && bodies, KYM::Error::WrongEntity);
        Rejoin({bodies, static_cast<std::size_t>(count)});
        kernel::Put(body, bodies[0]);
      },
      count);
}
