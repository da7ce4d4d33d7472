// The kaiju's model. What a vertex is, and where it lay at rest, comes with the mesh; scales, belly plates and cracks are
// drawn from that. They are sharp from near and fade before they would flicker.
#pragma queue 2000
#pragma property _Color 0.02 0.02 0.02 1
#pragma property _Belly 0.05 0.06 0.07 1
#pragma property _Plate 0.1 0.8 1 1
#pragma property _Claw 0.7 0.6 0.5 1
#pragma property _Eye 0.2 0.8 1 1
#pragma property _Emis 0 0 0 1
#pragma property _VertOcc 0
#include "Living.glsl"

LINK highp vec3 position;
LINK highp vec3 rest;
LINK mediump vec3 normal;
LINK highp vec4 paint;  // along the spine or kind, openness, belly or height, fold

#ifdef VERTEX
uniform float _VertOcc;

void main() {
    position = ToWorld(vertexPosition);
    normal = NormalToWorld(vertexNormal);
    rest = vertexData.xyz;
    paint = vec4(vertexUv, vertexData.w, mix(1.0, vertexColor.r, _VertOcc));
    gl_Position = ToClip(position);
}
#endif

#ifdef FRAGMENT
uniform vec4 _Color, _Belly, _Plate, _Claw, _Eye, _Emis;

void main() {
    vec3 n = normalize(normal);
    highp float pixel = max(length(dFdx(rest)), length(dFdy(rest)));  // metres at rest
    float open = paint.y * paint.w;
    Surface s = NewSurface(_Claw.rgb, position, n);
    vec3 glow = _Emis.rgb;
    float rim = 1.0, sheen = 1.0;

    if (paint.x >= 0.0) {
        float belly = max(paint.z, 0.0), mouth = max(-paint.z, 0.0);
        // Coarse scales on the back, fine ones below and on the limbs.
        float big, small;
        vec4 plate = Cell(rest * 1.05, big), scale = Cell(rest * 2.9, small);
        float far = 1.0 - smoothstep(0.12, 0.4, float(pixel) * 1.05), near = 1.0 - smoothstep(0.12, 0.4, float(pixel) * 2.9);
        float back = (1.0 - belly) * (1.0 - mouth);
        float groove = smoothstep(0.0, 0.16, plate.w), seam = smoothstep(0.0, 0.2, scale.w);
        highp vec3 slope = -(plate.xyz * 0.55 * far + scale.xyz * 0.4 * near * (1.0 - 0.5 * belly)) * back;

        // Plates across the belly overlap like tiles.
        highp float row = paint.x / 1.15;
        float tile = float(fract(row)), lip = smoothstep(0.0, 0.12, tile) * (1.0 - smoothstep(0.93, 1.0, tile));
        float rows = (1.0 - smoothstep(0.1, 0.35, float(pixel) / 1.15)) * belly;

        float patches = texture(_VantNoise, rest.zy * 0.02 + rest.x * 0.013).r;
        vec3 hide = _Color.rgb * (0.75 + 0.75 * patches) * mix(1.0, 0.8 + 0.45 * big, far);
        hide *= mix(1.0, 0.45 + 0.55 * groove, far) * mix(1.0, 0.7 + 0.3 * seam, near);
        vec3 front = _Belly.rgb * (0.9 + 0.3 * patches) * mix(1.0, 0.4 + 0.6 * lip, rows);
        s.albedo = mix(mix(hide, front, belly), vec3(0.3, 0.04, 0.04), mouth);
        s.normal = Bumped(n, position, rest, slope);
        s.rough = mix(0.62, 0.75, belly) + 0.15 * (1.0 - groove) * far;

        // The charge shows through cracks in the chest: wide and bright over the heart, hair-thin at their ends.
        highp vec3 chest = (rest - vec3(0.0, 19.2, 8.5)) / vec3(4.2, 7.5, 5.0);
        float heart = belly * (1.0 - smoothstep(0.15, 1.0, float(length(chest))));
        float piece;
        highp vec3 bent = rest + 0.3 * sin(rest.yzx * 2.3) + 0.12 * sin(rest.zxy * 6.1);
        float crack = Cell(bent * vec3(0.55, 0.42, 0.3), piece).w / max(0.05, heart);
        float soft = max(0.02, float(pixel) * 0.45);
        glow *= heart * (3.2 * (1.0 - smoothstep(0.035, 0.035 + soft, crack)) + 0.5 * exp2(-14.0 * crack));
    } else if (paint.x > -1.5) {
        // Crystals: dark and clear at the root, milky at the edges, light inside.
        vec3 toEye = normalize(_CameraPosition.xyz - position);
        float facing = clamp(dot(n, toEye), 0.0, 1.0), height = paint.z;
        s.albedo = _Plate.rgb * mix(0.3, 0.9, height);
        s.rough = 0.25;
        s.env = 0.5;
        glow *= mix(0.7, 2.4, height) * (0.75 + 0.6 * (1.0 - facing));
        glow /= 1.0 + 0.4 * max(glow.r, max(glow.g, glow.b));  // keeps its colour when it flares
        sheen = 0.0;
    } else if (paint.x > -2.5) {
        s.albedo = mix(_Color.rgb, _Claw.rgb, smoothstep(0.0, 0.35, paint.z)) * (0.75 + 0.25 * paint.z);
        s.rough = 0.4;
        glow = vec3(0.0);
    } else {
        glow = _Eye.rgb * 1.1 * smoothstep(0.06, 0.16, abs(paint.z));
        s.albedo = vec3(0.0);
        s.rough = 0.1;
    }
    Soak(s);
    s.occlusion = open;
    s.receive = 0.0;
    s.emission = glow + NightLight(NIGHT * _VantEnv.z, s.albedo, s.normal) * open;
    s.emission += EdgeLight(position, s.normal, s.albedo, rim, sheen) * open;
    fragment = vec4(Shade(s), 1.0);
}
#endif
