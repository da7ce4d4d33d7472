// The skins: one after the other on the kaiju itself, and the one that it wears.
#include "Runtime/App/L.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/League/LadderScreen.h"
#include "Runtime/Hud/Rewards/PassCard.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

using K = HudKit;

static std::string SmashText(SmashStyle style) {
    switch (style) {
        case SmashStyle::Hammer:
            return L::T("Hammer: overhand chops, then a two-handed axe-handle drop");
        case SmashStyle::Rake:
            return L::T("Rake: crouched claw rakes, then a crossing X-slash");
        case SmashStyle::Gore:
            return L::T("Gore: head-led swipes, then a horns-first charge");
        case SmashStyle::Showboat:
            return L::T("Showboat: spinning backhands, then an overhead clap");
        default:
            return L::T("Classic");
    }
}

static Color TierColor(const SkinDef& skin, bool unlocked) {
    switch (skin.tier) {
        case SkinTier::League:
            return K::Breath;
        case SkinTier::Earned:
            return unlocked ? K::Violet : K::InkDim;
        case SkinTier::Standard:
            return K::InkDim;
        default:
            return K::Plasma;
    }
}

namespace {
// The main button: what it says, whether it does something, and whether the skin has to be got first.
struct Offer {
    const char* text;
    bool works = true, sold = false;
};
}  // namespace

static Offer OfferFor(const SkinDef& skin) {
    if (&skin == &Skins::Worn()) return {L::N("Wearing"), false};
    if (Skins::Unlocked(&skin)) return {L::N("Wear")};
    if (skin.tier == SkinTier::League) return {L::N("See the leagues")};
    if (skin.tier == SkinTier::Earned) return {L::N("Locked"), false};
    return {L::N("Get"), true, true};
}

// The season pass that holds it, or why there is none.
void KaijuPanel::OpenPassOf(const SkinDef& skin) {
    if (Skins::SeasonalSkin(Season::PassId(), skin.seasonPart) == &skin) return hud.pass.Open();
    tSkinNotes->text = skin.season < Season::Id() ? L::F("{0} is over", Season::Name(skin.season))
                                                  : L::F("Your first pass goes on: {0}.", Season::PassLeftText());
    LayLook();
}

const SkinDef& KaijuPanel::Chosen() const { return Skins::All()[static_cast<std::size_t>(skin)]; }

void KaijuPanel::BuildLookTab() {
    Rect& page = Column(*sheet, "look", 9);
    pages[2] = &page;
    tSkinCount = &Fit(Row(page, hud.fType, 10, Kick, "", 10, true), 0.7f);
    Rect& name = Rect::Make("t", Box(page, "name", L::Lang == "en" ? 56 : 62));  // accents
    name.Stretch();
    tSkinName = &Fit(Txt(name, hud.fBlack, 60, Ink, "", Align::BottomLeft, 0.5f), 0.5f);
    tSkinTier = &Fit(Row(page, hud.fXBold, 15, Plasma, "", 3, true), 0.6f);
    tSkinNotes = &Row(page, hud.fText, 11.5f, InkDim, "", 0, false, true);
    tSkinSmash = &Row(page, hud.fText, 11.5f, Ink, "", 0, false, true);
    tSkinNotes->lineSpacing = tSkinSmash->lineSpacing = 6;

    Rect& steps = Box(page, "steps", 40);
    hud.Arrow(steps, TL, {0, -2}, 180, [this] { Step(-1); });
    hud.Arrow(steps, TL, {46, -2}, 0, [this] { Step(1); });
    Button& smash =
        hud.Btn(steps, L::T("Smash"), TL, {96, -2}, {108, 36}, hud.fXBold, 15, 8, [this] { sim.kaiju.SkinDemo(); });
    Plain(smash, Ink);
    hud.BtnIcon(smash, Ic::Smash, 19, Ink);

    Rect& row = Box(page, "btns", 46);
    skinBtns = {hud.RowBtn(row, L::T("Wear"), true, [this] { WearSkin(); }),
                hud.RowBtn(row, L::T("Back"), false, [this] { Close(); })};
    hud.BtnIcon(*skinBtns[1].node->button, Ic::Back, 15, Ink, 13);
}

void KaijuPanel::RefreshSkin() {
    const SkinDef& shown = Chosen();
    const bool unlocked = Skins::Unlocked(&shown);
    tSkinCount->text = L::F("Kaiju · {0} of {1}", skin + 1, Skins::All().size());
    tSkinName->text = L::T(shown.name);
    tSkinName->color = unlocked ? Ink : InkDim;
    tSkinTier->text = Skins::TierText(shown);
    tSkinTier->color = TierColor(shown, unlocked);
    tSkinNotes->text.clear();
    for (const std::string& note : shown.notes) tSkinNotes->text += (tSkinNotes->text.empty() ? "" : "\n") + L::T(note);
    tSkinSmash->text = shown.smash == SmashStyle::Classic ? L::T("<b>Smash</b>  Classic: sweep, sweep, two-fist slam")
                                                          : L::F("<b>Smash</b>  {0}", SmashText(shown.smash));

    const Offer offer = OfferFor(shown);
    const Button& main = *skinBtns[0].node->button;
    LabelOf(main)->text = L::T(offer.text);
    Primary(main, offer.sold ? Plasma : Fade(Breath, offer.works ? 1 : 0.3f), offer.sold ? OnPlasma : OnBreath);
    skinBtns[0].node->button->interactable = offer.works;
    LayLook();
}

void KaijuPanel::Step(int d) {
    if (!hud.At(Menu::Kaiju) || tab != Tab::Look) return;
    const int n = static_cast<int>(Skins::All().size());
    skin = (skin + d + n) % n;
    sim.kaiju.SetSkin(&Chosen());
    sim.kaiju.Roar(0.8f, 1.2f);
    RefreshSkin();
}

void KaijuPanel::WearSkin() {
    if (!hud.At(Menu::Kaiju) || tab != Tab::Look) return;
    const SkinDef& skin = Chosen();
    const Offer offer = OfferFor(skin);
    if (!offer.works) return;
    if (offer.sold) return OpenPassOf(skin);
    const bool worn = Skins::Wear(&skin);
    Close();
    if (!worn) hud.ladder.Open();  // where it is earned
}

}  // namespace vantorel
