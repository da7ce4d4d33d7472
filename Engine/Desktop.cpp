#include "Engine/Desktop.h"

#include <SDL.h>
#include <unistd.h>

#include <cstdlib>

#include "Engine/Log.h"
#include "Engine/Web.h"

namespace vantorel {

static bool Done(int result, const char* what) {
    if (result != 0) Log::Error(std::string("[desktop] can't ") + what + ": " + SDL_GetError());
    return result == 0;
}

bool Desktop::Open(const std::filesystem::path& path) {
    std::string address = "file://";
    for (const std::filesystem::path& part : std::filesystem::absolute(path).relative_path())
        address += "/" + Web::Escape(part.string());
    return Done(SDL_OpenURL(address.c_str()), "open a folder");
}

bool Desktop::Copy(const std::string& text) { return Done(SDL_SetClipboardText(text.c_str()), "copy a text"); }

void Desktop::Say(const std::string& title, const std::string& text) {
    if (isatty(STDERR_FILENO)) return;
    setenv("LC_ALL", "C.UTF-8", 1);  // the box ends at the first letter that the computer's locale lacks
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), text.c_str(), nullptr);
}

}  // namespace vantorel
