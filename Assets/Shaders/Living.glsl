// Hides of monsters: scales, and what lifts a dark body off the street: skylight that runs round its edge and lies softly
// on top. A kaiju also brings water along from the sea.
#include "Lit.glsl"

#pragma property _MarkRim 0 0 0 0
uniform vec4 _MarkRim;        // the same edge in the league's colour
uniform float _VantKaijuWet;  // 0 dry to 1 dripping
uniform float _VantStage;     // light from the viewer's side, where a kaiju is looked at

#ifdef FRAGMENT

highp vec3 Scatter(highp vec3 cell) {
    highp vec3 p = fract(cell * vec3(0.1031, 0.1030, 0.0973));
    p += dot(p, p.yxz + 33.33);
    return fract((p.xxy + p.yxx) * p.zyx);
}

// Cells in space, cut by the skin: the way from the middle of the nearest one to p, and how far p is from its border.
vec4 Cell(highp vec3 p, out float id) {
    highp vec3 corner = floor(p - 0.5);
    float first = 9.0, second = 9.0;
    vec3 from = vec3(0.0);
    for (int i = 0; i < 8; ++i) {
        highp vec3 cell = corner + vec3(i & 1, (i >> 1) & 1, i >> 2);
        highp vec3 jitter = Scatter(cell);
        vec3 way = vec3(p - cell - 0.5 - (jitter - 0.5) * 0.7);
        float d = dot(way, way);
        if (d < first) {
            second = first;
            first = d;
            from = way;
            id = float(jitter.x);
        } else {
            second = min(second, d);
        }
    }
    return vec4(from, sqrt(second) - sqrt(first));
}

// Tilts the normal by a slope that is known in the space of the resting body.
vec3 Bumped(vec3 n, highp vec3 position, highp vec3 rest, highp vec3 slope) {
    highp vec3 px = dFdx(position), py = dFdy(position);
    highp vec3 rx = cross(py, n), ry = cross(n, px);
    highp float det = dot(px, rx);
    highp vec3 tilt = sign(det) * (dot(slope, dFdx(rest)) * rx + dot(slope, dFdy(rest)) * ry);
    return normalize(abs(det) * n - tilt);
}

// Darker and glossier where it is wet. Bodies take less of the street's shade than walls do.
void Soak(inout Surface s) {
    s.town = 0.35;
    s.albedo *= 1.0 - 0.35 * _VantKaijuWet;
    s.rough = mix(s.rough, 0.22, 0.85 * _VantKaijuWet);
    s.env = max(s.env, 0.8 * _VantKaijuWet);
}

const vec3 NIGHT = vec3(0.025, 0.0375, 0.06);  // what the lamps' pass writes into the hides of bodies of blocks

// A faint light that keeps bodies from sinking into the night: from above, and a little in their own colour.
vec3 NightLight(vec3 light, vec3 albedo, vec3 normal) {
    float above = normal.y * 0.5 + 0.5;
    return light * (0.25 + 3.5 * albedo) * (0.25 + 1.1 * above * above);
}

vec3 EdgeLight(highp vec3 position, vec3 normal, vec3 albedo, float rim, float sheen) {
    vec3 toEye = normalize(_CameraPosition.xyz - position);
    float turned = 1.0 - clamp(dot(normal, toEye), 0.0, 1.0), edge = turned * turned * turned;
    vec3 light = _VantHemiSky.rgb * (rim * 0.15 * edge * (0.6 + 0.4 * normal.y) + sheen * 0.02 * smoothstep(-0.2, 1.0, normal.y));
    light *= mix(vec3(1.0), albedo / max(0.01, max(albedo.r, max(albedo.g, albedo.b))), 0.65);
    float front = max(dot(normal, normalize(toEye + vec3(0.0, 0.7, 0.0))), 0.0);
    // By night the moon draws its outline from above, and the town from below.
    vec3 town = _VantWinCol.rgb * 0.22, moon = vec3(0.16, 0.27, 0.55);
    light += mix(town, moon, smoothstep(-0.5, 0.6, normal.y)) * (rim * edge * _VantEnv.z * 1.3);
    light += (albedo * 0.8 + 0.02) * (_VantStage * (0.2 + 0.8 * front));
    return light + _MarkRim.rgb * edge * 1.6;
}

#endif
