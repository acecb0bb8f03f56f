/*
 * Compares word for word what the solver writes about the calls made on it, from the call that
 * starts the journal to the one that ends it.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <memory>
#include <string>

#include "constraints/FakeApp.h"

namespace {

using namespace fake;

TEST(ConstraintJournal, TellsOfEachRequestUntilItEnds) {
  char* text = nullptr;
  size_t size = 0;
  std::FILE* const stream = open_memstream(&text, &size);
  QS3X_file file;
  QS3X_file_construct_full(file, stream, std::fwrite, std::fflush);
  {
    // Ends with its block, before the stream that its journal writes to is closed.
    App app;
    app.system.journal_by_ptr(&file, 7, 20);
    auto& ground = app.Fixed(app.AddPlane(0));
    auto& plane = app.AddPlane(0.1);
    auto& bond = app.AddDistance(ground, plane, 0.1, false);
    app.system.set_label(bond.d, "the \"drag\"");
    app.Evaluate();
    app.system.journal_by_ptr(&file, 16, 20);
    app.Evaluate();
  }
  // Closing brings the text up to date; the buffer then has to be freed here.
  std::fclose(stream);
  std::string const written(text);
  std::free(text);
  EXPECT_EQ(
      "add_g -> g1\n"
      "fix g1\n"
      "add_g -> g2\n"
      "add_d g1 g2 -> d3\n"
      "set_label d3 \"the 'drag'\"\n"
      "re_evaluate 0\n"
      "  g2 0 0 0.10000000000000001 1 0 0 0 0 1 0 0\n"
      "  g1 0 0 0 1 0 0 0 0 1 0 0\n"
      "end\n",
      written);
}

}  // namespace
