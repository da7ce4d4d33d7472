// The recipe of one kaiju look. Colours are six-digit hexadecimal texts with a leading #; an empty one is not set.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace vantorel {

enum class SkinTier { Standard = 0, Earned = 1, Premium = 2, Elite = 3, Seasonal = 4, League = 5 };
enum class SmashStyle { Classic = 0, Hammer = 1, Rake = 2, Gore = 3, Showboat = 4 };
enum class BackStyle {
    Classic = 0,
    Gold = 1,
    Thorns = 2,
    Crystals = 3,
    Sail = 4,
    Spikes = 5,
    Fins = 6,
    Armor = 7,
    Coral = 8,
    Lanterns = 9
};
enum class TailTip { None = 0, Crystal = 1, Club = 2, Blade = 3, Spear = 4, Fluke = 5, Tuft = 6 };
enum class SkinMarks { None = 0, Lichen = 1, Bands = 2, Cracks = 3, Circuits = 4, Barnacles = 5, Harlequin = 6 };
enum class SkinGlow { Plates = 0, Pulse = 1, Flicker = 2, Scan = 3, Lanterns = 4, None = 5 };

enum class SkinExtra : uint32_t {
    None = 0,
    Brow = 1,
    Swept = 2,
    Nose = 4,
    Crown = 8,
    Antennae = 16,
    Visor = 32,
    Frill = 64,
    Gills = 128,
    Whiskers = 256,
    Antlers = 512,
    Mane = 1024,
    Mask = 2048,
    ArmSpikes = 4096,
    Shards = 8192,
    ArmFins = 16384,
    Gauntlets = 32768,
    Cuffs = 65536,
    Plume = 131072
};
constexpr SkinExtra operator|(SkinExtra a, SkinExtra b) { return SkinExtra(uint32_t(a) | uint32_t(b)); }
constexpr bool Has(SkinExtra set, SkinExtra one) { return (uint32_t(set) & uint32_t(one)) != 0; }

struct SkinDef {
    std::string id;    // in stored choices, duel runs and telemetry
    std::string name;  // English, translated where shown
    SkinTier tier = SkinTier::Standard;
    int region = -1;     // Earned: the region whose capital unlocks it
    int season = -1;     // Seasonal and League: month, as Season::IdOf counts them
    int seasonPart = 0;  // Seasonal: 0 the first tier's colourway of the paid track, 1 the last tier's
    int league = -1;     // League: the league whose reaching grants it

    SmashStyle smash = SmashStyle::Classic;
    BackStyle back = BackStyle::Classic;
    SkinExtra extras = SkinExtra::None;
    TailTip tip = TailTip::None;
    SkinMarks marks = SkinMarks::None;
    SkinGlow glowAnim = SkinGlow::Plates;

    std::string skin, hide, belly;
    std::string plate, plate2;  // plate2: plate where not set
    std::string claw;
    std::string eye;
    std::string glow, glow2;  // glow2: glow where not set
    std::string a1, a2, a3;   // accents of the extra parts; plate, hide and belly where not set
    std::string breath;       // glow where not set

    // Proportions, 1 being the reference body.
    float bulk = 1, head = 1, snout = 1, arm = 1, tail = 1, leg = 1;

    float gloss = 1;  // scale of the roughness: lower is glossier
    float metal = 0;
    float clawMetal = 0;
    float plateRough = 0.55f, plateMetal = 0, plateGlow = 1;  // of back decorations that aren't the classic plates

    std::vector<std::string> notes;  // what the skin screen says, English

    std::string model;     // name of the imported model; none: the body is built in code
    std::string modelMat;  // its material variant; the one named like the model where not set
    // How the imported model's own pose differs from the rig's neutral one, in radians, and how far its joints go.
    float poseLean = 0, poseArm = 0, poseArmIn = 0, poseElbow = 0, poseWrist = 0, poseHead = 0;
    float poseJaw = 0.65f;
    float poseSwing = 0.6f;
    float poseLift = 0;
    float poseElbowOpen = 1;
    float poseLiftElbow = 0;
    float poseBreathUp = 0;
    float modelScale = 1;
    float modelZ = 0;
};

}  // namespace vantorel
