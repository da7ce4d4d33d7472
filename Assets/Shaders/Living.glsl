// What lifts a dark hide off the street: skylight that runs round its edge and lies softly on top, and the water that
// a kaiju brings along from the sea.
#include "Lit.glsl"

#pragma property _MarkRim 0 0 0 0
uniform vec4 _MarkRim;           // the same edge in the league's colour
uniform float _VantKaijuWet;     // 0 dry to 1 dripping

#ifdef FRAGMENT

// Darker and glossier where it is wet. Bodies take less of the street's shade than walls do.
void Soak(inout Surface s) {
    s.town = 0.35;
    s.albedo *= 1.0 - 0.35 * _VantKaijuWet;
    s.rough = mix(s.rough, 0.22, 0.85 * _VantKaijuWet);
    s.env = max(s.env, 0.8 * _VantKaijuWet);
}

vec3 EdgeLight(highp vec3 position, vec3 normal, float rim, float sheen) {
    vec3 toEye = normalize(_CameraPosition.xyz - position);
    float turned = 1.0 - clamp(dot(normal, toEye), 0.0, 1.0), edge = turned * turned * turned;
    vec3 sky = _VantHemiSky.rgb + 0.25 * _SunLight.rgb * _VantEnv.z;
    vec3 light = sky * (rim * 0.16 * edge * (0.6 + 0.4 * normal.y) + sheen * 0.022 * smoothstep(-0.2, 1.0, normal.y));
    return light + _MarkRim.rgb * edge * 1.6;
}

#endif
