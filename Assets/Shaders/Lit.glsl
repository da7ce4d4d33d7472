// Light, shadow and fog for everything that stands in the city. A lit shader fills a Surface and writes
// `fragment = vec4(Shade(surface), alpha)`.
#include "Common.glsl"

// What the time of day writes each frame; these defaults are a plain day.
#pragma property _VantHemiSky 0.99 1.27 1.61 1
#pragma property _VantHemiGround 0.58 0.52 0.31 1
#pragma property _VantFog 0.62 0.77 0.89 1
#pragma property _VantFogRange 360 1200 0 0
#pragma property _VantSkyTop 0.05 0.24 0.69 1
#pragma property _VantSkyHor 0.56 0.77 0.92 1
#pragma property _VantSunCol 1 0.91 0.72 1
#pragma property _VantEnvGround 0.25 0.25 0.2 1
#pragma property _VantEnv 1 0 0 0
#pragma property _VantWinCol 1 0.46 0.14 0.08
#pragma property _VantShade 0.72 0.8 0.95 1.15
#pragma property _VantNeon 0

uniform highp vec4 _VantHemiSky, _VantHemiGround;  // ambient light from above and below
uniform highp vec4 _VantFog, _VantFogRange;        // colour; where it begins and is full, in metres
uniform highp vec4 _VantSkyTop, _VantSkyHor, _VantSunCol, _VantEnvGround;
uniform highp vec4 _VantEnv;     // 1, time in seconds, night 0 to 1
uniform highp vec4 _VantWinCol;  // lit windows; w: how strongly they glow
uniform highp vec4 _VantShade;   // what becomes of ambient light; w: of the sun's
uniform highp float _VantNeon;   // 1 where signs light the streets
uniform highp vec4 _VantConcrete, _VantRoof;
#pragma property _VantConcrete 0.48 0.44 0.38 1
#pragma property _VantRoof 0.27 0.3 0.31 1

// Fires, the breath, the portal: place and range; strength, and the power of the distance by which it falls.
// Searchlights: place and range, direction and outer cosine, colour and inner cosine.
uniform highp vec4 _VantPL[6], _VantPLC[6], _VantSL[2], _VantSLD[2], _VantSLC[2];
uniform highp float _VantPLN;

// The heights of the city around, as the mean over 10, 26 and 62 metres; alpha: the light in the streets, where houses
// with windows give up to a half and a street lamp all of it.
// Where it lies, 1 / its side, and its range.
#pragma property _VantSkyline black
#pragma property _VantSkylineAt 0 0 0 0
uniform sampler2D _VantSkyline;
uniform highp vec4 _VantSkylineAt;

// Four seamless channels with 8, 16, 32 and 64 cells a side.
#pragma property _VantNoise white
uniform sampler2D _VantNoise;

uniform highp float _ReceiveShadows;  // of the draw
uniform highp sampler2DArrayShadow _ShadowMap;

// What fire i gives to a place that far away: it falls by a power of the distance, and runs out softly at its range.
vec3 FireLight(int i, float away) {
    float edge = min(away / max(float(_VantPL[i].w), 0.001), 1.0);
    edge = 1.0 - edge * edge * edge * edge;
    return _VantPLC[i].rgb * (edge * edge / pow(max(away, 1.0), float(_VantPLC[i].w)));
}

struct Surface {
    vec3 albedo;           // linear
    highp vec3 position;   // in the world
    vec3 normal;           // in the world, length 1
    float rough;           // 0.04 a mirror to 1 chalk
    float metal;
    float env;             // how strongly it mirrors sky and ground
    float occlusion;       // 1: open to the sky
    vec3 emission;
    float receive;         // 0: no shadow falls on it
    float town;            // 1: stands in the street's shade like a wall, 0: not at all
};

Surface NewSurface(vec3 albedo, highp vec3 position, vec3 normal) {
    return Surface(albedo, position, normal, 0.9, 0.0, 0.0, 1.0, vec3(0.0), 1.0, 1.0);
}

#ifdef FRAGMENT

#if defined(CUTAWAY) || defined(_VEIL)
uniform highp vec4 _CutAway;  // the kaiju's chest, and how far what hides it has opened, 0 to 1
uniform highp float _CutAwayR;

