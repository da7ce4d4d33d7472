#include "Runtime/Duels/RunPack.h"

#include <algorithm>
#include <limits>
#include <tuple>

#include "Engine/Format.h"
#include "Engine/Gzip.h"
#include "Runtime/App/M3.h"
#include "Runtime/Duels/RunBytes.h"

namespace vantorel {
namespace {

constexpr uint32_t TRACK = 0x56445431;
constexpr uint32_t REPLAY = 0x56445232;

// What one unit of a stored number is worth.
constexpr double T = 0.0005;  // seconds
constexpr double POS = 0.005;
constexpr double AIM = 0.0001;
constexpr double ANG = 0.0001;
constexpr double SIZE = 0.0001;
constexpr double FINE = 0.001;
constexpr double COARSE = 0.01;
constexpr double UNIT = 0.01;
constexpr double DMG = 1000;  // dollars

int64_t Q(double value, double step) {
    constexpr double MOST = 9e18;
    if (std::isnan(value)) return 0;
    return static_cast<int64_t>(std::clamp(std::nearbyint(value / step), -MOST, MOST));
}

// Hostile numbers may run over: they wrap.
int64_t Sum(int64_t a, int64_t b) { return static_cast<int64_t>(static_cast<uint64_t>(a) + static_cast<uint64_t>(b)); }
int64_t Difference(int64_t a, int64_t b) {
    return static_cast<int64_t>(static_cast<uint64_t>(a) - static_cast<uint64_t>(b));
}

// Signed numbers of either sign are short when small.
void WriteS(ByteWriter& to, int64_t v) { to.U(static_cast<uint64_t>(v) << 1 ^ static_cast<uint64_t>(v >> 63)); }
int64_t ReadS(ByteReader& from) {
    uint64_t u = from.U();
    return static_cast<int64_t>(u >> 1 ^ (0 - (u & 1)));
}

// --- Columns --------------------------------------------------------------------------------------------------------
// A list is stored field by field. Each names one field both ways: how it becomes a number, and how the number becomes
// the field again. `follows` says for which elements the difference to the one before is stored. The numbers of the
// column come back, since others may refer to them.

using Numbers = std::vector<int64_t>;

template <class Element>
struct ColumnWriter {
    ByteWriter& to;
    const std::vector<Element>& list;

    template <class Follows, class Take, class Give>
    Numbers Each(Follows follows, Take take, Give) {
        Numbers numbers;
        numbers.reserve(list.size());
        for (size_t i = 0; i < list.size(); i++) {
            numbers.push_back(take(list[i], i));
            WriteS(to, i > 0 && follows(i) ? Difference(numbers[i], numbers[i - 1]) : numbers[i]);
        }
        return numbers;
    }
};

template <class Element>
struct ColumnReader {
    ByteReader& from;
    std::vector<Element>& list;

    template <class Follows, class Take, class Give>
    Numbers Each(Follows follows, Take, Give give) {
        Numbers numbers;
        numbers.reserve(list.size());
        for (size_t i = 0; i < list.size() && from.Ok(); i++) {
            int64_t number = ReadS(from);
            numbers.push_back(i > 0 && follows(i) ? Sum(number, numbers[i - 1]) : number);
            give(list[i], numbers[i], i);
        }
        numbers.resize(list.size());
        return numbers;
    }
};

constexpr auto DELTA = [](size_t) { return true; };
constexpr auto PLAIN = [](size_t) { return false; };

template <class Columns, class Element, class Follows>
Numbers Float(Columns& c, float Element::*field, double step, Follows follows) {
    return c.Each(
        follows, [=](const Element& e, size_t) { return Q(e.*field, step); },
        [=](Element& e, int64_t v, size_t) { e.*field = static_cast<float>(static_cast<double>(v) * step); });
}

template <class Columns, class Element, class Follows>
void Vector(Columns& c, Vec3 Element::*field, double step, Follows follows) {
    for (int axis = 0; axis < 3; axis++)
        c.Each(
            follows, [=](const Element& e, size_t) { return Q((e.*field)[axis], step); },
            [=](Element& e, int64_t v, size_t) {
                (e.*field)[axis] = static_cast<float>(static_cast<double>(v) * step);
            });
}

// A whole number keeps as many of the low bits as its field has.
template <class Columns, class Element, class Number, class Follows>
void Whole(Columns& c, Number Element::*field, Follows follows) {
    c.Each(
        follows, [=](const Element& e, size_t) { return int64_t{e.*field}; },
        [=](Element& e, int64_t v, size_t) { e.*field = static_cast<Number>(v); });
}

template <class Columns, class Element>
void Byte(Columns& c, int Element::*field) {
    c.Each(
        PLAIN, [=](const Element& e, size_t) { return int64_t{e.*field}; },
        [=](Element& e, int64_t v, size_t) { e.*field = static_cast<uint8_t>(v); });
}

template <class Columns, class Element>
void Flags(Columns& c, bool Element::*bit0, bool Element::*bit1) {
    c.Each(
        PLAIN, [=](const Element& e, size_t) { return int64_t{e.*bit0 | e.*bit1 << 1}; },
        [=](Element& e, int64_t v, size_t) {
            e.*bit0 = v & 1;
            e.*bit1 = v & 2;
        });
}

// A span since the element before is nearly what their times say: only the rest is stored.
template <class Columns, class Element>
void Span(Columns& c, float Element::*field, const Numbers& times) {
    auto between = [&](size_t i) { return i > 0 ? Difference(times[i], times[i - 1]) : 0; };
    c.Each(
        PLAIN, [&](const Element& e, size_t i) { return Difference(Q(e.*field, T), between(i)); },
        [&](Element& e, int64_t v, size_t i) {
            e.*field = static_cast<float>(static_cast<double>(Sum(v, between(i))) * T);
        });
}

// --- Archives -------------------------------------------------------------------------------------------------------

struct Pack : PutFields {
    // `bytes`: how many an element takes at least.
    template <class Element, class Columns>
    void Group(const std::vector<Element>& list, int, Columns columns) {
        to.U(list.size());
        ColumnWriter<Element> writer{to, list};
        columns(writer);
    }

