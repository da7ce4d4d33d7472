// Whether reminders are wanted.
#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Home/ReminderCard.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Rewards/CrateTray.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Services/Notify.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

static constexpr int ASK_MINUTES = 30;        // that a crate still needs, to be worth a reminder
static constexpr float NOTIFY_SETTLE = 1.2f;  // seconds that the hub has been open
static constexpr const char* REMIND_HOW =
    L::N("At most one a day, in the evening: a crate ready, the daily reward, today's city. Never at night.");

void ReminderCard::Build() {
    Rect& panel = hud.cards.Modal("notify ask", 0.8f, {430, 180}, [this] {
        Notify::Asked(false);
        Close();
    });
    card = panel.Parent();
    CardKick(hud, panel, 22, L::T("Reminders"));
    head = &CardTitle(hud, panel, 22, 386, "", 24);
    sub = &Fit(TxtAt(panel, "sub", TL, {22, -68}, {386, 40}, hud.fText, 11, InkDim, "", 0, false, true), 0.7f);
    auto answer = [this](bool yes) {
        return [this, yes] {
            Notify::Asked(yes);
            Close();
        };
    };
    Primary(hud.Btn(panel, L::T("Yes, remind me"), BL, {22, 18}, {190, 42}, hud.fBlack, 16, 4, answer(true)));
    Plain(hud.Btn(panel, L::T("Not now"), BR, {-22, 18}, {120, 42}, hud.fXBold, 14, 4, answer(false)), Ink);
}

void ReminderCard::Ask(const std::string& question, const std::string& more) {
    if (!card) Build();
    head->text = question;
    sub->text = more;
    Raise();
}

// To players who have something to come back for, in a quiet moment.
void ReminderCard::MaybeAsk() {
    if (!hud.At(Menu::Hub) || hud.hub.QuietFor() < NOTIFY_SETTLE || hud.cards.Top() || hud.hub.Covered()) return;
    if (Sim::Plays == 0 || (Progress::WonCount() == 0 && Duel::RP() == 0) || !Notify::ShouldAsk()) return;
    Ask(L::T("A reminder when crates open?"), L::T(REMIND_HOW));
}

bool ReminderCard::AskForCrate() {
    const std::optional<CrateTray::Wait> crate = CrateTray::Opening();
    if (!crate || crate->minutes < ASK_MINUTES || !Notify::ShouldAsk()) return false;
    Ask(L::T("A reminder when it opens?"),
        L::F("Your {0} opens in {1}. {2}", crate->name, crate->left, L::T(REMIND_HOW)));
    return true;
}

}  // namespace vantorel
