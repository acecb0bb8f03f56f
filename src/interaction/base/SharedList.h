#pragma once

#include <algorithm>
#include <bit>
#include <compare>
#include <cstddef>
#include <functional>
#include <iterator>
#include <memory>
#include <new>
#include <ranges>
#include <span>
#include <type_traits>
#include <utility>
#include <vector>

namespace VOVERAD019 {

// A list in blocks that its copies share. A copy costs nothing, and a change of a list of any length copies only the
// few blocks on the way to its place. What comes and goes at the end mostly copies none: a list knows how much of its
// last block is its own, and what stands behind that belongs to other copies. So undo can keep a copy for each mark,
// and who walks a copy may change the list meanwhile.
template <class T>
class SharedBlocks {
 public:
  using Element = T;

  std::size_t size() const { return root_ ? size_ : 0; }
  bool empty() const { return !root_; }
  bool IsSame(const SharedBlocks& other) const { return root_ == other.root_ && size_ == other.size_; }

  void Insert(std::size_t index, T element);
  void Erase(std::size_t index);
  T& Edit(std::size_t index);

 private:
  static constexpr std::size_t kRoom = 32;  // in a block

  struct Block;
  using Shared = std::shared_ptr<Block>;
  struct Branch {
    std::size_t end;  // behind its last element, counted from the first one below the parent; not kept of the last one
    Shared block;
  };
  using Branches = std::vector<Branch>;
  // Holds elements, or what is below it. Never empty.
  struct Block {
    std::vector<T> elements;
    Branches below;
  };

 public:
  // A block as a list has it: with so many elements in it or below it.
  struct Part {
    Block* block;
    std::size_t start, size;
  };
  Part Whole() const { return {root_.get(), 0, size_}; }
  // Elements that lie side by side, the first one at the start.
  struct Run {
    const T* elements = nullptr;
    std::size_t start = 0, size = 0;
  };
  static Run RunAt(Part list, std::size_t index);
  // The first element that is not before the place looked for, and the run that it is in or behind; all those before it
  // stand in front.
  template <class IsBefore>
  std::pair<std::size_t, Run> PartitionPoint(const IsBefore& isBefore) const;

 private:
  static std::size_t RoomTaken(const Block& block, std::size_t size) {
    return block.below.empty() ? size : block.below.size();
  }
  // The branch of the element, the last one for what comes behind all.
  template <class List>
  static auto BranchOf(List& branches, std::size_t index) {
    return std::upper_bound(branches.begin(), std::prev(branches.end()), index,
                            [](std::size_t place, const Branch& branch) { return place < branch.end; });
  }
  // The parent has so many elements.
  static Part PartOf(const Branches& branches, typename Branches::const_iterator branch, std::size_t size) {
    const std::size_t start = branch == branches.begin() ? 0 : std::prev(branch)->end;
    return {branch->block.get(), start, (std::next(branch) == branches.end() ? size : branch->end) - start};
  }
  Part LastPart() const;

  static Block& Own(Shared& block, std::size_t size);
  static void Insert(Shared& block, std::size_t size, std::size_t index, T&& element);
  static void Erase(Shared& block, std::size_t size, std::size_t index);
  static void Divide(Branches& branches, std::size_t size, typename Branches::iterator branch, bool isAtEnd);
  static void JoinWithNext(Branches& branches, std::size_t size, typename Branches::iterator branch);

