#include "Engine/Store.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>
#include <zlib.h>

#include <cerrno>
#include <chrono>
#include <cmath>
#include <condition_variable>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <new>
#include <optional>
#include <thread>
#include <utility>
#include <variant>

#include "Engine/Files.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Task.h"

namespace vantorel {

namespace fs = std::filesystem;

using Value = std::variant<int32_t, float, std::string>;
using Values = std::map<std::string, Value, std::less<>>;

// The file: one value a line as "type <tab> key <tab> value", and a last line with the checksum of all before it.

static std::string Escaped(std::string_view text) {
    std::string out;
    for (char c : text) {
        if (c == '\\')
            out += "\\\\";
        else if (c == '\n')
            out += "\\n";
        else if (c == '\t')
            out += "\\t";
        else
            out += c;
    }
    return out;
}

static std::string Unescaped(std::string_view text) {
    std::string out;
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] != '\\' || i + 1 == text.size())
            out += text[i];
        else if (char c = text[++i]; c == 'n')
            out += '\n';
        else
            out += c == 't' ? '\t' : c;
    }
    return out;
}

static std::string Checksum(std::string_view text) {
    ByteView bytes = ViewOf(text);
    return ToText(static_cast<uint32_t>(crc32(0, bytes.data(), static_cast<uInt>(bytes.size()))), "X8");
}

static std::string Written(const Values& values) {
    std::string text;
    for (const auto& [key, value] : values) {
        static constexpr const char* TYPES[] = {"int", "float", "text"};
        text.append(TYPES[value.index()]).append("\t").append(Escaped(key)).append("\t");
        if (auto whole = std::get_if<int32_t>(&value))
            text += ToText(*whole);
        else if (auto real = std::get_if<float>(&value))
            text += ToText(*real);
        else
            text += Escaped(std::get<std::string>(value));
        text += '\n';
    }
    return text + "end\t" + Checksum(text) + "\n";
}

static std::optional<Value> ParseValue(std::string_view type, std::string_view text) {
    if (type == "text") return Unescaped(text);
    if (type == "int") {
        if (auto whole = ParseInt(text)) return *whole;
    }
    if (type == "float") {
        if (auto real = ParseFloat(text)) return *real;
        if (text == "NaN") return NAN;
        if (text == "Infinity") return INFINITY;
        if (text == "-Infinity") return -INFINITY;
    }
    return std::nullopt;
}

// Nothing when the text isn't whole.
static std::optional<Values> Parse(std::string_view text) {
    Values values;
    for (size_t start = 0, end; (end = text.find('\n', start)) != text.npos; start = end + 1) {
        std::string_view line = text.substr(start, end - start);
        size_t first = line.find('\t');
        if (first == line.npos) return std::nullopt;
        std::string_view type = line.substr(0, first), rest = line.substr(first + 1);
        if (type == "end") return rest == Checksum(text.substr(0, start)) ? std::optional(values) : std::nullopt;
        size_t second = rest.find('\t');
        if (second == rest.npos) return std::nullopt;
        std::optional<Value> value = ParseValue(type, rest.substr(second + 1));
        if (!value) return std::nullopt;
        values.insert_or_assign(Unescaped(rest.substr(0, second)), std::move(*value));
    }
    return std::nullopt;
}

static fs::path With(fs::path file, const char* ending) { return file += ending; }

// Writes copies of the values on its own thread, always the newest one; those overtaken meanwhile are never written.
class StoreWriter {
public:
    explicit StoreWriter(fs::path file) : file(std::move(file)), thread([this] { Run(); }) {}
    ~StoreWriter() {
        {
            std::lock_guard lock(mutex);
            closing = true;
        }
        changed.notify_all();
        thread.join();
    }

    void Write(Values values) {
        {
            std::lock_guard lock(mutex);
            next = std::move(values);
        }
        changed.notify_all();
    }
    void Wait() {
        std::unique_lock lock(mutex);
        changed.wait(lock, [this] { return !next && !writing; });
    }
    // Why the newest values aren't on the disk.
    std::error_code Fault() {
        std::lock_guard lock(mutex);
        return fault;
    }

private:
    void Run() {
        std::unique_lock lock(mutex);
        for (Values values;;) {
            auto called = [this] { return next || closing; };
            if (fault)
                changed.wait_for(lock, AGAIN, called);
            else
                changed.wait(lock, called);
            if (next)
                values = *std::exchange(next, std::nullopt);
            else if (closing)
                return;
            writing = true;
            lock.unlock();
            const std::error_code result = WriteNow(values);
            lock.lock();
            if (result != fault) Tell(result);
            fault = result;
            writing = false;
            changed.notify_all();
        }
    }
    std::error_code WriteNow(const Values& values) {
        try {
            return Replace(Written(values));
        } catch (const std::bad_alloc&) {
            return std::make_error_code(std::errc::not_enough_memory);
        }
    }
    // Once for each change, however often it is tried.
    void Tell(std::error_code result) const {
        if (result)
            Log::Error("[store] progress isn't saved, can't write " + file.string() + ": " + result.message());
        else
            Log::Info("[store] progress is saved again");
    }
    // The replaced file stays as "….last"; it was read or written whole by this process. Until the new one is on the
    // disk, the copy from before stays: two whole files at any moment, however full the disk is.
    std::error_code Replace(const std::string& text) const {
        const fs::path replaced = With(file, ".last.new");
        unlink(replaced.c_str());  // what a killed game left
        const bool kept = link(file.c_str(), replaced.c_str()) == 0;
        const std::error_code result = Files::Replace(file, ViewOf(text), Files::For::OwnerOnly);
        if (kept && !result) std::rename(replaced.c_str(), With(file, ".last").c_str());
        unlink(replaced.c_str());
        return result;
    }

