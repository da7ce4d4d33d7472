#include "Runtime/Services/Share.h"

#include <utility>

#include "Engine/Clock.h"
#include "Engine/Desktop.h"
#include "Engine/Files.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Split.h"
#include "Runtime/App/Brand.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Score.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Services/Review.h"
#include "Runtime/Services/ServiceKeys.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

namespace fs = std::filesystem;

// --- Texts ----------------------------------------------------------------------------------------------------------

static std::string StoreLink(const char* medium) {
    if (ServiceKeys::Store.empty()) return "";
    const char* join = ServiceKeys::Store.find('?') == std::string::npos ? "?" : "&";
    return ServiceKeys::Store + join + "referrer=utm_source%3Dshare%26utm_medium%3D" + medium;
}

std::string Share::FreeOn() { return ServiceKeys::Store.empty() ? "" : L::T("Free on Google Play"); }

std::string Share::ClipText() {
    if (ServiceKeys::Store.empty()) return Brand::NAME;
    return L::F("Vantorel, free on Google Play: {0}", StoreLink("clip"));
}

std::string Share::DailyText(int day, const std::string& region, float m, const std::optional<std::string>& standing,
                             const std::optional<std::string>& link) {
    const int number = Daily::Number(day);
    const std::string place = L::T(region), score = Score::VantText(m), to = link.value_or(StoreLink("daily_card"));
    return Trimmed(standing ? L::F("Daily #{0} · {1}: M {2}, {3}. Same city for everyone today. Can you beat it? {4}",
                                   number, place, score, *standing, to)
                            : L::F("Daily #{0} · {1}: M {2}. Same city for everyone today. Can you beat it? {3}",
                                   number, place, score, to));
}

// --- Handing over ---------------------------------------------------------------------------------------------------

fs::path Share::Dir() {
    fs::path folder = Files::Cache() / "share";
    std::error_code fault;
    fs::create_directories(folder, fault);
    return folder;
}

// A name of its own for each, so that none takes the place of another.
static std::optional<fs::path> CopyToPictures(const fs::path& file) {
    const std::optional<Bytes> bytes = Files::Read(file);
    if (!bytes) return {};
    Files::ClearUnfinished(Files::Share());
    const std::string name = Clock::Local().Text("'Vantorel' yyyy-MM-dd HH.mm.ss");
    std::error_code fault;
    for (int n = 1; n < 100; n++) {
        const fs::path copy = Files::Share() / (name + (n > 1 ? Format(" ({0})", n) : "") + file.extension().string());
        if (fs::exists(copy, fault)) continue;
        return Files::Write(copy, *bytes) ? std::optional(copy) : std::nullopt;
    }
    return {};
}

std::function<bool(const Share::Item&)> Share::Sheet = [](const Item& item) {
    const std::optional<fs::path> copy = CopyToPictures(item.file);
    if (!copy) return false;
    if (item.what == "daily_card") Desktop::Copy(item.text);
    Desktop::Open(copy->parent_path());
    return true;
};

std::function<std::optional<std::string>()> Share::Answer = [] { return std::nullopt; };

namespace {

struct Pending {
    std::string what, region;
    double openedAt = 0;  // on Clock::Real, as the next
    std::optional<double> backAt;
    bool away = false;
};
std::optional<Pending> pending;

void Drop(const char* why) {
    Log::Info("[share] " + pending->what + ": " + why);
    pending.reset();
}

void Report(const std::string& result, const std::string& app) {
    const Pending done = *std::exchange(pending, {});
    const std::string target = Share::Target(app);
    Log::Info("[share] " + done.what + ": " + result + " " + target + (app.empty() ? "" : " (" + app + ")"));
    Telemetry::ShareResult(done.what, done.region, result, target);
    if (result == "picked") Review::Shared();
}

}  // namespace

void Share::Send(const fs::path& file, const std::string& text, const std::string& title, const std::string& what,
                 const std::string& region) {
    SendFile(file, "image/jpeg", text, title, what, region);
}

void Share::SendFile(const fs::path& file, const std::string& mime, const std::string& text, const std::string& title,
                     const std::string& what, const std::string& region) {
    pending = {.what = what, .region = region, .openedAt = Clock::Real()};
    if (!Sheet({.file = file, .mime = mime, .text = text, .title = title, .what = what})) Drop("nothing to hand over");
}

bool Share::Waiting() { return pending.has_value(); }

void Share::Focus(bool front) {
    if (!pending) return;
    if (!front)
        pending->away = true;
    else if (pending->away && !pending->backAt)
        pending->backAt = Clock::Real();
}

void Share::Tick() {
    if (!pending) return;
    const double now = Clock::Real();
    if (!pending->backAt) {
        if (!pending->away && now > pending->openedAt + NEVER_LEFT) Drop("the sheet never came up");
        return;
    }
    if (now < *pending->backAt + GRACE) return;
    const std::optional<std::string> app = Answer();
    Report(app ? "picked" : "dismissed", app.value_or(""));
}

// --- Who took it ----------------------------------------------------------------------------------------------------

std::string Share::Target(const std::string& app) {
    // A part of the app's name, and what it counts as. The first that fits holds.
    static constexpr std::pair<const char*, const char*> KNOWN[] = {
        {"whatsapp", "whatsapp"},
        {"instagram", "instagram"},
        {"musically", "tiktok"},
        {"tiktok", "tiktok"},
        {"ss.android.ugc", "tiktok"},
        {"telegra", "telegram"},
        {"facebook.orca", "messenger"},
        {"messenger", "messenger"},
        {"facebook", "facebook"},
        {"snapchat", "snapchat"},
        {"picaboo", "snapchat"},
        {"discord", "discord"},
        {"twitter", "x"},
        {"atebits", "x"},
        {"reddit", "reddit"},
        {"youtube", "youtube"},
        {"securesms", "signal"},
        {"signal", "signal"},
        {"viber", "viber"},
        {"naver.line", "line"},
        {"kakao", "kakaotalk"},
        {"tencent.mm/", "wechat"},
        {"tencent.xin", "wechat"},
        {"activity.message", "messages"},
        {"mobilesms", "messages"},
        {"apps.messaging", "messages"},
        {"android.mms", "messages"},
        {"android.messaging", "messages"},
        {"activity.mail", "email"},
        {"mobilemail", "email"},
        {"android.gm/", "email"},
        {"outlook", "email"},
        {"savetocameraroll", "save"},
        {"savetofiles", "files"},
        {"addtoiclouddrive", "files"},
        {"airdrop", "airdrop"},
        {"copytopasteboard", "copy"},
        {"apps.docs", "drive"},
        {"apps.photos", "photos"},
        {"nearby", "quick_share"},
        {"sharelive", "quick_share"},
        {"quickshare", "quick_share"},
        {"bluetooth", "bluetooth"},
    };
    if (app.empty()) return "none";
    const std::string name = Lowered(app);
    for (const auto& [part, target] : KNOWN)
        if (name.find(part) != name.npos) return target;
    const size_t slash = app.find('/');
    return app.substr(0, std::min<size_t>(slash == 0 ? app.npos : slash, 100));
}

}  // namespace vantorel
