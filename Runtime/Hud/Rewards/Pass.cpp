// The season pass, and what a season's end brought.
#include <algorithm>
#include <optional>

#include "Engine/Input.h"
#include "Runtime/App/L.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Rewards/GemShop.h"
#include "Runtime/Hud/Rewards/PassCard.h"
#include "Runtime/Hud/Rewards/RevealCard.h"
#include "Runtime/Hud/Rewards/RewardPops.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

using K = HudKit;

static constexpr float BAR = 260;  // units, of a full one

PassCard::Tier& PassCard::TierAt(int tier) { return tiers[static_cast<size_t>(tier - 1)]; }

// The card --------------------------------------------------------------------------------------------------------

PassCard::Track PassCard::BuildTrack(Rect& column, int tier, bool paid) {
    Rect& plate =
        Rect::Make(paid ? "paid" : "free", column).Place(TL, TL, {0, paid ? -102 : -18}, {90, paid ? 84 : 78});
    Track track;
    track.plate = &Img(plate, K::plate, paid ? Color(1, 0.8f, 0.9f) : White, true);
    track.text = &DuelView::Shrinking(
        TxtAt(plate, "t", TC, {0, -8}, {82, paid ? 40 : 34}, hud.fTextB, 10, Ink, "", 0, false, true), 7);
    track.claim = &hud.Btn(plate, L::T("Claim"), BC, {0, 6}, {78, 26}, hud.fXBold, 11, 2,
                           [this, tier, paid] { Claim(tier, paid); });
    return track;
}

PassCard::Tier PassCard::BuildTier(Rect& strip, int tier) {
    Rect& column =
        Rect::Make("tier " + ToText(tier), strip).Place(TL, TL, {PITCH * static_cast<float>(tier - 1), 0}, {90, 190});
    Tier made;
    made.number = &TxtAt(column, "n", TC, {0, 0}, {90, 14}, hud.fXBold, 12, InkDim, ToText(tier));
    made.free = BuildTrack(column, tier, false);
    made.paid = BuildTrack(column, tier, true);
    made.lock = Icon(made.paid.plate->rect, Ic::Lock, 14, InkFaint, BC, {0, 18}, false).icon->rect.Parent();
    return made;
}

void PassCard::BuildStrip(Rect& panel) {
    Rect& view = Rect::Make("view", panel).Place(BL, BL, {70, 52}, {-92, 190});
    view.anchorMax = BR;
    view.clips = true;
    Img(view, white, Color(0, 0, 0, 0.001f), false, true);
    strip = &Rect::Make("tiers", view).Place(TL, TL, {0, 0}, {PITCH * Eco::PASS_TIERS, 190});
    scroller = &view.MakeScroller(*strip);
    scroller->deceleration = 0.12f;
    for (int tier = 1; tier <= Eco::PASS_TIERS; ++tier) TierAt(tier) = BuildTier(*strip, tier);
}

void PassCard::Build() {
    Rect& panel = hud.cards.Modal("pass", 0.9f, {700, 330});
    card = panel.Parent();
    kick = &CardKick(hud, panel, 22);
    kick->rect.size.x = 310;  // up to the buttons
    title = &CardTitle(hud, panel, 22, 300);
    fill = &Bar(panel, "bar", TL, {22, -70}, {BAR, 6});
    xp = &Fit(TxtAt(panel, "xp", TL, {292, -66}, {154, 12}, hud.fTextB, 9.5f, InkDim), 0.7f);

    buy = &hud.Btn(panel, L::F("Get the pass: {0} gems", Eco::PASS_GEMS), TR, {-22, -18}, {210, 40}, hud.fBlack, 14, 4,
                   [this] { Buy(); });
    Primary(*buy, Plasma, OnPlasma);
    hud.BtnIcon(*buy, Ic::Gem, 16, OnPlasma, 12);
    all = &hud.Btn(panel, L::T("Claim all"), TR, {-240, -18}, {110, 40}, hud.fXBold, 14, 4, [this] { ClaimAll(); });
    Plain(*all, Breath);

    auto track = [&](const std::string& name, float y, const Color& c) {
        Fit(TxtAt(panel, "track", BL, {22, y}, {46, 12}, hud.fType, 8.5f, c, name, 6, true), 0.7f);
    };
    track(L::T("Free"), 206, Kick);
    track(L::T("Pass"), 122, Plasma);
    BuildStrip(panel);
    CardClose(hud, panel, {-22, 12}, {100, 34}, [this] { Close(); });
}

// Its content ---------------------------------------------------------------------------------------------------------

static void FillTrack(const PassCard::Track& track, const Season::Reward& reward, int tier, bool paid) {
    const bool can = Season::CanClaim(tier, paid), done = Season::Claimed(tier, paid);
    track.text->text = Season::Words(reward);
    track.claim->rect.active = can || done;
    track.claim->interactable = can;
    if (can)
        K::Primary(*track.claim);
    else
        K::Plain(*track.claim, K::InkFaint);
    K::LabelOf(*track.claim)->text = done ? L::T("Taken") : L::T("Claim");
}

