// Duels are introduced: a rival comes in from the sea, both roar, and a card offers the first duel.
#pragma once

#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

class Hud;

struct RivalShow {
    static constexpr const char* K_RIVALSHOW = "vantorel.duel.unlockshow";  // 1: the player has chosen

    // Seconds of the show.
    static constexpr float RS_LEAP = 0.9f, RS_LAND = 1.9f, RS_ROAR = 2.35f, RS_TURN = 3.1f, RS_ROAR2 = 3.45f,
                           RS_SLAM = 4.3f, RS_STAMP = 4.62f, RS_CARD = 5.6f, RS_LEAVE = 0.8f;
    enum Beat {
        RB_SIREN = 1,
        RB_LEAP = 2,
        RB_LAND = 4,
        RB_ROAR = 8,
        RB_TURN = 16,
        RB_ROAR2 = 32,
        RB_SLAM = 64,
        RB_STAMP = 128,
        RB_CARD = 256,
    };

    // Widgets, made once.
    struct Overlay {
        Rect *rsRoot = nullptr, *rsSafe = nullptr, *rsTop = nullptr, *rsBot = nullptr;
        ImageGraphic *rsVeil = nullptr, *rsEdge = nullptr;
        Rect *alarm = nullptr, *rival = nullptr, *title = nullptr, *stamp = nullptr, *choice = nullptr;
        Rect *rsRule = nullptr, *rsGift = nullptr;
        Label *tRsName = nullptr, *tRsSub = nullptr, *tRsReward = nullptr, *tRsTitle = nullptr;
        float rsChoiceX = 0;
        bool rsPortrait = false;
    } ui;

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
    float rsShakeT = LONG_AGO, rsShakeK = 0, rsFlashT = LONG_AGO;
};

void BuildRivalShow(Hud& hud);
void RivalLayout(RivalShow::Overlay& ui, bool portrait);
void FillRivalTexts(Hud& hud);
void AnimateRivalOverlay(Hud& hud);

void RivalEnter(Hud& hud);
void RivalTap(Hud& hud);
void RivalLater(Hud& hud);
void RivalDuel(Hud& hud);

}  // namespace vantorel
