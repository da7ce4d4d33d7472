// Pictures that leave the game with its name on them: the card of a daily city, and what is drawn over clips.
#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Camera.h"
#include "Engine/Files.h"
#include "Engine/Log.h"
#include "Engine/Picture.h"
#include "Engine/Readback.h"
#include "Engine/Renderer.h"
#include "Runtime/App/Brand.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Score.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Services/Leaderboards.h"
#include "Runtime/Services/Share.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

struct MomentView::ShareCard {
    static constexpr int CARD_W = 1080, CARD_H = 1350;
    static constexpr float CARD_FOV = 1.12f;  // of the game's field of view

    TextureRef scene;  // the city as the kaiju fell, until the next run
    GS last = GS::Title;
    bool sceneWanted = false, shareWanted = false;  // at the end of this frame
};

namespace {

using K = HudKit;
using Card = MomentView::ShareCard;

// Places and sizes are in pixels of the picture.
struct Line {
    Vec2 corner, position, size;
    FontRef font;
    float em;
    Color color;
    std::string text;
    float spacing = 0;
    bool upper = false;
    TextMaterialRef material;
};

Label& Write(Canvas& canvas, const Line& line) {
    Rect& r = Rect::Make("line", canvas.Root()).Place(line.corner, line.corner, line.position, line.size);
    const auto align = static_cast<Align>((line.corner.y > 0.5f ? 0 : 6) + std::lround(2 * line.corner.x));
    Label& label = K::Txt(r, line.font, line.em, line.color, line.text, align, line.spacing, line.upper);
    label.material = line.material;
    return K::Fit(label, 0.6f);
}

TextMaterialRef TypeShadow(const Hud& hud) { return K::Underlay(hud.fType, {0, 0, 0, 0.85f}, 0.8f, -0.5f); }

void Veil(Canvas& canvas, float from, float to, std::initializer_list<K::Stop> stops) {
    Rect& r = Rect::Make("veil", canvas.Root());
    r.anchorMin = {0, from};
    r.anchorMax = {1, to};
    r.SetInsets({});
    K::Img(r, K::Veil(K::VeilC, true, {stops.begin(), stops.size()}), K::White);
}

// The city as the player sees it, a little wider, and as if no card covered it.
void RenderCity(const Sim& sim, const TextureRef& target) {
    if (!sim.camera) return;
    Camera& camera = *sim.camera;
    const float fov = std::exchange(camera.fieldOfView, camera.fieldOfView * Card::CARD_FOV);
    const Vec2 center = std::exchange(camera.center, Vec2(0));
    Renderer::Render(camera, target);
    camera.fieldOfView = fov;
    camera.center = center;
}

TextureRef NewPicture(const char* name) {
    return Texture::Target(name, Card::CARD_W, Card::CARD_H, TextureFormat::Srgb8);
}

struct CardTexts {
    std::string kick, score, standing;
};

Image DrawCard(const Hud& hud, const TextureRef& scene, const CardTexts& texts) {
    const auto canvas = Canvas::ForTextures("share card", Card::CARD_W, Card::CARD_H);
    Rect& city = Rect::Make("city", canvas->Root());
    city.Stretch();
    city.Show<RawGraphic>(scene);
    Veil(*canvas, 0.42f, 1, {{0, 0}, {0.55f, 0.55f}, {1, 0.82f}});
    Veil(*canvas, 0, 0.3f, {{0, 0.88f}, {0.6f, 0.5f}, {1, 0}});

    const TextMaterialRef soft = K::Underlay(hud.fXBold, {0, 0, 0, 0.6f}, 0.8f, -0.6f);
    const Line lines[] = {
        {K::TL, {76, -84}, {940, 50}, hud.fType, 38, K::Kick, texts.kick, 10, true, TypeShadow(hud)},
        {K::TL, {66, -126}, {980, 260}, hud.fBlack, 240, K::Ink, texts.score, 1, false, hud.matShadow},
        {K::TL, {76, -392}, {940, 70}, hud.fXBold, 60, K::Glint, texts.standing, 1, false, soft},
        {K::BL, {78, 226}, {700, 40}, hud.fType, 30, K::Kick, L::T(Brand::SUBTITLE), 12, true, hud.matType},
        {K::BL, {68, 60}, {760, 150}, hud.fBlack, 140, K::Ink, Brand::NAME, 1, false, hud.matShadow},
        {K::BR, {-76, 84}, {420, 44}, hud.fTextB, 34, K::InkDim, Share::FreeOn()},
    };
    for (const Line& line : lines) Write(*canvas, line);
    const TextureRef card = NewPicture("share card");
    canvas->Draw(card, Color(0, 0, 0, 1));
    return TakePicture(card);
}

// Today's place among all players; none without one.
std::optional<std::string> Standing(int region) {
    const auto today = Leaderboards::Today(region);
    if (!today || today->day != Daily::Today() || today->rank <= 0) return {};
    return Leaderboards::DailyLine(region);
}

void SendCard(const Hud& hud, TextureRef scene) {
    const Sim& sim = hud.sim;
    const CityDef& def = sim.city.def;
    if (sim.G.state != GS::Over || def.day < 0) return;
    if (!scene) RenderCity(sim, scene = NewPicture("share scene"));
    const RegionDef& region = City::Regions()[def.region];
    const std::optional<std::string> standing = Standing(def.region);
    const float m = Score::VantOf(sim.G.damage);
    const Image card = DrawCard(hud, scene,
                                {L::F("Daily #{0} · {1}", Daily::Number(def.day), L::T(region.name)),
                                 "M " + Score::VantText(m), standing.value_or(L::T("Same city for everyone today"))});
    const std::filesystem::path file = Share::Dir() / "vantorel-daily.jpg";
    if (card.width == 0 || !Files::Write(file, card.Jpeg(90))) {
        Log::Error("[share] the card failed: nothing to show, or no room for it");
        return;
    }
    Share::Send(file, Share::DailyText(def.day, region.name, m, standing), L::T("Share today's city"), "daily_card",
                region.key);
    Telemetry::Share("daily_card", region.key);
}

}  // namespace

