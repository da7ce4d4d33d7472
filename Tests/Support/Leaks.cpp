#include "Tests/Support/Leaks.h"

static bool ignored = false;

void vantorel::test::IgnoreLeaks() { ignored = true; }

// The sanitizer's own question.
extern "C" int __lsan_is_turned_off();
extern "C" int __lsan_is_turned_off() { return ignored; }
