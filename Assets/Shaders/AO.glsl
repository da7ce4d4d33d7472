// Where houses stand close, less sky reaches the ground. Passes: 0 normals from depth, 1 occlusion, 2 smoothed along
// rows or columns, 3 applied.
#pragma property _AOSamples 4 3 0 0
#include "Common.glsl"

#ifdef FRAGMENT
precision highp float;

uniform highp sampler2D _AODepth;  // half precision would stripe even ground
uniform sampler2D _AONormals, _AOTex;

#if PASS == 0 || PASS == 1
// The place that a pixel of the depth texture shows: between pixels, depth and position wouldn't agree.
vec3 At(ivec2 pixel, vec2 size) {
    return ViewPosition((vec2(pixel) + 0.5) / size, LinearDepth(texelFetch(_AODepth, pixel, 0).r));
}
#endif
#if PASS == 1 || PASS == 2
vec3 NormalHere() { return normalize(texelFetch(_AONormals, ivec2(gl_FragCoord.xy), 0).xyz * 2.0 - 1.0); }
#endif

#if PASS == 0
vec3 At(vec2 uv) {
    vec2 size = vec2(textureSize(_AODepth, 0));
    return At(ivec2(clamp(uv, 0.0, 0.99999) * size), size);
}

// Of the neighbours on both sides the one that lies nearer belongs to the same surface. At the picture's edge one is the
// pixel itself.
vec3 Nearer(vec3 a, vec3 b) { return dot(b, b) == 0.0 || (abs(a.z) < abs(b.z) && dot(a, a) > 0.0) ? a : b; }

void main() {
    vec2 px = _TargetSize.zw;
    vec3 p = At(screenUv);
    vec3 right = At(screenUv + vec2(px.x, 0.0)) - p, left = p - At(screenUv - vec2(px.x, 0.0));
    vec3 up = At(screenUv + vec2(0.0, px.y)) - p, down = p - At(screenUv - vec2(0.0, px.y));
    vec3 n = cross(Nearer(up, down), Nearer(right, left));
    fragment = vec4(normalize(n + vec3(0.0, 0.0, -1e-9)) * 0.5 + 0.5, 1.0);
}

#elif PASS == 1
uniform vec4 _AOSamples;  // directions, steps

const float PI = 3.14159265, RADIUS = 8.0, STRENGTH = 2.2;
// A magic square: the values along each row and column add up to the same, so a small blur evens them out.
const float SQUARE[25] = float[25](9.0, 3.0, 22.0, 16.0, 15.0, 2.0, 21.0, 20.0, 14.0, 8.0, 25.0, 19.0, 13.0, 7.0, 1.0,
                                   18.0, 12.0, 6.0, 5.0, 24.0, 11.0, 10.0, 4.0, 23.0, 17.0);

// The cosine of the horizon as seen from p towards the pixel `at`, at least `own`.
float Horizon(vec2 at, vec2 size, vec3 p, vec3 toEye, float own) {
    ivec2 pixel = ivec2(floor(at)), inside = clamp(pixel, ivec2(0), ivec2(size) - 1);
    vec3 to = At(inside, size) - p;
    float square = dot(to, to);
    float weight = clamp(1.0 - square / (RADIUS * RADIUS), 0.0, 1.0);
    float rise = dot(to, toEye) * inversesqrt(max(square, 1e-10)) - 0.03;  // what is nearly flat is flat
    return pixel == inside && square > 1e-6 * p.z * p.z ? max(own, mix(own, rise, weight)) : own;
}

