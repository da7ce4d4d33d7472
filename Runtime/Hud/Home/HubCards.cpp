// What the hub says, and what of it a new player sees: everything shows up once there is a use for it.
#include "Engine/Clock.h"
#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/Score.h"
#include "Runtime/City/City.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/League/RunAge.h"
#include "Runtime/Hud/Rewards/CrateTray.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Calendar.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Eco.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Quests.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Meta/Upgrades.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

constexpr const char* K_FIRSTDAY = "vantorel.firstday";

// What a player has met -----------------------------------------------------------------------------------------------

static int DaysIn() { return Daily::Today() - Store::Int(K_FIRSTDAY, Daily::Today()); }

static bool HasCrates() { return Chests::Count() > 0 || !Chests::Waiting().Empty() || Chests::Won() > 0; }

static bool HasQuests() { return Duel::Played() > 0 || Progress::WonCount() > 0 || DaysIn() > 0; }

// True once for each part.
static bool FirstSeen(const std::string& part) {
    const std::string key = "vantorel.hubseen." + part;
    if (Store::Int(key) == 1) return false;
    Store::SetInt(key, 1);
    Store::Save();
    return true;
}

// Duel ----------------------------------------------------------------------------------------------------------------

static std::string Ago(int64_t when) {
    static constexpr const char* TEXTS[] = {L::N("a recorded run, {0} min ago"), L::N("a recorded run, {0} h ago"),
                                            L::N("a recorded run, {0} days ago")};
    const RunAge age = RunAge::Of(when);
    return L::F(TEXTS[age.unit], age.count);
}

static std::string RivalLine(const RunRef& rival) {
    if (!Duel::Open()) return L::T("Race other players' recorded runs, 60 seconds each.");
    if (!rival) return L::T("No rival yet: set the first run in this arena.");
    const std::string line = L::F("Next rival: <color=#eef4f7>{0}</color> · Power {1}",
                                  DuelView::RivalName(rival.get(), rival == Duel::LastRunAtStart), rival->Power());
    return rival->synthetic ? line : line + " · " + Ago(rival->when);
}

static std::string RewardLines(const RunRef& rival) {
    const bool own = rival && rival == Duel::LastRunAtStart, twice = Duel::FirstWinToday();
    const int rp = own ? 0 : Duel::WinFromHere(30 + (rival ? Duel::Underdog(rival.get()) : 0));
    std::string text = L::F("Win: +{0} RP · {1:N0} coins", rp, Duel::Pay(Duel::League()) * (twice ? 2 : 1));
    if (twice) text += " <color=#7df0ff>(2×)</color>";
    return text + "\n" +
           (Chests::CanTakeMore() ? "+ " + L::T(Chests::NAMES[static_cast<int>(Chests::NextWin())])
                                  : "<color=#6f838e>" + L::T("crate slots full") + "</color>");
}

void HubScreen::FillNextLeague() const {
    const int next = Duel::League() + 1;
    if (next >= LeagueStrip::LEAGUES) {
        tNext->text = L::T("the top league");
        tNext->color = InkDim;
        return;
    }
    const bool weak = !Duel::PowerFor(next) && Duel::WinFromHere(40) < 40;  // points alone don't help any more
    const std::string name = Duel::LeagueName(next);
    tNext->text = weak ? L::F("Power {0} for {1}", Duel::Need(next), name)
                       : L::F("{0:0} RP to {1}", Duel::LeagueRP(next) - Duel::RP(), name);
    tNext->color = weak ? Money : InkDim;
}

void HubScreen::FillDuel() const {
    const bool open = Duel::Open();
    const int league = Duel::League();
    tLeague->text = Duel::LeagueName(league);
    tRP->text = L::F("{0:N0} RP", Duel::RP());
    LeagueStrip::Set(strip, league, LeagueStrip::Fraction(Duel::RP(), league));
    FillNextLeague();
    tRival->text = RivalLine(rival);
    tReward->text = RewardLines(rival);
    duelGo->active = open;
    duelShut->active = !open;
    tShut->text = L::F("Opens after {0}", Progress::Name(Duel::OPEN_AFTER));
    duelPlate->color = open ? LitPlate : White;
}

