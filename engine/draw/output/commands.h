#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"
#include <variant>

namespace engine {

// Steps of an image effect, recorded to be run later. The drawing has no programs for effects: running a list sets its global
// values, and leaves all pictures as they are.
class CommandList : public Asset {
public:
    struct CameraTarget {};
    using Target = std::variant<CameraTarget, std::string, Ref<Texture>>;  // a text names a temporary one

    static Ref<CommandList> Create(const std::string& name);

    void GetTemporaryTarget(const std::string&, int, int, int = 0, FilterMode = FilterMode::Bilinear) { Record(); }
    void SetRenderTarget(const Target&) { Record(); }
    void ClearRenderTarget(bool, bool, Color) { Record(); }
    void DrawRenderer(Ref<Renderer>, Ref<Material>, int = 0, int = -1) { Record(); }
    void Blit(const Target&, const Target&, Ref<Material> = {}, int = -1) { Record(); }
    void SetGlobalVector(const std::string& name, Vector4 v) { globals_.SetVector(name, v), Record(); }
    void SetGlobalTexture(const std::string& name, Ref<Texture> v) { globals_.SetTexture(name, v), Record(); }
    int count() const { return count_; }
    void Release() { globals_ = {}, count_ = 0; }

    void Execute() const;               // at once
    void AttachTo(Ref<Camera> camera);  // each time that it draws, before its image effects
    static List<Ref<CommandList>> Of(const Camera& camera);
    static void RemoveAll(const Camera& camera);

private:
    void Record() { ++count_; }
    ShaderValues globals_;
    int count_ = 0;
};

}
