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
    bool DrawShadows(const ShadowBox& box, DrawList& casters);  // before a target is chosen; false: there are none
    // With so much of the shadows that were drawn last; of materials with several passes all in turn, or one of them.
    void Draw(const Camera& camera, const DrawList& list, std::span<const DrawList::Batch> batches, float shadow, int pass = -1);
    void DrawOver(const CanvasBatch& canvas);  // over the whole target; its place is in pixels
    void BeginFrame(bool depthsGoOn);          // in black. Merged samples lose their depths as soon as something else is drawn
    // One of the usual programs that are still missing, while the picture stands still: in play each would hold it up.
    void BuildAhead();
    bool screenIsBlank() const { return isBlank_; }
    void ForgetDepths(const Ref<RenderTexture>& texture);
    void EndFrame();  // the screen's picture is ready
    void ShowInWindow(Rect place);
    List<uint32_t> Read(const Ref<RenderTexture>& from, int x, int y, int width, int height);  // rows from the bottom

    // Steps over whole pictures.
    void Blit(const Ref<Texture>& from, const Ref<RenderTexture>& to, const Ref<Material>& with = {}, int pass = -1);
    void TakeImage(const Ref<RenderTexture>& from, const Ref<RenderTexture>& to);  // both of one size
    bool Swap(const Ref<RenderTexture>& one, const Ref<RenderTexture>& other);     // unless one has several samples a pixel
    // It takes the image as soon as somebody looks at it. Without depths: none are needed for what is drawn after the steps.
    void Lend(const Ref<RenderTexture>& image, const Ref<RenderTexture>& to, bool depths = true);
    bool lends() const { return bool(lentTo_); }
    Ref<RenderTexture> ScreenPicture();                // the same as none, for those who want to see one
    bool WasDrawn(const Ref<RenderTexture>& texture);  // since this was asked last
    void KeepView(const Camera& camera);               // whose depths these steps may ask for

    float detail = 1;  // so many pixels of the screen's picture for one of the screen, each way
    int Detailed(int pixels) const { return std::max(RoundToInt(float(pixels) * detail), 1); }
    void RoughEdges() { mostSamples_ = 0; }  // before the first picture

