// Balls of smoke and dust, drawn from far to near. Light falls on their corners: so much of the picture is smoke at
// times that every pixel counts.
#pragma queue 2999
#pragma property _Records 1 0
#pragma property _Src 5
#pragma property _Dst 10
#pragma property _ZWrite 0
#pragma property _Cull 2
#pragma property _PuffOpacity 0.6
#pragma property _PuffHeat 1 0.42 0.12 1
#pragma property _PuffAmb 0
#include "Haze.glsl"

LINK highp vec3 position;
LINK highp vec3 ball;  // where it is on the ball, whose radius is 1, and where the eye is from there
LINK highp vec3 eye;
LINK mediump vec4 color;
LINK mediump vec3 glow;
LINK mediump vec2 noiseAt;

#ifdef VERTEX
uniform mediump float _PuffOpacity, _PuffAmb;
uniform mediump vec4 _PuffHeat;

void main() {
    highp vec3 middle = vec3(inst0.w, inst1.w, inst2.w);
    ball = vertexPosition * 1.12;  // larger than the smoke in it, so that its corners are not to be seen
    position = ToWorld(ball);
    eye = (_CameraPosition.xyz - middle) * inverse(mat3(inst0.xyz, inst1.xyz, inst2.xyz));
    vec3 normal = NormalToWorld(vertexNormal);
    float fadedIn = inst4.x, heat = inst4.y, age = inst4.z;
    vec3 c = inst3.rgb * (HazeLight(mix(middle, position, 0.6), normal) + _PuffAmb * 0.1);

    // Heat is a temperature: from white through yellow and red to black. It is greatest in the folds and below.
    float folds = fract(dot(vertexPosition, vec3(7.3, 3.1, 5.7)));
    float hot = heat * (0.75 - 0.45 * normal.y) * (0.45 + 0.9 * folds);
    glow = vec3(hot, hot * hot, hot * hot * hot) * _PuffHeat.r * vec3(1.0, 0.16, 0.025);

    // Smoke thins out over its second half; small puffs are thin from the start.
    float size = length(vec3(inst0.x, inst1.x, inst2.x));
    float thin = (1.0 - smoothstep(0.45, 0.95, age)) * (0.35 + 0.65 * smoothstep(1.0, 6.0, size));
    // The noise lies across the view, else it would be drawn out into streaks; it turns over with the puff.
    vec3 from = vec3(position - middle) / size;
    noiseAt = vec2(dot(from, _CameraToWorld[0].xyz), dot(from, _CameraToWorld[1].xyz)) * (0.13 + 0.01 * size) +
              fract(inst3.rg * 97.0) + 0.2 * vec2(inst0.xy) / size;
    gl_Position = ToClip(position);
    float beside = BesideKaiju(gl_Position, 0.0);
    glow *= 0.2 + 0.8 * beside;  // it blinds however thin it is
    color = vec4(HazeFog(c, position), fadedIn * thin * _PuffOpacity * beside);
}
#endif

#ifdef FRAGMENT
void main() {
    // As dense as there is smoke on the way through, which is none at the rim; noise tears it, and it doesn't cut the
    // street.
    vec3 beside = vec3(cross(normalize(eye - ball), ball));
    float deep = max(1.0 - dot(beside, beside) * 1.2, 0.0);
    vec4 n = texture(_VantNoise, noiseAt);
    float torn = texture(_VantNoise, noiseAt * 1.7).g;
    float a = min(deep * 1.5, 1.0) * smoothstep(0.0, 1.0, deep * 2.4 + 1.1 - 2.8 * mix(n.b, torn, 0.6));
    a *= clamp((float(position.y) - 0.3) * 0.45, 0.0, 1.0);
    // Fire breaks out between veins of soot.
    vec3 fire = glow * smoothstep(0.32, 0.72, n.g * 0.6 + n.a * 0.4) * 2.0;
    fragment = vec4(color.rgb * (0.8 + 0.4 * n.a) + fire, color.a * a);
}
#endif
