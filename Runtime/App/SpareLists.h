// Lists for a moment that keep their memory. One is lent until its holder goes out of scope, so who walks through his
// may set off others who need theirs.
#pragma once

#include <utility>
#include <vector>

namespace vantorel {

template <class T>
class SpareLists {
public:
    class Lent : public std::vector<T> {
    public:
        explicit Lent(SpareLists& from) : from(from) {
            if (from.spare.empty()) return;
            this->swap(from.spare.back());
            from.spare.pop_back();
        }
        ~Lent() {
            this->clear();
            from.spare.push_back(std::move(*this));
        }
        Lent(const Lent&) = delete;
        Lent& operator=(const Lent&) = delete;
        using std::vector<T>::operator=;

    private:
        SpareLists& from;
    };

private:
    std::vector<std::vector<T>> spare;
};

}  // namespace vantorel
