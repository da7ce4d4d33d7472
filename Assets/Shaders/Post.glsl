// The scene's light becomes a picture. Passes: 0 one direction of the miniature's blur, 1 glow added and tone-mapped, 2
// what is bright enough to glow, 3 one direction of a blur, 4 all sizes of glow together.
#pragma property _VantExposure 1
#pragma property _VantBloom 0 0.6 0.85 0
#pragma property _VantVignette 0
#pragma property _VantTilt 0 0 0.52 0
#include "Common.glsl"

#ifdef FRAGMENT
precision highp float;

uniform sampler2D _BlitTexture;
uniform vec4 _VantBloom;  // strength, how much the wide glow counts, where glowing begins

#if PASS == 0
uniform vec4 _VantTilt;  // a step to the right or up, height of the sharp line, strength

// The further from the sharp line, the wider.
void main() {
    const float WEIGHTS[5] = float[5](0.1633, 0.1531, 0.12245, 0.0918, 0.051);
    vec2 reach = _VantTilt.xy * abs(screenUv.y - _VantTilt.z) * _VantTilt.w;
    vec3 sum = texture(_BlitTexture, screenUv).rgb * WEIGHTS[0];
    for (int i = 1; i <= 4; ++i) {
        vec2 off = reach * float(i);
        sum += (texture(_BlitTexture, screenUv + off).rgb + texture(_BlitTexture, screenUv - off).rgb) * WEIGHTS[i];
    }
    fragment = vec4(sum, 1.0);
}

#elif PASS == 1
uniform sampler2D _VantBloomTex;
uniform float _VantExposure, _VantVignette, _VantBloomOn, _VantGrade;

// Colours stay as they are up to a third of white; above, a long shoulder keeps bright walls and their shadows apart, and
// what is brighter than white runs toward it.
vec3 Film(vec3 x) {
    const float KNEE = 0.34;
    x *= 1.35;
    x *= x / (x + 0.004);
    float peak = max(x.r, max(x.g, x.b));
    x = mix(x, vec3(peak), clamp((peak - 1.2) * 0.06, 0.0, 0.5));
    return mix(x, 1.0 - (1.0 - KNEE) * exp((KNEE - x) / (1.0 - KNEE)), step(KNEE, x));
}

// What lies in shadow turns toward the sky's blue, what is lit toward the sun's gold, and middle tones keep apart. White
// stays white.
vec3 Grade(vec3 x) {
    vec3 seen = sqrt(x);  // near enough to what the eye makes of it
    seen += 0.8 * seen * (1.0 - seen) * (seen - 0.38);
    float light = dot(seen, vec3(0.3, 0.59, 0.11));
    seen = max(mix(vec3(light), seen, 1.06), 0.0);
    vec3 tint = mix(vec3(0.93, 0.985, 1.09), vec3(1.035, 1.0, 0.955), smoothstep(0.15, 0.6, light));
    seen *= mix(tint, vec3(1.0), smoothstep(0.7, 0.95, light));
    return seen * seen;
}

void main() {
    vec3 light = texelFetch(_BlitTexture, ivec2(gl_FragCoord.xy), 0).rgb;  // as large as the target
    light += textureLod(_VantBloomTex, screenUv, 0.0).rgb * _VantBloomOn;
    vec3 color = Film(light * _VantExposure);
    color = mix(color, Grade(color), _VantGrade);
    vec2 off = screenUv - 0.5;
    color *= 1.0 - _VantVignette * smoothstep(0.12, 0.72, dot(off, off) * 1.6);
    fragment = vec4(color, 1.0);
}

#elif PASS == 2
void main() {
    vec3 color = min(texture(_BlitTexture, screenUv).rgb, 60.0);
    float light = dot(color, vec3(0.299, 0.587, 0.114));
    fragment = vec4(color * smoothstep(_VantBloom.z, _VantBloom.z + 0.25, light), 1.0);
}

#elif PASS == 3
uniform vec4 _VantP0;  // a pixel's step, reach in pixels

void main() {
    // A bell curve, each weight from the one before.
    float sigma = _VantP0.z / 2.4, fall = exp(-0.5 / (sigma * sigma)), change = fall * fall, weight = 1.0;
    vec3 sum = textureLod(_BlitTexture, screenUv, 0.0).rgb;
    float weights = 1.0;
    float i = 1.0;
    do {  // a processor would take a for loop once more
        // Two neighbours a sample, taken between them.
        float a = weight * fall, b = a * fall * change;
        fall *= change * change;
        weight = b;
        vec2 step = _VantP0.xy * (i + b / (a + b));
        sum += (textureLod(_BlitTexture, screenUv + step, 0.0).rgb + textureLod(_BlitTexture, screenUv - step, 0.0).rgb) * (a + b);
        weights += 2.0 * (a + b);
        i += 2.0;
    } while (i <= _VantP0.z);
    fragment = vec4(sum / weights, 1.0);
}

#elif PASS == 4
uniform sampler2D _Bloom1, _Bloom2, _Bloom3, _Bloom4, _Bloom5;

float Weight(float narrow) { return mix(narrow, 1.2 - narrow, _VantBloom.y); }

void main() {
    vec3 glow = texture(_Bloom1, screenUv).rgb * Weight(1.0) + texture(_Bloom2, screenUv).rgb * Weight(0.8) +
                texture(_Bloom3, screenUv).rgb * Weight(0.6) + texture(_Bloom4, screenUv).rgb * Weight(0.4) +
                texture(_Bloom5, screenUv).rgb * Weight(0.2);
    fragment = vec4(glow * _VantBloom.x * 0.65, 1.0);
}
#endif

#endif
