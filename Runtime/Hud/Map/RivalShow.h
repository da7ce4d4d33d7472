// Duels are introduced: a rival comes in from the sea, both roar, and a card offers the first duel.
#pragma once

#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class MapKaiju;
class MapWorld;

// One show, from its beginning.
struct RivalStory {
    // Seconds of the show.
    static constexpr float LEAP = 0.9f, LAND = 1.9f, ROAR = 2.35f, TURN = 3.1f, ROAR2 = 3.45f, SLAM = 4.3f,
                           STAMP = 4.62f, CARD = 5.6f, LEAVE = 0.8f;
    enum Beat {
        B_SIREN = 1,
        B_LEAP = 2,
        B_LAND = 4,
        B_ROAR = 8,
        B_TURN = 16,
        B_ROAR2 = 32,
        B_SLAM = 64,
        B_STAMP = 128,
        B_CARD = 256,
    };

    float t = 0, speed = 1;
    float clock0 = 0;                // the map's clock when it began
    float leaveT = -1;               // when "Later" was chosen
    float turnFrom = 0, turnTo = 0;  // the player's kaiju turns to the rival
    int beat = 0;                    // that were
    RunRef rival;                    // whom the first duel is against; none where the game finds one later
    Vec3 me{0}, land{0}, from{0}, focus{0};
    bool card = false;  // the choice is up, or made

    // On the interface's clock.
    static constexpr float LONG_AGO = -9;
    float shakeT = LONG_AGO, shakeK = 0, flashT = LONG_AGO;
};

class RivalShow : public HudPart, public RivalStory {
public:
    using HudPart::HudPart;

    static constexpr const char* K_CHOSEN = "vantorel.duel.unlockshow";  // 1: the player has chosen

    void Press();
    void Back();
    static bool Pending();
    void Begin();
    void Update();
    void ShakeCamera();
    void End(bool toTown);

    bool on = false;

private:
    // Widgets, made once.
    struct Overlay {
        Rect *root = nullptr, *safe = nullptr, *top = nullptr, *bottom = nullptr;
        ImageGraphic *veil = nullptr, *edge = nullptr;
        Rect *alarm = nullptr, *rival = nullptr, *title = nullptr, *stamp = nullptr, *choice = nullptr;
        Rect *rule = nullptr, *gift = nullptr;
        Label *tName = nullptr, *tSub = nullptr, *tReward = nullptr, *tTitle = nullptr;
        float choiceX = 0;
        bool portrait = false;
    } ui;

    void ChoosePlaces(const MapWorld& world);
    MapWorld& World();
    MapKaiju& Mine();
    MapKaiju& Theirs();
    bool Once(Beat which, float at);
    void Sound(const char* name, float volume);
    void Shake(float k, float haptic);
    void Come();
    void Roar();
    void Announce();
    void Turn();
    void LeadCamera();
    void NoteChoice(const char* choice) const;
    void Skip();
    void Tap();
    void Later();
    void Accept();
    Rect& Group(const char* name);
    Label& Big(Rect& on, float size, const Color& c, std::string s, float spacing) const;
    void BuildScreen();
    void BuildTitles();
    void BuildRivalCard();
    void BuildChoice();
    void AnimateScreen(float up);
    void AnimateTitles(float up);
    void Build();
    void Lay(bool portrait);
    void FillTexts();
    void Animate();
};

}  // namespace vantorel
