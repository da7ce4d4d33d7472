// The look of Inst for single objects: monsters, units, props.
#pragma queue 2000
// _SKIN: hide of a monster; _WORN: what grows or hangs on it; _SEAM: its faces glow only along their edges.
#pragma keywords _FLAT _VCOLOR _SKIN _WORN _SEAM
#pragma property _Color 1 1 1 1
#pragma property _Rough 0.9
#pragma property _Metal 0
#pragma property _Emis 0 0 0 1
#pragma property _Recv 1
#pragma property _Cull 2
#pragma property _SkinRim 1
#pragma property _SkinSheen 1
#include "Living.glsl"

LINK highp vec3 position;
LINK mediump vec3 normal;
LINK mediump vec4 color;
#ifdef _SKIN
LINK highp vec3 rest;  // on the part itself, so that its scales stay where they are
#endif
#ifdef _SEAM
LINK mediump vec2 face;
#endif

#ifdef VERTEX
void main() {
#ifdef _SEAM
    face = vertexUv;
#endif
#ifdef _SKIN
    highp vec3 size = sqrt(inst0.xyz * inst0.xyz + inst1.xyz * inst1.xyz + inst2.xyz * inst2.xyz);
    rest = vertexPosition * size * (4.0 / max(size.x, max(size.y, size.z)));
#endif
    position = ToWorld(vertexPosition);
    normal = NormalToWorld(vertexNormal);
    color = vec4(1.0);
#ifdef _VCOLOR
    color = vertexColor;
#endif
    gl_Position = ToClip(position);
}
#endif

#ifdef FRAGMENT
uniform vec4 _Color, _Emis;
uniform float _Rough, _Metal, _Recv, _Skin, _SkinRim, _SkinSheen;

void main() {
    vec4 c = color * _Color;
#ifdef _FLAT
    vec3 n = FacetNormal(position);
#else
    vec3 n = normalize(gl_FrontFacing ? normal : -normal);
#endif
#ifdef _SKIN
    // Rounder than its few faces, and scaled. The pattern fades before it would flicker.
    n = normalize(mix(n, normalize(normal), 0.7));
    float id, pixel = float(max(length(dFdx(rest)), length(dFdy(rest))));
    vec4 scale = Cell(rest * 1.6, id);
    float near = 1.0 - smoothstep(0.1, 0.4, pixel * 1.6), groove = smoothstep(0.0, 0.18, scale.w);
    n = Bumped(n, position, rest, -scale.xyz * (0.4 * near));
    c.rgb *= mix(1.0, (0.55 + 0.45 * groove) * (0.88 + 0.3 * id), near);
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
    s.emission = NightLight(_Emis.rgb, s.albedo, n) + EdgeLight(position, n, s.albedo, _SkinRim, _SkinSheen) * _Skin;
#endif
    fragment = vec4(Shade(s), _Color.a);
}
#endif
