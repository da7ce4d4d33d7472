// The sea of the world map: light and shallow along the coasts, with lines of foam that run toward them.
#pragma queue 1995
#pragma property _SeaTime 0
#include "Lit.glsl"

LINK highp vec3 position;

#ifdef VERTEX
void main() {
    position = ToWorld(vertexPosition);
    gl_Position = ToClip(position);
}
#endif

#ifdef FRAGMENT
// The land and what stands before it as boxes: middle and half sizes. _SeaN: how many there are of both.
uniform highp vec4 _SeaBox[16], _SeaBoxR[16], _SeaObs[8], _SeaN;
uniform highp float _SeaTime;

const vec3 DEEP = vec3(0.0137, 0.1144, 0.1746), SHALLOW = vec3(0.07, 0.36, 0.37), FOAM = vec3(0.8);
const vec3 SWELLS[3] = vec3[3](vec3(0.35, 0.94, 0.62), vec3(-0.5, 0.87, 1.05), vec3(0.83, 0.55, 1.9));

highp float Box(highp vec2 p, highp vec4 box, highp float corner) {
    highp vec2 q = abs(p - box.xy) - box.zw + corner;
    return min(max(q.x, q.y), 0.0) + length(max(q, 0.0)) - corner;
}

// Units from the coast.
highp float Coast(highp vec2 p) {
    highp float d = 1e9;
    for (int i = 0; i < int(_SeaN.x); ++i) {
        highp float box = Box(p, _SeaBox[i], _SeaBoxR[i].x);
        highp float h = clamp(0.5 + 0.5 * (box - d) / 4.0, 0.0, 1.0);
        d = mix(box, d, h) - 4.0 * h * (1.0 - h);
    }
    for (int i = 0; i < int(_SeaN.y); ++i) d = min(d, Box(p, _SeaObs[i], 0.2));
    return d;
}

void main() {
    highp vec2 p = position.xz;
    vec4 coarse = texture(_VantNoise, p / 60.0), fine = texture(_VantNoise, p / 17.0 + _SeaTime * 0.004);
    float off = max(float(Coast(p)) + (coarse.g - 0.5) * 1.6, 0.0);

    // Every swell fades where its waves would be smaller than a few pixels.
    vec2 slope = vec2(0.0);
    float crest = 0.0;
    for (int i = 0; i < 3; ++i) {
        highp float phase = dot(p, SWELLS[i].xy) * SWELLS[i].z + coarse.b * 5.0 + _SeaTime * (0.5 + 0.3 * float(i));
        float seen = exp(-1.2 * float(fwidth(phase)));
        slope += SWELLS[i].xy * (0.16 * seen * cos(float(phase)));
        crest += seen * sin(float(phase));
    }
    vec3 n = normalize(vec3(-slope.x, 1.0, -slope.y)), toEye = normalize(_CameraPosition.xyz - position);

    vec3 water = mix(DEEP * (0.82 + 0.3 * texture(_VantNoise, p / 420.0).r), SHALLOW, exp(-off / 4.5));
    water *= 1.0 + 0.09 * crest;
    float line = fract(off / 2.6 + _SeaTime * 0.12);
    float foam = smoothstep(0.86, 0.97, line) * (1.0 - smoothstep(0.5, 7.0, off));
    foam *= smoothstep(0.4, 0.55, (fine.b + fine.a) * 0.5);
    foam = max(foam, (1.0 - smoothstep(0.2, 0.55, off)) * 0.8);
    foam = max(foam, smoothstep(2.75, 3.1, crest + fine.a * 0.9) * 0.5);
    water = mix(water, FOAM, foam * 0.75);

    vec3 light = _VantHemiSky.rgb;
    light += _SunLight.rgb * max(dot(n, _SunDirection.xyz), 0.0) * SunShadow(position, vec3(0.0, 1.0, 0.0));
    vec3 lit = water * light * 0.318310 + _VantSkyHor.rgb * 0.35 * pow(1.0 - max(dot(n, toEye), 0.0), 4.0);
    fragment = vec4(Fogged(lit, position), 1.0);
}
#endif
