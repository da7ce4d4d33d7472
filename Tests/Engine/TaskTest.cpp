#include "Engine/Task.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <stdexcept>
#include <string>
#include <thread>

#include "Engine/Files.h"
#include "Engine/Ref.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/Tasks.h"

using namespace vantorel;

namespace {

struct Request {
    std::string address;
    int timeout = 20;
};

Task<std::string> Fetch(Request request, TaskSource<int> source) {
    int answer = co_await source.Answer();
    co_return request.address + std::to_string(answer);
}

struct Card : Mortal {
    std::string text;
};

}  // namespace

TEST(Task, SeveralWaitForOneOperation) {
    TaskSource<int> source;
    Task<std::string> fetch = Fetch({.address = "a long address that lives on the heap "}, source);
    auto wait = [](Task<std::string> fetch) -> Task<size_t> { co_return (co_await fetch).size(); };
    Task<size_t> first = wait(fetch), second = wait(fetch);
    EXPECT_FALSE(first.Done());
    source.Complete(7);
    source.Complete(8);  // too late
    EXPECT_EQ(fetch.Result(), "a long address that lives on the heap 7");
    EXPECT_EQ(first.Result(), 39u);
    EXPECT_EQ(second.Result(), 39u);
    EXPECT_TRUE(wait(fetch).Done()) << "an answer that is there is used at once";
}

TEST(Task, WorkerComputesAndMainThreadGoesOn) {
    std::thread::id worker, after;
    auto run = [&]() -> Task<int> {
        auto work = [&worker] {
            worker = std::this_thread::get_id();
            return 40;
        };
        int sum = co_await Tasks::OnWorker(work);
        after = std::this_thread::get_id();
        co_return sum + 2;
    };
    EXPECT_EQ(test::Finish(run()), 42);
    EXPECT_NE(worker, std::this_thread::get_id());
    EXPECT_EQ(after, std::this_thread::get_id());
}

TEST(Task, WhoeverHasDiedIsNotCalled) {
    TaskSource<int> source;
    int calls = 0;
    auto card = std::make_unique<Card>(), living = std::make_unique<Card>();
    source.Answer().Then(Ref<Card>(card.get()), [&](int) { calls += 100; });
    source.Answer().Then(Ref<Card>(living.get()), [&](int n) { calls += n; });
    auto wait = [](Task<int> task, Ref<Card> card) -> Task<bool> { co_return (co_await task.While(card)).has_value(); };
    Task<bool> gone = wait(source.Answer(), card.get()), there = wait(source.Answer(), living.get());
    card.reset();
    source.Complete(1);
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(gone.Result());
    EXPECT_TRUE(there.Result());
}

TEST(Task, ExceptionsReachWhoWaitsElseTheLog) {
    auto fail = []() -> Task<int> {
        auto work = [] { throw std::runtime_error("broken"); };
        co_await Tasks::OnWorker(work);
        co_return 1;
    };
    EXPECT_THROW(test::Finish(fail()), std::runtime_error);
    testing::internal::CaptureStderr();
    Tasks::Post([] { throw std::runtime_error("thrown in a step"); });
    Tasks::Post([] { Task<int>::Ready(1).Then(true, [](int) { throw std::runtime_error("nobody waits"); }); });
    Tasks::Step();
    std::string log = testing::internal::GetCapturedStderr();
    EXPECT_NE(log.find("thrown in a step"), log.npos);
    EXPECT_NE(log.find("nobody waits"), log.npos);
}

// g++ 12 destroys braced objects and lambdas twice when they are made inside a co_await: they get a name before it.
TEST(Task, NothingIsBracedInsideACoAwait) {
    for (const char* folder : {"Engine", "Runtime"}) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(test::SourceFolder() / folder)) {
            std::string text = Files::ReadText(entry.path()).value_or("");
            for (size_t at = text.find("co_await "); at != text.npos; at = text.find("co_await ", at + 1)) {
                size_t line = text.rfind('\n', at) + 1;
                if (text.substr(line, at - line).find("//") != std::string::npos) continue;
                int depth = 0;  // of parentheses; the expression ends with the one that closes what stands around it
                for (size_t i = at; i < text.size() && depth >= 0 && text[i] != ';'; i++) {
                    depth += text[i] == '(' ? 1 : text[i] == ')' ? -1 : 0;
                    if (text[i] != '{') continue;
                    ADD_FAILURE() << entry.path() << ": " << text.substr(line, text.find('\n', at) - line);
                    break;
                }
            }
        }
    }
}
