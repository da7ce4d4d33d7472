// Balls of smoke and dust, drawn from far to near. Light falls on their corners: so much of the picture is smoke at
// times that every pixel counts.
#pragma queue 2999
#pragma property _Src 5
#pragma property _Dst 10
#pragma property _ZWrite 0
#pragma property _Cull 2
#pragma property _PuffOpacity 0.6
#pragma property _PuffHeat 1 0.42 0.12 1
#pragma property _PuffAmb 0
#include "Haze.glsl"

LINK highp vec3 position;
LINK mediump vec3 normal;
LINK mediump vec4 color;
LINK mediump vec3 glow;
LINK mediump vec2 noiseAt;

#ifdef VERTEX
uniform mediump float _PuffOpacity, _PuffAmb;
uniform mediump vec4 _PuffHeat;

void main() {
    position = ToWorld(vertexPosition);
    normal = NormalToWorld(vertexNormal);
    float fadedIn = inst4.x, heat = inst4.y, age = inst4.z;
    vec3 c = inst3.rgb * (HazeLight(mix(vec3(inst0.w, inst1.w, inst2.w), position, 0.6), normal) + _PuffAmb * 0.1);

    // Heat is a temperature: from white through yellow and red to black. It is greatest in the folds and below.
    float folds = fract(dot(vertexPosition, vec3(7.3, 3.1, 5.7)));
    float hot = heat * (0.75 - 0.45 * normal.y) * (0.45 + 0.9 * folds);
    glow = vec3(hot, hot * hot, hot * hot * hot) * _PuffHeat.r * vec3(1.0, 0.16, 0.025);

    // Smoke thins out over its second half; small puffs are thin from the start.
    float size = length(vec3(inst0.x, inst1.x, inst2.x));
    float thin = (1.0 - smoothstep(0.45, 0.95, age)) * (0.35 + 0.65 * smoothstep(1.0, 6.0, size));
    noiseAt = (vertexPosition.xz + vertexPosition.y * vec2(0.75, -0.65)) * (0.11 + 0.01 * size) + fract(inst3.rg * 97.0);
    gl_Position = ToClip(position);
    color = vec4(HazeFog(c, position), fadedIn * thin * _PuffOpacity * BesideKaiju(gl_Position));
}
#endif

#ifdef FRAGMENT
void main() {
    // No hard rim: it fades where it turns away from the eye, noise eats into it, and it doesn't cut the street.
    vec3 toEye = normalize(_CameraPosition.xyz - position);
    float rim = smoothstep(0.0, 0.8, dot(normalize(normal), toEye));
    vec4 n = texture(_VantNoise, noiseAt);
    float a = smoothstep(0.0, 1.0, rim * 1.8 - 1.1 * n.b);
    a *= clamp((float(position.y) - 0.3) * 0.45, 0.0, 1.0);
    // Fire breaks out between veins of soot.
    vec3 fire = glow * smoothstep(0.32, 0.72, n.g * 0.6 + n.a * 0.4) * 2.0;
    fragment = vec4(color.rgb * (0.8 + 0.4 * n.a) + fire, color.a * a);
}
#endif
