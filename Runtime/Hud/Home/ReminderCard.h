// Asks whether reminders are wanted.
#pragma once

#include <string>

#include "Runtime/Hud/Kit/MenuCard.h"

namespace vantorel {

class ReminderCard : public MenuCard {
public:
    using MenuCard::MenuCard;

    void Ask(const std::string& question, const std::string& more);
    void MaybeAsk();
    bool AskForCrate();  // after a duel that won one; whether it asks

private:
    void Build();

    Label *head = nullptr, *sub = nullptr;
};

}  // namespace vantorel
