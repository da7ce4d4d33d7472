// The sea, lagoons and canals: four swells that run out toward every shore and hull, over water that shows the ground
// near land and mirrors the sky.
#pragma queue 1995
#pragma property _WDeep 0.02 0.1 0.2 1
#pragma property _WShallow 0.05 0.25 0.3 1
#pragma property _WShore 160
#pragma property _WFoam 0
#pragma property _WMode 0
#pragma property _WMask black
#pragma property _WSea 0.5
#pragma property _WObsN 0
#pragma property _WWade 0
#pragma property _Cull 0
#include "Lit.glsl"

LINK highp vec3 position;
LINK highp vec4 calm;  // where the waves are: x and z before they are bent; how much of them is left; metres from shore

uniform highp vec4 _WWaves[4];  // direction, steepness, length
uniform highp float _WSea;

// The water is bent a little, or its waves would be drawn with a ruler.
highp vec2 Bent(highp vec2 p) {
    vec4 n = textureLod(_VantNoise, p / 1300.0, 0.0);
    return p + (vec2(n.r, n.g) - 0.5) * 34.0;
}

highp float Phase(highp vec2 p, highp vec4 wave) {
    highp float k = 6.28319 / wave.w;
    return k * dot(p, wave.xy) - sqrt(9.81 * k) * _VantEnv.y;  // long ones are faster
}

#ifdef VERTEX
uniform highp float _WShore, _WMode, _WObsN;
uniform highp vec4 _WMaskRect, _WLand, _WGrid, _WObs[8];
uniform highp sampler2D _WMask;

// Metres outside a box, given by its middle and half sizes.
highp float Outside(highp vec2 p, highp vec4 box) {
    highp vec2 off = abs(p - box.xy) - box.zw;
    return length(max(off, 0.0)) + min(max(off.x, off.y), 0.0);
}

// Metres from the shore.
highp float Shore(highp vec2 p) {
    if (_WMode < 0.5) return p.y - _WShore;
    if (_WMode < 1.5) {
        highp vec2 uv = (p - _WMaskRect.xy) * _WMaskRect.zw, inside = clamp(uv, 0.0, 1.0);
        return textureLod(_WMask, inside, 0.0).r + length((uv - inside) / _WMaskRect.zw);
    }
    highp vec2 canal = abs(fract((p - _WGrid.y) / _WGrid.x + 0.5) - 0.5) * _WGrid.x;
    return max(_WGrid.z - min(canal.x, canal.y), p.y - _WShore);
}

void main() {
    position = ToWorld(vertexPosition);
    highp vec2 p = position.xz;
    highp float open = Shore(p), hull = 1000.0;
    for (int i = 0; i < int(_WObsN); ++i) hull = min(hull, Outside(p, _WObs[i]));
    // In canals and the lagoon there is hardly any swell.
    highp float left = smoothstep(2.0, 70.0, open) * smoothstep(0.0, 22.0, hull) * (_WMode < 0.5 ? 1.0 : 0.3);
    highp vec2 bent = Bent(p);
    highp float high = 0.0;
    for (int i = 0; i < 4; ++i) high += _WWaves[i].z * _WWaves[i].w * sin(Phase(bent, _WWaves[i]));
    position.y += high * _WSea / 6.28319 * left;
    calm = vec4(bent, left, min(open, hull));
    gl_Position = ToClip(position);
}
#endif

#ifdef FRAGMENT
uniform vec4 _WDeep, _WShallow;
uniform float _WFoam, _WWade;
uniform highp vec4 _WMon;  // x, size and z of who wades

// The slope of one layer of ripples, read from the noise as heights.
vec2 Ripples(highp vec2 at, vec4 channel) {
    const highp float STEP = 1.0 / 256.0;
    float here = dot(texture(_VantNoise, at), channel);
    return vec2(dot(texture(_VantNoise, at + vec2(STEP, 0.0)), channel) - here,
                dot(texture(_VantNoise, at + vec2(0.0, STEP)), channel) - here);
}

// Fresh foam is whole; then it tears, until threads are left.
float Torn(float fresh, float web) { return smoothstep(0.0, 0.35, fresh * 1.05 - web * 3.6) * min(0.45 + fresh, 1.0); }

