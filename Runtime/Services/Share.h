// Hands a picture or a clip to the player to pass on, and finds out what became of it. On a PC a copy goes into the
// player's pictures and their folder opens; which program takes it from there nobody says.
#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>

namespace vantorel {

struct Share {
    static constexpr double GRACE = 0.3;      // seconds from coming back to asking what was picked
    static constexpr double NEVER_LEFT = 20;  // after which nothing has opened

    // Where files to share are made. The next one may replace them: what the player shares is a copy.
    static std::filesystem::path Dir();

    // Where the game is to be had; empty as long as no store has it.
    static std::string FreeOn();
    static std::string ClipText();
    // `standing`: the player's place among today's runs; `link`: in place of the store's.
    static std::string DailyText(int day, const std::string& region, float m,
                                 const std::optional<std::string>& standing,
                                 const std::optional<std::string>& link = {});

    // `what`: "daily_card" or "clip"; the region by its key. Send is for pictures.
    static void Send(const std::filesystem::path& file, const std::string& text, const std::string& title,
                     const std::string& what, const std::string& region);
    static void SendFile(const std::filesystem::path& file, const std::string& mime, const std::string& text,
                         const std::string& title, const std::string& what, const std::string& region);
    static bool Waiting();  // for what becomes of the last one

    static void Focus(bool front);  // the game is in front, or not
    static void Tick();             // every frame

    // What another system would do in its own way: show a file to the player (false: it can't), and name the app that
    // took it, if any.
    struct Item {
        std::filesystem::path file;
        std::string mime, text, title, what;
    };
    static std::function<bool(const Item& item)> Sheet;
    static std::function<std::optional<std::string>()> Answer;
    static std::string Target(const std::string& app);  // as it is counted
};

}  // namespace vantorel
