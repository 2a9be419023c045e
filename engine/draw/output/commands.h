#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"
#include <variant>

namespace engine {

// Steps of an image effect, recorded to be run later. Without a picture only the global values are set.
class CommandList : public Asset {
public:
    struct CameraTarget {};
    using Target = std::variant<CameraTarget, std::string, Ref<Texture>>;  // a text names a temporary one

    static Ref<CommandList> Create(const std::string& name);

    void GetTemporaryTarget(const std::string& name, int width, int height, int depthBits = 0, FilterMode = FilterMode::Bilinear);
    void SetRenderTarget(const Target& target);
    void ClearRenderTarget(bool depth, bool color, Color to);
    void DrawRenderer(Ref<Renderer> renderer, Ref<Material> with, int subMesh = 0, int pass = -1);
    void Blit(const Target& from, const Target& to, Ref<Material> with = {}, int pass = -1);
    void SetGlobalVector(const std::string& name, Vector4 v);
    void SetGlobalTexture(const std::string& name, Ref<Texture> v);
    int count() const { return steps_.count(); }
    void Release() { steps_.clear(); }

    void Execute() const;               // at once
    void AttachTo(Ref<Camera> camera);  // each time that it draws, before its image effects
    static List<Ref<CommandList>> Of(const Camera& camera);
    static void RemoveAll(const Camera& camera);

private:
    struct Run;
    List<std::function<void(Run&)>> steps_;
};

}
