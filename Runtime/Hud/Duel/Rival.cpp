// Who the rival is, and the bar that both share.
#include <algorithm>
#include <cmath>

#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Duel/DuelView.h"
#include "Runtime/Meta/Skins.h"

namespace vantorel {

bool DuelView::RivalIsOwn() { return Duel::Rival && Duel::Rival == Duel::LastRunAtStart; }

static std::string SkinName(const DuelRec& run) {
    const SkinDef* skin = Skins::Find(run.skin);
    return skin ? L::T(skin->name) : L::T("Kaiju");
}

std::string DuelView::RivalShort(const DuelRec* run, bool own) {
    if (!run) return {};
    if (own) return L::T("Your last run");
    if (run->synthetic) return L::T("Bot kaiju");
    return run->name.empty() ? SkinName(*run) : run->name;
}

std::string DuelView::RivalName(const DuelRec* run, bool own) {
    if (!run || own) return RivalShort(run, own);
    const std::string league = Duel::LeagueName(Duel::LeagueOfRun(run));
    if (run->synthetic) return L::F("Bot kaiju · {0} · {1}", SkinName(*run), league);
    return (run->name.empty() ? "" : run->name + " · ") + SkinName(*run) + " · " + league;
}

DuelView::Tug DuelView::TugBar(Rect& parent, float y, float height) {
    Tug tug{.node = &Rect::Make("tug", parent)};
    tug.node->anchorMin = {0, 1};
    tug.node->anchorMax = {1, 1};
    tug.node->SetInsets({0, 0, y, -y - height});
    Img(*tug.node, white, Fade(GlassC, DarkA(0.55f)));
    auto side = [&](const char* name, const Color& c, ImageGraphic::Kind kind) {
        Rect& r = Rect::Make(name, *tug.node);
        r.Stretch({1, 1, 1, 1});
        ImageGraphic& image = Img(r, white, c);
        image.kind = kind;
        return &image;
    };
    tug.you = side("you", Breath, ImageGraphic::Kind::FromLeft);
    tug.rival = side("rival", RivalC, ImageGraphic::Kind::FromRight);
    tug.mark = &Rect::Make("mark", *tug.node).Place(MID, MID, {0, 0}, {3, height + 6});
    Img(*tug.mark, white, Ink);
    SetTug(tug, 0.5f);
    return tug;
}

void DuelView::SetTug(const Tug& tug, float p) {
    tug.you->fill = p;
    tug.rival->fill = 1 - p;
    tug.mark->anchorMin = tug.mark->anchorMax = {p, 0.5f};
}

float DuelView::TugAt(double you, double rival) {
    if (std::min(you, rival) <= 1e6) return you > rival ? 0.625f : you < rival ? 0.375f : 0.5f;
    return std::clamp(static_cast<float>(0.5 + 0.5 * std::tanh(1.2 * std::log(you / rival))), 0.06f, 0.94f);
}

}  // namespace vantorel
