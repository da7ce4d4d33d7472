// What sounds on and on: the breath, rotors, the alarm, the lift out of the city, and the city itself.
#include <algorithm>
#include <array>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "Engine/Clock.h"
#include "Engine/Cosmetic.h"
#include "Engine/Resources.h"
#include "Engine/Task.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/CityDef.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/Audio.h"

namespace vantorel {

namespace {

constexpr float AMB_VOL = 0.5f, HELI_VOL = 0.38f, ALARM_VOL = 0.45f, LIFT_VOL = 0.7f;
constexpr float SILENT = 0.001f;

bool Heard(const Sim& sim) { return SoundState::SfxSet == 1 && !sim.sound.muted; }

// Who is heard over the bed of a city, now and then: never at the same distance, or it would be a tune.
struct Call {
    const char *city, *name;
    float pause;  // seconds from one to the next, about
};
constexpr Call CALLS[] = {
    {"amb_metro_city", "amb_horn", 6},       {"amb_metro_rural", "amb_bird", 3},
    {"amb_metro_rural", "amb_gull", 30},     {"amb_bay_city", "amb_gull", 9},
    {"amb_bay_city", "amb_ship", 60},        {"amb_bay_city", "amb_tram", 20},
    {"amb_bay_rural", "amb_gull", 8},        {"amb_bay_rural", "amb_rigging", 8},
    {"amb_desert_city", "amb_drum", 20},     {"amb_desert_city", "amb_hammer", 15},
    {"amb_desert_rural", "amb_cowbell", 15}, {"amb_alpine_city", "amb_bell", 45},
    {"amb_alpine_city", "amb_bird", 12},     {"amb_alpine_rural", "amb_cowbell", 4},
    {"amb_alpine_rural", "amb_cuckoo", 40},  {"amb_lagoon_city", "amb_bell", 40},
    {"amb_lagoon_city", "amb_gull", 20},     {"amb_lagoon_rural", "amb_frog", 5},
    {"amb_lagoon_rural", "amb_bird", 6},     {"amb_neon_city", "amb_jingle", 9},
    {"amb_neon_city", "amb_crossing", 18},   {"amb_neon_city", "amb_horn", 20},
    {"amb_neon_rural", "amb_frog", 3},
};

// What a city sounds like by itself. It outlives the level, so nobody hears a cut between two levels of one region.
struct Ambience {
    static constexpr float FADE = 1.8f;  // seconds

    static Ambience& I() {
        static Ambience ambience;
        return ambience;
    }

    void Tick(const std::string& key, float vol, float callVol, float dt) {
        if (key != cur) {
            cur = key;
            ChangeBed();
            FindCallers();
        } else if ((turn -= dt) <= 0) {
            Begin(on->source.Clip());
        }
        on->vol = Ease::Toward(on->vol, vol, std::max(vol, 0.02f) / FADE * dt);
        for (Bed& bed : beds) {
            bed.part = Ease::Toward(bed.part, &bed == on ? 1.0f : 0.0f, dt / FADE);
            bed.source.SetVolume(bed.vol * std::sqrt(bed.part));  // two halves are as loud as one whole
            if (&bed != on && bed.source.Volume() <= SILENT) bed.source.SetClip(nullptr);
        }
        for (Caller& caller : callers) {
            if ((caller.next -= dt) > 0) continue;
            caller.next = caller.pause * Cosmetic::Range(0.4f, 1.6f);
            if (callVol > 0) Hear(caller, callVol);
        }
    }

    void Silence() {
        for (Bed& bed : beds) {
            bed.vol = 0;
            bed.source.SetVolume(0);
            bed.source.SetClip(nullptr);
        }
        for (SoundSource& voice : voices) voice.SetClip(nullptr);
        cur.clear();
    }

private:
    struct Bed {
        SoundSource source;
        float vol = 0, part = 0;  // the part of it that is faded in
    };
    struct Caller {
        Takes takes;
        float pause, next;
    };

    std::array<Bed, 3> beds;
    Bed* on = &beds[0];
    std::string cur;  // what `on` plays
    float turn = 0;   // seconds until it goes on from elsewhere
    std::vector<Caller> callers;
    std::array<SoundSource, 4> voices;

    static Takes TakesOf(const std::string& name) {
        Takes takes;
        for (const std::string& file : Resources::In("Sfx")) {
            if (file.starts_with("Sfx/" + name + "_")) takes.push_back(std::make_shared<Take>(file, 0));
        }
        return takes;
    }

    // In play another thread reads its long file, and the last bed is heard until then.
    void ChangeBed() {
        const Takes takes = TakesOf(cur);
        if (takes.empty()) return Begin(nullptr);
        const std::shared_ptr<Take> take = takes[Cosmetic::Int(0, static_cast<int>(takes.size()))];
        if (!Sound::Started()) return Begin(take->Clip());
        Tasks::OnWorker([take] { return take->Clip(); }).Then(this, [this, key = cur](const SoundClipRef& clip) {
            if (key == cur) Begin(clip);
        });
    }

