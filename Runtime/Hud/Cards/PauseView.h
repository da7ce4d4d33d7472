// The pause and the settings.
#pragma once

#include <array>
#include <vector>

#include "Runtime/Hud/Cards/GoalLine.h"
#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class PauseView : public HudPart {
public:
    using HudPart::HudPart;

    void BuildPause();
    void UpdatePause();
    void LayoutPause(bool portrait);
    void ShowSettings(bool on);
    static std::string HowText();

    Rect *pauseCard = nullptr, *pauseMain = nullptr, *pauseSet = nullptr, *pauseHow = nullptr, *langList = nullptr,
         *langNote = nullptr;
    Rect *pauseGoalBox = nullptr, *restartRow = nullptr, *privacy = nullptr, *quitGame = nullptr;
    Label *tPauseM = nullptr, *tPauseStats = nullptr, *tRestart = nullptr, *tQuit = nullptr, *pLangT = nullptr;
    std::array<GoalLine, 3> pauseGoals{};

    struct Chip {
        Button* button;
        int value;
    };
    std::vector<Chip> pSnd, pH, pFull, pQ, pSmoke, pJuice, pLang;

    bool inSettings = false;
    bool mapSettings = false;                // opened from the menu, not from a run
    double armRestart = -99, armQuit = -99;  // on Clock::Real: the first of two taps

private:
    void BuildMain(Rect& safe);
    void UpdateGoals();
    void BuildOptions(Rect& panel);
    void Speak(const std::string& code);
    void BuildLanguages(Rect& panel);
    void BuildSettings(Rect& safe);
    void ChipState(const Button& b, bool on) const;
};

}  // namespace vantorel