  Shared root_;           // null when the list is empty
  std::size_t size_ = 0;  // of no meaning without blocks
};

template <class T>
auto SharedBlocks<T>::RunAt(Part list, std::size_t index) -> Run {
  std::size_t start = 0;
  while (!list.block->below.empty()) {
    const Branches& below = list.block->below;
    list = PartOf(below, BranchOf(below, index - start), list.size);
    start += list.start;
  }
  return {list.block->elements.data(), start, list.size};
}

template <class T>
template <class IsBefore>
auto SharedBlocks<T>::PartitionPoint(const IsBefore& isBefore) const -> std::pair<std::size_t, Run> {
  if (empty()) return {};
  const auto startsBefore = [&](const Branch& branch) {
    const Block* first = branch.block.get();
    while (!first->below.empty()) first = first->below.front().block.get();
    return isBefore(first->elements.front());
  };
  Part part = Whole();
  std::size_t start = 0;
  while (!part.block->below.empty()) {
    const Branches& below = part.block->below;
    const auto behind = std::partition_point(std::next(below.begin()), below.end(), startsBefore);
    part = PartOf(below, std::prev(behind), part.size);
    start += part.start;
  }
  const std::span<const T> elements(part.block->elements.data(), part.size);
  const auto found = std::ranges::partition_point(elements, isBefore);
  return {start + static_cast<std::size_t>(found - elements.begin()), {elements.data(), start, part.size}};
}

template <class T>
auto SharedBlocks<T>::LastPart() const -> Part {
  Part part = Whole();
  while (!part.block->below.empty()) {
    part = PartOf(part.block->below, std::prev(part.block->below.end()), part.size);
  }
  return part;
}

// From now on the block is this list's alone, and whole.
template <class T>
auto SharedBlocks<T>::Own(Shared& block, std::size_t size) -> Block& {
  std::vector<T>& elements = block->elements;
  const auto end = elements.begin() + static_cast<std::ptrdiff_t>(block->below.empty() ? size : 0);
  if (block.use_count() == 1) {
    elements.erase(end, elements.end());
    return *block;
  }
  const auto own = std::make_shared<Block>();
  if (block->below.empty()) own->elements.reserve(std::min(kRoom, std::bit_ceil(size + 1)));
  own->elements.assign(elements.begin(), end);
  own->below = block->below;
  block = own;
  return *block;
}

template <class T>
void SharedBlocks<T>::Insert(std::size_t index, T element) {
  if (empty()) {
    const auto first = std::make_shared<Block>();
    first->elements.push_back(std::move(element));
    root_ = first;
    size_ = 1;
    return;
  }
  if (index == size_) {
    const Part last = LastPart();
    std::vector<T>& elements = last.block->elements;
    if (elements.size() == last.size && last.size < std::min(kRoom, elements.capacity())) {
      elements.push_back(std::move(element));
      ++size_;
      return;
    }
  }
  if (RoomTaken(*root_, size_) == kRoom) {
    const auto above = std::make_shared<Block>();
    above->below.push_back({size_, root_});
    root_ = above;
  }
  Insert(root_, size_, index, std::move(element));
  ++size_;
}

// The block has room. Its list is whole at any moment at which memory can be short.
template <class T>
void SharedBlocks<T>::Insert(Shared& block, std::size_t size, std::size_t index, T&& element) {
  auto& [elements, below] = Own(block, size);
  if (below.empty()) {
    elements.insert(elements.begin() + static_cast<std::ptrdiff_t>(index), std::move(element));
    return;
  }
  auto branch = BranchOf(below, index);
  if (RoomTaken(*branch->block, PartOf(below, branch, size).size) == kRoom) {
    Divide(below, size, branch, index == size);
    branch = BranchOf(below, index);
  }
  const Part part = PartOf(below, branch, size);
  Insert(branch->block, part.size, index - part.start, std::move(element));
  for (; branch != below.end(); ++branch) ++branch->end;
}

// In the middle. A list that grows at its end leaves full blocks behind.
template <class T>
void SharedBlocks<T>::Divide(Branches& branches, std::size_t size, typename Branches::iterator branch, bool isAtEnd) {
  const Part part = PartOf(branches, branch, size);
  const std::ptrdiff_t position = branch - branches.begin(), kept = isAtEnd ? kRoom - 1 : kRoom / 2;
  const auto behind = std::make_shared<Block>();
  branches.reserve(kRoom);
  branch = branches.begin() + position;
  auto& [elements, below] = Own(branch->block, part.size);
  std::size_t middle = kept;
  if (below.empty()) {
    behind->elements.assign(elements.begin() + kept, elements.end());
    elements.erase(elements.begin() + kept, elements.end());
  } else {
    middle = below[kept - 1].end;
    behind->below.assign(below.begin() + kept, below.end());
    for (Branch& moved : behind->below) moved.end -= middle;
    below.erase(below.begin() + kept, below.end());
  }
  branch->end = part.start + middle;
  branches.insert(std::next(branch), {part.start + part.size, behind});
}

template <class T>
void SharedBlocks<T>::Erase(std::size_t index) {
  if (size_ == 1) {
    root_ = nullptr;
    return;
  }
  if (index + 1 < size_ || LastPart().size == 1) {
    Erase(root_, size_, index);
    while (root_->below.size() == 1) root_ = Shared(root_->below.front().block);
  }
  --size_;
}

// Leaves at least one element.
template <class T>
void SharedBlocks<T>::Erase(Shared& block, std::size_t size, std::size_t index) {
  auto& [elements, below] = Own(block, size);
  if (below.empty()) {
    elements.erase(elements.begin() + static_cast<std::ptrdiff_t>(index));
    return;
  }
  const auto branch = BranchOf(below, index);
  const Part part = PartOf(below, branch, size);
  if (part.size > 1) Erase(branch->block, part.size, index - part.start);
  for (auto later = branch; later != below.end(); ++later) --later->end;
  if (part.size == 1) {
    below.erase(branch);
  } else {
    const bool isLast = std::next(branch) == below.end() && branch != below.begin();
    JoinWithNext(below, size - 1, isLast ? std::prev(branch) : branch);
  }
}

// When they are less than half full together. Where there is no memory for it, they stay as they are.
template <class T>
void SharedBlocks<T>::JoinWithNext(Branches& branches, std::size_t size, typename Branches::iterator branch) try {
  const auto next = std::next(branch);
  if (next == branches.end()) return;
  const Part part = PartOf(branches, branch, size), more = PartOf(branches, next, size);
  if (RoomTaken(*part.block, part.size) + RoomTaken(*more.block, more.size) > kRoom / 2) return;
  auto& [elements, below] = Own(branch->block, part.size);
  if (below.empty()) {
    const auto first = more.block->elements.begin();
    elements.insert(elements.end(), first, first + static_cast<std::ptrdiff_t>(more.size));
  } else {
    below.reserve(kRoom);
    below.back().end = part.size;
    for (const Branch& moved : more.block->below) below.push_back({part.size + moved.end, moved.block});
  }
  branch->end = next->end;
  branches.erase(next);
} catch (const std::bad_alloc&) {
}

template <class T>
T& SharedBlocks<T>::Edit(std::size_t index) {
  std::size_t size = size_;
  Shared* block = &root_;
  while (!Own(*block, size).below.empty()) {
    Branches& below = (*block)->below;
    const auto branch = BranchOf(below, index);
    const Part part = PartOf(below, branch, size);
    index -= part.start;
    size = part.size;
    block = &branch->block;
  }
  return (*block)->elements[index];
}

// Pointers are all alike: one code, compiled once, keeps lists of any.
extern template class SharedBlocks<void*>;

// A shared list with the type of its elements.
template <class T>
class SharedList {
  static constexpr bool kHoldsPointers = std::is_pointer_v<T>;
  using Blocks = SharedBlocks<std::conditional_t<kHoldsPointers, void*, T>>;

