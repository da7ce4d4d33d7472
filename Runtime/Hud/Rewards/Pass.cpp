// The season pass, and what a season's end brought.
#include <algorithm>
#include <optional>

#include "Engine/Input.h"
#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Rewards/GemShop.h"
#include "Runtime/Hud/Rewards/PassCards.h"
#include "Runtime/Hud/Rewards/RewardPops.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

using K = HudKit;

static constexpr float BAR = 260;  // units, of a full one

static PassCards& Cards(Hud& hud) {
    if (!hud.pass) hud.pass = std::make_shared<PassCards>();
    return *hud.pass;
}

static PassCards::Tier& TierAt(Hud& hud, int tier) { return hud.pass->tiers[static_cast<size_t>(tier - 1)]; }

// The card --------------------------------------------------------------------------------------------------------

static PassCards::Track BuildTrack(Hud& hud, Rect& column, int tier, bool paid) {
    Rect& plate =
        Rect::Make(paid ? "paid" : "free", column).Place(K::TL, K::TL, {0, paid ? -102 : -18}, {90, paid ? 84 : 78});
    PassCards::Track track;
    track.plate = &K::Img(plate, K::plate, paid ? Color(1, 0.8f, 0.9f) : K::White, true);
    track.text = &DuelView::Shrinking(
        K::TxtAt(plate, "t", K::TC, {0, -8}, {82, paid ? 40 : 34}, hud.fTextB, 10, K::Ink, "", 0, false, true), 7);
    track.claim = &hud.Btn(plate, L::T("Claim"), K::BC, {0, 6}, {78, 26}, hud.fXBold, 11, 2,
                           [&hud, tier, paid] { PassClaim(hud, tier, paid); });
    return track;
}

static PassCards::Tier BuildTier(Hud& hud, Rect& strip, int tier) {
    Rect& column = Rect::Make("tier " + ToText(tier), strip)
                       .Place(K::TL, K::TL, {PassCards::PITCH * static_cast<float>(tier - 1), 0}, {90, 190});
    PassCards::Tier made;
    made.number = &K::TxtAt(column, "n", K::TC, {0, 0}, {90, 14}, hud.fXBold, 12, K::InkDim, ToText(tier));
    made.free = BuildTrack(hud, column, tier, false);
    made.paid = BuildTrack(hud, column, tier, true);
    made.lock = K::Icon(made.paid.plate->rect, K::Ic::Lock, 14, K::InkFaint, K::BC, {0, 18}, false).icon->rect.Parent();
    return made;
}

static void BuildStrip(Hud& hud, Rect& panel) {
    PassCards& cards = *hud.pass;
    Rect& view = Rect::Make("view", panel).Place(K::BL, K::BL, {70, 52}, {-92, 190});
    view.anchorMax = K::BR;
    view.clips = true;
    K::Img(view, K::white, Color(0, 0, 0, 0.001f), false, true);
    cards.strip = &Rect::Make("tiers", view).Place(K::TL, K::TL, {0, 0}, {PassCards::PITCH * Eco::PASS_TIERS, 190});
    cards.scroller = &view.MakeScroller(*cards.strip);
    cards.scroller->deceleration = 0.12f;
    for (int tier = 1; tier <= Eco::PASS_TIERS; ++tier) TierAt(hud, tier) = BuildTier(hud, *cards.strip, tier);
}

static void BuildPass(Hud& hud) {
    PassCards& cards = Cards(hud);
    Rect& panel = hud.Modal("pass", 0.9f, {700, 330});
    hud.passCard = panel.Parent();
    cards.kick = &CardKick(hud, panel, 22);
    cards.kick->rect.size.x = 310;  // up to the buttons
    cards.title = &CardTitle(hud, panel, 22, 300);
    cards.fill = &K::Bar(panel, "bar", K::TL, {22, -70}, {BAR, 6});
    cards.xp = &K::Fit(K::TxtAt(panel, "xp", K::TL, {292, -66}, {154, 12}, hud.fTextB, 9.5f, K::InkDim), 0.7f);

    cards.buy = &hud.Btn(panel, L::F("Get the pass: {0} gems", Eco::PASS_GEMS), K::TR, {-22, -18}, {210, 40},
                         hud.fBlack, 14, 4, [&hud] { PassBuy(hud); });
    K::Primary(*cards.buy, K::Plasma, K::OnPlasma);
    hud.BtnIcon(*cards.buy, K::Ic::Gem, 16, K::OnPlasma, 12);
    cards.all = &hud.Btn(panel, L::T("Claim all"), K::TR, {-240, -18}, {110, 40}, hud.fXBold, 14, 4,
                         [&hud] { PassClaimAll(hud); });
    K::Plain(*cards.all, K::Breath);

    auto track = [&](const std::string& name, float y, const Color& c) {
        K::Fit(K::TxtAt(panel, "track", K::BL, {22, y}, {46, 12}, hud.fType, 8.5f, c, name, 6, true), 0.7f);
    };
    track(L::T("Free"), 206, K::Kick);
    track(L::T("Pass"), 122, K::Plasma);
    BuildStrip(hud, panel);
    CardClose(hud, panel, {-22, 12}, {100, 34}, [&hud] { hud.ShowPass(false); });
}

