#pragma once
#include "engine/draw/assets/material.h"
#include <unordered_map>

namespace engine {

// What the graphics card runs. Each is made for one set of features, as a software renderer pays for a branch that it doesn't take.
class Program {
public:
    enum Attribute { Position, Normal, Uv, Shade, Place, Uv1 = Place + 4 };  // Place in four columns, Uv1 before two more
    enum Feature {
        Textured = 1,
        Lit = 2,
        Shadowed = 4,
        Foggy = 8,
        Cut = 16,
        Dissolving = 32,
        DepthOnly = 64,
        Baked = 128,
        Tiled = 256,
        WholePicture = 512,  // a step over one: three corners and nothing else
        NormalsOnly = 1024,  // of what a camera has drawn
        Drawn = 2048,        // the picture, by a camera: its background is mixed into what is see-through
        Lightmapped = 4096
    };

    explicit Program(int features, const std::string& written = "", const std::string& switches = "");  // a pass from content
    Program(const Program&) = delete;
    ~Program();
    bool works() const { return id_; }
    const std::string& fault() const { return fault_; }  // what the compiler said
    void Use() const;

    // What it takes from materials: names that begin with "_".
    struct Property {
        std::string name;
        unsigned type;
        int at, size;  // of an array, else 0
        bool isPicture() const;
    };
    const std::vector<Property>& properties() const { return properties_; }
    bool Reads(const char* name) { return At(name) >= 0; }

    // For the program in use. Names are literals; one that it has no use for is passed over.
    void Set(const char* name, int v);
    void Set(const char* name, float v);
    void Set(const char* name, Vector2 v);
    void Set(const char* name, Vector3 v);
    void Set(const char* name, std::span<const Vector4> v);
    void Set(const char* name, Vector4 v) { Set(name, std::span(&v, 1)); }
    void Set(const char* name, Color v) { Set(name, Vector4(v.r, v.g, v.b, v.a)); }
    void Set(const char* name, const Matrix4& v);
    void Set(const Property& property, const ShaderValues& from);
    void Set(const Property& picture, int unit);

    int64_t view = -1;  // the number of the view whose values it has

private:
    int At(const char* name);
    void FindProperties();
    unsigned id_ = 0;
    std::string fault_;
    std::vector<Property> properties_;
    std::unordered_map<const char*, int> places_;
};

}