 public:
  class const_iterator;
  using iterator = const_iterator;
  using value_type = T;
  using const_reference = std::conditional_t<kHoldsPointers, T, const T&>;

  SharedList() = default;
  template <std::input_iterator Iterator>
  SharedList(Iterator first, Iterator last) {
    for (; first != last; ++first) push_back(*first);
  }
  explicit SharedList(const std::vector<T>& elements) : SharedList(elements.begin(), elements.end()) {}
  operator std::vector<T>() const { return {begin(), end()}; }

  std::size_t size() const { return blocks_.size(); }
  bool empty() const { return blocks_.empty(); }
  const_iterator begin() const { return {*this, 0}; }
  const_iterator end() const { return {*this, size()}; }
  auto rbegin() const { return std::reverse_iterator(end()); }
  auto rend() const { return std::reverse_iterator(begin()); }
  const_reference operator[](std::size_t index) const { return begin()[static_cast<std::ptrdiff_t>(index)]; }
  const_reference front() const { return *begin(); }
  const_reference back() const { return *std::prev(end()); }
  // The first element that is not before the place looked for; all those before it stand in front.
  template <class IsBefore>
  const_iterator PartitionPoint(const IsBefore& isBefore) const {
    const auto [index, run] = blocks_.PartitionPoint([&](const auto& element) { return isBefore(Typed(element)); });
    return {*this, index, run};
  }

  bool operator==(const SharedList& other) const {
    return blocks_.IsSame(other.blocks_) || std::ranges::equal(*this, other);
  }

  void push_back(T element) { blocks_.Insert(size(), std::move(element)); }
  void insert(const const_iterator& before, T element) { blocks_.Insert(before.index_, std::move(element)); }
  void erase(const const_iterator& element) { blocks_.Erase(element.index_); }
  // Leaves it in its place.
  void Replace(const const_iterator& element, T by) { blocks_.Edit(element.index_) = std::move(by); }
  void clear() { blocks_ = {}; }

 private:
  static const_reference Typed(const typename Blocks::Element& element) {
    if constexpr (kHoldsPointers) {
      return static_cast<T>(element);
    } else {
      return element;
    }
  }

