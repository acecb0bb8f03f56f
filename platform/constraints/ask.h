#pragma once

#include <type_traits>

namespace QS3X160000 {

// Asks the application, if it has set the callback.
template <class Answer, class... Args>
Answer Ask(Answer (*callback)(Args...), Answer neutral, std::type_identity_t<Args>... args) {
  return callback ? callback(args...) : neutral;
}

template <class... Args>
void Ask(void (*callback)(Args...), std::type_identity_t<Args>... args) {
  if (callback) callback(args...);
}

}  // namespace QS3X160000
