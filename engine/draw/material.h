#pragma once
#include <map>
#include "engine/draw/texture.h"

// Materials are stores of named values. The drawing reads a handful of them; game rules read back any of them.
namespace engine {

struct ShaderValues {
    std::map<std::string, float> floats;
    std::map<std::string, int> ints;
    std::map<std::string, Color> colors;
    std::map<std::string, Vector4> vectors;
    std::map<std::string, Ref<Texture>> textures;
    std::map<std::string, Vector2> offsets, scales;                // of textures

    void SetFloat(std::string name, float v) { floats[std::move(name)] = v; }
    void SetInt(std::string name, int v) { ints[std::move(name)] = v; }
    void SetColor(std::string name, Color v) { colors[std::move(name)] = v; }
    void SetVector(std::string name, Vector4 v) { vectors[std::move(name)] = v; }
    void SetTexture(std::string name, Ref<Texture> v) { textures[std::move(name)] = std::move(v); }
    float GetFloat(const std::string& name) const;                 // 0, white, the zero vector, none where nothing was set
    int GetInt(const std::string& name) const;
    Color GetColor(const std::string& name) const;
    Vector4 GetVector(const std::string& name) const;
    Ref<Texture> GetTexture(const std::string& name) const;
    bool empty() const;
};

// Values that one renderer lays over its materials. Copied when set on a renderer and when read from it.
struct PropertyBlock : ShaderValues {
    void Clear() { *this = {}; }
};

// How a surface is drawn: one of a few kinds that the drawing knows, chosen by words in its name. Materials declare its properties.
class Shader : public Asset {
public:
    std::vector<std::string> properties;
    int renderQueue = 2000;
    bool isSupported = true;

    bool Declares(const std::string& property) const;
    static Ref<Shader> Find(const std::string& name);              // none: unknown, and no material has named it yet
    static Ref<Shader> Declare(const std::string& name);           // finds or makes it
    static ShaderValues& Globals();                                // hold for all materials that don't set them
};

class Material : public Asset {
public:
    ShaderValues values;
    std::vector<std::string> keywords;
    std::map<std::string, std::string> tags;

    Material();                                                    // lit, white
    explicit Material(Ref<Shader> shader);
    explicit Material(const Material& other);
    static Ref<Material> Plain(Color color, bool lit = true);

    Ref<Shader> shader() const { return shader_; }
    void shader(Ref<Shader> v) { shader_ = std::move(v); }
    Color color() const { return GetColor("_Color"); }
    void color(Color v) { SetColor("_Color", v); }
    Ref<Texture> mainTexture() const { return GetTexture("_MainTex"); }
    void mainTexture(Ref<Texture> v) { SetTexture("_MainTex", std::move(v)); }
    Vector2 mainTextureOffset() const { return GetTextureOffset("_MainTex"); }
    void mainTextureOffset(Vector2 v) { SetTextureOffset("_MainTex", v); }
    Vector2 mainTextureScale() const { return GetTextureScale("_MainTex"); }
    void mainTextureScale(Vector2 v) { SetTextureScale("_MainTex", v); }
    int renderQueue() const;                                       // the shader's own until another is set
    void renderQueue(int v) { renderQueue_ = v; }                  // −1: the shader's own again

    void SetFloat(std::string name, float v) { values.SetFloat(std::move(name), v); }
    void SetInt(std::string name, int v) { values.SetInt(std::move(name), v); }
    void SetColor(std::string name, Color v) { values.SetColor(std::move(name), v); }
    void SetVector(std::string name, Vector4 v) { values.SetVector(std::move(name), v); }
    void SetTexture(std::string name, Ref<Texture> v) { values.SetTexture(std::move(name), std::move(v)); }
    void SetTextureOffset(std::string name, Vector2 v) { values.offsets[std::move(name)] = v; }
    void SetTextureScale(std::string name, Vector2 v) { values.scales[std::move(name)] = v; }
    float GetFloat(std::string name) const { return values.GetFloat(name); }
    int GetInt(std::string name) const { return values.GetInt(name); }
    Color GetColor(std::string name) const { return values.GetColor(name); }
    Vector4 GetVector(std::string name) const { return values.GetVector(name); }
    Ref<Texture> GetTexture(std::string name) const { return values.GetTexture(name); }
    Vector2 GetTextureOffset(std::string name) const;
    Vector2 GetTextureScale(std::string name) const;
    bool HasProperty(std::string name) const;                      // declared by the shader

    void EnableKeyword(std::string keyword);
    void DisableKeyword(std::string keyword);
    bool IsKeywordEnabled(std::string keyword) const;
    void SetOverrideTag(std::string tag, std::string value) { tags[std::move(tag)] = std::move(value); }
    std::string GetTag(std::string tag) const;
    void CopyPropertiesFromMaterial(Ref<Material> other);

private:
    Ref<Shader> shader_;
    int renderQueue_ = -1;
};

}
