#include "Engine/Task.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "Engine/Guard.h"

namespace vantorel {

namespace {

// Functions handed from thread to thread.
struct Queue {
    std::mutex mutex;
    std::condition_variable filled;
    std::deque<std::function<void()>> work;

    void Put(std::function<void()> function) {
        {
            std::lock_guard lock(mutex);
            work.push_back(std::move(function));
        }
        filled.notify_one();
    }
    std::vector<std::function<void()>> TakeAll() {
        std::lock_guard lock(mutex);
        std::vector<std::function<void()>> all(std::move_iterator(work.begin()), std::move_iterator(work.end()));
        work.clear();
        return all;
    }
};

// Never destroyed: threads may still post while the process ends.
Queue& MainQueue() {
    static Queue& queue = *new Queue;
    return queue;
}

// Two threads, so that one long piece of work doesn't hold up the short ones.
class Workers {
public:
    Workers() {
        for (std::thread& thread : threads) thread = std::thread([this] { Run(); });
    }
    ~Workers() {
        {
            std::lock_guard lock(queue.mutex);
            queue.work.clear();
            closing = true;
        }
        queue.filled.notify_all();
        for (std::thread& thread : threads) thread.join();
    }
    Queue queue;

private:
    void Run() {
        std::unique_lock lock(queue.mutex);
        for (;;) {
            queue.filled.wait(lock, [this] { return !queue.work.empty() || closing; });
            if (queue.work.empty()) return;
            std::function<void()> function = std::move(queue.work.front());
            queue.work.pop_front();
            lock.unlock();
            function();
            function = nullptr;
            lock.lock();
        }
    }
    bool closing = false;
    std::thread threads[2];
};

}  // namespace

void Tasks::Step() {
    for (std::function<void()>& work : MainQueue().TakeAll()) Guarded("task", work);
}

void Tasks::Post(std::function<void()> work) { MainQueue().Put(std::move(work)); }

Task<void> Tasks::NextFrame() {
    const TaskSource<void> frame;
    Post([frame] { frame.Complete({}); });
    return frame.Answer();
}

void Tasks::RunOnWorker(std::function<void()> work) {
    static Workers workers;
    workers.queue.Put(std::move(work));
}

void Tasks::ReportLost(const std::exception_ptr& failure) { LogException("task", failure); }

}  // namespace vantorel
