// What the breath burns into the ground: ragged strokes that join, glow for two seconds and fade after minutes.
#pragma queue 2002
#pragma property _Src 5
#pragma property _Dst 10
#pragma property _ZWrite 0
#pragma property _Cull 0
#include "Mark.glsl"

LINK highp vec2 at;        // metres from the middle, along and across
LINK highp vec3 position;
LINKFLAT highp vec4 mark;  // age, width, length, chance
LINKFLAT mediump vec2 flatEnds;

uniform highp float _VantScarT;

#ifdef VERTEX
void main() {
    position = ToWorld(vertexPosition);
    mark = vec4(_VantScarT - inst3.x, inst3.z, inst3.w, inst3.y);
    at = vertexPosition.xz * vec2(mark.z + mark.y, mark.y);
    flatEnds = inst4.xy;
    gl_Position = ToClipOnGround(position);
}
#endif

#ifdef FRAGMENT
void main() {
    float age = float(mark.x), halfWidth = float(mark.y) * 0.5, halfLength = float(mark.z) * 0.5;
    // Half round where a trail begins and ends; where it goes on, one stroke fades into the next, so that no wedge of
    // bare ground shows in a bend.
    float beyond = abs(float(at.x)) - halfLength, seam = 0.25 * halfWidth;
    bool joined = at.x > 0.0 ? flatEnds.y > 0.5 : flatEnds.x > 0.5;
    if (joined && beyond > seam) discard;
    float out1 = length(vec2(joined ? 0.0 : max(beyond, 0.0), at.y)) / halfWidth;

    // Char in the middle, singed ground around it, and ash that the wind has scattered over both.
    vec4 wide = texture(_VantNoise, position.xz / 23.0), fine = texture(_VantNoise, position.xz / 5.3);
    float rim = 1.0 - smoothstep(0.75, 1.0, out1);  // nothing reaches the stroke's own straight edge
    float ragged = out1 + (wide.b - 0.5) * 0.5 + (fine.a - 0.5) * 0.45;
    float charred = 1.0 - smoothstep(0.3, 0.8, ragged);
    float singed = (1.0 - smoothstep(0.5, 1.0, ragged)) * rim;
    float ash = smoothstep(0.5, 0.75, fine.b) * (1.0 - smoothstep(0.3, 0.8, ragged));
    vec3 light = (_VantHemiSky.rgb + _SunLight.rgb * clamp(_SunDirection.y, 0.0, 1.0)) * 0.318310;
    vec3 ground = mix(mix(vec3(0.09, 0.06, 0.035), vec3(0.025, 0.022, 0.02), charred), vec3(0.2, 0.19, 0.18), ash * 0.6);
    float left = 1.0 - smoothstep(150.0, 260.0, age);
    if (joined) left *= 1.0 - smoothstep(-0.3 * seam, seam, beyond);

    float glow = clamp(1.0 - age * 0.5, 0.0, 1.0);
    glow *= glow * (1.0 - smoothstep(0.1, 0.75, ragged + fine.b * 0.35));
    vec3 embers = vec3(3.2, 0.75, 0.1) * glow * (0.5 + fine.b);
    fragment = vec4(Fogged(ground * light + embers, position), mix(0.55, 0.85, charred) * singed * left);
}
#endif
