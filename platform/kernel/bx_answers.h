// For callers that go on with a neutral answer when a question fails.
#pragma once

// How many calls so far, also of the toolkit, have answered nothing for want of memory.
int BX_SESSION_ask_unanswered(int* count);
