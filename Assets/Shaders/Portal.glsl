// The portal's three parts: a vortex overhead, a column of light below it, a pool on the ground. They add their light;
// the column also dims what is behind it, else it would vanish against a bright sky.
#pragma queue 3000
#pragma property _Src 1
#pragma property _Dst 10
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
const highp float TURN = 6.2831853;

vec4 Noise(highp float x, highp float y) { return texture(_VantNoise, vec2(x, y)); }

// Arms that wind inward around a bright eye; it opens from there.
vec4 Vortex(highp float r, highp float around) {
    highp float q = r / max(_Open, 0.001);
    if (q > 1.0) return vec4(0.0);
    highp float spin = _Spin / TURN;
    highp float wind = around + 0.45 * log(q + 0.06) + spin;
    float mist = Noise(wind, 0.35 * q + 0.1 * spin).g;
    float wisps = Noise(2.0 * wind, 0.7 * q + 0.2 * spin).a;
    float arms = 0.5 + 0.5 * sin(float(TURN * 3.0 * wind) + 3.0 * mist);
    float body = smoothstep(0.0, 0.3, q) * (1.0 - smoothstep(0.7, 1.0, q));
    float eye = exp(-40.0 * q * q);
    float rim = exp(-140.0 * (q - 0.88) * (q - 0.88));
    vec3 light = mix(VIOLET, PALE, arms * wisps) * (body * (0.15 + 1.4 * arms * (0.3 + mist)) + 0.3 * rim * wisps);
    return vec4(light + PALE * 2.2 * eye, 0.5 * body + 0.5 * eye);
}

// Streaks that rise, strongest at the foot. Seen edge-on, the wall of light is thicker.
vec4 Column(highp float height, highp float around) {
    float streaks = Noise(2.0 * around, 0.3 * height - 0.25 * _VantEnv.y).b;
    float threads = Noise(5.0 * around, 0.12 * height - 0.12 * _VantEnv.y).a;
    float fade = mix(1.0, 0.45, height) * (1.0 - smoothstep(0.93, 1.0, height));
    float light = fade * (0.3 + 0.9 * streaks * threads);
    return vec4(mix(VIOLET, PALE, threads * threads) * light, 0.22 * fade);
}

// Rings that run inward. A clear edge shows how near is near enough.
vec4 Pool(highp float q) {
    const highp float EDGE = 0.53;
    float rings = 0.5 + 0.5 * sin(float(TURN * (5.0 * q + 0.8 * _VantEnv.y)));
    float inside = 1.0 - smoothstep(EDGE - 0.02, EDGE + 0.02, q);
    float edge = exp(-2500.0 * (q - EDGE) * (q - EDGE));
    float glow = 1.0 - smoothstep(EDGE, 1.0, q);
    vec3 light = mix(VIOLET, PALE, inside * rings) * (inside * (0.35 + 0.5 * rings * rings) + 0.25 * glow * glow);
    return vec4(light + PALE * 1.2 * edge, 0.45 * inside + 0.4 * edge);
}

void main() {
    highp float around = atan(local.z, local.x) / TURN;
    highp float r = 2.0 * length(local.xz);
    vec4 part = _Mode < 0.5 ? Vortex(r, around) : (_Mode < 1.5 ? Column(local.y + 0.5, around) : Pool(r));
    if (_Mode > 0.5) part *= _Open;
    // Never a wall of light right before the eye.
    if (_Mode < 1.5) part *= smoothstep(25.0, 90.0, float(distance(position, _CameraPosition.xyz)));
    fragment = vec4(part.rgb * ((_Mode < 0.5 ? 0.8 : 0.95) * _Boost), part.a);
}
#endif
