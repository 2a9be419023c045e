#pragma once
#include <map>
#include "engine/draw/assets/texture.h"

// Materials are stores of named values. The drawing reads a handful of them; game rules read back any of them.
namespace engine {

// Each kind has a store of its own, but a colour can be read as a vector and a whole number as a fraction, and the other way round.
struct ShaderValues {
    std::map<std::string, float> floats;
    std::map<std::string, int> ints;
    std::map<std::string, Color> colors;
    std::map<std::string, Vector4> vectors;
    std::map<std::string, Ref<Texture>> textures;
    std::map<std::string, Vector2> offsets, scales;  // of textures
    std::map<std::string, List<float>> arrays;

    void SetFloat(const std::string& name, float v) {
        floats[name] = v;
        ints.erase(name);
    }
    void SetInt(const std::string& name, int v) {
        ints[name] = v;
        floats.erase(name);
    }
    void SetColor(const std::string& name, Color v) {
        colors[name] = v;
        vectors.erase(name);
    }
    void SetVector(const std::string& name, Vector4 v) {
        vectors[name] = v;
        colors.erase(name);
    }
    void SetTexture(const std::string& name, Ref<Texture> v) { textures[name] = std::move(v); }
    void SetFloatArray(const std::string& name, List<float> v) { arrays[name] = std::move(v); }
    void SetTextureOffset(const std::string& name, Vector2 v) { offsets[name] = v; }
    void SetTextureScale(const std::string& name, Vector2 v) { scales[name] = v; }
    float GetFloat(const std::string& name) const;  // what was never written reads 0, zero, none; "_Color" white
    int GetInt(const std::string& name) const;
    Color GetColor(const std::string& name) const;
    Vector4 GetVector(const std::string& name) const;
    Ref<Texture> GetTexture(const std::string& name) const;
    List<float> GetFloatArray(const std::string& name) const;
    Vector2 GetTextureOffset(const std::string& name) const;
    Vector2 GetTextureScale(const std::string& name) const;
    bool Has(const std::string& name) const;
    bool empty() const;
};

// Values that one renderer lays over its materials. Copied when set on a renderer and when read from it.
struct PropertyBlock : ShaderValues {
    void Clear() { *this = {}; }
    bool isEmpty() const { return empty(); }
};

// A way of drawing surfaces. The drawing knows a few, which it tells by words in the name: "Unlit", "Transparent", "Additive",
// "Sprite", "Particle", "Gray". Content declares the properties; docs/content.md lists those that show, whatever the name.
// Or a `.shader` file brings programs of its own, for surfaces and for steps over whole pictures.
class Shader : public Asset {
public:
    std::vector<std::string> properties;
    bool isSupported = true;  // false: a fault in its programs has been logged, and all is drawn without them

    struct Pass {
        std::string program;  // for pixels; its lines are the file's
        bool blends = false, adds = false;
    };
    std::vector<Pass> passes;
    std::string place;      // of its file, for messages
    ShaderValues defaults;  // for materials without a value of their own
    const LifeSign life = NewLifeSign();

    using Asset::name;
    void name(std::string v) override;
    bool Declares(const std::string& property) const;
    int renderQueue() const { return blends_ ? 3000 : 2000; }
    bool lit() const { return lit_; }
    bool blends() const { return blends_; }  // with what is behind it
    bool adds() const { return adds_; }      // its light to what is behind it
    bool gray() const { return gray_; }
    static Ref<Shader> Find(const std::string& name);     // none: unknown, and no material has named it yet
    static Ref<Shader> Declare(const std::string& name);  // finds or makes it
    void Register();                                      // with its passes; it is found by its name from now on
    static ShaderValues& Globals();                       // hold for all materials
    static int PropertyToID(const std::string& name);     // the same number for the same name
    static const std::string& PropertyName(int id);

private:
    bool lit_ = true, blends_ = false, adds_ = false, gray_ = false;
};

class Material : public Asset, public ShaderValues {
public:
    std::vector<std::string> keywords;
    std::map<std::string, std::string> tags;

    static Ref<Material> Create(Ref<Shader> shader);
    static Ref<Material> Plain(Color color, const std::string& shader = "Lit");
    Ref<Material> Copy() const;  // name, shader, values, keywords, queue

    Ref<Shader> shader() const { return shader_ ? shader_ : Shader::Declare("Lit"); }
    void shader(Ref<Shader> v);
    std::string shaderName() const { return shader()->name(); }
    void shaderName(std::string v) { shader(Shader::Declare(v)); }
    Color color() const { return GetColor("_Color"); }
    void color(Color v) { SetColor("_Color", v); }
    Ref<Texture> mainTexture() const { return GetTexture("_MainTex"); }
    void mainTexture(Ref<Texture> v) { SetTexture("_MainTex", std::move(v)); }
    Vector2 mainTextureOffset() const { return GetTextureOffset("_MainTex"); }
    void mainTextureOffset(Vector2 v) { SetTextureOffset("_MainTex", v); }
    Vector2 mainTextureScale() const { return GetTextureScale("_MainTex"); }
    void mainTextureScale(Vector2 v) { SetTextureScale("_MainTex", v); }
    int renderQueue() const { return renderQueue_ < 0 ? shader()->renderQueue() : renderQueue_; }
    void renderQueue(int v) { renderQueue_ = v; }  // −1: the shader's own again
    const ShaderValues& values() const { return *this; }
    void values(const ShaderValues& v);  // adds them, as content does: their names count as declared

    bool HasProperty(const std::string& name) const { return shader()->Declares(name); }
    void EnableKeyword(const std::string& keyword);
    void DisableKeyword(const std::string& keyword) { std::erase(keywords, keyword); }
    bool IsKeywordEnabled(const std::string& keyword) const;
    void SetOverrideTag(const std::string& tag, const std::string& value) { tags[tag] = value; }
    std::string GetTag(const std::string& tag) const;
    void CopyPropertiesFromMaterial(Ref<Material> other);

private:
    Ref<Shader> shader_;
    int renderQueue_ = -1;
};

}
