/*
 * Packs rectangles onto shared pages. Find offers a rectangle to the pages in order, and FindIn
 * reserves a spot in the first that has room; only when none has does Find add a page. Nothing is
 * given back, and the pages are process-wide state without a lock.
 */
#include "Engine/Text/GlyphAtlas.h"

#include <algorithm>
#include <string>
#include <vector>

namespace vantorel {

namespace {

// Glyphs stand side by side on shelves as high as their first one.
struct Shelf {
    int y, height, used;
};
struct Page {
    TextureRef texture;
    std::vector<Shelf> shelves;
    int top = 0;
};
std::vector<Page> pages;

bool FindIn(Page& page, int width, int height, int& x, int& y) {
    Shelf* best = nullptr;
    for (Shelf& shelf : page.shelves) {
        // Allows some waste to fill shelves: a height of 40 goes on those from 40 to 52, and the
        // lowest of them wins.
        bool fits = shelf.height >= height && shelf.height <= height + height / 4 + 2;
        if (fits && shelf.used + width <= GlyphAtlas::PAGE && (!best || shelf.height < best->height)) best = &shelf;
    }
    if (!best) {
        if (page.top + height > GlyphAtlas::PAGE || width > GlyphAtlas::PAGE) return false;
        best = &page.shelves.emplace_back(Shelf{page.top, height, 0});
        page.top += height;
    }
    x = best->used;
    y = best->y;
    best->used += width;
    return true;
}

}  // namespace

GlyphAtlas::Place GlyphAtlas::Find(int width, int height) {
    // The extra pixel to the right and above is the gap to the neighbours.
    width = std::min(width + 1, PAGE);
    height = std::min(height + 1, PAGE);
    int x = 0, y = 0;
    auto page = std::find_if(pages.begin(), pages.end(), [&](Page& p) { return FindIn(p, width, height, x, y); });
    if (page == pages.end()) {
        TextureRef texture =
            Texture::Make("glyphs " + std::to_string(pages.size() + 1), PAGE, PAGE, {.format = TextureFormat::R8});
        texture->wrap = TextureWrap::Clamp;
        pages.push_back({texture, {}, 0});
        // push_back may move the pages, so the iterator is taken anew. An empty page has room for
        // anything up to PAGE, so FindIn succeeds here.
        page = pages.end() - 1;
        FindIn(*page, width, height, x, y);
    }
    std::span<uint8_t> rows = page->texture->EditRows(y, height);
    return {page->texture, x, y, rows.data() + x};
}

}  // namespace vantorel
