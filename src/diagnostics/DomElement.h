#pragma once

#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace VOVERAD019 {

struct DomElementData;

// A part of a document that is kept as it stands, such as a comment, with the tags around it.
struct DomRawSection {
  std::string text;
  std::string opening;
  std::string closing;
};

// Names one element of an XML document, or none. The element lives as long as its parent or a handle holds it. What is
// not found is the empty element, which answers nothing and ignores what is done to it. Names are found in any letter
// case; what is added comes last.
class DomElement {
 public:
  using Content = std::variant<DomElement, std::string, DomRawSection>;

  DomElement() = default;
  // Without a name, an element only holds others together.
  static DomElement CreateTop(const std::string& name, bool isDeclaration = false);

  bool IsEmpty() const { return !data_; }
  bool operator==(const DomElement&) const = default;
  const std::string& GetName() const;
  bool IsNamed(const std::string& name) const;
  bool IsDeclaration() const;
  DomElement GetParent() const;
  const std::vector<Content>& GetContent() const;  // in the order of the document

  DomElement AddChild(const std::string& name, bool isDeclaration = false);
  void AttachChild(DomElement child);  // takes it from its present parent
  void AddText(const std::string& text);
  void AddRawSection(const std::string& text, const std::string& opening = "<![CDATA[",
                     const std::string& closing = "]]>");

  int ChildCount() const;
  int ChildCountByName(const std::string& name) const;
  int TextCount() const;
  DomElement GetChild(int index) const;
  // Searches from the position on, which then stands behind what was found.
  DomElement GetChild(const std::string& name, int* position = nullptr) const;
  const std::string* GetText(int index) const;  // null: no such text
  void DeleteText(int index);
  void DeleteChildren();

  struct Attribute {
    std::string name;
    std::optional<std::string> value;  // none: written as a bare name
  };
  const std::vector<Attribute>& GetAttributes() const;
  int AttributeCount() const { return int(GetAttributes().size()); }
  void AddAttribute(const std::string& name, const std::optional<std::string>& value);
  const std::string* GetAttribute(const std::string& name, int* position = nullptr) const;  // null: absent or bare
  void DeleteAttribute(int index);

  // Takes the element out of its parent and lets go of it.
  void Release();

 private:
  friend struct DomElementData;

  std::shared_ptr<DomElementData> data_;
};

}  // namespace VOVERAD019
