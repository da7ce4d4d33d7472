// The fuzzer of one reader, chosen by READER. Built and started by the script "run" beside this file.

#include "Tests/Fuzz/RunReaders.h"

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t size) {
    for (const auto& [name, read] : vantorel::test::RUN_READERS)
        if (name == READER) read({data, size});
    return 0;
}
