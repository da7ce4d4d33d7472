// A film that plays over and over, into a texture and to be heard. It is decoded on a thread of its own.
//
//     film.Play(file);              // silent until SetMuted(false)
//     if (film.Update()) …          // every frame: another picture is in film.Picture()
#pragma once

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <filesystem>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "Engine/Sound.h"
#include "Engine/Texture.h"

namespace vantorel {

class Film {
public:
    Film();
    ~Film() { Stop(); }
    Film(const Film&) = delete;
    Film& operator=(const Film&) = delete;

    void Play(std::filesystem::path file);
    void Rewind();  // it begins again
    void Stop();
    void SetMuted(bool muted) { sound.SetVolume(muted ? 0.0f : 1.0f); }

    bool Playing() const { return thread.joinable(); }

    // Shows what is due by Clock::Real. The sound goes on while all others are paused, and begins anew with each round.
    bool Update();

    const TextureRef& Picture() const { return texture; }  // none before the first one
    const std::filesystem::path& File() const { return file; }
    int Shown() const { return shown; }  // pictures since it began
    std::string Failure();               // why it doesn't play; empty when it does

private:
    struct Frame {
        std::vector<uint8_t> pixels;  // as textures want them
        int width = 0, height = 0;
        double at = 0;                       // seconds since the first round began
        std::shared_ptr<SoundStream> sound;  // begins with this picture
    };
    struct Reader;

    void Run();
    double PlayRound(Reader& reader, double begins);

    std::filesystem::path file;
    TextureRef texture;
    SoundSource sound;
    double started = -1;  // on Clock::Real; below 0: with the next picture
    int shown = 0;

    std::mutex gate;  // over all that follows
    std::condition_variable changed;
    std::deque<Frame> ready;
    std::vector<std::vector<uint8_t>> spare;
    bool stop = false, rewound = false;
    std::string failure;

    std::thread thread;
};

}  // namespace vantorel
