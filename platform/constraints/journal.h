#pragma once

#include <concepts>
#include <string>

#include "constraints/nodes.h"

namespace QS3X160000 {

// Writes what is asked of the library, one line a request, to find out what happened before a crash.
class Journal {
 public:
  bool IsOpen() const { return file_.stream != nullptr; }
  void Open(const QS3X_file& file);
  void Close();
  void Flush();

  void Begin(const char* request);
  void End();
  void Note(const Node& node, const Shape& shape);  // a start shape that the application told

  template <class T>
  void Put(T const& value) {
    if constexpr (std::is_pointer_v<T> && std::derived_from<std::remove_cv_t<std::remove_pointer_t<T>>, Node>) {
      PutNode(value);
    } else if constexpr (std::is_enum_v<T> || std::integral<T>) {
      PutNumber(static_cast<int>(value));
    } else if constexpr (std::floating_point<T>) {
      PutNumber(static_cast<double>(value));
    } else if constexpr (std::convertible_to<T, const char*>) {
      PutText(value);
    } else {
      for (const auto& item : value) Put(item);
    }
  }
  void PutWord(const char* word);

 private:
  void PutNode(const Node* node);
  void PutNumber(int number);
  void PutNumber(double number);
  void PutText(const char* text);
  void Write();

  QS3X_file file_;
  std::string line_;
};

// A request: its name and arguments when it begins, its answer when it ends.
class Request {
 public:
  template <class... Args>
  Request(Journal& journal, const char* name, const Args&... args) : journal_(journal.IsOpen() ? &journal : nullptr) {
    if (!journal_) return;
    journal_->Begin(name);
    (journal_->Put(args), ...);
  }
  ~Request() {
    if (journal_) journal_->End();
  }
  Request(const Request&) = delete;
  Request& operator=(const Request&) = delete;

  template <class T>
  T Answer(T const& answer) {
    if (journal_) journal_->PutWord("->"), journal_->Put(answer);
    return answer;
  }

 private:
  Journal* journal_;
};

}  // namespace QS3X160000