// Upright, the buttons stand below the title.
void PassCard::Lay() {
    tall = hud.Portrait();
    Rect& panel = *card->Child("panel");
    panel.size = tall ? Vec2(376, 378) : Vec2(700, 330);
    const float row = tall ? -86 : -18;
    buy->rect.position.y = all->rect.position.y = row;
    xp->rect.position = tall ? Vec2(200, -48) : Vec2(292, -66);
    hud.cards.Fit(panel);
    scroller->Clamp();
}

void PassCard::Refresh() {
    shown = Season::Changed;
    const int reached = Season::Tier();
    const bool last = reached == Eco::PASS_TIERS;
    kick->text = Season::PassFirst()
                     ? L::F("Your first pass · {0}", Season::PassLeftText())
                     : L::F("Season pass · {0} · {1}", Season::Name(Season::PassId()), Season::PassLeftText());
    title->text = last ? L::T("Every tier reached") : L::F("Tier {0} of {1}", reached, Eco::PASS_TIERS);
    fill->size.x = BAR * Season::TierProgress();
    xp->text =
        last ? "" : L::F("{0:N0} / {1:N0} XP to tier {2}", Season::XP() % Eco::PASS_XP, Eco::PASS_XP, reached + 1);
    buy->rect.active = !Season::Premium();
    all->rect.active = Season::ToClaim() > 0;
    for (int t = 1; t <= Eco::PASS_TIERS; ++t) {
        const Tier& tier = TierAt(t);
        tier.number->color = t > reached ? InkDim : Breath;
        FillTrack(tier.free, Season::Free(t), t, false);
        FillTrack(tier.paid, Season::Paid(t), t, true);
        tier.lock->active = !Season::Premium();
        tier.free.plate->color = t > reached ? White : LitPlate;
    }
}

// To the first tier with something to take or still to reach, as the second one from the left.
void PassCard::ScrollToNext() {
    int next = 1;
    while (next <= Season::Tier() && !Season::CanClaim(next, false) && !Season::CanClaim(next, true)) ++next;
    if (next > Eco::PASS_TIERS) next = 1;
    scroller->velocity = 0;
    strip->position.x = -PITCH * static_cast<float>(std::max(0, next - 2));
    scroller->Clamp();
}

void PassCard::Open() {
    if (!card) Build();
    Raise();
    Lay();
    Refresh();
    ScrollToNext();
}

void PassCard::Update() {
    if (!IsOpen()) return;
    if (shown != Season::Changed) Refresh();
    if (tall != hud.Portrait()) Lay();
    if (hud.cards.Top() != card) return;
    if (Input::KeyPressed(KeyCode::Left)) scroller->MoveBy(PITCH);
    if (Input::KeyPressed(KeyCode::Right)) scroller->MoveBy(-PITCH);
}

// Taking --------------------------------------------------------------------------------------------------------------

void PassCard::Claim(int tier, bool paid) {
    const Season::Reward reward = paid ? Season::Paid(tier) : Season::Free(tier);
    const int coins = Season::CoinsOf(reward);
    const std::optional<ChestContents> crate = Season::Claim(tier, paid);
    if (!crate) return;
    sim.sound.Sfx("claim", 0.65f);
    Haptics::Impact(0.4f);
    if (crate->kind >= 0) {
        hud.reveal.Show(*crate, L::F("Season pass · tier {0}", tier));
    } else {
        const Tier& at = TierAt(tier);
        hud.pops.Rise((paid ? at.paid : at.free).claim->rect,
                      PopText(coins, reward.parts, reward.gems, 0, reward.colourway >= 0 ? L::T("New colourway") : ""),
                      false, 18, 6);
    }
    Refresh();
}

void PassCard::ClaimAll() {
    int count = 0, looks = 0, coins = 0;
    Season::Reward sum;
    ChestContents last;
    for (int tier = 1; tier <= Season::Tier(); ++tier)
        for (bool paid : {false, true}) {
            const Season::Reward reward = paid ? Season::Paid(tier) : Season::Free(tier);
            const int worth = Season::CoinsOf(reward);
            const std::optional<ChestContents> crate = Season::Claim(tier, paid);
            if (!crate) continue;
            ++count;
            coins += worth;
            sum.parts += reward.parts;
            sum.gems += reward.gems;
            looks += reward.colourway >= 0;
            if (crate->kind < 0) continue;
            coins += last.coins;  // the last crate tells its own
            sum.parts += last.parts;
            last = *crate;
        }
    if (count == 0) return;
    sim.sound.Sfx("claim", 0.7f);
    Haptics::Impact(0.5f);
    const std::string more = looks > 0 ? L::P(looks, "New colourway", "{0} new colourways") : "";
    hud.pops.Rise(all->rect, PopText(coins, sum.parts, sum.gems, 0, more), false, 0, 24);
    hud.reveal.Show(last, L::F("Season pass · {0} rewards", count));
    Refresh();
}

void PassCard::Buy() {
    if (Season::Premium()) return;
    if (!Season::Buy()) {
        hud.gems.Open();
        return hud.gems.TooDear(Eco::PASS_GEMS);
    }
    sim.sound.Sfx("unlock", 0.6f);
    Haptics::Impact(0.6f);
    Refresh();
}

}  // namespace vantorel
