// The wall of light around an arena: a bright line along its foot, above it a faint pattern that is gone at the top.
// Around the kaiju it lights up, and from where it was touched a ring runs out. It also dims a little of what is behind
// it, else it would vanish against a bright sky.
#pragma queue 3000
#pragma property _Src 1
#pragma property _Dst 10
#pragma property _ZWrite 0
#pragma property _Cull 0
#pragma property _ColA 0.3 0.8 1 1
#pragma property _ColB 0.5 0.6 1 1
#pragma property _Pattern 0
#pragma property _Cell 16
#pragma property _Speed 1
#pragma property _H 140
#pragma property _I 1
#pragma property _FieldKaiju 0 0 0 0.01
#pragma property _FieldHit 0 0 0 -100
#include "Lit.glsl"

LINK highp vec3 world;
LINK highp vec2 uv;  // metres along the wall, and above its foot

#ifdef VERTEX
void main() {
    world = ToWorld(vertexPosition);
    uv = vertexUv;
    gl_Position = ToClip(world);
}
#endif

#ifdef FRAGMENT
uniform vec4 _ColA, _ColB;
uniform highp float _Pattern, _Cell, _Speed, _H, _I;
uniform highp vec4 _FieldKaiju;  // its middle, and its size
uniform highp vec4 _FieldHit;    // where it was touched, and when

// Widens with the distance, so that lines never get thinner than a pixel; they get fainter instead.
float Line(highp float away, float width) {
    float pixel = float(fwidth(away));
    float wide = max(width, pixel);
    return (1.0 - smoothstep(0.5 * wide, wide + 0.5 * pixel, float(away))) * width / wide;
}

float Hexagons(highp vec2 p) {
    const highp vec2 STEP = vec2(1.0, 1.7320508);
    highp vec2 a = mod(p, STEP) - 0.5 * STEP, b = mod(p + 0.5 * STEP, STEP) - 0.5 * STEP;
    highp vec2 q = abs(dot(a, a) < dot(b, b) ? a : b);
    return Line(0.5 - max(q.x, dot(q, vec2(0.5, 0.8660254))), 0.035);
}
float Bars(highp vec2 p) {
    highp float rung = 0.5 - abs(fract(0.5 * p.y + 0.5 * mod(floor(p.x), 2.0)) - 0.5);
    return max(Line(0.5 - abs(fract(p.x) - 0.5), 0.04), 0.6 * Line(2.0 * rung, 0.04));
}
float Waves(highp vec2 p, highp float time) {
    highp float y = p.y + 0.22 * sin(2.0 * p.x + time) + 0.1 * sin(3.3 * p.x - 1.7 * time);
    return Line(0.5 - abs(fract(1.5 * y) - 0.5), 0.06);
}
float Diamonds(highp vec2 p) {
    highp vec2 q = abs(fract(vec2(p.x + 0.6 * p.y, p.x - 0.6 * p.y)) - 0.5);
    return Line(0.5 - max(q.x, q.y), 0.035);
}

void main() {
    highp float time = _VantEnv.y * _Speed;
    highp vec2 cells = uv / _Cell;
    float lines = _Pattern < 0.5   ? Hexagons(cells)
                  : _Pattern < 1.5 ? Bars(cells)
                  : _Pattern < 2.5 ? Waves(cells, time)
                                   : Diamonds(cells);

    float high = float(uv.y / _H);
    float fade = (1.0 - high) * (1.0 - high);
    float drift = texture(_VantNoise, vec2(uv.x * 0.004 + 0.02 * time, uv.y * 0.006 - 0.03 * time)).g;
    float near = float(length(world - _FieldKaiju.xyz) / (26.0 * _FieldKaiju.w + 6.0));
    float glow = exp(-near * near);

    highp float since = _VantEnv.y - _FieldHit.w;
    float ring = 0.0;
    if (since >= 0.0 && since < 1.0) {
        float away = float(length(world - _FieldHit.xyz) - 90.0 * since) / 5.0;
        ring = exp(-away * away) * float(1.0 - since);
    }

    float foot = Line(uv.y, 0.9) + 0.35 * exp(-0.35 * float(uv.y));
    float light = foot * 0.9 + fade * (0.05 + lines * (0.1 + 0.35 * drift)) + glow * (0.1 + 1.1 * lines) +
                  ring * (0.35 + 1.6 * lines);

    // The picture is often taken through it: it is thin before the kaiju, and gone where it is close to the eye.
    highp vec3 eye = _CameraPosition.xyz, there = _FieldKaiju.xyz - eye;
    highp float eyeAway = distance(world, eye);
    highp float before = dot(world - eye, normalize(there));
    float thin = 1.0 - smoothstep(0.85, 1.0, float(before / max(length(there), 1.0)));
    light *= mix(1.0, 0.14, thin) * smoothstep(40.0, 70.0, float(eyeAway)) * _I;

    vec3 color = mix(_ColA.rgb, _ColB.rgb, clamp(high * 1.5 + 0.4 * drift, 0.0, 1.0));
    fragment = vec4(color * light, min(0.6 * light, 0.5));
}
#endif
