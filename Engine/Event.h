// A multicast event. Subscribers are called in the order in which they subscribed, each behind the barrier of
// Guard.h. Subscribing and dropping are allowed while the event is being raised: who joins then is called from
// the next time on, who is dropped is not called any more.
//
//     Event<int> Scored;
//     Scored += [](int points) { … };                       // for as long as the event lives
//     Subscription kept = Scored.Subscribe([](int) { … });  // until `kept` dies, is reset or is assigned anew
//     Scored(5);
#pragma once

#include <algorithm>
#include <cstddef>
#include <functional>
#include <memory>
#include <string_view>
#include <utility>
#include <vector>

#include "Engine/Guard.h"

namespace vantorel {

// Ends its subscription when it dies. It may outlive the event.
class Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::function<void()> drop) : drop_(std::move(drop)) {}
    Subscription(Subscription&& other) noexcept : drop_(std::exchange(other.drop_, nullptr)) {}
    Subscription& operator=(Subscription&& other) noexcept {
        if (this != &other) {
            Reset();
            drop_ = std::exchange(other.drop_, nullptr);
        }
        return *this;
    }
    ~Subscription() { Reset(); }

    void Reset() {
        if (auto drop = std::exchange(drop_, nullptr)) drop();
    }
    explicit operator bool() const { return drop_ != nullptr; }

private:
    std::function<void()> drop_;
};

template <class... Args>
class Event {
public:
    using Handler = std::function<void(Args...)>;

    // The topic stands before the log line of a subscriber that throws.
    explicit Event(std::string_view topic = "event") : list_(std::make_shared<List>()) { list_->topic = topic; }
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    void operator+=(Handler handler) { list_->Add(std::move(handler)); }

    [[nodiscard]] Subscription Subscribe(Handler handler) {
        std::size_t id = list_->Add(std::move(handler));
        return Subscription([list = std::weak_ptr<List>(list_), id] {
            if (auto alive = list.lock()) alive->Drop(id);
        });
    }

    std::size_t Count() const { return list_->Count(); }
    void Clear() {
        for (Entry& entry : list_->entries) entry.dropped = true;
        list_->Tidy();
    }

    void operator()(Args... args) const {
        std::shared_ptr<List> list = list_;  // a subscriber may destroy the event
        std::size_t count = list->entries.size();
        ++list->raising;
        for (std::size_t i = 0; i < count; ++i) {
            if (list->entries[i].dropped) continue;
            std::shared_ptr<Handler> handler = list->entries[i].handler;  // the list may grow during the call
            Guarded(list->topic, [&] { (*handler)(args...); });
        }
        --list->raising;
        list->Tidy();
    }

private:
    struct Entry {
        std::size_t id;
        std::shared_ptr<Handler> handler;
        bool dropped = false;
    };
    struct List {
        std::vector<Entry> entries;
        std::string_view topic;
        std::size_t nextId = 1;
        int raising = 0;

        std::size_t Add(Handler handler) {
            entries.push_back({nextId, std::make_shared<Handler>(std::move(handler))});
            return nextId++;
        }
        void Drop(std::size_t id) {
            for (Entry& entry : entries) entry.dropped |= entry.id == id;
            Tidy();
        }
        void Tidy() {
            if (raising == 0) std::erase_if(entries, [](const Entry& entry) { return entry.dropped; });
        }
        std::size_t Count() const {
            return static_cast<std::size_t>(
                std::count_if(entries.begin(), entries.end(), [](const Entry& entry) { return !entry.dropped; }));
        }
    };
    std::shared_ptr<List> list_;
};

}  // namespace vantorel