void main() {
    vec2 size = vec2(textureSize(_AODepth, 0)), here = clamp(screenUv, 0.0, 0.99999) * size;
    vec3 p = At(ivec2(here), size);
    vec2 reach = RADIUS * _Projection.xy * 0.5 / p.z;  // of the radius, on the screen
    float pixels = reach.y * _TargetSize.y;
    reach *= min(1.0, 0.22 / reach.y) * size;

    ivec2 cell = ivec2(gl_FragCoord.xy) % 5;
    float turn = SQUARE[cell.y * 5 + cell.x] / 25.0, first = turn * PI / _AOSamples.x, next = PI / _AOSamples.x;
    vec2 along = vec2(cos(first), sin(first)), onward = vec2(cos(next), sin(next));
    vec3 n = NormalHere(), toEye = normalize(-p);
    float seen = 0.0, all = 0.0;  // of the sky, and without anything in the way
    for (float d = 0.0; d < _AOSamples.x; d += 1.0) {
        vec3 side = vec3(along, 0.0);
        vec3 across = normalize(cross(side, toEye));
        vec3 inSlice = n - across * dot(n, across);
        float length2 = max(dot(inSlice, inSlice), 1e-10), over = inversesqrt(length2);
        // The normal's tilt within the slice, away from the eye.
        float c = clamp(dot(inSlice, toEye) * over, -1.0, 1.0), tilt = acos(c), s = sqrt(1.0 - c * c);
        if (dot(side - toEye * dot(side, toEye), inSlice) < 0.0) {
            tilt = -tilt;
            s = -s;
        }

        // Cosines of the horizons behind and ahead; the surface itself ends the sky at first.
        vec2 horizon = vec2(s, -s);
        for (float i = 0.0; i < _AOSamples.y; i += 1.0) {
            float far = (i + fract(turn * 7.0) * 0.9 + 0.1) / _AOSamples.y;
            vec2 off = along * reach * (far * (0.45 + 0.55 * far));
            horizon.x = max(horizon.x, Horizon(here - off, size, p, toEye, s));
            horizon.y = max(horizon.y, Horizon(here + off, size, p, toEye, -s));
        }
        // Of each half of the slice: (cos tilt - cos(2 h - tilt) + 2 h sin tilt) / 4 up to the horizon h.
        horizon = min(horizon, 1.0);
        vec2 h = acos(horizon) * vec2(-1.0, 1.0), sines = sqrt(1.0 - horizon * horizon) * vec2(-1.0, 1.0);
        vec2 arcs = c - (2.0 * horizon * horizon - 1.0) * c - 2.0 * horizon * sines * s + 2.0 * h * s;
        float weight = length2 * over;
        seen += weight * 0.25 * (arcs.x + arcs.y);
        all += weight * (c + tilt * s);
        along = vec2(along.x * onward.x - along.y * onward.y, along.x * onward.y + along.y * onward.x);
    }
    seen = pow(clamp(seen / max(all, 1e-5), 0.0, 1.0), STRENGTH);
    // With the distance, by which the next passes know what belongs together. The sky is open.
    fragment = vec4(pixels < 1.5 ? 1.0 : mix(1.0, seen, smoothstep(1.5, 6.0, pixels)), min(p.z, 60000.0), 0.0, 1.0);
}

#elif PASS == 2
uniform vec4 _AOAlong;  // a pixel along the row or up the column

// The mean over one side of the magic square, of what lies on the same plane.
void main() {
    ivec2 here = ivec2(gl_FragCoord.xy), last = ivec2(_TargetSize.xy) - 1, along = ivec2(_AOAlong.xy);
    vec2 own = texelFetch(_AOTex, here, 0).rg;
    vec3 n = NormalHere();
    // How far a place of that distance lies off the plane, by the slope of the gaze to it.
    float facing = dot(ViewPosition(screenUv, 1.0), n), turn = dot(_AOAlong.xy * _TargetSize.zw * 2.0 / _Projection.xy, n.xy);
    float plane = own.y * facing, scale = 1.0 / (0.02 * own.y + 0.05);
    float sum = own.x, weights = 1.0;
    for (int i = -2; i <= 2; ++i) {
        if (i == 0) continue;
        vec2 there = texelFetch(_AOTex, clamp(here + along * i, ivec2(0), last), 0).rg;
        float off = (there.y * (facing + turn * float(i)) - plane) * scale;
        float weight = exp(-off * off);
        sum += there.x * weight;
        weights += weight;
    }
    fragment = vec4(sum / weights, own.y, 0.0, 1.0);
}

#else
uniform sampler2D _BlitTexture;

void main() {
    // Behind smoke there is no corner to be seen, and nothing to darken.
    vec4 color = texture(_BlitTexture, screenUv);
    fragment = vec4(color.rgb * mix(1.0, texture(_AOTex, screenUv).r, clamp(color.a, 0.0, 1.0)), 1.0);
}
#endif

#endif
