/*
 * Decodes a film on its own thread and shows it on the game's, over and over. Run repeats
 * PlayRound, which puts converted pictures with their times into `ready` and waits while enough
 * are there. Update takes those that are due, paints the last into the texture and returns the
 * pixel buffers through `spare`. The mutex `gate` guards both queues and the flags and failure
 * text the threads share, while `changed` wakes the decoder when there is room, a rewind or a
 * stop.
 */
#include "Engine/Film.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <array>
#include <utility>

#include "Engine/Clock.h"

namespace vantorel {

static constexpr size_t AHEAD = 3;                 // pictures that wait to be shown
static constexpr double HELD_UP = 0.25;            // seconds: a film that is later than that goes on from where it is
static constexpr float SOUND_AHEAD = 2;            // seconds of sound that may lie before their pictures in the file
// Added after the last picture of a round, so that it stays for a moment before the next round's
// first.
static constexpr double USUAL_PICTURE = 1 / 30.0;  // seconds

// The file, read by the film's own thread.
struct Film::Reader {
    AVFormatContext* format = nullptr;
    struct Track {
        int index = -1;
        AVCodecContext* codec = nullptr;
    } pictures, sounds;
    SwsContext* scaler = nullptr;
    SwrContext* converter = nullptr;
    // What they were made for: width, height, format; rate, format, channels. A film may change them on its way.
    std::array<int, 3> scaledFrom{}, convertedFrom{};
    AVPacket* packet = av_packet_alloc();
    AVFrame *picture = av_frame_alloc(), *heard = av_frame_alloc();
    std::shared_ptr<SoundStream> stream;  // of this round; none for a silent film
    std::vector<float> samples;

    // FFmpeg's free functions accept null, so this also serves a reader whose Open gave up half
    // way.
    ~Reader() {
        av_frame_free(&heard);
        av_frame_free(&picture);
        av_packet_free(&packet);
        swr_free(&converter);
        sws_freeContext(scaler);
        avcodec_free_context(&sounds.codec);
        avcodec_free_context(&pictures.codec);
        avformat_close_input(&format);
    }

    bool Open(const std::string& path) {
        av_log_set_level(AV_LOG_QUIET);
        format = avformat_alloc_context();
        // Only this family of containers is tried. The string must come from av_strdup, because
        // the context frees it.
        format->format_whitelist = av_strdup("mov,mp4,m4a,3gp,3g2,mj2");
        // On failure this frees the context and sets `format` to null.
        if (avformat_open_input(&format, path.c_str(), nullptr, nullptr) < 0) return false;
        if (avformat_find_stream_info(format, nullptr) < 0) return false;
        pictures = OpenTrack(AVMEDIA_TYPE_VIDEO);
        sounds = OpenTrack(AVMEDIA_TYPE_AUDIO);
        // A film without sound is fine, one without pictures is not.
        return pictures.codec != nullptr;
    }

    Track OpenTrack(AVMediaType type) const {
        const AVCodec* decoder = nullptr;
        Track track{av_find_best_stream(format, type, -1, -1, &decoder, 0)};
        if (track.index < 0) return {};
        track.codec = avcodec_alloc_context3(decoder);
        avcodec_parameters_to_context(track.codec, format->streams[track.index]->codecpar);
        track.codec->thread_count = 1;
        // On failure the codec becomes null but the index stays, which is why NextPicture asks for
        // both before it calls Hear.
        if (avcodec_open2(track.codec, decoder, nullptr) < 0) avcodec_free_context(&track.codec);
        return track;
    }

    // The decoders must be flushed after the jump: one that was drained at the end of the last
    // round would go on answering that it is finished. Each round gets a new stream, so that its
    // sound can start with its first picture.
    void Begin() {
        av_seek_frame(format, pictures.index, 0, AVSEEK_FLAG_BACKWARD);
        avcodec_flush_buffers(pictures.codec);
        if (!sounds.codec) return;
        avcodec_flush_buffers(sounds.codec);
        stream = std::make_shared<SoundStream>(sounds.codec->sample_rate, 2, SOUND_AHEAD);
    }

