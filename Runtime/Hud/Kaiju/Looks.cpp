// The skins: one after the other on the kaiju itself, and the one that it wears.
#include "Runtime/App/L.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

using K = HudKit;

std::string SmashText(SmashStyle style) {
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

Color TierColor(const SkinDef& skin, bool unlocked) {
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

// The main button: what it says, whether it does something, and whether the skin has to be got first.
struct Offer {
    const char* text;
    bool works = true, sold = false;
};

Offer OfferFor(const SkinDef& skin) {
    if (&skin == &Skins::Worn()) return {L::N("Wearing"), false};
    if (Skins::Unlocked(&skin)) return {L::N("Wear")};
    if (skin.tier == SkinTier::League) return {L::N("See the leagues")};
    if (skin.tier == SkinTier::Earned) return {L::N("Locked"), false};
    return {L::N("Get"), true, true};
}

// The season pass that holds it, or why there is none.
void OpenPassOf(Hud& hud, const SkinDef& skin) {
    if (Skins::SeasonalSkin(Season::PassId(), skin.seasonPart) == &skin) return hud.ShowPass(true);
    hud.kaiju->tSkinNotes->text = skin.season < Season::Id()
                                      ? L::F("{0} is over", Season::Name(skin.season))
                                      : L::F("Your first pass goes on: {0}.", Season::PassLeftText());
    LayLook(hud);
}

const SkinDef& Chosen(const KaijuPanel& panel) { return Skins::All()[static_cast<std::size_t>(panel.skin)]; }

}  // namespace

void BuildLookTab(Hud& hud) {
    KaijuPanel& panel = *hud.kaiju;
    Rect& page = K::Column(*panel.sheet, "look", 9);
    panel.pages[2] = &page;
    panel.tSkinCount = &K::Fit(K::Row(page, hud.fType, 10, K::Kick, "", 10, true), 0.7f);
    Rect& name = Rect::Make("t", K::Box(page, "name", L::Lang == "en" ? 56 : 62));  // accents
    name.Stretch();
    panel.tSkinName = &K::Fit(K::Txt(name, hud.fBlack, 60, K::Ink, "", Align::BottomLeft, 0.5f), 0.5f);
    panel.tSkinTier = &K::Fit(K::Row(page, hud.fXBold, 15, K::Plasma, "", 3, true), 0.6f);
    panel.tSkinNotes = &K::Row(page, hud.fText, 11.5f, K::InkDim, "", 0, false, true);
    panel.tSkinSmash = &K::Row(page, hud.fText, 11.5f, K::Ink, "", 0, false, true);
    panel.tSkinNotes->lineSpacing = panel.tSkinSmash->lineSpacing = 6;

    Rect& steps = K::Box(page, "steps", 40);
    hud.Arrow(steps, K::TL, {0, -2}, 180, [&hud] { hud.SkinStep(-1); });
    hud.Arrow(steps, K::TL, {46, -2}, 0, [&hud] { hud.SkinStep(1); });
    Button& smash = hud.Btn(steps, L::T("Smash"), K::TL, {96, -2}, {108, 36}, hud.fXBold, 15, 8,
                            [&hud] { hud.sim.kaiju.SkinDemo(); });
    K::Plain(smash, K::Ink);
    hud.BtnIcon(smash, K::Ic::Smash, 19, K::Ink);

    Rect& row = K::Box(page, "btns", 46);
    panel.skinBtns = {hud.RowBtn(row, L::T("Wear"), true, [&hud] { hud.SkinWear(); }),
                      hud.RowBtn(row, L::T("Back"), false, [&hud] { hud.ShowSkins(false); })};
    hud.BtnIcon(*panel.skinBtns[1].node->button, K::Ic::Back, 15, K::Ink, 13);
}

void RefreshSkin(Hud& hud) {
    KaijuPanel& panel = *hud.kaiju;
    const SkinDef& skin = Chosen(panel);
    const bool unlocked = Skins::Unlocked(&skin);
    panel.tSkinCount->text = L::F("Kaiju · {0} of {1}", panel.skin + 1, Skins::All().size());
    panel.tSkinName->text = L::T(skin.name);
    panel.tSkinName->color = unlocked ? K::Ink : K::InkDim;
    panel.tSkinTier->text = Skins::TierText(skin);
    panel.tSkinTier->color = TierColor(skin, unlocked);
    panel.tSkinNotes->text.clear();
    for (const std::string& note : skin.notes)
        panel.tSkinNotes->text += (panel.tSkinNotes->text.empty() ? "" : "\n") + L::T(note);
    panel.tSkinSmash->text = skin.smash == SmashStyle::Classic
                                 ? L::T("<b>Smash</b>  Classic: sweep, sweep, two-fist slam")
                                 : L::F("<b>Smash</b>  {0}", SmashText(skin.smash));

    const Offer offer = OfferFor(skin);
    const Button& main = *panel.skinBtns[0].node->button;
    K::LabelOf(main)->text = L::T(offer.text);
    K::Primary(main, offer.sold ? K::Plasma : K::Fade(K::Breath, offer.works ? 1 : 0.3f),
               offer.sold ? K::OnPlasma : K::OnBreath);
    panel.skinBtns[0].node->button->interactable = offer.works;
    LayLook(hud);
}

void Hud::SkinStep(int d) {
    KaijuPanel& panel = *kaiju;
    if (!skinOpen || panel.tab != KaijuPanel::Tab::Look) return;
    const int n = static_cast<int>(Skins::All().size());
    panel.skin = (panel.skin + d + n) % n;
    sim.kaiju.SetSkin(&Chosen(panel));
    sim.kaiju.Roar(0.8f, 1.2f);
    RefreshSkin(*this);
}

void Hud::SkinWear() {
    KaijuPanel& panel = *kaiju;
    if (!skinOpen || panel.tab != KaijuPanel::Tab::Look) return;
    const SkinDef& skin = Chosen(panel);
    const Offer offer = OfferFor(skin);
    if (!offer.works) return;
    if (offer.sold) return OpenPassOf(*this, skin);
    const bool worn = Skins::Wear(&skin);
    ShowSkins(false);
    if (!worn) ShowLadder(true);  // where it is earned
}

}  // namespace vantorel