// How far a fragment is open at a depth. `more` widens the hole beyond the circle around whoever is hidden; `along`
// lengthens it, from the middle to either end.
float Opening(highp vec4 who, highp float size, highp vec3 along, highp float depth, float more) {
    if (who.w <= 0.0) return 0.0;
    highp vec4 middle = _WorldToClip * vec4(who.xyz, 1.0), end = _WorldToClip * vec4(who.xyz + along, 1.0);
    highp vec2 wide = vec2(_Projection.y / _Projection.x, 1.0);
    highp vec2 axis = (end.xy / max(end.w, 1.0) - middle.xy / middle.w) * wide;
    highp float radius = _Projection.y * size / middle.w;
    highp vec2 off = (gl_FragCoord.xy * _TargetSize.zw * 2.0 - 1.0 - middle.xy / middle.w) * wide;
    off.y += 0.2 * radius;
    highp float place = clamp(dot(off, axis) / max(dot(axis, axis), 1e-6), -1.0, 1.0);
    float beside = smoothstep(1.15, 1.35, float(length(off - place * axis) / (radius * who.w + more + 0.001)));
    highp float before = middle.w + place * (end.w - middle.w) - depth;
    return (1.0 - beside) * smoothstep(0.3, 0.35, float(before / size)) * who.w;
}
#endif

#ifdef CUTAWAY
uniform highp vec4 _CutBoss;  // the same for the boss that it fights
uniform highp float _CutBossR;
uniform highp vec4 _CutBossAlong;  // from its middle to its end, where it is long

// What stands between the eye and the kaiju dissolves into dots around it; what is right before the eye does everywhere.
void CutAway(highp vec3 position) {
    const float DOTS[16] = float[16](0.03, 0.53, 0.16, 0.66, 0.78, 0.28, 0.91, 0.41, 0.22, 0.72, 0.09, 0.59, 0.97, 0.47, 0.84, 0.34);
    highp float depth = (_WorldToCamera * vec4(position, 1.0)).z;
    float close = 3.0 * (1.0 - smoothstep(12.0, 40.0, float(depth)));
    float open = max(Opening(_CutAway, _CutAwayR, vec3(0.0), depth, close),
                     Opening(_CutBoss, _CutBossR, _CutBossAlong.xyz, depth, 0.0));
    ivec2 pixel = ivec2(gl_FragCoord.xy) & 3;
    if (0.95 * open > DOTS[pixel.x + 4 * pixel.y]) discard;
}
#endif

// The normal of the triangle itself, towards the viewer.
vec3 FacetNormal(highp vec3 position) {
    highp vec3 p = position - _CameraPosition.xyz;
    return normalize(cross(dFdy(p), dFdx(p)));
}

// 1 in the sun, 0 in its shadow.
float SunShadow(highp vec3 position, vec3 normal) {
    if (_SunLight.w < 0.5) return 1.0;
    highp float ahead = (_WorldToCamera * vec4(position, 1.0)).z;
    if (ahead >= _ShadowRange.y) return 1.0;
    int cascade = ahead < _ShadowRange.x ? 0 : 1;
    // Looked up a little off the surface, the more the flatter the light falls, so that it doesn't shade itself.
    float slope = 1.0 - clamp(dot(normal, _SunDirection.xyz), 0.0, 1.0);
    highp float texel = cascade == 0 ? _ShadowSize.x : _ShadowSize.y;
    highp vec3 lifted = position + normal * (texel * (0.6 + 1.6 * slope));
    highp vec3 p = (_WorldToShadow[cascade] * vec4(lifted, 1.0)).xyz;
    highp float layer = float(cascade);
#ifdef QUICK
    float lit = texture(_ShadowMap, vec4(p.xy, layer, p.z));
#else
    float lit;
    if (_ShadowSize.w > 0.5) {
        // Four smooth look-ups, placed and weighted so that together they are a tent three pixels wide.
        highp vec2 at = p.xy / _ShadowSize.z, corner = floor(at + 0.5);
        highp vec2 part = at + 0.5 - corner;
        highp vec2 low = 3.0 - 2.0 * part, high = 1.0 + 2.0 * part;
        highp vec2 from = (corner - 0.5 + (2.0 - part) / low - 1.0) * _ShadowSize.z;
        highp vec2 to = (corner - 0.5 + part / high + 1.0) * _ShadowSize.z;
        lit = (low.x * low.y * texture(_ShadowMap, vec4(from, layer, p.z)) +
               high.x * low.y * texture(_ShadowMap, vec4(to.x, from.y, layer, p.z)) +
               low.x * high.y * texture(_ShadowMap, vec4(from.x, to.y, layer, p.z)) +
               high.x * high.y * texture(_ShadowMap, vec4(to, layer, p.z))) / 16.0;
    } else {
        lit = texture(_ShadowMap, vec4(p.xy, layer, p.z));
    }
#endif
    // Shadows fade out instead of ending at a line.
    return mix(lit, 1.0, smoothstep(0.85, 1.0, float(ahead / _ShadowRange.y)));
}

// What drifting clouds leave of the sun: their shadows are wider than a block.
float UnderClouds(highp vec3 position) {
    highp vec2 high = position.xz + _SunDirection.xz * ((200.0 - position.y) / max(_SunDirection.y, 0.2));
    vec4 noise = textureLod(_VantNoise, high / 1500.0 + _VantEnv.y * vec2(0.0011, 0.0007), 0.0);
    return mix(smoothstep(0.34, 0.5, noise.r * 0.62 + noise.g * 0.38) * 0.5 + 0.5, 1.0, _VantEnv.z);
}