  Blocks blocks_;
};

template <class T>
class SharedList<T>::const_iterator {
 public:
  using iterator_category = std::random_access_iterator_tag;
  using value_type = T;
  using difference_type = std::ptrdiff_t;
  using pointer = const T*;
  using reference = const_reference;

  const_iterator() = default;
  const_iterator(const SharedList& list, std::size_t index, const typename Blocks::Run& run = {})
      : list_(list.blocks_.Whole()), index_(index), run_(run) {}

  reference operator*() const {
    if (index_ - run_.start >= run_.size) run_ = Blocks::RunAt(list_, index_);
    return Typed(run_.elements[index_ - run_.start]);
  }
  pointer operator->() const { return &**this; }
  reference operator[](difference_type distance) const { return *(*this + distance); }

  const_iterator& operator+=(difference_type distance) {
    index_ += static_cast<std::size_t>(distance);
    return *this;
  }
  const_iterator& operator-=(difference_type distance) { return *this += -distance; }
  const_iterator& operator++() { return *this += 1; }
  const_iterator& operator--() { return *this -= 1; }
  const_iterator operator++(int) { return std::exchange(*this, *this + 1); }
  const_iterator operator--(int) { return std::exchange(*this, *this - 1); }
  friend const_iterator operator+(const_iterator at, difference_type distance) { return at += distance; }
  friend const_iterator operator+(difference_type distance, const_iterator at) { return at += distance; }
  friend const_iterator operator-(const_iterator at, difference_type distance) { return at -= distance; }
  friend difference_type operator-(const const_iterator& a, const const_iterator& b) {
    return static_cast<difference_type>(a.index_) - static_cast<difference_type>(b.index_);
  }
  bool operator==(const const_iterator& other) const { return index_ == other.index_; }
  auto operator<=>(const const_iterator& other) const { return index_ <=> other.index_; }

 private:
  friend SharedList;

  typename Blocks::Part list_{};
  std::size_t index_ = 0;
  mutable typename Blocks::Run run_;  // that was read last
};

struct KeyOfEntry {
  const auto& operator()(const auto& entry) const { return entry.first; }
};

// A shared list in the order of its keys. Elements with the same key stand as they came.
template <class T, class Less = std::less<>, class KeyOf = std::identity>
class SharedOrder : public SharedList<T> {
 public:
  using typename SharedList<T>::const_iterator;
  using SharedList<T>::end;

  template <class Key>
  std::ranges::subrange<const_iterator> EqualRange(const Key& key) const {
    const auto isNotBehind = [&](const T& element) { return !Less()(key, KeyOf()(element)); };
    const const_iterator first = Find(key);
    if (first == end()) return {first, first};
    const const_iterator next = std::next(first);  // mostly there is one
    const bool isOne = next == end() || Less()(key, KeyOf()(*next));
    return {first, isOne ? next : this->PartitionPoint(isNotBehind)};
  }
  // The first with the key, or the end.
  template <class Key>
  const_iterator Find(const Key& key) const {
    const const_iterator found = this->PartitionPoint([&](const T& other) { return Less()(KeyOf()(other), key); });
    return found == end() || Less()(key, KeyOf()(*found)) ? end() : found;
  }
  template <class Key>
  bool contains(const Key& key) const {
    return Find(key) != end();
  }

  void Add(T element) {
    const auto isNotBehind = [&](const T& other) { return !Less()(KeyOf()(element), KeyOf()(other)); };
    const bool isLast = this->empty() || isNotBehind(this->back());  // as the newest mostly is
    this->insert(isLast ? end() : this->PartitionPoint(isNotBehind), std::move(element));
  }
  // Unless its key is there.
  void AddOnce(T element) {
    if (IsBehindAll(element) || !contains(KeyOf()(element))) Add(std::move(element));
  }
  // In place of the first with its key.
  void Set(T element) {
    const const_iterator found = IsBehindAll(element) ? end() : Find(KeyOf()(element));
    if (found == end()) {
      Add(std::move(element));
    } else {
      this->Replace(found, std::move(element));
    }
  }
  // Of several the first; nothing when there is none.
  template <class Key>
  void Remove(const Key& key) {
    if (const const_iterator found = Find(key); found != end()) this->erase(found);
  }

 private:
  bool IsBehindAll(const T& element) const { return this->empty() || Less()(KeyOf()(this->back()), KeyOf()(element)); }

  using SharedList<T>::push_back;
  using SharedList<T>::insert;
};

}  // namespace VOVERAD019

// Whoever holds the list keeps what its iterators read.
template <class T>
inline constexpr bool std::ranges::enable_borrowed_range<VOVERAD019::SharedList<T>> = true;
