// The best moment of a run: a small silent film in a corner of its last card, which opens into a large one with sound.
#include <algorithm>
#include <cmath>
#include <filesystem>
#include <utility>

#include "Engine/Film.h"
#include "Engine/Log.h"
#include "Runtime/App/L.h"
#include "Runtime/Clips/Clip.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Services/Share.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

struct MomentView::Moment {
    explicit Moment(Hud& hud);
    ~Moment() { CloseReplay(); }

    // The tile and its card.
    void Offer(Rect& card);
    void Make();
    void Made(int toOffer, const std::filesystem::path& file);
    void Withdraw();
    void Tick();
    void Tap();
    // The overlay.
    bool ReplayOpen() const { return replay->active; }
    void OpenReplay();
    void CloseReplay();
    void ShareReplay() const;

    Hud& hud;
    Rect* tile = nullptr;
    ImageGraphic* tileEdge = nullptr;
    float tileAt = -1;  // when it appeared, on the interface's clock; below 0: hidden

    int offers = 0;  // counted, so that a late answer isn't taken for another card's
    bool offered = false, making = false;
    std::filesystem::path preview;  // none while it is being made
    GS state = GS::Over;            // that the card belongs to

    Rect *replay = nullptr, *clip = nullptr, *side = nullptr;
    std::vector<HudKit::RowButton> replayBtns;  // Share, Close

    Film film;
    bool complained = false;
    std::vector<RawGraphic*> screens;  // where it is shown
    std::weak_ptr<Moment> self;        // for answers that may come too late

private:
    void BuildTile();
    void BuildReplay();
    void Place();
    void Play(const std::filesystem::path& file, bool sound);
    void ShowPictures();
    void AnimateTile();
    const char* Outcome() const { return state == GS::Won ? "won" : "lost"; }
};

// Construction --------------------------------------------------------------------------------------------------------

static constexpr Color Dark = HudKit::Fade(HudKit::HaloC, 0.78f);

MomentView::Moment::Moment(Hud& hud) : hud(hud) {
    BuildReplay();
    BuildTile();
}

// Four corners that point outward.
static void ExpandMark(Rect& parent) {
    Rect& mark = Rect::Make("expand", parent).Place(HudKit::TR, HudKit::TR, {-5, -5}, {24, 24});
    HudKit::Img(mark, HudKit::circle, Dark);
    auto bar = [&](Vec2 at, Vec2 size) {
        HudKit::Img(Rect::Make("bar", mark).Place(HudKit::MID, HudKit::MID, at, size), HudKit::white, HudKit::Ink);
    };
    for (float x : {-1.0f, 1.0f}) {
        for (float y : {-1.0f, 1.0f}) {
            bar({3.4f * x, 4.65f * y}, {4.2f, 1.7f});
            bar({4.65f * x, 3.4f * y}, {1.7f, 4.2f});
        }
    }
}

void MomentView::Moment::BuildTile() {
    using K = HudKit;
    tile = &Rect::Make("best moment tile", *hud.root);
    tile->active = false;
    tileEdge = &K::Img(*tile, K::solid, K::Breath, true, true);
    tile->MakeButton([this] { Tap(); });

    Rect& window = Rect::Make("clip", *tile);
    window.Stretch({3, 3, 3, 26});
    K::Img(window, K::solid, K::White, true);
    window.masks = true;
    Rect& video = Rect::Make("video", window);
    video.Stretch();
    screens.push_back(&video.Show<RawGraphic>());
    const float square = static_cast<float>(Clip::W) / Clip::H;  // the game, without what stands above and below it
    screens.back()->uv = {0, (1 - square) / 2, 1, square};
    ExpandMark(window);

    Rect& label = Rect::Make("this run", window).Place(K::TL, K::TL, {5, -5}, {58, 16});
    K::Img(label, K::solid, Dark, true);
    Rect& text = Rect::Make("t", label);
    text.Stretch({3, 3, 0, 0});
    K::Fit(K::Txt(text, hud.fType, 7.5f, K::Ink, L::T("This run"), Align::Center, 3, true), 0.6f);

    Rect& foot = Rect::Make("foot", *tile).Place(K::BL, K::BL, {0, 0}, {124, 26});
    K::Icon(foot, K::Ic::Play, 11, K::OnBreath, {0, 0.5f}, {14, 0}, false);
    Rect& name = Rect::Make("t", foot).Place(K::BL, K::BL, {24, 1}, {97, 26});
    K::Fit(K::Txt(name, hud.fBlack, 14, K::OnBreath, L::T("Best moment"), Align::Left, 2, true), 0.6f);
}

void MomentView::Moment::BuildReplay() {
    using K = HudKit;
    replay = &Rect::Make("best moment", *hud.root);
    replay->Stretch();
    replay->active = false;
    Rect& shade = Rect::Make("shade", *replay);
    shade.Stretch();
    K::Img(shade, K::white, K::Fade(K::VeilC, K::DarkA(0.94f)), false, true);

    clip = &Rect::Make("clip", *replay);
    K::Img(*clip, K::white, {0.85f, 0.95f, 1, 0.14f});
    Rect& video = Rect::Make("video", *clip);
    video.Stretch({2, 2, 2, 2});
    screens.push_back(&video.Show<RawGraphic>());

    side = &Rect::Make("side", *replay);
    Rect& kick = Rect::Make("kick", *side).Place(K::TL, K::TL, {0, -6}, {300, 16});
    K::Fit(hud.Typed(kick, 11, K::Kick, L::T("This run's best moment"), Align::TopLeft, 12), 0.6f);
    Rect& title = Rect::Make("title", *side).Place(K::TL, K::TL, {0, -26}, {300, 80});
    Label& words =
        K::Txt(title, hud.fBlack, 40, K::Ink, L::T("Ten seconds of your rampage"), Align::TopLeft, 1, false, true);
    words.material = hud.matShadow;
    words.lineSpacing = -12;
    K::Fit(words, 0.6f);
    Rect& row = Rect::Make("btns", *side).Place(K::BL, K::BL, {0, 8}, {300, 46});
    replayBtns = {hud.RowBtn(row, L::T("Share"), true, [this] { ShareReplay(); }),
                  hud.RowBtn(row, L::T("Close"), false, [this] { CloseReplay(); })};
}

