// The portal's three parts, light alone: a vortex overhead, a column below it, a pool on the ground.
#pragma queue 3000
#pragma property _Src 1
#pragma property _Dst 1
#pragma property _ZWrite 0
#pragma property _Cull 0
#pragma property _Mode 0
#pragma property _Open 1
#pragma property _Boost 1
#pragma property _Spin 0
#include "Lit.glsl"

LINK highp vec3 local;
LINK highp vec3 position;

#ifdef VERTEX
void main() {
    local = vertexPosition;
    position = ToWorld(vertexPosition);
    gl_Position = ToClip(position);
}
#endif

#ifdef FRAGMENT
uniform highp float _Mode, _Open, _Boost, _Spin;

const vec3 VIOLET = vec3(0.46, 0.26, 1.0);
const vec3 PALE = vec3(0.87, 0.72, 1.0);

// Arms that wind inward around a dark eye, and a bright rim where it opens.
vec3 Vortex(highp float r, highp float angle) {
    highp float open = max(_Open, 0.001);
    highp float q = r / open;
    if (q > 1.0) return vec3(0.0);
    highp float wind = angle / 6.2831853 + 0.55 * log(q + 0.08) - _Spin / 6.2831853;
    float mist = texture(_VantNoise, vec2(wind * 0.5, q * 0.35 - _Spin * 0.03)).g;
    float wisps = texture(_VantNoise, vec2(wind, q * 0.8 - _Spin * 0.06)).a;
    float arms = 0.5 + 0.5 * sin(6.2831853 * 3.0 * float(wind) + 4.0 * mist);
    float body = smoothstep(0.02, 0.35, q) * (1.0 - smoothstep(0.72, 1.0, q));
    float eye = exp(-60.0 * q * q);
    float rim = exp(-160.0 * (q - 0.9) * (q - 0.9));
    vec3 color = mix(VIOLET, PALE, arms * wisps) * body * (0.25 + 1.5 * arms * mist + 0.5 * wisps);
    return color + PALE * (1.6 * eye + 0.5 * rim * (0.4 + wisps));
}

// Streaks of light that rise, strongest at the foot.
vec3 Column(highp float height, highp float angle) {
    highp float around = angle / 6.2831853;
    float streaks = texture(_VantNoise, vec2(around * 2.0, height * 0.25 - _VantEnv.y * 0.22)).b;
    float threads = texture(_VantNoise, vec2(around * 4.0, height * 0.1 - _VantEnv.y * 0.1)).a;
    float fade = mix(1.0, 0.35, height) * smoothstep(0.0, 0.03, height) * (1.0 - smoothstep(0.9, 1.0, height));
    return mix(VIOLET, PALE, threads * threads) * fade * (0.12 + 0.75 * streaks * threads);
}

// A bright middle, and rings that run outward.
vec3 Pool(highp float r, highp float angle) {
    highp float q = r;
    float ripples = 0.5 + 0.5 * sin(26.0 * float(q) - 5.0 * _VantEnv.y);
    float mist = texture(_VantNoise, vec2(angle / 6.2831853, q * 0.6 - _VantEnv.y * 0.08)).g;
    float fall = (1.0 - q) * (1.0 - q);
    return mix(VIOLET, PALE, fall) * fall * (0.5 + 0.8 * ripples * mist + 0.9 * exp(-30.0 * q * q));
}

void main() {
    highp float angle = atan(local.z, local.x);
    highp float r = 2.0 * length(local.xz);
    vec3 light = _Mode < 0.5 ? Vortex(r, angle) : (_Mode < 1.5 ? Column(local.y + 0.5, angle) : Pool(r, angle));
    float open = _Mode < 0.5 ? 1.0 : _Open;
    fragment = vec4(light * (open * _Boost * 1.4), 1.0);
}
#endif
