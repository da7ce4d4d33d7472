// Sounds by name: the two sets, and the voices that play them.
#include <algorithm>
#include <cmath>
#include <filesystem>
#include <optional>

#include "Engine/Clock.h"
#include "Engine/Cosmetic.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Resources.h"
#include "Engine/Split.h"
#include "Engine/Store.h"
#include "Engine/Task.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/Audio.h"

namespace vantorel {

namespace {

constexpr const char* MUTED = "vantorel.muted";
constexpr const char* SET = "vantorel.sfxset";

// How sounds behave, by name. A new one is rendered by a recipe in Tools/Make/Sounds (a row in a table there, which
// names it), gets a row here, and is asked for through SimSound::Sfx. A test finds names that nobody made.
struct Rule {
    const char* name;
    float gap;    // seconds between two of them, at least
    float level;  // of the files, where the recipe of "boom" is 1; 0: as loud as their own recipe, else 0.7
    Rank rank = Rank::Clear;
    float rest = 0;  // seconds between two that are heard, about; the others only count for R
};
constexpr Rule RULES[] = {
    // What breaks.
    {"boom", 0.06f, 0.32f, Rank::Din, 0.5f},
    {"bigboom", 0.25f, 1.15f, Rank::Blow},
    {"crack", 0.15f, 0.25f, Rank::Blow},
    {"groan", 0.5f, 0.17f, Rank::Din},
    {"crumble", 0.06f, 0.125f, Rank::Din, 0.4f},
    {"crunch", 0.07f, 0.21f, Rank::Blow, 0.4f},
    {"rubble", 0.12f, 0.13f, Rank::Din, 0.6f},
    {"glass", 0.09f, 0.1f, Rank::Din, 0.5f},
    {"tinkle", 0.06f, 0.06f, Rank::Din, 0.4f},
    {"bellfall", 1.5f, 0.85f},
    // The kaiju.
    {"roar", 0, 0.95f, Rank::Blow},
    {"growl", 0, 0.4f},
    {"whoosh", 0, 0.24f, Rank::Blow},
    {"step", 0.1f, 0.3f, Rank::Blow},
    {"stomp", 0, 0.42f, Rank::Blow},
    {"stomphit", 0, 0.55f, Rank::Blow},
    {"wade", 0.1f, 0.16f, Rank::Din},
    {"splash", 0, 0.5f, Rank::Blow},
    {"hit", 0.12f, 0.24f, Rank::Din, 1.2f},
    {"hurt", 0.08f, 0, Rank::Blow},
    {"refused", 0.15f, 0},
    {"spinelaunch", 0.05f, 0, Rank::Blow},
    {"spinewhoosh", 0, 0, Rank::Blow},
    // Those who fight back.
    {"siren", 0, 0.3f},
    {"shot", 0.05f, 0.11f, Rank::Din, 0.3f},
    {"cannon", 0.1f, 0.35f, Rank::Din, 0.3f},
    {"rocket", 0.1f, 0.2f, Rank::Din, 0.5f},
    {"jet", 0, 0.4f},
    {"warn", 0.3f, 0.45f},
    {"laser", 0, 0.9f},
    {"railgun", 0, 1},
    {"whistle", 0, 0.6f},
    {"gong", 0, 0.9f},
    {"stagger", 0, 0.8f},
    {"lionroar", 0, 0.6f},
    {"wingflap", 0.25f, 0.4f, Rank::Din},
    {"bosshit", 0, 1, Rank::Stinger},
    // What the game says.
    {"tick", 0, 0.45f},
    {"leadup", 0, 0.5f},
    {"leaddown", 0, 0.5f},
    {"portal", 0, 0.8f},
    {"powerup", 0.3f, 0.55f},
    {"star1", 0, 0.42f, Rank::Stinger},
    {"star2", 0, 0.42f, Rank::Stinger},
    {"star3", 0, 0.45f, Rank::Stinger},
    {"unlock", 0, 0.5f, Rank::Stinger},
    {"route", 0, 0.32f, Rank::Stinger},
    {"conquer", 0, 0.75f, Rank::Stinger},
    {"namecard", 0, 0.6f, Rank::Stinger},
    {"skin", 0, 0.55f, Rank::Stinger},
    {"poddrop", 0, 0.75f, Rank::Stinger},
    {"podclamp", 0, 0.95f, Rank::Stinger},
    {"podload1", 0, 0.38f, Rank::Stinger},
    {"podload2", 0, 0.38f, Rank::Stinger},
    {"podload3", 0, 0.38f, Rank::Stinger},
    {"podload4", 0, 0.38f, Rank::Stinger},
    {"podload5", 0, 0.38f, Rank::Stinger},
    {"podload6", 0, 0.38f, Rank::Stinger},
    {"podarm", 0, 0.42f, Rank::Stinger},
    {"podlift", 0, 0.5f, Rank::Stinger},
};

// --- The sets -------------------------------------------------------------------------------------------------------

// The loudest tenth of a second of a clip.
struct Punch {
    float loudness = 0;  // root mean square
    float at = 0;        // seconds until its middle
};

Punch Measure(const SoundClip& clip) {
    const size_t second = static_cast<size_t>(clip.rate) * clip.channels, window = std::max<size_t>(second / 10, 1);
    Punch best;
    for (size_t from = 0; from + window <= clip.samples.size(); from += std::max<size_t>(window / 4, 1)) {
        double power = 0;
        for (size_t i = from; i < from + window; i++) power += double(clip.samples[i]) * clip.samples[i];
        const auto loudness = static_cast<float>(std::sqrt(power / static_cast<double>(window)));
        if (loudness > best.loudness)
            best = {loudness, static_cast<float>(from + window / 2) / static_cast<float>(second)};
    }
    return best;
}

// Notes on the way when each is loudest.
float MeanLoudness(const Takes& clips) {
    float sum = 0;
    for (const auto& take : clips) {
        const Punch punch = Measure(*take->Clip());
        take->peakT = punch.at;
        sum += punch.loudness;
    }
    return clips.empty() ? 0 : sum / static_cast<float>(clips.size());
}

// The punch of each file's clip, as the tool that made them wrote it down.
std::map<std::string, Punch, std::less<>> PunchTable() {
    std::map<std::string, Punch, std::less<>> table;
    const std::string text = Resources::Text("SfxPunch").value_or("");
    for (std::string_view line : Split(text, '\n')) {
        if (line.ends_with('\r')) line.remove_suffix(1);
        const std::vector<std::string_view> fields = Split(line, '\t');
        if (fields.size() < 3) continue;
        const std::optional<float> loudness = ParseFloat(fields[1]), at = ParseFloat(fields[2]);
        if (loudness && at) table[std::string(fields[0])] = {*loudness, *at};
    }
    return table;
}

struct AudioCache {
    Cues cues;
    std::map<std::string, Takes, std::less<>> loopClips;
    SoundClipRef synthBeam;
    int draws = 0;
};

// The files of the folder "Sfx". None is read here if the table knows it.
void LoadSampled(AudioCache& cache) {
    const auto table = PunchTable();
    std::map<std::string, float> loudness;  // of all takes of a name together
    for (const std::string& file : Resources::In("Sfx")) {
        const std::string stem = std::filesystem::path(file).stem().string();
        const size_t end = stem.rfind('_');
        const std::string name = stem.substr(0, end == 0 ? std::string::npos : end);
        if (name == "beam" || name.starts_with("amb_")) continue;
        if (name == "heli" || name == "alarm" || name == "liftloop") {
            cache.loopClips[name].push_back(std::make_shared<Take>(file, 0));
            continue;
        }
        const auto known = table.find(stem);
        Punch punch = known != table.end() ? known->second : Punch();
        if (known == table.end()) {
            if (const SoundClipRef clip = Resources::Sound(file)) punch = Measure(*clip);
        }
        cache.cues[name].sampledClips.push_back(std::make_shared<Take>(file, punch.at));
        loudness[name] += punch.loudness;
    }

    const float boom = MeanLoudness(cache.cues["boom"].synthClips);
    auto level = [&](Cue& cue, const std::string& name, float target) {
        const float own = loudness[name] / static_cast<float>(std::max<size_t>(cue.sampledClips.size(), 1));
        cue.sampledGain = own > 0.0001f ? std::clamp(target / own, 0.01f, 1.5f) : 1;
        cue.loudness = cue.sampledGain * own;
    };
    for (auto& [name, cue] : cache.cues) {
        const auto rule = std::ranges::find(RULES, name, &Rule::name);
        const float told = rule != std::end(RULES) ? rule->level : 0;
        if (told == 0 && !cue.synthClips.empty())
            level(cue, name, MeanLoudness(cue.synthClips));
        else
            level(cue, name, boom * (told == 0 ? 0.7f : told));
    }
    // The launchers on the back borrow theirs, and what is never lost among the bullets borrows their sound.
    auto borrow = [&](const char* name, const std::string& from, float target) {
        Cue& cue = cache.cues[name] = cache.cues[from];
        level(cue, from, boom * target);
    };
    borrow("spinelaunch", "rocket", 0.85f);
    borrow("spinewhoosh", "whoosh", 0.6f);
    borrow("hurt", "hit", 0.3f);
    borrow("refused", "hit", 0.2f);
}

AudioCache BuildAudio() {
    AudioCache cache;
    const auto watcher = R::Trace;
    R::Trace = [&](float value) {
        cache.draws++;
        if (watcher) watcher(value);
    };
    BuildClips(cache.cues);
    R::Trace = watcher;
    cache.synthBeam = BuildBeam();
    LoadSampled(cache);
    for (const Rule& rule : RULES) {
        Cue& cue = cache.cues[rule.name];
        cue.gap = rule.gap;
        cue.rank = rule.rank;
        cue.rest = rule.rest;
    }
    return cache;
}

// --- The voices -----------------------------------------------------------------------------------------------------

bool Sampled(const Cue& cue) {
    return !cue.sampledClips.empty() && (cue.rank == Rank::Stinger || SoundState::SfxSet == 1);
}
const Takes& ClipsOf(const Cue& cue) { return Sampled(cue) ? cue.sampledClips : cue.synthClips; }

// One that is silent, else the one that is heard least; none when all are louder than the new sound.
SoundSource* FreeVoice(SoundState::Audio& audio, float volume) {
    SoundSource* least = nullptr;
    for (SoundSource& voice : audio.voices) {
        if (!voice.Playing()) return &voice;
        if (!least || voice.Volume() < least->Volume()) least = &voice;
    }
    return least->Volume() < volume ? least : nullptr;
}

// A voice that is set to play a sound, or none when the sound is dropped.
struct Chosen {
    SoundSource* voice = nullptr;
    const Take* take = nullptr;
    float pitch = 1;
};

// Whether one of many is heard: at uneven times, or when it is nearer than the last.
bool StandsOut(Cue& cue, float vol, double now) {
    if (now < cue.nextHeard && vol <= cue.lastHeard) return false;
    cue.nextHeard = now + cue.rest * Cosmetic::Range(0.5f, 1.5f);
    cue.lastHeard = vol;
    return true;
}

Chosen ChooseVoice(Sim& sim, std::string_view name, float vol, const std::optional<Vec3>& pos) {
    if (!sim.sound.audio || sim.sound.muted) return {};
    if (pos) vol *= std::clamp(1.25f - glm::distance(*pos, sim.cam.target) / 240, 0.0f, 1.0f);
    if (pos && !(vol >= 0.03f)) return {};
    const auto found = sim.sound.audio->cues.find(name);
    if (found == sim.sound.audio->cues.end()) return {};
    Cue& cue = found->second;
    const double now = Clock::Real();
    if (now - cue.lastPlay < cue.gap) return {};
    cue.lastPlay = now;
    const Takes& clips = ClipsOf(cue);
    if (clips.empty()) return {};

    Chosen chosen;
    if (Sampled(cue) && cue.rank != Rank::Stinger) chosen.pitch = R::Range(0.94f, 1.06f);
    Take& take = *R::Pick(clips);
    if (!take.Clip() || !StandsOut(cue, vol, now)) return {};  // only now, since R counts what is asked for
    if (Sampled(cue)) vol *= cue.sampledGain * sim.sound.audio->contrast.Left(vol * cue.loudness, cue.rank, now);
    vol = std::min(vol * 0.75f, 1.0f);
    chosen.take = &take;
    chosen.voice = FreeVoice(*sim.sound.audio, vol);
    if (!chosen.voice) return {};
    chosen.voice->SetClip(take.Clip());
    chosen.voice->SetVolume(vol);
    chosen.voice->SetPitch(chosen.pitch);
    return chosen;
}

}  // namespace

void ReadAhead(const Takes& takes) {
    for (const auto& take : takes) Tasks::OnWorker([take] { take->Clip(); }).Drop();
}

float Contrast::Bar(double now) const { return height * static_cast<float>(std::exp2((since - now) / 3)); }

void Contrast::Raise(float loudness, double now) {
    if (loudness < Bar(now)) return;
    height = 5 * loudness;  // one that is as great finds the way free after seven seconds
    since = now;
}

float Contrast::Left(float loudness, Rank rank, double now) {
    const float bar = Bar(now), part = loudness < bar ? loudness / bar : 1;
    if (rank != Rank::Din) Raise(loudness, now);
    return std::max(part * part, rank == Rank::Din ? 0.25f : rank == Rank::Blow ? 0.6f : 1);
}

const SoundClipRef& Take::Clip() {
    std::call_once(read, [this] {
        if (clip) return;
        clip = Resources::Sound(file);
        if (!clip) Log::Error("[sound] can't read " + file);
    });
    return clip;
}

// --- What the simulation does with them -----------------------------------------------------------------------------

void SimSound::InitAudio() {
    // Made once. Later levels draw as if they made them anew, so that all that follows in R stays the same.
    static std::optional<AudioCache> cache;
    if (cache) {
        for (int i = 0; i < cache->draws; i++) R::Value();
    } else {
        cache = BuildAudio();
        if (Sound::Started()) {
            for (const auto& [name, takes] : cache->loopClips) ReadAhead(takes);
            for (const auto& [name, cue] : cache->cues) ReadAhead(cue.sampledClips);
        }
    }

    muted = Store::Int(MUTED) == 1;
    SfxSet = Store::Int(SET, 1) == 0 ? 0 : 1;
    audio = std::make_shared<Audio>();
    audio->cues = cache->cues;
    audio->loopClips = cache->loopClips;
    audio->ambience = AmbKey(sim.city.def);
    audio->beamSrc.SetClip(cache->synthBeam);
    for (SoundSource* loop : {&audio->beamSrc, &audio->heliSrc, &audio->alarmSrc, &audio->liftSrc}) {
        loop->SetLoop(true);
        loop->SetVolume(0);
    }
}

void SimSound::Sfx(std::string_view name, float vol, const std::optional<Vec3>& pos) {
    if (pos && sim.G.state == GS::Title && !MenuAmbience.empty()) return;  // the city lies hidden behind the map
    if (OnSound) OnSound(name, vol);
    if (const Chosen chosen = ChooseVoice(sim, name, vol, pos); chosen.voice) chosen.voice->Play();
}

void SimSound::SfxAt(std::string_view name, float inSecs, float vol, const std::optional<Vec3>& pos) {
    const Chosen chosen = ChooseVoice(sim, name, vol, pos);
    if (!chosen.voice) return;
    // Too long a run-up is entered on the way.
    const float wait = inSecs - chosen.take->peakT / chosen.pitch;
    const float latest = chosen.voice->Clip()->Length() - 0.05f;
    chosen.voice->Play(std::clamp(-wait * chosen.pitch, 0.0f, std::max(latest, 0.0f)), wait);
}

bool SimSound::HasSfx(std::string_view name) {
    if (!audio) return false;
    const auto cue = audio->cues.find(name);
    return cue != audio->cues.end() && !ClipsOf(cue->second).empty();
}

void SimSound::SetMute(bool on) {
    muted = on;
    Store::SetInt(MUTED, on ? 1 : 0);
    Store::Save();
    if (!on || !audio) return;
    sim.kaiju.beamWant = false;
    for (SoundSource& voice : audio->voices) voice.Stop();
    SilenceLoops(*audio);
}

}  // namespace vantorel