// What the skyline says of a place, seen from a surface.
vec4 Skyline(highp vec3 position, vec3 normal) {
    return texture(_VantSkyline, (position.xz + normal.xz * 5.0 - _VantSkylineAt.xy) * _VantSkylineAt.z);
}

// x: the part of the sky that buildings leave open above a place, 1 in the fields, little at the foot of towers.
// y: the light that falls there from street lamps, and out of windows and doors, at night.
vec2 Town(highp vec3 position, vec3 normal) {
    vec4 around = Skyline(position, normal);
    float y = max(float(position.y), 0.0);
    vec3 above = max(around.rgb * _VantSkylineAt.w - y - 1.0, 0.0) / vec3(7.0, 18.0, 42.0);
    // It comes from below and from the sides: roofs stay dark, and walls from the third storey on.
    float near = around.a * 2.0, high = y * y / 30.0;
    float lamps = near * (0.3 + 0.7 * near) * (1.0 - smoothstep(1.0, 5.0, y) * clamp(normal.y, 0.0, 1.0)) /
                  (1.0 + high + 0.2 * high * high);
    return vec2(1.0 / (1.0 + 0.5 * (above.x + above.y + above.z)), lamps);
}

// What street lamps give at night.
vec3 StreetLight(highp vec3 position) {
    vec3 lamps = _VantWinCol.rgb * 1.8;
    // Where there are signs, each stretch of street has the colour of its own.
    if (_VantNeon > 0.0) {
        vec4 signs = textureLod(_VantNoise, position.xz / 620.0 + 0.13, 0.0);
        vec3 hue = mix(vec3(1.15, 0.1, 0.55), vec3(0.06, 0.75, 1.2), smoothstep(0.44, 0.54, signs.g));
        lamps = mix(_VantWinCol.rgb, mix(hue, vec3(0.55, 0.18, 1.3), smoothstep(0.56, 0.64, signs.b)), 0.82) * 2.7;
    }
    return lamps * (_VantWinCol.w * smoothstep(0.05, 0.5, _VantWinCol.w));
}

// How much more a surface mirrors the flatter one looks at it, 0 to 1.
float Grazing(vec3 normal, vec3 toEye) {
    float turned = 1.0 - clamp(dot(normal, toEye), 0.0, 1.0), squared = turned * turned;
    return squared * squared * turned;
}

// What a mirror would show in a direction.
vec3 Surroundings(vec3 direction) {
    vec3 sky = mix(_VantSkyHor.rgb, _VantSkyTop.rgb, smoothstep(0.0, 0.6, direction.y));
    // A low sun sets half the sky on fire, and with it every pane that looks there.
    float toSun = max(dot(direction, _SunDirection.xyz), 0.0), glow = toSun * toSun;
    sky += _VantSunCol.rgb * vec3(2.4, 1.7, 1.1) * (glow * glow * (1.0 - _SunDirection.y) * (1.0 - _VantEnv.z));
    return mix(_VantEnvGround.rgb, sky, smoothstep(-0.25, 0.05, direction.y));
}

// The same, with the buildings that stand in the way: seen in a mirror at `position`, they are what the skyline says.
vec3 Mirrored(highp vec3 position, vec3 direction) {
#ifdef QUICK
    return Surroundings(direction);
#else
    float blocked = 0.0;
    highp float reach = 7.0;
    for (int i = 0; i < 4; ++i) {
        highp vec3 p = position + direction * reach;
        vec2 heights = texture(_VantSkyline, (p.xz - _VantSkylineAt.xy) * _VantSkylineAt.z).rg * _VantSkylineAt.w;
        float height = i < 2 ? heights.r : heights.g;
        blocked = max(blocked, clamp((height - float(p.y)) / (3.0 + 0.2 * float(reach)), 0.0, 1.0));
        reach *= 2.1;
    }
    vec3 walls = _VantConcrete.rgb * (0.5 * _VantHemiSky.rgb + 0.3 * _SunLight.rgb) * 0.318310 +
                 mix(_VantWinCol.rgb, vec3(0.5), 0.4) * _VantWinCol.w * 0.035;
    return mix(Surroundings(direction), walls, blocked);
#endif
}

vec3 Fogged(vec3 color, highp vec3 position) {
    // At the very edge of a mesh values may run out of their range: one bad pixel would glow over half the picture.
    color = min(max(vec3(0.0), color), vec3(500.0));
    highp float away = distance(position, _CameraPosition.xyz);
    float fog = clamp(float((away - _VantFogRange.x) / (_VantFogRange.y - _VantFogRange.x)), 0.0, 1.0);
    return mix(color, _VantFog.rgb, fog * sqrt(fog));
}

