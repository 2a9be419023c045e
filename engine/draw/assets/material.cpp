#include "engine/draw/assets/material.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/math/color.h"

namespace engine {

// Scripts may name a value by its number too.
#define BY_ID(Kind, T)                                                                                       \
    METHOD(Set##Kind, [](Ref<Material> self, int id, T v) { self->Set##Kind(Shader::PropertyName(id), v); }) \
    METHOD(Get##Kind, [](Ref<Material> self, int id) { return self->Get##Kind(Shader::PropertyName(id)); })

DESCRIBE(ShaderValues) {
    FIELDS(floats, ints, colors, vectors, textures, offsets, scales, arrays)
    METHODS(SetFloat, SetInt, SetColor, SetVector, SetTexture, SetFloatArray)
    METHODS(GetFloat, GetInt, GetColor, GetVector, GetTexture, GetFloatArray)
}
DESCRIBE(PropertyBlock, ShaderValues) {
    VIEWS(isEmpty)
    METHODS(Clear)
}
DESCRIBE(Shader, Asset) {
    FIELDS(properties, isSupported)
    VIEWS(renderQueue)
    METHODS(Find, PropertyToID)
    METHOD(SetGlobalFloat, [](const std::string& name, float v) { Shader::Globals().SetFloat(name, v); })
    METHOD(SetGlobalInt, [](const std::string& name, int v) { Shader::Globals().SetInt(name, v); })
    METHOD(SetGlobalColor, [](const std::string& name, Color v) { Shader::Globals().SetColor(name, v); })
    METHOD(SetGlobalVector, [](const std::string& name, Vector4 v) { Shader::Globals().SetVector(name, v); })
    METHOD(SetGlobalTexture, [](const std::string& name, Ref<Texture> v) { Shader::Globals().SetTexture(name, v); })
}
DESCRIBE(Material, Asset) {
    FIELDS(keywords, tags)
    PROPERTIES(shader, shaderName, values, color, mainTexture, mainTextureOffset, mainTextureScale, renderQueue)
    METHODS(SetFloat, SetInt, SetColor, SetVector, SetTexture, SetFloatArray, SetTextureOffset, SetTextureScale)
    METHODS(GetFloat, GetInt, GetColor, GetVector, GetTexture, GetFloatArray, GetTextureOffset, GetTextureScale)
    METHODS(HasProperty, EnableKeyword, DisableKeyword, IsKeywordEnabled, SetOverrideTag, GetTag, CopyPropertiesFromMaterial)
    METHODS(Create, Plain, Copy)
    BY_ID(Float, float) BY_ID(Int, int) BY_ID(Color, Color) BY_ID(Vector, Vector4) BY_ID(Texture, Ref<Texture>)
}

template<class V> static const V* Value(const std::map<std::string, V>& map, const std::string& name) {
    auto i = map.find(name);
    return i == map.end() ? nullptr : &i->second;
}

float ShaderValues::GetFloat(const std::string& name) const {
    if (auto* v = Value(floats, name)) return *v;
    auto* i = Value(ints, name);
    return i ? float(*i) : 0;
}
int ShaderValues::GetInt(const std::string& name) const {
    if (auto* v = Value(ints, name)) return *v;
    auto* f = Value(floats, name);
    return f ? int(*f) : 0;
}
Color ShaderValues::GetColor(const std::string& name) const {
    if (auto* v = Value(colors, name)) return *v;
    if (auto* v = Value(vectors, name)) return {v->x, v->y, v->z, v->w};
    return name == "_Color" ? Color::white : Color::clear;
}
Vector4 ShaderValues::GetVector(const std::string& name) const {
    if (auto* v = Value(vectors, name)) return *v;
    Color c = GetColor(name);
    return {c.r, c.g, c.b, c.a};
}
Ref<Texture> ShaderValues::GetTexture(const std::string& name) const {
    auto* v = Value(textures, name);
    return v && *v ? *v : nullptr;  // a destroyed one reads as none
}
List<float> ShaderValues::GetFloatArray(const std::string& name) const {
    auto* v = Value(arrays, name);
    return v ? *v : List<float>();
}
Vector2 ShaderValues::GetTextureOffset(const std::string& name) const {
    auto* v = Value(offsets, name);
    return v ? *v : Vector2::zero;
}
Vector2 ShaderValues::GetTextureScale(const std::string& name) const {
    auto* v = Value(scales, name);
    return v ? *v : Vector2::one;
}
bool ShaderValues::Has(const std::string& name) const {
    return floats.count(name) || ints.count(name) || colors.count(name) || vectors.count(name) || textures.count(name) ||
           arrays.count(name);
}
bool ShaderValues::empty() const {
    return floats.empty() && ints.empty() && colors.empty() && vectors.empty() && textures.empty() && offsets.empty() && scales.empty() &&
           arrays.empty();
}

static std::map<std::string, Ref<Shader>>& Shaders() {
    static std::map<std::string, Ref<Shader>> all;
    return all;
}

bool Shader::Declares(const std::string& property) const {
    return property == "_Color" || property == "_MainTex" || std::find(properties.begin(), properties.end(), property) != properties.end();
}

void Shader::name(std::string v) {
    if (!passes.empty()) return Asset::name(std::move(v));
    const std::string lower = Lower("/" + v);
    auto Has = [&](auto... words) { return ((lower.find(words) != lower.npos) || ...); };
    adds_ = Has("additive");
    gray_ = Has("gray", "grey");
    bool flat = adds_ || Has("sprite", "particle", "/ui");
    blends_ = flat || Has("transparent", "alpha blend");
    lit_ = !flat && !Has("unlit", "/sky");
    Asset::name(std::move(v));
}

Ref<Shader> Shader::Find(const std::string& name) {
    for (auto known : {"Lit", "Unlit", "Transparent", "Unlit/Transparent", "Unlit/Gray", "Additive", "Sprite", "Particle", "UI", "Sky"})
        if (name == known) return Declare(name);
    auto i = Shaders().find(name);
    return i == Shaders().end() ? nullptr : i->second;
}

Ref<Shader> Shader::Declare(const std::string& name) {
    auto& s = Shaders()[name];
    if (!s) {
        s = New<Shader>();
        s->name(name);
    }
    return s;
}

void Shader::Register() {
    lit_ = gray_ = false;
    blends_ = passes[0].blends;
    adds_ = passes[0].adds;
    if (!name().empty()) Shaders()[name()] = Ref(this);
}

ShaderValues& Shader::Globals() {
    static ShaderValues values;
    return values;
}

static std::vector<std::string>& PropertyNames() {
    static std::vector<std::string> names;
    return names;
}
int Shader::PropertyToID(const std::string& name) {
    auto& all = PropertyNames();
    const size_t i = std::ranges::find(all, name) - all.begin();
    if (i == all.size()) all.push_back(name);
    return int(i);
}
const std::string& Shader::PropertyName(int id) { return PropertyNames().at(size_t(id)); }

Ref<Material> Material::Create(Ref<Shader> shader) {
    auto m = New<Material>();
    m->shader(std::move(shader));
    if (m->shader_) m->name(m->shader_->name());
    return m;
}

Ref<Material> Material::Plain(Color color, const std::string& shader) {
    auto m = Create(Shader::Declare(shader));
    m->color(color);
    return m;
}

Ref<Material> Material::Copy() const {
    auto m = New<Material>();
    static_cast<ShaderValues&>(*m) = *this;
    m->keywords = keywords;
    m->tags = tags;
    m->shader_ = shader_;
    m->renderQueue_ = renderQueue_;
    m->name(name());
    return m;
}

void Material::shader(Ref<Shader> v) {
    shader_ = std::move(v);
    if (!shader_) return;
    const ShaderValues& d = shader_->defaults;
    floats.insert(d.floats.begin(), d.floats.end());
    ints.insert(d.ints.begin(), d.ints.end());
    for (auto& [name, value] : d.vectors)
        if (!Has(name)) vectors[name] = value;  // it may be there as a colour
}

void Material::values(const ShaderValues& v) {
    auto to = shader();
    auto Take = [&](auto& all, auto& more) {
        for (auto& [name, value] : more) {
            if (!to->Declares(name)) to->properties.push_back(name);
            all[name] = value;
        }
    };
    Take(floats, v.floats);
    Take(ints, v.ints);
    Take(colors, v.colors);
    Take(vectors, v.vectors);
    Take(textures, v.textures);
    for (auto& [name, value] : v.offsets) offsets[name] = value;
    for (auto& [name, value] : v.scales) scales[name] = value;
    for (auto& [name, value] : v.arrays) arrays[name] = value;
}

void Material::EnableKeyword(const std::string& keyword) {
    if (!IsKeywordEnabled(keyword)) keywords.push_back(keyword);
}
bool Material::IsKeywordEnabled(const std::string& keyword) const {
    return std::find(keywords.begin(), keywords.end(), keyword) != keywords.end();
}
std::string Material::GetTag(const std::string& tag) const {
    auto* v = Value(tags, tag);
    return v ? *v : "";
}
void Material::CopyPropertiesFromMaterial(Ref<Material> other) {
    if (!other) return;
    static_cast<ShaderValues&>(*this) = *other;
    keywords = other->keywords;
}

// {"shaderName": "Unlit", "color": "#ff8800", "mainTexture": "…", "values": {"floats": {"_Radius": 0.5}}}, or {"shader": "own.shader", …}
static const Importer materials({".mat"}, classOf<Material>, [](const std::string& bytes, const std::string& place) -> Ref<Object> {
    auto m = New<Material>();
    ReadFields(*m, bytes, place);
    return m;
});

// "color:#ff8800", "color:red": a lit surface. "unlit:…" and "glass:…" likewise; "checker:…" shows the way that things move over it,
// and "checker:…,60" repeats its squares so often.
static Ref<Texture> Squares() {
    static Ref<Texture> squares;
    if (squares) return squares;
    squares = Texture::Create(64, 64);
    squares->wrapMode = WrapMode::Repeat;
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 64; ++x) squares->SetPixel(x, y, x / 32 == y / 32 ? Color::white : Color(0.85f, 0.85f, 0.85f));
    return squares;
}
template<int Kind> static Ref<Object> PlainMaterial(const std::string& rest) {
    const auto parts = Split(rest, ",");
    const auto repeats = parts.count() > 1 ? ToNumber(parts[1]) : 5;
    Color c;
    if (parts.count() > (Kind == 3 ? 2 : 1) || !repeats || !ParseColor(parts[0], c)) throw Error("no colour: " + rest);
    auto m = Material::Plain(c, Kind == 1 ? "Unlit" : Kind == 2 ? "Transparent" : "Lit");
    m->name(rest);
    if (Kind == 3) {
        m->mainTexture(Squares());
        m->mainTextureScale(Vector2(1, 1) * float(*repeats));
    }
    return m;
}
static const BuiltIn litColors("color", classOf<Material>, PlainMaterial<0>), unlitColors("unlit", classOf<Material>, PlainMaterial<1>),
    glassColors("glass", classOf<Material>, PlainMaterial<2>), checkers("checker", classOf<Material>, PlainMaterial<3>);

// "shader:Transparent"
static const BuiltIn shaders("shader", classOf<Shader>, [](const std::string& name) -> Ref<Object> { return Shader::Declare(name); });

}
