/*
 * Finds the game's folders and reads, lists and replaces files in them. Data, Cache and Share go
 * through Folder, which picks a test's home or the desktop's place and makes the folder. Both
 * forms of Write end in Replace, which fills a file beside the target and renames it over the old
 * one only after its bytes are synced. The only shared state is the home set by UseHome, which no
 * lock guards.
 */
#include "Engine/Files.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>

#include "Engine/Log.h"
#include "Engine/Split.h"

namespace vantorel {

namespace fs = std::filesystem;

static fs::path home;

void Files::UseHome(fs::path folder) { home = std::move(folder); }

static fs::path Variable(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

static fs::path PlayerHome() {
    fs::path folder = Variable("HOME");
    // Without HOME the user database answers, and /tmp is the last resort.
    if (folder.empty()) {
        const passwd* user = getpwuid(getuid());
        folder = user ? user->pw_dir : "/tmp";
    }
    return folder;
}

static fs::path Made(const fs::path& folder) {
    std::error_code fault;
    // create_directories is true only when it made something, so a folder that was there keeps its
    // rights. A new one is opened to its owner alone.
    if (fs::create_directories(folder, fault)) fs::permissions(folder, fs::perms::owner_all, fault);
    if (fault) Log::Error("[files] can't make " + folder.string() + ": " + fault.message());
    return folder;
}

// Where the desktop's rules put one kind of files.
static fs::path Base(const char* variable, const fs::path& usual) {
    const fs::path chosen = Variable(variable);
    // A relative path counts as unset, as does an empty one.
    return chosen.is_absolute() ? chosen : PlayerHome() / usual;
}

// Desktops call it by their language, and keep a list of such names: XDG_PICTURES_DIR="$HOME/Bilder"
static fs::path Pictures() {
    constexpr std::string_view NAME = "XDG_PICTURES_DIR=\"", HOME = "$HOME/";
    const std::string list = Files::ReadText(Base("XDG_CONFIG_HOME", ".config") / "user-dirs.dirs").value_or("");
    for (std::string_view line : Split(list, '\n')) {
        if (!line.starts_with(NAME) || !line.ends_with('"')) continue;
        const std::string_view path = line.substr(NAME.size(), line.size() - NAME.size() - 1);
        // "$HOME/Bilder" gives "Bilder", which Base puts below the home. An absolute path comes
        // through whole, because joining with one drops the left side.
        return path.starts_with(HOME) ? path.substr(HOME.size()) : path;
    }
    return "Pictures";
}

// The game's own folder there, or below the home of a test.
static fs::path Folder(const char* kind, const char* variable, const fs::path& usual) {
    // UseHome wins over the environment. Below such a home the folder is named by kind, such as
    // "data"; otherwise it is "vantorel" below the desktop's place.
    const fs::path own = home.empty() ? Variable("VANTOREL_HOME") : home;
    return Made(own.empty() ? Base(variable, usual) / "vantorel" : own / kind);
}

fs::path Files::Data() { return Folder("data", "XDG_DATA_HOME", ".local/share"); }
fs::path Files::Cache() { return Folder("cache", "XDG_CACHE_HOME", ".cache"); }
fs::path Files::Share() { return Folder("share", "XDG_PICTURES_DIR", Pictures()); }

// Appended to the whole name, "a.dat" to "a.dat.new", so that ClearUnfinished can find it as the
// extension.
static constexpr const char* UNFINISHED = ".new";

static std::error_code LastFault() { return {errno, std::generic_category()}; }

// One write may take only part of the bytes, so it goes on with the rest. A write of nothing
// counts as an error, or the loop could spin forever. The sync at the end must come before Replace
// renames, or a power cut could leave the new name on missing contents.
static std::error_code WriteAll(int file, ByteView bytes) {
    while (!bytes.empty()) {
        ssize_t n = write(file, bytes.data(), bytes.size());
        if (n < 0 && errno == EINTR) continue;
        if (n <= 0) return n < 0 ? LastFault() : std::make_error_code(std::errc::io_error);
        bytes = bytes.subspan(n);
    }
    return fsync(file) == 0 ? std::error_code() : LastFault();
}

std::error_code Files::Replace(const fs::path& file, ByteView bytes, For readers) {
    std::error_code ignored;
    // A failure here shows up again when the file is opened below.
    fs::create_directories(file.parent_path(), ignored);
    fs::path beside = file;
    beside += UNFINISHED;
    unlink(beside.c_str());  // what a killed process left, perhaps with other rights
    int out = open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, readers == For::OwnerOnly ? 0600 : 0644);
    if (out < 0) return LastFault();
    std::error_code fault = WriteAll(out, bytes);
    // Some file systems report a failed write only at close; an earlier fault is kept, as it tells
    // more.
    if (close(out) != 0 && !fault) fault = LastFault();
    // Both names are in one folder, thus on one file system, where rename swaps them in a single
    // step.
    if (!fault && rename(beside.c_str(), file.c_str()) != 0) fault = LastFault();
    if (fault) {
        unlink(beside.c_str());
        return fault;
    }
    // The new name itself lasts through a power cut only once the folder is synced too.
    int folder = open(file.parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    // Failures from here on aren't reported: the new file is already in place.
    if (folder >= 0) {
        fsync(folder);
        close(folder);
    }
    return {};
}

bool Files::Write(const fs::path& file, ByteView bytes, For readers) {
    std::error_code fault = Replace(file, bytes, readers);
    if (fault) Log::Error("[files] can't write " + file.string() + ": " + fault.message());
    return !fault;
}

bool Files::Write(const fs::path& file, std::string_view text, For readers) {
    return Write(file, ViewOf(text), readers);
}

void Files::ClearUnfinished(const fs::path& folder) {
    for (const fs::path& file : In(folder))
        if (file.extension() == UNFINISHED) unlink(file.c_str());
}

template <class Container>
static std::optional<Container> ReadAs(const fs::path& path) {
    int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) {
        // A missing file is an ordinary answer and leaves no line in the log.
        if (errno != ENOENT) Log::Error("[files] can't read " + path.string() + ": " + std::strerror(errno));
        return std::nullopt;
    }
    struct stat about;
    Container bytes;
    // A folder can be opened for reading too, so anything but a regular file is turned away here.
    bool good = fstat(file, &about) == 0 && S_ISREG(about.st_mode);
    if (good) bytes.resize(about.st_size);
    size_t have = 0;
    while (good && have < bytes.size()) {
        ssize_t n = read(file, bytes.data() + have, bytes.size() - have);
        if (n < 0 && errno == EINTR) continue;
        if (n < 0) {
            Log::Error("[files] can't read " + path.string() + ": " + std::strerror(errno));
            good = false;
        }
        if (n <= 0) break;
        have += n;
    }
    close(file);
    if (!good) return std::nullopt;
    // The size was taken before reading. If the file shrank since, the rest is cut off; what was
    // added since is not read.
    bytes.resize(have);
    return bytes;
}

std::optional<Bytes> Files::Read(const fs::path& file) { return ReadAs<Bytes>(file); }
std::optional<std::string> Files::ReadText(const fs::path& file) { return ReadAs<std::string>(file); }

std::vector<fs::path> Files::In(const fs::path& folder) {
    std::vector<fs::path> files;
    std::error_code fault;
    // When the folder can't be opened the iterator is at its end at once, and the list stays
    // empty.
    for (const fs::directory_entry& entry : fs::directory_iterator(folder, fault)) {
        if (entry.is_regular_file(fault)) files.push_back(entry.path());
    }
    // The file system gives names in no particular order.
    std::sort(files.begin(), files.end());
    return files;
}

}  // namespace vantorel
