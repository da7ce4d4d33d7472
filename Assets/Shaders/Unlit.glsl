// Glows, rings, tracers, trails, beams and signs: colour alone, blended over what is there.
#pragma queue 3000
// _ATLAS4, _ATLAS8: the texture has so many columns side by side, and the record's extra.y says which one is shown.
// _GROUND: light on a street, which no kerb cuts off. _VEIL: light that is thin where it stands before the kaiju.
#pragma keywords _VCOLOR _INST _TEX _FOG _ATLAS4 _ATLAS8 _GROUND _VEIL CUTAWAY
#pragma property _Color 1 1 1 1
#pragma property _Src 5
#pragma property _Dst 10
#pragma property _ZWrite 0
#pragma property _Cull 0
#pragma property _MainTex white
#include "Mark.glsl"

LINK mediump vec4 color;
#ifdef _TEX
LINK highp vec2 uv;
#endif
#if defined(_FOG) || defined(_VEIL) || defined(CUTAWAY)
LINK highp vec3 position;
#endif

#ifdef VERTEX
uniform highp vec4 _Color;

void main() {
    highp vec3 world = ToWorld(vertexPosition);
    color = _Color;
#ifdef _VCOLOR
    color *= vertexColor;
#endif
#ifdef _INST
    color *= inst3;
#endif
#ifdef _TEX
    uv = vertexUv;
#ifdef _ATLAS4
    uv.x = (uv.x + inst4.y) / 4.0;
#endif
#ifdef _ATLAS8
    uv.x = (uv.x + inst4.y) / 8.0;
#endif
#endif
#if defined(_FOG) || defined(_VEIL) || defined(CUTAWAY)
    position = world;
#endif
#ifdef _GROUND
    gl_Position = ToClipOnGround(world);
#else
    gl_Position = ToClip(world);
#endif
}
#endif

#ifdef FRAGMENT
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
#ifdef _VEIL
    highp float depth = (_WorldToCamera * vec4(position, 1.0)).z;
    c.a *= 1.0 - 0.85 * Opening(vec4(_CutAway.xyz, 1.0), _CutAwayR, vec3(0.0), depth, 0.0);
    c.a *= smoothstep(15.0, 90.0, depth);  // close to the eye it would fill the picture
#endif
#ifdef _FOG
    c.rgb = Fogged(c.rgb, position);
#endif
    fragment = c;
}
#endif
