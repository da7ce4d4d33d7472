// What only the sound knows: what is heard under each name, and who plays it.
//
// There are two sets of sounds. One is made from recipes when the game starts. The other comes from the files of the
// folder "Sfx", which the build renders with Tools/Make/Sounds (boom_1 and boom_2 are takes of "boom"), and each of its
// names is brought to a loudness of its own.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "Engine/Sound.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Sound/SoundState.h"

namespace vantorel {

class Sim;

class Take {
public:
    explicit Take(SoundClipRef made) : clip(std::move(made)) {}
    Take(std::string file, float peakT) : peakT(peakT), file(std::move(file)) {}

    // Reads the file when it is first wanted; none when it can't be read. Any thread.
    const SoundClipRef& Clip();

    float peakT = 0;  // seconds until its loudest moment

private:
    std::string file;
    std::once_flag read;
    SoundClipRef clip;
};
using Takes = std::vector<std::shared_ptr<Take>>;
void ReadAhead(const Takes& takes);  // on other threads, so that nobody waits for a file when its sound is wanted

// How a sound stands among others. A battle in which all are equal is one long roar.
enum class Rank {
    Clear,    // as loud as it is asked for
    Stinger,  // too; always from a file where there is one, and at its own pitch
    Blow,     // hardly steps back behind greater ones
    Din,      // steps back, and of many only some are heard
};

struct Cue {
    Takes synthClips, sampledClips;
    float sampledGain = 1;
    float loudness = 0;  // of its files at that gain
    Rank rank = Rank::Clear;
    float gap = 0;   // seconds between two of them, at least
    float rest = 0;  // seconds between two that are heard, about, of those that may play
    double lastPlay = -1e9, nextHeard = -1e9;
    float lastHeard = 0;  // its volume
};
using Cues = std::map<std::string, Cue, std::less<>>;

// Each great sound sets a bar that sinks within seconds. What doesn't reach it steps back, so that the next great sound
// is one again.
class Contrast {
public:
    float Left(float loudness, Rank rank, double now);  // the part that is left of a sound that begins now
    void Raise(float loudness, double now);             // what goes on and on says so again and again

private:
    float Bar(double now) const;

    float height = 0;
    double since = 0;
};

struct SoundState::Audio {
    Cues cues;
    std::map<std::string, Takes, std::less<>> loopClips;
    std::string ambience;  // of this city
    std::array<SoundSource, 24> voices;
    Contrast contrast;
    SoundSource beamSrc, heliSrc, alarmSrc, liftSrc;
};

void BuildClips(Cues& cues);  // draws R
SoundClipRef BuildBeam();     // the breath's tone, for ever

// Ends the rotors, the alarm, the lift and the city's own sound. What shall go on begins anew with the next step.
void SilenceLoops(SoundState::Audio& audio);

}  // namespace vantorel
