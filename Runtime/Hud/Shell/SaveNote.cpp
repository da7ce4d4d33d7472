#include "Runtime/Hud/Shell/SaveNote.h"

#include <cerrno>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"

namespace vantorel {

static std::string Trouble() {
    switch (Store::Fault().value()) {
        case 0:
            return Duel::LastUnsaved ? L::T("Your last duel couldn't be saved: is the disk full?") : "";
        case ENOSPC:
        case EDQUOT:
            return L::T("Progress isn't being saved: the disk is full");
        case EACCES:
        case EPERM:
        case EROFS:
        case ENOENT:
            return L::T("Progress isn't being saved: the game's folder can't be written to");
        default:
            return L::T("Progress isn't being saved: the disk reports an error");
    }
}

Rect& SaveNote::AddTo(Rect& screen, Vec2 anchor, Vec2 pos) {
    Label& line = TxtAt(screen, "unsaved", anchor, pos, {366, 13}, hud.fTextB, 11, Ink);
    line.material = Halo(hud.fTextB);
    lines.push_back(&DuelView::Shrinking(line, 7));
    return line.rect;
}

void SaveNote::AddBelow(Rect& column) { AddTo(column, BL, {0, -15}).ignoresLayout = true; }

void SaveNote::Update() {
    const std::string trouble = Trouble();
    for (Label* line : lines) {
        line->rect.active = !trouble.empty();
        line->text = trouble;
    }
}

}  // namespace vantorel