void main() {
    highp vec3 toEye = _CameraPosition.xyz - position;
    float away = float(length(toEye));
    vec3 eye = vec3(toEye / away);
    highp float time = _VantEnv.y;
    highp vec2 p = position.xz;

    // Gusts: no crest is longer than a few of its waves, and some of the sea is nearly calm.
    vec4 gusts = texture(_VantNoise, p / 900.0 + float(time) * 0.0006);
    float gust = gusts.g;
    vec4 strong = smoothstep(0.3, 0.7, vec4(gusts.g, gusts.b, gusts.a, gusts.r)) * 1.5 + 0.12;

    vec2 wander = vec2(5.0, 3.0) * gusts.b + vec2(2.5, 2.0) * gusts.a;  // of the long ones, which are seen from afar

    // Each swell fades by its own length: seen from afar it would only flicker.
    vec2 slope = vec2(0.0);
    float swell = float(calm.z), high = 0.0;  // -1 in the troughs, 1 on the crests
    for (int i = 0; i < 4; ++i) {
        float phase = float(mod(Phase(calm.xy, _WWaves[i]), 6.28319));
        if (i < 2) phase += wander[i];
        float seen = swell * (1.0 - smoothstep(8.0, 36.0, away / float(_WWaves[i].w)));
        slope += _WWaves[i].xy * (_WWaves[i].z * _WSea * cos(phase) * seen);
        high += sin(phase) * seen * (i == 0 ? 0.0 : 0.42);
    }
    float near = 1.0 / (1.0 + away * 0.006);
    slope += (Ripples(p / 110.0 - time * vec2(0.006, 0.009), vec4(0.0, 0.0, 0.0, 1.0)) * 0.8 +
              Ripples(p.yx / 31.0 + time * vec2(0.021, -0.017), vec4(0.0, 0.0, 0.0, 1.0)) * 0.9) * near;

    vec4 wild = texture(_VantNoise, p / 70.0), fine = texture(_VantNoise, p / 17.0 + float(time) * 0.008);
    float web = abs(fine.g * 0.3 + fine.b * 0.4 + wild.a * 0.3 - 0.5);  // 0 along the threads into which foam tears

    // Here and there a crest breaks, and leaves foam behind it.
    float ragged = 0.25 + (wild.r - 0.5) * 0.14 + (wild.b - 0.5) * 0.05;
    vec2 since = fract(ragged - vec2(Phase(calm.xy, _WWaves[1]) + wander.y, Phase(calm.xy, _WWaves[2])) / 6.28319);
    vec2 breaking = smoothstep(vec2(0.64, 0.68), vec2(0.82), vec2(wild.r, wild.g) + (gust - 0.5) * 0.6);
    vec2 crest = smoothstep(vec2(0.0), vec2(0.03, 0.05), since) * exp(-since * vec2(9.0, 7.0)) * breaking;
    float foam = Torn(max(crest.x, crest.y) * smoothstep(0.3, 0.7, swell), web);

    // Along the shore one sees the ground, and waves run out in foam.
    float outwards = float(calm.w), shallow = 0.0;
    if (outwards < 60.0) {
        outwards = max(outwards + (wild.g - 0.5) * 5.0 * smoothstep(0.3, 1.0, _WFoam), 0.0);
        shallow = _WFoam * exp(-outwards / 11.0);
        float wave = 2.5 + 2.2 * sin(float(time) * 0.45 + wild.r * 9.0);
        float lines = (1.0 - smoothstep(0.0, 1.6, abs(outwards - wave))) + 0.6 * (1.0 - smoothstep(0.0, 1.2, abs(outwards - wave - 5.5)));
        foam += _WFoam * Torn(0.6 * lines, web);
    }

    // Around the one who wades: a collar of foam, and rings that run out.
    if (_WWade > 0.01) {
        highp vec2 off = p - _WMon.xz;
        float r = float(length(off)) / max(float(_WMon.y), 0.1);
        if (r < 40.0) {
            vec2 outward = vec2(off) / max(float(length(off)), 0.01);
            float weak = _WWade * exp(-r / 12.0);
            float ring = r * 1.1 + (wild.b - 0.5) * 2.5 - float(mod(time * 3.2, 6.28319));
            slope -= outward * cos(ring) * weak * 0.5;
            float collar = (1.0 - smoothstep(6.0, 9.5, r + (wild.g - 0.5) * 5.0)) + smoothstep(0.6, 1.0, sin(ring)) * exp(-r / 7.0) * 1.3;
            foam += _WWade * Torn(0.6 * min(collar, 1.0), web);
        }
    }
    foam = clamp(foam, 0.0, 0.88);

    vec3 n = normalize(vec3(-slope.x, 1.0, -slope.y));
    Surface s = NewSurface(_WDeep.rgb * (0.75 + 0.5 * gust), position, n);
    s.albedo = mix(s.albedo, _WShallow.rgb, clamp(shallow + smoothstep(-0.2, 1.2, high) * 0.4, 0.0, 1.0));
    s.albedo = mix(s.albedo, vec3(0.85), foam);
    s.rough = 0.14;
    float grazing = (0.03 + 0.97 * Grazing(n, eye)) * (1.0 - foam);
    vec3 mirrored = reflect(-eye, n);
    mirrored.y = abs(mirrored.y) + 0.02;
    vec3 color = Lit(s) * (1.0 - grazing) + Mirrored(position, normalize(mirrored)) * grazing;
    color += vec3(0.005, 0.009, 0.021) * _VantEnv.z;  // at night the water is never quite black
    fragment = vec4(Fogged(Hazed(color, position), position), 1.0);
}
#endif
