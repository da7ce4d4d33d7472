#include "Engine/Sound.h"

#include <SDL.h>
#include <alsa/asoundlib.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <utility>
#include <vector>

#include "Engine/Log.h"

namespace vantorel {

static constexpr int CHANNELS = 2;
static constexpr int SOURCES = 128;
static constexpr int FADE = 1200;  // frames in which a sound goes that is broken off: 25 ms

// What the main thread tells the mix.
struct SoundCommand {
    enum Kind { Play, Seek, Stop, Pause, SetFilter, SetListener } kind;
    int slot = 0;
    uint32_t order = 0;
    float from = 0, delay = 0;
    const SoundClip* clip = nullptr;
    SoundStream* stream = nullptr;
    bool paused = false;
    const Sound::Filter* filter = nullptr;
    const Sound::Listener* listener = nullptr;
};

// The mix. Its voices belong to the thread that mixes; commands reach them through a queue. Without a device there is
// no such thread, and the main thread does both.
class SoundMixer {
public:
    using Frame = std::array<float, CHANNELS>;

    struct Voice {
        // Set by the main thread at any time.
        std::atomic<float> volume = 1, pitch = 1;
        std::atomic<bool> loop = false, playsWhilePaused = false;
        // Told to the main thread: the order that was carried out last, and where the clip is since (below 0: ended).
        std::atomic<uint64_t> report = 0;
        bool taken = false;  // main thread only

        // The mix's own.
        const SoundClip* clip = nullptr;
        SoundStream* stream = nullptr;
        bool playing = false;
        uint32_t order = 0;
        double position = 0;   // in frames; for a stream, between two of them
        double wait = 0;       // frames of the mix until it starts
        double step = 0;       // from one frame of the mix to the next; 0 until it has been heard
        float loudness = 0;    // moves to the volume within a block
        bool resumes = false;  // the next sample is no start, but from the middle of a sound
        Frame last = {};       // what it sounded last
        Frame residue = {};    // fades out what would else be a click
    };
    std::array<Voice, SOURCES> voices;
    int rate = 48000;
    SDL_AudioDeviceID device = 0;
    uint32_t orders = 0;  // so far, of all sources
    std::shared_ptr<const Sound::Filter> ownFilter;
    std::shared_ptr<const Sound::Listener> ownListener;

    // `dropped` is kept alive until the command has been carried out.
    void Send(const SoundCommand& command, std::shared_ptr<const void> dropped = nullptr) {
        sent++;
        if (dropped) held.emplace_back(sent, std::move(dropped));
        if (device == 0) {
            Carry(command);
        } else {
            backlog.push_back(command);
            backlog.erase(backlog.begin(), backlog.begin() + static_cast<ptrdiff_t>(commands.Put(backlog)));
        }
        const uint64_t carried = done.load(std::memory_order_acquire);
        const auto next =
            std::find_if(held.begin(), held.end(), [&](const auto& each) { return each.first > carried; });
        held.erase(held.begin(), next);
    }
    // After the device has been closed: what it left undone.
    void CarryRest() {
        TakeCommands();
        for (const SoundCommand& command : backlog) Carry(command);
        backlog.clear();
    }

    void Mix(std::span<float> out);

private:
    void TakeCommands() {
        for (size_t count = commands.Count(); count > 0; count--) {
            Carry(commands[0]);
            commands.Drop(1);
        }
    }
    void Carry(const SoundCommand& command);
    static void Cut(Voice& voice);
    void BreakOff(Voice& voice);
    bool Sounding(const Voice& voice) const { return voice.playing && (!paused || voice.playsWhilePaused); }
    static std::optional<Frame> NextOfClip(Voice& voice, double step);
    static std::optional<Frame> NextOfStream(Voice& voice, double step);
    void MixVoice(Voice& voice, std::span<float> out);
    static void Report(Voice& voice);

    Queue<SoundCommand> commands{4096};
    // Vectors, since they keep their memory: sounds begin all the time.
    std::vector<SoundCommand> backlog;  // for a queue that is full, since the device sleeps
    std::vector<std::pair<uint64_t, std::shared_ptr<const void>>> held;
    uint64_t sent = 0;
    std::atomic<uint64_t> done = 0;

