// What the hub has to say: whether reminders are wanted, and who beat the player's runs.
#include <cmath>

#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Home/NoticeCards.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Online/OnlineDuels.h"
#include "Runtime/Services/Notify.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

using K = HudKit;

static constexpr int ASK_MINUTES = 30;        // that a crate still needs, to be worth a reminder
static constexpr float NOTIFY_SETTLE = 1.2f;  // seconds that the hub has been open
static constexpr const char* REMIND_HOW =
    L::N("At most one a day, in the evening: a crate ready, the daily reward, today's city. Never at night.");

static NoticeCards& Cards(Hud& hud) {
    if (!hud.notices) hud.notices = std::make_shared<NoticeCards>();
    return *hud.notices;
}

static Label& Body(const Hud& hud, Rect& panel, float height) {
    return K::Fit(K::TxtAt(panel, "sub", K::TL, {22, -68}, {386, height}, hud.fText, 11, K::InkDim, "", 0, false, true),
                  0.7f);
}

// Reminders -----------------------------------------------------------------------------------------------------------

std::optional<Hud::CrateWait> Hud::CrateOpening() {
    for (int i = 0; i < Chests::SLOTS; ++i) {
        const double seconds = Chests::SecondsLeft(i);
        const Chests::Slot slot = Chests::Get(i);
        if (slot.Empty() || !slot.unlocking || seconds <= 0) continue;
        const int minutes = static_cast<int>(std::ceil(seconds / 60)), hours = minutes / 60, rest = minutes % 60;
        return CrateWait{.name = L::T(Chests::NAMES[static_cast<size_t>(slot.kind)]),
                         .left = hours == 0  ? L::F("{0} min", minutes)
                                 : rest == 0 ? L::F("{0} h", hours)
                                             : L::F("{0} h {1} min", hours, rest),
                         .minutes = minutes};
    }
    return {};
}

static void BuildNotifyAsk(Hud& hud) {
    Rect& panel = hud.Modal("notify ask", 0.8f, {430, 180});
    hud.notifyCard = panel.Parent();
    CardKick(hud, panel, 22, L::T("Reminders"));
    Cards(hud).askHead = &CardTitle(hud, panel, 22, 386, "", 24);
    Cards(hud).askSub = &Body(hud, panel, 40);
    auto answer = [&hud](bool yes) {
        return [&hud, yes] {
            Notify::Asked(yes);
            hud.notifyCard->active = false;
        };
    };
    K::Primary(hud.Btn(panel, L::T("Yes, remind me"), K::BL, {22, 18}, {190, 42}, hud.fBlack, 16, 4, answer(true)));
    K::Plain(hud.Btn(panel, L::T("Not now"), K::BR, {-22, 18}, {120, 42}, hud.fXBold, 14, 4, answer(false)), K::Ink);
}

void Hud::ShowNotifyAsk(const std::string& head, const std::string& sub) {
    if (!notifyCard) BuildNotifyAsk(*this);
    notices->askHead->text = head;
    notices->askSub->text = sub;
    notifyCard->SetLast();
    notifyCard->active = true;
}

// To players who have something to come back for, in a quiet moment.
void Hud::MaybeNotifyAsk() {
    if (!hubOpen || !hubQuiet || uiNow - hubOpenedAt < NOTIFY_SETTLE || TopCard(*this) || HubCovered()) return;
    if (Sim::Plays == 0 || (Progress::WonCount() == 0 && Duel::RP() == 0) || !Notify::ShouldAsk()) return;
    ShowNotifyAsk(L::T("A reminder when crates open?"), L::T(REMIND_HOW));
}

bool Hud::NotifyAskForCrate() {
    const std::optional<CrateWait> crate = CrateOpening();
    if (!crate || crate->minutes < ASK_MINUTES || !Notify::ShouldAsk()) return false;
    ShowNotifyAsk(L::T("A reminder when it opens?"),
                  L::F("Your {0} opens in {1}. {2}", crate->name, crate->left, L::T(REMIND_HOW)));
    return true;
}

// Beaten runs ---------------------------------------------------------------------------------------------------------

static void BuildBeats(Hud& hud) {
    Rect& panel = hud.Modal("beats", 0.8f, {430, 200});
    hud.beatsCard = panel.Parent();
    CardKick(hud, panel, 22, L::T("While you were away")).color = K::Alarm;
    CardTitle(hud, panel, 22, 386, L::T("Your runs were raced"), 24);
    Cards(hud).beats = &Body(hud, panel, 70);
    Cards(hud).beats->lineSpacing = 6;
    CardGreat(hud, panel, L::T("Win them back"), 170, [&hud] {
        OnlineDuels::InboxSeen();
        hud.beatsCard->active = false;
    });
}

void Hud::MaybeBeats() {
    constexpr size_t SHOWN = 3;
    const std::vector<Beat>& inbox = OnlineDuels::Inbox;
    if (!hubOpen || inbox.empty() || TopCard(*this) || HubCovered()) return;
    if (!beatsCard) BuildBeats(*this);
    std::string& text = notices->beats->text;
    text.clear();
    for (size_t i = 0; i < std::min(inbox.size(), SHOWN); ++i) text += (i > 0 ? "\n" : "") + inbox[i].Line();
    if (inbox.size() > SHOWN) text += "\n" + L::F("…and {0} more", inbox.size() - SHOWN);
    beatsCard->SetLast();
    beatsCard->active = true;
}

}  // namespace vantorel
