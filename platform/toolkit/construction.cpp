/*
 * Links a main body and its construction bodies through integers kept on both, and answers the
 * KYM_BODY calls from them. A link counts only while each side names the other, so lookups check
 * both ends. Contracted bodies appear in no list until they are expanded, which the calls that
 * add, list or detach do first. The main body also hands out the numbers by which an item's parts
 * are gathered across the family.
 */
#include "toolkit/construction.h"

#include <algorithm>

#include "kernel/model/Contents.h"
#include "kernel/operations/PartFile.h"
#include "toolkit/frame.h"
#include "toolkit/kym.h"
#include "toolkit/references.h"
#include "toolkit/relations.h"

namespace toolkit {

using namespace kernel;

namespace {

// What a main body keeps: the next number, then its construction bodies in the order of adding. Contracted ones stand
// in its text, as the bytes of a part file.
enum MainInt { NextNumber, FirstConstruction };

// A body that has kept nothing yet starts at 1, which leaves 0 free to mean that an item has no
// number.
std::vector<int> MainInts(int body) {
  std::vector<int> ints = IntsOf(body, Kind::MainBody);
  return ints.empty() ? std::vector{1} : ints;
}

void Attach(int main, int construction) {
  std::vector<int> ints = MainInts(main);
  ints.push_back(construction);
  SetInts(main, Kind::MainBody, std::move(ints));
  SetInts(construction, Kind::ConstructionBody, {main});
}

bool IsContracted(int body) { return !TextIn(body, Kind::MainBody).empty(); }

// Clearing the text is what ends the contracted state, so the bytes are copied out before it. Each
// body read back is linked anew from both sides.
void Expand(int main) {
  if (!IsContracted(main)) return;
  const std::string bytes = TextIn(main, Kind::MainBody);
  SetText(main, Kind::MainBody, {});
  for (const int body : ReadParts(bytes, TheModel().Get<Body>(main).partition)) Attach(main, body);
}

// Expanding first brings earlier text back into the list, as writing over it would lose those
// bodies. The next number is kept so that no number is given out twice, and the bodies are erased
// only once they are written.
void Contract(int main) {
  Expand(main);
  const std::vector<int> bodies = ConstructionOf(main);
  if (bodies.empty()) return;
  SetText(main, Kind::MainBody, WriteParts(bodies, true));
  SetInts(main, Kind::MainBody, {MainInts(main)[NextNumber]});
  for (const int body : bodies) EraseEntity(body);
}

// Relations and references are separated while the link still stands, because PartsOf reaches
// parts in other bodies through it. Once the list has lost the body, MainOf gives 0, so the main
// body is looked up first.
void Detach(int construction, bool keepsRelations) {
  const int main = MainOf(construction);
  for (const int relation : ItemsIn(construction, Kind::Relation)) SeparateRelation(relation, keepsRelations);
  for (const int reference : ItemsIn(construction, Kind::Reference)) SeparateReference(reference);
  ForgetConstruction(main, construction);
  Unmark(construction, Kind::ConstructionBody);
}

}  // namespace

int MainOf(int body) {
  const std::vector<int>& own = IntsOf(body, Kind::ConstructionBody);
  if (own.empty()) return 0;
  const std::vector<int>& listed = IntsOf(own[0], Kind::MainBody);
  const bool isListed =
      !listed.empty() && std::find(listed.begin() + FirstConstruction, listed.end(), body) != listed.end();
  return isListed ? own[0] : 0;
}

// Listed bodies that do not name this one back are skipped, but stay in the list.
std::vector<int> ConstructionOf(int body) {
  std::vector<int> bodies;
  const std::vector<int>& ints = IntsOf(body, Kind::MainBody);
  for (std::size_t i = FirstConstruction; i < ints.size(); ++i) {
    const std::vector<int>& main = IntsOf(ints[i], Kind::ConstructionBody);
    if (!main.empty() && main[0] == body) bodies.push_back(ints[i]);
  }
  return bodies;
}

void ForgetConstruction(int main, int construction) {
  std::vector<int> ints = MainInts(main);
  ints.erase(std::remove(ints.begin() + FirstConstruction, ints.end(), construction), ints.end());
  SetInts(main, Kind::MainBody, std::move(ints));
}

int HeadOf(int body) {
  const int main = MainOf(body);
  return main ? main : body;
}

std::vector<int> FamilyOf(int body) {
  std::vector<int> family = ConstructionOf(HeadOf(body));
  family.insert(family.begin(), HeadOf(body));
  return family;
}

// The count is kept on the head, so the whole family shares it. A fresh body gives 1 and then
// keeps 2.
int NewNumber(int body) {
  const int main = HeadOf(body);
  std::vector<int> ints = MainInts(main);
  const int number = ints[NextNumber]++;
  SetInts(main, Kind::MainBody, std::move(ints));
  return number;
}

int NumberIn(int item, int place) {
  const std::vector<int>& ints = IntsOf(item);
  return place < static_cast<int>(ints.size()) ? ints[place] : 0;
}

// Number 0 has to be answered early, or all unnumbered items of a kind would pass for parts of one
// another. Otherwise the item finds itself among the results, and parts in the main body come
// first.
std::vector<int> PartsOf(int item, int numberPlace) {
  const int number = NumberIn(item, numberPlace);
  if (number == 0) return {item};
  const Model& model = TheModel();
  const Kind kind = KindOf(item);
  std::vector<int> parts;
  for (const int body : FamilyOf(model.Head(item)->body))
    for (const int other : Items(model, kGroups, model.Get<Body>(body)))
      if (KindOf(other) == kind && NumberIn(other, numberPlace) == number) parts.push_back(other);
  return parts;
}

}  // namespace toolkit