    bool paused = false;
    const Sound::Filter* filter = nullptr;
    const Sound::Listener* listener = nullptr;

    // The ends of what was broken off, from the next frame on. The clips themselves may be gone by then.
    std::array<Frame, FADE> ends = {};
    size_t nextEnd = 0;
};

// Never destroyed: sources may outlive everything else, and so may the device's thread.
static SoundMixer& Mixer() {
    static SoundMixer& mixer = *new SoundMixer;
    return mixer;
}

// The voice falls silent between two samples; the step down becomes a short slope.
void SoundMixer::Cut(Voice& voice) {
    for (int c = 0; c < CHANNELS; c++) voice.residue[c] += std::exchange(voice.last[c], 0.0f);
}

// A clip gives way to another, or is stopped: what would have come next fades out.
void SoundMixer::BreakOff(Voice& voice) {
    const double step = std::exchange(voice.step, 0);
    if (!voice.clip || step <= 0 || voice.wait >= 1 || !Sounding(voice)) return Cut(voice);
    double length = FADE;
    if (!voice.loop) length = std::min(length, (static_cast<double>(voice.clip->Frames()) - voice.position) / step);
    for (int i = 0; i < length; i++) {
        const std::optional<Frame> next = NextOfClip(voice, step);
        const float gain = voice.loudness * static_cast<float>(1 - i / length);
        for (int c = 0; next && c < CHANNELS; c++) ends[(nextEnd + i) % FADE][c] += gain * (*next)[c];
    }
    voice.last = {};
}

void SoundMixer::Report(Voice& voice) {
    float time = -1;
    if (voice.playing) time = voice.clip ? static_cast<float>(voice.position / voice.clip->rate) : 0;
    voice.report.store(uint64_t(voice.order) << 32 | std::bit_cast<uint32_t>(time), std::memory_order_release);
}

void SoundMixer::Carry(const SoundCommand& command) {
    Voice& voice = voices[command.slot];
    switch (command.kind) {
        case SoundCommand::Play:
            BreakOff(voice);
            voice.clip = command.clip;
            voice.stream = command.stream;
            voice.playing = command.clip || command.stream;
            voice.wait = command.delay * rate;
            voice.loudness = voice.volume;
            voice.position = 0;
            [[fallthrough]];
        case SoundCommand::Seek:
            if (voice.clip) voice.position = double(command.from) * voice.clip->rate;
            voice.resumes = command.kind == SoundCommand::Seek || command.from > 0 || voice.loop;
            voice.order = command.order;
            Report(voice);
            break;
        case SoundCommand::Stop:
            BreakOff(voice);
            voice.playing = false;
            voice.clip = nullptr;
            voice.stream = nullptr;
            break;
        case SoundCommand::Pause:
            paused = command.paused;
            for (Voice& each : voices) {
                if (each.playsWhilePaused) continue;
                if (paused) Cut(each);
                each.resumes = true;
            }
            break;
        case SoundCommand::SetFilter:
            filter = command.filter;
            break;
        case SoundCommand::SetListener:
            listener = command.listener;
            break;
    }
    done.fetch_add(1, std::memory_order_release);
}

// A smooth curve through four samples, between the second and the third.
static float Between(float a, float b, float c, float d, float t) {
    float slope = (c - a) / 2, nextSlope = (d - b) / 2, rise = b - c;
    return b + t * (slope + t * (-3 * rise - 2 * slope - nextSlope + t * (2 * rise + slope + nextSlope)));
}

// What a clip sounds at a place between its frames, in both channels.
static SoundMixer::Frame SoundAt(const SoundClip& clip, double position, bool loop) {
    auto frames = static_cast<int64_t>(clip.Frames()), at = static_cast<int64_t>(position);
    float part = static_cast<float>(position - static_cast<double>(at));
    std::array<int64_t, 4> around = {at - 1, at, at + 1, at + 2};
    bool inside = at >= 1 && at + 2 < frames;
    if (!inside && loop) {
        for (int64_t& i : around) i = (i + frames) % frames;
    }
    auto channel = [&](int c) {
        std::array<float, 4> near = {};
        for (int n = 0; n < 4; n++) {
            if (inside || (around[n] >= 0 && around[n] < frames)) near[n] = clip.samples[around[n] * clip.channels + c];
        }
        return part == 0 ? near[1] : Between(near[0], near[1], near[2], near[3], part);
    };
    float left = channel(0);
    return {left, clip.channels == 2 ? channel(1) : left};
}

// The next sound of a clip; nothing at its end.
std::optional<SoundMixer::Frame> SoundMixer::NextOfClip(Voice& voice, double step) {
    double frames = static_cast<double>(voice.clip->Frames());
    if (voice.position >= frames) {
        voice.playing = voice.loop && frames > 0;
        if (!voice.playing) return std::nullopt;
        voice.position = std::fmod(voice.position, frames);
    }
    Frame frame = SoundAt(*voice.clip, voice.position, voice.loop);
    voice.position += step;
    return frame;
}

// The next sound of a stream; nothing when it has run dry. The place lies between the second and the third waiting
// frame.
std::optional<SoundMixer::Frame> SoundMixer::NextOfStream(Voice& voice, double step) {
    SoundStream& stream = *voice.stream;
    const Queue<float>& queue = stream.queue;
    int n = stream.channels;
    if (queue.Count() < size_t(4 * n)) return std::nullopt;
    auto channel = [&](int c) {
        return Between(queue[c], queue[c + n], queue[c + 2 * n], queue[c + 3 * n], static_cast<float>(voice.position));
    };
    Frame frame = {channel(0), channel(n - 1)};
    voice.position += step;
    size_t over = std::min(static_cast<size_t>(voice.position), queue.Count() / n);
    voice.position -= std::floor(voice.position);
    stream.queue.Drop(over * n);
    stream.played.fetch_add(static_cast<int64_t>(over), std::memory_order_relaxed);
    return frame;
}

void SoundMixer::MixVoice(Voice& voice, std::span<float> out) {
    const float fade = std::exp(-1.0f / (0.002f * static_cast<float>(rate)));
    const float target = voice.volume, slope = (target - voice.loudness) / static_cast<float>(out.size() / CHANNELS);
    const int ownRate = voice.clip ? voice.clip->rate : voice.stream ? voice.stream->rate : 0;
    const double step = double(voice.pitch) * ownRate / rate;
    voice.step = step;

    for (size_t i = 0; i < out.size(); i += CHANNELS) {
        voice.loudness += slope;
        std::optional<Frame> next;
        if (Sounding(voice)) {
            if (voice.wait >= 1)
                voice.wait--;
            else
                next = voice.clip ? NextOfClip(voice, step) : NextOfStream(voice, step);
        }
        if (next) {
            for (float& sample : *next) sample *= voice.loudness;
            if (std::exchange(voice.resumes, false)) {
                for (int c = 0; c < CHANNELS; c++) voice.residue[c] += voice.last[c] - (*next)[c];
            }
            voice.last = *next;
        } else {
            Cut(voice);
            voice.resumes = voice.resumes || voice.stream;
        }
        for (int c = 0; c < CHANNELS; c++) {
            out[i + c] += (next ? (*next)[c] : 0) + voice.residue[c];
            voice.residue[c] *= fade;
        }
    }
    voice.loudness = target;
    Report(voice);
}

void SoundMixer::Mix(std::span<float> out) {
    if (device != 0) TakeCommands();
    std::fill(out.begin(), out.end(), 0.0f);
    for (Voice& voice : voices) {
        bool fading = std::abs(voice.residue[0]) + std::abs(voice.residue[1]) > 1e-5f;
        if (!fading) voice.residue = {};
        if (Sounding(voice) || fading) MixVoice(voice, out);
    }
    for (size_t i = 0; i < out.size(); i += CHANNELS) {
        const Frame end = std::exchange(ends[nextEnd], {});
        for (int c = 0; c < CHANNELS; c++) out[i + c] += end[c];
        nextEnd = (nextEnd + 1) % FADE;
    }
    // One broken number would stay in a filter's memory for ever.
    for (float& sample : out) {
        if (!std::isfinite(sample)) sample = 0;
    }
    if (filter) (*filter)(out, CHANNELS);
    if (listener) (*listener)(out, CHANNELS);
}

SoundStream::SoundStream(int rate, int channels, float seconds)
    : rate(rate), channels(channels), queue(static_cast<size_t>(seconds * static_cast<float>(rate)) * channels) {}

SoundSource::SoundSource() : slot(-1) {
    auto& voices = Mixer().voices;
    for (int i = 0; i < SOURCES && slot < 0; i++) {
        if (!voices[i].taken) slot = i;
    }
    if (slot < 0) {
        Log::Error("[sound] more sources than the mix has voices");
        return;
    }
    voices[slot].taken = true;
    SetVolume(1);
    SetPitch(1);
    SetLoop(false);
    SetPlaysWhilePaused(false);
}

SoundSource::~SoundSource() {
    Hold(nullptr, nullptr);
    if (slot >= 0) Mixer().voices[slot].taken = false;
}

// The mix may still play the old clip or stream, so they live on until it has heard of the stop.
void SoundSource::Hold(SoundClipRef newClip, std::shared_ptr<SoundStream> newStream) {
    if (newClip == clip && newStream == stream) return;
    started = false;
    std::shared_ptr<const void> old = std::move(clip);  // it has one or the other
    if (stream) old = std::move(stream);
    if (slot >= 0) Mixer().Send({.kind = SoundCommand::Stop, .slot = slot}, std::move(old));
    clip = std::move(newClip);
    stream = std::move(newStream);
}

void SoundSource::SetClip(SoundClipRef newClip) { Hold(std::move(newClip), nullptr); }
void SoundSource::SetStream(std::shared_ptr<SoundStream> newStream) { Hold(nullptr, std::move(newStream)); }

void SoundSource::SetVolume(float volume) {
    if (slot >= 0) Mixer().voices[slot].volume = std::isfinite(volume) ? std::max(volume, 0.0f) : 0;
}
void SoundSource::SetPitch(float pitch) {
    if (slot >= 0) Mixer().voices[slot].pitch = std::isfinite(pitch) ? std::clamp(pitch, 0.0f, 16.0f) : 1;
}
void SoundSource::SetLoop(bool loop) {
    if (slot >= 0) Mixer().voices[slot].loop = loop;
}
void SoundSource::SetPlaysWhilePaused(bool plays) {
    if (slot >= 0) Mixer().voices[slot].playsWhilePaused = plays;
}
float SoundSource::Volume() const { return slot >= 0 ? Mixer().voices[slot].volume.load() : 0; }
float SoundSource::Pitch() const { return slot >= 0 ? Mixer().voices[slot].pitch.load() : 1; }

void SoundSource::Play(float from, float delay) {
    if (slot < 0 || (!clip && !stream)) return;
    started = true;
    orderedTime = std::max(from, 0.0f);
    Mixer().Send({.kind = SoundCommand::Play,
                  .slot = slot,
                  .order = order = ++Mixer().orders,
                  .from = orderedTime,
                  .delay = std::max(delay, 0.0f),
                  .clip = clip.get(),
                  .stream = stream.get()});
}

void SoundSource::Stop() {
    if (slot >= 0 && started) Mixer().Send({.kind = SoundCommand::Stop, .slot = slot});
    started = false;
}

void SoundSource::Seek(float seconds) {
    if (!Playing()) return;
    orderedTime = std::max(seconds, 0.0f);
    Mixer().Send({.kind = SoundCommand::Seek, .slot = slot, .order = order = ++Mixer().orders, .from = orderedTime});
}

float SoundSource::Time() const {
    if (!started) return 0;
    uint64_t report = Mixer().voices[slot].report.load(std::memory_order_acquire);
    if (report >> 32 != order) return orderedTime;
    return std::max(std::bit_cast<float>(static_cast<uint32_t>(report)), 0.0f);
}

bool SoundSource::Playing() const {
    if (!started) return false;
    uint64_t report = Mixer().voices[slot].report.load(std::memory_order_acquire);
    return report >> 32 != order || std::bit_cast<float>(static_cast<uint32_t>(report)) >= 0;
}

static void OnBlock(void*, Uint8* bytes, int size) {
    Mixer().Mix({reinterpret_cast<float*>(bytes), size / sizeof(float)});
}

// Without a sound card ALSA has eight lines for the terminal. SDL's error says as much.
static void Ignore(const char*, int, const char*, int, const char*, ...) {}

void Sound::Start() {
    SoundMixer& mixer = Mixer();
    if (mixer.device != 0) return;
    snd_lib_error_set_handler(Ignore);
    SDL_AudioSpec wanted = {}, got = {};
    wanted.freq = 48000;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = CHANNELS;
    wanted.samples = 1024;
    wanted.callback = OnBlock;
    auto open = [&](const char* driver) -> SDL_AudioDeviceID {
        if (SDL_AudioInit(driver) != 0) return 0;
        return SDL_OpenAudioDevice(nullptr, 0, &wanted, &got, SDL_AUDIO_ALLOW_FREQUENCY_CHANGE);
    };
    SDL_AudioDeviceID device = open(nullptr);
    if (device == 0) {
        Log::Error(std::string("[sound] silent, no sound device: ") + SDL_GetError());
        device = open("dummy");  // takes the mix at the right pace and throws it away
    }
    if (device == 0) return;
    mixer.rate = got.freq;
    mixer.device = device;  // not running yet
    SDL_PauseAudioDevice(device, 0);
}

void Sound::Stop() {
    SoundMixer& mixer = Mixer();
    if (mixer.device == 0) return;
    SDL_CloseAudioDevice(mixer.device);
    mixer.device = 0;
    mixer.CarryRest();
    SDL_AudioQuit();
}

bool Sound::Started() { return Mixer().device != 0; }
int Sound::Rate() { return Mixer().rate; }

static bool allPaused = false;

void Sound::SetPaused(bool paused) {
    if (paused == allPaused) return;
    allPaused = paused;
    Mixer().Send({.kind = SoundCommand::Pause, .paused = paused});
}
bool Sound::Paused() { return allPaused; }

void Sound::SetFilter(Filter filter) {
    auto& current = Mixer().ownFilter;
    auto old = std::exchange(current, filter ? std::make_shared<const Filter>(std::move(filter)) : nullptr);
    Mixer().Send({.kind = SoundCommand::SetFilter, .filter = current.get()}, std::move(old));
}
void Sound::SetListener(Listener listener) {
    auto& current = Mixer().ownListener;
    auto old = std::exchange(current, listener ? std::make_shared<const Listener>(std::move(listener)) : nullptr);
    Mixer().Send({.kind = SoundCommand::SetListener, .listener = current.get()}, std::move(old));
}

void Sound::Mix(std::span<float> samples) {
    if (Mixer().device == 0) Mixer().Mix(samples);
}

SoundRecord::SoundRecord(int channels, size_t frames)
    : channels(channels), capacity(frames), samples(frames * channels) {}

void SoundRecord::Write(std::span<const float> from, int64_t now) {
    uint64_t start = frames.load(std::memory_order_relaxed), end = start + from.size() / channels;
    begun.store(end, std::memory_order_relaxed);
    std::atomic_thread_fence(std::memory_order_release);
    for (size_t i = 0; i < from.size(); i++) {
        samples[(start * channels + i) % samples.size()].store(from[i], std::memory_order_relaxed);
    }
    version.fetch_add(1, std::memory_order_acq_rel);
    frames.store(end, std::memory_order_relaxed);
    time.store(now, std::memory_order_relaxed);
    version.fetch_add(1, std::memory_order_release);
}

SoundRecord::End SoundRecord::Last() const {
    for (;;) {
        uint64_t before = version.load(std::memory_order_acquire);
        End end = {frames.load(std::memory_order_relaxed), time.load(std::memory_order_relaxed)};
        std::atomic_thread_fence(std::memory_order_acquire);
        if (before % 2 == 0 && version.load(std::memory_order_relaxed) == before) return end;
    }
}

std::optional<std::vector<float>> SoundRecord::Read(uint64_t first, uint64_t last) const {
    if (first > last || last > Last().frames || last - first > capacity) return std::nullopt;
    std::vector<float> copy((last - first) * channels);
    for (size_t i = 0; i < copy.size(); i++) {
        copy[i] = samples[(first * channels + i) % samples.size()].load(std::memory_order_relaxed);
    }
    // The writer may have come round meanwhile.
    std::atomic_thread_fence(std::memory_order_acquire);
    if (begun.load(std::memory_order_relaxed) > first + capacity) return std::nullopt;
    return copy;
}

}  // namespace vantorel
