/*
 * Carries the calls of the public interface to Bonds and Finder, which both work on the system of
 * the dimension manager. Most calls open a journal request, pass their arguments on and return
 * through `request.Answer`, so that the result stands on the same line. The application registers
 * its table of functions first, since get_bonds and find_relationships hand it on as it is at that
 * moment.
 */
#include <algorithm>

#include "constraints/bonds.h"
#include "constraints/find.h"
#include "constraints/impl.h"

namespace QS3X160000 {

using SystemManager = QS3X_JXM_system_manager;

// Only refers to the system, so the dimension manager has to outlive this one. The journal is its
// own, opened and closed by journal_by_ptr.
struct SystemManager::Impl {
  explicit Impl(System& system) : system(system), bonds(system) {}

  template <class... Args>
  Request Note(const char* name, const Args&... args) {
    return Request(journal, name, args...);
  }

  System& system;
  QS3X_JXM_frustum_functions ask;
  Journal journal;
  Bonds bonds;
  Finder finder;
};

namespace {

constexpr int kDone = 0;
constexpr int kRefused = 1;

int AnswerOf(bool done) { return done ? kDone : kRefused; }

}  // namespace

SystemManager::QS3X_JXM_system_manager(void*, int, QS3X_VRM_dimension_system_manager& system)
    : impl_(std::make_unique<Impl>(*system.impl_)) {}
SystemManager::~QS3X_JXM_system_manager() = default;

void SystemManager::ask_frustum(QS3X_JXM_frustum_functions& table) const { table = impl_->ask; }
void SystemManager::register_frustum(const QS3X_JXM_frustum_functions& table) { impl_->ask = table; }
int SystemManager::initialise() { return kDone; }

int SystemManager::add_desired_translation(QS3X_g_node* set, const double direction[3], int) {
  // A bare pointer does not tell how many numbers follow; the span lets the journal write all
  // three.
  auto request = impl_->Note("add_desired_translation", set, std::span(direction, 3));
  return request.Answer(AnswerOf(impl_->bonds.AddTranslation(set, {direction[0], direction[1], direction[2]})));
}

int SystemManager::add_desired_planar_translate(QS3X_g_node* set, const double normal[3], int) {
  auto request = impl_->Note("add_desired_planar_translate", set, std::span(normal, 3));
  return request.Answer(AnswerOf(impl_->bonds.AddPlanarTranslation(set, {normal[0], normal[1], normal[2]})));
}

int SystemManager::add_desired_rotation(QS3X_g_node* set, const double point[3], const double axis[3], int) {
  auto request = impl_->Note("add_desired_rotation", set, std::span(point, 3), std::span(axis, 3));
  return request.Answer(
      AnswerOf(impl_->bonds.AddRotation(set, {point[0], point[1], point[2]}, {axis[0], axis[1], axis[2]})));
}

int SystemManager::add_desired_general_transform(QS3X_g_node* set, int) {
  auto request = impl_->Note("add_desired_general_transform", set);
  return request.Answer(AnswerOf(impl_->bonds.AddGeneral(set)));
}

int SystemManager::add_bonds(const QS3X_JXM_dnode_data_s* relationships, int count, void*, int) {
  auto request = impl_->Note("add_bonds", count);
  for (int i = 0; i < count; ++i) {
    // Stops at the first that is refused, and nothing here takes back those before it: if the
    // third of five is refused, two have been added and the last two are never tried.
    if (!impl_->bonds.Add(relationships[i])) return request.Answer(kRefused);
  }
  return request.Answer(kDone);
}

int SystemManager::get_bonds(void*) {
  auto request = impl_->Note("get_bonds");
  impl_->bonds.Tell(impl_->ask);
  return request.Answer(kDone);
}

int SystemManager::reset_changes() {
  auto request = impl_->Note("reset_changes");
  impl_->bonds.Forget();
  return request.Answer(kDone);
}

int SystemManager::set_fr_option(QS3X_JXM_option_relation_type relation, QS3X_JXM_option_geom_type geometry1,
                                 QS3X_JXM_option_geom_type geometry2, bool enabled) {
  auto request = impl_->Note("set_fr_option", relation, geometry1, geometry2, enabled);
  // Here 1 means that it was done and 0 that it was not, the other way round from kDone and
  // kRefused.
  return request.Answer(impl_->finder.Enable(relation, geometry1, geometry2, enabled) ? 1 : 0);
}

int SystemManager::find_relationships(double linear, double angular, const QS3X_JXM_fr_option_s& options,
                                      const QS3X_JXM_pointer_s* from, int fromCount, const QS3X_JXM_pointer_s* to,
                                      int toCount, const QS3X_JXM_pointer_s* third, int thirdCount, int* out1,
                                      int* out2, int* out3) {
  auto request = impl_->Note("find_relationships", linear, angular, fromCount, toCount, thirdCount);
  // Each count may be null. Those that are given are set to 0 and stay so, since Find receives the
  // table of functions but none of these pointers.
  for (int* out : {out1, out2, out3}) {
    if (out) *out = 0;
  }
  impl_->finder.Find(
      {linear, angular, options, {from, from + fromCount}, {to, to + toCount}, {third, third + thirdCount}},
      impl_->system, impl_->ask);
  return request.Answer(kDone);
}

void SystemManager::journal_by_ptr(QS3X_file* file, int level, int) {
  constexpr int kStart = 12, kEnd = 0;
  // Level 12 opens the journal if there is a file, and 0 closes it; other levels change nothing.
  // Open copies the struct, so the caller need not keep it, though its stream has to last until
  // the journal is closed.
  if (level == kStart && file) impl_->journal.Open(*file);
  if (level == kEnd) impl_->journal.Close();
}

}  // namespace QS3X160000