private:
    static constexpr Vector2 Everywhere{1e9f, 1e9f};
    static_assert(Everywhere == Everywhere);  // infinity minus itself is no number, and things that look alike would be drawn one by one
    struct Picture {
        unsigned texture = 0, depths = 0, frame = 0, buffers[2] = {};  // the last for several samples a pixel
        int width = 0, height = 0;
        uint32_t version = 0;
        int64_t used = 0;
        std::weak_ptr<const bool> life;  // of what is drawn into; other textures are sent again when they are missing
        bool drawn = false;
        std::optional<Color> behind;  // it was cleared to this, which is mixed into all that is see-through
    };
    struct Shape {
        unsigned array = 0, buffers[2] = {}, poses = 0;
        int version = 0;
        std::vector<std::pair<uint32_t, uint32_t>> parts;
        Vector2 reach;  // how far from a picture's middle its places lie
        int64_t used = 0;
    };
    struct Marks {  // in the stencil: what a material leaves there, and what it must find to be seen
        int value = 0, readMask = 0xff, writeMask = 0xff, comparison = 0, operation = 0;
        bool operator==(const Marks&) const = default;
    };
    struct Look {  // a material with a renderer's own values, as the program wants it
        bool lit = false, blends = true, adds = false, bothSides = true, hides = false, foggy = false;
        float cutoff = 0, gray = 0, shadow = 0;
        Rect clip = CanvasBatch::Everywhere;
        Color color;
        Vector3 glow, dissolve;
        Ref<Texture> texture, lightmap;
        Vector2 scale{1, 1}, offset;
        Rect tile;
        Vector2 reach = Everywhere;  // as in its shape
        bool baked = false;
        Vector4 pose;
        std::optional<Marks> marks;         // none: nothing in this picture looks at any
        const Material* written = nullptr;  // with passes from content
        const PropertyBlock* block = nullptr;
        int pass = 0;
        bool operator==(const Look&) const = default;
    };
    struct WrittenPass {
        std::weak_ptr<const bool> life;
        std::unique_ptr<Program> program;
    };
    enum class Phase { Smooth, Flattens, FlattensWithDepths, Flat };  // of a frame: once lent, the next whole picture flattens it

    Graphics() = default;
    Program& UseProgram(int features);
    void Free(Picture& p);
    void Free(Shape& s);
    void MakeFrame(Picture& p, int width, int height, int samples, bool deep = true);
    void MergeIntoScreen();
    void MergeSamples();
    void MakeSunPicture(int size);
    Picture& Front() { return phase_ == Phase::Flat ? screen_ : many_; }
    Picture& FrameOf(const Ref<RenderTexture>& texture);
    unsigned Upload(const Ref<Texture>& texture);
    void Bind(const Ref<Texture>& texture, int unit = 0, Vector2 reach = Everywhere);
    Shape& Upload(const Mesh& mesh);
    void Upload(Shape& to, const List<CanvasVertex>& vertices, const List<uint32_t>& triangles);

    static Look LookOf(const Material& material, const PropertyBlock* block);
    static Look LookOf(const DrawList::Item& item);
    void Use(const Look& look, const Ref<Texture>& texture = {}, Color tint = {});
    static Marks MarksOf(const Material& material);
    void UseView(const Matrix4& matrix, Vector3 eye);
    void SetView(Program& program) const;
    void SetLights(Program& program, bool lightmapped) const;
    void Copy(const Ref<Texture>& from, const Look& look);
    void ReplaceBy(const Ref<Texture>& from);
    Program* UseWritten(const Material& material, const PropertyBlock* block, int pass, int features);  // none: as if it were not there
    void Flatten();
    void TakeDepths();
    void TakeNormals();
    void SetDepths(Program& program);
    static void Blend(bool blends, bool adds);
    static void DrawWholePicture(Program& program, Color tint = Color::white);
    void DrawCanvas(const CanvasBatch& canvas);
    void DrawMeshes(const DrawList::Batch& batch, const Matrix4& view, int height);
    void DrawMesh(const DrawList::Batch& batch, const Mesh& mesh, std::span<const Matrix4> places);

    std::map<int, Program> programs_;                                        // by their features
    std::map<std::tuple<int, int, int, std::string>, WrittenPass> written_;  // by shader, pass, features, switches
    struct {
        int64_t number = 0;
        Matrix4 matrix;
        Vector3 eye;
    } view_;
    struct {
        Matrix4 view;
        Vector4 end;
        Vector2 steps;
    } shadows_;  // those drawn last, as the programs want them
    struct {
        unsigned frame = 0;  // where it has drawn; 0: nobody wants its depths
        int width = 0, height = 0;
        Matrix4 projection, toWorld;
        bool depths = false, normals = false;  // have been taken
    } viewed_;
    Picture depths_, normals_;
    Ref<RenderTexture> lent_, lentTo_, screenPicture_;
    Shape scene_, canvas_;                       // triangles that change all the time
    unsigned instances_ = 0;                     // the places of one draw of many
    Picture many_, screen_;                      // the screen with several samples a pixel, and without
    bool isBlank_ = false;                       // is to be cleared before it is used
    bool isReady_ = false;                       // lies in the second, until the next one begins
    Phase phase_ = Phase::Smooth;                // when flat, the rest of this frame goes into the second
    Picture sun_;                                // how far its light gets
    std::unordered_map<int, Picture> pictures_;  // by instance id
    std::unordered_map<int, Shape> shapes_;
    int mostSamples_ = 4, samples_ = 0;  // a pixel: games may ask for less
    bool mergesSamples_ = false;         // the graphics card does, and only writes the result to memory
    int64_t frame_ = 0;
    Picture* target_ = nullptr;   // the present one
    int width_ = 0, height_ = 0;  // its size
    void* display_ = nullptr;
    void* context_ = nullptr;
};

}
