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

    void Build();
    void Update();
    void Lay(bool portrait);
    void ShowSettings(bool on);
    static std::string HowText();

    Rect *card = nullptr, *mainPanel = nullptr, *setPanel = nullptr, *howPanel = nullptr, *langList = nullptr,
         *langNote = nullptr;
    Rect *goalBox = nullptr, *restartRow = nullptr, *privacy = nullptr, *quitGame = nullptr;
    Label *tScore = nullptr, *tStats = nullptr, *tRestart = nullptr, *tQuit = nullptr, *tLang = nullptr;
    std::array<GoalLine, 3> goals{};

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