using namespace toolkit;

int KYM_BODY_add_construction(int body, int construction, const KYM_options_s*) {
  return ChangeCall(
      "KYM_BODY_add_construction",
      [&] {
        const int partition = kernel::TheModel().Get<kernel::Body>(body).partition;
        Require(partition == kernel::TheModel().Get<kernel::Body>(construction).partition, KYM::Error::WrongEntity);
        // Keeps families one level deep. FamilyOf starts at the head, so a body that has a main
        // body or construction bodies gives at least 2; contracted ones do not show there and need
        // their own test.
        Require(body != construction && MainOf(body) == 0 && FamilyOf(construction).size() == 1 &&
                    !IsContracted(construction),
                KYM::Error::WrongEntity);
        Expand(body);
        Attach(body, construction);
      },
      body, construction);
}

int KYM_BODY_ask_construction(int body, const KYM_BODY_ask_construction_o_s*, int* count, int** bodies) {
  const auto answer = [&] {
    kernel::TheModel().Get<kernel::Body>(body);
    kernel::HandOut(ConstructionOf(body), count, bodies);
  };
  // Listing contracted bodies brings them back into the model, so the question then has to run as
  // a change.
  if (!IsContracted(body)) return AskCall("KYM_BODY_ask_construction", answer, body);
  return ChangeCall(
      "KYM_BODY_ask_construction",
      [&] {
        Expand(body);
        answer();
      },
      body);
}

int KYM_BODY_is_construction(int body, const KYM_options_s*, BX_LOGICAL_t* isConstruction, int* mainBody) {
  return AskCall(
      "KYM_BODY_is_construction",
      [&] {
        kernel::TheModel().Get<kernel::Body>(body);
        const int main = MainOf(body);
        kernel::Put(isConstruction, BX_LOGICAL_t(main != 0));
        kernel::Put(mainBody, main);
      },
      body);
}

int KYM_BODY_contract_constr(int body, const KYM_options_s*) {
  return ChangeCall(
      "KYM_BODY_contract_constr",
      [&] {
        kernel::TheModel().Get<kernel::Body>(body);
        Contract(body);
      },
      body);
}

int KYM_BODY_detach_constr(int body, const KYM_BODY_detach_constr_o_s* options) {
  return ChangeCall(
      "KYM_BODY_detach_constr",
      [&] {
        kernel::TheModel().Get<kernel::Body>(body);
        const int relations = kernel::Chosen(options).relations;
        Require(relations == KYM::Detach::KeepRelations || relations == KYM::Detach::DropRelations);
        Expand(body);
        // A construction body is detached alone, a main body from all of its own. The list is a
        // copy, since Detach edits the one on the main body.
        const std::vector<int> bodies = MainOf(body) ? std::vector{body} : ConstructionOf(body);
        for (const int construction : bodies) Detach(construction, relations == KYM::Detach::KeepRelations);
      },
      body);
}
