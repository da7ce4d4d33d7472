#include <algorithm>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/Window.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/LocFonts.h"
#include "Runtime/App/Platform.h"
#include "Runtime/App/Score.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Render/Quality.h"
#include "Runtime/Services/Consent.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Fx/Juice.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

namespace {

constexpr double ARMED = 3;  // seconds in which a second tap counts
bool Armed(double since) { return Clock::Real() - since < ARMED; }

// True at the second tap.
bool Confirmed(double& since) {
    const bool sure = Armed(since);
    since = sure ? -99 : Clock::Real();
    return sure;
}

// The player's, from 1 on; 0: as the device.
int PickedLanguage() {
    const auto at = std::find(L::CODES.begin(), L::CODES.end(), L::Picked());
    return at == L::CODES.end() ? 0 : static_cast<int>(at - L::CODES.begin()) + 1;
}

std::string LangLabel() {
    static constexpr const char* SHORT[] = {"English", "日本語",    "한국어",  "繁體中文",
                                            "Español", "Português", "Deutsch", "Français"};
    const int picked = PickedLanguage();
    return L::F("Language · {0}", picked == 0 ? L::T("System") : SHORT[picked - 1]);
}

}  // namespace

std::string PauseView::HowText() {
    if (Platform::TouchUI())
        return L::T(
            "<b>Left stick</b><pos=98>Wade\n<b>Smash</b><pos=98>A clawed sweep\n<b>Stomp</b><pos=98>Shockwave "
            "that guts foundations\n<b>Super</b><pos=98>Leap and land a super stomp\n<b>Hold "
            "Breath</b><pos=98>Auto-aims at aircraft\n<b>Drag</b><pos=98>Orbit the camera");
    return L::T(
        "<b>WASD</b><pos=132>Wade (camera-relative)\n<b>Click / J</b><pos=132>Smash — a clawed sweep\n<b>Space "
        "/ K</b><pos=132>Stomp — guts foundations\n<b>R / middle</b><pos=132>Super stomp: leap and "
        "land\n<b>Hold F / right</b><pos=132>Auto-aims at aircraft\n<b>Drag · Q E · wheel</b><pos=132>Orbit "
        "and zoom\n<b>Esc</b><pos=132>Pause");
}

// The pause -----------------------------------------------------------------------------------------------------------

void PauseView::BuildMain(Rect& safe) {
    Rect& main = Column(safe, "main", 6, {22, 22, 16, 18}).Place(MID, MID, {0, 0}, {290, 100});
    mainPanel = &main;
    Img(main, plate, White, true);
    Fill(main);
    Row(main, hud.fType, 10, Kick, L::T("Paused"), 10, true);
    Rect& score = Rect::Make("row", Box(main, "m", 46));
    score.Stretch();
    tScore = &Txt(score, hud.fBlack, 46, Ink, "M 0.0", Align::BottomLeft);
    tStats = &Row(main, hud.fText, 11, InkDim, "");
    Fit(*tStats, 0.7f);
    goalBox = &Box(main, "goals", 49);
    for (int i = 0; i < 3; ++i) goals[i] = GoalLine::Row(hud, *goalBox, i, 246, 10.5f);

    auto button = [&](const char* label, Ic icon, float size, bool primary, Action action) {
        Label& t = hud.MenuBtn(main, L::T(label), primary, std::move(action));
        hud.BtnIcon(*t.rect.Parent()->button, icon, size, primary ? OnBreath : Ink, 16);
        return &t;
    };
    button(L::N("Resume"), Ic::Play, 15, true, [this] { sim.SetPaused(false); });
    tRestart = button(L::N("Restart"), Ic::Again, 16, false, [this] {
        if (sim.duel.InDuel() || !Confirmed(armRestart)) return;
        if (Daily::IsOver(sim.city.def))
            sim.QuitToTitle();
        else
            sim.Restart();
    });
    restartRow = tRestart->rect.Parent()->Parent();
    button(L::N("Settings"), Ic::Gear, 16, false, [this] { ShowSettings(true); });
    tQuit = button(L::N("Quit to map"), Ic::Pin, 15, false, [this] {
        if (!Confirmed(armQuit)) return;
        if (sim.duel.InDuel())
            DuelWays::Leave(sim);
        else
            sim.QuitToTitle();
    });
}