// Campaign and daily city ---------------------------------------------------------------------------------------------

// The first that is open and not won, or else the last one open.
static int NextLevel() {
    int last = 0;
    for (int city = 0; city < static_cast<int>(City::Cities().size()); ++city) {
        if (!Progress::IsUnlocked(city)) continue;
        if (!Progress::Beaten(city)) return city;
        last = city;
    }
    return last;
}

void HubScreen::FillCampaign() const {
    const int pick = CityToPlay(), cities = static_cast<int>(City::Cities().size());
    const std::string region = L::T(City::Regions()[Progress::RegionOf(pick)].name);
    const bool daily = Progress::IsEndless(pick), open = Progress::IsUnlocked(pick);
    tCampKick->text = daily ? L::T("Daily") + " · " + region : L::F("Campaign · {0}", region);
    tCamp->text = Progress::Name(pick);
    tCampSub->text = !open ? Progress::LockText(pick)
                     : daily
                         ? L::F("{0} left", Daily::LeftText())
                         : L::F("Level {0} of {1} · {2} of {3} stars", pick + 1, cities, Progress::Stars(), 3 * cities);
    campaignGo->interactable = open;
}

static std::string DailyLine(int region) {
    if (!Progress::IsUnlocked(Progress::EndlessOf(region)))
        return L::F("Beat {0} to open", Progress::Name(Progress::DailyOpensAfter(region)));
    const float best = Daily::Best(region);
    std::string line = best > 0 ? L::F("Best today M {0} · {1} left", Score::VantText(best), Daily::LeftText())
                                : L::F("{0} left", Daily::LeftText());
    if (const int days = CityStreak::Days(); days >= 1) line += " · " + L::P(days, "streak {0} day", "streak {0} days");
    return line;
}

void HubScreen::FillDaily() const {
    const int region = DailyRegion();
    tDailyKick->text = L::F("Daily city #{0} · stock kaiju", Daily::Number(Daily::Today()));
    tDailySub->text = DailyLine(region);
    dailyGo->active = Progress::IsUnlocked(Progress::EndlessOf(region));
    dailyShut->active = !dailyGo->active;
}

// Rewards -------------------------------------------------------------------------------------------------------------

static std::string CrateLine() {
    for (int i = 0; i < Chests::SLOTS; ++i)
        if (Chests::Ready(i)) return L::F("Your {0} is ready to open", L::T(Chests::NAMES[Chests::Get(i).kind]));
    const auto wait = CrateTray::Opening();
    return wait ? L::F("Your {0} opens in {1}", wait->name, wait->left) : "";
}

void HubScreen::FillReward() const {
    tomorrow->active = Progress::WonCount() >= 1 || Duel::Played() > 0;
    if (!tomorrow->active) return;
    const bool waits = Calendar::CanClaim();
    const int day = Calendar::Step() + 1;
    const std::string words = Calendar::Words(Calendar::Today(), 1);
    tTomorrowKick->text = waits ? L::T("Today's reward") : L::F("Come back tomorrow · in {0}", Daily::LeftText());
    tTomorrow->text = waits ? L::F("Day {0}: {1} is waiting: tap to claim", day, words)
                            : L::F("Day {0} reward: {1} · new quests · a new daily city", day, words);
    tTomorrowSub->text = CrateLine();
    const float y = tTomorrowSub->text.empty() ? -11 : -6;
    tTomorrowKick->rect.position.y = y;
    tTomorrow->rect.position.y = y - 11;
    tomorrow->graphic->color = waits ? LitPlate : White;
}

