// The far city, Runtime/CityRender/FarCity.cpp: boxes that look like the region's houses from afar, the streets between
// them, and trees. A record's four free numbers say what it is drawn as.
#pragma property _FacadeMap white
#pragma property _FacadeEmi black
#pragma property _AtlasRows 1
#pragma property _FarCanals 0 0 0 0
#pragma property _FarHaze 0
#include "Lit.glsl"

LINK highp vec3 position;
LINK mediump vec3 normal;
LINK highp vec2 wall;            // cells of the atlas along the wall, and storeys above the street
LINKFLAT highp vec4 cell;        // column, and row from below; WALL, ROOF or GROUND; 0 to 1, the house's own
LINKFLAT mediump vec4 paint;     // of the wall; of pavements; w: 1 where the wall is of glass
LINK mediump vec3 covering;      // of the roof; of gardens; of leaves
LINKFLAT mediump vec4 street;    // its colour; w: how high the houses of the tile are

const float WALL = 0.0, ROOF = 1.0, GROUND = 2.0;

#ifdef VERTEX
uniform highp vec4 _FarWin;  // a window's width and a storey's height
uniform highp float _AtlasRows;

const float GABLE = 3.0, HIP = 4.0, COURT = 5.0, STREETS = 6.0, TREE = 7.0;  // FarShape

highp vec3 Unpack(highp float colour, float steps) {
    highp vec3 root = mod(floor(colour / vec3(1.0, steps, steps * steps)), steps) / (steps - 1.0);
    return root * root;
}
// The first or the second of two whole numbers in one.
highp float Half(highp float both, highp float size, float second) {
    highp float high = floor(both / size);
    return mix(both - size * high, high, second);
}
// The n-th chance of this record.
float Scatter(float n) { return float(fract(inst4.w * (211.0 + 94.0 * n))); }

void House(highp vec3 size, highp vec3 middle, float second) {
    highp float code = Half(inst4.x, 1024.0, second), number = mod(code, 128.0);
    float shape = floor(float(code) / 128.0), ring = vertexUv.x;
    paint = vec4(Unpack(Half(inst4.y, 4096.0, second), 16.0), Half(inst3.w, 2.0, second));
    covering = Unpack(Half(inst4.z, 4096.0, second), 16.0);
    cell = vec4(mod(number, 4.0), _AtlasRows - 1.0 - floor(number / 4.0), vertexUv.y, fract(inst4.w + 0.37 * second));

    // Two houses stand side by side along the longer side of their box.
    highp vec2 outer = 0.5 * size.xz;
    highp float storeys = max(floor(size.y / _FarWin.y + 0.5), 1.0);
    if (inst4.x > 1023.5 && vertexColor.g < 0.5) {
        bool alongX = size.x > size.z + 0.5 || (size.x > size.z - 0.5 && Scatter(1.0) < 0.5);
        highp vec2 axis = alongX ? vec2(1.0, 0.0) : vec2(0.0, 1.0);
        highp float share = 0.36 + 0.28 * Scatter(2.0), part = mix(share, 1.0 - share, second);
        middle.xz += axis * outer * (mix(-1.0, 1.0, second) * (1.0 - part));
        outer *= 1.0 - axis * (1.0 - part);
        outer -= axis * 0.8;
        if (Scatter(3.0 + second) < 0.6) storeys = max(floor(storeys * (0.55 + 0.4 * Scatter(5.0 + second)) + 0.5), 1.0);
    }
    highp float top = storeys * _FarWin.y, shorter = 2.0 * min(outer.x, outer.y);
    highp float eaves = top, ridge = top, crown = top;
    highp vec2 inner = outer * 0.4, shift = vec2(0.0);
    if (shape > COURT - 0.5) {
        crown = 0.3;
    } else if (shape > GABLE - 0.5) {
        ridge = crown = top + shorter * (shape > HIP - 0.5 ? 0.2 : 0.42);
        inner = outer - (shape > HIP - 0.5 ? 0.4 * shorter : 0.0);
        if (outer.x < outer.y) inner.x = 0.0;
        else inner.y = 0.0;
    } else if (shape > 1.5) {
        // A narrower upper part.
        eaves = ridge = floor(storeys * (0.45 + 0.4 * Scatter(7.0))) * _FarWin.y;
        inner = outer - 0.12 * shorter;
    } else {
        // What stands on a flat roof.
        inner = vec2(1.5 + 2.0 * Scatter(8.0 + second), 1.5 + 2.0 * Scatter(10.0 + second));
        shift = (outer - inner - 1.0) * (2.0 * vec2(Scatter(12.0 + second), Scatter(14.0 + second)) - 1.0);
        crown += 2.4 * step(0.4, Scatter(16.0 + second));
    }
    highp vec2 corner = 2.0 * vertexPosition.xz * (ring < 1.5 ? outer : inner) + (ring < 1.5 ? vec2(0.0) : shift);
    if (shape < 0.5) corner = vec2(0.0);  // there is one house only
    position = vec3(middle.x + corner.x, ring < 0.5 ? 0.0 : ring < 1.5 ? eaves : ring < 2.5 ? ridge : crown, middle.z + corner.y);
    bool x = abs(vertexNormal.x) > 0.5;
    if (vertexUv.y > 0.5 && ring < 2.5)
        normal = normalize(vertexNormal * (ridge - eaves + 0.001) + vec3(0.0, x ? outer.x - inner.x : outer.y - inner.y, 0.0));
    highp float wide = 2.0 * (x ? outer.y : outer.x), width = wide / max(floor(wide / (3.0 * _FarWin.x) + 0.5), 1.0);
    wall = vec2(((x ? corner.y : corner.x) + 0.5 * wide) / width, position.y / _FarWin.y);
}

