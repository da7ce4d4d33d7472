// Lit meshes drawn by the thousand: a record is the three rows of the matrix, the colour, and four free numbers.
#pragma queue 2001
#pragma property _Records 1 1
#pragma keywords _TEX _FARWIN CUTAWAY
// These are 0 or 1, and no keywords, for each of those doubles what has to be compiled. _Flat: facets instead of smooth
// sides; _VColor: the mesh has colours; _Paint: the record's colour is the paint of what is white in the mesh, and all
// else keeps its own.
#pragma property _Flat 0
#pragma property _VColor 0
#pragma property _Paint 0
#pragma property _Rough 0.9
#pragma property _Metal 0
#pragma property _Emis 0
#pragma property _Env 0
#pragma property _Recv 1
#pragma property _Cull 2
#pragma property _FarWin 2.8 3 0 0
#pragma property _MainTex white
#include "Lit.glsl"

#ifdef _FARWIN
#include "FarCity.glsl"
#else
LINK highp vec3 position;
LINK mediump vec3 normal;
LINK mediump vec4 color;
#ifdef _TEX
LINK highp vec2 uv;
#endif

#ifdef VERTEX
uniform float _VColor, _Paint;

void main() {
    position = ToWorld(vertexPosition);
    normal = NormalToWorld(vertexNormal);
    color = inst3 * mix(vec4(1.0), vertexColor, _VColor);
    if (_Paint > 0.5 && min(vertexColor.r, min(vertexColor.g, vertexColor.b)) < 0.999) color = vertexColor;
#ifdef _TEX
    // By its length, which stays when it falls: no two roofs alike.
    uv = vertexUv + vec2(0.73 * length(vec3(inst0.x, inst1.x, inst2.x)), 0.0);
#endif
    gl_Position = ToClip(position);
}
#endif

#ifdef FRAGMENT
uniform float _Flat, _Rough, _Metal, _Emis, _Env, _Recv;
#ifdef _TEX
uniform sampler2D _MainTex;
#endif

void main() {
#ifdef CUTAWAY
    CutAway(position);
#endif
    vec4 c = color;
#ifdef _TEX
    c *= texture(_MainTex, uv);
#endif
    vec3 n = normalize(gl_FrontFacing ? normal : -normal), facet = FacetNormal(position);
    if (_Flat > 0.5) n = facet;
    Surface s = NewSurface(c.rgb, position, n);
    s.rough = _Rough;
    s.metal = _Metal;
    s.env = _Env;
    s.receive = _Recv;
    s.emission = c.rgb * _Emis;
    fragment = vec4(Shade(s), c.a);
}
#endif
#endif
