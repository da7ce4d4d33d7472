// The card of a crate that isn't ready.
#include "Runtime/Hud/Rewards/CrateSheet.h"
#include "Runtime/App/L.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Rewards/CrateTray.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

static std::string NameOf(int kind) { return L::T(Chests::NAMES[static_cast<size_t>(kind)]); }

void CrateSheet::SkipByAd() {
    if (!Chests::CanAdSkip(slot) || Ads::Showing()) return;
    Ads::Rewarded("chest_hour").Then(RectRef(card), [this, slot = slot](bool granted) {
        if (granted) {
            Chests::AdSkip(slot);
            sim.sound.Sfx("route", 0.5f);
        }
        Update();
    });
}

// The timer may run out while the card is up: then the crate on it is tapped like the one in the tray.
void CrateSheet::OpenCrate() {
    if (!Chests::Ready(slot)) return;
    Close();
    hud.crates.Tap(slot);
}

void CrateSheet::Build() {
    Rect& panel = hud.cards.Modal("chest sheet", 0.86f, {440, 214});
    card = panel.Parent();
    Rect& crate = Rect::Make("crate", panel).Place(TL, TL, {12, -12}, {416, 86});
    Img(crate, nullptr, White, false, true);
    crate.MakeButton([this] { OpenCrate(); });
    icon = Icon(panel, Ic::Chest, 54, White, TL, {52, -60}, false).icon;
    CardKick(hud, panel, 100, L::T("Crate"));
    name = &CardTitle(hud, panel, 100, 320);
    time = &Fit(TxtAt(panel, "time", TL, {100, -70}, {320, 14}, hud.fTextB, 11.5f, Money), 0.7f);
    odds = &Fit(TxtAt(panel, "odds", TL, {22, -104}, {396, 44}, hud.fText, 10, InkDim, "", 0, false, true), 0.7f);
    ad = &hud.Btn(panel, "", BL, {22, 18}, {250, 40}, hud.fXBold, 13, 4, [this] { SkipByAd(); });
    Plain(*ad, Breath);
    hud.BtnIcon(*ad, Ic::Ad, 15, Breath, 12);
    CardClose(hud, panel, {-22, 18}, {110, 40}, [this] { Close(); });
}

void CrateSheet::Open(int which) {
    if (!card) Build();
    slot = which;
    Raise();
    Update();
}

static std::string TimeLine(const Chests::Slot& slot, int i) {
    if (Chests::Ready(i)) return L::T("Ready: tap it to open");
    if (slot.unlocking) return L::F("Opens in {0}", Chests::LeftText(Chests::SecondsLeft(i)));
    return L::F("Unlocks in {0:0} h, after the one before it", Eco::CHEST_HOURS[static_cast<size_t>(slot.kind)]);
}

void CrateSheet::Update() {
    if (!IsOpen()) return;
    Chests::Tick();
    const Chests::Slot crate = Chests::Get(slot), waiting = Chests::Waiting();
    card->active = !crate.Empty();
    if (crate.Empty()) return;
    icon->color = CrateTray::COLORS[static_cast<size_t>(crate.kind)];
    name->text = NameOf(crate.kind);
    time->text = TimeLine(crate, slot);
    odds->text = L::Sentences(
        {Chests::Contents(ChestKind(crate.kind), crate.league), L::T("No crate can be bought."),
         waiting.Empty() ? "" : L::F("One more waits: a {0}, into the first slot that frees.", NameOf(waiting.kind))});

    ad->rect.active = Chests::CanAdSkip(slot) && Ads::RewardedReadyFor("chest_hour");
    LabelOf(*ad)->text =
        L::F("Watch an ad: {0} off ({1} left)", Eco::AdSkipWords(crate.kind), Eco::AD_SKIPS - crate.ads);
}

}  // namespace vantorel
