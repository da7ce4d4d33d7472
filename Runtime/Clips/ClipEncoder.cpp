#include "Runtime/Clips/ClipEncoder.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "Engine/Log.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavutil/imgutils.h>
}

namespace vantorel {

static constexpr int PICTURES_TO_KEY = 10;  // a clip can only begin at one of these

double Footage::Length() const {
    return packets.empty() ? 0 : static_cast<double>(packets.back()->pts - packets.front()->pts) / 1e6;
}

bool ClipEncoder::Available() {
    static const bool available = avcodec_find_encoder(AV_CODEC_ID_H264) != nullptr;
    return available;
}

// Each packet is there when its picture is: no picture looks ahead.
static std::shared_ptr<AVCodecContext> OpenEncoder(int w, int h, int fps, int bitrate) {
    av_log_set_level(AV_LOG_QUIET);
    const AVCodec* codec = avcodec_find_encoder(AV_CODEC_ID_H264);
    if (!codec) return nullptr;
    std::shared_ptr<AVCodecContext> context(avcodec_alloc_context3(codec),
                                            [](AVCodecContext* c) { avcodec_free_context(&c); });
    context->width = w;
    context->height = h;
    context->pix_fmt = AV_PIX_FMT_YUV420P;
    context->time_base = {1, 1000000};
    context->framerate = {fps, 1};
    context->bit_rate = bitrate;
    context->rc_max_rate = bitrate * 3 / 2;
    context->rc_buffer_size = bitrate;
    context->gop_size = PICTURES_TO_KEY;
    context->max_b_frames = 0;
    context->thread_count = 1;
    context->color_range = AVCOL_RANGE_MPEG;
    context->colorspace = AVCOL_SPC_BT709;
    context->color_primaries = AVCOL_PRI_BT709;
    context->color_trc = AVCOL_TRC_BT709;
    context->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    AVDictionary* options = nullptr;
    av_dict_set(&options, "preset", "superfast", 0);
    av_dict_set(&options, "tune", "zerolatency", 0);
    av_dict_set(&options, "forced-idr", "1", 0);
    const int answer = avcodec_open2(context.get(), codec, &options);
    av_dict_free(&options);
    return answer < 0 ? nullptr : context;
}

bool ClipEncoder::Start(int w, int h, int fps, int bitrate, float keepSeconds) {
    Stop();
    context = OpenEncoder(w, h, fps, bitrate);
    if (!context) {
        Log::Error("[clip] the encoder didn't start");
        return false;
    }
    std::shared_ptr<AVCodecParameters> made(avcodec_parameters_alloc(),
                                            [](AVCodecParameters* p) { avcodec_parameters_free(&p); });
    avcodec_parameters_from_context(made.get(), context.get());
    format = std::move(made);
    keepUs = static_cast<int64_t>(keepSeconds * 1e6f);
    for (Slot& slot : slots) {
        slot.picture.resize(static_cast<size_t>(w) * h * 3 / 2);
        empty.push_back(&slot);
    }
    markedAt = 0;
    markWaits = true;
    stop = failed = false;
    thread = std::thread([this] { Run(); });
    return true;
}

void ClipEncoder::Stop() {
    if (!thread.joinable()) return;
    {
        std::lock_guard lock(gate);
        stop = true;
    }
    changed.notify_all();
    thread.join();
    context = nullptr;
    empty.clear();
    waiting.clear();
    film.clear();
    best = {};
}

bool ClipEncoder::Ok() {
    std::lock_guard lock(gate);
    return thread.joinable() && !failed;
}

bool ClipEncoder::Push(std::span<const uint8_t> picture, int64_t us) {
    Slot* slot = nullptr;
    {
        std::lock_guard lock(gate);
        if (failed || empty.empty() || picture.size() < empty.back()->picture.size()) return false;
        slot = empty.back();
        empty.pop_back();
    }
    std::memcpy(slot->picture.data(), picture.data(), slot->picture.size());
    slot->us = us;
    slot->whole = markWaits && us >= markedAt;
    if (slot->whole) markWaits = false;
    {
        std::lock_guard lock(gate);
        waiting.push_back(slot);
    }
    changed.notify_all();
    return true;
}

// Pictures of before may still be on their way.
void ClipEncoder::Mark(int64_t us) {
    markedAt = us;
    markWaits = true;
}

void ClipEncoder::CatchUp() {
    std::unique_lock lock(gate);
    changed.wait(lock, [this] { return waiting.empty() && !working; });
}

// The thread ---------------------------------------------------------------------------------------------------------

void ClipEncoder::Run() {
    std::unique_lock lock(gate);
    for (;;) {
        changed.wait(lock, [this] { return stop || !waiting.empty(); });
        if (stop) return;
        Slot* slot = waiting.front();
        waiting.erase(waiting.begin());
        working = true;
        lock.unlock();
        const bool good = Encode(*slot);
        lock.lock();
        working = false;
        empty.push_back(slot);
        failed |= !good;
        changed.notify_all();
    }
}

bool ClipEncoder::Encode(const Slot& slot) {
    const std::unique_ptr<AVFrame, void (*)(AVFrame*)> frame(av_frame_alloc(), [](AVFrame* f) { av_frame_free(&f); });
    frame->format = context->pix_fmt;
    frame->width = context->width;
    frame->height = context->height;
    frame->pts = slot.us;
    frame->pict_type = slot.whole ? AV_PICTURE_TYPE_I : AV_PICTURE_TYPE_NONE;
    av_image_fill_arrays(frame->data, frame->linesize, slot.picture.data(), context->pix_fmt, frame->width,
                         frame->height, 1);
    if (avcodec_send_frame(context.get(), frame.get()) < 0) return false;
    for (;;) {
        std::shared_ptr<AVPacket> packet(av_packet_alloc(), [](AVPacket* p) { av_packet_free(&p); });
        const int answer = avcodec_receive_packet(context.get(), packet.get());
        if (answer == AVERROR(EAGAIN)) return true;
        if (answer < 0) return false;
        std::lock_guard lock(gate);
        film.push_back(std::move(packet));
        while (film.front()->pts < slot.us - keepUs) film.pop_front();
    }
}

// What is kept -------------------------------------------------------------------------------------------------------

Footage ClipEncoder::Cut(int64_t from, int64_t to) const {
    Footage cut{{}, format};
    for (const Footage::Packet& packet : film) {
        if (packet->pts < from || packet->pts > to) continue;
        if (!cut.packets.empty() || (packet->flags & AV_PKT_FLAG_KEY)) cut.packets.push_back(packet);
    }
    return cut;
}

bool ClipEncoder::KeepBest(int64_t from, int64_t to) {
    std::lock_guard lock(gate);
    Footage cut = Cut(from, to);
    if (cut.packets.empty()) return false;
    best = std::move(cut);
    return true;
}

void ClipEncoder::ClearBest() {
    std::lock_guard lock(gate);
    best = {};
}

Footage ClipEncoder::Best() {
    std::lock_guard lock(gate);
    return best;
}

Footage ClipEncoder::Last(float seconds) {
    std::lock_guard lock(gate);
    if (film.empty()) return {};
    const int64_t from = film.back()->pts - static_cast<int64_t>(seconds * 1e6f);
    return Cut(std::max(from, markedAt), std::numeric_limits<int64_t>::max());
}

}  // namespace vantorel