    void FindCallers() {
        callers.clear();
        for (const Call& call : CALLS) {
            if (cur != call.city) continue;
            Caller caller = {TakesOf(call.name), call.pause, Cosmetic::Range(0, call.pause)};
            if (caller.takes.empty()) continue;
            if (Sound::Started()) ReadAhead(caller.takes);
            callers.push_back(std::move(caller));
        }
    }

    // From anywhere in it, on the source that is heard least. Its gusts come back, but never in step.
    void Begin(SoundClipRef clip) {
        Bed& next = *std::min_element(beds.begin(), beds.end(), [&](const Bed& a, const Bed& b) {
            return (&a == on ? 2 : a.source.Volume()) < (&b == on ? 2 : b.source.Volume());
        });
        next.vol = clip == on->source.Clip() ? on->vol : 0;
        next.part = 0;
        on = &next;
        turn = Cosmetic::Range(3, 8);
        on->source.SetLoop(true);
        on->source.SetVolume(0);
        on->source.SetClip(std::move(clip));
        if (on->source.Clip()) on->source.Play(Cosmetic::Range(0, 0.9f * on->source.Clip()->Length()));
    }

    // Any take but the one that was heard last: that stands at the end.
    void Hear(Caller& caller, float vol) {
        const auto free = std::find_if(voices.begin(), voices.end(), [](auto& each) { return !each.Playing(); });
        if (free == voices.end()) return;
        const int others = std::max(static_cast<int>(caller.takes.size()) - 1, 1);
        std::swap(caller.takes[Cosmetic::Int(0, others)], caller.takes.back());
        free->SetClip(caller.takes.back()->Clip());
        free->SetVolume(vol);
        free->SetPitch(Cosmetic::Range(0.93f, 1.07f));
        free->Play();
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
    for (const auto& unit : sim.army.units) {
        if (!unit->alive || !Army::IsRotor(unit->type)) continue;
        const float away = glm::distance(unit->pos, sim.cam.target);
        nearest = std::min(nearest, away);
        if (away < 220) near++;
    }
    const float closeness = playing ? std::clamp(1.3f - nearest / 200, 0.0f, 1.0f) : 0;
    const auto others = static_cast<float>(std::max(near - 1, 0));
    const float vol = Heard(sim) ? std::min(1 + 0.07f * others, 1.2f) * closeness * HELI_VOL : 0;
    LoopTo(*sim.sound.audio, sim.sound.audio->heliSrc, "heli", vol, 1.5f, dt, 1 - 0.03f * std::min(others, 3.0f));
}

// Regions whose beds were recorded louder than the others.
float AmbTrim(std::string_view region) { return region == "neon" ? 0.35f : region == "lagoon" ? 0.2f : 1; }

void UpdateAmbience(const Sim& sim, float dt) {
    const bool title = sim.G.state == GS::Title;
    const std::string& key =
        title && !sim.sound.MenuAmbience.empty() ? sim.sound.MenuAmbience : sim.sound.audio->ambience;
    const std::string_view region = std::string_view(key).substr(4, key.rfind('_') - 4);
    const float vol = Heard(sim) ? AMB_VOL * (title ? 0.7f : 1) : 0;
    Ambience::I().Tick(key, AmbTrim(region) * vol, vol, dt);
}

}  // namespace

std::string SimSound::AmbKey(const CityDef& d) {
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
void SimSound::UpdateBeamSound() {
    if (!audio) return;
    SoundSource& beam = audio->beamSrc;
    const float dt = Clock::UnscaledStep;
    const bool on = sim.kaiju.beamWant && !muted && sim.M.alive;
    if (on) audio->contrast.Raise(0.07f, Clock::Real());  // about as loud as it is
    beam.SetVolume(Ease::Toward(beam.Volume(), on ? 0.28f : 0, (on ? 1.2f : 1.6f) * dt));
    const bool heard = beam.Volume() > SILENT;
    if (heard && !beam.Playing()) beam.Play();
    if (!heard) beam.Stop();
    if (on)
        beam.SetPitch(Ease::Toward(beam.Pitch(), 1, 2 * dt));
    else if (!heard)
        beam.SetPitch(0.43f);
}

void SimSound::UpdateLoops(float rdt) {
    if (!audio) return;
    const bool playing = sim.G.state == GS::Play || sim.G.state == GS::Dying;
    UpdateAmbience(sim, rdt);
    UpdateHeli(sim, playing, rdt);
    const float alarm = playing ? std::clamp(static_cast<float>(sim.G.level - 2) / 3, 0.0f, 1.0f) : 0;
    LoopTo(*audio, audio->alarmSrc, "alarm", Heard(sim) ? ALARM_VOL * alarm : 0, 0.3f, rdt, 1);
}

void SimSound::LiftSound(bool on, float u, float dt) {
    if (!audio) return;
    SoundSource& lift = audio->liftSrc;
    if (on && Heard(sim)) {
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
