// The sanitizers look for leaks at the end of each test. Graphics drivers have their own, so a test that draws says so.
#pragma once

namespace vantorel::test {

void IgnoreLeaks();

}  // namespace vantorel::test
