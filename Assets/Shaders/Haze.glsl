// What smoke, dust and spray have in common: light for a whole corner or disc at once, and room for the kaiju.
#include "Lit.glsl"

#ifdef VERTEX

// Light on something thin; `normal` 0 where it has no sides.
vec3 HazeLight(highp vec3 position, vec3 normal) {
    vec3 light = mix(_VantHemiGround.rgb, _VantHemiSky.rgb, normal.y * 0.5 + 0.5) * (1.0 + 1.3 * _VantEnv.z);
    float sun = clamp(dot(normal, _SunDirection.xyz) * 0.6 + 0.4, 0.0, 1.0);
    highp float ahead = (_WorldToCamera * vec4(position, 1.0)).z;
    float open = 1.0;
    if (_SunLight.w > 0.5 && ahead < _ShadowRange.y) {
        int cascade = ahead < _ShadowRange.x ? 0 : 1;
        highp vec3 p = (_WorldToShadow[cascade] * vec4(position, 1.0)).xyz;
        open = texture(_ShadowMap, vec4(p.xy, float(cascade), p.z));
    }
    light += _SunLight.rgb * (sun * sun * open);
    int fires = int(clamp(_VantPLN, 0.0, 6.0));
    for (int i = 0; i < fires; ++i) {
        highp vec3 to = _VantPL[i].xyz - position;
        light += 0.5 * FireLight(i, max(float(length(to)), 4.0)) * (dot(normal, vec3(normalize(to))) * 0.5 + 0.5);
    }
    return light * 0.31831;
}

vec3 HazeFog(vec3 color, highp vec3 position) {
    highp float away = distance(position, _CameraPosition.xyz);
    float fog = clamp(float((away - _VantFogRange.x) / (_VantFogRange.y - _VantFogRange.x)), 0.0, 1.0);
    return mix(color, _VantFog.rgb, fog * sqrt(fog));
}

// The kaiju on the screen: its chest's x and y from -1 to 1, depth, half its height; and the way from there to its head,
// as long as that back to its tail.
uniform highp vec4 _PartMon;
uniform highp vec4 _PartMonAlong;

// How far something is from the kaiju's spine on the screen, in halves of its height.
float FromKaiju(highp vec4 clip) {
    highp vec2 wide = vec2(_Projection.y / _Projection.x, 1.0), along = _PartMonAlong.xy * wide;
    highp vec2 off = (clip.xy / max(clip.w, 0.01) - _PartMon.xy) * wide;
    off -= along * clamp(dot(off, along) / max(dot(along, along), 1e-6), -1.0, 1.0);
    return float(length(off) / max(_PartMon.w, 0.001));
}

// What hangs between the kaiju and the eye thins out over its body: it is found at a glance, in the thickest smoke and
// fire. Only around its feet all that burns is seen. `radius`: of what thins out as a whole, in metres.
float BesideKaiju(highp vec4 clip, highp float radius) {
    highp float size = max(_PartMon.w * _PartMon.z / _Projection.y, 0.01);
    float beside = smoothstep(0.3, 0.7, FromKaiju(clip) - float(radius / size));
    float behind = smoothstep(-0.15, 0.3, float((clip.w - _PartMon.z) / size));
    return mix(0.05, 1.0, max(beside, behind));
}

#endif
