/*
 * Keeps entity records in pages reached by tag, and journals writes so that they can be undone. An
 * edit saves the old record once per stretch of writing, a creation saves an empty one, and
 * undoing swaps these back, newest first. Partitions use the same swap to roll to a mark. Enrol
 * keeps the lists of bodies, loose entities and attributes in step with the records, so it runs
 * before a record leaves its place and again after one arrives. Commit hands the journal to the
 * partitions and empties it.
 */
#include "kernel/model/Model.h"

#include <algorithm>
#include <new>
#include <utility>

#include "kernel/model/Lists.h"

namespace kernel {

void Refuse(int code) { throw Refusal{code}; }

const Record Model::kEmpty;

// The first partition takes its tag from the same counter as entities: Model(0) gives it tag 1.
Model::Model(int highestTag) : highest_(highestTag) { current_ = CreatePartition(); }

Model::~Model() = default;

// Tag 20000 lies on page 625, which is place 113 of shelf 1, in slot 0. What is missing on the way
// is made.
Model::Slot& Model::NeedSlot(int tag) {
  const std::size_t page = static_cast<unsigned>(tag) / kPageSize, shelf = page / kShelfSize;
  if (shelf >= shelves_.size()) shelves_.resize(shelf + 1);
  if (!shelves_[shelf]) shelves_[shelf] = std::make_unique<Shelf>();
  std::unique_ptr<Page>& place = shelves_[shelf]->pages[page % kShelfSize];
  if (!place) {
    // Room for one note per page is taken here, where a failure can still be reported, because
    // NoteEmptied does not allocate.
    if (emptied_.capacity() <= pageCount_) emptied_.reserve(2 * pageCount_ + kShelfSize);
    place = std::make_unique<Page>();
    ++pageCount_;
    ++shelves_[shelf]->used;
  }
  return place->slots[tag % kPageSize];
}

namespace {

// What is taken out of a list of tags leaves its place for the next one, so that putting entities back after a failure
// needs no memory.
std::vector<std::set<int>::node_type>& SparePlaces() {
  static std::vector<std::set<int>::node_type> places;
  return places;
}
constexpr std::size_t kSparePlacesBetweenCalls = 4096;

// The newest mostly is the last one.
void PutIn(std::set<int>& list, int tag) {
  std::vector<std::set<int>::node_type>& spare = SparePlaces();
  if (spare.empty()) {
    list.insert(list.end(), tag);
    return;
  }
  // The node brings its own memory. The end is just a hint: a smaller tag still finds its place.
  std::set<int>::node_type place = std::move(spare.back());
  spare.pop_back();
  place.value() = tag;
  list.insert(list.end(), std::move(place));
}

// A tag that is not in the list gives an empty node and changes nothing. The node is kept if there
// is room for it and freed otherwise, so this needs no memory.
void TakeOut(std::set<int>& list, int tag) {
  std::set<int>::node_type place = list.extract(tag);
  std::vector<std::set<int>::node_type>& spare = SparePlaces();
  if (place && spare.size() < spare.capacity()) spare.push_back(std::move(place));
}

// Before something is taken out that may have to come back.
void MakeRoomForSpare() {
  std::vector<std::set<int>::node_type>& spare = SparePlaces();
  if (spare.size() == spare.capacity()) spare.reserve(std::max(2 * spare.size(), kSparePlacesBetweenCalls));
}

// One that is not noted stays until it is emptied again.
void NoteEmptied(std::vector<int>& emptied, int tag) {
  if (emptied.size() < emptied.capacity()) emptied.push_back(tag);
}

}  // namespace

void Model::EnrolAttribute(int tag, const Attribute& attribute, bool add) {
  const std::pair place(attribute.body, attribute.definition);
  if (add) {
    PutIn(attributes_[place], tag);
  } else if (const auto list = attributes_.find(place); list != attributes_.end()) {
    TakeOut(list->second, tag);  // an empty list goes between calls
  }
}

// Called when a record comes to life (add) or ends, and around a change of its place. Either it is done or nothing has
// changed.
void Model::Enrol(int tag, const Entity& head, bool add) {
  // The attribute is read from the table, not from the head, so the record must stand in its slot
  // when this is called.
  const Attribute* const attribute = Find<Attribute>(tag);
  if (attribute) EnrolAttribute(tag, *attribute, add);
  Partition* const partition = FindPartition(head.partition);
  if (!partition) return;
  // A body has its own tag as body, a loose entity has 0. What lies in another body is in neither
  // list.
  if (head.body != 0 && head.body != tag) return;
  std::set<int>& list = head.body == tag ? partition->bodies : partition->loose;
  if (!add) {
    TakeOut(list, tag);
    return;
  }
  try {
    PutIn(list, tag);
  } catch (const std::bad_alloc&) {
    if (attribute) EnrolAttribute(tag, *attribute, false);
    throw;
  }
}

// Done or refused. What has been swapped can always be swapped back.
void Model::Swap(Saved& saved) {
  // Going to a mark can bring back an entity whose page has been released, so the page may have to
  // be made anew.
  Slot& slot = NeedSlot(saved.tag);
  // After the swap these point at storage that holds the other record, so they are then just
  // tested for null and the head is fetched again.
  const Entity *const old = HeadOf(slot.record), *const next = HeadOf(saved.record);
  const bool staysInPlace = old && next && slot.record.index() == saved.record.index() &&
                            old->partition == next->partition && old->body == next->body;
  Tell(saved.tag, slot.record);
  Tell(saved.tag, saved.record);
  if (old && !staysInPlace) Enrol(saved.tag, *old, false);
  std::swap(slot.record, saved.record);
  if (next && !staysInPlace) {
    try {
      Enrol(saved.tag, *HeadOf(slot.record), true);
    } catch (const std::bad_alloc&) {
      std::swap(slot.record, saved.record);
      if (old) Enrol(saved.tag, *HeadOf(slot.record), true);
      throw;
    }
  }
  // Stamps count up from 1, so 0 makes the next edit save the record again.
  slot.stamp = 0;
  // Undoing a creation gives -1, undoing an erasure 1, undoing an edit 0.
  const int change = (next != nullptr) - (old != nullptr);
  Page& page = *PageOf(saved.tag);
  page.live += change;
  if (change < 0 && page.live == 0) NoteEmptied(emptied_, saved.tag);
  ++swaps_;
}

void Model::Save(int tag) {
  Slot& slot = *SlotOf(tag);
  if (slot.stamp == stamp_) return;
  open_.push_back({tag, HeadOf(slot.record)->partition, slot.record});
  // Set once the copy is in the journal. A slot stamped before a failed copy would be written on
  // with nothing to go back to.
  slot.stamp = stamp_;
  Tell(tag, slot.record);
}

int Model::Put(int partition, Record record) {
  const int tag = NewTag();
  Entity& head = *HeadOf(record);
  head.partition = partition;
  if (std::holds_alternative<Body>(record)) head.body = tag;
  head.revision = ++clock_;
  Slot& slot = NeedSlot(tag);
  // The empty record is what undoing puts back. The stamp below keeps edits in this stretch from
  // saving the new entity again.
  open_.push_back({tag, head.partition, {}});
  slot.record = std::move(record);
  slot.stamp = stamp_;
  try {
    Enrol(tag, *HeadOf(slot.record), true);
  } catch (const std::bad_alloc&) {
    // The journal entry stays: swapping empty with empty changes nothing, and the page has not
    // counted the entity yet.
    slot = {};
    throw;
  }
  Tell(tag, slot.record);
  ++PageOf(tag)->live;
  return tag;
}

Entity& Model::EditHead(int tag) {
  if (!IsLive(tag)) throw Refusal{BX::Error::WrongEntity};
  Save(tag);
  return *HeadOf(SlotOf(tag)->record);
}

void Model::Erase(int tag) {
  const Entity& head = EditHead(tag);
  // This may throw, so it stands before the lists and the record change.
  MakeRoomForSpare();
  Enrol(tag, head, false);
  SlotOf(tag)->record = {};
  if (--PageOf(tag)->live == 0) NoteEmptied(emptied_, tag);
}

void Model::Place(int tag, int partition, int body) {
  Entity& head = EditHead(tag);
  MakeRoomForSpare();
  // The lists are chosen by partition and body, so the entity leaves them under the old values and
  // enters them under the new.
  Enrol(tag, head, false);
  const int oldPartition = std::exchange(head.partition, partition), oldBody = std::exchange(head.body, body);
  try {
    Enrol(tag, head, true);
  } catch (const std::bad_alloc&) {
    head.partition = oldPartition;
    head.body = oldBody;
    Enrol(tag, head, true);
    throw;
  }
}

void Model::MoveBody(int body, const std::vector<int>& content, int partition) {
  const int from = Get<Body>(body).partition;
  if (from == partition) return;
  // Called for its refusal: an unknown target must fail before anything is noted.
  GetPartition(partition);
  if (GetPartition(from).LayElsewhere({content.begin(), content.end()}, body)) throw Refusal{BX::Error::CannotDo};
  // Noted before the first Place, so that it carries the journal position of the first record it
  // covers and UndoTo drops it with them.
  moves_.push_back({open_.size(), body, from, partition, content});
  for (const int tag : content) Place(tag, partition, body);
}

// Between calls. Pages that were emptied stay until no reference into them can be held.
void Model::ReleasePages() {
  for (const int tag : emptied_) {
    const Page* const page = PageOf(tag);
    // A page can be noted twice, or have been filled again since.
    if (!page || page->live > 0) continue;
    std::unique_ptr<Shelf>& shelf = shelves_[static_cast<std::size_t>(tag / kPageSize / kShelfSize)];
    shelf->pages[static_cast<std::size_t>(tag / kPageSize % kShelfSize)].reset();
    --pageCount_;
    if (--shelf->used == 0) shelf.reset();
  }
  emptied_.clear();
  if (SparePlaces().size() > kSparePlacesBetweenCalls) SparePlaces().resize(kSparePlacesBetweenCalls);
  static std::size_t listsToClean = 1024;
  if (attributes_.size() < listsToClean) return;
  std::erase_if(attributes_, [](const auto& list) { return list.second.empty(); });
  // With 1200 lists left the next cleaning waits for 3424, which spreads its cost over many calls.
  listsToClean = 2 * attributes_.size() + 1024;
}

std::size_t Model::Savepoint() {
  // A record already saved in this call is saved again at its next edit, since undoing to this
  // point needs its state here, not the older one.
  ++stamp_;
  return open_.size();
}

void Model::UndoTo(std::size_t savepoint) {
  while (open_.size() > savepoint) {
    // An entry is removed after its swap has succeeded, so a failure leaves it in the journal.
    Swap(open_.back());
    open_.pop_back();
  }
  std::erase_if(moves_, [&](const Move& move) { return move.at >= savepoint; });
  ++stamp_;
}

// Of all bodies in which something was written.
void Model::RenewVersions() {
  static std::uint64_t newest = 0;  // none comes again, in no other session either
  const std::uint64_t last = newest;
  int renewed = 0;                                  // mostly all lies in one
  for (std::size_t i = 0; i < open_.size(); ++i) {  // the list grows by the bodies
    // An entity moved from body 7 to body 9 renews both. A body that has been erased finds no
    // record and is passed over.
    const Entity *const before = HeadOf(open_[i].record), *const now = Head(open_[i].tag);
    for (const int body : {before ? before->body : 0, now ? now->body : 0}) {
      if (body == renewed) continue;
      const Body* const record = Find<Body>(body);
      // A version above the last one was given in this pass, so no body is renewed twice.
      if (record && record->version <= last) Edit<Body>(body).version = ++newest;
      renewed = body;
    }
  }
}

// When there is no memory for it, the call is undone as a whole. What a partition has got by then does no harm: it is
// the state that the entities go back to.
void Model::Commit() {
  // Comes first because it may itself write to the journal.
  RenewVersions();
  std::set<int> moved;
  for (const Move& move : moves_) moved.insert(move.tags.begin(), move.tags.end());
  for (const Saved& saved : open_) {
    // Moved tags are left out: they count as created in the new partition, and the old one forgets
    // them.
    Partition* const partition = moved.contains(saved.tag) ? nullptr : FindPartition(saved.partition);
    if (partition && partition->HasMarks()) partition->Add(saved);
  }
  for (const Move& move : moves_) {
    for (const int tag : move.tags) GetPartition(move.to).Add({tag, move.to, {}});
  }
  // For a body moved from 3 to 5 and on to 8, this also takes out what was just added to 5, so all
  // adding comes first.
  for (const Move& move : moves_) {
    GetPartition(move.from).Forget({move.tags.begin(), move.tags.end()}, move.body);
  }
  // Until here the journal is whole, so a call that runs out of memory above can still be undone.
  open_.clear();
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
  const Partition& partition = GetPartition(tag);
  if (tag == current_) throw Refusal{BX::Error::InUse};
  std::vector<int> inBodies;
  // The contents are gathered before the first record goes, so a lack of memory here leaves the
  // partition as it was.
  for (const int body : partition.bodies) {
    const std::vector<int> content = ContentOf(*this, body);
    inBodies.insert(inBodies.end(), content.begin(), content.end());
  }
  for (const int entity : inBodies) Discard(entity);
  // Discard does not touch the partition's lists, so this one can be walked while its entities go.
  for (const int entity : partition.loose) Discard(entity);
  std::erase_if(marks_, [&](const auto& mark) { return mark.second.partition == tag; });
  partitions_.erase(tag);
  ReleasePages();
}

void Model::Discard(int tag) {
  Slot& slot = *SlotOf(tag);
  Tell(tag, slot.record);
  if (const Attribute* const attribute = Find<Attribute>(tag)) EnrolAttribute(tag, *attribute, false);
  slot = {};
  if (--PageOf(tag)->live == 0) emptied_.push_back(tag);
}

// The key has the body before the definition, the other way round than the parameters. An empty
// list may be dropped between calls.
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

// A deleted mark that is still needed in the tree has tag 0 and counts as missing.
const Mark* Model::FindMark(int tag) const {
  const auto found = marks_.find(tag);
  return found == marks_.end() || found->second.tag == 0 ? nullptr : &found->second;
}

Mark& Model::GetMark(int tag) {
  const Mark* const found = FindMark(tag);
  if (!found) throw Refusal{BX::Error::WrongEntity};
  return const_cast<Mark&>(*found);
}

// Marks and entities share one counter, so the mark's tag is above that of any entity made before
// it. Partition::Add builds on that.
int Model::MakeMark(int partition) {
  const int tag = NewTag();
  GetPartition(partition).MakeMark(tag);
  return tag;
}

void Model::GoTo(int mark) {
  Mark& target = GetMark(mark);
  GetPartition(target.partition).GoTo(&target);
  // Rolling back past creations can leave pages without a live record.
  ReleasePages();
  ++stamp_;
}

void Model::DeleteMark(int mark) {
  Mark& target = GetMark(mark);
  GetPartition(target.partition).Delete(&target);
}

}  // namespace kernel
