// Sound: clips, sources that play them, and the mix that the player hears.
//
//     SoundSource source;
//     source.SetClip(Resources::Sound("Sfx/boom_1"));
//     source.SetVolume(0.5f);
//     source.Play();
//
// The mix is made on a thread of its own, which never waits for the game, and the game never waits for it. All of this
// is for the main thread, except where it says otherwise.
//
// Until Sound::Start nobody listens: sources stand still, and Sound::Mix moves them on by hand. That is how tests hear.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "Engine/Bytes.h"
#include "Engine/Queue.h"

namespace vantorel {

// A finished piece of sound; shared, never changed.
struct SoundClip {
    std::string name;
    int rate = 48000;  // frames a second; a frame has one sample for each channel
    int channels = 1;  // 1 or 2
    std::vector<float> samples;

    size_t Frames() const { return samples.size() / channels; }
    float Length() const { return static_cast<float>(Frames()) / static_cast<float>(rate); }  // seconds

    // Reads WAV, Ogg and FLAC. Nothing when the bytes are something else or can't be decoded.
    static std::shared_ptr<const SoundClip> Decode(ByteView file, std::string name);
};
using SoundClipRef = std::shared_ptr<const SoundClip>;

// Sound that is made while it plays, such as a film's. One thread writes, the mix reads; silence where nothing is
// there.
class SoundStream {
public:
    SoundStream(int rate, int channels, float seconds);

    // Answers how many samples it took: fewer when it is full.
    size_t Write(std::span<const float> samples) { return queue.Put(samples); }
    // Seconds heard so far. Any thread.
    double Played() const { return static_cast<double>(played.load(std::memory_order_relaxed)) / rate; }

    const int rate, channels;

private:
    friend class SoundMixer;
    Queue<float> queue;
    std::atomic<int64_t> played = 0;
};

// Plays one clip or stream at a time, in the middle between the ears.
class SoundSource {
public:
    SoundSource();
    ~SoundSource();
    SoundSource(const SoundSource&) = delete;
    SoundSource& operator=(const SoundSource&) = delete;

    // Another clip or stream stops the source.
    void SetClip(SoundClipRef clip);
    void SetStream(std::shared_ptr<SoundStream> stream);
    const SoundClipRef& Clip() const { return clip; }

    void SetVolume(float volume);  // 1: as recorded
    void SetPitch(float pitch);    // 1: as recorded, 2: twice as fast and an octave higher
    void SetLoop(bool loop);
    void SetPlaysWhilePaused(bool plays);
    float Volume() const;
    float Pitch() const;

    // Seconds: where in the clip to begin, and how long to wait before. It counts as playing while it waits.
    void Play(float from = 0, float delay = 0);
    void Stop();
    void Seek(float seconds);
    bool Playing() const;
    float Time() const;  // where it is in the clip; 0 when it doesn't play

private:
    void Hold(SoundClipRef newClip, std::shared_ptr<SoundStream> newStream);

    int slot;  // in the mixer; -1 when all are taken, which leaves the source silent
    SoundClipRef clip;
    std::shared_ptr<SoundStream> stream;
    bool started = false;
    uint32_t order = 0;  // the last Play or Seek; the mix's reports about older ones no longer matter
    float orderedTime = 0;
};

struct Sound {
    // Opens the sound device. Without one everything plays all the same, unheard.
    static void Start();
    static void Stop();
    static bool Started();
    static int Rate();  // frames a second of the mix

    // Halts all sources but those that play while paused.
    static void SetPaused(bool paused);
    static bool Paused();

    // Called on the mix's own thread for every block of interleaved samples, also while all is silent: the filter may
    // change them, then the listener hears what the player hears. They must be quick, must not wait for anything, and
    // must hold what they use (by shared pointers): they live until the mix has let go of them. Empty takes them away.
    using Filter = std::function<void(std::span<float> samples, int channels)>;
    using Listener = std::function<void(std::span<const float> samples, int channels)>;
    static void SetFilter(Filter filter);
    static void SetListener(Listener listener);

    // Without a device: the next samples of the mix, in stereo.
    static void Mix(std::span<float> samples);
};

// The last seconds of a sound, for a listener that records. One thread writes and is never held up; others may read.
class SoundRecord {
public:
    SoundRecord(int channels, size_t frames);

    // `time` is the writer's clock at the end of the block, in any unit.
    void Write(std::span<const float> samples, int64_t time);

    struct End {
        uint64_t frames = 0;  // written since the beginning
        int64_t time = 0;     // of the last of them
    };
    End Last() const;
    // The frames from number `first` up to `last`; nothing when some of them are no longer there, or not yet.
    std::optional<std::vector<float>> Read(uint64_t first, uint64_t last) const;

    const int channels;

private:
    const size_t capacity;
    std::vector<std::atomic<float>> samples;
    std::atomic<uint64_t> begun = 0;    // frames that are, or are being, written
    std::atomic<uint64_t> version = 0;  // odd while `frames` and `time` change
    std::atomic<uint64_t> frames = 0;
    std::atomic<int64_t> time = 0;
};

}  // namespace vantorel
