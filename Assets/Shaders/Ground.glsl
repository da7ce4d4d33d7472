// Ground that is textured by its place in the world: streets, pavements, lawns, sand, snow, and the hills around the
// city. The texture gives the grain; the colour comes from the instance as far as _Tint says.
#pragma queue 1993
#pragma property _Records 1 0
#pragma keywords _ROCK _RAGGED
#pragma property _VColor 0
#pragma property _GroundTex white
#pragma property _Mean 1 1 1 1
#pragma property _Scale 4
#pragma property _Tint 1
#pragma property _Contrast 1
#pragma property _Macro 0.12
#pragma property _Clip 9
#pragma property _Patch 8
#pragma property _PatchAmt 0
#pragma property _PatchA 1 1 1 1
#pragma property _PatchB 1 1 1 1
#pragma property _Kerb 0 0 0 0
#pragma property _KerbW 0.3
#pragma property _Ragged 0
#pragma property _Wild 0
#pragma property _Apart 1
#pragma property _Band 0
#pragma property _RockTex white
#pragma property _RockMean 1 1 1 1
#pragma property _Rough 1
#pragma property _Scrub 1 1 1 0
#pragma property _Cull 2
#include "Lit.glsl"

LINK highp vec3 position;
LINK mediump vec3 normal;
LINK mediump vec3 color;
LINK highp vec2 middle;        // metres from the middle of a box, along both of its sides
LINKFLAT highp vec2 halfSize;  // of the box

#ifdef VERTEX
uniform float _VColor, _Band;

void main() {
    position = ToWorld(vertexPosition);
    normal = NormalToWorld(vertexNormal);
    color = inst3.rgb * mix(vec3(1.0), vertexColor.rgb, _VColor);
    halfSize = 0.5 * vec2(length(vec3(inst0.x, inst1.x, inst2.x)), length(vec3(inst0.z, inst1.z, inst2.z)));
    middle = vertexPosition.xz * 2.0 * halfSize;
    if (_Band > 0.5) {  // a mesh that says how far its edge is
        halfSize = vec2(50.0);
        middle = vec2(50.0 - vertexUv.x, 0.0);
    }
    gl_Position = ToClip(position);
}
#endif

#ifdef FRAGMENT
uniform sampler2D _GroundTex;
uniform vec4 _Mean, _PatchA, _PatchB, _Kerb;
uniform highp float _Scale, _Patch;
uniform vec4 _Drifts, _Crowns, _Worn;
uniform vec4 _Specks[4];
uniform highp float _Apart;
uniform float _Wild, _Often;
uniform float _Tint, _Contrast, _Macro, _Clip, _PatchAmt, _KerbW, _Ragged, _Rough;
#ifdef _ROCK
uniform sampler2D _RockTex;
uniform vec4 _RockMean, _Scrub;
#endif

// The texture's grain around 1. A second, wider look at it takes over with distance, so that no pattern repeats.
vec3 Grain(sampler2D tex, highp vec2 at, vec3 mean, float away) {
    vec3 near = texture(tex, at).rgb;
#ifdef QUICK
    return mix(near / mean, vec3(1.0), 0.6 * away);
#else
    vec3 wide = texture(tex, vec2(at.y, -at.x) * 0.171 + 0.37).rgb;
    return mix(near, wide, 0.25 + 0.45 * away) / mean;
#endif
}

vec2 Chance(highp vec2 cell) {
    highp vec3 p = fract(cell.xyx * vec3(0.1031, 0.1030, 0.0973));
    p += dot(p, p.yzx + 33.33);
    return fract(vec2((p.x + p.y) * p.z, (p.x + p.z) * p.y));
}

// Open land is no carpet: drifts of what grows high or lies deep, dry crowns between them, earth that shows where walls
// stand, and specks: flowers, stones, tufts, each kind in its own place.
vec3 Wild(vec3 albedo, highp vec2 at, vec4 wide, vec4 mid, float houses) {
    float yard = smoothstep(0.1, 1.8, houses);
    float drift = smoothstep(0.47, 0.56, mid.g * 0.35 + mid.b * 0.3 + wide.a * 0.35) * (1.0 - 0.8 * yard);
    float crown = smoothstep(0.5, 0.64, mid.a * 0.25 + mid.r * 0.25 + wide.b * 0.5) * (1.0 - drift);
    albedo *= mix(vec3(1.0), _Drifts.rgb, drift * _Drifts.a) * mix(vec3(1.0), _Crowns.rgb, crown * _Crowns.a);
    albedo = mix(albedo, _Worn.rgb * (0.75 + 0.5 * mid.a), smoothstep(0.6, 2.4, houses + (mid.a + mid.b - 1.0) * 1.8) * _Worn.a);

    // They fade before they are smaller than a pixel, or they would flicker.
    highp vec2 place = at / _Apart;
    float pixel = float(max(fwidth(place.x), fwidth(place.y)));
    float bed = smoothstep(0.46, 0.72, wide.a * 0.45 + mid.r * 0.55) + 0.06 * yard;
    if (pixel < 0.5) {
        place.y += 0.5 * floor(place.x);
        highp vec2 cell = floor(place);
        vec2 chance = Chance(cell), off = vec2(place - cell) - 0.5 - (chance.yx - 0.5) * 0.6;
        float size = mix(0.12, 0.28, fract(chance.y * 7.0));
        float speck = step(1.0 - _Often * bed, chance.x) * (1.0 - smoothstep(0.5 * size, size + pixel, length(off)));
        float kind = fract(wide.g * 6.0 + 0.12 * chance.y);
        vec3 color = kind < 0.4 ? _Specks[0].rgb : kind < 0.7 ? _Specks[1].rgb : kind < 0.85 ? _Specks[2].rgb : _Specks[3].rgb;
        albedo = mix(albedo, color, speck * (1.0 - smoothstep(0.2, 0.5, pixel)));
    }
    return albedo;
}

