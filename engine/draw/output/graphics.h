#pragma once
#include "engine/draw/output/draw-list.h"
#include "engine/draw/output/program.h"
#include "engine/draw/output/shadow-box.h"
#include <unordered_map>

// The graphics card's side of drawing, over GLES 3. It exists only while pictures are wanted.
namespace engine {

class Graphics {
public:
    static std::unique_ptr<Graphics> Create(bool inWindow);  // none, with the reason in the log: no graphics here
    ~Graphics();

    void Target(const Ref<RenderTexture>& texture, Rect part = {0, 0, 1, 1});  // none: the screen
    void Clear(bool color, Color to = Color::clear);                           // always the depth
    void DrawSky(const Camera& camera, const Material& sky);
    void DrawShadows(const ShadowBox& box, DrawList& casters);      // before a target is chosen
    void Draw(const Camera& camera, DrawList& list, float shadow);  // with so much of the shadows that were drawn last
    void DrawOver(const CanvasBatch& canvas);                       // over the whole target; its place is in pixels
    void Copy(const Ref<Texture>& from, const Ref<RenderTexture>& to, const Ref<Material>& with);
    void TakeImage(const Ref<RenderTexture>& from, const Ref<RenderTexture>& to);  // both of one size
    void EndFrame();                                                               // the screen's picture is ready
    void ShowInWindow(Rect place);
    List<uint32_t> Read(const Ref<RenderTexture>& from, int x, int y, int width, int height);  // rows from the bottom

    float detail = 1;  // so many pixels of the screen's picture for one of the screen, each way
    int Detailed(int pixels) const { return std::max(RoundToInt(float(pixels) * detail), 1); }
    void RoughEdges() { samples_ = 0; }  // before the first picture

private:
    struct Picture {
        unsigned texture = 0, frame = 0, buffers[2] = {};
        int width = 0, height = 0;
        uint32_t version = 0;
        int64_t used = 0;
    };
    struct Shape {
        unsigned array = 0, buffers[2] = {}, poses = 0;
        int version = 0;
        std::vector<std::pair<uint32_t, uint32_t>> parts;
        int64_t used = 0;
    };
    struct Look {  // a material with a renderer's own values, as the program wants it
        bool lit = false, blends = true, adds = false, bothSides = true, hides = false, foggy = false;
        float cutoff = 0, gray = 0, shadow = 0;
        Rect clip = CanvasBatch::Everywhere;
        Color color;
        Vector3 glow, dissolve;
        std::optional<Vector3> spread;
        Ref<Texture> texture;
        Vector2 scale{1, 1}, offset;
        Rect tile;
        bool baked = false;
        Vector4 pose;
    };

    Graphics() = default;
    Program& UseProgram(int features);
    void Free(Picture& p);
    void Free(Shape& s);
    void MakeFrame(Picture& p, int width, int height, int samples);
    void MakeSunPicture(int size);
    Picture& FrameOf(const Ref<RenderTexture>& texture);
    unsigned Upload(const Ref<Texture>& texture);
    Shape& Upload(const Mesh& mesh);
    void Upload(Shape& to, const List<CanvasVertex>& vertices, const List<uint32_t>& triangles);

    static Look LookOf(const Material& material, const PropertyBlock* block);
    static Look LookOf(const DrawList::Item& item);
    void Use(const Look& look, const Ref<Texture>& texture = {}, Color tint = {});
    void UseView(const Matrix4& matrix, Vector3 eye);
    void SetView(Program& program) const;
    static void SetLights(Program& program);
    void DrawCanvas(const CanvasBatch& canvas);
    void DrawMeshes(const DrawList::Batch& batch);

    std::map<int, Program> programs_;  // by their features
    struct {
        int64_t number = 0;
        Matrix4 matrix;
        Vector3 eye;
    } view_;
    struct {
        Matrix4 view;
        Vector4 end;
        Vector2 steps;
    } shadows_;                                  // those drawn last, as the programs want them
    Shape scene_, canvas_;                       // triangles that change all the time
    unsigned instances_ = 0;                     // the places of one draw of many
    Picture many_, screen_;                      // the screen with several samples a pixel, and without
    Picture sun_;                                // how far its light gets
    std::unordered_map<int, Picture> pictures_;  // by instance id
    std::unordered_map<int, Shape> shapes_;
    int samples_ = 4;
    int64_t frame_ = 0;
    int width_ = 0, height_ = 0;  // of the present target
    void* display_ = nullptr;
    void* context_ = nullptr;
};

}
