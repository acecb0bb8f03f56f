#pragma once

#include <concepts>
#include <string>

#include "constraints/nodes.h"

namespace QS3X160000 {

// Writes what is asked of the library, one line a request, to find out what happened before a crash.
class Journal {
 public:
  bool IsOpen() const { return file_.stream != nullptr; }
  void Open(QS3X_file const& file);
  void Close();
  void Flush();

  void Begin(char const* request);
  void End();
  void Note(Node const& node, Shape const& shape);  // a start shape that the application told

  template <class T>
  void Put(T const& value) {
    if constexpr (std::is_pointer_v<T> && std::derived_from<std::remove_cv_t<std::remove_pointer_t<T>>, Node>) {
      PutNode(value);
    } else if constexpr (std::is_enum_v<T> || std::integral<T>) {
      PutNumber(static_cast<int>(value));
    } else if constexpr (std::floating_point<T>) {
      PutNumber(static_cast<double>(value));
    } else if constexpr (std::convertible_to<T, char const*>) {
      PutText(value);
    } else {
      for (auto const& item : value) Put(item);
    }
  }
  void PutWord(char const* word);

 private:
  void PutNode(Node const* node);
  void PutNumber(int number);
  void PutNumber(double number);
  void PutText(char const* text);
  void Write();

  QS3X_file file_;
  std::string line_;
};

// A request: its name and arguments when it begins, its answer when it ends.
class Request {
 public:
  template <class... Args>
  Request(Journal& journal, char const* name, Args const&... args) : journal_(journal.IsOpen() ? &journal : nullptr) {
    if (!journal_) return;
    journal_->Begin(name);
    (journal_->Put(args), ...);
  }
  ~Request() {
    if (journal_) journal_->End();
  }
  Request(Request const&) = delete;
  Request& operator=(Request const&) = delete;

  template <class T>
  T Answer(T const& answer) {
    if (journal_) journal_->PutWord("->"), journal_->Put(answer);
    return answer;
  }

 private:
  Journal* journal_;
};

}  // namespace QS3X160000
