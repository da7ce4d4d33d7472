// What sounds on and on: the breath, rotors, the alarm, the lift out of the city, and the city itself.
#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "Engine/Clock.h"
#include "Engine/Cosmetic.h"
#include "Engine/Resources.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/CityDef.h"
#include "Runtime/Sim/Effects/Audio.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

constexpr float AMB_VOL = 0.5f, HELI_VOL = 0.38f, ALARM_VOL = 0.45f, LIFT_VOL = 0.7f;
constexpr float SILENT = 0.001f;

bool Heard(const Sim& sim) { return SoundState::SfxSet == 1 && !sim.muted; }

// A bed of sound for each city. It outlives the level, so nobody hears a cut between two levels of one region.
struct Ambience {
    static constexpr float FADE = 1.8f;  // seconds

    SoundSource sources[2];
    SoundSource *on = &sources[0], *off = &sources[1];
    std::string cur;  // what `on` plays
    float offRate = 0;

    static Ambience& I() {
        static Ambience ambience;
        return ambience;
    }

    void Tick(const std::string& key, float vol, float dt) {
        if (key != cur) {
            std::swap(on, off);
            cur = key;
            offRate = std::max(off->Volume(), 0.02f) / FADE;
            Begin();
        }
        if (on->Clip()) on->SetVolume(Ease::Toward(on->Volume(), vol, std::max(vol, 0.02f) / FADE * dt));
        off->SetVolume(Ease::Toward(off->Volume(), 0, offRate * dt));
        if (off->Volume() <= SILENT) off->SetClip(nullptr);
    }

    void Silence() {
        for (SoundSource& source : sources) {
            source.SetVolume(0);
            source.SetClip(nullptr);
        }
        cur.clear();
    }

private:
    // One of its takes, from anywhere in it.
    void Begin() {
        std::vector<std::string> takes;
        for (std::string& file : Resources::In("Sfx")) {
            if (file.starts_with("Sfx/" + cur + "_")) takes.push_back(std::move(file));
        }
        on->SetLoop(true);
        on->SetVolume(0);
        on->SetClip(takes.empty() ? nullptr
                                  : Resources::Sound(takes[Cosmetic::Int(0, static_cast<int>(takes.size()))]));
        if (on->Clip()) on->Play(Cosmetic::Range(0, 0.9f * on->Clip()->Length()));
    }
};

// A take from anywhere in it; nothing plays on once it can't be heard.
void LoopTo(SoundState::Audio& audio, SoundSource& source, const char* name, float vol, float rate, float dt,
            float pitch) {
    if (vol > SILENT && !source.Clip()) {
        const Takes& takes = audio.loopClips[name];
        if (!takes.empty()) source.SetClip(R::Pick(takes)->Clip());
    }
    if (!source.Clip()) return;
    source.SetVolume(Ease::Toward(source.Volume(), vol, rate * dt));
    source.SetPitch(Ease::Toward(source.Pitch(), pitch, 0.5f * dt));
    if (source.Volume() > SILENT && !source.Playing()) source.Play(R::Range(0, 0.9f * source.Clip()->Length()));
    if (source.Volume() <= SILENT && source.Playing()) source.SetClip(nullptr);
}

// The nearest rotor decides, more of them add a little and sound deeper together.
void UpdateHeli(Sim& sim, bool playing, float dt) {
    int near = 0;
    float nearest = 1e9f;
    for (const auto& unit : sim.units) {
        if (!unit->alive || !Sim::IsRotor(unit->type)) continue;
        const float away = glm::distance(unit->pos, sim.cam.target);
        nearest = std::min(nearest, away);
        if (away < 220) near++;
    }
    const float closeness = playing ? std::clamp(1.3f - nearest / 200, 0.0f, 1.0f) : 0;
    const auto others = static_cast<float>(std::max(near - 1, 0));
    const float vol = Heard(sim) ? std::min(1 + 0.07f * others, 1.2f) * closeness * HELI_VOL : 0;
    LoopTo(*sim.audio, sim.audio->heliSrc, "heli", vol, 1.5f, dt, 1 - 0.03f * std::min(others, 3.0f));
}

// Regions whose beds were recorded louder than the others.
float AmbTrim(std::string_view region) { return region == "neon" ? 0.35f : region == "lagoon" ? 0.2f : 1; }

void UpdateAmbience(const Sim& sim, float dt) {
    const bool title = sim.G.state == GS::Title;
    const std::string& key = title && !sim.MenuAmbience.empty() ? sim.MenuAmbience : sim.audio->ambience;
    const std::string_view region = std::string_view(key).substr(4, key.rfind('_') - 4);
    Ambience::I().Tick(key, Heard(sim) ? AmbTrim(region) * AMB_VOL * (title ? 0.7f : 1) : 0, dt);
}

}  // namespace

std::string Sim::AmbKey(const CityDef& d) {
    const std::string region = d.theme && !d.theme->key.empty() ? d.theme->key : "metro";
    return "amb_" + region + (d.layout == Layout::Village ? "_rural" : "_city");
}

void SilenceLoops(SoundState::Audio& audio) {
    for (SoundSource* source : {&audio.heliSrc, &audio.alarmSrc, &audio.liftSrc}) {
        source->SetVolume(0);
        source->SetClip(nullptr);
    }
    Ambience::I().Silence();
}

// Each breath begins low and sweeps up.
void Sim::UpdateBeamSound() {
    if (!audio) return;
    SoundSource& beam = audio->beamSrc;
    const float dt = Clock::UnscaledStep;
    const bool on = beamWant && !muted && M.alive;
    beam.SetVolume(Ease::Toward(beam.Volume(), on ? 0.28f : 0, (on ? 1.2f : 1.6f) * dt));
    const bool heard = beam.Volume() > SILENT;
    if (heard && !beam.Playing()) beam.Play();
    if (!heard) beam.Stop();
    if (on)
        beam.SetPitch(Ease::Toward(beam.Pitch(), 1, 2 * dt));
    else if (!heard)
        beam.SetPitch(0.43f);
}

void Sim::UpdateLoops(float rdt) {
    if (!audio) return;
    const bool playing = G.state == GS::Play || G.state == GS::Dying;
    UpdateAmbience(*this, rdt);
    UpdateHeli(*this, playing, rdt);
    const float alarm = playing ? std::clamp(static_cast<float>(G.level - 2) / 3, 0.0f, 1.0f) : 0;
    LoopTo(*audio, audio->alarmSrc, "alarm", Heard(*this) ? ALARM_VOL * alarm : 0, 0.3f, rdt, 1);
}

void Sim::LiftSound(bool on, float u, float dt) {
    if (!audio) return;
    SoundSource& lift = audio->liftSrc;
    if (on && Heard(*this)) {
        const Takes& takes = audio->loopClips["liftloop"];
        if (!lift.Clip() && !takes.empty())
            lift.SetClip(takes[Cosmetic::Int(0, static_cast<int>(takes.size()))]->Clip());
        if (!lift.Clip()) return;
        const float s = M3::SmoothStep(0, 1, u);
        lift.SetVolume(Ease::Toward(lift.Volume(), LIFT_VOL * (0.3f + 0.7f * s), 2 * dt));
        lift.SetPitch(0.8f + 0.55f * s);
        if (!lift.Playing()) lift.Play();
    } else if (lift.Playing()) {
        lift.SetVolume(Ease::Toward(lift.Volume(), 0, 5 * dt));
        if (lift.Volume() <= SILENT) lift.SetClip(nullptr);
    }
}

}  // namespace vantorel
