#include "engine/draw/output/program.h"
#include "engine/core/log.h"
#include <GLES3/gl3.h>

namespace engine {

static constexpr const char* vertexText = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 itsNormal;
layout(location = 2) in vec2 itsUv;
layout(location = 3) in vec4 itsColor;
layout(location = 4) in mat4 place;
layout(location = 8) in vec3 itsUv1;       // the last: 1 where the mesh has none
layout(location = 9) in vec2 itsUv2;
layout(location = 10) in vec2 itsUv3;
uniform mat4 view;
uniform vec4 tint, uvPlace;
uniform highp sampler2D poses;             // of a baked mesh: a line for each frame, three rows for each part
uniform vec4 pose;
out vec3 world, normal;
out vec2 uv, uv1, uv2, uv3, spot;          // the last: in the mesh or canvas
out vec4 color;

mat4 PartAt(int frame) {
    ivec2 first = ivec2(int(itsUv.x) * 3, clamp(frame, 0, textureSize(poses, 0).y - 1));
    return transpose(mat4(texelFetch(poses, first, 0), texelFetch(poses, first + ivec2(1, 0), 0), texelFetch(poses, first + ivec2(2, 0), 0),
                          vec4(0.0, 0.0, 0.0, 1.0)));
}

void main() {
    mat4 whole = mat4(mat4x3(place));
    vec4 own = transpose(place)[3];        // what else each instance has of its own
    if (baked) {
        vec4 state = pose.x > 0.0 ? pose : own;
        whole *= PartAt(int(state.z)) * (1.0 - state.y) + PartAt(int(state.z) + 1) * state.y;
    }
    vec4 p = whole * vec4(position, 1.0);
    mat3 m = mat3(whole);
    vec3 turned = cross(m[1], m[2]) * itsNormal.x + cross(m[2], m[0]) * itsNormal.y + cross(m[0], m[1]) * itsNormal.z;   // upright under uneven scales
    world = p.xyz;
    normal = dot(cross(m[0], m[1]), m[2]) < 0.0 ? -turned : turned;
    uv = itsUv * uvPlace.xy + uvPlace.zw, uv1 = itsUv1.xy, uv2 = itsUv2, uv3 = itsUv3, spot = position.xy;
    if (lightmapped) uv1 = mix(uv1, itsUv, itsUv1.z) * own.xy + own.zw;
    color = itsColor * (baked && itsUv.y == 0.0 ? vec4(1.0, 1.0, 1.0, tint.a) : tint);
    gl_Position = view * p;
})";

static constexpr const char* pixelText = R"(
precision highp float;
in vec3 world, normal;
in vec2 uv, uv1, spot;
in vec4 color;
uniform sampler2D picture, lightmap;
uniform vec4 tile;                         // the piece of it that repeats
uniform vec4 behind;                       // the background of a drawn one, which is taken out of what is see-through
uniform float gray;
uniform vec3 glow;
uniform float cutoff;                      // thinner pixels are left out
uniform float solid;                       // 1: the others hide what is behind them, however thin they are
uniform vec3 dissolve;                     // how much is gone, and which pattern
uniform vec4 clip;                         // left, bottom, right, top
uniform int lightCount;                    // the sun comes first
uniform vec4 lightPlaces[16];              // w 0: a direction towards the light, else 1 / range
uniform vec4 lightCones[16];               // where a spot looks; w: cosine of its half angle
uniform vec4 lightColors[16], sky, ground, fogColor;
uniform vec3 eye;
uniform int fogMode;
uniform vec2 fog;                          // density, or start and end
uniform highp sampler2DShadow sunPicture;
uniform mat4 sunView;
uniform vec4 shadowEnd;                    // a plane: 0 there, 1 where they begin to fade
uniform vec2 shadowSteps;                  // off the surface in the world, and across the picture to soften
uniform float shadow;                      // its strength
out vec4 result;

float Sunny(vec3 n) {
    vec3 p = (sunView * vec4(world + n * shadowSteps.x, 1.0)).xyz * 0.5 + vec3(0.5, 0.5, 0.4998);
    vec3 aside = vec3(shadowSteps.y, shadowSteps.y * 0.6, 0.0);
    float sunny = (texture(sunPicture, p + aside) + texture(sunPicture, p - aside)) / 2.0;
    return mix(1.0, sunny, shadow * clamp(dot(shadowEnd, vec4(world, 1.0)), 0.0, 1.0));
}

vec4 Picture() {
    vec4 c = tiled ? textureGrad(picture, tile.xy + fract(uv) * tile.zw, dFdx(uv) * tile.zw, dFdy(uv) * tile.zw)   // no seams
                   : texture(picture, uv);
    if (drawn) c.rgb = (c.rgb - behind.rgb * (1.0 - c.a)) / max(c.a, 0.001);
    return c;
}

