// The hub's widgets, and their places: around the kaiju in a window that lies, below it in one that stands.
#include <algorithm>
#include <initializer_list>
#include <utility>

#include "Runtime/App/Brand.h"
#include "Runtime/App/L.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"

namespace vantorel {

namespace {

using K = HudKit;
using Way = void (*)(Hud&);

const Vec2 Left{0, 0.5f};
constexpr std::array<K::Stop, 2> ShadeEdge = {{{0, 0.8f}, {1, 0}}};

Rect& Plate(Rect& area, const char* name, Vec2 size) {
    Rect& plate = Rect::Make(name, area);
    plate.size = size;
    K::Img(plate, K::plate, K::White, true);
    return plate;
}

// Kicker, name and line of a city's card.
void AddLines(const Hud& hud, Rect& card, float width, Label*& kick, Label*& name, Label*& sub) {
    kick = &K::Fit(K::TxtAt(card, "kick", K::TL, {14, -7}, {width, 11}, hud.fType, 8.5f, K::Kick, "", 6, true), 0.7f);
    name = &K::Below(DuelView::Shrinking(
        K::TxtAt(card, "name", K::TL, {13, -15.5f}, {width, 20}, hud.fXBold, 18, K::Ink, "", 1, true), 11));
    sub = &K::Fit(K::TxtAt(card, "sub", K::TL, {14, -36.5f}, {width, 11}, hud.fText, 9, K::InkDim), 0.7f);
}

Button& AddButton(Hud& hud, Rect& card, const char* label, Vec2 pos, Vec2 size, const FontRef& font, float em,
                  float spacing, Way way) {
    return hud.Btn(card, L::T(label), K::TR, pos, size, font, em, spacing, [&hud, way] { way(hud); });
}

void BuildDuel(Hud& hud, HubScreen& s) {
    Rect& card = *(s.duel = &Plate(*s.area, "duel", {338, 150}));
    s.hubDuelPlate = card.Get<ImageGraphic>();
    K::Fit(K::TxtAt(card, "kick", K::TL, {14, -12}, {200, 12}, hud.fType, 9.5f, K::Breath,
                    L::F("Rampage duel · {0:0} s", 60), 8, true),
           0.7f);
    const float leagueWidth = L::Lang == "en" ? 230 : 178;
    s.tHubLeague = &K::Below(
        K::Fit(K::TxtAt(card, "league", K::TL, {13, -23}, {leagueWidth, 32}, hud.fBlack, 30, K::Ink, "", 0.5f), 0.6f));
    s.tHubRP = &K::TxtAt(card, "rp", K::TR, {-14, -36}, {110, 16}, hud.fTextB, 12, K::Money);
    s.hubStrip = LeagueStrip::LadderStrip(card, {14, -62}, 178, 7, true);
    K::Fit(K::TxtAt(card, "leagues", K::TR, {-14, -12}, {120, 12}, hud.fXBold, 10, K::Breath, L::T("All leagues ›"), 3,
                    true),
           0.7f);
    s.tHubNext =
        &DuelView::Shrinking(K::TxtAt(card, "next", K::TR, {-14, -57}, {110, 13}, hud.fText, 9.5f, K::InkDim), 7);
    s.tHubRival =
        &DuelView::Shrinking(K::TxtAt(card, "rival", K::TL, {14, -73}, {312, 14}, hud.fText, 10.5f, K::InkDim), 7);

    Rect& ladder = Rect::Make("to ladder", card);
    K::Img(ladder, nullptr, K::White, false, true);
    ladder.anchorMin = {0, 1};
    ladder.anchorMax = {1, 1};
    ladder.SetInsets({8, 8, 8, -72});
    ladder.MakeButton([&hud] { hud.ShowLadder(true); });

    s.hubDuelGo = &Rect::Make("go", card).Place(K::TL, K::TL, {14, -94}, {312, 48});
    Button& go =
        hud.Btn(*s.hubDuelGo, L::T("Duel"), K::TL, {0, 0}, {136, 46}, hud.fBlack, 25, 8, [&hud] { HubDuel(hud); });
    K::Primary(go);
    hud.BtnIcon(go, K::Ic::Play, 20, K::OnBreath, 14);
    s.tHubReward = &DuelView::Shrinking(
        K::TxtAt(*s.hubDuelGo, "reward", K::TL, {150, -6}, {164, 36}, hud.fText, 10.5f, K::InkDim), 7);
    s.tHubReward->lineSpacing = 4;

    s.hubDuelShut = &Rect::Make("shut", card).Place(K::TL, K::TL, {14, -94}, {312, 48});
    Rect& chip = Plate(*s.hubDuelShut, "chip", {230, 44}).Place(K::TL, K::TL, {0, 0}, {230, 44});
    K::Icon(chip, K::Ic::Lock, 18, K::InkDim, Left, {22, 0}, false);
    s.tHubShut = &DuelView::Shrinking(K::TxtAt(chip, "t", Left, {40, 0}, {182, 16}, hud.fTextB, 12, K::InkDim), 8);
}

void BuildCities(Hud& hud, HubScreen& s) {
    Rect& campaign = *(s.campaign = &Plate(*s.area, "campaign", {338, 50}));
    AddLines(hud, campaign, 170, s.tHubCampKick, s.tHubCamp, s.tHubCampSub);
    s.campaignGo = &AddButton(hud, campaign, L::N("Play"), {-80, -7}, {74, 36}, hud.fBlack, 18, 6, HubCampaign);
    K::Primary(*s.campaignGo);
    K::Plain(AddButton(hud, campaign, L::N("Map"), {-8, -7}, {66, 36}, hud.fXBold, 15, 6, HubMap), K::Ink);

    Rect& daily = *(s.daily = &Plate(*s.area, "daily", {338, 50}));
    AddLines(hud, daily, 238, s.tHubDailyKick, s.tHubDaily, s.tHubDailySub);
    s.tHubDaily->text = L::T("Everyone equal");
    Button& go = AddButton(hud, daily, L::N("Play"), {-8, -7}, {74, 36}, hud.fXBold, 16, 6, HubDaily);
    K::Plain(go, K::Ink);
    s.hubDailyGo = &go.rect;
    s.hubDailyShut = &Rect::Make("shut", daily).Place(K::TR, K::TR, {-8, -7}, {40, 36});
    K::Icon(*s.hubDailyShut, K::Ic::Lock, 18, K::InkDim, K::MID, {0, 0}, false);
}

void BuildReward(Hud& hud, HubScreen& s) {
    Rect& row = *(s.hubTomorrow = &Plate(*s.area, "tomorrow", {370, 44}));
    row.graphic->takesTaps = true;
    K::Fill(row);
    row.MakeButton([&hud] {
        if (!hud.calOpen) hud.ShowCalendar(true);
    });
    auto line = [&](const char* name, float y, const FontRef& font, float em, const Color& c, float spacing = 0) {
        return &K::Fit(K::TxtAt(row, name, K::TL, {14, y}, {346, em + 3}, font, em, c, "", spacing, spacing > 0), 0.7f);
    };
    s.tHubTmKick = line("kick", -7, hud.fType, 8.5f, K::Kick, 6);
    s.tHubTm = line("line", -18, hud.fTextB, 10.5f, K::Ink);
    s.tHubTmSub = line("sub", -29, hud.fText, 9, K::InkDim);
}

void BuildPurse(Hud& hud, HubScreen& s) {
    auto balance = [&](float x, float width, K::Ic icon, float size, const Color& c, int tab, const char* from) {
        Button& b = hud.Btn(*s.area, "", K::TR, {x, -10}, {width, 36}, hud.fTextB, 14, 0,
                            [&hud, tab, from] { hud.ShowGemShop(true, tab, from); });
        K::Fill(b.rect);
        K::Icon(b.rect, icon, size, c, Left, {20, 0}, false);
        return &DuelView::Shrinking(K::TxtAt(b.rect, "n", Left, {34, 0}, {width - 40, 18}, hud.fTextB, 14, K::Ink), 9);
    };
    s.tHubGems = balance(-278, 104, K::Ic::Gem, 17, K::Plasma, 0, "hub");
    s.tHubCoins = balance(-160, 112, K::Ic::Coin, 19, K::Money, 1, "hub_coins");
    s.hubGemsB = s.tHubGems->rect.Parent();

    Button& shop = hud.Btn(*s.area, L::T("Shop"), K::TR, {-58, -10}, {96, 36}, hud.fXBold, 14, 6,
                           [&hud] { hud.ShowGemShop(true, 0, "hub_shop"); });
    K::Fill(shop.rect);
    K::Plain(shop, K::Glint);
    hud.BtnIcon(shop, K::Ic::Shop, 16, K::Glint, 10);
    K::LabelOf(shop)->rect.Stretch({30, 6, 0, 0});
    Button& settings =
        hud.Btn(*s.area, "", K::TR, {-12, -10}, {40, 36}, hud.fXBold, 14, 0, [&hud] { hud.MapSettings(); });
    K::Fill(settings.rect);
    K::Icon(settings.rect, K::Ic::Gear, 19, K::Ink, K::MID, {0, 0}, false);
}

void BuildBar(Hud& hud, HubScreen& s) {
    s.hubTray = &Rect::Make("crates", *s.area);
    s.hubTray->size = {262, 46};
    NoteFirstDay();
    hud.BuildChestTray(*s.hubTray);

    auto button = [&](float width, K::Ic icon, const Color& c, K::Action open) {
        Button& b = hud.Btn(*s.area, "", K::BL, {0, 0}, {width, 46}, hud.fTextB, 12, 0, std::move(open));
        K::Icon(b.rect, icon, 20, c, Left, {18, 0}, false);
        return &b.rect;
    };
    auto head = [&](Rect& on, float width) {
        return &DuelView::Shrinking(
            K::TxtAt(on, "head", K::TL, {34, -7}, {width, 16}, hud.fXBold, 13, K::Ink, "", 1, true), 8);
    };
    s.hubQuestsB = button(100, K::Ic::Quest, K::Breath, [&hud] { hud.ShowQuests(true); });
    s.tHubQuests = head(*s.hubQuestsB, 64);
    s.tHubQuests->text = L::T("Quests");
    s.tHubQuestsSub =
        &DuelView::Shrinking(K::TxtAt(*s.hubQuestsB, "qs", K::TL, {34, -25}, {62, 12}, hud.fText, 9, K::InkDim), 6.5f);
    s.hubQuestBadge = &hud.Badge(*s.hubQuestsB, s.tHubQuestBadge);

    s.hubPassB = button(118, K::Ic::Pass, K::Plasma, [&hud] { hud.ShowPass(true); });
    s.tHubPass = head(*s.hubPassB, 78);
    s.hubPassFill = &K::Bar(*s.hubPassB, "bar", K::TL, {34, -26}, {72, 4}, K::Plasma);
    s.tHubPassSub =
        &DuelView::Shrinking(K::TxtAt(*s.hubPassB, "ps", K::TL, {34, -32}, {78, 11}, hud.fText, 8.5f, K::InkDim), 6.5f);
    s.hubPassBadge = &hud.Badge(*s.hubPassB, s.tHubPassBadge);

    Rect& kaiju = *(s.kaiju = &Plate(*s.area, "kaiju", {206, 46}));
    K::Fill(kaiju);
    s.tHubKaiju =
        &DuelView::Shrinking(K::TxtAt(kaiju, "name", K::TL, {12, -6}, {104, 20}, hud.fBlack, 18, K::Ink, "", 0.5f), 10);
    s.tHubPower =
        &DuelView::Shrinking(K::TxtAt(kaiju, "power", K::TL, {12, -28}, {104, 12}, hud.fTextB, 8.5f, K::Money), 6);
    Button& upgrade = hud.Btn(kaiju, L::T("Upgrade"), K::TR, {-6, -6}, {82, 34}, hud.fXBold, 13, 4,
                              [&hud] { hud.ShowSkins(true, true); });
    upgrade.rect.graphic->color = LitPlate;
    K::LabelOf(upgrade)->color = K::Breath;
}

// Places --------------------------------------------------------------------------------------------------------------

constexpr float Gap = 6, BarHeight = 46;
constexpr float UprightLeast = 660;  // units that the cards and the kaiju above them need

// Side by side from the left. With a width they share it.
void InRow(std::initializer_list<std::pair<Rect*, float>> parts, Vec2 at, float width = 0) {
    float own = 0, gaps = -Gap;
    for (auto [part, wide] : parts) {
        if (!part->active) continue;
        own += wide;
        gaps += Gap;
    }
    const float stretch = width > 0 ? (width - gaps) / own : 1;
    for (auto [part, wide] : parts) {
        if (!part->active) continue;
        part->Place(K::BL, K::BL, at, {wide * stretch, BarHeight});
        at.x += part->size.x + Gap;
    }
}

void Put(Rect* part, Vec2 corner, Vec2 pos, float width) { part->Place(corner, corner, pos, {width, part->size.y}); }

// What a window is higher than it must be goes to the name of the game.
void LayWide(const HubScreen& s) {
    Put(s.title, K::TL, {14, -11}, 260);
    const float more = s.area->size.y - 390, y = std::min(60 + 0.2f * more, 68.0f);
    s.title->scale = Vec2(std::min(1.8f, 1 + more / 90));
    Put(s.daily, K::BL, {14, y}, 338);
    Put(s.campaign, K::BL, {14, y + 56}, 338);
    Put(s.duel, K::BL, {14, y + 112}, 338);
    Put(s.hubTomorrow, K::TR, {-12, -52}, 370);
    InRow({{s.hubTray, 262}, {s.hubQuestsB, 100}, {s.hubPassB, 118}}, {14, 10});
    Put(s.kaiju, K::BR, {-14, 10}, 206);
    s.unsaved->position.y = 62;
}

// From the bottom up. Answers how high that is.
float LayUpright(const HubScreen& s) {
    constexpr float side = 10;
    const float width = s.area->size.x - 2 * side;
    float y = 10;
    auto row = [&](std::initializer_list<std::pair<Rect*, float>> parts) {
        InRow(parts, {side, y}, width);
        y += BarHeight + Gap;
    };
    if (s.hubTray->active) {
        row({{s.hubTray, 262}, {s.hubQuestsB, 100}});
        row({{s.hubPassB, 118}, {s.kaiju, 206}});
    } else if (s.hubQuestsB->active) {
        row({{s.hubQuestsB, 100}, {s.hubPassB, 118}});
        row({{s.kaiju, 206}});
    } else {
        row({{s.hubPassB, 118}, {s.kaiju, 206}});
    }
    for (Rect* card : {s.daily, s.campaign, s.duel, s.hubTomorrow}) {
        if (!card->active) continue;
        Put(card, K::BL, {side, y}, width);
        y += card->size.y + Gap;
    }
    s.unsaved->position.y = y;
    Put(s.title, K::TL, {14, -58}, 260);
    s.title->scale = Vec2(1.5f);
    return y;
}

}  // namespace

void Hud::BuildHub() {
    hubScreen = std::make_shared<HubScreen>();
    HubScreen& s = *hubScreen;
    s.hubCard = &Screen("hub", false, {390, 390});
    s.hubCard->active = false;
    s.area = &Rect::Make("area", *s.hubCard->Child("safe"));
    s.shade.Take(*this, *s.hubCard);
    Rect& edge = Rect::Make("edge", *s.hubCard);
    edge.SetSiblingIndex(1);
    s.edge = &Img(edge, Veil(VeilC, true, ShadeEdge), White);

    s.title = &Rect::Make("brand", *s.area);
    s.title->size = {260, 60};
    Label& kick = TxtAt(*s.title, "kicker", TL, {2, 0}, {220, 12}, fType, 9, Ink, L::T(Brand::SUBTITLE), 10, true);
    kick.material = matType;
    TxtAt(*s.title, "title", TL, {0, -10}, {260, 42}, fBlack, 38, Ink, Brand::NAME, 0.5f).material = matShadow;
    BuildDuel(*this, s);
    BuildCities(*this, s);
    BuildReward(*this, s);
    BuildPurse(*this, s);
    BuildBar(*this, s);
    s.unsaved = &saveNote.AddTo(*s.area, BR, {-14, 62});
}

void LayHub(Hud& hud) {
    HubScreen& s = *hud.hubScreen;
    const bool tall = hud.Portrait();
    const Vec2 room = s.hubCard->Child("safe")->size;
    const float scale = tall ? std::min(1.0f, room.y / UprightLeast) : 1;
    s.area->size = room / scale;
    s.area->scale = Vec2(scale);
    if (!tall) LayWide(s);
    s.shade.Lay(hud, tall ? LayUpright(s) / s.area->size.y : 1);
    Rect& edge = s.edge->rect;
    edge.anchorMin = {0, tall ? 1 : 0};
    edge.anchorMax = {1, edge.anchorMin.y};
    edge.pivot = {0.5f, 0};
    edge.degrees = tall ? 180 : 0;
    edge.position = {0, 0};
    edge.size = {0, tall ? 190 : 90};
}

}  // namespace vantorel
