// The interface's colours, anchors and icons. Colours are sRGB, as everything on the canvas.
#pragma once

#include <array>
#include <cmath>
#include <string_view>
#include <utility>

#include "Engine/Math.h"
#include "Runtime/Meta/Loadout.h"

namespace vantorel {

struct HudColors {
    // "#eef4f7", with or without the sign; black where it can't be read.
    static constexpr Color H(std::string_view hex, float a = 1) {
        if (!hex.empty() && hex.front() == '#') hex.remove_prefix(1);
        int bytes[3] = {0, 0, 0};
        for (std::size_t i = 0; i < 6; ++i) {
            char c = i < hex.size() ? hex[i] : '?';
            int digit = c >= '0' && c <= '9'   ? c - '0'
                        : c >= 'a' && c <= 'f' ? c - 'a' + 10
                        : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                               : -1;
            if (digit < 0) return {0, 0, 0, a};
            bytes[i / 2] = bytes[i / 2] * 16 + digit;
        }
        return Rgb(bytes[0], bytes[1], bytes[2], a);
    }
    static constexpr Color Rgb(int r, int g, int b, float a = 1) {
        return {static_cast<float>(r) / 255, static_cast<float>(g) / 255, static_cast<float>(b) / 255, a};
    }
    static constexpr Color Fade(const Color& c, float a) { return {c.r, c.g, c.b, a}; }

    // Alphas are authored as they look. On the canvas, which blends in linear light, dark plates need more of it and
    // light lines less.
    static float DarkA(float a) { return 1 - std::pow(1 - a, 2.2f); }
    static float LightA(float a) { return std::pow(a, 2.2f); }
};

struct HudPalette : HudColors {
    static constexpr Color Ink = H("#eef4f7"), InkDim = H("#a9bbc5"), InkFaint = H("#6f838e"), Kick = H("#c6d5dc");
    static constexpr Color Money = H("#9cf3ff"), Glint = H("#9cf3ff"), Alarm = H("#ff5040"), Red = H("#ff5440");
    static constexpr Color Breath = H("#7df0ff"), OnBreath = H("#10272b");  // primary buttons, and texts on them
    static constexpr Color Plasma = H("#ff4f8b"), OnPlasma = H("#2c0715");
    static constexpr const char* VioletHex = "#c9a6ff";
    static constexpr Color Violet = H(VioletHex);
    static constexpr Color StarDim{0.93f, 0.96f, 0.97f, 0.3f}, StarOld{0.6f, 0.92f, 1, 0.5f};
    static constexpr Color VeilC = Rgb(8, 14, 24), GlassC = Rgb(10, 17, 28), ClipDark{0.02f, 0.03f, 0.05f};
    static constexpr Color PinFill = Rgb(12, 16, 18, 0.82f);
    static constexpr Color HaloC{0.02f, 0.035f, 0.06f, 0.6f};
    static constexpr Color TrackIdle{0.93f, 0.96f, 0.97f, 0.0357544f};  // LightA(0.22)
    static constexpr Color BtnIdle = Fade(GlassC, 0.3879344f);          // DarkA(0.2)
    static constexpr Color BtnHeld = Rgb(140, 150, 160, 0.55f);
    static constexpr Color White{1, 1, 1};

    inline static const Vec2 TL{0, 1}, TC{0.5f, 1}, TR{1, 1}, MID{0.5f, 0.5f}, BL{0, 0}, BC{0.5f, 0}, BR{1, 0};

    // Where a veil is how dark: (position, alpha), from its dark side on.
    using Stop = std::pair<float, float>;
    static constexpr std::array<Stop, 3> VeilH = {{{0, 0.86f}, {0.42f, 0.55f}, {0.72f, 0}}};
    static constexpr std::array<Stop, 3> VeilV = {{{0, 0.92f}, {0.55f, 0.7f}, {1, 0.1f}}};

    // The cells of the icon sheet, row by row.
    // clang-format off
    enum class Ic {
        Smash = 0, Stomp, Super, Breath, Pause, Heart, Shop, Kaiju,
        Gear = 8, Play, Podium, Ad, Back, Close, Again, Pin,
        Sound = 16, Mute, Portal, Lock, Check, NoAds, Skull, Bolt,
        Chest = 24, Gem, Quest, Pass, Rocket, Roar, Quake, Regrow,
        ArmRocket = 32, Coin, Parts, Crown, Flame, Skyline,
    };
    // clang-format on
    // An empty slot, -1, shows what regrows.
    static constexpr Ic AddOnIcon(AddOn a) {
        const int kind = static_cast<int>(a);
        return kind < 0 || kind > 4 ? Ic::Regrow : static_cast<Ic>(static_cast<int>(Ic::Rocket) + kind);
    }
    static constexpr int IC_COUNT = 38, IC_COLS = 8, IC_ROWS = 5, IC_CELL = 128;
};

}  // namespace vantorel