void main() {
    vec4 c = textured ? Picture() * color : color;
    if (cut && (c.a < cutoff || spot.x < clip.x || spot.y < clip.y || spot.x > clip.z || spot.y > clip.w)) discard;
    c.rgb = mix(c.rgb, vec3(dot(c.rgb, vec3(0.3, 0.59, 0.11))), gray);
    if (lit) {
        vec3 n = normalize(gl_FrontFacing ? normal : -normal), toEye = normalize(eye - world);
        vec3 light = lightmapped ? texture(lightmap, uv1).rgb : 1.3 * mix(ground.rgb, sky.rgb, n.y * 0.25 + 0.75), shine = vec3(0.0);
        float sunny = shadowed ? Sunny(n) : 1.0;
        for (int i = 0; i < lightCount; ++i) {
            vec3 to = lightPlaces[i].w == 0.0 ? lightPlaces[i].xyz : lightPlaces[i].xyz - world;
            float away = length(to) * lightPlaces[i].w, near = clamp(1.0 - away * away, 0.0, 1.0);
            to = normalize(to);
            vec3 arrives = lightColors[i].rgb * near * near * sunny * step(lightCones[i].w, dot(-to, lightCones[i].xyz));
            light += 0.38 * arrives * clamp(dot(n, to) * 1.6, 0.0, 1.0);
            shine += 0.12 * arrives * pow(max(dot(n, normalize(to + toEye)), 0.0), 40.0);
            sunny = 1.0;
        }
        c.rgb = c.rgb * light + shine;
    }
    c.rgb += glow;
    if (dissolving) {
        vec3 q = world * 7.0 + dissolve.yzy;
        float left = 0.5 + dot(sin(q + 1.7 * sin(q.yzx * 1.3)), vec3(0.166)) - dissolve.x;
        if (left < 0.0) discard;
        c.rgb = mix(vec3(1.0, 0.6, 0.15), c.rgb, clamp(left * 16.0, 0.0, 1.0));   // the rim burns
    }
    if (foggy) {
        float d = length(world - eye), f = fog.x * d;
        float clear = fogMode == 1 ? (fog.y - d) / max(fog.y - fog.x, 0.0001) : exp(fogMode == 2 ? -f : -f * f);
        c.rgb = mix(fogColor.rgb, c.rgb, clamp(clear, 0.0, 1.0));
    }
    result = vec4(c.rgb, max(c.a, solid));
})";

static constexpr const char* pictureVertexText = R"(
uniform vec4 tint;
out vec3 world, normal;
out vec2 uv, uv1, uv2, uv3, spot;
out vec4 color;
void main() {
    uv = uv1 = uv2 = uv3 = spot = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
    color = tint, world = normal = vec3(0.0);
    gl_Position = vec4(uv * 2.0 - 1.0, 0.0, 1.0);
})";

// What a pass from content finds at hand; docs/content.md tells of it.
static constexpr const char* writtenHead = R"(
precision highp float;
precision highp sampler2D;
in vec3 world, normal;
in vec2 uv, uv1, uv2, uv3, spot;
in vec4 color;
uniform sampler2D _MainTex, depths, normals;
uniform vec2 texel;
uniform vec4 lens;                         // how depths are kept in their picture
uniform vec2 unit;                         // what one of the world covers at a distance of 1, or at any
uniform mat4 toWorld;
out vec4 result;

float Distance(float depth) {
    float d = depth * 2.0 - 1.0;
    return (lens.x - d * lens.y) / (d * lens.z - lens.w);
}
float Depth(vec2 at) { return Distance(texture(depths, at).r); }
vec2 Span(float length, float depth) { return length * unit / (lens.z * depth + lens.y); }
vec3 World(vec2 at) {
    vec4 p = toWorld * (vec4(at, texture(depths, at).r, 1.0) * 2.0 - 1.0);
    return p.xyz / p.w;
}
vec3 Normal(vec2 at) { return texture(normals, at).xyz * 2.0 - 1.0; }
)";

// On surfaces the cuts of canvases hold for it too.
static constexpr const char *writtenBegin = "#define main Written\n", *writtenEnd = R"(
#undef main
uniform vec4 clip;
uniform float cutoff;
void main() {
    Written();
    if (result.a < cutoff || any(lessThan(spot, clip.xy)) || any(greaterThan(spot, clip.zw))) discard;
})";

// As the depths around each pixel tell. Where two surfaces meet, the nearer side does.
static constexpr const char* normalsText = R"(
vec3 Along(vec2 way) {
    vec3 here = World(uv), ahead = World(uv + way) - here, back = here - World(uv - way);
    return dot(ahead, ahead) < dot(back, back) ? ahead : back;
}
void main() { result = vec4(normalize(cross(Along(vec2(0.0, texel.y)), Along(vec2(texel.x, 0.0)))) * 0.5 + 0.5, 1.0); })";

// For the sun's coarse picture. Smaller copies of a texture would lose a fence's bars.
static constexpr const char* cutText = R"(
precision highp float;
in vec2 uv;
in vec4 color;
uniform sampler2D picture;
uniform float cutoff;
void main() { if (textureLod(picture, uv, 0.0).a * color.a < cutoff) discard; })";

