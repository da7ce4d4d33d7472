// The hub's widgets, and their places: around the kaiju in a window that lies, below it in one that stands.
#include <algorithm>
#include <initializer_list>
#include <utility>

#include "Runtime/App/Brand.h"
#include "Runtime/App/L.h"
#include "Runtime/Hud/Home/CalendarCard.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/League/LadderScreen.h"
#include "Runtime/Hud/Rewards/CrateTray.h"
#include "Runtime/Hud/Rewards/GemShop.h"
#include "Runtime/Hud/Rewards/PassCard.h"
#include "Runtime/Hud/Rewards/QuestCard.h"
#include "Runtime/Hud/Shell/MenuCards.h"

namespace vantorel {

using K = HudKit;

const Vec2 Left{0, 0.5f};
constexpr std::array<K::Stop, 2> SHADE_EDGE = {{{0, 0.8f}, {1, 0}}};

static Rect& Plate(Rect& area, const char* name, Vec2 size) {
    Rect& plate = Rect::Make(name, area);
    plate.size = size;
    K::Img(plate, K::plate, K::White, true);
    return plate;
}

// Kicker, name and line of a city's card.
void HubScreen::AddLines(Rect& card, float width, Label*& kick, Label*& name, Label*& sub) const {
    kick = &Fit(TxtAt(card, "kick", TL, {14, -7}, {width, 11}, hud.fType, 8.5f, Kick, "", 6, true), 0.7f);
    name = &Below(
        DuelView::Shrinking(TxtAt(card, "name", TL, {13, -17.5f}, {width, 20}, hud.fXBold, 18, Ink, "", 1, true), 11));
    sub = &Fit(TxtAt(card, "sub", TL, {14, -36.5f}, {width, 11}, hud.fText, 9, InkDim), 0.7f);
}

Button& HubScreen::AddButton(Rect& card, const char* label, Vec2 pos, Vec2 size, const FontRef& font, float em,
                             float spacing, Action go) {
    return hud.Btn(card, L::T(label), TR, pos, size, font, em, spacing, std::move(go));
}

void HubScreen::BuildDuel() {
    Rect& card = *(duel = &Plate(*area, "duel", {338, 150}));
    duelPlate = card.Get<ImageGraphic>();
    Fit(TxtAt(card, "kick", TL, {14, -12}, {200, 12}, hud.fType, 9.5f, Breath, L::F("Rampage duel · {0:0} s", 60), 8,
              true),
        0.7f);
    const float leagueWidth = L::Lang == "en" ? 230 : 178;
    tLeague = &Below(Fit(TxtAt(card, "league", TL, {13, -23}, {leagueWidth, 32}, hud.fBlack, 30, Ink, "", 0.5f), 0.6f));
    tRP = &TxtAt(card, "rp", TR, {-14, -36}, {110, 16}, hud.fTextB, 12, Money);
    strip = LeagueStrip::Build(card, {14, -62}, 178, 7, true);
    Fit(TxtAt(card, "leagues", TR, {-14, -12}, {120, 12}, hud.fXBold, 10, Breath, L::T("All leagues ›"), 3, true),
        0.7f);
    tNext = &DuelView::Shrinking(TxtAt(card, "next", TR, {-14, -57}, {110, 13}, hud.fText, 9.5f, InkDim), 7);
    tRival = &DuelView::Shrinking(TxtAt(card, "rival", TL, {14, -73}, {312, 14}, hud.fText, 10.5f, InkDim), 7);

    Rect& ladder = Rect::Make("to ladder", card);
    Img(ladder, nullptr, White, false, true);
    ladder.anchorMin = {0, 1};
    ladder.anchorMax = {1, 1};
    ladder.SetInsets({8, 8, 8, -72});
    ladder.MakeButton([this] { hud.ladder.Open(); });

    duelGo = &Rect::Make("go", card).Place(TL, TL, {14, -94}, {312, 48});
    Button& go = hud.Btn(*duelGo, L::T("Duel"), TL, {0, 0}, {136, 46}, hud.fBlack, 25, 8, [this] { GoDuel(); });
    Primary(go);
    hud.BtnIcon(go, Ic::Play, 20, OnBreath, 14);
    tReward = &DuelView::Shrinking(TxtAt(*duelGo, "reward", TL, {150, -6}, {164, 36}, hud.fText, 10.5f, InkDim), 7);
    tReward->lineSpacing = 4;

    duelShut = &Rect::Make("shut", card).Place(TL, TL, {14, -94}, {312, 48});
    Rect& chip = Plate(*duelShut, "chip", {230, 44}).Place(TL, TL, {0, 0}, {230, 44});
    Icon(chip, Ic::Lock, 18, InkDim, Left, {22, 0}, false);
    tShut = &DuelView::Shrinking(TxtAt(chip, "t", Left, {40, 0}, {182, 16}, hud.fTextB, 12, InkDim), 8);
}

void HubScreen::BuildCities() {
    campaign = &Plate(*area, "campaign", {338, 50});
    AddLines(*campaign, 170, tCampKick, tCamp, tCampSub);
    campaignGo = &AddButton(*campaign, L::N("Play"), {-80, -7}, {74, 36}, hud.fBlack, 18, 6, [this] { GoCampaign(); });
    Primary(*campaignGo);
    Plain(AddButton(*campaign, L::N("Map"), {-8, -7}, {66, 36}, hud.fXBold, 15, 6, [this] { GoMap(); }), Ink);

    daily = &Plate(*area, "daily", {338, 50});
    AddLines(*daily, 238, tDailyKick, tDaily, tDailySub);
    tDaily->text = L::T("Everyone equal");
    Button& go = AddButton(*daily, L::N("Play"), {-8, -7}, {74, 36}, hud.fXBold, 16, 6, [this] { GoDaily(); });
    Plain(go, Ink);
    dailyGo = &go.rect;
    dailyShut = &Rect::Make("shut", *daily).Place(TR, TR, {-8, -7}, {40, 36});
    Icon(*dailyShut, Ic::Lock, 18, InkDim, MID, {0, 0}, false);
}

void HubScreen::BuildReward() {
    Rect& row = *(tomorrow = &Plate(*area, "tomorrow", {370, 44}));
    row.graphic->takesTaps = true;
    Fill(row);
    row.MakeButton([this] {
        if (!hud.calendar.IsOpen()) hud.calendar.Open();
    });
    auto line = [&](const char* name, float y, const FontRef& font, float em, const Color& c, float spacing = 0) {
        return &Fit(TxtAt(row, name, TL, {14, y}, {346, em + 3}, font, em, c, "", spacing, spacing > 0), 0.7f);
    };
    tTomorrowKick = line("kick", -7, hud.fType, 8.5f, Kick, 6);
    tTomorrow = line("line", -18, hud.fTextB, 10.5f, Ink);
    tTomorrowSub = line("sub", -29, hud.fText, 9, InkDim);
}

void HubScreen::BuildPurse() {
    auto balance = [&](float x, float width, Ic icon, float size, const Color& c) {
        Button& b = hud.Btn(*area, "", TR, {x, -10}, {width, 36}, hud.fTextB, 14, 0, [this] { hud.gems.Open(); });
        Fill(b.rect);
        Icon(b.rect, icon, size, c, Left, {20, 0}, false);
        return &DuelView::Shrinking(TxtAt(b.rect, "n", Left, {34, 0}, {width - 40, 18}, hud.fTextB, 14, Ink), 9);
    };
    tGems = balance(-278, 104, Ic::Gem, 17, Plasma);
    tCoins = balance(-160, 112, Ic::Coin, 19, Money);
    gemsB = tGems->rect.Parent();

    Button& shop =
        hud.Btn(*area, L::T("Shop"), TR, {-58, -10}, {96, 36}, hud.fXBold, 14, 6, [this] { hud.gems.Open(); });
    Fill(shop.rect);
    Plain(shop, Glint);
    hud.BtnIcon(shop, Ic::Shop, 16, Glint, 10);
    LabelOf(shop)->rect.Stretch({30, 6, 0, 0});
    Button& settings = hud.Btn(*area, "", TR, {-12, -10}, {40, 36}, hud.fXBold, 14, 0, [this] { hud.OpenSettings(); });
    Fill(settings.rect);
    Icon(settings.rect, Ic::Gear, 19, Ink, MID, {0, 0}, false);
}

void HubScreen::BuildBar() {
    tray = &Rect::Make("crates", *area);
    tray->size = {262, 46};
    NoteFirstDay();
    hud.crates.Build(*tray);

    auto button = [&](float width, Ic icon, const Color& c, Action open) {
        Button& b = hud.Btn(*area, "", BL, {0, 0}, {width, 46}, hud.fTextB, 12, 0, std::move(open));
        Icon(b.rect, icon, 20, c, Left, {18, 0}, false);
        return &b.rect;
    };
    auto head = [&](Rect& on, float width) {
        return &DuelView::Shrinking(TxtAt(on, "head", TL, {34, -7}, {width, 16}, hud.fXBold, 13, Ink, "", 1, true), 8);
    };
    questsB = button(100, Ic::Quest, Breath, [this] { hud.quests.Open(); });
    tQuests = head(*questsB, 64);
    tQuests->text = L::T("Quests");
    tQuestsSub = &DuelView::Shrinking(TxtAt(*questsB, "qs", TL, {34, -25}, {62, 12}, hud.fText, 9, InkDim), 6.5f);
    questBadge = &hud.Badge(*questsB, tQuestBadge);

    passB = button(118, Ic::Pass, Plasma, [this] { hud.pass.Open(); });
    tPass = head(*passB, 78);
    passFill = &Bar(*passB, "bar", TL, {34, -26}, {72, 4}, Plasma);
    tPassSub = &DuelView::Shrinking(TxtAt(*passB, "ps", TL, {34, -32}, {78, 11}, hud.fText, 8.5f, InkDim), 6.5f);
    passBadge = &hud.Badge(*passB, tPassBadge);

    kaiju = &Plate(*area, "kaiju", {206, 46});
    Fill(*kaiju);
    tKaiju = &DuelView::Shrinking(TxtAt(*kaiju, "name", TL, {12, -6}, {104, 20}, hud.fBlack, 18, Ink, "", 0.5f), 10);
    tPower = &DuelView::Shrinking(TxtAt(*kaiju, "power", TL, {12, -28}, {104, 12}, hud.fTextB, 8.5f, Money), 6);
    Button& upgrade =
        hud.Btn(*kaiju, L::T("Upgrade"), TR, {-6, -6}, {82, 34}, hud.fXBold, 13, 4, [this] { hud.kaiju.Open(); });
    upgrade.rect.graphic->color = LitPlate;
    LabelOf(upgrade)->color = Breath;
}

// Places --------------------------------------------------------------------------------------------------------------

constexpr float GAP = 6, BAR_HEIGHT = 46;
constexpr float UPRIGHT_LEAST = 660;  // units that the cards and the kaiju above them need

// Side by side from the left. With a width they share it.
static void InRow(std::initializer_list<std::pair<Rect*, float>> parts, Vec2 at, float width = 0) {
    float own = 0, gaps = -GAP;
    for (auto [part, wide] : parts) {
        if (!part->active) continue;
        own += wide;
        gaps += GAP;
    }
    const float stretch = width > 0 ? (width - gaps) / own : 1;
    for (auto [part, wide] : parts) {
        if (!part->active) continue;
        part->Place(K::BL, K::BL, at, {wide * stretch, BAR_HEIGHT});
        at.x += part->size.x + GAP;
    }
}

static void Put(Rect* part, Vec2 corner, Vec2 pos, float width) {
    part->Place(corner, corner, pos, {width, part->size.y});
}

// What a window is higher than it must be goes to the name of the game.
void HubScreen::LayWide() const {
    Put(title, TL, {14, -11}, 260);
    const float more = area->size.y - 390, y = std::min(60 + 0.2f * more, 68.0f);
    title->scale = Vec2(std::min(1.8f, 1 + more / 90));
    Put(daily, BL, {14, y}, 338);
    Put(campaign, BL, {14, y + 56}, 338);
    Put(duel, BL, {14, y + 112}, 338);
    Put(tomorrow, TR, {-12, -52}, 370);
    InRow({{tray, 262}, {questsB, 100}, {passB, 118}}, {14, 10});
    Put(kaiju, BR, {-14, 10}, 206);
    unsaved->position.y = 62;
}

// From the bottom up. Answers how high that is.
float HubScreen::LayUpright() const {
    constexpr float side = 10;
    const float width = area->size.x - 2 * side;
    float y = 10;
    auto row = [&](std::initializer_list<std::pair<Rect*, float>> parts) {
        InRow(parts, {side, y}, width);
        y += BAR_HEIGHT + GAP;
    };
    if (tray->active) {
        row({{tray, 262}, {questsB, 100}});
        row({{passB, 118}, {kaiju, 206}});
    } else if (questsB->active) {
        row({{questsB, 100}, {passB, 118}});
        row({{kaiju, 206}});
    } else {
        row({{passB, 118}, {kaiju, 206}});
    }
    for (Rect* card : {daily, campaign, duel, tomorrow}) {
        if (!card->active) continue;
        Put(card, BL, {side, y}, width);
        y += card->size.y + GAP;
    }
    unsaved->position.y = y;
    Put(title, TL, {14, -58}, 260);
    title->scale = Vec2(1.5f);
    return y;
}

void HubScreen::Build() {
    card = &hud.cards.Full("hub", false, {390, 390});
    card->active = false;
    area = &Rect::Make("area", *card->Child("safe"));
    shade.Take(hud, *card);
    Rect& veil = Rect::Make("edge", *card);
    veil.SetSiblingIndex(1);
    edge = &Img(veil, Veil(VeilC, true, SHADE_EDGE), White);

    title = &Rect::Make("brand", *area);
    title->size = {260, 60};
    Label& kick = TxtAt(*title, "kicker", TL, {2, 0}, {220, 12}, hud.fType, 9, Ink, L::T(Brand::SUBTITLE), 10, true);
    kick.material = hud.matType;
    TxtAt(*title, "title", TL, {0, -10}, {260, 42}, hud.fBlack, 38, Ink, Brand::NAME, 0.5f).material = hud.matShadow;
    BuildDuel();
    BuildCities();
    BuildReward();
    BuildPurse();
    BuildBar();
    unsaved = &hud.saveNote.AddTo(*area, BR, {-14, 62});
}

void HubScreen::Lay() {
    const bool tall = hud.Portrait();
    const Vec2 room = card->Child("safe")->size;
    const float scale = tall ? std::min(1.0f, room.y / UPRIGHT_LEAST) : 1;
    area->size = room / scale;
    area->scale = Vec2(scale);
    if (!tall) LayWide();
    shade.Lay(hud, tall ? LayUpright() / area->size.y : 1);
    Rect& veil = edge->rect;
    veil.anchorMin = {0, tall ? 1 : 0};
    veil.anchorMax = {1, veil.anchorMin.y};
    veil.pivot = {0.5f, 0};
    veil.degrees = tall ? 180 : 0;
    veil.position = {0, 0};
    veil.size = {0, tall ? 190 : 90};
}

}  // namespace vantorel
