/*
 * Builds one line of text a request in `line_` and hands it to the write function of the
 * application. A line that is not empty is a request still open: Begin starts it, the Put methods
 * append words, and End, a Note or a nested Begin writes it out. What the outer request adds after
 * that stands on a new line.
 */
#include "constraints/journal.h"

namespace QS3X160000 {
namespace {

char Initial(QS3X_VRM_all_node_types kind) { return "gdrevpR"[static_cast<int>(kind)]; }

}  // namespace

void QS3X_file_construct_full(QS3X_file& file, std::FILE* stream, QS3X_file::Write write, QS3X_file::Flush flush) {
  file = {stream, write, flush};
}

void Journal::Open(const QS3X_file& file) { file_ = file; }

void Journal::Close() {
  if (!IsOpen()) return;
  line_ = "end";
  Write();
  Flush();
  file_ = {};
}

void Journal::Flush() {
  if (IsOpen() && file_.flush) file_.flush(file_.stream);
}

void Journal::Begin(const char* request) {
  if (!line_.empty()) Write();  // a callback asks for more
  line_ = request;
}

void Journal::End() {
  if (!line_.empty()) Write();
}

// Stands on lines of its own, after what is known of the request.
void Journal::Note(const Node& node, const Shape& shape) {
  if (!line_.empty()) Write();
  line_ = " ";
  PutNode(&node);
  for (const Vec& part : {shape.point, shape.x, shape.z}) PutNumber(part.x), PutNumber(part.y), PutNumber(part.z);
  PutNumber(shape.a), PutNumber(shape.b);
  Write();
}

void Journal::PutWord(const char* word) {
  if (!line_.empty()) line_ += ' ';
  line_ += word;
}

void Journal::PutNode(const Node* node) {
  if (!node) return PutWord("null");
  // Adds only the space that parts it from the word before.
  PutWord("");
  line_ += Initial(node->kind) + std::to_string(node->id);
}

void Journal::PutNumber(int number) { PutWord(std::to_string(number).c_str()); }

void Journal::PutNumber(double number) {
  char text[32];
  // With 17 significant digits a double reads back as exactly the same value.
  std::snprintf(text, sizeof text, "%.17g", number);
  PutWord(text);
}

void Journal::PutText(const char* text) {
  PutWord("\"");
  // Quotes and line breaks within would end the text or the line too early. Null gives an empty
  // text.
  for (; text && *text; ++text) line_ += *text == '"' || *text == '\n' ? '\'' : *text;
  line_ += '"';
}

void Journal::Write() {
  line_ += '\n';
  if (file_.write) file_.write(line_.data(), 1, line_.size(), file_.stream);
  line_.clear();
}

}  // namespace QS3X160000
