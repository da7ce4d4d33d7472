// Fights duels without a player, watches each of them again, and writes down how the two agree: a line of JSON for
// each, added to "duels.jsonl". Or it watches recorded runs.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "Engine/Component.h"
#include "Runtime/Duels/DuelRec.h"

namespace vantorel {

class Sim;

class DuelTest : public Behaviour {
public:
    // As the switches say (see DevTools).
    explicit DuelTest(std::filesystem::path folder);
    bool Finished() const { return done; }

    static float MinHp(const DuelRec& run);

protected:
    void Update() override;

private:
    struct Pace {  // of the frames
        float time = 0, worst = 0;
        int frames = 0;

        float Fps() const { return time > 0 ? static_cast<float>(frames) / time : 0; }
    };

    void Next();
    void Watch(const RunRef& run, const std::filesystem::path& file);
    void Ended(const Sim& sim);
    std::string Line(const Sim& sim) const;

    const std::filesystem::path folder;
    std::vector<int> seeds;                    // of the cities to fight in
    std::vector<std::filesystem::path> files;  // of the runs to watch
    int cycle = -1;                            // −1: the game has just started
    bool done = false;

    bool loading = true;
    RunRef watched;  // none: a duel is fought
    std::filesystem::path watchedFile;
    Pace pace, live;  // of what is played, and of the duel that is watched again
};

}  // namespace vantorel
