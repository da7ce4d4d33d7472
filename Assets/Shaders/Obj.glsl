// The look of Inst for single objects: monsters, units, props.
#pragma queue 2000
// _SKIN: hide of a monster, with _SCULPT in one piece; _WORN: what grows or hangs on it; _SEAM: its faces glow only along their edges.
#pragma keywords _SKIN _SCULPT _WORN _SEAM
#pragma property _Flat 0
#pragma property _VColor 0
#pragma property _Color 1 1 1 1
#pragma property _Rough 0.9
#pragma property _Metal 0
#pragma property _Emis 0 0 0 1
#pragma property _Recv 1
#pragma property _Cull 2
#pragma property _SkinRim 1
#pragma property _SkinSheen 1
#pragma property _Hide 0 0 0 1
#pragma property _Belly 0 0 0 1
#pragma property _Claw 1 1 1 1
#include "Living.glsl"

LINK highp vec3 position;
LINK mediump vec3 normal;
LINK mediump vec4 color;
#if defined(_SKIN) || defined(_SCULPT)
LINK highp vec3 rest;  // on the part itself, so that its scales stay where they are
#endif
#ifdef _SCULPT
LINK mediump vec3 paint;  // how open to the sky; -2 mouth, -1 hide, 0 skin, 1 belly, 2 tooth; how fine its scales
#endif
#ifdef _SEAM
LINK mediump vec2 face;
#endif

#ifdef VERTEX
uniform float _VColor;

void main() {
#ifdef _SEAM
    face = vertexUv;
#endif
#ifdef _SCULPT
    rest = vertexData.xyz * 0.75;
    paint = vec3(vertexUv.y, vertexData.w, vertexUv.x);
#elif defined(_SKIN)
    highp vec3 size = sqrt(inst0.xyz * inst0.xyz + inst1.xyz * inst1.xyz + inst2.xyz * inst2.xyz);
    rest = vertexPosition * size * (4.0 / max(size.x, max(size.y, size.z)));
#endif
    position = ToWorld(vertexPosition);
    normal = NormalToWorld(vertexNormal);
    color = mix(vec4(1.0), vertexColor, _VColor);
    gl_Position = ToClip(position);
}
#endif

#ifdef FRAGMENT
uniform vec4 _Color, _Emis, _Hide, _Belly, _Claw;
uniform float _Flat, _Rough, _Metal, _Recv, _Skin, _SkinRim, _SkinSheen;

void main() {
    vec4 c = color * _Color;
    vec3 n = normalize(gl_FrontFacing ? normal : -normal), facet = FacetNormal(position);
    if (_Flat > 0.5) n = facet;
#ifdef _SKIN
    float belly = 0.0, tooth = 0.0, open = 1.0;
#ifdef _SCULPT
    belly = clamp(paint.y, 0.0, 1.0);
    open = paint.x;
    c.rgb = mix(mix(c.rgb, _Hide.rgb, clamp(-paint.y, 0.0, 1.0)), _Belly.rgb, belly);
    tooth = clamp(paint.y - 1.0, 0.0, 1.0);
    c.rgb = mix(mix(c.rgb, vec3(0.3, 0.04, 0.04), clamp(-paint.y - 1.0, 0.0, 1.0)), _Claw.rgb, tooth);
    c.rgb *= min(open * 5.0, 1.0);  // nostrils
    n = normalize(normal);
#else
    n = normalize(mix(n, normalize(normal), 0.7));  // rounder than its few faces
#endif
    // The pattern fades before it would flicker: scales, and across the belly plates that overlap like tiles.
    float id, pixel = float(max(length(dFdx(rest)), length(dFdy(rest))));
    vec4 scale = Cell(rest * 1.6, id);
#ifdef _SCULPT
    if (paint.z > 0.01) {
        float small;
        scale = mix(scale, Cell(rest * 3.4, small), paint.z);
        id = mix(id, small, paint.z);
    }
#endif
    float near = (1.0 - smoothstep(0.1, 0.4, pixel * 1.6)) * (1.0 - tooth), groove = smoothstep(0.0, 0.18, scale.w);
    n = Bumped(n, position, rest, -scale.xyz * (0.4 * near * (1.0 - belly)));
    float tile = float(fract(rest.y + rest.z)), lip = smoothstep(0.0, 0.12, tile) * (1.0 - smoothstep(0.93, 1.0, tile));
    c.rgb *= mix(1.0, mix((0.55 + 0.45 * groove) * (0.88 + 0.3 * id), 0.45 + 0.55 * lip, belly), near);
#endif
    Surface s = NewSurface(c.rgb, position, n);
    s.rough = _Rough;
    s.metal = _Metal;
    s.env = _Metal;
    s.receive = _Recv;
    s.emission = _Emis.rgb * color.a;  // a vertex colour's alpha says how much its part glows
#ifdef _SEAM
    vec2 border = abs(face - 0.5);
    s.emission *= 0.05 + 3.0 * smoothstep(0.4, 0.5, max(border.x, border.y));
#endif
#ifdef _WORN
    Soak(s);
    s.emission += NightLight(NIGHT * _VantEnv.z, s.albedo, n) + EdgeLight(position, n, s.albedo, 0.5, 0.5);
#endif
#ifdef _SKIN
    Soak(s);
    s.occlusion = open;
    s.emission = NightLight(_Emis.rgb, s.albedo, n) + EdgeLight(position, n, s.albedo, _SkinRim, _SkinSheen) * _Skin;
    s.emission *= open;
#endif
    fragment = vec4(Shade(s), _Color.a);
}
#endif