// What a goal still asks, and whether its star was won before or in this run.
void PauseView::UpdateGoals() {
    const Sim& sim = hud.sim;
    const CityDef& def = sim.city.def;
    goalBox->active = !def.endless;
    if (def.endless) return;
    const std::string target = Score::TargetText(def.target), boss = Bosses::BossName(def.boss);
    std::string texts[3];
    if (sim.portal.PortalOpen)
        texts[0] = L::T("Reach the portal — it's open");
    else if (def.boss == BossKind::None)
        texts[0] = L::F("Reach the portal (opens at M {0})", target);
    else if (sim.bosses.BossFight())
        texts[0] = L::F("Bring down the {0}", boss);
    else
        texts[0] = L::F("At M {0} the {1} comes: beat it", target, boss);

    texts[1] = def.challenge.Text();
    if (sim.goals.ChallengeDone)
        texts[1] = L::F("{0} — done", texts[1]);
    else if (std::string soFar = sim.goals.ChallengeSoFar(); !soFar.empty())
        texts[1] += " — " + soFar;

    texts[2] = def.bar.Text();
    if (def.bar.kind == GoalKind::Vantorel)
        texts[2] = L::F("{0} (now M {1})", texts[2], Score::VantText(Score::VantOf(sim.G.damage)));

    const int mask = Progress::StarMask(Level::CityIndex);
    for (int i = 0; i < 3; ++i) {
        const bool now = i == 1 && sim.goals.ChallengeDone, before = mask >> i & 1;
        goals[i].text->text = texts[i];
        goals[i].text->color = now ? Ink : InkDim;
        goals[i].star->sprite = now || before ? starOn : starOff;
        goals[i].star->color = now ? Glint : before ? StarOld : StarDim;
    }
}

// The settings --------------------------------------------------------------------------------------------------------

void PauseView::BuildOptions(Rect& panel) {
    Rect& options = Rect::Make("opts", panel).Place(TL, TL, {20, -40}, {270, 170});
    struct Look {
        float step = 62, width = 58, size = 10, spacing = 6;
    };
    auto row = [&](const char* label, Vec2 at, const std::vector<std::string>& names, std::vector<Chip>& chips,
                   std::function<void(int)> set, Look look = {}) {
        hud.Lab(options, L::T(label), TL, at, 200, 9);
        for (int k = 0; k < static_cast<int>(names.size()); ++k)
            chips.push_back({&hud.Btn(options, names[k], TL, at + Vec2(look.step * static_cast<float>(k), -15),
                                      {look.width, 24}, hud.fTextB, look.size, look.spacing, [set, k] { set(k); }),
                             k});
    };
    const std::vector<std::string> onOff = {L::T("On"), L::T("Off")};
    row(L::N("Sound"), {0, 0}, onOff, pSnd, [this](int k) { sim.sound.SetMute(k == 1); });
    const bool touch = Platform::TouchUI();
    if (touch) row(L::N("Haptics"), {142, 0}, onOff, pH, [](int k) { Haptics::Set(k == 0); });
    row(L::N("Full screen"), {142, touch ? -44.0f : 0}, onOff, pFull, [](int k) { Window::FillScreen(k == 0); });
    row(L::N("Graphics"), {0, -44}, {L::T("High"), L::T("Low")}, pQ,
        [](int k) { Quality::Set(k == 0 ? QTier::High : QTier::Low, true); });
    row(L::N("Smoke"), {0, -88}, {L::T("Thick"), L::T("Medium"), L::T("Thin")}, pSmoke,
        [this](int k) { sim.SetSmoke(k, true); });
    std::vector<std::string> levels;
    for (float level : Juice::LEVELS) levels.push_back(Format("{0:0}%", level * 100));
    row(L::N("Shake & particles"), {0, -132}, levels, pJuice, [](int k) { Juice::Set(k); }, {53, 50, 9.5f, 4});
}

// The menu speaks it at once, in a new scene; who plays goes on.
void PauseView::Speak(const std::string& code) {
    L::Pick(code);
    tLang->text = LangLabel();
    langList->active = false;
    if (mapSettings && L::Next() != L::Lang) hud.wasTitle = false;  // the menu begins again
}

void PauseView::BuildLanguages(Rect& panel) {
    Rect& list = Rect::Make("languages", panel);
    langList = &list;
    list.Stretch({1, 1, 1, 1});
    list.active = false;
    Img(list, white, VeilC, false, true);
    list.MakeButton([this] { langList->active = false; }).tints = false;  // beside them: none
    Rect& heading = Rect::Make("h", list).Place(TL, TL, {20, -16}, {300, 14});
    Txt(heading, hud.fType, 10, Kick, L::T("Language"), Align::TopLeft, 10, true);
    for (int i = 0; i <= static_cast<int>(L::CODES.size()); ++i) {
        const std::string code = i > 0 ? L::CODES[i - 1] : "", name = i > 0 ? L::NAMES[i - 1] : L::T("System language");
        const Vec2 at(i % 2 == 0 ? -80 : 80, -42 - 36 * static_cast<float>(i / 2));
        Button& b = hud.Btn(list, name, TC, at, {150, 30}, hud.fTextB, 11, 2, [this, code] { Speak(code); });
        pLang.push_back({&b, i});
        Label& label = *LabelOf(b);
        label.upper = false;
        if (FontRef font = LocFonts::Fallback(code, false)) label.font = font;
    }
    Rect& note = Rect::Make("t", list).Place(BC, BC, {0, 12}, {300, 30});
    langNote = &note;
    Txt(note, hud.fText, 10, InkDim, L::T("A new language shows as soon as you are back in the menu."), Align::Center,
        0, false, true);
}

