// The run file. One description of its layout serves both ways: Put writes what Get reads.

#include "Engine/Format.h"
#include "Engine/Gzip.h"
#include "Runtime/App/M3.h"
#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Duels/RunBytes.h"

namespace vantorel {
namespace {

constexpr uint32_t MAGIC = 0x56445531;
constexpr size_t MOST = 64 << 20;  // bytes of an unpacked run
constexpr float OLD_HURT = 2.3f;

struct Put : PutFields {
    void I16(int v) { to.U16(v); }
    void I8(int v) { to.U8(v); }
    void Flags(bool bit0, bool bit1) { to.U8(bit0 | bit1 << 1); }
    template <class... T>
    void V(const T&... v) {
        (F(v.x, v.y, v.z), ...);
    }

    // Coarser forms of the unit samples: hundredths of a second, tenths of a metre, ten-thousandths of a radian.
    void Hundredths(float v) { to.U16(Quantised(v * 100, 0, 65535)); }
    void Id16(int v) { to.U16(v); }
    void Tenths(const Vec3& v) {
        for (int i = 0; i < 3; i++) to.U16(Quantised(v[i] * 10, -32768, 32767));
    }
    void Angle(float v) { to.U16(Quantised(M3::WrapA(v) * 10000, -32768, 32767)); }

    template <class T, class Element>
    void List(const std::vector<T>& list, Element element) {
        to.I32(static_cast<int>(list.size()));
        for (const T& item : list) element(*this, item);
    }
    static bool EndedBefore(int) { return false; }  // all of it is written
};

struct Get : GetFields {
    int version = 0;

    void I16(int& v) { v = from.I16(); }
    void I8(int& v) { v = from.I8(); }
    void Flags(bool& bit0, bool& bit1) {
        int flags = from.U8();
        bit0 = flags & 1;
        bit1 = flags & 2;
    }
    template <class... T>
    void V(T&... v) {
        (F(v.x, v.y, v.z), ...);
    }

    void Hundredths(float& v) { v = from.U16() / 100.0f; }
    void Id16(int& v) { v = from.U16(); }
    void Tenths(Vec3& v) {
        for (int i = 0; i < 3; i++) v[i] = from.I16() / 10.0f;
    }
    void Angle(float& v) { v = from.I16() / 10000.0f; }

    template <class T, class Element>
    void List(std::vector<T>& list, Element element) {
        int count = from.I32();
        for (int i = 0; i < count; i++) {
            T item;
            element(*this, item);
            if (!from.Ok()) return;
            list.push_back(std::move(item));
        }
    }
    bool EndedBefore(int since) const { return version < since; }
};

void Id(auto& a, auto& ev) {
    a.F(ev.tr);
    a.I32(ev.id);
}

void Words(auto& a, auto& ev) {
    a.F(ev.tr);
    a.Text(ev.a);
    a.Text(ev.b);
    a.V(ev.p);
}

// Everything after the version, in the order in which versions added it.
void Layout(auto& a, auto& r) {
    RunHeader(a, r);
    a.List(r.keys, [](auto& a, auto& k) {
        a.F(k.tr, k.dtr, k.dts, k.gt);
        a.V(k.pos, k.aim);
        a.F(k.heading, k.speed, k.turnVel, k.y, k.airY, k.S, k.St, k.hp, k.energy, k.moveX, k.moveY, k.damage, k.xp,
            k.combo, k.comboT, k.mult, k.leap);
        a.U8(k.tier);
        a.I16(k.kills);
        a.I16(k.leveled);
        a.U8(k.level);
        a.Flags(k.breath, k.alive);
    });
    a.List(r.acts, [](auto& a, auto& e) {
        a.F(e.tr);
        a.U8(e.act);
        a.I8(e.side);
        a.U8(e.chain);
        a.U8(e.leg);
        a.I32(e.prey);
    });
    a.List(r.spawns, [](auto& a, auto& u) {
        a.F(u.tr);
        a.I32(u.id);
        a.U8(u.type);
        a.V(u.pos, u.vel, u.target, u.spot);
        a.F(u.heading, u.cd, u.lane, u.orbit, u.r, u.alt, u.bombT);
        for (auto* number : {&u.dir, &u.bombs, &u.toN, &u.fromN, &u.phase}) a.I32(*number);
        a.Flags(u.hasSpot, u.passed);
    });
    for (auto* list : {&r.kills, &r.chunks, &r.releases}) a.List(*list, [](auto& a, auto& e) { Id(a, e); });
    for (auto* list : {&r.banners, &r.callouts}) a.List(*list, [](auto& a, auto& e) { Words(a, e); });

    if (a.EndedBefore(2)) return;
    a.List(r.unitKeys, [](auto& a, auto& k) {
        a.Hundredths(k.tr);
        a.Id16(k.id);
        a.Tenths(k.pos);
        a.Angle(k.heading);
        a.Angle(k.orbit);
    });

    if (a.EndedBefore(4)) return;
    KitLevels(a, r.kit);

    if (a.EndedBefore(5)) return;
    a.F(r.hurt);

    if (a.EndedBefore(6)) return;
    WornAddOns(a, r.addons);
    a.List(r.addonEvs, [](auto& a, auto& e) {
        a.F(e.tr);
        a.U8(e.kind);
        a.U8(e.n);
        a.V(e.a, e.b, e.c, e.d);
    });

    if (a.EndedBefore(7)) return;
    a.Bool(r.synthetic);
    a.U8(r.mode);
}

}  // namespace

Bytes DuelRec::Write() const {
    Put put;
    put.to.U32(MAGIC);
    put.I32(version);
    Layout(put, *this);
    return Gzip::Pack(put.to.bytes);
}

RunRead DuelRec::ReadBody(ByteView unpacked) {
    Get get{{ByteReader(unpacked), 0x7FFFFFFF}};
    if (get.from.U32() != MAGIC) return {nullptr, "not a duel run"};
    auto run = std::make_shared<DuelRec>();
    get.I32(run->version);
    if (run->version > VERSION) return {nullptr, Format("duel run v{0} is newer than this game", run->version)};
    run->hurt = OLD_HURT;
    get.version = run->version;
    Layout(get, *run);
    if (!get.from.Ok()) return {nullptr, get.from.Failure()};
    return {run, {}};
}

RunRead DuelRec::Read(ByteView file) {
    // What stands behind the run is never looked at, so it may be damaged too.
    GzipReader reader(file, MOST);
    Bytes body;
    for (size_t got = 1; got > 0;) {
        size_t have = body.size();
        body.resize(have + (64 << 10));
        got = reader.Read(std::span(body).subspan(have));
        body.resize(have + got);
    }
    RunRead read = ReadBody(body);
    if (!read && reader.Failed()) read.failure = "damaged data";
    return read;
}

}  // namespace vantorel
