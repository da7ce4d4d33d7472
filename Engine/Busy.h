#pragma once

namespace vantorel {

// A flag that is up while an operation runs, however it ends.
class Busy {
public:
    explicit Busy(bool& flag) : flag(flag) { flag = true; }
    ~Busy() { flag = false; }
    Busy(const Busy&) = delete;
    Busy& operator=(const Busy&) = delete;

private:
    bool& flag;
};

}  // namespace vantorel
