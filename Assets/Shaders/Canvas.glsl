// The interface: pictures with smooth edges and texts from distance fields, in pixels. Colours leave it multiplied by
// their alpha.
#pragma queue 4000
#pragma keywords _TEXT _MASK
#pragma property _Src 1
#pragma property _Dst 10
#pragma property _MainTex white
#include "Common.glsl"

LINK highp vec2 uv;
LINK highp vec4 color;
// Pictures: pixels from the left, right, lower and upper edge inwards. Texts: the field's spread in pixels, how far the
// edge is moved outwards, and how wide it is.
LINK highp vec4 data;
#ifdef _MASK
LINK highp vec2 inMask;
#endif

#ifdef VERTEX
#ifdef _MASK
uniform highp vec4 _MaskX, _MaskY;  // from pixels into the mask's rectangle
#endif

void main() {
    uv = vertexUv;
    color = vertexColor;
    data = vertexData;
    highp vec3 at = ToWorld(vertexPosition);
#ifdef _MASK
    inMask = vec2(dot(_MaskX.xyz, vec3(at.xy, 1.0)), dot(_MaskY.xyz, vec3(at.xy, 1.0)));
#endif
    gl_Position = ToClip(at);
}
#endif

#ifdef FRAGMENT
uniform sampler2D _MainTex;

#ifdef _TEXT
float Covered(highp vec2 at, float width) {
    float inside = (texture(_MainTex, at).r * 2.0 - 1.0) * data.x;
    return clamp((inside + data.y) / width + 0.5, 0.0, 1.0);
}
#endif

#ifdef _MASK
uniform sampler2D _MaskTex;
// For each axis: where the border parts end, and the texture's coordinates at the four lines between them.
uniform highp vec4 _MaskSizeX, _MaskSizeY, _MaskUvX, _MaskUvY;

highp float Sliced(highp float at, highp vec4 size, highp vec4 stops) {
    if (at < size.x) return mix(stops.x, stops.y, at / size.x);
    if (at > size.y) return mix(stops.z, stops.w, (at - size.y) / max(size.z - size.y, 1e-4));
    return mix(stops.y, stops.z, (at - size.x) / max(size.y - size.x, 1e-4));
}
#endif

void main() {
    vec4 c = color;
#ifdef _TEXT
    // Small letters have strokes thinner than a pixel: look at four places in each. Large ones need the middle alone; a
    // processor would take both ways of an if.
    bool small = data.x < 3.0;
    highp vec2 right = dFdx(uv) * float(small), up = dFdy(uv) * float(small);
    float width = small ? max(data.z * 0.6, 0.6) : data.z;
    c.a *= 0.25 * (Covered(uv + right * 0.125 + up * 0.375, width) + Covered(uv - right * 0.125 - up * 0.375, width) +
                   Covered(uv + right * 0.375 - up * 0.125, width) + Covered(uv - right * 0.375 + up * 0.125, width));
#else
    c *= texture(_MainTex, uv);
    vec4 edges = clamp(data + 0.5, 0.0, 1.0);
    c.a *= max(edges.x + edges.y - 1.0, 0.0) * max(edges.z + edges.w - 1.0, 0.0);
#endif
#ifdef _MASK
    vec2 size = vec2(_MaskSizeX.z, _MaskSizeY.z);
    highp vec2 at = clamp(inMask, vec2(0.0), size);
    c.a *= texture(_MaskTex, vec2(Sliced(at.x, _MaskSizeX, _MaskUvX), Sliced(at.y, _MaskSizeY, _MaskUvY))).a;
    if (at != inMask) c.a = 0.0;
#endif
    fragment = vec4(c.rgb * c.a, c.a);
}
#endif
