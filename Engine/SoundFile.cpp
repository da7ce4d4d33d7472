// Reading sound files. Plain WAV, as the game's own sounds are, is read right here; all else goes through the libraries
// that also read films, which spend milliseconds on finding out what a file is.
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
}

#include <algorithm>
#include <cstring>

#include "Engine/Sound.h"

namespace vantorel {

namespace {

// The file in memory, as the library wants to read it.
struct Source {
    ByteView file;
    int64_t at = 0;

    static int Read(void* self, uint8_t* to, int size) {
        auto& source = *static_cast<Source*>(self);
        auto count = std::min<int64_t>(size, static_cast<int64_t>(source.file.size()) - source.at);
        if (count <= 0) return AVERROR_EOF;
        std::memcpy(to, source.file.data() + source.at, count);
        source.at += count;
        return static_cast<int>(count);
    }
    static int64_t Seek(void* self, int64_t offset, int from) {
        auto& source = *static_cast<Source*>(self);
        auto size = static_cast<int64_t>(source.file.size());
        if (from == AVSEEK_SIZE) return size;
        int64_t to = offset + (from == SEEK_CUR ? source.at : from == SEEK_END ? size : 0);
        if (to < 0 || to > size) return AVERROR(EINVAL);
        return source.at = to;
    }
};

// Everything that must be freed, in any state of the work.
struct Reader {
    AVIOContext* io = nullptr;
    AVFormatContext* format = nullptr;
    AVCodecContext* codec = nullptr;
    SwrContext* converter = nullptr;
    int sampleFormat = 0, channels = 0;  // that it takes
    AVPacket* packet = av_packet_alloc();
    AVFrame* frame = av_frame_alloc();

    ~Reader() {
        av_frame_free(&frame);
        av_packet_free(&packet);
        swr_free(&converter);
        avcodec_free_context(&codec);
        avformat_close_input(&format);
        if (io) av_freep(&io->buffer);
        avio_context_free(&io);
    }

    // Finds the first track of sound.
    int Open(Source& source) {
        constexpr int BUFFER = 32768;
        io = avio_alloc_context(static_cast<uint8_t*>(av_malloc(BUFFER)), BUFFER, 0, &source, Source::Read, nullptr,
                                Source::Seek);
        format = avformat_alloc_context();
        format->pb = io;
        format->format_whitelist = av_strdup("wav,ogg,flac");
        if (avformat_open_input(&format, nullptr, nullptr, nullptr) < 0) return -1;
        if (avformat_find_stream_info(format, nullptr) < 0) return -1;
        const AVCodec* decoder = nullptr;
        int track = av_find_best_stream(format, AVMEDIA_TYPE_AUDIO, -1, -1, &decoder, 0);
        if (track < 0) return -1;
        codec = avcodec_alloc_context3(decoder);
        avcodec_parameters_to_context(codec, format->streams[track]->codecpar);
        return avcodec_open2(codec, decoder, nullptr) < 0 ? -1 : track;
    }

    // Appends the frames that the decoder has ready. False when the file is damaged.
    bool TakeFrames(SoundClip& clip) {
        for (;;) {
            int state = avcodec_receive_frame(codec, frame);
            if (state == AVERROR(EAGAIN) || state == AVERROR_EOF) return true;
            if (state < 0) return false;
            if (!converter) {
                sampleFormat = frame->format;
                channels = frame->ch_layout.nb_channels;
                clip.rate = frame->sample_rate;
                clip.channels = std::min(frame->ch_layout.nb_channels, 2);
                AVChannelLayout layout;
                av_channel_layout_default(&layout, clip.channels);
                if (swr_alloc_set_opts2(&converter, &layout, AV_SAMPLE_FMT_FLT, clip.rate, &frame->ch_layout,
                                        static_cast<AVSampleFormat>(frame->format), clip.rate, 0, nullptr) < 0)
                    return false;
                if (swr_init(converter) < 0) return false;
            }
            // The converter reads as many channels as it was made for.
            if (frame->format != sampleFormat || frame->ch_layout.nb_channels != channels) return false;
            size_t have = clip.samples.size();
            clip.samples.resize(have + size_t(frame->nb_samples) * clip.channels);
            auto* out = reinterpret_cast<uint8_t*>(clip.samples.data() + have);
            if (swr_convert(converter, &out, frame->nb_samples, const_cast<const uint8_t**>(frame->extended_data),
                            frame->nb_samples) != frame->nb_samples) {
                return false;
            }
        }
    }
};

uint32_t Number(ByteView bytes, size_t at, int size) {
    uint32_t number = 0;
    for (int i = 0; i < size; i++) number |= uint32_t(bytes[at + i]) << (8 * i);
    return number;
}

// WAV of 16-bit samples for one or two ears; false for everything else.
bool ReadPlain(ByteView file, SoundClip& clip) {
    if (file.size() < 12 || TextOf(file.first(4)) != "RIFF" || TextOf(file.subspan(8, 4)) != "WAVE") return false;
    bool plain = false;
    for (size_t at = 12; at + 8 <= file.size();) {
        const std::string_view kind = TextOf(file.subspan(at, 4));
        const size_t told = Number(file, at + 4, 4);
        const ByteView part = file.subspan(at + 8, std::min(told, file.size() - at - 8));
        if (kind == "fmt " && part.size() >= 16) {
            clip.channels = static_cast<int>(Number(part, 2, 2));
            clip.rate = static_cast<int>(Number(part, 4, 4));
            plain = Number(part, 0, 2) == 1 && Number(part, 14, 2) == 16 &&
                    (clip.channels == 1 || clip.channels == 2) && clip.rate > 0 && clip.rate <= 384000;
        } else if (kind == "data") {
            if (!plain) return false;
            clip.samples.resize(part.size() / 2 / clip.channels * clip.channels);
            for (size_t i = 0; i < clip.samples.size(); i++) {
                const auto sample = static_cast<int16_t>(part[2 * i] | part[2 * i + 1] << 8);
                clip.samples[i] = static_cast<float>(sample) / 32768;
            }
            return !clip.samples.empty();
        }
        at += 8 + told + told % 2;
    }
    return false;
}

}  // namespace

std::shared_ptr<const SoundClip> SoundClip::Decode(ByteView file, std::string name) {
    auto clip = std::make_shared<SoundClip>();
    clip->name = std::move(name);
    if (ReadPlain(file, *clip)) return clip;

    av_log_set_level(AV_LOG_QUIET);  // a damaged file is the caller's to report
    Source source{file};
    Reader reader;
    int track = reader.Open(source);
    if (track < 0) return nullptr;
    while (av_read_frame(reader.format, reader.packet) >= 0) {
        bool good = reader.packet->stream_index != track || avcodec_send_packet(reader.codec, reader.packet) >= 0;
        av_packet_unref(reader.packet);
        if (!good || !reader.TakeFrames(*clip)) return nullptr;
    }
    avcodec_send_packet(reader.codec, nullptr);
    if (!reader.TakeFrames(*clip) || clip->samples.empty()) return nullptr;
    return clip;
}

}  // namespace vantorel
