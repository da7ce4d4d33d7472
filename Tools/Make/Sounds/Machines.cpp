// Weapons, bosses and the pods of the launchers.
#include "Tools/Make/Sounds/Recipes.h"

namespace vantorel::foley {

namespace {

// Synthesizes battle sounds from noise bursts, falling thumps, struck tones and running
// oscillators. A recipe draws pitches and times from the dice, layers its parts into one buffer
// and hands that to Finish last, so drive, echo and fade act on the whole mix. Charge, Steam and
// Clank are building blocks shared by several recipes. Machines publishes the table that pairs
// names with functions and, for the two charged weapons, carries the second at which the shot
// falls.
Samples Shot(Dice& dice) {
    Samples track = Silence(0.4f);
    // One bore scales the layers together, so a shot sounds larger or smaller as a whole: at 0.7
    // the crack sits at 560, the body glides from 875 to 294 and the thump starts at 182.
    const float bore = dice.Range(0.7f, 1.4f), blast = dice.Range(1, 2);
    Add(track, Noise(dice, {0.012f, Pass::High, 800 * bore, 0.6f, Fall(2.6f, 0.01f)}));
    Add(track, Noise(dice, {0.2f, Pass::Band, Glide(1250 * bore, 420 * bore, 0.04f), 0.5f, Fall(blast, 0.08f)}));
    Add(track, Thump({.seconds = 0.2f, .from = 260 * bore, .to = 110, .glide = 0.012f, .fall = 0.07f}), 0, 0.5f);
    Finish(track, {.drive = 2, .place = Place::Alley, .echo = 0.15f, .push = 3});
    return track;
}

Samples Cannon(Dice& dice) {
    Samples track = Silence(1.2f);
    Add(track, Noise(dice, {0.02f, Pass::High, 500, 0.6f, Fall(2.4f, 0.018f)}));
    Add(track, Thump({.seconds = 0.7f, .from = dice.Range(180, 230), .to = 52, .fall = 0.4f, .rise = 0.001f}), 0, 1.2f);
    Add(track, Mass(dice, {1.1f, Glide(6000, 250, 0.2f), -3.2f, 4, Fall(4, 0.7f, 0.002f), 30}));
    Finish(track, {.drive = 3.2f, .echo = 0.25f, .push = 4, .fade = 0.3f});
    return track;
}

// The propellant cracks alight, then the motor tears the air on its way.
Samples Rocket(Dice& dice) {
    Samples track = Silence(1.1f);
    const float pitch = dice.Range(750, 1400), swift = dice.Range(2.4f, 4.5f);
    // Opens within 50 ms, then decays: after one second about 9% is left at a swift of 2.4, but
    // only 1% at 4.5. Both the exhaust noise and the rumble follow it, so they fade as one source.
    const Curve leaves = [=](float t) { return Smooth(0, 0.05f, t) * std::exp(-swift * t); };
    Add(track, Noise(dice, {1.05f, Pass::Band, Glide(pitch + 1500, pitch, 0.33f), 0.7f, leaves}), 0, 1.1f);
    // Roughens the exhaust noise alone, because the rumble and the ignition crack are added
    // afterwards; moved further down, this loop would make them gritty too.
    for (float& sample : track) sample *= 1 + 0.35f * dice.Swing();
    Add(track, Mass(dice, {1.1f, 3000, -3, 3, leaves, 25}), 0, 2.2f);
    Add(track, Noise(dice, {0.1f, Pass::Band, 500, 0.6f, Fall(1.6f, 0.08f, 0.002f)}));
    Finish(track, {.drive = 1.5f, .echo = 0.15f, .push = 3, .fade = 0.3f});
    return track;
}

// Something small and hard meets the kaiju's hide: a dull blow, and splinters that fly off.
Samples Hit(Dice& dice) {
    Samples track = Silence(0.28f);
    // Kept in a variable because the thump ends at 0.4 of it: 180 falls to 72 and 280 to 112, the
    // same interval for every size of blow.
    const float from = dice.Range(180, 280);
    Add(track,
        Thump({.seconds = 0.25f, .from = from, .to = 0.4f * from, .glide = 0.015f, .fall = 0.14f, .rise = 0.001f}));
    Add(track, Noise(dice, {0.08f, Pass::Band, dice.Range(650, 1200), 0.8f, Fall(1.5f, 0.05f)}));
    for (int i = 0; i < 4; i++) Knock(track, dice, {dice.Range(0, 0.05f), dice.Range(0, 0.5f), 0.3f});
    Finish(track, {.drive = 2});
    return track;
}

// Two engines pass overhead and drag their thunder behind them.
Samples Jet(Dice& dice) {
    constexpr float LENGTH = 3.4f;
    const float pass = dice.Range(0.8f, 1.3f), swift = dice.Range(0.75f, 1.25f);
    // Is 1 at the moment of passing and falls off on both sides, faster before than after. With
    // swift at 1 it reaches one half 0.28 s before the pass and 0.55 s after it. The two branches
    // meet without a step, since the distance is zero there.
    const auto nearness = [=](float t) {
        return 1 / (1 + std::pow((t - pass) * swift / (t < pass ? 0.28f : 0.55f), 2.0f));
    };
    // Climbs to 920 at the pass and sinks back towards 220 in the distance, so pitch and loudness
    // peak together.
    const Curve turbine = [=](float t) { return 220 + 700 * nearness(t); };
    Samples track = Noise(dice, {LENGTH, Pass::Band, turbine, 1, nearness});
    // The thunder trails the engines by 0.2 s. The max holds the curve at its starting value until
    // then instead of asking for a time before zero.
    Samples thunder = Mass(dice, {LENGTH, 1200, -3, 5, [=](float t) { return nearness(std::max(0.0f, t - 0.2f)); }});
    // Levelled on its own before mixing, so the balance with the engines does not hang on how loud
    // the random rumble came out.
    Normalize(thunder, 1.6f);
    Add(track, thunder);
    Tremble(track, dice, 0.6f);
    float phase = 0;
    const float whine = dice.Range(1500, 1900);
    for (size_t i = 0; i < track.size(); i++) {
        const float t = Seconds(i);
        // Doppler shift: the factor slides from 1.12 to 0.78 over the 0.8 s around the pass,
        // taking a whine of 1500 from 1680 down to 1170. The phase is summed step by step because
        // the pitch changes; computing it as pitch times t would bend the tone wrongly.
        phase += whine * (1.12f - 0.34f * Smooth(pass - 0.4f, pass + 0.4f, t)) / static_cast<float>(Rate);
        // Looking 0.1 s ahead makes the whine peak just before the engines do.
        track[i] += 0.06f * Saw(phase) * nearness(t + 0.1f);
    }
    Cut(track, Pass::Low, 2500);
    Finish(track, {.echo = 0.15f, .push = 3, .fade = 0.8f});
    return track;
}

Samples Siren(Dice& dice) {
    Samples track = Silence(2.5f);
    Filter horn(900, 1.6f), edge(2200, 2);
    const float pitch = dice.Range(400, 460), length = dice.Range(0.45f, 1);
    float phase = 0;
    for (size_t i = 0; i < track.size(); i++) {
        // Turn is the position within the current wail, from 0 up to 1: at t = 1.2 with a length
        // of 0.5 it is 2.4 - 2 = 0.4.
        const float t = Seconds(i), turn = t / length - std::floor(t / length);
        // The pitch climbs by 480 over three quarters of a turn and drops back in the last
        // quarter. It ends where it began, so the next turn starts without a jump.
        phase += (pitch + 480 * Smooth(0, 0.75f, turn) * (1 - Smooth(0.75f, 1, turn))) / static_cast<float>(Rate);
        const float x = Saw(phase);
        // The horn is shut by 2.16 s, which leaves the last third of a second of the buffer to the
        // echo.
        track[i] = (horn.Band(x) + 0.7f * edge.Band(x)) * Smooth(0, 0.04f, t) * (1 - Smooth(1.9f, 2.16f, t));
    }
    Finish(track, {.place = Place::City, .echo = 0.5f, .push = 3, .fade = 0.4f});
    return track;
}

// Capacitors whine ever higher, then the shot cracks over the whole city.
constexpr float RAIL_SHOT = 1.62f, LASER_SHOT = 1.32f;

// Builds the rising whine for RailGun, Laser and PodArm. It closes to silence exactly at the given
// seconds, so callers lengthen the buffer afterwards and place their shot or clank at that same
// time.
Samples Charge(Dice& dice, float seconds, float from, float octaves, float second) {
    Samples track = Silence(seconds);
    Filter filter;
    float phase = 0, other = 0, hum = 0;
    for (size_t i = 0; i < track.size(); i++) {
        const float t = Seconds(i), way = t / seconds;
        // The exponent runs from 0 to 1 but is only 0.3 at half way, so most of the climb comes
        // late. From 70 over 3.8 octaves, the pitch is about 154 at the middle and 975 at the end.
        const float pitch = from * std::pow(2.0f, octaves * (0.8f * way * way + 0.2f * way)) / static_cast<float>(Rate);
        phase += pitch;
        other += pitch * second;
        hum += 100 / static_cast<float>(Rate);
        // The cutoff moves slowly enough to be set once per 32 samples. The first pass, at i = 0,
        // also tunes the filter before it is used.
        if (i % 32 == 0) filter.Set(400 + 5200 * way * way, 1.4f);
        // Doubles the level for the first 13% of each hum cycle, which is 1.3 ms out of every 10,
        // and so gives a mains-like buzz.
        const float buzz = hum - std::floor(hum) < 0.13f ? 1.4f : 0.7f;
        const float x = (Saw(phase) + 0.6f * Saw(other)) * buzz + 0.25f * dice.Swing();
        track[i] = filter.Low(x) * (0.05f + 0.3f * way * way) * Smooth(0, 0.15f, t) *
                   (1 - Smooth(seconds - 0.012f, seconds, t));
    }
    // Gaps shrink as the charge fills: their factor falls from 1.3 towards 0.3 but stays positive,
    // so the loop ends. Stopping 0.02 s early lets the last spark fit before the shot.
    for (float t = 0.3f; t < seconds - 0.02f; t += dice.Range(0.01f, 0.16f) * (1.3f - t / seconds))
        Add(track, Noise(dice, {0.02f, Pass::High, 3500, 0.7f, Fall(0.28f * t / seconds, 0.012f)}), t);  // sparks
    return track;
}

Samples RailGun(Dice& dice) {
    Samples track = Charge(dice, RAIL_SHOT, dice.Range(62, 80), 3.8f, 1.5035f);
    // Makes 1.98 s of room after the charge, enough for the 1.9 s shot.
    track.resize(Frames(3.6f));
    // The shot gets its own buffer so that its drive and street echo leave the charge untouched;
    // the city echo in Finish then covers both.
    Samples shot = Silence(1.9f);
    Add(shot, Noise(dice, {0.03f, Pass::High, 900, 0.7f, Fall(3.2f, 0.025f)}));
    Add(shot, Noise(dice, {1.2f, Pass::Low, Glide(5400, 180, 0.2f), 0.7f, Fall(3, 0.75f)}));
    Add(shot, Thump({.seconds = 1.2f, .from = 260, .to = 42, .glide = 0.05f, .fall = 0.9f}), 0, 1.6f);
    for (int i = 0; i < 9; i++) {
        const float pitch = dice.Range(900, 5200);
        Strike(shot, 0, {pitch, dice.Range(0.15f, 0.5f), 0.09f});
    }
    Drive(shot, 1.8f);
    Echo(shot, Place::Street, 0.35f);
    Add(track, shot, RAIL_SHOT, 1.5f);
    Finish(track, {.place = Place::City, .echo = 0.06f, .fade = 0.6f});
    return track;
}

// The eye gathers light, then the beam burns for a second.
Samples Laser(Dice& dice) {
    Samples track = Charge(dice, LASER_SHOT, dice.Range(160, 205), 3.2f, 1.259f);
    track.resize(Frames(2.9f));
    Samples beam = Noise(dice, {1.4f, Pass::High, 1800, 0.7f, Fall(0.7f, 1.1f)});
    float phase = 0, other = 0;
    for (size_t i = 0; i < beam.size(); i++) {
        // Drops from 2020 to 420 with a time constant of 20 ms: about 1009 after 0.02 s and 431
        // after 0.1 s. That is the zap at the front of the beam.
        const float t = Seconds(i), pitch = (420 + 1600 * std::exp(-t / 0.02f)) / static_cast<float>(Rate);
        phase += pitch;
        other += pitch * 1.507f;
        const float level = std::pow(10.0f, -2.2f * t);
        // A quarter of the phase gives a sine two octaves below, near 105 once the pitch settles.
        // This needs the phase to run on unwrapped; cutting it back to 0..1 would make the sine
        // jump.
        beam[i] += (Saw(phase) + Saw(other) + 0.6f * std::sin(TAU * phase / 4)) * level;
    }
    Add(beam, Noise(dice, {0.02f, Pass::High, 1200, 0.7f, Fall(3, 0.018f)}));
    Drive(beam, 1.8f);
    Add(track, beam, LASER_SHOT, 1.2f);
    Finish(track, {.echo = 0.2f, .fade = 0.5f});
    return track;
}

// Few tones below, ever denser above; the strike's strength climbs to the high ones within a third of a second.
Samples Gong(Dice& dice) {
    Samples track = Silence(5.2f);
    // Steps by a ratio of 1.035 to 1.11, never by a fixed distance, so the loop ends after roughly
    // 44 to 133 tones.
    for (float pitch = 78; pitch < 7500; pitch *= 1 + dice.Range(0.035f, 0.11f)) {
        // High tones die sooner: 7 s at 78, but about 3.5 s three octaves up at 624.
        const float fall = 7 * std::pow(78 / pitch, 0.33f);
        const float level = dice.Range(0.3f, 1) * (pitch < 260 ? 0.8f : 1.7f);
        // Onset time grows by 0.07 s per octave above 250, so a tone at 4000 takes 0.33 s to bloom
        // while the low ones speak within 8 ms.
        const float soft = pitch < 250 ? 0.008f : 0.05f + 0.07f * std::log2(pitch / 250);
        Strike(track, 0, {pitch, fall, level, TAU * dice.Value(), soft});
        // A twin 0.28% higher beats against its partner, once in about 4.6 s at 78 but 2.8 times a
        // second at 1000, which makes the gong shimmer.
        Strike(track, 0, {pitch * 1.0028f, fall, 0.6f * level, TAU * dice.Value(), soft});
    }
    Add(track, Noise(dice, {0.1f, Pass::Low, 380, 0.7f, Fall(5, 0.07f)}));
    Finish(track, {.echo = 0.08f, .push = 2, .fade = 1.4f});
    return track;
}

// Three pipes of a locomotive, and the steam that drives them.
Samples Whistle(Dice& dice) {
    Samples track = Silence(2.6f);
    const float pause = dice.Range(0.3f, 0.8f);
    // A short toot, a gap, then a long one. With a pause of 0.5 the first is shut at 0.6 s and the
    // second opens at 0.75 s; they never overlap, so the pressure stays within 1.
    const Curve blast = [=](float t) {
        const float first = Smooth(0, 0.06f, t) * (1 - Smooth(pause, pause + 0.1f, t));
        return first + Smooth(pause + 0.25f, pause + 0.33f, t) * (1 - Smooth(1.75f, 2.1f, t));
    };
    for (float pipe : {311.0f, 392.0f, 523.0f}) {
        float phase = 0, flutter = 0;
        Filter air(pipe * 2, 12);
        for (size_t i = 0; i < track.size(); i++) {
            const float pressure = blast(Seconds(i));
            // Moves a tenth of the way to a new random target every 64 samples, so the pitch
            // wanders slowly instead of turning to noise.
            if (i % 64 == 0) flutter += 0.1f * (0.004f * dice.Bell() - flutter);
            // Pitch follows pressure: the 523 pipe sags towards 492 as its steam runs out, and
            // scoops up again at the next blast.
            phase += pipe * (0.94f + 0.06f * pressure + flutter) / static_cast<float>(Rate);
            const float tone =
                std::sin(TAU * phase) + 0.45f * std::sin(2 * TAU * phase) + 0.2f * std::sin(3 * TAU * phase);
            track[i] += pressure * (tone + 0.9f * air.Band(dice.Swing()));
        }
    }
    Add(track,
        Noise(dice, {2.2f, Pass::High, 2500, 0.7f, [=](float t) { return 0.5f * blast(std::max(0.0f, t - 0.02f)); }}));
    Finish(track, {.drive = 1.2f, .place = Place::City, .echo = 0.4f, .push = 3, .fade = 0.6f});
    return track;
}

// A boss's armour gives way: steel tears along a seam, then hangs open.
Samples Stagger(Dice& dice) {
    Samples track = Silence(2);
    std::array<Filter, 7> plate;
    const float size = dice.Range(0.9f, 1.1f);
    for (size_t i = 0; i < plate.size(); i++)
        plate[i].Set(size * std::array{187.0f, 331.0f, 523.0f, 871.0f, 1390.0f, 2210.0f, 3480.0f}[i], 18);
    float phase = 0;
    // Stops at 1.3 s because the envelope below has already closed at 1.25 s; the rest of the
    // buffer is left for the knocks and the echo.
    for (size_t i = 0; i < Frames(1.3f); i++) {
        const float t = Seconds(i);
        phase += (150 + 260 * t + 40 * std::sin(31 * t)) * (1 + 0.25f * dice.Swing()) / static_cast<float>(Rate);
        float slip = 0.4f * dice.Swing();
        // Steel sticks and slips: each full cycle kicks the plates once, and the kicks quicken as
        // the tear goes on. Taking off 1 rather than resetting to 0 keeps the remainder, so the
        // rate stays true.
        if (phase >= 1) {
            phase -= 1;
            slip += dice.Range(4, 10);
        }
        for (Filter& tone : plate) track[i] += tone.Band(slip) * Smooth(0, 0.03f, t) * (1 - Smooth(0.5f, 1.25f, t));
    }
    // Resonant filters make the loudness hard to foresee, so the tearing is levelled before the
    // thump and knocks are laid over it.
    Normalize(track, 0.9f);
    Add(track, Thump({.seconds = 1, .from = 180, .to = 48, .fall = 0.6f}), 0, 1.3f);
    for (int i = 0; i < 12; i++) {
        // Squaring crowds the knocks towards the start: a draw of 0.5 lands at 0.275 s, not at
        // 0.55 s.
        const float early = dice.Value();
        Knock(track, dice, {1.1f * early * early, dice.Range(0.3f, 1), 0.35f, Matter::Metal});
    }
    Finish(track, {.drive = 2, .echo = 0.2f, .push = 4, .fade = 0.4f});
    return track;
}

// The blow with which a boss is cut into the picture.
Samples BossHit(Dice& dice) {
    Samples track = Silence(2.8f);
    Add(track, Thump({.seconds = 2.4f, .from = 120, .to = 32, .glide = 0.09f, .fall = 2, .rise = 0.003f}), 0, 1.8f);
    Add(track, Mass(dice, {2, Glide(4500, 120, 0.2f), -2, 4, Fall(1.5f, 1.4f, 0.003f), 40}));
    for (float pitch : {73.4f, 110.0f, 146.8f, 174.6f, 220.0f, 349.2f, 587.3f}) {
        Strike(track, 0, {pitch, 2.6f, 0.35f, 0, 0.01f});
        // The partner 0.6% higher beats slowly against the first, about 0.66 times a second at
        // 110, and keeps the chord from standing still.
        Strike(track, 0, {pitch * 1.006f, 2.4f, 0.3f, 1, 0.02f});
    }
    for (int i = 0; i < 8; i++) Knock(track, dice, {dice.Range(0, 0.03f), dice.Range(0.5f, 1), 0.4f, Matter::Metal});
    Finish(track, {.drive = 2.4f, .place = Place::City, .echo = 0.3f, .push = 5, .fade = 0.8f});
    return track;
}

// ---- Pods: steel and steam ----

void Steam(Samples& track, Dice& dice, float at, float seconds, float level) {
    Add(track, Noise(dice, {seconds, Pass::High, Glide(5000, 2600, 0.3f * seconds), 0.7f, Fall(level, seconds, 0.02f)}),
        at);
}

// Three knocks within 12 ms fuse into one rough impact over a low thump. Size changes only the
// knocks, while level scales both.
void Clank(Samples& track, Dice& dice, float at, float size, float level) {
    for (int i = 0; i < 3; i++)
        Knock(track, dice, {at + dice.Range(0, 0.012f), size * dice.Range(0.8f, 1), level, Matter::Metal});
    Add(track, Thump({.seconds = 0.3f, .from = 190, .to = 70, .glide = 0.02f, .fall = 0.2f}), at, 1.4f * level);
}

Samples PodDrop(Dice& dice) {
    Samples track = Silence(1.2f);
    Add(track, Noise(dice, {0.8f, Pass::Band, [](float t) { return 2400 - 1900 * t; }, 2, Swell(0, 0.6f, 0.7f, 0.8f)}));
    float phase = 0;
    for (size_t i = 0; i < Frames(0.8f); i++) {
        const float t = Seconds(i);
        // Falls from 1250 to 690 over 0.8 s beside the sinking noise, and both close between 0.7
        // and 0.8 s.
        phase += (1250 - 700 * t) / static_cast<float>(Rate);
        track[i] += 0.25f * std::sin(TAU * phase) * Smooth(0, 0.5f, t) * (1 - Smooth(0.7f, 0.8f, t));
    }
    Finish(track, {.echo = 0.15f, .push = 3, .fade = 0.3f});
    return track;
}

// A heavy clank, a lighter one as the clamp settles, then steam that begins after both have
// struck.
Samples PodClamp(Dice& dice) {
    Samples track = Silence(1.5f);
    Clank(track, dice, 0, 1, 1);
    Clank(track, dice, 0.16f, 0.7f, 0.6f);
    Steam(track, dice, 0.2f, 0.9f, 0.5f);
    Finish(track, {.drive = 1.8f, .echo = 0.15f, .push = 4, .fade = 0.3f});
    return track;
}

// NUMBER must lie in 1 to 6, as it indexes the six steps below unchecked. A template makes each
// one a plain function that fits the table.
template <int NUMBER>
Samples PodLoad(Dice& dice) {
    Samples track = Silence(0.45f);
    Clank(track, dice, 0, 0.5f, 0.5f);
    // The steps are semitones above 293.7, so the pods climb a scale: number 3 adds 4 and gives
    // about 370, number 6 a full octave.
    const float pitch = 293.7f * std::pow(2.0f, std::array{0.0f, 2.0f, 4.0f, 7.0f, 9.0f, 12.0f}[NUMBER - 1] / 12);
    Strike(track, 0.02f, {pitch, 0.3f, 0.5f, 0, 0.001f});
    Strike(track, 0.02f, {pitch * 2.76f, 0.14f, 0.25f});
    Finish(track, {.place = Place::Alley, .echo = 0.06f, .push = 2});
    return track;
}

// The charge rises two octaves, from 220 to 880, and the clank falls on 0.6 s, just as it closes.
// Change both times together.
Samples PodArm(Dice& dice) {
    Samples track = Charge(dice, 0.6f, 220, 2, 1.5f);
    track.resize(Frames(1));
    Clank(track, dice, 0.6f, 0.3f, 0.4f);
    Finish(track, {.place = Place::Alley, .echo = 0.1f, .push = 3, .fade = 0.2f});
    return track;
}

Samples PodLift(Dice& dice) {
    Samples track = Silence(1.6f);
    Clank(track, dice, 0, 0.8f, 0.5f);
    Steam(track, dice, 0.03f, 0.8f, 0.5f);
    Add(track, Noise(dice, {1.5f, Pass::Band, Glide(300, 1500, 0.6f), 0.8f, Swell(0, 0.2f, 0.5f, 1.45f)}));
    Finish(track, {.drive = 1.3f, .echo = 0.15f, .push = 3, .fade = 0.4f});
    return track;
}

}  // namespace

// The table is static, so the returned span stays valid after the call. RAIL_SHOT and LASER_SHOT
// also place the shots inside their recipes, which keeps the listed times in step with the sound.
std::span<const Recipe> Machines() {
    static constexpr Recipe MACHINES[] = {
        {"shot", 8, Shot},
        {"cannon", 5, Cannon},
        {"rocket", 5, Rocket},
        {"hit", 6, Hit},
        {"jet", 4, Jet},
        {"siren", 3, Siren},
        {"gong", 1, Gong},
        {"railgun", 2, RailGun, RAIL_SHOT},
        {"laser", 2, Laser, LASER_SHOT},
        {"whistle", 2, Whistle},
        {"stagger", 3, Stagger},
        {"bosshit", 1, BossHit},
        {"poddrop", 1, PodDrop},
        {"podclamp", 1, PodClamp},
        {"podload1", 1, PodLoad<1>},
        {"podload2", 1, PodLoad<2>},
        {"podload3", 1, PodLoad<3>},
        {"podload4", 1, PodLoad<4>},
        {"podload5", 1, PodLoad<5>},
        {"podload6", 1, PodLoad<6>},
        {"podarm", 1, PodArm},
        {"podlift", 1, PodLift},
    };
    return MACHINES;
}

}  // namespace vantorel::foley