void PauseView::BuildSettings(Rect& safe) {
    Rect& panel = Rect::Make("settings", safe).Place(MID, MID, {0, 0}, {610, 286});
    setPanel = &panel;
    panel.active = false;
    Img(panel, plate, White, true);
    Fill(panel);
    Rect& heading = Rect::Make("h", panel).Place(TL, TL, {20, -16}, {200, 14});
    Txt(heading, hud.fType, 10, Kick, L::T("Settings"), Align::TopLeft, 10, true);
    BuildOptions(panel);

    howPanel = &Rect::Make("how", panel).Place(TL, TL, {312, -40}, {290, 190});
    hud.Lab(*howPanel, L::T("Controls"), TL, {0, 0}, 200);
    Rect& how = Rect::Make("t", *howPanel).Place(TL, TL, {0, -17}, {280, 140});
    Label& text = Txt(how, hud.fText, 10.5f, InkDim, HowText());
    text.lineSpacing = 8;
    Fit(text, 0.7f);

    Button& language =
        hud.Btn(panel, LangLabel(), TR, {-20, -10}, {160, 24}, hud.fTextB, 10, 4, [this] { langList->active = true; });
    tLang = LabelOf(language);
    Button& back =
        hud.Btn(panel, L::T("Back"), BL, {20, 18}, {110, 36}, hud.fXBold, 16, 8, [this] { ShowSettings(false); });
    LabelOf(back)->color = Ink;
    hud.BtnIcon(back, Ic::Back, 15, Ink, 14);
    quitGame = &hud.Btn(panel, L::T("Quit game"), BL, {140, 18}, {130, 36}, hud.fXBold, 16, 8, App::Quit).rect;
    Fit(*LabelOf(*quitGame->button), 0.7f);
    privacy = &hud.Btn(panel, L::T("Privacy choices"), BR, {-20, 23}, {124, 26}, hud.fTextB, 10, 6,
                       Consent::ShowPrivacyOptions)
                   .rect;
    Fit(*LabelOf(*privacy->button), 0.7f);
    BuildLanguages(panel);
}

// Both ----------------------------------------------------------------------------------------------------------------

void PauseView::Build() {
    card = &Rect::Make("pause card", *hud.root);
    card->Stretch();
    card->active = false;
    Rect& veil = Rect::Make("veil", *card);
    veil.Stretch();
    Img(veil, white, Fade(VeilC, DarkA(0.55f)), false, true);
    Rect& area = Rect::Make("safe", *card);
    area.Stretch();
    BuildMain(area);
    BuildSettings(area);
    hud.saveNote.AddTo(area, BC, {0, 12});
}

void PauseView::Lay(bool portrait) {
    setPanel->size = portrait ? Vec2(340, 476) : Vec2(610, 286);
    howPanel->position = portrait ? Vec2(20, -222) : Vec2(312, -40);
    FitHeight(*mainPanel, hud.safeUnits.y - 16);
}

void PauseView::ShowSettings(bool on) {
    inSettings = on;
    mainPanel->active = !on;
    setPanel->active = on;
    langList->active = false;
    armRestart = armQuit = -99;
    if (!on) mapSettings = false;
}

void PauseView::ChipState(const Button& b, bool on) const {
    auto* image = b.rect.Get<ImageGraphic>();
    image->sprite = on ? solid : plate;
    image->color = on ? Breath : White;
    LabelOf(b)->color = on ? OnBreath : InkDim;
}

void PauseView::Update() {
    if (inSettings) {
        auto show = [this](const std::vector<Chip>& chips, int chosen) {
            for (const Chip& chip : chips) ChipState(*chip.button, chip.value == chosen);
        };
        show(pSnd, sim.sound.muted);
        show(pH, !Haptics::On());
        show(pFull, !Window::FillsScreen());
        show(pQ, Quality::Chosen != QTier::High);
        show(pSmoke, Sim::Smoke);
        show(pJuice, Juice::Level);
        show(pLang, PickedLanguage());
        langNote->active = !mapSettings;
        quitGame->active = mapSettings;
        privacy->active = Consent::PrivacyChoices;
        return;
    }
    if (Input::KeyPressed(KeyCode::Enter) || Input::KeyPressed(KeyCode::KeypadEnter)) return sim.SetPaused(false);
    const GState& G = sim.G;
    tScore->text = "M " + Score::VantText(Score::VantOf(G.damage));
    tStats->text = L::F(
        "<color=#9cf3ff><b>{0}</b></color>   <color=#eef4f7><b>{1}</b></color> leveled   "
        "<color=#eef4f7><b>{2}</b></color>",
        Score::Money(G.damage), G.leveled, Score::Clock(G.t));
    tRestart->text = Armed(armRestart) ? L::T("Tap again to restart") : L::T("Restart");
    if (sim.duel.InDuel())
        tQuit->text = Armed(armQuit) ? L::T("Tap again to leave") : L::T("Leave duel");
    else
        tQuit->text = Armed(armQuit) ? L::T("Tap again to quit") : L::T("Quit to map");
    UpdateGoals();
}

}  // namespace vantorel
