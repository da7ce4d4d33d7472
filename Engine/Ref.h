// References to objects that may die before their user: nodes, components, chunks of unloaded tiles.
// A Ref answers none (nullptr, false) as soon as its object is destroyed. Main thread only.
#pragma once

#include <cstdint>
#include <type_traits>

namespace vantorel {

// Base of everything a Ref can point to.
class Mortal {
public:
    Mortal();
    Mortal(const Mortal&) = delete;
    Mortal& operator=(const Mortal&) = delete;

protected:
    ~Mortal();
    // From now on every Ref to this object answers none, although its memory still lives.
    void Expire();

private:
    template <class T>
    friend class Ref;
    static Mortal* Find(std::uint32_t slot, std::uint32_t life);
    std::uint32_t slot_, life_;
};

template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) {
        if (object) {
            const Mortal* mortal = object;
            slot_ = mortal->slot_;
            life_ = mortal->life_;
        }
    }
    template <class U>
    requires(std::is_convertible_v<U*, T*> && !std::is_same_v<U, T>) Ref(const Ref<U>& other) : Ref(other.Get()) {}

    T* Get() const { return static_cast<T*>(Mortal::Find(slot_, life_)); }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return Mortal::Find(slot_, life_) != nullptr; }

    // Two references are equal when they were made from the same object, or when neither was made from any.
    bool operator==(const Ref&) const = default;
    bool operator==(std::nullptr_t) const { return !*this; }
    bool operator==(const T* object) const { return Get() == object; }

private:
    std::uint32_t slot_ = 0, life_ = 0;
};

}  // namespace vantorel