// Side by side, or below each other.
void MomentView::Moment::Place() {
    using K = HudKit;
    const bool portrait = hud.Portrait();
    const Vec2 corner = portrait ? K::TR : K::BR;
    tile->Place(corner, corner, portrait ? Vec2(-20, -24) : Vec2(-24, 18), {124, 150});
    clip->Place(K::MID, K::MID, portrait ? Vec2(0, 130) : Vec2(-118, 0), {196, 348});
    side->Place(K::MID, portrait ? K::MID : Vec2(0, 0.5f), portrait ? Vec2(0, -150) : Vec2(0), {300, 180});
}

// The tile ------------------------------------------------------------------------------------------------------------

void MomentView::Moment::Offer(Rect& card) {
    Withdraw();
    if (!Clip::Ready()) return;
    tile->SetParent(*card.Child("safe"));
    ++offers;
    offered = true;
    state = hud.sim.G.state;
    Make();
}

void MomentView::Moment::Make() {
    if (Clip::Busy()) return;  // asked again in the next frame
    making = true;
    auto done = [self = self, offer = offers](const std::filesystem::path& file) {
        if (auto alive = self.lock()) alive->Made(offer, file);
    };
    Clip::Export(Clip::CLIP_SECONDS, done, true);
}

void MomentView::Moment::Made(int toOffer, const std::filesystem::path& file) {
    if (toOffer != offers || !offered) return;
    making = false;
    if (file.empty()) return Withdraw();
    preview = file;
    Play(preview, false);
}

void MomentView::Moment::Withdraw() {
    offered = making = false;
    preview.clear();
    tileAt = -1;
    tile->active = false;
    if (!ReplayOpen()) film.Stop();
}

void MomentView::Moment::Tick() {
    if (film.Playing()) ShowPictures();
    if (!offered && !ReplayOpen()) return;
    Place();
    if (!offered) return;
    const Rect* card = state == GS::Won ? hud.win.card : hud.end.card;
    if (hud.sim.G.state != state || !card->active) return Withdraw();
    if (preview.empty() && !making) Make();
    if (tileAt < 0 && !preview.empty() && film.Shown() > 0) {
        tileAt = hud.uiNow;
        tile->active = true;
        Telemetry::BestMomentShown(Outcome(), hud.sim.city.def);
    }
    if (tileAt >= 0) AnimateTile();
}

void MomentView::Moment::AnimateTile() {
    const float u = hud.uiNow - tileAt, rest = 1 - std::clamp(u / 0.35f, 0.0f, 1.0f), e = 1 - rest * rest * rest;
    tile->alpha = e;
    tile->scale = Vec2(0.88f + 0.12f * e);
    const float glow = 0.3f * (0.5f + 0.5f * std::sin(3.4f * u));
    tileEdge->color = Color(glm::mix(Vec4(HudKit::Breath), Vec4(1), glow));
}

void MomentView::Moment::Tap() {
    if (!Ads::Showing() && !ReplayOpen() && !preview.empty()) OpenReplay();
}

// The film ------------------------------------------------------------------------------------------------------------

void MomentView::Moment::Play(const std::filesystem::path& file, bool sound) {
    complained = false;
    film.SetMuted(!sound);
    film.Play(file);
}

// Dark until there is something to see.
void MomentView::Moment::ShowPictures() {
    film.Update();
    for (RawGraphic* screen : screens) {
        screen->texture = film.Picture();
        screen->color = film.Picture() ? HudKit::White : HudKit::ClipDark;
    }
    if (complained) return;
    const std::string failure = film.Failure();
    complained = !failure.empty();
    if (complained) Log::Error("[clip] replay: " + failure);
}

// The overlay ---------------------------------------------------------------------------------------------------------

void MomentView::Moment::OpenReplay() {
    replay->active = true;
    replay->SetLast();
    Place();
    HudKit::LayRow(replayBtns);
    Sound::SetPaused(true);
    if (film.File() == preview && film.Playing()) {
        film.SetMuted(false);
        film.Rewind();
    } else {
        Play(preview, true);
    }
    Telemetry::BestMoment(Outcome(), hud.sim.city.def);
}

void MomentView::Moment::CloseReplay() {
    if (!std::exchange(replay->active, false)) return;
    if (!Ads::Showing()) Sound::SetPaused(false);
    film.SetMuted(true);
    if (!offered) film.Stop();
}

void MomentView::Moment::ShareReplay() const {
    const std::string& region = City::Regions()[hud.sim.city.def.region].key;
    Share::SendFile(film.File(), "video/mp4", Share::ClipText(), L::T("Share the clip"), "clip", region);
    Telemetry::Share("clip", region);
}

// For the cards and the frame pass ------------------------------------------------------------------------------------

void MomentView::PreviewOffer(Rect& card) {
    if (!moment && !Clip::Ready()) return;
    if (!moment) {
        moment = std::make_shared<Moment>(hud);
        moment->self = moment;
    }
    moment->Offer(card);
}

void MomentView::PreviewTick() {
    if (moment) moment->Tick();
}

bool MomentView::ReplayOpen() const { return moment && moment->ReplayOpen(); }
void MomentView::CloseReplay() { moment->CloseReplay(); }

}  // namespace vantorel