static std::string PixelText(int features, const std::string& head, const std::string& written, const std::string& switches) {
    if (features & Program::DepthOnly) return features & Program::Cut ? cutText : "void main() {}";
    if (features & Program::NormalsOnly) return std::string(writtenHead) + normalsText;
    if (written.empty()) return head + pixelText;
    const bool whole = features & Program::WholePicture;
    return writtenHead + switches + (whole ? "" : writtenBegin) + "#line 1\n" + written + (whole ? "" : writtenEnd);
}

Program::Program(int features, const std::string& written, const std::string& switches) : id_(glCreateProgram()) {
    std::string head;
    for (auto [feature, name] : {std::pair(Textured, "textured"),
                                 {Lit, "lit"},
                                 {Shadowed, "shadowed"},
                                 {Foggy, "foggy"},
                                 {Cut, "cut"},
                                 {Dissolving, "dissolving"},
                                 {Baked, "baked"},
                                 {Tiled, "tiled"},
                                 {Drawn, "drawn"},
                                 {Lightmapped, "lightmapped"}})
        head += Format("const bool {} = {};\n", name, features & feature ? "true" : "false");
    const std::string vertices = features & WholePicture ? pictureVertexText : head + vertexText,
                      pixels = PixelText(features, head, written, switches);
    char message[1000] = "";
    for (auto [kind, text] : {std::pair(GL_VERTEX_SHADER, &vertices), {GL_FRAGMENT_SHADER, &pixels}}) {
        const char* texts[] = {"#version 300 es\n", text->c_str()};
        GLuint s = glCreateShader(GLenum(kind));
        glShaderSource(s, 2, texts, nullptr);
        glCompileShader(s);
        if (!*message) glGetShaderInfoLog(s, sizeof message, nullptr, message);
        glAttachShader(id_, s);
        glDeleteShader(s);
    }
    GLint linked = 0;
    glLinkProgram(id_);
    glGetProgramiv(id_, GL_LINK_STATUS, &linked);
    if (linked) FindProperties();
    if (linked) return;
    if (!*message) glGetProgramInfoLog(id_, sizeof message, nullptr, message);
    fault_ = message;
    if (written.empty()) LogError("no pictures: the drawing program doesn't work here: " + fault_);
    glDeleteProgram(std::exchange(id_, 0));
}

Program::~Program() { glDeleteProgram(id_); }
void Program::Use() const { glUseProgram(id_); }

int Program::At(const char* name) {
    auto [found, isNew] = places_.try_emplace(name);
    if (isNew) found->second = glGetUniformLocation(id_, name);
    return found->second;
}

void Program::Set(const char* name, int v) { glUniform1i(At(name), v); }
void Program::Set(const char* name, float v) { glUniform1f(At(name), v); }
void Program::Set(const char* name, Vector2 v) { glUniform2f(At(name), v.x, v.y); }
void Program::Set(const char* name, Vector3 v) { glUniform3f(At(name), v.x, v.y, v.z); }
void Program::Set(const char* name, std::span<const Vector4> v) { glUniform4fv(At(name), GLsizei(v.size()), &v[0].x); }
void Program::Set(const char* name, const Matrix4& v) { glUniformMatrix4fv(At(name), 1, GL_FALSE, v.m); }

void Program::FindProperties() {
    GLint count = 0;
    glGetProgramiv(id_, GL_ACTIVE_UNIFORMS, &count);
    for (GLuint i = 0; i < GLuint(count); ++i) {
        char name[100] = "";
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(id_, i, sizeof name, nullptr, &size, &type, name);
        if (name[0] != '_') continue;
        const GLint at = glGetUniformLocation(id_, name);
        properties_.push_back({std::string(name, std::strcspn(name, "[")), type, at, std::strchr(name, '[') ? size : 0});
    }
}
bool Program::Property::isPicture() const { return type == GL_SAMPLER_2D; }

void Program::Set(const Property& picture, int unit) { glUniform1i(picture.at, unit); }
void Program::Set(const Property& p, const ShaderValues& from) {
    if (p.size) {
        const bool fours = p.type == GL_FLOAT_VEC4;  // a phone has room for 224 vectors, and one number takes as much
        auto all = from.GetFloatArray(p.name);
        all.resize(size_t(p.size) * (fours ? 4 : 1));
        return (fours ? glUniform4fv : glUniform1fv)(p.at, p.size, all.data());
    }
    if (p.type == GL_FLOAT) return glUniform1f(p.at, from.GetFloat(p.name));
    if (p.type == GL_INT) return glUniform1i(p.at, from.GetInt(p.name));
    const Vector4 v = from.GetVector(p.name);
    if (p.type == GL_FLOAT_VEC2) glUniform2fv(p.at, 1, &v.x);
    else if (p.type == GL_FLOAT_VEC3) glUniform3fv(p.at, 1, &v.x);
    else glUniform4fv(p.at, 1, &v.x);
}

}
