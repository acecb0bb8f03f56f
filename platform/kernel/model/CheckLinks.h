#pragma once

#include <span>

namespace kernel {

// Whether the records of a body name each other as they should: every list runs both ways, every item lies in the
// lists it belongs to and in no other. Operations keep this by themselves; files and tests have it checked.
// The content ascends and is all that has the body's tag.
bool LinksAgree(int body, std::span<const int> content);

}  // namespace kernel