void main() {
    highp vec3 size = vec3(inst0.x, inst1.y, inst2.z), middle = vec3(inst0.w, inst1.w, inst2.w);
    normal = vertexNormal;
    wall = vec2(0.0);
    street = vec4(inst3.rgb, inst4.w);
    if (inst4.x == 1024.0 * TREE) {
        position = ToWorld(vertexPosition);
        normal = NormalToWorld(vertexNormal);
        covering = inst3.rgb * vertexColor.rgb;
        paint = vec4(0.0);
        cell = vec4(0.0, 0.0, ROOF, 0.0);
    } else if (inst4.x == 1024.0 * STREETS) {
        position = middle + vertexPosition * size * (1.0 - vertexColor.r);
        paint = vec4(Unpack(inst4.y, 256.0), 0.0);
        covering = Unpack(inst4.z, 256.0);
        cell = vec4(0.0, 0.0, GROUND, 0.0);
    } else {
        House(size, middle, vertexColor.r);
    }
    gl_Position = ToClip(position);
}
#endif

#ifdef FRAGMENT
uniform sampler2D _FacadeMap, _FacadeEmi;
uniform highp float _AtlasRows;
uniform highp vec4 _FarCanals;  // metres from one to the next, where the first is, half their width
uniform float _FarHaze;         // 1: it lies behind a wall of light, in a haze of its own

// How much of a pixel lies between two lines.
float Between(highp float at, float from, float to, float pixel) {
    return clamp((min(float(at) + 0.5 * pixel, to) - max(float(at) - 0.5 * pixel, from)) / pixel, 0.0, 1.0);
}

// Streets run every 46 metres both ways, from tile to tile.
highp vec2 OffStreet(highp vec2 p) { return abs(mod(p + 23.0, 46.0) - 23.0); }

vec3 Streets(highp vec2 p, float pixel, float noise) {
    highp vec2 off = OffStreet(p);
    float axis = float(min(off.x, off.y)), along = float(max(off.x, off.y)), quay = step(144.0, float(p.y));
    float pavement = max(Between(axis, 6.0, 100.0, pixel), quay), garden = Between(axis, 8.4, 100.0, pixel) * (1.0 - quay);
    vec3 paving = paint.rgb * (0.85 + 0.3 * noise), color = paving;
    if (_FarCanals.x > 0.0) {
        highp vec2 canal = abs(mod(p - _FarCanals.y + 0.5 * _FarCanals.x, _FarCanals.x) - 0.5 * _FarCanals.x);
        color = mix(color, vec3(0.05, 0.2, 0.19), Between(min(canal.x, canal.y), -100.0, float(_FarCanals.z), pixel));
    } else {
        float zebra = Between(along, 6.6, 9.6, pixel) * Between(axis, -1.0, 5.4, pixel);
        float bars = mix(step(0.5, fract(axis + 0.25)), 0.5, clamp(pixel * 2.0, 0.0, 1.0));
        color = mix(vec3(street.g), street.rgb, 0.5) * (0.45 + 0.3 * noise);
        color = mix(color, vec3(0.7), zebra * bars * 0.7);
        color = mix(color, vec3(0.68, 0.42, 0.05), Between(axis, -0.3, 0.3, pixel) * step(10.8, along) * 0.7);
        color = mix(color, paving, pavement);
    }
    color = mix(color, covering * (0.7 + 0.6 * noise), garden);
    // The shadow of houses as high as they are around here.
    highp vec2 reach = _SunDirection.xz / max(_SunDirection.y, 0.1) * 0.7 * street.w;
    reach *= min(1.0, 15.0 / max(length(reach), 0.1));
    highp vec2 there = OffStreet(p + reach), between = OffStreet(p + 0.5 * reach);
    float shade = Between(max(min(there.x, there.y), min(between.x, between.y)), 8.0, 100.0, max(pixel, 0.5));
    return color * mix(1.0, 0.42, shade * (1.0 - max(garden, quay)) * (1.0 - 0.6 * _VantEnv.z));
}