// Lit by sun, sky, fires and searchlights, without fog.
vec3 Lit(Surface s) {
    vec3 toEye = normalize(_CameraPosition.xyz - s.position);
    vec3 diffuse = s.albedo * (1.0 - s.metal);
    // Snow and whitewash keep room for light and shade on them.
    diffuse *= 1.0 - 0.3 * smoothstep(0.5, 0.85, min(diffuse.r, min(diffuse.g, diffuse.b)));
    vec3 mirror = mix(vec3(0.04), s.albedo, s.metal);

    vec2 town = Town(s.position, s.normal);
    float open = s.occlusion * mix(town.x, 0.35 + 0.65 * town.x, _VantEnv.z);
    vec3 light = mix(_VantHemiGround.rgb, _VantHemiSky.rgb, s.normal.y * 0.5 + 0.5) * open;
    light *= _VantShade.rgb;
    light += StreetLight(s.position) * (town.y * s.occlusion);
    vec3 shine = vec3(0.0);
    float facing = dot(s.normal, _SunDirection.xyz);
    if (facing > 0.0) {
        float sun = facing * UnderClouds(s.position);
        if (s.receive * _ReceiveShadows > 0.5) sun *= SunShadow(s.position, s.normal);
        sun *= _VantShade.w;
        light += _SunLight.rgb * sun;
        vec3 between = normalize(toEye + _SunDirection.xyz);
        float r2 = max(s.rough * s.rough, 0.002), nh = clamp(dot(s.normal, between), 0.0, 1.0);
        float lh = max(dot(_SunDirection.xyz, between), 0.0), d = nh * nh * (r2 * r2 - 1.0) + 1.00001;
        shine = _SunLight.rgb * sun * min(r2 * r2 / (d * d * max(0.1, lh * lh) * (r2 * 4.0 + 2.0)), 24.0);
    }

    // Loops of unknown length: software renderers skip them, where they would take both ways of an if.
    int fires = int(clamp(_VantPLN, 0.0, 6.0)), beams = _VantSL[1].w > 0.0 ? 2 : _VantSL[0].w > 0.0 ? 1 : 0;
    for (int i = 0; i < fires; ++i) {
        highp vec3 to = _VantPL[i].xyz - s.position;
#ifdef QUICK
        // Falls by the power 1.5, whatever the light says.
        float away2 = max(float(dot(to, to)), 1.0), near = inversesqrt(away2), range = float(_VantPL[i].w);
        float edge = max(1.0 - away2 / (range * range + 0.001), 0.0);
        light += _VantPLC[i].rgb * (edge * near * sqrt(near) * max(dot(s.normal, vec3(to)) * near * 0.75 + 0.25, 0.0));
#else
        light += FireLight(i, float(length(to))) * max(dot(s.normal, normalize(to)) * 0.75 + 0.25, 0.0);
#endif
    }
    for (int i = 0; i < beams; ++i) {
        highp vec3 to = _VantSL[i].xyz - s.position;
        float reach = clamp(6.0 - 6.0 * float(length(to)) / max(_VantSL[i].w, 0.001), 0.0, 1.0);
        float cone = smoothstep(_VantSLD[i].w, _VantSLC[i].w, dot(-normalize(to), _VantSLD[i].xyz));
        light += _VantSLC[i].rgb * reach * cone * max(dot(s.normal, normalize(to)), 0.0);
    }

    vec3 color = (diffuse * light + mirror * shine) * 0.318310 + s.emission;
    if (s.env > 0.0) {
        vec3 away = reflect(-toEye, s.normal), around = Mirrored(s.position, away);
        // From above, walls would mirror nothing but the street: let them keep some sky.
        around = mix(around, Surroundings(vec3(away.x, abs(away.y) * 0.45, away.z)), 0.35 * step(away.y, 0.0));
        float grazing = Grazing(s.normal, toEye);
        vec3 strength = mirror + (max(vec3(1.0 - s.rough), mirror) - mirror) * grazing;
        color += around * strength * s.env * mix(0.4, 1.0, open);
    }
    return color;
}

// Haze lies in the streets, and the farther away, the more of it: towers stand out against those behind them.
vec3 Hazed(vec3 color, highp vec3 position) {
    float far = max(float(distance(position, _CameraPosition.xyz)) - 110.0, 0.0);
    float haze = far * 12.0 / ((far + 650.0) * (45.0 + max(float(position.y), 0.0)));
    return mix(color, mix(_VantFog.rgb, _VantSkyHor.rgb, 0.5), haze);
}

vec3 Shade(Surface s) { return Fogged(Hazed(Lit(s), s.position), s.position); }

#endif
