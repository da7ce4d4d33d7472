// Where houses stand close, less sky reaches the ground. Passes: 0 normals from depth, 1 occlusion, 2 smoothed, 3 applied.
#pragma property _AOSamples 4 3 0 0
#include "Common.glsl"

#ifdef FRAGMENT
precision highp float;

uniform highp sampler2D _AODepth;  // half precision would stripe even ground
uniform sampler2D _AONormals, _AOTex;

#if PASS != 3
// The place in the depth texture's pixel there: between pixels, depth and position wouldn't agree.
vec3 At(vec2 uv) {
    vec2 size = vec2(textureSize(_AODepth, 0));
    ivec2 pixel = ivec2(clamp(uv, 0.0, 0.99999) * size);
    return ViewPosition((vec2(pixel) + 0.5) / size, LinearDepth(texelFetch(_AODepth, pixel, 0).r));
}
#endif
#if PASS == 1 || PASS == 2
vec3 NormalAt(vec2 uv) { return normalize(texture(_AONormals, uv).xyz * 2.0 - 1.0); }
#endif

#if PASS == 0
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

// The part of the sky that a slice sees up to the horizon `h`, for a normal tilted by `tilt` within the slice.
float Arc(float h, float tilt) { return 0.25 * (cos(tilt) - cos(2.0 * h - tilt) + 2.0 * h * sin(tilt)); }

void main() {
    float depth = texture(_AODepth, screenUv).r;
    vec3 p = At(screenUv);
    vec2 reach = RADIUS * _Projection.xy * 0.5 / p.z;  // of the radius, on the screen
    float pixels = reach.y * _TargetSize.y;
    if (depth <= 0.0 || pixels < 1.5) {
        fragment = vec4(1.0);
        return;
    }
    reach *= min(1.0, 0.22 / reach.y);

    ivec2 cell = ivec2(gl_FragCoord.xy) % 5;
    float turn = SQUARE[cell.y * 5 + cell.x] / 25.0;
    vec3 n = NormalAt(screenUv), toEye = normalize(-p);
    float seen = 0.0, all = 0.0;  // of the sky, and without anything in the way
    for (float d = 0.0; d < _AOSamples.x; d += 1.0) {
        float angle = (d + turn) * PI / _AOSamples.x;
        vec2 along = vec2(cos(angle), sin(angle));
        vec3 side = vec3(along, 0.0);
        vec3 across = normalize(cross(side, toEye));
        vec3 inSlice = n - across * dot(n, across);
        float size = length(inSlice);
        vec3 outward = side - toEye * dot(side, toEye);
        float tilt = sign(dot(outward, inSlice)) * acos(clamp(dot(inSlice, toEye) / max(size, 1e-5), -1.0, 1.0));

        vec2 own = vec2(cos(tilt - PI * 0.5), cos(tilt + PI * 0.5));  // where the surface itself ends the sky
        vec2 horizon = own;                                           // behind and ahead
        for (float s = 0.0; s < _AOSamples.y; s += 1.0) {
            float far = (s + fract(turn * 7.0) * 0.9 + 0.1) / _AOSamples.y;
            vec2 off = along * reach * pow(far, 1.4);
            for (int k = 0; k < 2; ++k) {
                vec2 uv = screenUv + (k == 0 ? -off : off);
                vec3 to = At(uv) - p;
                float away = length(to), near = away / RADIUS;
                if (uv != clamp(uv, 0.0, 1.0) || away < 0.001 * p.z) continue;
                float weight = clamp(1.0 - near * near, 0.0, 1.0);
                float rise = dot(to, toEye) / max(away, 1e-5) - 0.03;  // what is nearly flat is flat
                horizon[k] = max(horizon[k], mix(own[k], rise, weight));
            }
        }
        float behind = tilt + max(-acos(clamp(horizon.x, -1.0, 1.0)) - tilt, -PI * 0.5);
        float ahead = tilt + min(acos(clamp(horizon.y, -1.0, 1.0)) - tilt, PI * 0.5);
        seen += size * (Arc(behind, tilt) + Arc(ahead, tilt));
        all += size * (Arc(tilt - PI * 0.5, tilt) + Arc(tilt + PI * 0.5, tilt));
    }
    seen = pow(clamp(seen / max(all, 1e-5), 0.0, 1.0), STRENGTH);
    fragment = vec4(mix(1.0, seen, smoothstep(1.5, 6.0, pixels)));
}

#elif PASS == 2
// The mean over one magic square, of what lies on the same plane.
void main() {
    vec3 p = At(screenUv), n = NormalAt(screenUv);
    float sum = 0.0, weights = 0.0;
    for (int y = -2; y <= 2; ++y)
        for (int x = -2; x <= 2; ++x) {
            vec2 uv = screenUv + vec2(x, y) * _TargetSize.zw;
            float off = abs(dot(At(uv) - p, n)) / (0.02 * p.z + 0.05);
            float weight = exp(-off * off) + 1e-4;
            sum += texture(_AOTex, uv).r * weight;
            weights += weight;
        }
    fragment = vec4(sum / weights);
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