void main() {
    vec3 albedo = covering, emission = vec3(0.0);
    vec4 noise = texture(_VantNoise, position.xz / 46.0);
    highp vec2 dx = dFdx(wall) * vec2(256.0, 128.0), dy = dFdy(wall) * vec2(256.0, 128.0);
    float pixel = max(float(length(fwidth(position.xz))) * 0.7, 0.01);

    // Loops that run once or not at all: software renderers skip them, where they would take every way of an if.
    int walls = int(cell.z == WALL), ground = int(cell.z == GROUND);
    for (int i = 0; i < walls; ++i) {
        // The cell's edges must not take in their neighbours when the atlas is seen small.
        float blur = max(0.5 * log2(max(float(max(dot(dx, dx), dot(dy, dy))), 1.0)) - 0.6, 0.0);
#ifdef QUICK
        blur = floor(blur + 0.5);  // one mipmap costs half as much as two
#endif
        float texel = min(exp2(blur) / 512.0, 0.2);
        highp vec2 within = vec2(fract(wall.x), 0.5 * fract(wall.y) + (wall.y < 1.0 ? 0.0 : 0.5));
        highp vec2 uv = (cell.xy + clamp(within, texel, 1.0 - texel)) * vec2(0.25, 1.0 / _AtlasRows);
        vec4 front = textureLod(_FacadeMap, uv, blur);
        // Where a lamp may burn, by day and on some floors it doesn't: then it is a window like others.
        float lamp = 1.0 - front.a, awake = clamp(_VantWinCol.w * 0.8, 0.0, 1.0);
        awake *= step(0.5, fract(cell.w + 0.43 * floor(float(wall.y)) + 0.31 * floor(float(wall.x))));
        albedo = mix(front.rgb, vec3(0.03, 0.04, 0.05), lamp * (1.0 - awake)) * paint.rgb;
        albedo *= mix(0.76, 1.0, smoothstep(0.0, 5.0, float(position.y)));
        int lit = int(lamp * awake > 0.1);
        for (int k = 0; k < lit; ++k) {
            vec3 glow = textureLod(_FacadeEmi, uv, blur).rgb;
            emission = glow * sqrt(glow) * (_VantWinCol.w * awake * 0.55);
        }
    }
    for (int i = 0; i < ground; ++i) albedo = Streets(position.xz, pixel, noise.g);
    if (cell.z == ROOF) albedo = normal.y < 0.2 ? vec3(0.09, 0.05, 0.03) : covering * (0.75 + 0.45 * noise.g);

    // Light as everywhere, but for what is hardly missed from afar: fires, mirrors, the shade of single houses.
    albedo *= 1.0 - 0.3 * smoothstep(0.5, 0.85, min(albedo.r, min(albedo.g, albedo.b)));
    vec3 n = normalize(normal), light = mix(_VantHemiGround.rgb, _VantHemiSky.rgb, n.y * 0.5 + 0.5) * _VantShade.rgb;
    light += _SunLight.rgb * (max(dot(n, _SunDirection.xyz), 0.0) * UnderClouds(position) * _VantShade.w);
    float high = float(position.y * position.y) / 30.0;
    if (cell.z != ROOF) light += StreetLight(position) * (0.45 * (0.4 + noise.b) / (1.0 + high + 0.2 * high * high));
    // Towers of glass mirror the sky instead.
    light = mix(light, mix(_VantSkyHor.rgb, _VantSkyTop.rgb, 0.25) * 4.5, 0.75 * paint.w * float(walls));
    vec3 color = Fogged(Hazed(albedo * light * 0.318310 + emission, position), position);

    float away = max(float(distance(position, _CameraPosition.xyz)) - 200.0, 0.0);
    color = mix(color, mix(_VantFog.rgb, _VantSkyHor.rgb, 0.5), _FarHaze * (1.0 - exp(-away / 900.0)));
    fragment = vec4(color, 1.0);
}
#endif
