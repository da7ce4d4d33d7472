// Three toes and a heel, pressed into the ground, with the rim that they pushed up. A record's colour is the moment of
// the print, chance, depth and wetness; its first free number is 1 in sand.
#pragma queue 2002
#pragma property _Src 5
#pragma property _Dst 10
#pragma property _ZWrite 0
#pragma property _Cull 0
#pragma property _VantScarT 0
#include "Mark.glsl"

LINK highp vec3 position;
LINK highp vec2 at;                // metres at size 1 from the middle; y toward the toes
LINKFLAT highp vec4 print;
LINKFLAT highp float sand;
LINKFLAT highp vec2 across, along;  // the print's own directions in the world

#ifdef VERTEX
void main() {
    position = ToWorld(vertexPosition);
    at = (vertexUv - 0.5) * vec2(4.2, 6.4);
    print = inst3;
    sand = inst4.x;
    across = normalize(vec2(inst0.x, inst2.x));
    along = normalize(vec2(inst0.z, inst2.z));
    gl_Position = ToClipOnGround(position);
}
#endif

#ifdef FRAGMENT
uniform highp float _VantScarT;

float Toe(vec2 p, vec2 from, vec2 to, float thick, float thin) {
    vec2 way = to - from;
    float t = clamp(dot(p - from, way) / dot(way, way), 0.0, 1.0);
    return length(p - from - way * t) - mix(thick, thin, t);
}

float Join(float a, float b, float k) {
    float h = max(k - abs(a - b), 0.0) / k;
    return min(a, b) - h * h * k * 0.25;
}

// Metres outside the print; negative inside.
float Outline(vec2 p) {
    float d = length((p - vec2(0.0, -1.3)) / vec2(1.0, 1.15)) - 1.0;  // heel
    d = Join(d, Toe(p, vec2(0.0, -0.5), vec2(0.0, 2.75), 0.62, 0.22), 0.5);
    d = Join(d, Toe(p, vec2(-0.35, -0.5), vec2(-1.55, 2.1), 0.58, 0.2), 0.5);
    return Join(d, Toe(p, vec2(0.35, -0.5), vec2(1.55, 2.1), 0.58, 0.2), 0.5);
}

// How high the ground lies there: pressed flat inside, pushed up around.
float Height(vec2 p) {
    float d = Outline(p);
    return smoothstep(-0.22, 0.12, d) - 1.0 + 0.45 * exp(-pow((d - 0.2) / 0.16, 2.0));
}

void main() {
    float age = max(float(_VantScarT - print.x), 0.0);
    float fade = 1.0 - smoothstep(70.0, 160.0, age);
    float wet = print.w * (1.0 - smoothstep(8.0, 35.0, age));
    float crumbs = texture(_VantNoise, position.xz / 9.0 + print.y).b - 0.5;
    vec2 p = at + crumbs * 0.25;

    float height = Height(p), step = 0.12;
    vec2 slope = vec2(Height(p + vec2(step, 0.0)), Height(p + vec2(0.0, step))) - height;
    vec2 tilt = (across * slope.x + along * slope.y) / step * 0.35 * (0.5 + print.z);
    vec3 normal = normalize(vec3(-tilt.x, 1.0, -tilt.y));

    // The ground's own colour isn't known here: what the print changes of its light darkens or brightens it.
    float sun = clamp(_SunDirection.y, 0.15, 1.0);
    float light = clamp(dot(normal, _SunDirection.xyz) / sun - 1.0, -1.0, 1.0);
    float inside = 1.0 - smoothstep(-0.6, 0.0, height);
    float dark = inside * (0.3 + 0.35 * print.z + 0.25 * wet) + max(-light, 0.0) * 0.7;
    float bright = max(light, 0.0) * (0.35 + 0.3 * sand) + max(height, 0.0) * (0.12 + 0.35 * sand);

    vec3 pale = mix(vec3(0.5, 0.47, 0.42), vec3(0.85, 0.74, 0.55), sand);
    pale *= (_VantHemiSky.rgb + _SunLight.rgb * sun) * 0.318310;
    vec3 sky = Surroundings(reflect(normalize(position - _CameraPosition.xyz), normal));
    vec3 deep = mix(vec3(0.012, 0.011, 0.01), sky * 0.3, wet * inside * 0.5);
    float alpha = clamp(dark + bright, 0.0, 0.92);
    vec3 color = mix(deep, pale, bright / max(dark + bright, 0.001));
    float border = 1.0 - smoothstep(0.42, 0.5, max(abs(at.x) / 4.2, abs(at.y) / 6.4));
    fragment = vec4(Fogged(color, position), alpha * fade * border);
}
#endif
