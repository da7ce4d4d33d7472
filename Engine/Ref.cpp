#include "Engine/Ref.h"

#include <vector>

namespace vantorel {

namespace {

struct Slot {
    Mortal* object = nullptr;
    std::uint32_t life = 0;
};

struct Table {
    std::vector<Slot> slots{1};  // slot 0 belongs to nobody
    std::vector<std::uint32_t> free;
};

// Never destroyed: static objects may hold mortals.
Table& TheTable() {
    static Table& table = *new Table;
    return table;
}

}  // namespace

Mortal::Mortal() {
    Table& table = TheTable();
    if (table.free.empty()) {
        slot_ = static_cast<std::uint32_t>(table.slots.size());
        table.slots.emplace_back();
    } else {
        slot_ = table.free.back();
        table.free.pop_back();
    }
    table.slots[slot_].object = this;
    life_ = table.slots[slot_].life;
}

Mortal::~Mortal() { Expire(); }

void Mortal::Expire() {
    if (slot_ == 0) return;
    Table& table = TheTable();
    table.slots[slot_].object = nullptr;
    ++table.slots[slot_].life;
    table.free.push_back(slot_);
    slot_ = 0;
}

Mortal* Mortal::Find(std::uint32_t slot, std::uint32_t life) {
    const Slot& found = TheTable().slots[slot];
    return found.life == life ? found.object : nullptr;
}

}  // namespace vantorel
