// A queue between two threads that never wait for each other: one puts in, the other takes out.
#pragma once

#include <algorithm>
#include <atomic>
#include <cstddef>
#include <span>
#include <vector>

namespace vantorel {

template <class T>
class Queue {
public:
    explicit Queue(size_t capacity) : items(capacity) {}

    // The writer's side. Answers how many fitted in.
    size_t Put(std::span<const T> from) {
        size_t end = written.load(std::memory_order_relaxed);
        size_t room = items.size() - (end - taken.load(std::memory_order_acquire));
        size_t count = std::min(room, from.size());
        for (size_t i = 0; i < count; i++) items[(end + i) % items.size()] = from[i];
        written.store(end + count, std::memory_order_release);
        return count;
    }

    // The reader's side: how many there are, a look at one of them, and taking the first ones off.
    size_t Count() const { return written.load(std::memory_order_acquire) - taken.load(std::memory_order_relaxed); }
    const T& operator[](size_t i) const { return items[(taken.load(std::memory_order_relaxed) + i) % items.size()]; }
    void Drop(size_t count) { taken.store(taken.load(std::memory_order_relaxed) + count, std::memory_order_release); }

private:
    std::vector<T> items;
    std::atomic<size_t> written = 0, taken = 0;  // since the beginning
};

}  // namespace vantorel
