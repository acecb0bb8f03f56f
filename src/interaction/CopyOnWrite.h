#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

namespace VOVERAD019 {

template <class T>
concept List = requires {
  typename T::value_type;
};

template <class T>
class SharedBlocks {};  // what is no list stays whole

// A list in blocks that lists with the same elements share. A block ends where its last element says so: what two lists
// have in common falls into the same blocks, whatever stands before it.
template <List T>
class SharedBlocks<T> {
 public:
  SharedBlocks() = default;
  // Takes the blocks over that `other` has too.
  SharedBlocks(const T& list, const SharedBlocks& other) {
    auto next = other.blocks_.begin();
    Block block;
    const auto close = [&] {
      const auto isSame = [&block](const auto& known) { return *known == block; };
      auto found = std::find_if(next, other.blocks_.end(), isSame);
      if (found == other.blocks_.end()) found = std::find_if(other.blocks_.begin(), next, isSame);
      const bool isKnown = found != other.blocks_.end() && isSame(*found);
      blocks_.push_back(isKnown ? *found : std::make_shared<const Block>(block));
      if (isKnown) next = found + 1;
      block.clear();
    };
    for (const auto& element : list) {
      block.push_back(element);
      if (EndsBlock(element)) close();
    }
    if (!block.empty()) close();
  }

  T Join() const {
    T list;
    for (const auto& block : blocks_) {
      for (const Element& element : *block) list.insert(list.end(), element);
    }
    return list;
  }

 private:
  using Element = typename T::value_type;
  using Block = std::vector<Element>;

  template <class Key>
  static std::size_t Hash(const Key& key) {
    if constexpr (requires { key.second; }) {
      if constexpr (std::is_pointer_v<decltype(key.second)>) {
        return Hash(key.second);
      } else {
        return Hash(key.first);
      }
    } else if constexpr (requires { key.entity; }) {
      return Hash(key.entity);
    } else if constexpr (requires { key.tag(); }) {
      return Hash(key.tag());
    } else {
      return std::hash<Key>()(key);
    }
  }
  // One in 128 does, whatever the elements are.
  static bool EndsBlock(const Element& element) { return std::uint64_t{Hash(element)} * 0x9E3779B97F4A7C15 >> 57 == 0; }

  std::vector<std::shared_ptr<const Block>> blocks_;
};

// A value that its copies share until one of them is edited. Undo copies of long lists cost nothing until the list
// changes, and no more than the change once they are packed.
template <class T>
class CopyOnWrite {
 public:
  CopyOnWrite() = default;
  CopyOnWrite(const CopyOnWrite& other) : version_(other.version_) {}
  CopyOnWrite& operator=(const CopyOnWrite& other) {
    if (version_ != other.version_) MoveTo(other.version_);
    return *this;
  }

  const T& operator*() const {
    static const T empty{};
    return version_ ? *version_->Whole() : empty;
  }
  const T* operator->() const { return &**this; }

  // The value as it is now, for as long as it is held. Null while there is none.
  std::shared_ptr<const T> Share() const { return version_ ? version_->Whole() : nullptr; }

  T& Edit() {
    if (!version_) {
      version_ = std::make_shared<Version>(std::make_shared<T>());
    } else if (version_.use_count() > 1 || version_->Whole().use_count() > 1) {
      MoveTo(std::make_shared<Version>(std::make_shared<T>(*version_->Whole())));
    }
    return *version_->Whole();
  }

  // Packs what copies still hold of the lists that this one has been. Nobody may be walking one of them.
  void PackFormer() requires List<T> {
    if (!past_) return;
    for (const std::weak_ptr<Version>& left : std::exchange(past_->left, {})) {
      const std::shared_ptr<Version> version = left.lock();
      if (version && version != version_) version->Pack(past_->packed);
    }
  }

 private:
  // Whole or packed. A packed one becomes whole when it is read.
  class Version {
   public:
    explicit Version(std::shared_ptr<T> whole) : whole_(std::move(whole)) {}

    const std::shared_ptr<T>& Whole() {
      if constexpr (List<T>) {
        if (!whole_) {
          whole_ = std::make_shared<T>(packed_.Join());
          packed_ = {};
        }
      }
      return whole_;
    }
    void Pack(SharedBlocks<T>& latest) requires List<T> {
      if (!whole_) return;
      latest = packed_ = SharedBlocks<T>(*whole_, latest);
      whole_.reset();
    }

   private:
    std::shared_ptr<T> whole_;
    SharedBlocks<T> packed_;
  };
  struct Past {
    std::vector<std::weak_ptr<Version>> left;  // since the last packing
    SharedBlocks<T> packed;                    // the latest, which the next one takes over where it can
  };

  void MoveTo(std::shared_ptr<Version> next) {
    if (version_.use_count() > 1) {
      if (!past_) past_ = std::make_unique<Past>();
      std::erase_if(past_->left, [](const auto& version) { return version.expired(); });
      past_->left.push_back(version_);
    }
    version_ = std::move(next);
  }

  std::shared_ptr<Version> version_;
  std::unique_ptr<Past> past_;
};

}  // namespace VOVERAD019
