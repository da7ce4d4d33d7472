// The tray on the hub.
#include <cmath>
#include <utility>

#include "Runtime/App/L.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Rewards/CrateSheet.h"
#include "Runtime/Hud/Rewards/CrateTray.h"
#include "Runtime/Hud/Rewards/RevealCard.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

using K = HudKit;

// The tray ------------------------------------------------------------------------------------------------------------

void CrateTray::Build(Rect& tray) {
    for (int i = 0; i < Chests::SLOTS; ++i) {
        Tile& tile = tiles[static_cast<size_t>(i)];
        tile.rect = &Rect::Make("crate " + ToText(i), tray).Place(BL, BL, {66 * i, 0}, {62, 46});
        tile.plate = &Img(*tile.rect, plate, White, true, true);
        tile.rect->MakeButton([this, i] { Tap(i); });
        tile.icon = Icon(*tile.rect, Ic::Chest, 16, Ink, TC, {0, -23}, false).icon;
        tile.kind = &Fit(TxtAt(*tile.rect, "k", TC, {0, -3}, {58, 10}, hud.fType, 7.5f, Kick, "", 2, true), 0.7f);
        tile.time = &Fit(TxtAt(*tile.rect, "t", BC, {0, 3}, {60, 12}, hud.fTextB, 9.5f, Ink), 0.7f);
    }
    Label* count = nullptr;
    waitBadge = &hud.Badge(*tiles.back().rect, count);
    waitBadge->position.y = -22;  // between kind and time
    waitBadge->active = false;
    count->text = "+1";
}

// "1h 05m", "4m 59s", "12s".
static std::string Short(double seconds) {
    const int whole = static_cast<int>(seconds);
    if (whole >= 3600) return L::F("{0}h {1:00}m", whole / 3600, whole / 60 % 60);
    if (whole >= 60) return L::F("{0}m {1:00}s", whole / 60, whole % 60);
    return L::F("{0}s", whole);
}

static void FillTile(const CrateTray::Tile& tile, int i) {
    const bool ready = Chests::Ready(i);
    const Chests::Slot slot = Chests::Get(i);
    tile.plate->color = ready ? LitPlate : K::White;
    tile.icon->rect.Parent()->active = !slot.Empty();
    if (slot.Empty()) {
        tile.kind->text.clear();
        tile.time->text = L::T("Empty");
        tile.time->color = K::InkFaint;
        return;
    }
    const auto kind = static_cast<size_t>(slot.kind);
    tile.icon->color = CrateTray::COLORS[kind];
    tile.kind->text = L::T(Chests::SHORT[kind]);
    if (ready) {
        tile.time->text = L::Tc("crate", "Open");
        tile.time->color = K::Breath;
    } else if (slot.unlocking) {
        tile.time->text = Short(Chests::SecondsLeft(i));
        tile.time->color = K::Ink;
    } else {
        tile.time->text = L::F("{0:0} h", Eco::CHEST_HOURS[kind]);
        tile.time->color = K::InkDim;
    }
}

void CrateTray::Update() {
    if (!waitBadge) return;
    const int64_t second = Daily::Now().ticks / TimeSpan::SECOND;
    if (Chests::Changed == shown && second == secondShown) return;
    shown = Chests::Changed;
    secondShown = second;
    waitBadge->active = !Chests::Waiting().Empty() && Chests::Full();
    int now = 0;
    for (int i = 0; i < Chests::SLOTS; ++i) {
        FillTile(tiles[static_cast<size_t>(i)], i);
        now += Chests::Ready(i);
    }
    if (std::exchange(ready, now) != now) hud.hub.Refresh();  // which speaks of them, too
}

void CrateTray::Tap(int slot) {
    if (!hud.At(Menu::Hub) || Ads::Showing() || Chests::Empty(slot)) return;
    if (!Chests::Ready(slot)) return hud.crateSheet.Open(slot);
    const ChestContents contents = Chests::Open(slot);
    sim.sound.Sfx("unlock", 0.7f);
    Haptics::Impact(0.6f);
    hud.reveal.Show(contents, L::T("Crate opened"));
}

std::optional<CrateTray::Wait> CrateTray::Opening() {
    for (int i = 0; i < Chests::SLOTS; ++i) {
        const double seconds = Chests::SecondsLeft(i);
        const Chests::Slot slot = Chests::Get(i);
        if (slot.Empty() || !slot.unlocking || seconds <= 0) continue;
        const int minutes = static_cast<int>(std::ceil(seconds / 60)), hours = minutes / 60, rest = minutes % 60;
        return Wait{.name = L::T(Chests::NAMES[static_cast<size_t>(slot.kind)]),
                    .left = hours == 0  ? L::F("{0} min", minutes)
                            : rest == 0 ? L::F("{0} h", hours)
                                        : L::F("{0} h {1} min", hours, rest),
                    .minutes = minutes};
    }
    return {};
}

// The crate of a daily run that was left. Coins need no notice.
void CrateTray::MaybeLeftPrize() {
    if (!sim.LeftPrize || sim.G.state != GS::Title || Ads::Showing() || hud.reveal.IsOpen()) return;
    const CityStreak::Prize prize = *std::exchange(sim.LeftPrize, std::nullopt);
    if (prize.chest) hud.reveal.Show(prize.contents, L::F("Daily city streak · day {0}", prize.day));
}

}  // namespace vantorel