    void Texts(const std::vector<DuelRec::TextEv>& list) {
        to.U(list.size());
        int64_t last = 0;
        for (const DuelRec::TextEv& ev : list) {
            int64_t t = Q(ev.tr, T);
            WriteS(to, Difference(t, last));
            last = t;
            Text(ev.a);
            Text(ev.b);
            for (int axis = 0; axis < 3; axis++) WriteS(to, Q(ev.p[axis], COARSE));
        }
    }

    // Sample after sample of one unit, so that neighbours are alike.
    static std::vector<DuelRec::UnitKey> ByUnit(std::vector<DuelRec::UnitKey> list) {
        std::sort(list.begin(), list.end(),
                  [](const auto& a, const auto& b) { return std::tie(a.id, a.tr) < std::tie(b.id, b.tr); });
        return list;
    }
};

struct Unpack : GetFields {
    size_t Count(size_t bytes) {
        uint64_t n = from.U();
        if (n > 1'000'000 || n > from.Left() / bytes + 1) from.Fail("count");
        return from.Ok() ? n : 0;
    }

    template <class Element, class Columns>
    void Group(std::vector<Element>& list, int bytes, Columns columns) {
        list.resize(Count(bytes));
        ColumnReader<Element> reader{from, list};
        columns(reader);
    }

    void Texts(std::vector<DuelRec::TextEv>& list) {
        int64_t t = 0;
        for (size_t n = Count(6); n > 0; n--) {
            DuelRec::TextEv ev;
            t = Sum(t, ReadS(from));
            ev.tr = static_cast<float>(static_cast<double>(t) * T);
            Text(ev.a);
            Text(ev.b);
            for (int axis = 0; axis < 3; axis++)
                ev.p[axis] = static_cast<float>(static_cast<double>(ReadS(from)) * COARSE);
            if (!from.Ok()) return;
            list.push_back(std::move(ev));
        }
    }

