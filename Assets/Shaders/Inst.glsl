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

LINK highp vec3 position;
LINK mediump vec3 normal;
LINK mediump vec4 color;
#ifdef _TEX
LINK highp vec2 uv;
#endif
#ifdef _FARWIN
uniform highp vec4 _FarWin;  // a window's width and a storey's height
LINK highp vec3 windows;     // counted from the box's corner, along its own axes
LINK mediump vec3 side;      // the normal in the box's own space
LINKFLAT highp vec2 seed;    // other windows are lit in each house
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
#ifdef _FARWIN
    vec3 size = sqrt(inst0.xyz * inst0.xyz + inst1.xyz * inst1.xyz + inst2.xyz * inst2.xyz);
    windows = (vertexPosition + 0.5) * max(floor(size / _FarWin.xyx + 0.5), 1.0);  // whole ones only
    side = vertexNormal;
    seed = floor(vec2(inst0.w, inst2.w));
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
#ifdef _FARWIN
    // Houses of the region: its walls and roofs. What has one storey is the ground between them.
    if (side.y > 0.5 && windows.y > 1.5) s.albedo = _VantRoof.rgb * (0.75 + 0.4 * c.g);
    if (abs(side.y) < 0.5) {
        s.albedo = mix(c.rgb, _VantConcrete.rgb * (0.5 + c.g), 0.6);
        highp vec2 grid = vec2(abs(side.x) > 0.5 ? windows.z : windows.x, windows.y);
        highp vec2 cell = floor(grid);
        vec2 within = abs(vec2(grid - cell) - 0.5);
        // Windows melt into an even tone where they get smaller than a pixel.
        float size = max(fwidth(grid.x), fwidth(grid.y));
        float pane = mix(step(within.x, 0.32) * step(within.y, 0.28), 0.36, clamp(size * 1.5 - 0.3, 0.0, 1.0));
        float chance = fract(sin(dot(cell + seed, vec2(12.9898, 78.233))) * 43758.5453);
        float lit = mix(step(0.62, chance), 0.38, clamp(size * 1.5 - 0.3, 0.0, 1.0));
        s.albedo *= mix(1.0, 0.45, pane);
        s.emission += _VantWinCol.rgb * _VantWinCol.w * smoothstep(0.05, 0.5, _VantWinCol.w) * pane * lit * 0.4;
    }
#endif
    fragment = vec4(Shade(s), c.a);
}
#endif