    // Puts the next one into `picture`, and the sound on the way there into the stream. False at the end.
    bool NextPicture() {
        for (;;) {
            const int answer = avcodec_receive_frame(pictures.codec, picture);
            // EAGAIN means that the decoder wants more packets. Any other failure, the end
            // included, ends the round.
            if (answer != AVERROR(EAGAIN)) return answer >= 0;
            if (av_read_frame(format, packet) < 0) {
                // An empty packet tells the decoder that no more will come. It then hands out the
                // pictures it held back, and after them the end.
                avcodec_send_packet(pictures.codec, nullptr);
                continue;
            }
            if (packet->stream_index == pictures.index) avcodec_send_packet(pictures.codec, packet);
            if (packet->stream_index == sounds.index && sounds.codec) Hear();
            av_packet_unref(packet);
        }
    }

    void Hear() {
        if (avcodec_send_packet(sounds.codec, packet) < 0) return;
        while (avcodec_receive_frame(sounds.codec, heard) >= 0) {
            const std::array<int, 3> kind = {heard->sample_rate, heard->format, heard->ch_layout.nb_channels};
            // Also true for the first frame, as the stored kind starts with zeros. The new kind is
            // kept even when no converter can be made, so that this isn't tried again for every
            // frame of it.
            if (std::exchange(convertedFrom, kind) != kind) {
                swr_free(&converter);
                AVChannelLayout stereo = AV_CHANNEL_LAYOUT_STEREO;
                swr_alloc_set_opts2(&converter, &stereo, AV_SAMPLE_FMT_FLT, heard->sample_rate, &heard->ch_layout,
                                    static_cast<AVSampleFormat>(heard->format), heard->sample_rate, 0, nullptr);
                if (converter && swr_init(converter) < 0) swr_free(&converter);
            }
            if (!converter) return;
            // Left and right alternate: 1024 samples need 2048 floats. swr_convert counts per
            // channel too, hence the doubling below.
            samples.resize(size_t{2} * heard->nb_samples);
            auto* out = reinterpret_cast<uint8_t*>(samples.data());
            const int count = swr_convert(converter, &out, heard->nb_samples,
                                          const_cast<const uint8_t**>(heard->extended_data), heard->nb_samples);
            if (count > 0) stream->Write({samples.data(), size_t{2} * count});
        }
    }

    // Timestamps count in the track's own unit: 45000 at 1/90000 s is 0.5 s.
    double Time() const {
        return static_cast<double>(picture->best_effort_timestamp) * av_q2d(format->streams[pictures.index]->time_base);
    }

