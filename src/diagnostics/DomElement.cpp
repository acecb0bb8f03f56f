/*
 * Keeps an XML tree as nodes that are shared by handles. A node owns its children through the
 * handles in its content list, which also holds texts and raw sections in document order, while
 * the way back up is a plain pointer. That pointer has to be cleared whenever a child leaves its
 * parent or the parent dies, because a handle elsewhere may keep the child alive. An empty handle
 * is harmless: methods either test for the node first or go through GetContent and GetAttributes,
 * which then answer with an empty list.
 */
#include "diagnostics/DomElement.h"

#include <algorithm>

#include "common/StringHelpers.h"

namespace VOVERAD019 {

// GetParent turns the plain parent pointer back into a handle with shared_from_this, so a node has
// to be created by make_shared, as CreateTop does.
struct DomElementData : std::enable_shared_from_this<DomElementData> {
  std::string name;
  bool isDeclaration = false;
  // Does not own: an owning pointer here would form a cycle with the parent's content, and neither
  // node would ever be freed.
  DomElementData* parent = nullptr;
  std::vector<DomElement::Content> content;
  std::vector<DomElement::Attribute> attributes;

  ~DomElementData();
  void ReleaseChildrenTo(std::vector<DomElement>& released);
};

void DomElementData::ReleaseChildrenTo(std::vector<DomElement>& released) {
  for (DomElement::Content& item : content) {
    DomElement* const child = std::get_if<DomElement>(&item);
    if (!child) continue;
    // The child needs no null test, because AttachChild lets no empty element into the content.
    child->data_->parent = nullptr;
    try {
      released.push_back(std::move(*child));
    } catch (const std::bad_alloc&) {  // it ends with the content
    }
  }
  content.clear();
}

// One after the other and not by recursion: a file may nest its elements as deep as it likes.
DomElementData::~DomElementData() {
  std::vector<DomElement> released;
  ReleaseChildrenTo(released);
  while (!released.empty()) {
    const DomElement last = std::move(released.back());
    released.pop_back();
    // With a count of 1 this handle is the last, and the node dies at the end of the round. Its
    // children are moved out first, so its own destructor finds nothing to descend into: for a > b
    // > c, b hands over c and then ends empty. A node that is held elsewhere keeps its subtree.
    if (last.data_.use_count() == 1) last.data_->ReleaseChildrenTo(released);
  }
}

namespace {

template <class Kind>
int Count(const std::vector<DomElement::Content>& content) {
  return int(std::count_if(content.begin(), content.end(),
                           [](const DomElement::Content& item) { return std::holds_alternative<Kind>(item); }));
}

// Turns an index among items of one kind into a position in the whole content. In text, element,
// text, element, the element with index 1 is at position 3. An index that is negative or too large
// gives -1.
template <class Kind>
int PositionOf(const std::vector<DomElement::Content>& content, int index) {
  int position = 0;
  for (const DomElement::Content& item : content) {
    if (std::holds_alternative<Kind>(item) && index-- == 0) return position;
    ++position;
  }
  return -1;
}

}  // namespace

DomElement DomElement::CreateTop(const std::string& name, bool isDeclaration) {
  DomElement top;
  top.data_ = std::make_shared<DomElementData>();
  top.data_->name = name;
  top.data_->isDeclaration = isDeclaration;
  return top;
}

const std::string& DomElement::GetName() const {
  static const std::string none;
  return data_ ? data_->name : none;
}

bool DomElement::IsNamed(const std::string& name) const {
  return data_ && StringsEqualNoCase(data_->name.c_str(), name.c_str());
}

bool DomElement::IsDeclaration() const { return data_ && data_->isDeclaration; }

DomElement DomElement::GetParent() const {
  DomElement parent;
  // The pointer is cleared before the parent's node goes, so when it is set the parent is alive.
  if (data_ && data_->parent) parent.data_ = data_->parent->shared_from_this();
  return parent;
}

const std::vector<DomElement::Content>& DomElement::GetContent() const {
  static const std::vector<Content> none;
  return data_ ? data_->content : none;
}

DomElement DomElement::AddChild(const std::string& name, bool isDeclaration) {
  if (!data_) return {};
  const DomElement child = CreateTop(name, isDeclaration);
  AttachChild(child);
  return child;
}

void DomElement::AttachChild(DomElement child) {
  if (!data_ || !child.data_) return;
  // Release empties the handle it is called on, so it gets a temporary copy; this one keeps the
  // node alive while the old parent drops it. It must come before the new parent is set, as it
  // clears that pointer. An element must not be attached beneath itself, or ownership would run in
  // a circle.
  DomElement(child).Release();
  child.data_->parent = data_.get();
  data_->content.emplace_back(std::move(child));
}

void DomElement::AddText(const std::string& text) {
  if (data_) data_->content.emplace_back(text);
}

void DomElement::AddRawSection(const std::string& text, const std::string& opening, const std::string& closing) {
  if (data_) data_->content.emplace_back(DomRawSection{text, opening, closing});
}

int DomElement::ChildCount() const { return Count<DomElement>(GetContent()); }
int DomElement::TextCount() const { return Count<std::string>(GetContent()); }

int DomElement::ChildCountByName(const std::string& name) const {
  int count = 0, position = 0;
  while (!GetChild(name, &position).IsEmpty()) ++count;
  return count;
}

DomElement DomElement::GetChild(int index) const {
  const int position = PositionOf<DomElement>(GetContent(), index);
  return position < 0 ? DomElement() : std::get<DomElement>(GetContent()[position]);
}

// The position counts all content, not just elements, and changes only on a find. For text, a,
// text, a it goes from 0 to 2 to 4 and then stays, so content must not change between calls.
DomElement DomElement::GetChild(const std::string& name, int* position) const {
  const std::vector<Content>& content = GetContent();
  for (int i = position ? *position : 0; i < int(content.size()); ++i) {
    const DomElement* const child = std::get_if<DomElement>(&content[i]);
    if (!child || !child->IsNamed(name)) continue;
    if (position) *position = i + 1;
    return *child;
  }
  return {};
}

// The pointer is good only until the content changes.
const std::string* DomElement::GetText(int index) const {
  const int position = PositionOf<std::string>(GetContent(), index);
  return position < 0 ? nullptr : &std::get<std::string>(GetContent()[position]);
}

void DomElement::DeleteText(int index) {
  const int position = PositionOf<std::string>(GetContent(), index);
  if (position >= 0) data_->content.erase(data_->content.begin() + position);
}

void DomElement::DeleteChildren() {
  if (!data_) return;
  std::erase_if(data_->content, [](const Content& item) {
    const DomElement* const child = std::get_if<DomElement>(&item);
    // A handle elsewhere may outlive this parent. Texts and raw sections stay in the content.
    if (child) child->data_->parent = nullptr;
    return child;
  });
}

const std::vector<DomElement::Attribute>& DomElement::GetAttributes() const {
  static const std::vector<Attribute> none;
  return data_ ? data_->attributes : none;
}

void DomElement::AddAttribute(const std::string& name, const std::optional<std::string>& value) {
  if (data_) data_->attributes.push_back({name, value});
}

// A null answer covers both an absent and a bare attribute; with a position the two can be told
// apart, since it moves only when the name was found.
const std::string* DomElement::GetAttribute(const std::string& name, int* position) const {
  const std::vector<Attribute>& attributes = GetAttributes();
  for (int i = position ? *position : 0; i < int(attributes.size()); ++i) {
    if (!StringsEqualNoCase(attributes[i].name.c_str(), name.c_str())) continue;
    if (position) *position = i + 1;
    return attributes[i].value ? &*attributes[i].value : nullptr;
  }
  return nullptr;
}

void DomElement::DeleteAttribute(int index) {
  if (index >= 0 && index < AttributeCount()) data_->attributes.erase(data_->attributes.begin() + index);
}

void DomElement::Release() {
  if (data_ && data_->parent) {
    std::erase_if(data_->parent->content, [this](const Content& item) {
      const DomElement* const child = std::get_if<DomElement>(&item);
      // Compares the nodes, not their names, so a sibling of the same name stays.
      return child && *child == *this;
    });
    data_->parent = nullptr;
  }
  data_.reset();
}

}  // namespace VOVERAD019