// A lost daily run ---------------------------------------------------------------------------------------------------

void MomentView::CardWatch() {
    if (!shareCard) shareCard = std::make_shared<ShareCard>();
    const GS state = sim.G.state, last = std::exchange(shareCard->last, state);
    if (sim.city.def.day < 0) return;
    if (last == GS::Play && state == GS::Dying) shareCard->sceneWanted = true;
    if (last != GS::Play && last != GS::Dying && state == GS::Play) shareCard->scene = nullptr;
}

void MomentView::ShareTap() {
    if (sim.G.state == GS::Over && sim.city.def.day >= 0 && !Ads::Showing()) shareCard->shareWanted = true;
}

void MomentView::LateCard() {
    if (!shareCard) return;
    if (std::exchange(shareCard->sceneWanted, false)) {
        shareCard->scene = NewPicture("share scene");
        RenderCity(sim, shareCard->scene);
    }
    if (std::exchange(shareCard->shareWanted, false)) SendCard(hud, shareCard->scene);
}

// Over clips ---------------------------------------------------------------------------------------------------------

// Drawn over black and over white: the difference tells how much each pixel covers, soft shadows included.
static TextureRef WithCoverage(Canvas& canvas, int w, int h) {
    const TextureRef target = Texture::Target("matte", w, h, TextureFormat::Srgb8);
    canvas.Draw(target, Color(0, 0, 0, 1));
    std::vector<uint8_t> black = Readback::Pixels(target);
    canvas.Draw(target, Color(1, 1, 1, 1));
    const std::vector<uint8_t> white = Readback::Pixels(target);
    for (size_t i = 0; i < black.size(); i += 4) {
        const int shines = white[i] + white[i + 1] + white[i + 2] - black[i] - black[i + 1] - black[i + 2];
        black[i + 3] = static_cast<uint8_t>(255 - std::max(0, shines / 3));
    }
    TextureRef made = Texture::Make("clip overlay", w, h, {TextureFormat::Rgba8}, std::move(black));
    made->wrap = TextureWrap::Clamp;
    made->filter = TextureFilter::Point;
    return made;
}

TextureRef MomentView::ClipOverlay(int w, int h, bool vertical) {
    const auto canvas = Canvas::ForTextures("clip overlay", w, h);
    const float wide = static_cast<float>(w);
    const std::string subtitle = L::T(Brand::SUBTITLE);
    if (vertical) {
        Write(*canvas, {TC, {0, -78}, {wide, 30}, hud.fType, 22, Kick, subtitle, 9, true, hud.matType});
        Write(*canvas, {TC, {0, -104}, {wide, 130}, hud.fBlack, 118, Ink, Brand::NAME, 1, false, hud.matShadow});
        Write(*canvas, {BC, {0, 150}, {wide, 44}, hud.fTextB, 32, InkDim, Share::FreeOn()});
        Write(*canvas, {BC,
                        {0, 104},
                        {wide, 30},
                        hud.fType,
                        18,
                        Kick,
                        L::T("Wreck the city. Grow huge."),
                        6,
                        true,
                        TypeShadow(hud)});
    } else {
        Write(*canvas, {BL, {36, 86}, {400, 20}, hud.fType, 13, Kick, subtitle, 6, true, TypeShadow(hud)});
        Write(*canvas, {BL, {32, 26}, {400, 64}, hud.fBlack, 56, Ink, Brand::NAME, 1, false, hud.matShadow});
    }
    return WithCoverage(*canvas, w, h);
}

}  // namespace vantorel
