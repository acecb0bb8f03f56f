#include "kernel/model/Model.h"

#include <algorithm>

#include "kernel/model/Lists.h"

namespace kernel {

const Record Model::kEmpty;

Model::Model() { current_ = CreatePartition(); }

Model::~Model() = default;

Model::Slot& Model::NeedSlot(int tag) {
  const std::size_t page = static_cast<unsigned>(tag) / kPageSize;
  if (page >= pages_.size()) pages_.resize(page + 1);
  if (!pages_[page]) pages_[page] = std::make_unique<Page>();
  return pages_[page]->slots[tag % kPageSize];
}

void Model::EnrolAttribute(int tag, const Attribute& attribute, bool add) {
  const std::pair place(attribute.body, attribute.definition);
  if (add) {
    attributes_[place].insert(tag);
  } else if (const auto list = attributes_.find(place); list != attributes_.end()) {
    list->second.erase(tag);
    if (list->second.empty()) attributes_.erase(list);
  }
}

// Called when a record comes to life (add) or ends, and around a change of its place.
void Model::Enrol(int tag, const Entity& head, bool add) {
  if (const Attribute* const attribute = Find<Attribute>(tag)) EnrolAttribute(tag, *attribute, add);
  Partition* const partition = FindPartition(head.partition);
  if (!partition) return;
  if (head.body != 0 && head.body != tag) return;
  std::set<int>& list = head.body == tag ? partition->bodies : partition->loose;
  if (add) {
    list.insert(tag);
  } else {
    list.erase(tag);
  }
}

void Model::Swap(Saved& saved) {
  Slot& slot = NeedSlot(saved.tag);
  Tell(saved.tag, slot.record);
  Tell(saved.tag, saved.record);
  if (const Entity* head = HeadOf(slot.record)) {
    Enrol(saved.tag, *head, false);
    --live_;
    if (--pages_[saved.tag / kPageSize]->live == 0) emptied_.push_back(saved.tag / kPageSize);
  }
  std::swap(slot.record, saved.record);
  slot.stamp = 0;
  if (const Entity* head = HeadOf(slot.record)) {
    Enrol(saved.tag, *head, true);
    ++live_;
    ++pages_[saved.tag / kPageSize]->live;
  }
  ++swaps_;
}

void Model::Save(int tag) {
  Slot& slot = *SlotOf(tag);
  if (slot.stamp == stamp_) return;
  open_.push_back({tag, HeadOf(slot.record)->partition, slot.record});
  slot.stamp = stamp_;
  Tell(tag, slot.record);
}

int Model::Put(int partition, Record record) {
  const int tag = NewTag();
  Entity& head = *HeadOf(record);
  head.partition = partition;
  if (std::holds_alternative<Body>(record)) head.body = tag;
  head.revision = ++clock_;
  open_.push_back({tag, head.partition, {}});
  Slot& slot = NeedSlot(tag);
  slot.record = std::move(record);
  slot.stamp = stamp_;
  Tell(tag, slot.record);
  Enrol(tag, *HeadOf(slot.record), true);
  ++live_;
  ++pages_[tag / kPageSize]->live;
  return tag;
}

Entity& Model::EditHead(int tag) {
  if (!IsLive(tag)) throw Refusal{BX::Error::WrongEntity};
  Save(tag);
  return *HeadOf(SlotOf(tag)->record);
}

void Model::Erase(int tag) {
  const Entity& head = EditHead(tag);
  Enrol(tag, head, false);
  SlotOf(tag)->record = {};
  --live_;
  if (--pages_[tag / kPageSize]->live == 0) emptied_.push_back(tag / kPageSize);
}

void Model::Place(int tag, int partition, int body) {
  Entity& head = EditHead(tag);
  Enrol(tag, head, false);
  head.partition = partition;
  head.body = body;
  Enrol(tag, head, true);
}

void Model::MoveBody(int body, const std::vector<int>& content, int partition) {
  const int from = Get<Body>(body).partition;
  if (from == partition) return;
  GetPartition(partition);
  if (GetPartition(from).LayElsewhere({content.begin(), content.end()}, body)) throw Refusal{BX::Error::CannotDo};
  moves_.push_back({open_.size(), body, from, partition, content});
  for (const int tag : content) Place(tag, partition, body);
}

// Pages that were emptied stay until no reference into them can be held.
void Model::ReleasePages() {
  for (const int page : emptied_) {
    if (pages_[page] && pages_[page]->live == 0) pages_[page].reset();
  }
  emptied_.clear();
}

std::size_t Model::Savepoint() {
  ++stamp_;
  return open_.size();
}

void Model::UndoTo(std::size_t savepoint) {
  while (open_.size() > savepoint) {
    Swap(open_.back());
    open_.pop_back();
  }
  std::erase_if(moves_, [&](const Move& move) { return move.at >= savepoint; });
  ++stamp_;
}

void Model::Commit() {
  std::set<int> moved;
  for (const Move& move : moves_) moved.insert(move.tags.begin(), move.tags.end());
  for (Saved& saved : open_) {
    Partition* const partition = moved.contains(saved.tag) ? nullptr : FindPartition(saved.partition);
    if (partition) partition->Add(std::move(saved));
  }
  open_.clear();
  for (const Move& move : moves_) {
    GetPartition(move.from).Forget({move.tags.begin(), move.tags.end()}, move.body);
    for (const int tag : move.tags) GetPartition(move.to).Add({tag, move.to, {}});
  }
  moves_.clear();
  ReleasePages();
  ++stamp_;
}

int Model::CreatePartition() {
  const int tag = NewTag();
  partitions_.emplace(tag, std::make_unique<Partition>(*this, tag));
  return tag;
}

void Model::DeletePartition(int tag) {
  GetPartition(tag);
  if (tag == current_) throw Refusal{BX::Error::InUse};
  const Partition& partition = *partitions_[tag];
  std::vector<int> content(partition.loose.begin(), partition.loose.end());
  for (const int body : partition.bodies) {
    const std::vector<int> inBody = ContentOf(*this, body);
    content.insert(content.end(), inBody.begin(), inBody.end());
  }
  std::erase_if(marks_, [&](const auto& mark) { return mark.second->partition == tag; });
  partitions_.erase(tag);
  for (const int entity : content) Discard(entity);
  ReleasePages();
}

void Model::Discard(int tag) {
  Slot& slot = *SlotOf(tag);
  Tell(tag, slot.record);
  if (const Attribute* const attribute = Find<Attribute>(tag)) EnrolAttribute(tag, *attribute, false);
  slot = {};
  --live_;
  if (--pages_[tag / kPageSize]->live == 0) emptied_.push_back(tag / kPageSize);
}

const std::set<int>& Model::AttributesOf(int definition, int body) const {
  static const std::set<int> none;
  const auto found = attributes_.find({body, definition});
  return found == attributes_.end() ? none : found->second;
}

Partition* Model::FindPartition(int tag) const {
  const auto found = partitions_.find(tag);
  return found == partitions_.end() ? nullptr : found->second.get();
}

Partition& Model::GetPartition(int tag) const {
  if (Partition* found = FindPartition(tag)) return *found;
  throw Refusal{BX::Error::WrongEntity};
}

void Model::SetCurrentPartition(int tag) {
  GetPartition(tag);
  current_ = tag;
}

Mark* Model::FindMark(int tag) const {
  const auto found = marks_.find(tag);
  return found == marks_.end() ? nullptr : found->second;
}

int Model::MakeMark(int partition) {
  const int tag = NewTag();
  marks_[tag] = GetPartition(partition).MakeMark(tag);
  return tag;
}

void Model::GoTo(int mark) {
  Mark* const target = FindMark(mark);
  if (!target) throw Refusal{BX::Error::WrongEntity};
  GetPartition(target->partition).GoTo(target);
  ReleasePages();
  ++stamp_;
}

void Model::DeleteMark(int mark) {
  Mark* const target = FindMark(mark);
  if (!target) throw Refusal{BX::Error::WrongEntity};
  marks_.erase(mark);
  GetPartition(target->partition).Delete(target);
}

}  // namespace kernel
