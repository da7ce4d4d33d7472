// Who beat the player's runs while he was away.
#include "Runtime/App/L.h"
#include "Runtime/Hud/Home/BeatenCard.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Online/OnlineDuels.h"

namespace vantorel {

void BeatenCard::Build() {
    auto seen = [this] {
        OnlineDuels::InboxSeen();
        Close();
    };
    Rect& panel = hud.cards.Modal("beats", 0.8f, {430, 200}, seen);
    card = panel.Parent();
    CardKick(hud, panel, 22, L::T("While you were away")).color = Alarm;
    CardTitle(hud, panel, 22, 386, L::T("Your runs were raced"), 24);
    runs = &Fit(TxtAt(panel, "sub", TL, {22, -68}, {386, 70}, hud.fText, 11, InkDim, "", 0, false, true), 0.7f);
    runs->lineSpacing = 6;
    CardGreat(hud, panel, L::T("Win them back"), 170, seen);
}

void BeatenCard::MaybeOpen() {
    constexpr size_t SHOWN = 3;
    const std::vector<Beat>& inbox = OnlineDuels::Inbox;
    if (!hud.At(Menu::Hub) || inbox.empty() || hud.cards.Top() || hud.hub.Covered()) return;
    if (!card) Build();
    std::string& text = runs->text;
    text.clear();
    for (size_t i = 0; i < std::min(inbox.size(), SHOWN); ++i) text += (i > 0 ? "\n" : "") + inbox[i].Line();
    if (inbox.size() > SHOWN) text += "\n" + L::F("…and {0} more", inbox.size() - SHOWN);
    Raise();
}

}  // namespace vantorel