void HubScreen::FillQuests() const {
    int done = 0;
    for (int i = 0; i < Quests::COUNT; ++i) done += Quests::Done(i);
    const int waiting = Quests::Unclaimed();
    tQuestsSub->text = waiting > 0 ? L::F("{0} to claim", waiting) : L::F("{0} of {1} done", done, Quests::COUNT);
    questBadge->active = waiting > 0;
    tQuests->rect.size.x = waiting > 0 ? 52 : 64;  // beside the badge
    tQuestBadge->text = ToText(waiting);
}

void HubScreen::FillPass() const {
    const int tier = Season::Tier(), waiting = Season::ToClaim();
    tPass->text = tier < Eco::PASS_TIERS ? L::F("Pass · tier {0}", tier) : L::T("Pass · max");
    passFill->size.x = Season::TierProgress() * passFill->Parent()->size.x;
    tPassSub->text = Season::PassLeftText();
    passBadge->active = waiting > 0;
    tPass->rect.size.x = waiting > 0 ? 70 : 78;  // beside the badge
    tPassBadge->text = waiting < 10 ? ToText(waiting) : "9+";
}

// Levels that can be had at once.
static int ReadyLevels() {
    const bool ad = Ads::RewardedReadyFor("upgrade");
    int ready = 0;
    for (int i = 0; i < Kit::TRACKS; ++i) {
        const auto stat = static_cast<Stat>(i);
        const int cost = Upgrades::NextCost(stat);
        ready += cost > 0 && (Coins::Balance() >= cost || (ad && Upgrades::CanAd(stat)));
    }
    for (int i = 0; i < AddOns::KINDS; ++i) ready += AddOns::CanLevel(static_cast<AddOn>(i));
    return ready;
}

void HubScreen::FillKaiju() const {
    tKaiju->text = L::T(Skins::Worn().name);
    tPower->text = L::F("Power {0}", Upgrades::Current().Power() + AddOns::Current().Power());
    if (const int ready = ReadyLevels(); ready > 0) tPower->text += " · " + L::F("{0} ready", ready);
}

void HubScreen::ShowWhatIsMet() const {
    tray->active = HasCrates();
    questsB->active = HasQuests();
    NoteSeen("crates", tray->active);
    NoteSeen("quests", questsB->active);
    NoteSeen("pass", true);
    if (Duel::Open() && FirstSeen("duels"))
        Telemetry::Event("duel_unlocked", {{"campaign_level", Progress::WonCount()}, {"days", DaysIn()}});
}

// Who played before days were counted is one day in.
void HubScreen::NoteFirstDay() {
    if (Store::Has(K_FIRSTDAY)) return;
    Store::SetInt(K_FIRSTDAY, Daily::Today() - (Store::Has(Level::PREF) ? 1 : 0));
    Store::Save();
}

void HubScreen::NoteSeen(const char* part, bool shown) {
    if (shown && FirstSeen(part))
        Telemetry::Event("hub_unlock", {{"part", part}, {"days", DaysIn()}, {"duels", Duel::Played()}});
}

int HubScreen::CityToPlay() { return chosen >= 0 ? chosen : NextLevel(); }

int HubScreen::DailyRegion() {
    const int home = Progress::RegionOf(NextLevel());
    for (int region = home; region >= 0; --region)
        if (Progress::IsUnlocked(Progress::EndlessOf(region))) return region;
    return home;
}

HubScreen::Counters HubScreen::Count() {
    return {Coins::Changed,  Upgrades::Changed, Gems::Changed,
            Quests::Changed, Season::Changed,   Chests::Changed,
            AddOns::Changed, Parts::Changed,    static_cast<int>(Clock::Utc().ticks / TimeSpan::MINUTE)};
}

void HubScreen::Refresh() {
    shown = Count();
    tCoins->text = Format("{0:N0}", Coins::Balance());
    tGems->text = Format("{0:N0}", Gems::Balance());
    FillDuel();
    FillCampaign();
    FillDaily();
    ShowWhatIsMet();
    FillReward();
    FillQuests();
    FillPass();
    FillKaiju();
    Lay();
}

}  // namespace vantorel
