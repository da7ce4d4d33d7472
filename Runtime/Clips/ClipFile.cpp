#include "Runtime/Clips/ClipFile.h"

#include <system_error>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

namespace vantorel {

namespace {

constexpr int64_t SECOND = 1000000;  // in the footage's time
constexpr int SOUND_BITS = 160000;   // a second

class Writer {
public:
    Writer(const Footage& footage, const ClipSound& sound) : footage(footage), sound(sound) {
        start = footage.packets.front()->pts;
        end = footage.packets.back()->pts + SECOND / 30;
    }
    ~Writer() {
        if (format) avio_closep(&format->pb);
        avformat_free_context(format);
        avcodec_free_context(&encoder);
        av_packet_free(&packet);
        av_frame_free(&frame);
    }

    bool Write(const std::string& path) {
        if (avformat_alloc_output_context2(&format, nullptr, "mp4", path.c_str()) < 0) return false;
        pictures = avformat_new_stream(format, nullptr);
        avcodec_parameters_copy(pictures->codecpar, footage.format.get());
        pictures->time_base = {1, 90000};
        pictures->avg_frame_rate = {30, 1};
        if (!sound.samples.empty() && !OpenSound()) return false;

        AVDictionary* options = nullptr;
        av_dict_set(&options, "movflags", "+faststart", 0);  // plays while it is still being loaded
        const bool begun =
            avio_open(&format->pb, path.c_str(), AVIO_FLAG_WRITE) >= 0 && avformat_write_header(format, &options) >= 0;
        av_dict_free(&options);
        return begun && WritePictures() && (!encoder || WriteSound()) && av_write_trailer(format) >= 0 &&
               avio_closep(&format->pb) >= 0;
    }

private:
    bool OpenSound() {
        const AVCodec* codec = avcodec_find_encoder(AV_CODEC_ID_AAC);
        if (!codec) return false;
        encoder = avcodec_alloc_context3(codec);
        encoder->sample_rate = sound.rate;
        av_channel_layout_default(&encoder->ch_layout, sound.channels);
        encoder->sample_fmt = AV_SAMPLE_FMT_FLTP;
        encoder->bit_rate = SOUND_BITS;
        encoder->time_base = {1, sound.rate};
        encoder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        if (avcodec_open2(encoder, codec, nullptr) < 0) return false;
        track = avformat_new_stream(format, nullptr);
        track->time_base = encoder->time_base;
        return avcodec_parameters_from_context(track->codecpar, encoder) >= 0;
    }

    bool WritePictures() {
        for (size_t i = 0; i < footage.packets.size(); ++i) {
            const int64_t next = i + 1 < footage.packets.size() ? footage.packets[i + 1]->pts : end;
            if (av_packet_ref(packet, footage.packets[i].get()) < 0) return false;  // the same data, its own times
            packet->duration = next - packet->pts;
            packet->pts = packet->dts = packet->pts - start;
            packet->stream_index = pictures->index;
            av_packet_rescale_ts(packet, {1, SECOND}, pictures->time_base);
            if (av_interleaved_write_frame(format, packet) < 0) return false;
        }
        return true;
    }

    // The track begins with the first picture; where there is no sound for it, it is silent.
    bool WriteSound() {
        const int64_t length = (end - start) * sound.rate / SECOND;
        for (int64_t at = 0; at < length; at += encoder->frame_size) {
            frame->format = encoder->sample_fmt;
            frame->nb_samples = encoder->frame_size;
            frame->pts = at;
            av_channel_layout_copy(&frame->ch_layout, &encoder->ch_layout);
            if (av_frame_get_buffer(frame, 0) < 0) return false;
            FillFrame(at + (start - sound.start) * sound.rate / SECOND);
            const bool taken = avcodec_send_frame(encoder, frame) >= 0;
            av_frame_unref(frame);
            if (!taken || !DrainSound()) return false;
        }
        return avcodec_send_frame(encoder, nullptr) >= 0 && DrainSound();
    }

    void FillFrame(int64_t first) {
        const auto total = static_cast<int64_t>(sound.samples.size()) / sound.channels;
        for (int c = 0; c < sound.channels; ++c) {
            auto* to = reinterpret_cast<float*>(frame->data[c]);
            for (int64_t i = first; i < first + frame->nb_samples; ++i)
                *to++ = i >= 0 && i < total ? static_cast<float>(sound.samples[i * sound.channels + c]) / 32767 : 0;
        }
    }

    bool DrainSound() {
        for (;;) {
            const int answer = avcodec_receive_packet(encoder, packet);
            if (answer == AVERROR(EAGAIN) || answer == AVERROR_EOF) return true;
            if (answer < 0) return false;
            packet->stream_index = track->index;
            av_packet_rescale_ts(packet, encoder->time_base, track->time_base);
            if (av_interleaved_write_frame(format, packet) < 0) return false;
        }
    }

    const Footage& footage;
    const ClipSound& sound;
    int64_t start = 0, end = 0;
    AVFormatContext* format = nullptr;
    AVStream *pictures = nullptr, *track = nullptr;
    AVCodecContext* encoder = nullptr;  // of the sound
    AVPacket* packet = av_packet_alloc();
    AVFrame* frame = av_frame_alloc();
};

}  // namespace

bool WriteClip(const std::filesystem::path& file, const Footage& footage, const ClipSound& sound) {
    if (footage.packets.empty()) return false;
    std::error_code error;
    const std::filesystem::path part = file.string() + ".part";
    if (Writer(footage, sound).Write(part.string())) {
        std::filesystem::rename(part, file, error);
        if (!error) return true;
    }
    std::filesystem::remove(part, error);
    return false;
}

}  // namespace vantorel