    static std::vector<DuelRec::UnitKey>& ByUnit(std::vector<DuelRec::UnitKey>& list) { return list; }
};

// --- Layouts --------------------------------------------------------------------------------------------------------

// Everything after the version, which both forms begin with.
void Header(auto& a, auto& r) {
    RunHeader(a, r);
    KitLevels(a, r.kit);
    a.F(r.hurt);
    WornAddOns(a, r.addons);
    a.Bool(r.synthetic);
    a.U8(r.mode);
}

void StateColumns(auto& c) {
    using K = DuelRec::Key;
    Numbers tr = Float(c, &K::tr, T, DELTA);
    Numbers gt = Float(c, &K::gt, T, DELTA);
    Span(c, &K::dtr, tr);
    Span(c, &K::dts, gt);
    Vector(c, &K::pos, POS, DELTA);
    Vector(c, &K::aim, AIM, DELTA);
    Float(c, &K::heading, ANG, DELTA);
    Float(c, &K::speed, COARSE, DELTA);
    Float(c, &K::turnVel, FINE, DELTA);
    Float(c, &K::y, POS, DELTA);
    Float(c, &K::airY, POS, DELTA);
    Float(c, &K::S, SIZE, DELTA);
    Float(c, &K::St, SIZE, DELTA);
    Float(c, &K::hp, COARSE, DELTA);
    Float(c, &K::energy, COARSE, DELTA);
    Float(c, &K::moveX, FINE, DELTA);
    Float(c, &K::moveY, FINE, DELTA);
    Float(c, &K::damage, DMG, DELTA);
    Float(c, &K::xp, DMG, DELTA);
    Float(c, &K::combo, COARSE, DELTA);
    Float(c, &K::comboT, FINE, DELTA);
    Float(c, &K::mult, COARSE, DELTA);
    Float(c, &K::leap, FINE, DELTA);
    for (auto field : {&K::tier, &K::kills, &K::leveled, &K::level}) Whole(c, field, DELTA);
    Flags(c, &K::breath, &K::alive);
}

void ActColumns(auto& c) {
    using A = DuelRec::ActEv;
    Float(c, &A::tr, T, DELTA);
    Byte(c, &A::act);
    for (auto field : {&A::side, &A::chain, &A::leg}) Whole(c, field, PLAIN);
    Whole(c, &A::prey, DELTA);
}

void SpawnColumns(auto& c) {
    using U = DuelRec::UnitEv;
    Float(c, &U::tr, T, DELTA);
    Whole(c, &U::id, DELTA);
    Byte(c, &U::type);
    for (auto field : {&U::pos, &U::vel, &U::target, &U::spot}) Vector(c, field, UNIT, PLAIN);
    for (auto field : {&U::heading, &U::cd, &U::lane, &U::orbit, &U::r, &U::alt, &U::bombT})
        Float(c, field, FINE, PLAIN);
    for (auto field : {&U::dir, &U::bombs, &U::toN, &U::fromN, &U::phase}) Whole(c, field, PLAIN);
    Flags(c, &U::hasSpot, &U::passed);
}

void IdColumns(auto& c) {
    Float(c, &DuelRec::IdEv::tr, T, DELTA);
    Whole(c, &DuelRec::IdEv::id, DELTA);
}

// Angles that fit their sixteen bits stay as they are, the others are wrapped.
float Fitting(float angle) { return std::abs(angle) <= 3.2767f ? angle : M3::WrapA(angle); }

void UnitColumns(auto& c) {
    using K = DuelRec::UnitKey;
    Numbers ids = c.Each(
        DELTA, [](const K& k, size_t) { return int64_t{static_cast<uint16_t>(k.id)}; },
        [](K& k, int64_t v, size_t) { k.id = static_cast<uint16_t>(v); });
    auto sameUnit = [&](size_t i) { return ids[i] == ids[i - 1]; };
    c.Each(
        sameUnit, [](const K& k, size_t) { return int64_t{Quantised(k.tr * 100, 0, 65535)}; },
        [](K& k, int64_t v, size_t) { k.tr = static_cast<uint16_t>(v) / 100.0f; });

    auto shorts = [&](auto field, float scale, auto prepared) {
        c.Each(
            sameUnit, [=](const K& k, size_t) { return int64_t{Quantised(prepared(field(k)) * scale, -32768, 32767)}; },
            [=](K& k, int64_t v, size_t) { field(k) = static_cast<int16_t>(v) / scale; });
    };
    for (int axis = 0; axis < 3; axis++)
        shorts(
            [=](auto& k) -> auto& { return k.pos[axis]; }, 10, [](float metres) { return metres; });
    shorts(
        [](auto& k) -> auto& { return k.heading; }, 10000, Fitting);
    shorts(
        [](auto& k) -> auto& { return k.orbit; }, 10000, Fitting);
}

void AddOnColumns(auto& c) {
    using A = DuelRec::AddOnEv;
    Float(c, &A::tr, T, DELTA);
    Whole(c, &A::kind, PLAIN);
    Whole(c, &A::n, PLAIN);
    for (auto field : {&A::a, &A::b, &A::c, &A::d}) Vector(c, field, FINE, PLAIN);
}

void ReplayLayout(auto& a, auto& r) {
    a.Group(r.keys, 29, [](auto& c) { StateColumns(c); });
    a.Group(r.acts, 6, [](auto& c) { ActColumns(c); });
    a.Group(r.spawns, 28, [](auto& c) { SpawnColumns(c); });
    for (auto* list : {&r.kills, &r.chunks, &r.releases}) a.Group(*list, 2, [](auto& c) { IdColumns(c); });
    a.Texts(r.banners);
    a.Texts(r.callouts);
    a.Group(a.ByUnit(r.unitKeys), 7, [](auto& c) { UnitColumns(c); });
    a.Group(r.addonEvs, 15, [](auto& c) { AddOnColumns(c); });
}

void TrackLayout(auto& a, auto& keys, auto& addonEvs) {
    a.Group(keys, 4, [](auto& c) {
        using K = DuelRec::Key;
        Float(c, &K::tr, T, DELTA);
        Float(c, &K::gt, T, DELTA);
        Float(c, &K::damage, DMG, DELTA);
        Whole(c, &K::tier, DELTA);
    });
    a.Group(addonEvs, 2, [](auto& c) {
        Float(c, &DuelRec::AddOnEv::tr, T, DELTA);
        Whole(c, &DuelRec::AddOnEv::kind, PLAIN);
    });
}

Pack Begin(uint32_t magic, const DuelRec& run) {
    Pack pack;
    pack.to.U32(magic);
    pack.I32(run.version);
    Header(pack, run);
    return pack;
}

// Reads magic and header, then the rest with `layout`, and makes sure that nothing is left.
template <class Layout>
RunRead ReadForm(ByteView body, uint32_t magic, const char* otherwise, Layout layout) {
    Unpack unpack{{ByteReader(body), 4096}};
    uint32_t found = unpack.from.U32();
    if (!unpack.from.Ok()) return {nullptr, unpack.from.Failure()};
    if (found != magic) return {nullptr, otherwise};
    auto run = std::make_shared<DuelRec>();
    unpack.I32(run->version);
    if (run->version > DuelRec::VERSION)
        return {nullptr, Format("duel run v{0} is newer than this game", run->version)};
    Header(unpack, *run);
    layout(unpack, *run);
    if (unpack.from.Ok() && unpack.from.Left() > 0) unpack.from.Fail("trailing bytes");
    if (!unpack.from.Ok()) return {nullptr, unpack.from.Failure()};
    return {run, {}};
}

// Unpacks and reads on; packed or unpacked, a form has its largest size.
RunRead ReadPacked(ByteView packed, RunRead (*readBody)(ByteView)) {
    if (packed.size() < 10 || packed.size() > RunPack::MAX_GZ) return {nullptr, "size"};
    GzipReader reader(packed, RunPack::MAX_RAW + 1);
    Bytes body(RunPack::MAX_RAW + 1);
    body.resize(reader.Read(body));
    if (body.size() > RunPack::MAX_RAW) return {nullptr, "size"};
    if (reader.Failed()) return {nullptr, "damaged data"};
    return readBody(body);
}

}  // namespace

std::vector<DuelRec::Key> RunPack::TrackKeys(const DuelRec& run) {
    std::vector<DuelRec::Key> kept;
    int64_t lastSlot = std::numeric_limits<int64_t>::min();
    for (size_t i = 0; i < run.keys.size(); i++) {
        const DuelRec::Key& key = run.keys[i];
        int64_t slot = Q(std::floor(key.gt * TRACK_HZ), 1);
        if (i > 0 && i + 1 < run.keys.size() && slot <= lastSlot && key.tier == kept.back().tier) continue;
        kept.push_back(key);
        lastSlot = std::max(lastSlot, slot);
    }
    return kept;
}

Bytes RunPack::Track(const DuelRec& run) {
    Pack pack = Begin(TRACK, run);
    std::vector<DuelRec::Key> keys = TrackKeys(run);
    TrackLayout(pack, keys, run.addonEvs);
    return Gzip::Pack(pack.to.bytes);
}

Bytes RunPack::Replay(const DuelRec& run) {
    Pack pack = Begin(REPLAY, run);
    ReplayLayout(pack, run);
    return Gzip::Pack(pack.to.bytes);
}

RunRead RunPack::ReadTrack(ByteView packed) { return ReadPacked(packed, ReadTrackBody); }
RunRead RunPack::ReadReplay(ByteView packed) { return ReadPacked(packed, ReadReplayBody); }

RunRead RunPack::ReadTrackBody(ByteView body) {
    RunRead read = ReadForm(body, TRACK, "not a run's track",
                            [](Unpack& a, DuelRec& run) { TrackLayout(a, run.keys, run.addonEvs); });
    if (!read) return read;
    read.run->trackOnly = true;
    for (DuelRec::Key& key : read.run->keys) {
        key.level = 1;
        key.alive = true;
    }
    if (read.run->died && !read.run->keys.empty()) read.run->keys.back().alive = false;
    return read;
}

RunRead RunPack::ReadReplayBody(ByteView body) {
    RunRead read = ReadForm(body, REPLAY, "not a run's replay", [](Unpack& a, DuelRec& run) { ReplayLayout(a, run); });
    if (read)
        std::stable_sort(read.run->unitKeys.begin(), read.run->unitKeys.end(),
                         [](const auto& a, const auto& b) { return std::tie(a.tr, a.id) < std::tie(b.tr, b.id); });
    return read;
}

}  // namespace vantorel
