// The toy world of the map, matte, in a daylight of its own: the city that lies loaded at the same place throws neither
// shade nor clouds on it. A vertex colour is sRGB; its alpha is a code: 1 to 14 puts windows on walls, 255 is unlit.
#pragma queue 2000
// _SMOOTH: round, not faceted. _SOFT: a ball of smoke. _WRECK: pieces come and go by the clock of a replay.
#pragma keywords _SMOOTH _SOFT _WRECK
#pragma property _Emis 0 0 0 0
#pragma property _Alpha 1
#pragma property _Src 1
#pragma property _Dst 0
#pragma property _ZWrite 1
#pragma property _Cull 2
#pragma property _WreckT -100
#pragma property _Before 0
#include "Lit.glsl"

LINK highp vec3 position;
LINK highp vec3 rest;  // before anything moved, so that windows fall with their wall
LINK mediump vec3 normal;
LINK mediump vec3 color;
LINKFLAT highp float code;

#ifdef VERTEX
#ifdef _WRECK
uniform highp float _WreckT;

// Leans `angle` toward `way`, a share of a full turn; q is seen from the pivot.
highp vec3 Leaning(highp vec3 q, highp float way, highp float angle) {
    highp vec3 along = vec3(cos(way * 6.2831853), 0.0, sin(way * 6.2831853));
    highp float ahead = dot(q, along), c = cos(angle), s = sin(angle);
    q += along * (ahead * (c - 1.0) + q.y * s);
    q.y = q.y * c - ahead * s;
    return q;
}

// `piece`: its time, the x and z of its pivot, and what it does.
highp vec3 Wrecked(highp vec3 p, highp vec4 piece) {
    highp vec3 pivot = vec3(piece.y, 0.0, piece.z), q = p - pivot;
    highp float u = _WreckT - piece.x, kind = piece.w;
    highp vec3 nowhere = vec3(pivot.x, -40.0, pivot.z);
    if (kind < 2.0) {  // a building goes down
        highp float k = max(u, 0.0) / 0.9;
        if (k >= 1.0) return nowhere;
        q = Leaning(q, kind - 1.0, 0.55 * k * k);
        return pivot + q * vec3(1.0 - 0.3 * k * k, 1.0 - k * k, 1.0 - 0.3 * k * k);
    }
    if (kind < 4.0) {  // its ruin rises, marks spread
        if (u <= 0.0) return nowhere;
        return pivot + (kind < 2.5 ? vec3(q.x, q.y * smoothstep(0.0, 0.25, u), q.z)
                                   : vec3(q.x, q.y, q.z) * vec3(smoothstep(0.0, 0.3, u), 1.0, smoothstep(0.0, 0.3, u)));
    }
    highp float k = max(u, 0.0) / 0.35;  // a tree topples, until its log lies there
    return k >= 1.0 ? nowhere : pivot + Leaning(q, kind - 4.0, 1.5 * k * k);
}
#endif

#ifdef _SOFT
uniform highp float _Before;
#endif

void main() {
    highp vec3 p = vertexPosition;
#ifdef _WRECK
    p = Wrecked(p, vertexData);
#endif
    rest = vertexPosition;
    position = ToWorld(p);
    normal = NormalToWorld(vertexNormal);
    vec3 c = vertexColor.rgb;
    color = mix(c / 12.92, pow((c + 0.055) / 1.055, vec3(2.4)), step(0.04045, c));
    code = floor(vertexColor.a * 255.0 + 0.5);
    gl_Position = ToClip(position);
#ifdef _SOFT
    // Dust wells up around a house: it is seen before the wall that stands in its middle.
    highp vec4 nearer = ToClip(position + normalize(_CameraPosition.xyz - position) * _Before);
    gl_Position.z = nearer.z / nearer.w * gl_Position.w;
#endif
}
#endif

#ifdef FRAGMENT
uniform vec4 _Emis;
uniform float _Alpha;

// A storey every quarter of a unit. Far away the panes melt into one tone.
vec3 Windows(vec3 wall, vec3 n) {
    highp vec2 at = vec2(abs(n.x) > abs(n.z) ? rest.z : rest.x, rest.y) / 0.25;
    float width = code == 1.0 || code == 12.0 ? 0.42 : 0.28;
    vec2 off = abs(vec2(fract(at)) - 0.5);
    float size = float(max(fwidth(at.x), fwidth(at.y)));
    float pane = mix(step(off.x, width) * step(off.y, 0.27), width * 1.08, clamp(size * 1.4 - 0.2, 0.0, 1.0));
    return wall * mix(vec3(1.0), vec3(0.42, 0.5, 0.62), pane);
}

void main() {
#ifdef _SMOOTH
    vec3 n = normalize(normal);
#else
    vec3 n = FacetNormal(position);
#endif
    if (code > 254.0) {
        fragment = vec4(Fogged(color, position), 1.0);
        return;
    }
    vec3 albedo = color;
    if (code > 0.5 && abs(n.y) < 0.5) albedo = Windows(color, n);
    vec3 light = mix(_VantHemiGround.rgb, _VantHemiSky.rgb, n.y * 0.5 + 0.5);
#ifndef _SMOOTH
    // Walls are darker toward the ground, which they hide from half the sky.
    light *= mix(1.0, 0.72 + 0.28 * smoothstep(0.0, 0.9, float(rest.y)), 1.0 - abs(n.y));
#endif
    float facing = dot(n, _SunDirection.xyz);
#ifdef _SOFT
    light += _SunLight.rgb * (facing * 0.35 + 0.45);  // it shines through
#else
    if (facing > 0.0) light += _SunLight.rgb * facing * (_ReceiveShadows > 0.5 ? SunShadow(position, n) : 1.0);
#endif
    vec3 lit = albedo * light * 0.318310 + _Emis.rgb * _Emis.w;
    float alpha = _Alpha;
#ifdef _SOFT
    float toEye = clamp(dot(n, normalize(_CameraPosition.xyz - position)), 0.0, 1.0);
    vec4 noise = texture(_VantNoise, position.xz / 9.0 + position.y / 11.0);
    alpha *= smoothstep(0.1, 0.95, toEye + (noise.a + noise.b - 1.0) * 0.7) * smoothstep(0.0, 0.5, float(position.y));
#endif
    fragment = vec4(Fogged(lit, position), alpha);
}
#endif
