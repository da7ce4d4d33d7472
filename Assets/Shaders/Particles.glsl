// Dust, spray, flames, glints: soft discs that face the camera.
#pragma queue 3001
#pragma property _Src 5
#pragma property _Dst 10
#pragma property _ZWrite 0
#pragma property _Cull 0
#pragma property _Fog 1
#pragma property _PartCap 0.219
#include "Haze.glsl"

LINK highp vec2 corner;
LINK highp vec2 noiseAt;
LINK mediump vec4 color;
LINKFLAT mediump float spray;
LINKFLAT mediump float glint;

uniform highp float _Fog;  // 0: it glows by itself

#ifdef VERTEX
uniform highp float _PartCap;  // its greatest size, as a share of the picture's height

void main() {
    highp float ahead = (_WorldToCamera * vec4(inst0.xyz, 1.0)).z;
    highp float radius = min(inst0.w, _PartCap * 2.0 * max(ahead, 0.0) / _Projection.y) * 0.5;
    glint = inst1.z > 1.5 ? 1.0 : 0.0;  // broken glass alone is brighter than white
    highp vec4 middle = ToClip(inst0.xyz);
    radius *= mix(1.0, 2.0 * min(FromKaiju(middle), 1.0), glint);  // for its rays, which are short before the kaiju
    color = inst1;
    float seen = BesideKaiju(middle, 0.2 * radius);
    if (_Fog < 0.5 && glint < 0.5) {
        // Before the kaiju a flame burns down to a small core: a blast that is only dimmed would be a brown stain on it.
        radius *= mix(0.2 + 0.5 * color.a, 1.0, seen);
        seen = max(seen, min(2.0 * color.a, 1.0));
    }
    color.a *= seen;
    corner = QuadCorner();
    highp vec3 world = inst0.xyz + (_CameraToWorld[0].xyz * corner.x + _CameraToWorld[1].xyz * corner.y) * radius;
    gl_Position = radius > 0.0 ? ToClip(world) : vec4(2.0, 2.0, 2.0, 1.0);
    spray = inst1.z > inst1.x ? 1.0 : 0.0;  // water alone has more blue than red
    if (_Fog > 0.5) color.rgb = HazeFog(color.rgb * HazeLight(inst0.xyz, vec3(0.0)) * (1.0 + 1.2 * spray), inst0.xyz);
    // Particles keep their place in the buffer, so its number makes each another cut of the noise.
    highp float number = float(gl_InstanceID), angle = number * spray;
    highp vec2 turned = corner * cos(angle) + vec2(-corner.y, corner.x) * sin(angle);
    noiseAt = turned * 0.11 + fract(number * vec2(0.618, 0.383));
}
#endif

#ifdef FRAGMENT
// Round drops of many sizes, one in each square.
float Drops(highp vec2 p, float dense) {
    highp vec2 square = floor(p);
    highp vec2 turn = vec2(dot(square, vec2(127.1, 311.7)), dot(square, vec2(269.5, 183.3)));
    vec2 dice = vec2(fract(sin(turn) * 43758.5));
    float radius = 0.5 * dense * sqrt(dice.x);
    vec2 off = vec2(p - square) - 0.5 - (0.5 - radius) * (2.0 * dice.yx - 1.0);
    return clamp((radius - length(off)) / (0.4 * radius + 0.01), 0.0, 1.0);
}

void main() {
    float soft = max(1.0 - dot(corner, corner), 0.0);
    if (_Fog > 0.5) {
        float a;
        if (spray > 0.5) {
            float dense = min(1.5 * soft, 1.0);
            a = max(Drops(noiseAt * 20.0, dense), Drops(mat2(0.8, 0.6, -0.6, 0.8) * noiseAt * 33.0, dense));
        } else {
            a = smoothstep(0.0, 1.0, soft * 1.5 - 1.1 * texture(_VantNoise, noiseAt).g + 0.05);
        }
        fragment = vec4(color.rgb, color.a * a);
    } else if (glint > 0.5) {
        vec2 off = abs(corner);
        float star = exp(-14.0 * min(off.x, off.y)) * exp(-3.0 * max(off.x, off.y)) + exp(-22.0 * dot(off, off));
        fragment = vec4(color.rgb * (1.0 - 0.75 * _VantEnv.z), color.a * soft * star);  // by night lamps are all it has
    } else {
        // Tongues: the noise rises through the disc and eats it from the rim. Each is dim, since they add up.
        float n = texture(_VantNoise, noiseAt * vec2(1.7, 1.0) - vec2(0.0, _VantEnv.y * 0.35)).b;
        float a = smoothstep(0.15, 0.95, soft * 1.35 - n * 0.75 + 0.1);
        fragment = vec4(color.rgb * (0.25 + 0.5 * a), color.a * a);
    }
}
#endif