// Its content ---------------------------------------------------------------------------------------------------------

static void FillTrack(const PassCards::Track& track, const Season::Reward& reward, int tier, bool paid) {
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
static void LayPass(Hud& hud) {
    PassCards& cards = *hud.pass;
    cards.tall = hud.Portrait();
    Rect& panel = *hud.passCard->Child("panel");
    panel.size = cards.tall ? Vec2(376, 378) : Vec2(700, 330);
    const float row = cards.tall ? -86 : -18;
    cards.buy->rect.position.y = cards.all->rect.position.y = row;
    cards.xp->rect.position = cards.tall ? Vec2(200, -48) : Vec2(292, -66);
    FitPanel(hud, panel);
    cards.scroller->Clamp();
}

static void RefreshPass(Hud& hud) {
    PassCards& cards = *hud.pass;
    cards.shown = Season::Changed;
    const int reached = Season::Tier();
    const bool all = reached == Eco::PASS_TIERS;
    cards.kick->text = Season::PassFirst()
                           ? L::F("Your first pass · {0}", Season::PassLeftText())
                           : L::F("Season pass · {0} · {1}", Season::Name(Season::PassId()), Season::PassLeftText());
    cards.title->text = all ? L::T("Every tier reached") : L::F("Tier {0} of {1}", reached, Eco::PASS_TIERS);
    cards.fill->size.x = BAR * Season::TierProgress();
    cards.xp->text =
        all ? "" : L::F("{0:N0} / {1:N0} XP to tier {2}", Season::XP() % Eco::PASS_XP, Eco::PASS_XP, reached + 1);
    cards.buy->rect.active = !Season::Premium();
    cards.all->rect.active = Season::ToClaim() > 0;
    for (int t = 1; t <= Eco::PASS_TIERS; ++t) {
        const PassCards::Tier& tier = TierAt(hud, t);
        tier.number->color = t > reached ? K::InkDim : K::Breath;
        FillTrack(tier.free, Season::Free(t), t, false);
        FillTrack(tier.paid, Season::Paid(t), t, true);
        tier.lock->active = !Season::Premium();
        tier.free.plate->color = t > reached ? K::White : LitPlate;
    }
}

// To the first tier with something to take or still to reach, as the second one from the left.
static void ScrollToNext(PassCards& cards) {
    int next = 1;
    while (next <= Season::Tier() && !Season::CanClaim(next, false) && !Season::CanClaim(next, true)) ++next;
    if (next > Eco::PASS_TIERS) next = 1;
    cards.scroller->velocity = 0;
    cards.strip->position.x = -PassCards::PITCH * static_cast<float>(std::max(0, next - 2));
    cards.scroller->Clamp();
}

void Hud::ShowPass(bool on) {
    if (on && !passCard) BuildPass(*this);
    if (!passCard) return;
    passCard->active = on;
    if (!on) return;
    passCard->SetLast();
    LayPass(*this);
    RefreshPass(*this);
    ScrollToNext(*pass);
}

void Hud::UpdatePass() {
    if (!passCard || !passCard->active) return;
    if (pass->shown != Season::Changed) RefreshPass(*this);
    if (pass->tall != Portrait()) LayPass(*this);
    if (TopCard(*this) != passCard) return;
    if (Input::KeyPressed(KeyCode::Left)) pass->scroller->MoveBy(PassCards::PITCH);
    if (Input::KeyPressed(KeyCode::Right)) pass->scroller->MoveBy(-PassCards::PITCH);
}

// Taking --------------------------------------------------------------------------------------------------------------

void PassClaim(Hud& hud, int tier, bool paid) {
    const Season::Reward reward = paid ? Season::Paid(tier) : Season::Free(tier);
    const int coins = Season::CoinsOf(reward);
    const std::optional<ChestContents> crate = Season::Claim(tier, paid);
    if (!crate) return;
    hud.sim.sound.Sfx("claim", 0.65f);
    Haptics::Impact(0.4f);
    if (crate->kind >= 0) {
        hud.ShowReveal(*crate, L::F("Season pass · tier {0}", tier));
    } else {
        const PassCards::Tier& at = TierAt(hud, tier);
        RewardPop(hud, (paid ? at.paid : at.free).claim->rect,
                  PopText(coins, reward.parts, reward.gems, 0, reward.colourway >= 0 ? L::T("New colourway") : ""),
                  false, 18, 6);
    }
    RefreshPass(hud);
}

void PassClaimAll(Hud& hud) {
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
    hud.sim.sound.Sfx("claim", 0.7f);
    Haptics::Impact(0.5f);
    const std::string more = looks > 0 ? L::P(looks, "New colourway", "{0} new colourways") : "";
    RewardPop(hud, hud.pass->all->rect, PopText(coins, sum.parts, sum.gems, 0, more), false, 0, 24);
    hud.ShowReveal(last, L::F("Season pass · {0} rewards", count));
    RefreshPass(hud);
}

void PassBuy(Hud& hud) {
    if (Season::Premium()) return;
    if (!Season::Buy()) {
        hud.ShowGemShop(true, 0, "pass");
        return TooDear(hud, Eco::PASS_GEMS);
    }
    hud.sim.sound.Sfx("unlock", 0.6f);
    Haptics::Impact(0.6f);
    RefreshPass(hud);
}

// A season's end ------------------------------------------------------------------------------------------------------

static void BuildSeasonCard(Hud& hud) {
    PassCards& cards = Cards(hud);
    Rect& panel = hud.Modal("season over", 0.88f, {440, 210});
    hud.seasonCard = panel.Parent();
    CardKick(hud, panel, 22, L::T("A new season"));
    cards.overHead = &CardTitle(hud, panel, 22, 396, "", 26);
    cards.overSub = &K::Fit(
        K::TxtAt(panel, "sub", K::TL, {22, -72}, {396, 32}, hud.fText, 11, K::InkDim, "", 0, false, true), 0.7f);
    cards.overReward = &K::Fit(
        K::TxtAt(panel, "reward", K::TL, {22, -112}, {396, 36}, hud.fXBold, 14, K::Money, "", 0, false, true), 0.7f);
    CardGreat(hud, panel, L::T("Collect"), 130, [&hud] { hud.seasonCard->active = false; });
}

static std::string OverText(const Season::Settled& over) {
    return L::Sentences(
        {over.peak < 0 ? L::T("No duels last season.") : L::F("You reached {0}.", Duel::LeagueName(over.peak)),
         over.rpBefore == over.rpAfter
             ? ""
             : L::F("Rampage Points come back part way for the new season: {0} → {1}.", over.rpBefore, over.rpAfter),
         Season::PassFirst() ? L::F("Your first pass goes on: {0}.", Season::PassLeftText())
                             : L::T("The pass starts again.")});
}

static std::string OverReward(const Season::Settled& over) {
    std::string words;
    auto add = [&](const std::string& more) { words += (words.empty() ? "" : " · ") + more; };
    if (over.chest && over.contents.kind >= 0)
        add(L::F("{0}: +{1:N0} coins, {2} parts", L::T(Chests::NAMES[static_cast<size_t>(over.contents.kind)]),
                 over.contents.coins, over.contents.parts));
    if (over.coins > 0) add(L::F("+{0:N0} coins", over.coins));
    if (over.gems > 0) add(L::F("+{0} gems", over.gems));
    return words.empty() ? "" : L::F("Season reward: {0}", words);
}

void Hud::MaybeSeasonCard() {
    if (!Season::Last || !hubOpen) return;
    const Season::Settled over = *std::exchange(Season::Last, std::nullopt);
    if (!seasonCard) BuildSeasonCard(*this);
    pass->overHead->text = L::F("{0} is over", Season::Name(over.season));
    pass->overSub->text = OverText(over);
    pass->overReward->text = OverReward(over);
    seasonCard->SetLast();
    seasonCard->active = true;
}

}  // namespace vantorel
