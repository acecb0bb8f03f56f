// For callers that go on with a neutral answer when a question fails.
#pragma once

// How many calls so far, also of the toolkit, have answered nothing though nothing was wrong with what they were asked:
// for want of memory, or for another fault of their own.
int BX_SESSION_ask_unanswered(int* count);
