// The breath: a tube of light, rings that run out along it, and balls of light at both ends. Light that also covers,
// so that it shows at noon.
#pragma queue 3000
#pragma keywords _RIBBON _ORB _RING
#pragma property _Src 1
#pragma property _Dst 10
#pragma property _ZWrite 0
#pragma property _Cull 2
#include "Lit.glsl"

LINK highp vec3 position;
LINK mediump vec3 normal;
LINK highp vec2 uv;
LINK mediump vec3 axis;  // of the tube, in the world

// _P0: length, time, width, 1 where it ends in the air. _P1: opening at the throat, gap to the mouth, flare at the end,
// overcharge. _P2: width of core and sheath, light, cover. _P3: light of core, sheath, edge, bands. _P4: strength of the
// lumps that run along it, ripples, lumps a metre. _P5 w: lobes. _P6: lobes a metre, and how fast they run.
// Balls and rings: _P1 spikes, heat, softness, 1 where it lies over what it lands on; _P2 z light, w cover; _P3 x light of
// the core.
uniform highp vec4 _P0, _P1, _P2, _P3, _P4, _P5, _P6;
uniform mediump vec4 _Core, _Hue, _Edge;

#ifdef VERTEX
void main() {
    highp vec3 p = vertexPosition;
    uv = vertexUv;
#if !defined(_ORB) && !defined(_RING)
    highp float m = uv.y * _P0.x;
    highp float r = mix(_P1.x, 1.0, smoothstep(0.0, _P1.y + 6.0, m));
    r += 0.45 * smoothstep(_P0.x - _P1.z, _P0.x, m) * (1.0 - _P0.w);  // it splashes where it lands
    r *= 1.0 - _P0.w * smoothstep(_P0.x * 0.6, _P0.x, m);             // and runs out in the air
    r *= 1.0 + _P5.w * 0.25 * sin(m * _P6.x * 6.2832 - _P0.y * _P6.y);
#ifdef _RIBBON
    r *= 1.12;
#endif
    p.xy *= r * _P0.z;
#endif
    position = ToWorld(p);
    normal = NormalToWorld(vertexNormal);
    axis = normalize(vec3(inst0.z, inst1.z, inst2.z));
    gl_Position = ToClip(position);
#ifdef _ORB
    // A roof or a street that cuts through a ball of light would show its edge.
    highp float radius = length(vec3(inst0.z, inst1.z, inst2.z));
    highp vec4 nearer = ToClip(position + normalize(_CameraPosition.xyz - position) * (1.5 * _P1.w * radius));
    gl_Position.z = nearer.z / nearer.w * gl_Position.w;
#endif
}
#endif

#ifdef FRAGMENT
void main() {
    vec3 toEye = vec3(normalize(_CameraPosition.xyz - position)), n = normalize(normal);
    highp float time = _P0.y;
#ifdef _ORB
    float middle = clamp(dot(n, toEye), 0.0, 1.0);
    // Rays that stand out from the ball.
    vec3 ray = texture(_VantNoise, n.xy * 0.31 + n.z * 0.17 + vec2(0.0, time * 0.9)).rgb;
    float g = pow(middle, 1.0 + _P1.z) * (1.0 - _P1.x * (1.0 - ray.b) * (1.0 - middle));
    fragment = vec4(mix(_Hue.rgb, _Core.rgb * _P3.x, g * _P1.y) * g * _P2.z, g * _P2.w);
#else
    // Play looks nearly along the beam. What counts is how far from its axis one looks, not how the wall is turned.
    toEye = normalize(toEye - axis * dot(toEye, axis));
    float across = sqrt(max(1.0 - dot(n, toEye) * dot(n, toEye), 0.0));  // 0 in the middle, 1 at the edge
#ifdef _RING
    float rim = smoothstep(0.15, 0.5, uv.y) * (1.0 - smoothstep(0.6, 1.0, uv.y));
    vec3 c = mix(_Hue.rgb, _Core.rgb, 0.5 + 0.5 * rim) * (0.35 + 0.65 * across) * rim;
    fragment = vec4(c * _P2.z, rim * 0.25 * _P2.z * _P2.w);
#else
    highp float m = uv.y * _P0.x;
    vec4 noise = texture(_VantNoise, vec2(uv.x * 0.5, m / 60.0 - time * 1.9));
    float lump = smoothstep(0.6, 1.0, sin(fract(m * _P4.z * 0.35 - time * 3.0) * 3.1416)) * _P4.x;
    float end = 1.0 - smoothstep(float(_P0.x) - mix(0.35 * float(_P1.z), 0.45 * float(_P0.x), _P0.w), float(_P0.x), float(m));
#ifdef _RIBBON
    // Bands that wind around it.
    float wind = fract(uv.x * 2.0 + m * 0.045 - time * 2.3);
    float band = smoothstep(0.34, 0.5, wind) * (1.0 - smoothstep(0.5, 0.66, wind)) * smoothstep(0.35, 0.7, noise.g);
    fragment = vec4(_Hue.rgb * _P3.w * band * _P2.z * end * 0.8, band * 0.2 * end);
#else
    float core = 1.0 - smoothstep(_P2.x * 0.6, _P2.x * 2.2 + 0.12 * noise.b, across);
    float sheath = 1.0 - smoothstep(_P2.y * 0.5, _P2.y * 1.9, across + (noise.b - 0.5) * 0.35);
    float halo = pow(max(1.0 - across, 0.0), 0.7);
    vec3 c = _Core.rgb * _P3.x * core + _Hue.rgb * _P3.y * sheath * 1.6;
    c = c * (1.0 + lump) + _Edge.rgb * _P3.z * halo * 0.25;
    fragment = vec4(c * _P2.z * end, clamp(max(core, sheath * 0.75), 0.0, 1.0) * _P2.w * end);
#endif
#endif
#endif
}
#endif
