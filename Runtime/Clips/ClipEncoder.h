// Makes film of the pictures it is given (H.264), on a thread of its own, and keeps the last seconds of it. The best
// ones are kept until better ones come or they are forgotten. A failure costs the film, never the game.
#pragma once

#include <array>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <span>
#include <thread>
#include <vector>

struct AVCodecContext;
struct AVCodecParameters;
struct AVPacket;

namespace vantorel {

// A stretch of finished film that begins with a whole picture. Its parts are shared and never change.
struct Footage {
    using Packet = std::shared_ptr<const AVPacket>;  // one picture; its time in microseconds
    std::vector<Packet> packets;
    std::shared_ptr<const AVCodecParameters> format;

    double Length() const;  // seconds
};

class ClipEncoder {
public:
    static bool Available();  // this machine can make such films

    ClipEncoder() = default;
    ~ClipEncoder() { Stop(); }
    ClipEncoder(const ClipEncoder&) = delete;
    ClipEncoder& operator=(const ClipEncoder&) = delete;

    // Begins anew, with nothing kept. False, with a line in the log, when there is no encoder to be had.
    bool Start(int w, int h, int fps, int bitrate, float keepSeconds);
    void Stop();
    bool Ok();  // runs, and hasn't failed

    // A picture in YUV 4:2:0: all of Y, then U, then V, the top row first. It is copied; nobody waits. False when the
    // encoder is too far behind, and the picture is left out.
    bool Push(std::span<const uint8_t> picture, int64_t us);
    void Mark(int64_t us);  // what is shown from then on doesn't continue what came before
    void CatchUp();         // waits until all pictures are film, for scripts that run faster than the encoder

    bool KeepBest(int64_t from, int64_t to);  // false when there is no film of that time
    void ClearBest();
    Footage Best();
    Footage Last(float seconds);  // since the last mark at most

private:
    static constexpr int SLOTS = 4;
    struct Slot {
        std::vector<uint8_t> picture;
        int64_t us = 0;
        bool whole = false;
    };

    void Run();
    bool Encode(const Slot& slot);
    Footage Cut(int64_t from, int64_t to) const;  // under `gate`

    std::shared_ptr<AVCodecContext> context;  // the thread's own while it runs
    std::shared_ptr<const AVCodecParameters> format;
    int64_t keepUs = 0;
    int64_t markedAt = 0;   // main thread only, as the next
    bool markWaits = true;  // for its first picture, which has to be a whole one

    std::mutex gate;  // over all that follows
    std::condition_variable changed;
    std::array<Slot, SLOTS> slots;
    std::vector<Slot*> empty, waiting;
    bool working = false, stop = false, failed = false;
    std::deque<Footage::Packet> film;
    Footage best;

    std::thread thread;
};

}  // namespace vantorel