void main() {
    vec3 n = normalize(gl_FrontFacing ? normal : -normal);
    highp vec3 p = position;

#ifdef _RAGGED
    // Fields and tracks fray into the grass around them.
    highp vec2 inwards = halfSize - abs(middle);
    float room = float(min(inwards.x, inwards.y));
    float wild = texture(_VantNoise, p.xz / 52.0).g * 0.5 + texture(_VantNoise, p.zx / 31.0).b * 0.5;
    float frayed = min(_Ragged, 0.6 * float(min(halfSize.x, halfSize.y))) * smoothstep(0.2, 0.8, wild);
    if (room > -0.01 && room < frayed) discard;  // meshes that bring their own outline lie beyond their box
#endif

    float away = smoothstep(60.0, 420.0, float(distance(p, _CameraPosition.xyz)));
    // Walls of quays and slabs are textured by their height.
    highp vec2 at = abs(n.y) > 0.4 ? p.xz : vec2(abs(n.x) > abs(n.z) ? p.z : p.x, p.y);

    vec3 grain = min(Grain(_GroundTex, at / _Scale, _Mean.rgb, away), vec3(_Clip));
    grain = max((grain - 1.0) * _Contrast + 1.0, 0.3);
    vec3 albedo = mix(_Mean.rgb, color, _Tint) * grain;

    highp vec2 patchAt = at / (_Patch * 8.0);
    vec4 mid = texture(_VantNoise, patchAt);
    float patches = dot(mid.rb, vec2(0.7, 0.3));
    // Strong here and faint there, and over wide stretches the one or the other, or it would look like a pattern.
    vec4 wide = textureLod(_VantNoise, at / 730.0, 0.0);
    float amount = _PatchAmt * (0.3 + 0.8 * smoothstep(0.3, 0.75, wide.g));
    float second = smoothstep(0.25, 0.75, mix(patches, wide.r, 0.45));
    albedo *= mix(vec3(1.0), mix(_PatchA.rgb, _PatchB.rgb, second), amount);
    albedo *= 1.0 + (wide.b - 0.5) * 2.0 * _Macro;

    float houses = Skyline(p, n).r * _VantSkylineAt.w;
    if (_Wild > 0.0) albedo = Wild(albedo, p.xz, wide, mid, houses);

#ifdef _ROCK
    // Layers of rock, bent and broken; where it is less steep, snow and sand lie on their ledges.
    float bend = texture(_VantNoise, p.xz / 340.0).r;
    vec4 layers = texture(_VantNoise, vec2((p.x + p.z) / 410.0, p.y / 40.0 + bend * 0.4));
    float ledge = layers.g * 0.55 + layers.b * 0.45;
    vec3 side = abs(n) + 0.0001;
    side /= side.x + side.z;
    highp vec2 east = p.zy, north = p.xy;
#ifdef QUICK
    vec3 rock = texture(_RockTex, east / 23.0).rgb * side.x + texture(_RockTex, north / 23.0).rgb * side.z;
#else
    vec3 rock = mix(texture(_RockTex, east / 9.0).rgb, texture(_RockTex, east.yx / 61.0).rgb, 0.3 + 0.5 * away) * side.x +
                mix(texture(_RockTex, north / 9.0).rgb, texture(_RockTex, north.yx / 61.0).rgb, 0.3 + 0.5 * away) * side.z;
#endif
    rock *= (0.55 + 0.85 * ledge) / _RockMean.rgb;
    // Scrub, copses and hollows; seen from afar they are what gives a hillside its size.
    float scrub = smoothstep(0.47, 0.57, mid.g * 0.3 + mid.b * 0.35 + mid.a * 0.15 + wide.a * 0.2) * _Scrub.a;
    albedo *= mix(vec3(1.0), _Scrub.rgb, scrub) * (0.86 + 0.28 * mid.a);
    float steep = 1.0 - smoothstep(0.68, 0.81, n.y + (patches - 0.5) * 0.2 + (ledge - 0.5) * 0.2 + (bend - 0.42) * 0.35);
    albedo = mix(albedo, mix(_RockMean.rgb, color, 0.4) * rock, steep);
#endif

    if (_Kerb.a > 0.0) {
        highp vec2 toEdge = halfSize - abs(middle);
        highp float edge = min(toEdge.x, toEdge.y), along = toEdge.x < toEdge.y ? middle.y : middle.x;
        float soft = max(fwidth(float(edge)), 0.01);
        float stone = n.y < 0.5 ? 1.0 : 1.0 - smoothstep(_KerbW - soft, _KerbW + soft, float(edge));
        // Kerbstones a metre long.
        float joint = (1.0 - smoothstep(0.0, 0.03, abs(fract(float(along)) - 0.5))) * clamp(0.06 / soft, 0.0, 1.0);
        albedo = mix(albedo, _Kerb.rgb * (0.85 + 0.3 * grain.r / max(grain.r + 1.0, 0.01)) * (1.0 - 0.35 * joint), stone);
    }

    // Authored colours are a little too pure for so much ground in full sun.
    albedo = mix(vec3(dot(albedo, vec3(0.2126, 0.7152, 0.0722))), albedo, 0.8) * 0.9;

    Surface s = NewSurface(albedo, p, n);
    s.rough = _Rough;
    fragment = vec4(Shade(s), 1.0);
}
#endif