    static constexpr std::chrono::seconds AGAIN{2};

    const fs::path file;
    std::mutex mutex;
    std::condition_variable changed;
    std::optional<Values> next;
    bool writing = false, closing = false;
    std::error_code fault;
    std::thread thread;
};

static Values values;
static bool unsaved = false;  // something changed since the last copy for the writer
static bool asked = false;    // a save waits for the end of the frame
static bool lost = false;     // every copy was damaged
static std::unique_ptr<StoreWriter> writer;
static int lock = -1;  // an open file that only one running game can have locked; empty until that game is ending

static void MarkLock(bool ending) { [[maybe_unused]] const int marked = ftruncate(lock, ending); }

// A damaged file is kept under a free name.
static void SetAside(const fs::path& file) {
    std::error_code fault;
    fs::path aside = With(file, ".damaged");
    for (int n = 2; fs::exists(aside, fault); n++) aside = With(file, (".damaged" + ToText(n)).c_str());
    fs::rename(file, aside, fault);
    Log::Error("[store] " + file.string() + " is damaged; kept as " + aside.filename().string());
}

bool Store::Open(const fs::path& file, const Wait& wait) {
    Close();
    std::error_code fault;
    if (fs::create_directories(file.parent_path(), fault)) {
        fs::permissions(file.parent_path(), fs::perms::owner_all, fault);
    }
    // The lock goes with the process, however it ends. Its file stays.
    lock = open(With(file, ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    const auto taken = [] { return flock(lock, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK; };
    bool ours = !taken();
    while (!ours && wait && wait(lseek(lock, 0, SEEK_END) > 0)) ours = !taken();
    if (ours) MarkLock(false);
    for (const fs::path& candidate : {file, With(file, ".last")}) {
        std::optional<std::string> text = Files::ReadText(candidate);
        if (!text) {
            if (!fs::exists(candidate, fault) && !fault) continue;
            Log::Error("[store] " + candidate.string() + " can't be read, so nothing will be written");
            return false;
        }
        std::optional<Values> read = Parse(*text);
        lost = !read;
        if (read) {
            values = std::move(*read);
            break;
        }
        if (ours) SetAside(candidate);
    }
    if (ours) writer = std::make_unique<StoreWriter>(file);
    return ours;
}

void Store::Ending() {
    if (writer) MarkLock(true);
}

void Store::Close() {
    Flush();
    writer.reset();
    if (lock >= 0) close(std::exchange(lock, -1));
    values.clear();
    unsaved = lost = false;
}

// What was saved is written even where a library ends the process, as Xlib does when its screen is gone.
static const struct AtExit {
    ~AtExit() { Store::Close(); }
} atExit;

bool Store::Lost() { return lost; }

template <class T>
static const T* Find(std::string_view key) {
    auto found = values.find(key);
    return found == values.end() ? nullptr : std::get_if<T>(&found->second);
}

int32_t Store::Int(std::string_view key, int32_t absent) {
    const int32_t* value = Find<int32_t>(key);
    return value ? *value : absent;
}
float Store::Float(std::string_view key, float absent) {
    const float* value = Find<float>(key);
    return value ? *value : absent;
}
std::string Store::Text(std::string_view key, std::string_view absent) {
    const std::string* value = Find<std::string>(key);
    return value ? *value : std::string(absent);
}
bool Store::Has(std::string_view key) { return values.find(key) != values.end(); }

static void Set(std::string_view key, Value value) {
    auto found = values.find(key);
    if (found == values.end())
        values.emplace(key, std::move(value));
    else if (found->second == value)
        return;
    else
        found->second = std::move(value);
    unsaved = true;
}

void Store::SetInt(std::string_view key, int32_t value) { Set(key, value); }
void Store::SetFloat(std::string_view key, float value) { Set(key, value); }
void Store::SetText(std::string_view key, std::string_view value) { Set(key, std::string(value)); }

void Store::Delete(std::string_view key) {
    auto found = values.find(key);
    if (found == values.end()) return;
    values.erase(found);
    unsaved = true;
}
void Store::DeleteAll() {
    unsaved = unsaved || !values.empty();
    values.clear();
}

static void HandOver() {
    asked = false;
    if (!writer || (!unsaved && !writer->Fault())) return;
    writer->Write(values);
    unsaved = false;
}

void Store::Save() {
    if (asked || !writer) return;
    asked = true;
    Tasks::Post(HandOver);
}

void Store::Flush() {
    if (asked || Fault()) HandOver();
    if (writer) writer->Wait();
}

std::error_code Store::Fault() { return writer ? writer->Fault() : std::error_code(); }

}  // namespace vantorel
