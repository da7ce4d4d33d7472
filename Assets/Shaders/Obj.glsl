// The look of Inst for single objects: monsters, units, props.
#pragma queue 2000
#pragma keywords _FLAT _VCOLOR _SKIN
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

#ifdef VERTEX
void main() {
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
    Surface s = NewSurface(c.rgb, position, n);
    s.rough = _Rough;
    s.metal = _Metal;
    s.env = _Metal;
    s.receive = _Recv;
    s.emission = _Emis.rgb;
#ifdef _SKIN
    Soak(s);
    s.emission += EdgeLight(position, n, _SkinRim, _SkinSheen) * _Skin;
#endif
    fragment = vec4(Shade(s), c.a);
}
#endif