    // The bottom row first.
    void Convert(Frame& to) {
        const int w = to.width = picture->width, h = to.height = picture->height;
        to.pixels.resize(size_t{4} * w * h);
        const std::array<int, 3> kind = {w, h, picture->format};
        if (std::exchange(scaledFrom, kind) != kind) {
            sws_freeContext(scaler);
            scaler = sws_getContext(w, h, static_cast<AVPixelFormat>(picture->format), w, h, AV_PIX_FMT_RGBA,
                                    SWS_BILINEAR, nullptr, nullptr, nullptr);
            // Left alone, it takes every film for one of standard definition.
            const int* matrix = sws_getCoefficients(picture->colorspace);
            const bool full = picture->color_range == AVCOL_RANGE_JPEG;
            // The 1 asks for full range in the result; 1 << 16 is 1.0 in fixed point and leaves
            // contrast and saturation alone.
            if (scaler) sws_setColorspaceDetails(scaler, matrix, full, matrix, 1, 0, 1 << 16, 1 << 16);
        }
        if (!scaler) return;
        // Starts at the last row and steps backwards. For 4 by 3 pixels the rows go to bytes 32,
        // 16 and 0.
        uint8_t* rows[] = {to.pixels.data() + size_t{4} * w * (h - 1)};
        const int strides[] = {-4 * w};
        sws_scale(scaler, picture->data, picture->linesize, 0, h, rows, strides);
    }
};

// The film's thread --------------------------------------------------------------------------------------------------

void Film::Run() {
    Reader reader;
    if (!reader.Open(file.string())) {
        std::lock_guard lock(gate);
        failure = "the film can't be read";
        return;
    }
    // Times keep growing from round to round, so Update needs no special case where the film
    // starts over.
    for (double begins = 0;;) {
        const double ends = PlayRound(reader, begins);
        std::lock_guard lock(gate);
        if (stop) return;
        // A round that didn't move the time forward had no pictures; going on would spin forever.
        // A rewind may cut a round short and is not held against it.
        if (!std::exchange(rewound, false) && ends <= begins) {
            failure = "the film has no pictures";
            return;
        }
        begins = ends;
    }
}

// Answers when the next one begins.
double Film::PlayRound(Reader& reader, double begins) {
    reader.Begin();
    double ends = begins;
    for (bool first = true; reader.NextPicture(); first = false) {
        Frame frame;
        {
            std::lock_guard lock(gate);
            if (!spare.empty()) {
                frame.pixels = std::move(spare.back());
                spare.pop_back();
            }
        }
        // Decoding and converting run without the lock, so the game never waits for them.
        reader.Convert(frame);
        frame.at = begins + reader.Time();
        // The stream goes along with the first picture only, and is filled further while the round
        // plays.
        if (first) frame.sound = reader.stream;
        ends = frame.at + USUAL_PICTURE;
        std::unique_lock lock(gate);
        changed.wait(lock, [this] { return stop || rewound || ready.size() < AHEAD; });
        // The picture in hand belongs to the old place in the film and is dropped.
        if (stop || rewound) break;
        ready.push_back(std::move(frame));
    }
    return ends;
}

// The game's side ----------------------------------------------------------------------------------------------------

Film::Film() {
    sound.SetPlaysWhilePaused(true);
    SetMuted(true);
}

void Film::Play(std::filesystem::path newFile) {
    // Once the old thread has been joined, the fields below can be set without the lock; the new
    // one starts last.
    Stop();
    file = std::move(newFile);
    texture = nullptr;
    shown = 0;
    started = -1;
    stop = rewound = false;
    failure.clear();
    thread = std::thread([this] { Run(); });
}

void Film::Stop() {
    if (!thread.joinable()) return;
    {
        std::lock_guard lock(gate);
        stop = true;
    }
    changed.notify_all();
    // Joined without holding the lock, which the thread needs to see `stop`. Afterwards both
    // queues belong to this side alone.
    thread.join();
    ready.clear();
    spare.clear();
    sound.SetStream(nullptr);
}

void Film::Rewind() {
    {
        std::lock_guard lock(gate);
        // Emptied under the same lock that sets the flag, so that no old picture can slip in
        // between.
        ready.clear();
        rewound = true;
    }
    started = -1;
    shown = 0;
    changed.notify_all();
}

bool Film::Update() {
    const double now = Clock::Real();
    Frame frame;
    {
        std::lock_guard lock(gate);
        if (ready.empty()) return false;
        // `started` is the real time at which the film's time was 0. With 100, a picture for 2 and
        // now 102.5, it is 0.5 late: `started` becomes 100.5 and the film goes on without
        // skipping. At 102.1 it stays, and late pictures are left out to catch up.
        if (started < 0 || now - started - ready.front().at > HELD_UP) started = now - ready.front().at;
        // The small allowance covers rounding, or a picture just made due above could miss its
        // turn.
        while (!ready.empty() && ready.front().at <= now - started + 1e-4) {
            const std::shared_ptr<SoundStream> begun = frame.sound;
            if (!frame.pixels.empty()) spare.push_back(std::move(frame.pixels));
            frame = std::move(ready.front());
            ready.pop_front();
            if (!frame.sound) frame.sound = begun;  // of a picture that is left out
        }
    }
    if (frame.pixels.empty()) return false;
    // Pictures were taken out, so the decoder has room again.
    changed.notify_all();
    if (frame.sound) {
        sound.SetStream(frame.sound);
        sound.Play();
    }
    if (!texture || texture->width != frame.width || texture->height != frame.height) {
        texture = Texture::Make("film", frame.width, frame.height, {});
        texture->wrap = TextureWrap::Clamp;
    }
    texture->SetPixels(frame.pixels);
    ++shown;
    // The buffer goes back for the decoder to fill, which saves allocating one for each picture.
    std::lock_guard lock(gate);
    spare.push_back(std::move(frame.pixels));
    return true;
}

std::string Film::Failure() {
    std::lock_guard lock(gate);
    return failure;
}

}  // namespace vantorel
