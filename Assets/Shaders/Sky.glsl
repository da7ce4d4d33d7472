// What lies behind everything: the colours of the time of day, the sun, and stars by night. Drawn on any mesh around
// the camera, always at the farthest depth, and after all that hides it.
#pragma queue 2400
#pragma property _Cull 0
#pragma property _ZWrite 0
#pragma property _Cloud 1 1 1 1
#include "Lit.glsl"

LINK highp vec3 direction;

#ifdef VERTEX
void main() {
    direction = vertexPosition;
    gl_Position = ToClip(_CameraPosition.xyz + normalize(vertexPosition) * _Projection.w * 0.5);
    gl_Position.z = gl_Position.w * 1e-6;
}
#endif

#ifdef FRAGMENT
uniform vec4 _Cloud;  // the colour of clouds, here and over the city

float Hash(highp vec3 p) {
    p = fract(p * vec3(0.1031, 0.1030, 0.0973));
    p += dot(p, p.yxz + 33.33);
    return fract((p.x + p.y) * p.z);
}

// How much cloud stands in a direction; `high`: its height over the horizon.
float Heap(highp vec2 round, float high) {
    highp vec2 at = round * (1.0 - high * 2.6) + vec2(_VantEnv.y * 0.00015, 0.31);
    vec4 wide = texture(_VantNoise, at * 0.37), fine = texture(_VantNoise, at * 1.1);
    float heap = wide.r * 0.5 + wide.b * 0.22 + abs(fine.g - 0.5) * 0.3 + abs(fine.a - 0.5) * 0.16;
    return heap - high * 1.1 + 0.14;
}

void main() {
    highp vec3 d = normalize(direction);
    float up = max(float(d.y), 0.0), night = _VantEnv.z;
    vec3 color = mix(_VantSkyHor.rgb, _VantSkyTop.rgb, smoothstep(0.0, 0.6, up));
    // The haze over the land ends in the sky without a line.
    color = mix(_VantFog.rgb, color, smoothstep(-0.04, 0.07, float(d.y)));

    // High thin cloud, drawn out by the wind.
    highp vec2 high = d.xz / (0.12 + float(up)) * 0.05 + vec2(_VantEnv.y * 0.0004, 0.0);
    float veil = texture(_VantNoise, high * vec2(1.0, 2.3)).g * 0.6 + texture(_VantNoise, high * vec2(2.1, 5.7) + 0.3).b * 0.4;
    veil = smoothstep(0.5, 0.95, veil) * smoothstep(0.05, 0.3, up) * 0.35;
    color = mix(color, mix(_VantSkyHor.rgb, vec3(1.0), 0.5) * (1.0 - 0.85 * night), veil);

    // Heaped clouds far out over land and sea, lit from above.
    if (d.y > 0.0 && d.y < 0.3) {
        highp vec2 round = d.xz / max(length(d.xz), 0.01);
        float heap = Heap(round, up), above = Heap(round, up + 0.02);
        float cloud = smoothstep(0.53, 0.6, heap);
        float lit = clamp(0.62 + (heap - above) * 7.0, 0.0, 1.0);
        vec3 white = _Cloud.rgb * mix(vec3(1.0), _VantSunCol.rgb, 0.5) * 1.15;
        vec3 shade = mix(_VantFog.rgb, _VantSkyTop.rgb, 0.25) * 0.9;
        vec3 heaped = mix(mix(shade, white, lit), _VantSkyHor.rgb * (0.8 + 0.9 * lit), night);
        color = mix(color, heaped, cloud * smoothstep(0.0, 0.035, up) * 0.85);
    }

    float toSun = dot(vec3(d), _SunDirection.xyz);
    vec3 sun = _VantSunCol.rgb * (1.0 - 0.8 * night);
    color += sun * (0.22 * pow(max(toSun, 0.0), 8.0) + 0.5 * pow(max(toSun, 0.0), 90.0)) * smoothstep(-0.05, 0.1, float(d.y));
    color += sun * 9.0 * smoothstep(0.99955, 0.99975, toSun);

    if (night > 0.01) {
        highp vec3 cell = floor(d * 190.0);
        float star = Hash(cell);
        vec3 within = vec3(d * 190.0 - cell) - 0.5;
        color += vec3(0.8, 0.88, 1.0) * step(0.9965, star) * (1.0 - smoothstep(0.0, 0.35, length(within))) * night *
                 smoothstep(0.05, 0.4, up) * (0.4 + fract(star * 7919.0));
    }
    fragment = vec4(color, 1.0);
}
#endif
